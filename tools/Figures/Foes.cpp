/*
 * Builds the figures of the enemies, with their meshes, colours and movements, and Foes returns
 * them in one list. Bandits and the fire dancer are a Person dressed layer by layer, with takes
 * from FoeMoves. The giant uses a person's skeleton and FoeMoves as well, but its body is made of
 * boulders. Ghosts have a small skeleton of their own and takes computed here from sine waves.
 * Shapes keep settings such as Skin, Paint and Place between calls, so the order of the statements
 * matters throughout.
 */
#include "People.h"

#include "Clothes.h"
#include "Hair.h"
#include "Moves.h"
#include "Weapons.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

// A full circle in radians. On sheets u runs once around, so a wave with a whole number of turns
// in u closes at the seam; v runs from the bottom to the top.
constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// A band shares its cut, not its colours.
struct Gang {
    const char* Name;
    Color Cloth, Edge, Sash, Legs;
    Color Hair = Color::Of(58, 40, 36);
    // Masked also decides on the heavier build, the fiercer brow, the scar, and a tail in place of
    // a top knot. Without Axe the figure gets a saber.
    bool Masked = true, Axe = true;
};

Figure Bandit(const Gang& gang)
{
    Person person(std::string("Canavar_") + gang.Name + "_001", gang.Name,
                  {.Size = 1.03f, .Shoulder = 0.186f, .Bulk = gang.Masked ? 1.2f : 1.05f, .Hem = 0.6f},
                  {.Skin = Color::Of(222, 172, 138),
                   .Hair = gang.Hair,
                   .Eyes = Color::Of(120, 60, 40),
                   .Brow = 1.5f,
                   .BrowTilt = gang.Masked ? 1.3f : 0.5f,
                   .Smile = -0.6f,
                   .Scar = gang.Masked ? std::optional(Color::Of(190, 96, 84)) : std::nullopt},
                  {.Cloth = gang.Cloth,
                   .Edge = gang.Edge,
                   .Sash = gang.Sash,
                   .Legs = gang.Legs,
                   .Trim = KeyTrim(gang.Edge, Mixed(gang.Edge, Color::Of(220, 190, 140), 0.5f))});
    person.Skull();
    // Clothes, hair, hands, legs and weapon all go into this one shape.
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.1f, .Open = 0.1f, .Sleeve = 0.06f, .SleeveEnd = 0.62f});
    Belt(person, body, 1.0f, 0.1f, gang.Sash, true);
    Bracers(person, body, person.Dress.Leather, Color::Of(120, 112, 104), 0.2f);
    Scarf(person, body, gang.Sash, gang.Masked);
    Hair hair(person, body);
    hair.Scalp(0.14f);
    hair.Bangs(5, 22, 70);
    if (gang.Masked)
        hair.Tail(0.16f, 0.06f);
    else
        hair.TopKnot(gang.Sash, 0.36f);
    person.Hands(body);
    person.Legs(body);
    // Has to come before either weapon, which is then built into the same shape. Both count as
    // Arms::Blade, so axe and saber share their movements.
    person.InHand(body);
    if (gang.Axe)
        Axe(body, Color::Of(110, 76, 52), Color::Of(170, 174, 178));
    else
        Saber(body, Color::Of(206, 214, 222), gang.Edge, gang.Sash);
    return person.Done(FoeMoves, Arms::Blade);
}

Figure FireDancer()
{
    const Color edge = Color::Of(70, 20, 22), gold = Color::Of(240, 170, 70);
    // Woman is given twice because the build shapes the body and the face only its painting.
    Person person("Canavar_AtesDansci_001", "AtesDansci", {.Woman = true, .Size = 0.98f, .Shoulder = 0.147f, .Hem = 0.3f},
                  {.Hair = Color::Of(172, 52, 30),
                   .Eyes = Color::Of(220, 110, 40),
                   .Woman = true,
                   .EyeTilt = 0.1f,
                   .BrowTilt = 0.5f,
                   .Smile = 0.6f,
                   .Lids = Color::Of(220, 80, 40)},
                  {.Cloth = Color::Of(226, 84, 34), .Edge = edge, .Sash = gold, .Trim = FlameTrim(edge, gold)});
    person.Skull();
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.22f, .Open = 0.1f, .Sleeve = 0.08f, .SleeveEnd = 0.7f});
    Belt(person, body, 1.05f, 0.08f, gold, true);
    Hair hair(person, body);
    hair.Scalp(0.12f);
    hair.Fringe(0.1f);
    hair.Tail(0.44f, 0.08f);
    person.Hands(body);
    person.Legs(body);
    Torch(person.InHand(body), Color::Of(70, 34, 38), gold, Color::Of(248, 128, 44));
    return person.Done(FoeMoves, Arms::Torch);
}

/// Boulders in the shape of a man, with moss on his shoulders.
Figure StoneGiant()
{
    const Build build{.Size = 1.12f, .Shoulder = 0.25f, .Hip = 0.13f, .Bulk = 1.6f, .Hem = 0.9f};
    Figure giant;
    giant.Name = "Canavar_TasDev_001";
    giant.Skeleton = PersonSkeleton(build);
    Shape& body = giant.Add("TasDev_001|body");
    const auto boulder = [&](int bone, const Vec3& at, const Vec3& radius, float moss = 0) {
        // Each boulder follows a single bone, so the stone moves as a whole and doesn't bend at
        // the joints.
        body.Skin = Only(bone);
        body.Paint = [=](float u, float v) {
            // Brightness climbs from 0.78 below to 1.08 above, give or take 0.08 in three waves
            // around. The height of the boulder shifts these waves, so that boulders at different
            // heights don't look alike.
            const Color stone = Lit(Color::Of(134, 128, 120), 0.78f + 0.3f * v + 0.08f * std::sin(u * Turn * 3 + at.Y * 20));
            // Moss starts a little above the middle and is thickest towards the top, with a wavy
            // border. The default of 0 leaves the stone bare.
            return Mixed(stone, Color::Of(98, 124, 66), moss * Smooth(0.55f, 0.85f, v + 0.08f * std::sin(u * Turn * 4)));
        };
        body.Sheet(
            [=](float u, float v) {    // a ball with dents
                // around is 0 at both poles and 1 halfway up. It also scales the dents, so the
                // poles stay closed points while the girth varies between 0.91 and 1.09 of the
                // radius.
                const float around = std::sin(v * Turn / 2),
                            dent = 1 + 0.09f * around * std::sin(u * Turn * 2 + at.X * 30 + v * 9);
                return at
                       + Vec3{std::sin(u * Turn) * around * radius.X, -std::cos(v * Turn / 2) * radius.Y,
                              std::cos(u * Turn) * around * radius.Z}
                             * dent;
            },
            9, 6);
    };
    const auto at = [&](int bone) { return giant.Skeleton.Bones[size_t(bone)].At; };
    boulder(Pelvis, {0, 0.93f, 0}, {0.21f, 0.15f, 0.17f});
    boulder(Spine, {0, 1.08f, 0.02f}, {0.2f, 0.13f, 0.18f});
    boulder(Chest, {0, 1.27f, 0}, {0.3f, 0.2f, 0.23f}, 0.8f);
    boulder(Head, {0, 1.54f, 0.04f}, {0.14f, 0.13f, 0.14f}, 0.5f);
    boulder(Head, {0, 1.585f, 0.11f}, {0.12f, 0.035f, 0.08f});    // the brow
    for (const bool right : {false, true}) {
        const float side = right ? 1 : -1;
        // Relies on the bones of a limb following one another in the enumeration: arm + 1 and arm
        // + 2 are the next joints down, and so for the leg.
        const int arm = right ? RightUpperarm : LeftUpperarm, leg = right ? RightThigh : LeftThigh;
        boulder(arm, at(arm), {0.13f, 0.125f, 0.13f}, 1);
        boulder(arm, Lerp(at(arm), at(arm + 1), 0.62f), {0.085f, 0.11f, 0.09f});
        boulder(arm + 1, Lerp(at(arm + 1), at(arm + 2), 0.5f), {0.105f, 0.13f, 0.105f});
        boulder(arm + 2, Lerp(at(arm + 1), at(arm + 2), 1.3f), {0.11f, 0.11f, 0.12f});
        boulder(leg, Lerp(at(leg), at(leg + 1), 0.4f), {0.115f, 0.2f, 0.12f});
        boulder(leg + 1, Lerp(at(leg + 1), at(leg + 2), 0.4f), {0.105f, 0.19f, 0.11f});
        boulder(leg + 2, at(leg + 2) + Vec3{0, -0.02f, 0.05f}, {0.11f, 0.07f, 0.17f});
        // The last boulder left Skin on the foot, so the eye must be tied to the head again. It
        // sits just under the brow, whose lower edge is at 1.55, and hardly breaks the front of
        // the head. The next boulder sets Skin and Paint anew.
        body.Skin = Only(Head);
        body.Ink(Color::Of(255, 196, 80));
        body.Ball({side * 0.052f, 1.545f, 0.168f}, {0.022f, 0.016f, 0.014f}, 6, 4);
    }
    // Takes are recorded at the unscaled size, and Scale then enlarges bones, mesh and hips
    // together. Takes made after it from the larger skeleton would not go through this step.
    giant.Finish();
    giant.Takes = FoeMoves(giant.Skeleton, build, "TasDev", Arms::Fists);
    giant.Scale(build.Size);
    return giant;
}

/// A long robe that nobody wears: it drifts above the ground, with hair over a pale face and arms that reach out.
Figure Ghost(const char* name, const Color& pale, const Color& deep, const Color& hair, const Color& eyes)
{
    Figure ghost;
    ghost.Name = std::string(name) + "_001";
    // The order gives the indices used below: 0 root, 1 spine, 2 head, 3 and 4 tail. Places are in
    // the space of the model, not of the parent. Root and spine share one place, so the upper body
    // can turn without the tail.
    ghost.Skeleton.Add("Bip01", -1, {0, 1.05f, 0});
    ghost.Skeleton.Add("Bip01 Spine", 0, {0, 1.05f, 0});
    ghost.Skeleton.Add("Bip01 Head", 1, {0, 1.35f, 0});
    ghost.Skeleton.Add("Bip01 Tail", 0, {0, 0.8f, 0});
    ghost.Skeleton.Add("Bip01 Tail1", 3, {0, 0.5f, -0.05f});
    Shape& s = ghost.Add(ghost.Name + "|body");
    s.Shade = 0.5f;
    // Set once and kept for all that follows, so sleeves, face and hair are spread over these same
    // bones. There are none for the arms.
    s.Skin = Near(ghost.Skeleton, {0, 1, 2, 3, 4}, 0.25f);
    // Deep at the hem and pale further up. The seven stripes use the same wave as the seven folds
    // of the sheet below, so the folds that stand out are the paler ones.
    s.Paint = [=](float u, float v) { return Mixed(deep, pale, Smooth(0, 0.6f, v) + 0.16f * std::cos(u * Turn * 7)); };
    s.Sheet(
        [](float u, float v) {    // torn at the hem, and drawn out behind
            // Rings from the hem to the neck, each with its middle and its half width and half
            // depth. The lower ones lie ever further back, which draws the robe out behind.
            const Vec3 at = Tube({{{0, 0.3f, -0.26f}, 0.17f, 0.1f},
                                  {{0, 0.5f, -0.12f}, 0.22f, 0.16f},
                                  {{0, 0.8f, -0.02f}, 0.19f, 0.14f},
                                  {{0, 1.05f, 0}, 0.14f, 0.105f},
                                  {{0, 1.24f, 0}, 0.18f, 0.115f},
                                  {{0, 1.35f, -0.01f}, 0.16f, 0.09f},
                                  {{0, 1.4f, -0.01f}, 0.07f, 0.06f},
                                  {{0, 1.45f, 0}, 0.045f, 0.045f}})(u, v);
            // The cube keeps the tatters near the hem: 1 at v = 0, but only 0.125 at v = 0.5. The
            // hem at 0.3 m moves by at most 0.13 + 0.06 = 0.19 m, so its lowest tip stays above
            // the ground in the pose of the model.
            const float low = (1 - v) * (1 - v) * (1 - v);
            const Vec3 way{std::sin(u * Turn), 0, std::cos(u * Turn)};
            return at + way * (0.022f * std::cos(u * Turn * 7) * (1 - v))
                   + Vec3{0, (0.13f * std::cos(u * Turn * 7) + 0.06f * std::sin(u * Turn * 3)) * low, 0};
        },
        28, 12);
    for (const float side : {-1.0f, 1.0f}) {    // sleeves hang from arms that nobody sees
        // The sleeve is modelled hanging straight down from the shoulder at its origin; this place
        // then lifts it to reach forward.
        s.Place = Matrix::Of({side * 0.16f, 1.32f, 0}, Quat::Euler(-68, side * 10, 0), {1, 1, 1});
        s.Paint = [=](float, float v) { return Mixed(deep, pale, Smooth(0, 0.8f, v)); };
        s.Sheet(
            [](float u, float v) {
                const Vec3 at = Tube({{{0, -0.5f, -0.1f}, 0.065f, 0.14f},
                                      {{0, -0.36f, -0.05f}, 0.06f, 0.1f},
                                      {{0, -0.16f, 0}, 0.056f, 0.064f},
                                      {{0, 0, 0}, 0.062f, 0.066f},
                                      {{0, 0.06f, 0}, 0.01f, 0.01f}})(u, v);
                // Lifts only the back half of the opening, by up to 0.16, so that its edge runs
                // aslant: from -0.5 in front to -0.34 behind.
                return at + Vec3{0, 0.16f * std::max(0.0f, -std::cos(u * Turn)) * (1 - v) * (1 - v), 0};
            },
            10, 8);
        s.Ink(Lit(pale, 0.8f), pale);
        // Fingers begin at -0.42, hidden within the sleeve, and end at -0.62, past its edge.
        for (const float finger : {-1.0f, 0.0f, 1.0f})
            s.Lock(
                std::vector<Vec3>{{finger * 0.016f, -0.42f, 0}, {finger * 0.024f, -0.55f, 0}, {finger * 0.028f, -0.62f, -0.06f}},
                0.022f, 0.018f, {0, 0, 1}, 4, 0.2f);
        // Without this the other parts, from the head on, would be placed as if they hung from the
        // arm.
        s.Place = {};
    }
    s.Ink(Lit(pale, 0.86f), Lit(pale, 1.06f));
    s.Ball({0, 1.53f, 0.012f}, {0.1f, 0.132f, 0.108f}, 12, 9);
    // Balls set into one another, each standing out a little further. At x = 0.04 the face reaches
    // z = 0.111, the dark hollow 0.118 and the glowing eye 0.123, so none of them is swallowed.
    for (const float side : {-1.0f, 1.0f}) {
        s.Ink(Lit(hair, 0.7f));
        s.Ball({side * 0.04f, 1.53f, 0.1f}, {0.026f, 0.032f, 0.018f}, 8, 6);
        s.Ink(eyes);
        s.Ball({side * 0.04f, 1.528f, 0.114f}, {0.011f, 0.013f, 0.009f}, 6, 4);
    }
    s.Ink(Lit(hair, 0.7f));
    s.Ball({0, 1.455f, 0.094f}, {0.018f, 0.028f, 0.014f}, 8, 6);
    s.Paint = [=](float u, float v) { return Lit(hair, 0.8f + 0.3f * v + 0.22f * std::cos(u * Turn * 13)); };
    s.Sheet(
        [](float u, float v) {
            // Only the part from 0.13 to 0.87 of the way around is used. That leaves 0.26, about
            // 94 degrees, open in front for the face.
            const Vec3 at = Tube({{{0, 0.86f, -0.13f}, 0.13f, 0.04f},
                                  {{0, 1.1f, -0.1f}, 0.17f, 0.07f},
                                  {{0, 1.35f, -0.05f}, 0.135f, 0.105f},
                                  {{0, 1.52f, -0.01f}, 0.118f, 0.128f},
                                  {{0, 1.64f, -0.005f}, 0.088f, 0.1f},
                                  {{0, 1.69f, -0.01f}, 0.01f, 0.01f}})(0.13f + 0.74f * u, v);
            // Six waves fray the tips and fade out quickly towards the crown.
            return at + Vec3{0, 0.07f * std::cos(u * Turn * 6) * (1 - v) * (1 - v), 0};
        },
        18, 10);
    for (const float side : {-1.0f, 1.0f})    // and a strand over each temple
        for (const float out : {0.0f, 1.0f})
            s.Lock(std::vector<Vec3>{{side * 0.012f, 1.672f, 0.04f},
                                     {side * (0.07f + 0.012f * out), 1.6f, 0.1f - 0.02f * out},
                                     {side * (0.086f + 0.02f * out), 1.46f, 0.11f - 0.03f * out},
                                     {side * (0.08f + 0.03f * out), 1.2f + 0.1f * out, 0.135f}},
                   0.056f, 0.022f, {side * 0.5f, 0, 1}, 7, 0.1f);

    struct Drift {
        float Lean = 0, Ahead = 0, Up = 0;    // degrees and metres
    };
    // Records a clip from drift, which gets the share of the clip that has passed and returns only
    // what sets it apart. The swaying underneath is common to all clips.
    const auto add = [&](const char* clip, float length, bool loops, const std::function<Drift(float share)>& drift) {
        ghost.Takes.push_back(Record(ghost.Skeleton, name + std::string(clip), length, loops, [&](float time, float) {
            Stand stand(ghost.Skeleton);
            const Drift now = drift(time / length);
            // A loop makes exactly one turn, and the waves below use whole multiples of t, so its
            // last pose equals its first. Other clips sway at the pace of the 4 second idle clip
            // and, as their drift starts from zero, begin in its first pose.
            const float t = loops ? time / length * Turn : time / 4 * Turn;
            const Quat lean = Quat::Euler(now.Lean, 0, 0);
            stand.Places[0] = ghost.Skeleton.Bones[0].At + Vec3{0.05f * std::sin(t), 0.09f * std::sin(t * 2) + now.Up, now.Ahead};
            stand.Turns[0] = lean * Quat::Euler(4 * std::sin(t * 2 - 0.6f), 8 * std::sin(t), 5 * std::cos(t));
            // Each turn builds on that of its parent, so parents have to be set first: 0 before 1
            // and 3, 1 before 2, 3 before 4.
            stand.Set(ghost.Skeleton, 1, stand.Turns[0] * Quat::Euler(0, 0, 4 * std::cos(t - 0.5f)));
            // The head takes back 0.6 of the lean to keep looking ahead: at 34 degrees it tips
            // back by 20.4 against the body.
            stand.Set(ghost.Skeleton, 2,
                      stand.Turns[1]
                          * Quat::Euler(6 * std::sin(t * 2) - now.Lean * 0.6f, 14 * std::sin(t - 0.4f), 8 * std::sin(t)));
            // The tail swings later than the body, by 0.9 to 1.2 here and by 1.5 to 2 in its next
            // bone, so that it seems to be dragged along. The lean adds to its bend, and it
            // streams out behind at speed.
            stand.Set(ghost.Skeleton, 3,
                      stand.Turns[0]
                          * Quat::Euler(14 + 8 * std::sin(t * 2 - 1.2f) + now.Lean * 0.7f, 0, -12 * std::cos(t - 0.9f)));
            stand.Set(ghost.Skeleton, 4, stand.Turns[3] * Quat::Euler(12 * std::sin(t * 2 - 2), 0, -18 * std::cos(t - 1.5f)));
            return stand;
        }));
    };
    // Rises from 0 to 1 at half the share and falls back to 0, so a movement made with it ends
    // where it began.
    const auto swell = [](float share) { return std::sin(share * Turn / 2); };
    add("_HuXi_001", 4, true, [](float) { return Drift{}; });
    // The clips for moving differ in lean, height and length. As each loop holds one full sway, a
    // shorter one also sways faster: 1.2 seconds here against 4 when idle.
    add("_Zou_001", 2, true, [](float) { return Drift{.Lean = 12}; });
    add("_Pao_001", 1.2f, true, [](float) { return Drift{.Lean = 34}; });
    add("_ZhanDouHuXi", 2, true, [](float) { return Drift{.Lean = 8, .Up = 0.08f}; });
    add("_GongJi_001", 0.9f, false, [&](float share) {    // rears up and falls upon its prey
        // Rearing back peaks at share 0.2 and is over at 0.4. The lunge starts at a third, peaks
        // at 0.61 with a lean of 46 degrees and 0.5 m ahead, and is over at 0.89, so the two
        // overlap briefly and blend.
        const float back = swell(std::min(share * 2.5f, 1.0f)), forth = swell(std::clamp(share * 1.8f - 0.6f, 0.0f, 1.0f));
        return Drift{.Lean = 46 * forth - 22 * back, .Ahead = 0.5f * forth - 0.1f * back, .Up = 0.16f * back};
    });
    add("_ShouJi_001", 0.4f, false,
        [&](float share) { return Drift{.Lean = -30 * swell(share), .Ahead = -0.12f * swell(share)}; });
    add("_SiWang_001", 1.6f, false, [](float share) {    // sinks into the ground
        // Falls back during the first 0.4 and begins to sink at 0.25, before that is done. The
        // sinking of 2.1 m is more than the height of the hair, 1.69 m, plus the bobbing of 0.09
        // m, so nothing is left above the ground at the end.
        return Drift{.Lean = -50 * Smooth(0, 0.4f, share), .Up = -2.1f * Smooth(0.25f, 1, share)};
    });
    ghost.Finish();
    return ghost;
}

}

std::vector<Figure> Foes()
{
    std::vector<Figure> all;
    // Given by position, so this one depends on the order of the fields in Gang. The named ones
    // below must follow that order too, as C++ demands it.
    all.push_back(
        Bandit({"Haydut", Color::Of(92, 78, 62), Color::Of(60, 46, 40), Color::Of(140, 44, 40), Color::Of(74, 66, 58)}));
    all.push_back(Bandit({.Name = "Reis",
                          .Cloth = Color::Of(132, 34, 34),
                          .Edge = Color::Of(48, 30, 32),
                          .Sash = Color::Of(216, 164, 70),
                          .Legs = Color::Of(50, 42, 44),
                          .Hair = Color::Of(38, 30, 32)}));
    all.push_back(Bandit({.Name = "Golge",
                          .Cloth = Color::Of(48, 50, 64),
                          .Edge = Color::Of(28, 28, 38),
                          .Sash = Color::Of(94, 74, 130),
                          .Legs = Color::Of(36, 36, 46),
                          .Hair = Color::Of(30, 28, 34),
                          .Axe = false}));
    // The only bandit without a mask, hence with a lighter build, a top knot and no scar. Hair
    // isn't given and keeps the brown default.
    all.push_back(Bandit({.Name = "Talebe",
                          .Cloth = Color::Of(222, 216, 200),
                          .Edge = Color::Of(62, 96, 140),
                          .Sash = Color::Of(62, 96, 140),
                          .Legs = Color::Of(96, 104, 120),
                          .Masked = false,
                          .Axe = false}));
    all.push_back(FireDancer());
    all.push_back(StoneGiant());
    all.push_back(
        Ghost("Ruh", Color::Of(222, 236, 240), Color::Of(104, 152, 188), Color::Of(34, 38, 54), Color::Of(150, 226, 255)));
    all.push_back(
        Ghost("Karabasan", Color::Of(128, 104, 160), Color::Of(30, 22, 50), Color::Of(26, 20, 36), Color::Of(255, 150, 80)));
    return all;
}

}
