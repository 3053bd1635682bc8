/*
 * Looks up what a scene asks for a revival in the client's table and puts that number into the
 * game's own wording, in place of "%d".
 */
#include "SelfTests/Fights/DeathFacts.h"

#include "Base/Text.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "SelfTests/Fights/Questions.h"

namespace Zelk::SelfTests {

int32_t DeathFacts::SpotCost(int32_t scene)
{
    constexpr int32_t sceneColumn = 0, costColumn = 3;
    // The first row of the scene wins; a missing table or row gives 0, the same as a place that
    // costs nothing.
    if (const auto table = Game::ZelkClientData::Table("ReliveSceneID"))
        for (int32_t row = 0; row < table->RowCount(); row++)
            if (table->GetInt(row, sceneColumn, -1) == scene)
                return table->GetInt(row, costColumn, 0);
    return 0;
}

std::string DeathFacts::SpotCostText(int32_t scene)
{
    constexpr uint32_t copper = 3538;    // no place costs a silver coin
    return Base::Replace(Questions::Wording(copper), "%d", std::to_string(SpotCost(scene)));
}

}
