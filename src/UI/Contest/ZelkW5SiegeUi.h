/*
 * Declares the siege interface: a power map page that is attached to another window, and three
 * boxes of its own for city info, result and a message strip. The text and state getters with
 * bodies here read back the labels and boxes themselves, so they tell what is on show rather than
 * what the siege module knows. The info box takes precedence over the map, which does not count as
 * live while that box is open.
 */
#pragma once

#include "UI/Contest/PowerMapImage.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::Contest {
class ZelkSiege;
}

namespace Zelk::Engine::Ui {
class RawImage;
}

namespace Zelk::UI {

class ZelkW5MapWin;

/// Sieges: the power map within the map window, what is known of a city, how its siege ended, victory or defeat, the countdown.
class ZelkW5SiegeUi : public ZelkW5Feature<ZelkW5SiegeUi> {
public:
    static constexpr float MapW = PowerMapImage::MapW, MapH = PowerMapImage::MapH, PlateW = 124, PlateMaxW = 196, PlateH = 26,
                           IconPx = 20;
    static constexpr float InfoW = 600, InfoH = 336, ResW = 800, ResH = 330, ColW = 118, MidX = 440, MidW = 160;
    static constexpr float EndSeconds = 5, StripW = 760;
    static constexpr int32_t WinSound = 347, LoseSound = 348;
    // The plates share their index with IconAt and _cities, which also hold nine entries, so a
    // city is added or moved in all of them together. City 0 has its plate at 452.5, 178 and its
    // icon at 382, 194.
    static constexpr std::array<Vec2, 9> PlateAt = {{{452.5f, 178},
                                                     {376.5f, 80},
                                                     {450.5f, 318},
                                                     {612.5f, 325},
                                                     {562.5f, 120},
                                                     {586.5f, 40},
                                                     {216.5f, 137},
                                                     {292.5f, 349},
                                                     {212.5f, 285}}};
    static constexpr std::array<Vec2, 9> IconAt = {
        {{382, 194}, {308, 95}, {394, 336}, {562, 338}, {498, 132}, {522, 52}, {147, 154}, {222, 362}, {138, 300}}};
    // Index 0 is the rightmost column, so the order is not left to right. With ColW at 118 the
    // columns span 603 to 721, 320 to 438, 186 to 304 and 51 to 169. The middle part, 440 to 600,
    // just fits between the first two.
    static constexpr std::array<float, 4> ColX = {603, 320, 186, 51};    // the defender, then the attackers
    static constexpr std::array<const char*, 5> RowKeys = {"RES_CORPS", "RES_POINT", "RES_KILL", "RES_MONEY", "RES_MVP"};
    static constexpr std::array<const char*, 6> InfoKeys = {"INFO_LEADER",  "INFO_CORPS", "INFO_LEVEL",
                                                            "INFO_MEMBERS", "INFO_SCALE", "INFO_DEFENCE"};
    static constexpr Engine::Rect WinBox{170, 196, 690, 104}, LoseBox{150, 118, 720, 94};    // of the word, in pixels of its art
    static inline const Color OwnerCol = Color::Of(255, 231, 33);

    static bool Active();
    static bool Ready(const ZelkGameUi&) { return Active(); }
    static Ref<ZelkW5SiegeUi> BuildOn(const Ref<Box>& root, const Ref<ZelkGameUi>& ui);
    ZelkW5SiegeUi();

    void Build() override;
    void Update() override;
    void Destroyed() override;
    // A null siege still fills _fixed: "set to no module" and "never set" stay two different
    // states.
    void UseModule(Contest::ZelkSiege* siege) { _fixed = siege; }
    void RedrawAll();
    // Only the info and result boxes are offered; the strip and the power page are not part of the
    // list.
    std::vector<Ref<Box>> HitPanels() const { return ZelkW5Pieces::ShownOf({InfoRect, ResultRect}); }

    // Each is unset when it could not be built.
    Ref<Box> PowerPage, InfoRect, ResultRect, StripRect;

    // ---- The power map: ZelkW5SiegeUi.Map.cpp
    std::optional<std::string> ClientRoot;    // of the bitmap, instead of the game's
    int32_t HoverScene = -1;

    void AttachMap(ZelkW5MapWin& map);
    void OpenPowerTab();
    void ClosePowerWindows();
    void RedrawPower();
    void HoverPx(Vec2 point);
    void ClickPx(Vec2 point);
    void ClickCity(int32_t scene);
    void SetHover(int32_t scene);
    void DrawGlow(int32_t scene);
    bool LoadBmp();
    int32_t CityAt(Vec2 point);
    Vec2 PointOf(int32_t scene);

    bool PowerOpen() const;
    // An open result box does not matter here, only the info box makes the map go quiet.
    bool MapLive() const { return PowerOpen() && !InfoOpen(); }
    std::string Owner(int32_t i) const;
    std::string IconState(int32_t i) const;
    std::string PowerRow(int32_t i) const;

    // ---- The boxes
    int32_t ResultWinner = -1;    // 0: the defenders, 1: the first attackers

    // This only hides the box. The labels keep their text, so InfoTitle and InfoValue still give
    // the last city afterwards; ask InfoOpen first where that matters.
    void CloseInfo() { ZelkW5Pieces::SetShown(InfoRect, false); }
    void CloseResult();
    void OnOutcome(int32_t win);

    bool InfoOpen() const { return ZelkW5Pieces::IsShown(InfoRect); }
    std::string InfoTitle() const { return ZelkW5Pieces::TextOf(_infoTitle); }
    // Rows run from 0 to 5. A negative row becomes a huge size_t, so at() throws for it just as
    // for 6.
    std::string InfoValue(int32_t row) const { return ZelkW5Pieces::TextOf(_infoVal.at(size_t(row))); }
    // Frame is the test for the whole portrait: once it is set, Picture is used without a check,
    // so the two must be made together.
    bool InfoKingShown() const { return _infoKing.Frame && _infoKing.Picture->Active() && _infoKing.Picture->Sprite(); }
    bool ReturnActive() const;
    bool ResultOpen() const { return ZelkW5Pieces::IsShown(ResultRect); }
    // Columns run from 0 to 3 and rows from 0 to 4; at() throws beyond that.
    std::string ResultCell(int32_t col, int32_t row) const
    {
        return ZelkW5Pieces::TextOf(_sides.at(size_t(col)).Cells.at(size_t(row)));
    }
    std::string ResultLeader(int32_t col) const { return ZelkW5Pieces::TextOf(_sides.at(size_t(col)).Leader); }
    // Without a winner the labels are not read at all, so words left in them cannot pass for a
    // result.
    std::string ResultWinText() const { return ResultWinner < 0 ? "" : ZelkW5Pieces::TextOf(_resWin); }
    std::string ResultLoseText() const { return ResultWinner < 0 ? "" : ZelkW5Pieces::TextOf(_resLose); }
    bool StripOn() const { return ZelkW5Pieces::IsShown(StripRect); }
    std::string StripText() const { return StripOn() ? ZelkW5Pieces::TextOf(_stripText) : ""; }
    std::string CountdownText() const;

private:
    struct Portrait {
        Ref<Box> Frame;
        Ref<Image> Picture;
        void Show(std::shared_ptr<Sprite> sprite) const;
    };
    struct City {
        Ref<Image> Plate, Icon;
        Ref<Label> Owner;
    };
    struct Side {
        Portrait King;
        Ref<Label> Leader;
        std::array<Ref<Label>, 5> Cells;
    };

    // ZelkW5SiegeUi.Layout.cpp
    static Portrait MakePortrait(const Ref<Box>& window, std::string_view name, float x, float y);
    void BuildPage(const Ref<Box>& parent);
    void BuildInfo();
    void BuildResult();
    void BuildStrip();

    // Code that needs the map window should ask here rather than use _map, which is a plain
    // pointer and does not keep the window alive.
    ZelkW5MapWin* Map() const;    // null until it is attached, and once it is gone
    void LeaveMap();
    void RedrawInfo();
    void RedrawResult();
    void ShowWinner();
    void UpdateStrip();
    void UpdateCountdown();
    void AskResult();
    void ReturnToCity();
    void SetReturn(bool enabled);
    void Open(const Ref<Box>& window, double& openedAt);
    void Raise(const Ref<Box>& box);

    // Three states: unset, set to null, and set to a module.
    std::optional<Contest::ZelkSiege*> _fixed;
    ZelkW5Follower<Contest::ZelkSiege> _siege;
    // The power map starts out dirty and so is due for a first drawing; the other two wait until
    // something marks them.
    bool _pdirty = true, _idirty = false, _rdirty = false;

    ZelkW5MapWin* _map = nullptr;
    std::vector<Base::Subscription> _mapEvents;
    std::array<City, 9> _cities;
    Ref<Box> _hoverTag;
    Ref<Label> _hoverText;
    Ref<Engine::Ui::RawImage> _glow;
    int32_t _glowFor = -1;
    std::optional<PowerMapImage> _bmp;
    // Kept beside _bmp because an empty _bmp alone cannot tell "not tried yet" from "tried and
    // failed".
    bool _bmpTried = false;

    Ref<Label> _infoTitle;
    Ref<Image> _infoMap, _infoType;
    Portrait _infoKing;
    std::array<Ref<Label>, 6> _infoVal;
    Ref<ZelkW5Button> _back;
    double _infoAt = -1, _resAt = -1;

    std::array<Side, 4> _sides;
    Ref<Label> _resCity, _attack, _resWin, _resLose;
    Ref<Box> _lord;

    Ref<Image> _stripArt;
    Ref<Label> _stripText;
    double _stripUntil = -1;
    bool _stripWon = false;

    bool _pinned = false;
    double _cdNext = 0;
};

}
