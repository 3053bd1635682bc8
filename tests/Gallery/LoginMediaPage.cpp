/*
 * Shows the login screens' moving characters, video overlays and still backgrounds without the
 * login logic around them. The first two pages lay a canvas with a full-size background through
 * Begin and then put raw images on it, whose pictures come from a character or overlay component.
 * The third only collects background textures and hands them to the stage to show.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Login/ZelkW5Overlay.h"
#include "UI/W5Kit/ZelkW5Time.h"

using namespace Zelk::UI;
using Zelk::Engine::Ui::RawImage;

namespace {

// Anchors and pivot are both at the middle of the canvas's lower edge, so `at` counts from there:
// x 0 is centred and y 0 stands on the edge.
Ref<RawImage> Screen(const Ref<Canvas>& canvas, Vec2 size, Vec2 at)
{
    const Ref<RawImage> image =
        Box::Create("Video", &canvas->Box(), {{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, at, size})->Add<RawImage>();
    // Off until there is something to show; the classes page switches it on itself.
    image->SetEnabled(false);
    return image;
}

// Shown at half the video's size: 3840 by 2160 becomes 1920 by 1080, which just fills the canvas's
// reference size. The component still gets the full width and height.
void Overlay(const Ref<Canvas>& canvas, const char* intro, const char* loop, Vec2 size, Vec2 at)
{
    const Ref<RawImage> image = Screen(canvas, size * 0.5f, at);
    const auto overlay = image->MyNode().Add<ZelkW5Overlay>();
    overlay->target = image;
    overlay->intro = intro;
    overlay->loop = loop;
    overlay->width = int(size.X);
    overlay->height = int(size.Y);
    // Comes last, since the target, names and size have to be set before playing starts.
    overlay->Play();
}

Ref<Canvas> Begin(const char* background)
{
    ZelkW5Time::Capture = true;    // videos keep step with the frames
    const Ref<Canvas> canvas = Canvas::Create("Canvas");
    canvas->SetReferenceSize({1920, 1080});
    const Ref<Box> all = Box::Create("Background", &canvas->Box());
    all->SetAnchors({0, 0}, {1, 1});
    all->Stretch();
    all->Add<RawImage>()->SetTexture(ZelkW5Media::Background(background));
    return canvas;
}

const Gallery::Page pages[] = {
    {"login-classes",
     [] {
         const Ref<Canvas> canvas = Begin("secim");
         float x = -740;
         // Five places, 370 apart from -740 to 740, so the third stands in the middle. The images
         // are 600 wide and therefore overlap their neighbours.
         for (const int profession : {9, 12, 2, 5, 0}) {
             const Ref<RawImage> image = Screen(canvas, {600, 800}, {});
             image->SetEnabled(true);
             const Ref<Box> place = Box::Create("Place", &canvas->Box(), {{0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {x, 0}, {10, 10}});
             image->MyNode().SetParent(&place->MyNode());
             const auto character = image->MyNode().Add<ZelkW5Character>();
             character->target = image;
             character->Show(profession);
             x += 370;
         }
     },
     30},
    {"login-overlays",
     [] {
         const Ref<Canvas> canvas = Begin("anamenu");
         Overlay(canvas, "", "kivilcim", {3840, 2160}, {});
         Overlay(canvas, "marka_giris", "marka_bekleme", {1100, 1056}, {-400, 300});
         Overlay(canvas, "baslik_yeni_karakter", "", {1400, 220}, {400, 500});
     },
     22},
    {"login-backgrounds",
     [] {
         std::vector<std::shared_ptr<Zelk::Engine::Texture>> all = {ZelkW5Media::Background("anamenu"),
                                                                    ZelkW5Media::Background("secim")};
         // These follow the two fixed backgrounds, in the order of their list.
         for (const char* name : ZelkW5Media::CreateBackgrounds)
             all.push_back(ZelkW5Media::Background(name));
         Gallery::Show(all, 3);
     }},
};

}
