// Makes the people, beasts and things of the sample world: Figures CLIENT OUT

#include "Beast.h"
#include "Catalogs.h"
#include "People.h"
#include "Things.h"

#include "Base/Files.h"

#include <cstdio>
#include <exception>

using namespace Figures;

// Returns 2 for a wrong number of arguments, 1 when something throws and 0 on success. Files
// written before a failure stay where they are.
int main(int argc, char** argv)
{
    if (argc != 3) {
        std::fputs("usage: Figures CLIENT OUT\n", stderr);
        return 2;
    }
    try {
        const Zelk::Base::Files::Path out = argv[2];
        std::vector<Figure> all;
        for (std::vector<Figure>& some : std::vector{Players(), Townsfolk(), Foes(), Beasts(), Things(), Wonders()})
            std::move(some.begin(), some.end(), std::back_inserter(all));
        const auto write = [&](const Figure& figure) {
            Zelk::Base::Files::Write(out / "Figures" / (figure.Name + ".glb"), figure.Glb());
        };
        // A figure's looks go into the same folder as the figure itself, so names must differ
        // across all of them or the later file replaces the earlier.
        for (const Figure& figure : all) {
            write(figure);
            std::ranges::for_each(figure.Looks, write);
        }
        // CLIENT is first used here, after all the figures have been written.
        Catalogs(all).Write(argv[1], out);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Figures: %s\n", error.what());
        return 1;
    }
}
