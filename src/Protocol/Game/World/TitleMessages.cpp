#include "Protocol/Game/World/TitleMessages.h"

#include "Protocol/Game/Core/IntList.h"

namespace Zelk::Protocol::Game {

std::string TitleWire::ToString() const { return Base::Format("{0} (ad {1}, {2} dk)", Id, NameId, Timeout); }

namespace TitleMessages {

using ArchiveExtensions::Pack;

namespace {

SPackMessage Change(uint16_t op, int32_t value, std::string data)
{
    return {FmiCmd::FMI_STOC_MODIFY_CHENG_HAO_RETURN, op, uint16_t(value), 0, std::move(data)};
}

}

SPackMessage List(int32_t main, int32_t jh, const std::vector<TitleWire>& rows)
{
    std::string data = Pack(uint8_t(0), uint16_t(rows.size()));
    for (const TitleWire& row : rows)
        data += row.ToArray();
    return {FmiCmd::FMI_STOC_GET_CHENG_HAO_RETURN, uint16_t(main), uint16_t(jh), N, std::move(data)};
}

std::vector<TitleWire> ParseList(std::string_view data)
{
    ArchiveReader r(data);
    uint8_t unused = 0;
    uint16_t count = 0;
    ArchiveFields fields(r);
    fields(unused, count);
    return FeatureWire::ReadList<TitleWire>(r, count);
}

SPackMessage Selected(int32_t slot, int32_t nameId) { return Change(TitleOp::Select, slot, Pack(nameId)); }
SPackMessage Hidden(int32_t slot) { return Change(TitleOp::Hide, slot, {}); }
SPackMessage Added(int32_t slot, const TitleWire& t) { return Change(TitleOp::Added, slot, t.ToArray()); }
SPackMessage Deleted(int32_t systemType, int32_t id, int32_t infoId)
{
    return Change(TitleOp::Deleted, systemType, Pack(id, infoId));
}

std::vector<int32_t> Ints(const SPackMessage& m) { return IntList::Read(m.Data); }

std::string PraiseDisplay(int32_t type, int32_t main, int32_t jh, int32_t pk)
{
    std::string value = Pack(type, main, jh, pk);
    value.resize(TitleLimits::PraiseDisplaySize);
    return value;
}

PropBlock& PraiseDisplayProp(PropBlock& b, int32_t type, int32_t main, int32_t jh, int32_t pk)
{
    b.Props.emplace_back(TitleLimits::NuplPraiseDisplay, PraiseDisplay(type, main, jh, pk));
    return b;
}

void AddGet(HPackChainWriter& w, uint32_t globalId) { w.Add(FmiCmd::FMI_CTOS_ER_GET_CHENG_HAO, 1, N, N, Pack(globalId)); }

std::optional<uint32_t> ParseGet(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_GET_CHENG_HAO || m.Data.size() != sizeof(uint32_t))
        return {};
    return ArchiveReader(m.Data).U32();
}

void AddModify(HPackChainWriter& w, uint16_t op, uint16_t slot, std::optional<int32_t> nameId)
{
    w.Add(FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO, op, slot, N, nameId ? Pack(*nameId) : std::string());
}

std::optional<Modify> ParseModify(const HPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO)
        return {};
    Modify request{m.Para1, m.Para2, m.Para3, {}};
    if (m.Data.size() >= sizeof(int32_t))
        request.NameId = ArchiveReader(m.Data).I32();
    return request;
}

}

}
