/*
 * Guards the reads and writes of records: a window of exactly the needed size passes.
 */
#include "Protocol/Structs/WireStruct.h"

#include "Base/Format.h"

namespace Zelk::Protocol::Structs {

void NeedBytes(std::string_view record, size_t need, size_t got)
{
    if (got < need)
        throw Base::ArgumentError(Base::Format("{0}: need {1} bytes, got {2}", record, need, got));
}

}
