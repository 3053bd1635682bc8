/*
 * Reads back the quads that the canvases leave in the render scene and compares them as plain
 * lists. WhatIsSeen updates the canvases, then flattens their drawings into Seen values in the
 * order of sorting. The random test lets a Garden grow and change a tree, and compares the quads
 * at hand with those that come after its canvases were switched off and on. The other two tests
 * build small fixed canvases and check which texture a quad uses and on which pixels its edges
 * lie.
 */
#include "Base/Random.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"

#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

/// One quad as it will be seen.
struct Seen {
    // Corners 0 and 2 lie opposite each other, so the tests below read a quad's whole extent from
    // these two.
    CanvasVertex Corners[4];
    // Not owned, and compared by address: two textures with equal pixels still count as different.
    // Null where the texture of the range has no bearing on the quad.
    const Texture* Picture;
    int Mask, Depth;
    bool operator==(const Seen& o) const
    {
        // Places and texture coordinates may differ by a rounding error, as they may be reached by
        // another sequence of sums. Look must match exactly.
        for (int i = 0; i < 4; i++)
            if (const CanvasVertex &a = Corners[i], &b = o.Corners[i];
                (a.Position - b.Position).Length() > 1e-3f || (a.Uv - b.Uv).Length() > 1e-4f || a.Look != b.Look)
                return false;
        return Picture == o.Picture && Mask == o.Mask && Depth == o.Depth;
    }
};

/// All canvases together, in the order of their sorting.
std::vector<Seen> WhatIsSeen()
{
    // Brings the drawings up to date first, so that a test may change something and look at once,
    // without a frame in between.
    Canvas::UpdateAll();
    std::vector<const CanvasDrawing*> drawings;
    for (const CanvasDrawing* drawing : RenderScene::Get().Canvases)
        if (drawing->Shown)
            drawings.push_back(drawing);
    // Stable, so drawings of equal order keep the order in which the scene lists them. With a
    // plain sort two looks at the same scene could differ.
    std::stable_sort(drawings.begin(), drawings.end(), [](auto* a, auto* b) { return a->SortingOrder < b->SortingOrder; });
    std::vector<Seen> seen;
    for (const CanvasDrawing* drawing : drawings)
        for (const CanvasDrawing::Range& range : drawing->Ranges)
            for (uint32_t i = range.First; i < range.First + range.Count; i++) {
                // Ranges count quads, while the span holds vertices, four to a quad: quad 3 begins
                // at vertex 12.
                const std::span<const CanvasVertex> quad = drawing->Quads().subspan(size_t(i) * 4, 4);
                // Both pairs of opposite corners coincide, so the quad covers nothing. How many of
                // these a drawing holds may depend on its past, so they must not enter the
                // comparison.
                if (quad[0].Position == quad[2].Position && quad[1].Position == quad[3].Position)
                    continue;    // spare room
                // A quad with another value here gets no picture, so a different texture in its
                // range does not count as a difference.
                const bool picture = quad[0].Look.Uv2[0] == 0;
                seen.push_back({{quad[0], quad[1], quad[2], quad[3]},
                                picture ? range.Texture.get() : nullptr,
                                int(range.Mask),
                                range.Depth});
            }
    return seen;
}

/// A tree that changes at random.
struct Garden {
    // Every choice comes from here, so the seed named in a failure brings back the same tree and
    // the same changes.
    Zelk::Base::Random Random;
    Ref<Canvas> Root = Canvas::Create("Canvas");
    // Initialised from Root, so Root must stay declared above it.
    std::vector<Ref<Box>> Boxes{&Root->Box()};
    // Three sprites for many images, so that several images show the same one.
    std::vector<std::shared_ptr<Sprite>> Sprites;
    int Orders = 1;

    explicit Garden(uint64_t seed) : Random(seed)
    {
        for (int i = 0; i < 3; i++)
            Sprites.push_back(Sprite::Of(std::make_shared<Texture>(Picture(8, 8))));
    }

    // The callers use the result as an index, so it has to stay below the end: Below(3) picks one
    // of the three sprites.
    int Below(int end) { return Random.Range(0, end); }
    Ref<Box> Any()
    {
        // Boxes may have been destroyed since the last call, also along with a parent, and their
        // references then test false. The box of Root is never destroyed here, so the list cannot
        // run empty.
        std::erase_if(Boxes, [](const Ref<Box>& box) { return !box; });
        return Boxes[size_t(Below(int(Boxes.size())))];
    }
    Vec2 Place() { return {Random.Range(-300.0f, 300.0f), Random.Range(-300.0f, 300.0f)}; }

    void Plant()
    {
        // Hangs below any earlier box, so the tree grows deep as well as wide.
        const Ref<Box> box =
            Box::Create("Box", Any(), {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, Place(), {Random.Range(5.0f, 90.0f), 20}});
        Boxes.push_back(box);
        // Of four numbers one gives a label, one an empty box and two an image. Half of the images
        // get a sprite, the rest show their colour alone.
        switch (Below(4)) {
        case 0: box->Add<Label>()->SetText("Yazı"); break;
        case 1: break;
        default:
            box->Add<Image>()->SetColor({Random.Unit(), 1, 1, 1});
            if (Below(2))
                box->Find<Image>()->SetSprite(Sprites[size_t(Below(3))]);
        }
    }

    void Change()
    {
        const Ref<Box> box = Any();
        // The root is only planted on. Were it moved, hidden or destroyed, the whole picture could
        // vanish and the comparison would prove little.
        if (box == &Root->Box())
            return Plant();
        switch (Below(20)) {
        case 0: box->SetActive(!box->MyNode().ActiveSelf()); break;
        case 1: box->MyNode().SetSiblingIndex(Below(10)); break;
        case 2:
            // A box must not hang below one of its own descendants, or the tree would close into a
            // ring. The second argument decides by chance whether the box keeps its place in the
            // world.
            if (const Ref<Box> parent = Any(); !parent->MyNode().IsBelow(box->MyNode()))
                box->MyNode().SetParent(&parent->MyNode(), Below(2));
            break;
        case 3: box->MyNode().Destroy(); break;
        case 4:
        case 5: box->SetPosition(Place()); break;
        case 6: box->SetSize({Random.Range(5.0f, 90.0f), 30}); break;
        case 7: box->SetScale(Random.Range(0.5f, 1.5f)); break;
        case 8: box->Turn(float(Below(4)) * 45); break;
        // Gives 0, 0.5 or 1, so that wholly transparent groups come up often.
        case 9: box->Get<Group>()->SetAlpha(float(Below(3)) / 2); break;
        case 10: box->Get<RectMask>()->SetEnabled(Below(2)); break;
        case 11: box->Get<ShapeMask>()->SetEnabled(Below(2)); break;
        case 12:
            // The counter is raised before either branch reads it, so the orders run 2, -3, 4, -5.
            // Equal orders would leave the sequence of two canvases to the scene's list, which may
            // change when they are switched off and on.
            if (const Ref<Canvas> canvas = box->Get<Canvas>(); Below(2))
                canvas->SetSortingOrder(Orders++ % 2 ? Orders : -Orders);    // no two alike
            else
                canvas->InheritSorting();
            break;
        case 13:
            // Boxes planted empty have no graphic, hence the test.
            if (const Ref<Graphic> graphic = box->Find<Graphic>())
                graphic->SetEnabled(Below(2));
            break;
        case 14: box->Get<Outline>()->SetEnabled(Below(2)); break;
        case 15:
            // Lengths from 0 to 39 make the label need more and fewer quads in turn, down to none.
            if (const Ref<Label> label = box->Find<Label>())
                label->SetText(std::string(size_t(Below(40)), 'a'));
            break;
        case 16:
            if (const Ref<Image> image = box->Find<Image>())
                image->SetSprite(Below(2) ? Sprites[size_t(Below(3))] : nullptr);
            break;
        case 17:
            if (const Ref<Graphic> graphic = box->Find<Graphic>())
                graphic->SetColor({Random.Unit(), Random.Unit(), 1, float(Below(3)) / 2});
            break;
        // The copy is not entered in Boxes, so it is not picked itself. It still changes along
        // with the boxes above it.
        case 18: box->MyNode().Clone(box->MyNode().Parent()); break;
        default: Plant(); break;
        }
    }
};

}

/// What is kept from picture to picture must not show: the same tree, drawn anew, looks the same.
TEST(Painting, ChangesLeadWhereANewStartLeads)
{
    for (uint64_t seed = 1; seed <= 100; seed++) {
        // Declared before the garden and therefore destroyed after it.
        const TestData::CleanWorld world;
        Screen::PutSize(1280, 720);
        Garden garden(seed);
        for (int i = 0; i < 150; i++)
            garden.Plant();
        for (int round = 0; round < 60; round++) {
            // Below(6) gives 0 to 5 and the loop counts down through 0, so a round makes one to
            // six changes.
            for (int i = garden.Below(6); i >= 0; i--)
                garden.Change();
            // The frame runs before the first look. Between the two looks nothing happens but the
            // switching of the canvases, so a difference can only stem from that.
            World::Frame(0.03f);
            const std::vector<Seen> kept = WhatIsSeen();
            // Takes in the canvases nested in the tree as well as the root, since each has a
            // drawing of its own.
            for (const Ref<Canvas>& canvas : garden.Root->MyNode().All<Canvas>()) {
                canvas->SetEnabled(false);
                canvas->SetEnabled(true);
            }
            const std::vector<Seen> anew = WhatIsSeen();
            // Serves the message alone. It stops at the end of the shorter list: with 10 and 12
            // quads of which the first 10 agree, it reports 10.
            const auto differ = std::mismatch(kept.begin(), kept.end(), anew.begin(), anew.end());
            ASSERT_TRUE(kept == anew) << "seed " << seed << ", round " << round << ": " << kept.size() << " and " << anew.size()
                                      << " quads, different from " << differ.first - kept.begin();
        }
    }
}

TEST(Painting, SmallPicturesShareATextureUntilTheyChange)
{
    const TestData::CleanWorld world;
    Screen::PutSize(1280, 720);
    const Ref<Canvas> canvas = Canvas::Create("Canvas");
    std::vector<std::shared_ptr<Texture>> pictures;
    // Two small sides and a large one: the first two must come out under one texture, the third
    // under its own.
    for (const int side : {16, 20, 400}) {
        pictures.push_back(std::make_shared<Texture>(Picture(side, side)));
        Box::Create("Picture", &canvas->Box())->Add<Image>()->SetSprite(Sprite::Of(pictures.back()));
    }
    const std::vector<Seen> seen = WhatIsSeen();
    // One quad for each image in the order of creation, so seen[i] belongs to pictures[i].
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_EQ(seen[0].Picture, seen[1].Picture);
    EXPECT_EQ(seen[2].Picture, pictures[2].get()) << "a large one stays apart";
    // The part of the shared texture that the quad shows must still be 16 pixels wide, as the
    // picture was.
    EXPECT_NEAR((seen[0].Corners[2].Uv.X - seen[0].Corners[0].Uv.X) * seen[0].Picture->Size().X, 16, 0.01f);

    // Changing one pixel takes the picture out of the shared texture. It is then drawn from its
    // own, whose coordinates run up to 1.
    pictures[0]->SetPixels(0, 0, Picture(1, 1, {255, 0, 0, 255}));
    EXPECT_EQ(WhatIsSeen()[0].Picture, pictures[0].get());
    EXPECT_EQ(WhatIsSeen()[0].Corners[2].Uv, (Vec2{1, 1}));

    pictures.push_back(std::make_shared<Texture>(Picture(16, 16)));
    Box::Create("Picture", &canvas->Box())->Add<Image>()->SetSprite(Sprite::Of(pictures.back()));
    // The list seen holds copies of the corners from before the change, so it still tells where
    // the first picture lay.
    EXPECT_EQ(WhatIsSeen().back().Corners[0].Uv, seen[0].Corners[0].Uv) << "takes the place that became free";
}

TEST(Painting, FramesAreEquallyThickWhereverTheyLie)
{
    const TestData::CleanWorld world;
    Screen::PutSize(1280, 720);
    const Ref<Canvas> canvas = Canvas::Create("Canvas");
    canvas->SetReferenceSize({960, 540});    // a unit is 4/3 pixels
    const Ref<Box> frame = Box::Create("Frame", &canvas->Box()), ground = Box::Create("Ground", frame);
    frame->Add<Image>();
    ground->Add<Image>();
    // One unit on each side is 1.33 pixels, yet it has to be drawn as exactly one.
    ground->Stretch(1, 1, 1, 1);
    // The steps fall on ever new fractions of a pixel: at i = 1 the left edge lies at 100.37
    // units, which is 133.83 pixels.
    for (int i = 0; i < 40; i++) {
        frame->SetPlace({{}, {}, {}, {100 + float(i) * 0.37f, 50 + float(i) * 0.81f}, {60 + float(i) * 1.13f, 24}});
        const std::vector<Seen> seen = WhatIsSeen();
        ASSERT_EQ(seen.size(), 2u);
        // Two opposite corners between them touch all four sides of the frame.
        for (const int corner : {0, 2}) {
            const Vec2 outer = seen[0].Corners[corner].Position * (4 / 3.0f),
                       inner = seen[1].Corners[corner].Position * (4 / 3.0f);
            EXPECT_NEAR(std::fabs(outer.X - inner.X), 1, 0.01f) << i;
            EXPECT_NEAR(std::fabs(outer.Y - inner.Y), 1, 0.01f) << i;
            // The inner edge needs no check of its own, as it was just found to lie one pixel from
            // this one.
            EXPECT_NEAR(outer.X, std::round(outer.X), 0.01f) << i;
        }
    }
}
