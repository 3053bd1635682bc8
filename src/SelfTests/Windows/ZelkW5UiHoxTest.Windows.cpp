/*
 * Opens windows and HUD parts one after another, hands each the result or message that should
 * bring its effect, and checks that the effect is created in the right place, plays and can be
 * seen. Windows runs the parts in a fixed order. OnFxCreated notes each new effect by its id in
 * _created, and Expect waits for an entry there, judges it and takes it out. Changes to shared
 * systems go through undo. Update can lengthen the frames on which all these waits depend.
 */
#include "SelfTests/Windows/ZelkW5UiHoxTest.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Features/Character/ZelkAchievements.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkZtl.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Windows/EffectPixels.h"
#include "UI/Activity/ZelkW5ActivityTipUi.h"
#include "UI/Activity/ZelkW5DangerPanelUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Forge/ZelkCurseUi.h"
#include "UI/Forge/ZelkGemComposeUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5CarryIcon.h"
#include "UI/Hud/ZelkW5HudHoxFx.h"
#include "UI/Items/ZelkW5ImpartUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

#include <chrono>
#include <thread>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Systems::ZelkSystems;
using UI::ZelkW5GuideBalloon;
using UI::ZelkW5UiHox;

/// "-zelkUiHoxKareMs 50" makes each frame so much longer, as on a slow machine; "-zelkUiHoxRtx 600" lets the effects advance as
/// little in a frame as on one that draws so many a second. Both want -zelkRealTime.
Routine ZelkW5UiHoxTest::ImitatePace()
{
    // Set before the measurement below, so that the pace found there already contains the sleep
    // that Update adds.
    _slowerBy = IntArg("-zelkUiHoxKareMs", 0);
    if (_slowerBy > 0)
        Step(Format("yavaş kare taklidi: her kare +{0} ms", _slowerBy));
    constexpr int32_t measured = 60;
    const double start = Engine::Time::Real();
    co_await Frames(measured);
    // 60 frames in half a second make 120 FPS. The floor of 0.0001 s keeps the division finite if
    // the clock has hardly moved.
    const float pace = float(measured / std::max(Engine::Time::Real() - start, 0.0001));
    if (!Engine::Application::HasArgument("-zelkUiHoxRtx"))
        co_return Step(Format("pencere evresi FPS {0:0}", pace));
    // Time is slowed by the measured pace over the wanted one. At 120 FPS with a target of 600 the
    // scale is 0.2, so a frame of 1/120 s advances the effects by 1/600 s. A machine faster than
    // the target stays at 1 and isn't sped up.
    const float target = FloatArg("-zelkUiHoxRtx", 600), scale = std::clamp(pace / target, 0.01f, 1.0f);
    // The old scale is captured here, while it still holds. After SetScale the capture would bring
    // back the slowed one.
    undo.Later([before = Engine::Time::Scale()] { Engine::Time::SetScale(before); });
    Engine::Time::SetScale(scale);
    undo.Set(ZelkW5UiHox::CapClockScale, scale);
    Step(Format("RTX taklidi: bu makine {0:0} FPS, hedef {1:0} FPS → Time.timeScale {2:0.000}", pace, target, scale));
}

void ZelkW5UiHoxTest::Update()
{
    Scenario::Update();
    // The sleep blocks the thread that updates the scenario, and that is what makes the frame
    // longer. With 0, the default, nothing is added.
    if (_slowerBy > 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(_slowerBy));
}

Routine ZelkW5UiHoxTest::Windows()
{
    Step("— pencereler —");
    co_await ImitatePace();
    undo.Set(ZelkSystems::Modules()->Link.InWorld, true);
    // Subscribed before the first window opens. An effect created earlier than this would never
    // reach _created, and Expect would wait for it in vain.
    const auto created = ZelkW5UiHox::Created.Subscribe([this](Effect& effect) { OnFxCreated(effect); });
    co_await Dungeon();
    co_await Impart();
    co_await Crafts();
    co_await Forge();
    co_await Stars();
    co_await Hints();
    co_await Balloon();
    co_await Hud();
}

// A later effect with the same id replaces the earlier one, so Expect judges the newest.
void ZelkW5UiHoxTest::OnFxCreated(Effect& effect) { _created[effect.EffectId] = &effect; }

/// The effect was created inside the window since the last time, plays there and is seen.
Routine ZelkW5UiHoxTest::Expect(int32_t id, Ref<Box> window, std::string where, std::string shot)
{
    constexpr int32_t mostFrames = 40;
    // Waits until the effect is noted and has its Fx, or has already gone again. If the limit runs
    // out, the Check below reports it. The question to contains must come first: operator[] would
    // insert a null entry for a missing id, and Hud reads the mere presence of an id as a sign
    // that an effect was made.
    co_await Await([&] { return _created.contains(id) && (!_created[id] || _created[id]->Fx); }, 5);
    const Ref<ZelkW5UiHox> effect = _created.contains(id) ? _created[id] : nullptr;
    // Taken out so that the next wait for this id can only be met by a newer effect. 12065, for
    // one, is expected twice in Hints and once more in Hud.
    _created.erase(id);
    Check(effect && window && effect->MyNode().IsBelow(window->MyNode()) && effect->Playing(),
          Format("{0}: efekt {1} pencerede kuruldu ve oynuyor", where, id));
    int32_t best = 0, frame = 0;
    // The effect needn't be visible at once, so the highest count over at most 40 drawn frames is
    // kept and the loop stops when it reaches Visible. If that happens on the third, frame has run
    // through 0, 1 and 2 and stands at 3, the number in the report. Without an effect the loop
    // doesn't run and best stays 0, which fails the check.
    for (; frame < mostFrames && effect && best < EffectPixels::Visible; frame++) {
        co_await DrawnFrame();
        best = std::max(best, EffectPixels::Drawn(effect));
    }
    Check(best >= EffectPixels::Visible, Format("{0}: efekt {1} görünür ({2} piksel; {3}. kare)", where, id, best, frame));
    if (!shot.empty())
        co_await Shot("pencere_" + shot);
}

Routine ZelkW5UiHoxTest::Dungeon()
{
    constexpr uint32_t none = UI::ZelkW5DangerPanelUi::Nothing;
    const Ref<UI::ZelkW5DangerPanelUi> panel = UI::ZelkW5DangerPanelUi::Instance;
    if (!panel)
        co_return Fail("zindan bitiş paneli yok");
    panel->ResetForTest();
    panel->OnPanel(none, none, 85373);
    co_await Expect(85373, panel->Image(), "zindan bitiş paneli 13836", "zindan_bitis");
    // Expect has already seen the effect play, so this waits for a real end and isn't met by an
    // effect that never began. The two frames after it give the panel time to hide itself.
    co_await Await([=] { return !panel->EffectPlaying(); }, 20);
    co_await Frames(2);
    Check(!panel->Shown() && !ZelkW5UiHox::Newest(85373), "85373 bitti → pencere gizlendi, örnek silindi");
}

Routine ZelkW5UiHoxTest::Impart()
{
    const Ref<UI::ZelkW5ImpartUi> ui = UI::ZelkW5ImpartUi::Instance;
    if (!ui)
        co_return Fail("aktarma penceresi yok");
    // Panel and code together choose the effect: 85 with code 1 must bring 75456, 86 with code 3
    // must bring 75457.
    constexpr struct {
        int32_t Panel, Code, Effect;
        const char *Where, *Shot;
    } panes[] = {{85, 1, 75456, "aktarma 13258 {1}", "aktarma"}, {86, 3, 75457, "miras 13259 {3}", "miras"}};
    for (const auto& pane : panes) {
        ui->Show(pane.Panel);
        co_await Frames(2);
        // Raised only once the pane has been open for two frames, since the effect is expected
        // inside that pane's own rectangle.
        ZelkSystems::Instance->Impart()->Result.Raise(pane.Panel, pane.Code, true);
        co_await Expect(pane.Effect, ui->WindowRect(pane.Panel), pane.Where, pane.Shot);
        ui->Hide(ui->P(pane.Panel));
    }
}

Routine ZelkW5UiHoxTest::Crafts()
{
    const Ref<UI::ZelkGemComposeUi> gems = client->ui->GemCompose;
    gems->ShowWindow();
    co_await Frames(2);
    // Both results go to the same open window: code 4 must bring 20428, code 3 must bring 20462.
    for (const auto& [code, id, shot] : {std::tuple(4, 20428, "ruhtasi_birlestirme"), std::tuple(3, 20462, "")}) {
        if (const Ref<ZelkW5UiHox> before = gems->MyNode().FindBelow<ZelkW5UiHox>())
            before->MyNode().DestroyNow();    // a second result waits for the first one's effect
        gems->OnDone({.Code = uint16_t(code)});
        co_await Expect(id, gems->Win, Format("ruh taşı birleştirme 13229 {{{0}}}", code), shot);
    }
    gems->CloseWindow();

    const Ref<UI::ZelkCurseUi> curse = client->ui->Curse;
    curse->ShowWindow();
    co_await Frames(2);
    curse->OnDone({.Data = 0});
    co_await Expect(80977, curse->Win, "lanet çözme u32 0", "lanet_cozme");
    curse->CloseWindow();
}

// ---- the forge

Routine ZelkW5UiHoxTest::Forge()
{
    using Ztl::ZelkCardOp;
    using Ztl::ZelkCrystalOp;
    using Ztl::ZelkZtlOp;
    const Ref<UI::ZelkW5ZtlUi> ui = UI::ZelkW5ZtlUi::Instance;
    if (!ui)
        co_return Fail("ZTL penceresi yok");
    // Toggle would close a window that is already open, so this counts on finding it closed. The
    // check after the wait tells whether it did open.
    client->ui->Ztl->Toggle();
    co_await Seconds(0.6f);
    Check(ui->Open(), "ZTL penceresi açık");
    // These three return functions that hold their own copies of the window and the codes. A row
    // of the table can so name its result now, and ForgePage delivers it later, when the right tab
    // is showing.
    const auto refined = [=](uint16_t code) { return [=] { ui->FxRefined({.Op = ZelkZtlOp::Refine, .Code = code}); }; };
    const auto card = [=](ZelkCardOp op, uint16_t code) { return [=] { ui->FxCard({.Op = op, .Code = code, .Hole = 1}); }; };
    const auto crystal = [=](ZelkCrystalOp op, uint16_t code) { return [=] { ui->FxCry({.Op = op, .Code = code}); }; };
    constexpr int32_t none = -1;
    // Text is the first effect a result must bring and Box the second, or none. Refine with code 1
    // must bring 72027 and 72056, while for code 2 only 72024 is looked for.
    const struct {
        int32_t Tab;
        const char* Page;
        std::function<void()> Fire;
        int32_t Text, Box;
        const char* Shot;
    } pages[] = {
        {2, "ref", refined(1), 72027, 72056, "ztl_gelistir"},
        {2, "ref", refined(2), 72024, none, ""},
        {3, "seal", [=] { ui->FxCompounded({.Op = ZelkZtlOp::Compound, .Code = 1}); }, 44969, 44990, "ztl_donustur"},
        {5, "dec", [=] { ui->FxDecomposed(2); }, 32204, none, "ztl_ayristir"},
        {4, "chk", [=] { ui->FxIdentify({.Code = 1}); }, 55525, none, "ztl_tanimla"},
        {0, "card", card(ZelkCardOp::Embed, 0), 63626, 63640, "ztl_ruhtasi_tak"},
        {0, "card", card(ZelkCardOp::UpLevel, 2), 43631, 20393, "ztl_ruhtasi_yukselt"},
        {0, "card", card(ZelkCardOp::UpLevel, 3), 43637, 20463, ""},
        {1, "cry", crystal(ZelkCrystalOp::Compose, 0), 20428, none, "ztl_kristal"},
        {1, "cry", crystal(ZelkCrystalOp::Compose, 1), 20462, none, ""},
        {1, "cry", crystal(ZelkCrystalOp::UpLevel, 1), 43631, 20393, ""},
        {1, "cry", crystal(ZelkCrystalOp::UpLevel, 2), 43637, 20463, ""},
    };
    for (const auto& page : pages)
        co_await ForgePage(page.Tab, page.Page, page.Fire, page.Text, page.Box, page.Shot);
    client->ui->Ztl->CloseWindow();
    co_await Seconds(0.4f);
}

// Delivers one result to a page and waits for its effects, text first. The parameters are values,
// so they last through the waits.
Routine ZelkW5UiHoxTest::ForgePage(int32_t tab, std::string name, std::function<void()> fire, int32_t text, int32_t box,
                                   std::string shot)
{
    const Ref<UI::ZelkW5ZtlUi> ui = UI::ZelkW5ZtlUi::Instance;
    // Several rows follow each other on the same page. What the row before left there is deleted,
    // so that it can neither be taken for the new effect nor hold it up.
    auto [overPage, onCell] = ui->FxOf(name);
    ZelkW5UiHox::Delete(overPage);
    ZelkW5UiHox::Delete(onCell);
    client->ui->Ztl->ShowTab(tab);
    ui->Redraw();
    co_await Frames(2);
    // Cleared as late as possible: effects that came with the change of tab or the redraw are
    // forgotten, and what is noted from here on follows from fire.
    _created.clear();
    fire();
    const Ref<Box> page = ui->PageRect(name);
    const bool hasBox = box >= 0;
    // One call of fire must bring both effects. While the text is being watched the entry of the
    // box stays in _created, because Expect removes only the id it was asked for. With a box the
    // picture is left to the second wait, so that it is taken when both have come.
    co_await Expect(text, page, Format("ZTL {0} → {1}", name, text), hasBox ? "" : shot);
    if (hasBox)
        co_await Expect(box, page, Format("ZTL {0} → {1}", name, box), shot);
}

// ---- stars

Routine ZelkW5UiHoxTest::Stars()
{
    const Ref<UI::ZelkW5StarChartUi> chart = UI::ZelkW5StarChartUi::Instance;
    chart->Show();
    co_await Frames(2);
    std::vector<int32_t> shown;
    // Null entries in the list are passed over, and only effects that exist are reported.
    for (const Ref<ZelkW5UiHox>& effect : chart->Effects)
        if (effect)
            shown.push_back(effect->EffectId);
    Check(std::ranges::count(shown, 12100) > 0 && std::ranges::count(shown, 26000) > 0,
          "yıldız haritası: 12100 + yıldız efektleri " + List(shown, ","));
    co_await Expect(12100, chart->WindowRect, "yıldız haritası 12100");
    co_await Expect(26000, chart->WindowRect, "yıldız haritası ışık 1 → 26000", "yildiz_haritasi");
    chart->Hide();
    co_await Frames(1);
    Check(chart->Effects.empty(), "kapanınca efektler silindi (ClearAllEffect)");

    const Ref<UI::ZelkW5AuguryUi> augury = UI::ZelkW5AuguryUi::Instance;
    augury->Show();
    co_await Frames(2);
    // The star chart's 12100 was taken out of _created by its own Expect, so this one has to come
    // from the augury window.
    co_await Expect(12100, augury->WindowRect, "kehanet 12100", "kehanet");
    // The effect of the sky hangs on the level. A negative level means there is none, and then the
    // effect must be absent too.
    if (const int32_t level = augury->Level(); level < 0)
        Check(!augury->FxSky, "kehanet: seviye yok (çevrimdışı) → 75785 yok");
    else
        co_await Expect(75785, augury->WindowRect, Format("kehanet gök {0} → 75785", level));
    augury->Hide();
}

// ---- what hints at something

Routine ZelkW5UiHoxTest::Hints()
{
    constexpr uint16_t none = 65535;
    const Ref<UI::ZelkW5AchievementUi> achievements = UI::ZelkW5AchievementUi::Instance;
    const auto& known = Achievements::ZelkAchievements::Rows();
    if (known.empty())
        co_return Fail("başarı tablosu boş");
    // The first row of the table is marked as done, packed by Build and handed to Feed as a
    // message, so the way from message to hint is tested as well.
    const Achievements::AchievementState fulfilled[] = {{.Id = known.front().Id, .Done = true}};
    Feed(Protocol::Game::FmiCmd::FMI_STOC_ACHIEVEMENT_FULFILL, 0, none, none, Achievements::ZelkAchievements::Build(fulfilled));
    co_await Frames(3);
    Check(bool(achievements->HintEffect), "başarı ipucu 13241 → 12065");
    co_await Expect(12065, achievements->HintRect, "başarı ipucu 12065", "basari_ipucu");

    const Ref<UI::ZelkW5ActivityTipUi> tips = UI::ZelkW5ActivityTipUi::Instance;
    int32_t tip = 1;
    const auto isWhole = [&] { return tips->TipOf(tip) && Items::ZelkItemDb::IconById(tips->TipOf(tip)->Icon); };
    // Looks for the first tip that has both a row and an icon. The lambda holds tip by reference
    // and so follows the count: if 1 and 2 lack an icon and 3 has one, tip stays at 3. When
    // nothing up to 400 fits, the question is asked once more after the loop, for 401.
    for (constexpr int32_t last = 400; tip <= last && !isWhole(); tip++) {}
    if (isWhole()) {
        tips->AddTip(tip, 0);
        co_await Expect(12065, tips->Icons.back().rect, Format("etkinlik ipucu {0} → 12065", tip), "etkinlik_ipucu");
    } else {
        Fail("etkinlik ipucu tablosu boş");
    }

    const Ref<UI::ZelkW5CarryIcon> icon = UI::ZelkW5CarryIcon::Instance;
    icon->TestShow(150001);
    co_await Expect(80304, icon->Rect(), "taşıma simgesi → 80304", "tasima_simgesi");
    // A negative id hides the icon, and its effect must go with it.
    icon->TestShow(-1);
    co_await Frames(3);
    Check(!icon->Shown() && !icon->Effect, "taşıma simgesi gizlendi, efekti silindi");
}

Routine ZelkW5UiHoxTest::Balloon()
{
    using TipFx = ZelkW5GuideBalloon::TipFx;
    constexpr uint32_t text = 4177;
    const Ref<Box> button = UI::PlayerActionButton::Of("BN_ACHIEVE");
    const auto show = [=](const std::optional<TipFx>& fx) {
        ZelkW5GuideBalloon::Show(button, {.text = UI::ZelkNoticeOut::T(text), .data = -1, .pulse = true, .fx = fx});
    };
    const struct {
        TipFx Fx;
        const char *Where, *Shot;
    } rings[] = {
        {TipFx::Circle(14, 16, 9, 8, button), "başarım rehberi (DATA_FIRST_ACHIEVE) → 12153 +14,+16 9×8", "rehber_12153"},
        {TipFx::Rect(44, 14, 10, 8, button), "dikdörtgen rehber (AutoKill kaydet) → 80308 +44,+14 10×8", "rehber_80308"},
        {TipFx::Square(26, 24, 11, 8, button), "kare rehber (binek / çanta / depo hücresi) → 80304 +26,+24 11×8", "rehber_80304"},
    };
    for (const auto& ring : rings) {
        // The ring is looked for below the button and not in the balloon, as the button is what
        // each TipFx was given.
        show(ring.Fx);
        co_await Expect(ring.Fx.Id, button, ring.Where, ring.Shot);
    }
    ZelkW5GuideBalloon::Hide();
    co_await Frames(1);
    Check(!ZelkW5GuideBalloon::Current->Effect(), "balon kapanınca ipucu efekti silindi");
    // The braces make an empty optional: a balloon with text but no ring. Three frames pass before
    // the check, so that an unwanted effect would have had time to appear.
    show({});
    co_await Frames(3);
    Check(!ZelkW5GuideBalloon::Current->Effect(), "TipFx yok (kan çubuğu / ZTL rehberi) → efekt yok");
    ZelkW5GuideBalloon::Hide();
    co_await Frames(1);
}

Routine ZelkW5UiHoxTest::Hud()
{
    using UI::ZelkW5HudHoxFx;
    const Ref<ZelkW5HudHoxFx> hud = ZelkW5HudHoxFx::Instance;
    if (!hud)
        co_return Fail("ZelkW5HudHoxFx yok");
    const Ref<Box> skills = hud->Button("BN_FUNC_3");
    undo.Set(Skills::ZelkSkills::Instance->ListReceived, true);    // a character without skills has no new one
    hud->OnNewSkill();
    co_await Frames(3);
    Check(bool(hud->SkillIcon), "13208 → beceri düğmesi BN_FUNC_3 üzerinde 12065");
    co_await Expect(12065, skills, "beceri düğmesi 12065 +21,+23 12×8", "hud_beceri_12065");
    // The press itself must remove the hint, so the effect has to be judged before it.
    skills->Find<UI::Button>()->Press();
    co_await Frames(2);
    Check(!hud->SkillIcon, "beceri düğmesine tıklandı → 12065 silindi");

    Quests::ZelkFirstFlags& flags = *ZelkSystems::Instance->FirstFlags();
    const Ref<Skills::ZelkSkillBar> bar = Skills::ZelkSkillBar::Instance;
    // With no flag set and slot 0 holding a skill, the next call counts as the first skill ever
    // put on the bar.
    undo.Set(flags.Flags, 0);
    undo.Set(bar->Entries[0].kind, Skills::ZelkQuickKind::Skill);
    hud->OnAssigned(0);
    co_await Expect(80209, hud->FirstSlot(), "ilk beceri hızlı çubukta (bayrak 27) → 80209 +206,+25 10×8",
                    "hud_ilk_beceri_80209");
    // The same call again must do nothing, now that the flag is set. Expect has taken 80209 out of
    // _created, so an entry there could only come from a second effect.
    hud->OnAssigned(0);
    co_await Frames(1);
    Check(flags.Has(ZelkW5HudHoxFx::FirstUseSkillFlag) && !_created.contains(80209), "bayrak 27 kondu (bir kez)");
}

}
