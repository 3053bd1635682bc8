#pragma once

// What nearly every area of the server includes.
#include "Precompiled.h"

#include "Server/Core/Area.h"
#include "Server/Core/GameWorld.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Player.h"
#include "Server/Items/Bag.h"

#include <any>
