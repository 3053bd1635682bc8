#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {

/// A regular expression over UTF-8, with Unicode classes. Make it once and keep it; safe from any thread. A pattern that
/// would search for ever on a text finds nothing there.
class Regex {
public:
    enum Option { None = 0, IgnoreCase = 1, Multiline = 2, DotAll = 4 };

    struct Match {
        size_t At = 0;                       // in bytes
        std::string_view Text;
        std::vector<std::string_view> Groups;    // [0] is the whole match; a group that took no part is empty
    };

    explicit Regex(std::string_view pattern, int options = None);    // throws ArgumentError

    bool Matches(std::string_view text) const { return Find(text).has_value(); }
    std::optional<Match> Find(std::string_view text, size_t from = 0) const;
    std::vector<Match> FindAll(std::string_view text) const;
    std::string Replace(std::string_view text, std::string_view with) const;    // every match; $1 is a group
    std::string Replace(std::string_view text, const std::function<std::string(const Match&)>& with) const;

private:
    struct Code;
    std::shared_ptr<const Code> _code;
};

}
