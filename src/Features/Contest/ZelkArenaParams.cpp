/*
 * Reads the arena's settings from a configuration text and answers whether sign-up is open at a
 * given time. Load finds and reads the file, Parse walks its lines, and Take writes each known key
 * into the field it belongs to. Every field starts with a built-in default, so a missing file,
 * section or key leaves usable settings, and Source tells which case occurred.
 */
#include "Features/Contest/ZelkArenaParams.h"

#include "Base/ConfigKey.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Listed.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Formats/IO/CaseInsensitivePath.h"

namespace Zelk::Contest {

using namespace Base;

namespace {

// Text that is no number counts as 0, so an unreadable single value replaces the default by 0 and
// does not keep it.
int32_t Number(std::string_view text) { return ParseInt(Trim(text)).value_or(0); }

// The two tables pair a key with a pointer to the field it fills, so a new setting needs only one
// more row. A key found in neither table is ignored.
void Take(ZelkArenaParams& params, std::string_view key, std::string_view value)
{
    using P = ZelkArenaParams;
    constexpr std::pair<ConfigKey, int32_t P::*> Numbers[] = {{"PKPlayerLevel"_key, &P::PlayerLevel},
                                                              {"PKSceneID"_key, &P::SceneId},
                                                              {"AbidanceTime"_key, &P::AbidanceTime},
                                                              {"MinScore"_key, &P::MinScore}};
    constexpr struct {
        ConfigKey Key;
        std::vector<int32_t> P::* Field;
        // The fewest numbers that a list must have to replace its default.
        size_t Least;
    } Lists[] = {{"PKBonus"_key, &P::PKBonus, 4},
                 {"PKRoleBonus"_key, &P::PKRoleBonus, 2},
                 {"WorkingDay"_key, &P::WorkingDay, 0},
                 {"RestDay"_key, &P::RestDay, 0}};

    for (const auto& [name, field] : Numbers)
        if (key == name.Name())
            params.*field = Number(value);
    for (const auto& list : Lists) {
        if (key != list.Key.Name())
            continue;
        std::vector<int32_t> numbers;
        for (const std::string_view piece : Split(Trim(value, "()"), ','))
            numbers.push_back(Number(piece));
        // A bonus list that is too short is dropped whole: "(500,200,300)" has three numbers where
        // PKBonus needs four, so the default stays. The day rows are taken at any length, which is
        // why InWindow checks the size itself.
        if (numbers.size() >= list.Least)
            params.*list.Field = std::move(numbers);
    }
}

}

ZelkArenaParams ZelkArenaParams::Load(const std::string& clientRoot)
{
    const Files::Path file = Formats::IO::InAnyCase(clientRoot, "erdata/SysBattleParam.cfg");
    // Errors of type Error end here: the caller gets the defaults, with the reason in Source.
    try {
        if (!Files::Exists(file))
            return {.Source = "SysBattleParam.cfg yok → varsayılan"};
        return Parse(FromLatin1(Files::Read(file)));
    } catch (const Error& error) {
        return {.Source = Format("okuma hatası: {0}", error.what())};
    }
}

ZelkArenaParams ZelkArenaParams::Parse(std::string_view text)
{
    ZelkArenaParams params;
    bool inSection = false;
    for (std::string_view line : SplitLines(text)) {
        line = Trim(line);
        const size_t equals = line.find('=');
        // Headings are tested before keys, so a heading that contains '=' is not read as a
        // setting. Any other heading ends the section.
        if (line.starts_with('[')) {
            inSection = line.starts_with("[PKDragonTiger]");
        } else if (inSection && equals != line.npos) {    // no key begins like a comment
            // The value ends at the first ';' or '/': "10 ; minutes" gives "10". Without either,
            // find_first_of returns npos and substr keeps the whole value.
            const std::string_view value = line.substr(equals + 1);
            Take(params, Trim(line.substr(0, equals)), Trim(value.substr(0, value.find_first_of(";/"))));
        }
    }
    params.Source =
        Format("SysBattleParam.cfg: sv {0}, sahne {1}, süre {2} dk, hafta içi {3}, hafta sonu {4}", params.PlayerLevel,
               params.SceneId, params.AbidanceTime, Listed(params.WorkingDay, {}, "/"), Listed(params.RestDay, {}, "/"));
    return params;
}

const std::vector<int32_t>& ZelkArenaParams::DayOf(DateTime time) const
{
    const bool rests = time.DayOfWeek() == Weekday::Saturday || time.DayOfWeek() == Weekday::Sunday;
    return rests ? RestDay : WorkingDay;
}

// Both ends count, and seconds are ignored. With the default working day {1170, 1200, 1260}, 20:00
// is minute 1200 and inside, 21:00:59 is still 1260 and inside, and 21:01 is outside. A row with
// fewer than three numbers means closed all day.
bool ZelkArenaParams::InWindow(DateTime time) const
{
    const std::vector<int32_t>& row = DayOf(time);
    const int32_t minute = time.Hour() * 60 + time.Minute();
    return row.size() >= 3 && row[1] <= minute && minute <= row[2];
}

}
