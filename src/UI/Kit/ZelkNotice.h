#pragma once

#include "Game/Notices/ZelkNotice.h"    // it has moved there
