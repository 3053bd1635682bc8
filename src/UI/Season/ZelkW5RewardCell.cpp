/*
 * Turns a reward definition into small squares with a picture, a short count and a tooltip. Of
 * flattens the definition into entries, Main picks one of them and Fill spreads them over a row of
 * cells. Set stores an entry and draws it; the tooltip later reads those stored values when the
 * pointer enters. A cell remembers which tooltip it opened, because items have their own and money
 * and experience use the one that the windows share.
 */
#include "UI/Season/ZelkW5RewardCell.h"

#include "Features/Items/ZelkItemDb.h"
#include "Features/Season/TalvorData.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Talvor::TalvorRewardDef;

namespace {

std::shared_ptr<Sprite> IconOf(ZelkW5RewardCell::Kind kind, uint32_t itemId)
{
    using enum ZelkW5RewardCell::Kind;
    if (kind != Item)
        return kind == None ? nullptr : TalvorTexts::Art(kind == Money ? "odul_para" : "odul_deneyim");
    const std::shared_ptr<Sprite> icon = Items::ZelkItemDb::Icon(int32_t(itemId), true);
    // An item without an icon gets a general picture, so its cell isn't blank.
    return icon ? icon : TalvorTexts::Art("odul_sandik");
}

}

Ref<ZelkW5RewardCell> ZelkW5RewardCell::Create(const Ref<Box>& parent, std::string_view name, float x, float y, float size,
                                               float room)
{
    const Ref<Box> root = TL(name, parent, x, y, size, size);
    const Ref<ZelkW5RewardCell> cell = root->Add<ZelkW5RewardCell>();
    cell->_frame = Img(root, Th().ink.WithAlpha(0.9f));
    // The frame covers the whole square and takes the pointer, which the tooltip depends on.
    cell->_frame->PointerTarget = true;
    Img(Stretch("Kenar", root), Ring(96), Th().goldLo, 1);
    cell->_icon = ZelkW5Pieces::Drawn(Stretch("Simge", root, 3, 3, 3, 3), nullptr);
    cell->_icon->SetKeepsAspect(true);

    const bool isPhone = ZelkW5Mobil::On();
    // On phones the letters grow with the cell between 16 and 20, but never fall below the usual
    // size. A cell of 40 gives 0.48 * 40 = 19.2.
    const float usual = ZelkW5Mobil::Text(std::max(11.0f, 0.26f * size)),
                fontSize = isPhone ? std::max(std::clamp(0.48f * size, 16.0f, 20.0f), usual) : usual;
    // On phones the count may stick out on both sides by this much. A cell of 40 with room for 52
    // gets (52 - 40) / 2 - 1 = 5; without room the first term wins with 3.2. From a quarter of the
    // size upwards the count is centred instead of right-aligned.
    const float over = std::max(0.08f * size, (room - size) / 2 - 1);    // its neighbours leave room for that much
    const Ref<Box> count =
        isPhone ? Stretch("Sayi", root, -over, 0.4f * size, -over, 0) : Stretch("Sayi", root, 2, 0.55f * size, 3, 0);
    cell->_n =
        ZelkW5Pieces::Caption(count, "", {.size = fontSize, .align = over < size / 4 ? Align::BottomRight : Align::Bottom});
    cell->_n->SetBold(true);
    cell->_n->SetOutline(0.25f, {0, 0, 0, 1});
    cell->_n->SetAutoSize(9, fontSize);
    return cell;
}

ZelkW5RewardCell::Three ZelkW5RewardCell::CreateThree(const Ref<Box>& parent, const std::string& name, float x, float y,
                                                      float size, float step)
{
    Three cells;
    // Neighbours stand one step apart, so the step is also the room that each count can use.
    for (size_t i = 0; i < cells.size(); i++)
        cells[i] = Create(parent, name + std::to_string(i), x + step * float(i), y, size, step);
    return cells;
}

std::vector<ZelkW5RewardCell::Entry> ZelkW5RewardCell::Of(const TalvorRewardDef* def)
{
    std::vector<Entry> entries;
    if (!def)
        return entries;
    if (def->money > 0)
        entries.push_back({Kind::Money, 0, def->money});
    if (def->exp > 0)
        entries.push_back({Kind::Exp, 0, def->exp});
    // An id of 0 marks an empty slot and is skipped. A count below 1 is raised to 1, so a listed
    // item never shows as none.
    for (const Talvor::TalvorItemDef& item : def->items)
        if (item.id != 0)
            entries.push_back({Kind::Item, item.id, std::max(1, item.count)});
    return entries;
}

ZelkW5RewardCell::Entry ZelkW5RewardCell::Main(const TalvorRewardDef* def)
{
    const std::vector<Entry> entries = Of(def);
    // An item says more than a sum, so it goes first even though Of lists it last. An empty reward
    // yields an entry of kind None.
    const auto item = std::ranges::find(entries, Kind::Item, &Entry::What);
    return item != entries.end() ? *item : entries.empty() ? Entry{} : entries.front();
}

size_t ZelkW5RewardCell::Fill(std::span<const Ref<ZelkW5RewardCell>> cells, const TalvorRewardDef* def)
{
    const std::vector<Entry> entries = Of(def);
    // Cells beyond the last entry get an empty one, which hides them and removes what an earlier
    // reward left. Entries beyond the last cell are not shown.
    for (size_t i = 0; i < cells.size(); i++)
        cells[i]->Set(i < entries.size() ? entries[i] : Entry{});
    return std::min(cells.size(), entries.size());
}

std::string ZelkW5RewardCell::Short(int64_t value)
{
    // From here on one decimal would round to 1000 thousand: 999,950 / 1000 is 999.95. Such values
    // are written as 1 million instead.
    constexpr int64_t roundsToMillion = 999'950;
    if (value >= roundsToMillion)
        return TalvorTaskTexts::T("SHORT_MILLION", TalvorTaskTexts::Num(double(value) / 1e6, "0.#"));
    return value >= 1000 ? TalvorTaskTexts::T("SHORT_THOUSAND", TalvorTaskTexts::Num(double(value) / 1e3, "0.#"))
                         : std::to_string(value);
}

std::string ZelkW5RewardCell::ShortMoney(int64_t copper)
{
    // One gold is 10,000 copper and one silver 100. 12,345 copper becomes 1 gold and 23 silver,
    // and the remaining 45 are dropped; copper appears only when there is neither gold nor silver.
    const int64_t gold = copper / 10'000, silver = copper / 100 % 100;
    const std::string small = silver > 0 ? TalvorTaskTexts::T("SHORT_SILVER", silver) : "";
    if (gold > 0)
        return TalvorTaskTexts::T("SHORT_GOLD", gold) + (silver > 0 ? " " + small : "");
    return silver > 0 ? small : TalvorTaskTexts::T("SHORT_COPPER", copper);
}

void ZelkW5RewardCell::Set(Kind kind, uint32_t itemId, int64_t count)
{
    What = kind;
    ItemId = itemId;
    Count = count;
    ZelkW5Pieces::SetDrawn(_icon, IconOf(kind, itemId));
    // A single item carries no number, while money and experience show theirs even when it is 1.
    const bool several = kind == Kind::Item && count > 1;
    _n->SetText(kind == Kind::Money ? ShortMoney(count)
                : kind == Kind::Exp ? Short(count)
                : several           ? std::to_string(count)
                                    : "");
    MyNode().SetActive(kind != Kind::None);
}

Ref<Box> ZelkW5RewardCell::Rect() const { return Box::Of(MyNode()); }
std::string ZelkW5RewardCell::CountText() const { return _n->Text(); }

std::string ZelkW5RewardCell::TipText() const
{
    switch (What) {
    case Kind::Money: return TalvorTaskTexts::T("TIP_MONEY", TalvorTexts::Money(Count));
    case Kind::Exp: return TalvorTaskTexts::T("TIP_EXP", TalvorTaskTexts::Num(Count));
    case Kind::Item: return TalvorTaskTexts::ItemLine(ItemId, Count);
    default: return {};
    }
}

void ZelkW5RewardCell::ShowTip()
{
    const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance;
    if (!host || What == Kind::None)
        return;
    _tipOpen = true;
    _tipMine = What == Kind::Item;
    if (_tipMine)
        ZelkW5ItemTip::Show(host->Scaled, Rect(), int32_t(ItemId));
    else if (host->Tip)
        host->Tip->Show(Rect(), TipText());
}

void ZelkW5RewardCell::HideTip()
{
    _tipOpen = false;
    // The remembered flag decides here and not the kind, since Set may have given the cell another
    // entry while the tooltip was open. The exchange also makes a second call harmless for the
    // item tooltip.
    if (std::exchange(_tipMine, false))
        ZelkW5ItemTip::Hide();
    if (ZelkW5Windows::Instance && ZelkW5Windows::Instance->Tip)
        ZelkW5Windows::Instance->Tip->Hide();
}

void ZelkW5RewardCell::Disable()
{
    if (_tipOpen)    // else the common tooltip explains something else
        HideTip();
}

}
