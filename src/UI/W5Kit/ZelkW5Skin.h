#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::UI {

/// What the skin is made of: the name that code asks for, and where it comes from. Fonts have "font/" before their name.
struct ZelkW5SkinTablo {
    std::string Name, Key;
    static const std::vector<ZelkW5SkinTablo> Girisler;
};

/// Painted art over the plain look of the kit. It comes while the client starts; until then, and without it, dressing does
/// nothing.
namespace ZelkW5Skin {

// Sizes of windows and buttons.
enum class Boy : int32_t { S, M, L };
Vec2 WindowSize(Boy b);
float ButtonHeight(Boy b);
constexpr float SizeTitle = 22, SizeHeading = 17, SizeBody = 16, SizeNumber = 16, SizeSmall = 14, SizeMin = 13;
constexpr float HeaderH = 56, TabH = 40, Corner = 88, CloseSize = 30, Pad = 18;

inline const Color Gold = Color::Of(224, 183, 106), GoldHi = Color::Of(246, 216, 152), GoldLo = Color::Of(122, 94, 51);
inline const Color Text = Color::Of(239, 230, 210), TextDim = Color::Of(168, 156, 132), DarkText = Color::Of(42, 26, 5);
inline const Color Good = Color::Of(143, 220, 90), Bad = Color::Of(224, 96, 79);

// What has come.
void Boot();
bool Ready();    // all of it, or its failure
size_t LoadedCount();
bool On();    // there is something to dress with
inline bool Disabled = false;
inline Base::Event<> Loaded;
std::shared_ptr<Sprite> S(std::string_view name);    // null when there is none
std::shared_ptr<Engine::Ui::Font> BodyFont();
std::shared_ptr<Engine::Ui::Font> BoldFont();
std::shared_ptr<Engine::Ui::Font> CaptionFont();    // of buttons and tabs, bold; it and that of titles have capitals alone
std::shared_ptr<Engine::Ui::Font> TitleFont();

// New things in its style.
Ref<Label> Txt(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a = Align::MidlineLeft,
               bool bold = false);
Ref<Label> Style(const Ref<Label>& t, float size, const Color& c, bool bold = false);    // a caption stays one
Ref<Label> TitleStyle(const Ref<Label>& t, float size, const Color& c, float spacing = 4);
Ref<Image> Img(const Ref<Box>& r, std::string_view sprite, const Color& c = {});
Ref<Image> Icon(const Ref<Box>& parent, std::string_view name, float x, float y, float size, const Color& c = {});
Ref<Box> KeyBadge(const Ref<Box>& parent, std::string_view key, float x, float y, float h = 24);
Ref<Image> Divider(const Ref<Box>& parent, float x, float y, float w);
enum class Kademe : int32_t { Birincil, Ikincil, Tehlikeli, Hayalet };    // gold, plain, dangerous, faint
Ref<ZelkW5Button> Button(const Ref<Box>& parent, std::string_view name, std::string_view text, Kademe k, Boy b,
                         std::function<void()> onClick, float minW = 0);
/// A window's tabs in the skin's size. On phones they reach up towards the title, for a finger.
Ref<ZelkW5TabBar> Tabs(const Ref<Box>& parent, Vec2 at, float width, const std::vector<std::string>& captions, float minW);
struct SwitchParts {
    Ref<Image> Track;
    Ref<Box> Knob;
};
SwitchParts Switch(const Ref<Box>& r);
void SetSwitch(const SwitchParts& parts, bool on, bool enabled = true);

// Finished things. An unset one is left alone.
bool DressWindow(const Ref<ZelkW5Window>& w, std::string_view shortcut = {});    // once; whether it is dressed
void DressButton(const Ref<ZelkW5Button>& c, Kademe k, Boy b, float minW = 0);
void DressTabs(const Ref<ZelkW5TabBar>& bar);
void DressSlot(const Ref<ZelkW5Slot>& s);
void DressScroll(const Ref<ScrollBar>& bar);
void DressPanel(const Ref<Image>& plate, bool light = false);
/// The first of four stands there among the children. `beyond`: how far they reach out of the panel; unset: as large ones do.
void AddCorners(const Ref<Box>& panel, float side, int sibling, std::optional<float> beyond = {});
void Opaque(const Ref<Box>& plate);                                  // nothing shines through it any more
void Centre(const Ref<ZelkW5Window>& w);                             // unless the player has dragged it
std::shared_ptr<Sprite> Rarity(const std::optional<Color>& star);    // the frame around a thing of that quality

}

/// Lights a row while the pointer is over it.
class ZelkW5SkinRowHover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<Image> plate;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
};

}
