#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Travel/ZelkClientObjCatalog.h"
#include "Game/Modules/ZelkCountdowns.h"

#include <limits>

namespace Zelk::Engine {
class Animator;
}

namespace Zelk::Systems {
class ZelkSystems;
}

namespace Zelk::Game {

class ZelkGameClient;

/// Figures that the server shows to this player alone: each plays its clips once, stands still, and goes after a while.
class ZelkClientObjects : public Engine::Component {
public:
    static inline Engine::Ref<ZelkClientObjects> Instance;
    static void Boot();

    struct Obj {
        ZelkClientObjSpec spec;
        Engine::Ref<Engine::Node> go;
        Engine::Ref<Engine::Animator> animator;
        double born = 0, dies = 0;
        float height = 0;
        Engine::Ui::Markup text;    // what it says
        std::string playedClips;
        bool frozen = false;

        Engine::Vec3 HeadPoint() const;
    };
    using ObjPtr = std::shared_ptr<Obj>;

    static inline Base::Event<const ObjPtr&> Spawned, Removed;

    std::vector<ObjPtr> Objects;    // the oldest first
    ObjPtr Last;
    std::string LastRefusal;

    ObjPtr Spawn(const ZelkClientObjSpec& s);    // null: refused, or its model is still being loaded
    void Remove(ObjPtr o);
    void Clear();
    Engine::Vec3 PlayerPosition() const;

    void Wake() override { Instance = this; }
    void Update() override;

private:
    void FollowScene();
    void Fetch(const ZelkClientObjSpec& s, const ZelkClientObjCatalog::Entry& entry);

    Engine::Ref<ZelkGameClient> _client;
    Engine::Ref<Systems::ZelkSystems> _systems;    // whose countdowns it listens to
    double _nextSearch = 0;
    int32_t _scene = std::numeric_limits<int32_t>::min();
};

}
