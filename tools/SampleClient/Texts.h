#pragma once

#include "Fragments.h"
#include "Words.h"

#include <cstdint>
#include <map>
#include <set>

namespace SampleClient {

/// The texts of the client, in two languages. Ids and keys are given once.
class Texts {
public:
    /// From "texts.tsv": id, key, Turkish, English. The English edition has English in the place of Turkish too.
    Texts(const Fragments& data, Words words, bool englishEdition);

    /// From a cell of another table: "Kısa Kılıç | Short Sword", or one text for both languages.
    void Add(const Fragment& from, size_t row, int64_t id, std::string_view both);

    // In the edition's language: a text by its id, and one of the two in such a cell.
    std::string Of(uint32_t id) const { return _texts.contains(id) ? _texts.at(id).*_language : ""; }
    std::string Choose(std::string_view both) const;
    std::string Choose(const Fragment& from, size_t row, std::string_view both) const;

    void Write(const Path& client) const;

private:
    struct Text {
        std::string Key, Turkish, English;
    };

    static Text Split(std::string_view both);
    void Add(const Fragment& from, size_t row, int64_t id, Text text);
    std::string Bytes(std::string Text::* language, bool ofExam) const;

    Words _words;
    std::string Text::* _language;
    std::map<uint32_t, Text> _texts;
    std::set<std::string> _keys;
};

}
