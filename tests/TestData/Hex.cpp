/*
 * Reads hand-written hex into bytes, word by word, and throws on the first word that is not whole
 * pairs of digits with an optional repeat count.
 */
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
        // "FF*8" gives the digits "FF" and the count 8; without a star the count is 1.
        const auto count = star == word.npos ? 1 : ParseInt(word.substr(star + 1));
        std::string part;
        for (size_t i = 0; i < digits.size(); i += 2)
            if (const auto value = digits.size() - i >= 2 ? ParseHex(digits.substr(i, 2)) : std::nullopt)
                part += char(*value);
        // A bad pair or a lone last digit adds nothing to the part, so the sizes disagree: "1F0"
        // gives one byte for three digits and throws.
        if (part.empty() || 2 * part.size() != digits.size() || !count)
            throw ArgumentError("not bytes: " + std::string(word));
        for (int32_t i = 0; i < *count; i++)
            bytes += part;
    }
    return bytes;
}

std::vector<size_t> Sizes(const std::vector<std::string>& parts)
{
    std::vector<size_t> sizes;
    for (const std::string& part : parts)
        sizes.push_back(part.size());
    return sizes;
}

}
