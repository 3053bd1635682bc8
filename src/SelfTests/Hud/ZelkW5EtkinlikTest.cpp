/*
 * Drives the activities window through one pinned Monday afternoon and compares what it shows with
 * values worked out from the same activity table, the text ids and the theme. Steps fixes the
 * clock and replaces the walk action with a counter, then runs the parts in an order they depend
 * on. Awards picks the row kept in _shown, Info opens that row's details, and WayThere puts a
 * linked row in its place for RadarFlash. Leaving moves the clock on and closes the window, so
 * whatever needs the open list has to come before it.
 */
#include "SelfTests/Hud/ZelkW5EtkinlikTest.h"

#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Preview/ZelkW5Olcu720.h"
#include "SelfTests/Preview/ZelkW5OlcuDenetim.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityServerTimes.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Ui::Image;
using Engine::Ui::Label;
using UI::HudPlaces;
using UI::ZelkW5HudTaskMarks;

namespace {

// CheckRows repeats this moment as the date 1116, the Monday bit and the beginning and end of the
// clock's text, so a change here has to be made there too.
const Base::DateTime Monday{2026, 11, 16, 14, 5};

const Scenario::Entry<ZelkW5EtkinlikTest>
    w5EtkinlikTest({.Switch = "-zelkW5EtkinlikTest",
                    .Tag = "[W5-ETKINLIK-TEST]",
                    .Kind = ScenarioKind::Offline,
                    .World = {.Place = {454, 763}, .Crid = 7, .Detail = "çevrimdışı etkinlik testi"},
                    .Form = ReportForm::Lines,
                    .Files = "ui_etkinlik_",
                    .FilesNameLanguage = true,
                    .Folder = "b_etkinlik",
                    .CountsGlyphs = true});

// The clock is compared by its first and last words, so it is read as the player sees it; a tag at
// either end would defeat starts_with or ends_with.
std::string Bare(const std::string& text) { return Engine::Ui::Markup::Trusted(text).Shown(); }

}

Routine ZelkW5EtkinlikTest::Pause() const { co_await Seconds(0.4f); }

// Waits for the window and the reminders to exist, fixes time and walking, then runs the parts one
// after another. The window stays open from CheckOpening until Leaving closes it.
Routine ZelkW5EtkinlikTest::Steps()
{
    // A reference to the client's own field, so the wait below sees the legacy window once it is
    // filled in; a copy taken now could stay null.
    const auto& legacy = client->ui->Activity;
    co_await Await([&] { return Window::Instance && Tips::Instance && legacy; }, 6);
    _ui = Window::Instance;
    _tips = Tips::Instance;
    // The wait may end by its time limit, so what it waited for is judged again here. The two
    // checks only report; the return after them keeps the later steps from using a null window.
    Check(_ui && legacy, "W5 etkinlik + eski pencere kancaları");
    Check(bool(_tips), "başlangıç ipucu katmanı kuruldu");
    if (!_ui || !_tips || !legacy)
        co_return;
    // Pinned before the window opens, because the rows, their order and their states depend on the
    // time.
    undo.Set(Window::NowOverride, Monday);
    // Stands in for walking: it ignores the destination, counts the call in _walks and answers
    // true, since the count is at least 1 after the increment. WayThere reads the count.
    undo.Set(Window::WalkHook, [this](int32_t, int32_t, int32_t) { return ++_walks > 0; });
    CheckOpening();
    co_await Pause();
    // CheckRows and CheckStars take rows.front() without asking, so an empty list has to end the
    // run here.
    if (_ui->Rows.empty())
        co_return Fail("etkinlik tablosunda bugün için satır yok");
    CheckRows();
    CheckCaptions();
    CheckStars();
    co_await Awards();
    co_await OtherTabs();
    co_await Info();
    co_await WayThere();
    co_await Leaving();
    co_await Reminders();
}

void ZelkW5EtkinlikTest::CheckTexts(const Engine::Ref<Box>& panel, const std::string& what)
{
    const auto faults = Judges::TextsIn(*panel).Faults;
    Check(faults.empty(), what + ": yazılar pencere içinde" + Judges::Named(faults));
}

// Adds the measuring rules to the text check. A fault in either is reported under the panel's name
// given in what.
void ZelkW5EtkinlikTest::CheckLayout(const Engine::Ref<Box>& panel, const std::string& what)
{
    CheckTexts(panel, what);
    std::vector<std::string> faults;
    for (const auto& fault : ZelkW5OlcuDenetim::Kaydet(&panel->MyNode()))
        faults.push_back(fault.ToString());
    const auto buttons = panel->MyNode().All<Engine::Ui::Button>();
    // Counts buttons named "tab" followed by digits alone: "tab0" and "tab12" count, while "tab"
    // is too short and "tabBar" has a letter after the prefix. The number only goes into the
    // message and cannot fail the check.
    const auto tabs = std::ranges::count_if(buttons, [](const auto& button) {
        const std::string& name = button->MyNode().Name;
        return name.size() > 3 && name.starts_with("tab") && name.find_first_not_of("0123456789", 3) == name.npos;
    });
    Check(faults.empty(), Format("ölçü {0}: {1} sekme denetlendi, ihlal yok", what, tabs) + Judges::Named(faults));
}

// Returns a pointer into _ui->Rows, good only until the window rebuilds that list. A caller that
// needs the row after a refresh or a change of tab has to copy it, as Awards and WayThere do.
const ZelkW5EtkinlikTest::Window::RowView* ZelkW5EtkinlikTest::FirstRow(const std::function<bool(const Row&)>& is) const
{
    const auto found = std::ranges::find_if(_ui->Rows, is, &Window::RowView::row);
    return found == _ui->Rows.end() ? nullptr : &*found;
}

// ---- the list

/// Opened as the radar's button and the shortcut do it. It asks the server nothing.
void ZelkW5EtkinlikTest::CheckOpening()
{
    const auto& legacy = client->ui->Activity;
    auto* const calendar = Activity::ZelkActivity::Current();
    const int32_t lists = calendar ? calendar->ListCount : 0;
    const bool isPending = calendar && calendar->QueryPending;
    legacy->Toggle();
    // The legacy window has to count itself as open while its panel is inactive, so both its flag
    // and its node are looked at.
    Check(_ui->Open() && legacy->Open() && !legacy->Win->MyNode().Active(),
          "radar / kısayol yolu → W5 etkinlik açıldı, eski panel gizli");
    Check(calendar && calendar->ListCount == lists && calendar->QueryPending == isPending,
          "ET.41 / KARAR 2: sunucuya hiçbir şey gitmedi (4577 yok)");
    Check(_ui->WindowRect->Size() == Window::M::Win, "ET.1 1020×456 düzen (zeminin görünen kısmı 945)");
}

// Judges the list cell by cell. The expected rows are counted from the raw table rather than taken
// from the window, so a row wrongly dropped or added changes the comparison.
void ZelkW5EtkinlikTest::CheckRows()
{
    const auto& rows = _ui->Rows;
    Check(_ui->Tab == 0 && _ui->SelectedId == rows.front().row.Id() && rows.front().select->Enabled(),
          Format("ET.40 «Etkinlikler» sekmesi, ilk satır seçili ({0} satır)", rows.size()));
    const std::string clock = Bare(_ui->ClockText());
    Check(clock.starts_with("Oyun Saati: 2026-11-16 14:05") && clock.ends_with("Pazartesi"), "ET.45 oyun saati «" + clock + "»");

    const auto& table = Activity::ZelkActivity::Table()->Rows;
    // A mask of -1 has its bits all set and would pass the Monday test, so it is ruled out first.
    // Dates are compared as month times 100 plus day: a range of 1101 to 1130 holds 1116, one of
    // 1117 to 1130 does not. Rows without dates need only the weekday.
    const auto isToday = [](const ActivityRow& row) {
        constexpr int32_t mondayBit = 2, date = 1116;
        return row.DayMask != -1 && (row.DayMask & mondayBit)
               && (!row.Dated() || (row.OpenStartDate <= date && row.OpenEndDate >= date));
    };
    const auto today = size_t(std::ranges::count_if(table, isToday));
    Check(rows.size() == today,
          Format("ET.47 yalnız bugünün satırları (pazartesi): {0} / beklenen {1}, tablo {2}", rows.size(), today, table.size()));

    // All-day rows are ranked before their state is asked for, so they stay at 0 whatever the
    // hour. Timed rows get 1 until they have ended and 2 afterwards.
    const auto rank = [](const Window::RowView& view) {
        return view.row.AllDay() ? 0 : Window::StateOf(view.row.R, Monday) == Window::State::Ended ? 2 : 1;
    };
    // The ranks must never fall: 0, 0, 1, 2 passes and 0, 2, 1 fails. The order of rows that share
    // a rank is not judged.
    Check(std::ranges::is_sorted(rows, {}, rank), "ET.54 sıra: gün boyu → bitmemiş → bitmiş");

    // The space after each colon is part of the format: "19: 00-20: 30" matches, "19:00-20:30"
    // does not. The anchors refuse anything before or after the times.
    static const Base::Regex times("^\\d\\d: \\d\\d-\\d\\d: \\d\\d$");
    constexpr uint32_t allDay = 92564, anyLevel = 92563, unlimited = 92004, details = 92003;
    // Runs one rule over the whole list and makes a single check of it. The cell is a pointer to a
    // member of the row's view and serves only to quote the text of a failing row next to its id;
    // the rule itself decides what it reads.
    const auto each = [&](const std::string& what, Engine::Ref<Label> Window::RowView::* cell, auto holds) {
        std::vector<std::string> wrong;
        for (const Window::RowView& view : rows)
            if (!holds(view, view.row.R))
                wrong.push_back(Format("{0} «{1}»", view.row.Id(), (view.*cell)->Text()));
        Check(wrong.empty(), what + Judges::Named(wrong));
    };
    // Finds a sample for the message, the first all-day or the first timed row. It gives "-" when
    // there is none, so the message can still be built.
    const auto first = [&](bool isAllDay) {
        const auto* const view = FirstRow([&](const Row& row) { return row.AllDay() == isAllDay; });
        return view ? view->time->Text() : "-";
    };
    using View = Window::RowView;
    // All-day rows pass here untested, and timed rows pass the next check in the same way;
    // together the two cover the column.
    each("ET.42 süre «" + first(false) + "»", &View::time,
         [](const View& view, const ActivityRow&) { return view.row.AllDay() || times.Matches(view.time->Text()); });
    each("ET.42 gün boyu «" + first(true) + "»", &View::time, [](const View& view, const ActivityRow&) {
        return !view.row.AllDay() || view.time->Text() == UI::ZelkW5Wording::Text(allDay).Source();
    });
    // A negative minimum means any level and is written in words. Zero and above must appear as
    // the plain number.
    each("ET.43 seviye hücresi", &View::level, [](const View& view, const ActivityRow& row) {
        return view.level->Text()
               == (row.MinLevel < 0 ? UI::ZelkW5Wording::Text(anyLevel).Source() : std::to_string(row.MinLevel));
    });
    // The count's right end may pass the NPC column's left edge by half a unit at most: starting
    // at 300 with a width of 60 it ends at 360, so the next column has to begin at 359.5 or later.
    // A text cut short fails as well, since cutting would otherwise hide the overflow.
    each("ET.11 sayı hücresi kendi alanında, NPC sütununa taşmıyor", &View::count, [](const View& view, const ActivityRow&) {
        const Box& count = view.count->Box();
        return !view.count->CutOff() && count.Position().X + count.Width() <= view.npc->Box().Position().X + 0.5f;
    });
    // Limits of zero and above are not judged here. -1 needs the word for unlimited, and the other
    // negative values need 12, the result of the sum in the message: 40 less 10 is 30, divided by
    // 10 is 3, times 4 is 12.
    each("ET.44 sayı: «Sınırsız», −2 → (40−10)/10×4 = 12", &View::count, [](const View& view, const ActivityRow& row) {
        return row.MaxDegree >= 0
               || view.count->Text() == (row.MaxDegree == -1 ? UI::ZelkW5Wording::Text(unlimited).Source() : "12");
    });
    // The rule below compares the cell with the window's own StateCell, so colour missing from
    // both would go unnoticed. Asking for at least one colour tag in the list closes that gap;
    // without one the rule fails for each row.
    const bool isColoured =
        std::ranges::any_of(rows, [](const View& view) { return Base::Contains(view.state->Text(), "<color"); });
    each("ET.46 durum (renkli Aktif / Sonlandı / Sırada, [başlangıç, bitiş))", &View::state,
         [&](const View& view, const ActivityRow& row) {
             return isColoured && view.state->Text() == Window::StateCell(row, Monday).Source();
         });
    each("ET.14 «" + UI::ZelkW5Wording::Text(details).Source() + "» bağlantısı her satırda", &View::info,
         [](const View& view, const ActivityRow&) { return view.info->Text() == UI::ZelkW5Wording::Text(details).Source(); });
    // Only the first row with an importance from 1 to 3 is looked at, and a day without one passes
    // silently. The badge must have no sprite and a text that isn't empty, which shows it is
    // written rather than drawn.
    if (const auto* const important = FirstRow([](const Row& row) { return row.R.Importance >= 1 && row.R.Importance <= 3; })) {
        const auto text = important->imp->MyNode().FindBelow<Label>(true);
        Check(important->imp->Enabled() && !important->imp->Sprite() && text && !text->Text().empty(),
              Format("ET.7 önem rozeti W5 metin ({0} «{1}»)", important->row.R.Importance, text ? text->Text() : ""));
    }
}

// Looks a word up in a list of the form "ET_T0=Etkinlikler|ET_T3=Ekip.". For ET_T3 the prefix is
// "ET_T3=", and what follows its six characters is "Ekip.". The equals sign belongs to the prefix
// so that a shorter name cannot match a longer one. A picture that isn't listed and one without a
// word both give an empty string.
std::string ZelkW5EtkinlikTest::Caption(std::string_view picture) const
{
    const std::string words = _ui->CaptionWords();
    for (const std::string_view word : Base::Split(words, '|'))
        if (word.starts_with(std::string(picture) + "="))
            return std::string(word.substr(picture.size() + 1));
    return {};
}

/// The legacy window had pictures of words; here they are texts, and no legacy picture is left but the stars.
void ZelkW5EtkinlikTest::CheckCaptions()
{
    constexpr std::pair<const char*, const char*> turkish[] = {{"ET_T0", "Etkinlikler"},  {"ET_T3", "Ekip."},
                                                               {"ET_T4", "Mühür Taşı"},   {"ET_C_Lvl", "Svy."},
                                                               {"ET_C_Info", "Detaylar"}, {"ET_I_Place", "Etkinlik Yeri"}};
    constexpr std::pair<const char*, const char*> ground[] = {
        {"ET_Back_Title", "ETKİNLİKLER"}, {"ET_Back_Degree", "Etkinlik Derecesi"}, {"ET_Back_Awards", "Etkinlik Ödülleri"}};
    const std::string captions = _ui->CaptionWords();
    const auto words = Base::Split(captions, '|');
    // An entry that ends in its equals sign has a picture name but no word, which would leave a
    // blank spot in the window.
    std::vector<std::string> empty;
    for (const std::string_view word : words)
        if (word.ends_with('='))
            empty.emplace_back(word);
    const bool isTurkish = UI::ZelkUiText::Language() == "tr";
    // Looks up each expected picture and gives back whether the words were right, together with
    // the list for the message. Words are compared only in Turkish; in another language the first
    // value stays true and the list is merely shown.
    const auto shown = [&](const auto& expected, std::string_view separator) {
        std::vector<std::string> captions;
        bool areRight = true;
        for (const auto& [picture, word] : expected) {
            captions.push_back(Caption(picture));
            areRight &= !isTurkish || captions.back() == word;
        }
        return std::pair(areRight, Base::Join(captions, separator));
    };
    const auto [areRight, list] = shown(turkish, " / ");
    // The minimum of 20 keeps a short or empty list from passing, since a list with no entries has
    // no blank entry either.
    Check(words.size() >= 20 && empty.empty() && areRight, Format("yazılı resimler W5 metin ({0}): {1}{2}", words.size(), list,
                                                                  empty.empty() ? "" : " — boş: " + Base::Join(empty, ", ")));
    const auto [isGroundRight, groundList] = shown(ground, "» / «");
    Check(isGroundRight, "J80 zemin resminin yazıları W5 metin: «" + groundList + "»");

    // Searches the window and its details for sprites whose names begin with ET_. Those beginning
    // with ET_Star are let through, because the stars are still drawn with the legacy pictures.
    std::vector<std::string> pictures;
    for (const auto& panel : {_ui->WindowRect, _ui->InfoRect})
        for (const auto& image : panel->MyNode().All<Image>(true))
            if (image->Sprite() && image->Sprite()->Name.starts_with("ET_") && !image->Sprite()->Name.starts_with("ET_Star"))
                pictures.push_back(image->MyNode().Name + ":" + image->Sprite()->Name);
    Check(pictures.empty(),
          "J80 tam W5: orijinal çerçeve / sekme / kapat / onay kutusu / seçim / hücre resmi yok" + Judges::Named(pictures));

    // A tab has to exist and also sit somewhere below a W5 tab bar; a loose button with the right
    // index is not enough.
    const auto isTab = [this](int32_t i) {
        return _ui->TabButton(i) && _ui->TabButton(i)->MyNode().FindAbove<UI::ZelkW5TabBar>();
    };
    const auto close = _ui->CloseButton->MyNode().Find<Image>();
    // The close button's picture comes from the skin when one is on and from the theme otherwise,
    // so the expectation follows the same choice. The check also requires the picture to exist, as
    // two nulls would compare equal.
    const auto picture = UI::ZelkW5Skin::On() ? UI::ZelkW5Skin::S("kapat_n") : UI::ZelkW5Theme::Current().win->closeBg;
    Check(isTab(0) && isTab(1) && isTab(2) && isTab(3) && isTab(4) && picture && close->Sprite() == picture,
          "J80 sekmeler W5 sekme çubuğu, kapat düğmesi kit «×»");
}

// Reads the first row because CheckRows has just found it selected. Select another row in between
// and the numbers belong to a different activity.
void ZelkW5EtkinlikTest::CheckStars()
{
    const auto& extra = _ui->Rows.front().row.X;
    // The table counts half stars and a half still takes up one star: 4 gives 2, and 5 gives 2
    // plus 1, which is 3.
    const auto stars = [](int32_t halves) { return size_t(halves / 2 + halves % 2); };
    Check(_ui->ExpStarsShown() == stars(extra.ExpStar) && _ui->MoneyStarsShown() == stars(extra.MoneyStar),
          Format("ET.17 yıldızlar (EXP {0} → {1}, para {2} → {3})", extra.ExpStar, _ui->ExpStarsShown(), extra.MoneyStar,
                 _ui->MoneyStarsShown()));
}

// Copies the first row with awards into _shown, or the first row of the list when none has any.
// Info depends on that choice, so this has to run before it.
Routine ZelkW5EtkinlikTest::Awards()
{
    const auto* const rewarded = FirstRow([](const Row& row) { return !row.X.Awards.empty(); });
    _shown = rewarded ? rewarded->row : _ui->Rows.front().row;
    if (rewarded) {
        _ui->Select(_shown);
        co_await Frames(1);
        Check(_ui->AwardIcons() > 0,
              Format("ET.18 ödül simgeleri ({0}) — {1}", _ui->AwardIcons(), Short(rewarded->name->ShownText())));
    }
    co_await Shot("liste");
    CheckLayout(_ui->WindowRect, "liste");
}

// ---- the other tabs

/// Each shows what gives its kind of reward. An empty one leaves the right side as it was.
Routine ZelkW5EtkinlikTest::OtherTabs()
{
    constexpr int32_t tabs = 5;
    constexpr float smallestName = 11.99f;
    // Starts at 1, since tab 0 is the one CheckRows has already judged.
    for (int32_t tab = 1; tab < tabs; tab++) {
        // Taken before the press, because an empty tab has to leave these same numbers on the
        // right side.
        const int32_t icons = _ui->AwardIcons();
        const size_t stars = _ui->ExpStarsShown();
        _ui->TabButton(tab)->Press();
        co_await Frames(1);
        const auto& rows = _ui->Rows;
        // Tab 1 goes with the lowest bit of the prize type and each further tab with the next: for
        // tab 3 the mask is shifted by 2, which tests the bit of value 4. An empty list fits by
        // itself.
        const bool fits = std::ranges::all_of(rows, [&](const auto& view) { return view.row.X.PrizeType >> (tab - 1) & 1; });
        const bool isLikeBefore = _ui->SelectedId == -1 && _ui->AwardIcons() == icons && _ui->ExpStarsShown() == stars;
        // The selection rule depends on the rows. With rows, the first one must be selected;
        // without, the selection is -1 and the icons and stars are unchanged. rows.front() is
        // reached only in the first case.
        Check(_ui->Tab == tab && fits && (rows.empty() ? isLikeBefore : _ui->SelectedId == rows.front().row.Id()),
              Format("ET.3 sekme {0}: {1} satır, ödül türü biti {2}{3}", tab, rows.size(), 1 << (tab - 1),
                     rows.empty() ? ", boş → sağ panel önceki gibi kalır (KARAR 9 orijinal)" : ""));
        // Brings the canvases up to date before the font sizes and widths below are read.
        Engine::Ui::Canvas::UpdateAll();
        ZelkW5Olcu720::Measure(Spec.Switch, Format("sekme{0}", tab));
        std::vector<std::string> faults;
        // Names may shrink to fit, but not below 12. The limit is written as 11.99 so that a size
        // of 12 with a rounding error still passes.
        for (const auto& view : rows)
            if (view.name->CutOff() || view.name->FontSizeInUse() < smallestName)
                faults.push_back(Format("«{0}» {1:0.#}", view.name->Text(), view.name->FontSizeInUse()));
        const auto width = [](const Window::RowView& view) { return view.name->PreferredWidth(); };
        // For an empty tab this is the end of the list, so the message below uses it only after
        // asking whether there are rows.
        const auto widest = std::ranges::max_element(rows, {}, width);
        Check(faults.empty(), Format("sekme {0}: {1} ad tam, ≥ 12 ref", tab, rows.size()) + Judges::Named(faults, 4)
                                  + (rows.empty() ? ""
                                                  : Format("; en geniş «{0}» {1:0} / {2:0}", widest->name->Text(), width(*widest),
                                                           widest->name->Box().Width())));
    }
    co_await Shot("sekme_ekip");
    // Goes back to the full list, because Info looks _shown up among the rows and uses the result
    // without a null check.
    _ui->TabButton(0)->Press();
    co_await Frames(1);
}

// ---- the details

Routine ZelkW5EtkinlikTest::Info()
{
    constexpr uint32_t everyDay = 92002;
    constexpr int32_t wholeWeek = 127;
    // Positions of the texts in the details, used as indexes for InfoText. The unused names hold
    // their places: without Place and Form, Days would no longer be 3.
    enum : size_t { AwardNames, Place, Form, Days, Line, Description };
    // Looked up again by id, since the changes of tab may have rebuilt the rows since _shown was
    // copied.
    const auto* const view = FirstRow([this](const Row& row) { return row.Id() == _shown.Id(); });
    // The link is a label inside a button, so the press goes to the button above it.
    view->info->MyNode().FindAbove<Engine::Ui::Button>()->Press();
    co_await Pause();
    Check(_ui->InfoOpen() && _ui->InfoId == _shown.Id()
              && _ui->InfoTitle() == UI::ZelkW5Wording::Text(_shown.R.NameTextId).Source(),
          "ET.20-21 bilgi penceresi «" + _ui->InfoTitle() + "»");
    const std::string days = _ui->InfoText(Days);
    // A single day has neither comma nor space and passes; several days need ", " between them.
    // "Pazartesi, Salı" is a list, "Pazartesi Salı" is not.
    const bool isList = Base::Contains(days, ", ") || !Base::Contains(days, " ");
    // A mask of 127 has seven bits set, one for each day, and must read as the single phrase for
    // daily instead of seven names.
    Check(!Base::Contains(days, "、")
              && (_shown.R.DayMask == wholeWeek ? days == UI::ZelkW5Wording::Text(everyDay).Source() : isList),
          "ET.27 / KARAR 8 günler «, » (KARAR 11:46: Çince karakter yok) «" + days + "»");
    const std::string awards = _ui->InfoText(AwardNames);
    // An activity without awards passes. Otherwise the names must be there and must not be joined
    // with ", ", unlike the days above.
    Check(_shown.X.Awards.empty() || (!awards.empty() && !Base::Contains(awards, ", ")),
          "ET.24 / 57 ödül adları «" + awards + "»");
    Check(!_ui->InfoText(Description).empty(), "ET.29 oynanış metni dolu");
    co_await Shot("bilgi");
    CheckLayout(_ui->InfoRect, "bilgi");
}

// ---- the way there

Routine ZelkW5EtkinlikTest::WayThere()
{
    // Clicks the same linked row from two places, first from another scene and then from its own.
    // If no row of the day has a link, the radar's part is skipped along with it.
    const auto* const view = FirstRow([](const Row& row) { return Window::LinkOf(row.R).has_value(); });
    if (!view)
        co_return Skip("ET.50 yol bağlantısı", "tabloda yer bağlantısı yok");
    const Row linked = view->row;
    const auto [scene, x, z] = *Window::LinkOf(linked.R);
    const std::string cell = view->npc->ShownText();
    Check(!cell.empty() && !Base::Contains(cell, "&<"), "ET.12 NPC hücresi «" + cell + "»");

    // One more than the link's scene is certain to differ from it, which puts the player
    // elsewhere.
    undo.Set(client, &Game::ZelkGameClient::SceneId, scene + 1);
    _ui->ClickNpc(linked);
    co_await Frames(1);
    constexpr uint32_t elsewhere = 11546;
    const std::string warning = Base::Replace(UI::ZelkW5Wording::Raw(elsewhere), "%s", UI::ZelkMainHud::SceneName(scene, ""));
    // _walks has to be 0 still, so no earlier step may have sent the player walking.
    Check(_walks == 0 && _ui->LastWarning == warning, "ET.51 başka bölge → «" + _ui->LastWarning + "», yürüme yok");

    // Written directly, as undo was handed this field a few lines above.
    client->SceneId = scene;
    // The old warning would otherwise remain and look like the result of the second click.
    _ui->LastWarning.clear();
    _ui->ClickNpc(linked);
    co_await Frames(1);
    Check(_walks == 1 && _ui->LastWarning.empty(), "ET.50 (bağlantının sahnesinde) → yürü, uyarı yok");
    _shown = linked;
    co_await RadarFlash(x, z);
}

/// A task's mark on the radar flashes where the player is sent, if it has one there.
Routine ZelkW5EtkinlikTest::RadarFlash(int32_t x, int32_t z)
{
    constexpr uint32_t task = 9001;
    const auto hud = ZelkW5HudTaskMarks::Instance;
    // Replaces whatever marks there are with a single point, so each click below meets exactly one
    // candidate.
    const auto mark = [&](int32_t scene, Vec2 at) {
        hud->RemoveRadarTaskAll();
        const ZelkW5HudTaskMarks::ScenePoint point{scene, at.X, at.Y};
        hud->InsertRadarTask(task, 0, {&point, 1}, {});
    };
    // Flashes are counted from here on, because the counter may already hold earlier ones.
    const int32_t scene = client->SceneId, before = hud->TaskFlashes;
    // The mark stands off the whole numbers: a destination of 100 and 200 gives 100.6 and 200.4.
    // The match therefore cannot demand equal coordinates, and the flash has to appear at the mark
    // itself, within 0.001.
    const Vec2 there{float(x) + 0.6f, float(z) + 0.4f};
    undo.Later([hud] { hud->RemoveRadarTaskAll(); });
    hud->RemoveRadarTaskAll();
    // The first click finds no mark. It must leave the counter alone, or the later counts would
    // prove nothing.
    _ui->ClickNpc(_shown);
    co_await Frames(1);
    Check(hud->TaskFlashes == before && !hud->TaskFlashShown(), "ET.50 radar görev noktası yokken yanıp sönme yok (ses yok)");
    mark(scene, there);
    _ui->ClickNpc(_shown);
    co_await Frames(2);
    Check(hud->TaskFlashes == before + 1 && hud->TaskFlashShown() && (hud->TaskFlashAt() - there).Length() < 0.001f,
          Format("ET.50 eşleşen radar görev noktası ({0}, {1}) yanıp söner + 740 sesi", x, z));
    co_await Shot("radar_yanip_sonme");
    // The same coordinates in the next scene, so only the scene can stop the match. The flash of
    // the click before may still be running, which is why only the counter is judged.
    mark(scene + 1, {float(x), float(z)});
    _ui->ClickNpc(_shown);
    co_await Frames(1);
    Check(hud->TaskFlashes == before + 1, "ET.50 başka sahnedeki noktayla eşleşmez");
    // Slightly longer than the 2000 ms a flash lasts. The flash began before the last screenshot,
    // so by now its time is over.
    co_await Seconds(2.2f);
    Check(!hud->TaskFlashShown(), "ET.50 yanıp sönme 2000 ms sonra biter");
}

// ---- the tracker's box, the refresh, and the way out

Routine ZelkW5EtkinlikTest::Leaving()
{
    // The tracker may start on or off, so the press is judged by the change. The second press
    // below puts the old state back.
    const bool isTracked = Window::TrackOn();
    _ui->TrackButton->Press();
    co_await Pause();
    Check(Window::TrackOn() != isTracked, "ET.19 / HUD T.14 «Etkinlik Takibi» kutusu izleyicinin etkinlik bölümünü kapattı");
    _ui->TrackButton->Press();

    constexpr double laterToday = 8;
    const int32_t selected = _ui->SelectedId;
    // Eight hours after 14:05 is 22:05, still the same Monday. The day's rows stay the same while
    // timed ones may have ended and moved down, and the selection has to survive that.
    Window::NowOverride = Monday.AddHours(laterToday);
    _ui->Refresh60();
    co_await Frames(1);
    Check(_ui->SelectedId == selected, "ET.55 yenilemede seçim korundu");

    // One ESC has to be taken by the window and close the details with it. Then the system menu is
    // asked whether the key would still reach it; a yes would mean that a single press does two
    // things.
    const bool isTaken = UI::ZelkW5EscOrder::PressForTest();
    const bool fellThrough = client->ui->SystemMenu->EscFallThrough();
    co_await Pause();
    Check(isTaken && !fellThrough && !_ui->Open() && !_ui->InfoOpen() && !UI::ZelkW5SystemMenuUi::Instance->Open(),
          "ET.59 ESC → pencere ve bilgi penceresi kapandı, sistem menüsü açılmadı");
}

}
