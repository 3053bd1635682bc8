/*
 * Lays a new trade window over the legacy one, whose cells and buttons it adopts, so that clicks
 * still end in the legacy handlers. Create builds both sides, takes over the controls and hides
 * the old window; Dress later puts the skin on. From then on Tick copies the state of the trade
 * into the labels, curtains and buttons each time it runs. The look of each button is kept in _on,
 * which Look writes and the legacy side can ask for through SkinPressed. That hook and SkinRect
 * point back at this object, so the destructor clears them.
 */
#include "UI/Trade/ZelkW5TradeWin.h"

#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Trade/ZelkTrade.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5SlotGrid.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using ZelkUiText::T;
using ZelkW5Ui::Capitals;
using ZelkW5Ui::TL;
namespace Skin = ZelkW5Skin;

namespace {

const UiPart tradePart = OnWindows<ZelkW5TradeWin>(ZelkW5Windows::Place::Trade);

// The values index Controls, Captions and Tips and also give the button's row or column in
// AdoptButtons, so their order can't change alone.
enum Part { MoneyPart, PointsPart, LockPart, OkPart };
// The first index is the bool mine: row 0 is the peer, row 1 the player. The names are the legacy
// keys, letter case included.
constexpr const char* Controls[2][4] = {{"BTNBARGAINERMONEY", "BN_OTHERTONGBAO", "BTNBARGAINERLOCK", "btnBargainerOk"},
                                        {"btnSelfMoney", "bn_mytongbao", "btnSelfLock", "btnSelfOk"}};
constexpr const char* Captions[] = {"W5.WIN.TRADE_MONEY", "W5.WIN.TRADE_POINT", "W5.WIN.TRADE_LOCK", "W5.WIN.TRADE_OK"};
constexpr uint32_t Tips[] = {35295, 25604, 35294, 35297}, PointsTip = 35300;

}

std::unique_ptr<ZelkW5TradeWin> ZelkW5TradeWin::Build(ZelkW5Windows& host)
{
    return host.Ui ? Create(host.Scaled, host.Ui->Trade, &host) : nullptr;
}

// Gives null when there is nothing to build on. The host may be null; the window then has no
// tooltips.
std::unique_ptr<ZelkW5TradeWin> ZelkW5TradeWin::Create(const Ref<Box>& parent, const Ref<ZelkTradeUi>& legacy,
                                                       const Ref<ZelkW5Windows>& host)
{
    if (!parent || !legacy || !legacy->Win)
        return nullptr;
    auto self = std::make_unique<ZelkW5TradeWin>();
    self->Legacy = legacy;
    self->Win = ZelkW5Window::Create(parent, "W5Ticaret", "W5.PM.TRADE", {Width, Height});
    // Active only while it is put together; at the end it is turned off again and Tick opens it.
    self->Win->MyNode().SetActive(true);
    self->Win->Body->Stretch();
    self->CloseIsTextless = !self->Win->CloseButton->MyNode().FindBelow<Label>(true);
    // Closing is left to the legacy button's handlers. This window follows in Tick, once the
    // legacy one is no longer open.
    self->Win->CloseRequest = [legacy] { legacy->Buttons.at("btnClose")->Clicked.Raise(); };
    for (const bool mine : {false, true}) {
        self->BuildSide(mine, host ? host->Tip : nullptr);
        self->AdoptButtons(mine);
    }
    // Only the player's own buttons get tips, and without a host the loop doesn't run at all.
    for (size_t i = 0; host && i < std::size(Tips); i++)
        ZelkW5TipOn::Add(self->Buttons[Controls[true][i]]->Rect(), host->Tip, [i] { return ZelkNoticeOut::T(Tips[i]); })->above =
            i == LockPart;    // below it lies the money that is about to be locked
    // Both hooks hold a plain pointer. It stays valid when the unique_ptr is handed on, since the
    // object itself doesn't move.
    legacy->SkinRect = [skin = self.get()] { return skin->HitRect(); };
    legacy->SkinPressed = [skin = self.get()](std::string_view name) {
        // A name that was not adopted gives nullopt, which differs from a known button that is
        // off.
        return skin->Buttons.contains(name) ? std::optional(skin->IsOn(name)) : std::nullopt;
    };
    ZelkW5Windows::HideLegacy(&legacy->Win->MyNode());
    self->WhenDressed([window = self.get()] { window->Dress(); });
    self->Win->MyNode().SetActive(false);
    return self;
}

// The legacy UI can live longer than this skin, and its hooks would then call into a destroyed
// object.
ZelkW5TradeWin::~ZelkW5TradeWin()
{
    if (!Legacy)
        return;
    Legacy->SkinRect = {};
    Legacy->SkinPressed = {};
}

void ZelkW5TradeWin::BuildSide(bool mine, const Ref<ZelkW5Tooltip>& tip)
{
    // Sides is indexed by the same bool as Controls: 0 for the peer, 1 for the player.
    Side& side = Sides[mine];
    const std::string who = mine ? "Ben" : "Karsi";
    const float y = SideY(mine);
    const Ref<Box> band = TL("Serit" + who, Win->Body, Skin::Pad, y, Inner, HeadH);
    side.band = ZelkW5Ui::Img(band, Color{0, 0, 0, 0.3f});
    side.caption = Skin::Txt(TL("Taraf", band, 12, 0, 150, HeadH), T(mine ? "W5.WIN.TRADE_SELF" : "W5.WIN.TRADE_PEER"), 14,
                             Skin::Gold, Align::MidlineLeft, /*bold*/ true);
    side.name = Skin::Txt(TL("Ad", band, 120, 0, 180, HeadH), "", 17, mine ? Skin::GoldHi : Skin::Text, Align::MidlineLeft,
                          /*bold*/ true);
    side.caption->SetCharacterSpacing(1);
    side.name->SetOverflow(Engine::Ui::Overflow::Ellipsis);

    side.grid = ZelkW5SlotGrid::Create(Win->Body, "Izgara" + who, Skin::Pad, y + 48, 5, 2, Slot, Gap);
    // Each slot is kept with its legacy cell, because Tick reads the item from the cell and shows
    // its state on the slot.
    for (const auto& cell : Legacy->Cells)
        if (cell->mine == mine)
            side.cells.emplace_back(side.grid->AdoptCell(cell->x, cell->y, cell->Rect(), cell->icon, cell->count), cell);
    SlotsAdopted += int32_t(side.cells.size());
    // Made after the cells are adopted and stretched over the whole grid; Tick shows it while this
    // side is locked.
    side.curtain = ZelkW5Ui::Img(ZelkW5Ui::Stretch("W5Perde", Box::Of(side.grid->MyNode())), CurtainColor);

    side.money = ZelkW5MoneyRow::Create(TL("Para" + who, Win->Body, Skin::Pad, y + 170, Inner, MoneyH),
                                        Capitals("W5.WIN.MONEY_FREE"), 160, tip);
    const Ref<Box> points = TL("Puan" + who, Win->Body, Skin::Pad, y + 170 + MoneyH + MoneyGap, Inner, MoneyH);
    side.pointPlate = ZelkUiKit::Panel(points, {0, 0, 0, 0.28f}, /*frame*/ false);
    Skin::Txt(TL("Ad", points, 12, 3, 160, 24), Capitals("W5.WIN.POINTS"), 14, Skin::Gold, Align::MidlineLeft, /*bold*/ true);
    side.point = Skin::Txt(ZelkW5Ui::TR("Deger", points, 10, 3, 160, 24), "0", 16, Color::Of(246, 200, 0), Align::MidlineRight,
                           /*bold*/ true);
    // The peer's points have no tip, nor do the player's without a tooltip to show it in.
    if (mine && tip)
        ZelkW5TipOn::Add(points, tip, [] { return ZelkNoticeOut::T(PointsTip); });
}

void ZelkW5TradeWin::AdoptButtons(bool mine)
{
    using Kind = ZelkW5Button::Kind;
    for (const Part part : {MoneyPart, PointsPart, LockPart, OkPart}) {
        const char* name = Controls[mine][part];
        const Ref<Button> legacy = Legacy->Buttons.at(name);
        // Adopted first, because the places set below are meant within the new window's body.
        ZelkW5Ui::Adopt(Box::Of(legacy->MyNode()), Win->Body);
        Buttons[name] = ZelkW5Button::Style(legacy, Capitals(Captions[part]), part == OkPart ? Kind::Primary : Kind::Ghost);
        const float y = SideY(mine), top = y + HeadH + BodyGap;
        // The OK button sits in the side's head band. The others are stacked by part, or on mobile
        // money and points share a row: with ColW 100 and BtnGap 4 each is 48 wide, at 0 and 52.
        // That row ends at top + 58, so the lock button at top + 70 keeps 12 clear.
        if (part == OkPart)
            ZelkW5Ui::PlaceTL(Buttons[name]->Rect(), Width - Skin::Pad - OkW - 4, y + 3, OkW, 28);
        else if (!ZelkW5Mobil::On())
            ZelkW5Ui::PlaceTL(Buttons[name]->Rect(), ColX, top + (BtnH + BtnGap) * float(part), ColW, BtnH);
        else if (part == LockPart)    // a finger tells fewer rows apart
            ZelkW5Ui::PlaceTL(Buttons[name]->Rect(), ColX, top + 70, ColW, 46);
        else
            ZelkW5Ui::PlaceTL(Buttons[name]->Rect(), ColX + (ColW + BtnGap) / 2 * float(part), top + 12, (ColW - BtnGap) / 2, 46);
        Legacy->SkinOwned.insert(name);
    }
}

void ZelkW5TradeWin::Dress()
{
    Skin::DressWindow(Win);
    for (const Side& side : Sides) {
        Skin::DressPanel(side.band);
        // The name starts behind the caption, however long its translation is: a width of 80.3
        // rounds up to 81 and gives 107, which is 14 past the caption's end at 93. The width set
        // below stops short of the OK button.
        const float nameX = std::ceil(side.caption->PreferredWidth()) + 26;
        ZelkW5Ui::PlaceTL(&side.name->Box(), nameX, 0, Inner - nameX - OkW - 12, HeadH);
        std::ranges::for_each(side.grid->Slots(), ZelkW5BagWin::DressCellSlot);
        ZelkW5SkillWin::DressMoney(side.money);
        Skin::DressPanel(side.pointPlate, /*light*/ true);
    }
    Sides[true].band->SetColor({1, 0.86f, 0.55f, 0.95f});
    Skin::Divider(Win->Body, 58, SideY(1) - 13, Inner - 80);
    // Look skips a button whose state is unchanged, so the states noted earlier have to go before
    // all are set to off. Tick then brings back the real ones.
    _on.clear();
    for (const auto& [name, button] : Buttons)
        Look(name.c_str(), false);
    for (const Ref<Box>& box : {Legacy->AskRect, Legacy->MoneyBoxRect, Legacy->PointBoxRect})
        DressBox(box);
}

void ZelkW5TradeWin::DressBox(const Ref<Box>& box)
{
    box->SetScale(BoxScale);
    ZelkW5KitDress::Floating(box);
    // The first button found counts as the main one; the exchange makes all later ones Ghost.
    for (bool first = true; const Ref<Button>& button : box->MyNode().All<Button>(true)) {
        // Read before the styling, which is given the same caption again. Each button needs a
        // label for this.
        const std::string caption = button->MyNode().All<Label>(true).at(0)->Text();
        ZelkW5Button::Style(button, caption,
                            std::exchange(first, false) ? ZelkW5Button::Kind::Primary : ZelkW5Button::Kind::Ghost, 92, 26);
    }
    for (const Ref<InputField>& field : box->MyNode().All<InputField>(true)) {
        Skin::DressPanel(field->MyNode().Find<Image>(), /*light*/ true);
        if (const Ref<Node> line = field->MyNode().FindChild("Cizgi"))
            line->SetActive(false);
    }
    ZelkW5KitDress::Area(box, BoxScale);
    // The heading is optional, and keeps its font size when it is there.
    if (const Ref<Node> heading = box->MyNode().FindChild("Baslik"))
        if (const Ref<Label> label = heading->Find<Label>())
            Skin::Style(label, label->Style().Size, Skin::GoldHi, /*bold*/ true);
}

// A name never noted counts as off.
bool ZelkW5TradeWin::IsOn(std::string_view button) const
{
    const auto found = _on.find(button);
    return found != _on.end() && found->second;
}

void ZelkW5TradeWin::Look(const char* name, bool on)
{
    // The test with contains is needed because IsOn also answers false for an unknown name;
    // without it a button that starts as off would never be dressed.
    if (_on.contains(name) && IsOn(name) == on)
        return;
    // Noted even before the skin is there, so that IsOn and SkinPressed already answer correctly.
    _on[name] = on;
    if (!Dressed())
        return;
    const Ref<ZelkW5Button> button = Buttons.at(name);
    // The place is kept and put back, so dressing can't move or resize the button.
    const auto place = button->Rect()->Place();
    Skin::DressButton(button, on ? Skin::Kademe::Birincil : Skin::Kademe::Ikincil,
                      std::string_view(name).ends_with("Ok") ? Skin::Boy::S : Skin::Boy::M);
    button->Rect()->SetPlace(place);
    if (button->button->Interactable())
        return;
    auto pictures = button->button->Pictures();
    // A button that can't be pressed still has to show whether it is on, as with a lock that is
    // set. So its disabled picture and label colour depend on the state, and the usual dimming is
    // turned off.
    pictures.Disabled = Skin::S(on ? "dugme_birincil_n" : "dugme_ikincil_d");
    button->button->SetPictures(pictures);
    button->dimWhenDisabled = false;
    button->label->SetColor(on ? Skin::DarkText : Skin::TextDim);
}

void ZelkW5TradeWin::Tick()
{
    const Economy::ZelkTrade* state = ZelkTradeUi::Trade();
    // Open includes that there is a trade, which is why state is used below without another test.
    const bool open = Legacy && Legacy->Open() && state;
    Win->Follow(open);
    // The exchange stands first so that _wasOpen is updated on every run. The window comes to the
    // front only on the run in which it opens, not over and over.
    if (!std::exchange(_wasOpen, open) && open)
        Win->BringToFront();
    if (!open)
        return Engine::Rest();
    ZelkW5BagWin::Beside(Win);
    // Once the player has locked, the own offer can't be changed; points also depend on
    // PointsEnabled.
    Buttons.at("btnSelfMoney")->button->SetInteractable(!state->MyLocked);
    Buttons.at("bn_mytongbao")->button->SetInteractable(!state->MyLocked && ZelkTradeUi::PointsEnabled);
    for (const bool mine : {false, true}) {
        const Side& side = Sides[mine];
        const bool locked = mine ? state->MyLocked : state->PeerLocked;
        side.curtain->MyNode().SetActive(locked);
        Look(Controls[mine][LockPart], locked);
        Look(Controls[mine][OkPart], mine ? state->MyConfirmed : state->PeerConfirmed);
        side.name->SetText((mine ? Legacy->MyNameLabel : Legacy->PeerNameLabel)->Text());
        side.money->Set(mine ? state->MyMoney : state->PeerMoney);
        side.point->SetText(std::to_string(mine ? state->MyPoint : state->PeerPoint));
        // The slots are never told of the lock, as the curtain shows it for the whole side.
        for (const auto& [slot, cell] : side.cells)
            slot->ItemState(!cell->item, cell->item ? ZelkW5Slot::QualityOf(cell->item->NameColor()) : std::nullopt,
                            /*locked*/ false, /*selected*/ false);
    }
    if (Legacy->BoxOpen())    // they stand on the legacy root, which lies below the hosted windows
        ZelkW5Front::RaiseFeature(&Legacy->MyNode());
}

Ref<Box> ZelkW5TradeWin::Rect() const { return Win->Rect(); }
// Null while the window is closed, so the legacy side gets no area from SkinRect then.
Ref<Box> ZelkW5TradeWin::HitRect() const { return Win && Win->IsOpen() ? Win->Rect() : nullptr; }

}
