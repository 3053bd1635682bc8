#include "TestData/SampleClient.h"

namespace TestData {

std::filesystem::path SampleClient() { return std::filesystem::path(SAMPLE_CLIENT).lexically_normal(); }

}
