#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Chat {

/// The legacy client's chat tables: words that stand for an action ("\selam Ayla"), and emoticons in their packed form on the
/// wire. The emoticons that windows show are those of UI::ZelkChatGfx. Places are counted in bytes.
class ZelkChatGfx {
public:
    static constexpr uint32_t BadHeaderText = 18572, InvalidGfxText = 9410;
    static constexpr uint32_t NoText = 0xFFFFFFFF;

    struct Icon {
        int32_t Row = 0, GfxId = 0;
        uint32_t NameText = NoText, TipText = NoText;
        std::string Name = {};
        std::vector<std::string> Keys = {};
    };
    struct ActionWord {
        std::string Key = {};
        uint32_t KeyText = NoText, Tip = NoText, NameText = NoText, Aim = NoText;
        std::array<uint32_t, 3> Match = {NoText, NoText, NoText};    // the second is said to somebody, the third to nobody
    };

    // The tables, read again when the client's data lie elsewhere.
    static inline std::string ClientRoot;    // empty: where all others read
    static void Load();
    static const std::vector<Icon>& Icons();
    static const std::vector<ActionWord>& ActionWords();
    static void SetTables(std::vector<Icon> icons, std::vector<ActionWord> words);
    static const Icon* FindIcon(std::string_view key);    // null: none
    static std::string Txt(uint32_t id);

    // Action words.
    static bool Explain(std::string& line, std::string& target);    // whether it has put an action in place of a word
    static std::string Word(std::string_view text, int32_t& begin);

    // Emoticons on the wire: a header tells which stand where.
    using CodeOfId = std::function<std::optional<std::string>(int32_t gfxId)>;
    static inline bool WireHeader = false;
    static inline std::function<std::optional<std::pair<int32_t, int32_t>>(int32_t gfxId)> GfxSize;    // width and height
    static std::string Code(int32_t gfxId, int32_t width, int32_t height);
    static std::optional<std::string> CodeOf(int32_t gfxId);
    static int32_t CodeId(std::string_view text, size_t i);    // 0 when it is no number
    static bool IsCodeAt(std::string_view text, size_t i);
    static std::string ReplaceNames(std::string_view text);
    static bool HasInvalidGfx(std::string_view text);
    static std::string Pack(std::string_view text);
    static bool Unpack(std::string_view text, const CodeOfId& codeOf, std::string& result);
};

}
