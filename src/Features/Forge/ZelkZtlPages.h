#pragma once

#include <cstdint>

namespace Zelk::Systems {
class ZelkSystems;
}

/// The pages of the forge window, and what the server is told as they come and go.
namespace Zelk::Ztl::ZelkZtlPages {

enum : int32_t { Intro = -1, Card, Crystal, Refine, Compound, Checkup, Decompose };
constexpr int32_t CrystalPanel = 60, CardPanel = 65;

Systems::ZelkSystems* Sys();    // null without one

void ReturnPackage(int32_t page);    // its items go back to the bag
void HideAllBut(int32_t target);
void SetTab(int32_t current, int32_t target);
void Opened();
void Closed(int32_t current);

}
