#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"

#include <deque>

namespace Zelk::UI {

/// Short announcements that stand near the top of the screen for a few seconds: who has found a rare item, and news.
class ZelkW5PublicLines : public ZelkW5Feature<ZelkW5PublicLines> {
public:
    static constexpr size_t MaxDropLines = 3, MaxNewPublic = 2, MaxDropQueued = 100;
    static constexpr float DropTop = 50, DropSeconds = 5, NewPublicSeconds = 5;
    static constexpr float FrameW = 400, StarW = 17, StarH = 18, Lap = 2, DropFontPx = 18.666666f, NewPublicFontPx = 20;
    static constexpr Color DropColor{1, 0.8235f, 0.2784f, 1}, DropFrame{0.1922f, 0, 0, 1},
        DropFill{0.2745f, 0.3922f, 0.5216f, 0.5882f}, NewPublicColor{0.7843f, 0.7843f, 0.0392f, 1},
        NewPublicFrame{0.1922f, 0.1922f, 0, 1};
    static const std::array<Color, 8> StarColors;    // by the number of stars, from 1
    static const std::shared_ptr<Sprite>& StarSprite();

    struct Line {
        std::string text;
        int32_t stars = 0;
        double shownAt = -1;    // below 0: it still waits, and has no boxes
        Ref<Box> rect = {}, fill = {};
        Ref<Label> label = {};
        float height = 0;
    };

    void AddDrop(std::string_view text, int32_t stars);
    void AddNewPublic(std::string_view text);
    void Step(float dt);

    size_t DropQueued() const { return _drops.size(); }
    size_t NewQueued() const { return _news.size(); }
    std::vector<Line> ShownDrops() const;
    std::vector<Line> ShownNews() const { return {_news.begin(), _news.end()}; }

    void Build() override;
    void Update() override;

private:
    void Make(Line& line, float size, const Color& color, const Color& outline);
    void MakeDrop(Line& line);
    void Layout();

    std::deque<Line> _drops, _news;    // the oldest first
    double _clock = 0;
};

}
