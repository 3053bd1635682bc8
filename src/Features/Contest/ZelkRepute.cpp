/*
 * Sends the player's requests about titles, renown and the battlefield, and keeps the four
 * standing values as the server reports them. Messages and property updates enter at OnEvent, are
 * sorted by command and operation, and end in the setters, which store a value before they raise
 * its events. Requests don't change the values themselves; the answer does. Leaving the world puts
 * everything back to unknown, so the next value counts as a first one.
 */
#include "Features/Contest/ZelkRepute.h"

#include "Base/Refusal.h"
#include "Base/Text.h"
#include "Features/Social/Stranger.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Contest/ReputeMessages.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

namespace Zelk::Repute {

using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using Base::Format;
using Base::Refusal;
using UI::ZelkNotice::Kind;
using UI::ZelkNotice::Tell;

namespace {

constexpr uint32_t AlreadyFighting = 94779, RenownRose = 94767, RenownFell = 94768, RenownIs = 94769, MasterRefused = 81374;
constexpr uint16_t MasterChange = 1, MasterNotice = 2;

// Kinds 0 to 2 give 81375 to 81377; others give 0.
uint32_t MasterChangeTextId(int32_t kind) { return kind >= 0 && kind <= 2 ? uint32_t(81375 + kind) : 0; }

// Keeps the markers for unknown, such as INT32_MIN, out of the notes.
std::string IfKnown(bool known, int64_t value) { return known ? std::to_string(value) : "?"; }

}

std::string ZelkRepute::IntoAsk::ToString() const
{
    return Format("13915 {{{0}, {1}}}{2}", Type, Camp, !Answered ? "" : Accepted ? " evet" : " hayır");
}

std::string ZelkRepute::MasterChangeText(int32_t kind, int64_t amount)
{
    return UI::ZelkNotice::Text(MasterChangeTextId(kind), {amount});
}

// ---- requests

Refusal ZelkRepute::SetUserTitle(std::string_view text)
{
    // Counts UTF-16 units, not bytes: "ğ" is two bytes in UTF-8 but counts as one, while an emoji
    // outside the basic plane counts as two. The same number goes into the message, and the limit
    // below makes the cast to 16 bits lossless.
    const size_t length = Base::Utf16Length(text);
    if (Refusal no = InWorld())
        return no;
    if (length == 0 || length > ReputeMessages::MaxUserTitle)
        return "metin 1-8 karakter olmalı";
    // Also refuses while prestige is unknown; the message then shows level -1.
    if (!CanEditUserTitle())
        return Format("prestij seviyesi {0} < {1}", PrestigeLevel(), Config().EditPraiseLevel);
    Link.Raw(FMI_CTOS_ER_MODIFY_CHENG_HAO, ReputeMessages::UserTitleOp, None, uint16_t(length), FeatureWire::PlainText(text),
             Format("4383 {{2}} özel unvan '{0}'", text));
    return {};
}

Refusal ZelkRepute::RequestReputationRank()
{
    if (Refusal no = InWorld())
        return no;
    Link.Raw(FMI_CTOS_ER_HONOR_REPUTATION_OP_MSG, None, None, None, {}, "4812 ün sıralaması");
    return {};
}

void ZelkRepute::RequestRefutationNum()
{
    if (Link.InWorld)
        Link.Raw(FmiGetRefutationNum, None, None, None, {}, "4813 (ün sayıları; sunucu işlemez)");
}

// True means that the request went out, not that anything was bought.
bool ZelkRepute::BuyReputation()
{
    if (Link.InWorld)
        Link.Raw(FmiBuyRefutation, None, None, None, {}, "4998 şöhret satın al");
    return Link.InWorld;
}

// More than a question: in the battlefield scene it also shows the player a modal notice.
bool ZelkRepute::CanChooseCamp()
{
    if (Link.Scene == BattlefieldScene)
        Tell(Kind::Modal, "itibar", AlreadyFighting, "SR.43");
    return Link.Scene != BattlefieldScene;
}

// Accepts two camps and two types and returns false for the rest without a notice. The four
// numbers are packed in the order camp, type, mustInto, guildCall, which is the layout of the
// message.
bool ZelkRepute::EnterBattlefield(int32_t camp, int32_t type, int32_t mustInto, int32_t guildCall)
{
    if ((camp != CampNewRed && camp != CampNewBlue) || (type != EnterSoloOrTeam && type != EnterGuild) || !Link.InWorld)
        return false;
    Link.Raw(FmiGotoRefutation, None, None, None, ArchiveExtensions::Pack(camp, type, mustInto, guildCall),
             Format("4999 PvP girişi (kamp {0}) {{tür {1}, zorunlu {2}, lonca {3}}}", camp, type, mustInto, guildCall));
    return true;
}

// Returns whether a message went out, not what was answered. A team question is answered with yes
// or no. A guild question has no answer message: a yes enters the battlefield directly, and a no
// sends nothing and returns false.
bool ZelkRepute::AnswerAsk(const std::shared_ptr<IntoAsk>& ask, bool ok)
{
    // Marks the question as answered and tests the old mark in one step, so a second click sends
    // nothing. The mark stays even if the player has left the world and nothing can be sent.
    if (!ask || std::exchange(ask->Answered, true))
        return false;
    ask->Accepted = ok;
    if (!Link.InWorld)
        return false;
    if (ask->Type == EnterSoloOrTeam) {
        Link.Raw(FmiAnswerRefutationIsInto, ok, None, None, {}, Format("4814 takım PvP sorusu: {0}", ok ? "evet" : "hayır"));
        return true;
    }
    // Enters with the solo or team type, not the guild type; the two ones at the end set mustInto
    // and guildCall.
    if (ask->Type == EnterGuild && ok)
        return EnterBattlefield(ask->Camp, EnterSoloOrTeam, 1, 1);
    Note("13915 {{{0}}} {1}: gönderilecek ileti yok", ask->Type, ok ? "kabul" : "ret");
    return false;
}

// ---- the values

void ZelkRepute::SetPrestige(int32_t value, std::string_view source)
{
    // Both must be read before Prestige is overwritten. While it is unknown, old is INT32_MIN and
    // the level is -1, so a first value of 0 still counts as a change and raises both events.
    const int32_t old = _prestigeKnown ? Prestige : INT32_MIN, oldLevel = PrestigeLevel();
    Note("{0}: prestij {1} → {2} (sv {3})", source, IfKnown(_prestigeKnown, old), value, PrestigeLevelOf(value));
    Prestige = value;
    _prestigeKnown = true;
    // Counts reports, including those that repeat the same value.
    PrestigeUpdates++;
    if (value != old)
        PrestigeChanged.Raise(old, value);
    if (PrestigeLevel() != oldLevel)
        PrestigeLevelChanged.Raise(oldLevel, PrestigeLevel());
}

// Raises its event even when the value stays the same, unlike the two other setters. The delta is
// the caller's and needn't equal value - old: if the first message adds 50 to reach 200, old is -1
// and the delta 50.
void ZelkRepute::SetRepute(int64_t value, int64_t delta, int32_t kind, std::string_view source)
{
    const int64_t old = std::exchange(Repute, value);
    ReputeUpdates++;
    Note("{0}: itibar {1} → {2} (fark {3}{4})", source, old, value, delta > 0 ? "+" : "", delta);
    ReputeChanged.Raise(old, value, delta, kind);
}

void ZelkRepute::SetMaster(int64_t value, std::string_view source)
{
    const int64_t old = std::exchange(MasterVal, value);
    MasterUpdates++;
    Note("{0}: usta {1} → {2}", source, old, value);
    if (value != old)
        MasterValChanged.Raise(old, value);
}

// Writes the fields directly instead of through the setters, so no change events are raised. The
// update counters keep running.
void ZelkRepute::OnLeftWorld()
{
    UserTitle.reset();
    Repute = MasterVal = -1;
    Prestige = 0;
    Reputation = INT32_MIN;
    _prestigeKnown = ReputationRankKnown = false;
    ReputationRank.clear();
    // An answer in the next session must not be matched with an item asked for in this one.
    _pending = {};
}

// ---- what the server says

void ZelkRepute::OnEvent(const Net::NetEvent& e)
{
    if (const Message* m = Raw(e)) {
        OnMessage(*m);
    } else if (const auto* update = e.As<Net::PropUpdateEvent>()) {
        OnProperties(*update);
    }
}

void ZelkRepute::OnMessage(const Message& m)
{
    // Commands that aren't listed fall through and are ignored.
    switch (m.Cmd) {
    case FMI_STOC_INIT_PLAYERDATA: return OnPlayerData(m);
    case FMI_STOC_REPUTE_OPERATE_RESULT: return OnRepute(m);
    case FMI_STOC_MASTERVAL_OPERATE_RESULT: return OnMaster(m);
    case FMI_STOC_ER_HONOR_SENDREPUTATIONNUM_OP_MSG: return OnRenown(m);
    case FMI_STOC_ER_HONOR_SORT_OP_MSG: return OnRenownList(m);
    case FMI_STOC_MODIFY_CHENG_HAO_RETURN: return OnUserTitle(m);
    case FMI_STOC_OPEN_PLAYER_PANEL: return OnPanel(m);
    case StocRefutationIsInto: return OnIntoAsk(m);
    case FMI_STOC_ER_REPUTATION_NOTINTO_OP_MSG:
        // Counts and passes on the question; buying takes a separate call of BuyReputation.
        BuyAsks++;
        Ev("13913 şöhret yetersiz → 94729 satın alma kutusu");
        return BuyReputationAsked.Raise();
    }
}

void ZelkRepute::OnProperties(const Net::PropUpdateEvent& e)
{
    const Net::PropValue* prestige = e.TryGet(ReputeMessages::NuplPrestige);
    if (!prestige)
        return;
    const auto value = int32_t(prestige->I);
    // The test for 0 keeps an update without an owner from passing as the player's own while
    // SelfCrid is 0 too. Updates that aren't his go out as an event and aren't stored.
    if (e.Crid != 0 && e.Crid == Link.SelfCrid)
        return SetPrestige(value, "12109 NUPL 34");
    OtherPrestigeChanged.Raise(e.Crid, value);
}

void ZelkRepute::OnPlayerData(const Message& m)
{
    // Read into a local first, so data that can't be read leaves the old values alone. Repute
    // isn't set here and stays unknown until a message of its own brings it.
    PlayerDataInitData data;
    try {
        data = ArchiveExtensions::FromBytes<PlayerDataInitData>(m.Data);
    } catch (const Base::Error& error) {
        return Ev(Format("INIT_PLAYERDATA okunamadı: {0}", error.what()), true);
    }
    SetPrestige(int32_t(data.Cachet), "INIT_PLAYERDATA Cachet");
    SetMaster(data.MasterVal, "INIT_PLAYERDATA MasterVal");
}

void ZelkRepute::OnRepute(const Message& m)
{
    // The step from the known value to a new total: from 100 to 150 it is 50. Without a known
    // value it is 0, since a step from -1 would mean nothing.
    const auto stepTo = [this](int64_t total) { return ReputeKnown() ? total - Repute : 0; };
    if (m.Para1 == ReputeOp::Exchange) {
        OnExchanged(ReputeShopKind::Repute, m);
    } else if (m.Para1 == ReputeOp::PractiseMedal) {
        OnPractised(m.Para2);
    } else if (const auto pair = ReputeMessages::Pair(m); m.Para1 == ReputeOp::Change && pair) {
        const int64_t amount = pair->first, total = pair->second;
        const bool falls = m.Para2 == ReputeChange::Sub, isSet = m.Para2 == ReputeChange::Set;
        // An amount of 30 taken away gives a delta of -30. When the total is set outright, the
        // step is worked out from the old value, and every other way counts as adding. The kind
        // passed on is the code of the change here, but the operation in the other calls of
        // SetRepute.
        SetRepute(total,
                  falls   ? -amount
                  : isSet ? stepTo(total)
                          : amount,
                  m.Para2,
                  Format("13910 {{2, {0}}} [{1}, {2}]",
                         falls   ? "düş"
                         : isSet ? "ata"
                                 : "ekle",
                         amount, total));
    } else if (m.Para1 == ReputeOp::ValueAsk && m.Data.size() >= sizeof(uint32_t)) {
        const int64_t total = ArchiveReader(m.Data).U32();
        SetRepute(total, stepTo(total), ReputeOp::ValueAsk, "13910 {3}");
    } else {
        Note("13910 {{{0}, {1}}} ({2} B) işlenmedi", m.Para1, int16_t(m.Para2), m.Data.size());
    }
}

void ZelkRepute::OnMaster(const Message& m)
{
    if (m.Para1 == ReputeMessages::MasterExchange) {
        OnExchanged(ReputeShopKind::Master, m);
    } else if (const auto pair = ReputeMessages::Pair(m); m.Para1 == MasterChange && pair) {
        // The second number of the pair is the new total and is stored; the first is the amount
        // and serves the texts.
        SetMaster(pair->second, Format("13245 {{1, {0}}} fark {1}", m.Para2 ? "düş" : "ekle", pair->first));
        // A notice of the other kind with exactly four bytes of data is passed over in silence;
        // with any other size it shows the refusal.
        Tell(Kind::Floating, "ustalik", MasterChangeTextId(m.Para2), "I.USTALIK.DEGISIM", {pair->first});
    } else if (m.Para1 == MasterNotice && m.Data.size() != sizeof(uint32_t)) {
        Tell(Kind::Floating, "ustalik", MasterRefused, "I.USTALIK.DEGISIM");
    }
}

void ZelkRepute::OnRenown(const Message& m)
{
    // A message that is too short is dropped before the reader touches it.
    if (m.Data.size() < sizeof(int32_t))
        return;
    // Must come before the exchange below, which makes Reputation known.
    const bool wasKnown = ReputationKnown();
    const int32_t value = ArchiveReader(m.Data).I32(), old = std::exchange(Reputation, value);
    Note("13914 ün {0} → {1}", IfKnown(wasKnown, old), value);
    // The first value is announced without a rise or fall, as there is nothing to compare it with.
    // The difference is taken in 64 bits, because two int32 values such as 2000000000 and
    // -2000000000 lie further apart than an int32 can hold.
    if (wasKnown && value != old)
        Tell(Kind::Chat, "un", value > old ? RenownRose : RenownFell, "I.UN.PUANI", {std::abs(int64_t(value) - old)});
    Tell(Kind::Chat, "un", RenownIs, "I.UN.PUANI", {value});
    if (value != old)
        ReputationChanged.Raise(old, value);
}

void ZelkRepute::OnRenownList(const Message& m)
{
    if (m.Para1 != RankOp::Reputation)
        return;
    // Emptied before parsing, so an unreadable answer doesn't leave the former rows standing.
    ReputationRank.clear();
    try {
        ReputationRank = ReputationRankRow::ParseList(m.Data);
    } catch (const Base::Error& error) {
        return Ev(Format("13863 {{30}} okunamadı ({0} B): {1}", m.Data.size(), error.what()), true);
    }
    ReputationRankKnown = true;
    Note("13863 {{30}} ün listesi {0} satır ({1} B)", ReputationRank.size(), m.Data.size());
    ReputationRankReceived.Raise(int32_t(ReputationRank.size()));
}

void ZelkRepute::OnUserTitle(const Message& m)
{
    if (m.Para1 != ReputeMessages::UserTitleOp)
        return;
    UserTitle = FeatureWire::ReadTerminatedText(m.Data);
    Note("13543 {{2}} özel unvan '{0}' kaydedildi", *UserTitle);
    UserTitleSaved.Raise(*UserTitle);
}

void ZelkRepute::OnPanel(const Message& m)
{
    if (m.Para1 == MasterValExchangePanel) {
        Ev("13523 {84} usta takası");
        // Panel 169 has two meanings, decided by the scene: inside the battlefield it leads out
        // and closes the ranking window, elsewhere it opens the choice of camp. The test with the
        // scene therefore has to come first.
        MasterValExchangeRequested.Raise();
    } else if (m.Para1 == CampChoosePanel && Link.Scene == BattlefieldScene) {
        Link.Raw(FmiExitScene, None, None, None, {}, "4997 itibar sahnesinden çık");
        Ev("13523 {169} sahne 147'de: 4997 + sıralama penceresi kapanır");
        RankingWindowClosed.Raise();
    } else if (m.Para1 == CampChoosePanel) {
        Ev("13523 {169} kamp seçim kutusu (94758)");
        CampChooseRequested.Raise();
    }
}

void ZelkRepute::OnIntoAsk(const Message& m)
{
    // Each question gets an object of its own. A dialog that holds an older one keeps it alive and
    // can still answer it after LastAsk has moved on.
    LastAsk = std::make_shared<IntoAsk>(IntoAsk{m.Para1, m.Para2});
    const char* who = m.Para1 == EnterSoloOrTeam ? "takım lideri" : m.Para1 == EnterGuild ? "lonca lideri" : "tür ?";
    Note("13915 {{{0}, {1}}} {2} PvP sorusu ({3})", m.Para1, m.Para2, who, LastAsk->TextId());
    // Calling an empty std::function would throw, so LeaderOf is tested first. A blocked leader is
    // turned down without asking the player, and IntoAsked isn't raised.
    if (LeaderOf && Social::Stranger(Link, LeaderOf(m.Para1)).IsBlocked()) {
        AnswerAsk(LastAsk, false);
        return;
    }
    IntoAsked.Raise(LastAsk);
}

}
