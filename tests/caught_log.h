// Catches what is logged, instead of showing it, as long as it lives.
#pragma once

#include "core/debug.h"

namespace torvex {

struct CaughtLog {
    CaughtLog() {
        lines.clear();
        errors = 0;
        Debug::RemoveListener(&Debug::WriteToConsole);
        Debug::AddListener(&Take);
    }
    ~CaughtLog() {
        Debug::RemoveListener(&Take);
        Debug::AddListener(&Debug::WriteToConsole);
    }

    static inline std::vector<std::string> lines;
    static inline int errors = 0;

private:
    static void Take(Severity severity, const Object*, std::span<const std::string> text) {
        lines.insert(lines.end(), text.begin(), text.end());
        errors += severity == Severity::Error;
    }
};

}  // namespace torvex
