/*
 * Finds the data of a car maker by its id, in a list that the first look-up loads and later ones
 * reuse until ManufacturerDatabase::Forget drops it.
 */
#include "game/data/cars/manufacturer_database.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

// Empty means not loaded yet, which differs from a loaded list that is null.
std::optional<List<Shared<ManufacturerData>>> g_makers;

}  // namespace

DESCRIBE(ManufacturerData, Record) {
    KEYS("ManufacturerId", ManufacturerId, "FusionCreditColour", FusionCreditColour);
}
DESCRIBE(ManufacturerDatabaseAsset, Record) { KEYS("Manufacturers", Manufacturers); }

std::string ManufacturerData::FusionCreditImage() const {
    return Format(kFusionCreditImageFormat, ManufacturerId);
}

void ManufacturerDatabase::Forget() { g_makers.reset(); }

Shared<ManufacturerData> ManufacturerDatabase::GetByManufacturerId(Manufacturer maker) {
    if (!g_makers) {
        const auto asset = DatabaseAssetUtility::TryLoadDatabaseAsset<ManufacturerDatabaseAsset>(
            ManufacturerDatabaseAsset::ResourceName);
        // A failed load also fills the optional, so it isn't tried again before Forget().
        g_makers = asset ? asset->Manufacturers : nullptr;
    }
    for (const Shared<ManufacturerData>& data : *g_makers)
        if (data->ManufacturerId == maker) return data;
    return nullptr;
}

}  // namespace torvex::game
