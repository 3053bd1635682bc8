#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <vector>

/// What the legacy windows of friends and family are made of.
namespace Zelk::UI::RosterPanel {

constexpr Vec2 Centre{0.5f, 0.5f}, TopLeft{0, 1}, TopRight{1, 1}, BottomLeft{0, 0}, BottomRight{1, 0}, BottomCentre{0.5f, 0};
constexpr Color White{1, 1, 1, 1}, Faint{0.6f, 0.6f, 0.6f, 1};

Ref<Label> Line(const Ref<Box>& box, std::string_view text, float size, const Color& color, Align align);    // never wraps
Ref<InputField> Field(const Ref<Box>& box, std::string_view hint, int limit, Align align);
void MarkTab(const Ref<Button>& tab, bool chosen);
std::string ClassName(uint8_t profession);    // empty for an unknown one

struct Row {
    uint32_t Id = 0;    // 0: it can't be selected
    Markup Text;
};

/// A scrolling list of rows, which are kept for the next time.
class List {
public:
    void Build(const Ref<Box>& view, std::function<void(uint32_t id)> clicked);
    void Show(const std::vector<Row>& rows, uint32_t selected);

private:
    struct View {
        Ref<Image> Ground;
        Ref<Label> Text;
        uint32_t Id = 0;
    };

    void AddView();

    Ref<Box> _content;
    std::vector<View> _views;
    std::function<void(uint32_t)> _clicked;
};

}
