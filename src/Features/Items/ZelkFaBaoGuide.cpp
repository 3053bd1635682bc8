/*
 * Leads the player through two chains of steps and a separate address tip, as a state machine that
 * holds what to show but draws nothing itself. Start arms a chain, and the calls about drawn
 * panels and placed items move it on, each acting only in the step it belongs to. Both chains
 * write the one Tip, so a later Show replaces an earlier tip.
 */
#include "Features/Items/ZelkFaBaoGuide.h"

namespace Zelk::Items {

using enum ZelkFaBaoTip;

namespace {

constexpr int32_t SquareFx = 80304, RectFx = 80308;

constexpr struct TipRow {
    ZelkFaBaoTip Tip;
    const char *Name, *Control;
    uint32_t Text;
    int32_t Effect;
} Tips[] = {
    {None, "None", nullptr, 0, 0},
    {Main, "Main", "ICON_MAIN", 1203, SquareFx},
    {Second, "Second", "ICON_ASS", 1204, SquareFx},
    {Begin, "Begin", "Bn_OK", 1206, RectFx},
    {GetBack, "GetBack", "BN_PUTBACK", 1207, RectFx},
    {Close, "Close", "BN_CLOSE", 1208, 0},
    {WakePutBack, "WakePutBack", "BN_PUTBACK", 1209, RectFx},
    {Address1, "Address1", "PIC_Pet1", 78045, SquareFx},
    {Address2, "Address2", "Pic_Pet2", 78046, SquareFx},
};

const TipRow& TipRowOf(ZelkFaBaoTip tip)
{
    const auto* row = std::ranges::find(Tips, tip, &TipRow::Tip);
    // A tip without a row reads as None, whose control name is null.
    return row == std::end(Tips) ? Tips[0] : *row;
}

// LayIn and InBag must both stay 1 and the off steps 0, as BagTip handles either chain with these
// bare numbers.
enum WakeUp : int32_t { WakeOff, LayIn, LaidIn, WaitForOne, OneAwake };
enum Update : int32_t { UpdateOff, InBag, LayMain, MainLaid, LaySide, Refine, TakeBack };

}

uint32_t ZelkFaBaoGuide::TextId(ZelkFaBaoTip tip) { return TipRowOf(tip).Text; }
int32_t ZelkFaBaoGuide::EffectId(ZelkFaBaoTip tip) { return TipRowOf(tip).Effect; }
const char* ZelkFaBaoGuide::ControlName(ZelkFaBaoTip tip) { return TipRowOf(tip).Control; }
const char* ZelkFaBaoGuide::Name(ZelkFaBaoTip tip) { return TipRowOf(tip).Name; }

void ZelkFaBaoGuide::Start(int32_t kind, uint32_t value)
{
    if (kind == KindWakeUp) {
        FaBaoId = value;
        WakeUpStep = LayIn;
        WakeUpNum = 0;    // another character of the same run counts from the beginning
        _seenAwake = {};
    } else if (kind == KindUpdate) {
        WakeUpedId = value;
        UpdateStep = InBag;
    } else if (kind == KindAddress && (value == 1 || value == 2)) {
        AddressTip = value == 1 ? Address1 : Address2;
        AddressShows++;
    }
}

void ZelkFaBaoGuide::Show(ZelkFaBaoTip tip)
{
    Tip = tip;
    Shows++;
}

void ZelkFaBaoGuide::Clear(ZelkFaBaoTip tip)
{
    // A caller may clear its own tip late without taking away a newer one.
    if (Tip == tip)
        Tip = None;
}

void ZelkFaBaoGuide::LeaveWorld()
{
    Tip = AddressTip = None;
    WakeUpStep = UpdateStep = 0;
    FaBaoId = WakeUpedId = 0;
}

void ZelkFaBaoGuide::ResetAll()
{
    // The two show counts outlive the reset.
    ZelkFaBaoGuide fresh;
    fresh.Shows = Shows;
    fresh.AddressShows = AddressShows;
    *this = fresh;
}

bool ZelkFaBaoGuide::BagTip(int32_t kind, bool found, double now)
{
    int32_t& step = kind == KindWakeUp ? WakeUpStep : UpdateStep;
    if ((kind != KindWakeUp && kind != KindUpdate) || step != 1)
        return false;
    if (!found)
        step = 0;    // without its item a guide has nothing to show
    else if (kind == KindUpdate)
        StartTipTime = now;
    return found;
}

void ZelkFaBaoGuide::BagDrawn(double now)
{
    // Each BagTip that finds the item in this step restarts the wait.
    if (UpdateStep == InBag && now - StartTipTime > UpdateTipSeconds)
        UpdateStep = LayMain;
}

void ZelkFaBaoGuide::HatchPlaced()
{
    constexpr int32_t wanted = 2;
    if (WakeUpStep == LayIn && WakeUpNum < wanted && ++WakeUpNum == wanted)
        WakeUpStep = LaidIn;
}

void ZelkFaBaoGuide::MainDrawn()
{
    if (WakeUpStep != LaidIn)
        return;
    WakeUpStep = WaitForOne;
    Show(Close);
}

void ZelkFaBaoGuide::HatchSlotDrawn(int32_t slot, bool awakened)
{
    // Draws are counted for each slot apart: two of slot 0 move the chain on, one of slot 0 and
    // one of slot 1 don't.
    if (awakened && slot >= 0 && slot < HatchSlots && WakeUpStep == WaitForOne && ++_seenAwake[size_t(slot)] == 2)
        WakeUpStep = OneAwake;
}

void ZelkFaBaoGuide::HatchDrawn()
{
    if (WakeUpStep != OneAwake)
        return;
    WakeUpStep = WakeOff;
    Show(WakePutBack);
}

// With the main item in and the side empty, one call runs from LayMain through MainLaid to LaySide
// and shows Second. If the side is already filled, the chain waits in MainLaid until it is empty.
void ZelkFaBaoGuide::ComposeDrawn(bool main, bool side, bool otherTipShown)
{
    if (UpdateStep == LayMain) {
        if (!main)
            return Show(Main);
        UpdateStep = MainLaid;
        Clear(Main);
    }
    if (UpdateStep == MainLaid && !side) {
        UpdateStep = LaySide;
        Show(Second);
    } else if (UpdateStep == LaySide && main && side) {
        UpdateStep = Refine;
        Show(Begin);
    } else if (UpdateStep == Refine && Tip == None && !otherTipShown) {
        // Begin has to be cleared first, so GetBack doesn't replace a tip that is still showing.
        UpdateStep = TakeBack;
        Show(GetBack);
    }
}

void ZelkFaBaoGuide::CharDrawn(bool slot1Item, bool slot2Item)
{
    if ((AddressTip == Address1 && slot1Item) || (AddressTip == Address2 && slot2Item))
        AddressTip = None;
}

}
