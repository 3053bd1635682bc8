#pragma once

#include "Base/Vector.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Net {
struct NpcObjectEvent;
}

namespace Zelk::Escort {

enum class ZelkEscortKind : int32_t { Unknown, Corps, Team };

/// A cart that somebody has hired. Times are those of ZelkLink::Now().
struct ZelkEscortCart {
    uint32_t Crid = 0, ExcelId = 0, HirerCrid = 0;
    std::string HostName;
    uint32_t LeaveMs = 0;    // of the task, at SeenAt
    double SeenAt = 0;
    bool Dead = false, Removed = false, Mine = false;
    float X = 0, Z = 0, DestX = 0, DestZ = 0;
    double MoveAt = 0;
    float Speed = 3;

    bool Present() const { return !Dead && !Removed; }
    ZelkEscortKind Kind() const;
    int32_t RemainingSeconds() const;
    Base::Vec2 Estimate() const;    // where it is now
    std::string ToString() const;
};
using CartPtr = std::shared_ptr<ZelkEscortCart>;

struct ZelkEscortStatus {
    int32_t Code = 0;
    uint32_t TextId = 0;
    ZelkEscortKind Kind = ZelkEscortKind::Unknown;
    double At = 0;

    std::string ToString() const;
};

/// Follows the carts in view, and what the server tells about the player's own.
class ZelkEscort : public Systems::ZelkModule {
public:
    explicit ZelkEscort(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Step}) {}

    static constexpr uint32_t TeamCartFirst = 90281, TeamCartLast = 90305, CorpsCartFirst = 90030, CorpsCartLast = 90032;
    static constexpr uint32_t CartNameText = 51185;
    static constexpr int32_t Arrived = 1, Robbed = 2, OwnerFar = 3, OwnerBack = 5, Attacked = 6, Resumed = 7;
    static const std::map<uint32_t, std::pair<int32_t, ZelkEscortKind>> RollTexts;    // the status that a text stands for

    static ZelkEscortKind KindOf(uint32_t itemId);
    static std::string CodeText(int32_t code);
    static bool IsHireTeamTask(int32_t id) { return (id >= 3876 && id <= 3880) || (id >= 3911 && id <= 3930); }
    static std::pair<int32_t, int32_t> TimeParts(int32_t seconds);    // minutes and seconds
    static std::string FormatName(std::string_view pattern, std::string_view host, std::string_view time);

    std::map<uint32_t, CartPtr> Carts;
    std::vector<ZelkEscortStatus> Statuses;    // the last 100
    std::vector<uint32_t> Rolls;               // the last 200
    std::map<int32_t, int32_t> TeamTasks;

    Base::Event<const CartPtr&> CartSeen, CartGone;
    Base::Event<const ZelkEscortStatus&> Status;
    Base::Event<int32_t, int32_t> TeamTaskChanged;    // -1: it is gone

    std::vector<CartPtr> MyCarts() const;
    CartPtr CartOf(uint32_t itemId) const;    // the one seen last

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override { Carts.clear(); }
    void OnLeftWorld() override;

private:
    void OnObject(const Net::NpcObjectEvent& object);
    void Moved(uint32_t crid, Base::Vec2 from, Base::Vec2 to);
    void Gone(uint32_t crid, bool ZelkEscortCart::* flag, std::string_view how);
    void OnTasks(const Protocol::Game::SPackMessage& m);
    void OnRoll(uint32_t textId);
};

}
