/*
 * Plays one demo at a time on a canvas scaled to fit, and shows a picture or an icon where there
 * is no demo. Play builds the demo and resets captions and chips; Jump and Seek then choose a step
 * through GoTo, the first with running time, the second with frozen time. Update poses the demo
 * and goes on to the next step when the current one has lasted its seconds, from the last back to
 * the first. Building and posing run under a guard, and a failure leaves the stage without a demo.
 */
#include "UI/Guide/ZelkW5GuideStage.h"

#include "Base/Guard.h"
#include "Base/Numbers.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

constexpr Vec2 CompactCanvas{300, 300};
constexpr float ChipSize = 24, BreathSeconds = 4;

// Only the spacing grows on mobile: chips of 24 stand 18 apart there instead of 6.
float ChipStep() { return ZelkW5Mobil::On() ? 42 : 30; }

// The icon of the section open in the guide window, or a general one if there is no window or
// section.
std::shared_ptr<Sprite> PlaceholderIcon()
{
    const Ref<ZelkW5GuideUi> guide = ZelkW5GuideUi::Instance;
    return TalvorTexts::Art(guide && guide->Win && guide->Win->Section ? guide->Win->Section->Icon : "ikon_rehber");
}

}

Ref<ZelkW5GuideStage> ZelkW5GuideStage::Build(const Ref<Box>& r, float w, float h, bool compact)
{
    const Ref<ZelkW5GuideStage> stage = r->Add<ZelkW5GuideStage>();
    stage->_r = r;
    stage->_w = w;
    stage->_h = h;
    stage->_compact = compact;
    // A compact stage has no bar, so _bar, _chips and _caption stay empty there and must not be
    // used unchecked.
    const float bar = compact ? 0 : BarH, room = h - bar;

    Img(r, Color{0.035f, 0.028f, 0.022f, 1});
    r->Add<Engine::Ui::RectMask>();
    stage->_art = Img(Stretch("Resim", r), Color().WithAlpha(0.42f));
    stage->_art->SetEnabled(false);
    const float side = std::min(room - 20, 150.0f);
    stage->_still = Img(R("Durgun", r, Middle, {0, bar / 2}, {side, side}), Color());
    stage->_still->SetKeepsAspect(true);
    stage->_still->Box().SetActive(false);

    const Vec2 size = compact ? CompactCanvas : Vec2{CW, CH};
    // The smaller ratio fits the whole canvas in. With 600 by 266 of room, 800 by 266 is scaled by
    // 0.75 to a height of 199.5 and set 33.25 down, which centres it.
    const float scale = std::min(w / size.X, room / size.Y);
    stage->_canvas = R("Tuval", r, TopCenter, {0, -(room - size.Y * scale) / 2}, size, TopCenter);
    stage->_canvas->SetScale(scale);
    Edges(r, Th().goldLo.WithAlpha(0.9f), 1, ZelkW5GuideDemos::EdgeNames);
    if (!compact)
        stage->BuildBar();
    return stage;
}

void ZelkW5GuideStage::BuildBar()
{
    _bar = R("Adimlar", _r, {0.5f, 0}, {}, {_w, BarH}, {0.5f, 0});
    Img(_bar, Color{0.02f, 0.015f, 0.01f, 0.88f});
    Img(TopStrip("Cizgi", _bar, 0, 0, 0, 1), Fade(), Th().goldLo);
    _chips = TL("Cipler", _bar, 10, 6, 120, ChipSize);
    _caption = ZelkW5Pieces::Caption(_bar, "Yazi", {120, 0, _w - 130, BarH}, "", {.size = 15, .color = Th().txt, .cut = true});
}

void ZelkW5GuideStage::Play(const std::string& anim, const std::string& art, std::vector<Markup> captions, bool restart)
{
    SetEnabled(true);
    _frozenT.reset();
    // The same demo just plays on; the new art and captions are not taken over in this case.
    if (!restart && anim == Anim && _demo)
        return;

    Anim = anim;
    _caps = std::move(captions);
    // Dropped before its elements are cleared, as its Apply still refers to them.
    _demo.reset();
    _canvas->MyNode().ClearChildren();
    // A table that fails halfway has already put pieces on the canvas, so these are cleared once
    // more.
    if (!Base::Guard::Run("[W5-REHBER] gösterim " + Anim, [&] { _demo = ZelkW5GuideDemos::Build(Anim, _canvas, _compact); }))
        _canvas->MyNode().ClearChildren();
    ShowPicture(art);
    // Set before the chips are built, because painting them reads it; Jump does nothing without a
    // demo.
    _step = 0;
    BuildChips();
    Jump(0);
}

void ZelkW5GuideStage::ShowPicture(const std::string& art)
{
    const std::shared_ptr<Sprite> picture = art.empty() ? nullptr : TalvorTexts::Art(art);
    _art->SetSprite(picture);
    _art->SetEnabled(bool(picture));
    // The larger ratio makes the picture cover the stage, and the mask cuts off the rest: 400 by
    // 200 on a stage of 800 by 302 becomes 800 by 400.
    if (const Vec2 size = picture ? picture->Area.Size() : Vec2(); size.X > 0 && size.Y > 0)
        Place(&_art->Box(), Middle, Middle, {}, size * std::max(_w / size.X, _h / size.Y));

    _still->Box().SetActive(!_demo && !picture);
    if (!_demo) {
        _still->SetSprite(PlaceholderIcon());
        _still->SetEnabled(bool(_still->Sprite()));
    }
}

void ZelkW5GuideStage::BuildChips()
{
    if (_compact)
        return;
    const int32_t count = StepCount();
    // Chips are kept between demos: missing ones are added here, and surplus ones are hidden
    // below. That is why each can hold on to its own k.
    for (int32_t k = int32_t(_chipUi.size()); k < count; k++) {
        const Ref<Box> chip = TL(Base::Format("Cip{0}", k), _chips, ChipStep() * float(k), 0, ChipSize, ChipSize);
        const Ref<Image> circle = Img(chip, Circle(), Th().ghostFill);
        Img(Stretch("Halka", chip), Ring(86), Th().goldLo);
        const Ref<Label> number = ZelkW5Pieces::Caption(Stretch("No", chip, 0, 0, 0, 1), std::to_string(k + 1),
                                                        {.size = 12, .color = Th().txt, .bold = true, .align = Align::Midline});
        MakeClickable(chip, [this, k] { Jump(k); });
        _chipUi.push_back({circle, number});
    }
    for (size_t k = 0; k < _chipUi.size(); k++)
        _chipUi[k].circle->Box().SetActive(int32_t(k) < count);

    const float width = ChipStep() * float(count);
    _bar->SetActive(HasDemo());
    _chips->SetSize({width, ChipSize});
    // The caption begins after the chips: three at a step of 30 take 90, so it starts at 112.
    PlaceTL(&_caption->Box(), width + (count > 0 ? 22 : 16), 0, _w - 32 - width, BarH);
    _caption->Box().SetActive(!_caps.empty());
    PaintChips();
}

void ZelkW5GuideStage::PaintChips()
{
    for (size_t k = 0; k < _chipUi.size(); k++) {
        const bool current = int32_t(k) == _step;
        _chipUi[k].circle->SetColor(current ? Th().gold : Th().ghostFill);
        _chipUi[k].number->SetColor(current ? ZelkW5GuideDemos::InkOnGold : Th().txt2);
    }
    // A step without a caption of its own clears the text of the one before.
    if (_caption)
        _caption->SetText(size_t(_step) < _caps.size() ? _caps[size_t(_step)] : Markup());
}

void ZelkW5GuideStage::Jump(int32_t k)
{
    // Set first, as GoTo poses the demo at once and would otherwise measure from the old start.
    _stepStart = ZelkW5Time::Now();
    GoTo(k, {});
}

// The frozen time holds until the next Jump or Play.
void ZelkW5GuideStage::Seek(int32_t k, float t) { GoTo(k, Base::Clamp01(t)); }

void ZelkW5GuideStage::GoTo(int32_t k, std::optional<float> frozenAt)
{
    if (!_demo)
        return;
    // A step out of range goes to the nearest one: with three steps, 7 becomes 2.
    _step = std::clamp(k, 0, StepCount() - 1);
    _frozenT = frozenAt;
    PaintChips();
    ApplyNow();
}

void ZelkW5GuideStage::ApplyNow()
{
    // Clamped, so that a late frame shows the end of the step and not something beyond it.
    const float t = _frozenT.value_or(Base::Clamp01(float((ZelkW5Time::Now() - _stepStart) / _demo->Dur[size_t(_step)])));
    if (!Base::Guard::Run("[W5-REHBER] gösterim", [&] { _demo->Apply(_step, t); }))
        _demo.reset();
}

void ZelkW5GuideStage::Update()
{
    const double now = ZelkW5Time::Now();
    if (!_demo) {
        // The icon breathes between 0.97 and 1.03 of its size every 4 seconds. The remainder is
        // taken in double, so a long running clock doesn't make it jerk.
        if (_still->Box().MyNode().ActiveSelf())
            _still->Box().SetScale(0.97f
                                   + 0.06f * ZelkW5GuideDemos::Wave(float(std::fmod(now, BreathSeconds)), 1 / BreathSeconds));
    } else if (!_frozenT && now - _stepStart >= _demo->Dur[size_t(_step)]) {
        Jump((_step + 1) % StepCount());
    } else {
        ApplyNow();
    }
}

std::string ZelkW5GuideStage::Caption() const { return ZelkW5Pieces::TextOf(_caption); }

// A picture counts as a still too, provided that no demo plays over it.
bool ZelkW5GuideStage::StillShown() const { return _still->Box().MyNode().ActiveSelf() || (!_demo && ArtShown()); }

bool ZelkW5GuideStage::ArtShown() const { return _art->Enabled() && _art->Sprite(); }

}
