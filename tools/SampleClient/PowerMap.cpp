/*
 * Builds a 24-bit BMP in one string, headers first and then the padded pixel rows, sampling
 * Realm::LandAt once for each pixel.
 */
#include "PowerMap.h"

#include "../Sheets/Realm.h"
#include "Base/Files.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace SampleClient {

void WritePowerMap(const Path& client)
{
    // BMP rows fill whole groups of 4 bytes: a width of 5 needs 15 bytes and gets 16.
    constexpr int32_t FileHeader = 14, InfoHeader = 40, Stride = (Realm::Width * 3 + 3) / 4 * 4, Bytes = Stride * Realm::Height;
    std::string bmp = "BM"
                      + Zelk::Protocol::Game::ArchiveExtensions::Pack(FileHeader + InfoHeader + Bytes, 0, FileHeader + InfoHeader,
                                                                      InfoHeader, Realm::Width, Realm::Height, uint16_t(1),
                                                                      uint16_t(24), 0, Bytes, 0, 0, 0, 0);
    // With a positive height, BMP stores the bottom row first.
    for (int y = Realm::Height - 1; y >= 0; y--) {
        std::string row(Stride, '\0');
        // Blue is a pixel's first byte; green and red stay 0.
        for (int x = 0; x < Realm::Width; x++)
            row[size_t(x) * 3] = char(Realm::LandAt(float(x) + 0.5f, float(y) + 0.5f));
        bmp += row;
    }
    Zelk::Base::Files::Write(client / "data" / "PowerMap.bmp", bmp);
}

}
