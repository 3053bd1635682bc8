#pragma once

// The precompiled header of the scenarios: what most of them read beside the game's own.
#include "PrecompiledGame.h"

#include "Base/Json.h"
#include "Engine/Core/Keys.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Texture.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "SelfTests/Restores.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/ZelkGameUi.h"
