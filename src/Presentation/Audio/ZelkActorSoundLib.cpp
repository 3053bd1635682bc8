/*
 * Two packaged tables are read on first use and kept in maps: the sound boxes of each actor, and
 * the footstep cycles of each figure and action. Actors and Footsteps fill them row by row through
 * ReadActor and ReadCycle, and Find and RunCycle look things up in them. The pointers handed out
 * lead into these maps, so they hold until ResetForTests drops both.
 */
#include "Presentation/Audio/ZelkActorSoundLib.h"

#include "Presentation/PackagedRows.h"

namespace Zelk::Audio::ZelkActorSoundLib {

using namespace Presentation::PackagedRows;

namespace {

std::optional<std::map<uint32_t, ZelkActorSound>> _actors;
std::optional<ZelkSoundLib::ByName<std::map<int32_t, ZelkFootstepCycle>>> _steps;

void ReadActor(const Base::TextRow& row)
{
    if (!row.UInt(0))
        throw Base::DataFormatError("no actor");
    const ZelkActorSound sounds{.ActorId = *row.UInt(0),
                                .ObjType = std::string(row.Text(1)),
                                .Entry = std::string(row.Text(10)),
                                .Die = Int(row.Text(2)),
                                .BeHit = Int(row.Text(3)),
                                .Attack = Int(row.Text(4)),
                                .Idle = Int(row.Text(5)),
                                .Shoes = Int(row.Text(6)),
                                .WeaponType = Int(row.Text(7)),
                                .ArmorType = Int(row.Text(8)),
                                .ShoesType = Int(row.Text(9))};
    (*_actors)[sounds.ActorId] = sounds;
}

void ReadCycle(const Base::TextRow& row)
{
    const int32_t action = Int(row.Text(1));
    const ZelkFootstepCycle cycle{Float(row.Text(2)), Floats(row.Text(3))};
    (*_steps)[std::string(row.Text(0))][action] = cycle;
}

}

const std::map<uint32_t, ZelkActorSound>& Actors()
{
    if (!_actors) {
        // The map must exist before the rows are read, for ReadActor writes straight into it.
        _actors.emplace();
        ZelkSoundLib::Rows("aktor_ses", 11, ReadActor);
    }
    return *_actors;
}

const ZelkSoundLib::ByName<std::map<int32_t, ZelkFootstepCycle>>& Footsteps()
{
    if (!_steps) {
        _steps.emplace();
        ZelkSoundLib::Rows("ayak_sesi", 4, ReadCycle);
    }
    return *_steps;
}

const ZelkActorSound* Find(uint32_t actorId)
{
    const auto found = Actors().find(actorId);
    return found == Actors().end() ? nullptr : &found->second;
}

const ZelkFootstepCycle* RunCycle(std::string_view figure)
{
    const auto cycles = Footsteps().find(figure);
    if (figure.empty() || cycles == Footsteps().end())
        return nullptr;
    // Action 10 is tried before 90. A cycle of 0.01 seconds or less counts as none, which also
    // keeps a duration of 0 away from the remainder that the footsteps take with it.
    for (const int32_t action : RunAttacks)
        if (const auto cycle = cycles->second.find(action); cycle != cycles->second.end() && cycle->second.Duration > 0.01f)
            return &cycle->second;
    return nullptr;
}

void ResetForTests()
{
    _actors.reset();
    _steps.reset();
}

}
