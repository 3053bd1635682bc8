/*
 * Describes the titles, frames and badges of the collection from data files, each loaded on first
 * use and kept until Set replaces it. The lookups return pointers into those files, and the
 * visibility checks, names and fallback rows build on them. The art of the frames comes from a
 * separate text, which ParseArt picks apart with Block, Entries and Num instead of a full JSON
 * reader. Art does that once and keeps the result for the whole run.
 */
#include "Features/Season/TalvorCollectionData.h"

#include "Base/Errors.h"
#include "Base/Find.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Engine/Core/StartHook.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/TalvorData.h"
#include "GameData/Tables/TitleTable.h"

namespace Zelk::Talvor::TalvorCollectionData {

using Base::Regex;
using Zelk::Titles::ZelkTitles;

namespace {

std::optional<TalvorTitlesFile> titlesFile;
std::optional<TalvorFramesFile> framesFile;
std::optional<TalvorBadgesFile> badgesFile;

// Lets ZelkTitles ask here for names and rows of the season's titles, without this code being
// called directly.
const Engine::StartHook talvorCollectionDataHook("TalvorCollectionData", Engine::Wave::BeforeFirstScene, [] {
    ZelkTitles::TalvorRow = FallbackRow;
    ZelkTitles::TalvorNameOf = NameOf;
});

template <typename File>
const File& Loaded(std::optional<File>& cache, std::string_view name)
{
    // The file is loaded before the cache is filled, so if Load throws, the cache stays empty and
    // the next call tries again.
    return cache ? *cache : cache.emplace(Load<File>(name));
}

float Decimal(std::string_view text)
{
    const auto number = Base::ParseFloat(text);
    if (!number)
        throw Base::DataFormatError("not a number: " + std::string(text));
    return *number;
}

}

const TalvorTitlesFile& Titles() { return Loaded(titlesFile, "titles"); }
const TalvorFramesFile& Frames() { return Loaded(framesFile, "frames"); }
const TalvorBadgesFile& Badges() { return Loaded(badgesFile, "badges"); }

void Set(std::optional<TalvorTitlesFile> titles, std::optional<TalvorFramesFile> frames, std::optional<TalvorBadgesFile> badges)
{
    titlesFile = std::move(titles);
    framesFile = std::move(frames);
    badgesFile = std::move(badges);
}

// The pointer leads into the loaded file. Set destroys that file, so do not keep the pointer
// across a call of it.
const TalvorTitleDef* Title(int32_t id) { return Base::FindBy(Titles().titles, &TalvorTitleDef::id, id); }
const TalvorFrameDef* Frame(int32_t id) { return Base::FindBy(Frames().frames, &TalvorFrameDef::id, id); }
const TalvorBadgeDef* Badge(int32_t id) { return Base::FindBy(Badges().badges, &TalvorBadgeDef::id, id); }

bool TitleVisible(int32_t id)
{
    const auto* const title = Title(id);
    return title && (PlatVisible || !title->plat);
}

bool FrameVisible(int32_t id)
{
    const auto* const frame = Frame(id);
    // Id 0 has no row and stands for wearing no frame, which is possible for everyone;
    // BadgeVisible does the same.
    return id == 0 || (frame && (PlatVisible || !frame->source.plat));
}

bool BadgeVisible(int32_t id)
{
    const auto* const badge = Badge(id);
    return id == 0 || (badge && (PlatVisible || !badge->source.plat));
}

std::string_view CategoryOf(int32_t titleId)
{
    const auto* const title = Title(titleId);
    const auto known = title ? std::ranges::find(Categories, title->category) : Categories.end();
    // A missing title or an unlisted category falls under "special", so each title has a place in
    // the list. The view never points into the loaded file and outlives Set.
    return known == Categories.end() ? "special" : *known;
}

std::string NameOf(int32_t id)
{
    const auto* const title = Title(id);
    return title ? TalvorData::Named(Base::Format("W5.TALVOR.KOL.TITLE_{0}", id), title->nameTr) : "";
}

std::shared_ptr<const GameData::Tables::TitleRow> FallbackRow(int32_t id)
{
    constexpr int32_t HonorForever = 4, WorldForever = 5;
    // IsTalvor is asked first, so that other ids do not load the file.
    const auto* const title = ZelkTitles::IsTalvor(id) ? Title(id) : nullptr;
    if (!title)
        return nullptr;
    const bool honor = title->slot == "onur";
    const auto row = std::make_shared<GameData::Tables::TitleRow>();
    row->Id = id;
    // Honour title 7 gets icon 7 and type 4, any other title icon -1 and type 5.
    row->IconId = honor ? id : -1;
    row->Time = -1;
    row->Type = honor ? HonorForever : WorldForever;
    return row;
}

const ArtTable& Art()
{
    static const ArtTable table = [] {
        ArtTable read;
        try {
            // A failed parse is not repeated: the entries read before the error stay in use, and
            // frames without one fall back to the defaults.
            ParseArt(TalvorData::Text("cerceve").value_or(""), read);
        } catch (const std::exception& error) {
            Base::Log::Warning("[TALVOR] cerceve.json okunamadı: {0}", error.what());
        }
        return read;
    }();
    return table;
}

const TalvorFrameArt* SheetOf(const TalvorFrameDef* frame)
{
    // Sheets are found by the sheet's name but holes by the art's name, both in the same table.
    const auto found = frame && !frame->sheet.empty() ? Art().find(frame->sheet) : Art().end();
    return found == Art().end() ? nullptr : &found->second;
}

float HoleOf(const TalvorFrameDef* frame)
{
    const auto found = frame ? Art().find(frame->art) : Art().end();
    return found == Art().end() ? TalvorFrameArt::UsualHole : found->second.Hole;
}

void ParseArt(std::string_view text, ArtTable& into)
{
    // The sheets are objects within an object, while the holes are plain pairs of name and number.
    // A sheet with only "cols": 4 gets 4 columns, 1 row, 1 frame and 15 frames a second.
    static const Regex hole(R"re("([^"]+)"\s*:\s*([0-9.]+))re");
    for (const auto& [name, body] : Entries(Block(text, text.find("\"sheets\"")))) {
        TalvorFrameArt& art = Get(into, name);
        art.Cols = Base::ToInt(Num(body, "cols", 1));
        art.Rows = Base::ToInt(Num(body, "rows", 1));
        art.Frames = Base::ToInt(Num(body, "frames", 1));
        art.Fps = Num(body, "fps", 15);
    }
    for (const auto& match : hole.FindAll(Block(text, text.find("\"delik\""))))
        Get(into, match.Groups[1]).Hole = Decimal(match.Groups[2]);
}

std::string_view Block(std::string_view text, size_t at)
{
    // A section that was not found arrives as npos, finds no brace and ends as an empty view.
    const size_t open = text.find('{', at);
    if (open == text.npos)
        return {};
    size_t end = open + 1;
    // Counts braces to find the partner of the first one: {"a":{"b":1}} goes to depth 2 and back
    // to 0, and yields "a":{"b":1}. Names must hold no braces. Without a closing brace the rest of
    // the text is taken.
    for (int depth = 1; end < text.size(); end++) {
        depth += (text[end] == '{') - (text[end] == '}');
        if (depth == 0)
            break;
    }
    return text.substr(open + 1, end - open - 1);
}

std::vector<std::pair<std::string_view, std::string_view>> Entries(std::string_view block)
{
    // A body ends at its first closing brace, so it must not contain objects of its own.
    static const Regex entry(R"re("([^"]+)"\s*:\s*\{([^}]*)\})re");
    std::vector<std::pair<std::string_view, std::string_view>> entries;
    for (const auto& match : entry.FindAll(block))
        entries.emplace_back(match.Groups[1], match.Groups[2]);
    return entries;
}

// Creates a missing entry with its defaults and returns an existing one untouched, so a hole can
// be added to a sheet read earlier.
TalvorFrameArt& Get(ArtTable& into, std::string_view name) { return into[std::string(name)]; }

float Num(std::string_view body, std::string_view key, float otherwise)
{
    // The key goes into the pattern as it is, so it must be a plain word. A negative number does
    // not match and gives the default.
    const auto match = Regex("\"" + std::string(key) + R"re("\s*:\s*([0-9.]+))re").Find(body);
    return match ? Decimal(match->Groups[1]) : otherwise;
}

}
