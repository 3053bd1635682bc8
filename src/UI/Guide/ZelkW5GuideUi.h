#pragma once

#include "Engine/Core/Keys.h"
#include "UI/Guide/IGuideStore.h"
#include "UI/W5Kit/ZelkW5Feature.h"

#include <memory>
#include <optional>
#include <string_view>

namespace Zelk::UI {

class ZelkW5GuideIntro;
class ZelkW5GuideWin;
class ZelkW5NotifyDot;

/// The way into the guide book: its key, and its button at the radar, which tells of new sections.
class ZelkW5GuideUi : public ZelkW5Feature<ZelkW5GuideUi> {
public:
    static constexpr const char *ShortcutName = "HELP1", *RadarButton = "Rehber";
    static constexpr Engine::Key DefaultKey = Engine::Key::H;

    static inline std::shared_ptr<IGuideStore> Store = std::make_shared<ZelkGuidePrefsStore>();
    static inline bool IntroAuto = true;    // the button pulses for a player who has not seen the introduction

    // The player's switch for that hint and for the marks of new sections.
    static bool IntroOn();
    static void FlipIntroSwitch();
    static void UseTestIntroSwitch(std::optional<bool> on) { _testIntro = on; }    // none: the player's setting again

    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void Update() override;

    void Toggle();
    void Open(std::string_view pageId = {});
    void ShowIntro();
    void PulseRadar(float seconds);
    static bool ShortcutPressed();
    bool InWorld() const;
    static Ref<ZelkW5Windows> Host0();

    Ref<ZelkW5Windows> Host;
    Ref<ZelkW5GuideWin> Win;    // these four may be missing
    Ref<ZelkW5GuideIntro> Intro;
    Ref<ZelkW5NotifyDot> RadarDot;
    Ref<Image> RadarPulse;
    int32_t NewCount = 0, IntroHinted = 0;

private:
    void AdoptRadarButton();
    void HintAtIntro();
    void Pulse();

    static inline std::optional<bool> _testIntro;
    std::optional<double> _hintAt;    // unscaled times
    double _pulseUntil = 0;
};

}
