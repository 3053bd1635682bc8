#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace TestData {

struct TextRecord {
    uint32_t Id = 0;
    std::string Key;    // ASCII
    std::string Text;
    int32_t Padding = 0;    // UTF-16 zeros behind the text
};

/// A text resource file, as TxtRes.bin is one.
std::string TextResources(const std::vector<TextRecord>& records);

}
