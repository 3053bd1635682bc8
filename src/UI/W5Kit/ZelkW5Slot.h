#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::UI {

using Engine::Vec4;

/// A square slot for a skill or an item. Its owner redraws it as often as it likes: Apply for what can be used, ItemState for
/// what lies there. What stays the same costs next to nothing.
class ZelkW5Slot : public Engine::Component {
public:
    /// In the upper left corner of its parent. Without a key text it has no label for one; without an icon of its own it takes one
    /// over from a legacy cell.
    static Ref<ZelkW5Slot> Create(const Ref<Box>& parent, std::string_view name, float x, float y, float size,
                                  std::optional<std::string_view> keyText, bool ownIcon);
    void Adopt(const Ref<Box>& cell, const Ref<Image>& cellIcon, const Ref<Label>& legacyKey = {});
    /// Over a legacy cell, which goes on showing its item and taking the clicks.
    void AdoptItem(const Ref<Box>& cell, const Ref<Image>& cellIcon, const Ref<Label>& number, float inset, float numberSize);
    void OnlyFrame();                      // clicks go to what lies in it, and it tells of no cooldown
    void ListenOn(const Ref<Node>& go);    // where the pointer is followed

    // From below upwards.
    Ref<Image> ring, bg, icon, overlay, radial, finish, hover, press;
    Ref<Label> cdNum, count, key;
    bool skinned = false;    // in the painted look
    Ref<Box> Rect() const;
    const Ref<Image>& Glow() const { return _glow; }

    bool Over = false, Down = false;    // of the pointer
    std::string State;                  // in a word: "hazır", "boş", "kilitli"
    Base::Event<ZelkW5Slot&> Ready;     // its own cooldown is over

    enum class Use { Empty, Ready, Cooling, SharedCooldown, NoMana, TooFar, Dead };    // Cooling: cdNum tells how long
    Use Now = Use::Empty;                                                              // as Apply has found it

    /// `frac` of the cooldown is left, that is `remaining` seconds; `common` when all skills share it.
    void Apply(const std::shared_ptr<Sprite>& iconSprite, bool setIcon, float frac, float remaining, bool common, bool noMp,
               bool far, bool dead, std::string_view countText = {});
    void ItemState(bool empty, const std::optional<Color>& quality, bool locked, bool selected);
    static std::optional<Color> QualityOf(const Color& starColor);    // none for white stars

    // How an icon tells its state: by brightness, or by colours laid over it.
    static bool OriginalLayers();    // the latter; "-zelkBeceriDurumOrijinal"
    static void SetOriginalLayers(bool on);
    static std::shared_ptr<Engine::Material> IconMaterial(const Vec4& alt, const Vec4& pus, const Vec4& ton);    // null: can't
    static constexpr float FanAlpha = 0.5f;
    static float FanAlphaNow() { return OriginalLayers() ? FanAlpha : 0.55f; }
    static constexpr Color ClockRed{171 / 255.0f, 5 / 255.0f, 0, 128 / 255.0f};
    static constexpr Vec4 ClockBlack{0, 0, 0, 100 / 255.0f};                                   // over what can't be used
    static constexpr Vec4 ClockWash{233 / 255.0f, 254 / 255.0f, 187 / 255.0f, 80 / 255.0f};    // during a cooldown, and after
    static constexpr Vec4 MpTint{171 / 255.0f, 5 / 255.0f, 0, 0.35f};                          // where the mana is too low

    // For tests.
    const Vec4& AltShown() const { return _look.Alt; }
    const Vec4& PusShown() const { return _look.Pus; }
    const Vec4& TonShown() const { return _look.Ton; }
    bool GammaLayers() const;
    std::shared_ptr<Sprite> RimShown() const;
    bool ShowsNumber() const;

private:
    struct Look {
        Vec4 Alt{}, Pus{}, Ton{1, 1, 0, 0};    // two colours with their weights; gain, saturation, glow
        bool operator==(const Look&) const = default;
    };
    struct Situation {
        bool Filled, Cooling, NoMp, Far, Dead;
    };

    void BuildLayers(float size, std::optional<std::string_view> keyText, bool ownIcon);
    Look LookOf(const Situation& now) const;
    void ShowIcon(const Situation& now);
    void EndCooldown();
    void FadeFinish();
    void ShowQuality(const std::optional<Color>& quality);
    void ShowRim(const std::optional<Color>& quality);
    Ref<Image> BelowOverlay(std::string_view name, float inset, std::shared_ptr<Sprite> sprite) const;
    void SetState(std::string_view state);

    Ref<Image> _glow;
    Ref<Image> _quality, _rim;    // made when first needed; the rim in the painted look
    Look _look;
    float _lastCd = 0;
    double _finishT = -1, _pusUntil = -1;    // when the end of a cooldown began to show, and until when it does
};

/// Tells a slot about the pointer; it may sit on any control.
class ZelkW5SlotPointer : public Engine::Component,
                          public Engine::Ui::EnterHandler,
                          public Engine::Ui::ExitHandler,
                          public Engine::Ui::DownHandler,
                          public Engine::Ui::UpHandler {
public:
    Ref<ZelkW5Slot> slot;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void PointerDown(PointerEvent& e) override;
    void PointerUp(PointerEvent& e) override;
};

}
