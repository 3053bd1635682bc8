#pragma once

#include "Engine/Core/Component.h"
#include "Features/Travel/ZelkFindPath.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class HudPlaces;

/// Drops down under the radar: who and what can be found in this scene. A click walks there. It closes when the pointer stays away.
class ZelkW5FindPathUi : public Engine::Component {
public:
    using FindKind = Zelk::World::ZelkFindPath::Kind;

    static constexpr Vec2 Size{400, 200};
    static constexpr float AutoCloseSeconds = 5, RowH = 23, RadioW = 118;
    static constexpr Color RowColor{0.8f, 0.8f, 1, 1};
    static constexpr std::array Kinds{FindKind::Monster, FindKind::Npc, FindKind::QuestNpc, FindKind::EventNpc};

    static inline Ref<ZelkW5FindPathUi> Instance;
    static Ref<ZelkW5FindPathUi> Build(const Ref<Box>& parent, const Ref<HudPlaces>& hud, const Ref<ZelkGameUi>& ui);

    Ref<Box> panel;
    Ref<ZelkW5List> Radios, ListRows;
    std::vector<Zelk::World::ZelkFindPath::Row> Rows;
    int32_t KindIndex = 1;
    std::string LastGo;

    Ref<Box> PanelRect() const { return panel; }
    FindKind Kind() const { return Kinds[size_t(KindIndex)]; }
    std::string RadioText(size_t i) const;    // empty outside the list, as the next one
    std::string RowText(size_t i) const;

    bool Shown() const;
    void Show();
    void Hide();
    void Toggle() { Shown() ? Hide() : Show(); }
    void SelectKind(int32_t index);
    void Fill();
    void ClickRow(int32_t i);

    // In place of the game, for tests.
    std::function<int32_t()> Scene;
    std::function<bool(float x, float z)> Go;
    std::function<bool()> PointerOver;
    std::function<double()> Clock;

    void Update() override;
    void Destroyed() override;

private:
    void BuildLists();
    int32_t SceneNow() const;
    double Now() const;

    Ref<HudPlaces> _hud;
    Ref<ZelkGameUi> _ui;
    std::optional<int32_t> _filledFor;
    double _pointedAt = 0;
};

}
