/*
 * Runs the depot's modal dialogs: the amounts to move, setting, changing and entering the depot
 * password, and the pin of the player's own lock. ShowBox is where a dialog is chosen; it records
 * Dialog and LockPinType, and the OK, Enter, cancel and Esc handlers branch on these two. The
 * Entry dialog serves both the depot and the player's lock, and LockPinType tells which one is
 * meant. Refusals go through ZelkNotice::Tell, whose true result keeps or reopens the dialog.
 * Typed passwords are copied out, used once and wiped.
 */
#include "UI/Trade/ZelkW5DepotUi.h"

#include "Base/Bytes.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Social/ZelkPlayerLock.h"
#include "Features/Trade/ZelkDepot.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Economy::ZelkDepot;
using ZelkW5Ui::Capitals;

// The order matters: the values index lockLines in ShowBox, and ShowLockPin tests them as the
// range from SetLock to Unlock.
enum LockPin { NoLock, SetLock, RemoveLock, Unlock };

std::string ZelkW5DepotUi::DialogView() const
{
    std::vector<std::string> lines;
    // Lines with id 0 are left out, so the first line of the entry dialog appears here only while
    // a lock is being set or removed.
    for (const auto& [label, id] : _dialogs[size_t(Dialog)].Texts)
        if (id != 0)
            lines.push_back(label->Text());
    return Base::Join(lines, "|");
}

std::string ZelkW5DepotUi::MoneyBoxView() const
{
    return Base::Format("{0}|{1}|{2}|{3}|{4}|{5}", _deposit ? "yatir" : "cek", _moneyTitle->Text(), _moneyCaption->Text(),
                        _pointCaption->Text(), _amount.Coins(), _amount[AmountFields::Points]->Text());
}

void ZelkW5DepotUi::ShowBox(Dlg kind, int32_t lockType)
{
    // Indexed by LockPin. The zeros for NoLock and Unlock make the first line of the entry empty,
    // as the loop below turns id 0 into an empty Markup.
    constexpr uint32_t lockLines[] = {0, 23225, 23226, 0};
    Dialog = kind;
    LockPinType = lockType;
    _dialogs[size_t(Dlg::Entry)].Texts[0].second = lockLines[lockType];
    _menu->SetActive(false);
    Catcher->SetActive(ModalShown());
    const DialogBox& shown = _dialogs[size_t(kind)];
    // One pass shows the chosen box, hides the others and empties their password fields. The
    // amounts are not among Fields, so ShowMoney has to reset them itself.
    for (const DialogBox& box : std::span(_dialogs).subspan(1)) {
        box.Rect->SetActive(&box == &shown);
        for (const Ref<InputField>& field : box.Fields)
            field->SetText("");    // no password outlives its dialog
    }
    // The money box ends here, since its inputs live in _amount. Its captions, size and focus are
    // dealt with by ShowMoney and BuildMoneyBox.
    if (shown.Fields.empty())
        return;
    for (const auto& [label, id] : shown.Texts)
        label->SetText(id != 0 ? Tx(id) : Markup());
    // The layout follows the texts, because the entry's first line can change between two
    // showings.
    shown.Lay();
    ZelkW5Mobil::GrowMenu(shown.Rect);
    shown.Fields[0]->Activate();
}

void ZelkW5DepotUi::ShowLockPin(int32_t type)
{
    // Other values are ignored, which also keeps the index into lockLines within its four entries.
    if (type >= SetLock && type <= Unlock)
        ShowBox(Dlg::Entry, type);
}

void ZelkW5DepotUi::ShowPwd(ZelkDepotPasswordUi::Mode mode)
{
    using Mode = ZelkDepotPasswordUi::Mode;
    ShowBox(mode == Mode::Enter ? Dlg::Entry : mode == Mode::Set ? Dlg::Set : Dlg::Change);
}

void ZelkW5DepotUi::HidePwd()
{
    const bool isForPlayer = Dialog == Dlg::Entry && LockPinType != NoLock && Ui->client->Self;    // he needs no open depot
    // The money box is no password dialog and stays. An entry for the player's lock stays as long
    // as the client has a player; without one it is closed like the rest.
    if (Dialog != Dlg::Money && !isForPlayer)
        HideAllBoxes();
}

void ZelkW5DepotUi::CloseOnUnlock()
{
    if (Dialog == Dlg::Entry)
        HideAllBoxes();
}

void ZelkW5DepotUi::OnBagHidden()
{
    if (Dialog == Dlg::Set)
        HideAllBoxes();
}

void ZelkW5DepotUi::ShowMoney(bool deposit)
{
    if (!Open())
        return;
    _deposit = deposit;
    _moneyTitle->SetText(Capitals(deposit ? "W5.DEPO.DEPOSIT" : "W5.DEPO.WITHDRAW"));
    _moneyCaption->SetText(Capitals(deposit ? "W5.DEPO.IN_GOLD" : "W5.DEPO.OUT_GOLD"));
    _pointCaption->SetText(Capitals(deposit ? "W5.DEPO.IN_POINTS" : "W5.DEPO.OUT_POINTS"));
    // The zeros are written before the box appears, so amounts from an earlier deposit or
    // withdrawal don't come back.
    _amount.Write({"0", "0", "0", "0"});
    ShowBox(Dlg::Money);
    _amount[AmountFields::Gold]->Activate();
}

void ZelkW5DepotUi::Clamp()
{
    constexpr int64_t mostGold = 200'000, mostPoints = 100'000'000;
    const ZelkDepot* depot = _depot.Now();
    const int64_t points = !depot ? mostPoints : _deposit ? depot->PlayerPoints() : depot->DepotPoint;
    // -1 stands for a balance that isn't known, and then only the general caps apply. For points
    // an unknown negative balance becomes a limit of 0 through the clamp below, while without a
    // depot the full cap holds.
    const int64_t money = !depot ? -1 : _deposit ? depot->Items.FreeMoney : depot->DepotMoney;
    _amount.Limit(mostGold, std::clamp<int64_t>(points, 0, mostPoints));
    // With a balance of 300, a typed sum of 250 or 300 is left as it is, while 500 is rewritten
    // below as the coins of 300. The points field is not touched by that.
    if (money < 0 || money >= _amount.Money())
        return;
    for (size_t field = 0; const int64_t coins : ZelkW5MoneyRow::Split(money))
        _amount.Put(field++, coins);
}

void ZelkW5DepotUi::ClickMoneyOk()
{
    // Call returns the current depot, so this test has to come before its result is dereferenced.
    if (!_depot.Now())
        return;
    const int64_t money = _amount.Money(), points = _amount.Number(AmountFields::Points);
    ZelkDepot& depot = *Call(Base::Format("{0}({1},{2})", _deposit ? "DepositMoney" : "WithdrawMoney", money, points));
    // A refusal leaves the box open with the amounts still in it, so they can be corrected.
    if (!ZelkNotice::Tell("depo", _deposit ? depot.DepositMoney(money, points) : depot.WithdrawMoney(money, points)))
        HideAllBoxes();
}

void ZelkW5DepotUi::PasswordOk()
{
    std::vector<std::string> typed;
    // The order of the fields gives the arguments: new and repeated for Set; old, new and repeated
    // for Change; a single one for the entry.
    std::ranges::transform(DialogFields(), std::back_inserter(typed), [](const auto& field) { return field->Text(); });
    // Copied before the request, so that the right dialog is shown again even if Dialog has
    // changed by the time the request returns.
    const Dlg kind = Dialog;
    const bool refused =
        ZelkNotice::Tell("depo", kind == Dlg::Set      ? Call("SetPassword")->SetPassword(typed[0], typed[1])
                                 : kind == Dlg::Change ? Call("ChangePassword")->ChangePassword(typed[0], typed[1], typed[2])
                                                       : Call("Verify")->Verify(typed[0]));
    std::ranges::for_each(typed, &Base::Wipe);
    ShowBox(refused ? kind : Dlg::None);    // again with empty fields
}

void ZelkW5DepotUi::LockPinOk()
{
    // Password and type are read before the boxes are hidden, because hiding is what empties the
    // fields.
    std::string password = DialogFields()[0]->Text();
    const int32_t type = LockPinType;
    HideAllBoxes();
    // Called only to record the name. The depot it returns is not needed, as the request goes to
    // the player's lock.
    Call(type == SetLock ? "SetLock" : type == RemoveLock ? "RemoveLock" : "Unlock");
    if (auto* lock = Systems::Running<Social::ZelkPlayerLock>())
        type == SetLock ? lock->SetLock(password) : type == RemoveLock ? lock->RemoveLock(password) : lock->Unlock(password);
    Base::Wipe(password);
}

void ZelkW5DepotUi::ClickDialogOk()
{
    // The lock pin is tested before the depot, because the player's lock can be used without one.
    // A depot password needs both a shown dialog and a depot.
    if (Dialog == Dlg::Money)
        ClickMoneyOk();
    else if (LockPinType != NoLock)
        LockPinOk();
    else if (ModalShown() && _depot.Now())
        PasswordOk();
}

/// Enter goes on to the next field, if there is one, else it confirms.
void ZelkW5DepotUi::EnterDialog(size_t next)
{
    if (next < DialogFields().size())
        DialogFields()[next]->Activate();
    else
        ClickDialogOk();
}

void ZelkW5DepotUi::ClickDialogCancel()
{
    // Read before hiding, as it depends on the dialog that is still up. Only giving up the entry
    // to the depot is reported; a cancelled lock pin or password change has no request to take
    // back.
    const bool wasOpening = Dialog == Dlg::Entry && LockPinType == NoLock;
    HideAllBoxes();
    if (wasOpening && _depot.Now())
        Call("CancelPassword")->CancelPassword();
}

bool ZelkW5DepotUi::PressEscModal()
{
    // The state is read first because the cancel changes it. The result says whether there was a
    // dialog for Esc to close.
    const bool wasShown = ModalShown();
    ClickDialogCancel();
    return wasShown;
}

void ZelkW5DepotUi::ClickClear()
{
    if (Dialog != Dlg::Change || !_depot.Now())
        return;
    // Clearing needs only the old password, which is the first field. Whatever stands in the two
    // fields for the new one is ignored and emptied by ShowBox.
    std::string password = DialogFields()[0]->Text();
    const bool refused = ZelkNotice::Tell("depo", Call("ClearPassword")->ClearPassword(password));
    Base::Wipe(password);
    ShowBox(refused ? Dlg::Change : Dlg::None);
}

}
