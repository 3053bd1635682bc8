/*
 * Plays the guild's voice room through on a running game server: a character without a guild
 * founds one, joins its voice room, leaves and comes back, then disbands the guild and sees the
 * room close with it. The steps work on the game's own guild module and voice session, and each
 * relies on the state in which the one before left them. A guild that was not founded, or a room
 * that was not entered, ends the run early, since the later steps would have nothing to work on.
 */
#include "Base/EnumName.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Features/Voice/ZelkVoiceGameSource.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Records.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Social/ZelkW5GuildVoicePanel.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkGuild;
using Voice::VoiceStatus;
namespace VoiceCmd = Protocol::Game::VoiceCmd;
namespace VoiceMessages = Protocol::Game::VoiceMessages;

/// The guild's voice room, with the game server's tokens and a real voice server.
class ZelkW5J60CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Found();
    Routine Join();
    Routine LeaveAndReturn();
    Routine EndGuild();

    static ZelkGuild& Guild() { return *Systems::ZelkSystems::Modules()->Guild; }
    static Voice::ZelkGuildVoiceSession& Session() { return Voice::ZelkGuildVoice::Instance->Session(); }
    // A line is kept when it holds either of the two marks; without such lines the result is an
    // empty string.
    static std::string Notes(const LinesSince& log)    // of the talk with the voice service
    {
        std::vector<std::string> lines = log.Get();
        std::erase_if(lines,
                      [](const std::string& line) { return !Base::Contains(line, "ses:") && !Base::Contains(line, "19900"); });
        return Base::Join(lines, " | ");
    }
    std::optional<Records> _told;    // by the server, since the beginning
    // Leaving the room is not enough: the backend must have logged out as well.
    static bool IsOut() { return !Session().InRoom() && !Session().Backend->LoggedIn(); }
};

namespace {

const Scenario::Entry<ZelkW5J60CanliTest> w5J60CanliTest({.Switch = "-zelkW5J60Canli",
                                                          .Tag = "[W5-J60-CANLI]",
                                                          .Report = "j60canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j60canli_",
                                                          .Pictures = "j60canli_{0:00}_{1}.png",
                                                          .Folder = "j60_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 600,
                                                          .NeedsRealTime = true});

}

Routine ZelkW5J60CanliTest::Steps()
{
    // Made before the first wait, so that a voice message that comes before Join is counted too.
    _told.emplace(*this);
    // Known must hold before InGuild is read below, or a state that has not come yet would look
    // like having no guild.
    co_await WaitFor([] { return UI::ZelkW5GuildUi::Instance && Voice::ZelkGuildVoice::Instance && Guild().Known; }, 20,
                     "W5 lonca penceresi + ses sunucusu, lonca durumu bilindi (12109)");
    // The cast gives null for any other kind of token source, so the wait ends only when the game
    // protocol's own source is the current one.
    co_await WaitFor([] { return bool(dynamic_cast<Voice::ZelkVoiceGameSource*>(Voice::ZelkVoiceTokenSource::Current().get())); },
                     5, "oyun protokolü kaynağı kuruldu (ZelkVoiceGameSource)");
    // The run disbands its guild at the end, which must not happen to one the character had
    // before.
    if (Guild().InGuild())
        co_return Fail("karakter zaten bir loncada");
    co_await Found();
    if (!Guild().InGuild())
        co_return;
    client->ui->Guild->Toggle();
    co_await Seconds(0.7f);
    UI::ZelkW5GuildUi::Instance->ShowVoice();
    co_await Frames(3);
    co_await Shot("hazir");
    co_await Join();
    if (Session().InRoom())
        co_await LeaveAndReturn();
    if (Session().InRoom())
        co_await EndGuild();
}

Routine ZelkW5J60CanliTest::Found()
{
    co_await EnsureLevel(ZelkGuild::CreateMinLevel);
    co_await EnsureItem(ZelkGuild::CreateItem);
    std::string why;
    // A request that was taken is not yet a guild, so InGuild is waited for separately.
    const bool isAsked = Taken(Guild().Create("j60ses"), why);
    Check(isAsked, "test loncası kur 'j60ses' " + why);
    co_await WaitFor([] { return Guild().InGuild(); }, 20, "lonca kuruldu");
    Step(Format("test loncasında: #{0}", Guild().CorpsId));
    co_await Seconds(1);
}

Routine ZelkW5J60CanliTest::Join()
{
    const LinesSince log(Guild().Link.Log);
    co_await Hands::Click("LoncaPenceresi/SesKatil");
    // Ends on success and on both kinds of failure, so that a refusal does not use up the whole
    // 60; the lines below sort out which it was.
    co_await Await(
        [] {
            return Session().InRoom() || Session().Status == VoiceStatus::Unavailable || Session().Status == VoiceStatus::Failed;
        },
        60);
    Step("ses ağ notları: " + Notes(log));
    // A server that said it has no voice service makes this a skip and not a failure.
    if (_told->Received(VoiceCmd::ZELK_STOC_VOICE_CONFIG, VoiceMessages::Unavailable) > 0)
        co_return Skip("sesli oda", "bu sunucunun ses sunucusu yok");
    Check(Session().InRoom(), Format("odada: durum {0}, bildiri «{1}», oda {2}", Base::EnumName(Session().Status),
                                     Session().NoticeKey, Session().Room() ? "lonca kanalı" : "yok"));
    co_await Seconds(1);
    const auto members = Session().Members("?");
    // The guild is new, so the own character must be alone in the list. The size is tested first,
    // which keeps members[0] from being read in an empty list.
    Check(members.size() == 1 && members[0].IsSelf && members[0].Name == client->Self->displayName,
          "kendi satırım lonca adıyla listede (" + (members.empty() ? "" : members[0].Name) + ")");
    // Without a room the name is empty and the check fails. For guild 42 the name has to end in
    // 42; what stands before it is not compared.
    const std::string room = Session().Room().value_or("");
    Check(room.ends_with(std::to_string(Guild().CorpsId)), "kanal adı sunucudan, kendi loncamın kimliğiyle bitiyor");
    co_await Shot("odada");
}

Routine ZelkW5J60CanliTest::LeaveAndReturn()
{
    co_await Hands::Click("LoncaPenceresi/SesAyril");
    // Off and not Busy are waited for too, so that the next click on the join button meets a
    // session that has finished leaving.
    co_await WaitFor([] { return IsOut() && Session().Status == VoiceStatus::Off && !Session().Busy(); }, 20,
                     "«Odadan ayrıl» → çıktı");
    co_await Hands::Click("LoncaPenceresi/SesKatil");
    co_await WaitFor([] { return Session().InRoom(); }, 60, "yeniden «Odaya katıl» → odada");
}

Routine ZelkW5J60CanliTest::EndGuild()
{
    const Records since(*this);
    const LinesSince log(Guild().Link.Log);
    std::string why;
    const bool isAsked = Taken(Guild().Disband(), why);
    Check(isAsked, "lonca dağıtılır " + why);
    // Nothing here leaves the room by hand: the session has to notice that the guild is gone,
    // leave and log out by itself.
    co_await WaitFor([] { return !Guild().InGuild() && IsOut(); }, 30, "loncadan çıkış → odadan düştü, oturum kapandı");
    co_await Seconds(1);
    Step("ses ağ notları: " + Notes(log));
    Check(since.ToldKey("W5.VOICE.N_LEFT_GUILD"), "sohbet satırı «" + UI::ZelkUiText::T("W5.VOICE.N_LEFT_GUILD") + "»");
    co_await Shot("cikis");
}

}
