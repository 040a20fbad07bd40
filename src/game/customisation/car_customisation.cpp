/*
 * Turns the records chosen for a car into a variant that can be shown. Two variants are held: the
 * base, which stays as the model has it, and a clone that takes the changes. A setter stores its
 * record, recomputes the parts of the clone that depend on it, falling back to the base where no
 * record speaks, and then routes the visuals event. Ride height lives in the clone alone, outside
 * the records. The setters don't touch the car's file; ApplyToProfile writes the present records
 * there.
 */
#include "game/customisation/car_customisation.h"
#include "core/events/game_event_codes.h"

namespace torvex::game {
namespace {

constexpr float kShowSteerAngle = -30;
// The order is a rule: the place in this array is compared with the number of a DecalColourChannel
// and also indexes DecalOpacities. Pointers to members let one loop read the base and write the
// clone.
constexpr CarVariant::ColorProperties CarVariant::*kDecalTints[] = {
    &CarVariant::DecalQuadTint1, &CarVariant::DecalQuadTint2, &CarVariant::DecalQuadTint3,
    &CarVariant::DecalQuadTint4};

// A model without a variant of its own wears the plainest one.
Shared<CarVariant> BaseVariantOf(const CarData& car) {
    if (const Shared<CarVariant> variant = car.BaseVariant()) return variant;
    Debug::LogError(Topic::Cars, "{0} has no variant \"{1}\"", car.PrefabName, car.BaseVariantName);
    // Gives the constructor something to clone, so that both variants exist and the updates can
    // read through them without a test for null.
    const auto plain = Make<CarVariant>();
    plain->PrefabName = car.PrefabName;
    return plain;
}

}  // namespace

DESCRIBE(CarPhotoPose, Component) { FIELDS(PositionX, PositionZ, Rotation, SteerAngle); }

// The car must not be null, as it is read at once. The records start as an empty object rather
// than null because the getters look straight through them.
CarCustomisation::CarCustomisation(const Guid& userCarID, const Shared<game::CarData>& car)
    : m_user_car_ID(userCarID),
      m_car_data(car),
      m_base_variant(BaseVariantOf(*car)),
      m_variant(m_base_variant.Clone()),
      m_records(Make<CarCustomisationRecords>()),
      m_base_ride_height_rake(m_variant->RearWheelOffsets.y - m_variant->FrontWheelOffsets.y) {
    // Set on the clone alone and untouched by the updates, so it outlasts any change of records.
    m_variant->SteerAngle = kShowSteerAngle;
}

Shared<CarCustomisation> CarCustomisation::Create(const Guid& userCarID, const Shared<game::CarData>& car,
                                                  const Shared<CarCustomisationRecords>& records) {
    const Shared<CarCustomisation> look(new CarCustomisation(userCarID, car));
    look->SetRecords(records);
    return look;
}

// The options supply the factory's records, both as the look of a car without a usable file and as
// the replacement for keys that it doesn't own.
Shared<CarCustomisation> CarCustomisation::Create(const Guid& userCarID, const Shared<game::CarData>& car,
                                                  const CarCustomisationDatabase& database,
                                                  const CarCustomisationOptions& options,
                                                  const UserCar::Customisations* owned) {
    const Shared<CarCustomisation> look(new CarCustomisation(userCarID, car));
    const auto saved = Make<CarCustomisationSaveData>(userCarID);
    // A failed load leaves m_save_data null, and that is what selects the factory's records below.
    if (saved->Load(database, options, owned) == CarCustomisationSaveData::LoadResult::kSuccess)
        look->m_save_data = saved;
    const auto factory = Make<CarCustomisationRecords>(options);
    const auto records = look->m_save_data ? Make<CarCustomisationRecords>(database, *saved) : factory;
    // A file with a known paint but neither a decal nor the flag, such as
    // ",,Halden_Coupe_Paint_Lido,,False", gets the factory's decal here. One that yields no record
    // at all, ",,,,False", is left empty and shows the base look.
    if (records->HasChangesApplied() && !records->m_decal && !records->m_no_decal)
        records->m_decal = factory->m_decal;  // older files name none
    look->SetRecords(records);
    return look;
}

// ---------------------------------------------------------------- choosing

void CarCustomisation::SetRecords(const Shared<CarCustomisationRecords>& records) {
    // The object is shared, not copied, so the setters later change it for its other holders too.
    // It takes its place even when it equals the old one; then no update or event follows. Null
    // stands for empty records.
    const Shared<CarCustomisationRecords> old =
        std::exchange(m_records, records ? records : Make<CarCustomisationRecords>());
    if (*old == *m_records) return;
    UpdateVariant();
    VariantUpdated();
}

void CarCustomisation::SetCaliperColour(const Shared<CarCaliperColourRecord>& record) {
    // Stores the new record and compares the old one in a single step. Choosing the same record
    // again costs no update and no event.
    if (std::exchange(m_records->m_caliper_colour, record) == record) return;
    UpdateVariantCaliperColour();
    VariantUpdated();
}

void CarCustomisation::SetDecal(const Shared<CarDecalRecord>& record) {
    if (std::exchange(m_records->m_decal, record) == record) return;
    // Null leaves the flag alone: it withdraws a choice and brings back the base's decal, whereas
    // ClearDecal asks for none.
    if (record) m_records->m_no_decal = false;
    UpdateVariantDecal();
    VariantUpdated();
}

void CarCustomisation::ClearDecal() {
    if (std::exchange(m_records->m_no_decal, true)) return;
    // Without this, a later SetDecal with the same record would look like no change and return
    // before it lifts the flag.
    m_records->m_decal = nullptr;
    UpdateVariantDecal();
    VariantUpdated();
}

void CarCustomisation::SetBodyPaint(const Shared<CarPaintRecord>& record) {
    if (std::exchange(m_records->m_body_paint, record) == record) return;
    UpdateVariantBodyPaint();
    UpdateVariantDecal();  // the factory's may turn black on another paint
    VariantUpdated();
}

void CarCustomisation::SetWheelColour(const Shared<CarWheelColourRecord>& record) {
    if (std::exchange(m_records->m_wheel_colour, record) == record) return;
    UpdateVariantWheelColour();
    VariantUpdated();
}

// The height isn't part of the records, so it doesn't reach the file, and the next SetRecords that
// brings a change puts the base's height back.
void CarCustomisation::SetRideHeight(float height) {
    UpdateVariantRideHeight(height);
    VariantUpdated();
}

void CarCustomisation::VariantUpdated() {
    EventRouter::Route(GameEventCode::Car_CustomisationVisualsChanged, Shared<CarCustomisation>(this));
}

// A car in the factory's colours needs no pictures of its own.
bool CarCustomisation::ApplyToProfile() {
    // Works on a clone because UpdateFromRecords overwrites the keys before it tries to write.
    // After a failure m_save_data still holds what it held before.
    const auto saved = m_save_data ? m_save_data.Clone() : Make<CarCustomisationSaveData>(m_user_car_ID);
    if (!saved->UpdateFromRecords(*m_records)) return false;
    m_save_data = saved;
    // The file has been written in both cases; a factory look just names the factory's keys, or
    // none. What differs is whom the event concerns: the pictures to drop, or the look to take up.
    if (m_records->AreFactoryRecords())
        EventRouter::Route(GameEventCode::Car_CustomisationDeleteSavedCaptures, m_user_car_ID);
    else
        EventRouter::Route(GameEventCode::Car_CustomisationAppliedToProfile, Shared<CarCustomisation>(this));
    return true;
}

// ---------------------------------------------------------------- from records to the variant

void CarCustomisation::UpdateVariant() {
    // The order of these is free, since they read the records and the base, not each other's
    // results. Routing the event is left to the caller.
    UpdateVariantCaliperColour();
    UpdateVariantDecal();
    UpdateVariantBodyPaint();
    UpdateVariantRideHeight();
    UpdateVariantWheelColour();
    m_variant->EnableWindowColors = m_base_variant->EnableWindowColors;
    m_variant->WindowBaseColors = m_base_variant->WindowBaseColors;
}

void CarCustomisation::UpdateVariantCaliperColour() {
    // Both parts fall back on their own: a record with a colour but no text colour changes the
    // first tint and leaves the second as the base has it.
    const Shared<ColourRecord> colour = CaliperColour() ? CaliperColour()->Colour() : nullptr;
    const Shared<ColourRecord> text = CaliperColour() ? CaliperColour()->TextColour() : nullptr;
    m_variant->BrakeCaliperQuadTint1 =
        colour ? colour->ColorProperties() : m_base_variant->BrakeCaliperQuadTint1;
    m_variant->BrakeCaliperQuadTint2 = text ? text->ColorProperties() : m_base_variant->BrakeCaliperQuadTint2;
}

void CarCustomisation::UpdateVariantDecal() {
    CarVariant& variant = *m_variant;
    const CarVariant& base = *m_base_variant;
    // The factory's record only stands for what the model has of its own.
    const Shared<CarDecalRecord> decal = Decal() && !Decal()->Factory() ? Decal() : nullptr;
    // A picture of the chosen decal goes first, then the wish for none, then the base's. A record
    // with a colour but no picture therefore tints the base's decal, unless the flag is set.
    variant.DecalAlbedo = decal && decal->Decal() ? decal->Decal()->Decal()
                          : m_records->m_no_decal ? ""
                                                  : base.DecalAlbedo;

    if (decal && decal->Colour()) {
        variant.DecalQuadTint = true;
        for (int mask = 0; mask < std::ssize(kDecalTints); ++mask) {
            // A channel with the number 1 gives the opacities 0, 1, 0, 0 and writes the second
            // tint alone. The other tints keep their last values, which their zero opacity hides.
            // All gives 1, 1, 1, 1.
            const bool isTinted = decal->Channel() == CarDecalRecord::DecalColourChannel::All ||
                                  static_cast<int>(decal->Channel()) == mask;
            variant.DecalOpacities[mask] = isTinted;
            if (isTinted) variant.*kDecalTints[mask] = decal->Colour()->ColorProperties();
        }
        return;
    }
    // Reached when the decal brings no colour of its own, so a chosen colour is never blackened. A
    // car without a paint record counts as being in the factory's paint.
    const bool isBlack =
        base.SetDecalQuadTintsToBlackWhenNonFactoryBodyColorApplied && BodyPaint() && !BodyPaint()->Factory();
    variant.DecalQuadTint = base.DecalQuadTint;
    variant.DecalOpacities = base.DecalOpacities;
    for (const auto tint : kDecalTints)
        variant.*tint = isBlack ? CarVariant::ColorProperties{.DiffuseColor = Colour::kBlack} : base.*tint;
}

void CarCustomisation::UpdateVariantBodyPaint() {
    // Colour and finish are separate: a paint that lacks one of them takes that one from the base.
    const Shared<PaintRecord> paint = BodyPaint() ? BodyPaint()->PaintRecord() : nullptr;
    m_variant->DefaultColorProperties = paint && paint->PaintColour()
                                            ? paint->PaintColour()->PaintColourProperties()
                                            : m_base_variant->DefaultColorProperties;
    m_variant->DefaultMaterialProperties = paint && paint->PaintFinish()
                                               ? paint->PaintFinish()->PaintMaterialProperties()
                                               : m_base_variant->DefaultMaterialProperties;
}

void CarCustomisation::UpdateVariantRideHeight(float height) {
    m_variant->RearWheelOffsets.y = height;
    m_variant->FrontWheelOffsets.y = height - m_base_ride_height_rake;
}

void CarCustomisation::UpdateVariantRideHeight() {
    m_variant->RearWheelOffsets.y = m_base_variant->RearWheelOffsets.y;
    m_variant->FrontWheelOffsets.y = m_base_variant->FrontWheelOffsets.y;
}

void CarCustomisation::UpdateVariantWheelColour() {
    const Shared<ColourRecord> colour = WheelColour() ? WheelColour()->Colour() : nullptr;
    // No record changes these two; they are copied so that the clone agrees with the base whatever
    // the colour does.
    m_variant->SeparateWheelColors = m_base_variant->SeparateWheelColors;
    m_variant->FrontWheelTripleColors = m_base_variant->FrontWheelTripleColors;
    m_variant->FrontWheelColors1 = colour ? colour->ColorProperties() : m_base_variant->FrontWheelColors1;
}

}  // namespace torvex::game
