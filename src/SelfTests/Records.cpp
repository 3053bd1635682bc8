/*
 * Records a player's traffic and notices from the moment of subscription, and answers questions by
 * searching the three lists. Counts go through a whole list, the Last queries search from its
 * newest end, and the other lookups return the first match. The pointers returned lead into the
 * lists, so Mark or a newly recorded entry can invalidate them. LinesSince does a similar job for
 * a text log by remembering its last line.
 */
#include "SelfTests/Records.h"

#include "Base/Find.h"
#include "Base/Text.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Players/OtherPlayer.h"

namespace Zelk::SelfTests {

using Protocol::Game::SPackMessage;
using UI::ZelkUiNotify::Entry;

namespace {

const SPackMessage* MessageIn(const Net::NetEvent& event)
{
    const auto* const raw = event.As<Net::RawGameEvent>();
    return raw ? &raw->Msg : nullptr;
}

}

Records::Records(Scenario& by) : _by(by)
{
    by.client->NetSent.Subscribe<&Records::OnSent>(this);
    by.client->NetEventSeen.Subscribe<&Records::OnReceived>(this);
    UI::ZelkUiNotify::Posted.Subscribe<&Records::OnTold>(this);
}

Records::Records(Scenario& by, OtherPlayer& player) : _by(by), _player(&player)
{
    player.Sent.Subscribe<&Records::OnSent>(this);
    player.EventSeen.Subscribe<&Records::OnReceived>(this);
}

// Leaves the subscriptions and the last answer alone; only the lists start anew.
void Records::Mark()
{
    sent.clear();
    received.clear();
    told.clear();
}

// An argument that is left out matches anything. Only raw commands are counted; typed ones need
// the template.
int32_t Records::Sent(uint16_t cmd, std::optional<uint16_t> para1, std::optional<uint16_t> para2) const
{
    return int32_t(std::ranges::count_if(sent, [&](const Net::NetCommand& command) {
        const auto* const raw = command.As<Net::CmdRaw>();
        return raw && raw->Cmd == cmd && (!para1 || raw->P1 == *para1) && (!para2 || raw->P2 == *para2);
    }));
}

int32_t Records::Received(uint16_t cmd, std::optional<uint16_t> para1) const
{
    return int32_t(std::ranges::count_if(received, [&](const Net::NetEvent& event) {
        const SPackMessage* const message = MessageIn(event);
        return message && message->Cmd == cmd && (!para1 || message->Para1 == *para1);
    }));
}

int32_t Records::Noted(std::string_view fragment) const
{
    return int32_t(std::ranges::count_if(sent, [&](const Net::NetCommand& command) {
        const auto* const raw = command.As<Net::CmdRaw>();
        const auto* const order = command.As<Net::CmdRawObj>();
        // A command of neither kind yields an empty note, which cannot contain a fragment unless
        // that is empty too.
        return Base::Contains(raw ? raw->Note : order ? order->Note : std::string(), fragment);
    }));
}

const Net::CmdRaw* Records::LastSent(uint16_t cmd) const
{
    for (auto command = sent.rbegin(); command != sent.rend(); ++command)
        if (const auto* const raw = command->As<Net::CmdRaw>(); raw && raw->Cmd == cmd)
            return raw;
    return nullptr;
}

const SPackMessage* Records::LastReceived(uint16_t cmd) const
{
    for (auto event = received.rbegin(); event != received.rend(); ++event)
        if (const SPackMessage* const message = MessageIn(*event); message && message->Cmd == cmd)
            return message;
    return nullptr;
}

const Entry* Records::Told(std::string_view fragment) const
{
    const auto entry = std::ranges::find_if(told, [&](const Entry& each) { return Base::Contains(each.Text, fragment); });
    return entry == told.end() ? nullptr : &*entry;
}

const Entry* Records::ToldKey(std::string_view prefix) const
{
    const auto entry = std::ranges::find_if(told, [&](const Entry& each) { return each.TextKey.starts_with(prefix); });
    return entry == told.end() ? nullptr : &*entry;
}

// The text has to match in full, unlike the fragments of Told and ServerLine.
const Protocol::Game::ChatStoC* Records::Heard(Protocol::Game::ChatChannel channel, std::string_view text) const
{
    for (const Net::NetEvent& event : received)
        if (const auto* const said = event.As<Net::ChatEvent>(); said && said->Chat.Channel == channel && said->Chat.Text == text)
            return &said->Chat;
    return nullptr;
}

std::string Records::ServerLine(std::string_view fragment) const
{
    for (const Net::NetEvent& event : received)
        if (const auto* const said = event.As<Net::ChatEvent>();
            said && said->Chat.SpeakerGlobalId == 0 && Base::Contains(said->Chat.Text, fragment))
            return said->Chat.Text;
    return {};
}

std::deque<std::string> Records::ChatTexts(size_t most) const
{
    std::deque<std::string> texts;
    for (const Net::NetEvent& event : received)
        if (const auto* const said = event.As<Net::ChatEvent>(); said && !said->Chat.Text.empty()) {
            texts.push_back(said->Chat.Text);
            // Dropping the oldest as soon as there are too many keeps the last ones in order: with
            // a limit of 2, lines a, b, c leave b, c.
            if (texts.size() > most)
                texts.pop_front();
        }
    return texts;
}

// Both strings are taken by value, since the routine goes on after the caller's expression may be
// gone.
Engine::Routine Records::Ask(std::string command, std::string fragment, double timeout)
{
    // Subscribed before the command goes out, so a quick answer is not missed and an older line
    // cannot pass for it. The object is built in place, which matters because the events hold its
    // address.
    Records since = _player ? Records(_by, *_player) : Records(_by);
    _player ? _player->Command(command) : _by.Chat(command);
    answer.clear();
    // The condition also stores what it finds, so answer stays empty when the time runs out.
    co_await _by.PeerWait([&] { return !(answer = since.ServerLine(fragment)).empty(); }, timeout, command + " cevabı");
}

// ---- logs

LinesSince::LinesSince(const std::deque<std::string>& log)
    : _log(log), _last(log.empty() ? nullptr : &log.back()), _lastText(log.empty() ? "" : log.back())
{}

// Walks back from the end to the remembered line. Its text must match as well as its address,
// because a deque can reuse the memory of a dropped line. After a, b at the start and c, d since,
// this gives c, d. If the old line has been dropped, or the log was empty at first, the whole log
// is returned.
std::vector<std::string> LinesSince::Get() const
{
    auto first = _log.end();
    while (first != _log.begin() && !(&first[-1] == _last && first[-1] == _lastText))
        --first;
    return {first, _log.end()};
}

int32_t LinesSince::Count(std::string_view fragment) const
{
    return int32_t(std::ranges::count_if(Get(), [&](const std::string& line) { return Base::Contains(line, fragment); }));
}

std::string LastLines(const std::deque<std::string>& log, size_t most)
{
    // The smaller number keeps the start inside the log: asking for 5 of 3 lines gives all 3.
    return Base::Join({log.end() - std::ptrdiff_t(std::min(most, log.size())), log.end()}, " | ");
}

}
