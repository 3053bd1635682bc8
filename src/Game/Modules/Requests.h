#pragma once

#include <deque>
#include <optional>
#include <utility>

// Small rules for asking the server. Times are those of ZelkLink::Now().
namespace Zelk::Systems {

/// Lets something happen at most every so many seconds.
///
///     if (_listPace.Allows(Link.Now()))
///         AskForList();
class Pace {
public:
    explicit Pace(float seconds) : _seconds(seconds) {}

    bool Waits(double now) const { return _last && now - *_last < _seconds; }
    bool Allows(double now)    // what it allows counts as done
    {
        if (Waits(now))
            return false;
        _last = now;
        return true;
    }
    void Reset() { _last.reset(); }

private:
    float _seconds;
    std::optional<double> _last;
};

/// Until the answer to a paid request has come, another is somebody who presses again because nothing happens. In seconds:
/// after them none will come.
///
///     Systems::Pace _row{AnswerWithin};    // its answer resets it
inline constexpr float AnswerWithin = 5;

/// The one request that waits for an answer which doesn't say what it answers. While none waits, an answer that comes soon after
/// a request was given up belongs to that one.
///
///     _refining.Begin({item, levelBefore}, Link.Now());
///     if (const auto lost = _refining.Expire(now)) …              // every frame
///     if (const auto answer = _refining.Answer(Link.Now())) …     // answer->Request, answer->IsLate
template <typename T>
class PendingRequest {
public:
    struct Answered {
        T Request;
        bool IsLate;    // the request had been given up
    };

    explicit PendingRequest(float timeout, float lateFor = 10) : _timeout(timeout), _lateFor(lateFor) {}

    explicit operator bool() const { return bool(_waiting); }
    T* Get() { return _waiting ? &_waiting->Request : nullptr; }
    const T* Get() const { return _waiting ? &_waiting->Request : nullptr; }

    void SetTimeout(float seconds) { _timeout = seconds; }
    void Begin(T request, double now) { _waiting = {std::move(request), now + _timeout}; }

    std::optional<T> Expire(double now)    // the request, once, when its time is over
    {
        if (!_waiting || now < _waiting->Until)
            return std::nullopt;
        _givenUp.push_back({std::exchange(_waiting, {})->Request, now + _lateFor});
        return _givenUp.back().Request;
    }

    std::optional<Answered> Answer(double now)    // none: nobody asked
    {
        if (_waiting)
            return Answered{std::exchange(_waiting, {})->Request, false};
        std::erase_if(_givenUp, [now](const Entry& entry) { return now > entry.Until; });
        if (_givenUp.empty())
            return std::nullopt;
        Answered late{std::move(_givenUp.front().Request), true};
        _givenUp.pop_front();
        return late;
    }

    void ForgetGivenUp() { _givenUp.clear(); }    // nothing more will come for them

    void Clear()
    {
        _waiting.reset();
        _givenUp.clear();
    }

private:
    struct Entry {
        T Request;
        double Until;
    };

    float _timeout, _lateFor;
    std::optional<Entry> _waiting;
    std::deque<Entry> _givenUp;
};

/// Adds to a history that keeps only its newest entries.
template <typename List, typename Entry>
void Remember(List& history, Entry&& entry, size_t most = 50)
{
    history.push_back(std::forward<Entry>(entry));
    if (history.size() > most)
        history.erase(history.begin(), history.end() - ptrdiff_t(most));
}

}
