#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Features/Travel/ZelkClientObjects.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkAvatar;
class ZelkLabel;
class ZelkNpc;
}

namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::UI {

/// What NPCs, players and the client's own objects say, in bubbles over their heads.
class ZelkClientObjBubble : public Engine::Component {
public:
    using Object = Game::ZelkClientObjects::ObjPtr;

    static constexpr float TalkSeconds = 10, VisibleRange = 24, GapRef = 12, EdgeRef = 4;
    static constexpr float MaxWidthOrig = 200, RefH = 1080, OrigH = 768;    // of a text, on the legacy screen

    struct Bubble {
        Object obj;    // one of these three speaks
        Ref<Game::ZelkNpc> npc;
        Ref<Game::ZelkAvatar> avatar;
        uint32_t crid = 0;
        Ref<Box> rect;
        Ref<Label> text;
        double set = 0;    // game seconds
        float life = TalkSeconds;
        bool setDead = false;    // last words
    };

    static inline Ref<ZelkClientObjBubble> Instance;
    static Ref<ZelkClientObjBubble> Build(const Ref<ZelkGameUi>& ui);

    std::shared_ptr<Bubble> Say(uint32_t crid, const Markup& text);    // an empty text takes the bubble away
    std::vector<std::shared_ptr<Bubble>> Bubbles;
    std::shared_ptr<Bubble> Of(const Object& object) const;
    std::shared_ptr<Bubble> OfUnit(uint32_t crid) const;
    bool Visible(const Object& object) const;

    static float DeadTalkSeconds();
    static std::optional<std::string> TextKnown(uint32_t textId);
    static Vec3 AnchorOf(const Ref<Game::ZelkNpc>& npc);
    static Vec3 AnchorOf(const Ref<Game::ZelkAvatar>& avatar);
    static Vec3 AnchorOf(const Ref<Game::ZelkLabel>& plate, const Node& unit, float headHeight);
    Vec2 Clamp(Vec2 at, Vec2 size) const;    // so that it doesn't reach over the sides

    static constexpr int Order = 200;    // the name plates have their sizes
    void LateUpdate() override;

private:
    void OnNet(const Net::NetEvent& e);
    void OnSpawned(const Object& object);
    void OnRemoved(const Object& object);

    std::shared_ptr<Bubble> Make(std::string_view name);
    static void Fill(Bubble& bubble, const Markup& text);
    void Drop(const std::function<bool(const Bubble&)>& which);
    void Place();
    bool Follow(const Bubble& bubble) const;    // whether it is seen

    Ref<ZelkGameUi> _ui;
    Ref<ZelkGameClient> _client;
    Ref<Box> _scaled;
};

}
