/*
 * Shows the VIP level with the time left, and a box with the privileges while the pointer is over
 * it. Build puts the driver under the canvas but the badge on the radar, or on the canvas if there
 * is no radar, so hiding the badge leaves the driver itself active. Update decides whether the
 * badge is due and lets Draw rewrite it about once a second, or at once when it comes back into
 * view.
 */
#include "UI/Hud/ZelkVipBadge.h"

#include "Base/LocalTime.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Handlers.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkVip.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Zelk::Vip::ZelkVip;

namespace {

constexpr Color Running{0.45f, 0.25f, 0.05f, 0.9f}, Over{0.35f, 0.1f, 0.1f, 0.9f};

class ShowsOnHover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<Box> Shown;

    void PointerEntered(PointerEvent&) override { Shown->SetActive(true); }
    void PointerLeft(PointerEvent&) override { Shown->SetActive(false); }
};

Markup Privileges(const ZelkVip& vip)
{
    // The optional entries bring their own separator at the end, so the experience bonus, which is
    // added without a condition, has to stay last.
    Markup text = Markup("<b>{0}</b>\n").With(ZelkVip::LevelName(vip.Level));
    if (vip.EndUtc)
        text += ZelkUiKit::Own(Markup("Bitiş: {0:dd.MM.yyyy HH:mm}\n")).With(Base::ToLocal(*vip.EndUtc));
    if (vip.CanRemoteDepot())
        text += ZelkUiKit::Own(Markup("Uzaktan depo · "));
    if (vip.CanLockDepot())
        text += ZelkUiKit::Own(Markup("Depo kilidi · "));
    if (vip.ReliveInPlace())
        text += ZelkUiKit::Own(Markup("Yerinde diriliş · "));
    return text + ZelkUiKit::Own(Markup("Deneyim bonusu"));
}

}

const UiPart legacyVipBadgePart =
    OnCanvas<ZelkVipBadge>(270, [](ZelkGameUi& ui) { ui.Vip = ZelkVipBadge::Build(ui.canvas, ui.client, ui.MainHud); });

Ref<ZelkVipBadge> ZelkVipBadge::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkMainHud>& hud)
{
    constexpr float onPhones = 1.5f;
    const Ref<ZelkVipBadge> badge = canvas->MyNode().AddChild("VipRozetiSurucu")->Add<ZelkVipBadge>();
    const Ref<Box> parent = hud && hud->Radar ? BoxOf(hud->Radar) : Ref<Box>(&canvas->Box());
    badge->_client = client;
    badge->Rect = ZelkW5Ui::R("VipRozeti", parent, TopLeft, {-6, -8}, {92, 24}, TopRight);
    Img(badge->Rect, Running)->PointerTarget = true;
    badge->_text = ZelkUiKit::Text(Stretch("Yazi", badge->Rect, 4, 0, 4, 0), "", 13, {1, 0.85f, 0.3f}, Align::Center);
    badge->_text->SetWrap(false);
    badge->_text->SetAutoSize(9, 13);

    // It hangs on the badge, so it disappears together with it.
    badge->_tipBox = ZelkW5Ui::R("VipIpucu", badge->Rect, BottomRight, {0, -4}, {240, 80}, TopRight);
    FramedPanel(badge->_tipBox);
    badge->_tip = ZelkUiKit::Text(Stretch("Metin", badge->_tipBox, 8, 6, 8, 6), "", 12, {}, Align::TopLeft);
    badge->_tipBox->SetActive(false);
    badge->Rect->Add<ShowsOnHover>()->Shown = badge->_tipBox;
    if (ZelkW5Mobil::On())
        badge->Rect->SetScale(onPhones);
    // Hidden until Update finds something to show; that first showing does not wait for _next.
    badge->Rect->SetActive(false);
    return badge;
}

std::string ZelkVipBadge::Left(int64_t seconds)
{
    // Units are rounded down, and the largest that fits is used: 90000 seconds give 1 day, 7300
    // give 2 hours and 150 give 2 minutes.
    constexpr int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    if (seconds < 1)
        return {};
    if (seconds >= day)
        return ZelkUiText::T("{0} gün", seconds / day);
    return seconds >= hour ? ZelkUiText::T("{0} sa", seconds / hour) : ZelkUiText::T("{0} dk", seconds / minute);
}

ZelkVip* ZelkVipBadge::Vip() { return Systems::Running<ZelkVip>(); }
std::string ZelkVipBadge::Text() const { return IsOn(Rect) ? _text->Text() : std::string(); }
std::string ZelkVipBadge::Tip() const { return WrittenIn(_tip); }

void ZelkVipBadge::Update()
{
    if (!Rect)
        return;
    const ZelkVip* const vip = _client && _client->Self ? Vip() : nullptr;
    // Level 0 is shown too, as Draw takes it for a VIP that has run out. The old state must be
    // read before SetActive overwrites it.
    const bool was = IsOn(Rect), shown = vip && (vip->IsVip() || vip->Level == 0);
    Rect->SetActive(shown);
    // The wait counts only for a badge that was already visible. One that has just appeared would
    // otherwise show its old text for up to a second.
    if (!shown || (was && Engine::Time::Unscaled() < _next))
        return Engine::Rest();
    _next = Engine::Time::Unscaled() + 1;
    Draw(*vip);
}

void ZelkVipBadge::Draw(const ZelkVip& vip)
{
    const bool over = vip.Level == 0;
    const std::string left = Left(vip.SecondsLeft());
    _text->SetText(over ? ZelkUiText::T("VIP bitti") : ZelkVip::LevelName(vip.Level) + (left.empty() ? "" : " · " + left));
    Rect->Find<Image>()->SetColor(over ? Over : Running);
    _tip->SetText(over ? ZelkUiKit::Own(Markup("VIP süresi bitti.")) : Privileges(vip));
    // The text must be set first, since its preferred height decides how tall the box gets.
    _tipBox->SetHeight(_tip->PreferredHeight() + 14);
}

}
