/*
 * Runs the compose page, where a side item is used up to refine a main item. Items arrive through
 * ClickComposeSlot or BagToCompose, and CanPutCompose decides on both ways. RefreshCompose then
 * redraws what has changed: the cells, the effect rows, the explanation and the numbers. ClickOk
 * leads through Refusal and Confirm to Optimize, with a question by Ask in between when the
 * compose has a price. OnComposeDone takes the result and forces a redraw. _compDirty, _drawnPair
 * and _drawnValues remember what is on screen, and _warnAt is when the explanation began to blink.
 */
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Features/Running.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Forge/ZelkW5FaBaoGuide.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using JiLian::ZelkJiLian;
using namespace ZelkW5Pieces;
using Game::ZelkFormulaCfg;
using ZelkNoticeOut::T;

namespace {

// These are the x positions in ComposePanel, at y 0, and also the indexes into _pair, so their
// values cannot be changed alone.
constexpr int32_t MainCell = 0, SideCell = 1;
// The LockPlayerGid of an item that has no owner yet; Confirm asks before such an item becomes
// bound.
constexpr uint32_t Unbound = UINT32_MAX;

// Neither item may be null here or in SameType; the callers test that first.
bool SameElement(const Items::ItemPtr& a, const Items::ItemPtr& b)
{
    return ZelkW5HebiUi::WuXing(a->ExcelId) == ZelkW5HebiUi::WuXing(b->ExcelId);
}

bool SameType(const Items::ItemPtr& a, const Items::ItemPtr& b)
{
    return ZelkW5ItemTip::PetType(a->ExcelId) == ZelkW5ItemTip::PetType(b->ExcelId);
}

constexpr float BlinkPeriod = 1.5f, BlinkTime = 2 * BlinkPeriod;

/// A new explanation fades out and in again, twice.
float Blink(float since)
{
    // Opaque at 0 s, invisible at 0.75 s, opaque at 1.5 s, and the same once more until 3 s.
    // Before and after that time the alpha is 1.
    return since >= 0 && since < BlinkTime ? std::abs(1 - 2 * std::fmod(since, BlinkPeriod) / BlinkPeriod) : 1;
}

}

// Up to this count a compose costs no points; the next OverstepNum() cost some, and then it is
// refused. With 50 and 30, counts 0 to 49 are free, 50 to 79 cost points and 80 is the end.
int32_t ZelkW5CimeliaUi::BaseNum() { return ZelkFormulaCfg::Get("HunQiBaseNum"_key, 50); }
int32_t ZelkW5CimeliaUi::OverstepNum() { return ZelkFormulaCfg::Get("HunQiOverstepNum"_key, 30); }
int32_t ZelkW5CimeliaUi::ShapeLv(int32_t id) { return Zelk::JiLian::ZelkQianKun::ShapeOfItem(id) - 1; }

int32_t ZelkW5CimeliaUi::OverstepMoney(int32_t n)
{
    const float growth = float(std::pow(double(ZelkFormulaCfg::GetFloat("HunQiOverstepCoefficient"_key, 1.13f)), n));
    return Base::ToInt(ZelkFormulaCfg::GetFloat("HunQiOverstepMoney"_key, 20) * growth);
}

// Counts how many effects of the main item the side item matches, and marks which ones. If an item
// or its raw data is missing, the result is 0 of 0.
ZelkW5CimeliaUi::Match ZelkW5CimeliaUi::Matching(const ItemPtr& main, const ItemPtr& side)
{
    Match match;
    if (!main || !main->Raw || !side || !side->Raw)
        return match;
    auto unused = ZelkJiLian::EffectsOf(side);
    for (const auto& effect : ZelkJiLian::EffectsOf(main)) {
        // A reference, so the answer lands in match.At, where RebuildRows looks it up with the
        // same offset.
        bool& matches = match.At[size_t(effect.Slot) - ZelkJiLian::FirstEffect];
        // A god item is not compared effect by effect: it matches all effects of a main item of
        // the same type, or none.
        if (ZelkW5HebiUi::IsGod(side->ExcelId)) {
            matches = SameType(main, side);
        } else if (const auto same = std::ranges::find(unused, effect.Id, &Zelk::JiLian::ZelkJiLianEffect::Id);
                   same != unused.end()) {
            matches = true;
            // An effect of the side item can serve once. Main A, A, B against side A, B, C gives 2
            // of 3, because the second A finds nothing left.
            unused.erase(same);
        }
        match.Same += matches;
        match.Total++;
    }
    return match;
}

// A hook that is set takes the place of the live value, as in the getters below. The live value is
// unsigned, so it is capped at INT64_MAX to keep it from turning negative; without attributes it
// is 0.
int64_t ZelkW5CimeliaUi::HunQiExpValue() const
{
    if (HunQiExpNow)
        return HunQiExpNow();
    const auto* attributes = Systems::Running<Character::ZelkAttrib>();
    return attributes ? int64_t(std::min<uint64_t>(attributes->HunQiExp, INT64_MAX)) : 0;
}

int64_t ZelkW5CimeliaUi::ExpInLevelValue() const
{
    return ExpInLevel ? ExpInLevel() : Ui->client && Ui->client->combat ? Ui->client->combat->ExpInLevel() : 0;
}

int64_t ZelkW5CimeliaUi::PointsValue() const { return Points ? Points() : Items::ZelkWorkPanel::MallPoints(); }

// Without a module or an inventory the panel counts as unlocked.
bool ZelkW5CimeliaUi::EquipLockedValue() const
{
    return EquipLocked ? EquipLocked() : JiLian() && JiLian()->Items.Inventory() && JiLian()->Items.Inventory()->EquipPanelLocked;
}

bool ZelkW5CimeliaUi::ComposeShown() const { return IsShown(ComposeRect); }
bool ZelkW5CimeliaUi::OkActive() const { return ComposeOkButton->button->Interactable(); }
std::string ZelkW5CimeliaUi::RowText(size_t i) const { return TextOf(_rows.at(i).label); }
std::string ZelkW5CimeliaUi::ValueText(size_t line) const { return TextOf(_values[line]); }
bool ZelkW5CimeliaUi::StarFxPlaying() const { return _starFx && _starFx->Playing(); }

int32_t ZelkW5CimeliaUi::PiPeiBadges() const
{
    return int32_t(std::ranges::count_if(_rows, [](const CompRow& row) { return IsShown(row.badge); }));
}

// An item without pet data counts as an empty cell here, although RefreshCompose still draws it.
// JiLian() must exist, which callers check.
ZelkW5CimeliaUi::ItemPtr ZelkW5CimeliaUi::Piece(int32_t x) const
{
    const ItemPtr item = JiLian()->Items.At(ComposePanel, x, 0);
    return ZelkJiLian::HireOf(item) ? item : nullptr;
}

// Opening forces a full redraw, even for the pair and numbers drawn last time. Closing also takes
// back what could outlast the page: tips, the module's compose state and an open question.
void ZelkW5CimeliaUi::ComposeShow(bool show)
{
    ComposeRect->SetActive(show);
    if (show) {
        // Comes before RefreshCompose, whose UpdateExplain usually replaces it. It stays when that
        // finds nothing to say, as with two different elements while ShowWuxingText is off.
        SetExplain(OpenText, T(OpenText));
        _compDirty = true;
        _drawnValues.Clear();
        return RefreshCompose();
    }
    for (const SoulCell& cell : _pair)
        _tip.HideAt(cell);
    if (ZelkJiLian* module = JiLian())
        module->CloseCompose();
    // -1 means that no question is open; the exchange makes sure the same one is not withdrawn
    // twice.
    ZelkMsgBallUi::Withdraw(std::exchange(_question, -1));
}

// Shows a text, keeps its id and visible form for queries, and restarts the blink from the clock
// that RefreshCompose reads.
void ZelkW5CimeliaUi::SetExplain(uint32_t id, const std::string& gameText)
{
    const Markup text = Game::ZelkTexts::Format(gameText);
    ExplainTextId = id;
    ExplainText = text.Shown();
    _warnAt = Engine::Time::Unscaled();
    _explain->SetText(text);
}

// Can be called at any time, since costly parts are redrawn on change alone: rows and explanation
// when the pair differs or _compDirty is set, numbers when one of them differs. The cells, the OK
// button and the blink are set on each full pass.
void ZelkW5CimeliaUi::RefreshCompose()
{
    const ZelkJiLian* const module = JiLian();
    if (!module || !ComposeRect)
        return;
    for (int32_t x = 0; const SoulCell& cell : _pair) {
        const ItemPtr item = module->Items.At(ComposePanel, x++, 0);
        cell.Show(item);
        // The tip would otherwise go on describing an item that has left the cell.
        if (!item)
            _tip.HideAt(cell);
    }

    const ItemPtr main = Piece(MainCell), side = Piece(SideCell);
    // UINT32_MAX stands for an empty cell, so taking an item away also counts as a change of pair.
    const std::array pair = {main ? main->Erid : UINT32_MAX, side ? side->Erid : UINT32_MAX};
    // The exchange has to stand first: behind the || it would be skipped when the pair differs,
    // and the flag left set would cause a second rebuild.
    if (std::exchange(_compDirty, false) || pair != _drawnPair) {
        _drawnPair = pair;
        // Must run before UpdateExplain, which chooses its text by the MatchCount set here.
        RebuildRows(main, side);
        UpdateExplain(/*afterCompose*/ false);
    }

    // The level the compose works towards: a main item at star 3 shows 4.
    const int64_t star = main ? int64_t(ZelkJiLian::HireOf(main)->StarLevel) + 1 : 0;
    const int32_t needed = ZelkJiLian::RuleOf(main).ExpUsed;
    if (_drawnValues.Changed({module->HunQiUpLevelNum, bool(main), star, needed, HunQiExpValue()})) {
        _values[0]->SetText(Base::Format("{0}/{1}", module->HunQiUpLevelNum, BaseNum() + OverstepNum()));
        _values[1]->SetText(main ? std::to_string(star) : "");
        _values[2]->SetText(main ? std::to_string(needed) : "");
        _values[3]->SetText(std::to_string(HunQiExpValue()));
    }
    // Both cells need an item with pet data, since Piece() returns null for others.
    ComposeOkButton->button->SetInteractable(main && side);
    const float since = float(Engine::Time::Unscaled() - _warnAt);
    _explain->SetAlpha(Blink(since));
    // Requests another pass while the 3 seconds of blinking last; after that the alpha stays at 1
    // and no more are needed.
    if (since < BlinkTime)
        _refresh.Mark();    // it fades with each frame
}

// Fills the rows with the effects of the main item, the largest groups of one type first, and sets
// MatchCount and MatchTotal for the explanation.
void ZelkW5CimeliaUi::RebuildRows(const ItemPtr& main, const ItemPtr& side)
{
    const Match match = Matching(main, side);
    MatchCount = match.Same;
    MatchTotal = match.Total;

    auto effects = ZelkJiLian::EffectsOf(main);
    // Effects in slots beyond the rows are dropped before their slot is used as an index below.
    std::erase_if(effects, [](const auto& effect) { return size_t(effect.Slot) >= ZelkJiLian::FirstEffect + RowCount; });
    std::vector<int32_t> types;
    for (const auto& effect : effects)
        types.push_back(Items::ZelkItemBaseEffects::EffectType(effect.Id));
    // The order holds indexes into effects, so types must keep the same length and sequence as
    // effects.
    const std::vector<size_t> order = Zelk::JiLian::LargestGroupsFirst(types);
    // At least 1, because the percentage is divided by it.
    const int32_t refinings = std::max(1, ZelkJiLian::RuleOf(main).Refinings);
    RowsShown = int32_t(order.size());

    // Goes through all rows, not just the used ones, so that rows left from an earlier item are
    // cleared and hidden.
    for (size_t i = 0; i < RowCount; i++) {
        CompRow& row = _rows[i];
        const bool shown = i < order.size();
        std::string text;
        row.matched = false;
        row.percent = 0;
        if (shown) {
            const auto& effect = effects[order[i]];
            const size_t at = size_t(effect.Slot) - ZelkJiLian::FirstEffect;
            row.matched = match.At[at];
            // Shows the rate as it would be after this compose. With 3 earlier matches and 5
            // refinings, a match gives (3 + 1) * 100 / 5 = 80 and a miss 60. Fractions are cut
            // off: 1 of 3 is 33.
            row.percent = (ZelkJiLian::HireOf(main)->EfMatchNum[at] + row.matched) * 100 / refinings;
            text = ZelkW5ItemTip::PetEffectText(effect.Id, effect.Value, /*onlyValue*/ false);
        }
        const Color& color = row.matched ? MatchGreen : MatchRed;
        row.label->MyNode().SetActive(shown);
        row.label->SetText(Game::ZelkTexts::Format(Base::Trim(text)));
        row.label->SetColor(color);
        row.bar->MyNode().SetActive(shown);
        row.bar->fill->SetColor(color);
        row.bar->Set(float(row.percent) / 100, /*instant*/ true);
        row.bar->SetText(Base::Format("{0}%", row.percent));
        SetShown(row.badge, row.matched);
    }
}

// Picks the text for what lies in the two cells. With afterCompose set, a lone main item reports
// its progress instead of asking for a side item.
void ZelkW5CimeliaUi::UpdateExplain(bool afterCompose)
{
    const ItemPtr main = Piece(MainCell), side = Piece(SideCell);
    uint32_t id = 0;
    if (!main) {
        id = side ? AssOnlyText : BothEmptyText;
    } else if (!side && afterCompose) {
        const int64_t done = ZelkJiLian::HireOf(main)->ComposeSucNumb, needed = std::max(1, ZelkJiLian::RuleOf(main).Refinings);
        // Leaves early because this text needs a number filled in: 2 of 5 gives 40. Reaching the
        // needed count still shows 100; a higher count falls through to FullText.
        if (done <= needed)
            return SetExplain(ProgressText, ZelkNoticeOut::CFormat(T(ProgressText), {done * 100 / needed}));
        id = FullText;
    } else if (!side) {
        id = MainOnlyText;
    } else if (SameElement(main, side)) {
        // Five or more matches are best, 3 or 4 good, 1 or 2 some, 0 none.
        id = MatchCount >= 5 ? MatchBestText : MatchCount >= 3 ? MatchGoodText : MatchCount >= 1 ? MatchSomeText : MatchNoneText;
    } else if (ShowWuxingText) {
        id = WuxingText;
    }
    if (id != 0)
        SetExplain(id, T(id));
    // Matters when id stayed 0: the old text is kept but blinks again.
    _warnAt = Engine::Time::Unscaled();
}

void ZelkW5CimeliaUi::ComposeHover(int32_t x, bool on)
{
    if (!on)
        _tip.HideAt(_pair.at(size_t(x)));
    else if (const ZelkJiLian* module = JiLian())
        _tip.Show(Scaled, _pair.at(size_t(x)), module->Items.At(ComposePanel, x, 0));
}

// Says whether the item may go to cell x; the first reason that applies wins and is told to the
// player. It refuses without a word when the item or module is missing, when the item is no pet,
// and when a god item is meant for the main cell.
bool ZelkW5CimeliaUi::CanPutCompose(const ItemPtr& item, int32_t x, std::string_view row) const
{
    const ZelkJiLian* const module = JiLian();
    if (!item || !module)
        return false;
    const auto* pet = ZelkJiLian::HireOf(item);
    const bool isPet = ZelkW5HebiUi::IsPet(item);
    // Ownership can be judged only once the player's own id is known; while it is 0 this check is
    // passed over.
    if (pet && pet->LockPlayerGid != Unbound && SelfGidValue() && SelfGidValue() != pet->LockPlayerGid)
        Ball(OtherOwnerText, row);
    else if (isPet && item->Panel == ZelkW5HebiUi::Panel && EquipLockedValue())
        Ball(EquipLockText, row);
    else if (module->ComposeFlag() != true)
        Warn(PutNoFlag13Text, row);
    else if (!isPet || (x == MainCell && ZelkW5HebiUi::IsGod(item->ExcelId)))
        return false;
    else if (Ztl::ZelkZtl::Imprinted(item))
        Warn(ImprintText, row);
    else if (!module->CanControl(item))
        Warn(PutControlText, row);
    else if (!ZelkJiLian::IsAwakened(item))
        Warn(PutNotAwakeText, row);
    else
        return true;
    return false;
}

// A right click sends the cell's item back to the bags. A left click takes it up with an empty
// hand, or else tries to put down what is held.
void ZelkW5CimeliaUi::ClickComposeSlot(int32_t x, bool right)
{
    constexpr std::string_view row = "F2-D2.YUVA";
    if ((x != MainCell && x != SideCell) || !JiLian())
        return;
    const ItemPtr item = JiLian()->Items.At(ComposePanel, x, 0), held = ZelkCursorItem::Held();
    if (right)
        return ToBag(item);
    if (!held) {
        if (item)
            ZelkNotice::Tell("pangu", ZelkCursorItem::TakeUp(item));
        return;
    }

    // The first two cases are explained here because CanPutCompose would turn down a non-pet or a
    // god item for the main cell silently.
    if (!ZelkJiLian::HireOf(held))
        Warn(ZelkW5HebiUi::IsPet(held) ? PetNoHireText : NoHireText, row);
    else if (x == MainCell && ZelkW5HebiUi::IsGod(held->ExcelId))
        ZelkNoticeOut::Show(ZelkNotice::Kind::Warning, "pangu", Base::Replace(T(GodMainText), "&name", held->Name()),
                            ZelkNotice::Key(GodMainText, row));
    else if (CanPutCompose(held, x, row) && !ZelkNotice::Tell("pangu", ZelkCursorItem::PutTo(ComposePanel, x, 0)))
        return;
    // Reached by all refusals of a held item; a successful put has returned above, where Tell
    // having nothing to report counts as success.
    ZelkCursorItem::ErrorSound();
}

// Puts the item into the first free cell that accepts it. True means the click was dealt with,
// even if the item was refused or both cells were taken; false means there was no item or no
// module.
bool ZelkW5CimeliaUi::BagToCompose(const ItemPtr& item)
{
    ZelkJiLian* const module = JiLian();
    if (!item || !module)
        return false;
    for (const int32_t x : {MainCell, SideCell}) {
        if (module->Items.At(ComposePanel, x, 0))
            continue;
        if (CanPutCompose(item, x, "F2-D2.CANTA") && !ZelkNotice::Tell("pangu", module->Items.Move(item, ComposePanel, x, 0)))
            break;
        // After a refusal the next cell is tried: a god item is turned away from the main cell and
        // can still go to the side cell.
        ZelkCursorItem::ErrorSound();
    }
    return true;
}

void ZelkW5CimeliaUi::ToBag(const ItemPtr& item) const
{
    if (item)
        Items::ZelkWorkPanel::MoveToBags(JiLian()->Items, item).Drop();    // with a full bag it visibly stays
}

void ZelkW5CimeliaUi::ClickComposePutBack()
{
    if (!JiLian() || IsDead())
        return;
    if (Items::ZelkFaBaoGuide* guide = ZelkW5FaBaoGuide::Model())
        guide->ComposePutBackClicked();
    // Both are read before either moves, so the warning below depends on what lay there at the
    // click.
    const ItemPtr main = JiLian()->ComposeMain(), side = JiLian()->ComposeAss();
    ToBag(main);
    ToBag(side);
    if (!main && !side)
        Warn(NoItemsText, "F2-D2.GERIAL");
}

/// Some texts name the number of the server's refusal.
static int32_t ErrorNumber(uint32_t text)
{
    // Searches the numbers upwards for the one whose text this is; the lowest wins if several
    // share a text. If none fits, the search ends at 147 and returns that.
    constexpr int32_t first = 101, last = 147;
    int32_t error = first;
    while (error < last && ZelkJiLian::ComposeErrorTextId(error) != text)
        error++;
    return error;
}

// Tests from simple to costly: empty cells, a locked side item, the rules in Refusal, and then the
// price in Confirm.
void ZelkW5CimeliaUi::ClickOk()
{
    constexpr std::string_view row = "F2-D2.ARIT";
    if (!JiLian() || IsDead())
        return;
    const ItemPtr main = JiLian()->ComposeMain(), side = JiLian()->ComposeAss();
    if (!main || !side)
        return Warn(main ? NoAssText : NoMainText, row);
    if (ZelkJiLian::HireOf(side) && ZelkJiLian::HireOf(side)->IsLocked)
        return Warn(AssLockedText, row);
    // The guide is told before the rules are checked, so its step counts even if Refusal then says
    // no.
    if (Items::ZelkFaBaoGuide* guide = ZelkW5FaBaoGuide::Model())
        guide->ComposeOkPassed();
    if (const uint32_t refusal = Refusal(main, side))
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "pangu", refusal, row, {ErrorNumber(refusal)});
    else if (ZelkJiLian::HireOf(main) && ZelkJiLian::HireOf(side))
        Confirm(main);
}

// Returns the text id of the first broken rule, or 0 if none was found. Both items must be
// non-null, and the order of the tests decides which reason the player reads.
uint32_t ZelkW5CimeliaUi::Refusal(const ItemPtr& main, const ItemPtr& side) const
{
    const auto *mainPet = ZelkJiLian::HireOf(main), *sidePet = ZelkJiLian::HireOf(side);
    const int32_t level = LevelNow ? LevelNow() : JiLian()->Level(), today = JiLian()->HunQiUpLevelNum;
    // Different elements may be mixed up to the limit: if it is 3, a main item at star 3 passes
    // and one at star 4 does not.
    if (!SameElement(main, side) && mainPet && mainPet->StarLevel > ZelkFormulaCfg::Get("wuxing_comp_xingji_limit"_key, -1))
        return WuxingLimitText;
    if (!SameType(main, side))
        return TypeText;
    if (!ZelkJiLian::CanControlAt(level, main->ExcelId))
        return ControlText;
    if (ShapeLv(main->ExcelId) != ShapeLv(side->ExcelId))
        return ShapeText;
    // Here 0 means that the remaining rules cannot be tested, not that the compose may go on;
    // ClickOk checks the pet data itself before it calls Confirm.
    if (!mainPet || !sidePet)
        return 0;

    const ZelkJiLian::StarRule rule = ZelkJiLian::RuleOf(main);
    if (level < rule.MasterLevel)
        return MasterLvText;
    if (sidePet->StarLevel > rule.SideStar)
        return AssStarText;
    if (today >= BaseNum() + OverstepNum())
        return CountFullText;
    const int64_t points = PointsValue();
    // Points matter from BaseNum() on, where today - BaseNum() + 1 makes the first paid compose
    // number 1. A negative balance does not lead to a refusal.
    return today >= BaseNum() && points >= 0 && points < OverstepMoney(today - BaseNum() + 1) ? NoPointsText : 0;
}

// Works out what the compose costs beyond the side item and asks if there is anything to agree to.
// Main must have pet data.
void ZelkW5CimeliaUi::Confirm(const ItemPtr& main)
{
    const auto& pet = *ZelkJiLian::HireOf(main);
    const ZelkJiLian::StarRule rule = ZelkJiLian::RuleOf(main);
    // True when this compose could complete the star: with 5 refinings, from 4 successes on. It
    // runs now, while main still has its values from before the compose.
    if (pet.ComposeSucNumb >= int64_t(rule.Refinings) - 1)
        StarUpdateData(main);

    const int32_t today = JiLian()->HunQiUpLevelNum;
    // With 500 needed and 420 there, 80 are lacking; the compose goes on only if the level's
    // experience covers those 80.
    const int64_t lacking = std::max<int64_t>(0, rule.ExpUsed - HunQiExpValue());    // the level's experience makes up for it
    const bool costsPoints = today >= BaseNum(), binds = pet.LockPlayerGid == Unbound;
    const auto* const side = ZelkJiLian::HireOf(JiLian()->ComposeAss());
    const bool losesWork = side && (side->StarLevel > 0 || side->ComposeSucNumb > 0);    // nothing brings it back
    if (lacking > ExpInLevelValue() && lacking > 0)
        return Warn(NoExpText, "F2-D2.ARIT");
    // Nothing extra is spent, bound or lost, so no question is needed.
    if (lacking == 0 && !binds && !costsPoints && !losesWork)
        return Optimize();

    std::vector<std::string> lines;
    // The first place stays blank when the item is bound but no experience is lacking; Ask leaves
    // blanks out of the question.
    if (lacking > 0 || binds)
        lines = {lacking > 0 ? T(AskUseExpText) : "", ZelkNotice::Text(AskExpText, {lacking})};
    if (costsPoints)
        lines.push_back(ZelkNotice::Text(AskPointsText, {OverstepMoney(today - BaseNum() + 1)}));
    lines.push_back(T(binds ? AskBindText : AskSureText));
    // At most four lines can have been added, so this pads and does not cut.
    lines.resize(4);
    Ask(lacking > 0 ? AskUseExpText : binds ? AskExpText : costsPoints ? AskPointsText : AskSureText, std::move(lines));
}

void ZelkW5CimeliaUi::Ask(uint32_t keyId, std::vector<std::string> lines)
{
    // Copied before the blanks are removed, so that it keeps all four places.
    LastAskLines = lines;
    std::erase(lines, "");
    // The answer comes later, so the yes is tied to the two items as they lie now, and window and
    // module are tested again when it arrives.
    const auto yes = WhileUnmoved({Piece(MainCell), Piece(SideCell)}, [self = Ref<ZelkW5CimeliaUi>(this)] {
        if (self && self->JiLian())
            self->Optimize();
    });
    _question = ZelkMsgBallUi::Ask(Base::Join(lines, "\n"), yes, "pangu", ZelkNotice::Key(keyId, "F2-D2.ONAY"));
}

// Reads the cells anew when sending, and does nothing if one of them has been emptied.
void ZelkW5CimeliaUi::Optimize()
{
    if (const ItemPtr main = Piece(MainCell), side = Piece(SideCell); main && side)
        Composes += JiLian()->ComposeRaw(main->Erid, side->Erid);
}

void ZelkW5CimeliaUi::OnComposeDone(const ItemPtr& item)
{
    constexpr int32_t successFx = 42672;
    if (!ComposeRect || !item || !JiLian())
        return;
    if (item->Panel == ComposePanel) {
        // The main item keeps its id while its values change, so comparing the pair might not
        // reveal that the rows are out of date.
        _compDirty = true;
        RefreshCompose();
    }
    // Has to follow RefreshCompose, whose own UpdateExplain would replace the progress text.
    if (JiLian()->ComposeMain())
        UpdateExplain(/*afterCompose*/ true);
    // An effect that is still playing is left to finish, so quick composes do not stack several.
    if (!StarFxPlaying())
        _starFx = ZelkW5UiHox::Create(successFx, ComposeRect, {156, 145}, 8, 8, 0.8f, 0.8f);
}

}
