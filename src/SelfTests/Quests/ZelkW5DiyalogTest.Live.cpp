#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcPortre.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5DialogUi;
namespace Application = Engine::Application;

/// Walks up to the people around, until one of them talks.
Routine ZelkW5DiyalogTest::RunLive()
{
    constexpr size_t mostTries = 8;
    constexpr double settling = 3;
    co_await Seconds(settling);
    const std::string tp = Application::Argument("-zelkLiveTp"), wanted = Application::Argument("-zelkLiveNpc");
    if (const auto place = Base::Split(tp, ','); place.size() == 3) {    // scene, x and z
        if (const auto scene = Base::ParseInt(place[0]))
            co_await Goto(*scene);
        if (const auto x = Base::ParseFloat(place[1]), z = Base::ParseFloat(place[2]); x && z)
            co_await Tp({*x, *z});
    }
    if (Application::HasArgument("-zelkPortreYok"))
        undo.Set(UI::ZelkW5NpcPortre::Disabled, true);
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });

    std::vector<Npc> candidates = Npcs();
    std::erase_if(candidates, [](const Npc& other) { return other->isMonster || other->isPet; });
    candidates = NearestFirst(candidates, Here());
    if (candidates.size() > mostTries)
        candidates.resize(mostTries);
    for (const std::string_view id : Base::Split(std::string_view(wanted), ',', true))
        for (const Npc& other : Npcs())
            if (Base::ParseInt(id) == int32_t(other->excelId))
                candidates.insert(candidates.begin(), other);
    Step("yakın NPC'ler: "
         + Base::Join(
             [&] {
                 std::vector<std::string> names;
                 for (const Npc& other : candidates)
                     names.push_back(Format("{0} {1:0.0} m", other->displayName, DistanceTo(other)));
                 return names;
             }(),
             ", "));

    bool hasTalked = false;
    for (size_t i = 0; i < candidates.size() && !hasTalked; i++) {
        const Npc other = candidates[i];
        std::string why;
        if (!other || !client->TalkTo(other, why)) {
            Step("TalkTo: " + why);
            continue;
        }
        co_await WaitFor([this] { return dw->IsOpen(); }, 20, other->displayName + " diyaloğu", Soft);
        if (dw->IsOpen())
            co_await LivePage(other);
        hasTalked = !dw->IsOpen() && dw->Pages > 0;
    }
    Check(hasTalked, "canlı: bir NPC diyaloğu açıldı");
}

Routine ZelkW5DiyalogTest::LivePage(Npc other)
{
    constexpr size_t mostRows = 20;
    co_await Seconds(2.5);
    const bool isFilm = dw->ChatType() == UI::ZelkDialogWindow::FilmPage;
    const std::string name = isFilm ? ui->FilmNameText() : ui->NameText();
    const std::string reply = (isFilm ? ui->FilmReplyLabel() : ui->ReplyLabel())->ShownText();
    const size_t rows = (isFilm ? ui->FilmRows() : ui->Rows()).size();
    Step(Format("sayfa: NPC {0} tür {1} metin «{2}» seçenek {3}", other->displayName, dw->ChatType().value_or(-1),
                Short(reply, 18), dw->OptionTexts.size()));
    Check((isFilm ? ui->FilmOpen() : ui->Open()) && !dw->Panel->MyNode().Active(),
          Format("canlı: W5 {0} açık, eski panel gizli", isFilm ? "film perdesi" : "pencere"));
    Check(name == other->displayName || (!isFilm && name == UI::ZelkW5Ui::Up(other->displayName)), "canlı: ad «" + name + "»");
    Check(!reply.empty() && reply.find("#4294") == reply.npos, "canlı: düz dize kimliği görünmüyor");
    Check(rows == std::min(mostRows, dw->OptionTexts.size()), "canlı: seçenek sayısı");
    if (!isFilm && ui->Viewer) {
        co_await Frames(10);
        const char* const content = ui->PortraitShown()     ? "2B portre"
                                    : ui->Viewer->Shown()   ? "3B büst"
                                    : ui->SilhouetteShown() ? "siluet"
                                                            : "boş";
        if (ZelkW5DialogUi::Modern()) {
            Check(ui->PortraitShown() || ui->Viewer->Shown() || ui->SilhouetteShown(),
                  "canlı " + other->displayName + ": portre çerçevesinde " + content);
            ModernCheck("canlı " + other->displayName);
        } else {
            BustClear("canlı " + other->displayName);
        }
    }
    co_await Look("canli");
    if (!isFilm)
        Inside(ui->WindowRect, "canlı pencere");
    const int32_t chosen = dw->Selections;
    UI::ZelkW5EscOrder::PressForTest();
    co_await Await([this] { return !dw->IsOpen() && !ui->FilmOpen(); }, 6);
    Check(!dw->IsOpen() && !ui->Open() && !ui->FilmOpen() && dw->Selections == chosen,
          "canlı: ESC → kapandı (4273), seçenek seçilmedi");
}

}
