#pragma once

#include "Base/Format.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
struct Color;
}

namespace Zelk::Engine::Ui {

/// Text with tags. It is made from our own literals and text tables; whatever comes from elsewhere (names, chat, mail) goes in
/// by With or Plain, which show it letter by letter.
///
///     label->SetText(Markup("<color=#C9A24A>{0}</color> lv. {1}").With(player.Name, player.Level));
///
/// Tags: b, i, u, s, nobr, noparse, br, color=#RGB|#RRGGBB|#RRGGBBAA|name, mark=#RRGGBBAA, size=20|80%, font="name", cspace=1,
/// pos=44%, indent=1.1em, line-indent=-1.1em, link="id", sprite index=20 anim="20,23,10". Unknown ones are shown as they stand.
class Markup {
public:
    Markup() = default;
    template <size_t N>
    explicit Markup(const char (&literal)[N]) : _source(literal)
    {}
    static Markup Trusted(std::string source);    // from a text table, or put together from escaped pieces
    static Markup Plain(std::string_view text) { return Trusted(Escape(text)); }
    static std::string Escape(std::string_view text);      // as long as before; none of it is a tag
    static constexpr char EscapedTag = 1;                  // stands for '<'
    static std::string Hex(const Engine::Color& color);    // "C9A24A", for color tags

    /// Fills the placeholders, as Base::Format does. Only values that are Markup themselves bring their tags along.
    template <typename... Args>
    Markup With(const Args&... args) const
    {
        std::vector<std::string> escaped;
        escaped.reserve(sizeof...(args));
        return Trusted(Base::FormatValues(_source, {Value(args, escaped)...}));
    }

    const std::string& Source() const { return _source; }
    std::string Shown() const;    // what the player reads: no tags, nothing escaped
    bool Empty() const { return _source.empty(); }

    Markup& operator+=(const Markup& more)
    {
        _source += more._source;
        return *this;
    }
    friend Markup operator+(Markup a, const Markup& b) { return a += b; }
    bool operator==(const Markup&) const = default;

private:
    static Base::FormatValue Value(const Markup& value, std::vector<std::string>&) { return value._source; }
    static Base::FormatValue Value(const Base::FormatValue& value, std::vector<std::string>& escaped)
    {
        return value.Kind == value.Text ? Base::FormatValue(escaped.emplace_back(Escape(value.String))) : value;
    }

    std::string _source;
};

}
