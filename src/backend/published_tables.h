// The car and crate tables that games should use. A file in the data folder's published/ takes the place of the built
// one, so that a table can change without a new build of the game.
#pragma once

#include "game/data/wire/profile.h"

namespace torvex::backend {

class PublishedTables {
public:
    // With isKilled, games are told to drop what they have downloaded, and the built tables count.
    PublishedTables(const std::string& dataFolder, bool isKilled);

    const Shared<game::DatabaseContentVersion>& Version() const { return m_version; }
    // As a game should hear of it that has this version. It is told to drop its tables until it has.
    Shared<game::DatabaseContentVersion> VersionFor(const std::string& globalHash) const;
    bool IsNewerThan(
        const std::string& globalHash) const;  // false for the built tables, which every game has
    const std::string* TextOf(const std::string& hash) const;  // none for an unknown one

    // A published table replaces those of one build. After the next one, which may have other cars, it is put aside; the
    // log says so.
    static void DropOutdated(const std::string& dataFolder, const std::string& builtFolder);
    // A published table's text by its resource name; none when the built one counts.
    static std::optional<std::string> Read(const std::string& dataFolder, const std::string& name,
                                           bool isKilled);

private:
    std::string m_cars, m_crates;
    Shared<game::DatabaseContentVersion> m_version;
};

}  // namespace torvex::backend
