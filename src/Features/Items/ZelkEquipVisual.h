#pragma once

#include "Base/Event.h"
#include "Base/Text.h"
#include "Engine/Core/Component.h"
#include "Features/Items/ZelkEquipCatalog.h"
#include "Protocol/Game/World/EquipmentInfo.h"

#include <array>
#include <set>
#include <span>

namespace Zelk::Engine {
class Renderer;
class SkinnedMeshRenderer;
}
namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
}
namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::Items {

/// Shows what a character wears. A part is one that the figure's model has, switched on, or a model of its own that is fitted
/// onto the figure's bones. An empty name is no part.
class ZelkEquipVisual : public Engine::Component {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Info = Protocol::Game::EquipmentInfo;
    static constexpr int32_t Slots = 22;
    static constexpr uint32_t Nothing = UINT32_MAX;

    static Ref<ZelkEquipVisual> For(const Ref<Game::ZelkAvatar>& avatar);    // added when missing
    static Ref<ZelkEquipVisual> Mirror(const Ref<Engine::Node>& rider, const Ref<ZelkEquipVisual>& onFoot);
    static std::string PartName(std::string_view meshName);

    std::string figure = "C_ZhuJue_NanZhanShi_001";
    int32_t profession = 9;
    bool IsMirror = false;
    int32_t PartsAttached = 0, MissingBones = 0;
    std::vector<std::string> Missing;    // parts without a model
    Base::Event<int32_t, const std::string&> PartChanged;
    static inline Base::Event<ZelkEquipVisual&, int32_t, const std::string&> AnyPartChanged;

    void ApplyAll(std::span<const std::optional<Info>> equipment, int32_t newProfession);
    void Set(const Info& info);
    void SetShape(int32_t slot, uint32_t shapeId);
    void UseProfession(int32_t newProfession);
    void Refresh();
    bool SyncFrom(const Ref<ZelkEquipVisual>& onFoot);    // of a mirror; false: nothing has changed
    bool AttachForTest(int32_t slot, const std::string& part);

    uint32_t ShapeAt(int32_t slot) const { return IsSlot(slot) ? _slots[size_t(slot)].Shape : Nothing; }
    uint32_t ExcelAt(int32_t slot) const { return IsSlot(slot) ? _slots[size_t(slot)].ExcelId : Nothing; }
    std::string PartAt(int32_t slot) const { return IsSlot(slot) ? _slots[size_t(slot)].Part : ""; }
    std::vector<std::string> VisibleParts() const;
    int32_t SlotOf(const Ref<Engine::Renderer>& renderer) const;    // -1: none

private:
    struct Slot {
        uint32_t Shape = Nothing, ExcelId = Nothing;
        std::string Part;
        std::vector<Ref<Engine::Node>> Fitted;
    };
    static bool IsSlot(int32_t slot) { return slot >= 0 && slot < Slots; }
    void Init();
    void CopyFrom(const ZelkEquipVisual& other);
    void Redo(int32_t slot, const std::string& part);
    void Clear(Slot& slot);
    const ZelkEquipCatalog::Entry* EntryOf(const std::string& part) const;
    bool Downloading(const std::string& part);
    bool Fit(int32_t slot, const std::string& part);
    Ref<Engine::Node> BoneLike(const Ref<Engine::Node>& bone) const;

    std::array<Slot, Slots> _slots;
    std::map<std::string, Ref<Engine::Node>> _bones;
    std::map<std::string, std::vector<Ref<Engine::SkinnedMeshRenderer>>, Base::LessIgnoreCase> _body;
    std::set<std::string, Base::LessIgnoreCase> _loading;
    Ref<Engine::Node> _meshParent;    // set by Init
};

/// Stands in the game scene and dresses all characters as the server says.
class ZelkEquipAppearance : public Engine::Component {
public:
    Engine::Ref<Game::ZelkGameClient> client;    // unset: the scene's
    int32_t SelfApplies = 0, OtherApplies = 0, Changes = 0;

    void Wake() override;
    void Enable() override;
    void Disable() override;

private:
    void OnNet(const Net::NetEvent& event);
    Engine::Ref<ZelkEquipVisual> VisualOf(uint32_t crid) const;
};

}
