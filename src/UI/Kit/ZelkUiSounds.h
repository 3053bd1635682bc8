#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::Chat {
class ZelkChatChannels;
}
namespace Zelk::Items {
class ZelkInventory;
}
namespace Zelk::Ztl {
class ZelkZtl;
}

namespace Zelk::UI {

/// Lets windows be heard when they open and close, and buttons when they are clicked; also a potion that is drunk, a thing
/// that is taken apart and a friend's message. No window has to care.
class ZelkUiSounds : public Engine::Component {
public:
    ZelkUiSounds();
    static Ref<ZelkUiSounds> Attach(const Ref<ZelkGameUi>& ui);
    static bool OverButton();    // whether the mouse is

    int32_t Opens = 0, Closes = 0, Clicks = 0;    // heard or not

    void LateUpdate() override;

private:
    void Tell(int32_t box);
    int32_t Listen();    // the box of what is to be heard now; 0: nothing

    Ref<ZelkGameUi> _ui;
    std::vector<Ref<Box>> _prev;
    bool _primed = false;    // what is open at the start makes no sound
    double _nextScan = 0;
    uint32_t _seen = 0;    // of the interface's changes

    ZelkW5Follower<Items::ZelkInventory> _bag;
    ZelkW5Follower<Ztl::ZelkZtl> _forge;
    ZelkW5Follower<Chat::ZelkChatChannels> _chat;
};

}
