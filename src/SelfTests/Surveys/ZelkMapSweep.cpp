/*
 * Drives one game client through a list of maps: in by the login screens, from scene to scene with
 * the server, out again, then through the maps that have no scene id without it. Steps holds the
 * order, and OpenFiles has to come first because Write appends to the file it names. The routines
 * return no result; a failed one reports a step and leaves the client out of the world, which the
 * caller tests with InWorld. Meanwhile OnNet keeps the chat lines and counters that ChatSince
 * reads back. Conclude puts the steps and the distinct error lines into the report.
 */
#include "SelfTests/Surveys/ZelkMapSweep.h"

#include "Base/EnumName.h"
#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Guard.h"
#include "Base/Numbers.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Machine.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Terrain/TerrainData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/ZelkGameUi.h"

#include <fstream>
#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;
namespace Application = Engine::Application;
namespace fs = std::filesystem;

namespace {

constexpr double Day = 24 * 3600;    // there may be hundreds of maps, and many rounds
const Scenario::Entry<ZelkMapSweep> mapSweep({.Switch = ZelkMapSweep::Switch,
                                              .Tag = ZelkMapSweep::Tag,
                                              .Report = "harita_tarama.txt",
                                              .LogsInItself = true,
                                              .MostSeconds = Day,
                                              .UsesScreen = true,
                                              .IsSurvey = true});

// No switch gives nullopt, while a switch without one readable number gives an empty set, and
// BuildList then lists no online map at all. Parts that don't parse are dropped: "12, 7,x,7"
// becomes {7, 12}.
std::optional<std::set<int32_t>> AskedIds()
{
    if (!Application::HasArgument("-zelkMapIds"))
        return std::nullopt;
    std::set<int32_t> ids;
    const std::string asked = Application::Argument("-zelkMapIds");
    for (const std::string_view part : Base::Split(asked, ','))
        if (const auto id = Base::ParseInt(Base::Trim(part)))
            ids.insert(*id);
    return ids;
}

}

bool ZelkMapSweep::Requested() { return Application::HasArgument(Switch); }

Routine ZelkMapSweep::Steps()
{
    client->autoEnterSlot = -1;    // it comes in by the login screens
    co_await Frames(2);
    OpenFiles();
    Step(Format("harita taraması: Nuvar {0}, editör={1}, pencere {2}x{3}, istemci verisi {4}", Application::BuildId(),
                Application::IsEditor(), Engine::Screen::Width(), Engine::Screen::Height(), client->clientRoot));
    // EnterWorld uses the login screens without testing them again, so this has to stand before
    // it.
    if (!client->ui || !client->ui->Login)
        co_return Step("✘ istemci ya da giriş arayüzü yok");
    if (client->config->passwordMd5.empty())
        co_return Step("✘ şifre özeti yok (-zelkMd5 ya da ZELK_MD5)");

    const MapList list = BuildList();
    Step(Format("liste: {0} harita (sahne kimliğiyle), {1} harita sahnesi kimliksiz (çevrimdışı)", list.Online.size(),
                list.Offline.size()));
    co_await Seconds(1);
    co_await EnterWorld();
    // EnterWorld has already told why. Without the world the offline maps are skipped too.
    if (!InWorld())
        co_return;
    co_await Passes(list.Online);
    // Passes may have stopped halfway. This still runs, and the offline maps still follow.
    co_await LeaveWorld();

    // With asked ids BuildList doesn't fill its set of taken maps, so the offline list then holds
    // maps that do have a scene. It is of no use in such a run.
    if (Application::HasArgument("-zelkMapIds") || Application::HasArgument("-zelkMapNoOffline"))
        co_return;
    for (const std::string& map : list.Offline) {
        MapResult r{.map = map, .name = "(sahne kimliği yok)", .mode = "çevrimdışı"};
        Step("çevrimdışı: " + map);
        co_await Offline(&r, std::nullopt);
        Write(r);
    }
}

// Joins the ids of the built-in table with those of the client's index. The set keeps them
// ascending, so the order is the same from run to run as long as the data is, and -zelkMapFrom can
// count on it.
ZelkMapSweep::MapList ZelkMapSweep::BuildList()
{
    std::set<int32_t> ids;
    for (const auto& [id, map] : Game::ZelkSceneMaps::Table())
        ids.insert(id);
    const GameData::Scenes::SceneLibrary* index = nullptr;
    // An unreadable index isn't fatal: it stays null, and the list is made from the table alone,
    // with type -1 and an empty entry name.
    try {
        index = Game::ZelkSceneMaps::Library(client->clientRoot);
    } catch (...) {
        Step("Scene.idx okunamadı: " + Base::Message(std::current_exception()));
    }
    if (index)
        for (const auto& scene : index->Scenes())
            ids.insert(int32_t(scene.Id));

    MapList list;
    const auto asked = AskedIds();
    std::set<std::string> taken;    // in lower case
    for (const int32_t id : ids) {
        const auto map = id < 1 ? std::nullopt : Game::ZelkSceneMaps::MapFor(id, client->clientRoot).Map;
        // Without asked ids each map is visited once, under its lowest id and whatever its case:
        // if 3 is on "Harbor" and 8 on "harbor", only 3 is listed. Asked ids are kept even when
        // they share a map, so "3,8" gives both.
        if (!map || !(asked ? asked->contains(id) : taken.insert(Base::ToLower(*map)).second))
            continue;
        const auto* const record = index ? index->Find(uint32_t(id)) : nullptr;
        list.Online.push_back(
            {id, record ? record->SceneType : -1, *map, UI::ZelkMainHud::SceneName(id, record ? record->EntryName : "")});
    }
    // Marked as taken beforehand, so that the packaged scene of this name isn't listed as a map.
    taken.insert("logo");
    for (const std::string& map : Engine::PackagedScenes::Names())
        if (taken.insert(Base::ToLower(map)).second)
            list.Offline.push_back(map);
    return list;
}

// ---- with the server

void ZelkMapSweep::Chat(const std::string& text)
{
    constexpr uint16_t nearby = 1;
    client->SendChat(text, nearby);
    Step("komut: " + text);
}

// Returns in the same way whether the condition came true, the connection was lost or the time ran
// out, so callers test the condition again. It is taken by value: the copy lives in the
// coroutine's frame, where the lambda can refer to it over the wait.
Routine ZelkMapSweep::Until(Condition condition, double timeout)
{
    co_await Await([&] { return condition() || client->Phase == NetPhase::Failed || client->Phase == NetPhase::Closed; },
                   timeout);
}

void ZelkMapSweep::OnNet(const Net::NetEvent& event)
{
    constexpr size_t mostLines = 50;
    _npcEvents += event.Is<Net::NpcObjectEvent>();
    // Empty lines are neither counted nor kept. The counter and the deque have to grow together,
    // since ChatSince works out from the one how much to take of the other.
    if (const auto* const line = event.As<Net::ChatEvent>(); line && !line->Chat.Text.empty()) {
        _chatLines++;
        chat.push_back(line->Chat.Text);
        if (chat.size() > mostLines)
            chat.pop_front();
    }
}

// Takes as many lines from the end as have come since c0, but no more than are kept. With 130
// counted, c0 = 127 gives the last three; c0 = 60 would mean 70 and gives the 50 that are left.
// The inner min keeps the unsigned subtraction from wrapping when c0 is ahead of the counter.
std::vector<std::string> ZelkMapSweep::ChatSince(size_t c0) const
{
    return {chat.end() - ptrdiff_t(std::min(_chatLines - std::min(c0, _chatLines), chat.size())), chat.end()};
}

Routine ZelkMapSweep::EnterWorld()
{
    const auto phase = [this] { return Format("{0} {1}", Base::EnumName(client->Phase), client->PhaseDetail); };
    // Being at the menu isn't enough, as the characters are needed below: Characters[0] is read
    // for the default slot.
    const auto hasCharacters = [this] { return AtMenu() && !client->Characters.empty(); };
    const auto screens = client->ui->Login;
    screens->TestLogin(client->config->user);
    co_await Until(hasCharacters, 90);
    if (!hasCharacters())
        co_return Step(Format("✘ karakter listesi gelmedi ({0})", phase()));

    if (const int32_t slot = IntArg("-zelkSlot", client->Characters[0].Slot); slot != screens->SelectedSlot())
        screens->Select(slot);
    co_await Seconds(1.5);
    screens->TestBegin();
    co_await Until([this] { return InWorld(); }, 120);
    // The world is tested again after this pause, so a connection that drops right after the entry
    // counts as a failed entry.
    if (InWorld())
        co_await Seconds(2);
    if (!InWorld())
        co_return Step(Format("✘ oyuna girilemedi ({0})", phase()));

    Step(Format("oyunda: '{0}' sahne {1} ({2})", client->Self->displayName, client->SceneId, client->MapName));
    TakeHands();
    // LeaveWorld sends the counterpart, but only while the client is still in the world.
    Chat(".god 1");
    co_await Seconds(1);
}

// The list is taken by value because the routine is suspended many times while it walks through
// it.
Routine ZelkMapSweep::Passes(std::vector<Entry> list)
{
    const int32_t passes = std::max(1, IntArg("-zelkMapRounds", 1));
    const bool tellsMemory = Application::HasArgument("-zelkMapMemory");
    if (tellsMemory)
        co_await Memory(Format("başlangıç sahne {0} {1}", client->SceneId, client->MapName));
    // Each pass begins at -zelkMapFrom, which counts from 0 while the step shows i + 1: with 12
    // the first line reads [13/...]. A negative value counts as 0, and one past the end visits
    // nothing.
    for (int32_t pass = 1; pass <= passes; pass++)
        for (auto i = size_t(std::max(0, IntArg("-zelkMapFrom", 0))); i < list.size(); i++) {
            // The last visit may have lost the world, and that ends all the passes. The number
            // told is the index of the map not visited, so -zelkMapFrom takes it as it stands.
            if (!InWorld())
                co_return Step(Format("oyunda değil ({0}) — tarama {1}. haritada durdu", Base::EnumName(client->Phase), i));
            MapResult r{.scene = list[i].id, .sceneType = list[i].type, .map = list[i].map, .name = list[i].name};
            Step(Format("[{0}{1}/{2}] sahne {3} '{4}' → {5}", passes > 1 ? Format("tur {0} ", pass) : "", i + 1, list.size(),
                        r.scene, r.name, r.map));
            co_await Online(&r);
            Write(r);
            if (tellsMemory)
                co_await Memory(Format("tur {0} sahne {1} {2}", pass, r.scene, r.map));
        }
}

Routine ZelkMapSweep::LeaveWorld()
{
    if (client->Phase == NetPhase::InWorld) {
        Chat(".god 0");
        // Gives the command time to go out before the character leaves.
        co_await Seconds(0.5);
        client->LeaveGame();
        co_await Until([this] { return AtMenu(); }, 20);
    }
    Disconnect();
    co_await Seconds(1);
}

// ---- what it writes

void ZelkMapSweep::OpenFiles()
{
    shotFolder = fs::absolute(Application::Argument("-zelkMapShots", ShotPath("harita"))).string();
    // Without -zelkReport the report lies beside the pictures.
    reportFolder = fs::absolute(Application::Argument("-zelkReport", shotFolder)).string();
    _linesFile = (fs::path(reportFolder) / "harita_tarama.jsonl").string();
    std::error_code ignored;    // whoever writes there will tell
    fs::create_directories(shotFolder, ignored);
    fs::create_directories(reportFolder, ignored);
    // Write only ever appends, so a fresh run has to empty the file first.
    if (!Application::HasArgument("-zelkMapFrom") && !Application::HasArgument("-zelkMapIds"))    // those go on with an older run
        std::ofstream(_linesFile, std::ios::trunc).close();
}

void ZelkMapSweep::Write(const MapResult& r)
{
    // The file is opened for each result and flushed by endl, so the lines of earlier maps are
    // already written out if a later map ends the process.
    if (!(std::ofstream(_linesFile, std::ios::app | std::ios::binary) << r.ToJson().Write() << std::endl))
        Step("jsonl yazılamadı: " + std::generic_category().message(errno));
    Step(r.Summary());
}

Routine ZelkMapSweep::Memory(std::string where)
{
    using Engine::Living;
    co_await Frames(2);    // what was destroyed has gone by then
    // Whole megabytes, rounded down: 157286400 bytes give 150. Negative readings count as 0.
    const auto mb = [](int64_t bytes) { return std::max<int64_t>(bytes, 0) >> 20; };
    const Engine::Machine::Memory memory = Engine::Machine::MemoryNow();
    const Engine::Graphics::Statistics device = Engine::Graphics::Counted();
    constexpr int collectedHeap = 0;    // there is none
    Step(Format("[BELLEK] {0}: ayrılan {1} MB, ayrılmış {2} MB, ", where, mb(memory.Allocated), mb(memory.Reserved))
         + Format("grafik {0} MB, yiga {1} MB, çalışma kümesi {2} MB; ", mb(device.TextureBytes + device.MeshBytes),
                  collectedHeap, mb(memory.Resident))
         + Format("doku {0}, ağ {1}, arazi {2}, ", Living::All<Engine::Texture>().size(), Living::All<Engine::Mesh>().size(),
                  Living::All<Engine::TerrainData>().size())
         + Format("malzeme {0}; boşaltma {1} (açık={2})", Living::All<Engine::Material>().size(),
                  Game::ZelkGameClient::UnloadUnusedCount, Game::ZelkGameClient::UnloadUnusedOnMapChange()));
}

// Starts at the index `from` and stops at `most` distinct lines; repeated ones don't use up the
// limit.
std::vector<std::string> ZelkMapSweep::ErrorLines(const LogWatch::Seen& seen, size_t from, size_t most)
{
    constexpr size_t longest = 200;
    std::vector<std::string> lines;
    for (size_t i = from; i < seen.Lines.size() && lines.size() < most; i++) {
        const std::string& whole = seen.Lines[i];
        // The tag stays in front and only the text behind it is shortened. In a line without a
        // space find gives npos, and adding 1 wraps that to 0, so the whole line is taken as text.
        const size_t text = whole.find(' ') + 1;    // behind "HATA:" or "İSTİSNA:"
        std::string line = whole.substr(0, text) + Base::Replace(Short(whole.substr(text), longest), "\r", "");
        // Compared after shortening: two messages that differ only behind the cut count as one.
        if (std::ranges::find(lines, line) == lines.end())
            lines.push_back(std::move(line));
    }
    return lines;
}

void ZelkMapSweep::Conclude()
{
    constexpr size_t mostLines = 200;
    // One snapshot serves both the totals and the list, so errors logged in between can't set them
    // apart. The totals may still exceed the number of lines, which stand once each and at most
    // 200 times in all.
    const LogWatch::Seen seen = _log.SoFar();
    Step(Format("BİTTİ: günlükte toplam {0} hata, {1} istisna", seen.Errors, seen.Exceptions));
    std::vector<std::string> lines = steps;
    lines.push_back("---- hatalar");
    std::ranges::copy(ErrorLines(seen, 0, mostLines), std::back_inserter(lines));
    Base::Guard::Run(Tag, [&] { Base::Files::Write(fs::path(reportFolder) / Spec.Report, Base::Join(lines, "\n") + "\n"); });
}

}
