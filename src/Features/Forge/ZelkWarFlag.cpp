/*
 * Sends the requests for training a war inscription and takes in the answers. The player's actions
 * check what they need, send one message and return; the outcome arrives later through OnEvent and
 * OnAnswer. A roll is stored in Last, whose Code Save sends back to name the roll to keep, so Last
 * is cleared whenever the window opens or closes or the world is left. The bool methods give false
 * when nothing was sent.
 */
#include "Features/Forge/ZelkWarFlag.h"

#include "Base/Bytes.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Load;
using namespace Protocol::Game::FmiCmd;

namespace {

// These numbers go out as the first parameter of FMI_CTOS_ER_Flag_LevelUp, Payment as the second.
// Answer is a separate numbering for what comes back, so 1 and 2 mean different things in each
// direction.
enum Request : uint16_t { FeedAuto = 1, FeedByHand = 2, KeepRoll = 3, Open = 4 };
enum Payment : uint16_t { Honour = 1, Points = 2 };
enum Answer : uint16_t { RolledAuto = 1, RolledByHand = 2, RolledAndCancelled = 4, Kept = 10, CountOfToday = 11 };

}

ZelkWarFlag::ZelkWarFlag(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)) {}

int32_t ZelkWarFlag::MaxLevel() { return Game::ZelkFormulaCfg::Get("CHAT_ITEM_MAX_LEVEL"_key, 30); }

bool ZelkWarFlag::SaveShownAfter(int32_t kind, float newScore, float currentScore)
{
    // A cancelled roll is worth offering only if it beats the current score by at least 1: 121
    // against 120 shows the button, 120.5 does not. For the other two kinds of roll the scores do
    // not matter.
    return kind == RolledAuto || kind == RolledByHand || (kind == RolledAndCancelled && newScore - currentScore >= 1);
}

std::optional<ZelkWarFlagResult> ZelkWarFlag::Parse(std::string_view payload)
{
    // Five pairs of effect id and value, 8 bytes each, fill the first 40 bytes; for i = 2 the id
    // is at 16 and the value at 20. The score and code follow. A longer payload is accepted and
    // its tail ignored.
    constexpr size_t scoreAt = 40, codeAt = 44, size = 46;
    if (payload.size() < size)
        return std::nullopt;
    ZelkWarFlagResult result{.Score = Load<float>(payload, scoreAt), .Code = Load<uint16_t>(payload, codeAt)};
    for (size_t i = 0; i < ZelkWarFlagResult::Attributes; i++) {
        result.EffectIds[i] = Load<int32_t>(payload, 8 * i);
        result.Values[i] = Load<int32_t>(payload, 8 * i + 4);
    }
    return result;
}

bool ZelkWarFlag::Warn(uint32_t text) const
{
    Tell(UI::ZelkNotice::Kind::Warning, "savasyazit", text, "SV49.87");
    return false;
}

// Warn gives false, so the failed check both tells the player and becomes the result. An empty
// slot and a wrong item get different texts.
bool ZelkWarFlag::HasFlag() const { return IsFlag(SlotItem()) || Warn(SlotItem() ? NotFlagText : NoItemText); }

bool ZelkWarFlag::Opening()
{
    if (!Link.InWorld)
        return false;
    if (!Game::ZelkSystemSwitcher::On("FlagLevelUp"_key, true))
        return Warn(SwitchOffText);
    // Forgets the roll of an earlier window, so that Save cannot send its code again.
    Last.reset();
    Link.Raw(FMI_CTOS_ER_Flag_LevelUp, Open, None, None, {}, "savaş yazıtı açıldı (4368 {4})");
    return true;
}

bool ZelkWarFlag::Feed(bool autoCancel, bool honour)
{
    if (!HasFlag())
        return false;
    // HasFlag has just returned true, which means the slot is not empty, so the item can be used
    // without a null check. Keep this order.
    if (SlotItem()->Upgrade >= MaxLevel())
        return Warn(MaxLevelText);
    Link.Raw(FMI_CTOS_ER_Flag_LevelUp, autoCancel ? FeedAuto : FeedByHand, honour ? Honour : Points, None, {},
             Format("savaş yazıtı besle ({0}, {1})", autoCancel ? "oto iptal" : "elle", honour ? "onur" : "puan"));
    return true;
}

bool ZelkWarFlag::Save()
{
    if (!HasFlag())
        return false;
    // With no roll in Last, code 0 goes out; the request is not refused here.
    const uint16_t code = Last ? Last->Code : 0;
    Link.Raw(FMI_CTOS_ER_Flag_LevelUp, KeepRoll, None, code, {}, Format("savaş yazıtı kaydet (kod {0})", code));
    return true;
}

void ZelkWarFlag::Closed()
{
    // Cleared even outside the world, where no message is sent.
    Last.reset();
    if (Link.InWorld)
        Link.Raw(FMI_CTOS_ER_CLOSEDLG, CloseDlgId, None, None, {}, "savaş yazıtı kapandı (4553 {29})");
}

void ZelkWarFlag::OnLeftWorld()
{
    Last.reset();
    TodayCount = -1;
}

void ZelkWarFlag::OnEvent(const Net::NetEvent& e)
{
    if (const auto* answer = Is(e, FMI_STOC_FlagLevelUp_RETURN)) {
        // OnAnswer handles the rolls; a best-score message too short for its number is dropped
        // without touching MaxScore.
        OnAnswer(*answer);
    } else if (const auto* best = Is(e, FMI_STOC_FlagMaxScore_RETURN); best && best->Data.size() >= sizeof(MaxScore)) {
        MaxScore = Load<int32_t>(best->Data);
        MaxScoreChanged.Raise(best->Para1, MaxScore);
    } else if (const auto* open = Is(e, FMI_STOC_OPEN_PLAYER_PANEL); open && open->Para1 == Panel) {
        Ev("13523 {87} savaş yazıtı penceresi");
        WindowRequested.Raise();
    }
}

void ZelkWarFlag::OnAnswer(const Protocol::Game::SPackMessage& m)
{
    if (m.Para1 == Kept)
        return Saved.Raise();
    // The count of today carries no roll, so it leaves at the next test.
    if (m.Para1 == CountOfToday)
        TodayCount = m.Para2;
    if (m.Para1 != RolledAuto && m.Para1 != RolledByHand && m.Para1 != RolledAndCancelled)
        return;
    // A payload that cannot be parsed is logged as an error and leaves the previous Last in place.
    const auto result = Parse(m.Data);
    if (!result)
        return Ev(Format("13405 {{{0}}} veri {1} B (46 bekleniyor)", m.Para1, m.Data.size()), true);
    // Last is set before Trained is raised, so a listener may call Save at once. Listeners get the
    // local copy, which stays valid even if one of them clears Last.
    Last = result;
    Ev(Format("13405 {{{0}}} skor {1:0.##} kod {2}", m.Para1, result->Score, result->Code));
    Trained.Raise(m.Para1, *result);
}

}
