/*
 * Builds the page for the screen, picture quality and sound, and adds a row for downloading all
 * content on phones. Controls write values for TabView, and the callbacks gathered in _refresh
 * bring the widgets back in line with them. The chosen quality is held apart in Quality: picking a
 * level writes a set of presets, and deriving goes the other way, from the values to a level.
 * BuildView has to run before BuildIcerik, which hides some of its rows, and LookAtScreen before
 * ChoosesScreen, which compares against what it recorded.
 */
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "Base/ConfigKey.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Game/Settings/ZelkScreenStartup.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <filesystem>

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkUiText::T;
namespace ZelkSettings = Settings::ZelkSettings;
namespace ZelkIcerik = Icerik::ZelkIcerik;

namespace {

constexpr const char* KQuality = "r_GrafikKademe";
constexpr const char* KHdr = "r_EnableHDR";
// Indexed by High, Medium and Low, so High stores 2 and Low stores 0. Tier 3 has no radio button
// of its own and counts as High.
constexpr int32_t RadioTier[] = {2, 1, 0}, UltraTier = 3;
// Sizes taken from the display or the window are not listed below this, and a smaller pending size
// is shown as the desktop entry.
constexpr int32_t LeastWidth = 800, LeastHeight = 600;

enum Word : uint32_t {
    HighWord = 2114,
    MediumWord = 4918,
    LowWord = 2115,
    CustomWord = 4919,
    OnWord = 2118,
    OffWord = 2119,
    DesktopWord = 18064
};

/// Two columns, each of captions and what is set there.
constexpr float Left = 15, LeftSlider = 89, Right = 280, RightSlider = 359;

// Centres a text row on the slider beside it by moving it half the difference of their heights,
// which is upwards when the row is the taller one.
constexpr float BesideSlider(float y) { return y + (ZelkW5SettingsUi::M::SliderH - ZelkW5SettingsUi::M::RowH) / 2; }

using Choices = decltype(ZelkW5SettingsUi::ListDef::items);
const Choices YAD{{HighWord, 2}, {MediumWord, 1}, {LowWord, 0}}, OnOff{{OnWord, 1}, {OffWord, 0}};

/// For high, medium and low.
const std::pair<const char*, std::array<float, 3>> Presets[] = {
    {"r_ParticleLevel", {2, 1, 0}},        {"r_ChaTexQualityLevel", {2, 1, 1}}, {KHdr, {1, 1, 0}},
    {"r_SceneTexQualityLevel", {2, 1, 0}}, {"r_ShadowLevel", {2, 1, 0}},        {"r_RenderWater", {2, 2, 0}}};

// Each row gives the key, the caption's text number, the choices, then the list's x and y and the
// caption's x. The numbers stored differ from row to row: "on" is 1 for HDR but 2 for
// r_RenderWater, which is also what its presets use.
const ZelkW5SettingsUi::ListDef Advanced[] = {
    {"r_ParticleLevel", 2108, YAD, 126, 247, Left},
    {"r_ChaTexQualityLevel", 4920, {{HighWord, 2}, {MediumWord, 1}}, 296, 247, 197},
    {"r_GrassRenderLevel", 8675, {{HighWord, 3}, {MediumWord, 2}, {LowWord, 1}, {OffWord, 0}}, 452, 247, 368},
    {KHdr, 53334, OnOff, 126, 275, Left, /*live*/ true},
    {"r_SceneTexQualityLevel", 4921, YAD, 296, 275, 197},
    {"ui_NoHighQualityText", 10920, OnOff, 452, 275, 368},
    {"r_ShadowLevel", 4922, OnOff, 126, 303, Left},
    {"r_MultiSampleType", 9486, {{11657, 0}, {9485, 2}, {9481, 3}, {9484, 5}, {9482, 6}, {9480, 10}}, 296, 303, 197},
    {"r_RenderWater", 1854, {{OnWord, 2}, {OffWord, 0}}, 452, 303, 368},
};

/// The sizes that the legacy client's setup offers, by their numbers.
std::vector<std::string> SetupSizes()
{
    constexpr Base::ConfigKey start = "ResolutionValue"_key;
    const std::string_view key = start.Name();
    // Sorted by number rather than by text, so that entry 10 follows entry 9. When a number occurs
    // twice the later line wins.
    std::map<int32_t, std::string> byNumber;
    const Base::ConfigText setup = Game::ZelkClientData::Config("data/VunSetupText.ini");
    for (const Base::ConfigText::Line& line : setup.Lines())
        if (line.Key.starts_with(key))
            if (const auto number = Base::ParseInt(line.Key.substr(key.size())))
                byNumber[*number] = line.Value;
    // Used only when the setup text gives no numbered size at all; the two sources are never
    // mixed.
    if (byNumber.empty())
        return {"800*600", "1024*768", "1280*960", "1280*1024", "1360*768", "1440*900", "1680*1050"};
    std::vector<std::string> sizes;
    for (const auto& [number, size] : byNumber)
        sizes.push_back(size);
    return sizes;
}

// Whole megabytes of 1048576 bytes, rounded down: 3000000 bytes give 2.
int64_t Megabytes(int64_t bytes) { return bytes >> 20; }

std::string DownloadStatus(int64_t remaining, bool confirming)
{
    const auto& job = ZelkIcerik::ArkaPlanIs;
    const int64_t left = Megabytes(remaining);
    // Zero means that nothing is left to fetch, and a negative number that the amount is not
    // known.
    if (remaining <= 0)
        return T(remaining == 0 ? "W5.AY.CONTENT_ALL" : "W5.AY.CONTENT_UNKNOWN");
    // The question about mobile data goes before the state of the job, or the player would not see
    // what a second press confirms.
    if (confirming)
        return T("W5.AY.CONTENT_MOBILE", left);
    // Also keeps the lines below from reading a job that does not exist.
    if (!job || !job->Canli())
        return T("W5.AY.CONTENT_LEFT", left);
    if (job->YerYok)
        return T("W5.AY.CONTENT_FULL", Megabytes(job->YerGerekli), Megabytes(job->YerBos));
    // A waiting job names its reason: mobile data without permission, or otherwise the map.
    if (ZelkIcerik::ArkaPlanBekle())
        return T(ZelkIcerik::MobilVeri() && !ZelkIcerik::ArkaPlanMobilVeri ? "W5.AY.CONTENT_NO_WIFI" : "W5.AY.CONTENT_MAP", left);
    return T("W5.AY.CONTENT_LOADING", left, Megabytes(job->Inen), Megabytes(job->Toplam));
}

}

// ---- the page

void ZelkW5SettingsUi::BuildView(const Ref<Box>& page)
{
    Head(page, "BaslikGoruntu", "AY_View", 80);
    Caption(page, "Cozunurluk", Tx(9491), Left, 122, 72);
    BuildResolution(page);
    Caption(page, "GoruntuTuru", Tx(9483), Right, 122, 77);
    Drop(page, {"bWindowed", 0, {{2105, 1}, {2104, 0}}, RightSlider, 122, 0}, TabView, 107);

    constexpr float first = 152, second = 178;
    Caption(page, "Parlaklik", Tx(18241), Left, BesideSlider(first), 72);
    SliderRow(page, {.key = "r_Gamma", .x = LeftSlider, .y = first, .min = 0, .max = 200, .scale = 100});
    Caption(page, "Goris", Tx(4916), Right, BesideSlider(first), 77);
    SliderRow(page, {.key = "ui_VisibleRange", .x = RightSlider, .y = first, .min = 110, .max = 240, .live = false});
    Caption(page, "GorusAcisi", Tx(35504), Left, BesideSlider(second), 72);
    SliderRow(page, {.key = "ui_PopleNumber", .x = LeftSlider, .y = second, .min = 20, .max = 200, .scale = 100},
              ZelkW5Pieces::Caption(page, "KisiSayisi", {250, BesideSlider(second), 22, M::RowH}, "",
                                    {.size = M::LabelSize, .align = Align::MidlineRight}));
    Caption(page, "Katilimcilar", Tx(92124), Right, BesideSlider(second), 77);
    SliderRow(page, {.key = "r_ParticleScale", .x = RightSlider, .y = second, .min = 0, .max = 100, .scale = 100});

    constexpr float qualityY = 215, radioPitch = 77;
    Caption(page, "Kalite", Tx(5105), Left, qualityY, 200);
    constexpr uint32_t radios[] = {HighWord, MediumWord, LowWord, CustomWord};
    // The levels serve as indexes into radios, so High to Custom must stay in the order of that
    // array. The buttons start at 220, 297, 374 and 451, one unit apart.
    for (int32_t q = High; q <= Custom; q++)
        Radio(
            TL("RB_Kalite" + std::to_string(q), page, 220 + radioPitch * float(q), qualityY, 76, M::RowH), radios[q],
            [this, q] { return Quality == q; }, [this, q] { ChooseQuality(q); });
    // One box holds all the advanced rows, so that a single switch shows or hides them together.
    _advanced = Stretch("Gelismis", page);
    for (const ListDef& list : Advanced) {
        Caption(_advanced, "Etiket_" + list.key, Tx(list.label), list.lx, list.y, list.x - list.lx - 4);
        Drop(_advanced, list, TabView, 66);
    }
    BuildSound(page);
    // Runs on each refresh, as Quality may have changed. The sound section takes its own place
    // under the advanced rows when they are shown, and is moved by SoundShift when they are not.
    _refresh.push_back([this] {
        _advanced->SetActive(Quality == Custom);
        _sound->SetPosition({0, Quality == Custom ? 0 : M::SoundShift});
    });
}

void ZelkW5SettingsUi::BuildSound(const Ref<Box>& page)
{
    // As large as the whole page and placed at its origin, so its children use page coordinates
    // and still move as one.
    _sound = TL("Ses", page, 0, 0, M::Orig.X, M::Orig.Y);
    constexpr float first = 405, second = 433;
    Head(_sound, "BaslikSes", "AY_Sound", 367);
    Caption(_sound, "Muzik", Tx(2121), Left, BesideSlider(first), 72);
    SliderRow(_sound, {.key = ZelkSettings::KMusicVolume, .x = LeftSlider, .y = first, .min = 0, .max = 100});
    Caption(_sound, "Efekt", Tx(2122), Left, BesideSlider(second), 72);
    SliderRow(_sound, {.key = ZelkSettings::KEffectVolume, .x = LeftSlider, .y = second, .min = 0, .max = 100});
    Caption(_sound, "SesAyari", Tx(4924), Right, BesideSlider(first), 77);
    // Two radio buttons share one key: 0 selects the first, and any other value counts as muted.
    for (const bool mute : {false, true})
        Radio(
            TL(mute ? "RB_CLOSE_VOICE" : "RB_OPEN_VOICE", _sound, RightSlider, BesideSlider(mute ? second : first), 106, M::RowH),
            mute ? 4925 : 4926, [this, mute] { return (Val(TabView, ZelkSettings::KMute) != 0) == mute; },
            [this, mute] { Pend(TabView, ZelkSettings::KMute, mute); });
}

// Tells what the last refresh put on the page, so it can lag behind Quality until the next one.
// The page must have been built.
bool ZelkW5SettingsUi::AdvancedShown() const { return _advanced->MyNode().ActiveSelf(); }
float ZelkW5SettingsUi::SoundY() const { return -_sound->Position().Y; }

// ---- the size of the window

void ZelkW5SettingsUi::BuildResolution(const Ref<Box>& page)
{
    // Shared by the setter, the list and the refresh callback, which all outlive this method.
    // Opening the list replaces the contents, so an index means the same size for all three.
    const auto sizes = std::make_shared<std::vector<Resolution>>(Resolutions());
    const auto choose = _setters["Cozunurluk"] = [this, sizes](float index) {
        // An index outside the list takes the nearest end. The list cannot be empty, because
        // Resolutions begins with the desktop entry.
        const Resolution& size = (*sizes)[size_t(std::clamp(Base::ToInt(index), 0, int32_t(sizes->size()) - 1))];
        Pend(TabView, ZelkSettings::KWidth, float(size.width));
        Pend(TabView, ZelkSettings::KHeight, float(size.height));
    };
    const ZelkW5Form::Choice list(
        page, "Liste_Cozunurluk", {LeftSlider, 122, 107, M::DropH, M::LabelSize, 140}, Scaled, [sizes, choose] {
            *sizes = Resolutions();    // the window may have another size by now
            std::vector<ZelkW5Popup::Option> options;
            // The index is the number of options so far, so it matches the position in sizes.
            for (const Resolution& size : *sizes)
                options.push_back({size.text, [choose, index = float(options.size())] { choose(index); }});
            return options;
        });
    list.arrow->SetActive(false);
    DropTexts["Cozunurluk"] = list.value;
    _refresh.push_back([this, sizes, list] {
        const int32_t width = Base::ToInt(Val(TabView, ZelkSettings::KWidth)),
                      height = Base::ToInt(Val(TabView, ZelkSettings::KHeight));
        // A pending 0 by 0 matches the desktop entry. A size that is not listed, such as 1600 by
        // 900, is written out as 1600*900, while 640 by 480 falls back to the desktop's text.
        for (const Resolution& size : *sizes)
            if (size.width == width && size.height == height)
                return list.value->SetText(size.text);
        list.value->SetText(width >= LeastWidth && height >= LeastHeight ? Base::Format("{0}*{1}", width, height)
                                                                         : sizes->front().text);
    });
}

void ZelkW5SettingsUi::LookAtScreen()
{
    // Left empty in batch mode and on phones, which makes ChoosesScreen return false there and
    // leave the pending values alone.
    _screen.clear();
    if (Engine::Application::IsBatch() || Engine::Application::IsMobile())
        return;
    // Relies on the order of the modes: Maximised and those after it count as windowed.
    const bool windowed = Engine::Screen::CurrentMode() >= Engine::Screen::Mode::Maximised;
    _screen = {{ZelkSettings::KWindowed, float(windowed)},
               {ZelkSettings::KWidth, float(Engine::Screen::Width())},
               {ZelkSettings::KHeight, float(Engine::Screen::Height())}};
}

bool ZelkW5SettingsUi::ChoosesScreen()
{
    auto& pending = _pend[TabView];
    // Only a pending value that differs from the recorded one counts; choosing again what is
    // already in force is no change.
    const bool changed = std::any_of(_screen.begin(), _screen.end(), [&](const auto& now) {
        return pending.contains(now.first) && pending.at(now.first) != now.second;
    });
    // A window's size would be stretched over the whole display.
    if (changed && pending.contains(ZelkSettings::KWindowed) && pending.at(ZelkSettings::KWindowed) == 0
        && !pending.contains(ZelkSettings::KWidth)) {
        // Going from a 1280 by 720 window to full screen on a 1920 by 1080 display, with no width
        // chosen, makes 1920 and 1080 pending.
        const Engine::Screen::Resolution display = Settings::ZelkScreenStartup::NativeSize();
        pending[ZelkSettings::KWidth] = float(display.Width);
        pending[ZelkSettings::KHeight] = float(display.Height);
    }
    // After a change all three keys are pending together, since emplace keeps a value already
    // chosen and fills in the recorded one otherwise. The record then takes the new values, so the
    // same choice is not a change next time. Without a change the keys are dropped from the
    // pending map.
    for (auto& [key, value] : _screen)
        if (changed)
            value = pending.emplace(key, value).first->second;
        else
            pending.erase(key);
    return changed;
}

std::vector<ZelkW5SettingsUi::Resolution> ZelkW5SettingsUi::Resolutions()
{
    static const Base::Regex pair(R"((\d+)\s*\*\s*(\d+))");
    // The desktop entry comes first and has size 0 by 0. Others rely on that place: it is the text
    // shown for sizes that are too small.
    std::vector<Resolution> list{{Tx(DesktopWord), 0, 0}};
    try {
        // Texts without two numbers around a star are passed over; spaces around the star are
        // allowed.
        for (const std::string& text : SetupSizes())
            if (const auto match = pair.Find(text))
                list.push_back(
                    {text, Base::ParseInt(match->Groups[1]).value_or(0), Base::ParseInt(match->Groups[2]).value_or(0)});
        AddDisplayModes(list);
        const std::pair own{Engine::Screen::Width(), Engine::Screen::Height()};
        // The window's own size is given as the limit too, so it is listed even when it is larger
        // than the display, provided it reaches the least size.
        AddDisplayModes(list, std::vector{own}, own);
    } catch (const std::exception& error) {
        // What was gathered before the failure is still returned, at least the desktop entry.
        Base::Log::Warning("[W5-AYAR] çözünürlük listesi: {0}", error.what());
    }
    return list;
}

void ZelkW5SettingsUi::AddDisplayModes(std::vector<Resolution>& list,
                                       std::optional<std::vector<std::pair<int32_t, int32_t>>> modes,
                                       std::optional<std::pair<int32_t, int32_t>> native)
{
    // Only a caller that names no limit gets that of the display.
    if (!native) {
        const Engine::Screen::Resolution display = Settings::ZelkScreenStartup::NativeSize();
        native = {display.Width, display.Height};
    }
    if (!modes) {
        modes.emplace(1, *native);
        for (const Engine::Screen::Resolution& mode : Engine::Screen::Resolutions())
            modes->emplace_back(mode.Width, mode.Height);
    }
    // The set removes sizes that are reported more than once and sorts the rest by width, then
    // height. What the list already has is taken out next, so nothing appears twice.
    std::set<std::pair<int32_t, int32_t>> fresh(modes->begin(), modes->end());
    for (const Resolution& listed : list)
        fresh.erase({listed.width, listed.height});
    // On a 1920 by 1080 display, 1600 by 900 is added, while 2560 by 1440 and 640 by 480 are not.
    // A native width below 1 means an unknown display, and then there is no upper limit.
    for (const auto& [width, height] : fresh)
        if (width >= LeastWidth && height >= LeastHeight
            && (native->first < 1 || (width <= native->first && height <= native->second)))
            list.push_back({Base::Format("{0}*{1}", width, height), width, height});
}

// ---- quality

void ZelkW5SettingsUi::ChooseQuality(int32_t q)
{
    Quality = q;
    // Custom changes no setting; it only brings up the advanced rows through the refresh.
    if (q >= High && q <= Low) {
        // Pressing High while the tier is 3 keeps it at 3 instead of lowering it to 2.
        const bool staysUltra = q == High && Base::RoundToInt(Val(TabView, KQuality)) == UltraTier;
        _pend[TabView][KQuality] = float(staysUltra ? UltraTier : RadioTier[q]);
        for (const auto& [key, values] : Presets)
            if (key == std::string_view(KHdr))
                Store(key, values[size_t(q)]);
            else
                _pend[TabView][key] = values[size_t(q)];
    }
    Refresh();
}

void ZelkW5SettingsUi::Derive()
{
    // Kept apart from the refresh so that DefaultView can work out the level without redrawing the
    // page.
    DeriveQuietly();
    Refresh();
}

void ZelkW5SettingsUi::DeriveQuietly()
{
    const int32_t tier = Base::RoundToInt(Val(TabView, KQuality));
    // A level fits only if the tier and every preset agree. With tier 2 and high presets the
    // answer is High; lower r_ShadowLevel from 2 to 1 and High no longer fits, Medium fails on the
    // tier, and Custom remains.
    const auto matches = [&](int32_t q) {
        return (tier == RadioTier[q] || (tier == UltraTier && q == High))
               && std::all_of(std::begin(Presets), std::end(Presets), [&](const auto& preset) {
                      return Base::Approximately(Val(TabView, preset.first), preset.second[size_t(q)]);
                  });
    };
    Quality = matches(High) ? High : matches(Medium) ? Medium : matches(Low) ? Low : Custom;
}

void ZelkW5SettingsUi::DefaultView()
{
    constexpr float usualVolume = 70;
    const auto usual = [](const char* key) { return Base::ParseFloat(ZelkSettings::DefaultValue(key).value_or("")); };
    // A key whose default cannot be read as a number keeps its present value.
    for (const char* key : {KQuality, "ui_VisibleRange", "r_ParticleLevel", "r_ChaTexQualityLevel", "r_GrassRenderLevel",
                            "r_SceneTexQualityLevel", "r_ShadowLevel", "r_MultiSampleType", "r_RenderWater"})
        if (const auto value = usual(key))
            _pend[TabView][key] = *value;
    // The volumes go back to a fixed 70, not to the default values of the settings.
    Store(ZelkSettings::KMusicVolume, usualVolume);
    Store(ZelkSettings::KEffectVolume, usualVolume);
    if (const auto value = usual(KHdr))
        Store(KHdr, *value);
    // Comes last, because it reads the values written above. Refreshing is left to the caller.
    DeriveQuietly();
}

// ---- on phones: all of the game's content

void ZelkW5SettingsUi::BuildIcerik(const Ref<Box>& page)
{
    // The status line and the button take the place of these rows at 122. They are looked up by
    // name and used at once, so BuildView must have made them.
    for (const char* name : {"Cozunurluk", "Liste_Cozunurluk", "GoruntuTuru", "Liste_bWindowed"})
        page->MyNode().FindChild(name)->SetActive(false);
    _download.status = Caption(page, "IcerikDurum", "", Left, 122, 300);
    const auto button =
        ZelkW5Button::Create(page, "BN_ICERIK", T("W5.AY.CONTENT_GET"), ZelkW5Button::Kind::Ghost, [this] { ClickIcerik(); });
    PlaceTL(button->Rect(), 325, 122, 190, M::RowH);
    button->label->SetAutoSize(M::MinText, M::LabelSize);
    _buttons["BN_ICERIK"] = button->button;
}

void ZelkW5SettingsUi::ClickIcerik()
{
    // Measured anew on each press, so that the check for room does not use an old amount.
    const int64_t remaining = _download.remaining = ZelkIcerik::TumKalan(), room = ZelkIcerik::BosAlan();
    if (remaining == 0 || !_download.status)
        return IcerikYaz(true);
    // Refuses only when both amounts are known, as a negative one means unknown. BosPay is asked
    // for on top of the download itself.
    if (remaining > 0 && room >= 0 && room < remaining + ZelkIcerik::BosPay)
        return _download.status->SetText(T("W5.AY.CONTENT_NO_ROOM", Megabytes(remaining), Megabytes(room)));
    const bool mobileData = ZelkIcerik::MobilVeri();
    // On mobile data without permission the first press only asks. The second finds confirming
    // set, clears it and goes on to the download.
    _download.confirming = mobileData && !ZelkIcerik::ArkaPlanMobilVeri && !_download.confirming;
    if (!_download.confirming) {
        if (mobileData)
            ZelkIcerik::ArkaPlanMobilVeri = ZelkIcerik::MobilVeriIzni = true;
        // A job that is still alive goes on, so pressing again does not start a second one.
        if (const auto& job = ZelkIcerik::ArkaPlanIs; !(job && job->Canli()) && Ui && Ui->client)
            Ui->client->Run(ZelkIcerik::ArkaPlanIndir([client = Ui->client] { return client && client->MapEntering(); }));
        Base::Log::Info("[W5] Ayarlar: tüm içeriği indir ({0} MB, mobil veri {1})",
                        remaining < 0 ? "?" : std::to_string(Megabytes(remaining)), mobileData);
    }
    IcerikYaz(false);
}

void ZelkW5SettingsUi::IcerikYaz(bool yeniden)
{
    constexpr float measureEvery = 10, longMs = 50;
    if (!_download.status)
        return;
    const double now = _download.writtenAt = Engine::Time::Unscaled();
    // Counting what is left can take noticeable time, so without a request it is repeated only
    // after more than ten seconds.
    if (yeniden || !_download.measuredAt || now - *_download.measuredAt > measureEvery) {
        const double start = Engine::Time::Real();
        _download.remaining = ZelkIcerik::TumKalan();
        if (const float ms = float((Engine::Time::Real() - start) * 1000);
            !std::exchange(_download.measuredAt, now) || ms > longMs)
            Base::Log::Info("[W5] Ayarlar: tüm içerik denetimi {0:0} ms (kalan {1} MB)", ms, Megabytes(_download.remaining));
    }
    _download.status->SetText(DownloadStatus(_download.remaining, _download.confirming));
    // A waiting job does not count as work, so the button stays usable, for instance to allow
    // mobile data. An unknown amount leaves it usable as well.
    const bool atWork = ZelkIcerik::ArkaPlanIs && ZelkIcerik::ArkaPlanIs->Canli() && !ZelkIcerik::ArkaPlanBekle();
    _buttons["BN_ICERIK"]->SetInteractable(_download.remaining != 0 && !atWork);
}

}
