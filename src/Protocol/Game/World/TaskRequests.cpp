#include "Protocol/Game/World/TaskRequests.h"

#include "Base/Bytes.h"

namespace Zelk::Protocol::Game {

int16_t TaskRequests::QueryType(const HPackMessage& m) { return int16_t(m.Para1); }

std::pair<int32_t, bool> TaskRequests::Trace(const HPackMessage& m)
{
    return {int32_t(uint32_t(m.Para2) << 16 | m.Para1), m.Para3 != 0};
}

std::optional<int32_t> TaskRequests::DeleteId(const HPackMessage& m)
{
    if (m.Data.size() != sizeof(int32_t))
        return std::nullopt;
    return Base::Load<int32_t>(m.Data);
}

}
