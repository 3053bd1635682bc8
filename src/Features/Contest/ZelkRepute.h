/*
 * Brings together a player's four standing values, the rules that give them meaning and the
 * actions they pay for. The rules are static and shared, while the values belong to the instance
 * and follow the server's messages. Callers check a value's Known function before they trust it,
 * send a request, and learn the result from an event. Requests return a refusal with its reason or
 * a bool; success there means sent, not granted.
 */
#pragma once

#include "Base/Refusal.h"
#include "Base/TextTable.h"
#include "Features/Contest/ContestModule.h"
#include "Protocol/Game/Contest/RankMessages.h"

namespace Zelk::GameData::Tables {
// Declared, not included, so code that looks inside a table must include that table's header
// itself.
class ExchangeTable;
class PrestigeLevelTable;
class ReputeMedalTable;
struct ReputeMedalRow;
}

namespace Zelk::Repute {

using Protocol::Game::ReputationRankRow;

/// What prestige allows, as `FormulaParameter.cfg` has it.
struct ReputeConfig {
    // Of the four tiers of a chat channel.
    std::array<int32_t, 4> SceneCallLevel = {0, 1, 2, 3}, SceneCallCooldown = {22, 18, 14, 10}, WorldCallLevel = {4, 5, 6, 7};
    int32_t EditPraiseLevel = 4;    // from which a player writes his own title
    int32_t KillPenaltyLevelDiff = 20;
    double KillPenaltyValue = 60;
    // Tells real settings from mere defaults: true as soon as the text had a line, even if no key
    // matched.
    bool FromFile = false;

    static ReputeConfig Parse(std::string_view text);
    static ReputeConfig From(const Base::ConfigText& file);
    std::optional<int32_t> SceneCooldown(int32_t level) const;
};

enum class ReputeShopKind : int32_t { Repute, Master };

struct ReputeShopEntry {
    ReputeShopKind Kind = ReputeShopKind::Repute;
    // Id is what the server gets in an exchange; Line is just the place in the list, counted from
    // 0.
    int32_t Line = 0, Id = 0, ItemId = 0, Price = 0;
    std::string ItemName = {};
    bool ItemKnown = false;

    std::string PlainName() const;    // without colour codes
    // Looks at the row alone. An item missing from the item data can still be valid.
    bool Valid() const { return ItemId >= 1 && Price > 0; }
    std::string ToString() const;
};

/// A player's standing: reputation points, prestige, renown and master contribution, and what they open and buy.
/// Sources: ZelkRepute.cpp, .Tables.cpp, .Shops.cpp.
class ZelkRepute : public Contest::ContestModule {
public:
    static constexpr uint16_t MasterValExchangePanel = 84, CampChoosePanel = 169;
    static constexpr uint16_t FmiExitScene = 4997, FmiBuyRefutation = 4998, FmiGotoRefutation = 4999, FmiGetRefutationNum = 4813;
    static constexpr uint16_t FmiAnswerRefutationIsInto = 4814, StocRefutationIsInto = 13915;
    static constexpr uint32_t CampChooseText = 94758, BuyAskText = 94729, TeamAskText = 94759, GuildAskText = 94760;
    static constexpr int32_t CampNewRed = 5, CampNewBlue = 6, BattlefieldScene = 147, EnterSoloOrTeam = 1, EnterGuild = 2;

    /// The leader of the player's team or guild goes to fight: does he come along?
    struct IntoAsk {
        int32_t Type = 0, Camp = 0;
        bool Answered = false, Accepted = false;

        // Any type but the team's gets the guild text.
        uint32_t TextId() const { return Type == EnterSoloOrTeam ? TeamAskText : GuildAskText; }
        // Shows yes or no once the question is answered; before that it leaves the answer out.
        std::string ToString() const;
    };

    // OnEvent handles property updates beside raw messages; the player's prestige arrives that way
    // after the initial data.
    explicit ZelkRepute(Systems::ZelkLink& link) : ContestModule(link, {Hears::Property}) {}

    // The rules. A table that can't be read is null.
    static const GameData::Tables::PrestigeLevelTable& Levels();
    static const GameData::Tables::ExchangeTable* ReputeShopTable();
    static const GameData::Tables::ExchangeTable* MasterShopTable();
    static const GameData::Tables::ReputeMedalTable* Medals();
    static const ReputeConfig& Config();
    static const std::vector<std::string>& TableErrors();
    static void ReloadTables();

    // The four values.
    int64_t Repute = -1, MasterVal = -1;
    // Renown is read as a signed number, so -1 could be a real value and INT32_MIN marks the
    // unknown instead. Prestige starts at 0, which is a real value too, so a separate flag tells
    // whether it is known.
    int32_t Prestige = 0, Reputation = INT32_MIN;
    int32_t ReputeUpdates = 0, PrestigeUpdates = 0, MasterUpdates = 0;
    // The old value is -1 if repute was unknown; the change comes separately, so listeners needn't
    // subtract.
    Base::Event<int64_t, int64_t, int64_t, int32_t> ReputeChanged;    // old, new, by how much, in which way
    // A first value comes with INT32_MIN as the old one, or -1 for the level.
    Base::Event<int32_t, int32_t> PrestigeChanged, PrestigeLevelChanged, ReputationChanged;
    Base::Event<int64_t, int64_t> MasterValChanged;
    Base::Event<uint32_t, int32_t> OtherPrestigeChanged;

    bool ReputeKnown() const { return Repute >= 0; }
    bool PrestigeKnown() const { return _prestigeKnown; }
    bool ReputationKnown() const { return Reputation != INT32_MIN; }
    bool MasterValKnown() const { return MasterVal >= 0; }
    static int32_t PrestigeLevelOf(int32_t value);
    // Worked out from the table at each call and not stored, so it follows a reload of the tables.
    int32_t PrestigeLevel() const { return _prestigeKnown ? PrestigeLevelOf(Prestige) : -1; }
    int32_t NextPrestigeLevelMin() const;
    std::optional<int32_t> SceneChatCooldown() const;
    static std::string MasterChangeText(int32_t kind, int64_t amount);

    // The own title.
    std::optional<std::string> UserTitle;
    Base::Event<const std::string&> UserTitleSaved;
    // The flag is tested as well, so a limit of -1 or lower in the settings doesn't let an unknown
    // prestige through.
    bool CanEditUserTitle() const { return _prestigeKnown && PrestigeLevel() >= Config().EditPraiseLevel; }
    Base::Refusal SetUserTitle(std::string_view text);

    // Renown, and the fight for it.
    std::vector<ReputationRankRow> ReputationRank;
    bool ReputationRankKnown = false;
    int32_t BuyAsks = 0;
    // Shared with the listeners of IntoAsked; Answered in it is what stops a second reply.
    std::shared_ptr<IntoAsk> LastAsk;
    Base::Event<> CampChooseRequested, RankingWindowClosed, BuyReputationAsked;
    Base::Event<int32_t> ReputationRankReceived;
    Base::Event<const std::shared_ptr<IntoAsk>&> IntoAsked;

    Base::Refusal RequestReputationRank();
    void RequestRefutationNum();
    bool BuyReputation();
    bool CanChooseCamp();
    bool EnterBattlefield(int32_t camp, int32_t type = EnterSoloOrTeam, int32_t mustInto = 0, int32_t guildCall = 0);
    bool AnswerAsk(const std::shared_ptr<IntoAsk>& ask, bool ok);
    // May stay unset; questions are then put to the player without the check for a blocked leader.
    std::function<uint32_t(int32_t type)> LeaderOf;    // the global id of who asks so

    // The shops, and medals.
    int32_t ExchangesSent = 0;
    Base::Event<> MasterValExchangeRequested;
    /// Shop, code, spent, left, what was asked for (may be null), the result's text.
    Base::Event<ReputeShopKind, int32_t, uint32_t, uint32_t, const ReputeShopEntry*, const std::string&> ExchangeDone;
    Base::Event<int32_t, const std::string&> PractiseDone;

    static const GameData::Tables::ExchangeTable* ShopTable(ReputeShopKind kind);
    static std::vector<ReputeShopEntry> Shop(ReputeShopKind kind);
    static std::optional<ReputeShopEntry> ShopEntry(ReputeShopKind kind, int32_t id);
    static const GameData::Tables::ReputeMedalRow* MedalInfo(int32_t itemId);
    static std::string_view KindName(ReputeShopKind kind) { return kind == ReputeShopKind::Master ? "usta katkısı" : "itibar"; }
    static uint32_t ExchangeResultTextId(int32_t code, bool master);
    static std::string ExchangeResultText(int32_t code, bool master, int64_t spent = -1);
    static std::string MasterExchangeResultText(int32_t code) { return ExchangeResultText(code, true); }
    static uint32_t PractiseResultTextId(int32_t code);
    static std::string PractiseResultText(int32_t code);

    int64_t ValueOf(ReputeShopKind kind) const { return kind == ReputeShopKind::Master ? MasterVal : Repute; }
    // An unknown balance of -1 fails by itself, because the price must be above 0. Null is allowed
    // and gives false.
    bool CanAfford(const ReputeShopEntry* entry) const
    {
        return entry && entry->Price > 0 && ValueOf(entry->Kind) >= entry->Price;
    }
    Base::Refusal Exchange(const ReputeShopEntry* entry);
    Base::Refusal Exchange(ReputeShopKind kind, int32_t id);
    // Skips the checks for world, entry and balance, so the server's answer is the first to tell
    // whether it worked.
    void ExchangeUnchecked(ReputeShopKind kind, int32_t id);
    Base::Refusal PractiseMedal();

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnMessage(const Message& m);
    void OnProperties(const Net::PropUpdateEvent& e);
    void OnPlayerData(const Message& m);
    void OnRepute(const Message& m);
    void OnMaster(const Message& m);
    void OnRenown(const Message& m);
    void OnRenownList(const Message& m);
    void OnUserTitle(const Message& m);
    void OnPanel(const Message& m);
    void OnIntoAsk(const Message& m);
    void OnExchanged(ReputeShopKind kind, const Message& m);
    void OnPractised(int32_t code);
    void SetPrestige(int32_t value, std::string_view source);
    // The caller supplies the delta and the kind, since the new total alone doesn't tell how it
    // came about.
    void SetRepute(int64_t value, int64_t delta, int32_t kind, std::string_view source);
    void SetMaster(int64_t value, std::string_view source);
    void SendExchange(ReputeShopKind kind, int32_t id, std::optional<ReputeShopEntry> entry);

    bool _prestigeKnown = false;
    // Index 0 is the repute shop and 1 the master shop. Filled on sending, emptied by the answer
    // or on leaving the world.
    std::array<std::optional<ReputeShopEntry>, 2> _pending;    // of each shop
};

}
