#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

#include <deque>

namespace Zelk::Engine::Ui {
class Slider;
}
namespace Zelk::Voice {
class ZelkGuildVoiceSession;
}

namespace Zelk::UI {

/// The guild's voice room, a tab of the guild window. It keeps no state: it draws the session, and its controls call that.
class ZelkW5GuildVoicePanel : public Engine::Component {
public:
    using Session = Voice::ZelkGuildVoiceSession;
    const float RowH = ZelkW5Mobil::On() ? 54 : 34;    // a finger needs more

    static Ref<ZelkW5GuildVoicePanel> Build(const Ref<Box>& host);    // ZelkW5GuildVoicePanel.Layout.cpp
    std::vector<Ref<Label>> Captions;

    void ClickJoin();
    void ClickLeave();
    void ClickMic();
    void ClickSpeaker();
    void ClickMode();
    void ClickMute(int32_t row);

    // For tests.
    Session* Override = nullptr;    // shown instead of the game's
    int32_t RowCount = 0;
    std::string StateText() const;
    std::string NoticeText() const;
    std::string EmptyText() const;
    std::string MicLabel() const;
    std::string ModeLabel() const;
    bool JoinShown() const;
    bool LeaveShown() const;
    bool RetryShown() const;
    bool JoinInteractable() const;
    std::string RowName(int32_t i) const;
    bool RowSpeaking(int32_t i) const;
    void SetRowVolume(int32_t row, float volume);

    void Enable() override { _isDirty = true; }
    void Update() override;

private:
    struct RowView {
        Ref<Box> rt;
        Ref<Image> dot, ring;
        Ref<Label> name, info, value;
        Ref<Engine::Ui::Slider> slider;
        Ref<ZelkW5Button> mute;
        std::string id;    // of the member; empty while the row is not in use
    };

    /// Where the columns of the list stand; on phones the window gives them more room.
    struct Columns {
        float W = 510, Name = 36, Slider = 236, SliderW = 132, Value = 374, Mute = 412, MuteW = 74;
        void Widen(float width);
    };

    void BuildState(const Ref<Box>& host);
    void BuildList(const Ref<Box>& host);
    RowView& Row(int32_t i);    // made when it is first needed

    Session* S() const;
    bool IsDisabled() const;
    bool IsFailed() const;
    bool HasRow(int32_t i) const { return i >= 0 && i < RowCount; }
    void Redraw();
    void DrawRows();
    void DrawState();
    void DrawButtons();
    void DrawNotice();
    void OnSlider(int32_t row, float value);

    Columns _at;
    Ref<Image> _dot;
    Ref<Label> _state, _empty, _notice;
    Ref<ZelkW5Button> _join, _leave, _mic, _speaker, _mode, _retry;
    Ref<Box> _list;
    std::deque<RowView> _rows;

    const Session* _shown = nullptr;
    Base::Subscription _changes;
    bool _isDirty = true, _wasDisabled = false;
};

}
