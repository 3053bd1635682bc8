// The column of what the player follows.
#include "UI/Hud/ZelkW5Hud.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/ScrollBar.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

std::shared_ptr<Sprite> Bordered(std::shared_ptr<Sprite> sprite, const Sprite::Edges& border)
{
    // This changes the sprite it is given, so hand it a fresh one: a shared sprite would change
    // wherever it is shown.
    sprite->Border = border;
    return sprite;
}

/// Dark also where the lines begin: it fades out beside them, however wide the column is.
std::shared_ptr<Sprite> ShadeOfLines()
{
    // The painted fade ends at x = 0.45 * 63 = 28.35, so a border of 29 holds all of it at its own
    // size. The border goes on a new sprite over the same texture, since TrackerShade's own has 0
    // there and lets the fade stretch with the column.
    constexpr float fade = 29;
    return Bordered(Sprite::Of(ZelkW5Hud::TrackerShade()->Texture), {fade, 16, 0, 16});
}

}

const std::shared_ptr<Sprite>& ZelkW5Hud::TrackerShade()
{
    const auto pixel = [](int x, int y) {
        // Row 0 gives 0.5 / 16, row 15 gives 15.5 / 16 and rows 16 to 31 are past 1; the lower
        // rows mirror this. The borders of 16 keep these fades from stretching.
        return Color{1, 1, 1, Smooth(std::min(float(y) + 0.5f, 47.5f - float(y)) / 16) * Smooth(float(x) / 63 / 0.45f)};
    };
    static const auto shade = Bordered(Painted("W5TakipGolge", 64, 48, pixel), {0, 16, 0, 16});
    return shade;
}

const std::shared_ptr<Sprite>& ZelkW5Hud::Pill()
{
    // Alpha is 24 minus the distance from the centre: 1 at 23, 0.5 at 23.5, 0 at 24, so the rim
    // softens over one pixel. Borders of 23 leave two rows and columns to stretch.
    const auto pixel = [](int x, int y) { return Color{1, 1, 1, 24 - Vec2{float(x) - 23.5f, float(y) - 23.5f}.Length()}; };
    static const auto pill = Bordered(Painted("W5Hap", 48, 48, pixel), {23, 23, 23, 23});
    return pill;
}

void ZelkW5Hud::BuildTracker()
{
    const ZelkW5Theme& look = Th();
    // Each section is made at 0, 0, so Stack has to come after the last of them.
    const auto section = [&](const char* name, const char* titleKey, float height) {
        const Ref<Box> box = TL(name, _tracker, 0, 0, look.trackerWidth, height);
        _labels.push_back(ZelkW5OnWorld::Legible(ZelkW5Ui::Section(box, ZelkUiText::T(titleKey), 0, CardHead)));
        _hits.push_back(box);
        return box;
    };
    // The radar has to be built before this, as its height sets the top edge; without a radar it
    // counts as 0.
    _tracker =
        ZelkW5Ui::TR("Takip", _scaled, look.safeEdge, look.radarTop + (_mini ? _mini->Height() : 0) + 12, look.trackerWidth, 200);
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
    MakeClickable(_actSec, [this] { Press(_hud->Radar, "BN_ACTIVITY"); });
    Tip(_actSec, [] { return ZelkUiText::T("W5.TIP.ACTIVITY"); });

    BuildPill();
    Stack();
}

void ZelkW5Hud::AdoptQuestTrace()
{
    const Ref<Box> box = Borrow(Control(_hud->ActivityTips, "Task_Tips_ListBox"));
    if (!box)
        return;
    ZelkW5Ui::Adopt(box, _questSec, 10, 28, 4, 2);
    // Set before the text is looked for: it says that the list was moved, not that its lines were
    // restyled.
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
        _traceComp->Layout(true);
    }
}

void ZelkW5Hud::BuildPill()
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> pill = TL("OtoAv", _tracker, 0, 0, 180, 24);
    Img(pill, Pill(), look.goldLo);
    // Inset by 1, the dark pill leaves a gold rim one unit wide.
    Img(Inset("Ic", pill, 1), Pill(), look.ink);
    const Ref<Box> dot = Pinned("Nokta", pill, MiddleLeft, {10, 0}, {9, 9});
    Img(dot, ZelkW5Ui::SoftShadow(), look.jade, 6);
    Disc(Square("Cekirdek", dot, 7), look.jade);
    _pillText = Caption(Stretch("Yazi", pill, 26, 0, 10, 1), "", {.color = look.txt});
    MakeClickable(pill, [ui = _ui] {
        if (ui->AutoKill)
            ui->AutoKill->Toggle();
    });
    pill->SetActive(false);
    _pill = pill;

    if (const Ref<Node> strip = _ui->AutoKill ? _ui->AutoKill->MyNode().FindDeep("OtoAvSeridi") : nullptr) {
        // Borrow notes the place before the size goes to zero, so Restore brings the old size
        // back.
        Borrow(Box::Of(*strip))->SetSize({});
        Hide(Box::Of(*strip));
    }
}

}
