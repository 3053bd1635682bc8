/*
 * Computes MD5 and SHA-256 with libavutil and CRC-32 with zlib, over bytes in memory or, for
 * SHA-256, over a file too. A Sha256 carries its state from one Add to the next until Hex closes
 * it; Sha256Hex drives one that way.
 */
#include "Base/Hash.h"

#include "Base/Files.h"
#include "Base/Text.h"

#include <zlib.h>

extern "C" {
#include <libavutil/md5.h>
#include <libavutil/mem.h>
#include <libavutil/sha.h>
}

namespace Zelk::Base {

namespace {

template <size_t Size>
std::string HexOf(const std::array<uint8_t, Size>& digest)
{
    return ToHex({reinterpret_cast<const char*>(digest.data()), Size});
}

}

std::array<uint8_t, 16> Md5(std::string_view bytes)
{
    std::array<uint8_t, 16> digest;
    av_md5_sum(digest.data(), reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    return digest;
}

std::string Md5Hex(std::string_view bytes) { return HexOf(Md5(bytes)); }

uint32_t Crc32(std::string_view bytes)
{
    // crc32_z takes the length as size_t, where crc32 would cut it to 32 bits.
    return uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

Sha256::Sha256() : _state(av_sha_alloc()) { av_sha_init(_state, 256); }
Sha256::~Sha256() { av_free(_state); }
void Sha256::Add(std::string_view piece) { av_sha_update(_state, reinterpret_cast<const uint8_t*>(piece.data()), piece.size()); }

std::string Sha256::Hex()
{
    std::array<uint8_t, 32> digest;
    av_sha_final(_state, digest.data());
    return HexOf(digest);
}

std::string Sha256Hex(const std::filesystem::path& file)
{
    constexpr int64_t Piece = 1 << 20;
    const Files::Reader reader(file);
    Sha256 sum;
    // A file of 2.5 MiB goes through as 1, 1 and 0.5 MiB, so memory stays small. What is appended
    // after the opening isn't counted.
    for (int64_t at = 0; at < reader.Size(); at += Piece)
        sum.Add(reader.Read(at, std::min(Piece, reader.Size() - at)));
    return sum.Hex();
}

}
