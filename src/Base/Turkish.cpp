#include "Base/Turkish.h"

#include "Base/Format.h"
#include "Base/Text.h"

namespace Zelk::Base::Turkish {

namespace {

char32_t Upper(char32_t c) { return c == U'i' ? U'İ' : c == U'ı' ? U'I' : Base::ToUpper(c); }
char32_t Lower(char32_t c) { return c == U'I' ? U'ı' : c == U'İ' ? U'i' : Base::ToLower(c); }

constexpr std::u32string_view Alphabet = U"abcçdefgğhıijklmnoöpqrsştuüvwxyz";
constexpr std::u32string_view Accented = U"âàáäãåêéèëîíìïôóòõûúùñýÿ";    // stand with their plain letters
constexpr std::u32string_view Plain = U"aaaaaaeeeeiiiioooouuunyy";

/// What decides the place of a letter, the weightiest first.
struct Weight {
    explicit Weight(char32_t c);

    char32_t Letter;
    char32_t Accent;
    bool Upper;
};

Weight::Weight(char32_t c)
{
    constexpr char32_t Digits = 0x100, Letters = 0x200;    // behind signs, before other scripts
    const char32_t lower = Lower(c);
    const size_t accented = Accented.find(lower);
    const size_t place = Alphabet.find(accented == Accented.npos ? lower : Plain[accented]);
    if (place != Alphabet.npos)
        Letter = Letters + char32_t(place);
    else if (c >= 0x80)
        Letter = Letters + lower;
    else
        Letter = c >= '0' && c <= '9' ? Digits + c : c;
    Accent = accented == Accented.npos ? 0 : lower;
    Upper = c != lower;
}

int Order(std::string_view a, std::string_view b, bool caseMatters)
{
    int accents = 0, cases = 0;    // count only while all letters are the same
    size_t atA = 0, atB = 0;
    while (atA < a.size() && atB < b.size()) {
        const Weight x(NextCodePoint(a, atA)), y(NextCodePoint(b, atB));
        if (x.Letter != y.Letter)
            return x.Letter < y.Letter ? -1 : 1;
        if (accents == 0 && x.Accent != y.Accent)
            accents = x.Accent < y.Accent ? -1 : 1;
        if (cases == 0)
            cases = int(x.Upper) - int(y.Upper);
    }
    if (atA < a.size() || atB < b.size())
        return atA < a.size() ? 1 : -1;
    return accents || !caseMatters ? accents : cases;
}

}

std::string ToUpper(std::string_view text) { return MapText(text, Upper); }
std::string ToLower(std::string_view text) { return MapText(text, Lower); }

std::string Capitalize(std::string_view text)
{
    size_t first = 0;
    if (!text.empty())
        NextCodePoint(text, first);
    return ToUpper(text.substr(0, first)).append(text.substr(first));
}

int Compare(std::string_view a, std::string_view b) { return Order(a, b, true); }
int CompareIgnoreCase(std::string_view a, std::string_view b) { return Order(a, b, false); }

std::string_view Locative(int32_t number)
{
    constexpr std::string_view afterOnes[] = {"da", "de", "de", "te", "te", "te", "da", "de", "de", "da"};
    constexpr std::string_view afterTens[] = {"de", "da", "de", "da", "ta", "de", "ta", "te", "de", "da"};
    const int32_t lastTwo = std::abs(number % 100);
    return number == 0 || lastTwo % 10 ? afterOnes[lastTwo % 10] : afterTens[lastTwo / 10];
}

std::string Number(int64_t value)
{
    std::string out = ToText(value, "N0");
    std::replace(out.begin(), out.end(), ',', '.');
    return out;
}

std::string Number(double value, std::string_view pattern)
{
    std::string out = ToText(value, pattern);
    for (char& c : out)
        c = c == ',' ? '.' : c == '.' ? ',' : c;
    return out;
}

}
