// Low-level logging, for code below the game's own logger.
#pragma once

#include "core/prelude.h"

namespace torvex {

enum class Severity : uint8_t { Info, Warning, Error };

void LogLine(Severity severity, std::string_view text);
inline void LogInfo(std::string_view text) { LogLine(Severity::Info, text); }
inline void LogWarning(std::string_view text) { LogLine(Severity::Warning, text); }
inline void LogError(std::string_view text) { LogLine(Severity::Error, text); }

// Where the lines go; the console when none is set. Lines may come from any thread.
using LogSink = void (*)(Severity severity, std::string_view text);
void SetLogSink(LogSink sink);

}  // namespace torvex
