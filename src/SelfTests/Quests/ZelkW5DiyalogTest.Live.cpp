/*
 * Tries the dialog in the running game with real NPCs. RunLive may first move to a given place,
 * then lines up candidates, wanted ones before near ones, and talks to them in turn until a page
 * has opened and closed again. LivePage does the work on an open page: it compares what the window
 * draws with what the dialog model holds, looks at the portrait and closes the page with Escape.
 * RunLive depends on that closing, because its loop goes on while the dialog is still open.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Base/Numbers.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/RawImage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "SelfTests/Judges.h"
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
    // Limits the nearby candidates alone; wanted NPCs are put in front afterwards, so eight near
    // ones and two wanted from farther away make ten tries.
    constexpr size_t mostTries = 8;
    const std::string tp = Application::Argument("-zelkLiveTp"), wanted = Application::Argument("-zelkLiveNpc");
    Step(Format("oyunda: '{0}' sahne {1} → {2}", client->Self->displayName, client->SceneId, client->MapName));
    co_await Seconds(tp.empty() && wanted.empty() ? 3 : 15);
    // "12,30.5,-8" means scene 12, x 30.5 and z -8; with other than three parts the argument is
    // ignored. The scene comes first because the position is meant within it. If the scene is not
    // a number the move still happens in the current one, but x and z are both needed.
    if (const auto place = Base::Split(tp, ','); place.size() == 3) {    // scene, x and z
        if (const auto scene = Base::ParseInt(place[0]))
            co_await Goto(*scene);
        if (const auto x = Base::ParseFloat(place[1]), z = Base::ParseFloat(place[2]); x && z)
            co_await Tp({*x, *z}, 6);
        Step(Format("konum: sahne {0} ({1:0.0}, {2:0.0})", client->SceneId, Here().X, Here().Y));
    }
    Check(ui && dw, "W5 diyalog kuruldu (canlı)");
    if (Application::HasArgument("-zelkPortreYok")) {
        undo.Set(UI::ZelkW5NpcPortre::Disabled, true);
        Step("J24: 2B portreler kapalı (büst yolu denemesi)");
    }
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });

    std::vector<Npc> candidates = Npcs();
    // Monsters and pets go before the list is cut to its limit, so they do not use up tries.
    std::erase_if(candidates, [](const Npc& other) { return other->isMonster || other->isPet; });
    candidates = NearestFirst(candidates, Here());
    if (candidates.size() > mostTries)
        candidates.resize(mostTries);
    const auto tell = [this](const std::vector<Npc>& all) {
        std::vector<std::string> names;
        for (const Npc& other : all)
            names.push_back(Format("{0} {1} {2:0.0} m", other->excelId, other->displayName, DistanceTo(other)));
        return Base::Join(names, ", ");
    };
    std::vector<Npc> first;    // in the order in which they are wanted
    // The outer loop runs over the ids, so the order of the argument beats distance, and NPCs that
    // share an id are taken together. This list is not filtered for monsters or pets.
    for (const std::string_view id : Base::Split(std::string_view(wanted), ',', true))
        for (const Npc& other : Npcs())
            if (Base::ParseInt(id) == int32_t(other->excelId))
                first.push_back(other);
    if (!wanted.empty())
        Step("istenen NPC'ler: " + (first.empty() ? "görünürde yok" : tell(first)));
    // Whoever is wanted leaves the nearby list before the two are joined, so a near and wanted NPC
    // does not get a second turn.
    std::erase_if(candidates, [&first](const Npc& other) { return std::ranges::count(first, other) > 0; });
    candidates.insert(candidates.begin(), first.begin(), first.end());
    Step("yakın NPC'ler: " + tell(candidates));

    bool hasTalked = false;
    for (size_t i = 0; i < candidates.size() && !hasTalked; i++) {
        const Npc other = candidates[i];
        std::string why;
        // The entry is tested before the call because it may be empty by its turn; the walk and
        // the wait for an earlier talk take time.
        if (!other || !Taken(client->TalkTo(other), why)) {
            Step("TalkTo " + (other ? other->displayName : "?") + ": " + why);
            continue;
        }
        // Copied before the long wait, so the message below does not need the NPC any more.
        const std::string name = other->displayName;
        co_await Await([this] { return dw->IsOpen(); }, 20);
        if (dw->IsOpen())
            co_await LivePage(other);
        else
            Step(name + ": diyalog gelmedi");
        // Success needs a page that came and a dialog that is closed again. If none has come,
        // Pages is 0 and the next candidate gets a turn.
        hasTalked = !dw->IsOpen() && dw->Pages > 0;
    }
    Check(hasTalked, "canlı: bir NPC diyaloğu açıldı");
}

// Checks one open page and leaves it closed. The page type decides at the start whether the film's
// or the window's name, reply and rows are read.
Routine ZelkW5DiyalogTest::LivePage(Npc other)
{
    // The rows stop at this number: 25 options must give 20 rows, 3 options give 3.
    constexpr size_t mostRows = 20;
    co_await Seconds(2.5);
    const bool isFilm = dw->ChatType() == UI::ZelkDialogWindow::FilmPage;
    const std::string name = isFilm ? ui->FilmNameText() : ui->NameText();
    const std::string reply = (isFilm ? ui->FilmReplyLabel() : ui->ReplyLabel())->ShownText();
    const size_t rows = (isFilm ? ui->FilmRows() : ui->Rows()).size();
    std::vector<std::string> options;
    for (const auto& option : dw->OptionTexts)
        options.push_back(Short(option.Shown(), 18));
    Step(Format("sayfa: NPC {0} tür {1} metin «{2}» seçenek {3}: {4}", other->displayName, dw->ChatType().value_or(-1),
                Short(reply, 18), options.size(), Base::Join(options, " | ")));
    // The old panel must stay hidden although dw still supplies the page's data.
    Check((isFilm ? ui->FilmOpen() : ui->Open()) && !dw->Panel->MyNode().Active(),
          Format("canlı: W5 {0} açık, eski panel gizli", isFilm ? "film perdesi" : "pencere"));
    // The film shows the name unchanged; the normal window may also show it as Up returns it.
    Check(name == other->displayName || (!isFilm && name == UI::ZelkW5Ui::Up(other->displayName)), "canlı: ad «" + name + "»");
    Check(!reply.empty() && reply.find("#4294") == reply.npos, "canlı: düz dize kimliği görünmüyor");
    Check(rows == std::min(mostRows, dw->OptionTexts.size()), "canlı: seçenek sayısı");
    if (!isFilm && ui->Viewer) {
        co_await Frames(10);
        const auto* const entry = Game::ZelkNpcCatalog::Instance()->Find(other->artModelId);
        const auto extent = ui->Viewer->DrawnExtent();
        Step(Format("canlı büst: excel {0} model {1} hasModel {2} ayar satırı {3} katalog {4} gösteriliyor {5}, figür {6}",
                    other->excelId, other->artModelId, other->hasModel,
                    UI::ZelkW5NpcViewer::TryAdjust(other->excelId).has_value(), entry && entry->HasModel(), ui->Viewer->Shown(),
                    extent ? Judges::Text(*extent) : "yok"));
        // Names what fills the frame for the message; if several are shown, the flat portrait is
        // named before the bust and the bust before the silhouette.
        const std::string content = ui->PortraitShown()     ? "2B portre " + ui->PortraitImage->Texture()->Name
                                    : ui->Viewer->Shown()   ? "3B büst"
                                    : ui->SilhouetteShown() ? "siluet"
                                                            : "boş";
        // The modern look must have something in its frame, so an empty one fails here; the other
        // look goes through BustClear instead.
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
    // Taken before Escape, as is the start of the records: the key must close the page with one
    // CmdInquiryEnd and leave the number of selections as it was.
    const int32_t chosen = dw->Selections;
    const Records since(*this);
    UI::ZelkW5EscOrder::PressForTest();
    // Waits for the model and the film curtain, because one may be closed while the other is still
    // on its way out.
    co_await Await([this] { return !dw->IsOpen() && !ui->FilmOpen(); }, 6);
    Check(!dw->IsOpen() && !ui->Open() && !ui->FilmOpen() && dw->Selections == chosen && since.Sent<Net::CmdInquiryEnd>() == 1,
          "canlı: ESC → kapandı (4273), seçenek seçilmedi");
}

}
