// A character is deleted: after a question, and with its password where it has one. Nobody keeps that.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace LoginKit;
using namespace ZelkW5LoginTexts;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

// Leads a deletion from the question to the server's answer: AskDelete opens the question,
// OnDeleteYes sends at once or asks for the password first, and SendDelete makes the request.
// _delSlot holds the character meant from the question on, whatever is selected later, and
// _delPending lets one request run at a time. OnDeleteResult ends it, or UpdateDelete, which has
// to run regularly to notice a timeout, a lost connection or a change of screen.
constexpr const char* FlowRule = "I.SECIM.SIL.AKIS";

}

// ---- building

void ZelkW5LoginUi::BuildDelete()
{
    const std::string title = ZelkW5Ui::Capitals("W5.SELECT.DELETE");
    const Dialog confirm = DialogBox("SilOnay", title, 580, 340);
    _delConfirm = confirm.Host;
    const Ref<Box> frame = TL("PortreCerceve", confirm.Box, 40, 92, 76, 76);
    Img(frame, Kit().windowBackground);
    _delPic = Picture(Stretch("Portre", frame, 4, 4, 4, 4));
    _delName = NameFont(Gold(T(TL("Ad", confirm.Box, 136, 96, 404, 36), "", 26, CH2, Align::MidlineLeft), 0.18f, 3, false));
    _delName->SetAutoSize(16, 26);
    _delInfo = T(TL("Bilgi", confirm.Box, 136, 136, 404, 26), "", 16, CBody, Align::MidlineLeft);
    Img(TL("Ayrac", confirm.Box, 40, 184, 500, 2), CLine);
    const Ref<Label> warning = T(TL("Uyari", confirm.Box, 40, 194, 500, 64), "", 16);
    warning->SetText(Txt(5092, "Uyarı: Bütün karakter bilgileri silinecek! Bunu yapmak istediğinizden emin misiniz?"));
    Wrapped(warning, 11, 16);
    // Asked as destructive, so No gets the golden button.
    YesNo(confirm.Box, [this] { OnDeleteYes(); }, [this] { _delConfirm->SetActive(false); }, true);

    const Dialog password = DialogBox("SilSifre", title, 580, 300);
    _delPw = password.Host;
    const Ref<Label> caption = T(TL("Etiket", password.Box, 40, 84, 500, 56), "", 17);
    caption->SetText(Txt(DeletePasswordLabel, "Karakteri silmek için,  güvenlik şifresini doğrulamalısın"));
    Wrapped(caption, 11, 17);
    _delPwField = TextInput(TL("Sifre", password.Box, 70, 150, 440, 48), ZelkUiText::T("W5.LOGIN.PASSWORD_HINT"), true);
    _delPwField->CharacterLimit = 16;
    // Return in the field does the same as the Yes button.
    _delPwField->Submit.Add([this](const std::string&) { OnDeletePasswordYes(); });
    YesNo(password.Box, [this] { OnDeletePasswordYes(); }, [this] { _delPw->SetActive(false); }, true);
}

void ZelkW5LoginUi::SetDeleteEnabled(bool on)
{
    _delBtn->SetInteractable(on);
    const Ref<Group> group = _delBtn->MyNode().Get<Group>();
    group->SetAlpha(on ? 1 : 0.45f);
    group->SetBlocksPointer(on);
}

// ---- questions

void ZelkW5LoginUi::AskDelete()
{
    // No question while the screens change or once entering the game has been requested.
    if (_dipping || _enterSent)
        return;
    const Net::CharSlot* character = Character(_selectedSlot);
    // The pointer is passed as a bool: null means an empty slot. The lines below read the
    // character unchecked, so the precheck has to give a text id, never 0, for an empty slot.
    if (const uint32_t objection = DeletePrecheckTextId(character, false))
        return Message(Txt(objection, "Silme işlemi başarısız ! Tekrar bir karakter seçin !"));
    const auto& info = character->Info;
    _delSlot = character->Slot;
    _delPic->SetSprite(Portrait(info.Profession));
    _delPic->SetEnabled(bool(_delPic->Sprite()));
    _delName->SetText(info.CharacterName);
    _delInfo->SetText(LevelClass(info.Level, info.Profession));
    // A time in the past, so that UpdateMessage takes away the line still showing.
    _msgUntil = 0;
    Raise(_delConfirm);
}

void ZelkW5LoginUi::OnDeleteYes()
{
    _delConfirm->SetActive(false);
    // Looked up again, as the list may have changed while the question was open. If the character
    // is gone, SendDelete deals with it.
    const Net::CharSlot* character = Character(_delSlot);
    if (!character || !character->Info.CharacterPwIsUsed)
        return SendDelete({});
    _delPwField->SetText("");
    Raise(_delPw);
    // After Raise, which takes the focus from everything; the other order would leave the field
    // without it.
    _delPwField->Activate();
}

void ZelkW5LoginUi::OnDeletePasswordYes()
{
    // Both the button and Return lead here. Once the box is hidden, a further call does nothing.
    if (!DeletePasswordShown())
        return;
    _delPw->SetActive(false);
    SendDelete(_delPwField->Text());
    // Cleared after sending, so that the password doesn't stay in the field.
    _delPwField->SetText("");
}

// ---- the request and its answer

void ZelkW5LoginUi::SendDelete(const std::string& password)
{
    // Checked first, so that a second request during the wait gets an explanation and isn't sent.
    if (_delPending)
        return Modal(DeletePendingModal, "Karakter siliniyor, lütfen sunucuyu bekleyin?", FlowRule);
    if (!_client || _client->Phase != NetPhase::CharSelect)
        return;
    if (!Character(_delSlot))
        return Message(Txt(DeleteNoSlotInfo, "Lütfen karakter seçin"));
    _client->DeleteCharacter(_delSlot, password);
    _delPending = true;
    // UpdateDelete measures the wait from here.
    _delSentAt = ZelkW5Time::Now();
    Message(Txt(DeleteSentInfo, "Karakter siliniyor ......"));
}

void ZelkW5LoginUi::OnDeleteResult(const Net::DeleteCharResultEvent& result)
{
    _delPending = false;
    // Ends the line about the running deletion. It has to come before Message below, which sets a
    // new time for its own text.
    _msgUntil = 0;
    if (result.Ok) {
        // On success the field holds the slot. The selection is dropped only if it was the deleted
        // character; another one stays selected.
        if (_selectedSlot == result.SlotOrCode)
            _selectedSlot = -1;
        if (_current == Screen::Select)
            RefreshCharacters();
        return;
    }
    // The line and the box are decided separately, so a code may bring either of them or both.
    if (const std::string text = DeleteFailText(result.SlotOrCode); !text.empty())
        Message(Game::ZelkTexts::Format(text));
    if (DeleteFailOpensWindow(result.SlotOrCode))
        Modal(DeleteFailWindowLabel, "Karakter silme başarısız! Şifre yanlış!", "I.SECIM.SIL.RET");
}

void ZelkW5LoginUi::UpdateDelete()
{
    if (_delPending && ZelkW5Time::Now() - _delSentAt > DeleteTimeoutSeconds) {
        _delPending = false;
        Modal(DeleteTimeoutModal, "Karakter değiştirilirken süre doldu, lütfen oyunu tekrar başlatın!", FlowRule);
        // Set after Modal, which overwrites the action with its own. From then on the box's button
        // quits the game.
        _modalAction = &QuitGame;
    }
    // Neither question outlives the select screen.
    if (_current != Screen::Select) {
        _delConfirm->SetActive(false);
        _delPw->SetActive(false);
    }
    // The answer can no longer be expected once the client has left character selection. The box
    // is left out if the phase is Failed, another box is up or the player closed the connection.
    // After a timeout above, _delPending is already false, so the two boxes don't meet.
    if (_delPending && _client->Phase != NetPhase::CharSelect) {
        _delPending = false;
        if (_client->Phase != NetPhase::Failed && !ModalShown() && !_client->ClosedByPlayer)
            Modal(ConnectFailedModal,
                  "Oyun internetten kopmuştur, lütfen bağlantınızda bir problem olup olmadığını kontrol ediniz!", FlowRule);
    }
}

// ---- questions of others

bool ZelkW5LoginUi::DeleteKeyAllowed() const
{
    // The key must not start a deletion behind an open dialog.
    if (DialogOpen())
        return false;
    const Ref<InputField> field = InputField::Current();
    return !field || !field->IsFocused();    // there the key deletes a letter
}

bool ZelkW5LoginUi::DeleteConfirmShown() const { return _delConfirm->MyNode().ActiveSelf(); }
bool ZelkW5LoginUi::DeletePasswordShown() const { return _delPw->MyNode().ActiveSelf(); }
bool ZelkW5LoginUi::DeleteButtonEnabled() const { return _delBtn->Interactable(); }

}
