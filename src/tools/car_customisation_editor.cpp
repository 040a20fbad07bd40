/*
 * Puts one car at a time on a stage, where it can be dressed, switched between looks and seen from
 * several angles. Initialise boots the game; SelectCar then makes the options, the customisation
 * and the list of looks, and BuildCar stages the chosen one. Changes of records or ride height go
 * to m_carCustomisation, and OnCarCustomisationChanged applies them to the staged car. The look
 * that can be changed is always at index 0 of m_carVariants.
 */
#include "tools/car_customisation_editor.h"

#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "engine/uikit/widgets/vantor_slider.h"
#include "engine/uikit/widgets/wrappers.h"
#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/race/track.h"
#include "game/scenery/shader_lods.h"
#include "tools/car_selector.h"
#include "tools/car_stage.h"
#include "tools/test_races/choices.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

template <class Item>
std::string KeyOf(const Shared<Item>& record) {
    return record ? record->Key() : "None";
}

}  // namespace

DESCRIBE(CarCustomisationEditor, EventSubscriber) {
    FIELDS(m_carNode, m_mainCamera, m_captureCameras);
    FIELDS(m_prevCarButton, m_nextCarButton, m_prevVariantButton, m_nextVariantButton,
           m_randomCustomisationButton, m_lowerLodButton, m_higherLodButton, m_carDropDown,
           m_customisationPanel, m_noCustomisationAvailableText, m_variantText, m_lodText);
    FIELDS(m_rideHeightsPanel, m_steeringSlider, m_rideHeightSlider, m_colourText, m_decalText,
           m_caliperColourText, m_wheelColourText);
    OPERATIONS(NextCar, PrevCar, OnCarDropdownChanged, OnCarSelectorPressed, NextVariant, PrevVariant,
               NextColour, PreviousColour, NextDecal, PreviousDecal, NextCaliperColour, PreviousCaliperColour,
               NextWheelColour, PreviousWheelColour, RandomCustomisation, ResetCustomisation, SetSteering,
               SetRideHeight);
    OPERATIONS(NextCamera, PrevCamera, SetLowerLod, SetHigherLod);
}

// Wear and SetRideHeight don't touch the staged car, so without this subscription they would
// change the customisation but not what is seen.
void CarCustomisationEditor::Subscribe() {
    SubscribeTo(GameEventCode::Car_CustomisationVisualsChanged,
                &CarCustomisationEditor::OnCarCustomisationChanged);
}

void CarCustomisationEditor::OnCreate() {
    EventSubscriber::OnCreate();
    UseBestQuality();
}

// m_initialised turns true at the very end, so that presses during the boot are ignored by the
// methods that check it. SelectCar doesn't, and can therefore build the first car here.
Routine CarCustomisationEditor::Initialise() {
    co_await Track::BootGame();
    UseBestQuality();  // the boot has chosen another
    if (ScreenCameras::Exists()) ScreenCameras::Get()->SetMainCamera(m_mainCamera);
    ReflectionCubemaps::Find();

    std::vector<std::string> names;
    m_validCars = CarsToPhotograph();
    for (const Shared<CarData>& car : m_validCars) names.push_back(car->DisplayName);
    if (m_carDropDown) m_carDropDown->SetOptions(std::move(names));
    SelectCar(0);
    SetCamera(0);
    m_initialised = true;
}

// ---------------------------------------------------------------- cars

void CarCustomisationEditor::OnCarSelectorPressed() {
    if (m_initialised)
        Find<CarSelector>()->Open(m_validCars, m_carIndex,
                                  [this](int index) { OnCarDropdownChanged(index); });
}

// NextCar and PrevCar pass the neighbouring index unchecked, and the range test stops them at both
// ends. Choosing the present car again keeps its customisation, which SelectCar would replace.
void CarCustomisationEditor::OnCarDropdownChanged(int32_t index) {
    if (m_initialised && index != m_carIndex && index >= 0 && index < std::ssize(m_validCars))
        SelectCar(index);
}

// The customisation of the previous car is dropped, not kept for a return to it. An index outside
// the list, or an empty list, makes at() throw.
void CarCustomisationEditor::SelectCar(int index) {
    const Shared<CarData>& car = m_validCars.at(static_cast<size_t>(index));
    const Shared<CarCustomisationDatabase>& database = Game::CarCustomisationDatabase();
    m_carIndex = index;
    m_carCustomisationOptions = CarCustomisationOptions(Guid(), *car, *database);
    m_carCustomisation = CarCustomisation::Create(Guid(), car, *database, m_carCustomisationOptions, nullptr);
    m_carVariants = TestRaceChoices::LooksOf(*car);
    // The base look gives way to the one that can be changed: if LooksOf returned base, A and B,
    // the list becomes changeable, A and B.
    std::erase(m_carVariants, m_carCustomisation->BaseVariant());
    m_carVariants.insert(m_carVariants.begin(), m_carCustomisation->Variant());
    m_variantIndex = 0;
    BuildCar(m_carVariants.front());
}

std::string CarCustomisationEditor::GetCarName() const {
    return m_variantIndex == 0 ? m_validCars[static_cast<size_t>(m_carIndex)]->PrefabName
                               : m_carVariants[static_cast<size_t>(m_variantIndex)]->Name;
}

void CarCustomisationEditor::SelectVariant(int index) {
    if (!m_initialised || index < 0 || index >= std::ssize(m_carVariants)) return;
    // Set before BuildCar, because UpdateUI, which that calls, takes the name, the panels and the
    // arrows from it.
    m_variantIndex = index;
    BuildCar(m_carVariants[static_cast<size_t>(index)]);
}

// The old car is destroyed only after the new one has been put on the stage. Its steering isn't
// carried over, so UpdateUI sets the slider to the new car's angle.
void CarCustomisationEditor::BuildCar(const Shared<CarVariant>& variant) {
    const Ref<CarController> before = m_car;
    m_car = PutOnStage(m_validCars[static_cast<size_t>(m_carIndex)], variant, m_carNode);
    if (m_car) m_standingHeight = m_car->GetNode()->LocalPosition().y + RaisedBy();
    if (before) Destroy(before->GetNode());
    UpdateUI();
}

// The event may concern another customisation than the one edited here. It is also ignored while a
// fixed look is staged, or the changeable variant would be applied over it.
void CarCustomisationEditor::OnCarCustomisationChanged(const Value& payload) {
    const auto look = payload.If<Shared<CarCustomisation>>();
    if (!m_car || !look || *look != m_carCustomisation || m_variantIndex != 0) return;
    m_car->Visuals->ApplyVariant(m_carCustomisation->Variant());
    m_car->Visuals->ClearCachedLightingData();
    Node& node = *m_car->GetNode();  // its wheels stay on the floor
    node.SetLocalPosition({node.LocalPosition().x, m_standingHeight + RaisedBy(), node.LocalPosition().z});
}

// The body rises as the wheels move down relative to it, hence base minus current: with -0.30 for
// the base and -0.35 now, it is raised by 0.05. A negative result means a lowered car.
float CarCustomisationEditor::RaisedBy() const {
    return m_carCustomisation->BaseVariant()->RearWheelOffsets.y -
           m_carCustomisation->Variant()->RearWheelOffsets.y;
}

// ---------------------------------------------------------------- what it wears

void CarCustomisationEditor::Wear(const Shared<CarCustomisationRecords>& records) {
    m_carCustomisation->SetRecords(records);
    UpdateUI();
}

// Moves by places along the list and stops at its ends: with five records, a step of 1 from place
// 4 gives 5, and nothing changes. If nothing is worn, whenEmpty is put on. A worn record that
// isn't in the list leads to the first one on a step forwards and stays on a step back.
template <class Item>
void CarCustomisationEditor::StepRecord(Shared<Item> CarCustomisationRecords::*slot,
                                        const Records<Item>& records, int by, const Shared<Item>& whenEmpty) {
    const Shared<Item>& worn = (*Worn()).*slot;
    const auto place = std::ranges::find(records, worn) - records.begin();
    const bool isKnown = place < std::ssize(records);
    const auto next = isKnown ? place + by : 0;
    if (records.empty() || next < 0 || next >= std::ssize(records) || (worn && !isKnown && by < 0)) return;

    // Works on a clone, so that the records in use, into which worn still refers, stay as they are
    // until Wear.
    const Shared<CarCustomisationRecords> changed = Worn().Clone();
    (*changed).*slot = worn ? records[static_cast<size_t>(next)] : whenEmpty;
    // The clone brings the old flag along, so it has to be cleared when a decal is put on.
    if constexpr (std::is_same_v<Item, CarDecalRecord>) changed->m_no_decal = false;
    Wear(changed);
}

// A car that wears nothing of the kind begins at the near end of the list.
template <class Item>
void CarCustomisationEditor::StepRecord(Shared<Item> CarCustomisationRecords::*slot,
                                        const Records<Item>& records, int by) {
    if (!records.empty()) StepRecord(slot, records, by, by > 0 ? records.front() : records.back());
}

void CarCustomisationEditor::NextColour() {
    StepRecord(&CarCustomisationRecords::m_body_paint, m_carCustomisationOptions.m_body_paints.AllRecords(),
               1);
}
// If no paint is worn, this puts on the first one, where the other kinds take their last on a step
// back. The list is a local because front() is passed on by reference.
void CarCustomisationEditor::PreviousColour() {
    const Records<CarPaintRecord> paints = m_carCustomisationOptions.m_body_paints.AllRecords();
    if (!paints.empty()) StepRecord(&CarCustomisationRecords::m_body_paint, paints, -1, paints.front());
}
void CarCustomisationEditor::NextDecal() {
    StepRecord(&CarCustomisationRecords::m_decal, m_carCustomisationOptions.m_decals, 1);
}
void CarCustomisationEditor::PreviousDecal() {
    StepRecord(&CarCustomisationRecords::m_decal, m_carCustomisationOptions.m_decals, -1);
}
void CarCustomisationEditor::NextCaliperColour() {
    StepRecord(&CarCustomisationRecords::m_caliper_colour,
               m_carCustomisationOptions.m_caliper_colours.AllRecords(), 1);
}
void CarCustomisationEditor::PreviousCaliperColour() {
    StepRecord(&CarCustomisationRecords::m_caliper_colour,
               m_carCustomisationOptions.m_caliper_colours.AllRecords(), -1);
}
void CarCustomisationEditor::NextWheelColour() {
    StepRecord(&CarCustomisationRecords::m_wheel_colour,
               m_carCustomisationOptions.m_wheel_colours.AllRecords(), 1);
}
void CarCustomisationEditor::PreviousWheelColour() {
    StepRecord(&CarCustomisationRecords::m_wheel_colour,
               m_carCustomisationOptions.m_wheel_colours.AllRecords(), -1);
}

void CarCustomisationEditor::RandomCustomisation() {
    if (!m_initialised) return;
    const CarCustomisationOptions& options = m_carCustomisationOptions;
    // New records, so nothing of the present look is left over. Without decals to draw from, that
    // slot stays as it was made.
    const auto records = Make<CarCustomisationRecords>();
    if (const int decals = static_cast<int>(options.m_decals.size()))
        records->m_decal = options.m_decals[static_cast<size_t>(Random::Effects().Index(decals))];
    records->m_caliper_colour = options.m_caliper_colours.RandomRecord();
    records->m_body_paint = options.m_body_paints.RandomRecord();
    records->m_wheel_colour = options.m_wheel_colours.RandomRecord();
    Wear(records);
}

void CarCustomisationEditor::ResetCustomisation() {
    if (m_initialised) Wear(Make<CarCustomisationRecords>(m_carCustomisationOptions));
}

// Both sides get the same angle, so UpdateUI can read it back from the left alone. Fixed looks can
// be steered too.
void CarCustomisationEditor::SetSteering(float angle) {
    if (m_car) m_car->VisualSteerAngleL = m_car->VisualSteerAngleR = angle;
}

// The reverse of RaisedBy: with -0.30 for the base and 0.05 to raise, the value passed is -0.35.
void CarCustomisationEditor::SetRideHeight(float raised) {
    if (CanChangeLook())
        m_carCustomisation->SetRideHeight(m_carCustomisation->BaseVariant()->RearWheelOffsets.y - raised);
}

// ---------------------------------------------------------------- how it is seen

void CarCustomisationEditor::StepCamera(int by) {
    const int count = static_cast<int>(m_captureCameras.size());
    // Wraps round, unlike the steps through cars and records. Adding count keeps the remainder
    // from going negative: from camera 0 of 4, a step of -1 gives 3.
    if (count > 0) SetCamera((m_currentCameraIdx + by + count) % count);
}

// Expects zero or more. An angle beyond the list is remembered but leaves the view alone, so
// Initialise can pass 0 even without capture cameras.
void CarCustomisationEditor::SetCamera(int angle) {
    m_currentCameraIdx = angle;
    if (angle < std::ssize(m_captureCameras)) SetCamera(m_captureCameras[static_cast<size_t>(angle)]);
}

void CarCustomisationEditor::SetCamera(const Ref<Camera>& cameraToCopy) const {
    if (!m_mainCamera || !cameraToCopy) return;
    m_mainCamera->GetNode()->SetWorldPose(cameraToCopy->GetNode()->WorldPose());
    m_mainCamera->m_fieldOfView = cameraToCopy->m_fieldOfView;
}

void CarCustomisationEditor::SetLod(int by) {
    // Greater numbers mean less detail, so the clamp runs from HighLod up to LowLod.
    ShaderLods::SetLod(std::clamp(ShaderLods::Lod() + by, ShaderLods::HighLod, ShaderLods::LowLod));
    UpdateUI();
}

void CarCustomisationEditor::UpdateUI() {
    const auto show = [](const Ref<Label>& label, const char* caption, const std::string& key) {
        SetText(label, caption + key);
    };
    const CarCustomisationRecords& worn = *Worn();
    show(m_colourText, "Colour: ", KeyOf(worn.m_body_paint));
    show(m_decalText, "Decal: ", KeyOf(worn.m_decal));
    show(m_caliperColourText, "Caliper Colour: ", KeyOf(worn.m_caliper_colour));
    show(m_wheelColourText, "Wheel Colour: ", KeyOf(worn.m_wheel_colour));
    show(m_variantText, "Variant: ", GetCarName());
    show(m_lodText, "Shader level: ", std::to_string(ShaderLods::Lod()));
    SetActive(m_customisationPanel, m_variantIndex == 0);
    SetActive(m_rideHeightsPanel, m_variantIndex == 0);
    if (m_steeringSlider && m_car) m_steeringSlider->SetValueQuietly(m_car->VisualSteerAngleL);
    if (m_rideHeightSlider) m_rideHeightSlider->SetValueQuietly(RaisedBy());

    // Decals alone decide this: a car without them loses the random button, even if it has paints
    // to choose from.
    const bool hasDecals = !m_carCustomisationOptions.m_decals.empty();
    SetActive(m_randomCustomisationButton, hasDecals);
    SetActive(m_noCustomisationAvailableText, !hasDecals);
    SetInteractable(m_prevCarButton, m_carIndex > 0);
    SetInteractable(m_nextCarButton, m_carIndex + 1 < std::ssize(m_validCars));
    SetInteractable(m_prevVariantButton, m_variantIndex > 0);
    SetInteractable(m_nextVariantButton, m_variantIndex + 1 < std::ssize(m_carVariants));
    SetInteractable(m_lowerLodButton, ShaderLods::Lod() < ShaderLods::LowLod);
    SetInteractable(m_higherLodButton, ShaderLods::Lod() > ShaderLods::HighLod);
    if (m_carDropDown) m_carDropDown->Choose(m_carIndex);
}

}  // namespace torvex::game
