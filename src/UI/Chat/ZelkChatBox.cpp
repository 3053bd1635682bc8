/*
 * Keeps the lines of the chat and what hangs on them: the chosen channel, the speakers' ids and
 * the links to items. Lines come from the chat module through OnLine, or from net events through
 * OnLineWithoutModule while there is no module; both make rich text of them and pass it to Add,
 * which raises LogVersion so that the window sets its text anew. A click on an item link sends a
 * question by ClickItemLink, and OnItemInfo opens the tip when the awaited answer arrives.
 */
#include "UI/Chat/ZelkChatBox.h"

#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Start/ZelkFeatures.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Chat::ZelkChatChannels;
using Chat::ZelkChatLine;

namespace {

const PlayerAction chatAction({.Place = 450, .Key = "OPEN_CHAT1", .Listed = KeyHeading::Doing, .GameText = 5254});

constexpr size_t MostSpeakers = 4096;    // then they are learnt anew
constexpr float QueryGap = 0.5f;         // seconds

void RememberSpeaker(const std::string& name, uint32_t globalId)
{
    if (name.empty() || globalId == 0)
        return;
    if (ZelkChatBox::SpeakerGids.size() >= MostSpeakers)
        ZelkChatBox::SpeakerGids.clear();
    ZelkChatBox::SpeakerGids[name] = globalId;
}

Markup ServerLine(std::string_view channel, const Markup& message)
{
    return Markup("<color=#ff8a5c>[{0}]</color> <color=#ffe7b0>{1}</color>").With(channel, message);
}

/// A player who could break the line could make the rest of it look like somebody else's.
Markup InOneLine(const Markup& message)
{
    std::string source = message.Source();
    std::ranges::replace_if(source, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return Markup::Trusted(std::move(source));
}

}

// NextChannel goes round in this order. RowOf finds nothing for a channel that is not listed,
// which then is white and does not become the current one by its prefix.
const std::array<ZelkChatBox::ChannelRow, 9> ZelkChatBox::Channels = {{{ChatChannel::Near, "Yakın", "#ffffff"},
                                                                       {ChatChannel::Team, "Takım", "#7fd6ff"},
                                                                       {ChatChannel::Corps, "Lonca", "#7fff9a"},
                                                                       {ChatChannel::Kindred, "Aile", "#ffb37f"},
                                                                       {ChatChannel::World, "Dünya", "#ffd84a"},
                                                                       {ChatChannel::Scene, "Sahne", "#d0b0ff"},
                                                                       {ChatChannel::Private, "Özel", "#ff8fd8"},
                                                                       {ChatChannel::Enounce, "Duyuru", "#ffb050"},
                                                                       {ChatChannel::SpanZone, "Duyuru", "#ffb050"}}};

// Names where the chat module comes from and what is to be heard from it. The handlers hold this
// box, so the subscriptions must not outlast it.
ZelkChatBox::ZelkChatBox()
    : _chat(ChatModule, [this](ZelkChatChannels& chat) {
          const auto tell = [this](const std::string& text) { AddSystem(text); };
          return AllOf(chat.Received.Subscribe([this](const ZelkChatLine& line) { OnLine(line); }), chat.Muted.Subscribe(tell),
                       chat.OfflineStored.Subscribe(tell),
                       chat.ItemInfo.Subscribe([this](const ChatItemLink& link, const ItemRef& item) { OnItemInfo(link, item); }),
                       chat.HistoryCleared.Subscribe([this] { ClearLines(); }));
      })
{}

// Asked again and again, because the chat module comes and goes with the connection.
void ZelkChatBox::Update() { _chat.Now(); }

// ---- channels

const ZelkChatBox::ChannelRow* ZelkChatBox::RowOf(ChatChannel channel)
{
    const auto row = std::ranges::find(Channels, channel, &ChannelRow::Channel);
    return row == Channels.end() ? nullptr : &*row;
}

Color ZelkChatBox::ColorOf(ChatChannel channel)
{
    const ChannelRow* const row = RowOf(channel);
    return ZelkW5Theme::H(row ? row->Color : "#ffffff");
}

std::string ZelkChatBox::ChanName(ChatChannel channel)
{
    using ZelkUiText::T;
    switch (channel) {
    case ChatChannel::Offline: return T("Çevrimdışı");
    case ChatChannel::System: return T("Sistem");
    case ChatChannel::Gm: return "GM";
    case ChatChannel::GateShout:
    case ChatChannel::ZoneShout: return T("Bağırış");
    // Lines are headed "İlan" here, although the rows of Enounce and SpanZone put "Duyuru" on the
    // channel button.
    case ChatChannel::Enounce:
    case ChatChannel::GmEnounce:
    case ChatChannel::Super:
    case ChatChannel::SpanZone: return T("İlan");
    case ChatChannel::Room: return T("Oda");
    default: return RowOf(channel) ? T(RowOf(channel)->Label) : T("Kanal {0}", uint16_t(channel));
    }
}

// Without whisperTo the last name stays, so going round to Private finds it again and shows it as
// "→Ali". It can be called before the input row is built, when there is no label to set.
void ZelkChatBox::SetChannel(ChatChannel channel, std::optional<std::string> whisperTo)
{
    Channel = channel;
    if (whisperTo)
        WhisperTo = std::move(*whisperTo);
    if (!_channelLabel)
        return;
    const ChannelRow* const row = RowOf(channel);
    _channelLabel->SetText(channel == ChatChannel::Private && !WhisperTo.empty() ? "→" + WhisperTo
                           : row                                                 ? ZelkUiText::T(row->Label)
                                                                                 : "");
    _channelLabel->SetColor(ColorOf(channel));
}

void ZelkChatBox::NextChannel()
{
    const ChannelRow* const row = RowOf(Channel);
    // After the last row, 8, comes (8 + 1) % 9 = 0; a current channel without a row also leads to
    // 0.
    size_t next = row ? size_t(row - Channels.data() + 1) % Channels.size() : 0;
    // The step needs no wrap as long as Kindred is not the last row: it is 3, so next becomes 4.
    if (Channels[next].Channel == ChatChannel::Kindred && !Game::ZelkFeatures::Kindred())
        next++;
    SetChannel(Channels[next].Channel);
}

// ---- lines

void ZelkChatBox::Add(Markup rich, ChatChannel channel)
{
    _lines.push_back({std::move(rich), channel});
    LogVersion++;
    // With tabs, each keeps its own newest TabLines and HardCap bounds the whole; without them
    // MaxLines does. The oldest lines are at the front and go first.
    if (TabMask)
        TrimToTabs();
    while (_lines.size() > (TabMask ? HardCap : MaxLines))
        _lines.pop_front();
}

/// A line stays as long as it is among the newest of a tab.
void ZelkChatBox::TrimToTabs()
{
    std::array<size_t, 8> linesOfTab = {};
    // From the newest back, so the count of a tab says how many newer lines it has. Erasing at i
    // leaves the smaller indexes as they are.
    for (size_t i = _lines.size(); i-- > 0;) {
        bool stays = false;
        // Each round clears the lowest bit: 0b101 visits tabs 0 and 2. Bits must stay below 8, the
        // size of the array. A line counts in each of its tabs, and one without a tab is erased.
        for (uint32_t tabs = TabMask(_lines[i].Channel); tabs != 0; tabs &= tabs - 1)
            stays |= linesOfTab[size_t(std::countr_zero(tabs))]++ < TabLines;
        if (!stays)
            _lines.erase(_lines.begin() + ptrdiff_t(i));
    }
}

void ZelkChatBox::AddSystem(std::string_view text) { AddSystem(Markup::Plain(ZelkUiText::T(text))); }

void ZelkChatBox::AddHint(std::string_view text)
{
    AddSystem(text);
    _lines.back().Hint = true;
}

void ZelkChatBox::AddSystem(const Markup& text)
{
    ZelkUiNotify::Post(ZelkUiNotify::Kind::Chat, "sistem", text.Shown(), {});
    Add(Markup("<color=#aaaaaa>{0}</color>").With(text), ChatChannel::System);
}

void ZelkChatBox::Answer(std::string_view text) { Answer(Markup::Plain(ZelkUiText::T(text))); }

void ZelkChatBox::Answer(const Markup& text)
{
    AddSystem(text);
    if (const Ref<HudPlaces> hud = HudPlaces::Instance; hud && hud->MobileMenuTop && !hud->ChatOpen())
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Status, "sistem", text.Shown());
}

void ZelkChatBox::ClearLines()
{
    _lines.clear();
    SpeakerGids.clear();
    _refused.clear();    // it was another character's
    _refusedItems.clear();
    WhisperTo.clear();
    // Private has lost its name just above, so the box goes back to Near. LogVersion has to move
    // as well, or the old text would stay in the window.
    if (Channel == ChatChannel::Private)
        SetChannel(ChatChannel::Near);
    LogVersion++;
}

Markup ZelkChatBox::LastLines(size_t count) const
{
    Markup joined;
    // The min keeps the unsigned subtraction from running below zero: with a count of 12, 30 lines
    // start at 18 and 5 lines at 0.
    for (size_t first = _lines.size() - std::min(count, _lines.size()), i = first; i < _lines.size(); i++) {
        if (i > first)
            joined += Markup("\n");
        joined += _lines[i].Text;
    }
    return joined;
}

void ZelkChatBox::OnLine(const ZelkChatLine& line)
{
    RememberSpeaker(line.Speaker, line.SpeakerGlobalId);
    if (line.Error != 0)
        return AddSystem(ZelkUiText::T("sohbet hatası {0}", line.Error));
    // If a whisper stands for an automatic reply, the text of that id is shown in place of what
    // was sent; 0 means an ordinary line.
    const uint32_t autoReply = line.Channel == ChatChannel::Private ? ZelkW5PrivateChat::AutoReplyId(line.Text) : 0;
    const Markup message = autoReply ? Escape(ZelkNoticeOut::T(autoReply)) : ZelkChatGfx::ToTmp(LinkedText(line));
    if (line.IsSystem() || (line.IsOfServer() && !line.Speaker.empty()))
        return Add(ServerLine(ChanName(line.Channel), message), line.IsSystem() ? ChatChannel::System : line.Channel);
    if (line.Channel == ChatChannel::Private && line.Speaker == ChatKit::OwnName(_client))    // it was shown when it was sent
        return;

    // A whisper or an offline line takes the color of Private and names the receiver, as in "Ali →
    // sen".
    const bool toMe = line.Channel == ChatChannel::Private || line.IsOffline();
    Add(InOneLine(Markup("<color=#{0}>[{1}]</color> <color=#8fd3ff>{2}</color>: <color=#{0}>{3}</color>")
                      .With(Markup::Hex(ColorOf(toMe ? ChatChannel::Private : line.Channel)), ChanName(line.Channel),
                            NameLink(line.Speaker, Escape(toMe ? ZelkUiText::T("{0} → sen", line.Speaker) : line.Speaker)),
                            message)),
        line.Channel);
}

// A chat event counts here only while there is no module, or the line would be shown by OnLine
// too. On leaving the world a half-typed line is put aside, not lost.
void ZelkChatBox::OnNet(const Net::NetEvent& e)
{
    if (const auto* const vip = e.As<Net::VipLevelEvent>())
        AddHint(ZelkUiText::T("VIP seviyesi {0}", vip->Level));
    else if (const auto* const chat = e.As<Net::ChatEvent>(); chat && !Module())
        OnLineWithoutModule(chat->Chat);
    else if (e.Is<Net::LeftWorldEvent>() && Typing())
        PutAside();
}

void ZelkChatBox::OnLineWithoutModule(const Protocol::Game::ChatStoC& heard)
{
    using enum ChatChannel;
    Received.push_back(heard);
    if (heard.Error != 0)
        return AddSystem(ZelkUiText::T("sohbet hatası {0}", heard.Error));
    if (heard.SpeakerGlobalId == 0 && heard.SpeakerName == ZelkChatChannels::ServerSpeaker)
        return Add(ServerLine(ChanName(System), Escape(heard.Text)), System);

    RememberSpeaker(heard.SpeakerName, heard.SpeakerGlobalId);
    const bool named = std::ranges::count(std::array{Near, Team, World, Private, System}, heard.Channel) > 0;
    Add(InOneLine(Markup("<color=#ffd84a>[{0}]</color> <color=#8fd3ff>{1}</color>: {2}")
                      .With(named ? ChanName(heard.Channel) : Base::Format("Kanal {0}", uint16_t(heard.Channel)),
                            NameLink(heard.SpeakerName, Escape(heard.SpeakerName)), heard.Text)),
        heard.Channel);
}

// ---- links

Markup ZelkChatBox::NameLink(std::string_view name, const Markup& shown)
{
    // The name is escaped, so that a quote or bracket in it cannot end the link's id; LinkName
    // undoes it.
    return name.empty() ? shown : Markup("<link=\"p:{0}\">{1}</link>").With(Base::EscapeUri(name), shown);
}

std::optional<std::string> ZelkChatBox::LinkName(std::string_view id)
{
    return id.starts_with("p:") ? std::optional(Base::UnescapeUri(id.substr(2))) : std::nullopt;
}

// InsertItemLink writes this label and WithPlaceholders looks for it, so both must get the same
// string for an item.
std::string ZelkChatBox::LinkLabel(const ItemRef& item) { return "[" + (item ? item->Name() : "") + "]"; }
Markup ZelkChatBox::LinkedText(const ZelkChatLine& line) { return _itemLinks.Linked(line.Text, line.Links); }

bool ZelkChatBox::ClickItemLink(std::string_view id, const Ref<Box>& anchor)
{
    const ChatItemLink* const link = _itemLinks.Find(id);
    if (!link)
        return false;
    // After a question at 10.0 s a click at 10.3 asks nothing and one at 10.5 asks again. The
    // click still counts as handled, and the anchor of the earlier question stays.
    if (Engine::Time::Unscaled() - _queryAt < QueryGap)
        return true;
    _queryAt = Engine::Time::Unscaled();
    _pendingAnchor = anchor;
    QueriesSent++;
    _itemLinks.Ask(*link);
    return true;
}

void ZelkChatBox::ListClicked()
{
    // A late answer is then no longer awaited and opens no tip.
    _itemLinks.Cancel();
    HideLinkTip();
}

void ZelkChatBox::HideLinkTip()
{
    // Hides only a tip that the chat itself has opened, so one opened from elsewhere is left
    // alone.
    if (std::exchange(LinkTipShown, false))
        ZelkW5ItemTip::Hide();
}

void ZelkChatBox::OnItemInfo(const ChatItemLink& link, const ItemRef& item)
{
    const Ref<Box> root = ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Scaled : nullptr;
    // TakeAnswer has to come first: it ends the wait even if there is no window to show the tip
    // in.
    if (!_itemLinks.TakeAnswer(link) || !root || !_pendingAnchor)
        return;
    if (item) {
        ZelkW5ItemTip::Ctx context = ZelkW5ItemTip::Owned(item, ZelkW5ItemTip::Viewer());
        context.DealType = item->DealType;
        ZelkW5ItemTip::Show(root, _pendingAnchor, item->ExcelId, context);
    } else {
        ZelkW5ItemTip::ShowText(root, _pendingAnchor, int32_t(link.ExcelId),
                                {{ZelkW5Wording::Text(ChatKit::ItemGoneText), {1, 1, 1, 1}}});
    }
    LinkTipShown = true;
}

}
