/*
 * Runs the dungeon window against the live game in two halves. Play goes on only if the HUD, the
 * table and both scenes are there; it then resets, adds money and lets the halves follow each
 * other. EnterAlone works through A's window and compares the day's counters from before and
 * after. In AskTeam B enters through his panel call, and the question this raises is read and
 * refused in A's window.
 */
#include "Features/Activity/ZelkDungeon.h"
#include "Game/Client/ZelkGameClient.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "SelfTests/Social/ZelkTradeAutoTest.h"
#include "UI/Activity/ZelkDungeonUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Dungeon::ZelkDungeon;
using Engine::Routine;
using Engine::Seconds;

namespace {

constexpr int32_t Alone = 38, Together = 10;    // scenes
constexpr int64_t Wealth = 5000;                // for the fees

/// A visits a dungeon alone, and is then asked whether his team may enter another one.
class DungeonTest final : public ZelkTradeAutoTest {
    Routine Play() override;
    Routine EnterAlone();
    Routine AskTeam();
    UI::ZelkDungeonUi& Window() const { return *Ui().Dungeon; }
};

const Scenario::Entry<DungeonTest> dungeonTest(ZelkTradeAutoTest::SpecOf("-zelkDungeonTest"));

Routine DungeonTest::Play()
{
    const auto* const table = ZelkDungeon::Table();
    // Both rows are looked up here although EnterAlone reads neither: AskTeam later uses the row
    // of Together without a null check.
    const bool isReady = NeedsLegacyHud() && table && ZelkDungeon::RowOfScene(Alone) && ZelkDungeon::RowOfScene(Together);
    Check(isReady, Format("zindan penceresi + ZelkDungeon + tablo ({0} satır)", table ? table->Count() : 0));
    if (!isReady)
        co_return;
    Chat(".resetfbtime");
    co_await AddMoney(Wealth);
    co_await EnterAlone();
    co_await AskTeam();
}

Routine DungeonTest::EnterAlone()
{
    // These values must be read before entering, because the check after it compares against them.
    // The home scene is kept so that A can be taken back at the end.
    const int32_t home = client->SceneId, before = SA->Dungeon->CountOf(Alone);
    const int32_t leftBefore = SA->Dungeon->RemainingToday(Alone, 0).value_or(0);
    Window().Toggle();
    co_await Redrawn();
    const auto rows = Base::Split(Window().RowsText, '\n', true);
    // The bar belongs to the prefix: "38|" finds scene 38, while a bare "38" would also match a
    // row that starts with 380.
    const auto row = std::ranges::find_if(rows, [](std::string_view each) { return each.starts_with(Format("{0}|", Alone)); });
    Check(row != rows.end(), Format("liste: {0} zindan; 38: '{1}'", rows.size(), row == rows.end() ? "" : *row));
    Window().SelectScene(Alone);
    co_await Redrawn();
    co_await Shot("ui_zindan");
    Window().EnterSelected();
    co_await WaitFor([] { return UI::ZelkMsgBallUi::ModalOpen(); }, 3, "Gir → 92091 onay kutusu");
    UI::ZelkMsgBallUi::AnswerPending(true);
    co_await WaitFor([this] { return client->SceneId == Alone && InWorld(); }, 30, "sahne 38'e giriş");
    co_await Seconds(1);
    const auto left = SA->Dungeon->RemainingToday(Alone, 0);
    // With a count of 2 and 3 left before, this wants 3 and 2 afterwards. An empty `left` equals
    // no number, so a missing remainder fails the check and is printed as -1.
    Check(client->SceneId == Alone && SA->Dungeon->CountOf(Alone) == before + 1 && left == leftBefore - 1,
          Format("Gir → sahne 38, bugünkü sayı {0} → {1}, kalan {2}", before, SA->Dungeon->CountOf(Alone), left.value_or(-1)));
    co_await Goto(home, 1.5);
}

Routine DungeonTest::AskTeam()
{
    const auto* const row = ZelkDungeon::RowOfScene(Together);
    PB->Command(".fbteam " + NameA());
    co_await Seconds(1.5);
    co_await PB->EnsureLevel(row->MinLevel);
    PB->Command(Format(".money {0}", Wealth));
    std::string why;
    // If B is turned away, no question can reach A, so the half ends here with the reason instead
    // of waiting for it.
    if (!Taken(SB->Dungeon->PanelEnter(row->TableIndex, Together), why))
        co_return Fail("B zindana giremedi: " + why);
    co_await WaitFor([this] { return Window().AskOpen(); }, 6, "A'ya onay sorusu");
    co_await Seconds(1.2);
    const auto ask = SA->Dungeon->PendingAsk;
    Check(Window().AskOpen() && Base::Contains(Window().AskText(), "girmek istiyor"),
          Format("A onay kutusu: '{0}' ({1:0} sn)", Window().AskText(), ask ? ask->SecondsLeft() : 0));
    co_await Shot("ui_zindan_onay");
    Window().AnswerPending(false);
    co_await WaitFor([this] { return !Window().AskOpen(); }, 3, "Reddet → kutu kapandı");
    // Two outcomes count as answered: the question is gone, or it is still held but marked
    // Answered.
    Check(!SA->Dungeon->PendingAsk || SA->Dungeon->PendingAsk->Answered, "Reddet → soru yanıtlandı");
    PB->Command(".fbteam off");
    co_await Seconds(1);
}

}

}
