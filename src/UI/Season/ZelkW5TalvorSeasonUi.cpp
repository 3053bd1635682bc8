/*
 * Shows the season's window, tracker card and radar button while the season model exists and is
 * enabled, and turns its events into notices and pulses. Update compares the model with Visible
 * and hands a change to SetVisible; Open, Toggle and the radar action then go by that flag. Bind
 * ties three model events to the handlers at the end, which all write to the shared Shown list.
 * Build must come first, as it sets Instance and makes the window and the card.
 */
#include "UI/Season/ZelkW5TalvorSeasonUi.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/Sprite.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/PlayerAction.h"
#include "UI/Season/TalvorHosts.h"
#include "UI/Season/TalvorNotices.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5SeasonCard.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"

namespace Zelk::UI {

using namespace Talvor;

namespace {

const UiPart talvorSeasonPart = TalvorHosts::OnWindowsAndHud<ZelkW5TalvorSeasonUi>();

// The action, Decorate and SetRadarButtonShown all name the button by this text, so it has to stay
// the same in all three.
constexpr const char* RadarButton = "Sezon";

// Update polls the same shortcut, hence ReadsItself: if a key press also ran Do, the window would
// be toggled twice and end up as it was.
const PlayerAction
    seasonAction({.Place = 500,
                  .Menu = ActionMenu::Radar,
                  .Name = RadarButton,
                  .Picture = [] { return Engine::Assets::Load<Sprite>("Zelk/W5/Talvor/ikon_sezon_radar"); },
                  .Gilded = true,
                  .Offered = [] { return ZelkW5TalvorSeasonUi::Instance && ZelkW5TalvorSeasonUi::Instance->Visible; },
                  .Key = ZelkW5TalvorSeasonUi::ShortcutName,
                  .Usual = ZelkW5TalvorSeasonUi::DefaultKey,
                  .Kept = true,
                  .Text = "W5.TIP.SEASON",
                  .Do =
                      [](ZelkGameUi&) {
                          if (ZelkW5TalvorSeasonUi::Instance)
                              ZelkW5TalvorSeasonUi::Instance->Toggle();
                      },
                  .ByKey = PlayerAction::ReadsItself});

constexpr float ShortPulse = 20, LongPulse = 30;

std::string SeasonName(uint16_t id)
{
    constexpr uint16_t FirstTestSeason = 900;
    const TalvorSeasonDef* const season = TalvorSeasonData::Season(id);
    // A season without a row in the table is told by its number, even from 900 up. With a row, 900
    // reads as a test season, while 12 uses the key W5.TALVOR.SZN.NAME_12 and passes the row's own
    // name along.
    return !season                 ? TalvorSeasonTexts::T("SEASON_N", id)
           : id >= FirstTestSeason ? TalvorSeasonTexts::T("TEST_SEASON", id)
                                   : Talvor::TalvorData::Named(Base::Format("W5.TALVOR.SZN.NAME_{0}", id), season->name);
}

}

ZelkW5TalvorSeasonUi::ZelkW5TalvorSeasonUi()
    : _model(ZelkTalvorSeason::Get, [this](ZelkTalvorSeason& season) { return Bind(season); })
{}

Ref<ZelkW5TalvorSeasonUi> ZelkW5TalvorSeasonUi::Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud)
{
    const auto self = Instance = w->MyNode().AddChild("W5Sezon")->Add<ZelkW5TalvorSeasonUi>();
    self->Host = w;
    // Host and Instance are set by now, and both builders receive self. The guards are separate so
    // that a failed window doesn't cost the card; the member that failed stays unset, which is why
    // Win and Card are tested before use.
    Base::Guard::Run("ZelkW5SeasonWin.Build", [&] { self->Win = ZelkW5SeasonWin::Build(w, self); });
    Base::Guard::Run("ZelkW5SeasonCard.Build", [&] { self->Card = ZelkW5SeasonCard::Build(hud, self); });
    self->Decorate(RadarButton, "SezonNabiz");
    Base::Log::Info("[W5-SEZON] J68 kuruldu (Sezon Kartı, sezon sıralaması; sunucu 14960 gelene dek gizli)");
    return self;
}

void ZelkW5TalvorSeasonUi::Destroyed() { _model.Leave(); }

std::vector<Base::Subscription> ZelkW5TalvorSeasonUi::Bind(ZelkTalvorSeason& season)
{
    // The handlers are bound to a bare this, so none of them may be called once the component is
    // gone.
    return AllOf(season.TierUp.Subscribe(std::bind_front(&ZelkW5TalvorSeasonUi::OnTierUp, this)),
                 season.StateChanged.Subscribe(std::bind_front(&ZelkW5TalvorSeasonUi::OnState, this)),
                 season.EndReward.Subscribe(std::bind_front(&ZelkW5TalvorSeasonUi::OnEndReward, this)));
}

void ZelkW5TalvorSeasonUi::Open(int tab)
{
    if (!Win || !Visible)
        return;
    Win->Open();
    Win->ShowTab(tab);
}

void ZelkW5TalvorSeasonUi::Toggle()
{
    if (Win && Visible)
        Win->Toggle();
}

// Update calls this on a change, not on each pass. Hiding also closes an open window, because
// Toggle refuses to act once Visible is false.
void ZelkW5TalvorSeasonUi::SetVisible(bool on)
{
    Visible = on;
    if (Win && !on)
        Win->Hide();
    if (const auto& radar = ZelkW5HudRadar::Instance)
        radar->SetRadarButtonShown(RadarButton, on);
    Base::Log::Info(on ? "[W5-SEZON] sunucu sezonu açık → Sezon Kartı etkin (radar «Sezon», U)"
                       : "[W5-SEZON] sezon kapalı → yeni öğeler gizli (eski davranış)");
}

void ZelkW5TalvorSeasonUi::Update()
{
    const ZelkTalvorSeason* const season = Model();
    // This has to precede the rest of the method: afterwards Visible implies a non-null, enabled
    // season, and the lines below dereference season on the strength of that.
    if (const bool enabled = season && season->Enabled(); enabled != Visible)
        SetVisible(enabled);
    if (Visible && ShortcutPressed() && KeysFree())
        Toggle();
    const int32_t claimable = Visible ? season->Claimable() : 0;
    // Only a rise pulses: 0 to 2 does, 2 to 1 after a claim doesn't. A hidden season counts as 0,
    // so rewards already waiting when it appears pulse too.
    if (claimable > std::exchange(_claimable, claimable))
        PulseAtLeast(ShortPulse);
    // The card is ticked even while the season is hidden, and learns of that from the null.
    if (Card)
        Card->Tick(Visible ? season : nullptr);
    if (Win && Visible)
        Win->Prepare();
    ShowOnRadar(claimable, Visible && Pulsing());
    if (!Pulsing())
        Engine::Rest();
}

void ZelkW5TalvorSeasonUi::Say(const std::string& text, bool band, bool toChat)
{
    TalvorNotices::Say(Shown, text, {band, toChat});
}

// Several tiers can be gained at once, and fresh decides what follows. At 0 the tier line goes to
// chat as well and nothing else happens; from 1 up it stays on the band, the radar pulses, and a
// ready tier is looked for.
void ZelkW5TalvorSeasonUi::OnTierUp(uint8_t old, uint8_t tier, int32_t fresh)
{
    const ZelkTalvorSeason* const season = Model();
    if (!season || !season->Enabled())
        return;
    Say(TalvorSeasonTexts::T("N_TIER", tier), /*band*/ true, /*toChat*/ fresh == 0);
    if (fresh < 1)
        return;
    PulseAtLeast(LongPulse);
    // Runs from the new tier down to the one after old and names the first with a free reward.
    // From 3 to 6 it tries 6, 5 and 4; if just 5 and 4 have one, 5 is named.
    for (int32_t ready = tier; ready > old; ready--)    // where only the pass's path has something, there is no tier to name
        if (TalvorSeasonRules::HasReward(season->Info.get(), ready, TalvorCardPath::Free))
            return Say(TalvorSeasonTexts::T("N_READY", TalvorSeasonTexts::TierName(ready)), /*band*/ false, /*toChat*/ true);
}

void ZelkW5TalvorSeasonUi::OnState(uint8_t state, uint16_t season)
{
    namespace State = Protocol::Game::TalvorSeasonState;
    if (state == State::Open) {
        TalvorNotices::Say(Shown, TalvorSeasonTexts::T("N_STARTED", SeasonName(season)), {.band = true});
        PulseFor(LongPulse);
    } else if (state == State::Closing) {
        TalvorNotices::Say(Shown, TalvorSeasonTexts::T("N_CLOSING"), {.band = true});
    } else if (state == State::Ended) {
        TalvorNotices::Say(Shown, TalvorSeasonTexts::T("N_ENDED"), {.band = true});
        const TalvorSeasonInfo* const card = Model() ? Model()->Info.get() : nullptr;
        // The claim reminder also goes out when no card is loaded, since nothing then shows that
        // all was claimed. A card of another season gives no reminder. The days are raised to at
        // least 1, so a claimDays of 0 is told as 1.
        if (!card || (card->SeasonId == season && TalvorSeasonRules::ClaimedCount(card) < TalvorSeasonRules::Reward(card)))
            TalvorNotices::Say(Shown, TalvorSeasonTexts::T("N_ENDED_CLAIM", std::max(1, TalvorSeasonData::File().claimDays)));
    }
}

void ZelkW5TalvorSeasonUi::OnEndReward(uint8_t list, uint16_t rank, uint32_t score)
{
    TalvorNotices::Say(
        Shown, TalvorSeasonTexts::T("N_END_REWARD", TalvorSeasonTexts::ListName(list), rank, TalvorSeasonTexts::Num(score)),
        {.band = true});
    PulseAtLeast(ShortPulse);
}

}
