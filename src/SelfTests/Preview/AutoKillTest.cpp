/*
 * Opens the window of the automatic hunt and checks its defaults, how its boxes and skill slots
 * act on each other, and that closing it drops what wasn't saved. All steps work on one window in
 * a fixed order: the defaults are judged before anything is touched, and the changes that PickUp()
 * and Skills() leave behind are what the reopening at the end is measured against.
 */
#include "Engine/Ui/Button.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Scenario.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Seconds;
using UI::ZelkW5AutoKillUi;

/// The settings of the automatic hunt: what is chosen at first, which choices go together, and that nothing is kept unsaved.
class AutoKillTest final : public Scenario {
    Engine::Routine Steps() override;
    Engine::Routine PickUp();
    Engine::Routine Skills();

    // Set and tested at the start of Steps(); the other routines use it without a test.
    Engine::Ref<ZelkW5AutoKillUi> _window;
};

namespace {

// What SkillAt() gives for a slot without a skill.
constexpr int32_t EmptySkill = 255;

const Scenario::Entry<AutoKillTest> autoKillTest(
    {.Switch = "-zelkW5AutoKillTest", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5Offline", .Order = 10, .Label = "takım: "});

// Takes a bit's number, not a mask: of 0x27F, bit 9 is set and bit 7 isn't.
bool Has(uint32_t flags, int32_t bit) { return flags >> bit & 1; }

}

Engine::Routine AutoKillTest::Steps()
{
    _window = ZelkW5AutoKillUi::Instance;
    if (!_window)
        co_return Fail("W5 oto av penceresi kurulmadı");
    const auto place = UI::PlayerActionButton::Of("BN_gua");
    const auto button = place ? place->Find<Engine::Ui::Button>() : nullptr;
    Check(bool(button), "radarda BN_gua");
    // Without the radar button the check above has failed, but the window is opened all the same,
    // so the rest can be tested.
    button ? button->Clicked.Raise() : _window->Toggle();
    co_await Seconds(0.6);
    Check(_window->IsOpen(), "radar BN_gua → «OTO-BOT» penceresi açık (OA.40), düğme '" + _window->StartLabel() + "'");

    // The mask covers bits 0 to 6, 9 and 15. Bit 15 must be off and the others on; bits outside
    // the mask may have either value, so the flags in the message can differ from 0x27F on
    // success.
    constexpr uint32_t judged = 0x827F,
                       usual = 0x27F;    // all six boxes and what stands for them, the middle range, no decomposing
    const auto& w = *_window;
    Check((w.Flags() & judged) == usual && w.Star(0) == 1 && w.Star(1) == 1 && w.Star(2) == 0 && w.Star(3) == 0,
          Format("varsayılan (OA.44): bayrak 0x{0:X}, listeler [{1},{2},{3},{4}]", w.Flags(), w.Star(0), w.Star(1), w.Star(2),
                 w.Star(3)));
    co_await Shot("otoav_ust");
    co_await PickUp();
    co_await Skills();

    // Closed without saving: list 0 must go back from 2 to 1, and slot 3 from skill 2 to empty.
    _window->Close();
    co_await Seconds(0.6);
    _window->Toggle();
    co_await Seconds(0.6);
    Check(_window->Star(0) == 1 && _window->SkillAt(3) == EmptySkill,
          "yeniden açılışta kaydedilmemiş değişiklik kaybolur (OA.43)");
    _window->Close();
    co_await Seconds(0.4);
}

Engine::Routine AutoKillTest::PickUp()
{
    using Bits = Protocol::Game::AutoKillBits;
    _window->TestFlag(Bits::PisEquip, false);
    co_await NextFrame();
    Check(!Has(_window->Flags(), Bits::PisAll), "temel kutu kapanınca «Hepsini topla» da kapanır (OA.12)");
    // The reverse doesn't hold: with the box on again all six are set, yet the one for all stays
    // off until it is chosen itself.
    _window->TestFlag(Bits::PisEquip, true);
    co_await NextFrame();
    Check(!Has(_window->Flags(), Bits::PisAll), "hepsi elle açılınca «Hepsini topla» kendiliğinden açılmaz (OA.12)");
    _window->TestFlag(Bits::PisAll, true);
    co_await NextFrame();
    // Bits 0 to 6, the six boxes and the one that stands for them.
    constexpr uint32_t basic = 0x7F;
    Check((_window->Flags() & basic) == basic, "«Hepsini topla» açılınca 6 temel kutu açılır");

    _window->TestOpenList(0);
    co_await Seconds(0.3);
    co_await Shot("otoav_liste");
    // Differs from the default of 1, or the reopening in Steps() would prove nothing.
    _window->TestStar(0, 2);
    co_await NextFrame();
    Check(_window->Star(0) == 2 && _window->Dirty(), "liste seçimi + değişiklik bayrağı (OA.46)");
    _window->TestScroll(0);
    co_await Seconds(0.4);
    co_await Shot("otoav_alt");
}

Engine::Routine AutoKillTest::Skills()
{
    // PutSkill() must refuse this skill, while TestPutSkill() below gets the same one into a slot.
    _window->PutSkill(1, 2);
    co_await NextFrame();
    Check(_window->SkillAt(1) == EmptySkill, "öğrenilmemiş / pasif beceri yuvaya alınmaz (QA P2)");
    // One skill in two slots, one after the other: the later slot keeps it and the earlier one is
    // emptied.
    _window->TestPutSkill(0, 2);
    _window->TestPutSkill(3, 2);
    co_await NextFrame();
    Check(_window->SkillAt(3) == 2 && _window->SkillAt(0) == EmptySkill, "aynı beceri başka yuvadan silinir (OA.28)");
}

}
