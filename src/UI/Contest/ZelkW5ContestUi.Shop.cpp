/*
 * Shows one page of the honour shop as the arena module gives it, and passes paging, purchases and
 * closing back to that module. A left click on an offer asks first and a right click buys at once;
 * both end in Buy. These actions do not refill the grid themselves: RedrawExchange does so when
 * RedrawAll finds the dirty flag set or the window out of step with the arena's ExchangeOpen.
 */
#include "UI/Contest/ZelkW5ContestUi.h"
#include "Engine/Core/Time.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Items/ZelkCursorItem.h"

namespace Zelk::UI {

using namespace Contest;
using Base::Format;

float ZelkW5ContestUi::ExH() { return ZelkW5Ui::Th().windowHeaderH + 333; }

void ZelkW5ContestUi::RedrawExchange()
{
    const ZelkArena* arena = _arena.Now();
    _exDirty = false;
    if (!ExchangeRect)
        return;
    if (!arena || !arena->ExchangeOpen)
        return ExchangeRect->SetActive(false);
    std::vector<ExchangeOffer> page;
    for (const ZelkArenaExchangeRow& row : arena->PageRows())
        page.push_back({row.Id, row.Item, row.Price});
    _grid->Show(std::move(page));
    // A negative total is shown as 0.
    _exScore->SetText(std::to_string(std::max(0, arena->TotalScore)));
    _exPage->SetText(Format("{0}/{1}", arena->ExchangePage, ZelkArena::ExchangePages()));
    // The docking, the opening time and the raising below belong to the moment of opening; a page
    // turn in an open shop must not move the window.
    if (ExchangeOpen())
        return;
    ExchangeRect->SetPosition({-ZelkW5Ui::Th().windowDock, 0});
    _exAt = Engine::Time::Unscaled();
    Raise(ExchangeRect);
}

void ZelkW5ContestUi::TurnPage(bool forward)
{
    if (ZelkArena* arena = _arena.Now())
        ZelkNotice::Tell("arena", forward ? arena->NextPage() : arena->PrevPage());
}

void ZelkW5ContestUi::HoverCell(int32_t k, bool on)
{
    if (_grid)
        _grid->Hover(k, on);
}

void ZelkW5ContestUi::ClickCell(int32_t k, bool right)
{
    if (!ExchangeCell(k))
        return;
    // This comes before the look at the offer, so a click with a carried item warns on an empty
    // cell, too.
    if (ZelkCursorItem::Carrying())
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "yarisma", MouseItemText, "J76.P3-7");
    const ExchangeOffer* offer = _grid->At(k);
    if (!offer)
        return;
    if (right)
        return Buy(offer->Id);
    // The id is captured by value, because the answer comes later and the grid may hold another
    // page by then.
    _grid->Ask(Game::ZelkTexts::Format(ZelkArena::ExchangeConfirmText({offer->Id, offer->Item, offer->Price})),
               [this, id = offer->Id] { Buy(id); });
}

void ZelkW5ContestUi::Buy(int32_t rowId)
{
    if (_arena.Now())
        ZelkNotice::Tell("arena", _arena.Now()->Exchange(rowId));
}

void ZelkW5ContestUi::ExchangeOk()
{
    // Answers the open question as its OK button would, which leads to Buy through the callback
    // given to Ask.
    if (ExchangeConfirmShown())
        _grid->Question()->Finish(/*okPressed*/ true);
}

void ZelkW5ContestUi::CloseExchange()
{
    ZelkW5Pieces::SetShown(ExchangeRect, false);
    // The arena must be told as well, or its ExchangeOpen would bring the window back on the next
    // redraw.
    if (ZelkArena* arena = _arena.Now())
        arena->CloseExchange();
}

std::string ZelkW5ContestUi::ExchangeConfirmText() const
{
    return ExchangeConfirmShown() ? _grid->Question()->text->ShownText() : "";
}

std::string ZelkW5ContestUi::ExchangeHead() const
{
    return ExchangeOpen()
               ? Format("{0}\n{1} {2}", ZelkW5Ui::Up(ContestTexts::T("EX_TITLE")), ContestTexts::T("EX_HONOUR"), ExchangeScore())
               : "";
}

std::string ZelkW5ContestUi::ExchangeRow(int32_t k) const
{
    const ExchangeOffer* offer = ExchangeOpen() ? _grid->At(k) : nullptr;
    return offer ? Format("{0}. {1}  {2}", offer->Id, Items::ZelkItemDb::Name(offer->Item), offer->Price) : "";
}

}
