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
    Person person(std::string("C_ZhuJue_") + stem + "_001", stem, build, face, dress);
    person.Skull();
    return person;
}

Shape& Held(Person& person, int bone)
{
    Shape& weapon = person.Piece("WuQi");
    weapon.Skin = Only(bone);
    weapon.Place = person.WeaponPlace(bone);
    return weapon;
}

Figure Done(Person& person, Arms arms)
{
    person.Finish();
    person.Figure.Looks = LooksOf(person, arms);
    person.Figure.Takes = PlayerMoves(person.Figure.Skeleton, person.Build, person.Stem, arms);
    person.Figure.Scale(person.Build.Size);
    return std::move(person.Figure);
}

/// Steel and dark red: who stands in front.
Figure Guardian(bool woman)
{
    const Color cloth = woman ? Color::Of(176, 44, 58) : Color::Of(58, 66, 92),
                plates = woman ? Color::Of(214, 206, 204) : Color::Of(116, 98, 88);
    const Color edge = woman ? Color::Of(96, 26, 40) : Color::Of(150, 40, 40), rim = woman ? Gold : Color::Of(206, 158, 84);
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
        hair.Ball(person.InHead({0, 1.0f, -0.76f}), Vec3{0.4f, 0.12f, 0.2f} * person.HeadSize(), 8, 3);
    } else {
        style.Fringe(-0.4f);
        style.TopKnot(rim, 0.42f);
        // A band around the forehead with a plate.
        hair.Ink(Lit(edge, 0.85f), edge);
        hair.Sheet([&](float u, float v) { return person.OnHead(u * 360, 26 + 9 * v + 4 * std::cos(u * 6.2832f), 0.2f); }, 18, 1);
        hair.Ink(rim, Lit(rim, 1.2f));
        hair.Disc(person.OnHead(0, 34, 0.23f), {0, 0.3f, 1}, 0.024f, 6, 0.008f);
    }
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.15f, .Open = 0.06f, .Sleeve = 0.042f, .SleeveEnd = 0.8f});
    Breastplate(person, body, plates, rim);
    Tassets(person, body, plates, rim, 0.3f);
    Belt(person, body, 1.0f, 0.085f, person.Dress.Sash, true);
    Bracers(person, body, plates, rim, 0.17f);
    person.Hands(body);
    Shape& shoulders = person.Piece("Jian");
    Pauldrons(person, shoulders, plates, rim, woman ? 0.9f : 1.12f);
    person.Legs(person.Piece("Jiao"));
    if (woman)
        Spear(Held(person, RightWeapon), Color::Of(120, 52, 44), Steel, Color::Of(208, 48, 48));
    else
        Saber(Held(person, RightWeapon), Steel, Color::Of(78, 46, 40), Gold);
    return Done(person, woman ? Arms::Spear : Arms::Blade);
}

/// Blue and white like the sky: lightning and wind.
Figure SkyMage(bool woman)
{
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
    hair.Skin = Only(Head);
    hair.Ink(Lit(Gold, 0.9f), Lit(Gold, 1.25f));
    hair.Box(person.InHead({0, 1.42f, -0.33f}), {0.26f, 0.012f, 0.012f});    // the pin through it
    hair.Ink(Color::Of(110, 190, 210));
    hair.Ball(person.InHead({0, 1.42f, -0.33f}) + Vec3{0.134f, 0, 0}, {0.014f, 0.014f, 0.014f}, 5, 4);
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = woman ? 0.21f : 0.19f, .Sleeve = 0.09f, .Drop = woman ? 0.17f : 0.19f});
    Coat(person, body, coat, 0.24f, 0.2f);
    Belt(person, body, 1.035f, 0.085f, person.Dress.Sash, true);
    person.Hands(body);
    person.Legs(person.Piece("Jiao"));
    Staff(Held(person, RightWeapon), Color::Of(96, 72, 60), Gold, woman ? Color::Of(120, 200, 250) : Color::Of(90, 170, 240));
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
        for (const float side : {-1.0f, 1.0f}) {
            style.Bun({side * 0.72f, 1.12f, -0.28f}, 0.4f);
            hair.Ink(Color::Of(240, 140, 160), Color::Of(255, 214, 220));
            for (int leaf = 0; leaf < 5; leaf++) {
                const float a = float(leaf) * 1.2566f;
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
    Fan(Held(person, RightWeapon), woman ? Color::Of(250, 240, 236) : Color::Of(232, 224, 196), cloth, Color::Of(120, 84, 60));
    return Done(person, Arms::Fan);
}

/// Black and crimson: fire.
Figure CrimsonMage()
{
    const Color edge = Color::Of(52, 24, 32);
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
        hair.Lock(std::vector<Vec3>{person.InHead({side * 0.3f, 1.16f, 0.14f}), person.InHead({side * 0.62f, 1.6f, 0.08f}),
                                    person.InHead({side * 1.1f, 1.86f, -0.1f})},
                  0.02f, 0.008f, {0, 0, 1}, 4);
        hair.Lock(std::vector<Vec3>{person.InHead({side * 0.4f, 1.1f, 0.14f}), person.InHead({side * 0.9f, 1.3f, 0.06f}),
                                    person.InHead({side * 1.36f, 1.36f, -0.08f})},
                  0.016f, 0.008f, {0, 0, 1}, 4);
    }
    hair.Ink(Color::Of(230, 60, 50), Color::Of(255, 150, 80));
    hair.Ball(person.InHead({0, 1.12f, 0.28f}), Vec3{0.14f, 0.17f, 0.1f} * person.HeadSize(), 6, 4);
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.22f, .Open = 0.09f, .Sleeve = 0.1f, .Drop = 0.21f});
    Belt(person, body, 1.05f, 0.12f, edge, false);
    Belt(person, body, 1.05f, 0.045f, Gold, true);
    Shawl(person, body, Color::Of(236, 120, 56));
    person.Hands(body);
    person.Legs(person.Piece("Jiao"));
    Torch(Held(person, RightWeapon), Color::Of(70, 34, 38), Gold, Color::Of(248, 128, 44));
    return Done(person, Arms::Torch);
}

/// Quick fists in orange and teal.
Figure Fighter()
{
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
    BothSides(person.Figure.Skeleton, fists, [&](Shape& fist) {
        fist.Skin = Only(RightHand);
        fist.Place = person.WeaponPlace(RightWeapon) * Matrix::Of({}, Quat::Euler(0, 0, Build::ArmAngle), {1, 1, 1});
        Knuckles(fist, Gold, edge);
    });
    return Done(person, Arms::Fists);
}

// ---- who lives and lurks here

Person Local(const char* name, const Build& build, const Face& face, const Dress& dress)
{
    Person person(std::string("Sakin_") + name + "_001", name, build, face, dress);
    person.Skull();
    return person;
}

Figure DoneInTown(Person& person, Arms arms)
{
    person.Finish();
    person.Figure.Takes = TownMoves(person.Figure.Skeleton, person.Build, person.Stem, arms);
    person.Figure.Scale(person.Build.Size);
    return std::move(person.Figure);
}

Figure Innkeeper()
{
    Person person = Local("Hanci", {.Shoulder = 0.176f, .Bulk = 1.32f, .Hem = 0.4f},
                          {.Skin = Color::Of(240, 196, 164), .Hair = Color::Of(58, 44, 40), .Smile = 1, .Moustache = true},
                          {.Cloth = Color::Of(150, 104, 70),
                           .Edge = Color::Of(92, 60, 46),
                           .Sash = Color::Of(92, 60, 46),
                           .Trim = KeyTrim(Color::Of(92, 60, 46), Color::Of(214, 174, 116))});
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.14f, .Sleeve = 0.056f, .SleeveEnd = 0.8f});
    Apron(person, body, Color::Of(232, 224, 206));
    Belt(person, body, 1.02f, 0.05f, person.Dress.Sash, true);
    Cap(person, body, Color::Of(92, 60, 46), Color::Of(196, 150, 90));
    Hair(person, body).Scalp(0.06f);
    person.Hands(body);
    person.Legs(body);
    return DoneInTown(person, Arms::None);
}

Figure Merchant()
{
    Person person = Local("Tuccar", {.Size = 0.98f, .Shoulder = 0.17f, .Bulk = 1.2f, .Hem = 0.14f},
                          {.Hair = Color::Of(40, 34, 38), .EyeTilt = 0.06f, .Smile = 0.8f, .Beard = true, .Moustache = true},
                          {.Cloth = Color::Of(104, 62, 122),
                           .Edge = Color::Of(58, 36, 76),
                           .Sash = Gold,
                           .Trim = CloudTrim(Color::Of(58, 36, 76), Gold)});
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.17f, .Sleeve = 0.075f, .Drop = 0.1f});
    Coat(person, body, Color::Of(196, 150, 74), 0.5f, 0.13f);
    Belt(person, body, 1.02f, 0.07f, Color::Of(58, 36, 76), true);
    Cap(person, body, Color::Of(58, 36, 76), Color::Of(206, 60, 50));
    Hair hair(person, body);
    hair.Scalp(0.06f);
    hair.Beard(0.08f);
    person.Hands(body);
    person.Legs(body);
    return DoneInTown(person, Arms::None);
}

Figure Elder()
{
    Person person = Local("Ihtiyar", {.Size = 0.94f, .Shoulder = 0.16f, .Bulk = 0.9f, .Hem = 0.1f},
                          {.Skin = Color::Of(236, 196, 168),
                           .Hair = Color::Of(226, 222, 218),
                           .EyeSize = 0.84f,
                           .Brow = 1.5f,
                           .BrowTilt = -0.5f,
                           .Smile = 0.5f,
                           .Old = true},
                          {.Cloth = Color::Of(122, 128, 136),
                           .Edge = Color::Of(70, 78, 92),
                           .Sash = Color::Of(150, 108, 74),
                           .Trim = CloudTrim(Color::Of(70, 78, 92), Color::Of(206, 210, 214))});
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.16f, .Sleeve = 0.085f, .Drop = 0.16f});
    Belt(person, body, 1.03f, 0.07f, person.Dress.Sash, true);
    Hair hair(person, body);
    hair.Scalp(0.05f, 52);
    hair.TopKnot(person.Dress.Sash, 0.3f);
    hair.Beard(0.24f);
    person.Hands(body);
    person.Legs(body);
    body.Skin = Only(RightWeapon);
    body.Place = person.WeaponPlace(RightWeapon);
    Staff(body, Color::Of(120, 86, 60), Color::Of(120, 86, 60), Color::Of(206, 120, 60));
    return DoneInTown(person, Arms::Staff);
}

Figure FlowerSeller()
{
    Person person = Local("Cicekci", {.Woman = true, .Size = 0.93f, .Shoulder = 0.144f, .Hem = 0.14f},
                          {.Hair = Color::Of(84, 54, 44), .Eyes = Color::Of(110, 80, 56), .Woman = true, .Smile = 0.9f},
                          {.Cloth = Color::Of(236, 178, 176),
                           .Edge = Color::Of(206, 96, 110),
                           .Sash = Color::Of(122, 168, 118),
                           .Trim = LeafTrim(Color::Of(246, 236, 220), Color::Of(122, 168, 118), Color::Of(226, 96, 116))});
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.19f, .Sleeve = 0.07f, .Drop = 0.08f});
    Belt(person, body, 1.05f, 0.11f, person.Dress.Sash, true);
    Hair hair(person, body);
    hair.Scalp(0.1f);
    hair.Bangs(5, 16);
    hair.Bun({0, 1.02f, -0.84f}, 0.5f);
    for (int i = 0; i < 5; i++) {
        body.Skin = Only(Head);
        body.Ink(Color::Of(226, 96, 116), Color::Of(255, 210, 214));
        body.Ball(person.OnHead(74 + 12 * std::cos(float(i) * 1.2566f), 40 + 12 * std::sin(float(i) * 1.2566f), 0.26f),
                  Vec3{0.13f, 0.13f, 0.13f} * person.HeadSize(), 5, 3);
    }
    person.Hands(body);
    person.Legs(body);
    return DoneInTown(person, Arms::None);
}

Figure Farmer()
{
    Person person = Local("Ciftci", {.Size = 0.98f, .Shoulder = 0.172f, .Hem = 0.66f},
                          {.Skin = Color::Of(226, 178, 142), .Hair = Color::Of(46, 38, 36), .Smile = 0.4f, .Stubble = true},
                          {.Cloth = Color::Of(110, 124, 92),
                           .Edge = Color::Of(78, 88, 66),
                           .Sash = Color::Of(176, 140, 92),
                           .Legs = Color::Of(136, 118, 92),
                           .Boots = Color::Of(120, 92, 62),
                           .Trim = KeyTrim(Color::Of(78, 88, 66), Color::Of(130, 144, 108))});
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.08f, .Sleeve = 0.056f, .SleeveEnd = 0.66f});
    Belt(person, body, 1.0f, 0.05f, person.Dress.Sash, true);
    Scarf(person, body, Color::Of(200, 110, 66), false);
    Hair(person, body).Scalp(0.06f);
    StrawHat(person, body, Color::Of(216, 180, 112));
    person.Hands(body);
    person.Legs(body);
    return DoneInTown(person, Arms::None);
}

Figure Watchman()
{
    const Color edge = Color::Of(44, 60, 92);
    Person person = Local("Nobetci", {.Size = 1.02f, .Shoulder = 0.18f, .Bulk = 1.08f, .Hem = 0.46f},
                          {.Hair = Color::Of(40, 34, 34), .BrowTilt = 0.5f, .Smile = -0.2f, .Moustache = true},
                          {.Cloth = Color::Of(72, 96, 136),
                           .Edge = edge,
                           .Sash = Color::Of(176, 60, 50),
                           .Trim = KeyTrim(edge, Color::Of(206, 200, 186))});
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.13f, .Open = 0.06f, .Sleeve = 0.044f, .SleeveEnd = 0.8f});
    Breastplate(person, body, Color::Of(132, 136, 146), Color::Of(196, 164, 100));
    Pauldrons(person, body, Color::Of(132, 136, 146), Color::Of(196, 164, 100));
    Belt(person, body, 1.0f, 0.08f, person.Dress.Sash, true);
    Bracers(person, body, person.Dress.Leather, edge, 0.17f);
    Hair(person, body).Scalp(0.06f);
    Cap(person, body, Color::Of(132, 136, 146), Color::Of(196, 60, 50));
    person.Hands(body);
    person.Legs(body);
    body.Skin = Only(RightWeapon);
    body.Place = person.WeaponPlace(RightWeapon);
    Spear(body, Color::Of(104, 66, 50), Steel, Color::Of(206, 48, 44));
    return DoneInTown(person, Arms::Spear);
}

Figure Bandit()
{
    Person person("Canavar_Haydut_001", "Haydut", {.Size = 1.03f, .Shoulder = 0.186f, .Bulk = 1.2f, .Hem = 0.6f},
                  {.Skin = Color::Of(222, 172, 138),
                   .Hair = Color::Of(58, 40, 36),
                   .Eyes = Color::Of(120, 60, 40),
                   .Brow = 1.5f,
                   .BrowTilt = 1.3f,
                   .Smile = -0.6f,
                   .Scar = Color::Of(190, 96, 84)},
                  {.Cloth = Color::Of(92, 78, 62),
                   .Edge = Color::Of(60, 46, 40),
                   .Sash = Color::Of(140, 44, 40),
                   .Legs = Color::Of(74, 66, 58),
                   .Trim = KeyTrim(Color::Of(60, 46, 40), Color::Of(110, 84, 62))});
    person.Skull();
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.1f, .Open = 0.1f, .Sleeve = 0.06f, .SleeveEnd = 0.62f});
    Belt(person, body, 1.0f, 0.1f, person.Dress.Sash, true);
    Bracers(person, body, person.Dress.Leather, Color::Of(120, 112, 104), 0.2f);
    Scarf(person, body, Color::Of(140, 44, 40), true);
    Hair hair(person, body);
    hair.Scalp(0.14f);
    hair.Bangs(5, 22, 70);
    hair.Tail(0.16f, 0.06f);
    person.Hands(body);
    person.Legs(body);
    body.Skin = Only(RightWeapon);
    body.Place = person.WeaponPlace(RightWeapon);
    Axe(body, Color::Of(110, 76, 52), Color::Of(170, 174, 178));
    person.Finish();
    person.Figure.Takes = FoeMoves(person.Figure.Skeleton, person.Build, person.Stem, Arms::Blade);
    person.Figure.Scale(person.Build.Size);
    return std::move(person.Figure);
}

}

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

std::vector<Figure> Townsfolk()
{
    std::vector<Figure> all;
    all.push_back(Innkeeper());
    all.push_back(Merchant());
    all.push_back(Elder());
    all.push_back(FlowerSeller());
    all.push_back(Farmer());
    all.push_back(Watchman());
    all.push_back(Bandit());
    return all;
}

}
