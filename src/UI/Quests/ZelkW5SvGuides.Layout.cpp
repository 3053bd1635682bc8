/*
 * Builds and dresses the four beginner tips: walking, attacking, a shortcut for a new item, and
 * the first-time tip with pictures. Attach makes two layers and puts the component on the lower
 * one, then builds the tips hidden. Walking and attacking are bare drawings that let clicks
 * through, with a band on the lower layer, while the other two are windows with buttons. Phones
 * get other sizes, places and wording, chosen once while building. Dress later gives the finished
 * windows the skin, so it relies on everything Attach has built.
 */
#include "UI/Quests/ZelkW5SvGuides.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace Kit = ZelkW5KitYapi;
using Area = Engine::Rect;    // from the upper left corner, y down
using Engine::Ui::Overflow;
using ZelkW5Pieces::Caption;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::Th;
using ZelkW5Ui::TL;

namespace {

/// The picture slots of the first tip, and what each type of tip shows in them.
constexpr struct {
    // The name is also the node's name, by which FillPictures finds the slot again; the place is
    // measured within the tip's window.
    const char* Name;
    Area Place;
} Slots[] = {
    {"pic_opt_0", {61, 120, 45, 45}},      {"pic_opt_1", {111, 120, 45, 45}},     {"pic_opt_2", {160, 120, 45, 45}},
    {"pic_opt_before", {57, 59, 151, 59}}, {"pic_opt_after", {57, 167, 151, 59}}, {"pic_big", {81, 72, 103, 122}},
};
// A type may fill several slots, as 6 does with three. A type without an entry shows its text
// alone, because FillPictures switches off slots that get no picture.
constexpr struct {
    int32_t Type;
    std::string_view Slot, Picture;
} Pictures[] = {
    {6, "pic_opt_0", "pic_key_0"}, {6, "pic_opt_1", "pic_line"}, {6, "pic_opt_2", "pic_key_1"},
    {1, "pic_big", "pic_obj"},     {7, "pic_big", "pic_run"},
};

/// So much higher stands what the first tip shows on phones, where there is little room for it.
float Raised() { return ZelkMobileHud::Wanted() ? 60 : 0; }

// Widens the place about its centre when the text needs more. For a place of 44 at x 192 and a
// text 60.3 wide, the width is 65 and the label starts at 214 - 32.5 = 181.5.
void GoldLabel(const Ref<Box>& window, std::string_view name, std::string_view key, const Area& place)
{
    const Ref<Label> label = Kit::Label(window, name, place.X, place.Y, place.Width, place.Height, Align::Center, true);
    label->SetText(ZelkUiText::T(key));
    label->SetColor(Th().goldHi);
    ZelkW5OnWorld::Legible(label);
    // Text and letter size have to be set before PreferredWidth is asked, or the width would fit
    // other letters.
    label->SetFontSize(ZelkW5Mobil::Grown(label->Style().Size));
    const float width = std::max(place.Width, std::ceil(label->PreferredWidth() + 4));
    ZelkW5Ui::PlaceTL(&label->Box(), place.Center().X - width / 2, place.Y, width, place.Height);
}

/// So that it can be read over names and blossoms.
void Ground(const Ref<Box>& window) { Img(Stretch("Zemin", window), Th().ink.WithAlpha(0.8f)); }

/// The first skill of the bar, which a phone shows in place of the number keys.
std::shared_ptr<Sprite> SkillToTap()
{
    const Ref<Skills::ZelkSkillBar> bar = Skills::ZelkSkillBar::Instance;
    std::shared_ptr<Sprite> icon;
    // Entry 0 is left for the return below, so with icons at 0 and 3 the one at 3 is taken.
    // Without a bar the result is null.
    for (int32_t entry = 1; bar && !icon && entry < ZelkW5HudBars::SlotCount; entry++)
        icon = bar->IconAt(entry);
    return icon || !bar ? icon : bar->IconAt(0);
}

// Reaches the graphics that exist at this moment, so it has to come after the tips on the layer
// are built.
void LetClicksThrough(const Ref<Box>& window)
{
    for (const Ref<Graphic>& graphic : window->MyNode().All<Graphic>(true))
        graphic->PointerTarget = false;
}

}

Ref<ZelkW5SvGuides> ZelkW5SvGuides::Attach(const Ref<Box>& scaledRoot, const Ref<ZelkGameUi>& ui)
{
    // The bands go on the first layer, beneath its siblings, and the drawings of walking and
    // attacking on the second.
    const Ref<Box> behind = Stretch("SvRehber", scaledRoot), top = Stretch("SvRehberUst", scaledRoot);
    behind->MyNode().SetFirstSibling();
    for (const Ref<Box>& layer : {behind, top})
        ZelkW5OnWorld::KeepBelowWindows(layer, -1);    // and below a phone's stick
    // The component sits on the lower layer, and CreateTip hangs the bands from the component's
    // own node.
    const auto guides = Instance = behind->Add<ZelkW5SvGuides>();
    guides->_ui = ui;
    guides->BuildMoveTip(top);
    guides->BuildAttackTip(top);
    LetClicksThrough(top);
    // These two hang from the root and not from the upper layer, as their buttons must still take
    // clicks.
    guides->BuildItemTip(scaledRoot);
    guides->BuildFirstTip(scaledRoot);
    return guides;
}

// Makes a tip of two parts: a window at the bottom centre of the given layer and a band across the
// whole width behind it. Both start with the same height and are shown and hidden together through
// Tip::Set.
ZelkW5SvGuides::Tip ZelkW5SvGuides::CreateTip(const std::string& name, Vec2 size, const Ref<Box>& top)
{
    Tip tip{.Window = &Kit::Window(top, name, size, BottomCenter, BottomCenter)->Rect(),
            .Band = Box::Create(name + "_Bant", Box::Of(MyNode()), {{0, 0}, {1, 0}, BottomCenter, {}, {0, size.Y}})};
    // The drawings are meant to stand on the band, so the window's own plate goes.
    if (const Ref<Node> plate = tip.Window->MyNode().FindChild("W5Plaka"))
        plate->DestroyNow();
    tip.Window->Get<ZelkW5FxWindow>()->noGlint = true;
    if (!ZelkMobileHud::Wanted())    // there it stands beside the stick, on a ground of its own
        Img(tip.Band, Th().ink.WithAlpha(BandAlpha));
    // Also sets the deadline to -1, so that Tick has nothing to run out.
    tip.Set(false);
    return tip;
}

void ZelkW5SvGuides::BuildMoveTip(const Ref<Box>& top)
{
    if (ZelkMobileHud::Wanted())
        return BuildStickTip(top);
    _move = CreateTip("MoveTipDlg", {440, 326}, top);
    const Ref<Box> window = _move.Window;
    // Each name serves twice, as the node's name and as the picture's name within MoveTipDlg.
    for (const auto& [name, at] : {std::pair{"picture", Vec2{144, 80}},
                                   {"dirup", {208, 32}},
                                   {"dirdown", {207, 160}},
                                   {"dirleft", {88, 128}},
                                   {"dirright", {296, 128}}})
        Kit::Drawing(window, name, Kit::VavozoSprite("MoveTipDlg", name), at.X, at.Y);
    GoldLabel(window, "tipfront", "W5.REHBER.FRONT", {192, 0, 44, 24});
    GoldLabel(window, "tipback", "W5.REHBER.BACK", {192, 216, 44, 24});
    GoldLabel(window, "tipleft", "W5.REHBER.LEFT", {32, 123, 44, 24});
    GoldLabel(window, "tipright", "W5.REHBER.RIGHT", {352, 123, 44, 24});
    GoldLabel(window, "title", "W5.REHBER.MOVE_TITLE", {32, 248, 351, 20});
}

/// An arrow to the stick, which shows the four directions itself.
void ZelkW5SvGuides::BuildStickTip(const Ref<Box>& top)
{
    constexpr float height = 56, arrow = 12, text = 80, margin = 16;
    _move = CreateTip("MoveTipDlg", {text, height}, top);
    const Ref<Box> window = _move.Window;
    Ground(window);
    Kit::Drawing(window, "dirleft", Kit::VavozoSprite("MoveTipDlg", "dirleft"), arrow, 14);
    // A place of no width lets the text alone decide the width. GoldLabel centres it on x 80, so
    // half of it would lie over the arrow.
    GoldLabel(window, "title", "W5.REHBER.MOVE_TITLE_TOUCH", {text, 14, 0, 28});
    const Ref<Box> title = Box::Of(*window->MyNode().FindChild("title"));
    // Moves the measured title to start at 80. The window then ends 16 behind it: a title 100 wide
    // gives 80 + 100 + 16 = 196.
    ZelkW5Ui::PlaceTL(title, text, 14, title->Width(), 28);
    window->SetWidth(text + title->Width() + margin);
    _move.BesideStick = true;
}

void ZelkW5SvGuides::BuildAttackTip(const Ref<Box>& top)
{
    constexpr float margin = 12, line = 24;
    const bool isPhone = ZelkMobileHud::Wanted();
    const float above = isPhone ? margin : PicY;
    // On a phone the height is margin, picture, margin, line, margin: PicH + 24 + 36. The words
    // begin at PicH + 24 and so end 12 above the lower edge.
    const Vec2 size = isPhone ? Vec2{PicW + 2 * PicX, PicH + line + 3 * margin} : Vec2{320, 326};
    _attack = CreateTip("AttackTipDlg", size, top);
    const Ref<Box> window = _attack.Window;
    if (isPhone)
        Ground(window);
    AttackPic = Img(TL("pic", window, PicX, above, PicW, PicH), Engine::Assets::Load<Sprite>(AttackPicResource));
    // Without the picture the image is switched off, so no blank area is drawn in its place.
    AttackPic->SetEnabled(AttackPic->Sprite() != nullptr);
    for (size_t frame = 0; frame < CursorJiffies.size(); frame++)
        _attack.Frames.push_back(Engine::Assets::Load<Sprite>(AttackCursorResource + std::to_string(frame)));
    // The cursor is made when all its frames have loaded. Otherwise Cursor stays empty and Tick
    // leaves the animation out.
    if (std::count(_attack.Frames.begin(), _attack.Frames.end(), nullptr) == 0) {
        _attack.Cursor = Img(TL("imlec", window, PicX + CursorX, above + CursorY, CursorSize, CursorSize), _attack.Frames[0]);
        _attack.Cursor->MyNode().Add<Engine::Ui::Outline>()->SetColor(CursorRim);
    }
    if (isPhone) {
        _attack.BesideStick = true;    // the first prize waits on the other side, and the level's news in the middle
        return GoldLabel(window, "tip", "W5.REHBER.ATTACK_TOUCH", {PicX, PicH + 2 * margin, PicW, line});
    }
    GoldLabel(window, "tip", "W5.REHBER.ATTACK_RIGHT", {21, 232, 132, 24});
    GoldLabel(window, "tip_2", "W5.REHBER.ATTACK_LEFT", {153, 232, 132, 24});
}

// Builds the window once with an empty icon, key and sentence; OnShortcutItem fills these for the
// item at hand before it shows the window.
void ZelkW5SvGuides::BuildItemTip(const Ref<Box>& scaled)
{
    constexpr Vec2 Size{319, 139};
    constexpr float ButtonsY = 101;
    const Ref<Box> window = ItemTipRect = &Kit::Window(scaled, "NewSkillTip", Size, Middle, Middle)->Rect();
    _icon = Img(Stretch("SKILL_ICON", Kit::CellFrame(window, "IconCerceve", 91, 10), 2, 2, 2, 2), Color());
    _icon->SetKeepsAspect(true);
    _icon->SetEnabled(false);
    Kit::Drawing(window, "right", Kit::VavozoSprite("NewSkillTip", "right"), 139, 10, Kit::Slot);
    _key = Caption(Kit::CellFrame(window, "BAR_POS", 181, 10), "Tus", {5, 3, 34, 16}, "", {.size = 12});
    Kit::Label(window, "LABEL_1", 10, 56, 299, 18, Align::Center);
    _sentence = Kit::Label(window, "LABEL_2", 10, 74, 299, 17, Align::Center);
    // A long key name or translation shrinks the sentence down to 9, since it has a single line of
    // 17.
    _sentence->SetAutoSize(9, _sentence->Style().Size);

    // Serves both the cancel button and Esc. It holds the window by value, as it outlives this
    // method.
    const auto hide = [window] {
        window->SetActive(false);
        return true;
    };
    Kit::ButtonRow(window, ButtonsY,
                   {{"BTN_OK", ZelkUiText::T("W5.REHBER.OK"), [this] { ItemTipOk(); }, Kit::Primary},
                    {"BTN_CANCEL", ZelkUiText::T("W5.REHBER.CANCEL"), hide}});
    // The first function tells Esc whether there is a tip to close.
    ZelkW5Esc::Register(this, ZelkW5Esc::Window, [this] { return ItemTipShown(); }, hide);
    ZelkW5OverlayLayer::Make(window, ItemTipLayer);
    hide();
}

void ZelkW5SvGuides::BuildFirstTip(const Ref<Box>& scaled)
{
    const Ref<ZelkUiWindow> window =
        Kit::Window(scaled, "FirstTip", {255, ZelkMobileHud::Wanted() ? 282.0f : 380.0f}, {1, 0.5f}, {1, 1});
    FirstTipRect = &window->Rect();
    FirstTipRect->SetPosition({-20, 70});
    float letters = 13;
    if (ZelkMobileHud::Wanted()) {    // that is the skill pad's place, so it stands smaller beside the radar
        constexpr float smaller = 0.7f, belowNews = 0.73f;    // of a new level, on its ribbon
        ZelkW5Ui::Place(FirstTipRect, {1, belowNews}, {1, 1}, {-285, 0});
        FirstTipRect->SetScale(smaller);
        ZelkW5OnWorld::KeepBelowWindows(FirstTipRect, -1);    // and below the open prize
        // The window's scale shrinks the letters too, so they are enlarged by as much beforehand:
        // if Grown gives 16, 16 / 0.7 is about 22.9, which shows as 16 again.
        letters = ZelkW5Mobil::Grown(letters) / smaller;
    }
    for (const auto& slot : Slots)
        Img(TL(slot.Name, FirstTipRect, slot.Place.X, slot.Place.Y, slot.Place.Width, slot.Place.Height), Color())
            ->SetEnabled(false);
    // Raised by 60 on a phone, the text runs from 167 to 269 and stays inside the lower window of
    // 282; otherwise it ends at 329 of 380.
    _description =
        Caption(FirstTipRect, "LABEL_DESC", {57, 227 - Raised(), 151, 102}, "", {.color = Th().txt, .align = Align::TopLeft});
    _description->SetWrap(true);
    _description->SetAutoSize(9, letters);
    _description->SetOverflow(Overflow::Cut);
    // Closing through ShowFirstTip(-1) resets FirstTipType along with hiding the window.
    Kit::Close(window, "bn_close")->Clicked.Add([this] { ShowFirstTip(-1); });
    FirstTipRect->SetActive(false);
}

// Refills all slots for the given type, so nothing of the tip before remains: a slot without a
// picture loses its sprite and is switched off.
void ZelkW5SvGuides::FillPictures(int32_t type)
{
    constexpr int32_t skillTip = 6;
    // On a phone the tip about the number keys shows one skill icon in pic_big, and the key
    // pictures are passed over.
    const bool showsSkill = type == skillTip && ZelkMobileHud::Wanted();
    for (const auto& slot : Slots) {
        std::shared_ptr<Sprite> sprite;
        if (showsSkill && slot.Name == std::string_view("pic_big"))
            sprite = SkillToTap();
        for (const auto& picture : Pictures)
            if (!showsSkill && picture.Type == type && picture.Slot == slot.Name)
                sprite = Kit::VavozoSprite("FirstTip", picture.Picture);
        const Ref<Image> image = FirstTipRect->MyNode().FindChild(slot.Name)->Find<Image>();
        // The picture keeps its own size and is centred on its slot. One of 32 by 32 in the slot
        // at 61, 120 with side 45 has its corner at 67.5, 126.5, on a phone at 67.5, 66.5.
        const Vec2 size = sprite ? sprite->Size() : slot.Place.Size(),
                   corner = slot.Place.Center() - size * 0.5f - Vec2{0, Raised()};
        image->SetSprite(sprite);
        image->SetEnabled(sprite != nullptr);
        image->SetKeepsAspect(true);
        ZelkW5Ui::PlaceTL(&image->Box(), corner.X, corner.Y, size.X, size.Y);
    }
}

// Update calls this in each frame, because the skin may come on after the tips are built;
// KitDressed lets the work happen once.
void ZelkW5SvGuides::Dress()
{
    using ZelkW5Skin::Kademe;
    if (KitDressed || !ZelkW5Skin::On())
        return;
    KitDressed = true;
    ZelkW5KitDress::Area(_move.Window, 1);
    ZelkW5KitDress::Area(_attack.Window, 1);
    ZelkW5KitDress::Root(ItemTipRect, 1, [](const ZelkW5Button& button) {
        return button.MyNode().Name == "BTN_OK" ? Kademe::Birincil : Kademe::Ikincil;
    });
    ZelkW5KitDress::Root(FirstTipRect);
    const float top = 227 - Raised();
    // Uses the space down to 15 above the lower edge: 380 - 227 - 15 = 138 in height, or 282 - 167
    // - 15 = 100 on a phone. The width of 211 leaves 22 on either side.
    ZelkW5Ui::PlaceTL(&_description->Box(), 22, top, 211, FirstTipRect->Height() - top - 15);
    _description->SetOverflow(Overflow::Ellipsis);
    // Icon and key label lie directly in their cells, so the parent is the cell whose frame is
    // exchanged.
    for (const Ref<Box>& cell : {_icon->Box().Parent(), _key->Box().Parent()}) {
        const Ref<Image> frame = cell->Get<Image>();
        frame->SetSprite(ZelkW5Skin::S("yuva"));
        frame->SetKind(Engine::Ui::ImageKind::Sliced);
        frame->SetColor(Color());
        if (const Ref<Node> ground = cell->MyNode().FindChild("Ic"))
            ground->SetActive(false);
    }
}

}
