#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Talvor {
struct TalvorLook;
}

namespace Zelk::UI {

/// A sheet of pictures that its material steps through.
class ZelkW5Flipbook : public Engine::Component {
public:
    static Ref<ZelkW5Flipbook> Create(const Ref<Box>& rect);

    Ref<Engine::Ui::RawImage> Image;
    std::optional<std::string> Sheet;

    bool Set(const std::string& sheet);    // false: there is no such sheet
    void Hide();
    bool Playing() const;
};

/// Lays a frame and a badge of the collection over a portrait. Its owner may set them every frame.
class ZelkW5ProfileFrame : public Engine::Component {
public:
    static Ref<ZelkW5ProfileFrame> Attach(const Ref<Box>& host, float outer, float badge, Vec2 badgeAnchor, Vec2 badgeOffset);
    static std::shared_ptr<Sprite> OwnPortrait();    // as the HUD shows it; null without one

    float Outer = 1.22f;                  // times the portrait's smaller side
    uint16_t FrameId = 0, BadgeId = 0;    // 0: none, or none that may be shown

    void Set(uint16_t frame, uint16_t badge);
    void SetLook(const Talvor::TalvorLook& look);
    void Clear() { Set(0, 0); }
    void Dim(bool on);
    void Fit();

    bool FrameShown() const;
    bool Animated() const { return _anim && _anim->Playing() && FrameShown(); }
    bool BadgeShown() const;
    Ref<Box> FrameRect() const { return _frameR; }
    Ref<Box> BadgeRect() const { return _badgeR; }

private:
    void SetFrame(uint16_t id);
    void SetBadge(uint16_t id);

    Ref<Box> _host, _frameR, _badgeR;
    Ref<Image> _still, _badge;
    Ref<ZelkW5Flipbook> _anim;
    Base::Subscription _resized;
};

}
