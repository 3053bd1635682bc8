/*
 * Turns a path written in any letter case and with either slash into one that exists on disk,
 * walking from a base folder one piece at a time. Each name is tried as written first, and the
 * folder's listing is consulted only when that fails. Listings are kept for the resolver's life,
 * so a file added after its folder was listed is found only by its exact spelling.
 */
#include "Formats/IO/CaseInsensitivePath.h"

#include "Base/Errors.h"
#include "Base/Files.h"

namespace Zelk::Formats::IO {

namespace {

using Path = CaseInsensitivePath::Path;

Path ParentOf(const Path& folder)    // a root is its own
{
    // Works on the text alone and follows no links: "/data/maps/" loses its separator and then
    // gives "/data".
    Path whole = std::filesystem::absolute(folder).lexically_normal();
    if (!whole.has_filename())    // ended in a separator
        whole = whole.parent_path();
    return whole.parent_path();
}

bool IsThere(const Path& path, bool asFile) { return asFile ? Base::Files::Exists(path) : Base::Files::FolderExists(path); }

}

std::optional<Path> CaseInsensitivePath::Resolve(const Path& baseDir, std::string_view relative)
{
    Path current = baseDir;
    const std::vector<std::string_view> pieces = Base::SplitAny(relative, "\\/", true);
    for (const std::string_view& piece : pieces) {
        if (piece == ".")
            continue;
        if (piece == "..") {
            current = ParentOf(current);
            continue;
        }
        // The last piece must be a file, those before it folders.
        std::optional<Path> next = Step(current, piece, &piece == &pieces.back());
        if (!next)
            return std::nullopt;
        current = std::move(*next);
    }
    return current;
}

std::optional<Path> CaseInsensitivePath::Step(const Path& folder, std::string_view piece, bool isLast)
{
    if (Path asWritten = folder / piece; IsThere(asWritten, isLast))
        return asWritten;

    // The reference stays good while other folders are added, since a map doesn't move its nodes.
    const std::optional<Listing>& listing = List(folder);
    if (!listing)
        return std::nullopt;
    const auto stored = listing->find(piece);
    if (stored == listing->end())
        return std::nullopt;
    Path found = folder / stored->second;
    return IsThere(found, isLast) ? std::optional(std::move(found)) : std::nullopt;
}

const std::optional<CaseInsensitivePath::Listing>& CaseInsensitivePath::List(const Path& folder)
{
    const auto known = _listings.find(folder.native());
    if (known != _listings.end())
        return known->second;

    std::optional<Listing> listing;
    if (Base::Files::FolderExists(folder)) {
        listing.emplace();
        try {
            for (const auto& entry : std::filesystem::directory_iterator(folder)) {
                const std::string name = entry.path().filename().string();
                // Of two names that differ only in case, the one listed first stays.
                listing->emplace(name, name);
            }
        } catch (const std::filesystem::filesystem_error& error) {
            throw Base::IoError(error.what(), std::current_exception());
        }
    }
    return _listings.emplace(folder.native(), std::move(listing)).first->second;
}

Path InAnyCase(const Path& baseDir, std::string_view relative)
{
    CaseInsensitivePath names;
    if (const auto file = names.Resolve(baseDir, relative))
        return *file;
    // The added "." makes the wanted name no longer the last piece, so Step looks for a folder: in
    // "Maps/a01/." that is "a01".
    return names.Resolve(baseDir, std::string(relative) + "/.").value_or(baseDir / relative);
}

}
