#pragma once

#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::SelfTests {

/// The chat box in the lower left corner, and the windows that open around it: they stay on the screen, those that keep clear of
/// the chat box do so also when it grows, and both fit screens of other sizes.
class ZelkW5SolSohbetTest final : public Scenario {
public:
    using Box = UI::Box;
    template <typename T>
    using Ref = Engine::Ref<T>;

    struct Win {
        const char* Name;
        std::function<void()> Open;
        std::function<Ref<Box>()> Rect;
        std::function<void()> Close;
        bool KeepsClear = false;    // of the chat box; others stand in the middle, and over it on a small screen
    };

private:
    Routine Steps() override;

    // ---- Each window once: ZelkW5SolSohbetTest.Windows.cpp
    std::vector<Win> Windows() const;
    Routine Measure(Win window);
    void CheckBesideChat(const Win& window, const Ref<Box>& rect);

    // ---- What changes while a window is open: ZelkW5SolSohbetTest.cpp
    Routine ChatResize();
    Routine Records();
    Routine BigWindow();
    Routine QuestStable();
    Routine Resolution();
    void SetScreen(int w, int h);
    Routine ShotOfScreen(std::string name);    // at its present size
    Routine ChatTo(float height);
    void CheckShown(const Ref<Box>& window, const std::string& when);
    void CheckClear(const Ref<Box>& window, const std::string& when);
    Ref<Box> TestWindow(const char* name, const Ref<Box>& parent, Engine::Vec2 size) const;

    static constexpr float Readable = 9.95f;
    static constexpr float AtFloor = 10.6f;    // letters of a window that may shrink no further; small screens enlarge them
    static Ref<Box> Chat();
    static Ref<Box> Forge();
    static float BodyPx(const Ref<Box>& window);    // the smallest letters of its running text, on the screen
    std::string Place(const Ref<Box>& rect) const;

    std::vector<std::string> _table;
};

}
