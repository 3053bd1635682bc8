/*
 * Makes, reads and changes JSON values. Arrays and objects sit behind shared pointers, so copying
 * a Json shares its contents; Set and Add go through Own, which separates them before a write. The
 * readers test the kind held and fall back to the caller's default, an empty container or the
 * shared None.
 */
#include "Base/Json.h"

#include <limits>

namespace Zelk::Base {

namespace {

// The index operators return references, so their null has to outlive the call.
const Json None;

/// What is inside, made when it is of another kind, and no longer shared with copies.
template <typename Inside, typename Value>
Inside& Own(Value& value)
{
    std::shared_ptr<Inside>* inside = std::get_if<std::shared_ptr<Inside>>(&value);
    // A value of another kind is dropped here: Add on a text leaves an array with the new item
    // alone.
    if (!inside)
        return *value.template emplace<std::shared_ptr<Inside>>(std::make_shared<Inside>());
    // Copies one level. Nested containers stay shared with the other copy until they are written
    // to themselves.
    if (inside->use_count() > 1)
        *inside = std::make_shared<Inside>(**inside);
    return **inside;
}

}

Json Json::MakeArray(Array items)
{
    Json json;
    json._value = std::make_shared<Array>(std::move(items));
    return json;
}

Json Json::MakeObject()
{
    Json json;
    json._value = std::make_shared<Object>();
    return json;
}

bool Json::Bool(bool otherwise) const
{
    const bool* value = std::get_if<bool>(&_value);
    return value ? *value : otherwise;
}

int32_t Json::Int(int32_t otherwise) const
{
    using Limits = std::numeric_limits<int32_t>;
    // Goes through Long, so a real loses its fraction: 2.7 gives 2. What does not fit gives the
    // default rather than a cut-off number, as 3000000000 does.
    const int64_t value = Long(otherwise);
    return value >= Limits::min() && value <= Limits::max() ? int32_t(value) : otherwise;
}

int64_t Json::Long(int64_t otherwise) const
{
    constexpr double Behind = 9223372036854775808.0;    // the first double that no longer fits
    if (const int64_t* whole = std::get_if<int64_t>(&_value))
        return *whole;
    // The lower end, -2^63, fits exactly and is included; the upper one is not. NaN fails both
    // comparisons and gives the default, so the cast never sees a value out of range.
    const double* real = std::get_if<double>(&_value);
    return real && *real >= -Behind && *real < Behind ? int64_t(*real) : otherwise;
}

double Json::Number(double otherwise) const
{
    if (const int64_t* whole = std::get_if<int64_t>(&_value))
        return double(*whole);
    const double* real = std::get_if<double>(&_value);
    return real ? *real : otherwise;
}

std::string Json::Text(std::string_view otherwise) const
{
    const std::string* text = std::get_if<std::string>(&_value);
    return text ? *text : std::string(otherwise);
}

const Json::Array& Json::Items() const
{
    static const Array empty;
    return IsArray() ? *std::get<std::shared_ptr<Array>>(_value) : empty;
}

const Json::Object& Json::Members() const
{
    static const Object empty;
    return IsObject() ? *std::get<std::shared_ptr<Object>>(_value) : empty;
}

// A value is an array or an object or neither, so at least one of the two counts is 0.
size_t Json::Count() const { return Items().size() + Members().Count(); }
bool Json::Has(std::string_view name) const { return Members().Has(name); }

const Json& Json::operator[](size_t index) const { return index < Items().size() ? Items()[index] : None; }

const Json& Json::operator[](std::string_view name) const
{
    const Json* member = Members().Find(name);
    return member ? *member : None;
}

Json& Json::Set(std::string_view name, Json value)
{
    // Adding a value to itself makes no circle: the parameter then holds a share of the contents,
    // so Own copies them before the entry goes in.
    Own<Object>(_value).Set(std::string(name), std::move(value));
    return *this;
}

Json& Json::Add(Json value)
{
    Own<Array>(_value).push_back(std::move(value));
    return *this;
}

}
