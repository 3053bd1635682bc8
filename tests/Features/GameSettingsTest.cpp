/*
 * Checks that features read their settings from the game's data files, and that a feature closes
 * when its system switch is off. The first test points the data folders at the sample client,
 * collects one value from each of several loaders and compares them with a table. The second sets
 * one switch after another to 0 and asks the feature before and after. The folders and switches
 * are global to the program, so both tests put them back.
 */
#include "Features/Chat/ChatTalkConfig.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "GameData/Tables/CircleTaskParams.h"
#include "Net/ZelkNetConfig.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"
#include "UI/Social/ZelkW5GuildTexts.h"

#include <gtest/gtest.h>

using namespace Zelk;

/// The sample data has other values than the client: who gets those has asked by the right name, in the right file.
TEST(GameSettings, ComeFromTheFilesOfTheGame)
{
    const std::string client = TestData::SampleClient().string();
    const std::string before = std::exchange(Game::ZelkClientData::Root, client);
    const std::string tables = std::exchange(Items::ZelkItemTipData::DirOverride, client + "/erdata/Data");
    // Doubles let whole numbers, fractions and a switch share one table. The loaders run while the
    // table is being built, so the folders must be set before this line.
    const std::tuple<const char*, double, double> cases[] = {
        {"the level for a shout", Chat::ChatTalkConfig::Load().ShoutMinLevel, 9},
        {"seconds between two calls to the world", Chat::ChatTalkConfig::Load().WorldCallCooldown[3], 99},
        {"seconds between two calls to the scene", Repute::ZelkRepute::Config().SceneCallCooldown[0], 21},
        {"hired tasks a day", Quests::ZelkDailyTask::Params().EveryDayNum[1], 99},
        {"lines of the guild's fund", UI::ZelkW5GuildTexts::MoneyLogMax(), 499},
        {"minutes to hatch the fourth vessel", JiLian::ZelkJiLian::HatchMinutes(495002), 0.5},
        {"the level for the way home", Vip::ZelkVip::MinLevelToMain(), 12},
        {"the VIP pet's switch", Vip::ZelkVipPet::ClientSwitch(), 1},
        {"the chance of a star soul", XingHun::ZelkXingHunParams::Load().Cfg.AuguryProbability[0], 3001},
        {"seconds for the log-in", Net::ZelkNetConfig::LoginWaitSeconds(client), 59},
        {"the blue of a tip", std::round(Items::ZelkItemTipData::Color("Normal").B * 255), 237},
    };
    // EXPECT instead of ASSERT lets a failed row go on to the lines below, which restore the
    // folders.
    for (const auto& [what, value, expected] : cases)
        EXPECT_EQ(value, expected) << what;
    Game::ZelkClientData::Root = before;
    Items::ZelkItemTipData::DirOverride = tables;
}

TEST(GameSettings, ASwitchThatIsOffClosesItsFeature)
{
    using Game::ZelkSystemSwitcher::Override;
    TestData::ModuleLink server;
    Ztl::ZelkWarFlag flag(server.Link);
    Items::ZelkImpart impart(server.Link);
    server.EnterWorld();
    // The entries are functions and not values, because the same question is asked before and
    // after the switch changes.
    const std::pair<const char*, std::function<bool()>> features[] = {
        {"LinsShiSuccessUp", [] { return Ztl::ZelkSuccessBoost::SwitchOn(Ztl::ZelkSuccessBoost::BoostKind::LingShi); }},
        {"JingShiSuccessUp", [] { return Ztl::ZelkSuccessBoost::SwitchOn(Ztl::ZelkSuccessBoost::BoostKind::JingShi); }},
        {"FlagLevelUp", [&] { return flag.Opening(); }},
        {"QXImpartSwitch", [&] { return impart.Opening(Items::ZelkImpart::ImpartPanel); }},
    };
    for (const auto& [name, isOpen] : features) {
        EXPECT_TRUE(isOpen()) << name;
        // Just this one name is overridden, so the closing can come from no other switch; clearing
        // it afterwards lets the next feature start open.
        Override = {{name, 0}};
        EXPECT_FALSE(isOpen()) << name;
        Override.clear();
    }
}
