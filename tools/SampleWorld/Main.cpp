// Makes the art and the map scenes of the sample world: SampleWorld DATA CLIENT OUT

#include "Maps.h"
#include "Models.h"
#include "People.h"
#include "Textures.h"

#include <cstdio>
#include <exception>

using namespace SampleWorld;

// DATA holds the plans of the maps, CLIENT the map files of the sample client, and OUT takes all
// that is made.
int main(int argc, char** argv)
{
    // The program's own name counts as well, so three folders make four arguments. A wrong count
    // returns 2, a failure in the work 1.
    if (argc != 4) {
        std::fputs("usage: SampleWorld DATA CLIENT OUT\n", stderr);
        return 2;
    }
    try {
        const Folder out = argv[3];
        PaintGrounds(out / "World/Ground");
        PaintBuildings(out / "World/Buildings");
        PaintPlants(out / "World/Plants");
        PaintSky(out / "World");
        PaintEffects(out / "World/Effects");
        WriteModels(out / "World");
        WriteMaps(argv[1], argv[2], out, AllModels());
        WritePeople(argv[2], out);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "SampleWorld: %s\n", error.what());
        return 1;
    }
}
