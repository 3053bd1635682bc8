#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "Net/NetEvent.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <optional>

namespace Zelk::Game {
class ZelkNpc;
}

namespace Zelk::Engine::Ui {
class Grid;
}

namespace Zelk::UI {

/// The talk with an NPC: the page that the server has sent, and the player's choice. It has a plain panel of its own, which stays
/// hidden while a skin draws the talk.
class ZelkDialogWindow : public Engine::Component {
public:
    static constexpr int32_t OrdinaryPage = 0, FilmPage = 1;    // chat types; a film goes on without its NPC
    static constexpr float Header = 62, Gap = 10, Footer = 44, MaxPanel = 820, MinBody = 60, Row = 34, RowGap = 5;
    static constexpr float BaseOffsetY = 60, BandMargin = 8, MinPanel = 260;

    static Ref<ZelkDialogWindow> Build(const Ref<Box>& parent, const Ref<ZelkGameClient>& client);

    // The talk: ZelkDialogWindow.cpp
    std::optional<Net::DialogPageEvent> Current;    // none during a preview
    std::vector<Markup> OptionTexts;
    double OpenedAt = -1;
    bool Locked = false;    // from a choice to the next page
    int32_t Pages = 0, Ends = 0, Selections = 0;
    std::string LastTrade;

    bool IsOpen() const { return _shown; }
    std::optional<int32_t> ChatType() const { return Current ? std::optional(Current->ChatType) : std::nullopt; }
    Ref<Game::ZelkNpc> Speaker() const;    // unset when it is not in view
    bool SpeakerGone() const { return _shown && _client && ChatType() == OrdinaryPage && !Speaker(); }
    const std::string& CurrentTitle() const;
    const std::string& CurrentText() const;    // with its tags

    void OnNet(const Net::NetEvent& e);
    void Show(const Net::DialogPageEvent& page);
    void ShowPreview(std::string_view title, std::string_view text, const std::vector<std::string>& options, bool twoColumns);
    void Hide();
    void HidePreview();
    void Select(int32_t index);
    void CloseByUser();
    void CloseNow();    // at the server too

    static std::string PlayerNameText(std::string_view name);    // as a raw text of the game
    static Markup ParamText(const Net::DialogParam& param);
    static Markup BodyText(uint32_t textId, const std::vector<Markup>& arguments, std::string_view playerName);

    // The skin.
    std::function<void()> SkinChanged;
    std::function<bool()> SkinClose;    // true: it closes the talk itself, later
    std::function<Ref<Box>()> SkinHitPanel;
    Ref<Box> HitPanel() const { return SkinHitPanel ? SkinHitPanel() : Panel; }

    // The panel: ZelkDialogWindow.Layout.cpp
    Ref<Box> Panel;
    Ref<Button> CloseButton;
    std::vector<Ref<Button>> OptionButtons;
    bool BodyScrolls = false, TextOverlapsOptions = false, OverlapsHudFrames = false;
    float PanelHeight() const;
    void Relayout(int32_t rows);
    std::pair<float, float> Band() const;    // top and bottom of what the HUD leaves free
    static float LocalMinMaxY(const Box& parent, const Box& rect, bool minimum);

    static constexpr int Order = 2;    // after the skin, which counts the talks that end for want of their NPC
    void Update() override;

private:
    void BuildPanel();
    void FillPanel(const std::string& title, const Markup& text, const Markup& bullet, bool twoColumns, const std::string& foot);
    void Opened();
    void OnEnd();
    std::string OwnName() const;

    Ref<ZelkGameClient> _client;
    Ref<Label> _title, _body, _foot;
    Ref<Engine::Ui::ScrollView> _bodyScroll, _listScroll;
    Ref<Engine::Ui::Grid> _grid;
    bool _shown = false;
};

}
