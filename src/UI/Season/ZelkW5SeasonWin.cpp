/*
 * Fills the season window from the season module that its host hands out, and passes the window's
 * buttons on to that module. While the window is shown, Update leads to Refresh, which compares a
 * signature of the inputs and redraws only after a change; the visible range is checked apart from
 * it, as scrolling doesn't touch the signature. Opening and tab changes run through ShowTab.
 * FollowMode has to come before the Show methods, because some read PlatMode. The module and its
 * card can be missing, and ShowStateBox decides whether the lane can be filled.
 */
#include "UI/Season/ZelkW5SeasonWin.h"

#include "Engine/Core/Rest.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace TalvorPieces;
using TalvorSeasonTexts::Num;
namespace State = Protocol::Game::TalvorSeasonState;

namespace {

constexpr float ResultSeconds = 10;

/// A time that is left, as finely as it is shown: by the minute, and by the second in the last one.
int64_t AsShown(int64_t seconds) { return seconds < 60 ? seconds : seconds / 60 * 60; }

/// All that the window's contents depend on.
std::array<int64_t, 12> Signature(const ZelkTalvorSeason* m, int tab)
{
    if (!m)
        return {-1};
    // Tier and code share one number: tier 3 with code 2 gives 3 << 16 | 2 = 196610. LastResult is
    // read only below the limit, so while it is empty its age must be at least ResultSeconds.
    const int64_t result = m->LastResultAge() < ResultSeconds ? m->LastResult->Tier << 16 | m->LastResult->Result : -1;
    // AsShown spares redraws: 125 seconds left count as 120 and stay so down to 120, and 119
    // counts as 60. Only in the last minute does each second differ.
    return {m->Version,
            int64_t(m->Avail),
            m->Loading(),
            m->Failed,
            m->PendingTier(),
            m->PendingPath(),
            m->BulkActive(),
            result,
            tab,
            int64_t(m->Phase()),
            AsShown(m->SecondsLeft()),
            AsShown(m->PlatSecondsLeft())};
}

}

ZelkTalvorSeason* ZelkW5SeasonWin::Model() const { return _host ? _host->Model() : nullptr; }

// ---- Opening, and what the buttons do

void ZelkW5SeasonWin::Open()
{
    if (!IsShown())
        Win->Open();
}

void ZelkW5SeasonWin::Toggle() { IsShown() ? Win->Close() : Open(); }
void ZelkW5SeasonWin::Hide() { Win->MyNode().SetActive(false); }

void ZelkW5SeasonWin::OnToggled(bool open)
{
    if (!open)
        return;
    // Asked for here whichever tab is open; the opening flag below keeps ShowTab from asking a
    // second time.
    if (Season* const m = Model())
        m->RequestFresh();
    ShowTab(Tab(), /*opening*/ true);
}

// FollowMode runs first because it sets whether the pass has a tab. Asked for TabPlat outside the
// pass stage, this lands on TabCard, as it does for any k that isn't visible.
void ZelkW5SeasonWin::ShowTab(int k, bool opening)
{
    Season* const m = Model();
    FollowMode(m);
    if (!TabShown(k))
        k = TabCard;
    if (k != Tab())
        Tabs->Select(k, /*notify*/ false);
    for (size_t i = 0; i < _pages.size(); i++)
        _pages[i]->SetActive(std::cmp_equal(i, k));
    if (m && !opening && (k == TabCard || k == TabPlat))
        m->RequestFresh();
    if (k == TabRank && RankPanel)
        RankPanel->OnShown();
    if (k == TabPlat && PlatPanel)
        PlatPanel->Refresh();
    // Without this, opening the window again on the same tab could find the signature unchanged
    // and draw nothing.
    _drawn.Clear();
    Refresh();
    // Comes after Refresh, so that the lane has been synced with the card before it is scrolled to
    // the card's tier.
    if (k == TabCard && m && m->Info)
        GoToTier();
}

void ZelkW5SeasonWin::ClaimAll()
{
    if (Season* const m = Model())
        m->ClaimAll();
}

void ZelkW5SeasonWin::Retry()
{
    if (Season* const m = Model())
        m->RequestInfo();
}

void ZelkW5SeasonWin::GoToTier()
{
    const Card card = Model() ? Model()->Info.get() : nullptr;
    Lane->ScrollToTier(card ? card->Tier : 1);
    ShowRange(card);
}

// ---- Filling

void ZelkW5SeasonWin::Prepare()
{
    const Season* const m = Model();
    // The exchange has to stand last: _prepared takes the new version only once nothing else is in
    // the way. A first version of 5 differs from -1 and builds the lane; the next call at 5 stops
    // here. Placed earlier, a version met while the pass was still loading would count as built.
    if (Win->IsOpen() || !m || m->PlatLoading() || !TalvorSeasonRules::Known(m->Info.get())
        || std::exchange(_prepared, m->Version) == m->Version)
        return;
    FollowMode(m);
    Lane->Sync(m, m->Now());
}

void ZelkW5SeasonWin::Update()
{
    if (!IsShown())
        return Engine::Rest();
    if (Season* const m = Model(); m && Tab() != TabRank)
        m->RefreshIfStale();
    Refresh();
}

void ZelkW5SeasonWin::FollowMode(const Season* m)
{
    const bool plat = m && m->PlatStage();
    if (plat == PlatMode)
        return;
    ApplyMode(plat);
    Tabs->SetVisible(TabPlat, plat);
}

void ZelkW5SeasonWin::Refresh()
{
    const Season* const m = Model();
    const Card card = m ? m->Info.get() : nullptr;
    FollowMode(m);
    // Whatever these methods take from the model belongs in Signature, or a change in it stays
    // unseen until something else differs.
    _drawn.Redraw(Signature(m, Tab()), [&] {
        const int64_t now = m ? m->Now() : 0;
        ShowBanner(m, card, now);
        ShowExperience(card);
        // False proves that both m and the card exist, which is why m can be passed on by
        // reference.
        if (!ShowStateBox(m, card))
            ShowLane(*m, now);
        ShowResult(m);
        if (Tab() == TabSources)
            ShowSources(card);
    });
    ShowRange(card);
}

void ZelkW5SeasonWin::ShowBanner(const Season* m, Card card, int64_t now)
{
    const bool known = TalvorSeasonRules::Known(card);
    const int32_t claimable = m ? m->Claimable() : 0;
    if (CardDot)
        CardDot->Set(claimable);
    _pill->SetActive(PlatMode);
    if (PlatMode) {
        const std::string text = TalvorPlatTexts::Pill(m->PlatPhase(), m->PlatSecondsLeft(), m->PlatTrial());
        Write(_pillText,
              ZelkW5Mobil::On() ? text : Up(text),    // a phone's letters are larger, and capitals leave no room for hours
              TalvorPlatTexts::ColorOf(m->PlatPhase()));
    }

    const auto [over, name] = TalvorSeasonTexts::Names(card);
    _over->SetText(Up(over));
    _name->SetText(name);
    _state->SetText(!card && m && m->Loading() ? TalvorTexts::T("LOADING") : TalvorSeasonTexts::StateLine(card, now));
    _length->SetText(known ? TalvorSeasonTexts::T("LENGTH", std::max(1, TalvorSeasonData::File().lengthDays)) : "");
    _tier->SetText(known ? std::to_string(card->Tier) : "–");
    _diamondGlow->SetActive(claimable > 0);

    // claimable is 0 without a model, so the test for being busy never meets a null m. With
    // nothing to claim the button can still be shown, but it isn't usable.
    SetButton(_claimAll, {.shown = TalvorSeasonRules::CanClaimNow(card, now),
                          .usable = claimable > 0 && !m->IsBusy(),
                          .text = m && m->BulkActive() ? TalvorSeasonTexts::T("WAIT")
                                  : claimable < 1      ? TalvorSeasonTexts::T("CLAIM_ALL")
                                                       : TalvorSeasonTexts::T("CLAIM_ALL_N", claimable)});
    _sources->Rect()->SetActive(known && !PlatMode);
}

void ZelkW5SeasonWin::ShowExperience(Card card)
{
    if (!TalvorSeasonRules::Known(card))
        card = nullptr;
    // Depends on the order of the states: those before Closing count as running.
    const bool running = card && card->State < State::Closing;
    _xpRim->SetActive(card);
    BoxOf(_xpBar)->SetActive(card);
    BoxOf(_dayBar)->SetActive(running);
    BoxOf(_today)->SetActive(running);
    _xpBar->Set(TalvorSeasonRules::Fill(card));
    _dayBar->Set(TalvorSeasonRules::DayFill(card));
    if (!card) {
        _xp->SetText("");
        _today->SetText("");
        return;
    }
    const auto [inside, perTier] = TalvorSeasonRules::InTier(card);
    // A full card has no next tier to name. Before that, a card at tier 7 passes 8 as its goal.
    _xp->SetText(TalvorSeasonRules::Full(card) ? TalvorSeasonTexts::T("XP_FULL", Num(card->Xp))
                                               : TalvorSeasonTexts::T("XP_LINE", Num(inside), Num(perTier), card->Tier + 1));
    if (TalvorSeasonRules::CapReached(card))
        Write(_today, TalvorSeasonTexts::T("TODAY_CAP", Num(card->DailyCap)), Th().goldHi);
    else
        Write(_today, TalvorSeasonTexts::T("TODAY", Num(card->TodayXp), Num(card->DailyCap)), Th().txt);
}

bool ZelkW5SeasonWin::ShowStateBox(const Season* m, Card card)
{
    const bool offered = m && (m->Enabled() || m->Avail == TalvorAvail::Probing);
    std::pair<std::string, std::string> text;    // title and body
    if (!offered)
        text = {TalvorSeasonTexts::T("RES_1"), ""};
    else if (!card)
        text = {TalvorTexts::T(m->Failed ? "ERR_TIMEOUT" : "LOADING"), ""};
    else if (card->SeasonId == 0)
        text = {TalvorSeasonTexts::T("NONE_TITLE"), TalvorSeasonTexts::T("NONE_BODY")};
    else if (card->State == State::Waiting)
        text = {TalvorSeasonTexts::FullName(card), TalvorSeasonTexts::T("WAIT_BODY")};

    // An empty title means that the lane can show, so none of the titles above may be an empty
    // text.
    const bool shown = !text.first.empty();
    _box->SetActive(shown && Tab() == TabCard);
    _laneArea->SetActive(!shown);
    _retry->Rect()->SetActive(offered && !card && m->Failed);
    _boxTitle->SetText(text.first);
    _boxBody->SetText(text.second);
    return shown;
}

void ZelkW5SeasonWin::ShowLane(const Season& m, int64_t now)
{
    const Card card = m.Info.get();
    // Taken before Sync adds the columns. Only a lane that had none is scrolled to the current
    // tier; a later redraw doesn't move it from here.
    const bool rebuilt = Lane->Columns() == 0;
    Lane->Sync(&m, now);
    if (rebuilt)
        GoToTier();
    _freeCount->SetText(
        TalvorSeasonTexts::T("FREE_COUNT", TalvorSeasonRules::ClaimedCount(card), TalvorSeasonRules::Reward(card)));
    _freeCount2->SetText(_freeCount->Text());
    _platCount->SetText(
        TalvorSeasonTexts::T("FREE_COUNT", TalvorSeasonRules::ClaimedPlat(card), TalvorSeasonRules::RewardPlat(card)));
    _ruleLine->SetText(
        (PlatMode ? TalvorPlatTexts::T : TalvorSeasonTexts::T)("RULE_LINE", std::max(1, TalvorSeasonData::File().claimDays)));
    // The range text also holds the number of tiers, which _rangeDrawn doesn't track, so it is
    // written anew after each redraw of the lane.
    _rangeDrawn.Clear();
}

void ZelkW5SeasonWin::ShowRange(Card card)
{
    // Changed comes last, so that a range seen without a card isn't noted as written and appears
    // once the card is there.
    if (const auto [first, last] = Lane->VisibleRange(); card && _rangeDrawn.Changed({first, last}))
        _range->SetText(TalvorSeasonTexts::T("RANGE", first, last, card->Tiers));
}

void ZelkW5SeasonWin::ShowResult(const Season* m)
{
    if (!m || m->LastResultAge() >= ResultSeconds)
        return _result->SetText("");
    const auto [tier, code] = *m->LastResult;
    // A bulk run that has ended with, say, 5 claims gets one summary with that number. While it
    // runs, and for a single claim, the last tier's own result is shown.
    if (code == 0 && m->BulkClaimed >= 2 && !m->BulkActive())
        return Write(_result, TalvorSeasonTexts::T("RES_OK_ALL", m->BulkClaimed), Th().jade);
    Write(_result,
          m->LastPath == TalvorCardPath::Plat ? TalvorPlatTexts::Result(tier, code) : TalvorSeasonTexts::Result(tier, code),
          code == 0 ? Th().jade : Th().cinnabar);
}

void ZelkW5SeasonWin::ShowSources(Card card)
{
    const bool known = TalvorSeasonRules::Known(card);
    _sourceBar->Set(known ? TalvorSeasonRules::DayFill(card) : 0);
    _sourceToday->SetText(known ? Num(card->TodayXp) + " / " + Num(card->DailyCap) : "—");

    const TalvorCardDef& written = TalvorSeasonData::File().card;
    // Prefers the card's number and takes the data file's when there is no card or its value is 0.
    // A file value of 500 then prints 500, a negative one 0.
    const auto told = [card](auto member, int32_t otherwise) {
        return Num(card && card->*member ? int64_t(card->*member) : std::max(0, otherwise));
    };
    const std::array texts{TalvorSeasonTexts::T("SRC_RULE_1", told(&TalvorSeasonInfo::DailyCap, written.dailyXpCap)),
                           TalvorSeasonTexts::T("SRC_RULE_2", told(&TalvorSeasonInfo::XpPerTier, written.xpPerTier),
                                                told(&TalvorSeasonInfo::Tiers, written.tiers)),
                           TalvorSeasonTexts::T("SRC_RULE_3"), TalvorSeasonTexts::T("SRC_RULE_4")};
    // Stacks by measured height, since a text can wrap: a rule at 150 that needs 36 puts the next
    // at 150 + 36 + 12 = 198. A short one takes 18 at least, which gives 180.
    float y = RulesY;
    for (size_t i = 0; i < _rules.size(); i++) {
        Label& rule = *_rules[i].Text;
        rule.SetText(texts[i]);
        const float width = rule.Box().Width(), height = std::max(18.0f, rule.PreferredHeight(width));
        ZelkW5Ui::PlaceTL(&rule.Box(), 16, y, width, height);
        ZelkW5Ui::PlaceTL(_rules[i].Dot, 6, y + 7);
        y += height + 12;
    }
    const ZelkTalvorTasks* const tasks = ZelkTalvorTasks::Get();
    _openTasks->Rect()->SetActive(tasks && tasks->Enabled() && ZelkW5TalvorUi::Instance);
}

// ---- For checks

void ZelkW5SeasonWin::ClickClaimAll()
{
    if (IsUsable(_claimAll))
        PressButton(_claimAll);
}

void ZelkW5SeasonWin::ClickPill()
{
    if (PillShown())
        _pill->Find<Button>()->Press();
}

void ZelkW5SeasonWin::ClickSources() { PressButton(_sources); }
void ZelkW5SeasonWin::ClickRetry() { PressButton(_retry); }

std::string ZelkW5SeasonWin::Read(const Ref<Label>& label) { return ZelkW5Pieces::TextOf(label); }
std::string ZelkW5SeasonWin::ReadIfSeen(const Ref<Label>& label) { return TextIfSeen(label); }

bool ZelkW5SeasonWin::IsShown() const { return Win && Win->IsShown(); }
int ZelkW5SeasonWin::Tab() const { return Tabs ? Tabs->Selected : TabCard; }
bool ZelkW5SeasonWin::TabShown(int k) const { return Tabs && Tabs->IsVisible(k); }
std::string ZelkW5SeasonWin::ClaimAllText() const { return Read(_claimAll->label); }
bool ZelkW5SeasonWin::ClaimAllShown() const { return IsSeen(_claimAll->Rect()); }
bool ZelkW5SeasonWin::ClaimAllOn() const { return ClaimAllShown() && IsUsable(_claimAll); }
bool ZelkW5SeasonWin::RetryShown() const { return IsSeen(_retry->Rect()); }
bool ZelkW5SeasonWin::LaneShown() const { return IsSeen(_laneArea); }
bool ZelkW5SeasonWin::PillShown() const { return IsSeen(_pill); }
bool ZelkW5SeasonWin::OpenTasksShown() const { return IsSeen(_openTasks->Rect()); }
float ZelkW5SeasonWin::XpFill() const { return _xpBar->Value; }
float ZelkW5SeasonWin::DayFill() const { return _dayBar->Value; }
float ZelkW5SeasonWin::BannerHeight() const { return _banner->Height(); }

std::vector<std::string> ZelkW5SeasonWin::SourceRows() const
{
    std::vector<std::string> rows;
    // Judged by the name's box alone; with another tab open the list can come back empty.
    for (const auto& [name, value] : _sourceRows)
        if (IsSeen(BoxOf(name)))
            rows.push_back(Read(name) + " | " + Read(value));
    return rows;
}

std::vector<std::string> ZelkW5SeasonWin::RuleRows() const
{
    std::vector<std::string> rows;
    for (const Rule& rule : _rules)
        if (IsSeen(BoxOf(rule.Text)))
            rows.push_back(Read(rule.Text));
    return rows;
}

}
