/*
 * Puts the painted skin on interface trees that are already built. Root treats a whole tree:
 * windows first, then floating panels, close buttons, tabs, slots and money rows, and at last the
 * buttons, texts, sliders and scroll bars that Area treats by itself. The public functions that
 * dress do nothing while the skin is off. ZelkW5KitKeep remembers the nodes it has seen and sends
 * just the new ones through the same path, while ZelkW5KitAuto dresses its tree once and removes
 * itself.
 */
#include "UI/W5Kit/ZelkW5KitDress.h"

#include "Engine/Core/Rest.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <set>

namespace Zelk::UI {

namespace ZelkW5KitDress {

using ZelkW5Skin::On;
using ZelkW5Skin::S;

namespace {

// A child of this name marks a box as dressed already; Window and Corners stop when they find it.
constexpr const char* FirstCorner = "W5KitKose0";
// It is divided by the scale to get the size in a tree: at a scale of 0.5, a text needs at least
// 26.
constexpr float LeastText = 13;    // on the screen

Ref<Box> ChildBox(const Node& of, std::string_view name)
{
    const Ref<Node> child = of.FindChild(name);
    return child ? Ref<Box>(Box::Of(*child)) : nullptr;
}

/// The legacy grounds that the skin's plates take the place of.
bool IsOldGround(const Node& node) { return node.Name == "OpakZemin" || node.Name == "PanelSanat"; }

template <typename Visit>
void EachBelow(const Node& node, Visit visit)
{
    // A parent comes before its children, and the starting node is left out. The visitor must not
    // add or remove nodes, as the lists of children are being walked.
    for (const auto& child : node.Children()) {
        visit(*child);
        EachBelow(*child, visit);
    }
}

/// The nodes to dress: all of a tree, or only those that have come to it. What is dressed belongs to its window, which may colour
/// it as it likes.
struct Wanted {
    // Null means all nodes, whereas an empty set means none.
    const std::set<const Node*>* Only = nullptr;

    bool Has(const Node& node) const { return !Only || Only->contains(&node); }
    // Lets an old tab bar be dressed again when a new tab has been put directly into it.
    bool HasChildOf(const Node& node) const
    {
        return std::ranges::any_of(node.Children(), [&](const auto& child) { return Has(*child); });
    }

    template <typename T, typename Visit>
    void Each(const Ref<Box>& root, Visit visit) const
    {
        for (const Ref<T>& found : root->MyNode().All<T>(true))
            if (Has(found->MyNode()))
                visit(found);
    }
};

/// In the order of the tree, each once.
std::vector<Ref<Box>> FloatingPanels(const Box& root, const Wanted& wanted)
{
    // Panels are collected first and dressed later, because dressing adds nodes and would disturb
    // the walk.
    std::vector<Ref<Box>> panels;
    const auto add = [&](Box* panel) {
        // A panel can turn up more than once, for instance by its own name and again through an
        // old ground inside it.
        if (panel && std::find(panels.begin(), panels.end(), Ref<Box>(panel)) == panels.end())
            panels.emplace_back(panel);
    };
    const auto look = [&](const Node& node) {
        if (!wanted.Has(node))
            return;
        if (node.Name == "W5Plaka" || node.Find<ZelkW5KitPlaka>())
            add(Box::Of(node));
        const Ref<Node> parent = node.Parent();
        // An old ground points to its parent as the panel. Windows and their frames are left out,
        // since DressRoot hides the grounds of those itself.
        if (IsOldGround(node) && parent && parent->Name != "Cerceve" && !parent->Find<ZelkW5Window>())
            add(Box::Of(*parent));
    };
    look(root.MyNode());
    EachBelow(root.MyNode(), look);
    return panels;
}

void DressCloseButtons(const Ref<Box>& root, const Wanted& wanted)
{
    const auto& kit = ZelkW5Ui::Th().win;
    if (!kit || !kit->closeBg)
        return;
    wanted.Each<UI::Button>(root, [&](const Ref<UI::Button>& button) {
        Image* const image = dynamic_cast<Image*>(button->Target().Get());
        // The button is known by its old picture, so one that has been changed isn't matched
        // again.
        if (!image || image->Sprite() != kit->closeBg)
            return;
        image->SetSprite(S("kapat_n"));
        image->SetKeepsAspect(true);
        button->SetPictures({.Highlighted = S("kapat_h"), .Pressed = S("kapat_p")});
    });
}

// For a text that sizes itself the upper bound counts, as that is the size it was designed for.
float LargestSize(const Label& label) { return label.Style().AutoSize ? label.Style().MaxSize : label.Style().Size; }

void DressText(const Ref<Label>& label, float least)
{
    const bool grows = ZelkW5Mobil::On() && label->Style().AutoSize;
    const float smallest = grows ? std::max(least, label->Style().MinSize) : least;
    // How the text fits its box is read before Style is applied below, and given back afterwards
    // as auto sizing.
    const bool shrinks = label->Style().AutoSize || label->Style().Overflow == Engine::Ui::Overflow::Ellipsis;
    const float size = std::max(LargestSize(*label), least);
    const std::shared_ptr<Engine::Ui::Font> title = ZelkW5Skin::TitleFont(), &font = label->Style().Font;
    // Titles keep the rest of their style: they get the skin's title font and the least size, but
    // no auto sizing.
    if (title && (font == title || font == ZelkW5Ui::Th().title)) {
        label->SetFont(title);
        label->SetFontSize(size);
        return;
    }
    ZelkW5Skin::Style(label, size, label->Color(), label->Style().Bold);
    if (shrinks)
        label->SetAutoSize(smallest, size);
}

void DressArea(const Ref<Box>& root, float scale, const Tier& tier, const Wanted& wanted)
{
    const float least = LeastText / std::max(scale, 0.01f);
    // Labels of all buttons are noted, also of those not dressed now, so that the pass over texts
    // below doesn't restyle them. This is why buttons come first.
    std::set<const Label*> ofButtons;
    for (const Ref<ZelkW5Button>& button : root->MyNode().All<ZelkW5Button>(true)) {
        ofButtons.insert(button->label.Get());
        // A label that was added to an old button also makes the button count as new.
        const bool isNew = wanted.Has(button->MyNode()) || (button->label && wanted.Has(button->label->MyNode()));
        if (!isNew || button->kind == ZelkW5Button::Kind::Round)
            continue;
        const Kademe usual = button->kind == ZelkW5Button::Kind::Ghost ? Kademe::Ikincil : Kademe::Birincil;
        Button(button, tier ? tier(*button) : usual, scale);
    }
    wanted.Each<Label>(root, [&](const Ref<Label>& label) {
        if (ofButtons.contains(label.Get()))
            return;
        // Texts within an input field get font and size alone; their colour and fitting stay as
        // they are.
        if (!label->MyNode().FindAbove<InputField>()) {
            DressText(label, least);
            return;
        }
        if (ZelkW5Skin::BodyFont())
            label->SetFont(ZelkW5Skin::BodyFont());
        label->SetFontSize(std::max(label->Style().Size, least));
    });
    wanted.Each<Engine::Ui::Slider>(root, [&](const auto& slider) { Slider(slider, scale); });
    wanted.Each<ScrollBar>(root, &ZelkW5Skin::DressScroll);
}

void DressRoot(const Ref<Box>& root, float scale, const Tier& tier, std::string_view shortcut, const Wanted& wanted)
{
    wanted.Each<ZelkW5Window>(root, [&](const Ref<ZelkW5Window>& window) {
        const Ref<Box> content = ChildBox(window->MyNode(), "Icerik");
        Window(window, content ? content : window->Body, shortcut);
        const Ref<Box> frame = ChildBox(window->MyNode(), "Cerceve");
        // Without a frame node, the old grounds lie directly in the window.
        for (const auto& child : (frame ? frame->MyNode() : window->MyNode()).Children())
            if (IsOldGround(*child))
                child->SetActive(false);
    });
    for (const Ref<Box>& panel : FloatingPanels(*root, wanted))
        Floating(panel);
    DressCloseButtons(root, wanted);
    for (const Ref<ZelkW5TabBar>& tabs : root->MyNode().All<ZelkW5TabBar>(true))
        if (wanted.Has(tabs->MyNode()) || wanted.HasChildOf(tabs->MyNode()))
            ZelkW5Skin::DressTabs(tabs);
    wanted.Each<ZelkW5Slot>(root, &ZelkW5Skin::DressSlot);
    wanted.Each<ZelkW5MoneyRow>(root, &ZelkW5SkillWin::DressMoney);
    DressArea(root, scale, tier, wanted);
}

}

void Root(const Ref<Box>& root, float scale, const Tier& tier, std::string_view shortcut)
{
    if (root && On())
        DressRoot(root, scale, tier, shortcut, {});
}

void Area(const Ref<Box>& root, float scale, const Tier& tier)
{
    if (root && On())
        DressArea(root, scale, tier, {});
}

/// The painted header is taller: the window grows, and what hangs from its top moves down.
void Window(const Ref<ZelkW5Window>& w, const Ref<Box>& body, std::string_view shortcut)
{
    // A second pass would make the window grow again.
    if (!w || !On() || w->MyNode().FindChild(FirstCorner))
        return;
    // Say the new header is 20 taller. A box hanging at -50 moves to -70, and a stretched one
    // gives up 20 at its top but keeps its height, because the window grows by 20 at the end.
    // Boxes anchored elsewhere keep their offsets.
    const float taller = ZelkW5Skin::HeaderH - ZelkW5Ui::Th().windowHeaderH;
    for (const auto& child : w->MyNode().Children()) {
        Box* const box = Box::Of(*child);
        if (!box || child->Name == "Cerceve" || child->Name == "Kapat" || child->Name == "Tutamak")
            continue;
        const Engine::Ui::Placement& place = box->Place();
        if (place.AnchorMin.Y == 1 && place.AnchorMax.Y == 1)
            box->SetPosition(place.Position - Vec2{0, taller});
        else if (place.AnchorMin.Y < 0.01f && place.AnchorMax.Y > 0.99f)
            box->SetOffsets(box->OffsetMin(), box->OffsetMax() - Vec2{0, taller});
    }
    // This comes after the loop, so that nothing it adds is pushed down as well.
    ZelkW5Skin::DressWindow(w, shortcut);
    // The body goes before the close button among the siblings, so that it can't lie over it. With
    // the button at 2 and the body at 4, the body takes 2. Indexes compare only under one parent,
    // hence the test.
    if (body && w->CloseButton && body->MyNode().Parent() == &w->MyNode())
        if (const int close = w->CloseButton->MyNode().SiblingIndex(); body->MyNode().SiblingIndex() > close)
            body->MyNode().SetSiblingIndex(close);
    w->Rect()->SetHeight(w->Rect()->Height() + taller);
}

void Floating(const Ref<Box>& panel)
{
    if (!panel || !On())
        return;
    const Ref<Image> image = panel->Find<Image>();
    // Read before the plate is painted, so that a panel that let presses through still does.
    const bool catches = image && image->PointerTarget;
    const Ref<Image> plate = ZelkW5Skin::Img(panel, "pencere");
    plate->PointerTarget = catches;
    plate->SetEnabled(true);    // an older look may have hidden it
    for (const auto& child : panel->MyNode().Children())
        if (IsOldGround(*child) || child->Name == "UstCizgi" || child->Name == "Taban" || child->Name.ends_with("_Golge"))
            child->SetActive(false);
    Corners(panel);
    Opaque(panel);
    const Ref<Box> header = ChildBox(panel->MyNode(), "Baslik");
    if (!header || !header->Find<Image>())
        return;
    ZelkW5Skin::Img(header, "baslik");
    ZelkW5Skin::TitleStyle(header->MyNode().FindBelow<Label>(true), 18, ZelkW5Skin::GoldHi, 2);
}

void Corners(const Ref<Box>& panel)
{
    constexpr Vec2 least{260, 180};
    if (!panel || !On() || panel->MyNode().FindChild(FirstCorner) || panel->Width() < least.X || panel->Height() < least.Y)
        return;
    // A sixth or so of the shorter side, but at least 40: a panel of 300 by 200 would get 32 and
    // so gets 40. Sides under 250 all end there.
    const float side = std::clamp(0.16f * std::min(panel->Width(), panel->Height()), 40.0f, ZelkW5Skin::Corner);
    ZelkW5Skin::AddCorners(panel, side, 0);
}

void Plate(const Ref<Image>& outer, bool light)
{
    if (!outer || !On())
        return;
    ZelkW5Skin::DressPanel(outer, light);
    // The inner plate of the old look would cover the one just painted on the outer image.
    if (const Ref<Box> inner = ChildBox(outer->MyNode(), "Ic"))
        inner->SetActive(false);
}

void Button(const Ref<ZelkW5Button>& b, Kademe k, float scale)
{
    if (!b || !b->button || !On())
        return;
    // Size and text size are taken before DressButton, which is given a size class of its own; the
    // button then gets its old measures back.
    const Vec2 size = b->Rect()->Size();
    const float text = b->label ? std::max(LargestSize(*b->label), LeastText / std::max(scale, 0.01f)) : 0;
    ZelkW5Skin::DressButton(b, k, ZelkW5Skin::Boy::S);
    b->Rect()->SetSize(size);
    if (!b->label)
        return;
    ZelkW5Skin::Style(b->label, text, b->label->Color(), true);
    b->label->SetCharacterSpacing(0.5f);
    // The text may shrink down to the least readable size but no further: at scale 1, a label of
    // 18 ranges from 13 to 18.
    b->label->SetAutoSize(std::min(text, LeastText / std::max(scale, 0.01f)), text);
    if (k == Kademe::Birincil)
        b->label->SetUnderlay({});
}

void Slider(const Ref<Engine::Ui::Slider>& s, float scale)
{
    constexpr float wayHeight = 6, knob = 13;
    if (!s || !On())
        return;
    // The factor stays at 4 for scales up to 1 and grows beyond: 1.5 gives 6.
    const float pixels = std::max(scale, 1.0f) * 4;
    const auto paint = [&](const Ref<Box>& box, const char* sprite) { ZelkW5Ui::Img(box, S(sprite), {}, pixels); };
    if (const Ref<Box> way = ChildBox(s->MyNode(), "Ray"); way && way->Find<Image>()) {
        paint(way, "cubuk_yol");
        way->SetHeight(wayHeight);
    }
    if (const Ref<Box> fill = s->Fill()) {
        paint(fill, "cubuk_dolgu");
        // The height is set on the parent of the fill, not on the fill itself.
        if (fill->Parent())
            fill->Parent()->SetHeight(wayHeight);
    }
    if (const Ref<Box> handle = s->Handle()) {
        const Ref<Image> image = handle->Get<Image>();
        image->SetSprite(S("anahtar_dugme_acik"));
        image->SetKind(Engine::Ui::ImageKind::Simple);
        image->SetKeepsAspect(true);
        image->SetColor({});
        handle->SetSize({knob, knob});
    }
}

// Builds the plain look; SetSwitch moves and colours it later. The knob is 4 less than the height,
// which leaves 2 around it.
ZelkW5Skin::SwitchParts Switch(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h)
{
    const Ref<Image> track = ZelkW5Ui::Img(ZelkW5Ui::TL(name, parent, x, y, w, h), Color{0, 0, 0, 0.6f});
    track->PointerTarget = true;
    const Ref<Box> knob = ZelkW5Ui::R("Dugme", &track->Box(), {0, 0.5f}, {2, 0}, {h - 4, h - 4}, {0, 0.5f});
    ZelkW5Ui::Img(knob, ZelkW5Skin::Gold);
    return {track, knob};
}

void SetSwitch(const ZelkW5Skin::SwitchParts& parts, bool on)
{
    if (!parts.Track || !parts.Knob)
        return;
    if (On()) {
        ZelkW5Skin::SetSwitch(parts, on);
        return;
    }
    // For a track of 40 by 20 the knob is 16 wide, so it stands at 22 when on and at 2 when off.
    parts.Knob->SetPosition({on ? parts.Track->Box().Width() - parts.Knob->Width() - 2 : 2, 0});
    parts.Track->SetColor(on ? ZelkW5Skin::Gold.WithAlpha(0.6f) : Color{0, 0, 0, 0.6f});
}

}

namespace {

/// Whether the tree still has exactly these nodes, in this order.
bool IsAsKnown(const Node& node, const std::vector<Ref<Node>>& known, size_t& at)
{
    // The position runs on through the whole recursion, in the order in which Gather wrote the
    // list. Nodes missing at the end aren't noticed here: the caller must also compare the count
    // with the length of the list.
    if (at == known.size() || known[at++].Get() != &node)
        return false;
    for (const auto& child : node.Children())
        if (!IsAsKnown(*child, known, at))
            return false;
    return true;
}

void Gather(Node& node, std::vector<Ref<Node>>& nodes)
{
    nodes.emplace_back(&node);
    for (const auto& child : node.Children())
        Gather(*child, nodes);
}

}

Ref<ZelkW5KitKeep> ZelkW5KitKeep::On(const Ref<Box>& root, float scale, ZelkW5KitDress::Tier tier, std::string shortcut)
{
    const Ref<ZelkW5KitKeep> keep = root->Get<ZelkW5KitKeep>();
    keep->_scale = scale;
    keep->_tier = std::move(tier);
    keep->_shortcut = std::move(shortcut);
    // Calling this again dresses the whole tree anew with the new settings, and at once, not at
    // the end of the frame. While the skin is off, that first pass waits until it is on.
    keep->_dressed = false;
    keep->LateUpdate();
    return keep;
}

/// A list that is filled again may have as many nodes as before: each must be a known one. What is raised above its neighbours stays
/// known.
std::set<const Node*> ZelkW5KitKeep::NewNodes()
{
    const auto& children = MyNode().Children();
    std::set<const Node*> found;
    for (size_t i = 0; i < children.size(); i++) {
        Node& child = *children[i];
        // Entries before this one already match their children. The iterator is made anew for each
        // child because an insertion invalidates it.
        const auto place = _known.begin() + std::ptrdiff_t(i);
        const auto entry = std::find_if(place, _known.end(), [&](const Known& known) { return known.Child.Get() == &child; });
        if (entry == _known.end())
            _known.insert(place, {&child, {}});
        else if (entry != place)
            std::iter_swap(entry, place);

        std::vector<Ref<Node>>& nodes = _known[i].Nodes;
        size_t count = 0;
        // After the first pass a hidden child is skipped with its list unchanged, so whatever came
        // to it counts as new once it is shown.
        if ((_dressed && !child.ActiveSelf()) || (IsAsKnown(child, nodes, count) && count == nodes.size()))
            continue;
        std::set<const Node*> known;
        // The old list becomes a set, so nodes that merely changed places aren't reported.
        for (const Ref<Node>& node : std::exchange(nodes, {}))
            known.insert(node.Get());
        Gather(child, nodes);
        for (const Ref<Node>& node : nodes)
            if (!known.contains(node.Get()))
                found.insert(node.Get());
    }
    // By now the entries match the children in order, and those left over belong to children that
    // are gone.
    _known.resize(children.size());
    return found;
}

void ZelkW5KitKeep::LateUpdate()
{
    if (!ZelkW5Skin::On())
        return;
    const std::set<const Node*> fresh = NewNodes();
    if (_dressed && fresh.empty())
        return Engine::Rest();
    // The first pass takes everything, the root included; later ones take just the new nodes below
    // it.
    ZelkW5KitDress::DressRoot(Box::Of(MyNode()), _scale, _tier, _shortcut, {_dressed ? &fresh : nullptr});
    // Without this they would pass for new ones in the next frame. It runs before the flag is set,
    // so that the first time hidden children are recorded too.
    NewNodes();    // dressing adds nodes of its own
    _dressed = true;
}

void ZelkW5KitAuto::Update()
{
    // It stays and tries again each frame until the skin is on.
    if (!ZelkW5Skin::On())
        return;
    ZelkW5KitDress::Root(Box::Of(MyNode()));
    Destroy();
}

}
