// For listeners of the log that want a message without the header of each line.
#pragma once

#include "core/debug.h"

namespace torvex {

struct LogEntry {
    Topic topic = Topic::_;
    std::string message;  // of an exception: without its stack trace
    bool isException = false;

    static LogEntry FromLines(std::span<const std::string> lines);
};

}  // namespace torvex
