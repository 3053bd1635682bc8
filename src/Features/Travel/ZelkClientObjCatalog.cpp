#include "Features/Travel/ZelkClientObjCatalog.h"

#include "Engine/Assets/DataAsset.h"

namespace {
const Zelk::Engine::Assets::Data<Zelk::Game::ZelkClientObjCatalog> catalogs;
}
