#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// Gold rims, glows and lines of light, drawn by the shader of the modern panels. Those of one kind and size share a material.
class ZelkW5HudGlow : public Engine::Component {
public:
    enum class Kind : int32_t { BarEdge, Ring, BarBase, BarLine };

    static constexpr float BarPad = 10, RingPad = 8, BarLineInset = 1.5f;
    static constexpr const char* FlagEski = "-zelkW5HudSusEski";

    static bool Eski();    // callers draw ornaments of the old style instead
    static inline bool VarsayilanEski = false;

    static Ref<Image> Add(const Ref<Box>& host, std::string_view name, Kind kind);
    static Ref<Image> Base(const Ref<Box>& ring, float inset);    // the dark ground of a ring
    Kind GlowKind() const { return _kind; }

    static std::shared_ptr<Engine::Material> Get(Kind kind, Vec2 size, float pad);    // null without the shader
    static void Release(const std::shared_ptr<Engine::Material>& material);           // one use of it
    static size_t MaterialCount();
    static Color C(std::string_view hex, float a);

    void Enable() override { Sync(); }
    void Destroyed() override { Release(_material); }

private:
    void Sync();

    Kind _kind = Kind::BarEdge;
    float _pad = BarPad;
    Ref<Image> _image;
    std::shared_ptr<Engine::Material> _material;
};

}
