#pragma once

#include "Features/Activity/ZelkEscort.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

/// Lists the player's own carts at the edge of the screen, and writes owner and time over every cart. For both generations.
class ZelkEscortUi : public Engine::Component {
public:
    ZelkEscortUi();
    static Ref<ZelkEscortUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    static const char* KindTr(Escort::ZelkEscortKind kind)
    {
        return kind == Escort::ZelkEscortKind::Corps ? "Lonca kervanı" : "Takım kervanı";
    }
    static Markup CartName(const Escort::ZelkEscortCart& cart);
    static std::string TaskState(int32_t state);
    static std::string TimeText(int32_t seconds);

    Ref<UI::Box> Box;
    std::string LastStatus;

    void Refresh();
    std::string LabelOf(uint32_t crid) const;
    std::string BoxText() const;                                  // empty while it is hidden
    std::vector<Ref<UI::Box>> HitPanels() const { return {}; }    // clicks go through it

    void Update() override;

private:
    void OnStatus(const Escort::ZelkEscortStatus& status);
    void OnGone(const Escort::CartPtr& cart);
    void Say(const std::string& text);

    Ref<ZelkGameClient> _client;
    ZelkW5Follower<Escort::ZelkEscort> _e;
    bool _statusIsOld = true;    // of a cart that has gone
    ZelkW5Refresh _refresh{1};
    Ref<Label> _text;
};

}
