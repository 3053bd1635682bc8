#include "Features/Quests/ZelkQuestText.h"

#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuest.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Quests {

using Base::Regex;
using Engine::Ui::Markup;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t OpeningText = 5218, ClosingText = 5220, CommaText = 5213, PositionTipText = 73649;

std::string FillPlaceholders(std::string_view text, const ZelkQuest* quest)
{
    if (!quest)
        return std::string(text);
    return ZelkQuestText::Ph().Replace(text, [quest](const Regex::Match& code) {
        const int32_t index = Base::ParseInt(code.Groups[1]).value_or(0) - 1;
        if (index < 0 || index >= std::ssize(quest->Placeholders))
            return std::string(code.Text);
        const int32_t value = quest->Placeholders[size_t(index)];
        return index < 32 && (quest->TextFlags >> index & 1) ? ZelkTexts::Get(uint32_t(value)) : std::to_string(value);
    });
}

/// `unknown` is a pattern that is given the id.
std::string NameNpcs(std::string_view text, std::string_view unknown)
{
    return ZelkQuestText::Npc().Replace(text, [unknown](const Regex::Match& code) {
        const auto id = Base::ParseUInt(code.Groups[1]);
        return id ? ZelkQuestText::Tx(*id, Base::Format(unknown, *id)) : std::string(code.Text);
    });
}

/// What plain and linked texts begin with.
std::string Prepare(std::string_view text, const ZelkQuest* quest)
{
    std::string lines = Base::Replace(text, "\\n", "\n");
    lines.erase(0, lines.find_first_not_of('|'));
    return ZelkQuestText::Treasure(ZelkQuestText::Specials(Base::Trim(lines)), quest);
}

}

#define PATTERN(name, pattern)             \
    const Regex& ZelkQuestText::name()     \
    {                                      \
        static const Regex regex(pattern); \
        return regex;                      \
    }
PATTERN(Ph, R"(&0*(\d{1,2})(?!\d))")
PATTERN(Npc, R"(&NPC(\d+)&END)")
PATTERN(Col, R"(&2\d{9}|&199)")
PATTERN(Loc, R"(&<\d{4}[(（]\s*(\d+)\s*[,，]\s*([\d.]+)\s*[,，]\s*([\d.]+)\s*(?:[,，]\s*(\d+)\s*)?[)）]&>)")
PATTERN(BrokenSep, R"(!(?:[ \t]+|[ \t]*>[ \t]*)~)")
PATTERN(BrokenSepAfterLink, R"(&>([ \t]*)~(?=[ \t]*(?:\[|&|[A-ZÇĞİÖŞÜ])))")
PATTERN(Blanks, R"([ \t]{2,})")
PATTERN(CountInBag, R"(\$CI(\d+)\?)")
#undef PATTERN

std::string ZelkQuestText::RepairSteps(std::string_view cue)
{
    if (!Base::Contains(cue, "~"))
        return std::string(cue);
    return BrokenSepAfterLink().Replace(BrokenSep().Replace(cue, "!~"), "&>$1!~");
}

std::vector<std::string> ZelkQuestText::SplitSteps(std::string_view cue)
{
    const std::string repaired = RepairSteps(cue);
    std::vector<std::string> steps;
    size_t start = 0;
    for (size_t end; (end = repaired.find("!~", start)) != repaired.npos; start = end + 2)
        steps.push_back(repaired.substr(start, end - start));
    steps.push_back(repaired.substr(start));
    return steps;
}

std::string ZelkQuestText::Specials(std::string_view text)
{
    std::string result(text);
    if (!Base::Contains(text, "$"))
        return result;
    if (PlayerName)
        result = Base::Replace(result, "$myname?", PlayerName());
    if (BagCount)
        result = CountInBag().Replace(result, [](const Regex::Match& code) {
            const auto item = Base::ParseInt(code.Groups[1]);
            return item ? std::to_string(BagCount(*item)) : std::string(code.Text);
        });
    for (const char* mark : {"$TASKCUE", "$FLICKER", "$END"})
        result = Base::Replace(result, mark, "");
    return result;
}

std::string ZelkQuestText::Treasure(std::string_view text, const ZelkQuest* quest)
{
    if (!quest || quest->Id != TreasureQuestId || !Base::Contains(text, "&00"))
        return std::string(text);
    std::string result = FillPlaceholders(text, quest);
    if (const auto spot = TreasureSpot ? TreasureSpot() : std::nullopt)
        for (const auto& [code, value] : {std::pair{"&001", spot->Scene}, {"&002", spot->X}, {"&003", spot->Z}})
            result = Base::Replace(result, code, std::to_string(value));
    return result;
}

std::string ZelkQuestText::Format(std::string_view text, const ZelkQuest* quest)
{
    const std::string placed = Loc().Replace(NameNpcs(Prepare(text, quest), "NPC {0}"), [](const Regex::Match& code) {
        return ReadPosition(code) ? Base::Format("({0}, {1})", code.Groups[2], code.Groups[3]) : std::string(code.Text);
    });
    return FillPlaceholders(Col().Replace(placed, ""), quest);
}

std::string ZelkQuestText::Plain(std::string_view text, const ZelkQuest* quest)
{
    return FillPlaceholders(Col().Replace(NameNpcs(text, ""), ""), quest);
}

std::optional<ZelkQuestText::Link> ZelkQuestText::ReadPosition(const Regex::Match& code)
{
    const bool typed = code.Groups.size() > 4 && !code.Groups[4].empty();
    const auto scene = Base::ParseInt(code.Groups[1]), type = typed ? Base::ParseInt(code.Groups[4]) : -1;
    const auto x = Base::ParseFloat(code.Groups[2]), z = Base::ParseFloat(code.Groups[3]);
    if (!scene || !x || !z || !type)
        return std::nullopt;
    return Link{.Scene = *scene, .X = *x, .Z = *z, .Type = *type};
}

std::optional<uint32_t> ZelkQuestText::FirstNpc(std::string_view text)
{
    const auto code = Npc().Find(text);
    return code ? Base::ParseUInt(code->Groups[1]) : std::nullopt;
}

Markup ZelkQuestText::FormatLinked(std::string_view raw, const ZelkQuest* quest, std::vector<Link>& links,
                                   const SceneNames& sceneName)
{
    const std::string prepared = Prepare(raw, quest);
    const std::string_view text = prepared;
    const uint32_t defaultNpc = FirstNpc(text).value_or(0);
    Markup result;
    size_t start = 0;
    for (const Regex::Match& code : Loc().FindAll(text)) {
        std::optional<Link> link = ReadPosition(code);
        if (!link)
            continue;
        std::string_view before = text.substr(start, code.At - start);
        const std::string_view trimmed = Base::TrimEnd(before);
        const size_t labelAt = trimmed.ends_with(']') ? trimmed.rfind('[') : trimmed.npos;
        std::string shown;
        if (labelAt != trimmed.npos) {
            before = trimmed.substr(0, labelAt);
            shown = Plain(trimmed.substr(labelAt), quest);
            link->Npc = FirstNpc(trimmed.substr(labelAt)).value_or(defaultNpc);
        } else {
            shown = Base::Format("{0}{1}{2}{3}{4}{5}", sceneName ? sceneName(link->Scene) : "", Tx(OpeningText, "["),
                                 code.Groups[2], Tx(CommaText, ","), code.Groups[3], Tx(ClosingText, "]"));
            link->Npc = defaultNpc;
        }
        result +=
            Markup("{0}<link=\"L{1}\"><color={2}>{3}</color></link>").With(Plain(before, quest), links.size(), LinkColor, shown);
        links.push_back(*link);
        start = code.At + code.Text.size();
    }
    return result + Markup::Plain(Plain(text.substr(start), quest));
}

std::string ZelkQuestText::RemoveExtendText(std::string_view raw)
{
    constexpr int MaxPairs = 10000;
    const std::u16string opening = Base::ToUtf16(Tx(OpeningText, "[")), closing = Base::ToUtf16(Tx(ClosingText, "]"));
    std::u16string text = Base::ToUtf16(raw);
    for (int pair = 0; pair < MaxPairs; pair++) {
        const size_t open = text.find_first_of(opening);
        size_t close = text.find_first_of(closing);
        if (open == text.npos || close == text.npos || open == close)
            break;
        const size_t removed = std::min(opening.size(), text.size() - open);
        text.erase(open, removed);
        if (open < close)
            close -= std::min(removed, close);
        text.erase(std::min(close, text.size()), closing.size());
    }
    return Base::FromUtf16(text);
}

Markup ZelkQuestText::PosTip(std::string_view sceneName, std::string_view x, std::string_view z)
{
    return ZelkTexts::Format(Blanks().Replace(Tx(PositionTipText, ""), " "),
                             {std::string(sceneName), std::string(x), std::string(z)});
}

std::string ZelkQuestText::Tx(uint32_t id, std::string_view otherwise)
{
    const auto text = ZelkTexts::TryGet(id);
    return text && !text->empty() ? *text : std::string(otherwise);
}

std::optional<ZelkQuestText::Spot> ZelkQuestText::BagTreasureSpot()
{
    if (const auto& bag = Items::ZelkInventory::Instance)
        for (const int32_t panel : {1, 23, 24, 25, 2})
            for (const auto& item : bag->InPanel(panel))
                if (item->ExcelId == TreasureSpadeId && item->Raw)
                    return Spot{item->Raw->TreasurePhy, item->Raw->TreasureX, item->Raw->TreasureZ};
    return std::nullopt;
}

}
