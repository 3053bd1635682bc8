/*
 * Tests the guild's voice room and its settings page offline, with a fake voice service and a
 * made-up guild of five. Use puts a service and a token source in place, BeInGuild sets the own
 * rank, and the steps then press the window's controls and compare what the panel shows with what
 * the service and the settings hold. The steps share one settings object, and apart from the
 * failed join one service, so their order matters: the talk mode and the microphone chosen early
 * are what the settings page later resets. Steps undoes its changes at the end, while the service
 * and the settings still exist.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Features/Voice/ZelkVoiceFakeBackend.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "SelfTests/Season/DemoGuild.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Social/ZelkW5GuildVoicePanel.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Voice;
using Base::Format;
using Engine::Key;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkUiText::T;

/// The guild's voice room and its settings, with a voice service in memory.
class ZelkW5J60Test final : public Scenario {
    Routine Steps() override;
    Routine WithoutVoice();
    Routine Join();
    Routine TalkByKey();
    Routine ChooseDevices();
    Routine ChooseKey();
    Routine FailToJoin();
    Routine JoinAsMember();
    Routine LeaveGuild();

    static UI::ZelkW5GuildUi& Window() { return *UI::ZelkW5GuildUi::Instance; }
    static UI::ZelkW5GuildVoicePanel& Panel() { return *Window().VoicePanel; }
    static ZelkGuildVoice& Voice() { return *ZelkGuildVoice::Instance; }
    void BeInGuild(std::optional<uint16_t> rank);
    void Use(std::shared_ptr<ZelkVoiceFakeBackend> service, std::shared_ptr<ZelkVoiceTokenSource> tokens);
    Routine OpenRoom();
    Routine Click(const char* button);
    // Makes no check of its own: when the time runs out the caller goes on, and its check of
    // InRoom reports the failure.
    Routine Entered()
    {
        return Await([this] { return _session->InRoom(); }, 1);
    }
    // Gives the text as it is shown, without its markup and outer blanks, so that labels can be
    // compared with plain names.
    static std::string Plain(std::string_view text)
    {
        return std::string(Base::Trim(UI::Markup::Trusted(std::string(text)).Shown()));
    }

    // Handed to each session that Use sets up, so choices outlast a change of service. The store
    // is in memory, which keeps the test's choices apart from stored ones.
    const std::shared_ptr<ZelkVoiceSettings> _settings =
        std::make_shared<ZelkVoiceSettings>(std::make_shared<ZelkVoiceSettings::MemoryStore>());
    const std::shared_ptr<ZelkVoiceFakeBackend> _service = std::make_shared<ZelkVoiceFakeBackend>();
    // Null until Join makes it; JoinAsMember uses the same source again after the failed join.
    std::shared_ptr<ZelkVoiceDelegateSource> _tokens;
    // Not owned, and null until the first Use, which replaces it on each call.
    ZelkGuildVoiceSession* _session = nullptr;
};

namespace {

constexpr uint32_t SelfGid = 900541, Speaker = 900542, Muted = 900543, Quiet = 900544;
// The first is the own character, and the first four are the ones who meet in the room. The fifth
// is in the guild but not in the channel, so he must not turn up in the room's list.
constexpr DemoGuild::Member Members[] = {{SelfGid, "Çağrı", DemoGuild::Leader, 9, 40},
                                         {Speaker, "Şükrüye", DemoGuild::Vice, 2, 37},
                                         {Muted, "Öykü", DemoGuild::Common, 12, 33},
                                         {Quiet, "Tuna", DemoGuild::Common, 5, 35},
                                         {900545, "Yalın", DemoGuild::Common, 9, 31}};
// Must equal the ChannelName that Configure builds for this guild, because the people waiting in
// the fake service are filed under it.
const std::string Channel = Format("zelkg_{0}", DemoGuild::Id);

// The character takes its name and GlobalId from the first of Members, so that the guild's list
// and the world agree on who the player is.
const Scenario::Entry<ZelkW5J60Test> w5J60Test({.Switch = "-zelkW5J60Test",
                                                .Tag = "[W5-J60]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = Members[0].Name,
                                                          .Crid = 0x7EEC6001,
                                                          .GlobalId = SelfGid,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J60 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j60_",
                                                .Folder = "j60_test",
                                                .CountsGlyphs = true});

// For 900542 this gives zelku_900542. The prefix has to match UserPrefix in Configure.
std::string User(uint32_t gid) { return Format("zelku_{0}", gid); }

// Stands in for the server's answer about the voice service. For guild 7 the channel is zelkg_7,
// and the same name goes into the channel's URI. The host ends in .invalid, which is reserved for
// names that never resolve, so these values lead to no real server.
ConfigTask Configure(uint32_t guild)
{
    const std::string host = "ses.invalid", issuer = "test-issuer", channel = Format("zelkg_{0}", guild);
    return Engine::Succeeded(
        std::optional(ZelkVoiceConfig{.Server = "https://" + host + "/ses",
                                      .Domain = host,
                                      .Issuer = issuer,
                                      .UserName = User(SelfGid),
                                      .UserUri = Format("sip:.{0}.{1}.@{2}", issuer, User(SelfGid), host),
                                      .ChannelPrefix = "zelkg_",
                                      .UserPrefix = "zelku_",
                                      .GuildId = guild,
                                      .ChannelName = channel,
                                      .ChannelUri = Format("sip:confctl-g-{0}.{1}@{2}", issuer, channel, host),
                                      .TokenLifetimeSeconds = 90}));
}

}

// The rank is that of the own character. No value at all means being in no guild, which is how
// LeaveGuild calls it.
void ZelkW5J60Test::BeInGuild(std::optional<uint16_t> rank)
{
    DemoGuild::Tell(Systems::ZelkSystems::Modules()->Link, rank, Members);
}

void ZelkW5J60Test::Use(std::shared_ptr<ZelkVoiceFakeBackend> service, std::shared_ptr<ZelkVoiceTokenSource> tokens)
{
    // The tokens are handed over here before the next line moves them away; in the opposite order
    // the current source could end up empty.
    ZelkVoiceTokenSource::SetCurrent(tokens);
    // The pointer is fetched anew because the service and tokens now belong to another setup; a
    // pointer kept from before must not be used after this.
    _session = &Voice().Use(std::move(service), std::move(tokens), _settings);
}

Routine ZelkW5J60Test::OpenRoom()
{
    // Toggle would close a window that is already open, as it is when WithoutVoice comes here.
    if (!Window().Shown())
        client->ui->Guild->Toggle();
    co_await Seconds(0.7f);
    Window().ShowVoice();
    co_await Frames(3);
}

Routine ZelkW5J60Test::Click(const char* button)
{
    co_await Hands::Click(std::string("LoncaPenceresi/") + button);
    co_await Frames(2);
}

Routine ZelkW5J60Test::Steps()
{
    co_await WaitFor([] { return UI::ZelkW5GuildUi::Instance && UI::ZelkW5SettingsUi::Instance && ZelkGuildVoice::Instance; }, 8,
                     "W5 lonca + ayarlar pencereleri + ses sunucusu (ZelkGuildVoice) kuruldu");
    // A wait that runs out does not end the routine, and the steps below use these three instances
    // without asking again.
    if (!UI::ZelkW5GuildUi::Instance || !UI::ZelkW5SettingsUi::Instance || !ZelkGuildVoice::Instance)
        co_return;
    // The source is read now, before the first Use replaces it, and is put back by the undo at the
    // end.
    undo.Later([source = ZelkVoiceTokenSource::Current()] { ZelkVoiceTokenSource::SetCurrent(source); });
    undo.Set(ZelkGuildVoice::AutoSource, false);
    // The first text of a pair is the id that the settings keep, the second the name that the
    // settings page shows; ChooseDevices relies on both.
    _service->Inputs = {{"mic-usb", "USB Mikrofon (Kulaklık)"}, {"mic-int", "Dahili Mikrofon"}};
    _service->Outputs = {{"spk-usb", "USB Kulaklık"}, {"spk-int", "Dahili Hoparlör"}};
    // These three are in the channel before the player comes. The flag tells whether the person is
    // speaking, so only Speaker starts with a lit row.
    _service->Waiting[Channel] = {{User(Speaker), true}, {User(Muted), false}, {User(Quiet), false}};
    // Muted before the first join, so the list has to show the mute from the saved settings
    // without a click in the room.
    _settings->SetMemberMuted(Muted, true);
    BeInGuild(DemoGuild::Leader);

    co_await WithoutVoice();
    co_await Join();
    co_await TalkByKey();
    co_await ChooseDevices();
    co_await ChooseKey();
    co_await FailToJoin();
    co_await JoinAsMember();
    co_await LeaveGuild();
    undo.Undo();    // the session ends before what it uses
}

// ---- the room

Routine ZelkW5J60Test::WithoutVoice()
{
    Use(_service, std::make_shared<ZelkVoiceNoContractSource>());
    client->ui->Guild->Toggle();
    co_await Seconds(0.7f);
    Check(Window().Shown() && !Window().VoiceTab(), "lonca penceresi açık, «Üyeler» sekmesi");
    const std::string tab = UI::ZelkW5Ui::Up(T("W5.VOICE.TAB"));
    Check(std::ranges::count(Window().Labels(), tab) > 0, "üçüncü sekme «" + tab + "»");
    co_await Shot("00_uyeler");
    co_await OpenRoom();
    Check(Window().VoiceTab() && Panel().MyNode().Active(), "«Sesli oda» sekmesi seçildi, panel görünür");
    Check(Panel().EmptyText() == T("W5.VOICE.NOT_ENABLED") && !Panel().JoinInteractable()
              && Panel().StateText() == T("W5.VOICE.ST_DISABLED"),
          "sözleşme yok → «" + Panel().EmptyText() + "», katıl kapalı, durum «" + Panel().StateText() + "»");
    // Goes straight to the panel and not through the pointer, so even a click that gets past the
    // disabled button must have no effect. As Calls is compared with empty, the check covers the
    // opening of the window and the tab as well.
    Panel().ClickJoin();
    co_await Frames(1);
    Check(_service->Calls.empty(), "kapalıyken katıl'a basmak motoru / sunucuyu çağırmaz");
    co_await Shot("01_kapali");
}

Routine ZelkW5J60Test::Join()
{
    // The token is made from the action, so a login gets "token-login" and a join "token-join".
    _tokens = std::make_shared<ZelkVoiceDelegateSource>(
        &Configure, [](const ZelkVoiceTokenRequest& request) { return Engine::Succeeded("token-" + request.Action); });
    Use(_service, _tokens);
    // The window still stands on the voice tab from the step before; it only needs some frames to
    // show the new session.
    co_await Frames(3);
    Check(Panel().StateText() == T("W5.VOICE.ST_OFF") && Panel().JoinShown() && Panel().JoinInteractable()
              && Panel().EmptyText() == T("W5.VOICE.EMPTY"),
          "ses açık, odada değil: «" + Panel().StateText() + "», «" + Panel().EmptyText() + "»");
    co_await Shot("02_hazir");
    co_await Click("SesKatil");
    co_await Entered();
    co_await Frames(2);
    Check(_session->InRoom() && _session->Status == VoiceStatus::Ready && Panel().LeaveShown(),
          "«Odaya katıl» → odada (Ready), «Odadan ayrıl» görünür");
    std::vector<std::string> actions;
    bool isOwn = true;
    for (const auto& request : _service->TokenRequests) {
        actions.push_back(request.Action);
        // Once a request names another guild this stays false, whatever the later ones hold.
        isOwn &= request.GuildId == DemoGuild::Id;
    }
    // The order counts: the login has to ask for its token before the join does, and both must do
    // with a single configuration.
    Check(_tokens->ConfigCalls == 1 && actions == std::vector<std::string>{"login", "join"} && isOwn,
          Format("yapılandırma 1 kez, belirteç: {0} (lonca {1})", Base::Join(actions, ", "), DemoGuild::Id));

    // The names are expected in the order of the Turkish alphabet: Ç, Ö, Ş, T. By plain character
    // codes Tuna would come before the other three, since T is an ASCII letter and theirs are not.
    std::vector<std::string> rows, wanted{"Çağrı", "Öykü " + T("W5.VOICE.MUTED_TAG"), "Şükrüye", "Tuna"};
    for (int32_t row = 0; row < Panel().RowCount; row++)
        rows.push_back(Plain(Panel().RowName(row)));
    // When the first row begins with the own name it is cut down to that name, so the mark does
    // not spoil the comparison below. The equal sizes make sure that there is a first row.
    if (rows.size() == wanted.size() && rows[0].starts_with(wanted[0]))    // the own one has a mark
        rows[0] = wanted[0];
    Check(rows == wanted, "üye listesi lonca adlarıyla: " + Base::Join(rows, " | "));
    // Counted from 0, the rows are Çağrı, Öykü, Şükrüye and Tuna, so row 2 is the one who speaks.
    Check(Panel().RowSpeaking(2) && !Panel().RowSpeaking(1) && !Panel().RowSpeaking(3),
          "konuşan göstergesi: yalnız Şükrüye konuşuyor, Öykü susturulmuş");
    // Four are in the room: the three who were waiting and the player.
    Check(Panel().StateText() == T("W5.VOICE.ST_READY", 4), "durum «" + Panel().StateText() + "»");
    co_await Shot("03_odada");
}

Routine ZelkW5J60Test::TalkByKey()
{
    co_await Click("SesKip");
    co_await Frames(2);
    Check(_settings->PushToTalk() && Plain(Panel().ModeLabel()) == UI::ZelkW5Ui::Up(T("W5.VOICE.MODE_PTT")),
          "kip düğmesi → bas-konuş «" + Plain(Panel().ModeLabel()) + "»");
    Restores turned;
    bool isHeld = true;
    // The override reads isHeld by reference, so it must not stay in place after this routine. It
    // is set through turned, which is local, and not through the scenario's undo, which runs much
    // later.
    turned.Set(Voice().KeyOverride, [&isHeld] { return isHeld; });
    _service->SetSpeaking(User(SelfGid), true);
    co_await Frames(5);
    Check(_session->Transmitting() && !_service->InputMuted && Panel().RowSpeaking(0),
          "bas-konuş tuşu basılı → mikrofon açık, kendi satırında konuşan halkası");
    // A row's number has to lead to the right member. Uye3 is the fourth row, Tuna, and row 2 is
    // Şükrüye, so the check looks both up by their ids and not by row.
    co_await Click("Uye3/Sustur");
    Panel().SetRowVolume(2, 78);
    co_await Seconds(0.3f);
    Check(_settings->MemberMuted(Quiet) && _settings->MemberVolume(Speaker) == 78,
          "satırdan «Sustur» (Tuna) ve ses düzeyi 78 (Şükrüye) kaydedildi");
    co_await Shot("04_baskonus");
    // The test does not take back the own speaking set above: letting go of the key must be enough
    // to mute the microphone and end the sending.
    isHeld = false;
    co_await Frames(2);
    Check(_service->InputMuted && !_session->Transmitting(), "tuş bırakıldı → mikrofon kapandı");
    // Closes the window, but the player stays in the room, so the settings page is tested on a
    // connected session.
    client->ui->Guild->Toggle();
    co_await Seconds(0.6f);
}

// ---- the settings

Routine ZelkW5J60Test::ChooseDevices()
{
    auto& window = *UI::ZelkW5SettingsUi::Instance;
    const auto Reads = [&window](const char* text) { return window.VoiceTexts.at(text)->ShownText(); };
    client->ui->Settings->Toggle();
    co_await Seconds(0.6f);
    window.ShowTab(UI::ZelkW5SettingsUi::TabVoice);
    co_await Frames(2);
    Check(window.Open() && window.Tab == UI::ZelkW5SettingsUi::TabVoice, "ayarlar → «Sesli Oda» sekmesi");
    Check(Reads("SesMikrofonListe") == T("W5.AY.VOICE_DEFAULT_DEV")
              && Reads("Tus") == ZelkVoiceSettings::KeyName(ZelkVoiceSettings::DefaultPushToTalkKey) && Reads("Ipucu").empty(),
          "mikrofon «" + Reads("SesMikrofonListe") + "», tuş «" + Reads("Tus") + "», ipucu yok (bağlı)");
    // Set in the settings and not through the page, so the page has to be refreshed to show it.
    // The service must follow without a new join.
    _settings->SetInputDevice("mic-usb");
    _settings->SetOutputVolume(65);
    window.Refresh();
    co_await Frames(2);
    Check(Reads("SesMikrofonListe") == "USB Mikrofon (Kulaklık)" && _service->ActiveInput == "mic-usb"
              && _service->OutputVolume == 65,
          "cihaz seçimi + hoparlör düzeyi canlı uygulandı");
    co_await Shot("05_ayar_ses");
}

/// The talk key and those of the game's functions stay apart, whichever is chosen last.
Routine ZelkW5J60Test::ChooseKey()
{
    auto& window = *UI::ZelkW5SettingsUi::Instance;
    const auto Reads = [&window](const char* text) { return window.VoiceTexts.at(text)->ShownText(); };
    co_await Hands::Click("Tus_ZELK_VOICE_PTT");
    co_await Frames(2);
    Check(Reads("Tus") == T("W5.AY.VOICE_PRESS"), "tuş hücresi → «Bir tuşa bas…»");
    co_await Shot("06_ayar_tus");
    Check(!window.AssignVoiceKey(Key::Escape), "ESC tuş olmaz");
    // V already belongs to a function of the game. A refusal has to give its reason in the hint
    // and leave the talk key at R.
    const bool isTaken = !window.AssignVoiceKey(Key::V);
    Check(isTaken && !window.VoiceKeyRefusal.empty() && Reads("Ipucu") == window.VoiceKeyRefusal
              && _settings->PushToTalkKey() == int32_t(Key::R),
          "V (Kutsal Sandık kısayolu) reddedildi: «" + window.VoiceKeyRefusal + "»");
    co_await Shot("06b_ayar_tus_dolu");
    const bool isFree = window.AssignVoiceKey(Key::L);
    Check(isFree && _settings->PushToTalkKey() == int32_t(Key::L) && Reads("Tus") == ZelkVoiceSettings::KeyName(int32_t(Key::L)),
          "boş tuş L → bas-konuş tuşu «" + Reads("Tus") + "»");

    window.ShowTab(UI::ZelkW5SettingsUi::TabKeys);
    // Now the other way round: a function of the game takes the key that is used for talking.
    // First JUMP1 takes L, and the talk key falls back to its default, R. Then JUMP1 takes R, so
    // the default is gone too and the talk key has to move on to U.
    const std::pair<Key, Key> moves[] = {{Key::L, Key::R}, {Key::R, Key::U}};
    for (const auto& [taken, next] : moves) {
        window.StartAssign("JUMP1");
        co_await Frames(1);
        window.Assign(taken, 0);
        co_await Frames(1);
        Check(_settings->PushToTalkKey() == int32_t(next),
              (taken == Key::L ? "«Ayarlar» listesinde L bir kısayola atanınca bas-konuş varsayılana döndü ("
                               : "R bir kısayola atanınca bas-konuş boş tuşa geçti (")
                  + ZelkVoiceSettings::KeyName(_settings->PushToTalkKey()) + ")");
    }
    window.ShowTab(UI::ZelkW5SettingsUi::TabVoice);
    co_await Frames(1);
    // Three things now differ from their defaults: the key, talking by key since TalkByKey, and
    // the microphone since ChooseDevices. The default button has to reset them together.
    window.PushToTalkKeyForTest(Key::L);
    window.ClickDefault();
    co_await Frames(1);
    Check(_settings->PushToTalkKey() == int32_t(Key::R) && !_settings->PushToTalk() && _settings->InputDevice().empty(),
          "«Varsayılan» → varsayılan tuş, sürekli açık, sistem cihazı");
    window.ClickOk();
    co_await Seconds(0.5f);
}

// ---- what can go wrong, and who may come

Routine ZelkW5J60Test::FailToJoin()
{
    // A service of its own keeps this failure out of the shared one. The configuration still
    // succeeds and just the token fails, so the join breaks off after its first stage.
    Use(std::make_shared<ZelkVoiceFakeBackend>(),
        std::make_shared<ZelkVoiceDelegateSource>(&Configure, [](const ZelkVoiceTokenRequest&) -> Task<std::string> {
            return Engine::FailedWith<std::string>(Base::InvalidState("ağ yok"));
        }));
    co_await OpenRoom();
    co_await Click("SesKatil");
    // Entered would be no use here, as the room is never reached; the frames let the error come
    // through to the panel.
    co_await Frames(10);
    Check(_session->Status == VoiceStatus::Failed && Panel().RetryShown() && Panel().StateText() == T("W5.VOICE.ST_FAILED")
              && Panel().NoticeText() == T("W5.VOICE.N_CONNECT_FAILED"),
          "belirteç alınamadı → «" + Panel().StateText() + "» / «" + Panel().NoticeText() + "», «Tekrar dene» görünür");
    co_await Shot("07_hata");
}

Routine ZelkW5J60Test::JoinAsMember()
{
    Use(_service, _tokens);
    BeInGuild(DemoGuild::Common);
    co_await OpenRoom();
    const auto tab = [](const char* name) { return Judges::ScreenRect(Eyes::Find(std::string("LoncaPenceresi/") + name)); };
    const Engine::Rect members = tab("SekmeUyeler"), applies = tab("SekmeBasvuru"), voice = tab("SekmeSesliOda");
    // The gap before the voice tab must equal the gap between the first two, give or take less
    // than 1. With tabs 100 wide at 0, 104 and 208 both gaps are 4; a place left empty before the
    // voice tab would widen its gap.
    Check(Window().VoiceTab() && std::abs((voice.X - applies.Right()) - (applies.X - members.Right())) < 1,
          Format("üye rütbesi: «Sesli oda» boşluksuz yanında (x {0:0} / {1:0})", voice.X, applies.Right()));
    co_await Click("SesKatil");
    co_await Entered();
    Check(_session->InRoom(), "üye rütbesiyle de odaya girilir (rütbe fark etmez)");
    co_await Shot("09_uye_rutbe");
    co_await Click("SesAyril");
    co_await Frames(10);
    Check(!_session->InRoom() && !_service->LoggedIn(), "«Odadan ayrıl» → çıktı");
    // Goes in once more because LeaveGuild needs a player who is in the room.
    co_await Click("SesKatil");
    co_await Entered();
    Check(_session->InRoom(), "yeniden odada");
}

Routine ZelkW5J60Test::LeaveGuild()
{
    // Begun before the guild is left, so that the chat line is among what it holds.
    const Records since(*this);
    BeInGuild({});
    co_await Await([this] { return !_session->InRoom() && !_service->LoggedIn(); }, 1);
    co_await Frames(2);
    // WantRoom must be cleared too: being out of the room while still wanting it would not be a
    // finished exit.
    Check(!_session->InRoom() && !_service->LoggedIn() && !_session->WantRoom
              && std::ranges::count(_service->Calls, "leave " + Channel) > 0,
          "loncadan çıkış → odadan çıkıldı, oturum kapandı");
    Check(since.ToldKey("W5.VOICE.N_LEFT_GUILD"), "sohbet satırı: «" + T("W5.VOICE.N_LEFT_GUILD") + "»");
    keepFloating = true;
    co_await Shot("08_cikis");
}

}
