/*
 * Judges one window by what stands on the screen and returns the findings as text. Inspect checks
 * the window's own place first, then measures each visible label once into a Text and passes it to
 * Judge for the faults a text can have by itself. Texts that are solid enough and not cut by a
 * mask are kept and compared in pairs for overlap. Buttons and images are looked at last, so
 * findings come out in the order of the checks.
 */
#include "SelfTests/Preview/ZelkW5TaramaCanliTest.h"

#include "Base/Regex.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ShapeMask.h"
#include "Engine/Ui/Text/Label.h"
#include "SelfTests/Judges.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Node;
using Engine::Rect;
using Engine::Ref;
using Engine::Ui::Canvas;
using Engine::Ui::Label;

namespace {

struct Text {
    Ref<Label> Of;
    std::string Words;
    Rect Ink;
};

// Length is counted in UTF-16 units and the ellipsis comes on top, so a limit of 24 gives up to 25
// units.
std::string Cut(const std::string& text, size_t most)
{
    return Base::Utf16Length(text) > most ? Base::Utf16Substring(text, 0, most) + "…" : text;
}

/// The mask through which a text is seen, if there is one.
std::optional<Rect> ClipOf(const Node& text)
{
    // The search starts at the parent and stops at the nearest mask. A RectMask has to be enabled
    // to count, while a ShapeMask counts by being there.
    for (Ref<Node> node = text.Parent(); node; node = node->Parent()) {
        const auto mask = node->Find<Engine::Ui::RectMask>();
        if ((mask && mask->Enabled()) || node->Find<Engine::Ui::ShapeMask>())
            return Judges::ScreenRect(Engine::Ui::Box::Of(*node));
    }
    return {};
}

bool LiesOver(const Text& a, const Text& b)
{
    // A text nested under the other one is not treated as a collision.
    if (a.Of->MyNode().IsBelow(b.Of->MyNode()) || b.Of->MyNode().IsBelow(a.Of->MyNode()))
        return false;
    // The common area must exceed 2 in both directions and 30 % of the smaller ink. With inks of
    // 100×20 and 50×20 the limit is 300: a common 20×20 is reported, a common 10×20 is not.
    constexpr float slack = 2, share = 0.3f;
    const Rect common = Judges::Common(a.Ink, b.Ink);
    const float smaller = std::min(a.Ink.Width * a.Ink.Height, b.Ink.Width * b.Ink.Height);
    return common.Width > slack && common.Height > slack && common.Width * common.Height > share * smaller;
}

/// What can be said of a text alone; none of it when a list has scrolled it away.
void Judge(const Text& text, const Rect& window, std::vector<std::string>& faults)
{
    static const Base::Regex chinese("[\\x{3400}-\\x{9FFF}\\x{F900}-\\x{FAFF}]");
    static const Base::Regex key("(^#\\S+|^W5\\.[A-Z0-9_.]+$|IDT_|\\bLABEL_[A-Z]|\\bDIALOG_[A-Z]|\\bMISC_[A-Z]|^\\?\\?)");
    const auto add = [&](std::string_view what) {
        faults.push_back(Format("{0} «{1}» ({2})", what, Cut(text.Words, 24), text.Of->MyNode().Name));
    };
    if (chinese.Matches(text.Words))
        add("ÇİNCE");
    if (key.Matches(text.Words))
        add("ANAHTAR");
    if (text.Of->CutOff())
        add("KESİK");
    // The three checks above also apply to a text that its mask cuts. The box, window and glyph
    // checks below are skipped for it, because ink outside the mask would fail them without being
    // visible there.
    if (const auto clip = ClipOf(text.Of->MyNode()); clip && !Judges::IsInside(text.Ink, *clip, 0))
        return;
    // The tolerance grows with the canvas height but does not fall below 3: it is 3 at 1080 and 6
    // at 2160.
    const float slack = 3 * std::max(1.0f, text.Of->Canvas()->Root()->PixelRect().Height / 1080);
    if (!Judges::IsInside(text.Ink, Judges::ScreenRect(&text.Of->Box()), slack))
        add("TAŞAN");
    if (!Judges::IsInside(text.Ink, window, 2))
        add("PENCERE DIŞI YAZI");
    // Returns at the first missing glyph, so a text gets one such finding however many characters
    // lack one.
    for (const auto& character : text.Of->Layout().Characters)
        if (character.Visible && character.Sprite < 0 && character.Picture && character.Picture->Missing)
            return add("GLİF YOK");
}

}

// Joins the names of up to that many ancestors in front of the node's own, outermost first: C
// under B under A gives "B/C" for 1.
std::string ZelkW5TaramaCanliTest::PathOf(const Node& node, int32_t up)
{
    std::string path = node.Name;
    for (Ref<Node> above = node.Parent(); above && up > 0; above = above->Parent(), up--)
        path = above->Name + "/" + path;
    return path;
}

ZelkW5TaramaCanliTest::Faults ZelkW5TaramaCanliTest::Inspect(const Ref<Box>& window)
{
    // An empty reference gives a finding rather than an empty list, which would read as a window
    // without faults.
    if (!window)
        return {"pencere bu sırada yeniden kuruldu (denetlenmedi)"};
    // Pairs grow with the square of the count: 160 texts already make 12720 comparisons. With 161
    // or more the overlap check is left out entirely.
    constexpr size_t mostCompared = 160;
    Canvas::UpdateAll();
    Faults faults;
    const Rect room = Judges::ScreenRect(window);
    if (!Judges::IsOnScreen(window, 2))
        faults.push_back("EKRAN DIŞI pencere " + Judges::Text(room));
    if (!Base::Contains(PathOf(window->MyNode(), 8), "W5"))
        faults.push_back("W5 KÖKÜ DIŞINDA (eski pencere?)");

    std::vector<Text> texts;
    for (const Ref<Label>& label : window->MyNode().All<Label>())
        if (Judges::IsSeen(*label)) {
            const Text text{label, Judges::Shown(*label), Judges::InkOnScreen(*label)};
            Judge(text, room, faults);
            constexpr float faint = 0.05f;
            const auto clip = ClipOf(label->MyNode());
            // Overlap is judged on ink that can be seen whole, so empty, nearly transparent and
            // clipped texts stay out of the pairs.
            if (text.Ink.Width > 0 && Judges::Opacity(*label) > faint && (!clip || Judges::IsInside(text.Ink, *clip, 0)))
                texts.push_back(text);
        }
    for (size_t a = 0; texts.size() <= mostCompared && a < texts.size(); a++)
        for (size_t b = a + 1; b < texts.size(); b++)
            if (LiesOver(texts[a], texts[b]))
                faults.push_back(Format("ÜST ÜSTE «{0}» × «{1}»", Cut(texts[a].Words, 14), Cut(texts[b].Words, 14)));

    for (const auto& button : window->MyNode().All<Engine::Ui::Button>())
        if (button->Usable() && !button->Clicked.HasSubscribers() && button->MyNode().Components().size() <= 3)
            faults.push_back("DİNLEYİCİSİZ DÜĞME " + button->MyNode().Name);

    size_t older = 0;
    for (const auto& image : window->MyNode().All<Engine::Ui::Image>()) {
        const auto sprite = image->Active() ? image->ShownSprite() : nullptr;
        // The condition adds 0 or 1, so these images end up in one finding with their number.
        older += sprite && sprite->Texture && sprite->Texture->Name.starts_with("ui_");
    }
    if (older > 0)
        faults.push_back(Format("orijinal atlas resmi {0}", older));
    return faults;
}

}
