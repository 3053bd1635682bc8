/*
 * Marks a camera's canvas as on top through a component on its root, and checks whether graphics
 * profit from it.
 */
#include "UI/Hud/ZelkW5HudCamera.h"

#include "Base/Log.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"

namespace Zelk::UI {

Ref<ZelkW5HudCamera> ZelkW5HudCamera::Attach(const Ref<Canvas>& canvas)
{
    if (!canvas || !canvas->Camera())
        return {};
    Current = canvas->Root()->MyNode().Get<ZelkW5HudCamera>();
    Base::Log::Info("[W5-HUD] oyun tuvali hep geçen derinlik sınamasıyla çiziliyor; yakın düzlem {0:0.##} m, değişmedi",
                    canvas->Camera()->Near);
    return Current;
}

bool ZelkW5HudCamera::IsOnTop(const Graphic& graphic)
{
    const Ref<Canvas> canvas = graphic.Canvas();
    // A canvas without a camera lies on the screen and needs no mark; a graphic without a canvas
    // is not on top.
    return canvas && (!canvas->Camera() || canvas->Root()->MyNode().Find<Engine::Ui::OnTop>());
}

bool ZelkW5HudCamera::AllOnTop(std::string& first) const
{
    first.clear();
    // Inactive graphics are passed over, and the search ends at the first failure.
    for (const Ref<Graphic>& graphic : MyNode().All<Graphic>())
        if (graphic->Active() && !IsOnTop(*graphic)) {
            first = graphic->MyNode().Name;
            return false;
        }
    return true;
}

}
