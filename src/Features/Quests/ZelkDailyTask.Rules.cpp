/*
 * Works out the rules of the ring tasks: limits, waiting times, expected rewards and the texts for
 * refused tasks. The task table and the parameters are read from the client folder by LoadTables,
 * which Table and Params call on each use, so no caller has to load them first. ZelkCircleTask
 * combines these rules with its own state, such as Schedule and Remain, and ZelkDailyTask answers
 * the questions that need no single task.
 */
#include "Features/Quests/ZelkDailyTask.h"
#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/CircleTaskParams.h"
#include "GameData/Tables/CircleTaskTable.h"

namespace Zelk::Quests {

using namespace GameData::Tables;
using Base::Format;

namespace {

constexpr int32_t RingLength = 10;

// Shared by all callers and replaced as a whole when the client folder changes.
struct Rules {
    std::optional<std::string> Root = {};
    std::optional<CircleTaskTable> Table = {};
    CircleTaskParams Params = {};
} rules;

}

int32_t ZelkCircleTask::StartLevel() const { return ZelkDailyTask::Params().StartLevel.at(size_t(Kind)); }
int32_t ZelkCircleTask::DailyNum() const { return ZelkDailyTask::Params().EveryDayNum.at(size_t(Kind)); }
float ZelkCircleTask::CooldownSeconds() const { return float(ZelkDailyTask::Params().EveryTimeMs.at(size_t(Kind))) / 1000; }
// A negative AbandonedAt means that no wait is running. With a cooldown of 60 s, a task given up
// at 100 has 30 s left at 130.
float ZelkCircleTask::CooldownLeft(double now) const
{
    return AbandonedAt < 0 ? 0 : std::max(0.0f, float(CooldownSeconds() - (now - AbandonedAt)));
}
// Gives -1 while the server's numbers are not known, and 0 if Remain is above the daily number.
int32_t ZelkCircleTask::UsedToday() const { return InfoKnown() ? std::max(0, DailyNum() - Remain) : -1; }
// Schedule 0 leads to ring 1 and 9 to ring 10; after 10 the count starts again at 1. A negative
// Schedule is unknown and gives -1.
int32_t ZelkCircleTask::NextRing() const { return Schedule < 0 ? -1 : Schedule < RingLength ? Schedule + 1 : 1; }
bool ZelkCircleTask::NextIsFirst10() const
{
    return Kind == CircleKind::Master && InfoKnown() && DailyNum() - Remain <= RingLength;
}
// Null without a task, without a table or when the table lacks the id.
const CircleTaskRow* ZelkCircleTask::CurRow() const
{
    return HasTask() && ZelkDailyTask::Table() ? ZelkDailyTask::Table()->Find(CurTaskId) : nullptr;
}
std::string ZelkCircleTask::DisplayName() const { return ZelkDailyTask::KindName(Kind); }

std::string ZelkCircleTask::ToString() const
{
    return Format("{0}: görev {1}{2} sıra {3} hak {4}/{5}", Base::EnumName(Kind), CurTaskId, SubmitOffered ? "✓" : "", Schedule,
                  Remain, DailyNum());
}

std::string ZelkDailyTask::DefaultClientRoot() { return Game::ZelkClientPaths::Default(); }

void ZelkDailyTask::LoadTables()
{
    const std::string root = Game::ZelkClientData::Folder();
    if (rules.Root == root)
        return;
    // The folder is noted before reading, so a failed attempt is not repeated on each call, only
    // when the folder changes. Table and Params start empty here, and keep nothing of the former
    // folder.
    rules = {root};
    try {
        const auto tables = Formats::IO::InAnyCase(root, "erdata/Data");
        // A missing table file is no error: Table stays empty and the parameters are still read.
        if (std::filesystem::exists(tables / CircleTaskTable::FileNames[0]))
            rules.Table = CircleTaskTable::Load(tables);
        rules.Params = CircleTaskParams::From(Game::ZelkFormulaCfg::File());
    } catch (const std::exception& error) {
        Base::Log::Warning("[ZELK-SYS] halka görevi tablosu okunamadı: {0}", error.what());
    }
}

// The pointer leads into the shared rules and ends when another folder is loaded, so it should not
// be stored.
const CircleTaskTable* ZelkDailyTask::Table()
{
    LoadTables();
    return rules.Table ? &*rules.Table : nullptr;
}

const CircleTaskParams& ZelkDailyTask::Params()
{
    LoadTables();
    return rules.Params;
}

std::optional<CircleKind> ZelkDailyTask::KindOf(int32_t taskId) { return CircleTaskTable::KindOf(taskId); }

std::string ZelkDailyTask::KindName(CircleKind kind)
{
    constexpr const char* Names[] = {"usta görevi", "han görevi (kodda: iş)", "lonca günlüğü (kodda: han)"};
    return size_t(kind) < std::size(Names) ? Names[size_t(kind)] : std::to_string(int(kind));
}

// Falls back to the number, such as "#12", when there is no row or the row has no name.
std::string ZelkDailyTask::TaskName(int32_t taskId)
{
    const CircleTaskRow* row = Table() ? Table()->Find(taskId) : nullptr;
    return row && row->NameId > 0 ? Game::ZelkTexts::Get(uint32_t(row->NameId)) : Format("#{0}", taskId);
}

std::vector<const CircleTaskRow*> ZelkDailyTask::Suitable(CircleKind kind) const
{
    return Table() ? Table()->Suitable(kind, Level) : std::vector<const CircleTaskRow*>();
}

// Ring 1 reads index 0 and ring 10 index 9. A ring outside this range takes the first value, and
// the factor never falls below 1.
float ZelkDailyTask::RingMultiplier(CircleKind kind, int32_t ring)
{
    return std::max(1.0f, Params().CountExtra.at(size_t(kind))[ring >= 1 && ring <= RingLength ? size_t(ring - 1) : 0]);
}

// Without a row the reward is empty. A negative remainBefore means unknown and leaves out the
// master bonus.
ZelkDailyTask::Reward ZelkDailyTask::ExpectedReward(CircleKind kind, const CircleTaskRow* row, int32_t ring, int32_t remainBefore)
{
    if (!row)
        return {};
    const CircleTaskParams& params = Params();
    const bool firstTen = kind == CircleKind::Master && remainBefore >= 0 && params.EveryDayNum[0] - remainBefore <= RingLength;
    const auto paid = [&](int32_t base, int32_t bonus) {
        // The ring factor is applied and made whole before the bonus: a base of 200 with factor
        // 1.5 and bonus 2 gives 300, then 600. Changing the order could shift results through
        // rounding. A negative base counts as 0.
        const int32_t value = Base::ToInt(RingMultiplier(kind, ring) * float(std::max(0, base)));
        return firstTen ? Base::ToInt(double(value) * bonus) : value;
    };
    return {paid(row->Money, params.Pre10MoneyMultiple), paid(row->Exp, params.Pre10ExpMultiple)};
}

// Codes run from -1 to -6 and map to index 0 to 5. Others, 0 included, are shown as a number.
std::string ZelkDailyTask::AcceptErrorText(int32_t code)
{
    constexpr const char* Texts[] = {"uygun görev yok",           "zaten bir halka görevi var",
                                     "bırakma beklemesi sürüyor", "bugünkü hak bitti",
                                     "seviye yetersiz",           "sistem kapalı"};
    return code < 0 && code >= -std::ssize(Texts) ? Texts[-code - 1] : Format("kod {0}", code);
}

// Finds the error from the text that the server chose. The row gives the kind and the column the
// code: row 1, column 2 is kind 1 with code -3, which AcceptErrorText can turn into words.
std::optional<ZelkDailyTask::AcceptError> ZelkDailyTask::TryAcceptError(uint32_t textId)
{
    constexpr int32_t NotOpen = -6;
    // This text is tested apart from the table and names no kind, so the kind stays empty.
    if (textId == TxtNotOpen)
        return AcceptError{std::nullopt, NotOpen};
    for (int32_t kind = 0; kind < std::ssize(AcceptErrorTexts); kind++)
        for (int32_t column = 0; column < std::ssize(AcceptErrorTexts[kind]); column++)
            if (AcceptErrorTexts[kind][column] == textId)
                return AcceptError{CircleKind(kind), -(column + 1)};
    return std::nullopt;
}

}
