/*
 * Whatever is said here ends in Send, which checks the request, packs its emoticons, cuts the text
 * to the channel's length and writes the packet to the link. Say and Private reach it through
 * SayLinked without items, SayWithItems first puts link tokens into the text, and ShareLink builds
 * one attachment of its own. Tokens count from 1 and must follow the order of the attachments,
 * because the hearing side pairs the two by position. An empty refusal means that the packet was
 * handed over.
 */
#include "Features/Chat/ZelkChatChannels.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Features/Chat/ChatCodes.h"
#include "Features/Chat/ZelkChatGfxCodes.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/ZelkDevLog.h"
#include "Net/ZelkServerName.h"

namespace Zelk::Chat {

using Base::Format;
using UI::ZelkUiNotify::Kind;
using namespace Protocol::Game;

namespace {

size_t CountLinks(std::string_view text)
{
    // The search goes on at the end of the last token, so none is counted twice, and one that has
    // lost its tail isn't found.
    size_t count = 0;
    for (auto token = ChatCodes::FindLink(text); token; token = ChatCodes::FindLink(text, token->End))
        count++;
    return count;
}

std::string NoteOf(const ChatCtoS& request)
{
    return Format("sohbet [{0}]{1} {2}{3}", uint16_t(request.Channel),
                  request.ListenerName.empty() ? "" : " → " + request.ListenerName, Net::ZelkDevLog::ChatText(request.Text),
                  request.Attachments.empty() ? "" : Format(" (+{0} ek)", request.Attachments.size()));
}

}

Base::Refusal ZelkChatChannels::Send(ChatCtoS request, uint16_t para2, uint16_t para3)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (request.Text.empty())
        return Base::Refusal::Told("boş metin");
    // This has to come before the cut: packing changes the length, and the limit applies to the
    // packed text.
    if (!PackEmoticons(request.Text))
        return Base::Refusal::Told("geçersiz ifade");
    Net::ZelkServerName::Fill(request);

    // A link that is cut through would arrive as raw letters.
    std::string cut = Base::Utf16Substring(request.Text, 0, MaxCharsOf(request.Channel));
    // With a limit of 140, "&<0001[X]&>" starting at 135 would end at 146, so the cut text holds
    // one link fewer and the line is refused. Both texts are needed, hence the count before the
    // move.
    const bool losesLink = !request.Attachments.empty() && CountLinks(cut) < CountLinks(request.Text);
    request.Text = std::move(cut);

    // Must be settled before ToArray, which writes the room id into the packet.
    if (request.Channel == ChatChannel::Room && request.RoomId < 0) {
        request.RoomId = CurrentRoomId();
        if (request.RoomId < 0)
            return "odada değil";
    }
    std::string data = request.ToArray();
    // A text within its character limit can still be too big once names and attachments are added.
    // Exactly 476 bytes still pass.
    if (losesLink || data.size() > MaxPacketBytes)
        return Format("çok uzun ({0} B)", data.size());
    Link.Raw(FmiCmd::FMI_CTOS_ER_CHAT, None, para2, para3, std::move(data), NoteOf(request));
    Sent++;
    return {};
}

/// False when the text holds an emoticon that the tables don't know.
bool ZelkChatChannels::PackEmoticons(std::string& text)
{
    if (!ZelkChatGfx::WireHeader || text.starts_with('.'))
        return true;
    const std::string coded = ZelkChatGfx::ReplaceNames(text);
    // The check runs on a copy, so a refused text stays as the player typed it.
    if (ZelkChatGfx::HasInvalidGfx(coded)) {
        Tell(Kind::Floating, "sohbet", UI::ZelkNoticeOut::T(ZelkChatGfx::InvalidGfxText), "5336:I.SOHBET.IFADE");
        return false;
    }
    text = ZelkChatGfx::Pack(coded);
    return true;
}

Base::Refusal ZelkChatChannels::Say(ChatChannel channel, std::string_view text) { return SayLinked(channel, text, {}); }

Base::Refusal ZelkChatChannels::Private(std::string_view toName, std::string_view text)
{
    return SayLinked(ChatChannel::Private, text, {}, toName);
}

bool ZelkChatChannels::NosayRefused(std::string_view text)
{
    // Zero minutes still count as a mute; only a negative number means none.
    if (NosayMinutes < 0 || text.starts_with('.'))
        return false;
    const std::string pattern = UI::ZelkNoticeOut::T(Game::ZelkTexts::IdOf(NosayTextKey));
    Tell(Kind::Floating, "sohbet", Game::ZelkTexts::Format(pattern, {std::to_string(NosayMinutes)}).Shown(), "3772:§5.1.13228");
    return true;
}

Base::Refusal ZelkChatChannels::SayWithItems(ChatChannel channel, std::string_view text, const std::vector<ItemRef>& items,
                                             std::string_view toName)
{
    return SayLinked(channel, WithLinkTokens(text, items), items, toName);
}

std::string ZelkChatChannels::WithLinkTokens(std::string_view text, const std::vector<ItemRef>& items)
{
    std::string linked(text);
    // Places count from 0 and tokens from 1: "al {0}" with an item X becomes "al &<0001[X]&>". A
    // second item without "{1}" follows after a space as token 2.
    for (int32_t index = 0; const ItemRef& item : items) {
        const std::string place = Format("{{{0}}}", index), token = LinkToken(index + 1, "[" + item->Name() + "]");
        linked = Base::Contains(linked, place) ? Base::Replace(linked, place, token) : linked + " " + token;
        index++;
    }
    return linked;
}

Base::Refusal ZelkChatChannels::SayLinked(ChatChannel channel, std::string_view textWithTokens, const std::vector<ItemRef>& items,
                                          std::string_view toName)
{
    ChatCtoS request{.Channel = channel, .ListenerName = std::string(toName), .Text = std::string(textWithTokens)};
    // The order must be that of the tokens in the text. An item is read without a check, so none
    // may be null.
    for (const ItemRef& item : items)
        request.Attachments.push_back({ChatAttachmentType::CtosItem, ArchiveExtensions::Pack(uint32_t(item->Erid))});
    return Send(std::move(request));
}

Base::Refusal ZelkChatChannels::ShareLink(ChatChannel channel, std::string_view text, const ChatItemLink& link)
{
    // An own item travels as its Erid alone; here the whole link record goes along.
    return Send({.Channel = channel,
                 .Text = Format("{0} {1}", text, LinkToken(1, "[" + Items::ZelkItemDb::Name(int32_t(link.ExcelId)) + "]")),
                 .Attachments = {{ChatAttachmentType::CtosOtherItem, link.ToArray()}}});
}

// The number is padded to four digits: 1 and "[X]" give "&<0001[X]&>".
std::string ZelkChatChannels::LinkToken(int32_t index, std::string_view label) { return Format("&<{0:0000}{1}&>", index, label); }

}
