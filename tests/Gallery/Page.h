#pragma once

#include <string_view>
#include <vector>

namespace Gallery {

/// A page of the gallery, registered by one line in a source of its own:
/// `static const Gallery::Page page("lights", [] { ... });` The function builds what is to be seen in an empty world.
/// Cameras without a target show it.
struct Page {
    Page(std::string_view name, void (*build)(), int frames = 3);    // run before the picture is taken, 1/30 s each

    std::string_view Name;
    void (*Build)();
    int Frames;

    static const std::vector<const Page*>& All();    // by name
};

}
