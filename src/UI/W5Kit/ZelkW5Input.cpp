/*
 * Builds the kit's lines to type in and decides where the keyboard and Enter go. A numeric box
 * keeps no number of its own: the text of its field is the value, parsed on demand and written
 * back when it breaks a limit. While the player types, just the upper limit is enforced; both are
 * once editing ends or the range changes. The free functions below work on a bare field, so they
 * also serve those made by FramedField.
 */
#include "UI/W5Kit/ZelkW5Input.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

// Puts the component on the given box itself and builds the ground, text, hint and underline
// inside it. The limits matter to a numeric box alone, as a plain one gets no handlers that clamp.
Ref<ZelkW5Input> ZelkW5Input::Create(const Ref<Box>& r, std::string_view placeholder, bool numeric, int64_t min, int64_t max)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<ZelkW5Input> input = r->Add<ZelkW5Input>();
    input->_numeric = numeric;
    input->_min = min;
    input->_max = max;
    const Ref<Image> ground = ZelkW5Ui::Img(r, Color{0, 0, 0, 0.45f});
    // The mask and both labels lie in a padded area, so the ground is what takes presses over the
    // whole box.
    ground->PointerTarget = true;
    const Ref<Box> area = ZelkW5Ui::Stretch("Alan", r, 8, 2, 8, 2);
    area->Add<Engine::Ui::RectMask>();
    const Ref<Label> text = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", area), "", look.sizeBody, look.txt);
    const Ref<Label> hint = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Ipucu", area), placeholder, look.sizeBody, look.txt3);
    const Ref<Box> line = Box::Create("Cizgi", r, {{0, 0}, {1, 0}, {0.5f, 0}, {}, {0, 1}});
    input->_line = ZelkW5Ui::Img(line, look.goldLo);

    const Ref<InputField> field = input->field = r->Add<InputField>();
    field->SetTarget(ground);
    field->SetTextLabel(text);
    field->SetPlaceholder(hint);
    field->CaretColor = look.goldHi;
    field->SelectionColor = look.gold.WithAlpha(0.35f);
    field->Focused.Add([input] { input->_line->SetColor(ZelkW5Ui::Th().goldHi); });
    field->Left.Add([input] { input->_line->SetColor(ZelkW5Ui::Th().goldLo); });
    if (numeric) {
        field->Kind = InputField::Content::Integer;
        field->Changed.Add([input](const std::string&) { input->ClampHigh(); });
        field->EndEdit.Add([input](const std::string&) { input->Clamp(); });
    }
    return input;
}

const std::string& ZelkW5Input::Text() const { return field->Text(); }
void ZelkW5Input::SetText(std::string_view text) { field->SetText(text); }
int64_t ZelkW5Input::Number() const
{
    // Eighteen digits always fit into 64 bits, so a longer text that doesn't parse counts as too
    // large, not as nothing. Twenty nines give INT64_MAX, which Clamp then cuts to the upper
    // limit; an unparsable "-" gives the lower one.
    const bool isTooLong = Text().size() > 18 && !Text().starts_with('-');
    return Base::ParseLong(Text()).value_or(isTooLong ? INT64_MAX : _min);
}

void ZelkW5Input::SetRange(int64_t min, int64_t max)
{
    _min = min;
    _max = max;
    Clamp();
}

void ZelkW5Input::Write(int64_t number) { field->SetText(std::to_string(number), false); }

void ZelkW5Input::Clamp()
{
    // This rewrites the text even within the range. With limits 0 and 50, "007" becomes 7 and "80"
    // becomes 50. Should the limits cross, the lower one wins.
    if (_numeric)
        Write(std::max(_min, std::min(_max, Number())));
}

void ZelkW5Input::ClampHigh()
{
    // The lower limit has to wait until editing ends: with a minimum of 10, the "2" of a "25"
    // would turn into 10 at once.
    if (!_numeric || Number() <= _max)
        return;
    Write(_max);
    field->SetCaretPosition(int(Text().size()));
}

void OnEnter(const Ref<InputField>& field, std::function<void()> confirm)
{
    field->Submit.Add([field, confirm = std::move(confirm)](const std::string&) {
        // The frame is noted before confirm runs, since confirm may close the window that asked.
        ZelkW5Modal::EnterFrame = Engine::Time::Frame();
        if (ZelkMsgBallUi::TakesEnter())
            field->Activate();    // the player goes on in it
        else
            confirm();
    });
}

void KeepKeyboard(const Ref<InputField>& field)
{
    const Ref<ZelkW5Modal> above = ZelkW5Modal::Current;
    // A modal whose own input is this field doesn't cover it; any other open modal does.
    const bool isCovered = above && !(above->input && above->input->field == field);
    if (InputField::Current() || isCovered || Engine::Input::FingerPoints())
        return;
    if (!field->SelectsAllOnPress)
        field->SetCaretPosition(field->CaretPosition());    // else what was typed so far is selected
    field->Activate();
}

bool IsCovered(const Ref<Box>& curtain)
{
    const Ref<Engine::Ui::EventSystem> events = Engine::Ui::EventSystem::Current();
    const Vec2 middle = curtain->ToScreen(curtain->Area().Center(), curtain->CanvasCamera());
    const Ref<Node> front = events ? events->TopHit(middle).Node : nullptr;
    // One point, the middle, stands for the whole curtain. With no event system or nothing hit
    // there, it counts as covered.
    return !front || !front->IsBelow(curtain->MyNode());
}

Ref<InputField> FramedField(const Ref<Box>& rect, const FieldLook& look)
{
    using namespace ZelkW5Ui;
    const float size = look.size > 0 ? look.size : Th().sizeSecondary;
    Img(rect, Th().line.WithAlpha(0.8f));
    // One unit less on each side leaves the line colour showing as the frame.
    const Ref<Image> ground = Img(Stretch("Zemin", rect, 1, 1, 1, 1), Th().ink.WithAlpha(0.9f));
    ground->PointerTarget = true;
    const Ref<Box> area = Stretch("Alan", rect, look.inset.X, look.inset.Y, look.inset.X, look.inset.Y);
    area->Add<Engine::Ui::RectMask>();
    const Ref<Label> text =
        ZelkW5Pieces::Caption(Stretch("Metin", area), "", {.size = size, .color = Th().txt, .align = look.align});
    const Ref<Label> hint =
        ZelkW5Pieces::Caption(Stretch("Ipucu", area), "", {.size = size, .color = Th().txt2, .align = look.align, .cut = true});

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
    // Four states share one tint, so the field changes its look just when disabled.
    tints.Normal = tints.Highlighted = tints.Pressed = tints.Selected = Color{};
    tints.Disabled = Color{}.WithAlpha(0.55f);
    field->SetColors(tints);
    return field;
}

}
