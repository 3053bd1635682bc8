/*
 * Opens, closes and redraws the bag and equipment windows, and fills the tooltip they share with
 * other windows. An inventory change sets _dirty; the next Update with a window open then calls
 * Redraw, which refreshes the cells, the tip, the character rows and both money rows. HideBag also
 * ends what hangs on an open bag: a split, the carried item, the shop and a player trade. Tips
 * reach Tip from a cell or from another window, and _tipFor and _tipOwner remember which, so that
 * only the one concerned hides them again.
 */
#include "UI/Items/ZelkBagUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Forge/ZelkCurse.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/LevelProgress.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Items::ZelkInventory;
using Systems::ZelkSystems;
using ZelkNoticeOut::T;

void ZelkBagUi::Update()
{
    // Runs before the check for a character, so that a replaced inventory is noticed even while
    // nobody is in the world.
    Hook();
    if (!_client || !_client->Self) {
        if (BagOpen() || EquipOpen())
            CloseAll();
        return;
    }
    // Keys typed into the chat must not close the windows.
    if (!ZelkChatBox::Current || !ZelkChatBox::Current->Typing())
        ReadKeys();
    // With both windows closed _dirty stays set, so changes made meanwhile are drawn after the
    // next opening.
    if (_dirty && (BagOpen() || EquipOpen()))
        Redraw();
    if (!BagOpen() && !EquipOpen())
        Engine::Rest();
}

void ZelkBagUi::Hook()
{
    if (_inv == ZelkInventory::Instance)
        return;
    _inv = ZelkInventory::Instance;
    // The assignment replaces the subscription to the former inventory; without an inventory an
    // empty one takes its place.
    _changes = _inv ? _inv->onChanged.Subscribe([this] { _dirty = true; }) : Base::Subscription();
    _dirty = true;
}

void ZelkBagUi::ReadKeys()
{
    const bool trading = ZelkTradeUi::Instance && ZelkTradeUi::Instance->Win && ZelkTradeUi::Instance->Win->MyNode().Active();
    // While the trade window is active the two windows are reported as not open, so the key is not
    // claimed for them here.
    ZelkW5Esc::Track(this, (BagOpen() || EquipOpen()) && !trading);
    if (ZelkW5Esc::Take(this))
        CloseAll();
}

void ZelkBagUi::OpenBag()
{
    if (!Bag || BagOpen())
        return;
    Bag->MyNode().SetActive(true);
    ZelkWindowKinds::Opened(ZelkGameUi::Bul(), ZelkWindowKinds::Kind::Right, &Bag->MyNode());
    Bag->MyNode().SetLastSibling();
    _dirty = true;
}

void ZelkBagUi::ToggleEquip()
{
    if (!Equip)
        return;
    Equip->MyNode().SetActive(!EquipOpen());
    // EquipOpen reads the node, so this sees the state set one line above: the window has just
    // been closed and its tip has to go too.
    if (!EquipOpen())
        return HideTips();
    ZelkWindowKinds::Opened(ZelkGameUi::Bul(), ZelkWindowKinds::Kind::Left, &Equip->MyNode());
    Equip->MyNode().SetLastSibling();
    _dirty = true;
}

void ZelkBagUi::HideBag()
{
    // CloseAll comes here with the equipment window alone open as well; the carried item, the shop
    // and the trade are then left as they are.
    if (!BagOpen())
        return;
    // Goes first, so that whatever the calls below set off finds BagOpen false, and a nested
    // HideBag returns at once.
    Bag->MyNode().SetActive(false);
    HideTips();
    ZelkBagSplit::Cancel();
    if (ZelkCursorItem::Carrying())    // else it hangs on the pointer, and the next click into the world means it
        ZelkNotice::Tell("canta", ZelkCursorItem::PutBackOrFree());
    if (_inv && _inv->Shop)
        _inv->CloseShop();
    if (ZelkInventory::PlayerTradeOpen())
        ZelkSystems::Instance->Trade()->Cancel().Drop();    // refused without a trade alone
    if (ZelkDepotUi::Instance)
        ZelkDepotUi::Instance->BagHidden();
}

void ZelkBagUi::CloseAll()
{
    HideBag();
    if (Equip)
        Equip->MyNode().SetActive(false);
    // HideBag returns early when the bag was closed already, so a tip over the equipment window
    // has to be hidden here.
    HideTips();
}

std::vector<Ref<Box>> ZelkBagUi::HitPanels() const
{
    // The answer of the skin replaces the legacy panels altogether; the two are not merged.
    if (SkinHitPanels)
        return SkinHitPanels();
    std::vector<Ref<Box>> panels;
    if (BagOpen())
        panels.push_back(&Bag->Rect());
    if (EquipOpen())
        panels.push_back(&Equip->Rect());
    return panels;
}

void ZelkBagUi::PressSort()
{
    // Raises the button's own event, so a call from elsewhere takes the same path as a real press.
    if (const Ref<Button> sort = Bag ? Bag->Button("BN_TRIM") : nullptr)
        sort->Clicked.Raise();
}

void ZelkBagUi::WarehouseButton()
{
    constexpr int32_t remoteDepotLevel = 3;
    constexpr uint32_t notActive = 6513;
    const auto* vip = Systems::Running<Vip::ZelkVip>();
    // Level 3 itself is enough; level 2, or no running ZelkVip, leads to the notice.
    if (vip && vip->Level >= remoteDepotLevel)
        ZelkSystems::Instance->Depot()->RemoteButton();
    else
        ZelkNotice::Tell(ZelkUiNotify::Kind::Warning, "canta", notActive, "Ç.42");
}

int32_t ZelkBagUi::LockedCellCount() const
{
    // Locked() tells what the last Refresh drew, so the number lags behind the inventory until the
    // next redraw.
    return int32_t(std::ranges::count_if(_bagCells, [](const Ref<ZelkItemCell>& cell) { return cell->Locked(); }));
}

Ref<ZelkItemCell> ZelkBagUi::FindCell(int32_t panel, int32_t x, int32_t y) const
{
    // A panel other than Equipment is searched among the bag's cells, where the cell's own panel
    // must match as well, so an unknown panel ends in the empty Ref.
    for (const Ref<ZelkItemCell>& cell : panel == Items::ZelkPanels::Equipment ? _equipCells : _bagCells)
        if (cell && cell->panel == panel && cell->x == x && cell->y == y)
            return cell;
    return {};
}

void ZelkBagUi::Redraw()
{
    // Cleared before the work, so that a change raised during it causes another redraw instead of
    // getting lost.
    _dirty = false;
    for (const auto* cells : {&_bagCells, &_equipCells})
        for (const Ref<ZelkItemCell>& cell : *cells)
            if (cell)
                cell->Refresh();
    // The copy is needed because HideTips empties _tipFor. ShowTip then draws the item that lies
    // there now, or nothing if the cell has become empty.
    if (const Ref<ZelkItemCell> pointedAt = _tipFor) {    // its item may have changed or gone
        HideTips();
        ShowTip(pointedAt);
    }
    if (EquipOpen())
        FillCharacterRows();
    if (!_inv)
        return;
    // Both amounts are in copper: FreeMoney goes to the _free labels and Money to the _bound ones.
    for (const auto& [row, amount] : {std::pair(_free, _inv->FreeMoney), std::pair(_bound, _inv->Money)}) {
        const auto [gold, silver, copper] = Split(amount);
        SetMoney(row[0], row[1], row[2], gold, silver, copper);
    }
}

void ZelkBagUi::Row(std::string_view control, const std::string& text, float size, Align align)
{
    // Equip must be set, which FillCharacterRows has checked. A control that the layout lacks is
    // passed over.
    const Ref<Label> label = Equip->Text(control);
    if (!label)
        return;
    Equip->Show(control, true);
    label->SetText(text);
    label->SetFontSize(size);
    label->SetAlign(align);
    label->SetColor({});
}

void ZelkBagUi::FillCharacterRows()
{
    if (!Equip || !_client || !_client->Self)
        return;
    // Stands when no character slot bears the avatar's name; ProfessionText turns 9 into texts[1],
    // the same text as for 1.
    int32_t profession = 9;
    for (const Net::CharSlot& slot : _client->Characters)
        if (slot.Info.CharacterName == _client->Self->displayName)
            profession = slot.Info.Profession;
    const auto& combat = _client->combat;
    Row("text_XingMing", _client->Self->displayName, 12, Align::MidlineLeft);
    Row("text_ZhiYe", ProfessionText(profession), 12, Align::MidlineLeft);
    Row("text_DengJi", combat ? std::to_string(combat->Level) : "", 12, Align::MidlineLeft);
    constexpr uint32_t renownText = 94740;
    const auto* repute = Systems::Running<Repute::ZelkRepute>();
    Row("text_shengyuzhi",
        repute && repute->ReputationKnown() ? ZelkNoticeOut::CFormat(ZelkNoticeOut::T(renownText), {repute->Reputation}) : "", 12,
        Align::MidlineLeft);
    Equip->Show("levelup", false);
    if (!combat)
        return;
    // The clamp keeps bar and percentage within their range. A share of 0.256 fills about a
    // quarter of the bar and reads 25.60%.
    const float share = std::clamp(LevelProgress::Of(*combat).value_or(LevelProgress()).Share(), 0.0f, 1.0f);
    if (const auto bar = Equip->Bar("progress"))
        bar->Set(share);
    Row("exppercent", Base::Format("{0:0.00}%", share * 100), 10, Align::Center);
}

std::string ZelkBagUi::EquipNameText() const
{
    return Equip && Equip->Text("text_XingMing") ? Equip->Text("text_XingMing")->Text() : "";
}

std::string ZelkBagUi::ProfessionText(int32_t profession)
{
    static constexpr uint32_t texts[] = {25506, 7843, 7846, 0, 7845, 2305, 0, 0};    // the same for women and for men
    // Professions 8 to 15 reuse the texts of 0 to 7: 12 % 8 = 4 gives 7845. A number outside 0 to
    // 15, an id of 0 or an empty text falls back to the class name of the login window.
    const uint32_t id = profession >= 0 && profession < 16 ? texts[profession % 8] : 0;
    return id != 0 && !T(id).empty() ? T(id) : ZelkLoginUi::ClassName(profession);
}

std::array<int64_t, 3> ZelkBagUi::Split(int64_t copper) { return ZelkW5MoneyRow::Split(copper); }

std::array<std::string, 3> ZelkBagUi::MoneyTexts(int64_t gold, int64_t silver, int64_t copper)
{
    // Leading zeros are left blank, but copper is written even when it is 0: (0, 5, 0) gives "",
    // "5", "0" and (2, 0, 7) gives "2", "0", "7".
    return {gold ? std::to_string(gold) : "", gold || silver ? std::to_string(silver) : "", std::to_string(copper)};
}

void ZelkBagUi::SetMoney(const Ref<Label>& gold, const Ref<Label>& silver, const Ref<Label>& copper, int64_t g, int64_t s,
                         int64_t c)
{
    const std::array labels = {gold, silver, copper};
    const auto texts = MoneyTexts(g, s, c);
    for (size_t i = 0; i < labels.size(); i++)
        if (labels[i])
            labels[i]->SetText(texts[i]);
}

std::string ZelkBagUi::MoneyText(bool free) const
{
    // Joins what the labels show and not the amounts behind them, so 5 silver without gold reads
    // "/5/0".
    std::vector<std::string> texts;
    for (const Ref<Label>& label : free ? _free : _bound)
        texts.push_back(label ? label->Text() : "");
    return Base::Join(texts, "/");
}

void ZelkBagUi::ShowTip(const Ref<ZelkItemCell>& cell)
{
    if (!cell || !cell->Item())
        return;
    _tipFor = cell;
    Tip(cell->Item(), cell->Rect(), true, {});
}

void ZelkBagUi::ShowItemTip(const ItemPtr& item, const Ref<Box>& anchor, const Ref<Engine::Component>& owner, bool extraLines,
                            const Markup& tail)
{
    if (!item || !anchor)
        return;
    _tipOwner = owner;
    // Emptied so that Redraw doesn't replace this tip with that of a cell, and so that HideItemTip
    // accepts its owner.
    _tipFor = {};
    Tip(item, anchor, extraLines, tail);
}

void ZelkBagUi::ShowSlotTip(const Ref<ZelkItemCell>& cell)
{
    // For an equipment cell x is the position on the body, which gives the empty slot its name.
    const std::string name = Items::ZelkDressPos::OriginalName(cell->x);
    if (name.empty())
        return;
    _tipFor = cell;
    ShowTipBox(Game::ZelkTexts::Format(name), *cell->Rect());
}

void ZelkBagUi::Tip(const ItemPtr& item, const Ref<Box>& anchor, bool extraLines, const Markup& tail)
{
    // With the newer windows present ZelkW5ItemTip draws the tip from the ExcelId and the context;
    // extraLines and tail shape only the legacy text further down.
    if (const auto& host = ZelkW5Windows::Instance) {
        ZelkW5ItemTip::Ctx context = ZelkW5ItemTip::Owned(item, ZelkW5ItemTip::Viewer());
        // A sale price makes sense only with a shop open and for an item that lies in the bag, not
        // for one that is worn or stored.
        if (_inv && _inv->Shop && Items::ZelkPanels::IsBagSource(item->Panel)) {
            context.Price = ZelkW5ItemTip::PriceKind::Sell;
            context.PriceValue = ZelkShopUi::SellValue(item);
        }
        // ShowSlotTip uses the legacy box in either case, so that box may still be standing.
        if (_tip)
            _tip->SetActive(false);
        return ZelkW5ItemTip::Show(host->Scaled, anchor, item->ExcelId, context);
    }
    Markup text = Markup("<b><color=#{0}>{1}</color></b>").With(Markup::Hex(item->NameColor()), ZelkUiKit::ItemName(item));
    if (item->Upgrade > 0)
        text += Markup(" <color=#7CF>+{0}</color>").With(item->Upgrade);
    text += Markup("\n");
    if (const Items::ZelkItemDef* def = item->Def()) {
        if (def->IsEquipment())
            text += Markup("<color=#ccc>{0}</color>\n").With(Items::ZelkDressPos::Name(def->DressPos));
        if (extraLines && def->NeedLevel > 0)
            text += ZelkUiKit::Own(Markup("Gereken seviye: {0}\n")).With(def->NeedLevel);
        if (extraLines && item->Count > 1)
            text += ZelkUiKit::Own(Markup("Adet: {0}\n")).With(item->Count);
        if (!def->Desc.empty())
            text += Markup("<size=90%><color=#ddd>{0}</color></size>\n").With(def->Desc);
    }
    for (const Markup& line : WhipLines(item))
        text += line + Markup("\n");
    if (const auto curse = Curse::ZelkCurse::TooltipLine(item))
        text += *curse + Markup("\n");
    for (const std::string& line : Ghost::ZelkGhostPot::TooltipLines(item))
        text += Game::ZelkTexts::Format(line) + Markup("\n");
    ShowTipBox(text + tail, *anchor);
}

std::vector<Markup> ZelkBagUi::WhipLines(const ItemPtr& item)
{
    using Base::Replace;
    using Game::ZelkTexts::Format;
    const auto* mount = item ? Game::ZelkK7Logic::Ride(item->ExcelId) : nullptr;
    if (!mount)
        return {};
    // Tip ends each entry with a line break, so the empty Markup becomes a blank line. A runLevel
    // of 6 puts 60 in place of %d, and the doubled percent sign then becomes a single one.
    return {Format(T(78076)), Markup(), Format(T(2721)),
            Markup::Plain(Replace(Replace(T(31759), "%d", std::to_string(mount->runLevel * 10)), "%%", "%")),
            Markup::Plain(Replace(T(92263), "&001", Base::ToText(mount->mountTime, "0.0")))};
}

void ZelkBagUi::ShowTipBox(const Markup& text, const Box& anchor)
{
    constexpr float width = 240, margins = 16, gap = 4;
    if (!_tip)
        return;
    _tipText->SetText(text);
    // The text has to be set before it is measured. It wraps at 240 - 16 = 224, and the height
    // found that way gets 14 more for the box.
    _tip->SetSize({width, _tipText->PreferredHeight(width - margins) + 14});
    const Box& root = *_tip->Parent();
    const Vec2 corner = anchor.ToScreen({anchor.Area().Right(), anchor.Area().Y}, anchor.CanvasCamera());
    const Vec2 at = root.FromScreen(corner, root.CanvasCamera()).value_or(Vec2()) + root.Size() * 0.5f;
    // Keeps the box inside its parent. With a root 1000 wide and a corner at 900, min(904, 760)
    // puts it at 760; the vertical position is never less than the box's own height.
    _tip->SetPosition(
        {std::min(at.X + gap, root.Width() - width), std::max(at.Y, _tip->Height())});    // the bag stands at the edge
    _tip->SetActive(true);
    _tip->MyNode().SetLastSibling();
}

void ZelkBagUi::HideTips()
{
    // Either kind of tooltip may be showing, so both are hidden and both records of whom it
    // belongs to are emptied.
    if (_tip)
        _tip->SetActive(false);
    _tipFor = {};
    _tipOwner = {};
    ZelkW5ItemTip::Hide();
}

void ZelkBagUi::HideTip(const Ref<ZelkItemCell>& cell)
{
    // A cell that is left late must not hide the tip another cell has opened since.
    if (_tipFor == cell)
        HideTips();
}

void ZelkBagUi::HideItemTip(const Ref<Engine::Component>& owner)
{
    // ShowTip leaves _tipOwner as it was, so a set _tipFor means that a cell's tip has replaced
    // the owner's and must stay.
    if (_tipOwner == owner && !_tipFor)
        HideTips();
}

}
