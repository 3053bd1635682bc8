#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string_view>
#include <vector>

/// The Escape key closes one thing a press: of what is open, the newest of the highest order. What nothing takes opens the
/// system menu.
namespace Zelk::UI::ZelkW5Esc {

constexpr int32_t Window = 100, Popup = 200, Modal = 300;    // higher ones first

/// Who registers: an object of the engine, which counts as closed once it is gone, or anything else that has an address.
class Owner {
public:
    Owner() = default;
    Owner(std::nullptr_t) {}
    Owner(const void* thing) : _id(thing) {}
    Owner(const Engine::Object* object) : _id(object), _object(const_cast<Engine::Object*>(object)), _engine(true) {}
    template <typename T>
    Owner(const Ref<T>& object) : Owner(static_cast<const Engine::Object*>(object.Get()))
    {}

    Engine::Object* Object() const { return _object.Get(); }    // null for anything else
    bool Gone() const { return _engine && !_object; }
    explicit operator bool() const { return _id && !Gone(); }
    bool operator==(const Owner& other) const { return _id == other._id && Gone() == other.Gone(); }

private:
    const void* _id = nullptr;
    Ref<Engine::Object> _object;
    bool _engine = false;
};

struct Layer {
    Owner owner;
    int32_t order = Window;
    std::function<bool()> open, close;    // close: whether it closed something
    std::function<double()> at;           // when it opened; else the router looks itself
    bool tracked = false, trackedOpen = false;
    double trackedAt = -1;
    int64_t trackedFrame = -10;
    bool seenOpen = false;
    double stampAt = -1;

    bool IsOpen() const;
    double OpenedAt() const;
};

// Layers. Registering again only brings the functions up to date.
void Register(const Owner& owner, int32_t order, std::function<bool()> open, std::function<bool()> close,
              std::function<double()> openedAt = {});
void Unregister(const Owner& owner);
Layer* Find(const Owner& owner, int32_t order);

// For windows that watch the key themselves: Track says each frame whether they are open, Take whether a press was theirs.
void Track(const Owner& owner, bool open, int32_t order = Window);
bool Take(const Owner& owner);

// The key. A frame has one press at most, whoever comes first; the others get its result.
bool Press();
bool PressForTest();    // once more in the same frame
const Owner& LastWinner();
extern const char Swallowed[], Typed[];    // winners that are no windows: SwallowAll, and typing in the chat

// What comes before all layers. Who sets SwallowAll asks the one before, too.
inline std::function<bool()> SwallowAll, Typing;
inline std::function<void()> CancelTyping;

int32_t CloseWindows(int32_t order = Window);    // all that close by a function of their own, the newest first; how many
int32_t OpenCount();                             // of windows, menus and questions alike
inline bool AnyOpen() { return OpenCount() > 0; }
bool OverlayOpen();    // a question or a menu, or one that Enter has just answered

// Steps of a press.
void Tick();
bool Top(int32_t order);
bool Route();
const std::vector<Layer>& Layers();

}
