/*
 * Builds the scroll bars and pointer-catching boxes of the quest windows, measures a text before
 * it is shown, and finds links in a laid-out label by index or by id. Nothing is stored here: the
 * link helpers read the label's present layout, so their answers hold until its text changes.
 */
#include "UI/Quests/QuestParts.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Engine::Ui::TextLayout;

void QuestParts::CatchPointer(const Ref<Box>& box)
{
    const Ref<Image> image = box->Get<Image>();
    image->SetSprite(nullptr);
    image->SetColor({0, 0, 0, 0.01f});
    image->SetEnabled(true);
    image->PointerTarget = true;
}

Ref<ScrollBar> QuestParts::MakeBar(std::string_view name, const Ref<Box>& parent, const BarLook& look)
{
    // The anchors span the parent's full height and the negative height is taken off that: with
    // fromEnds 4, a parent 200 high gets a bar of 192.
    const Ref<Box> way = Box::Create(std::string(name), parent,
                                     {{1, 0}, {1, 1}, {1, 0.5f}, {-look.fromRight, 0}, {look.width, -2 * look.fromEnds}});
    ZelkW5Ui::Img(way, {0, 0, 0, 0.45f})->PointerTarget = true;
    const Ref<Image> handle = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Tutamak", ZelkW5Ui::Stretch("Alan", way, 1, 1, 1, 1)), Color());
    handle->PointerTarget = true;
    const Ref<ScrollBar> bar = way->Add<ScrollBar>();
    bar->SetTarget(handle);
    bar->SetHandle(&handle->Box());
    bar->SetDirection(ScrollBar::Direction::BottomToTop);
    bar->SetColors({.Normal = look.normal, .Highlighted = look.lit, .Pressed = look.lit, .Selected = look.normal});
    return bar;
}

float QuestParts::HeightOf(const Markup& text, const Label& like, float width)
{
    // A copy, so forcing the wrap leaves the label itself as it was.
    Engine::Ui::TextStyle style = like.Style();
    style.Wrap = true;
    TextLayout layout;
    layout.Set(text.Source(), true, style, {width, TextLayout::Endless});
    return layout.Wanted.Y + style.Margins.Top + style.Margins.Bottom;
}

std::optional<int32_t> QuestParts::LinkNumber(const Label& label, int32_t link, char letter)
{
    if (link < 0 || link >= std::ssize(label.Layout().Links))
        return std::nullopt;
    const std::string& id = label.Layout().Links[size_t(link)].Id;
    // "q12" is read from its second character and gives 12. An id of nothing but the letter yields
    // npos, which min turns into an empty rest where substr would throw.
    return Base::ParseInt(std::string_view(id).substr(std::min(id.size(), id.find_first_not_of(letter))));
}

std::optional<Vec2> QuestParts::LinkPoint(const Label& label, std::string_view id, float share)
{
    if (!label.MyNode().Active())
        return std::nullopt;
    for (const TextLayout::Link& link : label.Layout().Links)
        if (link.Id == id && link.First < link.End && link.End <= std::ssize(label.Layout().Characters)) {
            // With share 0.5 a link over characters 10 to 19 gives character 15. The share has to
            // stay below 1 for the point to lie in the link.
            const Engine::Rect character = label.BoxOf(link.First + int(float(link.End - link.First) * share));
            return label.Box().ToScreen(character.Center(), label.Box().CanvasCamera());
        }
    return std::nullopt;
}

}
