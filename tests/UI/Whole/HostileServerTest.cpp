/*
 * Feeds the client thousands of spoiled server messages and checks that it seldom drops the
 * connection and that its memory stops growing. It first records what the server sends while a
 * character enters and opens everything, and makes sure that this went without failures. Liar then
 * draws from the record and damages the copies, and Suffer sends them in batches and enters the
 * world again whenever the client has fallen out of it. It all runs once for each HUD.
 */
#include "Base/Random.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Server/Core/Player.h"
#include "TestData/HeapInUse.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Protocol::Game;

namespace {

using Heard = std::map<std::pair<uint16_t, uint16_t>, SPackMessage>;    // the longest of each number and first argument

/// Spoils what a server has really said: that gets past the readers' first checks, as noise alone would not.
class Liar {
public:
    Liar(const Heard& heard, uint64_t seed) : _dice(seed)
    {
        // Grouped by command, so that one heard with thirty first arguments is drawn no more often
        // than one heard with a single one. The record mustn't be empty, since Next picks from it.
        for (const auto& [kind, message] : heard)
            _truths[message.Cmd].push_back(message);
    }

    SPackMessage Next()
    {
        SPackMessage lie = OneOf(OneOf(_truths).second);
        // One lie in three is made up entirely. As 13000 stands three times among the five
        // numbers, three in five of these lie between 13000 and 13999.
        if (Below(3) == 0)    // also what this server never says
            lie = {uint16_t(OneOf(Numbers) + Below(1000)), uint16_t(Below(24)), uint16_t(Below(4)), 0, Noise()};
        // Counts down to zero inclusive, so there are one to four blows and never none.
        for (int32_t blows = Below(4); blows >= 0; blows--)
            Spoil(lie);
        return lie.Cmd == FmiCmd::FMI_STOC_ENTERROOM ? Next() : lie;    // a false one ends the connection, as it should
    }

private:
    static constexpr uint16_t Numbers[] = {12000, 13000, 13000, 13000, 14000};
    static constexpr uint32_t Extremes[] = {0, 1, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, 0x7FC00000, 0x7F7FFFFF, 0xFF7FFFFF};

    int32_t Below(size_t count) { return _dice.Range(0, int32_t(count)); }
    template <typename Range>
    const std::ranges::range_value_t<Range>& OneOf(const Range& range)
    {
        return *std::next(std::begin(range), Below(std::size(range)));
    }

    std::string Noise()
    {
        std::string bytes(size_t(Below(400)), 0);
        // Three bytes in four are 0 or 1, so numbers read from the noise are often small enough to
        // be taken for real ones.
        for (char& byte : bytes)
            byte = char(Below(4) == 0 ? Below(256) : Below(2));
        return bytes;
    }

    void Spoil(SPackMessage& m)
    {
        const auto at = size_t(Below(m.Data.size()));
        const uint32_t extreme = OneOf(Extremes);
        switch (Below(8)) {
        case 0: m.Data.resize(at); break;
        case 1: m.Data += Noise(); break;
        case 2: m.Para1 = uint16_t(Below(40)); break;
        // The cast keeps the low 16 bits: 0x7FFFFFFF arrives as 0xFFFF, and 0x80000000 as 0.
        case 3: (Below(2) ? m.Para2 : m.Para3) = uint16_t(Below(2) ? extreme : Below(300)); break;
        case 4: m.Data.replace(at, 1, 1, char(Below(256))); break;
        // Three blows in eight end here. Near the end of the data fewer than four bytes are left
        // to replace, so the message grows: at the last byte, one goes and four come.
        default: m.Data.replace(at, sizeof extreme, reinterpret_cast<const char*>(&extreme), sizeof extreme);
        }
    }

    Base::Random _dice;
    std::map<uint16_t, std::vector<SPackMessage>> _truths;
};

/// Returns how often the client has given the connection up.
int32_t Suffer(PlayedGame& game, Liar liar, int32_t count)
{
    constexpr int32_t atOnce = 25;
    int32_t breaks = 0;
    // A break is noticed once for each batch of 25, so 10,000 lies can give 400 at most, and the
    // test allows 9 of these.
    for (; count > 0; count -= atOnce) {
        game.OnServer([&](Server::Player& player) {
            for (int32_t i = 0; i < atOnce; i++)
                player.Send(liar.Next());
        });
        if (!game.Client->InTheWorld()) {
            breaks++;
            game.Enter();
        }
    }
    return breaks;
}

struct HostileServer : testing::TestWithParam<bool> {};

}

INSTANTIATE_TEST_SUITE_P(Whole, HostileServer, testing::Bool(), [](auto run) { return run.param ? "Legacy" : "W5"; });

TEST_P(HostileServer, TenThousandLiesNeitherBreakNorSwellTheGame)
{
    constexpr size_t slack = 2 << 20;
    const uint64_t seed = Base::Random().Next();
    PlayedGame game({.Level = 49, .LegacyHud = GetParam(), .Company = true, .Enters = false});
    Heard heard;
    {
        const auto listening = game.Client->NetEventSeen.Subscribe([&](const Net::NetEvent& e) {
            // The entry starts out empty, so the first message of a kind is taken, and later ones
            // if they are at least as long. The block ends the listening before the lies begin.
            if (const auto* const raw = e.As<Net::RawGameEvent>())
                if (SPackMessage& kept = heard[{raw->Msg.Cmd, raw->Msg.Para1}]; raw->Msg.Data.size() >= kept.Data.size())
                    kept = raw->Msg;
        });
        game.Enter();
        WholeGame::OpenEverything(game, 6);
    }
    ASSERT_GT(heard.size(), 80u);
    EXPECT_EQ(game.TakeFailures(), std::vector<std::string>()) << "before the first lie";

    EXPECT_LT(Suffer(game, Liar(heard, seed), 10'000), 10);
    // Both runs of 2,000 use one seed and so tell the same lies. The first lets the client build
    // what it keeps; the second may then add less than 2 MiB, about 1 KiB a lie.
    Suffer(game, Liar(heard, seed), 2'000);
    const size_t before = TestData::HeapInUse();
    Suffer(game, Liar(heard, seed), 2'000);
    EXPECT_LT(TestData::HeapInUse(), before + slack);
    game.TakeFailures();    // a lie may be complained of, and a click may come to nothing
    game.TakeSilences();
}
