/*
 * Declares the one component that owns the legacy contest boxes and the followers of the systems
 * behind them. Build creates it and sets Instance; from then on events set marks, Update turns
 * marks into redraws, and clicks go through the handlers to the systems. The methods that return
 * texts or visibility let other code ask what the player sees, whichever window is showing it.
 * Boxes are public, while labels and marks stay private, so texts change only through the class
 * itself.
 */
#pragma once

#include "UI/Contest/ExchangeShop.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::Contest {
class ZelkArena;
class ZelkBattlefield;
class ZelkSiege;
}

namespace Zelk::Vip {
class ZelkVipPet;
}

namespace Zelk::UI {

class ZelkW5ContestUi;
class ZelkW5SiegeUi;
class ZelkW5VipPetUi;

/// The legacy boxes of sieges, the arena, the battlefield, its exchange and the VIP pet. Where a newer window stands in for some of them, they
/// stay hidden, and clicks and questions go on to it.
class ZelkContestUi : public Engine::Component {
public:
    static constexpr Color Gold{0.9608f, 0.8314f, 0.4784f, 1}, Soft{0.62f, 0.84f, 1, 1};

    static inline Ref<ZelkContestUi> Instance;
    static inline std::function<bool()> ArenaResultHeld;    // another window shows the arena's result
    static inline std::function<int32_t()> SceneHook;

    static Ref<ZelkContestUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Ref<Box> Win(std::string_view name, const Ref<Box>& parent, Vec2 anchor, Vec2 position, Vec2 size, bool frame = true);
    static Ref<Box> Sign(std::string_view name, const Ref<Box>& parent, Vec2 anchor, Vec2 position, Vec2 size);
    ZelkContestUi();

    // Who stands in. Unset while the legacy boxes are wanted.
    static Ref<ZelkW5SiegeUi> W5();
    static Ref<ZelkW5ContestUi> W5C();
    static Ref<ZelkW5VipPetUi> PetW5();
    // This asks which look is wanted, whereas W5 also needs the newer window to exist.
    static bool SiegeLegacy();
    static bool ContestLegacy();

    void Update() override;
    void Hook();
    void RedrawAll();
    // The same redraw for places that need a function returning bool; the result is always true.
    bool RedrawAllThen();
    std::vector<Ref<Box>> HitPanels() const;
    void Say(std::string_view text) const;

    // ---- Sieges: ZelkContestUi.Siege.cpp
    Ref<Box> Countdown, Result, PowerMap, PowerInfo, Banner;

    void OpenPowerMap();
    void CityClicked(int32_t scene);
    void CloseResult();
    void ClosePowerWindows();
    void OnOutcome(int32_t win);
    void RedrawCountdown();
    void RedrawResult();
    void RedrawPowerMap();
    void RedrawPowerInfo();

    std::string CountdownText() const;
    std::string ResultTitle() const;
    // Rows go from 0 to 3 and columns from 0 to 6. Anything else throws, because the arrays are
    // read with at().
    std::string ResultCell(int32_t row, int32_t col) const;
    std::string PowerRow(int32_t i) const;
    std::string PowerInfoText() const;
    std::string BannerText() const;
    bool ReturnActive() const;
    bool ResultOpen() const;
    // 0 is the defender and 1 the first attacker. The legacy answer is -1 when neither row carries
    // the mark.
    int32_t ResultWinner() const;
    bool PowerMapOpen() const;

    // ---- The arena, the report and the exchange: ZelkContestUi.Arena.cpp
    Ref<Box> Wait, Confirm, Tip, ArenaResult, RankButton, Report, Exchange;

    void RedrawArena();
    std::string WaitText() const;
    std::string TipText() const;
    std::string ArenaHead() const;
    std::string ArenaRow(int32_t i) const;

    void RedrawReport();
    std::string ReportHead() const;
    std::string ReportRow(int32_t i) const;
    bool ReportVisible() const;
    bool RankButtonVisible() const;

    void RedrawExchange();
    void ExchangeClicked(int32_t k);
    void ExchangeOk();
    std::string ExchangeHead() const;
    std::string ExchangeRow(int32_t i) const;
    bool ExchangeVisible() const;

    // ---- The VIP pet: ZelkContestUi.Pet.cpp
    Ref<Box> PetWin, PetButton;

    void TogglePet();
    void RedrawPet();
    void PetFunClicked(int32_t k);
    void PetOp(int32_t k);
    void OnRemoteShop(int32_t group);
    void OnPetResult(int32_t code);
    std::string PetHead() const;
    std::string PetRow(int32_t i) const;
    bool PetOpen() const;
    bool PetButtonShown() const;

private:
    using Lines = std::array<Ref<Label>, 3>;

    // ZelkContestUi.Layout.cpp
    void BuildBoxes(const Ref<Box>& root);
    void BuildSiegeResult(const Ref<Box>& root);
    void BuildPowerMap(const Ref<Box>& root);
    void BuildReport(const Ref<Box>& root);
    void BuildArena(const Ref<Box>& root);
    void BuildExchange(const Ref<Box>& root);
    void BuildPet(const Ref<Box>& root);

    static void Raise(const Ref<Box>& box);
    static Markup Columns(std::span<const float> places, std::initializer_list<Base::FormatValue> cells);
    static constexpr std::array<float, 4> ArenaColumns = {38, 56, 73, 87};    // in hundredths of a row, from the second on
    // One place fewer than the report has cells, as the first cell starts at the left edge. A new
    // column needs a place here and a cell in the heading.
    static constexpr std::array<float, 5> ReportColumns = {9, 44, 59, 75, 87};

    void HideAll();
    bool RankButtonWanted() const;
    void RefreshPowerMap();
    void AskCityResult();
    void ReturnToCity();
    void WaitClicked();
    void AnswerArena(bool yes);
    void CloseArenaResult();
    void ShowReport(bool show);
    void TurnExchange(bool forward);
    void CancelExchange();

    Ref<ZelkGameClient> _client;
    // Ask a follower with Now() each time and test the result, since it is null while the system
    // isn't running. Don't keep the pointer between calls.
    ZelkW5Follower<Contest::ZelkSiege> _siege;
    ZelkW5Follower<Contest::ZelkBattlefield> _battlefield;
    ZelkW5Follower<Contest::ZelkArena> _arena;
    ZelkW5Follower<Vip::ZelkVipPet> _pet;
    // Set by events and cleared by Update. The marks of the power map and the pet are cleared only
    // while their box is visible, so a change made in the meantime isn't lost.
    bool _petDirty = false, _siegeDirty = false, _pmDirty = false, _piDirty = false, _resDirty = false, _exDirty = false,
         _rpDirty = false;

    Ref<Label> _cdPhase, _cdMin, _resTitle, _piText, _banner;
    // First index the side, defender first and then three attackers; second index the column,
    // where 0 names the side.
    std::array<std::array<Ref<Label>, 7>, 4> _res;
    // One label per city, counted from FirstScene. The array must cover the range up to LastScene,
    // because RedrawPowerMap indexes it without a check.
    std::array<Ref<Label>, 9> _pmRow;
    Ref<Button> _piReturn;
    // In the seconds of Engine::Time::Real. At 0 the banner counts as expired as soon as the clock
    // has moved.
    double _bannerUntil = 0;

    Lines _waitLines, _tipLines;
    Ref<Label> _cText, _arHead, _rpHead, _exHead, _exPage, _exConfirmText;
    std::array<Ref<Label>, 10> _arRow, _rpRow;
    // Shown as two columns of 15. BuildExchange takes the number of rows from this array, but the
    // width of the box allows for two columns only.
    std::array<ExchangeLine, 30> _exLines;
    Ref<Box> _exConfirm;
    // -1 means that no row is waiting.
    int32_t _exPending = -1;    // the row that waits for a yes

    Ref<Label> _petHead;
    // At most six functions of a pet are drawn; RedrawPet passes over the ones after that.
    std::array<ExchangeLine, 6> _petLines;
};

}
