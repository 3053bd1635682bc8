/*
 * Builds a row of tabs, marks the selected one and shares the strip's width among those visible.
 * Create places the tabs by a first estimate; from then on LateUpdate compares the strip's width,
 * the texts and the letter sizes with those noted last, and calls Relayout when one differs.
 * Relayout settles the limit for each tab's letters, then the widths, and lastly has EvenLetters
 * find one size for all.
 */
#include "UI/W5Kit/ZelkW5TabBar.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

constexpr float gap = 4;

float LargestSize(const Label& label) { return label.Style().AutoSize ? label.Style().MaxSize : label.Style().Size; }

}

float ZelkW5TabBar::Height() { return ZelkW5Mobil::On() ? 44 : ZelkW5Ui::Th().tabH; }

Ref<ZelkW5TabBar> ZelkW5TabBar::Create(const Ref<Box>& strip, const std::vector<std::string>& labels, float h, float minW)
{
    ZelkW5Ui::Img(strip, ZelkW5Ui::Th().ink.WithAlpha(0.72f));
    const Ref<ZelkW5TabBar> bar = strip->Add<ZelkW5TabBar>();
    bar->_minW = minW;
    bar->_h = h;
    float x = gap;
    for (const std::string& label : labels) {
        bar->AddTab(strip, label, x);
        x += bar->_tabs.back().Face->Box().Width() + gap;
    }
    bar->Select(0, false);
    return bar;
}

void ZelkW5TabBar::AddTab(const Ref<Box>& strip, const std::string& text, float x)
{
    constexpr float size = 13, smallest = 10, around = 32, letterRoom = 1.15f;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // Taken before the tab is appended, so it equals the tab's place in the list, which the click
    // handler below keeps.
    const int index = Count();
    const Ref<Box> box = ZelkW5Ui::TL("Sekme" + std::to_string(index), strip, x, 0, 10, _h);
    const Ref<Image> face = ZelkW5Ui::Img(box, look.hud ? look.hud->chatTab : nullptr);
    face->PointerTarget = true;
    const Ref<Label> label = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", box, 10, 0, 10, 2), text, size, look.txt2, Align::Midline);
    // Measured at the fixed size, before automatic sizing is switched on: a text 60 wide gives 60
    // * 1.15 + 32 = 101, unless the minimum is larger.
    box->SetWidth(std::max(_minW, label->PreferredWidth() * letterRoom + around));
    label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    label->SetAutoSize(smallest, ZelkW5Mobil::Grown(size));
    const Ref<Box> line = Box::Create("AltCizgi", box, {{0, 0}, {1, 0}, {0.5f, 0}, {}, {-8, 2}});

    const Ref<Button> button = box->Add<Button>();
    button->SetTarget(face);
    // No picture of its own for the focus: it would cover that of the selected tab.
    button->SetPictures(look.hud ? Selectable::Sprites{.Highlighted = look.hud->chatTabHover, .Pressed = look.hud->chatTabPress}
                                 : Selectable::Sprites{});
    button->Clicked.Add([this, index] { Select(index); });
    box->Add<ZelkW5HoverRelay>();
    _tabs.push_back({face, ZelkW5Ui::Img(line, look.cinnabar), label, text});
}

// ---- selection

void ZelkW5TabBar::Select(int k, bool notify)
{
    // Clamps to the row: of three tabs, 7 selects the last and -1 the first. In an empty bar 0
    // becomes -1, which matches no tab. Hidden tabs aren't skipped.
    Selected = k < 0 ? 0 : std::min(k, Count() - 1);
    for (int i = 0; i < Count(); i++)
        Paint(_tabs[size_t(i)], i == Selected);
    // Raised even if the same tab was selected before, so listeners must bear repeats.
    if (notify)
        Changed.Raise(Selected);
}

void ZelkW5TabBar::Paint(const Tab& tab, bool on) const
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    // With SkinNormal but no SkinOn the selected tab keeps the normal picture; as skins also
    // switch the underline off, only the colour of its letters tells it apart.
    if (SkinNormal)
        tab.Face->SetSprite(on && SkinOn ? SkinOn : SkinNormal);
    else if (look.hud)
        tab.Face->SetSprite(on ? look.hud->chatTabActive : look.hud->chatTab);
    tab.Underline->SetEnabled(on && !SkinNormal);
    tab.Text->SetColor(SkinNormal ? (on ? LabelOn : LabelOff) : on ? look.goldHi : look.txt2);
}

std::vector<std::string> ZelkW5TabBar::Labels() const
{
    std::vector<std::string> labels;
    for (const Tab& tab : _tabs)
        labels.push_back(tab.Text->Text());
    return labels;
}

bool ZelkW5TabBar::IsVisible(int k) const { return Has(k) && _tabs[size_t(k)].Face->MyNode().ActiveSelf(); }

void ZelkW5TabBar::SetVisible(int k, bool on)
{
    if (!Has(k) || IsVisible(k) == on)
        return;
    _tabs[size_t(k)].Face->MyNode().SetActive(on);
    // Relayout gives up while the strip is too narrow, so this makes the next LateUpdate lay out
    // once more.
    _measuredWidth = -1;
    Relayout();
    // Only hiding the selected tab moves the selection, and listeners hear of it. If no tab is
    // left visible, Selected stays as it was.
    if (on || k != Selected)
        return;
    for (int i = 0; i < Count(); i++)
        if (IsVisible(i))
            return Select(i);
}

Ref<Button> ZelkW5TabBar::Face(int k) const { return _tabs.at(size_t(k)).Face->MyNode().Find<Button>(); }

// ---- places

void ZelkW5TabBar::SetMinWidth(float width)
{
    if (Base::Approximately(width, _minW))
        return;
    _minW = width;
    _measuredWidth = -1;
    Relayout();
}

void ZelkW5TabBar::Enlarge(float letters)
{
    // Only marks the layout as stale; the new size takes effect in the next LateUpdate.
    if (std::exchange(_legible, letters) != letters)
        _measuredWidth = -1;
}

void ZelkW5TabBar::LateUpdate()
{
    const int width = Base::RoundToInt(Box::Of(MyNode())->Width());
    bool changed = std::exchange(_measuredWidth, width) != width;
    // Goes through all tabs without stopping at the first difference, so that every new text is
    // noted and one Relayout serves them all. A size other than Common was set from outside.
    for (Tab& tab : _tabs)
        if (tab.Text && (tab.Measured != tab.Text->Text() || tab.Common != LargestSize(*tab.Text))) {
            tab.Measured = tab.Text->Text();
            changed = true;
        }
    if (changed)
        Relayout();
}

float ZelkW5TabBar::Room(const Box& strip) const
{
    constexpr float rightEdge = 0.99f, distance = 8;
    float room = strip.Width() - distance;
    for (const auto& child : strip.MyNode().Children()) {
        const Box* box = child->ActiveSelf() ? Box::Of(*child) : nullptr;
        if (!box || box->Place().AnchorMin.X < rightEdge || box->Place().AnchorMax.X < rightEdge)
            continue;
        // Position is counted from the right edge here. In a strip of 400, a box 24 wide with
        // pivot 1 at -6 begins at 370, which leaves 362 for the tabs.
        const float left = strip.Width() + box->Position().X - box->Width() * box->Place().Pivot.X;
        room = std::min(room, left - distance);
    }
    return room;
}

void ZelkW5TabBar::Relayout()
{
    constexpr float letterRoom = 1.1f, around = 28, smallestScale = 0.1f, narrowest = 36;
    const Box& strip = *Box::Of(MyNode());
    if (strip.Width() <= 2 * gap)
        return;
    for (Tab& tab : _tabs) {
        // A size that differs from Common is a new limit from outside. One that equals it is the
        // result of the last layout; taken as the limit, it would keep letters from growing again
        // when there is more room.
        if (const float given = LargestSize(*tab.Text); given != tab.Common)
            tab.Largest = given;
        tab.Largest = std::max(tab.Largest, _legible);
        tab.Text->SetAutoSize(tab.Text->Style().MinSize, tab.Largest);
    }
    std::vector<std::pair<Box*, float>> seen;
    float sum = 0;
    for (int i = 0; i < Count(); i++)
        if (IsVisible(i)) {
            const Tab& tab = _tabs[size_t(i)];
            seen.emplace_back(&tab.Face->Box(), std::max(_minW, tab.Text->PreferredWidth() * letterRoom + around));
            sum += seen.back().second;
        }
    // The max keeps the unsigned count from wrapping below zero when no tab is visible.
    const float room = Room(strip) - gap * float(std::max<size_t>(seen.size(), 1) - 1);
    // Wishes of 250 in a room of 200 give 0.8, so a tab that wants 100 gets 80. The lower bounds
    // of scale and width win over the room, so a very short strip can be overrun.
    const float scale = sum > room && sum > 0 ? std::max(smallestScale, room / sum) : 1;
    float x = gap;
    for (const auto& [box, width] : seen) {
        box->SetSize({std::max(narrowest, scale * width), _h});
        box->SetPosition({x, box->Position().Y});
        x += box->Width() + gap;
    }
    // Without a visible tab EvenLetters would find no size and hand the largest float to the
    // labels.
    if (!seen.empty())
        EvenLetters(scale < 1);
}

/// The longest caption says how large all are. In a tight row they come closer to the edges.
void ZelkW5TabBar::EvenLetters(bool tight)
{
    const float side = tight ? 2 : 10, air = tight ? 8 : 0;    // the smallest letters may do without air
    float size = std::numeric_limits<float>::max();
    for (const Tab& tab : _tabs) {
        Box& room = tab.Text->Box();
        room.SetOffsets({side, room.OffsetMin().Y}, {-side, room.OffsetMax().Y});
        // Hidden tabs have no say in the size, though they receive it below. The smallest size so
        // far is the upper limit for the next tab, so it can only fall.
        if (tab.Face->MyNode().ActiveSelf())
            size = std::min(size, tab.Text->LargestFontSize(tab.Text->Style().MinSize, std::min(size, tab.Largest),
                                                            room.Size() - Vec2{air, 0}));
    }
    // Common is noted along with the size, or LateUpdate would take this change for one from
    // outside and lay out again.
    for (Tab& tab : _tabs)
        tab.Text->SetAutoSize(tab.Text->Style().MinSize, tab.Common = size);
}

}
