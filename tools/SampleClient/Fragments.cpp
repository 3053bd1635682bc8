/*
 * Indexes the regular files below a data folder by bare name, so that files of one name in
 * different subfolders are found together. The constructor walks the folder once and keeps only
 * paths, sorted within a name; contents are read from disk again at each lookup. A name that no
 * file has gives an empty result instead of an error.
 */
#include "Fragments.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"

#include <algorithm>

namespace SampleClient {

using namespace Zelk;

// Rows count from 0 in the code but from 1 in the message: row 4 is reported as "row 5".
void Complain(const Path& file, size_t row, const std::string& what)
{
    throw Base::DataFormatError(Base::Format("{0}: row {1}: {2}", file.string(), row + 1, what));
}

Fragments::Fragments(const Path& dataFolder)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(dataFolder))
        if (entry.is_regular_file())
            _files[entry.path().filename().string()].push_back(entry.path());
    for (auto& [name, files] : _files)
        std::ranges::sort(files);    // the file system's order is no order
}

std::vector<Fragment> Fragments::Named(const std::string& fileName) const
{
    std::vector<Fragment> fragments;
    if (const auto files = _files.find(fileName); files != _files.end())
        for (const Path& file : files->second)
            fragments.push_back({file, Base::TextTable(Base::Files::ReadText(file))});
    return fragments;
}

std::vector<std::string> Fragments::NamesEndingIn(std::string_view ending) const
{
    std::vector<std::string> names;
    for (const auto& [name, files] : _files)
        if (name.ends_with(ending))
            names.push_back(name);
    return names;
}

std::string Fragments::TextOf(const std::string& fileName) const
{
    std::string text;
    if (const auto files = _files.find(fileName); files != _files.end())
        for (const Path& file : files->second)
            text += Base::Files::ReadText(file);
    return text;
}

}
