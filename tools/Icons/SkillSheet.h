#pragma once

/// Where the small pictures of skills stand on their sheet: eight in a row, and the grey forms behind all others.
namespace Icons::SkillSheet {

constexpr int Pictures = 48, Places = 2 * Pictures, Cell = 64, Columns = 8, Rows = Places / Columns;

constexpr int GreyOf(int picture) { return picture + Pictures; }
constexpr int Left(int picture) { return picture % Columns * Cell; }
constexpr int FromTop(int picture) { return picture / Columns * Cell; }
constexpr int FromBelow(int picture) { return (Rows - 1) * Cell - FromTop(picture); }

}
