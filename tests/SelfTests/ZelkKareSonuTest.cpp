/*
 * Checks that callbacks queued with Once run a single time, after the frame's LateUpdate calls,
 * and that one which throws neither stops the others nor goes unreported.
 */
#include "SelfTests/Graphics/ZelkKareSonu.h"

#include "Base/Guard.h"
#include "Engine/Core/World.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using SelfTests::ZelkKareSonu;

namespace {

struct Mover : Engine::Component {
    static constexpr int Order = 200;    // as speech bubbles
    std::string* Heard = nullptr;

    void LateUpdate() override { *Heard += "moved "; }
};

}

TEST(EndOfFrame, EachIsCalledOnceWhenAllHasMovedWhateverTheOthersThrow)
{
    TestData::CleanWorld clean;
    std::string heard;
    int reports = 0;
    const auto report = std::exchange(Base::Guard::Report, [&](const std::string&) { reports++; });
    ZelkKareSonu::Once([] { throw std::runtime_error("a broken look"); });
    ZelkKareSonu::Once([&] {
        heard += "a ";
        // Queued while the queue is being run, so it has to wait for the next frame: hence "moved
        // later " as the second string.
        ZelkKareSonu::Once([&] { heard += "later "; });
    });
    ZelkKareSonu::Once([&] { heard += "b "; });
    Engine::Node::Create("Mover")->Add<Mover>()->Heard = &heard;
    for (const char* const wanted : {"moved a b ", "moved later ", "moved "}) {
        Engine::World::Frame(0.1f);
        EXPECT_EQ(std::exchange(heard, {}), wanted);
    }
    // Report is global, and the lambda refers to a local of this test, so it must not outlive it.
    Base::Guard::Report = report;
    EXPECT_EQ(reports, 1);
}
