#include "SelfTests/Preview/ZelkW5Olcu720.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/OrderedMap.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <fstream>

namespace Zelk::SelfTests::ZelkW5Olcu720 {

using Base::Format;
using Engine::Ui::Box;
using Engine::Ui::Canvas;
using Engine::Ui::Label;

namespace {

constexpr int PathDepth = 3;
constexpr float Invisible = 0.05f, Opaque = 0.85f;    // alphas

std::vector<const Node*> Chain(const Node& node)    // from the top down to it
{
    std::vector<const Node*> chain;
    for (const Node* at = &node; at; at = at->Parent().Get())
        chain.insert(chain.begin(), at);
    return chain;
}

/// What the masks around a node leave to be seen.
std::optional<Rect> ClipRect(const Node& node)
{
    std::optional<Rect> clip;
    for (Ref<Node> at = node.Parent(); at; at = at->Parent())
        if (at->Find<Engine::Ui::RectMask>() || at->Find<Engine::Ui::ShapeMask>()) {
            const Rect mask = Judges::ScreenRect(Box::Of(*at));
            clip = clip ? Judges::Common(*clip, mask) : mask;
        }
    return clip;
}

/// Whether a picture in the upper one's branch covers where the two texts meet.
bool Occluded(const Node& a, const Node& b, const Rect& overlap)
{
    const std::vector<const Node*> left = Chain(a), right = Chain(b);
    size_t depth = 0;
    while (depth < left.size() && depth < right.size() && left[depth] == right[depth])
        depth++;
    if (depth == left.size() || depth == right.size())
        return false;
    const auto& upper = left[depth]->SiblingIndex() > right[depth]->SiblingIndex() ? left : right;
    const auto covers = [&](const Node* node) {
        const auto image = node->Find<Engine::Ui::Image>();
        const Rect area = image && image->Active() && image->Color().A >= Opaque ? Judges::ScreenRect(&image->Box()) : Rect();
        return area.Contains({overlap.X, overlap.Y}) && area.Contains({overlap.Right(), overlap.Top()});
    };
    return std::any_of(upper.begin() + ptrdiff_t(depth), upper.end() - 1, covers);
}

std::string Cut(const std::string& text)
{
    constexpr size_t most = 40;
    return Base::Utf16Length(text) > most ? Base::Utf16Substring(text, 0, most) + "…" : text;
}

struct Survey {
    std::string Runner, Step, Resolution;
    std::vector<std::string> Rows;

    struct Placed {
        Ref<Label> Text;
        Rect Ink;
    };
    Base::OrderedMap<std::string, std::vector<Placed>> Windows;

    void Row(const std::string& window, std::string_view kind, const std::string& who, const std::string& value)
    {
        Rows.push_back(Base::Join({Runner, Step, Resolution, window, std::string(kind), who, value}, "\t"));
    }

    void At(const Canvas& canvas, const Ref<Label>& label)
    {
        const Node& node = label->MyNode();
        const std::string text = Judges::Shown(*label);
        const Ref<Engine::Ui::Group> group = node.FindAbove<Engine::Ui::Group>();
        if (!label->Active() || label->Color().A < Invisible || text.empty() || (group && group->Alpha() < Invisible))
            return;
        const Rect area = Judges::ScreenRect(&label->Box()), screen = canvas.PixelRect();
        const std::optional<Rect> clip = ClipRect(node);
        const bool isMasked = clip && !IsSeen(Judges::Common(area, *clip));
        if (isMasked || area.Right() < 0 || area.X > screen.Width || area.Top() < 0 || area.Y > screen.Height)
            return;

        const float pixels = Lines / screen.Height * label->FontSizeInUse() * Eyes::PixelsPerUnit(label->Box());
        const std::string window = WindowOf(node), who = PathOf(node, PathDepth), shown = "«" + Cut(text) + "»";
        if (pixels < SmallestText)
            Row(window, node.FindAbove<UI::ZelkW5Button>() ? "kit_kucuk" : "kucuk", who, Format("{0:0.0} px {1}", pixels, shown));
        constexpr float squeezed = 0.99f;
        if (const Engine::Vec3 scale = node.WorldScale(); scale.Y > 0 && scale.X / scale.Y < squeezed)
            Row(window, "sikisik", who, Format("×{0:0.00} {1}", scale.X / scale.Y, shown));
        if (label->CutOff() || text.ends_with("…"))
            Row(window, "kesik", who, shown);

        if (const Rect ink = label->Ink(); ink.Width <= 0 || ink.Height <= 0)
            return;
        const Rect ink = clip ? Judges::Common(Judges::InkOnScreen(*label), *clip) : Judges::InkOnScreen(*label);
        if (!clip || IsSeen(ink))
            Windows[window].push_back({label, ink});
    }
    static bool IsSeen(const Rect& rect) { return rect.Width > 1 && rect.Height > 1; }

    void Overlaps(const std::string& window, const std::vector<Placed>& texts)
    {
        constexpr float most = 2;
        for (size_t i = 0; i < texts.size(); i++)
            for (size_t j = i + 1; j < texts.size(); j++) {
                const Node &a = texts[i].Text->MyNode(), &b = texts[j].Text->MyNode();
                const Rect both = Judges::Common(texts[i].Ink, texts[j].Ink);
                if (both.Width <= most || both.Height <= most || a.IsBelow(b) || b.IsBelow(a) || Occluded(a, b, both))
                    continue;
                Row(window, "binisme", PathOf(a, PathDepth) + " × " + PathOf(b, PathDepth),
                    Format("{0:0}×{1:0} px «{2}» / «{3}»", both.Width, both.Height, Judges::Shown(*texts[i].Text),
                           Judges::Shown(*texts[j].Text)));
            }
    }
};

}

std::string Path0() { return Engine::Application::Argument("-zelkOlcu720"); }
bool Enabled() { return !Path0().empty(); }

std::string WindowOf(const Node& text)
{
    for (const Node* at = &text;; at = at->Parent().Get()) {
        const Ref<Node> parent = at->Parent();
        const Ref<Canvas> canvas = parent ? parent->Find<Canvas>() : nullptr;
        if (!parent || at->Find<UI::ZelkUiWindow>() || at->Find<UI::ZelkW5Window>() || (canvas && canvas->IsRoot()))
            return at->Name;
    }
}

std::string PathOf(const Node& node, int depth)
{
    std::string path = node.Name;
    for (Ref<Node> at = node.Parent(); at && --depth > 0; at = at->Parent())
        path = at->Name + "/" + path;
    return path;
}

std::vector<std::string> Look(std::string_view runner, std::string_view step)
{
    Canvas::UpdateAll();
    Survey look{.Runner = std::string(runner), .Step = std::string(step)};
    for (const Ref<Canvas>& canvas : Canvas::Roots()) {
        const Rect screen = canvas->PixelRect();
        if (screen.Height <= 1)
            continue;
        if (look.Resolution.empty())
            look.Resolution = Format("{0}x{1}", Base::RoundToInt(screen.Width), Base::RoundToInt(screen.Height));
        for (const Ref<Label>& label : canvas->MyNode().All<Label>())
            look.At(*canvas, label);
    }
    for (const auto& [window, texts] : look.Windows)
        look.Overlaps(window, texts);
    return look.Rows;
}

void Measure(std::string_view runner, std::string_view step)
{
    if (!Enabled())
        return;
    try {
        const std::vector<std::string> found = Look(runner, step);
        if (found.empty())
            return;
        std::ofstream file(Path0(), std::ios::app | std::ios::binary);
        if (!(file << Base::Join(found, "\n") << "\n" << std::flush))
            throw Base::IoError("can't write " + Path0());
        Findings += int32_t(found.size());
    } catch (...) {
        Base::Log::Warning("[W5-OLCU720] {0}", Base::Message(std::current_exception()));
    }
}

}
