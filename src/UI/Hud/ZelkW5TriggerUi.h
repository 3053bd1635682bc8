#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// An item in the middle of the screen, while the player stands at the place where it is to be used. A right click uses it.
class ZelkW5TriggerUi : public Engine::Component {
public:
    struct Row {
        int32_t Line = 0;      // in the table; the server knows it by that
        int32_t Target = 0;    // below 0: switched off
        int32_t Scene = 0;
        float X = 0, Z = 0, Dist = 0;
        int32_t Item = -1, Quest = -1;    // a quest is not always needed
    };
    using Test = std::function<bool(int32_t id)>;

    static inline Ref<ZelkW5TriggerUi> Instance;
    static Ref<ZelkW5TriggerUi> Build(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui);

    static const std::vector<Row>& Rows();
    static bool Inside(Vec2 position, const Row& row);
    /// The first row whose circle this step enters, if the player has what it asks for.
    static std::optional<Row> Find(const std::vector<Row>& rows, int32_t scene, Vec2 from, Vec2 to, const Test& hasItem,
                                   const Test& hasQuest);
    static std::shared_ptr<Items::ZelkItem> ItemById(int32_t id);
    static bool QuestActive(int32_t id);

    std::optional<Row> Current;
    std::shared_ptr<Items::ZelkItem> Item() const { return Current ? ItemById(Current->Item) : nullptr; }
    bool Shown() const;
    void Hide();
    bool Use();
    int32_t Uses = 0;

    void Update() override;

private:
    class Click;

    void Show(const Row& row);

    Ref<ZelkGameUi> _ui;
    Ref<Box> _win, _cell;
    Ref<Image> _icon;
    Ref<ZelkW5UiHox> _fx;
    std::optional<Vec2> _last;
    int32_t _lastScene = -1;
};

}
