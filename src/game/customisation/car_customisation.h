// One car's look: the records that it wears, and the variant that follows from them.
#pragma once

#include "engine/engine.h"
#include "game/customisation/car_customisation_save_data.h"

namespace torvex::game {

// Every change routes Car_CustomisationVisualsChanged with this object, and so do its first records.
class CarCustomisation : public Record {
public:
    // As its file says; without one, as from the factory.
    static Shared<CarCustomisation> Create(const Guid& userCarID, const Shared<game::CarData>& car,
                                           const CarCustomisationDatabase& database,
                                           const CarCustomisationOptions& options,
                                           const UserCar::Customisations* owned);
    // Of a car that isn't the player's.
    static Shared<CarCustomisation> Create(const Guid& userCarID, const Shared<game::CarData>& car,
                                           const Shared<CarCustomisationRecords>& records);

    const Guid& UserCarID() const { return m_user_car_ID; }
    const Shared<game::CarData>& CarData() const { return m_car_data; }
    const Shared<CarCustomisationRecords>& Records() const { return m_records; }
    const Shared<CarVariant>& BaseVariant() const { return m_base_variant; }
    const Shared<CarVariant>& Variant() const { return m_variant; }
    const Shared<CarCustomisationSaveData>& SaveData() const {
        return m_save_data;
    }  // none until there is a file
    const Shared<CarCaliperColourRecord>& CaliperColour() const { return m_records->m_caliper_colour; }
    const Shared<CarDecalRecord>& Decal() const { return m_records->m_decal; }
    const Shared<CarPaintRecord>& BodyPaint() const { return m_records->m_body_paint; }
    const Shared<CarWheelColourRecord>& WheelColour() const { return m_records->m_wheel_colour; }

    void SetRecords(const Shared<CarCustomisationRecords>& records);
    // These change the present records in place.
    void SetCaliperColour(const Shared<CarCaliperColourRecord>& record);
    void SetDecal(const Shared<CarDecalRecord>& record);
    void ClearDecal();
    void SetBodyPaint(const Shared<CarPaintRecord>& record);
    void SetWheelColour(const Shared<CarWheelColourRecord>& record);

    void SetRideHeight(float height);  // of the rear wheels; the front ones keep their distance
    void UpdateVariantRideHeight(float height);
    void UpdateVariantRideHeight();  // as the base variant has it
    void VariantUpdated();
    void ApplyVariant() { VariantUpdated(); }

    // Keeps the present records in the car's file. False, and nobody is told, when that can't be written.
    bool ApplyToProfile();

private:
    // Listeners get a share of it, so it must have an owner before it takes records.
    CarCustomisation(const Guid& userCarID, const Shared<game::CarData>& car);

    void UpdateVariant();
    void UpdateVariantCaliperColour();
    void UpdateVariantDecal();
    void UpdateVariantBodyPaint();
    void UpdateVariantWheelColour();

    Guid m_user_car_ID;
    Shared<game::CarData> m_car_data;
    Shared<CarVariant> m_base_variant, m_variant;
    Shared<CarCustomisationRecords> m_records;
    Shared<CarCustomisationSaveData> m_save_data;
    float m_base_ride_height_rake = 0;  // metres that the rear wheels hang above the front ones
};

// How a car stands for its photograph; metres and degrees.
class CarPhotoPose : public Component {
    REGISTERED(CarPhotoPose)
public:
    float PositionX = 0, PositionZ = 0, Rotation = 0, SteerAngle = 0;
};

}  // namespace torvex::game
