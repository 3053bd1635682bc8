/*
 * Builds and reads the messages that list a player's collection, pick a frame or badge and show
 * the worn look to others. The Fields methods fix the byte order for writing and reading alike, so
 * a change there also shifts the sizes checked before parsing. AddSelect packs what SelectArg
 * unpacks, and Collection and Look are read back by ParseCollection and ParseLook.
 */
#include "Protocol/Game/Season/TalvorProfileMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Protocol::Game {

void TalvorCatalogTitle::Fields(ArchiveFields& f)
{
    f(Id);
    f.Bool8(Owned);
    f(Progress, Target);
}

void TalvorCatalogItem::Fields(ArchiveFields& f)
{
    f(Id);
    f.Bool8(Owned);
}

void TalvorCollectionInfo::Fields(ArchiveFields& f)
{
    f(Frame, Badge);
    f.Bool8(Plat);
    f.List<uint16_t>(Titles);
    f.List<uint8_t>(Frames);
    f.List<uint8_t>(Badges);
    f(Collection);
}

namespace TalvorProfileMessages {

using namespace TalvorCmd;

// 11 is Frame 2, Badge 2, Plat 1, the list counts 2 + 1 + 1 and Collection 2, with the lists
// empty. 9 is Crid 4, Frame 2, Badge 2 and Plat 1, and has to match exactly.
constexpr size_t CatalogBytes = 11, LookBytes = 9;

void WornLook::Fields(ArchiveFields& f)
{
    f(Crid, Frame, Badge);
    f.Bool8(Plat);
}

HPackMessage AddCatalog(HPackChainWriter& chain, uint16_t req)
{
    return chain.Add(ZELK_CTOS_COLLECTION, TalvorCollectionOp::Catalog, req, 0);
}

HPackMessage AddSelect(HPackChainWriter& chain, uint16_t req, uint8_t kind, uint16_t id)
{
    return chain.Add(ZELK_CTOS_COLLECTION, TalvorCollectionOp::Select, req, 0, ArchiveExtensions::Pack(kind, id));
}

std::optional<Selection> SelectArg(const HPackMessage& request)
{
    const std::string& data = request.Data;
    if (data.size() != 3)
        return std::nullopt;
    // Low byte first: 02 34 12 gives kind 2 and id 0x1234. The uint8_t casts keep a char above
    // 0x7F from being sign-extended over the other byte.
    return Selection{uint8_t(data[0]), uint16_t(uint8_t(data[1]) | uint8_t(data[2]) << 8)};
}

SPackMessage Collection(uint16_t result, uint16_t req, const TalvorCollectionInfo& info)
{
    return {ZELK_STOC_COLLECTION, result, req, 0, info.ToArray()};
}

// Carries no data, so ParseCollection returns nothing for it; the result has to be read from the
// message's first parameter.
SPackMessage Bare(uint16_t result, uint16_t req) { return {ZELK_STOC_COLLECTION, result, req, 0}; }

SPackMessage Look(uint32_t crid, uint16_t frame, uint16_t badge, bool plat)
{
    return {ZELK_STOC_PROFILE_LOOK, 0, 0, 0, WornLook{{}, crid, frame, badge, plat}.ToArray()};
}

std::optional<TalvorCollectionInfo> ParseCollection(const SPackMessage& message)
{
    if (message.Cmd != ZELK_STOC_COLLECTION || message.Data.size() < CatalogBytes)
        return std::nullopt;
    return TalvorCollectionInfo::FromBytes(message.Data);
}

std::optional<WornLook> ParseLook(const SPackMessage& message)
{
    if (message.Cmd != ZELK_STOC_PROFILE_LOOK || message.Data.size() != LookBytes)
        return std::nullopt;
    return WornLook::FromBytes(message.Data);
}

}

}
