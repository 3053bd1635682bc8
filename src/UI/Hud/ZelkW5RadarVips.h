#pragma once

#include <vector>

#include "Game/Modules/ZelkRadarVip.h"
#include "UI/Hud/ZelkW5RadarLayer.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The shops and services that the server lists for the radar, also those that are out of the player's sight.
class ZelkW5RadarVips : public ZelkW5RadarLayer {
public:
    static constexpr float OrigView = RadarDisc::LegacyDiameter;

    struct Mark {
        Game::ZelkRadarVipInfo vip;
        Ref<Box> rect;
        Ref<Image> img;
        std::string picture, name;
    };

    static inline Ref<ZelkW5RadarVips> Instance;
    static inline std::function<int32_t()> SceneHook;    // for tests; the gates follow it too
    static Ref<ZelkW5RadarVips> Build(const Ref<ZelkW5HudRadar>& hud);
    ZelkW5RadarVips();

    static const char* PictureOf(int32_t iconType);    // its control in the legacy dialog; null: it gets no mark
    static std::shared_ptr<Sprite> Pic(std::string_view picture);
    /// Returns what takes the pointer; its box hangs right of and below its place.
    static Ref<Image> MakeMark(const Ref<Box>& parent, std::string_view name, std::string_view picture,
                               const std::shared_ptr<Sprite>& sprite, float scale, Ref<Box>& rect);

    std::vector<Mark> Marks;
    int32_t Shown = 0, ShownScene = -1;
    const Mark* MarkOf(int32_t erid) const;
    void OnChanged(int32_t /*scene*/) { _dirty = true; }

    void LateUpdate() override;

private:
    void Rebuild(const Game::ZelkRadarVip* services);

    ZelkW5Follower<Game::ZelkRadarVip> _services;
    Ref<ZelkGameClient> _client;
    bool _dirty = true;
};

}
