/*
 * Translates between typed text and key codes that depend on a shuffled keyboard matrix. Generate
 * fills the matrix, half a byte for each place, with a permutation inside each row; Decode looks a
 * code up in it, and Encode inverts Decode by trying the 128 codes. A code holds the shift state
 * in bit 0, the place in the row in bits 1 to 4 and the row in bits 5 and 6.
 */
#include "Protocol/Game/Items/DepotKeyMap.h"

#include "Base/Bytes.h"
#include "Base/Hash.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/FeatureWire.h"

#include <numeric>

namespace Zelk::Protocol::Game::DepotKeyMap {

static_assert(Plain.size() == Keys && Shifted.size() == Keys);

// Even places sit in the high half of a byte, odd ones in the low half.
int32_t Nibble(std::string_view map, int32_t i) { return Base::Load<uint8_t>(map, size_t(i / 2)) >> (i % 2 ? 0 : 4) & 15; }

void SetNibble(std::string& map, int32_t i, int32_t v)
{
    const int32_t shift = i % 2 ? 0 : 4;
    char& both = map.at(size_t(i / 2));
    both = char((both & ~(15 << shift)) | (v & 15) << shift);
}

std::string Identity()
{
    // Drawing the first remaining key each time leaves every row in its own order.
    return Generate([](int32_t) { return 0; });
}

std::string Generate(const std::function<int32_t(int32_t)>& below)
{
    std::string map(Size, '\0');
    for (size_t row = 0; row < RowStart.size(); row++) {
        std::vector<int32_t> left(size_t(RowLength[row]), 0);
        std::iota(left.begin(), left.end(), 0);
        for (int32_t cell = RowStart[row]; !left.empty(); cell++) {
            const int32_t drawn = below(int32_t(left.size()));
            SetNibble(map, cell, left.at(size_t(drawn)));
            left.erase(left.begin() + drawn);
        }
    }
    return map;
}

std::string Encode(std::string_view map, std::string_view text)
{
    std::array<uint8_t, 128> codeOf = {};
    for (uint8_t code = 0; code < 128; code++) {
        bool bad = false;
        // A key with two codes, as the space has with and without shift, keeps the higher one.
        if (const char key = Decode(map, code, bad); !bad)
            codeOf[size_t(key)] = code;
    }
    std::string codes;
    for (const char16_t unit : Base::ToUtf16(text))
        codes += char(unit < codeOf.size() ? codeOf[unit] : 0);
    return codes;
}

bool IsOnKeypad(std::string_view text)
{
    return std::ranges::all_of(text, [](char key) { return Plain.find(key) != Plain.npos || Shifted.find(key) != Shifted.npos; });
}

char Decode(std::string_view map, uint8_t b, bool& bad)
{
    const size_t row = b >> 5 & 3;
    const int32_t place = b >> 1 & 15;
    // A place past the end of the row gets Keys, which is above every row length and so counts as
    // bad.
    const int32_t key = place < RowLength[row] ? Nibble(map, RowStart[row] + place) : Keys;
    bad = key >= RowLength[row];
    // With the identity matrix, code 33 is row 1, place 0 with shift, which gives 'Q'.
    return bad ? '\0' : (b & 1 ? Shifted : Plain)[size_t(RowStart[row] + key)];
}

std::string DecodeString(std::string_view map, std::string_view codes, int32_t& badCount)
{
    std::string text;
    badCount = 0;
    for (const char code : codes) {
        bool bad = false;
        text += Decode(map, uint8_t(code), bad);
        badCount += bad;
    }
    return text;
}

std::string Hash(std::string_view text) { return text.empty() ? std::string(16, '\0') : Md5(FeatureWire::PlainText(text)); }

std::string Md5(std::string_view data)
{
    const auto digest = Base::Md5(data);
    return {digest.begin(), digest.end()};
}

}
