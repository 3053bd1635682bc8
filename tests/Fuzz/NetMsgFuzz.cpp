/*
 * Reads the input as a stream of messages, once as each side of the connection, and compares what
 * the messages write with the bytes they came from.
 */
#include "Fuzz/Fuzz.h"
#include "Protocol/EsLs/NetMsgReader.h"

#include <cstdlib>

using namespace Zelk::Protocol::EsLs;

std::vector<std::string> Fuzz::Seeds()
{
    const std::string answer = NetMsg{LoginMsg::MSG_LsToLogin_ValidateUserAccountBack, 0, "code"}.ToArray();
    return {answer, answer + NetMsg{LoginMsg::MSG_LsToLogin_AllowEnterGame, 0, std::string(160, 'x')}.ToArray(),
            NetMsg::Disconnect(4).ToArray()};
}

/// What was read writes the same bytes again.
void Fuzz::Run(std::string_view input)
{
    for (const bool serverSide : {false, true})
        MayRefuse([&] {
            // A fresh reader for each side, so nothing buffered carries over.
            NetMsgReader reader(serverSide);
            reader.Append(input);
            std::string again;
            while (const auto message = reader.TryRead())
                again += message->ToArray();
            // Read and buffered bytes must add up: of 100 bytes, messages of 60 leave 40 waiting.
            if (again != input.substr(0, again.size()) || again.size() + reader.Buffered() != input.size())
                std::abort();
        });
}
