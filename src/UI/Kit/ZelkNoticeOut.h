#pragma once

#include "Game/Notices/ZelkNoticeOut.h"    // it has moved there
