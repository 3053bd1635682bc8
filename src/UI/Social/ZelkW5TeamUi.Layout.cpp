/*
 * Builds and dresses the visible parts of the team HUD: the column of member frames with its
 * collapse button, the member menu with its side menu, the distribution window and the ask box.
 * The boxes are first drawn in plain colours, and DressBoxes gives them their skin once it is on.
 * Small components on frames and menu rows pass pointer events back to the owner. FillMenu
 * rebuilds its rows from _menuRows, while the other parts are made once and only change their
 * contents. Lift moves a box from the HUD to the layer of the windows before it is shown.
 */
#include "UI/Social/ZelkW5TeamUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;
using ZelkW5Skin::Boy;
using ZelkW5Skin::Kademe;

namespace {

// The two ends are the lower edges of the button rows, measured down from the top of their box.
constexpr float LeastButtonW = 140, DistribButtonsEnd = 382, AskButtonsEnd = 172;

/// On phones as high as those of other players' menus.
float MenuRowH() { return ZelkW5Mobil::On() ? 30 : 22; }

// The panel takes the pointer itself, so a press between two rows doesn't reach what lies under
// the menu. It starts hidden.
Ref<Box> MenuPanel(const Ref<Box>& box)
{
    Panel(box)->Find<Image>()->PointerTarget = true;
    Img(HudParts::Inset("Zemin", box, 1), Th().inkSolid)->MyNode().SetSiblingIndex(1);
    box->SetActive(false);
    return box;
}

/// Both buttons, centred in the width, their lower edges at `bottom`.
void PlaceRow(const Ref<ZelkW5Button>& ok, const Ref<ZelkW5Button>& no, float width, float bottom)
{
    // Buttons keep their own width if it exceeds 140. In a width of 400, two of 140 with the gap
    // of 12 start at 54 and 206.
    constexpr float gap = 12;
    const float height = ZelkW5Skin::ButtonHeight(Boy::M);
    const float first = std::max(LeastButtonW, ok->Rect()->Width()), second = std::max(LeastButtonW, no->Rect()->Width());
    const float x = (width - first - gap - second) / 2;
    PlaceTL(ok->Rect(), x, bottom - height, first, height);
    PlaceTL(no->Rect(), x + first + gap, bottom - height, second, height);
}

Ref<ZelkW5Button> BoxButton(const Ref<Box>& parent, bool confirms, const char* textKey, std::function<void()> action)
{
    return ZelkW5Skin::Button(parent, confirms ? "Onayla" : "Iptal", T(textKey), confirms ? Kademe::Birincil : Kademe::Ikincil,
                              Boy::M, std::move(action), LeastButtonW);
}

// Dressing can change a button's width, so the row is laid out again afterwards.
void DressRow(const Ref<ZelkW5Button>& ok, const Ref<ZelkW5Button>& no, float width, float bottom)
{
    ZelkW5Skin::DressButton(ok, Kademe::Birincil, Boy::M, LeastButtonW);
    ZelkW5Skin::DressButton(no, Kademe::Ikincil, Boy::M, LeastButtonW);
    PlaceRow(ok, no, width, bottom);
}

void Paint(Image& image, std::string_view skinSprite, const Color& color)
{
    // Without the sprite the image keeps its plain colour.
    if (const auto sprite = ZelkW5Skin::S(skinSprite)) {
        image.SetSprite(sprite);
        image.SetKind(Engine::Ui::ImageKind::Sliced);
        image.SetColor(color);
        image.SetPixelsPerUnit(1);
    }
}

}

// Sits on a member's frame and adds its index to the click, so one handler serves all frames.
class ZelkW5TeamUi::FramePointer : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    Ref<ZelkW5TeamUi> owner;
    size_t frame = 0;
    void PointerClicked(PointerEvent& e) override { owner->OnFrameClick(frame, e); }
};

// Hands its own row to ShowAssign, which opens the side menu at that row's height.
class ZelkW5TeamUi::SubHover : public Engine::Component, public Engine::Ui::EnterHandler {
public:
    Ref<ZelkW5TeamUi> owner;
    void PointerEntered(PointerEvent&) override { owner->ShowAssign(Box::Of(MyNode())); }
};

// ---- the frames

std::shared_ptr<Sprite> ZelkW5TeamUi::LeaderSprite()
{
    // The flame icon stands in if the layout has no crown.
    const auto crown = ZelkLayouts::SpriteOf("TeammateDlg", "PIC_IS_Leader");
    return crown ? crown : HudParts::Kit().iconFlame;
}

void ZelkW5TeamUi::BuildColumn()
{
    _flex = TL("Flex", _root, X0, FlexY, 18, 18);
    Img(_flex, Circle(), Th().ink);
    Img(HudParts::Inset("Kenar", _flex, -1), Ring(88), Th().goldLo);
    _flexArrow = R("Ok", _flex, {0.5f, 0.5f}, {}, {10, 7});
    Img(_flexArrow, HudParts::Kit().trackerArrow, Th().goldHi);
    _flexArrow->Turn(180);
    ZelkW5UiFx::HoverGlow(MakeClickable(_flex, [this] { SetCollapsed(!Collapsed); }));
    if (ZelkW5Mobil::On())
        _flex->SetScale(1.8f);    // a finger's
    _flex->SetActive(false);
    // As high as a full team, however many frames are in use.
    _col = TL("Kareler", _root, X0, FramesY, FrameW, (FrameH + Gap) * ZelkTeam::MaxMembers);
}

ZelkW5TeamUi::Frame ZelkW5TeamUi::NewFrame(size_t i)
{
    const ZelkW5Theme& look = Th();
    Frame frame;
    const Ref<Box> box = frame.r = TL("Uye" + std::to_string(i), _col, 0, (FrameH + Gap) * float(i), FrameW, FrameH);
    const Ref<FramePointer> pointer = box->Add<FramePointer>();
    pointer->owner = this;
    pointer->frame = i;
    // An unseen image over the whole frame catches the pointer, so gaps between the drawn parts
    // can be clicked, too. The click goes up to the FramePointer on the frame's box.
    Img(Stretch("Tik", box), Unseen)->PointerTarget = true;
    Panel(TL("Plaka", box, 26, 6, 218, 54));

    // Parts made later are drawn over earlier ones: the selection covers the plate but stays
    // behind the portrait, the badge and the texts.
    const Ref<Box> selection = Stretch("Secim", box, 24, 4, -2, 2);
    frame.sel = Img(selection, look.gold.WithAlpha(0.55f));
    Img(HudParts::Inset("Dolgu", selection, 1), Color{0.12f, 0.09f, 0.04f, 0.55f});
    Img(HudParts::Inset("Isik", selection, 1), look.goldHi.WithAlpha(0.12f));

    frame.portrait = BuildPortrait(box);
    frame.leader = Img(TL("Lider", box, -6, -2, 22, 22), LeaderSprite());
    frame.leader->SetKeepsAspect(true);
    const Ref<Box> badge = R("Seviye", box, {0, 1}, {44, -50}, {22, 22});
    Img(badge, HudParts::Kit().levelBackground);
    frame.level = Caption(Stretch("Yazi", badge, 0, 0, 0, 1), "", {.size = 11, .color = look.goldHi, .align = Align::Center});
    frame.level->SetBold(true);
    // The badge is only 22 wide, so longer levels shrink down to size 7.
    frame.level->SetAutoSize(7, 11);
    frame.name = Caption(box, "Ad", {62, 8, 174, 16}, "", {.color = look.nameCol, .bold = true, .minSize = 9});

    frame.hp =
        ZelkW5Bar::Create(TL("Can", box, 62, 27, 170, 9), HudParts::Kit().barFillGray, look.hp)->Fx(ZelkW5UiFx::BarKind::Hp);
    frame.mp = ZelkW5Bar::Create(TL("Mana", box, 62, 39, 162, 6), HudParts::Kit().barFillGray, look.mp);
    // Icons of 13 with gaps of 2, from the left edge of the bars: the third one starts at 92.
    for (size_t k = 0; k < frame.states.size(); k++)
        frame.states[k] = Img(TL("Durum" + std::to_string(k), box, 62 + 15 * float(k), 47, 13, 13), Color{1, 1, 1, 1});
    return frame;
}

Ref<Image> ZelkW5TeamUi::BuildPortrait(const Ref<Box>& frame)
{
    const Ref<Box> ring = TL("Portre", frame, 0, 4, 52, 52);
    // The older look draws its own ring from three circles, each 2 smaller on every side than the
    // one before. The mask must then lie further in, at 5 instead of 2.
    const bool old = ZelkW5HudGlow::Eski();
    if (old) {
        Img(Stretch("Lake", ring), Circle(), Th().lacquer);
        Img(HudParts::Inset("Altin", ring, 2), Circle(), Th().gold);
        Img(HudParts::Inset("Siyah", ring, 4), Circle(), Color{0.03f, 0.02f, 0.02f, 1});
    } else {
        ZelkW5HudGlow::Base(ring, 1);
    }
    // The negative inset makes the picture 4 larger than the mask on each side, so the mask cuts
    // its edges off. In the ring of 52, the older look has a mask of 42 and a picture of 50.
    const Ref<Image> picture =
        Img(HudParts::Inset("Resim", HudParts::RoundMask("Maske", ring, old ? 5 : 2), -4), Color{1, 1, 1, 1});
    picture->SetKeepsAspect(true);
    // Added after the picture, so that the rim covers its cut edge.
    HudParts::PortraitRim(ring);
    return picture;
}

// ---- the menu

void ZelkW5TeamUi::BuildMenu()
{
    // The size is provisional: FillMenu sets the real one from the labels and the number of rows.
    MenuRect = MenuPanel(TL("Menu", _root, 0, 0, 150, 40));
    _sub = MenuPanel(TL("AltMenu", _root, 0, 0, 210, 52));
    _subLines = {Caption(TL("Satir0", _sub, 10, 6, 196, 20), "", {.color = MenuText}),
                 Caption(TL("Satir1", _sub, 10, 26, 196, 20), "", {.color = MenuText})};
    for (const Ref<Box>& menu : {MenuRect, _sub})    // a frame beside an open window has one, too
        ZelkW5OverlayLayer::Make(menu);
}

void ZelkW5TeamUi::FillMenu()
{
    // The list is emptied as the old rows are dismissed, so the new ones start again at index 0.
    for (const Ref<Box>& old : std::exchange(_menuBoxes, {}))
        old->MyNode().Dismiss();
    MenuLabels.clear();
    float width = 150;
    for (size_t k = 0; k < _menuRows.size(); k++) {
        const Ref<Box> row =
            _menuBoxes.emplace_back(TopStrip("Satir" + std::to_string(k), MenuRect, 4, 4, 4 + MenuRowH() * float(k), MenuRowH()));
        // The row remembers only its index into _menuRows, so the menu has to be filled again
        // whenever that list changes.
        ZelkW5UiFx::HoverGlow(MakeClickable(row, [this, k] { PressMenuRow(k); }));
        // A row without an action opens the side menu on hover instead of doing something when
        // pressed.
        if (!_menuRows[k].Run)
            row->Add<SubHover>()->owner = this;
        const Ref<Label> label =
            Caption(Stretch("Yazi", row, 8, 0, 4, 0), MenuLabels.emplace_back(T(_menuRows[k].Key)), {.color = MenuText});
        // The widest label decides, with 150 as the least: a label of 140 makes the menu 162 wide.
        width = std::max(width, label->PreferredWidth() + 22);
    }
    // Five rows of 22 give a height of 118, with 4 free above and below.
    MenuRect->SetSize({width, MenuRowH() * float(_menuRows.size()) + 8});
}

// ---- the boxes

void ZelkW5TeamUi::BuildDistrib()
{
    _distrib = ZelkW5Window::Create(_root, "TakimDagilim", "W5.TEAM.DISTRIB", {DistribW, DistribH});
    _distrib->Body->Stretch();
    // Without the cross, the window is left through its two buttons.
    _distrib->CloseButton->MyNode().SetActive(false);
    // Each plate is made before its options, so they are drawn on top of it. This one reaches from
    // 70 to 184 and holds the options at 110 and 146.
    Group("Esya", 70, "W5.TEAM.D_ITEM_TITLE");
    // Picking an option changes only the local choice; nothing is sent to the team before
    // ConfirmDistrib.
    Radio(0, 110, "W5.TEAM.D_ITEM_FREE", [this] { _itemSel = 0; });
    Radio(1, 146, "W5.TEAM.D_ITEM_ROLL", [this] { _itemSel = 1; });
    Group("Deneyim", 196, "W5.TEAM.D_EXP_TITLE");
    Radio(2, 236, "W5.TEAM.D_EXP_SELF", [this] { _expSel = 0; });
    Radio(3, 272, "W5.TEAM.D_EXP_EQUAL", [this] { _expSel = 1; });
    _distribOk = BoxButton(_distrib->Rect(), true, "W5.TEAM.OK", [this] { ConfirmDistrib(); });
    _distribNo = BoxButton(_distrib->Rect(), false, "W5.TEAM.CANCEL", [this] { _distrib->Close(); });
    PlaceRow(_distribOk, _distribNo, DistribW, DistribButtonsEnd);
}

void ZelkW5TeamUi::Group(const char* name, float y, const char* titleKey)
{
    const Ref<Box> plate = TL(name, _distrib->Rect(), 18, y, 364, 114);
    _distribPlates.push_back(Img(plate, Color{0, 0, 0, 0.35f}));
    const Ref<Label>& title = _distribCaps.emplace_back(
        Caption(plate, "Baslik", {14, 8, 336, 24}, Capitals(titleKey), {.size = 14, .color = ZelkW5Skin::Gold}));
    title->SetBold(true);
    title->SetCharacterSpacing(1);
}

void ZelkW5TeamUi::Radio(size_t index, float y, const char* key, std::function<void()> pick)
{
    const Ref<Box> row = TL("Secenek" + std::to_string(index), _distrib->Rect(), 32, y, 336, 32);
    // The choice has to be stored first, since SyncRadios sets the dots from it.
    MakeClickable(row, [this, pick] {
        pick();
        SyncRadios();
    });
    // Reaches 6 past the row on the left and right. It starts disabled and is handed to the hover
    // component.
    const Ref<Image>& plate = _radioPlates.emplace_back(Img(Stretch("W5Ustunde", row, -6, 0, -6, 0), Color{1, 1, 1, 0.06f}));
    plate->SetEnabled(false);
    row->Add<ZelkW5SkinRowHover>()->plate = plate;
    const Ref<Box> ring = TL("Kutu", row, 0, 6, 20, 20);
    _radioRings.push_back(Img(ring, Circle(), Th().goldLo));
    Img(HudParts::Inset("Ic", ring, 2), Circle(), Th().ink);
    // The dot is stored by index, but plates, rings and texts are appended. Radio must therefore
    // be called in the order 0 to 3, or DressBoxes would pair parts of different rows.
    _radio[index] = Img(HudParts::Inset("Nokta", ring, 5), Circle(), Th().goldHi);
    _radioTexts.push_back(Caption(row, "Yazi", {32, 0, 304, 32}, T(key), {.size = 16, .color = {0.6f, 0.8f, 0.8f, 1}}));
}

void ZelkW5TeamUi::BuildAsk()
{
    AskRect = R("TakimIstegi", _root, {0.5f, 0}, {0, 330}, {AskW, AskH}, {0.5f, 0});
    Img(AskRect, Th().inkSolid)->PointerTarget = true;
    // Four lines of 26 fill the height from 18 to 122, above the buttons that end at 172.
    for (size_t k = 0; k < _askLines.size(); k++) {
        _askLines[k] = ZelkW5Skin::Txt(TopStrip("Satir" + std::to_string(k), AskRect, 22, 22, 18 + 26 * float(k), 26), "", 16,
                                       ZelkW5Skin::Text, Align::Center);
        // Names and translations vary in length, so a line that is too long ends in dots.
        _askLines[k]->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }
    _askOk = BoxButton(AskRect, true, "W5.COMMON.ACCEPT", [this] { AnswerAsk(true); });
    _askNo = BoxButton(AskRect, false, "W5.COMMON.REFUSE", [this] { AnswerAsk(false); });
    PlaceRow(_askOk, _askNo, AskW, AskButtonsEnd);
    AskRect->SetActive(false);
}

void ZelkW5TeamUi::DressBoxes()
{
    // Done once. While the skin is off, Dressed stays false, so the next opening of a box tries
    // again.
    if (Dressed || !ZelkW5Skin::On())
        return;
    Dressed = true;
    ZelkW5Skin::DressWindow(_distrib);
    // Adds a dark ground only if the window has none by that name, and puts it first so that it
    // lies behind everything else.
    if (!_distrib->MyNode().FindChild("W5KitZemin"))
        Img(HudParts::Inset("W5KitZemin", _distrib->Rect(), 8), Color::Of(14, 12, 10, 245))->MyNode().SetFirstSibling();
    for (const Ref<Image>& plate : _distribPlates)
        ZelkW5Skin::DressPanel(plate);
    for (const Ref<Label>& title : _distribCaps)
        ZelkW5Skin::Style(title, 14, ZelkW5Skin::Gold, title->Style().Bold)->SetCharacterSpacing(1);
    for (size_t i = 0; i < _radio.size(); i++) {
        ZelkW5Skin::Style(_radioTexts[i], 16, _radioTexts[i]->Color());
        _radioRings[i]->SetColor(ZelkW5Skin::Gold);
        Paint(*_radioPlates[i], "satir_ustunde", {1, 1, 1, 0.3f});
    }
    // Comes after the texts and plates but needs the same width and lower edge as at building, so
    // the row stays where it was.
    DressRow(_distribOk, _distribNo, DistribW, DistribButtonsEnd);

    Paint(*AskRect->Find<Image>(), "pencere", {1, 1, 1, 1});
    for (const Ref<Label>& line : _askLines)
        ZelkW5Skin::Style(line, 16, ZelkW5Skin::Text);
    DressRow(_askOk, _askNo, AskW, AskButtonsEnd);
}

/// The HUD lies below all windows. A box goes on top of them, and keeps its size and its place on the screen.
void ZelkW5TeamUi::Lift(const Ref<Box>& box) const
{
    // Without the windows' root the box stays in the HUD and is still usable there.
    const Ref<Box> host = ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Root : Ref<Box>();
    if (!host)
        return;
    // Only the first lift moves the box. Doing it again would multiply the position by the factor
    // once more.
    if (box->Parent() != host) {
        const float hostScale = host->MyNode().WorldScale().X;
        // The ratio of both scales keeps the size on screen: with 0.5 for the HUD and 1 for the
        // host, the box gets scale 0.5 and a position of 330 becomes 165. A host scale near zero
        // would blow the ratio up, so 1 is used then.
        const float factor = hostScale > 0.000001f ? MyNode().WorldScale().X / hostScale : 1;
        box->MyNode().SetParent(&host->MyNode(), false);
        box->SetScale(factor);
        box->SetPosition(box->Position() * factor);
    }
    box->MyNode().SetLastSibling();    // above the windows, too
    ZelkW5Front::RaiseFeature(&box->MyNode());
}

}
