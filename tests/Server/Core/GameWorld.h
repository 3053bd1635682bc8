#pragma once

#include "Base/DateTime.h"
#include "Base/Random.h"
#include "Server/Core/Catalog.h"
#include "Server/Core/Character.h"
#include "Server/Core/WorldObject.h"

#include <set>

namespace Zelk::Protocol::Game {
struct HPackMessage;
}

namespace Server {

class Player;

/// The scenes and all that is in them. It knows game messages but no line: a player's messages go into a function.
class GameWorld {
public:
    using Sink = std::function<void(const SPackMessage&)>;

    explicit GameWorld(const Catalog& catalog);
    ~GameWorld();

    const Catalog Rows;
    int64_t Now = 0;    // milliseconds
    Zelk::Base::Random Dice;
    Belongings More;                                                                 // what an area keeps for all players
    std::function<Zelk::Base::DateTime()> LocalTime = &Zelk::Base::DateTime::Now;    // that it tells; a test may turn it
    std::function<void(std::string_view line)> Log = [](std::string_view) {};
    std::function<void(std::string_view what)> Refused = [this](std::string_view what) { Log(what); };    // see Player::Refuse

    // Players.
    Player& Enter(Character& character, Sink sink);
    void Leave(Player& player);
    void Handle(Player& player, const Zelk::Protocol::Game::HPackMessage& request);    // unknown ones are logged
    std::vector<Player*> Players() const;

    // Objects.
    template <typename T, typename... Args>
    T& Add(uint8_t scene, float x, float z, Args&&... args)
    {
        auto object = std::make_unique<T>(*this, NewCrid(scene), scene, x, z, std::forward<Args>(args)...);
        T& added = *object;
        _objects[added.Crid] = std::move(object);
        return added;
    }
    void Remove(WorldObject& object);    // soon: it may be in the middle of something
    template <typename T = WorldObject>
    T* Find(uint32_t crid) const
    {
        const auto object = _objects.find(crid);
        return object == _objects.end() ? nullptr : As<T>(*object);
    }
    template <typename T = WorldObject>
    std::vector<T*> All() const
    {
        std::vector<T*> all;
        for (const auto& object : _objects)
            if (T* const found = As<T>(object))
                all.push_back(found);
        return all;
    }
    template <typename T>
    T* Nearest(const WorldObject& to, const std::function<bool(const T&)>& fits) const    // null when none is in the scene
    {
        T* nearest = nullptr;
        for (T* const each : All<T>())
            if (each != &to && each->Scene == to.Scene && fits(*each)
                && (!nearest || each->DistanceTo(to) < nearest->DistanceTo(to)))
                nearest = each;
        return nearest;
    }

    // To the players who see an object; itself among them, or not.
    void ToAll(const WorldObject& about, const SPackMessage& message) const;
    void ToOthers(const WorldObject& about, const SPackMessage& message) const;

    void After(float seconds, std::function<void()> action);
    void Tick(int64_t now);
    bool IsNewDay(Zelk::Base::DateTime& last) const;    // from then on it is today

    uint32_t NewErid() { return ++_lastErid; }

    /// Ready to begin at the place that was chosen, or where the first one begins.
    std::unique_ptr<Character> NewCharacter(const std::string& name, Zelk::Protocol::Game::Profession profession,
                                            uint16_t village = 0xFFFF);

private:
    using Objects = std::map<uint32_t, std::unique_ptr<WorldObject>>;
    template <typename T>
    T* As(const Objects::value_type& object) const    // null for another kind, and for one that is being removed
    {
        return _removed.contains(object.first) ? nullptr : dynamic_cast<T*>(object.second.get());
    }
    uint32_t NewCrid(uint8_t scene);
    void Bury();

    Objects _objects;
    std::vector<Player*> _players;    // every message to a crowd asks for them
    std::set<uint32_t> _removed;
    std::multimap<int64_t, std::function<void()>> _later;
    uint32_t _lastPlayer = 0, _lastObject = 0, _lastErid = 0x10000, _lastGlobalId = 5000;
    int64_t _lastTick = 0;
};

}
