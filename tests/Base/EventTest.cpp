/*
 * Checks that an event stays in order when its subscribers join, leave, die or throw during a
 * raise. Subscribers run in the order they came, so a troublesome one placed first can affect
 * those behind it.
 */
#include "Base/Event.h"

#include "Base/Errors.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using Zelk::Base::Event;
using Zelk::Base::Subscription;

TEST(Event, SurvivesChangesWhileRaising)
{
    Event<> event;
    std::string heard;
    Subscription late, second, third;
    const Subscription first = event.Subscribe([&] {
        heard += "1";
        second.End();
        // heard is "1231" here in the second round, so late is subscribed only once. That round
        // has only 1 and 4 left, which gives 12314.
        if (heard == "1")
            late = event.Subscribe([&] { heard += "4"; });
    });
    second = event.Subscribe([&] { heard += "2"; });
    third = event.Subscribe([&] {
        heard += "3";
        third.End();
    });

    event.Raise();
    EXPECT_EQ(heard, "123") << "who left is still called this once, who came waits";
    event.Raise();
    EXPECT_EQ(heard, "12314");
}

TEST(Event, WhoDiedDuringARaiseIsSkipped)
{
    struct Window : Zelk::Base::Subscriber {
        explicit Window(int& calls) : Calls(calls) {}
        void OnChanged() { Calls++; }
        int& Calls;
    };
    Event<> event;
    int calls = 0;
    auto left = std::make_unique<Window>(calls), kept = std::make_unique<Window>(calls);
    const Subscription first = event.Subscribe([&] {
        // Runs before both windows, so left is dead when its turn comes; in the second round left
        // is empty and nothing is done.
        if (left) {
            event.Unsubscribe<&Window::OnChanged>(left.get());
            left.reset();    // had ended its subscription and dies all the same
        }
    });
    event.Subscribe<&Window::OnChanged>(left.get());
    event.Subscribe<&Window::OnChanged>(kept.get());

    event.Raise();
    EXPECT_EQ(calls, 1);
    event.Unsubscribe<&Window::OnChanged>(kept.get());
    event.Raise();
    EXPECT_EQ(calls, 1);
}

TEST(Event, AGuardedSubscriberFailsAlone)
{
    Event<int> event;
    int sum = 0;
    // Comes first, so good is reached only if the exception was caught.
    const Subscription bad = event.Subscribe([](int) { throw std::runtime_error("bad"); });
    const Subscription good = event.Subscribe([&](int value) { sum += value; });

    event.RaiseGuarded("test", 2);
    EXPECT_EQ(sum, 2);
    EXPECT_THROW(event.Raise(3), std::runtime_error);
    EXPECT_EQ(sum, 2) << "unguarded, the first failure ends the round";
}

TEST(Event, SubscriptionsMayOutliveTheEvent)
{
    Subscription left;
    {
        Event<> event;
        left = event.Subscribe([] {});
    }
    // The event is gone, so End must not reach for it.
    left.End();
}

namespace {

struct Failing : Zelk::Base::Subscriber {
    void OnPosted(int) { throw std::runtime_error("bad"); }
};

}

TEST(Event, AFailingSubscriberIsKnownByItsName)
{
    Event<int> posted;
    Failing listener;
    posted.Subscribe<&Failing::OnPosted>(&listener);
    const Subscription plain = posted.Subscribe([](int) { throw std::runtime_error("worse"); });

    std::string failures;
    posted.RaiseEach(
        [&](std::string_view who, const std::exception_ptr& error) {
            failures += std::string(who) + ": " + Zelk::Base::Message(error) + "; ";
        },
        1);
    // Only the end is compared, as the name may begin with its namespaces. The lambda has no name,
    // hence the bare colon before worse.
    EXPECT_TRUE(failures.ends_with("Failing::OnPosted: bad; : worse; ")) << failures;
}
