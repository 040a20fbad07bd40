// The file of one owned car: four keys and a word, such as ",,Halden_Coupe_Paint_Lido,,False".
#pragma once

#include "game/customisation/car_customisation_records.h"
#include "game/data/wire/user_car.h"
#include "platform/saves/vantor_save.h"

namespace torvex::game {

// A car without a valid id has no file.
class CarCustomisationSaveData : public VantorSave {
    REGISTERED(CarCustomisationSaveData)
public:
    static constexpr const char* kFilenameFormat = "Customisation_{0}.dat";
    enum class LoadResult { kSuccess, kNothingLoaded, kFailedValidation };
    enum class ValidationResult { kSuccess, kSomeValidated, kNoneValidated };

    explicit CarCustomisationSaveData(const Guid& userCarGUID) : m_userCarGUID(userCarGUID) {}

    // A damaged file stays where it is. Without the list of what the car owns, all is believed.
    LoadResult Load(const CarCustomisationDatabase& database, const CarCustomisationOptions& options,
                    const UserCar::Customisations* owned);
    // What it doesn't own gives way to the factory's; the file is mended, or deleted when nothing in it is owned.
    ValidationResult Validate(const CarCustomisationDatabase& database,
                              const CarCustomisationOptions& options, const UserCar::Customisations* owned);

    // Both are false when the file couldn't be written; the old one is then still there.
    bool UpdateFromRecords(const CarCustomisationRecords& records);
    bool Save() const;
    void Delete() const { Delete(m_userCarGUID); }
    static void Delete(const Guid& userCarGUID);

    std::string CaliperColour, Decal, BodyPaint, WheelColour;  // keys; empty for none
    bool NoDecal = false;

private:
    Guid m_userCarGUID;
};

}  // namespace torvex::game
