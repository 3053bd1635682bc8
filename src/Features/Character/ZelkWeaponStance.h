/*
 * Ties two kinds of state together: the hold by crid, which net events and the own toggle write,
 * and one record per avatar with the clips now in place. The frame update reads the first to bring
 * the second up to date. The static helpers turn figure, slot and hold into clip names without
 * touching either map. Wake publishes the instance, Start finds the client, and without a client
 * updates and toggles do nothing.
 */
#pragma once

#include "Base/NumberMap.h"
#include "Engine/Core/Component.h"
#include "Game/Client/Turns.h"

#include <memory>
#include <optional>
#include <string>

namespace Zelk::Engine {
struct AnimationClip;
class AnimationController;
}
namespace Zelk::Fx {
class ZelkCombatFx;
}
namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
}
namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::Character {

/// Whether players hold their weapons or carry them on the back, and the clips for standing and moving that follow from it.
/// Clips go by name; an empty one is none.
class ZelkWeaponStance : public Engine::Component {
public:
    using Clip = std::shared_ptr<Engine::AnimationClip>;

    static inline Engine::Ref<ZelkWeaponStance> Instance;
    // These values also travel over the net: ToggleOwn sends them and Inject stores the received
    // byte as it is.
    static constexpr uint8_t HoldBack = 0, HoldHand = 1;
    // Both are in seconds: how long a player must stand before variants may play, and the least
    // time between two toggles.
    static constexpr float IdleVariantAfter = 7, ToggleGap = 0.5f;

    Engine::Ref<Game::ZelkGameClient> client;

    uint8_t HoldOf(uint32_t crid) const;
    bool ToggleOwn();    // draws the own weapon, or puts it away
    int32_t PlayFx(Game::ZelkAvatar& avatar, const std::string& figure, const std::string& slot);    // how many effects
    void Inject(const Net::NetEvent& e);
    std::string IdleClipOf(const Game::ZelkAvatar& avatar) const;
    std::string RunClipOf(const Game::ZelkAvatar& avatar) const;

    // Only HoldHand adds the ending, so "N_BREATH" becomes "N_BREATH_S" for 1 and stays as it is
    // for any other value.
    static std::string WithHold(const std::string& slot, uint8_t hold) { return hold == HoldHand ? slot + "_S" : slot; }
    static std::string ClipFor(const std::string& figure, const std::string& slot, uint8_t hold);
    static std::string BaseSlot(bool moving, bool walk, bool fight);
    static std::string MoveClip(const std::string& figure, bool walk, bool fight, uint8_t hold);
    static std::string WindupClip(const std::string& figure, uint8_t oldHold);
    static std::string IdleVariantSlot(int32_t roll);    // of 0 to 100
    static bool MoveBreaksAction(bool moving, bool dead, bool inVariant, bool inWindup, bool toKos);
    static bool Fight(const Game::ZelkAvatar& avatar);
    static bool Riding(const Game::ZelkAvatar& avatar);
    static bool Sitting(const Game::ZelkAvatar& avatar);
    static Clip Find(const Engine::AnimationController& controller, std::string_view name);
    static Clip FindLike(const Engine::AnimationController& controller, std::string_view part);

    // Running totals over all players; no decision in this class reads them.
    int32_t HoldUpdates = 0, WindupPlays = 0, OverrideSwaps = 0, MoveBreaks = 0, IdleVariantPlays = 0, FxPlayed = 0,
            OwnToggles = 0;
    std::string LastWindupClip, LastIdleVariant;

    void Wake() override { Instance = this; }
    void Start() override;
    void Update() override;

private:
    // Apply swaps clips only when this compares unequal, so anything else that is to influence the
    // clips must become a field here.
    struct Wanted {    // what decides the clips
        uint8_t Hold;
        bool Fight, Walk;
        bool operator==(const Wanted&) const = default;
    };
    // What is known of one avatar's animation. RecordOf empties it when the crid passes to another
    // avatar object.
    struct V {
        Engine::Ref<Game::ZelkAvatar> avatar;
        // The controller the figure came with, and the copy that is installed in its stead; the
        // copy is null if the base has neither place to fill.
        std::shared_ptr<Engine::AnimationController> baseCtrl, ovr;
        Clip baseIdle, baseRun;    // whose places other clips take
        // The first two are the names last wanted for the places, the last two the one-off clips
        // last started.
        std::string idleNow, runNow, figure, variantNow, windup;
        // Empty after Bind, which makes the next comparison fail and the clips be chosen anew.
        std::optional<Wanted> shown;
        float idleTime = 0;
        // The idle loop last seen, or -1 when the figure was not plainly idling.
        int32_t idleLoop = -1;
    };

    V& RecordOf(Game::ZelkAvatar& avatar);
    void SetHold(uint32_t crid, uint8_t hold, bool animate);
    bool Jumping(const Game::ZelkAvatar& avatar) const;
    void Apply(Game::ZelkAvatar& avatar, float seconds);    // since the last time
    // False means that the figure has no clips to swap and is left as it is.
    static bool Bind(Game::ZelkAvatar& avatar, V& v);
    void Swap(V& v, const Clip& place, std::string& now, const std::string& wanted);
    void BreakToMove(Game::ZelkAvatar& avatar, V& v);
    void PassTime(Game::ZelkAvatar& avatar, V& v, bool seated, float seconds);

    // Kept apart from the records, because a hold may arrive before its avatar is updated and must
    // survive the emptying of a record.
    Base::NumberMap<uint8_t> _holds;
    Base::NumberMap<V> _avatars;
    // Far enough below zero that a toggle right at the start of the clock is not held back by the
    // gap.
    double _lastToggle = -10;
    Game::Turns _turns;
    Engine::Ref<Fx::ZelkCombatFx> _effects;
};

}
