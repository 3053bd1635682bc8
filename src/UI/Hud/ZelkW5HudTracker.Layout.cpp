/*
 * Builds the column under the radar once: shades, quest section, activity section and the pill of
 * the automatic hunt. The quest text is not made here but borrowed from the older HUD window and
 * restyled. Sizes and places given here are provisional, as Stack sets heights and positions
 * afterwards and hides what has no height. Stack does nothing until the pill exists, so it is
 * called last.
 */
#include "UI/Hud/ZelkW5HudTracker.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/ScrollBar.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using HudTips::Tip;

namespace {

/// Dark also where the lines begin: it fades out beside them, however wide the column is.
std::shared_ptr<Sprite> ShadeOfLines()
{
    constexpr float fade = 29;
    const std::shared_ptr<Sprite> shade = Sprite::Of(TrackerShade()->Texture);
    // Only the left edge fades out; the right one has no border. Border parts keep their width
    // when the sprite is stretched.
    shade->Border = {fade, 16, 0, 16};
    return shade;
}

}

Ref<Box> ZelkW5HudTracker::BuildTracker()
{
    const ZelkW5Theme& look = Th();
    // Needs _tracker, so it may be called only after that is set.
    const auto section = [&](const char* name, const char* titleKey, float height) {
        const Ref<Box> box = TL(name, _tracker, 0, 0, look.trackerWidth, height);
        _labels.push_back(ZelkW5OnWorld::Legible(ZelkW5Ui::Section(box, ZelkUiText::T(titleKey), 0, CardHead)));
        _hits.push_back(box);
        return box;
    };
    const Ref<Box> radar = _places->RadarRect();
    _tracker =
        ZelkW5Ui::TR("Takip", _scaled, look.safeEdge, look.radarTop + (radar ? radar->Height() : 0) + 12, look.trackerWidth, 200);
    // Both shades come before the sections, so that they are drawn behind them. They reach out
    // beyond the column and stretch along with its height.
    Img(Stretch("YaziGolge", _tracker, -32, -12, -16, -12), ShadeOfLines(), look.inkSoft.WithAlpha(0.35f), 1);
    TrackerShadeImage =
        Img(Stretch("Golge", _tracker, -48, -12, -16, -12), TrackerShade(), look.inkSoft.WithAlpha(TrackerShadeAlpha), 1);

    _questSec = section("Gorev", "W5.HUD.QUEST", 80);
    AdoptQuestTrace();

    _actSec = section("Etkinlik", "W5.HUD.ACTIVITY", CardHead);
    const Ref<Box> arrow = ZelkW5Ui::R("Ok", _actSec, TopRight, {-14, -10}, {14, 10});
    Img(arrow, Kit().trackerArrow, look.gold);
    arrow->Turn(90);
    Catch(Stretch("Tik", _actSec));
    MakeClickable(_actSec, [this] {
        // Asked at the click, since the window may not exist yet when the column is built.
        if (_ui->Activity)
            _ui->Activity->Toggle();
    });
    Tip(_actSec, [] { return ZelkUiText::T("W5.TIP.ACTIVITY"); });

    BuildPill();
    Stack();
    return _tracker;
}

void ZelkW5HudTracker::AdoptQuestTrace()
{
    // If the old list or its text is not found, _trace stays unset; TraceHeight then gives 0 and
    // Stack hides the section.
    const Ref<Box> box = Borrow(Control(_hud->ActivityTips, "Task_Tips_ListBox"));
    if (!box)
        return;
    // The 28 above the text is used again in MobileTrackerScroll to find where the lines lie, so
    // both must change together.
    ZelkW5Ui::Adopt(box, _questSec, 10, 28, 4, 2);
    QuestTraceAdopted = true;
    _traceComp = box->Find<ZelkQuestTrace>();
    if (!_traceComp || !_traceComp->Text)
        return;
    _trace = ZelkW5OnWorld::Legible(ZelkW5Ui::Body(_traceComp->Text, Th().sizeBody, Th().txt));
    _trace->SetLineSpacing(-2);
    _trace->SetWrap(true);
    if (const Ref<ScrollBar> bar = _traceComp->Bar) {
        Selectable::Tints tints = bar->Colors();
        tints.Normal = tints.Selected = Th().gold;
        tints.Highlighted = tints.Pressed = Th().goldHi;
        tints.Multiplier = 1;
        bar->SetColors(tints);
        ZelkW5Ui::ScrollMin(bar);
        // Laid out anew after the changes to font, spacing and scroll bar.
        _traceComp->Layout(true);
    }
}

void ZelkW5HudTracker::BuildPill()
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> pill = TL("OtoAv", _tracker, 0, 0, 180, 24);
    Img(pill, Pill(), look.goldLo);
    Img(Inset("Ic", pill, 1), Pill(), look.ink);
    const Ref<Box> dot = Pinned("Nokta", pill, MiddleLeft, {10, 0}, {9, 9});
    Img(dot, ZelkW5Ui::SoftShadow(), look.jade, 6);
    Disc(Square("Cekirdek", dot, 7), look.jade);
    // The margins of 26 and 10 beside the text are contained in the 40 that UpdatePill adds to its
    // width.
    _pillText = Caption(Stretch("Yazi", pill, 26, 0, 10, 1), "", {.color = look.txt});
    MakeClickable(pill, [ui = _ui] {
        if (ui->AutoKill)
            ui->AutoKill->Toggle();
    });
    pill->SetActive(false);
    _pill = pill;

    // The pill takes over from the old strip, which is shrunk to nothing and hidden.
    if (const Ref<Node> strip = _ui->AutoKill ? _ui->AutoKill->MyNode().FindDeep("OtoAvSeridi") : nullptr) {
        Borrow(Box::Of(*strip))->SetSize({});
        Hide(Box::Of(*strip));
    }
}

}
