/*
 * Builds the automatic hunting window and shows the edited settings in it. BuildWindow makes the
 * page and calls the builders for check boxes, lists and skill slots, which fill _marks, _lists
 * and _slots; Refresh reads these, so it has to run after them. The four lists share one popup,
 * which OpenDrop fills anew and _dropOwner ties to the list it belongs to. Clicks are passed on to
 * methods such as ClickCheck, TestStar and PutSkill instead of changing the controls here.
 * Positions on the page are the same for mouse and phone, apart from small allowances for larger
 * letters.
 */
#include "UI/Activity/ZelkW5AutoKillUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Hud/HudTips.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using Base::Format;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

namespace {

constexpr float TextSize = 13;
constexpr int32_t Levels = 3;    // that each list offers
// Indexed by list, in the order of the positions in BuildChoices. The first two lists share their
// texts. List 2 at level 1 reads W5.AK.LV_1.
constexpr const char* ListPrefixes[] = {"W5.AK.Q_", "W5.AK.Q_", "W5.AK.LV_", "W5.AK.D_"};

/// On phones the letters grow as far as there is room: all of them should come to the same size.
float RoomToGrow() { return ZelkW5Mobil::On() ? 13 : 0; }

std::string OptionText(size_t list, int32_t level) { return ZelkUiText::T(Format("{0}{1}", ListPrefixes[list], level)); }

Ref<Label> Words(const Ref<Box>& box, const char* key, const Color& color = Th().txt)
{
    const Ref<Label> label = Caption(box, ZelkUiText::T(key), {.size = TextSize, .color = color, .wraps = true});
    label->SetLineSpacing(-28);
    return label;
}

// Uses the same lift of 3 and height of 26 as AddCheckLabel, so a heading and a check label given
// the same y line up.
void Section(const Ref<Box>& content, const char* key, float x, float y, float width, const Color& color = Th().txt)
{
    Words(TL(Format("Yazi_{0}", key), content, x, y - 3, width, 26), key, color);
}

Ref<Box> Framed(const Ref<Box>& box) { return &ZelkW5Pieces::Framed(box, Th().goldLo, Th().inkSolid)->Box(); }

}

/// Takes a skill that is dropped on it; a right click empties it, and a finger's tap asks for the skills.
class ZelkW5AutoKillUi::SkillTarget : public Engine::Component, public Engine::Ui::DropHandler, public Engine::Ui::ClickHandler {
public:
    // Both must be set before input arrives, since calling an empty std::function throws.
    // BuildSkill sets them right after adding the component.
    std::function<void(int32_t slot)> Put;
    std::function<void()> Ask;

    void Dropped(PointerEvent&) override
    {
        // A negative slot means that no skill is being dragged, so a drop of something else
        // changes nothing.
        if (ZelkSkillRow::DragSlot >= 0)
            Put(ZelkSkillRow::DragSlot);
    }
    void PointerClicked(PointerEvent& e) override
    {
        // With a mouse a left click does nothing here; skills then come by dragging.
        if (e.Button == Engine::Ui::PointerButton::Right)
            Put(AutoKillSetInfo::NoSkill);
        else if (ZelkW5Mobil::On())
            Ask();
    }
};

void ZelkW5AutoKillUi::BuildWindow(const Ref<Box>& parent)
{
    const bool forFingers = ZelkW5Mobil::On();
    Vec2 window{forFingers ? 1000.0f : 518.0f, 608};
    window.X += ZelkW5Mobil::RoomBeside(window, 170);    // a phone's page grows with it: the controls have to suit fingers
    _win = ZelkW5Window::Create(parent, "OtoAvAyar", "W5.AK.TITLE", window);
    ZelkW5WindowDragAny::Within(_win->Rect());
    Caption(ZelkW5Ui::TopStrip("Ipucu", _win->Body, 0, 0, 0, 20), ZelkUiText::T("W5.AK.TIPBAR"),
            {.size = TextSize, .color = Th().goldHi});
    // The space in which the controls on the page are placed.
    constexpr Vec2 page{478, 600};
    const Ref<Box> list = Stretch("Liste", _win->Body, 0, 26, 0, forFingers ? 52 : 46);
    // Both branches must leave _scroll set, because the handler below is added to it. The phone
    // page brings a scroll view of its own, which is looked up afterwards; the other call fills
    // _scroll itself.
    if (forFingers) {
        _content = ZelkW5Mobil::Page(list, page);
        _scroll = list->Find<Engine::Ui::ScrollView>();
    } else {
        _content = ZelkW5Ui::ScrollView(list, _scroll, 24, /*fromTop*/ true);
        _content->SetHeight(page.Y);
    }
    // The popup hangs on the window and not on the page, so scrolling would move its list away
    // from under it.
    _scroll->Changed.Add([this](Vec2) { HideDrop(); });
    BuildChoices();
    Section(_content, "W5.AK.SKILL_TITLE", 9, 287, 453, Th().gold);
    for (const float belowHeading : {149.0f, 309.0f})
        ZelkW5Pieces::Patch(_content, "Cizgi", {9, belowHeading, 453, 1}, Th().gold.WithAlpha(0.35f));
    for (size_t i = 0; i < SkillSlots; i++)
        BuildSkill(i);

    const float width = forFingers ? 200 : 130, height = forFingers ? 40 : 30, low = forFingers ? 0 : 6;
    _save = ZelkW5Button::Create(
        _win->Body, "Kaydet", ZelkUiText::T("W5.AK.SAVE"), ZelkW5Button::Kind::Ghost, [this] { ClickSave(); }, width, height);
    // The two buttons end 24 to the left and start 24 to the right of the middle, which leaves 48
    // between them.
    ZelkW5Ui::Place(_save->Rect(), {0.5f, 0}, {1, 0}, {-24, low});
    _start = ZelkW5Button::Create(
        _win->Body, "Baslat", ZelkUiText::T("W5.AK.START"), ZelkW5Button::Kind::Primary, [this] { StartStop(); }, width, height);
    ZelkW5Ui::Place(_start->Rect(), {0.5f, 0}, {0, 0}, {24, low});

    // Sized for the options that OpenDrop makes: three of 22 with 4 above and below come to 74,
    // and 112 with 4 on both sides to 120. A change to Levels needs another height.
    _drop = TL("Acilir", _win->Rect(), 0, 0, 120, 74);
    ZelkW5Ui::Panel(_drop);
    ZelkW5Ui::Img(Stretch("Ic", _drop, 1, 1, 1, 1), Th().inkSolid);
    // As a child of the window the popup doesn't inherit the page's scale, so on phones it is
    // given that scale to match the lists.
    _drop->SetScale(forFingers ? _content->MyNode().Scale().X : 1);
    HideDrop();
}

void ZelkW5AutoKillUi::BuildChoices()
{
    // Also marks which labels stand right of the lists: the loop below compares LabelX with it. On
    // phones a list reaches from 163 to 283, so these labels move from 285 to 293.
    constexpr float behindLists = 285;
    constexpr struct {
        int32_t Bit;
        const char* Key;
        float LabelX, LabelWidth, BoxX, Y;
    } picks[] = {
        {PisAll, "W5.AK.PICK_ALL", 163, 84, 250, 29},
        {PisEquip, "W5.AK.PICK_EQUIP", 9, 106, 119, 53},
        {PisGem, "W5.AK.PICK_GEM", 9, 106, 119, 78},
        {PisUpdate, "W5.AK.PICK_UPDATE", 9, 106, 119, 103},
        {PisMoney, "W5.AK.PICK_MONEY", behindLists, 102, 391, 53},
        {PisMedic, "W5.AK.PICK_MEDIC", behindLists, 102, 391, 77},
        {PisOther, "W5.AK.PICK_OTHER", behindLists, 102, 391, 102},
        {PisShort, "W5.AK.SHORT", 150, 48, 121, 1},
        {PisMid, "W5.AK.MID", 230, 48, 201, 1},
        {PisLong, "W5.AK.LONG", 309, 60, 280, 1},
        {PisExp, "W5.AK.EXP", 337, 120, 304, 152},
    };
    constexpr struct {
        int32_t Bit;
        const char *Key, *TipKey;
        float LabelWidth, Y;
    } advanced[] = {
        {PisSmart, "W5.AK.SMART", "W5.AK.TIP_SMART", 258, 152},       {PisParty, "W5.AK.PARTY", "W5.AK.TIP_PARTY", 258, 179},
        {PisRevive, "W5.AK.REVIVE", "W5.AK.TIP_REVIVE", 258, 207},    {PisRepair, "W5.AK.REPAIR", "W5.AK.TIP_REPAIR", 258, 232},
        {PisDecompose, "W5.AK.DECOMP", "W5.AK.TIP_DECOMP", 110, 257},
    };
    // The last list shares a line with the PisDecompose choice, whose label is therefore 110 wide
    // and ends at 151, just before the list at 155.
    constexpr Vec2 lists[] = {{163, 55}, {163, 80}, {163, 105}, {155, 258}};

    Section(_content, "W5.AK.RANGE", 9, 1, 110);
    Section(_content, "W5.AK.PICK_SET", 9, 29, 150);
    Section(_content, "W5.AK.ADV_TITLE", 9, 129, 300, Th().gold);
    for (const auto& pick : picks) {
        // The extra width goes to the left, because the box stands at the right. The label then
        // runs from 150 to 247 instead of 163 to 247, still clear of the box at 250.
        const float more = pick.Bit == PisAll ? RoomToGrow() : 0;                       // the others have it
        const float aside = pick.LabelX == behindLists && ZelkW5Mobil::On() ? 8 : 0;    // there the lists are wider
        AddCheck(pick.Bit, pick.BoxX + aside, pick.Y);
        AddCheckLabel(pick.Bit, pick.Key, pick.LabelX + aside - more, pick.Y, pick.LabelWidth + more);
    }
    for (const auto& choice : advanced) {
        AddCheck(choice.Bit, 8, choice.Y);
        const Ref<Label> label = AddCheckLabel(choice.Bit, choice.Key, 41, choice.Y, choice.LabelWidth);
        // The key is copied into the handler, as the tip is asked for long after the loop variable
        // is gone.
        HudTips::Tip(&label->Box(), [key = choice.TipKey] { return ZelkUiText::T(key); });
    }
    for (size_t i = 0; i < Lists; i++)
        AddList(i, lists[i].X, lists[i].Y);
}

// The mark starts empty and gets its sign and colour from Refresh. Marks are stored by bit, so a
// second box for the same bit would replace the first in _marks.
void ZelkW5AutoKillUi::AddCheck(int32_t bit, float x, float y)
{
    const Ref<Box> box = Framed(TL(Format("Kutu{0}", bit), _content, x, y, 20, 20));
    _marks[bit] = Caption(Stretch("Isaret", box), "", {.size = 16, .bold = true, .align = Align::Center});
    ZelkW5UiFx::HoverGlow(MakeClickable(box, [this, bit] { ClickCheck(bit); }));
}

Ref<Label> ZelkW5AutoKillUi::AddCheckLabel(int32_t bit, const char* key, float x, float y, float width)
{
    const Ref<Label> label = Words(TL(Format("Etiket{0}", bit), _content, x, y - 3, width, 26), key);
    // Lets the text receive the pointer, so that a click on the words does the same as one on the
    // box.
    label->PointerTarget = true;
    label->Box().Add<ZelkClickRelay>()->onLeft = [this, bit] { ClickCheck(bit); };
    return label;
}

void ZelkW5AutoKillUi::AddList(size_t index, float x, float y)
{
    const float taller = ZelkW5Mobil::On() ? 1 : 0;    // at both edges, for fingers
    const Ref<Box> box = Framed(TL(Format("Liste{0}", index), _content, x, y - taller, 107 + RoomToGrow(), 18 + 2 * taller));
    // The right inset of 16 keeps the text clear of the arrow.
    _lists[index] = Caption(Stretch("Yazi", box, 6, 0, 16, 0), "", {.size = TextSize});
    ZelkW5Ui::Img(ZelkW5Ui::R("Ok", box, {1, 0.5f}, {-8, 0}, {9, 6}), Th().hud ? Th().hud->trackerArrow : nullptr, Th().gold);
    MakeClickable(box, [this, index] { OpenDrop(index); });
}

void ZelkW5AutoKillUi::BuildSkill(size_t i)
{
    // Fills the left column first, then the right. Slot 7 comes to x 236 and y 359, which is 313 +
    // 46 * 1. A slot 12 would land on slot 6, so more than two columns need a new formula for x.
    constexpr size_t aColumn = 6;
    const float x = i < aColumn ? 10 : 236, y = 313 + 46 * float(i % aColumn);
    _slots[i] = ZelkW5Slot::Create(_content, Format("Beceri{0}", i), x, y, 40, std::nullopt, /*ownIcon*/ true);
    _slots[i]->bg->PointerTarget = true;
    const auto target = _slots[i]->Rect()->Add<SkillTarget>();
    // The captured i is the place in this window, while the argument is the number of the skill
    // that was dropped, or NoSkill to empty it.
    target->Put = [this, i](int32_t slot) { PutSkill(int32_t(i), slot); };
    target->Ask = [this] { OfferSkills(); };
    Words(TL(Format("Aralik{0}", i), _content, x + 44, y + 12, 96, 18), "W5.AK.INTERVAL");
    _intervals[i] =
        ZelkW5Input::Create(TL(Format("Kutu{0}", i), _content, x + 136, y + 9, 48, 22), {}, /*numeric*/ true, 1, 9999);
    Words(TL(Format("Sn{0}", i), _content, x + 186, y + 12, 28, 18), "W5.AK.SEC");
}

// A second click on the same list closes the popup; a click on another list moves it there.
void ZelkW5AutoKillUi::OpenDrop(size_t list)
{
    if (DropOpen() && _dropOwner == list)
        return HideDrop();
    // Removes just the old options, because the popup's background is a child too. They are
    // rebuilt on each opening, since their handlers hold the list they were made for and the
    // highlight shows its present level.
    _drop->MyNode().EachChild([](Node& child) {
        if (child.Name.starts_with("Secenek"))
            child.DestroyNow();
    });
    for (int32_t level = 0; level < Levels; level++) {
        const Ref<Box> option = TL(Format("Secenek{0}", level), _drop, 4, 4 + 22 * float(level), 112, 22);
        ZelkW5UiFx::HoverGlow(MakeClickable(option, [this, list, level] {
            HideDrop();
            TestStar(list, level);
        }));
        Caption(Stretch("Yazi", option, 6, 0, 2, 0), OptionText(list, level),
                {.size = TextSize, .color = level == Star(list) ? Th().goldHi : Th().txt});
    }
    // Puts the popup at the list's corner, measured from the top of the window, so lower places
    // are more negative. In a window 608 high at scale 1 the lowest place is 74 - 608 = -534; a
    // list that asks for -560 gets -534, and the popup still ends inside the window.
    const Vec3 corner = _win->MyNode().ToLocal(_lists.at(list)->Box().Parent()->WorldCorners()[0]);
    const Engine::Rect& window = _win->Rect()->Area();
    const float lowest = _drop->Height() * _drop->MyNode().Scale().Y - window.Height;
    _drop->SetPosition({corner.X - window.X, std::max(lowest, corner.Y - window.Y - window.Height)});
    // Moves it behind its siblings in the order, so that it is drawn over them.
    _drop->MyNode().SetLastSibling();
    _drop->SetActive(true);
    _dropOwner = list;
}

// Shows _edit, the settings being edited, and leaves the interval boxes as they are.
void ZelkW5AutoKillUi::Refresh()
{
    for (const auto& [bit, mark] : _marks) {
        mark->SetText(_edit.Has(bit) ? "✓" : "×");
        mark->SetColor(_edit.Has(bit) ? Th().goldHi : Th().txt2.WithAlpha(0.55f));
    }
    for (size_t i = 0; i < Lists; i++)
        _lists[i]->SetText(OptionText(i, Star(i)));
    for (size_t i = 0; i < SkillSlots; i++) {
        // The skills may not exist yet, and a slot may hold no skill. Both cases, like a skill
        // that isn't learned, show an empty slot without changing the setting.
        const auto* const skill = Skills::ZelkSkills::Instance ? Skills::ZelkSkills::Instance->Slot(SkillAt(i)) : nullptr;
        _slots[i]->icon->SetSprite(skill && skill->Learned() ? skill->Icon() : nullptr);
        // An image without a sprite is switched off, so that nothing is drawn over the slot's
        // background.
        _slots[i]->icon->SetEnabled(_slots[i]->icon->Sprite() != nullptr);
    }
}

}
