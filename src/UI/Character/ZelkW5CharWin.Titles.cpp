/*
 * Keeps the titles page in step with the titles module and turns the player's choices into
 * requests. The module's events set a flag, Changed then lets TakeTitles copy the lists into the
 * model _tm, and the marked refresh leads Tick to PaintTitles, which draws from the model. A click
 * on a kind or a card changes the picks and repaints at once. The action button goes through the
 * model to a request to the module, and the worn title is read again when the module reports a
 * change. Painting expects the three title columns to have been built.
 */
#include "UI/Character/ZelkW5CharWin.h"

#include "Base/Text.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Titles::TitleEntry;
using Titles::ZelkTitles;
using ZelkUiText::T;
using ZelkW5Ui::Up;
using TitleNode = ZelkW5TitleModel::Node;
namespace Skin = ZelkW5Skin;

namespace {

constexpr uint32_t NoneText = 35683, NoTitleText = 25149, AlreadyWornText = 35689, PickFirstText = 26522;
constexpr uint32_t StarsText = 25152, EffectsText = 25150, InfoText = 25151, TimeLeftText = 5027;

// Slot 1 is the politic kind; any other value gives the honor name.
std::string KindName(int32_t slot) { return T(slot == 1 ? "W5.WIN.TITLE_POLITIC" : "W5.WIN.TITLE_HONOR"); }
// Reckoned against the present time at each call, so the same title gives another text later; this
// is why the page is repainted now and then.
std::string LeftText(const TitleEntry& title) { return ZelkTitles::RemainingText(&title, Systems::ZelkLink::Now()); }
// A node may come without data and then counts as having no stars.
int32_t StarsOf(const TitleNode& entry) { return entry.Data ? entry.Data->StarLevel() : 0; }

// Draws at most ten stars, so 12 gives ten; zero or a negative count gives an empty text.
std::string StarRow(int32_t count)
{
    std::string stars;
    for (int32_t i = 0; i < std::min(count, 10); i++)
        stars += "★";
    return stars;
}

// Empty below one star, so that no bare colour tag is left in the text.
Markup Stars(int32_t count) { return count < 1 ? Markup() : Markup("<color=#F0B640>{0}</color>").With(StarRow(count)); }

// The texts may bring their own colon, which a heading does not want: "Info : " is trimmed, loses
// the colon, is trimmed again and becomes "Info" before it is capitalised. The full-width colon
// takes several bytes in UTF-8, hence the removal by the size of the suffix.
Markup Head(std::string_view text)
{
    text = Base::Trim(text);
    for (const std::string_view colon : {":", "："})
        while (text.ends_with(colon))
            text.remove_suffix(colon.size());
    return Markup("<color=#E0B76A><b>{0}</b></color>").With(Up(Base::Trim(text)));
}

// A title without a table row has no lines. Effects with a number below 1 and those for which no
// text comes back are left out, so the result can be shorter than the row's list.
std::vector<std::string> EffectLines(const TitleEntry& title)
{
    std::vector<std::string> lines;
    if (title.Row)
        for (const auto& [effect, value] : title.Row->Effects)
            if (const auto line = Titles::ZelkEffectTooltips::Line(effect, value, ZelkTitles::RawNameOf);
                effect >= 1 && line && !line->empty())
                lines.push_back(*line);
    return lines;
}

Markup DetailBody(const TitleEntry& title)
{
    Markup body;
    // This part closes with its own blank line, so the effects heading can follow directly whether
    // there were stars or not.
    if (title.StarLevel() > 0)
        body += Markup("{0}\n{1}\n\n").With(Head(ZelkNoticeOut::T(StarsText)), Stars(title.StarLevel()));
    body += Head(ZelkNoticeOut::T(EffectsText));
    const std::vector<std::string> effects = EffectLines(title);
    for (const std::string& line : effects)
        body += Markup("\n<color=#8FDC5A>• {0}</color>").With(Game::ZelkTexts::Format(line));
    // Says outright that there is no bonus instead of leaving the heading with nothing under it.
    if (effects.empty())
        body += Markup("\n<color=#A89C84>{0}</color>").With(T("W5.WIN.TITLE_NO_BONUS"));

    // Brings its blank line in front and does nothing for an empty text, so a missing part leaves
    // neither a heading nor a gap.
    const auto section = [&](std::string_view heading, const Markup& text) {
        if (!text.Empty())
            body += Markup("\n\n{0}\n{1}").With(Head(heading), text);
    };
    section(ZelkNoticeOut::T(TimeLeftText), Game::ZelkTexts::Format(LeftText(title)));
    if (ZelkTitles::IsTalvor(title.Id))
        section(T("W5.WIN.TITLE_CONDITION"), Markup::Plain(TalvorCollectionTexts::Condition(title.Id)));
    section(ZelkNoticeOut::T(InfoText), title.Info());
    return body;
}

// The uncoloured counterpart of DetailBody, handed to the model as AttrOf. It uses StarRow and not
// Stars, so no colour tags of this page get into the string.
std::string AttrText(const TitleNode& entry)
{
    if (!entry.Data)
        return "";
    std::string text = Base::Format("{0}\n{1}\n", ZelkNoticeOut::T(StarsText), StarRow(StarsOf(entry)));
    if (entry.Data->Row && !entry.Data->Row->Effects.empty())
        text += ZelkNoticeOut::T(EffectsText) + "\n";
    for (const std::string& line : EffectLines(*entry.Data))
        text += line + "\n";
    return text + ZelkNoticeOut::T(TimeLeftText) + "\n" + LeftText(*entry.Data);
}

std::string AccountText(const TitleNode& entry)
{
    return entry.Data ? ZelkNoticeOut::T(InfoText) + "\n" + entry.Data->Info().Source() : "";
}

// An icon that has no sprite yet is left as the layout made it. The colour is set together with
// the art, and neither changes if the art is not found.
void PaintIcon(Image& icon, int32_t slot, int32_t stars)
{
    if (const std::shared_ptr<Sprite> art = icon.Sprite() ? Skin::S(slot == 1 ? "ikon_kilic" : "ikon_tac") : nullptr) {
        icon.SetSprite(art);
        icon.SetColor(ZelkW5CharWin::StarColor(stars));
    }
}

}

Color ZelkW5CharWin::StarColor(int32_t stars)
{
    static const Color colors[] = {Color::Of(200, 192, 176), Color::Of(122, 210, 92), Color::Of(92, 162, 240),
                                   Color::Of(186, 112, 240), Color::Of(240, 182, 64)};
    // Clamping keeps the index within the table: 0 and 1 stars give the first colour, 3 gives
    // index 2, and 9 gives the last one.
    return colors[std::clamp(stars, 1, 5) - 1];
}

// ---- following the module

/// The module says what has changed, and then `Changed`; that one alone also comes for the titles of others.
std::vector<Base::Subscription> ZelkW5CharWin::JoinTitles(ZelkTitles& titles)
{
    // Takes whatever arguments an event brings and just notes that something of the own titles
    // changed; the work waits for Changed, so several events in a row cost one update.
    const auto note = [this](const auto&...) { _tmChanged = true; };
    std::vector<Base::Subscription> joined;
    joined.push_back(titles.ListChanged.Subscribe(note));
    joined.push_back(titles.SelectionChanged.Subscribe(note));
    joined.push_back(titles.Added.Subscribe(note));
    joined.push_back(titles.Removed.Subscribe(note));
    // The exchange stands first so that the flag is cleared each time. The second test catches a
    // list that became known, or unknown again, without one of the other events.
    joined.push_back(titles.Changed.Subscribe([this, &titles] {
        if (std::exchange(_tmChanged, false) || _tmListWas != titles.ListKnown)
            TakeTitles(titles);
    }));

    // Names and text callbacks are set before the first TakeTitles, so the model has them when it
    // is filled.
    _tm.NoneName = ZelkNoticeOut::T(NoneText);
    _tm.NoTitle = ZelkNoticeOut::T(NoTitleText);
    _tm.AttrOf = AttrText;
    _tm.AccountOf = AccountText;
    // Events from before the subscription are lost, so the present state is taken over right away.
    TakeTitles(titles);
    return joined;
}

void ZelkW5CharWin::TakeTitles(const ZelkTitles& titles)
{
    // Remembered for the comparison in the Changed handler, and set before the early return so
    // that it also holds for a cleared model.
    _tmListWas = titles.ListKnown;
    _tRefresh.Mark();
    // The model is cleared only if neither list nor selection is known and no title is there; a
    // partial state is still taken over.
    if (!titles.ListKnown && !titles.SelectionKnown && titles.List().empty())
        return _tm.Clear();

    std::vector<TitleNode> entries;
    for (const TitleEntry& title : titles.List())
        entries.push_back({title.Id, title.Slot(), ZelkTitles::Plain(title.Name()), title});
    // The list goes in before the selections, and UpdateData comes last, after both slots have
    // been told what is worn.
    _tm.OnList(std::move(entries), titles.Main(), titles.Jh());
    for (const int32_t slot : {0, 1})
        if (titles.SelectionKnown && titles.Selected(slot) < 1)
            _tm.OnHide(slot);
        else
            _tm.OnSelect(slot, titles.Selected(slot));
    _tm.UpdateData();
}

void ZelkW5CharWin::OpenTitles()
{
    // Asks if no request has been noted yet or the list is still unknown, so opening the tab again
    // repeats a request that brought no list.
    if (ZelkTitles* const titles = _titles.Now(); titles && (!_asked || !titles->ListKnown))
        _asked = !ZelkNotice::Tell("unvan", titles->Request()) || _asked;
    PaintTitles();
}

// ---- painting

void ZelkW5CharWin::PaintTitles()
{
    // Without a module the page counts as not known and shows the loading texts.
    const bool known = TitleModule() && TitleModule()->ListKnown;
    PaintKinds(known);

    // These are pointers and not copies, so they are meant for this one pass and should not be
    // kept.
    const std::vector<const TitleNode*> entries = _tm.Titles(_tSeg);
    const auto entryOf = [&](int32_t id) -> const TitleNode* {
        const auto entry = std::ranges::find(entries, id, &TitleNode::Id);
        return entry == entries.end() ? nullptr : *entry;
    };
    // The pick is the remembered title, else the worn one, else the first of the list. If title 12
    // was picked and has gone while 7 is worn and listed, 7 is picked; an empty list gives 0.
    const TitleNode* picked = entryOf(_tPick[_tSeg]);
    if (!picked)
        picked = entryOf(_tm.Cols[_tSeg].User);
    if (!picked && !entries.empty())
        picked = entries.front();
    // Written back before the cards are drawn, because PaintCard compares with it to light the
    // selected card.
    _tPick[_tSeg] = picked ? picked->Id : 0;
    if (picked)
        _tm.Pick(_tSeg, picked->Id);

    _tCards.Show(entries.size(), [&](TCard& card, size_t i) { PaintCard(card, *entries[i]); });
    // Makes the scroll area as long as the cards: 3 titles give 210. An empty list still keeps a
    // height of 10.
    _tListContent->SetHeight(std::max(10.0f, TCardPitch * float(entries.size())));
    _tListHead->SetText(Markup::Plain(Up(KindName(_tSeg)))
                        + (known ? Markup("  <color=#A89C84>·  {0}</color>").With(entries.size()) : Markup()));
    _tEmpty->SetText(T(known ? "W5.WIN.TITLE_EMPTY" : "W5.WIN.TITLE_LOADING"));
    _tEmpty->MyNode().SetActive(entries.empty());
    // The way to the collection is offered once it is certain that there is no title of this kind,
    // and not while the list is loading.
    _tGoColl->Rect()->SetActive(known && entries.empty() && CollectionTabShown());

    // The names are those given in BuildTitleDetail. These parts and the label for an empty choice
    // take turns.
    for (const char* const part : {"Yuva", "Ad", "Tur", "Ayrac", "Govde", "TakCikar"})
        _tDet->MyNode().FindChild(part)->SetActive(picked);
    _tDNone->MyNode().SetActive(!picked);
    _tDNone->SetText(T(known ? "W5.WIN.TITLE_EMPTY_DETAIL" : "W5.WIN.TITLE_LOADING"));
    if (picked)
        PaintDetail(*picked);
}

void ZelkW5CharWin::PaintKinds(bool known)
{
    for (const int32_t slot : {0, 1}) {
        const TSeg& kind = _tSegs[slot];
        const bool on = slot == _tSeg;
        kind.on->SetEnabled(on);
        kind.accent->SetEnabled(on);
        kind.cap->SetColor(on ? Skin::GoldHi : Skin::Text);
        if (kind.icon->Sprite())
            kind.icon->SetAlpha(on ? 1 : 0.55f);
        // An index into the model's array, or -1 if nothing is worn or the worn title is not
        // found; both cases show the name for none.
        const int32_t worn = _tm.Cols[slot].User > 0 ? _tm.Find(_tm.Cols[slot].User) : -1;
        kind.worn->SetText(known ? T("W5.WIN.TITLE_WORN_LINE", worn < 0 ? _tm.NoneName : _tm.Array[worn].Name) : "…");
        kind.count->SetText(known ? T("W5.WIN.TITLE_COUNT", _tm.Count(slot)) : "");
    }
}

void ZelkW5CharWin::PaintCard(TCard& card, const TitleNode& entry)
{
    const int32_t stars = StarsOf(entry);
    const bool worn = _tm.Cols[_tSeg].User == entry.Id;
    // ClickTitleCard reads this id, so it must change along with the text.
    card.id = entry.Id;
    card.strip->SetColor(StarColor(stars));
    PaintIcon(*card.icon, _tSeg, stars);
    card.name->SetText(entry.Name);
    // The name gives up 216 - 134 = 82 to make room for the badge, which is 76 wide.
    card.name->Box().SetWidth(worn ? 134 : 216);
    const Markup left = entry.Data ? Game::ZelkTexts::Format(LeftText(*entry.Data)) : Markup();
    // The dot separates stars from the time left, so it is dropped when there are no stars.
    card.sub->SetText(stars > 0 ? Markup("{0}  <color=#A89C84>·</color>  {1}").With(Stars(stars), left) : left);
    card.badge->SetActive(worn);
    card.on->SetEnabled(_tPick[_tSeg] == entry.Id);
}

void ZelkW5CharWin::PaintDetail(const TitleNode& entry)
{
    const bool worn = _tm.Cols[_tSeg].User == entry.Id;
    _tDName->SetText(entry.Name);
    _tDKind->SetText(worn ? Markup("{0}  ·  <color=#8FDC5A>{1}</color>").With(KindName(_tSeg), T("W5.WIN.TITLE_WORN_STATE"))
                          : Markup("{0}  ·  {1}").With(KindName(_tSeg), T("W5.WIN.TITLE_OWNED_STATE")));
    PaintIcon(*_tDIcon, _tSeg, StarsOf(entry));
    // An unchanged text is not set again, so a periodic repaint leaves the reader's scroll
    // position alone. A new text is measured after it has been set, and the scroll position goes
    // back to 1.
    if (const Markup body = entry.Data ? DetailBody(*entry.Data) : Markup(); body.Source() != _tDBody->Text()) {
        _tDBody->SetText(body);
        _tDBodyContent->SetHeight(std::max(10.0f, _tDBody->PreferredHeight() + 6));
        _tDetScroll->SetVerticalPosition(1);
    }
    ShowTitleAction(worn);
}

// ---- the player's choices

void ZelkW5CharWin::SelectTitleKind(int32_t slot)
{
    // The slot indexes arrays of two, so any other value is ignored and the present kind stays.
    if (slot != 0 && slot != 1)
        return;
    _tSeg = slot;
    _tListScroll->SetVerticalPosition(1);
    PaintTitles();
}

void ZelkW5CharWin::PickTitle(int32_t slot, int32_t id)
{
    // A slot out of range throws here, before the model is touched. An id that is not in the shown
    // list is replaced by PaintTitles.
    _tPick.at(size_t(slot)) = id;
    _tm.Pick(slot, id);
    PaintTitles();
}

void ZelkW5CharWin::SelectTitleRow(int32_t slot, int32_t row)
{
    _tm.Click(slot, row);
    // Only a real title becomes the pick of the page; a row without one leaves the earlier pick in
    // place.
    if (const int32_t id = _tm.Cols.at(size_t(slot)).Sel; id > 0)
        _tPick[slot] = id;
    PaintTitles();
}

void ZelkW5CharWin::ClickTitleAction()
{
    const int32_t id = _tPick[_tSeg];
    if (id <= 0)
        return;
    // The same button puts on and takes off. If 7 is picked and worn, None goes to the model for
    // the moment of SetTitle; if it is not worn, 7 itself goes.
    _tm.Pick(_tSeg, id == _tm.Cols[_tSeg].User ? ZelkW5TitleModel::None : id);
    SetTitle(_tSeg);
    // Puts the picked title back, so that taking it off does not lose the selection.
    _tm.Pick(_tSeg, id);
}

void ZelkW5CharWin::SetTitle(int32_t slot)
{
    using enum ZelkW5TitleModel::SetResult;
    ZelkTitles* const titles = TitleModule();
    if (!titles)
        return;
    int32_t id = 0;
    // The model decides what is to be done and writes the title's number into id, which Select
    // then uses.
    const auto wish = _tm.Set(slot, id);
    // Two outcomes are answered with a warning on the spot and send nothing; the others become a
    // request whose result goes to the notices.
    if (wish == AlreadySet || wish == NoSelection)
        ZelkNotice::Tell(ZelkNotice::Kind::Warning, "unvan", wish == AlreadySet ? AlreadyWornText : PickFirstText, "K.71");
    else
        ZelkNotice::Tell("unvan", wish == Hide ? titles->Hide(slot) : titles->Select(id));
}

// Read from the card as it was painted and not from the model, so this tells what is on the
// screen. An index beyond the cards made so far throws.
bool ZelkW5CharWin::TitleCardWorn(size_t i) const { return _tCards.Made().at(i).badge->MyNode().ActiveSelf(); }
bool ZelkW5CharWin::TitleCardSelected(size_t i) const { return _tCards.Made().at(i).on->Enabled(); }
bool ZelkW5CharWin::TitleGoCollectionShown() const { return _tGoColl->MyNode().ActiveSelf(); }
bool ZelkW5CharWin::TitleActionShown() const { return _tAct->MyNode().ActiveSelf(); }
std::string ZelkW5CharWin::TitleActionText() const { return Read(_tAct->label); }

}
