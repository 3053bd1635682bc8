/*
 * Draws from the text of a quest step what a player would read there: a transfer point and its
 * target, the option to pick for a teleport, the item that is meant, names and a level. The
 * functions keep no state beyond their compiled patterns. Texts are compared in lower case or by
 * patterns, and "nothing found" comes back as an empty result, a null item or a score of 0.
 */
#include "SelfTests/Quests/QuestWords.h"

#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/Text.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuestText.h"

#include <algorithm>

namespace Zelk::SelfTests::QuestWords {

using Base::Regex;
using Quests::ZelkQuestText;

std::optional<Transfer> TransferPin(std::string_view rawStep, int32_t presentScene)
{
    static const Regex point(R"((Aktarma|Işınlanma|Transfer|Teleportation)\s*Nokta|Transfer Point|Teleportation Point)",
                             Regex::IgnoreCase);
    if (!point.Matches(rawStep))
        return std::nullopt;
    std::optional<Base::Vec2> pin;
    // The order of the links decides. In scene 31, links to 31 (10, 20), 31 (30, 40) and 12 (5, 6)
    // give the pin 10, 20 and the target 12 at 5, 6. If the first readable link leads elsewhere,
    // or none does, there is no transfer.
    for (const Regex::Match& code : Quests::ZelkQuest::GoalLoc().FindAll(rawStep)) {
        const auto link = ZelkQuestText::ReadPosition(code);
        if (!link)
            continue;
        if (link->Scene != presentScene)
            return pin ? std::optional(Transfer{*pin, link->Scene, {link->X, link->Z}}) : std::nullopt;
        if (!pin)
            pin = {link->X, link->Z};
    }
    return std::nullopt;
}

std::optional<size_t> TeleportPick(std::string_view step, const std::vector<std::string>& options)
{
    constexpr size_t shortest = 3;
    const std::string text = Base::ToLower(step);
    const size_t end = text.rfind("ışınlan");
    if (end == text.npos)
        return std::nullopt;
    const std::string_view before = std::string_view(text).substr(0, end);
    std::optional<size_t> pick;
    size_t best = 0;
    for (size_t i = 0; i < options.size(); i++) {
        const std::string option = Base::ToLower(Base::Trim(options[i]));
        // Options under three characters, empty ones too, would match almost anywhere.
        const size_t at = Base::Utf16Length(option) < shortest ? before.npos : before.rfind(option);
        // The option that starts last wins: before "kuzey, sonra güney'e ışınlan" that is "güney".
        // If two start at the same place, the earlier in the list stays.
        if (at != before.npos && (!pick || at > best)) {
            pick = i;
            best = at;
        }
    }
    return pick;
}

// Looks for the longest run of at least five characters that name and step share, as endings
// change: "Mektup" and "mektubu götür" share "mektu", which makes 10, or 11 for a quest item.
int32_t ItemScore(std::string_view step, std::string_view name, int32_t excelId, bool isSpecial)
{
    constexpr size_t shortest = 5;
    constexpr int32_t firstQuestItem = 610000, lastQuestItem = 610999;
    const std::u16string text = Base::ToUtf16(Base::ToLower(step)), wanted = Base::ToUtf16(Base::ToLower(name));
    size_t shared = 0;
    // Starting above the best length so far skips runs that couldn't improve it. Once a run isn't
    // found, no longer one from the same start can be.
    for (size_t start = 0; start < wanted.size(); start++)
        for (size_t length = std::max(shortest, shared + 1); start + length <= wanted.size(); length++) {
            if (text.find(std::u16string_view(wanted).substr(start, length)) == text.npos)
                break;
            shared = length;
        }
    const bool isQuestItem = excelId >= firstQuestItem && excelId <= lastQuestItem;
    // Doubling lets one more shared character outweigh the quest item's extra point, which settles
    // ties. A special quest item without a shared run still gets 1.
    return shared > 0 || (isQuestItem && isSpecial) ? int32_t(shared) * 2 + isQuestItem : 0;
}

Items::ItemPtr QuestItemNamedIn(std::string_view step, const Items::ItemList& items)
{
    Items::ItemPtr meant;
    int32_t best = 0;
    // Only a higher score replaces the find, so the first of equals stays and a score of 0 is
    // never taken.
    for (const Items::ItemPtr& item : items)
        if (const int32_t score = ItemScore(step, item->Name(), item->ExcelId, item->Panel == Items::ZelkPanels::Special);
            score > best) {
            meant = item;
            best = score;
        }
    return meant;
}

std::vector<std::string> NamesIn(std::string_view step)
{
    static const Regex bracketed(R"(\[([^\]]+)\])");
    std::vector<std::string> names;
    for (const Regex::Match& name : bracketed.FindAll(step))
        names.emplace_back(name.Groups[1]);
    return names;
}

std::optional<int32_t> LevelNamedIn(std::string_view step)
{
    constexpr int32_t highest = 60;
    static const Regex named(R"((?:Sv\.?\s*|seviye\s+)(\d{1,2})\b|\b(\d{1,2})\s*(?:level|seviye))", Regex::IgnoreCase);
    const auto found = named.Find(step);
    if (!found)
        return std::nullopt;
    // "Sv. 12" fills the first group, "12 level" the second. Just the first mention counts:
    // "seviye 75" gives none, even if a lower level follows.
    const auto level = Base::ParseInt(found->Groups[found->Groups[1].empty() ? 2 : 1]);
    return level && *level <= highest ? level : std::nullopt;
}

}
