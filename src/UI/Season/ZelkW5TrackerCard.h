#pragma once

#include "Engine/Core/Node.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>
#include <vector>

namespace Zelk::UI {

class HudPlaces;
class ZelkW5NotifyDot;

/// A card in the HUD's tracker: a heading, an icon with a count, a few lines, and all of it a button. The tracker shows it while
/// it has lines.
///
///     class ZelkW5RainCard : public ZelkW5TrackerCard { … };
///     const auto card = Create<ZelkW5RainCard>(hud, {.name = "Yagmur", .heading = T("CARD"), .icon = Art("ikon"), .lines = {{look.txt}}});
///     card->LineLabel(0).SetText(text);
///     card->SetLines(1);
class ZelkW5TrackerCard : public Engine::Component {
public:
    static constexpr float Head = 26, Line = 22;

    enum class Place { Activities, Top, First };    // below the heading of activities; above the quests; and above all others
    struct LineLook {
        Color color;
        std::string name = {};    // "Satir1", "Satir2" … unless given
    };
    struct Look {
        std::string name, heading;
        std::shared_ptr<Sprite> icon = {};
        std::vector<LineLook> lines = {};
        std::function<void()> click = {};
        Place place = Place::Activities;
        float iconInset = 8;    // of its middle from the right edge
        bool counts = true;     // it has a dot
    };

    int32_t Lines() const { return _shown; }
    float Height() const { return _shown < 1 ? 0 : float(_shown) * Line + Head + 2; }
    Ref<Box> Rect() const;
    bool Shown() const;
    std::string Line1() const { return LineText(0); }
    std::string Line2() const { return LineText(1); }    // empty while it has fewer
    std::string Line3() const { return LineText(2); }
    int32_t Dot() const;
    void Click() const;

    void Destroyed() override;

protected:
    template <typename Card>
    static Ref<Card> Create(const Ref<HudPlaces>& hud, const Look& look)
    {
        const Ref<Card> card = NewRoot(hud, look).Add<Card>();
        card->Furnish(look);
        return card;
    }
    Label& LineLabel(size_t index) const;
    void SetLines(int32_t count);    // the first so many are shown; without any the card hides at once
    void SetDot(int32_t count) const;

    int32_t _shown = 0;

private:
    static Node& NewRoot(const Ref<HudPlaces>& hud, const Look& look);
    void Furnish(const Look& look);
    std::string LineText(size_t index) const;

    std::vector<Ref<Label>> _lines;
    Ref<ZelkW5NotifyDot> _dot;
    Ref<Button> _button;
};

}
