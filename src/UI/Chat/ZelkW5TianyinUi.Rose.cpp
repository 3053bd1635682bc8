/*
 * Shows a gift of roses as a ribbon with a bouquet, two lines of text and effects. Showing fills
 * in everything and sets the time of the end; each frame then derives the phase from the time
 * left, fades the window and hides it when the time is up. A new notice takes the place of one
 * still on show and starts over. The bouquet is cut out of a picture that has a banner attached,
 * by a fill that follows the colours of leaves and petals, and the result is kept for later calls.
 */
#include "UI/Chat/ZelkW5TianyinUi.h"

#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Chat/ChatKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Engine::Picture;
using ZelkW5Pieces::Caption;
using Rose = ZelkW5TianyinUi::Rose;

namespace {

Ref<Label> Shrinking(const Ref<Label>& label)
{
    constexpr float Smallest = 9;
    // The label's present size becomes the upper limit, so it must have its style before it comes
    // here.
    label->SetAutoSize(Smallest, label->Style().Size);
    label->SetOverflow(Engine::Ui::Overflow::Cut);
    return label;
}

/// Right of `bandStart` only leaves and petals stay that hang together with what lies left of it. They fade at the right edge.
Picture WithoutBanner(const Picture& art, int bandStart)
{
    constexpr int FadeColumns = 6;
    Picture bouquet(art.Width, art.Height);
    std::vector<std::pair<int, int>> reached;
    for (int y = 0; y < art.Height; y++) {
        for (int x = 0; x < std::min(bandStart, art.Width); x++)
            bouquet.At(x, y) = art.At(x, y);
        // The fill starts in the rows where the part left of the band ends in a pixel that is not
        // clear. The range check keeps bandStart - 1 inside the picture.
        if (bandStart >= 1 && bandStart <= art.Width && art.At(bandStart - 1, y).A != 0)
            reached.emplace_back(bandStart, y);
    }
    while (!reached.empty()) {
        const auto [x, y] = reached.back();
        reached.pop_back();
        // Alpha in the copy doubles as the mark of a visited pixel. This works because kept pixels
        // have an alpha of at least 217, and even the strongest fade leaves 217 / 6 = 36. The
        // bounds are tested first, since neighbours are pushed unchecked.
        if (x < bandStart || x >= art.Width || y < 0 || y >= art.Height || bouquet.At(x, y).A != 0
            || !ZelkW5TianyinModel::KeepBouquetPixel(art.At(x, y).ToColor()))
            continue;
        Engine::Pixel& kept = bouquet.At(x, y) = art.At(x, y);
        // An alpha of 240 stays 240 in the sixth column from the right, becomes 200 in the fifth
        // and 40 in the last.
        kept.A = uint8_t(kept.A * std::min(art.Width - x, FadeColumns) / FadeColumns);
        // Pixels that touch only at a corner do not count as connected.
        reached.insert(reached.end(), {{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}});
    }
    return bouquet;
}

}

std::shared_ptr<Sprite> ZelkW5TianyinUi::RoseBouquetArt(int32_t type, Vec2& topLeft)
{
    constexpr struct {
        const char* Picture;
        int Width, BandStart;
        Vec2 TopLeft;
    } arts[] = {{"pic_enounce_rose_bk_1", 110, 78, {65, -6}},
                {"pic_enounce_rose_bk_2", 130, 103, {42, -3}},
                {"pic_enounce_rose_bk_3", 175, 148, {0, 0}}};
    // Other types get the art of the large bouquet. The index is the distance from RoseSmall, so
    // the rose types must be consecutive and in the order of the table.
    const auto& art =
        arts[(ZelkW5TianyinModel::IsRose(type) ? type : ZelkW5TianyinModel::RoseLarge) - ZelkW5TianyinModel::RoseSmall];
    topLeft = art.TopLeft;
    return BouquetSprite(art.Picture, art.Width, art.BandStart);
}

std::shared_ptr<Sprite> ZelkW5TianyinUi::BouquetSprite(const std::string& picture, int width, int bandStart)
{
    static std::map<std::string, std::shared_ptr<Sprite>> cut;
    // The entry is made at once but stays null if the picture is missing, so the next call tries
    // again.
    std::shared_ptr<Sprite>& bouquet = cut[Base::Format("{0}|{1}|{2}", picture, width, bandStart)];
    const auto art = bouquet ? nullptr : Engine::Assets::Load<Sprite>("ZelkUI/Tex/ui_726#" + picture);
    if (art)
        Base::Guard::Run("ZelkW5TianyinUi.BouquetSprite", [&] {    // the announcement shows without it too
            const Engine::Rect& at = art->Area;
            // The picture is a region of a larger texture. No more columns are taken than it has,
            // even if the width asks for more.
            const Picture part =
                art->Texture->Pixels().Part(int(at.X), int(at.Y), std::min(width, int(at.Width)), int(at.Height));
            const auto texture = std::make_shared<Engine::Texture>(WithoutBanner(part, bandStart));
            bouquet = Sprite::Of(texture, {0, 0, float(part.Width), float(part.Height)}, {0, 1});
            bouquet->Name = texture->Name = picture + "_buket";
        });
    return bouquet;
}

void Rose::Build(const Ref<Box>& parent)
{
    using namespace ZelkW5Ui;
    const auto atTop = [&](const char* name) {
        return R(name, Layer, {0.5f, 1}, {0, -ZelkW5TianyinModel::RoseY}, {ZelkW5TianyinModel::RoseW, ZelkW5TianyinModel::RoseH},
                 {0.5f, 1});
    };
    const Color textColor = ZelkW5Theme::H(ZelkW5TianyinModel::ColRoseText), clear{0, 0, 0, 0};
    Layer = Stretch("GulIlani", parent);
    Win = atTop("Pencere");
    // The group's alpha acts on Win alone. FxLayer is a sibling of Win, so the effects do not fade
    // with the window.
    Group = Win->Add<UI::Group>();
    Panel(TL("Serit", Win, 120, 10, 470, 92), /*shadow=*/true, /*opaque=*/true);
    Img(TL("SeritCizgi", Win, 160, 44, 400, 1), ZelkW5Ui::Fade(), Th().goldLo);
    Bouquet = TL("Buket", Win, 42, -3, 130, 161);
    BouquetImg = Img(Bouquet, nullptr);
    Name = Shrinking(
        Caption(Win, "Alici", {172, 14, 368, 24}, "",
                {.size = Th().sizeName, .color = ZelkW5Theme::H(ZelkW5TianyinModel::ColRoseName), .align = Align::Midline}));
    Name->SetBold(true);
    Praise = Shrinking(Caption(Win, "Ovgu", {172, 48, 64, 20}, "", {.size = Th().sizeBody, .color = textColor}));
    Line1 = Shrinking(Caption(Win, "Icerik", {238, 48, 334, 20}, "", {.size = Th().sizeBody, .color = textColor}));
    Line2 = Shrinking(Caption(Win, "Icerik1", {172, 69, 400, 20}, "", {.size = Th().sizeBody, .color = textColor}));
    // Two clear images catch the pointer over the bouquet and the ribbon. The close button lies
    // within the second one and is made after it, so that it stays on top and can be clicked.
    Img(TL("TikAlani1", Win, 28, 7, 87, 166), clear)->PointerTarget = true;
    Img(TL("TikAlani2", Win, 116, 19, 514, 80), clear)->PointerTarget = true;
    Close = ZelkW5Pieces::Close(TL("Kapat", Win, 562, 19, 22, 22), [this] { Hide(); });
    FxLayer = atTop("PencereEfekt");
    Hide();
}

void Rose::Show(int32_t type, std::string_view giver, std::string_view receiver, std::string_view text)
{
    // A text of more than 120 UTF-16 units is dropped whole instead of being cut, and a notice
    // already on show stays as it is.
    if (Base::Utf16Length(text) > ZelkW5TianyinModel::RoseMaxChars) {
        DroppedLong++;
        return;
    }
    // PlayEffects reads Type, so it has to be set before.
    Type = type;
    SetBouquet(type);
    // Line1 itself does the measuring and keeps the last text tried, which may be one too wide, so
    // its text must be set again afterwards.
    const auto [first, rest] = ZelkW5TianyinModel::Split(text, Line1->Box().Width(), [this](std::string_view part) {
        Line1->SetText(part);
        return Line1->PreferredWidth();
    });
    Line1->SetText(first);
    // Whatever does not fit into the first line goes here; it shrinks down to size 9 and is cut if
    // it is still too long.
    Line2->SetText(rest);
    Name->SetText(Markup::Plain(giver) + ZelkW5Wording::Text(Game::ZelkTexts::IdOf(ZelkW5TianyinModel::GiveKey))
                  + Markup::Plain(receiver));
    Praise->SetText(ZelkW5Wording::Text(ZelkW5TianyinModel::PraiseText));

    Layer->SetActive(true);
    Layer->MyNode().SetLastSibling();
    Win->SetActive(true);
    PlayEffects();
    // The fade starts from 0 even if the notice being replaced was fully visible.
    Alpha = 0;
    StepNow = RoseStep::FadeIn;
    HideAt = Now() + ZelkW5TianyinModel::RoseSeconds;
    Group->SetAlpha(0);
    Shows++;
}

void Rose::PlayEffects()
{
    using namespace ZelkW5UiFxHook;
    // The star depends on the type, so the old one stops even when the new type has none.
    Stop(Star);
    if (const int32_t star = ZelkW5TianyinModel::StarEffect(Type))
        Star = Play(star, Layer, Layer->Size() / 2, ZelkW5TianyinModel::RoseStarN, ZelkW5TianyinModel::RoseStarN,
                    ZelkW5TianyinModel::RoseStarScale, ZelkW5TianyinModel::RoseStarScale);
    // The pairs hold references, so Play's result lands in Fx1 and Fx2 themselves. An effect that
    // is still running is left alone when one notice replaces another.
    for (const auto& [effect, id] :
         {std::pair<Effect&, int32_t>{Fx1, ZelkW5TianyinModel::RoseFx1}, {Fx2, ZelkW5TianyinModel::RoseFx2}})
        if (!Playing(effect)) {
            Stop(effect);
            effect = Play(id, FxLayer, FxLayer->Size() / 2, ZelkW5TianyinModel::RoseFxN, ZelkW5TianyinModel::RoseFxN);
        }
}

void Rose::SetBouquet(int32_t type)
{
    Vec2 topLeft;
    const std::shared_ptr<Sprite> art = RoseBouquetArt(type, topLeft);
    BouquetImg->SetSprite(art);
    // Without a sprite the image is switched off and the box keeps its last place; the rest of the
    // notice still shows.
    BouquetImg->SetEnabled(bool(art));
    if (art)
        ZelkW5Ui::PlaceTL(Bouquet, topLeft.X, topLeft.Y, art->Size().X, art->Size().Y);
}

void Rose::Frame()
{
    if (!Shown())
        return;
    const RoseStep step = ZelkW5TianyinModel::Step(float(HideAt - Now()));
    if (step == RoseStep::Hidden)
        return Hide();
    // A new phase starts from its own alpha, 0 for FadeIn and 1 for the others. So the window is
    // fully visible in Normal even if slow frames have cut the fade short.
    if (std::exchange(StepNow, step) != step)
        Alpha = step == RoseStep::FadeIn ? 0 : 1;
    Fade(Engine::Time::UnscaledDelta());
}

void Rose::Fade(float dt)
{
    // Alpha changes by 1 per second: it is full after one second, though FadeIn lasts 11, and
    // falls to 0 over the last one. In Normal it stays as Frame has set it.
    if (StepNow == RoseStep::FadeIn || StepNow == RoseStep::FadeOut)
        Alpha = std::clamp(StepNow == RoseStep::FadeIn ? Alpha + dt : Alpha - dt, 0.0f, 1.0f);
    Group->SetAlpha(Alpha);
}

void Rose::Hide()
{
    for (Effect* effect : {&Star, &Fx1, &Fx2})
        ZelkW5UiFxHook::Stop(*effect);
    Type = -1;
    StepNow = RoseStep::Hidden;
    // Destroyed calls this too, so boxes that are null are skipped.
    for (const Ref<Box>& box : {Win, Layer})
        if (box)
            box->SetActive(false);
}

bool Rose::Shown() const { return Win && Win->MyNode().ActiveSelf(); }

}
