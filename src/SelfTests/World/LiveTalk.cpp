/*
 * Runs two live checks as coroutine steps. The first opens the quest window, counts the quests on
 * offer against the cue module's own lists and closes the window; the second sends a line to the
 * world channel and judges either the refusal or the sending. Both compare what a window shows
 * with a second source: the module's data, or the messages recorded since a given moment. The two
 * classes share no state, and the static entries at the end register them.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/World/LivePart.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The quests that this character could take.
class LiveQuests final : public LivePart {
    Routine Steps() override
    {
        const auto log = client->ui->Quests;
        const bool isBuilt = log && Systems::ZelkSystems::Modules();
        Check(isBuilt, "4 görev penceresi + ipucu modülü (ZelkQuestCue) kuruldu");
        if (!isBuilt)
            co_return;
        const Quests::ZelkQuestCue& cue = *Systems::ZelkSystems::Modules()->QuestCue;
        if (!log->Open())
            log->Toggle();
        // The counts below make sense once the server's list has arrived. Without this wait, an
        // empty list would look like a character with nothing to take and end in the skip.
        co_await WaitFor([] { return Quests::ZelkQuests::Instance->ListReceived; }, 6, "4 görev listesi");
        co_await Frames(2);
        log->ShowAvailable(true);
        co_await Seconds(0.5);
        size_t leaves = 0;
        for (const auto& [scene, quests] : cue.ActiveByScene)
            leaves += quests.size();
        Check(log->Open() && log->AvailableTab, "4 «Alınabilir» sekmesi açıldı (ZelkQuestUi.ShowAvailable)");
        Step(Format("4 alınabilir: {0} satır, {1} harita kökü, {2} yaprak (ipucu sayımı {3}, tablolar {4})", log->RowCount(),
                    cue.ActiveByScene.Count(), leaves, cue.ActiveCount, cue.TablesLoaded() ? "yüklü" : "YOK"));
        if (leaves == 0) {
            Skip("4 ilk yaprağın ayrıntısı", "bu karakter için alınabilir görev yok (boş metin «" + log->EmptyText() + "»)");
        } else {
            const auto& [scene, quests] = *cue.ActiveByScene.begin();
            // A negative SelectedAvailable means no leaf is chosen. The first quest of the first
            // scene is then selected, so that the check has a detail text to look at.
            if (log->SelectedAvailable < 0)
                log->Select(quests.front());
            co_await Frames(2);
            // Rows are compared with quests, not with scenes: two scenes holding 3 and 2 quests
            // make 5 leaves, and RowCount has to be 5.
            Check(log->RowCount() == int32_t(leaves) && log->SelectedAvailable >= 0 && !log->DetailText().empty(),
                  Format("4 seçili yaprak {0}: ayrıntı {1} karakter, satır {2} = yaprak {3}", log->SelectedAvailable,
                         Base::Utf16Length(log->DetailText()), log->RowCount(), leaves));
        }
        co_await Shot("4_alinabilir");
        log->ShowAvailable(false);
        // The window is open by now whoever opened it, so this toggle closes it even if it was
        // open before the steps began.
        log->Toggle();
        co_await Frames(1);
        Check(!log->Open(), "4 görev penceresi kapandı");
    }
};

/// A word to the whole world: who may say one has to wait before the next; a beginner may not.
class LiveChat final : public LivePart {
    Routine Steps() override
    {
        constexpr uint16_t say = Protocol::Game::FmiCmd::FMI_CTOS_ER_CHAT;
        constexpr uint32_t tooYoung = 9412, tooSoon = 5062;
        const auto chat = client->ui->Chat;
        Check(bool(chat), "5 sohbet kutusu");
        if (!chat)
            co_return;
        // The init capture reads the channel here, before the first send, so undo brings back the
        // one that was set at the start.
        undo.Later([chat, channel = chat->Channel] { chat->SetChannel(channel); });
        const int32_t level = client->combat->Level, minimum = UI::ZelkChatBox::TalkConfig().ShoutMinLevel;
        const auto tell = [](const auto& refusal, const char* none) { return refusal ? refusal->ToString() : none; };
        const auto expected = chat->TalkRefusal(UI::ChatChannel::World);
        // Refusal and level must agree both ways: with a minimum of 30, level 29 has to be refused
        // and level 30 must not be.
        Check(expected.has_value() == (level < minimum),
              Format("5 seviye {0}: ön denetim {1}", level, tell(expected, "ret yok")));
        const size_t lines = chat->Sent.size();
        Records since(*this);
        chat->Send("!~F2 tezgah");
        co_await Seconds(0.5);
        // An unchanged count means that the line did not leave the box, so neither branch below
        // could be judged.
        if (chat->Sent.size() == lines)
            co_return Skip("5 sohbet", "ileti sohbet kutusunda kaldı (susturulmuş hesap, 13228)");
        if (expected) {
            Step(Format("5 dal: RET (seviye {0}, ön denetim {1})", level, expected->ToString()));
            Check(chat->LastRefusal && chat->LastRefusal->TextId == expected->TextId && since.Sent(say) == 0,
                  Format("5 dünya kanalı reddedildi: {0}, 4223 gitmedi ({1} → {2})", tell(chat->LastRefusal, "ret yok"), 0,
                         since.Sent(say)));
            if (level < minimum)
                Check(expected->TextId == tooYoung, Format("5 seviye {0} < {1}: ret metni 9412", level, minimum));
            // The key starts with the text id, or with VIP0 when the id is 0: 9412 becomes
            // 9412:P1-12.
            Check(since.ToldKey((expected->TextId == 0 ? "VIP0" : Format("{0}", expected->TextId)) + ":P1-12"),
                  "5 ret kayan mesaj olarak gösterildi");
        } else {
            Step(Format("5 dal: GÖNDERİM (seviye {0})", level));
            const auto* const sent = since.LastSent(say);
            // The count comes first in the chain, so the pointer is followed only when exactly one
            // message was recorded.
            Check(!chat->LastRefusal && since.Sent(say) == 1 && sent->P1 == UINT16_MAX
                      && since.Heard(UI::ChatChannel::World, "F2 tezgah"),
                  Format("5 dünya kanalı: ileti gitti (4223 {0} → {1})", 0, since.Sent(say)));
            // The count starts anew here. Otherwise the first message would still be in it, and
            // the 0 expected after the second send could not come out.
            since.Mark();
            chat->Send("!~F2 tezgah 2");
            co_await Seconds(0.3);
            Check(chat->LastRefusal && chat->LastRefusal->TextId == tooSoon && since.Sent(say) == 0,
                  Format("5 hemen ikinci gönderim: bekleme süresi reddi {0} (5062), 4223 gitmedi ({1} → {2})",
                         tell(chat->LastRefusal, "yok"), 0, since.Sent(say)));
        }
        co_await Shot("5_sohbet");
    }
};

// The order is also the number that opens this part's messages.
const Scenario::Entry<LiveQuests> quests({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 4});
const Scenario::Entry<LiveChat> chat({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 5});

}

}
