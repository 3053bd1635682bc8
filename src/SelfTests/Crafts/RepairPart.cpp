/*
 * Follows one weapon through wear, a refused and an unanswered repair, a single repair and a
 * repair of everything worn, then identifies a second item. Event handlers only count and record,
 * while the routines note a counter before they send and wait until it rises. Prices are read
 * before each request and compared afterwards with the cost that the server reports and with the
 * purse. The steps share the weapon in the right hand and its wear, so their order matters, and
 * the player's old weapon and money are restored at the end.
 */
#include "Features/Forge/ZelkRepair.h"
#include "Features/Items/ZelkInventory.h"
#include "SelfTests/Crafts/CraftPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Ui::Markup;
using Items::ItemPtr;
using Repair::ZelkIdentifyResult;
using Repair::ZelkRepair;
using Repair::ZelkRepairKind;
using Repair::ZelkRepairResult;

namespace {

constexpr int32_t Weapon = 150001, Unknown = 320002;    // the second has effects that nobody has read yet
constexpr int32_t RightHand = 5, SmithShop = 514;
// Unscoped and based on int32_t, so that the names compare directly with the numbers from
// WearState() and WorstEquippedState().
enum : int32_t { Fine, Worn, Broken };    // states of wear

/// A weapon wears out, and the smith mends it for the price that the client shows; he reads the hidden effects of another thing.
class RepairTest final : public CraftPart {
    Routine Play() override;
    Routine Equip();
    Routine WearOut();
    Routine OutsideTheSmithy();
    Routine RepairOne();
    Routine RepairBody();
    Routine Identify();
    Routine Undress(uint32_t old);

    /// With so much left, as the server tells it.
    Routine SetWear(int32_t wear);
    // The count in before must be read before the request is sent; otherwise a quick answer would
    // already be included and the wait would miss it.
    Routine RepairAnswer(std::string what, int32_t before);
    Routine IdentifyAnswer(std::string what, int32_t before);

    ZelkRepair& R() const { return *SA->Repair; }
    // Looked up anew at each call and null when the hand is empty, so callers that dereference it
    // rely on the weapon being equipped.
    ItemPtr InHand() const { return Mine().At(Items::ZelkPanels::Equipment, RightHand, 0); }
    // Held as a member because the handlers capture this and are needed through all the routines,
    // not just the one that subscribes.
    std::vector<Base::Subscription> _heard;
    // Totals since the test began. Some checks expect exact values such as 1, so an additional
    // wear change between the steps can break them.
    int32_t _low = 0, _broken = 0, _restored = 0, _repairs = 0, _identified = 0;
    std::vector<std::pair<int32_t, int32_t>> _wear;    // the weapon's, before and then
    uint32_t _weapon = 0;
    int32_t _full = 0;    // its durability
};

const SocialPart::Entry<RepairTest> repairTest("tamir");

Routine RepairTest::Play()
{
    // Only the test weapon's changes are recorded, since WearOut() compares the whole list with a
    // single entry. The counters below take events of any item.
    _heard.push_back(R().DurabilityChanged.Subscribe([this](const ItemPtr& item, int32_t old, int32_t now) {
        if (item->Erid == _weapon)
            _wear.emplace_back(old, now);
    }));
    _heard.push_back(R().LowDurability.Subscribe([this](const ItemPtr&) { _low++; }));
    _heard.push_back(R().Broken.Subscribe([this](const ItemPtr&) { _broken++; }));
    _heard.push_back(R().Restored.Subscribe([this](const ItemPtr&) { _restored++; }));
    _heard.push_back(R().RepairDone.Subscribe([this](const ZelkRepairResult&) { _repairs++; }));
    _heard.push_back(R().IdentifyDone.Subscribe([this](const ZelkIdentifyResult&) { _identified++; }));

    co_await EcoClearIfFull(nullptr);
    co_await NeedMoney(200'000);
    // Zero stands for an empty hand, and Undress() and the final check both depend on that.
    const uint32_t old = InHand() ? InHand()->Erid : 0;
    std::vector<std::string> worn;
    for (const ItemPtr& item : Mine().InPanel(Items::ZelkPanels::Equipment))
        if (item->HasWear())
            worn.push_back(Format("{0}:{1}={2}", item->X, item->ExcelId, item->Wear));
    Step(Format("giriş: bağlı {0}, serbest {1}; sağ el {2}; kuşanılmış dayanıklılıklar: {3}", Mine().BoundMoney, Mine().FreeMoney,
                InHand() ? InHand()->ToString() : "boş", Base::Join(worn, " ")));
    co_await Give(Weapon);
    // Without the weapon there is nothing to wear out or mend, so the test ends here.
    if (!given)
        co_return;
    _weapon = given->Erid;
    _full = given->WearMax();
    Check(given->HasWear() && given->Wear == _full && !given->NeedsRepair(),
          Format("yeni {0}: dayanıklılık {1}/{2} ({3}), yıldız {4}, onarım gerekmez {5}", given->Name(), given->Wear, _full,
                 given->WearText(), given->Star, !given->NeedsRepair()));
    co_await Equip();
    // The steps inside dereference InHand() freely, so they run only when the weapon has really
    // arrived there. The clean-up below runs in either case.
    if (InHand() && InHand()->Erid == _weapon) {
        co_await WearOut();
        co_await OutsideTheSmithy();
        // The smithy is opened only now because OutsideTheSmithy() needs it closed. RepairOne()
        // waits for the window itself.
        Chat(Format(".shop {0} 0", SmithShop));
        co_await RepairOne();
        co_await RepairBody();
        co_await Identify();
        Try(R().CloseTrade());
        co_await WaitFor([this] { return !R().TradeOpen(); }, 4, "demirci kapandı");
    }
    // The weapon leaves the hand first, and only then are the test items wiped and the money
    // returned, so that the last check finds everything as it was.
    co_await Undress(old);
    co_await Wipe({Weapon, Unknown});
    co_await ReturnMoney();
    Check(HasMoneyBack() && (!old || (InHand() && InHand()->Erid == old)) && Left({Weapon, Unknown}).empty(),
          Format("geri alındı: para {0}/{1} (giriş {2}/{3}), sağ el {4}, test eşyaları çantada değil", Mine().BoundMoney,
                 Mine().FreeMoney, boundBefore, freeBefore, InHand() ? InHand()->Name() : "boş"));
    json.Set("wearEvents", int32_t(_wear.size())).Set("broken", _broken).Set("events", int32_t(R().Events.size()));
    json.Set("bound0", boundBefore).Set("free0", freeBefore);
}

Routine RepairTest::Equip()
{
    Sends("kuşan (4212 → (3,5))", [this] { return Mine().Move(given, Items::ZelkPanels::Equipment, RightHand, 0); });
    co_await WaitFor([this] { return InHand() && InHand()->Erid == _weapon; }, 6, "silah ekipmanda (EcoItems)");
}

// ---- wear

Routine RepairTest::SetWear(int32_t wear)
{
    Chat(Format(".wear 3 5 {0}", wear));
    co_await WaitFor([&] { return InHand() && InHand()->Wear == wear; }, 6, Format(".wear 3 5 {0} → 13326", wear));
}

static std::string RpColor(const ItemPtr& item)
{
    // Any state other than Worn or Broken gets the green of a sound item.
    return item->WearState() == Worn ? "#FFB030" : item->WearState() == Broken ? "#FF4040" : "#80FF80";
}

Routine RepairTest::WearOut()
{
    // The division comes first, so the result is a multiple of 100 plus 9. With a _full of 10000
    // it is 5009, and the text must read 51/100: both numbers are divided by 100 and rounded up,
    // as the +99 below does.
    const int32_t worn = _full / 200 * 100 + 9;    // half of it, and a point that has begun: it still counts
    co_await SetWear(worn);
    const ItemPtr weapon = InHand(), seen = inventory->Equipped(RightHand);
    // One recorded change is expected, from full to half. At half the weapon already needs repair,
    // but its state is still Fine.
    Check(_wear == std::vector{std::pair(_full, worn)} && weapon->NeedsRepair() && weapon->WearState() == Fine
              && weapon->WearText() == Format("{0}/{1}", (worn + 99) / 100, (_full + 99) / 100),
          Format("DurabilityChanged: {0} {1} → {2}, gösterim {3}, onarım gerekir {4}, durum {5}", weapon->Name(), _full, worn,
                 weapon->WearText(), weapon->NeedsRepair(), weapon->WearState()));
    // The inventory feature is asked separately, as it must have followed the same change.
    Check(seen && seen->Wear == worn, Format("ZelkInventory örneği de güncellendi (wear {0})", seen ? seen->Wear : -1));

    co_await SetWear(450);
    // A count of 1 also shows that the step to half raised no low-durability event.
    Check(_low == 1 && InHand()->WearState() == Worn,
          Format("wear 450: LowDurability olayı {0}, simge durumu {1}", _low, InHand()->WearState()));
    co_await SetWear(0);
    // Zero must raise one event and be visible both on the item and in the totals for what is
    // worn. A BrokenCount() of 1 assumes that nothing else the player wears is broken.
    Check(_broken == 1 && InHand()->IsBroken() && InHand()->WearState() == Broken && R().BrokenCount() == 1
              && R().WorstEquippedState() == Broken,
          Format("wear 0: Broken olayı, {0}, kuşanılmış hasarlı {1}, en kötü durum {2}", InHand()->WearText(), R().BrokenCount(),
                 R().WorstEquippedState()));
    Frame(4.5f, 12, 160);
    co_await ShotWith("tamir_dayaniklilik", Markup("<color=#FFE060>{0}</color>\n<color={1}>Dayanıklılık {2}</color>  ({3}/{4})\n"
                                                   "Onarım ücreti (tahmin): {5}")
                                                .With(InHand()->Name(), RpColor(InHand()), InHand()->WearText(), InHand()->Wear,
                                                      _full, ZelkRepair::Price(InHand())));
}

// ---- repairing

Routine RepairTest::RepairAnswer(std::string what, int32_t before)
{
    // The limit lies beyond ReplyTimeout, so a result that the module reports after a silent
    // server still falls within the wait. OutsideTheSmithy() depends on it.
    co_await WaitFor([&] { return _repairs > before; }, R().ReplyTimeout + 2, std::move(what));
}

Routine RepairTest::OutsideTheSmithy()
{
    std::string why;
    const bool asked = Taken(R().RepairOne(InHand()), why);
    Check(!asked && !why.empty(), Format("demirci kapalı → RepairOne yerelde reddedildi ({0})", why));
    const int32_t before = _repairs;
    // The module has just refused this request by itself, so the unchecked variant is used to see
    // how the server takes it.
    Sends("denetimsiz 4270 (ticaret dışında)", [this] { return R().RepairOneUnchecked(InHand()); });
    co_await RepairAnswer("ticaret dışı 4270 sonucu", before);
    // Silence is recognised by a result without a Code; nothing was charged and the weapon is
    // still at 0.
    Check(R().LastRepair && !R().LastRepair->Code && R().LastRepair->Cost() == 0 && InHand()->Wear == 0,
          "ticaret dışı: sunucu sessiz, " + (R().LastRepair ? R().LastRepair->ToString() : ""));
}

Routine RepairTest::RepairOne()
{
    co_await WaitFor([this] { return R().SmithOpen(); }, 6, ".shop 514 0 → 13121 npcTürü 0");
    Check(R().ShopGroup == SmithShop, Format("demirci penceresi: npcTürü {0}, grup {1}", R().NpcType, R().ShopGroup));
    // Both are read before the request, since the repair brings the price to 0 and lowers the
    // purse.
    const int64_t price = ZelkRepair::Price(InHand()), money = R().Money();
    const int32_t before = _repairs;
    Sends(Format("RepairOne {0} wear {1}, tahmin {2}", InHand()->Name(), InHand()->Wear, price),
          [this] { return R().RepairOne(InHand()); });
    co_await RepairAnswer("tek onarım → 13564", before);
    const auto& result = R().LastRepair;
    // The weapon must appear among the changed items exactly once, with its full durability as the
    // new value.
    const auto isNamed = [this](const ZelkRepairResult::Change& change) {
        return change.Item && change.Item->Erid == _weapon && change.New == _full;
    };
    Check(result && result->Ok() && InHand()->Wear == _full && _restored == 1
              && std::ranges::count_if(result->Changed, isNamed) == 1,
          Format("tek onarım: {0}; silah {1}/{2}, Restored olayı {3}", result ? result->ToString() : "", InHand()->Wear, _full,
                 _restored));
    // Three sources have to agree: the estimate shown, the cost from the server and the purse.
    // With a price of 300 and 1000 in the purse, the cost is 300 and 700 remain, after a single
    // money message.
    Check(price > 0 && result && result->Cost() == price && result->MoneyMessages == 1 && R().Money() == money - price,
          Format("para düşüşü: sunucu −{0} (13012 ×{1}) = gösterilen tahmin {2}; para {3} → {4}", result ? result->Cost() : 0,
                 result ? result->MoneyMessages : 0, price, money, R().Money()));
    json.Set("singleCost", price);
    co_await ShotWith("tamir_onarildi", Markup("<color=#FFE060>{0}</color>\n<color={1}>Onarıldı: {2}</color>  ({3}/{4})\n"
                                               "Ödenen: {5}  (para {6} → {7})")
                                            .With(InHand()->Name(), RpColor(InHand()), InHand()->WearText(), InHand()->Wear,
                                                  _full, price, money, R().Money()));

    Check(!InHand()->NeedsRepair() && ZelkRepair::Price(InHand()) == 0, "onarım sonrası NeedsRepair false, ücret 0");
    std::string why;
    // Refusing to mend a sound weapon is acceptable, and so is asking the server; if it is asked,
    // the answer must cost nothing.
    if (Taken(R().RepairOne(InHand()), why)) {
        // The first repair already raised the counter to before + 1, so waiting on that value
        // requires a second answer.
        co_await RepairAnswer("tekrar tek onarım → 13564", before + 1);
        Check(R().LastRepair->Ok() && R().LastRepair->Cost() == 0 && R().Money() == money - price,
              "onarılacak yok: " + R().LastRepair->ToString());
    }
}

Routine RepairTest::RepairBody()
{
    // The single repair left the weapon full, so it is worn again; otherwise there might be
    // nothing to mend and no price above 0 to compare.
    co_await SetWear(1000);
    const int64_t price = R().Estimate(ZelkRepairKind::Body), money = R().Money();
    std::vector<std::string> needing, changed;
    // Collected before the request because the list is expected to be empty afterwards. It serves
    // only the report.
    for (const ItemPtr& item : R().NeedingRepair(ZelkRepairKind::Body))
        needing.push_back(Format("{0}:{1}@{2}={3}", item->X, item->ExcelId, item->Wear, ZelkRepair::Price(item)));
    const int32_t before = _repairs;
    Sends(Format("RepairBody: tahmin {0} ({1})", price, Base::Join(needing, ", ")), [this] { return R().RepairBody(); });
    co_await RepairAnswer("üstündekiler → 13564", before);
    const auto& result = R().LastRepair;
    if (result)
        for (const ZelkRepairResult::Change& change : result->Changed)
            changed.push_back(Format("{0} {1}→{2}", change.Item->ExcelId, change.Old, change.New));
    Check(result && result->Ok() && InHand()->Wear == _full && R().NeedingRepair(ZelkRepairKind::Body).empty(),
          Format("üstündekiler: {0}; değişenler {1}", result ? result->ToString() : "", Base::Join(changed, ", ")));
    Check(price > 0 && result && result->Cost() == price && result->MoneyMessages == 1 && R().Money() == money - price,
          Format("toplu para düşüşü: sunucu −{0} (13012 ×{1}) = onarılanların istemci fiyatı {2}", result ? result->Cost() : 0,
                 result ? result->MoneyMessages : 0, price));
    json.Set("bodyCost", price);
}

// ---- identifying

Routine RepairTest::IdentifyAnswer(std::string what, int32_t before)
{
    co_await WaitFor([&] { return _identified > before; }, R().ReplyTimeout + 2, std::move(what));
}

Routine RepairTest::Identify()
{
    co_await Give(Unknown);
    // Keeps hold of this item by itself, since given also held the weapon earlier and changes with
    // what is handed out.
    const ItemPtr thing = given;
    if (!thing)
        co_return;
    Check(!thing->IsIdentified(),
          Format("{0} ({1}) kimliği tespit edilmemiş; üst ek etkiler {2}", thing->Name(), Unknown, thing->AdEffects().size()));
    const int64_t price = ZelkRepair::IdentifyPrice(thing), money = R().Money();
    int32_t before = _identified;
    Sends(Format("Identify: panel 19 + 4335 {{2}}, tahmin {0}", price), [&] { return R().Identify(thing); });
    co_await IdentifyAnswer("4335 → 13401", before);
    // A reference, not a copy: the check after the second request reads the newer answer through
    // it, and a copy would still show the first.
    const auto& result = R().LastIdentify;
    if (!result)
        co_return;
    constexpr int32_t lastShown = 20;    // of the slots; those behind it are hidden, and always at work
    int32_t sleeping = 0, hiddenAsleep = 0;
    std::vector<std::string> effects;
    for (const Items::ZelkItemEffect& effect : result->NewEffects) {
        // Each true condition adds 1. An inactive effect in slot 16 to 20 counts as sleeping, and
        // one in slot 21 or above as hiddenAsleep; lower slots count in neither.
        sleeping += effect.Slot >= 16 && effect.Slot <= lastShown && !effect.Active;
        hiddenAsleep += effect.Slot > lastShown && !effect.Active;
        effects.push_back(
            Format("[{0}] etki {1} = {2:0.##}{3}", effect.Slot, effect.EffectId, effect.Value, effect.Active ? "" : " (kapalı)"));
    }
    // Slots 16 to 20 are five, so the expected 5 means that all the shown ones start inactive,
    // while none of the hidden ones may.
    Check(result->Ok() && result->Item && result->Item->IsIdentified() && sleeping == 5 && hiddenAsleep == 0,
          Format("鉴定: {0}; yeni etkiler {1}", result->ToString(), Base::Join(effects, ", ")));
    Check(price > 0 && result->Cost() == price && R().Money() == money - price,
          Format("鉴定 ücreti: sunucu −{0} = tahmin {1} (sv² × 3)", result->Cost(), price));
    json.Set("identifyCost", price).Set("identifyEffects", int32_t(result->NewEffects.size()));
    co_await ShotWith("tamir_kimlik",
                      Markup("<color=#FFE060>{0}: kimlik tespiti</color>\n<color=#80C0FF>{1}</color>\nÖdenen: {2}")
                          .With(thing->Name(), Base::Join(effects, "\n"), result->Cost()));

    std::string why;
    // The item now lies in the checkup panel, so it is fetched from there. The module must refuse
    // an item that is already identified.
    const bool again = Taken(R().Identify(R().InCheckup()), why);
    Check(!again, Format("tekrar: yerelde reddedildi ({0})", why));
    // Read again, because the first answer has raised the counter and the old value would end the
    // next wait at once.
    before = _identified;
    Try(R().IdentifyUnchecked(R().InCheckup(), ZelkRepair::CheckupTypeEquip));
    co_await IdentifyAnswer("tekrar 4335 → 13401", before);
    // The server's own refusal is expected here: Code 4, no cost, and a purse still lower by just
    // the first price.
    Check(result->Code == 4 && result->Cost() == 0 && R().Money() == money - price, "tekrar 鉴定: " + result->ToString());
    Sends("panel 19 → çanta", [this] { return R().TakeOutOfCheckup(); });
    // Both conditions are needed: the panel must be empty and the item back in the bag before
    // Play() closes the trade and wipes the test items.
    co_await WaitFor([this] { return !R().InCheckup() && InBag(Unknown); }, 4, "eşya çantada");
}

Routine RepairTest::Undress(uint32_t old)
{
    // If the old weapon is found, it goes back into the hand. Otherwise, as when the hand was
    // empty at the start, the test weapon is moved to a free bag cell, and nothing is done if
    // there is no such cell or nothing in the hand.
    if (const ItemPtr before = Mine().Find(old)) {
        Sends(Format("eski silah {0} geri kuşanıldı", before->Name()),
              [&] { return Mine().Move(before, Items::ZelkPanels::Equipment, RightHand, 0); });
        co_await WaitFor([&] { return InHand() && InHand()->Erid == old; }, 5, "eski silah ekipmanda");
    } else if (const auto cell = Mine().FreeCell(Items::ZelkPanels::Bag); cell && InHand()) {
        Sends("test silahı → çanta", [&] { return Mine().Move(InHand(), cell->Panel, cell->X, cell->Y); });
        co_await WaitFor([this] { return !InHand(); }, 5, "test silahı çantada");
    }
}

}

}
