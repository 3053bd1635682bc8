#pragma once

#include <functional>
#include <initializer_list>
#include <vector>

#include "Engine/Core/Node.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"

/// What the pieces of the HUD are put together from. Pictures let the pointer through.
namespace Zelk::UI::HudParts {

using ZelkW5Motion::Smooth;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

const ZelkW5HudKit& Kit();    // of the theme; an empty one when it has none

// Boxes.
Ref<Box> Inset(std::string_view name, const Ref<Box>& parent, float inset);                      // negative: reaches outside
Ref<Box> Pinned(std::string_view name, const Ref<Box>& parent, Vec2 at, Vec2 pos, Vec2 size);    // anchor and pivot at `at`
Ref<Box> Square(std::string_view name, const Ref<Box>& parent, float side, Vec2 pos = {},
                Vec2 anchor = Middle);    // centred there

// Pictures.
Ref<Image> Disc(const Ref<Box>& box, const Color& color);
Ref<Image> Hoop(const Ref<Box>& box, int holePercent, const Color& color);
Ref<Image> Icon(const Ref<Box>& box, std::shared_ptr<Sprite> sprite, const Color& color = {});    // keeps its aspect
void ShowSprite(Image& image, const std::shared_ptr<Sprite>& sprite);                             // nothing without one
Ref<Box> RoundMask(std::string_view name, const Ref<Box>& parent, float inset);                   // itself unseen
float PortraitGround(const Ref<Box>& ring);                          // returns the inset of what lies in the ring
void PortraitRim(const Ref<Box>& ring);                              // over that
Ref<Box> FlatPlate(const Ref<Box>& box);                             // a panel without a shadow; returns the box
Ref<Box> SolidPlate(const Ref<Box>& box);                            // with one, and nothing shines through
Ref<Box> FramedPanel(const Ref<Box>& box);                           // in the legacy look; it takes the pointer
Ref<Box> CooldownShade(const Ref<Box>& icon, const Color& color);    // covers it from below
void ShowCooldown(Box& shade, float share);
void ShowAsGroup(const Ref<Box>& box, bool shown);    // hidden, it stays active but takes no pointer
const std::shared_ptr<Sprite>& Pill();                // to be stretched
const std::shared_ptr<Sprite>& TrackerShade();        // fades out to the left
constexpr float TrackerShadeAlpha = 0.62f;
std::shared_ptr<Sprite> Painted(std::string name, int width, int height, const std::function<Color(int x, int y)>& pixel,
                                const Sprite::Edges& border = {});

// The pointer.
Ref<Image> Catch(const Ref<Box>& box);                                       // its picture, or an unseen one, takes the pointer
Ref<Box> Control(const Ref<ZelkUiWindow>& window, std::string_view name);    // unset when either is missing

// Questions. What is missing is not shown.
inline bool IsOn(const Ref<Box>& box) { return box && box->MyNode().ActiveSelf(); }
inline bool IsSeen(const Ref<Box>& box) { return box && box->MyNode().Active(); }
inline Ref<Box> BoxOf(const Ref<Engine::Component>& part) { return part ? Box::Of(part->MyNode()) : nullptr; }
const std::string& WrittenIn(const Ref<Label>& label);
std::vector<Ref<Box>> SeenOf(std::initializer_list<Ref<Box>> boxes);
Engine::Rect RectIn(const Box& box, const Box& space);    // what it covers there
bool AltHeld();

}
