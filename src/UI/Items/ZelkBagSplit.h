#pragma once

#include "Features/Items/ZelkItem.h"

/// The mode in which a click on a stack of the bag asks how many pieces to take onto the pointer.
namespace Zelk::UI::ZelkBagSplit {

inline bool Active = false;
inline std::optional<bool> ShiftOverride, TradeOverride;    // for tests
inline Items::ItemPtr Pending;                              // the stack that is asked about
inline int32_t LastMax = -1, Toggles = 0;

bool ShiftHeld();
void Toggle();
inline void Cancel() { Active = false; }
bool CanSplit(const Items::ItemPtr& item);
bool CellClick(const Items::ItemPtr& item);    // true: it has taken the click
void ShowBox(const Items::ItemPtr& item);
void Ok(const Items::ItemPtr& item, int64_t n);
void ResetForTest();

}
