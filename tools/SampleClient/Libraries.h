#pragma once

#include "Fragments.h"

namespace SampleClient {

/// Writes `profile/Scene.idx`, `Section.idx` and `Actor.idx`:
///
///     scenes.tsv      scene, map, section of the world map, flags (2: hunting costs pearls; 130: nobody hunts there)
///     links.tsv       scene, pin, remote scene, remote pin, direction (0 to 3)
///     sections.tsv    section, name text, width, height, parent section
///     units.tsv       section, scene, left, bottom, width, height
///     actors.tsv      actor, type ("SOLDIER", "MONSTER", ...), name of the model
void WriteLibraries(const Fragments& data, const Path& client);

}
