#include "TestData/Hex.h"

#include "Base/Errors.h"
#include "Base/Numbers.h"
#include "Base/Text.h"

namespace TestData {

using namespace Zelk::Base;

std::string Hex(std::string_view text)
{
    std::string bytes;
    for (const std::string_view word : SplitAny(text, " \n|", true)) {    // bars part what belongs together
        const size_t star = word.find('*');
        const std::string_view digits = word.substr(0, star);
        const auto value = digits.size() == 2 ? ParseHex(digits) : std::nullopt;
        const auto count = star == word.npos ? 1 : ParseInt(word.substr(star + 1));
        if (!value || !count)
            throw ArgumentError("not bytes: " + std::string(word));
        bytes.append(size_t(*count), char(*value));
    }
    return bytes;
}

}
