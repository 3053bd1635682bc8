/*
 * Plays the server's part towards the achievements module and checks what the module and its
 * window make of each message. Steps waits for both, then takes either the live path, which only
 * watches a real server, or the offline one, which feeds invented records through Hear. The
 * offline steps build on each other: records stay in the module, _points carries the expected
 * total, and each step relies on the window being open or closed as the one before left it. So a
 * step can't be moved or dropped without looking at its neighbours.
 */
#include "SelfTests/Hud/ZelkW5AchTest.h"

#include "Base/Find.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/PlayerDataInitData.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using namespace Protocol::Game::FmiCmd;

namespace {

// Unix seconds from which the invented finishing times count. Later steps add larger offsets, so
// that what they finish is newer than what Overview finished.
constexpr int64_t Then = 1763300000;
constexpr uint32_t LockedName = 77063, LockedDescription = 77064;

// The live switch is spelled out again in Steps, which picks its path by it; both spellings must
// stay equal.
const Scenario::Entry<ZelkW5AchTest> w5AchTest({.Switch = "-zelkW5AchTest",
                                                .Tag = "[W5-BASARIM-TEST]",
                                                .Kind = ScenarioKind::Offline,
                                                .LiveSwitch = "-zelkW5AchLive",
                                                .World = {.Detail = "çevrimdışı başarım testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "ui_basarim_",
                                                .FilesNameLanguage = true,
                                                .Folder = "b_basarim",
                                                .CountsGlyphs = true});

std::string Text(uint32_t id) { return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id)).Shown(); }

}

Routine ZelkW5AchTest::Steps()
{
    // The wait can run out with one of them still missing, hence the check and the early return
    // before anything is dereferenced.
    co_await Await([] { return Window::Instance && Module::Main(); }, 6);
    _ui = Window::Instance;
    _module = Module::Main();
    Check(_ui && _module, "başarım penceresi + ZelkAchievements kuruldu");
    if (!_ui || !_module)
        co_return;
    co_await Seconds(1);
    // Branches off before the first Hear, so that no invented record mixes with what a real server
    // tells.
    if (Engine::Application::HasArgument("-zelkW5AchLive"))
        co_return co_await Live();
    CheckTables();
    co_await Overview();
    co_await Tabs();
    co_await Completion();
    co_await PointsOfServer();
    co_await LongestText();
    UnknownId();
    co_await Guide();
    co_await UntypedIsNewest();
    co_await Closing();
}

/// Whatever the tables in force hold: each rating begins at its own points.
void ZelkW5AchTest::CheckTables()
{
    const auto& rows = Module::Rows();
    int32_t points = 0;
    for (const Row& row : rows)
        points += row.Point;
    // A condition below 0 is open without a record, as CheckPage expects too; 0 needs a record
    // from the server. These counts are only reported, since they depend on the tables in force.
    const auto open = std::ranges::count_if(rows, [](const Row& row) { return row.Condition < 0; }),
               scripted = std::ranges::count(rows, 0, &Row::Condition);
    Check(!Module::TableError && !rows.empty(), Format("Achievement.bin: {0} satır, toplam puan {1}", rows.size(), points));
    Step(Format("CONDITION −1 {0}, 0 {1}", open, scripted));

    const auto& steps = Module::Rating();
    std::vector<std::string> texts, probes;
    // The first rating has to begin at 0. Its lower probe is then -1 and is skipped, so i - 1
    // below never falls under the first step.
    bool isRight = !steps.empty() && steps.front().first == 0;
    for (size_t i = 0; i < steps.size(); i++) {
        texts.push_back(Format("{0}→{1}", steps[i].first, steps[i].second));
        // Probes both sides of each border: for a rating that begins at 100, 99 must still give
        // the previous text and 100 its own.
        for (const int32_t probe : {steps[i].first - 1, steps[i].first})
            if (probe >= 0) {
                probes.push_back(Format("{0}→{1}", probe, Module::RatingText(probe)));
                isRight &= Module::RatingText(probe) == steps[probe < steps[i].first ? i - 1 : i].second;
            }
    }
    Check(!steps.empty(), "AchievementTxt.bin: " + Base::Join(texts, " "));
    Check(isRight, "değerlendirme sınırları: " + Base::Join(probes, " "));
}

// ---- what is said, and what is seen

void ZelkW5AchTest::Hear(uint16_t cmd, const std::vector<State>& records, int32_t points) const
{
    // Builds the records into bytes and feeds them in as a message. The points go out as 16 bits,
    // so a total has to fit in 0 to 65535. Callers without a total leave 0xFFFF, and Overview then
    // expects the module to add up the finished rows itself.
    Feed(cmd, uint16_t(points), 0xFFFF, 0xFFFF, Module::Build(records));
}

Routine ZelkW5AchTest::Toggle() const
{
    // The pause lets the opening or closing transition end before the caller looks. Closing calls
    // the window's own Toggle where it wants to look during the transition.
    _ui->Toggle();
    co_await Seconds(0.6f);
}

Routine ZelkW5AchTest::ShowPage(int page) const
{
    _ui->ShowPage(page);
    co_await Frames(1);
}

Routine ZelkW5AchTest::PressButton()
{
    // A missing button fails the check but doesn't stop the run; the caller's check for an open
    // window then fails as well.
    const auto button = UI::PlayerActionButton::Of("BN_ACHIEVE");
    Check(bool(button), "minimap BN_ACHIEVE düğmesi var");
    if (button)
        co_await Hands::Click(button);
    co_await Seconds(0.6f);
}

std::vector<std::string> ZelkW5AchTest::Lines(std::string_view state) const
{
    // A row's text has its fields parted by bars. An empty state leaves "|" as the pattern, which
    // keeps each row that has a bar.
    std::vector<std::string> lines = _ui->RowsText();
    std::erase_if(lines, [&](const std::string& line) { return !Base::Contains(line, Format("|{0}", state)); });
    return lines;
}

std::string ZelkW5AchTest::LineOf(int32_t id) const
{
    // The bar belongs to the prefix: without it, id 1 would also match the line of id 12. The
    // row's page has to be shown first; an empty result means that the row isn't among the lines.
    for (const std::string& line : Lines())
        if (line.starts_with(Format("{0}|", id)))
            return line;
    return {};
}

// Takes the first match in table order and points into the module's rows. It knows only records
// already heard, so two calls with the same condition and no Hear in between give the same row.
const ZelkW5AchTest::Row* ZelkW5AchTest::FirstNew(const std::function<bool(const Row&)>& is) const
{
    for (const Row& row : Module::Rows())
        if (!_module->State(row.Id) && is(row))
            return &row;
    return nullptr;
}

/// Done ones first, then open ones, in the module's order.
void ZelkW5AchTest::CheckPage(int32_t type)
{
    const auto rows = _module->OfType(type);
    const std::vector<std::string> lines = Lines();
    bool isRight = rows.size() == lines.size();
    // Orders the states as the page should: done 0, open 1, anything else 2. Sorted pages read
    // like 0, 0, 1, 2, and the order check below needs no more than that.
    const auto rank = [](const std::string& line) {
        return Base::Contains(line, "|tamam|") ? 0 : Base::Contains(line, "|açık|") ? 1 : 2;
    };
    // Stops at the first mismatch. As isRight starts out false when the sizes differ, lines[i]
    // can't run past the end.
    for (size_t i = 0; isRight && i < rows.size(); i++) {
        // A row counts as open by its condition or by having a record, done or not. One with
        // condition 0 and no record must therefore show as locked.
        const bool isOpen = rows[i]->Condition < 0 || _module->State(rows[i]->Id);
        isRight = lines[i].starts_with(Format("{0}|", rows[i]->Id)) && (rank(lines[i]) < 2) == isOpen;
    }
    Check(std::ranges::is_sorted(lines, {}, rank),
          Format("sekme {0} (tür {1}): {2} satır, önce bitenler", _ui->Page, type, lines.size()));
    Check(isRight, Format("sekme {0} (tür {1}): {2} satır, tamam {3}, açık {4}, kilitli {5} — sıra / kilit", _ui->Page, type,
                          lines.size(), Lines("tamam").size(), Lines("açık").size(), Lines("kilitli").size()));
}

// ---- the window

/// Two of each type are done, and one is under way.
Routine ZelkW5AchTest::Overview()
{
    constexpr int64_t hour = 3600;
    std::vector<State> records;
    for (const int32_t type : Module::TabTypes)
        for (size_t left = 2; const Row& row : Module::Rows())
            if (row.Type == type && left > 0 && left--) {
                // Each record is an hour later than the one before, the first at Then itself. No
                // two share a time, so which ones are the newest is settled.
                records.push_back({.Id = row.Id, .Done = true, .Time = Then + hour * int64_t(records.size())});
                _points += row.Point;
            }
    // Taken before the unfinished records join the list, because the total bar below must count
    // finished ones only.
    const size_t done = records.size();
    // Nothing has been heard yet, so FirstNew alone would offer rows that are already in the list.
    // This keeps them out, and so keeps _scripted from being the same row as _counted.
    const auto isNew = [&](const Row& row) { return !Base::FindBy(records, &State::Id, row.Id); };
    // A target of at least 2 makes half of it at least 1 and still below the target: 5 gives a
    // progress of 2. Tabs looks for that number in the description.
    _counted = FirstNew([&](const Row& row) { return isNew(row) && row.Target[0] >= 2; });
    if (_counted)
        records.push_back({.Id = _counted->Id, .Progress = {_counted->Target[0] / 2}});
    _scripted = FirstNew([&](const Row& row) { return isNew(row) && row.Condition >= 0; });
    // A bare record, neither done nor with progress, is enough to open a row that would otherwise
    // be locked.
    if (_scripted)
        records.push_back({.Id = _scripted->Id});
    // One message carries all the records and serves as the full list, so ListReceived must be set
    // after it.
    Hear(FMI_STOC_ACHIEVEMENT_UPDATE, records);
    Check(_module->ListReceived && _module->Points() == _points,
          Format("13240: {0} kayıt, puan (bitenlerin toplamı) {1} = {2}", records.size(), _module->Points(), _points));

    co_await PressButton();
    Check(_ui->Open() && _ui->Page == 0, "BN_ACHIEVE → başarım penceresi, genel bakış sayfası");
    // The module gives the id of a text, which is resolved here. The check also wants it not to be
    // empty, or two missing texts would pass as equal.
    const std::string rating = Text(uint32_t(Module::RatingText(_points)));
    Check(_ui->PointsText() == std::to_string(_points) && !rating.empty() && _ui->RatingText() == rating,
          "Puanı " + _ui->PointsText() + ", Değeri '" + _ui->RatingText() + "'");
    Check(_ui->BarText(Window::AllTypes) == Format("{0}/{1}", done, Module::Rows().size()),
          "toplam çubuk " + _ui->BarText(Window::AllTypes));
    for (const int32_t type : Module::OverviewTypes) {
        // Expected numbers come from the module's own count, so this checks that the bar agrees
        // with the module, not the counting itself.
        const auto [itsDone, all] = _module->Count(type);
        Check(_ui->BarText(type) == Format("{0}/{1}", itsDone, all), Format("tür {0} çubuğu {1}", type, _ui->BarText(type)));
    }
    Check(Lines("tamam").size() == 2, Format("son başarılar: {0} kart (en yeni 2)", Lines("tamam").size()));
    co_await Shot("genel");
}

Routine ZelkW5AchTest::Tabs()
{
    for (int page = 1; page <= std::ssize(Module::TabTypes); page++) {
        // Page 0 is the overview, so page 1 shows the first tab type and the index is one less
        // than the page.
        const int32_t type = Module::TabTypes[size_t(page - 1)];
        co_await ShowPage(page);
        CheckPage(type);
        // Which rows are locked depends on the tables, so a page without any is passed over, and
        // otherwise the first one stands for the rest.
        if (const auto locked = Lines("kilitli"); !locked.empty())
            Check(Base::Contains(locked[0], Text(LockedName)) && Base::Contains(locked[0], Text(LockedDescription)),
                  "kilitli satır 77063/77064: '" + locked[0] + "'");
        // Both remembered rows may be null if no row fitted, and each is looked for only on the
        // page of its own type. A "&00" in the line would mean that the progress wasn't put into
        // the text.
        if (_counted && _counted->Type == type) {
            const std::string line = LineOf(_counted->Id);
            Check(Base::Contains(line, "|açık|") && Base::Contains(line, std::to_string(_counted->Target[0] / 2))
                      && !Base::Contains(line, "&00"),
                  "sayaçlı başarım ilerlemesi açıklamada: '" + line + "'");
        }
        if (_scripted && _scripted->Type == type)
            Check(Base::Contains(LineOf(_scripted->Id), "|açık|"),
                  "betikle açılan (CONDITION 0 + kayıt) açık: '" + LineOf(_scripted->Id) + "'");
        if (page == 1 || (_counted && _counted->Type == type))
            co_await Shot(Format("tur{0}", type));
    }
    // Leaves the window closed, which Completion needs: its hint is for something finished while
    // nobody is looking.
    co_await Toggle();
}

/// One is done while the window is closed: a button tells of it.
Routine ZelkW5AchTest::Completion()
{
    const Row* const next = FirstNew([](const Row& row) { return row.Type > 0; });
    if (!next)
        co_return Fail("bitirilecek başarım kalmadı");
    // Raised before the message, because the message carries the new total. It equals the sum of
    // the finished rows, so both ways of counting agree here.
    _points += next->Point;
    Hear(FMI_STOC_ACHIEVEMENT_FULFILL, {{.Id = next->Id, .Done = true, .Time = Then + 99999}}, _points);
    co_await Frames(1);
    Check(_ui->HintShown() && _module->Points() == _points, Format("13241 → ipucu simgesi, puan {0}", _module->Points()));
    // Read before the click, which hides the hint.
    const std::string tip = _ui->HintTip().Shown();
    Check(Base::Contains(tip, Text(uint32_t(next->NameId))), "ipucu 77137: '" + tip + "'");
    co_await Shot("ipucu");
    co_await Hands::Click(_ui->HintRect);
    // Gives the window time to open. It stays open from here until the guide message closes it.
    co_await Seconds(0.6f);
    Check(_ui->Open() && !_ui->HintShown() && _ui->Page == 0 && _ui->PointsText() == std::to_string(_points),
          "ipucu tıkı → pencere (genel bakış), ipucu gizli");
    co_await Shot("ipucu_sonrasi");
}

/// What the server counts is right, whatever the rows add up to.
Routine ZelkW5AchTest::PointsOfServer()
{
    constexpr int32_t points = 150;
    Protocol::Game::PlayerDataInitData sheet;
    sheet.AchievementNum = points;
    // Goes in as bytes, the way the module takes a player's data, so the reading of the field is
    // tested too.
    _module->FeedInitData(Protocol::Game::ArchiveExtensions::ToBytes(sheet));
    co_await Frames(2);
    // From here on the module's points no longer follow _points: the server's 150 must win over
    // the sum of the finished rows, in the number and in the rating alike.
    Check(_module->ServerPoints == points && _ui->PointsText() == "150"
              && _ui->RatingText() == Text(uint32_t(Module::RatingText(points))),
          "InitData m_dwAchievementNum → Puanı " + _ui->PointsText() + ", Değeri '" + _ui->RatingText() + "' (77068, en uzun)");
    co_await Shot("uzun_deger");
}

Routine ZelkW5AchTest::LongestText()
{
    // Rows of type 0 have no page to be shown on, so they count as length 0 and lose to a row with
    // a description.
    const auto length = [](const Row& row) { return row.Type > 0 ? Text(uint32_t(row.DescId)).size() : 0; };
    const Row& longest = *std::ranges::max_element(Module::Rows(), {}, length);
    // A row still unknown gets a bare record, since a locked one would show the locked text
    // instead of its own description. An existing record is left as it is.
    if (!_module->State(longest.Id))
        Hear(FMI_STOC_ACHIEVEMENT_UPDATE, {{.Id = longest.Id}});
    // The position among the tab types plus one is the page, as page 0 is the overview: the third
    // type is on page 4 - 1 = 3.
    co_await ShowPage(int(std::ranges::find(Module::TabTypes, longest.Type) - std::begin(Module::TabTypes)) + 1);
    _ui->ScrollTo(longest.Id);
    co_await Frames(1);
    const std::string line = LineOf(longest.Id);
    Check(!line.empty() && !Base::Contains(line, "|kilitli|"),
          Format("en uzun açıklama ({0}, {1} karakter) ekranda", longest.Id, length(longest)));
    co_await Shot("uzun_aciklama");
}

void ZelkW5AchTest::UnknownId()
{
    constexpr int32_t unknown = 9999;
    const Row* const behind = FirstNew([](const Row& row) { return row.Type > 0; });
    if (!behind)
        return Fail("kaydı olmayan başarım kalmadı");
    // The order matters: the unknown id comes first, and the real one behind it must stay without
    // a record, which shows that the module stops reading there. The other way round, the real one
    // would be taken in before the stop.
    Hear(FMI_STOC_ACHIEVEMENT_UPDATE, {{.Id = unknown}, {.Id = behind->Id}});
    Check(!_module->State(behind->Id), Format("tabloda olmayan kimlik 9999 → sonraki kayıt ({0}) işlenmedi", behind->Id));
}

Routine ZelkW5AchTest::Guide()
{
    constexpr uint32_t guideText = 4177;
    using UI::ZelkW5GuideBalloon;
    // The window is still open at this point, so finding it closed afterwards is the message's
    // doing.
    Hear(FMI_STOC_ACHIEVEMENT_GUIDE, {});
    co_await Seconds(0.6f);
    Check(!_ui->Open() && _ui->GuideShown() && _ui->GuideText() == Text(guideText),
          "13244 → pencere kapandı, rehber '" + _ui->GuideText() + "' minimap düğmesinde");
    // The balloon may be absent, and so may its target; the check and its text both allow for
    // null, so a missing guide is a failed check and not a crash.
    const auto target = ZelkW5GuideBalloon::Current ? ZelkW5GuideBalloon::Current->Target() : nullptr;
    Check(_ui->GuideDirection() == ZelkW5GuideBalloon::Dir::LeftUp && target && target->MyNode().Name == "BN_ACHIEVE",
          "rehber ortak balonda, orijinal yön LeftUp, hedef '" + (target ? target->MyNode().Name : "yok") + "'");
    co_await Shot("rehber");
    co_await Seconds(21);
    Check(_ui->GuideShown(), "rehber 21 sn sonra da duruyor (orijinalde zaman aşımı yok)");
    // Opened once to see the guide go, then closed again, as the next step starts by opening it.
    co_await Toggle();
    Check(_ui->Open() && !_ui->GuideShown(), "pencere açılınca rehber kalktı");
    co_await Toggle();
}

/// It has no page, and ends the list of recent ones.
Routine ZelkW5AchTest::UntypedIsNewest()
{
    const auto& rows = Module::Rows();
    const auto untyped = std::ranges::find(rows, 0, &Row::Type);
    if (untyped == rows.end())
        co_return Skip("son başarımların kesilmesi", "tür 0 başarımı yok");
    // Later than all the times fed before, so it heads the list of recent ones. Finished rows with
    // a page exist behind it, yet none may be shown, because the list ends at the first one
    // without a type.
    Hear(FMI_STOC_ACHIEVEMENT_UPDATE, {{.Id = untyped->Id, .Done = true, .Time = Then + 999999}});
    co_await Toggle();
    Check(Lines("tamam").empty(), "en yeni biten tür 0 → son başarımlar orada kesildi (orijinal gibi)");
    co_await Toggle();
}

Routine ZelkW5AchTest::Closing()
{
    // The reset is handed to undo before the effects are forced on, so they are never forced
    // without a way back.
    undo.Later([] { UI::ZelkW5UiFx::ForceEnabled({}); });
    undo.Set(UI::ZelkW5UiFx::WindowAnimOverride, true);
    UI::ZelkW5UiFx::ForceEnabled(true);
    co_await Toggle();
    Check(UI::IsDressed(*_ui) || _ui->WindowRect()->MyNode().FindDeep("OpakZemin"), "opak zemin pencerede (QA b13 P1-1)");
    // Calls the window directly and waits a single frame, so that the closing transition is still
    // running: Open must already be false while the node is still active. The next Toggle then
    // reopens it in mid-transition.
    _ui->Toggle();
    co_await Frames(1);
    Check(!_ui->Open() && _ui->WindowRect()->MyNode().Active(), "kapat: Open hemen false (kapanma geçişi sayılmıyor)");
    co_await Toggle();
    Check(_ui->Open() && _ui->WindowRect()->MyNode().Active(), "kapanırken yeniden aç → pencere açık (QA b13 P2-8)");
    // Remembered before the key press, so that the check asks whether Escape changed the menu,
    // whatever state it was in.
    const bool menu = client->ui->SystemMenu->Open();
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(1);
    Check(!_ui->Open() && client->ui->SystemMenu->Open() == menu, "ESC → pencere kapandı, sistem menüsü açılmadı");
}

// ---- on a server

Routine ZelkW5AchTest::Live()
{
    Check(InWorld(), Format("oyunda: '{0}' sahne {1}", client->Self ? client->Self->displayName : "", client->SceneId));
    // Starts after the waits in Steps, so a list that had already come by then reads as about 0
    // seconds.
    const double start = Engine::Time::Real();
    co_await Await([this] { return _module->ListReceived; }, 30);
    Step(Format("giriş → 13240: {0}; güncelleme {1}, sunucu puanı {2}",
                _module->ListReceived ? Format("{0:0.0} sn", Engine::Time::Real() - start) : "30 sn içinde gelmedi",
                _module->Updates, _module->ServerPoints));
    // The steps below compare against the records of this list, so without it there is nothing to
    // judge.
    if (!_module->ListReceived)
        co_return Fail("13240 tam liste 30 sn içinde gelmedi (dağıtım içermiyor olabilir)");
    CheckStates();
    Check(bool(UI::PlayerActionButton::Of("BN_ACHIEVE")), "pencere + minimap BN_ACHIEVE");
    co_await PressButton();
    // What a real account holds can't be known beforehand, so the window is held against the
    // module instead of fixed numbers.
    Check(_ui->Open() && _ui->PointsText() == std::to_string(_module->Points()),
          "pencere açık, Puanı " + _ui->PointsText() + ", Değeri '" + _ui->RatingText() + "', toplam "
              + _ui->BarText(Window::AllTypes));
    for (const std::string& line : _ui->RowsText())
        Step("  " + line);
    co_await Shot("canli_genel");
    for (int page = 1; page <= std::ssize(Module::TabTypes); page++) {
        co_await ShowPage(page);
        CheckPage(Module::TabTypes[size_t(page - 1)]);
        co_await Shot(Format("canli_tur{0}", Module::TabTypes[size_t(page - 1)]));
    }
    co_await Toggle();
    Check(!_ui->Open(), "pencere kapandı");
}

void ZelkW5AchTest::CheckStates()
{
    std::vector<std::string> undated, impossible;
    int32_t points = 0, done = 0, running = 0;
    for (const Row& row : Module::Rows()) {
        const State* const state = _module->State(row.Id);
        // Rows the server has told nothing of are neither done nor running, and stay out of the
        // counts.
        if (!state)
            continue;
        (state->Done ? done : running)++;
        Step(Format(
            "  {0} tür {1} koşul {2} {3} ilerleme [{4}] hedef [{5}] zaman {6} ({7}) puan {8}", row.Id, row.Type, row.Condition,
            state->Done ? "TAMAM" : "süren", List(state->Progress, ","), List(row.Target, ","), state->Time,
            state->Time > 0 ? Format("{0:yyyy-MM-dd HH:mm}", Base::DateTime::FromUnixSeconds(state->Time)) : "?", row.Point));
        points += state->Done ? row.Point : 0;
        // A finished record needs a time above 0; an unfinished one may go without.
        if (state->Done && state->Time <= 0)
            undated.push_back(std::to_string(row.Id));
        // No progress value may be negative. The upper limit holds for the first counter of
        // unfinished rows alone, and only if its target isn't negative: 6 of 5 is listed while
        // running, but not once done.
        if (std::ranges::any_of(state->Progress, [](int32_t value) { return value < 0; })
            || (!state->Done && row.Target[0] >= 0 && state->Progress[0] > row.Target[0]))
            impossible.push_back(std::to_string(row.Id));
    }
    Step(Format("kayıt {0}: tamam {1}, süren {2}", done + running, done, running));
    Step(Format("puan: sunucu (InitData / 13241) {0}, bitenlerin toplamı {1}, gösterilen {2}", _module->ServerPoints, points,
                _module->Points()));
    Check(undated.empty(), "biten kayıtların zamanı var" + Judges::Named(undated));
    Check(impossible.empty(), "ilerleme değerleri 0 ≤ ilerleme ≤ hedef" + Judges::Named(impossible));
    // A total below 0 passes, as there is then no server total to compare with. Otherwise it must
    // equal the sum of the finished rows exactly.
    Check(_module->ServerPoints < 0 || _module->ServerPoints == points,
          Format("sunucu puanı {0} = bitenlerin toplamı {1}", _module->ServerPoints, points));
}

}
