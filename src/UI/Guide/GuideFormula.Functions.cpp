/*
 * Supplies the vocabulary of the formulas: the functions that they may call and the names that
 * they may use. The parser finds a function by its word, checks the count of its arguments and
 * stores its pointer; at each evaluation the function gets the finished values and the progress t
 * of the step. Functions and names marked with Moves depend on the step or its progress
 * themselves, while the others move only if an argument does. Wrong kinds of values are caught by
 * the accessors of Value, which throw.
 */
#include "UI/Guide/GuideFormula.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Game/Texts/ZelkUiNumbers.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/Guide/ZelkW5GuideDemos.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <numbers>

namespace Zelk::UI::GuideFormula {

namespace Kit = ZelkW5GuideDemos;
namespace Content = ZelkGuideContent;
using ZelkW5Ui::Th;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
// Gives the last field of a table entry a readable name; entries that leave it out are false.
constexpr bool Moves = true;

// Blends part by part and doesn't clamp the share. From (0, 10) to (20, 30) with share 0.25 gives
// (5, 15). If both are texts there is no part to blend, and the first one comes back.
Value Between(const Value& from, const Value& to, float share)
{
    Value result = from;
    // The side with fewer parts joins in with the fillers of its constructor, which are 0, 0 and 1
    // behind a number.
    result.Count = std::max(from.Count, to.Count);
    for (size_t i = 0; i < result.Count; i++)
        result.Parts[i] += (to.Parts[i] - from.Parts[i]) * share;
    return result;
}

// An optional third argument replaces the progress of the step, so that S and Lin can follow
// another course.
float Progress(Values a, float t) { return a.size() > 2 ? a[2].Number() : t; }

Value UiText(Values a, float)
{
    // Missing arguments become empty texts, because the longer call takes exactly three. Those
    // after the fourth are ignored.
    const auto argument = [&](size_t i) { return i < a.size() ? a[i].Text() : ""; };
    const std::string key = a[0].Text();
    return a.size() == 1 ? ZelkUiText::T(key) : ZelkUiText::T(key, argument(1), argument(2), argument(3));
}

// The index counts from 0 and is clamped to the choices. Pick(5, x, y) has three arguments, so 5
// becomes 1 and a[2], the y, is returned. With two arguments the only choice is always taken.
Value Pick(Values a, float) { return a[1 + size_t(std::clamp(Base::ToInt(a[0].Number()), 0, int32_t(a.size()) - 2))]; }

// Gives the beginning of a text, measured in UTF-16 units: ten units with a share of 0.4 show the
// first four.
Value Typed(Values a, float)
{
    const std::string text = a[0].Text();
    return Base::Utf16Substring(text, 0, size_t(Base::RoundToInt(float(Base::Utf16Length(text)) * a[1].Number())));
}

Value OnCircle(Values a, float)
{
    // The angle is in degrees. The sine is negated, so 90 degrees around (50, 50) with radius 10
    // gives about (50, 40).
    const float angle = a[2].Number() * Pi / 180;
    return a[0].Point() + Vec2{std::cos(angle), -std::sin(angle)} * a[1].Number();
}

Value DataOrDash(Values a, float)
{
    const std::string value = Content::DataValue(a[0].Text());
    return value.empty() ? "–" : value;
}

/// A row of the key table: its label, or with a second argument that holds, its key.
Value KeyRow(Values a, float)
{
    const Content::KeyRow row = Content::KeyRows().at(size_t(a[0].Number()));
    // Escaped because Write passes texts on as markup, and a sign in a key's name could otherwise
    // be read as a tag.
    return Markup::Escape(a[1].Holds() ? row.Key : row.Label);
}

}

// The pointer stays valid, since it leads into a static map that isn't changed after it is built.
const Function* FindFunction(std::string_view name)
{
    // The number is the least count of arguments. Calling checks it while parsing, so entries may
    // read that many without a test and must test for more, as Progress does. Within excludes both
    // of its ends. PressAt and Go use the step's own t.
    static const std::map<std::string_view, Function> functions{
        // The progress of the step.
        {"S", {2, [](Values a, float t) -> Value { return Kit::S(Progress(a, t), a[0].Number(), a[1].Number()); }, Moves}},
        {"Lin", {2, [](Values a, float t) -> Value { return Kit::Lin(Progress(a, t), a[0].Number(), a[1].Number()); }, Moves}},
        {"PressAt", {2, [](Values a, float t) -> Value { return Kit::PressAt(t, a[0].Number(), a[1].Number()); }, Moves}},
        {"Within", {2, [](Values a, float t) -> Value { return float(a[0].Number() < t && t < a[1].Number()); }, Moves}},
        {"Go", {4, [](Values a, float t) { return Between(a[0], a[1], Kit::S(t, a[2].Number(), a[3].Number())); }, Moves}},
        // Numbers and points.
        {"Wave", {1, [](Values a, float) -> Value { return Kit::Wave(a[0].Number(), 1); }}},
        {"Arc", {1, [](Values a, float) -> Value { return std::sin(Pi * a[0].Number()); }}},
        {"Floor", {1, [](Values a, float) -> Value { return std::floor(a[0].Number()); }}},
        {"Ceil", {1, [](Values a, float) -> Value { return std::ceil(a[0].Number()); }}},
        {"Round", {1, [](Values a, float) -> Value { return float(Base::RoundToInt(a[0].Number())); }}},
        {"Clamp", {1, [](Values a, float) -> Value { return Base::Clamp01(a[0].Number()); }}},
        {"Min", {2, [](Values a, float) -> Value { return std::min(a[0].Number(), a[1].Number()); }}},
        {"Length", {1, [](Values a, float) -> Value { return a[0].Point().Length(); }}},
        {"Lerp", {3, [](Values a, float) { return Between(a[0], a[1], a[2].Number()); }}},
        {"OnCircle", {3, OnCircle}},
        {"Pick", {2, Pick}},
        // Colours.
        {"A", {2, [](Values a, float) -> Value { return a[0].Color().WithAlpha(a[1].Number()); }}},
        {"Tab",
         {1, [](Values a, float) -> Value { return a[0].Holds() ? Th().gold.WithAlpha(0.6f) : Th().line.WithAlpha(0.5f); }}},
        // Texts.
        {"T", {1, UiText}},
        {"D", {1, [](Values a, float) -> Value { return ZelkUiText::T("W5.REHBER.D." + a[0].Text()); }}},
        {"Up", {1, [](Values a, float) -> Value { return ZelkW5Ui::UpText(a[0].Text()); }}},
        {"Num", {1, [](Values a, float) -> Value { return ZelkUiText::Num(int64_t(Base::RoundToInt(a[0].Number()))); }}},
        {"Clock", {1, [](Values a, float) -> Value { return Base::Format("00:{0:00}", Base::ToInt(a[0].Number())); }}},
        {"Typed", {2, Typed}},
        {"Key", {1, [](Values a, float) -> Value { return Content::Key(a[0].Text()); }}},
        {"Data", {1, DataOrDash}},
        {"KeyRows", {1, [](Values a, float) -> Value { return std::min(a[0].Number(), float(Content::KeyRows().size())); }}},
        {"KeyRow", {2, KeyRow}},
    };
    const auto found = functions.find(name);
    return found == functions.end() ? nullptr : &found->second;
}

// Names are kept apart from functions: the parser looks here only when no bracket follows the
// word. The step counts from 1 here and from 0 in Moment. "phone" is asked again at each
// evaluation, yet isn't marked as moving.
Names BuiltInNames()
{
    Names names{
        {"t", {[](const Moment& now) { return Value(now.T); }, Moves}},
        {"step", {[](const Moment& now) { return Value(float(now.Step + 1)); }, Moves}},
        {"i", {[](const Moment& now) { return Value(float(now.Index)); }}},
        {"phone", {[](const Moment&) { return Value(float(ZelkMobileHud::Wanted())); }}},
    };
    const ZelkW5Theme& look = Th();
    const std::pair<const char*, Color> colors[] = {{"gold", look.gold},
                                                    {"goldHi", look.goldHi},
                                                    {"goldLo", look.goldLo},
                                                    {"lacquer", look.lacquer},
                                                    {"cinnabar", look.cinnabar},
                                                    {"jade", look.jade},
                                                    {"cooldown", look.cooldown},
                                                    {"ink", look.ink},
                                                    {"line", look.line},
                                                    {"txt", look.txt},
                                                    {"txt2", look.txt2},
                                                    {"txt3", look.txt3},
                                                    {"nameCol", look.nameCol},
                                                    {"hp", look.hp},
                                                    {"mp", look.mp}};
    // Each colour is copied into its formula, so names built earlier keep the colours that the
    // theme had then.
    for (const auto& [name, color] : colors)
        names[name] = {[value = Value(color)](const Moment&) { return value; }};
    return names;
}

}
