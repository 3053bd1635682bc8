/*
 * Declares the letter sheet, whose pages are text ids and whose state is the list of ids, the
 * number of pages and the current page.
 */
#pragma once

#include "Game/Modules/ZelkScreenMsgs.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// A sheet of paper that the server opens: a title, and pages to turn.
class ZelkW5LetterUi : public ZelkW5Feature<ZelkW5LetterUi> {
public:
    static constexpr float RefH = 1080, P = 10, S = 28;
    // The window is the paper with a margin of P on each side: 343 + 20 = 363 wide and 495 + 20 =
    // 515 high.
    static constexpr Vec2 Paper{343, 495}, Size{Paper.X + 2 * P, Paper.Y + 2 * P};
    static constexpr Color TitleCol{0.4f, 0.4f, 0.4f, 1}, Ink{0, 0, 0, 1};

    ZelkW5LetterUi();
    void Build() override;

    // Ids of texts, which are looked up when shown. The list of pages may be empty; the letter
    // then consists of its title.
    void OnLetter(uint32_t title, const std::vector<uint32_t>& pages);    // texts
    void OnNet(const Net::NetEvent& e);
    void Click(std::string_view name);    // "left", "right" or "close"
    // Numbers outside the pages are brought back to the nearest one.
    void SetPage(int32_t n);              // from 1
    void Hide();
    bool Shown() const;
    std::vector<Ref<Box>> HitPanels() const { return Shown() ? std::vector{_win} : std::vector<Ref<Box>>(); }

    // For tests.
    int32_t EmptyOpens = 0;
    int32_t Current() const { return _current; }
    int32_t PageNum() const { return _pageNum; }
    Ref<Box> WindowRect() const { return _win; }
    Ref<Box> PaperRect() const;
    Ref<Engine::Ui::ScrollView> Scroll() const { return _scroll; }
    std::string TitleText() const;
    std::string PageText() const;
    std::string PageLabel() const;
    bool LeftActive() const;
    bool RightActive() const;
    bool ArtLoaded() const;
    bool Overflows() const;

    void Update() override;

private:
    void BuildPaper();
    void Present();

    ZelkW5Follower<Game::ZelkScreenMsgs> _messages;
    Ref<Box> _win, _content;
    Ref<Image> _paper, _titleGround;
    Ref<Label> _title, _text, _page;
    Ref<ZelkW5Button> _left, _right;
    Ref<Engine::Ui::ScrollView> _scroll;
    std::vector<uint32_t> _ids;    // the title, then the pages; empty without a letter
    // Both are -1 without a letter. With one, _current runs from 1 to _pageNum, or both are 0 if
    // it has no pages.
    int32_t _pageNum = -1, _current = -1;
};

}
