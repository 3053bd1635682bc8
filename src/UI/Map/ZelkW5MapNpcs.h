#pragma once

#include "Features/Travel/ZelkFindPath.h"
#include "UI/Map/MapProjection.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <span>

namespace Zelk::UI {

class ZelkW5MapLive;

/// The icons of shops and services on the world map, and the filters by which the player hides marks. The filters are settings.
class ZelkW5MapNpcs {
public:
    static constexpr int32_t IconDefault = -1, IconGroom = 50, IconMax = 51;
    static constexpr float OrigPx = 26;    // of an icon on the legacy picture
    static constexpr float PanelW = 250, PanelH = 148, PanelPad = 9, RowH = 26, BoxPx = 22;
    static constexpr int32_t TaskBox = 4;
    static constexpr bool SaveOnChange = true;

    static std::unique_ptr<ZelkW5MapNpcs> Create(const Ref<Box>& map);    // null without one

    /// Where a place of the world lies on the picture, and whether some of a mark of that size is seen there.
    static bool MapPoint(float x, float z, const MapProjection& map, Vec2 picPx, Vec2& point);

    // Icons.
    struct Mark {
        World::ZelkFindPath::Row row;
        Ref<Box> rect;
        Ref<Image> image;
        std::string_view picture;
        Vec2 picPx;
    };
    Ref<Box> Layer;
    std::optional<int32_t> Scene;
    size_t Count = 0, Shown = 0, Rebuilds = 0;
    std::function<std::shared_ptr<Sprite>(std::string_view picture)> Sprites;    // in place of the legacy ones, for tests

    void Refresh(int32_t scene, float coverage);
    const Mark* MarkAt(size_t i) const { return i < Count ? &_marks[i] : nullptr; }
    size_t ShownOf(int32_t iconType) const;
    std::shared_ptr<Sprite> Pic(const char* picture) const;

    // By the type of an icon. Null, or -1: it has none.
    static const char* PictureOf(int32_t iconType);
    static int32_t FilterOf(int32_t iconType);
    static const char* HideKeyOf(int32_t iconType);
    static bool Drawn(int32_t iconType, const std::function<bool(std::string_view key)>& hidden);

    // Filters.
    struct Filter {
        const char* Name;
        uint32_t TextId;
        const char* Key;
        bool Hides = true;    // its setting is true while the filter is off
    };
    static const std::array<Filter, 10> Filters;

    static bool FilterOn(int32_t index);
    void SetFilter(int32_t index, bool on);
    static void ForceOpenDefaults();
    void OnMapOpened();

    Ref<Box> FilterPanel;
    std::vector<Ref<Button>> FilterBoxes;
    std::vector<Ref<Image>> FilterMarks;
    std::vector<Ref<Label>> FilterLabels;
    Ref<Box> BuildFilters(const Ref<Box>& window, float x, float y);
    void ShowFilters(bool on);

    // All layers lie between the picture and the player's marker.
    Ref<Box> Over, Under;
    const ZelkW5MapLive* Live = nullptr;
    static void Order(const Ref<Box>& over, Ref<Box> under, const ZelkW5MapLive* live, const Ref<Box>& npcs);
    void KeepOrder() const { Order(Over, Under, Live, Layer); }

private:
    void Rebuild();
    void ReadFilters();

    std::vector<Mark> _marks;
    std::shared_ptr<const std::vector<World::ZelkFindPath::Row>> _rows;    // that they were made of
    std::array<bool, 10> _on{};
};

}
