/*
 * Parses the cells of the tables into formulas that can be evaluated again and again. Parser
 * descends from the weakest binding to the strongest: lists, choices, operators by rank, then
 * single terms. Each level returns a closure that holds copies of the formulas below it, together
 * with whether the result moves. Syntax, unknown words and missing arguments are reported while
 * parsing; a value of the wrong kind shows only when the formula is evaluated.
 */
#include "UI/Guide/GuideFormula.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"

#include <cmath>

namespace Zelk::UI::GuideFormula {

namespace {

// The text completes "expected ...", so callers pass a noun phrase.
void Expect(bool holds, std::string_view what)
{
    if (!holds)
        throw Base::DataFormatError(Base::Format("expected {0}", what));
}

struct Operator {
    std::string_view Sign;
    int Rank;    // the higher one binds first
    float (*Of)(float a, float b);
};

// A sign stands before those that it begins with.
constexpr Operator Operators[] = {
    {"or", 0, [](float a, float b) { return float(a != 0 || b != 0); }},
    {"and", 1, [](float a, float b) { return float(a != 0 && b != 0); }},
    {"==", 2, [](float a, float b) { return float(a == b); }},
    {"<=", 2, [](float a, float b) { return float(a <= b); }},
    {">=", 2, [](float a, float b) { return float(a >= b); }},
    {"<", 2, [](float a, float b) { return float(a < b); }},
    {">", 2, [](float a, float b) { return float(a > b); }},
    {"+", 3, [](float a, float b) { return a + b; }},
    {"-", 3, [](float a, float b) { return a - b; }},
    {"*", 4, [](float a, float b) { return a * b; }},
    {"/", 4, [](float a, float b) { return a / b; }},
    {"%", 4, [](float a, float b) { return std::fmod(a, b); }},
};

/// Part by part; a number counts for each part of the other side. Texts are joined.
Value Combine(const Operator& op, const Value& a, const Value& b)
{
    // A number beside a text is rounded by Text(): 'x' + 2.6 gives "x3". A point or a colour
    // beside a text throws there.
    if (a.Count == 0 || b.Count == 0) {
        Expect(op.Sign == "+", "a number");
        return a.Text() + b.Text();
    }
    Value result;
    result.Count = std::max(a.Count, b.Count);
    // (10, 20) * 2 gives (20, 40). Comparisons work by parts too, so comparing two points gives
    // two parts, which Holds() rejects. Scaling a full colour by a number scales its alpha as
    // well.
    for (size_t i = 0; i < result.Count; i++)
        result.Parts[i] = op.Of(a.Parts[a.Count == 1 ? 0 : i], b.Parts[b.Count == 1 ? 0 : i]);
    return result;
}

Value Joined(Values values, float)
{
    Value whole;
    whole.Count = 0;
    for (const Value& value : values) {
        // Points and colours are spread out, so ((1, 2), 3) has three parts. A colour of four
        // parts followed by a number makes five and throws. With three parts the fourth keeps its
        // initial 1, which Color() reads as alpha.
        Expect(value.Count > 0 && whole.Count + value.Count <= whole.Parts.size(), "up to four numbers");
        for (size_t i = 0; i < value.Count; i++)
            whole.Parts[whole.Count++] = value.Parts[i];
    }
    return whole;
}

Formula Constant(Value value)
{
    return {[value](const Moment&) { return value; }};
}

Formula Calling(const Function& function, std::vector<Formula> arguments)
{
    Expect(arguments.size() >= function.LeastArguments, "more arguments");
    // Must be worked out before the arguments are moved into the closure.
    const bool moves = function.Moves || std::ranges::any_of(arguments, &Formula::Moves);
    return {[call = function.Call, arguments = std::move(arguments)](const Moment& now) {
                std::vector<Value> values;
                values.reserve(arguments.size());
                for (const Formula& argument : arguments)
                    values.push_back(argument.At(now));
                // The values live only for this call, so a function must return a copy and keep no
                // view of them.
                return call(values, now.T);
            },
            moves};
}

/// What a formula gave a share of the step ago.
Formula Earlier(const std::vector<Formula>& arguments)
{
    Expect(arguments.size() == 2, "a formula and a share of the step");
    // At T 0.3 a share of 0.1 evaluates the first formula at 0.2; at T 0.05 it stops at 0 and
    // doesn't reach into the step before. It is always marked as moving because it reads T.
    return {[arguments](const Moment& now) {
                return arguments[0].At({now.Step, std::max(0.0f, now.T - arguments[1].At(now).Number()), now.Index});
            },
            true};
}

class Parser {
public:
    // _rest never begins with a space: it is trimmed here and again after each Cut. The other
    // methods rely on that when they test its first characters.
    Parser(std::string_view text, const Names& names) : _rest(Base::TrimStart(text)), _names(names) {}

    std::vector<Formula> Whole(std::string_view separator)
    {
        // An empty text gives no formulas, which ParseList accepts and Parse refuses.
        const std::vector<Formula> formulas = _rest.empty() ? std::vector<Formula>() : List(separator);
        Expect(_rest.empty(), Base::Format("the end before «{0}»", _rest));
        return formulas;
    }

private:
    // A length past the end, npos included, takes everything that is left.
    std::string_view Cut(size_t length)
    {
        const std::string_view piece = _rest.substr(0, length);
        _rest = Base::TrimStart(_rest.substr(piece.size()));
        return piece;
    }

    // Cut is called for its effect; as no sign is empty, the second half holds whenever the first
    // does.
    bool Take(std::string_view sign) { return _rest.starts_with(sign) && !Cut(sign.size()).empty(); }

    std::vector<Formula> List(std::string_view separator)
    {
        std::vector<Formula> formulas{Choice()};
        while (Take(separator))
            formulas.push_back(Choice());
        return formulas;
    }

    std::vector<Formula> UpToBracket()
    {
        const std::vector<Formula> formulas = List(",");
        Expect(Take(")"), "«)»");
        return formulas;
    }

    // Both branches are choices again, so a ? b : c ? d : e nests to the right. Only the chosen
    // branch is evaluated, unlike the sides of "and" and "or", which both are.
    Formula Choice()
    {
        const Formula condition = Operation(0);
        if (!Take("?"))
            return condition;
        const Formula yes = Choice();
        Expect(Take(":"), "«:»");
        const Formula no = Choice();
        return {[=](const Moment& now) { return (condition.At(now).Holds() ? yes : no).At(now); },
                condition.Moves || yes.Moves || no.Moves};
    }

    Formula Operation(int leastRank)
    {
        Formula left = Term();
        for (;;) {
            const Operator* op =
                std::ranges::find_if(Operators, [&](const Operator& each) { return _rest.starts_with(each.Sign); });
            if (op == std::end(Operators) || op->Rank < leastRank)
                return left;
            Take(op->Sign);
            // The higher rank keeps operators of equal rank from being taken by the right side: 10
            // - 4 - 3 is (10 - 4) - 3 = 3. In 2 + 3 * 4 the right side takes 3 * 4 first, which
            // gives 14.
            const Formula right = Operation(op->Rank + 1);
            left = {[=](const Moment& now) { return Combine(*op, left.At(now), right.At(now)); }, left.Moves || right.Moves};
        }
    }

    Formula Term()
    {
        if (Take("(")) {
            std::vector<Formula> parts = UpToBracket();
            // One formula in brackets is mere grouping; several are joined into a point or a
            // colour.
            return parts.size() == 1 ? parts.front() : Calling({2, Joined}, std::move(parts));
        }
        if (_rest.starts_with('\'')) {
            // There is no escape for a quote inside a text. For 'Ab' the end is at 3: four
            // characters are cut and the two between the quotes are kept.
            const size_t end = _rest.find('\'', 1);
            Expect(end != _rest.npos, "the end of a text");
            return Constant(std::string(Cut(end + 1).substr(1, end - 1)));
        }
        // The search begins at 1, so the first character may be a minus. After a complete term
        // Operation has taken the minus already, so 3 -5 is a subtraction.
        if (const auto number = Base::ParseFloat(_rest.substr(0, _rest.find_first_not_of("0123456789.", 1)))) {
            Cut(_rest.find_first_not_of("0123456789.", 1));
            return Constant(*number);
        }
        return Named(
            Cut(size_t(std::ranges::find_if_not(_rest, [](unsigned char c) { return std::isalnum(c); }) - _rest.begin())));
    }

    Formula Named(std::string_view name)
    {
        if (!Take("(")) {
            const auto found = _names.find(name);
            Expect(found != _names.end(), Base::Format("a known name, not «{0}»", name));
            return found->second;
        }
        // Handled here and not in the function table, because it needs the formula itself to
        // evaluate it at another moment, and functions get only values.
        if (name == "Earlier")
            return Earlier(UpToBracket());
        const Function* function = FindFunction(name);
        Expect(function, Base::Format("a known function, not «{0}»", name));
        return Calling(*function, UpToBracket());
    }

    std::string_view _rest;
    const Names& _names;
};

}

float Value::Number() const
{
    Expect(Count == 1, "a number");
    return Parts[0];
}

Engine::Vec2 Value::Point() const
{
    Expect(Count >= 2, "a point");
    return {Parts[0], Parts[1]};
}

// Three parts are enough; the fourth is then the 1 that Value starts with.
Engine::Color Value::Color() const
{
    Expect(Count >= 3, "a colour");
    return {Parts[0], Parts[1], Parts[2], Parts[3]};
}

std::string Value::Text() const { return Count == 0 ? Words : std::to_string(Base::RoundToInt(Number())); }

Formula Parse(std::string_view text, const Names& names)
{
    const std::vector<Formula> steps = Parser(text, names).Whole("|");
    Expect(steps.size() == 1 || steps.size() == 3, "one formula, or one for each of three steps");
    if (steps.size() == 1)
        return steps.front();
    // Marked as moving even if all three are constant, because the result changes with the step. A
    // step outside 0 to 2 makes at() throw.
    return {[steps](const Moment& now) { return steps.at(size_t(now.Step)).At(now); }, true};
}

std::vector<Formula> ParseList(std::string_view text, const Names& names) { return Parser(text, names).Whole(","); }

}
