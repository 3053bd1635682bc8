/*
 * Takes the open dialog window through the ways it can close: a page from an unknown NPC, the
 * world map, the close button, Escape and the end of the talk. Common is one fixed sequence in
 * which a step relies on the window the step before left behind, so WithTheMap and WithTheRanks
 * hand back an open dialog. The checks compare what the window shows (ui), what the dialog model
 * says (dw) and which commands went out. After the normal window is closed for good, control
 * passes to the film pages.
 */
#include "SelfTests/Quests/ZelkW5DiyalogTest.h"
#include "Engine/Core/Time.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/EscWinner.h"
#include "SelfTests/Hands.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5DialogUi;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

// Wait after a click or key press before the windows are read, so that a change that takes a few
// frames is not judged too early.
constexpr double SettleSeconds = 0.4;

}

/// What both looks of the window have in common; at its end the test's NPC is gone and the line is cut.
Routine ZelkW5DiyalogTest::Common()
{
    const Net::DialogPageEvent page = Page(1308, 0, 0, {1198});
    Net::DialogPageEvent unknown = page;
    // The copy differs from the good page in its NPC alone, so a window that closes here closes
    // because of the NPC.
    unknown.NpcCrid = 99999;
    // The counter is read and the records begin before the send; the check then looks at growth by
    // exactly one, whatever happened earlier.
    const int32_t gone = ui->NpcGoneCloses;
    Records since(*this);
    co_await Send(unknown);
    Check(!ui->Open() && !dw->IsOpen() && ui->NpcGoneCloses == gone + 1 && since.Sent<Net::CmdInquiryEnd>() == 1,
          "KARAR 4 (ND.42): bilinmeyen NPC için normal sayfa → pencere ilk karede kapandı (+4273)");

    constexpr uint32_t separatorText = 6802;    // behind a form of address, which the window leaves out
    // If the separator text is missing, "." takes its place: a name "Ada" becomes "Mr.Ada", and
    // the window must still show "Ada" or what Up makes of it.
    const std::string full = npc->displayName, address = "Mr" + ZelkTexts::TryGet(separatorText).value_or(".");
    npc->displayName = address + full;
    co_await Send(page);
    Check(ui->NameText() == full || ui->NameText() == UI::ZelkW5Ui::Up(full),
          "KARAR 3: «" + address + Short(full, 18) + "» → «" + Short(ui->NameText(), 18) + "»");
    // The name has to be put back, because FilmShown later compares the film's name line with
    // displayName.
    npc->displayName = full;
    co_await WithTheMap();

    co_await Hands::Click(ui->CloseButton);
    co_await Seconds(SettleSeconds);
    Check(!ui->Open() && !dw->IsOpen(), "ND.6 X → kapandı");
    co_await Send(page);
    const Vec2 place = ui->WindowRect->Position();
    // The modern look rests in the middle of its band, the other at 0: a band from -100 to 300
    // gives 100. The window may be off by less than one unit.
    const float home = ZelkW5DialogUi::Modern() ? (ui->ModernBand.first + ui->ModernBand.second) / 2 : 0;
    Check(std::abs(place.X) < 1 && std::abs(place.Y - home) < 1,
          Format("yeniden açılış → {0} (SINGLE) ({1:0}, {2:0})", ZelkW5DialogUi::Modern() ? "bandın ortası" : "ekran ortası",
                 place.X, place.Y));
    const bool isTaken = UI::ZelkW5EscOrder::PressForTest();
    co_await Seconds(SettleSeconds);
    // A menu that does not exist counts as closed, hence the test of the pointer before Open.
    const auto menu = UI::ZelkW5SystemMenuUi::Instance;
    Check(isTaken && !ui->Open() && !dw->IsOpen() && !(menu && menu->Open()),
          "ND.41 ESC → diyalog kapandı, sistem menüsü açılmadı (" + EscWinner() + ")");
    co_await WithTheRanks();
    co_await End();
    Check(!ui->Open() && !dw->IsOpen(), "ND.43 13017 → kapandı");
    co_await FilmOpens();
    co_await FilmPages();
}

/// Either the map or a talk.
Routine ZelkW5DiyalogTest::WithTheMap()
{
    const Net::DialogPageEvent page = Page(1308, 0, 0, {1198});
    const auto map = client->ui->WorldMap;
    if (!map)
        co_return Skip("diyalog ile büyük harita", "harita penceresi yok");
    undo.SwitchOff(map);    // without a character it would close by itself
    // Ends the talk Common left open, so that the map opens with no dialog beside it and the
    // precondition concerns the map alone.
    Inject(Net::DialogEndEvent{});
    co_await Frames(1);
    map->Toggle();
    co_await Frames(1);
    Check(map->Open(), "büyük harita açık (ön koşul)");
    co_await Send(page);
    Check(ui->Open() && !map->Open(), "KARAR 2: diyalog açılınca büyük harita (SINGLE) kapandı");
    // Begins after the page is up, so the single CmdInquiryEnd can be put down to the map's
    // opening.
    const Records since(*this);
    map->Toggle();
    co_await Seconds(SettleSeconds);
    Check(map->Open() && !ui->Open() && !dw->IsOpen() && since.Sent<Net::CmdInquiryEnd>() == 1,
          "KARAR 2: büyük harita açılınca diyalog kapandı (+4273)");
    // Closes the map and brings the dialog back, since Common goes on to click its close button.
    map->Toggle();
    co_await Frames(1);
    co_await Send(page);
}

/// Escape closes what was opened last.
Routine ZelkW5DiyalogTest::WithTheRanks()
{
    const auto ranks = UI::ZelkW5RankUi::Instance;
    const auto legacy = client->ui->Rank;
    // Sent before the windows are looked up: even when this part is skipped, Common finds an open
    // dialog to end.
    co_await Send(Page(1308, 0, 0, {1198}));
    if (!ranks || !legacy)
        co_return Skip("diyalog ile sıralama penceresi", "sıralama penceresi yok");
    undo.SwitchOff(legacy);
    legacy->Toggle();
    co_await Await([ranks] { return ranks->Open(); }, 2);
    co_await Seconds(SettleSeconds);
    // Remembered before Escape is pressed. Without it, a ranks window that never opened would pass
    // as one that Escape had closed.
    const bool wasOpen = ranks->Open();
    const double ranksAt = ranks->OpenedAt, dialogAt = dw->OpenedAt;
    UI::ZelkW5EscOrder::PressForTest();
    co_await Seconds(SettleSeconds);
    Check(
        wasOpen && !ranks->Open() && ui->Open(),
        Format("sonra açılan sıralama ESC'de önce kapandı, diyalog açık (sıralama {0} {1:0.00} / diyalog {2:0.00}, kazanan {3})",
               wasOpen, ranksAt, dialogAt, EscWinner()));
    if (ranks->Open())
        legacy->Toggle();
}

}
