/*
 * Feeds task lists to the offline client and measures what the quest log and the radar make of
 * them. Steps takes the quests with the longest names, sends the first 24, opens the log and runs
 * the parts in a fixed order: groups, a click during a refresh, one more quest, the radar, the
 * emptied log. The order matters, because the parts share one log: the radar part needs a quest
 * that isn't in it yet, and the last part deletes whatever the others left. Stage is the common
 * measurement, which compares the rows with the expected numbers and takes a picture.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Hud/ZelkW5RadarTasks.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

#include <array>
#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::TaskListEntry;
using Quests::ZelkQuests;
using QuestSamples::Sample;
using UI::HudPlaces;
using UI::ZelkW5HudTaskMarks;
using UI::ZelkW5RadarTasks;

/// The quest log with many quests: its groups, long names, a click in the very frame of a refresh, marks on the radar, and an
/// empty log.
class ZelkW5GorevListeTest final : public Scenario {
    // The groups to which the quests are dealt in turn. With 24 quests the first four groups get 5
    // each and the last gets 4, so none is empty and Stage can expect a root row for each of the
    // five.
    static constexpr std::array Roots{64174, 64175, 64176, 64177, 64180};
    static constexpr size_t Base = 24;    // quests; one more comes later

    Routine Steps() override;
    Routine Groups();
    Routine Stage(std::string name, int32_t leaves);
    Routine ClickWhileRefreshing();
    Routine Radar();
    Routine ShowOnRadar(int32_t id);
    Routine HideOnRadar(int32_t id);
    void CheckLinks();
    Routine Empty();

    static TaskListEntry Entry(int32_t id, int32_t sceneType, bool main);
    void SendBase() const;
    void Delete(const std::vector<int32_t>& ids) const;
    int32_t BaseOf(std::initializer_list<int32_t> roots) const;
    std::vector<ZelkW5HudTaskMarks::RadarTaskPoint> PointsOf(int32_t id) const;

    Ref<UI::ZelkQuestUi> _log;
    Ref<ZelkQuests> _quests;
    Ref<HudPlaces> _hud;
    // Sorted by the length of the name, longest first. The first 24 are the base list, the one at
    // index 24 is added later.
    std::vector<Sample> _longest;
};

namespace {

const Scenario::Entry<ZelkW5GorevListeTest> w5GorevListeTest({.Switch = "-zelkW5GorevListeTest",
                                                              .Tag = "[W5-GOREVLISTE]",
                                                              .Kind = ScenarioKind::Offline,
                                                              .World = {.Detail = "çevrimdışı görev listesi testi"},
                                                              .Form = ReportForm::Lines,
                                                              .Files = "ui_gorevliste_",
                                                              .FilesNameLanguage = true,
                                                              .Folder = "b_gorevliste"});

std::string Behind(const std::string& faults) { return faults.empty() ? "" : ": " + faults; }

}

TaskListEntry ZelkW5GorevListeTest::Entry(int32_t id, int32_t sceneType, bool main)
{
    // A main quest gets task type 0 and can't be given up; the others get type 1 and can.
    TaskListEntry quest;
    quest.Id = id;
    quest.SceneType = sceneType;
    quest.TaskType = main ? 0 : 1;
    quest.CanDel = !main;
    quest.Flow = 1;
    // A quest without a definition keeps its default money and experience.
    if (const auto* const def = ZelkQuests::Def(id)) {
        quest.Money = def->Money;
        quest.Exp = def->Exp;
    }
    return quest;
}

void ZelkW5GorevListeTest::SendBase() const
{
    Net::TaskListEvent list;
    // Every third quest is a main one, 8 of the 24. The list comes out the same at each call, so
    // sending it again is a pure refresh that must not change the number of rows.
    for (size_t i = 0; i < Base; i++)
        list.Tasks.push_back(Entry(_longest[i].Id, Roots[i % Roots.size()], i % 3 == 0));
    Inject(list);
}

void ZelkW5GorevListeTest::Delete(const std::vector<int32_t>& ids) const
{
    Net::TaskListEvent list{.Para3 = 1};
    // A deletion is a list too; its entries need no more than the id and the IsDel mark.
    for (const int32_t id : ids) {
        TaskListEntry& gone = list.Tasks.emplace_back();
        gone.IsDel = true;
        gone.Id = id;
    }
    Inject(list);
}

/// How many of the first quests lie in these groups.
int32_t ZelkW5GorevListeTest::BaseOf(std::initializer_list<int32_t> roots) const
{
    // Has to deal the quests by the same i % 5 rule as SendBase. For 64175 and 64177 it counts 5 +
    // 5 = 10, so with both groups closed 24 - 10 = 14 rows must be left.
    int32_t count = 0;
    for (size_t i = 0; i < Base; i++)
        count += std::ranges::find(roots, Roots[i % Roots.size()]) != roots.end();
    return count;
}

Routine ZelkW5GorevListeTest::Steps()
{
    co_await Await([] { return ZelkQuests::Instance && HudPlaces::Instance; }, 6);
    _log = client->ui->Quests;
    _quests = ZelkQuests::Instance;
    _hud = HudPlaces::Instance;
    Check(_log && _quests, "görev penceresi + ZelkQuests");
    if (!_log || !_quests)
        co_return;
    _longest = QuestSamples::Named();
    // The longest names are the ones most likely to need a second line, which is what Stage looks
    // at. The stable sort leaves names of equal length in the order of the samples.
    std::ranges::stable_sort(_longest, std::greater(), [](const Sample& quest) { return Base::Utf16Length(quest.Name); });
    // One more than the base list is needed, since the quest at index 24 is read further down.
    if (_longest.size() <= Base)
        co_return Skip("görev listesi", Format("adı olan yalnız {0} görev var", _longest.size()));
    SendBase();
    co_await Engine::NextFrame();
    Check(_quests->Active().size() == Base, Format("13364 liste: {0} süren görev", _quests->Active().size()));
    _log->Toggle();
    co_await Seconds(0.3);
    _log->Redraw();
    co_await Frames(2);

    co_await Groups();
    co_await ClickWhileRefreshing();
    // With Type 1 the quest must join the list instead of replacing it: 25 rows are expected next.
    // It goes into a group that already exists, so the number of roots stays five.
    Inject(Net::TaskListEvent{.Type = 1, .Tasks = {Entry(_longest[Base].Id, Roots[0], false)}});
    co_await Frames(2);
    co_await Stage("yeni", Base + 1);
    _log->ScrollList(1);
    co_await Engine::NextFrame();
    co_await Radar();
    co_await Empty();
}

// ---- groups

Routine ZelkW5GorevListeTest::Groups()
{
    // Both must be among Roots, or BaseOf would count nothing for them.
    constexpr int32_t first = 64175, second = 64177;
    co_await Stage("acik", Base);
    // A click on a root turns its group over: the first click closes it, the next one opens it
    // again. The expected rows go from 24 to 14, then to 19, and back to 24.
    _log->ClickRoot(first);
    _log->ClickRoot(second);
    co_await Frames(2);
    co_await Stage("kapali", int32_t(Base) - BaseOf({first, second}));
    _log->ClickRoot(first);
    co_await Frames(2);
    co_await Stage("acildi", int32_t(Base) - BaseOf({second}));
    _log->ClickRoot(second);
    co_await Frames(2);
    _log->ScrollList(0);
    co_await Frames(2);
    co_await Stage("asagi", Base);
    // The same list comes again while the log is scrolled, and rows, heights and roots must stand
    // as before.
    SendBase();
    co_await Frames(2);
    co_await Stage("yenileme", Base);
    _log->ScrollList(1);
    co_await Frames(2);
}

Routine ZelkW5GorevListeTest::Stage(std::string name, int32_t leaves)
{
    // The frame lets the log take in the last change, and the forced canvas update brings the
    // layout up to date before heights and overlaps are read.
    co_await Engine::NextFrame();
    Engine::Ui::Canvas::UpdateAll();
    const std::string rows = _log->RowsText();
    // A root row starts with a minus or a plus sign. Both count, so a closed group still counts as
    // a root while its quests drop out of the row count.
    const auto roots = std::ranges::count_if(Base::Split(rows, '\n'),
                                             [](std::string_view row) { return row.starts_with("- ") || row.starts_with("+ "); });
    const std::string overlaps = _log->RowOverlaps(), cut = _log->CutRows();
    Check(overlaps.empty(), "[" + name + "] satırlar üst üste binmiyor, yükseklikler doğru" + Behind(overlaps));
    Check(cut.empty(), "[" + name + "] görev adları kesilmiyor (uzunlar alt satıra iniyor)" + Behind(cut));
    Check(_log->RowCount() == leaves && roots == std::ssize(Roots),
          Format("[{0}] {1} görev satırı (beklenen {2}), {3} kök (beklenen {4})", name, _log->RowCount(), leaves, roots,
                 Roots.size()));
    co_await Shot(name);
}

/// The list that the server sends again must not take the row away from under a click.
Routine ZelkW5GorevListeTest::ClickWhileRefreshing()
{
    // Compared at the end: a refresh that made new rows instead of using the old ones again would
    // raise this number.
    const size_t pooled = _log->PooledRows();
    std::vector<std::pair<float, int32_t>> byHeight;
    // The selected quest is left out, because a click that got lost would look like a success on
    // it. The negated Y makes the ascending sort put the greatest Y first.
    for (const auto& quest : _quests->Active())
        if (const auto row = _log->RowRect(quest->Id); row && quest->Id != _log->Selected)
            byHeight.emplace_back(-row->Position().Y, quest->Id);
    std::ranges::stable_sort(byHeight, {}, &std::pair<float, int32_t>::first);
    // The second row in that order; at() throws if there are fewer than two.
    const int32_t target = byHeight.at(1).second;
    // From here to the click there must be no wait. The list is sent and the rows are redrawn in
    // the very frame of the click, and a co_await in between would give the log time to settle and
    // so remove the case under test.
    SendBase();
    _log->Redraw();
    // Asked for again after the redraw, since the quest may have got another row or place.
    const auto row = _log->RowRect(target);
    const Engine::Ui::Hit hit = Engine::Ui::EventSystem::Current()->TopHit(Eyes::MiddleOf(*row));
    // The hit may land on something inside the row, so being below it is enough.
    const bool reached = hit && hit.Node->IsBelow(row->MyNode());
    Step("yenileme karesinde tık: ışın → " + (hit ? hit.Node->Name : "boşluk"));
    if (hit)
        Engine::Ui::Click(hit.Node);
    co_await Engine::NextFrame();
    _log->Redraw();
    co_await Engine::NextFrame();
    // The ray must have met the row, the click must have selected this quest, and the pool must
    // not have grown or shrunk.
    Check(reached && _log->Selected == target && _log->PooledRows() == pooled,
          Format("yenileme karesindeki tık satıra ulaştı ve seçti ({0} = {1}), satır havuzu {2} → {3}", _log->Selected, target,
                 pooled, _log->PooledRows()));
}

// ---- the radar

std::vector<ZelkW5HudTaskMarks::RadarTaskPoint> ZelkW5GorevListeTest::PointsOf(int32_t id) const
{
    // Works on its own copy, so erasing the points of other quests leaves the list of the radar
    // alone.
    std::vector<ZelkW5HudTaskMarks::RadarTaskPoint> points = ZelkW5HudTaskMarks::Instance->RadarTasks();
    std::erase_if(points, [id](const auto& point) { return point.TaskId != uint32_t(id); });
    return points;
}

/// Every link of every quest gives a point.
void ZelkW5GorevListeTest::CheckLinks()
{
    size_t links = 0, points = 0;
    std::vector<int32_t> missing, fullWidth;
    for (const Sample& quest : QuestSamples::Named()) {
        // Links are counted from the "|||" on. A quest without this mark is passed over and
        // doesn't count as missing.
        const size_t steps = quest.Cue.find("|||");
        if (steps == std::string::npos)
            continue;
        const std::string cue = quest.Cue.substr(steps);
        size_t found = 0;
        for (size_t at = cue.find("&<0014"); at != cue.npos; at = cue.find("&<0014", at + 1))
            found++;
        const size_t seen = ZelkW5RadarTasks::Analyze(cue, 0, 1).size();
        // Analyze gives no more points than the radar's limit, so a quest with more links than
        // that is complete when it reaches the limit.
        if (seen != std::min(found, ZelkW5RadarTasks::MaxTaskNumInRadar))
            missing.push_back(quest.Id);
        links += found;
        points += seen;
        // Quests whose link is written with a full-width bracket are gathered apart, and only if
        // they gave a point, so the last check proves that this spelling is read too.
        if (seen > 0 && cue.find("&<0014（") != cue.npos)
            fullWidth.push_back(quest.Id);
    }
    // Shortens the report only. The verdict asks whether the list is empty, and cutting it to 12
    // doesn't change that.
    if (missing.size() > 12)
        missing.resize(12);
    Check(links > 0 && missing.empty(), Format("gorev.txt: {0} bağlantının hepsi çözümlendi ({1} nokta){2}", links, points,
                                               missing.empty() ? "" : "; eksik: " + List(missing, ", ")));
    Check(!fullWidth.empty(), "tam genişlikli «（ … ）» bağlantılı görevler de nokta veriyor: " + List(fullWidth, ", "));
}

Routine ZelkW5GorevListeTest::Radar()
{
    CheckLinks();
    if (!ZelkW5RadarTasks::Instance || !_hud)
        co_return Fail("radar görev noktası: bileşen ya da HUD yok");
    const int32_t scene = client->SceneId;
    const auto taken = ZelkW5HudTaskMarks::Instance->RadarTasks();    // what blinks there goes on without the quest
    int32_t id = -1;
    for (const Sample& quest : QuestSamples::Named()) {
        // The quest must lead into the present scene, to a place where no point lies yet.
        // Otherwise a mark or a flash there could belong to something else and outlive the quest.
        const auto leadsHere = [&](const ZelkW5HudTaskMarks::ScenePoint& point) {
            const auto isThere = [&](const auto& other) { return other.X == point.X && other.Z == point.Z; };
            return point.Scene == scene && std::ranges::none_of(taken, isThere);
        };
        // The test on id comes first, so the first fitting quest is kept and the rest aren't
        // analyzed.
        if (id < 0 && !_quests->Find(quest.Id) && std::ranges::any_of(ZelkW5RadarTasks::Analyze(quest.Cue, 0, scene), leadsHere))
            id = quest.Id;
    }
    if (id < 0)
        co_return Skip("radar görev noktası", Format("sahne {0} için başka görev yok", scene));
    // The order is needed: the first step puts the quest into the log, the second works on its
    // points and switches them on again, and only then can the deletion show that they vanish.
    co_await ShowOnRadar(id);
    co_await HideOnRadar(id);
    Delete({id});
    co_await Seconds(0.4);
    Check(PointsOf(id).empty(), "görev silinince radar noktaları da silindi");
}

Routine ZelkW5GorevListeTest::ShowOnRadar(int32_t id)
{
    Inject(Net::TaskListEvent{.Type = 1, .Tasks = {Entry(id, Roots[1], false)}});
    co_await Seconds(0.6);
    const auto points = PointsOf(id);
    Check(!points.empty() && ZelkW5HudTaskMarks::Instance->TaskMarksShown > 0,
          Format("görev {0} bağlantıları radar görev listesinde ({1} nokta; "
                 "varsayılan açık, m_bShowInRadar TRUE) ve radarda {2} işaret "
                 "({3} kenarda)",
                 id, points.size(), ZelkW5HudTaskMarks::Instance->TaskMarksShown, ZelkW5HudTaskMarks::Instance->TaskMarksFar));
    const std::string name = _quests->Find(id)->Name();
    bool isNamed = false;
    // Other quests may have marks as well, so one mark with this name is enough.
    for (int32_t i = 0; i < ZelkW5HudTaskMarks::Instance->TaskMarksShown; i++)
        isNamed |= ZelkW5HudTaskMarks::Instance->TaskMarkName(size_t(i)) == name;
    Check(!name.empty() && isNamed, "işaret ipucu = görevin adı «" + name + "»");
    co_await Shot("radar_gorev");
}

Routine ZelkW5GorevListeTest::HideOnRadar(int32_t id)
{
    const auto points = PointsOf(id);
    // A quest can have points in several scenes; the flash is tried on the first one in the
    // present scene.
    const auto here = std::ranges::find(points, client->SceneId, &ZelkW5HudTaskMarks::RadarTaskPoint::Scene);
    if (here == points.end())
        co_return Fail("görevin bu sahnede noktası yok");
    // Holds a copy of the point, so it can be used again below, after the quest's points have left
    // the radar list and come back.
    const auto flash = [point = *here] {
        return ZelkW5HudTaskMarks::Instance->FlashRadarTaskPoint(point.Scene, point.X, point.Z);
    };
    Check(flash(), "ET.50: gerçek görev noktasında FlashRadarTastPoint eşleşti");
    co_await Frames(2);
    Check(ZelkW5HudTaskMarks::Instance->TaskFlashShown(), "ET.50 yanıp sönme radarda görünüyor");
    co_await Shot("radar_gorev_flas");
    _log->Select(id);
    co_await Engine::NextFrame();
    Check(!_log->Win->MyNode().FindChild("W5_CB_RADAR"), "CB_RADAR oyuncuya görünmez (orijinalde resmi yok, pencere dışında)");
    co_await Shot("radar_kutu_yok");

    const auto radar = ZelkW5RadarTasks::Instance;
    // Registered before the switch is turned off, so that the saved setting is put back even if
    // the run ends in between. It captures by value, because it may run when this coroutine is
    // gone.
    undo.Later([radar, id] {
        if (radar)
            radar->SetShowInRadar(id, true);
    });
    // A flash has to be running at this moment, or its absence after the switch-off would prove
    // nothing.
    Check(flash(), "yanıp sönme yeniden başladı");
    radar->SetShowInRadar(id, false);
    co_await Frames(2);
    Check(PointsOf(id).empty() && !ZelkW5HudTaskMarks::Instance->TaskFlashShown() && radar->SavedOff(id),
          "kod yolu kapalı → noktalar radardan çıktı, yanıp sönme hemen durdu, «kapalı» kaydedildi (Task<id> = 2)");
    // On is the default, so switching on must remove the saved entry rather than store another
    // one.
    radar->SetShowInRadar(id, true);
    co_await Seconds(0.4);
    Check(!PointsOf(id).empty() && !radar->SavedOff(id), "açık → noktalar geri, kayıt silindi");
}

// ---- no quest at all

Routine ZelkW5GorevListeTest::Empty()
{
    // The ids are gathered first, because the deletion changes the very list they come from.
    std::vector<int32_t> all;
    for (const auto& quest : _quests->Active())
        all.push_back(quest->Id);
    Delete(all);
    co_await Engine::NextFrame();
    _log->Redraw();
    co_await Engine::NextFrame();
    // With no quest left, the rows, the details, the text for an empty log and the button to give
    // up must all be gone, and the log must not have moved to the tab of available quests.
    Check(_quests->Active().empty() && !_log->AvailableTab && _log->RowCount() == 0 && _log->DetailText().empty()
              && _log->EmptyText().empty() && !_log->AbandonVisible(),
          Format("süren görev yok → Mevcut boş durum (G.49): satır {0}, ayrıntı '{1}', boş metin '{2}'", _log->RowCount(),
                 _log->DetailText(), _log->EmptyText()));
    co_await Shot("bos");
}

}
