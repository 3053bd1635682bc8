#pragma once

#include "Engine/Core/Component.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

#include <functional>
#include <memory>
#include <typeinfo>
#include <vector>

namespace Zelk::UI {

/// A window that draws what a legacy window knows. The host builds it, ticks it and lets it go.
class ZelkW5HostedWin {
public:
    virtual ~ZelkW5HostedWin() = default;
    virtual void Tick() {}                             // every frame, unless it rests
    virtual Ref<Box> HitRect() const { return {}; }    // while it is open and keeps clicks from the world

    bool Dressed() const { return _dressing.Done(); }    // in the skin

protected:
    void WhenDressed(std::function<void()> step) { _dressing.Add(std::move(step)); }    // once the skin has come

private:
    friend class ZelkW5Windows;
    ZelkW5SkinSteps _dressing;
};

/// The host of the windows that took the place of the legacy ones: a common scaled root, a common tooltip. It stands as soon
/// as the legacy interface does, and again after a scene change.
class ZelkW5Windows : public Engine::Component {
public:
    /// In this order they are built and ticked.
    enum class Place { Bag, Character, Inspect, Skill, Quest, Map, Shop, Trade, Market, ServerPanels, Carry, CursorIcon };

    template <typename T>
    T* Find() const    // null while it is not built
    {
        return static_cast<T*>(FindWindow(typeid(T)));
    }

    static inline Ref<ZelkW5Windows> Instance;
    static Ref<ZelkW5Windows> Build(const Ref<ZelkGameUi>& ui);    // unset when the theme lacks its pictures

    Ref<ZelkGameUi> Ui;
    Ref<Box> Root;
    Ref<Box> Scaled;    // where windows stand: 1920 wide, as high as the theme says
    Ref<ZelkW5Tooltip> Tip;

    static void HideLegacy(const Ref<Node>& w);    // it goes on running unseen
    std::vector<Ref<Box>> HitPanels() const;       // what keeps clicks from the world, in a fixed order
    static void RestyleItemTip(const Ref<Node>& legacyRoot);

    void LateUpdate() override;
    void Destroyed() override;

    void Take(ZelkW5Windows::Place place, const std::type_info& type, std::unique_ptr<ZelkW5HostedWin> window);

private:
    struct Window {
        ZelkW5Windows::Place Place;
        const std::type_info* Type;
        std::unique_ptr<ZelkW5HostedWin> Itself;
    };
    class Ticker;

    ZelkW5HostedWin* FindWindow(const std::type_info& type) const;
    ZelkW5HostedWin* At(ZelkW5Windows::Place place) const;

    std::vector<Window> _windows;
};

/// Registers a window that this host builds: `const UiPart bagPart = OnWindows<ZelkW5BagWin>(ZelkW5Windows::Place::Bag);`
/// `T::Build(host)` returns it, or null when there is nothing for it to draw.
template <typename T>
UiPart OnWindows(ZelkW5Windows::Place place)
{
    return UiPart({.Ground = UiPart::Ground::Windows, .Place = int32_t(place), .Type = &typeid(T), .Build = [place](ZelkGameUi&) {
                       ZelkW5Windows& host = *ZelkW5Windows::Instance;
                       host.Take(place, typeid(T), T::Build(host));
                   }});
}

}
