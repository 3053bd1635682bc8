#pragma once

#include <array>
#include <optional>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkW5UiHox;

/// What the player's character carries, near the middle of the screen. A right click puts it down.
class ZelkW5CarryIcon : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    static constexpr float Size = 48, IconSize = 40;

    static inline Ref<ZelkW5CarryIcon> Instance;
    static Ref<ZelkW5CarryIcon> Build(ZelkW5Windows& host);
    void Tick();
    void RightClick();

    Ref<Box> Rect() const;
    bool Shown() const { return ShownItem >= 0; }
    int32_t ShownItem = -1;
    Ref<ZelkW5UiHox> Effect;
    int32_t PutDowns = 0;
    std::string LastWhy;
    void TestShow(int32_t itemId) { _testItem = itemId; }    // -1 ends it

    void PointerClicked(PointerEvent& e) override;
    void Destroyed() override;

private:
    void Show(int32_t item);

    Ref<Image> _icon;
    std::array<Ref<Image>, 4> _edges;    // in place of an effect that is missing
    int32_t _testItem = -1;
};

/// The item or action that hangs on the pointer, in place of the system's pointer.
class ZelkW5CursorIcon : public Engine::Component {
public:
    static constexpr float IconSize = 37;

    static inline Ref<ZelkW5CursorIcon> Instance;
    static inline std::optional<Vec2> PointerOverride;    // for tests
    static Ref<ZelkW5CursorIcon> Build(ZelkW5Windows& host);
    static bool WorldTap(ZelkGameClient& client, Vec2 screen);    // whether what hangs there has taken the tap
    void Tick();

    Ref<Box> Rect() const;
    bool Shown() const;
    std::shared_ptr<Engine::Sprite> Sprite() const;

    void Destroyed() override;

private:
    void HideSystemPointer(bool hide);

    Ref<Image> _icon;
    Ref<Box> _scaled;
    bool _hidPointer = false;
    bool _wasInWorld = false, _isAtWindows = false;
};

}
