/*
 * Plays a live three-player self-test in one of three modes, each a scenario with its own switch,
 * report name, file prefix and list of parts. Steps brings A into the world, then B and C, and
 * plays the wanted parts in turn, handing this object to each so that it can reach the players. A
 * failed part ends only itself. Conclude collects what the modules and links noted before it lets
 * the players go, because those notes live in them.
 */
#include "SelfTests/Social/ZelkK7SocialTest.h"

#include "Base/TypeName.h"
#include "Engine/Core/Application.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;
namespace Application = Engine::Application;

namespace {

/// Three lists of parts with one frame. Each stands in the source of its area; those that don't exist are left out.
struct Mode {
    ScenarioSpec Spec;
    std::string_view Name, Prefix, ListSwitch;
    std::vector<std::string_view> Parts;    // in their order
};

ScenarioSpec SpecOf(std::string_view name, std::string_view report)
{
    constexpr double longest = 3600;
    return {.Switch = name,
            .Tag = "[ZELK-K7S]",
            .Report = report,
            .Who = "A ",
            .LogsInItself = true,
            .MostSeconds = longest,
            .ResultHasCounts = true};
}

// The table is built on the first call, so the entries below can use it during static
// initialisation, and references into it stay good until the program ends.
const std::vector<Mode>& Modes()
{
    static const std::vector<Mode> modes = {
        {SpecOf("-zelkK8Test", "morva_k8_sonuc.json"),
         "K8",
         "morva_k8_",
         "-zelkK8Parts",
         {"unvan", "gunluk",       "hediye", "itibar",  "tamir", "ztl",    "ztlkart", "ztlkristal", "zindan2", "eskort",
          "ses",   "tasbirlestir", "lanet",  "hayalet", "keju",  "yildiz", "kusatma", "savas",      "arena",   "vipevcil"}},
        {SpecOf("-zelkK7bTest", "morva_k7b_sonuc.json"),
         "K7b",
         "morva_k7b_",
         "-zelkK7bParts",
         {"gorsel_durus", "gorsel_toplama", "gorsel_tezgah", "vip", "otoav", "magaza", "siralama", "etkinlik", "uyandirma"}},
        {SpecOf("-zelkK7STest", "morva_k7s_sonuc.json"),
         "K7 sosyal",
         "morva_k7s_",
         "-zelkK7SParts",
         {"posta", "takim", "arkadas", "lonca", "lonca_son", "aile", "ticaret", "tezgah", "depo", "nitelik", "kisayol", "durus",
          "sohbet", "otoyol", "toplama"}},
    };
    return modes;
}

// Works only for a spec whose Switch stands in Modes(), as those of the entries below do: the
// result of the search is dereferenced as it is.
const Mode& ModeOf(const ScenarioSpec& spec)
{
    return *std::ranges::find(Modes(), spec.Switch, [](const Mode& mode) { return mode.Spec.Switch; });
}

// A mode can be started only once it has an entry here, so a new one needs both a row in the table
// and an entry.
const Scenario::Entry<ZelkK7SocialTest> k8(Modes()[0].Spec), k7b(Modes()[1].Spec), k7s(Modes()[2].Spec);

// Joins the parts of a mode that SocialPart can find, in table order. "lonca_son" also needs its
// own switch to get into this usual list, but naming it in the list switch is enough to play it.
std::string Known(const Mode& mode)
{
    std::vector<std::string> names;
    for (const std::string_view name : mode.Parts)
        if (SocialPart::Find(name) && (name != "lonca_son" || Application::HasArgument("-zelkK7SGuildEnd")))
            names.emplace_back(name);
    return Base::Join(names, ",");
}

// The argument has the form user:slot. Without it the usual account is taken with slot 0, so "x"
// is parsed as "x:0".
Scenario::Seat SeatFrom(std::string_view argument, std::string_view usual)
{
    return Scenario::Seat::Parse(Application::Argument(argument, Format("{0}:0", usual)));
}

constexpr const char *NameOfB = "U17Ikinci", *NameOfC = "U17Ucuncu";

}

std::string_view ZelkK7SocialTest::Prefix() const { return ModeOf(Spec).Prefix; }

// A list given by switch replaces the known parts altogether. Order and duplicates are kept and
// blanks dropped: "posta, ,takim" gives posta and takim. Unknown names stay in, so that PlayOne
// can report them.
std::vector<std::string> ZelkK7SocialTest::Wanted(std::string_view known) const
{
    const std::string list = Application::Argument(ModeOf(Spec).ListSwitch, std::string(known));
    std::vector<std::string> wanted;
    for (const std::string_view name : Base::Split(list, ','))
        if (const std::string trimmed(Base::Trim(name)); !trimmed.empty())
            wanted.push_back(trimmed);
    return wanted;
}

Routine ZelkK7SocialTest::Steps()
{
    const std::string known = Known(ModeOf(Spec));
    const std::vector<std::string> wanted = Wanted(known);
    const Seat a = SeatFrom("-zelkK7SA", Accounts[0]), b = SeatFrom("-zelkK7SB", Accounts[1]),
               c = SeatFrom("-zelkK7SC", Accounts[2]);
    Step(Format("{0} testi: bölümler [{1}] (kayıtlı: {2}); A {3}:{4}, B {5}:{6}, C {7}:{8}", ModeOf(Spec).Name,
                Base::Join(wanted, ","), known, a.User, a.Slot, b.User, b.Slot, c.User, c.Slot));
    SA = Systems::ZelkSystems::Modules();
    if (!SA)
        co_return Fail("ZelkSystems sahnede yok");

    co_await Enter(a);
    if (InWorld()) {
        // The client can be in the world before the modules' link says so, and BringOthers reads
        // A's name and CRID from that link.
        co_await WaitFor([this] { return SA->Link.InWorld; }, 10, "A modül bağlantısı oyunda");
        co_await BringOthers(b, c);
        for (const std::string& name : wanted)
            co_await PlayOne(name);
    }
    // Asked anew, because A may have dropped out of the world during the parts.
    if (client->Phase == NetPhase::InWorld)
        co_await LeaveToMenu(10, Soft);
}

// C is tried only after B is in. If B can't enter, C's account takes the place of B and PC stays
// null, so parts for two can still run.
Routine ZelkK7SocialTest::BringOthers(Seat b, Seat c)
{
    PB = std::make_unique<OtherPlayer>(*this, b);
    co_await PB->LogIn(NameOfB, true);
    if (PB->InWorld()) {
        PC = std::make_unique<OtherPlayer>(*this, c);
        co_await PC->LogIn(NameOfC);
    } else {
        Warn(Format("B ({0}) girilemedi → B = {1}:{2}, C yok (üç bağlantılı adımlar atlanır)", b.User, c.User, c.Slot));
        PB = std::make_unique<OtherPlayer>(*this, c);
        co_await PB->LogIn(NameOfC);
    }
    const auto tell = [](const Systems::ZelkSystemSet& set) {
        return Format("'{0}' CRID {1}", set.Link.SelfName(), set.Link.SelfCrid);
    };
    Step(Format("A {0}, B {1}, C {2}", tell(*SA), tell(*PB->Modules), PC ? tell(*PC->Modules) : "yok"));
}

Routine ZelkK7SocialTest::PlayOne(std::string name)
{
    const SocialPart::Player* const play = SocialPart::Find(name);
    if (!play)
        co_return Fail("bilinmeyen bölüm '" + name + "'");
    Step("========== " + Base::ToUpper(name));
    if (!InWorld())
        co_return Fail(name + ": A oyunda değil, atlandı");
    if (!PB->InWorld()) {
        Warn(name + ": B oyunda değil → yeniden giriş");
        co_await PB->LogIn(NameOfB);
    }
    // A null PC is normal here and means that the run goes on with two players.
    if (PC && !PC->InWorld()) {
        Warn(name + ": C oyunda değil → yeniden giriş");
        co_await PC->LogIn(NameOfC);
    }
    // Set after the checks and logins, so it names a part only once that part really starts.
    playing = name;
    co_await (*play)(*this);
}

// Copes with a run that ended early: SA, PB and PC may each be null, and then their entries are
// left out of the report.
void ZelkK7SocialTest::Conclude()
{
    AddJson("time", Format("{0:u}", Base::DateTime::UtcNow()));
    AddJson("parts", _parts);
    const auto tell = [this](std::string_view letter, const Systems::ZelkSystemSet* set) {
        if (!set)
            return;
        Json modules = Json::MakeObject();
        // Modules without events are skipped, so a name missing from the report means that nothing
        // was noted there.
        for (const Systems::ZelkModule* const module : set->All)
            if (!module->Events.empty())
                modules.Set(Base::TypeNameOf(*module), Texts(module->Events));
        AddJson(Format("modules{0}", letter), std::move(modules));
        AddLines(Format("link{0}", letter), set->Link.Log);
    };
    tell("A", SA);
    tell("B", PB ? PB->Modules.get() : nullptr);
    tell("C", PC ? PC->Modules.get() : nullptr);
    if (PB)
        AddLines("peerLogB", PB->Log);
    if (PC)
        AddLines("peerLogC", PC->Log);
    // Must come after the lines above, which read logs and module sets that B and C hold. A's own
    // connection is closed last.
    PC.reset();
    PB.reset();
    Disconnect();
}

}
