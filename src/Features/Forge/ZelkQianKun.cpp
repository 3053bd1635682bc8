/*
 * Runs a pet bag from activation through copying and hatching to its destruction, driven by server
 * messages and by clocks kept here. OnEvent routes the replies: OnInfo and OnReturn set the bag's
 * state, OnActivated marks the item, OnContents counts panel answers. Hatching gives sleeping pets
 * a clock; Tick ends those that are due, and the first to end sends the batch's roll. Closing goes
 * from BeginClose through the counted panel answers to SendDestroy, so requests and answers have
 * to stay in step.
 */
#include "Features/Forge/ZelkQianKun.h"

#include "Base/Format.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Items/ItemRanges.h"

#include <numeric>

namespace Zelk::JiLian {

using Base::Format;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using ArchiveExtensions::Pack;

// The key is the negated count, then the first position, so equal-sized groups don't mix. Members
// of a group share a key, and the stable sort keeps them in order. {7, 3, 7, 5, 3, 3} gives 1, 4,
// 5, 0, 2, 3.
std::vector<size_t> LargestGroupsFirst(const std::vector<int32_t>& types)
{
    std::vector<size_t> order(types.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](size_t i) {
        return std::pair(-std::ranges::count(types, types[i]), std::ranges::find(types, types[i]) - types.begin());
    });
    return order;
}

ZelkQianKun::ZelkQianKun(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link))
{
    ClearInfo();
    Items.PanelChanged.Subscribe<&ZelkQianKun::OnPanel>(this);
}

bool ZelkQianKun::IsPet(const ItemPtr& item) { return item && ZelkJiLian::IsCimeliaId(item->ExcelId); }

bool ZelkQianKun::Active(const Items::ZelkItem& item)
{
    return IsPetBagItem(item.ExcelId) && item.Raw && (item.Raw->FunItemActiveFlag & FunPetBag);
}

int32_t ZelkQianKun::HatchPosNumOf(int32_t type)
{
    constexpr int32_t positions[] = {0, 8, 8, 20, 30};
    // A negative type becomes a huge size_t, so one comparison guards both ends: 3 gives 20
    // places, -1 and 5 give none.
    return size_t(type) < std::size(positions) ? positions[type] : 0;
}

int32_t ZelkQianKun::ShapeOfType(int32_t type)
{
    return HatchPosNumOf(type) == 0 ? ShapeNone : type == TypeJunior ? ShapePrimary : ShapeAdvanced;
}

int32_t ZelkQianKun::ShapeOfItem(int32_t id)
{
    return GameData::Items::ItemRanges::JuniorPet.Has(id)     ? ShapePrimary
           : GameData::Items::ItemRanges::AdvancedPet.Has(id) ? ShapeAdvanced
                                                              : ShapeNone;
}

// The last three digits fall into five blocks of 200: an id ending in 450 gives 2.
int32_t ZelkQianKun::WuXingOf(int64_t id) { return ZelkJiLian::IsCimeliaId(id) ? int32_t(id % 1000 / 200) : 255; }

uint32_t ZelkQianKun::ActiveReturnTextId(int32_t first, int32_t second)
{
    constexpr uint32_t refusals[] = {91857, 25575, 25572, 25566, 25563}, otherRefusal = 25587;
    constexpr uint32_t activated = 91858, isActive = 25581, failed = 25564;
    // The second number matters just for a refusal: 0 with 2 gives 25572, and one beyond the table
    // gives otherRefusal.
    if (first == 0)
        return size_t(second) < std::size(refusals) ? refusals[second] : otherRefusal;
    return first == 1 ? activated : first == 2 ? isActive : failed;
}

std::string ZelkQianKun::InfoBytes(uint8_t state, uint8_t type, uint32_t copyId, const std::vector<Effect>& effects)
{
    // This is the layout OnInfo reads: 7 bytes of header, then five effects of 2 + 4 + 4 + 4
    // bytes, which makes InfoSize. Missing effects are padded with defaults and surplus ones
    // dropped.
    std::string bytes = Pack(uint8_t(0), state, type, copyId);
    for (size_t k = 0; k < CopyEffects; k++) {
        const Effect effect = k < effects.size() ? effects[k] : Effect();
        bytes += Pack(effect.Index, effect.Id, effect.PropType, effect.Value);
    }
    return bytes;
}

int32_t ZelkQianKun::Level() const { return ZelkJiLian::LevelOf(Items); }
bool ZelkQianKun::CanControl(const ItemPtr& item) const { return item && ZelkJiLian::CanControlAt(Level(), item->ExcelId); }
Base::Refusal ZelkQianKun::ToBag(const ItemPtr& item)
{
    return item ? Items::ZelkWorkPanel::MoveToBags(Items, item) : Base::Refusal::Told("eşya yok");
}

int32_t ZelkQianKun::FreeHatchSlot() const
{
    for (int32_t x = 0; x < HatchPosNum(); x++)
        if (!HatchItem(x))
            return x;
    return -1;
}

void ZelkQianKun::Touch()
{
    Version++;
    Changed.Raise();
}

bool ZelkQianKun::Counting(uint32_t erid, float& remaining, float& duration) const
{
    // Without a clock, remaining is 0 and the result false; a clock of unknown length still counts
    // as running. Start 100 and duration 60 leave 30 at a ClockNow of 130.
    const auto clock = _clocks.find(erid);
    duration = clock == _clocks.end() ? -1 : clock->second.Duration;
    remaining = clock == _clocks.end() ? 0
                : duration < 0         ? -1
                                       : std::max(0.0f, float(duration - (ClockNow() - clock->second.Start)));
    return remaining != 0;
}

bool ZelkQianKun::BeginHatch(const ItemPtr& item)
{
    if (!item)
        return false;
    if (!ZelkJiLian::HireOf(item) || ZelkJiLian::IsAwakened(item)) {
        _clocks.erase(item->Erid);
        return false;
    }
    // Start leaves out the time spent dead, so a comparison with it has to subtract _paused as
    // well. A pet that is already counting starts over with its full time.
    _clocks[item->Erid] = {ClockNow(), ZelkJiLian::HatchSeconds(item->ExcelId)};
    _ended.erase(item->Erid);
    return true;
}

int32_t ZelkQianKun::BeginHatchAll()
{
    int32_t started = 0;
    for (int32_t x = 0; x < HatchPosNum(); x++)
        started += BeginHatch(HatchItem(x));
    return started;
}

void ZelkQianKun::Tick(double now)
{
    // The first tick and a clock running backwards count as no time. _lastTick is updated before
    // the early returns, so a later death doesn't book an old gap as paused.
    const float passed = _lastTick < 0 ? 0 : std::max(0.0f, float(now - _lastTick));
    _lastTick = now;
    // The pets may arrive later than the state that announced them, so this is tried on each tick
    // until a clock starts. The clocks begin at full length.
    if (_restore && State == StateHatchStart && Link.InWorld && BeginHatchAll() > 0) {
        _restore = RandSent = false;
        SlotsChanged.Raise();
    }
    if (_clocks.empty())
        return;
    // Dead time shifts all clocks together: one started at 100 for 60 seconds, with 25 seconds of
    // death since, is due at 185.
    if (IsDead()) {
        _paused += passed;
        return;
    }

    // EndClock erases from _clocks, which would invalidate the iterator of a loop over it, so the
    // due ones are gathered first.
    std::vector<uint32_t> due;
    for (const auto& [erid, clock] : _clocks)
        if (Link.InWorld && clock.Duration >= 0 && now - _paused - clock.Start >= clock.Duration)
            due.push_back(erid);
    for (const uint32_t erid : due)
        EndClock(erid);
}

void ZelkQianKun::EndClock(uint32_t erid)
{
    const ItemPtr item = Items.Find(erid);
    if (!item || item->Panel != HatchPanel)
        return;
    _clocks.erase(erid);
    if (!ZelkJiLian::IsAwakened(item)) {
        _ended.insert(erid);
        // The exchange sets the mark and tells whether it was set before, so later pets of the
        // batch are just noted as ended.
        if (!std::exchange(RandSent, true)) {
            Link.Raw(FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, JiLianOp::RandEffect, 1, None, Pack(erid),
                     Format("乾坤袋 uyandırma rulo #{0}", erid));
            Ev(Format("4557 {{15, 1, −1}} #{0}", erid));
        }
    }
    SlotsChanged.Raise();
}

bool ZelkQianKun::SendOp(uint16_t op, std::string note)
{
    if (!Link.InWorld)
        return false;
    Link.Raw(FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, op, None, None, {}, note);
    Ev(Format("4557 {{{0}, −1, −1}} {1}", op, note));
    return true;
}

bool ZelkQianKun::SendHatchBegin()
{
    BeginHatchAll();
    // A new batch needs its own roll; with the mark left set, EndClock would send none.
    RandSent = false;
    SlotsChanged.Raise();
    return SendOp(OpSuperHatchBegin, "乾坤袋 uyandırmayı başlat");
}

bool ZelkQianKun::Activate(uint32_t erid)
{
    if (!Link.InWorld)
        return false;
    Link.Raw(FMI_CTOS_ER_ACTIVE_PET_BAG, FeatureWire::High(erid), FeatureWire::Low(erid), None, {},
             Format("乾坤袋 etkinleştir #{0}", erid));
    Ev(Format("4718 乾坤袋 #{0}", erid));
    return true;
}

void ZelkQianKun::RequestPanels()
{
    if (!Link.InWorld)
        return;
    for (const int32_t panel : {HatchPanel, CopyPanel}) {
        _panels[size_t(panel - HatchPanel)].Asked++;
        Items.RequestPanel(panel);
    }
}

int32_t ZelkQianKun::PanelBacklog(int32_t panel) const
{
    if (panel != HatchPanel && panel != CopyPanel)
        return 0;
    const Asking& asking = _panels[size_t(panel - HatchPanel)];
    return asking.Asked - asking.Got;
}

bool ZelkQianKun::BeginClose()
{
    if (!Spent() || !Link.InWorld)
        return false;
    _closePending = true;
    RequestPanels();
    for (Asking& asking : _panels) {
        // Answers to older requests mustn't decide the close. With Asked 2 and Got 1 beforehand,
        // Target becomes 3: the next answer brings Got to 2 and is passed over, the one after it
        // counts.
        asking.Target = asking.Asked;
        asking.Empty.reset();
    }
    return true;
}

void ZelkQianKun::OnContents(const Message& m)
{
    enum : uint16_t { Clear = 1, WithKeyMap = 2 };
    // A count of 0 with 24 bytes passes for empty if the key map flag is set; without the flag a
    // single byte is too much.
    constexpr size_t keyMapSize = 24;
    if ((m.Para1 != HatchPanel && m.Para1 != CopyPanel) || m.Para3 == None || !(m.Para3 & Clear))
        return;
    Asking& asking = _panels[size_t(m.Para1 - HatchPanel)];
    // A refresh that comes with nothing outstanding leaves Got at Asked, so the backlog stays at
    // zero.
    asking.Got = std::min(asking.Got + 1, asking.Asked);
    if (!_closePending)
        return;
    // The bag was paid for: an answer that counts nothing and yet carries something doesn't pass for an empty one.
    if (asking.Got >= asking.Target)
        asking.Empty = (m.Para2 == 0 || m.Para2 == None) && m.Data.size() <= (m.Para3 & WithKeyMap ? keyMapSize : 0);
    if (!_panels[0].Empty || !_panels[1].Empty)
        return;
    // Cleared before sending, so one close gives at most one destroy request. The state is checked
    // again because it may have changed during the wait.
    _closePending = false;
    if (Spent() && *_panels[0].Empty && *_panels[1].Empty)
        SendDestroy();
    else
        Ev("kapanış: sunucuda panel 55 / 56 dolu — 4557 {41} gitmez");
}

void ZelkQianKun::OnPanel(int32_t panel)
{
    if (panel == HatchPanel) {
        const auto gone = [this](uint32_t erid) {
            const ItemPtr item = Items.Find(erid);
            return !item || item->Panel != HatchPanel;
        };
        // An item taken out loses its clock and its ended mark, and needs a new BeginHatch when it
        // is put back.
        std::erase_if(_clocks, [&](const auto& clock) { return gone(clock.first); });
        std::erase_if(_ended, gone);
    }
    if (panel == HatchPanel || panel == CopyPanel)
        SlotsChanged.Raise();
}

void ZelkQianKun::OnEvent(const Net::NetEvent& e)
{
    // Id 0 is ruled out because it would match a SelfCrid that is still 0.
    if (const auto* death = e.As<Net::DeathEvent>(); death && death->Crid != 0 && death->Crid == Link.SelfCrid)
        _ownDeath = !death->Relive;
    else if (const auto* activated = Is(e, FMI_STOC_ACTIVE_PET_BAG_ITEM))
        OnActivated(*activated);
    else if (const auto* contents = Is(e, FMI_STOC_UPDATEUIITEM))
        OnContents(*contents);
    else if (const auto* reply = Is(e, FMI_STOC_HOUSECARL_BASE_OPERATOR_RETURN); reply && !JiLianMessages::Read(*reply).Ok())
        OnReturn(*reply);    // a plain success only acknowledges
}

void ZelkQianKun::OnActivated(const Message& m)
{
    const bool done = m.Para1 == 1;
    // Para2 and Para3 are halves of the item id on success, but Para2 is the reason on a refusal,
    // so they are joined just when done. Setting the flag here makes IsActiveBag true at once.
    if (const ItemPtr bag = done ? Items.Find(FeatureWire::Join(m.Para2, m.Para3)) : nullptr; bag && bag->Raw)
        bag->Raw->FunItemActiveFlag |= FunPetBag;
    const uint32_t text = ActiveReturnTextId(m.Para1, m.Para2);
    Ev(Format("13888 {{{0}, {1}, {2}}} → {3}", m.Para1, m.Para2, m.Para3, text), !done);
    Tell(UI::ZelkNotice::Kind::Floating, "qiankun", text, "F2-D4.13888");
}

void ZelkQianKun::OnReturn(const Message& m)
{
    switch (m.Para1) {
    case OpPetCopyInfo: return OnInfo(m.Data);
    case OpInitPetCopy:
        // A bag still in use isn't overwritten: a new one is taken when none is open or the last
        // has finished hatching.
        if (State != StateNoOpen && State != StateHatchEnd)
            return Ev(Format("13790 {{40}} durum {0}: yok sayıldı", State), true);
        BagType = uint8_t(m.Para3);
        State = StateOpen;
        _restore = _closePending = false;
        Ev(Format("13790 {{40}} tür {0} → OPEN", BagType));
        Touch();
        return OpenRequested.Raise();
    case OpDestroyPetBag:
        // The reset precedes the events, so their listeners find no bag.
        ClearInfo();
        Ev("13790 {41} 乾坤袋 tüketildi");
        Touch();
        return Destroyed.Raise();
    case OpChangeState:
        State = uint8_t(m.Para3);
        // Another state cancels a waiting restore; starting one is left to OnInfo.
        _restore &= State == StateHatchStart;
        Ev(Format("13790 {{42}} durum {0}", State));
        return Touch();
    }
}

void ZelkQianKun::OnInfo(std::string_view data)
{
    if (data.empty())
        return;
    // A short message is refused before any field changes; the tail of a longer one goes unread.
    if (data.size() < InfoSize)
        return Ev(Format("13790 {{39}} veri {0} B < {1}", data.size(), InfoSize), true);

    ArchiveReader reader(data.substr(1));
    ArchiveFields fields(reader);
    fields(State, BagType, CopyExcelId);
    for (size_t k = 0; k < CopyEffects; k++)
        fields(EffectIndex[k], EffectId[k], PropType[k], EffectValue[k]);
    Infos++;
    BuildRows();
    Ev(Format("13790 {{39}} durum {0}, tür {1}, kopya {2}", State, BagType,
              CopyExcelId == NoCopy ? "yok" : std::to_string(CopyExcelId)));
    _restore = State == StateHatchStart;
    if (_restore)
        RequestPanels();
    Touch();
}

void ZelkQianKun::BuildRows()
{
    std::vector<int32_t> types;
    // Stopping at the first gap keeps places in this list equal to places in the effect arrays.
    // Types {2, 5, 5, -1, -1} show effects 1, 2, 0 and two empty rows.
    for (size_t k = 0; k < CopyEffects && EffectId[k] != -1 && PropType[k] != -1; k++)
        types.push_back(PropType[k]);
    CopyRows.fill({-1, 0});
    std::ranges::transform(LargestGroupsFirst(types), CopyRows.begin(),
                           [this](size_t k) { return Row(EffectId[k], EffectValue[k]); });
}

void ZelkQianKun::ClearInfo()
{
    State = StateNoOpen;
    BagType = TypeInvalid;
    CopyExcelId = NoCopy;
    EffectIndex.fill(0);
    EffectId.fill(-1);
    PropType.fill(-1);
    EffectValue.fill(0);
    BuildRows();
    RandSent = _restore = _closePending = false;
}

void ZelkQianKun::OnLeftWorld()
{
    _clocks.clear();
    _ended.clear();
    _ownDeath = false;
    // Clock starts were measured against _paused, so it may return to 0 only together with the
    // clocks.
    _paused = 0;
    _panels = {};
    ClearInfo();
    Items.ClearPanel(HatchPanel);
    Items.ClearPanel(CopyPanel);
    Touch();
}

}
