/*
 * Compares the window of dungeons on a running server with the numbers that server sends. The
 * usual path waits for the server's list, opens the panel, checks its cards, enters a dungeon that
 * still has an entry, comes back, and checks that the panel and the events window have followed.
 * With the switch for a closed season it goes through Closed instead, which expects the old
 * windows. Most expected values are read from the server's rows at run time, so the character may
 * have any number of entries left. Enter needs the panel open and leaves it closed for
 * CheckEvents.
 */
#include "Engine/Core/Application.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Contest/EventCounts.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Activity/ZelkW5DungeonUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using UI::DgItem;
using UI::DgState;
using UI::ZelkW5DungeonsWin;
using UI::ZelkW5DungeonUi;
using UI::ZelkW5Modal;
namespace FmiCmd = Protocol::Game::FmiCmd;

/// The window of dungeons beside what the server counts, before and after an entry. With "-zelkKapali" the server has no season,
/// and the old windows of dungeons and activities stay.
class ZelkW5J71cCanliTest final : public Scenario {
    Routine Steps() override;
    Routine OpenPanel();
    void CheckCards();
    Routine Enter(DgItem dungeon);
    Routine CheckEvents();    // there, too, the entries that are left are told
    Routine Closed();

    // Get() can still be null at the start, so the waits in Steps and Closed test it before they
    // call M().
    static ZelkTalvorEvents& M() { return *ZelkTalvorEvents::Get(); }
    static ZelkW5DungeonUi& Ui() { return *ZelkW5DungeonUi::Instance; }
    static ZelkW5DungeonsWin& Window() { return *Ui().Modern; }
};

namespace {

// MostSeconds has to leave room for the waits below; the entry, its count and the way back alone
// may take 40, 15 and 45 seconds.
const Scenario::Entry<ZelkW5J71cCanliTest> w5J71cCanliTest({.Switch = "-zelkW5J71cCanli",
                                                            .Tag = "[W5-J71c-CANLI]",
                                                            .Form = ReportForm::Lines,
                                                            .SaysItRan = true,
                                                            .Files = "j71ccanli_",
                                                            .Pictures = "j71ccanli_{0:00}_{1}_{2}.png",
                                                            .Folder = "j71c_canli",
                                                            .Width = 1920,
                                                            .Height = 1080,
                                                            .MostSeconds = 480});

}

Routine ZelkW5J71cCanliTest::Steps()
{
    if (Engine::Application::HasArgument("-zelkKapali"))
        co_return co_await Closed();
    // The list has to arrive by itself, as nothing here asks for it. What Await returns isn't
    // used, so the condition is tested again afterwards.
    co_await Await([] { return ZelkTalvorEvents::Get() && M().DungeonsOn(); }, 25);
    if (!ZelkTalvorEvents::Get() || !M().DungeonsOn())
        co_return Fail("Talvor açık, 14915 kendiliğinden geldi");
    Step(Format("14915 kendiliğinden geldi: {0} sahne", M().Dungeons.size()));
    co_await EnsureLevel(40);
    // Prepares the character for Enter, which needs a dungeon with an entry left.
    Chat(".resetfbtime");
    // Asks for more only below 20000, and then waits so that the money can arrive before the panel
    // is opened.
    if (Items::ZelkInventory::Instance->TotalMoney() < 20000) {    // for the entry
        Chat(".money 100000");
        co_await Seconds(1.5);
    }
    co_await OpenPanel();
    if (!Ui().ModernOpen())
        co_return;
    CheckCards();
    co_await Shot("panel");
    // SoloOk is required because Enter presses the button for going in alone. The iterator points
    // into the window's own list, so it is used up before anything else is awaited.
    const auto open =
        std::ranges::find_if(Window().Items, [](const DgItem& each) { return each.State == DgState::Open && each.SoloOk(); });
    const bool isFound = open != Window().Items.end();
    Check(isFound, "hakkı kalan zindan: " + (isFound ? Format("{0} {1}/{2}", open->Name, open->Today, open->Limit) : "yok"));
    if (!isFound)
        co_return;
    co_await Enter(*open);
    co_await CheckEvents();
}

// Runs after Enter, so the events window has to show the number of entries that has just fallen.
Routine ZelkW5J71cCanliTest::CheckEvents()
{
    const auto& centre = UI::ZelkW5TalvorUi::Instance->Center;
    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(1.5);
    // The sum of entries left at the player's level. With ByDungeon the chip tells this number, so
    // the 0 given below as today's count doesn't matter.
    const int32_t left = ZelkW5DungeonsWin::TotalLeftNow(&M(), Ui().CurrentLevel());
    const std::string wanted =
        UI::ZelkW5Ui::Up(UI::ZelkW5EventsModel::CountChip(0, Protocol::Game::TalvorActivityCount::ByDungeon, left));
    // A card qualifies if it is active, has an item, and the server's count for the item's group
    // has ByDungeon as its maximum. A card without an item gives nullopt, and the chain stops
    // before count is read.
    const auto isOfDungeons = [](const auto& card) {
        const auto count = card.rect->MyNode().Active() && card.item ? M().TryCount(uint16_t(card.item->Group)) : std::nullopt;
        return count && count->Max == Protocol::Game::TalvorActivityCount::ByDungeon;
    };
    const auto card = std::ranges::find_if(centre->Cards, isOfDungeons);
    // The list of activities depends on the day, so an absent card is noted as skipped and not as
    // a failure.
    if (card == centre->Cards.end())
        Skip("Etkinlikler: −2 (zindan hakkı) kartı", "bugün listede yok — kural: «" + wanted + "»");
    else
        Check(card->count->Text() == wanted,
              Format("Etkinlikler «{0}» çipi «{1}» (14915 toplamı {2})", card->name->ShownText(), card->count->Text(), left));
    const int32_t cards = EventCounts::Check(*this);
    // With no cards at all nothing would have been compared, so at least one is demanded.
    Check(cards > 0, "Etkinlikler çipleri 14914 (+14915) ile aynı · " + EventCounts::Told());
    co_await Shot("etkinlikler");
    centre->Hide();
}

Routine ZelkW5J71cCanliTest::Closed()
{
    // Waits for Disabled and not just for a season that isn't on: the checks below would also pass
    // before the server had said anything.
    co_await WaitFor([] { return ZelkTalvorEvents::Get() && M().Avail == Talvor::TalvorAvail::Disabled; }, 25, "Talvor kapalı");
    Check(!M().DungeonsOn(), "Talvor kapalı, 14915 yok");
    // Without a season neither request may have gone out; 6 is the one that asks for the list of
    // dungeons.
    Check(std::ranges::none_of(M().Sent, [](const auto& request) { return request.Op == 5 || request.Op == 6; }),
          "19910 {5} / {6} gönderilmedi");
    client->ui->Dungeon->Toggle();
    co_await Seconds(1.2);
    Check(Ui().OldOpen() && !Ui().ModernOpen() && std::abs(Ui().WindowRect()->Size().X - 782) < 0.01f && Ui().Cards.size() == 10,
          "panel → ESKİ ZİNDANLAR (782 × 435, 10 satır), aynen");
    co_await Shot("eski_zindan");
    Ui().RequestClose();
    co_await Seconds(0.5);
    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(1.5);
    Check(client->ui->Activity->Open() && !UI::ZelkW5TalvorUi::Instance->Center->IsShown(),
          "radar «Etkinlik» → ESKİ etkinlik penceresi, çip yok");
    co_await Shot("eski_etkinlik");
    client->ui->Activity->Toggle();
}

Routine ZelkW5J71cCanliTest::OpenPanel()
{
    // Version and records are taken before the panel is toggled. A list that came earlier then
    // can't pass for the refresh, and only the messages of this opening are counted.
    const int32_t version = M().DungeonsVersion;
    const Records since(*this);
    client->ui->Dungeon->Toggle();
    // Waits for the window and the newer list together, but the two are checked apart below, which
    // tells which of them failed to come.
    co_await Await([&] { return M().DungeonsVersion > version && Ui().ModernOpen(); }, 6);
    co_await Seconds(0.6);
    Check(Ui().ModernOpen() && since.Sent(FmiCmd::FMI_CTOS_ER_PANELSTATE, 157, 1) == 1,
          "panel → MODERN Zindanlar, 4215 {157, 1} bir kez");
    Check(M().DungeonsVersion > version, "açılışta 19910 {6} → 14915 tazelendi");
}

void ZelkW5J71cCanliTest::CheckCards()
{
    const int32_t level = Ui().CurrentLevel();
    std::vector<std::string> wrong;
    for (const auto& card : Window().Cards()) {
        const auto row = M().TryDungeon(uint16_t(card.item.Scene));
        const bool isLocked = card.item.State == DgState::Locked;
        const std::string chip = UI::ZelkW5Pieces::ReadIfShown(card.chip);
        // The row is tested first because the later parts read it. For a player of level 40, a
        // dungeon from level 43 has to be locked and show no chip, while one within reach has to
        // show the entries used and the limit. The fee is compared both as a number and as the
        // text on the card.
        if (!row || isLocked != (level < card.item.MinLevel)
            || chip != (isLocked ? "" : UI::ZelkW5Ui::Up(UI::ZelkW5DungeonsModel::Chip(row->Today, row->Limit)))
            || card.item.Fee != row->Fee || !Base::Contains(card.meta->Text(), ZelkW5DungeonsWin::Fee(row->Fee)))
            wrong.push_back(Format("  uymuyor: sahne {0} görünen «{1}» ücret {2} «{3}» kilit {4}", card.item.Scene, chip,
                                   card.item.Fee, card.meta->ShownText(), isLocked));
    }
    // Mismatches are written out one by one ahead of the single verdict, so one run names each
    // wrong card.
    for (const std::string& line : wrong)
        Step(line);
    Check(wrong.empty() && Window().Cards().size() == Dungeon::ZelkDungeon::EntryRows().size(),
          "10 kart 14915 ile aynı (çip / ücret / kilit); başlık «" + Window().HeaderInfo() + "»");
    const int32_t total = UI::ZelkW5DungeonsModel::TotalLeft(Window().Items);
    Check(Window().HeaderInfo().ends_with(UI::ZelkW5DungeonsModel::T("HEAD_LEFT", total)), Format("başlık toplamı {0}", total));
}

// Takes the dungeon by value: the window's list may change once the entry is counted, while
// dungeon.Today has to stay the number from before.
Routine ZelkW5J71cCanliTest::Enter(DgItem dungeon)
{
    const int32_t home = client->SceneId;
    Window().Select(dungeon.Key);
    co_await Seconds(0.4);
    co_await Hands::Click(Window().SoloButton);
    co_await Seconds(0.4);
    Check(Base::Contains(Judges::Asked(), Base::Trim(UI::ZelkNoticeOut::MoneyJyt(dungeon.Fee))),
          "Tek gir → 92091 «" + Judges::Asked() + "»");
    if (!ZelkW5Modal::IsOpen())
        co_return;
    co_await Shot("onay");
    // Begins after the question is open, so that just the confirmation is recorded; it must send
    // exactly one request for entry.
    const Records since(*this);
    co_await Hands::Click(ZelkW5Modal::Current->ok);
    // The right scene alone isn't enough: the character must be in the world and the panel must
    // have closed.
    const auto isThere = [&] { return client->SceneId == dungeon.Scene && InWorld() && !Ui().Open(); };
    // Looks the row up again on each call, so the wait below can see the number rise, for instance
    // from 1 to 2.
    const auto today = [&] { return M().TryDungeon(uint16_t(dungeon.Scene))->Today; };
    co_await Await(isThere, 40);
    Check(since.Sent(FmiCmd::FMI_CTOS_ER_FUBEN_ENTEY_INFO) == 1,
          Format("4696 sahne {0} gönderildi (orijinal istek)", dungeon.Scene));
    // Format prints doubled braces as single ones, so the text reads 13856 {0}.
    Check(isThere(), Format("zindana girildi (sahne {0}), pencere kapandı (13856 {{0}})", client->SceneId));
    co_await Await([&] { return today() == dungeon.Today + 1; }, 15);
    Check(today() == dungeon.Today + 1, Format("14915 itmesi: sahne {0} bugün {1} → {2}", dungeon.Scene, dungeon.Today, today()));
    co_await Seconds(1);
    Chat(".fbleave");
    // The way out has to lead back to the scene noted before the entry, and the panel isn't opened
    // again until then.
    co_await WaitFor([&] { return client->SceneId == home && InWorld(); }, 45, ".fbleave");
    Step(Format(".fbleave → sahne {0}", client->SceneId));
    co_await Seconds(2);
    co_await OpenPanel();
    CheckCards();
    const auto& cards = Window().Cards();
    // The card is searched anew by its scene, as the panel has been opened afresh. The message is
    // built even if the check fails, hence the second test for the end of the list.
    const auto again = std::ranges::find(cards, dungeon.Scene, [](const auto& card) { return card.item.Scene; });
    Check(again != cards.end() && again->chip->Text() == UI::ZelkW5Ui::Up(UI::ZelkW5DungeonsModel::Chip(today(), dungeon.Limit)),
          Format("panel yeniden: kart «{0}», başlık «{1}»", again != cards.end() ? again->chip->Text() : "",
                 Window().HeaderInfo()));
    Window().Select(dungeon.Key);
    co_await Shot("hak_dustu");
    Ui().RequestClose();
    co_await Seconds(0.5);
}

}
