#pragma once

#include "Person.h"

namespace Figures {

// What people hold. Each hangs on a hand and points forwards when the arm hangs down.

void Saber(Shape& into, const Color& metal, const Color& grip, const Color& tassel);
void Sword(Shape& into, const Color& metal, const Color& grip, const Color& tassel);    // straight
void Spear(Shape& into, const Color& shaft, const Color& metal, const Color& tassel);
void Staff(Shape& into, const Color& shaft, const Color& metal, const Color& jewel);
void Fan(Shape& into, const Color& cloth, const Color& edge, const Color& ribs);
void Torch(Shape& into, const Color& shaft, const Color& metal, const Color& flame);
void Knuckles(Shape& into, const Color& metal, const Color& cloth);
void Axe(Shape& into, const Color& shaft, const Color& metal);
void Hammer(Shape& into, const Color& shaft, const Color& metal);

}
