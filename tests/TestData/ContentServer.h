/*
 * Sets up a whole download scene for a test: bundles on a local web server, a catalog among the
 * packaged files and an empty temporary folder as the device's storage. The constructor builds the
 * bundles, enters the assets that need them, writes the catalog, serves the files and only then
 * resets ZelkIcerik. Tests then drive the world with Until or Finish and look at the server's
 * queries and the log. The destructor puts the global settings back to fixed defaults.
 */
#pragma once

#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "TestData/AssetFolder.h"
#include "TestData/ContentPackage.h"
#include "TestData/HttpServer.h"
#include "TestData/Until.h"

namespace TestData {

/// Two small maps on a web server, a device without any of them, and the catalog. A base for fixtures.
///
///     harita_01_..zip   Scenes/01_ZhuCheng_003.scene, Ev/kapi.template      ortak_..zip   Ev/fener.template, for both maps
///     harita_02_..zip   Scenes/02_zhenzeguan.scene                          zemin_..zip   Zemin/tas.txt, of the first map
class ContentServer : public AssetFolder {
public:
    static constexpr const char* Town = "01_ZhuCheng_003";
    static constexpr const char* Marsh = "02_zhenzeguan";
    static constexpr const char* DoorGuid = "0123456789abcdef0123456789ABCDEF";

    ContentServer()
    {
        namespace Application = Zelk::Engine::Application;
        Application::SetPersistentFolder(_device.At());
        // Root 0 is the temporary folder that AssetFolder has just set, where Put writes. It has
        // to be read back here, since SetRoots replaces the whole list; the device's own folder
        // comes second.
        Zelk::Engine::Assets::SetRoots({Zelk::Engine::Assets::Roots()[0], (_device.At() / "assets").string()});
        // The address ends in two slashes while Serve registers under "/aa/" with one. The server
        // compares paths exactly, so requests find their files only if the client joins the parts
        // with a single slash.
        Application::SetArguments({"-zelkAaUrl", Server.Address("/aa//")});
        Zelk::Grafik::ZelkGrafik::CurrentIndex = 2;    // the lowest tier does without the ground's bundles

        // This bundle comes before the maps' assets, because its full name goes into the Needs of
        // both.
        const std::string shared = Package.AddBundle("ortak", {{"Ev/fener.template", "Light { kind Point, range 9 }"}});
        // The last entry has a name that climbs out of the folder it is unpacked into, so a test
        // can look at what becomes of it.
        const std::string town =
            Package.AddBundle("harita_01", {{"Scenes/01_ZhuCheng_003.scene", "node Han { node Fener Ev/fener }"},
                                            {"Ev/kapi.template", "node Kol"},
                                            {"../../outside", "never"}});
        const std::string marsh = Package.AddBundle("harita_02", {{"Scenes/02_zhenzeguan.scene", "node Göl"}});
        const std::string ground = Package.AddBundle("zemin_01", {{"Zemin/tas.txt", std::string(3000, 'x')}});
        Package.Add({.Key = Town, .Kind = "Scene", .Path = Town, .Needs = {town, shared}});
        Package.Add({.Key = Marsh, .Kind = "Scene", .Path = Marsh, .Needs = {marsh, shared}});
        // The key is a GUID while the path names the template, so this asset's key and path
        // differ, unlike those of the maps. The label ties it to the first map.
        Package.Add({.Key = DoorGuid, .Kind = "Template", .Path = "Ev/kapi", .Labels = {"h:01_ZhuCheng_003"}, .Needs = {town}});
        Package.Add({.Key = "Ev/fener",
                     .Kind = "Template",
                     .Path = "Ev/fener",
                     .Labels = {"h:01_ZhuCheng_003", "h:02_zhenzeguan"},
                     .Needs = {shared}});
        // The ground carries the prefix "z:" instead of "h:", which keeps it apart from the map's
        // other assets when they are picked by label.
        Package.Add(
            {.Key = "Zemin/tas", .Kind = "TextFile", .Path = "Zemin/tas", .Labels = {"z:01_ZhuCheng_003"}, .Needs = {ground}});
        // The catalog is a snapshot of the package, so it is written after the last Add.
        Put("Zelk/icerik.catalog", Package.Catalog());
        for (const ContentPackage::File& file : Package.Bundles())
            Serve(file);
        // Comes last, when arguments, folders, quality and catalog are all in place for whatever
        // ZelkIcerik does next.
        Zelk::Icerik::ZelkIcerik::Reset();
    }
    ~ContentServer()
    {
        // The world goes first, while the server, the folders and the arguments still stand. The
        // roots are restored afterwards by the destructor of AssetFolder.
        Zelk::Engine::World::Reset();
        Zelk::Icerik::ZelkIcerik::Reset();
        Zelk::Grafik::ZelkGrafik::CurrentIndex = -1;
        Zelk::Engine::Application::SetArguments({});
        Zelk::Engine::Application::SetPersistentFolder({});
    }

    void Serve(const ContentPackage::File& file, HttpAnswer trouble = {})
    {
        // Only the body is replaced; status, delays, cuts and headers of the given trouble stay.
        // Serving the same file again replaces its earlier answer.
        trouble.Body = file.Bytes;
        Server.Serve("/aa/" + file.Name, trouble);
    }
    // Counts every request whose head and body were read in full, also those answered with 404.
    int Queries() const { return int(Server.Queries().size()); }

    static void Until(const std::function<bool()>& condition, float frameSeconds = 0.01f)
    {
        TestData::Until(condition, frameSeconds);
    }
    static void Finish(Zelk::Engine::Routine routine, float frameSeconds = 0.01f)
    {
        const auto running = Zelk::Engine::World::Run(std::move(routine));
        Until([&] { return !running; }, frameSeconds);
    }

    /// How often the log has a line with this in it.
    int Logged(std::string_view part) const
    {
        return int(std::count_if(Log.begin(), Log.end(), [&](const std::string& line) { return line.find(part) != line.npos; }));
    }

    HttpServer Server;
    ContentPackage Package{Zelk::Icerik::ZelkIcerik::UzakOnek};

private:
    Zelk::Base::Files::TemporaryFolder _device;
};

}
