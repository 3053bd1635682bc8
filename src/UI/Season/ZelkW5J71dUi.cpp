/*
 * Shows the summary of a finished match when ZelkTalvorEvents has a new version of it, then fills
 * in rows as the battlefield or arena module delivers them. Build makes the two windows and hooks
 * them up; Update notices changes by comparing stored counters with those of the modules, and Open
 * starts a match by resetting the state that FollowSources, Query and HoldArena share. ViewOfShown
 * gathers its data anew for each refill. The hell entry runs beside this: TryOpenHell opens it in
 * place of the result, and its button ends in EnterHell.
 */
#include "UI/Season/ZelkW5J71dUi.h"

#include "Base/Find.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Season/ZelkW5EventsTexts.h"
#include "UI/Season/ZelkW5HellEntryWin.h"
#include "UI/Season/ZelkW5MatchResultWin.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace Protocol::Game;
using Base::Format;
using Systems::ZelkSystems;
using Talvor::ZelkTalvorCollection;
using Talvor::ZelkTalvorEvents;

namespace {

const UiPart j71dPart = OnOwnRoot<ZelkW5J71dUi>("W5Modern_J71d");

constexpr float ArenaRowsSeconds = 30, QueryAgainSeconds = 2.5f;
constexpr int32_t MostQueries = 3;
constexpr uint16_t FlagBearerTitle = 2001;

double Now() { return Engine::Time::Unscaled(); }

const SoldierInitData* Self() { return ZelkSystems::Modules() ? ZelkSystems::Modules()->Link.SelfInit.get() : nullptr; }

Repute::ZelkRepute* Standing() { return Systems::Running<Repute::ZelkRepute>(); }

const ZcRealTimeInfo* Report()
{
    return ZelkW5J71dUi::Bf() && ZelkW5J71dUi::Bf()->Report ? &*ZelkW5J71dUi::Bf()->Report : nullptr;
}

const TalvorActivityInfo* FirstOfKind(uint8_t kind)
{
    const ZelkTalvorEvents* const events = ZelkTalvorEvents::Get();
    return events && events->Info ? Base::FindBy(events->Info->Activities, &TalvorActivityInfo::Kind, kind) : nullptr;
}

std::optional<ZelkW5MatchResultWin::Share> BayraktarProgress()
{
    const auto* const title = ZelkTalvorCollection::Get() ? ZelkTalvorCollection::Get()->Title(FlagBearerTitle) : nullptr;
    if (!title || title->Target == 0)
        return std::nullopt;
    return {{std::min(title->Progress, title->Target), title->Target}};
}

void CloseWithEscape(const Ref<ZelkW5ModernWin>& window)
{
    const auto close = [window] {
        window->Hide();
        return true;
    };
    ZelkW5Esc::Register(
        window, ZelkW5Esc::Window, [window] { return window->IsShown(); }, close, [window] { return window->OpenedAt; });
}

void Warn(const std::string& text, std::string_view key)
{
    ZelkNoticeOut::Show(ZelkNoticeOut::Kind::Warning, "arena", text, key);
}

}

Contest::ZelkBattlefield* ZelkW5J71dUi::Bf()
{
    return BattlefieldHook ? BattlefieldHook() : Systems::Running<Contest::ZelkBattlefield>();
}

Contest::ZelkArena* ZelkW5J71dUi::Ar() { return ArenaHook ? ArenaHook() : Systems::Running<Contest::ZelkArena>(); }

std::string ZelkW5J71dUi::SelfName() { return SelfNameHook ? SelfNameHook() : Self() ? Self()->PlayerName : ""; }

uint32_t ZelkW5J71dUi::SelfGid() { return SelfGidHook ? SelfGidHook() : Self() ? Self()->IdCard : 0; }

bool ZelkW5J71dUi::Modern() { return ModernHook ? ModernHook() : ZelkTalvorEvents::Get() && ZelkTalvorEvents::Get()->Enabled(); }

void ZelkW5J71dUi::Call(std::string line) { Systems::Remember(Calls, std::move(line)); }

// ---- the windows

void ZelkW5J71dUi::Build()
{
    Base::Guard::Run("ZelkW5MatchResultWin", [this] { BuildResult(); });
    Base::Guard::Run("ZelkW5HellEntryWin", [this] { BuildHell(); });
    // Takes over the present count, so an arena that ended before this doesn't pass for a new end
    // in FollowArenaEnds.
    _arenaEnds = Ar() ? Ar()->Ends : -1;
    ZelkContestUi::ArenaResultHeld = [] { return Instance && Instance->HoldArena(); };
    Base::Log::Info("[W5-J71d] kuruldu (modern savaş / maç sonucu + Cehennem Arenası girişi)");
}

void ZelkW5J71dUi::BuildResult()
{
    Result = ZelkW5MatchResultWin::Build(Scaled);
    Result->FitFloor();
    Result->LeftClicked = [this] { OnLeftButton(); };
    Result->SeasonOk = [] { return ZelkW5TalvorSeasonUi::Instance && ZelkW5TalvorSeasonUi::Instance->Visible; };
    Result->Progress = BayraktarProgress;
    // Closing the window closes the arena's own result as well, which HoldArena kept hidden behind
    // it. Left open, it could appear as soon as ShowsArena turns false.
    Keep(Result->Closed.Subscribe([this] {
        if (Result->View && Result->View->Kind == MatchKind::DragonTiger && Ar() && Ar()->ResultOpen)
            Ar()->CloseResult();
    }));
    CloseWithEscape(Result);
}

void ZelkW5J71dUi::BuildHell()
{
    Hell = ZelkW5HellEntryWin::Build(Scaled);
    Hell->FitFloor();
    Hell->Enter = [this](int32_t camp, int32_t type) { EnterHell(camp, type); };
    // Handed over as functions, since the hell window asks again at each Refresh: the rank appears
    // once the ranking has come.
    Hell->DailyRank = DailyRankNow;
    Hell->MinLevel = HellLevel;
    CloseWithEscape(Hell);
}

bool ZelkW5J71dUi::ResultOpen() const { return Result && Result->IsShown(); }

bool ZelkW5J71dUi::HellOpen() const { return Hell && Hell->IsShown(); }

std::vector<Ref<Box>> ZelkW5J71dUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    if (ResultOpen())
        panels.push_back(Result->Rect);
    if (HellOpen())
        panels.push_back(Hell->Rect);
    return panels;
}

// ---- the result

std::string ZelkW5J71dUi::SeenKey() { return Format("zelk_j71d_son_{0}", SelfGid()); }

int64_t ZelkW5J71dUi::LastShownEnd() { return Base::ParseLong(Engine::Preferences::Text(SeenKey(), "0")).value_or(0); }

bool ZelkW5J71dUi::ShouldShow(const Summary* s, bool pushed, int64_t serverNow)
{
    if (!s || (s->Kind != TalvorMatch::Battlefield && s->Kind != TalvorMatch::DragonTiger))
        return false;
    // A time of 0 is unknown and makes nothing old. With an end at 1000, server time 1600 is still
    // in the window and 1601 is past it. A pushed summary skips this and the check of the last
    // shown end.
    const bool old = serverNow > 0 && s->EndUnix > 0 && serverNow - s->EndUnix > ReplayWindow;
    return pushed || (!old && LastShownEnd() != s->EndUnix);
}

bool ZelkW5J71dUi::ReportMatches(const ZcRealTimeInfo* r, const Summary* s)
{
    // A begin of 0 on either side is unknown and fits any match; two known begins must be equal.
    return r && s && (s->BeginUnix == 0 || r->BattleBeginTime == 0 || r->BattleBeginTime == s->BeginUnix);
}

void ZelkW5J71dUi::Update()
{
    // Goes before Open, which asks ArenaHasJustEnded: a later stamp would miss the end and clear
    // the _arenaFromThis that Open has just set.
    FollowArenaEnds();
    const ZelkTalvorEvents* const events = ZelkTalvorEvents::Get();
    // The exchange comes first and stores the version whatever the other tests say, so each
    // version gets one try. A summary turned down here isn't looked at again until the version
    // changes.
    if (events && std::exchange(_matchVer, events->MatchVersion) != events->MatchVersion && events->LastMatch != _shown
        && Modern() && ShouldShow(events->LastMatch.get(), events->LastMatchPushed, events->ServerNow()))
        Open(events->LastMatch, events->LastMatchPushed);
    if (ResultOpen() && _shown)
        FollowSources();
    if (!ResultOpen())
        Engine::Rest();
}

void ZelkW5J71dUi::FollowArenaEnds()
{
    // Storing the count at once stamps one end one time, though both Update and HoldArena come
    // through here. After a new end the rows have to be tied to the shown match again.
    if (!Ar() || std::exchange(_arenaEnds, Ar()->Ends) == Ar()->Ends)
        return;
    _arenaEndAt = Now();
    _arenaFromThis = false;
}

bool ZelkW5J71dUi::ShowsArena() const { return ResultOpen() && Result->View && Result->View->Kind == MatchKind::DragonTiger; }

// The initial _arenaEndAt of -100 is more than 30 seconds back even at time 0, so a start doesn't
// look like an end.
bool ZelkW5J71dUi::ArenaHasJustEnded() const { return Ar() && Ar()->Result && Now() - _arenaEndAt < ArenaRowsSeconds; }

/// The rows of the table come from the contests' own modules, and may come later.
void ZelkW5J71dUi::FollowSources()
{
    if (Bf() && std::exchange(_bfReports, Bf()->Reports) != Bf()->Reports && !ShowsArena())
        Result->Refill(ViewOfShown());
    if (ShowsArena() && !_arenaFromThis && ArenaHasJustEnded()) {
        _arenaFromThis = true;
        Result->Refill(ViewOfShown());
    }
    // Cleared before Query, which sets it again. With a first query at 10 s, others go out at 12.5
    // and 15; at 17.5 the three are used up and the timer stays off.
    if (_queryAgainAt > 0 && Now() >= _queryAgainAt) {
        _queryAgainAt = -1;
        if (!HasFinalReport() && _queries < MostQueries)
            Query();
    }
}

void ZelkW5J71dUi::Open(std::shared_ptr<const Summary> summary, bool pushed)
{
    if (!Result || !summary)
        return;    // and the match doesn't count as seen
    const Summary& s = *(_shown = std::move(summary));
    const bool arena = s.Kind == TalvorMatch::DragonTiger;
    Shows++;
    _arrivedAt = pushed ? Now() : -1;
    // Stops a timer left from an earlier battlefield match, which FollowSources would otherwise go
    // on with under an arena result.
    _queryAgainAt = -1;
    if (arena)
        _dtShownAt = Now();
    Engine::Preferences::Set(SeenKey(), std::to_string(s.EndUnix));
    Engine::Preferences::Save();    // a game that ends in the next battle must not show this one again
    if (Hell)
        Hell->Hide();
    // Set before ViewOfShown, which takes the arena's rows only when this is true. If they come
    // later, FollowSources sets it and refills the window.
    _arenaFromThis = arena && ArenaHasJustEnded();
    Result->Show(ViewOfShown());
    Call(Format("aç tür {0} sonuç {1} sıra {2}/{3}", s.Kind, s.Result, s.Rank, s.Total));
    if (arena)
        return;
    _queries = 0;
    // Two marks from one count: _bfReports moves on with each report, while _reportsBefore stays,
    // so that HasFinalReport can tell whether a report came since.
    _bfReports = _reportsBefore = Bf() ? Bf()->Reports : -1;
    Query();
    if (ZelkTalvorCollection* const collection = ZelkTalvorCollection::Get())
        collection->RequestFresh();
}

MatchView ZelkW5J71dUi::ViewOfShown() const
{
    // _shown must be set. Report and Arena are null until theirs belong to the shown match, and
    // the view then has to do with the summary.
    return ZelkW5MatchModel::Build({.S = *_shown,
                                    .Report = ReportMatches(Report(), _shown.get()) ? Report() : nullptr,
                                    .Arena = _arenaFromThis && Ar() && Ar()->Result ? &*Ar()->Result : nullptr,
                                    .SelfName = SelfName(),
                                    .SelfGid = SelfGid(),
                                    .ServerNow = ZelkTalvorEvents::Get() ? ZelkTalvorEvents::Get()->ServerNow() : 0,
                                    .ArrivedAt = _arrivedAt,
                                    .ClientNow = Now(),
                                    .FlagXp = ZelkW5EventsTexts::SeasonXp("BgFlagCapture"),
                                    .FlagCorps = ZelkW5EventsTexts::Contribution("BgFlagCapture")});
}

/// A report from before the window opened may be from the middle of the battle.
bool ZelkW5J71dUi::HasFinalReport() const
{
    return Bf() && Bf()->Reports != _reportsBefore && ReportMatches(Report(), _shown.get());
}

void ZelkW5J71dUi::Query()
{
    if (!Bf())
        return;
    if (Bf()->QueryReport(/*force*/ true)) {    // not while the map changes
        // Only a query that went out counts, so waiting out a map change costs none of the three;
        // the timer below runs either way.
        _queries++;
        Call("4703 {3} savaş raporu");
    }
    _queryAgainAt = Now() + QueryAgainSeconds;
}

bool ZelkW5J71dUi::HoldArena()
{
    FollowArenaEnds();
    // Holds while the arena match is shown, and for 3 seconds after an end whose summary hasn't
    // come. An end at 100 is held until 103; if the window opened at 98, just before the end, 98 <
    // 97 fails and there is no such wait.
    return ShowsArena() || (Modern() && _dtShownAt < _arenaEndAt - HoldSeconds && Now() - _arenaEndAt < HoldSeconds);
}

void ZelkW5J71dUi::OnLeftButton()
{
    if (!Result->View)
        return;
    if (Result->View->Kind == MatchKind::DragonTiger)
        return RegisterAgain();
    Call("Sezon Kartı");
    if (const Ref<ZelkW5TalvorSeasonUi> season = ZelkW5TalvorSeasonUi::Instance)
        season->Open(0);
}

void ZelkW5J71dUi::RegisterAgain()
{
    // An activity found here also proves that ZelkTalvorEvents exists, so Get() is used below
    // without a test.
    const TalvorActivityInfo* const arena = FirstOfKind(TalvorActivityKind::Arena);
    if (const int64_t wait = ZelkW5MatchModel::ReregLeftOf(*Result->View, Result->ServerNow(), Now()); wait >= 1) {
        Warn(ZelkW5MatchModel::T("REREG_WAIT", ZelkW5MatchModel::ArenaMinutes(), ZelkW5MatchModel::Clock(wait)),
             "W5.SONUC.REREG_WAIT:J71d");
        Call("yeniden kayıt: bekleme " + ZelkW5MatchModel::Clock(wait));
    } else if (arena && ZelkTalvorEvents::Get()->Enabled()) {
        Call("yeniden kayıt: 19910 {2} " + std::to_string(arena->Id));
        ZelkTalvorEvents::Get()->Join(arena->Id);
        Result->Hide();
    } else {
        Warn(ZelkW5MatchModel::T("REREG_CLOSED"), "W5.SONUC.REREG_CLOSED:J71d");
        Call("yeniden kayıt: etkinlik yok");
    }
}

// ---- the hell arena

bool ZelkW5J71dUi::TryOpenHell(int32_t type)
{
    const Ref<ZelkW5J71dUi> ui = Instance;
    if (!ui || !ui->Hell || !Modern())
        return false;
    ui->Call(Format("cehennem girişi tür {0}", type));
    if (ui->Result)
        ui->Result->Hide();
    // The window doesn't wait for the answer; it opens with the rank known so far and picks up the
    // new one in a later Tick.
    if (Standing() && !ZelkNotice::Tell("cehennem", Standing()->RequestReputationRank()))
        ui->Call("4812 günlük sıralama");
    ui->Hell->Show(type);
    return true;
}

void ZelkW5J71dUi::EnterHell(int32_t camp, int32_t type)
{
    Call(Format("4999 kamp {0} tür {1}", camp, type));
    if (Standing())
        Standing()->EnterBattlefield(camp, type, 0, 0);
    Hell->Hide();
    if (const Ref<ZelkW5RankUi> ranks = ZelkW5RankUi::Instance) {
        ranks->HideBoxes();
        if (ranks->Open())
            ranks->Close();
    }
}

int32_t ZelkW5J71dUi::DailyRankNow()
{
    // An unknown gid of 0 is kept out of the comparison. The 0 returned below shows as no rank,
    // since ShowFigures wants at least 1.
    if (Standing() && Standing()->ReputationRankKnown && SelfGid() != 0)
        for (const ReputationRankRow& row : Standing()->ReputationRank)
            if (row.Gid == SelfGid())
                return row.Rank;
    return 0;
}

int32_t ZelkW5J71dUi::HellLevel()
{
    const TalvorActivityInfo* const hell = FirstOfKind(TalvorActivityKind::HellArena);
    // A level of 0 means that the activity sets none: 0 gives 30, while 45 stays 45.
    return hell && hell->MinLevel != 0 ? hell->MinLevel : ZelkW5HellEntryWin::UsualLevel;
}

}
