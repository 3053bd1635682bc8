#pragma once

#include "Engine/Core/Component.h"
#include "Features/Items/ZelkFaBaoGuide.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkW5CimeliaUi;
class ZelkW5HebiUi;

/// Tells the guides to treasures what the player sees, and shows their tips: those of the furnace in the shared balloon, those
/// of the character window's slots in the other one. It lasts as long as the program.
class ZelkW5FaBaoGuide : public Engine::Component {
public:
    using Tip = Items::ZelkFaBaoTip;

    static inline Ref<ZelkW5FaBaoGuide> Instance;
    static inline std::string Last;                     // the last balloon, for the log of a test
    static inline bool ShowAddressWhenClosed = true;    // where the slot would be
    // For tests.
    static inline Items::ZelkFaBaoGuide* ModelOverride = nullptr;
    static inline std::function<bool()> CharacterOpenOverride;
    static inline bool PlainForTest = false;    // no particles and no picture of a click

    static void Boot();
    static Items::ZelkFaBaoGuide* Model();    // null without an inventory
    static Ref<Box> TargetOf(Tip tip, const Ref<ZelkW5CimeliaUi>& window, const Ref<ZelkW5HebiUi>& panel);
    static int32_t EffectOf(Tip tip) { return Items::ZelkFaBaoGuide::EffectId(tip); }
    static std::string TextOf(Tip tip);
    static bool IsWindowTip(int32_t data) { return data >= int32_t(Tip::Main) && data <= int32_t(Tip::WakePutBack); }
    static bool AddressVisible(bool charOpen) { return charOpen || ShowAddressWhenClosed; }
    static bool CharacterOpen();

    bool TipShown() const;
    bool AddressShown() const;

    void Tick();
    void SyncWindowTip(Items::ZelkFaBaoGuide& model);
    void SyncAddressTip(Items::ZelkFaBaoGuide& model, bool charOpen);
    void Update() override;

private:
    /// What a balloon showed in the last frame.
    struct Showing {
        Tip What = Tip::None;
        Ref<Box> Target = {};
        bool InPlace = false;    // without a target
    };

    void NoticeLost(Items::ZelkFaBaoGuide& model);
    static void WatchFurnace(Items::ZelkFaBaoGuide& model);

    Showing _tip, _address;
    int32_t _seenShows = -1, _seenAddressShows = -1;
    std::optional<int32_t> _otherForeign;
    bool _charWasOpen = false;
};

}
