#include "Features/Combat/ZelkBattleScenes.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/TextTable.h"
#include "Game/Client/ZelkClientPaths.h"

namespace Zelk::Game::ZelkBattleScenes {

namespace {

std::optional<int32_t> Pk, BattleA, BattleB;

int32_t Known(std::optional<int32_t>& scene, std::string_view section, std::string_view key, int32_t otherwise)
{
    if (scene)
        return *scene;
    scene = otherwise;
    const auto file = Base::Files::TryRead(Base::Files::Path(ZelkClientPaths::Default()) / "erdata/SysBattleParam.cfg");
    const Base::ConfigText config(Base::FromLatin1(file.value_or("")));
    for (const Base::ConfigText::Line& line : config.Lines())
        if (Base::EqualsIgnoreCase(line.Section, section) && line.Key == key)
            scene = Base::ParseInt(line.Value).value_or(*scene);
    return *scene;
}

}

int32_t PkScene() { return Known(Pk, "PKDragonTiger", "PKSceneID", 112); }
int32_t ABattleScene() { return Known(BattleA, "ER_BATTLE_INFO", "battle_A_Game_Scene_No", 57); }
int32_t BBattleScene() { return Known(BattleB, "ER_BATTLE_INFO", "battle_B_Game_Scene_No", 127); }
bool IsMasked(int32_t scene) { return scene >= 0 && (scene == PkScene() || scene == ABattleScene()); }

void Set(std::optional<int32_t> pk, std::optional<int32_t> a)
{
    Pk = pk;
    BattleA = a;
}

void SetB(std::optional<int32_t> b) { BattleB = b; }

}
