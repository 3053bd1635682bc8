/*
 * Runs the guild window's scenario from start to end and holds the helpers its steps share. Steps
 * takes one of two ways: the legacy window alone, or the W5 window, first on a live server and
 * then offline with an invented guild. Offline, Become and Hear play the server's part, Press and
 * Answer play the user's, and Asked turns the commands sent into short text to compare. Press
 * renews _since each time, so Asked and Told speak of what happened since the last click, unless a
 * step sets _since itself.
 */
#include "SelfTests/Social/ZelkW5GuildTest.h"

#include "Base/Bytes.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Social::ZelkGuild;
using UI::ZelkW5GuildUi;
using namespace Protocol::Game;

namespace {

// All 16 bits set; OpenPanel passes it as the third parameter.
constexpr uint16_t None = 65535;
constexpr float Settles = 0.6f;

// Become writes the player's own row with the same level 42 by hand, so a change of level here has
// to be made there too.
const Scenario::Entry<ZelkW5GuildTest> w5GuildTest({.Switch = "-zelkW5GuildTest",
                                                    .Tag = "[ZELK-W5LONCA]",
                                                    .World = {.Place = {454, 763}, .Level = 42, .Crid = 1, .GlobalId = 900001},
                                                    .Form = ReportForm::Lines,
                                                    .Files = "ui_w5lonca_",
                                                    .Width = 1920,
                                                    .Height = 1080,
                                                    .CountsGlyphs = true});

}

Routine ZelkW5GuildTest::Steps()
{
    // The prefixes add up: a pseudo run of the legacy window ends with "eski_pseudo_" in front of
    // the size.
    if (UI::ZelkUiText::Pseudo())
        sizeTag = "pseudo_" + sizeTag;
    if (ZelkW5GuildUi::Legacy())
        co_return co_await OpenLegacy();
    co_await WaitFor([] { return ZelkW5GuildUi::Instance && UI::ZelkGuildUi::Module(); }, 20, "W5 lonca penceresi kuruldu");
    // Asked again after the wait, because the rest of the scenario dereferences both pointers.
    if (!ZelkW5GuildUi::Instance || !UI::ZelkGuildUi::Module())
        co_return;
    const auto& legacy = *client->ui->Guild;
    Check(legacy.SkinToggle && !legacy.Win->MyNode().Active(), "eski pencere gizli, kancalar W5'de");
    co_await PlayLive();

    Step("---- demo (yakalama bağlantısı, sunucuya bir şey gitmez)");
    // The live part needs the server and so comes first; from here on the guild's state is made up
    // by fed messages.
    Disconnect();
    co_await EnterOffline(Spec.World);
    // Lives to the end of Steps, unlike _since, which is replaced at each press. The packet list
    // at the end can therefore cover the whole demo.
    const Records demo(*this);
    co_await BeMember();
    co_await LeadGuild();
    co_await Announce();
    co_await HandOver();
    co_await GiveOffices();
    co_await HoldLowerOffices();

    // A fixed sum for the steps that follow, whatever money the character really has.
    undo.Set(ZelkW5GuildUi::Instance, &ZelkW5GuildUi::FreeMoneyOverride, [] { return 1'234'567; });
    co_await Upgrade();
    co_await Donate();
    co_await ReadFundLog();
    co_await ChangePoints();
    co_await MakeAlliance();
    co_await BreakAlliance();

    co_await QueueRequests();
    co_await QueueInvitations();
    co_await ReadApplications();
    co_await InviteOverAssistant();
    co_await FollowLeader();

    co_await CheckLayout();
    co_await ReopenWhileClosing();
    co_await CloseInOrder();
    co_await ScrollMembers();
    co_await LeaveGuild();

    std::vector<std::string> asked;
    // Raw commands alone are listed. Parameters are printed as signed 16-bit numbers, so 65535
    // reads as -1, and the payload is given by its size: eight bytes end in "+8B".
    for (const Net::NetCommand& command : demo.sent)
        if (const auto* const raw = command.As<Net::CmdRaw>())
            asked.push_back(Format("{0}{{{1},{2},{3}}}+{4}B", raw->Cmd, int16_t(raw->P1), int16_t(raw->P2), int16_t(raw->P3),
                                   raw->Data.size()));
    Step("demo paketleri: " + Base::Join(asked, " "));
}

/// The legacy window alone.
Routine ZelkW5GuildTest::OpenLegacy()
{
    sizeTag = "eski_" + sizeTag;
    const auto& legacy = *client->ui->Guild;
    Check(!ZelkW5GuildUi::Instance && !legacy.SkinToggle, "eski kip: W5 lonca kurulmadı");
    client->ui->Guild->Toggle();
    co_await Seconds(2);
    Check(legacy.Win->MyNode().Active(), "eski lonca penceresi açıldı");
    co_await Shot("_canli");
    // Toggled a second time to close the window again.
    client->ui->Guild->Toggle();
}

// ---- on a server

Routine ZelkW5GuildTest::PlayLive()
{
    constexpr uint32_t noGuild = 9645;
    co_await WaitFor([this] { return Guild().Known; }, 20, "lonca durumu bilinir");
    Step(Format("lonca durumu: bilinen {0}, lonca {1}, rütbe {2}", Guild().Known, Guild().InGuild(), int32_t(Guild().Rank)));
    // The steps below first check the notice for a player without a guild and then found one, so a
    // character who is already a member can't go through them.
    if (Guild().InGuild())
        co_return Fail("karakter zaten bir loncada: kurma denenemez");
    _since = std::make_unique<Records>(*this);
    co_await Hands::Press(Engine::Key::G);
    co_await Seconds(1);
    Check(!Window().Shown() && Told(noGuild) && UI::ZelkMsgBallUi::ModalOpen(),
          "loncasız: G / BN_FUNC_8 → modal 9645 «Bir veldrana üye değilsin!», pencere açılmadı");
    co_await Shot("_canli_loncasiz_9645");
    // Takes the modal box away before the guild is founded and G is pressed again.
    UI::ZelkMsgBallUi::HideBox();

    co_await Found();
    co_await Hands::Press(Engine::Key::G);
    co_await WaitFor([this] { return Guild().OwnInfo() != nullptr; }, 5, "45 lonca bilgisi geldi");
    co_await WaitFor([this] { return Guild().AnnounceVersion >= 0; }, 5, "53 canlı yanıt geldi (sürüm, duyurular)");
    // The legacy object still takes the toggle, but its own window must stay inactive while the W5
    // window shows.
    Check(Window().Shown() && client->ui->Guild->Open() && !client->ui->Guild->Win->MyNode().Active(),
          "G / BN_FUNC_8 yolu (ZelkGuildUi.Toggle) W5 penceresini açtı");
    // The middle of the window must count as UI, or clicks on it would also reach the world
    // behind.
    Check(client->ui->IsOverUi(client->ui->ScreenCenter(Window().Window_->Rect())),
          Format("tıklama engeli W5 penceresinden ({0})", client->ui->Guild->HitPanels().size()));
    const auto* const info = Guild().OwnInfo();
    Check(info && Base::Contains(Window().InfoText(), info->Name) && Base::Contains(Window().RowsText, Guild().Link.SelfName()),
          "bilgi ve üyeler: " + Window().InfoText());
    Check(Window().BulletinText() == UI::ZelkW5GuildTexts::Bulletin(Guild().Announcements),
          "duyuru etiketi = ilk duyuru ('" + Window().BulletinText() + "')");
    CheckButtons("", "Bildiri", "canlı: bilgi kartında «Bildirim yap» yok (yalnız lonca NPC paneli, J61 P3-2)");
    // Read before the log is opened: an answer that came at once would otherwise already be in the
    // number, and the wait would see no change.
    const int32_t log = Guild().MoneyLogVersion;
    Window().OpenMoneyLog();
    co_await WaitFor([&] { return Guild().MoneyLogVersion != log; }, 5, "canlı: 4685 {55} → {0,54} … {0,57}");
    Step(Format("canlı fon kaydı: sürüm {0}, {1} kayıt", Guild().MoneyLogVersion, Guild().MoneyLog.size()));
    co_await Shot("_canli_fon_kaydi");
    co_await Press("FonKaydi/KayitKapat");
    co_await Shot("_canli");

    co_await Hands::Press(Engine::Key::G);
    co_await Seconds(Settles);
    Check(!Window().Shown(), "G → pencere kapandı");
}

// Level and item are put in place before the request, as founding has requirements for both.
// Create's result shows only whether the request was taken; the guild exists once the wait sees
// the player as its leader.
Routine ZelkW5GuildTest::Found()
{
    co_await EnsureLevel(ZelkGuild::CreateMinLevel);
    co_await EnsureItem(ZelkGuild::CreateItem);
    std::string why;
    const bool isAsked = Taken(Guild().Create("alacakurt"), why);
    Check(isAsked, "lonca kurma isteği " + why);
    co_await WaitFor([this] { return Guild().IsLeader(); }, 8, "lonca kuruldu");
}

// ---- the made-up guild

Social::ZelkGuild& ZelkW5GuildTest::Guild() const { return *UI::ZelkGuildUi::Module(); }

// Expected texts are fetched by id and brought into their shown form, so the checks needn't spell
// them out.
std::string ZelkW5GuildTest::Tx(uint32_t id) { return Game::ZelkTexts::Format(UI::ZelkW5GuildTexts::PT(id)).Shown(); }

std::string ZelkW5GuildTest::Tx(uint32_t id, std::initializer_list<Base::FormatValue> values)
{
    return Game::ZelkTexts::Format(UI::ZelkNotice::Fill(UI::ZelkW5GuildTexts::PT(id), values)).Shown();
}

// Makes the player a member with the given rank in a guild of six or seven. The roster is adjusted
// so that there is one leader and one head of hall type 1: a Founder joins unless the player
// leads, and HallHead is left out when the player holds HallRank. A leader thus sees six members,
// a plain member seven.
Routine ZelkW5GuildTest::Become(uint16_t rank, DemoGuild::State state)
{
    using namespace CorpsHallType;
    const bool isLeader = rank == DemoGuild::Leader;
    // The hall follows from the rank, where smaller numbers stand higher: up to Vice it is
    // Command, for HallRank it is type 1, for the others Common.
    std::vector<DemoGuild::Member> members{{Me, Spec.World.Name, rank, 1, 42,
                                            rank <= DemoGuild::Vice ? uint32_t(Command)
                                            : rank == HallRank      ? 1u
                                                                    : uint32_t(Common)}};
    if (!isLeader)
        members.push_back({Founder, "Kurucu", DemoGuild::Leader, 4, 45, Command});
    members.push_back({Deputy, "Yardimci", DemoGuild::Vice, 4, 38, Command});
    members.push_back({SleepingDeputy, "Uyuyan", DemoGuild::Vice, 2, 35, Command, /*online*/ false});
    members.push_back({Novice, "Acemi", DemoGuild::Common, 3, 22, Common, true, /*activity*/ 40});
    if (rank != HallRank)
        members.push_back({HallHead, "KartalBasi", HallRank, 1, 33, 1});
    members.push_back({HallMember, "Kartalci", DemoGuild::Common, 2, 27, 1, false});

    // Replaces any halls the caller put in state; the other fields go through as given.
    state.Halls = {{.CorpsId = DemoGuild::Id, .HallId = 1, .Type = Command, .MaxMembers = 3},
                   {.CorpsId = DemoGuild::Id, .HallId = 2, .Type = 1, .MaxMembers = 10},
                   {.CorpsId = DemoGuild::Id, .HallId = 3, .Type = Common}};
    DemoGuild::Tell(Guild().Link, rank, members, state);
    Hear(CorpsMessages::Announcements(3, DemoGuild::Id, {{.Id = 7, .Text = "Cuma 21:00 kale savasi!"}}));
    // Names for the player's guild and two others, so that their ids can be shown by name.
    Hear(CorpsMessages::Id2Name(
        CorpsOp::SingleId2Name,
        {{.Id = DemoGuild::Id, .Name = "alacakurt"}, {.Id = Friend, .Name = "dostlar"}, {.Id = Known, .Name = "rakipler"}}));
    // Gives the window time to take in the new state before a step reads it. The endless refresh
    // in CheckLayout also depends on this pause.
    co_await Frames(2);
}

void ZelkW5GuildTest::Hear(const SPackMessage& message) const
{
    Feed(message.Cmd, message.Para1, message.Para2, message.Para3, message.Data);
}

Routine ZelkW5GuildTest::OpenPanel(uint16_t panel, uint16_t choice)
{
    Feed(FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, panel, choice, None, std::string(4, '\xFF'));
    co_await Frames(2);
}

Routine ZelkW5GuildTest::Open(bool on)
{
    // Toggle only flips, so it is called when the state differs. Shown turns false as soon as
    // closing starts, so Open(false) during the transition doesn't open the window again.
    if (Window().Shown() != on)
        client->ui->Guild->Toggle();
    co_await Seconds(Settles);
}

// Clicks a control by its path. A bare name is sought in the guild window, so "Fon" becomes
// "LoncaPenceresi/Fon", while "FonKaydi/KayitKapat" has a slash and is used as it stands. The
// records are renewed before the click, so what was sent earlier no longer counts.
Routine ZelkW5GuildTest::Press(std::string control)
{
    _since = std::make_unique<Records>(*this);
    co_await Hands::Click(Base::Contains(control, "/") ? control : "LoncaPenceresi/" + control);
    co_await Frames(2);
}

Routine ZelkW5GuildTest::Select(uint32_t role)
{
    Window().SelectId(role);
    co_await Frames(2);
}

Routine ZelkW5GuildTest::Answer(bool yes)
{
    // A new dialog ignores clicks for DialogClickLock seconds; the extra 0.05 puts the click just
    // past that.
    co_await Seconds(ZelkW5GuildUi::DialogClickLock + 0.05f);
    // The request box and the other dialogs have different buttons for the same answer, so the
    // path depends on which one is up.
    if (Window().RequestBoxShown())
        co_await Press(yes ? "LoncaDiyalog/Ok_Bn" : "LoncaDiyalog/Cancel_Bn");
    else
        co_await Press(yes ? "LoncaDiyalog/Dugme_W5.GUILD.OK" : "LoncaDiyalog/Iptal");
}

Routine ZelkW5GuildTest::Enter(std::string text)
{
    Window().TypeIntoDialog(text);
    co_await Answer(true);
}

// Checks a dialog's question, says yes and checks what was sent. The text in asks is expected to
// end with an opening quote, which is closed after the dialog's words. A wrong question is
// reported and still answered, but without a dialog the routine stops, as there is no button to
// press.
Routine ZelkW5GuildTest::Confirm(std::string asks, std::string question, std::string request, std::string sends)
{
    const bool isAsked = Window().DialogShown() && Window().DialogText() == question;
    Check(isAsked, asks + Window().DialogText() + "'" + (isAsked ? "" : " (beklenen '" + question + "')"));
    if (!Window().DialogShown())
        co_return;
    co_await Answer(true);
    // Answer has renewed the records, so only what the confirmation sent is compared.
    CheckAsked(request, sends);
}

// Writes the guild commands sent since _since as text, in order and parted by commas. The player's
// own guild id becomes G: operation 12 on that guild with the words id and 5 gives "12 G: G 5".
std::string ZelkW5GuildTest::Asked() const
{
    // These only fetch data. They are left out so that a refresh of the window can't upset a
    // comparison.
    constexpr uint16_t queries[] = {CorpsOp::QueryInfo,         CorpsOp::QueryMembers, CorpsOp::QueryApply,   CorpsOp::QueryHalls,
                                    CorpsOp::QueryAnnouncement, CorpsOp::AllId2Name,   CorpsOp::SingleId2Name};
    std::vector<std::string> all;
    for (const Net::NetCommand& command : _since->sent) {
        const auto* const raw = command.As<Net::CmdRaw>();
        if (!raw || raw->Cmd != FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG || std::ranges::count(queries, raw->P1) > 0)
            continue;
        // The 32-bit guild id travels in two 16-bit parameters and must be joined before it can be
        // compared.
        const bool isOwn = FeatureWire::Join(raw->P2, raw->P3) == DemoGuild::Id;
        std::string text = isOwn ? Format("{0} G", raw->P1) : Format("{0} {1} {2}", raw->P1, raw->P2, int16_t(raw->P3));
        // Reads whole 32-bit words; with six bytes the first four are printed and the last two
        // passed over. Values are shown signed, so a word with all bits set reads -1.
        for (size_t at = 0; at + 4 <= raw->Data.size(); at += 4) {
            const uint32_t value = Base::Load<uint32_t>(raw->Data, at);
            text += (at == 0 ? ": " : " ") + (value == DemoGuild::Id ? "G" : std::to_string(int32_t(value)));
        }
        all.push_back(text);
    }
    return Base::Join(all, ", ");
}

// The colon ends the number, so that 964 doesn't match a notice with id 9645.
bool ZelkW5GuildTest::Told(uint32_t text) const { return _since->ToldKey(Format("{0}:", text)) != nullptr; }

// The whole text must be equal, so order and repeats count too. An empty request means that no
// guild command other than the queries may have gone out.
void ZelkW5GuildTest::CheckAsked(const std::string& request, const std::string& what)
{
    const std::string asked = Asked();
    Check(asked == request, Format("{0}: {1}{2}", what, asked, asked == request ? "" : " (beklenen " + request + ")"));
}

// Takes two lists of names parted by commas: buttons that must be visible and buttons that must
// not. Visible buttons named in neither don't matter. Empty names are skipped, so "" demands
// nothing, as in PlayLive, where just the absence of "Bildiri" is checked.
void ZelkW5GuildTest::CheckButtons(std::string_view with, std::string_view without, const std::string& what)
{
    const auto shown = Window().VisibleButtons();
    const auto Has = [&](std::string_view name) { return std::ranges::count(shown, name) > 0; };
    bool isRight = true;
    for (const auto& [names, wanted] : {std::pair(with, true), std::pair(without, false)})
        for (const auto name : Base::Split(names, ','))
            isRight &= name.empty() || Has(name) == wanted;
    Check(isRight, what + ": " + Base::Join(shown, ","));
}

/// It is small, and leaves the world around it free.
Routine ZelkW5GuildTest::CheckRequestBox(bool isInvitation, std::string what)
{
    const auto box = Window().RequestBoxShown();
    if (!box)
        co_return Fail(what + ": istek kutusu yok");
    Check(box->Size() == Vec2{320, 103}, what + ": orijinal küçük kutu 320×103");
    const auto word = [](const char* key) { return UI::ZelkW5Ui::Up(UI::ZelkUiText::T(key)); };
    // In Turkish the word itself is compared as well, since a wrong entry in the text table would
    // agree with itself.
    Check(Window().DialogOkLabel() == word("W5.GUILD.CONFIRM") && Window().DialogCancelLabel() == word("W5.GUILD.CANCEL")
              && (UI::ZelkUiText::Language() != "tr" || Window().DialogOkLabel() == "ONAYLA"),
          Format("{0}: «{1}» / «{2}»", what, Window().DialogOkLabel(), Window().DialogCancelLabel()));
    // The box counts as incoming and not as the player's own dialog; that is the difference that
    // makes Escape pass it by in CloseInOrder.
    Check(!Window().DialogDims() && Window().IncomingShown() && !Window().PlayerDialogShown(),
          what + ": karartma yok, ESC katmanı değil (modal değil)");

    const auto panels = client->ui->Guild->HitPanels();
    const auto holds = [&](const auto& panel) { return box->MyNode().IsBelow(panel->MyNode()); };
    // One panel may hold the box, and it must be the box itself. A larger panel around it would
    // raise the first count and keep clicks from the world.
    Check(std::ranges::count_if(panels, holds) == 1 && std::ranges::count(panels, box) == 1,
          Format("{0}: dünya tıklamasını yalnız kutu tutar ({1} panel)", what, panels.size()));
    const Engine::Rect rect = Judges::ScreenRect(box);
    const auto events = Engine::Ui::EventSystem::Current();
    // Points 40 to the left of the box, 30 below it and near the screen's corner. Hitting nothing
    // is fine; hitting anything under the box's parent means that an unseen layer still catches
    // clicks.
    for (const Vec2 outside : {Vec2{rect.X - 40, rect.Center().Y}, Vec2{rect.Center().X, rect.Y - 30}, Vec2{4, 4}}) {
        const auto hit = events->TopHit(outside).Node;
        Check(!hit || !hit->IsBelow(*box->MyNode().Parent()),
              Format("{0}: kutunun dışı ({1:0},{2:0} dışında) lonca diyaloğuna değmiyor — dünya serbest", what, outside.X,
                     outside.Y));
    }
    // Y grows upwards, so the distance from the top is the height less the box's top edge. At
    // 1920×1080 the middle is 960 and a fifth of the height 216: an invitation's left edge must
    // lie within 2 of 960, while other requests are centred there with their top within 4 of 216.
    const float middle = float(width) / 2, fromTop = float(height) - rect.Top();
    if (isInvitation)
        Check(std::abs(rect.X - middle) < 2, what + ": sol kenarı ekranın ortasında, " + Judges::Text(rect));
    else
        Check(std::abs(rect.Center().X - middle) < 2 && std::abs(fromTop - float(height) / 5) < 4,
              what + ": ortada, üstten beşte birde, " + Judges::Text(rect));
}

}
