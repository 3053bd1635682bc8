#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <string_view>

namespace Zelk::UI {

/// A button in the style of the interface: gold, plain, or round with a picture.
class ZelkW5Button : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    enum class Kind : int32_t { Primary, Ghost, Round };

    /// In the upper left corner of its parent. It grows with its text.
    static Ref<ZelkW5Button> Create(const Ref<Box>& parent, std::string_view name, std::string_view text, ZelkW5Button::Kind kind,
                                    std::function<void()> onClick = {}, float minW = 96, float h = 28);
    /// A button that stands already, also a legacy one: what it was drawn with disappears.
    static Ref<ZelkW5Button> Style(const Ref<Button>& b, std::string_view text, ZelkW5Button::Kind kind, float minW = 96,
                                   float h = 28, std::shared_ptr<Sprite> icon = {});

    Ref<Button> button;
    Ref<Label> label;    // not of round ones
    Ref<Image> glow;     // likewise
    ZelkW5Button::Kind kind = Kind::Ghost;
    bool dimWhenDisabled = true;

    Ref<Box> Rect() const;

    void Update() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;

private:
    void Frame(const Ref<Image>& image, std::string_view text, float minW, float h);
    void Disc(const Ref<Image>& image, std::shared_ptr<Sprite> icon);

    float _g = 0;    // alpha of the glow
    bool _over = false;
};

/// Remembers how wide a button was designed, for who fits it to ever new texts.
class ZelkW5ButtonWidth : public Engine::Component {
public:
    float baseWidth = 0;
};

/// Tells the hooks of the kit when the pointer comes to any control, and when it leaves.
class ZelkW5HoverRelay : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
};

}
