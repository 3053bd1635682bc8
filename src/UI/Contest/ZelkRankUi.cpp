/*
 * Runs the old rank window. Show, Turn and the rank system's events choose a list and page, send
 * requests and set _dirty; Update then calls Redraw when the window is open and no skin is set, so
 * several changes between two updates cost one drawing. With SkinShow set, the window's own box
 * stays hidden and Toggle passes the wish on. Redraw reads the current page from ZelkRank and
 * fills the rows made by the layout.
 */
#include "UI/Contest/ZelkRankUi.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Format;
using Zelk::Rank::ZelkRank;
using Zelk::Rank::ZelkRankEntry;

namespace {

const PlayerAction rankAction({.Place = 260,
                               .Menu = ActionMenu::Extra,
                               .Name = "bn_bang",
                               .Text = "W5.TIP.RANK",
                               .Do = PlayerAction::Toggles(&ZelkGameUi::Rank)});

}

ZelkRankUi::ZelkRankUi()
    : _rank(&Rank, [this](ZelkRank& rank) {
          std::vector<Base::Subscription> events;
          // The three events share one handler, and one about another list leaves _dirty as it
          // was: news of Pk doesn't redraw Level. The |= keeps a mark set earlier.
          for (auto* event : {&rank.ListChanged, &rank.Unchanged, &rank.NoReply})
              events.push_back(event->Subscribe([this](RankList list) { _dirty |= list == Current; }));
          return events;
      })
{}

ZelkRank* ZelkRankUi::Rank() { return Systems::Running<ZelkRank>(); }

bool ZelkRankUi::Open() const { return SkinOpen ? SkinOpen() : ZelkW5Pieces::IsShown(Win); }

std::vector<Ref<Box>> ZelkRankUi::HitPanels() const { return SkinHitPanels ? SkinHitPanels() : ZelkW5Pieces::ShownOf({Win}); }

std::string ZelkRankUi::MyText() const { return ZelkW5Pieces::TextOf(_my); }

void ZelkRankUi::Toggle()
{
    // Read before SetActive below, which changes what Open answers.
    const bool opens = !Open();
    if (auto* repute = Systems::Running<Repute::ZelkRepute>(); opens && repute)
        repute->RequestRefutationNum();
    // With a skin the own window is switched off even on opening, and Show isn't called: the skin
    // gets just the flag.
    Win->SetActive(opens && !SkinShow);
    if (SkinShow)
        return SkinShow(opens);
    if (opens) {
        ZelkW5Front::ToTop(&MyNode());
        Show(Current);
    }
}

void ZelkRankUi::Show(RankList list)
{
    Current = list;
    PageNo = 1;
    _dirty = true;
    ZelkRank* rank = _rank.Now();
    // Guild activity comes from the server page by page, so page 1 is asked for each time. The
    // other lists are asked for only when GapLeft has run down to zero; until then the entries
    // already held are drawn.
    if (rank && list == RankList::CorpsActivity)
        ZelkNotice::Tell("sıralama", rank->RequestCorpsPage(1));
    else if (rank && rank->GapLeft(list) <= 0)
        ZelkNotice::Tell("sıralama", rank->Request(list));
}

void ZelkRankUi::ShowOwnProfession()
{
    Show(_rank.Now() ? _rank.Now()->OwnProfList().value_or(RankList::Prof0) : RankList::Prof0);
}

void ZelkRankUi::Turn(int32_t step)
{
    ZelkRank* rank = _rank.Now();
    if (!rank)
        return;
    const bool byServer = Current == RankList::CorpsActivity;
    // For the server-paged list only the lower end is held. Elsewhere max keeps the upper bound at
    // 1 for an empty list, as std::clamp needs a low end that isn't above the high one.
    const int32_t page = std::clamp(PageNo + step, 1, byServer ? INT32_MAX : std::max(1, rank->PageCount(Current, PageSize)));
    // exchange stores the new page and returns the old one: "<" on page 1 clamps 0 to 1, finds 1
    // == 1 and leaves without a redraw or a request.
    if (std::exchange(PageNo, page) == page)
        return;
    _dirty = true;
    if (byServer)
        ZelkNotice::Tell("sıralama", rank->RequestCorpsPage(page));
}

void ZelkRankUi::Update()
{
    _rank.Now();
    if (!Open())
        return Engine::Rest();
    if (!_client || !_client->Self)
        SkinShow ? SkinShow(false) : Win->SetActive(false);
    else if (_dirty && !SkinShow)
        Redraw();
}

void ZelkRankUi::Redraw()
{
    const ZelkRank* rank = _rank.Now();
    _dirty = false;
    if (!rank)
        return;
    for (const auto& [list, tab] : _listTabs)
        Tint(tab, list == Current || (ZelkRank::IsProf(list) && ZelkRank::IsProf(Current)));
    for (const auto& [list, tab] : _profTabs) {
        tab->MyNode().SetActive(ZelkRank::IsProf(Current));
        Tint(tab, list == Current);
    }
    _head->SetText(Heading());

    // A page of the server's holds more guilds than the others have rows: they move closer together.
    const auto entries = rank->Page(Current, PageNo, PageSize);
    // Ten entries would allow 29.8, so the cap gives 28; fourteen get 298 / 14 = 21.3. The clamp
    // avoids dividing by zero on an empty page and leaves out entries beyond the 14 rows.
    const float pitch = std::min(28.0f, ListH / float(std::clamp(entries.size(), size_t(1), _rows.size())));
    RowsText.clear();
    for (size_t i = 0; i < _rows.size(); i++) {
        const Ref<Box> row = _rows[i]->Box().Parent();
        row->SetActive(i < entries.size());
        if (i >= entries.size())
            continue;
        row->SetHeight(pitch - 2);
        row->SetPosition({row->Position().X, -pitch * float(i) - 2});
        _rows[i]->SetText(Line(entries[i]));
        RowsText += Format("{0}:{1}\n", entries[i].Rank, entries[i].Name);
    }
    const auto* guild = Systems::Running<Social::ZelkGuild>();
    _my->SetText(ZelkUiText::T(TrName(Current)) + " — " + ZelkUiText::T("sıram") + ": "
                 + ZelkUiText::T(rank->MyRankText(Current, guild ? guild->CorpsId : UINT32_MAX)));
    _page->SetText(Format("{0}/{1}", PageNo, std::max(1, rank->PageCount(Current, PageSize))));
}

// The pos stops must match those in Line, or titles and values drift apart: 36, 66 and 74% for
// guilds, 44, 52 and 74% for players.
Markup ZelkRankUi::Heading() const
{
    if (ZelkRank::IsCorps(Current))
        return ZelkUiKit::Own(Markup("Sıra<pos=8%>Lonca<pos=36%>Lider<pos=66%>Üye<pos=74%>{0}"))
            .With(ZelkUiText::T(Current == RankList::CorpsPower ? "Güç" : "Etkinlik"));
    // Indexed by the value of Current, so the order here has to follow Level, Money, Pk in the
    // enum. Profession lists have no measure, and the ternary below doesn't index for them.
    constexpr const char* Measures[] = {"Deneyim", "Servet", "PK değeri"};
    return ZelkUiKit::Own(Markup("Sıra<pos=8%>Ad<pos=44%>Sv<pos=52%>Meslek<pos=74%>{0}"))
        .With(ZelkRank::IsProf(Current) ? "" : ZelkUiText::T(Measures[size_t(Current)]));
}

Markup ZelkRankUi::Line(const ZelkRankEntry& entry) const
{
    constexpr int32_t Podium = 3;
    const bool byProfession = ZelkRank::IsProf(Current);    // whose rows don't tell it
    const int32_t profession =
        byProfession ? Protocol::Game::RankProfession::Pair(ZelkRank::ProfIndex(Current)).first : entry.Pro;
    const Markup middle =
        ZelkRank::IsCorps(Current)
            ? Markup("<pos=36%>{0}<pos=66%>{1}")
                  .With(entry.Leader, entry.MaxMembers >= 1 ? Format("{0}/{1}", entry.Members, entry.MaxMembers) : "")
            : Markup("<pos=44%><color=#FFD84A>{0}</color><pos=52%><color=#aaa>{1}</color>").With(entry.Level, Prof(profession));
    return Markup("<color={0}>{1}.</color><pos=8%>{2}{3}<pos=74%>{4}")
        .With(entry.Rank <= Podium ? "#FFD84A" : "#ddd", entry.Rank, entry.Name, middle,
              byProfession                 ? ""
              : Current == RankList::Money ? Money(entry.Value)
                                           : ZelkUiText::Num(entry.Value));
}

std::string ZelkRankUi::TrName(RankList list)
{
    switch (list) {
    case RankList::Level: return "Seviye";
    case RankList::Money: return "Servet";
    case RankList::Pk: return "PK";
    case RankList::CorpsPower: return "Lonca gücü";
    case RankList::CorpsActivity: return "Lonca etkinliği";
    // Kept apart from the default: ProfNames has indexes 0 to 4, and at() throws beyond them.
    case RankList::Prof5: return "Prof5";
    default: return std::string(ProfNames.at(size_t(ZelkRank::ProfIndex(list)))) + " seviyesi";
    }
}

std::string ZelkRankUi::Prof(int32_t code) { return code == UINT8_MAX ? "" : ZelkLoginUi::ClassName(code); }

// Copper is shown only when there is neither gold nor silver, so 0 gives "0 bakır", while 2 gold,
// 5 silver and 7 copper give "2 altın 5 gümüş " with the copper dropped and a space at the end.
std::string ZelkRankUi::Money(int64_t copper)
{
    const auto [gold, silver, rest] = ZelkBagUi::Split(copper);
    if (!gold && !silver)
        return ZelkUiText::T("{0} bakır", rest);
    return (gold ? ZelkUiText::T("{0} altın", ZelkUiText::Num(gold)) + " " : "")
           + (silver ? ZelkUiText::T("{0} gümüş", silver) + " " : "");
}

void ZelkRankUi::Tint(const Ref<Button>& button, bool on)
{
    button->Target()->SetColor(on ? Color{0.55f, 0.40f, 0.15f, 0.9f} : Color{0.20f, 0.16f, 0.12f, 0.9f});
}

}
