// The today tab of the events window: all about the selected event.

#include "UI/Season/ZelkW5EventsWin.h"

#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5EventsTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;

namespace {

// The second column starts at 299 and is 277 wide, so it ends exactly at Width, 576.
constexpr float Left = 22, Width = 576, FactStep = 23.5f, FactX = 299, FactW = 277, LabelW = 64;

float RewardHeight() { return ZelkW5Mobil::On() ? 56 : 48; }
constexpr Color Flame{1, 0.47f, 0.31f, 1};

// Takes only the cells that are on, because hidden ones still hold the texts of an earlier event.
// Works for facts, rewards and sessions alike, since their cells share the same members.
std::vector<std::string> TextsOf(const auto& cells, std::string_view between)
{
    std::vector<std::string> texts;
    for (const auto& cell : cells)
        if (cell.rect->MyNode().ActiveSelf())
            texts.push_back(Format("{0}{1}{2}", cell.first->ShownText(), between, cell.second->ShownText()));
    return texts;
}

}

/// Its letters are larger on phones, where the upper end of its picture gives way to them.
float ZelkW5EventsWin::DetailHeight() { return BodyH + (ZelkW5Mobil::On() ? 46 : 0); }

// Makes all parts once, with provisional places for those that depend on the content. ShowDetail
// then fills and moves them for each event.
void ZelkW5EventsWin::BuildDetail(const Ref<Box>& det)
{
    _det.rect = det;
    const Ref<Box> picture = TL("Gorsel", det, 0, 0, 620, 252);
    _det.art = Cover(picture, 16 / 9.0f);
    Img(Stretch("Golge", picture), Grad(ZelkW5EventsModel::H("#0a0705").WithAlpha(0.1f), Ink.WithAlpha(0.98f), 0.15f, 0.92f));
    _det.date = Tc(TL("Ust", det, Left, 186, 360, F(11) + 4), "", 11, Thm().gold, 30, Align::MidlineLeft, /*caps*/ true);
    _det.name = Tc(TL("Ad", det, Left, 202, 360, 40), "", 30, ZelkW5EventsModel::H("#fff2d6"), 0);
    _det.name->SetAutoSize(F(16), F(30));
    _det.countdownLabel = Tb(TR("SayacUst", det, 18, 178, 260, F(11) + 4), "", 11, Peach, Align::MidlineRight);
    _det.countdownLabel->SetCharacterSpacing(8);
    _det.countdown = Tb(TR("Sayac", det, 18, 200, 230, 42), "", 38, Color(), Align::MidlineRight, /*bold*/ true);
    _det.countdown->SetCharacterSpacing(4);
    _det.countdown->SetUnderlay({{.Color = Flame.WithAlpha(0.75f), .Offset = {}, .Dilate = 0.6f, .Softness = 0.9f}});
    BuildDetailRows(det);

    // The three buttons fill the width with gaps of 10: on a desktop 22 to 338, 348 to 468 and 478
    // to 598. On a phone the reminder is wider and takes the 18 from the main button, which then
    // ends at 320.
    const float buttonY = DetailHeight() - 44, remindW = ZelkW5Mobil::On() ? 138 : 120;
    _det.main = Btn(det, "AnaDugme", Left, buttonY, 436 - remindW, 44, 14, [this] { OnMainButton(); });
    _det.mainGlow = GlowBehind(_det.main);
    // Asks for the selected event at the click instead of holding one, so that a rebuilt list does
    // no harm. ToggleRemind, OpenGuide and DoAct all accept null.
    _det.remind = Btn(det, "Hatirlat", 468 - remindW, buttonY, remindW, 44, 14, [this] { ToggleRemind(Selected()); });
    _det.guide = Btn(det, "Rehber", 478, buttonY, 120, 44, 14, [this] { OpenGuide(Selected()); });
    _det.guide->Set(ZelkW5EventsModel::T("BTN_GUIDE"), EvBtn::Line);
}

void ZelkW5EventsWin::BuildDetailRows(const Ref<Box>& det)
{
    const ZelkW5Theme& look = Thm();
    for (size_t i = 0; i < _det.facts.size(); i++) {
        const Ref<Box> row =
            TL(Format("Kural{0}", i), det, Left + FactX * float(i % 2), 264 + FactStep * float(i / 2), FactW, 20);
        _det.facts[i] = {row, Tb(TL("A", row, 0, 0, LabelW, 20), "", 13, look.txt2),
                         Tb(TL("D", row, 72, 0, 205, 20), "", 13, look.txt)};
        _det.facts[i].second->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        // A long value may shrink to 10/13 of its size before the ellipsis cuts it.
        _det.facts[i].second->SetAutoSize(F(13) * 10 / 13, F(13));
    }

    _det.noteBox = TL("Not", det, Left, 340, Width, 50);
    _det.noteGround = Img(_det.noteBox, Color());
    Img(Box::Create("Cizgi", _det.noteBox, {{0, 0}, {0, 1}, {0, 0.5f}, {}, {3, 0}}), ZelkW5EventsModel::H("#ff9a6c"));
    _det.note = Tb(Stretch("Yazi", _det.noteBox, 15, 8, 12, 6), "", 12.5f, ZelkW5EventsModel::H("#f0dcc4"), Align::TopLeft);
    _det.note->SetWrap(true);
    _det.note->SetLineSpacing(2);
    _det.note->SetOverflow(Engine::Ui::Overflow::Ellipsis);

    const auto caption = [&](std::string_view name, std::string_view key) {
        return Tc(TL(name, det, Left, 398, 400, F(11) + 3), ZelkW5EventsModel::T(key), 11, look.gold, 22, Align::MidlineLeft,
                  /*caps*/ true);
    };
    _det.rewardCaption = caption("OdulBaslik", "REWARDS");
    _det.rewardRow = TL("Oduller", det, Left, 416, Width, 48);
    // There are as many cells as the array holds, all at the left edge for now; ShowRewards gives
    // them their widths and sets them side by side.
    for (size_t i = 0; i < _det.rewards.size(); i++) {
        Cell& cell = _det.rewards[i];
        cell.rect = TL(Format("Odul{0}", i), _det.rewardRow, 0, 0, 150, RewardHeight());
        Plate(cell.rect, FaintLine, FaintFill);
        cell.picture = Img(TL("Simge", cell.rect, 7, (RewardHeight() - 34) / 2, 34, 34), Color());
        cell.picture->SetKeepsAspect(true);
        cell.first = Tb(TL("B", cell.rect, 49, 6, 200, 18), "", 13, Cream, Align::MidlineLeft, /*bold*/ true);
        // The lower text gains what a phone's cell gains in height: 17 becomes 25.
        cell.second = Tb(TL("S", cell.rect, 49, RewardHeight() / 2, 200, 17 + RewardHeight() - 48), "", 12, look.txt2);
    }

    _det.sessionCaption = caption("OturumBaslik", "SESSIONS");
    _det.sessionRow = TL("Oturumlar", det, Left, 493, Width, 56);
    // Two cells of 284 with a gap of 8 fill the 576 exactly.
    for (size_t i = 0; i < _det.sessions.size(); i++) {
        Cell& cell = _det.sessions[i];
        cell.rect = TL(Format("Oturum{0}", i), _det.sessionRow, 292 * float(i), 0, 284, 56);
        cell.glow = Glow(Stretch("Isik", cell.rect, -10, -10, -10, -10), Flame.WithAlpha(0));
        cell.picture = Img(Stretch("Ic", cell.rect), Color());
        cell.edges = Lines(Stretch("Cerceve", cell.rect), FaintLine);
        cell.first = Tb(TL("Saat", cell.rect, 13, 8, 260, 24), "", 20, look.txt, Align::MidlineLeft, /*bold*/ true);
        cell.second = Tb(TL("Durum", cell.rect, 13, 33, 260, 17), "", 12, look.txt2);
        cell.second->SetAutoSize(F(12) * 0.8f, F(12));
    }
}

// Fills the panel from top to bottom. Null hides it and leaves the old contents in place.
void ZelkW5EventsWin::ShowDetail(const EvItem* it, DateTime now)
{
    _det.rect->SetActive(it);
    if (!it)
        return;
    if (const auto picture = it->ArtKey.empty() ? nullptr : Art("kart_" + it->ArtKey)) {
        ShowCover(_det.art, picture, 16 / 9.0f, 1);
        _det.art->SetAlpha(1);
    } else {
        // Without a picture the emblem is shown at half strength, and without an emblem either the
        // area is made fully transparent.
        ShowCover(_det.art, Emblem(*it), 1, 0.34f);
        _det.art->SetAlpha(_det.art->Sprite() ? 0.5f : 0);
    }
    // Names the day by a word for today or by its weekday, followed by the time. Without a start,
    // the line says that the event is always open or stays empty.
    if (it->Start)
        _det.date->SetText(Up((it->Start->Date() == now.Date() ? ZelkW5EventsModel::T("DET_TODAY")
                                                               : TalvorTexts::Day(TalvorTexts::MondayIndex(*it->Start)))
                              + " · " + TalvorTexts::HourMin(*it->Start)));
    else
        _det.date->SetText(it->Always ? Up(ZelkW5EventsModel::T("DET_ALWAYS")) : "");
    _det.name->SetText(SC(it->Name));
    const auto [label, value] = Countdown(*it, now);
    _det.countdownLabel->SetText(Up(label));
    _det.countdown->SetText(value);
    // Evaluated from the inside out: each call receives the height where the part above ended, so
    // the parts move up when one of them is missing.
    ShowSessions(*it, now, ShowRewards(*it, ShowFacts(*it)));
    ShowButtons(*it, now);
}

// Gives label and value, both empty when there is nothing to count down to. The first case that
// fits wins, so their order matters: a running event shows its end before any later start is
// looked at.
std::pair<std::string, std::string> ZelkW5EventsWin::Countdown(const EvItem& it, DateTime now)
{
    if (it.Kind == EvKind::Hell)
        return {ZelkW5EventsModel::T("CD_ALWAYS"), ZelkW5EventsModel::T("CD_OPEN")};
    // An empty End compares less than now and fails the test, so End is read only when it is set.
    if (it.Running && it.End > now)
        return {ZelkW5EventsModel::T(it.Kind == EvKind::Veldran ? "CD_REG_LEFT" : "CD_END"),
                ZelkW5EventsModel::Until(*it.End, now)};
    // Catches a missing start as well as a past one. From here on Start is set and lies ahead.
    if (!(it.Start > now))
        return {};
    // Tested before the date, so a queued event shows the time left even if it starts on another
    // day.
    if (it.Pill == EvPill::Queue || it.Mine)
        return {ZelkW5EventsModel::T("CD_QUEUE"), ZelkW5EventsModel::Until(*it.Start, now)};
    if (it.Start->Date() == now.Date())
        return {ZelkW5EventsModel::T("CD_START"), ZelkW5EventsModel::Until(*it.Start, now)};
    // A start on a later day is given as day and time instead of a running countdown.
    return {ZelkW5EventsModel::T("CD_NEXT"), ZelkW5EventsModel::DayTime(*it.Start, now)};
}

/// And the note below them. Returns where they end.
float ZelkW5EventsWin::ShowFacts(const EvItem& it)
{
    // Facts beyond the number of cells are not shown.
    const auto facts = ZelkW5EventsTexts::Facts(it, Module());
    const size_t count = std::min(facts.size(), _det.facts.size());
    for (size_t i = 0; i < _det.facts.size(); i++) {
        _det.facts[i].rect->SetActive(i < count);
        if (i >= count)
            continue;
        _det.facts[i].first->SetText(facts[i].Label);
        _det.facts[i].second->SetText(facts[i].Value);
    }
    // Must come after the texts are set, because PlaceFacts measures them. Three lines give 3 *
    // 23.5 + 258 = 328.5.
    const float y = float(PlaceFacts(count)) * FactStep + 258;

    const bool blocked = !it.Block.empty();
    // A reason that blocks the event takes the place of the usual note, in bold and on a stronger
    // ground.
    const std::string note = blocked ? it.Block : ZelkW5EventsTexts::Note(it);
    _det.noteBox->SetActive(!note.empty());
    if (note.empty())
        return y;
    _det.note->SetText(note);
    _det.note->SetBold(blocked);
    _det.noteGround->SetColor(Mix(Thm().cinnabar, blocked ? 0.22f : 0.12f));
    // The 549 is the box's 576 less its insets of 15 and 12. A text 30 high makes a box of 46;
    // with y at 328.5 it starts at 338.5, and 384.5 is returned. Beyond 66 the text is cut with an
    // ellipsis.
    const float height = std::min(_det.note->PreferredHeight(549) + 16, 66.0f);
    PlaceTL(_det.noteBox, Left, y + 10, Width, height);
    return y + height + 10;
}

/// Two on a line, where both have room. Returns how many lines there are.
int ZelkW5EventsWin::PlaceFacts(size_t count)
{
    // Measures the texts and may move a fact from the right column to a line of its own.
    const float gap = ZelkW5Mobil::On() ? 13 : 8;    // a phone's letters grow into it
    const auto widthOf = [this](size_t i) { return std::ceil(_det.facts[i].first->PreferredWidth()); };
    float labelW[2] = {LabelW, LabelW};    // of each column: a long label pushes its values aside
    bool isNarrow = false;
    for (size_t i = 0; i < count; i++)
        labelW[i % 2] = std::max(labelW[i % 2], widthOf(i));
    // On a phone, a single fact too wide for its column changes the layout of all: a label of 80,
    // a gap of 13 and a value of 190 make 283, more than 277.
    for (size_t i = 0; i < count; i++)
        isNarrow |= ZelkW5Mobil::On() && labelW[i % 2] + gap + _det.facts[i].second->PreferredWidth() > FactW;
    int lines = 0;
    float end = 0;    // of the one on the left
    for (size_t i = 0; i < count; i++) {
        const Cell& fact = _det.facts[i];
        const float valueX = (isNarrow ? widthOf(i) : labelW[i % 2]) + gap;    // behind its own label there is most room for it
        // Of exactly two facts, the first may take 14 more: it then ends at 291, still short of
        // the second column at 299.
        const float wanted = valueX + fact.second->PreferredWidth(), usual = count == 2 && i == 0 ? FactW + 14 : FactW;
        const float width = isNarrow ? std::max(wanted, usual) : usual;
        // A wide fact on the right moves left so that it ends at Width: one 320 wide starts at 256
        // instead of 299.
        float x = i % 2 ? std::min(FactX, Width - width) : 0;
        // If it would now run into the fact on its left, it goes to the next line. This cannot
        // happen to a left fact, as end is 0 then.
        if (x < end) {
            x = 0;
            lines++;
        }
        // The vertical position counts upwards, hence the minus signs; 264 is the top of the first
        // line, as in BuildDetailRows.
        fact.rect->SetPosition({Left + x, -264 - FactStep * float(lines)});
        fact.first->Box().SetWidth(valueX - gap);
        PlaceTL(&fact.second->Box(), valueX, 0, width - valueX, 20);
        end = i % 2 ? 0 : std::min(wanted, width);
        // A line is complete after a fact on the right or after the last one. Three facts without
        // a move give 2 lines; if the second has to move down, they give 3.
        lines += i % 2 || i + 1 == count;
    }
    return lines;
}

// Takes the height where the facts ended and returns where the rewards end, or the same height
// when there are none.
float ZelkW5EventsWin::ShowRewards(const EvItem& it, float y)
{
    const auto rewards = ZelkW5EventsTexts::Rewards(it);
    _det.rewardCaption->MyNode().SetActive(!rewards.empty());
    _det.rewardRow->SetActive(!rewards.empty());
    float x = 0;
    for (size_t i = 0; i < _det.rewards.size(); i++) {
        const Cell& cell = _det.rewards[i];
        if (i >= rewards.size()) {
            cell.rect->SetActive(false);
            continue;
        }
        ZelkW5Pieces::SetDrawn(cell.picture, rewards[i].Icon);
        cell.first->SetText(rewards[i].Value);
        cell.second->SetText(rewards[i].Label);
        // A value without a label is centred: its text is 18 high, so in a cell of 48 it starts at
        // 15.
        PlaceTL(&cell.first->Box(), 49, rewards[i].Label.empty() ? RewardHeight() / 2 - 9 : 6);
        const float width = std::max(cell.first->PreferredWidth(), cell.second->PreferredWidth()) + 61;
        // A reward that does not fit is hidden and takes no room, so a narrower one after it can
        // still appear. After two of 250, x is 516: one of 100 is left out, while one of 60 ends
        // exactly at 576.
        cell.rect->SetActive(x + width <= Width);
        PlaceTL(cell.rect, x, 0, width, RewardHeight());
        x += x + width <= Width ? width + 8 : 0;
    }
    // Moves up by half of what the letters gain, so the caption's middle stays where it was.
    PlaceTL(&_det.rewardCaption->Box(), Left, y + 10 - (F(11) - 11) / 2);
    PlaceTL(_det.rewardRow, Left, y + 28);
    return rewards.empty() ? y : y + 28 + RewardHeight();
}

void ZelkW5EventsWin::ShowSessions(const EvItem& it, DateTime now, float y)
{
    const auto sessions = ZelkW5EventsTexts::Sessions(it, now);
    // Follows the rewards, but no lower than leaves room for the buttons: the row starts 18 below
    // the top and is 56 high, so it ends at least 10 above them.
    const float top = std::min(y + 12, DetailHeight() - 128);
    _det.sessionCaption->MyNode().SetActive(!sessions.empty());
    _det.sessionRow->SetActive(!sessions.empty());
    PlaceTL(&_det.sessionCaption->Box(), Left, top - (F(11) - 11) / 2);
    PlaceTL(_det.sessionRow, Left, top + 18);
    // A single session on a phone takes the whole width; two must keep to 284 each.
    const float width = ZelkW5Mobil::On() && sessions.size() == 1 ? Width : 284;    // larger letters take more
    for (size_t i = 0; i < _det.sessions.size(); i++) {
        const Cell& cell = _det.sessions[i];
        cell.rect->SetActive(i < sessions.size());
        if (i >= sessions.size())
            continue;
        cell.rect->SetWidth(width);
        cell.second->Box().SetWidth(width - 24);
        const bool live = sessions[i].Live;
        cell.first->SetText(sessions[i].Time);
        cell.first->SetColor(live ? Color() : Thm().txt);
        cell.second->SetText(sessions[i].Status);
        Edge(cell.edges, live ? ZelkW5EventsModel::H("#ff9a6c") : FaintLine);
        cell.picture->SetColor(live ? Mix(Thm().cinnabar, 0.16f) : Mix(Color(), 0.03f));
        cell.glow->SetAlpha(live ? 0.25f : 0);
    }
}

// Sets the buttons for the event. What the main button says here must match what OnMainButton
// does, as both treat the kind Original separately.
void ZelkW5EventsWin::ShowButtons(const EvItem& it, DateTime now)
{
    const bool plain = it.Kind == EvKind::Original;
    // These two open another window. Their button is a mere outline on the card but becomes the
    // golden main button here.
    const bool leadsOn = it.BtnKind == EvBtn::Line && (it.Act == EvAct::Veldran || it.Act == EvAct::Siege);
    const std::string label = plain ? ZelkW5EventsModel::T("BTN_DETAIL") : it.Btn;
    _det.main->MyNode().SetActive(!label.empty());
    _det.main->Set(label, plain || leadsOn ? EvBtn::Gold : it.BtnKind);
    // Reads the kind that Set has just stored, so it has to come after it.
    _det.mainGlow->SetEnabled(!label.empty() && _det.main->kind == EvBtn::Gold);

    // Without a start, or with a past one, the comparison is false and the button is shown as off.
    _det.remind->Set(ZelkW5EventsModel::T(IsReminded(it) ? "BTN_REMINDED" : "BTN_REMIND"),
                     it.Start > now ? EvBtn::Line : EvBtn::Off);
    _det.remind->MyNode().SetActive(it.Kind != EvKind::Extra);
    _det.guide->MyNode().SetActive(it.Kind != EvKind::Extra);
}

// An Original event opens its activity whatever its Act says; anything else, null included, goes
// to DoAct.
void ZelkW5EventsWin::OnMainButton()
{
    if (const EvItem* const it = Selected(); it && it->Kind == EvKind::Original)
        OpenActivity(*it);
    else
        DoAct(it);
}

std::string ZelkW5EventsWin::DetTitle() const { return ZelkW5Pieces::TextOf(_det.name); }
std::string ZelkW5EventsWin::DetCountdown() const { return _det.countdownLabel->ShownText() + " " + _det.countdown->ShownText(); }
std::string ZelkW5EventsWin::DetPrimary() const { return _det.main->label->ShownText(); }
// Reads the texts as they are displayed, such as "label: value" for a fact, and not the event's
// data. Sessions and rewards are joined by a space instead.
std::vector<std::string> ZelkW5EventsWin::DetFacts() const { return TextsOf(_det.facts, ": "); }
std::vector<std::string> ZelkW5EventsWin::DetSessions() const { return TextsOf(_det.sessions, " "); }
std::vector<std::string> ZelkW5EventsWin::DetRewards() const { return TextsOf(_det.rewards, " "); }

}
