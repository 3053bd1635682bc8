#pragma once

#include "Game/Notices/ZelkRollMsg.h"    // it has moved there
