// Packs map scenes for the web server that the client fetches them from: PackContent SOURCE OUT ADDRESS MAP...
//
// SOURCE is a folder of packaged files, such as build/generated. OUT/aa/ is what the server offers at ADDRESS, and
// OUT/Zelk/icerik.catalog belongs to the packaged files of the client.

#include "Base/Files.h"
#include "TestData/PackMaps.h"

#include <cstdio>
#include <exception>

int main(int count, char** arguments)
try {
    if (count < 5) {
        std::fputs("usage: PackContent SOURCE OUT ADDRESS MAP...\n", stderr);
        return 2;
    }
    const std::filesystem::path out = arguments[2];
    const TestData::ContentPackage package = TestData::PackMaps(arguments[1], arguments[3], {arguments + 4, arguments + count});
    for (const auto& bundle : package.Bundles()) {
        Zelk::Base::Files::Write(out / "aa" / bundle.Name, bundle.Bytes);
        std::printf("%s: %zu bytes\n", bundle.Name.c_str(), bundle.Bytes.size());
    }
    Zelk::Base::Files::Write(out / "Zelk" / "icerik.catalog", package.Catalog());
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "PackContent: %s\n", error.what());
    return 1;
}
