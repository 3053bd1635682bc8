/*
 * Runs the assistant: who may open it, what its daily rows do and which activities its schedule
 * lists. Opening loads the schedule and asks the gift system for the day's state; Follow
 * subscribes to that system's events, and OnFlags and OnPool put the news on the rows and the
 * offline box. Update greets the player, refreshes the counts and resets things when the game
 * world is left. Whether the window or a box is open is read from its node's active flag, with no
 * second record to keep in step.
 */
#include "UI/Activity/ZelkW5AssistantUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/InGame.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OldBoxes.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkFormulaCfg;
using Systems::ZelkSystems;
using Zelk::Gifts::ZelkGifts;
namespace FmiCmd = Protocol::Game::FmiCmd;

namespace {

const UiPart assistantPart = OnOwnRoot<ZelkW5AssistantUi>("W5Asistan");

constexpr uint32_t TalkText = 1016, LevelLowText = 73681, OffText = 10916, PrisonText = 1187, PvpText = 94779,
                   OfflineFullText = 73680;
constexpr uint32_t FirstLevelErrText = 77981;

// Indexed by RowKind. A row with a Command teleports, and only then is TeleportText used; the
// others keep 0 in both.
constexpr struct {
    Base::ConfigKey LevelKey;
    int32_t Level;    // when the configuration doesn't say
    Base::ConfigKey Switch;
    uint32_t TeleportText = 0, Command = 0;
} Rules[] = {
    {"PayPerDayLevel"_key, 10, "PayPerDaySwitch"_key},
    {"GiftPerDayItemLevel"_key, 10, "GiftPerDaySwitch"_key},
    {"UseZhuShouCarryLevel"_key, 20, "MasterTaskSwitch"_key, 68774, FmiCmd::FMI_CTOS_ER_GOTO_SHIMEN},
    {"UseFuBenNPCLevel"_key, 20, "IsOpenFB"_key, 68775, FmiCmd::FMI_CTOS_ER_GOTO_FUBEN},
    {"UseMiJingNPCLevel"_key, 20, "MiJingShiLianSwitch"_key, 68776, FmiCmd::FMI_CTOS_ER_GOTO_MIJING},
    {"UseNewOfflineExpLevel"_key, 20, "OfflineExp"_key},
};

int32_t LeastLevel() { return ZelkFormulaCfg::Get("UseZhuShouLevelMin"_key, 20); }

bool Hide(const Ref<ZelkUiWindow>& box)    // whether it was shown
{
    const bool shown = box && box->MyNode().ActiveSelf();
    if (shown)
        box->MyNode().SetActive(false);
    return shown;
}

void Write(const Ref<ZelkUiWindow>& box, const char* control, const Markup& text)
{
    if (const Ref<Label> label = box ? box->Text(control) : nullptr)
        label->SetText(text);
}

}

ZelkW5AssistantUi::ZelkW5AssistantUi()
    : _g(&Gifts, [this](ZelkGifts& gifts) { return Follow(gifts); }),
      _sched([this](size_t index) { return BuildSchedRow(index); },
             [](const Row& line) -> Ref<Box> { return &line.Unit->Rect(); })
{}

bool ZelkW5AssistantUi::ArtLoaded() { return ZelkLayouts::Exists("QX_ZhuShou"); }
ZelkGifts* ZelkW5AssistantUi::Gifts() { return Systems::Running<ZelkGifts>(); }
Quests::ZelkDailyTask* ZelkW5AssistantUi::Daily() { return Systems::Running<Quests::ZelkDailyTask>(); }
// Without a hook or a combat system the level is 0, which is too low for the default limit of 20.
int32_t ZelkW5AssistantUi::Level() const { return LevelHook ? LevelHook() : Ui->client->combat ? Ui->client->combat->Level : 0; }
int32_t ZelkW5AssistantUi::Scene() const { return SceneHook ? SceneHook() : Ui->client->SceneId; }
bool ZelkW5AssistantUi::IsShown(const Ref<ZelkUiWindow>& box) { return box && box->MyNode().ActiveSelf(); }
std::string ZelkW5AssistantUi::TextOf(const Ref<ZelkUiWindow>& box, std::string_view control)
{
    return box && box->Text(control) ? box->Text(control)->Text() : "";
}
Ref<Box> ZelkW5AssistantUi::WindowRect() const { return &_win->Rect(); }
bool ZelkW5AssistantUi::RowIcon(size_t k) const { return _rows.at(k).Unit->SpriteOf("Icon") != nullptr; }
bool ZelkW5AssistantUi::RowCanPress(size_t k) const { return RowButton(k)->button->Interactable(); }
Ref<Label> ZelkW5AssistantUi::RowDesc(size_t k) const { return _rows.at(k).Unit->Text("txt"); }
std::string ZelkW5AssistantUi::TabCaption(size_t i) const { return i < _tabs->Labels().size() ? _tabs->Labels()[i] : ""; }
Ref<ZelkW5Button> ZelkW5AssistantUi::SchedButton(int32_t i) const
{
    return i >= 0 && i < std::ssize(_sched.Made()) ? _sched.Made()[i].Action : nullptr;
}
void ZelkW5AssistantUi::CloseOffline() { Hide(_off); }
void ZelkW5AssistantUi::CloseInfoForTest() { Hide(_info); }

std::vector<Ref<Box>> ZelkW5AssistantUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    for (const Ref<ZelkUiWindow>& box : {_win, _off, _msg, _info})
        if (IsShown(box))
            panels.push_back(&box->Rect());
    return panels;
}

void ZelkW5AssistantUi::Build()
{
    BuildWindow();
    BuildBoxes();
    // Forced, so that one page is hidden even if Tab is already 0.
    SelectTab(0, /*force*/ true);
    WhenDressed(*this, [this] {
        ZelkW5KitDress::Root(Scaled);
        std::ranges::for_each(std::array{_off, _msg, _info}, &ZelkW5OldBoxes::Kit);
    });
    // HitPanels serves as the test for being open, so a box that is still up after the window has
    // closed takes Esc too.
    ZelkW5Esc::Register(
        this, ZelkW5Esc::Window, [this] { return !HitPanels().empty(); }, [this] { return PressEsc(); },
        [this] { return OpenedAt; });
    Base::Log::Info("[W5-ASISTAN] kuruldu");
}

void ZelkW5AssistantUi::Update()
{
    if (!Ui)
        return;
    // Comes before the test for an open window, because the notice of a full pool doesn't need the
    // window.
    _g.Now();
    const bool inWorld = Systems::OwnLink() && Systems::InGame(*Systems::OwnLink());
    // The exchange stores the new value on each pass, so LeaveGame runs once per departure and not
    // on each update outside the world.
    if (std::exchange(_wasInWorld, inWorld) && !inWorld)
        LeaveGame();
    if (!Open())
        return Engine::Rest();
    Greet();
    if (Tab == 0 && _counts.Due())
        ShowCounts();
}

void ZelkW5AssistantUi::LeaveGame()
{
    // The next character has to be greeted by its own name and may get its own notice of a full
    // pool.
    _talkSet = _offMsgShown = false;
    Show(false);
    CloseOffline();
}

// ---- opening and closing

void ZelkW5AssistantUi::BringUp(const Ref<ZelkUiWindow>& box)
{
    // The window and its boxes share one OpenedAt, which holds the latest opening; a box that is
    // already up doesn't renew it.
    if (!IsShown(box))
        OpenedAt = Engine::Time::Unscaled();
    box->MyNode().SetActive(true);
    ZelkW5Front::ToTop(&box->MyNode());
}

void ZelkW5AssistantUi::Show(bool on)
{
    // An earlier teleport must not close a window that has been opened again since, so the wait
    // for arrival ends with any Show.
    _trip.End();
    if (!on)
        return void(Hide(_win));
    LoadSchedule();
    if (Gifts())
        ZelkNotice::Tell("yardımcı", Gifts()->QueryPerDay());
    BringUp(_win);
}

// Not a bare test: a level that is too low also brings up the info box.
bool ZelkW5AssistantUi::OldEnough()
{
    if (Level() < LeastLevel())
        ShowInfo(ZelkW5Wording::Text(LevelLowText));
    return Level() >= LeastLevel();
}

void ZelkW5AssistantUi::RadarClick()
{
    // Raised before the level test, so listeners hear of refused clicks as well.
    RadarClicked.Raise();
    if (OldEnough())
        Show(!Open());
}

void ZelkW5AssistantUi::OpenFromEnterGame()
{
    if (OldEnough())
        Show(true);
}

// Each press closes one thing, as || stops at the first Hide that returns true: info, message,
// offline box, then the window. False means that nothing was open.
bool ZelkW5AssistantUi::PressEsc() { return Hide(_info) || Hide(_msg) || Hide(_off) || Hide(_win); }

void ZelkW5AssistantUi::ShowInfo(const Markup& text)
{
    Write(_info, "text", text);
    if (_info)
        BringUp(_info);
}

void ZelkW5AssistantUi::SelectTab(int32_t tab, bool force)
{
    // Makes the counts due at the next Update instead of after the rest of their period.
    _counts.Mark();
    if (tab != Tab || force) {
        Tab = tab;
        _richang->SetActive(tab == 0);
        _richeng->SetActive(tab == 1);
    }
    // Silent, because the bar's Changed event leads back into this method.
    _tabs->Select(Tab, /*notify*/ false);
}

void ZelkW5AssistantUi::Greet()
{
    // The name may arrive later than the window opens, so this is tried on each Update while open;
    // _talkSet ends the tries.
    const std::string name = _talkSet ? "" : NameHook ? NameHook() : Systems::OwnLink() ? Systems::OwnLink()->SelfName() : "";
    if (name.empty())
        return;
    Write(_win, "talk_txt", ZelkW5Wording::Filled(TalkText, {name}));
    _talkSet = true;
}

// ---- the daily rows

void ZelkW5AssistantUi::ShowCounts()
{
    using Zelk::Dungeon::ZelkDungeon;
    const auto entered = [](int32_t group) {
        return ZelkDungeon::Current() ? ZelkDungeon::Current()->ShareGroupEntered(group) : 0;
    };
    if (Daily()) {
        // With 10 tasks for the day and 3 left, 7 are done; a Remain of -1 counts as none done.
        // The total on the label comes from the configuration instead.
        const int32_t left = Daily()->Master().Remain, done = left == -1 ? 0 : Daily()->Master().DailyNum() - left;
        Write(_rows[Master].Unit, "num", Markup("{0}/{1}").With(done, ZelkFormulaCfg::Get("ZhuShouEveryDayMasterNum"_key, 10)));
    }
    Write(_rows[Dungeon].Unit, "num",
          Markup("{0}/{1}").With(entered(ZelkDungeon::DailyGroup), ZelkDungeon::DailyDungeonMax(Level())));
    Write(_rows[Trial].Unit, "num", Markup("{0}/1").With(entered(ZelkDungeon::TrialGroup)));
}

// Clicks on the row and on its button both pass here, so a level that is too low gives the same
// message: for k = 2, text 77983.
bool ZelkW5AssistantUi::ClickRowBody(int32_t k)
{
    if (k < 0 || k >= RowCount)
        return false;
    const bool reached = Level() >= ZelkFormulaCfg::Get(Rules[k].LevelKey, Rules[k].Level);
    if (!reached)
        ShowInfo(ZelkW5Wording::Text(FirstLevelErrText + k));
    return reached;
}

void ZelkW5AssistantUi::PressRow(int32_t k)
{
    if (!ClickRowBody(k))
        return;
    if (!Game::ZelkSystemSwitcher::On(Rules[k].Switch, true))
        return Tell(OffText);
    if (Rules[k].Command)
        return OfferTeleport(RowKind(k));
    // The void cast gives the last branch the type of the other two, which the conditional
    // operator requires.
    if (Gifts())
        k == Pay    ? Gifts()->TakeDailyPayUnchecked()
        : k == Gift ? Gifts()->TakeDailyGiftUnchecked()
                    : void(ZelkNotice::Tell("yardımcı", Gifts()->QueryOffline()));
    // The box opens at once with the figures known so far; OnPool renews them when the gift system
    // reports a change.
    if (k == Offline && _off) {
        ShowPool();
        BringUp(_off);
    }
}

void ZelkW5AssistantUi::Tell(uint32_t text) { ZelkW5Modal::Show(Scaled, {.message = ZelkW5Wording::Text(text)}); }

void ZelkW5AssistantUi::OfferTeleport(RowKind kind)
{
    if (Scene() == ZelkFormulaCfg::Get("PKJuniorPrisonSceneID"_key, 61))
        return Tell(PrisonText);
    if (Scene() == ZelkFormulaCfg::Get("Pvp_SceneID"_key, 147))
        return Tell(PvpText);
    if (const auto* autoPath = Systems::Running<World::ZelkAutoPath>(); autoPath && autoPath->AwaitsTransport())
        return;
    const auto teleport = [this, kind] {
        // Looked up again, since the player answers later and the system may have stopped by then.
        auto* const autoPath = Systems::Running<World::ZelkAutoPath>();
        if (!autoPath)
            return;
        autoPath->HelperTransport(Rules[kind].Command);
        // The transport goes ahead even if the assistant was closed during the question; only the
        // closing on arrival needs it open. A failed trip ends that wait, so the window stays.
        if (!Open())
            return;
        _trip = autoPath->TransportDone.Subscribe([this](Vec2) { Show(false); });    // it would hide the place
        _failedTrip = autoPath->TransportFailed.Subscribe([this](uint32_t, const std::string&) { _trip.End(); });
    };
    // The season adjusts the configured price, and Trim takes the blanks off the formatted sum
    // before it goes into the question.
    const std::string price(Base::Trim(
        ZelkNoticeOut::MoneyJyt(Talvor::ZelkTalvorSeason::TeleportPrice(ZelkFormulaCfg::Get("ZhuShouCarry_Price"_key, 0)))));
    ZelkW5Modal::Show(Scaled, ZelkW5Modal::YesOrNo(ZelkW5Wording::Filled(Rules[kind].TeleportText, {price}),
                                                   ZelkW5Modal::OrCancel("W5.ASK.TELEPORT"), teleport));
}

std::vector<Base::Subscription> ZelkW5AssistantUi::Follow(ZelkGifts& gifts)
{
    std::vector<Base::Subscription> heard;
    heard.push_back(gifts.PerDayChanged.Subscribe([this] { OnFlags(); }));
    heard.push_back(gifts.OfflineChanged.Subscribe([this] { OnPool(); }));
    heard.push_back(gifts.DailyGiftReceived.Subscribe([this] { SetCanTake(Gift, false); }));
    heard.push_back(gifts.DailyPayReceived.Subscribe([this](int64_t) { SetCanTake(Pay, false); }));
    // What the system knew before the subscription may raise no further event, so it is applied
    // here at once.
    if (gifts.OfflineKnown)
        OnPool();
    if (gifts.PerDayKnown)
        OnFlags();
    return heard;
}

void ZelkW5AssistantUi::SetCanTake(RowKind kind, bool can)
{
    ShowPicture(kind, can ? "LingQu" : "YiLingQu");
    RowButton(kind)->button->SetInteractable(can);
}

void ZelkW5AssistantUi::OnFlags()
{
    SetCanTake(Gift, !Gifts()->DailyGiftTaken);
    SetCanTake(Pay, !Gifts()->DailyPayTaken);
}

void ZelkW5AssistantUi::OnPool()
{
    const ZelkGifts& gifts = *Gifts();
    // The exchange stands last, so the flag is used up only when a notice really goes out. The
    // test for 0 keeps a pool of 0 out of 0 from counting as full; 500 of 500 gives the notice,
    // 499 of 500 doesn't.
    if (gifts.OfflineLevel >= LeastLevel() && gifts.OfflineMax != 0 && gifts.OfflinePool == gifts.OfflineMax && _msg
        && !std::exchange(_offMsgShown, true)) {
        ZelkNotice::Tell(ZelkNotice::Kind::Chat, "yardim", OfflineFullText, "OFFLINE", {gifts.OfflineLevel, gifts.OfflinePool});
        OfflineLines++;
    }
    ShowPool();
}

void ZelkW5AssistantUi::ShowPool()
{
    Write(_off, "CurExp", Markup("{0}").With(Gifts() ? Gifts()->OfflinePool : 0));
    Write(_off, "ExpMax", Markup("{0}").With(Gifts() ? Gifts()->OfflineMax : 0));
}

// ---- the schedule

void ZelkW5AssistantUi::LoadSchedule()
{
    using Activity::ActivityRow;
    std::vector<ActivityRow> rows =
        ZelkW5ActivityServerTimes::RowsOn(ClockHook ? ClockHook() : Game::ZelkServerClock::CorrectedNow());
    // A negative MaxLevel means no upper limit. For a range of 20 to 40, levels 20 and 40 keep the
    // row while 19 and 41 drop it.
    std::erase_if(rows, [level = std::max(0, Level())](const ActivityRow& row) {
        return level < row.MinLevel || (row.MaxLevel >= 0 && level > row.MaxLevel);
    });
    // Stable, so activities with the same start keep the order in which RowsOn gave them.
    std::ranges::stable_sort(rows, {}, &ActivityRow::StartTime);
    _schedIds.clear();
    _sched.Show(rows.size(), [&](Row& line, size_t i) {
        Write(line.Unit, "time", ZelkW5ActivityUi::TimeCell(rows[i]));
        Write(line.Unit, "place", ZelkW5Wording::Text(rows[i].NameTextId));
        // The ids must stand in the order of the lines, because PressSchedule and Schedule use a
        // line's index to find its id.
        _schedIds.push_back(rows[i].Id);
    });
    // An empty schedule may have no line to measure, hence the 0; five lines of 40 give 200.
    _schedContent->SetHeight(rows.empty() ? 0 : float(rows.size()) * _sched[0].Unit->Rect().Height());
    _schedContent->SetPosition({});
}

std::vector<ZelkW5AssistantUi::ScheduleLine> ZelkW5AssistantUi::Schedule() const
{
    std::vector<ScheduleLine> lines;
    for (size_t i = 0; i < _schedIds.size(); i++)
        lines.push_back({_schedIds[i], TextOf(_sched.Made()[i].Unit, "time"), TextOf(_sched.Made()[i].Unit, "place")});
    return lines;
}

void ZelkW5AssistantUi::PressSchedule(int32_t i)
{
    if (i < 0 || i >= std::ssize(_schedIds))
        return;
    // This must come first: through the legacy UI it reaches OpenAndSelect, which opens the
    // calendar, and the raise below then brings that feature forward.
    if (Ui->Activity)
        Ui->Activity->Select(_schedIds[i]);    // which passes it on to its skin
    if (const auto calendar = ZelkW5ActivityUi::Instance)
        ZelkW5Front::RaiseFeature(&calendar->Root->MyNode());
}

}
