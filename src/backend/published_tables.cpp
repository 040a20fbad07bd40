/*
 * Decides which text of the car and crate tables counts, a published file or the built resource,
 * and tells games by hash what to load. The constructor reads both texts once and keeps them, so
 * DropOutdated only affects objects made after it.
 */
#include "backend/published_tables.h"

#include <filesystem>

#include "core/crypto.h"
#include "core/files.h"
#include "core/log.h"
#include "game/data/cars/car_data.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/data_source.h"

namespace torvex::backend {

using namespace game;

std::optional<std::string> PublishedTables::Read(const std::string& dataFolder, const std::string& name,
                                                 bool isKilled) {
    // No other name is ever looked up in the folder.
    const bool canChange = name == CarDatabase::ResourceName || name == LootCratesDatabase::ResourceName;
    return canChange && !isKilled ? ReadFile(dataFolder + "/published/" + name + ".json") : std::nullopt;
}

void PublishedTables::DropOutdated(const std::string& dataFolder, const std::string& builtFolder) {
    for (const char* name : {CarDatabase::ResourceName, LootCratesDatabase::ResourceName}) {
        const std::string file = dataFolder + "/published/" + name + ".json", note = file + ".replaces";
        const auto published = ReadFile(file), built = ReadFile(builtFolder + "/" + name + ".json");
        if (!published || !built) continue;
        const std::string text = ToHex(Sha256(*published)), replaces = ToHex(Sha256(*built));
        const std::string known = ReadFile(note).value_or("");
        // The note holds two hashes, the published file's and that of the built table it replaces.
        // With the note "A B", nothing happens while both still match. If the built table now
        // hashes to C, the file is put aside; if the file itself now hashes to D, the note becomes
        // "D C". A missing note reads as empty and so counts as a new file.
        if (!known.starts_with(text)) {  // a new one
            ReplaceFile(note, text + " " + replaces);
        } else if (!known.ends_with(replaces)) {
            LogWarning(file + " was made for another build of the game; the built table counts again");
            // The note stays behind, so the same file put back under this build is set aside
            // again.
            std::error_code ignored;
            std::filesystem::rename(file, file + ".outdated", ignored);
        }
    }
}

PublishedTables::PublishedTables(const std::string& dataFolder, bool isKilled) {
    const auto load = [&](const char* name) {
        auto text = Read(dataFolder, name, isKilled);
        if (!text) text = DatabaseAssetUtility::ReadResource(name);
        if (!text) throw ContentError(std::string("the built tables lack ") + name);
        return *std::move(text);
    };
    m_cars = load(CarDatabase::ResourceName);
    m_crates = load(LootCratesDatabase::ResourceName);
    m_version = ContentVersionOf(m_cars, m_crates);
    m_version->killDynamicAssets = isKilled;
}

Shared<DatabaseContentVersion> PublishedTables::VersionFor(const std::string& globalHash) const {
    // A game that already has the current hash has nothing left to drop. It gets a clone with the
    // flag off, since m_version is shared with the answers to all others.
    if (!m_version->killDynamicAssets || m_version->globalHash != globalHash) return m_version;
    const auto settled = m_version.Clone();
    settled->killDynamicAssets = false;
    return settled;
}

bool PublishedTables::IsNewerThan(const std::string& globalHash) const {
    return m_version->globalHash != globalHash && m_version->globalHash != BuiltInHash();
}

// The pointer leads into this object and is valid only as long as it lives.
const std::string* PublishedTables::TextOf(const std::string& hash) const {
    return hash == m_version->carHash ? &m_cars : hash == m_version->lootCratesHash ? &m_crates : nullptr;
}

}  // namespace torvex::backend
