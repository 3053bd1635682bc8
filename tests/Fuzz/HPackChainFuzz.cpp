/*
 * Parses the input as a chain of client messages, writes them one after another and demands the
 * very same bytes.
 */
#include "Fuzz/Fuzz.h"
#include "Protocol/Game/Core/HPackChainWriter.h"

#include <cstdlib>

using namespace Zelk::Protocol::Game;

std::vector<std::string> Fuzz::Seeds()
{
    HPackChainWriter writer;
    writer.Add(4223, 1, 2, 3, "hello");
    writer.Add(2109, 0, 0, 0, std::string(16, 'x'));
    writer.Add(18107, 0, 0, 0);
    return writer.Flush();
}

/// What was read writes the same chain again.
void Fuzz::Run(std::string_view input)
{
    std::string again;
    for (const HPackMessage& message : HPackChain::Parse(input))
        again += message.ToArray();
    // The comparison covers the length too, so a tail that was silently dropped also aborts.
    if (again != input)
        std::abort();
}
