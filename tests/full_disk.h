// While it lives, this process can't write to any file.
#pragma once

#include <sys/resource.h>

#include <csignal>

namespace torvex {

class FullDisk {
public:
    FullDisk() {
        std::signal(SIGXFSZ, SIG_IGN);  // a write then fails
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit full{0, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }
    FullDisk(const FullDisk&) = delete;

private:
    rlimit m_before{};
};

}  // namespace torvex
