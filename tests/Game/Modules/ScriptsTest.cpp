/*
 * Plays the server to several game modules: packets are said over a ModuleLink, and the test then
 * looks at the module's events, lists and the requests it sent. The script effects are different,
 * being free functions over shared state that has to be reset first. The cases lean towards short
 * data, repeated packets and lists that could grow without end.
 */
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Modules/ZelkRandActivity.h"
#include "Game/Modules/ZelkScriptEffects.h"
#include "Game/Modules/ZelkScriptPanels.h"
#include "Protocol/Game/World/FuncNpcInitData.h"
#include "TestData/ByteWriter.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;
using TestData::ByteWriter;

namespace {
constexpr uint16_t OpenPanel = 13523, RadarList = 13373, RadarAdd = 13374, RandomActivity = 13723;
}

TEST(ZelkScriptPanels, TellsTheWindowOfThePanel)
{
    TestData::ModuleLink server;
    ZelkScriptPanels panels(server.Link);
    std::string asked;
    const auto tasks = panels.TaskListRequested.Subscribe([&](uint32_t task) { asked += Base::Format("task {0} ", task); });
    const auto pages = panels.JiLianPageRequested.Subscribe([&](uint32_t panel) { asked += Base::Format("page {0} ", panel); });
    const auto others =
        panels.UnhandledPanel.Subscribe([&](int32_t panel, uint16_t, uint16_t) { asked += Base::Format("? {0} ", panel); });
    server.Say(OpenPanel, {131}, ByteWriter().U32(12).Bytes);
    // Two characters are too few for a 32-bit task number, so the event comes with 4294967295 in
    // its place instead of being left out.
    server.Say(OpenPanel, {131}, "12");
    server.Say(OpenPanel, {46});
    // None of these six reaches UnhandledPanel, which is why the text asked goes from page 46
    // straight to panel 6.
    for (const uint16_t read : {5, 13, 76, 154, 44, 158})    // by others, or by nobody
        server.Say(OpenPanel, {read});
    server.Say(OpenPanel, {6, 1, 2});
    EXPECT_EQ(asked, "task 12 task 4294967295 page 46 ? 6 ");
    EXPECT_EQ(panels.Unhandled, (std::deque<ZelkScriptPanels::Request>{{6, 1, 2}}));
    EXPECT_EQ(panels.DeadPanels, 2);

    // These are 600 more requests; both lists stop at 200, so a server that keeps asking cannot
    // fill the memory.
    for (int i = 0; i < 300; i++) {
        server.Say(OpenPanel, {6});
        server.Say(OpenPanel, {7});
    }
    EXPECT_EQ(panels.Unhandled.size(), 200u);
    EXPECT_EQ(panels.Opened.size(), 200u);
}

TEST(ZelkScriptEffects, OnlyWhatChangesBeginsOrEnds)
{
    using namespace ZelkScriptEffects;
    ResetForTests();
    // Fills the slots from the front and leaves the others empty. There are eight, so no more ids
    // than that may be given.
    const auto with = [](std::initializer_list<uint32_t> ids) {
        SlotArray slots;
        size_t i = 0;
        for (const uint32_t id : ids)
            slots[i++].Id = id;
        return slots;
    };
    // Each step is compared with the one before it, by id and not by slot: in the third, 5 moves
    // to the second slot and does not begin again. The same id twice counts as one.
    const struct {
        SlotArray Told;
        std::vector<uint32_t> Begins, Ends;
    } steps[] = {
        {with({5}), {5}, {}}, {with({5}), {}, {}},    {with({6, 5}), {6}, {}},
        {with({6}), {}, {5}}, {with({6, 6}), {}, {}}, {with({}), {}, {6}},
    };
    for (const auto& step : steps) {
        const Difference difference = Update(1, step.Told);
        std::vector<uint32_t> begins;
        for (const Slot& slot : difference.Add)
            begins.push_back(slot.Id);
        EXPECT_EQ(begins, step.Begins) << "step " << &step - steps;
        EXPECT_EQ(difference.Del, step.Ends) << "step " << &step - steps;
    }
    EXPECT_TRUE(PlayingOf(1).empty());

    // Eight slots of eight bytes each: place, link type and id, printed as id@place/type. An id of
    // 0xFFFFFFFF marks an empty slot. One byte less than these 64 and nothing is parsed.
    ByteWriter raw;
    raw.U16(3).U16(1).U32(77);
    for (int i = 1; i < 8; i++)
        raw.U32(0).U32(0xFFFFFFFF);
    EXPECT_EQ(Parse(raw.Bytes).value()[0].ToString(), "77@3/1");
    EXPECT_TRUE(Parse(raw.Bytes).value()[7].Empty());
    EXPECT_FALSE(Parse(std::string_view(raw.Bytes).substr(1)));
    Protocol::Game::FuncNpcInitData npc;
    // Ten effects are more than the eight slots hold, and the place -1 becomes 65535 in 16 bits.
    npc.ScriptEffects.resize(10, {.SingPlace = -1, .LinkType = 2, .EffectId = 9});
    EXPECT_EQ(FromInit(&npc)[7].ToString(), "9@65535/2");
    EXPECT_TRUE(FromInit(nullptr)[0].Empty());
}

TEST(ZelkRadarVip, AsksOnceForARegion)
{
    TestData::ModuleLink server;
    ZelkRadarVip radar(server.Link);
    // Scenes 30 to 39 make up section 3, and 99 belongs to none. The list for a section names its
    // first scene twice and the unknown 99 once, yet a single request for scene 30 may go out.
    radar.SectionOf = [](int32_t scene) { return scene == 99 ? std::nullopt : std::optional(uint32_t(scene / 10)); };
    radar.ScenesOf = [](uint32_t section) { return std::vector<int32_t>{int32_t(section) * 10, 99, int32_t(section) * 10}; };
    radar.SceneKnown = [](int32_t scene) { return scene != 99; };
    server.EnterWorld(31);
    EXPECT_EQ(server.TakeSent(), "18207 {30, 255, 0}");
    server.EnterWorld(32);
    server.EnterWorld(99);
    EXPECT_EQ(server.TakeSent(), "");
    server.EnterWorld(41);
    EXPECT_EQ(server.TakeSent(), "18207 {40, 255, 0}");

    const std::string shop = ByteWriter().I32(7).F32s({1.5f, 2}).U32(20).I32(3).Bytes;
    server.Say(RadarAdd, {30}, shop);
    EXPECT_TRUE(radar.Vips.empty()) << "its scene has no list yet";
    // Behind the header come one whole record of 20 bytes and one of 19, whose end is missing;
    // just the first is kept.
    server.Say(RadarList, {30, 1}, ByteWriter().U32s({0, 0, 3}).Raw(shop).Raw(shop.substr(1)).Bytes);
    ASSERT_EQ(radar.Vips[30].size(), 1u) << "the second one is not whole";
    EXPECT_EQ(radar.Vips[30][0].ToString(), "#7 (1.5, 2) ad 20 simge 3");
    // The same shop is added a second time; ids are not compared.
    server.Say(RadarAdd, {30}, shop);
    EXPECT_EQ(radar.Vips[30].size(), 2u);
    // Leaving also forgets which region was asked for, so scene 41 leads to a new request below.
    server.LeaveWorld();
    EXPECT_TRUE(radar.Vips.empty());
    server.EnterWorld(41);
    EXPECT_EQ(server.TakeSent(), "18207 {40, 255, 0}");
}

TEST(ZelkRadarVip, FindsTheScenesAroundInTheClientsData)
{
    // The root is shared by the whole program, so the old one is put back at the end. The checks
    // between are EXPECTs, which do not leave the test before that.
    const std::string before = std::exchange(ZelkClientData::Root, TestData::SampleClient().string());
    const auto section = ZelkRadarVip::DefaultSectionOf(1);
    const auto scenes = section ? ZelkRadarVip::DefaultScenesOf(*section) : std::nullopt;
    EXPECT_TRUE(scenes && std::find(scenes->begin(), scenes->end(), 1) != scenes->end());
    EXPECT_FALSE(ZelkRadarVip::DefaultSectionOf(-1));
    ZelkClientData::Root = before;
}

TEST(ZelkRandActivity, ShortensRevivals)
{
    TestData::ModuleLink server;
    const ZelkRandActivity activity(server.Link);
    // The ordinary rate comes last, so it also shows that the shortening ends with the activity.
    for (const auto& [id, rate] : {std::pair<uint16_t, float>(10, 1.0f / 3), {5, 1.0f / 3}, {15, 1.0f / 3}, {0, 1.0f}}) {
        server.Say(RandomActivity, {id});
        EXPECT_EQ(activity.Activity, id);
        EXPECT_EQ(activity.ReliveTimeRate, rate) << id;
    }
}
