#pragma once

#include "Engine/Core/Math.h"

#include <string>
#include <string_view>

/// Plain windows for developers, over everything else. Built anew in each frame, by the DebugDraw of a component; lengths are
/// pixels, counted from the upper left corner of the screen. What is built lasts as long as the C++ block it stands in.
///
///     void DebugDraw() override
///     {
///         const DebugGui::Area area({10, 120, 360, 460}, DebugGui::Style::Box);
///         DebugGui::Label("Dükkân");
///         const DebugGui::Row row;
///         DebugGui::Label(item.Name, 250);
///         if (DebugGui::Button("Al", 50))
///             Buy(item);
///     }
namespace Zelk::Engine::DebugGui {

enum class Style { Plain, Box };

class Area {
public:
    explicit Area(const Rect& place, Style style = Style::Plain);    // Y: from the top of the screen down to its own
    Area(const Area&) = delete;
    ~Area();
};

/// A part of an area that scrolls.
class List {
public:
    explicit List(float height = 0);    // 0: what is left of the area
    List(const List&) = delete;
    ~List();
};

/// Its controls stand side by side.
class Row {
public:
    Row();
    Row(const Row&) = delete;
    ~Row();
};

// Without a width they are as wide as there is room, in a row as wide as their text.
void Label(std::string_view text, float width = 0);
bool Button(std::string_view text, float width = 0);       // true when it was pressed
bool TextField(std::string& text, float width = 0);        // true when it was changed
bool PasswordField(std::string& text, float width = 0);    // shows a '*' for each letter
void Space(float height);

bool IsActive();    // the mouse holds one of the controls, or the player writes in it

}
