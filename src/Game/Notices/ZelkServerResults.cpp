/*
 * Turns the server's result codes into notices for the player. Once attached, OnNet hands raw game
 * messages to Handle, which has Decode pick a branch by the command and shows what comes back
 * through ZelkNoticeOut. The branches choose a text number or label from the codes and build a
 * Result from its text; a 0 or a null label stands for silence. The only state is the subscription
 * that Attach sets and Detach ends.
 */
#include "Game/Notices/ZelkServerResults.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/FmiCmd.h"

#include <algorithm>

namespace Zelk::UI {

using Kind = ZelkUiNotify::Kind;
using ZelkNoticeOut::T;
namespace FmiCmd = Protocol::Game::FmiCmd;

std::string ZelkServerResults::Result::ToString() const
{
    return Base::Format("[{0}] {1}: {2}", ZelkUiNotify::Form(Kind), Key, Text);
}

namespace ZelkServerResults {

namespace {

Base::Subscription heard;    // from the connection of the player

// An id without a text gives no result, so it does not become an empty notice. The key joins id
// and rule: 10761 from Energy becomes "10761:I.GUNLUK_ENERJI.SONUC".
std::optional<Result> R(Kind kind, uint32_t id, const char* rule)
{
    std::string text = T(id);
    if (text.empty())
        return {};
    return Result{kind, std::move(text), Base::Format("{0}:{1}", id, rule)};
}

/// Codes that have texts of their own.
struct CodeText {
    uint16_t Code;
    uint32_t Id;
};

// A miss gives 0, which the callers take for no text, so no row may have 0 as its Id. The scan is
// linear, so the rows need no order.
template <size_t N>
uint32_t Find(const CodeText (&table)[N], uint16_t code)
{
    const auto found = std::ranges::find(table, code, &CodeText::Code);
    return found == std::end(table) ? 0 : found->Id;
}

}

void Attach(const Engine::Ref<Game::ZelkGameClient>& client)
{
    // A null client changes nothing: an earlier subscription goes on until Detach.
    if (client)
        heard = client->NetEventSeen.Subscribe(&OnNet);
}

void Detach() { heard.End(); }

void OnNet(const Net::NetEvent& event)
{
    if (const auto* raw = event.As<Net::RawGameEvent>())
        Handle(raw->Msg);
}

std::optional<Result> Handle(const SPackMessage& message)
{
    const std::optional<Result> result = Decode(message);
    if (result)
        ZelkNoticeOut::Show(result->Kind, "sunucu", result->Text, result->Key);
    return result;
}

std::optional<Result> Decode(const SPackMessage& m)
{
    switch (m.Cmd) {
    case FmiCmd::FMI_STOC_SOULANIMAL_RESULT: return SoulAnimal(m.Para1, m.Para2);
    case FmiCmd::FMI_STOC_ADD_SORT_TASK_RETURN: return SortTask(m.Para1, m.Para2);
    // The reason comes from Para2 and the operation from Para3 here, while the other branches
    // start at Para1.
    case FmiCmd::FMI_STOC_DAILY_TASK_INFO: return RewardBoard(m.Para2, m.Para3);
    case FmiCmd::FMI_STOC_AWARD_DAILY_TASK_ENERGY: return Energy(m.Para1);
    case FmiCmd::FMI_STOC_CITY_OCCUPY_MSG: return City(m.Para1, m.Para2, m.Para3);
    default: return {};    // FMI_STOC_OPERATE_NEW_SURBOX too: its window tells
    }
}

// ---- energy

std::optional<Result> Energy(uint16_t code)
{
    const uint32_t id = EnergyTextId(code);
    return id ? R(Kind::Modal, id, "I.GUNLUK_ENERJI.SONUC") : std::nullopt;
}

uint32_t EnergyTextId(uint16_t code)
{
    // Code 1 stays silent; 4 and everything above share 35511.
    switch (code) {
    case 0: return 10761;
    case 1: return 0;
    case 2: return 6513;
    case 3: return 7810;
    default: return 35511;
    }
}

// ---- soul animals

std::optional<Result> SoulAnimal(uint16_t sub, uint16_t code)
{
    const uint32_t id = SoulAnimalTextId(sub, code);
    return id ? R(Kind::Warning, id, "I.RUH_CANAVARI.SONUC") : std::nullopt;
}

uint32_t SoulAnimalTextId(uint16_t sub, uint16_t code)
{
    enum { Growing = 1, Compound = 2, Evolve = 3 };
    // Codes 0 and 1 are in neither table and stay silent. Both tables have the same texts for 2, 3
    // and 5 and differ for 4 and 6: 4 gives 94075 here and 94087 for Evolve.
    static constexpr CodeText compound[] = {{2, 94074}, {3, 94065}, {4, 94075}, {5, 94066}, {6, 94080}};
    static constexpr CodeText evolve[] = {{2, 94074}, {3, 94065}, {4, 94087}, {5, 94066}, {6, 94090}};
    switch (sub) {
    // Five texts in a row: code 3 gives 94704, code 5 gives none.
    case Growing: return code <= 4 ? 94701u + code : 0;
    case Compound: return Find(compound, code);
    case Evolve: return Find(evolve, code);
    default: return 0;
    }
}

// ---- the board of tasks

std::optional<Result> RewardBoard(uint16_t reason, uint16_t op)
{
    constexpr uint16_t failed = 28;
    // The reason counts only with operation 28. Then 41 gives 53415 as a Warning and 45 gives 9540
    // as Floating; a reason that the table lacks, such as 33, gives nothing.
    const uint32_t id = op == failed ? RewardBoardTextId(reason) : 0;
    const bool isUrgent = reason >= 40 && reason <= 44;
    return id ? R(isUrgent ? Kind::Warning : Kind::Floating, id, "I.ODUL_PANOSU.RET") : std::nullopt;
}

uint32_t RewardBoardTextId(uint16_t reason)
{
    static constexpr CodeText texts[] = {
        {20, 9534}, {31, 53411}, {32, 53416}, {34, 9537},  {35, 53403}, {37, 53397}, {38, 9551},
        {39, 9548}, {40, 53392}, {41, 53415}, {42, 53418}, {43, 53402}, {44, 9539},  {45, 9540},
        {46, 9541}, {47, 25488}, {48, 9544},  {49, 9542},  {50, 9553},  {51, 9552},
    };
    return Find(texts, reason);
}

// ---- tasks of a kind

std::optional<Result> SortTask(uint16_t first, uint16_t second)
{
    // A null key becomes an empty text and leaves below, so std::string(key) is never built from
    // null.
    const char* const key = SortTaskKey(first, second);
    std::string text = key ? Game::ZelkTexts::ByKey(key) : "";
    if (text.empty())
        return {};
    return Result{Kind::Floating, std::move(text), std::string(key) + ":I.SIRA_GOREVI.RET"};
}

const char* SortTaskKey(uint16_t first, uint16_t second)
{
    static constexpr const char* refusals[] = {"LABEL_JIEMIAN_1066_382", "LABEL_JIEMIAN_1067_383", "LABEL_JIEMIAN_1068_384",
                                               "LABEL_JIEMIAN_1069_385", "LABEL_JIEMIAN_1070_386", "LABEL_JIEMIAN_1071_387"};
    if (first == 1)
        return "LABEL_JIEMIAN_1432_559";
    // Values past the last refusal share it: a second of 9 is cut to index 5. A first above 1 has
    // no text.
    return first == 0 ? refusals[std::min<size_t>(second, std::size(refusals) - 1)] : nullptr;
}

// ---- cities

std::optional<Result> City(uint16_t op, uint16_t p2, uint16_t p3)
{
    enum { ApplyState = 1, TakeApplyMoney = 2, PkChangeError = 10 };
    switch (op) {
    case PkChangeError: return R(Kind::Floating, 25414, "I.SEHIR_SAVASI.PK");
    case TakeApplyMoney: {
        const uint32_t id = CityTakeTextId(p2);
        return id ? R(Kind::Floating, id, "I.SEHIR_SAVASI.IADE") : std::nullopt;
    }
    case ApplyState: break;
    default: return {};
    }
    // Without a state one text is enough, chosen by p3. Otherwise two are joined: p2 = 3 and p3 =
    // 0 give 20526 and 20521, and the key starts with "20526+20521".
    if (p2 == 0)
        return R(Kind::Floating, p3 == 0 ? 20519 : 20520, "I.SEHIR_SAVASI.BASVURU");
    const uint32_t state = CityApplyStateTextId(p2), side = p3 == 0 ? 20521 : 20522;
    return Result{Kind::Floating, T(state) + T(side), Base::Format("{0}+{1}:I.SEHIR_SAVASI.BASVURU", state, side)};
}

// The cap keeps the sum at 20546 at most, since 20547 already begins the texts of CityTakeTextId.
// Those end at 20552, for code 5.
uint32_t CityApplyStateTextId(uint16_t code) { return 20523u + std::min<uint16_t>(code, 23); }
uint32_t CityTakeTextId(uint16_t code) { return code < 6 ? 20547u + code : 0; }

}

}
