#pragma once

#include "Engine/Ui/Button.h"

#include <string>
#include <unordered_map>

namespace Zelk::Engine {
struct Sprite;
}
namespace Zelk::Engine::Ui {
class Image;
class Label;
}

namespace Zelk::UI {

class ZelkUiBar;

/// At the top of a dialog's layout: finds its controls by their names. Only direct children, as they are at the first look.
class ZelkUiWindow : public Engine::Component {
public:
    std::string winName;

    Engine::Ui::Box& Rect() const;
    Engine::Ref<Engine::Ui::Box> Get(std::string_view child);    // unset when there is none; the first of a name
    void Show(std::string_view child, bool on);
    void Place(std::string_view child, float x, float y, float w = -1, float h = -1);    // y down; size unless negative

    // Unset when the control, or that part of it, is missing.
    Engine::Ref<Engine::Ui::Label> Text(std::string_view child);
    Engine::Ref<ZelkUiBar> Bar(std::string_view child);
    Engine::Ref<Engine::Ui::Button> Button(std::string_view child);
    Engine::Ref<Engine::Ui::Image> Image(std::string_view child);
    std::shared_ptr<Engine::Sprite> SpriteOf(std::string_view child);

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("winName", &ZelkUiWindow::winName);
    }

private:
    template <typename T>
    Engine::Ref<T> Find(std::string_view child);

    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, Engine::Ref<Engine::Ui::Box>, Hash, std::equal_to<>> _byName;
    bool _indexed = false;
};

/// On every control of a layout.
class ZelkUiControl : public Engine::Component {
public:
    std::string modelName;
    int32_t modelType = 0;    // 1 button, 2 text, 3 picture, 4 tab, 16 ground; others have no meaning of their own
    int32_t winId = 0;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("modelName", &ZelkUiControl::modelName);
        visit("modelType", &ZelkUiControl::modelType);
        visit("winId", &ZelkUiControl::winId);
    }
};

/// A button whose caption is a picture; the pictures follow its state.
class ZelkUiWordButton : public Engine::Component,
                         public Engine::Ui::EnterHandler,
                         public Engine::Ui::ExitHandler,
                         public Engine::Ui::DownHandler,
                         public Engine::Ui::UpHandler {
public:
    Engine::Ref<Engine::Ui::Image> word;
    std::shared_ptr<Engine::Sprite> up, down, high, gray;    // a missing one shows `up`

    void Wake() override;
    void Update() override;
    void PointerEntered(Engine::Ui::PointerEvent&) override { Turn(_over, true); }
    void PointerLeft(Engine::Ui::PointerEvent&) override;
    void PointerDown(Engine::Ui::PointerEvent&) override { Turn(_down, true); }
    void PointerUp(Engine::Ui::PointerEvent&) override { Turn(_down, false); }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("word", &ZelkUiWordButton::word);
        visit("up", &ZelkUiWordButton::up);
        visit("down", &ZelkUiWordButton::down);
        visit("high", &ZelkUiWordButton::high);
        visit("gray", &ZelkUiWordButton::gray);
    }

private:
    void Turn(bool& state, bool on);
    void Apply();

    Engine::Ref<Engine::Ui::Button> _b;
    bool _down = false, _over = false;
};

}
