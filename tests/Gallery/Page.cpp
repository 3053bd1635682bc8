/*
 * Keeps the list of gallery pages, which each Page joins from its own constructor, sorted by name
 * whatever order the sources are initialised in.
 */
#include "Gallery/Page.h"

#include <algorithm>

namespace Gallery {

namespace {
std::vector<const Page*>& Pages()
{
    // Made on first use, so that a page in another source can register before this one has been
    // initialised.
    static std::vector<const Page*> pages;
    return pages;
}
}

Page::Page(std::string_view name, std::function<void()> build, int frames) : Name(name), Build(std::move(build)), Frames(frames)
{
    auto& pages = Pages();
    pages.insert(std::find_if(pages.begin(), pages.end(), [&](const Page* page) { return page->Name > name; }), this);
}

const std::vector<const Page*>& Page::All() { return Pages(); }

}
