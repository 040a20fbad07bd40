/*
 * Gathers what a model may wear and builds, compares and judges the choices made from it. Options
 * are selected from the tables by the model's customisation set. Records come from the factory
 * entries of such options or from the keys of a saved file, and a null among them stands for the
 * base look. Comparison is by pointer, so it makes sense between records of the same database.
 */
#include "game/customisation/car_customisation_records.h"

#include "game/customisation/car_customisation_save_data.h"

namespace torvex::game {

CarCustomisationOptions::CarCustomisationOptions(const Guid& userCarID, const CarData& car,
                                                 const CarCustomisationDatabase& database)
    : m_user_car_ID(userCarID),
      m_car_data_ID(car.Guid),
      m_customisation_set(GetCustomisationSet(car, database)) {
    const std::string set = m_customisation_set ? m_customisation_set->CustomisationSet() : "";
    m_caliper_colours = {database.CarCaliperColoursTable(), set};
    m_decals = database.CarDecalsTable().SelectByCustomisationSet(set);
    const Shared<CarVariant> factory = car.BaseVariant();
    // A factory decal record only points back to the model's own decal. Where the model has none,
    // the record would offer a choice that changes nothing.
    if (!factory || factory->DecalAlbedo.empty())
        std::erase_if(m_decals, [](const auto& decal) { return decal->Factory(); });
    m_body_paints = {database.CarPaintsTable(), set};
    m_wheel_colours = {database.CarWheelColoursTable(), set};
}

Shared<CustomisationSetRecord> CarCustomisationOptions::GetCustomisationSet(
    const CarData& car, const CarCustomisationDatabase& database) {
    return database.CustomisationSetsTable().GetRecord(car.m_customisation_set.ToString());
}

// Trims this object in place. A factory record that is kept from the store goes too, so take the
// factory's look from untrimmed options.
void CarCustomisationOptions::RemoveAllExcludeFromStoreRecords() {
    m_caliper_colours.RemoveAllExcludeFromStoreRecords();
    std::erase_if(m_decals, [](const auto& decal) { return decal->ExcludeFromStore(); });
    m_body_paints.RemoveAllExcludeFromStoreRecords();
    m_wheel_colours.RemoveAllExcludeFromStoreRecords();
}

CarCustomisationRecords::CarCustomisationRecords(const CarCustomisationOptions& options)
    : m_caliper_colour(options.m_caliper_colours.FactoryRecord()),
      m_decal(CarCustomisationRecordUtils::FactoryRecord(options.m_decals)),
      m_body_paint(options.m_body_paints.FactoryRecord()),
      m_wheel_colour(options.m_wheel_colours.FactoryRecord()) {}

CarCustomisationRecords::CarCustomisationRecords(const CarCustomisationDatabase& database,
                                                 const CarCustomisationSaveData& saved)
    : CarCustomisationRecords(database, saved.CaliperColour, saved.Decal, saved.BodyPaint, saved.WheelColour,
                              saved.NoDecal) {}

// The keys are looked up in the whole tables, so no options are needed. A key that finds nothing
// leaves null, just as if nothing had been chosen.
CarCustomisationRecords::CarCustomisationRecords(const CarCustomisationDatabase& database,
                                                 std::string_view caliperColour, std::string_view decal,
                                                 std::string_view bodyPaint, std::string_view wheelColour,
                                                 bool noDecal)
    : m_caliper_colour(database.CarCaliperColoursTable().GetRecord(caliperColour)),
      m_decal(database.CarDecalsTable().GetRecord(decal)),
      m_body_paint(database.CarPaintsTable().GetRecord(bodyPaint)),
      m_wheel_colour(database.CarWheelColoursTable().GetRecord(wheelColour)),
      m_no_decal(noDecal) {}

// The flag has to count: a car whose decal was taken off and one that never had a choice both hold
// a null decal.
bool CarCustomisationRecords::operator==(const CarCustomisationRecords& other) const {
    return m_caliper_colour == other.m_caliper_colour && m_decal == other.m_decal &&
           m_body_paint == other.m_body_paint && m_wheel_colour == other.m_wheel_colour &&
           m_no_decal == other.m_no_decal;
}

// Mixes the same five members that operator== compares, so equal records get equal hashes. A
// member added to one must be added to the other.
size_t CarCustomisationRecords::GetHashCode() const {
    const std::hash<const void*> hash;
    return hash(m_caliper_colour.Get()) ^ hash(m_decal.Get()) ^ hash(m_body_paint.Get()) ^
           hash(m_wheel_colour.Get()) ^ m_no_decal;
}

// Not the opposite of HasChangesApplied. Four factory records give true for both; empty records
// give true here and false there; the flag alone gives false here and true there.
bool CarCustomisationRecords::AreFactoryRecords() const {
    const auto isFactory = [](const auto& record) { return !record || record->Factory(); };
    return !m_no_decal && isFactory(m_caliper_colour) && isFactory(m_decal) && isFactory(m_body_paint) &&
           isFactory(m_wheel_colour);
}

}  // namespace torvex::game
