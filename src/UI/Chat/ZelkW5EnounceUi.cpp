/*
 * Runs the window in which a player says to whom a rose goes and writes its words. A click in the
 * bag comes in through BagClick, Show fills the window for that item, and Send hands the item and
 * both texts to Sender. Between opening and sending only the item's Erid and Type are kept, so the
 * item itself is looked up again when it goes out. NameFocused and TextFocused tell a hint in a
 * box from entered words, and each Show that succeeds sets them anew.
 */
#include "UI/Chat/ZelkW5EnounceUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkW5EnounceModel.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkInventory;

namespace {

void Fill(const Ref<InputField>& field, std::string_view text, const char* color)
{
    field->SetText(text);
    field->SetCaretPosition(0);
    field->TextLabel()->SetColor(ZelkW5Theme::H(color));
}

}

// Replaceable, so that a test can stand in for the chat module. A missing module comes back as a
// refusal with its reason, which Send treats like any other.
decltype(ZelkW5EnounceUi::Sender) ZelkW5EnounceUi::Sender =
    [](const ItemRef& item, const std::string& name, const std::string& content, bool nameEntered, bool contentEntered) {
        return ChatModule() ? ChatModule()->SuperEnounce(item, name, content, nameEntered, contentEntered) : "sohbet modülü yok";
    };

decltype(ZelkW5EnounceUi::ItemByErid) ZelkW5EnounceUi::ItemByErid = [](uint32_t erid) -> ItemRef {
    return erid != NoItem && ZelkInventory::Instance ? ZelkInventory::Instance->Find(erid) : nullptr;
};

// True means the click is used up, even if there is no window or Show turns the item down. Null
// and items that are no enounce items give false and stay with the caller.
bool ZelkW5EnounceUi::BagClick(const ItemRef& item)
{
    if (!item || !ZelkW5EnounceModel::IsEnounceItem(item->ExcelId))
        return false;
    if (Instance)
        Instance->Show(item);
    else
        Base::Log::Info("[W5-GUL-ILANI] pencere yok (W5 kurulmadı): {0}", item->ExcelId);
    return true;
}

// Both checks come before anything in the window changes, so a refused item leaves an open window
// as it was; only DeadClicks counts it.
bool ZelkW5EnounceUi::Show(const ItemRef& item)
{
    if (!item)
        return false;
    const int32_t type = ZelkW5EnounceModel::TypeOf(item->ExcelId);
    if (!ZelkW5EnounceModel::IsRose(type)) {
        DeadClicks++;
        Base::Log::Info("[W5-GUL-ILANI] {0} tür {1}: TR'de ölü 宣言 eşyası (UIFX-30-TABLO) — pencere açılmaz, paket gitmez",
                        item->ExcelId, type);
        return false;
    }
    // Type has to be set before ShowBouquet and ResetBoxes, as both choose by it.
    Erid = item->Erid;
    Type = type;
    ShowBouquet();
    SendToLabel->SetText(ZelkW5Wording::Text(ZelkW5EnounceModel::SendToText));
    PraiseLabel->SetText(ZelkW5Wording::Text(ZelkW5EnounceModel::PraiseText));
    ResetBoxes();

    Window->SetPosition({0, -ZelkW5EnounceModel::Top(RefH, ZelkW5EnounceModel::WinH, /*rose=*/true)});
    // The message balls are lifted after the root, so that where both share a parent they stay on
    // top of the window.
    Root->MyNode().SetLastSibling();
    if (Ui->MsgBalls)
        Ui->MsgBalls->MyNode().SetLastSibling();
    Window->SetActive(true);
    OpenedAt = Engine::Time::Unscaled();
    Shows++;
    return true;
}

// RoseBouquetArt returns the picture and writes its upper left corner into topLeft. Without art
// the image is switched off and the box keeps its old place.
void ZelkW5EnounceUi::ShowBouquet()
{
    constexpr float SmallRoseTop = -7;
    Vec2 topLeft;
    const std::shared_ptr<Sprite> art = ZelkW5TianyinUi::RoseBouquetArt(Type, topLeft);
    _bouquetImg->SetSprite(art);
    _bouquetImg->SetEnabled(bool(art));
    if (art)
        ZelkW5Ui::PlaceTL(Bouquet, topLeft.X, Type == ZelkW5EnounceModel::RoseSmall ? SmallRoseTop : topLeft.Y, art->Size().X,
                          art->Size().Y);
    Bouquet->MyNode().SetLastSibling();
}

/// A small rose says its own words.
void ZelkW5EnounceUi::ResetBoxes()
{
    // TextFocused starts true for a small rose, so its fixed words count as entered and
    // FocusContent doesn't blank them.
    const bool fixedWords = Type == ZelkW5EnounceModel::RoseSmall;
    NameField->Deactivate();
    ContentField->Deactivate();
    NameFocused = false;
    TextFocused = fixedWords;
    Fill(NameField, ZelkNoticeOut::T(ZelkW5EnounceModel::NameCaption), ZelkW5EnounceModel::ColCaption);
    Fill(ContentField, ZelkNoticeOut::T(fixedWords ? ZelkW5EnounceModel::SmallRoseText : ZelkW5EnounceModel::ContentCaption),
         fixedWords ? ZelkW5EnounceModel::ColContent : ZelkW5EnounceModel::ColCaption);
    ContentField->SetInteractable(!fixedWords);
    ContentField->ReadOnly = fixedWords;
}

// Only the first focus after a reset clears the hint: exchange returns the old flag, so later
// focuses keep what was typed.
void ZelkW5EnounceUi::FocusName()
{
    if (!std::exchange(NameFocused, true))
        Fill(NameField, "", ZelkW5EnounceModel::ColName);
}

void ZelkW5EnounceUi::FocusContent()
{
    if (!std::exchange(TextFocused, true))
        Fill(ContentField, "", ZelkW5EnounceModel::ColContent);
}

// The flags go along with the texts because an untouched box returns its hint as text: a name box
// never entered sends the caption with nameEntered false.
void ZelkW5EnounceUi::Send()
{
    const Base::Refusal refusal = Sender(ItemByErid(Erid), NameText(), ContentText(), NameFocused, TextFocused);
    LastWhy = refusal.Why();
    // A refusal leaves the window open with its texts, so the player can change them and try
    // again.
    if (!ZelkNotice::Tell("ilan", refusal))
        Hide();
}

void ZelkW5EnounceUi::Hide()
{
    if (!Window->MyNode().ActiveSelf())
        return;
    NameField->Deactivate();
    ContentField->Deactivate();
    Window->SetActive(false);
    Erid = NoItem;
}

// A window still playing its closing effect counts as closed, so HitPanels offers no panels then
// and Update doesn't hide it again.
bool ZelkW5EnounceUi::Open() const { return Window && Window->MyNode().ActiveSelf() && !ZelkW5UiFx::IsClosing(Window); }

void ZelkW5EnounceUi::Update()
{
    if (Open() && ChatModule() && !ChatModule()->Link.InWorld)
        Hide();
    Engine::Rest();
}

// ---- for tests

void ZelkW5EnounceUi::ClickName()
{
    NameField->Activate();
    FocusName();
}

void ZelkW5EnounceUi::ClickContent()
{
    if (!ContentActive())
        return;
    ContentField->Activate();
    FocusContent();
}

// The click takes the hint away first; emptying the box after it makes the text replace what an
// earlier call typed.
void ZelkW5EnounceUi::TypeName(std::string_view text)
{
    ClickName();
    NameField->SetText("");
    NameField->Insert(text);
}

void ZelkW5EnounceUi::TypeContent(std::string_view text)
{
    if (!ContentActive())
        return;
    ClickContent();
    ContentField->SetText("");
    ContentField->Insert(text);
}

void ZelkW5EnounceUi::PressSend() { OkButton->button->Clicked.Raise(); }
void ZelkW5EnounceUi::PressCancel() { CancelButton->button->Clicked.Raise(); }
std::string ZelkW5EnounceUi::NameText() const { return NameField->Text(); }
std::string ZelkW5EnounceUi::ContentText() const { return ContentField->Text(); }
Color ZelkW5EnounceUi::NameColor() const { return NameField->TextLabel()->Color(); }
Color ZelkW5EnounceUi::ContentColor() const { return ContentField->TextLabel()->Color(); }
bool ZelkW5EnounceUi::ContentActive() const { return ContentField->Interactable(); }
std::string ZelkW5EnounceUi::OkCaption() const { return OkButton->label->Text(); }
std::string ZelkW5EnounceUi::CancelCaption() const { return CancelButton->label->Text(); }

}
