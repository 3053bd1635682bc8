/*
 * Builds the eight figures a player can be, each as a Person that is filled piece by piece and
 * then turned into a Figure. The builders share one path: Player sets up body, face and dress and
 * lays the skull, then come hair, clothes, hands, legs and what is held, and Done adds looks and
 * moves. A shape's Ink and Skin are set before the parts they are meant for, so lines within a
 * piece cannot be reordered freely.
 */
#include "People.h"

#include "Clothes.h"
#include "Hair.h"
#include "Looks.h"
#include "Moves.h"
#include "Weapons.h"

#include <cmath>

namespace Figures {

namespace {

const Color Gold = Color::Of(222, 176, 88), Steel = Color::Of(206, 214, 222), White = Color::Of(244, 238, 226),
            Ink = Color::Of(44, 36, 42);

Person Player(const char* stem, const Build& build, const Face& face, const Dress& dress)
{
    // The stem `HuoFaShi`, for example, gives the name `C_ZhuJue_HuoFaShi_001`. The bare stem goes
    // along too, since clip names begin with it, so no two players may share one.
    Person person(std::string("C_ZhuJue_") + stem + "_001", stem, build, face, dress);
    person.Skull();
    return person;
}

// For what is held in one hand. Fighter does without it, because knuckles sit on both.
Shape& Held(Person& person) { return person.InHand(person.Piece("WuQi")); }

Figure Done(Person& person, Arms arms)
{
    // The looks are worked out from the person, so this comes after all the pieces are in place
    // and before Person::Done hands out the figure. PlayerMoves is passed as a function, not
    // called here. `arms` has to name the kind of weapon that was really built, as it decides how
    // the figure stands and strikes.
    person.Figure.Looks = LooksOf(person, arms);
    return person.Done(PlayerMoves, arms);
}

/// Steel and dark red: who stands in front.
Figure Guardian(bool woman)
{
    // The flag picks colours, measures, hair and weapon. Robe and armour are made by the same
    // calls for both, so a change to one of those calls shows on the man and the woman alike.
    const Color cloth = woman ? Color::Of(176, 44, 58) : Color::Of(58, 66, 92),
                plates = woman ? Color::Of(214, 206, 204) : Color::Of(116, 98, 88);
    const Color edge = woman ? Color::Of(96, 26, 40) : Color::Of(150, 40, 40), rim = woman ? Gold : Color::Of(206, 158, 84);
    // The named fields must keep the order in which their types declare them, or this does not
    // compile. Fields left out keep their defaults, as Size does for the man in Healer.
    Person person = Player(
        woman ? "NvZhanShi" : "NanZhanShi",
        woman ? Build{.Woman = true, .Size = 0.98f, .Shoulder = 0.152f, .Hem = 0.46f}
              : Build{.Size = 1.04f, .Shoulder = 0.186f, .Bulk = 1.16f, .Hem = 0.44f},
        woman ? Face{.Hair = Color::Of(78, 40, 34),
                     .Eyes = Color::Of(150, 92, 48),
                     .Woman = true,
                     .EyeTilt = 0.06f,
                     .BrowTilt = 0.4f,
                     .Smile = 0.2f,
                     .Mark = Color::Of(200, 48, 48)}
              : Face{.Hair = Color::Of(46, 34, 34), .Eyes = Color::Of(96, 62, 40), .Brow = 1.25f, .BrowTilt = 0.8f, .Smile = 0},
        {.Cloth = cloth, .Edge = edge, .Sash = woman ? Gold : Color::Of(178, 52, 44), .Trim = KeyTrim(edge, Gold)});
    Shape& hair = person.Piece("Fa");
    Hair style(person, hair);
    style.Scalp(0.1f);
    if (woman) {
        style.Fringe(0.5f);
        style.Tail(0.42f, 0.075f);
        style.Bun({0, 1.1f, -0.55f}, 0.34f);
        hair.Ink(Lit(Gold, 0.85f), Lit(Gold, 1.2f));
        // InHead takes a place in the head's own measure, but a ball's size is not converted, so
        // it is multiplied by HeadSize here. Without that the ornament would not grow or shrink
        // with the head.
        hair.Ball(person.InHead({0, 1.0f, -0.76f}), Vec3{0.4f, 0.12f, 0.2f} * person.HeadSize(), 8, 3);
    } else {
        style.Fringe(-0.4f);
        style.TopKnot(rim, 0.42f);
        // A band around the forehead with a plate.
        hair.Ink(Lit(edge, 0.85f), edge);
        // `u` runs once around the head and `v` across the band. The cosine lifts the front: at
        // `u` = 0 the band spans 30 to 39 degrees, at the back, `u` = 0.5, only 22 to 31. It has
        // the same value at `u` = 0 and `u` = 1, so the ends meet. The plate below sits at 34
        // degrees, within the front span, and at 0.23 instead of 0.2 so that it lies on top of the
        // band.
        hair.Sheet([&](float u, float v) { return person.OnHead(u * 360, 26 + 9 * v + 4 * std::cos(u * 6.2832f), 0.2f); }, 18, 1);
        hair.Ink(rim, Lit(rim, 1.2f));
        hair.Disc(person.OnHead(0, 34, 0.23f), {0, 0.3f, 1}, 0.024f, 6, 0.008f);
    }
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.15f, .Open = 0.06f, .Sleeve = 0.042f, .SleeveEnd = 0.8f});
    Breastplate(person, body, plates, rim);
    Tassets(person, body, plates, rim, 0.3f);
    // The colour is read back from the dress set up above, so changing Sash there changes the belt
    // with it.
    Belt(person, body, 1.0f, 0.085f, person.Dress.Sash, true);
    Bracers(person, body, plates, rim, 0.17f);
    person.Hands(body);
    Shape& shoulders = person.Piece("Jian");
    Pauldrons(person, shoulders, plates, rim, woman ? 0.9f : 1.12f);
    person.Legs(person.Piece("Jiao"));
    // This choice and the one passed to Done below belong together: spear with Arms::Spear, saber
    // with Arms::Blade. Change both or neither.
    if (woman)
        Spear(Held(person), Color::Of(120, 52, 44), Steel, Color::Of(208, 48, 48));
    else
        Saber(Held(person), Steel, Color::Of(78, 46, 40), Gold);
    return Done(person, woman ? Arms::Spear : Arms::Blade);
}

/// Blue and white like the sky: lightning and wind.
Figure SkyMage(bool woman)
{
    // Light and dark trade places: the woman wears a pale robe under a darker coat, the man a dark
    // robe under a pale one. Changing one colour alone can lose the contrast between the layers.
    const Color cloth = woman ? Color::Of(170, 200, 232) : Color::Of(72, 112, 176),
                coat = woman ? Color::Of(84, 126, 190) : Color::Of(186, 204, 228);
    const Color edge = Color::Of(44, 70, 128);
    Person person =
        Player(woman ? "NvFaShi" : "NanFaShi",
               woman ? Build{.Woman = true, .Size = 0.96f, .Shoulder = 0.146f, .Hem = 0.1f}
                     : Build{.Size = 1.01f, .Shoulder = 0.166f, .Bulk = 0.94f, .Hem = 0.1f},
               woman ? Face{.Hair = Color::Of(196, 206, 222),
                            .Eyes = Color::Of(70, 130, 200),
                            .Woman = true,
                            .Smile = 0.4f,
                            .Mark = Color::Of(86, 150, 220)}
                     : Face{.Hair = Color::Of(38, 40, 56), .Eyes = Color::Of(64, 110, 170), .BrowTilt = 0.3f, .Smile = 0.25f},
               {.Cloth = cloth,
                .Edge = edge,
                .Sash = woman ? White : Color::Of(206, 176, 104),
                .Boots = Color::Of(70, 82, 116),
                .Trim = CloudTrim(edge, Color::Of(226, 232, 244))});
    Shape& hair = person.Piece("Fa");
    Hair style(person, hair);
    style.Scalp(0.12f);
    style.Fringe(woman ? -0.3f : 0.2f);
    style.Mane(woman ? 0.46f : 0.3f, 1.02f);
    style.TopKnot(Lit(Gold, 1.1f), woman ? 0.3f : 0.42f);
    // The pin and its bead are stiff, so they follow the head bone alone. This has to come after
    // the mane, which is not meant to be bound by it.
    hair.Skin = Only(Head);
    hair.Ink(Lit(Gold, 0.9f), Lit(Gold, 1.25f));
    // One place serves both, although the knot is made with 0.3 for the woman and 0.42 for the
    // man. If the knot is moved, the pin and the bead have to be moved by hand.
    hair.Box(person.InHead({0, 1.42f, -0.33f}), {0.26f, 0.012f, 0.012f});    // the pin through it
    hair.Ink(Color::Of(110, 190, 210));
    // The 0.134 is added after InHead, so it is not in the head's measure but in the same one as
    // the pin's 0.26. It is just over half of that, and goes to one side only.
    hair.Ball(person.InHead({0, 1.42f, -0.33f}) + Vec3{0.134f, 0, 0}, {0.014f, 0.014f, 0.014f}, 5, 4);
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = woman ? 0.21f : 0.19f, .Sleeve = 0.09f, .Drop = woman ? 0.17f : 0.19f});
    Coat(person, body, coat, 0.24f, 0.2f);
    Belt(person, body, 1.035f, 0.085f, person.Dress.Sash, true);
    person.Hands(body);
    person.Legs(person.Piece("Jiao"));
    Staff(Held(person), Color::Of(96, 72, 60), Gold, woman ? Color::Of(120, 200, 250) : Color::Of(90, 170, 240));
    return Done(person, Arms::Staff);
}

/// Green as leaves, with a gourd of medicine.
Figure Healer(bool woman)
{
    const Color cloth = woman ? Color::Of(124, 180, 142) : Color::Of(84, 132, 104),
                edge = woman ? Color::Of(236, 236, 214) : Color::Of(52, 84, 68);
    Person person = Player(woman ? "NvYiSheng" : "NanYiSheng",
                           woman ? Build{.Woman = true, .Size = 0.95f, .Shoulder = 0.144f, .Hem = 0.16f}
                                 : Build{.Shoulder = 0.166f, .Bulk = 0.96f, .Hem = 0.24f},
                           woman ? Face{.Hair = Color::Of(96, 62, 44),
                                        .Eyes = Color::Of(86, 130, 70),
                                        .Lips = Color::Of(224, 120, 120),
                                        .Woman = true,
                                        .EyeTilt = -0.03f,
                                        .Smile = 0.7f}
                                 : Face{.Hair = Color::Of(70, 50, 40), .Eyes = Color::Of(84, 120, 70), .Smile = 0.5f},
                           {.Cloth = cloth,
                            .Edge = edge,
                            .Sash = woman ? Color::Of(232, 150, 156) : Color::Of(206, 190, 130),
                            .Legs = Color::Of(206, 200, 176),
                            .Boots = Color::Of(96, 82, 62),
                            .Trim = woman ? LeafTrim(edge, Color::Of(96, 150, 104), Color::Of(236, 132, 150))
                                          : LeafTrim(edge, Color::Of(176, 200, 140), Color::Of(244, 236, 214))});
    Shape& hair = person.Piece("Fa");
    Hair style(person, hair);
    style.Scalp(0.1f);
    if (woman) {    // two buns with flowers, loose hair behind
        style.Bangs(5, 15);
        style.Both({{60, 50, 0.16f}, {78, 24, 0.17f}, {82, 0, 0.1f}}, 0.2f, 0.1f, 1.3f);
        // Multiplying X by `side` mirrors a place to the other half of the head; height and depth
        // stay the same.
        for (const float side : {-1.0f, 1.0f}) {
            style.Bun({side * 0.72f, 1.12f, -0.28f}, 0.4f);
            hair.Ink(Color::Of(240, 140, 160), Color::Of(255, 214, 220));
            for (int leaf = 0; leaf < 5; leaf++) {
                const float a = float(leaf) * 1.2566f;
                // Five petals in a ring, 1.2566 being a fifth of a full turn. The first lies 0.13
                // to the side of the centre, the second about 0.04 to the side and 0.12 up. Only
                // the centre is mirrored by `side`, not the ring, so both flowers are turned the
                // same way.
                hair.Ball(person.InHead({side * 0.82f + 0.13f * std::cos(a), 0.94f + 0.13f * std::sin(a), 0.12f}),
                          Vec3{0.12f, 0.12f, 0.05f} * person.HeadSize(), 5, 3);
            }
        }
        style.Mane(0.3f, 0.94f);
    } else {
        style.Fringe(0.3f);
        style.TopKnot(cloth, 0.36f);
        style.Tail(0.2f, 0.05f);
    }
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = woman ? 0.2f : 0.16f, .Sleeve = woman ? 0.082f : 0.07f, .Drop = woman ? 0.13f : 0.08f});
    if (!woman)
        Coat(person, body, Color::Of(226, 218, 190), 0.5f, 0.13f);
    Belt(person, body, 1.05f, woman ? 0.11f : 0.08f, person.Dress.Sash, true);
    Gourd(person, body, Color::Of(206, 150, 78));
    person.Hands(body);
    person.Legs(person.Piece("Jiao"));
    // The fan takes `cloth` as one of its colours, so it changes along with the robe.
    Fan(Held(person), woman ? Color::Of(250, 240, 236) : Color::Of(232, 224, 196), cloth, Color::Of(120, 84, 60));
    return Done(person, Arms::Fan);
}

/// Black and crimson: fire.
Figure CrimsonMage()
{
    const Color edge = Color::Of(52, 24, 32);
    // Woman is set in the build and again in the face. These are separate fields, and the two have
    // to agree.
    Person person = Player("HuoFaShi", {.Woman = true, .Size = 0.98f, .Shoulder = 0.147f, .Hem = 0.08f},
                           {.Hair = Color::Of(44, 26, 34),
                            .Eyes = Color::Of(190, 70, 44),
                            .Lips = Color::Of(196, 40, 48),
                            .Woman = true,
                            .EyeTilt = 0.1f,
                            .BrowTilt = 0.3f,
                            .Smile = 0.5f,
                            .Mark = Color::Of(226, 70, 40),
                            .Lids = Color::Of(206, 70, 60)},
                           {.Cloth = Color::Of(168, 30, 44),
                            .Under = Color::Of(52, 26, 34),
                            .Edge = edge,
                            .Sash = Gold,
                            .Legs = Color::Of(60, 30, 38),
                            .Boots = Color::Of(52, 26, 32),
                            .Trim = FlameTrim(edge, Color::Of(240, 150, 56))});
    Shape& hair = person.Piece("Fa");
    Hair style(person, hair);
    style.Scalp(0.12f);
    style.Fringe(0.1f);
    style.Mane(0.52f, 1.05f);
    style.Bun({0, 1.34f, -0.3f}, 0.36f);
    for (const float side : {-1.0f, 1.0f}) {
        style.Bun({side * 0.46f, 1.24f, -0.34f}, 0.26f);
        hair.Ink(Lit(Gold, 0.85f), Lit(Gold, 1.3f));    // combs like flames
        // Each comb runs through three points, outward and up from near the bun. This one climbs
        // steeply, from 1.16 to 1.86; the next spreads wider and stays flatter, from 1.1 to 1.36.
        hair.Lock(std::vector<Vec3>{person.InHead({side * 0.3f, 1.16f, 0.14f}), person.InHead({side * 0.62f, 1.6f, 0.08f}),
                                    person.InHead({side * 1.1f, 1.86f, -0.1f})},
                  0.02f, 0.008f, {0, 0, 1}, 4);
        hair.Lock(std::vector<Vec3>{person.InHead({side * 0.4f, 1.1f, 0.14f}), person.InHead({side * 0.9f, 1.3f, 0.06f}),
                                    person.InHead({side * 1.36f, 1.36f, -0.08f})},
                  0.016f, 0.008f, {0, 0, 1}, 4);
    }
    hair.Ink(Color::Of(230, 60, 50), Color::Of(255, 150, 80));
    // Stands on the middle line at X = 0, so it is made once, outside the loop over the sides.
    hair.Ball(person.InHead({0, 1.12f, 0.28f}), Vec3{0.14f, 0.17f, 0.1f} * person.HeadSize(), 6, 4);
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.22f, .Open = 0.09f, .Sleeve = 0.1f, .Drop = 0.21f});
    // Two belts at the same 1.05: a dark one of 0.12 and a gold one of 0.045 over it, which leaves
    // dark showing beside the gold. Only the second passes true at the end, as the single belts of
    // the other figures do.
    Belt(person, body, 1.05f, 0.12f, edge, false);
    Belt(person, body, 1.05f, 0.045f, Gold, true);
    Shawl(person, body, Color::Of(236, 120, 56));
    person.Hands(body);
    person.Legs(person.Piece("Jiao"));
    Torch(Held(person), Color::Of(70, 34, 38), Gold, Color::Of(248, 128, 44));
    return Done(person, Arms::Torch);
}

/// Quick fists in orange and teal.
Figure Fighter()
{
    // This one teal also colours the sash, trim, ribbons, belt, bracers and knuckles, so changing
    // it recolours them all.
    const Color edge = Color::Of(36, 96, 100);
    Person person = Player("NvQuanShi", {.Woman = true, .Size = 0.94f, .Shoulder = 0.15f, .Bulk = 1.02f, .Hem = 0.68f},
                           {.Hair = Color::Of(66, 42, 38),
                            .Eyes = Color::Of(176, 106, 40),
                            .Woman = true,
                            .EyeSize = 1.06f,
                            .BrowTilt = 0.5f,
                            .Smile = 0.6f},
                           {.Cloth = Color::Of(226, 124, 48),
                            .Edge = edge,
                            .Sash = edge,
                            .Legs = Color::Of(232, 222, 200),
                            .Boots = Color::Of(70, 54, 50),
                            .Trim = KeyTrim(edge, Color::Of(250, 214, 130))});
    Shape& hair = person.Piece("Fa");
    Hair style(person, hair);
    style.Scalp(0.1f);
    style.Bangs(5, 14, 52);
    style.Both({{64, 48, 0.15f}, {80, 22, 0.16f}, {84, 2, 0.1f}}, 0.18f, 0.1f, 0.5f);
    for (const float side : {-1.0f, 1.0f}) {
        style.Bun({side * 0.66f, 1.14f, -0.34f}, 0.44f);
        hair.Ink(Lit(edge, 0.9f), Lit(edge, 1.2f));
        // Falls from the bun in three points, from 0.9 down to 0 in the head's measure, moving
        // outward and back on the way so that it hangs clear of the head.
        hair.Ribbon(std::vector<Vec3>{person.InHead({side * 0.8f, 0.9f, -0.5f}), person.InHead({side * 1.2f, 0.6f, -0.7f}),
                                      person.InHead({side * 1.3f, 0, -0.8f})},
                    0.03f, {0, 0, 1}, 3);
    }
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.1f, .Open = 0.1f, .Sleeve = 0.07f, .SleeveEnd = 0.62f});
    Belt(person, body, 1.03f, 0.1f, edge, true);
    Bracers(person, body, Color::Of(236, 226, 206), edge, 0.2f);
    person.Hands(body);
    person.Legs(person.Piece("Jiao"));
    Shape& fists = person.Piece("WuQi");
    // The function describes the right hand only, and BothSides sees to the pair. Skin and Place
    // are set first, because Knuckles builds with them.
    BothSides(person.Figure.Skeleton, fists, [&](Shape& fist) {
        fist.Skin = Only(RightHand);
        // WeaponPlace alone is not enough here: the knuckles also need a turn by the arm's angle
        // about Z. It uses the shared Build::ArmAngle, so it keeps up if that angle changes.
        fist.Place = person.WeaponPlace() * Matrix::Of({}, Quat::Euler(0, 0, Build::ArmAngle), {1, 1, 1});
        Knuckles(fist, Gold, edge);
    });
    return Done(person, Arms::Fists);
}

}

// Builds everything anew at each call, so keep the result rather than asking again. The order is
// fixed: man before woman for the first three kinds, then the two who exist only as women. Index
// 3, for example, is the woman from SkyMage. Adding new figures at the end leaves the existing
// indices as they are.
std::vector<Figure> Players()
{
    std::vector<Figure> all;
    all.push_back(Guardian(false));
    all.push_back(Guardian(true));
    all.push_back(SkyMage(false));
    all.push_back(SkyMage(true));
    all.push_back(Healer(false));
    all.push_back(Healer(true));
    all.push_back(CrimsonMage());
    all.push_back(Fighter());
    return all;
}

}
