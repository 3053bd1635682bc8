/*
 * Reads packaged text tables row by row and turns cells into numbers. Read hands rows to a
 * callback; the parsers below it throw DataFormatError on bad text, and Read catches that for one
 * row at a time, so a bad cell costs its row and not the table.
 */
#include "Presentation/PackagedRows.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Presentation::PackagedRows {

namespace {

template <typename Number>
Number Required(const std::optional<Number>& number, std::string_view text)
{
    if (!number)
        throw Base::DataFormatError(Base::Format("'{0}' is no number", text));
    return *number;
}

}

bool Read(std::string_view path, size_t leastColumns, const std::function<void(const Base::TextRow&)>& take)
{
    const auto file = Game::ZelkLoopTimer::Load<Engine::Assets::TextFile>(path);
    if (!file)
        return false;
    for (const Base::TextRow& row : Base::TextTable(file->Text)) {
        // Short rows are dropped without a warning, so `take` may index the first leastColumns
        // cells.
        if (row.Count() < leastColumns)
            continue;
        try {
            take(row);
        } catch (const Base::DataFormatError& error) {
            // What `take` stored before it threw stays stored. Other kinds of exception leave Read
            // and end the table.
            Base::Log::Warning("{0}: '{1}' satırı atlandı: {2}", path, row.Text(0), error.what());
        }
    }
    return true;
}

int32_t Int(std::string_view text) { return Required(Base::ParseInt(text), text); }
float Float(std::string_view text) { return Required(Base::ParseFloat(text), text); }
uint32_t Hex(std::string_view text) { return uint32_t(Required(Base::ParseHex(text), text)); }

std::vector<float> Floats(std::string_view text, size_t leastCount)
{
    std::vector<float> numbers;
    for (const std::string_view each : Base::Split(text, ',', true))
        numbers.push_back(Float(each));
    if (numbers.size() < leastCount)
        throw Base::DataFormatError(Base::Format("'{0}' has too few numbers", text));
    return numbers;
}

Engine::Vec3 Vector(std::string_view text)
{
    // Asking for three makes the indexes below valid. Further numbers are ignored: "1,2,3,4" gives
    // 1, 2, 3.
    const std::vector<float> parts = Floats(text, 3);
    return {parts[0], parts[1], parts[2]};
}

}
