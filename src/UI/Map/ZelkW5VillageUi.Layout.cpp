/*
 * Builds the window for choosing a village: a black root, a framed window on it, the map picture,
 * a set of controls per village and the texts below. Build makes the root, then BuildWindow adds
 * the map before the lines, so that the lines are later siblings than the picture they stand on.
 * Controls taken from the legacy dialog get their places through At, which is why Ready asks
 * whether that dialog exists. BuildLine fills the Line records that OnCounts, SetStatus and
 * SetHigh change afterwards, so it must have run before counts are shown.
 */
#include "UI/Map/ZelkW5VillageUi.h"
#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;
using ZelkW5KitYapi::HeaderH;
using ZelkW5KitYapi::Pad;
using ZelkW5Pieces::Caption;

namespace {

constexpr const char* Dialog = "NewbieSceneSelect";
constexpr Vec2 MapSize{814, 347}, LineSize{94, 278};
constexpr float LegacyHeaderH = 36, TextW = 72, BadgeW = 78;

// Top of the place name, counted down from the window's upper edge. Size and both captions under
// the map build on it.
float NameY() { return HeaderH() + Pad + MapSize.Y + Pad; }

/// Where a control of the legacy dialog stands in this window.
Vec2 At(const std::string& control)
{
    const Ref<Node> node = ZelkLayouts::Control(Dialog, control);
    const Box* const box = node ? Box::Of(*node) : nullptr;
    // The layout counts Y upwards, so places below the top are negative, while this window counts
    // down. A control at (100, -136) becomes (100, 136); without the legacy header of 36 it lies
    // 100 below the top of the map. An unknown control ends up at the legacy origin.
    const Vec2 legacy = box ? Vec2{box->Position().X, -box->Position().Y} : Vec2();
    return legacy + Vec2{Pad, HeaderH() + Pad - LegacyHeaderH};
}

}

// Under NameY come 30 for the name, a gap of 2, 40 for the explanation and a last Pad. BuildWindow
// uses the same 30, 32 and 40 for its captions, so change them together.
Vec2 ZelkW5VillageUi::Size() { return {MapSize.X + 2 * Pad, NameY() + 30 + 2 + 40 + Pad}; }

bool ZelkW5VillageUi::Ready(const ZelkGameUi&) { return ZelkLayouts::Exists(Dialog); }

void ZelkW5VillageUi::Build()
{
    _root = Stretch("W5Koy", Root);
    // As a pointer target the black picture catches clicks beside the window too.
    Img(_root, Color{0, 0, 0, 1})->PointerTarget = true;
    Scaled->MyNode().SetParent(&_root->MyNode());
    BuildWindow();
    // The window stays hidden after building until OnCounts has something to show.
    Hide();
    WhenDressed(*this, [this] { ZelkW5KitDress::Root(Scaled); });
    Base::Log::Info("[W5-KOY] kuruldu");
}

void ZelkW5VillageUi::BuildWindow()
{
    constexpr Vec2 middle{0.5f, 0.5f};
    _w = ZelkW5KitYapi::Window(Scaled, Dialog, Size(), middle, middle);
    const Ref<Box> window = WindowRect();
    const Ref<Node> plate = window->MyNode().FindChild("W5Plaka");
    // Window must have made a child named W5Plaka. After this line the plate is found under the
    // new name.
    plate->Name = "PIC_BG_W5";
    const Ref<Label> title = PlainName(Header(Box::Of(*plate), "", HeaderH()));
    title->SetText(ZelkUiText::T("W5.KOY.BASLIK"));
    title->SetColor(Th().gold);

    BuildMap();
    for (int32_t i = 0; i < Villages; i++)
        BuildLine(i);
    _name = PlainName(Caption(window, "Lable_Ad", {Pad, NameY(), MapSize.X, 30}, PlaceName(),
                              {.size = 24, .color = Th().goldHi, .align = Align::Center}));
    Caption(window, "Lable_Hikaye", {40, NameY() + 32, 754, 40}, ZelkUiText::T("W5.KOY.ACIKLAMA"),
            {.size = Th().sizeBody, .color = Th().txt, .align = Align::Top, .wraps = true});
    const Vec2 back = At("BN_Back");
    // Stands at its legacy place but is switched off at once, so the choice can't be left through
    // it; BackShown reports this state.
    ZelkW5KitYapi::Button(
        window, "BN_Back", ZelkUiText::T("W5.KOY.GERI"), /*primary*/ false, [] {}, back.X, back.Y)
        ->MyNode()
        .SetActive(false);
}

void ZelkW5VillageUi::BuildMap()
{
    std::shared_ptr<Sprite> picture;
    if (const auto own = Engine::Assets::Load<Engine::Texture>("ZelkUI/Tex/koy_harita_v2")) {
        picture = Sprite::Of(own);
        picture->Name = "koy_harita_v2";
    } else if (const auto legacy = ZelkLayouts::SpriteOf(Dialog, "PIC_BG")) {    // what lies below its header
        // Sprite areas count Y from the bottom. With a top at 400 the cut begins at 400 - 36 - 347
        // = 17 and ends at 364, which leaves out the 36 rows of header.
        picture =
            Sprite::Of(legacy->Texture, {legacy->Area.X, legacy->Area.Top() - LegacyHeaderH - MapSize.Y, MapSize.X, MapSize.Y});
        picture->Name = "QX_NewbieSceneSelect_bg_harita";
    } else {
        // With neither picture there is no PIC_BG box, and MapArt keeps the value it had.
        return;
    }
    MapArt = picture->Name;
    Img(TL("PIC_BG", WindowRect(), Pad, HeaderH() + Pad, MapSize.X, MapSize.Y), picture);
}

void ZelkW5VillageUi::BuildLine(int32_t i)
{
    Line& line = _lines[size_t(i)];
    // Control names count from 1, so village 0 has BN_Line1 and Status1.
    const auto nameOf = [i](const char* part) { return Format("{0}{1}", part, i + 1); };
    const Vec2 corner = At(nameOf("BN_Line"));
    // Centres a part across the line's width of 94: a text 72 wide starts 11 right of the corner,
    // the badge of 78 starts 8 right. The height comes from the part's own legacy place plus
    // lower.
    const auto centred = [&](const char* part, float lower, float width, float height) {
        return TL(nameOf(part), WindowRect(), corner.X + (LineSize.X - width) / 2, At(nameOf(part)).Y + lower, width, height);
    };
    // The texts are placed in the window and not in the line's box, so each gets its own Click
    // with the same choice as the button.
    const auto choosing = [&](const Ref<Label>& text) {
        Soft(text, 0)->PointerTarget = true;
        text->Box().Add<Click>()->action = [this, i] { Choose(i); };
        return text;
    };

    const Ref<Box> box = centred("BN_Line", 0, LineSize.X, LineSize.Y);
    // The picture of BN_Line1 serves for every village. SetHigh returns to it, and LineHighlighted
    // compares against it.
    line.Up = ZelkLayouts::SpriteOf(Dialog, "BN_Line1");
    Img(box, line.Up)->PointerTarget = true;
    line.Choice = box->Add<Button>();
    if (const Ref<Node> legacy = ZelkLayouts::Control(Dialog, "BN_Line1"); legacy && legacy->Find<Button>())
        line.Choice->SetPictures(legacy->Find<Button>()->Pictures());
    line.Choice->Clicked.Add([this, i] { Choose(i); });
    box->Add<HighOff>()->clear = [this, i] { SetHigh(i, false); };

    const Color ink = Th().ink.WithAlpha(1);
    line.Status = choosing(Caption(centred("Status", 0, TextW, 62), "",
                                   {.size = Th().sizeSecondary, .color = ink, .bold = true, .align = Align::Center}));
    line.Status->SetWrap(true);
    line.Status->SetLineSpacing(-8);
    choosing(Caption(centred("PIC_Line", 14, TextW, 48), ZelkUiText::T(nameOf("W5.KOY.HAT.")),
                     {.size = 34, .color = ink, .align = Align::Center, .spacing = 2}));

    line.Badge = centred("Recommend", 18, BadgeW, 24);
    Img(line.Badge, Th().lacquer.WithAlpha(0.95f));
    Img(TL("UstCizgi", line.Badge, 0, 0, BadgeW, 1), Th().gold);
    Img(BL("AltCizgi", line.Badge, 0, 0, BadgeW, 1), Th().gold);
    Caption(Stretch("Yazi", line.Badge, 2, 1, 2, 1), Capitals("W5.KOY.TAVSIYE"),
            {.color = Th().goldHi, .align = Align::Center, .spacing = 2});
    line.Badge->SetActive(false);
}

}
