#pragma once

#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {

class Sound;

/// What the player hears with. Until it is opened, as in tests and without a window, time passes for sounds as it does for the
/// game. Once open they play on, also while there is no sound device: one that comes later is taken.
namespace Speakers {

void Open();
void Close();
bool IsOpen();
std::vector<std::string> Devices();
void Choose(std::string device);            // one of those, for all sound
void Play(std::shared_ptr<Sound> voice);    // from here on the voice belongs to the mixer as well

}

}
