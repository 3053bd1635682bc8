/*
 * Holds the state that the browsing, request and layout code of the guild NPC window share. _list
 * is the page on view, Selected points into it, and _rows draws it, so a change to the first two
 * must be followed by Redraw. The _last times pace what is sent to the server. Open() reports the
 * window itself and DetailsOpen() the box above it, which Close hides along with the window.
 */
#pragma once

#include "Features/Contest/ZelkRank.h"
#include "Features/Social/ZelkGuild.h"
#include "UI/W5Kit/ZelkW5Columns.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pool.h"

namespace Zelk::UI {

/// What the guilds' NPC opens: all guilds, page by page, to join one, to ally with one, or to found one.
class ZelkW5CorpsNpcUi : public ZelkW5Feature<ZelkW5CorpsNpcUi> {
public:
    static constexpr Vec2 Win{600, 434}, DetWin{227, 344};
    static constexpr Color PageCol{0.8f, 1, 1, 1};
    // Not static like its neighbours, because it is read from ZelkW5Mobil when the window is
    // constructed. A later change of mode does not reach it, so rows and content height always use
    // the same value.
    const float RowH = ZelkW5Mobil::On() ? 37 : 19;
    static constexpr float HeadH = 42, AnnounceTop = 9, ArtW = 600, ArtH = 355, BandRow = 360, PageRowY = 317, RefH = 1080;
    // OnPage measures PageGap from _lastPage, and RefreshList measures RefreshGap from
    // _lastRefresh.
    static constexpr float PageGap = 2.5f, JoinGap = 6, RefreshGap = 10;    // seconds

    ZelkW5CorpsNpcUi();
    static bool Ready(const ZelkGameUi& ui);

    // ---- Browsing: ZelkW5CorpsNpcUi.cpp
    void OnOpen();
    void OnList(Rank::RankList list);
    void RefreshList();
    void OnPage(int32_t dir);    // -1, +1, or 0 for the page that was typed
    void OnRow(int32_t i);
    void OnView();
    void Redraw();
    void Hide();
    bool PressEsc();

    // ---- Requests: ZelkW5CorpsNpcUi.Requests.cpp
    void OnJoin();
    void OnCreate() { CreateBox(""); }
    void CreateBox(const std::string& text);
    static Markup CreateHint();
    void OnProclaim();
    void ProclaimBox(const std::string& text);
    void OnAlly();
    int32_t Level() const;
    static int32_t JoinMinLevel();

    // ---- For tests.
    static inline std::function<int32_t()> LevelHook;
    static inline std::optional<int32_t> JoinMinLevelForTest;
    static void ResetGapsForTest();
    Ref<Box> WindowRect, DetailsRect;
    Ref<ZelkW5Input> GotoBox;
    std::vector<Ref<Label>> Headings;
    // The transparent comparison lets Click search with a string_view without building a string.
    std::map<std::string, Ref<Button>, std::less<>> Buttons;
    // Selected is an index into _list, not a guild id; -1 means none, and OnList sets it back to
    // that.
    int32_t Selected = -1, CreateBoxes = 0;
    // Negative until the window has been opened once.
    double OpenedAt = -1;
    bool Open() const;
    bool DetailsOpen() const;
    size_t RowCount() const { return _list.size(); }
    std::string AnnounceText() const;
    std::string PageView() const;    // "total|current"
    std::string RowText(size_t i) const;
    std::string DetailText(size_t i) const;
    void Click(std::string_view name);
    void SelectRow(int32_t i) { OnRow(i); }
    Ref<ZelkW5Button> KitButton(std::string_view name) const;

    std::vector<Ref<Box>> HitPanels() const;
    void Build() override;
    void Update() override { _modules.Now(); }
    void Destroyed() override;

private:
    // The constructor's second lambda hands Row to the pool as the box that stands for the whole
    // view.
    struct RowView {
        Ref<Box> Row;
        Ref<Image> Highlight;
        ZelkW5Cells Cells;
    };

    // ZelkW5CorpsNpcUi.Layout.cpp
    void BuildWindow();
    void BuildPageRow();
    void BuildButtons();
    void BuildDetails();
    RowView MakeRow(size_t i);
    void LayOutButtons();

    static Social::ZelkGuild* Guild();
    static Rank::ZelkRank* Ranks();
    std::vector<Base::Subscription> Follow(Social::ZelkGuild& guild);
    void OnReply(uint16_t op);
    void GoToTypedPage(int32_t current);
    void Close();    // without telling the server
    void ShowDetails(bool on);
    // Null when nothing is selected. Do not keep the pointer across a new list, since it points
    // into _list.
    const Rank::ZelkRankEntry* Sel() const;
    std::string NameOrNone(uint32_t id) const;
    static void Warn(uint32_t id, std::string_view value = {});

    void Ask(const Markup& message, std::function<void(Social::ZelkGuild& guild, const std::string& entered)> ok,
             std::optional<std::string> input = {}, int limit = 0);

    ZelkW5Follower<Social::ZelkGuild> _modules;
    Ref<Box> _catcher, _detCatcher, _listContent, _annContent;
    Ref<Label> _announce, _total, _cur;
    std::vector<Ref<Box>> _pageRow;    // what stands behind the page buttons
    // In the order of the values in OnView, and no more than the nine given there.
    std::vector<Ref<Label>> _detVals;
    std::map<std::string, Ref<ZelkW5Button>, std::less<>> _kit;
    ZelkW5Pool<RowView> _rows;
    std::vector<Rank::ZelkRankEntry> _list;
    // Close withdraws these, so a question does not outlive the window that asked it.
    std::vector<ZelkW5Ticket> _questions;
    // The same value as LongAgo in the source, so the first request of a new window is not held
    // back.
    double _lastPage = -99, _lastJoin = -99, _lastRefresh = -99;
    bool _laid = false, _open = false;
};

}
