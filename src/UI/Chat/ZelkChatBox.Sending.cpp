/*
 * Takes a typed line from the player to the server. Send sorts out commands and hands the rest,
 * with or without a prefix, to SendOn, which turns it into its wire form. Say then puts in the
 * item links, applies the word filter and the rules of the channel, and gives the line to the chat
 * module. Without that module the text goes straight to the client. A result of false tells Submit
 * to keep the line for the next opening of the field.
 */
#include "UI/Chat/ZelkChatBox.h"

#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkKindred.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatGfx.h"

namespace Zelk::UI {

using Chat::ZelkChatChannels;
using Systems::ZelkSystems;

namespace {

constexpr size_t LongestName = 20;
constexpr uint32_t NameTooLongText = 26527;
constexpr std::string_view TypedBrace = "\uFDD0";    // no character of any text: stands in while "{0}" means an item

bool Refuse(uint32_t textId, std::string_view tag)
{
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "sohbet", ZelkNoticeOut::T(textId), Base::Format("{0}:{1}", textId, tag));
    return false;
}

/// Takes the signs off the front of the text, if it begins with them. An input method types them in their wide forms.
bool TakeSigns(std::string_view& text, std::string_view signs)
{
    // The wide forms lie at a fixed distance from the plain ones: U+FF01 less U+0021 is 0xFEE0, so
    // '#' (U+0023) also matches U+FF03.
    constexpr char32_t ToWide = U'！' - U'!';
    size_t at = 0;
    for (const char sign : signs) {
        // Past the end the code point is 0, which matches no sign, so a text shorter than the
        // signs fails.
        const char32_t typed = at < text.size() ? Base::NextCodePoint(text, at) : 0;
        if (typed != char32_t(sign) && typed != char32_t(sign) + ToWide)
            return false;
    }
    text.remove_prefix(at);
    return true;
}

bool FitsWire(std::string_view wire)
{
    if (const uint32_t invalid = ZelkChatGfx::Invalid(wire)) {
        if (invalid == ZelkChatGfx::TooLongText)
            Refuse(ZelkChatGfx::TooLongText, "IFADE");
        return Refuse(ZelkChatGfx::InvalidText, "IFADE");
    }
    return ZelkChatGfx::PackedLength(wire) <= ZelkChatChannels::MaxTextChars || Refuse(ZelkChatGfx::TooLongText, "IFADE");
}

}

// Splits signs, name and text: "/Ali selam" gives Private, "Ali" and "selam". A channel of 0 means
// that no prefix was found, and the text is then left as it was.
ZelkChatBox::Prefix ZelkChatBox::ParsePrefix(std::string_view text)
{
    // Longer signs must stand before the shorter ones they begin with: were "!" tried first,
    // "!~selam" would go to the team as "~selam".
    constexpr std::pair<std::string_view, ChatChannel> prefixes[] = {
        {"!!", ChatChannel::Country}, {"/#", ChatChannel::Enounce}, {"/~", ChatChannel::SpanZone}, {"!~", ChatChannel::World},
        {"#", ChatChannel::Kindred},  {"!", ChatChannel::Team},     {"@", ChatChannel::Scene},     {"~", ChatChannel::Corps}};
    Prefix prefix;
    for (const auto& [signs, channel] : prefixes)
        if (TakeSigns(text, signs)) {
            prefix.Channel = channel;
            break;
        }
    if (!TakeSigns(text, "/")) {
        prefix.Text = prefix.Channel == ChatChannel(0) ? text : Base::Trim(text);
        return prefix;
    }
    if (prefix.Channel == ChatChannel(0))
        prefix.Channel = ChatChannel::Private;
    size_t nameEnd = text.find(' ');
    // Without a blank, a short rest such as "Ali" counts as a name and is refused later for lack
    // of text. A rest of more than 20 UTF-16 units, or with "&" in it, counts as text without a
    // name. A lone "/" leaves both empty.
    if (nameEnd == text.npos)
        nameEnd = Base::Utf16Length(text) <= LongestName && !Base::Contains(text, "&") ? text.size() : 0;
    prefix.Name = Base::Trim(text.substr(0, nameEnd));
    prefix.Text = Base::Trim(text.substr(nameEnd));
    return prefix;
}

// Numbers follow the order of used, not of attached: if the player has deleted the label of the
// first of two items, the second becomes "{0}". An item replaces one label, so two items of the
// same name take the first and the second.
std::string ZelkChatBox::WithPlaceholders(std::string text, const std::vector<ItemRef>& attached, std::vector<ItemRef>& used)
{
    for (const ItemRef& item : attached) {
        const std::string label = LinkLabel(item);
        if (const size_t at = text.find(label); at != text.npos) {
            text.replace(at, label.size(), Base::Format("{{{0}}}", used.size()));
            used.push_back(item);
        }
    }
    return text;
}

bool ZelkChatBox::Send(std::string_view typed)
{
    const std::string text(Base::Trim(typed));
    if (text.empty())
        return true;
    if (Module() && Module()->NosayRefused(text))
        return false;
    // Goes out on Near whatever channel is chosen, and past the prefixes, the talk rules and the
    // word filter further down.
    if (text.starts_with('.')) {    // a command to the server
        Sent.push_back(text);
        if (_client)
            _client->SendChat(text, uint16_t(ChatChannel::Near));
        return true;
    }
    const Prefix prefix = ParsePrefix(text);
    return prefix.Channel == ChatChannel(0) ? SendOn(Channel, text) : SendWithPrefix(prefix);
}

/// The channel of a prefix is also that of the lines which follow.
bool ZelkChatBox::SendWithPrefix(const Prefix& prefix)
{
    const bool isWhisper = prefix.Channel == ChatChannel::Private, isBare = prefix.Text.empty() && prefix.Name.empty();
    if (!isBare && isWhisper && prefix.Name.empty())
        return Refuse(Chat::ZelkChatTalkRules::PrivateNoName, "P1-12");
    if (!isBare && prefix.Text.empty())
        return Refuse(Chat::ZelkChatTalkRules::PrivateNoText, "P1-12");
    // A channel without a row, such as Country, gets this one line but does not become the current
    // one. The name has to be set before SendOn, since Say reads WhisperTo.
    if (RowOf(prefix.Channel))
        SetChannel(prefix.Channel, isWhisper && !isBare ? std::optional(prefix.Name) : std::nullopt);
    return isBare || SendOn(prefix.Channel, prefix.Text);
}

bool ZelkChatBox::SendOn(ChatChannel channel, const std::string& text)
{
    Sent.push_back(text);
    if (ZelkChatChannels* const chat = Module()) {
        std::string wire = ZelkChatGfx::ReplaceStrToGfx(text);
        return FitsWire(wire) && Say(*chat, channel, std::move(wire));
    }
    if (channel == ChatChannel::Private || !_client) {
        AddSystem(ZelkUiText::T("gönderilemedi"));
        return false;
    }
    _client->SendChat(text, uint16_t(channel));
    return true;
}

bool ZelkChatBox::Say(ZelkChatChannels& chat, ChatChannel channel, std::string wire)
{
    const bool isWhisper = channel == ChatChannel::Private;
    std::vector<ItemRef> used;
    // A brace that the player typed is hidden first, or a typed "{0}" would turn into an item.
    // Attached is emptied here whatever follows; Submit holds a copy for a refused line.
    wire = WithPlaceholders(Base::Replace(wire, "{", TypedBrace), std::exchange(Attached, {}), used);
    wire = ZelkChatGfx::FitWire(wire, ZelkChatChannels::MaxCharsOf(channel));
    if (isWhisper && WhisperTo.empty())
        return Refuse(Chat::ZelkChatTalkRules::PrivateNoName, "P1-12");
    // The filter sees the items still as "{0}", so it works on the words and not on the link
    // tokens.
    if (std::string starred; Game::ZelkWordFilter::IsHardcore(wire, &starred) && !starred.empty()) {
        Starred++;
        wire = std::move(starred);
    }
    // Typed braces return after the tokens are in, not before. A token may be longer than its
    // placeholder, so the length is measured again.
    const std::string linked = Base::Replace(ZelkChatChannels::WithLinkTokens(wire, used), TypedBrace, "{");
    if (Base::Utf16Length(linked) > ZelkChatChannels::MaxCharsOf(channel))
        return Refuse(ZelkChatGfx::TooLongText, "IFADE");
    if (!MaySpeak(channel) || (isWhisper && !MayWhisper()))
        return false;

    LastWire = Base::Replace(wire, TypedBrace, "{");
    // A result other than zero means that the line was not taken; then no cooldown begins.
    if (chat.SayLinked(channel, linked, used, isWhisper ? WhisperTo : "")) {
        AddSystem(ZelkUiText::T("gönderilemedi"));
        return false;
    }
    BeginClock(channel);
    // A whisper is shown here from what was sent; OnLine drops the copy that comes back under the
    // player's own name.
    if (isWhisper)
        Add(Markup("<color=#ff8fd8>[→ {0}]</color> {1}")
                .With(WhisperTo, ZelkChatGfx::ToTmp(Escape(ZelkChatChannels::RenderLinks(linked, {})))),
            channel);
    return true;
}

bool ZelkChatBox::MaySpeak(ChatChannel channel)
{
    LastRefusal = TalkRefusal(channel);
    if (!LastRefusal)
        return true;
    const std::string text =
        Chat::ZelkChatTalkRules::Format(*LastRefusal, ZelkNoticeOut::T, [](int32_t id) { return Items::ZelkItemDb::Name(id); });
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "sohbet", text,
                        (LastRefusal->TextId == 0 ? "VIP0" : std::to_string(LastRefusal->TextId)) + ":P1-12");
    return false;
}

bool ZelkChatBox::MayWhisper()
{
    constexpr size_t LastTry = 3;    // whose answer stays
    if (Base::Utf16Length(WhisperTo) > LongestName)
        return Refuse(NameTooLongText, "G-X");
    // Tries count from 0, so the first four get texts 0 to 3 and later ones text 3 again; the
    // array needs four entries.
    if (Base::EqualsIgnoreCase(WhisperTo, ChatKit::OwnName(_client)))
        return Refuse(ChatKit::ToOneselfTexts[std::min(_chatToMe++, LastTry)], "G-X");
    return true;
}

// ---- the rules of the channels

const Chat::ChatTalkConfig& ZelkChatBox::TalkConfig()
{
    static Game::ZelkClientData::Cached<Chat::ChatTalkConfig> config(Chat::ChatTalkConfig::Load);
    return *config;
}

// An override replaces the whole state. Otherwise the level is 0 and the scene -1 without a
// client, and what the modules would tell keeps its defaults without them.
Chat::ChatTalkState ZelkChatBox::TalkState() const
{
    if (TalkStateOverride)
        return TalkStateOverride();
    Chat::ChatTalkState state{.Level = ChatKit::OwnLevel(_client).value_or(0), .Scene = _client ? _client->SceneId : -1};
    state.ItemCount = [](int32_t id) {
        return Items::ZelkInventory::Instance ? Items::ZelkInventory::Instance->CountInBag(id) : 0;
    };
    if (const auto* const modules = ZelkSystems::Modules()) {
        state.InTeam = modules->Team->InTeam();
        state.InGuild = modules->Guild->InGuild();
        state.InKindred = modules->Kindred->InKindred();
        state.InRoom = modules->Chat->CurrentRoomId() >= 0;
        state.PrestigeLevel = modules->Repute->PrestigeKnown() ? modules->Repute->PrestigeLevel() : 0;
        state.Vip = modules->Vip->Level;
    }
    return state;
}

std::optional<Chat::ZelkChatTalkRules::Refusal> ZelkChatBox::TalkRefusal(ChatChannel channel) const
{
    return Chat::ZelkChatTalkRules::Check(channel, TalkState(), TalkConfig(), Repute::ZelkRepute::Config(),
                                          Clocks.Running(channel, Engine::Time::Unscaled()));
}

void ZelkChatBox::BeginClock(ChatChannel channel)
{
    const int32_t cycle = Chat::ZelkChatTalkRules::ClockMs(Chat::ZelkChatTalkRules::ClockOf(channel), TalkState().PrestigeLevel,
                                                           TalkConfig(), Repute::ZelkRepute::Config(), ShoutFactor());
    // Has to read the same clock as TalkRefusal, or the time that is left would be wrong.
    Clocks.Begin(channel, cycle, Engine::Time::Unscaled());
}

float ZelkChatBox::ShoutFactor()
{
    constexpr int32_t ShorterCooldown = 19, ItsShare = 2;    // what a VIP card can do, and its parameter
    const auto* const vip = Systems::Running<Vip::ZelkVip>();
    const float share = vip && vip->HasFun(ShorterCooldown) ? vip->CardParam(ItsShare) : 0;
    // A share of 0.25 gives a factor of 0.75, and no card gives 1. A parameter that is not a
    // number counts as no share, or it would spoil the length of the clock.
    return std::isnan(share) ? 1 : 1 - share;
}

}
