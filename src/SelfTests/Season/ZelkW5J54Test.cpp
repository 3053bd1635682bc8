/*
 * Runs the same features offline: the messages a server would send are fed in by hand, and Records
 * shows what the client sends back. Steps goes through the rank page, the purchase, the questions
 * to team and guild members, the guild's own entry and at last the HUD in the arena. Question,
 * Answer and Entries are the shared tools: put a leader's question, press a button in the box,
 * count the entry commands with a given content. The order matters in places, since the reputation
 * fed in Page is what Buying later adds to.
 */
#include "Engine/Core/Scene.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/Nupl.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "SelfTests/Season/DemoGuild.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Repute::ZelkRepute;
using UI::ZelkW5Modal;

/// Renown and the fight for it: its list, the camps, the leaders' questions, the guild's way there, and the HUD on the field.
class ZelkW5J54Test final : public Scenario {
    Routine Steps() override;
    Routine Page();
    Routine Buying();
    Routine TeamsQuestion();
    Routine GuildsQuestion();
    Routine GuildEntry();
    Routine Arena();

    // The default camp is the filler for a parameter that isn't used, as in a team's question; a
    // guild's question carries a real camp.
    Routine Question(int32_t by, int32_t camp = 0xFFFF);    // of a leader
    static Routine Answer(bool yes);
    static std::string Asked();    // in the box; empty: nothing
    // Counts the entry commands whose four numbers all match, so a command with another camp or
    // type is not counted.
    int32_t Entries(const Records& since, int32_t camp, int32_t type, int32_t forced, int32_t byGuild) const;

    Ref<UI::ZelkW5RankUi> _ui;
};

namespace {

constexpr uint32_t HeroCrid = 2129417217, HeroGid = 900541;
// None fills the message parameters that a case leaves unused.
constexpr uint16_t None = 0xFFFF, PkModeProperty = 86;
constexpr uint16_t RankList = FmiCmd::FMI_CTOS_ER_HONOR_REPUTATION_OP_MSG, GoFight = ZelkRepute::FmiGotoRefutation,
                   Buy = ZelkRepute::FmiBuyRefutation, AnswerTeam = ZelkRepute::FmiAnswerRefutationIsInto;
constexpr int32_t Red = ZelkRepute::CampNewRed, Blue = ZelkRepute::CampNewBlue;
constexpr int32_t Team = ZelkRepute::EnterSoloOrTeam, Guild = ZelkRepute::EnterGuild;
// The first member is the player: the id is the one used in the offline world and the rank list,
// so guild and ranking both recognize him.
constexpr DemoGuild::Member Members[] = {{HeroGid, "Gülşığın", DemoGuild::Leader, 9, 30},
                                         {900542, "Tuğrul", DemoGuild::Common, 3, 33}};

const Scenario::Entry<ZelkW5J54Test> w5J54Test({.Switch = "-zelkW5J54Test",
                                                .Tag = "[W5-J54]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = Members[0].Name,
                                                          .Level = 30,
                                                          .Crid = HeroCrid,
                                                          .GlobalId = HeroGid,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J54 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j54_",
                                                .Folder = "j54_test",
                                                .CountsGlyphs = true});

std::string Plain(uint32_t text) { return SeasonStage::Plain(UI::ZelkNoticeOut::T(text)); }

}

std::string ZelkW5J54Test::Asked() { return SeasonStage::Plain(Judges::Asked()); }

// Presses OK or Cancel in the open box. A missing box throws, so a stage can't go on as if its
// question had been answered.
Routine ZelkW5J54Test::Answer(bool yes)
{
    if (!ZelkW5Modal::IsOpen())
        throw Base::MissingObject("soru kutusu yok");
    co_await Hands::Click((yes ? ZelkW5Modal::Current->ok : ZelkW5Modal::Current->cancel)->Rect());
    co_await Frames(1);
}

// Not a coroutine itself: the message is fed as soon as this is called, and the returned routine
// just waits two frames for the box to appear.
Routine ZelkW5J54Test::Question(int32_t by, int32_t camp)
{
    Feed(ZelkRepute::StocRefutationIsInto, uint16_t(by), uint16_t(camp), None);
    return Frames(2);
}

int32_t ZelkW5J54Test::Entries(const Records& since, int32_t camp, int32_t type, int32_t forced, int32_t byGuild) const
{
    // The expected body is packed in the order camp, type, forced, byGuild and compared as a
    // whole. Blue, solo or team, with neither flag set is {6, 1, 0, 0}.
    const std::string body = ArchiveExtensions::Pack(camp, type, forced, byGuild);
    return int32_t(std::ranges::count_if(since.sent, [&](const Net::NetCommand& command) {
        const auto* const raw = command.As<Net::CmdRaw>();
        return raw && raw->Cmd == GoFight && raw->Data == body;
    }));
}

Routine ZelkW5J54Test::Steps()
{
    // The windows come up on their own time, so all three are awaited before one is used.
    co_await Await([] { return UI::ZelkW5RankUi::Instance && UI::HudPlaces::Instance && UI::ZelkW5GuildUi::Instance; }, 6);
    co_await Seconds(1);
    _ui = UI::ZelkW5RankUi::Instance;
    Check(_ui && _ui->Repute() && _ui->Link() && _ui->Link()->InWorld, "W5 sıralama penceresi + ZelkRepute + bağlantı (oyunda)");
    // The stages use the window and its reputation module without asking again, so nothing is run
    // without them.
    if (!_ui || !_ui->Repute())
        co_return;
    co_await Page();
    co_await Buying();
    co_await TeamsQuestion();
    co_await GuildsQuestion();
    co_await GuildEntry();
    co_await Arena();
}

// Feeds a list of 24 players with the player himself on rank 6, checks the 20 rows shown, then
// goes through the camp box and counts the resulting command.
Routine ZelkW5J54Test::Page()
{
    constexpr int32_t players = 24, own = 6, shown = 20;
    const Records since(*this);
    client->ui->Rank->Toggle();
    co_await Seconds(0.6);
    _ui->ClickTab(UI::ZelkW5RankUi::Page::Pvp);
    co_await Frames(1);
    Check(_ui->Open() && _ui->CurrentView() == UI::ZelkW5RankUi::View::Reputation && since.Sent(RankList) >= 1,
          "Sıralama → PvP: 4812 gitti");
    std::vector<ReputationRankRow> rows;
    // Rank 1 gets level (24 − 1) % 20 + 30 = 33 and value 5800; rank 6 gets level 48 and value
    // 4800; rank 24 gets level 30 and value 1200. The values fall steadily, so rank and value
    // agree.
    for (int32_t rank = 1; rank <= players; rank++)
        rows.push_back({.Rank = rank,
                        .Level = (players - rank) % 20 + 30,
                        .Profession = 9,
                        .Gid = rank == own ? HeroGid : uint32_t(800000 + rank),
                        .Value = 5800 - 200 * (rank - 1),
                        .Name = rank == own ? std::string(Members[0].Name) : Format("Şövalye{0}", rank)});
    // These 50 are more than a number to display: Buying later feeds 550 and expects a gain of
    // 500. The cast fixes the packed width at four bytes.
    Feed(FmiCmd::FMI_STOC_ER_HONOR_SENDREPUTATIONNUM_OP_MSG, None, None, None, ArchiveExtensions::Pack(int32_t(50)));
    Inject(Net::RawGameEvent{.Msg = RankMessages::Reputation(-1, rows)});
    co_await Frames(1);
    _ui->Redraw();
    co_await Frames(1);
    Check(SeasonStage::Plain(_ui->ReputationText()) == Base::Replace(Plain(94740), "%d", "50"),
          "13914 50 → «" + _ui->ReputationText() + "»");
    // Four more players were sent than fit, so the last visible row is rank 20. The titles of the
    // first and that last row are compared.
    Check(_ui->RowCount() == shown && Contains(_ui->RowView(0), Plain(94730)) && Contains(_ui->RowView(shown - 1), Plain(94738)),
          "13863 {30}: 24 geldi, 20 satır, unvan 94730 … 94738 — " + _ui->RowView(0));
    Check(_ui->EnterCaption() == "SR_Pvp_Enter", "sahne 1: «Giriş»");
    co_await Shot("01_pvp");
    _ui->ClickEnter();
    co_await Frames(1);
    Check(_ui->CampShown() && _ui->CampType == Team && SeasonStage::Plain(_ui->CampText()) == Plain(ZelkRepute::CampChooseText),
          "«Giriş» → kamp kutusu tür 1, 94758 «" + _ui->CampText() + "»");
    co_await Shot("02_kamp");
    co_await Hands::Click(*_ui->ButtonNamed("CBn_Pojun"));
    co_await Seconds(0.6);
    // One click must do three things: close the camp box, close the rank window and send exactly
    // one entry command for blue.
    Check(!_ui->CampShown() && !_ui->Open() && Entries(since, Blue, Team, 0, 0) == 1,
          "«TIAN HUANG» → 4999 {6, 1, 0, 0}; kutu + pencere kapandı");
}

// Offers the purchase twice, refused and then accepted, and afterwards feeds the two possible
// outcomes: too little gold, and the new reputation.
Routine ZelkW5J54Test::Buying()
{
    Records since(*this);
    // Feeds the offer at the call and returns the wait, so co_await on it resumes once the box has
    // had two frames to open.
    const auto offer = [this] {
        Feed(FmiCmd::FMI_STOC_ER_REPUTATION_NOTINTO_OP_MSG, None, None, None);
        return Frames(2);
    };
    co_await offer();
    Check(!Asked().empty() && Asked() == Plain(ZelkRepute::BuyAskText) && ZelkW5Modal::Current->cancel,
          "13913 → 94729 Tamam / İptal «" + Asked() + "»");
    co_await Shot("03_satinal");
    co_await Answer(false);
    Check(!ZelkW5Modal::IsOpen() && since.Sent(Buy) == 0, "İptal → 4998 yok");
    co_await offer();
    co_await Answer(true);
    // The records weren't marked in between, so this count covers both offers: the refused one
    // added nothing.
    Check(!ZelkW5Modal::IsOpen() && since.Sent(Buy) == 1, "Tamam → 4998 bir kez");
    constexpr uint16_t noGold = 9;
    Feed(FmiCmd::FMI_STOC_ResetADE_RETURN, noGold, None, None);
    co_await Frames(1);
    Check(since.ToldKey("12488"), "13406 {9} → 12488 «Yetersiz altın» uyarısı (ResetADE işleyicisi)");
    // The gain is the difference to the 50 that Page fed: 550 − 50 = 500. Without that earlier
    // message the notice would have another base.
    Feed(FmiCmd::FMI_STOC_ER_HONOR_SENDREPUTATIONNUM_OP_MSG, None, None, None, ArchiveExtensions::Pack(int32_t(550)));
    co_await Frames(1);
    Check(since.ToldKey("94767"), "13914 550 → 94767 «500 Ün Puanı kazandınız» sohbette");
}

/// Silence is a no; but a question that the player has put away is none any more.
Routine ZelkW5J54Test::TeamsQuestion()
{
    // Four rounds of the same question: refused, accepted, left to run out, and hidden with
    // Escape. The first three each send an answer, the last one none.
    Records since(*this);
    co_await Question(Team);
    Check(!Asked().empty() && Asked() == Plain(ZelkRepute::TeamAskText) && _ui->PendingAsk() && _ui->AskSecondsLeft() > 15,
          Format("13915 {{1}} → 94759 Tamam / İptal, sayaç {0:0.0} sn «{1}»", _ui->AskSecondsLeft(), Asked()));
    co_await Shot("04_takim_sorusu");
    co_await Answer(false);
    Check(since.Sent(AnswerTeam, 0) == 1, "İptal → 4814 {0}");
    co_await Question(Team);
    co_await Answer(true);
    Check(since.Sent(AnswerTeam, 1) == 1, "Tamam → 4814 {1}");
    Restores patience;
    // Shortened so that the pauses of 2.2 seconds below outlast it.
    patience.Set(Dungeon::ZelkDungeon::AskWaitSeconds, 1.5f);
    // The refusal in the first round also sent a 0; without a new mark the count below would be 2
    // instead of 1.
    since.Mark();
    co_await Question(Team);
    co_await Seconds(2.2);
    Check(!ZelkW5Modal::IsOpen() && since.Sent(AnswerTeam, 0) == 1,
          "süre doldu → kutu kapandı, 4814 {0} (SetCountTime → OnCancel)");
    since.Mark();
    co_await Question(Team);
    co_await Hands::Press(Key::Escape);
    co_await Frames(1);
    Check(!ZelkW5Modal::IsOpen(), "13915 {1} kutusu → ESC");
    // Waits past the limit once more, since an answer sent late by the hidden box would show up
    // only then.
    co_await Seconds(2.2);
    // Counts answers of either value: neither a yes nor a no may have gone out.
    Check(since.Sent(AnswerTeam) == 0, "ESC ile gizlenen soru: süre dolunca da 4814 gitmedi (orijinal: gizli kutu saymaz)");
}

// Accepting a guild's question sends no separate answer: it sends the entry command itself, with
// the camp from the question. Refusing sends nothing.
Routine ZelkW5J54Test::GuildsQuestion()
{
    const Records since(*this);
    co_await Question(Guild, Red);
    Check(!Asked().empty() && Asked() == Plain(ZelkRepute::GuildAskText), "13915 {2, 5} → 94760 «" + Asked() + "»");
    co_await Shot("05_lonca_sorusu");
    co_await Answer(true);
    // The type is that of a solo or team entry although a guild called; the two flags at the end
    // are what tell it apart.
    Check(Entries(since, Red, Team, 1, 1) == 1, "Tamam → 4999 {5, 1, 1, 1}");
    co_await Question(Guild, Blue);
    co_await Answer(false);
    // The one command counted is that of the accepted question above, so the refusal added none.
    Check(since.Sent(GoFight) == 1 && !ZelkW5Modal::IsOpen(), "İptal → ileti yok");
}

// Shows the guild window a made-up guild, first with the player as leader, who gets a menu with
// the arena entry, then as a common member, who gets an information box from the same button.
Routine ZelkW5J54Test::GuildEntry()
{
    const auto guildUi = UI::ZelkW5GuildUi::Instance;
    // A link of its own carries the made-up guild. It is declared before the guild, which is built
    // on it, and so outlives it.
    Systems::ZelkLink link("gösteri", {});
    link.Verbose = false;
    const auto self = std::make_shared<Net::SoldierInitData>();
    // The same id as the first entry of Members, so that the guild's data and this player belong
    // together.
    self->IdCard = HeroGid;
    self->PlayerName = Members[0].Name;
    self->Level = 30;
    link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = self});
    Social::ZelkGuild guild(link);
    // The window is given the address of a local guild. Declared after that guild, this object is
    // destroyed before it.
    Restores shown;
    shown.Set(guildUi, &UI::ZelkW5GuildUi::Override, &guild);
    DemoGuild::Tell(link, DemoGuild::Leader, Members);
    guildUi->Toggle();
    co_await Seconds(0.7);
    Check(SeasonStage::Has(guildUi->VisibleButtons(), "Etkinlik"), "lonca penceresinde «Veldran Etkinlikleri» (BTN_ACTIVITY)");
    guildUi->ClickActivity();
    co_await Frames(1);
    // The menu may not be found; the text then stays empty and the check below fails instead of a
    // null being read.
    const auto box = Eyes::Find("AtamaMenusu");
    const std::string menu = box ? UI::ZelkW5Ui::Up(Eyes::Read(box->MyNode())) : "";
    Check(guildUi->AppointMenuItems().size() == 2 && Contains(menu, UI::ZelkW5Ui::Up(Plain(94761)))
              && Contains(menu, UI::ZelkW5Ui::Up(Plain(94762))),
          "lider → menü 94761 / 94762: " + Short(menu));
    co_await Shot("06_lonca_menu");
    // The button works as a switch: this click closes the menu, and the third one opens it again
    // so that an item can be chosen.
    guildUi->ClickActivity();
    co_await Frames(1);
    Check(!guildUi->AppointMenuShown(), "«Veldran Etkinlikleri» ikinci tık → menü kapandı");
    guildUi->ClickActivity();
    co_await Frames(1);
    co_await Hands::Click("Menu_PvpGiris");
    co_await Frames(2);
    Check(_ui->CampShown() && _ui->CampType == Guild && SeasonStage::Plain(_ui->CampText()) == Plain(ZelkRepute::CampChooseText),
          "94761 «PVP Giriş» → kamp kutusu tür 2 (94758)");
    co_await Shot("07_kamp_lonca");
    Records since(*this);
    co_await Hands::Click(*_ui->ButtonNamed("CBn_Tanlang"));
    co_await Seconds(0.4);
    // Here the type is that of a guild entry and both flags are 0, unlike the command sent by a
    // member who accepts the question.
    Check(!_ui->CampShown() && Entries(since, Red, Guild, 0, 0) == 1, "«SUN WUKONG» → 4999 {5, 2, 0, 0}");

    // Sends the same members with the player's role changed, which alone must turn the menu into
    // the information box.
    DemoGuild::Tell(link, DemoGuild::Common, Members);
    co_await Frames(1);
    guildUi->ClickActivity();
    co_await Frames(2);
    // Non-breaking spaces become plain ones, or the comparisons with ordinary text below would
    // fail on words that look the same.
    const std::string told = Base::Replace(Asked(), "\u00A0", " ");
    Check(told.size() > 40 && told.starts_with("Günlük Etkinlikler") && !guildUi->AppointMenuShown(),
          "üye → 73678 bilgi kutusu (menü yok): «" + Short(told, 40) + "»");
    // The positions in the text must survive the conversion to plain text, numbers and brackets
    // included.
    Check(Contains(told, "(774, 878)") && Contains(told, "(233, 330)"),
          "73678: radar konumları «(774, 878)» / «(233, 330)» görünüyor (silinmiyor)");
    co_await Shot("08_etkinlik_bilgi");
    co_await Answer(true);
    guildUi->Toggle();
    co_await Seconds(0.6);
}

// Moves the offline player into the arena, sets the locked PK mode and checks the HUD slot, the
// news of a kill and the button to leave, then goes back to the peaceful mode.
Routine ZelkW5J54Test::Arena()
{
    constexpr uint16_t lockedNation = 416, peace = 1, killed = 5, lockNotice = 21;
    // Plays the server's property update for the player's PK mode. The value goes in twice, as a
    // number and as raw bytes, so the two agree whichever is read.
    const auto setMode = [this](uint16_t mode) {
        Inject(Net::PropUpdateEvent{.Crid = HeroCrid,
                                    .Props = {{.Id = PkModeProperty, .I = mode, .Raw = ArchiveExtensions::Pack(mode)}}});
        return Frames(2);
    };
    // A copy of the scenario's own world, so name, level and ids stay the same and just the scene
    // and the place differ.
    OfflineWorld field = Spec.World;
    field.Scene = ZelkRepute::BattlefieldScene;
    field.Place = {224, 64};
    co_await EnterOffline(field);
    Restores there;
    // The rank window takes its scene from this override, and its button changes from entering to
    // leaving accordingly.
    there.Set(UI::ZelkW5RankUi::SceneOverride, [] { return ZelkRepute::BattlefieldScene; });
    co_await Seconds(1);
    const auto slot = Engine::FindAny<UI::ZelkK7Ui>();
    if (!slot)
        co_return Fail("HUD PK yuvası (ZelkK7Ui) yok");
    // 416 is 256 + 128 + 32: the nation mode together with the server's bits, among them the lock.
    co_await setMode(lockedNation);
    Check(Game::ZelkPk::Instance->SelfMode() == lockedNation, "12109 PK 416 (NATION | SERVER | SERVER_LOCK)");
    Check(slot->ShownMode == slot->NationMode && SeasonStage::Plain(slot->NationLabel()) == Plain(slot->NationModeText),
          "HUD PK yuvası: «" + slot->NationLabel() + "» (92605), simge yok — " + slot->IconState());
    Records since(*this);
    // While the lock bit is set, the click must give a notice and leave the menu closed.
    slot->TogglePkMenu();
    co_await Frames(1);
    Check(!slot->PkMenuOpen() && since.ToldKey("53379:I.PK.KIP"), "kilitliyken PK yuvasına tık → 53379, liste açılmaz");
    const std::string news =
        Base::Replace(Base::Replace(UI::ZelkNoticeOut::T(94770), "&name1", Members[0].Name), "&name2", "Hasımışığıbey");
    // The message body is the text in UTF-16 followed by a 16-bit zero that ends it.
    ArchiveWriter text;
    text.Utf16(news);
    text.U16(0);
    Feed(FmiCmd::FMI_STOC_PUBLIC_MESSAGE, killed, 0, 0, std::string(text.WrittenSpan()));
    co_await Frames(1);
    // The text must not be empty, since finding an empty text would prove nothing.
    Check(!news.empty() && since.Told(SeasonStage::Plain(news)), "13402 {5, 0} öldürme duyurusu «" + news + "» mesaj balonunda");
    co_await ShotWithNotices("09_arena_hud");

    if (!_ui->Open())
        client->ui->Rank->Toggle();
    co_await Seconds(0.6);
    _ui->ClickTab(UI::ZelkW5RankUi::Page::Pvp);
    _ui->Redraw();
    co_await Frames(1);
    Check(_ui->EnterCaption() == "SR_Pvp_Leave", "sahne 147: «Çıkış»");
    _ui->ClickEnter();
    co_await Frames(1);
    Check(UI::ZelkMsgBallUi::ModalOpen() && !_ui->CampShown(), "sahne 147'de «Çıkış» → 94779 (yalnız Tamam), kamp kutusu yok");
    co_await Shot("10_arena_pvp_cikis");
    co_await Hands::Press(Key::Escape);
    co_await Frames(1);
    if (_ui->Open())
        client->ui->Rank->Toggle();
    co_await Seconds(0.6);
    // From here on, so that the lock notice found below is the one fed next.
    since.Mark();
    Feed(FmiCmd::FMI_STOC_ITEM_ROLLMSG, lockNotice, 0, None, ArchiveExtensions::Pack(uint32_t(0)));
    co_await setMode(peace);
    // Leaving must undo both changes to the slot: the nation label goes and the icon of the
    // peaceful mode is shown again.
    Check(slot->ShownMode == peace && slot->NationLabel().empty() && slot->IconState().starts_with("açık"),
          "çıkış: barış simgesi geri, «Kamp» yok — " + slot->IconState());
    const std::string lock = SeasonStage::Plain(Game::ZelkTexts::ByKey("LABEL_JIEMIAN_1518_645"));
    Check(!lock.empty() && since.Told(lock), "LOCK_PK → kayan yazı «" + lock + "»");
}

}
