/*
 * Plays guild voice chat from the microphone to another player's ears. VoiceRoom runs a game with
 * its own server and guild, Hummer stands in for the microphone, and each Listener is a further
 * player with a session and mixer of his own. The player's tone passes through his session and the
 * voice server to the Listener, where Hear and Loudest measure it. Connecting and sending go on in
 * real time, so the tests wait with Until instead of counting frames.
 */
#include "Base/Text.h"
#include "Engine/Audio/Mixer.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Features/Voice/ZelkVoiceGameSource.h"
#include "Features/Voice/ZelkVoiceServiceBackend.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Server/Core/GameServer.h"
#include "Server/Guild/Guilds.h"
#include "Server/Voice/VoiceServer.h"
#include "Stage/PlayedGame.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Social/ZelkW5GuildVoicePanel.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <thread>

// Against a real voice server. Sound takes real time, so the game's clocks hardly turn here.
using namespace Zelk;
using namespace Zelk::Voice;
using namespace std::chrono_literals;
using Engine::Key;
using Steady = std::chrono::steady_clock;

namespace {

/// Hums until it is unplugged, at the pace of a real one.
class Hummer : public Engine::Microphone {
public:
    static inline std::atomic<int> PluggedIn = 0;    // how often; older ones are dead
    // Taken once, at construction. Raising PluggedIn silences the existing Hummers for good, and
    // only one opened afterwards hums again.
    const int Plug = PluggedIn;

    bool Read(std::span<int16_t> packet) override
    {
        if (Steady::now() < _next || Plug != PluggedIn)
            return false;
        // Counted from the time the packet was due, not from now, so a late reader catches up and
        // the average pace holds.
        _next += 20ms;
        for (int16_t& sample : packet)
            sample = int16_t(8000 * std::sin(double(_samples++) * 0.06));
        return true;
    }

private:
    Steady::time_point _next = Steady::now();
    int64_t _samples = 0;
};

// An empty list also makes opening fail, which is how a player without a microphone is made.
// Otherwise any name gets a Hummer, listed or not.
Engine::Microphone::Kind Microphones(std::vector<std::string> names)
{
    return {[names] { return names; },
            [names](const std::string&) { return names.empty() ? nullptr : std::make_unique<Hummer>(); }};
}

Engine::VoiceService& ServiceOf(ZelkGuildVoiceSession& session)
{
    // The cast is unchecked, so the session must have been built on a ZelkVoiceServiceBackend, as
    // the Listener's is.
    return static_cast<ZelkVoiceServiceBackend&>(*session.Backend).Service;
}

/// Another player, who has no microphone.
struct Listener {
    Listener(Systems::ZelkSystemSet& modules) : Modules(modules)
    {
        ServiceOf(Session).Microphones = Microphones({});
        Ears.Add(ServiceOf(Session).Heard);
    }
    int Hear()    // how loud the next hundredth of a second is
    {
        std::array<int16_t, 960> block;
        Ears.Mix(block);
        return *std::max_element(block.begin(), block.end());
    }

    Systems::ZelkSystemSet& Modules;
    const std::shared_ptr<ZelkVoiceGameSource> Source = std::make_shared<ZelkVoiceGameSource>(Modules.Link);
    // The lambda holds this, so a Listener must stay where it was built. The memory store keeps
    // his volumes and mutes apart from the player's settings.
    ZelkGuildVoiceSession Session{std::make_shared<ZelkVoiceServiceBackend>(), [this] { return Source; },
                                  std::make_shared<ZelkVoiceSettings>(std::make_shared<ZelkVoiceSettings::MemoryStore>())};
    Engine::Mixer Ears;
};

struct VoiceRoom : testing::Test {
    void SetUp() override
    {
        if (!Server::VoiceServer::IsInstalled())
            GTEST_SKIP() << "tools/setup could not fetch the voice server";
        // This is static and would otherwise carry over from the test before.
        ZelkVoiceServiceBackend::_servicesCredentials.reset();
        WithServer([&](Server::VoiceServer& voice) { Certificate = voice.Certificate(); });
        // Tests change the talk key, the device and the mode, and each has to start from the same
        // ones.
        Own().Settings->ResetDefaults();
        ServiceOf(Own()).Microphones = Microphones({"Masa", "Kulaklık"});
        ServiceOf(Own()).AlsoTrusted = Certificate;
        Game.OnServer([](Server::Player& player) {
            Server::Guilds::Changed(player.World, Server::Guilds::Found(player.World, player.Who, "Kurtlar"));
            Server::Guilds::ShowFaction(player.World, player.Who.GlobalId);
        });
        Game.Press(Key::G);
        Game.Wait(1);
        UI::ZelkW5GuildUi::Instance->ShowVoice();
        Game.Wait(0.5f);
    }

    static ZelkGuildVoiceSession& Own() { return ZelkGuildVoice::Instance->Session(); }
    static UI::ZelkW5GuildVoicePanel& Panel() { return *UI::ZelkW5GuildUi::Instance->VoicePanel; }
    void WithServer(const std::function<void(Server::VoiceServer&)>& action)
    {
        Game.Server().Do([&](Server::GameServer& server) { action(Server::VoiceServer::Of(server.World)); });
    }
    void Until(const std::string& what, const std::function<bool()>& condition)
    {
        // Sleeps before each check, so that real time passes for the sound while the game's frames
        // go on.
        Game.Until(what, [&] { return std::this_thread::sleep_for(10ms), condition(); }, 90);
    }
    void Enter()
    {
        Game.Click("SesKatil");
        Until("the room", [] { return Own().InRoom(); });
    }
    Listener& Come(const std::string& name, bool ofOwnGuild)
    {
        // The server part has to be done before SetGuild, because it fills in the id. A mate is
        // admitted to the player's guild, a stranger founds one under his own name. This session
        // has no game window behind it, so it's told its guild and asked to join by hand.
        Listener& other = Others.emplace_back(Game.Join(name));
        const uint32_t own = Game.Modules().Guild->CorpsId;
        uint32_t id = 0;
        Game.OnServer(
            [&](Server::Player& player) {
                Server::Guild& guild = ofOwnGuild ? Server::Guilds::All(player.World).at(own)
                                                  : Server::Guilds::Found(player.World, player.Who, name);
                if (ofOwnGuild)
                    Server::Guilds::Admit(guild, player.Who);
                Server::Guilds::Changed(player.World, guild);
                id = guild.Info.CorpsId;
            },
            name);
        ServiceOf(other.Session).AlsoTrusted = Certificate;
        other.Session.SetGuild(true, id);
        other.Session.RequestJoin();
        Until(name + " in a room", [&] { return other.Session.InRoom(); });
        return other;
    }
    int Loudest(Listener& listener)    // after what was on its way
    {
        int loudest = 0;
        // Each round takes a hundredth of a second of sound. The maximum starts over up to i = 59,
        // so the first 59 blocks, 0.59 s, are dropped as left over from before, and the peak of
        // the last 41 is returned.
        for (int i = 0; i < 100; i++, Game.Frame(), std::this_thread::sleep_for(8ms))
            loudest = std::max(i < 60 ? 0 : loudest, listener.Hear());
        return loudest;
    }

    PlayedGame Game;
    std::string Certificate;
    // A deque, because Come hands out references that must survive the next arrival and a Listener
    // can't be moved. Declared after Game, so the listeners go before the game whose modules they
    // use.
    std::deque<Listener> Others;
};

}

TEST_F(VoiceRoom, OnlyTheOwnGuildHearsAndOnlyWhileTheKeyIsHeld)
{
    // Switches to talking by key; in the tests that don't click it, the hum is heard without one.
    Game.Click("SesKip");
    Enter();
    Listener &mate = Come("Bora", true), &stranger = Come("Ece", false);
    EXPECT_EQ(mate.Session.NoticeKey, "W5.VOICE.N_NO_MIC");
    Until("two rows", [] { return Panel().RowCount == 2 && Panel().RowName(1) == "Bora"; });
    EXPECT_EQ(Loudest(mate), 0);

    Engine::Input::PutKey(Key::R, true);
    const Steady::time_point pressed = Steady::now();
    Until("the tone", [&] { return mate.Hear() > 2000; });
    std::cout << "heard after " << (Steady::now() - pressed) / 1ms << " ms\n";
    Until("who speaks", [&] { return Panel().RowSpeaking(0) && mate.Session.Members("").at(1).Speaking; });
    // Measured while the mate hears the tone, so silence here means another room and not a missing
    // sound.
    EXPECT_EQ(Loudest(stranger), 0);

    const std::string speaker = mate.Session.Members("").at(1).PlayerId;
    const int usual = Loudest(mate);
    mate.Session.SetMemberVolume(speaker, 25);
    // 25 is a percentage: from a usual peak of 8000 about 2000 is expected, and 1000 to 3000 is
    // accepted.
    EXPECT_NEAR(Loudest(mate), usual / 4, usual / 8);
    mate.Session.SetMemberMuted(speaker, true);
    EXPECT_EQ(Loudest(mate), 0);
    // Unmuted again, so that the silence below can only come from the typing.
    mate.Session.SetMemberMuted(speaker, false);

    Game.Press(Key::Return);    // into the chat, with the key still down
    ASSERT_TRUE(ZelkGuildVoice::Typing());
    EXPECT_EQ(Loudest(mate), 0);
}

TEST_F(VoiceRoom, AHeadsetThatWasUnpluggedForAMomentIsHeardAgain)
{
    Enter();
    Listener& mate = Come("Bora", true);
    EXPECT_GT(Loudest(mate), 2000);
    Hummer::PluggedIn++;
    int quiet = 0;    // it may be heard again within a second
    // Twenty quiet blocks in a row, 0.2 s; a louder one starts the count over, so a short gap in
    // the tone isn't taken for the unplugging.
    Until("silence", [&] { return (quiet = mate.Hear() < 50 ? quiet + 1 : 0) == 20; });
    Until("the tone", [&] { return mate.Hear() > 2000; });
}

TEST_F(VoiceRoom, WhoseMicrophoneCantBeOpenedIsToldUntilHeHasChosenAnother)
{
    // Masa is still listed but can't be opened, as with a device that another program holds.
    ServiceOf(Own()).Microphones.Open = [](const std::string& name) {
        return name == "Kulaklık" ? std::make_unique<Hummer>() : nullptr;
    };
    Enter();
    Until("told", [] { return Own().NoticeKey == ZelkGuildVoiceSession::NoMicrophone; });
    Game.Wait(0.5f);
    EXPECT_TRUE(Base::Contains(Game.Read("LoncaPenceresi"), "Mikrofonun kapalı")) << Game.Read("LoncaPenceresi");
    Own().Settings->SetInputDevice("Kulaklık");
    Until("found", [] { return Own().NoticeKey.empty() && !Own().IsSilent(); });
}

TEST_F(VoiceRoom, WhoeverTalksByAKeyDoesNothingElseWithIt)
{
    Own().Settings->SetPushToTalk(true);
    Own().Settings->SetPushToTalkKey(int32_t(Key::L));
    const auto press = [this] {
        Game.Press(Key::L);
        Game.Wait(0.5f);
        return UI::ZelkW5TalvorUi::Instance->Center->IsShown();
    };
    // L opens a window and closes it again. Outside a room it does so even though it's the talk
    // key. The window is closed before Enter, so a press that still got through would show it and
    // return true.
    EXPECT_TRUE(press());
    EXPECT_FALSE(press());
    Enter();
    EXPECT_FALSE(press());
    Own().Settings->SetPushToTalkKey(int32_t(Key::Pad4));
    // Pad4 would turn the camera, so an unchanged yaw shows that the talk key was kept from it.
    const float yaw = Game.Client->camRig->yaw;
    Game.Press(Key::Pad4);
    Game.Wait(0.5f);
    EXPECT_EQ(Game.Client->camRig->yaw, yaw);
    Own().Settings->SetPushToTalk(false);
    EXPECT_TRUE(press());
}

TEST_F(VoiceRoom, WhoIsExpelledHearsNothingMoreWhateverHisClientDoes)
{
    Enter();
    Listener& mate = Come("Bora", true);
    EXPECT_GT(Loudest(mate), 2000);
    std::string why;
    ASSERT_TRUE(Taken(Game.Modules().Guild->Kick(mate.Modules.Link.SelfInit->IdCard), why)) << why;
    Until("he is out", [&] { return mate.Session.NoticeKey == "W5.VOICE.N_REMOVED" && Panel().RowCount == 1; });
    EXPECT_EQ(Loudest(mate), 0);

    Game.Command(".mute Alp 5");
    // Checked without waiting: the session is already out of the room when the command returns.
    // Only the next attempt to join brings the notice.
    EXPECT_TRUE(Own().IsIdle());
    Game.Click("SesKatil");
    Until("the refusal", [] { return Own().NoticeKey == "W5.VOICE.N_MUTED_UNTIL"; });
}

TEST_F(VoiceRoom, AVoiceServerThatComesBackIsFoundAgainAndOneThatStaysAwayIsGivenUp)
{
    Enter();
    WithServer([](Server::VoiceServer& voice) { voice.Kill(); });    // the next token starts it anew
    // The loss has to be seen first, because right after the kill the session may still report
    // Ready and the next wait would end at once.
    Until("lost", [] { return Own().Status == VoiceStatus::Reconnecting; });
    Until("recovered", [] { return Own().Status == VoiceStatus::Ready && Own().InRoom() && Panel().RowCount == 1; });

    ServiceOf(Own()).RecoverSeconds = 3;
    // Switched off before the kill, or a token asked for in between could start the server again.
    WithServer([](Server::VoiceServer& voice) { voice.IsSwitchedOff = true, voice.Kill(); });
    Until("failed", [] { return Own().Status == VoiceStatus::Failed; });
    EXPECT_EQ(Own().NoticeKey, "W5.VOICE.N_DISCONNECTED");
}

TEST_F(VoiceRoom, AServerThatNobodyVouchesForGetsNoToken)
{
    ServiceOf(Own()).AlsoTrusted.clear();
    Game.Click("SesKatil");
    Until("failed", [] { return Panel().RetryShown(); });
    // Trust is looked up anew on each attempt, so the retry button is enough and no new session is
    // needed.
    ServiceOf(Own()).AlsoTrusted = Certificate;
    Game.Click("SesTekrar");
    Until("the room", [] { return Own().InRoom(); });
    Game.Leave();
    EXPECT_TRUE(Own().IsIdle());
}

TEST_F(VoiceRoom, WithoutAVoiceServerThePlayerIsTold)
{
    WithServer([](Server::VoiceServer& voice) { voice.IsSwitchedOff = true; });
    Game.Click("SesKatil");
    Until("the answer", [] { return Panel().EmptyText() == UI::ZelkUiText::T("W5.VOICE.NOT_ENABLED"); });
    EXPECT_FALSE(Panel().JoinInteractable());
}

TEST_F(VoiceRoom, TheSettingsChooseDeviceLevelAndKey)
{
    Enter();
    Listener& mate = Come("Bora", true);
    UI::ZelkW5SettingsUi& settings = *UI::ZelkW5SettingsUi::Instance;
    Game.Press(Key::G);
    settings.Show(true);
    settings.ShowTab(settings.TabVoice);
    Game.Wait(1);
    Game.Click("SesMikrofonListe");
    Game.Wait(0.3f);
    Game.Click(Game.SeeText("Kulaklık"));
    EXPECT_EQ(Own().Settings->InputDevice(), "Kulaklık");
    EXPECT_GT(Loudest(mate), 2000);
    settings.VoiceSliders.at("SesMikrofonKaydirac")->SetValue(0);
    // Near silence is enough here; the test doesn't ask for exact zeros as it does after muting.
    EXPECT_LT(Loudest(mate), 50);

    Game.Click("Tus_ZELK_VOICE_PTT");
    Game.Press(Key::B);
    EXPECT_NE(settings.VoiceKeyRefusal, "") << "the bag has that key";
    // No second click on the row: after the refusal it still waits for a key.
    Game.Press(Key::L);
    EXPECT_EQ(settings.VoiceTexts.at("Tus")->ShownText(), "L");
    // The other way round the key is given up: an item slot may take L from the voice chat, which
    // then falls back to R.
    settings.StartAssign("ITEM1");
    settings.Assign(Key::L, 0);
    EXPECT_EQ(Own().Settings->PushToTalkKey(), 'r');
}
