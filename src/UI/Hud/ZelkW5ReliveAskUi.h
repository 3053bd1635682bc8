#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Game {
class ZelkReliveAsk;
}

namespace Zelk::UI {

class ZelkUiWindow;

/// Another player's offer to bring the own character back to life, with the seconds that it still holds.
class ZelkW5ReliveAskUi : public ZelkW5Feature<ZelkW5ReliveAskUi> {
public:
    static inline std::function<double()> NowHook;    // in place of the link's clock, for tests

    ZelkW5ReliveAskUi();
    static bool Ready(const ZelkGameUi& ui);
    static bool ArtLoaded();
    void Build() override;
    void Update() override;
    std::vector<Ref<Box>> HitPanels() const;

    void OnAsked();
    void Click(std::string_view name);    // "ok" or "close"
    void Ok();
    void Close();

    bool Open() const;
    std::string Text() const;
    std::string ButtonText(std::string_view control) const;
    Ref<Box> WindowRect() const;
    Ref<Box> BackRect() const;
    static double Now();

private:
    void Redraw();

    ZelkW5Follower<Game::ZelkReliveAsk> _m;
    Ref<ZelkUiWindow> _win;
    Ref<Label> _text;
};

}
