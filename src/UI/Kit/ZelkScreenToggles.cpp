/*
 * Makes the interface invisible through a Group on its canvas, and switches off the renderers of
 * other players, either all or those beyond a limit. For the players ApplyOthers decides: it
 * compares the situation with the last scan, picks who is to go and gives them to HideOnly, which
 * keeps in hidden what was switched off. While that is in force, a subscription collects renderers
 * that join the scene, and the next ApplyOthers switches off those of hidden players. Unforce ends
 * the subscription and gives back what was taken.
 */
#include "UI/Kit/ZelkScreenToggles.h"

#include "Base/Guard.h"
#include "Base/Numbers.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Core/Time.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/LineRenderer.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>
#include <span>
#include <tuple>

namespace Zelk::UI::ZelkScreenToggles {

using Engine::Renderer;
using Game::ZelkAvatar;
using Settings::ZelkSettings::GetFloat;
using Players = std::vector<Ref<ZelkAvatar>>;

constexpr const char* HideKey = "ui_HideControlPanel";
constexpr const char* PeopleKey = "ui_PopleNumber";

// ---- the interface

namespace {
Ref<Group> group;    // that hides it
bool groupAdded = false;
float groupAlpha = 1;
}

void ToggleUi(const Ref<ZelkGameUi>& ui)
{
    // The interface changes before the setting is saved, so what is seen doesn't depend on the
    // saving.
    SetUiHidden(ui, !UiHidden);
    Base::Guard::Run("ZelkScreenToggles", [] {
        Settings::ZelkSettings::Set(HideKey, UiHidden);
        Settings::ZelkSettings::Save();
    });
}

void SetUiHidden(const Ref<ZelkGameUi>& ui, bool on)
{
    UiHidden = on;
    Game::ZelkLabel::ClearScreen = on;
    if (on && ui && ui->canvas) {
        // A second call while hidden keeps the group it has; otherwise the alpha of 0 would be
        // remembered as the one to restore.
        if (!group) {
            group = ui->canvas->MyNode().Find<Group>();
            // A Group that the canvas had already is only borrowed: it gets its alpha back and
            // isn't destroyed.
            groupAdded = !group;
            if (groupAdded)
                group = ui->canvas->MyNode().Add<Group>();
            groupAlpha = group->Alpha();
        }
        group->SetAlpha(0);
        group->SetBlocksPointer(false);    // nobody means to press what he doesn't see
    } else if (!on && group) {
        if (groupAdded)
            group->Destroy();
        group->SetAlpha(groupAlpha);
        group->SetBlocksPointer(true);
        group = {};
    }
}

// ---- other players

namespace {

/// What the last look at them found.
struct Scan {
    // Below 0 there is no scan to rely on, and the next ApplyOthers looks anew without waiting.
    double At = -1;
    size_t Count = 0;
    bool All = false;
    size_t Limit = 0;
};
Scan last;

/// Somebody whose body we have switched off.
struct Unseen {
    // Body holds only renderers that were on when they were hidden, so showing him doesn't turn on
    // parts that were off anyway.
    Ref<ZelkAvatar> Player;
    std::vector<Ref<Renderer>> Body;
};
std::vector<Unseen> hidden;
std::vector<Ref<Renderer>> newcomers;    // to the picture, while somebody is hidden
Base::Subscription comings;

Engine::Vec3 Centre(const ZelkGameClient& client)
{
    if (client.Self)
        return client.Self->MyNode().WorldPosition();
    const Ref<Engine::Camera> camera = Engine::Camera::Main();
    return camera ? camera->MyNode().WorldPosition() : Engine::Vec3{};
}

Players OthersOf(const ZelkGameClient& client)
{
    Players others;
    for (const auto& [crid, other] : client.Others)
        if (other && !(other == client.Self))
            others.push_back(other);
    return others;
}

/// All but the nearest, in no order.
Players Furthest(const ZelkGameClient& client, size_t nearest)
{
    const Engine::Vec3 centre = Centre(client);
    Engine::Scratch<std::tuple<float, uint32_t, ZelkAvatar*>> byDistance;
    // Squared distances give the same order without a root. The crid settles ties, so that players
    // equally far away don't take turns at being hidden.
    for (const auto& [crid, other] : client.Others)
        if (other && !(other == client.Self))
            byDistance.emplace_back((other->MyNode().WorldPosition() - centre).LengthSquared(), crid, other.Get());
    Players far;
    if (byDistance.size() <= nearest)
        return far;
    // With 150 others and a limit of 130, this moves the 130 nearest to the front and leaves the
    // 20 to hide behind them. The order within each part doesn't matter, so a full sort would be
    // wasted.
    std::ranges::nth_element(byDistance, byDistance.begin() + ptrdiff_t(nearest));
    for (const auto& [distance, crid, other] : std::span(byDistance).subspan(nearest))
        far.emplace_back(other);
    return far;
}

bool IsBody(const Ref<Renderer>& renderer)
{
    if (!renderer->Enabled())
        return false;
    const Renderer* const kind = renderer.Get();
    const bool isEffect = dynamic_cast<const Engine::ParticleSystem*>(kind) || dynamic_cast<const Engine::LineRenderer*>(kind);
    return !isEffect && !dynamic_cast<const Engine::Ui::WorldLabel*>(kind) && !renderer->MyNode().FindAbove<Game::ZelkLabel>();
}

void HidePart(Unseen& unseen, const Ref<Renderer>& renderer)
{
    if (!IsBody(renderer))
        return;
    renderer->SetEnabled(false);
    // A renderer may be reported more than once, and old ones vanish when he changes clothes;
    // without this the list would grow and hold it twice.
    std::erase_if(unseen.Body, [&](const Ref<Renderer>& other) { return !other || other == renderer; });
    unseen.Body.push_back(renderer);
}

void HideBody(Unseen& unseen)
{
    unseen.Player->isUnseen = true;
    for (const Ref<Renderer>& renderer : unseen.Player->MyNode().All<Renderer>(true))
        HidePart(unseen, renderer);
}

void ShowBody(const Unseen& unseen)
{
    // The player or some of his renderers may be gone by now, so each is checked by itself.
    if (unseen.Player)
        unseen.Player->isUnseen = false;
    for (const Ref<Renderer>& renderer : unseen.Body)
        if (renderer)
            renderer->SetEnabled(true);
}

/// Only who wasn't hidden before, or isn't any more, costs something.
void HideOnly(Players players)
{
    // Sorted by address, only for the binary search below.
    std::ranges::sort(players, {}, &Ref<ZelkAvatar>::Get);
    // Who is gone or no longer chosen gets his body back first. That clears isUnseen, by which the
    // loop below tells who still has to be hidden.
    std::erase_if(hidden, [&](const Unseen& unseen) {
        if (unseen.Player && std::ranges::binary_search(players, unseen.Player.Get(), {}, &Ref<ZelkAvatar>::Get))
            return false;
        ShowBody(unseen);
        return true;
    });
    for (const Ref<ZelkAvatar>& player : players)
        if (!player->isUnseen)
            HideBody(hidden.emplace_back(player));
    // Subscribes only if no subscription is running, so later scans don't collect each renderer
    // twice.
    if (comings.Over())
        comings = Engine::RenderScene::Get().Came.Subscribe([](Renderer& renderer) { newcomers.push_back(&renderer); });
}

/// Who mounts, dismounts or dresses has another body.
void HideNewcomers()
{
    for (const Ref<Renderer>& renderer : newcomers) {
        const Ref<ZelkAvatar> player = renderer ? renderer->MyNode().FindAbove<ZelkAvatar>() : nullptr;
        // The entry of a player who has vanished holds an empty reference, which a renderer
        // without a player would match; hence the test of player.
        if (const auto unseen = std::ranges::find(hidden, player, &Unseen::Player); player && unseen != hidden.end())
            HidePart(*unseen, renderer);
    }
    newcomers.clear();
}

}

bool OthersHidden() { return !ZelkW5SettingsUi::RenderOtherPlayers(); }

void ToggleOthers()
{
    ZelkW5SettingsUi::SetRenderOtherPlayers(!ZelkW5SettingsUi::RenderOtherPlayers());
    last.At = -1;
}

int32_t PeopleLimit()
{
    constexpr float usual = 1.3f, least = 0.2f, most = 2;    // in hundreds
    float hundreds = usual;
    Base::Guard::Run("ZelkScreenToggles", [&] { hundreds = GetFloat(PeopleKey); });
    // The setting counts in hundreds: 0.2 gives 20 and 2 gives 200. A value outside of that, such
    // as 5, gives the usual 130.
    return Base::RoundToInt((hundreds >= least && hundreds <= most ? hundreds : usual) * 100);
}

void Unforce()
{
    // With the subscription over, ApplyOthers knows that there is nothing left to undo.
    comings.End();
    newcomers.clear();
    for (const Unseen& unseen : std::exchange(hidden, {}))
        ShowBody(unseen);
}

void ApplyOthers(const Ref<ZelkGameClient>& client)
{
    constexpr float everyOfAll = 1, everyOfSome = 0.5f;
    const bool all = OthersHidden();
    const size_t count = client ? client->Others.Count() : 0, limit = all || !client ? 0 : size_t(PeopleLimit());
    // With a limit of 130, 130 others are all seen; the 131st starts the hiding.
    if (!all && (!client || count <= limit)) {
        CappedOthers = 0;
        if (!comings.Over()) {
            Unforce();
            last.At = -1;
        }
        return;
    }
    if (!client)
        return;
    // This comes before the wait below, so new parts of a hidden player don't stay in the picture
    // until the next scan.
    HideNewcomers();
    const double now = Engine::Time::Unscaled();
    // A change of number, mode or limit scans at once. Otherwise a crowd is measured twice a
    // second, since its distances change, and all are gone through once a second.
    const bool isSame = last.At >= 0 && last.Count == count && last.All == all && last.Limit == limit;
    if (isSame && now - last.At < (all ? everyOfAll : everyOfSome))
        return;
    last = {now, count, all, limit};
    if (all)
        return HideOnly(OthersOf(*client));
    const Players far = Furthest(*client, limit);
    CappedOthers = far.size();
    HideOnly(far);
}

}
