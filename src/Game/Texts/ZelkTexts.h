#pragma once

#include "Engine/Ui/Text/Markup.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::Game {

/// What the player reads of an NPC.
struct ZelkNpcText {
    static constexpr uint32_t None = 0xFFFFFFFF;

    uint32_t Id = 0;    // in the table of NPCs
    uint32_t ArtModelId = None;
    uint32_t NameTextId = None;
    uint32_t InfoTextId = None;
    std::string Name;
    std::string Title;
};

/// The game's texts, by id or by key. They come from the legacy client's data; the highest ids are those that the server
/// sends for an open dialog, and below them lie the questions of the exam. Read on first use, on any thread.
namespace ZelkTexts {

using Engine::Ui::Markup;
using TextMap = std::unordered_map<uint32_t, std::string>;
using KeyMap = std::unordered_map<std::string, uint32_t>;
using NpcMap = std::unordered_map<uint32_t, ZelkNpcText>;

// Texts as the game has them. Show them through Format.
std::optional<std::string> TryGet(uint32_t id);
std::string Get(uint32_t id);               // "#123" when there is none
std::string ByKey(std::string_view key);    // "#KEY" when there is none; "IDT_" before the key doesn't matter
uint32_t IdOf(std::string_view key);        // 0: none
std::vector<uint32_t> LongestByPrefix(std::string_view prefix, size_t count);    // of the key; the longest texts first

/// With the game's codes for colours, names and arguments turned into tags. Arguments and the name are shown letter by
/// letter: players choose them.
Markup Format(std::string_view raw, const std::vector<std::string>& arguments = {}, std::string_view playerName = {});
std::string Literal(std::string_view value);    // to go into a raw text: Format will find no code in it

// NPCs, by their table id.
const ZelkNpcText* Npc(uint32_t excelId);                 // null: unknown
std::string NpcName(uint32_t excelId);                    // empty: unknown
std::string NpcDebugName(uint32_t excelId);               // "NPC 12" then
std::string ConvertNpcNameText(std::string_view name);    // without what stands before the separator

// What the server has said for the dialog that is open.
constexpr uint32_t NpcStringBase = 4294967274;    // these ids and above
inline bool IsNpcString(uint32_t id) { return id >= NpcStringBase; }
std::optional<std::string> NpcString(uint32_t id);    // the first that came
void AddNpcString(uint32_t id, std::string_view text);
void ClearNpcStrings();

constexpr uint32_t QuestionBase = 4294867296;
inline bool IsQuestionText(uint32_t id) { return id >= QuestionBase && id < NpcStringBase; }
std::string QuestionString(uint32_t questionId);

// Loading. The first root that has texts serves until the end.
void Init(const std::string& clientRoot);
bool EnsureLoaded(const std::string& root);    // false: there are no texts
std::string Source();                          // the file, or "yok"
size_t Count();
size_t NpcCount();
int32_t LazyLoads();    // how often texts were read because somebody missed them
void UnloadTextsForTests();

// Files of the same forms. Throws DataFormatError.
void LoadTxtRes(std::string_view bytes, TextMap& into, KeyMap* keys = nullptr);
void ParseNpcTable(const std::string& text, NpcMap& into);

}

}
