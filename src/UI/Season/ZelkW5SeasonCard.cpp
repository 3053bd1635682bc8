/*
 * Keeps a tracker card up while season rewards can be claimed, with their number in a dot and in
 * the first line and the progress within the tier in the second. Tick sets lines and dot on each
 * call but rewrites the texts only when the version or the number changes.
 */
#include "UI/Season/ZelkW5SeasonCard.h"

#include "Features/Season/ZelkTalvorSeason.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using TalvorSeasonTexts::Num;

Ref<ZelkW5SeasonCard> ZelkW5SeasonCard::Build(const Ref<HudPlaces>& hud, const Ref<ZelkW5TalvorSeasonUi>& host)
{
    return Create<ZelkW5SeasonCard>(hud, {.name = "SezonKarti",
                                          .heading = TalvorSeasonTexts::T("CARD"),
                                          .icon = TalvorTexts::Art("ikon_sezon_siralama"),
                                          .lines = {{Th().goldHi}, {Th().txt2}},
                                          .click = [host] { host->Open(ZelkW5SeasonWin::TabCard); }});
}

void ZelkW5SeasonCard::Tick(const Talvor::ZelkTalvorSeason* m)
{
    const int32_t claimable = m ? m->Claimable() : 0;
    SetLines(claimable > 0 ? 2 : 0);
    SetDot(claimable);
    // A null module counts as nothing to claim, so the code below this return can use it
    // unchecked.
    if (claimable < 1)
        return _drawn.Clear();
    if (_drawn.Changed({m->Version, claimable})) {
        const Talvor::TalvorSeasonRules::Card card = m->Info.get();
        // A full card has no next tier to measure against, so it shows its plain total instead of
        // a pair such as 30 / 100.
        const auto [inside, perTier] = Talvor::TalvorSeasonRules::InTier(card);
        LineLabel(0).SetText(TalvorSeasonTexts::T("CARD_CLAIM", claimable));
        LineLabel(1).SetText(
            TalvorSeasonTexts::T("CARD_LINE", card->Tier, card->Tiers,
                                 Talvor::TalvorSeasonRules::Full(card) ? Num(card->Xp) : Num(inside) + " / " + Num(perTier)));
    }
    // This shortcut needs a card that was shown before, a visible parent and a height that already
    // fits its lines. The first appearance is left to the tracker.
    if (!Shown() && _shownBefore && IsSeen(Rect()->Parent()) && std::fabs(Rect()->Height() - Height()) < 0.01f)
        MyNode().SetActive(true);    // its place is known: no need to wait for the tracker
    _shownBefore |= Shown();
}

}
