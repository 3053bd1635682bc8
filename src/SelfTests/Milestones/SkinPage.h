#pragma once

#include "SelfTests/Items/TezgahStep.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::SelfTests {

/// A page of the run through the skinned windows. Each is opened with something to show; it wears the kit, stands where it
/// belongs, and can be read.
///
///     const TezgahStep::Entry<Bag> entry(SkinPage::First + 1, "canta");    // ./play -zelkU1KitShots -zelkU1Pencere canta
class SkinPage : public TezgahStep {
public:
    static constexpr int32_t First = 200, Last = 299;    // their orders

protected:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Box = Engine::Ui::Box;
    using Vec2 = Engine::Vec2;

    struct Look {
        Ref<Box> Window = {};
        bool IsDressed = false;
        Vec2 Size = {};    // in its own units; none: any
        bool IsCentred = true;
        Ref<Engine::Component> Legacy = {};    // whose place it took: unseen, and clicks pass through it
    };
    static constexpr Vec2 Medium{900, 730}, Large{1280, 800};    // of windows
    static constexpr float Narrow = 480;
    void CheckLook(const std::string& what, const Look& look);
    static constexpr float OnBadges = 12;    // smaller letters than anywhere else
    /// Most of it is in the kit's letters, and all readable: none is smaller than that in units of the layout.
    void CheckReading(const std::string& what, const Ref<Box>& panel, float least = 13);
    void CheckBeside(const std::string& what, const Ref<Box>& a, const Ref<Box>& b);
    void CheckInside(const std::string& what, const Ref<Box>& window,
                     std::initializer_list<std::pair<const char*, Ref<Box>>> parts);
    bool IsCentred(const Ref<Box>& box) const;

    static Routine Settle() { co_await Engine::Seconds(1); }    // a window opens, and is dressed
    void CloseOthers() const;
    void FillBag(int32_t count) const;

    // ---- What all windows have, however each of them calls it
    template <typename T>
    static T* Hosted()    // null while it isn't built
    {
        return UI::ZelkW5Windows::Instance ? UI::ZelkW5Windows::Instance->Find<T>() : nullptr;
    }
    template <typename T>
    Routine Appear(Ref<T>& window, const char* name)    // kit windows look for the interface in their own time
    {
        co_await WaitFor([] { return bool(T::Instance); }, 4, name);
        window = T::Instance;
    }
    static bool IsOpen(const auto& window)
    {
        if constexpr (requires { window.Open(); })
            return window.Open();
        else if constexpr (requires { window.Shown(); })
            return window.Shown();
        else
            return window.IsOpen();
    }
    static bool IsDressed(const auto& window)
    {
        if constexpr (requires { window.Dressed(); })
            return window.Dressed();
        else
            return UI::IsDressed(window);
    }
    static Ref<Box> RectOf(const auto& window)
    {
        if constexpr (requires { window.WindowRect(); })
            return window.WindowRect();
        else if constexpr (requires { window.WindowRect; })
            return window.WindowRect;
        else
            return window.Rect();
    }
};

}
