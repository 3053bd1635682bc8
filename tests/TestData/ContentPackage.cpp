/*
 * Turns lists of files into zip bundles and describes them in a text catalog. Bundles come first,
 * since an asset names the bundles it needs by the full names that AddBundle returns. Catalog only
 * lists what has been added up to the call.
 */
#include "TestData/ContentPackage.h"

#include "Base/Hash.h"
#include "Base/Text.h"
#include "TestData/ZipArchive.h"

namespace TestData {

using Zelk::Base::Format;

namespace {

std::string List(const std::vector<std::string>& names)
{
    std::string list;
    for (const std::string& name : names)
        list += (list.empty() ? "\"" : ", \"") + name + "\"";
    return "[" + list + "]";
}

}

std::string ContentPackage::AddBundle(const std::string& name, const std::vector<std::pair<std::string, std::string>>& files)
{
    std::string bytes = ZipArchive(files);
    Zelk::Base::Sha256 sum;
    sum.Add(bytes);
    // Eight hex digits of the digest go into the name, so other content gives another bundle name
    // and address, while the catalog keeps the whole digest.
    const std::string digest = sum.Hex(), full = name + "_" + digest.substr(0, 8), file = full + ".zip";
    _bundles.push_back({.Name = full, .Address = _address + file, .Sha256 = digest, .Bytes = int64_t(bytes.size())});
    // The bytes are moved away last, after both the digest and the size have been taken from them.
    _files.push_back({file, std::move(bytes)});
    return full;
}

std::string ContentPackage::Catalog() const
{
    // Doubled braces in the formats below come out as single ones; this plain string needs no
    // doubling.
    std::string text = "bundles [\n";
    for (const auto& bundle : _bundles)
        text += Format("    {{ name \"{0}\", address \"{1}\", sha256 {2}, bytes {3} }}\n", bundle.Name, bundle.Address,
                       bundle.Sha256, bundle.Bytes);
    text += "]\nassets [\n";
    for (const auto& asset : _assets)
        text += Format("    {{ key \"{0}\", kind {1}, path \"{2}\", labels {3}, needs {4} }}\n", asset.Key, asset.Kind,
                       asset.Path, List(asset.Labels), List(asset.Needs));
    return text + "]\n";
}

}
