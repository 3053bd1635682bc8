#pragma once

#include "Base/Event.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

class OtherPlayer;

/// What has happened to a player since this was made, or since its last Mark: what the server has said, what the client has asked
/// for, and what the player was told.
///
///     Records since(*this);    // of the scenario's own player
///     input->Tap(buy);
///     co_await WaitFor([&] { return since.Sent(4276); }, 5, "satın alma isteği");
///     Check(since.Told("yetersiz"), "…");
class Records : public Base::Subscriber {
public:
    explicit Records(Scenario& by);
    Records(Scenario& by, OtherPlayer& player);    // a picture has only the own player: nothing is told here

    void Mark();

    std::vector<Net::NetCommand> sent;
    std::vector<Net::NetEvent> received;
    std::vector<UI::ZelkUiNotify::Entry> told;

    // How often. A message of the game by its number, and its first argument where that counts.
    int32_t Sent(uint16_t cmd, std::optional<uint16_t> para1 = {}, std::optional<uint16_t> para2 = {}) const;
    int32_t Received(uint16_t cmd, std::optional<uint16_t> para1 = {}) const;
    template <typename T>
    int32_t Sent() const    // Sent<Net::CmdMove>()
    {
        return int32_t(std::ranges::count_if(sent, [](const auto& command) { return command.template As<T>() != nullptr; }));
    }
    template <typename T>
    int32_t Received() const
    {
        return int32_t(std::ranges::count_if(received, [](const auto& event) { return event.template Is<T>(); }));
    }
    int32_t Noted(std::string_view fragment) const;     // requests with that in the note that they leave in the log
    const Net::CmdRaw* LastSent(uint16_t cmd) const;    // null: none. Good until the next frame
    const Protocol::Game::SPackMessage* LastReceived(uint16_t cmd) const;

    const UI::ZelkUiNotify::Entry* Told(std::string_view fragment) const;     // the first one with it in its text,
    const UI::ZelkUiNotify::Entry* ToldKey(std::string_view prefix) const;    // or whose key begins so
    const Protocol::Game::ChatStoC* Heard(Protocol::Game::ChatChannel channel, std::string_view text) const;    // in the chat
    std::string ServerLine(std::string_view fragment) const;            // there too, of no player; empty: none
    std::deque<std::string> ChatTexts(size_t most = SIZE_MAX) const;    // of all that was said, the last so many

    /// A game master's command, and the server's line that answers it. None within that time is a failure.
    Engine::Routine Ask(std::string command, std::string fragment, double timeout = 6);
    std::string answer;    // to the last one; empty: none

private:
    void OnSent(const Net::NetCommand& command) { sent.push_back(command); }
    void OnReceived(const Net::NetEvent& event) { received.push_back(event); }
    void OnTold(const UI::ZelkUiNotify::Entry& entry) { told.push_back(entry); }

    Scenario& _by;
    OtherPlayer* const _player = nullptr;
};

/// The lines of a log since this was made. Logs drop their oldest lines, so a count of them would tell nothing.
///
///     const LinesSince log(SA->Link.Log);
class LinesSince {
public:
    explicit LinesSince(const std::deque<std::string>& log);
    std::vector<std::string> Get() const;
    int32_t Count(std::string_view fragment) const;    // those that hold it

private:
    const std::deque<std::string>& _log;
    const std::string* _last;    // where the last line stood before; only compared, for it may be gone
    std::string _lastText;
};

/// The last so many lines of a log, as one.
std::string LastLines(const std::deque<std::string>& log, size_t most);

}
