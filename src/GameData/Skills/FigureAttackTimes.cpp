/*
 * Turns one figure's entry of an idx library into a map from graph id to attack length. Both Load
 * functions open the library, pick an entry and hand it to Read, which parses the data and passes
 * the result to FromFigure. Normal and skill attacks end up in the same map, and Get answers from
 * that map alone.
 */
#include "GameData/Skills/FigureAttackTimes.h"

#include "Base/Text.h"
#include "Formats/Effects/ActorFigureAttacks.h"
#include "Formats/Idx/IdxLibrary.h"

namespace Zelk::GameData::Skills {

using Formats::Effects::ActorFigureAttacks;
using Formats::Idx::IdxEntry;
using Formats::Idx::IdxLibrary;

std::optional<FigureAttackTimes> FigureAttackTimes::Load(const std::filesystem::path& actorFigureIdxPath,
                                                         std::string_view figureName)
{
    const IdxLibrary library = IdxLibrary::Open(actorFigureIdxPath);
    // Case doesn't matter in the name, and of several matches the front one is taken.
    const auto found = library.FindByName(figureName, Base::EqualsIgnoreCase);
    return found.empty() ? std::nullopt : Read(library, *found.front());
}

std::optional<FigureAttackTimes> FigureAttackTimes::Load(const std::filesystem::path& actorFigureIdxPath, uint32_t figureId)
{
    const IdxLibrary library = IdxLibrary::Open(actorFigureIdxPath);
    const IdxEntry* found = library.FindById(figureId);
    return found ? Read(library, *found) : std::nullopt;
}

std::optional<FigureAttackTimes> FigureAttackTimes::Read(const IdxLibrary& library, const IdxEntry& entry)
{
    // The status is tested before the data is read, so an entry in any other state gives none.
    if (library.GetStatus(entry) != Formats::Idx::IdxEntryStatus::Ok)
        return std::nullopt;
    const std::string data = library.ReadData(entry);
    return Formats::IO::Within([&] { return FileName + (" " + entry.ToString()); },
                               [&] { return FromFigure(entry.Id, entry.Name, ActorFigureAttacks::Read(data)); });
}

FigureAttackTimes FigureAttackTimes::FromFigure(uint32_t figureId, std::string_view figureName, const ActorFigureAttacks& figure)
{
    std::map<uint32_t, float> times;
    for (const auto& [id, attack] : figure.NormalAttacks)
        times[id] = attack.Duration();
    // Both kinds share one map, so skill ids are shifted to keep them apart from normal ones:
    // skill attack 3 is stored under 10003.
    for (const auto& [id, attack] : figure.SkillAttacks)
        times[id + ActorFigureAttacks::SkillAttackBeginId] = attack.Duration();
    return FigureAttackTimes(figureId, figureName, std::move(times));
}

std::optional<float> FigureAttackTimes::Get(uint32_t graphId) const
{
    const auto time = Times.find(graphId);
    return time == Times.end() ? std::nullopt : std::optional(time->second);
}

}
