// The car makers, as their fusion credits show them.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct ManufacturerData : Record {
    REGISTERED(ManufacturerData)
public:
    static constexpr const char* kFusionCreditImageFormat = "FusionCredit_{0}";

    Manufacturer ManufacturerId = Manufacturer::None;
    Colour FusionCreditColour;

    std::string FusionCreditImage() const;  // the name of a sprite
};

struct ManufacturerDatabaseAsset : Record {
    REGISTERED(ManufacturerDatabaseAsset)
public:
    static constexpr const char* ResourceName = "ManufacturerDatabase";
    List<Shared<ManufacturerData>> Manufacturers = List<Shared<ManufacturerData>>::New();
};

class ManufacturerDatabase {
public:
    static Shared<ManufacturerData> GetByManufacturerId(Manufacturer maker);  // none without a row
    static void Forget();  // the next look-up loads them again
};

}  // namespace torvex::game
