#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <map>

namespace Zelk::Engine::Ui {
class WorldLabel;
}
namespace Zelk::Game {
class ZelkGameClient;
class ZelkLabel;
}
namespace Zelk::Social {
class ZelkGuild;
}

namespace Zelk::Titles {

/// What stands above the names in the world. Only the guild's line stands here; titles and their icons are not built yet.
class ZelkTitleVisual : public Engine::Component {
public:
    ZelkTitleVisual();

    Engine::Ref<Game::ZelkGameClient> client;
    float lineOffset = 0.6f, corpsFontSize = 10;

    void MarkDirty() { _scan.Mark(); }
    std::string DrawnCorps(uint32_t crid) const;    // empty: no line is shown
    std::string DrawnNpcCorps(uint32_t crid) const { return DrawnCorps(crid); }

    void LateUpdate() override;

private:
    void Apply(uint32_t crid, const Engine::Node& unit, const Engine::Ui::Markup& line);

    UI::ZelkW5Follower<Social::ZelkGuild> _guild;
    UI::ZelkW5Refresh _scan{0.5f};
    std::map<uint32_t, Engine::Ref<Engine::Ui::WorldLabel>> _corps;
};

}
