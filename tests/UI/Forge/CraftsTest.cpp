/*
 * Plays the crafts offered by two game characters through the real windows: joining soul stones,
 * lifting curses, brewing from recipes and producing by profession. A test takes its goods, opens
 * a window by asking the character, lays items down and clicks, then compares the bag, the notices
 * and the last result. Chance is taken out by chat commands that fix the roll before the click.
 * The production switch is static and outlives a game, so tests that turn it on have to turn it
 * off again.
 */
#include "Server/Forge/Crafts.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "Server/Items/Bag.h"
#include "Stage/AtTheSmith.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Forge/ZelkCurseUi.h"
#include "UI/Forge/ZelkGemComposeUi.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Forge/ZelkW5NpcCompoundUi.h"
#include "UI/Forge/ZelkW5ProSelectUi.h"
#include "UI/Items/ZelkW5ItemTip.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Server::Crafts;
using Craft::ZelkPharmacy;
using Curse::ZelkCurse;
using Engine::Key;

namespace {

constexpr int32_t Stone = 582540, BetterStone = 582508, Helm = AtTheSmith::Helm, Water = ZelkCurse::WaterId;
constexpr int32_t Sage = 424865, Potion = 412001, Jade = 424870;

class AtAMaster : public testing::Test {
protected:
    explicit AtAMaster(uint32_t npc, bool legacy = false) : Game({.LegacyHud = legacy}), Master(Game, npc) {}
    // Runs after a failed assertion too, so the next test does not start with production switched
    // on.
    ~AtAMaster() override { ZelkPharmacy::Ported = false; }

    static Items::ZelkInventory& Has() { return *Items::ZelkInventory::Instance; }
    static int32_t Count(int32_t kind) { return Has().CountInBag(kind); }
    // Needs at least one notice to have been shown, since back() on an empty list is undefined.
    static std::string Told() { return ZelkUiNotify::Recent().back().TextKey; }
    // Searches the whole log, so a line from an earlier step satisfies it as well.
    static bool Said(std::string_view text) { return ZelkChatBox::Current->LogText().find(text) != std::string::npos; }

    // Must stay declared before Master, which is built from it and so has to be destroyed first.
    PlayedGame Game;
    AtTheSmith Master;
};

// The parameter is the LegacyHud flag, so each of these tests runs once with the old display and
// once with the new.
class SoulMasterOfBothGenerations : public testing::WithParamInterface<bool>, public AtAMaster {
protected:
    SoulMasterOfBothGenerations() : AtAMaster(SoulMaster, GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Crafts, SoulMasterOfBothGenerations, testing::Bool());

TEST_P(SoulMasterOfBothGenerations, MakesOneStoneOfThree)
{
    const ZelkGemComposeUi& window = *ZelkGemComposeUi::Instance;
    auto& gems = *Game.Modules().GemCompose;
    Master.Take("gem");
    constexpr size_t own = 16;    // what the card itself gives
    EXPECT_EQ(Has().FirstInBag(Stone)->Raw->EffectValue[own], 74);
    std::string why;
    ASSERT_TRUE(Taken(gems.OpenAtNpc(), why)) << why;
    Game.Until("open", [&] { return window.Open(); });
    Game.Wait(1);
    Master.Put({Stone, Stone});
    // Counted before the click and subtracted after it, because the same notice may already be in
    // the list.
    const auto warnings = std::ranges::count(ZelkUiNotify::Recent(), "I.MUCEVHER.SENTEZ", &ZelkUiNotify::Entry::TextKey);
    Master.Click("RuhTasiPenceresi/Birleştir");
    EXPECT_EQ(std::ranges::count(ZelkUiNotify::Recent(), "I.MUCEVHER.SENTEZ", &ZelkUiNotify::Entry::TextKey) - warnings, 1);
    EXPECT_FALSE(gems.LastResult);

    // The third stone completes the set; the two laid down before the refused click are still in
    // the window.
    Master.Put({Stone});
    EXPECT_EQ(window.RateText() + ", " + window.ProductText(), "Kesin, Şafak Kartı 11");
    Master.Click("RuhTasiPenceresi/Birleştir");
    EXPECT_EQ(gems.LastResult.value().GotExcelId, BetterStone);
    EXPECT_TRUE(Said("→ Şafak Kartı 11"));

    // Fixes the next roll at a value that fails, and the three stones are lost all the same: none
    // is left in the bag or in the window.
    Game.Command(".ztl groll 100");
    Master.Put({Stone, Stone, Stone});
    EXPECT_EQ(Count(BetterStone), 1);    // it has made room
    Master.Click("RuhTasiPenceresi/Birleştir");
    EXPECT_FALSE(gems.LastResult->Success());
    EXPECT_EQ(Count(Stone) + gems.PanelCount(), 0);

    // Closing the window with a stone still in it must return that stone with its own effect
    // value, 80, unchanged.
    Master.Put({BetterStone});
    Master.Click("RuhTasiPenceresi/X");
    EXPECT_FALSE(window.Open() || gems.IsOpen());
    EXPECT_EQ(Count(BetterStone), 1);
    EXPECT_EQ(Has().FirstInBag(BetterStone)->Raw->EffectValue[own], 80);
}

TEST_P(SoulMasterOfBothGenerations, GivesAStoneBackBeyondTheThirdRowOfTheBag)
{
    Master.Take("gem");
    Master.Ask({AskGems});
    Master.Put({Stone});
    // Fills up the bag first, so that the stone has to go back to a cell further down.
    Game.OnServer([](Server::Player& player) { Server::Smith::Give(player, Helm, 24); });
    Game.Wait(1);
    Master.Click("RuhTasiPenceresi/Yuva");
    EXPECT_EQ(Count(Stone), 5);
    Game.Click("RuhTasiPenceresi/Yuva", 1);
    Game.Wait(2);
    EXPECT_EQ(Count(Stone), 6);
}

TEST_P(SoulMasterOfBothGenerations, LiftsACurseLevelByLevel)
{
    const ZelkCurseUi& window = *ZelkCurseUi::Instance;
    ZelkCurse& curse = *Game.Modules().Curse;
    Master.Take("curse");
    Game.Command(".ztl give 582540");
    Master.Ask({AskCurse});
    Master.Put({Stone});
    // A stone carries no curse, so the window turns it down with a notice.
    EXPECT_TRUE(Said(ZelkNoticeOut::T(ZelkCurse::TextNotCursedBox)));
    Master.Put({Helm, Water});
    EXPECT_TRUE(window.InfoText().ends_with("Lanet Seviyesi: 3")) << window.InfoText();

    Master.Click("LanetPenceresi/Tamam");
    // Escape closes only the question on top; the curse window stays open with its items, so the
    // next click can ask again.
    Game.Press(Key::Escape);
    EXPECT_TRUE(window.Open() && !window.ConfirmOpen());
    Master.Click("LanetPenceresi/Tamam");
    Master.Click("LanetPenceresi/Onay/Tamam");
    EXPECT_EQ(std::pair(curse.LastResult.value().Before, curse.LastResult->After), std::pair(3, 2));

    // With the roll fixed to fail, the helmet keeps the level 2 it reached in the first attempt.
    Game.Command(".ztl lroll 100");
    Master.Put({Water});
    Master.Click("LanetPenceresi/Tamam");
    Master.Click("LanetPenceresi/Onay/Tamam");
    EXPECT_FALSE(curse.LastResult->Success());
    Master.Click("LanetPenceresi/X");
    EXPECT_EQ(ZelkCurse::LevelOf(Has().FirstInBag(Helm)), 2);
    EXPECT_EQ(Count(Water), 1);
}

TEST_P(SoulMasterOfBothGenerations, AsksAgainWhenAnotherItemWasLaidDownMeanwhile)
{
    ZelkCurse& curse = *Game.Modules().Curse;
    Master.Take("curse");
    Master.Take("curse");
    Master.Ask({AskCurse});
    Master.Put({Helm, Water});
    Master.Click("LanetPenceresi/Tamam");
    // The open question was about the first helmet. Confirming it after the swap must only ask
    // anew, so there is no result until the second confirmation.
    Master.Put({Helm});
    Master.Click("LanetPenceresi/Onay/Tamam");
    EXPECT_FALSE(curse.LastResult);
    Master.Click("LanetPenceresi/Onay/Tamam");
    EXPECT_TRUE(curse.LastResult.value().Success());
}

TEST(SoulMasterOnAPhone, LeavesTheFirstCellOfTheBagFree)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    AtTheSmith master(game, SoulMaster);
    master.Take("gem");
    master.Ask({AskGems});
    // Compares the X of a window corner with that of the stone's cell: the window has to end to
    // the left of the cell, or it would cover it.
    EXPECT_LT(ZelkGemComposeUi::Instance->Win->WorldCorners()[3].X, master.CellOf(Stone).WorldCorners()[0].X);
}

TEST(Production, HasAButtonInAPhonesMenu)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkUretim"}, .Screen = Vec2{1600, 720}});
    ZelkPharmacyUi::Pharmacy()->SelectPro(0);
    game.Settle();
    game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    game.Wait(0.5f);
    game.Play(SelfTests::Hands::Tap("Ek_Uretim"));
    game.Wait(0.5f);
    EXPECT_TRUE(game.Ui->Pharmacy->Open());
    // Reset by hand, as this test has no fixture to do it. The expectation above does not end the
    // test when it fails, so this line is still reached.
    ZelkPharmacy::Ported = false;
}

TEST_P(SoulMasterOfBothGenerations, AGameMasterCursesWhatIsWorn)
{
    Game.Command(".ztl give 290017");
    Game.Ui->Items->ToggleBag();
    Game.Wait(1);
    Master.Put({Helm});
    // at(0) throws when nothing is worn, which ends the test here instead of passing a bad slot to
    // the command.
    const auto worn = Game.Modules().Curse->Items.InPanel(Items::ZelkPanels::Equipment).at(0);
    Game.Command(Base::Format(".lanet set {0} 3", worn->X));
    Game.Command(".lanet ver 2");
    // Looked up again by Erid, so the level is read from the item as it is after the command.
    EXPECT_EQ(ZelkCurse::LevelOf(Game.Modules().Curse->Items.Find(worn->Erid)), 3);
    EXPECT_EQ(Count(Water), 2);
}

TEST(Production, IsSwitchedOnByTheCommandLine)
{
    const PlayedGame game({.Arguments = {"-zelkUretim"}});
    // Reads the switch and clears it in one step, leaving nothing behind for later tests.
    EXPECT_TRUE(std::exchange(ZelkPharmacy::Ported, false));
}

class AtTheCraftswoman : public AtAMaster {
protected:
    AtTheCraftswoman() : AtAMaster(Craftswoman) {}
};

TEST_F(AtTheCraftswoman, HerRecipesTurnHerbsAndGoldIntoPotions)
{
    ZelkW5NpcCompoundUi& window = *ZelkW5NpcCompoundUi::Instance;
    Master.Take("recipes");
    const int32_t potions = Count(Potion), sage = Count(Sage);
    const int64_t money = Has().TotalMoney();
    Master.Ask({AskRecipes});
    EXPECT_TRUE(window.TabShown(3) && !window.TabShown(4));
    EXPECT_TRUE(window.CellIcon(5) && !window.CellIcon(6));
    // No recipe has been picked yet, so the button only brings up a notice.
    Master.Click("compoundbtn");
    EXPECT_EQ(Told(), "35491:I.NPC_SENTEZ");

    Master.Click("COMMON_COMPUOD/Y0_0");
    EXPECT_TRUE(ZelkW5ItemTip::IsShown());
    EXPECT_EQ(window.EffectCell(), 0);
    Game.Click("compoudnum");
    Game.Type("99");
    Game.Wait(0.2f);
    // The typed 99 is cut down to 49, and even that is refused with a different notice.
    EXPECT_EQ(window.CountText(), "49");
    Master.Click("compoundbtn");
    EXPECT_EQ(Told(), "81567:I.NPC_SENTEZ");

    // One potion takes two sage. With 11 sage this types 4, the plus button makes it 5, and 5
    // potions cost 50000; the division comes first, so the odd herb is not charged for.
    window.TypeCount(std::to_string(sage / 2 - 1));
    Master.Click("picadd");
    EXPECT_FALSE(window.StuffTinted(0));
    Master.Click("compoundbtn");
    EXPECT_EQ(Count(Potion) - potions, sage / 2);
    EXPECT_EQ(money - Has().TotalMoney(), sage / 2 * 10000);
    // Less than two sage remain, so the ingredient is now marked as lacking.
    EXPECT_TRUE(window.StuffTinted(0));
    EXPECT_TRUE(ZelkUiNotify::Find("[Can İksiri] üretildi"));

    Master.Click("COMMON_COMPUOD/Sekme1");
    // Changing the tab drops the chosen recipe and its ingredients and sets the count back to 1.
    EXPECT_EQ(std::tuple(window.CountText(), window.EffectCell(), window.StuffIcon(0)), std::tuple("1", -1, false));
    // Tab 4 is not shown, so pressing it must leave tab 1 selected.
    window.PressTab(4);
    EXPECT_EQ(window.TabSelected(), 1);
    EXPECT_TRUE(Game.Client->CommandsBlocked());
    Game.Press(Key::Escape);
    EXPECT_FALSE(window.Open() || Game.Client->CommandsBlocked());
}

TEST_F(AtTheCraftswoman, AJewellerLearnsHisTradeAndProduces)
{
    const ZelkW5ProSelectUi& choice = *ZelkW5ProSelectUi::Instance;
    const ZelkPharmacyUi& window = *Game.Ui->Pharmacy;
    Master.Take("produce");
    Master.Ask({AskProfession});
    // While production is switched off, asking for a profession opens nothing.
    EXPECT_FALSE(choice.Shown());
    ZelkPharmacy::Ported = true;
    // Without a profession the key opens no window but gives the reason, both as the last result
    // and as a notice.
    Game.Press(Key::O);
    EXPECT_FALSE(window.Open());
    EXPECT_EQ(window.LastResult, "Henüz üretim mesleği öğrenmediniz");
    EXPECT_EQ(UI::ZelkUiNotify::Recent().back().Text, window.LastResult);

    Master.Ask({AskProfession});
    Master.Click("LIANDAN_BTN");
    EXPECT_EQ(Told(), "10916:P1-9");
    Game.Press(Key::Escape);
    Master.Click("ZHUYU_BTN");
    Master.Click("STUDY_BTN");
    EXPECT_FALSE(choice.Shown());

    Game.Press(Key::O);
    Game.Wait(0.3f);
    EXPECT_NE(window.DetailText().find("Ham Yeşim  10 / 2"), std::string::npos) << window.DetailText();
    // Fixes the roll, presses the button and returns the window's message; the short wait is too
    // brief for a second run to be accepted.
    const auto produce = [&](const char* roll) {
        Game.Command(std::string(".ztl proll ") + roll);
        Master.Click("UretimPenceresi/Üret", 0.5f);
        return Game.Read("UretimPenceresi/Bilgi");
    };
    EXPECT_NE(produce("50").find("Üretim başarılı"), std::string::npos);
    EXPECT_NE(produce("50").find("Çok hızlı"), std::string::npos);
    Game.Wait(3);
    EXPECT_NE(produce("100").find("Üretim başarısız"), std::string::npos);
    // Of 10 jade, the success and the failure used 2 each and the hurried attempt none, which
    // leaves 6 and a single ring.
    EXPECT_EQ(std::pair(Count(AtTheSmith::Ring), Count(Jade)), std::pair(1, 6));

    Master.Click("UretimPenceresi/>");
    // One step forward shows recipes 15 to 17, so a full page holds 14.
    EXPECT_NE(Game.Read("UretimPenceresi/Sayfa").find("15–17 / 17"), std::string::npos);
    Master.Click("Tarif2");
    Master.Click("UretimPenceresi/Üret");
    EXPECT_EQ(window.LastResult, "Bunun için 50. seviye gerekir.");
    Game.Press(Key::Escape);
    EXPECT_FALSE(window.Open());

    // Leaving and entering again shows that the profession is kept beyond the session.
    Game.Leave();
    Game.Enter();
    EXPECT_TRUE(Game.Modules().Pharmacy->HasPro());
}

}
