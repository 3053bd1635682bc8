/*
 * Checks what reaches the player from others: alliance requests, invitations, applications and the
 * leader's call. Messages are handed in with Hear or Feed, a box comes up or the request waits in
 * a queue, and the answer that goes out is compared with what was asked. A box the player opened
 * himself comes before requests, which return in order once it closes. QueueInvitations sets no
 * office and goes on with the leader set by QueueRequests. The methods end with their boxes
 * answered or closed, so the next one starts with none waiting.
 */
#include "SelfTests/Social/ZelkW5GuildTest.h"

#include "Base/Bytes.h"
#include "Engine/Ui/Box.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Social::CorpsInvite;
using Social::ZelkGuild;
using UI::ZelkW5GuildTexts::PT;
using namespace Protocol::Game;
namespace Rules = UI::ZelkW5GuildTexts;

namespace {

SPackMessage Invitation(int32_t leader, const std::string& name)
{
    // One number fills both id fields, so the answer in QueueInvitations can be traced to its
    // sender by that number alone.
    const CorpsInvite invite{.LeaderRoleId = leader, .LeaderCrid = leader, .LeaderName = name, .Level = 40};
    return {
        .Cmd = FmiCmd::FMI_STOC_GET_ADD_CORPS_APPLY, .Para1 = NoPara, .Para2 = NoPara, .Para3 = NoPara, .Data = invite.ToArray()};
}

// An incoming request has the form of a success message for the same op, with the asking guild's
// number as its data.
SPackMessage AllyRequest(uint32_t corps) { return CorpsMessages::Ok(CorpsOp::ApplyFriend, ArchiveExtensions::Pack(corps)); }

}

// Describes the box and the queue for the check messages; it only reads and changes nothing.
std::string ZelkW5GuildTest::DlgState()
{
    return Format("diyalog {0}, kuyruk {1}, '{2}'", Window().DialogShown() ? "açık" : "kapalı", Window().IncomingQueued(),
                  Window().DialogText());
}

/// What others ask waits behind what the player has opened himself, and comes up by itself.
Routine ZelkW5GuildTest::QueueRequests()
{
    Step("---- QA3: diyalog kuyruğu / tıklama kilidi / menüler");
    // The two texts tell the two asking guilds apart on screen: Known has a name and Unknown has
    // none.
    const std::string known = Rules::AllyRequestText("rakipler", &PT), unknown = Rules::AllyRequestText("", &PT);
    co_await Become(DemoGuild::Leader, {.Friend = Friend, .Money = 25});
    Hear(AllyRequest(Known));
    co_await Frames(2);
    Check(Window().DialogText() == known, "{0,23} + 999 → istek penceresi 81267: '" + Window().DialogText() + "'");
    co_await CheckRequestBox(false, "ittifak isteği");
    co_await Shot("_demo_ittifak_istegi");
    co_await Answer(true);
    CheckAsked(Format("24 0 {0}: 1", Known), "kabul → 4685 {24, 0, 999} + int 1");

    co_await Press("Fon");
    co_await Press("Menu_Bagis");
    Check(Window().DialogDims() && Window().PlayerDialogShown() && !Window().RequestBoxShown()
              && Window().DialogOkLabel() == UI::ZelkW5Ui::Up(UI::ZelkUiText::T("W5.GUILD.OK")),
          "oyuncunun kendi kutusu (bağış) karartmalı büyük kutu kalır, «" + Window().DialogOkLabel() + "»");
    // Empties the field before real key presses go into it. The amount must be cut to 123 while
    // typing, not only on agreeing.
    Window().TypeIntoDialog("");
    co_await Hands::Type("999999");
    co_await Frames(2);
    Check(Window().DialogInputText() == "123",
          "bağış kutusu yazarken aralığa kırpılıyor (QA3 #9): '" + Window().DialogInputText().value_or("-") + "'");
    // Both arrive while the player's own box is open, so they must wait: two in the queue, none on
    // show.
    Hear(AllyRequest(Known));
    Hear(AllyRequest(Unknown));
    co_await Frames(2);
    Check(Window().PlayerDialogShown() && Window().IncomingQueued() == 2,
          Format("açık bağış penceresi ezilmedi, 2 istek kuyrukta ({0})", Window().IncomingQueued()));
    // Closing the player's box brings up the first request by itself, which leaves one in the
    // queue.
    co_await Answer(false);
    Check(Window().DialogText() == known && Window().IncomingQueued() == 1,
          "bağış kapanınca ilk istek (999) açıldı (" + DlgState() + ")");
    // Presses at once, with no wait. The box has just changed under the pointer, so for a short
    // time a click must be ignored, or it would answer a request the player has not read.
    co_await Press("LoncaDiyalog/Ok_Bn");
    Check(Window().DialogText() == known && Asked().empty(),
          Format("içerik değiştikten hemen sonraki tıklama yok sayıldı ({0} sn)", UI::ZelkW5GuildUi::DialogClickLock));
    // After the lock the same request can be refused: the data is 0 here and 1 for a yes. The next
    // request then comes up and the queue is empty.
    co_await Answer(false);
    CheckAsked(Format("24 0 {0}: 0", Known), "kilit sonrası «Reddet» → {24, 999} + 0");
    Check(Window().DialogText() == unknown && Window().IncomingQueued() == 0,
          "sıradaki istek (888) kendiliğinden açıldı, hiçbiri düşmedi (" + DlgState() + ")");

    // Now the player opens a box over a request that is already showing. The request must not be
    // lost: it goes back to the head of the queue, and the count rises from 0 to 1.
    co_await OpenPanel(Rules::PanelCorpsLevelUp);
    Check(Window().PlayerDialogShown() && Window().IncomingQueued() == 1,
          "oyuncu diyaloğu açılınca bekleyen istek kuyruğun başına döndü (" + DlgState() + ")");
    co_await Answer(false);
    Check(Window().DialogText() == unknown, "yükseltme kapanınca istek (888) geri geldi (" + DlgState() + ")");
    co_await Answer(true);
    CheckAsked(Format("24 0 {0}: 1", Unknown), "888 isteği kabul → {24, 888} + 1");
}

/// Each goes to whom it came from.
Routine ZelkW5GuildTest::QueueInvitations()
{
    // The player's own box is opened first, so that both invitations have to queue.
    co_await Press("Fon");
    co_await Press("Menu_Bagis");
    Hear(Invitation(11, "Davetci1"));
    Hear(Invitation(12, "Davetci2"));
    co_await Frames(2);
    Check(Window().PlayerDialogShown() && Window().IncomingQueued() == 2, "iki davet kuyrukta, bağış penceresi açık kaldı");
    co_await Answer(false);
    // The numbers 11 and 12 less 10 give the 1 and 2 in the senders' names. Answering the first
    // must bring up the second without further help.
    for (const int32_t leader : {11, 12}) {
        Check(Contains(Window().DialogText(), Format("Davetci{0}", leader - 10)),
              leader == 11 ? "ilk davet: '" + Window().DialogText() + "'" : "ikinci davet sırayla açıldı (" + DlgState() + ")");
        co_await Shot(Format("_demo_davet_kuyruk_{0}", leader));
        co_await Answer(false);
        // The answer's data starts with the sender's number, so a mix-up of the two invitations
        // would show here. Null means no answer went out.
        const auto* const raw = _since->LastSent(FmiCmd::FMI_CTOS_ER_ANSWER_APPLY_CORPS_ADD);
        Check(raw && Base::Load<int32_t>(raw->Data) == leader,
              Format("her davet kendi liderine yanıtlandı (4799 × {0})", leader - 10));
    }
    Check(!Window().DialogShown(), "kuyruk boş");
}

Routine ZelkW5GuildTest::ReadApplications()
{
    constexpr uint32_t applicant = 900010;
    co_await Become(DemoGuild::Leader);
    co_await Press("SekmeBasvuru");
    // Handed in after the tab is opened; the row can be selected only once the list has come.
    Hear(CorpsMessages::Applies(1, DemoGuild::Id, {{.RoleId = applicant, .Profession = 4, .Level = 31, .Name = "Aday"}}));
    co_await Select(applicant);
    Check(Window().AppliesTab() && Contains(Window().RowsText, "Aday"), "başvurular: " + Window().RowsText);
    CheckButtons("Kabul,Ret", "Kov", "başvuru sekmesi: Kabul / Ret");
    co_await Shot("_demo_basvurular");
    // Back to the members, so that the later parts do not start on the applications.
    co_await Press("SekmeUyeler");
    Check(!Window().AppliesTab(), "üyeler sekmesi");
}

Routine ZelkW5GuildTest::InviteOverAssistant()
{
    const auto assistant = UI::ZelkW5AssistantUi::Instance;
    if (!assistant)
        co_return Fail("ZelkW5AssistantUi kurulu değil (katman adımı)");
    assistant->Show(true);
    co_await Frames(2);
    // Among roots with the same parent, a higher index is drawn later and so lies on top.
    const auto Layer = [](const Engine::Ref<Engine::Ui::Box>& root) { return root->MyNode().SiblingIndex(); };
    // Makes sure that the assistant really covers the guild window first; otherwise the rise
    // checked below would prove nothing.
    Check(assistant->Open() && Layer(assistant->Root) > Layer(Window().Root),
          Format("asistan açık, kökü lonca kökünün üstünde ({0} > {1})", Layer(assistant->Root), Layer(Window().Root)));
    Hear(Invitation(1, "Çağatay"));
    co_await Frames(2);
    const auto box = Window().RequestBoxShown();
    // The invitation must lift the guild's root above the assistant without closing it, yet keep
    // it below the message balls. The box is tested first because it is dereferenced next.
    Check(
        box && Eyes::IsUncovered(*box) && assistant->Open() && Layer(Window().Root) > Layer(assistant->Root)
            && Layer(Window().Root) < client->ui->MsgBalls->MyNode().SiblingIndex(),
        Format(
            "asistan açıkken davet → lonca kökü öne geldi ({0} > asistan {1}, mesaj toplarının altında), kutu en üstte tıklanır",
            Layer(Window().Root), Layer(assistant->Root)));
    Check(Contains(Window().DialogText(), "Çağatay"), "davet sorusu 90740: '" + Window().DialogText() + "'");
    co_await Shot("_demo_davet_asistan_ustu");
    assistant->Show(false);
    co_await Frames(2);
    co_await CheckRequestBox(true, "lonca daveti");
    co_await Shot("_demo_davet");
    co_await Answer(false);
}

Routine ZelkW5GuildTest::FollowLeader()
{
    constexpr uint32_t scene = 3;
    // The level rule below reads this variable by reference, so a later change takes effect at
    // once. It is declared before turned and therefore outlives it.
    int32_t level = 42;
    Step("---- lonca lideri çağrısı (13279 → kutu → 4800)");
    const std::string call = UI::ZelkNoticeOut::T(90769);
    Check(call == "Veldrannin çağrısına cevap ver", "90769 TxtRes: «" + call + "»");
    const auto guild = &Guild();
    Restores turned;
    turned.Set(guild->SelfDead, [] { return false; });
    turned.Set(guild->SelfLevel, [&level] { return level; });
    // The scene asks for level 20: 42 is enough and 10 is not.
    turned.Set(guild->TransmitMinLevel, [](uint32_t) { return 20; });
    // Hands in one call and starts a new record, so that CheckAnswer counts the answers to this
    // call only. The leader's two ids differ by one, which shows which of them the answer carries.
    const auto Call = [=, this](uint32_t leader, uint32_t corps = DemoGuild::Id) {
        ZelkGuild::LeaderCall call;
        std::tie(call.Scene, call.LeaderGid, call.LeaderCrid, call.X, call.Z, call.CorpsId) =
            std::tuple(scene, leader, leader + 1, 120.5f, -64.0f, corps);
        _since = std::make_unique<Records>(*this);
        Feed(FmiCmd::FMI_STOC_LEADER_CALL_APPLY, NoPara, NoPara, NoPara, call.ToArray());
        return Frames(2);
    };
    // Exactly one answer must have gone out, the box must be closed and the list of calls empty.
    // The count is tested first, so raw is not null when it is read.
    const auto CheckAnswer = [this, guild](uint16_t yes, const std::string& data, const std::string& what) {
        const auto* const raw = _since->LastSent(FmiCmd::FMI_CTOS_ER_ANSWER_CALL_COME);
        Check(_since->Sent(FmiCmd::FMI_CTOS_ER_ANSWER_CALL_COME) == 1 && raw->P1 == yes && raw->Data == data
                  && !Window().DialogShown() && guild->LeaderCalls.empty(),
              what);
    };

    // A call from another guild, and then one from the player himself, must be dropped without a
    // box.
    co_await Call(800001, DemoGuild::Id + 1);
    Check(!Window().DialogShown() && guild->LeaderCalls.empty(), "başka loncanın çağrısı → kutu yok");
    co_await Call(Me);
    Check(!Window().DialogShown() && guild->LeaderCalls.empty(), "kendi çağrım → kutu yok");

    co_await Call(800001);
    Check(Window().LeaderCallShown() && Window().DialogText() == call, "13279 → kutu 90769 (" + DlgState() + ")");
    co_await CheckRequestBox(true, "lider çağrısı");
    // While the first call is open, another from the same leader adds nothing, neither to the
    // queue nor to the list of calls.
    co_await Call(800001);
    Check(Window().IncomingQueued() == 0 && guild->LeaderCalls.size() == 1, "aynı liderin ikinci çağrısı düşer (kuyruk 0)");
    co_await Shot("_demo_lider_cagrisi");
    co_await Open(false);
    // The escape key must leave the box alone, since the leader is still waiting for an answer.
    UI::ZelkW5EscOrder::PressForTest();
    co_await Frames(2);
    Check(Window().LeaderCallShown().has_value(), "ESC gelen isteğe dokunmaz (kutu açık)");
    co_await Answer(true);
    // A yes sends back the scene, the leader's number and the place: four values of 4 bytes, 16 in
    // all. A no carries no data.
    CheckAnswer(1, ArchiveExtensions::Pack(scene, 800001u, 120.5f, -64.0f),
                "Kabul → 4800 {1} + sahne 3 / GID 800001 / 120.5, -64 (1+16B)");
    co_await Call(800011);
    co_await Answer(false);
    CheckAnswer(0, "", "Ret → 4800 {0}");
    // Below the scene's 20, so even a yes must go out as a no, together with a notice to the
    // player.
    level = 10;
    co_await Call(800021);
    co_await Answer(true);
    CheckAnswer(0, "", "Kabul ama seviye yetersiz → 4800 {0} + 24681");
    Check(Told(24681), "24681");
    UI::ZelkMsgBallUi::HideBox();
    level = 42;
    co_await Call(800031);
    // Moves the call's age past the 99 seconds it may wait. It must then answer no by itself and
    // close the box.
    Window().AgeLeaderCall(100);
    co_await Frames(2);
    CheckAnswer(0, "", "99 sn yanıtsız → 4800 {0}, kutu kapandı (" + DlgState() + ")");
}

}
