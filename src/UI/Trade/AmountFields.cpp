#include "UI/Trade/AmountFields.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;

Ref<InputField> FramedField(const Ref<Box>& rect, const FieldLook& look)
{
    using namespace ZelkW5Ui;
    Img(rect, Th().line.WithAlpha(0.8f));
    const Ref<Image> ground = Img(Stretch("Zemin", rect, 1, 1, 1, 1), Th().ink.WithAlpha(0.9f));
    ground->PointerTarget = true;
    const Ref<Box> area = Stretch("Alan", rect, look.inset.X, look.inset.Y, look.inset.X, look.inset.Y);
    area->Add<Engine::Ui::RectMask>();
    const Ref<Label> text = Caption(Stretch("Metin", area), "", {.size = look.size, .color = Th().txt, .align = look.align});
    const Ref<Label> hint =
        Caption(Stretch("Ipucu", area), "", {.size = look.size, .color = Th().txt2, .align = look.align, .cut = true});

    const Ref<InputField> field = rect->Add<InputField>();
    field->SetTarget(ground);
    field->SetTextLabel(text);
    field->SetPlaceholder(hint);
    field->Kind = look.content;
    field->CharacterLimit = look.limit;
    field->CaretColor = Th().goldHi;
    field->CaretWidth = 2;
    field->SelectionColor = Th().goldHi.WithAlpha(0.35f);
    Selectable::Tints tints;
    tints.Normal = tints.Highlighted = tints.Pressed = tints.Selected = Color{};
    tints.Disabled = Color{}.WithAlpha(0.55f);
    field->SetColors(tints);
    return field;
}

void AmountFields::Build(const Ref<Box>& parent, const std::array<Line, 4>& lines, FieldLook look,
                         const std::function<void()>& typed)
{
    look.align = Align::MidlineRight;
    look.content = InputField::Content::Integer;
    for (size_t i = 0; i < size(); i++) {
        look.limit = lines[i].Digits;
        at(i) = FramedField(ZelkW5Pieces::Area(parent, lines[i].Name, lines[i].At), look);
        at(i)->Changed.Add([typed](const std::string&) { typed(); });
    }
}

int64_t AmountFields::Number(size_t field) const
{
    return std::clamp<int64_t>(Base::ParseLong(at(field)->Text()).value_or(0), 0, INT32_MAX);
}

int64_t AmountFields::Money() const { return Number(Gold) * 10000 + Number(Silver) * 100 + Number(Copper); }
std::string AmountFields::Coins() const { return at(Gold)->Text() + "/" + at(Silver)->Text() + "/" + at(Copper)->Text(); }

void AmountFields::Write(const std::array<std::string, 4>& texts) const
{
    for (size_t i = 0; i < size(); i++)
        at(i)->SetText(texts[i], /*tell*/ false);
}

void AmountFields::Put(size_t field, int64_t value) const
{
    if (const std::string text = std::to_string(value); !at(field)->Text().empty() && at(field)->Text() != text)
        at(field)->SetText(text, /*tell*/ false);
}

void AmountFields::Limit(int64_t mostGold, int64_t mostPoints) const
{
    const int64_t most[] = {mostGold, 99, 99, mostPoints};
    for (size_t i = 0; i < size(); i++)
        Put(i, std::min(Number(i), most[i]));
}

}
