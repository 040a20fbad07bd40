// Reading and replacing whole files. Nothing else in the game writes to the disk.
#pragma once

#include "core/prelude.h"

namespace torvex {

enum class FileAccess : uint8_t { Everyone, OwnerOnly };

// None when the file is missing or can't be read.
std::optional<std::string> ReadFile(const std::string& path);
// For what would be lost if it was made anew: none only when there is no such file, Error when it can't be read.
std::optional<std::string> ReadIfExists(const std::string& path);
// Writes beside the old file, flushes and renames: a crash or full disk leaves the old or the new one whole.
// False, with a line in the log, when it didn't work. Missing folders are made.
bool ReplaceFile(const std::string& path, std::string_view content, FileAccess access = FileAccess::Everyone);

// With their paths. Folders that can't be read are left out.
std::vector<std::string> FilesBelow(const std::string& folder);

// For logs: not flushed to the disk. False when it didn't work; that is not logged, as the log may be the caller.
bool AppendToFile(const std::string& path, std::string_view content);

}  // namespace torvex
