/*
 * Keeps the test player alive: potions for health and mana, and the way back after death. Heal and
 * ManaIfLow can be called often, since each returns at once unless the value is low and its pause
 * is over. Revive gets the player killed first if he is alive, goes through the relive panel and
 * ends in Recover, which calls Heal until he has enough health or time runs out.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Unscaled;
using Items::ZelkInventory;
using Skills::ZelkSkillBar;

namespace {

constexpr size_t Potions = 1;    // their place on the bar
constexpr std::array<int32_t, 3> HealthPotions = {412000, 412001, 411000};

}

/// By its key, as a player would.
Routine ZelkQuestPathTest::Heal()
{
    constexpr double pause = 3;
    const auto& combat = *client->combat;
    const auto inventory = ZelkInventory::Instance;
    const auto bar = ZelkSkillBar::Instance;
    // At exactly half he doesn't drink yet: 500 of 1000 returns, 499 goes on.
    if (combat.Dead() || combat.Hp * 2 >= combat.MaxHp || Unscaled() - _lastPotion < pause)
        co_return;
    // Set before the potions are looked for, so an empty bag or a cooldown is also logged at most
    // every 3 seconds.
    _lastPotion = Unscaled();
    const float before = combat.Hp;
    const int32_t sent = inventory->UsesSent, confirmed = inventory->UsesConfirmed;
    const Items::ItemList potions = inventory->Search(Items::ZelkPanels::Bag, [&](const Items::ZelkItem& item) {
        return std::ranges::find(HealthPotions, item.ExcelId) != HealthPotions.end();
    });
    if (potions.empty())
        co_return Step(Format("can {0:0}/{1:0}, iksir yok", before, combat.MaxHp));
    if (const float wait = inventory->CooldownRemaining(potions.front()->ExcelId);
        wait > 0 || bar->CooldownFractionAt(Potions) > 0)
        co_return Step(Format("iksir beklemede ({0:0.0} sn), can {1:0}/{2:0}", wait, before, combat.MaxHp));
    // Unset is kept apart from empty: it means that the bar hasn't reported a press at all, and
    // the issue below says so.
    std::optional<std::string> answer;    // of the bar; empty: it has worked
    const auto heard = bar->Pressed.Subscribe([&](int32_t entry, bool worked, const std::string& why) {
        if (entry == int32_t(Potions))
            answer = worked ? "" : why;
    });
    co_await Key(ZelkSkillBar::Keys[Potions]);
    co_await Seconds(1.2);
    const std::string refusal = answer.value_or("");
    Step(Format("iksir (2 tuşu): can {0:0} → {1:0}/{2:0} (gönderilen {3}, kullanım onayı {4}{5})", before, combat.Hp,
                combat.MaxHp, inventory->UsesSent - sent, inventory->UsesConfirmed - confirmed,
                refusal.empty() ? "" : ", istemci reddi: " + refusal));
    if (inventory->UsesConfirmed > confirmed)
        co_return;
    // A use that was sent but not confirmed is one issue. If none was sent, it counts only when he
    // is alive, the bar didn't answer with a waiting time and the health hasn't risen: 400 before
    // and 400 now is reported, 450 now is not.
    if (inventory->UsesSent > sent)
        co_await Issue(
            "iksir", "sunucu",
            Format("2 tuşu: 4218 gönderildi, sunucu onaylamadı (13324 kullanım yok), can {0:0} → {1:0}", before, combat.Hp));
    else if (!combat.Dead() && !refusal.starts_with("bekleme") && combat.Hp <= before)
        co_await Issue(
            "iksir", "2",
            Format("2 tuşu (iksir) can iksirini kullanmadı ({0})", answer ? "kısayol: " + refusal : "kısayol basışı görülmedi"));
}

/// A game master's character doesn't rest.
Routine ZelkQuestPathTest::ManaIfLow()
{
    constexpr int32_t ManaPotions[] = {412103, 412102, 412101, 412100, 411100};    // the best first
    constexpr double pause = 3, betweenGifts = 30;
    const auto& combat = *client->combat;
    const auto inventory = ZelkInventory::Instance;
    // Only below a third: 100 of 300 gives 300 >= 300 and returns, 99 gives 297 and goes on.
    if (!GmMode() || combat.Dead() || combat.MaxMp <= 0 || combat.Mp * 3 >= combat.MaxMp || Unscaled() - _lastMana < pause)
        co_return;
    _lastMana = Unscaled();
    const auto kind = std::ranges::find_if(ManaPotions, [&](int32_t id) { return inventory->FirstInBag(id) != nullptr; });
    if (kind == std::end(ManaPotions)) {
        // At most one gift in 30 seconds. The potions aren't drunk here; a later call has to find
        // them in the bag.
        if (Unscaled() - _lastManaGm < betweenGifts)
            co_return;
        _lastManaGm = Unscaled();
        Chat(".item 412100 20");
        Boost("mp");
        Step(Format("hızlı mod: MP {0:0}/{1:0}, mana iksiri yok → .item 412100 ×20", combat.Mp, combat.MaxMp));
        co_return co_await Seconds(1);
    }
    const float before = combat.Mp;
    inventory->Use(inventory->FirstInBag(*kind)).Drop();    // the mana tells
    co_await Seconds(0.8);
    Step(Format("mana iksiri {0}: MP {1:0} → {2:0}/{3:0}", *kind, before, combat.Mp, combat.MaxMp));
}

/// Dies first, if need be: everybody does once. Then by the button of the panel, when it opens.
Routine ZelkQuestPathTest::Revive()
{
    constexpr uint16_t atItsPlace = 1;
    const auto combat = client->combat;
    const auto hud = client->ui->Combat;
    const auto inventory = ZelkInventory::Instance;
    // A player who is still alive gets a potion before he dies, as the check of the potion key
    // below needs one on the bar.
    if (!combat->Dead()) {
        co_await EnsureItem(HealthPotions.front());    // for the dead to try
        Chat(".die");
    }
    co_await WaitFor([&] { return combat->Dead() && hud->ReliveOpen(); }, 5, "diriliş penceresi");
    Step("öldüren(ler): " + Attackers());
    Step(Format("öldü → diriliş penceresi (açık {0}, kilit {1:0.0} sn, ölüm {2}, '{3}')", hud->ReliveOpen(),
                hud->ReliveLockLeft(), _deaths, hud->ReliveStatus()));
    // Done once per test object; without a potion on the bar it is left for a later death.
    if (!_deadPotionChecked && ZelkSkillBar::Instance->ItemAt(Potions)) {
        _deadPotionChecked = true;
        const int32_t used = inventory->UsesSent;
        co_await Key(ZelkSkillBar::Keys[Potions]);
        co_await Seconds(0.6);
        Check(inventory->UsesSent == used,
              Format("ölüyken iksir tuşu 4218 göndermiyor (gönderilen {0})", inventory->UsesSent - used));
    }

    const auto isUsable = [&] { return hud->ReliveSpotButton() && hud->ReliveSpotButton()->Interactable(); };
    const auto isReady = [&] { return hud->ReliveUnlocked() && isUsable(); };
    co_await WaitFor(isReady, 15, "diriliş düğmeleri açıldı", Soft);
    // The issue is noted first, then he waits up to 20 seconds more, so a slow lock doesn't have
    // to stop the revival.
    if (!isReady()) {
        co_await Issue("dirilis_kilidi", "15",
                       Format("diriliş kilidi 15 sn'de açılmadı: kalan {0:0.0} sn, düğme {1}, '{2}', ölü {3}",
                              hud->ReliveLockLeft(), isUsable(), hud->ReliveStatus(), combat->Dead()));
        co_await WaitFor(isReady, 20, "diriliş kilidi (ek bekleme)", Soft);
    }
    // Read before the click. If the number has grown, a request is under way and the direct one
    // below must not follow it.
    const int32_t asked = combat->ReliveRequests;
    co_await Click(hud->ReliveSpotButton(), "Diriliş noktasında diril");
    co_await Seconds(0.4);
    // A question may open after the click; it has to be confirmed before the request count is
    // judged.
    if (const auto question = UI::ZelkW5Modal::Current)
        co_await Hands::Click(question->ok);
    co_await Seconds(0.3);
    if (combat->Dead() && combat->ReliveRequests == asked) {
        co_await Issue("dirilis_dugmesi", "tik",
                       Format("diriliş düğmesine tıklandı ama 4309 gitmedi (düğme {0}, '{1}') → doğrudan istek", isUsable(),
                              hud->ReliveStatus()));
        combat->RequestRelive(atItsPlace);
    }
    co_await WaitFor([&] { return !combat->Dead() && InWorld(); }, 30, "diriliş");
    if (!combat->Dead())
        co_await Recover();
}

/// Before he goes on.
Routine ZelkQuestPathTest::Recover()
{
    constexpr double longest = 40;
    constexpr float enough = 0.7f;
    const auto& combat = *client->combat;
    co_await Seconds(2);
    // Heal drinks only below half, so between 50 and 70 percent this just waits for the health to
    // rise or the 40 seconds to pass.
    for (const double end = Unscaled() + longest; combat.Hp < combat.MaxHp * enough && Unscaled() < end; co_await Seconds(1))
        co_await Heal();
}

}
