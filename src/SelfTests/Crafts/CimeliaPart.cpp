/*
 * Takes two vessels, 490001 and 490002, through the furnace against a live server: each is placed
 * and woken, both are offered to each other as material, then they are taken out and deleted. Play
 * keeps the order; Place notes each vessel's Erid in `_erids`, and the later steps find the item
 * again by that Erid, whichever panel it has moved to. The quick vessel waits out its own timer,
 * while a command winds the slow one's forward. Flags 11 and 13 are read before the test turns
 * them on, and at the end those that were off are turned off again.
 */
#include "Features/Forge/ZelkJiLian.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using JiLian::ZelkJiLian;
using JiLian::ZelkJiLianEffect;

namespace {

constexpr int32_t Quick = 490001, Slow = 490002;    // half a minute, and twenty
// Bits 16 to 20. CheckAwake compares for equality, so one bit too many in SubEffectFlag fails it
// just as a missing one does.
constexpr uint32_t AllEffects = 0x1F0000;
constexpr int32_t LeastLevel = 30;    // that may handle vessels of this rank

// One "slot:id=value" for each effect, parted by spaces, for the log alone; a value of 2.5 is
// written as 2.5, without trailing zeros.
std::string JiLianTestEffects(const ItemPtr& item)
{
    std::vector<std::string> texts;
    for (const ZelkJiLianEffect& effect : ZelkJiLian::EffectsOf(item))
        texts.push_back(Format("{0}:{1}={2:0.###}", effect.Slot, effect.Id, effect.Value));
    return Base::Join(texts, " ");
}

/// Soul vessels wake in the furnace: one by its own timer, another after the server has been told that its time is over.
class JiLianTest final : public CraftPart {
    Routine Play() override;
    Routine Place(int32_t kind);
    Routine CompareTime(int32_t slot);
    Routine WakeQuick();
    Routine WakeSlow();
    bool CheckAwake(int32_t kind);
    Routine Refine();
    Routine TakeOut(int32_t kind);

    ZelkJiLian& J() const { return *SA->JiLian; }
    ItemPtr Vessel(int32_t kind) const;    // wherever it is
    // Kind to Erid, filled by Place. A kind that was never given has no entry, so the loop in Play
    // that takes the vessels out passes it over.
    std::map<int32_t, uint32_t> _erids;
};

const SocialPart::Entry<JiLianTest> jiLianTest("uyandirma");

Routine JiLianTest::Play()
{
    Check(ZelkJiLian::HatchMinutes(Quick) > 0 && ZelkJiLian::HatchMinutes(Slow) > 0,
          Format("cfg ({0}): 490001 {1:0.##} dk (Init_Pet_Hatch_Time), 490002 {2:0.##} dk (Housecarl_Cooldown_minute)",
                 ZelkJiLian::CfgSource(), ZelkJiLian::HatchMinutes(Quick), ZelkJiLian::HatchMinutes(Slow)));
    Check(J().HatchSlots() > 0, Format("girişte 13818 muhafız sayıları [{0}] → 唤醒 yuvası {1}",
                                       J().PetNums ? List(*J().PetNums, ",") : "", J().HatchSlots()));
    co_await EnsureLevel(LeastLevel);
    co_await EcoClearIfFull(nullptr);
    // Has to be read before the first flag command, or the end of the test could not tell which
    // flags were on already.
    const bool wakes = J().WakeFlag() == true, refines = J().ComposeFlag() == true;
    Mine().RequestPanel(ZelkJiLian::Panel);
    co_await Seconds(1.5);
    std::vector<std::string> slots;
    // Only slots that are filled or locked are listed; one that is missing from the log line is
    // free to use.
    for (const auto& slot : J().Slots())
        if (slot.Item || !slot.Unlocked)
            slots.push_back(slot.ToString());
    Step("panel 46: " + Base::Join(slots, "; "));
    co_await Gm(".jilian flag 11 1", "özel bayrak 11 = 1");
    co_await WaitFor([this] { return J().WakeFlag() == true; }, 4, "13860 bayrak 11");
    Check(J().WakeFlag() == true, Format("13860 özel bayraklar 0x{0:X}: 唤醒 açık", J().SpecialFlags.value_or(0)));

    co_await Place(Quick);
    if (!Vessel(Quick))
        co_return;
    co_await WakeQuick();
    // The slow vessel goes in after the quick one has woken, so its awakening can't be what raises
    // the AwakenCount that WakeQuick waits for.
    co_await Place(Slow);
    if (Vessel(Slow)) {
        co_await WakeSlow();
        co_await Refine();
    }
    // Out of the furnace before Wipe: that looks in the bag only, and would pass over a vessel
    // that still lies in its slot.
    for (const auto& [kind, erid] : _erids)
        co_await TakeOut(kind);
    co_await Wipe({Quick, Slow});
    if (!refines)
        co_await Gm(".jilian flag 13 0", "özel bayrak 13");
    if (!wakes)
        co_await Gm(".jilian flag 11 0", "özel bayrak 11");
    // Gm waits for the line of the answer, not for the new flags, so they get a moment to arrive
    // before they are compared.
    co_await Seconds(0.5);
    Check(J().WakeFlag() == wakes && J().ComposeFlag() == refines,
          Format("bayraklar eski hâline: 11={0} (önce {1}), 13={2} (önce {3})", J().WakeFlag() == true, wakes,
                 J().ComposeFlag() == true, refines));
    json.Set("hatchSlots", J().HatchSlots());
}

ItemPtr JiLianTest::Vessel(int32_t kind) const
{
    // By Erid and not by kind, so another vessel of the same kind in the bag isn't taken for this
    // one. Null before Place has noted the kind.
    const auto erid = _erids.find(kind);
    return erid == _erids.end() ? nullptr : Mine().Find(erid->second);
}

Routine JiLianTest::Place(int32_t kind)
{
    co_await Give(kind);
    const ItemPtr vessel = given;
    if (!vessel)
        co_return;
    _erids[kind] = vessel->Erid;
    const auto* const hire = ZelkJiLian::HireOf(vessel);
    Check(ZelkJiLian::IsCimelia(vessel) && !ZelkJiLian::IsAwakened(vessel),
          Format("{0} #{1}: hire bloğu var (puan {2}, şans {3:0}), açılmamış", kind, vessel->Erid, hire ? hire->Score : 0,
                 hire ? hire->LuckPoint : 0));
    // The vessel is still in the bag here, and only one in the furnace may be rolled, so the
    // client has to refuse by itself.
    Refuses("çantadaki eşyaya rulo", [&] { return J().Roll(vessel); });
    const auto slot = J().FreeSlot();
    if (!slot)
        co_return Fail("boş 唤醒 yuvası yok");
    int32_t rejected = 0;
    // The server says nothing when it accepts, so acceptance is shown by two things: no rejection
    // heard during the wait, and the same Erid in the slot. The subscription has to exist before
    // the request, or an early rejection would be missed.
    const Base::Subscription heard = J().PlaceRejected.Subscribe([&](const ItemPtr&, int32_t) { rejected++; });
    const bool isPlaced =
        Sends(Format("Place({0}, {1}) → 4212 + 4557/20", kind, *slot), [&] { return J().Place(vessel, *slot); });
    if (kind == Quick)
        json.Set("start", isPlaced);
    co_await Seconds(1.5);
    Check(rejected == 0 && J().Slot(*slot).Item && J().Slot(*slot).Item->Erid == _erids[kind],
          Format("(46,{0}) sessiz kabul (13327/13324 ret yok)", *slot));
    co_await CompareTime(*slot);
}

/// The server's answer lists the furnace: "(46,0) #5021 490001 28 sn".
Routine JiLianTest::CompareTime(int32_t slot)
{
    const auto here = J().Slot(slot);
    // Serves twice: Gm waits for a line with this text, and the number is read right behind it.
    // The space at the end belongs to it: after "(46,0) #5021 490001 " comes "28 sn", of which
    // atoi takes 28.
    const std::string mine =
        Format("(46,{0}) #{1} {2} ", slot, here.Item ? here.Item->Erid : 0, here.Item ? here.Item->ExcelId : 0);
    co_await Gm(".jilian", mine);
    const size_t at = reply.find(mine);
    const int32_t left = at == std::string::npos ? -1 : std::atoi(reply.c_str() + at + mine.size());
    const float shown = J().Slot(slot).Remaining;
    // A missing line leaves -1 and fails. The five seconds cover the way of the answer and the
    // rounding: 28 from the server against 26.4 here differ by 1.6 and pass.
    Check(left > 0 && shown > 0 && std::abs(shown - float(left)) <= 5,
          Format("süre: sunucu {0} sn, istemci {1:0} sn (cfg {2:0.##} dk)", left, shown,
                 here.Item ? ZelkJiLian::HatchMinutes(here.Item->ExcelId) : 0));
}

bool JiLianTest::CheckAwake(int32_t kind)
{
    const ItemPtr vessel = Vessel(kind);
    const int32_t effects = vessel ? int32_t(ZelkJiLian::EffectsOf(vessel).size()) : 0;
    // All signs have to agree: the awakened state of the item and of its slot, the number of
    // effects and their flags. The panel is tested before X is used as a slot number, for in
    // another panel X would mean something else.
    const bool isAwake = vessel && ZelkJiLian::IsAwakened(vessel) && vessel->Panel == ZelkJiLian::Panel
                         && J().Slot(vessel->X).Awakened && effects == ZelkJiLian::ExpectedEffectCount(kind)
                         && vessel->Raw->SubEffectFlag == AllEffects;
    if (kind == Quick)
        json.Set("effects", effects);
    Check(isAwake, Format("{0} uyandı: etki sayısı {1} (beklenen {2}), SubEffectFlag 0x{3:X}: {4}", kind, effects,
                          ZelkJiLian::ExpectedEffectCount(kind), vessel && vessel->Raw ? vessel->Raw->SubEffectFlag : 0,
                          JiLianTestEffects(vessel)));
    return isAwake;
}

/// The client asks for the roll by itself when its timer ends.
Routine JiLianTest::WakeQuick()
{
    // Taken before the first wait, so an awakening that comes early still counts.
    const int32_t before = J().AwakenCount;
    Step(Format("istemci süresi bekleniyor ({0:0} sn; AutoRoll → 4557/15)", ZelkJiLian::HatchSeconds(Quick)));
    // With a timer of 30 seconds: 15 asleep, a second comparison halfway, then up to 50 more for
    // the awakening.
    co_await Seconds(ZelkJiLian::HatchSeconds(Quick) / 2);
    co_await CompareTime(Vessel(Quick)->X);    // both have gone on
    co_await WaitFor([&] { return J().AwakenCount > before; }, ZelkJiLian::HatchSeconds(Quick) + 20,
                     "uyandırma (13790 {15,1,0})");
    const auto& answer = J().LastReturn;
    Mark("roll", answer && answer->Op == 15 && answer->Success == 1 && answer->Error == 0 && answer->Erid == _erids[Quick],
         answer ? Format("13790 {{{0},{1},{2}}} ERID {3}", answer->Op, answer->Success, answer->Error, answer->Erid.value_or(0))
                : "13790 yok");
    CheckAwake(Quick);
    // Even with `true`, the argument that WakeSlow uses to press an unripe vessel on the server,
    // the client must refuse one that is awake.
    Refuses("uyanmış eşyaya rulo", [this] { return J().Roll(Vessel(Quick), true); });
}

Routine JiLianTest::WakeSlow()
{
    Refuses("20 dk dolmadan", [this] { return J().Roll(Vessel(Slow)); });
    // The server refuses an early roll by silence, so the proof is that Returns has not moved
    // after two seconds and the vessel still sleeps.
    const int32_t returns = J().Returns, before = J().AwakenCount;
    Try(J().Roll(Vessel(Slow), true));
    co_await Seconds(2);
    Check(J().Returns == returns && !ZelkJiLian::IsAwakened(Vessel(Slow)), "4557/15 zorla (süre dolmadı) → sunucu sessiz ret");
    // 1200 seconds are the twenty minutes of this kind, so the whole timer is over whenever the
    // vessel was placed.
    co_await Gm(".jilian ff 1200", "唤醒:");
    J().Forget(_erids[Slow]);
    Try(J().Roll(Vessel(Slow), true));
    co_await WaitFor([&] { return J().AwakenCount > before; }, 5, "490002 uyandırma (ileri sarma sonrası)");
    json.Set("slow", CheckAwake(Slow));
}

/// No kind of vessel feeds another one here, and none is lost by trying.
Routine JiLianTest::Refine()
{
    co_await Gm(".jilian flag 13 1", "özel bayrak 13 = 1");
    co_await WaitFor([this] { return J().ComposeFlag() == true; }, 4, "13860 bayrak 13");
    const int32_t before = J().Returns;
    Refuses("aynı eşyayla 祭炼", [this] { return J().Compose(Vessel(Quick), Vessel(Quick)); });
    // Goes by the bare Erids, after the client has refused the pair above. No answer is expected,
    // so the count of Returns must stand still and both vessels must still be found.
    J().ComposeRaw(_erids[Quick], _erids[Slow]);
    co_await Seconds(2);
    Mark("composeSilent", J().Returns == before && Vessel(Quick) && Vessel(Slow), "祭炼: sunucu sessiz ret, iki eşya yerinde");
}

Routine JiLianTest::TakeOut(int32_t kind)
{
    Sends(Format("{0} yuvadan çıktı", kind), [&] { return J().TakeOut(Vessel(kind)); });
    co_await WaitFor([&] { return Vessel(kind) && Vessel(kind)->Panel == Items::ZelkPanels::Bag; }, 4,
                     Format("{0} çantada", kind));
    // Only for an awakened vessel: one that still sleeps could be accepted, and would then be back
    // in the furnace when Wipe searches the bag.
    if (ZelkJiLian::IsAwakened(Vessel(kind))) {
        std::string why;
        const bool placed = Taken(J().Place(Vessel(kind)), why);
        Check(!placed, Format("uyanmış #{0} yuvaya geri konamaz (yerel): {1}", _erids[kind], why));
    }
}

}

}
