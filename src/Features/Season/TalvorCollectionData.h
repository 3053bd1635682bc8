#pragma once

#include "Features/Season/TalvorData.h"

#include <array>
#include <map>

namespace Zelk::GameData::Tables {
struct TitleRow;
}

// What the things of the collection are. Which of them a player owns, the server says.
namespace Zelk::Talvor {

struct TalvorTitleCond {
    std::string counter;    // the name of an event of the season
    int32_t arg = -1;
    uint32_t min = 0;
    int32_t collection = 0;    // from 1: for owning so many things
    bool gm = false;
    int32_t season = 0;    // from 1: for a rank at a season's end

    static void Fields(auto visit)
    {
        visit("counter", &TalvorTitleCond::counter);
        visit("arg", &TalvorTitleCond::arg);
        visit("min", &TalvorTitleCond::min);
        visit("collection", &TalvorTitleCond::collection);
        visit("gm", &TalvorTitleCond::gm);
        visit("season", &TalvorTitleCond::season);
    }
};

struct TalvorTitleDef {
    uint16_t id = 0;
    std::string category, nameTr;
    std::string slot;    // "onur": the honour slot; else the world's
    bool reuse = false, power = false, plat = false;
    TalvorTitleCond condition;

    static void Fields(auto visit)
    {
        visit("id", &TalvorTitleDef::id);
        visit("category", &TalvorTitleDef::category);
        visit("nameTr", &TalvorTitleDef::nameTr);
        visit("slot", &TalvorTitleDef::slot);
        visit("reuse", &TalvorTitleDef::reuse);
        visit("power", &TalvorTitleDef::power);
        visit("plat", &TalvorTitleDef::plat);
        visit("condition", &TalvorTitleDef::condition);
    }
};

/// How a frame or a badge is obtained.
struct TalvorLookSource {
    bool default_ = false;    // everybody has it
    int32_t collection = 0, title = 0;
    std::string category;    // for all of its titles
    bool gm = false, plat = false;
    int32_t season = 0;

    static void Fields(auto visit)
    {
        visit("default", &TalvorLookSource::default_);
        visit("collection", &TalvorLookSource::collection);
        visit("title", &TalvorLookSource::title);
        visit("category", &TalvorLookSource::category);
        visit("gm", &TalvorLookSource::gm);
        visit("plat", &TalvorLookSource::plat);
        visit("season", &TalvorLookSource::season);
    }
};

struct TalvorFrameDef {
    uint16_t id = 0;
    std::string art;
    std::string sheet;    // of its animation; empty: it stands still
    TalvorLookSource source;

    static void Fields(auto visit)
    {
        visit("id", &TalvorFrameDef::id);
        visit("art", &TalvorFrameDef::art);
        visit("sheet", &TalvorFrameDef::sheet);
        visit("source", &TalvorFrameDef::source);
    }
};

struct TalvorBadgeDef {
    uint16_t id = 0;
    std::string art;
    TalvorLookSource source;

    static void Fields(auto visit)
    {
        visit("id", &TalvorBadgeDef::id);
        visit("art", &TalvorBadgeDef::art);
        visit("source", &TalvorBadgeDef::source);
    }
};

struct TalvorTitlesFile {
    int32_t version = 0;
    std::vector<TalvorTitleDef> titles;

    static void Fields(auto visit)
    {
        visit("version", &TalvorTitlesFile::version);
        visit("titles", &TalvorTitlesFile::titles);
    }
};

struct TalvorFramesFile {
    int32_t version = 0;
    std::vector<TalvorFrameDef> frames;

    static void Fields(auto visit)
    {
        visit("version", &TalvorFramesFile::version);
        visit("frames", &TalvorFramesFile::frames);
    }
};

struct TalvorBadgesFile {
    int32_t version = 0;
    std::vector<TalvorBadgeDef> badges;

    static void Fields(auto visit)
    {
        visit("version", &TalvorBadgesFile::version);
        visit("badges", &TalvorBadgesFile::badges);
    }
};

struct TalvorFrameArt {
    static constexpr float UsualHole = 0.65f;

    int32_t Cols = 1, Rows = 1, Frames = 1;
    float Fps = 15;
    float Hole = UsualHole;    // share of the frame where the portrait shows
};

namespace TalvorCollectionData {

using TalvorData::Load;

inline bool PlatVisible = false;    // the server offers the pass
constexpr std::array<std::string_view, 7> Categories{"bg", "arena", "corps", "pve", "season", "collection", "special"};

const TalvorTitlesFile& Titles();
const TalvorFramesFile& Frames();
const TalvorBadgesFile& Badges();
/// For previews. What is none is loaded again when it is needed.
void Set(std::optional<TalvorTitlesFile> titles, std::optional<TalvorFramesFile> frames, std::optional<TalvorBadgesFile> badges);

// Null when there is no such row.
const TalvorTitleDef* Title(int32_t id);
const TalvorFrameDef* Frame(int32_t id);
const TalvorBadgeDef* Badge(int32_t id);

// What is not visible counts as not owned.
inline bool IsPlat(const TalvorLookSource* source) { return source && source->plat; }
bool TitleVisible(int32_t id);
bool FrameVisible(int32_t id);
bool BadgeVisible(int32_t id);

std::string_view CategoryOf(int32_t titleId);    // one of Categories
std::string NameOf(int32_t id);
std::shared_ptr<const GameData::Tables::TitleRow> FallbackRow(int32_t id);    // for a title that the game's table lacks

// The sheets and holes of frames.
using ArtTable = std::map<std::string, TalvorFrameArt, std::less<>>;
const ArtTable& Art();
const TalvorFrameArt* SheetOf(const TalvorFrameDef* frame);
float HoleOf(const TalvorFrameDef* frame);

void ParseArt(std::string_view text, ArtTable& into);    // throws DataFormatError; what was read until then stays
std::string_view Block(std::string_view text, size_t at);
std::vector<std::pair<std::string_view, std::string_view>> Entries(std::string_view block);    // name and body
TalvorFrameArt& Get(ArtTable& into, std::string_view name);
float Num(std::string_view body, std::string_view key, float otherwise);

}

}
