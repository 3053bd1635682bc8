/*
 * Draws one tier's reward cell on either path of the season's track, with its state and claim
 * button. Create builds the parts for every state once, and the Show methods later switch them on
 * and off. Set is the way in for new data: it redraws only when the state, the showcase flag or
 * the reward differs, but updates the claim button and the glow on each call. A claim goes to the
 * season model through the host; the cell does not change its own state and waits for the next
 * Set.
 */
#include "UI/Season/ZelkW5TierCell.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Group.h"
#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5RewardCell.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace Talvor;
using namespace TalvorPieces;
using enum TalvorCardTierState;
using TalvorTaskTexts::Art9;
using Kind = ZelkW5RewardCell::Kind;

Ref<ZelkW5TierCell> ZelkW5TierCell::Create(const Ref<Box>& parent, int32_t tier, float x, float y,
                                           const Ref<ZelkW5TalvorSeasonUi>& host, float height, uint8_t path)
{
    const Ref<Box> root =
        TL((path == TalvorCardPath::Plat ? "PlatHucre" : "Hucre") + std::to_string(tier), parent, x, y, Width(), height);
    const auto cell = root->Add<ZelkW5TierCell>();
    cell->Tier = tier;
    cell->Path = path;
    cell->_host = host;
    // The build steps below take their sizes from this flag, so it is set before them. The margin
    // of 1 keeps a small rounding difference in the height from making a full cell compact.
    cell->_compact = height < FullHeight - 1;

    cell->_frame = Img(root, Art9("gun_hucresi", 26), {1, 1, 1, 0.9f});
    // The text is made anew when asked for, because it can depend on the season's trial, a change
    // of which does not make Set redraw.
    Explain(cell->_frame, [cell] { return cell->Tip = cell->TipText(); });
    // Starts invisible, as Pulse sets its alpha. The dark backing is a child of its box and so
    // disappears along with it.
    cell->_glow = Img(Inset("Isik", root, -3), Th().goldHi.WithAlpha(0));
    Img(Inset("Zemin", BoxOf(cell->_glow), 7), {0.09f, 0.055f, 0.02f, 0.6f});    // keeps the name readable in that light
    if (cell->Paid())
        Img(Inset("PlatTon", root, 4), {0.55f, 0.62f, 0.78f, 0.1f});
    cell->_showcase = Img(Inset("Vitrin", root, -6), Art9("vitrin_cerceve", 30), {}, 2.4f);
    cell->_dash = BoxOf(Caption(Stretch("Bos", root), "—", {.size = 18, .color = Th().txt3, .align = Align::Center}));
    cell->BuildReward();
    // Built after the reward and before the state parts, so that it darkens the picture but not
    // the lock, the caption or the tag.
    cell->_veil = BoxOf(Img(Inset("Perde", root, 3), {0.02f, 0.015f, 0.01f, 0.55f}));
    cell->BuildState(height);
    cell->BuildTag();
    return cell;
}

void ZelkW5TierCell::BuildReward()
{
    const float side = _compact ? 28 : 36;
    _icons = Stretch("Simgeler", Rect());
    // ShowState fades the whole reward through this group, with one alpha for its pictures and its
    // name.
    _icons->Add<Group>();
    const float mainSide = _compact ? 50 : 64;
    _main = ZelkW5RewardCell::Create(_icons, "Ana", (Width() - mainSide) / 2, _compact ? 8 : 20, mainSide);
    // The places of the money and the badge are provisional; ShowReward moves them depending on
    // which of the two are shown.
    _money = ZelkW5RewardCell::Create(_icons, "Para", RowX(), CompactMoneyY(), side);
    _badge = ArtIcon(TL("Rozet", _icons, RowX() + 22, CompactMoneyY(), side, side), "");
    Explain(_badge, [this] { return BadgeTip(); });
    _name = Caption(_icons, "Ad", _compact ? Engine::Rect{6, 92, Width() - 12, 22} : Engine::Rect{9, 132, Width() - 18, 38}, "",
                    {.size = _compact ? 10.0f : 11.0f,
                     .color = Th().txt,
                     .align = Align::Top,
                     .minSize = _compact ? 7.5f : 8.5f,
                     .wraps = true});
}

void ZelkW5TierCell::BuildState(float height)
{
    const auto claim = [this] {
        // The model is looked up at the click, so a season that has gone since makes it do
        // nothing. The tier is narrowed to 8 bits and must stay within 0 to 255.
        if (ZelkTalvorSeason* const season = _host ? _host->Model() : nullptr)
            season->Claim(uint8_t(Tier), Path);
    };
    _claim = ZelkW5KitYapi::Button(Rect(), "Al", TalvorSeasonTexts::T("CLAIM"), /*primary*/ true, claim, 10,
                                   height - (_compact ? 27 : 36), Width() - 20, _compact ? 22 : 26);
    _lock = BoxOf(ArtIcon(TL("Kilit", Rect(), 12, height - (_compact ? 23 : 31), 16, 16), "kilit"));
    _state = Caption(Rect(), "Durum", {6, height - (_compact ? 26 : 34), Width() - 12, 22}, "",
                     {.size = _compact ? 11.0f : 12.0f, .color = Th().txt2, .align = Align::Midline});
    _tick = BoxOf(Disc(TL("Tik", Rect(), Width() - 26, 4, 22, 22), Th().jade));
    ZelkW5Tick::Add(_tick, 14, {});
}

void ZelkW5TierCell::BuildTag()
{
    _tag = Pinned("Etiket", Rect(), TopCenter, {0, Paid() ? 0.0f : 8.0f}, {76 + More(), 18 + More() / 7});
    Img(Inset("Kenar", _tag, -1), Th().gold);
    Img(Stretch("Zemin", _tag), {0.08f, 0.05f, 0.02f, 1});
    Caption(Stretch("Yazi", _tag), Up(TalvorSeasonTexts::T("SHOWCASE")), {.size = 11, .align = Align::Midline, .spacing = 3});
}

void ZelkW5TierCell::Set(TierState state, bool showcase, const std::optional<TalvorCardRewardDef>& def, bool pending, bool busy)
{
    // The exchange stands first so that it runs on each call: the first Set draws even if its
    // values equal the defaults, and later ones draw only on a difference.
    if (!std::exchange(_drawn, true) || state != State || showcase != Showcase || def != _def) {
        // These are stored before the Show methods run, since those read the members and not the
        // arguments.
        State = state;
        Showcase = showcase;
        _def = def;
        ShowReward();
        ShowState();
        Tip = TipText();
    }
    // pending and busy are not part of the comparison above, so the button is brought up to date
    // here. pending changes only the caption; busy alone blocks the press.
    if (State == Claimable)
        SetButton(_claim, {.usable = !busy, .text = TalvorSeasonTexts::T(pending ? "WAIT" : "CLAIM")});
    Pulse();
}

void ZelkW5TierCell::ShowReward()
{
    _dash->SetActive(State == None);
    _icons->SetActive(State != None);
    if (State == None)
        return;
    // A tier without a definition gets an empty reward, which leaves both pictures at Kind::None.
    const TalvorRewardDef reward = _def ? _def->reward : TalvorRewardDef();
    // The id serves as the condition, so this finds the first item whose id is not 0 and skips
    // empty entries.
    const auto item = std::ranges::find_if(reward.items, &TalvorItemDef::id);
    // Money gets the small picture only next to an item; alone it takes the main one. An item with
    // count 0 and 2000 money shows the item as 1 with 2000 beside it.
    const bool hasItem = item != reward.items.end(), moneyToo = hasItem && reward.money >= 1;
    if (hasItem)
        _main->Set(Kind::Item, item->id, std::max(1, item->count));
    else
        _main->Set(reward.money > 0 ? Kind::Money : Kind::None, 0, reward.money);
    // A compact cell does not use the small money picture; the amount is added to the name below
    // instead.
    _money->Set(moneyToo && !_compact ? Kind::Money : Kind::None, 0, reward.money);

    SetDrawn(_badge, TalvorLookArt::BadgeSprite(_def ? TalvorCollectionData::Badge(_def->badge) : nullptr, /*small*/ false));
    // Whether the badge is enabled follows from the sprite just set, so this must come after it.
    // When both are shown they move 22 to either side of RowX; one alone stays at RowX.
    SetX(_money->Rect(), RowX() - (_badge->Enabled() ? 22 : 0));
    SetX(BoxOf(_badge), RowX() + (_money->What == Kind::Money ? 22 : 0));
    if (_compact && ZelkW5Mobil::On()) {    // below the item, in letters that can be read
        // The name ends at 114 either way: with a badge it gets 24 of height below it, without one
        // 54.
        const float top = _badge->Enabled() ? 90 : 60;
        ZelkW5Ui::PlaceTL(&_name->Box(), 4, top, Width() - 8, 114 - top);
    }
    _name->SetText(TalvorSeasonTexts::CellName(_def ? &*_def : nullptr)
                   + (moneyToo && _compact ? " · " + ZelkW5RewardCell::ShortMoney(reward.money) : ""));
}

void ZelkW5TierCell::ShowState()
{
    const bool locked = State == Locked || State == PlatLocked, dimmed = locked || State == Expired;
    _frame->SetColor(State == None        ? Color{1, 1, 1, 0.22f}
                     : dimmed             ? Color{0.55f, 0.55f, 0.55f, 0.85f}
                     : State == Claimable ? Color{1, 0.92f, 0.7f, 1}
                                          : Color{1, 1, 1, 0.9f});
    _showcase->Box().SetActive(Showcase && State != None);
    _showcase->SetColor(dimmed ? Color{0.6f, 0.6f, 0.6f, 1} : Color{});
    _tag->SetActive(Showcase && State != None);
    _icons->Find<Group>()->SetAlpha(dimmed || State == Claimed ? 0.5f : 1);
    _glow->Box().SetActive(State == Claimable);
    _veil->SetActive(dimmed);
    _claim->Rect()->SetActive(State == Claimable);
    _tick->SetActive(State == Claimed);
    _lock->SetActive(locked);
    // Without a claim or a lock to report, the text is empty and the caption hides. For a
    // claimable tier the button stands there instead.
    if (State == Claimed)
        WriteOrHide(_state, TalvorSeasonTexts::T("CLAIMED"), Th().jade);
    else if (State == Expired)
        WriteOrHide(_state, TalvorSeasonTexts::T("EXPIRED"), {0.78f, 0.45f, 0.38f, 1});
    else
        WriteOrHide(_state, locked ? TalvorSeasonTexts::T("LOCKED") : "", Th().txt2);
    SetEnabled(State == Claimable);    // only these glow
}

std::string ZelkW5TierCell::TipText() const
{
    std::string tip = Paid() ? TalvorPlatTexts::T("TIER_TIP", Tier) : TalvorSeasonTexts::TierName(Tier);
    if (State != None)
        tip += ": " + TalvorSeasonTexts::RewardLine(_def ? &*_def : nullptr);
    const ZelkTalvorSeason* const season = _host ? _host->Model() : nullptr;
    // Only the Plat lock gets a second line. During a trial it gives a different reason, and
    // without a season it falls back to TIP_NEEDS_PLAT.
    if (State == PlatLocked)
        tip += "\n" + TalvorPlatTexts::T(season && season->PlatTrial() ? "TIP_TRIAL_NO" : "TIP_NEEDS_PLAT");
    return tip;
}

std::string ZelkW5TierCell::BadgeTip() const
{
    // Badge ids start at 1, so 0 means the tier has none and the tip stays empty.
    if (!_def || _def->badge < 1)
        return {};
    const TalvorBadgeDef* const badge = TalvorCollectionData::Badge(_def->badge);
    return TalvorSeasonTexts::T("BADGE", TalvorCollectionTexts::BadgeName(_def->badge)) + "\n"
           + TalvorCollectionTexts::SourceShort(badge ? &badge->source : nullptr);
}

void ZelkW5TierCell::Pulse()
{
    // The alpha swings between 0.18 and 0.40, about once every two seconds. It depends only on the
    // shared clock, so claimable cells pulse together.
    _glow->SetAlpha(State == Claimable ? float(0.29f + 0.11f * std::sin(Engine::Time::Unscaled() * 3.2f)) : 0);
}

void ZelkW5TierCell::Click()
{
    if (ButtonOn())
        PressButton(_claim);
}

Ref<Box> ZelkW5TierCell::Rect() const { return Box::Of(MyNode()); }
std::string ZelkW5TierCell::NameText() const { return IsOn(_icons) ? TextOf(_name) : ""; }
// The button's caption, such as WAIT, takes precedence, because the state label is hidden while
// the button is shown.
std::string ZelkW5TierCell::StateText() const { return IsOn(_claim) ? TextOf(_claim) : TextOf(_state); }
bool ZelkW5TierCell::ButtonShown() const { return IsOn(_claim); }
bool ZelkW5TierCell::ButtonOn() const { return IsUsable(_claim); }
bool ZelkW5TierCell::TagShown() const { return IsOn(_tag); }
bool ZelkW5TierCell::TickShown() const { return IsOn(_tick); }
bool ZelkW5TierCell::BadgeShown() const { return IsOn(_icons) && _badge->Enabled(); }
// 0 stands for no item: the tier is empty, or money has the main picture.
uint32_t ZelkW5TierCell::MainItem() const { return IsOn(_icons) && _main->What == Kind::Item ? _main->ItemId : 0; }
// Counts only the small picture, so it is 0 when money has the main place or stands in a compact
// cell's name.
int64_t ZelkW5TierCell::Money() const { return IsOn(_icons) && _money->What == Kind::Money ? _money->Count : 0; }

}
