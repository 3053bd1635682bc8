#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
class Node;
}

/// Looks at every text of the interface as it would stand on a screen of 720 lines: too small, squeezed, cut off, or over
/// another one. With "-zelkOlcu720 FILE" each picture of a scenario adds what is wrong there to the file, a line each; without it
/// nothing is measured.
namespace Zelk::SelfTests::ZelkW5Olcu720 {

using Engine::Node;
using Engine::Rect;
using Engine::Ref;

constexpr float Lines = 720;
constexpr float SmallestText = 9.85f;    // pixels there

void Measure(std::string_view runner, std::string_view step);    // never throws
bool Enabled();
std::string Path0();            // the file; empty: none
inline int32_t Findings = 0;    // written since the start

/// Runner, step, resolution, window, kind, place and value, with tabs between them.
std::vector<std::string> Look(std::string_view runner, std::string_view step);

std::string WindowOf(const Node& text);    // the name of the window that it stands in
std::string PathOf(const Node& node, int depth);

}
