/*
 * Runs the life of the guild window: it takes over from the legacy one, listens to the guild
 * module and decides in each frame what is queried, drawn, raised or closed. Events mostly set
 * _dirty or _logDirty or open a question, and Update() draws later, once the part concerned is
 * shown. Build() has to come first, since the rest works on the boxes and the tab bar it makes.
 * Toggle(), PressEsc() and OnFaction() change what is open, while RaiseOverlays() keeps the fund's
 * log over the window and the dialog over both.
 */
#include "UI/Social/ZelkW5GuildUi.h"

#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudLook.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

// Lies far enough in the past for Refresh() to ask at once: even at time 0 the difference is 99
// seconds, which passes as long as RefreshMinSeconds is no more than that.
constexpr float NeverAsked = -99;

const UiPart guildPart = OnOwnRoot<ZelkW5GuildUi>("W5Lonca");

const Engine::StartHook guildHook("ZelkW5GuildUi", Engine::Wave::AfterFirstScene, [] {
    if (ZelkW5GuildUi::Legacy())
        Base::Log::Info("[W5-LONCA] eski lonca penceresi (-zelkLegacyGuild / -zelkLegacyHud / -zelkLegacyUi)");
});

// Later siblings are drawn over earlier ones, so the smaller index lies below. This only means
// something for two boxes under the same parent.
bool Below(const Ref<Box>& lower, const Ref<Box>& upper)
{
    return lower->MyNode().SiblingIndex() < upper->MyNode().SiblingIndex();
}

}

ZelkW5GuildUi::ZelkW5GuildUi() : _hooked([this] { return G(); }, [this](ZelkGuild& guild) { return Follow(guild); }) {}

const Base::Switch legacyGuild("-zelkLegacyGuild", "with the older client's guild windows");

bool ZelkW5GuildUi::Legacy() { return legacyGuild.IsGiven() || HudLook::Legacy(); }
// Build() uses ui.Guild without a check, so the window must not be built before the legacy one
// exists.
bool ZelkW5GuildUi::Ready(const ZelkGameUi& ui) { return ui.Guild && !Legacy(); }
Talvor::ZelkTalvorCorps* ZelkW5GuildUi::Corps() { return Talvor::ZelkTalvorCorps::Get(); }
Social::ZelkGuild* ZelkW5GuildUi::G() const { return Override ? Override : ZelkGuildUi::Module(); }
Social::ZelkGuild* ZelkW5GuildUi::OwnGuild() const { return G() && G()->InGuild() ? G() : nullptr; }

void ZelkW5GuildUi::Build()
{
    // Checked before anything is built or handed over, so that the throw leaves the legacy window
    // as it was.
    if (!ZelkW5Ui::Th().hud) {
        Base::Log::Warning("[W5-LONCA] W5 tema / kit varlığı yok → eski lonca penceresi");
        throw Base::InvalidState("W5 tema / kit varlığı yok");
    }
    BuildWindow();
    BuildDialog();
    BuildMoneyLog();

    const Ref<ZelkGuildUi> legacy = Ui->Guild;
    legacy->Wear(*this, {.root = &Window_->MyNode(),
                         .show = {},
                         .open = [this] { return Shown() || DialogShown(); },
                         .hitPanels = [this] { return HitPanels(); }});
    legacy->SkinToggle = Call(&ZelkW5GuildUi::Toggle);
    legacy->SkinInvite = [this](const Social::CorpsInvite& invite) { OnInvite(invite); };
    legacy->SkinTyping = [this] { return Typing(); };
    legacy->Win->SetActive(false);

    const auto close = [this] { return PressEsc(); };
    // The three entries share one closing function, because PressEsc() finds the topmost part
    // itself. The first asks for PlayerDialogShown(), so another player's request does not count
    // as something for Esc to close.
    ZelkW5EscOrder::GuildDialog.Set(this, [this] { return PlayerDialogShown(); }, close);
    ZelkW5EscOrder::GuildMenu.Set(this, [this] { return AppointMenuShown() || MoneyLogShown(); }, close);
    ZelkW5EscOrder::GuildWin.Set(this, [this] { return Shown(); }, close, [this] { return OpenedAt; });
    _hooked.Now();
    Base::Log::Info("[W5-LONCA] kuruldu");
}

std::vector<Base::Subscription> ZelkW5GuildUi::Follow(ZelkGuild& guild)
{
    return AllOf(guild.Changed.Subscribe([this] { _dirty = _logDirty = true; }),
                 guild.FactionChanged.Subscribe([this](uint32_t, uint32_t, uint32_t) { OnFaction(); }),
                 guild.OpOk.Subscribe([this](uint16_t op, uint16_t, const std::string&) { OnDone(op); }),
                 guild.UpgradePanelOpened.Subscribe(Call(&ZelkW5GuildUi::ClickUpgrade)),
                 guild.AllyInputOpened.Subscribe([this](bool add) { OpenAllyInput(add); }),
                 guild.AllyBreakOpened.Subscribe(Call(&ZelkW5GuildUi::OpenAllyBreak)),
                 guild.AllyRequested.Subscribe([this](uint32_t corps) { OnAllyRequest(corps); }),
                 guild.LeaderCallReceived.Subscribe([this](const ZelkGuild::LeaderCall& call) { OnLeaderCall(call); }));
}

void ZelkW5GuildUi::Update()
{
    ZelkGuild* const guild = _hooked.Now();
    // Without an own avatar there is nobody whose guild could be shown. With Override set, tests
    // get past this without a client.
    if (!Override && !(Ui && Ui->client && Ui->client->Self))
        return HideAll();

    // These three also run while the window is closed, because a request can stand on the screen
    // without it.
    LeaderCallTick();
    MemberMenuTick();
    PlaceRequest();
    if (Shown() || DialogShown() || MoneyLogShown()) {
        RaiseOverlays();
        if (Settings::ZelkKeyBindings::EscDown() && !Typing() && !(Ui->Chat && Ui->Chat->Typing()))
            ZelkW5EscOrder::Press();
        else if (DialogShown() && _dialog.input)
            KeepKeyboard(_dlgInput);
    }
    FollowTasks();
    // The exchange stands last on purpose: while the log is closed the flag is not consumed, and
    // the change is drawn when the log is next shown.
    if (guild && MoneyLogShown() && std::exchange(_logDirty, false))
        RedrawMoneyLog(*guild);
    if (Shown()) {
        Refresh(false);
        if (_dirty)
            Redraw();
    }
    if (!Shown() && !DialogShown() && !MoneyLogShown())
        Engine::Rest();
}

// Called again in each frame without an own avatar, so whatever is added here must bear repeating.
void ZelkW5GuildUi::HideAll()
{
    Window_->Rect()->SetActive(false);
    if (DialogShown())
        CloseDialog();
    _logHost->SetActive(false);
    CloseMemberMenu();
}

// ---- opening and closing

bool ZelkW5GuildUi::Shown() const { return Window_ && Window_->IsShown(); }

void ZelkW5GuildUi::Toggle()
{
    if (Shown()) {
        Window_->Close();
    } else if (!OwnGuild()) {
        NoGuildRefusals++;
        return ZelkNotice::Tell(ZelkNotice::Kind::Modal, "lonca", NoGuildText, "I.LONCA.PENCERE");
    } else {
        Window_->Open();
        RaiseOverlays();
        OpenedAt = Engine::Time::Unscaled();
        // Refresh(true) keeps to the same waiting time as the regular call. Without this reset,
        // reopening the window soon after a query would ask nothing.
        _lastQuery = NeverAsked;
        Refresh(true);
        if (_tasksTab && Corps())
            Corps()->RequestFresh();
    }
    Dirty();
}

// Info and announcements are asked for again at each interval, structure and applications only on
// opening. The time is noted only when a query really goes out, so calls that come too early do
// not prolong the wait.
void ZelkW5GuildUi::Refresh(bool opening)
{
    ZelkGuild* const guild = OwnGuild();
    if (!guild || Engine::Time::Unscaled() - _lastQuery < ZelkW5GuildTexts::RefreshMinSeconds)
        return;
    _lastQuery = Engine::Time::Unscaled();
    guild->QueryInfoVersioned();
    guild->QueryAnnouncements();
    if (opening) {
        guild->QueryStructure();
        guild->QueryApplies();
    }
}

/// Who is in the guild, and as what, may be different now.
void ZelkW5GuildUi::OnDone(uint16_t operation)
{
    using namespace Protocol::Game;
    // The regular refresh leaves out structure and applications, so operations that alter them
    // have to ask here. A closed window can skip it, because Toggle() asks for both on opening.
    switch (operation) {
    case CorpsOp::RefuseJoin:
    case CorpsOp::Join:
    case CorpsOp::DelMemberInfo:
    case CorpsOp::SetRights:
    case CorpsOp::SetMinister:
    case CorpsOp::SetPresbyter:
    case CorpsOp::AddHallMember:
    case CorpsOp::DropMember:
    case CorpsOp::LeaveHall:
    case CorpsOp::GiveLeader: break;
    default: return;
    }
    if (ZelkGuild* const guild = Shown() ? OwnGuild() : nullptr) {
        guild->QueryStructure();
        guild->QueryApplies();
    }
}

void ZelkW5GuildUi::OnFaction()
{
    _appliesTab = _voiceTab = _tasksTab = false;
    Selected = 0;
    // Has to come before Refresh(true), or a query made shortly before the change would hold back
    // those for the new state.
    _lastQuery = NeverAsked;
    EndGuildQuestions();
    CloseMenu();
    CloseMemberMenu();
    _logHost->SetActive(false);
    if (Shown())
        Refresh(true);
    Dirty();
}

bool ZelkW5GuildUi::PressEsc()
{
    // Goes from the topmost part down and closes one part per press: with a dialog over the
    // window, the first press closes the dialog and the second the window.
    if (MemberMenuShown())
        CloseMemberMenu();
    else if (PlayerDialogShown())
        CloseDialog();
    else if (AppointMenuShown())
        CloseMenu();
    else if (MoneyLogShown())
        _logHost->SetActive(false);
    else if (Shown())
        Toggle();
    else
        return false;
    return true;
}

// ---- tabs

bool ZelkW5GuildUi::TasksTabShown() const { return _tabBar->IsVisible(TasksTabIndex); }
void ZelkW5GuildUi::ShowVoice() { _tabBar->Select(VoiceTabIndex); }

void ZelkW5GuildUi::ShowTasks()
{
    if (TasksTabShown())
        _tabBar->Select(TasksTabIndex);
}

void ZelkW5GuildUi::OpenTasks()
{
    if (!Corps() || !Corps()->Shows())
        return;
    if (!Shown())
        Toggle();
    // Toggle() refuses to open outside a guild, so whether it worked has to be asked again.
    if (!Shown())
        return;
    // FollowTasks() would find this out only in the next Update(), but ShowTasks() does nothing
    // while the tab is hidden. Both are therefore set ahead of time.
    _tasksOk = true;
    _tabBar->SetVisible(TasksTabIndex, true);
    ShowTasks();
    Dirty();
}

void ZelkW5GuildUi::OnTab(int tab)
{
    _voiceTab = tab == VoiceTabIndex;
    _tasksTab = tab == TasksTabIndex;
    ShowApplies(tab == AppliesTabIndex);
    if (_tasksTab && Corps())
        Corps()->RequestFresh();
}

void ZelkW5GuildUi::FollowTasks()
{
    const Talvor::ZelkTalvorCorps* const corps = Corps();
    const bool offered = corps && corps->Shows();
    // Stores the new state and compares it with the old one, so a redraw is due only in the frame
    // where the offer appears or goes away.
    _dirty |= std::exchange(_tasksOk, offered) != offered;
    if (const int32_t pending = offered ? corps->Pending() : 0; pending != TasksDot->Count)
        TasksDot->Set(pending);
}

// ---- what lies over what

void ZelkW5GuildUi::RaiseOverlays()
{
    const Ref<Box> window = Window_->Rect();
    if (MoneyLogShown() && Below(_logHost, window)) {
        _logHost->MyNode().SetLastSibling();
        OverlayRaises++;
    }
    if (DialogShown() && (Below(_dlgHost, window) || (MoneyLogShown() && Below(_dlgHost, _logHost)))) {
        _dlgHost->MyNode().SetLastSibling();
        OverlayRaises++;
    }
}

bool ZelkW5GuildUi::OverlaysOnTop() const
{
    const Ref<Box> window = Window_->Rect();
    return (!DialogShown() || Below(window, _dlgHost)) && (!MoneyLogShown() || Below(window, _logHost));
}

std::vector<Ref<Box>> ZelkW5GuildUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    if (Shown())
        panels.push_back(Window_->Rect());
    if (MoneyLogShown())
        panels.push_back(_logHost);
    if (MemberMenuShown())
        panels.push_back(_ctx);
    // A request takes the pointer only within its small box, so the game around it can still be
    // clicked; another dialog counts with its whole host.
    if (DialogShown())
        panels.push_back(RequestBoxShown() ? _reqBox : _dlgHost);
    return panels;
}

std::vector<std::string> ZelkW5GuildUi::Labels() const
{
    std::vector<std::string> texts;
    for (const Ref<Label>& label : _labels)
        if (label && label->MyNode().Active())
            texts.push_back(label->Text());
    return texts;
}

std::vector<std::string> ZelkW5GuildUi::VisibleButtons() const
{
    std::vector<std::string> names;
    // The buttons are used without a null check, so this may be called only once the window is
    // built.
    for (const auto& button : {_editAnnounce, _fundBtn, _pointBtn, _pointOne, _giveLeader, _appoint, _dismiss, _leaveHall, _kick,
                               _accept, _refuse, _leave, _activity})
        if (button->MyNode().Active())
            names.push_back(button->MyNode().Name);
    return names;
}

}
