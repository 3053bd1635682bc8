/*
 * Keeps the HUD's target frame in step with what is targeted, one UpdateTarget call at a time.
 * With a ZelkCombat, its target fills the frame through ShowTargetUnit; without one,
 * ShowLegacyTarget reads the values back from the older HUD window. Both end in ShowTargetMarks,
 * which picks ornament, ring, skull and icon. The last target, name and percentage are remembered,
 * so that a new target sets the bar at once and texts are not rewritten without need. The methods
 * at the end only read back what the frame shows.
 */
#include <cmath>

#include "Base/Numbers.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/RawImage.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkW5NpcPortre.h"
#include "UI/Quests/ZelkW5NpcRank.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkNpc;

namespace {

// Compared with what BossType returns; Unranked and values not listed here leave the frame without
// an ornament.
enum Rank : int32_t { Unranked = -1, SmallWings = 1, Dragon = 4, BigWings = 5 };

/// Herbs and chests have none.
void ShowLevel(const Ref<Label>& badge, const std::string& level)
{
    badge->SetText(level);
    // The box around the label is switched, so that no empty badge stays behind.
    badge->Box().Parent()->SetActive(!level.empty());
}

}

void ZelkW5HudTarget::UpdateTarget()
{
    if (!_target)
        return;
    const Ref<Game::ZelkCombat> combat = _ui->client ? _ui->client->combat : nullptr;
    const bool showable = combat ? Game::ZelkCombat::Selectable(combat->target) : IsOn(BoxOf(_hud->Target));
    if (!showable) {
        // Runs once per hiding, as the frame is off afterwards. A dead or unknown target leaves
        // the bar at 0, a living one at its last share.
        if (IsOn(_target))    // nothing of the last target drains away over the next one
            SetTargetHp(!_tWas || _tWas->dead ? 0 : std::max(0.0f, _tHpBar->Value), true);
        _target->SetActive(false);
        _tWas = nullptr;
        return;
    }
    const Ref<ZelkNpc> npc = combat ? combat->target : nullptr;
    // Has to be worked out before the next lines overwrite what it compares. A frame that was
    // hidden counts as changed even if the same target comes back.
    const bool changed = !IsOn(_target) || _tWas != npc;
    _target->SetActive(true);
    _tWas = npc;
    if (npc)
        ShowTargetUnit(npc, changed);
    else
        ShowLegacyTarget(changed);
}

void ZelkW5HudTarget::SetTargetHp(float share, bool instant)
{
    _tHpBar->Set(share, instant);
    if (instant && _tHpBar->fx)    // also where the bar has this value already
        _tHpBar->fx->Set(share, true);
}

void ZelkW5HudTarget::ShowTargetUnit(const Ref<ZelkNpc>& npc, bool changed)
{
    constexpr float nothingLeft = 0.0005f;
    // The client exists here, since the target came from its combat. A unit that is neither fought
    // nor listed is not friendly either: it keeps its raw name and gets the player icon.
    const bool fought = npc->isMonster || npc->isPet, listed = _ui->client->Npcs.Has(npc->crid), friendly = !fought && listed;
    const float share = friendly ? NpcHpFill(npc) : npc->HpFrac();
    // The last sliver is dropped at once instead of draining, so a kill shows an empty bar right
    // away.
    SetTargetHp(share, changed || share <= nothingLeft);
    _tMpBar->MyNode().SetActive(false);

    // Rounded down, so a share of 0.999 reads 99 and one of 0.004 reads 0; the small addend makes
    // up for float error just below a whole number. -1 stands for no percentage.
    const int32_t percent = fought ? std::clamp(Base::ToInt(std::floor(share * 100 + 0.0001f)), 0, 100) : -1;
    if (std::exchange(_tPctWas, percent) != percent)
        _tPct->SetText(fought ? ZelkUiText::T("W5.HUD.PERCENT", percent) : "");
    if (changed || _tNameWas != npc->displayName) {
        _tNameWas = npc->displayName;
        _tName->SetText(fought || listed ? NpcName(_tNameWas) : _tNameWas);
    }
    ShowLevel(_tLevel, npc->level > 0 ? Base::ToText(npc->level) : "");
    // Only for a new target, as this may load a picture.
    if (changed)
        NpcPortrait(npc->excelId, friendly);
    ShowTargetMarks(fought ? npc : nullptr, friendly);
}

/// Without a game, as in previews.
void ZelkW5HudTarget::ShowLegacyTarget(bool changed)
{
    ZelkUiWindow& legacy = *_hud->Target;
    const Ref<ZelkUiBar> health = legacy.Bar("PB_HP"), mana = legacy.Bar("PB_MP");
    SetTargetHp(health ? health->value : 0, true);
    _tMpBar->MyNode().SetActive(IsOn(BoxOf(mana)));
    if (IsOn(BoxOf(mana)))
        _tMpBar->Set(mana->value, changed);
    if (const Ref<Label> name = legacy.Text("Label_Name"))
        _tName->SetText(name->Rich() ? Markup::Trusted(name->Text()) : Markup::Plain(name->Text()));
    // Forgets the number along with the text; otherwise a later target with the same percentage
    // would find it unchanged and stay blank.
    _tPctWas = -1;
    _tPct->SetText("");
    ShowLevel(_tLevel, "");
    NpcPortrait(0, false);
    ShowTargetMarks(nullptr, false);
}

/// `fought` is set for a monster or a pet.
void ZelkW5HudTarget::ShowTargetMarks(const Ref<ZelkNpc>& fought, bool friendly)
{
    // TestRank wins over the real rank, and at most one kind of ornament is on at a time.
    TargetRank = TestRank ? *TestRank : fought ? ZelkW5NpcRank::BossType(fought->excelId) : Unranked;
    _tWings->SetActive(TargetRank == SmallWings);
    _tBigWings->SetActive(TargetRank == BigWings);
    _tUpperWings->SetActive(TargetRank == BigWings);
    _tDragon->SetActive(TargetRank == Dragon);
    _tCrest->SetActive(TargetRank == Dragon && Kit().targetElite);

    // Null unless something is fought; the conditions below test `fought` first and so do not
    // reach through it.
    const Ref<Game::ZelkCombat> combat = fought ? _ui->client->combat : nullptr;
    _tRedRing->SetActive(fought && Kit().targetRedBorder && HostileRing(fought, combat->SelfCrid()));
    // With an own level of 40, a level of 50 brings the skull and 49 does not. An own level of 0
    // or less never does.
    const bool skull = TestSkull.value_or(fought && combat->Level > 0 && fought->level - SkullLevelGap >= combat->Level);
    _tSkull->SetActive(skull);
    ShowSprite(*_tIcon, fought ? Kit().targetMonsterIcon : Kit().targetPlayerIcon);
    // Skull, portrait and icon share one place, so the icon gives way to the others. The sprite is
    // set first because an icon without one is hidden too.
    _tIcon->MyNode().SetActive(!skull && !friendly && _tIcon->Sprite());
}

/// A wide picture is cut to its middle, a tall one to a square near its top.
void ZelkW5HudTarget::NpcPortrait(uint32_t excelId, bool capable)
{
    // Without a picture the silhouette stands in, but only for a capable target; for others both
    // stay off and the icon is left.
    const std::shared_ptr<Engine::Texture> picture = capable && excelId != 0 ? ZelkW5NpcPortre::Load(excelId) : nullptr;
    _tNpcPicId = picture ? ZelkW5NpcPortre::PortraitId(excelId) : 0;
    _tNpcPic->SetTexture(picture);
    _tNpcMask->SetActive(bool(picture));
    _tNpcSil->SetActive(capable && !picture);
    if (!picture)
        return;
    const Vec2 size = picture->Size();
    // In shares of the picture: 512 by 256 gives across 0.5 and up 1, cut from 0.25 on; 256 by 512
    // gives up 0.5 from 0.45 on, which leaves 0.05 above the square. The lower bound of 1 prevents
    // a division by zero.
    const float side = std::max(1.0f, std::min(size.X, size.Y)), across = side / std::max(1.0f, size.X),
                up = side / std::max(1.0f, size.Y);
    _tNpcPic->SetUv({(1 - across) / 2, 0.9f * (1 - up), across, up});
}

// 0 for a null or dead unit and where maxHp is not positive, which also keeps the division valid.
float ZelkW5HudTarget::NpcHpFill(const Ref<ZelkNpc>& npc)
{
    return npc && !npc->dead && npc->maxHp > 0 ? Base::Clamp01(npc->hp / npc->maxHp) : 0;
}

bool ZelkW5HudTarget::HostileRing(const Ref<ZelkNpc>& npc, uint32_t ownId)
{
    return npc && Fx::ZelkHedefHalka::IliskiOf(npc, ownId) == Fx::ZelkHedefHalka::Iliski::Dusman;
}

std::string ZelkW5HudTarget::NpcName(std::string_view name)
{
    const std::string rest = Game::ZelkTexts::ConvertNpcNameText(name);
    return rest.empty() ? std::string(name) : rest;    // "Yrd." is a whole name
}

// ---- for tests

bool ZelkW5HudTarget::TargetShown() const { return IsSeen(_target); }
std::string ZelkW5HudTarget::TargetText() const { return WrittenIn(_tName); }
std::string ZelkW5HudTarget::TargetLevelText() const { return WrittenIn(_tLevel); }
std::string ZelkW5HudTarget::TargetPercentText() const { return WrittenIn(_tPct); }
// -1 tells a frame that has not been built from an empty bar.
float ZelkW5HudTarget::TargetFill() const { return _tHpBar ? _tHpBar->fill->Fill().Amount : -1; }
bool ZelkW5HudTarget::TargetSkullShown() const { return IsOn(_tSkull); }
bool ZelkW5HudTarget::TargetRedRingShown() const { return IsOn(_tRedRing); }
bool ZelkW5HudTarget::TargetCrestShown() const { return IsOn(_tCrest); }
bool ZelkW5HudTarget::TargetMpShown() const { return IsOn(BoxOf(_tMpBar)); }
bool ZelkW5HudTarget::TargetGhostShown() const { return _tHpBar && _tHpBar->fx && _tHpBar->fx->GhostRect(); }
std::string ZelkW5HudTarget::TargetOrnament() const
{
    return IsOn(_tDragon) ? "ejder" : IsOn(_tBigWings) ? "büyük kanat" : IsOn(_tWings) ? "kanat" : "düz";
}

// Asks in the order in which the contents cover one another: skull, picture, silhouette, icon.
// Empty if none is on.
std::string ZelkW5HudTarget::TargetPortraitContent() const
{
    if (IsOn(_tSkull))
        return "kafatası";
    if (IsOn(_tNpcMask))
        return Base::Format("npc:{0}", _tNpcPicId);
    if (IsOn(_tNpcSil))
        return "siluet";
    return IsOn(BoxOf(_tIcon)) && _tIcon->Sprite() ? _tIcon->Sprite()->Name : std::string();
}

}
