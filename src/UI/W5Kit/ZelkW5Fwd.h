/*
 * Declares types that headers of the interface only name, and brings common engine names into
 * Zelk::UI. Code that uses members of such a type has to include the header that defines it. The
 * places further down have Y growing upwards, so TopLeft is 0, 1 and BottomRight is 1, 0.
 */
#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <cstdint>

// What headers of the interface name without seeing it.

namespace Zelk::Engine {
class Component;
class Camera;
class Material;
class Node;
class Object;
class Template;
class Texture;
// Keep struct or class as in the definition: some compilers make the keyword part of the linked
// names.
struct Sprite;
}

namespace Zelk::Engine::Ui {
class Box;
class Button;
class Canvas;
class Font;
class Graphic;
class Group;
class Image;
class InputField;
class Label;
class Markup;
class RawImage;
class ScrollBar;
class ScrollView;
class Selectable;
struct PointerEvent;
// An enum can be declared ahead only with its underlying type, which has to match the definition
// or the build fails.
enum class Align : uint8_t;
}

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::UI {

using Game::ZelkGameClient;

using Engine::Color;
using Engine::Node;
using Engine::Ref;
using Engine::Sprite;
using Engine::Vec2;
using Engine::Vec3;
using Engine::Ui::Align;
using Engine::Ui::Box;
using Engine::Ui::Button;
using Engine::Ui::Canvas;
using Engine::Ui::Graphic;
using Engine::Ui::Group;
using Engine::Ui::Image;
using Engine::Ui::InputField;
using Engine::Ui::Label;
using Engine::Ui::Markup;
using Engine::Ui::PointerEvent;
using Engine::Ui::ScrollBar;
using Engine::Ui::Selectable;

// Places in a box, for anchors and pivots; and the colour of what only takes the pointer.
constexpr Vec2 TopLeft{0, 1}, TopCenter{0.5f, 1}, TopRight{1, 1}, MiddleLeft{0, 0.5f}, Middle{0.5f, 0.5f}, MiddleRight{1, 0.5f},
    BottomLeft{0, 0}, BottomCenter{0.5f, 0}, BottomRight{1, 0};
constexpr Color Unseen{0, 0, 0, 0};

class ZelkGameUi;
class ZelkBagUi;
class ZelkMainHud;
class ZelkUiWindow;

class ZelkW5Bar;
class ZelkW5Button;
class ZelkW5Input;
class ZelkW5List;
class ZelkW5Modal;
class ZelkW5Popup;
class ZelkW5Slot;
class ZelkW5SlotGrid;
class ZelkW5TabBar;
class ZelkW5Tooltip;
class ZelkW5Window;
class ZelkW5Windows;
struct ZelkW5HudKit;
struct ZelkW5Kit;
struct ZelkW5Theme;
struct ZelkW5WinKit;

}
