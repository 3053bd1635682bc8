/*
 * Lays a decorative frame and a badge over a host box. Set replaces ids that may not be shown with
 * 0, then SetFrame tries an animated sheet first and falls back to a still sprite, so the two
 * don't show together. Ids that are unchanged and already on screen return early, which keeps
 * repeated calls cheap. Fit sizes the frame from the host, both when the overlay is resized and
 * after a frame change.
 */
#include "UI/Season/ZelkW5ProfileFrame.h"

#include "Engine/Render/Material.h"
#include "Engine/Ui/RawImage.h"
#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace HudParts;
using ZelkW5Pieces::SetDrawn;
namespace Data = Talvor::TalvorCollectionData;

Ref<ZelkW5Flipbook> ZelkW5Flipbook::Create(const Ref<Box>& rect)
{
    const auto book = rect->Add<ZelkW5Flipbook>();
    book->Image = rect->Add<Engine::Ui::RawImage>();
    book->Image->PointerTarget = false;
    book->Image->SetEnabled(false);
    return book;
}

bool ZelkW5Flipbook::Set(const std::string& sheet)
{
    // The name alone isn't enough: a sheet that failed to load is remembered too, but its image is
    // disabled, so the next call tries again.
    if (Sheet == sheet && Image->Enabled())
        return true;
    Sheet = sheet;
    const auto material = TalvorLookArt::SheetMaterial(sheet);
    const auto texture = TalvorLookArt::SheetTexture(sheet);
    if (material && texture) {
        Image->SetMaterial(material);
        Image->SetTexture(texture);
        Image->SetUv({0, 0, 1, 1});
    }
    Image->SetEnabled(material && texture);
    return Image->Enabled();
}

void ZelkW5Flipbook::Hide()
{
    Sheet.reset();
    Image->SetEnabled(false);
}

bool ZelkW5Flipbook::Playing() const
{
    // Relies on the shader's exact name. If the shader is renamed, a moving frame is no longer
    // reported as animated.
    return Image && Image->Enabled() && Image->Material() && Image->Material()->Shader()->Name() == "ZELK/W5/VipFlipbook";
}

Ref<ZelkW5ProfileFrame> ZelkW5ProfileFrame::Attach(const Ref<Box>& host, float outer, float badge, Vec2 badgeAnchor,
                                                   Vec2 badgeOffset)
{
    const Ref<Box> overlay = Stretch("TalvorCerceve", host);
    const auto self = overlay->Add<ZelkW5ProfileFrame>();
    self->_host = host;
    self->Outer = outer;
    self->_frameR = Square("Cerceve", overlay, 10);
    self->_still = Icon(Stretch("Duz", self->_frameR), nullptr);
    self->_anim = ZelkW5Flipbook::Create(Stretch("Anim", self->_frameR));
    self->_badgeR = Square("Rozet", overlay, badge, badgeOffset, badgeAnchor);
    self->_badge = Icon(self->_badgeR, nullptr);
    SetDrawn(self->_still, nullptr);
    SetDrawn(self->_badge, nullptr);
    // The subscription is kept in a member so that it lasts beyond this function. The direct call
    // to Fit below gives the frame its first size without waiting for a resize.
    self->_resized = overlay->Resized.Subscribe([self] { self->Fit(); });
    self->Fit();
    return self;
}

std::shared_ptr<Sprite> ZelkW5ProfileFrame::OwnPortrait()
{
    const Ref<Box> frame = HudPlaces::Instance ? HudPlaces::Instance->PlayerRect() : nullptr;
    const Ref<Node> picture = frame ? frame->MyNode().FindChild("Portre/Maske/Resim") : nullptr;
    const Ref<Image> image = picture ? picture->Find<Image>() : nullptr;
    return image && image->Enabled() ? image->Sprite() : nullptr;
}

void ZelkW5ProfileFrame::Fit()
{
    if (!_host || !_frameR)
        return;
    // The floor applies before the factor: a 170 by 170 host with Outer 1.62 gives 275.4, while an
    // empty host still gives 12.96.
    const float side = std::max(8.0f, std::min(_host->Width(), _host->Height())) * Outer;
    _frameR->SetSize({side, side});
}

void ZelkW5ProfileFrame::Set(uint16_t frame, uint16_t badge)
{
    SetFrame(Data::FrameVisible(frame) ? frame : 0);
    SetBadge(Data::BadgeVisible(badge) ? badge : 0);
}

void ZelkW5ProfileFrame::SetLook(const Talvor::TalvorLook& look) { Set(look.Frame, look.Badge); }

void ZelkW5ProfileFrame::SetFrame(uint16_t id)
{
    // The new id is stored even when the function returns here. A nonzero id with nothing on
    // screen goes on, so art that was not available earlier gets another try.
    if (std::exchange(FrameId, id) == id && (id == 0 || _still->Enabled() || _anim->Image->Enabled()))
        return;
    const Talvor::TalvorFrameDef* const def = id ? Data::Frame(id) : nullptr;
    const bool moves = def && !def->sheet.empty() && _anim->Set(def->sheet);
    if (!moves)
        _anim->Hide();
    SetDrawn(_still, moves ? nullptr : TalvorLookArt::FrameSprite(def));
    Fit();
}

void ZelkW5ProfileFrame::SetBadge(uint16_t id)
{
    constexpr float SmallSide = 34;
    // The exchange must stay on the left of the test, because the right side may be skipped and
    // the id has to be stored each time. A badge box of 34 or less asks for the small picture, so
    // one of 46 gets the large one.
    if (std::exchange(BadgeId, id) != id || (id != 0 && !_badge->Enabled()))
        SetDrawn(_badge, TalvorLookArt::BadgeSprite(id ? Data::Badge(id) : nullptr, _badgeR->Width() <= SmallSide));
}

void ZelkW5ProfileFrame::Dim(bool on)
{
    const Color color = on ? Color{0.45f, 0.45f, 0.45f, 0.8f} : Color{};
    _still->SetColor(color);
    _anim->Image->SetColor(color);
    _badge->SetColor(color);
}

// A visible box isn't enough, since it may hold neither a still picture nor a sheet.
bool ZelkW5ProfileFrame::FrameShown() const { return IsSeen(_frameR) && (_still->Enabled() || _anim->Image->Enabled()); }
bool ZelkW5ProfileFrame::BadgeShown() const { return IsSeen(_badgeR) && _badge->Enabled(); }

}
