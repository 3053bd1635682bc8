/*
 * Identifies a piece of gear by placing it in the checkup panel, sending one request and comparing
 * its effects before and after. Identify checks and moves the item and stores a snapshot in
 * _identifying; the reply comes in through FinishIdentify, a timeout goes straight to Report. One
 * request waits at a time, and both ways end in LastIdentify and IdentifyDone.
 */
#include "Features/Forge/ZelkRepair.h"

#include "Game/Notices/ZelkNotice.h"
#include "GameData/Items/ItemRanges.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::Repair {

using Base::Format;
using Base::Refusal;
using namespace Protocol::Game::FmiCmd;
namespace Code = Protocol::Game::EquipStoveMessages::CheckupCode;

namespace {

constexpr uint16_t CloseCheckup = 6;
constexpr uint32_t CannotBeIdentified = 25360, IsIdentifiedAlready = 25354;

struct Failure {
    uint32_t Text = 0;
    const char* Row = "";
};

// The rows follow the order of the codes from Fail to WrongMain, so a new code needs its row at
// the same place. A code outside that range gives text 0 and an empty row.
Failure FailureOf(int32_t code)
{
    constexpr Failure failures[] = {{25201, "N.28"}, {25202, "N.29"}, {IsIdentifiedAlready, "N.29"},
                                    {25196, "N.29"}, {25203, "N.30"}, {25208, "N.30"}};
    return code >= Code::Fail && code <= Code::WrongMain ? failures[code - Code::Fail] : Failure();
}

}

std::string ZelkIdentifyResult::ToString() const
{
    return Format("tanımlama {0} {1}, ücret {2} (tahmin {3}), yeni etki {4}", Code ? std::to_string(*Code) : "yanıt yok", Text,
                  Cost(), Estimate, NewEffects.size());
}

int64_t ZelkRepair::IdentifyPrice(const ItemPtr& item)
{
    // Three times the level squared: level 60 costs 10800. The product is widened to 64 bits
    // first, and -1 means the price is unknown.
    return item && item->Def() ? int64_t(item->Def()->NeedLevel) * item->Def()->NeedLevel * 3 : -1;
}

bool ZelkRepair::IdentifiableId(int32_t id)
{
    // From 670000 on, ids ending in 9999 are left out even within the worn ranges, such as 679999.
    return IsOneOf(GameData::Items::ItemRanges::WornGear, id) && !(id >= 670000 && id % 10000 == 9999);
}

bool ZelkRepair::IdentifyAllowed(const ItemPtr& item) const
{
    // A missing item is refused without a notice; the two refusals below show one.
    if (!item)
        return false;
    if (!IdentifiableId(item->ExcelId))
        return IdWarn(CannotBeIdentified, "N.20");
    return !item->IsIdentified() || IdWarn(IsIdentifiedAlready, "N.21");
}

Base::ToldNo ZelkRepair::IdWarn(uint32_t textId, std::string_view row) const
{
    return Tell(UI::ZelkNotice::Kind::Warning, "tanimlama", textId, row);
}

uint32_t ZelkRepair::IdentifyTextId(int32_t code) { return FailureOf(code).Text; }
std::string ZelkRepair::IdentifyText(int32_t code) { return UI::ZelkNoticeOut::T(IdentifyTextId(code)); }

Refusal ZelkRepair::MoveToCheckup(const ItemPtr& item, std::string_view whenTaken, std::string_view whenRefused)
{
    // Finding the same item there is a success, so identifying after PutCheckup works. A different
    // item is left in place and the move refused.
    if (const ItemPtr there = InCheckup()) {
        if (there->Erid == item->Erid)
            return {};
        Ev(Format(whenTaken, there->Name()));
        return Refusal::Told();
    }
    // The caller's pointer may be out of date, so the item is looked up again by its id before it
    // moves.
    const ItemPtr current = Items.Find(item->Erid);
    const Refusal refusal = Items.Move(current ? current : item, CheckupPanel, 0, 0);
    if (!refusal)
        return {};
    Ev(Format(whenRefused, refusal.Why()));
    return Refusal::Told(refusal.Why());
}

Refusal ZelkRepair::PutCheckup(const ItemPtr& item)
{
    return IdentifyAllowed(item) ? MoveToCheckup(item, "koyma: panel 19 dolu ({0}) (sessiz)", "koyma başarısız: {0}")
                                 : Refusal::Told();
}

Refusal ZelkRepair::Identify(const ItemPtr& item) { return Identify(item, CheckupTypeEquip, true); }
Refusal ZelkRepair::IdentifyUnchecked(const ItemPtr& item, int32_t type) { return Identify(item, type, false); }

Refusal ZelkRepair::Identify(const ItemPtr& wanted, int32_t type, bool checks)
{
    if (!Link.InWorld)
        return Refusal::Told();
    // Tested before anything moves, so that the panel still holds the item the awaited answer is
    // about.
    if (_identifying) {
        Ev("4335 gönderilmedi: önceki yanıt bekleniyor (sessiz)");
        return Refusal::Told();
    }
    if (!wanted)
        return "tanımlanacak eşya yok";
    if (checks && !IdentifyAllowed(wanted))
        return Refusal::Told();
    if (Refusal no = MoveToCheckup(wanted, "4335 gönderilmedi: panel 19 dolu ({0})", "panel 19'a konamadı: {0}"))
        return no;
    // The panel's own record is preferred after the move; the wanted item serves if the panel
    // doesn't show it yet.
    const ItemPtr item = InCheckup() ? InCheckup() : wanted;
    _identifying.SetTimeout(ReplyTimeout);
    // The effects are copied before sending, because Report needs them to tell which ones are new.
    _identifying.Begin({{.Erid = item->Erid, .ExcelId = item->ExcelId, .Estimate = IdentifyPrice(item)}, item->AdEffects()},
                       Link.Now());
    Link.Raw(FMI_CTOS_ER_CHECKUP, uint16_t(type), None, None, {},
             Format("4335 {{{0}}} {1} (ERID {2}), tahmin {3}", type, item->Name(), item->Erid, IdentifyPrice(item)));
    return {};
}

Refusal ZelkRepair::TakeOutOfCheckup()
{
    if (!Link.InWorld)
        return "oyunda değil";
    Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseCheckup, None, None, {}, "4553 {6} tanımlama → çanta");
    return {};
}

void ZelkRepair::FinishIdentify(std::optional<int32_t> code)
{
    const auto answered = _identifying.Answer(Link.Now());
    // An answer that matches no request is still reported, with a blank request and the item found
    // in the panel.
    Report(answered ? answered->Request : Identifying(), code);
}

void ZelkRepair::Report(Identifying request, std::optional<int32_t> code)
{
    ZelkIdentifyResult& result = request.Result;
    result.Code = code;
    if (code) {
        result.Text = IdentifyText(*code);
        IdWarn(FailureOf(*code).Text, FailureOf(*code).Row);
    }
    result.Item = Items.Find(result.Erid) ? Items.Find(result.Erid) : InCheckup();
    std::string gained;
    // Effects are matched by slot: slots 0 and 1 before and 0, 1, 2 after give one new effect,
    // while a changed value in an old slot gives none. Without an item the old list is compared
    // with itself and nothing is new.
    for (const Items::ZelkItemEffect& effect : result.Item ? result.Item->AdEffects() : request.Before)
        if (!std::ranges::count(request.Before, effect.Slot, &Items::ZelkItemEffect::Slot)) {
            result.NewEffects.push_back(effect);
            gained += (gained.empty() ? ": " : ", ") + effect.ToString();
        }
    LastIdentify = result;
    Ev(Format("kimlik tespiti sonucu: {0}{1}", result.ToString(), gained), !result.Ok());
    IdentifyDone.Raise(result);
}

}
