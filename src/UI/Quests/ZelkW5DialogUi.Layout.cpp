/*
 * Builds the node trees for both looks of the talk window and for the film page, and makes the
 * option rows that are later put into them. BuildWindow chooses one look, while BuildFilm runs for
 * either. Both kinds of page get their reply and option list from AddTexts, which fills a View
 * that the measuring code then works on. Much of the geometry set here is only a start: rows, the
 * modern window's height and the film stage's scale are worked out again from the text and the
 * screen. Windows and film are left inactive until a page opens them.
 */
#include "UI/Quests/ZelkW5DialogUi.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5ModernFrame.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5PictureButton.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5TitleCaps.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Area = ZelkW5DialogUi::Area;
using MM = ZelkW5DialogUi::MM;
using Engine::Ui::Overflow;
using ZelkW5Pieces::Caption;
using ZelkW5Pieces::PictureButton;
using Frame = ZelkW5ModernFrame::Kind;

namespace {

constexpr Vec2 FilmScene{1024, 768};
constexpr Color Black{0, 0, 0};
constexpr float FilmOutline = 0.18f;

Ref<Box> At(std::string_view name, const Ref<Box>& parent, const Area& area)
{
    return TL(name, parent, area.X, area.Y, area.Width, area.Height);
}

// Missing art switches the image off, since an image without a sprite would show as a plain
// rectangle.
Ref<Image> Art(const Ref<Box>& box, std::string_view name)
{
    const Ref<Image> image = Img(box, ZelkW5DialogUi::PeSprite(name));
    image->SetEnabled(image->Sprite() != nullptr);
    return image;
}

Ref<Box> Rule(const Ref<Box>& window, std::string_view name, float y, float alpha)
{
    // The right end falls at (X - 6) + (W - X - 22) = W - 28, so the rule stops 28 units short of
    // the window's edge whatever MM::X is.
    const Ref<Box> rule = TL(name, window, MM::X - 6, y, MM::W - MM::X - 22, 1);
    Img(rule, Fade(), Th().gold.WithAlpha(alpha));
    return rule;
}

// Two circles stand for a figure. The body reaches from 40 below the well to 130 above its floor,
// and the head starts at 124, so they overlap by 6 units and leave no gap at the neck.
Ref<Box> Silhouette(const Ref<Box>& well)
{
    const Ref<Box> figure = Stretch("Siluet", well);
    Img(R("Govde", figure, BottomCenter, {0, -40}, {186, 170}, BottomCenter), Circle(), Th().goldLo.WithAlpha(0.28f));
    Img(R("Bas", figure, BottomCenter, {0, 124}, {92, 106}, BottomCenter), Circle(), Th().goldLo.WithAlpha(0.28f));
    return figure;
}

void EscapePlate(const Ref<Box>& content, std::string_view name, const Area& area, const Color& color)
{
    // Turns a place in the 1024 by 768 scene into insets from the lower right corner: a right edge
    // at 1000 gives 1024 - 1000 = 24. The content is as wide as the screen, so on a wide one the
    // plate keeps to the corner instead of to the scene.
    const Ref<Box> holder = BR(name, content, FilmScene.X - area.Right(), FilmScene.Y - area.Top(), area.Width, area.Height);
    const Ref<Box> plate = Stretch("Plaka", holder, 2, 14, 2, 4);
    Img(plate, Th().line);
    Img(Stretch("Ic", plate, 1, 1, 1, 1), Th().inkSolid);
    Caption(Stretch("Yazi", plate, 6, 0, 6, 0), ZelkUiText::T("W5.DIYALOG.ESC"),
            {.size = Th().sizeSecondary, .color = color, .align = Align::Center});
}

float FilmLetters()
{
    constexpr float forPhones = 23;    // two millimetres
    return ZelkMobileHud::Wanted() ? forPhones : ZelkW5DialogUi::M::FTextSize;
}

/// What a finger has in place of the key.
Ref<Button> LeaveButton(const Ref<Box>& content)
{
    constexpr float width = 190, height = 84, textSize = 26;
    const Ref<Box> box = BR("Kapat", content, 0, 8, width, height);
    // The border image fills the whole box and takes the pointer, so a finger has the full 190 by
    // 84 units to hit.
    Img(box, Th().line)->PointerTarget = true;
    Img(Stretch("Ic", box, 1, 1, 1, 1), Th().inkSolid);
    Caption(Stretch("Yazi", box), ZelkUiText::T("W5.DIYALOG.LEAVE"),
            {.size = textSize, .color = Th().goldHi, .align = Align::Center});
    return box->Add<Button>();
}

}

// Looks the name up in the table and cuts its piece from the sheet on first use; an unknown name
// gives null.
std::shared_ptr<Sprite> ZelkW5DialogUi::PeSprite(std::string_view name)
{
    constexpr struct {
        std::string_view Name;
        int32_t Sheet;
        Area Place;
    } Pieces[] = {
        {"ND_Back", 58, {7, 570, 569, 260}},      {"ND_Plate", 18, {638, 638, 195, 28}},  {"ND_Close", 18, {958, 4, 23, 20}},
        {"ND_CloseLight", 18, {957, 29, 23, 20}}, {"ND_CloseDown", 18, {987, 4, 23, 20}},
    };
    // Static, so skins built one after another share the sprites. A failed cut leaves its place
    // empty, and the next call for that name tries again.
    static std::shared_ptr<Sprite> cut[std::size(Pieces)];
    for (size_t i = 0; i < std::size(Pieces); i++) {
        if (Pieces[i].Name != name)
            continue;
        if (const auto piece = cut[i] ? nullptr : ZelkSheets::Cut(Pieces[i].Sheet, Pieces[i].Place)) {
            cut[i] = std::make_shared<Sprite>(*piece);
            cut[i]->Name = name;
        }
        return cut[i];
    }
    return nullptr;
}

// The area is where the text itself should stand. The box is made larger by the inner margins, so
// it begins InL further left and ends InR further right.
void ZelkW5DialogUi::PlaceBox(const Ref<Box>& box, const Area& area)
{
    PlaceTL(box, area.X - M::InL, area.Y - M::InT, area.Width + M::InL + M::InR, area.Height + M::InT + M::InB);
}

// Needs view.RowH to be set already, as it becomes the scroll step of the option list. The reply
// has a step of its own in replyStep.
void ZelkW5DialogUi::AddTexts(View& view, const Ref<Box>& parent, const Area& reply, const Area& list, float replyStep,
                              float textSize)
{
    PlaceBox(view.ReplyBox = At("MetinKutusu", parent, reply), reply);
    view.Reply = Caption(Stretch("Metin", ZelkW5Ui::ScrollView(view.ReplyBox, view.ReplyScroll, replyStep, true)), "",
                         {.size = textSize, .align = Align::TopLeft, .wraps = true});
    PlaceBox(view.ListBox = At("SecenekKutusu", parent, list), list);
    ZelkW5Ui::ScrollView(view.ListBox, view.ListScroll, view.RowH, true);
    Img(view.ReplyScroll->Viewport(), Black.WithAlpha(0))->PointerTarget = true;    // for the wheel and for fingers
}

// Either builder has to set CloseButton, which is wired up here for both. In the modern look the
// height is only a minimum that ModernLayout replaces.
void ZelkW5DialogUi::BuildWindow()
{
    WindowRect = R("W5Diyalog_Pencere", Scaled, Middle, {}, Modern() ? Vec2{MM::W, MM::MinH} : M::Win);
    ZelkW5WindowDragAny::Within(WindowRect);
    if (Modern())
        BuildModernWindow();
    else
        BuildClassicWindow();
    CloseButton->Clicked.Add([this] { _dialog->CloseByUser(); });
    WindowRect->SetActive(false);
}

void ZelkW5DialogUi::BuildClassicWindow()
{
    constexpr float forFingers = 36;
    const bool isPhone = ZelkMobileHud::Wanted();
    // On phones the reply runs from 42 down to 146.
    const Area reply = isPhone ? Area{M::Reply.X, 42, M::Reply.Width, 104} : M::Reply;    // clear of the larger cross
    // This assigns the whole View and so empties its other members; it has to come before AddTexts
    // and the Name caption.
    _window = {.Width = M::Inquiry.Width, .RowH = isPhone ? forFingers : M::RowH, .TextPad = 4};
    WindowRect->Add<ZelkW5ScaleCapGrows>();
    Panel(WindowRect, true, true);
    Art(Stretch("Zemin", WindowRect, 1, 1, 1, 1), "ND_Back")->PointerTarget = true;
    Viewer = ZelkW5NpcViewer::Make(WindowRect, M::Inquiry.X - M::InL);
    AddTexts(_window, WindowRect, reply, M::Inquiry, M::RowH, M::TextSize);
    Art(At("AdPlakasi", WindowRect, M::Plate), "ND_Plate");
    _window.Name = Caption(At("Ad", WindowRect, M::Name), "",
                           {.size = M::NameSize, .color = NameCol, .align = Align::Center, .minSize = M::MinText});
    CloseButton = PictureButton(At("Kapat", WindowRect, M::Close), PeSprite("ND_Close"),
                                {PeSprite("ND_CloseLight"), PeSprite("ND_CloseDown"), PeSprite("ND_Close"), nullptr});
}

void ZelkW5DialogUi::BuildModernWindow()
{
    const ZelkW5Theme& look = Th();
    constexpr float forFingers = 56;
    // TextPad is the sum of both side insets of a modern row, so LayoutRows wraps the text at the
    // width that the label really has.
    _window = {.Width = MM::CW, .RowH = ZelkMobileHud::Wanted() ? forFingers : MM::RowH, .TextPad = MM::RowInL + MM::RowInR};
    WindowRect->Add<ZelkW5ScaleCapExempt>();
    Img(Stretch("Golge", WindowRect, -26, -18, -26, -34), SoftShadow(), Color().WithAlpha(0.7f));
    ZelkW5ModernFrame::Make(Stretch("Cerceve", WindowRect, -MM::Glow, -MM::Glow, -MM::Glow, -MM::Glow), Frame::Window, MM::Glow)
        ->PointerTarget = true;
    if (look.hud && look.hud->windowHeader)
        Img(TL("BaslikIsigi", WindowRect, 256, 6, 882, 66), look.hud->windowHeader, Color().WithAlpha(0.16f))
            ->SetKind(Engine::Ui::ImageKind::Simple);
    // Sets PortraitWell, which the other methods take as the sign that this is the modern window.
    BuildPortrait();

    _window.Name = Caption(At("Ad", WindowRect, MM::Name), "", {.size = MM::NameSize, .color = look.goldHi});
    if (look.title)
        _window.Name->SetFont(look.title);
    _window.Name->SetCharacterSpacing(2);
    // A long name first shrinks, down to size 16, and only then is cut with an ellipsis.
    _window.Name->SetAutoSize(16, MM::NameSize);
    _window.Name->SetOverflow(Overflow::Ellipsis);
    ZelkW5TitleCaps::Attach(_window.Name);

    Rule(WindowRect, "Cizgi1", MM::RuleY1, 0.9f);
    // The 128 here and the 142 of the list below are provisional: ModernLayout moves both under
    // the reply once its height is known.
    _rule2 = Rule(WindowRect, "Cizgi2", 128, 0.55f);
    AddTexts(_window, WindowRect, {MM::X, MM::ReplyY, MM::CW, MM::ReplyMin}, {MM::X, 142, MM::CW, MM::RowH}, 27, MM::TextSize);
    _window.Reply->SetColor(look.txt);
    _window.Reply->SetLineSpacing(8);

    // A theme without window art gives an empty kit, so the button is still made and can be
    // clicked.
    const ZelkW5WinKit kit = look.win ? *look.win : ZelkW5WinKit();
    CloseButton =
        PictureButton(At("Kapat", WindowRect, MM::Close), kit.closeBg, {kit.closeHover, kit.closePress, nullptr, nullptr});
    CloseButton->MyNode().Find<Image>()->SetKeepsAspect(true);
}

void ZelkW5DialogUi::BuildPortrait()
{
    // The well lies 12 units inside the frame on each side: 16 + 12 = 28, 260 - 24 = 236 and 340 -
    // 24 = 316.
    constexpr Area Framed{16, 16, 260, 340}, Well{28, 28, 236, 316};
    constexpr float Reach = 10;
    ZelkW5ModernFrame::Make(At("PortreCercevesi", WindowRect, Framed), Frame::PortraitBack, Reach);
    PortraitWell = At("PortreIc", WindowRect, Well);
    // Clips what is larger than the well, such as the silhouette's body, which hangs 40 units
    // below it.
    PortraitWell->Add<Engine::Ui::RectMask>();
    _silhouette = Silhouette(PortraitWell);
    Viewer = ZelkW5NpcViewer::MakePortrait(PortraitWell);
    // Made after the silhouette and the viewer, and so drawn over them. It stays disabled until
    // NpcPicture has a texture for it.
    PortraitImage = Stretch("Portre2B", PortraitWell)->MyNode().AddDisabled<Engine::Ui::RawImage>();
    PortraitImage->PointerTarget = false;
    // The glass comes last, to lie over the picture. Its material is kept because NpcPicture
    // changes the inner shade to suit what is shown.
    _glass = ZelkW5ModernFrame::Make(At("PortreCam", WindowRect, Framed), Frame::PortraitGlass, Reach)->Material();
}

void ZelkW5DialogUi::BuildFilm()
{
    const bool isPhone = ZelkMobileHud::Wanted();    // a finger needs higher rows, and the name larger letters
    constexpr float forFingers = 64;
    // Two finger rows of 64 from 596 end at 724, inside the scene's height of 768. Further options
    // are reached by scrolling.
    const Area inquiry = isPhone ? Area{M::FInquiry.X, 596, M::FInquiry.Width, 2 * forFingers} : M::FInquiry;
    _film = {.Film = true, .Width = inquiry.Width, .RowH = isPhone ? forFingers : M::FRowH, .TextPad = 4};
    FilmRect = Stretch("W5Diyalog_Film", Root);
    ZelkW5OverlayLayer::Make(FilmRect, -1);

    const auto picture = Curtain693();
    CurtainPicture = picture != nullptr;
    // The picture keeps its own colours under the default tint, while the plain fallback is tinted
    // black. Both start at alpha 0, and SetCurtain raises them.
    _curtain = Img(Stretch("Perde", FilmRect), picture ? Sprite::Of(picture) : nullptr, (picture ? Color() : Black).WithAlpha(0));
    // Catches clicks on the whole screen from the first frame of the fade, so they don't reach
    // what lies behind.
    _curtain->PointerTarget = true;
    // A second layer with the same sprite makes the background darker. SetPhase enables it only
    // while the page is shown.
    _curtain2 = Img(Stretch("Perde2", FilmRect), _curtain->Sprite(), _curtain->Color());
    _curtain2->SetEnabled(false);

    // Fit scales this stage and widens it to the screen. The texts sit in a centred scene of fixed
    // size, while the title strip and corner plates follow the full width.
    FilmStage = R("Olcek", FilmRect, Middle, {}, FilmScene);
    _filmContent = Stretch("Icerik", FilmStage);
    _film.Name = Caption(TopStrip("Ad", _filmContent, 0, 0, M::FTitleY, M::FTitleH), "",
                         {.size = isPhone ? FilmLetters() : M::FTitleSize, .color = NameCol, .align = Align::Center});
    AddTexts(_film, R("Sahne", _filmContent, Middle, {}, FilmScene), M::FReply, inquiry, M::FRowH, FilmLetters());
    _film.Reply->SetOutline(FilmOutline, Black);
    _film.ReplyScroll->Content()->SetPivot({0.5f, isPhone ? 0 : 0.2f});    // a short reply stands low
    if (isPhone) {
        LeaveButton(_filmContent)->Clicked.Add([this] { _dialog->CloseByUser(); });
    } else {
        EscapePlate(_filmContent, "ND_Esc2", M::FEsc2, Color::Of(232, 122, 64));
        EscapePlate(_filmContent, "ND_Esc", M::FEsc, Color::Of(250, 222, 30));
    }
    // Since the content starts inactive, the first Fill of a film cannot measure it and leaves
    // MeasurePending set until SetPhase shows the page.
    _filmContent->SetActive(false);
    FilmRect->SetActive(false);
}

// Makes a row at a provisional place with an empty label; FillRows adds the text and the button,
// and LayoutRows sets the final place and height.
ZelkW5DialogUi::Row ZelkW5DialogUi::PlainRow(const View& view, int32_t index)
{
    Row row;
    row.rect = TL("Secenek" + std::to_string(index), view.ListScroll->Content(), 0, 0, view.Width, view.RowH);
    const auto hover = row.rect->Add<Hover>();
    hover->normal = view.Film ? FilmRowCol : RowCol;
    // A film row keeps its colour under the pointer; what marks it is the line switched on by
    // Hover::Light.
    hover->hover = view.Film ? FilmRowCol : RowHover;
    if (view.Film) {
        // The outer node is what Hover switches and LayoutRows resizes, while the inner one
        // carries the gradient image.
        hover->line = Stretch("Cizgi", row.rect);
        row.line = Img(Stretch("Cizgi", hover->line), ZelkW5Ui::Fade(), Th().gold.WithAlpha(0.35f));
        hover->line->SetActive(false);
    }
    row.label = hover->label =
        Caption(Stretch("Yazi", row.rect, 2, 0, 2, 0), "",
                {.size = view.Film ? FilmLetters() : M::TextSize, .color = hover->normal, .align = Align::Left});
    if (view.Film)
        row.label->SetOutline(FilmOutline, Black);
    return row;
}

ZelkW5DialogUi::Row ZelkW5DialogUi::ModernRow(int32_t index)
{
    constexpr float LineHeight = 23.76f;
    Row row;
    row.rect = TL("Secenek" + std::to_string(index), _window.ListScroll->Content(), 0, 0, MM::CW, _window.RowH);
    const auto hover = row.rect->Add<ModernHover>();
    hover->normal = Th().nameCol;
    hover->hover = ModernHoverColor();
    hover->glow = ZelkW5ModernFrame::Make(Stretch("Parilti", row.rect, -4, 1, 2, 1), Frame::RowHover, 4);
    // Starts dark; ModernHover::Update brings the glow up and down over several frames.
    hover->glow->SetRenderAlpha(0);
    hover->mark = Img(TL("Elmas", row.rect, 13, _window.RowH / 2 - 1.5f, 7, 7), Th().gold.WithAlpha(0.85f));
    hover->mark->Box().Turn(45);
    row.label = hover->label = Caption(Stretch("Yazi", row.rect, MM::RowInL, 0, MM::RowInR, 0), "",
                                       {.size = MM::OptSize, .color = hover->normal, .align = Align::TopLeft});
    // Centres the first line in a row of normal height: a phone row of 56 gets (56 - 23.76) / 2 =
    // 16.12 on top. With text aligned to the top, further lines grow downwards and the first stays
    // level with the mark.
    row.label->SetMargins({.Top = (_window.RowH - LineHeight) / 2});
    return row;
}

}
