/*
 * Turns the player's family actions into requests to the server, checking first what the client
 * already knows. Operations pass through Operate and queries through Ask, and both stop there
 * while the feature is off; chat goes straight to Link.Say. An empty Refusal means just that the
 * request went out: the server's verdict arrives later in OnOperation or OnQuery, which change the
 * stored state. RefuseApply is the exception and edits Applies at once.
 */
#include "Features/Social/ZelkKindred.h"

#include "Base/Refusal.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Start/ZelkFeatures.h"
#include "Protocol/Game/Social/ChatChannel.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using KindredRequests::U32Data;

namespace {

Refusal FamilyRefuses(uint16_t error) { return ZelkKindred::ErrorText(error); }

}

std::string ZelkKindred::ErrorText(uint16_t code)
{
    using namespace KindredErr;
    // Built on the first call and kept, so the level and cost limits are formatted into their
    // texts once.
    static const std::map<uint16_t, std::string> texts = {
        {SameName, "bu adda aile var"},
        {LowLevel, Format("aile kurmak için seviye {0} gerekir", CreateMinLevel)},
        {NoMoney, Format("aile kurmak için {0} para gerekir", CreateCost)},
        {NameDirty, "aile adı yasaklı"},
        {AnnounceDirty, "bildiride yasaklı kelime"},
        {NameTooLong, "aile adı en çok 9 karakter"},
        {NoCreateItem, "aile kurma eşyası yok"},
        {NoKindred, "aile yok"},
        {NotInKindred, "ailede değilsin"},
        {NoRights, "yetkin yok"},
        {InvalidMember, "üye bulunamadı"},
        {MemberFull, "aile dolu"},
        {DelTooSoon, "üye katıldıktan 24 saat sonra atılabilir"},
        {AddNoApply, "oyuncunun başvurusu yok"},
        {AddHasKindred, "oyuncu başka bir ailede"},
        {ApplyFull, "başvuru sınırı dolu"},
        {ApplyRepeat, "zaten başvurdun"},
        {ApplyHasKindred, "zaten bir ailedesin"},
        {AnnounceTooLong, "bildiri çok uzun"}};
    // A code outside the table still gets a text with its number, so callers such as Refused have
    // something to show.
    const auto text = texts.find(code);
    return text == texts.end() ? Format("aile hatası {0}", code) : text->second;
}

// Membership is tested before the right, so an outsider hears that he is in no family, not that he
// lacks a right. The default right 0 asks for membership alone. The head passes for any right,
// because Can accepts him before looking at bits.
Refusal ZelkKindred::Allowed(uint16_t right) const
{
    if (!InKindred())
        return FamilyRefuses(KindredErr::NotInKindred);
    return right == 0 || Can(right) ? Refusal() : FamilyRefuses(KindredErr::NoRights);
}

// The shared way out for operations, and the place where the feature switch stops them. The note
// describes the request in words beside the payload.
Refusal ZelkKindred::Operate(uint16_t op, std::string data, std::string note)
{
    if (!Game::ZelkFeatures::Kindred())
        return "aile özelliği kapalı";
    Link.Raw(FmiCmd::FMI_CTOS_ER_KINDRED_BASE_OPERATOR, op, None, None, std::move(data), std::move(note));
    return {};
}

// Level, money and the creation item are not checked here; the server answers those with codes
// that ErrorText knows.
Refusal ZelkKindred::Create(const std::string& name)
{
    constexpr uint32_t NoNameText = 3085;
    if (InKindred())
        return FamilyRefuses(KindredErr::ApplyHasKindred);
    if (name.empty())
        return {UI::ZelkNoticeOut::T(NoNameText), NoNameText};
    return Operate(KindredOp::Create, KindredRequests::NameData(name), "aile kur '" + name + "'");
}

Refusal ZelkKindred::Apply(uint32_t kindredId)
{
    if (InKindred())
        return FamilyRefuses(KindredErr::ApplyHasKindred);
    return Operate(KindredOp::Apply, U32Data({kindredId}), Format("aileye başvur #{0}", kindredId));
}

void ZelkKindred::CancelApply()
{
    Operate(KindredOp::CancelApply, {}, "aile başvurusunu geri al").Drop();    // its window is there only while the feature is on
}

Refusal ZelkKindred::AddMember(uint32_t roleId)
{
    if (Refusal no = Allowed(KindredRights::Recruit))
        return no;
    // Relies on the last member list received: with 10 entries the request stops here, with 9 it
    // goes out. Before a list has arrived the count is 0, so the decision falls to the server.
    if (std::ssize(Members) >= MaxMembers)
        return FamilyRefuses(KindredErr::MemberFull);
    return Operate(KindredOp::AddMember, U32Data({roleId}), Format("aileye al RoleID {0}", roleId));
}

// Asks for membership alone, without a particular right. The application leaves the local list as
// soon as the request is out, since OnOperation has no case for this operation. A refusal from
// Operate returns earlier and keeps the entry.
Refusal ZelkKindred::RefuseApply(uint32_t roleId)
{
    if (Refusal no = Allowed())
        return no;
    if (Refusal no = Operate(KindredOp::RefuseApply, U32Data({roleId}), Format("aile başvurusu reddet RoleID {0}", roleId)))
        return no;
    std::erase_if(Applies, [roleId](const KindredApplyInfo& each) { return each.RoleId == roleId; });
    return {};
}

// The member stays in Members until the server confirms and OnOperation removes him by the id in
// its payload.
Refusal ZelkKindred::Kick(uint32_t roleId)
{
    if (Refusal no = Allowed(KindredRights::Delete))
        return no;
    if (roleId == SelfGid())
        return "kendini atamazsın";
    return Operate(KindredOp::DelMember, U32Data({roleId}), Format("aileden at RoleID {0}", roleId));
}

// KindredId stays as it is until the answer comes. The head sends the same operation as anyone
// else; the difference here is in the note.
Refusal ZelkKindred::Leave()
{
    if (Refusal no = Allowed())
        return no;
    return Operate(KindredOp::Leave, {}, IsShaikh() ? "aileden ayrıl (baş: aile dağılır)" : "aileden ayrıl");
}

Refusal ZelkKindred::Discard()
{
    // IsShaikh already includes membership, so a player without a family gets the same NoRights
    // refusal as an ordinary member.
    return IsShaikh() ? Operate(KindredOp::Discard, {}, "aileyi dağıt") : FamilyRefuses(KindredErr::NoRights);
}

Refusal ZelkKindred::SetAnnounce(std::string_view text)
{
    constexpr size_t Longest = 230;
    if (Refusal no = Allowed(KindredRights::Announce))
        return no;
    // Counts UTF-16 units, not bytes: 230 pass and 231 are refused, and a Turkish letter such as
    // 'ş' counts as one although it takes two bytes in UTF-8.
    if (Base::Utf16Length(text) > Longest)
        return "bildiri tek pakete sığmıyor (≤ 230 karakter)";
    return Operate(KindredOp::Announce, FeatureWire::PlainText(text), "aile bildirisi");
}

Refusal ZelkKindred::SetRights(uint32_t roleId, uint32_t mask)
{
    if (!IsShaikh())
        return FamilyRefuses(KindredErr::NoRights);
    // Bits outside the head's full set are cut from the payload, while the note shows the mask as
    // it was passed in.
    return Operate(KindredOp::SetRights, U32Data({roleId, mask & KindredRights::Shaikh}),
                   Format("aile yetkisi RoleID {0} = 0x{1:X}", roleId, mask));
}

Refusal ZelkKindred::Chat(const std::string& text)
{
    if (Refusal no = Allowed())
        return no;
    if (text.empty())
        return "boş mesaj";
    // Comes after the other checks, so a message refused for membership or emptiness does not
    // reach the pace.
    if (!_chat.Allows(Link.Now()))
        return Format("aile sohbetinde {0:0} sn bekle", ChatCooldown);
    Link.Say(text, uint16_t(ChatChannel::Kindred));
    return {};
}

// Does nothing while the feature is off and tells the caller nothing. The values are packed in the
// order given: QueryInfo(7) sends 7, then 0.
void ZelkKindred::Ask(uint16_t query, std::initializer_list<uint32_t> values, std::string note)
{
    if (Game::ZelkFeatures::Kindred())
        Link.Raw(FmiCmd::FMI_CTOS_ER_KINDRED_QUERY, query, None, None, U32Data(values), std::move(note));
}

void ZelkKindred::QueryNameList() { Ask(KindredQuery::NameList, {0}, "aile listesi"); }
void ZelkKindred::QueryInfo(uint32_t kindredId)
{
    Ask(KindredQuery::Info, {kindredId, 0}, Format("aile bilgisi #{0}", kindredId));
}
void ZelkKindred::QueryApplies() { Ask(KindredQuery::Applies, {0}, "aile başvuruları"); }
void ZelkKindred::QueryAnnounce() { Ask(KindredQuery::Announce, {0}, "aile bildirisi"); }
void ZelkKindred::QuerySelf() { Ask(KindredQuery::SelfInfo, {0}, "kendi aile bilgim"); }

void ZelkKindred::QueryMembers()
{
    // Without a family KindredId is NoId, which must not go out as a family number. The handlers
    // call this without checking for themselves.
    if (InKindred())
        Ask(KindredQuery::Members, {KindredId, 0}, "aile üyeleri");
}

}
