/*
 * Plays a fight for territory 30424 on a live server, steering it with ".isgal" chat commands and
 * checking what the client shows. Steps joins a guild, frees the territory and fixes the day, then
 * runs the phases in order: two notices, the field, the result. Each phase builds on the server
 * state left by the one before, so they cannot be reordered. OnNet works beside them and writes
 * the occupy messages into the report as raw bytes.
 */
#include "Features/Combat/ZelkOccupyScene.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkOccupy.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Contest/OccupyMessages.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Contest/ZelkW5OccupyResultUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkOccupyScene;

/// A territory without an owner is fought for on a server: announced, entered, won.
class ZelkW5IsgalCanliTest final : public Scenario {
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    Routine Announced(const char* time, uint32_t text);
    Routine Field();
    Routine Won();

    const Social::ZelkGuild& Guild() const { return *Systems::ZelkSystems::Instance->Guild(); }
    void CheckPlate(const Game::ZelkNpc& unit);
};

namespace {

constexpr int32_t FieldScene = 115;

const Scenario::Entry<ZelkW5IsgalCanliTest> w5IsgalCanliTest({.Switch = "-zelkW5IsgalCanli",
                                                              .Tag = "[W5-CANLI-ISGAL]",
                                                              .Report = "canli_isgal.txt",
                                                              .Form = ReportForm::Lines,
                                                              .Passed = "BİTTİ",
                                                              .Failed = "KALDI ({0})",
                                                              .Files = "canli_isgal_",
                                                              .Folder = "canli_isgal",
                                                              .Width = 1920,
                                                              .Height = 1080,
                                                              .MostSeconds = 600});

}

void ZelkW5IsgalCanliTest::OnNet(const Net::NetEvent& event)
{
    const auto* const raw = event.As<Net::RawGameEvent>();
    if (!raw || raw->Msg.Cmd != FmiCmd::FMI_STOC_OCCUPY_NPC_MSG)
        return;
    const SPackMessage& m = raw->Msg;
    std::string bytes;
    // Where char is signed, a byte from 0x80 up would format as a negative number; the cast to
    // uint8_t keeps it at two hex digits.
    for (const char byte : m.Data)
        bytes += Format(" {0:X2}", uint8_t(byte));
    // Para2 and Para3 are shown signed, so 0xFFFF reads as -1 in the report.
    Step(Format("13891 {{{0}, {1}, {2}}} + {3} B:{4}", m.Para1, int16_t(m.Para2), int16_t(m.Para3), m.Data.size(), bytes));
}

Routine ZelkW5IsgalCanliTest::Steps()
{
    co_await EnsureLevel(30);
    Chat(".isgal lonca J8Akincilar");
    co_await WaitFor([this] { return Guild().InGuild(); }, 10, "loncada");
    // The later checks compare against our guild's CorpsId, so the run ends here without one.
    // Territory and clock are still untouched, so there is nothing to reset yet.
    if (!Guild().InGuild())
        co_return;
    Step(Format("lonca {0}", Guild().CorpsId));
    // Registered before the first command that changes the territory or the clock, so the reset is
    // already queued if a later step ends the run.
    undo.Later([this] {
        for (const char* const command : {"sifirla 30424", "sahip 30424 -1", "saat off", "gun off"})
            Chat(Format(".isgal {0}", command));
    });
    // The owner -1 set here is what Field later expects to find as NoCorps in DefendCorps.
    for (const char* const command : {"sifirla 30424", "sahip 30424 -1 ben", "gun 3"})    // nobody's, on a Wednesday
        Chat(Format(".isgal {0}", command));
    // Both times lie five seconds before a half or full hour, so the server clock crosses the mark
    // itself within the 60 seconds that Announced waits.
    co_await Announced("18:29:55", 21653);
    co_await Shot("bant_30dk");
    co_await Announced("18:59:55", 21655);
    co_await Field();
    co_await Won();
}

Routine ZelkW5IsgalCanliTest::Announced(const char* time, uint32_t text)
{
    const auto band = UI::ZelkW5PublicBand::Instance;
    Chat(Format(".isgal saat {0}", time));
    // WaitFor's routine is returned, not awaited, so this method's locals are gone when the
    // condition runs; capturing by value keeps band and text valid. Without a band the condition
    // stays false.
    return WaitFor([=] { return band && band->Shown() && band->Current() == UI::ZelkNoticeOut::T(text); }, 60,
                   "duyuru bandı: «" + UI::ZelkNoticeOut::T(text) + "»");
}

Routine ZelkW5IsgalCanliTest::Field()
{
    auto& occupy = *Systems::ZelkSystems::Instance->Occupy();
    int32_t told = 0;
    // Subscribed before the command is sent, so a STARTINFO that arrives while the scene is still
    // loading is counted too.
    const auto watch = occupy.StartInfoChanged.Subscribe([&] { told++; });
    Chat(".isgal gir 30424");
    // Scene change, entry into the world and STARTINFO are awaited together, so their order of
    // arrival does not matter.
    co_await WaitFor([&, this] { return client->SceneId == FieldScene && InWorld() && told > 0; }, 60,
                     "savaş sahnesi 115, STARTINFO");
    co_await Seconds(2);
    Check(occupy.DefendCorps == occupy.NoCorps && occupy.AttackCorps[0] == Guild().CorpsId,
          Format("STARTINFO: savunan {0}, saldıran {1}", occupy.DefendCorps, occupy.AttackCorps[0]));
    const auto scene = ZelkOccupyScene::Instance;
    Check(scene && scene->Active(), "işgal sahnesi etkin");
    const std::string own = ZelkOccupyScene::PlateHex(client->Self->MyNode().FindBelow<Game::ZelkLabel>(true)->text);
    Check(own == Engine::Ui::Markup::Hex(ZelkOccupyScene::AlliedPlayer), "kendi plakası dost mavisi: " + own);
    for (const Npc& unit : Npcs())
        if (unit->label)
            CheckPlate(*unit);
    co_await Shot("sahne_115");
}

void ZelkW5IsgalCanliTest::CheckPlate(const Game::ZelkNpc& unit)
{
    // An object that is not listed in Others counts as having no guild.
    const auto faction = Guild().Others.find(unit.crid);
    const uint32_t guild = faction == Guild().Others.end() ? ZelkOccupyScene::None : faction->second.CorpsId;
    const auto relation = ZelkOccupyScene::PlateRelation(Guild().CorpsId, guild, unit.actorType == "FUNC_NPC");
    const std::string shown = ZelkOccupyScene::PlateHex(unit.label->text),
                      wanted = Engine::Ui::Markup::Hex(ZelkOccupyScene::PlateColor(relation, /*player*/ false));
    // Only the colour is checked. The click rule is merely reported, and a unit for which NpcTouch
    // gives no answer is written as an attack.
    Check(shown == wanted,
          Format("birim #{0} «{1}» lonca {2} {3} → {4} (beklenen {5}), tık {6}", unit.crid, unit.displayName, int32_t(guild),
                 unit.actorType, shown, wanted, ZelkOccupyScene::Instance->NpcTouch(unit).value_or(false) ? "dokun" : "saldır"));
}

Routine ZelkW5IsgalCanliTest::Won()
{
    const auto window = UI::ZelkW5OccupyResultUi::Instance;
    Chat(".isgal bitir 30424 saldiran");
    // Window, list and personal score are awaited together, because an open window alone does not
    // mean that the figures have arrived.
    co_await WaitFor([=] { return window->Open() && window->RowsShown > 0 && !window->Person(1).empty(); }, 15,
                     "sonuç penceresi ve puanlar");
    // The command lets the attackers win and Field has shown our guild to be the attacker, hence
    // AttackSuccess.
    Check(window->LastKind == OccupyOp::AttackSuccess && window->WindowRect->Position().Length() < 0.01f,
          Format("sonuç penceresi açık, ortada (tür {0})", window->LastKind));
    Step(Format("kişisel puan: Puan {0} · Öldüren {1} · Ölüm {2}", window->Person(1), window->Person(2), window->Person(3)));
    Step(Format("puan listesi {0} satır, sıra «{1}»: {2}", window->RowsShown, window->Person(4), window->Row(0)));
    co_await Shot("sonuc");
}

}
