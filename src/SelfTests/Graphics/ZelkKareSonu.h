#pragma once

#include "Engine/Core/Node.h"

#include <functional>
#include <vector>

namespace Zelk::SelfTests {

/// Calls back once, when everything in the frame stands where it will be drawn, and nothing is drawn yet.
class ZelkKareSonu final : public Engine::Component {
public:
    static constexpr int Order = 5000;

    static void Once(std::function<void()> action);    // from within another one: in the next frame
    static ZelkKareSonu& Ensure();

    void LateUpdate() override;

private:
    static inline Engine::Ref<ZelkKareSonu> _inst;
    std::vector<std::function<void()>> _queue;
};

}
