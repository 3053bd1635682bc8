/*
 * Checks the quest log in two passes: first its tab of quests that could be taken, then its
 * opening by a server panel message. The cue module computes the available quests for a fixed
 * level, and the log's rows, details and selection are compared with the cue's ActiveCount and
 * ActiveByScene. The log is closed between the passes, so the second one starts from a shut
 * window.
 */
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/World/WorldStep.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The quests that the player could take, in the quest log; and the log that the server opens.
class OfferedQuests final : public WorldStep {
    static constexpr uint16_t TaskList = 131;

    Routine Play() override
    {
        Quests::ZelkQuestCue* const cue = modules->QuestCue;
        const auto log = client->ui->Quests;
        // Leaves before an override or cleanup is registered, since all that follows dereferences
        // both.
        if (!log || !cue)
            co_return Fail("görev penceresi / ipucu modülü yok");
        // Must precede Refresh, so that the cue is counted for level 42 whatever the offline
        // player's level is.
        undo.Set(cue->Level, [] { return 42; });
        // Toggle flips the state, so it is called only while the log is open; otherwise the
        // cleanup would open it. The lambda copies log and does not depend on Play's locals.
        undo.Later([log] {
            if (log->Open())
                log->Toggle();
        });
        cue->Refresh();
        if (!log->Open())
            log->Toggle();
        co_await Frames(2);
        log->ShowAvailable(true);
        co_await Seconds(0.4);

        Check(log->AvailableTab && cue->ActiveCount > 0 && log->RowCount() == cue->ActiveCount && !cue->ActiveByScene.Empty(),
              Format("g01 Alınabilir sekmesi: {0} görev, {1} harita kökü (ipucu sayımı {2})", log->RowCount(),
                     cue->ActiveByScene.Count(), cue->ActiveCount));
        Check(log->EmptyText().empty() && log->SelectedAvailable >= 0 && !log->DetailText().empty() && !log->AbandonVisible(),
              Format("g01 seçili {0}, ayrıntı var, 53584 yok, bırak düğmesi yok", log->SelectedAvailable));
        Check(log->LinkCount() == 1 && Base::Contains(log->DetailText(), "<link=\"L0\">"),
              Format("g01 ayrıntıda konum bağlantısı ({0})", log->LinkCount()));
        // The text is kept in a named local because leaf is a view into it. The first row without
        // a "- " or "+ " prefix wins; if there is none, leaf stays empty and the check for "("
        // fails.
        const std::string rows = log->RowsText();
        std::string_view leaf;
        for (const std::string_view row : Base::Split(rows, '\n'))
            if (leaf.empty() && !row.starts_with("- ") && !row.starts_with("+ "))
                leaf = row;
        Check(Base::Contains(leaf, "("), Format("g01 yaprak 11131 biçiminde: «{0}»", leaf));
        Check(log->RowOverlaps().empty(),
              "g01 satırlar üst üste değil" + (log->RowOverlaps().empty() ? "" : ": " + log->RowOverlaps()));
        co_await Shot("g01_alinabilir");

        // Takes the first quest that is not selected already; -1 means none was found. With a
        // single available quest the selection test is skipped, not failed.
        int32_t other = -1;
        for (const auto& [scene, quests] : cue->ActiveByScene)
            for (const int32_t quest : quests)
                if (other < 0 && quest != log->SelectedAvailable)
                    other = quest;
        if (other >= 0) {
            log->Select(other);
            co_await Frames(2);
            Check(log->SelectedAvailable == other && !log->DetailText().empty(), Format("g01 başka yaprak seçildi ({0})", other));
        } else {
            Skip("g01 başka yaprak", "alınabilir tek görev var");
        }
        log->Toggle();
        co_await Seconds(0.3);
        // Read before the panel message goes out, so that the later check shows the message itself
        // opened the log.
        const bool wasClosed = !log->Open();
        OpenPanel(TaskList);
        co_await Seconds(0.3);
        Check(wasClosed && log->Open() && !log->AvailableTab, "g02 13523 {131}: görev penceresi açık, «Mevcut» sekmesi");
        co_await Shot("g02_panel131");
    }
};

const TezgahStep::Entry<OfferedQuests> offeredQuests(WorldStep::First, "gorevler");

}

}
