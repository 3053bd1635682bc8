#pragma once

#include <functional>
#include <string>

#include "Engine/Core/Component.h"

namespace Zelk::UI {

/// Looks now and then whether the time for something has come. It lasts as long as the program. What has to be built is a UiPart.
class ZelkW5Watcher : public Engine::Component {
public:
    using Poll = std::function<void(ZelkW5Watcher& watcher)>;    // which it may switch off, to give up

    static void Keep(std::string name, float everySeconds, Poll poll);    // unless there is one of that name

    void Update() override;

private:
    Poll _poll;
    double _next = 0;
    float _every = 0;
};

}
