#pragma once

#include <array>
#include <cstdint>
#include <limits>

namespace Zelk::Items {

/// What a balloon of the guides to treasures points at. The value is the balloon's number too.
enum class ZelkFaBaoTip : int32_t {
    None = 0,
    Main = 221,
    Second = 222,
    Begin = 224,
    GetBack = 225,
    Close = 226,
    WakePutBack = 227,
    Address1 = 233,
    Address2 = 234
};

/// The steps of the three guides to treasures: awakening one, refining it and wearing it. The server starts each; then they go on
/// by what the player does and sees. ZelkW5FaBaoGuide shows their tips.
class ZelkFaBaoGuide {
public:
    static constexpr int32_t KindWakeUp = 1, KindUpdate = 2, KindAddress = 3;
    static constexpr int32_t HatchSlots = 6;
    static constexpr float UpdateTipSeconds = 4;

    int32_t WakeUpStep = 0, UpdateStep = 0;    // 0: that guide doesn't run
    uint32_t FaBaoId = 0, WakeUpedId = 0;      // the kinds of item that they are about
    int32_t WakeUpNum = 0;                     // treasures laid into the furnace
    ZelkFaBaoTip Tip = ZelkFaBaoTip::None, AddressTip = ZelkFaBaoTip::None;
    int32_t Shows = 0, AddressShows = 0;    // how often each was asked for
    double StartTipTime = -std::numeric_limits<float>::infinity();

    static uint32_t TextId(ZelkFaBaoTip tip);
    static int32_t EffectId(ZelkFaBaoTip tip);           // 0: none
    static const char* ControlName(ZelkFaBaoTip tip);    // null: none
    static const char* Name(ZelkFaBaoTip tip);

    void Start(int32_t kind, uint32_t value);
    void Show(ZelkFaBaoTip tip);
    void LeaveWorld();
    void ResetAll();

    // What the player sees; but for the first, every frame.
    bool BagTip(int32_t kind, bool found, double now);    // the guide's item was looked for in the bag
    void BagDrawn(double now);
    void HatchSlotDrawn(int32_t slot, bool awakened);
    void HatchDrawn();
    void MainDrawn();
    void ComposeDrawn(bool main, bool side, bool otherTipShown);
    void CharDrawn(bool slot1Item, bool slot2Item);

    // What he does.
    void HatchPlaced();
    void HatchPutBackClicked() { Clear(ZelkFaBaoTip::WakePutBack); }
    void ComposeOkPassed() { Clear(ZelkFaBaoTip::Begin); }
    void ComposePutBackClicked() { Clear(ZelkFaBaoTip::GetBack); }
    void CloseClicked() { TipClosed(); }
    void TipClosed() { Tip = ZelkFaBaoTip::None; }
    void AddressClosed() { AddressTip = ZelkFaBaoTip::None; }

private:
    void Clear(ZelkFaBaoTip tip);

    std::array<int32_t, HatchSlots> _seenAwake = {};    // frames
};

}
