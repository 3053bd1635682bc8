/*
 * Decides whether effects and window animations run, and gives windows and controls the means for
 * them. The answers of Enabled and TestRun are worked out when first asked for and then kept;
 * settings changes reach them through subscriptions that are made on the way, and listeners hear
 * of it by EnabledChanged and WindowAnimChanged. Opening and closing are handed to the
 * ZelkW5FxWindow component on the window's own box. The hooks at the end pass the same state and
 * some events on to code that knows just ZelkW5Hooks.
 */
#include "UI/W5Kit/ZelkW5UiFx.h"

#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Selectable.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Settings/ZelkSettings.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Hooks.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace ZelkW5UiFx {

using namespace Settings;

namespace {

constexpr const char* GraphicsKey = "r_GrafikKademe";

// Empty means not worked out yet.
std::optional<bool> enabled, testRun;

/// What the settings file says; broken settings say nothing.
std::optional<bool> Setting(const char* key)
{
    // A missing key and a failing read both end as none, so each caller chooses its own default.
    try {
        if (ZelkSettings::GetRaw(key))
            return ZelkSettings::GetBool(key);
    } catch (const std::exception&) {}
    return {};
}

void HookEnabled()
{
    // Local statics subscribe once, however often this is called, and hold the subscriptions until
    // the program ends.
    static const auto changed = ZelkSettings::Changed.Subscribe([](const std::string& key) {
        if (key == SettingKey)
            Refresh();
    });
    static const auto reloaded = ZelkSettings::Reloaded.Subscribe(&Refresh);
}

}

const Base::Switch withoutUiEffects("-zelkUiFxKapali", "windows have no effects");

bool Enabled()
{
    if (!enabled) {
        enabled = !withoutUiEffects.IsGiven() && Setting(SettingKey).value_or(true);
        HookEnabled();
    }
    return *enabled;
}

// A forced value lasts until the next Refresh, which a change of the setting or a reload also
// causes once HookEnabled has run. The event is raised even if the answer stays the same.
void ForceEnabled(std::optional<bool> on)
{
    enabled = on;
    EnabledChanged.Raise();
}

void Refresh()
{
    // If nobody had asked before, `before` is empty and differs from any answer, so the event is
    // raised then as well.
    const std::optional<bool> before = std::exchange(enabled, std::nullopt);
    if (before != Enabled())
        EnabledChanged.Raise();
}

bool WindowAnim()
{
    // The override beats everything, test runs included. If it or Enabled() settles the answer,
    // WindowAnimSetting is not reached and nothing is subscribed; who waits for WindowAnimChanged
    // should call HookWindowAnim first.
    return WindowAnimOverride ? *WindowAnimOverride : Enabled() && WindowAnimSetting() && !LowGraphics() && !TestRun();
}

bool WindowAnimSetting()
{
    HookWindowAnim();
    return Setting(WindowAnimKey).value_or(true);
}

void HookWindowAnim()
{
    // Raised without comparing old and new, so listeners ask WindowAnim again.
    static const auto changed = ZelkSettings::Changed.Subscribe([](const std::string& key) {
        if (key == WindowAnimKey || key == GraphicsKey)
            WindowAnimChanged.Raise();
    });
    static const auto reloaded = ZelkSettings::Reloaded.Subscribe([] { WindowAnimChanged.Raise(); });
}

bool LowGraphics()
{
    // The running graphics level counts before the stored one. Without either, graphics are not
    // taken as low.
    if (Grafik::ZelkGrafik::Active())
        return Grafik::ZelkGrafik::CurrentIndex == 0;
    try {
        return ZelkSettings::GetRaw(GraphicsKey) && ZelkSettings::GetInt(GraphicsKey) == 0;
    } catch (const std::exception&) {
        return false;
    }
}

const Base::Switch animatesWindows("-zelkPencereAnim", "windows open and close slowly in self-tests too");

bool TestRun()
{
    // An argument such as "-zelkBarTest" counts by its ending, while "-zelkUiFxKapali" does not.
    // It matters in batch mode alone, and "-zelkPencereAnim" overrules it.
    const auto isTest = [](std::string_view argument) {
        return argument == "-runTests" || argument == "-zelkW5WorldShots" || argument == "-zelkMapSweep"
               || (argument.starts_with("-zelk")
                   && (argument.ends_with("Test") || argument.find("Canli") != argument.npos
                       || argument.find("Olcu") != argument.npos));
    };
    if (!testRun) {
        const auto& arguments = Engine::Application::Arguments();
        testRun = Engine::Application::IsBatch() && !animatesWindows.IsGiven()
                  && std::any_of(arguments.begin(), arguments.end(), isTest);
    }
    return *testRun;
}

void SetTestRun(std::optional<bool> v) { testRun = v; }

// ---- windows

void Open(const Ref<Box>& window, bool dissolve)
{
    if (window)
        window->Get<ZelkW5FxWindow>()->Open(dissolve);
}

// Without a window nothing happens, and `done` is not called.
void Close(const Ref<Box>& window, std::function<void()> done)
{
    if (window)
        window->Get<ZelkW5FxWindow>()->Close(std::move(done));
}

bool IsClosing(const Ref<Box>& window)
{
    // Find instead of Get, so that asking adds no component.
    const auto effect = window ? window->Find<ZelkW5FxWindow>() : nullptr;
    return effect && effect->Closing();
}

Ref<Box> AutoOpen(const Ref<Box>& window)
{
    if (window)
        window->Get<ZelkW5FxWindow>()->autoOnEnable = true;
    return window;
}

// ---- drawing

Ref<Label> ReadableNumber(const Ref<Label>& t)
{
    if (t) {
        t->SetOutline(0.2f, {0, 0, 0, 1});
        t->SetUnderlay(Engine::Ui::TextShade{{0, 0, 0, 0.8f}, {0.5f, -0.5f}, 0.2f, 0.1f});
    }
    return t;
}

bool Usable(const Ref<Selectable>& s)
{
    constexpr float opaque = 0.99f;
    if (!s || !s->Interactable())
        return false;
    // Climbs from the control to the root, and one group that is locked or see-through is enough
    // to refuse. A window at alpha 0.5 passes while it opens, so early clicks count, but not while
    // it closes.
    for (Ref<Node> node = &s->MyNode(); node; node = node->Parent()) {
        const Ref<Group> group = node->Find<Group>();
        if (!group)
            continue;
        const auto effect = node->Find<ZelkW5FxWindow>();
        if (!group->Interactable() || (group->Alpha() < opaque && !(effect && effect->Opening())))
            return false;
    }
    return true;
}

Ref<Image> Overlay(const Ref<Graphic>& host, std::string_view name, std::shared_ptr<Engine::Material> mat, bool behind)
{
    Box& box = host->Box();
    const Ref<Box> over = behind ? ZelkW5Ui::Stretch(name, box.Parent()) : ZelkW5Ui::Stretch(name, &box);
    if (behind) {
        // Takes the host's index and thereby pushes the host one further, so the host is drawn
        // over it. As a sibling it gets the host's place once and does not follow later moves; a
        // child stretches along.
        over->MyNode().SetSiblingIndex(box.MyNode().SiblingIndex());
        CopyRect(box, *over);
    }
    const Ref<Image> image = over->Add<Image>();
    image->PointerTarget = false;
    image->SetMaterial(std::move(mat));
    // Other graphics, such as labels, have no sprite to copy. ShowPiece comes last because it
    // reads the sprite and needs the material in place.
    if (const auto* like = dynamic_cast<const Image*>(host.Get())) {
        image->SetSprite(like->Sprite());
        image->SetFill(like->Fill());
        image->SetKind(like->Kind());
        image->SetKeepsAspect(like->KeepsAspect());
        image->SetPixelsPerUnit(like->PixelsPerUnit());
        ShowPiece(*image);
    }
    return image;
}

void CopyRect(const Box& from, Box& to)
{
    // The place is relative to the parent, so both boxes should have the same one.
    to.SetPlace(from.Place());
    to.MyNode().SetScale(from.MyNode().Scale());
    to.MyNode().SetRotation(from.MyNode().Rotation());
}

}

// ---- hooks

namespace ZelkW5Hooks {

bool EffectsEnabled() { return ZelkW5UiFx::Enabled(); }
// Hands out the event itself, so subscribers here and at ZelkW5UiFx share one list.
Base::Event<>& EffectsChanged() { return ZelkW5UiFx::EnabledChanged; }
void RaiseBar(ZelkW5Bar& b, float o, float n) { BarChanged.RaiseGuarded("ZelkW5Hooks", b, o, n); }
void RaiseHover(Component& c, bool over) { ButtonHover.RaiseGuarded("ZelkW5Hooks", c, over); }
void RaiseReady(ZelkW5Slot& s) { SlotReady.RaiseGuarded("ZelkW5Hooks", s); }
void RaiseLevelUp(int32_t o, int32_t n) { LevelUp.RaiseGuarded("ZelkW5Hooks", o, n); }

}

}
