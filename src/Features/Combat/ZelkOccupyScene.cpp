/*
 * Colours the name plates by guild relation while the scene is one of FbScenes, and rules there
 * which monsters may be touched. LateUpdate drives it: it finds the client, lets Switch turn the
 * mode on or off, then paints avatars and monsters through PlateOf and Paint. Corps ids come from
 * the hooks when these are set, otherwise from the guild and occupy modules. The colour a plate
 * had before is remembered in _plates, so that Switch can put it back on leaving.
 */
#include "Features/Combat/ZelkOccupyScene.h"

#include "Base/Text.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkOccupy.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"
#include "Game/Units/ZelkLabel.h"

namespace Zelk::Game {

using Engine::Ref;
using Engine::Ui::Markup;
using Rel = ZelkOccupyScene::Rel;

namespace {

const Engine::StartHook occupySceneHook("ZelkOccupyScene", Engine::Wave::AfterFirstScene, &ZelkOccupyScene::Boot);

constexpr std::string_view TagStart = "<color=#";
constexpr std::string_view Heads[] = {"<color=#B8CE00>", "<color=#D2A9AA>", "<color=#87AFDB>"};    // by relation

/// The colour tag that the text begins with; empty: none.
std::string_view FirstColor(std::string_view text)
{
    if (!text.starts_with(TagStart))
        return {};
    // A tag with six digits is 15 characters long. Without an end the digits value is meaningless,
    // which is why end is tested first.
    const size_t end = text.find_first_not_of("0123456789ABCDEFabcdef", TagStart.size()), digits = end - TagStart.size();
    return end != text.npos && text[end] == '>' && digits >= 6 && digits <= 8 ? text.substr(0, end + 1) : std::string_view();
}

const Systems::ZelkSystemSet* Modules() { return Systems::ZelkSystems::Modules(); }

uint32_t OwnCorps()
{
    return ZelkOccupyScene::SelfCorpsHook ? ZelkOccupyScene::SelfCorpsHook()
           : Modules()                    ? Modules()->Guild->CorpsId
                                          : ZelkOccupyScene::None;
}

uint32_t DefendingCorps()
{
    return ZelkOccupyScene::DefendHook ? ZelkOccupyScene::DefendHook()
           : Modules()                 ? Modules()->Occupy->DefendCorps
                                       : ZelkOccupyScene::None;
}

uint32_t CorpsOf(uint32_t crid)
{
    if (ZelkOccupyScene::CorpsHook)
        return ZelkOccupyScene::CorpsHook(crid);
    return Modules() && Modules()->Guild->Others.contains(crid) ? Modules()->Guild->Others.at(crid).CorpsId
                                                                : ZelkOccupyScene::None;
}

}

void ZelkOccupyScene::Boot()
{
    if (Instance)
        return;
    const Ref<Engine::Node> node = Engine::Node::Create("IsgalSahnesi");
    node->SurviveSceneLoads();
    node->Add<ZelkOccupyScene>();
}

// ---- the rules

bool ZelkOccupyScene::IsOccupyScene(int32_t scene) { return std::ranges::count(FbScenes, scene) > 0; }
Rel ZelkOccupyScene::PlateRelation(uint32_t own, uint32_t other, bool funcNpc)
{
    // Passing true for both players leaves the defender out of it: two different corps come out
    // Opposed even when both are attacking.
    return Relation(own, other, true, funcNpc, None);
}

Engine::Color ZelkOccupyScene::PlateColor(Rel rel, bool player)
{
    // Both lists and Heads are indexed by the relation, so all three have to keep the order
    // Neutral, Opposed, Allied.
    constexpr Engine::Color players[] = {NeutralPlayer, OpposedPlayer, AlliedPlayer};
    constexpr Engine::Color monsters[] = {NeutralMonster, OpposedMonster, AlliedMonster};
    return (player ? players : monsters)[size_t(rel)];
}

std::optional<Rel> ZelkOccupyScene::PlayerRelation(int32_t scene, uint32_t otherCrid)
{
    return IsOccupyScene(scene) ? std::optional(PlateRelation(OwnCorps(), CorpsOf(otherCrid), false)) : std::nullopt;
}

Rel ZelkOccupyScene::Relation(uint32_t c1, uint32_t c2, bool bothPlayers, bool anyFuncNpc, uint32_t defend)
{
    // Two sides without a corps are Neutral to each other; if just one has none they are Opposed,
    // unless a FUNC_NPC is involved.
    if (c1 == None || c2 == None)
        return anyFuncNpc || c1 == c2 ? Rel::Neutral : Rel::Opposed;
    if (c1 == c2)
        return Rel::Allied;
    // With corps 7 defending, 7 and 3 are Opposed, while 3 and 5 are Allied unless both are
    // players.
    return bothPlayers || c1 == defend || c2 == defend ? Rel::Opposed : Rel::Allied;    // attackers stand together
}

bool ZelkOccupyScene::CanAttackInOccupy(uint32_t defend, uint32_t c1, uint32_t c2)
{
    return Relation(c1, c2, false, false, defend) == Rel::Opposed;
}

bool ZelkOccupyScene::Touch(Rel rel, int32_t gameSide, bool taskGuard, bool pet)
{
    return rel != Rel::Opposed && gameSide != -1 && !taskGuard && !pet;
}

std::optional<bool> ZelkOccupyScene::NpcTouch(const ZelkNpc& npc) const
{
    if (!_on)
        return std::nullopt;
    const Rel rel = Relation(OwnCorps(), CorpsOf(npc.crid), false, npc.actorType == "FUNC_NPC", DefendingCorps());
    return npc.isMonster && Touch(rel, npc.gameSide, npc.taskGuard, npc.isPet);
}

// ---- the names

std::string ZelkOccupyScene::PlateHex(const Ref<Engine::Ui::WorldLabel>& text)
{
    const std::string_view tag = text ? FirstColor(text->Text()) : "";
    return tag.empty() ? "" : Base::ToUpper(tag.substr(TagStart.size(), 6));
}

int32_t ZelkOccupyScene::SceneNow() const { return SceneHook ? SceneHook() : _client->SceneId; }

void ZelkOccupyScene::Refresh()
{
    _nextFind = _nextCheck = 0;
    LateUpdate();
}

void ZelkOccupyScene::LateUpdate()
{
    constexpr float findEvery = 1, checkEvery = 0.2f;
    const double now = Engine::Time::Unscaled();
    // The search runs at most once a second, by unscaled time, so that a slowed or paused game
    // doesn't hold it up.
    if (!_client && now >= _nextFind) {
        _nextFind = now + findEvery;
        _client = Engine::FindAny<ZelkGameClient>();
    }
    // Outside the mode the scene is looked at every 0.2 seconds. Inside it the work is done on
    // each call, so a text rewritten elsewhere soon gets its colour back.
    if (!_on && now < _nextCheck)
        return;
    _nextCheck = now + checkEvery;
    Switch(_client && IsOccupyScene(SceneNow()));
    if (!_on)
        return;

    Painted = 0;
    const uint32_t own = OwnCorps();
    EachAvatar(*_client, [&](ZelkAvatar& avatar) {
        const uint32_t corps = &avatar == _client->Self.Get() ? own : CorpsOf(avatar.crid);
        Paint(PlateOf(avatar.crid, avatar.MyNode()), PlateRelation(own, corps, false));
    });
    for (const auto& [crid, node] : _client->Npcs)
        if (Plate* plate = node ? &PlateOf(crid, *node) : nullptr; plate && plate->Npc)
            Paint(*plate, PlateRelation(own, CorpsOf(crid), plate->Npc->actorType == "FUNC_NPC"));
    // Clearing waits until the list is more than twice what was painted, such as 81 plates for 40,
    // which spares a full pass in most frames.
    if (_plates.size() > 2 * size_t(Painted))
        std::erase_if(_plates, [](const auto& entry) { return !entry.second.Owner; });
}

ZelkOccupyScene::Plate& ZelkOccupyScene::PlateOf(uint32_t crid, Engine::Node& owner)
{
    Plate& plate = _plates[crid];
    // An id may come back with another node; the plate is then rebuilt, and the old colour is
    // forgotten with it.
    if (plate.Owner.Get() != &owner || !plate.Text) {
        const Ref<ZelkNpc> npc = owner.Find<ZelkNpc>();
        const Ref<ZelkLabel> label = npc ? npc->label : owner.FindBelow<ZelkLabel>(true);
        plate = {&owner, npc, label ? label->text : nullptr, std::nullopt};
    }
    return plate;
}

void ZelkOccupyScene::Paint(Plate& plate, Rel rel)
{
    if (!plate.Text)
        return;
    Painted++;
    const std::string_view wanted = Heads[size_t(rel)];
    if (plate.Text->Text().starts_with(wanted))
        return;
    // The result is set as markup, so a plain name has to be escaped, or an angle bracket in it
    // could be read as a tag.
    const std::string text = plate.Text->Rich() ? plate.Text->Text() : Markup::Escape(plate.Text->Text());
    const std::string_view tag = FirstColor(text);
    if (!plate.Original || !std::ranges::count(Heads, tag))    // one of our own is no colour to go back to
        plate.Original = tag;
    // A leading colour tag is swapped and its closing one kept; a text without a leading tag gets
    // both.
    plate.Text->SetText(Markup::Trusted(std::string(wanted) + text.substr(tag.size()) + (tag.empty() ? "</color>" : "")));
}

void ZelkOccupyScene::Switch(bool on)
{
    if (std::exchange(_on, on) == on)
        return;
    if (on) {
        ZelkNpc::TouchRule = [this](const ZelkNpc& npc) { return NpcTouch(npc); };
        return;
    }
    ZelkNpc::TouchRule = nullptr;
    // The exchange empties the list before the texts are restored. A text that no longer begins
    // with a colour has been replaced meanwhile and stays as it is.
    for (const auto& [crid, plate] : std::exchange(_plates, {}))
        if (const size_t tag = plate.Text && plate.Original ? FirstColor(plate.Text->Text()).size() : 0; tag > 0)
            plate.Text->SetText(Markup::Trusted(*plate.Original + plate.Text->Text().substr(tag)));
}

}
