/*
 * Plays a last stand with no live server: it builds zone states for chosen moments of the battle,
 * hands them and flag events to the battle module, and checks what the card, radar, world map,
 * wall, warning and overhead flag then show. Steps runs the routines in sequence on shared fields,
 * and later ones build on what earlier ones left behind, so their order matters. The battle's time
 * comes from the season stage, while the pauses give the interface real time to follow. Several
 * checks demand silence, because those notices have to come from the server.
 */
#include "Base/Clock.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Season/LastStandRules.h"
#include "Features/Season/ZelkLastStandWall.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Travel/ZelkGather.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudCast.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Season/ZelkW5BattleCard.h"
#include "UI/Season/ZelkW5LastStandUi.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Talvor;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;

/// The last stand on the battlefield: its zone, its flag, and what the player sees of both.
class ZelkW5J63Test final : public Scenario {
    Routine Steps() override;
    Routine SilentServer();
    Routine BeforeIt();
    Routine Begin();
    Routine Leave();
    Routine RivalTakesFlag();
    Routine Gather();
    Routine OwnFlag();
    Routine FinalZone();
    Routine LowQuality();

    void NewModule();
    void Stand(Vec2 at);
    Vec2 Ahead() const;    // where the camera looks
    // A place about 5 m to the side and 1.5 m further along the view, so that a second figure is
    // in sight and not hidden behind the player. Looking along (0, 1), the offset is (-5, 1.5).
    Vec2 Beside(Vec2 at) const { return at + Vec2{-5 * Ahead().Y + 1.5f * Ahead().X, 5 * Ahead().X + 1.5f * Ahead().Y}; }
    // Asks the rules for the radius at this moment. While a phase shrinks the zone, two calls give
    // different values, so a place derived from it fits only the time of the call.
    float Radius() const { return LastStandRules::Zone(_battle->State.get(), _battle->ServerNowExact()).Radius; }
    // The module gets a clone, so the caller's state stays its own and can be changed and applied
    // again.
    void Apply(const LastStandState& state) const { _battle->Apply(state.Clone()); }
    bool Said(const std::string& text) const { return SeasonStage::Has(_ui->Said, text); }
    std::string Line(int32_t index) const;
    void CheckHead(uint32_t carrier, const std::string& text);
    Routine BannerGone()
    {
        return Await([this] { return !_ui->BannerShown(); }, 6);
    }

    // Must exist before NewModule, which takes both the module and its clock from it.
    std::unique_ptr<SeasonStage> _season;
    // Points to the module put last; NewModule sets it anew, so no routine may keep an older copy
    // of the pointer.
    ZelkTalvorBattle* _battle = nullptr;
    Ref<UI::ZelkW5LastStandUi> _ui;
    // The latest place chosen inside the zone. Leave comes back to it, and OwnFlag uses it as the
    // place where the flag is taken.
    Vec2 _inside;
    // The player's life as a fraction, read by the interface through HpHook. Leave lowers it in
    // steps of 0.02 to imitate the damage outside the zone.
    float _hp = 0.92f;
};

namespace {

// The 480 s are three shrinking phases of 120 s and a last one of 120 s in which the zone stands
// still.
constexpr int64_t Begins = 1795281120, Ends = Begins + 480;    // of the last stand, and of the battle
constexpr uint32_t Self = 2129421057, Other = Self + 1, RunnerGid = 900631;
// The two centres are 6 m apart on each axis, so the zone also moves sideways during phase 3 and a
// mix-up of old and new centre shows.
constexpr Base::Vec2 Centre{256, 256}, LastCentre{262, 250};
constexpr float LastRadius = 45;
// Also serves as the last index into the radius and damage tables of StateOf, so those tables must
// grow with the number of phases.
constexpr uint8_t Final = LastStandPhase::Final(3);
constexpr const char *RunnerName = "Gülşığın", *RivalName = "Şükrüye";
constexpr int32_t Field = 57;

const Scenario::Entry<ZelkW5J63Test> w5J63Test({.Switch = "-zelkW5J63Test",
                                                .Tag = "[W5-J63]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Scene = Field,
                                                          .Place = {256, 420},
                                                          .Name = RunnerName,
                                                          .Level = 42,
                                                          .Crid = Self,
                                                          .GlobalId = RunnerGid,
                                                          .CameraDistance = 17,
                                                          .Detail = "çevrimdışı J63 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j63_",
                                                .Folder = "j63_ekran",
                                                .CountsGlyphs = true});

/// The phases shrink the zone one after the other, two minutes each.
LastStandState StateOf(int64_t now, uint8_t phase)
{
    // Indexed by phase. The next entry is where the phase ends: phase 2 begins at 190 and shrinks
    // to 110.
    constexpr float radii[] = {300, 300, 190, 110, LastRadius};    // at the beginning of each
    constexpr uint8_t damage[] = {0, 2, 4, 8, 8};
    LastStandState state{.ServerNowUnix = now, .Phase = phase, .LastStandStartUnix = Begins, .BattleEndUnix = Ends};
    state.Camps = {{LastStandCamp::Red, 67, 64, 8, 40}, {LastStandCamp::Blue, 444, 448, 8, 40}};
    state.ScoreRed = 1240;
    state.ScoreBlue = 980;
    // Only in phase 3 do the two differ: it starts around Centre and ends around LastCentre.
    // Earlier phases keep Centre for both, and the final one keeps LastCentre.
    const Base::Vec2 centre = phase == Final ? LastCentre : Centre, next = phase >= 3 ? LastCentre : Centre;
    state.Cx = centre.X;
    state.Cz = centre.Y;
    state.R = radii[phase];
    state.Nx = next.X;
    state.Nz = next.Y;
    // The index is capped because the final phase has no successor; it names its own radius of 45
    // as the next one.
    state.Nr = radii[std::min<size_t>(phase + 1, Final)];
    // Phase 1 starts at Begins, phase 2 at Begins + 120, the final one at Begins + 360. The moment
    // passed as now should lie within the window of the phase passed with it.
    state.ShrinkStartUnix = Begins + (phase - 1) * 120;
    // An empty window in the final phase means that nothing shrinks any more.
    state.ShrinkEndUnix = phase == Final ? state.ShrinkStartUnix : state.ShrinkStartUnix + 120;
    state.DamagePct = damage[phase];
    // Turns false only in the final phase; FinalZone expects the notice about the closed camps
    // from this change.
    state.CampSafe = phase != Final;
    // The flag lies in the middle by default. Callers that need another situation overwrite these
    // fields before they apply the state.
    state.Flag = FlagState::Center;
    state.Fx = Centre.X;
    state.Fz = Centre.Y;
    return state;
}

}

// Puts a fresh module on the stage, so that nothing from an earlier one, such as a refused
// request, carries over. The scene hook makes it believe it is on the battlefield. The clock
// starts 192 s before the last stand, which is 03:12 on the card; BeforeIt checks for "03:1", so
// it may lose about two seconds before the text no longer fits.
void ZelkW5J63Test::NewModule()
{
    _battle = &_season->Put<ZelkTalvorBattle>();
    _battle->SceneHook = [] { return Field; };
    _battle->NowSource = _season->UnixFrom(Begins - 192);
}

// Drops the height from the camera's direction and scales the rest to length 1, so that callers
// can multiply it by metres. The camera must not look straight down, or there would be no
// horizontal part left to scale.
Base::Vec2 ZelkW5J63Test::Ahead() const
{
    const Engine::Vec3 forward = client->cam->MyNode().Forward();
    const Vec2 ahead{forward.X, forward.Z};
    return ahead / ahead.Length();
}

// Moves the player and the camera's target to the same spot, with the ground height for the
// target. The snap comes last, so that the camera jumps to the new target instead of travelling
// there during the following checks and pictures.
void ZelkW5J63Test::Stand(Vec2 at)
{
    client->Self->Place(at.X, at.Y, 0);
    client->camRig->target->SetPosition({at.X, client->HeightAt(at.X, at.Y), at.Y});
    client->camRig->SnapNow();
}

// Any index other than 1 or 2 gives the third line.
std::string ZelkW5J63Test::Line(int32_t index) const
{
    const auto& card = _ui->Card;
    return SeasonStage::Plain(index == 1 ? card->Line1() : index == 2 ? card->Line2() : card->Line3());
}

void ZelkW5J63Test::CheckHead(uint32_t carrier, const std::string& text)
{
    Check(_ui->HeadCarrier == carrier && _ui->HeadFlag && _ui->HeadFlag->MyNode().Active(), "baş üstü: " + text);
}

Routine ZelkW5J63Test::Steps()
{
    Check(Game::ZelkBattleScenes::ABattleScene() == Field, Format("A-savaş alanı sahnesi {0}", Field));
    co_await Await([] { return bool(UI::ZelkW5LastStandUi::Instance); }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5LastStandUi::Instance;
    Check(_ui && _ui->Card && _ui->RadarZone, "J63 arayüzü kuruldu (kart, radar halkası)");
    // The routines below use the card without asking again, so the scenario ends here if it is
    // absent.
    if (!_ui || !_ui->Card)
        co_return;
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = RunnerGid, .Name = RunnerName, .Crid = Self});
    // From here on the interface reads life from _hp and not from the player, so only this class
    // decides when damage is seen.
    undo.Set(UI::ZelkW5LastStandUi::HpHook, [this] { return _hp; });
    // SilentServer leaves a disabled module behind and BeforeIt replaces it, after which one
    // module serves to the end. RivalTakesFlag brings in the rival whom FinalZone looks up by
    // name, and the delivery in OwnFlag gives the red score that FinalZone repeats.
    co_await SilentServer();
    co_await BeforeIt();
    co_await Begin();
    co_await Leave();
    co_await RivalTakesFlag();
    co_await Gather();
    co_await OwnFlag();
    co_await FinalZone();
    co_await LowQuality();
    // Any scene but the battlefield will do. The tick makes the module read the hook at once, and
    // then every sign of the last stand has to disappear, whether or not it was ever created.
    _battle->SceneHook = [] { return 1; };
    _battle->Tick(0);
    co_await Seconds(0.4);
    Check(!_ui->Visible() && !_ui->Card->Shown() && !(_ui->Wall && _ui->Wall->MyNode().Active())
              && !(_ui->HeadFlag && _ui->HeadFlag->MyNode().Active()) && !_ui->OutsideShown(),
          "sahne 57 dışı → hepsi kalktı");
}

Routine ZelkW5J63Test::SilentServer()
{
    Check(!ZelkTalvorBattle::ClientNotices, "ClientNotices kapalı (sözleşme §6: duyurular sunucudan)");
    NewModule();
    _battle->RequestState();
    // Passes the time allowed for an answer by one second on the stage's clock; it is not awaited.
    // The tick after it lets the module notice that nobody has answered.
    _season->Wait(ZelkTalvorBattle::AnswerSeconds + 1);
    _battle->Tick(0);
    co_await Seconds(0.4);
    Check(_battle->Avail == TalvorAvail::Disabled && !_battle->Active() && !_ui->Visible(),
          "19911 cevapsız (sunucuda kapalı) → J63 görünmez");
    Check(!_ui->Card->Shown() && !_ui->RadarZone->MyNode().Active() && !(_ui->Wall && _ui->Wall->MyNode().Active())
              && !_ui->OutsideShown(),
          "kart / radar halkası / duvar / uyarı yok (orijinal savaş alanı)");
    co_await Shot("00_kapali");
}

Routine ZelkW5J63Test::BeforeIt()
{
    constexpr float wholeField = 500;
    NewModule();
    _battle->RequestState();
    // The answer carries the id of the request just made, so RequestState has to come first.
    // Radius and target radius are equal, which describes a field that is not shrinking, and the
    // phase end gives the card its countdown to the last stand.
    _battle->Inject(Protocol::Game::TalvorMessages::BattleState(_battle->LastRequestId(), {.CenterX = Centre.X,
                                                                                           .CenterZ = Centre.Y,
                                                                                           .Radius = wholeField,
                                                                                           .TargetRadius = wholeField,
                                                                                           .PhaseEndUnix = Begins,
                                                                                           .RedScore = 1240,
                                                                                           .BlueScore = 980}));
    co_await Seconds(0.6);
    Check(_battle->Active() && _ui->Visible() && _ui->Card->Shown(), "14920 (D13 4f600e9d, 55 B) → kart görünür");
    Check(Line(1) == "Kızıl Ordu 1.240  –  980 Mavi Ordu", "skor «" + Line(1) + "»");
    Check(Line(2).empty() && Line(3).starts_with("Son Çatışma 03:1") && _ui->Card->Height() < 92,
          "bayrak verisi yok (D13 2a) → bayrak satırı gizli; «" + Line(3) + "»");
    Check(!_ui->RadarZone->MyNode().Active() && !(_ui->Wall && _ui->Wall->MyNode().Active()),
          "Son Çatışma öncesi halka / duvar yok");
    const auto card = _ui->Card->Rect();
    Check(card->MyNode().Parent() == &UI::HudPlaces::Instance->TrackerRect()->MyNode() && std::abs(card->Position().Y) < 1,
          "kart sağ sütunun en üstünde");
    co_await Shot("01_bekleme");
}

Routine ZelkW5J63Test::Begin()
{
    LastStandState state = StateOf(Begins + 110, 1);
    // The state starts without a flag and the event after it brings one. This way the card's flag
    // line is shown to follow the event and not the state.
    state.Flag = FlagState::None;
    Apply(state);
    _battle->ApplyFlag({.Kind = FlagEventKind::Spawned, .X = Centre.X, .Z = Centre.Y, .TimeUnix = Begins + 110});
    // Stands 13 m inside the edge, although 10 s of the phase are left. If the zone shrinks
    // evenly, the radius is now about 199, so the place is about 186 m from the centre and still
    // within the 190 at which the phase ends.
    Stand(_inside = Centre + Ahead() * (Radius() - 13));
    co_await Seconds(0.8);
    Check(_ui->BannerShown() && SeasonStage::Plain(_ui->BannerTitleText()) == "SON ÇATIŞMA",
          "Son Çatışma şeridi «" + _ui->BannerTitleText() + "»");
    Check(!Said(UI::LastStandTexts::T("N_SPAWN")) && Said(UI::LastStandTexts::T("N_START")),
          "② bant + sohbet: «Son Çatışma başladı»; 19476 «belirdi» istemci üretmez (sunucu 13402, §6)");
    Check(Line(3).starts_with("Evre 1/3 · alan daralıyor 00:") && Line(2) == UI::LastStandTexts::T("FLAG_CENTER"),
          "kart «" + Line(2) + "» / «" + Line(3) + "»");
    Check(_ui->RadarZone->MyNode().Active(), "radar: alan halkası");
    Check(_ui->RadarFlag && _ui->RadarFlag->MyNode().Active(), "radar: bayrak madalyonu (ortada)");
    const auto wall = _ui->Wall;
    // The zone goes on shrinking between drawing the wall and asking the rules, hence the wide
    // tolerance. FinalZone, where the radius is fixed, allows only 0.5.
    Check(wall && wall->MyNode().Active() && wall->HasMaterial() && std::abs(wall->ShownRadius - Radius()) < 1.5f,
          Format("dünya: alan duvarı r {0:0.0} (beklenen {1:0.0})", wall ? wall->ShownRadius : 0, Radius()));
    Check(!_ui->OutsideShown(), "alan içinde → uyarı yok");
    keepFloating = true;
    co_await Shot("02_baslangic");
    Check(_ui->RadarZone->LastDashes > 11 && _ui->RadarZone->LastNext,
          Format("radar: kesik çizgi ({0}), sonraki alan altın çizgi", _ui->RadarZone->LastDashes));
    const Engine::Rect banner = Judges::ScreenRect(_ui->BannerRect);
    const Engine::Rect band = Judges::ScreenRect(UI::ZelkW5PublicBand::Instance->Activity.Band);
    // Y is the lower edge of a rectangle and Top its upper one, with screen heights growing
    // upwards. The banner's lower edge must therefore lie more than 2 above the band's upper edge.
    Check(banner.Y > band.Top() + 2,
          Format("şerit ② bandın üstünde, çakışmaz (ekran: şerit alt {0:0}, bant üst {1:0})", banner.Y, band.Top()));
    keepFloating = false;

    const auto map = client->ui->WorldMap;
    map->Toggle();
    co_await Seconds(0.6);
    co_await Shot("03_harita");
    Check(map->Open() && _ui->MapZone && _ui->MapZone->MyNode().Active() && _ui->MapZone->LastNext && _ui->MapFlag
              && _ui->MapFlag->MyNode().Active(),
          "büyük harita: alan + sonraki alan + bayrak + teslim noktaları");
    // Closes the map again, so that the following routines see the field.
    map->Toggle();
    co_await Frames(1);
}

Routine ZelkW5J63Test::Leave()
{
    co_await BannerGone();
    // The counter runs on through the whole scenario, so only the difference to this value counts.
    const int32_t pops = _ui->DamagePops;
    // The far side of the zone, 9 m beyond the edge. The shrinking edge moves away from this
    // place, so the player stays outside however long the steps take.
    Stand(Centre - Ahead() * (Radius() + 9));
    co_await Seconds(0.3);
    // Two separate drops of 0.02, with a pause after each so that the interface sees them as two.
    // They match the 2 percent of phase 1, and the check below wants at least two numbers floating
    // up.
    _hp = 0.90f;
    co_await Seconds(0.25);
    _hp = 0.88f;
    co_await Seconds(0.2);
    Check(_ui->OutsideShown() && _ui->VignetteAlpha() > 0.2f,
          Format("alan dışı: kırmızı kenar (alfa {0:0.00}) + uyarı", _ui->VignetteAlpha()));
    const std::string body = SeasonStage::Plain(_ui->WarnBody());
    const std::string start = "Saniyede −%2 can · alana dönmek için ";
    // After the fixed beginning a digit must follow, the distance back to the zone. The index is
    // capped at the last character, so a body that ends right after the beginning is not read past
    // its end.
    Check(SeasonStage::Plain(_ui->WarnTitle()) == "ALAN DIŞINDASIN" && body.starts_with(start) && body.ends_with(" m")
              && std::isdigit(body[std::min(start.size(), body.size() - 1)]),
          "«" + _ui->WarnTitle() + "» / «" + body + "»");
    Check(_ui->DamagePops - pops > 1, Format("can düşüşü → «−%2 can» ({0})", _ui->DamagePops - pops));
    const auto& band = UI::ZelkW5PublicBand::Instance->Activity.Band;
    Check(Judges::ScreenRect(_ui->WarnRect).Top() <= Judges::ScreenRect(band).Y + 0.5f, "uyarı ② bandın altında (çakışmaz)");
    co_await Shot("04_alan_disi");
    Stand(_inside);
    co_await Seconds(0.3);
    Check(!_ui->OutsideShown(), "alana dönünce uyarı kalkar");
    co_await BannerGone();
}

Routine ZelkW5J63Test::RivalTakesFlag()
{
    Apply(StateOf(Begins + 125, 2));
    // The new phase has a smaller zone, so the place is chosen afresh, 24 m inside the edge; the
    // flag steps up to OwnFlag happen around it.
    Stand(_inside = Centre + Ahead() * (Radius() - 24));
    const Vec2 rival = Beside(_inside);
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = RivalName;
    init->Profession = Protocol::Game::Profession(1);
    init->Level = 44;
    // Position and destination are the same, so the rival has nowhere to walk and stays beside the
    // player.
    init->PosX = init->DestX = rival.X;
    init->PosZ = init->DestZ = rival.Y;
    Inject(Net::PlayerObjectEvent{.Crid = Other, .Init = init});
    co_await Seconds(0.6);
    FlagEvent taken{FlagEventKind::Picked, LastStandCamp::Blue, Other, RivalName, rival.X, rival.Y};
    _battle->ApplyFlag(taken);
    co_await Seconds(0.6);
    Check(Line(2) == Format("Bayrak: {0} (Mavi Ordu)", RivalName), "kart «" + Line(2) + "»");
    Check(!Said(UI::LastStandTexts::T("N_PICK", "Mavi Ordu", RivalName)), "19488 istemci üretmez (sunucu duyurusu, §6)");
    CheckHead(Other, std::string(RivalName) + "'nin üstünde mavi bayrak");
    keepFloating = true;
    co_await Shot("05_rakipte");
    taken.Kind = FlagEventKind::Dropped;
    // For a dropped flag the time is when its countdown ends, here 10 s ahead. The flag is left on
    // the ground for Gather.
    taken.TimeUnix = _battle->ServerNow() + 10;
    _battle->ApplyFlag(taken);
}

Routine ZelkW5J63Test::Gather()
{
    constexpr uint8_t byHand = 0;
    constexpr float seconds = 3;
    World::ZelkGather* const gather = Systems::ZelkSystems::Instance->Gather();
    const auto message = Protocol::Game::GatherMessages::DoCollection(Self, byHand, seconds, Self + 239);
    // Comes in as if the server had let the player start collecting. The bar lasts 3 s, so it has
    // to be caught while it runs.
    Inject(Net::RawGameEvent{.Msg = message, .Nucl = Protocol::Game::Nucl::NUCL_DO_COLLECTION, .NuclCrid = Self});
    const auto hud = UI::ZelkW5HudCast::Instance;
    co_await WaitFor(
        [&] { return hud->CastShown() && SeasonStage::Plain(hud->CastShownText()) == UI::LastStandTexts::T("PICKING"); }, 4,
        "bayrak alma: orijinal toplama çubuğu «" + UI::LastStandTexts::T("PICKING") + "»");
    co_await Shot("06a_aliyor");
    // Ends the collecting by hand; OwnFlag reports the pickup itself with an event of its own.
    gather->Interrupt("tezgâh");
}

Routine ZelkW5J63Test::OwnFlag()
{
    const FlagEvent taken{FlagEventKind::Picked, LastStandCamp::Red, Self, RunnerName, _inside.X, _inside.Y};
    _battle->ApplyFlag(taken);
    co_await Seconds(0.6);
    Check(Line(2) == UI::LastStandTexts::T("FLAG_MINE") && !Said(UI::LastStandTexts::T("SLOW")),
          "kart «" + Line(2) + "» (13386 durum 124 ipucunda; sohbete istemci yazmaz)");
    CheckHead(Self, "benim üstümde kırmızı bayrak");
    Check(_ui->RadarHome && _ui->RadarHome->MyNode().Active(), "radar: kendi teslim noktam (kenarda yön)");
    co_await Shot("06_sende");

    // The same event with a new kind, a slightly shifted place and an end 9 s from now.
    FlagEvent dropped = taken;
    dropped.Kind = FlagEventKind::Dropped;
    dropped.X += 2;
    dropped.Z += 1;
    dropped.TimeUnix = _battle->ServerNow() + 9;
    _battle->ApplyFlag(dropped);
    co_await Seconds(1.1);
    // After 1.1 s of the 9 there are 7.9 left, which reads 00:08 or 00:07 depending on rounding
    // and on the frame.
    const bool counts =
        Line(2) == UI::LastStandTexts::T("FLAG_GROUND", "00:08") || Line(2) == UI::LastStandTexts::T("FLAG_GROUND", "00:07");
    Check(counts && !Said(UI::LastStandTexts::T("N_DROP_SELF")),
          "kart «" + Line(2) + "»; 19477 orijinal 13875 {20} yolundan (tekrar yok)");
    Check(!(_ui->HeadFlag && _ui->HeadFlag->MyNode().Active()), "bayrak düşünce baş üstü kalkar");
    co_await Shot("07_yerde");

    // The flag must be carried again before it can be delivered. The delivery adds 1000 to red,
    // 1.240 + 1.000 = 2.240, while blue stays at 980. The next flag is 60 s away, so its time
    // begins with 0 as 01:00 and as 00:59.
    _battle->ApplyFlag(taken);
    _battle->ApplyFlag({FlagEventKind::Delivered, LastStandCamp::Red, Self, RunnerName, 67, 64, 1000, _battle->ServerNow() + 60});
    co_await Seconds(0.6);
    Check(Line(1) == "Kızıl Ordu 2.240  –  980 Mavi Ordu" && Line(2).starts_with("Kızıl Ordu teslim etti · yenisi 0"),
          "kart «" + Line(1) + "» / «" + Line(2) + "»");
    Check(!Said(UI::LastStandTexts::T("N_DELIVER_1", RunnerName)), "19495 teslim duyurusu istemciden değil (sunucu, tek satır)");
    co_await Shot("08_teslim");
}

Routine ZelkW5J63Test::FinalZone()
{
    // Steps through the phases one by one to draw out the notice of each. No frame passes before
    // the check, so Apply itself has to raise them.
    Apply(StateOf(Begins + 130, 2));
    Apply(StateOf(Begins + 250, 3));
    Check(Said(UI::LastStandTexts::T("N_PHASE", 2, 3)) && Said(UI::LastStandTexts::T("N_PHASE", 3, 3)), "evre 2/3, 3/3 → ② bant");
    const Vec2 own = LastCentre + Ahead() * (LastRadius - 11), rival = Beside(own);
    // 90 s before the end is 30 s into the final phase. The red score repeats the delivered 2240,
    // because StateOf would set it back to 1240.
    LastStandState state = StateOf(Ends - 90, Final);
    state.ScoreRed = 2240;
    state.Flag = FlagState::Carried;
    state.Carrier = Other;
    state.CarrierCamp = LastStandCamp::Blue;
    state.CarrierName = RivalName;
    state.Fx = rival.X;
    state.Fz = rival.Y;
    Apply(state);
    Stand(own);
    // The state says where the flag is, but the rival's figure still stands at its old place; both
    // must agree for the picture.
    if (const auto avatar = FindOther(RivalName))
        avatar->Place(rival.X, rival.Y, 0);
    co_await Seconds(0.8);
    Check(Line(3) == "Son alan · bitiş 01:30" || Line(3) == "Son alan · bitiş 01:29", "kart «" + Line(3) + "»");
    Check(Said(UI::LastStandTexts::T("N_FINAL_SAFE")), "son alan: «kamp güvenli bölgeleri kapandı»");
    co_await Shot("09_son_alan");
    const auto zone = _ui->RadarZone;
    Check(!zone->LastNext && std::abs(_ui->Wall->ShownRadius - LastRadius) < 0.5f,
          Format("son alan: sonraki çizgi yok, duvar r {0:0.0}", _ui->Wall->ShownRadius));
    // Pixels per metre on the radar. A diameter of 180 px showing 90 m would give 2, and the ring
    // of 45 m would then need a radius of 90 px.
    const float scale = UI::ZelkW5HudRadar::Instance->RadarDiameter() / client->ui->MainHud->RadarView->viewMeters;
    Check(std::abs(zone->Radius - LastRadius * scale) < 0.5f,
          Format("radar ölçeği: halka {0:0.0} px = {1} m × {2:0.000} px/m (radar çapı / görüş metresi)", zone->Radius, LastRadius,
                 scale));
    // The distance to the edge, measured twice: on the radar from the ring's offset to its middle,
    // and in the world from the player's place. Standing 11 m inside the radius of 45 puts the
    // player 34 m from the centre, so both should give about 11.
    const float within = (zone->Radius - zone->Center.Length()) / scale, world = LastRadius - (LastCentre - Here()).Length();
    Check(within > 0 && !LastStandRules::Outside(_battle->State.get(), _battle->ServerNowExact(), Here())
              && std::abs(within - world) < 0.5f,
          Format("radar ölçüsü: merkez içinde {0:0.0} m (dünya {1:0.0} m)", within, world));
}

Routine ZelkW5J63Test::LowQuality()
{
    const auto wall = _ui->Wall;
    Restores quality;
    // The capture reads the current level now, before the next line changes it, so the restore
    // brings back the player's setting and not the low one.
    quality.Later([before = Engine::Quality::Current()] { Engine::Quality::SetCurrent(before); });
    Engine::Quality::SetCurrent(0);
    co_await Seconds(0.3);
    Check(std::abs(wall->ShownHeight - wall->LowHeight) < 0.01f,
          Format("düşük ayar: duvar {0} m (2 m gömülü; yer çizgisi + kısa perde)", wall->ShownHeight));

    constexpr int rounds = 5, each = 200;
    double best = 1e9;    // a round that the machine has disturbed tells nothing
    for (int round = 0; round < rounds; round++) {
        const auto begun = std::chrono::steady_clock::now();
        // The radius jumps around 45 and never repeats from one call to the next: 45.05, 44.96,
        // 45.07 and so on. A wall that skips unchanged values thus has to rebuild each time, and
        // the measured time is that of real work.
        for (int i = 0; i < each; i++)
            wall->Set(LastCentre, float(i) * 0.01f + (i % 2 == 0 ? 45.05f : 44.95f));
        best = std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count() / each);
    }
    Step(Format("duvar yeniden kurulumu: {0:0.000} ms / kare (128 dilim)", best));
    Check(best < 1, "duvar kurulumu < 1 ms / kare");
    co_await Shot("10_dusuk");
    keepFloating = false;
}

}
