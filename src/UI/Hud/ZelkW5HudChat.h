#pragma once

#include "UI/Hud/HudPiece.h"

#include <array>
#include <span>
#include <string>

namespace Zelk::Engine::Ui {
class ScrollView;
}

namespace Zelk::UI {

class ZelkChatBox;

/// The chat in the lower left corner. It shows the legacy chat box's history by tabs; that one goes on typing and sending.
class ZelkW5HudChat : public HudPiece {
public:
    static inline Ref<ZelkW5HudChat> Instance;
    static constexpr float GfxButtonW = 26, ChatMinW = 300;
    static constexpr const char* OwnTabPref = "zelk.ui.sohbet.ozel";
    static constexpr std::array ChatTabKeys{"W5.HUD.CHAT_ALL", "W5.HUD.CHAT_VEL", "W5.HUD.CHAT_SYSTEM", "W5.HUD.CHAT_OWN"};
    struct ChatChannel {
        uint16_t Channel;
        const char* Key;
    };
    static const std::span<const ChatChannel> ChatChannels;    // that the player can choose

    static std::vector<uint16_t> OwnChannels();
    static bool InTab(int32_t tab, uint16_t channel, std::span<const uint16_t> own);
    static int32_t MenuIndex(uint16_t channel);
    static Color ChannelColor(uint16_t channel, const Color& fallback);

    Ref<Box> BuildChat();
    void UpdateChat();

    float ChatW() const;
    void SetChatWidth(float w);
    void ResizeChat(float dy);
    int32_t ChatTab() const;
    void SetChatTab(int32_t k);
    void ShowChannelMenu(bool on);
    bool ChannelMenuOpen() const;
    void ToggleChatGfx();
    Ref<Button> ChatGfxButton;
    Ref<Label> ChatTextComponent() const { return _chatText; }

    // For tests.
    std::string ChatShown() const;
    float ChatBackgroundAlpha() const;
    int32_t ChannelMenuMarked() const;
    float ChannelMenuBackgroundAlpha() const;
    bool SendButtonSingleIcon() const;
    void TestChannelMenu(bool on) { ShowChannelMenu(on); }
    void TestChatIdle(bool on) { _chatForceIdle = on; }
    void TestChatSnap();

private:
    void BuildChatLog();
    void BuildChatRow();
    void BuildChannelMenu();
    void BuildChatGfxButton();
    void AdoptChatInput();
    void RebuildChatLog(bool whole);
    bool ReadsOlderLines() const;
    float ChatTargetAlpha() const;
    void SetChatFade(float alpha);
    void SizeChat();

    Ref<ZelkW5TabBar> _chatTabs;
    Ref<Box> _chat, _chatLogBox, _chatRow, _chanMenu, _send;
    std::array<Ref<Box>, 2> _chanOpeners;    // a click on them opens and closes the menu
    Ref<Image> _chatLogBg;
    Ref<Label> _chatText, _chatChannel;
    Ref<Engine::Ui::ScrollView> _chatScroll;
    std::vector<Ref<Image>> _chanMarks;
    Ref<ZelkChatBox> _chatSrcBox;
    int64_t _chatSrc = -1;    // version of the history, and the tab
    int32_t _chatChannelShown = -1;
    double _chatActive = 0;
    float _chatLogH = 0, _chatW = 0, _chatFade = 1;
    bool _chatForceIdle = false;
    int32_t _chatTabShown = -1;
    bool _chatStale = true, _chatWhole = false;    // the label is behind the history; it holds more than is in view
};

}
