/*
 * Turns the server's siege messages into state that others can read, and sends the player's siege
 * requests. OnEvent sorts messages by command; OnSiege and OnPicture then branch on the parameters
 * to a handler that stores the values, writes a note and raises an event. Requests go the other
 * way through Ask, which refuses them outside the world. Two answers lean on their request:
 * RequestCityInfo remembers the scene, and RequestOccupyInfo clears the old battle marks. Tick
 * ends a countdown that has run out.
 */
#include "Features/Contest/ZelkSiege.h"

#include "Base/Text.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/ZelkMainHud.h"

namespace Zelk::Contest {

using namespace Protocol::Game;
using Base::Format;
using Base::Refusal;
using SiegeWire::Nobody;
namespace ZelkTexts = Game::ZelkTexts;

std::string ZelkSiegeCity::ToString() const
{
    return Format("{0} {1} sahip '{2}'{3}", Scene, ZelkSiege::CityName(Scene), OwnerName,
                  InBattle ? Format(" savaşta (savunan {0})", DefenceCorps) : "");
}

std::string ZelkSiege::CityName(int32_t scene)
{
    // Scene 85 gives index 85 - 83 = 2, the key "ZhangTai". Other scenes must not reach the array,
    // so they show their bare number.
    return IsCity(scene) ? UI::ZelkMainHud::SceneName(scene, Keys[size_t(scene - FirstScene)]) : Format("sahne {0}", scene);
}

std::string ZelkSiege::ScaleText(int32_t type)
{
    constexpr uint32_t Largest = 78450;
    // The three texts have consecutive ids, so type 2 gives 78451. Type 0, which TypeOf returns
    // for a scene that is no city, gives an empty text.
    return type >= 1 && type <= 3 ? ZelkTexts::Get(Largest + uint32_t(type - 1)) : "";
}

std::string ZelkSiege::DefenceText(int32_t weeks)
{
    constexpr uint32_t Texts[] = {25504, 78453, 78454, 78455, 78456, 78457};
    // The clamp keeps the index inside the table: -1 weeks takes entry 0, and 9 weeks takes entry
    // 5, text 78457.
    return ZelkTexts::Get(Texts[std::clamp<int32_t>(weeks, 0, std::size(Texts) - 1)]);
}

float ZelkSiege::SecondsLeft() const
{
    // Worked out from the clock at each call, so no field counts down: 600 seconds begun at 1000
    // leave 510 at 1090.
    return CountdownOn ? std::max(0.0f, float(CountdownAt + float(CountdownSeconds) - Link.Now())) : 0;
}

std::string ZelkSiege::PhaseText() const
{
    return CountdownPhase == 2 ? ZelkTexts::Get(TextFirstStage) : CountdownPhase == 3 ? ZelkTexts::Get(TextSecondStage) : "";
}

std::string ZelkSiege::MinutesText() const
{
    // Whole minutes plus one, so the last minute reads 1 and not 0: 59 seconds give 1, 60 give 2,
    // 125 give 3.
    return UI::ZelkNotice::Fill(ZelkTexts::Get(TextMinutes), {int64_t(SecondsLeft()) / 60 + 1});
}

/// The server shows the same pictures at the end of either stage. That of the first comes together with the second's countdown.
bool ZelkSiege::IsOutcomeOfFirstStage() const
{
    constexpr double together = 3;
    // An outcome at 100.0 and a phase 3 countdown at 101.2 belong together; one at 104 would not.
    // The absolute difference lets either message come first.
    return CountdownOn && CountdownPhase == 3 && std::abs(CountdownAt - OutcomeAt) < together;
}

int32_t ZelkSiege::CachedVersion(int32_t scene) const
{
    const auto found = _results.find(scene);
    // 0 means that no result is stored; RequestResult then asks with version 0.
    return found == _results.end() ? 0 : found->second.first;
}

ZelkSiegeCity& ZelkSiege::City(int32_t scene)
{
    // A city is made on first use and carries the "not occupied" text until OnOwnerName brings a
    // name. The values follow the order of the struct's fields. A scene outside the range gets an
    // empty key and type 0. References stay valid when more cities are added, since a std::map
    // doesn't move its entries.
    if (!Cities.contains(scene))
        Cities[scene] = {scene, IsCity(scene) ? Keys[size_t(scene - FirstScene)] : "", TypeOf(scene),
                         ZelkTexts::Get(TextNotOccupied)};
    return Cities[scene];
}

std::string_view ZelkSiege::BattleIcon(const ZelkSiegeCity& city) const
{
    if (!city.InBattle)
        return "";
    // Nobody is ruled out first, so a city without a defender never shows as defended by the
    // player's own guild, even if CorpsOf returns that same value.
    return city.DefenceCorps != Nobody && city.DefenceCorps == CorpsOf() ? "savunma" : "çatışma";
}

bool ZelkSiege::CanReturn() const { return Info && Info->CorpsId != Nobody && Info->CorpsId == CorpsOf(); }

std::string ZelkSiege::BuildingsText(int32_t scene) const
{
    std::vector<std::string> states;
    // The map is ordered by scene and then script id, so the states come out by rising script id,
    // such as "12=1, 15=0".
    for (const auto& [where, building] : Buildings)
        if (where.first == scene)
            states.push_back(Format("{0}={1}", where.second, building.State));
    return Base::Join(states, ", ");
}

void ZelkSiege::Say(uint32_t textId)
{
    const std::string text = ZelkTexts::Get(textId);
    Ev("kayan yazı: " + text);
    Roll.Raise(text);
}

// ---- requests

Refusal ZelkSiege::Ask(uint16_t kind, int32_t scene, int32_t version, std::string note)
{
    if (Refusal no = InWorld())
        return no;
    Link.Raw(FmiCmd::FMI_CTOS_QX_CITY_BATTLE, kind, uint16_t(scene), uint16_t(version), {}, std::move(note));
    return {};
}

Refusal ZelkSiege::RequestResult(int32_t scene)
{
    // The version tells the server which copy is held here. OnResult can therefore accept an
    // answer without data and use the stored one.
    const int32_t version = CachedVersion(scene);
    return Ask(SiegeOp::RefreshCityInfo, scene, version, Format("4781 {{7, {0}, {1}}} sonuç", scene, version));
}

Refusal ZelkSiege::RequestCityInfo(int32_t scene)
{
    // Tested here although Ask does it too: a refused request must not wipe the Info of the city
    // asked for before.
    if (Refusal no = InWorld())
        return no;
    InfoScene = scene;
    Info.reset();
    return Ask(SiegeOp::CorpsInfo, scene, None, Format("4781 {{8, {0}}} şehir bilgisi", scene));
}

Refusal ZelkSiege::RequestOccupyInfo()
{
    if (Refusal no = InWorld())
        return no;
    // OnCitiesInBattle sets marks but removes none, so the old ones have to go before the new list
    // arrives. Otherwise a city whose battle is over would stay marked.
    for (auto& [scene, city] : Cities) {
        city.InBattle = false;
        city.DefenceCorps = Nobody;
    }
    return Ask(SiegeOp::OccupyInfo, None, None, "4781 {9} güç haritası");
}

Refusal ZelkSiege::ReturnCity(int32_t scene)
{
    return Ask(SiegeOp::ReturnCity, scene, None, Format("4781 {{10, {0}}} şehre dön", scene));
}

void ZelkSiege::CloseResult()
{
    // Reset even outside the world, where the message to the server is left out.
    ShownScene = -1;
    if (Link.InWorld)
        Link.Raw(FmiCmd::FMI_CTOS_ER_PANELSTATE, ResultPanel, 0, None, {}, "4215 {168, 0} sonuç penceresi kapandı");
}

// ---- what the server says

void ZelkSiege::OnEvent(const Net::NetEvent& e)
{
    // The camp tracker gets the event before the filters below, so it also sees what this class
    // ignores.
    Camps.Feed(e);
    const Message* m = Raw(e);
    if (!m)
        return;
    if (m->Cmd == FmiCmd::FMI_STOC_QX_CITY_BATTLE) {
        OnSiege(*m);
    } else if (FeatureWire::Is(*m, FmiCmd::FMI_STOC_OBJ_SCRIPT_CMD, {BuildingStateMessages::UpdateBuildingState})) {
        OnBuilding(*m);
    } else if (FeatureWire::Is(*m, FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, {ResultPanel})) {
        Note("13523 {{168, {0}}} şehir savaşı sonucu", m->Para2);
        RequestResult(m->Para2).Drop();    // the server has spoken, so the player is in the world
    }
}

void ZelkSiege::OnSiege(const Message& m)
{
    switch (m.Para1) {
    case SiegeOp::UiPic: return OnPicture(m);
    case SiegeOp::OccupyResult: return OnResult(m);
    case SiegeOp::CorpsInfoResult: return OnCityInfo(m);
    case SiegeOp::OccupyInfoResult: return OnCitiesInBattle(m);
    case SiegeOp::CorpsNameResult: return OnOwnerName(m);
    default: return Note("13249 {{{0}}} (istemcide işleyici yok)", m.Para1);
    }
}

void ZelkSiege::OnPicture(const Message& m)
{
    switch (m.Para2) {
    case SiegeOp::UiCountdown: return OnCountdown(m);
    case SiegeOp::UiCorpsLeader: return OnLeader(m);
    case SiegeOp::UiVictory:
    case SiegeOp::UiLose:
        // State and time are stored before the event is raised, so a listener that calls
        // IsOutcomeOfFirstStage measures from this picture and not from an earlier one.
        LastOutcome = m.Para2 == SiegeOp::UiVictory;
        Outcomes++;
        OutcomeAt = Link.Now();
        Note("13249 {{0, {0}}} {1} resmi", m.Para2, LastOutcome ? "zafer" : "yenilgi");
        return Outcome.Raise(LastOutcome);
    case SiegeOp::UiCountdownClose:
        CountdownOn = false;
        Ev("13249 {0, 6} geri sayım kapandı");
        return CountdownChanged.Raise();
    default: return Note("13249 {{0, {0}}} (istemcide işleyici yok)", m.Para2);
    }
}

void ZelkSiege::OnCountdown(const Message& m)
{
    // The payload is one 32-bit number. With another size the countdown that runs now is left
    // untouched.
    if (!Sized(m, m.Data.size() == sizeof(uint32_t), "13249 {0,0}"))
        return;
    CountdownSeconds = ArchiveReader(m.Data).U32();
    CountdownPhase = m.Para3;
    CountdownAt = Link.Now();
    Countdowns++;
    // A length of 0 switches the countdown off, yet the change is still raised.
    CountdownOn = CountdownSeconds != 0;
    Note("13249 {{0, 0, {0}}} geri sayım {1} sn — {2}", CountdownPhase, CountdownSeconds, PhaseText());
    CountdownChanged.Raise();
}

void ZelkSiege::OnLeader(const Message& m)
{
    // An empty payload keeps the leader that is already known.
    if (m.Data.empty())
        return;
    LeaderInfo = SiegeKingInfo::Parse(m.Data);
    if (!Sized(m, LeaderInfo.has_value(), "13249 {0,1}"))
        return;
    Note("13249 {{0, 1}} yükleme ekranı: lonca '{0}', başkan '{1}' (meslek {2})", LeaderInfo->CorpsName, LeaderInfo->KingName,
         LeaderInfo->KingProfession);
    LeaderChanged.Raise();
}

void ZelkSiege::OnResult(const Message& m)
{
    const int32_t scene = m.Para2, version = m.Para3;
    ResultMessages++;
    SiegeResultInfo result{.SceneId = 0};
    if (!m.Data.empty()) {
        const auto sent = SiegeResultInfo::Parse(m.Data);
        if (!Sized(m, sent.has_value(), "13249 {3}"))
            return;
        ResultsWithData++;
        result = *sent;
        // With version 5 stored, an arriving 4 is shown this once but doesn't replace the stored
        // result.
        if (CachedVersion(scene) < version)
            _results[scene] = {version, result};
    } else if (_results.contains(scene)) {
        // No payload: the copy stored for this scene is shown again.
        result = _results[scene].second;
    }
    Note("13249 {{3, {0}, {1}}}{2} kazanan {3}, savunan {4}, 1. {5}", scene, version,
         m.Data.empty() ? " (veri yok → önbellek)" : " + 600 B", result.VictoryCorps, result.DefenceCorps, result.Corps[1]);
    // A result counts if it has a winner and, besides, a defender or a guild in Corps[1].
    // Otherwise the window is closed and a rolling text says so.
    if (result.VictoryCorps == Nobody || (result.DefenceCorps == Nobody && result.Corps[1] == Nobody)) {
        ShownResult.reset();
        CloseResult();
        Say(TextNoResult);
    } else {
        ShownResult = std::move(result);
        ShownScene = scene;
    }
    ResultShown.Raise();
}

void ZelkSiege::OnCityInfo(const Message& m)
{
    InfoWeeks = m.Para2;
    InfoType = m.Para3;
    InfoMessages++;
    // The message isn't read for a scene; the data is taken to belong to InfoScene, which
    // RequestCityInfo set.
    Info = SiegeKingInfo::Parse(m.Data);
    Note("13249 {{4, hafta {0}, tür {1}}} şehir {2}: {3}", InfoWeeks, InfoType, InfoScene,
         Info ? Format("lonca '{0}' sv {1}, {2} üye, başkan '{3}'", Info->CorpsName, Info->CorpsLevel, Info->MemberNum,
                       Info->KingName)
              : "sahipsiz");
    InfoChanged.Raise();
}

void ZelkSiege::OnCitiesInBattle(const Message& m)
{
    const size_t count = m.Para2;
    // Four leading bytes and eight for each city: two cities make 20. The loop below reads until
    // nothing remains, so it relies on this size.
    if (count == 0 || !Sized(m, m.Data.size() == 4 + 8 * count, Format("13249 {{5, {0}}}", count)))
        return;
    ArchiveReader r(m.Data);
    // The leading number is read and dropped; after it come pairs of scene and defending guild.
    for (r.U32(); r.Remaining() > 0;) {
        ZelkSiegeCity& city = City(r.I32());
        city.InBattle = true;
        city.DefenceCorps = r.U32();
    }
    OccupyInfoMessages++;
    std::vector<std::string> attacked;
    for (const auto& [scene, city] : Cities)
        if (city.InBattle)
            attacked.push_back(Format("{0}/{1}", scene, city.DefenceCorps));
    Note("13249 {{5, {0}}} savaştaki şehirler: {1}", count, Base::Join(attacked, ", "));
    OccupyChanged.Raise();
}

void ZelkSiege::OnOwnerName(const Message& m)
{
    if (!Sized(m, m.Data.size() == SiegeWire::NameBytes, "13249 {6}"))
        return;
    ZelkSiegeCity& city = City(m.Para2);
    city.OwnerName = SiegeWire::ReadName(m.Data);
    // Ownership is judged by the text alone: a name equal to the "not occupied" text counts as no
    // owner.
    city.HasOwner = city.OwnerName != ZelkTexts::Get(TextNotOccupied);
    NameMessages++;
    Note("13249 {{6, {0}}} sahip adı '{1}'", m.Para2, city.OwnerName);
    OccupyChanged.Raise();
}

void ZelkSiege::OnBuilding(const Message& m)
{
    const auto building = BuildingStateMessages::Parse(m.Data);
    if (!Sized(m, building.has_value(), "12121"))
        return;
    // A later message for the same scene and script id replaces the earlier state.
    Buildings[{m.Para2, building->ScriptId}] = *building;
    BuildingMessages++;
    Note("12121 {{0, {0}}} bina {1} durum {2} kip {3}{4}", m.Para2, building->ScriptId, building->State, building->AniMode,
         building->Erase ? " ızgara sil" : "");
    BuildingChanged.Raise(m.Para2, building->ScriptId);
}

void ZelkSiege::Tick(double)
{
    // The flag falls before the event is raised, so the end is announced once and listeners
    // already find the countdown off.
    if (CountdownOn && SecondsLeft() <= 0) {
        CountdownOn = false;
        CountdownChanged.Raise();
    }
}

void ZelkSiege::OnLeftWorld()
{
    // No event is raised and nothing is sent here; stored results and cities are kept.
    CountdownOn = false;
    ShownScene = -1;
}

}
