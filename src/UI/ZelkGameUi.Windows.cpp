#include "UI/ZelkGameUi.h"

#include "Base/Guard.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Material.h"
#include "Features/Items/ZelkItemHotkeys.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkRollMsg.h"
#include "Game/Notices/ZelkServerResults.h"
#include "Game/Units/ZelkLabel.h"
#include "Net/NetEvent.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::UI {

namespace {

/// What a character has left open, or unanswered, ends with its stay, and nobody takes a question from outside along into the
/// world. Windows that keep something for the character's return have put it away by the end of the frame.
class DeskClearer : public Engine::Component {
public:
    void OnNet(const Net::NetEvent& e)
    {
        const auto* const entered = e.As<Net::EnterGameEvent>();
        _isDue |= e.Is<Net::LeftWorldEvent>() || (entered && entered->Ok);
    }

    void LateUpdate() override
    {
        if (!std::exchange(_isDue, false))
            return;
        ZelkMsgBallUi::Clear();
        ZelkW5Modal::ClearQueue();
        if (ZelkW5Modal::Current)
            ZelkW5Modal::Current->Dismiss();
        for (const int32_t order : {ZelkW5Esc::Modal, ZelkW5Esc::Popup, ZelkW5Esc::Window})
            ZelkW5Esc::CloseWindows(order);
    }

private:
    bool _isDue = false;
};

const UiPart deskPart = OnCanvas<DeskClearer>(40, [](ZelkGameUi& ui) {
    if (!ui.client)
        return;
    const Ref<DeskClearer> desk = ui.MyNode().Add<DeskClearer>();
    ui.client->NetEventSeen.Subscribe<&DeskClearer::OnNet>(desk.Get());
});

/// In between, without a window of its own.
UiPart::Spec Step(int32_t place, std::string_view name, UiPart::Builder take)
{
    return {.Ground = UiPart::Ground::Canvas, .Place = place, .Name = name, .Build = std::move(take)};
}

const UiPart rollMessages(Step(41, "ZelkRollMsg", [](ZelkGameUi& ui) { ZelkRollMsg::Attach(ui.client); }));
const UiPart results(Step(43, "ZelkServerResults", [](ZelkGameUi& ui) { ZelkServerResults::Attach(ui.client); }));
const UiPart quests(Step(60, "ZelkQuests", [](ZelkGameUi& ui) { Quests::ZelkQuests::Ensure(ui.client); }));
const UiPart namePlates(Step(61, "ZelkLabel", [](ZelkGameUi&) {
    constexpr int beforeAllTransparent = 2990;
    if (const auto& names = Game::ZelkLabel::SharedOutlined())
        names->SetQueue(beforeAllTransparent);
}));
const UiPart debugKeys(Step(580, "ZelkItemHotkeys", [](ZelkGameUi& ui) {
    if (const auto keys = Engine::FindAny<Items::ZelkItemHotkeys>(); ui.Shop && keys)
        keys->showShopList = false;
}));

const UiPart hudButtons(Step(520, "HUD buttons", [](ZelkGameUi& ui) { ui.WireHudButtons(ui.client); }));
const UiPart messagesOnTop(Step(500, "messages on top", [](ZelkGameUi& ui) {
    if (ui.MsgBalls)
        ui.MsgBalls->MyNode().SetLastSibling();    // windows that come to the top stay below it
}));

}

/// One that can't be built is missing; the others see to it.
void ZelkGameUi::BuildWindows()
{
    for (const UiPart* part : UiPart::On(UiPart::Ground::Canvas))
        Base::Guard::Run(part->Row.Name, [&] { part->Row.Build(*this); });
}

}
