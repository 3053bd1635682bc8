/*
 * Puts a counting handler before the one the log already has and passes each line on, so the
 * output stays as it was. The handler shares the state and may outlive the watch; a lock guards
 * the counts. Watches must end in reverse order, because each restores the handler it found.
 */
#include "SelfTests/LogWatch.h"

#include <mutex>

namespace Zelk::SelfTests {

namespace Log = Base::Log;

struct LogWatch::State {
    std::string OwnTag;
    size_t MostLines = 0;
    Log::Handler Before;
    std::mutex Lock;
    Seen Counted;

    void OnLog(const Log::Line& line);
};

void LogWatch::State::OnLog(const Log::Line& line)
{
    const bool isError = line.Kind == Log::Kind::Error || line.Kind == Log::Kind::Assertion;
    if ((!isError && line.Kind != Log::Kind::Exception) || line.Text.starts_with(OwnTag))
        return;
    const std::lock_guard hold(Lock);
    (isError ? Counted.Errors : Counted.Exceptions)++;
    if (!isError)
        Counted.Exception = line.Text;
    if (Counted.Lines.size() < MostLines)
        Counted.Lines.push_back((isError ? "HATA: " : "İSTİSNA: ") + line.Text);
}

LogWatch::LogWatch(std::string ownTag, size_t mostLines) : _state(std::make_shared<State>())
{
    _state->OwnTag = std::move(ownTag);
    _state->MostLines = mostLines;
    // Fetches the previous handler first: the new one reads Before without the lock, so it must be
    // set by then.
    _state->Before = Log::SetHandler({});
    Log::SetHandler([state = _state](const Log::Line& line) {
        state->OnLog(line);
        state->Before ? state->Before(line) : Log::Print(line);
    });
}

LogWatch::~LogWatch() { Log::SetHandler(_state->Before); }

LogWatch::Seen LogWatch::SoFar() const
{
    const std::lock_guard hold(_state->Lock);
    return _state->Counted;
}

}
