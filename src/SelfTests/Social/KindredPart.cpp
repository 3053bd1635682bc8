/*
 * Tests the family feature in two stages. First a ZelkKindred on a private link is fed hand-built
 * server messages, while a callback collects the raw commands it sends. Then, if the server
 * answers A's queries, A founds a family, takes B in, chats with B and dissolves it over the two
 * sessions SA and SB. The second stage is a chain: Found has to make A the head, the new id goes
 * into _id, TakeIn uses that id, and TalkAndPart needs B to be a member.
 */
#include "Base/Bytes.h"
#include "Base/Find.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkKindred.h"
#include "Game/Start/ZelkFeatures.h"
#include "SelfTests/Records.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ChatChannel;
using Social::ZelkKindred;
namespace KindredMessages = Protocol::Game::KindredMessages;

namespace {

/// A family: first a module alone, with what a server would say, then one that A founds and B joins.
class KindredPart final : public SocialPart {
    Routine Play() override;
    void KindredUnit();
    Routine KindredE2E();
    Routine LeaveOld();
    Routine Found();
    Routine TakeIn();
    Routine TalkAndPart();

    ZelkKindred& A() const { return *SA->Kindred; }
    ZelkKindred& B() const { return *SB->Kindred; }
    // Id of the family that A has just founded, set between Found and TakeIn; B applies to it and
    // is later checked against it.
    uint32_t _id = 0;
};

const SocialPart::Entry<KindredPart> kindredPart("aile");

Routine KindredPart::Play()
{
    {
        // The old switch value is captured before the switch is forced on. The braces end the life
        // of usual here, so the server stage below runs with the user's own setting.
        Restores usual;
        usual.Later([was = Game::ZelkFeatures::Kindred()] { Game::ZelkFeatures::SetKindred(was); });
        Game::ZelkFeatures::SetKindred(true);
        KindredUnit();
    }
    co_await SocialPlace();
    A().QuerySelf();
    A().QueryNameList();
    // The wait is Soft because a silent server is an accepted outcome: the else branch then warns,
    // and only the unit stage has been run.
    co_await WaitFor([this] { return A().ServerSeen; }, 4, "sunucunun aile cevabı (13766/13767)", Soft);
    json.Set("server", A().ServerSeen);
    if (A().ServerSeen)
        co_await KindredE2E();
    else
        Warn("aile: sunucu 4555'e cevap vermedi (-zelkKindred verilmedi?) — yalnız birim sınaması koştu");
}

void KindredPart::KindredUnit()
{
    // Command numbers that the collected packets are compared with: requests for queries,
    // operations for changes such as AddMember.
    constexpr uint16_t requests = 4555, operations = 4554;
    std::vector<Net::CmdRaw> sent;
    // Only CmdRaw commands are kept, so the size checks on sent count those and nothing else. The
    // callback holds sent by reference, so sent is declared first and outlives the link.
    Systems::ZelkLink link("aile-birim", [&](const Net::NetCommand& command) {
        if (const auto* const raw = command.As<Net::CmdRaw>())
            sent.push_back(*raw);
    });
    link.Verbose = false;
    ZelkKindred kindred(link);
    int32_t made = 0, passed = 0;
    // Besides reporting each result, this keeps the tally for the "passed/made" text in the JSON;
    // ok adds 1 or 0.
    const auto check = [&](bool ok, const std::string& text) {
        made++;
        passed += ok;
        Check(ok, "aile birim: " + text);
    };
    const auto number = [](uint32_t value) { return Protocol::Game::KindredRequests::U32Data({value}); };
    std::string why;

    // Being told of family 7 must do two things: set id and rank, and make the module ask for the
    // members by itself. The second is looked up in sent, so sent must not be cleared before that
    // check.
    kindred.Feed(KindredMessages::Base(0, true, 0, number(7)));
    check(kindred.KindredId == 7 && kindred.IsShaikh(),
          Format("13766 {{0, 1}} + u32 7 → aile #{0}, baş {1}", kindred.KindredId, kindred.IsShaikh()));
    const auto asksMembers = [&](const Net::CmdRaw& raw) {
        // The query holds 8 bytes and starts with the family id. A failed load yields 0, which
        // can't match 7.
        return raw.Cmd == requests && raw.P1 == 2 && raw.Data.size() == 8 && Base::LoadOr<uint32_t>(raw.Data, 0, 0) == 7;
    };
    check(std::ranges::any_of(sent, asksMembers), "kurulunca 4555 {2} + {7, 0} üye sorgusu");

    const Protocol::Game::KindredMemberList list{
        .KindredId = 7,
        .Version = 3,
        .Members = {{.RoleId = 1001, .KindredPro = 1, .Level = 40, .Name = "Ece", .Rights = 63},
                    {.RoleId = 1002, .Level = 22, .Name = "Mert"}}};
    kindred.Feed(KindredMessages::Query(2, 0, list.ToArray()));
    std::vector<std::string> names;
    for (const auto& member : kindred.Members)
        names.push_back(member.Name);
    // Comparing whole vectors also checks the order: "Mert,Ece" would fail.
    check(names == std::vector<std::string>{"Ece", "Mert"}, "13767 {2} üye listesi: " + Base::Join(names, ","));

    // Emptied so that a size of 1 below proves that AddMember sent exactly one packet.
    sent.clear();
    const bool isTaken = Taken(kindred.AddMember(1003), why);
    check(isTaken && sent.size() == 1 && sent[0].Cmd == operations && sent[0].P1 == 3 && sent[0].Data.size() == 4,
          "AddMember → 4554 {3} + u32");
    sent.clear();
    // An id of 0 has to be refused on the spot, so the check wants both the refusal and an empty
    // sent.
    const bool kicksItself = Taken(kindred.Kick(0), why);
    check(!kicksItself && sent.empty(), "Kick ön denetimi");

    std::string error;
    const Base::Subscription refused =
        kindred.Error.Subscribe([&](uint16_t, uint16_t, const std::string& reason) { error = reason; });
    // The subscriber must get the same text that ErrorText gives for code 6. The test for a
    // non-empty text is needed because two empty strings would be equal too.
    kindred.Feed(KindredMessages::BaseRaw(0, 0, 6));
    check(!error.empty() && error == ZelkKindred::ErrorText(6), "hata 13766 {0, 0, 6} → '" + error + "'");

    uint16_t kind = 0;
    std::string who;
    const Base::Subscription noticed = kindred.Notice.Subscribe([&](uint16_t type, uint32_t, const std::string& name) {
        kind = type;
        who = name;
    });
    // The notice must reach the subscriber with its type and name, and must also take the module
    // out of family 7. The Leave check below relies on that second effect.
    kindred.Feed(KindredMessages::Notice(14, Protocol::Game::KindredWire::PlayerName(1001, "Ece")));
    check(kind == 14 && who == "Ece" && !kindred.InKindred(), "13769 {14} atıldın ('" + who + "') → ailesiz");
    // Without a family Leave has to be refused with a reason, so this only works after notice 14
    // has been fed.
    const bool leaves = Taken(kindred.Leave(), why);
    check(!leaves && !why.empty(), "ailesizken ayrılma reddi (" + why + ")");
    check(kindred.ServerSeen, "ServerSeen birim beslemesinde true");
    json.Set("unit", Format("{0}/{1}", passed, made));
}

Routine KindredPart::KindredE2E()
{
    // Old families go first, because Found takes A being a head as success: with one left over,
    // its wait would end at once without a new family.
    co_await LeaveOld();
    Step(Format("aile eşyası {0} çantada {1}", ZelkKindred::CreateItem, inventory->CountInBag(ZelkKindred::CreateItem)));
    co_await EnsureItem(ZelkKindred::CreateItem);
    // Money is asked for only when A has less than the cost. It arrives later through the server,
    // hence the wait on the total.
    if (inventory->TotalMoney() < ZelkKindred::CreateCost) {
        Chat(Format(".money {0}", 2 * ZelkKindred::CreateCost));
        co_await WaitFor([this] { return inventory->TotalMoney() >= ZelkKindred::CreateCost; }, 8, ".money");
    }
    co_await Found();
    // Found has already reported the failure by its Check, so the rest is skipped without another
    // message.
    if (!A().IsShaikh())
        co_return;
    _id = A().KindredId;
    co_await TakeIn();
    co_await TalkAndPart();
}

Routine KindredPart::LeaveOld()
{
    if (A().IsShaikh()) {
        Try(A().Discard());
        co_await WaitFor([this] { return !A().InKindred(); }, 5, "eski aile dağıtıldı", Soft);
    }
    // B is looked at only after A's family is gone, as B may have belonged to that one. Both waits
    // are Soft.
    if (B().InKindred()) {
        Try(B().Leave());
        co_await PeerWait([this] { return !B().InKindred(); }, 5, "B eski aileden ayrıldı", Soft);
    }
}

Routine KindredPart::Found()
{
    uint16_t error = 0;
    // Subscribed before Create, so that a quick refusal is not missed.
    const Base::Subscription refused = A().Error.Subscribe([&](uint16_t, uint16_t code, const std::string&) { error = code; });
    std::string why;
    const bool isAsked = Taken(A().Create("u17aile"), why);
    Check(isAsked, "A aile kur (" + why + ")");
    if (!isAsked)
        co_return;
    // Either outcome ends the wait: a refusal with code 6, say, sets error and stops it at once
    // instead of using up the 6 seconds. 0 means that no error came.
    co_await WaitFor([&] { return A().IsShaikh() || error != 0; }, 6, "aile kurma sonucu");
    Check(A().IsShaikh(), Format("aile #{0} kuruldu, A aile başı (hata {1})", A().KindredId, error));
}

Routine KindredPart::TakeIn()
{
    const uint32_t b = Gid(SB);
    std::string why;
    const bool isAsked = Taken(B().Apply(_id), why);
    Check(isAsked, Format("B başvurur #{0} ({1})", _id, why));
    // A can take B in only once the application is in A's own list, which fills some time after
    // B's request.
    co_await WaitFor([&] { return Base::FindBy(A().Applies, &Protocol::Game::KindredApplyInfo::RoleId, b) != nullptr; }, 6,
                     "A'da başvuru (13769 {1} → sorgu 5)");
    const bool isTaken = Taken(A().AddMember(b), why);
    Check(isTaken, "A B'yi aileye alır (" + why + ")");
    co_await PeerWait([this] { return B().InKindred(); }, 8, "B ailede");
    // The id is compared as well, since being in some other family would satisfy the wait above.
    Check(B().KindredId == _id, Format("B ailede #{0} (konum {1})", B().KindredId, B().Pro));
    // The list is asked for again because B joined after the founding; the wait then looks for B's
    // GID in it.
    A().QueryMembers();
    co_await WaitFor([&] { return Base::FindBy(A().Members, &Protocol::Game::KindredMemberInfo::RoleId, b) != nullptr; }, 5,
                     "aile üye listesinde B");
}

Routine KindredPart::TalkAndPart()
{
    {
        // Recording has to start before A speaks, or the line could pass unheard; the block ends
        // it before the family is broken up.
        const Records heard(*this, *PB);
        co_await Seconds(0.5);
        Try(A().Chat("P17 aile selam"));
        const auto isHeard = [&] { return heard.Heard(ChatChannel::Kindred, "P17 aile selam") != nullptr; };
        co_await PeerWait(isHeard, 6, "B aile sohbetini aldı (kanal 19)");
        Check(isHeard(), "aile sohbeti (kanal 19) B'ye ulaştı");
    }
    // B leaves before A dissolves the family. The other way round there would be no family left
    // for B's Leave to act on.
    Try(B().Leave());
    co_await PeerWait([this] { return !B().InKindred(); }, 6, "B aileden ayrıldı");
    Try(A().Discard());
    co_await WaitFor([this] { return !A().InKindred(); }, 6, "aile dağıtıldı");
    Check(!A().InKindred() && !B().InKindred(), "B ayrıldı, aile dağıtıldı (iki taraf ailesiz)");
}

}

}
