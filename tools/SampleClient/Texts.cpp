/*
 * Collects the client's texts in Turkish and English and writes them as binary resources. Texts
 * arrive from texts.tsv in the constructor and later from cells of other tables; both ways end in
 * one Add, which checks words, ids and keys. The edition's language is a pointer to a member of
 * Text, so lookups need no branch. Write must come last, as it saves only what has been added by
 * then.
 */
#include "Texts.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "TestData/TextResources.h"

namespace SampleClient {

using namespace Zelk;

namespace {

constexpr size_t IdColumn = 0, KeyColumn = 1, TurkishColumn = 2, EnglishColumn = 3;

/// Data files write a line break as "\n".
std::string Lines(std::string_view text) { return Base::Replace(text, "\\n", "\n"); }

}

Texts::Texts(const Fragments& data, Words words, bool englishEdition)
    : _words(std::move(words)), _language(englishEdition ? &Text::English : &Text::Turkish)
{
    for (const Fragment& fragment : data.Named("texts.tsv"))
        for (size_t row = 0; row < fragment.Rows.Count(); row++) {
            const Base::TextRow& cells = fragment.Rows[row];
            // A missing id becomes -1, which Add refuses.
            Add(fragment, row, cells.Long(IdColumn, -1),
                Text{std::string(cells.Text(KeyColumn)), Lines(cells.Text(TurkishColumn)), Lines(cells.Text(EnglishColumn))});
        }
}

Texts::Text Texts::Split(std::string_view both)
{
    // Without a bar, find gives npos, substr takes the whole cell, and both languages get the same
    // text.
    const size_t bar = both.find(" | ");
    const std::string turkish = Lines(both.substr(0, bar));
    return {{}, turkish, bar == both.npos ? turkish : Lines(both.substr(bar + 3))};
}

std::string Texts::Choose(std::string_view both) const { return Split(both).*_language; }
// Checks both languages, not just the chosen one, so a bad word shows up in either edition.
std::string Texts::Choose(const Fragment& from, size_t row, std::string_view both) const
{
    const Text text = Split(both);
    _words.Check(from, row, text.Turkish, text.English);
    return text.*_language;
}

void Texts::Add(const Fragment& from, size_t row, int64_t id, std::string_view both) { Add(from, row, id, Split(both)); }

void Texts::Add(const Fragment& from, size_t row, int64_t id, Text text)
{
    // Ids are stored unsigned but must also fit an int32_t, as table cells hold them signed.
    if (id <= 0 || id > INT32_MAX)
        Complain(from.File, row, "a text needs an id");
    _words.Check(from, row, text.Turkish, text.English);
    // Only keys that are given must be unique; texts split from a cell have none.
    if (!text.Key.empty() && !_keys.insert(text.Key).second)
        Complain(from.File, row, Base::Format("text key {0} is given twice", text.Key));
    if (!_texts.emplace(uint32_t(id), std::move(text)).second)
        Complain(from.File, row, Base::Format("text {0} is given twice", id));
}

std::string Texts::Bytes(std::string Text::* language, bool ofExam) const
{
    constexpr uint32_t examMillion = 79;    // the questions have a file of their own
    std::vector<TestData::TextRecord> records;
    // The map yields the records in rising order of id. Ids from 79000000 to 79999999 go to the
    // questions, the others to the main file.
    for (const auto& [id, text] : _texts)
        if ((id / 1'000'000 == examMillion) == ofExam)
            records.push_back({id, text.Key, text.*language});
    return TestData::TextResources(records);
}

void Texts::Write(const Path& client) const
{
    // The client looks for its language's texts in two folders.
    for (const auto& [file, ofExam] : {std::pair("TxtRes.bin", false), std::pair("Question.bin", true)}) {
        // Both of these folders get the edition's language, whatever their names say.
        for (const char* region : {"ChinesePRC", "ChineseTaiwan"})
            Base::Files::Write(client / "region" / region / file, Bytes(_language, ofExam));
        // This folder gets English in either edition.
        Base::Files::Write(client / "region" / "English" / file, Bytes(&Text::English, ofExam));
    }
}

}
