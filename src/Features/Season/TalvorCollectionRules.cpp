/*
 * Works out what the collection window lists, by joining the server's catalog with the
 * descriptions in TalvorCollectionData. Entries that may not be shown are dropped first, and the
 * lists, the tallies and the next reward all build on what remains.
 */
#include "Features/Season/TalvorCollectionRules.h"

namespace Zelk::Talvor::TalvorCollectionRules {

namespace Data = TalvorCollectionData;
namespace Kind = Protocol::Game::TalvorLookKind;

namespace {

std::vector<TalvorCatalogItem> Visible(std::vector<TalvorCatalogItem> items, bool (*visible)(int32_t))
{
    std::erase_if(items, [&](const TalvorCatalogItem& item) { return !visible(item.Id); });
    return items;
}

}

std::vector<ListedTitle> TitlesOf(const TalvorCollectionInfo* catalog, std::string_view category)
{
    std::vector<ListedTitle> listed;
    if (catalog)
        for (const TalvorCatalogTitle& title : catalog->Titles)
            if (Data::TitleVisible(title.Id) && Data::CategoryOf(title.Id) == category)
                listed.push_back({title, Data::Title(title.Id)});
    // False sorts before true, so owned titles lead; then comes the largest share, then the
    // smallest id.
    std::ranges::stable_sort(listed, {},
                             [](const ListedTitle& t) { return std::tuple(!t.Title.Owned, -Share(&t.Title), t.Title.Id); });
    return listed;
}

Tally Count(const TalvorCollectionInfo* catalog, std::string_view category)
{
    // Counting the same list that is shown keeps the numbers in step with it.
    const auto titles = TitlesOf(catalog, category);
    return {int32_t(std::ranges::count_if(titles, [](const ListedTitle& t) { return t.Title.Owned; })), int32_t(titles.size())};
}

float Share(const TalvorCatalogTitle* title)
{
    if (title && title->Owned)
        return 1;
    // A target of 0 gives 0 instead of a division by it. Progress 30 of 120 is 0.25, and 150 of
    // 120 is held at 1.
    return title && title->Target ? std::min(1.0f, float(title->Progress) / float(title->Target)) : 0;
}

std::vector<TalvorCatalogItem> Frames(const TalvorCollectionInfo* catalog)
{
    return catalog ? Visible(catalog->Frames, Data::FrameVisible) : std::vector<TalvorCatalogItem>();
}

std::vector<TalvorCatalogItem> Badges(const TalvorCollectionInfo* catalog)
{
    return catalog ? Visible(catalog->Badges, Data::BadgeVisible) : std::vector<TalvorCatalogItem>();
}

std::optional<Reward> NextReward(const TalvorCollectionInfo* catalog)
{
    if (!catalog)
        return std::nullopt;
    std::optional<Reward> best;
    const auto consider = [&](int32_t needed, uint8_t kind,
                              const auto& item) {    // in the order of the kinds: the first one wins
        // A need of 0 means it is not given for collecting. Only a smaller need replaces the best,
        // so of a title and a frame both at 10 the title stays. Needed is the whole number, not
        // what is still lacking.
        if (needed >= 1 && !item.Owned && (!best || needed < best->Needed))
            best = Reward{needed, kind, item.Id};
    };
    for (const TalvorCatalogTitle& title : catalog->Titles)
        if (Data::TitleVisible(title.Id))
            consider(Data::Title(title.Id)->condition.collection, TitleKind, title);
    for (const TalvorCatalogItem& frame : Frames(catalog))
        if (const auto* const def = Data::Frame(frame.Id))
            consider(def->source.collection, Kind::Frame, frame);
    for (const TalvorCatalogItem& badge : Badges(catalog))
        if (const auto* const def = Data::Badge(badge.Id))
            consider(def->source.collection, Kind::Badge, badge);
    return best;
}

uint8_t EventCode(std::string_view counter)
{
    static constexpr std::string_view Names[] = {"Login",         "MonsterKill",  "QuestDone",     "Gather",
                                                 "BgJoin",        "BgWin",        "BgFlagCapture", "ArenaJoin",
                                                 "HellArenaJoin", "DungeonClear", "OnlineMinutes", "CorpsTaskDone"};
    // The code is the place in the list counted from 1, so "Gather" is 4. Reordering or inserting
    // names would change the codes.
    const auto found = std::ranges::find(Names, counter);
    return found == std::end(Names) ? 0 : uint8_t(found - Names + 1);
}

}
