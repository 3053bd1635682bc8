#pragma once

#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

#include <string_view>
#include <vector>

namespace Zelk::UI {

/// A small box that is as high as it needs to be: lines below one another, and a row of buttons.
///
///     ZelkW5Stack ask(ZelkW5Pieces::Solid(ZelkW5Ui::R("Soru", curtain, Middle, {}, {280, 100})));
///     const Ref<Label> text = ask.Paragraph("Metin", {.size = 15, .minSize = 10});
///     const Ref<InputField> name = ask.Field("Ad", T("W5.NAME"), {.limit = 14});
///     ask.AddButtons({{"Tamam", T("W5.OK"), ok, Kit::Primary}, {"Iptal", T("W5.CANCEL"), cancel}});
///     ask.Lay();    // and again when the text has changed
class ZelkW5Stack {
public:
    ZelkW5Stack() = default;
    explicit ZelkW5Stack(Ref<Box> box, float top = 10, float gap = 8, float side = 10);

    Ref<Label> Paragraph(std::string_view name, ZelkW5Pieces::TextLook look);    // a long one shrinks, down to its `minSize`
    Ref<InputField> Field(std::string_view name, std::string_view caption,
                          const FieldLook& look);          // without one: in the middle
    Ref<Box> Line(std::string_view name, float height);    // as wide as the box, for anything else
    void AddButtons(const std::vector<ZelkW5KitYapi::NewButton>& wanted);
    void Lay() const;    // a paragraph without a text takes no room; many buttons widen the box

    Ref<Box> Rect;
    std::vector<Ref<InputField>> Fields;
    std::vector<Ref<ZelkW5Button>> Buttons;

private:
    struct Entry {
        Ref<Box> Rect;
        Ref<Label> Text = {};
        float Size = 0, MinSize = 0;
    };
    void Fit(const Entry& paragraph) const;

    std::vector<Entry> _lines;
    float _width = 0, _top = 0, _gap = 0, _side = 0;
};

}
