/*
 * Builds one page that exercises the drawing of images, from their kinds, fills and colours to
 * masks, sorting order and a label in the world. Frame and Disc paint the sprites in code, At
 * places boxes from the upper left corner, and Shown puts an image on a box. Build lays the
 * sections out as rows on a single canvas of 960 by 540, so their positions are fixed numbers that
 * must not run into each other.
 */
#include "Gallery/Page.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"

#include <cmath>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

/// A framed panel with four different corners, so that a turned or mirrored part shows.
std::shared_ptr<Sprite> Frame()
{
    Picture picture(32, 32);
    for (int y = 0; y < 32; y++)
        for (int x = 0; x < 32; x++) {
            // The distance to the nearest side, 0 at the rim. At x = 2, y = 10 it is min(2, 10,
            // 29, 21) = 2, which falls in the gold band of 1 and 2.
            const int edge = std::min({x, y, 31 - x, 31 - y});
            Pixel pixel = edge == 0   ? Pixel{20, 14, 8, 255}
                          : edge < 3  ? Pixel{201, 162, 74, 255}
                          : edge == 3 ? Pixel{90, 66, 28, 255}
                                      : Pixel{44, 36, 30, 255};
            const bool left = x < 8, low = y < 8, right = x > 23, high = y > 23;
            // A corner block is 8 pixels wide and the border takes 4 of them, which leaves a
            // coloured square of 4 by 4 in each corner.
            if (edge >= 4 && (left || right) && (low || high))
                pixel = left  ? low ? Pixel{180, 40, 40, 255} : Pixel{40, 150, 60, 255}
                         : low ? Pixel{50, 90, 200, 255}
                              : Pixel{220, 210, 60, 255};
            picture.At(x, y) = pixel;
        }
    // The borders of 8 match the corner blocks above. If the two differed, slicing would cut
    // through the coloured squares and stretch them.
    return Sprite::Of(std::make_shared<Texture>(std::move(picture)), {0, 0, 32, 32}, {0.5f, 0.5f}, 100, {8, 8, 8, 8});
}

std::shared_ptr<Sprite> Disc(int size)
{
    Picture picture(size, size);
    const float middle = float(size - 1) / 2;
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++) {
            // Gives the disc a soft rim one pixel wide. With size 64 the middle is 31.5: the pixel
            // at 0, 31 lies about 31.5 away and gets 32 - 31.5 = 0.5 alpha, while the corners come
            // out negative and are clamped to 0.
            const float inside = float(size) / 2 - std::hypot(float(x) - middle, float(y) - middle);
            picture.At(x, y) = Pixel::Of({1, 1, 1, std::clamp(inside, 0.0f, 1.0f)});
        }
    return Sprite::Of(std::make_shared<Texture>(std::move(picture)));
}

Ref<Box> At(Ref<Box> parent, float x, float y, float width, float height)
{
    // Anchors and pivot are the parent's and the box's upper left corner, and y is negated, so
    // callers count downwards. A box can still lie partly outside its parent, which the mask rows
    // rely on.
    return Box::Create("Box", parent, {{0, 1}, {0, 1}, {0, 1}, {x, -y}, {width, height}});
}

Ref<Image> Shown(Ref<Box> box, const std::shared_ptr<Sprite>& sprite, ImageKind kind, const Color& color = {})
{
    const auto image = box->Add<Image>();
    image->SetSprite(sprite);
    image->SetKind(kind);
    image->SetColor(color);
    return image;
}

void Caption(Ref<Box> parent, float x, float y, const char* text)
{
    const auto label = At(parent, x, y, 600, 20)->Add<Label>();
    label->SetText(text);
    label->SetFontSize(14);
}

/// Its own mesh: a star.
constexpr Color Inner{1, 0.8f, 0.3f, 1}, Tip{1, 0.3f, 0.1f, 1};
class Star : public Graphic {
protected:
    void Draw(Quads& quads) override
    {
        // Even corners are the tips at radius 44, odd ones the notches at 18, each 36 degrees on
        // from the last. Corner 0 points straight along y, at (0, 44).
        const auto corner = [](int i) {
            const float angle = float(i) * float(M_PI) / 5, radius = i % 2 ? 18.0f : 44.0f;
            return Vertex{{std::sin(angle) * radius, std::cos(angle) * radius, 0}, i % 2 ? Inner : Tip, {}, {}};
        };
        // Ten triangles share the pale middle. The last one uses corner 10, which is a full turn
        // and even, so it meets corner 0 and closes the star.
        for (int i = 0; i < 10; i++)
            quads.AddTriangle({{}, {1, 1, 0.8f, 1}, {}, {}}, corner(i), corner(i + 1));
    }
};

void Kinds(Ref<Box> root)
{
    const auto frame = Frame();
    Caption(root, 20, 4, "Kinds: simple, aspect, sliced, scale 2, open, tiled");
    Shown(At(root, 20, 30, 120, 60), frame, ImageKind::Simple);
    // The frame is square and the box twice as wide as it is high, so keeping the aspect differs
    // visibly from the stretched image beside it.
    Shown(At(root, 150, 30, 120, 60), frame, ImageKind::Simple)->SetKeepsAspect(true);
    Shown(At(root, 280, 30, 120, 60), frame, ImageKind::Sliced);
    Shown(At(root, 410, 30, 120, 60), frame, ImageKind::Sliced)->SetPixelsPerUnit(2);
    Shown(At(root, 540, 30, 120, 60), frame, ImageKind::Sliced)->SetFillsCenter(false);
    Shown(At(root, 670, 30, 120, 60), frame, ImageKind::Tiled);
    // Two borders of 8 pixels make 16, against a width of 12.
    Shown(At(root, 800, 30, 12, 60), frame, ImageKind::Sliced);    // less room than its borders take

    Caption(root, 20, 104, "Fills: four sides, around from the top both ways, from the left");
    // Puts a dark copy beneath the filled one, so the part left out by the filling stays visible
    // as its outline.
    const auto fill = [&](float x, Image::Filling filling) {
        Shown(At(root, x, 130, 70, 70), frame, ImageKind::Simple, {0.35f, 0.35f, 0.35f, 1});
        Shown(At(root, x, 130, 70, 70), frame, ImageKind::Simple)->SetFill(filling);
    };
    for (int side = 0; side < 4; side++)
        fill(20 + float(side) * 80, {Image::Side(side), false, true, 0.65f});
    // The first four start at the top and alternate in direction, at 0.3, 0.3, 0.8 and 0.8; the
    // fifth starts at the left with 0.8.
    for (int i = 0; i < 5; i++)
        fill(360 + float(i) * 80, {i < 4 ? Image::Side::Top : Image::Side::Left, true, i % 2 == 0, i < 2 ? 0.3f : 0.8f});
}

void Colors(Ref<Box> root)
{
    Caption(root, 20, 214, "Colour, tint above 1, render alpha, group, outline, own mesh");
    const auto frame = Frame();
    Shown(At(root, 20, 240, 70, 70), frame, ImageKind::Sliced, {0.4f, 0.8f, 1, 1});
    Shown(At(root, 100, 240, 70, 70), frame, ImageKind::Sliced)->SetTint({1.4f, 1.3f, 1.1f, 1});
    Shown(At(root, 180, 240, 70, 70), frame, ImageKind::Sliced)->SetRenderAlpha(0.5f);
    const auto group = At(root, 260, 240, 150, 70);
    // The alpha is set once on the parent box and shows on both frames inside it, which have no
    // alpha of their own.
    group->Add<Group>()->SetAlpha(0.4f);
    Shown(At(group, 0, 0, 70, 70), frame, ImageKind::Sliced);
    Shown(At(group, 80, 0, 70, 70), frame, ImageKind::Sliced);
    const auto outlined = Shown(At(root, 430, 245, 60, 60), Disc(64), ImageKind::Simple, {0.8f, 0.3f, 0.2f, 1});
    outlined->Box().Add<Outline>()->SetColor({1, 1, 0.5f, 1});
    outlined->Box().Find<Outline>()->SetDistance({3, 3});
    At(root, 510, 230, 90, 90)->Add<Star>();
    const auto raw = At(root, 620, 240, 70, 70)->Add<RawImage>();
    raw->SetTexture(frame->Texture);
    // Starting at 1 with a width of -1, the horizontal coordinate runs from 1 to 0 and mirrors the
    // picture. The coloured corners swap sides, which shows it.
    raw->SetUv({1, 0, -1, 1});
}

// Fills a box with content that leaves it on purpose, so that a mask on the parent has something
// to cut.
void Stripes(Ref<Box> parent, float width, float height)
{
    for (int i = 0; i < 8; i++) {
        const auto stripe = At(parent, float(i) * width / 8, 0, width / 8, height)->Add<Image>();
        stripe->SetColor(i % 2 ? Color::Of(201, 162, 74) : Color::Of(70, 90, 140));
    }
    // Centred on the middle of the lower edge and turned by 45 degrees, the square of 50 has a
    // diagonal of about 71, so half of it hangs some 35 below the box.
    const auto diamond = Box::Create("Diamond", parent, {{0.5f, 0}, {0.5f, 0}, {0.5f, 0.5f}, {0, 0}, {50, 50}});
    diamond->Add<Image>()->SetColor({0.9f, 0.2f, 0.2f, 1});
    diamond->Turn(45);
    // The label starts at 4 and is 40 wider than the box, so it reaches 44 beyond the right edge.
    // Without wrapping the text stays on one line and runs on to that edge.
    const auto label = At(parent, 4, height / 2 - 10, width + 40, 24)->Add<Label>();
    label->SetText("Kesilen yazı maskenin dışında");
    label->SetFontSize(18);
    label->SetWrap(false);
}

void Masks(Ref<Box> root)
{
    Caption(root, 20, 330, "Masks: hard, soft, by shape, shape in a shape, with insets");
    const auto hard = At(root, 20, 356, 130, 100);
    hard->Add<RectMask>();
    Stripes(hard, 130, 100);
    const auto soft = At(root, 170, 356, 130, 100);
    soft->Add<RectMask>()->SetSoftness({20, 30});
    Stripes(soft, 130, 100);
    const auto disc = Disc(128);
    const auto round = At(root, 320, 356, 100, 100);
    Shown(round, disc, ImageKind::Simple, {0.2f, 0.2f, 0.2f, 1});
    // Takes its shape from the disc on the same box, so the image has to be there too. The stripes
    // are children and are cut to the circle.
    round->Add<ShapeMask>();
    Stripes(round, 100, 100);
    const auto outer = At(root, 440, 356, 100, 100);
    Shown(outer, disc, ImageKind::Simple);
    outer->Add<ShapeMask>()->SetShowsGraphic(false);
    // Shifted by 40 in a disc of 100, so the inner disc is itself cut by the outer one, and its
    // stripes show only where both discs overlap.
    const auto inner = At(outer, 40, 0, 100, 100);
    Shown(inner, disc, ImageKind::Simple, {0.3f, 0.6f, 0.3f, 1});
    inner->Add<ShapeMask>();
    Stripes(inner, 100, 100);
    const auto bar = At(root, 560, 390, 200, 24);
    bar->Add<RectMask>()->SetInsets({0, 0, 70, 0});
    Shown(At(bar, 0, 0, 200, 24), Frame(), ImageKind::Sliced, {1, 0.5f, 0.5f, 1});
}

void Order(Ref<Box> root)
{
    Caption(root, 20, 470, "Order: below, above by a canvas of its own, inside a mask");
    const auto frame = Frame();
    const auto mask = At(root, 20, 496, 200, 36);
    mask->Add<RectMask>();
    // Reaches from -10 to 50 in a mask 36 high, so it stands out by 10 at the top and 14 at the
    // bottom, and shows whether a canvas of its own is still cut.
    const auto above = At(mask, 60, -10, 60, 60);
    above->Add<Canvas>()->SetSortingOrder(5);
    Shown(At(above, 0, 0, 60, 60), frame, ImageKind::Sliced, {1, 0.6f, 0.6f, 1});
    // Added last and overlapping the other frame between x = 60 and 120. By order of creation it
    // would lie on top, so the sorting order of 5 is what puts the other one above it.
    Shown(At(mask, 20, 6, 120, 60), frame, ImageKind::Sliced);
}

// Stands outside the canvas: the plate is a label in the world, seen by a camera 10 units in front
// of it. The camera also clears the background that the canvas is laid over.
void World()
{
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->ClearMode = Camera::Clear::Color;
    camera->Background = Color::Of(58, 62, 58);
    camera->MyNode().SetPosition({0, 0, -10});
    const auto plate = Node::Create("Plate")->Add<WorldLabel>();
    plate->SetText(Markup("<size=80%><color=#7FD4FF>[Ejderhalar]</color></size>\nAslan Yürek"));
    plate->SetOutline(0.22f, {0, 0, 0, 0.9f});
    plate->SetDilate(0.12f);
    plate->MyNode().SetPosition({6.6f, -3.4f, 0});
    plate->MyNode().SetScale(0.5f);
}

void Build()
{
    World();
    const auto canvas = Canvas::Create("Canvas");
    canvas->SetReferenceSize({960, 540});
    Kinds(&canvas->Box());
    Colors(&canvas->Box());
    Masks(&canvas->Box());
    Order(&canvas->Box());
}

const Gallery::Page page("ui-images", &Build);

}
