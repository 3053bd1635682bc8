/*
 * Opens the quest log, the skill window and the large map and compares what they show with the
 * client's own data. QuestLog hands over to CheckQuestDetail, QuestTabs and, on request,
 * QuestLinkGo; SkillWindow to OtherSkills and W5SkillChecks, which calls CheckStages. Toggle both
 * opens and shuts a window, so QuestLog, SkillWindow and WorldMap count on finding theirs shut. In
 * a run that isn't a legacy one, the old window is still driven and the newer one laid over it
 * must follow.
 */
#include "SelfTests/Windows/ZelkW5WinTest.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/SendEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Character/ZelkW5SkillWin.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Quests::ZelkQuests;
using Skills::ZelkSkills;
using UI::ZelkQuestUi;
using UI::ZelkW5SkillWin;
using UI::ZelkUiText::T;
namespace ZelkTexts = Game::ZelkTexts;

// ---- quests

Routine ZelkW5WinTest::QuestLog()
{
    ZelkQuestUi& log = *Ui().Quests;
    const ZelkQuests& quests = *ZelkQuests::Instance;
    log.Toggle();
    // The redraw has to come after the list has arrived, or the rows would be compared with a list
    // still to be filled.
    co_await WaitFor([&] { return quests.ListReceived; }, 6, "görev listesi");
    log.Redraw();
    co_await Frames(2);
    Check(log.Open(),
          Format("görev penceresi açıldı (Q / BN_FUNC_5 ile aynı yol), liste {0}", quests.ListReceived ? "geldi" : "gelmedi"));
    const auto active = quests.Active();
    Data(Format("görev satırları ({0}): {1}", log.RowCount(), log.RowsText()));
    Data(Format("görev ayrıntı (seçili {0}): {1}", log.Selected, log.DetailText()));
    Data(Format("görev ödül simgeleri: {0}; bağlantı {1}; bırak görünür {2}", log.RewardIcons(), log.LinkCount(),
                log.AbandonVisible()));
    // A layout need not have every one of these texts, so a missing one is passed over.
    for (const char* const count : ZelkQuestUi::RewardCounts)
        if (const Ref<UI::Label> label = log.Win->Text(count))
            Data(Format("görev ödül {0}: {1}", count, label->Active() ? label->ShownText() : ""));
    Check(log.RowOverlaps().empty(), "görev ağacı satırları üst üste binmiyor, yükseklikler doğru " + log.RowOverlaps());
    Check(size_t(log.RowCount()) == active.size(), Format("görev ağacı: {0} yaprak = süren {1} (biten {2} listede değil, G.50)",
                                                          log.RowCount(), active.size(), quests.Finished().size()));
    CheckQuestDetail();

    // Three things have to agree: the setting, the tick drawn in the log, and the section on the
    // HUD. A HUD that isn't there counts as not traced. It is a function because it is asked again
    // after the clicks and while waiting.
    const auto isTraced = [&] {
        const Ref<UI::ZelkQuestTrace> trace = Ui().MainHud ? Ui().MainHud->QuestTrace : nullptr;
        return ZelkQuestUi::TraceSectionOn && log.TraceTickShown() && trace && trace->MyNode().Active();
    };
    Check(log.TraceChecked() && isTraced(), "«Görevi İzle» varsayılan işaretli, işaret çiziliyor (G.15)");
    // Two clicks in all, off and on again, so the setting ends as it began.
    log.ClickTrace();
    co_await Frames(3);
    const Ref<UI::ZelkQuestTrace> trace = Ui().MainHud->QuestTrace;
    Check(!ZelkQuestUi::TraceSectionOn && !log.TraceTickShown() && !trace->MyNode().Active(),
          "«Görevi İzle» kapalı → HUD görev bölümü gizli");
    log.ClickTrace();
    co_await Await(isTraced, 1);    // the tick fades in
    Check(isTraced(), "«Görevi İzle» açık → geri");
    co_await Shot("_gorev");

    // The name declared here is also in scope in the branch after it. A legacy run enters neither
    // branch, and a missing window fails without being used.
    if (const auto* const window = Win<UI::ZelkW5QuestWin>(); !IsLegacy() && !window) {
        Fail("W5 görev penceresi (kütüphane kaplaması) açık");
    } else if (!IsLegacy()) {
        Check(window->IsOpen(), "W5 görev penceresi (kütüphane kaplaması) açık");
        Check(IsCentred(Judges::ScreenRect(window->Rect())),
              "görev U1 kit v2: ekran ortasında " + Place(window->Rect()) + " (tek açılış kuralı)");
        Check(window->Tabs->Labels() == std::vector{T("W5.WIN.QUEST_AVAILABLE"), T("W5.WIN.QUEST_CURRENT")},
              "sekmeler '" + Base::Join(window->Tabs->Labels(), "' / '") + "' (G.3 / G.4)");
        // The old window keeps a flag where the new one keeps a number: AvailableTab true stands
        // for tab 0, false for tab 1. Both the tab and the abandon button are compared with the
        // old window's state, which is the one that leads.
        Check(window->Tabs->Selected == (log.AvailableTab ? 0 : 1) && window->Abandon->MyNode().Active() == log.AbandonVisible(),
              Format("sekme / bırak düğmesi eski pencereyi izliyor (Mevcut seçili {0}, bırak {1})", !log.AvailableTab,
                     log.AbandonVisible()));
        Check(log.RowOverlaps().empty(), "ağaç satırları üst üste binmiyor (" + log.RowOverlaps() + ")");
    }
    // One other quest is enough, and the first selection is put back before the loop ends. With a
    // single quest in progress there is nothing to switch to, and no check is made.
    for (const auto& other : active)
        if (other->Id != log.Selected) {
            const int32_t before = log.Selected;
            log.Select(other->Id);
            co_await Frames(2);
            Check(log.Selected == other->Id && !log.DetailText().empty(),
                  "satır seçimi → ayrıntı (" + First(log.DetailText()) + ")");
            co_await Shot("_gorev_secim");
            log.Select(before);
            break;
        }
    // This also shuts the log, which QuestLinkGo relies on when it toggles it open again.
    co_await QuestTabs();
    Check(trace && !trace->onClick, "görev izi tıklaması pencereyi açmıyor (orijinal)");
    // Done only on request, because it sends the character on its way and may wait long for the
    // arrival.
    if (Engine::Application::HasArgument("-zelkW5WinQuestGo"))
        co_await QuestLinkGo();
}

/// Name, goals and story in their order; rewards and buttons as the quest has them.
void ZelkW5WinTest::CheckQuestDetail()
{
    const ZelkQuestUi& log = *Ui().Quests;
    const auto quest = ZelkQuests::Instance->Find(log.Selected);
    // Having no quest in progress is no error, so this is noted as skipped and not as failed.
    if (!quest)
        return Skip("görev ayrıntısı", "süren görev yok");
    const std::string text = log.DetailText();
    std::vector<std::string> lines;    // the newer window writes captions in capitals
    for (const std::string_view line : Base::SplitLines(text))
        lines.push_back(UI::ZelkW5Ui::Up(UI::Markup::Trusted(std::string(line)).Shown()));
    // Gives the number of the line that holds the caption, or -1 if there is none. Captions and
    // lines go through the same Up, so old and new window can be judged alike.
    const auto lineOf = [&](uint32_t caption) {
        const auto found = std::ranges::find(lines, UI::ZelkW5Ui::Up(ZelkTexts::Get(caption)));
        return found == lines.end() ? -1 : int32_t(found - lines.begin());
    };
    // The checks below read the first two lines by index, so a shorter text has to stop here.
    if (lines.size() < 3)
        return Fail("görev ayrıntısı eksik: " + Line(text));
    const int32_t name = lineOf(1860), steps = lineOf(3563), story = lineOf(3575);
    Check(name == 0 && lines[1] == UI::ZelkW5Ui::Up(quest->Name()),
          "ayrıntı başı: 1860 + ad ('" + lines[0] + "' / '" + lines[1] + "')");
    Check(story >= 1 && steps < story && !Base::Contains(text, "•") && !Base::Contains(text, "►"),
          Format("ayrıntı sırası: talimatlar {0} < hikâye {1}, «>>» önekli", steps, story));
    // A quest whose raw steps carry this marker must show at least one link. The reverse isn't
    // asked for, so links without the marker are accepted.
    const bool hasPlace = std::ranges::any_of(quest->RawSteps(), [](const auto& step) { return Base::Contains(step, "&<0014"); });
    Check(!hasPlace || log.LinkCount() >= 1, Format("konum bağlantısı: {0}", log.LinkCount()));
    const std::string icons = log.RewardIcons();
    // Comparing the two truth values tests both directions: a reward of 1 or more needs its icon,
    // and a reward of 0 must not show one.
    Check(Base::Contains(icons, "PIC_TASK_EXP") == (quest->Exp >= 1)
              && Base::Contains(icons, "PIC_TASK_MONEY") == (quest->Money >= 1),
          Format("ödül simgeleri '{0}' (deneyim {1}, para {2})", icons, quest->Exp, quest->Money));
    // Even a quest that may be dropped loses the button once it is complete.
    Check(log.AbandonVisible() == (quest->CanDel && !quest->Complete),
          Format("Görevi Bırak görünür {0} = CanDel {1}", log.AbandonVisible(), quest->CanDel));
}

Routine ZelkW5WinTest::QuestTabs()
{
    constexpr uint32_t nothingToTake = 53584;
    ZelkQuestUi& log = *Ui().Quests;
    const auto* const window = IsLegacy() ? nullptr : Win<UI::ZelkW5QuestWin>();
    // Picks a tab in the way the player's window offers it: by its number in the new one, by the
    // named buttons in the old. If the new window can't be found, the old buttons are used too.
    const auto choose = [&](bool isAvailable) {
        if (window)
            window->Tabs->Select(isAvailable ? 0 : 1);
        else
            log.Win->Button(isAvailable ? "RB_TASK" : "TaskActiveList")->Press();
    };
    choose(true);
    co_await Frames(2);
    Check(log.AvailableTab && !log.AbandonVisible(), "Alınabilir sekmesi: bırak düğmesi yok (G.48)");
    // Both outcomes are right, depending on what the character can take. An empty list has to say
    // so with the text of that number; otherwise a quest must be selected and described.
    if (const std::string empty = log.EmptyText(); !empty.empty())
        Check(empty == ZelkTexts::Format(ZelkTexts::Get(nothingToTake)).Source(),
              "Alınabilir sekmesi boş: 53584 '" + empty + "' (G.39)");
    else
        Check(log.SelectedAvailable >= 0 && !log.DetailText().empty(),
              Format("Alınabilir sekmesi: {0} görev, seçili {1}, ayrıntı var, bırak düğmesi yok (G.48)", log.RowCount(),
                     log.SelectedAvailable));
    co_await Shot("_gorev_alinabilir");
    choose(false);
    co_await Frames(2);
    const size_t active = ZelkQuests::Instance->Active().size();
    // With no quest in progress the detail must be empty, so nothing from the other tab may be
    // left standing there.
    Check(!log.AvailableTab && size_t(log.RowCount()) == active && (active > 0 || log.DetailText().empty()),
          Format("Mevcut sekmesine geri: {0} görev", log.RowCount()));
    // Shuts the log that QuestLog opened.
    log.Toggle();
    co_await Frames(1);
}

/// A click on the goal in the text leads to its NPC, who begins to talk.
Routine ZelkW5WinTest::QuestLinkGo()
{
    ZelkQuestUi& log = *Ui().Quests;
    log.Toggle();
    co_await Frames(1);
    log.Select(TalkQuest);
    log.Redraw();
    co_await Frames(1);
    // There may be no point for the link on the screen, and then there is nothing to click.
    const std::optional<Vec2> point = log.LinkPoint(log.CurrentLink);
    Check(point.has_value(), Format("bağlantı ekranda (L{0})", log.CurrentLink));
    if (!point)
        co_return;
    // The click is put together by hand and aimed at whatever lies topmost at that point. If
    // another element covered the link, a different handler would be found and the check would
    // fail, which a direct call to the link could not show. Press and release share one position,
    // as in a plain click.
    Engine::Ui::PointerEvent click;
    click.Position = click.PressPosition = *point;
    click.Over = click.PressedOver = Engine::Ui::EventSystem::Current()->TopHit(*point);
    click.Clicks = 1;
    // The element that was hit need not be the one that handles clicks, so the handler is looked
    // up from it.
    const auto target = Engine::Ui::FindHandler<Engine::Ui::ClickHandler>(click.Over.Node);
    const bool isLink = target && target->Find<UI::ZelkQuestLinkClick>();
    Check(isLink, Format("ışın bağlantıya ulaşıyor ({0})", click.Over ? click.Over.Node->Name : "-"));
    if (!isLink)
        co_return;
    Engine::Ui::Send(target, &Engine::Ui::ClickHandler::PointerClicked, click);
    co_await Frames(1);
    // Kept as a reference, so the wait below sees the state change as the character travels.
    const World::ZelkAutoPath& path = *Systems::ZelkSystems::Instance->AutoPath();
    Check(log.Open() && path.Target && path.Target->NpcNameTextId != 0,
          Format("bağlantı tıkından sonra pencere açık (G.38), yol hedefi adımın NPC'si: {0}",
                 path.Target ? path.Target->NpcNameTextId : 0));
    const Ref<UI::ZelkDialogWindow> talk = Ui().Dialog;
    // A failed path ends the wait as well, so the test does not sit out the whole time limit. The
    // check after it then fails and gives the path's last error.
    co_await WaitFor([&] { return talk->IsOpen() || path.State == World::AutoPathState::Failed; }, 120, "varışta diyalog");
    Check(talk->IsOpen(), "varışta diyalog kendiliğinden açıldı: '" + talk->CurrentTitle() + "' " + path.LastError);
    co_await Shot("_gorev_varis");
    talk->CloseByUser();
    // The log may have been closed on the way, and a toggle would then open it.
    if (log.Open())
        log.Toggle();
}

// ---- skills

Routine ZelkW5WinTest::SkillWindow()
{
    UI::ZelkSkillUi& window = *Ui().Skills;
    ZelkSkills& skills = *ZelkSkills::Instance;
    window.Toggle();
    co_await WaitFor([&] { return skills.ListReceived; }, 6, "beceri listesi");
    window.Redraw();
    co_await Frames(2);
    Check(window.Open() && window.RowCount() > 0,
          Format("beceri penceresi açıldı (K / BN_FUNC_3 ile aynı yol): {0} satır, sayfa {1}", window.RowCount(), window.Page));
    // Counts the rows whose picture and name are both right, and is then held against the window's
    // own number of rows. A row without a skill slot adds nothing.
    int32_t right = 0;
    const auto rows = window.MyNode().All<UI::ZelkSkillRow>(true);
    for (const Ref<UI::ZelkSkillRow>& row : rows) {
        const Skills::ZelkSkillSlot* const slot = skills.Slot(row->slot);
        if (!slot)
            continue;
        const auto grey = Skills::ZelkSkillDb::SkillGrayIcon(slot->SkillId, 0);
        // A learnt skill shows its own icon, an unlearnt one its grey picture. Where no grey
        // picture exists, the normal icon is right for an unlearnt skill too.
        const auto icon = slot->Learned() || !grey ? slot->Icon() : grey;
        // A level below zero is raised to 0 before the name is looked up, so a level of -1 asks
        // for the name at level 0.
        right += row->icon->ShownSprite() == icon
                 && row->name->ShownText() == Skills::ZelkSkillDb::Name(slot->SkillId, std::max(slot->Level, 0));
        Data(Format("beceri {0}: '{1}' '{2}' simge={3}", row->slot, row->name->ShownText(), row->level->ShownText(),
                    row->icon->ShownSprite() ? row->icon->ShownSprite()->Name : "-"));
    }
    Check(right == window.RowCount(), Format("beceri satırları = ZelkSkills (simge, ad): {0}/{1}", right, window.RowCount()));
    Check(!window.DetailText().empty(), "beceri ayrıntısı: '" + First(window.DetailText()) + "'");
    Data(Format("beceri ayrıntı (seçili {0}): {1}", window.Selected, window.DetailText()));
    co_await Shot("_beceri");
    // Takes the third row, so at least three are needed. The handler is called directly, and an
    // empty event is enough for that; whether the row can be reached by the pointer is not tested
    // here.
    if (rows.size() >= 3) {
        Engine::Ui::PointerEvent click;
        rows[2]->PointerClicked(click);
        co_await Frames(2);
        Check(window.Selected == rows[2]->slot, "beceri satırı seçimi → " + First(window.DetailText()));
        co_await Shot("_beceri_secim");
    }
    co_await OtherSkills();
    if (!IsLegacy())
        co_await W5SkillChecks();
    window.Toggle();
    co_await Frames(1);
}

/// The page of what belongs to no profession.
Routine ZelkW5WinTest::OtherSkills()
{
    UI::ZelkSkillUi& window = *Ui().Skills;
    // Raises the button's event itself, without a pointer. The first page is chosen again at the
    // end, so the steps after this one start from there.
    const auto choose = [&](const char* page) { window.Layout->Button(page)->Clicked.Raise(); };
    choose("RB_ADVANCE_SKILL_1");
    co_await Frames(1);
    window.Redraw();
    co_await Frames(2);
    Check(window.Page == 1, Format("diğer beceriler sekmesi: {0} satır", window.RowCount()));
    co_await Shot("_beceri_diger");
    choose("RB_BASE_SKILL");
    co_await Frames(1);
}

Routine ZelkW5WinTest::W5SkillChecks()
{
    ZelkW5SkillWin* const window = Win<ZelkW5SkillWin>();
    ZelkSkills& skills = *ZelkSkills::Instance;
    Check(window && window->Win->IsOpen(), "W5 beceri penceresi açık (eski pencereyi izliyor)");
    if (!window)
        co_return;
    // The counts below are about the first tab, so it is chosen whatever was open before.
    window->Tabs->Select(0);
    co_await Seconds(0.6f);
    Check(IsCentred(Judges::ScreenRect(window->Win->Rect())), "beceri penceresi ekran ortasında " + Place(window->Win->Rect()));

    // The expected number comes from the skill data and not from the window: slots 0 to 47 that
    // are listed, have a definition, and have a row on page 0. It must also be above zero, or an
    // empty list would match an empty count.
    int32_t listed = 0;
    for (int32_t i = 0; i < 48; i++)
        if (const auto* const slot = skills.Slot(i); slot->Listed() && slot->Row && slot->Row->page == 0 && slot->Def)
            listed++;
    const std::vector<int32_t> rows = window->ListedNow();
    Check(listed > 0 && rows.size() == size_t(listed),
          Format("meslek sekmesi: {0} satır = ZelkSkills sayfa 0 ({1}) (B.5)", rows.size(), listed));
    std::vector<std::string> wrong;
    int32_t unlearnt = 0, greyed = 0;
    for (size_t i = 0; i < rows.size(); i++) {
        const auto* const slot = skills.Slot(rows[i]);
        if (!slot)
            continue;    // an action, not a skill
        // The normal attack counts as learnt as soon as it has an ERID, even where Learned says
        // no.
        const bool isLearnt = slot->Learned() || (slot->IsNormalAttack() && slot->HasErid());
        const auto grey = Skills::ZelkSkillDb::SkillGrayIcon(slot->SkillId, 0);
        const auto icon = isLearnt || !grey ? Skills::ZelkSkillDb::SkillIcon(slot->SkillId, std::max(slot->Level, 0)) : grey;
        if (window->Row(i).slot->icon->ShownSprite() != icon)
            wrong.push_back(slot->Name());
        unlearnt += !isLearnt;
        // Stricter than the comparison above, which accepts the normal icon where no grey one
        // exists. An unlearnt skill is counted here only if its grey picture exists and differs
        // from the normal one. With three unlearnt skills and one lacking such a picture, 2 is not
        // 3 and the check fails, though all the icons matched.
        greyed += !isLearnt && grey && grey != Skills::ZelkSkillDb::SkillIcon(slot->SkillId, 0);
    }
    Check(wrong.empty() && greyed == unlearnt,
          Format("satır simgeleri: {0}/{1} doğru, öğrenilmemiş {2} satırın {3}'i ayrı gri resim (IconDisable)",
                 rows.size() - wrong.size(), rows.size(), unlearnt, greyed)
              + Judges::Named(wrong));
    CheckStages();

    // The wanted number is ten times the stage, plus one if the stage is reached, and it must be
    // less than the number of levels. Stage 2 reached gives 21: with 22 levels that is valid, with
    // 21 it is not and the answer is -1. The rows with few levels are there to test exactly this
    // edge.
    constexpr struct {
        int32_t Stage;
        bool Reached;
        int32_t Levels, Wanted;
    } rules[] = {{0, false, 30, 0}, {0, true, 30, 1},   {1, false, 30, 10}, {1, true, 30, 11}, {2, false, 30, 20},
                 {2, true, 30, 21}, {2, false, 20, -1}, {2, true, 21, -1},  {2, true, 22, 21}, {1, true, 11, -1}};
    for (const auto& rule : rules)
        Check(ZelkW5SkillWin::StageIconLevel(rule.Stage, rule.Reached, rule.Levels) == rule.Wanted,
              Format("basamak simge düzeyi kuralı: {0}/{1}/{2}→{3} (eksik düzey → boş resim, :126)", rule.Stage, rule.Reached,
                     rule.Levels, rule.Wanted));

    Check(window->ExpShown() == UI::ZelkSkillUi::StripExp(client->combat),
          "üst şerit: oyuncunun bu seviyedeki tecrübesi '" + window->ExpShown() + "' (B.23)");
    const auto money = UI::ZelkW5MoneyRow::Texts(Inventory().TotalMoney());
    Check(window->Money->Shown() == Base::Join({money.begin(), money.end()}, "/"),
          "üst şerit para (bağlı + serbest) " + window->Money->Shown() + " (B.24)");
    std::vector<std::string> ranks, wantedRanks;
    for (const uint32_t text : {92471, 92309, 92310}) {
        // The size of the list before the insertion is the number of the stage, so the three texts
        // are matched with stages 0, 1 and 2.
        ranks.push_back(UI::ZelkW5Ui::Up(window->StageAt(ranks.size()).rank->ShownText()));
        wantedRanks.push_back(UI::ZelkW5Ui::Up(ZelkTexts::Get(text)));
    }
    Check(ranks == wantedRanks, "aşamalar '" + Base::Join(ranks, "' / '") + "' (B.16)");
    // One stage at most may offer its button. None at all is accepted too.
    int32_t studies = 0;
    for (size_t stage = 0; stage < 3; stage++)
        studies += window->StageAt(stage).study->MyNode().Active();
    Check(studies < 2, Format("yalnız mevcut aşamanın öğren düğmesi görünür ({0}) (B.19)", studies));
    const Judges::Texts texts = Judges::TextsIn(*window->Win->Rect());
    Check(texts.Faults.empty(), "beceri: yazılar pencerede, kesik yok" + Judges::Named(texts.Faults));
    Step(Format("W5 beceri seçili {0}: '{1}'", window->Selected, First(window->DetailShown())));
    co_await Shot("_beceri_w5");

    if (const auto* const slot = skills.Slot(window->Selected); slot && slot->NextLevel()) {
        // Noted before the question opens, so the check can show that cancelling it sent no
        // request.
        const int32_t learns = skills.LearnsSent;
        // Only opens the question. It is then answered with no, so the test does not spend
        // anything or change the character.
        window->AskLearn();
        co_await Seconds(0.4f);
        const Ref<UI::ZelkW5Modal> question = UI::ZelkW5Modal::Current;
        // The yes button has to be enabled exactly when the skill can be learnt, so both a wrongly
        // grey and a wrongly active button fail.
        Check(question && question->OkEnabled() == ZelkW5SkillWin::Learnable(slot),
              "öğrenme onayı açık, Evet yalnız öğrenilebilirse etkin (B.26, B.37)");
        co_await Shot("_beceri_onay");
        if (question)
            question->Finish(false);
        co_await Frames(1);
        Check(skills.LearnsSent == learns && !UI::ZelkW5Modal::IsOpen(), "onay iptal → 4219 gitmedi");
    }
    window->Tabs->Select(1);
    co_await Seconds(0.6f);
    Check(!window->ListedNow().empty(),
          Format("diğer beceriler sekmesi dolu: {0} satır (yuva 64-66 + 48-60, B.3)", window->ListedNow().size()));
    co_await Shot("_beceri_w5_diger");
    window->Tabs->Select(0);
    co_await Frames(1);
}

/// The selected skill's cards: a stage that is reached has its picture, another one a grey one.
void ZelkW5WinTest::CheckStages()
{
    const ZelkW5SkillWin& window = *Win<ZelkW5SkillWin>();
    const Skills::ZelkSkillSlot* const slot = window.Sel();
    if (!slot || !slot->Def)
        return Fail("basamak simgeleri: seçili beceri yok");
    // Levels are counted from 0 here, while the text of the check counts from 1: 0, 10 and 20 here
    // are 1, 11 and 21 there.
    constexpr int32_t greyLevels[] = {0, 10, 20}, plainLevels[] = {1, 11, 21};
    const int32_t level = slot->DisplayLevel(), levels = slot->Def->LevelCount();
    int32_t right = 0;
    for (int32_t stage = 0; stage < 3; stage++) {
        // A stage is reached once the level is above ten times its number. Level 10 reaches stage
        // 0 alone, as 10 is not less than 10; level 11 reaches stage 1 as well.
        const bool isReached = stage * 10 < level;
        const int32_t wanted = isReached ? plainLevels[stage] : greyLevels[stage];
        const auto grey = isReached ? nullptr : Skills::ZelkSkillDb::SkillGrayIcon(slot->SkillId, wanted);
        // The order matters: a level the skill doesn't have means no picture at all, then comes
        // the grey one, then the normal icon if there is no grey. A skill with 20 levels has no
        // picture for stage 2, which would need level 20.
        const auto picture = wanted >= levels ? nullptr : grey ? grey : Skills::ZelkSkillDb::SkillIcon(slot->SkillId, wanted);
        const Ref<UI::Image>& icon = window.StageAt(size_t(stage)).slot->icon;
        // Where no picture is wanted, the icon may be switched off or simply have no sprite.
        right += picture ? icon->ShownSprite() == picture : !icon->Enabled() || !icon->ShownSprite();
    }
    Check(right == 3, Format("basamak simgeleri (sv {0}): {1}/3 — ulaşılmamış IconDisable 1/11/21, ulaşılmış IconNormal 2/12/22",
                             level, right));
}

// ---- the map

Routine ZelkW5WinTest::WorldMap()
{
    UI::ZelkWorldMapUi& map = *Ui().WorldMap;
    map.Toggle();
    co_await Frames(3);
    Check(map.Open() && map.HasMap(), "büyük harita açıldı (M ile aynı yol), radar resmi var");
    // The marker is measured after this, to give map and marker time to come to rest.
    co_await Seconds(0.6f);
    Check(map.PlayerMarker->MyNode().Active()
              && Judges::IsInside(Judges::ScreenRect(map.PlayerMarker), Judges::ScreenRect(map.MapRect), 8),
          "oyuncu işareti haritanın içinde");
    co_await Shot("_harita");
    if (const auto* const window = Win<UI::ZelkW5MapWin>(); !IsLegacy()) {
        Check(window != nullptr, "W5 büyük harita kaplaması kurulu");
        if (!window)
            co_return;
        Check(IsCentred(Judges::ScreenRect(window->Rect())),
              "büyük harita SINGLE: ekran ortasında " + Place(window->Rect()) + " (H Yapı)");
        // The old window's button stays in the tree and is merely inactive. It has to be found
        // there, so removing it from the layout would need a change here.
        Check(window->CloseIsTextless && !map.Win->MyNode().FindDeep("Kapat")->Active(),
              "kapat düğmesi yazısız X (H.3), «Kapat» metin düğmesi yok");
        // All three tabs must be visible, with the region selected from the start. The old
        // window's own node for the power map has to stay hidden, or it would show beside the new
        // tabs.
        Check(window->Tabs->Labels() == std::vector{T("W5.WIN.MAP_POWER"), T("W5.WIN.MAP_REGION"), T("W5.WIN.MAP_WORLD")}
                  && window->Tabs->Selected == UI::ZelkW5MapWin::TabRegion && window->Tabs->IsVisible(0)
                  && window->Tabs->IsVisible(1) && window->Tabs->IsVisible(2)
                  && !map.Win->MyNode().FindDeep("GucHaritasi")->Active(),
              "alt sekmeler soldan: '" + Base::Join(window->Tabs->Labels(), "' / '")
                  + "' (Bn3 / Bn1 / Bn2 gizli; doku 66, H.15-H.17)");
        Check(window->Title->ShownText() == UI::ZelkMainHud::SceneName(client->SceneId, client->MapName),
              "başlık sahne adı olduğu gibi (H.2, büyük harf yok) '" + window->Title->ShownText() + "' (H.2)");
    }
    // Shuts the map, so the next toggle opens it again.
    map.Toggle();
    co_await Frames(1);
}

}
