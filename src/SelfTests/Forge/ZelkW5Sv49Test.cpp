/*
 * Registers the offline scenario and runs its parts one after the other, either all of them or
 * those picked by name on the command line. Steps() waits for the modules, sets the link as being
 * in the world and then plays each part under guard, so an error in one is reported and the next
 * still runs. Open() and Tell() feed messages as if a server had sent them.
 */
#include "SelfTests/Forge/ZelkW5Sv49Test.h"

#include "Engine/Core/Application.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"

namespace Zelk::SelfTests {

using Engine::Routine;
using Protocol::Game::NoPara;

namespace {

const Scenario::Entry<ZelkW5Sv49Test>
    w5Sv49Test({.Switch = "-zelkW5Sv49Test",
                .Tag = "[W5-SV49-TEST]",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Crid = 0x7EEC4901, .Detail = "çevrimdışı sv1-49 pencere testi"},
                .Form = ReportForm::Lines,
                .Files = "ui_sv49_",
                .FilesNameLanguage = true,
                .Folder = "b_sv49",
                .CountsGlyphs = true});

}

std::string ZelkW5Sv49Test::Said(uint32_t id, const std::vector<std::string>& values)
{
    return Game::ZelkTexts::Format(Game::ZelkTexts::Get(id), values).Shown();
}

Routine ZelkW5Sv49Test::Steps()
{
    struct Part {
        std::string_view Name;    // behind -zelkSv49Only
        Routine (ZelkW5Sv49Test::*Play)();
    };
    // The parts play in this order. Two of them may share a name, as with asistan and b38, and
    // that name then picks both.
    static constexpr Part parts[] = {
        {"perde", &ZelkW5Sv49Test::Curtain},       {"tehlike", &ZelkW5Sv49Test::Danger},  {"ipucu", &ZelkW5Sv49Test::ItemTips},
        {"usta", &ZelkW5Sv49Test::Master},         {"lonca", &ZelkW5Sv49Test::CorpsNpc},  {"yazit", &ZelkW5Sv49Test::WarFlag},
        {"bagcoz", &ZelkW5Sv49Test::Unbind},       {"aktarim", &ZelkW5Sv49Test::Impart},  {"asistan", &ZelkW5Sv49Test::Assistant},
        {"asistan", &ZelkW5Sv49Test::OnlinePrize}, {"b38", &ZelkW5Sv49Test::NearbyTeams}, {"b38", &ZelkW5Sv49Test::ReliveOffer},
    };
    co_await Await([] { return UI::ZelkW5MovieScreenUi::Instance && Systems::ZelkSystems::Modules(); }, 6);
    if (!Systems::ZelkSystems::Modules())
        co_return Fail("modüller yok");
    // No server lets the player in here, so the flag is set by hand before a part opens its
    // window.
    Systems::ZelkSystems::Modules()->Link.InWorld = true;
    co_await Engine::Seconds(1);

    const std::string only = Engine::Application::Argument("-zelkSv49Only", "");
    // An empty or unknown name matches no part and leaves isKnown false, so all parts play. With
    // bagcoz, just Unbind() does.
    const bool isKnown = std::ranges::find(parts, only, &Part::Name) != std::end(parts);
    for (const Part& part : parts) {
        if (isKnown && part.Name != only)
            continue;
        co_await Guarded((this->*part.Play)());
        if (!partEnd.Error.empty())
            Fail(Base::Format("{0}: beklenmeyen hata: {1}", part.Name, partEnd.Error));
    }
}

void ZelkW5Sv49Test::Open(uint16_t panel) const
{
    Feed(Protocol::Game::FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, panel, NoPara, NoPara);
}

void ZelkW5Sv49Test::Tell(uint16_t message, const std::vector<uint32_t>& values) const
{
    Feed(message, NoPara, NoPara, NoPara, Protocol::Game::ScriptMessages::U32s(values));
}

}
