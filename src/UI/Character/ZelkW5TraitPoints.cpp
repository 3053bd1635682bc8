/*
 * Puts a minus and a plus button on each of four trait rows and a label for the free points beside
 * the heading. AddTo builds them hidden, and Update then shows them as the attributes allow and
 * calls Repeat. A short press acts through the button's click; a long one acts through Repeat,
 * which sets _repeats so that the click on release does nothing more. Traits, _give and _take
 * share one index.
 */
#include "UI/Character/ZelkW5TraitPoints.h"

#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkAttribUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Character::ZelkAttrib;

namespace {

// Point follows the order in which Allot takes its arguments, not the order of the rows:
// constitution is the third row but the fourth number. Wash is a separate number, used both for
// the Wash call and as the index into CanWash.
struct Trait {
    const char* Row;
    std::array<int32_t, 4> Point;    // strength, wisdom, dexterity, constitution
    int32_t Wash;
};
constexpr std::array<Trait, 4> Traits = {{{"Satir_str", {1, 0, 0, 0}, 1},
                                          {"Satir_wis", {0, 1, 0, 0}, 4},
                                          {"Satir_con", {0, 0, 0, 1}, 3},
                                          {"Satir_dex", {0, 0, 1, 0}, 2}}};

ZelkAttrib* Attributes() { return Systems::Running<ZelkAttrib>(); }

void Give(const Trait& trait)
{
    const auto [strength, wisdom, dexterity, constitution] = trait.Point;
    if (Attributes())
        ZelkNotice::Tell("W5-NITELIK", Attributes()->Allot(strength, wisdom, dexterity, constitution));
}

void Take(const Trait& trait)
{
    if (Attributes())
        ZelkNotice::Tell("W5-NITELIK", Attributes()->Wash(trait.Wash));
}

Ref<ZelkW5Button> Sign(const Ref<Box>& row, const char* name, const char* sign, bool gives, std::function<void()> click)
{
    const bool isPhone = ZelkW5Mobil::On();
    // The x is a right edge less the width. Normally minus spans 186 to 206 and plus 208 to 228;
    // on phones they span 150 to 192 and 194 to 236, so a gap of 2 remains in both.
    const float width = isPhone ? 42 : 20, height = row->Height() - 2,
                x = (isPhone ? (gives ? 236 : 192) : (gives ? 228 : 206)) - width;    // longer names stand before them on phones
    const auto button = ZelkW5Pieces::ButtonAt(row, name, {x, 1, width, height}, sign, std::move(click),
                                               {.kind = ZelkW5Button::Kind::Primary, .spacing = 0, .fills = true});
    // Hidden until the first Update decides whether it may be used.
    button->MyNode().SetActive(false);
    return button;
}

}

void ZelkW5TraitPoints::AddTo(const Ref<Box>& attributes)
{
    if (!ZelkAttribUi::AllotEnabled())
        return;
    const auto points = attributes->Add<ZelkW5TraitPoints>();
    // The heading and the four rows must already exist under the window's node, since the found
    // children are dereferenced at once.
    const Ref<Box> heading = Box::Of(*attributes->MyNode().FindChild("Grup_Nitelik"));
    points->_free =
        ZelkW5Pieces::Caption(ZelkW5Ui::Stretch("SerbestPuan", heading), "",
                              {.size = ZelkW5Mobil::Legible(13), .color = ZelkW5Skin::GoldHi, .align = Align::BottomRight});
    for (size_t i = 0; i < Traits.size(); i++) {
        const Ref<Box> row = Box::Of(*attributes->MyNode().FindChild(Traits[i].Row));
        points->_take[i] = Sign(row, "Al", "–", /*gives*/ false, [points, i] {
            // The click has to run before Repeat clears _repeats, or a long press would cost one
            // more point.
            if (!points->_repeats)    // letting go is no further point
                Take(Traits[i]);
        });
        points->_give[i] = Sign(row, "Ver", "+", /*gives*/ true, [points, i] {
            if (!points->_repeats)
                Give(Traits[i]);
        });
    }
}

void ZelkW5TraitPoints::Update()
{
    const ZelkAttrib* const attrib = Attributes();
    const int32_t free = attrib && attrib->Loaded ? attrib->FreePoints : 0;
    // The label is written only when the number changes. Both start out as nothing to show, 0 and
    // an empty text. Until the attributes are loaded, free counts as 0, which also hides the plus
    // buttons.
    if (std::exchange(_shown, free) != free)
        _free->SetText(free > 0 ? ZelkUiText::T("W5.WIN.FREE_POINTS", free) : "");
    for (size_t i = 0; i < Traits.size(); i++) {
        _give[i]->MyNode().SetActive(free > 0);
        _take[i]->MyNode().SetActive(attrib && attrib->Loaded && attrib->CanWash[size_t(Traits[i].Wash)]);
    }
    Repeat();
}

void ZelkW5TraitPoints::Repeat()
{
    constexpr float first = 0.5f, next = 0.1f;
    const auto pressed = [](const Ref<ZelkW5Button>& sign) {
        return sign->button->State() == Engine::Ui::Selectable::State::Pressed;
    };
    const auto give = std::ranges::find_if(_give, pressed), take = std::ranges::find_if(_take, pressed);
    const double now = Engine::Time::Unscaled();
    // While nothing is pressed the deadline keeps moving, so it stands half a second after the
    // last idle frame. A button held from 10.0 acts at about 10.5, 10.6 and 10.7.
    if (give == _give.end() && take == _take.end()) {
        _again = now + first;
        _repeats = false;
    } else if (now >= _again) {
        // Counted from now and not from the old deadline, so a slow frame gives one point and no
        // burst to catch up.
        _again = now + next;
        _repeats = true;
        // If a plus and a minus are held together, the plus wins.
        give != _give.end() ? Give(Traits[size_t(give - _give.begin())]) : Take(Traits[size_t(take - _take.begin())]);
    }
}

}
