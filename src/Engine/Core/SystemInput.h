#pragma once

#include <cstdint>
#include <string>

struct SDL_Window;

namespace Zelk::Engine {

/// Has the window system send input to a window, as if a person made it. What is sent has arrived when the call returns, and is
/// seen from the next frame on. Each call is false when the system refused it.
class SystemInput {
public:
    explicit SystemInput(SDL_Window* window);

    bool Exists() const;    // only X11 lets a program do that. Without it nothing else may be called
    void Focus();
    bool HasFocus() const;

    bool Key(uint32_t keySymbol, bool down);
    bool Button(unsigned number, bool down);    // 1 left, 3 right, 4 and 5 a notch of the wheel up and down
    bool MoveTo(float x, float y);              // shares of the window, from its upper left corner
    bool MoveBy(int dx, int dy);
    bool Type(const std::string& text);    // as text, whatever the keyboard has

private:
    bool Delivered(int sent);

    SDL_Window* _window;
    void* _display = nullptr;
    unsigned long _id = 0;
};

}
