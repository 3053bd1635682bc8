#pragma once

#include "Base/OrderedMap.h"
#include "Base/Text.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::Base {
class TextRow;
}

namespace Zelk::Game {

/// How monsters and other NPCs move. An art model gives each thing that it can do an attack id, and its figure says which
/// clips belong to that id. Figures go by any case.
class ZelkNpcAnimData {
public:
    static constexpr const char* Resource = "Zelk/canavar_anim";

    /// What an art model has attack ids for.
    enum Slot : int32_t {
        Walking,
        Running,
        Breath,
        Action01,    // and four more, to pass the time
        BeAttack = 8,
        BeBang,
        Collapse,
        BeatBack,
        Die,
        StandUp,
        Create,
        FightBreath,
        RunEx,
        BirthAction = 19,
        SlotCount
    };
    static constexpr uint32_t FallbackAttack = 21;
    static constexpr const char* StaticState = "Zelk_Durgun";    // where a figure stands still
    static const int StaticHash;

    struct Segment {
        std::string clip;
        float duration = 0;          // seconds
        float start = 0, end = 0;    // of the clip, seconds; both 0: all of it
    };
    using Segments = std::vector<Segment>;
    struct NpcRow {
        float walkLevel = 0;
        int32_t runLevel = 0;
        float freeze = 0, bodyExist = 0;    // seconds
    };
    struct UnitRow {
        int32_t graph = 0;    // attack id
        float timeLength = 0;
        bool relatingWeapon = false;
    };

    static std::shared_ptr<const ZelkNpcAnimData> Instance();    // null without the packaged table
    static void ResetCache();
    static ZelkNpcAnimData Parse(std::string text);    // a bad row costs only itself

    const std::array<int32_t, SlotCount>* Slots(uint32_t art) const;    // -1: an empty one. Null, as all here: none
    const NpcRow* TryNpc(uint32_t excelId) const;
    const UnitRow* TryUnit(uint32_t skillUnit) const;
    float Cfg(std::string_view key, float otherwise) const;

    const Segments* Attack(std::string_view figure, uint32_t attackId) const;
    std::optional<float> IsStatic(std::string_view figure, uint32_t attackId) const;    // seconds of a pose that stands still
    const Segments* SlotSegments(uint32_t art, std::string_view figure, int32_t slot) const;
    const Segment* SlotSegment(uint32_t art, std::string_view figure, int32_t slot, std::string_view clip) const;
    const std::string* SlotClip(uint32_t art, std::string_view figure, int32_t slot) const;        // the first
    std::optional<float> SlotStatic(uint32_t art, std::string_view figure, int32_t slot) const;    // where there are no clips
    const Segments* FirstSkillAttack(std::string_view figure) const;

    float MinBemusement(uint32_t art) const;    // seconds before it passes the time; 0: unknown
    float MoveSpeed(float level) const;         // for which a move of that level is made

    struct Part {
        float Start = 0, Length = 0;
        float Rate = 1;    // so that it lasts as long as its segment
    };
    static std::optional<Part> Window(const Segment& segment);    // none: the whole clip

    static std::string StateName(std::string_view clip);    // in controllers
    static int StateHash(std::string_view clip);

private:
    template <typename T>
    using ByFigure = std::map<std::string, std::map<uint32_t, T>, Base::LessIgnoreCase>;

    void Read(const Base::TextRow& row);
    std::optional<uint32_t> AttackOf(uint32_t art, int32_t slot) const;

    std::unordered_map<uint32_t, std::array<int32_t, SlotCount>> _slots;    // by art model
    std::unordered_map<uint32_t, float> _bemuse;
    ByFigure<Segments> _attacks;
    ByFigure<float> _static;
    std::unordered_map<uint32_t, NpcRow> _npc;
    std::unordered_map<uint32_t, UnitRow> _units;
    std::unordered_map<std::string, float, Base::KeyHash, std::equal_to<>> _cfg;
};

}
