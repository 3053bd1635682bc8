/*
 * Answers the shortcut keys while the player is in the world. DoByKey first runs the actions that
 * bring their own function, then InTheWorld tests the few it handles itself, down to AutoPickup,
 * which asks Nearest for an item and picks it up. Otherwise Outside drops the cursor and, once no
 * map change is under way, shows the interface again and clears _savedApplied, so the next entry
 * reads the player's setting anew. The hidden flag belongs to ZelkScreenToggles, not to the
 * component, and therefore has to be put back on destruction.
 */
#include "UI/ZelkShortcutKeys.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Travel/ZelkFlight.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/Kit/ZelkScreenToggles.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::UI {

namespace Keys = Settings::ZelkKeyBindings;
using Items::ZelkGroundItem;
using Items::ZelkGroundItems;
using Net::NetPhase;

namespace {

// Has both Do and ByKey: DoByKey prefers ByKey, so the key does not run Do there, and InTheWorld
// begins the cursor instead.
const PlayerAction teamCursorAction({.Place = 290,
                                     .Menu = ActionMenu::Extra,
                                     .Name = "BN_TEAM",
                                     .Key = "MAKE_TEAM1",
                                     .Listed = KeyHeading::Doing,
                                     .Text = "W5.TIP.TEAM",
                                     .GameText = 2301,
                                     .Do = [](ZelkGameUi&) { ZelkPlayerCursor::BeginTeam(); },
                                     .ByKey = PlayerAction::ReadsItself});
// With neither Do nor ByKey, DoByKey passes over this action and the next four; InTheWorld asks
// for their keys.
const PlayerAction friendCursorAction({.Place = 540, .Key = "MAKE_FRIEND1", .Text = "W5.KEY.FRIEND"});
const PlayerAction pickupAction({.Place = 410, .Key = "AUTO_PICKUP_ITEM1", .Listed = KeyHeading::Doing, .GameText = 33017});
const PlayerAction hideUiAction({.Place = 460, .Key = "CLEAR_SCREEN1", .Listed = KeyHeading::Doing, .GameText = 5264});
const PlayerAction
    hideOthersAction({.Place = 470, .Key = "HideOrShowOtherPlayer1", .Listed = KeyHeading::Doing, .GameText = 18116});
const PlayerAction pkModeAction({.Place = 490, .Key = "ChangePkMode1", .Listed = KeyHeading::Doing, .GameText = 2161});

/// Keys of windows, and of all else that says what to do.
void DoByKey(const Ref<ZelkGameUi>& ui)
{
    if (!ui || !(Engine::Input::AnyKeyDown() || Keys::TestDownFrame == int32_t(Engine::Time::Frame())))
        return;
    for (const PlayerAction* const action : PlayerAction::All()) {
        const auto& act = action->Row.ByKey ? action->Row.ByKey : action->Row.Do;
        // The loop does not stop at a match, so two actions on one key both run if both are
        // offered.
        if (act && action->HasKey() && action->Pressed() && action->IsOffered())
            act(*ui);
    }
}

}

const UiPart shortcutKeysPart =
    OnCanvas<ZelkShortcutKeys>(550, [](ZelkGameUi& ui) { ZelkShortcutKeys::Attach(ui.MyNode(), ui.client); });

Ref<ZelkShortcutKeys> ZelkShortcutKeys::Attach(Node& host, const Ref<ZelkGameClient>& client)
{
    const Ref<ZelkShortcutKeys> keys = host.Add<ZelkShortcutKeys>();
    keys->_client = client;
    return keys;
}

void ZelkShortcutKeys::Update()
{
    if (_client && _client->Self && _client->Phase == NetPhase::InWorld)
        InTheWorld();
    else
        Outside();
}

void ZelkShortcutKeys::InTheWorld()
{
    const Ref<ZelkGameUi> ui = _client->ui;
    // exchange gives the old flag and sets it, so the setting is applied on the first frame in the
    // world only; what the player toggles later is not undone.
    if (!std::exchange(_savedApplied, true)) {
        const bool hidden = Settings::ZelkSettings::GetBool("ui_HideControlPanel");
        if (hidden != ZelkScreenToggles::UiHidden)
            ZelkScreenToggles::SetUiHidden(ui, hidden);
    }
    // Stands above the typing check, so the mouse ends a cursor even while the player writes in
    // the chat.
    if (Engine::Input::MouseDown(1))
        ZelkPlayerCursor::Cancel();
    ZelkPlayerCursor::Watch();
    if (ui && ui->Chat && ui->Chat->Typing())
        return;

    DoByKey(ui);
    const double now = Engine::Time::Unscaled();
    // Pressed is tested first, so PassGate is asked only about keys that were pressed.
    const auto pressed = [&](const PlayerAction& action) { return action.Pressed() && Keys::PassGate(now); };
    if (pressed(teamCursorAction))
        ZelkPlayerCursor::BeginTeam();
    if (pressed(friendCursorAction))
        ZelkPlayerCursor::BeginFriend();
    if (pressed(pickupAction))
        AutoPickup(now);
    if (pressed(hideUiAction))
        ZelkScreenToggles::ToggleUi(ui);
    if (pressed(hideOthersAction)) {
        ZelkScreenToggles::ToggleOthers();
        // Read after the toggle, so the text names the new state.
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Green, "kisayol",
                            ZelkUiText::T(ZelkScreenToggles::OthersHidden() ? "W5.HUD.OTHERS_HIDDEN" : "W5.HUD.OTHERS_SHOWN"));
    }
    if (pressed(pkModeAction) && Game::ZelkPk::Instance)
        Game::ZelkPk::Instance->CycleMode();
}

void ZelkShortcutKeys::Outside()
{
    ZelkPlayerCursor::Cancel();
    const NetPhase phase = _client ? _client->Phase : NetPhase::Idle;
    // The saved flag stays set here, so an interface hidden by key stays hidden through a map
    // change. InWorld gets here too, while Self is unset.
    if (phase == NetPhase::EnteringGame || phase == NetPhase::LoadingScene || phase == NetPhase::InWorld)
        return;    // between two maps
    if (ZelkScreenToggles::UiHidden)
        ZelkScreenToggles::SetUiHidden(_client ? _client->ui : nullptr, false);
    _savedApplied = false;
}

void ZelkShortcutKeys::LateUpdate() { ZelkScreenToggles::ApplyOthers(_client); }
void ZelkShortcutKeys::Destroyed() { ZelkScreenToggles::SetUiHidden({}, false); }

// ---- picking up

namespace {

void Refuse(uint32_t text)
{
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "toplama", ZelkNoticeOut::T(text), Base::Format("{0}:E2.4.TOPLA", text));
}

}

// Needs a set _client, which Update has checked. The first checks return unset without a notice;
// an empty search or a full bag gives one. Only a pickup that is asked for starts the pause: after
// one at 10.0 s, a press at 10.4 does nothing and one at 10.5 passes, as 0.5 is not below 0.5.
Ref<ZelkGroundItem> ZelkShortcutKeys::AutoPickup(double now)
{
    constexpr float pause = 0.5f;
    constexpr uint32_t nothingNear = 25389, noneAllowed = 25390, bagFull = 2065;
    const auto& ground = ZelkGroundItems::Instance;
    const auto& flight = Game::ZelkFlight::Instance;
    if (now - _lastPickup < pause || !ground || !_client->Self || (_client->combat && _client->combat->Dead())
        || (flight && flight->SelfFlying()))
        return {};

    const auto* const team = Systems::Running<Social::ZelkTeam>();
    const auto isMate = [&](uint32_t gid) {
        return team && std::ranges::count(team->Members, gid, &Social::ZelkTeamMember::Gid) > 0;
    };
    int32_t found = 0;
    // Until SelfInit is there, self equals Nobody, and the player's own things are treated as
    // another's while protected.
    const uint32_t self = _client->SelfInit ? _client->SelfInit->IdCard : ZelkGroundItem::Nobody;
    const GroundItem item = Nearest(ground->Items, _client->Self->Pos2(), self, isMate, found);
    if (!item) {
        Refuse(found > 0 ? noneAllowed : nothingNear);
        return {};
    }
    if (!ZelkGroundItems::HasRoomFor(*item)) {
        Audio::ZelkAudio::PlayErrorSound();
        Refuse(bagFull);
        return {};
    }
    ZelkNotice::Tell("toplama", ground->PickUp(item));
    _lastPickup = now;
    return item;
}

// Only adds to found, so the caller starts it at 0. Goes through the map by rising id and keeps a
// strictly nearer item: with ids 4, 5 and 9 at distances 10, 7 and 7, the item with id 5 is
// returned, and one at exactly 32 is out of reach.
Ref<ZelkGroundItem> ZelkShortcutKeys::Nearest(const std::map<uint32_t, GroundItem>& items, Vec2 from, uint32_t selfGid,
                                              const std::function<bool(uint32_t gid)>& isMate, int32_t& found)
{
    constexpr float reach = 32;
    GroundItem nearest;
    float least = reach;
    for (const auto& [id, item] : items) {
        if (!item)
            continue;
        found++;
        const uint32_t owner = item->ownerGlobalId;
        // Skipped only if all four hold: the item has an owner, this is neither the player nor a
        // mate, and the protection still runs.
        if (owner != ZelkGroundItem::Nobody && owner != selfGid && item->ProtectLeft() > 0 && !isMate(owner))
            continue;
        const float distance = (item->Pos2() - from).Length();
        if (distance < least) {
            least = distance;
            nearest = item;
        }
    }
    return nearest;
}

}
