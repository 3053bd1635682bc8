/*
 * Keeps the player's attributes in step with the server and sends requests to spend or reset
 * points. The full sheet fills most numbers at once, the self object gives the health and mana
 * maxima, and property updates then change single values. Two lists of fields tie a property id to
 * a member here and, where there is one, to a member of the sheet, so OnSheet and Apply share one
 * mapping. Requests change nothing but their counters; new values come back through the events.
 */
#include "Features/Character/ZelkAttrib.h"

#include "Base/Bytes.h"
#include "Base/Listed.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::Character {

using Base::Format;
using Base::Refusal;
using Protocol::Game::SPackMessage;
using Sheet = Protocol::Game::PlayerDataInitData;
using namespace Protocol::Game::FmiCmd;

namespace {

/// A number of the module: the property that changes it, and where the whole sheet has it.
template <typename T>
struct Field {
    uint16_t Id;
    T ZelkAttrib::* Own;
    // Null means that the sheet has no member of that name, and Copy then leaves the module's own
    // value alone.
    T Sheet::* Told = nullptr;
};

// Joins the name three times: FIELD(Str) gives NuplStr, ZelkAttrib::Str and Sheet::Str. A new
// field therefore needs the same name in both classes and a matching Nupl id.
#define FIELD(name) {ZelkAttrib::Nupl##name, &ZelkAttrib::name, &Sheet::name}
#define NOT_IN_SHEET(name) {ZelkAttrib::Nupl##name, &ZelkAttrib::name}

// FreePoints stands apart because the sheet calls it AttribPoint; OnSheet copies it by hand.
constexpr Field<int32_t> WholeFields[] = {FIELD(Str),      FIELD(Str0),     FIELD(Wisdom),     FIELD(Wisdom0),
                                          FIELD(Dex),      FIELD(Dex0),     FIELD(Con),        FIELD(Con0),
                                          FIELD(RateHit),  FIELD(RateHit0), FIELD(RateDog),    FIELD(RateDog0),
                                          FIELD(Luck),     FIELD(Luck0),    FIELD(LuckDefeat), FIELD(AntiFrz),
                                          FIELD(AntiFrz0), FIELD(AntiPsn),  FIELD(AntiPsn0),   NOT_IN_SHEET(FreePoints)};
// The four maxima at the end come from the self object and from property updates.
constexpr Field<float> RealFields[] = {FIELD(Patk),
                                       FIELD(PatkUp),
                                       FIELD(Patk0),
                                       FIELD(Patk1),
                                       FIELD(Pdef),
                                       FIELD(Pdef0),
                                       FIELD(Matk),
                                       FIELD(MatkUp),
                                       FIELD(Matk0),
                                       FIELD(Matk1),
                                       FIELD(Mdef),
                                       FIELD(Mdef0),
                                       FIELD(LuckDamage),
                                       FIELD(LuckDamage0),
                                       FIELD(LuckDamageDefeat),
                                       FIELD(LuckDamageDefeat0),
                                       NOT_IN_SHEET(MaxHp),
                                       NOT_IN_SHEET(MaxHp0),
                                       NOT_IN_SHEET(MaxMp),
                                       NOT_IN_SHEET(MaxMp0)};

template <typename T, size_t N>
void Copy(const Field<T> (&fields)[N], const Sheet& sheet, ZelkAttrib& into)
{
    for (const Field<T>& field : fields)
        if (field.Told)
            into.*field.Own = sheet.*field.Told;
}

// Returns whether the id is in this list, so Apply can try the next list and OnProps can tell if
// anything concerned it.
template <typename T, size_t N>
bool Set(const Field<T> (&fields)[N], uint16_t id, T value, ZelkAttrib& into)
{
    const auto field = std::ranges::find(fields, id, &Field<T>::Id);
    if (field != std::end(fields))
        into.*field->Own = value;
    return field != std::end(fields);
}

}

// ---- requests

Refusal ZelkAttrib::Allot(int32_t str, int32_t wisdom, int32_t dex, int32_t con)
{
    // Added in 64 bits, since four large numbers could overflow 32 before the checks below see
    // them.
    const int64_t sum = int64_t(str) + wisdom + dex + con;
    if (!Link.InWorld)
        return "oyunda değil";
    // Must come before the tests on the sum: 5 and -3 add up to 2 and would pass them.
    if (std::min({str, wisdom, dex, con}) < 0)
        return "negatif puan";
    if (sum == 0)
        return "puan yok";
    if (sum > FreePoints)
        return Format("serbest puan yetmez ({0} > {1})", sum, FreePoints);
    // FreePoints isn't lowered here. It changes with the next sheet or property update, so until
    // then the check above works with the old number.
    Link.Raw(FMI_CTOS_ER_ALLOT_ATTRIBPOINT, None, None, None, Protocol::Game::ArchiveExtensions::Pack(str, wisdom, dex, con),
             Format("nitelik dağıt G{0} Z{1} Ç{2} B{3}", str, wisdom, dex, con));
    AllotsSent++;
    return {};
}

Refusal ZelkAttrib::Wash(int32_t type)
{
    if (!Link.InWorld)
        return "oyunda değil";
    if (type < 1 || type > 4)
        return "nitelik türü değil";
    // A type the server hasn't allowed is still sent; CanWash adds just a note to the log. It is
    // indexed by the type itself, 1 to 4, not from 0.
    Link.Raw(FMI_CTOS_ER_WASH_POINT, uint16_t(type), None, 1, {},
             Format("yıkama tür {0}{1}", type, CanWash[size_t(type)] ? "" : " (13579 izin vermiyor)"));
    WashesSent++;
    return {};
}

// ---- what the server tells

void ZelkAttrib::OnEvent(const Net::NetEvent& e)
{
    if (const auto* list = Is(e, FMI_STOC_WASH_POINT_LIST)) {
        OnWashList(*list);
    } else if (const auto* gain = Is(e, FMI_STOC_ADDHUNQIEXP_RESULT)) {
        OnHunQiExp(*gain);
    } else if (const auto* sheet = Is(e, FMI_STOC_INIT_PLAYERDATA)) {
        OnSheet(*sheet);
    } else if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init && !self->Requery) {
        // Taken when the object event has its opening data and isn't a requery.
        MaxHp = self->Init->MaxHP;
        MaxHp0 = self->Init->MaxHP0;
        MaxMp = self->Init->MaxMP;
        MaxMp0 = self->Init->MaxMP0;
    } else if (const auto* props = e.As<Net::PropUpdateEvent>(); props && props->Crid == Link.SelfCrid && props->Crid != 0) {
        // Updates for other characters are passed over. An id of 0 is refused too, or it would
        // match a SelfCrid that is still 0.
        OnProps(*props);
    }
}

void ZelkAttrib::OnWashList(const SPackMessage& m)
{
    Protocol::Game::AttribMessages::WashPoints list;
    try {
        list = Protocol::Game::AttribMessages::ParseWashPointList(m);
    } catch (const Base::Error& error) {
        return Ev(Format("13579 okunamadı: {0}", error.what()), true);
    }
    // Reached after a successful parse, so a bad message keeps the former list.
    CanWash = list.CanWash;
    Ev(Format("13579 yıkanabilir [{0}]{1}",
              Base::Listed(CanWash, [](bool may) { return int(may); }, ","), list.WashOk ? " (beceri yıkaması bitti)" : ""));
    WashListChanged.Raise();
}

void ZelkAttrib::OnHunQiExp(const SPackMessage& m)
{
    constexpr uint16_t traded = 1, gained = 3;
    // The price takes the first 8 bytes and the gain the next 8; anything shorter is ignored
    // before it is read.
    if (m.Data.size() < 16)
        return;
    if (m.Para1 != traded && m.Para1 != gained)
        return Ev(Format("13235 tür {0}: bir şey yapılmaz", m.Para1));
    const int64_t price = Base::Load<int64_t>(m.Data), gain = Base::Load<int64_t>(m.Data, 8);
    HunQiExp += uint64_t(gain);
    Ev(Format("13235 tür {0}: 魂器 deneyimi +{1} → {2}", m.Para1, gain, HunQiExp));

    const uint32_t id = m.Para1 == traded ? HunQiTradeText : HunQiGainText;
    const std::string amount = std::to_string(int32_t(gain));
    // What &001 shows depends on the kind: with a price of 500 and a gain of 20, a trade puts 500
    // there and a plain gain puts 20. &002 is the gain in both.
    const std::string text = Base::Replace(UI::ZelkNoticeOut::T(id), "&001", m.Para1 == traded ? std::to_string(price) : amount);
    Tell(UI::ZelkUiNotify::Kind::Floating, "hunqi", Base::Replace(text, "&002", amount), Format("{0}:I.HUNQI.DENEYIM", id));
    HunQiExpChanged.Raise(HunQiExp);
}

void ZelkAttrib::OnSheet(const SPackMessage& m)
{
    Sheet sheet;
    try {
        // Read into a local sheet first, so a failure leaves every attribute as it was.
        sheet = Protocol::Game::ArchiveExtensions::FromBytes<Sheet>(m.Data);
    } catch (const Base::Error& error) {
        return Ev(Format("INIT_PLAYERDATA okunamadı: {0}", error.what()), true);
    }
    Copy(WholeFields, sheet, *this);
    Copy(RealFields, sheet, *this);
    HunQiExp = sheet.HunQiExp;
    FreePoints = sheet.AttribPoint;
    SkillPoints = sheet.SkillPoint;
    // Apply writes these same slots by the distance of the property id, so both must keep one
    // order of elements.
    ElemAtk = {sheet.GoldAttack, sheet.WoodAttack, sheet.WaterAttack, sheet.FireAttack, sheet.EarthAttack};
    ElemDef = {sheet.GoldDefeat, sheet.WoodDefeat, sheet.WaterDefeat, sheet.FireDefeat, sheet.EarthDefeat};
    Loaded = true;
    Ev(Format("INIT: G{0}+{1} Z{2}+{3} Ç{4}+{5} B{6}+{7} serbest {8}; PATK {9:0.#} PDEF {10:0.#} MATK {11:0.#}", Str, Str0,
              Wisdom, Wisdom0, Dex, Dex0, Con, Con0, FreePoints, Patk, Pdef, Matk));
    Changed.Raise();
}

void ZelkAttrib::OnProps(const Net::PropUpdateEvent& e)
{
    bool concerned = false;
    // |= evaluates Apply for each property. Writing it with || would skip the rest after the first
    // one that concerns the module.
    for (const Net::PropValue& prop : e.Props)
        concerned |= Apply(prop);
    if (!concerned)
        return;
    // Counts and announces the event once, however many properties it carried.
    Updates++;
    Ev(Format("12109: G{0} Z{1} Ç{2} B{3} serbest {4}; PATK {5:0.#} PDEF {6:0.#} MaxHP {7:0.#} MaxMP {8:0.#}", Str, Wisdom, Dex,
              Con, FreePoints, Patk, Pdef, MaxHp, MaxMp));
    Changed.Raise();
}

bool ZelkAttrib::Apply(const Net::PropValue& prop)
{
    // Outside the element range the id is looked up in the whole numbers, which take prop.I, then
    // in the real ones, which take prop.F. Inside it, the distance from NuplElemAtk gives the
    // slot: with five elements and the defence ids right after the attack ids, NuplElemDef + 1 is
    // 6 away, and 6 % 5 is slot 1 of ElemDef.
    if (prop.Id < NuplElemAtk || prop.Id >= NuplElemDef + Elements)
        return Set(WholeFields, prop.Id, int32_t(prop.I), *this) || Set(RealFields, prop.Id, prop.F, *this);
    (prop.Id < NuplElemDef ? ElemAtk : ElemDef)[size_t(prop.Id - NuplElemAtk) % Elements] = prop.F;
    return true;
}

}
