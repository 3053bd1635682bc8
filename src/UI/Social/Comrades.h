#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>

/// What the menus and lists of friends, guild and team offer for another player.
namespace Zelk::UI::Comrades {

/// Opens a private talk, or else turns the chat box to him; true for the first. The talk lies above `layer` while `keep` says so.
bool Whisper(const Ref<ZelkGameUi>& ui, uint32_t gid, const std::string& name, const Ref<Box>& layer = {},
             std::function<bool()> keep = {});
void Befriend(uint32_t gid, const std::string& name);    // the friends module tells how it went
std::shared_ptr<Sprite> Portrait(int32_t profession);    // null when it has none

}
