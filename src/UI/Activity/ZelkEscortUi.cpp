/*
 * Keeps a small box with the character's own carts and the team's open tasks, and writes host and
 * time left on the plates of carts in sight. Update calls Refresh at the pace of _refresh, and
 * Refresh reads carts and tasks anew from the module. The signals add only the last status and a
 * spoken line, then mark _refresh. The box is filled first and placed afterwards, since its place
 * depends on its height.
 */
#include "UI/Activity/ZelkEscortUi.h"

#include "Engine/Core/Node.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5CountdownTips.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Escort::ZelkEscort;

namespace {

constexpr float Width = 214, FromRight = 12, FromTop = 470;
constexpr int32_t Running = 0, AtGoal = 10, Delivered = 20;    // of a team's task

ZelkEscort* CurrentEscort() { return Systems::Running<ZelkEscort>(); }

// Null when the client, the unit or its label is missing, so a caller must check before writing.
Ref<Engine::Ui::WorldLabel> PlateOf(const Ref<ZelkGameClient>& client, uint32_t crid)
{
    const Ref<Game::ZelkNpc> npc = client ? client->FindNpc(crid) : nullptr;
    return npc && npc->label ? npc->label->text : nullptr;
}

constexpr float Apart = 16;

/// Beside the radar, below what stands there already.
Vec2 PhonePlace(const Box& box, const HudPlaces& hud)
{
    const Box& root = *box.Parent();
    // Size is before scaling, whereas the rectangles are in root's measure: at a scale of 1.9 the
    // width of 214 takes up about 407.
    const Vec2 size = box.Size() * box.MyNode().Scale().X;
    const float right = HudParts::RectIn(*hud.RadarRect(), root).X - 2 * Apart;
    float top = HudParts::RectIn(*hud.TargetRect(), root).Y - Apart;
    // Y is a rectangle's lower edge and grows upwards, so an overlap with something whose lower
    // edge is at 300 puts the top at 284. The second call starts from the top that the first has
    // left.
    const auto standBelow = [&](const Ref<Box>& other) {
        const Engine::Rect there = HudParts::IsSeen(other) ? HudParts::RectIn(*other, root) : Engine::Rect();
        if (Overlap(there, {right - size.X, top - size.Y, size.X, size.Y}))
            top = there.Y - Apart;
    };
    if (ZelkW5ContestUi::Instance)
        standBelow(ZelkW5ContestUi::Instance->WaitRect);
    if (ZelkW5CountdownTips::Instance)
        standBelow(ZelkW5CountdownTips::Instance->Stack);
    return {right - root.Area().Right(), top - root.Area().Top()};
}

/// From the upper right corner. On a phone its usual place is the skill pad's, and on the desktop the tracker may reach it.
Vec2 FreePlace(const Box& box)
{
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    if (!hud || !hud->RadarRect() || !hud->TrackerRect())
        return {-FromRight, -FromTop};
    if (hud->MobileMenuTop)
        return PhonePlace(box, *hud);
    const Box& root = *box.Parent();
    const Engine::Rect tracker = HudParts::RectIn(*hud->TrackerRect(), root);
    // The lower of the two wins. A tracker ending 500 below the top gives -516; one ending at 400
    // leaves the usual -470.
    const float below = std::min(-FromTop, tracker.Y - root.Area().Top() - Apart);
    Vec3 menuRight, menuLeft;
    // StackTop fills menuRight, so it must come first in the condition. A box that would reach
    // below the menu's top moves to the left of the tracker, at its usual height.
    const bool reachesMenu =
        hud->StackTop(menuRight, menuLeft) && root.Area().Top() + below - box.Height() < root.MyNode().ToLocal(menuRight).Y;
    return reachesMenu ? Vec2{tracker.X - Apart - root.Area().Right(), -FromTop} : Vec2{-FromRight, below};
}

}

ZelkEscortUi::ZelkEscortUi()
    : _e(&CurrentEscort, [this](ZelkEscort& escort) {
          return AllOf(escort.Status.Subscribe([this](const Escort::ZelkEscortStatus& status) { OnStatus(status); }),
                       escort.CartGone.Subscribe([this](const Escort::CartPtr& cart) { OnGone(cart); }));
      })
{}

const UiPart legacyEscortPart =
    OnCanvas<ZelkEscortUi>(310, [](ZelkGameUi& ui) { ui.Escort = ZelkEscortUi::Build(ui.canvas, ui.client); });

Ref<ZelkEscortUi> ZelkEscortUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<UI::Box> root = ZelkW5Ui::Stretch("Eskort", &canvas->Box());
    // The component sits on the root, which stays active while Box is hidden, so Update can show
    // the box again.
    const Ref<ZelkEscortUi> window = root->Add<ZelkEscortUi>();
    window->_client = client;
    window->Box = ZelkW5Ui::TR("EskortKutusu", root, FromRight, FromTop, Width, 70);
    ZelkW5OnWorld::KeepBelowWindows(window->Box);
    const Ref<Image> ground = ZelkW5Ui::Img(window->Box, Color{0, 0, 0, 0.55f});
    if (!HudLook::Legacy())
        WhenDressed(*window, [ground] { ZelkW5Skin::DressPanel(ground); });
    window->_text = ZelkUiKit::Text(ZelkW5Ui::Stretch("Metin", window->Box, 8, 6, 8, 6), "", 12, Color(), Align::TopLeft);
    ZelkPanelWindowKit::UseGameFont(&root->MyNode());
    window->Box->SetScale(ZelkW5Mobil::On() ? 1.9f : 1);    // letters of two millimetres
    window->Box->SetActive(false);
    return window;
}

Markup ZelkEscortUi::CartName(const Escort::ZelkEscortCart& cart)
{
    return Markup("<color=#FFD84A>{0}</color> {1}")
        .With(cart.HostName,
              cart.Kind() == Escort::ZelkEscortKind::Corps ? ZelkUiText::T("lonca kervanı") : ZelkUiText::T("kervanı"));
}

std::string ZelkEscortUi::TaskState(int32_t state)
{
    // A state other than these three is shown as its number.
    return state == Running     ? ZelkUiText::T("sürüyor")
           : state == AtGoal    ? ZelkUiText::T("vardı")
           : state == Delivered ? ZelkUiText::T("teslim edildi")
                                : std::to_string(state);
}

std::string ZelkEscortUi::TimeText(int32_t seconds)
{
    // 45 seconds read 45 sn, and 125 read 02:05.
    const auto [minutes, rest] = ZelkEscort::TimeParts(seconds);
    return minutes < 1 ? ZelkUiText::T("{0} sn", rest) : Base::Format("{0:00}:{1:00}", minutes, rest);
}

std::string ZelkEscortUi::LabelOf(uint32_t crid) const { return PlateOf(_client, crid) ? PlateOf(_client, crid)->Text() : ""; }
// A hidden box keeps its last text, so whether it is shown must be asked first.
std::string ZelkEscortUi::BoxText() const { return Box->MyNode().ActiveSelf() ? _text->Text() : ""; }

void ZelkEscortUi::Update()
{
    if (!_e.Now() || !_client || !_client->Self)
        Box->SetActive(false);
    else if (_refresh.Due())
        Refresh();
    Engine::Rest();
}

void ZelkEscortUi::Refresh()
{
    const ZelkEscort* const escort = _e.Now();
    if (!escort)
        return;
    // Carts of others get their plate written, too, if they are present and their unit is found.
    // The text is set again at each refresh because the time runs down.
    for (const auto& [crid, cart] : escort->Carts)
        if (const auto plate = cart->Present() ? PlateOf(_client, crid) : nullptr)
            plate->SetText(Markup("{0}\n<size=85%><color=#9FD7FF>{1}</color></size>")
                               .With(CartName(*cart), TimeText(cart->RemainingSeconds())));

    Markup lines;
    const auto mine = escort->MyCarts();
    // Once he has no cart of his own, the stored status stays old until OnStatus brings another,
    // so a later cart begins with yolda and not with its predecessor's status.
    _statusIsOld |= mine.empty();
    for (const Escort::CartPtr& cart : mine)
        lines +=
            ZelkUiKit::Own(Markup("\n{0}: {1} · <color=#9FD7FF>{2}</color>\n<size=90%><color=#aaa>Durum: {3}</color></size>"))
                .With(ZelkUiText::T(KindTr(cart->Kind())), cart->HostName, TimeText(cart->RemainingSeconds()),
                      _statusIsOld || LastStatus.empty() ? ZelkUiText::T("yolda") : LastStatus);
    // Open tasks keep the box visible even without a cart.
    for (const auto& [task, state] : escort->TeamTasks)
        if (state != Delivered)
            lines += ZelkUiKit::Own(Markup("\n<size=90%>Görev {0}: {1}</size>")).With(task, TaskState(state));
    // Each entry begins with a newline, since the heading is put in front only when there is
    // something to show.
    Box->SetActive(!lines.Empty());
    if (lines.Empty())
        return;
    _text->SetText(ZelkUiKit::Own(Markup("<color=#FFD84A><b>Eskort</b></color>")) + lines);
    // The order matters: the text gives the height, the height decides the place, and KeepClear
    // needs the place. The 14 covers the margins of 6 above and below, with 2 to spare.
    Box->SetSizeDelta({Width, _text->PreferredHeight() + 14});
    Box->SetPosition(FreePlace(*Box));
    ZelkMobileHud::KeepClear(Box, -Box->Position().X);
}

void ZelkEscortUi::OnStatus(const Escort::ZelkEscortStatus& status)
{
    LastStatus = ZelkUiText::T(ZelkEscort::CodeText(status.Code));
    _statusIsOld = false;
    Say(ZelkUiText::T("Eskort: {0}", LastStatus));
    _refresh.Mark();
}

void ZelkEscortUi::OnGone(const Escort::CartPtr& cart)
{
    // The end of somebody else's cart isn't told; it only brings the next refresh forward.
    if (cart->Mine)
        Say(ZelkUiText::T(cart->Dead ? "Eskort: araban yok edildi" : "Eskort: araba ayrıldı"));
    _refresh.Mark();
}

void ZelkEscortUi::Say(const std::string& text)
{
    if (!_client)
        return;
    // The chat line needs the legacy look and an existing chat box; otherwise the text goes to the
    // client's log.
    if (HudLook::Legacy() && _client->ui && _client->ui->Chat)
        _client->ui->Chat->AddSystem(text);
    else
        _client->AddLog("[eskort] " + text);
}

}
