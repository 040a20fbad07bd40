#include "game/data/cars/car_variant.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

std::optional<TextMap<Shared<CarVariant>>> g_variants;

}  // namespace

DESCRIBE(CarVariant, Record) { KEYS("Name", Name, "PrefabName", PrefabName); }
DESCRIBE(CarVariantsAsset, Record) { KEYS("Variants", Variants); }

Shared<CarVariant> CarVariant::Load(const std::string& name) {
    if (!g_variants) {
        g_variants.emplace();
        const auto asset = DatabaseAssetUtility::TryLoadDatabaseAsset<CarVariantsAsset>(
            CarVariantsAsset::ResourceName, Topic::Cars);
        if (asset)
            for (const Shared<CarVariant>& variant : asset->Variants)
                g_variants->emplace(variant->Name, variant);
    }
    const auto found = g_variants->find(name);
    return found == g_variants->end() ? nullptr : found->second;
}

void CarVariant::Forget() { g_variants.reset(); }

}  // namespace torvex::game
