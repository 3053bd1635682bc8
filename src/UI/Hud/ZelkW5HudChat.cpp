/*
 * Runs the chat window once it is built. UpdateChat is the regular step: it follows the channel,
 * fades the ground, notices changes in the legacy ZelkChatBox and calls RebuildChatLog when the
 * text is out of date. RebuildChatLog picks the lines of the current tab and keeps the place of
 * somebody who reads older ones. Resizing and new lines only set _chatStale, so several changes
 * can share one rebuild. The player's own channel list is read from the preferences into a cache
 * that the tab filters use.
 */
#include <cmath>

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/ScrollView.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5ChatGfxPanel.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Engine::Time::Unscaled;
using WireChannel = Protocol::Game::ChatChannel;

namespace {

constexpr uint16_t NearChannel = 1;
// This order is that of the menu's rows and marks, and MenuIndex returns places in it.
constexpr ZelkW5HudChat::ChatChannel Choosable[] = {
    {NearChannel, "W5.HUD.CH_NEAR"}, {2, "W5.HUD.CH_TEAM"},     {13, "W5.HUD.CH_GUILD"},   {3, "W5.HUD.CH_WORLD"},
    {5, "W5.HUD.CH_PRIVATE"},        {16, "W5.HUD.CH_ENOUNCE"}, {23, "W5.HUD.CH_SPANZONE"}};

// Spares the filters from parsing the preference for each line; UpdateChat renews it when the log
// or the tab changes.
std::vector<uint16_t>& OwnCache()    // as the log was last made
{
    static std::vector<uint16_t> own;
    return own;
}

uint8_t TabsOf(WireChannel channel)
{
    uint8_t tabs = 0;
    // One bit for each tab that takes the channel. With {5, 6} as the player's own list, channel 2
    // sets bits 0 and 1 but neither 2 nor 3. The result has room for eight tabs.
    for (int32_t tab = 0; tab < int32_t(ZelkW5HudChat::ChatTabKeys.size()); tab++)
        tabs |= uint8_t(ZelkW5HudChat::InTab(tab, uint16_t(channel), OwnCache()) << tab);
    return tabs;
}

/// The newest lines of a tab. The client's own hints take their place among them, but are not shown.
Markup LastLines(const ZelkChatBox& chat, int32_t tab, size_t most)
{
    const auto belongs = [&](size_t line) { return ZelkW5HudChat::InTab(tab, uint16_t(chat.ChannelAt(line)), OwnCache()); };
    const auto shown = [&](size_t line) { return belongs(line) && !chat.HintAt(line) && !chat.LineAt(line).Empty(); };
    size_t first = chat.LineCount();
    // Walks back from the newest line until the tab's limit is reached or enough visible lines are
    // found. Hints count for the limit only: with a most of 2, a line, a hint and a line take
    // three steps.
    for (size_t kept = 0, taken = 0; first > 0 && kept < ZelkChatBox::TabLines && taken < most;) {
        first--;
        kept += belongs(first);
        taken += shown(first);
    }
    Markup lines;
    // Goes forward again to give the oldest line first. The range still holds other tabs' lines
    // and hints, so each is tested once more.
    for (size_t line = first; line < chat.LineCount(); line++)
        if (shown(line)) {
            if (!lines.Empty())
                lines += Markup("\n");
            lines += chat.LineAt(line);
        }
    return lines;
}

/// The lines at the top of a text that the next one has no more.
std::string_view Dropped(std::string_view before, std::string_view next)
{
    size_t at = 0;
    while (at < before.size() && !next.starts_with(before.substr(at)))
        at = std::min(before.find('\n', at), before.size() - 1) + 1;
    return before.substr(0, at);
}

}

const std::span<const ZelkW5HudChat::ChatChannel> ZelkW5HudChat::ChatChannels = Choosable;

// ---- tabs and channels

std::vector<uint16_t> ZelkW5HudChat::OwnChannels()
{
    const std::string stored = Engine::Preferences::Text(OwnTabPref);
    std::vector<uint16_t> own;
    // Pieces that are no number or don't fit 16 bits are skipped, so "5,x,70000" gives just 5. If
    // nothing is left, channels 5 and 6 are taken.
    for (const std::string_view piece : Base::Split(stored, ','))
        if (const auto channel = Base::ParseUInt(piece); channel && *channel <= UINT16_MAX)
            own.push_back(uint16_t(*channel));
    return own.empty() ? std::vector<uint16_t>{5, 6} : own;
}

bool ZelkW5HudChat::InTab(int32_t tab, uint16_t channel, std::span<const uint16_t> own)
{
    static constexpr uint16_t companions[] = {2, 13, 19}, system[] = {8, 10, 16, 17, 23, 22};
    const std::span<const uint16_t> tabs[] = {companions, system, own};
    // Tab 0 and any number beyond 3 take every channel. These tests come first because they also
    // guard the array index.
    return tab < 1 || tab > 3 || std::ranges::count(tabs[tab - 1], channel) > 0;
}

int32_t ZelkW5HudChat::MenuIndex(uint16_t channel)
{
    const auto found = std::ranges::find(ChatChannels, channel, &ChatChannel::Channel);
    // A channel that is not in the menu counts as NearChannel. That one must stay in the list, or
    // this call would never end.
    return found != ChatChannels.end() ? int32_t(found - ChatChannels.begin()) : MenuIndex(NearChannel);
}

Color ZelkW5HudChat::ChannelColor(uint16_t channel, const Color& fallback)
{
    const auto* const row = ZelkChatBox::RowOf(WireChannel(channel));
    return row ? ZelkW5Theme::H(row->Color) : fallback;
}

int32_t ZelkW5HudChat::ChatTab() const { return _chatTabs ? _chatTabs->Selected : 0; }

void ZelkW5HudChat::SetChatTab(int32_t k)
{
    if (_chatTabs)
        _chatTabs->Select(k);
}

bool ZelkW5HudChat::ChannelMenuOpen() const { return IsOn(_chanMenu); }

void ZelkW5HudChat::ShowChannelMenu(bool on)
{
    if (!_chanMenu)
        return;
    // The marks are set only on opening; closing leaves them as they are.
    for (int32_t i = 0; on && _ui->Chat && i < int32_t(_chanMarks.size()); i++)
        _chanMarks[size_t(i)]->SetEnabled(i == MenuIndex(uint16_t(_ui->Chat->Channel)));
    _chanMenu->SetActive(on);
}

/// The panel stands right of the input row, on its upper edge.
void ZelkW5HudChat::ToggleChatGfx()
{
    const Ref<ZelkChatBox> chat = _chatRow ? _ui->Chat : nullptr;
    if (!chat || !chat->Field)
        return;
    const Ref<Box> talks = BoxOf(ZelkW5PrivateChat::Instance);
    const Ref<ZelkW5ChatGfxPanel> panel = ZelkW5ChatGfxPanel::Get(talks ? talks : _scaled);
    if (!panel)
        return;
    // Writing goes on if it was under way. Otherwise the input is opened only when this click is
    // about to open the panel, not when it closes it.
    if (chat->Typing())
        chat->WriteOn();
    else if (!panel->Open())
        chat->Open();
    const Box& parent = *panel->Rect()->Parent();
    const Engine::Rect row = RectIn(*_chatRow, parent);
    const float raised = Engine::Screen::Width() > 1000 ? 19 : 0;
    constexpr bool toggle = true;
    // Measured from the parent's upper left corner, downwards. With the parent's top at 800, the
    // row's at 40, a panel 300 high and 19 raised, it starts 441 down and ends 19 above the row.
    panel->ShowFor(chat->Field, BoxOf(ChatGfxButton),
                   {row.Right() + 1 - parent.Area().X, parent.Area().Top() - row.Top() - raised - panel->Rect()->Height()},
                   toggle);
}

// ---- the log

void ZelkW5HudChat::UpdateChat()
{
    constexpr float fadePerSecond = 2.5f;
    // A battle brings a line in every fourth frame, and each sets and paints all of them anew: there they come together.
    constexpr float busy = 0.2f;    // seconds since the last one
    constexpr int64_t busyEvery = 8;
    // Read before _chatActive is renewed below, so a line that comes after a quiet spell is shown
    // at once.
    const bool isBusy = Unscaled() - _chatActive < busy;
    const Ref<ZelkChatBox> chat = _ui->Chat;
    if (!chat || !_chatChannel)
        return;
    // The label is written only when the menu index changes.
    if (const int32_t index = MenuIndex(uint16_t(chat->Channel)); std::exchange(_chatChannelShown, index) != index)
        _chatChannel->SetText(ZelkUiText::T(ChatChannels[size_t(index)].Key));

    const bool pointedAt =
        IsOn(_chat) && !Engine::Input::FingerHasLeft() && _chat->ContainsScreen(Engine::Input::Mouse(), _ui->UiCamera());
    if (pointedAt || chat->Typing())
        _chatActive = Unscaled();
    const float step = fadePerSecond * Engine::Time::UnscaledDelta();
    // Moves towards the target by one step at most and never past it: with a step of 0.25, a fade
    // of 0.2 aimed at 0.8 becomes 0.45.
    SetChatFade(std::clamp(ChatTargetAlpha(), _chatFade - step, _chatFade + step));

    // Setting a hundred lines for each new one is costly: the older ones are left out until the player may scroll to them.
    const bool whole = pointedAt || _places->MobileMenuTop || ReadsOlderLines();
    // Joins version and tab in one number, so a change of either shows: version 3 and tab 2 give
    // 770.
    const int64_t source = int64_t(chat->LogVersion) * 256 + ChatTab();
    // The exchange stands first, so the new source is stored even if the chat box has changed as
    // well.
    const bool changed = std::exchange(_chatSrc, source) != source || _chatSrcBox != chat;
    _chatSrcBox = chat;
    // Stays set until a rebuild, so a change that comes while the chat is hidden or waiting isn't
    // lost.
    _chatStale |= changed;
    if (changed)
        _chatActive = Unscaled();
    if (changed || !ZelkChatBox::TabMask) {
        // Filled before TabMask is set, as TabsOf reads it.
        OwnCache() = OwnChannels();
        if (!ZelkChatBox::TabMask)
            ZelkChatBox::TabMask = TabsOf;
    }
    // Switching tabs never waits. Once the lines stop, isBusy runs out and the last ones appear.
    const bool waits = isBusy && _chatTabShown == ChatTab() && Engine::Time::Frame() % busyEvery != 0;
    // Going from the short log to the whole one doesn't wait either; going back happens only with
    // the next stale rebuild.
    if (IsOn(_chat) && ((_chatStale && !waits) || (whole && !_chatWhole)))
        RebuildChatLog(whole);
}

/// Also with the pointer elsewhere: the next line doesn't take them away.
bool ZelkW5HudChat::ReadsOlderLines() const
{
    constexpr float atEnd = 2;
    const float hidden = _chatScroll->Content()->Height() - _chatScroll->Viewport()->Height();
    // Position 0 is the bottom, so this is the distance from the newest line: 0.01 of 300 hidden
    // units is 3 and counts as reading.
    return _chatWhole && _chatTabShown == ChatTab() && hidden > 0 && _chatScroll->Position().Y * hidden > atEnd;
}

/// Who has scrolled up to read goes on reading there.
void ZelkW5HudChat::RebuildChatLog(bool whole)
{
    const auto hidden = [this] { return std::max(_chatScroll->Content()->Height() - _chatScroll->Viewport()->Height(), 0.0f); };
    // The hidden height above the view, taken before the text changes: at position 0.25 with 400
    // hidden it is 300.
    float above = (1 - _chatScroll->Position().Y) * hidden();
    // Must come before the fields below are set, as ReadsOlderLines compares _chatWhole and
    // _chatTabShown with the old log.
    const bool reads = whole && ReadsOlderLines();
    // Each line takes at least one row, so this many fill the view: 148 units at size 14 give 11.
    const size_t inView = size_t(_chatLogH / Th().sizeBody) + 1;
    _chatStale = false;
    _chatWhole = whole;
    _chatTabShown = ChatTab();
    const Markup lines = LastLines(*_ui->Chat, ChatTab(), whole ? ZelkChatBox::TabLines : inView);
    if (const std::string_view gone = reads ? Dropped(_chatText->Text(), lines.Source()) : ""; !gone.empty()) {
        const float before = _chatText->PreferredHeight();
        // Sets the old text without the dropped lines just to measure how much height they took.
        // If 40 units went, 300 above becomes 260 and the same line stays in view.
        _chatText->SetText(Markup::Trusted(_chatText->Text().substr(gone.size())));
        above = std::max(0.0f, above - (before - _chatText->PreferredHeight()));
    }
    _chatText->SetText(lines);
    _chatScroll->Content()->SetHeight(std::max(_chatText->PreferredHeight() + 4, 10.0f));
    // hidden() now uses the new height: 260 above out of 500 gives position 0.48. Nobody reading
    // means 0, the newest line.
    _chatScroll->SetVerticalPosition(reads && hidden() > 0 ? 1 - std::min(above / hidden(), 1.0f) : 0);
}

float ZelkW5HudChat::ChatTargetAlpha() const
{
    if (_chatForceIdle || Unscaled() - _chatActive > Th().chatIdleSeconds)
        return Th().chatIdleAlpha;
    return _ui->Chat && _ui->Chat->Typing() ? 1 : Th().chatAlpha;
}

void ZelkW5HudChat::SetChatFade(float alpha)
{
    _chatFade = alpha;
    _chatLogBg->SetColor({0.6f, 0.52f, 0.42f, alpha});
}

// ---- its size

float ZelkW5HudChat::ChatW() const { return _chatW > 0 ? _chatW : Th().chatSize.X; }

void ZelkW5HudChat::SetChatWidth(float w)
{
    // An unchanged width returns early and so saves a rebuild.
    if (!_chatRow || Base::Approximately(w, ChatW()))
        return;
    _chatW = w;
    SizeChat();
}

void ZelkW5HudChat::ResizeChat(float dy)
{
    if (!_chatRow)
        return;
    // A positive step makes the log higher, within the theme's limits.
    _chatLogH = std::clamp(_chatLogH + dy, Th().chatMinLog, Th().chatMaxLog);
    SizeChat();
}

void ZelkW5HudChat::SizeChat()
{
    _chat->SetSize({ChatW(), Th().chatTabH + _chatLogH + Th().chatInputH});
    _chatLogBox->SetSize({ChatW(), _chatLogH});
    _chatRow->SetWidth(ChatW());
    // Another width wraps the lines differently, and another height has room for a different
    // number of them.
    _chatStale = true;
}

// ---- for tests

std::string ZelkW5HudChat::ChatShown() const
{
    // Read from the chat box and not from the label, which may hold only the lines in view.
    return _chatText && _ui->Chat ? LastLines(*_ui->Chat, ChatTab(), ZelkChatBox::TabLines).Source() : "";
}
float ZelkW5HudChat::ChatBackgroundAlpha() const { return _chatLogBg ? _chatLogBg->Color().A : -1; }

int32_t ZelkW5HudChat::ChannelMenuMarked() const
{
    const auto marked = std::ranges::find_if(_chanMarks, [](const Ref<Image>& mark) { return mark->Enabled(); });
    return marked != _chanMarks.end() ? int32_t(marked - _chanMarks.begin()) : -1;
}

float ZelkW5HudChat::ChannelMenuBackgroundAlpha() const
{
    return _chanMenu ? _chanMenu->MyNode().FindChild("Zemin")->Find<Image>()->Color().A : -1;
}

bool ZelkW5HudChat::SendButtonSingleIcon() const
{
    return _send && _send->MyNode().ChildCount() == 1 && _send->Find<Image>()->Sprite() == Kit().buttonTiny
           && _send->MyNode().Child(0)->Find<Image>()->Color() == Th().goldHi;
}

void ZelkW5HudChat::TestChatSnap()
{
    // Counts as fresh activity unless idling is forced; then the ground jumps to its target
    // without the gradual fade.
    if (!_chatForceIdle)
        _chatActive = Unscaled();
    if (_chatLogBg)
        SetChatFade(ChatTargetAlpha());
}

}
