/*
 * Keeps the player's skill slots in step with the server and drives the component. OnNet sorts the
 * incoming events: the list fills the slots, a step raises a level, and others go to casts,
 * cooldowns or the table of abnormal states. Update moves the approach, the cast and the cooldowns
 * along, in that order. A slot's cooldown is an end time, and _cdWatch lists the slots whose end
 * is still to be announced. Wake has to run first, as it numbers the slots and subscribes to the
 * client.
 */
#include "Features/Skills/ZelkSkills.h"

#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillIconArt.h"
#include "Game/Client/UnitInView.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Skills {

using Base::Format;
using Base::Refusal;
namespace Time = Engine::Time;

// ---- a slot

int32_t ZelkSkillSlot::MaxLevel() const
{
    const int32_t all = Def ? Def->LevelCount() : 0;
    // The smaller of the two limits holds. A row with maxLevel 10 and a skill with 12 levels give
    // 10; a row with 0 sets no limit, so 12.
    return Row && Row->maxLevel > 0 ? std::min(Row->maxLevel, all) : all;
}

std::string ZelkSkillSlot::Name() const { return Def ? ZelkSkillDb::Name(SkillId, Level) : ""; }
std::shared_ptr<Engine::Sprite> ZelkSkillSlot::Icon() const { return Def ? ZelkSkillDb::SkillIcon(SkillId, Level) : nullptr; }
std::string ZelkSkillSlot::ToString() const
{
    return Format("yuva {0} {1} '{2}' sv {3} ERID 0x{4:X}", Index, SkillId, Name(), Level, Erid);
}

// ---- the component

void ZelkSkills::Wake()
{
    Instance = this;
    // OnList reads the server's lists by this index, so it must be set before the first event
    // arrives.
    for (int32_t i = 0; i < SlotCount; i++)
        Slot(i)->Index = i;
    Game::FindBeside(*this, client);
    if (client)
        client->NetEventSeen.Subscribe<&ZelkSkills::OnNet>(this);
    Game::ZelkCombat::PlayerAttackable = [](const Player& player) {
        // Asks Instance at each call instead of capturing this, so the hook answers false when
        // there is no instance.
        return Instance && Instance->CanNormalAttack(nullptr, player);
    };
}

void ZelkSkills::Update()
{
    if (!client)
        return;
    // The approach goes first, so a cast that it starts is already stepped in the same update.
    StepApproach();
    StepCast();
    WatchCooldowns();
}

Ref<Game::ZelkCombat> ZelkSkills::Combat() const { return client ? client->combat : nullptr; }
uint32_t ZelkSkills::SelfCrid() const { return client && client->Self ? client->Self->crid : 0; }
int32_t ZelkSkills::SelfProfession() const
{
    return client && client->Self ? client->Self->profession : ZelkSkillDb::Data().profession;
}

// ---- the list

ZelkSkillSlot* ZelkSkills::FindSkill(int32_t skillId)
{
    const auto found = std::ranges::find(Slots, skillId, &ZelkSkillSlot::SkillId);
    return found == Slots.end() ? nullptr : &*found;
}

ZelkSkillSlot* ZelkSkills::FindErid(int32_t erid)
{
    const auto found = std::ranges::find(Slots, erid, &ZelkSkillSlot::Erid);
    // HasErid turns away the empty slots, which a search for an unset ERID would otherwise find.
    return found == Slots.end() || !found->HasErid() ? nullptr : &*found;
}

std::vector<ZelkSkillSlot*> ZelkSkills::ListedSlots()
{
    std::vector<ZelkSkillSlot*> listed;
    // The pointers lead into Slots itself, so changes to a listed slot show at once.
    for (int32_t i = 0; i < ListSlots; i++)
        if (Slot(i)->Listed())
            listed.push_back(Slot(i));
    return listed;
}

std::vector<ZelkSkillSlot*> ZelkSkills::LearnedSlots()
{
    std::vector<ZelkSkillSlot*> learned = ListedSlots();
    std::erase_if(learned, [](const ZelkSkillSlot* slot) { return !slot->Learned(); });
    return learned;
}

ZelkSkillSlot* ZelkSkills::NormalAttack() { return Slot(Game::ZelkCombat::NormalAttackSlot(SelfProfession())); }

void ZelkSkills::RequestList()
{
    if (client)
        client->SendNet(Net::CmdRequestSkillList{});
}

Refusal ZelkSkills::Learn(int32_t i)
{
    ZelkSkillSlot* slot = i < ListSlots ? Slot(i) : nullptr;
    const ZelkSkillLevel* next = slot ? slot->NextLevel() : nullptr;
    if (!slot || !slot->Row || !slot->Row->hasSkill || !slot->Def)
        return "bu yuvada öğrenilebilir beceri yok";
    if (!slot->HasErid() || !client)
        return "beceri listesi gelmedi";
    // Levels count from 0, so the last of 10 is 9: a slot at 8 may still rise, one at 9 is
    // refused.
    if (!next || slot->Level + 1 >= slot->MaxLevel())
        return "azami seviye";
    if (Combat() && Combat()->Level < next->requiredCharLevel)
        return Format("karakter seviyesi {0} gerekir (şu an {1})", next->requiredCharLevel, Combat()->Level);
    // OnStep and the server's answer about the skill book reset Study; until it allows again,
    // repeated clicks send nothing.
    if (!slot->Study.Allows(Time::Real()))
        return Refusal::Told("önceki öğrenmenin cevabı bekleniyor");
    // The request names the slot, not the skill. The level stays as it is until OnStep brings the
    // new one.
    client->SendNet(Net::CmdLearnSkill{i});
    LearnsSent++;
    Note(Format("öğren/yükselt yuva {0} '{1}' sv {2} → {3} (para {4}, deneyim {5})", i, slot->Name(), slot->Level,
                slot->Level + 1, next->studyMoney, next->studyExp));
    return {};
}

// ---- cooldowns

float ZelkSkills::CooldownRemaining(int32_t i) const
{
    return Slot(i) ? std::max(float(Slot(i)->CooldownEnd - Time::Now()), 0.0f) : 0;
}

float ZelkSkills::CooldownFraction(int32_t i) const
{
    // The share still to run: 3 s left of 12 give 0.25. A total of 0 would divide by zero and
    // gives 0 instead.
    return Slot(i) && Slot(i)->CooldownTotal > 0 ? Base::Clamp01(CooldownRemaining(i) / Slot(i)->CooldownTotal) : 0;
}

float ZelkSkills::CommonCooldownRemaining() const { return std::max(float(_lastUse + CommonCooldown - Time::Now()), 0.0f); }

void ZelkSkills::StartCooldown(ZelkSkillSlot& slot, float seconds)
{
    // A skill without cooldown leaves a running one untouched and raises no event.
    if (seconds <= 0)
        return;
    slot.CooldownTotal = seconds;
    slot.CooldownEnd = Time::Now() + seconds;
    slot.CooldownStarts++;
    // Takes the slot out before adding it, so a restarted cooldown stands in the list once and its
    // end is announced once.
    std::erase(_cdWatch, &slot);
    _cdWatch.push_back(&slot);
    Note(Format("CD başladı: {0} {1:0.##} sn", slot.Name(), seconds));
    CooldownStarted.Raise(slot, seconds);
}

void ZelkSkills::MoveCooldown(int32_t erid, float delta)
{
    // Only a running cooldown is moved: 4 s left with a delta of −1.5 become 2.5 s. A value that
    // isn't finite is dropped, as an infinite end would never pass. If the new end lies in the
    // past, WatchCooldowns announces it at its next turn.
    if (ZelkSkillSlot* slot = FindErid(erid); slot && slot->CooldownEnd > Time::Now() && std::isfinite(delta))
        slot->CooldownEnd += delta;
    onChanged.Raise();
}

void ZelkSkills::ClearCooldowns(int32_t exceptErid)
{
    for (ZelkSkillSlot& slot : Slots)
        if (slot.Erid != exceptErid && slot.CooldownEnd > Time::Now()) {
            slot.CooldownEnd = Time::Now();
            // Off the watch list, or WatchCooldowns would announce the same end again.
            std::erase(_cdWatch, &slot);
            CooldownEnded.Raise(slot);
        }
    onChanged.Raise();
}

void ZelkSkills::WatchCooldowns()
{
    // Runs from the back, so that erasing an entry doesn't shift those still to be looked at.
    for (size_t i = _cdWatch.size(); i-- > 0;) {
        if (i >= _cdWatch.size() || Time::Now() < _cdWatch[i]->CooldownEnd)    // a subscriber may have changed the list
            continue;
        ZelkSkillSlot& slot = *_cdWatch[i];
        // Removed before the event is raised: if a subscriber starts the cooldown anew, its fresh
        // entry in the list survives.
        std::erase(_cdWatch, &slot);
        slot.CooldownEnds++;
        Note("CD bitti: " + slot.Name());
        CooldownEnded.Raise(slot);
        onChanged.Raise();
    }
}

// ---- what the server tells

uint32_t ZelkSkills::ErrorTextId(int32_t code)
{
    static const std::map<int32_t, uint32_t> texts{{1, 3835}, {9, 6529}, {10, 6530}, {11, 6528}};
    // 0 stands for a code without a text, and ErrorText then gives an empty string.
    return texts.contains(code) ? texts.at(code) : 0;
}

std::string ZelkSkills::ErrorText(int32_t code) { return ErrorTextId(code) ? UI::ZelkNoticeOut::T(ErrorTextId(code)) : ""; }

void ZelkSkills::OnNet(const Net::NetEvent& e)
{
    if (const auto* attack = e.As<Net::AttackEvent>()) {
        const bool isNormalAttack = attack->Info.SkillUnitId >= 10 && attack->Info.SkillUnitId <= 12;
        // Counts only after the hit moment of the cast; an attack reported earlier doesn't mark
        // the chain as started.
        if (IsSelf(attack->Crid) && isNormalAttack && CurrentCast && Time::Now() > CurrentCast->HitTime)
            CurrentCast->ChainStarted = true;
    } else if (const auto* damage = e.As<Net::DamageEvent>()) {
        OnDamage(*damage);
    } else if (const auto* props = e.As<Net::PropUpdateEvent>()) {
        // Kept by CRID for PlayerPara, which prefers it to the spawn data.
        if (const auto* bits = props->TryGet(NuplAbnormityState))
            _abnormity[props->Crid] = uint32_t(bits->I);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>()) {
        // Without this, a unit that comes back under the same CRID would be judged by its old
        // state.
        _abnormity.erase(removed->Crid);
    } else if (const auto* used = e.As<Net::UseErItemEvent>(); used && IsSelf(used->Crid)) {
        OnAccepted(used->Erid);
    } else if (const auto* error = e.As<Net::ServerErrorEvent>()) {
        OnServerError(error->Code);
    } else if (const auto* cleared = e.As<Net::CooldownClearEvent>()) {
        ClearCooldowns(cleared->ExceptErid);
    } else if (const auto* moved = e.As<Net::CooldownChangeEvent>()) {
        MoveCooldown(moved->Erid, moved->Delta);
    } else if (const auto* list = e.As<Net::SkillListEvent>()) {
        OnList(*list);
    } else if (const auto* step = e.As<Net::SkillStepEvent>()) {
        OnStep(*step);
    } else if (const auto* answer = e.As<Net::SkillBookReturnEvent>()) {
        const bool lacksUnit = answer->Code == Protocol::Game::SkillMessages::SkillBookNoUnit;
        Note(Format("13793 öğrenme cevabı kod {0}{1}", answer->Code, lacksUnit ? " (yeni seviyenin birimi yok)" : ""));
        // Every slot is freed, or the one that was refused would stay waiting for its answer.
        for (ZelkSkillSlot& slot : Slots)    // it doesn't say which
            slot.Study.Reset();
        // The slot is null here, so subscribers to Rejected must be ready for that.
        Rejected.Raise(nullptr, answer->Code, "", false);
    } else if (const auto* hint = e.As<Net::OpenSkillDlgEvent>()) {
        NewSkillHint = true;
        NewSkillAvailable.Raise(hint->NewSkill);
        onChanged.Raise();
    } else if (e.Is<Net::EnterRoomEvent>()) {
        // The target and the recorded states belong to the room that was left.
        CancelApproach();
        _abnormity.clear();
    } else if (e.Is<Net::LeftWorldEvent>()) {
        OnLeftGame();
    }
}

void ZelkSkills::OnList(const Net::SkillListEvent& e)
{
    constexpr int32_t firstSkillId = 2;
    ListsReceived++;
    // Must come before the loop, which takes rows, skills and icons from the profession's table.
    ZelkSkillDb::UseProfession(client->SelfProfession());
    for (ZelkSkillSlot& slot : Slots) {
        const auto of = [i = size_t(slot.Index)](const std::vector<int32_t>& list, int32_t none) {
            // A list shorter than the slots is allowed: an index beyond its end gets the value for
            // none, −1 for ERID and level and 0 for the extra level.
            return i < list.size() ? list[i] : none;
        };
        slot.Erid = of(e.Erid, -1);
        slot.Level = of(e.Level, -1);
        slot.Extra = of(e.ExtraLevel, 0);
        slot.Row = slot.Index < ListSlots ? ZelkSkillDb::SlotRow(slot.Index) : nullptr;
        const bool isAttack = slot.IsNormalAttack() && slot.HasErid();
        // The table's row decides the skill. A slot without a row has one only if it is a normal
        // attack with an ERID; otherwise it gets −1 and thus no definition.
        slot.SkillId = slot.Row ? slot.Row->skillId : isAttack ? ZelkSkillDb::NormalAttackSkill() : -1;
        slot.Def = slot.SkillId < firstSkillId ? nullptr : ZelkSkillDb::Skill(slot.SkillId);
        if (isAttack)
            slot.Level = std::max(slot.Level, 0);
        if (const ZelkSkillLevel* level = slot.Current())
            ZelkSkillIconArt::Prepare(level->icon);    // the window of skills shows all of them at once
    }
    ListReceived = true;
    Note(Format("13360: {0} yuva, listelenen {1}, öğrenilmiş {2} (meslek {3} tablosu: {4} beceri)", e.Erid.size(),
                std::ranges::count_if(Slots, &ZelkSkillSlot::Listed), LearnedSlots().size(), ZelkSkillDb::Data().profession,
                ZelkSkillDb::SkillCount()));
    ListChanged.Raise();
    onChanged.Raise();
}

void ZelkSkills::OnStep(const Net::SkillStepEvent& e)
{
    ZelkSkillSlot* slot = Slot(e.Slot);
    // An index that matches no slot is ignored.
    if (!slot)
        return;
    // The exchange keeps the old level for the note while the new one is already in place for the
    // subscribers below.
    const int32_t before = std::exchange(slot->Level, e.Level);
    slot->Extra = e.ExtraLevel;
    slot->Study.Reset();
    LearnsOk++;
    Note(Format("13013: {0} sv {1} → {2} (ekranda {3})", slot->Name(), before, slot->Level, slot->DisplayLevel()));
    Learned.Raise(*slot, e.Level);
    SlotChanged.Raise(*slot);
    onChanged.Raise();
}

void ZelkSkills::OnLeftGame()
{
    ListReceived = NewSkillHint = false;
    for (ZelkSkillSlot& slot : Slots) {
        slot.Erid = slot.Level = -1;
        // An end time in the past makes the cooldown read as 0. With the watch list cleared below,
        // no CooldownEnded is raised for it.
        slot.CooldownEnd = -1;
    }
    _cdWatch.clear();
    CurrentCast = nullptr;
}

}
