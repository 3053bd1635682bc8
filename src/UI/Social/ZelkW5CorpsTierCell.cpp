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

Ref<ZelkW5CorpsTierCell> ZelkW5CorpsTierCell::Create(const Ref<Box>& parent, uint8_t index, float x, float y,
                                                     std::function<void(uint8_t)> claim)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = TL("Kademe" + std::to_string(index + 1), parent, x, y, W, H);
    const Ref<ZelkW5CorpsTierCell> cell = root->Add<ZelkW5CorpsTierCell>();
    cell->Rect = root;
    cell->Tier = index + 1;
    cell->_glow = Img(Area(root, "Isik", {6, -4, 76, 76}), ZelkW5Ui::SoftGlow(), look.goldHi);
    cell->_chest = Icon(Area(root, "Sandik", {12, 2, 64, 64}), TalvorCorpsTexts::Chest(cell->Tier, /*open*/ false));
    Explain(cell->_chest, [cell] { return cell->Tip(); });
    const float higher = ZelkW5Mobil::On() ? 4 : 0;    // its letters are larger
    cell->_name = Caption(root, "Ad", {0, 66 - higher, W, 16 + higher}, "",
                          {.size = 12, .color = look.gold, .align = Align::Midline, .spacing = 1});
    cell->_points = Caption(root, "Puan", {0, 82, W, 16}, "", {.size = 12, .color = look.txt2, .align = Align::Midline});
    const auto click = [cell, claim] {
        if (claim)
            claim(cell->Tier);
    };
    cell->_button = PrimaryButton(root, "Al", TalvorCorpsTexts::T("TIER_CLAIM"), {2, 102}, click, 84);
    cell->_state = Caption(root, "Durum", {0, 104, W, 24}, "", {.size = 12, .color = look.txt2, .align = Align::Midline});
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
    _threshold = 0;
    for (size_t i = 0; info && i < info->Tiers.size(); i++)
        if (info->Tiers[i].Tier == Tier)
            _threshold = info->Tiers[i].Points;

    const bool reached = State != Locked, offered = State == Claimable || pending,
               now = State == Claimable && !weekTurning && !dayTurning;
    SetDrawn(_chest, TalvorCorpsTexts::Chest(Tier, reached));
    _chest->SetColor(reached ? Color{} : Color{0.75f, 0.75f, 0.75f, 1});
    Write(_name, Up(TalvorCorpsTexts::T("TIER", Tier)), reached ? look.goldHi : look.gold);
    _points->SetText(TalvorCorpsTexts::T("TIER_PTS", Num(threshold)));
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
    const std::string reward = TalvorTaskTexts::RewardText(def ? &def->reward : nullptr);
    return TalvorCorpsTexts::T("TIER_TIP", Tier, Num(_threshold), _minimum)
           + (reward.empty() ? "" : "\n" + TalvorCorpsTexts::T("TIER_REWARD", reward));
}

void ZelkW5CorpsTierCell::Click() const { PressButton(_button); }
bool ZelkW5CorpsTierCell::ClaimShown() const { return IsOn(_button); }
bool ZelkW5CorpsTierCell::ClaimOn() const { return IsUsable(_button); }
std::string ZelkW5CorpsTierCell::StateText() const { return TextIfOn(_state); }
std::string ZelkW5CorpsTierCell::ButtonText() const { return TextIfOn(_button); }

}
