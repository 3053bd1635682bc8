/*
 * Takes the level-up reminder through its states: experience one short of the threshold, threshold
 * reached, hover and click, the button in the character window, and experience short again. After
 * that come the HUD effects for quests and the bag. The interface reads _level and _exp through a
 * hook, and a request for the next level raises _sent, so a step changes these fields, waits some
 * frames and looks at the result. The steps build on one another: the click in HoverAndClick opens
 * the character window that CheckButton and PressButton work in, and FallBelow closes it.
 */
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/SendEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/Windows/EffectPixels.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5LevelUpTipUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudHoxFx.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
namespace ZelkCombatData = Game::ZelkCombatData;
using UI::Box;
using UI::ZelkW5Button;
using UI::ZelkW5CharWin;
using UI::ZelkW5GuideBalloon;
using UI::ZelkW5HudHoxFx;
using UI::ZelkW5LevelUpTipUi;
using UI::ZelkW5Modal;
using UI::ZelkW5UiHox;
using UI::ZelkNoticeOut::T;
using UI::ZelkUiNotify::Recent;

/// What the interface does when the experience of a level is full. The tip reads a made-up character, and the request for the
/// next level is counted in place of being sent.
class ZelkW5SeviyeTest final : public Scenario {
    Routine Steps() override;

    void CheckTexts();
    Routine ReachThreshold();
    void CheckTipPlace();
    Routine HoverAndClick();
    Routine CheckButton();
    Routine PressButton();
    Routine FallBelow();
    Routine QuestButton();
    Routine QuestsCountAgain();
    Routine BagButton();
    // The arguments are taken by value, so the coroutine has its own copies of the references and
    // the text while it is suspended.
    Routine Fx(Ref<ZelkW5UiHox> effect, Ref<Box> host, std::string where);

    static ZelkW5LevelUpTipUi& Tip() { return *ZelkW5LevelUpTipUi::Instance; }
    static ZelkW5HudHoxFx& Hud() { return *ZelkW5HudHoxFx::Instance; }
    // The comparison is strict: a difference of exactly `by` is no longer near.
    static bool Near(float a, float b, float by = 0.5f) { return std::abs(a - b) < by; }
    // Full means exactly the threshold of the next level. One point less is the highest experience
    // at which the tip must stay away, and several steps use that with a plain decrement.
    void Stand(int32_t level) { _level = level, _exp = ZelkCombatData::ExpToReach(level + 1); }    // with full experience

    int32_t _level = 49;
    // Stays 0 until ReachThreshold calls Stand, so the hook reports an empty level until then.
    int64_t _exp = 0;
    // Raised by SendHook. PressButton compares it with the value it found at its start, not with
    // 0.
    int32_t _sent = 0;
};

static const Scenario::Entry<ZelkW5SeviyeTest> w5SeviyeTest({.Switch = "-zelkW5SeviyeTest",
                                                             .Tag = "[W5-SEVIYE-TEST]",
                                                             .Kind = ScenarioKind::Offline,
                                                             .World = {.Level = 49, .ExpFraction = 0.97f, .Crid = 7},
                                                             .Form = ReportForm::Lines,
                                                             .Files = "seviye_",
                                                             .FilesNameLanguage = true,
                                                             .Folder = "seviye"});

Routine ZelkW5SeviyeTest::Steps()
{
    // The wait can end without the two instances. Tip() and Hud() dereference them unchecked, so
    // the condition is tested once more before anything else runs.
    co_await WaitFor([] { return ZelkW5LevelUpTipUi::Instance && ZelkW5HudHoxFx::Instance; }, 10, "ZelkW5LevelUpTipUi kuruldu");
    if (!ZelkW5LevelUpTipUi::Instance || !ZelkW5HudHoxFx::Instance)
        co_return;
    CheckTexts();
    undo.Set(client->cam, &Engine::Camera::LayerMask, 1u << Box::Layer);    // pictures are quicker without the world
    // The lambda reads the fields at the time of the call, so later changes to _level and _exp
    // reach the tip without setting the hook again.
    undo.Set(ZelkW5LevelUpTipUi::SourceHook, [this] { return ZelkW5LevelUpTipUi::Standing{_level, _exp, true}; });
    undo.Set(ZelkW5LevelUpTipUi::SendHook, [this] { _sent++; });
    co_await ReachThreshold();
    co_await HoverAndClick();
    co_await CheckButton();
    // PressButton dereferences the button without a test of its own. CheckButton has already
    // reported a missing one.
    if (Tip().LevelUpButton)
        co_await PressButton();
    co_await FallBelow();
    co_await QuestButton();
    co_await QuestsCountAgain();
    co_await BagButton();
}

/// The effect plays on its host, and is seen.
Routine ZelkW5SeviyeTest::Fx(Ref<ZelkW5UiHox> effect, Ref<Box> host, std::string where)
{
    co_await Frames(6);
    // The effect's node has to lie below the host's node, so one that plays on another button
    // fails here even though it would show pixels.
    Check(effect && host && effect->MyNode().IsBelow(host->MyNode()) && effect->Playing(), where + ": efekt kuruldu ve oynuyor");
    // Without drawing there are no pixels to count, so the visible part is skipped and not failed.
    // A missing effect has already failed in the check above.
    if (!effect || Engine::Application::IsBatch())
        co_return Skip(where + ": görünür", effect ? "çizim kapalı" : "efekt yok");
    // The texture is filled in drawn frames, so counting before this wait could read an empty
    // picture.
    co_await DrawnFrame();
    const int32_t drawn = EffectPixels::Drawn(effect);
    Check(drawn >= EffectPixels::Visible, Format("{0}: görünür ({1} piksel)", where, drawn));
}

// ---- the tip

void ZelkW5SeviyeTest::CheckTexts()
{
    const int64_t need = ZelkCombatData::ExpToReach(_level + 1);
    Check(need > 0, Format("deneyim tablosu: sv {0} eşiği {1}", _level + 1, need));
    Check(bool(ZelkW5LevelUpTipUi::IconSprite()), Format("simge {0} (ui_simge_{0}.png)", ZelkW5LevelUpTipUi::IconId));
    Check(!ZelkW5LevelUpTipUi::TooltipText().empty(), "TxtRes 1179 «" + ZelkW5LevelUpTipUi::TooltipText() + "»");
    Step(Format("FormulaParameter.cfg: LevelUpBySelf {0}, LevelUpManully {1}", ZelkW5LevelUpTipUi::LevelUpBySelf(),
                ZelkW5LevelUpTipUi::LevelUpManully()));
}

Routine ZelkW5SeviyeTest::ReachThreshold()
{
    // Stand fills the experience up to the threshold, and the decrement leaves it one point short.
    // Raising it by one further down then crosses the threshold exactly, which shows that the
    // comparison includes equality.
    Stand(_level);
    _exp--;
    co_await Frames(4);
    Check(!Tip().Tipped && !Tip().Shown() && !ZelkW5LevelUpTipUi::RoleIcon, "deneyim < eşik: ipucu yok, rol efekti yok");
    co_await Shot("once_hud");

    // Taken before the threshold is crossed, so that an older notice with the same key in Recent()
    // is not mistaken for the new one.
    const Base::DateTime before = Base::DateTime::UtcNow();
    _exp++;
    co_await Frames(8);
    Check(Tip().Tipped && Tip().Shown(), "deneyim ≥ eşik → SpecialTipIcon gösterildi");
    Check(ZelkW5LevelUpTipUi::RoleIcon && Tip().CharTip, "rol simgesi efekti + karakter penceresi ipucu açık");
    CheckTipPlace();
    co_await Fx(Tip().Effect, Tip().WindowRect, "ipucu penceresi 12065 «picture + 25, + 22, 11 × 9, 1.05, 1.11»");

    const bool told = std::ranges::any_of(
        Recent(), [&](const auto& entry) { return entry.Utc >= before && entry.TextKey.starts_with("75672"); });
    // The notice is due just when the level lies above this limit. The check compares two truth
    // values, so a missing notice fails as well as an unwanted one: at level 49 a limit of 48
    // demands it, a limit of 49 forbids it.
    const int32_t limit = ZelkW5LevelUpTipUi::LevelUpBySelf();
    Check(told == (_level > limit),
          Format("75672 mesaj topu {0} (sv {1}, LevelUpBySelf {2})", told ? "geldi" : "gelmedi", _level, limit));
    co_await Fx(Hud().RoleIcon, UI::PlayerActionButton::Of("BN_FUNC_0"), "HUD karakter düğmesi BN_FUNC_0 12065 +21,+23 12×8");
}

/// In its corner of the screen, clear of the menu's icons.
void ZelkW5SeviyeTest::CheckTipPlace()
{
    // The gaps follow from the offsets named in the check's text and a size of 50: 250 - 50 = 200
    // from the right, and 180 - 50 + 8 = 138 from the bottom.
    constexpr float fromRight = 200, fromBottom = 138, size = 50, gapToMenu = 4, aboveMenu = 8;
    const Box& layer = *Tip().WindowRect->Parent();
    // Tip, menu row and upper row are all reckoned within the same layer. Their edges could not be
    // compared otherwise.
    const Rect tip = ZelkW5GuideBalloon::RectIn(*Tip().WindowRect, layer);
    const float right = layer.Area().Right() - tip.Right(), bottom = tip.Y - layer.Area().Y;
    const Ref<Box> menu = UI::HudPlaces::Instance ? UI::HudPlaces::Instance->MenuRect() : nullptr;
    const Rect row = menu ? ZelkW5GuideBalloon::RectIn(*menu, layer) : Rect();
    const Ref<Engine::Node> upper = menu ? menu->MyNode().Parent()->FindChild("MenuEk") : nullptr;
    // Without an active upper row, the menu row itself is what the tip has to stand above.
    const Rect stack = upper && upper->Active() ? ZelkW5GuideBalloon::RectIn(*Box::Of(*upper), layer) : row;
    // Y grows upwards, so Top() is the larger edge. If the rows end at 160, the tip has to start
    // at 168, within 1, and that is accepted in place of the usual 138.
    const bool isLifted = menu && bottom > fromBottom && Near(tip.Y, stack.Top() + aboveMenu, 1);    // where the menu is raised
    Check(Near(right, fromRight, 1) && (Near(bottom, fromBottom, 1) || isLifted) && Near(tip.Width, size),
          Format("yer: ekran sağ −250, alt −180 + BarGap 8, 50×50 (sağ boşluk {0:0}, alt {1:0})", right, bottom));
    // The row is made 4 higher before the test. Y is its lower edge, so the extra height reaches
    // up towards the tip, and being clear of it means a gap of about 4 or more.
    if (!menu)
        Fail("W5 HUD «Menu» yok");
    else
        Check(Judges::AreClear(tip, {row.X, row.Y, row.Width, row.Height + gapToMenu}),
              Format("menü simge satırından boşluk {0:0.#} px (≥ 4)", tip.Y - row.Top()));
    const Ref<UI::Image>& picture = Tip().Picture;
    Check(picture && picture->ShownSprite() && Near(picture->Box().Width(), 40), "simge 1770 doğal boyda 40×40");
}

Routine ZelkW5SeviyeTest::HoverAndClick()
{
    const Ref<Engine::Node> picture = &Tip().Picture->MyNode();
    Engine::Ui::PointerEvent pointer;
    // The event goes straight to the picture's handler, so the result doesn't depend on where a
    // real pointer is.
    Engine::Ui::Send(picture, &Engine::Ui::EnterHandler::PointerEntered, pointer);
    co_await Frames(30);
    const std::string expected = Game::ZelkTexts::Format(T(1179)).Source();
    Check(Tip().TipShown() == expected, "ipucu metni «" + Tip().TipShown() + "» = 1179");
    co_await Shot("ipucu");
    // Ends the hover before the click, because the click hides the very tip that is hovered.
    Engine::Ui::Send(picture, &Engine::Ui::ExitHandler::PointerLeft, pointer);

    Tip().Click();
    co_await Frames(10);
    co_await Seconds(1.2f);
    // Fetched after the click, which is what opens the window. The pointer may be null, so the
    // check tests it before looking at the window and its tab.
    const ZelkW5CharWin* const window = ZelkW5CharWin::Current();
    Check(!Tip().Shown() && !ZelkW5LevelUpTipUi::RoleIcon, "tık → ipucu gizlendi, rol efekti kapandı");
    Check(window && window->Win->IsOpen() && window->Tabs->Selected == ZelkW5CharWin::TabCharacter,
          "tık → karakter penceresi KARAKTER sekmesinde açık");
    Check(!Hud().RoleIcon, "HUD BN_FUNC_0 12065 silindi");
}

// ---- the button in the character window

Routine ZelkW5SeviyeTest::CheckButton()
{
    const Ref<ZelkW5Button> button = Tip().LevelUpButton;
    Check(button && button->button->Usable(), "«Lv UP» düğmesi var ve etkin (deneyim %100)");
    // The rest reads the button's box and its parent, so there is nothing to go on with.
    if (!button)
        co_return;
    const Ref<Box> rect = button->Rect();
    const std::string caption = button->label ? button->label->ShownText() : "", wanted = ZelkW5LevelUpTipUi::LvUpCaption();
    // The caption may be shown as it is written in the texts or in the form that Up makes of it.
    Check(caption == wanted || caption == UI::ZelkW5Ui::Up(wanted),
          "düğme yazısı «" + caption + "» (resim PIC_PLAYER_UP «Lv UP»)");
    Check(Near(rect->Width(), 96) && Near(rect->Height(), 28),
          Format("düğme W5 ölçüsü {0:0}×{1:0}", rect->Width(), rect->Height()));
    // The experience bar is looked up by name beside the button, under the same parent. If it is
    // missing the check fails too, as an overlap could then not be ruled out.
    const Ref<Engine::Node> bar = button->MyNode().Parent()->FindChild("Tecrube");
    Check(bar && Judges::AreClear(Judges::ScreenRect(Box::Of(*bar)), Judges::ScreenRect(rect)),
          "deneyim çubuğu düğmeyle çakışmıyor");

    co_await Fx(Tip().ButtonEffect, rect, "karakter penceresi «Lv UP» 12065 8×18 (+27.5,+14 / 0.95, 51×17 → 96×28 oranla)");
    if (const Ref<ZelkW5UiHox> effect = Tip().ButtonEffect) {
        // Offsets and scales grow with the button, each axis by its own factor: 27.5 · 96/51 is
        // about 51.76 and 14 · 28/17 about 23.06, while the scales become about 1.788 and 1.647.
        // The 17 is a float on purpose of the result: in whole numbers 28 / 17 would be 1.
        constexpr Engine::Vec2 point{27.5f * 96 / 51, 14 * 28 / 17.0f},
            scale{0.95f * 96 / 51, 28 / 17.0f};    // the button was 51 × 17
        Check(Near(effect->Px.X, point.X, 0.01f) && Near(effect->Px.Y, point.Y, 0.01f) && Near(effect->SX, scale.X, 0.001f)
                  && Near(effect->SY, scale.Y, 0.001f),
              Format("düğme efekti oranlı: nokta ({0:0.#}, {1:0.#}) = 27.5·96/51, 14·28/17; ölçek {2:0.###} × {3:0.###}",
                     effect->Px.X, effect->Px.Y, effect->SX, effect->SY));
    }
    co_await Shot("karakter_lvup");

    const Ref<UI::ZelkW5TabBar> tabs = ZelkW5CharWin::Current()->Tabs;
    // The effect belongs to the character tab, so choosing another one has to remove it. The
    // character tab is selected again afterwards, since the next steps press the button there.
    tabs->Select(ZelkW5CharWin::TabTitle);
    co_await Frames(4);
    Check(!Tip().ButtonEffect, "UNVAN sekmesi → düğme efekti yok (m_bEquipPanel)");
    tabs->Select(ZelkW5CharWin::TabCharacter);
    co_await Frames(4);
}

/// From the limit on the player is asked first, below it the request goes out at once.
Routine ZelkW5SeviyeTest::PressButton()
{
    // Level and counter are remembered here: the level is put back at the end, and the counter is
    // the base for the +1 and +2 below.
    const int32_t limit = ZelkW5LevelUpTipUi::LevelUpManully(), before = _level, sent = _sent;
    // Stand(limit) needs the threshold of the level after the limit. Without a positive one the
    // made-up character could not have a full level.
    if (ZelkCombatData::ExpToReach(limit + 1) <= 0)
        co_return Fail(Format("deneyim tablosunda sv {0} yok", limit + 1));
    const Ref<UI::Button> button = Tip().LevelUpButton->button;
    // Exactly the limit is the lowest level at which the question is due.
    Stand(limit);
    co_await Frames(3);
    button->Press();
    co_await Frames(4);
    co_await Seconds(0.6f);
    const Ref<ZelkW5Modal> question = ZelkW5Modal::Current;
    const std::string asked = Game::ZelkTexts::Format(T(75614)).Shown();
    // Pressing alone must not send anything here, so the counter still has its old value while the
    // question is open.
    Check(question && Judges::Asked() == asked && _sent == sent,
          Format("sv {0} ≥ LevelUpManully → onay kutusu 75614 «{1}»", _level, asked));
    co_await Shot("lvup_onay");
    if (question)
        question->Finish(true);
    co_await Frames(3);
    // Confirming sends exactly one request. A second one from the same press would fail here.
    Check(_sent == sent + 1, "Tamam → 4774 FMI_CTOS_ER_LEVEL_UP gönderildi");

    // One level below the limit takes the other path. With a limit of 50, level 50 asks and level
    // 49 sends at once, which brings the count to two since the start.
    Stand(limit - 1);
    co_await Frames(3);
    button->Press();
    co_await Frames(3);
    Check(!ZelkW5Modal::IsOpen() && _sent == sent + 2,
          Format("sv {0} < LevelUpManully {1} → kutusuz, 4774 hemen", _level, limit));
    // Also fills the experience for the old level again, and FallBelow relies on that.
    Stand(before);
}

Routine ZelkW5SeviyeTest::FallBelow()
{
    // The experience stood exactly at the threshold, so one point is enough to fall below it.
    _exp--;
    co_await Frames(6);
    Check(!Tip().Tipped && !Tip().CharTip && !Tip().ButtonEffect, "deneyim < eşik → ipucu durumu ve düğme efekti kapandı");
    Check(Tip().LevelUpButton && !Tip().LevelUpButton->button->Usable(), "«Lv UP» etkin değil (deneyim < %100)");
    // ToggleEquip would open the window if it were closed, hence the test.
    if (client->ui->Items->EquipOpen())
        client->ui->Items->ToggleEquip();
    co_await Frames(3);
}

// ---- the buttons of the HUD

Routine ZelkW5SeviyeTest::QuestButton()
{
    // The effect answers a rise in the count. The 0 sets the starting point, so that the 3 is a
    // rise whatever was counted before.
    Hud().OnTaskCue(0);
    Hud().OnTaskCue(3);
    co_await Frames(4);
    Check(Hud().TaskIconOn, "kabul edilebilir görev 0 → 3 (görev penceresi kapalı) → görev simgesi efekti");
    co_await Fx(Hud().TaskIcon, UI::PlayerActionButton::Of("BN_FUNC_5"), "HUD görev düğmesi BN_FUNC_5 12065 +21,+23 12×8");
    co_await Shot("hud_gorev");
    // The same count once more is no rise, and the effect has to go.
    Hud().OnTaskCue(3);
    co_await Frames(3);
    Check(!Hud().TaskIconOn && !Hud().TaskIcon, "sonraki yenileme (artış yok) → efekt silindi (orijinal tuhaflık)");
}

/// The same from the module that counts them, for a character of level 10 that has no quest.
Routine ZelkW5SeviyeTest::QuestsCountAgain()
{
    Quests::ZelkQuestCue* const cue = Systems::ZelkSystems::Instance->QuestCue();
    // The inputs below are set on this object, so the routine has to end here when there is none.
    if (!cue)
        co_return Fail("ZelkSystems.QuestCue yok");
    Restores inputs;
    // With level and quest lists replaced, the count no longer depends on the character that the
    // scenario started with.
    inputs.Set(cue->Level, [] { return 10; });
    inputs.Set(cue->Active, [] { return std::vector<std::shared_ptr<Quests::ZelkQuest>>(); });
    inputs.Set(cue->Finished, [] { return std::vector<std::shared_ptr<Quests::ZelkQuest>>(); });
    // Starts from 0 again, so that a count of 1 or more from Refresh() is a rise.
    Hud().OnTaskCue(0);
    co_await Frames(2);
    const int32_t count = cue->Refresh();
    co_await Frames(4);
    Check(count >= 1 && Hud().TaskIconOn && Hud().TaskIcon,
          Format("ZelkQuestCue.Refresh (sv 10, görevsiz) → {0} kabul edilebilir → görev düğmesi 12065 açık", count));
    // Nothing has changed in between, so this refresh finds the same count and has to switch the
    // effect off.
    cue->Refresh();
    co_await Frames(3);
    Check(!Hud().TaskIconOn && !Hud().TaskIcon, "aynı sayıyla yenileme → görev 12065 kapandı");

    // The HUD part is destroyed and built anew without a wait in between. The new one has seen no
    // earlier count, so it has to take up the current one when it subscribes. Hud() looks up
    // Instance on each call, therefore no reference to the destroyed one is kept.
    Hud().MyNode().DestroyNow();
    ZelkW5HudHoxFx::Boot();
    co_await Frames(3);
    Check(Hud().TaskIconOn, Format("abonelik anında o anki sayı ({0}) bir kez işlendi → 12065 açık", cue->ActiveCount));
    // Another refresh with the same count, which by the rule checked above ends the quest effect
    // before the next step.
    cue->Refresh();
    co_await Frames(2);
}

Routine ZelkW5SeviyeTest::BagButton()
{
    const Ref<Box> button = UI::PlayerActionButton::Of("BN_FUNC_2");
    if (!button)
        co_return Fail("HUD BN_FUNC_2 yok");
    constexpr uint32_t openTheBag = 66964;
    // Nothing here calls the HUD part directly. The effect on the bag button has to follow from
    // the balloon alone, which carries FirstOpenBagFlag as its data.
    ZelkW5GuideBalloon::Show(button, {.text = T(openTheBag),
                                      .dir = ZelkW5GuideBalloon::Dir::LeftDown,
                                      .hint = ZelkW5GuideBalloon::Hint::KeyB,
                                      .data = ZelkW5HudHoxFx::FirstOpenBagFlag,
                                      .pulse = true});
    co_await Frames(6);
    co_await Fx(Hud().BagIcon, UI::PlayerActionButton::Of("BN_FUNC_2"),
                "ilk çanta rehberi (veri 29) → HUD çanta düğmesi BN_FUNC_2 12065");
    co_await Shot("hud_canta");
    // The effect lasts as long as the balloon, so hiding the balloon has to remove it as well.
    ZelkW5GuideBalloon::Hide();
    co_await Frames(3);
    Check(!Hud().BagIcon, "balon kapandı → çanta efekti silindi");
}

}
