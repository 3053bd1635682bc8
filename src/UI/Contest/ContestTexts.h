#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

class ZelkW5FeatureBase;

/// The words and pictures of the arena and the battlefield, and what the windows of contests share.
namespace ContestTexts {

using Picture = std::shared_ptr<Sprite>;

constexpr float RedDragonH = 93, BlueDragonH = 103;
constexpr uint32_t OkText = 1333, CancelText = 1334;

std::string T(std::string_view k);    // below "W5.YAR."
Picture Pe(int32_t file, std::string_view n, float x, float y, float w, float h);
Picture RedDragon();
Picture BlueDragon();
Picture Swords();
Picture ButtonShield();

void Say(const Ref<ZelkGameUi>& ui, std::string_view raw);    // as a line of the chat

/// Builds a window on a root of the caller's; without `scaled`, one is made and fitted once.
void Furnish(ZelkW5FeatureBase& feature, const Ref<Box>& root, const Ref<ZelkGameUi>& ui, Ref<Box> scaled = {});
void CloseOnEscape(const Ref<Box>& window, std::function<void()> close,
                   const double& openedAt);    // the time outlives the window

}

}
