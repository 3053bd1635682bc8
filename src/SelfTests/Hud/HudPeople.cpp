/*
 * Drives two features through the running game UI and judges what the player would see: the
 * suicide action on its way from the skill window to a shortcut, and the portraits of a private
 * talk. Steps awaits the other routines in order, and they hand over through the UI itself: what
 * Take leaves on the pointer is what Put drops, and what Put drops is what Use presses. The
 * portrait scenario opens talks and watches the window's reply counters. Both need a client that
 * is in the game with a server that answers.
 */
#include "Base/Text.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Character/ZelkShortcuts.h"
#include "Features/Combat/ZelkSuicide.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/Chat/ZelkW5ChatPortrait.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Hud/ZelkW5Suicide.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkQuickKind;

namespace {

/// The way out for who is stuck: from the skill window onto the pointer, from there to a shortcut, and a question before it works.
class HudSuicideTest final : public Scenario {
    Routine Steps() override;
    Routine Take();
    Routine Put();
    Routine Use();

    Skills::ZelkSkillBar& Bar() const { return *Skills::ZelkSkillBar::Instance; }
    // Zero-based, so this is the tenth slot, the one whose key the messages call 0. Steps
    // overwrites it and puts its former content back.
    static constexpr int32_t Slot = 9;
};

/// A talk shows both as they are dressed now. The server is asked for the partner's clothes.
class HudPortraitsTest final : public Scenario {
    Routine Steps() override;
    // The counter is a pointer to a member, so that one routine can wait for either of the two
    // replies.
    Routine Answer(int32_t UI::ZelkW5PrivateChat::* counter, uint32_t gid, std::string name, std::string what);
    Engine::Ref<UI::ZelkW5PrivateChat> _chat;
};

const Scenario::Entry<HudSuicideTest>
    suicide({.Switch = "-zelkW5IntiharCanli", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 3});
const Scenario::Entry<HudPortraitsTest>
    portraits({.Switch = "-zelkW5PortreCanli", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 2});

// ---- the way out

Routine HudSuicideTest::Steps()
{
    co_await Take();
    // With nothing on the pointer the click in Put would prove nothing, and Take has already
    // reported why.
    if (!UI::ZelkCursorItem::HoldingAction())
        co_return;
    // A copy, taken before Put overwrites the entry; a reference would show the new action at the
    // time of restoring.
    const auto before = Bar().Entries[Slot];
    co_await Put();
    co_await Use();
    // Assign takes one number whose meaning depends on the kind: an item is named by its itemId,
    // anything else by its skillSlot.
    Bar().Assign(Slot, before.kind, before.kind == ZelkQuickKind::Item ? before.itemId : before.skillSlot);
    co_await Seconds(0.3f);
}

Routine HudSuicideTest::Take()
{
    auto* const window = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5SkillWin>();
    Check(window, "beceri penceresi + kısayol çubuğu var");
    if (!window)
        co_return;
    Check(UI::ZelkW5Suicide::Icon() && !UI::ZelkW5Suicide::Name().empty() && !UI::ZelkW5Suicide::Tip().empty(),
          "simge 221 (Icon.idx ChiBang_018 → doku 8 (200,80): orijinalde de boş altın çerçeve, KARAR İN 1), ad «"
              + UI::ZelkW5Suicide::Name() + "», ipucu «" + UI::ZelkW5Suicide::Tip() + "»");
    // Toggle would close a window that is open already, so the state is asked first.
    if (!client->ui->Skills->Open())
        client->ui->Skills->Toggle();
    co_await Seconds(0.5f);
    window->Tabs->Select(1);
    co_await Seconds(0.5f);
    Check(window->ListsSuicide(), "«diğer beceriler» sekmesinin sonunda «Dirilmeye zorla» satırı");
    co_await Shot("_intihar_beceri");
    window->TestClickSuicide();
    co_await Frames(2);
    const auto pointer = UI::ZelkW5CursorIcon::Instance;
    // The pointer has to hold the action and also show its icon; the two are asked of different
    // objects, ZelkCursorItem and ZelkW5CursorIcon, and could disagree.
    Check(UI::ZelkCursorItem::HoldingAction() && pointer && pointer->Shown() && pointer->Sprite() == UI::ZelkW5Suicide::Icon(),
          "satıra tık → imleçte simge 221");
}

Routine HudSuicideTest::Put()
{
    auto& shortcuts = *Systems::ZelkSystems::Modules()->Shortcuts;
    // Read before the click, so that only an update sent after it counts. The check below asks for
    // more than this number, not for exactly one more.
    const int32_t sent = shortcuts.UpdatesSent;
    co_await Hands::Click(client->ui->MainHud->QuickBar->Get(Format("ICON_{0}", Slot)));
    co_await Seconds(0.5f);
    Check(Bar().Entries[Slot].kind == ZelkQuickKind::Action && !UI::ZelkCursorItem::HoldingAction()
              && Bar().IconAt(Slot) == UI::ZelkW5Suicide::Icon(),
          "kısayol yuvası 0'a tık → eylem öğesi, imleç boşaldı, simge 221 çubukta");
    // The shortcut is looked up by the bar's panel and slot, (108, 9), while the entry found there
    // has to point to panel 122. A missing entry fails the check and is not dereferenced.
    constexpr int32_t bar = 108, actions = 122;
    const auto entry = shortcuts.At(bar, Slot);
    Check(shortcuts.UpdatesSent > sent && entry && entry->Panel == actions && entry->X == Game::ZelkSuicide::ActionType
              && entry->Id == Game::ZelkSuicide::ActionItemId,
          entry ? Format("4302 → kısayol {{122, {0}, {1}, id {2}}}", entry->X, entry->Y, entry->Id) : "4302 → kısayol yok");
}

Routine HudSuicideTest::Use()
{
    // The window must be open before the press, otherwise the check that the press closed it would
    // pass without proving anything.
    if (!client->ui->Skills->Open())
        client->ui->Skills->Toggle();
    co_await Frames(1);
    const int32_t asked = UI::ZelkW5Suicide::Asked;
    Bar().Press(Slot);
    co_await Seconds(0.4f);
    // Kept for the end of the routine, where the question is dismissed without being confirmed. It
    // may be null when no question came, which the check reports.
    const auto question = UI::ZelkW5Modal::Current;
    Check(UI::ZelkW5Suicide::Asked == asked + 1 && !Judges::Asked().empty() && !client->ui->Skills->Open(),
          "kısayolu kullan → beceri penceresi kapandı, kutu 31787: «" + Judges::Asked() + "» (son: " + Bar().LastResult + ")");
    co_await Shot("_intihar_onay");
    if (question)
        question->Dismiss();
    co_await Frames(1);
}

// ---- portraits

Routine HudPortraitsTest::Answer(int32_t UI::ZelkW5PrivateChat::* counter, uint32_t gid, std::string name, std::string what)
{
    // The reply is recognised by the change of its counter. The wait ends at the first change or
    // after 5 seconds, but the check wants exactly one more: from 2 only 3 passes, while 2 (no
    // reply) and 4 (two replies) fail.
    const int32_t before = _chat.Get()->*counter;
    _chat->Open(gid, name);
    const double start = Engine::Time::Real();
    co_await Await([&] { return _chat.Get()->*counter != before; }, 5);
    Check(_chat.Get()->*counter == before + 1,
          Format("{0} ({1:0.0} sn; {2})", what, Engine::Time::Real() - start, _chat->LastEquipInfo));
    co_await Seconds(0.5f);
}

Routine HudPortraitsTest::Steps()
{
    using Chat = UI::ZelkW5PrivateChat;
    constexpr uint32_t nobody = 2147421967;
    constexpr const char* name = "PortreDenemesi";    // under the own one the window would refuse
    _chat = Chat::Instance;
    // Zero stands for not being in the game yet, and ends the scenario below.
    const uint32_t own = client->SelfInit ? client->SelfInit->IdCard : 0;
    Check(_chat && own != 0, Format("özel sohbet {0}, kendi GID {1}", bool(_chat), own));
    if (!_chat || own == 0)
        co_return;
    // Registered before the first talk is opened. The lambda holds its own reference to the
    // window, so it does not depend on the member.
    undo.Later([chat = _chat] { chat->CloseAll(); });
    // With the own id as the partner no second player has to be online.
    co_await Answer(&Chat::Got13313, own, name, Format("4395 {{163,1,1}} kendi GID {0} → 13313", own));
    // This same portrait is looked at again after closing and after reopening: closing must drop
    // the realized model but keep the actor, and reopening must realize it once more.
    const auto partner = _chat->PortraitOther(own);
    Check(partner && partner->HasActor() && partner->Realized(),
          Format("13313 → karşı portre aktörü sınıf {0}, {1} parça", partner ? partner->Profession : -1,
                 partner ? partner->Renderers() : 0));
    co_await Shot("_ozel_portre_canli");
    _chat->CloseAll();
    co_await Frames(1);
    Check(partner && partner->HasActor() && !partner->Realized(), "kapat → karşı model bırakıldı (sınıf + giysi saklı)");
    _chat->Open(own, name);
    co_await Seconds(0.6f);
    const auto me = _chat->PortraitMe(own);
    // The own portrait may be missing or have no actor; if it has one, it must be realized and
    // breathing like the partner's.
    Check(partner && partner->Realized() && partner->InBreath() && !Base::Contains(partner->BreathState, "ZhanDou")
              && (!me || !me->HasActor() || (me->Realized() && me->InBreath())),
          "yeniden aç → karşı " + (partner ? partner->BreathState : "") + ", ben " + (me ? me->BreathState : "")
              + " (nefes, savaş duruşu değil)");
    co_await Shot("_ozel_portre_canli_yeniden");
    _chat->CloseAll();
    // The talks are closed by now, and an id that nobody uses must raise the other counter, the
    // one for a refusal.
    co_await Answer(&Chat::Got13315, nobody, "YokKisi", "4395 {163,1,1} kullanılmayan GID → 13315 {163,1,−1} + GID");
}

}

}
