/*
 * Builds the private chat's windows from dialogs and joins their controls to the chat's methods.
 * Create makes the chat window, moves kept records into it, adds the list, input, portraits, skin
 * and handlers, and leaves it hidden. The record view and the tab of a minimised chat are made by
 * BuildRecord and BuildMini, and the tip by BuildTip. Many handlers hold a reference to their Win,
 * so a Win lives behind a unique_ptr and has to outlive the controls that can call it.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Base/Log.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkChatGfx.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Engine::Ui::RectMask;
using Win = ZelkW5PrivateChat::Win;
using ZelkLayouts::OnClick;

namespace {

constexpr uint32_t HintText = 75913, AddFriendTip = 4145, InviteTip = 10919;
constexpr float LineSize = 12, SmallestText = 9;

// Null when the dialog can't be placed, which each caller has to check. Otherwise it stands in the
// middle of its parent.
Ref<ZelkUiWindow> PlaceDialog(const Ref<Box>& parent, std::string_view dialog, std::string name)
{
    const Ref<ZelkUiWindow> window = ZelkLayouts::Place(parent, dialog, Middle, {});
    if (window) {
        window->MyNode().Name = std::move(name);
        ZelkW5Ui::Place(&window->Rect(), Middle, Middle, {});
    }
    return window;
}

// An unseen image that takes the pointer, so that clicks and drags land on the box and don't fall
// through its empty parts.
void CatchPointer(const Ref<Box>& box) { ZelkW5Ui::Img(box, Unseen)->PointerTarget = true; }

/// A text that grows downwards and scrolls in its box.
Ref<Label> ScrolledText(const Ref<Box>& list, Ref<Engine::Ui::ScrollView>& scroll)
{
    // The mask cuts the text at the box. The label below takes no pointer, so the catcher on the
    // list is what receives it.
    list->Add<RectMask>();
    CatchPointer(list);
    const Ref<Box> content = ZelkW5Ui::TopStrip("Icerik", list, 0, 0, 0, 0);
    // With the pivot at the upper edge, a change of height by the fitter moves only the lower one.
    content->SetPivot({0.5f, 1});
    const Ref<Label> text = ZelkUiKit::Text(content, "", LineSize, Color(), Align::TopLeft);
    text->PointerTarget = false;
    ZelkChatGfx::Prepare(text);
    content->Add<Engine::Ui::TextFitter>();
    scroll = list->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(content);
    scroll->Step = 20;
    return text;
}

// The text lies in a masked area a little smaller than the box, while the whole box catches the
// pointer, so a click on the margin reaches the field too.
Ref<InputField> BuildInput(const Ref<Box>& control)
{
    const Ref<Box> box = ZelkW5Ui::Stretch("Giris", control), area = ZelkW5Ui::Stretch("Alan", box, 3, 2, 3, 2);
    CatchPointer(box);
    area->Add<RectMask>();
    const Ref<InputField> input = box->Add<InputField>();
    input->SetTextLabel(ZelkUiKit::Text(ZelkW5Ui::Stretch("Yazi", area), "", LineSize, Color(), Align::TopLeft));
    input->LineMode = InputField::Lines::ManyReturnBreaks;
    input->CharacterLimit = int(ZelkW5PrivateChat::MaxInput);
    input->SelectsAllOnFocus = false;    // what was typed must outlive a click on an emoticon
    input->RestoresOnEscape = false;
    return input;
}

// Keeps each caption on one line: it shrinks from its own size down to 9, then ends in an
// ellipsis. The max keeps the range from turning round: a style size of 14 gives 9 to 14, a size
// of 8 gives 9 to 9.
void FitCaptions(ZelkUiWindow& window)
{
    for (const char* name : {"LABEL_NAME", "Label_OtherName", "Label_OtherLevel", "Label_MyName", "Label_MyLevel", "tip_info"})
        if (const Ref<Label> label = window.Text(name)) {
            label->SetColor(Color());
            label->SetAlign(Align::MidlineLeft);
            label->SetWrap(false);
            label->SetAutoSize(SmallestText, std::max(SmallestText, label->Style().Size));
            label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        }
    // The loop has already treated this label; here its range becomes 9 to 12, whatever its style
    // says.
    if (const Ref<Label> hint = window.Text("tip_info")) {
        hint->SetText(ZelkMobileHud::Wanted() ? Markup() : ZelkW5Wording::Text(HintText));    // it names keys
        hint->SetAutoSize(SmallestText, LineSize);
    }
}

}

// Null when the dialog is missing, and then no Win is added. Otherwise _wins owns the Win and the
// caller only borrows it. There should be no Win for this gid yet, as a second call would add
// another.
Win* ZelkW5PrivateChat::Create(uint32_t gid)
{
    const Ref<ZelkUiWindow> window = PlaceDialog(Container, "QQ_PRIVATE_CHAT", Base::Format("OzelSohbet_{0}", gid));
    if (!window) {
        Base::Log::Warning("[W5-OZEL] eksik pencere: QQ_PRIVATE_CHAT (ZelkUiImporter)");
        return nullptr;
    }
    Win& win = *_wins.emplace_back(std::make_unique<Win>());
    win.gid = gid;
    win.w = window;
    // Records kept from before move in. The extract takes them out of _records, so they aren't
    // held in two places.
    if (auto kept = _records.extract(gid))
        win.records = std::move(kept.mapped());
    for (const char* unused :
         {"BTN_C", "BTN_D", "ICON", "PIC_HEAD_EMPTY_NV", "PIC_HEAD_EMPTY_NAN", "PIC_HEAD_LING_MEI", "PIC_HEAD_NEW_MAN"})
        window->Show(unused, false);
    window->Show("BN_GFX", ZelkChatGfx::Available());
    FitCaptions(*window);

    // The control's own label is switched off because the label in the new list draws the text.
    if (const Ref<Box> control = window->Get("LISTBOX_MSG")) {
        if (const Ref<Label> own = control->Find<Label>())
            own->SetEnabled(false);
        win.list = ZelkW5Ui::Stretch("Liste", control);
        win.text = ScrolledText(win.list, win.scroll);
        ChatLinkClick::On(win.text, std::bind_front(&ZelkW5PrivateChat::ClickList, this, std::ref(win)));
        // A link reacts to hovering if the chat box has a name for its id or this chat's _links
        // finds it.
        ZelkLinkHover::Attach(win.text, [this](const std::string& id) { return ZelkChatBox::LinkName(id) || _links.Find(id); });
    }
    if (const Ref<Box> control = window->Get("EDIT_MSG"))
        win.input = BuildInput(control);
    // The order counts: SkinWindow needs the scroll view and input made above, and KitDress paints
    // over boxes that BuildPortraits and SkinWindow have added, finding some by name.
    BuildPortraits(win);
    SkinWindow(win);
    Wire(win);
    KitDress(win);
    window->MyNode().SetActive(false);
    return &win;
}

void ZelkW5PrivateChat::Wire(Win& win)
{
    constexpr std::pair<const char*, void (ZelkW5PrivateChat::*)(Win&)> buttons[] = {
        {"BTN_CLOSE", &ZelkW5PrivateChat::Close},         {"BTN_CANCEL", &ZelkW5PrivateChat::Close},
        {"BTN_MINI", &ZelkW5PrivateChat::Minimise},       {"BTN_A", &ZelkW5PrivateChat::AddFriend},
        {"BTN_B", &ZelkW5PrivateChat::InviteTeam},        {"BN_GFX", &ZelkW5PrivateChat::OpenGfx},
        {"BTN_RECORD", &ZelkW5PrivateChat::ToggleRecord}, {"BTN_SAVE_RECORD", &ZelkW5PrivateChat::SaveRecord}};
    // The bound reference is to the Win itself, not a copy, so what a click changes is seen by the
    // other handlers.
    for (const auto& [name, action] : buttons)
        OnClick(win.w, name, std::bind_front(action, this, std::ref(win)));
    OnClick(win.w, "BTN_SEND", [this, &win] {
        ClickSend(win, /*ctrlEnter=*/false);
        if (win.input && !Engine::Input::FingerPoints())    // a finger would raise the keyboard over the answer
            win.input->Activate();
    });

    for (const auto& [name, tip] : {std::pair{"BTN_A", AddFriendTip}, {"BTN_B", InviteTip}})
        HudTips::Tip(win.w->Get(name), [id = tip] { return ZelkNoticeOut::T(id); });
    // The ground catches the pointer so that the window can be dragged by parts that have no
    // control of their own.
    CatchPointer(&win.w->Rect());
    win.w->Rect().Add<ZelkW5WindowDragAny>()->target = &win.w->Rect();
    // The condition keeps a hidden window from taking Escape away from others.
    ZelkW5Esc::Register(
        &win, ZelkW5Esc::Window, [&win] { return win.w->MyNode().Active(); },
        [this, &win] {
            Close(win);
            return true;
        });
}

// Called by ToggleRecord while there is no view. If the dialog is missing, win.rec stays null and
// the next toggle tries again.
void ZelkW5PrivateChat::BuildRecord(Win& win)
{
    win.rec = PlaceDialog(Container, "QQ_RECORD_SHOW", Base::Format("OzelSohbetKayit_{0}", win.gid));
    if (!win.rec)
        return;
    if (const Ref<Box> control = win.rec->Get("list"))
        win.recText = ScrolledText(ZelkW5Ui::Stretch("Liste", control, 4, 2, 4, 2), win.recScroll);
    // The view is only hidden, so the next toggle shows the same one with fresh text.
    OnClick(win.rec, "BN_EXIT", [view = win.rec] { view->MyNode().SetActive(false); });
    KitDressRecord(win);
    win.rec->MyNode().SetActive(false);
}

void ZelkW5PrivateChat::BuildTip()
{
    _tip = PlaceDialog(Container, "NUI_PRIVATE_CHAT_TIP", "OzelSohbetIpucu");
    if (!_tip)
        return Base::Log::Warning("[W5-OZEL] eksik pencere: NUI_PRIVATE_CHAT_TIP");
    CatchPointer(&_tip->Rect());
    MakeClickable(&_tip->Rect(), [this] { ClickTip(); });
    _tip->MyNode().SetActive(false);
}

// Gives nullopt without the dialog. The handlers capture the Win and not the Mini, because the
// Mini is returned by value and its address here wouldn't last.
std::optional<ZelkW5PrivateChat::Mini> ZelkW5PrivateChat::BuildMini(Win& win)
{
    Mini mini{.gid = win.gid, .w = PlaceDialog(Container, "QQ_PRIVATE_MINI", Base::Format("OzelSohbetSekme_{0}", win.gid))};
    if (!mini.w)
        return std::nullopt;
    if (const Ref<Label> name = mini.w->Text("LABEL_NAME")) {
        name->SetText(win.name);
        name->SetWrap(false);
    }
    CatchPointer(&mini.w->Rect());
    // The window comes back in the middle of its parent, wherever it had been dragged before.
    MakeClickable(&mini.w->Rect(), [this, &win] {
        RemoveMini(win.gid);
        win.w->Rect().SetPosition({});
        Show(win);
    });
    // Only the tab goes and the flag falls; the window isn't shown.
    OnClick(mini.w, "BTN_CLOSE", [this, &win] {
        RemoveMini(win.gid);
        win.mini = false;
    });
    KitDressMini(mini);
    return mini;
}

}
