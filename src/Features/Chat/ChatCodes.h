#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// What stands in the text of a chat besides its letters. Places are counted in bytes.
namespace Zelk::Chat::ChatCodes {

/// An emoticon: "&3", three digits each of width and height, and four of the picture's id.
struct Emoticon {
    static constexpr size_t Length = 12;
    size_t At = 0;
    int32_t Gfx = 0;
};
std::string EmoticonCode(int32_t gfx, int32_t width, int32_t height);
std::optional<Emoticon> FindEmoticon(std::string_view text, size_t from = 0);

/// Puts codes in place of the names that follow a backslash. The shortest name that `codeOf` knows wins.
std::string ReplaceNames(std::string_view text, std::optional<std::string> (*codeOf)(std::string_view name));

/// A link to an item: "&<", four digits that count the chat's attachments from 1, a label, and "&>".
struct Link {
    size_t At = 0, End = 0;
    int32_t Index = 0;
    std::string_view Label;
};
std::optional<Link> FindLink(std::string_view text, size_t from = 0);

}
