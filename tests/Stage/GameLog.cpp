/*
 * Listens to the log for as long as the object lives, collects each distinct failure and hands on
 * those that nobody took.
 */
#include "Stage/GameLog.h"

#include "Base/Program.h"

using namespace Zelk;

// _before is the last member, so the lock and the list exist before the first line can come.
GameLog::GameLog()
    : _isLoud(Base::Program::Environment("ZELK_LOG")),
      _before(Base::Log::SetHandler([this](const Base::Log::Line& line) { Hear(line); }))
{}

GameLog::~GameLog()
{
    // Handler first, so that no line is added during the loop.
    Base::Log::SetHandler(_before);
    for (const std::string& failure : _failures)
        Unforeseen(failure);
}

std::vector<std::string> GameLog::TakeFailures()
{
    const std::lock_guard lock(_lock);
    return std::exchange(_failures, {});
}

void GameLog::Hear(const Base::Log::Line& line)
{
    const bool isFailure = line.Kind == Base::Log::Kind::Exception || line.Kind == Base::Log::Kind::Error;
    const std::lock_guard lock(_lock);
    const bool isNew = isFailure && std::find(_failures.begin(), _failures.end(), line.Text) == _failures.end();
    if (isNew)
        _failures.push_back(line.Text);
    // A repeated failure is printed again only when loud.
    if (isNew || _isLoud)
        Base::Log::Print(line);
}
