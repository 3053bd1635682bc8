/*
 * Puts the running client through short checks of its debug text, camera modes, fonts, data and
 * windows. A check sets something off, waits for frames or for a condition, then compares what the
 * client holds with what it should hold; Check records the verdict, while Step just notes what
 * could not be judged. The code after a soft wait looks at the condition again, since the wait may
 * have run out. The camera and shop checks change state that outlives them, so they put the view
 * back or close the shop before they return.
 */
#include "SelfTests/Smoke/ZelkBuildSmokeTest.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Text/Font.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkPlayerMenuUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Items::ZelkInventory;
using Rig = Game::ZelkFollowCamera;

namespace {

constexpr float TriedPitch = 50, TriedDistance = 12, UsualYaw = 90;

bool Near(float value, float wanted, float within) { return std::abs(value - wanted) < within; }

}

void ZelkBuildSmokeTest::CheckDebugText()
{
    // A variable that is set but empty counts as not set. Once the text is asked for, its state is
    // just noted; the check covers the default, where a missing HUD counts as hidden.
    const bool isAsked =
        Engine::Application::HasArgument("-zelkDebug") || !Engine::Application::Environment("ZELK_DEBUG").value_or("").empty();
    const auto hud = Engine::FindAny<Game::ZelkHud>();
    const bool shown = hud && hud->status && hud->status->MyNode().Active();
    const std::string state = shown ? "görünüyor" : "gizli";
    if (isAsked)
        Step("hata ayıklama yazısı istendi: " + state);
    else
        Check(!shown && !Game::ZelkHud::DebugVisible(), "hata ayıklama yazısı varsayılan gizli (F3 ile açılır): " + state);
}

// ---- the camera

Routine ZelkBuildSmokeTest::CheckViewModes()
{
    static constexpr std::pair<int32_t, const char*> modes[] = {{Rig::Eye3D, "3d"}, {Rig::Eye25D, "25d"}, {Rig::Eye2D, "2d"}};
    const auto rig = client->camRig;
    const std::tuple usual(rig->yaw, rig->pitch, rig->distance);
    const int32_t saved = UI::ZelkW5SettingsUi::GameEyeState();
    const std::optional<float> openYaw = FindOpenYaw();
    for (const auto& [mode, name] : modes) {
        // Every mode starts from the same view: 3D, which leaves yaw, pitch and distance free,
        // takes the tried values for one frame before the mode under test is set. Without this the
        // 2.5D round would hand its locked pitch on to the 2D one.
        Rig::EyeStateOverride = Rig::Eye3D;
        std::tie(rig->yaw, rig->pitch, rig->distance) = std::tuple(openYaw.value_or(UsualYaw), TriedPitch, TriedDistance);
        co_await NextFrame();
        Rig::EyeStateOverride = mode;
        co_await Engine::Seconds(0.6);
        Step(Format("görüş kipi {0}: yaw {1:0.#}°, eğim {2:0.#}°, uzaklık {3:0.#} m{4}", name, rig->yaw, rig->pitch,
                    rig->distance, rig->Limited() ? " (engel: öne çekili)" : ""));
        CheckViewMode(mode, openYaw.value_or(UsualYaw), openYaw.has_value());
        co_await Shot(Format("build_kamera_{0}.png", name));
    }
    // The override has to go first, because EyeState is compared with the saved setting below. A
    // saved value other than 2.5D or 2D is expected to act as 3D.
    Rig::EyeStateOverride.reset();
    std::tie(rig->yaw, rig->pitch, rig->distance) = usual;
    const int32_t wanted = saved == Rig::Eye25D || saved == Rig::Eye2D ? saved : Rig::Eye3D;
    Check(Rig::EyeState() == wanted && UI::ZelkW5SettingsUi::GameEyeState() == saved,
          Format("görüş kipi: kayıtlı ayar ({0}) değişmedi, kamera ona döndü", saved));
}

/// From where nothing stands between the camera and the character, at either pitch.
std::optional<float> ZelkBuildSmokeTest::FindOpenYaw()
{
    // A yaw counts as open if the line is free at both pitches in use, since a camera pulled in
    // would change the distance and with it the 2.5D pitch. The first fit wins; 0° is not tried,
    // so the 2D check, which wants yaw 0, shows a real turn.
    const float lowPitch = Rig::LockPitchDeg25D(TriedDistance);
    const auto obstacle = [this](float yaw, float pitch) { return client->camRig->ObstacleDistance(yaw, pitch, TriedDistance); };
    for (const float yaw : {90, 270, 135, 225, 45, 315, 180})
        if (obstacle(yaw, TriedPitch) <= 0 && obstacle(yaw, lowPitch) <= 0) {
            Step(Format("görüş kipi: açık yön yaw {0:0}° (50° ve {1:0.#}° göz çizgisi engelsiz)", yaw, lowPitch));
            return yaw;
        }
    Step(Format("görüş kipi: açık yön yok (yaw 90°: 50° → {0:0.#} m, {1:0.#}° → {2:0.#} m) — kurala göre denetlenir",
                obstacle(UsualYaw, TriedPitch), lowPitch, obstacle(UsualYaw, lowPitch)));
    return std::nullopt;
}

void ZelkBuildSmokeTest::CheckViewMode(int32_t mode, float yaw, bool isOpen)
{
    Rig& rig = *client->camRig;
    // A shorter distance is let through just where no open yaw was found and the rig itself
    // reports an obstacle; from an open yaw the full 12 m must hold within 0.05.
    const bool isPulledIn = !isOpen && rig.distance < TriedDistance && rig.Limited();
    const bool keepsPlace = Near(rig.yaw, yaw, 0.5f) && (Near(rig.distance, TriedDistance, 0.05f) || isPulledIn);
    // Taken from the distance the rig has now, not the tried one: by the formula in the message,
    // 12 m gives 12 / 25 · 35° = 16.8°, and a camera pulled in to 10 m gives 14°.
    const float lowPitch = Rig::LockPitchDeg25D(rig.distance);
    if (mode == Rig::Eye3D)
        Check(keepsPlace && Near(rig.pitch, TriedPitch, 0.5f), "görüş kipi 3D: yaw / eğim / uzaklık serbest (dokunulmadı)");
    else if (mode == Rig::Eye25D)
        Check(keepsPlace && Near(rig.pitch, lowPitch, 0.1f),
              isOpen
                  ? Format("görüş kipi 2.5D: eğim = 12 / 25 · 35° = {0:0.#}°, yaw ve uzaklık korunur (açık yön)",
                           Rig::LockPitchDeg25D(TriedDistance))
                  : Format("görüş kipi 2.5D: eğim = {0:0.#} / 25 · 35° = {1:0.#}°, yaw korunur, uzaklık yalnız engelde kısalır",
                           rig.distance, lowPitch));
    else
        Check(Near(rig.yaw, 0, 0.01f) && Near(rig.pitch, Rig::LockPitchDeg2D(), 0.1f) && Near(rig.distance, rig.MaxDist(), 0.05f),
              Format("görüş kipi 2D: yaw 0, eğim 35°, uzaklık {0:0.#} m (EyeDistanceMaxDis)", rig.MaxDist()));
}

// ---- fonts and data

Routine ZelkBuildSmokeTest::CheckCjkFont()
{
    const std::string sample = "天机宝盒祭炼炉唤醒乱斗报名☆★";
    const auto font = Game::ZelkLabel::Font();
    // Goes by UTF-16 units, which works as the sample's characters take one unit each; a character
    // outside the BMP would be looked up as two surrogate halves. A missing font fails before the
    // lambda can dereference it.
    const bool has = font && std::ranges::all_of(Base::ToUtf16(sample), [&](char16_t letter) { return font->Has(letter); });
    Check(has, Format("CJK yedek fontu: '{0}' {1} (yedek {2})", sample, has ? "çiziliyor" : "eksik",
                      font ? font->Fallbacks.size() : 0));
    if (Ui().Chat)
        Ui().Chat->AddSystem("天机宝盒 · 祭炼炉 · 乱斗报名 (CJK yazı tipi denemesi)");
    co_await NextFrame();
    co_await Shot("build_cjk_sohbet.png");
}

void ZelkBuildSmokeTest::CheckProduction()
{
    const auto modules = Systems::ZelkSystems::Modules();
    if (!modules || !modules->Pharmacy)
        return;
    const Craft::ZelkPharmacy& production = *modules->Pharmacy;
    std::string why;
    const bool canOpen = Taken(production.TryOpen(), why);
    // Being closed is a valid result as long as a reason comes with it; an empty table, or a
    // refusal without a word, fails.
    Check(production.Table().Count() > 0 && (canOpen || !why.empty()),
          Format("üretim veri katmanı: {0}; meslek {1} sv {2}; pencere {3}", production.Source(), int32_t(production.ProType),
                 production.Level, canOpen ? "açılabilir" : "kapalı: " + why));
}

// ---- shops

Routine ZelkBuildSmokeTest::CheckShops()
{
    constexpr int32_t group = 505;
    const auto inventory = ZelkInventory::Instance;
    if (!inventory || !Ui().Shop)
        co_return Step("dükkân denetimi atlandı (envanter ya da dükkân penceresi yok)");
    // A shop left open would satisfy the wait in SeeShop at once, and the check would then judge
    // the old one.
    if (inventory->Shop)
        inventory->CloseShop();
    co_await NextFrame();

    Chat(Format(".shop {0}", group));
    co_await SeeShop("NPC dükkânı (.shop 505)", 8, "NPC dükkânı açıldı", "build_dukkan.png", {});
    inventory->CloseShop();
    // Waits for the shop to go, then asks for a timeout count of zero; the count is not reset
    // here, so an earlier timeout still standing in it fails this too.
    co_await WaitFor([&] { return !inventory->Shop; }, 3, "dükkân kapanış onayı (13121 {1})", Soft);
    Check(!inventory->Shop && inventory->CloseAckTimeouts == 0,
          Format("NPC dükkânı sunucu onayıyla kapandı (13121 {{1}}; zaman aşımı {0})", inventory->CloseAckTimeouts));

    inventory->OpenRemoteShop(group);
    co_await SeeShop("uzak dükkân 505", 5, "VIP evcil panel 505 uzak dükkânı açıldı", "build_uzak_dukkan_505.png", group);
    inventory->CloseShop();
    co_await NextFrame();
}

Routine ZelkBuildSmokeTest::SeeShop(std::string wait, double timeout, std::string opened, std::string picture,
                                    std::optional<int32_t> group)
{
    const auto window = Ui().Shop;
    co_await WaitFor([&] { return ZelkInventory::Instance->Shop && window->Open(); }, timeout, wait, Soft);
    // Read again after the wait, which may have run out with no shop. An empty group accepts
    // whatever group came; ShownGoods asks that the window shows goods, not just that the data
    // arrived.
    const auto shop = ZelkInventory::Instance->Shop;
    Check(shop && (!group || shop->Group == group) && window->Open() && window->ShownGoods > 0,
          Format("{0}: grup {1}, {2} mal, pencerede {3}", opened, shop ? std::to_string(shop->Group) : "",
                 shop ? shop->Rows.size() : 0, window->ShownGoods));
    if (window->Open())
        co_await Shot(picture);
}

// ---- another player

Routine ZelkBuildSmokeTest::CheckPlayerMenu()
{
    constexpr size_t actions = 5;
    constexpr Vec2 usualPlace{800, 450};
    if (client->Others.Empty() && IsOn("-zelkBuildPeer", true)) {
        co_await Jump(Town(), 30, "şehir noktası", Soft);
        co_await WaitFor([this] { return !client->Others.Empty(); }, 6, "başka oyuncu", Soft);
    }
    const auto menu = Ui().PlayerMenu;
    if (client->Others.Empty() || !menu)
        co_return Step("görüş alanında başka oyuncu yok → oyuncu menüsü denetlenmedi");

    const auto other = client->Others.begin()->second;
    const std::string name = other->displayName;
    const Base::Vec3 seen = ChestPoint(*other);
    // With the chest off screen the menu still opens, at a fixed place, by the player's id.
    // Whether the player could be picked goes into the message and does not decide the check.
    const Vec2 place = OnScreen(seen) ? Vec2{seen.X, seen.Y} : usualPlace;
    const bool picked = OnScreen(seen) && client->PickPlayer(place) == other;
    menu->ShowFor(other->crid, name, place.X, place.Y);
    co_await NextFrame();
    Check(menu->Open() && menu->Buttons.size() == actions,
          Format("oyuncu menüsü '{0}' ({1}): takım/ticaret/fısılda/arkadaş/kapat", name,
                 picked ? "ekranda seçildi" : "ekranda seçilemedi"));
    co_await Shot("build_oyuncu_menusu.png");
    menu->Close();
}

}
