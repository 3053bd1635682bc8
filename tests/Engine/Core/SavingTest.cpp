/*
 * Checks that files are written in the background with the newest content winning, and that a
 * failed write is told to the caller, either thrown at once or through a callback later.
 */
#include "Engine/Core/Saving.h"

#include "Base/Files.h"
#include "Engine/Core/World.h"
#include "TestData/FullDisk.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct SavingTest : testing::Test {
    // The setting is shared by the whole program, so each test puts it back.
    ~SavingTest() override { Saving::Moment = _moment; }

    Base::Files::TemporaryFolder Folder;
    // The folder "new" doesn't exist yet; writing has to create it.
    const std::string File = (Folder.At() / "new" / "file").string();

private:
    const double _moment = Saving::Moment;
};

}

TEST_F(SavingTest, TheLastOneWins)
{
    for (int i = 0; i <= 20; i++)
        Saving::Write(File, std::to_string(i));
    Saving::Finish();
    EXPECT_EQ(Base::Files::Read(File), "20");
}

TEST_F(SavingTest, FailuresReachTheCallerOrComeLater)
{
    Saving::Write(File, "old");
    Saving::Finish();
    const TestData::FullDisk full(2);
    int failures = 0;
    const auto count = [&](const std::string&) { failures++; };
    Saving::Moment = 60;
    EXPECT_THROW(Saving::Write(File, "new", count), Base::IoError);
    Saving::Moment = 0;
    for (int i = 0; i < 5; i++)
        try {
            // A failure may be thrown here or reach the callback during a later frame. Both add to
            // the same count, so five writes must give five.
            Saving::Write(File, "new", count);
        } catch (const Base::IoError&) {
            failures++;
        }
    for (int i = 0; i < 10'000 && failures < 5; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        World::Frame(0.01f);
    }
    EXPECT_EQ(failures, 5) << "each is told once";
    EXPECT_EQ(Base::Files::Read(File), "old");
}
