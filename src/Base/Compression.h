#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Zelk::Base {

/// What a damaged or hostile file may grow to before it is refused.
constexpr size_t MostUnpacked = size_t(1) << 30;

bool IsGzip(std::string_view bytes);
std::string Gunzip(std::string_view bytes, size_t most = MostUnpacked);     // all members; throws DataFormatError or EndOfData
std::string Inflate(std::string_view bytes, size_t most = MostUnpacked);    // raw deflate
std::string GunzipStart(std::string_view bytes, size_t count);              // the first `count` bytes, fewer when the data ends before
std::string Gzip(std::string_view bytes);                                   // the same bytes every time
std::string Deflate(std::string_view bytes);

}
