/*
 * Opens a GL context that has no window or surface, so drawing has to go to framebuffer objects.
 * Enter connects to EGL, picks desktop GL or ES, and makes the context current on the calling
 * thread; Leave undoes this in reverse and belongs on the same thread.
 */
#include "Engine/Render/Device/GraphicsDevice.h"

#include "Base/Errors.h"
#include "Engine/Core/Application.h"

#include <epoxy/egl.h>

namespace Zelk::Engine::Device {

namespace {

/// GL without any display, through EGL.
class EglContext : public GlContext {
public:
    void Enter() override
    {
        _display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (!_display || !eglInitialize(_display, nullptr, nullptr))
            throw Base::NotSupported("no graphics device without a display");
        const bool es = Application::Environment("ZELK_GL") == "es";    // what phones have; the desktop's own GL otherwise
        // Attribute lists are pairs of name and value, ended by EGL_NONE.
        const EGLint desktop[] = {
            EGL_CONTEXT_MAJOR_VERSION,           3,       EGL_CONTEXT_MINOR_VERSION, 3, EGL_CONTEXT_OPENGL_PROFILE_MASK,
            EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
        const EGLint phone[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
        // The bound API decides which kind of context eglCreateContext makes, so this must come
        // first.
        eglBindAPI(es ? EGL_OPENGL_ES_API : EGL_OPENGL_API);
        _context = eglCreateContext(_display, nullptr, EGL_NO_CONTEXT, es ? phone : desktop);
        if (!_context || !eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, _context))
            throw Base::NotSupported("the graphics device lacks OpenGL 3.3 or ES 3.0");
    }

    void Leave() override
    {
        // A context that is still current would only be marked for destruction, so it is released
        // first.
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(_display, _context);
        eglTerminate(_display);
    }

private:
    EGLDisplay _display = EGL_NO_DISPLAY;
    ::EGLContext _context = EGL_NO_CONTEXT;
};

}

std::unique_ptr<GlContext> OffScreenContext() { return std::make_unique<EglContext>(); }

}
