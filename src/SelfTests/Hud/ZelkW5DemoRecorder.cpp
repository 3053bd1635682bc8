/*
 * Drives the login UI through a script and writes each drawn frame as a numbered JPEG into the
 * w5_demo folder. Steps fixes the game's time step, clears old pictures, finds the login UI and
 * then picks one route. The filming routes give durations in seconds, which Film turns into calls
 * of Frame. Frame alone advances _frames, so picture numbers have no gaps and the film keeps the
 * game's pace however long a picture takes to save. The routes use _ui without testing it, so
 * Steps must have found it first.
 */
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/PointerEvent.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Pixels.h"
#include "SelfTests/Scenario.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/ZelkGameUi.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Ui::InputField;
using UI::ZelkW5LoginUi;
using UI::ZelkUiText::T;
using Screen = ZelkW5LoginUi::Screen;

/// Films the login screens: every frame a picture, 30 for each second of the game. With "-zelkW5DemoLogin" only a typed login; with
/// "-zelkW5Create NAME" it makes a character instead, and films nothing.
class ZelkW5DemoRecorder final : public Scenario {
    Routine Steps() override;
    Routine CreateCharacter(std::string name);
    Routine TypedLogin();
    Routine Tour();
    Routine ShowCharacters();
    Routine ShowClasses();
    Routine ShowLoading();

    Routine Frame();
    Routine Film(float seconds);
    Routine FilmUntilSelect();
    Routine Hover(std::string button, float seconds, bool press = false);
    Routine Type(Engine::Ref<InputField> field, std::string text, float pause);
    // The number is that of the next picture to be written, so a message can be matched to its
    // place in the film.
    void Tell(const std::string& text) { Step(Format("{0} (kare {1})", text, _frames)); }

    Engine::Ref<ZelkW5LoginUi> _ui;
    std::filesystem::path _folder;
    int32_t _frames = 0;
};

namespace {

// FramesPerSecond sets both the capture step and the conversion from seconds to frames. The two
// must agree, or the film runs faster or slower than the game.
constexpr int32_t FramesPerSecond = 30, Quality = 92;

const Scenario::Entry<ZelkW5DemoRecorder> w5DemoRecorder(
    {.Switch = "-zelkW5Demo", .Tag = "[W5-DEMO]", .Width = 1920, .Height = 1080, .LogsInItself = true, .IsSurvey = true});

}

Routine ZelkW5DemoRecorder::Steps()
{
    undo.Set(UI::ZelkW5Time::Capture, true);
    // Registered before the step is set, so the step is never fixed without its reset already
    // waiting.
    undo.Later([] { Engine::Time::SetCaptureStep(0); });
    // The float numerator matters: 1 / 30 in integers would be 0.
    Engine::Time::SetCaptureStep(1.0f / FramesPerSecond);
    _folder = std::filesystem::path(shotFolder) / "w5_demo";
    std::filesystem::create_directories(_folder);
    // A shorter film would otherwise keep the tail of a longer one: after 900 frames, a run of 600
    // would leave f_00600.jpg to f_00899.jpg behind. The pictures go on the character route too,
    // which writes none of its own.
    for (const auto& file : std::filesystem::directory_iterator(_folder))
        if (file.path().extension() == ".jpg")
            std::filesystem::remove(file);
    co_await Await([this] { return client->ui && client->ui->Login; }, 20);
    _ui = client->ui ? client->ui->Login->MyNode().Find<ZelkW5LoginUi>() : nullptr;
    if (!_ui)
        co_return Tell("W5 ekranı yok");
    client->autoEnterSlot = -1;
    // A name given here wins over "-zelkW5DemoLogin"; an empty one counts as no name.
    if (const std::string name = Engine::Application::Argument("-zelkW5Create"); !name.empty())
        co_return co_await CreateCharacter(name);
    co_await (Engine::Application::HasArgument("-zelkW5DemoLogin") ? TypedLogin() : Tour());
    Tell(Format("bitti: {0} kare → {1}", _frames, _folder.string()));
}

// ---- the film

Routine ZelkW5DemoRecorder::Frame()
{
    // In batch mode nothing is saved, but the script still runs and _frames still counts, so
    // messages carry frame numbers as usual.
    if (Engine::Application::IsBatch()) {
        co_await Engine::NextFrame();
    } else {
        co_await DrawnFrame();
        // Five padded digits keep the files in film order when sorted by name, as in f_00042.jpg.
        Base::Files::Write(_folder / Format("f_{0:00000}.jpg", _frames), Pixels::SeenBy(*client->cam).Jpeg(Quality));
    }
    _frames++;
}

Routine ZelkW5DemoRecorder::Film(float seconds)
{
    // Rounds to whole frames but films at least one, so even a tiny pause shows. Film(0.07) gives
    // 2.1, so 2 frames; Film(0.12) gives 3.6, so 4; Film(0.01) would give 0 and is raised to 1.
    for (int32_t left = std::max(1, Base::RoundToInt(seconds * FramesPerSecond)); left > 0; left--)
        co_await Frame();
}

Routine ZelkW5DemoRecorder::FilmUntilSelect()
{
    // 900 frames, which is 30 seconds of game time and not of real time. When they run out the
    // caller carries on, whatever screen is showing.
    constexpr int32_t patience = 30 * FramesPerSecond;
    for (int32_t frame = 0; frame < patience && _ui->Current() != Screen::Select; frame++)
        co_await Frame();
}

/// The button only looks pressed.
Routine ZelkW5DemoRecorder::Hover(std::string button, float seconds, bool press)
{
    const auto all = _ui->MyNode().All<UI::ZelkW5Hover>();
    // Matches the end of the node name, so a prefix doesn't matter, and the first match wins. A
    // missing button only leaves a message listing the names there are; the film goes on.
    const auto found = std::ranges::find_if(all, [&](const auto& each) { return each->MyNode().Name.ends_with(button); });
    if (found == all.end()) {
        std::vector<std::string> names;
        for (const auto& each : _ui->MyNode().All<UI::ZelkW5Hover>(true))
            names.push_back(each->MyNode().Name + (each->Active() ? "" : "(kapalı)"));
        co_return Tell("üzerine gelme: düğme yok " + button + " — mevcut: " + Base::Join(names, ", "));
    }
    const auto hover = *found;
    Engine::Ui::PointerEvent pointer;
    hover->PointerEntered(pointer);
    // The time is split 60 to 40 around the press, and the press and the fade after leaving come
    // on top. Hover with 1.2 seconds and a press takes 22 + 4 + 14 + 9 = 49 frames.
    co_await Film(0.6f * seconds);
    if (press) {
        hover->PointerDown(pointer);
        co_await Film(0.12f);
        hover->PointerUp(pointer);
    }
    co_await Film(0.4f * seconds);
    hover->PointerLeft(pointer);
    co_await Film(0.3f);
}

Routine ZelkW5DemoRecorder::Type(Engine::Ref<InputField> field, std::string text, float pause)
{
    field->Activate();
    field->SetText("");
    // Grows the text by whole code points, because a cut inside a multi-byte letter would show
    // broken text. "GümüşKanadı" is 15 bytes in UTF-8 but takes 11 steps.
    for (size_t at = 0; at < text.size();) {
        Base::NextCodePoint(text, at);
        field->SetText(text.substr(0, at));
        co_await Film(pause);
    }
}

// ---- what it shows

Routine ZelkW5DemoRecorder::TypedLogin()
{
    constexpr float key = 0.07f;
    const std::string account = client->config->user;
    co_await Film(3.5f);
    co_await Type(_ui->UserField(), account, key);
    co_await Film(0.3f);
    co_await Type(_ui->PassField(), "********", key);    // the login itself goes by the digest
    co_await Film(0.4f);
    co_await Hover(T("W5.LOGIN.SUBMIT"), 0.8f, true);
    Tell("giriş");
    // The filmed press starts nothing, so the login has to be started here.
    _ui->TestLogin(account);
    co_await FilmUntilSelect();
    co_await Film(2.5f);
}

Routine ZelkW5DemoRecorder::Tour()
{
    _ui->DemoHideLoginPanel();
    co_await Film(5.5f);
    Tell("giriş");
    client->Connect();
    co_await FilmUntilSelect();
    co_await Film(3.5f);
    co_await ShowCharacters();
    co_await ShowClasses();
    co_await ShowLoading();
}

Routine ZelkW5DemoRecorder::ShowCharacters()
{
    // The coroutine reaches this through the closure and doesn't copy it, so the lambda must stay
    // a named local that outlives each co_await on it.
    const auto act = [this](float seconds) -> Routine {
        _ui->DemoAct();
        co_await Film(seconds);
    };
    co_await act(3.2f);
    co_await act(3.8f);
    // A copy, because the loop below waits between characters and the client's list could change
    // meanwhile.
    const std::vector<Net::CharSlot> characters = client->Characters;
    const int32_t selected = _ui->SelectedSlot();
    // The slot shown first and returned to at the end. With slots 0, 2 and 3 and 2 selected, the
    // film visits 0 and 3, then goes back to 2. If the selected slot holds no character, the first
    // character's slot takes its place.
    const int32_t first = characters.empty() || FindSlot(characters, selected) ? selected : characters[0].Slot;
    for (const Net::CharSlot& character : characters)
        if (character.Slot != first) {
            _ui->Select(character.Slot);
            co_await Film(3.2f);
            co_await act(3.6f);
        }
    if (!characters.empty()) {
        _ui->Select(first);
        co_await Film(1.5f);
    }
    co_await Hover("Cikis", 1.2f, true);
    co_await Hover(T("W5.SELECT.ENTER"), 1);
}

Routine ZelkW5DemoRecorder::ShowClasses()
{
    _ui->DemoShowCreate();
    co_await Film(2.5f);
    co_await Hover("Geri", 1, true);
    // Each class gets 78 frames standing and 108 after DemoAct, so the five take 930 frames, or 31
    // seconds.
    for (const uint8_t profession : {12, 2, 5, 0, 9}) {
        _ui->PickClass(profession);
        Tell(Format("meslek {0}", profession));
        co_await Film(2.6f);
        _ui->DemoAct();
        co_await Film(3.6f);
    }
    if (const auto name = _ui->NameInputRect() ? _ui->NameInputRect()->MyNode().FindBelow<InputField>(true) : nullptr) {
        co_await Type(name, "GümüşKanadı", 0.08f);
        co_await Film(1.5f);
        // The typed name is only for show and is cleared before leaving the screen.
        name->SetText("");
    }
    _ui->Show(Screen::Select);
    co_await Film(2.5f);
}

Routine ZelkW5DemoRecorder::ShowLoading()
{
    constexpr int32_t steps = 4 * FramesPerSecond;
    // The <= makes 121 frames, so the bar is filmed at exactly 0 and exactly 1.
    for (int32_t step = 0; step <= steps; step++) {
        _ui->PreviewLoading(float(step) / float(steps));
        co_await Frame();
    }
    co_await Film(1.5f);
    _ui->PreviewLoading(-1);
}

Routine ZelkW5DemoRecorder::CreateCharacter(std::string name)
{
    constexpr int32_t usual = 5;
    client->Connect();
    co_await Await([this] { return _ui->Current() == Screen::Select; }, 30);
    // Counted only after the wait for the select screen and before the request, since the next
    // wait looks for a change from this number.
    const size_t before = client->Characters.size();
    _ui->DemoCreate(name, uint8_t(IntArg("-zelkW5CreateProf", usual)));
    co_await Await([&] { return client->Characters.size() != before; }, 20);
    std::vector<std::string> characters;
    for (const Net::CharSlot& character : client->Characters)
        characters.push_back(Format("{0}/{1}", character.Info.CharacterName, character.Info.Profession));
    // Printed after a timeout as well: equal counts, such as 2 → 2, mean that no new character was
    // seen.
    Tell(Format("oluşturma: {0} → {1} ({2})", before, client->Characters.size(), Base::Join(characters, ", ")));
}

}
