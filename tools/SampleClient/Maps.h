#pragma once

#include "Fragments.h"
#include "Texts.h"

namespace SampleClient {

/// Writes `map/X.map` for each "X.map.tsv". Such a file describes the land line by line, later lines on top of earlier
/// ones; places are x and z, angles degrees:
///
///     size    320                              cells along a side; or, in its place:
///     like    other                            the land of "other.map.tsv", on which the lines below it go on
///     name    1       Köy | Village            id of the scene, and what the player reads
///     music   2
///     ground  30      2       60               height, and the height and the length of its waves
///     hill    x z     radius  height           below 0: a hollow
///     level   x z     radius                   flat, as high as in its middle
///     lake    x z     radius  depth
///     object  actor   x z     angle   width depth      closes the ground under it
///     bridge  actor   x z     angle   length      over water; 0 or 90 degrees, four wide
///     field   x z     angle   width depth      closes the ground as well; "X.land" of the sample world has its fence and grain
///     wood    actor   left bottom right top    spacing    scattered objects
///     open    x z     radius                   no objects, and a way for everybody
///     gate    pin     x z
///     birth   id      x z     radius
///     zone    id      left bottom right top    attributes music
///     stall   x z     angle   model
///     fly     line    speed   x z     height   the next point of a flight line
void WriteMaps(const Fragments& data, Texts& texts, const Path& client);

}
