#pragma once

#include "Engine/Animation/Animator.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"

/// What several pages show.
namespace Gallery {

std::shared_ptr<Zelk::Engine::Material> Stuff(const Zelk::Engine::Color& color, float smoothness = 0.3f, float metallic = 0);
Zelk::Engine::Ref<Zelk::Engine::Camera> Yard();         // tiles under the sun; gives the main camera
Zelk::Engine::Ref<Zelk::Engine::Camera> Courtyard();    // with balls, posts and boxes on them

/// A map of the sample world as the active scene, with grass where its ground is painted so. Gives the main camera, which
/// looks from one place to another; heights count from the ground.
Zelk::Engine::Ref<Zelk::Engine::Camera> Map(std::string_view name, Zelk::Engine::Vec3 from, Zelk::Engine::Vec3 to);

/// Somebody of the sample world, who moves as his controller says, or as another one.
Zelk::Engine::Ref<Zelk::Engine::Animator> Figure(const std::string& name, const Zelk::Engine::Vec3& at, float yaw,
                                                 const std::string& controller = {});
void Play(Zelk::Engine::Animator& figure, std::string_view clip, float at);    // the first whose name ends so
void SettleVillage();                                                          // people around the well of Pinarbasi

/// The moon over the active scene: lanterns and windows shine, and the lanterns that are nearest light what is around them.
void MakeNight(const Zelk::Engine::Vec3& near);

/// Pictures side by side over the window, row by row from the upper left.
void Show(const std::vector<std::shared_ptr<Zelk::Engine::Texture>>& pictures, int columns);

}
