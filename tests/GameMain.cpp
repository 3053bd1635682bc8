#include "Stage/GameLog.h"

#include <gtest/gtest.h>

/// What ends in a guard stops no game, but it fails the test.
static const bool failuresCount = [] {
    GameLog::Unforeseen = [](const std::string& failure) { ADD_FAILURE() << "the game's log: " << failure; };
    return true;
}();
