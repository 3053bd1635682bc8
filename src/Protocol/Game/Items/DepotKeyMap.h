#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

/// A password never travels as text. The server shuffles the keys within each row of a keyboard and sends that matrix; the
/// client answers with the places of the keys, a byte for each character.
namespace Zelk::Protocol::Game::DepotKeyMap {

constexpr size_t Size = 24;    // bytes of a matrix: half a byte for each key
constexpr int32_t Keys = 48;
constexpr std::array<int32_t, 4> RowStart = {0, 14, 26, 37}, RowLength = {14, 12, 11, 11};
constexpr std::string_view Plain = "`1234567890-=\\qwertyuiop[]asdfghjkl;'zxcvbnm,./ ";
constexpr std::string_view Shifted = "~!@#$%^&*()_+|QWERTYUIOP{}ASDFGHJKL:\"ZXCVBNM<>? ";

int32_t Nibble(std::string_view map, int32_t i);
void SetNibble(std::string& map, int32_t i, int32_t v);
std::string Identity();
std::string Generate(const std::function<int32_t(int32_t)>& below);    // which draws a number from 0 to under its argument

/// A character on no key becomes code 0, which is some other key: ask IsOnKeypad first.
std::string Encode(std::string_view map, std::string_view text);
bool IsOnKeypad(std::string_view text);
char Decode(std::string_view map, uint8_t b, bool& bad);
std::string DecodeString(std::string_view map, std::string_view codes, int32_t& badCount);

std::string Hash(std::string_view text);    // 16 bytes, as a server compares them
std::string Md5(std::string_view data);

}
