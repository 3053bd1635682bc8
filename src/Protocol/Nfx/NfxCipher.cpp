#include "Protocol/Nfx/NfxCipher.h"

#include "Base/Errors.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace Zelk::Protocol::Nfx::NfxCipher {

namespace {

constexpr size_t SmallestSwapped = 3;

uint8_t Conf(int32_t key, int32_t modulus)
{
    if (modulus <= 0)
        throw Base::ArgumentOutOfRange("modulus");
    return uint8_t(std::abs(key % modulus));
}

/// The last `count` bytes move to the front.
void MoveLastToFront(std::span<char> buf, size_t count)
{
    char small[512];
    if (count > sizeof(small)) {
        std::rotate(buf.begin(), buf.end() - ptrdiff_t(count), buf.end());
        return;
    }
    std::memcpy(small, buf.data() + buf.size() - count, count);
    std::memmove(buf.data() + count, buf.data(), buf.size() - count);
    std::memcpy(buf.data(), small, count);
}

}

void Encode(std::span<char> body, int32_t key, const NfxScrambling& how)
{
    switch (how.Type) {
    case NfxEncodeType::Swap: return EncodeSwap(body, how.SwapDepth);
    case NfxEncodeType::AddXor: return EncodeAddXor(body, key, how.AddXorModulus);
    }
    throw Base::ArgumentOutOfRange("type");
}

void Decode(std::span<char> body, int32_t key, const NfxScrambling& how)
{
    switch (how.Type) {
    case NfxEncodeType::Swap: return DecodeSwap(body, how.SwapDepth);
    case NfxEncodeType::AddXor: return DecodeAddXor(body, key, how.AddXorModulus);
    }
    throw Base::ArgumentOutOfRange("type");
}

void EncodeAddXor(std::span<char> buf, int32_t key, int32_t modulus)
{
    const uint8_t step = Conf(key, modulus);
    for (char& byte : buf)
        byte = char(~(uint8_t(byte) + step));
}

void DecodeAddXor(std::span<char> buf, int32_t key, int32_t modulus)
{
    const uint8_t step = Conf(key, modulus);
    for (char& byte : buf)
        byte = char(uint8_t(~byte) - step);
}

void EncodeSwap(std::span<char> buf, int32_t depth)
{
    if (buf.size() < SmallestSwapped)
        return;
    const size_t half = buf.size() / 2;
    MoveLastToFront(buf, half);
    if (depth < 2)
        return;
    EncodeSwap(buf.first(half), depth - 1);
    EncodeSwap(buf.subspan(half), depth - 1);
}

void DecodeSwap(std::span<char> buf, int32_t depth)
{
    if (buf.size() < SmallestSwapped)
        return;
    const size_t half = buf.size() / 2;
    if (depth >= 2) {
        DecodeSwap(buf.first(half), depth - 1);
        DecodeSwap(buf.subspan(half), depth - 1);
    }
    MoveLastToFront(buf, buf.size() - half);
}

}
