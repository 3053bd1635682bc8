/*
 * Holds the state of a two-column window: the chosen section and page, the hits of a search, and
 * the widgets that show them. Rows, key lines and dots live in three pools, whose factories call
 * back into the window that owns them. Sections, pages and hits are referred to by plain pointers,
 * while a shared pointer to a document can keep what they point into alive. Two static members and
 * a set of small questions and clicks let tests drive the window and read it.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Image.h"
#include "UI/Guide/ZelkGuideContent.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Pool.h"

namespace Zelk::UI {

// Named only, because Stage is held by a Ref and ZelkW5GuideUi appears just in Build's parameter.
// A source that calls into either has to include its header itself.
class ZelkW5GuideStage;
class ZelkW5GuideUi;

/// The guide book's window: its sections or the hits of a search on the left, a page with its demo on the right.
class ZelkW5GuideWin : public Engine::Component {
public:
    static constexpr Vec2 Size{1100, 680};
    static constexpr float ListW = 250, StageH = 300, NavH = 40, SearchH = 32;

    struct Row {
        Ref<Box> r, chipR;
        Ref<Image> bg, stripe, icon, tick;
        Ref<Label> title, sub, chip;
        Ref<Button> b;
        // This and p are null by default and own nothing, so a row must be bound anew before the
        // document behind it goes away.
        const GuideSection* s = nullptr;
        const GuidePage* p = nullptr;    // of a hit
    };

    static Ref<ZelkW5GuideWin> Build(const Ref<ZelkW5Windows>& host, const Ref<ZelkW5GuideUi>& u);    // ZelkW5GuideWin.Layout.cpp

    void Open(std::string_view pageId = {});    // an unknown one: where the player left off
    void Close();
    bool IsShown() const;
    void Update() override;

    void ShowPage(const GuidePage* page, bool restart = true);
    void ShowPage(std::string_view pageId);
    void ShowSection(const GuideSection* section);
    void Step(int32_t d);    // also into the next section
    void SetQuery(std::string_view text);
    void Paint();    // the list, when something of it has changed
    void RevealRow();
    void DoShow();
    void OpenSite();
    void ClickIntroSwitch();
    static std::vector<const GuidePage*> Flat();
    static bool AllRead(const GuideSection* section);

    Ref<ZelkW5Window> Win;
    Ref<ZelkW5Input> Search;
    Ref<ZelkW5GuideStage> Stage;
    // Plain pointers, here and in Page and Sections: they do not keep the guide's content alive,
    // and null stands for no choice yet.
    const GuideSection* Section = nullptr;
    const GuidePage* Page = nullptr;
    std::vector<const GuideSection*> Sections;
    std::vector<ZelkGuideContent::Hit> Hits;

    // For tests: ZelkW5GuideWin.Checks.cpp
    static inline std::string LastSiteUrl;
    // Static, so all windows share it and it outlasts each of them: a test that changes it has to
    // put it back for the next one.
    static inline bool SiteOpenForReal = true;
    static bool IsTestSwitch();
    std::string TitleText() const;
    std::string CaptionText() const;
    std::string BodyText() const;
    std::string PageNoText() const;
    std::string EmptyText() const;
    bool ShowShown() const;
    bool SiteShown() const;
    bool EmptyShown() const;
    bool IntroSwitchOn() const;
    int32_t KeyRowsShown() const { return int32_t(_keyRows.Count()); }
    int32_t RowCount() const { return int32_t(_rows.Count()); }
    std::vector<std::string> ListRows() const;
    bool RowNew(std::string_view sectionId) const;
    bool RowRead(std::string_view sectionId) const;
    Ref<Box> TextContent() const { return _textContent; }
    Ref<Box> ListContent() const { return _listContent; }
    Ref<Box> ShowButtonRect() const;
    void ClickShow();
    void ClickSite();
    void ClickNext();
    void ClickPrev();
    void ClickRow(int32_t i);

private:
    // PageX leaves 16 units after the list column (250 + 16 = 266). PageW is what remains: 1100 -
    // 32 - 266 = 802, so a change of Size.X widens the page but not TextW, which stays 768 and has
    // to fit into it.
    static constexpr float PageX = 266, PageW = Size.X - 32 - PageX, TextW = 768, RowW = 226, RowGap = 2;

    struct KeyLine {
        Ref<Box> r;
        Ref<Image> bg;
        Ref<Label> name, key;
    };

    void BuildPages(const Ref<Box>& parent);
    void BuildList(const Ref<Box>& column);
    void BuildIntroSwitch(const Ref<Box>& column);
    void BuildPage(const Ref<Box>& column);
    void BuildNavigation(const Ref<Box>& bar);
    Row MakeRow(size_t index);
    KeyLine MakeKeyLine(size_t index);
    Ref<Image> MakeDot(size_t index);
    float LaySectionRow(Row& row, const GuideSection* section);    // these return their height
    float LayHitRow(Row& row, const ZelkGuideContent::Hit& hit);
    float BuildKeyTable(bool on, float y);
    void LayDots(size_t count, size_t current);

    void OnToggled(bool open);
    void OnQuery(const std::string& text);
    void OnRow(size_t index);
    void OnDot(size_t index);
    void FollowDocument();
    void ShowText();
    std::string Signature() const;
    const Row* RowOf(std::string_view sectionId) const;

    Ref<ZelkW5Tooltip> _tip;
    Ref<Box> _listContent, _textContent, _empty, _keys, _dots;
    Ref<Engine::Ui::ScrollView> _listScroll, _textScroll;
    Ref<Label> _emptyText, _caption, _title, _body, _pageNo;
    Ref<Image> _icon, _introTick;
    Ref<ZelkW5Button> _show, _site, _prev, _next;
    // The first function makes the row of an index, the second tells the pool which box belongs to
    // it. The first captures this window, so a copied or moved window would have pools that still
    // build into the old one.
    ZelkW5Pool<Row> _rows{[this](size_t i) { return MakeRow(i); }, [](const Row& row) { return row.r; }};
    ZelkW5Pool<KeyLine> _keyRows{[this](size_t i) { return MakeKeyLine(i); }, [](const KeyLine& line) { return line.r; }};
    // Here the pooled item is the picture itself. Box() gives a reference, so its address is taken
    // to get the box.
    ZelkW5Pool<Ref<Image>> _dotImgs{[this](size_t i) { return MakeDot(i); }, [](const Ref<Image>& dot) { return &dot->Box(); }};
    // Shared ownership matters because rows and hits hold bare addresses. Let go of a document
    // only together with them, or they dangle once its last owner is gone.
    std::shared_ptr<const ZelkGuideContent::Doc> _override;    // that rows and hits point into; null: the shipped document
    std::string _query, _sig;
};

}
