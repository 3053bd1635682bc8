/*
 * Keeps the own character's level, life, mana, experience and death in step with server events,
 * and draws the numbers over the heads. OnNet hands each event to its handler here. Damage events
 * split by hurt type: mana goes to OnMana, the rest through OnDamage to ShowDamage and
 * OnKillingBlow. They feed statistics and texts but subtract nothing from Hp or Mp, which are set
 * by OnSelf and OnOwnProps. Death and revival arrive as separate events: OnDeath sets _dead, and
 * OnIdle clears it.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Base/Numbers.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Game/Client/UnitInView.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkFloatText.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Protocol/Game/World/Nupl.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/ZelkGameUi.h"

// Life, mana and experience, the numbers over the heads, and death.
namespace Zelk::Game {

using Base::Format;
using Engine::Vec3;
using Engine::Ui::Markup;
using Protocol::Game::DamageInfo;
namespace Nupl = Protocol::Game::Nupl;

namespace {

constexpr uint16_t NuplMaxMp0 = 16;

template <typename T>
void Record(std::deque<T>& list, T value)
{
    list.push_back(value);
    if (list.size() > ZelkCombat::MostStatistics)
        list.pop_front();
}

// Life below 1 counts as none, so 0.6 becomes 0. A NaN fails the comparison and gives 0 too.
float LifeOf(float value) { return value >= 1 ? value : 0; }

bool IsWorthShowing(const DamageInfo& info)
{
    constexpr int8_t unseen = 0, overTime = 3;
    return info.CalcType != unseen && !(info.CalcType == overTime && Base::ToInt(info.Value) == 0);
}

Vec3 OverHead(const UnitInView& unit, float gap = 0.2f)
{
    const float head = unit.Npc ? ZelkHeaderHeight::Npc(unit.Npc) : ZelkHeaderHeight::Damage(unit.Avatar);
    return unit.Node()->WorldPosition() + Vec3{0, head + gap, 0};
}

const char* NameOfHit(int8_t state)
{
    return state == BeHit::Miss       ? "ıska"
           : state == BeHit::Critical ? "şanslı vuruş"
           : state == BeHit::Dead     ? "öldürücü"
                                      : "normal";
}

}

std::string ZelkCombat::Show(float amount)
{
    // A tiny amount must not look like nothing: 0.3 gives "1", while exactly 0 stays "0".
    return amount > 0 && amount < 0.5f ? "1" : std::to_string(Base::RoundToInt(amount));
}

std::optional<std::string> ZelkCombat::ManaBillboard(float value, bool byMe, int8_t hitState)
{
    // Mana that others take is shown, mana they give is not. The own casts get a sign: -12 reads
    // "-12" and 12 reads "+12", while -12 from another reads "12". A miss puts 0 in place of the
    // amount.
    if (!(value < 0) && !byMe)
        return std::nullopt;
    return Format("{0}{1}", !byMe ? "" : value < 0 ? "-" : "+", hitState == BeHit::Miss ? 0 : Base::ToInt(std::abs(value)));
}

// ---- the own numbers

void ZelkCombat::OnSelf(const Net::SelfObjectEvent& e)
{
    if (e.Requery || !e.Init)
        return;
    Level = e.Init->Level;
    _maxHp0 = e.Init->MaxHP0;
    _maxMp0 = e.Init->MaxMP0;
    MaxHp = _maxHp0 + e.Init->MaxHP;
    MaxMp = _maxMp0 + e.Init->MaxMP;
    Hp = e.Init->HP;
    Mp = e.Init->MP;
}

void ZelkCombat::OnPlayerData(const Net::PlayerDataEvent& e)
{
    // Once OnExp has taken a total from the world, a differing one from here is counted and
    // dropped. Leaving the world clears the flag, so the next entry's data is accepted again.
    if (ExpKnown && _expFromWorld && e.Exp != Exp) {
        InitExpMismatches++;
        return Note(
            Format("UYARI: INIT_PLAYERDATA deneyimi {0} ≠ oturumdaki {1} (UPDATE_OBJ); oturumdaki korunuyor", e.Exp, Exp));
    }
    Exp = e.Exp;
    ExpKnown = true;
}

void ZelkCombat::OnProps(const Net::PropUpdateEvent& e)
{
    if (IsSelf(e.Crid))
        return OnOwnProps(e);
    const Ref<ZelkNpc> npc = client->FindNpc(e.Crid);
    if (!npc)
        return;
    if (const auto* most = e.TryGet(Nupl::MAXHP))
        npc->maxHp = most->F;
    if (const auto* life = e.TryGet(Nupl::HP))
        npc->hp = LifeOf(life->F);
}

void ZelkCombat::OnOwnProps(const Net::PropUpdateEvent& e)
{
    for (const Net::PropValue& prop : e.Props) {
        // The base parts are applied as differences, so one NaN would stick in the maximum.
        if (!std::isfinite(prop.F))
            continue;
        switch (prop.Id) {
        case Nupl::MAXHP: MaxHp = prop.F + _maxHp0; break;
        // The exchange returns the old base, so only the difference is added: from base 500 and
        // MaxHp 620, a new base of 550 gives 670. MAXHP and MAXHP0 may thus come in either order
        // with the same result.
        case Nupl::MAXHP0: MaxHp += prop.F - std::exchange(_maxHp0, prop.F); break;
        case Nupl::HP: Hp = LifeOf(prop.F); break;
        case Nupl::MAXMP: MaxMp = prop.F + _maxMp0; break;
        case NuplMaxMp0: MaxMp += prop.F - std::exchange(_maxMp0, prop.F); break;
        case Nupl::MP: Mp = prop.F; break;
        default: break;
        }
    }
    // Level and experience wait for the end of the loop, so that the note on a new level shows the
    // new maxima, and ExpInLevel already counts from the new level when ExpGained is raised.
    if (const auto* level = e.TryGet(Nupl::LEVEL))
        OnLevel(int32_t(level->I));
    if (const auto* experience = e.TryGet(Nupl::EXP))
        OnExp(experience->I);
}

void ZelkCombat::OnLevel(int32_t level)
{
    const int32_t before = std::exchange(Level, level);
    if (level <= before)
        return;
    LevelUps++;
    Note(Format("SEVİYE ATLANDI {0} → {1} (MaxHP {2:F1}, MaxMP {3:F1})", before, level, MaxHp, MaxMp));
    LeveledUp.Raise(level);    // the HUD's ribbon tells it: another text over the head would rise into that
}

int64_t ZelkCombat::ExpInLevel() const
{
    // An unknown level start (-1) counts as 0. With 1500 in all and a level that starts at 1200
    // this gives 300; a total below the start gives 0 rather than a negative number.
    return ExpKnown ? std::max<int64_t>(0, Exp - std::max<int64_t>(0, ZelkCombatData::ExpToReach(Level))) : 0;
}

void ZelkCombat::OnExp(int64_t total)
{
    const int64_t before = std::exchange(Exp, total);
    _expFromWorld = true;
    // The first known total is a starting point, not a gain. After it, going from 1000 to 1250
    // tells 250. As before isn't negative, the subtraction can't overflow.
    if (!std::exchange(ExpKnown, true) || total <= before || before < 0)
        return;
    const int64_t gain = total - before;
    // The sum stops at INT64_MAX, since signed overflow is undefined.
    ExpGainedTotal += std::min(gain, INT64_MAX - ExpGainedTotal);
    Note(Format("deneyim +{0} → {1}", gain, total));
    if (client->ui && client->ui->Chat)
        client->ui->Chat->AddSystem(UI::ZelkUiText::T("W5.HUD.GAINED_EXP", gain));
    constexpr float aboveName = 1;
    ZelkFloatText::Spawn(OverHead({client->Self, nullptr}, aboveName), UI::ZelkUiText::T("W5.HUD.EXP_RISES", gain),
                         ZelkFloatText::ExpColor, 0.85f);
    ExpGained.Raise(gain);
}

// ---- hits

void ZelkCombat::OnDamage(const Net::DamageEvent& e)
{
    const DamageInfo& info = e.Info;
    if (info.HurtType == HurtTypeMp)
        return OnMana(e);
    const bool dealt = IsSelf(info.AttackerCrid), taken = IsSelf(e.TargetCrid);
    const UnitInView victim = UnitInView::Find(*client, e.TargetCrid);
    // Monsters are followed whoever hits them, because MonsterKilled tells of everybody's kills.
    // Blows between other players and on units that aren't found go no further.
    if (!victim.Npc && !(victim && (dealt || taken)))
        return;

    if (victim.Npc)
        victim.Npc->damageTaken++;
    if (dealt) {
        // Losses arrive as negative values, so -35 is recorded as 35.
        Record(DamageDealt, -info.Value);
        Misses += info.BeHitState == BeHit::Miss;
        Crits += info.BeHitState == BeHit::Critical;
    }
    if (taken)
        Record(DamageTaken, -info.Value);
    if (IsWorthShowing(info) && (dealt || taken))
        ShowDamage(e, victim);
    if (info.BeHitState == BeHit::Dead && !taken)
        OnKillingBlow(e, victim);
}

void ZelkCombat::ShowDamage(const Net::DamageEvent& e, const UnitInView& victim)
{
    const float amount = -e.Info.Value;
    const int8_t state = e.Info.BeHitState;
    const Vec3 place = OverHead(victim);
    if (Settings::ZelkSettings::GetBool("ui_HideDamageNumber")) {
        // the player wants to see none
    } else if (state == BeHit::Critical) {
        const Markup lucky = Markup("<size=70%>{0}</size>").With(UI::ZelkUiText::T("Şanslı vuruş"));
        ZelkFloatText::Spawn(place, "", ZelkFloatText::CritColor, 1.35f)
            ->text->SetText(Base::ToInt(amount) == 0 ? lucky : lucky + Markup::Plain("\n" + Show(amount)));
    } else if (state == BeHit::Miss) {
        ZelkFloatText::Spawn(place, UI::ZelkUiText::T("Iska"), ZelkFloatText::MissColor, 0.9f);
    } else {
        ZelkFloatText::Spawn(place, Show(amount), IsSelf(e.TargetCrid) ? ZelkFloatText::TakenColor : ZelkFloatText::DealtColor,
                             state == BeHit::Dead ? 1.2f : 1);
    }
    Note(Format("hasar {0} CRID {1}: {2:0.###} ({3}, saldıran {4})", IsSelf(e.Info.AttackerCrid) ? "→" : "←", e.TargetCrid,
                amount, NameOfHit(state), e.Info.AttackerCrid));
}

void ZelkCombat::OnKillingBlow(const Net::DamageEvent& e, const UnitInView& victim)
{
    const std::string line = Format("'{0}' CRID {1} öldü (son vuruş {2:0.###})", victim.Name(), e.TargetCrid, -e.Info.Value);
    if (victim.Avatar) {
        // OnDamage lets another player through only when the own character dealt the blow, so the
        // attacker needs no check. The fall itself is played by OnDeath.
        PlayerKills++;
        if (victim.Avatar == _engagePlayer)
            StopPlayer("hedef öldü");
        return Note("oyuncu " + line);
    }
    // A second killing blow on the same monster ends here; otherwise it would be counted and
    // raised twice.
    if (victim.Dead())
        return;
    victim.Npc->Die();
    if (IsSelf(e.Info.AttackerCrid)) {
        Kills++;
        Record(KilledCrids, e.TargetCrid);
    }
    if (victim.Npc == _engage)
        CancelEngage();
    Note(line);
    MonsterKilled.Raise(*victim.Npc);
}

void ZelkCombat::OnMana(const Net::DamageEvent& e)
{
    const DamageInfo& info = e.Info;
    const bool dealt = IsSelf(info.AttackerCrid), taken = IsSelf(e.TargetCrid);
    if (dealt)
        Record(ManaDealt, info.Value);
    if (taken)
        Record(ManaTaken, info.Value);
    if (!IsWorthShowing(info) || !(dealt || taken))
        return;
    const std::optional<std::string> text = ManaBillboard(info.Value, dealt, info.BeHitState);
    Note(Format("MP hasarı {0} CRID {1}: {2:0.###} ({3})", dealt ? "→" : "←", e.TargetCrid, info.Value,
                text.value_or("çizilmez")));
    if (const UnitInView victim = UnitInView::Find(*client, e.TargetCrid); victim && text)
        ZelkFloatText::Spawn(OverHead(victim), *text, ZelkFloatText::ManaColor, 1);
}

// ---- death

void ZelkCombat::OnDeath(const Net::DeathEvent& e)
{
    constexpr float never = 1e30f;
    const auto& info = e.Info;
    if (IsSelf(e.Crid) && e.Relive) {
        // This only remembers the kind of revival; the character stays dead until its idle event
        // reaches OnIdle.
        LastReliveType = info.ReliveType;
        Note(Format("NUCL_RELIVE tip {0} ({1:F1}, {2:F1})", info.ReliveType, info.PosX, info.PosZ));
    } else if (IsSelf(e.Crid)) {
        Hp = 0;
        _dead = true;
        Deaths++;
        // The fight and the errand end before the death is played, and PlayerDied comes last, so
        // that its listeners find Dead() true and the fight cancelled.
        CancelEngage();
        client->Begin(Errand::None);
        client->Self->PlayDeath();
        Note(Format("ÖLDÜNÜZ ({0:F1}, {1:F1}); diriliş süresi {2}", info.PosX, info.PosZ,
                    info.ReliveTime > never ? "seçim bekleniyor" : Format("{0:F1}", info.ReliveTime)));
        PlayerDied.Raise();
    } else if (const Ref<ZelkAvatar> other = UnitInView::OtherPlayer(*client, e.Crid); other && e.Relive) {
        other->Revive();
    } else if (other) {
        other->PlayDeath();
        if (other == _engagePlayer)
            StopPlayer("hedef öldü");
        OtherPlayerDied.Raise(e.Crid);
    }
}

void ZelkCombat::OnIdle(const Net::ObjPosEvent& e)
{
    // IsSelf goes first, so that another unit's idle event can't clear the flag. Later idle events
    // of the own character find it false and do nothing.
    if (!IsSelf(e.Crid) || !std::exchange(_dead, false))
        return;
    Relives++;
    client->Self->Revive();
    Note(Format("diriliş tamam (NUCL_IDLE) ({0:F1}, {1:F1}), HP {2:F1}/{3:F1}", e.X, e.Z, Hp, MaxHp));
    PlayerRelived.Raise();
}

void ZelkCombat::RequestRelive(uint16_t type)
{
    if (!_dead || !client)
        return;
    // This only asks: _dead stays set until the idle event comes, so a repeated call sends another
    // request.
    ReliveRequests++;
    client->SendNet(Net::CmdRelive{type});
    Note(Format("diriliş isteği 4309 tip {0}", type));
}

}
