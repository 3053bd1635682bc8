#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Finds blocked words in what players want to say or show.
namespace Zelk::Game::ZelkWordFilter {

constexpr uint32_t DirtyBoxTextId = 26521;

/// Whether the text holds a blocked word. `starred` becomes the text with stars in their place and without blanks; a long
/// one is left out.
bool IsHardcore(std::string_view text, std::string* starred = nullptr);
bool IsHaveDirtyWords(std::string_view text, std::string_view source, bool showMsg);    // and tells the player

// The list: of the client's data, or else the packaged one. Read on first use.
using Words = std::vector<std::u16string>;    // in lower case
struct List {
    Words Single;
    std::vector<Words> Groups;    // blocked when all of one occur
};
std::optional<List> Parse(std::string_view bytes);    // none: not a list
void Load();
void SetList(std::optional<std::vector<std::string>> words);    // for tests; none: the real one again
std::string Source();                                           // "istemci", "gömülü", "test" or "yok"

}
