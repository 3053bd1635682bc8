/*
 * Catches what the log writes by putting a handler of its own in place, then checks texts, kinds
 * and traces. The guard test goes the same way: an exception inside Guard::Run comes out as one
 * log line.
 */
#include "Base/Log.h"

#include "Base/Errors.h"
#include "Base/Guard.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Zelk::Base;

namespace {

struct LogTest : testing::Test {
    // SetHandler returns the handler it replaces. The destructor puts that one back, since this
    // one points into a fixture about to vanish.
    LogTest() : Before(Log::SetHandler([this](const Log::Line& line) { Lines.push_back(line); })) {}
    ~LogTest() override { Log::SetHandler(Before); }

    // Must stand above Before, whose initialization already installs the handler that fills it.
    std::vector<Log::Line> Lines;
    Log::Handler Before;
};

}

TEST_F(LogTest, WritesAPlainTextAsItStands)
{
    // Without arguments braces are plain text. With them, an inserted "{0}" isn't filled a second
    // time.
    Log::Info("13523 {7} …");
    Log::Warning("[ağ {0} ms] {1}", 12, "{0}");
    ASSERT_EQ(Lines.size(), 2u);
    EXPECT_EQ(Lines[0].Text, "13523 {7} …");
    EXPECT_EQ(Lines[0].Kind, Log::Kind::Information);
    EXPECT_EQ(Lines[1].Text, "[ağ 12 ms] {0}");
}

TEST_F(LogTest, AGuardReportsKindMessageAndCauses)
{
    // The inner exception travels as the cause of the outer one, and the line lists them from the
    // outside in.
    EXPECT_FALSE(Guard::Run("ZelkRain::Load", [] {
        try {
            throw EndOfData("row 7");
        } catch (...) {
            throw DataFormatError("rain.bin", std::current_exception());
        }
    }));
    ASSERT_EQ(Lines.size(), 1u);
    EXPECT_EQ(Lines[0].Kind, Log::Kind::Exception);
    EXPECT_EQ(Lines[0].Text, "ZelkRain::Load: DataFormatError: rain.bin <- EndOfData: row 7");
}

TEST_F(LogTest, TakesOneLineAtATimeFromManyThreads)
{
    // The handler pushes into a vector without a lock, so the log itself must call it for one line
    // at a time.
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([] {
            for (int line = 0; line < 500; line++)
                Log::Info("{0}", line);
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(Lines.size(), 2000u);
}

TEST_F(LogTest, CarriesACallStackWhereAsked)
{
    Log::SetTrace(Log::Kind::Error, true);
    Log::Error("bad");
    // The switch outlives the test, so it has to be turned off again.
    Log::SetTrace(Log::Kind::Error, false);
    Log::Error("bad");
    ASSERT_EQ(Lines.size(), 2u);
    EXPECT_NE(Lines[0].Trace.find("Log::Write"), std::string::npos);
    EXPECT_EQ(Lines[1].Trace, "");
}
