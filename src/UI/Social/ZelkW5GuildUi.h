/*
 * Declares the guild window, whose methods are spread over several sources that share the private
 * state below. Guild events arrive through Follow() and mark the window dirty or start a question;
 * Update() then leads to Redraw(), which fills the card, the roster and the action bar. A question
 * is described by a Dialog and passed to OpenDialog(), and its answer runs the functions stored in
 * it. What other players ask goes through Incoming(), which shows it now or keeps it in _incoming
 * until its turn. Sizes and columns are worked out once, when the object is made.
 */
#pragma once

#include "Base/Refusal.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Social/ZelkGuild.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Columns.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

#include <deque>

namespace Zelk::Talvor {
class ZelkTalvorCorps;
}

namespace Zelk::UI {

// Declarations are enough, because this header needs these types at most through Ref. A source
// that calls into them has to include their headers itself.
class ZelkGuildUi;
class ZelkW5CorpsTasksPanel;
class ZelkW5GuildVoicePanel;
class ZelkW5NotifyDot;

/// The guild window. It takes the place of the legacy one, which keeps the key and hands on what it hears. Requests of other
/// players come up in a small box of this window, also while the window itself is closed.
class ZelkW5GuildUi : public ZelkW5Feature<ZelkW5GuildUi> {
public:
    using ZelkGuild = Social::ZelkGuild;
    using Member = Social::CorpsMemberInfo;
    using Verdict = ZelkW5GuildTexts::Verdict;

    static constexpr float RefH = 1080, WinW = 900, WinH = 640;
    static constexpr float CardGap = 12, CardX = 16, LabelPad = 14, CardMinLabel = 11;
    // The sizes from here on are initialised in the order they are declared, and later ones use
    // earlier ones. IsPhone has to stay ahead of RowH, and Wider ahead of the card, list and
    // column sizes.
    const bool IsPhone = ZelkW5Mobil::On();    // with larger letters, and rows for a finger
    const float RowH = IsPhone ? 54 : 34;
    // Shares the extra width between card and list, a fifth to the card and the rest to the list.
    // With Wider = 100 the card gets 20 and the list 80.
    const float Wider = ZelkW5Mobil::RoomBeside({WinW, WinH}, 340), CardWider = 0.2f * Wider, ListWider = Wider - CardWider;
    // The list moves right by as much as the card grows, so the gap between them stays the same.
    // For Wider = 100 this gives CardW 338, ListX 386 and ListW 590; the list's right edge goes
    // from 876 to 976, exactly the 100 gained.
    const float CardW = 318 + CardWider, CardInner = 286 + CardWider, ListX = 366 + CardWider, ListW = 510 + ListWider;
    static constexpr float ColName = 32;
    // The shares rise from left to right, so the columns keep their order at any extra width. With
    // ListWider = 80 and no phone they start at 166, 292, 334, 436 and 494. The last column keeps
    // the remaining 0.3 for itself: its room grows from 72 to 96.
    const float ColRank = 158 + 0.1f * ListWider, ColLevel = (IsPhone ? 260 : 268) + 0.3f * ListWider,
                ColJob = (IsPhone ? 288 : 306) + 0.35f * ListWider, ColOffer = (IsPhone ? 390 : 392) + 0.55f * ListWider,
                ColTime = (IsPhone ? 428 : 438) + 0.7f * ListWider;
    // The times are in seconds.
    static constexpr float DialogClickLock = 0.3f, LeaderCallTimeout = 99, RequestAboveBar = 240;
    static constexpr Vec2 RequestSize{320, 103};
    // The values double as positions in _tabBar, so they must follow the order in which its tabs
    // are added.
    enum Tab { MembersTabIndex, AppliesTabIndex, VoiceTabIndex, TasksTabIndex };
    static constexpr uint32_t NoGuildText = 9645, OfferCaption = 3737, OfflineCaption = 10632, NewMemberText = 91920;
    static constexpr uint32_t ApproveConfirm = 10646, RefuseApplyConfirm = 10661;
    static constexpr uint32_t ReputationMenuText = 94761, ActivityMenuText = 94762, ActivityInfoText = 73678;
    static constexpr uint32_t MenuChatText = 7148, MenuFriendText = 32978, MemberOfflineText = 18189;

    ZelkW5GuildUi();

    // ---- The frame: ZelkW5GuildUi.cpp
    static bool Legacy();    // the legacy window is wanted
    static bool Ready(const ZelkGameUi& ui);
    static Talvor::ZelkTalvorCorps* Corps();
    ZelkGuild* G() const;
    // Not owned, so it has to live as long as it is set. It also lets Update() run without an own
    // avatar.
    ZelkGuild* Override = nullptr;    // for tests, in place of the game's module

    void Toggle();
    bool Shown() const;    // open, and not closing
    // This and ShowTasks() only choose a tab and leave a closed window closed; OpenTasks() opens
    // the window as well.
    void ShowVoice();
    void ShowTasks();
    void OpenTasks();
    void Refresh(bool opening);    // asks the server, now and then
    bool PressEsc();               // closes the topmost part; false when nothing was open
    void RaiseOverlays();
    std::vector<Ref<Box>> HitPanels() const;

    Ref<ZelkW5Window> Window_;
    Ref<ZelkW5GuildVoicePanel> VoicePanel;
    Ref<ZelkW5CorpsTasksPanel> TasksPanel;
    Ref<ZelkW5NotifyDot> TasksDot;
    // In unscaled time, so a slowed or paused game does not affect it. It keeps the last opening
    // after the window has closed, and is -1 before the first.
    double OpenedAt = -1;
    // Counts the moves, not the calls: one call of RaiseOverlays() adds two when both log and
    // dialog had to be raised, and none when the order was right.
    int32_t OverlayRaises = 0;
    // Static, so the count goes on when the window is built anew.
    static inline int32_t NoGuildRefusals = 0;
    Ref<Box> CanvasRoot() const { return Root; }
    bool AppliesTab() const { return _appliesTab; }
    bool VoiceTab() const { return _voiceTab; }
    bool TasksTab() const { return _tasksTab; }
    bool TasksTabShown() const;
    bool OverlaysOnTop() const;
    std::vector<std::string> Labels() const;
    std::vector<std::string> VisibleButtons() const;

    void Build() override;
    void Update() override;

    // ---- Card and roster: ZelkW5GuildUi.Roster.cpp
    void Redraw();
    // Only sets the flag. Update() redraws while the window is shown, so many calls within a frame
    // still cost one redraw, and a closed window catches up when it opens.
    void Dirty() { _dirty = true; }
    void ShowApplies(bool on);
    void SelectId(uint32_t id);
    uint32_t Selected = 0;    // a member or an applicant; 0: nobody
    const Member* SelectedMember() const;

    std::string RowsText;    // a line for each row
    size_t PooledRows() const { return _headPool.size() + _rowPool.size(); }
    bool ActionsFit() const;
    std::string InfoText() const;
    std::string BulletinText() const;
    std::vector<float> CardLabelSizes() const;
    static void CommonLabelSize(const std::vector<Ref<ZelkW5Button>>& buttons);

    std::string CorpsName(uint32_t id) const;
    std::string AllyText(const Social::CorpsInfo& info) const;
    static bool IsNewMember(int64_t joinTime);
    static std::string DateText(int64_t t) { return ZelkW5GuildTexts::Date(t); }

    // ---- Questions: ZelkW5GuildUi.Dialogs.cpp
    enum class RequestPlace : int32_t { None, Apply, Alliance };
    // An aggregate, so callers can name just the fields they need. Designated initialisers must
    // follow the order of declaration, so moving a field can break those callers.
    struct Dialog {
        std::string title;
        Markup text;
        bool input = false;
        int32_t limit = 0;
        std::function<void(const std::string& entered)> ok;    // closes the dialog itself, when it should close
        std::function<void()> no = {};                         // after it has closed
        const char* okKey = "W5.GUILD.OK";
        const char* noKey = "W5.GUILD.CANCEL";
        bool numeric = false;
        std::string placeholder = {};
        bool startZero = false;
        int64_t max = -1;
        RequestPlace request = RequestPlace::None;    // otherwise it is another player's, and stands in the small box
    };
    void OpenDialog(Dialog dialog);
    void CloseDialog();
    void DialogOk(std::optional<std::string> text = {});    // none: what was entered
    void DialogNo();
    bool ClickDialogOk();    // false: too soon after the dialog has changed
    bool ClickDialogNo();
    void TypeIntoDialog(std::string_view text);

    void Incoming(std::function<void()> show, bool endsWithGuild = false, int32_t leader = 0);    // now, or in its turn
    void OnInvite(const Social::CorpsInvite& invite);
    void ShowInvite(const Social::CorpsInvite& invite);
    void OnLeaderCall(const ZelkGuild::LeaderCall& call);
    void ShowLeaderCall(const ZelkGuild::LeaderCall& call);
    // Moves the start into the past, as if the call had been up for longer: shown at 200 and aged
    // by 90, it counts from 110.
    void AgeLeaderCall(float seconds) { _leaderShownAt -= seconds; }
    void OnAllyRequest(uint32_t corps);
    void ShowAllyRequest(uint32_t corps);

    using GuildOp = std::function<Base::Refusal(ZelkGuild& guild)>;
    void Do(const GuildOp& op);
    static bool Show(Verdict verdict);    // whether it has passed
    static void Warn(std::string_view text, uint32_t id);

    bool DialogShown() const;
    // While a dialog is shown, exactly one of this and PlayerDialogShown() is true, depending on
    // whether _dlgIncoming holds a request.
    bool IncomingShown() const { return DialogShown() && _dlgIncoming; }
    bool PlayerDialogShown() const { return DialogShown() && !_dlgIncoming; }
    size_t IncomingQueued() const { return _incoming.size(); }
    bool DialogDims() const;
    bool Typing() const;
    std::string DialogTitle() const;
    std::string DialogText() const;
    std::optional<std::string> DialogInputText() const;
    std::string DialogOkLabel() const;
    std::string DialogCancelLabel() const;
    Ref<Box> DialogOkRect() const;
    Ref<Box> RequestBoxShown() const;
    // Empty as soon as the dialog shown is not another player's, even if _leaderShown still holds
    // a call.
    std::optional<ZelkGuild::LeaderCall> LeaderCallShown() const { return IncomingShown() ? _leaderShown : std::nullopt; }

    // ---- What members do: ZelkW5GuildUi.Actions.cpp
    void ClickEditAnnounce();
    void ClickGiveLeader();
    void ClickAppoint(const ZelkW5GuildTexts::Appointment& appointment);
    void ClickDismiss();
    void ClickKick();
    void ClickLeaveHall();
    void ClickApprove();
    void ClickRefuseApply();
    void ClickLeave();
    void ClickUpgrade();
    void ClickDonate();
    void PointAll(uint16_t type);    // 0 adds, 1 takes away
    void PointOne(const Member& member, uint16_t type);
    void PointClear();
    void OpenAllyInput(bool add);
    void OpenAllyBreak();
    void ClickReputationEnter();
    void ShowActivityInfo();
    static Markup ActivityInfoBody(std::string_view raw);

    std::function<int64_t()> FreeMoneyOverride;
    int64_t FreeMoney() const;
    static std::string LT(uint32_t id);
    static std::string LTf(uint32_t id, std::initializer_list<Base::FormatValue> values);

    // ---- Menus and the fund's log: ZelkW5GuildUi.Menus.cpp
    void ClickFundMenu();
    void ClickPointMenu();
    void ClickPointOneMenu();
    void ClickActivity();
    void ToggleAppointMenu();
    void CloseMenu();
    bool AppointMenuShown() const;    // whatever the panel offers
    std::vector<std::string> AppointMenuItems() const;
    float MenuHeight() const;

    void MemberMenu(uint32_t roleId, Vec2 screen);
    void MemberAction(uint32_t roleId, bool chat);
    void CloseMemberMenu();
    bool MemberMenuShown() const;
    std::vector<std::string> MemberMenuLabels, MemberActions;

    void OpenMoneyLog();
    bool MoneyLogShown() const;
    std::string MoneyLogText() const;

    // ---- Where things stand: ZelkW5GuildUi.Layout.cpp
    static std::string Cap(std::string_view key);    // without the colon at its end
    Ref<ZelkW5Button> GhostText(const Ref<Box>& box, std::string_view text, std::function<void()> action);

private:
    // Both kinds use the one panel _menu, so only one menu can be open at a time.
    enum class MenuKind : int32_t { Appoint, Simple };
    // Name is a bare pointer and is not copied here, so it must point to text that outlives the
    // entry, such as a literal.
    struct MenuEntry {
        uint32_t Text;
        const char* Name;
        std::function<void()> Run;
    };
    struct HeadSlot {
        Ref<Box> rt;
        Ref<Label> text;
    };
    struct RowSlot {
        Ref<Box> rt;
        Ref<Image> bg, stripe, dot;
        ZelkW5Cells cells;    // name, rank, level, job, offer, time
        uint32_t id = 0;
        // Rows are reused, so a redraw between press and release can put somebody else into this
        // row. With pressed = 7 and id = 9 the click was meant for a member who no longer stands
        // here.
        uint32_t pressed = 0;    // who it showed when the pointer went down
        int32_t index = -1;      // its place in the list
    };
    // What is to be shown is kept as a function, so invitations, leader calls and alliance
    // requests can wait in the same queue although their data differ.
    struct Request {
        std::function<void()> Show;
        bool EndsWithGuild = false;
        int32_t Leader = 0;    // whose invitation it is
    };
    struct Texts;    // what all rows of one redraw share
    using Action = void (ZelkW5GuildUi::*)();

    // The handlers capture this window, so the returned subscriptions must not outlive it.
    std::vector<Base::Subscription> Follow(ZelkGuild& guild);
    void OnTab(int tab);
    void OnDone(uint16_t operation);
    void OnFaction();
    void FollowTasks();
    void HideAll();

    void BuildWindow();
    void BuildCard();
    void BuildTabs();
    void BuildRoster();
    void BuildActions();
    void BuildHosts();
    void BuildMenu();
    void BuildDialog();
    void BuildRequestBox();
    void BuildInput(const Ref<Box>& box);
    void BuildMoneyLog();
    void BuildMemberMenu();
    HeadSlot MakeHeader();
    RowSlot MakeRow(size_t slot);
    Ref<Label> Registered(const Ref<Label>& label);
    void Heading(const Ref<Box>& box, std::string_view key);
    Ref<ZelkW5Button> Ghost(const Ref<Box>& box, std::string_view key, std::function<void()> action);
    Ref<ZelkW5Button> Primary(const Ref<Box>& box, std::string_view key, std::function<void()> action);
    // Turns a method without arguments into a callback. It keeps a bare this, so whoever stores it
    // must not call it after the window is gone.
    std::function<void()> Call(Action action)
    {
        return [this, action] { (this->*action)(); };
    }

    void DrawCard(ZelkGuild& guild);
    void DrawTabs();
    void DrawApplies(const ZelkGuild& guild);
    void DrawMembers(const ZelkGuild& guild);
    void DrawMember(const Member& member, const Texts& texts);
    void DrawActions(const ZelkGuild& guild);
    void FitActions();
    void CardLabels();
    void HeaderRow(const std::string& text);
    RowSlot& Row(uint32_t id, bool online);
    void OnRowClick(RowSlot& row);

    void ShowNextRequest();
    void Ask(const std::string& text, RequestPlace place, std::function<void(bool yes)> answer);
    void LeaderCallTick();
    void PlaceRequest();
    void ClampInput(const std::string& text);
    bool ClickLocked() const;
    void EndGuildQuestions();

    void Confirm(std::string title, std::string_view text, std::function<void(ZelkGuild& guild)> send);
    void AskAmount(Dialog dialog, std::function<void(ZelkGuild& guild, int64_t amount)> send);
    void OnAllyNumber(bool add, const std::string& typed);
    ZelkGuild* OwnGuild() const;    // null outside a guild

    void OpenMenu(MenuKind kind, std::string_view title, float y, float height);
    void ShowMenu(std::string_view title, std::vector<MenuEntry> entries);
    void MemberMenuTick();
    void RedrawMoneyLog(const ZelkGuild& guild);

    ZelkW5Follower<ZelkGuild> _hooked;
    // Both start true, so the first showing draws without waiting for a change. They are separate
    // because window and log are shown, and so redrawn, independently of each other.
    bool _dirty = true, _logDirty = true;
    bool _appliesTab = false, _voiceTab = false, _tasksTab = false, _tasksOk = false;
    double _lastQuery = -99;

    Ref<ZelkW5TabBar> _tabBar;
    Ref<Box> _inGuild, _card, _cols, _listView, _list, _actions, _voiceHost, _tasksHost, _tasksHead;
    Ref<Label> _titleRight, _bulletin;
    std::vector<Ref<Label>> _fields, _labels;
    Ref<ZelkW5Button> _editAnnounce, _fundBtn, _pointBtn, _giveLeader, _appoint, _dismiss, _leaveHall, _pointOne, _kick, _accept,
        _refuse, _leave, _activity;
    std::vector<std::pair<Ref<Box>, float>> _actionW;    // the buttons of the bar, as wide as they want to be
    bool _cardSized = false;
    std::vector<HeadSlot> _headPool;
    // A deque, because Row() and OnRowClick() hand out references to slots: adding at the end
    // leaves those valid, whereas a vector would move its slots when it grows.
    std::deque<RowSlot> _rowPool;
    // How many slots of each pool are in use. The pools may hold more, and PooledRows() counts the
    // spare ones too.
    size_t _headUsed = 0, _rowUsed = 0;

    Ref<Box> _dlgHost, _dlgBox, _reqBox;
    Ref<Image> _dim;
    Ref<Label> _dlgTitle, _dlgText, _dlgHint, _reqText;
    Ref<InputField> _dlgInput;
    Ref<ZelkW5Button> _dlgOk, _dlgCancel, _reqOk, _reqCancel;
    Dialog _dialog;                         // the one that is shown
    // Empty while the dialog is the player's own; this alone tells the two sorts apart.
    std::optional<Request> _dlgIncoming;    // when that is another player's
    std::deque<Request> _incoming;
    // Far enough back that the click lock of 0.3 seconds is over before the first dialog appears.
    double _dlgChangedAt = -99;
    std::optional<ZelkGuild::LeaderCall> _leaderShown;
    double _leaderShownAt = -1;

    Ref<Box> _menu, _ctx, _logHost, _logContent;
    Ref<Label> _menuTitle, _logText;
    MenuKind _menuKind = MenuKind::Appoint;
    std::vector<Ref<Box>> _menuItems;
    std::vector<Ref<Label>> _ctxLabels;
    uint32_t _ctxMember = 0;
    int64_t _ctxOpenedIn = -1;              // frame
    int32_t _logCharge = 0, _logMax = 0;    // read when the log opens
};

}
