/*
 * Fills the legacy forge window from the present state of the modules. Redraw shows the page that
 * Tab names and calls its Draw method, which reads the state from a module, puts the items into
 * the page's cells and returns the line for the preview label; all but the crystal page also write
 * an info text. The Line helpers build the preview: a verb, then the details or, in red, the
 * reason against it. Items are read anew at each redraw, so a change shows once MarkDirty has
 * asked for one.
 */
#include "UI/Forge/ZelkZtlUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Kit/ZelkUiKit.h"

namespace Zelk::UI {

using Items::ItemList;
using ZelkUiKit::ItemName;

namespace {

void Tint(const Ref<Button>& button, bool on)
{
    if (const Ref<Image> image = button->MyNode().Find<Image>())
        image->SetColor(on ? Color{0.55f, 0.4f, 0.15f, 0.9f} : Color{0.2f, 0.16f, 0.12f, 0.9f});
}

void ShowItems(const std::vector<ZelkPanelWindowKit::SlotView>& cells, const Items::ItemPtr& first, const ItemList& others = {})
{
    // Cell 0 gets the first item and cell i gets others[i - 1]. Cells left over are given nullptr,
    // so that no item of an earlier redraw stays: with 4 cells and 2 gems, that is cell 3. Items
    // beyond the last cell are not shown.
    for (size_t i = 0; i < cells.size(); i++)
        ZelkPanelWindowKit::SetCell(cells[i], i == 0 ? first : i <= others.size() ? others[i - 1] : nullptr);
}

/// What would be done, or why it can't.
Markup Line(const char* verb, const std::optional<std::string>& block, const Markup& details = ZelkUiKit::Own(Markup("hazır")))
{
    return Markup("<b>{0}</b>: {1}")
        .With(ZelkUiText::T(verb), block ? Markup("<color=#E07060>{0}</color>").With(ZelkUiText::T(*block)) : details);
}

// The order of the cases matters: a hole not yet open, then an embedded card, then a card that
// waits to be embedded, and what is left is an empty hole.
Markup HoleText(const ZelkZtlCard& cards, int32_t hole)
{
    if (hole > ZelkZtlCard::HolesOf(cards.Main()))
        return ZelkUiKit::Own(Markup("<color=#888>kapalı — Delik aç</color>"));
    if (const auto* const card = ZelkZtlCard::CardAt(cards.Main(), hole)) {
        // The value of the last effect stands for the card, rounded to a whole number. A card
        // without effects gets no number, as back() needs a list that isn't empty.
        const auto effects = ZelkZtlCard::CardEffects(card);
        return ZelkUiKit::Own(Markup("<color=#FFD84A>{0}</color> <size=85%>rütbe {1} · {2}{3}</size>"))
            .With(ItemName(int32_t(card->ExcelId)), card->CardRank, ZelkUiText::T(Ztl::ZelkCardRules::TypeText(card->CardType)),
                  effects.empty() ? "" : Base::Format(" · +{0:0}", effects.back().Value));
    }
    if (const auto waiting = cards.PendingCard(hole))
        return ZelkUiKit::Own(Markup("<color=#9FD7FF>{0}</color> <size=85%>(kakılmayı bekliyor)</size>")).With(ItemName(waiting));
    return ZelkUiKit::Own(Markup("<color=#aaa>boş</color>"));
}

Markup Line(const char* verb, const Ztl::ZelkCardPreview& p, const Markup& more = {})
{
    Markup details;
    if (p.ToolId >= 1)
        details += Markup("{0} {1}/{2} · ").With(ItemName(p.ToolId), p.ToolHave, p.ToolNeed);
    if (p.Cost >= 1)
        details += ZelkUiKit::Own(Markup("ücret {0} · ")).With(p.Cost);
    // Chance is a fraction, so 0.125 is shown as 12.5. With a chance of 0 the line says ready
    // instead of giving a percentage.
    details += p.Chance > 0 ? ZelkUiKit::Own(Markup("oran %{0:0.#}")).With(p.Chance * 100) : ZelkUiKit::Own(Markup("hazır"));
    // A price for the blessing goes before the count of those left, so at most one of the two is
    // shown. A negative count is shown as 0.
    if (p.BlessingGoldCost)
        details += ZelkUiKit::Own(Markup(" · kutsama {0} puan")).With(*p.BlessingGoldCost);
    else if (p.BlessingLeft)
        details += ZelkUiKit::Own(Markup(" · kutsama hakkı {0}")).With(std::max(0, *p.BlessingLeft));
    return Line(verb, p.Block, details + more);
}

Markup AfterFailure(const Ztl::ZelkCardPreview& p)
{
    // Lost leads to the row the card falls back to. If no such row is found, the text says that
    // the card is destroyed.
    const auto* const left = p.Row ? ZelkZtlCard::Params().Row(p.Row->Lost) : nullptr;
    return left ? ZelkUiKit::Own(Markup(" · tutmazsa seviye {0}")).With(left->Level)
                : ZelkUiKit::Own(Markup(" · tutmazsa kart yok olur"));
}

/// Before the server has told how many free blessings are left, there may be none.
Markup PriceOfBlessing(const ZelkZtlCard& cards)
{
    if (cards.BlessingLeft)
        return {};
    return Markup::Plain(" · " + ZelkUiText::T("W5.ZTL.BLESSING_UNSURE", ZelkZtlCard::Params().BlessingCost(0)));
}

Markup Line(const char* verb, const Ztl::ZelkCrystalPreview& p)
{
    Markup details = p.Product >= 1 ? Markup("→ {0} · ").With(ItemName(p.Product)) : Markup();
    // Rate is already a percentage, unlike Chance in the card preview, so it isn't multiplied.
    details += ZelkUiKit::Own(Markup("oran %{0}")).With(p.Rate);
    // At 100 there is no failure to warn of. Compose warns of losing the crystals, the other
    // operations of losing a level.
    if (p.Rate < 100)
        details += ZelkUiKit::Own(p.Op == Ztl::ZelkCrystalOp::Compose ? Markup(" · tutmazsa kristaller gider")
                                                                      : Markup(" · tutmazsa seviye düşer"));
    if (p.StoneId >= 1)
        details += Markup(" · {0} {1}/{2}").With(ItemName(p.StoneId), p.StoneHave, p.StoneNeed);
    if (p.WillBind)
        details += ZelkUiKit::Own(Markup(" · <color=#E0A060>kristal bağlanacak</color>"));
    if (p.Cost >= 1)
        details += ZelkUiKit::Own(Markup(" · ücret {0}")).With(p.Cost);
    return Line(verb, p.Block, details);
}

}

void ZelkZtlUi::Redraw()
{
    // The Draw methods use the module pointers without a check of their own, so all four have to
    // be there. Otherwise the window keeps what it last showed.
    if (!CardMod() || !CryMod() || !RefMod() || !RepairMod())
        return;
    for (size_t i = 0; i < _pages.size(); i++) {
        Tint(_pages[i].Tab, Tab == int32_t(i));
        _pages[i].Rect->SetActive(Tab == int32_t(i));
    }
    // The crystal page is the last branch and so also stands for a Tab that none of the tests
    // names, such as TabIntro.
    _preview->SetText(Tab == Pages::Card        ? DrawCard()
                      : Tab == Pages::Refine    ? DrawRefine()
                      : Tab == Pages::Compound  ? DrawCompound()
                      : Tab == Pages::Checkup   ? DrawCheckup()
                      : Tab == Pages::Decompose ? DrawDecompose()
                                                : DrawCrystal());
}

Markup ZelkZtlUi::DrawRefine()
{
    const Page& page = _pages[Pages::Refine];
    // Cells, info text and preview line all come from this one preview, so they agree with each
    // other.
    const Ztl::ZelkRefinePreview p = RefMod()->PreviewRefine();
    ShowItems(page.Cells, p.Main, {p.Gems.begin(), p.Gems.end()});
    page.Info->SetText(
        !p.Main
            ? ZelkUiKit::Own(Markup("Arıtılacak ekipmanı ve arıtma taşlarını çantadan sağ tıkla koy."))
            : ZelkUiKit::Own(
                  Markup(
                      "<b>{0}</b>  arıtma <color=#FFD84A>+{1}</color> / {2}\nTaş puanı {3} / {4} · başarı %{5:0.#} · ücret {6}"))
                  .With(ItemName(p.Main), p.Level, p.MaxLevel, p.Score, p.NeedScore, p.DisplayChance() * 100, p.Cost));
    return p.Main ? Line("Arıt", p.Block) : Markup();
}

Markup ZelkZtlUi::DrawCompound()
{
    const Page& page = _pages[Pages::Compound];
    const Ztl::ZelkCompoundPreview p = RefMod()->PreviewCompound();
    ShowItems(page.Cells, p.Main, p.Stones);
    _cmpBar->SetAnchors({0, 0}, {p.Progress(), 1});
    // The price per round is optional and stays blank while there is none.
    page.Info->SetText(
        !p.Main
            ? ZelkUiKit::Own(Markup("Ekipmanı ve aynı yıldızdaki dönüştürme taşlarını çantadan sağ tıkla koy (her tur 5 taş)."))
            : ZelkUiKit::Own(Markup("<b>{0}</b>  {1} yıldız · renk {2}/5 · tur {3}\nSonraki renk için {4} puan · taş {5} (≈ {6} "
                                    "tur) · tur başı {7}"))
                  .With(ItemName(p.Main), p.Star, p.Color, p.Rounds, p.NeedScore, p.StoneCount, p.RoundsAll(),
                        p.CostPerRound ? std::to_string(*p.CostPerRound) : ""));
    return p.Main ? Line("Dönüştür", p.Block) : Markup();
}

Markup ZelkZtlUi::DrawCard()
{
    const Page& page = _pages[Pages::Card];
    const ZelkZtlCard& cards = *CardMod();
    const ItemPtr main = cards.Main();
    const int32_t holes = std::clamp(ZelkZtlCard::HolesOf(main), 0, ZelkZtlCard::HoleSlots);
    ShowItems(page.Cells, main);
    page.Info->SetText(main ? ZelkUiKit::Own(Markup("<b>{0}</b>\n<size=90%><color=#aaa>{1}/{2} delik açık</color></size>"))
                                  .With(ItemName(main), holes, ZelkZtlCard::MaxStones)
                            : ZelkUiKit::Own(Markup("Ekipmanı çantadan sağ tıkla koy; sonra kartı sağ tıkla koy")));

    // One row more than the open holes, to offer the next one: 3 open holes give 4 rows if
    // MaxStones allows it. Without equipment there are none, and the next line hides them all.
    const int32_t rows = main ? std::min(holes + 1, ZelkZtlCard::MaxStones) : 0;
    // Rows are hidden, not removed, and AddHoleRow shows them again. SiblingIndex starts at 0, so
    // with 4 rows the indices 0 to 3 stay, which are holes 1 to 4.
    _holeList->MyNode().EachChild([rows](Node& row) { row.SetActive(row.SiblingIndex() < rows); });
    HolesText.clear();
    for (int32_t hole = 1; hole <= rows; hole++) {
        const Markup text = HoleText(cards, hole);
        AddHoleRow(hole, text);
        HolesText += Base::Format("{0}:{1}\n", hole, text.Shown());
    }
    if (!main)
        return {};
    // The selection stays when the equipment changes and may lie past its open holes. The preview
    // is then for the next hole to open: with 2 open and hole 5 selected, that is hole 3.
    if (holes < SelectedHole)
        return Line("Delik aç", cards.PreviewStiletto(holes + 1));
    if (ZelkZtlCard::HoleFilled(main, SelectedHole)) {
        const Ztl::ZelkCardPreview upgrade = cards.PreviewUpLevel(SelectedHole, Bless);
        // With the blessing the line may end with a note on its price, without it with what a
        // failure does to the card.
        return Line("Yükselt", upgrade, Bless ? PriceOfBlessing(cards) : AfterFailure(upgrade));
    }
    if (cards.PendingCard(SelectedHole))
        return Line("Kak", cards.PreviewEmbed(SelectedHole), ZelkUiKit::Own(Markup(" · ekipman sana bağlanır")));
    return ZelkUiKit::Own(Markup("Kart koymak için çantada karta sağ tıkla."));
}

Markup ZelkZtlUi::DrawCheckup()
{
    const Page& page = _pages[Pages::Checkup];
    const ZelkRepair& repair = *RepairMod();
    const ItemPtr item = repair.InCheckup();
    ShowItems(page.Cells, item);
    if (!item) {
        page.Info->SetText(ZelkUiText::T("Tanımlanacak ekipmanı çantadan sağ tıkla koy, sonra Tanımla."));
        return {};
    }
    const Markup state = item->IsIdentified() ? ZelkUiKit::Own(Markup("<color=#3C8A2E>tanımlanmış</color>"))
                                              : ZelkUiKit::Own(Markup("tanımlanmamış"));
    Markup info =
        ZelkUiKit::Own(Markup("<b>{0}</b>\n{1} · ücret {2}")).With(ItemName(item), state, ZelkRepair::IdentifyPrice(item));
    // The last result is shown for the item it belongs to and no other; Erid tells whether that
    // item is the one in the cell.
    if (repair.LastIdentify && repair.LastIdentify->Erid == item->Erid && !repair.LastIdentify->Text.empty())
        info += ZelkUiKit::Own(Markup("\nSon sonuç: {0}")).With(repair.LastIdentify->Text);
    page.Info->SetText(info);
    // An item already identified goes in as a block and so turns red. Waiting for the answer is a
    // mere detail, in the ordinary colour.
    return item->IsIdentified() ? Line("Tanımla", std::optional(ZelkUiText::T("zaten tanımlanmış")))
                                : Line("Tanımla", std::nullopt,
                                       Markup::Plain(ZelkUiText::T(repair.IdentifyPending() ? "yanıt bekleniyor" : "hazır")));
}

Markup ZelkZtlUi::DrawDecompose()
{
    const Page& page = _pages[Pages::Decompose];
    const ItemPtr main = RefMod()->DecomposeMain();
    const ItemList products = RefMod()->DecomposeProducts();
    ShowItems(page.Cells, main, products);

    // Only one of the three materials has a cell, and none shall be destroyed unseen.
    Markup info;
    for (int32_t cell = 0; cell < ZelkZtl::DecomposeProductFirst; cell++)
        if (const ItemPtr material = RefMod()->Items.At(ZelkZtl::PanelDecompose, cell, 0))
            info += Markup("<b>{0}</b>\n").With(ItemName(material));
    // The first product brings the heading, the others a comma, and the last one the hint to take
    // them to the bag. Two products read "Ürünler: A×2, B×1 — Çantaya al"; a single one gets both
    // heading and hint.
    for (const ItemPtr& product : products)
        info += Markup("{0}{1}×{2}{3}")
                    .With(product == products.front() ? ZelkUiText::T("Ürünler") + ": " : ", ", ItemName(product), product->Count,
                          product == products.back() ? " — " + ZelkUiText::T("Çantaya al") : "");
    page.Info->SetText(info.Empty() ? ZelkUiKit::Own(Markup("Ayrıştırılacak ekipmanı çantadan sağ tıkla koy.")) : info);
    return main ? Line("Ayrıştır", std::nullopt, ZelkUiKit::Own(Markup("hazır (ekipman yok olur, ürünler bu pencerede çıkar)")))
                : Markup();
}

Markup ZelkZtlUi::DrawCrystal()
{
    const ZelkZtlCrystal& crystals = *CryMod();
    Tint(_modeCompose, !CrystalUpMode);
    Tint(_modeUp, CrystalUpMode);
    ShowItems(_pages[Pages::Crystal].Cells, crystals.Cell(0),
              {crystals.Cell(1), crystals.Cell(2), crystals.Cell(3), crystals.Cell(4)});
    // _cryTip keeps the answer to the last Compose, which stays under the preview until the next
    // answer or until the player leaves the world.
    if (!CrystalUpMode)
        return Line("Birleştir", crystals.PreviewCompose()) + Markup::Plain(_cryTip.empty() ? "" : "\n" + _cryTip);
    const Ztl::ZelkCrystalPreview upgrade = crystals.PreviewUpLevel(), infusion = crystals.PreviewZhuLing();
    // The infusion is shown when it can be done and the upgrade can't. If both are blocked, the
    // reason against the upgrade is the one to see.
    return upgrade.Block && !infusion.Block ? Line("Ruh dök", infusion) : Line("Yükselt", upgrade);
}

}
