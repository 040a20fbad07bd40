// Where a table in use came from: built into the app, or a newer file that the backend has published.
#pragma once

namespace torvex::game {

enum class AssetLocation { Local, Override };

}  // namespace torvex::game
