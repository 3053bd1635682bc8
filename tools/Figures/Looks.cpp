/*
 * Makes five figures from one person and the arms they carry: armour and weapon in a plain and in
 * a splendid grade, then a costume. LooksOf goes through the grades, and LookOf builds a new
 * Person in the grade's colours for each piece, fills one shape through Armour or Weapon, then
 * finishes and scales it. The wearer is just read, so the looks don't depend on each other.
 */
#include "Looks.h"

#include "Clothes.h"
#include "Weapons.h"

namespace Figures {

namespace {

// Number ends the figure's name. Splendid changes more than colours: it selects other pieces of
// armour and makes weapons a quarter larger.
struct Grade {
    const char* Number;
    Color Cloth, Edge, Plates, Metal, Wood, Jewel;
    bool Splendid;
};

// Must stand before Grades, which copies it: objects in one file are initialised in the order they
// are written.
const Color Gold = Color::Of(236, 190, 84);
// The splendid grade has to stay second, because CostumeOf starts from Grades[1]. Each row here
// yields an armour and a weapon in LooksOf.
const Grade Grades[] = {{"_002", Color::Of(214, 198, 164), Color::Of(104, 70, 48), Color::Of(138, 92, 56),
                         Color::Of(150, 156, 164), Color::Of(150, 112, 72), Color::Of(96, 190, 120), false},
                        {"_003", Color::Of(246, 240, 228), Color::Of(196, 70, 44), Gold, Color::Of(255, 222, 130),
                         Color::Of(236, 232, 226), Color::Of(200, 110, 255), true}};

/// The splendid armour's cut, in a colour that tells whom it is for.
Grade CostumeOf(Arms arms)
{
    // A copy, so the table keeps its own number and cloth. Arms without a case below, such as
    // Fists, keep the splendid grade's cloth.
    Grade costume = Grades[1];
    costume.Number = "_004";
    switch (arms) {
    case Arms::Blade:
    case Arms::Spear: costume.Cloth = Color::Of(140, 184, 133); break;
    case Arms::Fan: costume.Cloth = Color::Of(89, 166, 250); break;
    case Arms::Staff: costume.Cloth = Color::Of(242, 77, 107); break;
    case Arms::Torch: costume.Cloth = Color::Of(199, 153, 250); break;
    default: break;
    }
    return costume;
}

// Close fighters wear breastplate and bracers in either grade, and tassets when splendid. The
// others have a breastplate when plain, but a coat and shawl instead of it when splendid.
void Armour(const Person& person, Shape& into, const Grade& grade, bool fightsClose)
{
    Robe(person, into,
         fightsClose ? Cut{.Flare = 0.14f, .Open = 0.06f, .Sleeve = 0.046f, .SleeveEnd = 0.8f}
                     : Cut{.Flare = 0.2f, .Sleeve = grade.Splendid ? 0.1f : 0.06f, .Drop = grade.Splendid ? 0.2f : 0.04f});
    if (fightsClose || !grade.Splendid)
        Breastplate(person, into, grade.Plates, grade.Edge);
    if (fightsClose)
        Bracers(person, into, grade.Plates, grade.Edge, 0.18f);
    if (grade.Splendid && fightsClose) {
        Tassets(person, into, grade.Plates, grade.Edge, 0.28f);
    } else if (grade.Splendid) {
        Coat(person, into, grade.Plates, 0.24f, 0.2f);
        Shawl(person, into, grade.Edge);
    }
    Belt(person, into, 1.02f, 0.09f, grade.Edge, true);
    person.Hands(into);
}

void Weapon(const Person& person, Shape& into, const Grade& grade, Arms arms)
{
    const Matrix grown = Matrix::Of({}, {}, Vec3{1, 1, 1} * (grade.Splendid ? 1.25f : 1));
    person.InHand(into);
    // InHand comes first, since the growth is multiplied onto the Place that holds after it.
    into.Place = into.Place * grown;
    switch (arms) {
    case Arms::Spear: return Spear(into, grade.Wood, grade.Metal, grade.Jewel);
    case Arms::Staff: return Staff(into, grade.Wood, grade.Metal, grade.Jewel);
    case Arms::Fan: return Fan(into, grade.Splendid ? grade.Metal : grade.Cloth, grade.Jewel, grade.Edge);
    case Arms::Torch: return Torch(into, grade.Wood, grade.Metal, grade.Jewel);
    case Arms::Fists:
        return BothSides(person.Figure.Skeleton, into, [&](Shape& fist) {
            fist.Skin = Only(RightHand);
            // This replaces the Place set above, so the growth has to be multiplied in again. Only
            // the right hand is described; BothSides takes care of the pair.
            fist.Place = person.WeaponPlace() * Matrix::Of({}, Quat::Euler(0, 0, Build::ArmAngle), {1, 1, 1}) * grown;
            Knuckles(fist, grade.Metal, grade.Jewel);
        });
    default: return Sword(into, grade.Metal, grade.Edge, grade.Jewel);
    }
}

// The name joins stem, kind and number, as in stem + "_Shen_003". Blade, Spear and Fists count as
// fighting close.
Figure LookOf(const Person& wearer, Arms arms, const Grade& grade, bool armour)
{
    const std::string name = wearer.Stem + (armour ? "_Shen" : "_WuQi") + grade.Number;
    Person person(name, wearer.Stem, wearer.Build, wearer.Face,
                  {.Cloth = grade.Cloth, .Edge = grade.Edge, .Sash = grade.Edge, .Trim = CloudTrim(grade.Edge, grade.Plates)});
    Shape& piece = person.Figure.Add(name + "|part");
    if (armour) {
        Armour(person, piece, grade, arms == Arms::Blade || arms == Arms::Spear || arms == Arms::Fists);
        person.Finish();
    } else {
        Weapon(person, piece, grade, arms);
        person.Figure.Finish();
    }
    // Scaling comes last, after the piece is finished in the unscaled measures of the body.
    person.Figure.Scale(person.Build.Size);
    // A member of a local object isn't moved on return by itself; without the move the whole
    // figure would be copied.
    return std::move(person.Figure);
}

}

std::vector<Figure> LooksOf(const Person& wearer, Arms arms)
{
    std::vector<Figure> looks;
    for (const Grade& grade : Grades)
        for (const bool armour : {true, false})
            looks.push_back(LookOf(wearer, arms, grade, armour));
    // The costume comes last and has no weapon of its own. The temporary grade lives until the
    // call is done.
    looks.push_back(LookOf(wearer, arms, CostumeOf(arms), true));
    return looks;
}

}
