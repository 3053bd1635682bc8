#pragma once

#include "Fragments.h"

namespace SampleClient {

/// Writes `data/PowerMap.bmp`: the blue of each pixel is the number of the city that it belongs to.
void WritePowerMap(const Path& client);

}
