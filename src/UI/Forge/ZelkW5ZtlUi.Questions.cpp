/*
 * Asks the player before a card or crystal operation and builds what the question box shows. A
 * click goes through CardHole, AskCardUp or AskCrystal, which check the state and hand the shared
 * box a content function and an OK action. Both fetch the module again when they run, because the
 * items can change while the box is open. One box serves these questions, so a new one is ignored
 * while it is up. The end of the code ties the forge module's own questions to this window through
 * a shared callback.
 */
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "Base/Numbers.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using El = ZelkW5ZtlConfirm::El;
using Engine::Rect;
using ZelkUiKit::ItemName;
using ZelkW5Ui::Th;
using Ztl::ZelkCardOp;

namespace {

enum QuestionText : uint32_t {
    AskOpenHole = 4186,
    AskClearHole = 4187,
    AskEmbed = 4185,
    DrillHeading = 92208,
    HammerHeading = 92775,
    // A base and not a text of its own: HoleContent adds the hole number, so hole 1 uses 4457 and
    // the following ids must belong to the following holes.
    BeforeFirstHole = 4456,
    Needed = 4467,
    Held = 4468,
    UpgradeHeading = 92217,
    UpgradePlain = 4189,
    UpgradeBlessed = 90844,
    UpgradePaidBlessing = 86233,
    CrystalUpgradeHeading = 92240,
    InfusionHeading = 92242,
    RateLine = 82665,
    RateUnknown = 92241,
    AboutCrystalUpgrade = 82666,
    AboutInfusion = 82674,
};

Markup NameLv(int32_t itemId, int32_t level) { return Markup("{0} LV:{1}").With(ItemName(itemId), level); }

El Words(const Rect& at, Markup text, std::optional<Color> color = {})
{
    // Filled by position, so the order must match the fields of El: place, text, icon, background,
    // colour. Without a colour the optional stays empty.
    return {at.X, at.Y, at.Width, at.Height, std::move(text), {}, {}, color};
}

El Paragraph(const Rect& at, Markup text, std::optional<Color> color = {})
{
    El element = Words(at, std::move(text), color);
    // Wrapping is the sole difference from Words, for texts that need more than one line.
    element.wrap = true;
    return element;
}

El CardIcon(const Rect& at, int32_t itemId)
{
    return {at.X,
            at.Y,
            at.Width,
            at.Height,
            {},
            ZelkItemDb::Icon(itemId),
            ZelkLayouts::SpriteOf("NUI_EQUIPCARDSTILETTOOK", "STILETTOOK_BK1")};
}

El CrystalIcon(const Rect& at, std::shared_ptr<Sprite> icon)
{
    return {at.X, at.Y, at.Width, at.Height, {}, std::move(icon), ZelkLayouts::SpriteOf("NUI_JingShiLevelUp", "PIC_IconBK1")};
}

}

// Splits a price in gold with a fraction into whole gold and silver, 100 silver to the gold. For
// 12.29 the float product is about 28.999996; adding 0.001 lifts it over 29, so rounding error
// does not cost a silver.
std::pair<int32_t, int32_t> ZelkW5ZtlUi::GoldSilver(float money)
{
    const int32_t gold = Base::ToInt(money);
    return {gold, Base::ToInt((money - float(gold)) * 100 + 0.001f)};
}

// ---- cards

void ZelkW5ZtlUi::CardHole(int32_t hole)
{
    // Ignores the click while a question is up, so the box cannot be switched to another hole
    // before it is answered.
    if (!CardMod() || _confirm->Shown())
        return;
    const ItemPtr main = CardMod()->Main();
    // The order of the tests matters: a hole must exist before it can be filled, and be empty
    // before a waiting card counts. On an item with 2 holes, hole 3 asks to drill; a missing main
    // item also leads there.
    if (!main || ZelkZtlCard::HolesOf(main) < hole)
        ShowCardBox("delik", hole, [hole] { return CardMod()->Stiletto(hole); });
    else if (ZelkZtlCard::HoleFilled(main, hole))
        ShowCardBox("sokme", hole, [hole] { return CardMod()->Clear(hole); });
    else if (CardMod()->PendingCard(hole))
        ShowCardBox("kakma", hole, [hole] { return CardMod()->Embed(hole); });
    else
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "efsun", ZelkZtlCard::NoCardText, "L.53");
}

void ZelkW5ZtlUi::AskCardUp(int32_t hole)
{
    // There must be a card in the hole, since the upgrade acts on the card and not on the hole.
    if (!CardMod() || _confirm->Shown() || !ZelkZtlCard::CardAt(CardMod()->Main(), hole))
        return;
    const Ztl::ZelkLingShiRow* const row = ZelkZtlCard::RowAt(CardMod()->Main(), hole);
    // A row without a successor gets a warning. A missing row still opens the question, while a
    // card at the top level with a successor does nothing.
    if (row && row->Succeed <= 0)
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "efsun", ZelkZtlCard::NoNextCardText, "L.80");
    else if (!row || row->Level < ZelkZtlCard::TopLevel)
        ShowCardBox("yukselt", hole, [this, hole] { return CardMod()->UpLevel(hole, Bless()); });
}

void ZelkW5ZtlUi::ShowCardBox(const std::string& kind, int32_t hole, const Op& ok)
{
    // Captures by value because it runs after this method has returned. The operation goes first
    // and CardConfirmed is raised after it, with the kind and hole that were asked about.
    const auto confirmed = [this, kind, hole, ok] {
        Card(ok);
        CardConfirmed.Raise(kind, hole);
    };
    // Only the upgrade passes a test for an awaited answer and its own OK picture. Its content is
    // a function, so the blessing tick and the card are read when the box calls it.
    if (kind == "yukselt")
        _confirm->Show(
            kind, [this, hole] { return UpgradeContent(hole); }, confirmed,
            [] { return CardMod() && CardMod()->Awaits(ZelkCardOp::UpLevel); }, {47, 249}, {196, 250},
            ZelkLayouts::SpriteOf("NUI_EQUIPCARDUPLEVELOK", "UPLEVEL_OK_PIC"));
    else
        _confirm->Show(kind, [this, kind, hole] { return HoleContent(kind, hole); }, confirmed, {}, {56, 240}, {162, 239});
}

ZelkW5ZtlUi::Content ZelkW5ZtlUi::HoleContent(std::string_view kind, int32_t hole) const
{
    constexpr Vec2 size{300, 280};
    constexpr Rect question{67, 21, 167, 79}, heading{64, 124, 98, 13}, icon{65, 154, 38, 37};
    const Ztl::ZelkCardParams& rules = ZelkZtlCard::Params();
    // The waiting card may be gone by the time this runs. Then the price is 0, the icon gets id -1
    // and the name line is left out.
    if (kind == "kakma") {
        const ItemPtr card = CardMod()->PendingCard(hole);
        const Ztl::ZelkLingShiRow* const row = card ? rules.Row(card->ExcelId) : nullptr;
        // Without a row the price is shown as 0 gold and 0 silver.
        const auto [gold, silver] = GoldSilver(row ? row->Money : 0);
        Content content{size,
                        {Paragraph(question, ZelkW5Wording::Filled(AskEmbed, {gold, silver})),
                         Words(heading, Tx(BeforeFirstHole + uint32_t(std::clamp(hole, 1, ZelkZtlCard::MaxStones)))),
                         CardIcon(icon, card ? card->ExcelId : -1)}};
        if (card)
            content.els.push_back(Words({116, 150, 124, 13}, NameLv(card->ExcelId, row ? row->Level : 0)));
        return content;
    }
    // Drilling and clearing share one layout and differ in preview, question and heading. Only the
    // drilling question itself names the number of tools, but both list the needed and held counts
    // below.
    const bool drill = kind == "delik";
    const Ztl::ZelkCardPreview p = drill ? CardMod()->PreviewStiletto(hole) : CardMod()->PreviewClear(hole);
    return {size,
            {Paragraph(question, drill ? ZelkW5Wording::Filled(AskOpenHole, {p.ToolNeed}) : Tx(AskClearHole)),
             Words(heading, Tx(drill ? DrillHeading : HammerHeading)), CardIcon(icon, p.ToolId),
             Words({116, 165, 124, 13}, ZelkW5Wording::Filled(Needed, {p.ToolNeed})),
             Words({116, 180, 125, 13}, ZelkW5Wording::Filled(Held, {p.ToolHave}))}};
}

ZelkW5ZtlUi::Content ZelkW5ZtlUi::UpgradeContent(int32_t hole) const
{
    constexpr Color paid{0.94f, 0, 1, 1};
    Content content{{315, 280}};
    const ItemPtr main = CardMod() ? CardMod()->Main() : nullptr;
    const auto* const card = ZelkZtlCard::CardAt(main, hole);
    // With the card gone the box keeps its size but has no elements.
    if (!card)
        return content;
    const Ztl::ZelkCardPreview p = CardMod()->PreviewUpLevel(hole, Bless());
    const int32_t id = int32_t(card->ExcelId), level = p.Row ? p.Row->Level : 0;
    const auto [gold, silver] = GoldSilver(p.Row ? p.Row->Money : 0);
    // A blessing that must be paid for replaces the usual terms, showing its own cost instead of
    // the row's gold and silver. The same condition picks the paid colour below.
    Markup terms = p.BlessingGoldCost ? ZelkW5Wording::Filled(UpgradePaidBlessing, {*p.BlessingGoldCost})
                                      : ZelkW5Wording::Filled(Bless() ? UpgradeBlessed : UpgradePlain, {gold, silver});
    // An empty BlessingLeft means the number is unknown, not 0. The added sentence then names the
    // cost that applies with none left.
    if (Bless() && !CardMod()->BlessingLeft)
        terms += Markup::Plain(" " + ZelkUiText::T("W5.ZTL.BLESSING_UNSURE", ZelkZtlCard::Params().BlessingCost(0)));
    content.els = {Words({59, 26, 203, 16}, Tx(UpgradeHeading), Th().goldHi), CardIcon({59, 61, 38, 38}, id),
                   Words({102, 57, 160, 14}, NameLv(id, level)),
                   Paragraph({59, 119, 204, 53}, terms, p.BlessingGoldCost ? paid : Th().txt)};
    // The second card appears only if the row names a successor, whose id gives the icon.
    if (p.Row && p.Row->Succeed > 0)
        content.els.insert(content.els.end(),
                           {CardIcon({59, 188, 38, 38}, p.Row->Succeed), Words({102, 184, 161, 14}, NameLv(id, level + 1))});
    return content;
}

// ---- crystals

void ZelkW5ZtlUi::AskCrystal(bool zhuling)
{
    const Ztl::ZelkCrystalOp op = zhuling ? Ztl::ZelkCrystalOp::ZhuLing : Ztl::ZelkCrystalOp::UpLevel;
    // The level must allow this very operation, so the same crystal may be open to one of the two
    // questions and not to the other.
    if (!CryMod() || _confirm->Shown() || !CryMod()->ProductItem() || !CryMod()->LevelAllows(op))
        return;
    // The OK action and the test for an awaited answer both use the operation chosen at the click,
    // so they stay on the same one while the box is up.
    _confirm->Show(
        zhuling ? "kristal_buyule" : "kristal_yukselt", [this, zhuling] { return CrystalContent(zhuling); },
        [this, zhuling] { Cry([zhuling] { return zhuling ? CryMod()->ZhuLing() : CryMod()->UpLevel(); }); },
        [op] { return CryMod() && CryMod()->Awaits(op); }, {56, 248}, {186, 248},
        ZelkLayouts::SpriteOf("NUI_JingShiLevelUp", "PIC_LevelUp"));
}

ZelkW5ZtlUi::Content ZelkW5ZtlUi::CrystalContent(bool zhuling) const
{
    Content content{{320, 279}};
    const ItemPtr crystal = CryMod() ? CryMod()->ProductItem() : nullptr;
    if (!crystal)
        return content;
    // Shown prefers the boosted rate here, even when the page shows the plain one for a dragged
    // crystal, so the two words can differ.
    const Ztl::ZelkCrystalPreview p = zhuling ? CryMod()->PreviewZhuLing() : CryMod()->PreviewUpLevel();
    // Only an upgrade without a row says that the rate is unknown; an infusion is worded from its
    // preview either way.
    content.els = {
        Words({68, 28, 190, 13}, Tx(zhuling ? InfusionHeading : CrystalUpgradeHeading), Th().goldHi),
        CrystalIcon({60, 64, 38, 38}, crystal->Icon()),
        Words({102, 63, 162, 13}, ItemName(crystal), ZelkW5ZtlConfirm::Readable(crystal->NameColor())),
        Words({102, 78, 162, 13}, ZelkW5Wording::Filled(RateLine, {Raw(zhuling || p.Row ? UpWord(Shown(p)) : RateUnknown)})),
        Paragraph({58, 120, 206, 49}, Tx(zhuling ? AboutInfusion : AboutCrystalUpgrade))};
    // The usual stone is named, unless OK would bind the crystal with the other one.
    const bool binds = p.WillBind && p.StoneHave >= p.StoneNeed;
    // The icon follows StoneId even where the name comes from StoneGroup. With WillBind set, 3
    // stones needed and 2 held, binds is false and the usual stone is named.
    if (p.StoneId > 0)
        content.els.insert(content.els.end(),
                           {CrystalIcon({60, 190, 38, 37}, ZelkItemDb::Icon(p.StoneId)),
                            Words({102, 187, 162, 13}, ItemName(p.Row && !binds ? p.Row->StoneGroup : p.StoneId))});
    // Added even when no stone is shown, so the needed and held counts keep their place.
    content.els.insert(content.els.end(), {Words({102, 202, 162, 13}, ZelkW5Wording::Filled(Needed, {p.StoneNeed})),
                                           Words({102, 217, 162, 13}, ZelkW5Wording::Filled(Held, {p.StoneHave}))});
    return content;
}

// ---- the forge module's own questions

void ZelkW5ZtlUi::BindConfirm(bool on)
{
    // AskConfirm is one slot shared by all windows. Binding overwrites whoever had it, but
    // unbinding clears it only if it still points to this window, so a later owner keeps its
    // callback.
    if (on)
        ZelkZtl::AskConfirm = Asker{this};
    else if (ConfirmBound())
        ZelkZtl::AskConfirm = {};
}

// Settled at compile time: false if Asker can no longer be assigned to the module's callback type,
// for example after a change of its parameters.
bool ZelkW5ZtlUi::AskConfirmSignatureOk() { return std::is_assignable_v<ZelkZtl::Asker, Asker>; }

bool ZelkW5ZtlUi::ConfirmBound() const
{
    // The target is null when the slot is empty or holds another kind of callable. Since another
    // window can store the same Asker type, the window pointer has to be compared as well.
    const Asker* const asker = ZelkZtl::AskConfirm.target<Asker>();
    return asker && asker->Window == this;
}

bool ZelkW5ZtlUi::Confirm(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk)
{
    // Passes the question on to ZelkZtlUi and moves onOk along, so it must not be used here
    // afterwards.
    return ZelkZtlUi::Confirm(textId, lines, std::move(onOk));
}

}
