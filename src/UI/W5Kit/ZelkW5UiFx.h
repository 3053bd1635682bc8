#pragma once

#include "Base/Event.h"
#include "Engine/Core/Node.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <optional>
#include <string_view>

namespace Zelk::UI {

class ZelkW5FxBar;
class ZelkW5FxCooldown;
class ZelkW5FxHover;
class ZelkW5FxPulse;

/// Whether the interface glitters and moves, and what makes it do so.
namespace ZelkW5UiFx {

constexpr const char* SettingKey = "ui_W5UiEffects";
constexpr const char* WindowAnimKey = "ui_W5WindowAnim";
constexpr float OpenSeconds = 0.3f, CloseSeconds = 0.15f;
constexpr float OpenFromScale = 0.94f, CloseToScale = 0.97f;

// Effects: the player's setting, unless "-zelkUiFxKapali" forbids them.
bool Enabled();
void ForceEnabled(std::optional<bool> on);    // none: as the settings say
void Refresh();
inline Base::Event<> EnabledChanged;

// Windows that open and close softly. Not on the lowest graphics, and not in tests without a screen.
bool WindowAnim();
bool WindowAnimSetting();
bool LowGraphics();
bool TestRun();
void SetTestRun(std::optional<bool> v);
void HookWindowAnim();    // from then on settings raise WindowAnimChanged
inline std::optional<bool> WindowAnimOverride;
inline Base::Event<> WindowAnimChanged;

// Windows.
void Open(const Ref<Box>& window, bool dissolve = false);
void Close(const Ref<Box>& window, std::function<void()> done = {});
bool IsClosing(const Ref<Box>& window);
Ref<Box> AutoOpen(const Ref<Box>& window);    // opens softly whenever it becomes active

// Controls. An unset one is left alone.
enum class BarKind : int32_t { Hp, Mp, Xp };
Ref<ZelkW5FxBar> Bar(const Ref<Image>& fill, BarKind kind);
Ref<ZelkW5FxPulse> Pulse(const Ref<Graphic>& target, std::function<float()> value, float threshold = 0.25f,
                         float intensity = 0.1f, std::optional<Color> color = {});
Ref<ZelkW5FxHover> HoverGlow(const Ref<Selectable>& button, const Ref<Graphic>& shape = {});
void SlotReadyFlash(const Ref<Box>& slot, std::shared_ptr<Sprite> ring = {});
Ref<ZelkW5FxCooldown> CooldownWatch(const Ref<Box>& slot, std::function<float()> remaining, std::shared_ptr<Sprite> ring = {});
void XpBurst(const Ref<Image>& xpFill, bool levelUp);

// Drawing.
Ref<Label> ReadableNumber(const Ref<Label>& t);                  // over any ground
bool Usable(const Ref<Selectable>& s);                           // and not in a window that fades out
std::shared_ptr<Engine::Material> Mat(std::string_view name);    // a copy of an effect's material; null when there is none
Ref<Image> Overlay(const Ref<Graphic>& host, std::string_view name, std::shared_ptr<Engine::Material> mat, bool behind = false);
void ShowPiece(const Image& image);    // tells the image's own effect which piece of the texture its sprite is
void CopyRect(const Box& from, Box& to);

/// The component of that kind beside another one; added when it is missing.
template <typename T>
Ref<T> Ensure(const Engine::Component& beside)
{
    return beside.MyNode().Get<T>();
}

}

}
