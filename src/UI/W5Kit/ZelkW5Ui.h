#pragma once

#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What windows are built with, in the colours and sizes of the current theme.
///
///     const auto state = ZelkW5Ui::Text(ZelkW5Ui::TL("Durum", win->Body, 0, 0, 380, 24), "", 16, ZelkW5Ui::Th().txt);
namespace Zelk::UI::ZelkW5Ui {

inline const ZelkW5Theme& Th() { return ZelkW5Theme::Current(); }

// New boxes. Distances are counted from the named corner or edge of the parent, inwards.
Ref<Box> R(std::string_view n, const Ref<Box>& p, Vec2 anchor, Vec2 pos, Vec2 size, Vec2 pivot = {0.5f, 0.5f});
Ref<Box> TL(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h);
Ref<Box> TR(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h);
Ref<Box> BL(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h);
Ref<Box> BR(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h);
Ref<Box> Stretch(std::string_view n, const Ref<Box>& p, float l = 0, float t = 0, float r = 0, float b = 0);
Ref<Box> TopStrip(std::string_view n, const Ref<Box>& p, float l, float r, float y, float h);    // y below the top

// Those that stand already. An unset one is left alone.
void Place(const Ref<Box>& r, Vec2 anchor, Vec2 pivot, Vec2 pos, std::optional<Vec2> size = {});
void PlaceTL(const Ref<Box>& r, float x, float y, std::optional<float> w = {},
             std::optional<float> h = {});    // both sizes or none
void Adopt(const Ref<Box>& child, const Ref<Box>& parent, float l = 0, float t = 0, float r = 0,
           float b = 0);    // fills the parent

// Pictures. They let the pointer through until told otherwise; without a sprite they are plain.
Ref<Image> Img(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c = {}, float ppu = -1);
Ref<Image> Img(const Ref<Box>& r, const Color& c);
Ref<Image> Filled(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c);    // from the left

// Shapes that need no file, all white but for the shadow. Drawn once.
const std::shared_ptr<Sprite>& White();
const std::shared_ptr<Sprite>& SoftShadow();
const std::shared_ptr<Sprite>& SoftGlow();
const std::shared_ptr<Sprite>& Circle();
const std::shared_ptr<Sprite>& Ring(int innerPct);    // the hole's share of the radius
const std::shared_ptr<Sprite>& Fade();                // to the right
const std::shared_ptr<Sprite>& Curl();
std::shared_ptr<Sprite> Round(std::string name, int n, float inner);    // a new disc or ring of n pixels

// Texts: one line, and the pointer passes through.
Ref<Label> Text(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a = Align::MidlineLeft,
                bool bold = false);
Ref<Label> Text(const Ref<Box>& r, const Markup& s, float size, const Color& c, Align a = Align::MidlineLeft, bool bold = false);
Ref<Label> Body(const Ref<Label>& t, float size, const Color& c, bool bold = false);
Ref<Label> Title(const Ref<Label>& t, float size, const Color& c, float spacing = 6);    // in capitals, whatever is written later
Ref<Label> PlainName(const Ref<Label>& t);                                               // no capitals any more
Ref<Label> Soft(const Ref<Label>& t, float a);                                           // the shade below its letters
void Wrap(const Ref<Label>& t, bool on);
float Readable(float size);                    // that, or more on small screens, where the eye could not read it
std::string Up(std::string_view s);            // capitals of the player's language
std::string Capitals(std::string_view key);    // the window text of that key, in them
std::vector<std::string> Capitals(std::initializer_list<std::string_view> keys);
std::string UpText(std::string_view s);    // likewise, and tags stay as they are

// Put together. Others find the parts by their names.
Ref<Box> Panel(const Ref<Box>& r, bool shadow = true, bool opaque = false);
/// Lines along the top, the bottom, the left and the right side, within the box.
std::array<Ref<Image>, 4> Edges(const Ref<Box>& r, const Color& c, float w = 1,
                                const std::array<const char*, 4>& names = {"Kenar", "Kenar", "Kenar", "Kenar"});
Ref<Label> Section(const Ref<Box>& r, std::string_view title, float y, float h);
Ref<Label> Header(const Ref<Box>& r, std::string_view title, float h = 38);
/// Returns the content; the caller sets its height. `fromTop`: it hangs from the top, else it stands on the bottom.
Ref<Box> ScrollView(const Ref<Box>& parent, Ref<Engine::Ui::ScrollView>& scroll, float scrollStep = 19, bool fromTop = false);
void ScrollMin(const Ref<ScrollBar>& bar);    // its handle stays large enough for a finger

}
