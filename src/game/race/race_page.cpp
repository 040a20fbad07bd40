// The developer page of the running race: how each car drives, the player's upgrades, and the walls that nobody sees.
#include "core/enum_utils.h"
#include "core/events/game_event_codes.h"
#include "engine/devgui/pages.h"
#include "engine/object/node_operations.h"
#include "engine/object/scene.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "game/car_body/global_car_params.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/player/race_options.h"
#include "game/race/player_upgrades.h"
#include "game/race/race_controller.h"
#include "game/tracks/collision_layers.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr float kTextWidth = 300, kSliderWidth = 500, kButtonWidth = 800, kLabelWidth = 400;

void Row(std::string_view label, const std::string& value) {
    GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label, Width(kLabelWidth));
    Gui::Label(value, Width(kLabelWidth));
}
void Row(std::string_view label, float value) { Row(label, Format("{0}", value)); }

// The row for the driver appears just for cars that have a CarInputsAI; the empty label at the end
// sets the blocks apart.
void DebugRenderCar(const CarController& car) {
    GuiVertical block;
    Gui::Label(car.GetNode()->Name(), Width(kLabelWidth));
    if (const Ref<CarInputsAI> driver = car.Find<CarInputsAI>()) Row("Using:", driver->Params().Name());
    Row("Motor Torque:", car.MotorTorque);
    Row("Boost Force:", car.BoostForce);
    Row("Boost Drain Duration:", car.BoostDrainDuration);
    Row("Drift Assist Speed:", car.DriftAssistSpeed);
    Row("Damping Rate:", car.DampingRate);
    Row("Drifting State:", std::string(NameOf(car.DriftingState)));
    Row("Braking State:", std::string(NameOf(car.BrakingZoneState)));
    for (size_t i = 0; i < car.Physics->WheelColliders.size(); ++i)
        Row(Format("Wheel {0}", i), car.Physics->WheelColliders[i]->motorTorque);
    if (car.Boosting) Gui::Label("Boosting!", Width(kLabelWidth));
    if (car.HasBoosted()) Gui::Label("Has Boosted!", Width(kLabelWidth));
    Gui::Label("");
}

// ---------------------------------------------------------------- upgrades, in a track's scene run on its own

void SetPlayerCarDebugUpgradeLevel(CarUpgradeType type, int32_t level) {
    // The level goes both into the shared levels, which the sliders read back in the next frame,
    // and into the preferences under a key for each type.
    RaceController::PlayerCarDebugUpgradeLevels->SetUpgradeLevel(type, level);
    VantorPlayerPrefs::SetInt(Format(kPlayerCarDebugUpgradesLevelKey, NameOf(type)), level);
}

// True when the developer changed the level.
bool DrawUpgradeSlider(CarUpgradeType type, int32_t most) {
    const int32_t level = RaceController::PlayerCarDebugUpgradeLevels->GetUpgradeLevel(type);
    GuiHorizontal row(GuiAlign::Left);
    // Levels count from 0 but are shown from 1. With most = 5, level 0 reads 1, level 4 reads 5,
    // and level 5 reads MAX.
    Gui::Label(level < most ? Format("{0}: {1}", NameOf(type), level + 1) : Format("{0}: MAX", NameOf(type)),
               Width(kTextWidth));
    const float wanted =
        Gui::Slider(static_cast<float>(level), 0, static_cast<float>(most), Width(kSliderWidth));
    // The slider moves in fractions, so 2.4 still means level 2. Comparing the rounded levels
    // keeps the preferences from being written in each frame that shows the page.
    const int32_t chosen = ToInt32(RoundToEven(wanted));
    if (chosen == level) return false;
    SetPlayerCarDebugUpgradeLevel(type, chosen);
    return true;
}

// Draws the sliders and the reset button, gathers whether anything changed, and hands the new
// levels to the car once at the end.
void DrawUpgrades(CarController& car) {
    const auto& levels = RaceController::PlayerCarDebugUpgradeLevels;
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car.CarData->Tier);
    // Get() needs no check here, as the page has returned before this call when there is no race.
    if (!RaceController::Get()->IsPlayingFromScene || !levels || !tier) return;
    // NumLevels is a count and the slider wants the highest index: 6 levels give 0 to 5. The floor
    // of 0 keeps the slider's range from turning negative when there are no levels.
    const int32_t most = std::max(tier->NumLevels(car.CarData->Stars) - 1, 0);
    bool hasChanged = false;
    Gui::Label("");
    Gui::Label("Upgrades");
    {
        GuiVertical sliders;
        // The |= calls DrawUpgradeSlider for each type even after a change. A short-circuiting ||
        // would drop the remaining sliders from that frame.
        for (const CarUpgradeType type : EnumUtils::GetValues<CarUpgradeType>())
            hasChanged |= DrawUpgradeSlider(type, most);
    }
    Gui::Label("");
    if (Gui::Button("Reset Upgrades", Width(kButtonWidth))) {
        for (const CarUpgradeType type : EnumUtils::GetValues<CarUpgradeType>())
            SetPlayerCarDebugUpgradeLevel(type, 0);
        hasChanged = true;
    }
    Gui::Label("");
    // Comes after both the sliders and the button, so the car is recalculated once, from the final
    // levels.
    if (hasChanged) car.UpdateCarUpgradeSettings(UpgradesOf(*levels));
}

// ---------------------------------------------------------------- what the race shows

void DrawRacingLineButton(const RaceController& race) {
    if (!race.RacingLine) return;
    const bool isVisible = race.RacingLineVisible;
    if (!Gui::Button(isVisible ? "Turn OFF Racing Line" : "Turn ON Racing Line", Width(kButtonWidth))) return;
    // Sets the player's option and leaves the node and RacingLineVisible alone; the label is drawn
    // from that flag, not from the option.
    RaceOptions::Set(OptionType::ShowRacingLine, !isVisible);
}

// Of the race on screen; they go with its scene.
std::vector<Ref<MeshRenderer>> g_shownWalls;

// Makes the colliders of the wall layer visible by giving their nodes renderers, or hides those
// again. A filled g_shownWalls is what counts as shown; there is no separate flag.
void ToggleWallCollision(bool isVisible) {
    // Walls that went with their scene compare equal to null. Left in the list, they would make it
    // look filled, and turning the walls on in the next race would return at once.
    std::erase(g_shownWalls, nullptr);
    if (isVisible == !g_shownWalls.empty()) return;
    // The renderers are disabled but stay on their nodes, where GetOrAddComponent finds them the
    // next time.
    for (const Ref<MeshRenderer>& wall : g_shownWalls) wall->SetEnabled(false);
    g_shownWalls.clear();
    // The mask has one bit for each layer. The camera must take in the layer of the walls as well,
    // or their renderers would be enabled and still not be drawn.
    constexpr uint32_t kWalls = 1u << CollisionLayers::kWallCollision;
    if (const Ref<Camera> camera = Camera::Main())
        isVisible ? camera->AddToCullingMask(kWalls) : camera->RemoveFromCullingMask(kWalls);
    if (!isVisible) return;

    const auto params = Resources::Load<GlobalCarParams>("GlobalCarParams");
    for (const Ref<MeshCollider>& collider : All<MeshCollider>()) {
        // Colliders of other layers are left out, and so are those without a mesh, which have no
        // shape to draw.
        if (collider->GetNode()->Layer() != CollisionLayers::kWallCollision || !collider->Mesh()) continue;
        const Ref<MeshRenderer> wall = GetOrAddComponent<MeshRenderer>(*collider->GetNode());
        // The collider's own shape is drawn, so the picture matches what cars hit. A renderer that
        // already has a mesh, such as one from an earlier turn, keeps it.
        if (!wall->GetMesh()) wall->SetMesh(Make<Mesh>(collider->Mesh()->data));
        for (int slot = 0; slot < wall->SlotCount(); ++slot)
            wall->SetMaterial(slot, params->LowFrictionWallRenderMaterial.Get());
        wall->SetEnabled(true);
        g_shownWalls.push_back(wall);
    }
}

void RenderDebugPanel() {
    const Ref<RaceController>& race = RaceController::Get();
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    // Without an event, as in a track's scene run on its own, the names come from the current
    // scene and the first TrackData found in it.
    const Shared<RaceEventData> event = payload ? payload->RaceEvent() : nullptr;
    const std::vector<Ref<TrackData>> tracks = All<TrackData>();
    Gui::Label("Scene: " + (event ? event->TrackSceneName() : Scenes::Current()));
    Gui::Label("Track: " + (event            ? event->TrackPrefab
                            : tracks.empty() ? ""
                                             : tracks.front()->GetNode()->Name()));
    Gui::Label(Format("LapCount: {0}", race ? race->TotalLapCount() : 0));
    Gui::Label("");
    // The heading is drawn without a race, too; everything below needs one.
    if (!race) return;

    if (race->PlayerCar) {
        DebugRenderCar(*race->PlayerCar);
        DrawUpgrades(*race->PlayerCar);
    }
    if (!race->OpponentCars.empty()) {
        // Static, so that the list keeps its scroll position from one frame to the next.
        static GuiScroll OpponentCarsDebugScrollPosition;
        const auto list = OpponentCarsDebugScrollPosition.Container(Height(250));
        for (const Ref<CarController>& car : race->OpponentCars)
            if (car) DebugRenderCar(*car);
    }
    DrawRacingLineButton(*race);
    // Cleared of lost walls before the label is chosen; otherwise the button would offer to turn
    // off walls that went with the last scene.
    std::erase(g_shownWalls, nullptr);
    const bool areWallsShown = !g_shownWalls.empty();
    if (Gui::Button(areWallsShown ? "Turn OFF Wall Collision" : "Turn ON Wall Collision",
                    Width(kButtonWidth)))
        ToggleWallCollision(!areWallsShown);
}

// The constant exists for the sake of its initialiser, which adds the page to the panel.
const bool kHasPage = DeveloperPanel::AddPage("Race", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
