#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Zelk::UI {

/// A part of the interface: a window, or whatever else is built for a player. One line beside its own source is all that has it
/// built. It says on what the part stands, and so to which generation it belongs:
///
///     const UiPart notePart = OnOwnRoot<ZelkW5NoteUi>("W5Not");                     // a ZelkW5Feature
///     const UiPart tipsPart = OnHud<ZelkW5CountdownTips>(…);                        // docks to a piece of the HUD: HudPart.h
///     const UiPart gatesPart = OnRadar<ZelkW5RadarGates>();                         // marks on its map: ZelkW5RadarLayer.h
///     const UiPart bagPart = OnWindows<ZelkW5BagWin>(ZelkW5Windows::Place::Bag);    // draws one of the main legacy windows
///     const UiPart shopPart = OnCanvas<ZelkShopUi>(90, …);                          // is a legacy window itself
///
/// Most are built as soon as the legacy interface and their ground stand, and again for the next ones; after three failures
/// nobody tries again. Only legacy windows, and those of `OnWindows` and `WithHud`, are built by their ground, once.
class UiPart {
public:
    using Builder = std::function<void(ZelkGameUi& ui)>;

    enum class Ground { Canvas, Windows, Hud, Whatever };    // the last one doesn't build its parts

    struct Spec {
        UiPart::Ground Ground = Ground::Whatever;
        int32_t Place = 0;        // among the parts of its ground; equal ones stand in the order of their names
        std::string_view Name;    // the type's, when it has none
        const std::type_info* Type = nullptr;
        UiPart::Builder Build;

        // What has a ground that doesn't build it.
        bool InBothLooks = false;    // also while the player has the legacy look
        bool (*Ready)(const ZelkGameUi& ui) = nullptr;
        bool (*Stands)() = nullptr;
        Ref<Engine::Component> (*LetGo)() = nullptr;       // forgets what stands, and returns it
        std::vector<Ref<Box>> (*HitPanels)() = nullptr;    // of what stands
    };

    explicit UiPart(Spec spec);
    ~UiPart();
    UiPart(const UiPart&) = delete;
    UiPart& operator=(const UiPart&) = delete;

    const Spec Row;
    bool Build(ZelkGameUi& ui) const;    // whether it stands now

    static const std::vector<const UiPart*>& All();    // in their order
    static std::vector<const UiPart*> On(UiPart::Ground ground);
    static const UiPart* Of(const std::type_info& type);
};

constexpr bool InBothLooks = true;

/// A window of the legacy generation, which puts itself into its field of the ZelkGameUi. The places are the order in which these
/// windows lie over each other, and later ones may need earlier ones.
template <typename Part>
UiPart OnCanvas(int32_t place, UiPart::Builder build)
{
    return UiPart({.Ground = UiPart::Ground::Canvas, .Place = place, .Type = &typeid(Part), .Build = std::move(build)});
}

/// For the grounds that have no word of their own: `build` is called until `Part::Instance` stands. As long as something is
/// missing that the part needs, it does nothing.
template <typename Part>
UiPart OnInterface(UiPart::Builder build, bool inBothLooks = false)
{
    return UiPart({.Type = &typeid(Part),
                   .Build = std::move(build),
                   .InBothLooks = inBothLooks,
                   .Stands = [] { return bool(Part::Instance); },
                   .LetGo = []() -> Ref<Engine::Component> { return std::exchange(Part::Instance, {}); }});
}

/// The legacy interface, once it is whole: with its client and its canvas.
Ref<ZelkGameUi> WholeUi();

}
