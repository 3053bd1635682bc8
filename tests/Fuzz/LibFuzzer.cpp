// What libFuzzer lacks: it wants its seeds in a folder.

#include "Base/Files.h"
#include "Fuzz/Fuzz.h"

// libFuzzer calls this once before it starts, and it may replace the arguments.
extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments)
{
    // Static, as is corpus below, because libFuzzer goes on using these pointers after the return.
    static std::vector<char*> extended(*arguments, *arguments + *count);
    const bool hasFolder = std::any_of(extended.begin() + 1, extended.end(), [](const char* a) { return a[0] != '-'; });
    if (hasFolder)
        return 0;

    static std::string corpus = std::string((*arguments)[0]) + ".corpus";
    int number = 0;
    for (const std::string& seed : Fuzz::Seeds())
        Zelk::Base::Files::Write(std::filesystem::path(corpus) / ("seed" + std::to_string(number++)), seed);
    extended.push_back(corpus.data());
    // The array ends in a null that the count leaves out: a program name and one option give four
    // elements and a count of 3.
    extended.push_back(nullptr);
    *arguments = extended.data();
    *count = int(extended.size()) - 1;
    return 0;
}
