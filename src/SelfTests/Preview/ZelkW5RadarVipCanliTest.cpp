/*
 * Plays through a live session: logs in, makes a new character, enters a village and compares the
 * radar with the services that the server lists. Steps runs the parts in a fixed order, because
 * each needs the state in the client that the one before has reached. A failed login, slot search
 * or entry ends the run early, while later checks record their result and go on. The modules for
 * radar services and countdowns are filled by server messages, so the routines poll them with time
 * limits.
 */
#include "Base/DateTime.h"
#include "Base/Regex.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkCountdowns.h"
#include "Game/Modules/ZelkRadarVip.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkW5RadarVips.h"
#include "UI/Map/ZelkW5VillageUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::ZelkW5RadarVips;

/// A new character enters a village, and the radar shows the services around it that the server lists.
class ZelkW5RadarVipCanliTest final : public Scenario {
    Routine Steps() override;
    Routine FindSlot(int32_t& slot);
    Routine EnterAnew(int32_t slot);
    Routine VisitServices();
    Routine TryCountdown();
    Routine Visit(Game::ZelkRadarVipInfo vip, int32_t number);
};

namespace {

constexpr int32_t VillageChoice = 95;    // the scene in which it is made

const Scenario::Entry<ZelkW5RadarVipCanliTest> w5RadarVipCanliTest({.Switch = "-zelkW5RadarVipCanli",
                                                                    .Tag = "[W5-CANLI-VIP]",
                                                                    .Report = "canli_vip.txt",
                                                                    .Form = ReportForm::Lines,
                                                                    .Passed = "BİTTİ",
                                                                    .Failed = "KALDI ({0})",
                                                                    .Files = "canli_vip_",
                                                                    .Folder = "canli_vip",
                                                                    .Width = 1920,
                                                                    .Height = 1080,
                                                                    .LogsInItself = true});

}

Routine ZelkW5RadarVipCanliTest::Steps()
{
    co_await Login(client->config->user);
    // The reason already stands in the list of failures, so the run ends without adding another.
    if (!fails.empty())
        co_return;
    // Stays or becomes -1 when no slot can be had; FindSlot reports its result only through this
    // reference.
    int32_t slot = -1;
    co_await FindSlot(slot);
    if (slot < 0)
        co_return Fail("boş yuva yok (6/6)");
    co_await EnterAnew(slot);
    // EnterAnew returns no result, even when its waiting has run out, so the state is asked here.
    if (!InWorld())
        co_return Fail("oyuna girilemedi: " + client->PhaseDetail);
    co_await Seconds(4);
    co_await ZelkW5PkOnayTest::Kapat(1, [this](const std::string& line) { Step(line); });
    co_await Goto(IntArg("-zelkVipGoto", 1));
    co_await VisitServices();
    co_await TryCountdown();
    co_await LeaveToMenu();
    Disconnect();
}

/// A free one; else that of an older run's character, which nobody plays.
Routine ZelkW5RadarVipCanliTest::FindSlot(int32_t& slot)
{
    constexpr int32_t slots = 6, played = 2;
    // Matches the names that EnterAnew makes: "Rh" and eight digits. Together with the level limit
    // it decides which character may be deleted, so a change to the name there has to be made here
    // too.
    static const Base::Regex ownName("^Rh\\d{8}$");
    const auto isFree = [this](int32_t each) { return !Scenario::FindSlot(client->Characters, each); };
    for (slot = 0; slot < slots; slot++)
        if (isFree(slot))
            co_return;
    slot = -1;
    std::string oldest;
    for (const Net::CharSlot& character : client->Characters) {
        const std::string& name = character.Info.CharacterName;
        // Names are compared as text, which puts the earliest day and time first: "Rh03120000" is
        // chosen before "Rh14090000". A character of level 2 or more is left alone.
        if (ownName.Matches(name) && character.Info.Level < played && (slot < 0 || name < oldest)) {
            slot = character.Slot;
            oldest = name;
        }
    }
    if (slot < 0)
        co_return;
    Step(Format("boş yuva yok → testin eski karakteri siliniyor (yuva {0})", slot));
    client->DeleteCharacter(slot, "");
    // Deleting takes an answer from the server. If the slot is still taken after 20 seconds, the
    // next line turns it into -1 and Steps gives up.
    co_await Await([&] { return isFree(slot); }, 20);
    slot = isFree(slot) ? slot : -1;
}

Routine ZelkW5RadarVipCanliTest::EnterAnew(int32_t slot)
{
    constexpr uint8_t profession = 9;
    // Built from day, hour, minute and second in UTC: the 14th at 09:05:30 gives "Rh14090530". A
    // later run can recognise it and free the slot.
    const std::string name = Format("Rh{0:ddHHmmss}", Base::DateTime::UtcNow());
    Step(Format("yeni karakter '{0}' yuva {1}", name, slot));
    // Both fields are set before the request goes out, so they are in place whenever the answer
    // arrives.
    client->autoCreateName = name;
    client->autoEnterSlot = slot;
    client->CreateCharacter(name, slot, uint8_t(IntArg("-zelkClass", profession)), uint16_t(-1));
    // Asks for the instance each time, since the window may not exist yet when the waiting begins.
    const auto asksVillage = [] { return UI::ZelkW5VillageUi::Instance && UI::ZelkW5VillageUi::Instance->Open(); };
    // Either may come first. The choice of a village is made only if its window did open.
    co_await WaitFor([&] { return asksVillage() || InWorld(); }, 120, "köy seçimi ya da oyun");
    if (asksVillage()) {
        co_await Seconds(1.5);
        UI::ZelkW5VillageUi::Instance->Choose(IntArg("-zelkVillage", 0));
    }
    // Being in the world is not enough here: the scene of the village choice does not count as
    // arrival.
    co_await WaitFor([this] { return InWorld() && client->SceneId != VillageChoice; }, 120, "oyuna giriş");
}

Routine ZelkW5RadarVipCanliTest::VisitServices()
{
    const auto* const module = Systems::ZelkSystems::Instance->RadarVip();
    const int32_t scene = client->SceneId;
    const auto isListed = [&] { return module->Vips.contains(scene); };
    co_await WaitFor(isListed, 15, Format("sahne {0} için 13373", scene));
    // The wait may also have ended by its time limit, and the call of at() further down throws for
    // a scene without a list.
    if (!isListed())
        co_return;
    Step(Format("sahne {0} {1}: 18207 gönderildi ×{2}, bölge {3}", scene, client->MapName, module->QueriesSent,
                module->Section.value_or(0)));
    for (const auto& [where, listed] : module->Vips) {
        std::vector<std::string> services;
        for (const auto& vip : listed)
            services.push_back(Format("#{0} ({1:0},{2:0}) ad {3} «{4}» simge {5}", vip.Erid, vip.X, vip.Z, vip.NameTextId,
                                      Game::ZelkTexts::Format(Game::ZelkTexts::Get(vip.NameTextId)).Shown(), vip.IconType));
        Step(Format("  VIP listesi sahne {0}: ", where) + Base::Join(services, "; "));
    }
    // A copy, because the visits last many frames and a new message could change the module's list
    // during the loop.
    const std::vector<Game::ZelkRadarVipInfo> vips = module->Vips.at(scene);
    Check(module->QueriesSent > 0 && !vips.empty(), Format("sahne {0} için 13373 geldi ({1} VIP)", scene, vips.size()));
    int32_t number = 0;
    // Visits only services whose type has a picture, up to the limit. The number grows with each
    // visit and not with each entry, so the names of the shots have no gaps.
    for (const auto& vip : vips)
        if (ZelkW5RadarVips::PictureOf(vip.IconType) && number < IntArg("-zelkVipMax", 4))
            co_await Visit(vip, number++);
}

/// Some quests have to be done in time.
Routine ZelkW5RadarVipCanliTest::TryCountdown()
{
    auto* const module = Systems::ZelkSystems::Instance->Countdowns();
    const int32_t quest = IntArg("-zelkCountdownQuest", 3866);
    Chat(Format(".mtask {0}", quest));
    // Returns early once an entry arrives, else after 6 seconds. The check asks only that the list
    // is not empty, not which quest it holds.
    co_await Await([&] { return !module->Items.empty(); }, 6);
    Check(!module->Items.empty(), Format("13232: {0} görevinin geri sayımı", quest));
    Step(Format("13232: {0} geri sayım", module->Items.size()));
    co_await Shot("geri_sayim");
}

// The service is taken by value, so it stays valid across the waits whatever happens to the
// caller's list.
Routine ZelkW5RadarVipCanliTest::Visit(Game::ZelkRadarVipInfo vip, int32_t number)
{
    // Added on both axes, so the player stands about 17 away from the service and the two do not
    // share one point.
    constexpr float beside = 12;
    co_await Tp({vip.X + beside, vip.Z + beside}, 2.5);
    const auto* const mark = ZelkW5RadarVips::Instance ? ZelkW5RadarVips::Instance->MarkOf(vip.Erid) : nullptr;
    Check(mark && mark->rect->MyNode().Active() && mark->img && mark->img->Sprite(),
          Format("#{0} «{1}» radarda, oyuncu ({2:0},{3:0})", vip.Erid, mark ? mark->name : "", Here().X, Here().Y));
    const auto tip = mark ? mark->rect->MyNode().FindBelow<UI::ZelkW5HudTip>() : nullptr;
    // A tip can only have come from a mark, so past this line the mark is known not to be null.
    if (!tip)
        co_return Fail("işaretin ipucu yok");
    Engine::Ui::PointerEvent pointer;
    // The handler is called directly, without a real mouse; the frame after it lets the tip appear
    // before its text is read.
    tip->PointerEntered(pointer);
    co_await Frames(1);
    const std::string shown = UI::HudTips::TipShown();
    // An empty text must fail by itself, or a missing tip would match a mark without a name.
    Check(!shown.empty() && shown == mark->name, "üzerine gelince ad «" + shown + "»");
    co_await Shot(Format("vip_{0}_{1}", number, vip.Erid));
    tip->PointerLeft(pointer);
}

}
