#include "SelfTests/Hud/ZelkW5HudTest.h"

#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Gameplay/LearnSkill.h"
#include "SelfTests/Judges.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/LevelProgress.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;

namespace {

const Scenario::Entry<ZelkW5HudTest> w5HudTest({.Switch = "-zelkW5HudTest",
                                                .Tag = "[ZELK-W5HUD]",
                                                .Form = ReportForm::Lines,
                                                .Files = "ui_w5hud_",
                                                .Width = 1920,
                                                .Height = 1080,
                                                .LogInNamesSlot = true});

bool PlaysPart() { return std::ranges::count_if(Scenario::Switches(), &Engine::Application::HasArgument) > 1; }

}

UI::ZelkW5Hud& ZelkW5HudTest::Hud() const { return *UI::ZelkW5Hud::Instance; }
UI::ZelkMainHud& ZelkW5HudTest::Legacy() const { return *client->ui->MainHud; }
Skills::ZelkSkillBar& ZelkW5HudTest::Bar() const { return *Skills::ZelkSkillBar::Instance; }

Routine ZelkW5HudTest::Steps()
{
    if (UI::ZelkUiText::Pseudo())
        sizeTag = "pseudo_" + sizeTag;
    if (UI::HudLook::Legacy())
        sizeTag = "eski_" + sizeTag;
    const auto isKnown = [this] { return client->combat && client->combat->MaxHp > 0 && client->combat->Exp >= 0; };
    co_await Await(isKnown, 30);
    if (!isKnown())
        Fail("HP/deneyim 30 sn içinde gelmedi");
    co_await ZelkW5PkOnayTest::Kapat(5, [this](const std::string& line) { Step(line); });
    co_await GoToStart();
    if (PlaysPart()) {
        co_await PlayAsked();
        co_return co_await GoHome();
    }
    if (!CheckSetUp()) {
        co_await Picture();
        co_await Chat();
        co_return co_await GoHome();
    }
    if (const auto level = UI::LevelProgress::Of(*client->combat))
        Scenario::Chat(Format(".exp {0}", level->Needed / 3));
    co_await WaitFor([this] { return Legacy().ExpFraction > 0.3f; }, 5, "deneyim artışı");
    co_await LearnSkill(this, 0);
    co_await WaitFor([this] { return bool(Bar().IconAt(0)); }, 5, "öğrenilen beceri çubukta");
    co_await Frames(2);    // for the legacy bar to follow
    if (UI::ZelkW5UiPost::Enabled())
        co_await Colours();
    CheckValues();
    CheckMenu();
    co_await Slots();
    CheckOrnaments();
    co_await Tooltips();
    co_await Experience();
    CheckEmptyTracker();
    co_await Picture();
    CheckSizes();
    CheckRows();
    co_await CastBar();
    co_await ChatFade();
    co_await Chat();
    co_await ChatTabs();
    co_await GoHome();
}

/// "-zelkW5Start "SCENE X Z"": somewhere else than where the character was left.
Routine ZelkW5HudTest::GoToStart()
{
    const std::string start = Engine::Application::Argument("-zelkW5Start");
    if (start.empty())
        co_return;
    const Place place = Place::Parse(start);
    const int32_t home = client->SceneId;
    _home = {home, Here()};
    if (home != place.Scene)
        co_await Goto(place.Scene, 3);
    co_await Tp(place.At, 3);
    Step(Format("başlangıç noktası: sahne {0} ({1:0}, {2:0}) (çıkışta geri: sahne {3})", client->SceneId, Here().X, Here().Y,
                home));
}

Routine ZelkW5HudTest::GoHome()
{
    if (!_home || !InWorld())
        co_return;
    const Place home = *std::exchange(_home, {});
    if (client->SceneId != home.Scene)
        co_await Goto(home.Scene, 2);
    co_await Tp(home.At, 2);
    Step(Format("başlangıç yerine dönüldü: sahne {0} ({1:0.0}, {2:0.0})", client->SceneId, Here().X, Here().Y));
}

/// Of all of it, with something in the chat.
Routine ZelkW5HudTest::Picture()
{
    constexpr size_t fewLines = 2;
    co_await Await([this] { return !client->ui->Chat || client->ui->Chat->LineCount() > fewLines; }, 25);
    co_await Shot(Format("{0}{1}.png", Spec.Files, sizeTag));
}

/// False: the legacy HUD is wanted, and stands alone.
bool ZelkW5HudTest::CheckSetUp()
{
    const auto& legacy = client->ui->MainHud;
    Check(legacy && UI::ZelkMainHud::Active, "eski HUD (veri bağı) kuruldu");
    const auto hud = UI::ZelkW5Hud::Instance;
    if (!UI::HudLook::Legacy()) {
        Check(hud && hud->Shown() && hud->Missing.empty(),
              "W5 HUD kuruldu ve görünür" + (hud ? Judges::Named(hud->Missing) : ""));
        return bool(hud);
    }
    Check(!hud, "eski HUD kipi: W5 katmanı kurulmadı");
    Check(Judges::Opacity(*legacy->PlayerState->MyNode().FindBelow<Engine::Ui::Graphic>()) > 0, "eski oyuncu çerçevesi görünür");
    Check(!legacy->SkinHitPanels, "tıklama engeli eski pencerelerden");
    return false;
}

}
