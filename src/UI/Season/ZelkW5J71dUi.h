#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"

#include <memory>
#include <string>

namespace Zelk::Contest {
class ZelkArena;
class ZelkBattlefield;
}
namespace Zelk::Protocol::Game {
struct TalvorMatchSummary;
struct ZcRealTimeInfo;
}

namespace Zelk::UI {

class ZelkW5HellEntryWin;
class ZelkW5MatchResultWin;
struct MatchView;

/// Shows the result of the season's last match when it comes, and the way into the hell arena when it is asked for.
class ZelkW5J71dUi : public ZelkW5Feature<ZelkW5J71dUi> {
public:
    using Summary = Protocol::Game::TalvorMatchSummary;

    static constexpr float HoldSeconds = 3;         // the arena's own result waits so long for the summary
    static constexpr int64_t ReplayWindow = 600;    // an older match is not shown to who comes back

    // Tests answer in place of the running game.
    static inline std::function<Contest::ZelkBattlefield*()> BattlefieldHook;
    static inline std::function<Contest::ZelkArena*()> ArenaHook;
    static inline std::function<std::string()> SelfNameHook;
    static inline std::function<uint32_t()> SelfGidHook;
    static inline std::function<bool()> ModernHook;
    static Contest::ZelkBattlefield* Bf();    // null while there is none
    static Contest::ZelkArena* Ar();          // null while there is none
    static std::string SelfName();
    static uint32_t SelfGid();
    static bool Modern();    // the season is on

    Ref<ZelkW5MatchResultWin> Result;    // unset when it couldn't be built
    Ref<ZelkW5HellEntryWin> Hell;        // unset when it couldn't be built
    int32_t Shows = 0;
    std::vector<std::string> Calls;    // the last things that it did
    bool ResultOpen() const;
    bool HellOpen() const;
    std::vector<Ref<Box>> HitPanels() const;

    void Open(std::shared_ptr<const Summary> summary, bool pushed);
    bool HoldArena();    // the arena's own result stays hidden
    static bool ShouldShow(const Summary* s, bool pushed, int64_t serverNow);
    static bool ReportMatches(const Protocol::Game::ZcRealTimeInfo* r, const Summary* s);
    static std::string SeenKey();    // of the stored end of the last match that was shown
    static int64_t LastShownEnd();

    static bool TryOpenHell(int32_t type);    // false: the caller asks for the camp itself
    static int32_t DailyRankNow();            // 0: none
    static int32_t HellLevel();

    void Build() override;
    void Update() override;

private:
    void BuildResult();
    void BuildHell();
    void FollowArenaEnds();
    void FollowSources();
    bool ShowsArena() const;
    bool ArenaHasJustEnded() const;
    MatchView ViewOfShown() const;
    bool HasFinalReport() const;
    void Query();
    void OnLeftButton();
    void RegisterAgain();
    void EnterHell(int32_t camp, int32_t type);
    void Call(std::string line);

    std::shared_ptr<const Summary> _shown;
    int32_t _matchVer = -1, _arenaEnds = -1, _bfReports = -1, _reportsBefore = -1, _queries = 0;
    double _arenaEndAt = -100, _dtShownAt = -100, _queryAgainAt = -1, _arrivedAt = -1;
    bool _arenaFromThis = false;    // the arena's rows are those of the match that is shown
};

}
