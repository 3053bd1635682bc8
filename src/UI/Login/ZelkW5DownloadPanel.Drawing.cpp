// How the download panel looks, with the skin's art or without.

#include "UI/Login/ZelkW5DownloadPanel.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Login/LoginKit.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <numbers>

namespace Zelk::UI {

using Engine::Time::Unscaled;
using Engine::Time::UnscaledDelta;
using Engine::Ui::ImageKind;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

// The label's colour while the fill is off; BeginFill puts it back when the fill goes.
constexpr Color DarkLabel = ZelkW5Theme::H("#2B1606");

// Gives a box its picture, or a plain area in the fallback colour where the skin has none. Dress
// calls it again for the same boxes once the skin is there, so it sets sprite, kind, colour and
// scale anew each time.
Ref<Image> PanelImg(const Ref<Box>& rect, std::string_view name, const Color& fallback, float ppu = 1)
{
    const Ref<Image> image = rect->Get<Image>();
    const std::shared_ptr<Sprite> sprite = ZelkW5Skin::S(name);
    image->PointerTarget = false;
    image->SetSprite(sprite);
    image->SetKind(sprite && sprite->Sliced() ? ImageKind::Sliced : ImageKind::Simple);
    image->SetColor(sprite ? Color{} : fallback);
    image->SetPixelsPerUnit(ppu);
    return image;
}

/// Light that runs over the bar.
const std::shared_ptr<Sprite>& Sweep()
{
    // Made on the first call and shared from then on.
    static const std::shared_ptr<Sprite> sweep = [] {
        constexpr int width = 64, height = 4;
        Engine::Picture picture(width, height);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                // Brightest in the middle and fading to both ends, squared so that the edge is
                // soft: column 31 gets an alpha of 247, column 15 gets 59 and column 0 gets 0.
                const float away = 1 - std::min(1.f, std::abs(float(x) - 31.5f) / 32);
                picture.At(x, y) = {255, 255, 255, uint8_t(255 * away * away)};
            }
        const auto texture = std::make_shared<Engine::Texture>(std::move(picture));
        texture->Name = "U5IndirmeParilti";
        return Sprite::Of(texture);
    }();
    return sweep;
}

// The share becomes the right anchor, so the fill keeps its part of the parent's width whatever
// that is: 0.25 covers the left quarter.
void SetFilled(const Ref<Box>& fill, float share) { fill->SetAnchors({0, 0}, {share, 1}); }
// Goes a part of the remaining way each frame, a tenth at 60 frames a second. The clamp makes a
// frame longer than a sixth of a second land on the target and not beyond it.
float Towards(float from, float to) { return from + (to - from) * std::clamp(UnscaledDelta() * 6, 0.f, 1.f); }

}

// ---- building

void ZelkW5DownloadPanel::BuildDl()
{
    const Ref<Box> root = Box::Of(MyNode());
    _dl = R("U5IndirmePaneli", root, {0.5f, 0}, {0, DlY}, {DlW, DlH}, {0.5f, 0});
    _dlBg = PanelImg(_dl, "ipucu", {0.02f, 0.015f, 0.01f, 0.82f});
    const auto text = [this](const char* name, float x, float y, float w, float h, float size, const Color& c, Align a,
                             bool bold) { return ZelkW5Skin::Txt(TL(name, _dl, x, y, w, h), "", size, c, a, bold); };
    _dlTitle = text("Baslik", 22, 12, 472, 28, 18, ZelkW5Skin::GoldHi, Align::MidlineLeft, true);
    _dlPct = text("Yuzde", 494, 10, 90, 30, 22, ZelkW5Skin::GoldHi, Align::MidlineRight, true);
    BuildBar();
    _dlInfo = text("Bilgi", 22, 70, 432, 26, 15, ZelkW5Skin::Text, Align::MidlineLeft, false);
    _dlNet = text("Ag", 460, 70, 124, 26, 15, ZelkW5Skin::Good, Align::MidlineRight, true);
    // Long translations first shrink down to size 12 and are then cut with an ellipsis, as they
    // must stay on one line beside the buttons.
    for (const auto& [label, size] : {std::pair{_dlTitle, 18.f}, {_dlInfo, 15.f}, {_dlNet, 15.f}}) {
        label->SetAutoSize(12, size);
        label->SetWrap(false);
        label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }
    // Both hang on the right edge. With a width of 128 the first covers 592 to 720 of the panel's
    // 880 and the second 734 to 862; the texts and the bar end at 584.
    _dl1 = DlButton("Dugme1", -160, &ZelkW5DownloadPanel::Dl1);
    _dl2 = DlButton("Dugme2", -18, &ZelkW5DownloadPanel::Dl2);
    // Remembers whether the art was there while building; if not, Dress does it later.
    _dlKit = ZelkW5Skin::On();
    BuildGlow();
    // Hidden at first, so that IndirmePaneli finds it not shown yet and brings it to the front
    // before it appears.
    _dl->SetActive(false);
}

void ZelkW5DownloadPanel::BuildBar()
{
    _dlBarArea = TL("Cubuk", _dl, 22, 46, 562, 16);
    _dlTrack = PanelImg(_dlBarArea, "cubuk_yol", {0, 0, 0, 0.7f}, 2);
    // Holds the fill and cuts off the shine, which is higher than the bar and begins its run left
    // of it.
    const Ref<Box> cut = Stretch("Kirp", _dlBarArea, 2, 2, 2, 2);
    cut->Add<Engine::Ui::RectMask>();
    _dlFill = Stretch("Dolgu", cut);
    SetFilled(_dlFill, 0);
    _dlFillImg = PanelImg(_dlFill, "cubuk_dolgu", ZelkW5Skin::Gold, 2);
    _dlShine = R("Parilti", _dlFill, {0, 0.5f}, {}, {140, 22}, {0, 0.5f});
    ZelkW5Ui::Img(_dlShine, Sweep(), {1, 0.95f, 0.8f, 0.55f});
}

void ZelkW5DownloadPanel::BuildGlow()
{
    if (!_begin)
        return;
    const Ref<Box> button = LoginKit::Frame(_begin);
    const Engine::Ui::Placement& place = button->Place();
    const Ref<Box> glow =
        R("U5GirParilti", button->Parent(), place.AnchorMin, place.Position - Vec2{0, 18}, {520, 140}, place.Pivot);
    const std::shared_ptr<Sprite> light = ZelkW5Skin::S("isik");
    _beginGlow = ZelkW5Ui::Img(glow, light ? light : ZelkW5Ui::Circle(), {1, 0.82f, 0.4f, 0});
    // Takes the button's place among its siblings, so that the light lies behind the button and
    // not over it.
    glow->MyNode().SetSiblingIndex(button->MyNode().SiblingIndex());
    glow->SetActive(false);
}

ZelkW5DownloadPanel::Key ZelkW5DownloadPanel::DlButton(std::string_view name, float x, void (ZelkW5DownloadPanel::*action)())
{
    const Ref<Box> r = R(name, _dl, {1, 0.5f}, {x, 0}, {DlBtnW, DlBtnH}, {1, 0.5f});
    const Ref<Image> image = r->Add<Image>();
    const Ref<Button> button = r->Add<Button>();
    button->SetTarget(image);
    // The click runs the given method on this panel, so the panel has to outlive its buttons'
    // clicks.
    button->Clicked.Add([this, action] { (this->*action)(); });
    const Ref<Label> text = ZelkW5Skin::Txt(Stretch("Yazi", r), "", 16, ZelkW5Skin::GoldHi, Align::Midline, true);
    text->SetAutoSize(12, 16);
    return {button, text};
}

void ZelkW5DownloadPanel::SetDlButton(const Key& key, const std::string& text, bool primary)
{
    key.Button->MyNode().SetActive(!text.empty());
    // The look is only set along with a new text. That works because each text from TextsOf keeps
    // to one look: pause and cancel are plain, load, resume and retry are golden. A text used with
    // both looks would need its own check here.
    if (text.empty() || key.Text->Text() == text)
        return;
    key.Text->SetText(text);
    DlTier(key, primary);
}

void ZelkW5DownloadPanel::DlTier(const Key& key, bool primary)
{
    const Ref<Image> image = key.Button->MyNode().Find<Image>();
    const std::string kind = primary ? "dugme_birincil" : "dugme_ikincil";
    // The skin has one set of pictures for each tier, told apart by the last letter. Without the
    // normal one, the plain image is only tinted.
    if (const std::shared_ptr<Sprite> normal = ZelkW5Skin::S(kind + "_n")) {
        image->SetSprite(normal);
        image->SetKind(ImageKind::Sliced);
        image->SetColor({});
        key.Button->SetPictures({.Highlighted = ZelkW5Skin::S(kind + "_h"),
                                 .Pressed = ZelkW5Skin::S(kind + "_p"),
                                 .Selected = nullptr,
                                 .Disabled = ZelkW5Skin::S(kind + "_d")});
    } else {
        image->SetColor(primary ? Color{0.8f, 0.62f, 0.25f, 1} : Color{0.1f, 0.08f, 0.05f, 0.9f});
    }
    // This colour is also the record of the tier: Dress reads it back to learn which look a button
    // has.
    key.Text->SetColor(primary ? ZelkW5Skin::DarkText : ZelkW5Skin::GoldHi);
}

/// The skin may come later than the panel.
void ZelkW5DownloadPanel::Dress()
{
    // Dresses the panel once; IndirmePaneli asks every frame, and after the first success this
    // returns at once.
    if (_dlKit || !ZelkW5Skin::On())
        return;
    _dlKit = true;
    // The present colours go in as fallbacks, so a picture that the skin lacks leaves its area as
    // it was.
    PanelImg(_dl, "ipucu", _dlBg->Color());
    PanelImg(_dlBarArea, "cubuk_yol", _dlTrack->Color(), 2);
    PanelImg(_dlFill, "cubuk_dolgu", ZelkW5Skin::Gold, 2);
    for (const Ref<Label>& label : {_dlTitle, _dlPct, _dlNet, _dl1.Text, _dl2.Text})
        ZelkW5Skin::Style(label, label->Style().Size, label->Color(), true);
    ZelkW5Skin::Style(_dlInfo, _dlInfo->Style().Size, _dlInfo->Color());
    // Must compare with the same colour that DlTier sets for the golden look.
    for (const Key& key : {_dl1, _dl2})
        DlTier(key, key.Text->Color() == ZelkW5Skin::DarkText);
    if (const std::shared_ptr<Sprite> light = ZelkW5Skin::S("isik"); light && _beginGlow)
        _beginGlow->SetSprite(light);
}

// ---- moving

void ZelkW5DownloadPanel::LiftPlate(bool up)
{
    // A little more than the panel's upper edge, which is at DlY + DlH = 190.
    constexpr float lifted = 200;
    // Moves the plate only while it is up or has to come down, and otherwise leaves its position
    // alone. A home of 150 is raised to 200, one of 240 stays. On the way down it returns to the
    // height that Serve noted.
    if (up || _plateLifted)
        _plate->SetPosition({_plate->Position().X, up ? std::max(_plateHome, lifted) : _plateHome});
    _plateLifted = up;
}

void ZelkW5DownloadPanel::MoveBar(DlDurum a, float fraction)
{
    constexpr float speed = 320, shineWidth = 140;
    // Below zero means that the panel has just appeared: the bar then starts at the real share and
    // doesn't crawl up from nothing.
    _dlShown = _dlShown < 0 ? fraction : Towards(_dlShown, fraction);
    SetFilled(_dlFill, _dlShown);
    _dlShine->SetActive(a == DlDurum::Iniyor || a == DlDurum::Medya);
    // The run starts one shine's width before the bar and ends one behind the filled part. With a
    // width of 562, half filled, the way is 281 + 280 = 561, so the light goes from -140 to 421 in
    // about 1.75 seconds.
    const float way = std::max(_dlBarArea->Width() * _dlShown, 1.f) + 2 * shineWidth;
    _dlShine->SetPosition({float(std::fmod(Unscaled() * speed, way) - shineWidth), 0});

    const bool rests =
        a == DlDurum::Duraklatiliyor || a == DlDurum::Duraklatildi || a == DlDurum::Durdu || a == DlDurum::MedyaDuraklatildi;
    const bool failed = a == DlDurum::YerYok || a == DlDurum::Hata;
    _dlFillImg->SetColor(rests ? Color{0.65f, 0.6f, 0.5f, 1} : failed ? Color{0.9f, 0.45f, 0.35f, 1} : Color{});
}

// ---- the button that enters the game

void ZelkW5DownloadPanel::BuildFill(const Ref<Label>& label)
{
    // Called by BeginFill when the fill is first needed. Puts a dark plate with a frame and a bar
    // into the button, under its label.
    const Ref<Box> button = Box::Of(_begin->MyNode());
    _beginFillRoot = Stretch("U5GirDolgu", button, 3, 3, 3, 3);
    ZelkW5Ui::Img(_beginFillRoot, Color{0.09f, 0.06f, 0.03f, 0.96f});
    const Ref<Box> frame = Stretch("Cerceve", _beginFillRoot, -2, -2, -2, -2);
    struct Edge {
        const char* Name;
        Vec2 From, To, Least, Most;
    };
    // Each edge is anchored along one side and gets its thickness of 2 from the offsets, so the
    // frame follows the button when LoginKit fits it to a new text.
    for (const Edge& edge : {Edge{"KenarU", {0, 1}, {1, 1}, {0, -2}, {}},
                             {"KenarA", {0, 0}, {1, 0}, {}, {0, 2}},
                             {"KenarS", {0, 0}, {0, 1}, {}, {2, 0}},
                             {"KenarR", {1, 0}, {1, 1}, {-2, 0}, {}}}) {
        const Ref<Box> box = Stretch(edge.Name, frame);
        box->SetAnchors(edge.From, edge.To);
        box->SetOffsets(edge.Least, edge.Most);
        ZelkW5Ui::Img(box, Color{0.62f, 0.47f, 0.22f, 1});
    }
    const Ref<Box> cut = Stretch("Kirp", _beginFillRoot, 4, 4, 4, 4);
    cut->Add<Engine::Ui::RectMask>();
    _beginFill = Stretch("Dolgu", cut);
    SetFilled(_beginFill, 0);
    _beginFillImg = PanelImg(_beginFill, "cubuk_dolgu", {}, 2);
    Node& text = label->MyNode();
    // The label's index only means something among the button's own children. If the label sits
    // deeper, the fill goes to the very bottom instead; either way the text stays above it.
    _beginFillRoot->MyNode().SetSiblingIndex(text.Parent() == &button->MyNode() ? text.SiblingIndex() : 0);
}

void ZelkW5DownloadPanel::BeginFill(bool on, float fraction, DlDurum a)
{
    // BeginState has made sure that the button and its label exist before it calls this.
    const Ref<Label> label = _begin->MyNode().FindBelow<Label>(true);
    if (on && !_beginFillRoot)
        BuildFill(label);
    if (!_beginFillRoot)
        return;
    const bool wasOn = _beginFillRoot->MyNode().ActiveSelf();
    _beginFillRoot->SetActive(on);
    if (!on) {
        // Only at the moment of switching off, so that an idle button's label isn't coloured anew
        // each frame.
        if (wasOn)
            label->SetColor(DarkLabel);
        return;
    }
    // The share shown so far is read back from the anchor, so there is no field for it. It is kept
    // while the fill is hidden, and the next fill moves on from there.
    SetFilled(_beginFill, Towards(_beginFill->Place().AnchorMax.X, std::clamp(fraction, 0.f, 1.f)));
    const bool rests = a == DlDurum::Duraklatiliyor || a == DlDurum::Duraklatildi;
    _beginFillImg->SetColor(rests ? Color{0.7f, 0.65f, 0.55f, 0.35f} : Color{1, 0.85f, 0.45f, 0.42f});
    label->SetColor(ZelkW5Skin::GoldHi);
}

void ZelkW5DownloadPanel::Glow()
{
    // Must equal glowSeconds in BeginState, which sets the end time; otherwise t wouldn't run from
    // 0 to 1.
    constexpr float seconds = 1.8f;
    if (!_beginGlow)
        return;
    const float left = float(_glowUntil - Unscaled()), t = 1 - left / seconds;
    _beginGlow->MyNode().SetActive(left > 0);
    if (left <= 0)
        return;
    // Swells and fades in one half wave: with 0.9 seconds left t is 0.5, the alpha is at its peak
    // of 0.85 and the scale is 1.025.
    _beginGlow->SetColor({1, 0.82f, 0.4f, std::sin(t * std::numbers::pi_v<float>) * 0.85f});
    _beginGlow->MyNode().SetScale(0.9f + 0.25f * t);
}

}
