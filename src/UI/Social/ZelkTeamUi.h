#pragma once

#include "Engine/Core/Component.h"
#include "Features/Social/ZelkTeam.h"
#include "UI/Kit/AskPanel.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

/// The legacy frames of the other team members, and the box in which the player answers those who ask.
class ZelkTeamUi : public Engine::Component {
public:
    static constexpr float RowH = 64;

    ZelkTeamUi();
    static Ref<ZelkTeamUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);    // unset without its layout
    static Social::ZelkTeam* Team();                                                               // null while there is none
    static void ShowPortrait(Image& image, int32_t profession);    // or nothing, where there is none

    int32_t Shown = 0;    // frames
    bool Suspended = false;
    bool AskOpen() const;
    std::string FirstName() const;

    void Suspend();    // for good: the frames of the second generation have taken over
    void AnswerPending(bool accept);
    void Redraw();
    std::vector<Ref<Box>> HitPanels() const;

    void Update() override;

private:
    struct Frame {
        Ref<ZelkUiWindow> Window;
        Ref<Label> Name;
        Ref<Image> Portrait;
        int32_t Profession = -2;    // that the portrait shows
    };

    void BuildControls();
    Frame MakeFrame(size_t index) const;
    static void Draw(Frame& frame, const Social::ZelkTeamMember& member);
    std::vector<Base::Subscription> Follow(Social::ZelkTeam& team);
    void OnAsk(const Social::ZelkTeamAsk& ask);
    void ShowNextAsk();
    void DropAsk();
    void HideFrames();

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<Social::ZelkTeam> _t;
    Ref<Box> _root, _leave;
    AskPanel _ask;
    std::optional<Social::ZelkTeamAsk> _pending;
    std::vector<Frame> _frames;
    ZelkW5Refresh _refresh{0.25f};
};

}
