#pragma once

#include "Base/DateTime.h"

namespace Zelk::Base {

DateTime ToLocal(DateTime utc);    // what the device's wall showed, or will show, then

}
