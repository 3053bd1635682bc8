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
    Refusal(std::string why, int32_t textId = 0) : _why(std::move(why)), _textId(textId), _state(State::Untold) {}
    Refusal(const char* why, int32_t textId = 0) : Refusal(std::string(why), textId) {}

    /// The player has read it already, or sees by himself why nothing happens.
    static Refusal Told(std::string why) { return {std::move(why), State::Told}; }

    explicit operator bool() const { return _state != State::Taken; }
    bool NeedsTelling() const { return _state == State::Untold; }
    const std::string& Why() const { return _why; }
    int32_t TextId() const { return _textId; }

private:
    enum class State : uint8_t { Taken, Untold, Told };

    Refusal(std::string why, State state) : _why(std::move(why)), _state(state) {}

    std::string _why;
    int32_t _textId = 0;
    State _state = State::Taken;
};

}
