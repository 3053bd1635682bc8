#include "Features/Social/ZelkKindred.h"

#include "Base/Refuse.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Start/ZelkFeatures.h"
#include "Protocol/Game/Social/ChatChannel.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using KindredRequests::U32Data;

namespace {

using Base::Refuse;

bool Refuse(std::string& why, uint16_t error) { return Refuse(why, ZelkKindred::ErrorText(error)); }

}

std::string ZelkKindred::ErrorText(uint16_t code)
{
    using namespace KindredErr;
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
    const auto text = texts.find(code);
    return text == texts.end() ? Format("aile hatası {0}", code) : text->second;
}

bool ZelkKindred::Allowed(std::string& why, uint16_t right) const
{
    if (!InKindred())
        return Refuse(why, KindredErr::NotInKindred);
    return right == 0 || Can(right) || Refuse(why, KindredErr::NoRights);
}

bool ZelkKindred::Operate(uint16_t op, std::string data, std::string note, std::string& why)
{
    if (!Game::ZelkFeatures::Kindred())
        return Refuse(why, "aile özelliği kapalı");
    why.clear();
    Link.Raw(FmiCmd::FMI_CTOS_ER_KINDRED_BASE_OPERATOR, op, None, None, std::move(data), std::move(note));
    return true;
}

bool ZelkKindred::Create(const std::string& name, std::string& why)
{
    constexpr uint32_t NoNameText = 3085;
    if (InKindred())
        return Refuse(why, "");
    if (name.empty())
        return Refuse(why, UI::ZelkNoticeOut::T(NoNameText));
    return Operate(KindredOp::Create, KindredRequests::NameData(name), "aile kur '" + name + "'", why);
}

bool ZelkKindred::Apply(uint32_t kindredId, std::string& why)
{
    if (InKindred())
        return Refuse(why, KindredErr::ApplyHasKindred);
    return Operate(KindredOp::Apply, U32Data({kindredId}), Format("aileye başvur #{0}", kindredId), why);
}

void ZelkKindred::CancelApply()
{
    std::string why;
    Operate(KindredOp::CancelApply, {}, "aile başvurusunu geri al", why);
}

bool ZelkKindred::AddMember(uint32_t roleId, std::string& why)
{
    if (!Allowed(why, KindredRights::Recruit))
        return false;
    if (std::ssize(Members) >= MaxMembers)
        return Refuse(why, KindredErr::MemberFull);
    return Operate(KindredOp::AddMember, U32Data({roleId}), Format("aileye al RoleID {0}", roleId), why);
}

bool ZelkKindred::RefuseApply(uint32_t roleId, std::string& why)
{
    if (!Allowed(why)
        || !Operate(KindredOp::RefuseApply, U32Data({roleId}), Format("aile başvurusu reddet RoleID {0}", roleId), why))
        return false;
    std::erase_if(Applies, [roleId](const KindredApplyInfo& each) { return each.RoleId == roleId; });
    return true;
}

bool ZelkKindred::Kick(uint32_t roleId, std::string& why)
{
    if (!Allowed(why, KindredRights::Delete))
        return false;
    if (roleId == SelfGid())
        return Refuse(why, "kendini atamazsın");
    return Operate(KindredOp::DelMember, U32Data({roleId}), Format("aileden at RoleID {0}", roleId), why);
}

bool ZelkKindred::Leave(std::string& why)
{
    return Allowed(why) && Operate(KindredOp::Leave, {}, IsShaikh() ? "aileden ayrıl (baş: aile dağılır)" : "aileden ayrıl", why);
}

bool ZelkKindred::Discard(std::string& why)
{
    return IsShaikh() ? Operate(KindredOp::Discard, {}, "aileyi dağıt", why) : Refuse(why, KindredErr::NoRights);
}

bool ZelkKindred::SetAnnounce(std::string_view text, std::string& why)
{
    constexpr size_t Longest = 230;
    if (!Allowed(why, KindredRights::Announce))
        return false;
    if (Base::Utf16Length(text) > Longest)
        return Refuse(why, "bildiri tek pakete sığmıyor (≤ 230 karakter)");
    return Operate(KindredOp::Announce, FeatureWire::PlainText(text), "aile bildirisi", why);
}

bool ZelkKindred::SetRights(uint32_t roleId, uint32_t mask, std::string& why)
{
    if (!IsShaikh())
        return Refuse(why, KindredErr::NoRights);
    return Operate(KindredOp::SetRights, U32Data({roleId, mask & KindredRights::Shaikh}),
                   Format("aile yetkisi RoleID {0} = 0x{1:X}", roleId, mask), why);
}

bool ZelkKindred::Chat(const std::string& text, std::string& why)
{
    if (!Allowed(why))
        return false;
    if (text.empty())
        return Refuse(why, "boş mesaj");
    if (!_chat.Allows(Link.Now()))
        return Refuse(why, Format("aile sohbetinde {0:0} sn bekle", ChatCooldown));
    why.clear();
    Link.Say(text, uint16_t(ChatChannel::Kindred));
    return true;
}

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
    if (InKindred())
        Ask(KindredQuery::Members, {KindredId, 0}, "aile üyeleri");
}

}
