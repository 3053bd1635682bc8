#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Formats::Effects {
struct ActorFigureAttacks;
}
namespace Zelk::Formats::Idx {
class IdxLibrary;
struct IdxEntry;
}

namespace Zelk::GameData::Skills {

/// How long each attack of a figure takes (`ActorFigure.idx`), by graph id: normal attacks from 0, those of skills from 10000.
class FigureAttackTimes {
public:
    static constexpr const char* FileName = "ActorFigure.idx";
    static constexpr const char* MaleWarriorFigure = "C_ZhuJue_NanZhanShi_001.DAT";

    // None when there is no such figure, or it has no data.
    static std::optional<FigureAttackTimes> Load(const std::filesystem::path& actorFigureIdxPath, std::string_view figureName);
    static std::optional<FigureAttackTimes> Load(const std::filesystem::path& actorFigureIdxPath, uint32_t figureId);
    static std::optional<FigureAttackTimes> Read(const Formats::Idx::IdxLibrary& library, const Formats::Idx::IdxEntry& entry);
    static FigureAttackTimes FromFigure(uint32_t figureId, std::string_view figureName,
                                        const Formats::Effects::ActorFigureAttacks& figure);
    FigureAttackTimes(uint32_t figureId, std::string_view figureName, std::map<uint32_t, float> times)
        : FigureId(figureId), FigureName(figureName), Times(std::move(times))
    {}

    uint32_t FigureId;
    std::string FigureName;
    std::map<uint32_t, float> Times;    // seconds

    std::optional<float> Get(uint32_t graphId) const;
};

}
