// The login screens as they are on phones: pieces stand at the edges, where thumbs are, in the skin's art.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Start/ZelkAndroidClientData.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/Kit/ZelkTouchModule.h"
#include "UI/Login/ZelkW5Character.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Engine::Ui::ImageKind;
using ZelkW5Skin::GoldHi;
using ZelkW5Skin::S;

// ---- where things stand

void ZelkW5LoginUi::MobileLayout()
{
    const auto place = [](const Ref<Box>& what, Vec2 anchor, Vec2 pivot, Vec2 position) {
        ZelkW5Ui::Place(what, anchor, pivot, position);
    };
    // The result is used without a check, so the names given to these children where the screens
    // are built must stay the same as the names here.
    const auto child = [](const Ref<Box>& screen, const char* name) { return Box::Of(*screen->MyNode().FindChild(name)); };
    // These three can share one place because only one of them is shown at a time. It is the
    // middle of the right edge, 90 units inward.
    for (const Ref<Box>& panel : {_loginPanel, _launchMsg, _launcherBox})
        place(panel, {1, 0.5f}, {1, 0.5f}, {-90, -10});
    place(child(_login, "Logo"), {0, 0.5f}, {0, 0.5f}, {90, 10});
    place(child(_login, "Bolge"), {1, 0.5f}, {1, 0}, {-120, 206});
    place(_list, {1, 1}, {1, 1}, {-80, -12});
    // The heading of this screen is switched off, and the column at the left moves up to 36 units
    // below the top edge.
    child(_create, "Baslik")->SetActive(false);
    place(child(_create, "Sol"), {0, 1}, {0, 1}, {120, -36});
    place(child(_create, "Geri"), {1, 0}, {1, 0}, {-80, 20});
    place(_cardPanel, {1, 1}, {1, 1}, {-80, -36});
    Base::Log::Info("[W5] mobil giriş yerleşimi (çarpan {0:F2}, kök {1:F0}×{2:F0})", Game::ZelkMobileMode::LoginMul(),
                    _root->Width(), _root->Height());
    ZelkTouchModule::Ensure();
    // The skin may load after the login screen is built. In that case MobileKit runs when the skin
    // reports that it is there.
    if (ZelkW5Skin::On())
        MobileKit();
    else
        ZelkW5Skin::Loaded.Subscribe<&ZelkW5LoginUi::MobileKit>(this);
}

// ---- the skin's art

namespace {

void Paint(const Ref<Image>& image, std::string_view sprite)
{
    // Sets everything that decides how the sprite looks, since the image may still carry the kind,
    // scale and colour it was built with.
    image->SetSprite(S(sprite));
    image->SetKind(ImageKind::Sliced);
    image->SetPixelsPerUnit(1);
    image->SetColor({});
}

/// A window is what has a header.
bool DressHeader(const Ref<Box>& header)
{
    // The window is taken to be the header's parent. Nothing is painted unless both have an image,
    // so a window is never left half dressed.
    const Ref<Box> window = header->Parent();
    const Ref<Image> ground = window ? window->Find<Image>() : nullptr, strip = header->Find<Image>();
    if (!ground || !strip)
        return false;
    Paint(ground, "pencere");
    Paint(strip, "baslik");
    if (const Ref<Image> plate = LoginKit::PlateOf(window))    // what is seen of the ground
        Paint(plate, "pencere");
    const Ref<Node> title = header->MyNode().FindChild("Yazi");
    if (const Ref<Label> label = title ? title->Find<Label>() : nullptr) {
        // The gradient is cleared first, because it would otherwise lie over the gold of the title
        // style.
        label->SetGradient({});
        ZelkW5Skin::TitleStyle(label, 24, GoldHi, 3);
        // Long titles may shrink from 24 down to 16.
        label->SetAutoSize(16, 24);
    }
    ZelkW5Skin::AddCorners(window, 64, int(window->MyNode().ChildCount()), 9);
    return true;
}

/// The golden ones keep their letters, but none of their pictures.
Ref<Image> NewGround(const Ref<Button>& button)
{
    // The old images are switched off before the new ground is added, or it would be switched off
    // with them.
    for (const Ref<Image>& image : button->MyNode().All<Image>(true))
        image->SetEnabled(false);
    const Ref<Box> ground = ZelkW5Ui::Stretch("W5KitZemin", Box::Of(button->MyNode()));
    // Put first among the children, so that it lies behind the letters.
    ground->MyNode().SetFirstSibling();
    const Ref<Image> image = ground->Add<Image>();
    // The button has to point to the new image, or its states would go on changing one that is
    // switched off.
    button->SetTarget(image);
    return image;
}

void DressPlain(const Ref<Button>& button)
{
    const Ref<Box> own = Box::Of(button->MyNode());
    // The dark layer's name doubles as the mark that this button has been done, so a second call
    // adds none.
    if (own->MyNode().FindChild("W5KitKoyu"))
        return;
    const Ref<Box> dark = ZelkW5Ui::Stretch("W5KitKoyu", own, 2, 2, 2, 2);
    dark->MyNode().SetFirstSibling();
    ZelkW5Ui::Img(dark, Color{0.02f, 0.015f, 0.01f, 0.72f});
}

bool DressButton(const Ref<Button>& button, bool deletes)
{
    constexpr std::string_view goldenName = "Dugme_";
    Node& node = button->MyNode();
    const Ref<Node> ground = node.FindChild("Zemin"), glow = node.FindChild("Isik");
    // A button is golden if its own name or its parent's begins with "Dugme_". The delete button
    // is left out first, whatever its name.
    const bool golden =
        !deletes && (node.Name.starts_with(goldenName) || (node.Parent() && node.Parent()->Name.starts_with(goldenName)));
    // What remains counts as plain only if it has both a ground and a glow as children.
    const bool plain = !deletes && !golden && ground && glow;
    Ref<Image> target = Ref<Image>(dynamic_cast<Image*>(button->Target().Get()));
    // Buttons of no known kind, or whose target is not an image, are left before anything has been
    // changed, and they are not counted.
    if (!target || (!deletes && !golden && !plain))
        return false;
    for (const Ref<Node>& old : {ground, glow})
        if (old)
            old->SetActive(false);
    if (golden)
        target = NewGround(button);
    // The kind is the first part of the sprite's name and the state the last: a delete button at
    // rest gets "dugme_tehlikeli_n", a pressed one "dugme_tehlikeli_p".
    const std::string kind = deletes ? "dugme_tehlikeli" : golden ? "dugme_birincil" : "dugme_ikincil";
    button->SetTransition(Selectable::Transition::None);
    Paint(target, kind + "_n");
    // Material, tint and alpha go back to neutral values, so that nothing from the earlier look
    // colours the new art.
    target->SetMaterial(nullptr);
    target->SetTint({});
    target->SetRenderAlpha(1);
    button->SetPictures(
        {.Highlighted = S(kind + "_h"), .Pressed = S(kind + "_p"), .Selected = S(kind + "_n"), .Disabled = S(kind + "_d")});
    if (plain)
        DressPlain(button);
    if (!golden)
        for (const Ref<Label>& label : node.All<Label>(true)) {
            label->SetGradient({});
            // The size is read from the label's present style, so only colour and outline change.
            ZelkW5Skin::TitleStyle(label, label->Style().Size, deletes ? Color{} : GoldHi, 2);
        }
    return true;
}

void DressField(const Ref<InputField>& field)
{
    const Ref<Graphic> target = field->Target();
    // The cast gives null when the target is some other kind of graphic, and the field then keeps
    // its look.
    if (const auto image = Ref<Image>(dynamic_cast<Image*>(target.Get())))
        Paint(image, "yuva");
    // An image on the field itself becomes the golden edge around the slot. If it is also the
    // target, it is skipped, since the gold would cover the art just painted.
    if (const Ref<Image> own = field->MyNode().Find<Image>(); own && own.Get() != target.Get())
        own->SetColor(ZelkW5Skin::GoldLo.WithAlpha(0.9f));
    // Without a body font in the skin, text and hint keep the fonts they have.
    if (const auto font = ZelkW5Skin::BodyFont()) {
        field->TextLabel()->SetFont(font);
        if (const auto hint = Ref<Label>(dynamic_cast<Label*>(field->Placeholder().Get())))
            hint->SetFont(font);
    }
}

}

/// Once, as soon as the art is there.
void ZelkW5LoginUi::MobileKit()
{
    if (_mKit || !Game::ZelkMobileMode::On() || !ZelkW5Skin::On())
        return;
    // Set only after all conditions hold, so a call that comes before the skin is ready doesn't
    // use up the one run.
    _mKit = true;
    const Node& root = _root->MyNode();
    // Dresses and counts at once: the name is checked first, and DressHeader runs only for boxes
    // that have it.
    const auto isHeader = [](const Ref<Box>& box) { return box->MyNode().Name == "Baslik" && DressHeader(box); };
    // The delete button is known by being the same object as _delBtn, not by its name.
    const auto isDressed = [this](const Ref<Button>& button) { return DressButton(button, button == _delBtn); };
    const auto windows = std::ranges::count_if(root.All<Box>(true), isHeader);
    const auto buttons = std::ranges::count_if(root.All<Button>(true), isDressed);
    const std::vector<Ref<InputField>> fields = root.All<InputField>(true);
    std::ranges::for_each(fields, &DressField);
    Base::Log::Info("[W5] mobil giriş A+D kiti: pencere {0}, düğme {1}, kutu {2}", int64_t(windows), int64_t(buttons),
                    fields.size());
}

// ---- a picture until the video is ready

std::shared_ptr<Engine::Texture> ZelkW5LoginUi::IdlePicture(int32_t profession)
{
    // A null found here is an answer too: this profession's picture was missing or could not be
    // read, and the disk is not asked again.
    const auto found = _idleTex.find(profession);
    if (found != _idleTex.end())
        return found->second;
    // Makes the entry at once, holding null, and the reference lets a successful load fill it in.
    std::shared_ptr<Engine::Texture>& picture = _idleTex[profession];
    const auto media = Game::ZelkAndroidClientData::MediaRoot();
    // Profession 3 leads to karakter/meslek_3_bekleme.png below the media root. Without a root the
    // path is built as well, but the next check keeps it from being used.
    const auto file = Base::Files::Path(media.value_or("")) / "karakter" / Base::Format("meslek_{0}_bekleme.png", profession);
    if (media && Base::Files::Exists(file))
        try {
            picture = Engine::Texture::Open(file.string());
        } catch (const std::exception& error) {
            // A picture that can't be read costs only a warning, and the entry stays null.
            Base::Log::Warning("[W5] mobil bekleme resmi: {0}", error.what());
        }
    return picture;
}

bool ZelkW5LoginUi::MobileIdle(int32_t profession)
{
    // Only the screens for choosing and creating a character have someone on the stage, so
    // elsewhere no picture is loaded.
    if (profession == ZelkW5Character::Nobody || (_current != Screen::Select && _current != Screen::Create))
        return false;
    const std::shared_ptr<Engine::Texture> picture = IdlePicture(profession);
    if (!picture)
        return false;
    // Made when first needed and used again for each later profession.
    if (!_idlePng) {
        const Ref<Box> video = &_video->Box(), box = Box::Create("M2BeklemeResmi", video->Parent(), video->Place());
        // Takes the video's index, which moves the video one further, so the still picture lies
        // just beneath it.
        box->MyNode().SetSiblingIndex(video->MyNode().SiblingIndex());
        _idlePng = box->Add<RawImage>();
        _idlePng->PointerTarget = false;
        _idlePng->SetEnabled(false);
    }
    _idlePng->SetTexture(picture);
    // True means that the picture is set, not that it can be seen. A newly made one is still
    // switched off, and enabling it is left to the caller.
    return true;
}

// Before the first picture is needed the image doesn't exist, which counts as not shown.
bool ZelkW5LoginUi::MobileIdleShown() const { return _idlePng && _idlePng->Enabled(); }

}
