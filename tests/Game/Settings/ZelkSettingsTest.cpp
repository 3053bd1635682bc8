/*
 * Checks the settings store from the table of keys to the file on disk. Values come from the
 * player's file, then from the shipped defaults, then from the table, and are brought into their
 * range. Setters change memory and mark it dirty; Save merges the changes into the file as it is
 * by then, and Load reads it anew. Many tests write to Path directly, behind the store's back, to
 * play a second game, a crash or a broken disk. The store is static, so the fixture has to clean
 * up after each test.
 */
#include "Game/Settings/ZelkSettings.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Saving.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Quality.h"
#include "Game/Settings/SettingsFile.h"
#include "Game/Settings/ZelkScreenStartup.h"
#include "TestData/ErrorOf.h"
#include "TestData/FullDisk.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <thread>

#include <sys/mount.h>

using namespace Zelk;
using namespace Zelk::Settings;
using Engine::Application::SetArguments;

namespace {

// Gives a test its own settings file and a 1920x1080 screen, and records the keys that the store
// reports as changed.
class ZelkSettingsTest : public testing::Test, public TestData::SettingsFile {
public:
    ZelkSettingsTest() { Engine::Screen::PutSize(1920, 1080); }
    ~ZelkSettingsTest() override
    {
        Engine::Saving::Finish();    // else it fails once the folder is gone, and the next test hears of it
        SetArguments({});
        Engine::Screen::PutSize(1280, 720);
    }

    std::string Changes;    // since the test began
    // Keys are joined with a space after each, which is why the expected texts end in one. The
    // order of the reports is checked too.
    Base::Subscription Listening = ZelkSettings::Changed.Subscribe([this](const std::string& key) { Changes += key + " "; });
};

}

TEST(ZelkSettingKeys, StandInTheTableOnceAndSayWhatTheyAre)
{
    // Names that differ only in case count as one here, as they do for Find. A duplicate would
    // make the set smaller than 129.
    std::set<std::string, Base::LessIgnoreCase> names;
    for (const ZelkSettingKey& key : ZelkSettingKeys::All)
        names.emplace(key.Key);
    EXPECT_EQ(names.size(), 129u);
    EXPECT_EQ(ZelkSettings::Find("UI_visiblerange")->ToString(), "[UI] ui_VisibleRange (Float, varsayılan 160.000000, sayfa UI)");
    EXPECT_EQ(ZelkSettings::Find("bWindowed")->ToString(), "[Gfx] bWindowed (Bool, varsayılan 0)");
    EXPECT_EQ(ZelkSettings::Find("nothing"), nullptr);
}

TEST_F(ZelkSettingsTest, WithoutAFileDefaultsHold)
{
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::LastNote, "ayar dosyası yok, varsayılanlar: " + Path);
    EXPECT_EQ(ZelkSettings::MusicVolume(), 70);
    // The table's own default is true, as the test of ResetGroup shows; without a file the value
    // for a first start wins.
    EXPECT_FALSE(ZelkSettings::GetBool("ui_HidePlayerName")) << "a player's first start differs from the table";
    EXPECT_TRUE(ZelkSettings::GetBool("ui_HideAttrStrData"));
    EXPECT_TRUE(ZelkSettings::GetBool("r_GlowEffect"));
    EXPECT_EQ(ZelkSettings::GetInt("ui_ShowEquipLevel"), INT32_MAX);
    EXPECT_EQ(ZelkSettings::WindowWidth(), 1920);
    // With no size stored, the width follows the screen, but not below 800.
    Engine::Screen::PutSize(640, 480);
    EXPECT_EQ(ZelkSettings::WindowWidth(), 800);
    // Asking for a typed value with an unknown key is an error, while GetRaw answers that there is
    // none.
    EXPECT_EQ(TestData::ErrorOf([] { ZelkSettings::GetInt("r_None"); }), "ArgumentError: bilinmeyen ayar anahtarı 'r_None'");
    EXPECT_EQ(ZelkSettings::GetRaw("r_None"), std::nullopt);
}

TEST_F(ZelkSettingsTest, ShippedDefaultsStandBehindTheFile)
{
    // Three layers in one test: the music volume comes from here, the effect volume from the
    // player's file, and bWindowed from the table.
    Put("Zelk/ayar_varsayilan.ini", "[AVSet]\na_MusicVolume=40\nbWindowed=1\n[DefaultOpt]\nITEM1=66\nSKILL1=75\n");
    // SKILL1 is present but empty. That must hide the shipped 75, or a player could not unbind a
    // key.
    Write("[Audio]\na_EffectVolume=10\n[SHORTCUT]\nSKILL1=\n");
    EXPECT_EQ(ZelkSettings::MusicVolume(), 40);
    EXPECT_EQ(ZelkSettings::EffectVolume(), 10);
    EXPECT_FALSE(ZelkSettings::Windowed()) << "it belongs to no group";
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "66");
    EXPECT_EQ(ZelkSettings::GetShortcut("SKILL1"), "") << "an empty binding is one";
    EXPECT_EQ(ZelkSettings::GetShortcut("JUMP1"), std::nullopt);
    ZelkSettings::SetShortcut("ITEM1", "1066");
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "1066");
    // One report, for the setter; reading through the layers above has reported nothing.
    EXPECT_EQ(Changes, "ITEM1 ");
}

TEST_F(ZelkSettingsTest, ValuesStayInTheirRange)
{
    // The byte order mark before the first section must not hide [Gfx]; otherwise nWindowBitCount
    // would not be found. Too large values are cut (7 to 2, 150 to 100), 24 becomes 32 and 1.5 is
    // rounded to 2.
    Write("\xEF\xBB\xBF[Gfx]\nnWindowBitCount=24\n[Graphic]\nr_ParticleLevel=7\nr_ShadowLevel=1.5\nr_Gamma=bright\n"
          "[Audio]\na_MusicVolume=150.000000\n");
    EXPECT_EQ(ZelkSettings::ParticleLevel(), 2);
    EXPECT_EQ(ZelkSettings::MusicVolume(), 100);
    EXPECT_EQ(ZelkSettings::GetInt("nWindowBitCount"), 32);
    EXPECT_EQ(ZelkSettings::ShadowLevel(), 2);
    EXPECT_EQ(ZelkSettings::Gamma(), 1.1f) << "no number: the default";

    // The key may be written in another case; the report below still carries the table's spelling.
    ZelkSettings::Set("A_MUSICVOLUME", 50.0f);
    EXPECT_EQ(ZelkSettings::GetRaw("a_MusicVolume"), "50.000000");
    ZelkSettings::SetMusicVolume(150);
    EXPECT_EQ(ZelkSettings::GetRaw("a_MusicVolume"), "100.000000");
    // Already 100 after the cut from 150, so this call reports nothing. Three reports remain from
    // four calls.
    ZelkSettings::SetMusicVolume(100);
    ZelkSettings::SetShadowLevel(-3);
    EXPECT_EQ(ZelkSettings::GetRaw("r_ShadowLevel"), "0");
    EXPECT_EQ(Changes, "a_MusicVolume a_MusicVolume r_ShadowLevel ");
    EXPECT_TRUE(ZelkSettings::Dirty);
}

TEST_F(ZelkSettingsTest, AGroupIsResetToWhatIsShipped)
{
    Write("[Audio]\na_MusicVolume=1\n[UI]\nui_RejectSwap=0\nui_HidePlayerName=0\n");
    // The group's name is found in any case, and the result is the number of keys reset. No
    // defaults are shipped in this test, so the volume returns to the table's 70.
    EXPECT_EQ(ZelkSettings::ResetGroup("avset"), 24);
    EXPECT_EQ(ZelkSettings::MusicVolume(), 70);
    ZelkSettings::ResetGroup("INDIV");
    EXPECT_FALSE(ZelkSettings::GetBool("ui_RejectSwap")) << "refusals are the player's own";
    EXPECT_TRUE(ZelkSettings::GetBool("ui_HidePlayerName")) << "the first start has no say here";
}

TEST_F(ZelkSettingsTest, AnOlderClientsFileIsImported)
{
    const std::string old = Path + ".old";
    EXPECT_FALSE(ZelkSettings::ImportFrom(old));
    EXPECT_EQ(ZelkSettings::LastNote, "içe aktarılacak dosya yok: " + old);
    // The section's name doesn't matter for a known key, values are cut as usual (130 to 100), and
    // an unknown key is passed over.
    Base::Files::Write(old, "[Anything]\nA_MusicVolume=130\nUnknown=5\n[ShortCut]\nITEM1=2066\n");
    EXPECT_TRUE(ZelkSettings::ImportFrom(old));
    EXPECT_EQ(ZelkSettings::MusicVolume(), 100);
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "2066");
    EXPECT_TRUE(ZelkSettings::Dirty);
    // An import changes memory alone; the player's file appears with the next Save.
    EXPECT_FALSE(Base::Files::Exists(Path));
}

// ---- the file

TEST_F(ZelkSettingsTest, OutlastTheProgram)
{
    Write("; mine\n[UI]\nui_ShowPing=1\nMyOwn=x\n");
    ZelkSettings::SetMusicVolume(33);
    ZelkSettings::SetShortcut("ITEM1", "1066");
    ASSERT_TRUE(ZelkSettings::Save());
    EXPECT_FALSE(ZelkSettings::Dirty);
    EXPECT_EQ(ZelkSettings::LastNote, "ayarlar kaydedildi: " + Path);

    // Load drops what was not saved, so 33 comes back from the file and not this 1.
    ZelkSettings::SetMusicVolume(1);    // never saved
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::MusicVolume(), 33);
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "1066");
    const std::string text = Read();
    // Comments, order and unknown keys of the player's file survive a save; what the store adds
    // comes after them.
    EXPECT_TRUE(text.starts_with("; mine\n[UI]\nui_ShowPing=1\nMyOwn=x\n")) << text;
    EXPECT_EQ(text.find("nWindowWidth"), text.npos) << "the window's size is only written when somebody chose one";
    // Defaults are written out as well, though nobody has set these two.
    EXPECT_NE(text.find("\nui_HideAttrStrData=1\n"), text.npos);
    EXPECT_NE(text.find("[Graphic]\nr_DynamicLightLevel=0\n"), text.npos);
}

TEST_F(ZelkSettingsTest, TwoGamesOfOnePlayerKeepEachOthersChanges)
{
    Write("[Gfx]\nbWindowed=1\nnWindowWidth=1280\nnWindowHeight=720\n"
          "[Audio]\na_MusicVolume=10\na_EffectVolume=10\n[SHORTCUT]\nITEM1=66\nSKILL1=75\n");
    // Written past the store, which still holds the values loaded above. The other game has
    // changed the effect volume and ITEM1 and has dropped the [Gfx] section.
    Base::Files::Write(Path, "[Audio]\na_MusicVolume=10\na_EffectVolume=20\n[SHORTCUT]\nITEM1=77\n");    // by the other one
    ZelkSettings::SetMusicVolume(30);
    ASSERT_TRUE(ZelkSettings::Save());
    EXPECT_EQ(Read().find("nWindowWidth"), std::string::npos) << "the other one has given its size up";
    // The save took the other game's 20 into the file but left this game's memory alone.
    EXPECT_EQ(ZelkSettings::EffectVolume(), 10) << "nothing changes in the middle of a fight";

    // The music volume saved as 30 is overwritten by the other game. This game has not set it
    // since that save, so 40 must win, while its newly set effect volume of 50 beats the 20.
    Base::Files::Write(Path, "[Audio]\na_MusicVolume=40\na_EffectVolume=20\n[SHORTCUT]\nITEM1=77\n");
    ZelkSettings::SetEffectVolume(50);
    ASSERT_TRUE(ZelkSettings::Save());
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::MusicVolume(), 40);
    EXPECT_EQ(ZelkSettings::EffectVolume(), 50);
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "77");
    EXPECT_EQ(ZelkSettings::GetShortcut("SKILL1"), "75") << "what the file lacks comes from this game";
}

TEST_F(ZelkSettingsTest, AnotherGameMaySaveFirst)
{
    ZelkSettings::Load();
    // The file appears after Load has found none. Values from that Load are mere defaults and must
    // not replace what the other game has written.
    Base::Files::Write(Path, "[Audio]\na_EffectVolume=20\n[SHORTCUT]\nITEM1=77\n");
    ZelkSettings::SetMusicVolume(30);
    ASSERT_TRUE(ZelkSettings::Save());
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::MusicVolume(), 30);
    EXPECT_EQ(ZelkSettings::EffectVolume(), 20);
    EXPECT_EQ(ZelkSettings::GetShortcut("ITEM1"), "77");
}

TEST_F(ZelkSettingsTest, ACrashWhileSavingLeavesTheOldFile)
{
    Write("[Audio]\na_MusicVolume=33\n");
    ZelkSettings::SetMusicVolume(44);
    {
        // It ends with this block, so that the second Save below has room again.
        const TestData::FullDisk full(1000);
        EXPECT_FALSE(ZelkSettings::Save());
    }
    EXPECT_TRUE(ZelkSettings::LastNote.starts_with("ayarlar kaydedilemedi: ")) << ZelkSettings::LastNote;
    // Still dirty, so the change is not lost: the next Save writes it.
    EXPECT_TRUE(ZelkSettings::Dirty);
    EXPECT_EQ(Read(), "[Audio]\na_MusicVolume=33\n");
    EXPECT_TRUE(ZelkSettings::Save());

    // A half-written temporary file beside the real one must not disturb loading.
    Base::Files::Write(Path + ".1.tmp", "[Aud");    // where another process died
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::MusicVolume(), 44);
}

TEST_F(ZelkSettingsTest, ASaveThatFailsLaterIsToldAndMadeUpFor)
{
    ZelkSettings::Load();
    std::filesystem::create_directories(Path);    // the text can be written beside it, but not take its place
    int told = 0;
    // The subscription has to live as long as the failure may still arrive.
    const auto hears = ZelkSettings::SaveFailed.Subscribe([&] { told++; });
    ZelkSettings::SetMusicVolume(44);
    // True means that the save has been started. Replacing the file fails later, which SaveFailed
    // tells.
    EXPECT_TRUE(ZelkSettings::Save());
    // The failure happens outside this thread's control and is delivered in a frame, so the loop
    // gives it real time and frames, for at least ten seconds before it gives up.
    for (int i = 0; i < 10'000 && told == 0; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Engine::World::Frame(0.01f);
    }
    EXPECT_EQ(told, 1);
    // Save had counted the change as written; the failure has to take that back, or the next Save
    // would have nothing to make up for.
    EXPECT_TRUE(ZelkSettings::Dirty);
    EXPECT_TRUE(ZelkSettings::LastNote.starts_with("ayarlar kaydedilemedi: ")) << ZelkSettings::LastNote;
    std::filesystem::remove(Path);
    EXPECT_TRUE(ZelkSettings::Save());
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::MusicVolume(), 44);
}

TEST_F(ZelkSettingsTest, ADamagedFileIsReadAsFarAsItGoes)
{
    // Zero bytes, a broken header, a value that is no number and a last line cut short. The
    // damaged volume falls back to 70, and the good line after it is still read.
    Write(std::string(100, '\0') + "\n\xFF\xFE[[[\n[Audio]\na_MusicVolume=\xC3\na_EffectVolume=20\n[Aud");
    EXPECT_EQ(ZelkSettings::MusicVolume(), 70);
    EXPECT_EQ(ZelkSettings::EffectVolume(), 20);
    EXPECT_TRUE(ZelkSettings::Save());
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::EffectVolume(), 20);
}

TEST_F(ZelkSettingsTest, AFileThatCantBeReadIsPutAsideNotReplaced)
{
    std::filesystem::create_directories(std::filesystem::path(Path).parent_path());
    std::filesystem::create_symlink("/proc/self/mem", Path);    // a file whose first byte is an error
    ZelkSettings::Load();
    EXPECT_TRUE(ZelkSettings::LastNote.starts_with("ayar dosyası okunamadı (can't read")) << ZelkSettings::LastNote;
    // The player hears nothing of it in a return value, so the note must reach the log.
    EXPECT_EQ(Log.back(), "[ZELK-AYAR] " + ZelkSettings::LastNote);
    ZelkSettings::SetMusicVolume(12);
    EXPECT_TRUE(ZelkSettings::Save());
    // The link itself was renamed, not what it points to: whatever could not be read is kept for
    // later.
    EXPECT_TRUE(std::filesystem::is_symlink(Path + ".damaged"));
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::MusicVolume(), 12);
}

TEST_F(ZelkSettingsTest, AFileThatCouldNotBeReadAtTheStartKeepsAllThatWasNotSetSince)
{
    Write("[Audio]\na_MusicVolume=33\na_EffectVolume=44\n");
    // The whole file steps aside for an unreadable one during Load and returns before Save, as
    // with a disk that fails for a moment.
    std::filesystem::rename(Path, Path + ".whole");
    std::filesystem::create_symlink("/proc/self/mem", Path);
    ZelkSettings::Load();
    ZelkSettings::SetMusicVolume(12);
    std::filesystem::rename(Path + ".whole", Path);
    EXPECT_TRUE(ZelkSettings::Save());
    // The one case here in which Save changes memory: this value was never read, so memory held a
    // default, and the file's 44 replaces it. The 12 was set since and stays.
    EXPECT_EQ(ZelkSettings::EffectVolume(), 44);
    ZelkSettings::Load();
    EXPECT_EQ(ZelkSettings::EffectVolume(), 44);
    EXPECT_EQ(ZelkSettings::MusicVolume(), 12);
    EXPECT_FALSE(std::filesystem::exists(Path + ".damaged"));
}

TEST_F(ZelkSettingsTest, AFileThatCantBeReplacedIsOverwritten)
{
    // The long comment makes the file far larger than the imported one.
    Write("[Audio]\na_MusicVolume=33\n" + std::string(20'000, ';') + "\n");
    // A file mounted on itself can be written but not replaced by a rename, which Linux refuses
    // for a mount point. The store then has to write into the file itself.
    if (mount(Path.c_str(), Path.c_str(), nullptr, MS_BIND, nullptr) != 0)
        GTEST_SKIP() << "only an administrator can mount the file";
    ZelkSettings::Load();
    Base::Files::Write(Path + ".short", "[Audio]\na_MusicVolume=44\n");
    ZelkSettings::ImportFrom(Path + ".short");
    const bool saved = ZelkSettings::Save();
    const std::string text = Read();
    // Before the checks, and with no ASSERT in between, since a mount left behind would keep the
    // folder from being removed.
    umount(Path.c_str());
    EXPECT_TRUE(saved) << ZelkSettings::LastNote;
    EXPECT_TRUE(text.starts_with("[Audio]\na_MusicVolume=44.000000\n"));
    // The two are the settings file and the imported one; a temporary file left over would be a
    // third.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(std::filesystem::path(Path).parent_path()), {}), 2)
        << "nothing is left beside it";
}

TEST_F(ZelkSettingsTest, AStartForTestsNeverTouchesThePlayersFile)
{
    // Arguments that a player's start may carry are no test, even -zelkW, which does count as
    // automation for the window. Names are compared with their case, so -zelkhost is unknown and
    // counts as a test. A path after -zelkSettings lifts the ban; the switch without one doesn't.
    const struct {
        std::vector<std::string> arguments;
        bool test;
    } cases[] = {{{"-zelkHost", "1.2.3.4", "-zelkW", "800"}, false},
                 {{"-zelkMobilKalite", "0", "-zelkGrafikIlk", "dusuk", "-zelkUretim", "-zelkAttribAllot", "-zelkKindred"}, false},
                 {{"-zelkMobile", "-zelkLegacyHud"}, false},
                 {{"-zelkBuildTest"}, true},
                 {{"-zelkhost"}, true},
                 {{"-batch"}, true},
                 {{"-zelkBuildTest", "-zelkSettings", "x.cfg"}, false},
                 {{"-zelkBuildTest", "-zelkSettings"}, true}};
    EXPECT_FALSE(ZelkSettings::TestRunWithoutPath()) << "the path was set by code";
    // A path set by code would hide the arguments, as the line above shows.
    ZelkSettings::SetFilePath({});
    for (const auto& c : cases) {
        SetArguments(c.arguments);
        EXPECT_EQ(ZelkSettings::TestRunWithoutPath(), c.test) << Base::Join(c.arguments, " ");
    }
    // The arguments of the last case still hold, which is a test without a path, so Save must
    // refuse.
    EXPECT_FALSE(ZelkSettings::Save());
    EXPECT_TRUE(ZelkSettings::LastNote.starts_with("otomasyon koşusu")) << ZelkSettings::LastNote;
}

// ---- the screen

TEST_F(ZelkSettingsTest, TheDesktopsSizeIsNotStored)
{
    // Full screen in the display's own size. Save drops the numbers, since stored they would pin
    // 1920x1080 when the display changes.
    Write("[Gfx]\nbWindowed=0\nnWindowWidth=1920\nnWindowHeight=1080\n");
    EXPECT_TRUE(ZelkSettings::Save());
    EXPECT_EQ(ZelkSettings::GetRaw("nWindowWidth"), std::nullopt);
    Engine::Screen::PutSize(2560, 1440);    // another display
    EXPECT_EQ(ZelkSettings::WindowHeight(), 1440);
}

TEST_F(ZelkSettingsTest, GraphicsAreAppliedToTheScreen)
{
    Write("[Gfx]\nbWindowed=1\nnWindowWidth=1280\nnWindowHeight=720\n[Graphic]\nr_ShadowLevel=1\n");
    EXPECT_EQ(ZelkSettings::ApplyGraphics(), "grafik uygulandı: 1280x720 pencere, gölge 1 → Hard");
    EXPECT_EQ(Engine::Screen::Width(), 1280);
    // Reads the flag and clears it in one step: it is static and would tell later tests that the
    // player has chosen. The shadows below are put back for the same reason.
    EXPECT_TRUE(std::exchange(ZelkScreenStartup::UserApplied, false));
    Engine::Quality::Active().Shadows = Engine::Quality::Shadows::All;
}
