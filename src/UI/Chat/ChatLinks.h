#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "Engine/Ui/Text/Markup.h"
#include "Protocol/Game/Social/ChatAttachment.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <deque>

namespace Zelk::Chat {
class ZelkChatChannels;
struct ZelkChatLine;
struct ZelkChatLink;
}

namespace Zelk::UI {

using Protocol::Game::ChatItemLink;

/// The chat of the player's connection; null while there is none.
Chat::ZelkChatChannels* ChatModule();

/// The items that one window of chat has shown as links, under the ids "i:1", "i:2" …, and the one that it has asked for.
class ChatLinks {
public:
    ChatLinks(size_t most, const char* color) : _most(most), _color(color) {}

    /// What a player has said, letter by letter but for its items.
    Markup Linked(std::string_view text, const std::vector<Chat::ZelkChatLink>& links);
    const ChatItemLink* Find(std::string_view id) const;    // null once it is forgotten
    size_t Count() const { return _links.size(); }
    int32_t LastSeq() const { return _lastSeq; }
    void Clear();

    void Ask(const ChatItemLink& link);    // the server, for all of the item
    bool Awaits(const ChatItemLink& link) const;
    bool TakeAnswer(const ChatItemLink& link);    // whether it was awaited; it is no longer then
    void Cancel() { _pending.reset(); }

private:
    size_t _most;
    const char* _color;
    std::deque<ChatItemLink> _links;    // the newest has the last number
    int32_t _lastSeq = 0;
    std::optional<ChatItemLink> _pending;
};

}
