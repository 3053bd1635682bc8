#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

size_t PropBlock::Size() const
{
    size_t size = HeaderSize;
    for (const Prop& prop : Props)
        size += sizeof(prop.Id) + prop.Value.size();
    return size;
}

void PropBlock::Write(ArchiveWriter& w) const
{
    w.U16(uint16_t(Size()));
    w.U16(uint16_t(Props.size()));
    w.U32(ActorId);
    w.U32(Crid);
    w.U32(SceneRaw);
    for (const Prop& prop : Props) {
        w.U16(prop.Id);
        w.Bytes(prop.Value);
    }
}

}
