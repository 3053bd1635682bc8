#pragma once

#include "Base/Event.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Features/Items/ZelkItemDb.h"

namespace Zelk::Game {
class ZelkGameClient;
class ZelkLabel;
}
namespace Zelk::Net {
class NetEvent;
struct GroundItemEvent;
}

namespace Zelk::Items {

/// Something that lies on the ground.
class ZelkGroundItem : public Engine::Component {
public:
    static constexpr uint32_t Nobody = UINT32_MAX;

    uint32_t crid = 0;
    int32_t excelId = 0;    // its kind
    int32_t count = 1, star = 0;
    bool isMoney = false;
    uint32_t money = 0;
    uint32_t ownerGlobalId = Nobody;
    double protectUntil = 0;
    bool hasModel = false;    // else a card with its icon
    std::string displayName;
    Engine::Ref<Game::ZelkLabel> label;

    Base::Vec2 Pos2() const;
    const ZelkItemDef* Def() const { return ZelkItemDb::Get(excelId); }
    float ProtectLeft() const;    // seconds in which only the owner may take it
    Engine::Routine Hop();
};

/// Keeps its node turned as the camera is.
class ZelkBillboard : public Engine::Component {
public:
    static constexpr int Order = 100;    // the camera has moved
    void LateUpdate() override;
};

/// Shows what lies on the ground, and picks it up.
class ZelkGroundItems : public Engine::Component {
public:
    using Item = Engine::Ref<ZelkGroundItem>;
    static inline Engine::Ref<ZelkGroundItems> Instance;

    Engine::Ref<Game::ZelkGameClient> client;    // unset: the scene's
    float pickRange = 2, labelHeight = 0.55f;

    std::map<uint32_t, Item> Items;
    Item Pending;    // the player is on the way to it
    int32_t Spawned = 0, WithModel = 0, Removed = 0, PickRequests = 0, DropFxSpawned = 0;
    Base::Event<const Item&> ItemAppeared, ItemVanished;

    bool TryHandleTap(Base::Vec2 screen);
    Item PickAt(Base::Vec2 screen) const;
    Base::Refusal PickUp(const Item& item);    // walks there first if it must
    static bool HasRoomFor(const ZelkGroundItem& item);

    void Wake() override;
    void Enable() override;
    void Update() override;
    void Disable() override;

private:
    void OnNet(const Net::NetEvent& event);
    void Show(const Net::GroundItemEvent& event);
    float AddLook(ZelkGroundItem& item, const ZelkItemShape* shape);    // gives the height of its label
    void AddName(ZelkGroundItem& item, float height) const;
    void Remove(uint32_t crid);
    void Clear();
    float DistanceTo(const ZelkGroundItem& item) const;
    void SendPickUp(const ZelkGroundItem& item);

    Engine::Ref<Engine::Node> _root;
};

}
