#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>
#include <string_view>

namespace Zelk::UI {

/// One box for all the explanations below a root, beside the control that it explains.
class ZelkW5Tooltip : public Engine::Component {
public:
    static constexpr const char* BoxName = "W5Ipucu";
    static Ref<ZelkW5Tooltip> Create(const Ref<Box>& root);
    static Ref<ZelkW5Tooltip> Of(const Ref<Box>& root);    // made when it is first asked for

    /// An empty text changes nothing. `above`: also where there is room below, for a control with others beneath it.
    void Show(const Ref<Box>& at, std::string_view text, bool above = false);
    void Show(const Ref<Box>& at, const Markup& text, bool above = false);
    void Hide();
    std::string Shown() const;    // empty while it is hidden
    const Ref<Box>& Rect() const { return _box; }

private:
    void Open(const Box& at, bool above);
    void Place(const Box& at, const Vec2& size, bool above);

    Ref<Box> _root, _box;
    Ref<Label> _text;
};

/// Shows a tooltip while the pointer is over a control: that of its feature, `ZelkW5Tooltip::Of(Scaled)`, or the host's `Tip`.
class ZelkW5TipOn : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    static Ref<ZelkW5TipOn> Add(const Ref<Box>& on, const Ref<ZelkW5Tooltip>& tip, std::function<std::string()> text);
    static Ref<ZelkW5TipOn> AddRich(const Ref<Box>& on, const Ref<ZelkW5Tooltip>& tip, std::function<Markup()> text);

    Ref<ZelkW5Tooltip> tip;               // unset: the common one of the hosted windows
    std::function<std::string()> text;    // asked each time that the pointer comes
    std::function<Markup()> richText;     // in its place
    bool above = false;                   // see Show

    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void Disable() override;

private:
    Ref<ZelkW5Tooltip> Shower() const;

    bool _shows = false;    // else the common tooltip explains something else
};

}
