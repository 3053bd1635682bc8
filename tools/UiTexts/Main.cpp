// Puts the texts of windows together, one file a language: UiTexts WORDS DATA OUT

#include "SampleClient/Words.h"

#include "Base/Files.h"

#include <cstdio>
#include <exception>
#include <set>

using namespace SampleClient;
using namespace Zelk;

namespace {

constexpr size_t TurkishColumn = 1, EnglishColumn = 2;

// Lines gathers the text of the whole output file over all calls of Add.
struct Language {
    const char* Code;
    size_t Column;
    std::string Lines;
};

// Appends a row's text to each language. The keys are shared by all fragments, so a key repeated
// in another file is found as well as one repeated in the same file.
void Add(const Fragment& fragment, const Words& words, std::set<std::string, std::less<>>& keys, std::vector<Language>& languages)
{
    for (size_t row = 0; row < fragment.Rows.Count(); row++) {
        const Base::TextRow& cells = fragment.Rows[row];
        const std::string key(cells.Text(0));
        // A line is written as "key = text", and a key with " = " inside would make it unclear
        // where the text begins.
        if (key.empty() || key.find(" = ") != key.npos)
            Complain(fragment.File, row, "this is no key");
        if (!keys.insert(key).second)
            Complain(fragment.File, row, Base::Format("text {0} is given twice", key));
        words.Check(fragment, row, cells.Text(TurkishColumn), cells.Text(EnglishColumn));
        // Turkish may be empty unless the key starts with W5.: such a row gets no line in
        // ui_tr.txt, but its English text is still required.
        const bool isItsOwnText = !key.starts_with("W5.") && cells.Text(TurkishColumn).empty();    // of the older windows
        for (Language& language : languages) {
            if (isItsOwnText && language.Column == TurkishColumn)
                continue;
            if (cells.Text(language.Column).empty())
                Complain(fragment.File, row, Base::Format("{0} has no text for {1}", key, language.Code));
            language.Lines += Base::Format("{0} = {1}\n", key, cells.Text(language.Column));
        }
    }
}

}

// Returns 2 for a wrong number of arguments and 1 when an exception ends the work.
int main(int argc, char** argv)
{
    if (argc != 4) {
        std::fputs("usage: UiTexts WORDS DATA OUT\n", stderr);
        return 2;
    }
    try {
        const Fragments data(argv[2]);
        const Words words(argv[1]);
        std::set<std::string, std::less<>> keys;
        std::vector<Language> languages{{"tr", TurkishColumn, {}}, {"en", EnglishColumn, {}}};
        for (const std::string& name : data.NamesEndingIn(".tsv"))
            for (const Fragment& fragment : data.Named(name))
                Add(fragment, words, keys, languages);
        // Comes after all rows are read, so an exception before this point leaves both output
        // files untouched.
        for (const Language& language : languages)
            Base::Files::Write(Path(argv[3]) / Base::Format("ui_{0}.txt", language.Code), language.Lines);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "UiTexts: %s\n", error.what());
        return 1;
    }
}
