#pragma once

#include <filesystem>

namespace SampleWorld {

using Folder = std::filesystem::path;

// Each paints its pictures into files below the folder, as the materials and templates name them.
void PaintGrounds(const Folder& out);
void PaintBuildings(const Folder& out);
void PaintPlants(const Folder& out);
void PaintSky(const Folder& out);    // clouds and water
void PaintEffects(const Folder& out);

}
