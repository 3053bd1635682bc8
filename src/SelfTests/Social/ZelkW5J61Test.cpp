/*
 * Plays a guild session offline against the running client: server messages are fed in by hand,
 * and the heads, windows and chat are read back as a player would see them. Join supplies the
 * guild, its alliance and the guild names, PlacePlayers supplies the people, and Faction or Option
 * then changes one thing at a time. Steps fixes the order, and the order matters: the routines
 * share one client, so each puts back the settings and the membership that the next one counts on,
 * and OpenMembers leaves open the window in which TalkToMember works.
 */
#include "Engine/Render/Camera.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Social/ZelkCorpsBillboard.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Protocol/Game/Contest/ArenaMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/World/Nupl.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "SelfTests/Season/DemoGuild.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Settings/ZelkSettingsUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5GuildTexts.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using namespace Protocol::Game;
namespace Billboard = Social::ZelkCorpsBillboard;
namespace ZelkSettings = Settings::ZelkSettings;

/// The guild in the world: its line over everybody's head, its members' menu and talks, and what the chat tells of it.
class ZelkW5J61Test final : public Scenario {
    Routine Steps() override;
    void PlacePlayers();
    Routine ReadLines();
    void CheckPlace();
    Routine HideLines();
    Routine ChangeGuilds();
    Routine HideByWindow();
    Routine OpenMembers();
    Routine TalkToMember();
    Routine ReadChat();

    // Dereferences the drawer without a test, so it may be used only after Steps has seen that the
    // title module has one.
    static Titles::ZelkTitleVisual& Visual() { return *Systems::ZelkSystems::Modules()->Title->Visual; }
    static std::string Raw(uint32_t crid);    // with its colours
    // Drops the colour tags and keeps the letters, so that wordings can be compared without them;
    // colours are checked on Raw instead.
    static std::string Line(uint32_t crid) { return UI::Markup::Trusted(Raw(crid)).Shown(); }
    static std::string Tx(uint32_t id) { return Game::ZelkTexts::Format(UI::ZelkNoticeOut::T(id)).Shown(); }
    // The tail of a guild line: a hyphen and the trimmed name of the office. The argument is the
    // number of a text such as 3960, not the rank 0, 1 or 9 that the messages carry.
    static std::string Office(uint32_t rank) { return "-" + std::string(Base::Trim(UI::ZelkW5GuildTexts::PT(rank))); }
    void Join(uint32_t ally = AllyCorps);
    Routine Faction(uint32_t crid, uint32_t corps, uint32_t rank);
    Routine Option(std::string_view key, bool on);

    // Me has to equal the Crid in the scenario's entry below, or the own line would be looked up
    // for a unit that isn't there. The others count on from Fellow, so Fighter is 0x7EEC6115.
    enum : uint32_t { Me = 0x7EEC6101, Fellow = 0x7EEC6111, Ally, Stranger, Loner, Fighter };
    // Out is −1 seen as an unsigned number, and stands for no guild, no rank and, in Join, no
    // ally.
    static constexpr uint32_t AllyCorps = 200, OtherCorps = 300, Out = 0xFFFFFFFF;
    // Ranks map to these as 0 to Leader, 1 to Deputy and 9 to Common, which is how the players'
    // ranks turn into the lines expected in ReadLines. DemoGuild::Leader and DemoGuild::Common are
    // other constants, used for the member list.
    static constexpr uint32_t Leader = 3960, Deputy = 3959, Common = 3961;    // the offices' names
};

namespace {

constexpr uint32_t MemberGid = 900611, FellowGid = 900621, SleeperGid = 900699;
constexpr const char *OwnGuild = "alacakurt", *AllyGuild = "dostlar", *OtherGuild = "gokkurt", *FellowName = "Bozkurt";

// The own player's GlobalId is MemberGid, the same number that Join lists as the guild's leader.
// Change one without the other and the client no longer finds itself among the members.
const Scenario::Entry<ZelkW5J61Test> w5J61Test({.Switch = "-zelkW5J61Test",
                                                .Tag = "[W5-J61]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = "Çağrı",
                                                          .Level = 42,
                                                          .Crid = 0x7EEC6101,
                                                          .GlobalId = MemberGid,
                                                          .CameraDistance = 13,
                                                          .Detail = "çevrimdışı J61 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j61_",
                                                .Folder = "j61_test",
                                                .CountsGlyphs = true});

}

Routine ZelkW5J61Test::Steps()
{
    co_await WaitFor([] { return UI::ZelkW5GuildUi::Instance && Systems::ZelkSystems::Modules()->Title->Visual; }, 8,
                     "lonca modülü, baş üstü çizici (ZelkTitleVisual), W5 lonca penceresi");
    // The wait can end without its condition being met, so both are tested again before anything
    // below dereferences them.
    if (!UI::ZelkW5GuildUi::Instance || !Systems::ZelkSystems::Modules()->Title->Visual)
        co_return;
    // All three switches start as off, because ReadLines expects both the lines and the names to
    // be drawn.
    for (const char* key : {Billboard::HideSelfKey, Billboard::HideOtherKey, "ui_HidePlayerName"})
        undo.Setting(key, false);
    // The camera is put on the own avatar and snapped there at once, since CheckPlace measures in
    // screen pixels and a camera still gliding would shift them.
    client->camRig->target = &client->Self->MyNode();
    client->camRig->SnapNow();
    Join();
    PlacePlayers();
    // Gives the injected players some frames to get their avatars and plates before the first
    // reading.
    co_await Frames(12);
    co_await ReadLines();
    CheckPlace();
    co_await HideLines();
    co_await ChangeGuilds();
    co_await HideByWindow();
    co_await OpenMembers();
    co_await TalkToMember();
    co_await ReadChat();
}

// ---- over the heads

std::string ZelkW5J61Test::Raw(uint32_t crid)
{
    // Refreshes first, so that the answer reflects the messages and settings of this moment and
    // not those of the drawer's last turn.
    Visual().Refresh();
    return Visual().DrawnCorps(crid);
}

// Tells the client the whole guild anew, so it serves both to enter the guild and to mend it after
// a step has broken something. Join(Out) keeps the membership but ends the alliance with
// AllyCorps.
void ZelkW5J61Test::Join(uint32_t ally)
{
    // The last member is marked as offline by the closing false, and PlacePlayers doesn't put him
    // in the world. TalkToMember needs such a member to get the refusal 18189.
    const DemoGuild::Member members[] = {{MemberGid, Spec.World.Name, DemoGuild::Leader, 9, 42, CorpsHallType::Command},
                                         {FellowGid, FellowName, DemoGuild::Common, 1, 40},
                                         {SleeperGid, "Uyuyan", DemoGuild::Common, 2, 33, CorpsHallType::Common, false}};
    auto& link = Systems::ZelkSystems::Modules()->Link;
    DemoGuild::Tell(link, DemoGuild::Leader, members, {.Friend = ally});
    // A player's data carry just the number of the guild, so the names over the heads have to come
    // from this table. It includes the two foreign guilds, without which Ally and Stranger would
    // have no name to show.
    link.Feed(Net::RawGameEvent{.Msg = CorpsMessages::Id2Name(CorpsOp::AllId2Name, {{.Id = DemoGuild::Id, .Name = OwnGuild},
                                                                                    {.Id = AllyCorps, .Name = AllyGuild},
                                                                                    {.Id = OtherCorps, .Name = OtherGuild}})});
}

// Sets five players around the own one, each standing for one case of the guild line: same guild,
// ally, foreign guild, no guild, and a fighter in a camp. They stand apart so that their plates
// don't cover each other in the pictures.
void ZelkW5J61Test::PlacePlayers()
{
    const struct {
        uint32_t Crid, Gid;
        const char* Name;
        uint8_t Profession;
        uint32_t Guild;
        int32_t Rank;
        Vec2 Beside;
    } players[] = {{Fellow, FellowGid, FellowName, 1, DemoGuild::Id, 9, {-4.5f, 2.5f}},
                   {Ally, 900622, "Alpagut", 2, AllyCorps, 0, {-1.5f, 4}},
                   {Stranger, 900623, "Tomris", 4, OtherCorps, 1, {1.5f, 4}},
                   {Loner, 900624, "Yalnizca", 10, Out, 0, {4.5f, 2.5f}},
                   {Fighter, 900625, "Kizil", 8, OtherCorps, 9, {0, 7}}};
    for (const auto& player : players) {
        const auto init = std::make_shared<Net::SoldierInitData>();
        init->IdCard = player.Gid;
        init->PlayerName = player.Name;
        init->Profession = Profession(player.Profession);
        init->Level = 40;
        // Position and destination are the same, so nobody walks off while the plates are being
        // measured. The Y of the flat offset goes into the world's Z.
        init->PosX = init->DestX = Here().X + player.Beside.X;
        init->PosZ = init->DestZ = Here().Y + player.Beside.Y;
        init->RunSpeed = 5;
        init->FactionId = player.Guild;
        init->FactionMemberLevel = player.Rank;
        Inject(Net::PlayerObjectEvent{.Crid = player.Crid, .Init = init});
    }
    // Fighter belongs to OtherCorps just as Stranger does, so his camp, set to 1 here, is what
    // must make his line disappear.
    Inject(Net::PropUpdateEvent{.Crid = Fighter, .Props = {{.Id = ArenaMessages::NuplCampId, .Raw = {1}}}});
}

// Guild and rank travel packed together in one property, so both have to be given each time; Out
// twice means the player has left. This is no coroutine: the message goes in at the call, and what
// the caller awaits is two frames for the client to take it up.
Routine ZelkW5J61Test::Faction(uint32_t crid, uint32_t corps, uint32_t rank)
{
    Inject(Net::PropUpdateEvent{.Crid = crid, .Props = {{.Id = Nupl::FACTION_ID, .Raw = ArchiveExtensions::Pack(corps, rank)}}});
    return Frames(2);
}

Routine ZelkW5J61Test::Option(std::string_view key, bool on)
{
    // As in Faction, the change happens at the call itself and the returned routine is just the
    // wait.
    ZelkSettings::Set(key, on);
    return Frames(2);
}

Routine ZelkW5J61Test::ReadLines()
{
    const std::string prefix = Tx(92422);
    // The expected lines are put together from the game's own texts. For Ally this gives the
    // prefix 92422, then dostlar, then a hyphen and the leader's office, as his rank is 0. An
    // empty string means that no line may be drawn at all.
    const struct {
        uint32_t Who;
        std::string Line;
        const char* What;
    } wanted[] = {{Me, OwnGuild + Office(Leader), "kendi plakam (ZelkGuild.CorpsId / Rank): «"},
                  {Fellow, OwnGuild + Office(Common), "aynı lonca, init rütbe 9 → önek yok: «"},
                  {Ally, prefix + AllyGuild + Office(Leader), "müttefik → yeşil [DOST] (92422): «"},
                  {Stranger, OtherGuild + Office(Deputy), "başka lonca, rütbe 1: «"},
                  {Loner, "", "loncasız (−1) → satır yok «"},
                  {Fighter, "", "kırmızı kamp (1) → satır yok «"}};
    for (const auto& [who, line, what] : wanted)
        Check(Line(who) == line, what + Line(who) + "»");
    // The colour in hex is the RGB in the message: FF is 255, DB is 219 and 12 is 18.
    Check(Raw(Me).starts_with("<color=#FFDB12>"), "renk ui_BBColorDesFaction RGB(255, 219, 18)");
    // Lower case on both sides, so that the check doesn't hang on how the hex digits are written.
    Check(Contains(Base::ToLower(Raw(Ally)), "<color=#00ff00>"), "müttefik öneki yeşil: " + Raw(Ally));
    co_await Shot("01_plakalar");
}

/// Right above the name, as large as it, and clear of it.
void ZelkW5J61Test::CheckPlace()
{
    constexpr float mostGap = 9, leastHeight = 6;    // in pixels of a picture of 1080 lines
    bool fits = true, isAbove = true;
    std::string gaps;
    // Loner and Fighter are left out because they have no line to measure. The results are
    // gathered over all four players, so that one message can list every gap.
    for (const uint32_t who : {uint32_t(Me), uint32_t(Fellow), uint32_t(Ally), uint32_t(Stranger)}) {
        const auto line = Visual().CorpsText(who);
        // The line and the name plate are found through their common parent; a line hung elsewhere
        // would not move with the plate, and counts as a failure.
        const auto plate = line ? line->MyNode().Parent()->Find<Game::ZelkLabel>() : nullptr;
        if (!plate) {
            Fail("lonca satırı plakanın çocuğu değil");
            continue;
        }
        const auto Y = [this](const Engine::Ui::WorldLabel& text, float y) {
            // Brings pixels to a picture of 1080 lines, so that the limits hold at any window
            // size: 12 pixels in a picture 2160 high count as 6.
            return client->cam->WorldToScreen(text.MyNode().ToWorld({0, y, 0})).Y * 1080 / float(height);
        };
        const Engine::Rect name = plate->text->Ink(), ink = line->Ink();
        // Screen Y grows upwards here, so the gap is the bottom of the line's ink less the top of
        // the name's ink, and a negative gap means that they overlap. Ink is measured, not the
        // boxes, since boxes include empty space around the letters.
        const float gap = Y(*line, ink.Y) - Y(*plate->text, name.Top()), tall = Y(*line, ink.Top()) - Y(*line, ink.Y);
        gaps += Format(" {0:0.0}", gap);
        fits &= gap >= 0 && gap <= mostGap && tall >= leastHeight;
        isAbove &= line->MyNode().ToWorld({}).Y > plate->MyNode().ToWorld({}).Y;
        Check(line->FontSizeInUse() == plate->text->FontSizeInUse(),
              Format("satır ad yazı tipinde (font 14 → {0:0.#})", plate->text->FontSizeInUse()));
    }
    Check(isAbove, "lonca satırı plakanın («Levha») çocuğu, ad satırının üstünde");
    Check(fits, "lonca satırı adla çakışmıyor, boşluk 0–9 px (1080 ölçeğinde):" + gaps);
}

Routine ZelkW5J61Test::HideLines()
{
    co_await Option("ui_HidePlayerName", true);
    const auto line = Visual().CorpsText(Fellow);
    // The name's text must be off while the line still has words and an active node. Looking at
    // the words alone would miss a line that went dark together with its plate.
    Check(!line->MyNode().Parent()->Find<Game::ZelkLabel>()->text->Enabled() && !Line(Fellow).empty() && line->MyNode().Active(),
          "oyuncu adı gizli → lonca satırı GİZLENMEZ");
    co_await Shot("02_ad_gizli_satir_kalir");
    co_await Option("ui_HidePlayerName", false);
    co_await Option(Billboard::HideOtherKey, true);
    // Each switch is tested from both sides: what it must hide, and what it must leave alone. It
    // is turned off again before the next, or the two would mix.
    Check(Line(Fellow).empty() && Line(Ally).empty() && !Line(Me).empty(),
          "ui_HideOtherPlayerCorps → başkalarının satırı gizli, kendi satırım kalır");
    co_await Option(Billboard::HideOtherKey, false);
    co_await Option(Billboard::HideSelfKey, true);
    Check(Line(Me).empty() && !Line(Fellow).empty(), "ui_HideSelfCorps → yalnız kendi satırım gizli");
    co_await Option(Billboard::HideSelfKey, false);
}

Routine ZelkW5J61Test::ChangeGuilds()
{
    co_await Faction(Fellow, DemoGuild::Id, 1);
    Check(Line(Fellow) == OwnGuild + Office(Deputy), "12109 {lonca, 1} → «" + Line(Fellow) + "»");
    co_await Faction(Fellow, Out, Out);
    Check(Line(Fellow).empty(), "12109 {−1, −1} (ayrıldı) → satır kalktı");
    co_await Faction(Fellow, DemoGuild::Id, 9);
    // Asks for the lines to be refreshed with nothing changed, so the line must come out the same
    // as before.
    Feed(FmiCmd::FMI_STOC_CORPS_OP_MSG, 0, CorpsOp::RefreshBillboard, NoPara);
    co_await Frames(2);
    Check(Line(Fellow) == OwnGuild + Office(Common), "13839 {0, 26} sonrası satır doğru");
    // The ally's own data stay untouched. The prefix must go because the own guild no longer names
    // AllyCorps as its friend.
    Join(Out);
    co_await Frames(2);
    Check(Line(Ally) == AllyGuild + Office(Leader), "ittifak bozuldu (45) → [DOST] kalktı");
    // Brings the alliance back for the steps that follow.
    Join();
    co_await Frames(2);
}

Routine ZelkW5J61Test::HideByWindow()
{
    constexpr int32_t box = 25;
    const auto window = UI::ZelkW5SettingsUi::Instance;
    if (!window || !client->ui->Settings)
        co_return Fail("W5 ayarlar penceresi yok");
    client->ui->Settings->Toggle();
    co_await Seconds(0.6f);
    window->ShowTab(UI::ZelkW5SettingsUi::TabPersonal);
    co_await Frames(2);
    Check(window->Open() && window->Tab == UI::ZelkW5SettingsUi::TabPersonal, "Kişisel sekmesi açık");
    const auto label = window->Page(UI::ZelkW5SettingsUi::TabPersonal)->MyNode().FindDeep("LABEL_25");
    Check(label && label->Find<Engine::Ui::Label>()->ShownText() == Base::Trim(Tx(12323)) && window->BoxOn(box),
          "kutu 25 «" + Tx(12323) + "» ✓ (varsayılan görünür)");
    const Engine::Rect own = Judges::ScreenRect(&window->BoxImages.at(box)->Box());
    // The box trivially overlaps itself, so it is let through by its number and compared with all
    // the others.
    Check(std::ranges::all_of(window->BoxImages,
                              [&](const auto& each) {
                                  return each.first == box || Judges::AreClear(own, Judges::ScreenRect(&each.second->Box()));
                              }),
          "kutu 25 başka bir kutuyla çakışmıyor");
    co_await Shot("03_ayar_kisisel_12323");
    // The box says shown while the setting says hidden, so the two are opposites. The box starts
    // ticked, as checked above: the first click clears it and sets ui_HideSelfCorps to 1, the
    // second ticks it again and leaves the line visible for later steps.
    for (const bool isHidden : {true, false}) {
        co_await Hands::Click(window->BoxImages.at(box));
        window->ClickApply();
        co_await Frames(2);
        Check(window->BoxOn(box) != isHidden && ZelkSettings::GetBool(Billboard::HideSelfKey) == isHidden
                  && Line(Me).empty() == isHidden,
              isHidden ? "✗ → Uygula → ui_HideSelfCorps = 1, kendi satırım gizli" : "✓ → Uygula → kendi satırım geri geldi");
        if (isHidden)
            co_await Shot("04_ayar_kapali_satir_gizli");
    }
    window->ClickOk();
    co_await Seconds(0.4f);
}

// ---- the guild window

Routine ZelkW5J61Test::OpenMembers()
{
    const auto window = UI::ZelkW5GuildUi::Instance;
    co_await Faction(Me, Out, Out);
    // Started after leaving the guild and before the click, so that a notice found in it comes
    // from the click. The count of refusals is static, hence the comparison with its earlier value
    // plus one.
    const Records since(*this);
    const int32_t refusals = UI::ZelkW5GuildUi::NoGuildRefusals;
    co_await Hands::Click("BN_FUNC_8");
    co_await Seconds(0.4f);
    const auto* const told = since.ToldKey("9645:I.LONCA.PENCERE");
    Check(!window->Shown() && UI::ZelkW5GuildUi::NoGuildRefusals == refusals + 1 && told
              && told->Kind == UI::ZelkUiNotify::Kind::Modal && UI::ZelkMsgBallUi::ModalOpen(),
          "loncasız: G / BN_FUNC_8 → modal 9645 «Bir veldrana üye değilsin!», pencere açılmadı");
    Check(Line(Me).empty(), "kendi lonca −1 → kendi satırım yok");
    co_await Shot("05_loncasiz_9645");
    // Takes the modal box away before the same button is clicked a second time.
    co_await Hands::Press(Engine::Key::Escape);
    co_await Frames(2);

    Join();
    co_await Hands::Click("BN_FUNC_8");
    co_await Seconds(0.7f);
    Check(window->Shown(), "lonca içinde → pencere açıldı");
    Check(Contains(window->RowsText, FellowName) && Contains(window->RowsText, "Uyuyan"), "üye listesi (46)");
    const auto buttons = window->VisibleButtons();
    Check(!window->MyNode().FindDeep("Bildiri") && !window->MyNode().FindDeep("Kur") && !window->MyNode().FindDeep("LoncaYok")
              && std::ranges::count(buttons, "DuyuruDuzenle") == 1,
          "bilgi kartında «Bildirim yap» ve «Veldran kur» yok (yalnız NPC paneli); düğmeler: " + Base::Join(buttons, ", "));
}

/// The talk stands above the window from which it was begun, and goes back to the HUD with it.
Routine ZelkW5J61Test::TalkToMember()
{
    // Works on the window that OpenMembers left open; the row is found by the name shown on it.
    const auto window = UI::ZelkW5GuildUi::Instance;
    const auto row = Eyes::FindText(FellowName);
    if (!row)
        co_return Fail("üye satırı yok");
    const auto Choose = [](uint32_t entry) { return Hands::Click(Format("UyeMenusu/UyeMenu_{0}", entry)); };
    co_await Hands::Click(row, Hands::RightButton);
    co_await Frames(2);
    Check(window->MemberMenuShown()
              && window->MemberMenuLabels == std::vector{UI::ZelkW5GuildTexts::PT(7148), UI::ZelkW5GuildTexts::PT(32978)},
          "sağ tık → «" + Base::Join(window->MemberMenuLabels, " / ") + "» (7148 / 32978)");
    co_await Shot("06_uye_sag_tik");
    // Choosing an entry closes the menu, which is why the row is clicked again before the entry
    // for the talk.
    co_await Choose(32978);
    co_await Frames(2);
    Check(!window->MemberMenuShown() && window->MemberActions.back() == std::string("arkadas:") + FellowName,
          "«Arkadaş Ekle» → arkadaşlık isteği (ZelkFriends.AddById)");
    co_await Hands::Click(row, Hands::RightButton);
    co_await Frames(2);
    co_await Choose(7148);
    co_await Frames(3);

    const auto talks = UI::ZelkW5PrivateChat::Instance;
    Check(talks && talks->IsOpen(FellowGid), "«Sohbet» → 1:1 pencere açık (ZelkW5PrivateChat.IsOpen)");
    if (!talks || !talks->IsOpen(FellowGid))
        co_return;
    const auto input = talks->Find(FellowGid)->input;
    // Being lifted isn't enough: the input must also be uncovered and hold the focus, so that the
    // player can type at once. The layer numbers go into the message and decide nothing.
    Check(talks->Lifted() && Eyes::IsUncovered(*input) && input->IsFocused(),
          Format("«Sohbet» → 1:1 pencere lonca penceresinin ÜSTÜNDE (katman {0} > {1}), yazı kutusu odakta",
                 talks->LiftLayer() ? talks->LiftLayer()->MyNode().Parent()->SiblingIndex() : -1,
                 window->Root->MyNode().SiblingIndex()));
    co_await Shot("07_uye_sohbet");
    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    if (!menu)
        co_return Fail("oyuncu menüsü yok");
    // One entry that does nothing is enough here. The menu is opened in the middle of the input,
    // where it would be hidden if it were drawn beneath the talk.
    menu->ShowTexts({{"Deneme", [] {}}}, Eyes::MiddleOf(*Engine::Ui::Box::Of(input->MyNode())), "ozel");
    co_await Frames(2);
    Check(menu->MenuRect() && Eyes::IsUncovered(*menu->MenuRect()), "1:1 penceredeki ad menüsü onun üstünde açılır (ışın: Menu)");
    co_await Shot("07c_ad_menusu_ustte");
    menu->CloseMenu();

    client->ui->Guild->Toggle();
    co_await Seconds(0.7f);
    // The talk's home is two levels above its container. Either parent may be missing, so both are
    // tested before the name is compared.
    const auto layer = talks->Container->MyNode().Parent() ? talks->Container->MyNode().Parent()->Parent() : nullptr;
    Check(!window->Shown() && !talks->Lifted() && talks->IsOpen(FellowGid) && layer && layer->Name == "W5HUD",
          "lonca penceresi kapanınca 1:1 pencere açık kalır, HUD katmanındaki yerine döner (diğer HUD sırası bozulmaz)");
    co_await Shot("07b_sohbet_lonca_kapali");
    talks->CloseAll();
    client->ui->Guild->Toggle();
    co_await Seconds(0.7f);
    const Records since(*this);
    // Calls the action directly, without the menu. The guild window was opened again first, since
    // the toggle above had closed it.
    window->MemberAction(SleeperGid, /*chat*/ true);
    co_await Frames(2);
    Check(since.ToldKey("18189:I.LONCA.UYE_MENU") && window->MemberActions.back() != "sohbet:Uyuyan",
          "çevrimdışı üye → 18189 «Oyuncu, çevrim dışı!»");
    // Nobody closes the window here; it has to react to the loss of the guild by itself.
    co_await Faction(Me, Out, Out);
    co_await Seconds(0.6f);
    Check(!window->Shown(), "loncadan çıkınca pencere kapandı");
    // Membership is needed again, because the notices in ReadChat speak of DemoGuild::Id.
    Join();
}

// ---- the chat

Routine ZelkW5J61Test::ReadChat()
{
    const auto chat = client->ui->Chat;
    if (!chat)
        co_return Fail("sohbet kutusu yok");
    const std::string me(Spec.World.Name);
    // Fills the C-style places of the text first and takes off the markup last, so the result
    // compares with what the chat shows.
    const auto Says = [](uint32_t id, std::initializer_list<Base::FormatValue> values) {
        return Game::ZelkTexts::Format(UI::ZelkNoticeOut::CFormat(UI::ZelkNoticeOut::T(id), values)).Shown();
    };
    // The notices differ in whom they concern and what they report, and each has to pick its own
    // text and channel: the first three go to the system channel, the tokens of 63 to the guild's.
    const struct {
        SPackMessage Notice;
        std::string Line;
        ChatChannel Channel;
        const char* What;
    } cases[] = {{CorpsMessages::PointNotice(DemoGuild::Id, MemberGid, MemberGid, 10, me, 2), Says(25632, {10}),
                  ChatChannel::System, "61 p3 = 2 → 25632 (sistem): "},
                 {CorpsMessages::PointNotice(DemoGuild::Id, MemberGid, FellowGid, 5, FellowName), Says(91870, {FellowName, 5}),
                  ChatChannel::System, "61 lider +5 → 91870 (sistem): "},
                 {CorpsMessages::BelongingsNotice(62, DemoGuild::Id, MemberGid, 2500, 3, me), Says(91873, {2500}),
                  ChatChannel::System, "62 kasa harcaması → 91873 (sistem): "},
                 {CorpsMessages::BelongingsNotice(63, DemoGuild::Id, FellowGid, 30, 0, FellowName), Says(91874, {FellowName, 30}),
                  ChatChannel::Corps, "63 jeton teslimi → 91874 (lonca kanalı): "}};
    for (const auto& [notice, line, channel, what] : cases) {
        // Emptied before each notice, so that a line from an earlier case can't satisfy a later
        // one.
        chat->ClearLines();
        Feed(notice.Cmd, notice.Para1, notice.Para2, notice.Para3, notice.Data);
        co_await Frames(2);
        bool isThere = false;
        for (size_t i = 0; i < chat->LineCount(); i++) {
            Step(Format("  sohbet satırı [{0}] {1}", int32_t(chat->ChannelAt(i)), chat->LineAt(i).Shown()));
            // Words and channel must match on the same line. Contains lets the chat add something
            // around the words, and each line is logged so that a failure shows what came instead.
            isThere |= Contains(chat->LineAt(i).Shown(), line) && chat->ChannelAt(i) == channel;
        }
        Check(isThere, what + line);
    }
    co_await Shot("08_sohbet_61_62_63");
}

}
