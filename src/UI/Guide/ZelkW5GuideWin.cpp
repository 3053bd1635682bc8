/*
 * Runs the guide window: which page is open, what the list holds and what the buttons do. Ways to
 * a page, such as a row, a dot, a step or Open, end in ShowPage, which marks it read, fills the
 * page side and repaints the list. Paint is called every frame while the window is shown, but lays
 * the list anew only when its signature has changed. Section, Page, Sections and Hits point into
 * the current document, so FollowDocument must drop them when that is replaced, before anything
 * reads them.
 */
#include "UI/Guide/ZelkW5GuideWin.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideTargets.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

namespace Content = ZelkGuideContent;
using ZelkUiText::T;

namespace {

// Only bullets and paragraphs become text here; the key table is laid out by ShowText. A page that
// is off starts with a notice.
Markup BodyOf(const GuidePage& page)
{
    std::vector<std::string> lines;
    if (Content::Off(&page))
        lines.push_back(Markup("<color=#E2553F><b>{0}</b></color>\n<color=#A89A80>{1}</color>")
                            .With(T("W5.REHBER.OFF"), T("W5.REHBER.OFF_BODY"))
                            .Source());
    // The indent moves the whole item in and the negative line indent pulls its first line back,
    // so wrapped lines align with the text and not with the dot.
    const Markup bullet("<indent=1.1em><line-indent=-1.1em><color=#C9A24A>•</color>\u2002{0}</line-indent></indent>");
    for (const GuideBlock& block : page.Blocks) {
        if (block.Kind == GuideBlock::Bullet)
            lines.push_back(bullet.With(Content::Rich(block.Raw)).Source());
        else if (block.Kind == GuideBlock::Para)
            lines.push_back(Content::Rich(block.Raw).Source());
    }
    // The lines are markup source already, so the whole is taken as markup and not as plain text.
    return Markup::Trusted(Base::Join(lines, "\n"));
}

}

// ---- opening

void ZelkW5GuideWin::Open(std::string_view pageId)
{
    // Comes first, so that Page below cannot belong to a replaced document.
    FollowDocument();
    const GuidePage* page = pageId.empty() ? nullptr : Content::Current().Page(pageId);
    // An empty or unknown id leads to the page shown last, else to the first of the book. An empty
    // book leaves null, which ShowPage ignores.
    if (!page)
        page = Page || Flat().empty() ? Page : Flat().front();
    // Opening raises OnToggled, which shows the former page; the wanted one follows after it.
    if (!IsShown())
        Win->Open();
    ShowPage(page);
}

void ZelkW5GuideWin::Close() { Win->Close(); }

bool ZelkW5GuideWin::IsShown() const { return Win->IsShown(); }

void ZelkW5GuideWin::OnToggled(bool open)
{
    if (open) {
        OnQuery(Search->Text());    // keys may have been bound anew since the last search
        ShowPage(Page, /*restart*/ false);
        return;
    }
    // A hidden search field that kept the focus would go on taking the keys.
    Stage->Stop();
    if (Search->field->IsFocused())
        Search->field->Deactivate();
}

void ZelkW5GuideWin::Update()
{
    if (IsShown())
        Paint();
}

void ZelkW5GuideWin::FollowDocument()
{
    if (_override == Content::Override)
        return;
    // Set before OnQuery, whose Paint calls this method again; the test above then ends the
    // recursion. OnQuery also renews Hits, which point into the old document.
    _override = Content::Override;
    Section = nullptr;
    Page = nullptr;
    OnQuery(Search->Text());
}

// ---- the list

void ZelkW5GuideWin::SetQuery(std::string_view text) { Search->SetText(text); }

void ZelkW5GuideWin::OnQuery(const std::string& text)
{
    _query = Base::Trim(text);
    Hits = _query.empty() ? std::vector<Content::Hit>() : Content::Search(_query);
    // The signature does not cover the query or the hits, so it is cleared to force a repaint. A
    // real one starts with "True|" or "False|" and never equals the empty string.
    _sig.clear();
    Paint();
}

bool ZelkW5GuideWin::AllRead(const GuideSection* section)
{
    const auto read = [](const GuidePage& page) { return Content::Read(ZelkW5GuideUi::Store.get(), &page); };
    // Visible is asked as well, because all_of is true of a section without pages.
    return Content::Visible(section) && std::ranges::all_of(section->Pages, read);
}

/// All that the list depends on and that may change behind its back.
std::string ZelkW5GuideWin::Signature() const
{
    // With the switch on, a first section all read and a second one off and new give "True|1+0*".
    std::string signature = ZelkW5GuideUi::IntroOn() ? "True|" : "False|";
    for (const GuideSection* section : Sections) {
        signature += Content::Off(section) ? '0' : '1';
        signature += Content::IsNew(section, ZelkW5GuideUi::Store.get()) ? "*" : "";
        signature += AllRead(section) ? "+" : "";
    }
    return signature;
}

void ZelkW5GuideWin::Paint()
{
    FollowDocument();
    Sections = Content::VisibleSections();
    // Compares with the last signature and stores the new one in a single step.
    if (const std::string signature = Signature(); signature == std::exchange(_sig, signature))
        return;

    _introTick->SetEnabled(ZelkW5GuideUi::IntroOn());
    float y = 0;
    _rows.Show(_query.empty() ? Sections.size() : Hits.size(), [&](Row& row, size_t i) {
        // Each row starts where the one before ended, so the rows must be laid in order.
        const float height = _query.empty() ? LaySectionRow(row, Sections[i]) : LayHitRow(row, Hits[i]);
        ZelkW5Ui::PlaceTL(row.r, 0, y, RowW, height);
        y += height + RowGap;
    });
    _listContent->SetHeight(y + 4);
    _empty->SetActive(_rows.Count() == 0);
    _emptyText->SetText(_query.empty() ? T("W5.REHBER.NONE") : T("W5.REHBER.NO_HITS", _query));
}

const ZelkW5GuideWin::Row* ZelkW5GuideWin::RowOf(std::string_view sectionId) const
{
    // Rows of hits carry a page and are passed over, so during a search the result is null.
    for (size_t i = 0; i < _rows.Count(); i++)
        if (const Row& row = _rows.Made()[i]; !row.p && row.s->Id == sectionId)
            return &row;
    return nullptr;
}

void ZelkW5GuideWin::RevealRow()
{
    const Row* row = Section ? RowOf(Section->Id) : nullptr;
    const float view = _listScroll->Viewport()->Height(), hidden = _listContent->Height() - view;
    // When everything fits there is nothing to scroll, and hidden would be a zero divisor below.
    if (!row || hidden <= 0)
        return;
    // Scroll position 1 is the top and 0 the bottom. With content 600 high and a view of 400,
    // hidden is 200; a row from 450 to 498 seen from the top needs an offset of 498 - 400 + 4 =
    // 102, hence position 0.49.
    const float top = -row->r->Position().Y, bottom = top + row->r->Height(), offset = hidden * (1 - _listScroll->Position().Y);
    if (top < offset || bottom > offset + view)
        _listScroll->SetVerticalPosition(Base::Clamp01(1 - (top < offset ? top - 4 : bottom - view + 4) / hidden));
}

void ZelkW5GuideWin::OnRow(size_t index)
{
    if (const Row& row = _rows[index]; row.p)
        ShowPage(row.p);
    else
        ShowSection(row.s);
}

void ZelkW5GuideWin::ClickIntroSwitch()
{
    ZelkW5GuideUi::FlipIntroSwitch();
    Paint();
}

// ---- the page

std::vector<const GuidePage*> ZelkW5GuideWin::Flat()
{
    // The pointers hold only as long as the current document does.
    std::vector<const GuidePage*> pages;
    for (const GuideSection& section : Content::Current().Sections)
        for (const GuidePage& page : section.Pages)
            pages.push_back(&page);
    return pages;
}

void ZelkW5GuideWin::ShowPage(std::string_view pageId) { ShowPage(Content::Current().Page(pageId)); }

void ZelkW5GuideWin::ShowSection(const GuideSection* section)
{
    if (Content::Visible(section))
        ShowPage(&section->Pages.front());
}

void ZelkW5GuideWin::OnDot(size_t index)
{
    if (Section && index < Section->Pages.size())
        ShowPage(&Section->Pages[index]);
}

void ZelkW5GuideWin::Step(int32_t d)
{
    const std::vector<const GuidePage*> pages = Flat();
    if (pages.empty())
        return;
    // Without a page the start is -1, and the clamp makes either direction lead to the first page.
    // At either end the target equals the start and nothing happens.
    const ptrdiff_t at = Page ? std::ranges::find(pages, Page) - pages.begin() : -1;
    if (const ptrdiff_t target = std::clamp<ptrdiff_t>(at + d, 0, std::ssize(pages) - 1); target != at)
        ShowPage(pages[size_t(target)]);
}

void ZelkW5GuideWin::ShowPage(const GuidePage* page, bool restart)
{
    if (!page)
        return;
    // Must precede the assignment of Page, which a change of document would clear again.
    FollowDocument();
    Page = page;
    Section = page->Section;
    // Done before Paint, so the row's chip and tick already count this page.
    Content::MarkRead(ZelkW5GuideUi::Store.get(), page);

    _icon->SetSprite(TalvorTexts::Art(Section->Icon));
    _icon->SetEnabled(bool(_icon->Sprite()));
    _caption->SetText(ZelkW5Ui::Up(Section->Title));
    _title->SetText(page->Title);
    ShowText();

    const bool shows = ZelkW5GuideTargets::Known(page->Show) && !Content::Off(page);
    _show->Rect()->SetActive(shows);
    _site->Rect()->SetActive(!Content::SiteLink(page).empty());
    float right = PageW;
    // Placed from the right edge leftwards, 12 apart; when the first is hidden, the second takes
    // its place at the edge.
    for (const Ref<Box>& button : {_show->Rect(), _site->Rect()})    // as wide as their texts
        if (button->MyNode().ActiveSelf()) {
            ZelkW5Ui::PlaceTL(button, right - button->Width(), 8);
            right -= button->Width() + 12;
        }

    std::vector<Markup> captions;
    for (const std::string& step : page->Steps)
        captions.push_back(Content::Rich(step));
    Stage->Play(page->Anim, page->Art, std::move(captions), restart);

    // The index comes from the address, so page must be an element of its section's own Pages.
    const size_t count = Section->Pages.size(), index = size_t(page - Section->Pages.data());
    _pageNo->SetText(count < 2 ? "" : T("W5.REHBER.PAGE_N", index + 1, count));
    LayDots(count < 2 ? 0 : count, index);
    const std::vector<const GuidePage*> pages = Flat();
    _prev->button->SetInteractable(page != pages.front());
    _next->button->SetInteractable(page != pages.back());

    // The signature does not name the current row, so the highlight would not move without this.
    // RevealRow comes after Paint, because it reads the places of the rows.
    _sig.clear();
    Paint();
    RevealRow();
    // Where the body itself scrolls, a new page starts at its top.
    if (const Ref<Engine::Ui::ScrollView> phone = Win->Body->Find<Engine::Ui::ScrollView>())
        phone->SetVerticalPosition(1);
}

void ZelkW5GuideWin::ShowText()
{
    _body->SetText(BodyOf(*Page));
    // Measured after the text is set. A text 100.4 high gives 107, so the table starts at 115; a
    // table of 78 makes the content 201 high, and without one it is 115.
    const float height = std::ceil(_body->PreferredHeight(TextW)) + 6;
    _body->Box().SetHeight(height);
    const float table = BuildKeyTable(Page->HasKeyTable(), height + 8);
    _textContent->SetHeight(height + 8 + (Page->HasKeyTable() ? table + 8 : 0));
    _textScroll->SetVerticalPosition(1);
}

void ZelkW5GuideWin::DoShow()
{
    if (!Page || Page->Show.empty())
        return;
    // Closed first, so that the window does not cover what is opened or pointed at; closing keeps
    // Page.
    Close();
    ZelkW5GuideTargets::Run(Page->Show, Page->Title);
}

void ZelkW5GuideWin::OpenSite()
{
    const std::string link = Content::SiteLink(Page);
    if (link.empty())
        return;
    // Kept even when SiteOpenForReal is off, so the link can be checked without opening a browser.
    LastSiteUrl = link;
    Base::Log::Info("[W5-REHBER] Sitede oku: {0}", link);
    if (SiteOpenForReal)
        Engine::Application::OpenAddress(link);
}

}
