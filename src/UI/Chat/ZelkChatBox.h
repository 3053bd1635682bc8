#pragma once

#include "Engine/Core/Component.h"
#include "Features/Chat/ZelkChatTalkRules.h"
#include "Protocol/Game/Social/ChatChannel.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "UI/Chat/ChatLinks.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkItem;
}
namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::UI {

using Protocol::Game::ChatChannel;

/// The one history of the chat and its one input. The newer HUD shows these lines, and borrows the input row.
class ZelkChatBox : public Engine::Component {
public:
    using ItemRef = std::shared_ptr<Items::ZelkItem>;

    static constexpr size_t MaxLines = 100, TabLines = 100, HardCap = 600;
    static constexpr ChatChannel NoChannel = ChatChannel(65535);

    static inline Ref<ZelkChatBox> Current;
    static Chat::ZelkChatChannels* Module() { return ChatModule(); }

    ZelkChatBox();

    // ---- Channels, lines and links: ZelkChatBox.cpp
    struct ChannelRow {
        ChatChannel Channel;
        const char* Label;
        const char* Color;    // "#7fd6ff"
    };
    static const std::array<ChannelRow, 9> Channels;        // in the order of the channel button
    static const ChannelRow* RowOf(ChatChannel channel);    // null for one that can't be chosen
    static Color ColorOf(ChatChannel channel);
    static std::string ChanName(ChatChannel channel);

    ChatChannel Channel = ChatChannel::Near;    // where a typed line goes
    std::string WhisperTo;
    void SetChannel(ChatChannel channel, std::optional<std::string> whisperTo = {});
    void NextChannel();

    static inline std::function<uint8_t(ChatChannel)> TabMask;    // a bit for each tab of the HUD that shows the channel
    int32_t LogVersion = 0;                                       // grows with every change of the lines
    size_t LineCount() const { return _lines.size(); }
    const Markup& LineAt(size_t i) const { return _lines.at(i).Text; }    // the oldest first
    ChatChannel ChannelAt(size_t i) const { return _lines.at(i).Channel; }
    bool HintAt(size_t i) const { return _lines.at(i).Hint; }    // a line of this box itself, which the newer HUD leaves out
    std::string LogText() const { return LastLines(MaxLines).Source(); }
    void Add(Markup rich, ChatChannel channel = NoChannel);
    void AddSystem(std::string_view text);    // letter by letter
    void AddSystem(const Markup& text);
    void Answer(std::string_view text);    // the same for what a player has just done: a phone's shut chat doesn't hide it
    void Answer(const Markup& text);
    void ClearLines();

    static inline std::unordered_map<std::string, uint32_t> SpeakerGids;    // by name
    std::vector<Protocol::Game::ChatStoC> Received;                         // while there was no module

    static Markup Escape(std::string_view text) { return Markup::Plain(text); }
    static Markup NameLink(std::string_view name, const Markup& shown);
    static std::optional<std::string> LinkName(std::string_view id);    // of a link to a player
    static bool IsItemLink(std::string_view id) { return id.starts_with("i:"); }
    static std::string LinkLabel(const ItemRef& item);
    Markup LinkedText(const Chat::ZelkChatLine& line);

    int32_t QueriesSent = 0;
    bool LinkTipShown = false;
    size_t ItemLinkCount() const { return _itemLinks.Count(); }
    int32_t LastItemLinkSeq() const { return _itemLinks.LastSeq(); }
    bool ClickItemLink(std::string_view id, const Ref<Box>& anchor);
    void ListClicked();    // anywhere: an answer that is under way is no longer wanted
    void HideLinkTip();
    void TestItemInfo(const ChatItemLink& link, const ItemRef& item) { OnItemInfo(link, item); }

    // ---- The window: ZelkChatBox.Window.cpp
    static Ref<ZelkChatBox> Build(const Ref<Box>& canvas, const Ref<ZelkGameClient>& client);
    Ref<Box> Panel, InputRow;
    Ref<Button> ChatButton;
    Ref<InputField> Field;
    Ref<Label> Log;                   // holds the lines that the panel has room for
    std::vector<ItemRef> Attached;    // whose labels were put into the input

    bool Typing() const;
    void Open();    // empty, or with the line that was just refused
    void WriteOn();
    void CancelTyping();
    void Submit();
    void OnChatKey();    // begins a line, or sends it
    bool InsertItemLink(const ItemRef& item);
    std::vector<Ref<Box>> HitPanels() const;

    // ---- Sending: ZelkChatBox.Sending.cpp
    struct Prefix {
        ChatChannel Channel = ChatChannel(0);    // 0: the line has none
        std::string Name = {}, Text = {};
    };
    static Prefix ParsePrefix(std::string_view text);
    static std::string WithPlaceholders(std::string text, const std::vector<ItemRef>& attached, std::vector<ItemRef>& used);
    bool Send(std::string_view text);    // false: it was refused, and the player was told why

    Chat::ZelkChatClocks Clocks;
    std::function<Chat::ChatTalkState()> TalkStateOverride;
    static const Chat::ChatTalkConfig& TalkConfig();
    Chat::ChatTalkState TalkState() const;
    std::optional<Chat::ZelkChatTalkRules::Refusal> TalkRefusal(ChatChannel channel) const;
    void BeginClock(ChatChannel channel);
    static float ShoutFactor();

    std::vector<std::string> Sent;
    std::string LastWire;
    std::optional<Chat::ZelkChatTalkRules::Refusal> LastRefusal;
    int32_t Starred = 0;

    static void SeeHands();    // before anybody asks for keys: who turns to something else puts a begun line aside

    void Update() override;
    void LateUpdate() override;

private:
    struct Line {
        Markup Text;
        ChatChannel Channel;
        bool Hint = false;
    };

    void AddHint(std::string_view text);
    void OnLine(const Chat::ZelkChatLine& line);
    void OnNet(const Net::NetEvent& e);
    void OnLineWithoutModule(const Protocol::Game::ChatStoC& heard);
    void OnItemInfo(const ChatItemLink& link, const ItemRef& item);
    void TrimToTabs();
    Markup LastLines(size_t count) const;

    void BuildLog();
    void BuildInputRow(const Ref<Box>& canvas);

    bool SendWithPrefix(const Prefix& prefix);
    bool SendOn(ChatChannel channel, const std::string& text);
    bool Say(Chat::ZelkChatChannels& chat, ChatChannel channel, std::string wire);
    bool MaySpeak(ChatChannel channel);
    bool MayWhisper();

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<Chat::ZelkChatChannels> _chat;
    std::deque<Line> _lines;
    int32_t _shownVersion = -1;

    ChatLinks _itemLinks{HardCap, "#FFD84A"};
    Ref<Box> _pendingAnchor;
    double _queryAt = -10;

    Ref<Label> _channelLabel;
    int64_t _closedFrame = -1;
    bool WorldClicked() const;
    static bool WritesElsewhere();
    static bool PressesKey();
    void PutAside();

    std::string _refused;
    bool _unfinished = false;    // it wasn't refused: the player has put it aside
    std::vector<ItemRef> _refusedItems;
    size_t _chatToMe = 0;
};

}
