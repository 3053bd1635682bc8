#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <functional>
#include <optional>
#include <string_view>

namespace Zelk::UI {

/// A framed item that can be marked: where the wheel of fortune stands, what a chest holds.
class ZelkW5F2ItemCell {
public:
    /// In the middle of an area that is counted from the upper left corner of the parent.
    static ZelkW5F2ItemCell Create(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h);

    Ref<Box> Frame;
    Ref<Image> Icon;
    int32_t ItemId = 0;
    void Set(int32_t itemId);    // below 1: none
    bool HasIcon() const;
    void Tip(bool on) const;    // the pointer does that by itself
    static inline int32_t TipsShown = 0;

    void SetMark(bool on, const std::optional<Color>& color = {});    // none: the last one
    bool Marked() const;
    Color MarkColor() const;

private:
    struct Hovered {    // shared with the handler of the pointer, since cells are copied
        Ref<Box> Frame;
        int32_t ItemId = 0;
        bool TipOpen = false;
        void Tip(bool on);
    };
    std::shared_ptr<Hovered> _hovered;
    Ref<Box> _mark;
    std::array<Ref<Image>, 4> _strips;    // top, bottom, left, right
};

/// Tells whether the pointer is over its node.
class ZelkW5F2Hover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    std::function<void(bool)> On;
    void PointerEntered(PointerEvent&) override { Tell(true); }
    void PointerLeft(PointerEvent&) override { Tell(false); }
    void Disable() override { Tell(false); }

private:
    void Tell(bool over) const
    {
        if (On)
            On(over);
    }
};

namespace ZelkW5F2Kit {

/// A dimmed layer over a window, inactive at first, on which the window shows a page that must be answered.
Ref<Box> ModalLayer(const Ref<Box>& root);

bool BoxText(int32_t code, std::string_view data = {});    // tells what a chest's answer says; false when it says nothing

}

}
