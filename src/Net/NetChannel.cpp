#include "Net/NetChannel.h"

#include "Base/Sockets.h"

namespace Zelk::Net {

void NetChannel::SetLine(std::shared_ptr<Base::Socket> line)
{
    const std::lock_guard lock(_lock);
    _line = std::move(line);
    if (_line && Stop)
        _line->Close();
}

void NetChannel::End()
{
    const std::lock_guard lock(_lock);
    Stop = true;
    if (_line)
        _line->Close();
}

}
