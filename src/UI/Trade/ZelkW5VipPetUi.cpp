/*
 * Shows a pet's state and its list of functions in a window, and passes clicks on to the running
 * ZelkVipPet. Build makes all labels, rows and buttons once; Redraw then only fills, shows or
 * hides them, after each change the pet system reports and each time the window is shown. The list
 * drawn last stays in _functions, and a click on a row is looked up there by its index. Update
 * decides every frame whether the HUD button may be seen, and closes the window outside the world.
 */
#include "UI/Trade/ZelkW5VipPetUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Vip::ZelkVipPet;
using ZelkUiText::T;
namespace Kit = ZelkW5KitYapi;
namespace Fun = Protocol::Game::VipPetFun;

// A constant at namespace scope: its constructor enters the window among the parts of the
// interface before anything here is called.
const UiPart vipPetPart = OnOwnRoot<ZelkW5VipPetUi>("W5VipEvcil");

// The follower gets a way to find the running system and a way to subscribe to it. The
// subscription is what keeps an open window up to date without any polling in Update.
ZelkW5VipPetUi::ZelkW5VipPetUi()
    : _pets(Systems::Running<ZelkVipPet>, [this](ZelkVipPet& pets) { return pets.Changed.Subscribe([this] { Redraw(); }); })
{}

void ZelkW5VipPetUi::Build()
{
    // The heights hang together: three lines of the pet, the rules 94 below the first, the list
    // 120 below the rules, and 260 from there to the lower edge for the list and the buttons.
    const float top = Kit::HeaderH() + 10, rulesY = top + 94, listY = rulesY + 120;
    const auto window = Kit::Window(Scaled, "VipVetDlg", {W, listY + 260}, {0.5f, 0.5f}, {0.5f, 0.5f});
    WindowRect = &window->Rect();
    Kit::Header(window, T("W5.VIPEVCIL.TITLE"), "BtnClose")->Clicked.Add([this] { Hide(); });
    const auto line = [this](const char* name, float y, bool gold) {
        return Kit::Label(WindowRect, name, 18, y, W - 36, 22, Align::MidlineLeft, gold);
    };
    _name = line("LabelPetName", top, /*gold*/ true);
    const bool isPhone = ZelkW5Mobil::On();
    // 24.5 is about as wide as the lines can be spaced: the third then ends at top + 49 + 22 = top
    // + 71, and the title of the rules begins at top + 72.
    const float pitch = isPhone ? 24.5f : 22;
    _growth = line("LabelPetGrow", top + pitch, /*gold*/ false);
    _state = line("LabelPetState", top + 2 * pitch, /*gold*/ false);
    // Lies on the same spot as the pet's name. Redraw never has both active.
    _noPet = line("LabelNoPet", top, /*gold*/ true);
    _noPet->SetText(T("W5.VIPEVCIL.NONE"));
    line("PicRuleTitle", rulesY - 22, /*gold*/ true)->SetText(T("W5.VIPEVCIL.RULES"));
    const Ref<Label> rules =
        ZelkW5Pieces::Caption(WindowRect, "PetGrowRule1", {18, rulesY, W - 36, 92}, ZelkW5Wording::Text(TxtRule),
                              {.size = ZelkW5Ui::Th().sizeMin, .color = ZelkW5Ui::Th().txt2, .align = Align::TopLeft});
    // The text has 92 units of height, and the next title begins 98 below its top. A longer text
    // wraps and is then cut with an ellipsis, so that it doesn't run into that title.
    ZelkW5Ui::Wrap(rules, true);
    rules->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    line("PicFunTitle", listY - 22, /*gold*/ true)->SetText(T("W5.VIPEVCIL.FUNS"));
    const Ref<Box> frame = ZelkW5Ui::TL("FunList", WindowRect, 10, listY, W - 20, 208);
    ZelkW5Ui::Img(frame, Color{0, 0, 0, ZelkW5Ui::Th().listAlpha});
    const float rowHeight = isPhone ? 51 : RowH;
    // Six rows of 34 and a margin of 4 make 208, exactly the frame. With the phone's rows of 51
    // the page is 310 high, more than the frame shows at once.
    const Ref<Box> list = ZelkW5Mobil::Page(frame, {W - 20, 4 + rowHeight * float(Rows)});
    for (size_t i = 0; i < Rows; i++) {
        const Ref<Box> row = ZelkW5Ui::TL("Satir" + std::to_string(i), list, 0, 2 + rowHeight * float(i), W - 20, rowHeight);
        // Every second row gets a background, and only when the theme has a window kit.
        if (const auto& kit = ZelkW5Ui::Th().win; kit && i % 2 == 1)
            ZelkW5Ui::Img(row, kit->rowBg, Color{}.WithAlpha(ZelkW5Ui::Th().rowAlpha));
        // The button captures the row's index and no function, since Redraw may put another
        // function into the same row. The text ends at 484, ten units before the button at 494.
        _rows[i] = {
            row, Kit::Label(row, "PetFunTxt", 10, 0, 474, rowHeight),
            Kit::Button(
                row, "BtnUse", T("W5.VIPEVCIL.USE"), false, [this, i] { FunClicked(i); }, W - 126, (rowHeight - Kit::BtnH) / 2)};
    }
    _ops = Kit::ButtonRow(WindowRect, listY + 222,
                          {{"BtnOp0", T("W5.VIPEVCIL.SHOW"), [this] { Op(ShowPet); }, Kit::Primary},
                           {"BtnOp1", T("W5.VIPEVCIL.HIDE"), [this] { Op(HidePet); }}});
    HudButton = Kit::SmallButton(Scaled, "VipEvcilDugmesi", T("W5.VIPEVCIL.HUD"), false, [this] { Toggle(); }, 140, 134);
    HudButton->label->SetAutoSize(12, 15);    // as large as its neighbours' on a phone, too
    ZelkW5OnWorld::KeepBelowWindows(HudButton->Rect());
    // Escape is bound to the state of the window and not to that of the HUD button, which may stay
    // when the window closes.
    CloseOnEscape([this] { return Open(); }, [this] { Hide(); });
    KeepDressed();
    Hide();
    Base::Log::Info("[W5-VIPEVCIL] evcil penceresi kuruldu");
}

// Also answers before Build, when there is no window yet. ButtonShown needs the button and so may
// be asked only after Build.
bool ZelkW5VipPetUi::Open() const { return WindowRect && WindowRect->MyNode().ActiveSelf(); }
bool ZelkW5VipPetUi::ButtonShown() const { return HudButton->MyNode().ActiveSelf(); }
std::string ZelkW5VipPetUi::Head() const
{
    // Read back from the labels, so it tells what the player sees and not what the pet system
    // holds by now.
    return _noPet->MyNode().ActiveSelf() ? _noPet->Text() : _name->Text() + "\n" + _growth->Text() + "  " + _state->Text();
}
std::string ZelkW5VipPetUi::OpCaption(size_t k) const { return k < _ops.size() ? _ops[k]->label->Text() : ""; }
std::string ZelkW5VipPetUi::Row(size_t i) const { return i < _functions.size() ? _rows[i].Text->Text() : ""; }
bool ZelkW5VipPetUi::RowUsable(size_t i) const { return i < _functions.size() && _rows[i].Use->button->Interactable(); }

void ZelkW5VipPetUi::Hide()
{
    // Has to be asked before the window is made inactive. Update calls this every frame outside
    // the world, and the check lets the reordering happen only on a real closing.
    if (Open() && Ui->Chat)
        StandAbove(&Ui->Chat->MyNode());    // what is left is the button, which belongs below all windows
    WindowRect->SetActive(false);
}

void ZelkW5VipPetUi::Show()
{
    // A window that is open already keeps its place and its OpenedAt; it only comes to the front
    // and is redrawn.
    if (!Open()) {
        WindowRect->SetPosition({0, 20});
        OpenedAt = Engine::Time::Unscaled();
    }
    WindowRect->SetActive(true);
    ZelkW5Front::ToTop(&WindowRect->MyNode());
    Redraw();
}

void ZelkW5VipPetUi::Redraw()
{
    // Null both without a running system and without a pet. Either way the line for "no pet" takes
    // the place of the three others.
    const Vip::VipPetInfo* pet = _pets.Now() ? _pets.Now()->Pet() : nullptr;
    _noPet->MyNode().SetActive(!pet);
    for (const Ref<Label>& line : {_name, _growth, _state})
        line->MyNode().SetActive(pet);
    if (pet) {
        _name->SetText(
            Markup("{0} {1}   {2} {3}")
                .With(ZelkW5Wording::Text(TxtName), ZelkVipPet::PetName(pet), ZelkW5Wording::Text(TxtLevel), pet->Level));
        _growth->SetText(Markup("{0} {1}").With(ZelkW5Wording::Text(TxtGrowth), pet->Growth));
        _state->SetText(T("W5.VIPEVCIL.FOOD", pet->Food) + "   " + T(pet->IsShow ? "W5.VIPEVCIL.SHOWN" : "W5.VIPEVCIL.HIDDEN"));
    }
    // Also called without a pet. The result is kept because Row, RowUsable and FunClicked must
    // speak of the same list as the labels.
    _functions = ZelkVipPet::Functions(pet);
    for (size_t i = 0; i < Rows; i++) {
        // With four functions, rows 0 to 3 are active and 4 and 5 are hidden. Hidden ones keep
        // their old text, which is why Row checks against the list first.
        _rows[i].Rect->SetActive(i < _functions.size());
        if (i >= _functions.size())
            continue;
        const Vip::VipPetFunInfo& function = _functions[i];
        const bool used = ZelkVipPet::UsedToday(pet, function.Id);
        // Up to three pieces: the function's text, its cost in brackets if above zero, and a grey
        // remark when it was used today.
        _rows[i].Text->SetText(ZelkW5Wording::Text(uint32_t(function.TextId))
                               + (function.Cost > 0 ? Markup("  ({0})").With(function.Cost) : Markup())
                               + (used ? Markup("  <color=#999999>{0}</color>").With(T("W5.VIPEVCIL.USED")) : Markup()));
        // Use today locks only the functions that give an item or money. Any other kind keeps its
        // button, although its text carries the same remark.
        _rows[i].Use->button->SetInteractable(!used || (function.FunType != Fun::GetItem && function.FunType != Fun::GetMoney));
    }
}

void ZelkW5VipPetUi::FunClicked(size_t row)
{
    // Without a running system, or for a row past the end of the list, a click does nothing.
    if (_pets.Now() && row < _functions.size())
        ZelkNotice::Tell("vipevcil", _pets.Now()->Use(&_functions[row]));
}

void ZelkW5VipPetUi::Op(int32_t operation)
{
    // Indexed by Operation, so the order here must be that of the enum: Feed is AddFood, TakeAll
    // is DrawAll. A new operation needs its entry at the same position in both.
    constexpr Base::Refusal (ZelkVipPet::* requests[])() = {&ZelkVipPet::AddFood, &ZelkVipPet::Show, &ZelkVipPet::Hide,
                                                            &ZelkVipPet::DrawAll, &ZelkVipPet::Release};
    if (_pets.Now())
        ZelkNotice::Tell("vipevcil", (_pets.Now()->*requests[std::min<size_t>(size_t(operation), Release)])());
}

void ZelkW5VipPetUi::Update()
{
    const bool inWorld = _pets.Now() && Ui->client->Self;
    // Set before ButtonShown is asked below, so that the button is placed in the very frame in
    // which it appears.
    HudButton->MyNode().SetActive(inWorld && ZelkVipPet::ButtonVisible());
    if (!inWorld)
        Hide();
    if (const Ref<HudPlaces> hud = HudPlaces::Instance; ButtonShown() && hud && hud->MobileMenuTop) {
        // The player's frame is converted into the coordinates of Scaled, where the button lives.
        // A frame with its right edge at 200 and its top at 300 puts the button at 204, 292.
        const Engine::Rect frame =
            HudParts::RectIn(*hud->PlayerRect(), *Scaled);    // the tracker hangs below it: beside it, then
        ZelkW5Ui::Place(Box::Of(HudButton->MyNode()), {0.5f, 0.5f}, {0, 1}, {frame.Right() + 4, frame.Top() - 8});
    }
    Engine::Rest();
}

}
