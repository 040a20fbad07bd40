// Where the tests' content comes from: usually the game's own and what some tests add to it.
#pragma once

#include "engine/resource/resources.h"
#include "engine/uikit/screens/names.h"

namespace torvex {

inline void UseTestContent() {
    Resources::Index({TORVEX_SOURCE "/content", TORVEX_BUILD "/content", TORVEX_SOURCE "/tests/assets"});
    AddNamesOfContent();
}

// Only the files of one folder, for the length of a scope.
class ContentFolder {
public:
    explicit ContentFolder(const std::string& folder) { Resources::Index({folder}); }
    ~ContentFolder() {
        UseTestContent();
        Resources::UnloadUnused();
    }
};

}  // namespace torvex
