/*
 * Shows an opened chest as a ring of sixteen cells round a prize cell and runs a light over them
 * until it rests on the drawn position. A click in the bag reaches BagClick, which asks first
 * where the chest needs it, then OpenBoxItem, which sends the request. The module's Shown signal
 * brings up the window through Show. ClickStart then begins the spin, Update turns it, OverGuess
 * reveals the prize and ClickGet closes the box. Spin and _over together decide which button is on
 * screen.
 */
#include "UI/Services/ZelkW5SuperBoxUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkInventory;
using Items::ZelkSuperBox;

namespace {

constexpr const char *SuperBoxLog = "sandik", *SuperBoxRule = "P1-4";
// The order is the index order of the ring: 0 is at the top (197, 101), 4 at the right, 8 at the
// bottom and 12 at the left. Show puts RingItem(i) into cell i, so swapping points would move the
// contents.
constexpr Vec2 Cells[] = {{197, 101}, {251, 112}, {301, 149}, {332, 198}, {346, 249}, {332, 301}, {300, 349}, {252, 387},
                          {197, 399}, {146, 386}, {97, 349},  {61, 301},  {47, 249},  {61, 199},  {95, 148},  {145, 114}};

ZelkSuperBox* SuperBox() { return Systems::Running<ZelkSuperBox>(); }
// No record becomes kind 0, so callers can pass on a null result without a check of their own.
int32_t KindOf(const ZelkSuperBox::Record* record) { return record ? int32_t(record->ExcelId) : 0; }

const UiPart superBoxPart = OnOwnRoot<ZelkW5SuperBoxUi>("W5HazineSandigi");
const ZelkItemClaim superBoxClaim(ZelkItemClaim::SuperBox,
                                  [](ZelkItemCell& cell) { return ZelkW5SuperBoxUi::BagClick(cell.Item()); });

}

// The follower asks Box(), so it also follows a box given to SetBox. _boxOverride is declared
// before _box and is therefore already null when the follower is built.
ZelkW5SuperBoxUi::ZelkW5SuperBoxUi()
    : _box([this] { return Box(); },
           [this](ZelkSuperBox& box) {
               return AllOf(box.Shown.Subscribe([this] { Show(); }), box.Closed.Subscribe([this] { Hide(); }));
           })
{}

ZelkSuperBox* ZelkW5SuperBoxUi::Box() const { return _boxOverride ? _boxOverride : SuperBox(); }

void ZelkW5SuperBoxUi::Build()
{
    BuildWindow(*this, "NUISuperBoxDlg", Size);
    _close = ZelkW5KitYapi::Header(_w, "", "BN_CLOSE");
    _close->Clicked.Add([this] { ClickClose(); });
    _title = _w->MyNode().FindChild("W5Plaka")->FindBelow<Label>(true);
    // Names count from one because the size is read before the cell is added: the first is ICON_1,
    // the last ICON_16.
    for (const Vec2& at : Cells)
        _ring.push_back(
            ZelkW5F2ItemCell::Create(WindowRect(), "ICON_" + std::to_string(_ring.size() + 1), at.X, at.Y, OrigCell, OrigCell));
    _centre = ZelkW5F2ItemCell::Create(WindowRect(), "ICON_D1", Centre.X, Centre.Y, OrigCell, OrigCell);
    _start = AddButton("BN_START", "W5.SANDIK.START", [this] { ClickStart(); });
    _stop = AddButton("BN_STOP", "W5.SANDIK.STOP", [this] { ClickStop(); });
    _get = AddButton("BN_GET", "W5.SANDIK.GET", [this] { ClickGet(); });
    // One place is enough for all three, as Buttons shows them by the stage of the spin.
    ShareAPlace({_start, _stop, _get}, {Size.X / 2, ButtonY}, 150);
    ZelkW5Esc::Register(    // swallows the key
        this, ZelkW5Esc::Modal, [this] { return Shown(); }, [] { return true; }, [this] { return _openedAt; });
    Base::Log::Info("[W5-SANDIK] kuruldu");
}

void ZelkW5SuperBoxUi::Update()
{
    // Asked before the early return, so the follower is kept up to date while the window is hidden
    // too. It holds the subscription to Shown that opens the window.
    ZelkSuperBox* box = _box.Now();
    if (!Shown())
        return Engine::Rest();
    // Outside the world the chest has no meaning: the window goes, and the module, if there is
    // one, drops its own window state.
    if (Ui->client->Phase != Net::NetPhase::InWorld) {
        Hide();
        return box ? box->ClearWindow() : void();
    }
    if (!Spin.Running())
        return;
    // Read before the turn, so that the key counts in this same frame.
    if (StopKeyDown())
        Spin.Stop();
    // Buttons runs after this, so the get button appears in the frame in which the light comes to
    // rest.
    if (Turn(Spin))
        OverGuess();
    Buttons();
}

void ZelkW5SuperBoxUi::Buttons()
{
    SetButton(_start, !Spin.Running() && !_over && !(Box() && Box()->StartHidden()));
    // Stop stays visible while the light slows down but can't be pressed a second time.
    SetButton(_stop, Spin.Running(), Spin.State != Items::ZelkBoxSpin::Stopping);
    SetButton(_get, _over);
    // ClickClose reads this same switch through CloseActive, so a running spin can't be closed
    // from either side.
    _close->SetInteractable(!Spin.Running());
}

void ZelkW5SuperBoxUi::Show()
{
    const ZelkSuperBox* box = Box();
    if (!box)
        return;
    // Clears the spin and _over of a chest that may still be on screen, or ClickStart would refuse
    // the new one.
    Hide();
    for (size_t i = 0; i < _ring.size(); i++)
        _ring[i].Set(KindOf(box->RingItem(int32_t(i))));
    // No cell has index -1, so the ring starts unlit.
    Light(-1, {});
    _centre.Set(KindOf(box->DefaultItem()));
    _centre.SetMark(true, ZelkW5Ui::Th().goldHi);
    _title->SetText(box->BoxExcelId == ZelkSuperBox::NoBox ? ""
                                                           : ZelkW5Ui::Up(Items::ZelkItemDb::Name(int32_t(box->BoxExcelId))));
    Buttons();
    Present();
    // Must follow Present, because ClickStart does nothing while the window is not shown.
    if (box->AutoSpin)
        ClickStart();
}

// Resets the screen and the spin but does not tell the module; ClickGet does that. It can be
// called when already hidden.
void ZelkW5SuperBoxUi::Hide()
{
    _layer->SetActive(false);
    Spin.Reset();
    _over = false;
}

void ZelkW5SuperBoxUi::ClickStart()
{
    // _over blocks a second spin of the same chest until Show or Hide clears it.
    if (!Box() || !Shown() || Spin.Running() || _over)
        return;
    Box()->BeginGuess();
    _centre.SetMark(false);
    // The goal is handed over when the spin begins, so the moment at which stop is pressed does
    // not choose the prize.
    Spin.Begin(Box()->RandPos, Clock());
    Buttons();
}

void ZelkW5SuperBoxUi::ClickStop()
{
    if (!Spin.Running())
        return;
    Spin.Stop();
    Buttons();
}

void ZelkW5SuperBoxUi::OverGuess()
{
    _over = true;
    Light(Spin.Pos, ZelkW5Ui::Th().cinnabar);
    // Without a box the centre gets kind 0.
    _centre.Set(KindOf(Box() ? Box()->WonItem() : nullptr));
    _centre.SetMark(true, ZelkW5Ui::Th().cinnabar);
}

void ZelkW5SuperBoxUi::ClickGet()
{
    // If this raises Closed, Hide runs twice, the second time with nothing left to change.
    if (Box())
        Box()->CloseBox();
    Hide();
}

// After the guess, closing is the same as taking the prize. Before it the player is asked first,
// and during the spin nothing happens.
void ZelkW5SuperBoxUi::ClickClose()
{
    if (!Box() || !Shown() || !CloseActive())
        return;
    if (Box()->Guessed)
        return ClickGet();
    // The answer comes later, so the window, its box and the guess are checked again; a prize
    // drawn in the meantime is left alone.
    ZelkNotice::Ask(SuperBoxLog, ZelkSuperBox::CloseConfirmText, SuperBoxRule, {}, [self = Ref<ZelkW5SuperBoxUi>(this)] {
        if (self && self->Shown() && self->Box() && !self->Box()->Guessed)
            self->ClickGet();
    });
}

// False leaves the click to others. True means it is used up, even where no chest opens, as for a
// dead player or when one is already open.
bool ZelkW5SuperBoxUi::BagClick(const Items::ItemPtr& item)
{
    if (!item || !item->Raw || !item->Raw->Box || !SuperBox() || !Instance)
        return false;
    if (ZelkInventory::Instance && ZelkInventory::Instance->SelfDead())
        return true;
    if (Instance->Shown() || SuperBox()->WindowOpen) {
        ZelkW5F2Kit::BoxText(ZelkSuperBox::SubRepeatOpen);
        return true;
    }
    // Keeps the erid and not the item, since the chest may be gone by the time a question is
    // answered. OpenBoxItem looks it up again.
    const auto open = [erid = item->Erid] { OpenBoxItem(erid); };
    uint32_t question = 0, key = 0;
    int32_t amount = 0;
    switch (ZelkSuperBox::ConfirmOf(item->Raw->Box, question, amount, key)) {
    case ZelkSuperBox::Confirm::None: open(); break;
    case ZelkSuperBox::Confirm::EmptyBox: ZelkMsgBallUi::Ask(" ", open, SuperBoxLog, "bos:P1-4"); break;
    case ZelkSuperBox::Confirm::DataError: ZelkW5F2Kit::BoxText(ZelkSuperBox::SubDataError); break;
    case ZelkSuperBox::Confirm::Text:
        // The money question gets the amount written as money; the other questions get the plain
        // amount and the name of the key.
        if (question == ZelkSuperBox::ConfirmMoneyText)
            ZelkNotice::Ask(SuperBoxLog, question, SuperBoxRule, {ZelkNoticeOut::MoneyJyt(amount)}, open);
        else
            ZelkNotice::Ask(SuperBoxLog, question, SuperBoxRule, {amount, Items::ZelkItemDb::Name(int32_t(key))}, open);
    }
    return true;
}

void ZelkW5SuperBoxUi::OpenBoxItem(uint32_t erid)
{
    const Ref<ZelkInventory> inventory = ZelkInventory::Instance;
    const Items::ItemPtr chest = inventory ? inventory->Find(erid) : nullptr;
    if (!chest || !chest->Raw || !SuperBox())
        return;
    uint32_t info = 0, missing = 0;
    // The check takes 32-bit money, so a larger sum is capped: 3,000,000,000 is passed as
    // 2,147,483,647 and not as a wrapped negative. On refusal, info and missing fill in the
    // message.
    const int32_t refusal = ZelkSuperBox::OpenCheck(
        chest->Raw->Box, inventory->FreeBagCell().has_value(), int32_t(std::min<int64_t>(inventory->TotalMoney(), INT32_MAX)),
        [&](int32_t kind) { return inventory->CountInBag(kind); }, info, missing);
    if (refusal == ZelkSuperBox::SubSuccess)
        SuperBox()->SendOpen(erid);
    else
        ZelkW5F2Kit::BoxText(refusal, ZelkSuperBox::LocalData(info, missing));
}

bool ZelkW5SuperBoxUi::StartShown() const { return _start->MyNode().ActiveSelf(); }
bool ZelkW5SuperBoxUi::StopShown() const { return _stop->MyNode().ActiveSelf(); }
bool ZelkW5SuperBoxUi::StopActive() const { return _stop->button->Interactable(); }
bool ZelkW5SuperBoxUi::GetShown() const { return _get->MyNode().ActiveSelf(); }
bool ZelkW5SuperBoxUi::CloseActive() const { return _close->Interactable(); }

}
