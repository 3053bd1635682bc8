#pragma once

#include "Features/Season/TalvorCollectionData.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"

/// What the collection lists and counts. The catalog may be null; what may not be shown is left out.
namespace Zelk::Talvor::TalvorCollectionRules {

using Protocol::Game::TalvorCatalogItem;
using Protocol::Game::TalvorCatalogTitle;
using Protocol::Game::TalvorCollectionInfo;

struct ListedTitle {
    TalvorCatalogTitle Title;
    const TalvorTitleDef* Def;
};
std::vector<ListedTitle> TitlesOf(const TalvorCollectionInfo* catalog,
                                  std::string_view category);    // the nearest to be won first

struct Tally {
    int32_t Owned = 0, Total = 0;
};
Tally Count(const TalvorCollectionInfo* catalog, std::string_view category);
float Share(const TalvorCatalogTitle* title);

std::vector<TalvorCatalogItem> Frames(const TalvorCollectionInfo* catalog);
std::vector<TalvorCatalogItem> Badges(const TalvorCollectionInfo* catalog);

constexpr uint8_t TitleKind = 0;    // beside those of TalvorLookKind
struct Reward {
    int32_t Needed;
    uint8_t Kind;
    uint16_t Id;
    bool operator==(const Reward&) const = default;
};
std::optional<Reward> NextReward(const TalvorCollectionInfo* catalog);    // for collecting

uint8_t EventCode(std::string_view counter);    // 0: none of that name

}
