/*
 * Answers questions about dungeon scenes from the client's scene table and the entry counts the
 * server sent: which rows can be offered, how many entries are left, and what text belongs to a
 * code. The text functions first turn a code into a text id, 0 meaning none, and then fill in
 * scene or item names. EnterConfirmText builds the question before entry and itself tells the
 * player when money is short.
 */
#include "Features/Activity/ZelkDungeon.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkVip.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "Protocol/Game/Core/ArchiveReader.h"
#include "UI/Hud/ZelkMainHud.h"
#include <filesystem>

namespace Zelk::Dungeon {

namespace ZelkNotice = UI::ZelkNotice;

namespace {

constexpr uint32_t FreeForVipText = 92090, FeeText = 92091, MoneyShortText = 25317;
constexpr int32_t VipFreeEntry = 18, BonusVipLevel = 4, MostRowsOfGroup = 100;
constexpr uint16_t ItemMissing = 201;

// A missing file and one that fails with Base::Error both end as an empty result, the latter with
// a warning, so callers see one kind of failure.
std::optional<FubenSceneTable> LoadScenes()
{
    const auto file = Game::ZelkClientData::Find("erdata/Data/FubenSceneTable.bin");
    try {
        if (file)
            return FubenSceneTable::Load(*file, Game::ZelkClientData::Find("erdata/Data/FubenAttribute.bin"));
    } catch (const Base::Error& error) {
        Base::Log::Warning("[ZELK-SYS] FubenSceneTable okunamadı: {0}", error.what());
    }
    return std::nullopt;
}

}

std::function<std::string(int32_t)> ZelkDungeon::SceneNameOf = [](int32_t scene) {
    return UI::ZelkMainHud::SceneName(scene, std::to_string(scene));
};
std::function<std::optional<uint32_t>(int32_t)> ZelkDungeon::SceneNameTextId = &DefaultSceneNameTextId;

// The pointer leads into the cached table. After a failed load the next call tries the file again,
// so callers must handle null each time.
const FubenSceneTable* ZelkDungeon::Table()
{
    static Game::ZelkClientData::Cached<std::optional<FubenSceneTable>> table(&LoadScenes);
    if (*table)
        return &**table;
    table.Forget();    // the file may still come
    return nullptr;
}

std::vector<FubenSceneRow> ZelkDungeon::EntryRows()
{
    std::vector<FubenSceneRow> rows = Table() ? Table()->Rows : std::vector<FubenSceneRow>();
    std::erase_if(rows, [](const FubenSceneRow& row) { return row.TransportType == 0; });
    // Rows (5,2), (3,9), (5,1), given as scene and table index, come out as (3,9), (5,1), (5,2).
    std::ranges::stable_sort(rows, {}, [](const FubenSceneRow& row) { return std::pair(row.SceneId, row.TableIndex); });
    return rows;
}

int32_t ZelkDungeon::CountOf(int32_t scene) const { return Counts.contains(scene) ? Counts.at(scene) : 0; }

std::optional<int32_t> ZelkDungeon::RemainingToday(int32_t scene, int32_t vipLevel) const
{
    const FubenSceneRow* const row = RowOfScene(scene);
    if (!row)
        return std::nullopt;
    // The bool adds one entry: a daily limit of 3 with the bonus and 2 entries made leaves 3 + 1 -
    // 2 = 2. More entries than the limit give 0, not a negative number.
    const bool bonus = vipLevel == BonusVipLevel && std::ranges::count(VipBonusScenes, scene);
    return std::max(0, row->DailyCount + bonus - CountOf(scene));
}

int32_t ZelkDungeon::ShareGroupEntered(int32_t group, const std::vector<FubenSceneRow>* rows) const
{
    if (!rows && Table())
        rows = &Table()->Rows;
    if (group < 0 || !rows)
        return 0;
    int32_t entered = 0, seen = 0;
    // The order of the conditions matters: seen counts only rows of the group, even those with a
    // negative scene, and rows after the first 100 add nothing.
    for (const FubenSceneRow& row : *rows)
        if (row.ShareGroup == group && seen++ < MostRowsOfGroup && row.SceneId >= 0)
            entered += std::max(0, CountOf(row.SceneId));
    return entered;
}

std::optional<uint32_t> ZelkDungeon::DefaultSceneNameTextId(int32_t phy)
{
    const auto* const scene = Game::ZelkClientData::Scene(phy);
    return scene ? std::optional(scene->NameTextId) : std::nullopt;
}

uint32_t ZelkDungeon::PanelErrorTextId(uint16_t code)
{
    constexpr uint32_t texts[] = {10844, 10866, 10864, 25318, 10845, MoneyShortText, 25319};
    return code < std::size(texts) ? texts[code] : 0;
}

std::string ZelkDungeon::PanelErrorText(uint16_t code, int32_t scene)
{
    constexpr uint16_t namesScene = 6;
    if (!PanelErrorTextId(code))
        return {};
    const std::string text = UI::ZelkNoticeOut::T(PanelErrorTextId(code));
    return code == namesScene ? Base::Replace(text, "&001", scene < 0 ? "" : SceneNameOf(scene)) : text;
}

uint32_t ZelkDungeon::WarningTextId(uint16_t code)
{
    constexpr uint16_t first = 101;
    // One text for each code from 101 on, so 104 gives the fourth, 11603. ErrCloneClose must not
    // exceed 107, or the index would run past these seven. OnEvent passes on only codes that have
    // a text here.
    constexpr uint32_t texts[] = {11602, 11602, 11602, 11603, 11604, 11605, 4499};
    return code == ItemMissing ? 52615 : code >= first && code <= ErrCloneClose ? texts[code - first] : 0;
}

std::string ZelkDungeon::WarningText(uint16_t code, std::string_view payload)
{
    constexpr uint16_t firstWithScene = 104;
    const std::string text = WarningTextId(code) ? UI::ZelkNoticeOut::T(WarningTextId(code)) : "";
    const int32_t id = payload.size() >= 4 ? Protocol::Game::ArchiveReader(payload).I32() : -1;
    // A message under eight bytes gives an empty text, although only the first four, the item id,
    // are read.
    if (code == ItemMissing)
        return payload.size() >= 8 ? Base::Replace(text, "&001", Items::ZelkItemDb::Name(id)) : "";
    // Codes below 104 name no scene. ErrCloneClose marks the place with &001, the others with %s.
    return code < firstWithScene ? text : Base::Replace(text, code == ErrCloneClose ? "&001" : "%s", SceneNameOf(id));
}

std::optional<std::string> ZelkDungeon::ChangeSceneFailedText(uint16_t error, int32_t phy,
                                                              const std::function<std::string(uint32_t)>& text)
{
    // Without a known scene name there is no text at all, since the sentence ends in it.
    const auto name = SceneNameTextId(phy);
    if (!name)
        return std::nullopt;
    return text(error == GameServerFull ? SceneFullText : SceneClosedText) + text(*name);
}

std::string ZelkDungeon::EnterConfirmText(int32_t tableIndex, std::optional<int64_t> effectiveFee) const
{
    const FubenSceneRow* const row = RowOf(tableIndex);
    if (!row)
        return {};
    const auto* const vip = Systems::Running<Vip::ZelkVip>();
    // Comes before the fee, so a VIP with free entry gets the question even without money.
    if (vip && vip->HasFun(VipFreeEntry))
        return ZelkNotice::Text(FreeForVipText, {Vip::ZelkVip::OriginalCardName(vip->ActiveCard())});
    const int64_t fee = effectiveFee.value_or(row->Money), money = MoneyProvider ? MoneyProvider() : -1;
    // With no provider the balance is -1 and the check is skipped. For a fee of 500, a balance of
    // 499 brings a notice and an empty text; 500 goes on to the question.
    if (money >= 0 && money < fee) {
        Tell(ZelkNotice::Kind::Warning, "zindan", MoneyShortText, "ZN.30");
        return {};
    }
    const std::string price = UI::ZelkNoticeOut::MoneyJyt(fee);
    return Base::Replace(UI::ZelkNoticeOut::T(FeeText), "&002", effectiveFee ? Base::Trim(price) : price);
}

}
