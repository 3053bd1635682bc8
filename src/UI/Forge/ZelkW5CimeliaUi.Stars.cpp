/*
 * Fills the two comparison windows of the furnace: the preview of a main piece's next star and the
 * report of a star just gained. Both are built together on first use by BuildSubWindows, which has
 * to run before their labels are written. Texts start in ShownEffects, which cuts the list to the
 * rows a window has, and pass through EffectPairs for current values or NextStarValues for
 * computed ones. OnStarUp comes as an event from the module, ClickPreview from the player; the
 * windows close by their own callbacks, by Esc or through CloseSubWindows.
 */
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using JiLian::ZelkJiLian;
using namespace ZelkW5Pieces;
using Items::ZelkItemBaseEffects;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

// The text is trimmed before Format turns it into markup, so that blanks around the bare value do
// not reach the label.
Markup ValueOf(int32_t effect, float value)
{
    return ZelkTexts::Format(Base::Trim(ZelkW5ItemTip::PetEffectText(effect, value, /*onlyValue*/ true)));
}

std::vector<JiLian::ZelkJiLianEffect> ShownEffects(const Items::ItemPtr& item)
{
    // An item without a pet is passed on as null, so the callers need no check of their own before
    // they walk the list.
    auto effects = ZelkJiLian::EffectsOf(ZelkJiLian::HireOf(item) ? item : nullptr);
    // Taking the minimum means that resize can shorten the list but not pad it with empty effects.
    // Callers rely on the limit when they index the window's label arrays.
    effects.resize(std::min(effects.size(), ZelkW5CimeliaUi::RowCount));
    return effects;
}

}

std::vector<std::pair<Markup, Markup>> ZelkW5CimeliaUi::EffectPairs(const ItemPtr& item)
{
    std::vector<std::pair<Markup, Markup>> pairs;
    for (const auto& effect : ShownEffects(item))
        pairs.emplace_back(ZelkTexts::Format(ZelkItemBaseEffects::PrefixText(effect.Id)), ValueOf(effect.Id, effect.Value));
    return pairs;
}

// Computes one effect's value after a star. An additive value of 10 that began at 10, with b = {1,
// 0.1, 0.05} and matchPer 0.5, becomes 10 + (1 + 1 + 0.5) * 0.5 = 11.25.
float ZelkW5CimeliaUi::LevelupPropValue(float ini, float old, int32_t newLvTotal, bool multi, std::span<const float> b,
                                        float matchPer, int32_t funcType, int32_t honorMax)
{
    constexpr int32_t alwaysAdded = 4;
    // Beyond the highest star, or without all three coefficients, the value stays as it is; the
    // size test also guards the reads of b[0] to b[2] below.
    if (honorMax < newLvTotal || b.size() < 3)
        return old;
    const auto grown = [&](float now, float first) { return now + (b[0] + now * b[1] + first * b[2]) * matchPer; };
    const float now = std::abs(old), first = std::abs(ini);
    // A multiplier of at most 1 works by its distance from 1, so that distance grows instead of
    // the value. With old 0.9, ini 0.95, b = {0.01, 0.1, 0.2} and a full match, 0.1 becomes 0.13
    // and the result is 0.87. Sub-formula 4 is exempt when old is not zero.
    const bool adds = !multi || now > 1 || (old != 0 && funcType == alwaysAdded);
    // The cap on the distance keeps a multiplier from reaching zero or changing its sign.
    const float value = adds ? grown(now, first) : 1 - std::min(grown(1 - now, 1 - first), 0.99999f);
    // The growth was computed on absolute values, so the sign is put back here from old.
    return old > 0.00001f ? value : -value;
}

std::vector<Markup> ZelkW5CimeliaUi::NextStarValues(const ItemPtr& item, bool fullMatch)
{
    const int32_t honorMax = Base::ToInt(Game::ZelkFormulaCfg::GetFloatIn("ER_Attrib_Housecarl_Honor_Lv_Max", "C1"_key, 50));
    const int32_t refinings = ZelkJiLian::RuleOf(item).Refinings;
    std::vector<Markup> values;
    for (const auto& effect : ShownEffects(item)) {
        const auto& pet = *ZelkJiLian::HireOf(item);
        // Effect slots are numbered from FirstEffect, while BkEffect and EfMatchNum start at 0.
        const size_t at = size_t(effect.Slot) - ZelkJiLian::FirstEffect;
        // The share of refinings that matched this effect: 3 out of 4 gives 0.75. A rule with no
        // refinings divides by 1 instead of 0.
        const float matched = fullMatch ? 1 : float(pet.EfMatchNum[at]) / float(refinings == 0 ? 1 : refinings);
        const auto base = ZelkItemBaseEffects::BasePara(effect.Id);
        values.push_back(
            ValueOf(effect.Id, LevelupPropValue(pet.BkEffect[at], effect.Value, std::min(pet.StarLevel, honorMax) + 1,
                                                ZelkItemBaseEffects::IsMulti(effect.Id),
                                                base ? std::span<const float>(*base) : std::span<const float>(), matched,
                                                ZelkItemBaseEffects::SubFormula(effect.Id), honorMax)));
    }
    return values;
}

void ZelkW5CimeliaUi::Compare::FillLeft(const ItemPtr& item) const
{
    auto pairs = EffectPairs(item);
    // Padding with empty pairs clears the rows that a previous item with more effects had filled.
    pairs.resize(RowCount);
    for (size_t i = 0; i < RowCount; i++) {
        LeftName[i]->SetText(pairs[i].first);
        LeftValue[i]->SetText(pairs[i].second);
        RightName[i]->SetText(pairs[i].first);
        // The right values start blank; ClickPreview writes them afterwards if the piece is close
        // enough to its next star.
        RightValue[i]->SetText("");
    }
}

void ZelkW5CimeliaUi::Compare::Raise() const
{
    Rect->SetActive(true);
    Rect->MyNode().SetLastSibling();
}

ZelkW5CimeliaUi::RowTexts ZelkW5CimeliaUi::Compare::Row(size_t i) const
{
    // The checked access comes first and throws on a bad index before the unchecked ones run; the
    // four arrays have the same length.
    return {TextOf(LeftName.at(i)), TextOf(LeftValue[i]), TextOf(RightName[i]), TextOf(RightValue[i])};
}

void ZelkW5CimeliaUi::BuildSubWindows()
{
    // The preview stands for both windows, since they are built in one go. A second pass would
    // register their Esc handlers again.
    if (_preview.Rect)
        return;
    _preview = BuildCompare("CIMELIA_IDEALSTATE", "W5.FABAO.PREVIEW_TITLE", /*nameLine*/ false, [this] { ClosePreview(); });
    _star = BuildCompare("CIMELIA_STARLV_DLG", "W5.FABAO.STAR_TITLE", /*nameLine*/ true, [this] { CloseStar(); });
    ZelkW5Esc::Register(
        _preview.Rect, ZelkW5Esc::Popup, [this] { return PreviewShown(); },
        [this] {
            ClosePreview();
            return true;
        });
    ZelkW5Esc::Register(
        _star.Rect, ZelkW5Esc::Popup, [this] { return StarShown(); },
        [this] {
            CloseStar();
            // CloseStar does nothing while the player is dead, so the handler reports whether the
            // window really went.
            return !StarShown();
        });
}

void ZelkW5CimeliaUi::ReleaseSubWindows()
{
    for (const Ref<Box>& panel : {_preview.Rect, _star.Rect})
        if (panel)
            ZelkW5Esc::Unregister(panel);
}

void ZelkW5CimeliaUi::ClickPreview()
{
    if (!JiLian() || IsDead())
        return;
    const ItemPtr main = JiLian()->ComposeMain();
    if (!main)
        return Warn(NoMainText, "F2-D2.ONIZLEME");

    BuildSubWindows();
    _preview.FillLeft(main);
    // Next values appear once a single refining is missing: with 4 refinings, from 3 successes on.
    // The subtraction is done in 64 bits. Writing by a running index is sound because
    // NextStarValues yields at most RowCount entries.
    if (const auto* pet = ZelkJiLian::HireOf(main); pet && pet->ComposeSucNumb >= int64_t(ZelkJiLian::RuleOf(main).Refinings) - 1)
        for (size_t i = 0; const Markup& value : NextStarValues(main, /*fullMatch*/ true))
            _preview.RightValue[i++]->SetText(value);
    _preview.Raise();
}

void ZelkW5CimeliaUi::StarUpdateData(const ItemPtr& item)
{
    BuildSubWindows();
    _star.FillLeft(item);
    // An item without effects may have no pet, so this check has to stand before HireOf is
    // dereferenced below.
    if (EffectPairs(item).empty())
        return;
    _star.Name->SetText(ZelkTexts::Format(item->Name()));
    // One higher than OnStarUp shows for the same stored level: 3 reads 5 here and 4 there.
    _star.Star->SetText(std::to_string(int64_t(ZelkJiLian::HireOf(item)->StarLevel) + 2));
}

void ZelkW5CimeliaUi::OnStarUp(const ItemPtr& item, bool)
{
    const auto* pet = ZelkJiLian::HireOf(item);
    if (!ComposeRect || !pet || pet->ItemType != 0)
        return;
    SetExplain(StarUpText, ZelkNoticeOut::T(StarUpText));
    BuildSubWindows();
    if (auto pairs = EffectPairs(item); !pairs.empty()) {
        pairs.resize(RowCount);
        for (size_t i = 0; i < RowCount; i++) {
            // Only the right side is written; the left keeps what the last FillLeft put there, so
            // old and new values stand side by side.
            _star.RightName[i]->SetText(pairs[i].first);
            _star.RightValue[i]->SetText(pairs[i].second);
        }
        _star.Name->SetText(ZelkTexts::Format(item->Name()));
        _star.Star->SetText(std::to_string(int64_t(pet->StarLevel) + 1));
        _star.Raise();
    }
    if (item->Panel == ComposePanel) {
        // The star changed the piece without moving it, so the page is marked by hand before it is
        // redrawn.
        _compDirty = true;
        RefreshCompose();
    }
}

void ZelkW5CimeliaUi::ClosePreview() { SetShown(_preview.Rect, false); }

void ZelkW5CimeliaUi::CloseStar()
{
    if (!IsDead())
        SetShown(_star.Rect, false);
}

void ZelkW5CimeliaUi::CloseSubWindows()
{
    ClosePreview();
    // Hides the window directly, because CloseStar would leave it open for a dead player.
    SetShown(_star.Rect, false);
}

bool ZelkW5CimeliaUi::PreviewShown() const { return IsShown(_preview.Rect); }
bool ZelkW5CimeliaUi::StarShown() const { return IsShown(_star.Rect); }
std::string ZelkW5CimeliaUi::StarName() const { return TextOf(_star.Name); }
std::string ZelkW5CimeliaUi::StarNumber() const { return TextOf(_star.Star); }

}
