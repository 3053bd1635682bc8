/*
 * Works the view window from the radar button to the confirmation, and checks what is stored, what
 * goes out to the server and when the path guide appears. Steps sets the stored view and the flags
 * to 0 and arranges for the old view to come back. The three parts then depend on their order:
 * Choose leaves 2D picked but not confirmed, Confirm stores that pick as the first use, and Guide
 * clears the flags to get a first use again, this time with no followed quest.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Settings/ZelkW5ViewModeUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Quests::ZelkFirstFlags;
using UI::ZelkW5FirstGuides;
using UI::ZelkW5GuideBalloon;
using UI::ZelkW5ViewModeUi;
using UI::ZelkUiText::T;

/// The window in which the player picks his view, and the guide that follows its first use.
class ZelkW5GorusTest final : public Scenario {
    Routine Steps() override;
    Routine Choose();
    Routine Confirm();
    Routine Guide();
    Routine PressOk();
    size_t Sent() const;
    bool IsTicked(std::string_view mode) const;

    Engine::Ref<ZelkW5ViewModeUi> _window;
    // Borrowed from the running systems; Steps ends early if it is null, so the other methods use
    // it without asking.
    ZelkFirstFlags* _flags = nullptr;
    int32_t _before = 0;    // the stored view
};

namespace {

// Flat is the index of the 2D view, in the order that Choose lists: 3D is 0, 25D is 1, 2D is 2.
constexpr int32_t Flat = 2, SeenPath = ZelkFirstFlags::FindPathFlag;
constexpr const char* Setting = "ui_GameEyeState";

const Scenario::Entry<ZelkW5GorusTest> w5GorusTest({.Switch = "-zelkW5GorusTest",
                                                    .Tag = "[W5-GORUS-TEST]",
                                                    .Kind = ScenarioKind::Offline,
                                                    .World = {.Level = 12, .Detail = "çevrimdışı görüş kipi testi"},
                                                    .Form = ReportForm::Lines,
                                                    .Files = "gorus_",
                                                    .FilesNameLanguage = true,
                                                    .Folder = "gorus"});

}

bool ZelkW5GorusTest::IsTicked(std::string_view mode) const
{
    // A box or tick that can't be found counts as not ticked.
    const auto box = _window->Root->MyNode().FindDeep(Format("CHECK_{0}", mode));
    const auto tick = box ? box->FindChild("Isaret") : nullptr;
    return tick && tick->Active();
}

size_t ZelkW5GorusTest::Sent() const
{
    // Doubled braces stand for a plain one, so for flag 28 the line reads "4705 {28}". The log
    // keeps its older lines, so callers compare the count with one taken before their action.
    const std::string line = Format("4705 {{{0}}}", SeenPath);
    return size_t(
        std::ranges::count_if(_flags->Link.Log, [&](const std::string& logged) { return logged.find(line) != logged.npos; }));
}

Routine ZelkW5GorusTest::Steps()
{
    co_await Await([] { return ZelkW5ViewModeUi::Instance && ZelkW5FirstGuides::Instance; }, 10);
    _window = ZelkW5ViewModeUi::Instance;
    _flags = Systems::Running<ZelkFirstFlags>();
    const bool isReady = _window && ZelkW5FirstGuides::Instance && _flags;
    Check(isReady, Format("görüş kipi penceresi {0}, ilk rehberler {1}, FirstFlags {2}", bool(_window),
                          bool(ZelkW5FirstGuides::Instance), _flags != nullptr));
    if (!isReady)
        co_return;
    // The old view is read here, as the lambda is made, so this must stay above the line that sets
    // it to 0.
    undo.Later([saved = ZelkW5ViewModeUi::Saved()] { UI::ZelkW5SettingsUi::SetGameEyeState(saved); });
    UI::ZelkW5SettingsUi::SetGameEyeState(0);    // so that a confirmation can be seen
    // With no flag set, the first confirmation counts as the first use.
    undo.Set(_flags->Flags, 0);
    undo.Later([] { ZelkW5GuideBalloon::HideOther(); });
    co_await Choose();
    co_await Confirm();
    co_await Guide();
}

// ---- a choice is only a choice

Routine ZelkW5GorusTest::Choose()
{
    const auto place = UI::PlayerActionButton::Of("BTN_VIEW");
    const auto button = place ? place->Find<Engine::Ui::Button>() : nullptr;
    co_await Await([button] { return button && button->MyNode().Active(); }, 3);
    Check(button && button->MyNode().Active(), "radar «Görüş açısı» düğmesi (BTN_VIEW) görünür");
    if (!button)
        co_return;
    _before = ZelkW5ViewModeUi::Saved();
    co_await Frames(3);
    co_await Hands::Click(button);
    co_await Frames(4);
    Check(_window->Shown() && _window->ShownMode == _before,
          Format("BTN_VIEW → pencere açık, kayıtlı kip {0} seçili gösteriliyor", _before));
    // The place in this array is the number of the mode. An empty word is refused on its own,
    // since any text contains it.
    const char* const words[] = {"W5.GORUS.MODE_3D", "W5.GORUS.MODE_25D", "W5.GORUS.MODE_2D"};
    bool areRight = true;
    for (int32_t mode = 0; mode < ZelkW5ViewModeUi::ModeCount; mode++)
        areRight = areRight && !T(words[mode]).empty() && Base::Contains(_window->View(mode), T(words[mode]));
    Check(areRight, Format("resim sözcükleri W5: «{0}» / «{1}» / «{2}»", _window->View(2), _window->View(1), _window->View(0)));
    Check(_window->OkWord() == UI::ZelkW5Ui::Up(UI::ZelkNoticeOut::T(7192)), "«" + _window->OkWord() + "» (resim «ONAYLA»)");
    co_await Shot("acik");

    // Moves the pick and the shown picture, but not the stored view; that takes the OK button.
    _window->Choose(Flat);
    co_await Frames(2);
    Check(_window->Pick() == Flat && _window->ShownMode == Flat && IsTicked("2D") && !IsTicked("25D") && !IsTicked("3D"),
          "2D kutusu → seçim 2, 2D resmi seçili");
    co_await Shot("2d_secili");
    // Closing without OK drops the shown mode back to the stored 0, while the pick stays 2.
    // Confirm relies on this: it presses OK without choosing again.
    _window->Hide();
    co_await Frames(2);
    _window->Show();
    co_await Frames(2);
    Check(_window->ShownMode == _before && _window->Pick() == Flat && ZelkW5ViewModeUi::Saved() == _before,
          Format("onaysız kapatıp açma → kayıtlı kip {0} gösterilir, seçim 2 kalır (orijinal tuhaflık)", _before));
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);
    Check(!_window->Shown(), "ESC → kapandı");
}

Routine ZelkW5GorusTest::PressOk()
{
    // OK closes the window, so it is shown anew for each press. What gets confirmed is the pick
    // that is already there.
    _window->Show();
    co_await Frames(2);
    _window->ClickOk();
    co_await Engine::Seconds(0.4);
}

// ---- a confirmed one is stored, and the first one has a guide

Routine ZelkW5GorusTest::Confirm()
{
    // Gives the tracker a row with a link; Guide covers the case without one.
    const int32_t quest = QuestSamples::FollowWithLink(*this);
    Check(quest > 0, Format("izleyicide bağlantılı görev {0}", quest));
    const size_t before = Sent();
    Check(_window->Pick() == Flat, "seçim hâlâ 2");
    co_await PressOk();
    Check(!_window->Shown() && ZelkW5ViewModeUi::Saved() == Flat && _before != Flat,
          Format("ONAYLA → kaydedildi (dwGameEyeState {0}), kapandı", ZelkW5ViewModeUi::Saved()));
    const auto balloon = ZelkW5GuideBalloon::Other;
    // The expected text goes through the same formatting as the balloon's, so the two can be
    // compared as sources.
    const std::string wanted = Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(66963)).Source();
    Check(ZelkW5FirstGuides::Instance->PathShown() && balloon->Text() == wanted && _flags->Has(SeenPath) && Sent() == before + 1,
          Format("bayrak 28 yoktu → yol bulma 66963 «{0}», 4705 {{28}} ×{1}", balloon ? balloon->Text() : "", Sent() - before));
    co_await Shot("yolbulma");
    // Hidden by hand, so that the check after the second OK can't see the balloon of the first.
    ZelkW5GuideBalloon::HideOther();
    co_await PressOk();
    Check(!ZelkW5FirstGuides::Instance->PathShown() && Sent() == before + 1,
          "ikinci ONAYLA (bayrak 28 var) → rehber yok, 4705 tekrar gitmedi");
    // Takes the quest out again and has the tracker redraw at once, because Guide needs it without
    // a row.
    QuestSamples::Forget(*this, quest);
    client->ui->MainHud->QuestTrace->Tick();
}

Routine ZelkW5GorusTest::Guide()
{
    co_await Frames(1);
    // Makes the next confirmation a first use again. The guide must appear and the message go out
    // even though there is no row to point at.
    _flags->Flags = 0;
    ZelkW5GuideBalloon::HideOther();
    const size_t before = Sent();
    co_await PressOk();
    Check(_flags->Has(SeenPath) && Sent() == before + 1 && ZelkW5FirstGuides::Instance->PathShown(),
          "izleyicide satır yok → yine bayrak 28 + 4705, balon ekran köşesinde (orijinal (0, 2))");
    // The setting is kept as a float, so it is rounded before the comparison; cutting it off would
    // turn 1.999 into 1.
    Check(!UI::ZelkW5SettingsUi::IsSessionKey("dwGameEyeState")
              && ZelkW5ViewModeUi::Saved() == int32_t(std::nearbyint(Settings::ZelkSettings::GetFloat(Setting))),
          Format("görüş kipi ayar dosyasında ({0} = {1}), oturum anahtarı değil", Setting, ZelkW5ViewModeUi::Saved()));
}

}
