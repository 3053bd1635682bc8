/*
 * Turns the server's reports of a contest between guilds into lines for the player. OnEvent takes
 * one kind of message and branches on its type: public reports are worded in OnPublic and its
 * helpers, and types without a case of their own go to Refusal. Wording passes through Show, which
 * keeps the line in Lines before telling it. Score lists and start info produce no line; they fill
 * ScoreRows and the two sides and then raise an event. The sides are forgotten on leaving the
 * world, while ScoreRows and Lines stay.
 */
#include "Features/Social/ZelkOccupy.h"

#include "Base/Text.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/ZelkServerName.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using Base::Format;
using Base::Replace;
using UI::ZelkNoticeOut::CFormat;

namespace {

constexpr size_t LinesKept = 200;

/// A text for a pair of a message's numbers.
struct Wording {
    uint16_t First, Second;
    // Must not be 0, because Find returns 0 for a pair that has no row.
    uint32_t Text;
};

// By type and code.
constexpr Wording Refusals[] = {{0, 2, 19176},  {0, 3, 17295}, {0, 4, 19177},  {0, 5, 19178},  {0, 6, 19179},  {0, 7, 19180},
                                {0, 8, 19179},  {0, 9, 19181}, {0, 10, 19182}, {0, 11, 19183}, {0, 12, 19184}, {0, 15, 25722},
                                {0, 16, 21463}, {1, 2, 19186}, {1, 3, 19187},  {1, 4, 19188},  {1, 5, 19189},  {1, 8, 25712},
                                {1, 9, 25728},  {2, 2, 19190}, {2, 3, 19191},  {2, 4, 19192},  {2, 5, 19193}};
// By kind and mode.
constexpr Wording Statuses[] = {{1, 0, 19194}, {1, 2, 21653}, {2, 0, 19196}, {2, 2, 21655}};
// Kind 2 is split by mode: 0 and 2 are in Statuses and need no payload, while 1 and 3 are here and
// need two numbers in it.
constexpr Wording Starts[] = {{2, 1, 19197}, {2, 3, 21656}};
constexpr Wording Flags[] = {{4, 1, 83769}, {4, 2, 17298}};
// Only modes other than 0 belong here, since OnPublic sends results of mode 0 to ScoredResultLine.
constexpr Wording Results[] = {{6, 1, 19206}, {7, 1, 83773}, {8, 1, 83772}, {9, 1, 19208}};
constexpr uint32_t TooPoor = 19185, Duel = 83771, Scored = 83774, FlagFell = 83768, DrawText = 23970, ScoresHead = 25710;

uint32_t Find(std::span<const Wording> table, uint16_t first, uint16_t second)
{
    const auto found =
        std::ranges::find_if(table, [&](const Wording& row) { return row.First == first && row.Second == second; });
    return found == table.end() ? 0 : found->Text;
}

// The size must match exactly, so a payload with bytes to spare is refused like a short one. Check
// this before calling Number with a fixed index.
bool Holds(const SPackMessage& m, size_t numbers) { return m.Data.size() == numbers * sizeof(uint32_t); }

uint32_t Number(const SPackMessage& m, size_t index)
{
    // Index 2 reads the four bytes from offset 8. An offset beyond the end makes substr throw.
    return ArchiveReader(std::string_view(m.Data).substr(index * sizeof(uint32_t))).U32();
}

// The same bits read as signed: 0xFFFFFFFF becomes "-1", which is also how NoCorps appears in the
// log.
std::string Signed(const SPackMessage& m, size_t index) { return std::to_string(int32_t(Number(m, index))); }

/// "&001" becomes the first value, and so on.
std::string Put(std::string text, std::initializer_list<std::string> values)
{
    // Counted up before use, so the values "A" and "B" turn "&001, &002" into "A, B". Places
    // beyond the last value stay in the text.
    int32_t place = 0;
    for (const std::string& value : values)
        text = Replace(text, Format("&{0:000}", ++place), value);
    return text;
}

}

ZelkOccupy::ZelkOccupy(Systems::ZelkLink& link)
    : ZelkModule(link),
      Text(&UI::ZelkNoticeOut::T),
      NpcName(&Game::ZelkTexts::NpcName),
      Key(&Game::ZelkTexts::ByKey),
      Money(&UI::ZelkNoticeOut::MoneyJyt)
{
    // The guild module is looked up at each call, so no pointer to it is held here. While it isn't
    // running, the name is empty.
    CorpsName = [](uint32_t id) {
        auto* guild = Systems::Running<ZelkGuild>();
        return guild ? guild->CorpsNameOf(id) : "";
    };
}

std::string ZelkOccupy::SortedGateName(int32_t index)
{
    auto gates = Net::ZelkServerName::Gates();
    // The index counts in the order of the UTF-16 forms, so another sort key would give other
    // gates for the same number.
    std::ranges::sort(gates, {}, [](const auto& gate) { return Base::ToUtf16(gate.Name); });
    // With three gates, 1 to 3 give a name, and 0, 4 or a negative index give an empty one.
    return index >= 1 && size_t(index) <= gates.size() ? gates[size_t(index - 1)].Name : "";
}

std::string ZelkOccupy::Guild(uint32_t id) const { return Game::ZelkTexts::Literal(CorpsName(id)); }

void ZelkOccupy::Show(Kind kind, const std::string& text, const std::string& key)
{
    // A refusal without wording arrives here as an empty text and ends silently. Other kinds are
    // not filtered.
    if (kind == Kind::Floating && text.empty())
        return;
    Systems::Remember(Lines, std::pair(kind, text), LinesKept);
    // Raised after the line has entered Lines, so a handler already finds it there.
    if (kind == Kind::Status)
        Published.Raise(text);
    Tell(kind, "isgal", text, key);
}

void ZelkOccupy::OnEvent(const Net::NetEvent& e)
{
    const Message* m = Is(e, FmiCmd::FMI_STOC_OCCUPY_NPC_MSG);
    if (!m)
        return;
    switch (m->Para1) {
    case TypeFunClosed: return Show(Kind::Floating, Key("DIALOG_TISHI_MINGKE_8848_004_1871"), "13891:3.0");
    case TypePublicMsg: return OnPublic(*m);
    case TypeScoreList: return OnScoreList(*m);
    case TypeStartInfo: return OnStartInfo(*m);
    case TypePersonScore:
        // Kills and deaths come in the header and only the score in the payload; without its two
        // bytes the report is dropped.
        if (m->Data.size() >= sizeof(uint16_t))
            PersonalScoreArrived.Raise(m->Para2, m->Para3, ArchiveReader(m->Data).U16());
        return;
    default: return Show(Kind::Floating, Refusal(*m).value_or(""), Format("13891:{0}.{1}", m->Para1, m->Para2));
    }
}

std::optional<std::string> ZelkOccupy::Refusal(const Message& m) const
{
    constexpr uint16_t CostsMore = 13, NotYet = 6;
    // The price is the payload's single number. With any other size this falls through to the
    // table, which has no row for code 13, so nothing is said.
    if (m.Para1 == TypeEngagement && m.Para2 == CostsMore && Holds(m, 1))
        return Put(Text(TooPoor), {Money(int32_t(Number(m, 0)))});
    if (m.Para1 == TypeEnterFb && m.Para2 == NotYet)
        return Put(Key("DIALOG_LINSHI_LINSHI_POBUDEYIZAIYONG_013_3029"), {std::to_string(m.Para3)});
    const uint32_t id = Find(Refusals, m.Para1, m.Para2);
    if (!id)
        return std::nullopt;
    // The texts for these three codes have a place for a number, which comes in Para3: code 9 with
    // Para3 5 puts "5" in for "&001".
    const bool counts = m.Para1 == TypeEngagement && (m.Para2 == 9 || m.Para2 == 11 || m.Para2 == 12);
    return counts ? Put(Text(id), {std::to_string(m.Para3)}) : Text(id);
}

void ZelkOccupy::OnPublic(const Message& m)
{
    const std::string key = Format("13891:{0}.{1}.{2}", m.Para1, m.Para2, m.Para3);
    // Statuses go first and end here, so kinds 1 and 2 reach PublicLine only with the modes that
    // Statuses lacks.
    if (const uint32_t status = Find(Statuses, m.Para2, m.Para3))
        return Show(Kind::Status, Text(status), key);
    const bool isResult = (m.Para2 >= PubDefendSuccess && m.Para2 <= PubAttackFailed) || m.Para2 == PubDraw;
    // Raised before the wording is tried, so listeners learn of the result even if the payload
    // doesn't fit and no line follows.
    if (isResult)
        ResultShown.Raise(m.Para2);
    const auto line = !isResult ? PublicLine(m) : m.Para3 == 0 ? ScoredResultLine(m) : ResultLine(m);
    if (!line)
        return;
    Show(Kind::Chat, *line, key);
    if (isResult) {
        // The award is the last number. A line exists only if the payload held 2 or 10 numbers, so
        // the index is 1 or 9 and can't wrap below zero.
        const std::string award = Signed(m, m.Data.size() / sizeof(uint32_t) - 1);
        Show(Kind::Chat, Put(Text(AwardText), {award}), UI::ZelkNotice::Key(AwardText, "ISGAL.ODUL"));
    }
}

std::optional<std::string> ZelkOccupy::PublicLine(const Message& m) const
{
    const uint16_t kind = m.Para2, mode = m.Para3;
    // A lambda, so that the first number is read only in branches that have checked the payload's
    // size.
    const auto npc = [&] { return NpcName(Number(m, 0)); };
    if (kind == PubStartTips30)
        return SidesLine(m);
    if (const uint32_t id = Find(Starts, kind, mode); id && Holds(m, 2))
        return Put(Text(id), {npc(), npc()});
    if (kind == PubGetScore && Holds(m, 1))
        return Put(Text(Scored), {Signed(m, 0)});
    if (kind == PubKillFlag && mode == 0 && Holds(m, 1))
        return Put(Text(FlagFell), {npc()});
    if (const uint32_t id = Find(Flags, kind, mode); id && Holds(m, 2))
        return Put(Text(id), {npc(), Signed(m, 1)});
    // Here the payload names the text itself, and Para3 is the gate's index.
    if (kind == PubBossAppearId && Holds(m, 1))
        return Put(Text(Number(m, 0)), {GateName(m.Para3)});
    if (kind != PubBossAppearStr)
        return std::nullopt;
    std::string text = Base::FromUtf16Bytes(m.Data);
    // Cuts the zeros at the end. If there is nothing but zeros, the search gives npos, adding 1
    // wraps to 0, and the whole text goes.
    text.erase(text.find_last_not_of('\0') + 1);
    return Put(text, {GateName(m.Para3)});
}

std::optional<std::string> ZelkOccupy::SidesLine(const Message& m) const
{
    constexpr uint16_t ManyAttack = 1, OneAttacks = 3;
    // Six numbers: the defender, three attackers, the NPC and the gate.
    if ((m.Para3 != ManyAttack && m.Para3 != OneAttacks) || !Holds(m, 6))
        return std::nullopt;
    const std::string npc = NpcName(Number(m, 4)), gate = GateName(int32_t(Number(m, 5)));
    if (m.Para3 == OneAttacks) {
        const auto named = [&](size_t index) {
            const std::string name = Guild(Number(m, index));
            return name.empty() ? Key("MISC_CHENGXU_XIESI_928_2580") : name;
        };
        // The attacker comes before the defender, the reverse of their order in the payload.
        return Put(Text(Duel), {npc, named(1), named(0), gate});
    }
    std::string line = Put(Key("MISC_CHENGXU_XIESI_679_2331"), {npc});
    for (size_t attacker = 1; attacker <= AttackCorps.size(); attacker++)
        if (Number(m, attacker) != NoCorps)
            line += "【&2255255000" + Guild(Number(m, attacker)) + "&199】";
    // The gate is put in after both halves are joined, so "&004" is filled in whichever half has
    // it.
    return Replace(line + CFormat(Key("MISC_CHENGXU_XIESI_680_2332"), {Guild(Number(m, 0))}), "&004", gate);
}

std::optional<std::string> ZelkOccupy::ResultLine(const Message& m) const
{
    if (!Holds(m, 2))
        return std::nullopt;
    const std::string npc = NpcName(Number(m, 0));
    if (const uint32_t id = Find(Results, m.Para2, m.Para3))
        return Put(Text(id), {npc});
    // This wording is found by a key and not by a number, so it can't be a row of Results.
    if (m.Para2 == PubAttackFailed && m.Para3 == 2)
        return Put(Key("MISC_CHENGXU_XIESI_686_2338"), {npc});
    // Put would number a single value as "&001", so the place is replaced directly.
    if (m.Para2 == PubDraw && m.Para3 == 1)
        return Replace(Text(DrawText), "&003", npc);
    return std::nullopt;
}

std::optional<std::string> ZelkOccupy::ScoredResultLine(const Message& m) const
{
    constexpr size_t Keeper = 8;    // behind four pairs of a guild and its score
    constexpr const char* Endings[] = {"MISC_CHENGXU_XIESI_684_2336", "MISC_CHENGXU_XIESI_682_2334",
                                       "MISC_CHENGXU_XIESI_683_2335", "MISC_CHENGXU_XIESI_685_2337"};
    // The keeper at 8 is followed by the award at 9, which OnPublic reads.
    if (!Holds(m, Keeper + 2))
        return std::nullopt;
    const std::string npc = NpcName(Number(m, Keeper));
    // A draw must leave before Endings is used: 12 - 6 gives 6, and there are only four endings.
    // The other results, 6 to 9, give 0 to 3.
    if (m.Para2 == PubDraw)
        return Replace(Text(DrawText), "&003", npc);
    std::string line = m.Para2 == PubDefendFailed ? Key("MISC_CHENGXU_XIESI_681_2333") : Text(ScoresHead);
    // Steps through pairs 0, 2, 4 and 6, leaving out those without a guild.
    for (size_t pair = 0; pair < Keeper; pair += 2)
        if (Number(m, pair) != NoCorps)
            line += CFormat(Key("MISC_CHENGXU_XIESI_788_2440"), {Guild(Number(m, pair)), int32_t(Number(m, pair + 1))});
    return line + CFormat(Key(Endings[m.Para2 - PubDefendSuccess]), {npc});
}

void ZelkOccupy::OnScoreList(const Message& m)
{
    try {
        ScoreRows = OccupyMessages::ParseScoreList(m.Data);
    } catch (const Base::Error& error) {
        // An unreadable list empties the rows instead of leaving the former ones. The event below
        // is raised all the same, with the raw bytes.
        ScoreRows.clear();
        Ev(Format("13891 puan listesi okunamadı: {0}", error.what()), true);
    }
    Ev(Format("13891 puan listesi {0} satır", ScoreRows.size()));
    ScoreListArrived.Raise(m.Para2, m.Para3, m.Data);
}

void ZelkOccupy::OnStartInfo(const Message& m)
{
    // A payload of another size leaves the known sides as they are and raises nothing.
    if (!Holds(m, 4))
        return;
    DefendCorps = Number(m, 0);
    AttackCorps = {Number(m, 1), Number(m, 2), Number(m, 3)};
    Ev(Format("13891 işgal tarafları: savunan {0}, saldıran {1} / {2} / {3}", Signed(m, 0), Signed(m, 1), Signed(m, 2),
              Signed(m, 3)));
    StartInfoChanged.Raise();
}

void ZelkOccupy::OnLeftWorld()
{
    // StartInfoChanged is not raised for this reset.
    DefendCorps = NoCorps;
    AttackCorps.fill(NoCorps);
}

}
