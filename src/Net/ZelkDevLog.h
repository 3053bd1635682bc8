#pragma once

#include "Base/Clock.h"
#include "Base/Log.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Whether the client logs for developers: every message, and what players say. Players' logs hold neither.
namespace Zelk::Net::ZelkDevLog {

constexpr const char* ForceArg = "-zelkLog";
constexpr const char* QuietArg = "-zelkLogQuiet";

bool Verbose();                                   // decided once
void SetForTests(std::optional<bool> verbose);    // none: decides again
bool Decide(bool isEditor, bool devBuild, const std::vector<std::string>& args,
            const std::function<std::optional<std::string>(const char*)>& env);

std::string ChatText(std::string_view text);    // for a log line: its length unless verbose

void Boot();    // before the first scene: from here on the log is a developer's or a player's

/// A player's log: so many plain lines a second and no more. What went wrong always passes.
class Capped {
public:
    static constexpr int PerSecond = 20;

    explicit Capped(Base::Log::Handler inner) : _inner(std::move(inner)) {}
    void operator()(const Base::Log::Line& line);    // the log calls it for one line at a time

private:
    Base::Log::Handler _inner;
    Base::Clock::Stopwatch _clock;
    double _second = -1;    // when the lines that are counted began
    int _count = 0, _dropped = 0;
};

}
