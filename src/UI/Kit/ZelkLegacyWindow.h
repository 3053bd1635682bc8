#pragma once

#include "Engine/Ui/Box.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

#include <functional>
#include <string_view>
#include <vector>

namespace Zelk::UI {

/// A legacy window that one of the second generation may draw instead. The legacy one keeps the state and the requests.
///
///     ui->Mail->Wear(*this, &Win->MyNode());
class ZelkSkinned : public Engine::Component {
public:
    struct Skin {
        Ref<Node> root;
        std::function<void(bool)> show;
        std::function<bool()> open;
        std::function<std::vector<Ref<Box>>()> hitPanels;
    };
    void Wear(Engine::Component& owner, Skin skin);    // until the owner's node goes, or another skin comes
    template <typename Window>
    void Wear(Window& window, const Ref<Node>& root)    // which has all three hooks under their usual names
    {
        Wear(window, {.root = root,
                      .show = [&window](bool on) { window.Show(on); },
                      .open = [&window] { return window.Open(); },
                      .hitPanels = [&window] { return window.HitPanels(); }});
    }
    bool Wears(const Engine::Component& owner) const { return _wearer.Get() == &owner; }
    virtual void TakeOffSkin();    // a window with more hooks clears those too

    Ref<Node> SkinRoot;
    std::function<void(bool)> SkinShow;
    std::function<bool()> SkinOpen;
    std::function<std::vector<Ref<Box>>()> SkinHitPanels;

private:
    Ref<Engine::Component> _wearer;
};

/// What all legacy windows do alike: a holder over the canvas, a hidden panel in it, closing when the character is gone, and
/// filling itself when something has changed.
///
///     const auto ui = Hold<ZelkMailUi>("PostaPenceresi", canvas, client);
///     ui->UseLayout("MailDlg", {0.5f, 0.5f}, {0, 30});
///     ui->Wire("Posta");
class ZelkLegacyWindow : public ZelkSkinned {
public:
    Ref<ZelkGameClient> client;
    Ref<Box> Win;
    Ref<ZelkUiWindow> Layout;    // unset for a panel made in code
    Ref<Label> Title;

    virtual bool Open() const;    // the skin's word, if there is one
    virtual void Toggle();
    virtual void CloseWindow() { ShowWin(false); }
    virtual void ShowWin(bool on);             // or the skin
    bool Owns(const Ref<Node>& node) const;    // the panel, or the skin's
    virtual std::vector<Ref<Box>> HitPanels() const;
    void MarkDirty() { _refresh.Mark(); }

    void Update() override;    // an override calls this one

protected:
    template <typename T>
    static Ref<T> Hold(std::string_view name, const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
    {
        const Ref<T> window = Holder(name, canvas)->Add<T>();
        window->client = client;
        return window;
    }

    bool UseLayout(std::string_view dialog, Vec2 anchor, Vec2 offset);    // false when there is no such layout
    void Wire(std::string_view title);                                    // its "TITLE" and "BN_CLOSE", and the game's font
    void UsePanel(std::string_view name, Vec2 anchor, Vec2 position, Vec2 size);    // framed and empty
    void AddTitleBar(std::string_view title, float fontSize = 18);                  // to such a panel, with an "X"
    void RefreshEvery(float seconds) { _refresh = ZelkW5Refresh(seconds); }         // besides when it is dirty

    bool HasCharacter() const;
    virtual void Refresh() {}    // while the panel itself is shown

private:
    static Ref<Node> Holder(std::string_view name, const Ref<Canvas>& canvas);

    ZelkW5Refresh _refresh{1e9f};
};

}
