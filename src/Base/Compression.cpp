/*
 * Packs and unpacks raw deflate and gzip through zlib. UnpackOne does the reading for Gunzip,
 * GunzipStart and Inflate: it takes one stream off the front of its input, so that the caller can
 * look at what follows and go on with the next gzip member. Pack does the writing in a single call
 * for Gzip and Deflate. The window number is what tells the two formats apart.
 */
#include "Base/Compression.h"

#include "Base/Errors.h"

#include <limits>

#define ZLIB_CONST
#include <zlib.h>

namespace Zelk::Base {

namespace {

// How zlib is told the format.
constexpr int RawWindow = -MAX_WBITS;
// Adding 16 asks zlib for the gzip header and trailer; the negative number above asks for neither.
constexpr int GzipWindow = MAX_WBITS + 16;

const Bytef* Bytes(std::string_view bytes) { return reinterpret_cast<const Bytef*>(bytes.data()); }

/// Appends one compressed stream to `out` and takes it off `bytes`. Stops early once `out` has `enough`.
void UnpackOne(std::string_view& bytes, int window, size_t most, std::string& out, size_t enough = SIZE_MAX)
{
    z_stream stream{};
    if (inflateInit2(&stream, window) != Z_OK)
        throw std::bad_alloc();
    // Frees zlib's own state on every way out, also when the loop below throws.
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, &inflateEnd);

    Bytef buffer[64 << 10];
    for (int state = Z_OK; state != Z_STREAM_END && out.size() < enough;) {
        stream.next_in = Bytes(bytes);
        // zlib counts input in a uInt, which may be narrower than size_t. Longer input goes in by
        // pieces, one per turn of the loop.
        stream.avail_in = uInt(std::min<size_t>(bytes.size(), std::numeric_limits<uInt>::max()));
        stream.next_out = buffer;
        stream.avail_out = sizeof buffer;
        state = inflate(&stream, Z_NO_FLUSH);

        const size_t made = sizeof buffer - stream.avail_out;
        // The output buffer is empty at each call, so a lack of progress can only come from the
        // input. Empty input ends here as well.
        if (state == Z_BUF_ERROR)    // nothing left to read
            throw EndOfData("compressed data ends too early");
        if (state != Z_OK && state != Z_STREAM_END)
            throw DataFormatError(std::string("compressed data is damaged: ") + (stream.msg ? stream.msg : "wrong format"));
        // Compared by subtraction, which can't wrap: `out` never grows past `most`. As `out` is
        // passed on from member to member, the limit holds for their sum.
        if (made > most - out.size())
            throw DataFormatError("compressed data unpacks to more than " + std::to_string(most) + " bytes");
        out.append(reinterpret_cast<const char*>(buffer), made);
        // `bytes` still has its old front here, so the difference is what zlib has consumed. It
        // must come after the append and before the next turn, which sets next_in anew.
        bytes.remove_prefix(size_t(stream.next_in - Bytes(bytes)));
    }
}

std::string Pack(std::string_view bytes, int window)
{
    // Keeps the input and the somewhat larger bound within the uInt counts set below.
    if (bytes.size() > size_t(std::numeric_limits<int>::max()))
        throw ArgumentError("too much to compress at once");
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, window, MAX_MEM_LEVEL - 1, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    const std::unique_ptr<z_stream, decltype(&deflateEnd)> end(&stream, &deflateEnd);

    std::string out(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = Bytes(bytes);
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(out.data());
    stream.avail_out = uInt(out.size());
    deflate(&stream, Z_FINISH);    // the bound leaves it no reason to fail
    out.resize(stream.total_out);
    return out;
}

}

bool IsGzip(std::string_view bytes) { return bytes.starts_with("\x1F\x8B"); }

std::string Gunzip(std::string_view bytes, size_t most)
{
    std::string out;
    do
        UnpackOne(bytes, GzipWindow, most, out);
    while (IsGzip(bytes));    // anything else behind a member is padding
    return out;
}

// Output comes in pieces of up to 64 KiB, so a `count` of 10 may unpack 65,536 bytes and cut them
// to 10. Data that ends early yields what was unpacked until then, but damage met on the way still
// throws.
std::string GunzipStart(std::string_view bytes, size_t count)
{
    std::string out;
    try {
        do
            UnpackOne(bytes, GzipWindow, SIZE_MAX, out, count);
        while (out.size() < count && IsGzip(bytes));
    } catch (const EndOfData&) {
    }
    if (out.size() > count)
        out.resize(count);
    return out;
}

std::string Inflate(std::string_view bytes, size_t most)
{
    std::string out;
    UnpackOne(bytes, RawWindow, most, out);
    return out;
}

std::string Gzip(std::string_view bytes) { return Pack(bytes, GzipWindow); }

std::string Deflate(std::string_view bytes) { return Pack(bytes, RawWindow); }

}
