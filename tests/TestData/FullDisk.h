#pragma once

#include <csignal>

#include <sys/resource.h>

namespace TestData {

/// While this lives, no file grows beyond `bytes`: as good as a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes)
    {
        getrlimit(RLIMIT_FSIZE, &_before);
        const rlimit limit{bytes, _before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
        _signal = std::signal(SIGXFSZ, SIG_IGN);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &_before);
        std::signal(SIGXFSZ, _signal);
    }

private:
    rlimit _before{};
    void (*_signal)(int);
};

}
