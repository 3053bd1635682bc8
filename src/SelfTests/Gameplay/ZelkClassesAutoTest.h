#pragma once

#include "SelfTests/Scenario.h"

#include <array>
#include <map>

namespace Zelk::Fx {
class ZelkCombatFx;
}
namespace Zelk::Game {
class ZelkCharacterPreview;
}
namespace Zelk::Items {
class ZelkEquipVisual;
class ZelkInventory;
struct ZelkItemDef;
}
namespace Zelk::Skills {
class ZelkSkillFx;
class ZelkSkills;
struct ZelkSkillSlot;
}

namespace Zelk::SelfTests {

/// Plays each profession for a moment: its model, its normal attack, two of its skills and a piece of equipment. Their
/// pictures are joined to one sheet.
class ZelkClassesAutoTest final : public Scenario {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;

    Ref<Skills::ZelkSkills> skills;
    Ref<Skills::ZelkSkillFx> fx;
    Ref<Items::ZelkInventory> inventory;
    Ref<Fx::ZelkCombatFx> combatFx;
    Ref<Game::ZelkCharacterPreview> preview;    // may be missing
    int32_t fightScene = 31;
    Vec2 trainingArea{186, 119};

private:
    static constexpr float Reach = 40;    // within which monsters are looked for

    enum Column { PreviewColumn, ModelColumn, SkillColumn, EquipColumn, Columns };
    struct Row {
        int32_t Profession = 0;
        std::array<std::string, Columns> Pictures;    // their paths
    };

    // ---- All professions, and the result: ZelkClassesAutoTest.cpp
    Routine Steps() override;
    void Conclude() override;
    static std::map<int32_t, Seat> Seats();
    Routine TryClass(int32_t profession, Seat seat);
    Routine Logout();
    Routine EnterSlot(int32_t slot);
    void ContactSheet();

    // ---- One profession: ZelkClassesAutoTest.Class.cpp
    Routine RunClass(int32_t profession, Seat seat);
    Routine ComeIn(Seat seat);
    Routine ShowPreview();
    Routine CreateCharacter(int32_t slot);
    void CheckModel();
    Routine GoTraining();
    Routine NormalAttack();
    Npc Nearest(float most) const;
    void FailClass(const std::string& text) { Fail(_short + ": " + text); }
    bool HasFailed() const { return fails.size() > _failMark; }
    std::string PictureName(std::string_view what) const;
    Routine Picture(Column column, std::string what);

    // ---- ZelkClassesAutoTest.Skills.cpp
    Routine TrySkills(int32_t slot);
    std::vector<Skills::ZelkSkillSlot*> ChooseSkills() const;
    Routine UseSkill(int32_t slot);

    // ---- ZelkClassesAutoTest.Equip.cpp
    Routine Equip();
    std::vector<const Items::ZelkItemDef*> Wearables() const;
    std::string PartOf(const Items::ZelkItemDef& item) const;

    Base::Json _classes = Base::Json::MakeArray();
    std::vector<Row> _sheet;

    // Of the profession that is played.
    Row _row;
    std::string _short;
    Base::Json _record, _skillRecords;
    size_t _failMark = 0;
};

}
