#pragma once

#include <string>

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Vip {
class ZelkVip;
}

namespace Zelk::UI {

/// The player's VIP level beside the radar, with the time that is left of it.
class ZelkVipBadge : public Engine::Component {
public:
    static Ref<ZelkVipBadge> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkMainHud>& hud);
    static std::string Left(int64_t seconds);    // "3 gün"; empty when nothing is left
    static Zelk::Vip::ZelkVip* Vip();

    Ref<Box> Rect;
    std::string Text() const;    // empty while it is hidden
    std::string Tip() const;

    void Update() override;

private:
    void Draw(const Zelk::Vip::ZelkVip& vip);

    Ref<ZelkGameClient> _client;
    Ref<Box> _tipBox;
    Ref<Label> _text, _tip;
    double _next = 0;
};

}
