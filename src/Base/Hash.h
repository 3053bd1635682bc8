#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

struct AVSHA;

namespace Zelk::Base {

std::array<uint8_t, 16> Md5(std::string_view bytes);
std::string Md5Hex(std::string_view bytes);    // lower case
uint32_t Crc32(std::string_view bytes);

/// SHA-256 of bytes that come in pieces.
class Sha256 {
public:
    Sha256();
    Sha256(const Sha256&) = delete;
    ~Sha256();

    void Add(std::string_view piece);
    std::string Hex();    // lower case; the end: nothing is added any more

private:
    AVSHA* const _state;
};

std::string Sha256Hex(const std::filesystem::path& file);    // throws as Files::Reader does

}
