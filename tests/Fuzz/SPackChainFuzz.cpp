/*
 * Feeds the input to one chain reader twice and checks the size of the messages that come out.
 */
#include "Fuzz/Fuzz.h"
#include "Protocol/Game/Core/SPackChainReader.h"
#include "Protocol/Game/Core/SPackChainWriter.h"

#include <cstdlib>

using namespace Zelk::Protocol::Game;

std::vector<std::string> Fuzz::Seeds()
{
    SPackChainWriter writer(7);
    writer.Add(13299, 0, 0, 0, "tick");
    writer.Add(12009, 5, 1, 0, std::string(40, 'x'));
    writer.Add(13364, 1, 0, 0, std::string(1000, 'y'));
    std::vector<std::string> seeds = writer.Flush();
    // The joined blocks make a seed in which several arrive in one Feed.
    std::string all;
    for (const std::string& block : seeds)
        all += block;
    seeds.push_back(all);
    return seeds;
}

/// No message is longer than all that came.
void Fuzz::Run(std::string_view input)
{
    SPackChainReader reader;
    // The second round meets whatever the first left in the reader. By then twice the input has
    // come, hence the limit: 100 bytes allow 200.
    for (int times = 0; times < 2; times++)
        for (const SPackMessage& message : reader.Feed(input))
            if (message.Data.size() > 2 * input.size())
                std::abort();
}
