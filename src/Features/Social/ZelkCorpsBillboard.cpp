/*
 * Builds the guild line drawn over players and NPCs. LineFor and NpcLineFor collect the faction,
 * the hide settings and, for a player, the battlefield camp, and stop with empty markup when there
 * is nothing to show. They pass plain values on to Text or NpcText, which compose the string, and
 * Rich wraps the result in the colour tag. An empty string from the composers comes out of Rich as
 * empty markup. The module keeps no state but the replaceable Setting, so each call works from the
 * current guild data.
 */
#include "Features/Social/ZelkCorpsBillboard.h"

#include "Base/Text.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::Social::ZelkCorpsBillboard {

namespace {

ZelkGuild* Module() { return Systems::Running<ZelkGuild>(); }

ZelkGuild::Faction FactionOf(const ZelkGuild& guild, uint32_t crid)
{
    const auto found = guild.Others.find(crid);
    return found == guild.Others.end() ? ZelkGuild::Faction() : found->second;
}

// Puts a zero-width space after "<", so a guild name can't open a tag once Rich hands the whole
// line over as markup. Names must pass through here before they are joined with other texts.
std::string Inert(std::string_view name) { return Base::Replace(name, "<", "<\u200B"); }

}

std::function<bool(std::string_view)> Setting = [](std::string_view key) { return Settings::ZelkSettings::GetBool(key); };

Markup LineFor(const Engine::Ref<Game::ZelkGameClient>& client, uint32_t crid)
{
    ZelkGuild* guild = Module();
    if (!guild || !client)
        return {};
    const bool self = client->Self && client->Self->crid == crid;
    // The player's own guild and rank stand in the guild module itself; those of others come from
    // its Others table.
    const auto [corps, rank] = self ? ZelkGuild::Faction{guild->CorpsId, guild->Rank} : FactionOf(*guild, crid);
    const int32_t camp = Systems::ZelkSystems::Instance->Battlefield()->Camps.Of(crid);
    if (corps == Invalid || !Shown(self, Setting(HideSelfKey), Setting(HideOtherKey), camp))
        return {};
    const CorpsInfo* own = guild->OwnInfo();
    // Without own guild info the list of allies is empty, and no prefix appears.
    const auto allies = own ? std::span<const uint32_t>(own->FriendCorps) : std::span<const uint32_t>();
    const std::string prefix = AllyPrefix(guild->CorpsId, corps, allies) ? AllyPrefixText() : "";
    return Rich(Text(corps, rank, guild->CorpsId, allies, guild->CorpsNameOf(corps), prefix, RankName(int32_t(rank))));
}

Markup NpcLineFor(const Engine::Ref<Game::ZelkNpc>& npc)
{
    ZelkGuild* guild = Module();
    if (!guild || !npc || npc->isPet || npc->taskGuard)
        return {};
    const uint32_t corps = FactionOf(*guild, npc->crid).CorpsId;
    if (corps == Invalid || Setting(HideOtherKey))
        return {};
    // A monster never counts as a functional NPC, even if its actor type says so.
    const bool funcNpc = !npc->isMonster && npc->actorType == "FUNC_NPC";
    const std::string name = corps == Nobody ? "" : guild->CorpsNameOf(corps);
    return Rich(NpcText(corps, funcNpc, npc->isMonster, name, Txt(NpcOccupiedId), Txt(NpcNobodyId), Txt(MonsterNoOwnerId)));
}

std::string Text(uint32_t corps, uint32_t rank, uint32_t mine, std::span<const uint32_t> myFriends, std::string_view name,
                 std::string_view allyPrefix, std::string_view rankName)
{
    if (corps == Invalid || name.empty())
        return {};
    // Only the name goes through Inert; the prefix and the rank name may carry tags. With prefix
    // "[A]", name "Wolf" and rank "Elder" the result is "[A]Wolf-Elder", or "[A]Wolf" for NoRank.
    const std::string line = Base::Format("{0}{1}", AllyPrefix(mine, corps, myFriends) ? allyPrefix : "", Inert(name));
    return rank == ZelkGuild::NoRank ? line : Base::Format("{0}-{1}", line, rankName);
}

std::string NpcText(uint32_t corps, bool funcNpc, bool monster, std::string_view name, std::string_view occupiedTpl,
                    std::string_view nobody, std::string_view noOwner)
{
    using Game::ZelkTexts::Format;
    if (corps == Invalid)
        return {};
    // This must come before the cases below: for Nobody the name is empty, and a monster would
    // otherwise get the noOwner text, which is for a guild id whose name is empty.
    if (corps == Nobody || (funcNpc && name.empty()))
        return Format(nobody).Source();
    if (funcNpc)
        return Format(occupiedTpl, {Inert(name)}).Source();
    if (monster)
        return name.empty() ? Format(noOwner).Source() : "【" + Inert(name) + "】";
    return Inert(name);
}

Markup Rich(std::string_view text)
{
    return text.empty() ? Markup() : Markup::Trusted(Base::Format("<color=#{0}>{1}</color>", ColorHex, text));
}

bool AllyPrefix(uint32_t mine, uint32_t other, std::span<const uint32_t> myFriends)
{
    // Only the first three entries count: with friends {5, 6, 7, 8}, guild 8 gets no prefix. The
    // std::min keeps first() within a shorter list.
    constexpr size_t mostAllies = 3;
    return mine != other && mine != Invalid && other != Invalid
           && std::ranges::count(myFriends.first(std::min(myFriends.size(), mostAllies)), other) > 0;
}

bool Shown(bool self, bool hideSelf, bool hideOther, int32_t camp)
{
    // The camp rule overrides both settings and holds for the player's own line too.
    return !(self ? hideSelf : hideOther) && camp != CampRed && camp != CampBlue;
}
std::string RankName(int32_t rank) { return std::string(Base::Trim(UI::ZelkW5GuildTexts::RankName(rank))); }
std::string AllyPrefixText() { return Game::ZelkTexts::Format(Txt(AllyPrefixId)).Source(); }
std::string Txt(uint32_t id) { return UI::ZelkNoticeOut::T(id); }

}
