#pragma once

// The modules behind the forge windows, for their sources.
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Forge/ZelkZtlPages.h"

namespace Zelk::UI {

namespace Pages = Ztl::ZelkZtlPages;

using Items::ZelkItemDb;
using Repair::ZelkRepair;
using Ztl::ZelkZtl;
using Ztl::ZelkZtlCard;
using Ztl::ZelkZtlCrystal;

template <typename... Each>
std::vector<Base::Subscription> AllOf(Each... each)
{
    std::vector<Base::Subscription> all;
    (all.push_back(std::move(each)), ...);
    return all;
}

}
