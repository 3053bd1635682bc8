/*
 * Declares the titles a player owns, the titles a figure shows and the module that tracks both,
 * along with static lookups from an id to its row, name and effect texts. A TitleEntry is made
 * from a server message and holds on to its table row, while a TitleDisplay has just the bare ids
 * seen on one figure. The module changes its lists while it handles messages or leaves the world,
 * and tells listeners through its events. The table's error and the season's callbacks are static,
 * so all module instances share them.
 */
#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "Game/Modules/ZelkModule.h"

#include <array>
#include <unordered_map>

namespace Zelk::GameData::Tables {
struct TitleRow;
class TitleTable;
}

namespace Zelk::Protocol::Game {
struct TitleWire;
}

namespace Zelk::Titles {

using Engine::Ui::Markup;
using GameData::Tables::TitleRow;
class ZelkTitleVisual;

/// A title that the player owns.
struct TitleEntry {
    int32_t Id = 0, NameId = -1, InfoId = -1;
    int32_t Minutes = 0;      // left when it came; below 0: for good
    double ReceivedAt = 0;    // by the link's clock
    // Null if neither the table nor the season's callback knows the id, so it needs a check before
    // use.
    std::shared_ptr<const TitleRow> Row;

    int32_t Type() const;
    int32_t Slot() const;
    int32_t IconId() const;
    int32_t StarLevel() const;
    int32_t SmallType() const;
    int32_t TableTime() const;
    // Zero is not permanent; only a negative number is.
    bool Permanent() const { return Minutes < 0; }
    int32_t MinutesLeftNow() const;
    Markup Name() const;
    Markup Info() const;
    std::string ToString() const;
};

/// What one player shows.
struct TitleDisplay {
    int32_t Type = -1, Main = -1, Jh = -1, Pk = -1;

    static const TitleDisplay None;
    static TitleDisplay FromProp(std::string_view raw);
    static TitleDisplay FromInit(const Net::SoldierInitData& init);

    int32_t Slot(int32_t slot) const { return slot == 0 ? Main : slot == 1 ? Jh : -1; }
    // Type is left out, and an id of 0 counts as none, just like -1.
    bool Any() const { return Main > 0 || Jh > 0 || Pk > 0; }
    std::string ToString() const;
    // Covers Type too. SetDisplay uses it to drop repeats.
    bool operator==(const TitleDisplay&) const = default;
};
// Defined after the class because a type is incomplete within itself; inline lets several sources
// include the header.
inline const TitleDisplay TitleDisplay::None;

/// The player's titles, the two that are worn (slot 0 honour, slot 1 world), and what everybody in view shows.
class ZelkTitles : public Systems::ZelkModule {
public:
    explicit ZelkTitles(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Property}) {}

    // KnowOther finds the other slot as 1 - slot, so a third slot would need a change there.
    static constexpr int32_t Slots = 2;
    static constexpr const char *JhColor = "00FF00", *PkColor = "FF0000", *CustomColor = "E0E0E0";

    // ---- The own titles: ZelkTitles.cpp

    const std::vector<TitleEntry>& List() const { return _list; }
    // The pointer goes into _list, which OnList clears and OnAdded may move in memory.
    const TitleEntry* Find(int32_t id) const;    // good until the next message
    bool Has(int32_t id) const { return Find(id); }
    int32_t Main() const { return _sel[0]; }
    int32_t Jh() const { return _sel[1]; }
    int32_t Selected(int32_t slot) const { return slot >= 0 && slot < Slots ? _sel[size_t(slot)] : -1; }
    const TitleEntry* SelectedEntry(int32_t slot) const { return Find(Selected(slot)); }
    // Without the test for a positive id, -1 would match an empty slot.
    bool Wears(int32_t id) const { return id > 0 && (Main() == id || Jh() == id); }

    // ListKnown tells an empty list from one that has not come yet. SelectionKnown decides whether
    // _sel or the display speaks for the own figure.
    bool ListKnown = false, RequestPending = false, SelectionKnown = false;
    // OnLeftWorld does not reset these counters.
    int32_t ListUpdates = 0, DisplayUpdates = 0;
    std::optional<std::string> LastUserText;

    // Changed comes after the specific events of a message, so a handler that redraws from the
    // whole state needs only this one.
    Base::Event<> ListChanged, Changed;
    Base::Event<const TitleEntry&, bool> Added;                 // and whether it is new
    Base::Event<int32_t, int32_t> Removed;                      // id, type
    Base::Event<int32_t, int32_t, int32_t> SelectionChanged;    // slot, old id, new id
    Base::Event<uint32_t, const TitleDisplay&> DisplayChanged;

    // For these three an empty refusal means that the request was handed to the link; the result
    // arrives later as a message.
    Base::Refusal Request();
    Base::Refusal Select(int32_t id);
    Base::Refusal Hide(int32_t slot);
    bool ModifyUnchecked(uint16_t op, uint16_t slot, std::optional<int32_t> value = {});

    // What stands over heads.
    const std::unordered_map<uint32_t, TitleDisplay>& Displays() const { return _displays; }
    TitleDisplay DisplayOf(uint32_t crid) const;
    // True also for a stored display without titles, which lets SetDisplay tell a repeat from the
    // first news.
    bool HasDisplay(uint32_t crid) const { return _displays.contains(crid); }
    TitleDisplay SelfDisplay() const { return DisplayOf(Link.SelfCrid); }
    int32_t PkTitle() const { return SelfDisplay().Pk; }
    std::string CustomNameOf(uint32_t crid) const;
    Markup HeadText(uint32_t crid) const;
    int32_t HonorOf(uint32_t crid) const { return KnowsOwn(crid) ? Main() : DisplayOf(crid).Main; }
    Engine::Ref<ZelkTitleVisual> Visual;    // of the player's own connection only

    void Tick(double now) override;

    // ---- The table and the texts: ZelkTitles.Texts.cpp

    static inline std::string TablesDir;
    static inline std::optional<std::string> TableError;
    static std::string ResolveTablesDir();
    static std::shared_ptr<const GameData::Tables::TitleTable> Table();    // null after an error
    // Null drops the current table and makes the next Table call read the file, which is also
    // needed after TablesDir has changed.
    static void SetTable(std::shared_ptr<const GameData::Tables::TitleTable> t);
    static std::shared_ptr<const TitleRow> Row(int32_t id);
    static int32_t SlotOfId(int32_t id);
    static bool HasIconSprite(int32_t id);

    // The season's titles need no row in the table. Its collection sets these three.
    static constexpr bool IsTalvor(int32_t id) { return id >= 2001 && id <= 2999; }
    // These may be unset; the lookups test each one before calling it.
    static inline std::function<std::shared_ptr<const TitleRow>(int32_t id)> TalvorRow;
    static inline std::function<std::string(int32_t id)> TalvorNameOf, TalvorInfo;
    static std::string TalvorName(int32_t id, std::string name);
    // Text id 0 counts as missing here, while RawNameOf turns away only negative ids.
    static bool IsRowless(int32_t id, int32_t textId) { return IsTalvor(id) && textId < 1; }

    static Markup NameOf(int32_t id);
    static Markup TextOf(int32_t textId, const Markup& otherwise = {});
    static std::string RawNameOf(int32_t nameId);
    static std::string Plain(const Markup& rich);
    static std::string NoticeText(uint32_t id, std::string_view rawName);
    static std::vector<Markup> EffectLines(const TitleRow* row);
    // The time passed as now must come from the link's clock, as ReceivedAt does.
    static std::string RemainingText(const TitleEntry* entry, double now);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    bool KnowsOwn(uint32_t crid) const { return crid == Link.SelfCrid && SelectionKnown; }
    void SetDisplay(uint32_t crid, const TitleDisplay& display, std::string_view source, const Net::SoldierInitData* init);
    void OnList(const Protocol::Game::SPackMessage& m);
    bool OnChange(const Protocol::Game::SPackMessage& m);    // false: not understood
    void OnAdded(const Protocol::Game::TitleWire& wire, uint16_t slot);
    void OnDeleted(int32_t id, int32_t infoId, uint16_t type);
    void KnowOther(int32_t slot);
    void SetSlot(int32_t slot, int32_t id, std::string_view source);
    int32_t IdOfName(int32_t nameId, int32_t slot) const;
    void NoticeNamed(uint32_t id, std::string_view rawName, std::string_view row) const;

    // Ids are unique, which Find and the replacement in OnAdded rely on.
    std::vector<TitleEntry> _list;
    // A title id for each slot, or -1; it speaks for the own figure only while SelectionKnown is
    // set.
    std::array<int32_t, Slots> _sel{-1, -1};
    std::unordered_map<uint32_t, TitleDisplay> _displays;
    // Wording from init data, kept only where the type is custom and the name is not empty.
    std::unordered_map<uint32_t, std::string> _custom;
};

/// A title's effect in words.
namespace ZelkEffectTooltips {

using Words = std::unordered_map<int32_t, std::pair<int32_t, int32_t>>;    // by effect: the texts before and after its value
// EffectLine shows these as a percentage; other effects print their raw value.
constexpr std::array<int32_t, 7> PercentEffects = {74, 80, 133, 77, 83, 92, 95};

inline std::string Source = "yüklenmedi";
// The reference is good until Set is called.
const Words& Map();
void Set(std::optional<Words> map);    // none: the file is read again
// Gives nothing for an effect without an entry in the map. The callback turns a text id into its
// text.
std::optional<std::string> Line(int32_t effect, int32_t level, const std::function<std::string(int32_t)>& text);

}

}
