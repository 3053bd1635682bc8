#include "Presentation/Fx/ZelkFx.h"

#include "Engine/Assets/Assets.h"
#include "Presentation/Fx/ZelkFxCatalog.h"

namespace Zelk::Fx::ZelkFx {

std::shared_ptr<ZelkFxCatalog> Catalog() { return Engine::Assets::Load<ZelkFxCatalog>("Zelk/FxCatalog"); }

}
