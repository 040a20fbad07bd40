/*
 * Passes log lines to one replaceable sink, stderr at first.
 */
#include "core/log.h"

#include <atomic>
#include <cstdio>

namespace torvex {
namespace {

void WriteToConsole(Severity severity, std::string_view text) {
    // In the order of Severity, whose value is the index.
    static constexpr char kMarks[] = {'I', 'W', 'E'};
    // The length is passed because a string_view needn't end in a zero.
    std::fprintf(stderr, "[%c] %.*s\n", kMarks[static_cast<int>(severity)], static_cast<int>(text.size()),
                 text.data());
}

std::atomic<LogSink> g_sink = &WriteToConsole;

}  // namespace

void LogLine(Severity severity, std::string_view text) { g_sink.load()(severity, text); }
void SetLogSink(LogSink sink) { g_sink = sink ? sink : &WriteToConsole; }

}  // namespace torvex
