/*
 * Serializes VIP cards, card operations and VIP pets. The records describe their layout once in
 * Fields, and ToSPack wraps the resulting bytes in a message whose first parameter names the kind.
 * Card operations and pet requests have a matching parser that returns an empty optional for a
 * foreign command. Pet messages share one command for a single pet and for a list, and the kind
 * decides how ReadInfo takes them apart.
 */
#include "Protocol/Game/Items/VipMessages.h"

#include "Base/Bytes.h"
#include "Protocol/Game/Core/IntList.h"
#include "Protocol/Game/Social/ChatMessages.h"
#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

// Writing puts out the full number of cards. Reading replaces it with the received byte, and the
// limit keeps a larger one from reaching past the arrays that are cut to this length.
static size_t CardCount(ArchiveFields& f)
{
    uint8_t count = VipCardType::Count;
    f(count);
    return std::min<size_t>(count, VipCardType::Count);
}

void VipCardInfo::Fields(ArchiveFields& f)
{
    constexpr size_t inPairs = 8;    // the rest comes in threes; the first of each is wide
    f.Constant(uint8_t(0));
    const size_t cards = CardCount(f);
    // Views of the first cards entries: with a count below the maximum, the remaining entries
    // aren't touched.
    auto flags = std::span(Flags).first(cards);
    auto prices = std::span(Price).first(cards);
    f(flags);
    for (size_t i = 0; i < GiveItemCount; i++) {
        // Wide entries are 0, 2, 4 and 6, then 8, 11, 14 and so on. Entry 9 gives (9 - 8) % 3 = 1
        // and is a single byte.
        if (i < inPairs ? i % 2 == 0 : (i - inPairs) % 3 == 0)
            f(GiveItem[i]);
        else
            f.As<uint8_t>(GiveItem[i]);
    }
    // The prices use the count read before the flags; they have none of their own.
    f(prices, Params);
}

void VipCardStateMsg::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    f(OwnCard);
    // CardCount moves through the stream itself, so it has to run after OwnCard and before the
    // minutes.
    auto minutes = std::span(Minutes).first(CardCount(f));
    f(minutes, FunState);
}

SPackMessage VipCardInfo::ToSPack() const
{
    return {FMI_STOC_VIP_CARD_INFO, VipCardInfoMsg::SetParam, NoPara, NoPara, ToArray()};
}
SPackMessage VipCardStateMsg::ToSPack() const
{
    return {FMI_STOC_VIP_CARD_INFO, VipCardInfoMsg::PlayerState, NoPara, NoPara, ToArray()};
}

namespace VipMessages {

SPackMessage Level(int32_t level) { return ChatMessages::UserVipLevel(level); }
SPackMessage EndTime(uint64_t unixSeconds) { return {FMI_STOC_GET_USER_VIP_ENDTIME, 0, 0, 0, Pack(unixSeconds)}; }
SPackMessage BeforeReliveOk() { return {FMI_STOC_BEFORE_RELIVE_VIP_OK, N, N, N}; }
std::vector<int32_t> CardResultData(const SPackMessage& m) { return IntList::Read(m.Data); }

SPackMessage CardResult(uint16_t code, uint16_t p2, uint16_t p3, const std::vector<int32_t>& data)
{
    return {FMI_STOC_ITEM_VIP_CARD_OPERATE, code, p2, p3, IntList::Write(data)};
}

// Appends to the caller's block and returns the same one, so calls can be chained.
PropBlock& VipCardNameProp(PropBlock& b, bool shown)
{
    b.Props.push_back({NuplVipCardName, Pack(uint8_t(shown))});
    return b;
}

HPackMessage AddBeforeRelive(HPackChainWriter& w) { return w.Add(FMI_CTOS_BEFORE_RELIVE_VIP, N, N, N); }

HPackMessage AddOperate(HPackChainWriter& w, uint16_t fun, std::optional<int32_t> scene)
{
    // Without a scene the payload is empty. Scene 0 still counts as given and takes four bytes, so
    // ParseOperate can tell them apart.
    return w.Add(FMI_CTOS_ER_VIPCAED_OPERATE, fun, N, N, scene ? Pack(*scene) : "");
}

std::optional<Operate> ParseOperate(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_VIPCAED_OPERATE)
        return {};
    // Fewer than four bytes mean no scene; bytes beyond the fourth are ignored.
    return Operate{m.Para1, m.Data.size() < 4 ? std::nullopt : std::optional(Base::Load<int32_t>(m.Data))};
}

}

void VipPetInfo::Fields(ArchiveFields& f)
{
    f(Id, TypeId, Level, Growth, Food, IsShow);
    f.List<int32_t>(Used);
}

HPackMessage VipPetRequest::Add(HPackChainWriter& w, uint16_t fun, uint32_t petId, uint16_t infoId)
{
    // The second parameter is unused here, and infoId sits in the third.
    return w.Add(FMI_CTOS_ER_VIPPET_OPERATE, fun, NoPara, infoId, Pack(petId));
}

std::optional<VipPetRequest> VipPetRequest::Parse(const HPackMessage& m)
{
    // The pet id is required, but a longer payload is accepted and its rest ignored.
    if (m.Cmd != FMI_CTOS_ER_VIPPET_OPERATE || m.Data.size() < 4)
        return {};
    return VipPetRequest{m.Para1, m.Para2, m.Para3, Base::Load<uint32_t>(m.Data)};
}

namespace VipPetMessages {

SPackMessage One(uint16_t kind, const VipPetInfo& pet) { return {FMI_STOC_VIP_PET_INFO, kind, NoPara, NoPara, pet.ToArray()}; }
// This constant ends in OPERAT and isn't the OPERATE of VipPetRequest; LevelUp uses it as well.
SPackMessage Result(uint16_t code) { return {FMI_CTOS_ER_VIPPET_OPERAT, code, NoPara, NoPara}; }

SPackMessage All(const std::vector<VipPetInfo>& pets)
{
    ArchiveWriter w;
    // A list starts with its count, which a single pet from One doesn't have.
    w.I32(int32_t(pets.size()));
    FeatureWire::WriteList(w, pets);
    return {FMI_STOC_VIP_PET_INFO, VipPetInfoKind::AllPets, NoPara, NoPara, std::move(w).ToArray()};
}

SPackMessage LevelUp(int32_t petId, int32_t level)
{
    return {FMI_CTOS_ER_VIPPET_OPERAT, VipPetReturn::LevelUp, NoPara, NoPara, Pack(petId, level)};
}

std::pair<uint16_t, std::vector<VipPetInfo>> ReadInfo(const SPackMessage& m)
{
    ArchiveReader r(m.Data);
    // Only AllPets has a leading count to read; any other kind is taken as exactly one pet. The
    // count has to be consumed before the first pet, as the argument here is.
    return {m.Para1, FeatureWire::ReadList<VipPetInfo>(r, m.Para1 == VipPetInfoKind::AllPets ? r.I32() : 1)};
}

}

}
