#pragma once

#include "Face.h"
#include "Figure.h"
#include "Moves.h"

#include <string>

namespace Figures {

/// The colours of an outfit.
struct Dress {
    Color Cloth, Under = Color::Of(240, 232, 214), Edge, Sash;
    Color Legs = Color::Of(70, 62, 66), Boots = Color::Of(62, 50, 48);
    Color Leather = Color::Of(104, 70, 48), Metal = Color::Of(206, 186, 140);
    Paint Trim{32, 32, {1, 1, 1, 1}};    // the pattern of borders
};

/// A body that clothes, hair and weapons are made for. Each piece is a mesh of its own.
class Person {
public:
    Person(std::string name, std::string stem, const Build& build, const Face& face, const Dress& dress);

    Figures::Figure Figure;
    const std::string Stem;
    const Figures::Build Build;
    const Figures::Face Face;
    const Figures::Dress Dress;

    Shape& Piece(const char* name);    // "Tou": NanZhanShi_Tou_001
    void Finish();                     // paints and shades all of it
    using Moves = std::vector<Take>(const Skeleton& skeleton, const Figures::Build& build, const std::string& stem, Arms arms);
    Figures::Figure Done(Moves& moves, Arms arms);    // finished, in its own size; hands the figure out

    void Skull();                                         // face, ears, neck
    void Hands(Shape& into, float bare = 0.18f) const;    // bare: how much of the arm is seen, from the wrist
    void Legs(Shape& into) const;                         // trousers and boots; above the hem a robe hides them

    // Where things go.
    Surface Trunk(float out) const;                          // from the hips (v 0) to the neck
    Vec3 OnTrunk(float x, float y, float out) const;         // on the chest
    Vec3 OnHead(float around, float up, float out) const;    // degrees to its right and up
    Vec3 InHead(const Vec3& at) const;                       // from the middle of the skull; 1: half its width
    float HeadSize() const { return 0.098f * Build.Head; }
    Matrix ArmPlace() const;    // an arm that hangs down from the origin, at the figure's right
    Matrix WeaponPlace() const;
    Shape& InHand(Shape& into) const;    // what is added next is held in the right one

    Skin TrunkSkin() const;
    Skin ArmSkin() const;
};

}
