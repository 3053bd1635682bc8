/*
 * Runs an offline self test in three parts, in order: the gathering bar against windows that could
 * cover it, a friendly and a hostile monster once selected, and the guild line over units that
 * hold a post. Units, guild names and changes of holder are put in as events with Inject, and some
 * frames pass before the result is read from the interface. The parts share the client's selection
 * and camera, so each part that moves them gives them back at its end.
 */
#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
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
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkHedefHalka;
using Questions::Wording;
using UI::HudPlaces;
using UI::ZelkW5HudCast;
using UI::ZelkW5HudTarget;
using UI::ZelkW5OnlinePrizeUi;

/// What lies above what while the player gathers; friendly and hostile monsters; and the guild's line over those who hold a post.
class ZelkW5J72Test final : public TezgahStep {
    Routine Play() override;
    Routine Gathering();
    Routine SeeThrough(std::string what);
    static std::vector<std::string> CoveredBy(const Engine::Ref<Engine::Ui::Box>& box);    // what is drawn above it, and there
    int32_t PlaceOf(const Engine::Ui::Box& window) const;    // among the interface's windows, the topmost last
    Routine Sides();
    Routine Meet(uint32_t crid, ZelkHedefHalka::Iliski relation);
    Routine Owners();
    Routine Hidden();

    void Spawn(uint32_t crid, uint32_t kind, Vec2 beside, int8_t side, bool isMonster, uint32_t guild = NoGuild) const;
    Routine Hold(uint32_t crid, uint32_t guild, uint32_t rank = NoGuild);    // the server names a new holder
    std::string LineOver(uint32_t crid) const;
    // Special values of the guild field: as signed numbers they are −1 and −2. Hold with NoGuild
    // takes the line away, while Nobody brings up a wording of its own (24882).
    static constexpr uint32_t NoGuild = 0xFFFFFFFF, Nobody = 0xFFFFFFFE;
};

namespace {

constexpr uint32_t Witness = 0x7EEC7201, Good = 0x7EEC7211, Bad = 0x7EEC7212;
constexpr uint32_t Held = 0x7EEC7221, Free = 0x7EEC7222, Guardian = 0x7EEC7223, Flag = 0x7EEC7224;
constexpr uint32_t Friend = 12065, Enemy = 18108, Keeper = 30424, Known = 300, Unknown = 999;
constexpr const char* GuildName = "gokkurt";
constexpr uint32_t MonsterFigure = 303, KeeperFigure = 202;
constexpr int32_t Minutes = 37;

const Scenario::Entry<ZelkW5J72Test> w5J72Test(
    {.Switch = "-zelkW5J72Test",
     .Tag = "[W5-J72]",
     .Kind = ScenarioKind::Offline,
     .World = {.Place = {454, 763}, .Level = 42, .Crid = Witness, .CameraDistance = 13, .Detail = "çevrimdışı J72 testi"},
     .Form = ReportForm::Lines,
     .Files = "j72_",
     .Folder = "j72_test",
     .CountsGlyphs = true});

}

Routine ZelkW5J72Test::Play()
{
    co_await WaitFor([] { return HudPlaces::Instance && ZelkW5OnlinePrizeUi::Instance; }, 8, "W5 çevrimiçi ödül penceresi var");
    // The wait has a limit, and Gathering uses both pointers unchecked, so the test stops here
    // rather than read a null one.
    if (!HudPlaces::Instance || !ZelkW5OnlinePrizeUi::Instance)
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
    const auto hud = HudPlaces::Instance;
    const auto cast = ZelkW5HudCast::Instance;
    const auto prize = ZelkW5OnlinePrizeUi::Instance;
    // The init capture reads the compact preference now, before Swap turns to the short form; read
    // inside the body it would be whatever the test left behind.
    undo.Later([=, compact = ZelkW5OnlinePrizeUi::PreferCompact()] {
        ZelkW5OnlinePrizeUi::SetPreferCompact(compact);
        if (hud)
            cast->TestCast({}, 0);
        if (prize)
            prize->TestHide();
    });
    prize->TestShowItem(Minutes);
    const std::string caption = UI::LastStandTexts::T("PICKING");
    cast->TestCast(caption, 0.55f);
    co_await Frames(2);
    Check(prize->ItemOpen() && cast->CastShown() && Bare(cast->CastShownText()) == Bare(caption),
          "ödül penceresi açık («" + Bare(prize->TimeLabel()) + "»), toplama çubuğu açık «" + Bare(cast->CastShownText()) + "»");
    const Engine::Rect bar = Judges::ScreenRect(hud->CastRect()), before = Judges::ScreenRect(prize->ShownRect());
    Check(Judges::AreClear(bar, before), "ödül penceresi çubuğa yer bırakır");
    // In its usual place the window does not touch the bar and would prove nothing about the
    // order, so it is dragged until the two centres are level. The distance is measured on the
    // screen but dragged in the window's own units, hence the ratio: if 300 units show as 150
    // pixels, 40 pixels become a drag of 80.
    prize->DragBy({0, (bar.Center().Y - before.Center().Y) * prize->ShownRect()->Height() / before.Height});    // as a player may
    co_await Frames(2);
    const Engine::Rect window = Judges::ScreenRect(prize->ShownRect());
    Check(!Judges::AreClear(bar, window),
          "çubuk ödül penceresiyle üst üste (çubuk " + Judges::Text(bar) + ", pencere " + Judges::Text(window) + ")");
    const auto under = prize->ShownRect()->MyNode().FindAbove<Engine::Ui::Canvas>();
    const int32_t order = cast->CastCanvas()->SortingOrder(), overlay = UI::ZelkW5Theme::Current().overlaySortingOrder;
    Check(order == ZelkW5HudCast::CastSorting(),
          Format("çubuğun kendi tuvali: sıra {0} (WINDOW_LAYER_TOP; beklenen {1})", order, ZelkW5HudCast::CastSorting()));
    Check(order > under->SortingOrder(),
          Format("çubuk ödül penceresinin üstünde (çubuk {0} > pencere kökü {1})", order, under->SortingOrder()));
    constexpr int32_t depot = 28000, locks = 27500;
    // The bar must stay within a band: above the prize window's canvas, below the lowest of these
    // three. Of the two fixed orders 27500 is the lower, so either it or the overlay sets the
    // limit.
    Check(order < std::min({overlay, depot, locks}),
          Format("kutular / açılır menüler / ipuçları çubuğun üstünde kalır (çubuk {0} < katman {1}, depo kutusu {2}, kilit {3})",
                 order, overlay, depot, locks));
    auto above = CoveredBy(hud->CastRect());
    Check(above.empty(), "çubuğun üstüne başka grafik çizilmiyor" + Judges::Named(above));
    co_await Shot("01_toplama_odul");
    co_await SeeThrough("ödül penceresi");
    prize->Swap(/*toBar*/ true);
    co_await Frames(2);
    // Swap shows another shape of the prize, so the list taken before it no longer holds and is
    // gathered again.
    above = CoveredBy(hud->CastRect());
    Check(prize->BarOpen() && above.empty(), "kısa ödül çubuğunda da toplama çubuğu üstte" + Judges::Named(above));
    co_await Shot("02_toplama_odul_kisa");
    co_await SeeThrough("kısa ödül çubuğu");

    const auto windows = client->ui->Items;
    windows->OpenBag();
    co_await Seconds(0.4);
    // Places among siblings are compared here, not sorting orders: under one canvas the later
    // branch is drawn on top, so 9 > 6 would put the bag over the prize window.
    Check(PlaceOf(windows->Bag->Rect()) > PlaceOf(*prize->ShownRect()),
          Format("çanta açılınca ödül penceresinin üstünde (kök sırası {0} > {1}) — pencere yığını aynı",
                 PlaceOf(windows->Bag->Rect()), PlaceOf(*prize->ShownRect())));
    co_await Shot("03_toplama_canta");
    windows->ToggleBag();
    cast->TestCast({}, 0);
    prize->TestHide();
    co_await Frames(1);
    Check(!cast->CastShown(), "toplama bitince çubuk kapandı");
}

// Walks the drawn canvases from the front of the list and stops at the box's own, so whatever
// comes earlier counts as above; this rests on Drawn giving the topmost first. Graphics on the
// box's own canvas are not looked at. For a box without a canvas the stop never comes and the
// whole list is searched.
std::vector<std::string> ZelkW5J72Test::CoveredBy(const Engine::Ref<Engine::Ui::Box>& box)
{
    std::vector<std::string> names;
    const Engine::Rect rect = Judges::ScreenRect(box);
    const auto own = box->MyNode().FindAbove<Engine::Ui::Canvas>();
    for (const Engine::Ui::Canvas* const canvas : Engine::Ui::Canvas::Drawn()) {
        if (canvas == own.Get())
            break;
        for (const auto& graphic : canvas->MyNode().All<Engine::Ui::Graphic>())
            if (Judges::Opacity(*graphic) > 0 && !Judges::AreClear(rect, Judges::ScreenRect(&graphic->Box())))
                names.push_back(graphic->MyNode().Name);
    }
    return names;
}

// Climbs until the parent is the interface's canvas and gives that branch's index, so a nested
// window is ranked by its outermost ancestor. A climb that ends at a node without a parent gives
// −1: the window is not under this canvas.
int32_t ZelkW5J72Test::PlaceOf(const Engine::Ui::Box& window) const
{
    const Engine::Node* node = &window.MyNode();
    while (node->Parent() && node->Parent().Get() != &client->ui->canvas->MyNode())
        node = node->Parent().Get();
    return node->Parent() ? node->SiblingIndex() : -1;
}

/// Nothing that lies below the bar shines through it, be it as bright as a white window.
Routine ZelkW5J72Test::SeeThrough(std::string what)
{
    constexpr double most = 4;
    // Takes the same view with a white sheet over the interface and without it, and compares the
    // bar's rectangle. An opaque bar looks alike both times; a see-through one would let the white
    // into the first picture and raise the mean change to 4 or more.
    const auto bright = UI::ZelkW5Ui::Stretch("Parlak", &client->ui->canvas->Box());
    UI::ZelkW5Ui::Img(bright, Engine::Color{1, 1, 1, 1});
    co_await DrawnFrame();
    const Engine::Picture with = Pixels::SeenBy(*client->cam);
    // The sheet must be gone before the next frame is drawn, or the second picture would still
    // hold it and the comparison would find no change.
    bright->MyNode().DestroyNow();
    co_await DrawnFrame();
    const double change =
        Pixels::Compare(with, Pixels::SeenBy(*client->cam), Judges::ScreenRect(HudPlaces::Instance->CastRect())).Mean;
    Check(change < most, Format("{0} çubuğun arkasından görünmüyor (opak plaka): ortalama |Δ| {1:0.00}", what, change));
}

// ---- friend and enemy

void ZelkW5J72Test::Spawn(uint32_t crid, uint32_t kind, Vec2 beside, int8_t side, bool isMonster, uint32_t guild) const
{
    // Monster data derives from the NPC data, so a monster gets its HP first and is then held
    // through the base, where the common fields are set once for both.
    std::shared_ptr<Protocol::Game::FuncNpcInitData> init;
    if (isMonster) {
        const auto monster = std::make_shared<Protocol::Game::MonsterInitData>();
        monster->HP = 100;
        init = monster;
    } else {
        init = std::make_shared<Protocol::Game::FuncNpcInitData>();
    }
    // Start and destination are the same point, so the unit has nowhere to walk. The flat offset's
    // Y goes to the world's Z.
    init->PosX = init->DestX = Here().X + beside.X;
    init->PosZ = init->DestZ = Here().Y + beside.Y;
    init->GameSide = side;
    init->Scaling = 1;
    // Filled in for monsters too: Owners needs this to show that a guild given at spawn yields a
    // line over an NPC but none over a monster.
    init->NpcFactionId = guild;
    init->Scene = Protocol::Game::SceneId::Create(1, 0);
    Net::NpcObjectEvent event{.Init = init};
    event.Payload.Crid = crid;
    event.Payload.ExcelId = kind;
    event.Payload.ActorIdOverride = isMonster ? MonsterFigure : KeeperFigure;
    Inject(event);
}

// Meet leaves its monster selected and under the camera, so after both meetings the selection is
// cleared, the units are removed and the camera returns to the player before Owners spawns its
// own.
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

// The relation is the expected answer and is not given to the client: it chooses which rules and
// report texts apply. The client has to reach the same answer from the spawned data by itself.
Routine ZelkW5J72Test::Meet(uint32_t crid, ZelkHedefHalka::Iliski relation)
{
    const bool isEnemy = relation == ZelkHedefHalka::Dusman;
    const Npc monster = client->FindNpc(crid);
    Check(monster && monster->isMonster,
          Format(isEnemy ? "KÖTÜ taraf canavar {0} «{1}» doğdu" : "İYİ taraf canavar {0} «{1}» doğdu", isEnemy ? Enemy : Friend,
                 monster ? monster->displayName : ""));
    if (!monster)
        co_return;
    client->combat->SelectTarget(monster);
    co_await Seconds(0.5);
    const auto hud = ZelkW5HudTarget::Instance;
    const bool isRed = hud->TargetRedRingShown();
    const auto ring = ZelkHedefHalka::Instance->Renk();
    // The red ring is demanded of an enemy here; for a friend this check leaves it open, and the
    // next one demands that it is missing.
    Check(hud->TargetShown() && !hud->TargetPercentText().empty() && (!isEnemy || isRed),
          isEnemy ? Format("saldırılan canavar → canavar çerçevesi + kırmızı halka ({0})", isRed)
                  : Format("dost canavar → canavar çerçevesi (CKeenMonsterDlg; yüzde «{0}», ad «{1}»)", hud->TargetPercentText(),
                           Bare(hud->TargetText())));
    if (!isEnemy)
        Check(!isRed, Format("dost canavarda kırmızı (düşman) halka yok ({0})", isRed));
    Check(ring == relation,
          Format(isEnemy ? "ayak halkası kırmızı (55119, {0})" : "ayak halkası yeşil (55123, ilişki {0})", ring));
    const std::string colour = Engine::Ui::Markup::Hex(isEnemy ? Game::ZelkLabel::MonsterRed : Game::ZelkLabel::NpcGreen);
    // The raw text carries its colour as markup, so the hex digits are looked for inside it.
    Check(monster->label && Base::Contains(monster->label->text->Text(), colour),
          (isEnemy ? "düşman canavarın adı canavar renginde #" : "dost canavarın baş üstü adı işlev NPC'si renginde #") + colour);
    client->camRig->target = &monster->MyNode();
    client->camRig->SnapNow();
    co_await Shot(isEnemy ? "05_dusman_canavar" : "04_dost_canavar");
}

// ---- who holds a post

Routine ZelkW5J72Test::Hold(uint32_t crid, uint32_t guild, uint32_t rank)
{
    constexpr uint16_t faction = 109;
    // Guild and rank are packed into one raw value, so a change of holder sends both; a caller
    // that leaves the rank out sends NoGuild for it. The frames afterwards let callers read the
    // line as soon as Hold returns.
    Inject(Net::PropUpdateEvent{.Crid = crid,
                                .Props = {{.Id = faction, .Raw = Protocol::Game::ArchiveExtensions::Pack(guild, rank)}}});
    co_await Frames(4);
}

std::string ZelkW5J72Test::LineOver(uint32_t crid) const
{
    // Refreshed before reading, so that a check does not depend on when the visual would next
    // redraw. Bare leaves the plain words, which is why the colour is checked on DrawnNpcCorps
    // directly.
    modules->Title->Visual->Refresh();
    return Bare(modules->Title->Visual->DrawnNpcCorps(crid));
}

// Follows the guild line from spawn through changes of holder and hiding to its removal. The steps
// build on each other: the cases leave lines over Held and Free, which the position check and
// Hidden need.
Routine ZelkW5J72Test::Owners()
{
    const auto visual = modules->Title->Visual;
    undo.Setting("ui_HideOtherPlayerCorps", 0);
    undo.Setting("ui_HideNPCName", 0);
    // The list goes in before the units because spawn data and updates name a guild by number
    // alone. 300 finds its name here; 999 is not listed, which gives the case of a nameless
    // holder.
    Inject(Net::RawGameEvent{.Msg = Protocol::Game::CorpsMessages::Id2Name(
                                 37, {{.Id = Known, .Name = GuildName}, {.Id = 100, .Name = "kartalyuvasi"}})});
    Spawn(Held, Keeper, {-3.2f, 1.2f}, 1, false, Known);
    Spawn(Free, Keeper, {0.2f, 1.8f}, 1, false);
    Spawn(Guardian, Friend, {3.4f, 1.2f}, 1, true, Known);
    Spawn(Flag, Friend, {5.6f, 0.4f}, 1, true);
    co_await Frames(2);
    const std::string occupied = Wording(24886, {GuildName});
    Check(LineOver(Held) == occupied,
          Format("işgal NPC'si (init lonca {0}) → «{1}» (beklenen «{2}», 24886)", Known, LineOver(Held), occupied));
    // In hex, FF, DB and 12 are 255, 219 and 18.
    Check(visual->DrawnNpcCorps(Held).starts_with("<color=#FFDB12>"), "renk ui_BBColorDesFaction RGB(255, 219, 18)");
    Check(LineOver(Guardian).empty(), "canavarın init loncası sahne 169 dışında plakaya çıkmaz («" + LineOver(Guardian) + "»)");

    struct Case {
        uint32_t Crid, Guild, Rank;
        std::string Wanted;
        const char* What;
    };
    // Guild 300 reads differently by unit: its name in 【】 over the monster Guardian, the whole
    // sentence of 24886 over the NPC Held. Rank 0 adds nothing to either. The braces in the last
    // text are doubled because it passes through Format, which prints them singly.
    const Case cases[] = {{Free, Nobody, NoGuild, Wording(24882), "kimse işgal etmemiş (12109 −2) → «{0}» (24882)"},
                          {Guardian, Known, 0, Format("【{0}】", GuildName),
                           "canavar (bayrak / muhafız) 12109 lonca 300 → «{0}» (【ad】, rütbe eki yok)"},
                          {Flag, Unknown, NoGuild, Wording(91881), "canavar, lonca adı yok → «{0}» (91881)"},
                          {Held, Known, 0, occupied, "NPC 12109 {{300, 0}} → rütbe eki yok «{0}»"}};
    for (const Case& each : cases) {
        co_await Hold(each.Crid, each.Guild, each.Rank);
        Check(LineOver(each.Crid) == each.Wanted, Format(each.What, LineOver(each.Crid)));
    }
    for (const uint32_t crid : {Held, Free}) {
        constexpr float most = 9;    // of 1080
        const auto line = visual->NpcCorpsText(crid), name = client->FindNpc(crid)->label->text;
        const auto placeOf = [this](const Engine::Ui::WorldLabel& text) {
            return ZelkPlakaTitremeTest::TextRect(*client->cam, text, Engine::Screen::Width(), Engine::Screen::Height()).rect;
        };
        // The line's lower edge less the name's top, scaled to a height of 1080: on a screen 2160
        // high, 12 pixels count as 6. Without a line the gap is −1, and the range is tested first,
        // so the check fails before it would read through the null pointer.
        const float gap = line ? (placeOf(*line).Y - placeOf(*name).Top()) * 1080 / float(Engine::Screen::Height()) : -1;
        Check(gap >= 0 && gap <= most && line->FontSizeInUse() == name->FontSizeInUse(),
              Format(
                  "satır NPC plakasının («Levha») çocuğu, adın / unvanın üstünde, ad yazı tipinde; boşluk 0–9 px (1080): {0:0.0}",
                  gap));
    }
    co_await Shot("06_isgal_npc");
    client->camRig->target = &client->FindNpc(Guardian)->MyNode();
    client->camRig->SnapNow();
    co_await Frames(3);
    co_await Shot("07_isgal_canavar");
    client->camRig->target = &client->Self->MyNode();
    client->camRig->SnapNow();
    // Runs while Held still has a holder; once that is cleared, its first check would find no
    // line.
    co_await Hidden();
    co_await Hold(Held, NoGuild);
    Check(LineOver(Held).empty(), "12109 {−1} → satır kalktı");
    for (const uint32_t crid : {Held, Free, Guardian, Flag})
        Inject(Net::ObjRemovedEvent{.Crid = crid});
    co_await Frames(2);
    Check(!visual->NpcCorpsText(Held) && !modules->Guild->Others.contains(Free), "NPC'ler gidince satırlar ve kayıtlar silindi");
}

// Tries one setting at a time. Undo puts the first back before the second is set, so the empty
// lines at the end can be laid to the second alone.
Routine ZelkW5J72Test::Hidden()
{
    Restores settings;
    settings.Setting("ui_HideNPCName", 1);
    co_await Frames(4);
    Check(!client->FindNpc(Held)->label->text->Enabled() && !LineOver(Held).empty(),
          "NPC adı gizli → veldran satırı kalır (bShowTile ≠ bShowCorpsName)");
    settings.Undo();
    settings.Setting("ui_HideOtherPlayerCorps", 1);
    co_await Frames(2);
    Check(LineOver(Held).empty() && LineOver(Free).empty(), "ui_HideOtherPlayerCorps → NPC satırları gizli");
}

}
