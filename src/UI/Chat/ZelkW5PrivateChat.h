#pragma once

#include "Base/DateTime.h"
#include "Engine/Core/Component.h"
#include "UI/Chat/ChatLinks.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Items {
class ZelkItem;
}
namespace Zelk::Net {
class NetEvent;
}
namespace Zelk::Protocol::Game {
struct OtherPlayerEquip;
class SoldierInitData;
}
namespace Zelk::Social {
class ZelkFriends;
}
namespace Zelk::Systems {
class ZelkLink;
}

namespace Zelk::UI {

class ZelkW5ChatPortrait;

/// Talks with one player each, by his global id. A whisper goes into the partner's window, also while that is put aside as a
/// tab; without one it waits behind a blinking tip. Times are unscaled seconds.
class ZelkW5PrivateChat : public Engine::Component {
public:
    static constexpr size_t MaxMini = 5, MaxSend = 160, MaxInput = 360, MaxLines = 1000, MaxRecord = 998;
    static constexpr size_t MaxQueue = 100;     // waiting lines of one partner: a chatterbox pushes out nobody else's
    static constexpr size_t MostHidden = 10;    // windows that were closed: each has two cameras
    static constexpr float SendCooldown = 2, TipStep = 0.25f, QueryEquipEvery = 60, QueryGap = 0.5f, QueryWait = 3;
    static constexpr float KitScale = 1.35f;
    static constexpr Color Cyan{0.8f, 1, 1, 1}, Green{0, 253 / 255.0f, 0, 1},
        MiniFlash{251 / 255.0f, 248 / 255.0f, 155 / 255.0f, 1};
    static constexpr std::string_view AutoReplyCommand = "&autoreply", AutoReplyEnd = "&end";
    static constexpr const char *SaveRecordText = "Sohbeti Kaydet", *ShowRecordText = "Kayıtları Göster";

    /// A talk. It is made when it is opened, and from then on only shown and hidden; the oldest hidden ones go in time.
    struct Win {
        uint32_t gid = 0;
        std::string name;
        Ref<ZelkUiWindow> w, rec;    // the second shows the records
        Ref<Box> list;
        Ref<Label> text, recText;
        Ref<Engine::Ui::ScrollView> scroll, recScroll;
        Ref<InputField> input;
        Ref<ZelkW5ChatPortrait> me, other;
        bool kit = false, recKit = false;    // dressed in the skin
        bool mini = false;
        bool unscrolled = false;    // lines have come in this frame
        double lastSend = -100, lastQuery = -1000, closedAt = 0;
        std::deque<Markup> lines;      // since it was opened; the oldest first
        std::deque<Markup> records;    // of all the time; the newest first

        bool Shown() const;
        bool RecordShown() const;
    };

    /// The tab of a talk that was put aside.
    struct Mini {
        uint32_t gid = 0;
        Ref<ZelkUiWindow> w = {};
        double flashUntil = -1;
        float flashT = 0;
        bool kit = false;
    };

    // ---- Talks, and where a whisper goes: ZelkW5PrivateChat.cpp
    static inline Ref<ZelkW5PrivateChat> Instance;
    static Ref<ZelkW5PrivateChat> Attach(const Ref<Box>& scaledRoot, const Ref<ZelkGameUi>& ui);
    ZelkW5PrivateChat();

    Ref<Box> Container;
    bool Open(uint32_t gid, const std::string& name, int32_t profession = -1, int32_t level = -1);    // gid 0: by the name
    void CloseAll();
    bool IsOpen(uint32_t gid) const;
    bool AnyOpen() const;
    static bool Covers(const Engine::Rect& piece, const Box& space);    // of the HUD: a talk or its records lie there
    size_t WindowCount() const { return _wins.size(); }
    Win* Find(uint32_t gid) const;                         // null: there has been no talk
    uint32_t ResolveGid(const std::string& name) const;    // 0: not known
    std::vector<Ref<Box>> HitPanels() const;
    void OnLine(const Chat::ZelkChatLine& line);

    bool AutoReply = false;
    int32_t AutoReplySel = -1;    // among the ids
    int32_t AutoReplyAttempts = 0;
    std::string LastAutoReply;
    static std::vector<uint32_t> AutoReplyIds();           // texts that the player can choose from
    static uint32_t AutoReplyId(std::string_view text);    // 0: it names none of them

    // ---- The tip, the tabs, and standing above another window: ZelkW5PrivateChat.Tabs.cpp
    size_t Queued() const { return _queue.size(); }
    bool TipShown() const;
    void ClickTip();
    size_t MiniCount() const { return _minis.size(); }
    void Minimise(Win& win);
    void LiftAbove(const Ref<Box>& layer, std::function<bool()> keep);    // as long as `keep` says so and a talk is open
    bool Lifted() const;
    Ref<Box> LiftLayer() const { return Lifted() ? _liftScaled : nullptr; }

    // ---- What a window does: ZelkW5PrivateChat.Window.cpp
    void Show(Win& win);
    void Close(Win& win);
    void ClickSend(Win& win, bool ctrlEnter);
    void QueryLink(Win& win, const ChatItemLink& link);
    void OnItemInfo(const ChatItemLink& link, const std::shared_ptr<Items::ZelkItem>& item);
    void HideItemTip();
    bool ItemTipShown() const;
    void NameMenu(Win& win, Vec2 screen);
    void AddFriend(Win& win);
    void InviteTeam(Win& win);
    void OpenGfx(Win& win);
    int32_t LastLinkSeq() const { return _links.LastSeq(); }
    int32_t QueriesSent = 0;
    std::string LastWire, LastNameMenu;

    // ---- Its records: ZelkW5PrivateChat.Records.cpp
    void ToggleRecord(Win& win);
    void SaveRecord(Win& win);
    static std::string Safe(std::string_view name);    // as the name of a folder
    std::optional<std::string> LastSavePath;

    // ---- Its portraits: ZelkW5PrivateChat.Portraits.cpp
    int32_t OwnProfession() const;
    void OnPrivateEquip(uint32_t gid, const Protocol::Game::OtherPlayerEquip* view);    // null: the server has none
    int32_t PortraitQueries = 0, Got13313 = 0, Got13315 = 0;
    std::string LastEquipInfo;
    int32_t TestOwnProfession = -1;

    // ---- For tests; without such a talk they give nothing.
    Ref<Label> TextOf(uint32_t gid) const { return Of(gid, &Win::text); }
    Ref<ZelkW5ChatPortrait> PortraitMe(uint32_t gid) const { return Of(gid, &Win::me); }
    Ref<ZelkW5ChatPortrait> PortraitOther(uint32_t gid) const { return Of(gid, &Win::other); }
    bool KitDressed(uint32_t gid) const { return Of(gid, &Win::kit); }
    Ref<Box> WindowRect(uint32_t gid) const;
    std::string RecordText(uint32_t gid) const { return Joined(Of(gid, &Win::records)).Source(); }
    bool RecordShown(uint32_t gid) const { return Find(gid) && Find(gid)->RecordShown(); }
    void TestToggleRecord(uint32_t gid);
    void TestSaveRecord(uint32_t gid);

    void Update() override;
    void LateUpdate() override;
    void Destroyed() override;

private:
    struct Waiting {    // a line behind the tip
        uint32_t Gid;
        std::string Name, Time, Text;
        bool Mine;
    };
    struct Speaker {    // as his last line has told
        int32_t Profession = -1, Level = -1;
    };

    template <typename T>
    T Of(uint32_t gid, T Win::* field) const
    {
        return Find(gid) ? Find(gid)->*field : T();
    }
    static Markup Joined(const std::deque<Markup>& lines);
    static void Tell(uint32_t textId, std::string_view tag = "OZEL");
    static Systems::ZelkLink* Link();
    static Social::ZelkFriends* Friends();
    static const Net::SoldierInitData* Seen(uint32_t gid);    // whoever is in sight, or oneself
    static bool IsBlackListed(uint32_t gid);
    Ref<ZelkGameClient> Client() const;
    std::string OwnName() const;
    Speaker Known(uint32_t gid) const;
    void Route(const Chat::ZelkChatLine& line, bool mine);
    void MaybeAutoReply(const Chat::ZelkChatLine& line);
    void LetGoOfHidden();
    void LeaveWorld();
    void Forget();

    // How they are put together and dressed: ZelkW5PrivateChat.Layout.cpp
    Win* Create(uint32_t gid);
    void Wire(Win& win);
    void BuildRecord(Win& win);
    void BuildTip();
    std::optional<Mini> BuildMini(Win& win);
    static void BuildPortraits(Win& win);
    static void SkinWindow(Win& win);
    static void KitDress(Win& win);
    static void KitDressRecord(Win& win);
    static void KitDressMini(Mini& mini);

    void ShowTip();
    void TickTip();
    void PaintTip();
    void PlaceTip();
    void StandClear();
    void RemoveMini(uint32_t gid);
    void AdjustMini();
    void Flash(uint32_t gid);
    void TickMinis();
    void LiftAboveWindows();
    void TickLift();
    void Lower();

    void SetName(Win& win, int32_t profession, int32_t level);
    void Hide(Win& win);
    void SendOnCtrlEnter(Win& win);
    void Append(Win& win, const Chat::ZelkChatLine& line, bool mine);
    void AppendWaiting(Win& win, const Waiting& line);
    static void AddMessage(Win& win, const Markup& header, const Markup& text);
    static void Redraw(Win& win);
    static void LeaveOutOldest(Win& win);
    void ClickList(Win& win, std::string_view linkId, const PointerEvent& click);

    static void RedrawRecord(Win& win);
    static void FollowRecord(Win& win);

    void ShowPortraits(Win& win);
    void OnNet(const Net::NetEvent& e);
    int32_t PartnerProfession(uint32_t gid) const;

    Ref<ZelkGameUi> _ui;
    ZelkW5Follower<Chat::ZelkChatChannels> _chat;
    std::vector<std::unique_ptr<Win>> _wins;
    std::unordered_map<uint32_t, std::deque<Markup>> _records;    // of partners whose window has gone
    std::vector<Mini> _minis;
    std::unordered_map<uint32_t, Speaker> _speakers;
    bool _sentByCtrlEnter = false;
    size_t _toOneself = 0;

    std::deque<Waiting> _queue;
    Ref<ZelkUiWindow> _tip;
    double _tipTime = 0;

    Ref<Box> _home, _liftRoot, _liftScaled;
    int _homeIndex = 0;
    std::function<bool()> _keepLifted;

    ChatLinks _links{MaxMini * MaxLines, "#FFD84A"};
    Win *_queryWin = nullptr, *_itemTipWin = nullptr;
    double _queryAt = -100;
    Ref<Box> _itemTipAnchor;
    int64_t _itemTipFrame = 0;
};

}
