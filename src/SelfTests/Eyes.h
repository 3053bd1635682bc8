#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"

#include <string>
#include <string_view>

/// What a player sees of the interface. "W5Canta/Kapat" is a "Kapat" anywhere below a "W5Canta"; what is hidden is not found.
namespace Zelk::SelfTests::Eyes {

Engine::Ref<Engine::Ui::Box> Find(std::string_view path);        // unset when there is none
Engine::Ref<Engine::Ui::Box> FindText(std::string_view text);    // the topmost label that reads so
std::string Read(const Engine::Node& node);                      // all texts in it, a line each

Engine::Vec2 MiddleOf(const Engine::Ui::Box& box);     // in the picture
float PixelsPerUnit(const Engine::Ui::Box& box);       // of the picture, upwards; 0 for a box without height
bool IsUncovered(const Engine::Component& control);    // a click on its middle reaches it, or something in it

}
