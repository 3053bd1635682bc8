#pragma once

#include "Base/Log.h"

#include <functional>
#include <mutex>
#include <string>
#include <vector>

/// Keeps the log of a game off the screen, unless ZELK_LOG asks for it. What ends in a guard or is an error counts as a failure:
/// all that nobody has taken when the game ends is `Unforeseen`.
class GameLog {
public:
    GameLog();
    GameLog(const GameLog&) = delete;
    ~GameLog();

    std::vector<std::string> TakeFailures();

    static inline std::function<void(const std::string&)> Unforeseen = [](const std::string&) {};    // fails the test

private:
    void Hear(const Zelk::Base::Log::Line& line);

    const bool _isLoud;
    std::mutex _lock;
    std::vector<std::string> _failures;
    const Zelk::Base::Log::Handler _before;
};
