/*
 * Shows the items laid in for unbinding with the cost and an introduction, leaving the cells to
 * WorkPane and the work to the ZelkUnbind module. A request from the module opens the window
 * through Show, and its other signals lead to Redraw, which reads everything afresh. Buttons
 * arrive in Click by name, and a used item arrives in HandleUse, which moves it into the pane or
 * back to the bag. Hide tells the module of the closing.
 */
#include "UI/Services/ZelkW5UnbindUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkUnbind.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkUnbind;
using ZelkW5Pieces::Caption;

namespace {

constexpr int32_t OwnSheet = 750, CloseSheet = 755;

const UiPart unbindPart = OnOwnRoot<ZelkW5UnbindUi>("W5BagCoz");
// Both functions check Instance, since the claim exists from program start and the window may not.
const ZelkItemClaim unbindClaim(
    ZelkItemClaim::Unbind,
    [](ZelkItemCell& cell) { return ZelkW5UnbindUi::Instance && ZelkW5UnbindUi::Instance->HandleUse(cell); },
    [](ZelkItemCell& cell) { return ZelkW5UnbindUi::Instance && ZelkW5UnbindUi::Instance->Takes(cell); });

// Each state is a suffix to the picture's name: UB_Bag gives UB_BagU, UB_BagD, UB_BagL and
// UB_BagG.
SheetArt::ButtonPictures Pictures(int32_t sheet, const std::string& name)
{
    const auto of = [&](const char* state) { return ZelkSheets::Named(sheet, name + state); };
    return {of("U"), of("D"), of("L"), of("G")};
}

}

ZelkW5UnbindUi::ZelkW5UnbindUi()
    : _m(Systems::Running<ZelkUnbind>, [this](ZelkUnbind& unbind) {
          return AllOf(unbind.WindowRequested.Subscribe([this] { Show(); }), unbind.ParamsChanged.Subscribe([this] { Redraw(); }),
                       unbind.Result.Subscribe([this](int32_t) { Redraw(); }),
                       unbind.Items.PanelChanged.Subscribe([this](int32_t panel) {
                           // Changes in other panels don't touch this window, so they cause no
                           // redraw.
                           if (panel == ZelkUnbind::Panel)
                               Redraw();
                       }));
      })
{}

bool ZelkW5UnbindUi::Ready(const ZelkGameUi& ui) { return bool(ui.Items); }
bool ZelkW5UnbindUi::ArtLoaded() { return ZelkSheets::Named(OwnSheet, "TY_unbind_bg") != nullptr; }

void ZelkW5UnbindUi::Build()
{
    using ZelkW5Ui::TL;
    _pane.panel = ZelkUnbind::Panel;
    _pane.BuildWindow(Scaled, "W5BagCoz_Pencere", Win);
    const Ref<Box> win = _pane.win;
    SheetArt::Ground(win, "PIC_background", ZelkSheets::Named(OwnSheet, "TY_unbind_bg"));
    SheetArt::PicBtn(TL("BN_close", win, 325, 11, 26, 23), Pictures(CloseSheet, "FL_Close"), [this] { Click("close"); });
    SheetArt::PicBtn(TL("BN_toBag", win, 173, 249, 77, 25), Pictures(OwnSheet, "UB_Bag"), [this] { Click("bag"); });
    SheetArt::PicBtn(TL("BN_unbind", win, 253, 249, 75, 23), Pictures(OwnSheet, "UB_Unbind"), [this] { Click("unbind"); });
    // Two rows of three, numbered along the row: item_0 is at (88, 84), item_3 begins the second
    // row at (88, 143) and item_5 ends it at (240, 143).
    for (const float y : {84.0f, 143.0f})
        for (const float x : {88.0f, 166.0f, 240.0f}) {
            const std::string name = "item_" + std::to_string(_pane.cells.size());
            ZelkW5KitYapi::CellFrame(win, name + "_BACK", x, y)->SetSize({44, 44});
            _pane.AddCell(name, {x, y}, 44, Ui);
        }
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // The buttons are pictures, and their words are laid over them: L_toBag spans x 175 to 248,
    // inside BN_toBag with 173 to 250.
    SheetArt::Word(TL("L_title", win, 50, 10, 272, 26), "W5.BAGCOZ.TITLE", 18);
    SheetArt::Word(TL("L_toBag", win, 175, 249, 73, 25), "W5.AKTARIM.TO_BAG", 13);
    SheetArt::Word(TL("L_unbind", win, 255, 249, 71, 23), "W5.BAGCOZ.UNBIND", 13);
    Caption(win, "L_cost", {14, 215, 138, 17}, ZelkUiText::T("W5.BAGCOZ.COST"),
            {.size = 12, .color = look.gold, .align = Align::MidlineRight});
    _cost = SheetArt::Text(TL("L_tongbao", win, 160, 215, 128, 17));
    _intro = SheetArt::Paragraph(TL("L_intro", win, 14, 282, 344, 88));    // below the buttons, within the frame

    KeepDressed();
    // Passes false, because Escape is not the close button; Click passes true.
    CloseOnEscape([this] { return Open(); }, [this] { Hide(false); });
    CountAsLeftWindow(&win->MyNode(), [this] { return Open(); }, [this] { Hide(false); });
    Base::Log::Info("[W5-BAGCOZ] kuruldu");
}

void ZelkW5UnbindUi::Update()
{
    // Called for its effect on the follower, which has to hear WindowRequested while the window is
    // closed.
    _m.Now();
    // A scene change leaves the window open. In other phases just the pane is hidden, and the
    // module is not told.
    if (Open() && Ui->client->Phase != Net::NetPhase::InWorld && Ui->client->Phase != Net::NetPhase::LoadingScene)
        _pane.Hide();
    Engine::Rest();
}

// The pane opens first, because Redraw returns at once while it is closed. The module hears of the
// opening before its cost is read.
void ZelkW5UnbindUi::Show()
{
    _pane.Show(Ui);
    if (ZelkUnbind* unbind = _m.Now())
        unbind->Opening();
    Redraw();
}

void ZelkW5UnbindUi::Hide(bool closeButton)
{
    // The pane reports whether there was something to hide, so a repeated call, such as the one
    // from Destroyed, does not tell the module twice.
    if (ZelkUnbind* unbind = _pane.Hide() ? _m.Now() : nullptr)
        unbind->Closed(closeButton);
}

void ZelkW5UnbindUi::Click(std::string_view name)
{
    ZelkUnbind* unbind = _m.Now();
    // Closing works without the module; the other two need it. Unknown names do nothing.
    if (name == "close")
        Hide(true);
    else if (name == "unbind" && unbind)
        unbind->Unbind();
    else if (name == "bag" && unbind)
        unbind->ToBag();
}

void ZelkW5UnbindUi::Redraw()
{
    const ZelkUnbind* unbind = _m.Now();
    if (!unbind || !Open())
        return;
    _pane.Refresh();
    // With nothing laid in, the cost stays blank instead of showing a number.
    _cost->SetText(unbind->Items.InPanel(ZelkUnbind::Panel).empty() ? "" : std::to_string(unbind->Cost()));
    _intro->SetText(ZelkW5Wording::Text(ZelkUnbind::IntroText));
}

bool ZelkW5UnbindUi::HandleUse(ZelkItemCell& cell)
{
    // An item that the pane does not take, or a missing module, gives false and changes nothing.
    ZelkUnbind* unbind = Takes(cell) ? _m.Now() : nullptr;
    if (!unbind)
        return false;
    // A cell of the pane sends its item back; a cell from elsewhere puts its item in.
    _pane.Owns(cell) ? _pane.ToBag(cell.Item(), "bagcoz") : unbind->Put(cell.Item(), -1);
    return true;
}

std::string ZelkW5UnbindUi::CostText() const { return _cost->Text(); }
std::string ZelkW5UnbindUi::IntroText() const { return _intro->Text(); }

}
