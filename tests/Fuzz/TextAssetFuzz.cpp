/*
 * Reads arbitrary text into a sample type through the reflective field reader. Sign has members of
 * many different shapes, Fields tells the reader their names, and the seeds show the notations it
 * has to cope with.
 */
#include "Engine/Assets/ReadFields.h"
#include "Fuzz/Fuzz.h"

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

enum class Kind { Wood, Stone };

struct Sign {
    std::string Title;
    Kind Material = Kind::Wood;
    Color Tint;
    Vec3 Size;
    Quat Turn;
    bool Lit = false;
    int8_t Small = 0;
    std::optional<float> Range;
    // Makes the type recursive, so the input decides how deep the reader goes.
    std::vector<Sign> Others;
    Base::OrderedMap<std::string, int> Prices;
    Base::OrderedMap<Kind, std::vector<Vec2>> Shapes;

    // Ties each name in the text to a member pointer. A new member has to be visited here, or the
    // reader won't know of it.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("title", &Sign::Title);
        visit("kind", &Sign::Material);
        visit("tint", &Sign::Tint);
        visit("size", &Sign::Size);
        visit("turn", &Sign::Turn);
        visit("lit", &Sign::Lit);
        visit("small", &Sign::Small);
        visit("range", &Sign::Range);
        visit("others", &Sign::Others);
        visit("prices", &Sign::Prices);
        visit("shapes", &Sign::Shapes);
    }
};

}

std::vector<std::string> Fuzz::Seeds()
{
    // The first seed is the loose notation: a comment, bare words, optional commas and a field
    // that Sign doesn't have. The second is strict JSON, with kind as a number and size as a
    // single value.
    return {
        R"(// A sign.
title "Han \"\u00dc\u00e7\ud83c\udf32\"" , kind Stone
tint #C08A5080, size 1 .5 -2e3, turn 0 90 0
lit true, small -12, range null, unknown { a [1 2, { b "}" }] }
others [ { title inner, others [{}] }
  { prices { ale 3, "black bread" 1 } } ]
shapes { Wood [0 1, 2 3], 1 [] })",
        R"({"title": "\n\\", "kind": 0, "tint": [1, 0.5, 0], "size": 2, "others": [{"lit": false}], "shapes": {"Stone": [[1, 2]]}})",
    };
}

void Fuzz::Run(std::string_view input) { ReadText<Sign>(input, "fuzz"); }
