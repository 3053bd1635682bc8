/*
 * Fixes the wire order of the base layer, version first and scene last.
 */
#include "Protocol/Game/World/ChaInitData.h"

namespace Zelk::Protocol::Game {

void ChaInitData::Fields(ArchiveFields& f)
{
    f.Stamp(CurrentChaVersion, ChaVersion);
    f.Dir(Dir);
    f.Pos(PosX);
    f.Pos(PosZ);
    f(Scene);
}

}
