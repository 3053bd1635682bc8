/*
 * Reads and writes the data of an object coming into view: three 32-bit fields, then whatever
 * follows as InitData, which 12 bytes exactly leave empty.
 */
#include "Protocol/Game/Core/CreateObjPayload.h"

#include "Base/Format.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void CreateObjPayload::Fields(ArchiveFields& f)
{
    f(Crid, ExcelId, ActorIdOverride);
    f.Rest(InitData);
}

CreateObjPayload CreateObjPayload::Parse(std::string_view bytes)
{
    if (bytes.size() < HeaderSize)
        throw ProtocolException(Base::Format("CREATE/ACTIVE_OBJ data {0} < 12", bytes.size()));
    return ArchiveExtensions::FromBytes<CreateObjPayload>(bytes);
}

}
