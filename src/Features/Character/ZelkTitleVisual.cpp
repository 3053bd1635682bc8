#include "Features/Character/ZelkTitleVisual.h"

#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Social/ZelkCorpsBillboard.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::Titles {

using Engine::Ref;
using Engine::Ui::WorldLabel;
namespace Billboard = Social::ZelkCorpsBillboard;

ZelkTitleVisual::ZelkTitleVisual()
    : _guild([] { return Systems::ZelkSystems::Instance ? Systems::ZelkSystems::Instance->Guild() : nullptr; },
             [this](Social::ZelkGuild& guild) { return guild.BillboardChanged.Subscribe([this] { MarkDirty(); }); })
{}

std::string ZelkTitleVisual::DrawnCorps(uint32_t crid) const
{
    const auto line = _corps.find(crid);
    return line != _corps.end() && line->second && line->second->MyNode().Active() ? line->second->Text() : "";
}

void ZelkTitleVisual::LateUpdate()
{
    if (!_guild.Now() || !client || !_scan.Due())
        return;
    std::erase_if(_corps, [](const auto& entry) { return !entry.second; });
    if (client->Self)
        Apply(client->Self->crid, client->Self->MyNode(), Billboard::LineFor(client, client->Self->crid));
    for (const auto& [crid, avatar] : client->Others)
        if (avatar)
            Apply(crid, avatar->MyNode(), Billboard::LineFor(client, crid));
    for (const auto& [crid, npc] : client->Npcs)
        if (npc)
            Apply(crid, *npc, Billboard::NpcLineFor(npc->Find<Game::ZelkNpc>()));
}

void ZelkTitleVisual::Apply(uint32_t crid, const Engine::Node& unit, const Engine::Ui::Markup& line)
{
    if (line.Empty() && !_corps.contains(crid))
        return;
    const Ref<Game::ZelkLabel> plate = unit.FindBelow<Game::ZelkLabel>(true);
    if (!plate)
        return;
    Ref<WorldLabel>& text = _corps[crid];
    if (!text) {
        text = plate->MyNode().AddChild("Veldran")->Add<WorldLabel>();
        Game::ZelkLabel::Dress(*text);
        text->SetFontSize(corpsFontSize);
        text->SetAlign(Engine::Ui::Align::Bottom);
        text->SetRoom({30, 6});
        text->SetPivot({0.5f, 0});
    }
    text->SetText(line);
    text->MyNode().SetActive(!line.Empty());

    // Above all that the plate has: the name, and a team's tag.
    float top = std::max(lineOffset, plate->text->Ink().Y + plate->text->Ink().Height);
    if (const Ref<Engine::Node> marker = plate->MyNode().FindChild("TakimGosterge")) {
        const Engine::Rect tag = marker->Find<WorldLabel>()->Ink();
        top = std::max(top, marker->Position().Y + tag.Y + tag.Height);
    }
    text->MyNode().SetPosition({0, top, 0});
}

}
