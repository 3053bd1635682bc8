#pragma once

namespace Zelk::Engine {
class VideoPlayer;
}

/// The clock of what moves in the interface. While a film of the game is recorded it follows the game's time, which then
/// advances by whole pictures.
namespace Zelk::UI::ZelkW5Time {

inline bool Capture = false;

double Now();
float Delta();
void Setup(Engine::VideoPlayer& player);    // so that it keeps up with the recording

}
