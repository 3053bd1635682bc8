/*
 * Handles the part of the inventory that leads a player to an item in his bag, and words the
 * results of treasure boxes. OnGuideMessage starts a guide, which stores its item and step and
 * raises an event. The bag then asks the matching Take method for the item to point at, and these
 * calls move the steps on, so they aren't plain getters. For the treasures the steps live in
 * FaBao, and FaBaoGuideStep only says whether the bag has something to show. EndBagGuides ends
 * what the bag was showing.
 */
#include "Features/Items/ZelkInventory.h"

#include "Base/Bytes.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/ItemRanges.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Items {

using Base::Format;
using UI::ZelkNoticeOut::CFormat;
using UI::ZelkNoticeOut::MoneyJyt;
using namespace Protocol::Game::FmiCmd;

void ZelkInventory::OnGuideMessage(const Message& m)
{
    // The guides' payload has to be exactly one four-byte number; a message of another size starts
    // no guide.
    const bool oneNumber = m.Data.size() == sizeof(uint32_t);
    if (m.Cmd == FMI_STOC_BAG_EXTEND_GUIDE && oneNumber)
        StartBagExtendGuide(Base::Load<uint32_t>(m.Data));
    else if (m.Cmd == FMI_STOC_SKILL_BOOK_GUIDE && oneNumber)
        StartSkillBookGuide(Base::Load<uint32_t>(m.Data));
    else if (m.Cmd == FMI_STOC_FABAO_GUIDE && oneNumber && m.Para1 >= FaBaoWakeUp && m.Para1 <= FaBaoAddress)
        StartFaBaoGuide(m.Para1, Base::Load<uint32_t>(m.Data));
    else if (m.Cmd == FMI_STOC_OPEN_PLAYER_PANEL && ZelkPanels::IsBagSource(m.Para1)) {
        Log(Format("[eşya] 13523 {{{0}}} çanta açılsın", m.Para1));
        BagOpenRequested.Raise(m.Para1 == ZelkPanels::Special);
    } else if (m.Cmd == FMI_STOC_OPERATE_SURBOX) {
        uint32_t id = 0;
        // Fills id as well, so it has to run before the log and the notice are put together.
        const std::string text = SuperBoxText(m.Para1, m.Data, id);
        Log(Format("[eşya] 13809 {{{0}}} hazine sandığı: {1}", m.Para1, text));
        UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Green, "sandik", text, Format("{0}:I.SANDIK.SONUC", id));
    }
}

ItemPtr ZelkInventory::FindGuideItem(uint32_t excelId) const
{
    // The first flag panel wins: the last is searched only if the first has no such item.
    for (const int32_t panel : {FlagPanels.front(), FlagPanels.back()}) {
        const ItemList items = Search(panel, [excelId](const ZelkItem& item) { return uint32_t(item.ExcelId) == excelId; });
        // Of several, the one with the smallest X is taken and Y decides between equals, so (1,5)
        // comes before (2,0).
        if (!items.empty())
            return std::ranges::min(items, {}, [](const ItemPtr& item) { return std::pair(item->X, item->Y); });
    }
    return nullptr;
}

void ZelkInventory::StartBagExtendGuide(uint32_t item)
{
    BagExtendGuideItem = item;
    BagExtendGuideStep = 1;
    Log(Format("[eşya] çanta genişletme rehberi: {0}", item));
    BagExtendGuideStarted.Raise(item);
}

ItemPtr ZelkInventory::TakeBagExtendGuideTarget()
{
    if (BagExtendGuideStep != 1)
        return nullptr;
    // Reset before the search, so the guide gets one try: if the item isn't in the bag, later
    // calls don't look for it again.
    BagExtendGuideStep = 0;
    return FindGuideItem(BagExtendGuideItem);
}

void ZelkInventory::StartSkillBookGuide(uint32_t item)
{
    SkillBookGuideItem = item;
    SkillBookGuideStep = 1;
    Log(Format("[eşya] 13212 beceri kitabı rehberi: {0}", item));
    SkillBookGuideStarted.Raise(item);
}

ItemPtr ZelkInventory::TakeSkillBookGuideTarget()
{
    if (SkillBookGuideStep != 1)
        return nullptr;
    const ItemPtr target = FindGuideItem(SkillBookGuideItem);
    // Step 2 means that the item is being pointed at, until EndBagGuides; a missing item ends the
    // guide at once.
    SkillBookGuideStep = target ? 2 : 0;
    return target;
}

void ZelkInventory::StartFaBaoGuide(int32_t kind, uint32_t value)
{
    FaBaoGuide = {kind, value};
    // Becomes 1 for the two kinds that point at an item in the bag and 0 for the address.
    FaBaoGuideStep = kind == FaBaoWakeUp || kind == FaBaoUpdate;
    FaBaoGuides++;
    // The steps have to be set before the event is raised, as a listener may ask for the target
    // straight away.
    FaBao.Start(kind, value);
    Log(Format("[eşya] 13239 {{{0}}} 法宝 rehberi: {1}", kind, value));
    FaBaoGuideStarted.Raise(kind, value);
}

ItemPtr ZelkInventory::TakeFaBaoGuideTarget()
{
    // Looks only at the kind that was started last; TakeFaBaoBagTarget looks at both.
    return FaBaoGuideStep == 1 ? TakeFaBaoGuideTarget(FaBaoGuide.first, 0) : nullptr;
}

ItemPtr ZelkInventory::TakeFaBaoGuideTarget(int32_t kind, double now)
{
    const bool wakes = kind == FaBaoWakeUp;
    // Each kind has its own step, and the bag matters only while that step is 1; for the address
    // there is nothing to find.
    if ((!wakes && kind != FaBaoUpdate) || (wakes ? FaBao.WakeUpStep : FaBao.UpdateStep) != 1)
        return nullptr;
    const ItemPtr target = FindGuideItem(wakes ? FaBao.FaBaoId : FaBao.WakeUpedId);
    // BagTip is told of a failed search too, and its answer decides whether the bag still has
    // something to show.
    FaBaoGuideStep = FaBao.BagTip(kind, target != nullptr, now);
    return target;
}

ItemPtr ZelkInventory::TakeFaBaoBagTarget(double now, int32_t& kind)
{
    // Both are asked, even if the first finds something, so that each guide learns of its own
    // search.
    const ItemPtr toWake = TakeFaBaoGuideTarget(FaBaoWakeUp, now);
    const ItemPtr toRefine = TakeFaBaoGuideTarget(FaBaoUpdate, now);
    kind = toRefine ? FaBaoUpdate : toWake ? FaBaoWakeUp : 0;
    // Each call above may have overwritten the step with its own outcome. If the item to awaken
    // was found and the one to refine wasn't, the step must still be 1.
    FaBaoGuideStep = kind != 0;
    return toRefine ? toRefine : toWake;
}

void ZelkInventory::EndBagGuides()
{
    // A guide at step 1 hasn't been shown in the bag yet, so it is left waiting for the next time.
    if (SkillBookGuideStep == 2)
        SkillBookGuideStep = 0;
    FaBaoGuideStep = 0;
}

std::string ZelkInventory::SuperBoxText(int32_t code, std::string_view payload, uint32_t& textId)
{
    enum { Award = 4, ItemShort = 7, MoneyShort = 8, PrizeTooLarge = 14 };
    static constexpr struct {
        int32_t Code;
        uint32_t Id;
        const char* Key;
    } keyed[] = {{9, 2888, "LABEL_BAOXIANGTISHI_0804_009"},
                 {15, 2888, "LABEL_BAOXIANGTISHI_0804_009"},
                 {10, 2889, "LABEL_BAOXIANGTISHI_0804_010"},
                 {11, 2887, "LABEL_BAOXIANGTISHI_0804_008"},
                 {12, 2886, "LABEL_BAOXIANGTISHI_0804_007"}};
    // These codes need no payload, so they are settled before its size is tested; 9 and 15 share a
    // text.
    for (const auto& each : keyed)
        if (each.Code == code) {
            textId = each.Id;
            return Game::ZelkTexts::ByKey(each.Key);
        }

    textId = 0;
    // Notes the id while it fetches the text, so the caller's source tag matches the text that was
    // used. Where no text is chosen, the id stays 0.
    const auto text = [&textId](uint32_t id) { return Game::ZelkTexts::Get(textId = id); };
    if (code == PrizeTooLarge)
        return text(6511);
    // The remaining codes need two numbers, the kind and then the amount; with any other size the
    // text is empty.
    if (payload.size() != 2 * sizeof(uint32_t))
        return {};
    const uint32_t kind = Base::Load<uint32_t>(payload), amount = Base::Load<uint32_t>(payload, sizeof(uint32_t));
    const bool isMoney = GameData::Items::ItemRanges::Money.Has(kind),
               isExperience = GameData::Items::ItemRanges::GrantedExperience.Has(kind);
    switch (code) {
    case Award:
        // The kind decides the wording: 500 of a money kind goes through MoneyJyt, 500 of
        // experience is put in as a plain number, and anything else is told by name without its
        // amount.
        return isMoney        ? CFormat(text(6507), {MoneyJyt(amount)})
               : isExperience ? CFormat(text(6512), {amount})
                              : CFormat(text(6506), {ZelkItemDb::Name(int32_t(kind))});
    case ItemShort: return CFormat(text(6505), {ZelkItemDb::Name(int32_t(kind)), amount});
    case MoneyShort: return CFormat(text(6510), {MoneyJyt(amount)});
    default: return {};
    }
}

}
