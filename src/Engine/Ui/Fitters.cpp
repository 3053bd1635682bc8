/*
 * Sizes a box by the text of its label or by its parent, and does so again in each LateUpdate.
 */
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
    // Asked for only after the width is set, because the height of wrapped text depends on it.
    if (Height)
        box.SetHeight(label->PreferredHeight());
    _fitted = {label->Text(), label->Style(), box.Size(), Width, Height};
}

void TextFitter::LateUpdate()
{
    const Ref<Label> label = MyNode().Find<Label>();
    const bool holds = label && _fitted && _fitted->Size == label->Box().Size() && _fitted->Width == Width
                       && _fitted->Height == Height && _fitted->Style == label->Style() && _fitted->Text == label->Text();
    if (!holds)
        Fit();
}

void CoverFitter::Fit()
{
    Box* box = Box::Of(MyNode());
    const Ref<Box> parent = box ? box->Parent() : nullptr;
    if (!parent || Aspect <= 0)
        return;
    const Vec2 room = parent->Size();
    // In a parent of 200 by 100, an Aspect of 1 gives 200 by 200, centred, so 50 stick out above
    // and below.
    box->SetPlace(
        {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, {std::max(room.X, room.Y * Aspect), std::max(room.Y, room.X / Aspect)}});
}

}
