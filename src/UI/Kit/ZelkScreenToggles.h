#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

/// Hides the interface, and other players: all of them, or in a crowd those that are furthest away.
namespace Zelk::UI::ZelkScreenToggles {

// The interface.
inline bool UiHidden = false;
void ToggleUi(const Ref<ZelkGameUi>& ui);    // and the next start remembers it
void SetUiHidden(const Ref<ZelkGameUi>& ui, bool on);

// Other players. Their names and effects stay.
bool OthersHidden();
void ToggleOthers();
int32_t PeopleLimit();                                  // how many are seen
inline size_t CappedOthers = 0;                         // how many are not, because of it
void ApplyOthers(const Ref<ZelkGameClient>& client);    // every frame
void Unforce();                                         // all are seen again

}
