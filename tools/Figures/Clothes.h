#pragma once

#include "Person.h"

namespace Figures {

// What people wear, made to measure.

struct Cut {
    float Flare = 0.15f;        // how far it stands out there
    float Open = 0;             // share of the way around that is open in front
    float Sleeve = 0.055f;      // half width at its end
    float SleeveEnd = 0.97f;    // share of the arm that it covers
    float Drop = 0;             // how far a wide sleeve hangs down
    float Folds = 0.014f;
};
void Robe(const Person& person, Shape& into, const Cut& cut);
void Belt(const Person& person, Shape& into, float height, float width, const Color& color, bool knot);
void Coat(const Person& person, Shape& into, const Color& color, float hem, float flare);    // open, without sleeves
void Shawl(const Person& person, Shape& into, const Color& color);    // over the shoulders, floating behind

void Breastplate(const Person& person, Shape& into, const Color& plates, const Color& rim);
void Pauldrons(const Person& person, Shape& into, const Color& plates, const Color& rim, float size = 1);
void Tassets(const Person& person, Shape& into, const Color& plates, const Color& rim, float length);    // over the hips
void Bracers(const Person& person, Shape& into, const Color& color, const Color& rim, float length = 0.14f);
void Gourd(const Person& person, Shape& into, const Color& color);    // at the belt
void Apron(const Person& person, Shape& into, const Color& color);
void StrawHat(const Person& person, Shape& into, const Color& color);
void Cap(const Person& person, Shape& into, const Color& cloth, const Color& button);
void TallHat(const Person& person, Shape& into, const Color& cloth, const Color& band);
void Kerchief(const Person& person, Shape& into, const Color& color);            // tied behind the head
void Scarf(const Person& person, Shape& into, const Color& color, bool mask);    // around the neck, or over the face

// Patterns of borders.
Paint CloudTrim(const Color& ground, const Color& line);
Paint FlameTrim(const Color& ground, const Color& line);
Paint LeafTrim(const Color& ground, const Color& line, const Color& flower);
Paint KeyTrim(const Color& ground, const Color& line);

}
