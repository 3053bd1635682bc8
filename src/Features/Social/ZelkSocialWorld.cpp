/*
 * Keeps a marker with a tag and two bars above the name of team members whose avatars are in the
 * scene, and gives the mail and dungeon systems their view of the player's money and level.
 * LateUpdate first stamps a marker with the current frame for the members it can show, then
 * destroys those without that stamp. So leaving the team, going out of view or losing the name
 * label needs no handling of its own. Markers are built on first need and afterwards only get new
 * text and bar lengths.
 */
#include "Features/Social/ZelkSocialWorld.h"

#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"

namespace Zelk::Social {

using namespace Engine;
using Systems::ZelkSystems;
using Ui::Markup;

namespace {

constexpr float BarWidth = 3.4f, BarHeight = 0.22f;

const std::shared_ptr<Material>& BarMaterial()
{
    // One material serves all bars, and their colours travel in property blocks instead. It is
    // held through a reference to a heap object that isn't destroyed at exit, so it doesn't depend
    // on the order in which statics are torn down.
    static const auto& material = *new auto([] {
        constexpr int afterTheNames = 4001;    // queue
        const auto made = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
        made->Name = "Zelk takım çubuğu";
        made->SetQueue(afterTheNames);
        return made;
    }());
    return material;
}

Ref<Node> Quad(const Ref<Node>& parent, const char* name, const Color& color, const Vec3& position, const Vec3& scale)
{
    const Ref<MeshRenderer> quad = MeshRenderer::Create(name, Mesh::Square(), BarMaterial(), parent);
    quad->CastShadows = Renderer::Shadows::Off;
    quad->ReceiveShadows = false;
    PropertyBlock block;
    // The colour is set under both names and stays with this quad; writing it to the shared
    // material would recolour the other bars.
    block.SetColor("_BaseColor", color);
    block.SetColor("_Color", color);
    quad->SetBlock(std::move(block));
    quad->MyNode().SetPosition(position);
    quad->MyNode().SetScale(scale);
    return &quad->MyNode();
}

void SetBar(Node& bar, float ratio)    // its left edge stays
{
    // A quad shrinks towards its centre, so the centre moves left by half of what is lost. At
    // ratio 0.5 the width is 1.7 and the centre -0.85, which leaves the left edge at -1.7, as on a
    // full bar.
    bar.SetScale({BarWidth * ratio, BarHeight, 1});
    bar.SetPosition({-BarWidth / 2 * (1 - ratio), bar.Position().Y, bar.Position().Z});
    // A bar of almost no width is hidden instead of drawn as a sliver.
    bar.SetActive(ratio > 0.001f);
}

}

bool ZelkSocialWorld::HasMarker(uint32_t crid) const
{
    const auto marker = _markers.find(crid);
    return marker != _markers.end() && marker->second.root && marker->second.root->Active();
}

std::optional<std::string> ZelkSocialWorld::MarkerText(uint32_t crid) const
{
    const auto marker = _markers.find(crid);
    return marker != _markers.end() && marker->second.text ? std::optional(marker->second.text->Text()) : std::nullopt;
}

std::vector<uint32_t> ZelkSocialWorld::MarkedCrids() const
{
    // The ids come out in ascending order, since the map is sorted by them.
    std::vector<uint32_t> crids;
    for (const auto& [crid, _] : _markers)
        crids.push_back(crid);
    return crids;
}

void ZelkSocialWorld::Start()
{
    // References set beforehand are kept; the scene is searched only for what is unset.
    if (!client)
        client = FindAny<Game::ZelkGameClient>();
    if (!inventory)
        inventory = FindAny<Items::ZelkInventory>();
}

/// Mail and dungeons ask what the player can pay, and know nothing of the scene.
void ZelkSocialWorld::Wire()
{
    // Tried again each frame until the systems exist, then done once.
    const auto& systems = ZelkSystems::Instance;
    if (_wired || !systems || !systems->Set)
        return;
    _wired = true;
    if (!inventory)
        return;
    const auto moneyOr = [bag = inventory](int64_t unknown) {
        return [bag, unknown] { return bag && bag->Money >= 0 ? bag->TotalMoney() : unknown; };
    };
    systems->Mail()->MoneyProvider = moneyOr(INT64_MAX);
    systems->Dungeon()->MoneyProvider = moneyOr(-1);
    // The level from combat wins once it is above 0; before that the one from entering the world
    // is used, or 0 without either.
    systems->Mail()->LevelProvider = [game = client]() -> int32_t {
        if (game && game->combat && game->combat->Level > 0)
            return game->combat->Level;
        return game && game->SelfInit ? game->SelfInit->Level : 0;
    };
}

void ZelkSocialWorld::LateUpdate()
{
    Wire();
    const auto* team = Systems::Running<ZelkTeam>();
    if (team && client && client->Self)
        for (const ZelkTeamMember& member : team->Members) {
            // The player's own avatar isn't looked up in Others but taken from Self, so the two
            // are told apart by gid first.
            const bool self = member.Gid == team->SelfGid();
            const Ref<Game::ZelkAvatar>* avatar = self ? &client->Self : client->Others.Find(member.Crid);
            if (avatar && *avatar && (showOnSelf || !self))
                Mark(member, **avatar);
        }
    // This runs without a team too, which is how the last markers go away when the team ends.
    std::erase_if(_markers, [](const auto& entry) {
        const Marker& marker = entry.second;
        const bool stale = marker.seenIn != Time::Frame();
        if (stale && marker.root)
            marker.root->Destroy();
        return stale;
    });
}

void ZelkSocialWorld::Mark(const ZelkTeamMember& member, const Game::ZelkAvatar& avatar)
{
    static const Markup leader = Markup("<color=#{0}>[{1}]</color>").With(Markup::Hex(LeaderColor), UI::ZelkUiText::T("Lider"));
    static const Markup mate = Markup("<color=#{0}>[{1}]</color>").With(Markup::Hex(TeamColor), UI::ZelkUiText::T("Takım"));
    // This adds an empty entry if there was none. When no label is found below, it keeps seenIn at
    // -1 and the sweep in LateUpdate removes it in the same frame.
    Marker& marker = _markers[avatar.crid];
    // A lost root or label means the marker has to be built anew on the avatar's current label.
    if (!marker.root || !marker.label) {
        const auto label = avatar.MyNode().FindBelow<Game::ZelkLabel>(true);
        if (!label)
            return;
        marker = Build(label);
    }
    marker.seenIn = Time::Frame();
    marker.text->SetText(member.IsLeader ? leader : mate);
    SetBar(*marker.hp, member.HpRatio());
    SetBar(*marker.mp, member.MpRatio());
}

ZelkSocialWorld::Marker ZelkSocialWorld::Build(const Ref<Game::ZelkLabel>& label)
{
    Marker marker;
    marker.label = label;
    marker.root = label->MyNode().AddChild("TakimGosterge");
    // The root sits 0.33 above the top of the name. The mana bar reaches down 0.06 + 0.12 + 0.11 =
    // 0.29 from there, which leaves 0.04 free.
    const Rect name = label->text->Ink();    // bars and tag must not cover it
    marker.root->SetPosition({0, name.Y + name.Height + 0.33f, 0});

    marker.text = marker.root->Add<Ui::WorldLabel>();
    Game::ZelkLabel::Dress(*marker.text);
    marker.text->SetFontSize(9);
    marker.text->SetAlign(Ui::Align::Bottom);
    marker.text->SetRoom({30, 5});
    // Pivot and alignment are both at the bottom, so the tag grows upwards, away from the name.
    marker.text->SetPivot({0.5f, 0});

    const Ref<Node> bars = marker.root->AddChild("Cubuklar");
    bars->SetPosition({0, -0.06f, 0});
    // The two bars together are 3.4 wide and 0.46 high, so this backing shows a rim of 0.05 on
    // each side. Its depth of 0.01 keeps it off their plane.
    Quad(bars, "Zemin", {0, 0, 0, 0.85f}, {0, 0, 0.01f}, {3.5f, 0.56f, 1});
    marker.hp = Quad(bars, "HP", Color::Of(229, 48, 48), {0, 0.12f, 0}, {BarWidth, BarHeight, 1});
    marker.mp = Quad(bars, "MP", Color::Of(58, 123, 240), {0, -0.12f, 0}, {BarWidth, BarHeight, 1});
    return marker;
}

}
