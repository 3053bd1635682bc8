#pragma once

// The modules behind the forge windows, for their sources.
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Forge/ZelkZtlPages.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"

namespace Zelk::UI {

namespace Pages = Ztl::ZelkZtlPages;

using Items::ZelkItemDb;
using Repair::ZelkRepair;
using Ztl::ZelkZtl;
using Ztl::ZelkZtlCard;
using Ztl::ZelkZtlCrystal;

}
