/*
 * Loads effect materials by name and runs two effects with them: a panel that dissolves into view,
 * and a glowing frame for a row. DissolveIn only computes the progress over time; a ZelkW5Dissolve
 * in its coroutine frame changes the graphics and restores them when it is destroyed. A missing
 * material means no effect, and the interface stays as it was.
 */
#include "UI/W5Fx/ZelkW5Fx.h"

#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace ZelkW5Fx {

std::shared_ptr<Engine::Material> Shared(std::string_view n)
{
    return Engine::Assets::Load<Engine::Material>("Zelk/W5/Materials/" + std::string(n));
}

std::shared_ptr<Engine::Material> New(std::string_view n)
{
    const auto material = Shared(n);
    // A copy, because values set on the shared material would show on everything that uses it.
    return material ? material->Copy() : nullptr;
}

bool Masked(const Node& node) { return bool(node.FindAbove<Engine::Ui::RectMask>(true)); }

Engine::Routine DissolveIn(Ref<Box> window, float delay)
{
    auto material = New("W5_PanelDissolve");
    if (!material || !window)
        co_return;
    std::vector<Ref<Graphic>> graphics;
    for (const Ref<Graphic>& graphic : window->MyNode().All<Graphic>(true))
        if (!graphic->MyNode().Name.ends_with("_Golge"))
            graphics.push_back(graphic);
    // Lives in the coroutine's frame, so the graphics become whole again both when the loop ends
    // and when the routine is destroyed early.
    ZelkW5Dissolve dissolve(std::move(material), graphics);
    // Time starts below zero, and share stays 0 for that long: the panel is hidden during the
    // delay instead of standing there whole. Halfway, at 0.225 seconds, the rest has come only
    // (0.5 - 0.45) / 0.55 = 0.09 of its own way.
    for (float t = -delay; t < DissolveSeconds; t += ZelkW5Time::Delta()) {
        const float share = std::max(t / DissolveSeconds, 0.0f);
        dissolve.Show(ZelkW5Motion::OutCubic(share), ZelkW5Motion::Smooth((share - ContentFrom) / (1 - ContentFrom)));
        co_await Engine::NextFrame();
    }
}

Ref<Image> RowGlow(const Ref<Box>& row)
{
    const auto material = Shared("W5_GlowBorder");
    if (!material)
        return {};
    // Each call adds another frame, so a row should be given one only once. The glow is switched
    // through the frame's node, not through the image.
    const Ref<Box> frame = ZelkW5Ui::Stretch("Kenar", row);
    const Ref<Image> glow = ZelkW5Ui::Img(frame, Color());
    glow->SetMaterial(material);
    frame->SetActive(false);
    return glow;
}

}

ZelkW5Dissolve::ZelkW5Dissolve(std::shared_ptr<Engine::Material> material, const std::vector<Ref<Graphic>>& graphics)
    : _material(std::move(material))
{
    for (const Ref<Graphic>& graphic : graphics) {
        if (Takes(*graphic)) {
            graphic->SetMaterial(_material);
            _pictures.push_back(graphic);
        } else {
            _others.push_back(graphic);
        }
    }
    // Hides everything at once, so no frame shows the finished panel before the effect begins.
    Show(0, 0);
}

bool ZelkW5Dissolve::Takes(const Graphic& graphic)
{
    const auto* image = dynamic_cast<const Image*>(&graphic);
    // The destructor gives pictures the default material back, so one with a material of its own
    // would lose it and isn't taken.
    return image && image->Sprite() && image->HasDefaultMaterial() && !ZelkW5Fx::Masked(graphic.MyNode());
}

void ZelkW5Dissolve::Show(float seen, float others)
{
    // The shader's progress runs the other way: 1 is gone, 0 is whole.
    _material->SetFloat("_Progress", 1 - seen);
    for (const Ref<Graphic>& graphic : _others)
        if (graphic)
            graphic->SetRenderAlpha(others);
}

ZelkW5Dissolve::~ZelkW5Dissolve()
{
    for (const Ref<Graphic>& graphic : _others)
        if (graphic)
            graphic->SetRenderAlpha(1);
    for (const Ref<Graphic>& image : _pictures)
        if (image && image->Material() == _material)
            image->SetMaterial(nullptr);
}

}
