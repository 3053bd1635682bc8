#include "Features/Forge/ZelkJiLian.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Base/Refusal.h"
#include "Features/Forge/RuleFiles.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::JiLian {

using Base::Format;
using Base::Refusal;
using Game::ZelkFormulaCfg;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using ArchiveExtensions::Pack;

namespace {

constexpr float RollTimeout = 10;    // then a roll counts as lost; each new try waits twice as long as the last
constexpr int32_t MostDoublings = 5;

struct HatchTimes {
    std::map<int32_t, float> Minutes;
    float Otherwise = -1;
};

HatchTimes ReadHatchTimes()
{
    HatchTimes times{.Minutes = {}, .Otherwise = ZelkFormulaCfg::GetFloat("Housecarl_Cooldown_minute"_key, -1)};
    const auto numbers = [](const Base::ConfigKey& key) {
        const std::string* const value = ZelkFormulaCfg::File().Find(key.Name());
        return Ztl::RuleFiles::NumbersIn(value ? *value : "");
    };
    const std::vector<float> ids = numbers("Init_Pet_Train_Excel_ID"_key), minutes = numbers("Init_Pet_Hatch_Time"_key);
    for (size_t i = 0; i < std::min(ids.size(), minutes.size()); i++)
        if (ids[i] > 0)
            times.Minutes.emplace(Base::ToInt(ids[i]), minutes[i]);
    return times;
}

}

float ZelkJiLianSlot::Progress() const { return Duration > 0 && Remaining >= 0 ? 1 - Remaining / Duration : float(Awakened); }

std::string ZelkJiLianSlot::ToString() const
{
    if (!Item)
        return Format("(46,{0}) boş{1}", X, Unlocked ? "" : " kilitli");
    return Format("(46,{0}) {1} #{2} {3}", X, Item->ExcelId, Item->Erid,
                  Awakened         ? Format("uyandı {0} etki", Effects.size())
                  : Remaining >= 0 ? Format("{0:0} sn", Remaining)
                                   : "süre yok");
}

ZelkJiLian::ZelkJiLian(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link))
{
    Items.PanelChanged.Subscribe<&ZelkJiLian::OnPanel>(this);
}

ItemHireInfo* ZelkJiLian::HireOf(const ItemPtr& item)
{
    return item && item->Raw && item->Raw->Hire ? &*item->Raw->Hire : nullptr;
}

std::vector<ZelkJiLianEffect> ZelkJiLian::EffectsOf(const ItemPtr& item)
{
    std::vector<ZelkJiLianEffect> effects;
    for (size_t slot = FirstEffect; item && item->Raw && slot < FirstEffect + EffectCount; slot++)
        if (item->Raw->EffectId[slot] != -1)
            effects.push_back({int32_t(slot), item->Raw->EffectId[slot], item->Raw->EffectValue[slot]});
    return effects;
}

bool ZelkJiLian::CanControlAt(int32_t level, int32_t id)
{
    constexpr int32_t plainFrom = 20, nobleFrom = 30;
    return HousecarlRules::CanControl(level, id, plainFrom, nobleFrom);
}

int32_t ZelkJiLian::LevelOf(const Economy::ZelkEcoItems& store)
{
    return store.Level > 0 ? store.Level : store.Link.SelfInit ? store.Link.SelfInit->Level : 0;
}

std::optional<bool> ZelkJiLian::Flag(int32_t bit) const
{
    return SpecialFlags ? std::optional<bool>(*SpecialFlags >> bit & 1) : std::nullopt;
}

float ZelkJiLian::HatchMinutes(int32_t id)
{
    static Game::ZelkClientData::Cached<HatchTimes> times(ReadHatchTimes);
    const auto found = times->Minutes.find(id);
    return found != times->Minutes.end() && found->second > 0 ? found->second : times->Otherwise;
}

float ZelkJiLian::HatchSeconds(int32_t id) { return HatchMinutes(id) > 0 ? HatchMinutes(id) * 60 : -1; }
std::string ZelkJiLian::CfgSource() { return Game::ZelkClientData::Find("erdata/FormulaParameter.cfg").value_or("yok"); }

ZelkJiLianSlot ZelkJiLian::Slot(int32_t x) const
{
    const ItemPtr item = Items.At(Panel, x, 0);
    ZelkJiLianSlot slot{
        .X = x, .Item = item, .Unlocked = !PetNums || x < HatchSlots(), .Awakened = IsAwakened(item), .Effects = EffectsOf(item)};
    if (const auto timer = item && !slot.Awakened ? _timers.find(item->Erid) : _timers.end(); timer != _timers.end()) {
        slot.Duration = timer->second.Duration;
        slot.Remaining = std::max(0.0f, float(slot.Duration - (Link.Now() - timer->second.Start)));
    }
    return slot;
}

std::vector<ZelkJiLianSlot> ZelkJiLian::Slots() const
{
    std::vector<ZelkJiLianSlot> slots;
    for (int32_t x = 0; x < PanelWidth; x++)
        slots.push_back(Slot(x));
    return slots;
}

std::optional<int32_t> ZelkJiLian::FreeSlot(int32_t shown) const
{
    for (int32_t x = 0; x < std::min({shown, PanelWidth, PetNums ? HatchSlots() : PanelWidth}); x++)
        if (!Items.At(Panel, x, 0))
            return x;
    return std::nullopt;
}

bool ZelkJiLian::RollSent(uint32_t erid) const
{
    const auto mark = _rolls.find(erid);
    return mark != _rolls.end() && !mark->second.Refused && Link.Now() - mark->second.SentAt < RollTimeout;
}

bool ZelkJiLian::MayRollAgain(uint32_t erid, double now) const
{
    const auto mark = _rolls.find(erid);
    return mark == _rolls.end()
           || now - mark->second.SentAt >= RollTimeout * float(1 << std::min(mark->second.Tries - 1, MostDoublings));
}

Refusal ZelkJiLian::Open()
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (WakeFlag() == false)
        return "uyandırma ocağı açılmadı (özel bayrak 11 yok)";
    Items.RequestPanel(Panel);
    StartUnstarted();
    _suckOnPanel = true;
    return {};
}

void ZelkJiLian::StartUnstarted()
{
    for (const ItemPtr& item : InHatch())
        if (!IsAwakened(item) && !_timers.contains(item->Erid))
            BeginSuck(item->X).Drop();    // it lies there
}

Refusal ZelkJiLian::Place(const ItemPtr& item, int32_t slot, int32_t shown)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (!IsCimelia(item))
        return item ? "ruh kabı değil (hire bloğu yok)" : "eşya yok";
    if (IsAwakened(item))
        return "zaten uyandırılmış";
    if (item->Panel == Panel)
        return "zaten yuvada";
    if (WakeFlag() == false)
        return "özel bayrak 11 yok (görev 20252)";
    if (!CanControl(item))
        return Format("seviye {0} bu biçimi kullanamaz", Level());
    if (slot < 0 && (slot = FreeSlot(shown).value_or(-1)) < 0)
        return "boş uyandırma yuvası yok";
    if (slot >= PanelWidth || (PetNums && slot >= HatchSlots()))
        return Format("yuva {0} kilitli (açık {1})", slot, HatchSlots());
    if (Items.At(Panel, slot, 0))
        return Format("yuva {0} dolu", slot);

    _inPlace = true;
    Refusal refusal = Items.Move(item, Panel, slot, 0);
    _inPlace = false;
    if (refusal)
        return refusal;
    _placing.insert(item->Erid);
    Ev(Format("yuvaya koy #{0} {1} → (46,{2})", item->Erid, item->ExcelId, slot));
    BeginSuck(slot).Drop();    // it lies there now
    if (_suckOnPanel)          // the answer to Open is on its way, and will show this slot empty
        Items.RequestPanel(Panel);
    return {};
}

Refusal ZelkJiLian::BeginSuck(int32_t slot)
{
    if (!Link.InWorld)
        return "oyunda değil";
    const ItemPtr item = Items.At(Panel, slot, 0);
    if (!item)
        return Format("yuva {0} boş", slot);

    Link.Raw(FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, JiLianOp::BeginSuck, None, 0, Pack(slot),
             Format("uyandırma başlat (46,{0})", slot));
    _timers[item->Erid] = {Link.Now(), HatchSeconds(item->ExcelId), slot};
    _rolls.erase(item->Erid);
    const float minutes = HatchMinutes(item->ExcelId);
    Ev(Format("BEGIN_SUCK (46,{0}) #{1} {2}: süre {3}", slot, item->Erid, item->ExcelId,
              minutes > 0 ? Format("{0:0.##} dk", minutes) : "bilinmiyor (cfg yok)"));
    SlotsChanged.Raise();
    return {};
}

Refusal ZelkJiLian::Roll(const ItemPtr& item, bool force)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (!item || item->Panel != Panel)
        return "eşya uyandırma yuvasında değil";
    if (IsAwakened(item))
        return "zaten uyandırılmış";
    if (WakeFlag() == false)
        return "özel bayrak 11 yok";
    if (const float left = Slot(item->X).Remaining; !force && (left < 0 || left > GraceSeconds))
        return left < 0 ? "süre başlatılmadı (BeginSuck)" : Format("süre dolmadı ({0:0} sn)", left);

    Link.Raw(FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, JiLianOp::RandEffect, 0, None, Pack(item->Erid),
             Format("uyandırma rulo #{0}", item->Erid));
    RollMark& mark = _rolls[item->Erid];
    mark = {Link.Now(), mark.Tries + 1, false};
    Ev(Format("RAND_EFFECT #{0} {1}{2}", item->Erid, item->ExcelId, force ? " (zorla)" : ""));
    return {};
}

Refusal ZelkJiLian::TakeOut(const ItemPtr& item)
{
    if (!item || item->Panel != Panel)
        return "eşya yuvada değil";
    _placing.erase(item->Erid);    // or the player's own move would pass for the server's refusal
    if (Refusal no = Items::ZelkWorkPanel::MoveToBags(Items, item))
        return no;
    Forget(item->Erid);
    return {};
}

void ZelkJiLian::Drop(uint32_t erid)
{
    _timers.erase(erid);
    _rolls.erase(erid);
}

void ZelkJiLian::Forget(uint32_t erid)
{
    Drop(erid);
    SlotsChanged.Raise();
}

void ZelkJiLian::Tick(double now)
{
    const float passed = _lastTick < 0 ? 0 : std::max(0.0f, float(now - _lastTick));
    _lastTick = now;
    if (_timers.empty())
        return;
    if (Dead && Dead()) {
        for (auto& [erid, timer] : _timers)
            timer.Start += passed;
        return;
    }
    if (!AutoRoll || !Link.InWorld)
        return;

    std::vector<uint32_t> due;
    for (const auto& [erid, timer] : _timers)
        if (timer.Duration >= 0 && now - timer.Start >= timer.Duration && MayRollAgain(erid, now))
            due.push_back(erid);
    for (const uint32_t erid : due) {
        if (const ItemPtr item = Items.Find(erid); item && item->Panel == Panel && !IsAwakened(item))
            Roll(item).Drop();    // tried again by and by
        else
            Drop(erid);
    }
}

void ZelkJiLian::OnPanel(int32_t panel)
{
    if (panel == Panel) {
        for (const ItemPtr& item : InHatch())
            _placing.erase(item->Erid);
        if (!_inPlace && std::exchange(_suckOnPanel, false))
            StartUnstarted();
        return SlotsChanged.Raise();
    }
    for (const uint32_t erid : std::set(_placing)) {
        const ItemPtr item = Items.Find(erid);
        if (!item || item->Panel == Panel)
            continue;
        _placing.erase(erid);
        const auto timer = _timers.extract(erid);
        Ev(Format("yuvaya koyma reddedildi #{0} (eşya {1}'e döndü)", erid, item->Panel), true);
        PlaceRejected.Raise(item, timer ? timer.mapped().Slot : -1);
        SlotsChanged.Raise();
    }
}

void ZelkJiLian::OnEvent(const Net::NetEvent& e)
{
    const auto* raw = e.As<Net::RawGameEvent>();
    if (!raw)
        return;
    switch (const Message& m = raw->Msg; m.Cmd) {
    case FMI_STOC_CALL_HOUSECARL_NUM: return OnPetNums(m);
    case FMI_STOC_PLAYER_SPECIAL_FLAG: return OnFlags(m);
    case FMI_STOC_HOUSECARL_BASE_OPERATOR_RETURN: return OnReturn(m);
    case FMI_STOC_SOULPEARL_BASE_OPERATOR_RETURN:
        if (m.Para1 == SoulPearlStartRouse && m.Para3 == SoulPearlDeadPlayer) {
            const std::string text = Game::ZelkTexts::Get(DeadRouseText);
            Ev(Format("13206 ölüyken uyandırma → uyarı yazısı {0}", DeadRouseText));
            Tell(UI::ZelkNotice::Kind::Warning, "jilian", text, UI::ZelkNotice::Key(DeadRouseText, "I.RUH_INCISI.SONUC"));
            RollText.Raise(text);
        }
        return;
    default: return OnRefiningMessage(m);
    }
}

void ZelkJiLian::OnPetNums(const Message& m)
{
    const auto take = [this](std::string_view bytes) {
        std::copy_n(bytes.begin(), PetNumType::Count, PetNums.emplace().begin());
    };
    if (m.Para1 == None && m.Data.size() >= PetNumType::Count) {
        take(m.Data);
    } else if (m.Para1 < PetNumType::Count) {
        if (!PetNums)
            take(PetNumType::Defaults());
        (*PetNums)[m.Para1] = uint8_t(m.Para2);
    } else
        return;

    std::string list;
    for (const int32_t number : *PetNums)
        list += Format("{0}{1}", list.empty() ? "" : ",", number);
    Ev(Format("13818 muhafız sayıları [{0}] → uyandırma yuvası {1}", list, HatchSlots()));
    PetNumsChanged.Raise();
    SlotsChanged.Raise();
}

// Both forms of the message count here: the one with all of the player's flags, and the one that is meant for cimelia alone.
void ZelkJiLian::OnFlags(const Message& m)
{
    if (m.Data.size() < sizeof(uint64_t))
        return;
    SpecialFlags = Base::Load<uint64_t>(m.Data);
    Ev(Format("13860 özel bayraklar 0x{0:X} (11={1}, 13={2})", *SpecialFlags, int32_t(*WakeFlag()), int32_t(*ComposeFlag())));
    FlagsChanged.Raise();
}

void ZelkJiLian::OnReturn(const Message& m)
{
    const JiLianMessages::Reply reply = JiLianMessages::Read(m);
    Returns++;
    LastReturn = reply;
    Ev(Format("13790 {{{0},{1},{2}}} ERID {3}", reply.Op, reply.Success, reply.Error,
              reply.Erid ? std::to_string(*reply.Erid) : ""));
    try {
        Returned.Raise(reply.Op, reply.Success, reply.Error, reply.Erid);
    } catch (const std::exception& error) {
        Ev(Format("13790 Returned abonesi fırlattı: {0}", error.what()), true);
    }
    ShowReturnText(reply.Op, reply.Success, reply.Error);

    if (reply.Op == JiLianOp::RandEffect)
        OnRolled(reply);
    else if (reply.Ok() && (reply.Op == OpChangeStarLevel || reply.Op == OpNoStarLevelLimit))
        OnStar(reply);
    else if (reply.Ok() && (reply.Op == JiLianOp::Compose || reply.Op == JiLianOp::GetMatchingInfo))
        OnRefined(m);
}

void ZelkJiLian::OnRolled(const JiLianMessages::Reply& reply)
{
    const ItemPtr item = reply.Erid && reply.Erid != UINT32_MAX ? Items.Find(*reply.Erid) : nullptr;
    if (!reply.Ok()) {
        for (auto& [erid, mark] : _rolls)
            mark.Refused |= !item || item->Erid == erid;    // a refusal need not name its item
        return;
    }
    if (!item)
        return;
    Drop(item->Erid);
    AwakenCount++;
    std::string effects;
    for (const ZelkJiLianEffect& effect : EffectsOf(item))
        effects += Format("{0}{1}:{2}={3:0.###}", effects.empty() ? "" : " ", effect.Slot, effect.Id, effect.Value);
    Ev(Format("uyandı #{0} {1}: {2}", item->Erid, item->ExcelId, effects));
    Awakened.Raise(item);
    SlotsChanged.Raise();
}

void ZelkJiLian::OnLeftWorld()
{
    _timers.clear();
    _rolls.clear();
    _placing.clear();
    PetNums.reset();
    SpecialFlags.reset();
    _suckOnPanel = _inPlace = false;
}

}
