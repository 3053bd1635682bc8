#pragma once

#include "Engine/Core/Component.h"
#include "UI/Login/ZelkW5CoreContent.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string>

namespace Zelk::UI {

/// Tells on the select screen what is being fetched, and lets the player pause, cancel and resume it. The button that enters
/// the game fills up meanwhile.
class ZelkW5DownloadPanel : public Engine::Component {
public:
    static constexpr float DlW = 880, DlH = 108, DlY = 82, DlBtnW = 128, DlBtnH = 44;

    /// `begin` enters the game, `plate` makes room for the panel. Added to the screens' root.
    void Serve(const Ref<ZelkW5CoreContent>& content, const Ref<Button>& begin, const Ref<Box>& plate);
    void IndirmePaneli(bool sel);    // each frame; `sel`: on the select screen

    bool DlPanelShown() const;
    std::string DlTitle() const;
    std::string DlInfo() const;
    float DlBar() const;
    std::string BeginLabel() const;

    static std::string Mb1(int64_t bytes);      // as the player reads it
    static std::string Sure(double seconds);    // that are left

private:
    using DlDurum = ZelkW5CoreContent::DlDurum;
    using Amounts = ZelkW5CoreContent::Amounts;
    struct Key {
        Ref<Button> Button;
        Ref<Label> Text;
    };
    struct Texts {
        std::string Title, Info;
        bool Percent = true;
        std::string First = {}, Second = {};    // on the buttons; empty: there is none
        bool Golden = true;                     // the first one
    };

    void BuildDl();
    void BuildBar();
    void BuildGlow();
    Key DlButton(std::string_view name, float x, void (ZelkW5DownloadPanel::*action)());
    static void DlTier(const Key& key, bool primary);
    static void SetDlButton(const Key& key, const std::string& text, bool primary);
    void Dl1();
    void Dl2();
    void Dress();
    void LiftPlate(bool up);

    void Measure(DlDurum a, int64_t done);
    void MoveBar(DlDurum a, float fraction);
    void Write(DlDurum a, const Amounts& amounts);
    Texts TextsOf(DlDurum a, const Amounts& amounts) const;

    void BeginState(bool busy, float fraction, DlDurum a);
    void BeginFill(bool on, float fraction, DlDurum a);
    void BuildFill(const Ref<Label>& label);
    void Glow();

    Ref<ZelkW5CoreContent> _content;
    Ref<Button> _begin;
    Ref<Box> _plate;
    float _plateHome = 0;
    bool _plateLifted = false;

    Ref<Box> _dl, _dlBarArea, _dlFill, _dlShine;
    Ref<Image> _dlBg, _dlTrack, _dlFillImg;
    Ref<Label> _dlTitle, _dlPct, _dlInfo, _dlNet;
    Key _dl1, _dl2;
    bool _dlKit = false;    // it has the skin's art
    float _dlShown = -1;    // of the bar; -1: takes the next value at once
    double _dlSampleT = -1;
    float _dlHiz = -1;    // bytes a second, smoothed
    int64_t _dlSampleB = 0;

    std::string _beginBase;    // the button's own label
    bool _wasBusy = false;
    Ref<Image> _beginGlow, _beginFillImg;
    Ref<Box> _beginFillRoot, _beginFill;
    double _glowUntil = 0;
};

}
