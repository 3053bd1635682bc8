/*
 * Builds and fills one cell of the weekly goal: a chest, two captions and a strip at the bottom
 * that holds either the claim button or a state text. Create makes the widgets once with empty
 * captions, and Fill then derives the whole look from the tier state and the flags for waiting
 * requests and turning days or weeks. Fill also stores the threshold and minimum that Tip reads
 * later, so Tip is only as fresh as the last Fill.
 */
#include "UI/Social/ZelkW5CorpsTierCell.h"

#include "Features/Season/TalvorCorpsData.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;
using TalvorCorpsTexts::Num;

Ref<ZelkW5CorpsTierCell> ZelkW5CorpsTierCell::Create(const Ref<Box>& parent, uint8_t index, Vec2 at, float width,
                                                     std::function<void(uint8_t)> claim)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = TL("Kademe" + std::to_string(index + 1), parent, at.X, at.Y, width, 134);
    const Ref<ZelkW5CorpsTierCell> cell = root->Add<ZelkW5CorpsTierCell>();
    cell->Rect = root;
    cell->Tier = index + 1;
    cell->_glow = Img(Area(root, "Isik", {6, -4, 76, 76}), ZelkW5Ui::SoftGlow(), look.goldHi);
    cell->_chest = Icon(Area(root, "Sandik", {12, 2, 64, 64}), TalvorCorpsTexts::Chest(cell->Tier, /*open*/ false));
    // Passed as a function and not as finished text, because _threshold is still 0 at this point.
    Explain(cell->_chest, [cell] { return cell->Tip(); });
    constexpr float besideChest = 84;    // where a phone's window has room for larger letters
    // The limit is 168. At a width of 96 the captions are centred under the chest, at y 66 and 82;
    // at 180 they stand beside it from x 84, 96 wide, at y 12 and 36.
    const bool isWide = width > 2 * besideChest;
    const float x = isWide ? besideChest : 0, nameY = isWide ? 12 : 66, height = isWide ? 24 : 16;
    const Align align = isWide ? Align::MidlineLeft : Align::Midline;
    cell->_name =
        Caption(root, "Ad", {x, nameY, width - x, height}, "", {.size = 12, .color = look.gold, .align = align, .spacing = 1});
    cell->_points =
        Caption(root, "Puan", {x, nameY + height, width - x, height}, "", {.size = 12, .color = look.txt2, .align = align});
    // Calling an empty std::function throws, so a cell made without a claim has a button that does
    // nothing.
    const auto click = [cell, claim] {
        if (claim)
            claim(cell->Tier);
    };
    cell->_button = PrimaryButton(root, "Al", TalvorCorpsTexts::T("TIER_CLAIM"), {2, 102}, click, width - 4);
    // Takes nearly the same place as the button, so Fill must leave this text empty whenever the
    // button is offered.
    cell->_state = Caption(root, "Durum", {0, 104, width, 24}, "", {.size = 12, .color = look.txt2, .align = Align::Midline});
    cell->_tick = TickPlace(Area(root, "TikYer", {62, 40, 22, 22}), 18);
    return cell;
}

void ZelkW5CorpsTierCell::Fill(const TalvorCorpsInfo* info, uint32_t threshold, bool pending, bool busy, bool weekTurning,
                               bool dayTurning)
{
    using enum TalvorTierState;
    const ZelkW5Theme& look = Th();
    State = TalvorCorpsRules::TierState(info, Tier);
    _minimum = info ? info->MinContribution : UsualMinimum;
    // Stays 0 with no info or no entry for this tier; of two entries for the same tier the last
    // wins. The caption uses the threshold argument instead, so it has a number even without info.
    _threshold = 0;
    for (size_t i = 0; info && i < info->Tiers.size(); i++)
        if (info->Tiers[i].Tier == Tier)
            _threshold = info->Tiers[i].Points;

    // A tier that is claimed or has too little contribution still counts as reached and shows the
    // open chest. A pending claim keeps the button in place even if the state has moved on from
    // Claimable.
    const bool reached = State != Locked, offered = State == Claimable || pending,
               now = State == Claimable && !weekTurning && !dayTurning;
    SetDrawn(_chest, TalvorCorpsTexts::Chest(Tier, reached));
    _chest->SetColor(reached ? Color{} : Color{0.75f, 0.75f, 0.75f, 1});
    Write(_name, Up(TalvorCorpsTexts::T("TIER", Tier)), reached ? look.goldHi : look.gold);
    _points->SetText(TalvorCorpsTexts::T("TIER_PTS", Num(threshold)));
    // Another request in progress makes the button unusable but leaves its claim text; only this
    // tier's own pending claim changes it to the waiting text.
    SetButton(
        _button,
        {.shown = offered, .usable = now && !pending && !busy, .text = TalvorCorpsTexts::T(pending ? "WAIT" : "TIER_CLAIM")});
    WriteOrHide(_state,
                offered ? ""
                        : TalvorCorpsTexts::T(State == TooLittle ? "TIER_LOW"
                                              : State == Claimed ? "TIER_CLAIMED"
                                                                 : "TIER_LOCKED"),
                State == TooLittle ? look.cinnabar
                : State == Claimed ? look.jade
                                   : look.txt2);
    _glow->SetEnabled(now);
    _glow->SetAlpha(now ? 0.75f : 0);
    _tick->SetActive(State == Claimed);
}

std::string ZelkW5CorpsTierCell::Tip() const
{
    const TalvorCorpsTierDef* const def = TalvorCorpsData::Tier(Tier);
    // A tier without a definition is passed on as a null reward, and an empty reward text leaves
    // out the second line of the tip.
    const std::string reward = TalvorTaskTexts::RewardText(def ? &def->reward : nullptr);
    return TalvorCorpsTexts::T("TIER_TIP", Tier, Num(_threshold), _minimum)
           + (reward.empty() ? "" : "\n" + TalvorCorpsTexts::T("TIER_REWARD", reward));
}

void ZelkW5CorpsTierCell::Click() const { PressButton(_button); }
bool ZelkW5CorpsTierCell::ClaimShown() const { return IsOn(_button); }
bool ZelkW5CorpsTierCell::ClaimOn() const { return IsUsable(_button); }
std::string ZelkW5CorpsTierCell::StateText() const { return TextOf(_state); }
std::string ZelkW5CorpsTierCell::ButtonText() const { return TextOf(_button); }

}
