/*
 * Lays out a settings page of tick boxes and drop-down lists from constant tables, and turns a
 * box's tick into the number stored under its key and back. A box is known by its number, counted
 * from 1 in table order, which names its widgets and is what the lookups, the click handler and
 * the refresh callbacks work with. A click hands the flipped value to Pend, while the defaults go
 * straight into the pending map of TabPersonal.
 */
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "Base/Numbers.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

// On and Off mean the tick that is seen, not the number stored.
enum After { Untouched = -1, Off, On };    // what "default" does to a box

struct OptionBox {
    const char* key;
    uint32_t text;
    float x, y, labelX;
    // The stored number that shows as ticked, 0 or 1. Where it is 0 the tick is the reverse of the
    // setting: bRenderOtherPlayer is ticked while it holds 0.
    float onValue;
    After after = Untouched;
    const char* uiKey = nullptr;    // instead of the text
};

/// By their numbers, from 1.
constexpr OptionBox Boxes[] = {
    {"ui_RejectSwap", 5242, 167, 165, 12, 1},
    {"bRenderOtherPlayer", 12268, 167, 191, 12, 0},
    {"ui_RejectTroop", 15369, 332, 165, 194, 1},
    {"ui_HidePlayerName", 4901, 332, 191, 194, 1, Off},
    {"ui_RejectComrade", 15381, 493, 165, 358, 1},
    {"ui_HideOtherPlayerHP", 12270, 493, 191, 358, 0},
    {"ui_HideAttrHPData", 7259, 167, 280, 12, 0, On},
    {"ui_HideExpDetailData", 20324, 167, 304, 12, 1, On},
    {"ui_HideChaHeadInfo_Soliloquy", 6551, 167, 328, 12, 0, On},
    {"ui_HideAttrMPData", 20322, 332, 280, 194, 0, On},
    {"ui_HideMonsterName", 4902, 332, 304, 194, 0, On},
    {"ui_HideMonsterBlood", 1193, 332, 328, 194, 0, Off},
    {"ui_ShowPing", 35479, 493, 280, 358, 1, On},
    {"ui_HideAttrStrData", 20323, 493, 304, 358, 0, On},
    {"ui_HideNPCName", 2001, 493, 328, 358, 0},
    {"bShowFps", 35478, 167, 353, 12, 1, On},
    {"ui_HideMyBlood", 4180, 332, 353, 194, 0, Off},
    {"ui_IsAutoFollow", 81129, 493, 353, 358, 1, Off},
    {"ui_ShowEquip", 79655, 167, 378, 12, 0},
    {"ui_ShowJieFeng", 79656, 167, 403, 12, 0},
    {"ui_ShowQiangHua", 79657, 167, 428, 12, 0},
    {"ui_ShowMOney", 79658, 493, 378, 358, 0},
    {"ui_ShowPotion", 79659, 493, 403, 358, 0},
    {"ui_ShowOther", 79660, 493, 428, 358, 0},
    {"ui_HideSelfCorps", 12323, 167, 217, 12, 0},
    {"ui_W5WindowAnim", 0, 332, 217, 194, 1, Untouched, "W5.AYAR.PENCERE_ANIM"},
};
constexpr int32_t BoxCount = std::size(Boxes);

const ZelkW5SettingsUi::ListDef CameraMode{"ui_GameEyeState", 25748, {{25798, 0}, {0, 1}, {25747, 2}}, 163, 136, 12,
                                           /*live*/ true};

// These have no captions, as each list stands beside a box of the table: the first, at 194 and
// 381, goes with ui_ShowEquip at 167 and 378.
const ZelkW5SettingsUi::ListDef AltLists[] = {
    {"ui_ShowEquipLevel", 0, {{65904, 0}, {65905, 1}, {65906, 2}}, 194, 381, 0, /*live*/ true},
    {"ui_ShowJieFengLevel", 0, {{65904, 0}, {65905, 1}, {65906, 2}}, 194, 406, 0, /*live*/ true},
    {"ui_ShowQiangHuaLevel", 0, {{65907, 0}, {65908, 1}, {65909, 2}}, 194, 431, 0, /*live*/ true},
};

// Relies on onValue being 0 or 1, since the opposite is found as 1 - onValue.
float ValueFor(const OptionBox& box, bool on) { return on ? box.onValue : 1 - box.onValue; }

}

void ZelkW5SettingsUi::BuildPersonal(const Ref<Box>& page)
{
    Head(page, "BaslikTemel", "AY_Basic", 80);
    Head(page, "BaslikOzel", "AY_Special", 251);
    Caption(page, "KameraKipi", Tx(CameraMode.label), CameraMode.lx, CameraMode.y, 100);
    Drop(page, CameraMode, TabPersonal, 100);
    for (int32_t no = 1; no <= BoxCount; no++) {
        const OptionBox& box = Boxes[no - 1];
        Caption(page, Base::Format("LABEL_{0:00}", no), box.uiKey ? ZelkUiText::T(box.uiKey) : Tx(box.text), box.labelX,
                box.y + 2, box.x - box.labelX - 8);
        // Unlike the labels, these numbers are not padded: the first row has LABEL_01 and CHECK_1.
        const std::string name = "CHECK_" + std::to_string(no);
        const ZelkW5Form::Switch control(page, name, {box.x - 4, box.y + 5, 26, 14}, [this, no] { UserBox(no); });
        BoxImages[no] = control.track;
        _buttons[name] = control.button;
        _refresh.push_back([this, no, control] { control.Show(BoxOn(no)); });
    }
    for (const ListDef& list : AltLists)
        Drop(page, list, TabPersonal, 107);
}

std::string ZelkW5SettingsUi::BoxKey(int32_t no) { return no >= 1 && no <= BoxCount ? Boxes[no - 1].key : ""; }

bool ZelkW5SettingsUi::BoxOn(int32_t no) const
{
    // The key is tested first, because a number outside the table has an empty key and must not be
    // used as an index.
    return !BoxKey(no).empty() && Base::Approximately(Val(TabPersonal, BoxKey(no)), Boxes[no - 1].onValue);
}

void ZelkW5SettingsUi::UserBox(int32_t no)
{
    if (!BoxKey(no).empty())
        Pend(TabPersonal, BoxKey(no), ValueFor(Boxes[no - 1], !BoxOn(no)));
}

void ZelkW5SettingsUi::DefaultPersonal()
{
    // ui_HideMonsterBlood is Off with an onValue of 0, so its default is 1. Rows marked Untouched
    // keep whatever is pending.
    for (const OptionBox& box : Boxes)
        if (box.after != Untouched)
            _pend[TabPersonal][box.key] = ValueFor(box, box.after == On);
}

}
