#pragma once

#include "Studio.h"

#include <string_view>
#include <vector>

namespace Icons {

/// The sculpture of a small thing: "bottle" in its colours. Throws MissingKey.
Thing Sculpted(std::string_view name, std::vector<Color> colors);

}
