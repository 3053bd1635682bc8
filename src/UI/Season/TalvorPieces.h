#pragma once

#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

/// What the boards of tasks, goals and login days are put together from, and the small changes that filling them consists of.
namespace Zelk::UI::TalvorPieces {

using namespace HudParts;
using ZelkW5Pieces::Area;
using ZelkW5Pieces::Patch;
using ZelkW5Pieces::SetDrawn;
using ZelkW5Pieces::TextOf;
using ZelkW5Ui::Up;

constexpr float ButtonWidth = 96;

// Building.
Ref<Image> ArtIcon(const Ref<Box>& box, std::string_view art);    // keeps its aspect; off while there is no such picture
Ref<Box> Plate(const Ref<Box>& box, float alpha, std::string_view line = "Cizgi");    // of ink, with a line along its top
Ref<Box> TickPlace(const Ref<Box>& box, float tickSize);                              // puts a check mark of jade into it
Ref<ZelkW5Bar> GoldBar(const Ref<Box>& box);
Ref<ZelkW5Button> PrimaryButton(const Ref<Box>& parent, std::string_view name, std::string_view text, Vec2 at,
                                std::function<void()> click, float width = ButtonWidth);
Ref<ZelkW5Button> GhostButton(const Ref<Box>& parent, std::string_view name, std::string_view text, Vec2 at,
                              std::function<void()> click, float width = ButtonWidth);
void Explain(const Ref<Graphic>& graphic, std::function<std::string()> tip);    // it takes the pointer from now on
Ref<Label> StateLine(const Ref<Box>& parent, float y, float height);            // says why there is nothing to show
std::pair<Ref<Label>, Ref<Label>> Foot(const Ref<Box>& panel, float width);     // its line of results, its line of rules

// Filling.
void Write(const Ref<Label>& label, std::string_view text, const Color& color);
void WriteOrHide(const Ref<Label>& label, std::string_view text, const Color& color);
void SetX(const Ref<Box>& box, float x);
void SetBar(const Ref<ZelkW5Bar>& bar, float share, const Color& color);
struct Offer {
    bool shown = true, usable = true;
    std::string text;
};
void SetButton(const Ref<ZelkW5Button>& button, const Offer& offer);
/// The word that stands in a hidden button's place: in its middle, or there together with the check mark before it.
void PlaceState(const Ref<Label>& state, const Ref<Box>& tick, float buttonX, float tickRoom, bool ticked);

/// A threshold on a bar, with its label below.
struct BarMark {
    Ref<Image> Line;
    Ref<Label> Text;

    void Show(bool shown) const;
    void Set(float barX, float barWidth, float share, std::string_view text,
             bool reached) const;    // the label stays over the bar
};

// Looking.
inline bool IsOn(const Ref<ZelkW5Button>& button) { return button->MyNode().ActiveSelf(); }
using HudParts::IsOn;
bool IsUsable(const Ref<ZelkW5Button>& button);
std::string TextOf(const Ref<ZelkW5Button>& button);
std::string TextIfSeen(const Ref<Label>& label);      // all that it lies in is on too
void PressButton(const Ref<ZelkW5Button>& button);    // runs its action, whatever its state

}
