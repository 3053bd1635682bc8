#pragma once

#include "Base/OrderedMap.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Zelk::Base {

/// A JSON value. Reading is forgiving: an absent member, a wrong kind or an index out of range gives the default.
class Json {
public:
    using Array = std::vector<Json>;
    using Object = OrderedMap<std::string, Json>;

    Json() = default;    // null
    Json(std::nullptr_t) {}
    Json(bool value) : _value(value) {}
    Json(int32_t value) : _value(int64_t(value)) {}
    Json(uint32_t value) : _value(int64_t(value)) {}
    Json(int64_t value) : _value(value) {}
    Json(double value) : _value(value) {}
    Json(std::string value) : _value(std::move(value)) {}
    Json(std::string_view value) : _value(std::string(value)) {}
    Json(const char* value) : _value(std::string(value)) {}
    static Json MakeArray(Array items = {});
    static Json MakeObject();

    static Json Parse(std::string_view text);        // throws DataFormatError with line and column; nesting is limited
    std::string Write(bool indented = false) const;  // always valid: control characters and broken UTF-8 are escaped

    bool IsNull() const { return std::holds_alternative<std::monostate>(_value); }
    bool IsArray() const { return std::holds_alternative<std::shared_ptr<Array>>(_value); }
    bool IsObject() const { return std::holds_alternative<std::shared_ptr<Object>>(_value); }
    bool IsText() const { return std::holds_alternative<std::string>(_value); }
    bool IsNumber() const { return std::holds_alternative<int64_t>(_value) || std::holds_alternative<double>(_value); }
    bool IsBool() const { return std::holds_alternative<bool>(_value); }

    bool Bool(bool otherwise = false) const;
    int32_t Int(int32_t otherwise = 0) const;
    int64_t Long(int64_t otherwise = 0) const;
    double Number(double otherwise = 0) const;
    std::string Text(std::string_view otherwise = {}) const;

    size_t Count() const;                                 // of an array or object; else 0
    const Json& operator[](size_t index) const;           // null when there is none
    const Json& operator[](std::string_view name) const;  // null when there is none
    bool Has(std::string_view name) const;
    const Array& Items() const;                           // empty for what is no array
    const Object& Members() const;                        // in file order; empty for what is no object

    Json& Set(std::string_view name, Json value);         // makes this an object; returns this
    Json& Add(Json value);                                // makes this an array; returns this

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, std::shared_ptr<Array>, std::shared_ptr<Object>> _value;
};

}
