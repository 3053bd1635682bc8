/*
 * Builds the window for sending a rose announcement once, and leaves it inactive until it is
 * opened. The plate and the bouquet serve as drag handles, two fields take the name and the
 * message, and two buttons lead to Send and Hide. Escape is registered last and closes through the
 * same Hide as the cancel button.
 */
#include "UI/Chat/ZelkW5EnounceUi.h"

#include "Base/Log.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Chat/ZelkW5EnounceModel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;

namespace {

const UiPart enouncePart = OnOwnRoot<ZelkW5EnounceUi>("W5GulIlani", InBothLooks);

// Both fields share these settings: Escape doesn't bring back the earlier text, and focus doesn't
// select everything, so a half-written announcement isn't lost by the next key.
Ref<InputField> TextBox(const Ref<Box>& box, int limit)
{
    const Ref<InputField> field = ZelkW5Input::Create(box)->field;
    field->CharacterLimit = limit;
    field->RestoresOnEscape = false;
    field->SelectsAllOnFocus = false;
    field->TextLabel()->SetFontSize(Th().sizeBody);
    return field;
}

void MakeHandle(const Ref<Box>& handle, const Ref<Box>& window)
{
    // The image is invisible but takes the pointer, which lets the whole area of the handle be
    // grabbed. The drag moves the window, not the handle itself.
    Img(Stretch("Tutamak", handle), Color{0, 0, 0, 0})->PointerTarget = true;
    handle->Add<ZelkW5WindowDragAny>()->target = window;
}

}

void ZelkW5EnounceUi::Build()
{
    Window = R("EnounceEXRoseDlg", Scaled, {0.5f, 1}, {}, {ZelkW5EnounceModel::WinW, ZelkW5EnounceModel::WinH}, {0.5f, 1});
    Window->Add<ZelkW5ScaleCapGrows>();
    Plate = TL("W5Plaka", Window, 120, 4, 500, 175);
    Panel(Plate, /*shadow=*/true, /*opaque=*/true);
    MakeHandle(Plate, Window);
    Bouquet = TL("Buket", Window, 0, 0, 175, 183);
    _bouquetImg = Img(Bouquet, nullptr);
    // The plate begins at 120, so the bouquet to its left needs a handle of its own, from 28 to
    // 115.
    ClickArea = TL("click_area1", Window, 28, 7, 87, 166);
    MakeHandle(ClickArea, Window);

    // Both captions start empty; only their place, size and colour are settled here.
    SendToLabel = Caption(Window, "send_to_label", {180, 10, 56, 28}, "",
                          {.size = Th().sizeBody, .color = ZelkW5Theme::H(ZelkW5EnounceModel::ColLabel)});
    PraiseLabel = Caption(Window, "praise_label", {180, 54, 56, 28}, "",
                          {.size = Th().sizeBody, .color = ZelkW5Theme::H(ZelkW5EnounceModel::ColPraise)});
    NameField = TextBox(TL("send_to_edit", Window, 240, 10, 364, 28), ZelkW5EnounceModel::NameMax);
    NameField->Focused.Subscribe<&ZelkW5EnounceUi::FocusName>(this);
    ContentField = TextBox(TL("content_edit", Window, 240, 54, 364, 72), ZelkW5EnounceModel::TextMax);
    ContentField->Focused.Subscribe<&ZelkW5EnounceUi::FocusContent>(this);
    // The message wraps over several lines, but Return submits it instead of starting a new line.
    ContentField->LineMode = InputField::Lines::ManyReturnSubmits;
    ContentField->TextLabel()->SetWrap(true);
    ContentField->TextLabel()->SetAlign(Align::TopLeft);
    ContentField->Viewport()->Stretch(8, 4, 8, 4);

    constexpr float Right = 604, ButtonY = 138;
    using ZelkW5KitYapi::BtnGap, ZelkW5KitYapi::BtnH;
    OkButton = ZelkW5Button::Create(Window, "send_btn_rose", ZelkNoticeOut::T(ZelkW5EnounceModel::OkText),
                                    ZelkW5Button::Kind::Primary, [this] { Send(); });
    CancelButton = ZelkW5Button::Create(Window, "cancel_btn_rose", ZelkNoticeOut::T(ZelkW5EnounceModel::CancelText),
                                        ZelkW5Button::Kind::Ghost, [this] { Hide(); });
    // Both buttons must exist before their common width can be found. They are then laid out from
    // the right edge at 604, where the fields end too (240 + 364): cancel first, and OK one width
    // and a gap further left.
    const float width = ZelkW5KitYapi::CommonWidth({OkButton, CancelButton});
    PlaceTL(CancelButton->Rect(), Right - width, ButtonY, width, BtnH);
    PlaceTL(OkButton->Rect(), Right - 2 * width - BtnGap, ButtonY, width, BtnH);

    ZelkW5UiFx::AutoOpen(Window)->SetActive(false);
    const auto close = [this] {
        Hide();
        return true;
    };
    // The open state and the opening time are handed over as functions, so they are read when
    // needed and not frozen at the moment of building.
    ZelkW5Esc::Register(this, ZelkW5Esc::Window, [this] { return Open(); }, close, [this] { return OpenedAt; });
    Base::Log::Info("[W5-GUL-ILANI] gül ilanı gönderme penceresi kuruldu");
}

}
