#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace TalvorCollectionOp {
enum : uint16_t { Catalog = 1, Select };
}
namespace TalvorCollectionResult {
enum : uint16_t { Ok, Unavailable, BadKind, NotOwned, Busy };
}
namespace TalvorLookKind {
enum : uint8_t { Frame = 1, Badge };
}

struct TalvorCatalogTitle {
    uint16_t Id = 0;
    bool Owned = false;
    uint32_t Progress = 0, Target = 0;

    void Fields(ArchiveFields& f);
};

/// A frame or a badge.
struct TalvorCatalogItem {
    uint16_t Id = 0;
    bool Owned = false;

    void Fields(ArchiveFields& f);
    bool operator==(const TalvorCatalogItem&) const = default;
};

struct TalvorCollectionInfo : FeatureRecord<TalvorCollectionInfo> {
    uint16_t Frame = 0, Badge = 0;    // worn
    bool Plat = false;
    std::vector<TalvorCatalogTitle> Titles;
    std::vector<TalvorCatalogItem> Frames = {}, Badges = {};
    uint16_t Collection = 0;    // how many things the player has collected

    void Fields(ArchiveFields& f);
};

/// The collection of titles, frames and badges, and what others wear of theirs.
namespace TalvorProfileMessages {

HPackMessage AddCatalog(HPackChainWriter& chain, uint16_t req);
HPackMessage AddSelect(HPackChainWriter& chain, uint16_t req, uint8_t kind, uint16_t id);

struct Selection {
    uint8_t Kind = 0;
    uint16_t Id = 0;    // 0 takes off what is worn
    bool operator==(const Selection&) const = default;
};
std::optional<Selection> SelectArg(const HPackMessage& request);

struct WornLook : FeatureRecord<WornLook> {
    uint32_t Crid = 0;    // the object in the world, not the role
    uint16_t Frame = 0, Badge = 0;
    bool Plat = false;

    void Fields(ArchiveFields& f);
};

SPackMessage Collection(uint16_t result, uint16_t req, const TalvorCollectionInfo& info);
SPackMessage Bare(uint16_t result, uint16_t req);
SPackMessage Look(uint32_t crid, uint16_t frame, uint16_t badge, bool plat);

std::optional<TalvorCollectionInfo> ParseCollection(const SPackMessage& message);
std::optional<WornLook> ParseLook(const SPackMessage& message);

}

}
