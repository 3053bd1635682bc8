#pragma once

// The same for the game's own floors: headers that hundreds of modules and windows read, and that seldom change.
#include "Precompiled.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Modules/ZelkModule.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/W5Kit/ZelkW5Ui.h"
