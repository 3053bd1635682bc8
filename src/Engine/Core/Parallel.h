#pragma once

#include <cstddef>
#include <functional>

/// Short work that all cores share in the middle of a frame. What lasts longer, and files: Background.
namespace Zelk::Engine::Parallel {

/// `work(first, end)` for all parts of 0 .. count, `atOnce` items each, on several threads; returns when all is done.
/// Main thread only. The work touches nothing that two parts share, and no Ref. A failure is thrown here in the end.
void Run(size_t count, size_t atOnce, const std::function<void(size_t first, size_t end)>& work);

}
