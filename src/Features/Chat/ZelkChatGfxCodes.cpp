/*
 * Puts typed chat text into the form the wire carries, and back: a word behind a backslash becomes
 * the sentence of an action, names of emoticons become codes, and codes move into a counted
 * header. Lookups go through Icons() and ActionWords(), which load the tables at first use and
 * again once Root() has changed. Tables and root are state of the whole process, and SetTables
 * replaces them together, so a pointer from FindIcon or FindWord lasts only until the next reload.
 */
#include "Features/Chat/ZelkChatGfxCodes.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Chat/ChatCodes.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::Chat {

using GameData::Tables::ExcelBinTable;

namespace {

constexpr size_t CodeLength = ChatCodes::Emoticon::Length;
constexpr char16_t Zero = u'0';    // numbers of the header are counted from this letter
constexpr size_t MostPacked = 124;

std::vector<ZelkChatGfx::Icon> icons;
std::vector<ZelkChatGfx::ActionWord> words;
// The root the tables stand for. Unset before the first load, so that even an empty root differs
// from it and is handled once.
std::optional<std::string> readFrom;

const std::string& Root() { return ZelkChatGfx::ClientRoot.empty() ? Game::ZelkClientData::Folder() : ZelkChatGfx::ClientRoot; }

void ReadIcon(const ExcelBinTable& table, int32_t row)
{
    ZelkChatGfx::Icon icon{.Row = row,
                           .GfxId = table.GetInt(row, 1, 0),
                           .NameText = table.GetUInt(row, 0, ZelkChatGfx::NoText),
                           .TipText = table.GetUInt(row, 2, ZelkChatGfx::NoText)};
    icon.Name = ZelkChatGfx::Txt(icon.NameText);
    for (const int32_t column : {3, 4, 5})
        if (std::string key = table.GetString(row, column, ""); !key.empty())
            icon.Keys.push_back(std::move(key));
    icons.push_back(std::move(icon));
}

void ReadWord(const ExcelBinTable& table, int32_t row)
{
    const auto text = [&](int32_t column) { return table.GetUInt(row, column, ZelkChatGfx::NoText); };
    // Word() cuts at a space, so a key that kept one could never be matched. Rows without a key
    // are dropped.
    if (std::string key = Base::Replace(ZelkChatGfx::Txt(text(0)), " ", ""); !key.empty())
        words.push_back({std::move(key), text(0), text(4), text(5), text(6), {text(1), text(2), text(3)}});
}

void ReadRows(const char* name, void (*read)(const ExcelBinTable&, int32_t))
{
    const auto file = Formats::IO::InAnyCase(Root(), Base::Format("erdata/Data/{0}", name));
    // A missing file leaves its table empty without a warning.
    if (!Base::Files::Exists(file))
        return;
    const ExcelBinTable table = ExcelBinTable::Load(file);
    for (int32_t row = 0; row < table.RowCount(); row++)
        read(table, row);
}

const ZelkChatGfx::ActionWord* FindWord(std::string_view key)
{
    for (const ZelkChatGfx::ActionWord& word : ZelkChatGfx::ActionWords())
        if (Base::EqualsIgnoreCase(word.Key, key))
            return &word;
    return nullptr;
}

}

// ---- the tables

void ZelkChatGfx::Load()
{
    if (readFrom == Root())
        return;
    // Notes the root before anything is read: a failed read isn't tried again at every lookup.
    SetTables({}, {});
    if (Root().empty())
        return;
    // Rows read before an error stay. An error in the icons also skips the action words.
    try {
        ReadRows("Chat_Gfx_Icon.bin", ReadIcon);
        ReadRows("Chat_Action_Words.bin", ReadWord);
    } catch (const Base::Error& error) {
        Base::Log::Warning("[SOHBET-IFADE] tablolar: {0}", error.what());
    }
}

const std::vector<ZelkChatGfx::Icon>& ZelkChatGfx::Icons()
{
    Load();
    return icons;
}

const std::vector<ZelkChatGfx::ActionWord>& ZelkChatGfx::ActionWords()
{
    Load();
    return words;
}

// Notes the current root as well, so tables handed in here stay until Root() changes.
void ZelkChatGfx::SetTables(std::vector<Icon> newIcons, std::vector<ActionWord> newWords)
{
    icons = std::move(newIcons);
    words = std::move(newWords);
    readFrom = Root();
}

const ZelkChatGfx::Icon* ZelkChatGfx::FindIcon(std::string_view key)
{
    // The first row wins. Case counts here, unlike in FindWord.
    for (const Icon& icon : Icons())
        if (icon.Name == key || std::ranges::count(icon.Keys, key) > 0)
            return &icon;
    return nullptr;
}

std::string ZelkChatGfx::Txt(uint32_t id) { return id == NoText ? "" : Game::ZelkTexts::TryGet(id).value_or(""); }

// ---- action words

std::string ZelkChatGfx::Word(std::string_view text, int32_t& begin)
{
    begin = std::max(begin, 0);
    if (size_t(begin) >= text.size())
        return {};
    begin = int32_t(std::min(text.find_first_not_of(' ', size_t(begin)), text.size()));
    const std::string_view rest = text.substr(size_t(begin));
    return std::string(rest.substr(0, rest.find(' ')));
}

bool ZelkChatGfx::Explain(std::string& line, std::string& target)
{
    target.clear();
    const size_t backslash = line.find('\\');
    if (backslash == line.npos)
        return false;
    int32_t at = int32_t(backslash) + 1;
    std::string key = Word(line, at);
    // Ends the key at a second backslash, so "\a\b" asks for "a".
    key.resize(std::min(key.find('\\'), key.size()));
    const ActionWord* const action = FindWord(key);
    if (!action)
        return false;

    // "\selam Ayla": at goes from 1 to 0 and six bytes go, which leaves " Ayla". Word then finds
    // "Ayla" at 1, and the sentence replaces those four bytes. At the end of the line, line[at] is
    // the closing null, so the test for a space needs no check of the length.
    line.erase(size_t(--at), key.size() + 1);
    if (line[size_t(at)] == ' ')
        target = Word(line, at);
    // Such a word is no name. It stays in the line, and the sentence said to nobody is put before
    // it.
    if (Base::Contains(target, "&") || (target.starts_with('\\') && FindWord(target.substr(1))))
        target.clear();
    line.replace(size_t(at), target.size(), Txt(action->Match[target.empty() ? 2 : 1]));
    return true;
}

// ---- emoticons on the wire

std::string ZelkChatGfx::Code(int32_t gfxId, int32_t width, int32_t height)
{
    return ChatCodes::EmoticonCode(gfxId, width, height);
}

std::optional<std::string> ZelkChatGfx::CodeOf(int32_t gfxId)
{
    const auto size = GfxSize ? GfxSize(gfxId) : std::nullopt;
    return size ? std::optional(Code(gfxId, size->first, size->second)) : std::nullopt;
}

int32_t ZelkChatGfx::CodeId(std::string_view text, size_t i)
{
    // substr throws past the end, hence the check. The piece is cut to the length of one code, so
    // that a code further on isn't taken for this one.
    const auto code = i <= text.size() ? ChatCodes::FindEmoticon(text.substr(i, CodeLength)) : std::nullopt;
    return code ? code->Gfx : 0;
}

bool ZelkChatGfx::IsCodeAt(std::string_view text, size_t i)
{
    // A doubled ampersand, as in "&&3", begins no code.
    return i < text.size() && text.substr(i).starts_with("&3") && (i == 0 || text[i - 1] != '&');
}

std::string ZelkChatGfx::ReplaceNames(std::string_view text)
{
    return ChatCodes::ReplaceNames(text, [](std::string_view name) {
        const Icon* const icon = FindIcon(name);
        return icon ? CodeOf(icon->GfxId) : std::nullopt;
    });
}

bool ZelkChatGfx::HasInvalidGfx(std::string_view text)
{
    // Goes on behind the whole code. An "&3" too near the end to be a full code isn't judged.
    for (size_t at = text.find("&3"); at != text.npos && at + CodeLength <= text.size(); at = text.find("&3", at + CodeLength))
        if (std::ranges::count(Icons(), CodeId(text, at), &Icon::GfxId) == 0)
            return true;
    return false;
}

std::string ZelkChatGfx::Pack(std::string_view text)
{
    if (text.empty())
        return {};
    // "ab", a code and "c" become '1', '0' + id, '0' + 2 and then "abc". Places are counted in
    // UTF-16 units of the whole text, earlier codes included. Text without codes still gets a '0'
    // in front; only empty text goes without a header.
    std::u16string header(1, Zero);
    std::string rest;
    for (size_t at = 0; at < text.size();) {
        if (const int32_t id = IsCodeAt(text, at) ? CodeId(text, at) : 0) {
            header[0]++;
            header += {char16_t(Zero + id), char16_t(Zero + Base::Utf16Length(text.substr(0, at)))};
            at += CodeLength;
        } else {
            rest += text[at++];
        }
    }
    return Base::FromUtf16(header) + rest;
}

bool ZelkChatGfx::Unpack(std::string_view text, const CodeOfId& codeOf, std::string& result)
{
    const std::u16string packed = Base::ToUtf16(text);
    // Callers get the text unchanged whenever this returns false.
    result = std::string(text);
    if (packed.empty() || packed[0] < Zero || packed[0] > Zero + MostPacked)
        return false;
    // A count and two letters for each emoticon: '2' makes a header of 5 units.
    const size_t headerEnd = 1 + 2 * size_t(packed[0] - Zero);
    if (packed.size() < headerEnd)
        return false;

    std::u16string body = packed.substr(headerEnd);
    // Must run from first to last, because a place counts the codes before it. A place outside the
    // body is clamped to its nearer end.
    for (size_t pair = 1; pair < headerEnd; pair += 2) {
        const int32_t id = packed[pair] - Zero, at = std::clamp<int32_t>(packed[pair + 1] - Zero, 0, int32_t(body.size()));
        // Without a code from codeOf, one of size 0 by 0 stands in.
        body.insert(size_t(at), Base::ToUtf16((codeOf ? codeOf(id) : std::nullopt).value_or(Code(id, 0, 0))));
    }
    result = Base::FromUtf16(body);
    return true;
}

}
