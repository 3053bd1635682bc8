/*
 * Lets the player pay for a draw from one of several skies and then keep, sell or fuse the souls
 * it brings. A click is first checked against what the running module knows; a failed check gives
 * a notice, and otherwise the request goes to the module. What changes comes back through the
 * module's events, which mostly just mark the window, and Update then redraws it from the module's
 * items. There may be no module, so the getters have fallback values and the handlers test for it.
 * Build has to come before Show.
 */
#include "UI/Forge/ZelkW5AuguryUi.h"

#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;

using Items::ItemPtr;
namespace AuguryOp = Protocol::Game::AuguryOp;
namespace Time = Engine::Time;

namespace {

const UiPart auguryPart = OnOwnRoot<ZelkW5AuguryUi>("W5Fal");

constexpr uint32_t FirstSkyText = 92168, PriceText = 92173, MoneyFormat = 92174, SaleText = 92175, WhiteStaysText = 92444,
                   StoreFullText = 92587, NothingToSellText = 90640, NothingToComposeText = 90641, NothingToPickText = 90642,
                   NoRoomForAllText = 90643;
constexpr int32_t Colours = 3, ComposeFx = 12100, SkyFx = 75785;

void Roll(uint32_t id, std::string_view rule) { ZelkNotice::Tell(ZelkNotice::Kind::Warning, "fal", id, rule); }

template <typename Request>
void Send(Request request)
{
    // X() is dereferenced without a test, so a caller must know that the module runs, either from
    // X() itself or from GridCount() above 0, which it cannot be without one.
    ZelkNotice::Log("fal", request(*ZelkW5AuguryUi::X()));
}

std::string InGold(uint32_t format, int64_t copper)
{
    // One gold is 10000 copper: 25000 is shown as 2.5 in the given format.
    return ZelkNoticeOut::CFormat(ZelkNoticeOut::T(format), {float(copper) / 10000});
}
bool GridFull() { return ZelkW5AuguryUi::GridCount() >= XingHun::ZelkXingHun::AugurySize.Cells(); }

}

ZelkW5AuguryUi::ZelkW5AuguryUi()
    : _module(X, [this](XingHun::ZelkXingHun& module) {
          return AllOf(module.Sold.Subscribe(std::bind_front(&ZelkW5AuguryUi::OnSold, this)),
                       module.StateChanged.Subscribe([this] { OnState(); }),
                       module.PanelsChanged.Subscribe([this](int32_t) { _refresh.Mark(); }));
      })
{}

bool ZelkW5AuguryUi::Ready(const ZelkGameUi& ui) { return ui.Items && ZelkLayouts::Exists(Pf); }
XingHun::ZelkXingHun* ZelkW5AuguryUi::X() { return Systems::Running<XingHun::ZelkXingHun>(); }

bool ZelkW5AuguryUi::Open() const { return IsShown(WindowRect); }
Vec2 ZelkW5AuguryUi::Size() const { return WindowRect->Size(); }
std::vector<Ref<Box>> ZelkW5AuguryUi::HitPanels() const { return ShownOf({WindowRect}); }
// Without a module the level is -1, which stands for no sky at all; FxPlaceSky relies on that.
int32_t ZelkW5AuguryUi::Level() { return X() ? X()->AuguryLevel : -1; }
int64_t ZelkW5AuguryUi::Money() { return X() ? X()->Money() : 0; }
int32_t ZelkW5AuguryUi::GridCount() { return X() ? int32_t(X()->Items.InPanel(XingHun::ZelkXingHun::Augury).size()) : 0; }
// Without a module this says the store is not full, so callers have to test for the module
// themselves.
bool ZelkW5AuguryUi::StoreFull()
{
    return X() && int32_t(X()->Items.InPanel(XingHun::ZelkXingHun::Main).size()) >= XingHun::ZelkXingHun::MainSize.Cells();
}
ItemPtr ZelkW5AuguryUi::ItemOf(const Cell& cell)
{
    // The single cell and the grid are separate panels, so the same x and y mean different items
    // depending on cell.single.
    return X() ? X()->Items.At(cell.single ? XingHun::ZelkXingHun::AuguryOne : XingHun::ZelkXingHun::Augury, cell.x, cell.y)
               : nullptr;
}
std::string ZelkW5AuguryUi::SkyTipText(int32_t sky) { return SkyTip(sky).Shown(); }
std::string ZelkW5AuguryUi::SoulNameText(int32_t id)
{
    return Game::ZelkTexts::Format(XingHun::ZelkXingHun::SoulName(id)).Shown();
}
Ref<Button> ZelkW5AuguryUi::ButtonNamed(std::string_view name) const { return _dialog->Button(name); }
std::string ZelkW5AuguryUi::NameText(int32_t x, int32_t y) const { return TextOf(ResultAt(x, y).name); }
std::string ZelkW5AuguryUi::PickText(int32_t x, int32_t y) const { return TextOf(ResultAt(x, y).pick); }
std::string ZelkW5AuguryUi::SellText(int32_t x, int32_t y) const { return TextOf(ResultAt(x, y).sell); }
std::string ZelkW5AuguryUi::RateText() const { return TextOf(_rate); }
std::string ZelkW5AuguryUi::MoneyText() const { return TextOf(_money); }
std::string ZelkW5AuguryUi::DropText() const { return TextOf(_dropValue); }
std::string ZelkW5AuguryUi::FlyingText() const { return _flying.empty() ? "" : TextOf(_flying.back().text); }
// Another control may have opened the current popup, so it counts as this list only if it is the
// very one ShowDrop remembered.
bool ZelkW5AuguryUi::DropOpen() const { return _list && _list == ZelkW5Popup::Current; }

bool ZelkW5AuguryUi::LinksShown(int32_t x, int32_t y) const
{
    const Result& result = ResultAt(x, y);
    return result.pick && result.sell && result.pick->MyNode().Active() && result.sell->MyNode().Active();
}

Markup ZelkW5AuguryUi::SkyTip(int32_t sky)
{
    // Without a module the price is that of step 0, so the tip can be shown all the same.
    return Game::ZelkTexts::Format(ZelkNoticeOut::T(FirstSkyText + uint32_t(sky)) + "\n"
                                   + InGold(PriceText, X() ? X()->CurrentCost(sky) : XingHun::ZelkXingHun::Cost(sky, 0)));
}

void ZelkW5AuguryUi::Show()
{
    SelectColour(0);
    ShowDrop(false);
    SoulDialog::Open(Ui, WindowRect);
    OpenedAt = Time::Unscaled();
    SetRate();
    _shownMoney.reset();
    // Clearing also empties _fxLevel, so the Redraw that follows leaves the sky effect alone and
    // it is placed just once, at the end.
    FxClear();
    Redraw();
    ZelkW5UiHoxWiring::OnCtrl(ComposeFx, WindowRect, _dialog->Get("PICHeCheng"), FxHeCheng, 8, 6, {4, 4}, 1, 1, /*repeat*/ true);
    FxPlaceSky();
}

void ZelkW5AuguryUi::Hide()
{
    if (!Open())
        return;
    _tip.Hide();
    ShowDrop(false);
    FxClear();
    // The list is emptied before the labels are destroyed, so _flying never holds one that is
    // already gone.
    for (const Flying& flying : std::exchange(_flying, {}))
        if (flying.text)
            flying.text->MyNode().Destroy();
    WindowRect->SetActive(false);
}

void ZelkW5AuguryUi::Toggle() { Open() ? Hide() : Show(); }

void ZelkW5AuguryUi::SelectColour(int32_t option)
{
    // Any option is brought into 0 to 2, so that it always has a text: -1 becomes 0 and 7 becomes
    // 2.
    Colour = std::clamp(option, 0, Colours - 1);
    if (_dropValue)
        _dropValue->SetText(ZelkW5Wording::Text(FirstColour + uint32_t(Colour)));
}

void ZelkW5AuguryUi::ShowDrop(bool on)
{
    // Only the window's own list is closed here; a popup opened by something else is left alone.
    if (DropOpen())
        ZelkW5Popup::Close();
    _list = {};
    if (!on || !_drop)
        return;
    std::vector<ZelkW5Popup::Option> options;
    for (int32_t i = 0; i < Colours; i++)
        options.push_back({ZelkW5Wording::Text(FirstColour + uint32_t(i)).Shown(), [this, i] { SelectColour(i); }});
    ZelkW5Popup::Show(Scaled, _drop, options, _drop->Width());
    // Kept so that DropOpen can tell this popup from others. It has to be read after Show, which
    // makes the list the current one.
    _list = ZelkW5Popup::Current;
}

void ZelkW5AuguryUi::FxClear()
{
    ZelkW5UiHox::Delete(FxHeCheng);
    ZelkW5UiHox::Delete(FxSky);
    _fxLevel.reset();
}

void ZelkW5AuguryUi::FxPlaceSky()
{
    constexpr Vec2 offsets[] = {{-6, -10}, {-6, -10}, {-2, -8}, {-2, -8}, {-2, -8}};
    // The level is remembered even if no effect follows, so Redraw comes back here only when it
    // changes. A level of -1 becomes a huge index, fails the test below and just leaves the old
    // effect removed.
    const size_t sky = size_t(_fxLevel.emplace(Level()));
    ZelkW5UiHox::Delete(FxSky);
    if (sky < Sky.size())
        ZelkW5UiHoxWiring::OnCtrl(SkyFx, WindowRect, _dialog->Get(Sky[sky]), FxSky, 8, 6, offsets[sky], 1.4f, 1.4f,
                                  /*repeat*/ true);
}

void ZelkW5AuguryUi::Update()
{
    const XingHun::ZelkXingHun* const module = _module.Now();
    if (!Open())
        return Engine::Rest();
    MoveFlying();
    // The money is compared as well, so that a change in BoundMoney alone leads to a redraw. After
    // Show has reset _shownMoney it differs from every amount until Redraw fills it.
    if (_refresh.Due() || (module && _shownMoney != std::max<int64_t>(0, module->Items.BoundMoney)))
        Redraw();
}

void ZelkW5AuguryUi::MoveFlying()
{
    constexpr float seconds = 0.5f, speed = 150;
    // Labels climb 150 units a second for half a second, about 75 in all, on unscaled time. An
    // entry whose label is already gone is dropped without touching it; one whose time is up
    // destroys its label before it leaves the list.
    std::erase_if(_flying, [](const Flying& flying) {
        if (!flying.text)
            return true;
        const bool over = Time::Unscaled() - flying.born >= seconds;
        if (Box& box = flying.text->Box(); over)
            box.MyNode().Destroy();
        else
            box.SetPosition(box.Position() + Vec2{0, speed * Time::UnscaledDelta()});
        return over;
    });
}

void ZelkW5AuguryUi::Redraw()
{
    // An empty _fxLevel means that no sky has been placed since the effects were cleared, and then
    // nothing is to be moved.
    if (Open() && _fxLevel && _fxLevel != Level())
        FxPlaceSky();
    const XingHun::ZelkXingHun* const module = X();
    // Without a module the cells and the money stay as they were last drawn.
    if (!module)
        return;
    for (int32_t sky = 0; sky < XingHun::ZelkXingHun::Skies; sky++)
        if (const Ref<Button> button = ButtonNamed(Sky[size_t(sky)]))
            button->SetInteractable(SkyEnabled(sky));

    for (const Result& result : _results) {
        const ItemPtr item = ItemOf(result.cell);
        result.cell.Show(item);
        for (const Ref<Label>& label : {result.name, result.pick, result.sell})
            if (label)
                label->MyNode().SetActive(bool(item));
        if (!item) {
            // The item may have gone while the pointer rested on its cell, and its tip has to go
            // with it.
            _tip.HideAt(result.cell);
        } else if (result.name) {
            result.name->SetText(Game::ZelkTexts::Format(XingHun::ZelkXingHun::SoulName(item->ExcelId)));
            result.name->SetColor(item->NameColor());
        }
    }
    SingleCell.Show(ItemOf(SingleCell));

    // A negative amount counts as 0, just as in Update; if the two differed, the comparison there
    // would ask for a redraw every time.
    _shownMoney = std::max<int64_t>(0, module->Items.BoundMoney);
    if (_money)
        _money->SetText(Game::ZelkTexts::Format(InGold(MoneyFormat, *_shownMoney)));
}

void ZelkW5AuguryUi::SetRate()
{
    const auto& cfg = XingHun::ZelkXingHun::Params().Cfg;
    // Whole steps only: 25 draws at 10 per step are 2 steps, and the rest is dropped. A setting
    // below 1 is replaced by 10, which also keeps the division from being by zero. A missing
    // module or a negative count gives step 0.
    const int32_t steps = (X() ? std::max(0, X()->AuguryNum) : 0) / (cfg.AuguryNumPerDay < 1 ? 10 : cfg.AuguryNumPerDay);
    if (_rate)
        _rate->SetText(Base::Format("{0:0.00}%", 100 * XingHun::ZelkXingHun::CostFactor(steps)));
}

void ZelkW5AuguryUi::OnState()
{
    if (!Open())
        return;
    SetRate();
    _refresh.Mark();
}

void ZelkW5AuguryUi::OnSold(int32_t x, int32_t y, int32_t money)
{
    constexpr size_t most = 48;
    SetRate();
    // Cells count row by row, so with eight columns x 3, y 1 is 11. The sum is done in 64 bits,
    // and a negative one becomes a huge index; whatever lies outside the results falls back to the
    // first cell.
    const size_t index = size_t(x + int64_t(W8) * y);
    const Ref<Box> cell = _results[index < _results.size() ? index : 0].cell.frame;
    if (Open() && _flying.size() < most && cell)
        _flying.push_back(
            {MakeFlying({cell->Position().X, -cell->Position().Y}, Game::ZelkTexts::Format(InGold(SaleText, money))),
             Time::Unscaled()});
}

void ZelkW5AuguryUi::ShowTip(const Cell& cell)
{
    // While an item is on the cursor no tip opens, so it does not get in the way of putting the
    // item down.
    if (!ZelkCursorItem::Carrying())
        _tip.Show(Scaled, cell, ItemOf(cell));
}

void ZelkW5AuguryUi::LeftClick(const Cell& cell)
{
    const ItemPtr item = ItemOf(cell);
    // With an item on the cursor only the single cell takes it; a click on a cell of the grid does
    // nothing, and a refused move makes the error sound. With an empty cursor a white soul only
    // gives a notice, and any other is taken up.
    if (ZelkCursorItem::Carrying()) {
        if (X() && cell.single && ZelkNotice::Log("fal", ZelkCursorItem::PutTo(XingHun::ZelkXingHun::AuguryOne, 0, 0)))
            ZelkCursorItem::ErrorSound();
    } else if (item && XingHun::ZelkXingHun::IsWhite(item)) {
        Roll(WhiteStaysText, "YH.75");
    } else if (item) {
        _tip.Hide();
        ZelkNotice::Log("fal", ZelkCursorItem::TakeUp(item));
    }
    _refresh.Mark();
}

void ZelkW5AuguryUi::DragDrop(const Cell& from, const Cell& to)
{
    // A drag is two clicks. The second one comes only if something is on the cursor by then, so a
    // drag from an empty cell or a white soul ends after the first. If an item is carried already,
    // the starting cell is passed over.
    if (!ZelkCursorItem::Carrying())
        LeftClick(from);
    if (ZelkCursorItem::Carrying())
        LeftClick(to);
}

// Only the sky's base price is looked at here: today's is for the server to judge.
void ZelkW5AuguryUi::ClickSky(int32_t sky)
{
    // The range has to be tested first, since sky is used as an index into the prices below.
    if (!X() || sky < 0 || sky >= XingHun::ZelkXingHun::Skies || !SkyEnabled(sky))
        return;
    if (Money() < XingHun::ZelkXingHun::Params().Cfg.AuguryMoney[size_t(sky)])
        Roll(XingHun::ZelkXingHun::NoMoneyText, "YH.71");
    else if (GridFull())
        Roll(XingHun::ZelkXingHun::GridFullText, "YH.72");
    else
        Send([sky](XingHun::ZelkXingHun& module) { return module.AuguryOnce(sky, /*force*/ true); });
}

void ZelkW5AuguryUi::ClickPick(int32_t x, int32_t y)
{
    if (!X())
        return;
    // White is tested before the store, so a white soul gets its own notice even when the store is
    // full.
    if (const ItemPtr item = X()->Items.At(XingHun::ZelkXingHun::Augury, x, y); item && XingHun::ZelkXingHun::IsWhite(item))
        Roll(WhiteStaysText, "YH.73");
    else if (StoreFull())
        Roll(StoreFullText, "YH.73");
    else
        Send([&](XingHun::ZelkXingHun& module) { return module.PickOne(item); });
}

void ZelkW5AuguryUi::ClickSell(int32_t x, int32_t y)
{
    if (X())
        Send([=](XingHun::ZelkXingHun& module) { return module.SellOne(module.Items.At(XingHun::ZelkXingHun::Augury, x, y)); });
}

/// It asks first when the food holds a better colour than the eater, or a soul that was fed itself.
void ZelkW5AuguryUi::FuseAll(int32_t eaterPanel, int32_t foodPanel, std::function<void()> fuse)
{
    // The answer to the question can come much later, when the module may be gone, so it is tested
    // again here.
    const auto yes = [fuse = std::move(fuse)] {
        if (X())
            fuse();
    };
    const ItemPtr eater = X() ? X()->Items.At(eaterPanel, 0, 0) : nullptr;
    // Any one sign is enough: a better colour than the eater's, a level above 1, or some
    // experience.
    const auto isWorthKeeping = [&](const ItemPtr& soul) {
        return Module::ColorOf(soul) > Module::ColorOf(eater) || Module::LevelOf(soul->ExcelId) > 1 || Module::ExpOf(soul) > 0;
    };
    // The eater is tested first because isWorthKeeping reads its colour. Without an eater nothing
    // is asked and the request goes straight on.
    if (eater && std::ranges::any_of(X()->Items.InPanel(foodPanel), isWorthKeeping))
        ZelkNotice::Ask("yildiz", FuseQuestion, eaterPanel == Module::Single ? "YH.34" : "YH.79", {}, WhileUnmoved({eater}, yes));
    else
        yes();
}

void ZelkW5AuguryUi::ClickCompose()
{
    // Both are needed: souls in the grid as food and one in the single cell to eat them. If either
    // is missing, the notice appears.
    if (GridCount() > 0 && ItemOf(SingleCell))
        FuseAll(Module::AuguryOne, Module::Augury, [] { Send(std::mem_fn(&Module::ComposeAugury)); });
    else if (X())
        Roll(NothingToComposeText, "YH.79");
}

void ZelkW5AuguryUi::ClickSellAll()
{
    if (GridCount() > 0)
        Send([this](XingHun::ZelkXingHun& module) { return module.SellAll(Colour + 1); });
    else if (X())
        Roll(NothingToSellText, "YH.76");
}

void ZelkW5AuguryUi::ClickAuguryAll()
{
    // GridFull is false without a module, so the test for one can come second, and then nothing
    // happens at all.
    if (GridFull())
        Roll(NoRoomForAllText, "YH.77");
    else if (X())
        Send(std::mem_fn(&XingHun::ZelkXingHun::AuguryAll));
}

void ZelkW5AuguryUi::ClickPickAll()
{
    if (!X())
        return;
    // This also holds for an empty grid, so having no souls and having only white ones give the
    // same notice.
    if (std::ranges::all_of(X()->Items.InPanel(XingHun::ZelkXingHun::Augury), XingHun::ZelkXingHun::IsWhite))
        Roll(NothingToPickText, "YH.78");
    else if (StoreFull())
        Roll(StoreFullText, "YH.78");
    else
        Send(std::mem_fn(&XingHun::ZelkXingHun::PickAll));
}

void ZelkW5AuguryUi::ClickShop()
{
    const Ref<ZelkStarChartUi> shop = Ui->StarChart;
    if (!shop)
        return;
    // ToggleLegacy would close a shop that is already open, so it is called only for a closed one.
    if (!shop->Open())
        shop->ToggleLegacy();
    shop->ShowTab(ZelkStarChartUi::ShopTab);
    ZelkW5Front::RaiseFeature(&shop->MyNode());    // both stand in the middle of the screen
    if (Ui->Items)
        Ui->Items->OpenBag();
}

void ZelkW5AuguryUi::ClickStarPlate()
{
    // A chart that is already open is left as it is.
    if (const auto& chart = ZelkW5StarChartUi::Instance; chart && !chart->Open())
        chart->Show();
}

}
