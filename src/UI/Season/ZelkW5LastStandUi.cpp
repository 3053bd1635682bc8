/*
 * Frames and battle events drive the display. Each LateUpdate gathers the battle's state into one
 * Moment and passes it on to radar, map, wall and warning, then brings banner and head flag up to
 * date. When the battle stops being active, HideAll clears the screen once, and later frames only
 * tick the card. Flag events turn into notices, and phase changes into notices and the opening
 * banner. Build must have set the HUD before the first frame, because a component without one
 * destroys itself.
 */
#include "UI/Season/ZelkW5LastStandUi.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Features/Running.h"
#include "Features/Season/ZelkLastStandWall.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Travel/ZelkGather.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Season/TalvorNotices.h"
#include "UI/Season/ZelkW5BattleCard.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

#include <numbers>

namespace Zelk::UI {

using namespace HudParts;
using namespace Talvor;
using Engine::Time::Unscaled;
using ZelkW5Pieces::SetShown;

namespace {

constexpr bool InBand = true;

// Tracker, radar and the team flash rect must all be there; otherwise this call builds nothing.
const UiPart lastStandPart = OnHud<ZelkW5LastStandUi>([](const Ref<HudPlaces>& hud) {
    if (hud->TrackerRect() && hud->RadarRect() && ZelkW5HudRadar::Instance && ZelkW5HudRadar::Instance->TeamFlashRect())
        ZelkW5LastStandUi::Build(hud);
});

constexpr float FlashSeconds = 0.35f;

float Share(float value) { return std::clamp(value, 0.0f, 1.0f); }

void CoverScreen(Box& box)    // its parent keeps clear of notches
{
    // Both rects are measured in the parent's space, and the offsets are the gaps between their
    // edges. A parent that starts 40 to the right of the screen's edge gets -40, which stretches
    // the box back out to that edge.
    const Engine::Rect parent = box.Parent()->Area(), screen = RectIn(box.Canvas()->Box(), *box.Parent());
    box.SetOffsets({screen.X - parent.X, screen.Y - parent.Y}, {screen.Right() - parent.Right(), screen.Top() - parent.Top()});
}

// A plain function, so that Destroyed can recognise it in the hook by its address. It looks up
// Instance at each call and answers with an empty text when there is none.
std::string GatherLabel(const World::ZelkCollection& collection)
{
    return ZelkW5LastStandUi::Instance ? ZelkW5LastStandUi::Instance->FlagGatherLabel(collection) : "";
}

}

// The follower subscribes to both events of the battle it finds. The handlers hold a bare this, so
// they must not outlive the component; Destroyed therefore leaves the battle before anything else.
ZelkW5LastStandUi::ZelkW5LastStandUi()
    : _battle(&ZelkTalvorBattle::Get, [this](ZelkTalvorBattle& battle) {
          return AllOf(battle.Flag.Subscribe([this](const FlagEvent& e) { OnFlag(e); }),
                       battle.PhaseChanged.Subscribe([this](uint8_t from, uint8_t to) { OnPhase(from, to); }));
      })
{}

Ref<ZelkW5LastStandUi> ZelkW5LastStandUi::Build(const Ref<HudPlaces>& hud)
{
    const Ref<ZelkW5LastStandUi> ui = hud->MyNode().AddChild("W5SonCatisma")->Add<ZelkW5LastStandUi>();
    Instance = ui;
    ui->_hud = hud;
    using Base::Guard;
    // Each part is built under its own guard, so one that fails does not keep the others from
    // being built.
    Guard::Run("ZelkW5BattleCard", [&] { ui->Card = ZelkW5BattleCard::Build(hud); });
    Guard::Run("ZelkW5LastStandUi.Radar", [&] { ui->BuildRadar(); });
    Guard::Run("ZelkW5LastStandUi.Warning", [&] { ui->BuildWarning(); });
    Guard::Run("ZelkW5LastStandUi.Banner", [&] { ui->BuildBanner(); });
    ZelkK7Ui::GatherLabel = &GatherLabel;
    Base::Log::Info("{0}", "[W5-SONCATISMA] J63 kuruldu (kart, radar halkası, uyarı, şerit; sunucu 14920 {0} gelene dek gizli)");
    return ui;
}

void ZelkW5LastStandUi::Destroyed()
{
    _battle.Leave();
    // The head flag hangs on a carrier's plate and the map layer on the map, so they would not go
    // along with this node. The wall is made apart from it as well.
    for (const Ref<Engine::Component>& part :
         {Ref<Engine::Component>(Wall), Ref<Engine::Component>(HeadFlag), Ref<Engine::Component>(_mapLayer)})
        if (part)
            part->MyNode().Destroy();
    // If a newer one has already taken Instance, then Instance and the label hook belong to it and
    // must stay.
    if (Instance && Instance != this)
        return;
    Instance = {};
    // The hook is cleared only if it still holds this file's function; one that was put there
    // later is kept.
    if (const auto* const installed = ZelkK7Ui::GatherLabel.target<decltype(&GatherLabel)>();
        installed && *installed == &GatherLabel)
        ZelkK7Ui::GatherLabel = {};
}

Ref<ZelkGameClient> ZelkW5LastStandUi::Client()
{
    return ZelkW5Windows::Instance && ZelkW5Windows::Instance->Ui ? ZelkW5Windows::Instance->Ui->client : nullptr;
}

Ref<ZelkWorldMapUi> ZelkW5LastStandUi::WorldMap()
{
    return ZelkW5Windows::Instance && ZelkW5Windows::Instance->Ui ? ZelkW5Windows::Instance->Ui->WorldMap : nullptr;
}

void ZelkW5LastStandUi::LateUpdate()
{
    if (!_hud)
        return MyNode().Destroy();
    const ZelkTalvorBattle* const battle = _battle.Now();
    // The exchange stores the new state and returns the old, so the block runs only in the frame
    // where the two differ.
    if (const bool active = battle && battle->Active(); std::exchange(_visible, active) != active) {
        Base::Log::Info(active ? "[W5-SONCATISMA] Son Çatışma etkin (sahne 57)"
                               : "[W5-SONCATISMA] gizli (Talvor kapalı / savaş alanı dışında)");
        if (!active)
            HideAll();
        // Takes over how the camps stand at this moment. Whoever arrives after they have closed is
        // thus not told of it at the next phase.
        _campsSafe = !active || battle->State->CampSafe;
    }
    const uint32_t self = _visible ? battle->Link.SelfCrid : 0;
    // The card is ticked while hidden too, then with id 0, as HideAll does not touch it.
    if (Card)
        Card->Tick(battle, self);
    if (!_visible)
        return Engine::Rest();

    const LastStandState* const state = battle->State.get();
    const double now = battle->ServerNowExact();
    // The next circle matters while the zone shrinks or has yet to begin. Once the shrink is over
    // the radius below becomes -1, and radar and map get no next circle.
    const bool moves = LastStandRules::Shrinking(state, now) || battle->ServerNow() < state->ShrinkStartUnix;
    // State is a reference into the battle, so a Moment must not be kept beyond this call. Sharing
    // one Now makes the drawn circles and the warning's distance agree.
    const Moment moment{.State = *state,
                        .Now = now,
                        .Running = LastStandRules::Running(state),
                        .Zone = LastStandRules::Zone(state, now),
                        .Next = {{state->Nx, state->Nz}, moves ? state->Nr : -1},
                        .FlagIsMine = LastStandRules::FlagOf(state, self) == LastStandRules::FlagLine::Mine};
    UpdateRadar(moment);
    UpdateMap(moment);
    UpdateWall(moment);
    UpdateWarn(moment);
    UpdateBanner();
    UpdateHead(*state);
}

void ZelkW5LastStandUi::HideAll()
{
    for (const Ref<Box>& part : {BoxOf(RadarZone), _radarMarks, _mapLayer, WarnRect, BoxOf(_vignette), BoxOf(_pop), BannerRect})
        SetShown(part, false);
    if (Wall)
        Wall->Show(false);
    // At -1 the banner's time has already passed, and the last known life is below any real one,
    // so the first frame after a return cannot count as a loss.
    _bannerUntil = _lastHp = -1;
    SetHead(0, -1);
}

// ---- Outside the zone

void ZelkW5LastStandUi::UpdateWarn(const Moment& moment)
{
    constexpr float leastLoss = 0.0005f;
    if (!_pop)
        return;
    const Ref<Game::ZelkAvatar> self = Client() ? Client()->Self : nullptr;
    const bool outside = self && !self->Dead() && LastStandRules::Outside(&moment.State, moment.Now, self->Pos2());
    // Life is noted inside the zone as well. Otherwise whatever was lost there would pop up as
    // zone damage on the first step outside.
    const float hp = HpHook ? HpHook() : ZelkW5HudPlayer::Instance->HpFill(), before = std::exchange(_lastHp, hp);
    WarnRect->SetActive(outside);
    _vignette->Box().SetActive(outside);
    if (!outside)
        return _pop->Box().SetActive(false);

    const int32_t damage = LastStandRules::DamagePct(&moment.State);
    // Rounded up, so that someone 0.2 metres out reads 1 and not 0.
    const int32_t meters = Base::ToInt(std::ceil(LastStandRules::DistanceIn(&moment.State, moment.Now, self->Pos2())));
    if (_warned.Changed({damage, meters})) {
        _warnTitle->SetText(ZelkW5Ui::Up(LastStandTexts::T("OUT_TITLE")));
        _warnBody->SetText(LastStandTexts::T("OUT_BODY", damage, meters));
    }
    // Tiny changes are ignored: a fall from 0.8 to 0.7996 shows nothing, one to 0.79 flashes and
    // pops.
    if (hp >= 0 && hp < before - leastLoss) {
        _flashUntil = Unscaled() + FlashSeconds;
        Pop(LastStandTexts::T("OUT_DMG", damage));
    }
    // Breathes between 0.26 and 0.38 once a second.
    const float pulse = float(0.32f + 0.06f * std::sin(2 * std::numbers::pi_v<float> * Unscaled()));
    // A flash starts at 0.45 + 0.2 = 0.65 and sinks towards 0.2. That is below the pulse's lowest
    // value, so with the larger of the two taken, the pulse takes over without a jump.
    const float flash = Unscaled() < _flashUntil ? float((_flashUntil - Unscaled()) / FlashSeconds * 0.45f + 0.2f) : 0;
    _vignette->SetAlpha(std::max(pulse, flash));
    CoverScreen(_vignette->Box());
    UpdatePop();
}

void ZelkW5LastStandUi::Pop(const std::string& text)
{
    _pop->SetText(text);
    _pop->Box().SetActive(true);
    // There is a single label, so a new loss replaces the text and starts its motion afresh.
    // UpdatePop places it later in the same frame.
    _popAt = Unscaled();
    DamagePops++;
}

void ZelkW5LastStandUi::UpdatePop()
{
    constexpr float life = 1.1f, fadesAfter = 0.5f, speed = 34;
    const float age = float(Unscaled() - _popAt);
    if (age > life)
        return _pop->Box().SetActive(false);
    _pop->Box().SetPosition({0, PopY - speed * age});
    // Full strength for the first 0.5 seconds, then fading: at an age of 0.8 it is (1.1 - 0.8) /
    // 0.6 = 0.5. By 1.1 seconds it has moved about 37 units.
    _pop->SetAlpha(Share((life - age) / (life - fadesAfter)));
}

// ---- What is announced

void ZelkW5LastStandUi::ShowBanner()
{
    if (!_bannerSub)
        return;
    _bannerTitle->SetText(ZelkW5Ui::Up(LastStandTexts::T("BANNER_TITLE")));
    _bannerSub->SetText(LastStandTexts::T("BANNER_SUB"));
    _bannerUntil = Unscaled() + BannerSeconds;
    UpdateBanner();
}

void ZelkW5LastStandUi::UpdateBanner()
{
    constexpr float fadeIn = 0.35f, fadeOut = 0.6f, swell = 0.04f;
    // An open map ends the banner for good; closing the map again does not bring it back.
    if (WorldMap() && WorldMap()->Open())
        _bannerUntil = -1;
    const float left = float(_bannerUntil - Unscaled());
    SetShown(BannerRect, left > 0);
    if (left <= 0)
        return;
    // After 0.175 seconds this is 0.5, which gives half the alpha and 1.02 times the scale. Over
    // the last 0.6 seconds the other factor fades it out.
    const float arrived = Share((BannerSeconds - left) / fadeIn);
    BannerRect->Get<Group>()->SetAlpha(Share(left / fadeOut) * arrived);
    PlaceBanner();
    BannerRect->SetScale(BannerScale * (1 + swell * (1 - arrived)));
}

void ZelkW5LastStandUi::Say(const std::string& text, bool band) { TalvorNotices::Say(Said, text, {.band = band}); }

void ZelkW5LastStandUi::OnFlag(const FlagEvent& e)
{
    const ZelkTalvorBattle* const battle = _battle.Now();
    if (!ZelkTalvorBattle::ClientNotices || !battle || !battle->Active())
        return;
    // An event with id 0 is nobody's, even while SelfCrid is 0 too.
    const bool own = e.Crid != 0 && e.Crid == battle->Link.SelfCrid;
    // The player's own drop is not announced. His own pickup brings a second line, outside the
    // band.
    if (!own || e.Kind != FlagEventKind::Dropped)
        Say(LastStandTexts::Notice(e, battle->Link.SelfCrid), InBand);
    if (own && e.Kind == FlagEventKind::Picked)
        Say(LastStandTexts::T("SLOW"), !InBand);
}

void ZelkW5LastStandUi::OnPhase(uint8_t from, uint8_t to)
{
    const LastStandState* const state = _battle.Now() ? _battle.Now()->State.get() : nullptr;
    if (!state)
        return;
    // True only at the phase change where the camps go from safe to open. It stands before the
    // branches, so the new state is remembered whichever one is taken.
    const bool campsClosed = std::exchange(_campsSafe, state->CampSafe) && !state->CampSafe;
    // A jump from Before straight to Over is no beginning and falls through to the later tests.
    // With 4 phases, a change to 3 is announced as 3 of 4; the final phase is tested after the
    // numbered ones.
    if (from == LastStandPhase::Before && to != LastStandPhase::Over) {
        ShowBanner();
        Say(LastStandTexts::T("N_START"), InBand);
    } else if (to > 1 && to <= state->PhaseCount) {
        Say(LastStandTexts::T(campsClosed ? "N_PHASE_SAFE" : "N_PHASE", to, state->PhaseCount), InBand);
    } else if (to == LastStandPhase::Final(state->PhaseCount)) {
        Say(LastStandTexts::T(campsClosed ? "N_FINAL_SAFE" : "N_FINAL"), InBand);
    }
}

std::string ZelkW5LastStandUi::FlagGatherLabel(const World::ZelkCollection& collection)
{
    constexpr float sameSpot = 3, reach = 6;
    const ZelkTalvorBattle* const battle = _battle.Now();
    const Ref<Game::ZelkAvatar> self = Client() ? Client()->Self : nullptr;
    if (!battle || !battle->Active() || !self)
        return {};
    const LastStandState& state = *battle->State;
    const Vec2 flag{state.Fx, state.Fz};
    const auto* const gather = Systems::Running<World::ZelkGather>();
    const World::ZelkItemBox* const box = gather ? gather->Boxes.Find(collection.BoxCrid) : nullptr;
    const bool lies = state.Flag == FlagState::Center || state.Flag == FlagState::Dropped;
    // Flag, box and player must be close together: with the box 2 away and the player 5 away the
    // label shows, with the player at 7 it does not. When the box is not found, the player's
    // distance alone decides.
    return lies && (!box || (box->Pos() - flag).Length() <= sameSpot) && (self->Pos2() - flag).Length() <= reach
               ? LastStandTexts::T("PICKING")
               : "";
}

bool ZelkW5LastStandUi::OutsideShown() const { return IsOn(WarnRect); }
bool ZelkW5LastStandUi::BannerShown() const { return IsOn(BannerRect); }
std::string ZelkW5LastStandUi::WarnTitle() const { return WrittenIn(_warnTitle); }
std::string ZelkW5LastStandUi::WarnBody() const { return WrittenIn(_warnBody); }
std::string ZelkW5LastStandUi::BannerTitleText() const { return WrittenIn(_bannerTitle); }
// The colour keeps its last alpha when the vignette is hidden, so that case has to answer 0 by
// itself.
float ZelkW5LastStandUi::VignetteAlpha() const { return IsOn(BoxOf(_vignette)) ? _vignette->Color().A : 0; }

}
