#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <vector>

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::UI {

class ZelkPlayerMenuUi;

/// The frame of the selected player, the menu of what can be done with a player, and the links in the HUD's chat. A first tap on
/// a player selects him, a second one attacks. Others borrow the menu for rows of their own.
class ZelkW5PlayerMenuUi : public Engine::Component {
public:
    static inline Ref<ZelkW5PlayerMenuUi> Instance;
    static Ref<ZelkW5PlayerMenuUi> Build(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui);

    static constexpr float RowH = 22, KitRowH = 30, KitPad = 6, KitMinW = 150;
    static constexpr Color TargetText{120 / 255.0f, 210 / 255.0f, 184 / 255.0f, 1}, ChatText{0.4f, 1, 0.8f, 1};
    static constexpr std::array<uint32_t, 4> AliasIds{47159, 47160, 75708, 75709};    // texts that stand for a hidden player

    // The selected player.
    uint32_t SelectedCrid = 0;
    void Select(uint32_t crid);
    void Deselect();
    void Refresh();
    bool FrameShown() const;
    Ref<Box> FrameRect() const { return _frame; }
    bool OnPlayerTap(Game::ZelkAvatar& other, Vec2 screen);
    void OnPlayerDied(uint32_t crid);

    // The menu. A label is the key of a text, or behind `Literal` the text itself.
    using Rows = std::vector<std::pair<std::string, std::function<void()>>>;
    static constexpr char Literal = 1;
    std::vector<std::string> MenuLabels;
    std::string MenuKind;
    void Show(const Rows& rows, Vec2 screen, const Color& color, std::string_view kind);
    void ShowTexts(Rows rows, Vec2 screen, std::string_view kind);
    void OpenTargetMenu(Vec2 screen);
    bool OpenChatMenu(const std::string& name, Vec2 screen);
    void CloseMenu();
    bool MenuOpen() const;
    Ref<Box> MenuRect() const { return _menu; }
    bool TestClickRow(int32_t index);

    // What it does.
    void ChatLeftClick(const std::string& name);
    void Whisper(const std::string& name) { PrivateChat(0, name); }
    void PrivateChat(uint32_t gid, const std::string& name);
    void Act(uint32_t crid, const std::string& name, const std::function<void(ZelkPlayerMenuUi&)>& action);
    void StartFollow(uint32_t crid);
    static void StopFollow();
    static bool Following();
    static uint32_t FollowCrid();
    void OnFollowChanged(bool on);
    static bool IsAlias(std::string_view name);
    bool IsOwn(std::string_view name) const;

    std::vector<Ref<Box>> HitPanels() const;
    bool KitDressed() const { return _kitDressed; }

    void Update() override;
    void Destroyed() override;

private:
    // How it is put together: ZelkW5PlayerMenuUi.Layout.cpp
    void BuildFrame();
    void BuildPortrait(const Ref<Box>& ring);
    void BuildMenu();
    void BuildFollow();
    float AddRow(const std::string& text, const Color& color);    // returns the width that it needs
    void Dress();

    void TakeTaps();
    void TakeChatLinks();
    void OnChatClick(const Ref<Label>& text, std::string_view id, const PointerEvent& e);
    Ref<Game::ZelkAvatar> SelectedAvatar() const;
    uint32_t InView(std::string_view name) const;    // a player of that name; 0: nobody
    bool ClickedBeside() const;

    Ref<ZelkGameUi> _ui;
    Ref<ZelkGameClient> _client;
    Ref<Box> _root, _frame, _menu, _follow, _levelBadge;
    Ref<Label> _name, _level;
    Ref<Image> _portrait, _glyph;
    Ref<ZelkW5Button> _interact;
    Rows _rows;
    int32_t _profession = -2;    // of the portrait
    double _selectedAt = -1;
    int64_t _shownFrame = -1;
    bool _wasInWorld = false, _kitDressed = false;
};

}
