#pragma once

#include "Engine/Core/Time.h"
#include "UI/Kit/ZelkLegacyWindow.h"

namespace Zelk::UI {

/// The legacy system menu. It has the three ways out of the game, and is the last who is asked about an Escape.
class ZelkSystemMenuUi : public ZelkLegacyWindow {
public:
    static Ref<ZelkSystemMenuUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    void Hide() { ShowWin(false); }
    void ToLogin();
    void ToCharSelect();
    void Quit();
    bool QuitRequested = false;

    /// Stops the auto-hunt, else drops the target, else opens or closes the menu. False: the key was somebody else's.
    bool EscFallThrough();
    static void ConsumeEsc() { _escUsedFrame = Engine::Time::Frame(); }
    static bool EscUsedThisFrame() { return _escUsedFrame == Engine::Time::Frame(); }
    static inline int64_t _escUsedFrame = -1;
    static std::function<bool()> TypingProbe, AutoHuntStop;

    void LateUpdate() override;

private:
    void OpenSettings();

    bool _typedLastFrame = false;    // the Escape that ended the typing is not ours
};

}
