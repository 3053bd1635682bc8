/*
 * Answers questions about a world position from three sources: the terrain's heights and holes,
 * the scene's walk grid and its walk floors. Without a grid or floors the terrain alone decides.
 */
#include "Presentation/Grafik/GroundSurvey.h"

#include "Base/Numbers.h"
#include "Engine/Core/SceneContents.h"

namespace Zelk::Grafik {

using namespace Engine;

GroundSurvey::GroundSurvey(const Scene& scene, const Terrain& terrain)
    : Data(terrain.Data()),
      Corner(terrain.MyNode().WorldPosition()),
      Size(terrain.Size()),
      _grid(FirstIn<Map::ZelkWalkGrid>(scene)),
      _floors(Game::ZelkWalkSurface::LoadIgnoringSwitch(scene.Name))
{}

float GroundSurvey::Yer(float x, float z) const
{
    const float ground = Height(x, z);
    const std::optional<float> floor = _floors ? _floors->TryHeight(x, z) : std::nullopt;
    // A floor may lie up to 5 cm under the terrain and still count: over ground at 10, a floor at
    // 9.97 is returned, but one at 9.9 gives 10.
    return floor && *floor > ground - 0.05f ? *floor : ground;
}

bool GroundSurvey::Yapi(float x, float z) const
{
    const std::optional<float> floor = _floors ? _floors->TryHeight(x, z) : std::nullopt;
    return floor && *floor > Height(x, z) + 0.3f;
}

bool GroundSurvey::Uygun(float x, float z) const
{
    if (_grid && _grid->CellAt(Vec3{x, 0, z}) & Map::ZelkWalkGrid::Sail)
        return false;
    const int side = Data->HoleResolution();
    // The clamp keeps the far edge, share 1, in the last cell. With side 0 its bounds would be
    // reversed, so the return tests that first.
    const auto cell = [side](float share) { return std::clamp(Base::ToInt(share * float(side)), 0, side - 1); };
    return side == 0 || !Data->IsHole(cell((x - Corner.X) / Size.X), cell((z - Corner.Z) / Size.Z));
}

}
