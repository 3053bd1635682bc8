/*
 * Marks on the radar what is around the player: monsters, NPCs, other players, teammates and
 * relive points. In every third frame LateUpdate takes a disc and walks the client's units and
 * players, then the relive points, then the team; Put gives whoever is to be seen a mark from a
 * pool, and the marks left over are switched off. What takes a search to learn about a unit or
 * player is kept for a while in _known, by crid. Collect and CollectTeam run the same walks into a
 * list instead of onto the radar.
 */
#include "UI/Hud/ZelkW5RadarObjs.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelivePoints.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/SceneId.h"
#include "Protocol/Game/World/FuncNpcInitData.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Quests/ZelkW5NpcRank.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkAvatar;
using Game::ZelkNpc;

namespace {

// Keys tell marks apart across all sources. A crid has 32 bits, so units and players stay below
// 2^32, relive points count up from there, and teammates have bit 33. A teammate without a crid
// goes by Gid + 2^28: Gid 5 gives 268435461 below that bit.
constexpr uint64_t RelivePointKeys = 1ull << 32, TeammateKeys = 1ull << 33, WithoutCrid = 1ull << 28;

const UiPart radarObjsPart = OnRadar<ZelkW5RadarObjs>();

bool Fresh(double since)
{
    // A time that lies ahead of the clock counts as stale too, else such an entry would be kept
    // until the clock had caught up.
    const float age = float(Engine::Time::Unscaled() - since);
    return age >= 0 && age < ZelkW5RadarObjs::ClassifySeconds;
}

bool NamesAreSecret(int32_t scene) { return scene == Game::ZelkBattleScenes::ABattleScene(); }

}

const Color ZelkW5RadarObjs::White = Color::Of(244, 244, 244), ZelkW5RadarObjs::Blue = Color::Of(79, 168, 255),
            ZelkW5RadarObjs::Red = Color::Of(224, 58, 44), ZelkW5RadarObjs::Yellow = Color::Of(255, 216, 58),
            ZelkW5RadarObjs::LightGreen = Color::Of(124, 240, 106);

Ref<ZelkW5RadarObjs> ZelkW5RadarObjs::Build(const Ref<ZelkW5HudRadar>& hud)
{
    const Ref<ZelkW5RadarObjs> layer = Make<ZelkW5RadarObjs>(hud, "RadarNesne", "[W5-RADAR-NESNE]");
    if (!layer)
        return {};
    layer->_bossSprite = ZelkLayouts::SpriteOf("RADAR_DLG", "PIC_BOSS");
    // Without a client the layer stands but shows nothing, and Collect and CollectTeam add
    // nothing.
    if (const Ref<ZelkGameUi> ui = ZelkGameUi::Bul())
        layer->_client = ui->client;
    return layer;
}

// ---- who gets which mark

Vec2 ZelkW5RadarObjs::Offset(Vec2 world, Vec2 centre, float viewMeters, float diameter, bool& inside)
{
    // With viewMeters at 0 or less the offset is zero, which counts as inside.
    const RadarDisc disc{centre, viewMeters, diameter};
    inside = disc.Holds(disc.Offset(world));
    return disc.Offset(world);
}

ZelkW5RadarObjs::Kind ZelkW5RadarObjs::UnitKind(bool monster, bool dead, bool /*pet*/, bool ghost, bool radarVip,
                                                int32_t radarIcon, int32_t bossType, bool hideMonsters, bool hideNpcs)
{
    constexpr int32_t noIcon = -1, bossIcon = 10, lastShopIcon = 12;
    // Only one of the two settings applies to a unit, and a unit that isn't a monster goes by the
    // one for NPCs.
    if (radarIcon == noIcon || dead || ghost || radarVip || (monster ? hideMonsters : hideNpcs))
        return ZelkW5RadarObjs::Kind::None;
    // For monsters the icon's number no longer matters here; a bossType of -1 means an ordinary
    // one.
    if (monster)
        return bossType != -1 ? ZelkW5RadarObjs::Kind::Boss : ZelkW5RadarObjs::Kind::Monster;
    // 10 lies within the range of shops, so it has to be asked for first. Icon 3 is a shop; 0 and
    // 13 are plain NPCs.
    return radarIcon == bossIcon                         ? ZelkW5RadarObjs::Kind::Boss
           : radarIcon >= 1 && radarIcon <= lastShopIcon ? ZelkW5RadarObjs::Kind::Shop
                                                         : ZelkW5RadarObjs::Kind::Npc;
}

ZelkW5RadarObjs::Kind ZelkW5RadarObjs::PlayerKind(bool teammate, bool hidden, bool dead, bool isFriend, bool enemy,
                                                  bool hidePlayers)
{
    // Teammates get none here because EachTeammate marks them; otherwise they would be there
    // twice. Who is on both lists shows as a friend.
    return teammate || hidden || dead || hidePlayers ? ZelkW5RadarObjs::Kind::None
           : isFriend                                ? ZelkW5RadarObjs::Kind::Friend
           : enemy                                   ? ZelkW5RadarObjs::Kind::Enemy
                                                     : ZelkW5RadarObjs::Kind::Stranger;
}

bool ZelkW5RadarObjs::IsMonster(const Ref<ZelkNpc>& npc)
{
    constexpr int32_t playersSide = 1;
    // Pets and units on the players' side count as NPCs, for their mark as well as for the setting
    // that hides them.
    return npc && npc->isMonster && !npc->isPet && npc->gameSide != playersSide;
}

const ZelkW5RadarObjs::Known& ZelkW5RadarObjs::Unit(uint32_t crid, const Node& node, int32_t scene)
{
    Known& known = _known[crid];
    // The node is compared as well, because a crid may have come to stand for another one. An
    // entry without an NPC is never taken as known, so the search is repeated on each visit.
    if (Fresh(known.At) && known.Npc && &known.Npc->MyNode() == &node)
        return known;
    // The whole entry is replaced, so that an old Boss or Vip doesn't outlive its reason: both are
    // set below only if they apply.
    known = {.At = Engine::Time::Unscaled(), .Npc = node.Find<ZelkNpc>()};
    if (IsMonster(known.Npc))
        known.Boss = ZelkW5NpcRank::BossType(known.Npc->excelId);
    if (const auto* const services = Systems::Running<Game::ZelkRadarVip>())
        if (const auto listed = services->Vips.find(scene); listed != services->Vips.end())
            known.Vip = std::ranges::count(listed->second, int32_t(crid), &Game::ZelkRadarVipInfo::Erid) > 0;
    return known;
}

const ZelkW5RadarObjs::Known& ZelkW5RadarObjs::Player(uint32_t crid, const ZelkAvatar& avatar)
{
    constexpr int32_t friends = 0, enemies = 1;
    Known& known = _known[crid];
    // Within ClassifySeconds the old answer stands, so a change of team or of the lists shows on
    // the radar with that delay.
    if (Fresh(known.At))
        return known;
    auto* const team = Systems::Running<Social::ZelkTeam>();
    // Friends and enemies are looked up by name; a player whose name is empty is neither.
    auto* const lists = avatar.displayName.empty() ? nullptr : Systems::Running<Social::ZelkFriends>();
    return known = {.At = Engine::Time::Unscaled(),
                    .Member = team && team->IsMemberCrid(crid),
                    .Friend = lists && lists->FindByName(avatar.displayName, friends),
                    .Enemy = lists && lists->FindByName(avatar.displayName, enemies)};
}

void ZelkW5RadarObjs::EachInView(int32_t scene, Hiding hiding, const Visit& visit)
{
    constexpr bool ghost = false, hidden = false;    // those are not in view
    // Entries of those who left are not removed one by one. With 10 units and 20 players the limit
    // is 2 * 30 + 64 = 124, and the 125th entry empties the map, which costs no more than new
    // lookups. It has to happen before the walk, since Unit and Player hand out references into
    // the map.
    if (_known.Count() > 2 * (_client->Npcs.Count() + _client->Others.Count()) + 64)
        _known.Clear();
    for (const auto& [crid, node] : _client->Npcs) {
        const Known* const known = node ? &Unit(crid, *node, scene) : nullptr;
        if (!known || !known->Npc)
            continue;
        const ZelkNpc& npc = *known->Npc;
        // A unit without spawnInit gets icon 0, which makes it a plain NPC unless it is a monster.
        const ZelkW5RadarObjs::Kind kind =
            UnitKind(IsMonster(known->Npc), npc.dead, npc.isPet, ghost, known->Vip,
                     npc.spawnInit ? npc.spawnInit->RadarIconType : 0, known->Boss, hiding.Monsters, hiding.Npcs);
        if (kind != ZelkW5RadarObjs::Kind::None)
            visit(kind, crid, crid, known->Npc, npc.Pos2(), npc.displayName);
    }
    // In such a scene players keep their marks, but with an empty name. The name is passed on as a
    // view, so a visitor that keeps it must copy it.
    const bool secret = !_client->Others.Empty() && NamesAreSecret(scene);
    for (const auto& [crid, avatar] : _client->Others) {
        if (!avatar)
            continue;
        const Known& known = Player(crid, *avatar);
        if (const ZelkW5RadarObjs::Kind kind =
                PlayerKind(known.Member, hidden, avatar->Dead(), known.Friend, known.Enemy, hiding.Players);
            kind != ZelkW5RadarObjs::Kind::None)
            visit(kind, crid, crid, nullptr, avatar->Pos2(), secret ? std::string_view() : avatar->displayName);
    }
}

/// Where the player sees them, else where the server last told.
void ZelkW5RadarObjs::EachTeammate(int32_t shown, int32_t own, const Visit& visit) const
{
    const auto* const team = Systems::Running<Social::ZelkTeam>();
    if (!team)
        return;
    for (const Social::ZelkTeamMember& member : team->Members) {
        // The player is left out by Gid and by crid. A crid of 0 means that none is known, so it
        // is never compared.
        if (member.Gid == team->SelfGid() || (member.Crid != 0 && member.Crid == Systems::OwnLink()->SelfCrid))
            continue;
        // An avatar in view counts only if the scene shown is the player's own. For another scene,
        // only a position told by the server for that scene will do.
        const Ref<ZelkAvatar>* const seen = shown == own && member.Crid != 0 ? _client->Others.Find(member.Crid) : nullptr;
        const bool inView = seen && *seen;
        if (inView || (member.HasPos && Protocol::Game::SceneId{member.SceneRaw}.Phy() == shown))
            visit(ZelkW5RadarObjs::Kind::Teammate, TeammateKeys | (member.Crid != 0 ? member.Crid : member.Gid + WithoutCrid),
                  member.Crid, nullptr, inView ? (*seen)->Pos2() : Vec2{float(member.X), float(member.Z)},
                  NamesAreSecret(own) ? std::string_view() : member.Name);
    }
}

namespace {

// The list is held by reference and must outlive the visitor. Entries are added to what is there
// already, and the name is copied because the view needn't last.
auto Listing(std::vector<ZelkW5RadarObjs::Seen>& into)
{
    return [&into](ZelkW5RadarObjs::Kind kind, uint64_t, uint32_t crid, const Ref<ZelkNpc>& npc, Vec2 pos,
                   std::string_view name) { into.push_back({kind, crid, npc, pos, std::string(name)}); };
}

}

void ZelkW5RadarObjs::Collect(int32_t scene, bool hidePlayers, bool hideMonsters, bool hideNpcs, std::vector<Seen>& into)
{
    if (_client)
        EachInView(scene, {hidePlayers, hideMonsters, hideNpcs}, Listing(into));
}

void ZelkW5RadarObjs::CollectTeam(int32_t shown, int32_t own, std::vector<Seen>& into) const
{
    if (_client)
        EachTeammate(shown, own, Listing(into));
}

// ---- the marks

void ZelkW5RadarObjs::LateUpdate()
{
    using Settings::ZelkSettings::GetBool;
    if (!_hud)
        return MyNode().Destroy();
    constexpr int64_t every = 3;    // frames: in that time nobody gets on by a pixel
    // This comes before _used is reset: in the frames between, the marks, Shown and the disc stay
    // as they were.
    if (Engine::Time::Frame() % every != 0)
        return;
    _used = 0;
    // Without a disc or a client _used stays 0, and the loop below switches off every mark.
    if (const std::optional<RadarDisc> disc = RadarDisc::Of(); disc && _client) {
        const int32_t scene = Scene(SceneHook);
        const Visit put = [this](auto&&... seen) { Put(seen...); };
        // Put measures against _disc, so it must be set before the first walk.
        _disc = *disc;
        EachInView(scene, {GetBool("ui_HidePlayerRadarMark"), GetBool("ui_HideMonsterRadarMark"), GetBool("ui_HideNPCRadarMark")},
                   put);
        // Points and text are fetched once per scene, but anew in each pass while Override is set.
        if (std::exchange(_reliveScene, scene) != scene || World::ZelkRelivePoints::Override) {
            _relivePoints = World::ZelkRelivePoints::ForScene(scene);
            _reliveText = ZelkW5Wording::Text(ReliveTip).Shown();
        }
        for (size_t i = 0; i < _relivePoints.size(); i++)
            Put(ZelkW5RadarObjs::Kind::Relive, RelivePointKeys + i, 0, nullptr, _relivePoints[i], _reliveText);
        // The scene shown is the player's own here, so a teammate in view is placed by the avatar.
        EachTeammate(scene, scene, put);
    }
    // From _used on nobody has claimed a mark in this pass. Those with NoKey were put away
    // earlier; the others let go of their NPC and become free for any key.
    for (size_t i = _used; i < Marks.size(); i++)
        if (ZelkW5RadarObjs::Mark& idle = *Marks[i]; idle.key != NoKey) {
            idle.rect->SetActive(idle.shown = false);
            idle.npc = nullptr;
            idle.crid = 0;
            idle.key = NoKey;
        }
    // The marks in use are the first ones in Marks; MarkOf and Count rely on that and look no
    // further than Shown.
    Shown = int32_t(_used);
}

void ZelkW5RadarObjs::Put(ZelkW5RadarObjs::Kind kind, uint64_t key, uint32_t crid, const Ref<ZelkNpc>& npc, Vec2 pos,
                          std::string_view name)
{
    constexpr float arrowFromRim = 7, leastStep = 0.5f;    // what is less can't be seen, and each step paints the mark anew
    const Vec2 offset = _disc.Offset(pos);
    const bool far = !_disc.Holds(offset);
    // Only teammates are shown beyond the rim, as an arrow near it that points their way.
    if (far && kind != ZelkW5RadarObjs::Kind::Teammate)
        return;
    ZelkW5RadarObjs::Mark& mark = Take(key);
    StyleMark(mark, far ? ZelkW5RadarObjs::Kind::TeammateFar : kind, _disc.MarkScale(), _bossSprite);
    // Set in each pass, as the mark may have served another kind before.
    if (ZelkW5Mobil::On())    // a finger there means the map beside them
        mark.rect->Find<Button>()->SetInteractable(kind != ZelkW5RadarObjs::Kind::Relive
                                                   && kind != ZelkW5RadarObjs::Kind::Teammate);
    mark.crid = crid;
    mark.npc = npc;
    if (mark.name != name)
        mark.name = name;
    // mark.at changes only together with the position, so small steps add up: at 0.2 a pass the
    // mark moves on the third, when 0.6 is reached. A mark that was hidden is placed in any case,
    // before it is shown.
    if (const Vec2 at = far ? _disc.Within(offset, arrowFromRim) : offset; !mark.shown || (at - mark.at).Length() > leastStep)
        mark.rect->SetPosition(mark.at = at);
    if (!std::exchange(mark.shown, true))
        mark.rect->SetActive(true);
    if (far)
        RadarDisc::PointOutwards(*mark.arrow, offset);
}

/// Everybody comes in the order of the frame before, so the right mark is nearly always the next one.
ZelkW5RadarObjs::Mark& ZelkW5RadarObjs::Take(uint64_t key)
{
    // Worked out anew on each call, because emplace_back may move the vector's contents and _used
    // grows.
    const auto unused = [this] { return Marks.begin() + ptrdiff_t(_used); };
    auto found = std::ranges::find(unused(), Marks.end(), key, &ZelkW5RadarObjs::Mark::key);
    // Next choice is an idle mark, and only then a new one. A mark that still has another key is
    // left alone, since its owner may yet come in this pass.
    if (found == Marks.end())
        found = std::ranges::find(unused(), Marks.end(), NoKey, &ZelkW5RadarObjs::Mark::key);
    if (found == Marks.end()) {
        ZelkW5RadarObjs::Mark* const mark = Marks.emplace_back(NewMark(_layer, _bossSprite, int32_t(Marks.size()))).get();
        // The raw pointer stays good: Marks holds shared pointers, so growing or rotating it moves
        // those and not the marks. The tip reads the name when asked, and thus follows a mark to
        // its next owner.
        HudTips::Tip(mark->rect, [mark] { return mark->name; });
        MakeClickable(mark->rect, [this, mark] { Click(*mark); });
        found = Marks.end() - 1;
    }
    // Brings the mark to the end of those in use and keeps the order of the rest: with one in use,
    // A B C D becomes A D B C when D is wanted.
    std::rotate(unused(), found, found + 1);
    Marks[_used]->key = key;
    return *Marks[_used++];
}

std::shared_ptr<ZelkW5RadarObjs::Mark> ZelkW5RadarObjs::NewMark(const Ref<Box>& layer, const std::shared_ptr<Sprite>& bossSprite,
                                                                int32_t index)
{
    // Every mark gets the parts for all kinds, and StyleMark picks which are seen, so a mark can
    // change its kind without being rebuilt.
    const auto mark = std::make_shared<ZelkW5RadarObjs::Mark>();
    mark->rect = Square(Base::Format("Nesne{0}", index), layer, 8);
    mark->edge = Disc(mark->rect, Th().ink);
    mark->edge->PointerTarget = true;
    mark->core = Disc(Inset("Ic", mark->rect, 1.5f), {});
    mark->ring = Hoop(Inset("Halka", mark->rect, 1), 70, Th().goldHi);
    mark->boss = Icon(Stretch("Boss", mark->rect), bossSprite);
    mark->arrow = Square("Ok", mark->rect, 12);
    Caption(Stretch("Glif", mark->arrow), "▲", {.size = 12, .color = LightGreen, .align = Align::Midline});
    return mark;
}

void ZelkW5RadarObjs::StyleMark(ZelkW5RadarObjs::Mark& mark, ZelkW5RadarObjs::Kind kind, float scale,
                                const std::shared_ptr<Sprite>& bossSprite)
{
    // Colours, sizes and parts depend on the kind, so a mark that keeps its kind is not painted
    // anew.
    if (std::exchange(mark.kind, kind) == kind)
        return;
    const bool pictured = kind == ZelkW5RadarObjs::Kind::Boss && bossSprite, shop = kind == ZelkW5RadarObjs::Kind::Shop;
    // A boss without a sprite falls back to a red dot. A relive point shows none of the parts; its
    // mark is there for the tip.
    const bool dot = !pictured && kind != ZelkW5RadarObjs::Kind::Relive && kind != ZelkW5RadarObjs::Kind::TeammateFar;
    // At scale 1 a shop measures 14.3, a relive point 12 and a dot 7. A dot's 2 are not scaled: at
    // scale 2 it measures 12.
    const float size = pictured                                ? std::max(8.0f, bossSprite->Size().X * scale)
                       : shop                                  ? 26 * 0.55f * scale
                       : kind == ZelkW5RadarObjs::Kind::Relive ? 12 * scale
                                                               : 5 * scale + 2;
    // A shop of 14.3 gets an inset of about 4.6, which leaves a core of about 5.1 within the ring.
    const float inset = shop ? 0.32f * size : 1.5f;
    mark.rect->SetSize({size, size});
    // Made unseen rather than switched off, because the edge is the part that NewMark set to take
    // the pointer.
    mark.edge->SetColor(dot ? Th().ink : Unseen);
    mark.core->Box().Stretch(inset, inset, inset, inset);
    mark.core->SetColor([&] {
        switch (kind) {
        case ZelkW5RadarObjs::Kind::Shop: return Th().gold;
        case ZelkW5RadarObjs::Kind::Teammate: return LightGreen;
        case ZelkW5RadarObjs::Kind::Friend: return Blue;
        case ZelkW5RadarObjs::Kind::Boss:
        case ZelkW5RadarObjs::Kind::Enemy:
        case ZelkW5RadarObjs::Kind::Monster: return Red;
        case ZelkW5RadarObjs::Kind::Npc:
        case ZelkW5RadarObjs::Kind::Mine: return Yellow;
        default: return White;
        }
    }());
    mark.core->MyNode().SetActive(dot);
    mark.ring->MyNode().SetActive(shop);
    mark.boss->MyNode().SetActive(pictured);
    mark.arrow->SetActive(kind == ZelkW5RadarObjs::Kind::TeammateFar);
}

void ZelkW5RadarObjs::Click(const ZelkW5RadarObjs::Mark& mark)
{
    const bool player = mark.kind == ZelkW5RadarObjs::Kind::Stranger || mark.kind == ZelkW5RadarObjs::Kind::Friend
                        || mark.kind == ZelkW5RadarObjs::Kind::Enemy;
    // Alt comes first, so that it means the radar for every kind of mark; the mark's position
    // tells where on the disc it was.
    if (AltHeld()) {
        _hud->RadarAltClick(mark.rect->Position().X, mark.rect->Position().Y, _hud->RadarDiameter());
    } else if (player && mark.crid != 0 && ZelkW5PlayerMenuUi::Instance) {
        ZelkW5PlayerMenuUi::Instance->Select(mark.crid);
        PlayerSelects++;
    } else if (mark.npc && _client && _client->combat) {
        _client->combat->SelectTarget(mark.npc);
    }
}

std::shared_ptr<ZelkW5RadarObjs::Mark> ZelkW5RadarObjs::MarkOf(uint32_t crid) const
{
    // A crid of 0 is not unique, since all relive points have it. The mark returned may stand for
    // somebody else after a later pass.
    const auto end = Marks.begin() + Shown, found = std::ranges::find(Marks.begin(), end, crid, &ZelkW5RadarObjs::Mark::crid);
    return found != end ? *found : nullptr;
}

int32_t ZelkW5RadarObjs::Count(ZelkW5RadarObjs::Kind kind) const
{
    // Teammates beyond the rim count as TeammateFar, not as Teammate.
    return int32_t(std::ranges::count(Marks.begin(), Marks.begin() + Shown, kind, &ZelkW5RadarObjs::Mark::kind));
}

}
