/*
 * Lets a caller read what the guide window shows and press its controls without a pointer. The
 * readers take texts and switches from the live widgets, not from the data behind them, so they
 * tell the state of the last painting. The clicks raise the buttons' own events and so run the
 * same handlers as a player's click.
 */
#include "UI/Guide/ZelkW5GuideWin.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

namespace {

bool SwitchedOn(const Engine::Component& part) { return part.MyNode().ActiveSelf(); }

// A hidden or disabled button ignores the press, as it would a player's.
void Press(const Ref<Button>& button)
{
    if (SwitchedOn(*button) && button->Interactable())
        button->Clicked.Raise();
}

}

// The type of the store decides; an empty store gives false.
bool ZelkW5GuideWin::IsTestSwitch() { return dynamic_cast<ZelkGuideMemoryStore*>(ZelkW5GuideUi::Store.get()); }

std::string ZelkW5GuideWin::TitleText() const { return ZelkW5Pieces::TextOf(_title); }
std::string ZelkW5GuideWin::CaptionText() const { return ZelkW5Pieces::TextOf(_caption); }
std::string ZelkW5GuideWin::BodyText() const { return ZelkW5Pieces::TextOf(_body); }
std::string ZelkW5GuideWin::PageNoText() const { return ZelkW5Pieces::TextOf(_pageNo); }
std::string ZelkW5GuideWin::EmptyText() const { return ZelkW5Pieces::TextOf(_emptyText); }

bool ZelkW5GuideWin::ShowShown() const { return SwitchedOn(*_show); }
bool ZelkW5GuideWin::SiteShown() const { return SwitchedOn(*_site); }
bool ZelkW5GuideWin::EmptyShown() const { return SwitchedOn(*_empty); }
bool ZelkW5GuideWin::IntroSwitchOn() const { return _introTick->Enabled(); }
Ref<Box> ZelkW5GuideWin::ShowButtonRect() const { return _show->Rect(); }

std::vector<std::string> ZelkW5GuideWin::ListRows() const
{
    std::vector<std::string> texts;
    for (size_t i = 0; i < _rows.Count(); i++) {
        // Only the first Count() rows belong to the present list. A row reads like "Title [chip] ·
        // sub", without the parts that are switched off.
        const Row& row = _rows.Made()[i];
        std::string& text = texts.emplace_back(row.title->Text());
        if (SwitchedOn(*row.chipR))
            text += " [" + row.chip->Text() + "]";
        if (SwitchedOn(*row.sub) && !row.sub->Text().empty())
            text += " · " + row.sub->Text();
    }
    return texts;
}

// False also for a section that is not listed, and during a search, since RowOf passes over the
// rows of hits.
bool ZelkW5GuideWin::RowNew(std::string_view sectionId) const { return RowOf(sectionId) && SwitchedOn(*RowOf(sectionId)->chipR); }
bool ZelkW5GuideWin::RowRead(std::string_view sectionId) const { return RowOf(sectionId) && SwitchedOn(*RowOf(sectionId)->tick); }

void ZelkW5GuideWin::ClickShow() { Press(_show->button); }
void ZelkW5GuideWin::ClickSite() { Press(_site->button); }
void ZelkW5GuideWin::ClickNext() { Press(_next->button); }
void ZelkW5GuideWin::ClickPrev() { Press(_prev->button); }

void ZelkW5GuideWin::ClickRow(int32_t i)
{
    if (i >= 0 && i < RowCount())
        Press(_rows[size_t(i)].b);
}

}
