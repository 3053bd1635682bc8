#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Social/CorpsMessages.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Graphics/ZelkPlakaTitremeTest.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Pixels.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkHedefHalka;
using Questions::Wording;
using UI::ZelkW5Hud;
using UI::ZelkW5OnlinePrizeUi;

/// What lies above what while the player gathers; friendly and hostile monsters; and the guild's line over those who hold a post.
class ZelkW5J72Test final : public TezgahStep {
    Routine Play() override;
    Routine Gathering();
    Routine SeeThrough();
    int32_t PlaceOf(const Engine::Ui::Box& window) const;    // among the interface's windows, the topmost last
    Routine Sides();
    Routine Meet(uint32_t crid, ZelkHedefHalka::Iliski relation);
    Routine Owners();
    Routine Hidden();

    void Spawn(uint32_t crid, uint32_t kind, Vec2 beside, int8_t side, bool isMonster, uint32_t guild = NoGuild) const;
    Routine Hold(uint32_t crid, uint32_t guild, uint32_t rank = NoGuild);    // the server names a new holder
    std::string LineOver(uint32_t crid) const;
    static constexpr uint32_t NoGuild = 0xFFFFFFFF, Nobody = 0xFFFFFFFE;
};

namespace {

constexpr uint32_t Self = 0x7EEC7201, Good = 0x7EEC7211, Bad = 0x7EEC7212;
constexpr uint32_t Held = 0x7EEC7221, Free = 0x7EEC7222, Guardian = 0x7EEC7223, Flag = 0x7EEC7224;
constexpr uint32_t Friend = 12065, Enemy = 18108, Keeper = 30424, Known = 300, Unknown = 999;
constexpr const char* GuildName = "gokkurt";
constexpr uint32_t MonsterFigure = 303, KeeperFigure = 202;
constexpr int32_t Minutes = 37;

const Scenario::Entry<ZelkW5J72Test>
    entry({.Switch = "-zelkW5J72Test",
           .Tag = "[W5-J72]",
           .Kind = ScenarioKind::Offline,
           .World = {.Place = {454, 763}, .Level = 42, .Crid = Self, .CameraDistance = 13, .Detail = "çevrimdışı J72 testi"},
           .Form = ReportForm::Lines,
           .Files = "j72_",
           .CountsGlyphs = true});

}

Routine ZelkW5J72Test::Play()
{
    co_await WaitFor([] { return ZelkW5Hud::Instance && ZelkW5OnlinePrizeUi::Instance; }, 8,
                     "W5 HUD ve çevrimiçi ödül penceresi");
    if (!ZelkW5Hud::Instance || !ZelkW5OnlinePrizeUi::Instance)
        co_return;
    client->camRig->target = &client->Self->MyNode();
    client->camRig->SnapNow();
    co_await Gathering();
    co_await Sides();
    co_await Owners();
}

// ---- the bar of gathering, and what could cover it

Routine ZelkW5J72Test::Gathering()
{
    const auto hud = ZelkW5Hud::Instance;
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    undo.Later([=, compact = ZelkW5OnlinePrizeUi::PreferCompact()] {
        ZelkW5OnlinePrizeUi::SetPreferCompact(compact);
        if (hud)
            hud->TestCast({}, 0);
        if (prize)
            prize->TestHide();
    });
    prize->TestShowItem(Minutes);
    hud->TestCast("Toplanıyor", 0.55f);
    co_await Frames(2);
    Check(prize->ItemOpen() && hud->CastShown(), "ödül penceresi ve toplama çubuğu açık: " + prize->TimeLabel());
    const Engine::Rect bar = Judges::ScreenRect(hud->CastRect()), window = Judges::ScreenRect(prize->ShownRect());
    if (Judges::AreClear(bar, window))
        Skip("çubuk ile ödül penceresi üst üste", "bu düzende ayrı duruyorlar");
    const auto under = prize->ShownRect()->MyNode().FindAbove<Engine::Ui::Canvas>();
    Check(hud->CastCanvas()->SortingOrder() == ZelkW5Hud::CastSorting()
              && hud->CastCanvas()->SortingOrder() > under->SortingOrder(),
          Format("çubuk kendi tuvalinde, ödül penceresinin üstünde ({0} > {1})", hud->CastCanvas()->SortingOrder(),
                 under->SortingOrder()));
    co_await Shot("01_toplama_odul");
    co_await SeeThrough();

    const auto windows = client->ui->Items;
    if (!windows->BagOpen())
        windows->ToggleBag();
    co_await Seconds(0.4);
    Check(PlaceOf(windows->Bag->Rect()) > PlaceOf(*prize->ShownRect()), "çanta açılınca ödül penceresinin üstünde");
    co_await Shot("03_toplama_canta");
    windows->ToggleBag();
    hud->TestCast({}, 0);
    prize->TestHide();
    co_await Frames(1);
    Check(!hud->CastShown(), "toplama bitince çubuk kapandı");
}

int32_t ZelkW5J72Test::PlaceOf(const Engine::Ui::Box& window) const
{
    const Engine::Node* node = &window.MyNode();
    while (node->Parent() && node->Parent().Get() != &client->ui->canvas->MyNode())
        node = node->Parent().Get();
    return node->Parent() ? node->SiblingIndex() : -1;
}

/// Nothing of the window that lies below the bar shines through it.
Routine ZelkW5J72Test::SeeThrough()
{
    constexpr double most = 4;
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    co_await DrawnFrame();
    const Engine::Picture with = Pixels::SeenBy(*client->cam);
    prize->TestHide();
    co_await Frames(2);
    co_await DrawnFrame();
    const double change =
        Pixels::Compare(with, Pixels::SeenBy(*client->cam), Judges::ScreenRect(ZelkW5Hud::Instance->CastRect())).Mean;
    Check(change < most, Format("ödül penceresi çubuğun arkasından görünmüyor: ortalama fark {0:0.00}", change));
    prize->TestShowItem(Minutes);
    co_await Frames(2);
}

// ---- friend and enemy

void ZelkW5J72Test::Spawn(uint32_t crid, uint32_t kind, Vec2 beside, int8_t side, bool isMonster, uint32_t guild) const
{
    std::shared_ptr<Protocol::Game::FuncNpcInitData> init;
    if (isMonster) {
        const auto monster = std::make_shared<Protocol::Game::MonsterInitData>();
        monster->HP = 100;
        init = monster;
    } else {
        init = std::make_shared<Protocol::Game::FuncNpcInitData>();
    }
    init->PosX = init->DestX = Here().X + beside.X;
    init->PosZ = init->DestZ = Here().Y + beside.Y;
    init->GameSide = side;
    init->Scaling = 1;
    init->NpcFactionId = guild;
    init->Scene = Protocol::Game::SceneId::Create(1, 0);
    Net::NpcObjectEvent event{.Init = init};
    event.Payload.Crid = crid;
    event.Payload.ExcelId = kind;
    event.Payload.ActorIdOverride = isMonster ? MonsterFigure : KeeperFigure;
    Inject(event);
}

Routine ZelkW5J72Test::Sides()
{
    Spawn(Good, Friend, {-1.8f, 2.6f}, 1, true);
    Spawn(Bad, Enemy, {2.2f, 2.6f}, -1, true);
    co_await Frames(2);
    co_await Meet(Good, ZelkHedefHalka::Dost);
    co_await Meet(Bad, ZelkHedefHalka::Dusman);
    client->combat->SelectTarget({});
    for (const uint32_t crid : {Good, Bad})
        Inject(Net::ObjRemovedEvent{.Crid = crid});
    client->camRig->target = &client->Self->MyNode();
    client->camRig->SnapNow();
}

Routine ZelkW5J72Test::Meet(uint32_t crid, ZelkHedefHalka::Iliski relation)
{
    const bool isEnemy = relation == ZelkHedefHalka::Dusman;
    const Npc monster = client->FindNpc(crid);
    Check(monster && monster->isMonster, isEnemy ? "düşman canavar doğdu" : "dost canavar doğdu");
    if (!monster)
        co_return;
    client->combat->SelectTarget(monster);
    co_await Seconds(0.5);
    const auto hud = ZelkW5Hud::Instance;
    Check(hud->TargetShown() && !hud->TargetPercentText().empty() && hud->TargetRedRingShown() == isEnemy
              && ZelkHedefHalka::Instance->Renk() == relation,
          Format("{0} canavar: çerçeve «{1}», kırmızı halka {2}, ayak halkası {3}", isEnemy ? "düşman" : "dost",
                 hud->TargetText(), hud->TargetRedRingShown(), ZelkHedefHalka::Instance->Renk()));
    const std::string colour = Engine::Ui::Markup::Hex(isEnemy ? Game::ZelkLabel::MonsterRed : Game::ZelkLabel::NpcGreen);
    Check(monster->label && Base::Contains(monster->label->text->Text(), colour), "baş üstü adı #" + colour);
    client->camRig->target = &monster->MyNode();
    client->camRig->SnapNow();
    co_await Shot(isEnemy ? "05_dusman_canavar" : "04_dost_canavar");
}

// ---- who holds a post

Routine ZelkW5J72Test::Hold(uint32_t crid, uint32_t guild, uint32_t rank)
{
    constexpr uint16_t faction = 109;
    Inject(Net::PropUpdateEvent{.Crid = crid,
                                .Props = {{.Id = faction, .Raw = Protocol::Game::ArchiveExtensions::Pack(guild, rank)}}});
    co_await Frames(4);
}

std::string ZelkW5J72Test::LineOver(uint32_t crid) const
{
    modules->Title->Visual->Refresh();
    return Bare(modules->Title->Visual->DrawnNpcCorps(crid));
}

Routine ZelkW5J72Test::Owners()
{
    const auto visual = modules->Title->Visual;
    undo.Setting("ui_HideOtherPlayerCorps", 0);
    undo.Setting("ui_HideNPCName", 0);
    Inject(Net::RawGameEvent{.Msg = Protocol::Game::CorpsMessages::Id2Name(
                                 37, {{.Id = Known, .Name = GuildName}, {.Id = 100, .Name = "kartalyuvasi"}})});
    Spawn(Held, Keeper, {-3.2f, 1.2f}, 1, false, Known);
    Spawn(Free, Keeper, {0.2f, 1.8f}, 1, false);
    Spawn(Guardian, Friend, {3.4f, 1.2f}, 1, true, Known);
    Spawn(Flag, Friend, {5.6f, 0.4f}, 1, true);
    co_await Frames(2);
    const std::string occupied = Wording(24886, {GuildName});
    Check(LineOver(Held) == occupied && visual->DrawnNpcCorps(Held).starts_with("<color=#FFDB12>"),
          "işgal NPC'si → «" + LineOver(Held) + "», sarı");
    Check(LineOver(Guardian).empty(), "canavarın init loncası sahne 169 dışında plakaya çıkmaz");

    struct Case {
        uint32_t Crid, Guild, Rank;
        std::string Wanted;
        const char* What;
    };
    const Case cases[] = {{Free, Nobody, NoGuild, Wording(24882), "kimse işgal etmemiş (−2)"},
                          {Guardian, Known, 0, Format("【{0}】", GuildName), "canavar, lonca adı biliniyor"},
                          {Flag, Unknown, NoGuild, Wording(91881), "canavar, lonca adı yok"},
                          {Held, Known, 0, occupied, "NPC'de rütbe eki yok"}};
    for (const Case& each : cases) {
        co_await Hold(each.Crid, each.Guild, each.Rank);
        Check(LineOver(each.Crid) == each.Wanted, Format("{0} → «{1}»", each.What, LineOver(each.Crid)));
    }
    for (const uint32_t crid : {Held, Free}) {
        constexpr float most = 9;    // of 1080
        const auto line = visual->NpcCorpsText(crid), name = client->FindNpc(crid)->label->text;
        const auto placeOf = [this](const Engine::Ui::WorldLabel& text) {
            return ZelkPlakaTitremeTest::TextRect(*client->cam, text, Engine::Screen::Width(), Engine::Screen::Height()).rect;
        };
        const float gap = line ? (placeOf(*line).Y - placeOf(*name).Top()) * 1080 / float(Engine::Screen::Height()) : -1;
        Check(gap >= 0 && gap <= most && line->FontSizeInUse() == name->FontSizeInUse(),
              Format("satır adın üstünde, ad yazı boyunda; boşluk {0:0.0} px", gap));
    }
    co_await Shot("06_isgal_npc");
    co_await Hidden();
    co_await Hold(Held, NoGuild);
    Check(LineOver(Held).empty(), "12109 {−1} → satır kalktı");
    for (const uint32_t crid : {Held, Free, Guardian, Flag})
        Inject(Net::ObjRemovedEvent{.Crid = crid});
    co_await Frames(2);
    Check(!visual->NpcCorpsText(Held) && !modules->Guild->Others.contains(Free), "NPC'ler gidince satırlar ve kayıtlar silindi");
}

Routine ZelkW5J72Test::Hidden()
{
    Restores settings;
    settings.Setting("ui_HideNPCName", 1);
    co_await Frames(4);
    Check(!LineOver(Held).empty(), "NPC adı gizli → veldran satırı kalır");
    settings.Undo();
    settings.Setting("ui_HideOtherPlayerCorps", 1);
    co_await Frames(2);
    Check(LineOver(Held).empty() && LineOver(Free).empty(), "ui_HideOtherPlayerCorps → NPC satırları gizli");
}

}
