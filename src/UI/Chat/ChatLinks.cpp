/*
 * Turns link tokens in chat text into clickable markup and finds the item again from the clicked
 * id. Linked stores each item under a rising number, Find counts back from the newest, and Ask and
 * TakeAnswer match an item query with its answer.
 */
#include "UI/Chat/ChatLinks.h"

#include "Base/Numbers.h"
#include "Features/Chat/ChatCodes.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Running.h"

namespace Zelk::UI {

using Chat::ZelkChatLink;

Chat::ZelkChatChannels* ChatModule() { return Systems::Running<Chat::ZelkChatChannels>(); }

Markup ChatLinks::Linked(std::string_view text, const std::vector<ZelkChatLink>& links)
{
    Markup shown;
    size_t at = 0;
    while (const auto token = Chat::ChatCodes::FindLink(text, at)) {
        shown += Markup::Plain(text.substr(at, token->At - at));
        // Must move on before the continue below, or the same token would be found forever.
        at = token->End;
        const auto link = std::ranges::find(links, token->Index, &ZelkChatLink::Index);
        if (link == links.end() || !link->HasItem()) {
            shown += Markup::Plain(token->Label);
            continue;
        }
        _links.push_back(*link->Item);
        if (_links.size() > _most)
            _links.pop_front();
        shown += Markup("<link=\"i:{0}\"><color={1}>[{2}]</color></link>").With(++_lastSeq, _color, link->ItemName());
    }
    return shown + Markup::Plain(text.substr(at));
}

const ChatItemLink* ChatLinks::Find(std::string_view id) const
{
    const auto number = id.starts_with("i:") ? Base::ParseInt(id.substr(2)) : std::nullopt;
    // With _lastSeq 12 and five links kept, "i:10" is 2 back from the newest, while "i:7" is 5
    // back and already dropped.
    const int64_t newer = number ? int64_t(_lastSeq) - *number : -1;
    return newer >= 0 && newer < std::ssize(_links) ? &_links.rbegin()[newer] : nullptr;
}

void ChatLinks::Clear()
{
    // _lastSeq runs on, so ids still on screen cannot reach links added later.
    _links.clear();
    Cancel();
}

void ChatLinks::Ask(const ChatItemLink& link)
{
    // A new question replaces the last, whose answer TakeAnswer then refuses unless both ids
    // match.
    _pending = link;
    if (auto* const chat = ChatModule())
        chat->QueryItem(link);
}

bool ChatLinks::Awaits(const ChatItemLink& link) const
{
    return _pending && _pending->Erid == link.Erid && _pending->ExcelId == link.ExcelId;
}

bool ChatLinks::TakeAnswer(const ChatItemLink& link)
{
    if (!Awaits(link))
        return false;
    Cancel();
    return true;
}

}
