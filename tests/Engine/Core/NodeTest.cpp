/*
 * Checks how nodes and their components live: waking, updating, failing, being destroyed, found,
 * moved and cloned. Test components append each callback to one shared string, and taking that
 * string empties it, so an expectation covers what happened since the last look. Switching a node
 * on or off is heard at once, while starts, updates and delayed destruction need a World::Frame.
 * The clone tests use components that list their fields, as that list decides what a copy
 * receives.
 */
#include "Engine/Core/Scene.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

std::string heard;    // what the components of a test say, in order

// Leaves the log empty, so calling it without using the result drops what setup has written.
std::string Heard() { return std::exchange(heard, {}); }

struct Teller : Component {
    std::string Name = "?";
    std::function<void()> OnWake, OnStart, OnUpdate, OnDisable, OnDestroyed;

    void Tell(const char* what, const std::function<void()>& then = {})
    {
        // Logged before the hook runs, so a hook that throws or destroys its own object is still
        // on record.
        heard += Name + what + " ";
        if (then)
            then();
    }
    void Wake() override { Tell(":wake", OnWake); }
    void Enable() override { Tell(":enable"); }
    void Start() override { Tell(":start", OnStart); }
    void Update() override { Tell(":update", OnUpdate); }
    void LateUpdate() override { Tell(":late"); }
    void Disable() override { Tell(":disable", OnDisable); }
    void Destroyed() override { Tell(":destroyed", OnDestroyed); }
};

struct Early : Teller {
    // Lower orders are updated first, whatever the order in which components were added.
    static constexpr int Order = -10;
};

template <typename T = Teller>
Ref<T> AddTo(const Ref<Node>& node, std::string name)    // named before it wakes
{
    // An active node would wake the component inside Add, and it would log as "?". Switching the
    // node off holds that back until the name is set. Components already on an active node hear a
    // disable and an enable on the way, which is why tests clear the log after setup.
    const bool active = node->ActiveSelf();
    node->SetActive(false);
    const Ref<T> teller = node->Add<T>();
    teller->Name = std::move(name);
    // Puts back the earlier state instead of plain true, so that an inactive node stays inactive.
    node->SetActive(active);
    return teller;
}

class NodeTest : public testing::Test {
protected:
    // The log outlives a single test. This body runs after the members below are built, so
    // whatever they caused is dropped as well.
    NodeTest() { heard.clear(); }

    // Has to stand before Top: members are built in this order, and the node belongs in the clean
    // world.
    TestData::CleanWorld Clean;
    Ref<Node> Top = Node::Create("Top");
};

}

TEST_F(NodeTest, CallbacksFollowTheActivityOfTheTree)
{
    const Ref<Node> below = Top->AddChild("Below");
    Top->SetActive(false);
    AddTo(Top, "a");
    AddTo(below, "b");
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "") << "nothing wakes on an inactive node";

    Top->SetActive(true);
    EXPECT_EQ(Heard(), "a:wake b:wake a:enable b:enable ") << "all are awake before the first is enabled";
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "a:start b:start a:update b:update a:late b:late ");

    below->SetActive(false);
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "b:disable a:update a:late ");
    // The child has its own switch, still off from above, so only "a" hears its parent go off and
    // on.
    Top->SetActive(false);
    Top->SetActive(true);
    EXPECT_EQ(Heard(), "a:disable a:enable ") << "what is switched off itself stays so";
    below->SetActive(true);
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "b:enable a:update b:update a:late b:late ") << "neither wakes nor starts twice";
}

TEST_F(NodeTest, UpdatesRunByOrderAndBeginInTheFrameAfter)
{
    const Ref<Teller> late = AddTo(Top, "late");
    AddTo<Early>(Top, "early");
    late->OnUpdate = [&] {
        // Adds once: with the new one there are three components. It wakes during this frame's
        // updates but starts in the next frame, ahead of all updates, and then follows "late",
        // which has the same order and is older.
        if (Top->Components().size() == 2)
            AddTo(Top, "new");
    };
    World::Frame(0.1f);
    Heard();
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "new:start early:update late:update new:update early:late late:late new:late ");
}

TEST_F(NodeTest, ASwitchTurnedOffAndOnEveryFrameCostsNoUpdates)
{
    const Ref<Teller> target = AddTo(Top, "t");
    World::Frame(0.1f);
    for (int frame = 0; frame < 2; frame++) {
        Heard();
        // If being enabled put a component off until a later frame, this one would never get an
        // update.
        target->SetEnabled(false);
        target->SetEnabled(true);
        World::Frame(0.1f);
        EXPECT_EQ(Heard(), "t:disable t:enable t:update t:late ");
    }
}

TEST_F(NodeTest, AFailingCallbackIsReportedByTypeAndStopsNobody)
{
    std::vector<std::string> reports;
    // The hook is global and the lambda refers to a local vector, so it is put back before the
    // first check that can leave the test early.
    const auto before = std::exchange(Base::Guard::Report, [&](const std::string& line) { reports.push_back(line); });
    const Ref<Teller> bad = AddTo<Early>(Top, "bad");
    AddTo(Top, "good");
    bad->OnStart = [] { throw Base::InvalidState("no map"); };
    // Using an empty reference throws MissingObject, which the guard reports like any other
    // failure.
    bad->OnUpdate = [] { Ref<Node>()->Destroy(); };
    Heard();
    World::Frame(0.1f);
    Base::Guard::Report = before;
    EXPECT_EQ(Heard(), "bad:start good:start bad:update good:update bad:late good:late ");
    ASSERT_EQ(reports.size(), 2u);
    // The report names the real type, Early, although the test holds the component as a Teller.
    EXPECT_EQ(reports[0], "Early.Start: InvalidState: no map");
    EXPECT_EQ(reports[1], "Early.Update: MissingObject: missing object: Node");
}

TEST_F(NodeTest, DestroyWaitsForTheEndOfTheFrame)
{
    const Ref<Node> below = Top->AddChild("Below");
    const Ref<Teller> a = AddTo(Top, "a"), b = AddTo(below, "b");
    World::Frame(0.1f);
    Heard();
    // Only marks the node: everything below it still gets this frame's updates. At the end all are
    // disabled before the first is told that it is destroyed.
    Top->Destroy();
    EXPECT_TRUE(Top && below && a && b);
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "a:update b:update a:late b:late a:disable b:disable a:destroyed b:destroyed ");
    // References notice the end of their object: they turn false, and using one throws.
    EXPECT_FALSE(Top || below || a || b);
    EXPECT_THROW(Top->SetActive(false), Base::MissingObject);

    const Ref<Node> other = Node::Create("Other");
    // After two frames 0.2 seconds have passed and the node is still there; the third makes 0.3
    // and ends it.
    other->Destroy(0.25f);
    World::Frame(0.1f);
    World::Frame(0.1f);
    EXPECT_TRUE(other);
    World::Frame(0.1f);
    EXPECT_FALSE(other);
}

TEST_F(NodeTest, WhoIsDismissedIsOutOfSightAtOnceAndEndsLater)
{
    const Ref<Teller> a = AddTo(Top, "a");
    World::Frame(0.1f);
    Heard();
    // Unlike Destroy, this disables at once, so the next frame brings no update, just the
    // destruction.
    Top->Dismiss();
    EXPECT_EQ(Heard(), "a:disable ");
    EXPECT_TRUE(Top && a);
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "a:destroyed ");
    EXPECT_FALSE(Top || a);
}

TEST_F(NodeTest, DestroyNowIsSafeFromTheObjectsOwnCallbacks)
{
    const Ref<Teller> first = AddTo(Top, "1"), second = AddTo(Top, "2");
    const Ref<Node> other = Node::Create("Other");
    const Ref<Teller> third = AddTo(other, "3");
    // In the expected log, "1" destroys itself in its update and so has no late update. "2" then
    // destroys the other node before "3" had its turn, so "3" is never updated.
    first->OnUpdate = [&] { first->DestroyNow(); };
    second->OnUpdate = [&] { other->DestroyNow(); };
    // Destroying again from within the destruction must not begin it anew: disable and destroyed
    // are each heard once.
    third->OnDisable = [&] { other->DestroyNow(); };
    third->OnDestroyed = [&] { third->DestroyNow(); };
    Heard();
    World::Frame(0.1f);
    EXPECT_EQ(Heard(), "1:start 2:start 3:start 1:update 1:disable 1:destroyed 2:update 3:disable 3:destroyed 2:late ");
    EXPECT_FALSE(first || other || third);
    EXPECT_EQ(Top->Components().size(), 1u);
}

TEST_F(NodeTest, ClearedChildrenAreGoneAtOnceAndEndLater)
{
    const Ref<Teller> star = AddTo(Top->AddChild("Star"), "old");
    // The children leave the tree immediately, which frees their names, but their components exist
    // until the end of the frame.
    Top->ClearChildren();
    EXPECT_EQ(Top->ChildCount(), 0u);
    EXPECT_TRUE(star);
    Top->AddChild("Star");
    World::Frame(0.1f);
    EXPECT_FALSE(star);
    EXPECT_EQ(Top->ChildCount(), 1u);
}

TEST_F(NodeTest, ChildrenAreFoundAndSorted)
{
    for (const char* name : {"a", "b", "c"})
        Top->AddChild(name)->AddChild("inner")->AddChild(std::string("deep ") + name);
    const auto names = [&] {
        std::string all;
        Top->EachChild([&](Node& child) { all += child.Name; });
        return all;
    };
    // Each move starts from the order the last one left. An index beyond either end is clamped: in
    // "abc", b to 99 gives "acb", then c to -5 gives "cab". The last row moves a child to where it
    // already is.
    const struct {
        const char* child;
        int index;
        const char* order;
    } moves[] = {{"a", 2, "bca"}, {"a", 0, "abc"}, {"b", 99, "acb"}, {"c", -5, "cab"}, {"a", 1, "cab"}};
    for (const auto& m : moves) {
        Top->FindChild(m.child)->SetSiblingIndex(m.index);
        EXPECT_EQ(names(), m.order) << m.child << " to " << m.index;
    }
    // FindChild follows a path from the direct children, so a bare "inner" finds nothing; FindDeep
    // searches all levels.
    EXPECT_EQ(Top->FindChild("b/inner/deep b"), Top->FindDeep("deep b"));
    EXPECT_FALSE(Top->FindChild("inner"));
    EXPECT_THROW(Top->Child(3), Base::ArgumentOutOfRange);
    // A node below its own descendant would close a ring, so this is refused.
    EXPECT_THROW(Top->SetParent(Top->FindDeep("deep c")), Base::ArgumentError);
}

TEST_F(NodeTest, TheWorldPlaceFollowsEveryParent)
{
    const Ref<Node> arm = Top->AddChild("Arm"), hand = arm->AddChild("Hand");
    hand->SetPosition({0, 0, 2});
    // The yaw of 90 carries the hand from {0, 0, 2} to {2, 0, 0}, though its own position is
    // untouched.
    arm->SetRotation(Quat::Euler(0, 90, 0));
    EXPECT_NEAR(Distance(hand->WorldPosition(), {2, 0, 0}), 0, 1e-5f);
    // The count must also change when a parent moves, as whoever compares it wants to know about
    // the place in the world.
    const uint32_t moves = hand->MoveCount();
    Top->SetPosition({0, 5, 0});
    EXPECT_NE(hand->MoveCount(), moves);
    EXPECT_NEAR(Distance(hand->WorldPosition(), {2, 5, 0}), 0, 1e-5f);

    Top->SetScale(2);
    const Vec3 before = hand->WorldPosition();
    // With true, place, scale and direction in the world are kept and the local values are worked
    // out anew. Without it, as below, the local values stay and the place in the world follows the
    // new parent.
    hand->SetParent(Node::Create("Other"), true);
    EXPECT_NEAR(Distance(hand->WorldPosition(), before), 0, 1e-5f);
    EXPECT_NEAR(hand->WorldScale().X, 2, 1e-5f);
    EXPECT_NEAR(Distance(hand->Forward(), {1, 0, 0}), 0, 1e-5f);
    hand->SetParent(arm);
    EXPECT_EQ(hand->Position(), before) << "keeps the place in the parent when not asked otherwise";
}

namespace {

struct Follower : Component {
    int Speed = 1;
    int Steps = 0;
    Ref<Node> Target, Guide;
    std::vector<Ref<Teller>> Friends;

    // Names the members that a clone takes over. Steps is left out on purpose of the test: a copy
    // begins with 0 again.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("speed", &Follower::Speed);
        visit("target", &Follower::Target);
        visit("guide", &Follower::Guide);
        visit("friends", &Follower::Friends);
    }
    // Logs the speed to show that a clone's fields are filled in before it wakes.
    void Wake() override { heard += "speed" + std::to_string(Speed) + " "; }
};

// Its references sit in records inside a list, so cloning has to descend through the Fields of
// both types to find them.
struct Route : Component {
    struct Stop {
        Ref<Node> At;
        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("at", &Stop::At);
        }
    };
    std::vector<Stop> Stops;
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("stops", &Route::Stops);
    }
};

}

TEST_F(NodeTest, RecordsOfACloneAlsoPointIntoIt)
{
    const Ref<Node> pattern = Scene::Templates().AddRoot("Pattern");
    // One stop lies inside the pattern and must be turned to the clone's own child; the other lies
    // outside and must stay as it is.
    pattern->Add<Route>()->Stops = {{pattern->AddChild("Stop")}, {Top}};
    const Ref<Node> clone = pattern->Clone(Top);
    EXPECT_EQ(clone->Find<Route>()->Stops.at(0).At, clone->FindChild("Stop"));
    EXPECT_EQ(clone->Find<Route>()->Stops.at(1).At, Top);
}

TEST_F(NodeTest, ACloneMayStandInWhatItCopies)
{
    const Ref<Node> inside = Top->AddChild("Inside");
    inside->AddChild("Deep");
    // The clone hangs below the very tree being copied. It must take the children as they were
    // before, or it would go on copying itself.
    const Ref<Node> clone = Top->Clone(inside);
    EXPECT_EQ(clone->Parent(), inside);
    ASSERT_EQ(clone->ChildCount(), 1u);
    ASSERT_EQ(clone->Child(0)->ChildCount(), 1u) << "without the clone itself";
    EXPECT_EQ(clone->Child(0)->Child(0)->Name, "Deep");
}

TEST_F(NodeTest, ACloneHoldsTheFieldsAndPointsIntoItself)
{
    const Ref<Node> pattern = Scene::Templates().AddRoot("Pattern");
    const Ref<Follower> follower = pattern->Add<Follower>();
    follower->Speed = 7;
    follower->Steps = 3;
    follower->Target = pattern->AddChild("Target");
    follower->Guide = Top;
    // An empty reference keeps its place in the list, so the copy has two entries as well.
    follower->Friends = {follower->Target->Add<Teller>(), nullptr};
    EXPECT_EQ(Heard(), "") << "templates never wake";

    const Ref<Node> clone = pattern->Clone(Top);
    // The Teller is "?" here because it has no Fields that could carry a name over.
    EXPECT_EQ(Heard(), "speed7 ?:wake ?:enable ") << "the fields are there before it wakes";
    const Ref<Follower> copy = clone->Find<Follower>();
    EXPECT_EQ(copy->Steps, 0) << "what Fields does not name starts anew";
    EXPECT_EQ(copy->Target, clone->FindChild("Target"));
    EXPECT_EQ(copy->Guide, Top);
    ASSERT_EQ(copy->Friends.size(), 2u);
    EXPECT_EQ(copy->Friends[0], copy->Target->Find<Teller>());
    EXPECT_FALSE(copy->Friends[1]);
}
