/*
 * Declares the scene component that marks team members on their name labels, with queries that
 * tell which avatars carry a marker and what its tag says. The markers are kept by avatar id and
 * refreshed in LateUpdate, which also removes those no longer needed.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <map>
#include <optional>

namespace Zelk::Engine::Ui {
class WorldLabel;
}
namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
class ZelkLabel;
}
namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::Social {

struct ZelkTeamMember;

/// Hangs a tag and two thin bars, for life and mana, on the name of every team member in view.
class ZelkSocialWorld : public Engine::Component {
public:
    static constexpr Engine::Color TeamColor{90 / 255.0f, 200 / 255.0f, 250 / 255.0f};
    static constexpr Engine::Color LeaderColor{1, 210 / 255.0f, 74 / 255.0f};

    Engine::Ref<Game::ZelkGameClient> client;    // unset: the scene's
    Engine::Ref<Items::ZelkInventory> inventory;
    bool showOnSelf = true;

    bool HasMarker(uint32_t crid) const;
    std::optional<std::string> MarkerText(uint32_t crid) const;
    std::vector<uint32_t> MarkedCrids() const;

    void Start() override;
    void LateUpdate() override;

private:
    // The nodes in view for one avatar. The label is remembered so that its loss can be noticed,
    // and seenIn tells whether the marker was refreshed in the current frame.
    struct Marker {
        Engine::Ref<Engine::Node> root, hp, mp;
        Engine::Ref<Engine::Ui::WorldLabel> text;
        Engine::Ref<Game::ZelkLabel> label;
        int64_t seenIn = -1;    // frame
    };

    static Marker Build(const Engine::Ref<Game::ZelkLabel>& label);
    void Wire();
    void Mark(const ZelkTeamMember& member, const Game::ZelkAvatar& avatar);

    std::map<uint32_t, Marker> _markers;
    // Set once the providers have had their one turn at being connected.
    bool _wired = false;
};

}
