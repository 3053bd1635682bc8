/*
 * Goes through a list of map views, saves a picture of each in each quality tier, and measures
 * frame times where sizes were given. Steps first reads the arguments, which settle views, tiers,
 * sizes and variants; then Seclude hides the interface and makes the one camera that the later
 * steps share. Show loads a map when it differs from the current one, finds the focus and passes
 * it to ShowTier, which sets tier, light, character and camera before it draws or measures.
 * Results gather in JSON arrays that Steps hands to the report at the end. The functions in
 * ZelkGrafikHooks are optional and are tested before each call.
 */
#include "SelfTests/Graphics/ZelkGrafikCekim.h"

#include "Base/DateTime.h"
#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Machine.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Canvas.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"

#include <ranges>

namespace Zelk::Grafik {

using Base::Format;
using Base::Json;
using Engine::Quat;
using Engine::Ref;
using Engine::Routine;
using Engine::Vec3;
namespace Application = Engine::Application;
namespace SelfTests = Zelk::SelfTests;

namespace {

const SelfTests::Scenario::Entry<ZelkGrafikCekim> grafikCekim({.Switch = "-zelkGrafikCekim",
                                                               .Tag = "[ZELK-GRAFIK]",
                                                               .Kind = SelfTests::ScenarioKind::Offline,
                                                               .LogsInItself = true,
                                                               .MostSeconds = 3600});

// Names the tier when no hook can tell the current one. ShowTier then leaves the quality as it is
// instead of applying a tier.
constexpr std::string_view PresentTier = "mevcut";

}

// The numbers are x, z, pitch, yaw, dist and fov; what is left out keeps the defaults of View, so
// fov 45, day and no character. "jiangdu" looks at x 529, z 690 from 36 away with a pitch of 26.
// Show loads a map again whenever it differs from the one before, so neighbours on the same map
// share a load.
const std::vector<ZelkGrafikCekim::View> ZelkGrafikCekim::Views = {
    {"ova", "04_BaiLuPingYuan", "spawn", 0, 0, 42, 180, 24, 45, false, true},
    {"ova_genis", "04_BaiLuPingYuan", "spawn", 0, 0, 12, 150, 34},
    {"jiangdu", "01_ZhuCheng_003", "xz", 529, 690, 26, 200, 36, 45, false, true},
    {"su", "28_LianHuaChi", "su", 0, 0, 30, 200, 26},
    {"orman", "38_CuiZhuLin_001", "orman", 0, 0, 48, 160, 34},
    {"gece", "01_ZhuCheng_003", "xz", 529, 690, 22, 200, 30, 45, true, true},
    {"huludao", "30_huludao_001", "orman", 0, 0, 52, 180, 36, 45, false, true},
    {"huludao_genis", "30_huludao_001", "spawn", 0, 0, 14, 150, 32},
    {"huludao_cim", "30_huludao_001", "xz", 229, 49, 45, 200, 14, 45, false, true},
    {"huludao_su", "30_huludao_001", "su", 0, 0, 28, 200, 24},
    {"karakter", "01_ZhuCheng_003", "xz", 529, 690, 8, 200, 4.2f, 32, false, true},
    {"karakter_cim", "30_huludao_001", "xz", 240, 162, 38, 200, 3.6f, 32, false, true},
    {"karakter_cim_yakin", "30_huludao_001", "xz", 240, 162, 14, 200, 2, 30, false, true},
    {"karakter_cim_gece", "30_huludao_001", "xz", 240, 162, 38, 200, 3.6f, 32, true, true},
    {"huludao_gok", "30_huludao_001", "spawn", 0, 0, 2, 150, 12},
    {"sehir_gok", "01_ZhuCheng_003", "xz", 529, 690, 2, 20, 12},
    {"gece_gok", "68_TaoYuanCun_002", "spawn", 0, 0, 8, 150, 26},
    {"kar_gok", "79_JianShan_001", "spawn", 0, 0, 2, 150, 12},
    {"sicak_gok", "80_QingYuYuan_001", "spawn", 0, 0, 2, 150, 12},
    {"huludao_gece", "30_huludao_001", "spawn", 0, 0, 2, 150, 12, 45, true},
    {"sehir_gece", "01_ZhuCheng_003", "xz", 529, 690, 2, 20, 12, 45, true},
};

Routine ZelkGrafikCekim::Steps()
{
    // The arguments come first because Seclude sizes the camera's target from _picture.
    ReadArguments();
    Seclude();
    if (Application::HasArgument("-zelkGrafikSu"))
        co_await ShowWaters();
    else
        for (const View& view : _views)
            co_await Show(view);
    Bellek("son");
    Step(Format("BİTTİ: hata {0}", fails.size()));
    AddJson("prefix", _prefix);
    AddJson("time", Format("{0:yyyy-MM-dd}T{0:HH:mm:ss}", Base::DateTime::Now()));
    AddJson("gpu", Engine::Graphics::About().Name);
    AddJson("api", Engine::Graphics::About().Version);
    // The arrays are moved out here, so nothing may be added to them afterwards.
    AddJson("views", std::move(_viewJson));
    AddJson("bench", std::move(_benchJson));
    AddJson("audit", std::move(_auditJson));
}

void ZelkGrafikCekim::ReadArguments()
{
    const auto list = [](std::string_view name) {
        std::vector<std::string> entries;
        // Kept in a variable because the pieces from Split are views into this text and must not
        // outlive it.
        const std::string value = Application::Argument(name);
        for (const std::string_view each : Base::Split(value, ','))
            if (const std::string_view entry = Base::Trim(each); !entry.empty())
                entries.emplace_back(entry);
        return entries;
    };
    // "1280x720" gives 1280 by 720. "1280" and "1280x720x2" give nothing, since there must be
    // exactly two parts.
    const auto size = [](std::string_view text) -> std::optional<Size> {
        const auto parts = Base::Split(text, 'x');
        const auto width = Base::ParseInt(parts[0]), height = parts.size() == 2 ? Base::ParseInt(parts[1]) : std::nullopt;
        return width && height ? std::optional(Size{*width, *height}) : std::nullopt;
    };
    _prefix = Application::Argument("-zelkGrafikOnek", "cekim");
    Spec.Report = _report = Format("cekim_{0}.json", _prefix);
    _takesPictures = !Application::HasArgument("-zelkGrafikCekimYok") && !Application::IsBatch();
    _picture = size(Application::Argument("-zelkGrafikBoyut")).value_or(_picture);
    for (const std::string& text : list("-zelkGrafikOlcum"))
        if (const auto each = size(text))
            _sizes.push_back(*each);
    _tiers = list("-zelkGrafikKademe");
    for (const std::string& text : list("-zelkGrafikVaryant")) {
        const auto parts = Base::Split(text, '@');
        Variant variant{.OnScreen = Base::ToLower(parts[0]) == "ekran"};
        if (parts.size() > 1)
            variant.FrameCap = Base::ParseInt(parts[1]).value_or(-1);
        if (parts.size() > 2)
            variant.Extra = text.substr(size_t(parts[2].data() - text.data()));
        _variants.push_back(std::move(variant));
    }
    // MeasureAll reads the first variant without asking whether there is one, so the list must not
    // stay empty.
    if (_variants.empty())
        _variants.emplace_back();
    _isitmaBekle = FloatArg("-zelkGrafikIsitmaBekle", 0);
    // The usual 2 gives 0 and 120 gives 118. A 1 gives -1, which ShowTier raises to 0.
    _warmFrames = std::clamp(IntArg("-zelkGrafikIsinma", 2), 1, 120) - 2;
    const std::vector<std::string> tiers = _tiers;    // as asked for
    // Show draws once for each entry, so there must be at least one. The log line below still
    // lists only the tiers asked for.
    if (_tiers.empty()) {
        const std::string present = ZelkGrafikHooks::CurrentTierName ? ZelkGrafikHooks::CurrentTierName() : "";
        _tiers = {present.empty() ? std::string(PresentTier) : present};
    }

    _views = Views;
    const std::string more = Application::Argument("-zelkGrafikGorusEk");
    for (const std::string_view text : Base::Split(more, ';')) {
        // An entry is tag, map, x, z, pitch, yaw, dist and fov, and a ninth field of "1" adds the
        // character, as in "a,30_huludao_001,240,162,38,200,4,32,1". Entries with fewer than eight
        // fields are passed over.
        const auto fields = Base::Split(text, ',');
        if (fields.size() < 8)
            continue;
        std::vector<float> numbers;
        for (size_t i = 2; i < 8; i++)
            if (const auto number = Base::ParseFloat(fields[i]))
                numbers.push_back(*number);
        // Fields that are no number were not added above, so a count below six means that at least
        // one was unreadable.
        if (numbers.size() < 6)
            throw Base::ArgumentError(Format("'{0}': sayı bekleniyordu", text));
        _views.push_back({std::string(fields[0]), std::string(fields[1]), "xz", numbers[0], numbers[1], numbers[2], numbers[3],
                          numbers[4], numbers[5], false, fields.size() > 8 && fields[8] == "1"});
    }
    // Comes after the additions, so the filter applies to them as well. With no names given, all
    // views stay.
    if (const std::vector<std::string> wanted = list("-zelkGrafikGorus"); !wanted.empty())
        std::erase_if(_views, [&](const View& view) { return std::ranges::find(wanted, view.tag) == wanted.end(); });
    const auto resolutions = _sizes | std::views::transform([](Size each) { return Format("{0}x{1}", each.Width, each.Height); });
    Step(Format("başladı: çıktı {0}, önek {1}, kademeler [{2}], ölçüm [{3}]", shotFolder, _prefix, List(tiers, ","),
                List(resolutions, ",")));
    const Engine::Machine::Facts machine = Engine::Machine::About();
    const Engine::Graphics::Facts& device = Engine::Graphics::About();
    const Engine::Screen::Resolution screen = Engine::Screen::Current();
    Step(Format("cihaz: {0}, {1} ({2}), ekran {3}x{4} ", machine.Model, device.Name, device.Version, screen.Width, screen.Height)
         + Format("yenileme {0:0.##} Hz, dpi {1:0}, bellek {2} MB, çekirdek {3}, varyant [{4}]", screen.Refresh,
                  Engine::Screen::Dpi(), machine.MemoryMb, machine.Cores,
                  List(_variants | std::views::transform(&Variant::Text), ",")));
}

/// The game and its windows would be in the picture.
void ZelkGrafikCekim::Seclude()
{
    if (!Application::HasArgument("-zelkGrafikUiAcik"))
        for (const auto& canvas : Engine::Ui::Canvas::Roots()) {
            undo.SwitchOff(canvas);
            // Remembered so that a variant with "u1" can bring the interface back for its own
            // measurement.
            _uiKapali.push_back(canvas);
        }
    Step(Format("arayüz ölçümde kapalı: {0}", _uiKapali.size()));
    undo.SwitchOff(client->cam);
    const Ref<Engine::Node> node = Engine::Node::Create("_GrafikKamera");
    // LoadMap unloads and loads scenes during the run, and the camera has to outlast them all.
    node->SurviveSceneLoads();
    _cam = node->Add<Engine::Camera>();
    _cam->MainCamera = true;
    _cam->Far = 600;
    // Save reads its picture from this target. Measure puts another in its place for a while and
    // restores this one.
    _cam->Target = std::make_shared<Engine::RenderTexture>(_picture.Width, _picture.Height, 24, 4);
    // The node is tested when the undo runs, as it may have been destroyed before that.
    undo.Later([node] {
        if (node)
            node->Destroy();
    });
    if (ZelkGrafikHooks::CameraCreated)
        ZelkGrafikHooks::CameraCreated(_cam);
}

// ---- a view

Routine ZelkGrafikCekim::LoadMap(std::string map)
{
    if (_scene)
        _scene->Unload();
    // Cleared before the load, so that a failed one leaves null behind, which is what Show tests.
    _scene = nullptr;
    // Noted even if the load then fails. The following views of the same map thus don't try again
    // but end at the scene test in Show.
    _map = map;
    co_await Frames(2);
    co_await Icerik::ZelkIcerik::LoadMapScene(map, [this](Ref<Engine::Scene> scene) { _scene = scene; });
    Check(bool(_scene), map + (_scene ? " yüklendi" : " yüklenemedi"));
    if (!_scene)
        co_return;
    Engine::Scene::SetActive(_scene);
    // Cameras that come with the map would draw as well and add to the measured frame times.
    for (const auto& camera : Engine::AllIn<Engine::Camera>(*_scene))
        camera->SetEnabled(false);
    co_await Engine::NextFrame();
    _auditJson.Add(Audit(*_scene));
    if (ZelkGrafikHooks::MapLoaded)
        Base::Guard::Run(Spec.Tag, [this] { ZelkGrafikHooks::MapLoaded(_scene, _cam); });
    if (ZelkMobilKalite::IsitAcik())
        co_await ZelkMobilKalite::CizimIsit(_cam, _scene);
}

Routine ZelkGrafikCekim::Show(View v)
{
    if (v.map != _map)
        co_await LoadMap(v.map);
    if (!_scene)
        co_return;
    const Vec3 focus = Focus(v, *_scene);
    // Here v is the routine's own copy, so the new yaw reaches the pictures and the report below
    // but not _views.
    if (v.focus == "orman")
        v.yaw = ClearYaw(v, focus, *_scene);
    Arazi(*_scene);
    for (const std::string& tier : _tiers)
        co_await ShowTier(v, tier, focus);
    Json at = Json::MakeArray();
    for (const float each : {focus.X, focus.Y, focus.Z})
        at.Add(F(each));
    _viewJson.Add(Json::MakeObject()
                      .Set("tag", v.tag)
                      .Set("map", v.map)
                      .Set("focus", std::move(at))
                      .Set("pitch", F(v.pitch))
                      .Set("yaw", F(v.yaw))
                      .Set("dist", F(v.dist))
                      .Set("night", v.night));
}

/// From the side and from above. The self-test of mounts puts these pictures into its report.
Routine ZelkGrafikCekim::ShowWaters()
{
    const std::pair<const char*, float> sides[] = {{"egik", 30}, {"tepe", 80}};    // and their pitch
    Json waters = Json::MakeArray();
    for (const char* const map : {"28_LianHuaChi", "30_huludao_001", "04_BaiLuPingYuan"}) {
        Json water = Json::MakeObject().Set("map", map);
        // Both sides of a map follow each other, so the second Show finds the map already loaded.
        for (const auto& [side, pitch] : sides) {
            const std::string tag = Format("{0}_{1}", map, side);
            co_await Show({.tag = tag, .map = map, .focus = "su", .pitch = pitch, .yaw = 200, .dist = 30});
            water.Set(side, ShotPath(_prefix + "_" + tag + ".png"));
        }
        // The scene of the last Show is still loaded here. If the map failed it is null, and the
        // empty name puts "hata" into the entry in place of a material.
        const std::string shader = _scene ? WaterShader(*_scene) : "";
        waters.Add(shader.empty() ? water.Set("hata", "su yok") : water.Set("malzeme", shader));
    }
    Base::Files::Write(std::filesystem::path(reportFolder) / "nuvar_k7_su.json", waters.Write());
}

Routine ZelkGrafikCekim::ShowTier(View v, std::string tier, Vec3 focus)
{
    constexpr int32_t settling = 30;
    if (tier != PresentTier && ZelkGrafikHooks::ApplyTier)
        ZelkGrafikHooks::ApplyTier(tier);
    const auto night = [](bool on) {
        if (ZelkGrafikHooks::SetNight)
            ZelkGrafikHooks::SetNight(on);
    };
    night(v.night);
    // A view without a character passes no position, which hides the one an earlier view may have
    // left.
    co_await PlaceCharacter(v.character ? std::optional(focus) : std::nullopt);
    Place(v, focus);
    co_await Frames(settling);
    if (_takesPictures) {
        co_await Frames(std::max(_warmFrames, 0));
        co_await DrawnFrame();
        // With several tiers the name carries the tier, as their pictures would otherwise
        // overwrite one another: "cekim_ova.png" becomes "cekim_ova_" plus the tier.
        Save(_prefix + "_" + v.tag + (_tiers.size() > 1 ? "_" + tier : "") + ".png");
    }
    if (!_sizes.empty())
        co_await MeasureAll(v, tier);
    // Back to day, so that whatever comes before the next view sets its own light, such as a map
    // load, doesn't run at night.
    night(false);
}

void ZelkGrafikCekim::Place(const View& v, const Vec3& focus)
{
    constexpr float head = 1.15f, usual = 1.2f, close = 8;
    const Quat turn = Quat::Euler(v.pitch, v.yaw, 0);
    // Aims above the focus instead of at the ground: 1.15 up for a character seen from nearer than
    // 8, as in "karakter" with 4.2, otherwise 1.2.
    const Vec3 look = focus + Vec3{0, v.character && v.dist < close ? head : usual, 0};
    // Steps back from that point against the viewing direction. Measure depends on this distance
    // to find the centre of its circle.
    _cam->MyNode().SetPosition(look - turn * Vec3{0, 0, 1} * v.dist);
    _cam->MyNode().SetRotation(turn);
    _cam->FieldOfView = v.fov;
}

Routine ZelkGrafikCekim::PlaceCharacter(std::optional<Vec3> at)
{
    using Game::ZelkClassCatalog;
    if (!at) {
        // Only hidden, not destroyed, since a later view may need the same character again.
        if (_character)
            _character->SetActive(false);
        co_return;
    }
    if (!_character) {
        const ZelkClassCatalog::Entry* look = ZelkClassCatalog::Get(IntArg("-zelkGrafikSinif", -1));
        if (look && !look->HasModel())
            Warn(Format("meslek {0} modeli yok, varsayılan karakter", int32_t(look->profession)));
        // Takes the first playable class that has a model, then changes once to the first of sex
        // 1, after which the last condition can't hold any more. Among models with sex 0, 0, 1, 1
        // it takes the first, then the third, and stays there.
        if (!look || !look->HasModel())
            for (const ZelkClassCatalog::Entry* const each : ZelkClassCatalog::Playable())
                if (each->HasModel() && (!look || !look->HasModel() || (look->sex != 1 && each->sex == 1)))
                    look = each;
        if (!look || !look->HasModel())
            co_return Warn("oynanabilir sınıf modeli yok, karakter atlandı");
        look->LoadModel([](const auto&) {});
        co_await Await([look] { return look->ModelReady(); }, 20);
        // The wait can end without a model. _character then stays null, so this view goes on
        // without one and the next view with a character tries again.
        if (!look->Template())
            co_return Warn("karakterin modeli gelmedi");
        _character = look->Template()->Clone();
        _character->Name = "_GrafikKarakter_" + look->figure;
        _character->SurviveSceneLoads();
        Step(Format("karakter: meslek {0} ({1}), figür {2}", int32_t(look->profession), look->sex == 1 ? "kadın" : "erkek",
                    look->figure));
        undo.Later([character = _character] {
            if (character)
                character->Destroy();
        });
        ZelkBirim::Isaretle(_character);
        // Profession and animator are filled in before the equipment visual and the hook get to
        // see the avatar.
        const auto avatar = _character->AddDisabled<Game::ZelkAvatar>();
        avatar->profession = look->profession;
        avatar->animator = Game::Animate(*_character, look->Controller());
        Items::ZelkEquipVisual::For(avatar);
        if (ZelkGrafikHooks::CharacterSpawned)
            ZelkGrafikHooks::CharacterSpawned(_character);
    }
    // Runs for an existing character too, so each view merely moves it to its own focus.
    _character->SetActive(true);
    _character->SetPosition(*at);
    // A camera with yaw 200 looks exactly the other way, 180 degrees apart, so in such views the
    // character's forward axis points back towards it.
    _character->SetRotation(Quat::Euler(0, 20, 0));
}

void ZelkGrafikCekim::Save(const std::string& file)
{
    // Draws into the target right before it is read back, so the file shows the camera as it
    // stands now. The target must not be null here, which holds because Measure undoes its
    // on-screen setting before the next picture.
    _cam->Render();
    Base::Files::Write(ShotPath(file), _cam->Target->Read().Png(false));
    AddShot(ShotPath(file));
    Step("kaydedildi: " + file);
}

}
