#include "Features/Travel/ZelkMountCatalog.h"

#include "Engine/Assets/DataAsset.h"

namespace {
const Zelk::Engine::Assets::Data<Zelk::Game::ZelkMountCatalog> catalogs;
}
