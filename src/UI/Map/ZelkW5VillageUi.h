#pragma once

#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <array>
#include <optional>
#include <vector>

namespace Zelk::Game {
class ZelkScreenMsgs;
}

namespace Zelk::UI {

/// Where a new character chooses the village to begin in. It covers the screen from when the server tells how crowded they are
/// until the scene changes, and takes every key.
class ZelkW5VillageUi : public ZelkW5Feature<ZelkW5VillageUi> {
public:
    static constexpr int32_t Villages = 4;
    static inline std::string MapArt;    // the name of its picture

    static bool Ready(const ZelkGameUi& ui);
    ZelkW5VillageUi();
    void Build() override;

    std::vector<int32_t> Counts;
    int32_t Recommended = -1;
    double OpenedAt = -1;

    void OnCounts(const std::vector<int32_t>& counts);    // opens it
    void Show();
    void Hide();
    bool Open() const;
    void Choose(int32_t i);
    std::vector<Ref<Box>> HitPanels() const { return Open() ? std::vector{_root} : std::vector<Ref<Box>>(); }
    static std::string PlaceName();

    // For tests. Villages count from 0.
    static Vec2 Size();
    Ref<Box> WindowRect() const;
    Ref<Box> Part(std::string_view name) const;
    void ClickPart(std::string_view part, int32_t i);    // "BN_Line", "Status", "PIC_Line"
    bool LineHighlighted(int32_t i) const;
    bool LineActive(int32_t i) const;
    bool RecommendShown(int32_t i) const;
    int32_t StatusKind(int32_t i) const { return _lines.at(size_t(i)).Kind; }
    std::string StatusText(int32_t i) const;
    bool BackShown() const;
    std::string PlaceNameShown() const;

    /// On a text that chooses its village.
    class Click : public Engine::Component, public Engine::Ui::ClickHandler {
    public:
        std::function<void()> action;
        void PointerClicked(PointerEvent& e) override;
    };

    /// The recommended village is lit until the pointer has been over it.
    class HighOff : public Engine::Component, public Engine::Ui::ExitHandler {
    public:
        std::function<void()> clear;
        void PointerLeft(PointerEvent&) override { clear(); }
    };

    void Update() override;

private:
    struct Line {
        Ref<Button> Choice;
        std::shared_ptr<Sprite> Up;
        Ref<Label> Status;
        Ref<Box> Badge;
        int32_t Kind = 0;
    };

    // ZelkW5VillageUi.Layout.cpp
    void BuildWindow();
    void BuildMap();
    void BuildLine(int32_t i);

    void SetStatus(int32_t i, int32_t players);
    void SetHigh(int32_t i, bool on);
    void KeepOnTop();

    Ref<Box> _root;
    Ref<ZelkUiWindow> _w;
    Ref<Label> _name;
    std::array<Line, Villages> _lines;
    ZelkW5Follower<Game::ZelkScreenMsgs> _messages;
    std::optional<int32_t> _shownScene, _countsScene;
};

}
