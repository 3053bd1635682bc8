#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Screen.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The window's size and mode on a desktop: the rules, and what applies them at the start and follows the display.
namespace Zelk::Settings::ZelkScreenStartup {

using Engine::Screen::Mode;
using Stored = std::optional<std::string_view>;    // a value as the settings file has it

struct Shape {
    int32_t Width = 0, Height = 0;
    ZelkScreenStartup::Mode Mode = Mode::Windowed;
    bool operator==(const Shape&) const = default;
};

// The rules.
constexpr int32_t LeastWidth = 800, LeastHeight = 600;
bool HasChoice(Stored windowed, Stored width, Stored height);          // the player chose something
bool IsDesktopChoice(Stored windowed, Stored width, Stored height);    // the desktop's resolution
bool StoreAsDesktop(Stored windowed, Stored width, Stored height, int32_t nativeWidth, int32_t nativeHeight);
int32_t Num(Stored raw, int32_t otherwise);
Shape Resolve(bool windowed, int32_t width, int32_t height, int32_t nativeWidth, int32_t nativeHeight);
Engine::Screen::Resolution NativeSize();    // of the display that the window is on
inline bool UserApplied = false;            // by the settings window: the start no longer insists

// What the start makes of them.
struct Decision {
    bool Apply = false;    // else the window stays as it was opened
    Shape Window;
    std::string Reason;

    std::string ToString() const;
};
Decision Decide(const std::vector<std::string>& arguments, Stored windowed, Stored width, Stored height, int32_t nativeWidth,
                int32_t nativeHeight);
Decision OnDisplayChanged(Mode current, Stored windowed, Stored width, Stored height, int32_t nativeWidth, int32_t nativeHeight);

enum class RetryStep { Done, Retry, GiveUp };
constexpr int MaxRetries = 2;
bool Matches(const Decision& decision, const Shape& now);
RetryStep Check(const Decision& decision, const Shape& start, const Shape& now, int retriesDone, bool userApplied);

void OnStart();
inline std::string LastNote;    // of the last decision

/// Applies the decision in its first frame, looks twice whether the system took it, then watches the display.
class Runner : public Engine::Component {
public:
    bool Log = false;     // tells how the window stands after three seconds
    bool Skip = false;    // leaves the screen alone

    void Update() override;

    static Shape State();    // of the screen now
    void Set(const Shape& shape);
    std::string Snapshot() const;    // the screen and its display, for the log
    void CheckResult();

private:
    struct Display {
        int Width = 0, Height = 0;
        std::string Name;
        bool operator==(const Display&) const = default;
    };
    static Display Disp();

    void Begin();
    void Report();
    void Watch();

    bool _started = false, _checking = false, _changeLogged = false, _reported = false;
    double _time = 0, _sinceWatch = 0;    // unscaled seconds
    Display _display;
    Decision _decision;
    Shape _start;
    int _retries = 0, _checksDone = 0;
    int64_t _setFrame = 0;    // when the screen was last set
    double _setTime = 0;
};

}
