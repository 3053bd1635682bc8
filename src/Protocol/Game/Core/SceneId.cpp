/*
 * Prints a scene id with its parts beside the raw value, and serializes it as that one number.
 */
#include "Protocol/Game/Core/SceneId.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/ArchiveFields.h"

namespace Zelk::Protocol::Game {

std::string SceneId::ToString() const { return Base::Format("Scene(phy={0}, grp={1}, raw=0x{2:X8})", Phy(), Grp(), Raw); }
void SceneId::Fields(ArchiveFields& f) { f(Raw); }

}
