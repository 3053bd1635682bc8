/*
 * Compares what the HUD displays with the client state behind it, for a character who has entered
 * the world. Steps is a coroutine that awaits the stages one after another, so they share one
 * client, one skill bar and one mount, and each starts from what the last one left. The checks
 * read texts, sprites and bar values back from the HUD and hold them against the combat, skill, PK
 * and ride objects. Combat data and the main HUD have to be there first, so Steps waits for the
 * one and leaves early without the other. The phone stage runs only where the mobile HUD is
 * wanted.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkQuickKind;
using Skills::ZelkSkillBar;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;
using Skills::ZelkSkillStates;

/// The HUD shows what the server has told: the character, his place, shortcuts and states. He learns a war cry, mounts, and on a
/// phone walks by the stick.
class ZelkM1AutoTest final : public Scenario {
    Routine Steps() override;
    void CheckCharacter();
    void CheckPlace();
    void CheckSkin();
    Routine CheckShortcuts();
    Routine WarCry();
    Routine CastFrom(size_t shortcut, ZelkSkillSlot& skill);
    Routine SkillWindow();
    Routine PkModes();
    Routine Mount();
    Routine Wound();
    std::string ShownLevel() const;
    Routine PressMount();
    Routine Phone();

    UI::ZelkMainHud& Hud() const { return *client->ui->MainHud; }
};

namespace {

const Scenario::Entry<ZelkM1AutoTest> m1AutoTest({.Switch = "-zelkM1Test",
                                                  .Tag = "[ZELK-M1]",
                                                  .Report = "ui_m1_oyunda.json",
                                                  .Files = "ui_m1_",
                                                  .Width = 1920,
                                                  .Height = 1080,
                                                  .LogInNamesSlot = true});

}

Routine ZelkM1AutoTest::Steps()
{
    Step(Format("oyunda: '{0}' sahne {1} → {2} (harita yüklü: {3})", client->Self->displayName, client->SceneId, client->MapName,
                client->MapLoaded));
    const auto& combat = client->combat;
    // MaxHp must be above zero before the stages start: Wound halves it and CheckCharacter divides
    // by it.
    co_await WaitFor([&] { return combat->MaxHp > 0 && combat->ExpKnown; }, 30, "savaş verisi (HP/deneyim)");
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& text) { Step(text); });
    // Hud() dereferences MainHud without a test of its own, so this return guards each later stage
    // that calls it.
    if (!client->ui->MainHud)
        co_return Fail("orijinal HUD kurulmadı (Resources/ZelkUI vavozoları)");
    co_await Seconds(1.5);
    // Comes before CheckCharacter, so that the HP bar is compared at a partial value; at full
    // health a bar that never moves would pass as well.
    co_await Wound();
    CheckCharacter();
    CheckPlace();
    if (UI::ZelkW5HudPlayer::Instance)
        CheckSkin();
    co_await CheckShortcuts();
    co_await WarCry();
    co_await SkillWindow();
    co_await PkModes();
    co_await Mount();
    if (UI::ZelkMobileHud::Wanted())
        co_await Phone();
    co_await Shot("oyunda");
}

/// A full bar says little.
Routine ZelkM1AutoTest::Wound()
{
    const auto& combat = client->combat;
    // With a MaxHp of 1000 this asks for 500, and the wait accepts anything under 800. The wide
    // margin lets some healing happen between the command and the check.
    Chat(Format(".pk hp {0:0}", combat->MaxHp / 2));
    co_await WaitFor([&] { return combat->Hp < 0.8f * combat->MaxHp; }, 6, "yarım can");
    co_await Seconds(0.5);    // the HUD looks a few times a second
}

/// As the pictures of its digits say.
std::string ZelkM1AutoTest::ShownLevel() const
{
    // The level exists on the HUD only as pictures, so it is read back by comparing sprites. The
    // five places are visited in the order listed and each visible one adds its digit: sprites 4
    // and 7 in the first two places give "47". With no visible place the result is an empty
    // string, which equals no level.
    UI::ZelkUiWindow& player = *Hud().PlayerState;
    std::string level;
    for (const char* const place :
         {"NUI_PIC_LEVEL_T1", "NUI_PIC_LEVEL_T2", "NUI_PIC_LEVEL_T3", "NUI_PIC_LEVEL_M1", "NUI_PIC_LEVEL_M2"}) {
        const auto picture = player.Image(place);
        // A place can be missing, its node inactive or its picture disabled. Each of these must be
        // passed over, or a sprite left in a hidden place would add a digit that the player
        // doesn't see.
        if (!picture || !picture->MyNode().ActiveSelf() || !picture->Enabled())
            continue;
        for (int32_t digit = 0; digit < 10; digit++)
            if (picture->ShownSprite() == player.SpriteOf(Format("NUI_PIC_LEVEL_1_{0}", digit)))
                level += std::to_string(digit);
    }
    return level;
}

void ZelkM1AutoTest::CheckCharacter()
{
    const Game::ZelkCombat& combat = *client->combat;
    const UI::ZelkMainHud& hud = Hud();
    Check(hud.NameText() == client->Self->displayName,
          Format("ad: HUD '{0}' = oyuncu '{1}'", hud.NameText(), client->Self->displayName));
    const auto bar = hud.PlayerState->Bar("PB_HP");
    // The bar holds a fraction, not points: 500 of 1000 gives 0.5, and bar values between 0.49 and
    // 0.51 pass. A missing bar fails the check and is printed as -1.
    const float share = combat.Hp / combat.MaxHp;
    Check(bar && std::abs(bar->value - share) < 0.01f, Format("HP çubuğu: {0:0.00} = {1:0.00}", bar ? bar->value : -1, share));
    Check(ShownLevel() == std::to_string(combat.Level), Format("seviye: HUD {0} = sunucu {1}", ShownLevel(), combat.Level));
    // Both halves go through combat.Show, so the expected text gets the same number format that
    // the combat object gives, and the comparison can be exact.
    const std::string hp = combat.Show(combat.Hp) + "/" + combat.Show(combat.MaxHp);
    Check(hud.HpText() == hp, Format("HP metni: HUD '{0}' = sunucu '{1}'", hud.HpText(), hp));
    AddJson("name", hud.NameText());
    AddJson("level", combat.Level);
    AddJson("hp", hp);
    AddJson("exp", F(hud.ExpFraction, 4));
}

void ZelkM1AutoTest::CheckPlace()
{
    const UI::ZelkMainHud& hud = Hud();
    const std::string scene = hud.SceneName(client->SceneId, client->MapName);
    Check(hud.MapText() == scene, Format("bölge: HUD '{0}' = sahne adı '{1}'", hud.MapText(), scene));
    // The floor comes before the cast because a cast alone cuts towards zero: 12.9 becomes 12
    // either way, but -0.5 would become 0 instead of -1.
    const std::string place = Format("{0},{1}", int32_t(std::floor(Here().X)), int32_t(std::floor(Here().Y)));
    Check(hud.CoordText() == place, Format("koordinat: HUD '{0}' = konum '{1}'", hud.CoordText(), place));
    Check(hud.RadarView && hud.RadarView->HasMap(), "radar haritası: " + client->MapName);
    // Passes when the frame was never made as well as when it is there but inactive.
    Check(!client->ui->Combat->PlayerFrame || !client->ui->Combat->PlayerFrame->MyNode().Active(),
          "K3 geçici oyuncu çerçevesi gizli");
    AddJson("scene", client->SceneId);
    AddJson("sceneName", scene);
    AddJson("map", client->MapName);
    AddJson("coord", place);
}

/// The newer HUD says the same as the one behind it.
void ZelkM1AutoTest::CheckSkin()
{
    const auto player = UI::ZelkW5HudPlayer::Instance;
    const auto radar = UI::ZelkW5HudRadar::Instance;
    // Joins the four texts into one line, so a single comparison covers name, level, zone and
    // coordinates, and a failure prints both rows whole.
    const auto texts = [](const auto&... each) { return Base::Join(std::vector<std::string>{each...}, " · "); };
    const std::string shown = texts(player->NameText(), player->LevelText(), radar->ZoneText(), radar->CoordText());
    const std::string expected = texts(Hud().NameText(), Base::ToText(client->combat->Level), Hud().MapText(), Hud().CoordText());
    Check(shown == expected, Format("W5 HUD: '{0}' = '{1}'", shown, expected));
}

// ---- skills

Routine ZelkM1AutoTest::CheckShortcuts()
{
    // The instance itself may not exist yet, so it is tested before its flag. Later stages
    // dereference ZelkSkills::Instance and rely on this wait having come first.
    co_await WaitFor([] { return ZelkSkills::Instance && ZelkSkills::Instance->ListReceived; }, 10, "beceri listesi");
    co_await Frames(2);
    ZelkSkillBar& bar = *ZelkSkillBar::Instance;
    Check(!bar.bindLegacyBar, "ZelkSkillBar var, geçici çubuğa bağlama kapalı");
    int32_t same = 0, filled = 0;
    for (int32_t i = 0; i < bar.Count; i++) {
        // Two empty icons count as equal here. That is why the check below also asks for at least
        // one filled slot: an empty bar beside an empty HUD would otherwise pass. With four
        // shortcuts set in ten slots, a good result is 10 equal and 4 filled.
        same += Hud().QuickIcon(i) == bar.IconAt(i);
        filled += bar.IconAt(i) != nullptr;
    }
    Check(same == bar.Count && filled > 0, Format("kısayol simgeleri HUD = ZelkSkillBar ({0}/10 eşit, {1} dolu)", same, filled));
    // The count is taken before the touch, and the touch goes through the HUD's own button instead
    // of the bar. A rise of exactly one then proves that the two are connected. Whether the skill
    // could be used doesn't matter, so its result is only printed.
    const int32_t presses = bar.Presses;
    const auto slot = Hud().QuickBar->Get("ICON_0");
    const auto touch = slot ? slot->MyNode().FindChild("Dokun") : nullptr;
    if (!touch)
        co_return Fail("ICON_0/Dokun yok");
    touch->Find<Engine::Ui::Button>()->Press();
    Check(bar.Presses == presses + 1, "yuva 1'e dokunma → ZelkSkillBar.Press (sonuç: " + bar.LastResult + ")");
    co_await Seconds(0.3);
    const ZelkSkillStates& states = *ZelkSkillStates::Instance;
    const size_t icons = Judges::PicturesIn(Hud().Buffs->MyNode());
    // Zero pictures and zero states agree too, since he may have none at this point. CastFrom
    // repeats the comparison when there must be at least one.
    Check(icons == states.Self().size() && !states.showBadges,
          Format("durum şeridi: {0} simge = ZelkSkillStates.Self {1}", icons, states.Self().size()));
}

Routine ZelkM1AutoTest::WarCry()
{
    // Counted from zero, so this is the third shortcut, the one the message in CastFrom calls 3.
    constexpr size_t shortcut = 2;
    ZelkSkills& skills = *ZelkSkills::Instance;
    ZelkSkillSlot* cry = nullptr;
    // Takes the first listed slot that has a definition and whose name contains the word; the null
    // test on cry keeps later matches from replacing it.
    for (ZelkSkillSlot* slot : skills.ListedSlots())
        if (!cry && slot->Def && Base::Contains(Skills::ZelkSkillDb::Name(slot->SkillId, 0), "Narası"))
            cry = slot;
    Check(cry != nullptr, "Savaş Narası yuvası bulundu");
    if (!cry)
        co_return;
    // Learning is asked for only when he doesn't know the skill yet, because the && stops before
    // Learn is called. On a refusal the reason is reported and the stage ends, leaving the
    // shortcut untouched.
    if (std::string why; !cry->Learned() && !Taken(skills.Learn(cry->Index), why))
        co_return Fail("öğrenme reddedildi: " + why);
    co_await WaitFor([=] { return cry->Learned(); }, 10, "Savaş Narası öğrenildi");

    ZelkSkillBar& bar = *ZelkSkillBar::Instance;
    // A copy, not a reference, since CastFrom overwrites this very entry and the old content is
    // needed afterwards.
    const Skills::ZelkQuickSlot before = bar.Entries[shortcut];
    co_await CastFrom(shortcut, *cry);
    // Assign takes a single number whose meaning follows the kind: the skill slot for a skill, the
    // item id for anything else. Passing the wrong one would restore a different shortcut.
    bar.Assign(shortcut, before.kind, before.kind == ZelkQuickKind::Skill ? before.skillSlot : before.itemId);
}

Routine ZelkM1AutoTest::CastFrom(size_t shortcut, ZelkSkillSlot& skill)
{
    const ZelkSkillStates& states = *ZelkSkillStates::Instance;
    ZelkSkillBar& bar = *ZelkSkillBar::Instance;
    bar.Assign(int32_t(shortcut), ZelkQuickKind::Skill, skill.Index);
    // Gives the HUD two frames to take over the new icon before it is compared with the skill's
    // own.
    co_await Frames(2);
    Check(Hud().QuickIcon(int32_t(shortcut)) && Hud().QuickIcon(int32_t(shortcut)) == skill.Icon(),
          "kısayol 3 = Savaş Narası simgesi");
    // Any cooldown still running is waited out, so that the press below tests the cast and not the
    // remainder of an earlier use.
    co_await WaitFor([&] { return ZelkSkills::Instance->CooldownRemaining(skill.Index) <= 0; }, 30, "bekleme bitti");
    bar.Press(int32_t(shortcut));
    co_await WaitFor([&] { return !states.Self().empty(); }, 10, "Savaş Narası → durum (" + bar.LastResult + ")");
    co_await Seconds(0.6);
    // Read a little after the state arrives, because the strip follows the states with a delay.
    // The count must now be above zero as well as equal.
    const size_t icons = Judges::PicturesIn(Hud().Buffs->MyNode());
    Check(icons > 0 && icons == states.Self().size(), Format("buff şeridi: {0} simge, {1} durum", icons, states.Self().size()));
    co_await Shot("buff");
}

Routine ZelkM1AutoTest::SkillWindow()
{
    UI::ZelkSkillUi& window = *client->ui->Skills;
    window.Toggle();
    co_await WaitFor([&] { return window.RowCount() > 0; }, 10, "beceri satırları");
    const auto listed = ZelkSkills::Instance->ListedSlots();
    // Works out how many rows the window should have on its first page. A slot counts if it has no
    // row data, lies on page 0 or is the normal attack, whatever its page. One slot without data,
    // two on page 0, a normal attack on page 2 and another skill on page 2 make 4.
    const auto wanted = std::ranges::count_if(
        listed, [](const ZelkSkillSlot* slot) { return !slot->Row || slot->Row->page == 0 || slot->IsNormalAttack(); });
    Check(window.Open() && wanted == window.RowCount(),
          Format("beceri satırları {0} = ZelkSkills sayfa 0 ({1})", window.RowCount(), wanted));
    Check(window.Selected >= 0 && !window.DetailText().empty(),
          Format("seçili beceri ayrıntısı ({0} karakter)", window.DetailText().size()));
    co_await Frames(2);
    co_await Shot("beceri");
    // Toggle is also what opened the window, so this second call closes it and keeps it from
    // covering the HUD in the stages that follow.
    window.Toggle();
}

// ---- the fight's rules, and the mount

Routine ZelkM1AutoTest::PkModes()
{
    // A single bit within the mode: 0x102 has it set and counts as locked, 0x002 doesn't.
    constexpr uint16_t lockedByServer = 0x100;
    UI::ZelkK7Ui& panel = *client->ui->K7;
    const uint16_t mode = Game::ZelkPk::Instance->SelfMode();
    co_await Frames(1);
    Check(panel.ShownMode == panel.ShownModeOf(mode) && panel.IconState().starts_with("açık"),
          Format("PK simgesi = kip {0} ({1})", mode, panel.IconState()));
    panel.TogglePkMenu();
    co_await Frames(1);
    const bool isLocked = mode & lockedByServer;
    // The lock turns the expectation round: the list must stay shut when the mode is locked and
    // must open when it isn't.
    Check(panel.PkMenuOpen() != isLocked, isLocked ? "PK kipi sunucu kilitli → liste açılmadı (53379)"
                                                   : "PK kipi listesi açıldı (Barış/Herkes/Takım/Aile/Lonca)");
    // Toggled only if open, since toggling a closed list would open it and leave it over the next
    // stages.
    if (panel.PkMenuOpen())
        panel.TogglePkMenu();
}

Routine ZelkM1AutoTest::PressMount()
{
    // The button has a different name in the older and the newer HUD, and a phone is tapped where
    // a desktop is clicked, so both questions decide the way to it.
    const bool isLegacy = UI::HudLook::Legacy();
    if (!UI::ZelkMobileHud::Wanted()) {
        co_await Hands::Click(isLegacy ? "BN_HORSE" : "Dugme_Binek");
    } else if (isLegacy) {
        co_await Hands::Tap("BN_HORSE");
    } else {    // on a phone it stands in the menu, which closes after a choice
        co_await Hands::Tap("MenuDugmesi");
        co_await Hands::Tap("Ek_Binek");
    }
}

Routine ZelkM1AutoTest::Mount()
{
    constexpr int32_t whip = 450009;
    Game::ZelkRide& ride = *Game::ZelkRide::Instance;
    Items::ZelkInventory& bag = *Items::ZelkInventory::Instance;
    std::string why;
    // The refusal can be seen only while no whip is worn. A character who already wears one skips
    // straight to mounting; the other presses once in vain, gets a whip, puts it on and waits
    // until it counts as worn.
    if (ride.SelfWhip() <= 0) {
        co_await PressMount();
        co_await Seconds(0.5);
        Check(!ride.IsMounting && !client->ui->K7->LastMessage.empty(),
              "kamçısız binek düğmesi → ret: " + client->ui->K7->LastMessage);
        co_await EnsureItem(whip);
        Check(Taken(bag.Equip(bag.FirstInBag(whip)), why), "kamçı kuşanma " + why);
        co_await WaitFor([&] { return ride.SelfWhip() > 0; }, 8, "kamçı takılı");
    }
    co_await WaitFor([&] { return ride.RideTimeLeft() <= 0; }, 5, "yeniden binilebilir");    // a refused wish counts too
    co_await PressMount();
    // Either state will do, because mounting may be over by the time the condition is looked at.
    co_await WaitFor([&] { return ride.IsMounting || ride.IsRiding(); }, 2, "binme başladı " + client->ui->K7->LastMessage);
    co_await Shot("binek");
    co_await WaitFor([&] { return ride.IsRiding(); }, 8, "binekte");
    Step(Format("binekte (hız {0:0.##})", ride.SelfRunSpeed));
    // The reason for a refusal only goes into the label of the wait; what decides is that he stops
    // riding.
    why = ride.Dismount().Why();
    co_await WaitFor([&] { return !ride.IsRiding(); }, 5, "inildi " + why);
}

// ---- the phone's controls

Routine ZelkM1AutoTest::Phone()
{
    const auto& hud = client->ui->Mobile;
    Check(hud && hud->Stick, "mobil HUD + joystick kuruldu");
    if (!hud || !hud->Stick)
        co_return;
    // The message count and the position are noted before the stick moves, so that the checks
    // below measure this walk alone and not earlier movement.
    const size_t moves = client->SentMoves.size();
    const Vec2 start = Here();
    // A scripted value takes the place of a finger: full deflection along Y for 1.2 seconds, then
    // cleared so the stick is no longer driven.
    hud->Stick->scripted = Vec2{0, 1};
    co_await Seconds(1.2);
    hud->Stick->scripted.reset();
    Check(hud->MovesSent > 0 && client->SentMoves.size() > moves,
          Format("joystick → yürüme: {0} istek, {1} hareket mesajı", hud->MovesSent, client->SentMoves.size() - moves));
    co_await Seconds(1.5);
    Check((Here() - start).Length() > 1, Format("joystick → {0:0.0} m yüründü", (Here() - start).Length()));
    hud->Attack();
    Check(!hud->LastAttack.empty(), "saldırı düğmesi → otomatik hedef: " + hud->LastAttack);
    // Attack picks a target by itself; without this he could stay engaged through the waits and
    // the last picture.
    client->combat->CancelEngage();

    const auto season = Engine::FindAny<UI::ZelkW5LoginPopup>();
    if (season)
        season->Hide();
    // Leaves time for a late window to appear before both are looked for. Steps takes its final
    // picture right after this stage, and neither window should be in it.
    co_await Seconds(5);
    const auto locks = Engine::FindAny<UI::ZelkW5PlayerLockUi>();
    Check((!locks || !locks->Open()) && (!season || !season->IsShown()), "mobil çekim: giriş pencereleri kapalı");
}

}
