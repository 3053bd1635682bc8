/*
 * Keeps a single pulsing frame over a target box for a given number of seconds. Run builds the
 * frame if there is none yet and otherwise aims the same one at the new target and restarts its
 * time. After that, LateUpdate follows the target's place and size, or switches the frame off once
 * the target is gone or inactive or the time is over.
 */
#include "UI/Guide/ZelkW5GuideHighlight.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <numbers>

namespace Zelk::UI {

using namespace ZelkW5Ui;
namespace Time = Engine::Time;

namespace {

// Each bar is 2 thick and lies from 1 to 3 outside its edge. The bars reach 3 past the ends of
// their edges, so the corners are closed.
constexpr struct {
    const char* Name;
    Vec2 AnchorMin, AnchorMax, OffsetMin, OffsetMax;
} Bars[] = {{"KenarUst", {0, 1}, {1, 1}, {-3, 1}, {3, 3}},
            {"KenarAlt", {0, 0}, {1, 0}, {-3, -3}, {3, -1}},
            {"KenarSol", {0, 0}, {0, 1}, {-3, -3}, {-1, 3}},
            {"KenarSag", {1, 0}, {1, 1}, {1, -3}, {3, 3}}};

}

Ref<ZelkW5GuideHighlight> ZelkW5GuideHighlight::Build(const Ref<Box>& parent)
{
    const Ref<Box> frame = R("W5RehberVurgu", parent, {0.5f, 0.5f}, {}, {10, 10});
    const Ref<ZelkW5GuideHighlight> highlight = frame->Add<ZelkW5GuideHighlight>();
    highlight->_frame = frame;
    highlight->_a = Img(Stretch("Halka", frame, -10, -10, -10, -10), SoftGlow(), Th().goldHi.WithAlpha(0.6f));
    for (const auto& bar : Bars) {
        const Ref<Box> box = Stretch(bar.Name, frame);
        box->SetAnchors(bar.AnchorMin, bar.AnchorMax);
        box->SetOffsets(bar.OffsetMin, bar.OffsetMax);
        Img(box, Th().goldHi);
    }
    return highlight;
}

void ZelkW5GuideHighlight::Run(const Ref<Box>& target, float seconds)
{
    const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance;
    if (!host || !host->Scaled || !target)
        return;
    if (!Current)
        Current = Build(host->Scaled);
    Current->_target = target;
    Current->_until = Time::Unscaled() + seconds;
    Current->_frame->SetActive(true);
    Current->MyNode().SetLastSibling();
}

// Also asks the clock, as the frame stays active after its time until the next LateUpdate.
bool ZelkW5GuideHighlight::Shown() const { return MyNode().ActiveSelf() && Time::Unscaled() < _until; }

void ZelkW5GuideHighlight::LateUpdate()
{
    const double now = Time::Unscaled();
    if (!_target || now > _until || !_target->MyNode().Active())
        return _frame->SetActive(false);

    const Engine::Rect covered = ZelkW5GuideBalloon::RectIn(*_target, *_frame->Parent());
    // The frame is anchored to the middle of its parent, so its position counts from there: a
    // target centred at (500, 250) in an area centred at (400, 300) gives (100, -50).
    _frame->SetPosition(covered.Center() - _frame->Parent()->Area().Center());
    _frame->SetSize(covered.Size());
    // One swell each second: half a second in, pulse is 1, the alpha 0.25 and the scale 1.06. The
    // whole seconds are taken off in double, before the narrowing to float could lose the
    // fraction.
    const float pulse = float(std::sin(std::numbers::pi_v<float> * (now - std::floor(now))));
    _a->SetAlpha(0.08f + 0.17f * pulse);
    _frame->SetScale(1 + 0.06f * pulse);
}

}
