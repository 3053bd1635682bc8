#include "UI/Trade/ZelkW5DepotUi.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkPlayerLock.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/ZelkSystems.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkNoticeOut.h"
#include "UI/Kit/ZelkUiText.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5MoneyInput.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Economy::ZelkDepot;
using ZelkUiText::T;
using ZelkW5Ui::Up;

enum LockPin { NoLock, SetLock, RemoveLock, Unlock };

void ZelkW5DepotUi::ShowBox(Dlg kind)
{
    Dialog = kind;
    LockPinType = NoLock;
    _menu->SetActive(false);
    _modal->SetActive(ModalShown());
    const DialogBox& shown = _dialogs[size_t(kind)];
    for (const DialogBox& box : std::span(_dialogs).subspan(1)) {
        box.Rect->SetActive(&box == &shown);
        for (const Ref<InputField>& field : box.Fields)
            field->SetText("");    // no password outlives its dialog
    }
    if (shown.Fields.empty())
        return;
    Flow(shown);
    shown.Fields[0]->Activate();
}

void ZelkW5DepotUi::ShowPin(int32_t lockType)
{
    constexpr uint32_t lines[] = {0, 23225, 23226, 0};
    _lockLine->SetText(Game::ZelkTexts::Format(ZelkNoticeOut::T(lines[lockType])));
    ShowBox(Dlg::Entry);
    LockPinType = lockType;
}

void ZelkW5DepotUi::ShowLockPin(int32_t type)
{
    if (type >= SetLock && type <= Unlock)
        ShowPin(type);
}

void ZelkW5DepotUi::CloseOnUnlock()
{
    if (Dialog == Dlg::Entry)
        HideAllBoxes();
}

void ZelkW5DepotUi::ShowPassword(bool on)
{
    using Mode = ZelkDepotPasswordUi::Mode;
    const Mode mode = Ui->DepotPassword->Current;
    if (on)
        mode == Mode::Enter ? ShowEntry() : mode == Mode::Set ? ShowSet() : ShowChange();
    else if (Dialog != Dlg::Money)
        HideAllBoxes();
}

void ZelkW5DepotUi::ShowMoney(bool deposit)
{
    const ZelkDepot* depot = _depot.Now();
    if (!Open() || !depot)
        return;
    _deposit = deposit;
    _moneyTitle->SetText(Up(T(deposit ? "W5.DEPO.DEPOSIT" : "W5.DEPO.WITHDRAW")));
    _moneyCaption->SetText(Up(T(deposit ? "W5.DEPO.IN_GOLD" : "W5.DEPO.OUT_GOLD")));
    _pointCaption->SetText(Up(T(deposit ? "W5.DEPO.IN_POINTS" : "W5.DEPO.OUT_POINTS")));
    _amount->Set(0);
    _pointAmount->SetRange(
        0, std::clamp<int64_t>(deposit ? depot->PlayerPoints() : depot->DepotPoint, 0, ZelkDepot::MaxPointInPlayer));
    _pointAmount->SetText("0");
    ShowBox(Dlg::Money);
}

void ZelkW5DepotUi::Clamp()
{
    const ZelkDepot* depot = _depot.Now();
    if (const int64_t held = !depot     ? -1
                             : _deposit ? depot->Items.FreeMoney
                                        : depot->DepotMoney;
        held >= 0 && held < _amount->Value())
        _amount->Set(held);
}

bool ZelkW5DepotUi::Submit(ZelkDepot& depot)
{
    const auto typed = [this](size_t field) -> const std::string& { return DialogFields()[field]->Text(); };
    const int64_t money = _amount->Value(), points = _pointAmount->Number();
    std::string why;
    switch (Dialog) {
    case Dlg::Set: return Call("SetPassword")->SetPassword(typed(0), why, typed(1));
    case Dlg::Change: return Call("ChangePassword")->ChangePassword(typed(0), typed(1), typed(2), why);
    case Dlg::Entry: return Call("Verify")->Verify(typed(0), why);
    default:
        Call(Base::Format("{0}({1},{2})", _deposit ? "DepositMoney" : "WithdrawMoney", money, points));
        return _deposit ? depot.DepositMoney(money, why, points) : depot.WithdrawMoney(money, why, points);
    }
}

void ZelkW5DepotUi::ClickDialogOk()
{
    ZelkDepot* depot = _depot.Now();
    if (!depot || !ModalShown())
        return;
    if (LockPinType == NoLock)
        return ShowBox(Submit(*depot) ? Dlg::None : Dialog);
    auto& lock = *Systems::ZelkSystems::Instance->PlayerLock();
    const std::string& password = DialogFields()[0]->Text();
    Call(LockPinType == SetLock ? "SetLock" : LockPinType == RemoveLock ? "RemoveLock" : "Unlock");
    LockPinType == SetLock      ? lock.SetLock(password)
    : LockPinType == RemoveLock ? lock.RemoveLock(password)
                                : lock.Unlock(password);
    HideAllBoxes();
}

void ZelkW5DepotUi::ClickDialogCancel()
{
    const bool wasOpening = Dialog == Dlg::Entry && LockPinType == NoLock;
    HideAllBoxes();
    if (wasOpening && _depot.Now())
        Call("CancelPassword")->CancelPassword();
}

void ZelkW5DepotUi::ClickClear()
{
    if (std::string why; Dialog == Dlg::Change && _depot.Now())
        ShowBox(Call("ClearPassword")->ClearPassword(DialogFields()[0]->Text(), why) ? Dlg::None : Dialog);
}

}
