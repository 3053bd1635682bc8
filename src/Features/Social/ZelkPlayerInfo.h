#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"

#include <array>
#include <map>
#include <set>

namespace Zelk::Chat {
class ZelkChatChannels;
}

namespace Zelk::Social {

class ZelkFriends;

/// Inspecting another player, and portraits of those who are talked to.
class ZelkPlayerInfo : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;
    using OtherPlayerEquip = Protocol::Game::OtherPlayerEquip;

    static constexpr uint32_t ViewDisabledText = 75926, LookCursorText = 26729, Nobody = UINT32_MAX;
    static constexpr float QueryInterval = 60;    // seconds between two portraits of a player
    static constexpr size_t DressSlots = 22, SoulAnimalSlot = 19;
    static constexpr std::array<size_t, 16> PosOfField = {0, 1, 2, 3, 4, 5, 8, 6, 7, 9, 10, 11, 12, 13, 14, 15};
    enum Part : uint16_t { Basic = 0, Equipment = 1, Fashion = 5 };
    using Dress = std::array<uint32_t, DressSlots>;    // kinds of items by position; all bits set: none

    struct Portrait {
        uint32_t GlobalId = 0;
        int32_t Profession = -1;
        uint32_t Crid = 0;    // 0: not in view
        Dress Equip = Protocol::Game::FilledWith<uint32_t, DressSlots>(UINT32_MAX);
        std::optional<OtherPlayerEquip> Raw = {};
    };

    static inline std::function<bool(int32_t scene)> SceneDisablesView;

    // They know the professions of some.
    ZelkFriends* Friends = nullptr;
    Zelk::Chat::ZelkChatChannels* Chat = nullptr;

    bool InspectOpen = false, InspectByGid = false, LookCursorActive = false;
    uint32_t InspectCrid = Nobody, InspectGid = Nobody;
    std::optional<std::string> PrefillName;    // what is known before the server answers
    int32_t PrefillLevel = -1, PrefillProfession = -1;
    std::optional<Protocol::Game::OtherPlayerInfo> InspectBasic;
    std::optional<OtherPlayerEquip> InspectEquip;
    std::optional<Protocol::Game::OtherPlayerFashion> InspectFashion;
    std::optional<Portrait> Last;

    Base::Event<> InspectOpened, InspectClosed;
    Base::Event<int32_t> InspectChanged;                                                // a Part
    Base::Event<int32_t, int32_t, const Protocol::Game::ItemWholeInfo&> InspectItem;    // with its panel and x
    Base::Event<const Portrait&> PortraitReady;

    void StartLookCursor();
    void CancelLookCursor() { LookCursorActive = false; }
    Base::Refusal LookClick(uint32_t crid);
    Base::Refusal InspectUnit(uint32_t crid);
    Base::Refusal InspectPlayer(uint32_t crid, uint32_t gid) { return Open(crid, gid, true); }
    void CloseInspect();
    bool QueryItem(int32_t panel, int32_t x);    // once in an inspection

    bool QueryPrivateEquip(uint32_t gid);
    int32_t ProfessionOf(uint32_t gid, uint32_t& crid) const;    // -1: unknown
    static Dress EquipOf(const OtherPlayerEquip& view);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { CancelLookCursor(), CloseInspect(); }

private:
    using Message = Protocol::Game::SPackMessage;
    Base::Refusal Open(uint32_t crid, uint32_t gid, bool byGid);
    void Query(uint16_t panel, bool byGid, Part part, uint32_t id, std::string note);
    void OnView(const Message& m);
    void OnChatView(const Message& m);
    void OnItem(const Message& m);
    void MakePortrait(uint16_t cmd, uint32_t gid, const std::optional<OtherPlayerEquip>& view);

    std::array<uint32_t, 2> _newest{Nobody, Nobody}, _before{Nobody, Nobody};    // inspected last, and before that: both ids
    std::set<std::pair<int32_t, int32_t>> _askedItems;
    std::map<uint32_t, double> _askedAt;    // for a portrait, by global id
};

}
