#pragma once

#include "Base/Event.h"
#include "Base/OrderedMap.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Client/Errand.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "Net/Stay.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Zelk::Engine {
class AnimationController;
class Camera;
class Material;
class Node;
class Renderer;
class Scene;
class Template;
class Terrain;
}
namespace Zelk::Map {
class ZelkWalkGrid;
}
namespace Zelk::Net {
class ZelkNetClient;
struct ZelkNetConfig;
}
namespace Zelk::UI {
class ZelkGameUi;
}

namespace Zelk::Game {

class IZelkPointerInput;
class ZelkAvatar;
class ZelkCombat;
class ZelkFollowCamera;
class ZelkNpc;
class ZelkPathFinder;
class ZelkWalkSurface;

/// The game as this player has it: a connection, the scene that it leads into, and who is there. Every frame it takes in
/// what the connection tells, changes its own view first, and then passes it on (NetEventSeen). It connects when somebody
/// asks for it, never by itself.
///
/// Points on the ground are x and z.
class ZelkGameClient : public Engine::Component {
public:
    using Point = Base::Vec2;
    using NetEvent = Net::NetEvent;
    using NetCommand = Net::NetCommand;
    using NetPhase = Net::NetPhase;
    template <typename T>
    using Ref = Engine::Ref<T>;

    ZelkGameClient();
    ~ZelkGameClient() override;

    // ---- Set in the scene.
    std::shared_ptr<Net::ZelkNetConfig> config;
    int32_t autoEnterSlot = -1;                                        // enters with this character as soon as there is a list
    std::string autoCreateName;                                        // and makes it first when the slot is empty
    std::string clientRoot;                                            // the legacy client's data; becomes where they were found
    std::string mapScenesFolder = "Assets/ZELK/Scenes/Maps";           // for messages
    std::shared_ptr<Engine::Template> warriorTemplate;                 // for classes without a model of their own,
    std::shared_ptr<Engine::AnimationController> warriorController;    // or without movements
    std::shared_ptr<Engine::Material> markerMaterial;                  // of what stands for an NPC without a model
    Ref<Engine::Camera> cam;                                           // unset: the main one
    Ref<ZelkFollowCamera> camRig;
    std::shared_ptr<IZelkPointerInput> input;
    Ref<UI::ZelkGameUi> ui;
    Ref<ZelkCombat> combat;
    float corpseFallbackSeconds = 3;    // how long the dead lie that have no time of their own
    bool debugGui = true;

    // ---- The connection: ZelkGameClient.cpp
    NetPhase Phase = NetPhase::Idle;
    std::string PhaseDetail;
    Net::NetFail PhaseFail = Net::NetFail::None;
    int32_t PhaseCode = 0;
    int32_t PingMs = -1;
    bool ClosedByPlayer = false;

    void Connect();    // leaves an old connection first. What comes of it is told by events
    void Disconnect();
    void ClearWorld();
    void SendNet(const NetCommand& command);
    void InjectNet(const NetEvent& event) { OnNet(event); }    // as if it had come from the connection
    void OnNet(const NetEvent& event);

    /// Every one, after the client itself. A failing subscriber stops nobody. What belongs to a character goes at
    /// LeftWorldEvent; what the player wrote or hasn't read yet, at OtherCharacterEvent.
    Base::Event<const NetEvent&> NetEventSeen;
    Base::Event<const NetCommand&> NetSent;    // of SendNet

    static inline float DrainBudgetMs = 8;    // of a frame in the world, for events; 0: as long as it takes
    static constexpr int32_t DrainMinEvents = 24;
    static constexpr int32_t DrainBacklogMax = 1024;    // more than this have to be caught up with
    int32_t DrainBudgetHits = 0;
    int32_t NetHandlerErrors = 0;

    std::deque<std::string> Log;    // the last 300 lines
    void AddLog(const std::string& line, bool warn = false);

    // ---- Characters, talk and chat: ZelkGameClient.Commands.cpp
    std::vector<Net::CharSlot> Characters;
    int32_t EnteredSlot = -1;
    void ListCharacters();
    void EnterGame(int32_t slot);
    void CreateCharacter(const std::string& name, int32_t slot, uint16_t scene);
    void CreateCharacter(const std::string& name, int32_t slot, uint8_t profession, uint16_t scene);
    void DeleteCharacter(int32_t slot, const std::string& password);
    void LeaveGame();
    int32_t SelfProfession() const;                           // -1: unknown
    static inline std::optional<uint16_t> TestCreateScene;    // where all new characters begin
    static uint16_t AutoCreateVillage();

    Ref<ZelkNpc> PendingTalk;      // the player is on the way to it
    uint32_t DialogNpcCrid = 0;    // whose page is open
    static constexpr float TalkRange = 7.5f;
    int32_t TouchesSent = 0;
    Base::Refusal TalkTo(Ref<ZelkNpc> npc, bool serverNamed = false);    // now, or after a walk; named: also to who is no talker
    void SendTouch(const ZelkNpc& npc);
    void SelectDialog(int32_t index);
    void CloseDialog();
    void FaceForDialog(uint32_t npcCrid);
    void SendChat(const std::string& text, uint16_t channel);

    // ---- What the own character is about to do: ZelkGameClient.Errands.cpp
    Errand Doing = Errand::None;
    int32_t Errands = 0;    // begun so far: another number means another errand, if of the same name
    bool IsOn(Errand errand) const { return Doing == errand; }
    void Begin(Errand errand);     // whoever had it before finds another name, and gives up
    void GiveUp(Errand errand);    // unless it is on another one by now; the walk for it ends
    void StandStill();             // ends a walk, if there is one
    void HoldUp();                 // a cast makes it stand: it walks on afterwards
    bool OnTheWay() const;         // walks, or is held up

    // ---- Walking: ZelkGameClient.Walking.cpp. An order that isn't refused begins the errand.
    std::vector<Engine::Vec3> SentMoves;    // on this map
    int32_t MoveOrders = 0;                 // with stops; for checks
    int32_t RejectedLocally = 0;
    static constexpr uint32_t CannotWalkThere = 4182;                         // the text for it
    Base::Refusal RequestMoveTo(Errand errand, const Engine::Vec3& world);    // finds the way
    Base::Refusal RequestMoveAlong(Errand errand, const std::vector<Point>& legs);
    bool RequestKeyMove(Point target);    // straight there
    void StopKeyMove();
    void SendMove(Point p);
    void SendGateMove(float x, float z);

    bool InTheWorld() const;         // with a character that is ready
    bool CommandsBlocked() const;    // by an open window, or by death
    static bool TradeBlocksMove();

    // ---- The ground: ZelkGameClient.Ground.cpp
    bool IsWalkable(float x, float z) const;    // everything is, without a walk grid
    bool InWalkPocket(float x, float z) const;
    float TerrainHeightAt(float x, float z) const;
    float HeightAt(float x, float z) const;    // with bridges and stairs

    // ---- Taps and what is under them: ZelkGameClient.Picking.cpp
    using ScreenTap = std::function<bool(ZelkGameClient& client, Point screen)>;    // true: taken
    static inline ScreenTap CarriedItemTap;    // asked first, while an item hangs on the pointer
    static inline ScreenTap LookTap;
    std::function<bool(ZelkNpc& npc)> npcTapHandler;
    std::function<bool(ZelkAvatar& player, Point screen)> playerTapHandler;
    std::function<bool(Point screen)> worldTapHandler;
    int32_t MonsterSelectClicks = 0, MonsterAttackClicks = 0, MonsterDoubleClicks = 0;
    uint32_t SelectedPlayerCrid = 0;
    uint32_t ItemUseTargetCrid = 0xFFFFFFFF;

    Ref<ZelkNpc> PickNpc(Point screen) const;
    Ref<ZelkAvatar> PickPlayer(Point screen) const;    // never the own character
    std::optional<Engine::Vec3> TryPickGround(Point screen) const;
    bool IsHovered(const ZelkNpc& npc);

    // ---- The map: ZelkGameClient.Map.cpp
    int32_t SceneId = -1;
    std::string MapName;      // empty: none
    std::string MapSource;    // who knew it
    bool MapLoaded = false;
    float LoadProgress = 1;
    std::string LastWarning;
    std::string MapLabelLoaded;
    std::optional<Protocol::Game::EnterRoomInfo> LastEnterRoom;
    int32_t SameSceneJumps = 0, SameSceneLoadings = 0;
    static inline int32_t UnloadUnusedCount = 0;
    int32_t MapLoadGen() const { return _mapGen; }
    bool MapEntering() const;    // the loading screen is up
    Engine::Routine LoadMapThenAck(int32_t sceneId);

    Ref<Map::ZelkWalkGrid> Walk;
    std::shared_ptr<ZelkPathFinder> Paths;
    std::shared_ptr<ZelkWalkSurface> WalkSurface;

    static inline float MapBusyMax = 90;         // seconds after which a load counts as dead
    static inline float StaleOwnerGrace = 2;     // seconds after which a load of an older connection counts as dead
    static inline float CatalogReadyMax = 60;    // seconds to learn which maps can be fetched
    static inline int32_t MapLoadTries = 3;
    static inline float CatalogWaitMax = 10;    // for models and tables, once the server knows that the scene is loaded
    static bool UnloadUnusedOnMapChange();

    // ---- The map appears in batches, which grow while frames are short: ZelkGameClient.Reveal.cpp
    struct Kademe {
        struct Ground {
            Ref<Engine::Terrain> Terrain;
            bool Heightmap, TreesAndFoliage;    // whether it drew them
        };
        std::vector<Ref<Engine::Renderer>> R;
        std::vector<Ground> T;
        size_t Acilan = 0;    // how many of R are back
    };
    static inline float KademeHizli = 0.25f, KademeYavas = 1, KademeMax = 30;    // seconds
    static bool KademeAcik();
    static Kademe KademeGizle(const Ref<Engine::Scene>& scene);
    Engine::Routine KademeAc(std::shared_ptr<Kademe> k, std::function<bool()> stale);
    static int32_t KademeAdim(int32_t n, float kare);    // the next batch after a frame of so many seconds
    static void KademeHepsi(Kademe& k);

    // ---- Who is there: ZelkGameClient.Self.cpp, ZelkGameClient.Units.cpp, ZelkGameClient.Looks.cpp
    std::shared_ptr<Net::SoldierInitData> SelfInit;
    Ref<ZelkAvatar> Self;
    bool SelfReady = false;
    Base::OrderedMap<uint32_t, Ref<ZelkAvatar>> Others;
    Base::OrderedMap<uint32_t, Ref<Engine::Node>> Npcs;    // each with its ZelkNpc
    std::unordered_map<uint32_t, Point> SelfAttackPos;     // where the server has those who stand
    std::map<uint32_t, int32_t> MissingModels;             // how often each was missing
    Base::Event<ZelkNpc&> NpcSpawned;
    Ref<Engine::Node> WorldRoot();    // all of them stand below it
    Ref<ZelkNpc> FindNpc(uint32_t crid) const;
    Ref<ZelkAvatar> SpawnAvatar(uint32_t crid, const Net::SoldierInitData& init);
    Ref<ZelkNpc> SpawnNpc(uint32_t excelId, uint32_t art, std::shared_ptr<const Protocol::Game::FuncNpcInitData> init);

    enum class IdleDecision { Ignore, Stop, MoveAndStop };    // when the server stops the own character
    static IdleDecision SelfIdleDecision(Point local, Point server, bool skillPending);
    void SelfServerIdle(float x, float z);
    void MuRectify(const Net::ObjPosEvent& event, bool selected, bool moving);

    int32_t NpcMoves = 0, RemovedMonsters = 0;
    int32_t ServerSetPosCount = 0, ServerIdleCount = 0, MuRectifyCount = 0;
    int32_t NpcModels = 0, NpcCapsules = 0, NpcLabels = 0, NpcPending = 0, NpcLateModels = 0;

    void Wake() override;
    void Update() override;
    void Destroyed() override;
    void DebugDraw() override;    // a panel for developers: ZelkGameClient.Panel.cpp

private:
    struct Panel;
    void DrawLogin(Panel& panel);
    void DrawCharacters(Panel& panel);
    std::shared_ptr<Panel> _panel;

    // The connection
    void Queue(const NetCommand& command) const;    // on the connection, if there is one
    void PassOn(const NetEvent& event);
    void NetHandlerError(const std::string& where, const NetEvent& event, const std::exception_ptr& error);
    void ApplyAddress() const;    // from the command line
    void DrainEvents();
    void OnFocus(bool gained);

    const Net::CharSlot* FindSlot(int32_t slot) const;
    Base::Refusal WalkTo(const Ref<ZelkNpc>& npc);
    void FollowPendingTalk();
    Base::Refusal WhyNoMove() const;
    void Follow(Errand errand, const std::vector<Point>& legs);
    void WalkOn();
    void TakeTap();
    void ClickMonster(const Ref<ZelkNpc>& npc);
    void ClickTalker(const Ref<ZelkNpc>& npc);
    void ClickWorld(Point screen);

    // What events do: ZelkGameClient.Events.cpp, .Map.cpp, .Self.cpp, .Units.cpp
    void OnNetCore(const NetEvent& event);
    void OnPhase(const Net::PhaseEvent& event);
    void OnCharList(const Net::CharListEvent& event);
    void OnDeleted(const Net::DeleteCharResultEvent& event);
    void OnCreated(const Net::CreateCharResultEvent& event);
    void OnMove(const Net::ObjMoveEvent& event);
    void OnRemoved(const Net::ObjRemovedEvent& event);
    void OnEnterRoom(const Net::EnterRoomEvent& event);
    void OnSelf(const Net::SelfObjectEvent& event);
    void OnOtherPlayer(const Net::PlayerObjectEvent& event);
    void OnNpc(const Net::NpcObjectEvent& event);
    void OnPos(const Net::ObjPosEvent& event);
    void OnSelfWaypoint(ZelkAvatar& self, std::optional<Point> next);
    void ForgetOthers();

    // The map
    struct MapLoad;
    struct MapLock {    // of the load that is at work
        double Since;
        int32_t Gen;
        std::shared_ptr<Net::ZelkNetClient> Net;
    };
    Engine::Routine TakeMapLock(std::shared_ptr<MapLoad> load);
    void FindMap(const std::shared_ptr<MapLoad>& load);
    Engine::Routine UnloadMap(std::shared_ptr<MapLoad> load);
    Engine::Routine LoadMap(std::shared_ptr<MapLoad> load);
    Engine::Routine WaitForContent(std::shared_ptr<MapLoad> load);
    Engine::Routine LoadScene(std::shared_ptr<MapLoad> load);
    Engine::Routine FetchScene(std::shared_ptr<MapLoad> load);
    void BindMap();
    void BindPaths();
    Engine::Routine ShowMap(std::shared_ptr<MapLoad> load);
    Engine::Routine LoadMapContent(int32_t gen, std::string map);
    void MapLoadFailed(const std::string& map);
    void OncelikGuvenli(std::string_view where);    // no load leaves the others in its wake
    static void ShowGround(Kademe& k);
    static void Show(Kademe& k, size_t until);

    std::shared_ptr<Net::ZelkNetClient> _net;    // null: there is no connection
    Net::Stay _stay;
    std::unordered_map<std::string, int32_t> _failures;
    Point _talkTap;
    double _talkTapAt = -1;              // when somebody to talk to was last clicked there
    std::optional<int> _verticalSync;    // as it was before the window lost the focus
    Ref<Engine::Node> _worldRoot;
    Ref<Engine::Terrain> _terrain;
    Ref<Engine::Scene> _mapScene;
    std::optional<MapLock> _mapLock;
    std::optional<double> _unloadSince;    // of a map whose assets are still there: an overtaken load leaves them to the next
    int32_t _mapGen = 0;                   // grows with every load and every cleared world: older loads are then of no use
    Ref<ZelkNpc> _hovered;
    int64_t _hoverFrame = -1;
    Point _goal;             // of the last walk
    bool _heldUp = false;    // the errand waits until he can walk again
};

}
