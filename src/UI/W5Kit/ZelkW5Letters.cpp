/*
 * Enlarges small texts in a panel as far as the room around them allows. Page walks the nodes,
 * notes the boxes of texts, pictures and lists in units of the panel, and then gives each small
 * label a larger style that may reach beyond its box. GrownLabel stays on the label with its
 * former style, so that a later Page can tell whether the growth still holds or must be undone.
 * Keep starts this, and LateUpdate repeats it when canvases have changed.
 */
#include "UI/W5Kit/ZelkW5Letters.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

namespace {

using Engine::Rect;
using Engine::Ui::Insets;
using Engine::Ui::TextStyle;

/// On a label that has grown: what it was before, and what that depended on.
class GrownLabel : public Engine::Component {
public:
    // Counts the attempts, also those that found no room. Add stops at two.
    int Times = 0;
    float Wanted = 0;
    // Own is put back when the growth no longer holds. A label whose style differs from Given has
    // been restyled by others.
    TextStyle Own, Given;
    Vec2 Room;
    std::string Text;
    bool IsCrowded = false;    // it overlaps others even as it was
};

constexpr float LineHeight = 0.95f, LineHeightWithGap = 1.2f, SpaceWidth = 0.2f;    // ems

bool IsWithin(const Rect& inner, const Rect& outer)
{
    constexpr float hair = 0.5f;
    return inner.X >= outer.X - hair && inner.Right() <= outer.Right() + hair && inner.Y >= outer.Y - hair
           && inner.Top() <= outer.Top() + hair;
}

/// The shares of its growth that go to each side: a text keeps to the edge at which it is aligned.
Insets SharesOf(Align align)
{
    // Relies on Align running left, middle, right in threes. TopLeft gives left 0, bottom 1, right
    // 1, top 0: such a text grows to the right and downwards.
    const float right = 1 - float(int(align) % 3) / 2;
    const float bottom = align <= Align::TopRight ? 1 : align >= Align::BottomLeft && align <= Align::BottomRight ? 0 : 0.5f;
    return {1 - right, bottom, right, 1 - bottom};
}

/// A window, its texts, and what else is seen around them; all in its own units.
class Page {
public:
    Page(const Box& panel, float smallest) : _smallest(smallest), _toPanel(panel.MyNode().World().Inverse())
    {
        const View all{&panel.MyNode(), {-Endless / 2, -Endless / 2, Endless, Endless}};
        // The panel itself is the first thing, so texts keep within its edges.
        _things.push_back({panel.Area(), all});
        Gather(panel.MyNode(), all);
        // Only now are the boxes of all the texts known against which grown ones are checked.
        for (const Small& grown : _grown)
            GiveWay(grown);
    }

    bool Grow()    // false: there is nothing small
    {
        // Boxes in _things aren't updated while texts grow. Two neighbours don't collide because
        // each takes just its share of the gap.
        for (const Small& small : _smalls)
            Grow(small);
        for (const Node* const list : _lists)
            MakeAlike(*list);
        return !_smalls.empty();
    }

private:
    static constexpr float Endless = 1e6f;
    struct View {    // that cuts off what is in it, as a list does
        const Node* Mask;
        Rect At;
    };
    struct Thing {
        Rect At;
        View In;
        float Share = 1;    // of what is between a text and this that the text may take
        bool IsText = false;
    };
    struct Small {
        Label* Text;
        size_t Thing;
        float Unit;    // of the label, in those of the panel
    };

    void Gather(const Node& node, View in)
    {
        const bool isOrnament = node.Name.starts_with("W5KitKose") || node.Find<ZelkW5UiHox>();
        // Leaves out all that is below such a node, too.
        if (!node.ActiveSelf() || !Box::Of(node) || isOrnament)
            return;
        const Box& box = *Box::Of(node);
        const Engine::Matrix place = _toPanel * node.World();
        // From here on boxes are in units of the panel; place.Right.X says how many of these one
        // unit of an upright node makes.
        const Rect at = Place(place, box.Area());
        if (node.Find<Engine::Ui::RectMask>()) {
            // The list's own box belongs to the view around it; what is below is cut off by both.
            _things.push_back({at, in});
            in = {&node, Common(in.At, at)};
        }
        if (const auto field = node.Find<InputField>())
            GrowField(*field, place.Right.X);
        for (const auto& component : node.Components()) {
            constexpr float visible = 0.05f;
            if (auto* const label = dynamic_cast<Label*>(component.get()))
                Add(*label, place, in);
            else if (const auto* const picture = dynamic_cast<const Graphic*>(component.get());
                     picture && picture->Enabled() && picture->Color().A > visible)
                _things.push_back({at, in});
        }
        // The bar enlarges its letters itself. Its children aren't gathered, and the bar counts as
        // one thing for its neighbours.
        if (const auto tabs = node.Find<ZelkW5TabBar>()) {    // all of its letters have one size
            _things.push_back({at, in});
            return tabs->Enlarge(_smallest / place.Right.X);
        }
        if (node.Find<ZelkW5LettersAlike>())
            _lists.push_back(&node);
        for (const auto& child : node.Children())
            Gather(*child, in);
    }

    static Rect Place(const Engine::Matrix& place, const Rect& rect)
    {
        // Two opposite corners are enough for upright boxes and quarter turns. The minimum and
        // fabs put mirrored ones right.
        const Vec3 low = place.Point({rect.X, rect.Y, 0}), high = place.Point({rect.Right(), rect.Top(), 0});
        return {std::min(low.X, high.X), std::min(low.Y, high.Y), std::fabs(high.X - low.X), std::fabs(high.Y - low.Y)};
    }

    void Add(Label& label, const Engine::Matrix& place, const View& in)
    {
        if (!label.Enabled() || label.Text().empty())
            return;
        if (std::fabs(place.Right.Y) > std::fabs(place.Right.X)) {    // turned: the room around it is measured upright
            // Keeps other texts off, but never grows itself.
            _things.push_back({Place(place, LinesOf(label)), in, 1, /*IsText*/ true});
            return;
        }
        const float unit = place.Right.X;
        // A size of 12 at a unit of 0.75 counts as 9. It is measured at each call, because the
        // style may be put back in between.
        const auto isSmall = [&] { return label.FontSizeInUse() * unit < _smallest - 0.1f; };
        const Ref<GrownLabel> grown = label.MyNode().Find<GrownLabel>();
        const bool isRestyled = grown && grown->Given != label.Style();
        // The growth holds while style and box are the same. A new text matters only if the
        // letters are still small: then it may have more room than the old one.
        const bool isKnown = grown && !isRestyled && grown->Room == label.Box().Size()
                             && (!isSmall() || (grown->Text == label.Text() && grown->Wanted == _smallest));
        if (grown && !isKnown) {
            // A style that somebody else has set since is kept and becomes the new starting point.
            if (!isRestyled)
                label.SetStyle(grown->Own);
            grown->DestroyNow();
        }
        constexpr int most = 2;    // what its neighbours have left over is free at the second time
        const bool grows = isSmall() && !(grown && grown->Times >= most);
        // A text that grows leaves its neighbour half of the gap: of 20 units each may take 10.
        // One that stays as it is leaves 0.9 of it.
        _things.push_back({Place(place, LinesOf(label)), in, grows ? 0.5f : 0.9f, /*IsText*/ true});
        _texts.push_back(_things.size() - 1);
        if (grows)
            _smalls.push_back({&label, _things.size() - 1, unit});
        else if (isKnown && !grown->IsCrowded && grown->Given != grown->Own)
            _grown.push_back({&label, _things.size() - 1, unit});
    }

    /// A neighbour has got its text since: both share the room anew.
    void GiveWay(const Small& grown)
    {
        if (!IsOverText(grown.Thing))
            return;
        Label& label = *grown.Text;
        const Ref<GrownLabel> was = label.MyNode().Find<GrownLabel>();
        Thing& thing = _things[grown.Thing];
        const Rect now = thing.At;
        // Tries whether the former style clears the neighbours. If not, the growth wasn't the
        // cause: it is given back, and IsCrowded spares it this check while the record holds.
        label.SetStyle(was->Own);
        thing.At = Place(_toPanel * label.MyNode().World(), LinesOf(label));
        if (IsOverText(grown.Thing)) {
            label.SetStyle(was->Given);
            thing.At = now;
            was->IsCrowded = true;
            return;
        }
        was->DestroyNow();
        // It grows again in this pass, now with half of each gap, and its record starts afresh.
        thing.Share = 0.5f;
        _smalls.push_back(grown);
    }

    /// What a text must keep off: lists cut off what is scrolled away, but not for what is scrolled with it.
    static Rect SeenFrom(const Thing& text, const Thing& other)
    {
        // Rows of one list keep their whole boxes for each other. To a text outside, a row that is
        // scrolled away has no area, and KeepOff passes over it.
        return other.In.Mask == text.In.Mask ? other.At : Common(other.At, other.In.At);
    }

    bool IsOverText(size_t thing) const
    {
        constexpr float hair = 1;
        const Rect& lines = _things[thing].At;
        const Rect inner{lines.X + hair, lines.Y + hair, lines.Width - 2 * hair, lines.Height - 2 * hair};
        return std::ranges::any_of(
            _texts, [&](size_t other) { return other != thing && Overlap(inner, SeenFrom(_things[thing], _things[other])); });
    }

    static Rect LinesOf(const Label& label)
    {
        const auto& lines = label.Layout().Lines;
        // Needs at least one line; Add has turned away empty texts before.
        const Rect first = label.BoxOfLine(0), last = label.BoxOfLine(int(lines.size()) - 1);
        float left = first.X, right = first.Right();
        for (const auto& line : lines) {
            left = std::min(left, label.Box().Area().X + line.Left());
            right = std::max(right, label.Box().Area().X + line.Right());
        }
        // Takes an eighth of the letter size off above and below, so 2 units each at size 16.
        const float air = label.FontSizeInUse() / 8;
        return {left, last.Y + air, right - left, first.Top() - last.Y - 2 * air};
    }

    /// Its letters have one size, whatever is typed.
    void GrowField(const InputField& field, float unit)
    {
        const Ref<Label> text = field.TextLabel();
        if (!text || field.LineMode != InputField::Lines::One)
            return;
        // The height of the box is the limit: 19 units allow letters of 20 at most.
        const float size = std::min(_smallest / unit, text->Box().Height() / LineHeight);
        if (size > text->Style().Size && !text->Style().AutoSize)
            text->SetFontSize(size);
    }

    void Grow(const Small& small)
    {
        Label& label = *small.Text;
        const TextStyle own = label.Style();
        // In units of the label: a smallest size of 12 at a unit of 0.75 wants 16.
        const float now = label.FontSizeInUse(), wanted = _smallest / small.Unit;
        // A label that may wrap but has one line in a low box is treated as a single line and
        // grows sideways. At a wanted size of 16, low means up to 38.4.
        const bool wraps = own.Wrap && (label.Layout().Lines.size() > 1 || label.Box().Height() > 2 * LineHeightWithGap * wanted);
        const Insets shares = SharesOf(own.Align), sides = RoomAround(small, shares, wanted / now, wraps);

        const Rect &lines = _things[small.Thing].At, area = own.Margins.Within(label.Box().Area());
        Vec2 room{wraps ? area.Width : (lines.Width + sides.Left + sides.Right) / small.Unit,
                  (lines.Height + sides.Bottom + sides.Top) / small.Unit};
        if (label.PointerTarget)    // links beyond its box would take no click
            room = {std::min(room.X, area.Width), std::min(room.Y, area.Height)};
        const Insets& margins = own.Margins;
        const Vec2 around{margins.Left + margins.Right, margins.Bottom + margins.Top};
        if (const float size = label.LargestFontSize(now, wanted, room + around); size > now) {
            // What the room has beyond the box is taken off the margins. A text aligned left, with
            // 60 units of its own and room for 80, gets a right margin smaller by 20.
            const Vec2 lack{std::max(0.0f, room.X - area.Width), std::max(0.0f, room.Y - area.Height)};
            TextStyle given = own;
            given.AutoSize = true;
            // It may shrink down to its former size again, should a longer text come.
            given.MinSize = own.AutoSize ? own.MinSize : own.Size;
            given.MaxSize = size;
            given.Margins = {margins.Left - lack.X * shares.Left, margins.Bottom - lack.Y * shares.Bottom,
                             margins.Right - lack.X * shares.Right, margins.Top - lack.Y * shares.Top};
            label.SetStyle(given);
        }
        const Ref<GrownLabel> grown = label.MyNode().Get<GrownLabel>();
        // At the second attempt the label may already wear the given style, so Own is noted only
        // at the first.
        if (grown->Times++ == 0)
            grown->Own = own;
        grown->Given = label.Style();
        grown->Wanted = _smallest;
        grown->Room = label.Box().Size();
        grown->Text = label.Text();
    }

    static void MakeAlike(const Node& list)
    {
        std::vector<std::pair<Ref<Label>, Ref<GrownLabel>>> texts;
        for (const Ref<Label>& label : list.All<Label>())
            if (const Ref<GrownLabel> grown = label->MyNode().Find<GrownLabel>())
                texts.emplace_back(label, grown);
        for (const auto& [label, grown] : texts) {
            float size = label->FontSizeInUse();
            // Only texts that began at the same size are matched: when these have reached 16, 15
            // and 14, all go to 14.
            for (const auto& [other, itsGrown] : texts)
                if (itsGrown->Own.Size == grown->Own.Size)
                    size = std::min(size, other->FontSizeInUse());
            if (size == label->FontSizeInUse())
                continue;
            // Changed in the record as well, or Add would take the label for restyled.
            grown->Given.MaxSize = size;
            label->SetStyle(grown->Given);
        }
    }

    /// That a text can take when its letters become so many times as large.
    Insets RoomAround(const Small& small, const Insets& shares, float times, bool wraps) const
    {
        constexpr float air = 2;
        const Thing& text = _things[small.Thing];
        const Rect& lines = text.At;
        const float wider = wraps ? 0 : lines.Width * (times - 1) + air;
        const float higher = lines.Height * (times - 1) + (wraps ? LineHeightWithGap * _smallest : air);    // for a line more
        Insets sides{wider * shares.Left, higher * shares.Bottom, wider * shares.Right, higher * shares.Top};
        for (const Thing& thing : _things)
            if (&thing != &_things[small.Thing])
                KeepOff(sides, lines, SeenFrom(text, thing), thing.Share, thing.IsText ? _smallest * SpaceWidth : 0);
        // A centred text takes the smaller side twice, or it would move off its centre.
        if (shares.Left == shares.Right)
            sides.Left = sides.Right = std::min(sides.Left, sides.Right);
        if (shares.Bottom == shares.Top)
            sides.Bottom = sides.Top = std::min(sides.Bottom, sides.Top);
        return sides;
    }

    /// Words side by side stay `apart`, or they would read like one.
    static void KeepOff(Insets& sides, const Rect& lines, const Rect& other, float share, float apart)
    {
        if (other.Width <= 0 || other.Height <= 0)
            return;
        constexpr float frame = 2;
        // A side only gets smaller, down to 0. With a gap of 20, `apart` 2.4 and a share of 0.5 it
        // ends at 8.8.
        const auto end = [&](float& side, float distance) { side = std::min(side, std::max(0.0f, distance * share)); };
        // What encloses the text is its background and holds it in. What overlaps it only in part
        // sets no limit.
        if (IsWithin(lines, other)) {
            end(sides.Left, lines.X - other.X - frame);
            end(sides.Right, other.Right() - lines.Right() - frame);
            end(sides.Bottom, lines.Y - other.Y);
            end(sides.Top, other.Top() - lines.Top());
        } else if (!Overlap(lines, other)) {
            // What shares some height with the lines stands beside them and limits left or right.
            // The rest counts as above or below, and only if the text, widened as far as it still
            // may be, would meet it.
            if (other.Top() > lines.Y && other.Y < lines.Top())
                other.X < lines.X ? end(sides.Left, lines.X - other.Right() - apart)
                                  : end(sides.Right, other.X - lines.Right() - apart);
            else if (other.Right() > lines.X - sides.Left && other.X < lines.Right() + sides.Right)
                other.Y < lines.Y ? end(sides.Bottom, lines.Y - other.Top()) : end(sides.Top, other.Y - lines.Top());
        }
    }

    float _smallest;
    Engine::Matrix _toPanel;
    Engine::Scratch<Thing> _things;
    Engine::Scratch<Small> _smalls, _grown;
    Engine::Scratch<size_t> _texts;    // which of the things are texts
    Engine::Scratch<const Node*> _lists;
};

}

void ZelkW5Letters::Keep(const Ref<Box>& panel, float smallest)
{
    if (panel->Find<ZelkW5LettersExempt>())
        return;
    const Ref<ZelkW5Letters> letters = panel->Get<ZelkW5Letters>();
    // A repeated call with the same size does nothing, so callers may ask again freely.
    if (Base::Approximately(letters->_smallest, smallest))
        return;
    letters->_smallest = smallest;
    letters->Grow();
}

void ZelkW5Letters::LateUpdate()
{
    constexpr float withNewcomers = 0.15f, withChanges = 1;
    if (Engine::Input::MouseHeld(0))    // nothing moves away under a finger
        return;
    const float passed = float(Engine::Time::Unscaled() - _last);
    // Newcomers are served after 0.15 seconds, other changes no more than once a second.
    if (Canvas::Comings() != _comings ? passed >= withNewcomers : passed >= withChanges && Canvas::Changes() != _changes)
        Grow();
}

void ZelkW5Letters::Grow()
{
    // Each pass needs a new Page, since the first one's boxes are out of date once texts have
    // grown.
    if (Page(*Box::Of(MyNode()), _smallest).Grow())
        Page(*Box::Of(MyNode()), _smallest).Grow();    // takes what its neighbours have left over
    _last = Engine::Time::Unscaled();
    // Read after growing, so that the changes it has made itself don't set off the next round.
    _comings = Canvas::Comings();
    _changes = Canvas::Changes();
}

}
