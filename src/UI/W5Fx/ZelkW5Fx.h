#pragma once

#include "Engine/Core/Routine.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Zelk::UI {

/// The materials of effects, and two effects that need nothing else.
namespace ZelkW5Fx {

// Null when there is none of that name.
std::shared_ptr<Engine::Material> New(std::string_view n);       // of one's own, to change
std::shared_ptr<Engine::Material> Shared(std::string_view n);    // to be left as it is

constexpr float DissolveSeconds = 0.45f;
constexpr float ContentFrom = 0.45f;    // share of that after which texts begin to appear
/// A panel forms out of specks. Its shadows stay as they are.
Engine::Routine DissolveIn(Ref<Box> window, float delay);

Ref<Image> RowGlow(const Ref<Box>& row);    // a gleaming frame, inactive at first; unset when there is no material

bool Masked(const Node& node);    // cut by a mask: effects leave it alone

}

/// Pictures that share a dissolving material, and all that appears beside them. When it ends, everything is whole again.
class ZelkW5Dissolve {
public:
    ZelkW5Dissolve(std::shared_ptr<Engine::Material> material, const std::vector<Ref<Graphic>>& graphics);
    ~ZelkW5Dissolve();
    ZelkW5Dissolve(const ZelkW5Dissolve&) = delete;

    static bool Takes(const Graphic& graphic);    // it will dissolve; what it doesn't take fades in
    void Show(float seen, float others);          // shares of the pictures and of the rest

private:
    std::shared_ptr<Engine::Material> _material;
    std::vector<Ref<Graphic>> _pictures, _others;
};

}
