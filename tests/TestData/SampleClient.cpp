#include "TestData/SampleClient.h"

namespace TestData {

/// It lies beside the folder of the programs.
std::filesystem::path SampleClient()
{
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "client";
}

}
