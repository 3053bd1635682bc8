/*
 * Models the bare body of a figure: head, neck, hands, legs and boots, with the trunk surface and
 * the placements that clothes and weapons are fitted to. The constructor sets the skeleton first,
 * because the skins measure distances to its bones. Pieces are then laid as sheets over curved
 * surfaces, in unscaled measures, with +X the figure's right and +Z its front. Done comes last: it
 * paints, makes the takes, scales and gives the figure away.
 */
#include "Person.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {
constexpr float Turn = 2 * std::numbers::pi_v<float>;
float Bump(float x, float width) { return std::exp(-x * x / (width * width)); }
}

Person::Person(std::string name, std::string stem, const Figures::Build& build, const Figures::Face& face,
               const Figures::Dress& dress)
    : Stem(std::move(stem)), Build(build), Face(face), Dress(dress)
{
    Figure.Name = std::move(name);
    // Needed before the first piece: Near copies bone positions when a skin is made, so a later
    // change would not reach it.
    Figure.Skeleton = PersonSkeleton(build);
}

Shape& Person::Piece(const char* name) { return Figure.Add(Stem + "_" + name + "_001|" + name); }

void Person::Finish()
{
    Figure.Picture = PersonPicture(Face, Dress.Trim);
    Figure.Finish();
}

Figure Person::Done(Moves& moves, Arms arms)
{
    Finish();
    // Made before Scale, so the moves are worked out on the same unscaled skeleton that the pieces
    // were fitted to.
    Figure.Takes = moves(Figure.Skeleton, Build, Stem, arms);
    Figure.Scale(Build.Size);
    // The move empties the member, so Done is good for one call.
    return std::move(Figure);
}

// ---- head

Vec3 Person::InHead(const Vec3& at) const { return Vec3{0, 1.43f + 0.135f * Build.Head, 0.004f} + at * HeadSize(); }

// A point on an egg that roughly follows the skull, without nose or eye sockets. Straight ahead
// with out 0 gives {0, 0.08, 0.99} in half widths of the skull; up 90 gives a height of 1.25, just
// over the crown's 1.2. out is a share of the egg's size, not a length.
Vec3 Person::OnHead(float around, float up, float out) const
{
    const float a = around / 360 * Turn, b = up / 360 * Turn, size = 1 + out;
    return InHead(
        {std::sin(a) * std::cos(b) * size, 0.08f + std::sin(b) * size * 1.17f, std::cos(a) * std::cos(b) * size * 1.04f - 0.05f});
}

void Person::Skull()
{
    Shape& head = Piece("Tou");
    head.Skin = Near(Figure.Skeleton, {Neck, Head}, 0.05f);
    head.Shade = 0.45f;    // faces stay bright
    const bool woman = Build.Woman;
    // In half widths of the skull: chin, jaw, cheeks, eyes, brow, forehead, crown.
    const float jaw = woman ? 0.52f : 0.66f, chin = woman ? 0.17f : 0.27f;
    const Surface skull = Tube({{{0, -1.16f, 0.46f}, 0.02f, 0.02f},
                                {{0, -1.12f, 0.44f}, chin, 0.25f},
                                {{0, -0.94f, 0.24f}, jaw, 0.6f},
                                {{0, -0.66f, 0.08f}, jaw * 0.55f + 0.48f, 0.86f},
                                {{0, -0.34f, 0}, 0.95f, 0.98f},
                                {{0, 0, 0}, 1, 1.02f},
                                {{0, 0.38f, -0.02f}, 1, 1.04f},
                                {{0, 0.74f, -0.05f}, 0.9f, 0.96f},
                                {{0, 1.05f, -0.08f}, 0.6f, 0.66f},
                                {{0, 1.2f, -0.1f}, 0.02f, 0.02f}});
    const Surface face = [&, skull](float u, float v) {
        Vec3 at = skull(u, v);
        const float ahead = std::max(0.0f, at.Z), x = at.X, y = at.Y;
        // By the sides of the head the bumps have nearly faded, so this cut leaves next to no
        // step.
        if (ahead > 0.3f) {
            at.Z += 0.13f * Bump(x, 0.11f) * Bump(y + 0.44f, 0.11f) + 0.04f * Bump(x, 0.09f) * Bump(y + 0.25f, 0.2f);    // nose
            at.Z -= 0.05f * Bump(std::abs(x) - 0.38f, 0.2f) * Bump(y + 0.12f, 0.15f);                                    // eyes
            at.Z +=
                0.035f * Bump(x, 0.16f) * Bump(y + 0.72f, 0.08f) + (woman ? 0.02f : 0.05f) * Bump(x, 0.2f) * Bump(y + 1.0f, 0.1f);
        }
        return InHead(at);
    };
    head.Paint = [](float, float) { return Color(); };
    head.Picture = [&, face](float u, float v) {    // around the front half
        const Vec3 at = face(u, v), middle = InHead({});
        float around = std::atan2(at.X, at.Z - middle.Z) / Turn;
        // Here 0 is straight ahead and 0.5 half a turn. Doubling spreads the front half over the
        // whole range: an eighth of a turn to the right becomes 0.75. What lies further back is
        // held at the edge.
        around = std::clamp(around * 2 + 0.5f, 0.01f, 0.99f);
        const float height = (at.Y - InHead({0, -1.16f, 0}).Y) / (InHead({0, 1.2f, 0}).Y - InHead({0, -1.16f, 0}).Y);
        // With 1.18 the picture runs out at about 0.84 of the way from chin to crown; the skull
        // above repeats its last row.
        return Vec2{around * FaceWidth, std::clamp(height * 1.18f, 0.01f, 0.99f)};
    };
    // More corners in front, where the features are.
    const float columns[] = {0, 0.025f, 0.06f, 0.1f, 0.15f, 0.21f, 0.29f, 0.39f, 0.5f};
    // u is 0 in front and 0.5 at the back, and the 16 steps of the sheet land on the entries of
    // columns. The first step goes to 0.025, or 9 degrees, where even steps would take 22.5. The
    // cap of 7 leaves an entry after first when u is 0.5.
    const Surface spread = [&, face](float u, float v) {
        const float side = u < 0 ? -1 : 1, at = std::abs(u) * 16;
        const size_t first = std::min<size_t>(size_t(at), 7);
        return face(side * (columns[first] + (columns[first + 1] - columns[first]) * (at - float(first))), v);
    };
    const auto picture = head.Picture;
    // Add gives Picture the same u as the surface, but before the shift by 0.5, hence u * 2 - 1.
    // Both must bend u alike, or the painted face would slide off the modelled one.
    head.Picture = [&, picture](float u, float v) {
        const float side = u < 0.5f ? -1 : 1, at = std::abs(u * 2 - 1) * 8;
        const size_t first = std::min<size_t>(size_t(at), 7);
        return picture(side * (columns[first] + (columns[first + 1] - columns[first]) * (at - float(first))), v);
    };
    const float rows[] = {0, 0.06f, 0.13f, 0.2f, 0.27f, 0.325f, 0.37f, 0.42f, 0.48f, 0.56f, 0.67f, 0.8f, 0.9f, 1};
    head.Sheet([spread](float u, float v) { return spread(u - 0.5f, v); }, 16, rows);

    // Ears and neck take plain colours. The function dropped here also refers to locals, so it
    // must not outlive this method.
    head.Picture = nullptr;
    const Color skin = Face.Skin, shade = Lit(skin, 0.86f);
    // The ear is built in a fresh Shape, so the skin and colours of head do not reach it and are
    // set again.
    BothSides(Figure.Skeleton, head, [&](Shape& ear) {
        ear.Skin = Only(Head);
        ear.Ink(shade, skin);
        ear.Ball(InHead({1.0f, -0.2f, -0.08f}), Vec3{0.1f, 0.24f, 0.14f} * HeadSize(), 6, 4);
    });
    head.Ink(skin, shade);
    const float neck = (woman ? 0.047f : 0.06f) * (0.8f + 0.2f * Build.Bulk);
    head.Sheet(Tube({{{0, 1.375f, -0.012f}, 0.1f, 0.078f},
                     {{0, 1.412f, -0.011f}, 0.071f, 0.066f},
                     {{0, 1.436f, -0.009f}, neck * 1.14f, neck * 1.14f},
                     {{0, 1.465f, -0.004f}, neck, neck},
                     {{0, 1.5f, 0.0f}, neck * 0.96f, neck * 1.05f}}),
               10, 5);
}

// ---- trunk

Surface Person::Trunk(float out) const
{
    // Both are 1 for a Bulk of 1 and a Shoulder of 0.172. Bulk is damped: 1.5 gives 1.2. The
    // topmost rings use neither, so the neck opening keeps its size.
    const float b = 0.6f + 0.4f * Build.Bulk, s = Build.Shoulder / 0.172f;
    std::vector<Ring> rings;
    if (Build.Woman)
        rings = {{{0, 0.84f, 0}, 0.150f * b, 0.112f * b},
                 {{0, 0.93f, -0.005f}, 0.150f * b, 0.113f * b},
                 {{0, 1.02f, 0}, 0.118f * b, 0.09f * b},
                 {{0, 1.1f, 0.004f}, 0.114f * b, 0.088f * b},
                 {{0, 1.2f, 0.014f}, 0.134f * b, 0.112f * b, .1f},
                 {{0, 1.28f, 0.006f}, 0.158f * s, 0.1f * b, .1f},
                 {{0, 1.36f, -0.008f}, 0.15f * s, 0.076f, .1f},
                 {{0, 1.4f, -0.01f}, 0.078f, 0.06f},
                 {{0, 1.432f, -0.01f}, 0.039f, 0.039f}};
    else
        rings = {{{0, 0.84f, 0}, 0.145f * b, 0.112f * b},
                 {{0, 0.93f, 0}, 0.148f * b, 0.114f * b},
                 {{0, 1.02f, 0.004f}, 0.139f * b, 0.105f * b},
                 {{0, 1.1f, 0.006f}, 0.142f * b, 0.105f * b},
                 {{0, 1.2f, 0.006f}, 0.164f * s, 0.115f * b, .15f},
                 {{0, 1.28f, 0}, 0.18f * s, 0.11f * b, .15f},
                 {{0, 1.365f, -0.008f}, 0.168f * s, 0.086f, .1f},
                 {{0, 1.41f, -0.01f}, 0.09f, 0.066f},
                 {{0, 1.438f, -0.01f}, 0.05f, 0.05f}};
    for (Ring& ring : rings)
        ring.Wide += out, ring.Deep += out;
    return Tube(rings);
}

Vec3 Person::OnTrunk(float x, float y, float out) const
{
    const Surface trunk = Trunk(0.012f);
    float low = 0, high = 1;
    // Twelve halvings find v to within 1/4096. This works because a Tube's height depends on v
    // alone and rises here from ring to ring; a y beyond either end settles at that end.
    for (int i = 0; i < 12; i++)    // levels rise
        (trunk(0, (low + high) / 2).Y < y ? low : high) = (low + high) / 2;
    // At u 0.25 a Tube's X is its half width. An x of half that gives 30 degrees, or u 0.083; the
    // clamp stops at about 0.218, short of the side. Square rings bulge between the axes, so the
    // point may lie slightly further out than x.
    const float wide = trunk(0.25f, low).X, u = std::asin(std::clamp(x / wide, -0.98f, 0.98f)) / Turn;
    return Outside(trunk, out)(u, low);
}

Skin Person::TrunkSkin() const
{
    const Skin spine = Near(Figure.Skeleton, {Pelvis, Spine, Chest, Neck}, 0.1f);
    const float shoulder = Build.Shoulder;
    // Up to 0.6 of the weight goes to the clavicle on the point's own side. The change from right
    // to left at X 0 is abrupt, but the share is nothing there, as it starts at 0.45 of the
    // shoulder.
    return Between(
        spine, Between(Only(RightClavicle), Only(LeftClavicle), [](const Vec3& at) { return at.X < 0; }),
        [=](const Vec3& at) { return 0.6f * Smooth(shoulder * 0.45f, shoulder, std::abs(at.X)) * Smooth(1.2f, 1.33f, at.Y); });
}

Matrix Person::WeaponPlace() const { return Matrix::Of(Figure.Skeleton.Bones[RightWeapon].At, {}, {1, 1, 1}); }

// Both settings stay on the shape, so whatever is added later hangs on the weapon bone too, until
// they are set again.
Shape& Person::InHand(Shape& into) const
{
    into.Skin = Only(RightWeapon);
    into.Place = WeaponPlace();
    return into;
}

Matrix Person::ArmPlace() const
{
    return Matrix::Of(Figure.Skeleton.Bones[RightUpperarm].At, Quat::Euler(0, 0, Figures::Build::ArmAngle), {1, 1, 1});
}

Skin Person::ArmSkin() const
{
    const Skin arm = Near(Figure.Skeleton, {RightUpperarm, RightForearm, RightHand}, 0.06f);
    const Vec3 shoulder = Figure.Skeleton.Bones[RightUpperarm].At;
    const Vec3 way = (Figure.Skeleton.Bones[RightHand].At - shoulder).Normalized();
    // along is the distance past the shoulder joint towards the hand. Beyond 0.05 the arm bones
    // hold a point alone; inwards the clavicle takes over, wholly by -0.09.
    return Between(arm, Only(RightClavicle), [=](const Vec3& at) {
        const float along = Zelk::Engine::Dot(at - shoulder, way);
        return 0.75f * Smooth(0.05f, -0.05f, along) + 0.25f * Smooth(-0.03f, -0.09f, along);
    });
}

// ---- limbs

void Person::Hands(Shape& into, float bare) const
{
    BothSides(Figure.Skeleton, into, [&](Shape& hand) {
        hand.Skin = Near(Figure.Skeleton, {RightUpperarm, RightForearm, RightHand}, 0.03f);
        hand.Place = ArmPlace();
        hand.Ink(Lit(Face.Skin, 0.92f), Face.Skin);
        // Heights count down from the shoulder, so the wrist is negative. The top ring widens with
        // bare to suit the thicker arm: 0.029 at 0.18, 0.040 at 0.28.
        const float wrist = -(Figures::Build::Upperarm + Figures::Build::Forearm), s = Build.Woman ? 0.88f : 1.04f;
        // Fingers, half closed towards the front of the body.
        hand.Sheet(Tube({{{-0.012f, wrist - 0.118f * s, 0.035f}, 0.006f, 0.008f},
                         {{-0.014f, wrist - 0.128f * s, 0.018f}, 0.014f, 0.03f, .4f},
                         {{-0.006f, wrist - 0.1f * s, 0.006f}, 0.018f, 0.04f, .4f},
                         {{0, wrist - 0.06f * s, 0.002f}, 0.0185f, 0.041f, .3f},
                         {{0, wrist - 0.022f * s, 0}, 0.018f, 0.03f, .1f},
                         {{0, wrist + 0.03f, 0}, 0.0235f, 0.026f},
                         {{0, wrist + bare, 0}, 0.029f + (bare - 0.18f) * 0.11f, 0.031f + (bare - 0.18f) * 0.11f}}),
                   8, 8);
        hand.Lock(std::vector<Vec3>{{-0.004f, wrist - 0.02f, 0.02f},
                                    {-0.012f, wrist - 0.05f * s, 0.046f},
                                    {-0.02f, wrist - 0.088f * s, 0.05f}},
                  0.0145f, 0.0135f, {0, 0, 1}, 3, 0.55f);
    });
}

void Person::Legs(Shape& into) const
{
    const float hem = Build.Hem, thinner = hem > 0.55f ? 0.22f : 0.56f;    // short clothes hide little
    BothSides(Figure.Skeleton, into, [&](Shape& leg) {
        const float x = Build.Hip, b = 0.5f + 0.5f * Build.Bulk, w = Build.Woman ? 0.94f : 1;
        leg.Skin = Near(Figure.Skeleton, {RightThigh, RightCalf, RightFoot}, 0.07f);
        leg.Ink(Lit(Dress.Legs, 0.9f), Dress.Legs);
        const auto ring = [&](float y, float z, float wide, float deep) {    // thin where cloth has to fit over it
            // Up to the hem nothing changes; 0.14 above it the leg is at its thinnest. With a hem
            // of 0.3, a ring 0.088 wide at height 0.8 shrinks to 0.088 * 0.44 = 0.039.
            const float hidden = Smooth(hem, hem + 0.14f, y), size = 1 - thinner * hidden;
            return Ring{{x, y, z - 0.02f * hidden}, wide * size, deep * size};
        };
        // Starts at 0.29, under the boot's top at 0.35 and narrower than the boot, which hides the
        // join.
        leg.Sheet(Tube({ring(0.29f, 0, 0.056f * b * w, 0.06f * b * w), ring(0.36f, 0, 0.062f * b * w, 0.066f * b * w),
                        ring(0.48f, 0.012f, 0.062f * b * w, 0.066f * b * w), ring(0.62f, 0.01f, 0.076f * b, 0.08f * b),
                        ring(0.8f, 0, 0.088f * b, 0.096f * b), ring(0.92f, 0, 0.088f * b, 0.1f * b)}),
                  8, 6);
        // A soft boot with a turned-up toe.
        const Color boot = Dress.Boots;
        // With 8 rows the corners lie at eighths, so the last two, 0.875 and 1, take the Edge
        // colour.
        leg.Paint = [=, this](float, float v) { return v > 0.86f ? Dress.Edge : Lit(boot, 0.86f + 0.2f * v); };
        leg.Sheet(Tube({ring(0.04f, -0.022f, 0.036f * w, 0.044f), ring(0.1f, -0.02f, 0.04f * w, 0.046f),
                        ring(0.19f, -0.008f, 0.047f * w, 0.05f), ring(0.3f, 0, 0.061f * b * w, 0.065f * b),
                        ring(0.345f, 0.002f, 0.068f * b * w, 0.072f * b), ring(0.35f, 0.002f, 0.06f * b * w, 0.064f * b)}),
                  8, 8);
        leg.Skin = Near(Figure.Skeleton, {RightFoot, RightToe}, 0.05f);
        leg.Ink(Color::Of(232, 222, 200), boot);
        const Surface shoe = Tube({{{0, -0.075f, 0}, 0.024f, 0.018f},
                                   {{0, -0.06f, 0.004f}, 0.036f, 0.038f},
                                   {{0, 0, 0.012f}, 0.036f, 0.05f},
                                   {{0, 0.06f, 0}, 0.04f, 0.036f},
                                   {{0, 0.115f, -0.004f}, 0.036f, 0.026f},
                                   {{0, 0.155f, 0.008f}, 0.018f, 0.014f},
                                   {{0, 0.168f, 0.022f}, 0.002f, 0.002f}});
        // The back of the upright tube becomes the underside once it is laid down, so this colours
        // the sole.
        leg.Paint = [=](float u, float) { return std::cos(u * Turn) < -0.55f ? Color::Of(226, 216, 196) : boot; };
        leg.Sheet(
            [=](float u, float v) {    // lies along the ground
                // Length becomes Z and depth becomes height. Swapping two axes alone would mirror
                // the shoe and turn its faces inwards; the minus on X undoes that. The floor of
                // 0.002 flattens the sole, while the toe ends at 0.022 + 0.036 = 0.058, turned up.
                const Vec3 at = shoe(u, v);
                return Vec3{x - at.X * w, std::max(at.Z + 0.036f, 0.002f), at.Y * w + 0.006f};
            },
            8, 7);
    });
}

}
