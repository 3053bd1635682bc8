/*
 * Gives three scene numbers, each read from the battle settings at its first use and kept from
 * then on. The setters put a value in place of the kept one or, given none, have the next call
 * read the file again.
 */
#include "Features/Combat/ZelkBattleScenes.h"

#include "Base/ConfigKey.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Game/Client/ZelkClientData.h"

namespace Zelk::Game {

namespace {

struct Setting {
    std::string_view Section;
    Base::ConfigKey Key;
    int32_t Default;
    std::optional<int32_t> Value = {};

    int32_t Get()
    {
        if (Value)
            return *Value;
        // Stands when the key is missing or its number can't be read. Of several matching lines
        // the last readable one wins.
        Value = Default;
        const Base::ConfigText file = ZelkClientData::Config("erdata/SysBattleParam.cfg");
        for (const Base::ConfigText::Line& line : file.Lines())
            if (Base::EqualsIgnoreCase(line.Section, Section) && line.Key == Key.Name())
                Value = Base::ParseInt(line.Value).value_or(*Value);
        return *Value;
    }
};

Setting arena{"PKDragonTiger", "PKSceneID"_key, 112};
Setting battleA{"ER_BATTLE_INFO", "battle_A_Game_Scene_No"_key, 57};
Setting battleB{"ER_BATTLE_INFO", "battle_B_Game_Scene_No"_key, 127};

}

int32_t ZelkBattleScenes::PkScene() { return arena.Get(); }
int32_t ZelkBattleScenes::ABattleScene() { return battleA.Get(); }
int32_t ZelkBattleScenes::BBattleScene() { return battleB.Get(); }
// The scene of battle B isn't masked, and a negative scene never is, whatever the settings hold.
bool ZelkBattleScenes::IsMasked(int32_t scene) { return scene >= 0 && (scene == PkScene() || scene == ABattleScene()); }

void ZelkBattleScenes::Set(std::optional<int32_t> pk, std::optional<int32_t> a)
{
    arena.Value = pk;
    battleA.Value = a;
}

void ZelkBattleScenes::SetB(std::optional<int32_t> b) { battleB.Value = b; }

}
