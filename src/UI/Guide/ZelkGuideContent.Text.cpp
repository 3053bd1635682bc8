/*
 * Turns the raw text of guide pages into what is shown and finds pages by words. Rich() and
 * Plain() fill the key and number tokens in, the one with color tags and the other without.
 * Search() folds the query, has Score() look for its terms in each page's folded texts, and adds a
 * snippet to what it finds. Query and texts must go through the same Fold(), which keeps one
 * character for one character, so that a place found in folded text is also the place in the shown
 * text.
 */
#include "UI/Guide/ZelkGuideContent.h"

#include "Base/Regex.h"
#include "Base/Text.h"

namespace Zelk::UI::ZelkGuideContent {

namespace {

constexpr size_t LongestUnstemmed = 4;
constexpr size_t SnippetBefore = 20, SnippetBeforeAtMost = 34, SnippetAfter = 36, SnippetOfFirstBlock = 56;    // characters

const Base::Regex& BoldPattern()
{
    static const Base::Regex pattern(R"(\*\*(.+?)\*\*)");
    return pattern;
}

const Base::Regex& TokenPattern()
{
    static const Base::Regex pattern(R"(\[\[(tus|veri):([A-Za-z0-9_.]+)\]\])");
    return pattern;
}

char32_t FoldLetter(char32_t letter)
{
    // Punctuation becomes a space, so "Sezon'un" folds to the two words "sezon un".
    if (letter < 0x80)
        return std::isalnum(int(letter)) ? char32_t(std::tolower(int(letter))) : U' ';
    // The two strings run in parallel: the letter at an index of the first is replaced by the one
    // at that index of the second, so they must keep the same length.
    constexpr std::u32string_view marked = U"âçîöûüğıİş", bare = U"aciouugiis";
    const char32_t small = Base::ToLower(letter);
    if (const size_t at = marked.find(small); at != marked.npos)
        return bare[at];
    const bool caseless = letter == U'ß' || (letter >= 0x3040 && letter < 0xD7B0);    // kana, Chinese and Korean
    // A character whose capital equals itself is taken for a sign and becomes a space. Letters of
    // scripts without capitals would be lost that way, hence the exception.
    return caseless || Base::ToUpper(small) != small ? small : U' ';
}

std::u32string Characters(std::string_view text)
{
    std::u32string characters;
    for (size_t at = 0; at < text.size();)
        characters += Base::NextCodePoint(text, at);
    return characters;
}

std::string TextOf(std::u32string_view characters)
{
    std::string text;
    for (const char32_t character : characters)
        Base::AppendUtf8(text, character);
    return text;
}

/// Turkish words change their last letter when they take an ending.
std::string Stem(std::string_view term)
{
    // Counted in characters, not bytes. "kitap" has five and is cut to "kita", which also finds
    // "kitabı"; a word of up to four stays whole.
    std::u32string characters = Characters(term);
    if (characters.size() > LongestUnstemmed)
        characters.pop_back();
    return TextOf(characters);
}

std::string FoldedBody(const GuidePage& page)
{
    std::string body;
    // The space keeps the last word of one text from running into the first of the next.
    for (const std::string_view text : AllTexts(page))
        body += Plain(text) + ' ';
    // The block of the key table has no text of its own, so its rows are added here to be found.
    if (page.HasKeyTable())
        for (const KeyRow& row : KeyRows())
            body += row.Label + ' ' + row.Key + ' ';
    return Fold(body);
}

/// 0 unless each of the terms is found.
int32_t Score(const GuidePage& page, const std::vector<std::string_view>& terms)
{
    using Base::Contains;
    // The terms must be folded already, and the page must be linked to its section.
    const std::string title = Fold(page.Title), section = Fold(page.Section->Title), words = Fold(page.Section->Search);
    // Built at the first term that neither title nor section has, then kept for the terms after
    // it.
    std::optional<std::string> body;
    int32_t score = 0;
    for (const std::string_view term : terms) {
        const std::string stem = Stem(term);
        if (Contains(title, stem))
            score += Contains(title, term) ? 8 : 7;
        else if (Contains(section, stem) || Contains(words, stem))
            score += Contains(section, term) ? 5 : Contains(words, term) ? 4 : 3;
        else if (Contains(body ? *body : body.emplace(FoldedBody(page)), stem))
            score += 1;
        else
            return 0;
    }
    // Terms add up: one found whole in the title and one only in the body give 8 + 1 = 9. Without
    // terms this is 0, which keeps Search() from calling front() on an empty list.
    return score;
}

/// The words around the characters from `first` to `last`.
std::string Around(std::u32string_view text, size_t first, size_t last)
{
    // The smaller of the two is taken off, so the unsigned start can't fall below 0.
    size_t start = first - std::min(first, SnippetBefore);
    if (start > 0) {
        // Moves the start to a word's beginning. With first = 50 the start is 30; a space at 25 is
        // 25 characters before the match, within 34, so the text begins at 26. If that space is
        // too far back, the next one before the match is used.
        const size_t before = text.rfind(U' ', start), after = text.find(U' ', start);
        if (before != text.npos && first - before <= SnippetBeforeAtMost)
            start = before + 1;
        else if (after < first)
            start = after + 1;
    }
    const size_t end = std::min(text.size(), last + SnippetAfter);
    return (start > 0 ? "…" : "") + std::string(Base::Trim(TextOf(text.substr(start, end - start))))
           + (end < text.size() ? "…" : "");
}

}

std::string Esc(std::string_view text) { return Markup::Escape(text); }

Markup KeyCap(std::string_view label)
{
    return Markup("<nobr><mark=#C9A24A38><b><color=#F2D58A>\u2009{0}\u2009</color></b></mark></nobr>").With(label);
}

Markup Rich(std::string_view raw)
{
    // Escaping comes before the color tags are put in, or they would be escaped as well.
    const std::string colored = BoldPattern().Replace(Esc(raw), "<color=#F2D58A>$1</color>");
    return Markup::Trusted(TokenPattern().Replace(colored, [](const Base::Regex::Match& token) {
        const std::string_view name = token.Groups[2];
        return (token.Groups[1] == "tus" ? KeyCap(Key(name)) : Markup("<color=#F2D58A>{0}</color>").With(Data(name))).Source();
    }));
}

std::string Plain(std::string_view raw)
{
    // Bold marks go first, so a key label or number filled in afterwards is not searched for them.
    const std::string text = Base::Contains(raw, "**") ? BoldPattern().Replace(raw, "$1") : std::string(raw);
    if (!Base::Contains(text, "[["))
        return text;
    return TokenPattern().Replace(text, [](const Base::Regex::Match& token) {
        return token.Groups[1] == "tus" ? Key(token.Groups[2]) : Data(token.Groups[2]);
    });
}

std::vector<Token> Tokens(std::string_view raw)
{
    std::vector<Token> tokens;
    for (const Base::Regex::Match& match : TokenPattern().FindAll(raw))
        tokens.push_back({std::string(match.Groups[1]), std::string(match.Groups[2])});
    return tokens;
}

std::vector<std::string_view> AllTexts(const GuidePage& page)
{
    // The title must stay first, as Snip() skips index 0. The views point into the page and last
    // no longer than its strings.
    std::vector<std::string_view> texts{page.Title};
    for (const GuideBlock& block : page.Blocks)
        texts.push_back(block.Raw);
    texts.insert(texts.end(), page.Steps.begin(), page.Steps.end());
    return texts;
}

std::string Fold(std::string_view text) { return Base::MapText(text, FoldLetter); }

std::vector<Hit> Search(std::string_view query, const Doc* doc)
{
    // The terms are views into this string, so it has to outlive them.
    const std::string folded = Fold(query);
    const std::vector<std::string_view> terms = Base::Split(folded, ' ', true);
    std::vector<Hit> hits;
    for (const GuideSection* section : VisibleSections(doc))
        for (const GuidePage& page : section->Pages)
            if (const int32_t score = Score(page, terms); score > 0)
                hits.push_back({section, &page, score, Snip(page, terms.front())});
    // Stable, so pages of equal score keep the order of the book.
    std::ranges::stable_sort(hits, std::greater(), &Hit::Score);
    return hits;
}

std::string Snip(const GuidePage& page, std::string_view term)
{
    const std::string stem = Stem(term);
    const std::vector<std::string_view> texts = AllTexts(page);
    for (size_t i = 1; i < texts.size(); i++) {
        const std::string plain = Plain(texts[i]), folded = Fold(plain);
        if (const size_t byte = folded.find(stem); byte != folded.npos) {
            // Folding changes byte lengths, so the byte offset is turned into a count of
            // characters. In "Bağ kur" the stem "kur" starts at byte 5, in the folded "bag kur" at
            // byte 4, but in both at character 4.
            const size_t first = Characters(std::string_view(folded).substr(0, byte)).size();
            return Around(Characters(plain), first, first + Characters(stem).size());
        }
    }
    // Reached when the term is found in none of the texts after the title, for example in the
    // title alone. A page without blocks gives an empty snippet.
    const std::u32string opening = Characters(page.Blocks.empty() ? "" : Plain(page.Blocks.front().Raw));
    if (opening.size() <= SnippetOfFirstBlock)
        return TextOf(opening);
    return std::string(Base::TrimEnd(TextOf(opening.substr(0, SnippetOfFirstBlock)))) + "…";
}

}
