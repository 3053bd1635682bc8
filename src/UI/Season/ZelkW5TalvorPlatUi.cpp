/*
 * Shows who holds a pass, with a chip after the names of the player and the target and a mark on
 * the depot tab that the pass opens, and follows its phases and re-rolls. Update places the
 * player's chip each time and leaves the rest to a slower beat. Outside the pass stage the chips
 * and the mark are given no season and go. The depot tab is kept in the preferences, so it can
 * still be marked when the pass has ended. Reroll and TickReroll share static state: one sends,
 * the other waits for the result and for fresh pass data.
 */
#include "UI/Season/ZelkW5TalvorPlatUi.h"

#include "Base/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Rest.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/Trade/ZelkDepot.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/TalvorHosts.h"
#include "UI/Season/TalvorNotices.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace HudParts;
using namespace Talvor;
namespace Time = Engine::Time;

namespace {

const UiPart talvorPlatPart = TalvorHosts::OnWindowsAndHud<ZelkW5TalvorPlatUi>();

constexpr float BehindName = 8;
// Tab 3 in season 12 is saved as 123: 123 / 10 gives the season back and 123 % 10 the tab, so tabs
// must stay below 10.
constexpr int32_t FirstPassTab = 2, TabsPerSeason = 10;    // a saved value is tab + season × 10

const std::string& DepotKey(uint32_t role)
{
    // One buffer serves all calls, so a result must be used before the next call overwrites it.
    static std::string key;    // asked many times a second
    return key.assign("zelk.plat.depo.").append(std::to_string(role));
}
// Node names count one lower: tab 2 is Sekme1. Tab 0 gives Sekme-1, which no marked tab bears, so
// TickDepotMark removes a mark that is left over.
std::string TabName(int32_t tab) { return "Sekme" + std::to_string(tab - 1); }

Ref<Label> NameIn(const Ref<Node>& frame)
{
    const Ref<Node> name = frame ? frame->FindChild("Ad") : nullptr;
    return name ? name->Find<Label>() : nullptr;
}

Ref<Box> AddChip(const Label& name, float y, float height, std::function<void()> click, std::function<std::string()> tip)
{
    const Ref<Box> chip = ZelkW5PlatChip::Create(name.Box().Parent(), 0, y, height, "PlatCipi");
    Catch(chip);
    if (click)
        MakeClickable(chip, std::move(click));
    ZelkW5HoverTip::On(chip, std::move(tip));
    chip->SetActive(false);
    return chip;
}

void ShowAfter(const Ref<Box>& chip, const Ref<Label>& name, bool wanted)
{
    if (!chip || !name)
        return;
    chip->SetActive(wanted && !name->Text().empty());
    if (!IsOn(chip))
        return;
    const Box& label = name->Box();
    // Uses the drawn width, or the preferred one before anything is drawn, but no more than the
    // box. With a box of 120, 150 drawn counts as 120, and 80 puts the chip 88 from the label's
    // left edge.
    const float drawn = name->Ink().Width, width = std::min(label.Width(), drawn > 0 ? drawn : name->PreferredWidth());
    ZelkW5Ui::PlaceTL(chip, label.Position().X + width + BehindName, (label.Height() - chip->Height()) / 2 - label.Position().Y);
}

bool HoldsPass(uint32_t crid)
{
    if (ZelkW5TalvorPlatUi::TargetPlatOverride)
        if (const auto told = ZelkW5TalvorPlatUi::TargetPlatOverride(crid))
            return *told;
    const ZelkTalvorCollection* const collection = ZelkTalvorCollection::Get();
    return collection && collection->Look(crid).Plat;
}

}

ZelkW5TalvorPlatUi::ZelkW5TalvorPlatUi()
    : _season(Season::Get, [this](Season& season) {
          return season.PlatChanged.Subscribe(
              [this, &season](TalvorPlatPhase old, TalvorPlatPhase now) { OnPhase(season, old, now); });
      })
{}

Ref<ZelkW5TalvorPlatUi> ZelkW5TalvorPlatUi::Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud)
{
    const auto self = Instance = w->MyNode().AddChild("W5Plat")->Add<ZelkW5TalvorPlatUi>();
    const auto open = [] {
        if (ZelkW5TalvorSeasonUi::Instance)
            ZelkW5TalvorSeasonUi::Instance->Open(ZelkW5SeasonWin::TabPlat);
    };
    self->_selfName = NameIn(hud->PlayerRect()->MyNode().FindChild("Bilgi"));
    if (self->_selfName) {
        self->SelfChip = AddChip(*self->_selfName, 2, ChipH, open, [] { return TalvorPlatTexts::PillTip(Season::Get()); });
        Box& name = self->_selfName->Box();
        // The label gives up the gap and the chip's width, so the chip stays within its old width
        // even behind a long name.
        if (ZelkW5Mobil::On())    // the pet's button stands beside the frame there
            name.SetWidth(name.Width() - BehindName - self->SelfChip->Width());
    }
    Base::Log::Info("[W5-PLAT] J70 kuruldu (PLAT çipi, DEPO2 işareti, PLAT bildirimleri; sunucu 7b 14963 gelene dek gizli)");
    return self;
}

void ZelkW5TalvorPlatUi::Update()
{
    Season* const bound = _season.Now();
    const Season* const staged = bound && bound->PlatStage() ? bound : nullptr;
    ShowAfter(SelfChip, _selfName, staged && staged->PlatActive());
    if (!_slow.Due())
        return Engine::Rest();
    TickTargetChip(staged);
    TickDepotMark(staged);
    TickReroll(bound);
}

bool ZelkW5TalvorPlatUi::SelfChipShown() const { return IsSeen(SelfChip); }
bool ZelkW5TalvorPlatUi::TargetChipShown() const { return IsSeen(TargetChip); }
bool ZelkW5TalvorPlatUi::DepotMarkShown() const { return IsSeen(DepotMark); }

void ZelkW5TalvorPlatUi::AttachTargetChip()
{
    const Ref<Box> frame = ZelkW5PlayerMenuUi::Instance->FrameRect();
    _targetName = frame ? NameIn(&frame->MyNode()) : nullptr;
    if (!_targetName)
        return;
    TargetChip = AddChip(*_targetName, 0, 20, {}, [] { return TalvorPlatTexts::T("TIP_OTHER"); });
    TargetChip->MyNode().SetSiblingIndex(_targetName->MyNode().SiblingIndex());    // behind the button, which a long name reaches
}

void ZelkW5TalvorPlatUi::TickTargetChip(const Season* season)
{
    if (!ZelkW5PlayerMenuUi::Instance)
        return;
    if (!TargetChip)
        AttachTargetChip();
    const uint32_t target = ZelkW5PlayerMenuUi::Instance->SelectedCrid;
    // Players are masked in a camp scene, so the chip mustn't tell of them there.
    ShowAfter(TargetChip, _targetName,
              season && target != 0 && HoldsPass(target) && !ZelkW5TalvorCollectionUi::CampScene() && IsSeen(BoxOf(_targetName)));
}

// ---- The depot's tab

/// The tab that the pass opens, or opened earlier in this season.
int32_t ZelkW5TalvorPlatUi::DepotTabOf(const Season* season)
{
    if (!season)
        return 0;
    const int32_t tab = season->Plat && season->Plat->Has ? season->Plat->DepotTab : 0, id = season->Info->SeasonId;
    const uint32_t role = season->SelfRole();
    if (tab < FirstPassTab) {
        // Without a pass the saved tab answers, but only in its own season: 123 means tab 3 in
        // season 12 and nothing in season 13.
        const int32_t saved = role ? Engine::Preferences::Int(DepotKey(role)) : 0;
        return saved / TabsPerSeason == id ? saved % TabsPerSeason : 0;
    }
    // Writes only on a change of role or value. The exchange stands last, so _stored isn't touched
    // without a role or with a tab of 10, which would read back as tab 0 of the next season.
    if (const std::pair now(role, tab + id * TabsPerSeason); role && tab < TabsPerSeason && std::exchange(_stored, now) != now) {
        Engine::Preferences::Set(DepotKey(role), now.second);
        Engine::Preferences::Save();
    }
    return tab;
}

void ZelkW5TalvorPlatUi::ForgetDepot(uint32_t roleId)
{
    Engine::Preferences::Delete(DepotKey(roleId));
    if (Instance)
        Instance->_stored = {};
}

void ZelkW5TalvorPlatUi::TickDepotMark(const Season* season)
{
    _depotTab = DepotTabOf(season);
    if (!ZelkW5DepotUi::Instance)
        return;
    // A mark whose parent isn't the current tab goes here, and a new one is attached further down.
    if (DepotMark && (!DepotMark->Parent() || DepotMark->Parent()->MyNode().Name != TabName(_depotTab)))
        DepotMark->MyNode().DestroyNow();
    DepotEnded = false;
    if (_depotTab < FirstPassTab)
        return;
    const auto* const depot = Systems::Running<Economy::ZelkDepot>();
    // After the pass the tab can still be open, but that counts only until an end is noted in
    // LastPlatEndAt. Open without a pass or an end, it gets no mark; once ended, a grey one.
    const bool mine = season->PlatActive(), stillOpen = depot && depot->OpenTabs >= _depotTab && season->LastPlatEndAt == 0;
    DepotEnded = !mine && !stillOpen;
    if (!DepotMark)
        AttachDepotMark();
    if (!DepotMark)
        return;
    DepotMark->SetActive(mine || DepotEnded);
    DepotMark->Find<Image>()->SetColor(DepotEnded ? Color{0.55f, 0.55f, 0.55f, 0.9f} : Color{});
}

void ZelkW5TalvorPlatUi::AttachDepotMark()
{
    const Ref<ZelkW5Window> window = ZelkW5DepotUi::Instance->Win;
    const Ref<Node> strip = window ? window->MyNode().FindDeep("Sekmeler") : nullptr;
    const Ref<Node> tab = strip ? strip->FindChild(TabName(_depotTab)) : nullptr;
    if (!tab)
        return;
    DepotMark = Pinned("PlatIsaret", Box::Of(*tab), TopRight, {1, 10}, {14, 14});
    Icon(DepotMark, TalvorTexts::Art("rozet_plat_rozet_32"))->PointerTarget = true;
    ZelkW5HoverTip::On(DepotMark, [] { return Instance ? Instance->DepotTip() : ""; });
}

std::string ZelkW5TalvorPlatUi::DepotTip() const { return TalvorPlatTexts::T(DepotEnded ? "DEPO_ENDED" : "DEPO_TIP", _depotTab); }

// ---- Notices

void ZelkW5TalvorPlatUi::OnPhase(const Season& season, TalvorPlatPhase old, TalvorPlatPhase now)
{
    using TalvorPlatRules::IsActive;
    // A step between two active phases asks for nothing anew; only gaining or losing the pass
    // does.
    if (IsActive(old) != IsActive(now)) {
        Base::Guard::Run("ZelkW5TalvorPlatUi.Tasks", [] {
            if (ZelkTalvorTasks* const tasks = ZelkTalvorTasks::Get(); tasks && tasks->Enabled()) {
                tasks->RequestCalendar();
                tasks->RequestBoard();
            }
        });
        Base::Guard::Run("ZelkW5TalvorPlatUi.Collection", [] {
            if (ZelkTalvorCollection* const collection = ZelkTalvorCollection::Get())
                collection->RequestFresh();
        });
    }
    const auto text = TalvorPlatTexts::Notice(old, now, season.PlatSecondsLeft(), season.PlatEndNatural, season.PlatTrial());
    TalvorNotices::Say(Shown, text.value_or(""), {.band = true});
    // Never cuts a longer pulse short: at time 100 one that runs until 130 stays, and one until
    // 110 becomes 120.
    if (const auto host = ZelkW5TalvorSeasonUi::Instance; host && IsActive(now))
        host->PulseUntil = std::max(host->PulseUntil, Time::Unscaled() + 20);
}

// ---- Re-rolls

void ZelkW5TalvorPlatUi::Reroll(uint16_t task)
{
    const auto send = [task] {
        // Read before the request goes out, so a push that arrives meanwhile still counts as new.
        const int32_t pushes = Season::Get() ? Season::Get()->PlatPushes : 0;
        if (ZelkTalvorTasks* const tasks = ZelkTalvorTasks::Get(); tasks && tasks->Reroll(task)) {
            _rerollAsked = task;
            _pushesAtSend = pushes;
        }
    };
    if (ZelkTalvorTasks::Get())
        ZelkMsgBallUi::Ask(TalvorPlatTexts::T("REROLL_ASK"), send, "talvor", "PLAT_REROLL");
}

void ZelkW5TalvorPlatUi::TickReroll(Season* season)
{
    constexpr float GiveUpAfter = 10;
    const ZelkTalvorTasks* const tasks = ZelkTalvorTasks::Get();
    // Waits until the task is no longer being claimed and the result at hand is for this task, not
    // another.
    if (_rerollAsked != 0 && tasks && !tasks->IsClaiming(_rerollAsked) && tasks->TaskResult
        && tasks->TaskResult->Of == _rerollAsked) {
        _rerollAsked = 0;
        RerollRefreshing = tasks->TaskResult->Result == 0;
        _refreshAt = Time::Unscaled();
        _fallbackAsked = false;
    }
    const float waited = float(Time::Unscaled() - _refreshAt);
    // Sent at push count 4, this waits while the count is 4 and ends at 5; without a push it ends
    // 10 seconds after the result.
    RerollRefreshing = RerollRefreshing && season && waited <= GiveUpAfter && season->PlatPushes <= _pushesAtSend;
    // The exchange lets the request for pass data go out once for each re-roll, when the wait for
    // a push has been long enough.
    if (RerollRefreshing && waited >= RerollPushWait && !std::exchange(_fallbackAsked, true)) {
        RerollFallbacks++;
        season->RefreshPlat();
    }
}

}
