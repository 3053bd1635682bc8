#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Records.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The quests that this character could take.
class LiveQuests final : public Scenario {
    Routine Steps() override
    {
        const auto log = client->ui->Quests;
        const Quests::ZelkQuestCue& cue = *Systems::ZelkSystems::Modules()->QuestCue;
        undo.Later([log] {
            log->ShowAvailable(false);
            if (log->Open())
                log->Toggle();
        });
        if (!log->Open())
            log->Toggle();
        co_await WaitFor([] { return Quests::ZelkQuests::Instance->ListReceived; }, 6, "görev listesi");
        log->ShowAvailable(true);
        co_await Seconds(0.5);
        size_t leaves = 0;
        for (const auto& [scene, quests] : cue.ActiveByScene)
            leaves += quests.size();
        Check(log->Open() && log->AvailableTab && leaves > 0 && log->RowCount() == int32_t(leaves),
              Format("«Alınabilir» sekmesi: {0} satır = {1} görev", log->RowCount(), leaves));
        Check(log->SelectedAvailable >= 0 && !log->DetailText().empty(),
              Format("seçili {0}: ayrıntı var", log->SelectedAvailable));
        co_await Shot("4_alinabilir");
    }
};

/// A word to the whole world: who may say one has to wait before the next; a beginner may not.
class LiveChat final : public Scenario {
    Routine Steps() override
    {
        constexpr uint16_t say = Protocol::Game::FmiCmd::FMI_CTOS_ER_CHAT;
        constexpr uint32_t tooYoung = 9412, tooSoon = 5062;
        const auto chat = client->ui->Chat;
        undo.Later([chat, channel = chat->Channel] { chat->SetChannel(channel); });
        const bool mayShout = client->combat->Level >= UI::ZelkChatBox::TalkConfig().ShoutMinLevel;
        Records since(*this);
        chat->Send("!~F2 tezgah");
        co_await Seconds(0.5);
        if (!mayShout) {
            Check(since.ToldKey(Format("{0}:P1-12", tooYoung)) && since.Sent(say) == 0, "seviye yetmez → 9412, 4223 gitmedi");
            co_return;
        }
        Check(since.Sent(say) == 1 && since.Heard(UI::ChatChannel::World, "F2 tezgah"), "dünya kanalı: ileti gitti ve duyuldu");
        since.Mark();
        chat->Send("!~F2 tezgah 2");
        co_await Seconds(0.3);
        Check(since.ToldKey(Format("{0}:P1-12", tooSoon)) && since.Sent(say) == 0, "hemen ikinci gönderim → 5062, 4223 gitmedi");
        co_await Shot("5_sohbet");
    }
};

const Scenario::Entry<LiveQuests>
    quests({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 4, .Label = "görev: "});
const Scenario::Entry<LiveChat> chat({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 5, .Label = "sohbet: "});

}

}
