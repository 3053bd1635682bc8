#include "Engine/Core/Input.h"

#include "Engine/Core/Time.h"
#include "Engine/Core/Window.h"

#include <bitset>

namespace Zelk::Engine::Input {

namespace {

constexpr int Buttons = 3;

template <size_t Count>
struct Switches {
    std::bitset<Count> Held, Down, Up;

    void Put(size_t which, bool down)
    {
        if (down && !Held[which])
            Down.set(which);
        if (!down && Held[which])
            Up.set(which);
        Held[which] = down;
    }
};

/// The one that went down last. It stays the pointer after it has left.
struct PointingFinger {
    int Number = 0;
    Vec2 At;
    double DownAt = 0;
    bool Held = false, Down = false, Up = false, Cancelled = false;
};

struct State {
    Switches<int(Key::Last) + 1> Keys;
    Switches<Buttons> Mouse;
    std::bitset<Buttons> Cancelled;
    std::array<double, Buttons> DownAt{};
    std::optional<PointingFinger> Finger;    // none while the mouse points
    Vec2 At, Moved;
    float Wheel = 0;
    std::vector<Touch> Touches;
    std::vector<Stroke> Strokes;
    std::string Composition;
} now;

bool takesText = false;

struct Change {
    std::function<void()> Make;
    bool (*Waits)() = nullptr;    // while it would hide what the frame shows already
};
std::vector<Change> put;    // since the last frame

struct PutTouchEvent {
    int Finger;
    TouchPhase Phase;
    Vec2 Position;
    double At;
};
std::vector<PutTouchEvent> putTouches;

bool Over(TouchPhase phase) { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }

/// A finger has one phase a frame: what would hide the last one waits for the next frame, with all that follows it.
void AdvanceTouches()
{
    std::erase_if(now.Touches, [](const Touch& touch) { return Over(touch.Phase); });
    for (Touch& touch : now.Touches) {
        touch.Phase = TouchPhase::Stationary;
        touch.Delta = {};
    }
    std::vector<PutTouchEvent> waiting;
    for (const PutTouchEvent& event : std::exchange(putTouches, {})) {
        const auto same = [&](const auto& each) { return each.Finger == event.Finger; };
        const auto touch = std::find_if(now.Touches.begin(), now.Touches.end(), same);
        if (std::any_of(waiting.begin(), waiting.end(), same))
            waiting.push_back(event);
        else if (touch == now.Touches.end()) {
            if (event.Phase == TouchPhase::Began)
                now.Touches.push_back({event.Finger, event.Phase, event.Position, {}, event.At});
        } else if (Over(touch->Phase) || touch->Phase == TouchPhase::Began)    // it begins where it went down
            waiting.push_back(event);
        else {
            touch->Delta += event.Position - touch->Position;
            touch->Position = event.Position;
            touch->Phase = event.Phase;
            touch->At = event.At;
        }
    }
    putTouches = std::move(waiting);
}

void AdvancePointingFinger()
{
    if (now.Finger)
        now.Finger->Down = now.Finger->Up = now.Finger->Cancelled = false;
    if (now.Mouse.Held.any() || now.Mouse.Up.any())    // a click of the mouse is seen to its end
        return;
    for (const Touch& touch : now.Touches) {
        if (touch.Phase == TouchPhase::Began) {
            now.Finger = {.Number = touch.Finger, .At = touch.Position, .DownAt = touch.At, .Held = true, .Down = true};
        } else if (now.Finger && now.Finger->Held && now.Finger->Number == touch.Finger) {
            now.Finger->At = touch.Position;
            now.Finger->Up = Over(touch.Phase);
            now.Finger->Cancelled = touch.Phase == TouchPhase::Cancelled;
            now.Finger->Held = !now.Finger->Up;
        }
    }
}

void Put(std::function<void()> make, bool (*waits)() = nullptr) { put.push_back({std::move(make), waits}); }
bool IsModifier(Key key) { return key >= Key::RightShift && key <= Key::AltGr; }

/// Those who see a key ask which modifiers are held, so a chord ends after its key was seen.
bool ShowsChord()
{
    return std::ranges::any_of(now.Strokes, [](const Stroke& s) { return s.Key != Key::None && !IsModifier(s.Key); });
}
/// Enter opens a text field or leaves one: what is typed after it is meant for whoever has the focus then.
bool ShowsReturn() { return now.Keys.Down[size_t(Key::Return)] || now.Keys.Down[size_t(Key::PadEnter)]; }
/// A press, a release and a turn of the wheel happen where the pointer was, not where it went later in a long frame.
bool ShowsButton() { return now.Mouse.Down.any() || now.Mouse.Up.any(); }
/// What was typed belongs to the field that had the focus before the press.
bool ShowsButtonOrText()
{
    return ShowsButton() || (takesText && std::ranges::any_of(now.Strokes, [](const Stroke& s) { return !s.Text.empty(); }));
}
bool ShowsButtonOrWheel() { return ShowsButton() || now.Wheel != 0; }

/// What has to wait does so with all that follows it.
void AdvanceChanges()
{
    auto next = put.begin();
    for (; next != put.end() && !(next->Waits && next->Waits()); ++next)
        next->Make();
    put.erase(put.begin(), next);
}

size_t Index(Key key) { return size_t(key) <= size_t(Key::Last) ? size_t(key) : 0; }
bool Known(int button) { return button >= 0 && button < Buttons; }

}

bool KeyDown(Key key) { return now.Keys.Down[Index(key)]; }
bool KeyHeld(Key key) { return now.Keys.Held[Index(key)]; }
bool KeyUp(Key key) { return now.Keys.Up[Index(key)]; }
bool AnyKeyDown() { return now.Keys.Down.any() || now.Mouse.Down.any(); }
bool AnyKeyHeld() { return now.Keys.Held.any() || now.Mouse.Held.any(); }

std::vector<Key> KeysDown()
{
    std::vector<Key> keys;
    for (size_t i = 0; i < now.Keys.Down.size(); i++)
        if (now.Keys.Down[i])
            keys.push_back(Key(i));
    return keys;
}

bool FingerPoints() { return now.Finger.has_value(); }
bool FingerHasLeft() { return now.Finger && !now.Finger->Held; }
Vec2 Mouse() { return now.Finger ? now.Finger->At : now.At; }
Vec2 MouseDelta() { return now.Moved; }
float Wheel() { return now.Wheel; }
bool MouseDown(int button) { return now.Finger ? button == 0 && now.Finger->Down : Known(button) && now.Mouse.Down[button]; }
bool MouseHeld(int button) { return now.Finger ? button == 0 && now.Finger->Held : Known(button) && now.Mouse.Held[button]; }
bool MouseUp(int button) { return now.Finger ? button == 0 && now.Finger->Up : Known(button) && now.Mouse.Up[button]; }
bool MouseCancelled(int button)
{
    return now.Finger ? button == 0 && now.Finger->Cancelled : Known(button) && now.Cancelled[button];
}
double MouseDownAt(int button) { return now.Finger ? now.Finger->DownAt : Known(button) ? now.DownAt[button] : 0; }

const std::vector<Touch>& Touches() { return now.Touches; }

const std::vector<Stroke>& Strokes() { return now.Strokes; }
const std::string& Composition() { return now.Composition; }

std::string Typed()
{
    std::string text;
    for (const Stroke& stroke : now.Strokes)
        text += stroke.Text;
    return text;
}

bool TouchSupported() { return Window::Current() && Window::Current()->TouchSupported(); }

void StartTextInput(const Rect& at)
{
    takesText = true;
    if (Window* window = Window::Current())
        window->StartTextInput(at);
}

void StopTextInput()
{
    takesText = false;
    if (Window* window = Window::Current())
        window->StopTextInput();
}

bool TakesText() { return takesText; }

void PutKey(Key key, bool down)
{
    if (Index(key) == 0)
        return;
    Put(
        [key, down] {
            now.Keys.Put(Index(key), down);
            if (down)
                now.Strokes.push_back({key, {}});
        },
        down              ? ShowsReturn
        : IsModifier(key) ? ShowsChord
                          : nullptr);
}

void PutMouse(const Vec2& position)
{
    Put(
        [position] {
            if (position != now.At)
                now.Finger.reset();
            if (position != Outside && now.At != Outside)
                now.Moved += position - now.At;
            now.At = position;
        },
        ShowsButtonOrWheel);
}

void PutButton(int button, bool down, float secondsAgo)
{
    if (Known(button))
        Put(
            [button, down, at = Time::Real() - secondsAgo] {
                now.Finger.reset();
                now.Mouse.Put(button, down);
                if (down)
                    now.DownAt[button] = at;
            },
            down ? ShowsButtonOrText : nullptr);
}

void PutWheel(float notches)
{
    // A hand that rolls isn't still: if each of its movements waited for a frame of its own, so would all that comes later.
    for (auto change = put.rbegin(); change != put.rend() && change->Waits == &ShowsButtonOrWheel; ++change)
        change->Waits = &ShowsButton;
    Put([notches] { now.Wheel += notches; }, ShowsButton);
}

void PutTouch(int finger, TouchPhase phase, const Vec2& position, float secondsAgo)
{
    putTouches.push_back({finger, phase, position, Time::Real() - secondsAgo});
}

void PutText(std::string text)
{
    Put([text = std::move(text)] { now.Strokes.push_back({Key::None, text}); }, ShowsReturn);
}

void PutComposition(std::string text)
{
    Put([text = std::move(text)] { now.Composition = text; });
}

void Clear()
{
    Put([] {
        for (size_t i = 0; i < now.Keys.Held.size(); i++)
            now.Keys.Put(i, false);
        now.Cancelled |= now.Mouse.Held;
        for (int i = 0; i < Buttons; i++)
            now.Mouse.Put(i, false);
        now.Composition.clear();
    });
    for (const Touch& touch : now.Touches)
        PutTouch(touch.Finger, TouchPhase::Cancelled, touch.Position);
}

void Advance()
{
    for (auto* pass : {&now.Keys.Down, &now.Keys.Up})
        pass->reset();
    for (auto* pass : {&now.Mouse.Down, &now.Mouse.Up})
        pass->reset();
    now.Cancelled.reset();
    now.Moved = {};
    now.Wheel = 0;
    now.Strokes.clear();
    AdvanceChanges();
    AdvanceTouches();
    AdvancePointingFinger();
}

void Reset()
{
    takesText = false;
    now = {};
    put.clear();
    putTouches.clear();
}

}
