#pragma once

#include "UI/W5Kit/ZelkW5Ui.h"

#include <vector>

namespace Zelk::Game {
class ZelkNpc;
}

namespace Zelk::UI {

/// Everybody around the player as dots on the radar. Not built yet: it finds nobody, and all its dots look alike.
class ZelkW5RadarObjs : public Engine::Component {
public:
    enum class Kind : int32_t { None, Stranger, Friend, Enemy, Monster, Boss, Npc, Shop, Mine, Teammate, TeammateFar, Relive };

    struct Mark {
        Ref<Box> rect, arrow;
        Ref<Image> edge;
        Kind kind = Kind::None;
        std::string name;
        uint32_t crid = 0;
        Ref<Game::ZelkNpc> npc;
    };
    struct Seen {
        Kind kind = Kind::None;
        uint32_t crid = 0;
        Ref<Game::ZelkNpc> npc;
        Vec2 pos;
        std::string name;
    };

    static inline Ref<ZelkW5RadarObjs> Instance;

    void Collect(int32_t, bool, bool, bool, std::vector<Seen>&) {}
    void CollectTeam(int32_t, int32_t, std::vector<Seen>&) const {}

    static std::shared_ptr<Mark> NewMark(const Ref<Box>& layer, const std::shared_ptr<Sprite>&, int32_t)
    {
        const auto mark = std::make_shared<Mark>();
        mark->rect = ZelkW5Ui::R("Nokta", layer, {0.5f, 0.5f}, {}, {6, 6});
        mark->arrow = ZelkW5Ui::Stretch("Ok", mark->rect);
        mark->edge = ZelkW5Ui::Img(mark->rect, ZelkW5Ui::Circle());
        return mark;
    }
    static void StyleMark(Mark& mark, Kind kind, float, const std::shared_ptr<Sprite>&) { mark.kind = kind; }
};

}
