/*
 * Turns title ids into what a player reads: names, descriptions, effect lines and the time left.
 * The title table and the effect words are read on first use and kept in file-wide variables,
 * together with the outcome of a failed read, so a broken file is not opened again on each call.
 * An id goes through Row to a table row, from there to a text id, and through TextOf to markup.
 * Titles in the season's id range fall back to callbacks where the table or the texts give
 * nothing.
 */
#include "Features/Character/ZelkTitles.h"

#include "Base/Log.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkEffectTips.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/TitleMessages.h"

#include <filesystem>

namespace Zelk::Titles {

using Base::Format;
using GameData::Tables::ExcelBinTable;
using GameData::Tables::TitleTable;
namespace TitleType = Protocol::Game::TitleType;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t ForeverText = 25147, NoLimitText = 25148;
constexpr uint32_t DaysText = 92420, HoursText = 92421, MinutesText = 92417, LessThanText = 92451;

std::shared_ptr<const TitleTable> table;
std::optional<std::string> tableFolder;    // where it was looked for; none: it was given
std::optional<ZelkEffectTooltips::Words> effectWords;

std::string PathOf(std::string_view file)
{
    const std::string plain = Format("{0}/{1}", ZelkTitles::ResolveTablesDir(), file);
    // A set TablesDir wins outright. Without one the client's data is searched first, and the
    // plain path is the fallback, so there is still a path to name when the file is missing.
    return ZelkTitles::TablesDir.empty() ? Game::ZelkClientData::Find(Format("erdata/Data/{0}", file)).value_or(plain) : plain;
}

std::string EffectLine(std::string_view before, int32_t effect, int32_t level, std::string_view after)
{
    constexpr int64_t noChange = 200;    // shares are counted in half percents
    // These effects are stored with 200 as zero, in steps of half a percent: level 240 gives (240
    // - 200) / 2, shown as +20%. An odd level loses its half, so 241 shows +20% as well.
    if (std::ranges::count(ZelkEffectTooltips::PercentEffects, effect))
        return Format("{0}+{1}%{2}", before, (level - noChange) / 2, after);
    return Format("{0}{1}{2}", before, level, after);
}

}

// An entry whose id has no row still answers: type, stars and time become 0, icon and small type
// -1, and the slot follows from type 0.
int32_t TitleEntry::Type() const { return Row ? Row->Type : 0; }
int32_t TitleEntry::Slot() const { return TitleType::SlotOf(Type()); }
int32_t TitleEntry::IconId() const { return Row ? Row->IconId : -1; }
int32_t TitleEntry::StarLevel() const { return Row ? Row->StarLevel : 0; }
int32_t TitleEntry::SmallType() const { return Row ? Row->SmallType : -1; }
int32_t TitleEntry::TableTime() const { return Row ? Row->Time : 0; }

int32_t TitleEntry::MinutesLeftNow() const
{
    // Only a title with a positive time in both the message and the table runs down; otherwise the
    // received number is returned as it came.
    if (Minutes <= 0 || TableTime() <= 0)
        return Minutes;
    // Whole minutes since arrival are taken off: 90 received and 150 seconds passed gives 90 - 2 =
    // 88. The count stops at 0, since a number below 0 stands for a permanent title.
    return std::max(0, Minutes - int32_t((Systems::ZelkLink::Now() - ReceivedAt) / 60));
}

Markup TitleEntry::Name() const
{
    // A season title without a usable text id skips the text lookup. An empty result from either
    // way goes on to TalvorName, which stays empty for ids outside the season's range.
    const Markup name = ZelkTitles::IsRowless(Id, NameId) ? Markup() : ZelkTitles::TextOf(NameId);
    return name.Empty() ? Markup::Plain(ZelkTitles::TalvorName(Id, "")) : name;
}

Markup TitleEntry::Info() const
{
    const Markup info = ZelkTitles::IsRowless(Id, InfoId) ? Markup() : ZelkTitles::TextOf(InfoId);
    return info.Empty() && ZelkTitles::IsTalvor(Id) && ZelkTitles::TalvorInfo ? Markup::Plain(ZelkTitles::TalvorInfo(Id)) : info;
}

std::string TitleEntry::ToString() const
{
    return Format("{0} '{1}' (tür {2}, yuva {3}, {4})", Id, ZelkTitles::Plain(Name()), Type(), Slot(),
                  Permanent() ? "süresiz" : Format("{0} dk", Minutes));
}

std::string ZelkTitles::ResolveTablesDir()
{
    return TablesDir.empty() ? Game::ZelkClientData::Folder() + "/erdata/Data" : TablesDir;
}

std::shared_ptr<const TitleTable> ZelkTitles::Table()
{
    // Only a table read from the client's folder can be outdated. One handed over through SetTable
    // has no folder noted and stays until the next SetTable.
    const bool moved = tableFolder && *tableFolder != Game::ZelkClientData::Folder();
    // A noted error counts as an answer too: after a failed read null is returned without another
    // try until the folder changes or SetTable is called.
    if (!moved && (table || TableError))
        return table;
    SetTable(nullptr);
    // Must come after SetTable, which clears the folder; otherwise a later change of folder would
    // go unnoticed.
    tableFolder = Game::ZelkClientData::Folder();
    try {
        table = std::make_shared<TitleTable>(TitleTable::FromBin(ExcelBinTable::Load(PathOf(TitleTable::FileName))));
    } catch (const std::exception& error) {
        TableError = Format("Prist_Effect.bin okunamadı: {0}", error.what());
        Base::Log::Warning("[ZELK-SYS] {0}", *TableError);
    }
    return table;
}

void ZelkTitles::SetTable(std::shared_ptr<const TitleTable> t)
{
    table = std::move(t);
    tableFolder.reset();
    TableError.reset();
}

std::shared_ptr<const TitleRow> ZelkTitles::Row(int32_t id)
{
    if (id < 1)
        return nullptr;
    const auto rows = Table();
    // The result shares ownership of the whole table while pointing at one row, so an entry's row
    // stays valid even after the table is replaced.
    if (const TitleRow* const row = rows ? rows->Find(id) : nullptr)
        return {rows, row};
    return IsTalvor(id) && TalvorRow ? TalvorRow(id) : nullptr;
}

int32_t ZelkTitles::SlotOfId(int32_t id)
{
    const auto row = Row(id);
    return row ? TitleType::SlotOf(row->Type) : -1;
}

bool ZelkTitles::HasIconSprite(int32_t id) { return bool(ZelkTitleVisual::HonorIcon(id)); }

std::string ZelkTitles::TalvorName(int32_t id, std::string name)
{
    return name.empty() && IsTalvor(id) && TalvorNameOf ? TalvorNameOf(id) : name;
}

Markup ZelkTitles::NameOf(int32_t id)
{
    const auto row = Row(id);
    // Name reads just Id and NameId, so a throwaway entry without its row is enough. For an id
    // below 1 the result is empty, which HeadText relies on.
    return TitleEntry{.Id = id, .NameId = row ? row->NameId : -1, .Row = {}}.Name();
}

Markup ZelkTitles::TextOf(int32_t textId, const Markup& otherwise)
{
    const std::string raw = RawNameOf(textId);
    return raw.empty() ? otherwise : ZelkTexts::Format(raw);
}

std::string ZelkTitles::RawNameOf(int32_t nameId) { return nameId < 0 ? "" : UI::ZelkNoticeOut::T(uint32_t(nameId)); }
// Zero-width spaces are taken out, as they would stay unseen in a plain string yet still count in
// comparisons.
std::string ZelkTitles::Plain(const Markup& rich) { return Base::Replace(rich.Shown(), "\u200B", ""); }

std::string ZelkTitles::NoticeText(uint32_t id, std::string_view rawName)
{
    return Base::Replace(UI::ZelkNoticeOut::T(id), "&001", rawName);
}

std::vector<Markup> ZelkTitles::EffectLines(const TitleRow* row)
{
    namespace Tips = Game::ZelkEffectTips;
    std::vector<Markup> lines;
    if (!row || row->Id <= 0)
        return lines;
    // An effect is skipped when its id is not positive, when no texts are known for it, or when
    // both text ids are 0.
    for (const auto& [effect, value] : row->Effects)
        if (int32_t before = 0, after = 0; effect > 0 && Tips::TryGet(effect, before, after) && (before != 0 || after != 0))
            lines.push_back(ZelkTexts::Format(EffectLine(Tips::Text(before), effect, value, Tips::Text(after))));
    return lines;
}

std::string ZelkTitles::RemainingText(const TitleEntry* entry, double now)
{
    using UI::ZelkNotice::Text;
    constexpr int64_t hour = 60, day = 24 * hour;
    if (!entry)
        return "";
    if (TitleType::IsForever(entry->Type()))
        return Text(ForeverText);
    if (entry->TableTime() <= 0 || entry->Minutes <= 0)
        return Text(NoLimitText);

    // Seconds are subtracted before the division, so a begun minute is not counted: 90 minutes
    // with 150 seconds gone leave 5250 seconds, which is 87 minutes, where MinutesLeftNow gives
    // 88.
    const int64_t minutes = (int64_t(entry->Minutes) * 60 - int64_t(now - entry->ReceivedAt)) / 60;
    // 1500 minutes become 1 day and 60 / 60 = 1 hour; odd minutes are dropped at this size.
    if (minutes >= day)
        return Text(DaysText, {minutes / day, minutes % day / hour});
    if (minutes >= hour)
        return Text(HoursText, {minutes / hour, minutes % hour});
    return minutes < 1 ? Text(LessThanText, {1}) : Text(MinutesText, {minutes});
}

const ZelkEffectTooltips::Words& ZelkEffectTooltips::Map()
{
    constexpr int32_t afterColumn = 1, beforeColumn = 2;
    if (effectWords)
        return *effectWords;
    // The map is stored before the file is read, so a missing or unreadable file leaves an empty
    // or partial map that is kept until Set is called.
    Words& words = effectWords.emplace();
    const std::string path = PathOf(Game::ZelkEffectTips::FileName);
    Source = "yok: " + path;
    try {
        if (!std::filesystem::exists(path))
            return words;
        const ExcelBinTable rows = ExcelBinTable::Load(path);
        // Rows whose effect comes out negative are skipped. The first row of an effect wins,
        // because try_emplace leaves an existing key alone.
        for (int32_t row = 0; row < rows.RowCount(); row++)
            if (const int32_t effect = rows.GetInt(row, 0, -1); effect >= 0)
                words.try_emplace(effect, rows.GetInt(row, beforeColumn, -1), rows.GetInt(row, afterColumn, -1));
        Source = Format("{0} ({1} satır)", path, words.size());
    } catch (const std::exception& error) {
        Source = Format("okunamadı: {0}", error.what());
    }
    return words;
}

void ZelkEffectTooltips::Set(std::optional<Words> map)
{
    Source = map ? "dışarıdan" : "yüklenmedi";
    // References handed out by Map end here.
    effectWords = std::move(map);
}

std::optional<std::string> ZelkEffectTooltips::Line(int32_t effect, int32_t level,
                                                    const std::function<std::string(int32_t)>& text)
{
    const auto words = Map().find(effect);
    if (words == Map().end())
        return {};
    const auto [before, after] = words->second;
    // A text id below zero means no text and is not passed to the callback.
    return EffectLine(before >= 0 ? text(before) : "", effect, level, after >= 0 ? text(after) : "");
}

}
