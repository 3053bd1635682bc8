/*
 * Keeps one choice of kind and one of camp, and draws the whole page from them. Show, SelectKind
 * and SelectCamp change the choice and end in Refresh; Tick runs Refresh too, so new answers of
 * the callbacks InTeam, GuildLeader, Fame, DailyRank and MinLevel reach the page without a notice.
 * ZelkW5MatchModel decides which kinds are allowed and turns card and camp into the numbers that
 * Enter gets. Go asks KindOk before it calls Enter.
 */
#include "UI/Season/ZelkW5HellEntryWin.h"

#include "Base/Text.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Season/ZelkW5MatchModel.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Base::Format;
using Systems::ZelkSystems;

namespace {

std::string TitleOf(int32_t rank) { return ZelkW5Wording::Text(ZelkW5MatchModel::HellTitleText(rank)).Shown(); }

}

// These answers are read live, and the owner can replace them. Without modules nobody leads a
// guild and the fame is NoFame, which ShowFigures tells apart from a real 0.
ZelkW5HellEntryWin::ZelkW5HellEntryWin()
    : InTeam(&ZelkW5DungeonsWin::InTeam),
      GuildLeader([] {
          const auto* const modules = ZelkSystems::Modules();
          return modules && modules->Guild->InGuild() && modules->Guild->RankLevel() == 0;
      }),
      Fame([] { return ZelkSystems::Modules() ? ZelkSystems::Modules()->Repute->Reputation : NoFame; })
{}

// The model wants the opposite of RedSelected: false while red is chosen, true for blue. Without
// the negation the player would be sent to the other camp.
int32_t ZelkW5HellEntryWin::CampToSend() const { return ZelkW5MatchModel::HellCamp(!RedSelected); }

bool ZelkW5HellEntryWin::KindOk(int32_t k) const { return ZelkW5MatchModel::HellKindOk(k, InTeam(), GuildLeader()); }

void ZelkW5HellEntryWin::Show(int32_t type)
{
    // Kind is the index of a card, not the type itself; Go turns it back with HellType. It must be
    // set before Refresh, which draws from it. The camp stays as it was last chosen.
    Kind = ZelkW5MatchModel::HellDefault(type, InTeam());
    OpenWindow();
    Refresh();
}

void ZelkW5HellEntryWin::SelectKind(int32_t k)
{
    // Cards are 0 to 2, so -1 or 3 leaves the choice as it was.
    if (k < 0 || k >= std::ssize(KindCards))
        return;
    Kind = k;
    Refresh();
}

void ZelkW5HellEntryWin::SelectCamp(bool red)
{
    RedSelected = red;
    Refresh();
}

void ZelkW5HellEntryWin::Go()
{
    // KindOk asks the callbacks afresh, so a change of team or guild since the last Refresh still
    // counts here.
    if (!KindOk(Kind))
        ZelkNoticeOut::Show(ZelkNoticeOut::Kind::Warning, "itibar", T(Format("K{0}_OFF", Kind)),
                            Format("W5.CEH.K{0}_OFF:J71d", Kind));
    else if (Enter)
        Enter(CampToSend(), ZelkW5MatchModel::HellType(Kind));
}

void ZelkW5HellEntryWin::AfterBuild()
{
    // A hidden window can wait, since Show refreshes it.
    if (IsShown())
        Refresh();
}

void ZelkW5HellEntryWin::Refresh()
{
    SetHeader(Art("Etkinlik/amblem_cehennem"), T("TITLE"), Markup::Plain(T("OPEN")));
    ShowFigures();
    for (int32_t kind = 0; kind < std::ssize(KindCards); kind++)
        ShowKind(kind);
    ShowSide(RedSide, /*red*/ true);
    ShowSide(BlueSide, /*red*/ false);
    ShowRules();
    GoButton->Set(T(Kind == ZelkW5MatchModel::HellVeldran ? "GO_CALL" : "GO", T(RedSelected ? "SUN" : "TIAN")), EvBtn::Gold);
}

void ZelkW5HellEntryWin::ShowFigures()
{
    const int32_t fame = Fame(), rank = DailyRank();
    // NoFame is tested first because it is INT32_MIN: max would turn it into a plain 0. A real
    // fame of -50 does show as 0.
    _fame.value->SetText(fame == NoFame ? T("NONE") : std::to_string(std::max(0, fame)));
    _rank.value->SetText(rank < 1 ? T("NONE") : std::to_string(rank));
    _title.value->SetText(SC(ZelkW5MatchModel::HellTitleText(rank) ? TitleOf(rank) : T("NONE")));
    // Measured after the three texts are set, so that the labels line up left of the widest value:
    // 80.4 becomes 81, and each label goes to x -127.
    const float widest =
        std::ceil(std::max({_fame.value->PreferredWidth(), _rank.value->PreferredWidth(), _title.value->PreferredWidth()}));
    for (const Figure& figure : {_fame, _rank, _title})
        figure.label->Box().SetPosition({-widest - 46, figure.label->Box().Position().Y});
}

void ZelkW5HellEntryWin::ShowKind(int32_t kind)
{
    const KindCard& card = KindCards[size_t(kind)];
    const bool chosen = kind == Kind;
    Markup who = Markup::Plain(T(Format("K{0}_WHO", kind), MinLevel(), MinFame));
    if (chosen && !KindOk(kind))
        who += Markup("\n<color=#E0A383>{0}</color>").With(T(Format("K{0}_OFF", kind)));
    card.who->SetText(who);
    // The text may grow down to 4 above the button: with no cut and the label at Y -400 that
    // leaves 568 - 400 - 4 = 164.
    const float room = KindTop() + card.who->Box().Position().Y - 4;
    card.who->Box().SetHeight(std::min(std::ceil(card.who->PreferredHeight(TextW)) + 2, room));
    card.btn->Set(T(Format("K{0}_BTN", kind)), chosen ? EvBtn::Gold : EvBtn::Line);
    card.frame->SetColor(chosen ? Thm().goldHi : Thm().line);
    card.glow->SetAlpha(chosen ? 0.22f : 0);
    card.ring->MyNode().SetActive(chosen);
}

void ZelkW5HellEntryWin::ShowSide(const Side& side, bool red)
{
    const bool chosen = red == RedSelected;
    const Color camp = ZelkW5Theme::H(red ? "#e0624f" : "#5d9ae6"), ground = Mix({0, 0, 0, 1}, 0.2f);
    Edge(side.edges, chosen ? camp : Thm().line);
    side.bg->SetColor(chosen ? Mix(ZelkW5Theme::H(red ? "#c0392b" : "#2f6fc0"), 0.12f, ground) : Mix(Color(), 0.02f, ground));
    side.glow->SetColor(camp.WithAlpha(chosen ? 0.3f : 0));
}

void ZelkW5HellEntryWin::ShowRules()
{
    const Markup rule("<color=#fff0cf><b>{0}</b></color> {1}");
    _rules->SetText(rule.With(T("RULE_REQ_B"), T("RULE_REQ", MinLevel(), MinFame, BuyMoney, BuyFame)) + Markup("\n")
                    + rule.With(T("RULE_RANK_B"), T("RULE_RANK", TitleOf(1), TitleOf(2), TitleOf(3), TitleOf(4), TitleOf(11))));
    // SideTop(2) is the place below both sides. With no cut it is 42 + 2 * (90 + 12) = 246, which
    // leaves 610 - 246 - 4 = 360 above the button.
    const float room = GoTop() - SideTop(2) - 4;
    _rules->Box().Parent()->SetHeight(std::min(std::ceil(_rules->PreferredHeight(293)) + 20, room));
}

std::vector<Ref<ZelkW5EvButton>> ZelkW5HellEntryWin::KindButtons() const
{
    return {KindCards[0].btn, KindCards[1].btn, KindCards[2].btn};
}

std::vector<std::string> ZelkW5HellEntryWin::KindTexts() const
{
    std::vector<std::string> texts;
    for (const KindCard& card : KindCards)
        texts.push_back(Base::Join({card.h->ShownText(), card.p->ShownText(), card.who->ShownText()}, " / "));
    return texts;
}

std::vector<std::string> ZelkW5HellEntryWin::SideTexts() const
{
    const auto of = [](const Side& side) { return side.b->ShownText() + " / " + side.s->ShownText(); };
    return {of(RedSide), of(BlueSide)};
}

std::string ZelkW5HellEntryWin::FameText() const { return ZelkW5Pieces::TextOf(_fame.value); }
std::string ZelkW5HellEntryWin::RankText() const { return ZelkW5Pieces::TextOf(_rank.value); }
std::string ZelkW5HellEntryWin::TitleValue() const { return ZelkW5Pieces::TextOf(_title.value); }
std::string ZelkW5HellEntryWin::RulesText() const { return ZelkW5Pieces::TextOf(_rules); }

}
