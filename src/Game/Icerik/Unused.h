#pragma once

/// Everybody who passes by brings figures and pictures of his own. What nobody shows and nobody has asked for in a while leaves
/// the memory: at a change of the map, every half hour, and when the system runs out of it. Asked for again, it is loaded again.
namespace Zelk::Icerik::Unused {

constexpr double Patience = 300;    // seconds since somebody has asked for it

void LetGo(double patience = Patience);

}
