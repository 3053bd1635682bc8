#pragma once

#include <string>
#include <string_view>
#include <vector>

/// What a run shows in the terminal: what helps there, and not the game's log.
namespace Zelk::App::Terminal {

/// Into a file, whose name is told. Where this is no terminal, or ZELK_LOG is set, the log stays.
void MoveLog();
bool HasMovedLog();    // also of a program that this one has started

void Say(std::string_view line);    // here, wherever the log goes
void TellUnknownSwitches(const std::vector<std::string>& arguments);
void Help();    // every switch and what it does

}
