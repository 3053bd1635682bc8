#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "Net/NetEvent.h"
#include "Net/ZelkLoginPolicy.h"
#include "Net/ZelkMobileLogin.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/Login/LoginKit.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Base {
class Switch;
}
namespace Zelk::Engine {
class RunningRoutine;
}
namespace Zelk::Engine::Ui {
class RawImage;
class RectMask;
class Toggle;
}

namespace Zelk::UI {

class ZelkW5Character;
class ZelkW5CoreContent;
class ZelkW5DownloadPanel;
class ZelkW5Overlay;

/// The login screens: login, choice, creation and deletion of a character, and the picture while a map loads. They follow the
/// game client's phase and its events, and call its operations; they never touch the connection. Built once, for good.
class ZelkW5LoginUi : public IZelkLoginScreens {
public:
    using NetPhase = Net::NetPhase;
    using NetFail = Net::NetFail;
    using Action = std::function<void()>;

    static Ref<ZelkW5LoginUi> Build(const Ref<ZelkGameClient>& client, const Ref<Canvas>& gameCanvas);    // unset without its art

    // ---- Which screen is shown: ZelkW5LoginUi.cpp, ZelkW5LoginUi.Screens.cpp
    Screen Current() const override { return _current; }
    static Screen WantedScreen(NetPhase phase, Screen current, bool launchMode, bool charListSeen, bool& launchCreateDone,
                               int32_t characters);
    void Show(Screen s) override;
    void GoTo(Screen s, Action atBlack = {});    // through black; `atBlack` runs at the darkest moment
    bool Visible() const;
    bool Dipping() const { return _dipping; }
    void OnNet(const Net::NetEvent& e);

    // ---- What the player is told: ZelkW5LoginUi.Boxes.cpp
    void Message(std::string_view s) override;    // for 4 seconds
    void Message(const Markup& s);
    void Modal(uint32_t id, std::string_view fallback, std::string_view rule);
    void Modal(const Markup& text, std::string_view key, Action action = {});    // with an action, only OK closes it
    std::string MessageText() const;                                             // empty while there is none
    bool ModalShown() const;
    std::string ModalText() const;
    static Markup Txt(uint32_t id, std::string_view fallback);    // a game text
    static void EnsureTexts(const Ref<ZelkGameClient>& client);
    static std::string ClassLabel(int32_t profession);
    static Markup LevelClass(int32_t level, int32_t profession);

    // ---- The login panel: ZelkW5LoginUi.Panel.cpp
    Ref<InputField> UserField() const override { return _user; }
    Ref<InputField> PassField() const override { return _pass; }
    Ref<Button> OkButton() const override { return _ok; }
    void SetLoginBusy(bool busy);

    // ---- Ways to log in, and how they fail: ZelkW5LoginUi.Paths.cpp, ZelkW5LoginUi.Failures.cpp
    enum class LaunchClose : int32_t { None, LostModal, QuitSilently };
    Net::ZelkLoginGate Gate() const { return _gate; }
    void DoLogin();              // by the form
    static bool LaunchMode();    // with what the program was started with
    static bool KeyLaunch();     // with what a launcher has handed over
    bool CanLaunch() const;
    void StartLaunch();
    void EndLaunch(bool showPanel);
    bool LaunchPanelHidden() const;
    void ShowLauncherOnly();
    static void QuitLauncherOnly();
    static inline int32_t LauncherQuitRequests = 0;
    bool LauncherOnlyShown() const;
    std::string LauncherOnlyText() const;
    Ref<Button> LauncherQuitButton() const { return _launcherQuit; }
    Ref<Box> LauncherBox() const { return _launcherBox; }
    void ShowNetFail(NetFail kind, int32_t code, std::string_view detail);
    void ShowLaunchFail(NetFail kind, int32_t code);
    void ShowMapDamaged();
    void LaunchFail(const Markup& text, std::string_view rule, uint32_t id);
    bool LaunchFailShown() const { return _launchFailShown; }
    static LaunchClose LaunchCloseFor(bool keyLaunch, bool tried, NetPhase phase, bool alreadyShown, bool closedByPlayer);
    Markup EnterRejectText(int32_t code) const;
    static void QuitGame();    // the player may be asked first

    // ---- By the launcher's service, as players without a launcher do: ZelkW5LoginUi.Mobile.cpp
    void MobileLogin(std::string user);
    void MobilHaritaKopmasi(std::string map);    // the line broke while that map was entered
    static std::string KopmaYazisi(const std::string& map, int64_t kalan, bool mobilVeriBekler, int64_t bos);
    void MobilYenidenGiris();    // once more with the same account
    void MobilGirisPaneli();     // another account, or another password
    int32_t MobilKopmaSayisi = 0;

    // ---- On phones: ZelkW5LoginUi.Phone.cpp
    void MobileKit();
    bool MobileKitDressed() const { return _mKit; }
    bool MobileIdle(int32_t profession);    // there is a picture of it, to be shown until its video is ready
    bool MobileIdleShown() const;

    // ---- A run by itself through the screens: ZelkW5LoginUi.Tour.cpp
    void MobileTestFill();
    Engine::Routine MobileAuto();
    static const Base::Switch PlaysAlone;    // "-zelkMobilOto"
    Engine::Routine MobilOtoYeniden(std::string map);

    // ---- What the launcher's own check reads: ZelkW5LoginUi.Probe.cpp
    void UpdateLaunchProbe();
    std::string ProbeReport() const;

    // ---- The choice of a character: ZelkW5LoginUi.Select.cpp
    int32_t SelectedSlot() const override { return _selectedSlot; }
    int32_t UnitCount() const override { return _unitCount; }
    std::optional<std::string> UnitName(int32_t i) const override;
    void Select(int32_t slot) override;
    void ClickExit();
    void OnCard(int32_t i);    // a click
    void Cycle(int32_t d);
    bool SelectionLocked() const;
    void DoBegin();    // enters the game

    // ---- Behind the screens, and who stands there: ZelkW5LoginUi.Stage.cpp
    std::string BackgroundName;
    bool PreviewShown() const override;
    int32_t PreviewProfession() const override;
    bool VideoShown() const;
    float PreviewFeetY() const;    // in units of the stage; -1: nobody stands there
    float StageScale() const;
    float ReferenceHeight() const;

    // ---- A new character: ZelkW5LoginUi.Create.cpp, ZelkW5LoginUi.ClassCard.cpp
    int32_t SelectedClass() const override { return _selectedClass; }
    void OpenCreate();
    void PickClass(uint8_t profession) override;
    void PickClassIndex(int32_t i, bool female);
    void DoCreate();
    bool NameAboveCreate = false;    // on narrow screens
    Ref<Box> NameInputRect() const;
    struct CardState {
        std::string Intro;
        bool Main, Side;    // weapons
        std::array<int32_t, 4> Full, Half;
    };
    CardState ClassCardState() const;

    // ---- Its end: ZelkW5LoginUi.Delete.cpp
    void AskDelete();
    void SendDelete(const std::string& password);
    bool DeleteConfirmShown() const;
    bool DeletePasswordShown() const;
    bool DeletePending() const { return _delPending; }
    bool DeleteButtonEnabled() const;

    // ---- While a map loads: ZelkW5LoginUi.Loading.cpp
    bool LoadingShown() const;                            // also while it fades
    void PreviewLoading(float p) { _previewLoad = p; }    // for tests: as if so much was loaded; below 0: as it is

    // ---- In the player's place, for tests: ZelkW5LoginUi.Tests.cpp
    void TestLogin(std::string_view user) override;
    void TestBegin() override { DoBegin(); }
    void TestDelete() { AskDelete(); }
    void TestDeleteAnswer(bool yes);
    void TestDeleteResult(bool ok, int32_t slotOrCode);
    void TestDeleteTimeout();
    void TestDeletePasswordWindow(bool show);
    void TestDeleteWhilePending();
    void TestDeleteNoSlot();
    void TestSetDeletePending(bool on);
    void TestCloseModal();
    void DemoAct();
    void DemoShowCreate() { OpenCreate(); }
    void DemoHideLoginPanel();
    void DemoCreate(std::string_view name, uint8_t profession);

    // Parts of the screens, which tests look at.
    struct Entrance {    // how a piece of a screen appears
        Ref<Box> What;
        Vec2 From;
        float Delay = 0;
        Ref<Engine::RunningRoutine> Slide = {}, Dissolve = {};
    };
    struct Card {
        LoginKit::Row row;
        Ref<Image> pic, sym;    // portrait and emblem; there may be no emblem
        Ref<Label> name, cls, level;
        Ref<Box> filled, empty;
        int32_t slot = -1;
    };
    static void SetCardSymbol(const Card& card, int32_t profession);
    std::vector<Entrance> _enterSelect, _enterCreate;
    std::vector<Card> _cards;
    Ref<Box> _select, _create, _delConfirm;
    Ref<Image> _curtain, _classSym;
    Ref<Label> _msg, _selName, _delName, _classSymName;
    Ref<Engine::Ui::RectMask> _charMask;
    Ref<ZelkW5Character> _char;
    bool _enterSent = false, _delPending = false;
    double _delSentAt = 0;

    void Update() override;

private:
    using Routine = Engine::Routine;
    using RawImage = Engine::Ui::RawImage;

    // Building. Later ones lie over earlier ones.
    void BuildCanvas(const Ref<Canvas>& gameCanvas);
    void FitScale();
    void BuildCommon();
    void BuildStage();
    void BuildLogin();
    void BuildPanel();
    void BuildLauncherOnly();
    void BuildSelect();
    void BuildPlate();
    void BuildCreate();
    void BuildClassList();
    void BuildClassCard();
    void BuildGenderOld(const Ref<Box>& list);
    void BuildLoading();
    void BuildDelete();
    void BuildModal();
    void MobileLayout();
    struct Dialog {
        Ref<Box> Host, Box;    // the host dims the screen
    };
    Dialog DialogBox(std::string_view name, std::string_view title, float width, float height);
    static void YesNo(const Ref<Box>& box, Action yes, Action no, bool destructive);
    void Raise(const Ref<Box>& dialog);    // opens it over all else

    // Every frame
    void FollowContent();
    void FollowPhase(NetPhase phase);
    void FollowMapEntering(NetPhase phase);
    void FollowLaunchEnd(NetPhase phase);
    void LoseLine();
    Markup LostText();
    void SwitchTo(Screen wanted);
    void EndBusy(NetPhase phase);
    void TakeKeys();
    void TakeDialogKeys();
    void FocusForm();
    bool DialogOpen() const;
    void UpdateMessage();
    void UpdateStage();

    // Screens
    std::vector<Entrance>* EntrancesOf(Screen s);
    void Play(Entrance& entrance, Vec2 from, float seconds, float delay);
    void Enter(Screen s);    // its videos, and where the player types
    void PlaceStage(Screen s);
    void SetVisible(bool on);
    Routine DipTo(Screen s, Action atBlack);
    Routine Curtain();
    void ShowCurtain(float alpha);

    // The stage
    void SyncPreview();
    bool SyncModel();
    int32_t WantedProfession() const;
    std::shared_ptr<Engine::Texture> IdlePicture(int32_t profession);
    void SetBackground(std::string_view name);
    void FitStage();
    void KeepCreateApart();
    std::optional<Color> _createInk;    // of the create button's caption

    // Characters
    void RefreshCharacters();
    const Net::CharSlot* Character(int32_t slot) const;
    Card MakeCard(const Ref<Box>& list, int32_t i);
    static void FillCard(Card& card, const Net::CharSlot& character);

    // Creation
    struct ClassRow {
        LoginKit::Row row;
        Ref<Image> portrait;
        Ref<Label> name;
    };
    struct Gender {    // the sign of man or woman
        Ref<Box> frame, caption;
        Ref<Image> ground, icon;
        std::shared_ptr<Sprite> sprite;
        float frameHome = 0, captionHome = 0;
    };
    struct Star {
        Ref<Image> back, filled;
    };
    Gender MakeGender(const Ref<Box>& list, bool female);
    void ShowGenders();
    void UpdateClassCard(int32_t i);
    void ShowStars(int32_t i);
    void RefreshCreateButton();
    void SetCreateBusy(bool busy);
    void PlaceNameInput();
    bool RefuseName(std::string_view name);
    void OnCreateResult(const Net::CreateCharResultEvent& result);
    Routine Shake(Ref<Box> r);

    // Deletion
    void OnDeleteYes();
    void OnDeletePasswordYes();
    void OnDeleteResult(const Net::DeleteCharResultEvent& result);
    void UpdateDelete();
    bool DeleteKeyAllowed() const;
    void SetDeleteEnabled(bool on);

    // Loading
    std::optional<float> LoadTarget() const;
    void UpdateLoading();
    void BeginLoading();

    // Login
    void Connect();
    void ForgetLaunch();
    Routine AskService(std::string user, std::string password);
    void OnServiceAnswer(const std::string& user, const std::string& password,
                         const std::optional<Net::ZelkLaunchCredentials>& credentials, Net::ZelkMobileLogin::Error error);
    Routine WriteProbe();
    Routine TourDownload();
    Routine TourCreate();
    Routine AwaitContent(std::string question);

    Ref<ZelkGameClient> _client;
    Ref<Box> _root, _login;
    Screen _current = Screen::None;
    std::vector<Entrance> _enterLogin;
    Ref<Engine::RunningRoutine> _rising;    // of the curtain
    bool _dipping = false;

    // Behind the screens
    Ref<RawImage> _bg, _bgOld;
    float _bgFadeT = 1;
    Ref<ZelkW5Overlay> _embers, _logo, _heading;
    Ref<Image> _logoImg;
    Ref<Box> _stage, _previewRect;
    Ref<Image> _glow;
    Ref<RawImage> _preview, _video;
    Ref<RawImage> _idlePng;
    std::map<int32_t, std::shared_ptr<Engine::Texture>> _idleTex;    // by profession; null: there is none
    bool _mKit = false;                                              // the skin's art is on

    // Messages
    Ref<Box> _msgBand;
    double _msgUntil = 0;
    Ref<Box> _modal;
    Ref<Label> _modalText;
    Ref<Button> _modalYes;
    Action _modalAction;
    int64_t _modalFrame = -1;       // in which it opened
    bool _dialogWasOpen = false;    // in the last frame: the key that opens a box doesn't close it
    bool _dialogClosed = false;     // in the last frame

    // Login
    Net::ZelkLoginGate _gate = Net::ZelkLoginGate::Developer;
    Ref<Box> _loginPanel, _launchMsg, _launcherBox, _cornerExit;
    Ref<InputField> _user, _pass;
    Ref<Engine::Ui::Toggle> _remember;
    Ref<Button> _ok, _launcherQuit;
    Ref<Label> _launcherText;
    bool _connecting = false;
    std::optional<std::string> _lastFail;
    std::string _thrownOut;    // why the server has done so; else empty
    bool _charListSeen = false;
    bool _launching = false, _launchTried = false, _launchCreateDone = false, _launchFailShown = false;
    std::optional<double> _oldPhaseSince;    // a login has begun, but the phase is still that of the last connection
    int32_t _girisSahne = -1;                // the map that is being entered; -2: not known yet
    std::string _girisHarita;
    bool _mobileBusy = false, _yenidenGiris = false;    // the service is asked; for another login by one tap
    std::string _mobilUser, _mobilPw;                   // of the last login there, in memory only
    bool _launchFailAg = true;                          // the line is to blame, not the account
    std::optional<std::string> _probeDir;               // empty: no probe is wanted
    bool _panelEverVisible = false;
    std::optional<double> _probeQuitAt;    // once the probe is under way

    // The choice
    Ref<Box> _list, _plate;
    Ref<Label> _countText, _selInfo;
    Ref<Button> _begin, _delBtn;
    int32_t _selectedSlot = -1, _unitCount = 0;
    int32_t _charsShown = -1;
    double _lastClick = 0;

    Ref<ZelkW5CoreContent> _core;
    Ref<ZelkW5DownloadPanel> _download;

    // Creation
    Ref<Label> _headingText;
    std::vector<ClassRow> _classRows;
    int32_t _classIndex = 0, _selectedClass = 9;
    bool _femaleSel = false;
    Ref<Box> _classSymBox;
    std::array<Gender, 2> _genders;    // man and woman; only with the old signs
    Ref<Box> _cardPanel, _cardBody;
    Ref<Label> _clsName, _cardIntro;
    Ref<Image> _cardMain, _cardSide;
    std::array<std::array<Star, 5>, 4> _stars;
    Ref<InputField> _newName;
    Ref<Button> _createBtn;
    bool _createSent = false;
    std::string _testName;

    // Deletion
    Ref<Box> _delPw;
    Ref<Image> _delPic;
    Ref<Label> _delInfo;
    Ref<InputField> _delPwField;
    int32_t _delSlot = -1;

    // Loading
    Ref<Box> _loading, _loadBar, _loadFill;
    Ref<Group> _loadCg;
    Ref<RawImage> _loadBg;
    Ref<Label> _loadMap, _loadPct;
    Ref<Image> _spin;
    float _loadShown = -1, _previewLoad = -1;
};

}
