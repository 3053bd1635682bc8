#pragma once

#include "Ground.h"
#include "Paint.h"

namespace SampleWorld {

Paint MapPicture(const Ground& ground);    // the whole map from above, north at the top
Paint WorldPicture();                      // all regions, for the world page of the map window

}
