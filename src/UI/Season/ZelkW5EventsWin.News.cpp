// The news tab of the events window.

#include "UI/Season/ZelkW5EventsWin.h"

#include "Game/Texts/ZelkTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Talvor::TalvorNews;

namespace {

// Fills the news page with one row per entry: icon, title, date and a text that sets the height of
// the row. BuildNews may be called often, as it stops early while the entries are unchanged;
// otherwise it replaces all rows and stacks them from the top. NewsTitle, NewsBody and IconOf each
// choose by the kind of the entry, so a new kind needs a look at all three.
constexpr float RowW = 1412, TextX = 56, TextRight = 12, DateW = 190;

std::string_view IconOf(Talvor::TalvorNoticeKind kind)
{
    // Starting, Opened and kinds not named here share the last icon.
    return kind == Talvor::TalvorNoticeKind::Public                                                         ? "ikon_duyuru"
           : kind == Talvor::TalvorNoticeKind::ExtraStarted || kind == Talvor::TalvorNoticeKind::ExtraEnded ? "ekstra_fisek"
                                                                                                            : "ikon_kuyruk_hazir";
}

}

std::string ZelkW5EventsWin::NewsTitle(const TalvorNews& n)
{
    switch (n.Kind) {
    case Talvor::TalvorNoticeKind::Starting: return TalvorTexts::T("NEWS_SOON");
    case Talvor::TalvorNoticeKind::Opened: return TalvorTexts::T("NEWS_OPENED");
    case Talvor::TalvorNoticeKind::ExtraStarted: return TalvorTaskTexts::T("NEWS_X_ON");
    case Talvor::TalvorNoticeKind::ExtraEnded: return TalvorTaskTexts::T("NEWS_X_OFF");
    default: return TalvorTexts::T("NEWS_PUBLIC");
    }
}

// Texts put together here go out as Plain, so signs in a name aren't read as markup; the text of
// other entries passes through ZelkTexts::Format.
Markup ZelkW5EventsWin::NewsBody(const TalvorNews& n)
{
    switch (n.Kind) {
    case Talvor::TalvorNoticeKind::Starting:
        return Markup::Plain(TalvorTexts::T("STARTING", TalvorTexts::Name(n.Activity), n.Minutes));
    case Talvor::TalvorNoticeKind::Opened: return Markup::Plain(TalvorTexts::T("OPENED", TalvorTexts::Name(n.Activity)));
    case Talvor::TalvorNoticeKind::ExtraStarted:
    case Talvor::TalvorNoticeKind::ExtraEnded: return Markup::Plain(ZelkW5TalvorUi::ExtraNotice(n.Kind, n.Activity, n.Minutes));
    default: return Game::ZelkTexts::Format(n.Text);
    }
}

void ZelkW5EventsWin::BuildNews(const Events& m)
{
    size_t lines = size_t(m.InfoVersion);    // the list has the names
    // Multiplying before each addition makes the order count, so two entries changing places also
    // cause a redraw. Overflow merely wraps, as size_t is unsigned.
    for (const TalvorNews& news : m.News)
        lines = lines * 1'000'003 + size_t(news.Time) + std::hash<std::string>()(news.Text);
    if (!_newsDrawn.Changed({lines}))
        return;

    _news.empty->SetActive(m.News.empty());
    const Ref<Box> layer = Fresh(_news.rows, _news.list.content);
    const float width = std::min(RowW, _news.list.content->Width() - 8);    // phones have a narrower window
    const float textWidth = width - TextX - TextRight;
    float y = 2;
    NewsRows = 0;
    for (const TalvorNews& news : m.News) {
        const Ref<Box> row = TL(Base::Format("Duyuru{0}", NewsRows++), layer, 4, y, width, 60);
        Plate(row, FaintLine, FaintFill);
        ZelkW5Pieces::Drawn(TL("Simge", row, 10, 10, 36, 36), TalvorTexts::Art(IconOf(news.Kind)))->SetKeepsAspect(true);
        Tc(TL("Baslik", row, TextX, 8, textWidth - DateW - 2, 22), NewsTitle(news), 15, Cream, 3);
        // An entry without a time gets no date.
        if (news.Time > 0)
            Tb(TR("Tarih", row, TextRight, 8, DateW, 18), Base::Format("{0:dd.MM.yyyy HH:mm}", Events::Wall(news.Time)), 12,
               Thm().txt2, Align::MidlineRight);
        const Ref<Label> body = Tb(TL("Govde", row, TextX, 32, textWidth, 20), "", 13, Thm().txt, Align::TopLeft);
        body->SetWrap(true);
        body->SetText(NewsBody(news));
        // The height can be measured only after wrapping and text are set. A text 16 high gets the
        // least height of 20, its row 62, and the next row starts 70 lower.
        body->Box().SetHeight(std::max(20.0f, body->PreferredHeight(textWidth) + 2));
        row->SetHeight(std::max(58.0f, body->Box().Height() + 42));
        y += row->Height() + 8;
    }
    // y already includes the gap after the last row; without entries the content is 6 high.
    _news.list.content->SetHeight(y + 4);
}

}
