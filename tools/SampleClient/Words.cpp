/*
 * Reads a table of names and complains about texts that call a thing by a forbidden one. The
 * constructor fills one list per language, and Check looks for its words in the lower-cased text
 * of that language, so the table must hold them in lower case to match.
 */
#include "Words.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Base/Turkish.h"

namespace SampleClient {

using namespace Zelk;

namespace {

// Bytes from 0x80 up belong to letters outside ASCII in UTF-8; capitals needn't count, as Check
// passes lower case.
bool IsLetter(char unit) { return uint8_t(unit) >= 0x80 || (unit >= 'a' && unit <= 'z'); }

/// Endings may follow, but "depot" isn't meant in "spindepot".
bool Uses(std::string_view text, std::string_view word)
{
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1))
        if (at == 0 || !IsLetter(text[at - 1]))
            return true;
    return false;
}

}

Words::Words(const Path& list)
{
    for (const Base::TextRow& row : Base::TextTable(Base::Files::ReadText(list)))
        for (const auto& [words, column] : {std::pair(&_turkish, 0), std::pair(&_english, 1)})
            for (const std::string_view word : Base::Split(row.Text(size_t(column) + 2), ',', /*dropEmpty*/ true))
                words->push_back({std::string(Base::Trim(word)), std::string(row.Text(size_t(column)))});
}

void Words::Check(const Fragment& from, size_t row, std::string_view turkish, std::string_view english) const
{
    const auto check = [&](const std::vector<Forbidden>& words, const std::string& lowerCase) {
        // Left as written, the n of "\n" would touch the next word, and Uses would take that word
        // for the tail of a longer one.
        const std::string text = Base::Replace(lowerCase, "\\n", "\n");
        for (const auto& [word, instead] : words)
            if (Uses(text, word))
                Complain(from.File, row, Base::Format("\"{0}\" is called \"{1}\": {2}", word, instead, lowerCase));
    };
    check(_turkish, Base::Turkish::ToLower(turkish));
    check(_english, Base::ToLower(english));
}

}
