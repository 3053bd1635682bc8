#include "Engine/Ui/Fitters.h"

#include "Engine/Ui/Text/Label.h"

namespace Zelk::Engine::Ui {

void TextFitter::Fit()
{
    const Ref<Label> label = MyNode().Find<Label>();
    if (!label)
        return;
    Box& box = label->Box();
    if (Width)
        box.SetWidth(label->PreferredWidth());
    if (Height)
        box.SetHeight(label->PreferredHeight());
}

void CoverFitter::Fit()
{
    Box* box = Box::Of(MyNode());
    const Ref<Box> parent = box ? box->Parent() : nullptr;
    if (!parent || Aspect <= 0)
        return;
    const Vec2 room = parent->Size();
    box->SetPlace(
        {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, {std::max(room.X, room.Y * Aspect), std::max(room.Y, room.X / Aspect)}});
}

}
