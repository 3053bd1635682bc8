#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <unordered_map>

namespace Zelk::Engine {
struct Sprite;
class SpriteRenderer;
}

namespace Zelk::Engine::Ui {
class WorldLabel;
}

namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
class ZelkLabel;
class ZelkNpc;
}

namespace Zelk::Social {
class ZelkGuild;
}

namespace Zelk::Titles {

class ZelkTitles;

/// What stands above the names in the world, from below: the title's line, the guild's line, the honour title's picture.
class ZelkTitleVisual : public Engine::Component {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;
    using Markup = Engine::Ui::Markup;
    using WorldLabel = Engine::Ui::WorldLabel;
    using Vec3 = Base::Vec3;

    static constexpr const char* LineSample = "Ağ";
    static constexpr size_t HeadsAFrame = 40;    // a pass over a crowd takes several frames

    ZelkTitleVisual();

    Ref<Game::ZelkGameClient> client;
    float lineOffset = 0.6f, fontSize = 8.5f, corpsFontSize = 10;
    float iconPxPerLine = 13;
    std::function<Markup(uint32_t crid)> corpsLine;
    std::function<Markup(const Ref<Game::ZelkNpc>&)> npcCorpsLine;
    /// How high the ring around a name reaches, if one is drawn. The season's collection sets it.
    static inline std::function<std::optional<float>(const Engine::Node& plate)> RingTop;

    void Bind(const Ref<Game::ZelkGameClient>& gameClient, ZelkTitles* titles);
    void MarkDirty() { _scan.Mark(); }
    void Refresh();    // all heads at once
    float Gap() const { return 2 / std::max(1.0f, iconPxPerLine); }
    static std::shared_ptr<Engine::Sprite> HonorIcon(int32_t titleId);

    // What is shown. Texts are empty, and the icon is -1, where nothing is.
    std::string DrawnText(uint32_t crid) const;
    bool IsDrawn(uint32_t crid) const { return !DrawnText(crid).empty(); }
    int32_t DrawnIcon(uint32_t crid) const;
    std::string DrawnCorps(uint32_t crid) const;
    Ref<WorldLabel> CorpsText(uint32_t crid) const { return TagOf(crid).Corps; }
    std::string DrawnNpcCorps(uint32_t crid) const;
    Ref<WorldLabel> NpcCorpsText(uint32_t crid) const;
    bool TryGetPositions(uint32_t crid, Vec3& title, Vec3& name) const;
    bool TryGetCorpsPositions(uint32_t crid, Vec3& corps, Vec3& title, Vec3& icon) const;

    void Enable() override;
    void LateUpdate() override;
    void Disable() override { _settings = {}; }

private:
    struct Tag {
        Ref<Game::ZelkAvatar> Avatar;
        Ref<Game::ZelkLabel> Plate;
        Ref<WorldLabel> Text, Corps;
        Ref<Engine::SpriteRenderer> Icon;
        int32_t IconOf = -1;
        float NameTop = 0;    // of its letters; nothing is put over them
        float NameH = 0, TitleH = 0, CorpsH = 0;
    };

    struct NpcTag {
        Ref<Game::ZelkNpc> Npc;
        Ref<WorldLabel> Text;
    };

    Tag TagOf(uint32_t crid) const;
    void Work(size_t heads);
    void Apply(uint32_t crid, const Ref<Game::ZelkAvatar>& avatar);
    void Stack(Tag& tag, const Markup& head, const Markup& corps, int32_t honor,
               const std::shared_ptr<Engine::Sprite>& icon) const;
    void ApplyNpcs(const Social::ZelkGuild* guild);

    ZelkTitles* _titles = nullptr;    // good as long as the subscription
    Base::Subscription _titleChanges, _settings;
    UI::ZelkW5Follower<Social::ZelkGuild> _guild;
    UI::ZelkW5Refresh _scan{0.5f};
    std::vector<std::pair<uint32_t, Ref<Game::ZelkAvatar>>> _waiting;    // of the pass that is under way
    std::unordered_map<uint32_t, Tag> _tags;
    std::unordered_map<uint32_t, NpcTag> _npcTags;
};

}
