/*
 * Finds the text that a window shows for a key. T looks in the table of the chosen language, then
 * in the default one, and at last takes the key as a sentence whose numbers may vary. A text found
 * in a table goes through Resolve, which may fetch a game text from ZelkTexts, then through
 * ForFingers and, in the pseudo language, PseudoLoc. The language and the tables are settled on
 * first use and shared without a lock.
 */
#include "Game/Texts/ZelkUiText.h"

#include "Base/Errors.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Game/Texts/ForFingers.h"
#include "Game/Texts/ZelkTexts.h"

#include <cmath>
#include <map>
#include <optional>
#include <vector>

namespace Zelk::UI::ZelkUiText {

namespace ZelkTexts = Game::ZelkTexts;

namespace {

std::optional<std::string> language;

const Base::Switch askedLanguage("-zelkLang", "in this language: tr or en", "LANGUAGE", Base::Switch::Players);

// The switch wins over ZELK_LANG, and an empty value counts as none.
std::string ChooseLanguage()
{
    if (const std::string chosen = askedLanguage.Value(); !chosen.empty())
        return chosen;
    const std::string chosen = Engine::Application::Environment("ZELK_LANG").value_or("");
    return chosen.empty() ? Default : chosen;
}

TextTable Parse(std::string_view text)
{
    constexpr std::string_view separator = " = ";
    TextTable table;
    for (std::string_view line : Base::Split(text, '\n')) {
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        // The first separator splits the line, so a value may contain another. Lines without one,
        // or with nothing before it, are skipped like comments.
        const size_t at = line.find(separator);
        if (line.empty() || line[0] == '#' || at == line.npos || at == 0)
            continue;
        // A backslash and n become a line break on both sides. The key is trimmed while the value
        // keeps its blanks, and a repeated key takes the last value.
        table[Base::Replace(Base::Trim(line.substr(0, at)), "\\n", "\n")] =
            Base::Replace(line.substr(at + separator.size()), "\\n", "\n");
    }
    return table;
}

const std::string* Find(std::string_view lang, const std::string& key)
{
    const TextTable& table = Table(lang);
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

/// "seviye 30 gerekli" is translated as "seviye {0} gerekli": modules put their refusals together themselves.
std::string TranslateAround(const std::string& text)
{
    constexpr std::string_view digits = "0123456789";
    std::string pattern;
    std::vector<std::string> numbers;
    // "3/10" gives the pattern "{0}/{1}" and the numbers 3 and 10. min turns npos into the end of
    // the text, which ends the loop.
    for (size_t at = 0; at < text.size();) {
        const size_t number = std::min(text.find_first_of(digits, at), text.size());
        pattern += text.substr(at, number - at);
        at = std::min(text.find_first_not_of(digits, number), text.size());
        if (at > number) {
            pattern += "{" + std::to_string(numbers.size()) + "}";
            numbers.push_back(text.substr(number, at - number));
        }
    }
    const std::string* const found = numbers.empty() ? nullptr : Find(Language(), pattern);
    if (!found)
        return text;
    std::string translated = *found;
    // Numbers go in by index, so a translation may name them in another order.
    for (size_t i = 0; i < numbers.size(); i++)
        translated = Base::Replace(translated, "{" + std::to_string(i) + "}", numbers[i]);
    return translated;
}

char32_t Accented(char32_t letter)
{
    static const std::u32string_view plain = U"aeioucnsyzAEIOUCNSYZ", accented = U"áëîøüçñšýžÅÉÎØÛÇÑŠÝŽ";
    const size_t at = plain.find(letter);
    return at == plain.npos ? letter : accented[at];
}

// A letter is what has two cases. From U+3400 on there are scripts without them, such as Chinese,
// which count as letters too.
bool IsLetter(char32_t c) { return Base::ToUpper(c) != Base::ToLower(c) || c == U'ı' || c == U'İ' || c >= 0x3400; }

}

const std::string& Language()
{
    if (!language)
        language = ChooseLanguage();
    return *language;
}

void SetLanguage(std::string_view code) { language = code; }
void ForgetLanguage() { language.reset(); }
bool Pseudo() { return Language() == "pseudo"; }

std::string T(std::string_view name)
{
    const std::string key(name);
    // The pseudo language takes the default texts and changes them at the end.
    const std::string* text = Find(Pseudo() ? Default : Language(), key);
    if (!text)
        text = Find(Default, key);
    if (!text)
        return TranslateAround(key);
    const std::string shown = Game::ForFingers(Resolve(*text));
    return Pseudo() ? PseudoLoc(shown) : shown;
}

std::string Filled(std::string_view text, std::initializer_list<Base::FormatValue> args)
{
    // A translation whose placeholders don't fit is shown unfilled, and the error doesn't reach
    // the window.
    try {
        return Base::FormatValues(text, args);
    } catch (const Base::Error&) {
        return std::string(text);
    }
}

std::string Resolve(std::string_view text)
{
    constexpr std::string_view byKey = "=TxtRes:", byId = "=TxtId:";
    if (text.starts_with(byKey)) {
        const std::string_view key = Base::Trim(text.substr(byKey.size()));
        const std::string found = ZelkTexts::ByKey(key);
        return found.empty() ? std::string(key) : ZelkTexts::Format(found).Source();
    }
    if (!text.starts_with(byId))
        return std::string(text);
    const std::string_view rest = text.substr(byId.size());
    const size_t bar = rest.find('|');
    // For "77|Tamam" bar is 2 and the id 77; without a bar, npos takes the whole rest. Tamam shows
    // when the game has no text 77, and with no fallback either it is "#77".
    const std::optional<uint32_t> id = Base::ParseUInt(rest.substr(0, bar));
    if (!id)
        return std::string(text);
    if (const std::optional<std::string> found = ZelkTexts::TryGet(*id))
        return ZelkTexts::Format(*found).Source();
    return bar == rest.npos ? "#" + std::to_string(*id) : std::string(Base::Trim(rest.substr(bar + 1)));
}

std::string PseudoLoc(std::string_view text)
{
    constexpr float longer = 0.35f;    // other languages need more room
    if (text.empty())
        return {};
    std::string out = "[";
    int letters = 0;
    char32_t closes = 0;    // the end of the tag or placeholder that we are in
    for (size_t at = 0; at < text.size();) {
        const char32_t c = Base::NextCodePoint(text, at);
        const bool opens = !closes && (c == '<' || c == '{');
        if (opens)
            closes = c == '<' ? '>' : '}';
        // Tags and placeholders are copied unchanged, their closing sign included. The T with
        // arguments fills "{0}" after this step, so it must still find it whole.
        Base::AppendUtf8(out, closes ? c : Accented(c));
        letters += !closes && IsLetter(c);
        if (!opens && c == closes)
            closes = 0;
    }
    // "Tamam" has 5 letters: 1.75 is rounded up to 2, which gives "[Támám~~]".
    const int fill = int(std::ceil(float(letters) * longer));
    for (int i = 0; i < fill; i++)
        out += i % 4 == 3 ? ' ' : '~';
    return out + "]";
}

const TextTable& Table(std::string_view lang)
{
    // A map leaves its entries in place, so references and the pointers from Find stay valid when
    // another language is added. A missing file is kept as an empty table and not looked for
    // again.
    static std::map<std::string, TextTable, std::less<>> tables;
    const auto known = tables.find(lang);
    if (known != tables.end())
        return known->second;
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(std::string("Zelk/Metin/ui_") + std::string(lang));
    return tables.emplace(lang, file ? Parse(file->Text) : TextTable()).first->second;
}

}
