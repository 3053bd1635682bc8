/*
 * Dresses the people of the town from a few cuts. Townsfolk lists who there is, with an Outfit of
 * colours for most of them, and a function for each trade chooses build, face, clothes, hair and
 * tool. They all begin with Local, which makes the Person and its skull, then add to one piece
 * called "Shen" and end with Done, which takes the moves and the way the arms are held. Tools are
 * added through InHand, since they are modelled around their own grip.
 */
#include "People.h"

#include "Clothes.h"
#include "Hair.h"
#include "Moves.h"
#include "Weapons.h"

namespace Figures {

namespace {

const Color Brass = Color::Of(222, 176, 88), Linen = Color::Of(232, 224, 206), Black = Color::Of(46, 38, 36),
            Grey = Color::Of(196, 190, 184);

/// What tells apart those who wear the same cut.
struct Outfit {
    // Filled by position, and five members in a row are colours, so two in the wrong order still
    // compile. What is left out at the end means black hair and not old.
    const char* Name;
    Color Cloth, Edge, Sash, Over;    // Over: a coat, an apron, a hat
    Color Hair = Black;
    bool Old = false;
};

// The start that all trades share. Hair and age come from the outfit and replace whatever the
// caller put into `face`, so setting them there has no effect. The name is built around the
// outfit's: "Hanci" becomes "Sakin_Hanci_001".
Person Local(const Outfit& outfit, const Build& build, Face face, const Paint& trim)
{
    face.Hair = outfit.Hair;
    face.Old = outfit.Old;
    const Dress dress{.Cloth = outfit.Cloth, .Edge = outfit.Edge, .Sash = outfit.Sash, .Trim = trim};
    Person person(std::string("Sakin_") + outfit.Name + "_001", outfit.Name, build, face, dress);
    person.Skull();
    return person;
}

// A stout man with a robe to below the knee: the hem is at 0.4, the knee joint at 0.49. The
// outfit's Over colours his apron, and Edge serves both the trim and the cap.
Figure Innkeeper()
{
    const Outfit outfit{"Hanci", Color::Of(150, 104, 70), Color::Of(92, 60, 46), Color::Of(92, 60, 46),
                        Linen,   Color::Of(58, 44, 40)};
    Person person =
        Local(outfit, {.Shoulder = 0.176f, .Bulk = 1.32f, .Hem = 0.4f},
              {.Skin = Color::Of(240, 196, 164), .Smile = 1, .Moustache = true}, KeyTrim(outfit.Edge, Color::Of(214, 174, 116)));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.14f, .Sleeve = 0.056f, .SleeveEnd = 0.8f});
    Apron(person, body, outfit.Over);
    Belt(person, body, 1.02f, 0.05f, outfit.Sash, true);
    Cap(person, body, outfit.Edge, Color::Of(196, 150, 90));
    Hair(person, body).Scalp(0.06f);
    person.Hands(body);
    person.Legs(body);
    return person.Done(TownMoves, Arms::None);
}

/// Who deals with goods or papers, in a coat over a long robe.
Figure Trader(const Outfit& outfit, float bulk, float beard, const Color& button)
{
    // `beard` is a switch and a measure in one: 0 gives a face with a moustache alone, anything
    // above it also sets the face's beard and is handed on to Hair. The hem at 0.14 ends just
    // above the foot joint at 0.09.
    Person person =
        Local(outfit, {.Size = 0.98f, .Shoulder = 0.17f, .Bulk = bulk, .Hem = 0.14f},
              {.EyeTilt = 0.06f, .Smile = 0.8f, .Beard = beard > 0, .Moustache = true}, CloudTrim(outfit.Edge, outfit.Sash));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.17f, .Sleeve = 0.075f, .Drop = 0.1f});
    Coat(person, body, outfit.Over, 0.5f, 0.13f);
    Belt(person, body, 1.02f, 0.07f, outfit.Edge, true);
    Cap(person, body, outfit.Edge, button);
    Hair hair(person, body);
    hair.Scalp(0.06f);
    // Asked again here so that no beard of zero length is added; the master of the feast is the
    // one who comes with 0.
    if (beard > 0)
        hair.Beard(beard);
    person.Hands(body);
    person.Legs(body);
    return person.Done(TownMoves, Arms::None);
}

/// Long robes, a long beard and a staff; `hat`: a tall one in place of bare white hair.
Figure Sage(const Outfit& outfit, bool hat, const Color& jewel)
{
    // `hat` decides more than the headgear: who wears one is taller, 0.99 against 0.94, has a
    // shorter beard and gets another limit for the scalp.
    Person person = Local(outfit, {.Size = hat ? 0.99f : 0.94f, .Shoulder = 0.16f, .Bulk = 0.9f, .Hem = 0.1f},
                          {.Skin = Color::Of(236, 196, 168), .EyeSize = 0.84f, .Brow = 1.5f, .BrowTilt = -0.5f, .Smile = 0.5f},
                          CloudTrim(outfit.Edge, Color::Of(206, 210, 214)));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.16f, .Sleeve = 0.085f, .Drop = 0.16f});
    Belt(person, body, 1.03f, 0.07f, outfit.Sash, true);
    Hair hair(person, body);
    hair.Scalp(0.05f, hat ? 40.0f : 52.0f);
    // Over is read only for the hat, which is why the old man without one can leave it empty in
    // the list. His knot is tied in the colour of his sash instead.
    if (hat)
        TallHat(person, body, outfit.Over, Brass);
    else
        hair.TopKnot(outfit.Sash, 0.3f);
    hair.Beard(hat ? 0.16f : 0.24f);
    person.Hands(body);
    person.Legs(body);
    // Shaft and metal get the same colour, so the crescent at the top looks carved from the same
    // wood.
    Staff(person.InHand(body), Color::Of(120, 86, 60), Color::Of(120, 86, 60), jewel);
    return person.Done(TownMoves, Arms::Staff);
}

/// Who works wears an apron; who doesn't, flowers in her hair.
enum class Adorned { Flowers, Kerchief, Apron };
// Three looks from one cut. Flowers and Kerchief share the long robe with the hem at 0.14; Apron
// has a shorter one, at 0.3, other sleeves and a narrower belt. The trim comes from the caller,
// unlike in the other trades, as some women wear leaves and others a key pattern.
Figure Woman(const Outfit& outfit, Adorned adorned, const Paint& trim)
{
    const bool works = adorned == Adorned::Apron;
    // Woman is set twice because body and face are described apart: once in the Build, once in the
    // Face.
    Person person = Local(outfit, {.Woman = true, .Size = works ? 0.96f : 0.93f, .Shoulder = 0.144f, .Hem = works ? 0.3f : 0.14f},
                          {.Eyes = Color::Of(110, 80, 56), .Woman = true, .Smile = 0.9f}, trim);
    Shape& body = person.Piece("Shen");
    Robe(person, body,
         works ? Cut{.Flare = 0.16f, .Sleeve = 0.05f, .SleeveEnd = 0.7f} : Cut{.Flare = 0.19f, .Sleeve = 0.07f, .Drop = 0.08f});
    if (works)
        Apron(person, body, outfit.Over);
    Belt(person, body, 1.05f, works ? 0.06f : 0.11f, outfit.Sash, true);
    Hair hair(person, body);
    hair.Scalp(0.1f);
    // Over changes its meaning with the look: here it colours the flowers, with Kerchief the cloth
    // on her head, with Apron the apron.
    if (adorned == Adorned::Flowers) {
        hair.Bangs(5, 16);
        hair.Bun({0, 1.02f, -0.84f}, 0.5f);
        body.Ink(outfit.Over, Mixed(outfit.Over, Linen, 0.7f));
        // Five blossoms on a ring around 74, 40, a fifth of a turn apart: the first at 86, 40, the
        // second at about 77.7, 51.4. Their size follows HeadSize, so they keep their proportion
        // to the head.
        for (int i = 0; i < 5; i++)
            body.Ball(person.OnHead(74 + 12 * std::cos(float(i) * 1.2566f), 40 + 12 * std::sin(float(i) * 1.2566f), 0.26f),
                      Vec3{0.13f, 0.13f, 0.13f} * person.HeadSize(), 5, 3);
    } else {
        hair.Fringe(works ? 0.4f : -0.2f);
        if (works)
            hair.Bun({0, 0.5f, -1.06f}, 0.42f);
        // With an apron Over is already taken, so the kerchief falls back on the sash's colour.
        Kerchief(person, body, works ? outfit.Sash : outfit.Over);
    }
    person.Hands(body);
    person.Legs(body);
    return person.Done(TownMoves, Arms::None);
}

// The shortest robe in town, with the hem at 0.66, well above the knee. Over is the straw of his
// hat; the scarf has a colour of its own that is in no outfit.
Figure Farmer()
{
    const Outfit outfit{"Ciftci", Color::Of(110, 124, 92), Color::Of(78, 88, 66), Color::Of(176, 140, 92),
                        Color::Of(216, 180, 112)};
    Person person =
        Local(outfit, {.Size = 0.98f, .Shoulder = 0.172f, .Hem = 0.66f},
              {.Skin = Color::Of(226, 178, 142), .Smile = 0.4f, .Stubble = true}, KeyTrim(outfit.Edge, Color::Of(130, 144, 108)));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.08f, .Sleeve = 0.056f, .SleeveEnd = 0.66f});
    Belt(person, body, 1.0f, 0.05f, outfit.Sash, true);
    Scarf(person, body, Color::Of(200, 110, 66), false);
    Hair(person, body).Scalp(0.06f);
    StrawHat(person, body, outfit.Over);
    person.Hands(body);
    person.Legs(body);
    return person.Done(TownMoves, Arms::None);
}

/// Bare arms, a leather apron and a hammer.
Figure Smith()
{
    // Over is the leather here and colours both apron and bracers. Hair stays black, as the outfit
    // names none.
    const Outfit outfit{"Demirci", Color::Of(168, 74, 52), Color::Of(92, 46, 38), Color::Of(70, 50, 42), Color::Of(112, 74, 50)};
    Person person = Local(outfit, {.Size = 1.03f, .Shoulder = 0.19f, .Bulk = 1.3f, .Hem = 0.6f},
                          {.Skin = Color::Of(226, 172, 136), .Brow = 1.4f, .BrowTilt = 0.4f, .Beard = true, .Moustache = true},
                          KeyTrim(outfit.Edge, Brass));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.08f, .Sleeve = 0.074f, .SleeveEnd = 0.36f});
    Apron(person, body, outfit.Over);
    Belt(person, body, 1.02f, 0.07f, outfit.Sash, false);
    Bracers(person, body, outfit.Over, outfit.Sash, 0.12f);
    Hair hair(person, body);
    hair.Scalp(0.05f);
    hair.Beard(0.1f);
    Kerchief(person, body, Color::Of(214, 196, 160));
    person.Hands(body, 0.36f);
    person.Legs(body);
    Hammer(person.InHand(body), Color::Of(120, 82, 54), Color::Of(126, 130, 140));
    // There is no pose for hammers among those used here: he holds his like a blade.
    return person.Done(TownMoves, Arms::Blade);
}

// `armour` chooses between plates and a coat, both in the colour Over. Spear, bracers and moves
// are the same either way, so the crier carries a spear as well.
Figure Watchman(const Outfit& outfit, bool armour)
{
    Person person = Local(outfit, {.Size = 1.02f, .Shoulder = 0.18f, .Bulk = 1.08f, .Hem = 0.46f},
                          {.BrowTilt = 0.5f, .Smile = -0.2f, .Moustache = true}, KeyTrim(outfit.Edge, Color::Of(206, 200, 186)));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.13f, .Open = 0.06f, .Sleeve = 0.044f, .SleeveEnd = 0.8f});
    if (armour) {
        Breastplate(person, body, outfit.Over, Brass);
        Pauldrons(person, body, outfit.Over, Brass);
    } else
        Coat(person, body, outfit.Over, 0.6f, 0.1f);
    Belt(person, body, 1.0f, 0.08f, outfit.Sash, true);
    // Local sets no Leather, so this colour isn't the outfit's; only the edge is.
    Bracers(person, body, person.Dress.Leather, outfit.Edge, 0.17f);
    Hair(person, body).Scalp(0.06f);
    // Armour and cap go together in one colour. With a coat the cap takes the sash's colour, to
    // stand out from it.
    Cap(person, body, armour ? outfit.Over : outfit.Sash, Color::Of(196, 60, 50));
    person.Hands(body);
    person.Legs(body);
    Spear(person.InHand(body), Color::Of(104, 66, 50), Color::Of(206, 214, 222), Color::Of(206, 48, 44));
    return person.Done(TownMoves, Arms::Spear);
}

/// Who teaches to fight: short robes, a knot of hair, and a sword.
Figure Master(const Outfit& outfit)
{
    // Age alone decides on beard and moustache: the young master has neither, the old one both.
    // Over isn't read in this function, so their outfits leave it empty.
    Person person = Local(outfit, {.Size = 1.01f, .Shoulder = 0.178f, .Bulk = 1.04f, .Hem = 0.42f},
                          {.Brow = 1.3f, .BrowTilt = 0.4f, .Smile = 0.1f, .Beard = outfit.Old, .Moustache = outfit.Old},
                          KeyTrim(outfit.Edge, Color::Of(206, 200, 186)));
    Shape& body = person.Piece("Shen");
    Robe(person, body, {.Flare = 0.13f, .Open = 0.08f, .Sleeve = 0.06f, .SleeveEnd = 0.76f});
    Belt(person, body, 1.02f, 0.1f, outfit.Sash, true);
    Bracers(person, body, person.Dress.Leather, outfit.Edge, 0.16f);
    Hair hair(person, body);
    hair.Scalp(0.08f);
    hair.Fringe(-0.3f);
    hair.TopKnot(outfit.Sash, 0.4f);
    if (outfit.Old)
        hair.Beard(0.12f);
    person.Hands(body);
    person.Legs(body);
    // The outfit carries over to the sword: its grip takes the edge's colour, its tassel the
    // sash's.
    Sword(person.InHand(body), Color::Of(206, 214, 222), outfit.Edge, outfit.Sash);
    return person.Done(TownMoves, Arms::Blade);
}

}

std::vector<Figure> Townsfolk()
{
    // Flowered trims differ only in leaves and petals; the pale ground is the same for all who
    // wear them.
    const auto flowers = [](const Color& leaves, const Color& petals) {
        return LeafTrim(Color::Of(246, 236, 220), leaves, petals);
    };
    std::vector<Figure> all;
    all.push_back(Innkeeper());
    all.push_back(Trader({"Tuccar", Color::Of(104, 62, 122), Color::Of(58, 36, 76), Brass, Color::Of(196, 150, 74)}, 1.2f, 0.08f,
                         Color::Of(206, 60, 50)));
    all.push_back(Trader({"SenlikBasi", Color::Of(184, 46, 40), Color::Of(104, 26, 30), Brass, Color::Of(236, 190, 84)}, 1.36f, 0,
                         Color::Of(80, 160, 110)));
    // Age and hair are set apart: `true` at the end makes the face old, and the grey has to be
    // given as well or the hair would stay black.
    all.push_back(Trader({"Katip", Color::Of(74, 96, 108), Color::Of(36, 44, 54), Linen, Color::Of(128, 142, 138), Grey, true},
                         0.92f, 0.12f, Color::Of(60, 70, 84)));
    all.push_back(Sage(
        {"Ihtiyar", Color::Of(122, 128, 136), Color::Of(70, 78, 92), Color::Of(150, 108, 74), {}, Color::Of(226, 222, 218), true},
        false, Color::Of(206, 120, 60)));
    all.push_back(Sage({"Muneccim", Color::Of(46, 52, 104), Color::Of(26, 28, 62), Brass, Color::Of(46, 52, 104)}, true,
                       Color::Of(250, 226, 130)));
    // The trim repeats colours of the outfit, here the sash for the leaves and Over for the
    // petals. Woman doesn't derive one from the other, so a change of outfit has to be made in
    // both places.
    all.push_back(Woman({"Cicekci", Color::Of(236, 178, 176), Color::Of(206, 96, 110), Color::Of(122, 168, 118),
                         Color::Of(226, 96, 116), Color::Of(84, 54, 44)},
                        Adorned::Flowers, flowers(Color::Of(122, 168, 118), Color::Of(226, 96, 116))));
    all.push_back(Woman({"Otaci", Color::Of(232, 232, 214), Color::Of(76, 128, 96), Color::Of(96, 150, 112),
                         Color::Of(132, 184, 140), Color::Of(110, 66, 42)},
                        Adorned::Kerchief, flowers(Color::Of(76, 128, 96), Color::Of(240, 190, 90))));
    // The first colour of the key trim is the outfit's Edge written out again, as it is for the
    // next one.
    all.push_back(Woman({"Zanaatkar", Color::Of(62, 110, 142), Color::Of(36, 62, 88), Color::Of(212, 124, 60), Linen},
                        Adorned::Apron, KeyTrim(Color::Of(36, 62, 88), Linen)));
    all.push_back(Woman(
        {"Depocu", Color::Of(166, 128, 70), Color::Of(104, 70, 44), Color::Of(124, 52, 62), Color::Of(134, 104, 84), Grey, true},
        Adorned::Apron, KeyTrim(Color::Of(104, 70, 44), Color::Of(220, 190, 130))));
    all.push_back(Watchman(
        {"Nobetci", Color::Of(72, 96, 136), Color::Of(44, 60, 92), Color::Of(176, 60, 50), Color::Of(132, 136, 146)}, true));
    all.push_back(Watchman(
        {"Tellal", Color::Of(224, 206, 160), Color::Of(134, 34, 34), Color::Of(96, 40, 36), Color::Of(190, 54, 46)}, false));
    all.push_back(Farmer());
    all.push_back(Smith());
    all.push_back(Master({"KilicUstasi", Color::Of(60, 62, 70), Color::Of(30, 32, 38), Color::Of(190, 190, 184), {}}));
    all.push_back(Master({"Usta", Color::Of(226, 218, 198), Color::Of(70, 104, 84), Color::Of(70, 104, 84), {}, Grey, true}));
    return all;
}

}
