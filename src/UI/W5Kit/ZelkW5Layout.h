#pragma once

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Stack.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"

/// All that the layout of a usual window is written with: `using namespace ZelkW5Layout;` in its source.
namespace Zelk::UI::ZelkW5Layout {

using namespace ZelkW5Pieces;
using namespace ZelkW5Ui;
using ZelkUiText::T;
namespace Kit = ZelkW5KitYapi;

}
