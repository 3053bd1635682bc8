#pragma once

#include <memory>

namespace Zelk::Fx {

class ZelkFxCatalog;

/// The effects of the game. Spawning them in the world is not built yet.
namespace ZelkFx {

std::shared_ptr<ZelkFxCatalog> Catalog();    // null when it is missing

}

}
