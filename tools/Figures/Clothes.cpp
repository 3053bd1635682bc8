/*
 * Builds the clothes, armour, hats and belt things of a figure as sheets, tubes, ribbons and balls
 * added to a Shape, and paints the trim patterns. Each garment function first sets how the next
 * geometry follows the bones (Skin) and how it is coloured (Paint, Ink or Picture), then adds it;
 * these settings stay on the shape until replaced, so their order matters. Most surfaces are
 * functions of u and v: u goes round the body from the front towards +X, the right side, and v
 * climbs from the lower edge. Layers are kept apart by small distances from the trunk: robe 0.012,
 * coat 0.03, belt 0.036, breastplate 0.044.
 */
#include "Clothes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// What hangs from the waist: it swings, and lies on the thighs where they push.
Skin SkirtSkin(float top, float hem)
{
    return [=](const Vec3& at) {
        // Zero at the waist, where the cloth follows the pelvis alone, and one where the skirt
        // bones take over. A short skirt gets there 0.12 above its hem, a long one 0.42 below the
        // top: for top 1 and hem 0.5 that is 0.62, for hem 0.1 it is 0.58.
        const float low = Smooth(top - 0.03f, std::max(hem + 0.12f, top - 0.42f), at.Y);
        // Bone i sits at (i + 0.5) / SkirtBones of a turn, so the middle of the front lies between
        // two bones. There the angle is 0 and this gives -0.5, which wraps to SkirtBones - 0.5:
        // the last bone and, through the modulo below, bone 0 share the point equally.
        float around = std::atan2(at.X, at.Z) / Turn * SkirtBones - 0.5f;
        around = around < 0 ? around + SkirtBones : around;
        const int first = int(around) % SkirtBones;
        const float share = Smooth(around - std::floor(around));
        // The thigh pulls by at most 0.62, and only on the front half. It fades out near the
        // middle line, so that the switch from left to right thigh at X = 0 leaves no tear, and
        // also towards the waist and below the knee.
        const float thigh = 0.62f * Smooth(-0.15f, 0.6f, at.Z / std::hypot(at.X, at.Z)) * Smooth(0.02f, 0.07f, std::abs(at.X))
                            * Smooth(top - 0.04f, top - 0.2f, at.Y) * Smooth(0.26f, 0.6f, at.Y);
        // The pelvis and the two skirt bones divide what the thigh leaves over, so the four
        // weights add up to 1 for whatever low, share and thigh come to.
        return BoneWeights{{Pelvis, uint16_t(Skirt + first), uint16_t(Skirt + (first + 1) % SkirtBones),
                            uint16_t(at.X > 0 ? RightThigh : LeftThigh)},
                           {(1 - low) * (1 - thigh), low * (1 - share) * (1 - thigh), low * share * (1 - thigh), thigh}};
    };
}

/// A band in the pattern of the outfit.
void Border(Shape& into, const Surface& surface, int repeats)
{
    // The paint is set aside while the picture colours the band and put back at the end, so a
    // caller can go on with the colour it had set.
    const auto paint = std::exchange(into.Paint, {});
    into.Picture = [repeats](float u, float v) {    // there and back again
        const float at = u * float(repeats);
        // Across each repeat X runs from 0.505 up to 0.995 and back to 0.505. The pattern is
        // mirrored instead of cut, so neighbouring repeats meet at the same place of the picture,
        // and it stays just inside the range 0.5 to 1.
        return Vec2{1 - 0.5f * std::abs(2 * (at - std::floor(at)) - 1) * 0.98f - 0.005f, TrimLow + (TrimHigh - TrimLow) * v};
    };
    // Two columns for each repeat put an edge of the mesh on every turning point; with fewer, the
    // way there and back would be flattened out.
    into.Sheet(surface, repeats * 2, 1);
    into.Picture = nullptr;
    into.Paint = paint;
}

}

namespace {

/// Bands that cross on the chest, the left one on top; between them what is worn below.
void Collar(const Person& person, Shape& into)
{
    const Color edge = person.Dress.Edge;
    const Surface trunk = person.Trunk(0.012f);
    // A wedge that is a point at low and widens to half on either side at high. It fills the
    // opening between the bands.
    const auto patch = [&](float low, float high, float half, float out, const Color& color) {
        into.Ink(Lit(color, 0.92f), color);
        into.Sheet([=, &person](float u, float v) { return person.OnTrunk((u * 2 - 1) * half * v, low + (high - low) * v, out); },
                   4, 4);
    };
    const auto band = [&](std::vector<Vec3> places, float width, float out, const Color& color) {
        // The places are listed from the neck down, but v has to climb as on the other sheets. X
        // and Y are a position on the trunk; how far out it lies comes from out alone.
        std::reverse(places.begin(), places.end());
        into.Ink(Lit(color, 0.95f), color);
        into.Sheet(
            [=, &person](float u, float v) {
                // The direction is taken from a little before to a little after v, held within 0
                // and 1 so that the ends still have one. The width is then laid at right angles to
                // it, which keeps the band equally wide through its bends.
                const Vec3 at = Along(places, v),
                           way =
                               (Along(places, std::min(v + 0.02f, 1.0f)) - Along(places, std::max(v - 0.02f, 0.0f))).Normalized();
                return person.OnTrunk(at.X + way.Y * width * (u - 0.5f), at.Y - way.X * width * (u - 0.5f), out);
            },
            2, 9);
    };
    const float top = trunk(0, 0.93f).Y;    // above it the trunk turns into the neck
    // From here each piece lies further out than the one before, from 0.006 for the cloth below to
    // 0.021 for the left band. Keep that order when changing a distance, or the crossing bands cut
    // through each other. They all still use the trunk skin that Robe has set.
    patch(1.225f, top, 0.07f, 0.006f, person.Dress.Under);
    patch(1.3f, trunk(0, 1).Y - 0.002f, 0.05f, 0.011f, person.Face.Skin);
    band({{0.05f, top, 0}, {0.044f, 1.37f, 0}, {-0.012f, 1.25f, 0}}, 0.02f, 0.013f, person.Dress.Under);
    band({{0.066f, top, 0}, {0.073f, 1.37f, 0}, {0.012f, 1.23f, 0}, {-0.01f, 1.19f, 0}}, 0.036f, 0.015f, edge);
    band({{-0.05f, top, 0}, {-0.044f, 1.37f, 0}, {0.012f, 1.265f, 0}, {0.07f, 1.16f, 0}, {0.112f, 1.07f, 0}}, 0.02f, 0.018f,
         person.Dress.Under);
    band({{-0.066f, top, 0}, {-0.073f, 1.37f, 0}, {-0.016f, 1.24f, 0}, {0.05f, 1.12f, 0}, {0.09f, 1.03f, 0}}, 0.036f, 0.021f,
         edge);
    // It stands up behind the neck.
    into.Skin = Near(person.Figure.Skeleton, {Chest, Neck}, 0.05f);
    const float neck = person.Build.Woman ? 0.056f : 0.068f;
    into.Ink(Lit(edge, 0.9f), edge);
    // Leaves out the front 17 hundredths of a turn on either side, so the collar is open at the
    // throat and goes round the back only.
    into.Sheet(Part(Tube({{{0, 1.375f, -0.012f}, neck + 0.03f, neck + 0.014f},
                          {{0, 1.41f, -0.014f}, neck + 0.014f, neck + 0.008f},
                          {{0, 1.445f, -0.018f}, neck + 0.004f, neck + 0.004f}}),
                    0.17f, 0.83f, 0, 1),
               10, 2);
}

void Sleeves(const Person& person, Shape& into, const Cut& cut)
{
    const Color cloth = person.Dress.Cloth, edge = person.Dress.Edge;
    BothSides(person.Figure.Skeleton, into, [&](Shape& sleeve) {
        sleeve.Skin = person.ArmSkin();
        // In the space of the arm the shoulder is at 0 and Y falls along it, so the elbow is at
        // -Upperarm and the cuff at -length. SleeveEnd is a share of the whole arm: 1 ends at the
        // wrist.
        const float length = (Build::Upperarm + Build::Forearm) * cut.SleeveEnd, end = cut.Sleeve,
                    s = person.Build.Woman ? 0.86f : 1;
        const float b = 0.6f + 0.4f * person.Build.Bulk;
        const Skin arm = person.ArmSkin();
        const float elbow = -Build::Upperarm;
        if (cut.Drop > 0) {
            // The skin is asked for points that have already been placed on the body, so they are
            // brought back into the space of the arm before their hang is measured. The lower and
            // the further towards the body a point lies, the more it follows the sleeve bone.
            const Matrix back = person.ArmPlace().Inverse();
            sleeve.Skin = Between(arm, Only(RightSleeve), [=](const Vec3& at) {
                const Vec3 own = back.Point(at);
                return Smooth(0.05f, 0.05f + cut.Drop, -own.X) * Smooth(elbow * 0.9f, -length * 0.9f, own.Y);
            });
        }
        sleeve.Place = person.ArmPlace();
        // Zero for a narrow sleeve, up to an end of about 0.046; an end of 0.15 moves the cuff
        // back by 0.096. The rings below take part of it at the forearm and none at the elbow.
        const float drop = cut.Drop, back = std::max(0.0f, end * 0.92f - 0.042f);    // it lies on the raised arm
        const Surface tube =
            Tube({{{-0.3f * back, -length, -back}, end, end * 0.92f},
                  {{-0.2f * back, -length * 0.86f, -0.6f * back}, 0.6f * end + 0.02f * s, 0.55f * end + 0.021f * s},
                  {{0, elbow, 0}, 0.25f * end + 0.037f * s * b, 0.25f * end + 0.038f * s * b},
                  {{0, -0.12f, 0}, 0.055f * s * b, 0.057f * s * b},
                  {{-0.006f, -0.04f, 0}, 0.06f * s * b, 0.062f * s * b},
                  {{-0.028f, 0.024f, 0}, 0.05f * s * b, 0.054f * s * b},
                  {{-0.075f, 0.08f, 0}, 0.012f, 0.012f}});    // runs out on the shoulder
        const Surface hung = [=](float u, float v) {          // wide sleeves hang from the forearm, towards the body at rest
            Vec3 at = tube(u, v);
            // Only the half of the tube with u between 0.5 and 1 sinks, most at u = 0.75, and only
            // from the lower upper arm to the cuff. With a Drop of 0.2 the cuff is pulled 0.2
            // towards the body there, while its outer half keeps its shape.
            const float below = std::max(0.0f, -std::sin(u * Turn)), far = Smooth(elbow * 0.75f, -length, at.Y);
            at.X -= drop * below * far;
            return at;
        };
        sleeve.Paint = [=](float, float v) { return v < 0.07f ? edge : Lit(cloth, 0.9f + 0.16f * v); };
        // The rows at 0.055 and 0.08 stand close on both sides of 0.07, where the colour changes,
        // so the edge of the cuff stays sharp. The armour and hats with their own rows do the
        // same; move the rows together with the limit in the paint.
        const float rows[] = {0, 0.055f, 0.08f, 0.18f, 0.28f, 0.36f, 0.46f, 0.58f, 0.68f, 0.79f, 0.9f, 1};
        sleeve.Sheet(hung, 10, rows);
    });
}

/// It overlaps in front and hangs in folds.
void SkirtOf(const Person& person, Shape& into, const Cut& cut)
{
    // The hem must lie below the top, since the height of the border is divided by their distance.
    const float top = 1, hem = person.Build.Hem;
    into.Skin = SkirtSkin(top, hem);
    const Surface waist = person.Trunk(0.014f);
    const Surface skirt = [=](float u, float v) {
        // With Open 0 it runs from 0.03 to 1.06 of a turn, so the last 0.03 lies over the
        // beginning. With Open 0.2 it runs from 0.13 to 0.96 and leaves a gap in front.
        const float around = 0.03f + cut.Open * 0.5f + u * (1.03f - cut.Open), down = 1 - v, y = hem + (top - hem) * v;
        // Only X and Z come from the trunk. Below 0.84 the lowest outline is used again, so the
        // skirt hangs from the hips and the flare alone widens it.
        const Vec3 body = waist(around, std::clamp((y - 0.84f) / 0.6f, 0.0f, 0.3f));
        const float fold = cut.Folds * std::cos(around * Turn * 5) * Smooth(0.1f, 0.8f, down);
        const Vec3 way{std::sin(around * Turn), 0, std::cos(around * Turn)};
        // The hem is 0.02 higher in front and behind and as much lower at the sides. The last term
        // grows with u and lifts the overlapping end clear of the beginning under it.
        return Vec3{body.X, y + 0.02f * std::cos(around * Turn * 2) * down, body.Z}
               + way * (cut.Flare * down * (0.55f + 0.45f * down) + fold + 0.008f * u);
    };
    into.Paint = [cloth = person.Dress.Cloth](float, float v) { return Lit(cloth, 0.8f + 0.22f * v); };
    into.Sheet(skirt, 20, 6);
    Border(into, Part(Outside(skirt, 0.004f), 0, 1, 0, 0.05f / (top - hem) + 0.03f), 12);
}

}

// The trunk skin set first also serves the bands of the collar, so Collar has to come before
// anything that replaces it. The sleeves and the skirt set their own.
void Robe(const Person& person, Shape& into, const Cut& cut)
{
    const Color cloth = person.Dress.Cloth;
    const Surface trunk = person.Trunk(0.012f);
    into.Skin = person.TrunkSkin();
    into.Paint = [=](float, float v) { return Lit(cloth, 0.92f + 0.12f * v); };
    into.Sheet(trunk, 16, 10);
    Collar(person, into);
    Sleeves(person, into, cut);
    SkirtOf(person, into, cut);
}

void Belt(const Person& person, Shape& into, float height, float width, const Color& color, bool knot)
{
    into.Skin = Near(person.Figure.Skeleton, {Pelvis, Spine, Chest}, 0.08f);
    into.Paint = [=](float, float v) { return Lit(color, 0.86f + 0.2f * v); };
    const Surface trunk = person.Trunk(0.036f);
    // Turns heights into the v of the trunk, which starts at 0.84 and is 0.595 high. A belt 0.06
    // wide at height 1 goes from about 0.22 to 0.32.
    const float low = (height - width / 2 - 0.84f) / 0.595f, high = (height + width / 2 - 0.84f) / 0.595f;
    into.Sheet(
        [=](float u, float v) {
            const Vec3 at = trunk(u, low + (high - low) * v);
            return at + Vec3{std::sin(u * Turn), 0, std::cos(u * Turn)} * (0.008f * std::sin(v * Turn / 2));
        },
        16, 3);
    if (!knot)
        return;
    // The knot sits a little to the right of the middle, halfway up the belt. The ends that hang
    // from it go over to the sash bone within 0.3 below it, so they swing freely while the knot
    // stays with the pelvis.
    const Vec3 front = trunk(0.06f, (low + high) / 2);
    into.Ball(front + Vec3{0, 0, 0.012f}, {0.024f, 0.024f, 0.018f}, 6, 4);
    const float from = front.Y;
    into.Skin = [=](const Vec3& at) {
        const float low = Smooth(from, from - 0.3f, at.Y);
        return BoneWeights{{Pelvis, Sash, 0, 0}, {1 - low, low, 0, 0}};
    };
    for (const float side : {-1.0f, 1.0f}) {
        into.Paint = [=, &person](float, float v) { return v < 0.12f ? person.Dress.Edge : Lit(color, 0.8f + 0.2f * v); };
        // The right end falls to 0.41 below the knot and the left one to 0.31, so they don't hang
        // as twins.
        into.Ribbon(std::vector<Vec3>{front + Vec3{0, 0, 0.016f}, front + Vec3{0.02f * side, -0.1f, 0.045f},
                                      front + Vec3{0.035f * side + 0.01f, -0.24f, 0.07f},
                                      front + Vec3{0.045f * side + 0.01f, -0.36f - 0.05f * side, 0.09f}},
                    0.034f, {0.1f, 0, 1}, 6, 0.05f);
    }
}

void Coat(const Person& person, Shape& into, const Color& color, float hem, float flare)
{
    const Surface trunk = person.Trunk(0.03f);
    const float top = 1.385f;
    const Skin body = person.TrunkSkin();
    const Skin skirt = SkirtSkin(1, hem);
    // Both skins meet at 0.98. The skirt skin still follows the pelvis alone at that height, so
    // its swing begins below the change and not at it.
    into.Skin = [=](const Vec3& at) { return at.Y > 0.98f ? body(at) : skirt(at); };
    const auto coat = [=](float u, float v) {
        const float y = hem + (top - hem) * v, down = std::clamp((1.0f - y) / (1.0f - hem), 0.0f, 1.0f);
        // How far the front stands open on each side, in turns: 0.145 at the hem, 0.1 at the waist
        // and 0.055 at the top. The coat covers what is left between the two gaps.
        const float gap = 0.1f + 0.045f * down - 0.045f * Smooth(1.15f, 1.38f, y), around = gap + u * (1 - 2 * gap);
        const Vec3 body = trunk(around, std::clamp((y - 0.84f) / 0.6f, 0.0f, 0.92f));
        const Vec3 way{std::sin(around * Turn), 0, std::cos(around * Turn)};
        return Vec3{body.X, y, body.Z}
               + way * (flare * down * (0.6f + 0.4f * down) + 0.012f * std::cos(around * Turn * 6) * down);
    };
    into.Paint = [=](float u, float v) {    // it falls in folds, the deeper the lower
        return Lit(color, 0.84f + 0.2f * v + 0.09f * std::cos((0.1f + 0.8f * u) * Turn * 6) * (1 - v));
    };
    into.Sheet(coat, 18, 9);
    Border(into, Part(Outside(coat, 0.004f), 0, 1, 0, 0.07f), 11);
    for (const float side : {0.0f, 1.0f}) {    // along its front edges
        into.Ink(Lit(person.Dress.Edge, 0.9f), person.Dress.Edge);
        into.Sheet(
            [=](float u, float v) {
                // The strips take the outer 0.05 of u: 0 to 0.05 on one edge, 0.95 to 1 on the
                // other. They start at v = 0.07, where the border along the hem ends, and lie a
                // little further out than the border.
                return Outside(coat, 0.006f)(side + (u - (side > 0 ? 1.0f : 0.0f)) * 0.05f, 0.07f + 0.93f * v);
            },
            1, 9);
    }
}

void Shawl(const Person& person, Shape& into, const Color& color)
{
    BothSides(person.Figure.Skeleton, into, [&](Shape& half) {
        const float out = person.Build.Shoulder;
        // One line from the chest over the shoulder and down the back, so v = 0 is the front end
        // and v = 1 the tip behind. The band widens along it from 0.055 to 0.155.
        const std::vector<Vec3> line{person.OnTrunk(0.06f, 1.1f, 0.03f),
                                     person.OnTrunk(0.075f, 1.2f, 0.03f),
                                     person.OnTrunk(0.095f, 1.3f, 0.03f),
                                     {out - 0.035f, 1.37f, 0.06f},
                                     {out - 0.03f, 1.405f, -0.01f},
                                     {out - 0.02f, 1.34f, -0.11f},
                                     {out, 1.14f, -0.16f},
                                     {out + 0.03f, 0.9f, -0.21f},
                                     {out + 0.05f, 0.62f, -0.3f},
                                     {out + 0.1f, 0.36f, -0.37f}};
        half.Skin = [](const Vec3& at) {
            // Above 1.3 half of the hold goes to the clavicle, so the cloth rises with the
            // shoulder. From 1.2 down to 0.7 a skirt bone takes over, which lets the long end
            // swing with the clothes below.
            const float low = Smooth(1.2f, 0.7f, at.Y), arm = at.Y > 1.3f ? 0.5f : 0.0f;
            return BoneWeights{{Chest, RightClavicle, Skirt + 2, 0}, {(1 - low) * (1 - arm), (1 - low) * arm, low, 0}};
        };
        half.Paint = [=, &person](float, float v) { return Mixed(color, person.Dress.Cloth, Smooth(0.6f, 1, v) * 0.7f); };
        half.Sheet([&](float u, float v) { return Along(line, v) + Vec3{(u - 0.5f) * (0.055f + 0.1f * v), 0, 0}; }, 2, 20);
    });
}

// ---- armour

void Breastplate(const Person& person, Shape& into, const Color& plates, const Color& rim)
{
    into.Skin = person.TrunkSkin();
    const Surface body = person.Trunk(0.044f);
    const Surface trunk = [=](float u, float v) {    // cut out for the arms, and higher before the neck
        const float high = Smooth(0.5f, 0.78f, v);
        // The cosine is 1 in front and behind and -1 at the sides: the upper edge rises by 0.04 at
        // the neck and sinks by as much under the arms. Rows below v = 0.5 stay level.
        const Vec3 at = body(u, v + 0.04f * std::cos(u * Turn * 2) * high);
        return Vec3{at.X * (1 - 0.2f * high), at.Y, at.Z};
    };
    // Rows of scales: each row a step outwards and a shade lighter at its edge.
    constexpr int Rows = 6;
    for (int row = 0; row < Rows; row++) {
        // Rows start 0.075 apart but are 0.088 high, so each reaches 0.013 under the next. With
        // the lower edge pushed out by 0.009 and the upper one drawn in by 0.002, no gap shows
        // between them.
        const float low = 0.32f + 0.075f * float(row), high = low + 0.088f;
        into.Paint = [=](float u, float v) {
            return Lit(plates, (0.74f + 0.5f * (1 - v)) * (0.92f + 0.1f * std::cos(u * Turn * 12)));
        };
        into.Sheet(
            [=](float u, float v) {
                const Vec3 at = trunk(u, low + (high - low) * v);
                return at + Vec3{std::sin(u * Turn), 0, std::cos(u * Turn)} * (0.011f * (1 - v) - 0.002f);
            },
            18, 1);
    }
    into.Ink(Lit(plates, 1.1f), Lit(plates, 0.9f));
    const Surface yoke = person.Trunk(0.016f);    // closes it towards the neck
    // Starts at 0.76, below the upper edge of the last row at 0.783, and narrows to the closer
    // trunk at the neck. The rim that follows covers this seam.
    into.Sheet([=](float u, float v) { return trunk(u, 0.76f) * (1 - v) + yoke(u, 0.87f) * v; }, 18, 1);
    into.Ink(Lit(rim, 0.85f), rim);
    into.Sheet(Part(Outside(trunk, 0.012f), 0, 1, 0.74f, 0.775f), 18, 1);
    // A mirror on the chest.
    const Vec3 middle = person.OnTrunk(0, 1.2f, 0.046f);
    into.Ink(Lit(rim, 1.25f), Lit(rim, 0.9f));
    into.Disc(middle + Vec3{0, 0, 0.004f}, {0, 0.05f, 1}, 0.062f, 12, 0.012f);
    into.Ink(Lit(person.Dress.Sash, 1.2f), person.Dress.Sash);
    into.Disc(middle + Vec3{0, 0, 0.018f}, {0, 0.05f, 1}, 0.03f, 8, 0.01f);
}

void Pauldrons(const Person& person, Shape& into, const Color& plates, const Color& rim, float size)
{
    BothSides(person.Figure.Skeleton, into, [&](Shape& guard) {
        // The guard follows the upper arm a little more than the clavicle. The share is the same
        // everywhere, so the plates keep their shape when the arm is raised.
        guard.Skin = Between(Only(RightUpperarm), Only(RightClavicle), [](const Vec3&) { return 0.45f; });
        guard.Place = person.ArmPlace() * Matrix::Of({0.008f, 0.012f, 0}, Quat::Euler(0, 0, -16), Vec3{1, 1, 1} * size);
        for (int row = 0; row < 3; row++) {    // three plates that overlap like tiles
            // The plates start 0.056 apart and each is about 0.093 high, so they overlap by some
            // 0.037. Each lower one is 0.008 wider.
            const float y = 0.015f - 0.056f * float(row), wide = 0.082f + 0.008f * float(row);
            guard.Paint = [=](float, float v) { return v < 0.2f ? rim : Lit(plates, 0.8f + 0.35f * v); };
            const float rows[] = {0, 0.16f, 0.24f, 0.6f, 1};
            guard.Sheet(
                [=](float u, float v) {
                    // Covers 0.62 of a turn about the outer side, from -0.06 to 0.56, and is open
                    // towards the body. Upwards the dome draws the plate in to about half its
                    // width.
                    const float around = (u - 0.5f) * 0.62f + 0.25f, dome = std::cos(v * 1.35f);
                    return Vec3{std::sin(around * Turn) * wide * (0.35f + 0.65f * dome),
                                y - 0.074f + 0.094f * std::sin(v * 1.45f),
                                std::cos(around * Turn) * wide * 1.02f * (0.35f + 0.65f * dome)};
                },
                8, rows);
        }
    });
}

void Tassets(const Person& person, Shape& into, const Color& plates, const Color& rim, float length)
{
    BothSides(person.Figure.Skeleton, into, [&](Shape& plate) {
        const Surface trunk = person.Trunk(0.03f);
        plate.Skin = [=](const Vec3& at) {
            // The weights below the waist, 0.35, 0.45 and 0.2, add up to 1, so the plates swing
            // mostly with the skirt under them and a little with the thigh. The length must be
            // above 0.
            const float low = Smooth(1, 1 - length, at.Y);
            return BoneWeights{{Pelvis, uint16_t(Skirt), uint16_t(Skirt + 1), RightThigh},
                               {1 - low, low * 0.35f, low * 0.45f, low * 0.2f}};
        };
        constexpr int Rows = 4;
        for (int row = 0; row < Rows; row++) {
            // Each row is a fifth longer than its step. With a length of 0.4 the first goes from 1
            // to 0.88 and the second from 0.9 to 0.78.
            const float high = 1 - length * float(row) / Rows, low = high - length / Rows * 1.2f;
            plate.Paint = [=](float u, float v) {
                return v < 0.2f || u < 0.06f || u > 0.94f ? rim : Lit(plates, 0.74f + 0.4f * v);
            };
            const float rows[] = {0, 0.17f, 0.22f, 1};
            plate.Sheet(
                [=](float u, float v) {
                    const float around = 0.085f + 0.27f * u, y = low + (high - low) * v, down = (1 - y) / length;
                    // One outline of the hips serves all heights. The plates get their slant only
                    // from the distance added below, which grows with the way down and is greater
                    // at the lower edge of each row.
                    const Vec3 body = trunk(around, 0.1f);
                    return Vec3{body.X, y, body.Z}
                           + Vec3{std::sin(around * Turn), 0, std::cos(around * Turn)}
                                 * (0.012f + 0.1f * down + 0.012f * (1 - v));
                },
                6, rows);
        }
    });
}

void Bracers(const Person& person, Shape& into, const Color& color, const Color& rim, float length)
{
    BothSides(person.Figure.Skeleton, into, [&](Shape& bracer) {
        bracer.Skin = Near(person.Figure.Skeleton, {RightForearm, RightHand}, 0.02f);
        bracer.Place = person.ArmPlace();
        const float wrist = -(Build::Upperarm + Build::Forearm), s = person.Build.Woman ? 0.95f : 1;
        bracer.Paint = [=](float, float v) { return v < 0.12f || v > 0.88f ? rim : Lit(color, 0.86f + 0.24f * v); };
        // The pairs 0.1 and 0.14, 0.86 and 0.9 enclose the two limits of the rim at 0.12 and 0.88.
        const float rows[] = {0, 0.1f, 0.14f, 0.5f, 0.86f, 0.9f, 1};
        bracer.Sheet(Tube({{{0, wrist + 0.008f, 0}, 0.037f * s, 0.039f * s},
                           {{0, wrist + length * 0.5f, 0}, 0.044f * s, 0.046f * s},
                           {{0, wrist + length, 0}, 0.056f * s, 0.058f * s}}),
                     8, rows);
    });
}

// ---- things at the belt

void Gourd(const Person& person, Shape& into, const Color& color)
{
    const Vec3 at = person.Trunk(0.05f)(0.3f, 0.2f);
    // The same half share for every point: the gourd moves as one stiff piece, but still follows
    // the skirt it hangs on.
    into.Skin = Between(Only(Pelvis), Only(Skirt + 1), [](const Vec3&) { return 0.5f; });
    into.Ink(Lit(color, 0.8f), Lit(color, 1.1f));
    into.Sheet(Tube({{at + Vec3{0.02f, -0.15f, 0}, 0.004f, 0.004f},
                     {at + Vec3{0.02f, -0.13f, 0}, 0.042f, 0.042f},
                     {at + Vec3{0.02f, -0.09f, 0}, 0.048f, 0.048f},
                     {at + Vec3{0.015f, -0.05f, 0}, 0.02f, 0.02f},
                     {at + Vec3{0.012f, -0.022f, 0}, 0.03f, 0.03f},
                     {at + Vec3{0.01f, 0.004f, 0}, 0.01f, 0.01f}}),
               8, 9);
    into.Ink(person.Dress.Sash);
    into.Ribbon(std::vector<Vec3>{at + Vec3{0, 0.03f, 0}, at + Vec3{0.016f, -0.04f, 0.022f}, at + Vec3{0.02f, -0.2f, 0.03f}},
                0.012f, {1, 0, 0.4f}, 4, 0.03f);
}

void Apron(const Person& person, Shape& into, const Color& color)
{
    // The same skin as the skirt below, so that both swing together. With this hem the skirt bones
    // have full hold from 0.62 down.
    into.Skin = SkirtSkin(1, 0.5f);
    const Surface trunk = person.Trunk(0.02f);
    into.Paint = [=](float u, float v) {
        return v < 0.06f || u < 0.05f || u > 0.95f ? Lit(color, 0.72f) : Lit(color, 0.9f + 0.14f * v);
    };
    into.Sheet(
        [=](float u, float v) {
            // Covers 0.17 of a turn on either side of the front. From height 1 down it moves away
            // from the body, to stay in front of a flaring skirt.
            const float around = (u - 0.5f) * 0.34f, y = 0.48f + 0.55f * v, down = std::clamp((1 - y) / 0.5f, 0.0f, 1.0f);
            const Vec3 body = trunk(around, std::clamp((y - 0.84f) / 0.6f, 0.0f, 0.3f));
            return Vec3{body.X, y, body.Z} + Vec3{std::sin(around * Turn), 0, std::cos(around * Turn)} * (0.01f + 0.15f * down);
        },
        8, 7);
}

void StrawHat(const Person& person, Shape& into, const Color& color)
{
    into.Skin = Only(Head);
    into.Paint = [=](float u, float v) {
        // Light and dark rings of straw. The sheet has 9 rows, so v * 9 is a whole number on each,
        // and the half keeps rounding errors from dropping it to the one before. Change both nines
        // together.
        return Lit(color, (int(v * 9 + 0.5f) % 2 ? 1.06f : 0.82f) * (0.96f + 0.06f * std::cos(u * Turn * 12)));
    };
    const float size = person.HeadSize();
    into.Sheet(
        [&](float u, float v) {
            // In head units: the brim is 2.35 wide at v = 0 and closes to the tip at v = 1.
            const float far = (1 - v) * 2.35f;
            return person.InHead({std::sin(u * Turn) * far, 0.72f + 1.0f * std::pow(v, 0.8f), std::cos(u * Turn) * far - 0.1f});
        },
        16, 9);
    into.Ink(Lit(color, 0.6f));
    for (const float side : {-1.0f, 1.0f})
        into.Ribbon(std::vector<Vec3>{person.InHead({side * 1.02f, 0.86f, 0}), person.InHead({side * 1.0f, -0.3f, 0.2f}),
                                      person.InHead({side * 0.2f, -1.16f, 0.5f})},
                    size * 0.1f, {side, 0, 0.3f}, 4);
}

void Cap(const Person& person, Shape& into, const Color& cloth, const Color& button)
{
    into.Skin = Only(Head);
    into.Paint = [=](float u, float v) {
        return v < 0.2f ? Lit(button, 0.8f) : Lit(cloth, 0.86f + 0.2f * v + 0.05f * std::cos(u * Turn * 6));
    };
    const float rows[] = {0, 0.18f, 0.22f, 0.5f, 0.8f, 1};
    // OnHead takes degrees, round the head and upwards: from 26 above the middle to 90 at the
    // crown. The distance swells between the two, so the cap looks padded.
    into.Sheet([&](float u, float v) { return person.OnHead(u * 360, 26 + 64 * v, 0.2f + 0.05f * std::sin(v * 3)); }, 14, rows);
    into.Ink(button, Lit(button, 1.3f));
    into.Ball(person.InHead({0, 1.48f, -0.05f}), Vec3{0.14f, 0.14f, 0.14f} * person.HeadSize(), 6, 4);
}

void TallHat(const Person& person, Shape& into, const Color& cloth, const Color& band)
{
    into.Skin = Only(Head);
    into.Paint = [=](float u, float v) {    // with stars
        // Five columns of stars; v * 12 shifts them round as they climb, so they don't stand in
        // straight lines. The second cosine breaks the columns into single spots, and none comes
        // below v = 0.3.
        const bool star = v > 0.3f && std::cos(u * Turn * 5 + v * 12) > 0.93f && std::cos(v * 40) > 0.4f;
        return v < 0.14f || star ? band : Lit(cloth, 0.9f + 0.3f * v);
    };
    const float rows[] = {0, 0.12f, 0.16f, 0.4f, 0.6f, 0.8f, 1}, size = person.HeadSize();
    into.Sheet(Tube({{person.InHead({0, 0.62f, -0.06f}), 1.16f * size, 1.2f * size},
                     {person.InHead({0, 1.2f, -0.12f}), 0.92f * size, 0.94f * size},
                     {person.InHead({0, 1.9f, -0.2f}), 0.5f * size, 0.5f * size},
                     {person.InHead({0, 2.6f, -0.34f}), 0.03f * size, 0.03f * size}}),
               14, rows);
}

void Kerchief(const Person& person, Shape& into, const Color& color)
{
    into.Skin = Only(Head);
    into.Ink(Lit(color, 0.8f), Lit(color, 1.06f));
    into.Sheet(
        [&](float u, float v) {    // low behind, so that it can be tied there
            // The edge is at 38 degrees over the forehead and at 2 degrees behind. The knot at 12
            // degrees therefore lies on the cloth, and its greater distance keeps it outside.
            const float low = 20 + 18 * std::cos(u * Turn);
            return person.OnHead(u * 360, low + (90 - low) * v, 0.22f);
        },
        16, 4);
    const Vec3 knot = person.OnHead(180, 12, 0.28f);
    into.Ball(knot, Vec3{0.2f, 0.15f, 0.14f} * person.HeadSize(), 6, 4);
    for (const float side : {-1.0f, 1.0f})
        into.Ribbon(
            std::vector<Vec3>{knot, knot + Vec3{side * 0.03f, -0.05f, -0.02f}, knot + Vec3{side * 0.045f, -0.14f, -0.01f}}, 0.03f,
            {0, 0, 1}, 3, 0.045f);
}

void Scarf(const Person& person, Shape& into, const Color& color, bool mask)
{
    into.Skin = Near(person.Figure.Skeleton, {Chest, Neck}, 0.05f);
    into.Ink(Lit(color, 0.75f), Lit(color, 1.08f));
    into.Sheet(Tube({{{0, 1.37f, -0.01f}, 0.1f, 0.085f},
                     {{0, 1.4f, -0.005f}, 0.108f, 0.098f},
                     {{0, 1.44f, 0}, 0.09f, 0.085f},
                     {{0, 1.455f, 0}, 0.066f, 0.066f}}),
               12, 4);
    if (!mask)
        return;
    into.Skin = Only(Head);
    into.Sheet(
        [&](float u, float v) {
            // The mask narrows to 0.56 of the head at the chin and is 0.98 wide at its upper edge.
            // The root below bends it round the face: x = 0 is furthest in front, the sides lie
            // back.
            const float x = (u - 0.5f) * 2, wide = 0.98f - 0.42f * (1 - v);
            return person.InHead({x * wide * 1.06f, -1.22f + 0.86f * v,
                                  0.06f + std::sqrt(std::max(0.0f, 1 - x * x * 0.96f)) * (0.84f + 0.22f * v)});
        },
        8, 4);
}

// ---- patterns

namespace {
/// Two lines along the edges, and in between what `motif` draws.
Paint Bordered(const Color& ground, const Color& line, const std::function<void(Paint&)>& motif)
{
    Paint paint(128, 64, ground);
    paint.Each([](float, float y, const Color& color) { return Lit(color, 0.92f + 0.1f * y); });
    motif(paint);
    // The lines come after the motif, so they cover whatever it draws into the edges.
    paint.Box(0, 0.05f, 1, 0.12f, line);
    paint.Box(0, 0.88f, 1, 0.94f, line);
    return paint;
}
void Curl(Paint& paint, Vec2 at, float size, float turns, float side, float width, const Color& color)
{
    Vec2 last = at;
    for (int i = 0; i <= 26; i++) {
        const float t = float(i) / 26, angle = t * turns * Turn, far = size * t;
        // The picture is twice as wide as high, so Y counts double to keep the curl round. A side
        // of -1 mirrors it.
        const Vec2 next{at.X + side * std::cos(angle) * far, at.Y + std::sin(angle) * far * 2};
        if (i)
            paint.Stroke(last, next, width * (0.5f + 0.5f * t), color);
        last = next;
    }
}
}

Paint CloudTrim(const Color& ground, const Color& line)
{
    return Bordered(ground, line, [&](Paint& paint) {
        Curl(paint, {0.3f, 0.5f}, 0.13f, 1.6f, 1, 0.032f, line);
        Curl(paint, {0.72f, 0.52f}, 0.11f, 1.6f, -1, 0.028f, line);
        paint.Stroke({0.36f, 0.3f}, {0.66f, 0.3f}, 0.03f, line, 0.02f);
    });
}

Paint FlameTrim(const Color& ground, const Color& line)
{
    return Bordered(ground, line, [&](Paint& paint) {
        for (int i = 0; i < 4; i++) {
            // Tongues by turns 0.8 and 0.55 high. Each is two tapering strokes that bend to one
            // side and back, and the one in the colour of the ground then hollows out its foot, so
            // it must be drawn last.
            const float x = 0.125f + 0.25f * float(i), high = i % 2 ? 0.55f : 0.8f;
            paint.Stroke({x, 0.14f}, {x + 0.035f, high * 0.65f}, 0.16f, line, 0.07f);
            paint.Stroke({x + 0.035f, high * 0.65f}, {x - 0.02f, high}, 0.07f, line, 0.004f);
            paint.Stroke({x, 0.14f}, {x + 0.02f, high * 0.45f}, 0.07f, ground, 0.01f);
        }
    });
}

Paint LeafTrim(const Color& ground, const Color& line, const Color& flower)
{
    return Bordered(ground, line, [&](Paint& paint) {
        Vec2 last{0, 0.5f};
        for (int i = 1; i <= 24; i++) {
            const float x = float(i) / 24;
            // One whole wave: it begins and ends at 0.5, so the stem joins when the picture is
            // laid end to end. The leaves use the same formula to stay beside it.
            const Vec2 next{x, 0.5f + 0.16f * std::sin(x * Turn)};
            paint.Stroke(last, next, 0.016f, line);
            last = next;
        }
        for (int i = 0; i < 6; i++) {
            const float x = 0.08f + float(i) / 6, side = i % 2 ? 1.0f : -1.0f;
            paint.Spot({x, 0.5f + 0.16f * std::sin(x * Turn) + side * 0.13f}, {0.05f, 0.02f}, side * 0.6f, line);
        }
        for (int leaf = 0; leaf < 5; leaf++) {
            const float a = float(leaf) * Turn / 5;
            paint.Spot({0.5f + std::cos(a) * 0.045f, 0.5f + std::sin(a) * 0.09f}, {0.036f, 0.03f}, a, flower);
        }
        paint.Spot({0.5f, 0.5f}, {0.022f, 0.022f}, 0, Color::Of(250, 220, 120));
    });
}

Paint KeyTrim(const Color& ground, const Color& line)
{
    return Bordered(ground, line, [&](Paint& paint) {
        for (const float x : {0.0f, 0.5f}) {    // a square meander
            // One hook within half the width, from 0.03 to 0.4; drawn at 0 and again at 0.5. The
            // seven points give six strokes, so the loop starts at 1.
            const Vec2 way[] = {{0.03f, 0.24f}, {0.03f, 0.76f}, {0.4f, 0.76f}, {0.4f, 0.36f},
                                {0.18f, 0.36f}, {0.18f, 0.56f}, {0.29f, 0.56f}};
            for (size_t i = 1; i < std::size(way); i++)
                paint.Stroke({x + way[i - 1].X, way[i - 1].Y}, {x + way[i].X, way[i].Y}, 0.034f, line);
        }
    });
}

}
