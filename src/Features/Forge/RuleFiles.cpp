/*
 * Finds rule files below a root folder and hands out their contents as table rows or as numbers
 * from a formula text. OpenFormulas has to run before Numbers and Read, which search the text it
 * loaded. Exceptions from a load pass through these methods up to Reading, which turns them into a
 * message.
 */
#include "Features/Forge/RuleFiles.h"

#include "Base/ConfigKey.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Formats/IO/CaseInsensitivePath.h"

namespace Zelk::Ztl {

// What `read` had stored before the exception stays stored; just the returned text is replaced.
std::string RuleFiles::Reading(std::string_view what, const std::function<std::string()>& read)
{
    try {
        return read();
    } catch (const std::exception& error) {
        Base::Log::Warning("[ZELK-SYS] {0} tabloları okunamadı: {1}", what, error.what());
        return std::string("okuma hatası: ") + error.what();
    }
}

std::optional<std::string> RuleFiles::Find(const std::string& relative) const
{
    if (const auto file = Formats::IO::CaseInsensitivePath().Resolve(_root, relative))
        return file->string();
    Base::Log::Warning("[ZELK-SYS] {0} yok: {1}", relative, _root);
    return std::nullopt;
}

// If the file isn't found, `take` is never called.
void RuleFiles::EachRow(std::string_view table, const std::function<void(const ExcelBinTable&, int32_t)>& take) const
{
    const auto file = Find(Base::Format("erdata/Data/{0}.bin", table));
    if (!file)
        return;
    const ExcelBinTable rows = ExcelBinTable::Load(*file);
    for (int32_t row = 0; row < rows.RowCount(); row++)
        take(rows, row);
}

std::optional<std::string> RuleFiles::OpenFormulas(bool exactNames)
{
    const auto file = Find("erdata/FormulaParameter.cfg");
    if (file)
        _formulas = Base::ConfigText::Load(*file, {.ExactNames = exactNames});
    return file;
}

std::optional<std::vector<float>> RuleFiles::Numbers(const Base::ConfigKey& key) const
{
    const std::string* const value = _formulas.Find(key.Name());
    return value ? std::optional(NumbersIn(*value)) : std::nullopt;
}

// A minus directly before a digit belongs to the number, and a point needs a digit behind it. So
// "10-20" gives 10 and -20, "1.2.3" gives 1.2 and 3, and "3.x" gives 3.
std::vector<float> RuleFiles::NumbersIn(std::string_view value)
{
    constexpr const char* digits = "0123456789";
    const auto behindDigits = [&](size_t from) { return std::min(value.find_first_not_of(digits, from), value.size()); };
    std::vector<float> numbers;
    for (size_t at = value.find_first_of(digits); at != value.npos;) {
        const size_t begin = at > 0 && value[at - 1] == '-' ? at - 1 : at;
        size_t end = behindDigits(at);
        if (end < value.size() && value[end] == '.' && behindDigits(end + 1) > end + 1)
            end = behindDigits(end + 1);
        numbers.push_back(Base::ParseFloat(value.substr(begin, end - begin)).value_or(0));
        at = value.find_first_of(digits, end);
    }
    return numbers;
}

void RuleFiles::Read(const Base::ConfigKey& key, std::span<float> into) const
{
    if (const auto numbers = Numbers(key))
        std::ranges::copy_n(numbers->begin(), ptrdiff_t(std::min(numbers->size(), into.size())), into.begin());
}

void RuleFiles::Read(const Base::ConfigKey& key, std::span<int32_t> into) const
{
    // A missing key leaves `into` untouched, as the loop then never starts.
    const auto numbers = Numbers(key);
    for (size_t i = 0; numbers && i < std::min(numbers->size(), into.size()); i++)
        into[i] = Base::ToInt((*numbers)[i]);
}

}
