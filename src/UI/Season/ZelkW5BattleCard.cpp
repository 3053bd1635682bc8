/*
 * Shows a running last stand as a card of the tracker, with a line each for score, flag and phase.
 * Build lays the card out once; Tick is then called every frame and writes the lines only when its
 * signature of state, flag, time and player has changed. The flag line goes away when it has no
 * text, and the phase moves up.
 */
#include "UI/Season/ZelkW5BattleCard.h"

#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

void ToggleReport()
{
    // A click does nothing while no battlefield is running.
    if (auto* const field = Systems::Running<Contest::ZelkBattlefield>())
        field->ShowReport(!field->ReportOpen);
}

}

Ref<ZelkW5BattleCard> ZelkW5BattleCard::Build(const Ref<HudPlaces>& hud)
{
    const ZelkW5Theme& look = Th();
    const auto card = Create<ZelkW5BattleCard>(hud, {.name = "SavasAlani",
                                                     .heading = LastStandTexts::T("CARD"),
                                                     .icon = LastStandTexts::Art("ikon_son_catisma"),
                                                     .lines = {{look.txt, "Skor"}, {look.txt, "Bayrak"}, {look.goldHi, "Evre"}},
                                                     .click = &ToggleReport,
                                                     .place = Place::First,
                                                     .counts = false});
    // Moved to the front of the child order, so that the ground lies beneath the texts.
    Img(Stretch("Taban", card->Rect(), 2, 2, 2, 0), look.ink.WithAlpha(0.45f))->MyNode().SetSiblingIndex(1);
    return card;
}

void ZelkW5BattleCard::Tick(const Talvor::ZelkTalvorBattle* m, uint32_t selfCrid)
{
    // Clearing the signature makes the next active battle write its lines again, even if its
    // values equal the last ones.
    if (!m || !m->Active()) {
        _shown = 0;
        return _drawn.Clear();
    }
    // The server's time is part of the signature, so the phase text keeps up even when no new
    // state arrives.
    if (!_drawn.Changed({m->StateVersion, m->FlagSeen, m->ServerNow(), selfCrid}))
        return;
    const auto [score, flag, phase] = LastStandTexts::Card(m->State.get(), m->ServerNow(), selfCrid, m->FlagSeen);
    LineLabel(0).SetText(score);
    LineLabel(1).SetText(flag);
    LineLabel(1).Box().SetActive(!flag.Empty());
    LineLabel(2).SetText(phase);
    _shown = flag.Empty() ? 2 : 3;
    // With two lines shown the phase stands one Line below the first, with three it stands two
    // below.
    ZelkW5Ui::PlaceTL(&LineLabel(2).Box(), 10, Head + 1 + Line * float(_shown - 1));
}

}
