/*
 * Gathers the models of all groups and writes them out as files that refer to each other by name.
 * WriteModels first writes the materials, then goes through the groups: each model gets a template
 * that names its mesh and its materials, and the meshes of a group end up together in one
 * Models.glb. The folder it is given stands for World in those names, so paths and references have
 * to change together.
 */
#include "Models.h"

#include "Base/Files.h"
#include "Base/Format.h"

namespace SampleWorld {

namespace {

// One material for each kind of stuff, so that equal things are drawn together.
const std::pair<const char*, const char*> Materials[] = {
    {"Buildings/yapi", "shader \"ZELK/Ortam\"\nvalues { _BaseMap \"World/Buildings/yapi#tiled\", _EmissionMap "
                       "\"World/Buildings/yapi_isik#tiled\", _Smoothness 0.12, _GeceIsigi 1.25 1 0.7 1 }\n"},
    // The night lets every material of a lantern glow: its post must not share one with the houses.
    {"Things/fener_govde",
     "shader \"ZELK/Ortam\"\nvalues { _BaseMap \"World/Buildings/yapi#tiled\", _Smoothness 0.12, _IsimaPayi 0.16 }\n"},
    {"Buildings/cati", "shader \"ZELK/Ortam\"\nvalues { _BaseMap \"World/Buildings/cati#tiled\", _Smoothness 0.3 }\n"},
    {"Things/fener", "shader \"ZELK/Ortam\"\nvalues { _BaseMap \"World/Things/fener#tiled\", _EmissionMap "
                     "\"World/Things/fener#tiled\", _Smoothness 0.1, _GeceIsigi 1.5 1 0.6 1 }\n"},
    {"Plants/bitki",
     "shader \"ZELK/Ortam\"\nqueue 2450\nkeywords _ALPHATEST_ON _YAPRAK\nvalues { _BaseMap \"World/Plants/bitki#tiled\", "
     "_Cutoff 0.42, _Cull 0, _Smoothness 0, _Kabuk 0.74 0.12 1.01 0.25, _GolgeUzagi 2.6 }\n"},
    {"Plants/kaya", "shader \"ZELK/Ortam\"\nvalues { _BaseMap \"World/Ground/kaya#tiled\", _Smoothness 0.1 }\n"},
    {"Plants/bitki_ince",
     "shader \"ZELK/Ortam\"\nqueue 2450\nkeywords _ALPHATEST_ON _YAPRAK\nvalues { _BaseMap \"World/Plants/bitki#tiled\", "
     "_Cutoff 0.42, _Cull 0, _Smoothness 0, _AlphaToMask 1, _OtoNormalCarpan 0.3, _Kabuk 0.74 0.12 1.01 0.25 }\n"},
    {"Plants/kaya_ince", "shader \"ZELK/Ortam\"\nvalues { _BaseMap \"World/Ground/kaya#tiled\", _BaseMap_ST 1.5 1.5 0 0, "
                         "_Smoothness 0.15, _OtoNormalCarpan 2.5 }\n"},
    {"Water/su", "shader \"ZELK/Su\"\nvalues { _BumpMap \"World/Water/su_dalga#tiled\" }\n"},
    {"Sky/gokyuzu",
     "shader \"ZELK/Gokyuzu\"\nvalues { _BulutDoku \"World/Sky/bulut#tiled\", _BulutDokuVar 1, _BulutKapsam 0.5 }\n"},
    {"Ground/arazi", "shader \"ZELK/Arazi\"\ninstancing true\nkeywords _ZELK_ZEMIN\n"},
    {"Ground/diHua",
     "shader \"ZELK/Ortam\"\nqueue 2450\nkeywords _ALPHATEST_ON\nvalues { _BaseMap \"World/Ground/diHua#tiled\", _AlphaToMask 1, "
     "_Cutoff 0.5, _Smoothness 0.2 }\n"},
    {"Plants/cim",
     "shader \"ZELK/Detay\"\ninstancing true\nvalues { _BaseMap \"World/Plants/cim#tiled\", _Pictures 4, _Sway 0.08 }\n"},
};

}

// Builds everything anew at each call, in the order buildings, things, plants. The water's plane
// is not among them, as WriteModels makes it on its own.
std::vector<Model> AllModels()
{
    std::vector<Model> all = Buildings();
    for (const auto& more : {Things(), Plants()})
        all.insert(all.end(), more.begin(), more.end());
    return all;
}

void WriteModels(const std::filesystem::path& out)
{
    using Zelk::Base::Files::Write;
    // The name holds the folder too: Buildings/yapi becomes Buildings/yapi.material, which models
    // call World/Buildings/yapi.
    for (const auto& [name, text] : Materials)
        Write(out / (std::string(name) + ".material"), text);
    Shape water;    // one unit wide; its corners are read as those of a square
    water.Quad({-0.5f, 0, -0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, {0.5f, 0, -0.5f});
    const std::pair<const char*, std::vector<Model>> groups[] = {
        {"Buildings", Buildings()}, {"Things", Things()}, {"Plants", Plants()}, {"Water", {{"Su", water, {"World/Water/su"}}}}};
    for (const auto& [group, models] : groups) {
        std::vector<std::pair<std::string, Shape>> meshes;
        for (const Model& model : models) {
            // The name is both the key of the mesh within the group's file and the name of the
            // template, so it must be unique in its group.
            meshes.emplace_back(model.Name, model.Shape);
            std::string materials, coarser;
            // Keeps the order of the list, since a material's position is the slot it serves.
            for (const std::string& material : model.Materials)
                materials += " \"" + material + "\"";
            // Coarser models are looked up in the same group, so they must be among its models.
            // Without any, the list stays empty but is still written.
            for (const auto& [name, from] : model.Coarser)
                coarser += Zelk::Base::Format(" {{ mesh \"World/{0}/Models#{1}\", from {2:0} }}", group, name, from);
            // Doubled braces come out as single ones. The gate gives: MeshRenderer { mesh
            // "World/Things/Models#Kapi", materials [ "World/Buildings/yapi"
            // "World/Buildings/cati" ], coarser [ ] }
            Write(out / group / (model.Name + ".template"),
                  Zelk::Base::Format("MeshRenderer {{ mesh \"World/{0}/Models#{1}\", materials [{2} ], coarser [{3} ] }}\n",
                                     group, model.Name, materials, coarser));
        }
        // Has to wait until the loop above has collected every mesh of the group.
        Write(out / group / "Models.glb", MeshFile(meshes));
    }
}

}
