/*
 * Talks to nearby NPCs as a player would and checks the dialog window that comes up. TalkToNpc
 * picks the units, OpenTalk gets a dialog opened, and UseTalk inspects, photographs and closes it,
 * in either the W5 skin or the old window. The dialog's Pages and Ends counters carry the results
 * between these methods: a grown Pages means a page has come, a grown Ends that the talk is over.
 * After a talk, TryLongTexts can put the longest texts into the same window as a preview.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/EscWinner.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/ZelkGameUi.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5DialogUi;

namespace {

std::vector<std::string> OptionsOf(const UI::ZelkDialogWindow& dialog)
{
    std::vector<std::string> options;
    for (const auto& option : dialog.OptionTexts)
        options.push_back(option.Shown());
    return options;
}

}

Routine ZelkBuildSmokeTest::TalkToNpc()
{
    // Leaves room for NPCs that never answer: with 3 wanted, up to 8 are tried. A crid goes into
    // tried before the talk, so a silent one is not picked again.
    constexpr int32_t spareAttempts = 5;
    const int32_t want = IntArg("-zelkBuildNpcs", 3);
    int32_t talked = 0;
    std::set<uint32_t> tried;
    for (int32_t attempt = 0; attempt < want + spareAttempts && talked < want; attempt++) {
        // Sorted anew for each attempt, because the last talk may have made the avatar walk.
        const std::vector<Npc> npcs = NearestFirst(Npcs(), Here());
        const auto next =
            std::ranges::find_if(npcs, [&](const Npc& npc) { return npc->CanTalk() && !tried.contains(npc->crid); });
        if (next == npcs.end())
            co_return Step(Format("konuşulabilen NPC yok (görünür NPC {0})", client->Npcs.Count()));
        tried.insert((*next)->crid);
        // Copied now, since the unit may be gone by the time OpenTalk comes back.
        const std::string name = (*next)->displayName;
        const int32_t pages = Dialog().Pages;
        co_await OpenTalk(*next);
        if (Dialog().Pages > pages)
            co_await UseTalk(name, ++talked);
    }
    if (talked > 0)
        co_await TryLongTexts();
}

Routine ZelkBuildSmokeTest::OpenTalk(Npc npc)
{
    const int32_t pages = Dialog().Pages, touches = client->TouchesSent;
    // A unit with a point on the screen gets a real tap, which tests the input path as well.
    // Without one, TalkTo is called directly and may refuse with a reason.
    if (const std::optional<Vec2> point = TapPoint(npc)) {
        Step(Format("NPC '{0}' (CRID {1}) ekranda ({2:F0}, {3:F0}) px → dokunuş", npc->displayName, npc->crid, point->X,
                    point->Y));
        input->Tap(*point);
    } else {
        Step(Format("NPC '{0}' (CRID {1}, {2:F1} m) → TalkTo (yürü + 177)", npc->displayName, npc->crid, DistanceTo(npc)));
        if (const Base::Refusal no = client->TalkTo(npc))
            co_return Step("  atlandı: " + no.Why());
    }
    // The 40 s cover the walk to the NPC. Both waits are Soft: the caller judges by Pages and
    // simply goes on to the next unit.
    co_await WaitFor([&] { return client->TouchesSent > touches; }, 40, Format("NPC {0}'e tıklama (177)", npc->crid), Soft);
    if (client->TouchesSent > touches)
        co_await WaitFor([&] { return Dialog().Pages > pages; }, 4, "diyalog", Soft);
}

Routine ZelkBuildSmokeTest::UseTalk(std::string name, int32_t number)
{
    const std::string who = "'" + name + "'";
    Step(Format("✔ {0} diyaloğu: \"{1}\"; seçenekler: {2}", who, Short(Dialog().CurrentText()),
                Base::Join(OptionsOf(Dialog()), " | ")));
    co_await Seconds(0.5);
    CheckDialogLayout(who);
    const bool hasSkin = CheckW5Dialog(who);
    co_await Shot(number == 1 ? "build_npc.png" : Format("build_npc_{0}.png", number));

    const int32_t ends = Dialog().Ends;
    if (hasSkin) {
        // Even talks close by ESC and odd ones by X, so three talks run X, ESC, X and both ways
        // get used.
        co_await CloseW5Dialog(who, number % 2 == 0);
    } else {
        input->Tap(CenterOf(*Dialog().CloseButton));
        co_await WaitFor([&] { return Dialog().Ends > ends; }, 5, "diyaloğu kapat (INQUIRYEND)", Soft);
    }
    // Last resort when no end was counted: the dialog must not stay open into the next talk.
    if (Dialog().Ends == ends)
        client->CloseDialog();
    co_await Seconds(0.3);
}

Routine ZelkBuildSmokeTest::TryLongTexts()
{
    const std::vector<uint32_t> longest = Game::ZelkTexts::LongestByPrefix("DIALOG_", 3);
    if (longest.empty())
        Warn("metin tablosunda DIALOG_ metni bulunamadı (uzun metin denemesi yapılmadı)");
    for (size_t k = 0; k < longest.size(); k++) {
        constexpr bool twoColumns = false;
        const std::string text = Game::ZelkTexts::Get(longest[k]);
        Dialog().ShowPreview("Uzun metin denemesi", text, {"Seçenek bir", "Seçenek iki", "Seçenek üç", "Ayrıl"}, twoColumns);
        // The flags read by CheckDialogLayout belong to the text just set, so the window gets two
        // frames to lay it out.
        co_await Frames(2);
        CheckDialogLayout(Format("uzun metin #{0} ({1} karakter)", longest[k], Base::Utf16Length(text)));
        co_await Shot(Format("build_npc_uzun_{0}.png", k + 1));
        Dialog().HidePreview();
    }
}

void ZelkBuildSmokeTest::CheckDialogLayout(const std::string& who)
{
    const UI::ZelkDialogWindow& dialog = Dialog();
    // The window works out the overlap flags itself; this method only reports them. Lengths are in
    // UTF-16 units, so \"Seçenek\" counts as 7 although it takes 8 bytes in UTF-8.
    Check(!dialog.TextOverlapsOptions,
          Format("diyalog düzeni {0}: metin {1} karakter, pencere {2:0} px, {3}, seçeneklerle çakışma yok", who,
                 Base::Utf16Length(dialog.CurrentText()), dialog.PanelHeight(),
                 dialog.BodyScrolls ? "metin kaydırılıyor" : "metin sığıyor"));
    Check(!dialog.OverlapsHudFrames,
          Format("diyalog düzeni {0}: sol üst portre ve kısayol çubuğu açıkta (pencere y {1:0}, {2:0} px)", who,
                 dialog.Panel->Position().Y, dialog.PanelHeight()));
}

// The result tells which window is in use, not whether the checks passed: it is true whenever the
// W5 skin is there, and UseTalk chooses the way of closing by it.
bool ZelkBuildSmokeTest::CheckW5Dialog(const std::string& who)
{
    const auto skin = ZelkW5DialogUi::Instance;
    if (!skin || !Dialog().SkinChanged) {
        Step("W5 NPC diyaloğu yok (eski pencere) " + who);
        return false;
    }
    const bool film = skin->FilmOpen();
    Check((film || skin->Open()) && !Dialog().Panel->MyNode().Active(),
          Format("W5 NPC diyaloğu {0} açık ({1}), eski panel gizli", who, film ? "film tipi" : "normal"));

    std::vector<std::string> labels, brief;
    for (const ZelkW5DialogUi::Row& row : film ? skin->FilmRows() : skin->Rows()) {
        // A row without a label still adds an empty text, so the rows keep their places in the
        // comparison with the options. That comparison takes the full texts; the short ones are
        // for the report.
        labels.push_back(row.label ? row.label->ShownText() : "");
        brief.push_back(Short(labels.back()));
    }
    Check(labels == OptionsOf(Dialog()), Format("W5 NPC diyaloğu {0}: {1}/{2} seçenek aynı ({3})", who, labels.size(),
                                                Dialog().OptionTexts.size(), Base::Join(brief, " | ")));
    // The window in use has to be among the open panels, or clicks on it would not count as being
    // over the UI.
    Check(std::ranges::count(Ui().OpenPanels(), film ? skin->FilmRect : skin->WindowRect) > 0,
          "W5 NPC diyaloğu " + who + ": tıklama engeli W5 penceresinde (IsOverUi)");
    return true;
}

Routine ZelkBuildSmokeTest::CloseW5Dialog(std::string who, bool esc)
{
    const auto skin = ZelkW5DialogUi::Instance;
    const int32_t ends = Dialog().Ends;
    // Read before anything is closed, because it decides both the way of closing and the time
    // allowed, 8 s or 5.
    const bool film = skin->FilmOpen();
    const std::string how = esc ? "ESC" : "X";
    if (esc) {
        const EscPress press = PressEsc();
        co_await Engine::NextFrame();
        Check(press.Took && !press.Fell, Format("W5 NPC diyaloğu {0}: ESC diyalog katmanına gitti ({1})", who, EscWinner()));
    } else if (film) {
        Step("W5 NPC diyaloğu " + who + ": film tipi → X yerine ESC");
        UI::ZelkW5EscOrder::PressForTest();
    } else {
        skin->CloseButton->Press();
    }
    // The counter alone is not enough: the skin must have taken down both of its forms as well.
    const auto hasEnded = [&] { return Dialog().Ends > ends && !skin->Open() && !skin->FilmOpen(); };
    co_await WaitFor(hasEnded, film ? 8 : 5, "W5 diyaloğu kapat (" + how + ", 4273 → 13017)", Soft);

    // An ESC that passes through the dialog would open the system menu. It is looked for after an
    // X too, and shut again so that the next step starts without it.
    const bool menu = UI::ZelkW5SystemMenuUi::Instance && UI::ZelkW5SystemMenuUi::Instance->Open();
    Check(hasEnded() && !Dialog().IsOpen() && !menu, Format("W5 NPC diyaloğu {0}: {1} ile kapandı, {2}", who, how,
                                                            menu ? "AMA sistem menüsü açıldı" : "sistem menüsü açılmadı"));
    if (menu && Ui().SystemMenu)
        Ui().SystemMenu->Toggle();
}

}
