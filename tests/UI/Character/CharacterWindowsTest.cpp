/*
 * Plays the character window with its attributes and titles, the achievements and the level-up
 * tip. Commands and direct changes on the server set the scene, clicks and keys act on the
 * windows, and what they show or what the client holds is compared with numbers worked out
 * beforehand. Answers come later than the deed, so the tests settle, wait or poll before they
 * read. A group of helpers puts gear straight into the server's list for one test that dresses and
 * undresses the player by turns. The title list's model is tested without a game.
 */
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkBattleAbility.h"
#include "Features/Character/ZelkLookMode.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "Server/Character/Attributes.h"
#include "Server/Character/Titles.h"
#include "Server/Forge/Smith.h"
#include "Server/Forge/Stargazer.h"
#include "Server/Items/Bag.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkAttribUi.h"
#include "UI/Character/ZelkTitleUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5LevelUpTipUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Key;

TEST(CharacterWindow, ShowsTheModelAndRisesWithANewWeapon)
{
    PlayedGame game;
    game.Command(".item 150001 1");
    game.Press(Key::C);
    ZelkW5CharWin& window = *ZelkW5CharWin::Current();
    game.Until("the model", [&] { return window.ModelShown(); });
    game.Wait(1);
    EXPECT_EQ(window.SlotsAdopted, 20);
    EXPECT_EQ(window.AttrShown("hp"), "560/560");
    game.Drag(game.See("Model/Onizleme"), game.See("Yuva_4"));
    EXPECT_LT(window.Yaw(), -20);

    const int before = std::stoi(*window.AttrShown("power"));
    // Goes through the bag as 40 places in rows of 8, so place 13 is column 5 of row 1. A cell may
    // be missing or empty, hence the checks before the kind is compared.
    for (int32_t place = 0; place < 40; place++)
        if (const auto cell = game.Ui->Items->FindCell(1, place % 8, place / 8);
            cell && cell->Item() && cell->Item()->ExcelId == 150001)
            cell->UseOrEquip();
    game.Until("more power", [&] { return std::stoi(*window.AttrShown("power")) > before; }, 5);

    // Read before the click, so the test holds whichever look he starts with. Right after the
    // change the box must show the new one and be locked.
    const bool dressed = game.Modules().LookMode->SelfDress();
    game.Click("Goster_0");
    game.Until("the other look", [&] { return game.Modules().LookMode->SelfDress() != dressed; }, 5);
    EXPECT_EQ(window.ShowChecked(ZelkW5CharWin::ShowDress), !dressed);
    EXPECT_FALSE(window.ShowEnabled(ZelkW5CharWin::ShowDress));
}

TEST(CharacterWindow, ARingsLifeIsHisForAsLongAsHeWearsIt)
{
    constexpr int32_t GoldRing = 310003;    // 84 life
    PlayedGame game;
    game.Command(".lv 8");    // to 20, when he may wear it
    game.Command(".item " + std::to_string(GoldRing));
    game.Press(Key::B);
    game.Press(Key::C);
    const auto shows = [](const char* life) { return ZelkW5CharWin::Current()->AttrShown("hp") == life; };
    game.Until("his own life", [&] { return shows("800/800"); });
    game.Click("W5Canta/H0_0", 1);
    // The ring raises only the most that he can have: 800/800 becomes 800/884, and the server has
    // to fill the rest before 884/884 can show.
    game.Until("room for more", [&] { return shows("800/884"); });
    game.OnServer([](Server::Player& player) { player.SetHp(player.MaxHp()); });
    game.Until("all of it", [&] { return shows("884/884"); });
    game.Click("W5Karakter/Yuva_" + std::to_string(Items::ZelkItemDb::Get(GoldRing)->DressPos), 1);
    // Taking it off at full life must also cut the life at hand, from 884 to 800, and not just the
    // maximum.
    game.Until("his own again", [&] { return shows("800/800"); });
}

namespace {

// Puts a new item straight into the player's list, with an id of its own but without any check of
// whether he may wear it. The reference leads to the entry in the list, so effects set through it
// count. Showing the outcome is left to the caller, as the test does with Attributes::Show.
Server::Item& Wear(Server::Player& player, uint32_t kind, int32_t place, int32_t panel = Items::ZelkPanels::Equipment)
{
    Server::Item item = Server::Bag::New(player.World.Rows, kind);
    item.Erid = player.World.NewErid();
    item.Panel = uint8_t(panel);
    item.X = uint8_t(place);
    return player.Who.Items.emplace_back(item);
}

void WearSealedBoots(Server::Player& player)
{
    // The 8 and the 40 add nothing as long as the seals are closed: the table below expects 7 pdef
    // from these boots, and 15 with 40 hp once they are open.
    Server::Item& boots = Wear(player, 320002, Items::ZelkDressPos::Foot);
    boots.SetEffect(16, 3, 8, 0, 1);
    boots.SetEffect(17, 4, 40, 0, 1);
}

void OpenTheirSeals(Server::Player& player)
{
    WearSealedBoots(player);
    // back() is the pair just added, so nothing may be put on in between. 3 << 16 sets bits 16 and
    // 17, the two numbers under which the effects were set.
    player.Who.Items.back().SubEffectFlag = 3 << 16;
}

void WearACard(Server::Player& player)
{
    // The card lies among the ring's gems and has no place of its own. Its 20 and 25 both end up
    // in patk, 45 together.
    auto& card = Wear(player, 310201, Items::ZelkDressPos::LeftRing).Gems.emplace_back();
    card.SetEffect(16, 73, 20, 0, 1);
    card.SetEffect(17, 700, 25, 0, 1);
}

// Kept apart from the whole suit so that the table can tell what the third piece changes: patk
// stays at 65, while pdef goes from 34 to 58 and hp gains 50.
void WearMostOfTheSuit(Server::Player& player)
{
    Wear(player, 150003, Items::ZelkDressPos::RightHand);
    Wear(player, 280003, Items::ZelkDressPos::Body);
}

void WearTheSuit(Server::Player& player)
{
    WearMostOfTheSuit(player);
    Wear(player, 290002, Items::ZelkDressPos::Head);
}

void FillAPage(Server::Player& player)
{
    int32_t place = 0;
    for (const uint32_t soul : {800210, 804210, 808210, 812210, 816210}) {
        // Three to a row: the fourth soul, place 3, goes to column 0 of row 1, and the fifth
        // beside it.
        Server::Stargazer::PutSoul(player, soul, Items::ZelkPanels::StarPage1, place % 3, place / 3);
        place++;
    }
}

void WearARelic(Server::Player& player)
{
    Wear(player, 490003, 0, Items::ZelkPanels::HousecarlEquip).SetEffect(16, 801, 12, 0, 1);
}
// A title is no item, so emptying the panels leaves it on. The test takes number 22 away
// separately, and the two numbers must agree.
void WearATitle(Server::Player& player) { Server::Titles::Give(player, 22); }

}

TEST(CharacterWindow, AllThatIsWornAddsWhatItsTipPromises)
{
    using Rows = std::map<std::string, int32_t>;
    // A row that Adds leaves out must stay as it was, for whole maps are compared. A name that
    // shown() doesn't read would become a row of its own and fail the comparison.
    const struct {
        const char* Name;
        void (*PutOn)(Server::Player&);
        Rows Adds;
    } kinds[] = {{"closed seals", WearSealedBoots, {{"pdef", 7}}},
                 {"opened seals", OpenTheirSeals, {{"pdef", 7 + 8}, {"hp", 40}}},
                 {"a card", WearACard, {{"patk", 20 + 25}, {"hp", 23}}},
                 {"a suit", WearTheSuit, {{"patk", 50 + 15}, {"pdef", 48 + 10}, {"hp", 50}}},
                 {"a suit without its helm", WearMostOfTheSuit, {{"patk", 50 + 15}, {"pdef", 34}}},
                 {"souls", FillAPage, {{"patk", 10 + 6}, {"pdef", 10}, {"hp", 10 + 10}, {"matk", 10}, {"hit", 10}}},
                 {"a relic", WearARelic, {{"patk", 12}}},
                 {"a title", WearATitle, {{"patk", 10}, {"pdef", 10}}}};
    PlayedGame game;
    game.Press(Key::C);
    game.Wait(1);
    const auto shown = [] {
        Rows rows;
        for (const char* const row : {"patk", "pdef", "hp", "matk", "hit"}) {
            const std::string text = *ZelkW5CharWin::Current()->AttrShown(row);
            // A range such as 12-18 gives 18, and 800/884 gives 884. Without either sign
            // find_last_of returns npos, and adding 1 wraps to 0, so the whole text is read.
            rows[row] = std::stoi(text.substr(text.find_last_of("-/") + 1));    // the highest
        }
        return rows;
    };
    // Read once for all kinds, so each has to leave nothing behind, or the next would start from
    // another sum.
    const Rows bare = shown();
    for (const auto& kind : kinds) {
        Rows dressed = bare;
        for (const auto& [row, more] : kind.Adds)
            dressed[row] += more;
        game.OnServer([&kind](Server::Player& player) {
            kind.PutOn(player);
            Server::Attributes::Show(player);
        });
        game.Settle();
        game.Wait(1);
        EXPECT_EQ(shown(), dressed) << kind.Name;

        game.OnServer([](Server::Player& player) {
            // Empties these panels completely, gear from before the test included. The comparison
            // with bare therefore needs him to start without any that counts in these rows.
            std::erase_if(player.Who.Items,
                          [](const Server::Item& item) { return Items::ZelkPanels::IsEquipLockPanel(item.Panel); });
            Server::Titles::Take(player, 22);
            Server::Attributes::Show(player);
        });
        game.Settle();
        game.Wait(1);
        EXPECT_EQ(shown(), bare) << kind.Name << " taken off";
    }
}

TEST(CharacterWindow, ATitleIsWornSeenByOthersAndTakenOff)
{
    PlayedGame game;
    // There are two clients here: other belongs to Bora's, own to the player's, and self is the id
    // by which both know the player.
    const Titles::ZelkTitles& other = *game.Join("Bora").Title;
    const Titles::ZelkTitles& own = *game.Modules().Title;
    const uint32_t self = own.Link.SelfCrid;
    for (const char* const command : {".unvan ver 20", ".unvan ver 21", ".unvan ver 23"})
        game.Command(command);
    game.Press(Key::C);
    game.Wait(1);
    game.Click("W5Karakter/Sekme1");
    game.Settle();
    game.Wait(0.2f);
    // Titles 20, 21 and 23 were given and the cards count from 0, so Kart1 is 21.
    game.Click("UnvanListesi/Kart1");
    game.Click("TakCikar");
    game.Until("seen by the other", [&] { return other.HonorOf(self) == 21; }, 5);
    game.Wait(0.2f);
    EXPECT_EQ(Titles::ZelkTitles::Plain(other.HeadText(self)), "<Rüzgârın Yoldaşı>");
    EXPECT_EQ(own.Visual->DrawnIcon(self), 21);
    EXPECT_TRUE(own.Visual->IsDrawn(self));
    EXPECT_TRUE(ZelkW5CharWin::Current()->TitleCardWorn(1));

    game.Click("TakCikar");
    game.Until("the picture gone", [&] { return own.Visual->DrawnIcon(self) == -1; }, 5);
}

TEST(CharacterWindow, PointsAreGivenOutAndTakenBack)
{
    PlayedGame game({.Arguments = {"-zelkAttribAllot"}});
    const Character::ZelkAttrib& attrib = *game.Modules().Attrib;
    game.Command(".attrreset");
    game.Press(Key::C);
    game.Wait(1);
    EXPECT_FALSE(game.Find("Satir_con/Ver")) << "nothing to give";
    EXPECT_EQ(ZelkW5CharWin::Current()->AttrShown("pdef"), "22") << "10 by birth and 12 by level";
    game.Command(".attrpoint 2");
    game.Wait(0.2f);
    EXPECT_EQ(game.Read("Grup_Nitelik/SerbestPuan"), "Serbest puan: 2");
    for (const char* const button : {"Satir_con/Ver", "Satir_dex/Ver"}) {
        game.Click(button);
        game.Settle();
        game.Wait(0.2f);
    }
    // One point each on top of 10 makes 11 + 11. With nothing left to give, the Ver buttons go,
    // and str, which got no point, offers none to take back.
    EXPECT_EQ(attrib.Con + attrib.Dex, 22);
    EXPECT_FALSE(game.Find("Satir_con/Ver"));
    EXPECT_FALSE(game.Find("Satir_str/Al"));
    game.Click("Satir_con/Al");
    game.Settle();
    EXPECT_EQ(attrib.Con, 10);
    EXPECT_EQ(attrib.FreePoints, 1);

    game.Command(".attrpoint 40");
    auto press = SelfTests::Hands::Click("Satir_con/Ver");
    // Held for 0.55 seconds, the press has to give exactly one point, from 10 to 11; another on
    // letting go would make 12.
    press.Steps[1].Seconds = 0.55f;
    game.Play(press);
    game.Settle();
    EXPECT_EQ(attrib.Con, 11) << "letting go gives no further point";
    // From 11 to 14 at least, so a full second has to bring three points or more.
    press.Steps[1].Seconds = 1;
    game.Play(press);
    game.Settle();
    EXPECT_GT(attrib.Con, 13) << "as long as it is pressed";
}

TEST(CharacterWindow, AFingerDrawsTheAttributesUpAndGivesAPoint)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkAttribAllot"}, .Screen = Engine::Vec2{1600, 720}});
    game.Command(".attrpoint 2");
    game.Ui->Items->ToggleEquip();
    game.Wait(1);
    for (const char* row : {"str", "wis", "con", "dex"}) {
        // The name at its full width may touch the sign but not run into it: a name at 10 that is
        // 60 wide needs the sign at 70 or later.
        const Box &name = game.See(Base::Format("Nitelikler/Satir_{0}/Ad", row)),
                  &sign = *Box::Of(*game.See(Base::Format("Nitelikler/Satir_{0}", row)).MyNode().FindChild("Al"));
        EXPECT_LE(name.Position().X + name.MyNode().Find<Engine::Ui::Label>()->PreferredWidth(), sign.Position().X) << row;
    }
    const Character::ZelkAttrib& attrib = *game.Modules().Attrib;
    // Noted before the swipe, so a swipe that presses a button on its way shows up as a point too
    // many.
    const int32_t before = attrib.Dex;
    game.Play(SelfTests::Hands::Swipe(game.See("Nitelikler/Satir_antipsn"), game.See("Nitelikler/Satir_patk")));
    game.Wait(1);
    game.Play(SelfTests::Hands::Tap(game.See("Nitelikler/Satir_dex/Ver")));
    game.Settle();
    EXPECT_EQ(attrib.Dex, before + 1);
}

TEST(CharacterWindow, TheLegacyOnesGiveOutPointsAndWearTitles)
{
    PlayedGame game({.LegacyHud = true, .Arguments = {"-zelkAttribAllot"}});
    Character::ZelkAttrib& attrib = *game.Modules().Attrib;
    game.Command(".unvan ver 20");
    game.Command(".unvan ver 21");
    game.Press(Key::C);
    game.Wait(0.2f);
    game.Click("Nitelikler/+");
    game.Ui->Attrib->Step(3, 1);
    game.Ui->Attrib->Step(2, -1);
    game.Click("Nitelikler/Uygula");
    game.Settle();
    EXPECT_EQ(attrib.Str + attrib.Wisdom + attrib.Dex + attrib.Con, 42);
    EXPECT_GE(attrib.Con, 11);
    std::string why;
    // Wash(3) takes from Con, and its answer changes the very field that is compared, so the old
    // value is kept here.
    const int32_t constitution = attrib.Con;
    EXPECT_TRUE(Taken(attrib.Wash(3), why)) << why;
    game.Settle();
    EXPECT_EQ(attrib.Con, constitution - 1);

    game.Click("UnvanDugmesi");
    game.Settle();
    game.Wait(0.2f);
    game.Click("UnvanPenceresi/Satir1");
    game.Until("worn", [&] { return game.Ui->Titles->SlotText(0) == "Arena Yıldızı"; }, 5);
}

TEST(Achievements, ANewOneShowsTheHintThatOpensTheWindow)
{
    PlayedGame game;
    game.Wait(1);
    ZelkW5AchievementUi& window = *ZelkW5AchievementUi::Instance;
    const int32_t before = Zelk::Achievements::ZelkAchievements::Main()->Points();
    EXPECT_GT(before, 0) << "for the levels that it has";
    EXPECT_FALSE(window.HintShown());
    game.Command(".lv 3");
    game.Until("the hint", [&] { return window.HintShown(); }, 5);
    EXPECT_EQ(window.HintTip().Shown(), "Tamamlanan başarımlar: Kalfa");

    game.Wait(0.2f);
    game.Click("W5BasarimIpucu/Simge");
    game.Wait(0.5f);
    EXPECT_EQ(window.PointsText(), std::to_string(before + 15));
    window.ShowPage(5);
    // He starts at 12, from where .lv 3 leads to 15, half of the 30 that this row asks for. The
    // count must be exactly 1, so a row listed twice fails as well.
    EXPECT_EQ(std::ranges::count(window.RowsText(), "23|açık|Usta|Seviyeye ulaş: 15 / 30|30"), 1)
        << testing::PrintToString(window.RowsText());
    game.Press(Key::Escape);
    EXPECT_FALSE(window.Open());
}

TEST(Achievements, TheirListIsDrawnByAFingerAndTurnedByAWheel)
{
    PlayedGame game({.Phone = true, .Screen = Engine::Vec2{1280, 576}});
    ZelkW5AchievementUi::Instance->OpenWindow();
    game.Wait(1);
    ZelkW5AchievementUi::Instance->ShowPage(5);
    game.Wait(0.5f);
    const Box& rows = game.See("W5Basarim_Pencere/Tur/Icerik");
    const SelfTests::Hands::Spot list = game.See("W5Basarim_Pencere/Tur/Gorunum");
    // The list has to follow the finger first; one notch of the wheel must then bring it back some
    // of the way.
    game.Play(SelfTests::Hands::Swipe(list, list.Screen + Engine::Vec2{0, 100}));
    game.Wait(1);
    const float drawn = rows.Position().Y;
    EXPECT_GT(drawn, 0);
    game.Play(SelfTests::Hands::Wheel(list, 1));
    game.Wait(1);
    EXPECT_LT(rows.Position().Y, drawn);
}

TEST(LevelUpTip, LeadsToTheButtonThatTakesTheLevel)
{
    PlayedGame game({.Level = 25});
    game.Wait(1);
    ZelkW5LevelUpTipUi& tip = *ZelkW5LevelUpTipUi::Instance;
    EXPECT_FALSE(tip.Shown());
    game.Command(Base::Format(".exp {0}", Game::ZelkCombatData::ExpToReach(26) - game.Client->combat->Exp));
    game.Until("the tip", [&] { return tip.Shown() && tip.RoleIcon; }, 5);
    game.Wait(0.2f);
    game.Click("SpecialTipIcon/picture");
    game.Wait(1);
    game.Click("Ekipman/levelup");
    ASSERT_TRUE(ZelkW5Modal::IsOpen());
    ZelkW5Modal::Current->Finish(true);
    game.Until("the level", [&] { return game.Client->combat->Level == 26 && !tip.Tipped; }, 5);
    game.Wait(0.5f);
    EXPECT_EQ(ZelkW5CharWin::Current()->LevelShown(), "26");
    // He was given just enough for 26 and so stands at its very beginning. Half of the stretch to
    // 27 must therefore read as 50.00%.
    game.Command(Base::Format(".exp {0}", (Game::ZelkCombatData::ExpToReach(27) - Game::ZelkCombatData::ExpToReach(26)) / 2));
    game.Wait(0.5f);
    EXPECT_EQ(ZelkW5CharWin::Current()->ExpShown(), "50.00%");
}

TEST(LevelUpTip, ComesAgainOnceTheExperienceWasBelowFull)
{
    PlayedGame game({.Level = 25});
    ZelkW5LevelUpTipUi& tip = *ZelkW5LevelUpTipUi::Instance;
    const int64_t enough = Game::ZelkCombatData::ExpToReach(30);
    // The order matters, as the tip remembers what came before: full at 25 brings it, still full
    // at 26 doesn't, 0 only makes it ready again, and full once more brings it back.
    const struct {
        int32_t Level;
        int64_t Exp;
        bool Comes;
    } steps[] = {{25, enough, true}, {26, enough, false}, {26, 0, false}, {26, enough, true}};
    for (const auto& step : steps) {
        tip.RoleIcon = false;    // he has seen it
        // Until it is set back to nullptr, the hook feeds the tip these standings in place of the
        // game's own.
        tip.SourceHook = [step] { return ZelkW5LevelUpTipUi::Standing{step.Level, step.Exp, true}; };
        game.Wait(1);
        EXPECT_EQ(tip.RoleIcon, step.Comes) << step.Level << " " << step.Exp;
    }
    tip.SourceHook = nullptr;
}

TEST(TitleModel, AColumnThatShrinksWhileScrolledLosesNoRow)
{
    ZelkW5TitleModel model;
    for (int32_t id = 1; id <= 10; id++)
        model.OnAdded({id, 0, std::to_string(id)}, false);
    model.Scroll(0, 9);
    // Scrolled by 9 among ten titles, the column stops at the last six, 5 to 10, under the -2 that
    // keeps the first place.
    EXPECT_EQ(model.Cols[0].LabelId, (std::array{-2, 5, 6, 7, 8, 9, 10}));
    for (int32_t id = 3; id <= 10; id++)
        model.OnRemoved(id);
    model.UpdateData();
    // Only 1 and 2 are left, so the old offset lies past the end and has to be drawn back for them
    // to show. Places without a title hold 0.
    EXPECT_EQ(model.Cols[0].LabelId, (std::array{-2, 1, 2, 0, 0, 0, 0}));
}

TEST(CharacterWindow, OthersSeeThePowerThatThePlayerSees)
{
    PlayedGame game({.Level = 60});
    constexpr int32_t sword = 150001;
    for (const char* const gain : {".skills 7", ".ztl give 150001 1"})
        game.Command(gain);
    game.OnServer([](Server::Player& player) {
        // The search has to succeed, which needs the command above to have put the sword among his
        // items on the server.
        Server::Item& item = *std::ranges::find(player.Who.Items, uint32_t(sword), &Server::Item::ExcelId);
        Server::Smith::Refine(player, item, 9);
        Server::Bag::Show(player, item);
    });
    const auto& bag = Items::ZelkInventory::Instance;
    std::string why;
    ASSERT_TRUE(Taken(bag->Equip(bag->FirstInBag(sword)), why)) << why;
    game.Settle();
    game.Wait(1);
    int32_t told = 0;
    // The server's sum is set against the one that the client works out by itself, so a bonus that
    // only one of them counts shows up here.
    game.OnServer([&](Server::Player& player) { told = Server::Attributes::Power(player); });
    EXPECT_GT(told, 0);
    EXPECT_EQ(told, Character::ZelkBattleAbility::Current(60));
}
