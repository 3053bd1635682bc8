/*
 * Builds four-legged figures out of sheets, tubes, balls and tufts that are tied to the bones of a
 * skeleton. A maker function fills in the measures, an Animal turns them into a skeleton and a
 * body, and the maker then covers that body part by part. A Shape works like a pen: Skin, Ink or
 * Paint, and Shade are set first and hold for what is drawn after them, so the order of statements
 * matters. Clips go in once the body is drawn, wings or a cart come after that, and Done hands the
 * figure over. Beasts collects the results in one list.
 */
#include "Beast.h"

#include "Face.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

// A full circle in radians, so u * Turn goes once round a tube. Further down, sin(t * Turn / 2)
// serves as an arch that is 0 at both ends of a row and 1 in its middle.
constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// A tube that lies along the body: u runs from its top over its right side; v from behind to the front.
Surface Sweep(std::vector<Ring> rings)
{
    // Sizes travel as vectors so that Along can interpolate them like the places. Both lists are
    // copied into the returned function, which therefore outlives the rings.
    std::vector<Vec3> places, sizes;
    for (const Ring& ring : rings) {
        places.push_back(ring.At);
        sizes.push_back({ring.Wide, ring.Deep, 0});
    }
    return [places, sizes](float u, float v) {
        const Vec3 middle = Along(places, v), size = Along(sizes, v);
        // The direction comes from two points 0.03 to either side of v. At the ends one of them is
        // clamped, so v = 0 looks from 0 to 0.03 and v = 1 from 0.97 to 1.
        Vec3 way = Along(places, std::min(v + 0.03f, 1.0f)) - Along(places, std::max(v - 0.03f, 0.0f));
        // Without X the cross-section stays upright. A tube going along +Z gets (0, 1, 0) as its
        // up, so u = 0 is the top, 0.25 the -X side and 0.5 the bottom. Rings have to advance in Y
        // or Z, or nothing is left to normalize.
        way.X = 0, way = way.Normalized();
        return middle + Vec3{-std::sin(u * Turn) * std::max(size.X, 0.0f), 0, 0}
               + Vec3{0, way.Z, -way.Y} * (std::cos(u * Turn) * std::max(size.Y, 0.0f));
    };
}

// Nose and Eyes have defaults, so an initializer may leave them out. Nose also colours the hooves
// in Legs, and Belly the lower jaws, so a change shows in more than one place.
struct Coat {
    Color Back, Belly, Feet, Nose = Color::Of(48, 40, 42), Eyes = Color::Of(240, 190, 70);
};

// Holds a figure while it is being built. Makers also draw on Body themselves between the calls,
// and they set Skin and colour again first, because Trunk leaves its own in place. The object is
// spent after Done.
class Animal {
public:
    Animal(std::string name, std::string stem, const BeastBuild& build, const Coat& coat)
        : Build(build), Coat(coat), Stem(std::move(stem))
    {
        Figure.Name = std::move(name);
        Figure.Skeleton = BeastSkeleton(build);
        // Body points at an element of Pieces, and growth beyond the reserved room would leave it
        // dangling. A horse needs the most places, three: body, saddle, and wings or cart.
        Figure.Pieces.reserve(4);    // Body stays where it is
        Body = &Figure.Add(Stem + "_Shen_001|body");
        Body->Shade = 0.75f;
    }

    Vec3 At(int bone) const { return Figure.Skeleton.Bones[size_t(bone)].At; }
    void Fur() const
    {
        // u - round(u) is the distance from the line along the back, where u = 0 and u = 1 meet.
        // At u = 0.9 it is 0.1 and the fur is plain Back; at u = 0.5 it is 0.5 and plain Belly.
        // The coat is copied, so the painter doesn't depend on this object.
        Body->Paint = [c = Coat](float u, float) {
            return Mixed(c.Back, c.Belly, Smooth(0.2f, 0.42f, std::abs(u - std::round(u))));
        };
    }

    // Rings go from the rump forwards, as v does in Sweep. The distance given to Near grows with
    // the animal: 0.16 * 0.67 = 0.107 for the wolf, 0.16 * 1.34 = 0.214 for the horse.
    void Trunk(const std::vector<Ring>& rings, int columns = 12, int rows = 12)
    {
        Body->Skin = Near(Figure.Skeleton, {BeastPelvis, BeastSpine, BeastChest, BeastNeck, BeastHead}, 0.16f * Build.Height);
        Fur();
        Body->Sheet(Sweep(rings), columns, rows);
    }

    /// Thick at the top, with a hoof or a paw.
    void Legs(float front, float hind, bool hooves)
    {
        BothSides(Figure.Skeleton, *Body, [&](Shape& leg) {
            for (const bool ahead : {true, false}) {
                // A leg uses three bones in a row, from the top down. The offsets 4 and 12 rely on
                // the numbering of the skeleton and have to follow if that changes.
                const int bone = BeastLegs + (ahead ? 4 : 12);
                // foot isn't a bone but the point on the ground straight below the hock. The rings
                // are stacked from there upwards, so v = 0 is the foot, and the paint goes from
                // Feet to Back.
                const Vec3 top = At(bone), knee = At(bone + 1), hock = At(bone + 2), foot{hock.X, 0, hock.Z};
                const float t = ahead ? front : hind, h = Build.Height;
                leg.Skin = Near(Figure.Skeleton, {ahead ? BeastChest : BeastPelvis, bone, bone + 1, bone + 2}, 0.07f * h);
                leg.Paint = [=, c = Coat](float, float v) { return Mixed(c.Feet, c.Back, Smooth(0.3f, 0.75f, v)); };
                // Hind legs get a heavier thigh: the wolf's knee ring is 0.074 * 0.86 * 1.15 =
                // 0.073 deep behind and 0.07 * 0.86 = 0.060 in front.
                const float wide = ahead ? 1.0f : 1.15f;
                leg.Sheet(Tube({{foot + Vec3{0, 0.02f * h, 0.01f * h}, t * 0.42f, t * 0.46f},
                                {foot + Vec3{0, 0.08f * h, 0}, t * 0.36f, t * 0.38f},
                                {hock, t * 0.4f, t * 0.48f},
                                {(hock + knee) * 0.5f + Vec3{0, 0, ahead ? 0.0f : 0.01f}, t * 0.46f, t * 0.56f},
                                {knee, t * 0.62f * wide, t * 0.86f * wide},
                                {top + Vec3{-0.01f, -0.04f * h, 0}, t * 0.86f * wide, t * 1.28f * wide},
                                {top + Vec3{-0.05f, 0.08f * h, 0}, t * 0.6f, t * 1.0f}}),
                          8, 10);
                // The hoof or paw hangs on the lowest bone alone, so it stays stiff while the leg
                // above it bends.
                leg.Skin = Only(bone + 2);
                if (hooves) {
                    leg.Ink(Lit(Coat.Nose, 0.9f), Lit(Coat.Nose, 1.3f));
                    leg.Sheet(Tube({{foot + Vec3{0, 0.001f, 0.02f * h}, t * 0.56f, t * 0.6f},
                                    {foot + Vec3{0, 0.05f * h, 0.01f * h}, t * 0.44f, t * 0.48f}}),
                              8, 1);
                } else {
                    leg.Ink(Lit(Coat.Feet, 0.85f), Coat.Feet);
                    leg.Ball(foot + Vec3{0, 0.032f * h, 0.035f * h}, {t * 0.58f, 0.036f * h, t * 0.86f}, 7, 4);
                }
            }
        });
    }

    // Callers give points on the +X side, and BothSides provides the pair. The middle point lies
    // 0.01 further out than the straight line, which bends the ear.
    void Ears(const Vec3& at, const Vec3& tip, float width, const Color& inner)
    {
        BothSides(Figure.Skeleton, *Body, [&](Shape& ear) {
            ear.Skin = Only(BeastHead);
            // The cosine is above 0.5 within 60 degrees of u = 0, so a third of the way round
            // shows the inner colour.
            ear.Paint = [=, c = Coat](float u, float) { return std::cos(u * Turn) > 0.5f ? inner : c.Back; };
            ear.Lock(std::vector<Vec3>{at, at + (tip - at) * 0.4f + Vec3{0.01f, 0, 0}, tip}, width, width * 0.4f, {0.25f, 0, 1},
                     4);
        });
    }

    void Eyes(const Vec3& at, float size, float fierce)
    {
        BothSides(Figure.Skeleton, *Body, [&](Shape& eye) {
            eye.Skin = Only(BeastHead);
            eye.Shade = 0.2f;
            eye.Ink(Coat.Eyes, Lit(Coat.Eyes, 1.1f));
            eye.Ball(at, {size * 0.62f, size, size}, 7, 5);
            eye.Ink(Color::Of(24, 18, 20));
            // The pupil is moved outwards and forwards from the centre of the eyeball, or it would
            // be hidden inside.
            eye.Ball(at + Vec3{size * 0.42f, 0, size * 0.3f}, {size * 0.32f, size * 0.66f, size * 0.5f}, 6, 4);
            eye.Ink(Lit(Coat.Back, 0.8f), Coat.Back);    // the brow
            // fierce lengthens the brow from front to back: 0.024 * 1.2 = 0.029 for the horse with
            // 0, and 0.017 * 2.1 = 0.036 for the boar with 0.9.
            eye.Ball(at + Vec3{size * 0.12f, size * 0.8f, 0}, {size * 0.75f, size * 0.42f, size * (1.2f + fierce)}, 6, 3);
        });
    }

    // Call it once, after pieces and clips are complete. The explicit move is needed because
    // returning a member by name would copy it.
    Figure Done()
    {
        Figure.Finish();
        return std::move(Figure);
    }

    Figures::Figure Figure;
    BeastBuild Build;
    Figures::Coat Coat;
    std::string Stem;
    Shape* Body;
};

// Offsets are measured from the pelvis bone, the head bone and chest, which isn't a bone but a
// point computed from the build, here (0, 0.67, 0.34). A change of the build moves the parts along
// but leaves the thickness of the trunk as it is.
Figure Wolf(const char* name, const char* stem, const Coat& coat)
{
    const BeastBuild build{.Height = 0.67f,
                           .Length = 0.68f,
                           .Hips = 0.95f,
                           .Wide = 0.105f,
                           .Neck = {0, 0.04f, 0.17f},
                           .Head = {0, 0.05f, 0.07f},
                           .Nose = {0, -0.06f, 0.3f},
                           .Tail = {0, 0.02f, -0.14f},
                           .Foot = 0.32f};
    Animal wolf(name, stem, build, coat);
    const Vec3 hips = wolf.At(BeastPelvis), chest{0, build.Height, build.Length / 2}, head = wolf.At(BeastHead);
    // A Sweep has no caps of its own, so small rings at both ends close the tube.
    wolf.Trunk({{hips + Vec3{0, -0.02f, -0.17f}, 0.02f, 0.03f},
                {hips + Vec3{0, -0.04f, -0.1f}, 0.12f, 0.14f},
                {hips + Vec3{0, -0.06f, 0.08f}, 0.135f, 0.155f},
                {{0, build.Height - 0.12f, 0.04f}, 0.14f, 0.15f},
                {chest + Vec3{0, -0.12f, -0.1f}, 0.155f, 0.185f},
                {chest + Vec3{0, -0.08f, 0.06f}, 0.155f, 0.19f},
                {chest + Vec3{0, -0.02f, 0.16f}, 0.14f, 0.16f},
                {head + Vec3{0, -0.01f, -0.05f}, 0.14f, 0.14f},
                {head + Vec3{0, 0, 0.05f}, 0.112f, 0.1f},
                {head + Vec3{0, -0.03f, 0.15f}, 0.062f, 0.054f},
                {head + Vec3{0, -0.045f, 0.25f}, 0.04f, 0.036f},
                {head + Vec3{0, -0.045f, 0.285f}, 0.012f, 0.014f}},
               12, 22);
    Shape& body = *wolf.Body;
    body.Shade = 0.3f;    // else tufts of fur look like a tiger's stripes
    // The lower jaw is a sheet of its own on the jaw bone, so a clip can open the mouth without
    // stretching the head.
    body.Skin = Only(BeastJaw);
    body.Ink(wolf.Coat.Belly, Lit(wolf.Coat.Belly, 0.8f));
    body.Sheet(Sweep({{head + Vec3{0, -0.085f, 0.05f}, 0.05f, 0.02f},
                      {head + Vec3{0, -0.095f, 0.14f}, 0.036f, 0.018f},
                      {head + Vec3{0, -0.09f, 0.24f}, 0.02f, 0.012f},
                      {head + Vec3{0, -0.088f, 0.26f}, 0.003f, 0.003f}}),
               7, 4);
    body.Skin = Only(BeastHead);
    body.Ink(wolf.Coat.Nose);
    body.Ball(head + Vec3{0, -0.026f, 0.278f}, {0.022f, 0.018f, 0.018f}, 6, 4);
    // The Skin set for the nose still holds, so the teeth hang from the head and don't drop with
    // the jaw.
    for (const float side : {-1.0f, 1.0f}) {    // teeth
        body.Ink(Color::Of(250, 246, 236));
        body.Lock(std::vector<Vec3>{head + Vec3{side * 0.026f, -0.062f, 0.235f}, head + Vec3{side * 0.027f, -0.1f, 0.24f}},
                  0.008f, 0.008f, {0, 0, 1}, 2);
    }
    wolf.Ears(head + Vec3{0.058f, 0.06f, 0.01f}, head + Vec3{0.085f, 0.2f, -0.02f}, 0.042f, Color::Of(214, 170, 160));
    wolf.Eyes(head + Vec3{0.068f, 0.022f, 0.105f}, 0.019f, 0.5f);
    // Shaggy fur on neck and back.
    body.Skin = Near(wolf.Figure.Skeleton, {BeastSpine, BeastChest, BeastNeck, BeastHead}, 0.1f);
    body.Ink(Lit(wolf.Coat.Back, 1.1f), wolf.Coat.Back);
    for (int i = 0; i < 12; i++) {
        // Tufts go to -X and +X in turn. Dividing by 11 lets the twelve of them reach both ends of
        // the line, t = 0 at the head and t = 1 on the back.
        const float t = float(i) / 11, side = i % 2 ? 0.045f : -0.045f;
        const Vec3 root =
            Lerp(head + Vec3{side, 0.1f, -0.02f}, {side, build.Height, -0.04f}, t) + Vec3{0, -0.02f * std::sin(t * Turn / 2), 0};
        body.Lock(std::vector<Vec3>{root, root + Vec3{side * 0.5f, 0.008f, -0.07f}, root + Vec3{side * 0.9f, -0.035f, -0.17f}},
                  0.06f, 0.03f, {0, 1, 0.3f}, 4);
    }
    for (const float side : {-1.0f, 1.0f})    // the ruff behind the cheeks
        for (int i = 0; i < 5; i++) {
            // The roots go down from 0.03 above the head bone to 0.1 below it, and inwards from
            // 0.1 to 0.07. The second colour slides from Back to Belly on the way.
            const float t = float(i) / 4;
            const Vec3 root = head + Vec3{side * (0.1f - 0.03f * t), 0.03f - 0.13f * t, -0.0f};
            body.Ink(wolf.Coat.Belly, Mixed(wolf.Coat.Back, wolf.Coat.Belly, t));
            body.Lock(
                std::vector<Vec3>{root, root + Vec3{side * 0.045f, -0.035f, -0.05f}, root + Vec3{side * 0.05f, -0.09f, -0.13f}},
                0.075f, 0.025f, {side, 0, 0.4f}, 4);
        }
    body.Skin = Near(wolf.Figure.Skeleton, {BeastPelvis, BeastTail, BeastTailEnd}, 0.08f);
    body.Paint = [c = wolf.Coat](float, float v) { return Mixed(c.Belly, c.Back, Smooth(0.1f, 0.5f, v)); };
    const Vec3 tail = wolf.At(BeastTail);
    body.Lock(std::vector<Vec3>{tail + Vec3{0, 0, 0.06f}, tail + Vec3{0, -0.05f, -0.07f}, tail + Vec3{0, -0.2f, -0.11f},
                                tail + Vec3{0, -0.42f, -0.08f}},
              0.075f, 0.07f, {0, 0, 1}, 8, 0.25f);
    wolf.Legs(0.07f, 0.074f, false);
    wolf.Figure.Takes = BeastMoves(wolf.Figure.Skeleton, build, wolf.Stem, 0);
    return wolf.Done();
}

Figure Boar()
{
    const BeastBuild build{.Height = 0.64f,
                           .Length = 0.72f,
                           .Hips = 0.9f,
                           .Wide = 0.13f,
                           .Neck = {0, -0.04f, 0.16f},
                           .Head = {0, -0.02f, 0.1f},
                           .Nose = {0, -0.1f, 0.3f},
                           .Tail = {0, 0.04f, -0.2f},
                           .Foot = 0.24f};
    Animal boar("Canavar_YabanDomuzu_001", "YabanDomuzu", build,
                {.Back = Color::Of(96, 66, 50),
                 .Belly = Color::Of(142, 104, 80),
                 .Feet = Color::Of(66, 48, 42),
                 .Eyes = Color::Of(226, 90, 50)});
    const Vec3 hips = boar.At(BeastPelvis), chest{0, build.Height, build.Length / 2}, head = boar.At(BeastHead);
    boar.Trunk({{hips + Vec3{0, -0.06f, -0.23f}, 0.03f, 0.04f},
                {hips + Vec3{0, -0.1f, -0.14f}, 0.15f, 0.17f},
                {hips + Vec3{0, -0.11f, 0.06f}, 0.19f, 0.21f},
                {{0, build.Height - 0.16f, 0.06f}, 0.205f, 0.225f},
                {chest + Vec3{0, -0.13f, -0.1f}, 0.215f, 0.26f},
                {chest + Vec3{0, -0.12f, 0.1f}, 0.195f, 0.25f},
                {head + Vec3{0, -0.02f, -0.05f}, 0.155f, 0.185f},
                {head + Vec3{0, -0.05f, 0.08f}, 0.115f, 0.13f},
                {head + Vec3{0, -0.11f, 0.2f}, 0.07f, 0.075f},
                {head + Vec3{0, -0.14f, 0.3f}, 0.054f, 0.056f},
                {head + Vec3{0, -0.145f, 0.32f}, 0.02f, 0.02f}},
               12, 20);
    Shape& body = *boar.Body;
    body.Skin = Only(BeastHead);
    body.Ink(Color::Of(196, 136, 122), Color::Of(214, 158, 144));
    // The third ring is just 0.007 in front of the second but has almost no size, so the snout
    // ends in a flat disc and not in a point.
    body.Sheet(Sweep({{head + Vec3{0, -0.142f, 0.29f}, 0.056f, 0.058f},
                      {head + Vec3{0, -0.146f, 0.325f}, 0.06f, 0.06f},
                      {head + Vec3{0, -0.146f, 0.332f}, 0.002f, 0.002f}}),
               9, 2);
    for (const float side : {-1.0f, 1.0f}) {
        body.Ink(Color::Of(90, 46, 44));
        body.Ball(head + Vec3{side * 0.022f, -0.144f, 0.331f}, {0.011f, 0.016f, 0.006f}, 5, 3);
        body.Ink(Color::Of(236, 222, 190), Color::Of(252, 246, 230));    // tusks
        // The tusk goes outwards first and then up, from -0.18 to 0. It is on the head bone, so it
        // keeps still when the jaw moves.
        body.Lock(std::vector<Vec3>{head + Vec3{side * 0.05f, -0.18f, 0.22f}, head + Vec3{side * 0.105f, -0.17f, 0.26f},
                                    head + Vec3{side * 0.13f, -0.08f, 0.28f}, head + Vec3{side * 0.11f, 0.0f, 0.26f}},
                  0.02f, 0.02f, {0, 0, 1}, 6);
    }
    boar.Ears(head + Vec3{0.1f, 0.1f, -0.02f}, head + Vec3{0.2f, 0.2f, 0.0f}, 0.05f, Color::Of(176, 120, 106));
    boar.Eyes(head + Vec3{0.1f, 0.02f, 0.1f}, 0.017f, 0.9f);
    body.Skin = Only(BeastJaw);
    body.Ink(boar.Coat.Belly, boar.Coat.Back);
    body.Sheet(Sweep({{head + Vec3{0, -0.17f, 0.06f}, 0.07f, 0.03f},
                      {head + Vec3{0, -0.2f, 0.18f}, 0.045f, 0.022f},
                      {head + Vec3{0, -0.2f, 0.27f}, 0.02f, 0.012f}}),
               7, 3);
    for (int i = 0; i < 12; i++) {    // bristles along the back
        const float t = float(i) / 11, side = i % 2 ? 0.03f : -0.03f;
        // With the arch and the constant together, roots lie 0.02 below the line at head and hips
        // and 0.045 - 0.02 = 0.025 above it halfway.
        const Vec3 root = Lerp(head + Vec3{side, 0.14f, -0.04f}, hips + Vec3{side, 0.08f, 0.1f}, t)
                          + Vec3{0, 0.045f * std::sin(t * Turn / 2) - 0.02f, 0};
        body.Skin = Near(boar.Figure.Skeleton, {BeastPelvis, BeastSpine, BeastChest, BeastNeck}, 0.1f);
        body.Ink(Color::Of(70, 44, 36), Color::Of(44, 30, 28));
        body.Lock(std::vector<Vec3>{root, root + Vec3{side * 0.5f, 0.065f, -0.05f}, root + Vec3{side, 0.08f, -0.14f}}, 0.055f,
                  0.03f, {1, 0, 0.2f}, 3);
    }
    body.Skin = Near(boar.Figure.Skeleton, {BeastPelvis, BeastTail, BeastTailEnd}, 0.08f);
    body.Ink(boar.Coat.Feet, boar.Coat.Back);
    const Vec3 tail = boar.At(BeastTail);
    body.Lock(std::vector<Vec3>{tail + Vec3{0, 0, 0.03f}, tail + Vec3{0.02f, -0.04f, -0.05f}, tail + Vec3{-0.02f, -0.14f, -0.05f},
                                tail + Vec3{0.01f, -0.22f, -0.04f}},
              0.016f, 0.016f, {0, 0, 1}, 6, 0.6f);
    boar.Legs(0.084f, 0.09f, true);
    boar.Figure.Takes = BeastMoves(boar.Figure.Skeleton, build, boar.Stem, 1);
    return boar.Done();
}

/// Feathers on two bones of their own, which beat in every clip.
void AddWings(Animal& horse, const Color& feathers, const Color& tips)
{
    // Takes must be filled before this runs, because the clips are extended below to cover the two
    // new bones.
    Shape& wings = horse.Figure.Add(horse.Stem + "_Kanat_001|wings");
    for (const float side : {-1.0f, 1.0f}) {
        const Vec3 root{side * 0.17f, 1.26f, 0.42f};
        // Turns in a frame are indexed by bone. The -X bone is added first, so its turn has to be
        // appended first below as well.
        wings.Skin = Only(horse.Figure.Skeleton.Add(side < 0 ? "Bip01 L Wing" : "Bip01 R Wing", BeastChest, root));
        // Long feathers, and short ones over their roots: each row is one sheet with a round tip for every feather.
        for (const auto& [count, size, lift] : {std::array{10.0f, 1.0f, 0.0f}, {13.0f, 0.5f, 0.03f}}) {
            // Gives the place within a feather, from 0 to 1: with 10 feathers, t = 0.25 is 2.5 - 2
            // = 0.5, the middle of the third. The min keeps t = 1 in the last one, 10 - 9 = 1,
            // instead of beginning an eleventh.
            const auto across = [=](float t) { return t * count - std::floor(std::min(t * count, count - 0.001f)); };
            wings.Paint = [=](float u, float v) {
                const float edge = std::abs(across(side > 0 ? 1 - u : u) * 2 - 1);
                // v = 0 is the tip. The fourth power keeps the darkening close to the rim: 1.04 in
                // the middle of a feather, still 1.02 halfway out, 0.74 at the edge.
                return Lit(Mixed(tips, feathers, Smooth(0, 0.45f, v)), 1.04f - 0.3f * std::pow(edge, 4.0f));
            };
            // Six columns a feather put a column line on the border between two, where across
            // jumps from 1 to 0: 60 columns for the long row and 78 for the short one.
            wings.Sheet(
                [=](float u, float v) {
                    // u is reversed on the +X wing, as mirroring alone would turn the faces of the
                    // sheet round. sweep is an angle in radians: feathers point backwards beside
                    // the body and mostly outwards at 1.25.
                    const float t = side > 0 ? 1 - u : u, sweep = 0.1f + 1.15f * t * t, at = across(t);
                    // A half circle rounds each tip, with 0.72 of the length left at the rims. The
                    // max keeps a rounding error from giving sqrt a negative number.
                    const float tip = 0.72f + 0.28f * std::sqrt(std::max(0.0f, 1 - (at * 2 - 1) * (at * 2 - 1)));
                    const float length = (0.68f + 0.42f * t) * size * tip * (1 - v);
                    return root + Vec3{side * 1.12f * t, 0.16f * std::sin(t * Turn / 2) + lift, 0.16f * t}
                           + Vec3{side * std::sin(sweep), -0.06f - 0.1f * (1 - v), -std::cos(sweep)} * length
                           + Vec3{0, 0.03f * at * (1 - v), 0};    // each lies upon the next
                },
                int(count) * 6, 4);
        }
        wings.Ink(feathers);
        wings.Lock(std::vector<Vec3>{root, root + Vec3{side * 0.55f, 0.17f, 0.09f}, root + Vec3{side * 1.2f, 0, 0.17f}}, 0.09f,
                   0.05f, {0, 1, 0}, 6);
    }

    std::vector<Take>& takes = horse.Figure.Takes;
    // This is a copy, since push_back below may move the clips. HorseMoves has to supply a clip of
    // this name.
    Take flight = *std::ranges::find(takes, horse.Stem + "_Pao_001", &Take::Name);
    const std::vector<Take::Frame> strides = flight.Frames;    // two to a beat
    flight.Name = horse.Stem + "_FeiXing_001";
    // The last frame of a stride is taken to repeat its first, so the second round skips one: 17
    // frames become 33. strides is separate because a vector can't insert a range of itself.
    flight.Frames.insert(flight.Frames.end(), strides.begin() + 1, strides.end());
    takes.push_back(flight);
    // A clip gets one full beat whatever its length, with the sine at 0 in its first and last
    // frame so that it loops without a jump. The divisor requires two frames or more. The new
    // flight has to be in the list by now, or its frames would lack the turns of the wings.
    for (Take& take : takes)
        for (size_t i = 0; i < take.Frames.size(); i++) {
            const float beat = std::sin(Turn * float(i) / float(take.Frames.size() - 1));
            // In degrees: wings in flight swing between -24 and 44, and in the other clips they
            // stay between 37 and 47. The opposite signs below mirror the two wings.
            const float raised = take.Name == flight.Name ? 10 + 34 * beat : 42 + 5 * beat;
            take.Frames[i].Turns.push_back(Quat::Euler(0, 0, -raised));
            take.Frames[i].Turns.push_back(Quat::Euler(0, 0, raised));
        }
}

/// A wagon with a hood of cloth, on two shafts.
void AddCart(Animal& horse, const Color& cloth)
{
    const Color wood = Color::Of(132, 88, 54), dark = Color::Of(70, 48, 38);
    constexpr float axle = -2.1f, wheel = 0.62f;
    Shape& cart = horse.Figure.Add(horse.Stem + "_Araba_001|cart");
    // Bone 0 carries the whole cart, which has no bones of its own and so moves as one stiff
    // piece.
    cart.Skin = Only(0);
    cart.Ink(Lit(wood, 0.8f), wood);
    cart.Box({0, 0.92f, axle}, {1.16f, 0.44f, 1.7f});
    for (const float side : {-1.0f, 1.0f}) {
        cart.Ink(wood);
        cart.Box({side * 0.34f, 0.98f, -0.4f}, {0.06f, 0.06f, 1.9f});
        // Four bars across the full diameter, 45 degrees apart, make eight spokes.
        for (int spoke = 0; spoke < 4; spoke++)
            cart.Box({side * 0.68f, wheel, axle}, {0.04f, 2 * wheel - 0.06f, 0.06f}, Quat::Euler(45 * float(spoke), 0, 0));
        cart.Ink(dark);
        cart.Ball({side * 0.68f, wheel, axle}, {0.09f, 0.11f, 0.11f}, 6, 4);
        // Fourteen straight blocks form the rim. Their middles lie on a radius of 0.585, where one
        // step is 0.263 long, so blocks of 0.29 overlap and leave no gaps.
        for (int i = 0; i < 14; i++) {
            const Quat turn = Quat::Euler(360 * float(i) / 14, 0, 0);
            cart.Box(Vec3{side * 0.68f, wheel, axle} + turn * Vec3{0, wheel - 0.035f, 0}, {0.08f, 0.07f, 0.29f}, turn);
        }
    }
    cart.Paint = [=](float, float v) { return v < 0.2f || v > 0.8f ? cloth : Color::Of(232, 218, 188); };
    // Rows on either side of 0.2 and 0.8, where the paint changes, squeeze the change into 0.02 of
    // the length. Even rows would smear it.
    const float rows[] = {0, 0.07f, 0.13f, 0.19f, 0.21f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.79f, 0.81f, 0.87f, 0.93f, 1};
    // The hood is a whole tube whose lower half sinks into the box: 1.3 - 0.6 = 0.7 is also the
    // height of the box's bottom, 0.92 - 0.22.
    cart.Sheet(Sweep({{{0, 1.2f, axle - 0.84f}, 0.01f, 0.01f},
                      {{0, 1.3f, axle - 0.82f}, 0.55f, 0.58f},
                      {{0, 1.3f, axle - 0.4f}, 0.56f, 0.6f},
                      {{0, 1.3f, axle + 0.4f}, 0.56f, 0.6f},
                      {{0, 1.3f, axle + 0.82f}, 0.55f, 0.58f},
                      {{0, 1.2f, axle + 0.84f}, 0.01f, 0.01f}}),
               12, rows);
}

// Rider adds nothing, because the saddle is built for each horse, the one before the cart
// included.
enum class Load { Rider, Wings, Cart };

Figure Horse(const char* name, const char* stem, const Coat& coat, const Color& mane, const Color& cloth, Load load = Load::Rider)
{
    const BeastBuild build{.Height = 1.34f,
                           .Length = 1.16f,
                           .Hips = 0.99f,
                           .Wide = 0.15f,
                           .Neck = {0, 0.24f, 0.24f},
                           .Head = {0, 0.26f, 0.14f},
                           .Nose = {0, -0.3f, 0.3f},
                           .Tail = {0, 0.0f, -0.26f},
                           .Foot = 0.3f};
    const Color gold = Color::Of(222, 176, 88), leather = Color::Of(92, 54, 40);
    Animal horse(name, stem, build, coat);
    const Vec3 hips = horse.At(BeastPelvis), chest{0, build.Height, build.Length / 2}, head = horse.At(BeastHead);
    // The rings are kept because blanket and strap are laid over the same Sweep, so they follow
    // when the trunk is changed.
    const std::vector<Ring> trunk{{hips + Vec3{0, -0.08f, -0.3f}, 0.05f, 0.07f},
                                  {hips + Vec3{0, -0.13f, -0.2f}, 0.19f, 0.22f},
                                  {hips + Vec3{0, -0.17f, 0.04f}, 0.225f, 0.24f},
                                  {{0, 1.09f, 0}, 0.225f, 0.235f},
                                  {{0, 1.08f, 0.22f}, 0.225f, 0.25f},
                                  {chest + Vec3{0, -0.23f, 0.02f}, 0.215f, 0.28f},
                                  {chest + Vec3{0, -0.14f, 0.16f}, 0.17f, 0.26f},
                                  {chest + Vec3{0, 0.08f, 0.26f}, 0.115f, 0.19f},
                                  {head + Vec3{0, -0.1f, -0.05f}, 0.082f, 0.13f},
                                  {head + Vec3{0, 0.0f, 0.03f}, 0.078f, 0.1f}};
    horse.Trunk(trunk, 14, 22);
    Shape& body = *horse.Body;
    body.Skin = Only(BeastHead);
    // The blaze is tested first and so runs on over the dark muzzle, which begins at v = 0.86. It
    // covers 0.09 to either side of the middle line.
    body.Paint = [c = horse.Coat](float u, float v) {    // a blaze down the nose
        return std::abs(u - std::round(u)) < 0.09f && v > 0.2f ? Color::Of(244, 236, 224)
               : v > 0.86f                                     ? Lit(c.Back, 0.6f)
                                                               : Lit(c.Back, 1.04f);
    };
    body.Sheet(Sweep({{head + Vec3{0, 0.04f, -0.09f}, 0.03f, 0.04f},
                      {head + Vec3{0, 0.035f, -0.03f}, 0.09f, 0.11f},
                      {head + Vec3{0, -0.02f, 0.06f}, 0.098f, 0.13f},
                      {head + Vec3{0, -0.13f, 0.17f}, 0.07f, 0.095f},
                      {head + Vec3{0, -0.25f, 0.28f}, 0.056f, 0.07f},
                      {head + Vec3{0, -0.32f, 0.34f}, 0.058f, 0.062f},
                      {head + Vec3{0, -0.36f, 0.37f}, 0.01f, 0.01f}}),
               11, 12);
    for (const float side : {-1.0f, 1.0f}) {
        body.Ink(Color::Of(40, 26, 28));
        body.Ball(head + Vec3{side * 0.036f, -0.29f, 0.375f}, {0.012f, 0.015f, 0.012f}, 5, 3);
    }
    horse.Ears(head + Vec3{0.05f, 0.11f, -0.03f}, head + Vec3{0.075f, 0.26f, -0.02f}, 0.034f, Color::Of(206, 156, 130));
    horse.Eyes(head + Vec3{0.086f, 0.0f, 0.075f}, 0.024f, 0);
    // Mane and tail.
    for (int i = 0; i < 13; i++) {
        const float t = float(i) / 12;
        const Vec3 root =
            Lerp(head + Vec3{0, 0.12f, 0.02f}, chest + Vec3{0, 0.04f, -0.06f}, t) + Vec3{0, 0, -0.03f * std::sin(t * Turn / 2)};
        // Locks 2, 5, 8 and 11 fall to -X and the other nine to +X. The sine varies the length
        // between about 0.15 and 0.25 and gives the same mane on each run.
        const float side = i % 3 == 2 ? -1.0f : 1.0f, length = 0.2f + 0.05f * std::sin(float(i) * 2.1f);
        body.Skin = Near(horse.Figure.Skeleton, {BeastChest, BeastNeck, BeastHead}, 0.12f);
        body.Ink(Lit(mane, 0.85f), Lit(mane, 1.5f));
        body.Lock(std::vector<Vec3>{root, root + Vec3{side * 0.075f, 0.0f, -0.03f},
                                    root + Vec3{side * 0.13f, -length * 0.55f, -0.06f},
                                    root + Vec3{side * 0.125f, -length * 1.15f, -0.07f}},
                  0.062f, 0.02f, {side, 0.4f, 0}, 5);
    }
    // The forelock, and the tail after it, still use the Ink of the last mane lock.
    body.Skin = Only(BeastHead);
    body.Lock(std::vector<Vec3>{head + Vec3{0, 0.13f, 0}, head + Vec3{0.01f, 0.1f, 0.1f}, head + Vec3{0.015f, -0.03f, 0.19f}},
              0.045f, 0.02f, {0, 0.4f, 1}, 4);
    body.Skin = Near(horse.Figure.Skeleton, {BeastPelvis, BeastTail, BeastTailEnd}, 0.1f);
    const Vec3 tail = horse.At(BeastTail);
    body.Lock(std::vector<Vec3>{tail + Vec3{0, 0, 0.05f}, tail + Vec3{0, 0.01f, -0.1f}, tail + Vec3{0, -0.26f, -0.2f},
                                tail + Vec3{0, -0.6f, -0.16f}, tail + Vec3{0, -0.84f, -0.1f}},
              0.09f, 0.07f, {0, 0, 1}, 10, 0.2f);
    horse.Legs(0.105f, 0.12f, true);

    // What a rider needs, as a part of its own.
    Shape& tack = horse.Figure.Add(horse.Stem + "_An_001|saddle");
    const Surface back = Sweep(trunk);
    tack.Skin = Near(horse.Figure.Skeleton, {BeastPelvis, BeastSpine, BeastChest}, 0.14f);
    // u is centred on the line along the back, from -0.31 to 0.31 for a low of 0.62. Negative u
    // works because Sweep feeds it to sin and cos. With an out of 0.014 the cloth lies 0.034 above
    // the spine.
    const auto blanket = [&](float out, float low, float from, float to) {
        return [=](float u, float v) {
            return Outside(back, out + 0.02f * (1 - std::abs(u * 2 - 1)))((u - 0.5f) * low, from + (to - from) * v);
        };
    };
    tack.Paint = [=](float u, float v) {
        return u < 0.07f || u > 0.93f || v < 0.1f || v > 0.9f ? gold : Lit(cloth, 0.9f + 0.2f * (1 - std::abs(u * 2 - 1)));
    };
    // Rows close to 0.1 and 0.9 keep the gold hem crisp. With 14 columns the first line inside is
    // at 1/14 = 0.071, just past the hem's 0.07.
    const float rows[] = {0, 0.08f, 0.12f, 0.5f, 0.88f, 0.92f, 1};
    tack.Sheet(blanket(0.014f, 0.62f, 0.25f, 0.54f), 14, rows);
    tack.Ink(Lit(leather, 0.9f), Lit(leather, 1.25f));
    tack.Sheet(Sweep({{{0, 1.36f, -0.2f}, 0.14f, 0.02f},
                      {{0, 1.385f, -0.17f}, 0.15f, 0.05f},
                      {{0, 1.335f, -0.04f}, 0.13f, 0.035f},
                      {{0, 1.345f, 0.1f}, 0.11f, 0.035f},
                      {{0, 1.4f, 0.18f}, 0.07f, 0.05f},
                      {{0, 1.38f, 0.21f}, 0.01f, 0.01f}}),
               10, 10);
    tack.Ink(gold, Lit(gold, 1.2f));
    tack.Ball({0, 1.455f, 0.175f}, {0.03f, 0.028f, 0.03f}, 7, 5);
    tack.Ink(leather);
    tack.Skin = Near(horse.Figure.Skeleton, {BeastChest, BeastNeck, BeastHead}, 0.06f);
    // v is the middle of the band: 0.69 with a width of 0.03 covers 0.675 to 0.705.
    const auto strap = [&](float v, float width, float out) {
        tack.Sheet([=](float u, float t) { return Outside(back, out)(u, v + (t - 0.5f) * width); }, 14, 1);
    };
    strap(0.69f, 0.03f, 0.008f);    // around the chest
    tack.Skin = Only(BeastHead);
    for (const float side : {-1.0f, 1.0f}) {
        tack.Ribbon(std::vector<Vec3>{head + Vec3{side * 0.05f, 0.13f, -0.01f}, head + Vec3{side * 0.104f, 0.02f, 0.03f},
                                      head + Vec3{side * 0.082f, -0.13f, 0.15f}, head + Vec3{side * 0.064f, -0.24f, 0.25f}},
                    0.018f, {side, 0, 0}, 6);
        tack.Ink(cloth, Lit(cloth, 1.2f));    // tassels
        tack.Lock(std::vector<Vec3>{head + Vec3{side * 0.1f, 0.0f, 0.02f}, head + Vec3{side * 0.11f, -0.08f, 0.0f},
                                    head + Vec3{side * 0.11f, -0.17f, 0.0f}},
                  0.02f, 0.02f, {0, 0, 1}, 3, 0.6f);
        // Tassels changed the colour, and the strap on the other side needs leather again.
        tack.Ink(leather);
    }
    // This has to come before AddWings, which looks up a clip by name and adds turns to the
    // frames.
    horse.Figure.Takes = HorseMoves(horse.Figure.Skeleton, build, horse.Stem);
    if (load == Load::Wings)
        AddWings(horse, coat.Belly, mane);
    else if (load == Load::Cart)
        AddCart(horse, cloth);
    return horse.Done();
}

}

// The names given here are the keys by which the tables in Catalogs find the figures. Catalogs::Of
// throws for a missing one, so rename in both places.
std::vector<Figure> Beasts()
{
    std::vector<Figure> all;
    const auto coat = [](const Color& back, const Color& belly, const Color& feet) {
        return Coat{.Back = back, .Belly = belly, .Feet = feet, .Eyes = Color::Of(40, 28, 28)};
    };
    all.push_back(Wolf("Canavar_Kurt_001", "Kurt",
                       {.Back = Color::Of(104, 108, 122), .Belly = Color::Of(206, 204, 200), .Feet = Color::Of(190, 186, 182)}));
    all.push_back(
        Wolf("Evcil_Tilki_001", "Tilki", coat(Color::Of(226, 118, 44), Color::Of(250, 240, 226), Color::Of(74, 48, 40))));
    // back() is the figure pushed just before, so this has to stay right behind that push_back.
    // The wolf's height of 0.67 becomes about 0.37.
    all.back().Scale(0.55f);
    all.push_back(Boar());
    all.push_back(Horse("Binek_At_001", "At", coat(Color::Of(158, 94, 58), Color::Of(190, 130, 88), Color::Of(70, 48, 44)),
                        Color::Of(48, 34, 34), Color::Of(168, 40, 42)));
    all.push_back(Horse("Binek_Yagiz_001", "Yagiz", coat(Color::Of(52, 50, 60), Color::Of(78, 74, 86), Color::Of(226, 222, 214)),
                        Color::Of(170, 168, 176), Color::Of(44, 96, 168)));
    all.push_back(Horse("Binek_Tulpar_001", "Tulpar",
                        coat(Color::Of(232, 230, 226), Color::Of(250, 248, 244), Color::Of(206, 196, 176)),
                        Color::Of(214, 170, 84), Color::Of(48, 150, 132), Load::Wings));
    all.push_back(Horse("Kervan_Araba_001", "Kervan",
                        coat(Color::Of(132, 120, 108), Color::Of(176, 164, 150), Color::Of(70, 58, 52)), Color::Of(54, 46, 44),
                        Color::Of(168, 40, 42), Load::Cart));
    return all;
}

}
