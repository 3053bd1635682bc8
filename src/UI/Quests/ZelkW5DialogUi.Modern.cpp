/*
 * Sizes and places the modern window and keeps its portrait and row glow up to date. ModernLayout
 * takes the measured reply and list heights, fits them into the free band that Band reports, and
 * stores the place, scale and chat edge it used. LateUpdateModern compares those with the present
 * state and lays out again when they differ. In the classic look PortraitWell is empty, and the
 * layout methods return at once.
 */
#include "UI/Quests/ZelkW5DialogUi.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkW5NpcPortre.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Engine::Time::Unscaled;
using ZelkW5Ui::Th;

Color ZelkW5DialogUi::ModernHoverColor() { return Th().goldHi; }
bool ZelkW5DialogUi::SilhouetteShown() const { return _silhouette && _silhouette->MyNode().ActiveSelf(); }
bool ZelkW5DialogUi::PortraitShown() const { return PortraitImage && PortraitImage->Enabled() && PortraitImage->Texture(); }
float ZelkW5DialogUi::WindowScale() const { return WindowRect ? WindowRect->MyNode().Scale().X : 1; }

/// That a talk leaves free. On phones it lies over the chat, which stands in the way of any window there.
std::optional<Engine::Rect> ZelkW5DialogUi::ChatArea() const
{
    const Ref<Box> chat = HudPlaces::Instance && !ZelkW5Mobil::On() ? HudPlaces::Instance->ChatRect() : nullptr;
    return chat && chat->MyNode().Active() ? std::optional(ZelkW5GuideBalloon::RectIn(*chat, *Scaled)) : std::nullopt;
}

std::optional<float> ZelkW5DialogUi::ChatTop() const
{
    const auto chat = ChatArea();
    return chat ? std::optional(chat->Top()) : std::nullopt;
}

// Gives the top and bottom limits with 0 at the middle of the screen: a height of 1080 starts from
// 540 and -540, less the gaps. The chat raises the bottom only if it overlaps the window sideways
// at its present X.
std::pair<float, float> ZelkW5DialogUi::Band(float halfWidth) const
{
    const float half = Scaled->Height() / 2, x = WindowRect->Position().X;
    if (TestNoBand)
        return {half, -half};
    float bottom = -half + MM::BottomGap;
    if (const auto chat = ChatArea(); chat && chat->X < x + halfWidth && chat->Right() > x - halfWidth)
        bottom = std::max(bottom, chat->Top() + MM::ChatGap);
    return {half - MM::TopGap, bottom};
}

/// A reply that scrolls ends with a whole line.
float ZelkW5DialogUi::WholeLines(float height) const
{
    // One line and the pitch between lines are measured from sample text. With a first line of 30,
    // a pitch of 28 and a height of 100, two more lines fit: 30 + 56 + 2 = 88.
    const float first = QuestParts::HeightOf(Markup("Ag"), *_window.Reply, 400),
                pitch = std::max(1.0f, QuestParts::HeightOf(Markup("Ag\nAg"), *_window.Reply, 400) - first);
    const float more = std::max(1.0f, std::floor((height - first) / pitch + 0.001f));
    return std::min(height, std::ceil(first + pitch * more) + 2);
}

void ZelkW5DialogUi::ModernLayout()
{
    constexpr float Fixed = MM::ReplyY + 2 * MM::RuleGap + MM::BottomPad;
    if (!PortraitWell)
        return;
    // Taken before size and scale change, so a page of another height grows or shrinks downwards
    // from the same top edge.
    const float topEdge = WindowRect->Position().Y + WindowRect->Height() * WindowScale() / 2;
    const float low =
        ZelkW5Mobil::On() ? 1 : Scaled->Height() / ZelkW5Scale::RefH();    // a talk needs its room more than its size
    const float fit = std::min({1.0f, low, Scaled->Width() * 0.95f / MM::W});
    const auto [top, bottom] = ModernBand = Band(fit * MM::W / 2);
    const float space = std::max(1.0f, top - bottom), replyContent = _window.ReplyScroll->Content()->Height();

    float list = std::clamp(_window.ListScroll->Content()->Height(), _window.RowH, MM::ListMax);
    float reply = std::clamp(replyContent, MM::ReplyMin, MM::ReplyMax);
    // The space is divided by fit because the heights are unscaled: 400 units at 0.8 hold 500, so
    // a need of 600 is 100 too much. The reply shrinks to ReplyFloor, then the list to ListFloor.
    if (const float excess = std::max(MM::MinH, reply + Fixed + list) - space / fit; excess > 0) {    // the reply gives way first
        const float given = std::min(excess, std::max(0.0f, reply - MM::ReplyFloor));
        reply -= given;
        list -= std::min(excess - given, std::max(0.0f, list - MM::ListFloor));
    }
    if (reply < replyContent - 0.5f)
        reply = WholeLines(reply);
    const float height = std::max(MM::MinH, reply + Fixed + list);
    // The reply box also takes up whatever MinH adds to a short page.
    ModernReplyH = height - Fixed - list;
    ModernListH = list;

    PlaceBox(_window.ReplyBox, {MM::X, MM::ReplyY, MM::CW, ModernReplyH});
    ZelkW5Ui::PlaceTL(_rule2, _rule2->Position().X, MM::ReplyY + ModernReplyH + MM::RuleGap);
    PlaceBox(_window.ListBox, {MM::X, MM::ReplyY + ModernReplyH + 2 * MM::RuleGap, MM::CW, list + 1});
    // When both floors together are still too tall, the whole window is scaled down further to fit
    // the band.
    const float scale = std::min(fit, space / height), half = height * scale / 2;
    WindowRect->SetSize({MM::W, height});
    WindowRect->SetScale(scale);

    // A newly opened window is centred in the band; later pages keep the X it was dragged to.
    _placedAt =
        std::exchange(_freshlyOpened, false) ? Vec2{0, (top + bottom) / 2} : Vec2{WindowRect->Position().X, topEdge - half};
    _placedAt.Y = std::max(bottom + half, std::min(_placedAt.Y, top - half));
    WindowRect->SetPosition(_placedAt);
    _layoutScale = Scaled->MyNode().Scale().X;
    _chatTop = ChatTop();
}

void ZelkW5DialogUi::LateUpdateModern()
{
    if (!PortraitWell || !Open())
        return;
    if (!Base::Approximately(Scaled->MyNode().Scale().X, _layoutScale))
        ModernLayout();
    if (Unscaled() >= _nextChatCheck) {
        _nextChatCheck = Unscaled() + 0.25f;
        const bool dragged = (WindowRect->Position() - _placedAt).Length() > 0.5f;
        const auto chatTop = ChatTop();
        // If both edges are known, a shift of up to half a unit is ignored; a chat that has come
        // or gone counts as a change. A window that was dragged away from _placedAt is left where
        // it is.
        if (!dragged && (chatTop && _chatTop ? std::abs(*chatTop - *_chatTop) > 0.5f : chatTop != _chatTop)) {
            ChatReplaced++;
            ModernLayout();
        }
    }
    // Checked on each frame, since the viewer's figure can appear or vanish without a call to
    // NpcPicture.
    _silhouette->SetActive(!Viewer->Shown() && !PortraitShown());
}

void ZelkW5DialogUi::PreviewNpc(uint32_t excelId, uint32_t artId, bool hasModel)
{
    PreviewNpcId = excelId;
    NpcPicture(excelId, artId, hasModel);
}

void ZelkW5DialogUi::NpcPicture(uint32_t excelId, uint32_t artId, bool hasModel)
{
    const auto portrait = PortraitWell ? ZelkW5NpcPortre::Load(excelId) : nullptr;
    // True only for an NPC mapped to 0; one with no mapping at all does not count. It is set
    // before Viewer->Set is called.
    Viewer->WholeFigure = ZelkW5NpcPortre::TryMap(excelId) == 0u;
    // A portrait takes precedence over the figure. The last condition calls Set, so the figure is
    // loaded only when the earlier ones have not ruled it out, and a failed Set clears the viewer.
    if (portrait || excelId == 0 || !hasModel || !Viewer->Set(excelId, artId))
        Viewer->Clear();
    if (!PortraitWell)    // the classic window has only the figure
        return;
    PortraitImage->SetTexture(portrait);
    PortraitImage->SetUv(ZelkW5NpcPortre::Cover(portrait, PortraitWell->Width() / PortraitWell->Height()));
    PortraitImage->SetEnabled(portrait != nullptr);
    if (_glass) {
        _glass->SetColor("_InnerColor", {0, 0, 0, portrait ? 0.12f : 0.55f});
        _glass->SetFloat("_InnerW", portrait ? 8 : 18);
    }
    _silhouette->SetActive(!Viewer->Shown() && !portrait);
}

float ZelkW5DialogUi::RowGlow(int32_t index) const
{
    const auto hover = index >= 0 && index < std::ssize(Rows()) ? Rows()[size_t(index)].rect->Find<ModernHover>() : nullptr;
    return hover ? hover->glow->RenderAlpha() : -1;
}

void ZelkW5DialogUi::SnapHover()
{
    for (const Row& row : Rows())
        if (const auto hover = row.rect->Find<ModernHover>())
            hover->Snap();
}

// Text and mark change colour at once, while the glow only gets a new target for Update to move
// towards.
void ZelkW5DialogUi::ModernHover::Light(bool on)
{
    _target = on ? 1 : 0;
    label->SetColor(on ? hover : normal);
    mark->SetColor(on ? Th().goldHi : Th().gold.WithAlpha(0.85f));
}

void ZelkW5DialogUi::ModernHover::Snap() { glow->SetRenderAlpha(_target); }

void ZelkW5DialogUi::ModernHover::Update()
{
    constexpr float Seconds = 0.12f;
    const float step = Engine::Time::UnscaledDelta() / Seconds, now = glow->RenderAlpha();
    // Clamping the target to one step either way prevents overshoot. At 60 frames a second a step
    // is about 0.14, so a full change takes about eight frames.
    glow->SetRenderAlpha(std::clamp(_target, now - step, now + step));
}

}
