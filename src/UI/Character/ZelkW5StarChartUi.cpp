/*
 * Runs the star chart: pages of souls, a store, and a single cell used for composing. Page is the
 * shared state; it decides which panel the page cells read and write, so a change to it needs a
 * Redraw. Changes in the module just mark _refresh, and Update redraws when that is due. Clicks go
 * from LeftClick to a pick-up or to Drop, which moves the held soul or asks about composing, while
 * RightClick moves a soul straight between page and store. What the module or the cursor refuses
 * is passed to Tell.
 */
#include "UI/Character/ZelkW5StarChartUi.h"

#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/ZelkSystems.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Items::ItemPtr;
using Items::ZelkItemBaseEffects;
using ZelkNoticeOut::CFormat;
using ZelkNoticeOut::T;

namespace {

const UiPart starChartPart = OnOwnRoot<ZelkW5StarChartUi>("W5Yildiz");

constexpr uint32_t ScoreCaption = 92184, NoSetText = 92187, MaxLevelText = 92188, LightText = 92467, SetLevelText = 92469,
                   NothingToComposeText = 90641;
constexpr int32_t ComposeFx = 12100;

bool Tell(const Base::Refusal& refusal) { return ZelkNotice::Log("W5-YILDIZ", refusal); }

// Skips labels that the layout did not have.
void Write(const Ref<Label>& label, const std::string& gameText)
{
    if (label)
        label->SetText(Game::ZelkTexts::Format(gameText));
}

const GameData::Tables::XingPanRow* SetOf(int32_t page)
{
    // A missing module and a page without a set both give a negative id and so null, which callers
    // show as level 0 or as no set.
    const int32_t id = ZelkW5StarChartUi::X() ? ZelkW5StarChartUi::X()->PageSetRow(page) : -1;
    return id < 0 ? nullptr : XingHun::ZelkXingHun::Params().Pan.Find(id);
}

std::string FirstProperty(const Items::ZelkItem& soul)
{
    // Effects without a tip or a name are passed over, and the first one left wins: a name N with
    // the value 12 gives "N+12". A soul with none gives an empty string.
    for (const Items::ZelkItemEffect& effect : soul.AdEffects())
        if (const std::string name = ZelkItemBaseEffects::PrefixText(effect.EffectId);
            ZelkItemBaseEffects::HasTip(effect.EffectId) && !name.empty())
            return Base::Format("{0}+{1}", name, Base::ToInt(effect.Value));
    return {};
}

}

ZelkW5StarChartUi::ZelkW5StarChartUi()
    : _module(X, [this](XingHun::ZelkXingHun& module) {
          return module.PanelsChanged.Subscribe([this](int32_t) { _refresh.Mark(); });
      })
{}

bool ZelkW5StarChartUi::Ready(const ZelkGameUi& ui) { return ui.Items && ZelkLayouts::Exists(Pf); }
XingHun::ZelkXingHun* ZelkW5StarChartUi::X() { return ZelkW5AuguryUi::X(); }
void ZelkW5StarChartUi::Roll(uint32_t id, std::string_view rule)
{
    ZelkNotice::Tell(ZelkNotice::Kind::Warning, "yildiz", id, rule);
}

bool ZelkW5StarChartUi::Open() const { return IsShown(WindowRect); }
std::vector<Ref<Box>> ZelkW5StarChartUi::HitPanels() const { return ShownOf({WindowRect}); }
bool ZelkW5StarChartUi::LockShown(int32_t x, int32_t y) const { return IsShown(_locks.at(size_t(x + 3 * y))); }
std::string ZelkW5StarChartUi::TabName(int32_t page) const { return TextOf(TabOf(page).name); }
std::string ZelkW5StarChartUi::XingXiuLv(int32_t page) const { return TextOf(TabOf(page).level); }
std::string ZelkW5StarChartUi::RowName(size_t row) const { return TextOf(_names.at(row)); }
std::string ZelkW5StarChartUi::RowPro(size_t row) const { return TextOf(_properties.at(row)); }
std::string ZelkW5StarChartUi::ScoreText() const { return TextOf(_score) + TextOf(_scoreValue); }
std::string ZelkW5StarChartUi::LightTipText(int32_t page) { return LightTip(page).Shown(); }
Ref<Button> ZelkW5StarChartUi::ButtonNamed(std::string_view name) const { return _dialog->Button(name); }
bool ZelkW5StarChartUi::Reached(int32_t page) const
{
    // Used for the tabs, for SelectPage and for the lights in Show, so these agree on what is
    // open.
    return SoulOwner::Level(Ui->client) >= XingHun::ZelkXingHun::PageOpenLevel(page);
}
// Null without a module as well as for an empty cell. A non-null item therefore means that X()
// exists, which RightClick and Drop depend on.
ItemPtr ZelkW5StarChartUi::ItemOf(const Cell& cell) const { return X() ? X()->Items.At(PanelOf(cell), cell.x, cell.y) : nullptr; }

// For a page cell the answer follows Page: the same cell names another panel once another page is
// chosen.
int32_t ZelkW5StarChartUi::PanelOf(const Cell& cell) const
{
    return cell.kind == Kind::Page    ? XingHun::ZelkXingHun::PanelOf(Page)
           : cell.kind == Kind::Store ? XingHun::ZelkXingHun::Main
                                      : XingHun::ZelkXingHun::Single;
}

bool ZelkW5StarChartUi::LevelFits(std::string_view text) const
{
    const Ref<Label> label = TabOf(1).level;
    if (!label)
        return false;
    // The label itself is used for measuring, so what it showed is kept as markup and put back
    // before returning. The first tab speaks for all of them, as their level texts have the same
    // width.
    const Markup shown = Markup::Trusted(label->Text());
    label->SetText(text);
    const bool fits = label->PreferredWidth() <= label->Box().Width();
    label->SetText(shown);
    return fits;
}

Markup ZelkW5StarChartUi::LightTip(int32_t page)
{
    const auto* set = SetOf(page);
    std::string text = CFormat(T(LightText), {set ? set->Level : 0});
    // The test of set is part of the loop's condition, so a page without a set shows the heading
    // with level 0 and no lines below.
    for (size_t i = 0; set && i < set->Effects.size(); i++)
        if (const auto [effect, level] = set->Effects[i]; effect > 0 && ZelkItemBaseEffects::HasTip(effect))
            text += Base::Format("\n{0}{1:0.000}", ZelkItemBaseEffects::PrefixText(effect),
                                 ZelkItemBaseEffects::FromLevel(effect, level).Value);
    return Game::ZelkTexts::Format(text);
}

void ZelkW5StarChartUi::Show()
{
    // Set before Redraw, so the window starts on the first page whatever was chosen last time.
    Page = 1;
    SoulDialog::Open(Ui, WindowRect);
    OpenedAt = Engine::Time::Real();
    Redraw();

    // Effects from an earlier Show have to go first, or calling it on an open window would play
    // them twice.
    FxClear();
    const auto play = [this](int32_t effect, const std::string& control) {
        // OnCtrl fills fx in; it is kept just when that succeeds, so that FxClear can delete it
        // later.
        if (Ref<ZelkW5UiHox> fx;
            ZelkW5UiHoxWiring::OnCtrl(effect, WindowRect, _dialog->Get(control), fx, 8, 6, {4, 4}, 1, 1, /*repeat*/ true))
            Effects.push_back(fx);
    };
    play(ComposeFx, "PicHeChengBack");
    // Searches down from the last page for one that the character's level opens. Page 1 is not
    // tested, so its light plays at any level. If page 3 is the highest open one, lights 1 to 3
    // play.
    int32_t highest = XingHun::ZelkXingHun::Pages;
    while (highest > 1 && !Reached(highest))
        highest--;
    for (int32_t page = 1; page <= highest; page++)
        play(LevelEffect[size_t(page - 1)], Base::Format("BTNLight{0}", page));
}

void ZelkW5StarChartUi::FxClear()
{
    for (Ref<ZelkW5UiHox>& fx : Effects)
        ZelkW5UiHox::Delete(fx);
    Effects.clear();
}

void ZelkW5StarChartUi::Hide()
{
    if (!Open())
        return;
    // The tip and the effects are ended here, since switching the window off is not relied on to
    // do it.
    _tip.Hide();
    FxClear();
    WindowRect->SetActive(false);
}

void ZelkW5StarChartUi::Toggle() { Open() ? Hide() : Show(); }

void ZelkW5StarChartUi::Update()
{
    // Stands before the test for open, so the module is followed while the window is closed too.
    _module.Now();
    if (!Open())
        return Engine::Rest();
    const bool dead = SoulOwner::Dead(*Ui);
    // A dead player loses the window when the normal revival dialog is up, or when there is no
    // revival window at all. In other cases it stays visible under the block, which goes away
    // again after revival.
    if (dead && (!ZelkW5ReliveUi::Instance || ZelkW5ReliveUi::Instance->NormalOpen()))
        return Hide();
    DeadBlock(dead);
    if (_refresh.Due())
        Redraw();
}

void ZelkW5StarChartUi::SelectPage(int32_t page)
{
    // DrawTab already makes the button of a closed page inactive; this holds for other callers as
    // well.
    if (!Reached(page))
        return;
    Page = page;
    Redraw();
}

void ZelkW5StarChartUi::Redraw()
{
    const XingHun::ZelkXingHun* const module = X();
    if (!module)
        return;
    for (int32_t page = 1; page <= XingHun::ZelkXingHun::Pages; page++)
        DrawTab(*module, page);
    // Locks and page cells were stored in the same order by BuildCells, so one counter serves
    // both. It moves on with each cell.
    for (size_t k = 0; const Cell& cell : _page) {
        SetShown(_locks[k++], !XingHun::ZelkXingHun::SlotOpen(Page, cell.x, cell.y));
        cell.Show(ItemOf(cell));
    }
    for (const Cell& cell : _store)
        cell.Show(ItemOf(cell));
    SingleCell.Show(ItemOf(SingleCell));
    DrawSouls(*module);
}

void ZelkW5StarChartUi::DrawTab(const XingHun::ZelkXingHun& module, int32_t page) const
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Tab& tab = TabOf(page);
    const bool reached = Reached(page), chosen = page == Page;
    // The icon and name of a tab were made together with its button, so one test covers all three.
    // The level text can exist without them and has its own test.
    if (tab.button) {
        tab.button->SetInteractable(reached);
        tab.button->MyNode().Find<Image>()->SetColor(chosen ? look.goldHi : look.line);
        tab.name->SetColor(!reached ? look.txt3 : chosen ? look.goldHi : look.gold);
        tab.icon->SetAlpha(reached ? 1 : 0.4f);
    }
    if (tab.level)
        tab.level->SetColor(reached ? look.txt : look.txt3);
    const auto* set = SetOf(page);
    // A full page without a set shows level 0; the text for no set is left to pages with fewer
    // than Rows souls. Page 2 with a set of level 4 shows 4.
    Write(tab.level,
          set || module.SoulsOf(page).size() >= Rows ? CFormat(T(SetLevelText), {set ? set->Level : 0}) : T(NoSetText));
}

void ZelkW5StarChartUi::DrawSouls(const XingHun::ZelkXingHun& module) const
{
    Items::ItemList souls = module.SoulsOf(Page);
    // Fills up with nulls, so that rows without a soul are emptied instead of keeping the last
    // page's text. Souls beyond Rows would be dropped and not scored.
    souls.resize(Rows);
    int64_t score = 0;
    for (size_t row = 0; const ItemPtr& soul : souls) {
        // A missing or negative valuation counts as 0: values of 300, -5 and none add up to 300.
        score += soul ? std::max<int64_t>(0, XingHun::ZelkXingHun::Valuation(soul->ExcelId).value_or(0)) : 0;
        Write(_names[row], soul ? XingHun::ZelkXingHun::SoulName(soul->ExcelId) : "");
        Write(_properties[row++], soul ? FirstProperty(*soul) : "");
    }
    Write(_score, T(ScoreCaption));
    Write(_scoreValue, std::to_string(score));
}

void ZelkW5StarChartUi::ShowTip(const Cell& cell)
{
    // No tip while something is carried, as it would cover the place to drop it.
    if (!ZelkCursorItem::Carrying())
        _tip.Show(Scaled, cell, ItemOf(cell));
}

// One click does both halves of a move: with a soul on the cursor it drops, with an empty cursor
// it picks up. Holding an item that is no soul does nothing, not even a pick-up.
void ZelkW5StarChartUi::LeftClick(const Cell& cell)
{
    if (!X())
        return;
    if (const ItemPtr held = ZelkCursorItem::Held()) {
        if (XingHun::ZelkXingHun::IsSoul(held->ExcelId))
            Drop(held, cell);
    } else if (const ItemPtr item = ItemOf(cell)) {
        _tip.Hide();
        Tell(ZelkCursorItem::TakeUp(item));
    }
}

void ZelkW5StarChartUi::Drop(const ItemPtr& held, const Cell& cell)
{
    // An occupied store cell means composing and is settled first, so the checks for locks and
    // white souls below do not apply to it. AskCompose has its own.
    if (cell.kind == Kind::Store && ItemOf(cell))
        return AskCompose(held, ItemOf(cell));
    if (cell.kind == Kind::Page && X()->RefuseLocked(ZelkCursorItem::Mouse, PanelOf(cell)))
        return;
    // Reached for page cells, the single cell and empty store cells. Because white souls are
    // turned away here, PutOnPage is told not to check again.
    if (XingHun::ZelkXingHun::IsWhite(held))
        return Roll(XingHun::ZelkXingHun::WhiteSoulText, "YH.31");
    const Base::Refusal refusal = cell.kind == Kind::Page ? X()->PutOnPage(held, Page, cell.x, cell.y, /*checkWhite*/ false)
                                                          : ZelkCursorItem::PutTo(PanelOf(cell), cell.x, cell.y);
    if (Tell(refusal) && !Base::Contains(refusal.Why(), "86262"))    // the lock of the equipment has spoken for itself
        ZelkCursorItem::ErrorSound();
}

void ZelkW5StarChartUi::AskCompose(const ItemPtr& held, const ItemPtr& target)
{
    // The soul of the higher colour stays, and with equal colours the target does. The level limit
    // is tested on that one alone, so the other may be at the limit.
    const ItemPtr& stays = XingHun::ZelkXingHun::ColorOf(held) > XingHun::ZelkXingHun::ColorOf(target) ? held : target;
    if (XingHun::ZelkXingHun::LevelOf(stays->ExcelId) >= XingHun::ZelkXingHun::Params().Cfg.MaxXingHunLevel)
        return Roll(MaxLevelText, "YH.32");
    // Comes after the level limit: a white soul on a target that is full gets the notice,
    // otherwise nothing is said.
    if (XingHun::ZelkXingHun::IsWhite(held) || XingHun::ZelkXingHun::IsWhite(target))
        return;
    ZelkNotice::Ask("yildiz", ZelkW5AuguryUi::FuseQuestion, "YH.32", {},
                    WhileUnmoved({target}, [erid = held->Erid, at = target->Cell()] {
                        const ItemPtr now = ZelkCursorItem::Held();
                        const bool same = now && now->Erid == erid && X();
                        Tell(same ? X()->ComposeOnto(now, at.X, at.Y) : "fare paneli değişti: birleştirme gönderilmedi");
                    }));
}

void ZelkW5StarChartUi::RightClick(const Cell& cell)
{
    const ItemPtr item = ItemOf(cell);
    if (!item || ZelkCursorItem::Carrying() || cell.kind == Kind::Single)
        return;
    XingHun::ZelkXingHun& module = *X();
    if (cell.kind == Kind::Page) {
        // Without a free cell the click has no effect. The same goes for a page with no free slot
        // below.
        if (const auto free = module.FreeCell(XingHun::ZelkXingHun::Main, XingHun::ZelkXingHun::MainSize))
            Tell(module.MoveTo(item, XingHun::ZelkXingHun::Main, free->X, free->Y));
    } else if (const auto free = module.FreePageSlot(Page)) {
        Tell(module.PutOnPage(item, Page, free->X, free->Y, /*checkWhite*/ false));
    }
    // The tip goes just when the cell is empty by now. If the move was refused, the soul is still
    // there and its tip stays.
    if (!ItemOf(cell))
        _tip.HideAt(cell);
}

void ZelkW5StarChartUi::DragDrop(const Cell& from, const Cell& to)
{
    // A drag is two left clicks. With something already carried the first is left out, because it
    // would drop that onto the start cell.
    if (!ZelkCursorItem::Carrying())
        LeftClick(from);
    // Tested again because the pick-up may have failed; a click on the target would then take up
    // what lies there.
    if (ZelkCursorItem::Carrying())
        LeftClick(to);
}

void ZelkW5StarChartUi::ClickCompose()
{
    if (!X())
        return;
    const ItemPtr soul = ItemOf(SingleCell);
    // Composing needs a soul in the single cell and at least one in the store. A white soul in the
    // single cell ends the click without a notice.
    if (!soul || X()->Items.InPanel(XingHun::ZelkXingHun::Main).empty())
        Roll(NothingToComposeText, "YH.34");
    else if (!XingHun::ZelkXingHun::IsWhite(soul))
        ZelkW5AuguryUi::FuseAll(XingHun::ZelkXingHun::Single, XingHun::ZelkXingHun::Main,
                                [] { Tell(X()->ComposeAllIntoSingle()); });
}

void ZelkW5StarChartUi::ClickAugury()
{
    const auto& augury = ZelkW5AuguryUi::Instance;
    // The switch is asked first, so a closed feature gives its notice whether or not the window
    // exists. An augury window that is already open is left as it is.
    if (!Game::ZelkSystemSwitcher::On("LookStarSwitch"_key, true))
        Roll(ClosedText, "YH.14");
    else if (!augury)
        Base::Log::Warning("[W5-YILDIZ] kehanet penceresi yok (kurulamadı) — eski panel W5'de yalnız dükkân");
    else if (!augury->Open())
        augury->Show();
}

}
