/*
 * Runs the legacy star chart window: its tabs, the moving of souls by right click, and the shop. A
 * request goes through Run to the module, and the refusal or a later result event is kept in
 * LastResult. Both ways mark the window dirty, and Redraw then reads items and values from the
 * module afresh, so the cells hold no items of their own. Tab and Page decide what is shown, and
 * the module must be told when the shop is left.
 */
#include "UI/Character/ZelkStarChartUi.h"

#include "Base/Format.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Hud/HudLook.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;
using Base::Refusal;
using Items::ItemPtr;

namespace {

// Indexed by a soul's colour number; DrawCell uses the last entry for numbers beyond the table.
constexpr Color SoulColors[] = {{1, 1, 1},        {1, 1, 1},       {0.4f, 0.65f, 1}, {0.75f, 0.45f, 1},
                                {1, 0.85f, 0.3f}, {1, 0.4f, 0.3f}, {1, 0.6f, 0.2f}};

/// Why the player has no star souls yet; empty when he has.
std::string NoStarSouls()
{
    constexpr uint32_t fromLevel = 79179, notActive = 6513;
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    // Without a client, character or combat data the level counts as 0.
    const int32_t level = ui && ui->client && ui->client->Self && ui->client->combat ? ui->client->combat->Level : 0;
    // The switch is tested first, so a feature that is turned off is not explained by the player's
    // level.
    return !Game::ZelkSystemSwitcher::On("XingHunEquipSwitch"_key, true) ? ZelkNoticeOut::T(notActive)
           : level < ZelkStarChartUi::FromLevel                          ? ZelkNoticeOut::T(fromLevel)
                                                                         : "";
}

const PlayerAction starSoulAction({.Place = 320,
                                   .Menu = ActionMenu::Extra,
                                   .Name = "YildizRuhu",
                                   .Art = "BTN_CHENG_JIU",
                                   .WhyNot = &NoStarSouls,
                                   .Text = "W5.TIP.STARSOUL",
                                   .Do = PlayerAction::Toggles(&ZelkGameUi::StarChart)});

void Tint(const Ref<Button>& button, bool chosen)
{
    button->MyNode().Find<Image>()->SetColor(chosen ? Color{0.55f, 0.4f, 0.15f, 0.9f} : Color{0.2f, 0.16f, 0.12f, 0.9f});
}

}

ZelkStarChartUi::ZelkStarChartUi()
    : _module(XingHun, [this](Module& module) {
          // The subscriptions copy this helper, since the local is gone when they fire. It
          // captures only the window.
          const auto result = [this](const std::string& text) {
              LastResult = Game::ZelkTexts::Format(text).Shown();
              MarkDirty();
          };
          // Changes of state only ask for a redraw; the two result events also turn their code
          // into the text to show.
          return AllOf(module.StateChanged.Subscribe([this] { MarkDirty(); }),
                       module.PanelsChanged.Subscribe([this](int32_t) { MarkDirty(); }),
                       module.Sold.Subscribe([this](int32_t, int32_t, int32_t) { MarkDirty(); }),
                       module.UpdateResult.Subscribe([result](int32_t code) { result(Module::UpdateText(code)); }),
                       module.ShopResult.Subscribe(
                           [result, &module](int32_t code) { result(Module::ShopText(code, module.LastShopCost)); }));
      })
{}

ZelkStarChartUi::Module* ZelkStarChartUi::XingHun() { return ZelkW5StarChartUi::X(); }
std::string ZelkStarChartUi::InfoText() const { return TextOf(_info); }
Ref<Box> ZelkStarChartUi::CellRect(size_t cell) const { return &_cells.at(cell).Ground->Box(); }
// Cells of the page grid answer with the panel of the page now chosen, the others with the panel
// they were built for.
int32_t ZelkStarChartUi::CellPanel(size_t cell) const
{
    return _cells.at(cell).At.Panel == CurrentPage ? Module::PanelOf(Page) : _cells[cell].At.Panel;
}

// Looked up anew on each call, so the answer follows the module and the chosen page. Null without
// a module.
ItemPtr ZelkStarChartUi::ItemAt(size_t cell) const
{
    return XingHun() ? XingHun()->Items.At(CellPanel(cell), _cells.at(cell).At.X, _cells.at(cell).At.Y) : nullptr;
}

// Souls of a page are found only while that page is chosen, because CellPanel depends on Page.
// Otherwise the result is -1.
int32_t ZelkStarChartUi::CellIndex(int32_t panel, int32_t x, int32_t y) const
{
    for (size_t i = 0; i < _cells.size(); i++)
        if (CellPanel(i) == panel && _cells[i].At.X == x && _cells[i].At.Y == y)
            return int32_t(i);
    return -1;
}

std::optional<Items::ZelkCell> ZelkStarChartUi::FreeCell(int32_t panel, int32_t width, int32_t height)
{
    return XingHun() ? XingHun()->FreeCell(panel, {width, height}) : std::nullopt;
}

void ZelkStarChartUi::Update()
{
    _module.Now();
    ZelkLegacyWindow::Update();
}

// The W5 window takes precedence when there is one; this window opens only without it.
void ZelkStarChartUi::Toggle() { ZelkW5StarChartUi::Instance ? ZelkW5StarChartUi::Instance->Toggle() : ToggleLegacy(); }

void ZelkStarChartUi::ToggleLegacy()
{
    // Must come before ShowWin, because afterwards Open no longer tells that the shop was being
    // shown.
    if (Open() && Tab == ShopTab && XingHun())
        XingHun()->ShopClosed();
    ShowWin(!Open());
    // Choosing the kept tab again also applies the rule in ShowTab that only the legacy look has
    // tabs other than the shop.
    if (Open())
        ShowTab(Tab);
}

void ZelkStarChartUi::ShowTab(int32_t tab)
{
    // Must run before Tab is overwritten. Outside the legacy look the next step keeps the shop
    // tab, so the shop isn't left and nothing is reported.
    if (Tab == ShopTab && tab != ShopTab && Open() && HudLook::Legacy() && XingHun())
        XingHun()->ShopClosed();
    Tab = HudLook::Legacy() ? tab : ShopTab;
    MarkDirty();
}

void ZelkStarChartUi::ShowPage(int32_t page)
{
    Page = page;
    MarkDirty();
}

// The common path for requests to the module. Without a module nothing happens, and the previous
// LastResult stays.
void ZelkStarChartUi::Run(const Op& op)
{
    if (!XingHun())
        return;
    MarkDirty();
    const Refusal refusal = op(*XingHun());
    // Replaced on each run, so the reason of an earlier refusal does not outlast the next request.
    LastResult = refusal.Why();
    ZelkNotice::Tell("yıldız", refusal);
}

void ZelkStarChartUi::FuseAll(int32_t eaterPanel, int32_t foodPanel, const Op& op)
{
    // The request may be called later, so it tests whether the window is still there.
    ZelkW5AuguryUi::FuseAll(eaterPanel, foodPanel, [self = Ref<ZelkStarChartUi>(this), op] {
        if (self)
            self->Run(op);
    });
}

Refusal ZelkStarChartUi::PutOnCurrentPage(const ItemPtr& item) const
{
    // A missing module and a full page end in the same refusal.
    const auto free = XingHun() ? XingHun()->FreePageSlot(Page) : std::nullopt;
    return free ? XingHun()->PutOnPage(item, Page, free->X, free->Y, /*checkWhite*/ false) : "sayfada boş açık yuva yok";
}

void ZelkStarChartUi::RightClick(size_t cell)
{
    const ItemPtr item = ItemAt(cell);
    // An item in the fusing slot of the augury stays where it is.
    if (!item || item->Panel == Module::AuguryOne)
        return;
    // The item's panel picks the move: from the augury it is picked up, from any other panel that
    // is no page it goes to the chosen page, and from a page it goes back to the main store if
    // that has a free cell.
    Run([&](Module& module) -> Refusal {
        if (item->Panel == Module::Augury)
            return module.PickOne(item);
        if (!Module::IsPage(item->Panel))
            return PutOnCurrentPage(item);
        const auto free = module.FreeCell(Module::Main, Module::MainSize);
        return free ? module.MoveTo(item, Module::Main, free->X, free->Y) : "depo dolu";
    });
}

std::string ZelkStarChartUi::BuyConfirmText(int32_t itemId, int32_t price)
{
    using ZelkNoticeOut::T;
    constexpr uint32_t question = 25446, goods = 25441, cost = 25185, points = 7254;
    // Makes three lines: the question, the goods with the item's name, and the cost with the price
    // and its unit.
    return Format("{0}\n{1}{2}\n{3}{4}{5}", T(question), T(goods), Items::ZelkItemDb::Name(itemId), T(cost), price, T(points));
}

void ZelkStarChartUi::AskBuy(int32_t id, int32_t itemId, int32_t price)
{
    LastBuyAsk = BuyConfirmText(itemId, price);
    // Nothing is bought until this runs on a yes. It copies the offer's id, so a later redraw
    // can't change what is bought.
    const auto yes = [self = Ref<ZelkStarChartUi>(this), id] {
        if (self)
            self->Run([id](Module& module) { return module.Buy(uint32_t(id)); });
    };
    ZelkMsgBallUi::Ask(LastBuyAsk, yes, "yildiz", "25446:H-X1");
}

void ZelkStarChartUi::Redraw()
{
    const Module* const module = XingHun();
    if (!module)
        return;
    // Must come before the loop below, which shows the region and tints the button of Tab.
    if (!HudLook::Legacy())
        Tab = ShopTab;
    for (int32_t tab = ChartTab; tab <= ShopTab; tab++) {
        _tabs[size_t(tab)]->MyNode().SetActive(tab == ShopTab || HudLook::Legacy());
        Tint(_tabs[size_t(tab)], tab == Tab);
        _regions[size_t(tab)]->SetActive(tab == Tab);
    }
    for (int32_t page = 1; const Ref<Button>& button : _pageTabs) {
        Tint(button, page == Page);
        // The counter moves on here, after Tint has used it, so this step must stay last. A page's
        // button works from the level that opens the page.
        button->SetInteractable(SoulOwner::Level(client) >= Module::PageOpenLevel(page++));
    }
    for (size_t cell = 0; cell < _cells.size(); cell++)
        DrawCell(cell);
    // Rows are built when the shop is first shown, not with the window.
    if (Tab == ShopTab && ShopRows == 0)
        BuildShopRows();
    _info->SetText(Info(*module));
}

void ZelkStarChartUi::DrawCell(size_t index) const
{
    constexpr Color closed{0.02f, 0.02f, 0.02f, 0.95f};
    const Cell& cell = _cells[index];
    const ItemPtr item = ItemAt(index);
    // Only cells of the page grid can be closed; those of other panels count as open.
    const bool open = cell.At.Panel != CurrentPage || Module::SlotOpen(Page, cell.At.X, cell.At.Y);
    // The cast turns a negative number into a huge one, so it too ends at the last entry: 9 and -1
    // both give entry 6. The colour is used only when there is an item.
    const Color& grade = SoulColors[std::min(size_t(Module::ColorOf(item)), std::size(SoulColors) - 1)];
    // A closed cell stays dark even with an item in it. Otherwise an item moves the ground 35
    // percent of the way to its grade's colour.
    cell.Ground->SetColor(!open ? closed : item ? Lerp(CellColor, grade, 0.35f) : CellColor);
    SetDrawn(cell.Icon, item ? item->Icon() : nullptr);
    // Items that are not souls show no level.
    cell.Level->SetText(item && Module::IsSoul(item->ExcelId) ? ZelkUiText::T("Sv{0}", Module::LevelOf(item->ExcelId)) : "");
}

Markup ZelkStarChartUi::Info(const Module& module) const
{
    const Markup result = LastResult.empty() ? Markup() : Markup("\n<color=#9FD7FF>{0}</color>").With(ZelkUiText::T(LastResult));
    if (Tab == ShopTab)
        return ZelkUiKit::Own(Markup("Puan: <color=#FFD84A>{0}</color>")).With(module.Score) + result;
    // The price is for the same level, at least 0, that the augury button asks for.
    if (Tab == AuguryTab)
        return ZelkUiKit::Own(
                   Markup(
                       "Kehanet seviyesi <color=#FFD84A>{0}</color> · puan {1} · bugün {2} kez\nBu kehanetin ücreti: {3} bakır"))
                   .With(module.AuguryLevel, module.Score, module.AuguryNum, module.CurrentCost(std::max(0, module.AuguryLevel)))
               + result;
    // Row 0 is a valid set; only a negative row means that the page has none, and the text leaves
    // it out.
    const int32_t set = module.PageSetRow(Page);
    return ZelkUiKit::Own(
               Markup("Sayfa {0}: açılış seviyesi {1} · {2} ruh{3}\nSavaş gücü katkısı: <color=#FFD84A>{4:0}</color>\n"
                      "<size=90%><color=#aaa>Depodaki ruha sağ tık: sayfaya koy · sayfadakine sağ tık: depoya al</color></size>"))
        .With(Page, Module::PageOpenLevel(Page), module.InPage(Page).size(), set >= 0 ? Format(" · set etkisi #{0}", set) : "",
              module.BattleBonus());
}

}
