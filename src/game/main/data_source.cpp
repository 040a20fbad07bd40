/*
 * Gives the tables a loader that reads a name from the data resources, and yields nothing for an
 * unknown name.
 */
#include "game/main/data_source.h"

#include "core/files.h"
#include "engine/engine.h"
#include "game/data/data_source.h"

namespace torvex::game {

void UseBuiltInData() {
    SetDataSource([](const std::string& name) -> std::optional<std::string> {
        const std::string path = Resources::PathOf("data", name);
        return path.empty() ? std::nullopt : ReadFile(path);
    });
}

}  // namespace torvex::game
