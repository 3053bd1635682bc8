/*
 * Checks two helpers of the scenarios: one keeps track of the NPCs that a connection reports and
 * picks the nearest, the other gives the lines that a log has gained since a mark.
 */
#include "SelfTests/Social/BtTalk.h"
#include "Engine/Core/Node.h"
#include "Game/Modules/ZelkLink.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"

#include <gtest/gtest.h>

using namespace Zelk;
using SelfTests::BtTalk;

namespace {

Net::NpcObjectEvent Npc(uint32_t crid, uint32_t excelId, float x)
{
    const auto init = std::make_shared<Protocol::Game::FuncNpcInitData>();
    init->PosX = x;
    return {.Payload = {.Crid = crid, .ExcelId = excelId}, .Init = init};
}

class Quiet final : public SelfTests::Scenario {
    Engine::Routine Steps() override { co_return; }
};

}

TEST(BtTalk, FindsTheNearestNpcThatTheConnectionSees)
{
    const Engine::Ref<Engine::Node> node = Engine::Node::Create("talk");
    node->SetActive(false);    // the scenario doesn't begin
    Systems::ZelkLink link("test", {});
    // The talk learns of the NPCs from the link's events, so it has to exist before the first is
    // raised.
    const BtTalk talk(*node->Add<Quiet>(), link);
    link.Event.Raise(Npc(1, 30, 9));
    link.Event.Raise(Npc(2, 31, 3));
    link.Event.Raise(Npc(3, 30, 20));
    EXPECT_EQ(talk.Nearest(0, {0, 0}), 2u) << "any kind, but beside the point";
    // From 50 the nearest NPC stands at 20. A distance of 30 is too far when the kind is 0, and
    // the answer 0 means none.
    EXPECT_EQ(talk.Nearest(0, {50, 0}), 0u);
    EXPECT_EQ(talk.Nearest(30, {50, 0}), 3u) << "of a kind, at any distance";
    link.Event.Raise(Net::ObjRemovedEvent{.Crid = 3});
    EXPECT_EQ(talk.Nearest(30, {50, 0}), 1u);
    link.Event.Raise(Net::EnterRoomEvent());
    EXPECT_EQ(talk.Nearest(30, {50, 0}), 0u) << "those of the old scene are gone";
}

TEST(LinesSince, OutlivesTheOldestLines)
{
    std::deque<std::string> log = {"a", "same"};
    // The mark is the last line at this moment, the first of two with the same text.
    const SelfTests::LinesSince since(log);
    log.push_back("same");
    log.push_back("b");
    log.pop_front();
    EXPECT_EQ(since.Get(), (std::vector<std::string>{"same", "b"}));
    log.pop_front();
    // A search for the text of the mark would find the new line instead and return just "b".
    EXPECT_EQ(since.Get(), (std::vector<std::string>{"same", "b"})) << "the marked line itself was dropped";
    EXPECT_EQ(since.Count("am"), 1);
}
