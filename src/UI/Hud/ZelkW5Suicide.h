#pragma once

#include "Base/Refusal.h"
#include <cstdint>
#include <memory>
#include <string>

namespace Zelk::Engine {
struct Sprite;
}

/// The action by which a character that is stuck gives up its life: its entry on the quick bar, and the question before it.
namespace Zelk::UI::ZelkW5Suicide {

inline int32_t Asked = 0, Confirmed = 0;

std::shared_ptr<Engine::Sprite> Icon();    // null when the sheets lack it
std::string Name();
std::string Tip();

void Ensure();    // that the quick bar knows it, and its questions come here; cheap enough for every frame
Base::Refusal Use(int32_t action);
void Ask(uint32_t textId, const std::string& text);
void OnOk();

}
