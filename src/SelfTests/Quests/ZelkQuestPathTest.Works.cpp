#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/NpcTalk.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkInventory;
using UI::ZelkW5ZtlUi;
using Ztl::ZelkZtl;

/// By the steps of the quest that teaches them. The stone is put beside the main thing so many times.
struct ZelkQuestPathTest::Work {
    std::string_view Name, Tab, Button;
    int32_t Page, Panel, Main;
    int32_t Stone = 0, Stones = 0;
};

const ZelkQuestPathTest::Work* ZelkQuestPathTest::WorkOf(const Quests::ZelkQuest& quest)
{
    using namespace Ztl::ZelkZtlPages;
    constexpr int32_t teaches = 20041, boots = 320002, cuff = 330002, helm = 290017, crystal = 423128, sealStone = 424739;
    static constexpr Work works[] = {
        {"tanimlama", "Sekme_bn_func12", "Tanımla", Checkup, ZelkZtl::PanelCheckup, boots},
        {"muhur", "Sekme_bn_func1", "Tek", Compound, ZelkZtl::PanelCompound, cuff, sealStone, 1},
        {"yukseltme", "Sekme_bn_func2", "Geliştir", Refine, ZelkZtl::PanelUpdate, helm, crystal, ZelkZtl::GemSlots},
        {"ayristirma", "Sekme_bn_func0", "Ayır", Decompose, ZelkZtl::PanelDecompose, boots},
        {"kristal", "Sekme_bn_func6", "Birleştir", Crystal, CrystalPanel, crystal, crystal, 2},
    };
    const auto step = size_t(quest.CurrentStep());
    return quest.Id == teaches && step < std::size(works) ? &works[step] : nullptr;
}

/// By the key that the quest names, with the things that it has given.
Routine ZelkQuestPathTest::Stove(Quest m, const Work* work)
{
    const std::string op(work->Name), before = State(m->Id), kind = "kutsal_sandik";
    const auto window = ZelkW5ZtlUi::Instance;
    const auto inventory = ZelkInventory::Instance;
    const auto bag = client->ui->Items;
    const auto name = [&](std::string_view button) { return Format("{0}/{1}", window->WindowRect()->MyNode().Name, button); };
    co_await Hands::Press(Engine::Key::V);
    co_await Await([&] { return window->Open(); }, 2);
    if (!window->Open()) {
        co_await Issue(kind, "V", "V tuşu Kutsal Sandık'ı açmadı (görev metni V diyor)");
        client->ui->Ztl->Toggle();
    }
    if (!bag->BagOpen())
        bag->ToggleBag();
    co_await Seconds(1);
    Step("Kutsal Sandık: W5 penceresi açık → W5 sekme/düğmeleri");
    co_await Hands::Click(name(work->Tab));
    co_await Await([&] { return window->Tab() == work->Page; }, 2);
    if (window->Tab() != work->Page)
        co_await Issue(kind, op + "sekme", Format("{0}: W5 sekmesi açılmadı (sekme {1}) → kod yolu", op, window->Tab()));
    co_await Seconds(0.5);

    const ItemPtr main = inventory->FirstInBag(work->Main);
    if (!main)
        co_return co_await Issue(kind, op + "esya", Format("{0}: eğitim eşyası ({1}) çantada yok", op, work->Main));
    const uint32_t erid = main->Erid;
    co_await ClickCell(main->Cell(), Hands::RightButton);
    if (!inventory->At(work->Panel, 0, 0))
        co_await Issue(kind, op + "koy",
                       Format("{0}: sağ tık eğitim eşyasını sandık yuvasına koymadı (panel {1}, beklenen {2}) — '{3}'", op,
                              main->Panel, work->Panel, client->ui->Ztl->LastResult));
    for (int32_t i = 0; i < work->Stones; i++)
        if (const ItemPtr stone = inventory->FirstInBag(work->Stone))
            co_await ClickCell(stone->Cell(), Hands::RightButton);
        else
            co_await Issue(kind, op + "tas", Format("{0}: taş {1} çantada yok", op, work->Stone));
    co_await Shot("p29_sandik_" + op + ".png");
    Step("Kutsal Sandık '" + op + "': önizleme \"" + Short(client->ui->Ztl->PreviewText(), 200) + "\"");
    co_await Hands::Click(name(work->Button));
    co_await Await([&] { return State(m->Id) != before; }, 8);
    Step(Format("Kutsal Sandık '{0}' sonucu: '{1}' → {2}", op, client->ui->Ztl->LastResult, State(m->Id)));
    if (State(m->Id) == before)
        co_await Issue(kind, op + "sonuc",
                       Format("{0}: işlem düğmesine basıldı, görev ilerlemedi (sonuç '{1}')", op, client->ui->Ztl->LastResult));
    co_await Seconds(1);
    co_await Shot("p29_sandik_" + op + "_sonuc.png");

    co_await Hands::Press(Engine::Key::V);
    co_await Await([&] { return !window->Open(); }, 2);
    bag->CloseAll();
    co_await Seconds(0.8);
    if (const ItemPtr now = inventory->Find(erid); now && now->Panel != Items::ZelkPanels::Bag)
        co_await Issue(kind, op + "geri", Format("{0}: pencere kapanınca eşya çantaya dönmedi (panel {1})", op, now->Panel));
}

Routine ZelkQuestPathTest::UseFromBag(int32_t excel)
{
    const auto bag = client->ui->Items;
    if (!bag->BagOpen())
        bag->ToggleBag();
    co_await Seconds(0.5);
    if (const ItemPtr item = ZelkInventory::Instance->FirstInBag(excel))
        co_await ClickCell(item->Cell(), Hands::RightButton);
    bag->CloseAll();
}

/// He hides by the road until somebody makes him sneeze.
Routine ZelkQuestPathTest::PepperTheThief(Quest m)
{
    constexpr int32_t pepper = 610302;
    constexpr uint32_t thief = 20038;
    constexpr Vec2 place{290, 82};
    const auto find = [&]() -> Npc {
        const auto monsters = Monsters();
        const auto found = std::ranges::find(monsters, thief, [](const Npc& each) { return each->excelId; });
        return found == monsters.end() ? nullptr : *found;
    };
    if (!find()) {
        co_await WalkTo(place, 3);
        if (!ZelkInventory::Instance->FirstInBag(pepper))
            co_return co_await Issue("esya", "610302", "Toz Biber (610302) çantada yok");
        co_await UseFromBag(pepper);
        co_await Await([&] { return bool(find()); }, 6);
    }
    if (!find())
        co_return co_await Issue("esya", "610302k", "Toz Biber (290, 82) çevresinde kullanıldı ama gizemli adam (20038) çıkmadı");
    Step("Toz Biber → gizemli adam '" + find()->displayName + "' doğdu");
    Frame(24, 60, 0);
    co_await Frames(2);
    co_await FightOne(find());
    co_await Seconds(1.2);
    const auto& combat = *client->combat;
    Step(Format("gizemli adam dövüşü bitti: sv {0}, HP {1:0}/{2:0} → {3}", combat.Level, combat.Hp, combat.MaxHp, State(m->Id)));
}

Routine ZelkQuestPathTest::PutDownAt(Quest m, Vec2 place)
{
    constexpr float near = 4;
    const auto ride = Game::ZelkRide::Instance;
    const std::string before = State(m->Id);
    co_await WalkTo(place, near);
    std::string why;
    const bool isSent = ride->PutDown(why);
    co_await WaitFor([&] { return !ride->IsCarrying(); }, 6, "eşya bırakıldı (NUCL_RIDE 0)", Soft);
    co_await WaitFor([&] { return State(m->Id) != before; }, 4, "bırakma görevi ilerletti", Soft);
    Step(Format("taşınan eşya ({0}, {1}) yakınında bırakıldı: {2}, taşıyor {3} → {4}", place.X, place.Y,
                isSent ? "4322 {0}" : why, ride->IsCarrying(), State(m->Id)));
    if (ride->IsCarrying())
        co_await Issue("tasima", std::to_string(m->Id), "taşınan eşya bırakılamadı (" + why + ")");
}

// ---- flights

/// The groom lends his winged horse for a look at the village.
Routine ZelkQuestPathTest::FlyAround()
{
    constexpr uint32_t groom = 30601;
    const Vec2 from = Here();
    co_await NpcTalk::Choose(*this, {groom}, "uç");
    co_await WaitFor([] { return Game::ZelkFlight::Instance->SelfFlying(); }, 10, "uçuş");
    if (!Game::ZelkFlight::Instance->SelfFlying())
        co_return;
    co_await FlightWatch();
    Check((Here() - from).Length() > 20, Format("uçuş başka yere götürdü ({0:0} m)", (Here() - from).Length()));
}

/// From the take-off to the landing.
Routine ZelkQuestPathTest::FlightWatch()
{
    constexpr double longest = 180, between = 8;
    constexpr int32_t most = 6;
    const auto flight = Game::ZelkFlight::Instance;
    const float start = Engine::Time::Unscaled();
    const int32_t n = ++_flights, ends = flight->EndFlySent;
    Step(Format("★ uçuş {0} başladı: hat {1}, sahne {2} ({3:F0}, {4:F0})", n, flight->LastLine, client->SceneId, Here().X,
                Here().Y));
    co_await Shot(Format("p50_ucus{0}_1_kalkis.png", n));
    Step(Format("uçuş {0} kalkış kamera: {1}", n, CameraOccluders()));
    co_await Seconds(1);
    co_await Shot(Format("p51_ucus{0}_1b_kalkis_1sn.png", n));
    Step(Format("uçuş {0} kalkış +1 sn kamera: {1}", n, CameraOccluders()));
    Check(OnScreen(ChestPoint(*client->Self)), "uçuş: kalkıştan 1 sn sonra oyuncu ekranda");
    for (int32_t k = 1; k <= most && flight->SelfFlying(); k++) {
        co_await Await([&] { return !flight->SelfFlying(); }, start + between * k - Engine::Time::Unscaled());
        if (flight->SelfFlying())
            co_await Shot(Format("p50_ucus{0}_2_orta{1}.png", n, k));
    }
    co_await WaitFor([&] { return !flight->SelfFlying(); }, longest, "uçuş inişi");
    Step(Format("★ uçuş {0} bitti: {1:F1} sn, iniş noktası {2}, 4686 sayısı {3}, ({4:F0}, {5:F0})", n,
                Engine::Time::Unscaled() - start, flight->LastEndIndex, flight->EndFlySent, Here().X, Here().Y));
    co_await Shot(Format("p50_ucus{0}_3_inis.png", n));
    co_await Seconds(2);
    co_await Shot(Format("p50_ucus{0}_4_inis2.png", n));
    Check(flight->EndFlySent == ends + 1 && flight->LastEndIndex >= 0, "uçuşun sonu sunucuya bir kez bildirildi");
}

/// What lies between the camera and the player, the nearest first.
std::string ZelkQuestPathTest::CameraOccluders() const
{
    constexpr float chest = 1.2f;
    constexpr size_t most = 8;
    if (!client->cam || !client->Self)
        return "kamera/oyuncu yok";
    const Engine::Vec3 eye = client->cam->MyNode().WorldPosition();
    const Engine::Vec3 player = client->Self->MyNode().WorldPosition() + Engine::Vec3{0, chest, 0};
    const float distance = (player - eye).Length();
    const Engine::Vec3 way = (player - eye) * (1 / std::max(distance, 0.01f));
    const auto entry = [&](const Engine::Bounds& box) {    // how far ahead; none: the line misses it
        float from = 0, to = distance;
        for (const auto axis : {&Engine::Vec3::X, &Engine::Vec3::Y, &Engine::Vec3::Z}) {
            const float step = way.*axis, low = box.Min().*axis - eye.*axis, high = box.Max().*axis - eye.*axis;
            if (std::abs(step) < 0.00001f && (low > 0 || high < 0))
                return -1.0f;
            if (std::abs(step) >= 0.00001f) {
                from = std::max(from, std::min(low / step, high / step));
                to = std::min(to, std::max(low / step, high / step));
            }
        }
        return from <= to ? from : -1.0f;
    };
    std::vector<std::pair<float, std::string>> between;
    for (const auto& renderer : Engine::FindAll<Engine::Renderer>()) {
        const Engine::Node& node = renderer->MyNode();
        const bool counts = renderer->Enabled() && !node.IsBelow(client->Self->MyNode())
                            && !dynamic_cast<const Engine::ParticleSystem*>(renderer.Get());
        const float at = counts ? entry(renderer->WorldBounds()) : -1;
        if (at < 0)
            continue;
        const auto material = renderer->Material();
        between.emplace_back(at, Format("{0} ({1}, {2}, {3:F1} m)", node.Name, node.Parent() ? node.Parent()->Name : "-",
                                        material ? material->Name : "malzeme yok", at));
    }
    std::ranges::stable_sort(between, {}, &std::pair<float, std::string>::first);
    const size_t count = between.size();
    between.resize(std::min(most, count));
    std::vector<std::string> texts;
    for (const auto& [_, text] : between)
        texts.push_back(text);
    return Format("kamera ({0:F1}, {1:F1}, {2:F1}) oyuncu ({3:F1}, {4:F1}, {5:F1}) uzaklık {6:F1} m; arada {7}: {8}", eye.X,
                  eye.Y, eye.Z, player.X, player.Y, player.Z, distance, count, Base::Join(texts, "; "));
}

}
