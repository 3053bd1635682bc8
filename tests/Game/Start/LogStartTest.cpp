/*
 * Checks the limit on plain log lines, first on the Capped filter alone with a clock set by hand,
 * then on the handler that Boot installs before the existing one. Clock and handler are global, so
 * both tests put them back.
 */
#include "Net/ZelkDevLog.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Base::Log::Kind;

TEST(PlayersLog, LetsSoManyPlainLinesThroughASecond)
{
    int64_t now = 0;
    Base::Clock::Source = [&] { return Base::Clock::Reading{.Nanoseconds = now}; };
    std::vector<std::string> written;
    Net::ZelkDevLog::Capped log([&](const Base::Log::Line& line) { written.push_back(line.Text); });

    // 25 rounds of 20 ms fill half a second. Warnings don't count against the limit: 20 plain
    // lines and 25 warnings make 45. Up to round 20 lines come in pairs, so "20" has index 2 * 19
    // = 38.
    for (int i = 1; i <= 25; i++) {
        log({.Kind = Kind::Information, .Text = std::to_string(i)});
        log({.Kind = Kind::Warning, .Text = "warning"});
        now += 20'000'000;
    }
    EXPECT_EQ(written.size(), 45u);
    EXPECT_EQ(written[38], "20");

    written.clear();
    now += 500'000'000;    // a second after the first line
    log({.Kind = Kind::Information, .Text = "next"});
    log({.Kind = Kind::Information, .Text = "and next"});
    EXPECT_EQ(written, (std::vector<std::string>{"[ZELK] günlük sınırı: 5 satır atlandı", "next", "and next"}));
    Base::Clock::Source = nullptr;
}

TEST(PlayersLog, TakesThePlaceOfTheLogBefore)
{
    std::vector<std::string> written;
    const auto before = Base::Log::SetHandler([&](const Base::Log::Line& line) { written.push_back(line.Text); });
    // Verbose lets the 30 lines through, plus one from booting; otherwise the limit of 20 holds.
    for (const bool verbose : {true, false}) {
        Net::ZelkDevLog::SetForTests(verbose);
        Net::ZelkDevLog::Boot();
        for (int i = 0; i < 30; i++)
            Base::Log::Info("line");
        EXPECT_EQ(written.size(), verbose ? 31u : 20u);
        written.clear();
    }
    Net::ZelkDevLog::SetForTests({});
    Base::Log::SetHandler(before);
}
