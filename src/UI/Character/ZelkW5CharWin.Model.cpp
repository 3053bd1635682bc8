/*
 * Shows the player's figure in the character window, and the switches for dress, wings and pet
 * beneath it. The figure comes from the one shared ZelkCharacterPreview: TickModel borrows it
 * while it is wanted, keeps its clothes and place up to date, and hands it back with its former
 * settings. A switch shows the wished state right after a click and the real one once the wait for
 * an answer is over. Both halves depend on being ticked after they are built.
 */
#include "UI/Character/ZelkW5CharWin.h"

#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkLookMode.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkFollowPet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Game::ZelkCharacterPreview;
using Game::ZelkFollowPet;
using Items::ZelkEquipVisual;
namespace Skin = ZelkW5Skin;
namespace Time = Engine::Time;

namespace {

// Indexed by the same k as the switches, so the order is bound to ShowDress, ShowPet and the one
// for the wings.
constexpr std::array<uint32_t, 3> ShowCaptions = {25597, 47093, 66872};
// Dragging 100 pixels to the right turns the figure by -60 degrees.
constexpr float DegreesAPixel = -0.6f, AnswerSeconds = 5;

// BuildModel sets the ring's top 0.26 RingW above the bottom and makes it 0.24 RingW high, so its
// middle is at 0.26 - 0.12 = 0.14. Change these together, or the feet miss the ring.
constexpr float RingW = 0.9f * ZelkW5CharWin::ModelRect.Width, RingY = 0.14f * RingW;    // its middle, from below

struct ModelDrag : Engine::Component, Engine::Ui::DragHandler {
    ZelkW5CharWin* owner = nullptr;
    void Dragged(PointerEvent& e) override { owner->TurnModel(e.Delta.X); }
};

Character::ZelkLookMode* LookMode() { return Systems::Running<Character::ZelkLookMode>(); }

// True when the wish was passed on, which is not yet the answer. For the pet, a true from Tell
// counts as a refusal; a missing system gives false.
bool AskToShow(size_t k, bool on)
{
    if (ZelkW5CharWin::ShowSendOverride)
        return ZelkW5CharWin::ShowSendOverride(k, on);
    if (k == ZelkW5CharWin::ShowPet)
        return ZelkFollowPet::Instance
               && !ZelkNotice::Tell("evcil", ZelkFollowPet::Instance->SetMode(on ? ZelkFollowPet::Shown : ZelkFollowPet::Hidden));
    return LookMode() && (k == ZelkW5CharWin::ShowDress ? LookMode()->SetDressMode(on) : LookMode()->SetWingMode(on));
}

}

void ZelkW5CharWin::BuildModel()
{
    const auto [x, y, width, height] = ModelRect;
    const Ref<Box> area = TL("Model", _sub, x, y, width, height);
    SkinImage(Stretch("Isik", area, -20, 20, -20, 60), "isik", Th().gold.WithAlpha(0.1f), {1, 1, 1, 0.5f});
    SkinImage(TL("Halka", area, (width - RingW) / 2, height - 0.26f * RingW, RingW, 0.24f * RingW), "halka", {0, 0, 0, 0.55f});
    for (const Ref<Image>& light : area->MyNode().All<Image>(true))
        if (!light->Sprite())
            light->SetSprite(SoftShadow());

    const Ref<Box> picture = Stretch("Onizleme", area, 0, 0, 0, 14);
    Model = picture->Add<Engine::Ui::RawImage>();
    // Off until BorrowRig has a texture for it, so no empty rectangle shows.
    Model->SetEnabled(false);
    picture->Add<ModelDrag>()->owner = this;
    ZelkW5TipOn::Add(picture, _host->Tip, [] { return ZelkUiText::T(RotateHint); });
}

void ZelkW5CharWin::TurnModel(float pointerDelta)
{
    // _yaw outlives the rig and is given to the next one, so the figure faces the same way when
    // the window opens again. Without a rig a drag leaves it alone.
    if (_pv)
        _pv->SetYaw(_yaw += pointerDelta * DegreesAPixel);
}

// Meant to be called again and again, with wanted telling whether the figure should be seen. If
// another preview has become the shared instance, or the model is gone, the middle branch fails
// and the rig is borrowed anew.
void ZelkW5CharWin::TickModel(bool wanted)
{
    if (!wanted) {
        ReturnRig();
    } else if (_pv && _pv->Model() && _pv == ZelkCharacterPreview::Instance) {
        if (_look.Due())
            CopyLook();
        // A negative value means that the place of the feet is not known, so the picture stays
        // where it is.
        if (_pv->FeetViewportY >= 0)
            StandInRing();
    } else if (Time::Real() >= _retryAt) {
        // Set before the attempt, so a failed one is repeated after a second and not at each tick.
        _retryAt = Time::Real() + 1;
        BorrowRig();
    }
}

/// Moves the picture until the figure's feet are there. They breathe a little, which nobody sees.
void ZelkW5CharWin::StandInRing()
{
    constexpr float breath = 0.25f;
    // Feet at 0.1 of a picture 300 high are 120 below its middle, so lifting it by (0.5 - 0.1) *
    // 300 = 120 brings them to the middle of the area. The first part then takes them down to the
    // ring.
    const float y = RingY - ModelRect.Height / 2 + (0.5f - _pv->FeetViewportY) * Model->Box().Height();
    if (std::abs(Model->Box().Position().Y - y) > breath)
        Model->Box().SetPosition({0, y});
}

void ZelkW5CharWin::BorrowRig()
{
    const Ref<ZelkGameClient> client = Client();
    if (!client || !client->Self)
        return;
    Ref<ZelkCharacterPreview> rig = ZelkCharacterPreview::Instance;
    if (!rig) {
        rig = Node::Create("W5Karakter_Onizleme")->Add<ZelkCharacterPreview>();
        rig->client = client;
    }
    // The settings are saved just when the rig is new to this window. On a second try with the
    // same rig they are already the ones set below, and saving them would lose the originals.
    if (std::exchange(_pv, rig) != rig)
        _pvBefore = {rig->autoFromLoginUi, rig->showOverlay, rig->spin};
    rig->autoFromLoginUi = rig->showOverlay = false;
    rig->spin = 0;
    // _pv stays set after a failure, so ReturnRig can still restore the settings.
    if (!rig->Show(client->SelfProfession()))
        return Model->SetEnabled(false);

    _retryAt = 0;    // only failures have to wait
    rig->SetYaw(_yaw);
    CopyLook();
    Model->SetTexture(rig->Texture());
    Model->SetEnabled(bool(rig->Texture()));
}

// Needs a rig with a model. Slots that already match are left alone, so calling it often costs
// little.
void ZelkW5CharWin::CopyLook()
{
    const Ref<ZelkEquipVisual> worn = Client() && Client()->Self ? ZelkEquipVisual::For(Client()->Self) : nullptr;
    if (!worn)
        return;
    Ref<ZelkEquipVisual> shown = _pv->Model()->Find<ZelkEquipVisual>();
    if (!shown) {
        shown = _pv->Model()->Add<ZelkEquipVisual>();
        // The profession is set before the first shape is given.
        shown->UseProfession(_pv->Profession());
    }
    for (int32_t slot = 0; slot < ZelkEquipVisual::Slots; slot++)
        if (shown->ShapeAt(slot) != worn->ShapeAt(slot))
            shown->SetShape(slot, worn->ShapeAt(slot));
}

void ZelkW5CharWin::ReturnRig()
{
    // Emptied first, so further calls return at once; TickModel calls this at each tick while the
    // figure is not wanted.
    const Ref<ZelkCharacterPreview> rig = std::exchange(_pv, {});
    if (!rig)
        return;
    if (Model) {
        Model->SetEnabled(false);
        Model->SetTexture(nullptr);
    }
    rig->Hide();
    rig->autoFromLoginUi = _pvBefore.autoFromLoginUi;
    rig->showOverlay = _pvBefore.showOverlay;
    rig->spin = _pvBefore.spin;
}

bool ZelkW5CharWin::ModelShown() const { return Model && Model->Enabled(); }

// ---- dress, wings and pet

void ZelkW5CharWin::BuildShowBoxes()
{
    // Each switch has 140 of width, and the row as a whole is centred in EquipW.
    constexpr float pitch = 140, left = (EquipW - float(ShowCount) * pitch) / 2;
    for (size_t k = 0; k < ShowCount; k++) {
        ShowBox& show = _show[k];
        const Ref<Box> box = TL(Base::Format("Goster_{0}", k), _sub, left + pitch * float(k), 533, 18, 18);
        show.bg = Img(box, Th().win->checkBg);
        show.mark = Img(Stretch("Isaret", box, 3, 3, 3, 3), Th().win->checkMark, Th().goldHi);
        show.mark->SetEnabled(false);
        show.cap = ZelkW5Pieces::Caption(box, "Yazi", {22, -1, 72, 20}, ZelkW5Wording::Text(ShowCaptions[k]),
                                         {.size = Th().sizeSecondary, .color = Th().gold});
        show.btn = MakeClickable(box, [this, k] { ClickShow(k); });

        // show is captured by reference and lives in _show, so the window must outlive this
        // callback.
        WhenDressed([&show, box] {
            box->SetSize({38, 20});
            // Made transparent, not disabled: whether the mark is enabled remains the record of on
            // and off, which ShowChecked and TickShowBoxes read.
            show.mark->SetAlpha(0);
            show.knob = R("Dugme", box, {0, 0.5f}, {2, 0}, {16, 16}, {0, 0.5f});
            Skin::Img(show.knob, "anahtar_dugme_kapali");
            show.bg->SetSprite(Skin::S("anahtar_kapali"));
            PlaceTL(&show.cap->Box(), 46, -1, 90, 22);
            Skin::Style(show.cap, 16, Skin::Text);
        });
    }
}

bool ZelkW5CharWin::ShowState(size_t k)
{
    if (ShowStateOverride)
        return ShowStateOverride(k);
    if (k == ShowPet)
        return ZelkFollowPet::Instance && ZelkFollowPet::Instance->SelfMode() == ZelkFollowPet::Shown;
    return LookMode() && (k == ShowDress ? LookMode()->SelfDress() : LookMode()->SelfWing());
}

bool ZelkW5CharWin::ShowCanClick(size_t k)
{
    if (ShowEnabledOverride)
        return ShowEnabledOverride(k);
    if (k == ShowPet)
        return ZelkFollowPet::Instance && ZelkFollowPet::Instance->ModeToggleEnabled();
    return LookMode() && (k == ShowDress ? LookMode()->DressToggleEnabled() : LookMode()->WingToggleEnabled());
}

// Tells what the switch shows, which after a click may be the wish and not yet the state from
// ShowState.
bool ZelkW5CharWin::ShowChecked(size_t k) const { return k < ShowCount && _show[k].mark->Enabled(); }
bool ZelkW5CharWin::ShowEnabled(size_t k) const { return k < ShowCount && _show[k].btn->Interactable(); }

void ZelkW5CharWin::ClickShow(size_t k)
{
    // Also turns away a k that is out of range, before _show is touched.
    if (!ShowEnabled(k))
        return;
    // The wish is the opposite of the real state, not of the mark, so a second click before the
    // answer asks for the same thing again.
    const bool wanted = !ShowState(k), asked = AskToShow(k, wanted);
    // 0 ends the wait at once, so after a refusal the next tick shows the real state.
    _show[k].pendingUntil = asked ? Time::Real() + AnswerSeconds : 0;
    if (asked)
        _show[k].mark->SetEnabled(wanted);
}

void ZelkW5CharWin::TickShowBoxes()
{
    for (size_t k = 0; k < ShowCount; k++) {
        const ShowBox& show = _show[k];
        const bool usable = ShowCanClick(k);
        show.btn->SetInteractable(usable);
        // After a click at second 100 the mark keeps the wish until 105. If the state has not
        // changed by then, the mark falls back.
        if (Time::Real() >= show.pendingUntil)
            show.mark->SetEnabled(ShowState(k));
        // The knob exists once the skin has dressed the box; before that, grey is the sign of a
        // switch that cannot be used.
        if (show.knob)
            Skin::SetSwitch({show.bg, show.knob}, show.mark->Enabled(), usable);
        else
            show.bg->SetColor(usable ? Color() : Color{0.6f, 0.6f, 0.6f, 1});
    }
}

}
