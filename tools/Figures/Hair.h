#pragma once

#include "Person.h"

namespace Figures {

/// Hair, laid out strand by strand. Sizes are those of Person::InHead, places degrees on the head and a distance from it.
class Hair {
public:
    Hair(const Person& person, Shape& into) : _person(person), _into(into) {}

    void Scalp(float volume, float front = 40);    // what lies close; front: how far up it begins
    void Lock(std::vector<Vec3> places, float width, float thick = 0.1f, float hang = 0);
    void Both(std::vector<Vec3> places, float width, float thick = 0.1f, float hang = 0);    // on both sides
    void Fringe(float part);    // falls to both sides of a parting, -1 .. 1
    void Bangs(int count, float low, float width = 60);
    void Bun(const Vec3& at, float size);
    void TopKnot(const Color& band, float size = 0.4f);
    void Tail(float length, float width);    // down the back; it swings
    void Mane(float length, float width);    // loose hair over the back
    void Beard(float length);
    Color Ink(float v) const;    // lighter in a band, as it shines

private:
    Skin Hanging() const;
    const Person& _person;
    Shape& _into;
};

}
