/*
 * Gives events a text for the log, reads two unit events from an archive, in which the order of
 * the reads is the layout of the data, and looks up changed properties.
 */
#include "Net/NetEvent.h"

#include "Base/EnumName.h"
#include "Protocol/Game/Core/ReducedData.h"

namespace Zelk::Net {

std::string NetEvent::ToString() const
{
    if (const auto* phase = As<PhaseEvent>())
        return Base::Format("durum {0} {1}", Base::EnumName(phase->Phase), phase->Detail);
    if (const auto* log = As<LogEvent>())
        return log->Text;
    return std::string(TypeName());
}

UnitSetDirEvent UnitSetDirEvent::Read(uint32_t crid, Protocol::Game::ArchiveReader& reader)
{
    reader.U32();    // a version
    UnitSetDirEvent event{.Crid = crid};
    event.X = reader.F32();
    event.Z = reader.F32();
    event.Dir = reader.F32();
    return event;
}

UnitBeatBackEvent UnitBeatBackEvent::Read(uint32_t crid, Protocol::Game::ArchiveReader& reader)
{
    reader.U32();    // a version
    UnitBeatBackEvent event{.Crid = crid};
    event.HitType = reader.U8();
    event.BackDir = Protocol::Game::ReducedData::AngleUnquantify(reader.I8(), 256);
    event.BackDist = reader.F32();
    return event;
}

const PropValue* PropUpdateEvent::TryGet(uint32_t id) const
{
    // Goes backwards so that the latest value of an id wins. The test comes before the decrement,
    // so an empty list ends at once without wrapping i. Ids are compared by their low 16 bits:
    // 0x10005 finds 5.
    for (size_t i = Props.size(); i-- > 0;)
        if (Props[i].Id == uint16_t(id))
            return &Props[i];
    return nullptr;
}

}
