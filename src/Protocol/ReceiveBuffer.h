#pragma once

#include "Base/Errors.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Protocol {

/// A stream as the readers of this protocol see it: fills at most `most` bytes and returns how many, 0 at its end.
using ByteSource = std::function<size_t(char* into, size_t most)>;
using ByteSink = std::function<void(std::string_view bytes)>;

/// Received bytes that wait for the rest of their message. Grows as needed and moves its bytes rather than allocate.
class ReceiveBuffer {
public:
    explicit ReceiveBuffer(size_t capacity) : _bytes(capacity, '\0') {}

    void Append(std::string_view bytes);
    void Consume(size_t count);
    std::string_view Waiting() const { return std::string_view(_bytes).substr(_start, _count); }
    size_t Count() const { return _count; }

private:
    std::string _bytes;
    size_t _start = 0;
    size_t _count = 0;
};

/// The next whole message of a stream, by a reader with Append, TryRead and Buffered. None at the end of the stream;
/// throws EndOfData when that comes inside a message.
template <typename Reader>
auto ReadNext(Reader& reader, const ByteSource& stream, const char* truncated) -> decltype(reader.TryRead())
{
    for (;;) {
        if (auto message = reader.TryRead())
            return message;
        char piece[4096];
        const size_t count = stream(piece, sizeof(piece));
        if (count > 0)
            reader.Append({piece, count});
        else if (reader.Buffered() > 0)
            throw Base::EndOfData(truncated);
        else
            return std::nullopt;
    }
}

}
