/*
 * Runs two windows over one module: a small one with three buttons for a single place, and a list
 * with a row for each slot. WindowRequested reaches OnRequested, which picks the window by the
 * kind of stone and stores its erid. A click passes through OneClick or MulClick to Act, which
 * finds the stone again by that erid and has the module record or travel. Update closes a window
 * once the module no longer holds its stone open. Each window has its own erid, so they don't
 * disturb each other.
 */
#include "UI/Services/ZelkW5TransferUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkTransferStone.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Items::ZelkTransferStone;
using ZelkNoticeOut::T;
namespace Kit = ZelkW5KitYapi;

namespace {

ZelkTransferStone* TransferStone() { return Systems::Running<ZelkTransferStone>(); }

void Present(const Ref<Box>& box)
{
    box->SetActive(true);
    ZelkW5Front::ToTop(&box->MyNode());
}

// Raises the click directly, as if the button had been pressed. A name that the window lacks is
// ignored.
void Press(const Ref<ZelkUiWindow>& window, std::string_view name)
{
    if (const Ref<Button> button = window->Button(name))
        button->Clicked.Raise();
}

const UiPart transferPart = OnOwnRoot<ZelkW5TransferUi>("W5Tasima", InBothLooks);

}

ZelkW5TransferUi::ZelkW5TransferUi()
    : _m(TransferStone, [this](ZelkTransferStone& stones) {
          return stones.WindowRequested.Subscribe([this](const ItemPtr& item) { OnRequested(item); });
      })
{}

// Build makes both windows, so both layouts are needed even if just one kind of stone is ever
// used.
bool ZelkW5TransferUi::Ready(const ZelkGameUi&) { return ZelkLayouts::Exists(PfOne) && ZelkLayouts::Exists(PfMul); }

void ZelkW5TransferUi::Build()
{
    BuildOne();
    BuildMul();
    KeepDressed();
    // Escape is tied to the small window; the list is closed by its header button. True reports
    // the key as used.
    const auto close = [this] {
        HideOne();
        return true;
    };
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return OneOpen(); }, close, [this] { return OneOpenedAt; });
    Base::Log::Info("[W5-TASIMA] kuruldu");
}

void ZelkW5TransferUi::BuildOne()
{
    constexpr float edge = 16, pitch = 44;
    // Made before the window, and raised before it in OnRequested, so that it lies behind.
    _block = ZelkW5Pieces::Curtain(Scaled, "ModalPerde", 0);

    OneWin = Kit::Window(Scaled, PfOne, {Kit::BtnW, 148}, Middle, Middle);
    const Ref<Box> win = OneRect();
    win->MyNode().FindChild("W5Plaka")->Name = "BackGround";
    const auto buttons =
        Kit::Buttons(win, {{"MemorizeHere", ZelkUiText::T("W5.TASI.KOORDINAT"), [this] { OneClick(true); }, Kit::Primary},
                           {"GotoHere", T(GoText), [this] { OneClick(false); }, Kit::Primary},
                           {"Canel", T(CancelText), [this] { HideOne(); }}});
    // All three buttons take one common width, and the window adds an edge of 16 on both sides: a
    // width of 200 gives a window of 232.
    const float width = Kit::CommonWidth(buttons);
    win->SetWidth(width + 2 * edge);
    // The third button, i = 2, starts at 16 + 44 * 2 = 104 within the height of 148.
    for (size_t i = 0; i < buttons.size(); i++)
        ZelkW5Ui::PlaceTL(buttons[i]->Rect(), edge, edge + pitch * float(i), width, Kit::BtnH);
    for (const char* name : {"ChildWin0", "ChildWin1"})
        ZelkW5Ui::Stretch(name, win)->SetActive(false);
    // Starts hidden. The module is not told, since no stone has been opened yet.
    HideOne(false);
}

void ZelkW5TransferUi::BuildMul()
{
    constexpr float pitch = 34;
    const float top = Kit::HeaderH() + Kit::Pad, textSize = ZelkW5Ui::Th().sizeTarget;
    // The height follows from the number of slots: seven rows take 34 * 7 - 6 = 232 between the
    // header with its padding and the lower padding.
    MulWin = Kit::Window(Scaled, PfMul, {558, top + pitch * ZelkTransferStone::Slots - 6 + Kit::Pad}, Middle, Middle);
    const Ref<Box> win = MulRect();
    Kit::Header(MulWin, T(MulTitleText), "Bn_Close")->Clicked.Add([this] { HideMul(); });
    win->MyNode().FindChild("W5Plaka")->Name = "BK_COLOR";
    win->Add<ZelkW5WindowDragAny>()->target = win;
    for (int32_t slot = 0; slot < ZelkTransferStone::Slots; slot++) {
        const float y = top + pitch * float(slot);
        const std::string number = std::to_string(slot);
        // This reference holds for the current pass only, because the next emplace_back may move
        // the rows. The click handlers therefore capture the slot number and not the row.
        Row& row = _rows.emplace_back();
        row.Title = Kit::Label(win, "Titile_Record_" + number, 10, y, 84, Kit::BtnH);
        row.Title->SetText(T(ZelkTransferStone::RowLabelText));
        row.Title->SetColor(RecordCol);
        row.Title->SetFontSize(textSize);
        row.Place = ZelkW5Pieces::Caption(win, "Titile_Pos_" + number, {102, y, 230, Kit::BtnH}, "",
                                          {.size = textSize, .color = EmptyCol});
        // Long place names shrink, down to size 12, to stay within the 230 of their column.
        row.Place->SetAutoSize(12, textSize);
        Kit::Button(win, "Bn_Transfer_" + number, T(TransferText), true, [this, slot] { MulClick(slot, false); }, 340, y);
        row.Record = Kit::Button(
            win, "Bn_Record_" + number, ZelkUiText::T("W5.TASI.KAYDET"), false, [this, slot] { MulClick(slot, true); }, 452, y);
    }
    HideMul(false);
}

void ZelkW5TransferUi::Update()
{
    // The module may let go of a stone by itself, or be gone altogether. The windows follow it
    // here and pass false, as there is nothing to report back.
    const ZelkTransferStone* stones = _m.Now();
    if (OneOpen() && (!stones || stones->OpenEridOne == ZelkTransferStone::NoStone))
        HideOne(false);
    if (MulOpen() && (!stones || stones->OpenEridMul == ZelkTransferStone::NoStone))
        HideMul(false);
    Engine::Rest();
}

void ZelkW5TransferUi::OnRequested(const ItemPtr& item)
{
    if (!item)
        return;
    if (ZelkTransferStone::IsMulti(item->ExcelId)) {
        _eridMul = item->Erid;
        // Filled before it is presented, so that the places of the former stone are not seen.
        Refresh(item);
        Present(MulRect());
    } else {
        _eridOne = item->Erid;
        // The curtain is raised first; in the other order it would cover the window.
        Present(_block);
        Present(OneRect());
        // Escape is registered with this time as the moment of opening.
        OneOpenedAt = Engine::Time::Unscaled();
    }
}

// A null item, or one without Raw, shows every slot as empty. There must be no more rows than
// places in MulTransfer, since at() throws beyond its end.
void ZelkW5TransferUi::Refresh(const ItemPtr& item)
{
    for (size_t i = 0; i < _rows.size(); i++) {
        const ZelkTransferStone::Place place = item && item->Raw ? item->Raw->MulTransfer.at(i) : ZelkTransferStone::Place();
        const bool recorded = ZelkTransferStone::SlotRecorded(place);
        _rows[i].Place->SetText(ZelkTransferStone::SlotText(place));
        _rows[i].Place->SetColor(recorded ? PosCol : EmptyCol);
        // The button offers to renew a filled slot and to save into an empty one.
        _rows[i].Record->label->SetText(ZelkW5Ui::Up(recorded ? T(RenewText) : ZelkUiText::T("W5.TASI.KAYDET")));
    }
}

ZelkW5TransferUi::ItemPtr ZelkW5TransferUi::ItemOf(uint32_t erid)
{
    return TransferStone() ? TransferStone()->Items.Find(erid) : nullptr;
}

// The module is not checked again, because ItemOf finds a stone only when there is one. The result
// tells that the stone was found, not that the action worked; the module's answer goes to the
// player through Tell.
bool ZelkW5TransferUi::Act(uint32_t erid, int32_t slot, bool record)
{
    const ItemPtr stone = ItemOf(erid);
    if (stone)
        ZelkNotice::Tell("tasima", record ? TransferStone()->Record(stone, slot) : TransferStone()->Go(stone, slot));
    return stone != nullptr;
}

// The small window has no slots and passes -1. It closes whatever the module answered, but stays
// when the stone was not found.
void ZelkW5TransferUi::OneClick(bool record)
{
    if (Act(_eridOne, -1, record))
        HideOne(false);
}

void ZelkW5TransferUi::MulClick(int32_t slot, bool record)
{
    if (Act(_eridMul, slot, record))
        HideMul(false);
}

// Forgets the erid, so a later click finds no stone. Close takes false for this window and true
// for the list.
void ZelkW5TransferUi::HideOne(bool tellModule)
{
    OneRect()->SetActive(false);
    _block->SetActive(false);
    _eridOne = ZelkTransferStone::NoStone;
    if (tellModule && TransferStone())
        TransferStone()->Close(false);
}

void ZelkW5TransferUi::HideMul(bool tellModule)
{
    MulRect()->SetActive(false);
    _eridMul = ZelkTransferStone::NoStone;
    if (tellModule && TransferStone())
        TransferStone()->Close(true);
}

// The curtain counts as a panel while the small window is open, so the area round that window is
// covered as well.
std::vector<Ref<Box>> ZelkW5TransferUi::HitPanels() const
{
    std::vector<Ref<Box>> panels;
    if (OneOpen())
        panels = {_block, OneRect()};
    if (MulOpen())
        panels.push_back(MulRect());
    return panels;
}

Ref<Box> ZelkW5TransferUi::OneRect() const { return &OneWin->Rect(); }
Ref<Box> ZelkW5TransferUi::MulRect() const { return &MulWin->Rect(); }
// Both checks allow for a call before Build, when the windows are still null; OneRect and MulRect
// don't.
bool ZelkW5TransferUi::OneOpen() const { return OneWin && OneWin->MyNode().Active(); }
bool ZelkW5TransferUi::MulOpen() const { return MulWin && MulWin->MyNode().Active(); }
void ZelkW5TransferUi::PressOne(std::string_view name) { Press(OneWin, name); }
// Control names here begin with Bn_, so BN_Record_3 is looked up as Bn_Record_3.
void ZelkW5TransferUi::PressMul(std::string_view name) { Press(MulWin, Base::Replace(name, "BN_", "Bn_")); }
std::string ZelkW5TransferUi::PosText(size_t i) const { return _rows.at(i).Place->Text(); }
Color ZelkW5TransferUi::PosColor(size_t i) const { return _rows.at(i).Place->Color(); }
std::string ZelkW5TransferUi::RecordText(size_t i) const { return _rows.at(i).Title->Text(); }

// Empty both for a control that does not exist and for one that is no button.
std::string ZelkW5TransferUi::Caption(bool multi, std::string_view name) const
{
    const Ref<Box> control = (multi ? MulWin : OneWin)->Get(name);
    const Ref<ZelkW5Button> button = control ? control->Find<ZelkW5Button>() : nullptr;
    return button ? button->label->ShownText() : "";
}

bool ZelkW5TransferUi::ShownChild(bool multi, std::string_view name) const
{
    const Ref<Box> control = (multi ? MulWin : OneWin)->Get(name);
    return control && control->MyNode().ActiveSelf();
}

}
