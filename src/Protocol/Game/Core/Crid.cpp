/*
 * Packs scene and index into one id: scene 2, index 5 gives 0x40000000 | 0x8000 | 5 = 0x40008005.
 */
#include "Protocol/Game/Core/Crid.h"

#include "Base/Errors.h"

namespace Zelk::Protocol::Game::Crid {

uint32_t MakeSceneArea(uint32_t sceneRaw, uint32_t index)
{
    if (index >= 1u << ScenePerSceneBits)
        throw Base::ArgumentOutOfRange("index");
    return SceneAreaBase | (sceneRaw & 0xFFFF) << ScenePerSceneBits | index;
}

}
