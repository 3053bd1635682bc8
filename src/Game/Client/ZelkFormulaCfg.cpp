/*
 * Reads the formula constants into maps by name and answers the getters from them. Each line is
 * tried as a whole number and as a float and is also kept as text, so one line can serve several
 * getters. The maps live in a ZelkClientData::Cached and are read again when the folder changes.
 * Where a key is missing or its value doesn't parse, the getters for single values return the
 * caller's default.
 */
#include "Game/Client/ZelkFormulaCfg.h"

#include "Base/Errors.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Game/Client/ZelkClientData.h"

#include <map>

namespace Zelk::Game {

using Base::ConfigText;

namespace {

template <typename T>
using Values = std::map<std::string, T, Base::LessIgnoreCase>;    // the first value of a name holds

// Empty when the file is missing, which is not logged, or can't be read, which is. That result is
// cached too, so the warning comes once for a folder.
struct Tables {
    ConfigText File{""};
    Values<int32_t> Ints;
    Values<float> Floats;
    Values<std::string> Texts;
    Values<std::string> SectionTexts;
};

std::string InSection(std::string_view section, std::string_view key) { return std::string(section).append("|").append(key); }

Tables Read()
{
    Tables tables;
    try {
        tables.File = ConfigText(Base::FromLatin1(ZelkClientData::Read("erdata/FormulaParameter.cfg").value_or("")));
        for (const ConfigText::Line& line : tables.File.Lines()) {
            // A value enters only if it parses, and emplace keeps the first. With "A = x" before
            // "A = 5", Ints holds 5 while Texts holds "x".
            if (const auto value = ConfigText::Int(line.Value))
                tables.Ints.emplace(line.Key, *value);
            if (const auto value = ConfigText::Float(line.Value))
                tables.Floats.emplace(line.Key, *value);
            tables.Texts.emplace(line.Key, line.Value);
            tables.SectionTexts.emplace(InSection(line.Section, line.Key), line.Value);
        }
    } catch (const Base::IoError& error) {
        Base::Log::Warning("[ZELK-SYS] FormulaParameter.cfg okunamadı: {0}", error.what());
    }
    return tables;
}

const Tables& Current()
{
    // Pointers and references into the tables hold until a call finds another folder and reads
    // anew.
    static ZelkClientData::Cached<Tables> tables(&Read);
    return *tables;
}

template <typename T>
const T* Find(const Values<T>& values, std::string_view key)
{
    // Searching by string_view without making a string needs LessIgnoreCase to be a transparent
    // comparison.
    const auto found = values.find(key);
    return found == values.end() ? nullptr : &found->second;
}

std::optional<float> ParseFloat(std::string_view text)    // "1.5f"
{
    // One suffix at most is dropped: "1.5f" becomes "1.5".
    if (text.ends_with('f') || text.ends_with('F'))
        text.remove_suffix(1);
    return Base::ParseFloat(text);
}

template <typename T>
std::optional<std::vector<T>> FindArray(const Base::ConfigKey& key, int32_t n, T pad, std::optional<T> (*parse)(std::string_view))
{
    const std::string* text = Find(Current().Texts, key.Name());
    if (!text)
        return std::nullopt;
    const std::vector<std::string_view> pieces = ConfigText::List(*text);
    // The result has n values whatever the text holds, and none for a negative n. With n = 4 and
    // pad = 0, "(1, x, 3)" gives 1, 0, 3, 0.
    std::vector<T> values(size_t(std::max(n, 0)), pad);
    for (size_t i = 0; i < std::min(values.size(), pieces.size()); i++)
        values[i] = parse(pieces[i]).value_or(pad);
    return values;
}

}

const ConfigText& ZelkFormulaCfg::File() { return Current().File; }

int32_t ZelkFormulaCfg::Get(const Key& key, int32_t otherwise)
{
    const Values<int32_t>& ints = Current().Ints;
    const std::string_view name = key.Name();
    // Up to three spellings, the given one first: "nLevel" is looked for as "nLevel", "nnLevel"
    // and "Level"; "Level" as "Level" and "nLevel".
    const int32_t* value = Find(ints, name);
    if (!value)
        value = Find(ints, "n" + std::string(name));
    if (!value && name.starts_with('n'))
        value = Find(ints, name.substr(1));
    return value ? *value : otherwise;
}

float ZelkFormulaCfg::GetFloat(const Key& key, float otherwise)
{
    const float* value = Find(Current().Floats, key.Name());
    return value ? *value : otherwise;
}

float ZelkFormulaCfg::GetFloatIn(std::string_view section, const Key& key, float otherwise)
{
    // Parsed from the text at each call, by the rule that allows a trailing f.
    const std::string* text = Find(Current().SectionTexts, InSection(section, key.Name()));
    return text ? ParseFloat(*text).value_or(otherwise) : otherwise;
}

std::optional<std::vector<int32_t>> ZelkFormulaCfg::GetIntArray(const Key& key, int32_t n, int32_t pad)
{
    return FindArray<int32_t>(key, n, pad, Base::ParseInt);
}

std::optional<std::vector<float>> ZelkFormulaCfg::GetFloatArray(const Key& key, int32_t n, float pad)
{
    return FindArray<float>(key, n, pad, ParseFloat);
}

}
