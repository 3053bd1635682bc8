#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

namespace TitleType {
enum : int32_t { None, Honor, JiangHu, Temp, HonorForever, JiangHuForever };

constexpr int32_t SlotOf(int32_t type)    // -1: it can't be worn
{
    return type == Honor || type == HonorForever ? 0 : type == JiangHu || type == JiangHuForever ? 1 : -1;
}
constexpr bool IsForever(int32_t type) { return type == HonorForever || type == JiangHuForever; }
}

namespace TitleOp {
enum : uint16_t { Select, UserSelect, UserText, Added, Deleted, UserDelete, Faction, Hide, Kindred, KindredDeleted };
}

namespace TitleLimits {
constexpr int32_t SysMin = 1, SysMax = 3000;
constexpr int32_t UserMin = 10000, UserMax = 21000;    // those that players make
constexpr int32_t FactionName = 10010, KindredName = 10011;
constexpr uint16_t NuplPraiseDisplay = 120;
constexpr size_t PraiseDisplaySize = 44;

constexpr bool IsSys(int32_t id) { return id >= SysMin && id <= SysMax; }
constexpr bool IsUser(int32_t id) { return id >= UserMin && id <= UserMax; }
}

struct TitleWire : FeatureRecord<TitleWire> {
    static constexpr size_t Size = 16;

    TitleWire() = default;
    TitleWire(int32_t id, int32_t nameId, int32_t infoId, int32_t timeout)
        : Id(id), NameId(nameId), InfoId(infoId), Timeout(timeout)
    {}

    int32_t Id = 0, NameId = 0, InfoId = 0;
    int32_t Timeout = 0;    // minutes; below 0: for good

    void Fields(ArchiveFields& f) { f(Id, NameId, InfoId, Timeout); }
    std::string ToString() const;
};

/// The titles that a player owns, and the two that stand over the head.
namespace TitleMessages {

constexpr uint16_t N = 0xFFFF;

SPackMessage List(int32_t main, int32_t jh, const std::vector<TitleWire>& rows);
std::vector<TitleWire> ParseList(std::string_view data);
SPackMessage Selected(int32_t slot, int32_t nameId);
SPackMessage Hidden(int32_t slot);
SPackMessage Added(int32_t slot, const TitleWire& t);
inline TitleWire ParseAdded(std::string_view data) { return TitleWire::FromBytes(data); }
SPackMessage Deleted(int32_t systemType, int32_t id, int32_t infoId);
std::vector<int32_t> Ints(const SPackMessage& m);

std::string PraiseDisplay(int32_t type, int32_t main, int32_t jh, int32_t pk);
PropBlock& PraiseDisplayProp(PropBlock& b, int32_t type, int32_t main, int32_t jh, int32_t pk);

struct Modify {
    uint16_t Op = 0, Slot = 0, Para3 = 0;
    std::optional<int32_t> NameId;
};

void AddGet(HPackChainWriter& w, uint32_t globalId);
std::optional<uint32_t> ParseGet(const HPackMessage& m);
void AddModify(HPackChainWriter& w, uint16_t op, uint16_t slot, std::optional<int32_t> nameId = {});
std::optional<Modify> ParseModify(const HPackMessage& m);

}

}
