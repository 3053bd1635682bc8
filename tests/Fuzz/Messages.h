#pragma once

#include "Protocol/Game/Core/ArchiveReader.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "TestData/ModuleLink.h"

#include <string>
#include <string_view>
#include <vector>

/// For readers of the server's messages: an input is a message's number, its three parameters and its payload.
namespace Fuzz {

inline std::vector<std::string> Inputs(const std::vector<Zelk::Protocol::Game::SPackMessage>& messages)
{
    std::vector<std::string> inputs;
    for (const auto& m : messages)
        inputs.push_back(Zelk::Protocol::Game::ArchiveExtensions::Pack(m.Cmd, m.Para1, m.Para2, m.Para3) + m.Data);
    return inputs;
}

inline Zelk::Protocol::Game::SPackMessage ToMessage(std::string_view input)
{
    Zelk::Protocol::Game::ArchiveReader r(input);
    return {r.U16(), r.U16(), r.U16(), r.U16(), r.Bytes(r.Remaining())};
}

}
