/*
 * Draws a closed line around the last line of a world label, in the colours of a frame. Apply puts
 * the component on the label's node and hands the frame to Set, which builds the line on first use
 * and takes over the colours. LateUpdate then follows the label: it shows or hides the line,
 * shapes it again when ink or text have changed, and moves the colours of animated frames.
 */
#include "UI/Season/ZelkNameplateRing.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/LineRenderer.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Season/TalvorCollectionData.h"

#include <numbers>

namespace Zelk::UI {

using Engine::Material;
namespace Data = Talvor::TalvorCollectionData;

namespace {

std::shared_ptr<Material> RingMaterial(const Engine::LineRenderer& line)
{
    if (const auto packaged = Engine::Assets::Load<Material>("Zelk/W5/Talvor/isim_halkasi"))
        return packaged;
    // Made once, from the first line that needs it, and shared by the later ones. If the shader is
    // not found either, a copy of that line's own material serves, so renaming it leaves the
    // original alone.
    static const auto spare = [&] {
        const auto shader = Engine::Shader::Find("ZELK/Talvor/NameRing");
        const auto material = shader ? std::make_shared<Material>(shader) : line.Material()->Copy();
        material->Name = "isim_halkasi (yedek)";
        return material;
    }();
    return spare;
}

}

Ref<ZelkNameplateRing> ZelkNameplateRing::Apply(const Ref<Engine::Ui::WorldLabel>& label, uint16_t frame)
{
    if (!label)
        return {};
    const bool wanted = frame != 0 && Data::FrameVisible(frame);
    // A frame that is not wanted only looks for a ring, so labels that never had one do not get
    // one just to be cleared.
    const auto ring = wanted ? label->MyNode().Get<ZelkNameplateRing>() : label->MyNode().Find<ZelkNameplateRing>();
    if (ring) {
        ring->_label = label;
        ring->Set(wanted ? frame : 0);
    }
    return ring;
}

void ZelkNameplateRing::Set(uint16_t frame)
{
    // The new frame is stored even when this returns. The same frame goes on if the line is off,
    // as it is while the label is hidden.
    if (std::exchange(FrameId, frame) == frame && (frame == 0 || (Line && Line->Enabled())))
        return;
    if (frame != 0 && !Line)
        BuildLine();
    if (Line)
        Line->SetEnabled(frame != 0);
    if (frame == 0)
        return;
    _colors = TalvorLookArt::RingColors(Data::Frame(frame));
    // Without a remembered ink the next LateUpdate is bound to shape the line again.
    _shapedInk.reset();
    Paint(0);
}

void ZelkNameplateRing::BuildLine()
{
    const Ref<Node> node = MyNode().AddChild("IsimHalkasi");
    node->Layer = MyNode().Layer;
    Line = node->Add<Engine::LineRenderer>();
    // The line must exist first, since the spare material may be copied from it.
    Line->SetMaterial(RingMaterial(*Line));
    Line->InWorld = Line->FacesView = false;
    Line->Closed = true;
    Line->CornerVertices = 2;
    Line->CastShadows = Engine::Renderer::Shadows::Off;
    Line->ReceiveShadows = false;
    Line->SortingOrder = -1;
}

bool ZelkNameplateRing::Drawn() const
{
    return Line && Line->Enabled() && Line->MyNode().Active() && _label && _label->Enabled();
}

void ZelkNameplateRing::LateUpdate()
{
    constexpr float TurnsASecond = 0.35f;
    if (FrameId == 0 || !Line || !_label)
        return;
    // Checked each frame, because the label can be hidden or emptied without a call to Set.
    Line->SetEnabled(_label->Enabled() && !_label->Text().empty());
    if (!Line->Enabled())
        return;
    if (_shapedInk != _label->Ink() || _shapedText != _label->Text()) {
        Shape();
        _shapedInk = _label->Ink();
        _shapedText = _label->Text();
    }
    // The phase runs from 0 to 1 in about 2.9 seconds; at 10 seconds the product is 3.5 and the
    // phase 0.5.
    if (_colors.Animated)
        Paint(float(std::fmod(Engine::Time::Now() * TurnsASecond, 1.0f)));
}

/// Two half ellipses, joined around the last line.
void ZelkNameplateRing::Shape()
{
    const size_t lines = _label->Layout().Lines.size();
    if (lines == 0)
        return;
    const Engine::Rect name = _label->BoxOfLine(int(lines) - 1);
    // A name 2 wide and 0.2 high gives ry 0.124, rx 0.164 and straight 0.9504, so the ring reaches
    // 1.1144 to either side of the middle.
    const float h = std::max(name.Height, 0.05f), ry = 0.62f * h, rx = 0.02f * name.Width + ry;
    const float straight = std::max(0.0f, name.Width / 2 - 0.4f * ry);    // from the middle to each centre
    Line->Points.resize(Points);
    for (size_t i = 0; i < Points; i++) {
        const float angle = float(i) / Points * 2 * std::numbers::pi_v<float>, across = std::cos(angle);
        // Points right of the middle move right and the others left; the gap between the halves
        // becomes the straight edges at top and bottom.
        Line->Points[i] = {name.Center().X + rx * across + (across >= 0 ? straight : -straight),
                           name.Center().Y + ry * std::sin(angle), 0.01f};
    }
    Line->Width = 0.085f * h;
    TopY = Line->Width / 2 + name.Center().Y + ry;
}

void ZelkNameplateRing::Paint(float phase)
{
    const Color main = _colors.Main.WithAlpha(0.95f), accent = _colors.Accent.WithAlpha(0.95f);
    if (!_colors.Animated) {
        Line->Colors = {{0, main}, {0.5f, accent}, {1, main}};
        return;
    }
    Line->Colors = {{0, main}, {phase, accent}, {std::fmod(phase + 0.25f, 1.0f), main}, {1, main}};
    // Keys must stay in ascending order. At phase 0.8 the second one wraps to 0.05, so the two
    // change places.
    if (Line->Colors[1].At > Line->Colors[2].At)
        std::swap(Line->Colors[1], Line->Colors[2]);
}

}
