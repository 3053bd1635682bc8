/*
 * Holds the contest screen together: it creates the component, listens to the four systems and
 * decides on each update what to redraw. Events mostly just set a mark, and Update takes the marks
 * one by one, so several events between two updates cost a single redraw. Messages and siege
 * outcomes are handled at once instead. Small static questions tell whether the legacy boxes or a
 * newer window are in charge, and the rest of the class depends on them.
 */
#include "UI/Contest/ZelkContestUi.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/Hud/HudLook.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Contest;
using namespace ZelkW5Pieces;

namespace {

// The returned function keeps a reference to the mark, so the mark has to live as long as the
// subscription. Here they are members of the same component.
auto Marks(bool& dirty)
{
    return [&dirty] { dirty = true; };
}

}

// Each follower gets two functions: one finds the running system, the other subscribes to it and
// returns the subscriptions bundled by AllOf.
ZelkContestUi::ZelkContestUi()
    : _siege(Systems::Running<ZelkSiege>,
             [this](ZelkSiege& siege) {
                 return AllOf(siege.CountdownChanged.Subscribe(Marks(_siegeDirty)), siege.ResultShown.Subscribe(Marks(_resDirty)),
                              siege.OccupyChanged.Subscribe(Marks(_pmDirty)), siege.InfoChanged.Subscribe(Marks(_piDirty)),
                              siege.Outcome.Subscribe([this](int32_t win) { OnOutcome(win); }),
                              siege.Roll.Subscribe([this](const std::string& text) { Say(text); }));
             }),
      _battlefield(Systems::Running<ZelkBattlefield>,
                   [this](ZelkBattlefield& field) {
                       const auto say = [this](const std::string& text) { Say(text); };
                       return AllOf(field.Roll.Subscribe(say), field.ChatLine.Subscribe(say),
                                    field.ReportChanged.Subscribe(Marks(_rpDirty)));
                   }),
      _arena(Systems::Running<ZelkArena>,
             [this](ZelkArena& arena) {
                 return AllOf(arena.Roll.Subscribe([this](const std::string& text) { Say(text); }),
                              arena.ExchangeChanged.Subscribe(Marks(_exDirty)));
             }),
      _pet(Systems::Running<Vip::ZelkVipPet>, [this](Vip::ZelkVipPet& pet) {
          return AllOf(pet.Changed.Subscribe(Marks(_petDirty)),
                       pet.RemoteShop.Subscribe([this](int32_t group) { OnRemoteShop(group); }),
                       pet.Result.Subscribe([this](int32_t code) { OnPetResult(code); }),
                       pet.Roll.Subscribe([this](const std::string& text) { Say(text); }));
      })
{}

const UiPart legacyContestPart =
    OnCanvas<ZelkContestUi>(460, [](ZelkGameUi& ui) { ui.Contest = ZelkContestUi::Build(ui.canvas, ui.client); });

Ref<ZelkContestUi> ZelkContestUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("Yarismalar", &canvas->Box());
    Instance = root->Add<ZelkContestUi>();
    // The constructor takes no arguments, so the client and the boxes are handed over here, right
    // after the component is added.
    Instance->_client = client;
    Instance->BuildBoxes(root);
    return Instance;
}

// Can be unset even when the newer window is wanted, namely before its Instance exists. Callers
// that would then show a legacy box must ask SiegeLegacy as well.
Ref<ZelkW5SiegeUi> ZelkContestUi::W5() { return SiegeLegacy() ? nullptr : ZelkW5SiegeUi::Instance; }

Ref<ZelkW5ContestUi> ZelkContestUi::W5C() { return ContestLegacy() ? nullptr : ZelkW5ContestUi::Instance; }

Ref<ZelkW5VipPetUi> ZelkContestUi::PetW5() { return HudLook::Legacy() ? nullptr : ZelkW5VipPetUi::Instance; }

bool ZelkContestUi::SiegeLegacy() { return !ZelkW5SiegeUi::Active(); }

bool ZelkContestUi::ContestLegacy() { return !ZelkW5ContestUi::Active(); }

void ZelkContestUi::Hook()
{
    // The results are dropped on purpose. The calls let the followers keep up with the running
    // systems even when nobody else asks for them.
    _siege.Now();
    _battlefield.Now();
    _arena.Now();
    _pet.Now();
}

void ZelkContestUi::Update()
{
    Hook();
    // The newer contest window is built here on first need, as soon as the client has a canvas.
    // The check on Instance keeps it from being built twice.
    if (!ContestLegacy() && !ZelkW5ContestUi::Instance && _client && _client->ui && _client->ui->canvas)
        ZelkW5ContestUi::Build(_client->ui);
    // Without a player of one's own nothing is shown. The marks below stay set and are taken up
    // once Self is there.
    if (!_client || !_client->Self)
        return HideAll();

    // The exchange stands first so that the mark is cleared in any case. While the countdown runs
    // it is redrawn on every update, without waiting for an event.
    if (const ZelkSiege* siege = _siege.Now(); std::exchange(_siegeDirty, false) || (siege && siege->CountdownOn))
        RedrawCountdown();
    if (std::exchange(_resDirty, false))
        RedrawResult();
    // Visibility is tested first: a hidden map keeps its mark and is redrawn after it has been
    // opened.
    if (IsShown(PowerMap) && std::exchange(_pmDirty, false))
        RedrawPowerMap();
    if (std::exchange(_piDirty, false))
        RedrawPowerInfo();
    if (Engine::Time::Real() > _bannerUntil)
        Banner->SetActive(false);

    RankButton->SetActive(RankButtonWanted());
    const ZelkBattlefield* field = _battlefield.Now();
    // Also redraws when the wanted and the visible state differ. With ReportOpen true but a newer
    // window in charge, the left side is false and matches the hidden box, so nothing happens.
    if (std::exchange(_rpDirty, false) || (field && (field->ReportOpen && ContestLegacy()) != IsShown(Report)))
        RedrawReport();
    RedrawArena();
    const ZelkArena* arena = _arena.Now();
    if (std::exchange(_exDirty, false) || (arena && (arena->ExchangeOpen && ContestLegacy()) != IsShown(Exchange)))
        RedrawExchange();

    PetButton->SetActive(HudLook::Legacy() && Vip::ZelkVipPet::ButtonVisible());
    if (IsShown(PetWin) && std::exchange(_petDirty, false))
        RedrawPet();
    Engine::Rest();
}

void ZelkContestUi::HideAll()
{
    for (const Ref<Box>& box : {Countdown, Result, PowerMap, PowerInfo, Banner, Wait, Confirm, Tip, ArenaResult, Exchange, PetWin,
                                RankButton, PetButton, Report})
        box->SetActive(false);
    CancelExchange();
}

void ZelkContestUi::RedrawAll()
{
    if (W5())
        W5()->RedrawAll();
    if (W5C())
        W5C()->RedrawAll();
    RedrawReport();
    RedrawCountdown();
    RedrawResult();
    RedrawPowerMap();
    RedrawPowerInfo();
    RedrawArena();
    RedrawExchange();
    RedrawPet();
    if (PetW5())
        PetW5()->Redraw();
}

bool ZelkContestUi::RedrawAllThen()
{
    RedrawAll();
    return true;
}

std::vector<Ref<Box>> ZelkContestUi::HitPanels() const
{
    // Countdown, Banner and Tip are left out because they are signs that let clicks through.
    std::vector<Ref<Box>> panels =
        ShownOf({Result, PowerMap, PowerInfo, Wait, Confirm, ArenaResult, Exchange, PetWin, RankButton, PetButton, Report});
    if (ZelkW5ContestUi::Instance)
        std::ranges::copy(ZelkW5ContestUi::Instance->HitPanels(), std::back_inserter(panels));
    return panels;
}

void ZelkContestUi::Say(std::string_view text) const
{
    if (_client)
        ContestTexts::Say(_client->ui, text);
}

void ZelkContestUi::Raise(const Ref<Box>& box)
{
    // Works for a box that is already open too, which then just comes to the front.
    box->SetActive(true);
    ZelkW5Mobil::GrowPanel(box);
    ZelkW5Front::ToTop(&box->MyNode());
}

// Needs one cell more than there are places, since cells are read by index without a check. With
// ArenaColumns, four places take five cells: the first starts the line and the second stands at 38
// percent.
Markup ZelkContestUi::Columns(std::span<const float> places, std::initializer_list<Base::FormatValue> cells)
{
    Markup line = Markup("{0}").With(*cells.begin());
    for (size_t i = 0; i < places.size(); i++)
        line += Markup(" <pos={0}%>{1}").With(places[i], cells.begin()[i + 1]);
    return line;
}

}
