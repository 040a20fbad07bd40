#include "core/crash_report.h"

#include <signal.h>
#include <unistd.h>

#include <cstring>

#include "core/callstack.h"
#include "core/debug.h"

namespace torvex {
namespace {

constexpr int kSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
constexpr int kSecondsForReport = 10;

// Looking up names allocates, which a crash within the allocator would wait for without end: the alarm cuts it short.
// A second fault ends the program at once, as the signals are reset.
void Report(int number) {
    for (const int each : kSignals) signal(each, SIG_DFL);
    signal(SIGALRM, SIG_DFL);
    alarm(kSecondsForReport);
    const std::string lines[] = {std::string("The program crashed: ") + strsignal(number),
                                 Callstack::Here(1).AsString()};
    Debug::WriteToConsole(Severity::Error, nullptr, lines);
    raise(number);
}

}  // namespace

void ReportCrashes() {
    if constexpr (__has_feature(address_sanitizer)) return;  // it has a report of its own
    // An endless recursion leaves no room on the usual stack.
    static char stack[256 * 1024];
    const stack_t room{stack, 0, sizeof stack};
    sigaltstack(&room, nullptr);
    struct sigaction action {};
    action.sa_handler = &Report;
    action.sa_flags = SA_ONSTACK;
    for (const int number : kSignals) sigaction(number, &action, nullptr);
}

}  // namespace torvex
