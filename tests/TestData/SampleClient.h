#pragma once

#include <filesystem>

namespace TestData {

/// The client data directory that tools/SampleClient has made. Tests only read it.
std::filesystem::path SampleClient();

}
