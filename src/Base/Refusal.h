#pragma once

#include <cstdint>
#include <string>
#include <utility>

namespace Zelk::Base {

/// What a request answers: empty when it was taken, else why it wasn't. Whoever clicked tells the player (`ZelkNotice::Tell`),
/// whoever asked on somebody's behalf passes it on:
///
///     if (Refusal no = team->Invite(player))
///         return no;
///
/// `Why` stands in the log and is what the player reads when there is no text of the game for it (`TextId`).
class [[nodiscard]] Refusal {
public:
    Refusal() = default;    // taken
    Refusal(std::string why, uint32_t textId = 0)    // taken, if there is neither
        : _why(std::move(why)), _textId(textId), _state(_why.empty() && textId == 0 ? State::Taken : State::Untold)
    {}
    Refusal(const char* why, uint32_t textId = 0) : Refusal(std::string(why), textId) {}

    /// The player has read it already, or sees by himself why nothing happens.
    static Refusal Told(std::string why = {}) { return {std::move(why), State::Told}; }

    explicit operator bool() const { return _state != State::Taken; }
    void Drop() const {}    // for who has asked by himself and can do without: a comment tells why
    bool NeedsTelling() const { return _state == State::Untold; }
    const std::string& Why() const { return _why; }
    uint32_t TextId() const { return _textId; }

private:
    enum class State : uint8_t { Taken, Untold, Told };

    Refusal(std::string why, State state) : _why(std::move(why)), _state(state) {}

    std::string _why;
    uint32_t _textId = 0;
    State _state = State::Taken;
};

/// What a helper gives that tells the player itself: false to a check, a refusal to a request.
///
///     return item || Warn(NothingThere, "A.40");    // in a `bool CanPut(…)`
///     return Warn(NothingThere, "A.40");            // in a `Refusal Put(…)`, too
struct ToldNo {
    operator bool() const { return false; }
    operator Refusal() const { return Refusal::Told(); }
};

/// For reports that name both: `Check(Taken(depot.Close(), why), "closed " + why)`.
[[nodiscard]] inline bool Taken(const Refusal& refusal, std::string& why)
{
    why = refusal.Why();
    return !refusal;
}

}
