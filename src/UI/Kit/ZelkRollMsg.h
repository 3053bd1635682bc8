#pragma once

#include "UI/Kit/ZelkUiNotify.h"

#include <functional>
#include <string>

/// The way of notices to where they are shown. Reading those that the server sends is not built yet.
namespace Zelk::UI::ZelkRollMsg {

struct Result {
    static constexpr uint16_t NoChannel = 65535;

    ZelkUiNotify::Kind Kind = ZelkUiNotify::Kind::Status;
    std::string Text;    // with the markup of game texts
    std::string Key;
    std::string Extra;
    uint16_t Channel = NoChannel;    // of the chat

    std::string ToString() const;
};

extern std::function<void(const Result&)> Show;    // set by who shows them

}
