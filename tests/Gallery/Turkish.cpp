/*
 * Decides whether a label shows the game's own wording in Turkish, as opposed to names and to what
 * people write. Text is cut into lower-case words, which are compared with three sets built from
 * the text tables and the sample world. A label that can't be seen, or that sits under a place for
 * people's own text, is ruled out before its words are looked at.
 */
#include "Gallery/Turkish.h"

#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "Server/Contest/Contests.h"

#include <set>

namespace Gallery {

using namespace Zelk;
using Engine::Node;
using Engine::Ref;
using Engine::Ui::Label;

namespace {

constexpr std::string_view Letters[] = {"ğ", "ş", "ı", "ç", "ö", "ü"};

using Words = std::set<std::string, std::less<>>;

// Only code points with distinct upper and lower case count as letters; digits, marks and spaces
// end a word. "Gece Yelleri 2" adds "gece" and "yelleri".
void AddWords(Words& words, std::string_view text)
{
    std::string word;
    // Runs one step past the end, where a made-up space flushes the last word and at++ ends the
    // loop.
    for (size_t at = 0; at <= text.size();) {
        const char32_t c = at < text.size() ? Base::NextCodePoint(text, at) : (at++, U' ');
        if (const char32_t small = Base::ToLower(c); small != Base::ToUpper(c))
            Base::AppendUtf8(word, small);
        else if (!word.empty())
            words.insert(std::exchange(word, {}));
    }
}

/// The people of the sample world, and their guilds.
Words Names()
{
    constexpr int32_t most = 500;
    Words names;
    AddWords(names, "Çağla Çağrı Gökçe Işıl Özge Özgür Börü Sungur Defne Savaşçı Gece Yelleri Ay Işığı Ejder Kuzey Yağmur");
    AddWords(names, "market");    // English as well
    for (int32_t i = 0; i < most; i++) {
        AddWords(names, Server::Contests::RivalAt(i).Name);
        AddWords(names, Server::Contests::GuildNameAt(i));
    }
    return names;
}

// One group at alpha 0 anywhere above hides the label, even if its own colour is opaque.
bool IsSeen(const Label& label)
{
    if (label.Color().A <= 0 || label.RenderAlpha() <= 0)
        return false;
    for (Ref<Node> node = &label.MyNode(); node; node = node->Parent())
        if (const Ref<Engine::Ui::Group> group = node->Find<Engine::Ui::Group>(); group && group->Alpha() <= 0)
            return false;
    return true;
}

/// What people write, in whatever language. The rows of pages that only show such are named too.
bool IsSaid(const Label& label)
{
    constexpr std::string_view places[] = {"Sohbet",   "Satirlar",   "OzelSohbet",  "TianyinOge",   "BantOge",
                                           "Gul",      "Duyuru",     "ListRecords", "EDIT_CONTENT", "Konu",
                                           "Gonderen", "LB_SUBJECT", "Hesap"};    // the account of the guide book's demo
    for (Ref<Node> node = &label.MyNode(); node; node = node->Parent())
        if (std::ranges::count(places, node->Name) > 0 || node->Find<Engine::Ui::InputField>())
            return true;
    return false;
}

Words WordsOf(std::string_view language)
{
    Words words;
    for (const auto& [key, text] : UI::ZelkUiText::Table(language))
        AddWords(words, text);
    return words;
}

// The keys of the English table count as Turkish wording too, beside the values of the Turkish
// one.
Words Turkish()
{
    Words words = WordsOf("tr");
    for (const auto& [key, text] : UI::ZelkUiText::Table("en"))
        if (!key.starts_with("W5."))    // a text of a legacy window, which is its own key
            AddWords(words, key);
    return words;
}

}

bool IsOurTurkish(const Label& label)
{
    // Built on the first call and kept, so later changes to the tables aren't noticed.
    static const Words turkish = Turkish(), english = WordsOf("en"), names = Names();
    constexpr size_t tellingLength = 4;    // shorter ones may be anything
    if (!IsSeen(label) || IsSaid(label))
        return false;
    Words words;
    AddWords(words, label.ShownText());
    return std::ranges::any_of(words, [&](const std::string& word) {
        const bool hasLetter =
            std::ranges::any_of(Letters, [&](std::string_view letter) { return Base::Contains(word, letter); });
        const bool isOnlyTurkish = word.size() >= tellingLength && turkish.contains(word) && !english.contains(word);
        // Names win over both signs: "Börü" has an ö but is in names, so it isn't reported.
        return (hasLetter || isOnlyTurkish) && !names.contains(word);
    });
}

}
