/*
 * Holds the game's texts and the NPC table and answers lookups by id or key. A text file is read
 * into a Table that is published whole under the lock; readers take a shared pointer to it and
 * search without the lock. Init loads from a given root, and a lookup that finds no texts
 * published tries the usual client folder through Current. Get tells by the id's range whether the
 * open dialog, the exam or the Table answers. The dialog strings have no lock, and the NPC table
 * is built once and then only read.
 */
#include "Game/Texts/ZelkTexts.h"

#include "Base/Bytes.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Features/Activity/ZelkKeJu.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Texts/ForFingers.h"

#include <mutex>

namespace Zelk::Game {

namespace {

constexpr const char* NpcTableResource = "Zelk/npc_adlar";
constexpr const char* Languages[] = {"ChinesePRC", "English"};
constexpr const char* NoSource = "yok";
constexpr size_t LongestNpcString = 232;    // as the legacy client keeps them

/// All that one file brings. It is published as a whole and never changed.
struct Table {
    ZelkTexts::TextMap Texts;
    ZelkTexts::KeyMap Keys;
    std::string Source = NoSource;
};

std::mutex lock;                           // of the next four
std::shared_ptr<const Table> published;    // null: nobody has looked for one yet
std::optional<std::string> lazyRoot;       // where texts were looked for last because somebody missed them
int32_t lazyLoads = 0;

// Main thread only.
std::vector<std::pair<uint32_t, std::string>> npcStrings;    // as they came

/// Of all NPCs, from the packaged table.
const ZelkTexts::NpcMap& Npcs()
{
    // The initialiser of a static runs once even when threads meet here. Without the resource the
    // map stays empty.
    static const ZelkTexts::NpcMap npcs = [] {
        ZelkTexts::NpcMap read;
        if (const auto table = Engine::Assets::Load<Engine::Assets::TextFile>(NpcTableResource))
            ZelkTexts::ParseNpcTable(table->Text, read);
        return read;
    }();
    return npcs;
}

/// The texts below a client's root; null when no language has a good file.
std::shared_ptr<const Table> Read(const std::string& root)
{
    // ChinesePRC is tried before English. A file that can't be read costs a warning, and its
    // half-filled table is dropped with the exception.
    for (const char* language : Languages) {
        const auto file = Formats::IO::InAnyCase(root, Base::Format("region/{0}/TxtRes.bin", language));
        if (root.empty() || !Base::Files::Exists(file))
            continue;
        try {
            auto table = std::make_shared<Table>();
            ZelkTexts::LoadTxtRes(Base::Files::Read(file), table->Texts, &table->Keys);
            table->Source = file.string();
            return table;
        } catch (...) {
            Base::Log::Warning("[ZELK] TxtRes okunamadı ({0}): {1}", file.string(), Base::Message(std::current_exception()));
        }
    }
    return nullptr;
}

// An empty Table published by Init doesn't count, so a later root can still bring texts. Call it
// with the lock held.
bool HasTexts() { return published && !published->Texts.empty(); }

// The caller must hold the lock, which one thread can't take twice. The given root goes first,
// then the usual one; texts already there are not replaced.
bool EnsureLocked(const std::string& root)
{
    if (HasTexts())
        return true;
    for (const std::string& candidate : {root, ZelkClientPaths::Default()})
        if (const auto table = Read(candidate)) {
            published = table;
            lazyLoads++;
            return true;
        }
    return false;
}

/// The texts for somebody who needs one: looks for them once in each root that becomes the usual one.
std::shared_ptr<const Table> Current()
{
    static const auto none = std::make_shared<const Table>();
    const std::lock_guard guard(lock);
    // lazyRoot is set before the search, so a root without texts is searched once and not at every
    // lookup, until Default names another.
    if (!HasTexts() && lazyRoot != ZelkClientPaths::Default()) {
        lazyRoot = ZelkClientPaths::Default();
        EnsureLocked(*lazyRoot);
    }
    return published ? published : none;
}

// Unlike Current this starts no search, so counting or listing texts reads no file.
std::shared_ptr<const Table> Published()
{
    const std::lock_guard guard(lock);
    return published;
}

std::string_view WithoutPrefix(std::string_view key)
{
    constexpr std::string_view prefix = "IDT_";
    return key.starts_with(prefix) ? key.substr(prefix.size()) : key;
}

std::string_view TrimZeros(std::string_view text, std::string_view zero)
{
    while (text.ends_with(zero))
        text.remove_suffix(zero.size());
    return text;
}

}

// ---- loading

void ZelkTexts::Init(const std::string& clientRoot)
{
    Npcs();    // while the player sees a loading screen
    const std::lock_guard guard(lock);
    if (!published)
        published = Read(clientRoot);
    // After a failed read an empty Table stands in. HasTexts still says no to it, so Current may
    // search later.
    if (!published)
        published = std::make_shared<Table>();
}

bool ZelkTexts::EnsureLoaded(const std::string& root)
{
    const std::lock_guard guard(lock);
    return EnsureLocked(root);
}

std::string ZelkTexts::Source()
{
    const auto table = Published();
    return table ? table->Source : NoSource;
}

size_t ZelkTexts::Count()
{
    const auto table = Published();
    return table ? table->Texts.size() : 0;
}

size_t ZelkTexts::NpcCount() { return Npcs().size(); }

int32_t ZelkTexts::LazyLoads()
{
    const std::lock_guard guard(lock);
    return lazyLoads;
}

void ZelkTexts::UnloadTextsForTests()
{
    const std::lock_guard guard(lock);
    // Readers that still hold the old Table keep it alive. lazyRoot has to go as well, or the next
    // lookup would not search the same root again.
    published = nullptr;
    lazyRoot.reset();
}

/// A header, the number of records, and each record: id, length of the rest, length of the key, key, text.
void ZelkTexts::LoadTxtRes(std::string_view bytes, TextMap& into, KeyMap* keys)
{
    constexpr size_t headerSize = 8, recordHead = 8, keyAt = 10;
    if (bytes.size() < headerSize + sizeof(int32_t))
        throw Base::DataFormatError("başlık yok");
    const int32_t count = Base::Load<int32_t>(bytes, headerSize);
    size_t at = headerSize + sizeof count;
    // The first record starts at byte 12. Fewer than 10 bytes left end the loop without an error,
    // even if count promised more records.
    for (int32_t record = 0; record < count && bytes.size() - at >= keyAt; record++) {
        const uint32_t id = Base::Load<uint32_t>(bytes, at);
        // The length counts from behind the first 8 bytes and includes the 2 of the key's length.
        // With a key of 4 bytes and a text of 6 it is 12: the text starts at 14 and the record
        // ends at 20.
        const int64_t end = int64_t(at + recordHead) + Base::Load<int32_t>(bytes, at + 4);
        const size_t keyLength = Base::Load<uint16_t>(bytes, at + recordHead), textAt = at + keyAt + keyLength;
        // This also catches a negative length. A record that passes has at least 10 bytes, so the
        // position moves on and stays within bytes.
        if (end > int64_t(bytes.size()) || int64_t(textAt) > end)
            throw Base::DataFormatError(Base::Format("kayıt {0} taşıyor", record));
        // Zeros go in pairs: "A" is 41 00 in UTF-16, and cutting single bytes would take half of
        // it. A later record with the same id replaces the text.
        into[id] = Base::FromUtf16Bytes(TrimZeros(bytes.substr(textAt, size_t(end) - textAt), std::string_view("\0\0", 2)));
        if (keys && keyLength > 0)
            (*keys)[std::string(TrimZeros(bytes.substr(at + keyAt, keyLength), std::string_view("\0", 1)))] = id;
        at = size_t(end);
    }
}

void ZelkTexts::ParseNpcTable(const std::string& text, NpcMap& into)
{
    constexpr size_t columns = 6;
    for (const Base::TextRow& row : Base::TextTable(text)) {
        const auto id = row.UInt(0);
        if (row.Count() < columns || !id)
            continue;
        const auto number = [&](size_t column) { return row.UInt(column, ZelkNpcText::None); };
        // A later row with the same id replaces the earlier one.
        into[*id] = {*id, number(1), number(2), number(3), std::string(row.Text(4)), std::string(row.Text(5))};
    }
}

// ---- texts

std::optional<std::string> ZelkTexts::TryGet(uint32_t id)
{
    const auto table = Current();
    const auto found = table->Texts.find(id);
    return found == table->Texts.end() ? std::nullopt : std::optional(ForFingers(found->second));
}

std::string ZelkTexts::Get(uint32_t id)
{
    // 4294867301 is 5 above QuestionBase and so asks for question 5. A dialog string that hasn't
    // come is empty, while a gap in the table shows as its number.
    if (IsNpcString(id))
        return NpcString(id).value_or("");
    if (IsQuestionText(id))
        return QuestionString(id - QuestionBase);
    const auto text = TryGet(id);
    return text ? *text : "#" + std::to_string(id);
}

uint32_t ZelkTexts::IdOf(std::string_view key)
{
    if (key.empty())
        return 0;
    const auto table = Current();
    const auto found = table->Keys.find(std::string(WithoutPrefix(key)));
    return found == table->Keys.end() ? 0 : found->second;
}

std::string ZelkTexts::ByKey(std::string_view key)
{
    if (key.empty())
        return {};
    const auto table = Current();
    const std::string name(WithoutPrefix(key));
    const auto id = table->Keys.find(name);
    // A key whose id has no text is treated like an unknown key.
    const auto text = id == table->Keys.end() ? table->Texts.end() : table->Texts.find(id->second);
    return text == table->Texts.end() ? "#" + name : ForFingers(text->second);
}

std::vector<uint32_t> ZelkTexts::LongestByPrefix(std::string_view prefix, size_t count)
{
    const auto table = Published();
    if (!table)
        return {};
    std::vector<std::pair<size_t, uint32_t>> found;    // length and id
    for (const auto& [key, id] : table->Keys)
        if (const auto text = table->Texts.find(id); key.starts_with(prefix) && text != table->Texts.end())
            found.push_back({Base::Utf16Length(text->second), id});
    // Pairs compare by length, then by id, so of equally long texts the higher id comes first.
    std::sort(found.begin(), found.end(), std::greater());
    std::vector<uint32_t> ids;
    for (size_t i = 0; i < std::min(count, found.size()); i++)
        ids.push_back(found[i].second);
    return ids;
}

std::optional<std::string> ZelkTexts::NpcString(uint32_t id)
{
    for (const auto& [known, text] : npcStrings)
        if (known == id)
            return text;
    return std::nullopt;
}

void ZelkTexts::AddNpcString(uint32_t id, std::string_view text)
{
    // A repeated id is stored again, but NpcString goes on finding the first until the strings are
    // cleared.
    npcStrings.push_back({id, Base::Utf16Substring(text, 0, LongestNpcString)});
}

void ZelkTexts::ClearNpcStrings() { npcStrings.clear(); }

std::string ZelkTexts::QuestionString(uint32_t questionId)
{
    if (const auto text = KeJu::ZelkKeJu::TryQuestionText(questionId))
        return *text;
    const std::string late = ByKey("IDT_MISC_WUCHAODIXINGTU_0425_008_788");
    // ByKey answers with "#" and the key when the text is missing; here that becomes an empty
    // text.
    return late.starts_with('#') ? "" : late;
}

// ---- NPCs

const ZelkNpcText* ZelkTexts::Npc(uint32_t excelId)
{
    const auto found = Npcs().find(excelId);
    return found == Npcs().end() ? nullptr : &found->second;
}

std::string ZelkTexts::NpcName(uint32_t excelId)
{
    const ZelkNpcText* npc = Npc(excelId);
    if (!npc)
        return {};
    // TryGet and not Get: an NPC without a name text has the id 0xFFFFFFFF, which Get would look
    // for among the dialog strings.
    return npc->Name.empty() ? TryGet(npc->NameTextId).value_or("") : npc->Name;
}

std::string ZelkTexts::NpcDebugName(uint32_t excelId)
{
    const std::string name = NpcName(excelId);
    return name.empty() ? "NPC " + std::to_string(excelId) : name;
}

std::string ZelkTexts::ConvertNpcNameText(std::string_view name)
{
    constexpr uint32_t separatorText = 6802;
    std::string separator = TryGet(separatorText).value_or("");
    if (separator.empty())
        separator = ".";
    // The first separator counts: with ".", "A.B.C" gives "B.C". A name without one stays whole.
    const size_t at = name.find(separator);
    return std::string(at == name.npos ? name : name.substr(at + separator.size()));
}

}
