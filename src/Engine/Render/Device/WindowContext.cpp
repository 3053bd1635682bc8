/*
 * Forwards the graphics device's GlContext calls to a Window, which is held by reference and so
 * must outlive the context.
 */
#include "Engine/Core/Window.h"
#include "Engine/Render/Device/GraphicsDevice.h"

namespace Zelk::Engine::Device {

namespace {

class InWindow : public GlContext {
public:
    explicit InWindow(Window& window) : _window(window) {}

    void Enter() override { _window.MakeCurrent(); }
    void Leave() override { _window.ReleaseContext(); }
    bool WindowSize(int& width, int& height) override
    {
        _window.DrawableSize(width, height);
        // An area empty either way, as 0 by 600, counts as no size.
        return width > 0 && height > 0;
    }
    void Show() override { _window.SwapBuffers(); }

private:
    Window& _window;
};

}

std::unique_ptr<GlContext> WindowContext(Window& window) { return std::make_unique<InWindow>(window); }

}
