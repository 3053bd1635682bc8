#include "UI/Trade/ZelkW5StallUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkLinkHover.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5MoneyInput.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkUiText::T;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;
namespace Kit = ZelkW5KitYapi;
namespace Limits = Protocol::Game::StallLimits;

namespace {

const ZelkW5FeatureHook<ZelkW5StallUi> hook("W5Tezgah");

constexpr float Width = 333.75f, Slot = 54, Gap = 4, Pad = 24, Inner = Width - 2 * Pad, NameY = 46, GridY = 78, TextSize = 15,
                ButtonW = 110;
const Color StallColor = Color::Of(154, 196, 172), LabelColor = Color::Of(208, 229, 214), CaptionColor = Color::Of(255, 255, 204);

ZelkW5Skin::Kademe TierOf(const ZelkW5Button& button)
{
    using enum ZelkW5Skin::Kademe;
    return button.MyNode().Name == "BTNEND" ? Tehlikeli : button.kind == ZelkW5Button::Kind::Primary ? Birincil : Ikincil;
}

}

bool ZelkW5StallUi::Ready(const ZelkGameUi& ui) { return bool(ui.Items); }

void ZelkW5StallUi::Build()
{
    BuildSell();

    _buy = AddWindow("W5Tezgah_Alici", "W5.TZ.STAND", {Width, 304}, &ZelkW5StallUi::PressBuyX);
    _buyName = ZelkW5Ui::Text(TL("labelName", _buy->Body, Pad, NameY, Inner, 24), "", TextSize, StallColor, Align::Center);
    AddGrid(_buy, "gridItems", GridKind::Buy, Limits::PanelHeight, BuyCells);
    Kit::Button(
        _buy->Body, "btnClose", T("W5.TZ.BUY_CLOSE"), false, [this] { PressBuyX(); }, Width - Pad - ButtonW, 258, ButtonW);

    _bak = AddWindow("W5Tezgah_Depo", "W5.TZ.BAK_TITLE", {Width, 396}, &ZelkW5StallUi::PressBakX);
    AddGrid(_bak, "GRID_SPECIAL_ITEM", GridKind::Bak, Limits::BakHeight, BakCells);
    const auto take = [this] {
        TakeClicks++;
        _stall.Now()->TakeFromBak();
    };
    Kit::Button(_bak->Body, "BT_lingqu", T("W5.TZ.TAKE"), true, take, Width - Pad - ButtonW, 348, ButtonW);
    _buy->escCloses = _bak->escCloses = true;

    BuildPrice();
    _ghost = ZelkW5Ui::Img(ZelkW5Ui::R("TezgahSurukle", Scaled, {0.5f, 0.5f}, {}, {48, 48}), Color{});
    _ghost->MyNode().SetActive(false);
    ZelkW5KitKeep::On(Scaled, 1, TierOf);
}

Ref<ZelkW5Window> ZelkW5StallUi::AddWindow(const char* name, const char* title, Vec2 size, void (ZelkW5StallUi::*close)())
{
    const Ref<ZelkW5Window> window = ZelkW5Window::Create(Scaled, name, title, size);
    window->CloseRequest = [this, close] { (this->*close)(); };
    window->Body->Stretch();
    return window;
}

void ZelkW5StallUi::AddGrid(const Ref<ZelkW5Window>& window, const char* name, GridKind kind, int32_t rows,
                            std::vector<Ref<Cell>>& cells)
{
    const auto grid = ZelkW5SlotGrid::Create(window->Body, name, Pad, kind == GridKind::Bak ? NameY + 4 : GridY,
                                             Limits::PanelWidth, rows, Slot, Gap);
    for (int32_t i = 0; i < rows * Limits::PanelWidth; i++) {
        const Ref<Cell> cell = cells.emplace_back(Box::Create("H" + std::to_string(i), window->Body)->Add<Cell>());
        cell->Place({}, Slot, 0.01f);
        cell->grid = kind;
        cell->index = i;
        cell->slot = grid->AdoptCell(i % Limits::PanelWidth, i / Limits::PanelWidth, cell->Rect(), cell->icon, cell->count);
        cell->clicked = [this, cell](bool right) { OnClick(*cell, right); };
        cell->hovered = [cell](bool over) { Instance&& cell ? Instance->ShowTip(*cell, over) : void(); };
    }
}

void ZelkW5StallUi::BuildSell()
{
    constexpr float buttonsY = 380;
    _sell = AddWindow("W5Tezgah_Satici", "W5.TZ.STAND", {Width, 426}, &ZelkW5StallUi::PressX);
    const Ref<Box> body = _sell->Body;
    _name = ZelkW5Input::Create(TL("editStallName", body, Pad, NameY, Inner, 24), T("W5.TZ.NAME"))->field;
    _name->CharacterLimit = 10;
    AddGrid(_sell, "gridItems", GridKind::Sell, Limits::PanelHeight, SellCells);
    _brief = ZelkW5Ui::Text(TL("labelBrief", body, Pad, 254, Inner, 22), "", TextSize, LabelColor);

    const Ref<Box> logBox = TL("ListBox", body, Pad, 280, Inner, 90);
    ZelkUiKit::Panel(logBox, Th().inkSoft.WithAlpha(0.55f), /*frame*/ false);
    Ref<ScrollView> scroll;
    _logContent = ZelkW5Ui::ScrollView(logBox, scroll, 19, /*fromTop*/ true);
    _log = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Satirlar", _logContent, 4, 2, 4, 0), "", TextSize, StallColor, Align::TopLeft);
    ZelkW5Ui::Wrap(_log, true);
    ZelkLinkHover::Attach(_log);
    logBox->Add<ZelkClickRelay>()->onLeft = [this] { ShowSaleTip(Engine::Input::Mouse()); };
    logBox->Add<ZelkHoverRelay>()->exit = &ZelkW5ItemTip::Hide;

    const auto edit = [this] {
        std::string why;
        _stall.Now()->Reprepare(why);
    };
    _start = Kit::Button(body, "BTNSTART", T("W5.TZ.OPEN"), true, [this] { StartStall(); }, Pad, buttonsY, ButtonW);
    _edit = Kit::Button(body, "btnzhengdun", T("W5.TZ.EDIT"), false, edit, Pad, buttonsY, ButtonW);
    Kit::Button(body, "BTNEND", T("W5.TZ.CLOSE"), false, [this] { EndStall(); }, Width - Pad - ButtonW, buttonsY, ButtonW);
}

void ZelkW5StallUi::BuildPrice()
{
    constexpr uint32_t captionText = 35325, rowTexts[] = {35326, 34827};
    constexpr float beyond = -2000, width = 400, fieldX = 140, rowY[] = {70, 104};
    _modal = ZelkW5Ui::Stretch("W5TezgahModal", Scaled, beyond, beyond, beyond, beyond);
    ZelkUiKit::Panel(_modal, {0, 0, 0, 0.45f}, /*frame*/ false);
    ZelkW5OverlayLayer::Make(_modal, -10);
    const Ref<Box> box = ZelkW5Ui::R("StallSellInput", _modal, {0.5f, 0.5f}, {}, {width, 190});
    ZelkW5Ui::Panel(box, /*shadow*/ true, /*opaque*/ true);
    ZelkW5Ui::Text(TL("lblCaption", box, Pad, 14, width - 2 * Pad, 22), ZelkW5Wording::Text(captionText), TextSize, CaptionColor);
    _total =
        ZelkW5Ui::Text(TL("LB_SinglePrice", box, Pad, 40, width - 2 * Pad, 22), "", TextSize, LabelColor, Align::MidlineRight);
    for (const bool points : {false, true}) {
        const Ref<Box> check = TL(points ? "chkPoint" : "chkMoney", box, Pad, rowY[points] + 2, 22, 22);
        _checks[points] = ZelkUiKit::Panel(check, {}, /*frame*/ false);
        _checks[points]->SetSprite(ZelkW5Ui::Circle());
        check->Add<ZelkClickRelay>()->onLeft = [this, points] { ClickMode(points); };
        ZelkW5Ui::Text(TL(points ? "lblPoint" : "lblMoney", box, Pad + 30, rowY[points], 84, 26),
                       ZelkW5Wording::Text(rowTexts[points]), TextSize, StallColor);
    }
    _money = ZelkW5MoneyInput::Create(TL("Tutar", box, fieldX, rowY[false], width - fieldX - Pad, 26), MaxGold);
    _money->gold->MyNode().Name = "edjin";
    _money->silver->MyNode().Name = "edyin";
    _money->copper->MyNode().Name = "edtong";
    _points = ZelkW5Input::Create(TL("edtPoint", box, fieldX, rowY[true], 155, 26), "", /*numeric*/ true, 0, MaxPoint);
    ZelkW5Ui::Img(TL("YUANBAO", box, fieldX + 159, rowY[true] + 3, 24, 20),
                  ZelkLayouts::SpriteOf("PlayerTradeDlg", "ChildWin41"));
    Kit::EvenRow(width, 144,
                 {Kit::Button(
                      box, "BTNOK", T("W5.TZ.OK"), true, [this] { ClickPriceOk(); }, 0, 0),
                  Kit::Button(box, "BTNCANCEL", T("W5.TZ.CANCEL"), false, [this] { ClickPriceCancel(); }, 0, 0)});
    ZelkW5Esc::Register(this, ZelkW5Esc::Modal, [this] { return PriceShown(); }, [this] { return ClickPriceCancel(), true; });
    _modal->SetActive(false);
}

}
