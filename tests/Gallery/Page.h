#pragma once

#include <functional>
#include <string_view>
#include <vector>

namespace Gallery {

/// A page of the gallery, registered by one line in a source of its own:
/// `static const Gallery::Page page("lights", [] { ... });` The function builds what is to be seen in an empty world.
/// Cameras without a target show it.
struct Page {
    Page(std::string_view name, std::function<void()> build, int frames = 3);    // run before the picture is taken, 1/30 s each

    std::string_view Name;
    std::function<void()> Build;
    int Frames;

    static const std::vector<const Page*>& All();    // by name
    static inline std::function<void()> Leave;       // set by a page that keeps something alive; called before the next
};

}
