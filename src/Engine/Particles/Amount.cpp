/*
 * Works out numbers and colours that change over time, and reads and writes them as text fields.
 * Curve and Gradient are lists of keys, and both get the value between two keys from Between.
 * Amount puts constants or curves behind one call, with a chance that picks a place between two
 * bounds. Between relies on keys in order of time, which the ReadField functions check.
 */
#include "Engine/Particles/Amount.h"

#include "Engine/Assets/FieldReader.h"
#include "Engine/Assets/WriteFields.h"

#include <algorithm>

namespace Zelk::Engine {

namespace {

float Mixed(float a, float b, float t) { return a + (b - a) * t; }

/// The value between the keys around a time.
template <typename Keys, typename Value, typename Mix>
auto Between(const Keys& keys, float time, Value value, Mix mix)
{
    // Ends at the first key later than the time. Before the first key and after the last, the
    // nearest one holds. Keys 0 and 2 with the values 0 and 10 give 2.5 at 0.5. The list must not
    // be empty; the callers see to that.
    size_t next = 0;
    while (next < keys.size() && keys[next].Time <= time)
        next++;
    if (next == 0 || next == keys.size())
        return value(keys[next ? next - 1 : 0]);
    const auto &before = keys[next - 1], &after = keys[next];
    // Never a division by 0: before.Time <= time < after.Time. Two keys at the same time make a
    // jump, and at that very time the later one counts.
    return mix(value(before), value(after), (time - before.Time) / (after.Time - before.Time));
}

template <typename Keys>
void CheckOrder(const FieldReader& in, const Keys& keys)
{
    // Equal times pass, as only a smaller time behind a larger one is out of order.
    if (!std::is_sorted(keys.begin(), keys.end(), [](const auto& a, const auto& b) { return a.Time < b.Time; }))
        in.Fail("the times are out of order");
}

}

float Curve::At(float time) const
{
    // A curve without keys is a constant 1, so that Times alone sets the amount.
    return Keys.empty() ? 1 : Between(Keys, time, [](const Key& key) { return key.Value; }, &Mixed);
}

float Curve::Largest() const
{
    // Starts from a key and not from 0, or a curve below 0 throughout would get 0. Between two
    // keys the value never leaves their range, so looking at the keys is enough.
    float largest = Keys.empty() ? 1 : Keys[0].Value;
    for (const Key& key : Keys)
        largest = std::max(largest, key.Value);
    return largest;
}

float Amount::At(float time, float chance) const
{
    switch (Mode) {
    case Mode::Constant: break;
    case Mode::TwoConstants: return Mixed(Least, Most, chance);
    case Mode::Curve: return High.At(time) * Times;
    // A chance of 0 gives the low curve and 1 the high one. Whoever passes the same chance each
    // time stays at the same place between them: Low 2, High 6 and chance 0.25 give 3, times
    // Times.
    case Mode::TwoCurves: return Mixed(Low.At(time), High.At(time), chance) * Times;
    }
    return Most;
}

// No result of At is larger, provided that the chance is from 0 to 1 and Times isn't negative. For
// two curves it may be more than is ever reached.
float Amount::Largest() const
{
    switch (Mode) {
    case Mode::Constant: break;
    case Mode::TwoConstants: return std::max(Least, Most);
    case Mode::Curve: return High.Largest() * Times;
    case Mode::TwoCurves: return std::max(Low.Largest(), High.Largest()) * Times;
    }
    return Most;
}

void Amount::Scale(float factor)
{
    // Constants are scaled themselves. Curves keep their keys, and only the common factor changes.
    if (Mode == Mode::Constant || Mode == Mode::TwoConstants)
        Least *= factor, Most *= factor;
    else
        Times *= factor;
}

void ReadField(FieldReader& in, Curve& value)
{
    value.Keys.clear();
    in.EachItem([&] {
        float key[2];
        // Exactly two numbers: the time, then the value.
        in.Numbers(key, 2, 2);
        value.Keys.push_back({key[0], key[1]});
    });
    CheckOrder(in, value.Keys);
}

void ReadField(FieldReader& in, Amount& value)
{
    // The text shows the mode by its form: a list is one curve, braces hold named parts, one
    // number is a constant and two are the bounds of a range.
    if (in.NextIs('[')) {
        value = Amount(Curve());
        ReadField(in, value.High);
    } else if (in.NextIs('{')) {
        value = Amount(Curve());
        in.EachEntry([&](std::string_view name) {
            if (name == "low") {
                // The presence of "low" alone makes it two curves, wherever it stands among the
                // entries.
                value.Mode = Amount::Mode::TwoCurves;
                ReadField(in, value.Low);
            } else if (name == "high" || name == "curve")
                ReadField(in, value.High);
            else if (name == "times")
                value.Times = float(in.Number());
            else
                in.Skip();
        });
    } else {
        float range[2];
        value = in.Numbers(range, 1, 2) == 1 ? Amount(range[0]) : Amount(range[0], range[1]);
    }
}

std::string FieldText(const Curve& value)
{
    std::vector<std::string> keys;
    for (const Curve::Key& key : value.Keys)
        keys.push_back(FieldText(Vec2{key.Time, key.Value}));
    return Bracketed('[', keys);
}

std::string FieldText(const Amount& value)
{
    if (value.Mode == Amount::Mode::Constant)
        return FieldText(value.Most);
    if (value.Mode == Amount::Mode::TwoConstants)
        return FieldText(Vec2{value.Least, value.Most});
    // The bare list has no place for a factor, so it serves only when Times is 1. Otherwise the
    // form with names is written, which ReadField takes back.
    if (value.Mode == Amount::Mode::Curve && value.Times == 1)
        return FieldText(value.High);
    std::vector<std::string> entries{"high " + FieldText(value.High), "times " + FieldText(value.Times)};
    if (value.Mode == Amount::Mode::TwoCurves)
        entries.insert(entries.begin(), "low " + FieldText(value.Low));
    return Bracketed('{', entries);
}

Color Gradient::At(float time) const
{
    return Keys.empty() ? Color()
                        : Between(
                              Keys, time, [](const Key& key) { return key.Color; },
                              [](const Color& a, const Color& b, float t) { return Lerp(a, b, t); });
}

void ReadField(FieldReader& in, Gradient& value)
{
    value.Keys.clear();
    // A colour without a list becomes a single key, and Between gives that one for any time.
    if (in.NextIs('['))
        in.EachItem([&] {
            const float time = float(in.Number());
            value.Keys.push_back({time, in.ReadColor()});
        });
    else
        value.Keys.push_back({0, in.ReadColor()});
    CheckOrder(in, value.Keys);
}

std::string FieldText(const Gradient& value)
{
    // The time of a lone key is left out. Read back it is 0, which changes no colour, as a single
    // key holds throughout.
    if (value.Keys.size() == 1)
        return FieldText(value.Keys[0].Color);
    std::vector<std::string> keys;
    for (const Gradient::Key& key : value.Keys)
        keys.push_back(FieldText(key.Time) + " " + FieldText(key.Color));
    return Bracketed('[', keys);
}

}
