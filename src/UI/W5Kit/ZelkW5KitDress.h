#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Skin.h"

#include <set>

namespace Zelk::Engine::Ui {
class Slider;
}

namespace Zelk::UI {

/// Dresses whole windows in the skin. `scale` is that of the root which they stand on; `tier` says what a button is for. Nothing
/// happens while there is no skin, but for switches.
namespace ZelkW5KitDress {

using ZelkW5Skin::Kademe;
using ZelkW5Skin::Opaque;
using Tier = std::function<Kademe(const ZelkW5Button& button)>;

void Root(const Ref<Box>& root, float scale = 1, const Tier& tier = {}, std::string_view shortcut = {});
void Area(const Ref<Box>& root, float scale, const Tier& tier = {});    // texts and controls alone
void Window(const Ref<ZelkW5Window>& w, const Ref<Box>& body, std::string_view shortcut = {});
void Floating(const Ref<Box>& panel);
void Corners(const Ref<Box>& panel);
void Plate(const Ref<Image>& outer, bool light = false);
void Button(const Ref<ZelkW5Button>& b, Kademe k, float scale = 1);
void Slider(const Ref<Engine::Ui::Slider>& s, float scale = 1);

ZelkW5Skin::SwitchParts Switch(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h);
void SetSwitch(const ZelkW5Skin::SwitchParts& parts, bool on);

}

/// Keeps all below its box dressed, what is added to a window too. Each node is dressed once: from then on its window may give it
/// other colours.
class ZelkW5KitKeep : public Engine::Component {
public:
    static Ref<ZelkW5KitKeep> On(const Ref<Box>& root, float scale = 1, ZelkW5KitDress::Tier tier = {},
                                 std::string shortcut = {});

    bool Dressed() const { return _dressed; }

    static constexpr int Order = 100;    // after the windows have filled themselves
    void LateUpdate() override;

private:
    std::set<const Node*> NewNodes();    // of what is shown, since the last look

    float _scale = 1;
    ZelkW5KitDress::Tier _tier;
    std::string _shortcut;
    struct Known {
        Ref<Node> Child;
        std::vector<Ref<Node>> Nodes;    // it and all below, at the last look
    };
    std::vector<Known> _known;    // in the order of the children
    bool _dressed = false;
};

/// Dresses its window once there is a skin, and goes.
class ZelkW5KitAuto : public Engine::Component {
public:
    void Update() override;
};

}
