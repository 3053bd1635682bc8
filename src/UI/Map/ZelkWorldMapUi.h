#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Travel/ZelkGates.h"
#include "UI/Map/MapProjection.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>
#include <vector>

namespace Zelk::UI {

/// The legacy world map: the picture of a scene with the player and the gates on it. A click walks there. It keeps all that the
/// map shows also when the second-generation window draws it.
class ZelkWorldMapUi : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    static constexpr float OrigMapPx = MapProjection::LegacyWidth;
    static inline std::function<int32_t()> SceneHook;    // for tests: the player's scene

    static Ref<ZelkWorldMapUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    Ref<Box> Win, MapRect, PlayerMarker;
    Ref<Button> PowerMapButton;
    bool Open() const;
    void Toggle();    // it opens on the player's scene
    void OpenPowerMap();
    std::vector<Ref<Box>> HitPanels() const;

    // What it shows.
    int32_t ViewScene = -1;    // -1: the player's
    int32_t PlayerScene() const;
    int32_t ShownScene() const { return ViewScene >= 0 ? ViewScene : PlayerScene(); }
    bool OwnScene() const { return ShownScene() == PlayerScene(); }
    void ShowScene(int32_t scene);
    void Refresh();
    Base::Event<int32_t> ShownSceneChanged;

    float MapCoverage = -1;
    MapProjection Projection() const;
    bool HasMap() const;
    const std::string& TitleText() const { return _sceneName; }
    std::string PlaceText, CursorText;
    static std::string PlayerCoordText(float x, float z);

    struct GateMark {
        World::ZelkGate gate;
        Ref<Box> rect;
        std::string tip;
    };
    std::vector<GateMark> GateMarks;
    Ref<ZelkW5Tooltip> Tip();    // made on first use

    // Walking.
    bool GoTo(float x, float z);                          // in the player's scene
    std::optional<Vec2> MouseWorld(Vec2 screen) const;    // none beside the picture
    void OnPointerClick(const PointerEvent& e);
    std::string LastGo;

    // For the window that draws it.
    Ref<Box> TipRoot;
    std::function<Ref<Box>()> SkinRect;                          // keeps clicks from the world instead of Win
    std::function<bool(const Ref<Node>& under)> ClickBlocked;    // for what lies over the picture
    std::vector<Ref<Box>> ExtraHitPanels;

    void Update() override;
    void PointerClicked(PointerEvent& e) override { OnPointerClick(e); }

private:
    void BuildWindow();
    void RebuildGates();
    void PlaceGates(const MapProjection& map);
    void WriteTexts();
    std::string ShownMapName() const;

    Ref<ZelkGameClient> _client;
    Ref<Engine::Ui::RawImage> _picture;
    Ref<Label> _title, _coordinates;
    Ref<ZelkW5Tooltip> _tip;
    std::optional<std::string> _shownMap;
    std::optional<int32_t> _gateScene;
    std::string _sceneName;
    std::optional<std::array<int32_t, 6>> _written;    // the scenes and places that the texts tell
};

/// Brings clicks to the map when its picture stands in another window.
class ZelkWorldMapClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    Ref<ZelkWorldMapUi> map;

    void PointerClicked(PointerEvent& e) override
    {
        if (map)
            map->OnPointerClick(e);
    }
};

}
