#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::Items {
class ZelkItem;
struct ZelkItemTipRow;
}
namespace Zelk::Protocol::Game {
struct ItemWholeInfo;
}

/// The one tooltip of items; each Show takes the place of the last.
///
///     ZelkW5ItemTip::Show(Scaled, cell, item->ExcelId, ZelkW5ItemTip::Owned(item, ZelkW5ItemTip::Viewer()));
namespace Zelk::UI::ZelkW5ItemTip {

using Protocol::Game::ItemWholeInfo;
using Picture = std::shared_ptr<Sprite>;

enum class Align { Left, Center };
enum class PriceKind { None, MasterExchange, ShopBuy, Sell, Stall, BuyBack, Honour };

/// The kinds of description.
enum class Builder {
    Equip,
    Drug,
    Gem,
    Stuff,
    Ride,
    PetEgg,
    Task,
    Golden,
    Amulet,
    Fashion,
    LgcPack,
    UniversalBag,
    Transfer,
    MulTransfer,
    Card,
    ReputeMedal,
    SoulEquip,
    SoulPearl,
    VipPet,
    XingHun
};

/// What is known of the item and of who looks at it. -1 is unknown, and nothing unknown is shown as unmet.
struct Ctx {
    PriceKind Price = PriceKind::None;
    int64_t PriceValue = 0;    // copper, or the currency of a shop that has its own
    int64_t PricePoints = 0;
    int32_t Count = 1;
    int32_t PlayerLevel = -1, PlayerProBit = -1, PlayerSex = -1;
    std::string PlayerName = {};
    bool FromShop = false;    // the kind's deal type counts
    std::optional<int32_t> DealType = {};
    bool CityLord = false;
    std::optional<int32_t> Upgrade = {}, Star = {}, Wear = {};
    std::shared_ptr<const ItemWholeInfo> Instance = {};    // null: a kind of item, not one of them
    int64_t PlayerRepute = -1;
    std::optional<int32_t> Panel = {};
    bool StallOwn = false;
    std::optional<uint32_t> PlayerGid = {};
};

struct Line {
    Markup Text = {};
    UI::Color Color = {};
    std::optional<Markup> Right = {};
    UI::Color RightColor = {};
    ZelkW5ItemTip::Align Align = Align::Center;
    int32_t Font = 0;    // 1: large
    bool Separator = false;
    std::vector<Picture> Pics = {};    // instead of a text; a null one keeps its place
    float PicW = 24, PicH = 24, PicStep = 26;
    float Bar = -1;    // from 0 on: how far a bar beside the text is filled

    std::string ToString() const;
};

constexpr float Width = 220, IconSize = 48;
inline const Color Desc = Color::Of(82, 207, 243), Score = Color::Of(255, 255, 51), Unopened = Color::Of(53, 193, 162),
                   Back = Color::Of(8, 41, 44, 253);

// ---- The box: ZelkW5ItemTip.cpp
/// Beside `at`, and within `root`.
void Show(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, const Ctx& ctx = {});
void Show(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, const Ctx& ctx, const std::vector<Line>& lines);
void ShowText(const Ref<UI::Box>& root, const Ref<UI::Box>& at, int32_t id, const std::vector<Line>& lines);    // no icon
void Hide();

Ctx Viewer();                                                         // with the player's level and name
Ctx Owned(const std::shared_ptr<Items::ZelkItem>& it, Ctx c = {});    // with what the item tells

// What is seen. All but the titles speak of the main box.
inline Ref<UI::Box> Box;
inline std::vector<Line> ShownLines;
inline std::vector<std::pair<float, float>> ShownBars;    // whole width, filled width
inline std::vector<std::string> CompanionTitles;          // of the boxes that compare
inline float Scale = 1, LastWidth = 0;
inline Engine::Rect IconRect;    // from the upper left corner
inline int32_t Narrowed = 0;     // rows beside the icon
inline bool Preloaded = false;
bool IsShown();
bool IconShown();
std::string ShownText();
std::vector<Ref<UI::Box>> VisibleBoxes();
std::vector<std::pair<Engine::Rect, std::string>> RowRects();    // around the letters, from the upper left corner
void Boot();

// ---- What it says: ZelkW5ItemTip.Content.cpp
inline std::vector<std::string> InstanceGaps;    // rows that the last Build missed in the tables
std::vector<Line> Build(int32_t id, const Ctx& ctx = {});
std::vector<Line> WaitActiveLines(const std::shared_ptr<Items::ZelkItem>& it, int32_t leftSeconds, bool paused);
Builder BuilderOf(int32_t id, const Items::ZelkItemTipRow* r);
int32_t IconOffset(Builder b);
inline bool Limited(Builder) { return false; }
Markup Money(int64_t copper);
int32_t EquipTypeById(int32_t id);    // -1: no equipment
bool IsEquipTable(int32_t id);
int32_t EquipScore(const Items::ZelkItemTipRow* r);
Markup TypeLine(const Items::ZelkItemTipRow* r, int32_t id);
std::string ColorCode(const Color& color);    // as game texts name it
std::string ReplaceFirst(std::string s, std::string_view a, std::string_view b);

// ---- Effects, gems and suits: ZelkW5ItemTip.Effects.cpp
inline std::function<int32_t(int32_t excelId)> SuitStateOverride;
int32_t SonLevel(const ItemWholeInfo& w);    // seals that are open
int32_t CompoundNeed(int32_t color);
Color CardColor(int32_t rank);
Picture GemPic(int32_t k);
int32_t SuitState(int32_t excelId);    // 2: worn; 1: held; else 0
std::string SkillRelated(int32_t effectId, std::string text);

// ---- Cimelia and their eggs: ZelkW5ItemTip.Pets.cpp. The texts are game texts.
int32_t PetType(int32_t id);    // -1: none
std::string PetEffectText(int32_t effectId, float value, bool onlyValue);
std::vector<int32_t> CimeliaEffectOrder(const ItemWholeInfo& w);
std::vector<Picture> CimeliaRunePics(int32_t piPeiNum);
int32_t CimeliaRuneTextId(int32_t piPeiNum);
Picture Rune(int32_t k);
std::string ChinaTime(float minutes, bool seconds);

}
