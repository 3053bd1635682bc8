#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::UI {

/// On a text with links: knows which one the pointer is over, and shows the hand there.
class ZelkLinkHover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    using Filter = std::function<bool(const std::string& id)>;
    static Ref<ZelkLinkHover> Attach(const Ref<Label>& text, Filter accept = {});
    static Ref<ZelkLinkHover> AttachWhole(const Ref<Label>& text, std::function<bool()> active = {});    // all of it is one link

    static bool AnyLinkAt(Vec2 screen);    // a click there is none into the world
    static bool OverText(const Ref<Label>& text, Vec2 screen);

    Ref<Label> text;
    Filter accept;
    bool whole = false;
    std::function<bool()> active;    // whether a whole text is a link now

    std::optional<std::string> HoverId;    // empty for a whole text
    std::optional<std::string> IdAt(Vec2 screen) const;
    static inline std::optional<Vec2> PointerOverride;    // for tests

    void Enable() override;
    void Update() override;
    void Disable() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;

private:
    static inline std::vector<Ref<ZelkLinkHover>> _all;    // active ones
    bool _inside = false;
};

}
