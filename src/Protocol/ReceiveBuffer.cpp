#include "Protocol/ReceiveBuffer.h"

#include <algorithm>
#include <cstring>

namespace Zelk::Protocol {

void ReceiveBuffer::Append(std::string_view bytes)
{
    const size_t needed = _count + bytes.size();
    if (_start + needed > _bytes.size()) {
        std::memmove(_bytes.data(), _bytes.data() + _start, _count);
        _start = 0;
        if (needed > _bytes.size())
            _bytes.resize(std::max(2 * _bytes.size(), needed));
    }
    std::memcpy(_bytes.data() + _start + _count, bytes.data(), bytes.size());
    _count = needed;
}

void ReceiveBuffer::Consume(size_t count)
{
    _start += count;
    _count -= count;
    if (_count == 0)
        _start = 0;
}

}
