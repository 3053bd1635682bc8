/*
 * Lets a phone-shaped game play its own tour and judges it only by the log lines it leaves.
 */
#include "Base/Log.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

using namespace Zelk;

TEST(MobileTour, VisitsEveryWindowAndEnds)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkM2Tur"}, .Screen = Base::Vec2{2340, 1080}});
    game.Command(".item 412000 3");
    std::string log;
    const auto before = Base::Log::SetHandler([&](const Base::Log::Line& line) { log += line.Text; });
    game.Wait(85);
    // The handler writes to the local string by reference, so the earlier one is put back before
    // that string goes.
    Base::Log::SetHandler(before);
    for (const char* line : {"[M2-TUR] eşya menüsü: «", "[M2-TUR] BİTTİ"})
        EXPECT_NE(log.find(line), std::string::npos) << line;
    EXPECT_EQ(log.find("düğme yok"), std::string::npos);
}
