#pragma once

#include "Engine/Core/Time.h"
#include "UI/Login/IZelkLoginScreens.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {
class Switch;
}
namespace Zelk::Engine::Ui {
class RawImage;
class Toggle;
}

namespace Zelk::UI {

/// The legacy login screens, for developers, and where the art of the new ones is missing.
class ZelkLoginUi : public IZelkLoginScreens {
public:
    using RawImage = Engine::Ui::RawImage;

    static Ref<ZelkLoginUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);    // unset without its layouts

    static std::string ClassName(int32_t profession);
    static const Base::Switch User;    // "-zelkUser": the account of a self-test
    static bool AutomatedRun();        // a test plays: the player's stored account is none of its business
    static constexpr const char* PrefUser = "zelk.giris.hesap";    // where that account is stored
    static void Remember(std::string_view account, bool keeps);    // or forgets it, as the player wants

    Screen Current() const override { return _current; }
    int32_t SelectedSlot() const override { return _selectedSlot; }
    int32_t SelectedClass() const override { return _selectedClass; }
    int32_t UnitCount() const override { return int32_t(_units.size()); }
    std::optional<std::string> UnitName(int32_t i) const override;
    bool PreviewShown() const override;
    int32_t PreviewProfession() const override;
    Ref<InputField> UserField() const override { return _user; }
    Ref<InputField> PassField() const override { return _pass; }
    Ref<Button> OkButton() const override;
    void Show(Screen s) override;
    void Select(int32_t slot) override;
    void PickClass(uint8_t prof) override;
    void TestLogin(std::string_view user) override;
    void TestBegin() override;
    void Message(std::string_view s) override;

    int32_t ShownClassBig = -1;    // whose pictures are shown, by its number among the base classes
    Ref<InputField> NameField() const { return _newName; }
    Ref<Button> BeginButton() const { return _begin; }
    Ref<Button> CreateScreenButton() const { return _createScreen; }
    Ref<Button> CreateOkButton() const;
    Ref<Button> ClassButton(int32_t profession) const;    // unset for one that can't be chosen
    Ref<Button> UnitButton(int32_t slot) const;           // unset for a slot that isn't shown
    void PreviewScreen(Screen s);                         // and stays there, whatever the client does
    void PreviewCharacters() { RefreshCharacters(); }
    std::string MessageText() const;
    int32_t StarsShown(int32_t row) const;

    void Update() override;
    void LateUpdate() override;

private:
    void BuildBackground();
    void BuildLogin();
    void BuildRemember();
    void BuildServer();
    void BuildSelect();
    void BuildCreate();

    void Follow();    // the client's phase
    void MoveFocus();
    void DoLogin();
    void DoCreate();
    void ShowFailed(const std::string& why);
    void RefreshCharacters();
    void UpdateClassInfo(int32_t prof);
    void ShowStars(size_t row, int32_t score);

    struct Unit {
        Ref<ZelkUiWindow> Window;
        int32_t Slot;
    };

    Ref<ZelkGameClient> _client;
    Ref<Box> _root;    // all that is seen; this component goes on while it is hidden
    Ref<Box> _loginRoot, _selectRoot, _createRoot;
    Ref<ZelkUiWindow> _login, _failed, _select, _create, _msg;
    Ref<InputField> _user, _pass, _newName;
    Ref<Engine::Ui::Toggle> _remember;
    Ref<Button> _begin, _createScreen;
    Ref<RawImage> _preview;

    Screen _current = Screen::None;
    int32_t _selectedSlot = -1, _selectedClass = 9, _charsShown = -1;
    std::vector<Unit> _units;
    std::array<std::vector<Ref<Image>>, 4> _stars;
    std::shared_ptr<Sprite> _fullStar, _halfStar;
    std::optional<std::string> _lastFail;
    double _msgUntil = 0;
    bool _connecting = false;
};

}
