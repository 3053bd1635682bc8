#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <memory>
#include <string_view>

namespace Zelk::UI {

/// A rounded panel with light edges and a glow, drawn by a shader in any size.
class ZelkW5ModernFrame : public Engine::Component {
public:
    enum class Kind : int32_t { Window, PortraitBack, PortraitGlass, RowHover };
    static constexpr const char* ShaderName = "ZELK/W5/ModernPanel";
    static bool ShaderReady();

    /// The panel keeps `pad` away from the edges of the box: the room of its glow.
    static Ref<Image> Make(const Ref<Box>& r, ZelkW5ModernFrame::Kind k, float pad);

    /// All of a panel's look.
    struct Look {
        float Radius;
        Color FillTop, FillBottom;
        float GradH, Sheen, SheenH;
        Color Inner;
        float InnerW;
        Color BorderTop, BorderBottom;
        float BorderW;
        Color Line;
        float LineInset;
        Color Glow;
        float GlowW;
    };
    static void Set(Engine::Material& m, const ZelkW5ModernFrame::Look& look);
    static Color C(std::string_view hex, float a);    // black when it can't be read

    const std::shared_ptr<Engine::Material>& Material() const { return _m; }    // null without the shader
    void Sync();                                                                // with the size of the box; done by itself

    void Enable() override;

private:
    std::shared_ptr<Engine::Material> _m;
};

}
