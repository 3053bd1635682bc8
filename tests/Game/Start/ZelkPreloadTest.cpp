/*
 * Follows the preloading of models from boot to the time after the first map, with a few small
 * catalogs and a content server of the test's own. Boot() starts the reading at low priority,
 * Wait() is what the loading screen runs until the models on the device are dealt with,
 * SinifIsit() adds the effects of one class, and UzakIsit() later fetches what only the server
 * has. Preloader, priority and arguments are shared by the whole process, so the fixture resets
 * the preloader around each test and Start() sets the switches anew.
 */
#include "Game/Start/ZelkPreload.h"

#include "Engine/Assets/Template.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/LowMemory.h"
#include "Game/Icerik/Unused.h"
#include "TestData/ContentServer.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using Background::Priority;
namespace Preload = Game::ZelkPreload;

namespace {

/// Two classes; effects of each, of a monster and of everybody; a model that must be fetched.
class ZelkPreloadTest : public testing::Test, public TestData::ContentServer {
protected:
    ZelkPreloadTest()
    {
        Preload::Reset();
        for (const char* const name : {"govde", "genel", "kilic", "buyu", "kurt", "tas"})
            Put(std::string("Model/") + name + ".template", "node Kol");
        // "Ev/fener" is not among the templates put above, which makes it the one to be fetched.
        Put("Zelk/ClassCatalog.asset", R"(entries [
            { profession 0, figure Savasci, templateRef "Model/govde" }
            { profession 4, figure Buyucu, templateRef "Ev/fener", normalHitFx 5 }
        ])");
        // One of these loads, one names a model that does not exist, and the blank one is not
        // counted at all.
        Put("Zelk/WorldModels.asset", "entries [{ templateRef Model/tas }, { templateRef Model/yok }, {}]");
        // Who uses an effect decides when it is warmed. 2 and 3 belong to one class each, and 4 to
        // the monster Kurt alone. 1 is shared by Savasci and Kurt, 5 by Buyucu (as normalHitFx)
        // and Kurt, so these two are for everybody.
        Put("Zelk/FxCatalog.asset", R"(
            entries [{ id 1, templateRef Model/genel }, { id 2, templateRef Model/kilic }, { id 3, templateRef Model/buyu }
                     { id 4, templateRef Model/kurt }, { id 5, templateRef Model/genel }]
            attacks [{ figure Savasci, effectId 2 }, { figure Buyucu, effectId 3 }, { figure Kurt, effectId 4 }
                     { figure Kurt, effectId 1 }, { figure Savasci, effectId 1 }, { figure Kurt, effectId 5 }]
        )");
    }
    ~ZelkPreloadTest() override
    {
        Engine::World::Reset();
        Preload::Reset();
        // The priority belongs to the process and would stay changed for the tests that follow.
        Background::SetPriority(Priority::Normal);
    }

    void Start(std::vector<std::string> arguments = {})
    {
        arguments.insert(arguments.end(), {"-zelkAaUrl", Server.Address("/aa")});
        Application::SetArguments(arguments);
        Preload::Boot();
    }
};

}

TEST_F(ZelkPreloadTest, TheLoadingScreenWaitsForWhatTheDeviceHas)
{
    Start();
    EXPECT_EQ(Background::CurrentPriority(), Priority::Low);
    float progress = -1;
    Finish(Preload::Wait([&](float p) { progress = p; }));
    EXPECT_TRUE(Preload::Done() && Preload::AllDone());
    EXPECT_GE(progress, 0);
    EXPECT_EQ(Background::CurrentPriority(), Priority::BelowNormal);
    // Effects 1 and 5 share Model/genel but count as two.
    EXPECT_EQ(Preload::WarmCount(), 5) << "a body, two models of the world, two effects for everybody";
    EXPECT_EQ(Preload::WarmFxCount(), 2);
    EXPECT_EQ(Preload::WarmHazir(), 5) << "one of them is missing and holds up nobody";
    EXPECT_EQ(Preload::UzakSayisi, 1);
    EXPECT_EQ(Queries(), 0);
    EXPECT_EQ(Logged("efekt ısıtma: 2/5 (meslek becerisi 2 — yalnız kendi mesleği girişte; yalnız canavar 1 — ilk saldırıda)"),
              1);
    // Only three of the seven catalogs are put by the fixture.
    EXPECT_EQ(Logged("[ZELK-UZUN] ön yükleme bitti: 3/7 katalog, paket modeli 5 ("), 1);
}

TEST_F(ZelkPreloadTest, WhoEntersAnotherMapStillHasABody)
{
    Start();
    Finish(Preload::Wait({}));
    Application::MemoryRunsLow.Raise();    // lets go of all that nobody holds, as a map does after some minutes
    Engine::World::Frame(0.1f);
    // The body outlasts the event, so it is still held after the wait, unlike the effects in the
    // next test.
    EXPECT_TRUE(Icerik::ZelkIcerik::Get<Template>({"Model/govde"}));
}

/// Who levels up after hours sees it at once: an effect that has to be loaded first is never shown.
TEST_F(ZelkPreloadTest, EffectsStayUntilMemoryRunsLow)
{
    const auto isThere = [] { return Icerik::ZelkIcerik::Get<Template>({"Model/genel"}) != nullptr; };
    Start();
    Finish(Preload::Wait({}));
    Icerik::Unused::LetGo(0);
    EXPECT_TRUE(isThere());
    Application::MemoryRunsLow.Raise();
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(isThere());
}

TEST_F(ZelkPreloadTest, TheLoadingScreenDoesNotWaitForWhatLowMemoryHasTaken)
{
    Start();
    // The models are ready and then lost before anybody waits. A Wait() that looked for them again
    // could hang here.
    Until([] { return Preload::WarmHazir() == 5; });
    Application::MemoryRunsLow.Raise();
    Engine::World::Frame(0.1f);
    Finish(Preload::Wait({}));
    EXPECT_TRUE(Preload::Done());
}

TEST_F(ZelkPreloadTest, AClassBringsItsEffectsWithIt)
{
    Start();
    Preload::SinifIsit(0);    // before the effects are known
    Preload::SinifIsit(-1);
    Finish(Preload::Wait({}));
    // Class 0 was asked for early and has its effect 2 by now, so only 3, that of Buyucu, is left.
    EXPECT_EQ(Preload::YuklenmemisSinifFx(5), std::vector<int32_t>{3});
    Preload::SinifIsit(4);
    // A second call for the same class adds nothing: its line is logged once.
    Preload::SinifIsit(4);
    EXPECT_EQ(Logged("[ZELK-UZUN] meslek 0 ısıtma: beceri efekti 1, varsayılan parça 0 (figür Savasci)"), 1);
    EXPECT_EQ(Logged("[ZELK-UZUN] meslek 4 ısıtma: "), 1);
    Until([] { return Preload::WarmHazir() == Preload::WarmCount(); });
    EXPECT_TRUE(Preload::YuklenmemisSinifFx(5).empty());
}

TEST_F(ZelkPreloadTest, WhatMustBeFetchedComesAfterTheFirstMap)
{
    Start();
    Finish(Preload::Wait({}));
    Preload::UzakIsit();
    // Two seconds after the call the server has not been asked for anything; the fetch comes in
    // the frames run below.
    Engine::World::Frame(2);
    EXPECT_EQ(Queries(), 0);
    Until([] { return Preload::UzakYuklenen == 1; }, 0.5f);
    EXPECT_EQ(Queries(), 1);
    Until([&] { return Logged("[ZELK-UZUN] uzak ısıtma bitti: 1/1 model, ") == 1; });
}

TEST_F(ZelkPreloadTest, SwitchesChangeWhatIsLoadedWhen)
{
    Start({"-zelkOnYukleme", "0"});
    // With preloading switched off Wait() still has to end, though Done() stays false.
    Finish(Preload::Wait({}));
    EXPECT_FALSE(Preload::Enabled() || Preload::Done());

    // With these switches all five effects are warmed instead of two, but not before Wait() is
    // called, and the given priority stays instead of going to Low and then BelowNormal.
    Start({"-zelkA4EskiIsitma", "-zelkA3IsitmaSonra", "-zelkA3OnOncelik", "High"});
    EXPECT_EQ(Background::CurrentPriority(), Priority::High);
    Until([] { return Preload::AllDone(); });
    Engine::World::Frame(0.01f);
    EXPECT_EQ(Preload::WarmCount(), 0) << "not before somebody waits";
    Finish(Preload::Wait({}));
    EXPECT_EQ(Preload::WarmFxCount(), 5);
    EXPECT_EQ(Background::CurrentPriority(), Priority::High);
}
