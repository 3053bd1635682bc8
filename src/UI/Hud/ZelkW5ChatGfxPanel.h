#pragma once

#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The emoticons to choose from. A click writes one into the field that the panel was opened for.
class ZelkW5ChatGfxPanel : public Engine::Component {
public:
    using Row = ZelkChatGfx::Row;

    static constexpr float IconSize = 24, Gap = 8, KitScale = 1.35f;

    struct Placed {
        const Row* Emoticon;
        Vec2 At;    // from the upper left corner of the window
    };
    using Pages = std::vector<std::vector<Placed>>;
    static Pages LayOut(const std::vector<Row>& rows, const Engine::Rect& area);    // y of the area: of its upper edge, downwards

    static inline Ref<ZelkW5ChatGfxPanel> Instance;
    static Ref<ZelkW5ChatGfxPanel> Get(const Ref<Box>& root);    // built there the first time; unset without emoticons

    /// `topLeft` is that of the panel as large as its layout says, y down; scaled up, it grows upwards.
    void ShowFor(const Ref<InputField>& edit, const Ref<Box>& opener, Vec2 topLeft, bool toggle);
    void Hide();
    bool Open() const;
    Ref<Box> Rect() const;

    int32_t Page = 0;
    int32_t PageCount() const { return int32_t(_pages.size()); }
    void ShowPage(int32_t page);
    void PrevPage();
    void NextPage();

    void Hover(const Row* row, const Ref<Box>& icon);    // null: none
    void ShowTip(const Ref<Box>& icon, std::string_view text);
    void Pick(const Row* row);
    std::string HoverTip;

    // For tests.
    bool KitDressed = false;
    bool TipShown() const;
    Engine::Rect TipRect() const;    // y down
    Ref<Box> IconAt(size_t i) const { return i < _icons.size() ? _icons[i] : nullptr; }
    void TestHover(size_t i);
    void TestPick(size_t i);

    void Update() override;

private:
    void Build();
    void BuildPageControl(const char* caption, uint32_t text, const char* arrow, float degrees, std::function<void()> turn);
    void BuildMarks();
    void DressKit();

    Ref<ZelkUiWindow> _window;
    Ref<Box> _selection, _tip, _opener;
    Ref<Label> _tipText;
    Ref<InputField> _edit;
    Pages _pages;
    std::vector<Ref<Box>> _icons;
};

}
