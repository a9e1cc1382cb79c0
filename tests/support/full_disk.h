// TFullDisk: while it lives, no file grows beyond the limit, as on a disk that is full.
#pragma once

#include <csignal>
#include <sys/resource.h>

class TFullDisk
{
public:
    explicit TFullDisk(rlim_t bytes) : m_signal(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &m_limits);
        const rlimit limits = {bytes, m_limits.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limits);
    }
    ~TFullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_limits);
        std::signal(SIGXFSZ, m_signal);
    }

private:
    rlimit m_limits = {};
    void (*m_signal)(int);
};
