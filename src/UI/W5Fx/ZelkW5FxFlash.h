#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Routine.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>

namespace Zelk::UI {

/// A flash that is over after half a second.
class ZelkW5FxFlash : public Engine::Component {
public:
    enum class Style : int32_t { Ring, XpFull, LevelUp };
    static constexpr float RingPeak = 0.7f, XpFullPeak = 0.2f, LevelUpPeak = 0.25f;
    static constexpr float LevelUpSeconds = 0.5f, LevelUpBump = 0.15f;
    static constexpr Color XpColor{0.72f, 0.88f, 0.48f, 1};

    /// Over a box, in the shape of the sprite or of what the box shows. With a fill it covers only what that fills.
    static void Play(const Ref<Box>& target, std::shared_ptr<Sprite> sprite, ZelkW5FxFlash::Style style,
                     const Ref<Image>& fill = {});
    static void StopAll();    // once effects are switched off
    static int Live();        // that play now
    static inline int Played = 0;

private:
    Engine::Routine Shine(ZelkW5FxFlash::Style style);
    void Show(ZelkW5FxFlash::Style style, float t);

    Ref<Image> _ov, _fill;
};

/// Flashes when the time that remains runs out.
class ZelkW5FxCooldown : public Engine::Component {
public:
    std::function<float()> remaining;    // seconds
    std::shared_ptr<Sprite> ring;
    int Flashes = 0;

    void LateUpdate() override;

private:
    double _last = -1;
};

}
