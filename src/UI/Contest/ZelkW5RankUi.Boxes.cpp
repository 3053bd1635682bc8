/*
 * Puts up the two rule boxes and the camp box, passes prize claims, camp choices and answers to
 * the rank and renown modules, and switches the season page in and out. ShowBox first hides
 * whichever box was up, so one box at a time stands above the shared catcher. A question from the
 * renown module is kept in _ask with its modal's ticket and a deadline, which ArenaTick watches.
 * The season page covers the ordinary pages without changing CurrentPage, so leaving it leads back
 * to the page seen before.
 */
#include "UI/Contest/ZelkW5RankUi.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Contest/ExchangeShop.h"
#include "UI/Season/ZelkW5J71dUi.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;
namespace Time = Engine::Time;
using Zelk::Repute::ZelkRepute;

void ZelkW5RankUi::ShowBox(const Ref<UI::Box>& box)
{
    HideBoxes();
    BoxOpenedAt = Time::Unscaled();
    box->SetPosition({});
    // The catcher goes first: each one is moved to the last place in turn, so the box ends up
    // above it.
    for (const Ref<UI::Box>& shown : {_catcher, box}) {
        shown->SetActive(true);
        shown->MyNode().SetLastSibling();
    }
}

void ZelkW5RankUi::HideBoxes()
{
    for (const Ref<UI::Box>& box : {RuleRect, PvpRuleRect, CampRect, _catcher})
        SetShown(box, false);
}

bool ZelkW5RankUi::PressEscBox()
{
    // Read before hiding, as BoxShown is false afterwards.
    const bool wasShown = BoxShown();
    HideBoxes();
    return wasShown;
}

// ---- rules and prizes

void ZelkW5RankUi::ClickRules()
{
    constexpr struct {
        View Of;
        uint32_t Heading, Rule, Prize;
    } Rules[] = {{View::Level, 65857, 65862, 78047},     {View::DragonTiger, 65857, 65860, 78047},
                 {View::ProfLevel, 65857, 65863, 78048}, {View::ProfMoney, 65857, 65861, 78048},
                 {View::CorpsPower, 81806, 81807, 0},    {View::CorpsActivity, 81804, 81805, 0}};
    // A view without a row here, None or Reputation, opens nothing. CorpsPower has prize 0, so its
    // third text is emptied and keeps nothing from an earlier view.
    for (const auto& rules : Rules) {
        if (rules.Of != CurrentView())
            continue;
        _ruleHead->SetText(Tx(rules.Heading));
        _ruleBody->SetText(Tx(rules.Rule));
        _rulePrize->SetText(rules.Prize ? Tx(rules.Prize) : Markup());
        ShowBox(RuleRect);
        FitBlock(_ruleBody, M::LabelSize, M::MinText);
        FitBlock(_rulePrize, M::LabelSize, M::MinText);
    }
}

std::string ZelkW5RankUi::RuleText() const
{
    return RuleShown() ? Format("{0}|{1}|{2}", TextOf(_ruleHead), TextOf(_ruleBody), TextOf(_rulePrize)) : "";
}

void ZelkW5RankUi::ClickPvpRules()
{
    constexpr uint32_t PvpRules = 94728;
    _pvpRuleText->SetText(Tx(PvpRules));
    ShowBox(PvpRuleRect);
    _pvpScroll->Content()->SetHeight(_pvpRuleText->PreferredHeight(_pvpRuleText->Box().Width()) + 4);
    _pvpScroll->SetVerticalPosition(1);
}

void ZelkW5RankUi::ClickPrize()
{
    // Indexed by View and ending at ProfMoney; the page check below keeps the guild and renown
    // views out of it. ProfMoney with the third leaf gives 16 + LeafProf[2] = 16 + 3 = 19. On the
    // first page ProfIndex is -1, which max turns into 0.
    constexpr int32_t FirstOfView[] = {0, 2, 3, 10, 16};    // those of the class page count on by profession
    if ((CurrentPage != Page::Sira && CurrentPage != Page::Sinif) || !Rank())
        return;
    const int32_t type = FirstOfView[size_t(CurrentView())] + std::max(ProfIndex(), 0);
    Call(Format("ClaimPrize({0})", type));
    ZelkNotice::Tell("sıralama", Rank()->ClaimPrize(uint16_t(type)));
}

// ---- the fight for renown

bool ZelkW5RankUi::InPvpScene() { return SceneOverride ? SceneOverride() == PvpScene : Link() && Link()->Scene == PvpScene; }

void ZelkW5RankUi::ClickEnter()
{
    constexpr uint32_t AlreadyThere = 94779;
    // With a connection and no override the module decides whether a camp may be chosen; otherwise
    // the scene number alone does.
    if (Repute() && !SceneOverride) {
        Call("CanChooseCamp");
        if (!Repute()->CanChooseCamp())
            return;
    } else if (InPvpScene()) {
        return ZelkNotice::Tell(ZelkNotice::Kind::Modal, "itibar", AlreadyThere, "SR.43");
    }
    OpenCampBox(ZelkRepute::EnterSoloOrTeam);
}

void ZelkW5RankUi::OpenCampBox(int32_t type)
{
    // Any type but the guild's becomes solo or team. It is stored before TryOpenHell, which may
    // take over the question, and ClickCamp sends it later.
    CampType = type == ZelkRepute::EnterGuild ? type : ZelkRepute::EnterSoloOrTeam;
    if (ZelkW5J71dUi::TryOpenHell(CampType))
        return;
    _campAsk->SetText(Tx(ZelkRepute::CampChooseText));
    ZelkW5Front::RaiseFeature(&Root->MyNode());
    ShowBox(CampRect);
    FitBlock(_campAsk, M::LabelSize, M::MinText);
}

void ZelkW5RankUi::ClickCamp(bool blue)
{
    const int32_t camp = blue ? ZelkRepute::CampNewBlue : ZelkRepute::CampNewRed;
    CampChoice = blue ? 0 : 1;
    Call(Format("EnterBattlefield({0}, {1})", camp, CampType));
    if (Repute())
        Repute()->EnterBattlefield(camp, CampType);
    Close();
}

void ZelkW5RankUi::OnBuyAsk()
{
    BuyBoxes++;
    ZelkW5Modal::Show(Scaled, ZelkW5Modal::YesOrNo(Tx(ZelkRepute::BuyAskText), ZelkW5Modal::OrCancel("W5.ASK.BUY"), [this] {
                          Call("BuyReputation");
                          // Looked up again on the click, since the connection may have ended
                          // while the modal stood open.
                          if (Repute())
                              Repute()->BuyReputation();
                      }));
}

void ZelkW5RankUi::OnIntoAsk(const std::shared_ptr<ZelkRepute::IntoAsk>& ask)
{
    if (!ask)
        return;
    // The older modal goes before its ticket is overwritten. The new callbacks hold their own ask,
    // so an answer reaches the question that was on show even if _ask has changed since.
    _askTicket.Withdraw();
    _ask = ask;
    _askUntil = Time::Real() + Dungeon::ZelkDungeon::AskWaitSeconds;
    _askTicket = ZelkW5Modal::Show(
        Scaled, ZelkW5Modal::FromOthers(
                    Tx(ask->TextId()), [this, ask] { Answer(ask, true, "evet"); }, [this, ask] { Answer(ask, false, "hayır"); }));
}

void ZelkW5RankUi::Answer(const std::shared_ptr<ZelkRepute::IntoAsk>& ask, bool yes, std::string_view word)
{
    Call(Format("AnswerAsk({0}, {1})", ask->Type, word));
    if (Repute())
        Repute()->AnswerAsk(ask, yes);
    // From here PendingAsk gives null, so ArenaTick lets the question rest. It is set without a
    // connection too.
    ask->Answered = true;
}

void ZelkW5RankUi::ArenaTick()
{
    if (!PendingAsk() || Time::Real() < _askUntil)
        return;
    // Past the deadline there are three cases: a modal on show is finished without OK, a hidden
    // one is dropped and no answer is sent, and one whose ticket is open but has no box is
    // withdrawn and answered with no.
    if (AskModalShown()) {
        _askTicket.Box()->Finish(/*okPressed*/ false);
    } else if (AskHiddenByEsc()) {
        _ask.reset();
        Call("AnswerAsk(ESC ile gizlendi, cevap yok)");
    } else {
        _askTicket.Withdraw();
        Answer(_ask, false, "süre");
    }
}

bool ZelkW5RankUi::AskModalShown() const { return _ask && _askTicket.Box(); }

float ZelkW5RankUi::AskSecondsLeft() const { return PendingAsk() ? std::max(0.0f, float(_askUntil - Time::Real())) : 0; }

// ---- the season's tab

bool ZelkW5RankUi::SeasonOn() { return Talvor::ZelkTalvorSeason::Get() && Talvor::ZelkTalvorSeason::Get()->Enabled(); }

void ZelkW5RankUi::SeasonTick()
{
    if (!_seasonPage)
        return;
    _seasonTab.Rect->SetActive(SeasonOn());
    // ShowPage clears _seasonOn through HideSeason, so the way back is taken once when the season
    // ends.
    if (_seasonOn && !SeasonOn() && Open())
        ShowPage(CurrentPage, true);
}

void ZelkW5RankUi::ClickSeasonTab()
{
    if (SeasonOn() && _seasonPage)
        ShowSeason();
}

void ZelkW5RankUi::ShowSeason()
{
    if (CurrentPage == Page::Pvp && CampShown())
        HideBoxes();
    _seasonOn = true;
    for (size_t k = 0; k < _tabs.size(); k++) {
        _pages[k]->SetActive(false);
        _tabs[k].Light(false);
    }
    for (UI::Box* part : {_bottom.Get(), _pvpBottom.Get(), &_sortTip->Box(), &_my->Box()})
        part->SetActive(false);
    _seasonPage->SetActive(true);
    _seasonTab.Light(true);
    if (SeasonPanel)
        SeasonPanel->OnShown();
}

void ZelkW5RankUi::HideSeason()
{
    if (!_seasonPage)
        return;
    // The bottom rows stay as they are, because ShowPage sets both right after this call.
    _seasonOn = false;
    _seasonPage->SetActive(false);
    _seasonTab.Light(false);
    _sortTip->MyNode().SetActive(true);
    _my->MyNode().SetActive(true);
}

}
