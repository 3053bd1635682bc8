/*
 * Plays the interface's sounds, which come in two ways. LateUpdate looks at the open panels from
 * time to time, and Listen picks at most one sound from what has changed since the last look or
 * was clicked. Events of the bag, the forge and the chat go straight to Tell, by subscriptions
 * made through the followers. The look at the panels needs _ui, which Attach sets right after it
 * has added the component.
 */
#include "UI/Kit/ZelkUiSounds.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Presentation/Audio/ZelkAudio.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>

namespace Zelk::UI {

namespace Input = Engine::Input;
using Audio::ZelkAudio;
using Panels = std::vector<Ref<Box>>;

namespace {

/// Whether one of the panels is not among the others. Those that are gone don't count.
bool HasMore(const Panels& panels, const Panels& others)
{
    return std::ranges::any_of(panels,
                               [&](const Ref<Box>& panel) { return panel && std::ranges::find(others, panel) == others.end(); });
}

}

// Each follower gets a way to find its source and a way to subscribe to it. The sources needn't
// exist yet when this is built; LateUpdate asks for them each time.
ZelkUiSounds::ZelkUiSounds()
    : _bag([] { return Items::ZelkInventory::Instance.Get(); },
           [this](Items::ZelkInventory& bag) {
               return bag.ItemUsed.Subscribe([this](const Items::ItemPtr& item, float) {
                   if (item->Def() && item->Def()->IsPotion())
                       Tell(ZelkAudio::UiDrinkPotion);
               });
           }),
      _forge(Systems::Running<Ztl::ZelkZtl>,
             [this](Ztl::ZelkZtl& forge) {
                 return forge.Decomposed.Subscribe([this](int32_t code) {
                     if (code == Protocol::Game::EquipStoveMessages::DecomposeCode::Success)
                         Tell(ZelkAudio::UiDecompose);
                 });
             }),
      _chat(Systems::Running<Chat::ZelkChatChannels>, [this](Chat::ZelkChatChannels& chat) {
          return chat.Received.Subscribe([this](const Chat::ZelkChatLine& line) {
              // Looked up anew for each message, since the friends may not be running; without
              // them no message counts as a friend's.
              const auto* friends = Systems::Running<Social::ZelkFriends>();
              if (line.Channel == Chat::ChatChannel::Private && line.Error == 0 && friends && friends->IsFriend(line.Speaker))
                  Tell(ZelkAudio::UiFriendMessage);
          });
      })
{}

void ZelkUiSounds::Tell(int32_t box)
{
    if (ZelkAudio::Instance)
        ZelkAudio::Instance->PlayUi(box);
}

const UiPart soundsPart = OnCanvas<ZelkUiSounds>(510, [](ZelkGameUi& ui) { ui.Sounds = ZelkUiSounds::Attach(&ui); });

Ref<ZelkUiSounds> ZelkUiSounds::Attach(const Ref<ZelkGameUi>& ui)
{
    const Ref<ZelkUiSounds> sounds = ui->MyNode().Add<ZelkUiSounds>();
    sounds->_ui = ui;
    return sounds;
}

void ZelkUiSounds::LateUpdate()
{
    // These come before the early return, so that the subscriptions are tended even while there is
    // nothing to scan.
    _bag.Now();
    _forge.Now();
    _chat.Now();
    constexpr float every = 0.25f;
    const bool hasInput = Input::AnyKeyDown() || Input::MouseUp(0) || Input::MouseUp(1);
    const uint32_t comings = Engine::Ui::Canvas::Comings();    // no window comes or goes without one
    // Input leads to a scan at once. Without it, both the quarter second must be over and the
    // canvas must have counted a change: a window that comes 0.1 s after a scan is noticed about
    // 0.15 s later.
    if (!_ui || (!hasInput && (Engine::Time::Unscaled() < _nextScan || comings == _seen)))
        return Engine::Rest();
    _seen = comings;
    _nextScan = Engine::Time::Unscaled() + every;
    const int32_t sound = Listen();
    if (sound && ZelkAudio::Instance)
        ZelkAudio::Instance->PlayUi(sound, false);
}

int32_t ZelkUiSounds::Listen()
{
    Panels now = _ui->OpenPanels();
    // The first look just fills _prev, as there is nothing to compare with.
    const bool hasOpened = _primed && HasMore(now, _prev), hasClosed = _primed && HasMore(_prev, now);
    _prev = std::move(now);
    _primed = true;
    // The order decides when several things happen together: a window that replaces another is
    // heard as opening, and a click that opens one makes no click sound besides.
    if (hasOpened)
        return Opens++, ZelkAudio::UiWindowOpen;
    if (hasClosed)
        return Closes++, ZelkAudio::UiWindowClose;
    if (Input::MouseUp(0) && OverButton())
        return Clicks++, ZelkAudio::UiButtonClick;
    return 0;
}

bool ZelkUiSounds::OverButton()
{
    const auto system = Engine::Ui::EventSystem::Current();
    const auto hit = system ? system->TopHit(Input::Mouse()) : Engine::Ui::Hit();
    // The topmost hit may be a caption or picture within the button, hence the search upwards.
    // Without an event system the hit is empty and the answer false.
    return hit && hit.Node->FindAbove<Button>();
}

}
