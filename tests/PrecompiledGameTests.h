#pragma once

// For tests of the game's floors.
#include "PrecompiledGame.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>
