/*
 * Photographs the head of each profession in the class catalogue and logs the parts it is made of.
 * Steps prepares the folder, waits for the models and sets up one preview rig; for each entry that
 * the rig can show, Portray works on whatever the rig holds at that moment. Pictures are taken
 * first as the animator poses the model, then with the bones put back as in the template, and the
 * descriptions are logged last. Where drawing is off, the same path runs without pictures.
 */
#include "SelfTests/Surveys/ZelkFaceShotTest.h"

#include "Base/Log.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Game/Units/ZelkCharacterPreview.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkCharacterPreview;

namespace {

constexpr std::string_view Switch = "-zelkFaceShots", Tag = "[ZELK-YUZ]";
const Scenario::Entry<ZelkFaceShotTest> faceShotTest({.Switch = Switch, .Tag = Tag, .LogsInItself = true, .IsSurvey = true});

constexpr int32_t PictureSide = 640;
constexpr float Distance = 0.6f;
struct View {
    std::string_view Name;
    float Yaw;
};
constexpr View Views[] = {{"on", 0}, {"yari", 40}, {"yan", 90}};
// Taken after PoseLike, under names of their own, so they don't overwrite the animated views.
constexpr View RestViews[] = {{"on_durgun", 0}, {"yan_durgun", 90}};

void Tell(const std::string& text) { Base::Log::Info("{0} {1}", Tag, text); }
char SexLetter(const Game::ZelkClassCatalog::Entry& entry) { return entry.sex != 0 ? 'k' : 'e'; }

/// The bones go back to where they are in the model's template, which no clip has moved.
void PoseLike(Engine::Node& node, const Engine::Node& pattern)
{
    // Children are matched by name. A bone without a counterpart in the template stays as it is,
    // together with what hangs below it, and `node` itself is not moved.
    for (const auto& rest : pattern.Children())
        if (const auto bone = node.FindChild(rest->Name)) {
            bone->SetPosition(rest->Position());
            bone->SetRotation(rest->Rotation());
            bone->SetScale(rest->Scale());
            PoseLike(*bone, *rest);
        }
}

std::string Describe(const Engine::Material& material)
{
    const std::string cutoff = material.Has("alphaCutoff") ? Format("{0:0.00}", material.Float("alphaCutoff")) : "-";
    std::vector<std::string> keywords = material.Shader()->Keywords();
    // Shader()->Keywords() names what the shader knows; those not switched on for this material
    // are dropped.
    std::erase_if(keywords, [&](const std::string& keyword) { return !material.Keyword(keyword); });
    return Format("{0} (kesim {1}, kw {2}, kuyruk {3})", material.Name, cutoff, Base::Join(keywords, "+"), material.Queue());
}

std::string Describe(const Engine::SkinnedMeshRenderer& part)
{
    const Engine::Node& node = part.MyNode();
    // An empty bone counts as unbound, and so does one that is the parent of the part's own node.
    const auto unbound = std::ranges::count_if(part.Bones(), [&](const auto& bone) { return !bone || bone == node.Parent(); });
    std::vector<std::string> materials;
    for (const auto& material : part.Materials())
        if (material)
            materials.push_back(Describe(*material));
    return Format("parça '{0}' kemik {1} (avatarda bulunmayan {2}), kök {3}, malzeme {4}", node.Name, part.Bones().size(),
                  unbound, part.RootBone ? part.RootBone->Name : "", Base::Join(materials, ", "));
}

}

std::optional<std::string> ZelkFaceShotTest::Arg(std::string_view name)
{
    if (!Engine::Application::HasArgument(name))
        return std::nullopt;
    const std::string next = Engine::Application::Argument(name);
    // What begins with a dash is taken for the next switch, so "-zelkFaceShots -zelkFaceLabel x"
    // gives an empty folder, and Steps falls back to the default one. A value can't begin with a
    // dash itself.
    return next.starts_with('-') ? "" : next;
}

Routine ZelkFaceShotTest::Steps()
{
    const std::string folder = Arg(Switch).value_or("");
    shotFolder = folder.empty() ? (std::filesystem::path(reportFolder) / "yuz").string() : folder;
    std::filesystem::create_directories(shotFolder);
    if (!Engine::Graphics::CanDraw())
        Skip("yüz resimleri", "çizim kapalı");
    co_await Seconds(2);
    co_await AwaitModels();

    _rig = Engine::Node::Create("_P31YuzOnizleme")->Add<ZelkCharacterPreview>();
    _rig->autoFromLoginUi = _rig->showOverlay = false;
    _rig->width = _rig->height = PictureSide;
    int32_t count = 0;
    if (const auto* const catalog = Game::ZelkClassCatalog::Instance())
        for (const auto& each : catalog->entries) {
            // Entries without a template are passed over silently, while one the rig fails to show
            // is logged; neither is counted.
            if (!each.Template())
                continue;
            if (!_rig->Show(each.profession)) {
                Tell(Format("{0}: gösterilemedi", each.profession));
                continue;
            }
            co_await Portray();
            count++;
        }
    Tell(Format("BİTTİ: {0} meslek, {1}", count, shotFolder));
    co_await Seconds(0.5);
}

/// A slow device is still loading them, and would leave most professions out.
Routine ZelkFaceShotTest::AwaitModels()
{
    constexpr double patience = 60;
    const auto* const catalog = Game::ZelkClassCatalog::Instance();
    if (!catalog)
        co_return;
    // Shared with the callbacks, because a model may still arrive after the wait has given up and
    // this routine has ended. It starts at the full number, so callbacks that come at once can't
    // bring it to zero early.
    const auto pending = std::make_shared<size_t>(catalog->entries.size());
    for (const auto& each : catalog->entries)
        each.LoadModel([pending](const auto&) { --*pending; });
    co_await Await([&] { return *pending == 0; }, patience);
}

/// Of the profession that the rig shows.
Routine ZelkFaceShotTest::Portray()
{
    const Game::ZelkClassCatalog::Entry& shown = *_rig->Entry();
    // Profession 3 with sex 1 and the label "_b" gives "p31_yuz_3_k_b", and its first picture is
    // "p31_yuz_3_k_b_on.png".
    const std::string stem = Format("p31_yuz_{0}_{1}{2}", shown.profession, SexLetter(shown), Arg("-zelkFaceLabel").value_or(""));
    const auto save = [&](const View& view) {
        // Without drawing this counts as saved; otherwise each view would be logged as a missing
        // head.
        return !Engine::Graphics::CanDraw()
               || _rig->SaveFace(ShotPath(Format("{0}_{1}.png", stem, view.Name)), view.Yaw, Distance);
    };
    // Each portrait starts from the same yaw, and the pause gives the newly shown model time to
    // take up its pose.
    _rig->SetYaw(0);
    co_await Frames(2);
    co_await Seconds(0.6);
    for (const View& view : Views)
        if (!save(view))
            Tell(Format("{0}: kafa parçası bulunamadı", shown.profession));

    if (const auto animator = _rig->Model()->FindBelow<Engine::Animator>()) {
        // Has to be off before the bones are moved, or the animator would pose them again on its
        // next update.
        animator->SetEnabled(false);
        PoseLike(*_rig->Model(), shown.Template()->Root());
        co_await Engine::NextFrame();
        std::ranges::for_each(RestViews, save);
    }
    for (const auto& part : _rig->HeadParts())
        Tell(Format("{0}{1} {2}: {3}", shown.profession, SexLetter(shown), shown.figure, Describe(*part)));
}

}
