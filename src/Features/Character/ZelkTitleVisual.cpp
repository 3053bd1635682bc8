/*
 * Draws the lines above the heads: title, corps and honour icon for players, and a corps line for
 * NPCs. Changes in titles, guild or settings mark the display dirty. Work then gathers all avatars
 * into a queue and handles a limited number a frame, so a crowd is spread over several frames. For
 * each head Apply finds or builds the labels, and Stack places them from the bottom up. The labels
 * are kept in _tags and _npcTags and reused until their avatar or NPC changes.
 */
#include "Features/Character/ZelkTitleVisual.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Features/Social/ZelkCorpsBillboard.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "GameData/Tables/TitleTable.h"
#include "UI/Hud/HudLook.h"

namespace Zelk::Titles {

using Engine::Ref;
using Engine::Sprite;
using Engine::Ui::WorldLabel;
using Game::ZelkLabel;
namespace Billboard = Social::ZelkCorpsBillboard;

namespace {

Ref<WorldLabel> AddLine(const ZelkLabel& plate, const char* name, float fontSize)
{
    const Ref<WorldLabel> line = plate.MyNode().AddChild(name)->Add<WorldLabel>();
    line->MyNode().Layer = plate.MyNode().Layer;
    ZelkLabel::Dress(*line);
    line->SetFontSize(fontSize);
    line->SetAlign(Engine::Ui::Align::Bottom);
    line->SetRoom({30, 6});
    // The pivot is at the bottom centre, so a line's y is its lower edge, which the sums in Stack
    // rely on.
    line->SetPivot({0.5f, 0});
    return line;
}

void Show(WorldLabel& line, const Markup& text, float y)
{
    line.SetText(text);
    line.MyNode().SetActive(!text.Empty());
    if (line.MyNode().Position().Y != y)
        line.MyNode().SetPosition({0, y, 0});
}

float LineHeight(WorldLabel& line)    // of a new one
{
    // Overwrites the text, so the caller has to set the real one afterwards.
    line.SetText(ZelkTitleVisual::LineSample);
    return line.PreferredHeight();
}

float TopOf(const WorldLabel& line) { return line.MyNode().Position().Y + line.Ink().Y + line.Ink().Height; }
std::string Drawn(const Ref<WorldLabel>& line) { return line && line->MyNode().Active() ? line->Text() : ""; }

void Remove(const Ref<Engine::Component>& part)
{
    if (part)
        part->MyNode().DestroyNow();
}

}

ZelkTitleVisual::ZelkTitleVisual()
    : npcCorpsLine(Billboard::NpcLineFor), _guild(Systems::Running<Social::ZelkGuild>, [this](Social::ZelkGuild& guild) {
          return guild.BillboardChanged.Subscribe([this] { MarkDirty(); });
      })
{}

void ZelkTitleVisual::Bind(const Ref<Game::ZelkGameClient>& gameClient, ZelkTitles* titles)
{
    client = gameClient;
    // A source that was set before Bind is kept.
    if (!corpsLine)
        corpsLine = [this](uint32_t crid) { return Billboard::LineFor(client, crid); };
    _titles = titles;
    _titleChanges = titles ? titles->Changed.Subscribe([this] { MarkDirty(); }) : Base::Subscription();
    MarkDirty();
}

void ZelkTitleVisual::Enable()
{
    _settings = Settings::ZelkSettings::Changed.Subscribe([this](std::string_view key) {
        if (key == Billboard::HideSelfKey || key == Billboard::HideOtherKey)
            MarkDirty();
    });
}

void ZelkTitleVisual::Refresh()
{
    // Drops a half-done queue, so that Work gathers everybody again and finishes in this one call.
    _waiting.clear();
    MarkDirty();
    Work(SIZE_MAX);
}

void ZelkTitleVisual::LateUpdate() { Work(HeadsAFrame); }

void ZelkTitleVisual::Work(size_t heads)
{
    // Apply uses _titles without a check, so an ended subscription has to stop the work here.
    if (!client || _titleChanges.Over())
        return;
    const Social::ZelkGuild* const guild = _guild.Now();
    // A new scan waits until the queue is empty. With 25 heads and 10 a frame, the passes take 10,
    // 10 and 5.
    if (_waiting.empty()) {
        if (!_scan.Due())
            return;
        for (const auto& [crid, avatar] : client->Others)
            _waiting.emplace_back(crid, avatar);
        // Added last and therefore handled first, as the queue is emptied from the back.
        if (client->Self)
            _waiting.emplace_back(client->Self->crid, client->Self);
        if (!UI::HudLook::J72Eski)
            ApplyNpcs(guild);
    }
    // The entry is popped after the body, so the reference to it holds during Apply. An avatar
    // that has vanished since the scan is skipped.
    for (; heads > 0 && !_waiting.empty(); heads--, _waiting.pop_back())
        if (const auto& [crid, avatar] = _waiting.back(); avatar)
            Apply(crid, avatar);
    // Also drops records that found no plate, so they are tried afresh in the next scan.
    if (_waiting.empty())
        std::erase_if(_tags, [](const auto& tag) { return !tag.second.Avatar || !tag.second.Text; });
}

void ZelkTitleVisual::Apply(uint32_t crid, const Ref<Game::ZelkAvatar>& avatar)
{
    const Markup head = _titles->HeadText(crid), corps = corpsLine ? corpsLine(crid) : Markup();
    const int32_t honor = _titles->HonorOf(crid);
    const std::shared_ptr<Sprite> icon = HonorIcon(honor);
    // Once a record exists the work goes on even with nothing to show, because the old lines must
    // be hidden.
    if (head.Empty() && corps.Empty() && !icon && !_tags.contains(crid))
        return;

    Tag& tag = _tags[crid];
    // The labels belong to one avatar's plate, so another avatar under the same CRID needs new
    // ones.
    if (tag.Avatar != avatar || !tag.Text) {
        Remove(tag.Text);
        Remove(tag.Corps);
        Remove(tag.Icon);
        tag = {};
        tag.Plate = avatar->MyNode().FindBelow<ZelkLabel>(true);
        if (!tag.Plate)
            return;
        tag.Avatar = avatar;
        tag.Text = AddLine(*tag.Plate, "Unvan", fontSize);
        tag.TitleH = LineHeight(*tag.Text);
        tag.NameTop = tag.Plate->text ? tag.Plate->text->Ink().Y + tag.Plate->text->Ink().Height : 0;
        // The name's height is scaled from the title's: a title 0.6 high at size 24 gives 0.75 for
        // a name at size 30.
        tag.NameH = tag.Plate->text ? tag.TitleH * tag.Plate->text->Style().Size / fontSize : 1;
    }
    Stack(tag, head, corps, honor, icon);
}

void ZelkTitleVisual::Stack(Tag& tag, const Markup& head, const Markup& corps, int32_t honor,
                            const std::shared_ptr<Sprite>& icon) const
{
    const Engine::Node& plate = tag.Plate->MyNode();
    // What others have hung on the plate: the team's bars and tag lie right above the name, a ring around it.
    const Ref<Engine::Node> team = plate.FindChild("TakimGosterge");
    // Minus infinity drops out of the maxima below when there is no team mark.
    const float teamTop = team && team->Active() ? TopOf(*team->Find<WorldLabel>()) : -INFINITY;
    const float marks = std::max(teamTop, RingTop ? RingTop(plate).value_or(-INFINITY) : -INFINITY);

    const float first = std::max({lineOffset, tag.NameTop, teamTop});
    Show(*tag.Text, head, first);
    // The lower limit for what follows the title: with first 1.2 and a title 0.6 high it is 1.8,
    // unless the name or a mark reaches higher.
    const float linesTop = std::max({tag.NameH, head.Empty() ? 0 : first + tag.TitleH, marks});

    // Created at the first text that needs it, then kept and merely hidden when the text is empty.
    if (!tag.Corps && !corps.Empty()) {
        tag.Corps = AddLine(*tag.Plate, "Veldran", corpsFontSize);
        tag.CorpsH = LineHeight(*tag.Corps);
    }
    if (tag.Corps)
        Show(*tag.Corps, corps, linesTop + Gap());

    tag.IconOf = icon ? honor : -1;
    if (icon && !tag.Icon) {
        tag.Icon = tag.Plate->MyNode().AddChild("UnvanSimge")->Add<Engine::SpriteRenderer>();
        tag.Icon->MyNode().Layer = plate.Layer;
        tag.Icon->SetMaterial(Engine::SpriteRenderer::LabelMaterial());
    }
    if (tag.Icon)
        tag.Icon->MyNode().SetActive(bool(icon));
    if (!icon)
        return;

    // The icon goes above the corps line if there is one, otherwise above the title. With neither,
    // it takes the title's place.
    const float base = !corps.Empty() ? linesTop + tag.CorpsH + 2 * Gap()
                       : head.Empty() ? first
                                      : std::max(linesTop, TopOf(*tag.Text)) + Gap();
    // With iconPxPerLine 50, a sprite of 100 pixels per unit is scaled by 2, and 64 pixels of
    // height become 1.28.
    const float pixels = std::max(1.0f, iconPxPerLine), scale = icon->PixelsPerUnit / pixels;
    // Half the height is added because the position is meant for the icon's middle.
    const Vec3 at{0, std::max(base, marks + Gap()) + icon->Area.Height / pixels / 2, 0};
    if (std::exchange(tag.Icon->Sprite, icon) != icon || tag.Icon->MyNode().Position() != at) {
        tag.Icon->MyNode().SetScale({scale, scale, 1});
        tag.Icon->MyNode().SetPosition(at);
    }
}

void ZelkTitleVisual::ApplyNpcs(const Social::ZelkGuild* guild)
{
    // The old records are set aside and those still in use move back, so the rest can be removed
    // at the end.
    std::unordered_map<uint32_t, NpcTag> before = std::exchange(_npcTags, {});
    for (const auto& [crid, node] : client->Npcs) {
        // Without a guild module no NPC passes, and all their lines are removed.
        const Ref<Game::ZelkNpc> npc = guild && node && guild->Others.contains(crid) ? node->Find<Game::ZelkNpc>() : nullptr;
        const Ref<ZelkLabel> plate = npc ? node->FindBelow<ZelkLabel>(true) : nullptr;
        if (!plate)
            continue;
        const Markup line = npcCorpsLine ? npcCorpsLine(npc) : Markup();
        // Taking the label out leaves null behind, which keeps the last loop from destroying a
        // label that is in use again.
        Ref<WorldLabel> text = before[crid].Npc == npc ? std::exchange(before[crid].Text, {}) : nullptr;
        if (!text && line.Empty())
            continue;
        if (!text)
            text = AddLine(*plate, "Veldran", corpsFontSize);
        Show(*text, line, (plate->text ? plate->text->PreferredHeight() : 1) + Gap());
        _npcTags[crid] = {npc, text};
    }
    for (const auto& [crid, tag] : before)
        Remove(tag.Text);
}

std::shared_ptr<Sprite> ZelkTitleVisual::HonorIcon(int32_t titleId)
{
    static std::unordered_map<int32_t, std::shared_ptr<Sprite>> icons;
    const auto row = ZelkTitles::Row(titleId);
    if (!row || row->IconId < 0)
        return nullptr;
    const auto [icon, isNew] = icons.try_emplace(row->IconId);
    // A failed search is stored as null too, so a missing icon isn't loaded again at each scan.
    if (isNew)
        icon->second = Engine::Assets::Load<Sprite>(Base::Format("Zelk/Icons/unvan_{0}", row->IconId));
    if (isNew && !icon->second)
        icon->second = Items::ZelkItemDb::IconById(row->IconId);
    return icon->second;
}

// An unknown CRID gives an empty record, so the queries below need no check of their own for it.
ZelkTitleVisual::Tag ZelkTitleVisual::TagOf(uint32_t crid) const { return _tags.contains(crid) ? _tags.at(crid) : Tag(); }
std::string ZelkTitleVisual::DrawnText(uint32_t crid) const { return Drawn(TagOf(crid).Text); }
std::string ZelkTitleVisual::DrawnCorps(uint32_t crid) const { return Drawn(CorpsText(crid)); }
std::string ZelkTitleVisual::DrawnNpcCorps(uint32_t crid) const { return Drawn(NpcCorpsText(crid)); }
Ref<WorldLabel> ZelkTitleVisual::NpcCorpsText(uint32_t crid) const
{
    return _npcTags.contains(crid) ? _npcTags.at(crid).Text : nullptr;
}

int32_t ZelkTitleVisual::DrawnIcon(uint32_t crid) const
{
    const Tag tag = TagOf(crid);
    // The title's id counts while the icon is visible, otherwise -1.
    return tag.Icon && tag.Icon->MyNode().Active() ? tag.IconOf : -1;
}

bool ZelkTitleVisual::TryGetPositions(uint32_t crid, Vec3& title, Vec3& name) const
{
    const Tag tag = TagOf(crid);
    const bool stands = tag.Text && tag.Plate;
    title = stands ? tag.Text->MyNode().WorldPosition() : Vec3();
    name = stands ? tag.Plate->MyNode().WorldPosition() : Vec3();
    return stands;
}

bool ZelkTitleVisual::TryGetCorpsPositions(uint32_t crid, Vec3& corps, Vec3& title, Vec3& icon) const
{
    const Tag tag = TagOf(crid);
    const bool shown = tag.Text && !DrawnCorps(crid).empty();
    corps = shown ? tag.Corps->MyNode().WorldPosition() : Vec3();
    title = shown ? tag.Text->MyNode().WorldPosition() : Vec3();
    // With the corps line shown but no icon, the icon's position is zero and the result is still
    // true.
    icon = shown && DrawnIcon(crid) >= 0 ? tag.Icon->MyNode().WorldPosition() : Vec3();
    return shown;
}

}
