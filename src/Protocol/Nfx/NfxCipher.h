#pragma once

#include <cstdint>
#include <span>

namespace Zelk::Protocol::Nfx {

enum class NfxEncodeType { AddXor = 0, Swap = 1 };

/// Scrambles the body of a PACK in place. It keeps its length; damage shows only in the length checks of the PACK.
namespace NfxCipher {

constexpr int32_t SwapDepth = 1;
constexpr int32_t AddXorModulus = 256;

}

/// How one connection scrambles. Both ends must agree on all of it.
struct NfxScrambling {
    NfxScrambling(NfxEncodeType type = NfxEncodeType::Swap, int32_t swapDepth = NfxCipher::SwapDepth,
                  int32_t addXorModulus = NfxCipher::AddXorModulus)
        : Type(type), SwapDepth(swapDepth), AddXorModulus(addXorModulus)
    {}
    NfxEncodeType Type;
    int32_t SwapDepth;
    int32_t AddXorModulus;
};

namespace NfxCipher {

constexpr int32_t PackKey(int32_t packSize, int32_t logicalPackCount) { return packSize - logicalPackCount; }

void Encode(std::span<char> body, int32_t key, const NfxScrambling& how);
void Decode(std::span<char> body, int32_t key, const NfxScrambling& how);

void EncodeAddXor(std::span<char> buf, int32_t key, int32_t modulus = AddXorModulus);
void DecodeAddXor(std::span<char> buf, int32_t key, int32_t modulus = AddXorModulus);
void EncodeSwap(std::span<char> buf, int32_t depth);    // exchanges the halves, then those of each half
void DecodeSwap(std::span<char> buf, int32_t depth);

}

}
