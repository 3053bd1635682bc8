#pragma once

#include <functional>
#include <string>
#include <string_view>

/// Small files are written while the game goes on: the disk may take longer than many frames.
namespace Zelk::Engine::Saving {

/// The whole file at once, as Base::Files::Write does it. Waits a moment for the first answer and throws IoError when it is
/// no; what goes wrong later reaches `failed` on the main thread. The last one to write a file wins.
void Write(const std::string& file, std::string bytes, std::function<void(const std::string& why)> failed = {});

/// Both names lead to the same bytes until one of them is written anew: that needs no room on the disk. Tells nobody when it fails.
void KeepCopy(const std::string& file, const std::string& copy) noexcept;
void DropLeftovers(const std::string& folder) noexcept;    // of writes that were killed long ago

bool IsBusy(const std::string& file);    // what was written to it is not on the disk yet
void Finish();                           // waits until all is on the disk: before a file is read again, and at the end of the program

inline double Moment = 0.002;    // seconds

}
