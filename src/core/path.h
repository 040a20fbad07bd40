// File paths. Always with "/", whatever the system uses.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct Path {
    static constexpr char DirectorySeparatorChar = '/', PathSeparator = ':';

    // Joined as they are: "a", "b/" and "c" give "a/b//c".
    template <class... P>
    static std::string Combine(const std::string& first, const P&... more) {
        return (first + ... + (DirectorySeparatorChar + std::string(more)));
    }
    static std::string GetFullPath(const std::string& path);
    static std::string GetDirectoryName(const std::string& path);  // empty for a bare file name
    static std::string GetFileName(const std::string& path);
    static std::string GetFileNameWithoutExtension(const std::string& path);
    static std::string GetExtension(const std::string& path);  // ".png"; empty without one
    static std::string ChangeExtension(const std::string& path, const std::string& extension);
    static bool IsPathRooted(const std::string& path);

    static std::string GetTempPath();      // ends with a slash
    static std::string GetTempFileName();  // of a new, empty file there
    struct Attributes {
        bool isFolder, isReadOnly, isHidden;
    };
    // None when there is no such file; throws Error when its folder is missing too.
    static std::optional<Attributes> GetAttributes(const std::string& path);
    // "shots/car.png" with "_Thumb": "shots/car_Thumb.png". The path needs a folder.
    static std::string AddPrefix(const std::string& path, const std::string& prefix);
    static std::string AddSuffix(const std::string& path, const std::string& suffix);
};

}  // namespace torvex
