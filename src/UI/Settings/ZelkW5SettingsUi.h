#pragma once

#include "Engine/Core/Keys.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Feature.h"

#include <array>
#include <set>

namespace Zelk::Engine::Ui {
class Slider;
}

namespace Zelk::UI {

/// The player's settings; it draws ZelkSettingsUi. An edit is pending until its tab is applied, but for the live ones, which
/// count at once.
class ZelkW5SettingsUi : public ZelkW5Feature<ZelkW5SettingsUi> {
public:
    enum : int32_t { TabView, TabPersonal, TabKeys, TabVoice, TabCount };
    struct M {
        static constexpr Vec2 Win{900, 730};
        static constexpr Vec2 Orig{550, 501};    // the size of a page where it is laid out
        static constexpr float K = 1.4f;         // pages are drawn so much larger than they are laid out
        static constexpr float PlateX = 8, PlateY = 70, PlateW = 534, PlateH = 392, TabY = 62, Top = 112;
        static constexpr float LabelSize = 12, MinText = 10, RowH = 18, DropH = 18, SliderH = 15;
        static constexpr float SoundShift = 89, KeyRowStep = 24, FootY = Win.Y - 18 - 36;
    };
    struct ListDef {
        std::string key;
        uint32_t label;
        std::vector<std::pair<uint32_t, float>> items;    // text and value
        float x, y, lx;
        bool live = false;
    };
    struct KeyFn {
        uint32_t name;
        std::string ini = {};    // the binding; empty for a heading

        bool heading() const { return ini.empty(); }
    };
    struct Resolution {
        std::string text;
        int32_t width, height;
    };

    static bool Ready(const ZelkGameUi& ui);
    void Build() override;    // with the controls that pages are made of: ZelkW5SettingsUi.Layout.cpp
    void Update() override;

    // ---- Tabs and values: ZelkW5SettingsUi.cpp
    void Show(bool on);
    bool Open() const;
    bool PressEsc();
    std::vector<Ref<Box>> HitPanels() const;
    void ShowTab(int32_t t);
    int32_t Tab = TabView;
    double OpenedAt = -1;

    static float Stored(const std::string& key);
    static void Store(const std::string& key, float v);
    static bool IsSessionKey(const std::string& key) { return Session.contains(key); }
    static inline std::map<std::string, float> Session{{"bRenderOtherPlayer", 1}, {"bShowFps", 0}};    // never saved
    float Val(int32_t tab, const std::string& key) const;
    void Pend(int32_t tab, const std::string& key, float v);
    void Live(const std::string& key, float v);
    bool HasPending(int32_t tab) const;
    void Refresh();

    void ClickApply();
    void ClickOk();
    void ClickDefault();
    void SendFlags();

    static int32_t GameEyeState();
    static void SetGameEyeState(int32_t state);    // saves it, too
    static bool RenderOtherPlayers();
    static void SetRenderOtherPlayers(bool on) { Store("bRenderOtherPlayer", on); }

    static Markup ZelTx(uint32_t id);
    static std::string Tx(uint32_t id);    // without colours and blanks around it
    static std::string PicText(std::string_view pic);

    // ---- ZelkW5SettingsUi.View.cpp
    enum : int32_t { High, Medium, Low, Custom };
    int32_t Quality = High;
    void ChooseQuality(int32_t q);
    void UserQuality(int32_t q) { ChooseQuality(q); }
    void Derive();
    void DeriveQuietly();
    bool AdvancedShown() const;
    float SoundY() const;
    static std::vector<Resolution> Resolutions();
    static void AddDisplayModes(std::vector<Resolution>& list, std::optional<std::vector<std::pair<int32_t, int32_t>>> modes = {},
                                std::optional<std::pair<int32_t, int32_t>> native = {});
    void ClickIcerik();    // on phones: fetches all of the game
    void IcerikYaz(bool yeniden);

    // ---- ZelkW5SettingsUi.Personal.cpp
    bool BoxOn(int32_t no) const;
    static std::string BoxKey(int32_t no);    // empty: no such box
    void UserBox(int32_t no);

    // ---- ZelkW5SettingsUi.Keys.cpp
    static const std::vector<KeyFn>& KeyList();
    static std::string KeyText(int32_t value);
    static int32_t DefaultKey(std::string_view name);    // 0, as all of these: none
    static int32_t StoredKey(std::string_view name);
    static int32_t ToVk(Engine::Key key);
    int32_t KeyVal(const std::string& name) const;
    static std::set<std::string> Bindings();
    static void SettleHiddenKeys();    // at the start: a binding without a row sleeps while a row has its key
    void StartAssign(const std::string& name);
    bool Assign(Engine::Key key, int32_t flags);
    std::optional<std::string> Assigning;    // the binding that waits for a key

    // ---- ZelkW5SettingsUi.Voice.cpp
    static constexpr const char* VoiceKeyAssign = "ZELK_VOICE_PTT";    // what Assigning holds while the talk key is awaited
    bool AssignVoiceKey(Engine::Key key);
    void VoiceKeyTaken(int32_t vk, int32_t flags);
    void EnsureVoiceKeyFree();    // of the game's functions
    void VoiceDefaults();
    void PushToTalkKeyForTest(Engine::Key key);
    std::string VoiceKeyRefusal;
    std::map<std::string, Ref<Label>> VoiceTexts;
    std::map<std::string, Ref<Engine::Ui::Slider>> VoiceSliders;

    // ---- For tests.
    void UserSet(const std::string& key, float v);    // as if the player had moved its control
    Ref<Button> ButtonNamed(const std::string& name) const;
    Ref<Box> Page(int32_t t) const { return _pages.at(size_t(t)); }
    Ref<Box> WindowRect() const;
    Ref<ZelkW5TabBar> Tabs;
    int32_t Applies = 0, FlagSends = 0;
    static inline std::function<void()> FlagsHook;    // instead of sending
    std::map<std::string, Ref<Engine::Ui::Slider>> Sliders;
    std::map<std::string, Ref<Label>> DropTexts, KeyCells;
    std::map<int32_t, Ref<Image>> BoxImages;
    std::vector<std::string> Greyed;

private:
    struct SliderDef {
        std::string key;
        float x, y, min, max;
        float scale = 1;    // steps of the slider for 1 of the value
        bool live = true;
    };

    void BuildFoot();
    void PlaceFoot();
    void Apply(int32_t tab);
    void Head(const Ref<Box>& page, std::string_view name, std::string_view pic, float y);
    Ref<Label> Caption(const Ref<Box>& page, std::string_view name, const std::string& text, float x, float y, float w);
    void Drop(const Ref<Box>& page, const ListDef& def, int32_t tab, float w);
    void SliderRow(const Ref<Box>& page, const SliderDef& def, const Ref<Label>& valueText = {});
    void Radio(const Ref<Box>& box, uint32_t text, std::function<bool()> on, std::function<void()> click);
    void GreyUnwired(const Ref<Box>& page);
    void Dress();
    void DressPage(const Ref<Box>& page);

    void BuildView(const Ref<Box>& page);
    void BuildResolution(const Ref<Box>& page);
    void LookAtScreen();
    bool ChoosesScreen();    // size or kind of the window; what the player left as it was then belongs to the choice
    void BuildSound(const Ref<Box>& page);
    void BuildIcerik(const Ref<Box>& page);
    void DefaultView();
    void BuildPersonal(const Ref<Box>& page);
    void DefaultPersonal();
    void BuildKeys(const Ref<Box>& page);
    void CaptureKey();
    void DefaultKeys();
    static bool IsInList(int32_t value);    // whether a row has this key
    void TellLost(std::string_view name) const;
    void ApplyKeys();
    void BuildVoice(const Ref<Box>& page);
    void VoiceDevice(const Ref<Box>& page, const std::string& name, float y, bool ofInput);
    void VoiceVolume(const Ref<Box>& page, const std::string& name, float y, bool ofInput);
    void VoiceKeyCapture();
    const KeyFn* FunctionOn(Engine::Key key) const;    // without a modifier; null: the key is free
    void OnSettingChanged(const std::string& key);

    Ref<ZelkW5Window> _win;
    Ref<Box> _content, _advanced, _sound;
    Ref<Box> _scrolled;    // on phones: what holds the pages
    float _scale = M::K;
    Ref<Image> _plate;
    std::array<Ref<Box>, TabCount> _pages;
    std::vector<Ref<ZelkW5Button>> _footBtns;
    Ref<Engine::Ui::ScrollView> _keysScroll;
    std::map<std::string, Ref<Button>> _buttons;
    std::vector<std::function<void()>> _refresh;
    std::map<std::string, std::function<void(float)>> _setters;

    std::array<std::map<std::string, float>, TabCount> _pend;
    std::map<std::string, float> _screen;    // the window as it is, which may differ from what is stored
    std::map<std::string, int32_t> _keyPend;
    int64_t _assignFrame = -1;

    struct {
        Ref<Label> status;
        bool confirming = false;    // that it may use mobile data
        std::optional<double> measuredAt;
        double writtenAt = 0;
        int64_t remaining = -1;    // bytes; below 0: unknown
    } _download;
};

}
