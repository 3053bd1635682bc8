/*
 * Renders a clothed, breathing character into a texture that a window's picture shows. Build picks
 * the class, its framing and its clothes; Realize then makes the model, its animation and the
 * texture, at once or when the component is enabled or the model has loaded. From then on each
 * LateUpdate keeps the breath going, centres the model while it settles, aims the camera and
 * draws. Disabling releases the model and the texture but keeps the profession, framing and
 * clothes, so that enabling can make it all again. The camera and lights stay until the component
 * is destroyed.
 */
#include "UI/Chat/ZelkW5ChatPortrait.h"

#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/RawImage.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Units/Posing.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Engine::NameHash;
using Outfit = ZelkW5ChatPortrait::Outfit;

namespace {

// Slots of the model, and the places in which clothes for show are worn.
constexpr size_t Head = 0, Body = 2, Legs = 8, SoulAnimal = 19;
// These are positions to ask the worn items for, not indices of an Outfit, which has other uses
// for 16 and 17.
constexpr int32_t FashionHead = 16, FashionBody = 17;
constexpr int32_t SettleFrames = 8;

}

Outfit ZelkW5ChatPortrait::Empty()
{
    Outfit outfit;
    outfit.fill(Nothing);
    return outfit;
}

// Fills just head, body and legs; the other slots stay Nothing. With fashion, the head comes from
// position 16, and body and legs both from 17, since one garment covers the two.
Outfit ZelkW5ChatPortrait::OwnArray(const std::function<uint32_t(int32_t)>& worn, bool fashion)
{
    Outfit outfit = Empty();
    for (const size_t slot : {Head, Body, Legs})
        outfit[slot] = worn(!fashion ? int32_t(slot) : slot == Head ? FashionHead : FashionBody);
    return outfit;
}

Outfit ZelkW5ChatPortrait::OtherArray(const Protocol::Game::OtherPlayerEquip& view)
{
    Outfit outfit = Empty();
    // The fields don't follow the slots all the way: field 6 belongs to slot 8, and fields 7 and 8
    // to slots 6 and 7.
    for (size_t field = 0; field < PrivateSlotOfField.size(); field++)
        outfit[size_t(PrivateSlotOfField[field])] = view.Slots[field].Id;
    outfit[SoulAnimal] = view.SoulAnimalId;
    // Has to come after the copy, as it overwrites the ordinary head, body and legs.
    if (view.FashionMode) {
        outfit[Head] = view.FashionHead;
        outfit[Body] = outfit[Legs] = view.FashionBody;
    }
    return outfit;
}

ZelkW5ChatPortrait::Frame ZelkW5ChatPortrait::FrameOf(int32_t profession, int32_t width, int32_t height)
{
    switch (profession) {
    case 0: return {3.2f, 0, 0.83f, width, height};
    case 2: return {3.0f, 0, 0.83f, width, height};
    case 5: return {3.3f, 0, 0.8f, width, height};
    case 9: return {3.5f, 0, 0.8f, width, height};
    case 12: return {3.5f, 0, 0.83f, width, height};
    // This framing ignores the size passed in, and Aim replaces its offsets before drawing.
    default: return {.PortW = 1.5f, .OffX = 0.34f, .OffY = 1.1f, .W = 225, .H = 168, .FixedSize = true};
    }
}

Engine::Rect ZelkW5ChatPortrait::ViewRect(const ZelkW5ChatPortrait::Frame& frame)
{
    // Profession 5 in a picture of 118 by 168: the width is 3.3 * 118 / 534 = 0.73, the full
    // height 0.8 * 3.3 = 2.64, the lower edge 2.64 * 0.3 = 0.79 and the height 2.64 * 168 / 431 =
    // 1.03.
    const float width = frame.PortW * float(frame.W) / TargetW, portH = 0.8f * frame.PortW;
    return {-width / 2 - frame.OffX, portH * (frame.OffY - 0.5f), width, portH * float(frame.H) / TargetH};
}

bool ZelkW5ChatPortrait::HasActorId(int32_t profession)
{
    return std::ranges::count(std::array{0, 1, 2, 4, 5, 8, 9, 10, 12}, profession) > 0;
}

Ref<ZelkW5ChatPortrait> ZelkW5ChatPortrait::Make(const Ref<Box>& picture, std::string_view name)
{
    const Ref<Box> box = ZelkW5Ui::TL(name, picture, 0, 0, picture->Width(), picture->Height());
    const Ref<ZelkW5ChatPortrait> portrait = box->Add<ZelkW5ChatPortrait>();
    portrait->_pic = picture;
    // Stages lie 40 apart, at 400, 440 and so on, to keep a neighbour's figure out of the narrow
    // view. A number is not given out again when its portrait goes.
    portrait->_stage = {400 + 40 * float(_slots++), -3000, 0};
    portrait->Image = box->MyNode().AddDisabled<Engine::Ui::RawImage>();
    portrait->Image->PointerTarget = false;
    return portrait;
}

bool ZelkW5ChatPortrait::Build(int32_t profession, const Outfit& outfit)
{
    // The old model goes first, because Realize does nothing while there is one. The result tells
    // only that the class has a model: it may still have to load, or wait for the window to be
    // shown.
    Release();
    const auto* const entry = Game::ZelkClassCatalog::Get(profession);
    Profession = entry && entry->HasModel() ? profession : -1;
    if (!HasActor())
        return false;
    _dress = outfit;
    Current = FrameOf(profession, Base::RoundToInt(PictureSize().X), Base::RoundToInt(PictureSize().Y));
    Realize();
    return true;
}

void ZelkW5ChatPortrait::Dress(const Outfit& outfit)
{
    // Stored even without a model, so that Realize can put on what was chosen while the window was
    // hidden.
    _dress = outfit;
    if (!Visual)
        return;
    for (int32_t slot = 0; const uint32_t id : _dress) {
        const auto* const item = Items::ZelkItemDb::Get(id);
        // An empty slot or an unknown item gives shape -1, which clears what was worn there. Slots
        // whose shape stays the same are left alone.
        const int32_t shape = item ? std::max(-1, item->ShapeId) : -1;
        if (shape != int32_t(Visual->ShapeAt(slot)))
            Visual->SetShape(slot, shape);
        slot++;
    }
    _settle = SettleFrames;
}

Vec2 ZelkW5ChatPortrait::PictureSize() const { return _pic ? _pic->Size() : Vec2{118, 168}; }

// ---- the stage

void ZelkW5ChatPortrait::Realize()
{
    const auto* const entry = Game::ZelkClassCatalog::Get(Profession);
    if (Model || !entry || !Enabled() || !MyNode().Active())
        return;
    if (!entry->ModelReady())
        return entry->LoadModel([self = Ref<ZelkW5ChatPortrait>(this), wanted = Profession](const auto& pattern) {
            // Another profession may have been built while this one loaded, and then the late
            // model is ignored. Realize checks again whether the portrait is still shown.
            if (pattern && self && self->Profession == wanted)
                self->Realize();
        });
    const auto pattern = entry->Template();
    if (!pattern)
        return;

    BuildRig();
    Model = pattern->Clone(MyNode().Scene());    // not the map's, which may go first
    Model->Name = Base::Format("_OzelPortre_{0}", Profession);
    Grafik::ZelkBirim::Isaretle(Model);
    Model->SetWorldPosition(_stage);
    Model->SetWorldRotation({});
    Game::ZelkSkinRoot::FixAll(Model);
    _anim = Game::Animate(*Model, entry->Controller());
    Breathe();
    const Ref<Game::ZelkAvatar> avatar = Model->AddDisabled<Game::ZelkAvatar>();
    avatar->profession = Profession;
    avatar->animator = _anim;
    // Visual must be set before Dress is called, which otherwise only stores the outfit.
    Visual = Items::ZelkEquipVisual::For(avatar);
    Dress(_dress);
    _settle = SettleFrames;

    Image->Box().SetSize({float(Current.W), float(Current.H)});
    // Twice the frame's size on each side, for a finer picture: 118 by 168 is drawn at 236 by 336.
    _cam->Target = _rt = std::make_shared<Engine::RenderTexture>(2 * Current.W, 2 * Current.H, 24, 4);
    Image->SetTexture(_rt);
    Image->SetEnabled(true);
}

void ZelkW5ChatPortrait::Release()
{
    Game::Posing::Dismiss(Model);
    Visual = nullptr;
    _anim = nullptr;
    _rt = nullptr;
    if (_cam)
        _cam->Target = nullptr;
    if (Image) {
        Image->SetTexture(nullptr);
        Image->SetEnabled(false);
    }
}

void ZelkW5ChatPortrait::BuildRig()
{
    // The rig outlives Release, so a window that is shown again reuses it.
    if (_cam)
        return;
    // Not below the window, whose scale and turn would be the camera's too.
    _rig = MyNode().AddChild("_OzelPortreRig_" + MyNode().Name);
    _rig->SetParent({});
    _cam = Game::Posing::AddCamera(*_rig->AddChild("Kamera"));
    _key = Game::Posing::AddKeyLight(*_rig->AddChild("Isik"));
    _fill = Game::Posing::AddLamp(*_rig->AddChild("Dolgu"));
}

void ZelkW5ChatPortrait::Destroyed()
{
    // The rig was taken out from under this node and wouldn't go with it.
    if (_rig)
        _rig->Destroy();
}

void ZelkW5ChatPortrait::Aim()
{
    // The frame of a fixed size is wider than the picture and looks past the figure: it keeps its size, but shows the same
    // half figure as the others do, in the part of it that is seen.
    ZelkW5ChatPortrait::Frame frame = Current;
    if (frame.FixedSize) {
        frame = FrameOf(5, frame.W, frame.H);
        // Shifts the view by half the hidden width, so that the figure stands in the middle of the
        // visible columns: with 118 of 225 seen, 3.3 * 107 / 2 / 534 = 0.33.
        frame.OffX = frame.PortW * (float(frame.W) - PictureSize().X) / 2 / TargetW;
    }
    constexpr float HighestHead = 0.44f;    // share of the picture below it: the captions of the window lie above
    Engine::Rect view = ViewRect(frame);
    // Only ever raises the view. For a view 1.03 high, a head at 1.7 lifts the lower edge to 1.7 -
    // 0.45 = 1.25, while a low head leaves the framing as it was.
    view.Y = std::max(view.Y, _headHeight - HighestHead * view.Height);
    _cam->OrthographicSize = view.Height / 2;
    _cam->Aspect = view.Width / view.Height;
    _cam->MyNode().SetWorldPosition(_stage + Vec3{-frame.OffX, view.Y + view.Height / 2, 10});
    _fill->MyNode().SetWorldPosition(_stage + Vec3{1.5f, 1.8f, 2.5f});
}

void ZelkW5ChatPortrait::Breathe()
{
    BreathState.clear();
    _loopBreath = 0;
    if (!_anim || !_anim->Controller())
        return;
    for (const auto& state : _anim->Controller()->States()) {
        const std::string& name = state.Name;
        // Of the fitting states the alphabetically first is taken, so the choice doesn't depend on
        // the order in which the controller lists them.
        if (Base::Contains(name, "_HuXi_") && !Base::Contains(name, "ZhanDou") && !Base::Contains(name, "BanYun")
            && (BreathState.empty() || name < BreathState))
            BreathState = name;
    }
    if (BreathState.empty() && _anim->HasState(NameHash("Bekle")))
        BreathState = "Bekle";
    if (BreathState.empty())
        return;
    _anim->Play(NameHash(BreathState));
    // A state that plays only once is remembered here, and LateUpdate starts it again after the
    // animator has left it.
    if (!_anim->Current().Loops)
        _loopBreath = NameHash(BreathState);
}

bool ZelkW5ChatPortrait::InBreath() const
{
    return _anim && !BreathState.empty() && _anim->Current().Hash == NameHash(BreathState);
}
int32_t ZelkW5ChatPortrait::Renderers() const { return Model ? int32_t(Game::Posing::SeenParts(*Model).size()) : 0; }

// ---- the picture

void ZelkW5ChatPortrait::LateUpdate()
{
    if (!Model)
        return;
    if (_loopBreath != 0 && _anim && !_anim->Fading() && !InBreath())
        _anim->Play(_loopBreath);
    Render();
}

void ZelkW5ChatPortrait::Centre()
{
    // Puts the middle of the visible bounds over the stage and their lowest point on it: feet that
    // hang 0.1 too high move the model down by 0.1. Without bounds the model stays where it is.
    if (const auto seen = Game::Posing::SeenBounds(*Model))
        Model->SetWorldPosition(Model->WorldPosition() + _stage - Vec3{seen->Center.X, seen->Min().Y, seen->Center.Z});
    Settled = Model->WorldPosition() - _stage;
    // Measured after the move, as Aim needs the height at which the head now stands.
    const Ref<Node> head = Model->FindDeep("Bip01 Head");
    _headHeight = head ? head->WorldPosition().Y - _stage.Y : 0;
}

void ZelkW5ChatPortrait::Render()
{
    // Clothes change the bounds, so the model is centred anew for several pictures after each
    // Dress. Aim has to follow, because it uses the head height found by Centre.
    if (_settle > 0) {
        _settle--;
        Centre();
    }
    Aim();
    // Lives until the end of the method and so spans the camera's drawing.
    const Game::Posing::StageLight light(MyNode().Scene(), _fill, _key);
    _cam->Render();
}

float ZelkW5ChatPortrait::InsidePicShare()
{
    constexpr uint8_t Opaque = 25;
    if (!Model || !_rt)
        return -1;
    Render();
    const Engine::Picture picture = _rt->Read();
    // The texture is finer than the frame, so the visible width is scaled: 118 of 225 in a texture
    // of 450 columns gives 236. Pixels left of that count as inside.
    const float seenColumns = PictureSize().X / float(Current.W) * float(picture.Width);
    int32_t opaque = 0, inside = 0;
    for (size_t i = 0; i < picture.Pixels.size(); i++)
        if (picture.Pixels[i].A >= Opaque) {
            opaque++;
            inside += float(i % size_t(picture.Width)) < seenColumns;
        }
    return opaque == 0 ? -1 : float(inside) / float(opaque);
}

}
