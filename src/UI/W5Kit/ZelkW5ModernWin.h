#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Zelk::UI {

class ZelkW5EvButton;
struct ZelkW5Theme;

/// What modern windows are drawn with. No text of theirs is smaller than a floor, which depends on the screen.
class ZelkW5ModernLook {
public:
    // Texts. Those of Tc are in small capitals, or in large ones that stay so.
    float F(float px) const { return std::max(px, _floor); }
    Ref<Label> Tb(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a = Align::MidlineLeft,
                  bool bold = false) const;
    Ref<Label> Tc(const Ref<Box>& r, std::string_view s, float size, const Color& c, float spacing, Align a = Align::MidlineLeft,
                  bool caps = false) const;
    Ref<Label> H5(const Ref<Box>& parent, std::string_view name, float x, float y, float w, std::string_view s) const;
    static std::string Strip(std::string_view s);    // without tags
    static Markup SC(std::string_view s);            // in small capitals

    // Colours.
    static const ZelkW5Theme& Thm();
    static const Color Ink;    // the ground of all modern windows
    static Color Mix(const Color& over, float a, const Color& under = Ink);
    static Color A(const Color& c, float a) { return c.WithAlpha(a); }
    static std::shared_ptr<Sprite> Grad(const Color& top, const Color& bottom, float from = 0, float to = 1);
    static std::shared_ptr<Sprite> Grad3(const Color& top, const Color& middle, const Color& bottom);
    static std::shared_ptr<Sprite> HGrad(const Color& left, const Color& right);

    // Drawing. The pointer passes through all but buttons.
    using EdgeLines = std::array<Ref<Image>, 4>;
    static EdgeLines Lines(const Ref<Box>& r, const Color& c, float w = 1);
    static void Edge(const EdgeLines& e, const Color& c);
    static Ref<Image> Plate(const Ref<Box>& r, const Color& line, const Color& fill);
    static Ref<Image> Glow(const Ref<Box>& r, const Color& c);
    static Ref<Image> Cover(const Ref<Box>& box, float aspect, float posY = 0.5f);    // posY 0 shows the top of the picture
    static void Corners(const Ref<Box>& content);         // golden brackets at the upper left and the lower right
    static void DressClose(const Ref<Button>& button);    // a cross on ink, within its picture as a rim
    static Ref<Image> GlowBehind(const Ref<ZelkW5EvButton>& button);
    Ref<ZelkW5EvButton> Btn(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h, float size,
                            std::function<void()> click) const;
    static Ref<Button> Click(const Ref<Box>& r, std::function<void()> a);

    // Pictures; null when there is none.
    static std::shared_ptr<Sprite> Art(std::string_view path);
    static std::shared_ptr<Sprite> Gray(std::string_view path, float gray = 0.6f, float bright = 0.55f, int W = 640, int H = 360);

protected:
    static float PixelsPerUnit(const Ref<Box>& window);
    static float FloorAt(float pixelsPerUnit);    // as small as can be read there
    bool NeedsRebuild(float floor) const;

    float _floor = -1, _builtFloor = -2;
};

/// A large window with a header, made wholly in code. Where the screen is small its content is built anew with larger letters,
/// so a window builds all of its content in BuildBody, as often as it is told to.
class ZelkW5ModernWin : public Engine::Component, public ZelkW5ModernLook {
public:
    static constexpr Vec2 Size{1460, 896};
    static constexpr float InW = 1458, InH = 894;    // within its frame
    static constexpr float HeadH = 50;

    template <typename T>
    static Ref<T> BuildRoot(const Ref<Box>& scaled, std::string_view name)    // built and hidden
    {
        const Ref<Box> rect = Frame(scaled, name);
        const Ref<T> window = Box::Of(rect->MyNode())->template Add<T>();
        window->Finish(rect);
        return window;
    }

    // What a window is.
    virtual void BuildBody(const Ref<Box>& body) = 0;
    virtual void AfterBuild() {}
    virtual void OnCloseClicked() { Hide(); }
    virtual void Tick() {}    // once a second while it is shown

    void OpenWindow();
    void Hide();
    bool IsShown() const;
    Base::Event<> Closed;
    void SetHeader(const std::shared_ptr<Sprite>& emblem, std::string_view title, const Markup& info);
    void SetHeaderInfo(const Markup& info);
    std::string TitleText() const;
    std::string HeaderInfo() const;
    void Rebuild(float floor);    // no text smaller than that
    void FitFloor();              // as small as can be read on this screen

    Ref<Box> Rect;
    Ref<Button> CloseButton;
    double OpenedAt = -1;

    void Update() override;

private:
    static Ref<Box> Frame(const Ref<Box>& scaled, std::string_view name);
    void Finish(const Ref<Box>& rect);
    void BuildHeader();

    Ref<Box> _content, _head;
    Ref<Label> _title, _info;
    Ref<Image> _emblem;
    double _nextFit = 0;
};

/// What a button of such a window is for.
enum class EvBtn : int32_t { Gold, Line, Off };

/// A button of modern windows.
class ZelkW5EvButton : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<Button> button;
    Ref<Label> label;
    Ref<Image> border, fill, hover;
    ZelkW5ModernWin::EdgeLines edges;
    EvBtn kind = EvBtn::Line;

    void Set(std::string_view text, EvBtn kind);
    void Edge(const Color& colour) { ZelkW5ModernWin::Edge(edges, colour); }

    void Update() override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;

private:
    bool _over = false;
};

}
