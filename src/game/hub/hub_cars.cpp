// Keeps the hub's cars in step with the garage.
#include "core/events/game_event_codes.h"
#include "engine/render/particles.h"
#include "engine/render/quality.h"
#include "game/base/game.h"
#include "game/cameras/car_image_capture.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisations.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/player/payloads.h"
#include "game/scenery/device_quality.h"
#include "game/tracks/collision_layers.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// The selected car has its lamps on, and a layer of its own for the cameras that photograph it.
void Highlight(const CarController& car, bool isSelected) {
    using Layer = CollisionLayers;
    // Every car passes through here at each selection, so the one that loses it goes back to the
    // common layers. While selected, its wheels share the body's layer, or a camera that looks at
    // kFrontendCar alone would miss them.
    const int body = isSelected ? Layer::kFrontendCar : Layer::kCarBody;
    car.Visuals->SetLayer(body, body, isSelected ? body : Layer::kCarWheel, Layer::kCarBody, Layer::kCarBody,
                          body);
    car.Visuals->UpdateLights(isSelected, isSelected, true);
}

// The slot's reference is emptied first, so CarAt gives null from then on and a second call does
// nothing. ShowCars relies on this: it passes in all its old slots, and those whose car has moved
// to a new slot are already empty.
void DestroyDisplayCar(HeroCarData& car) {
    const Ref<CarController> built = std::exchange(car.m_carController, nullptr);
    if (!built) return;
    built->GetNode()->SetActive(false);
    Destroy(built->GetNode());
}

// The message is a temporary string, but it lives until RecordPayload has returned, so its pointer
// is valid for the whole call.
Shared<UserCar> UserCarOf(const Value& payload, const char* handler) {
    return RecordPayload<UserCar>(
        payload, Format("Hub.{0} expected to receive a UserCar parameter!", handler).c_str());
}

}  // namespace

DESCRIBE(HubCarLocator, Component) { FIELDS(m_wheelSteeringAngle, m_groundFog); }

void HubCarLocator::OnCreate() {
    // Returning here leaves m_groundFogParticles null, which EnableCarGroundFogParticles allows
    // for.
    if (m_groundFog.empty() || !Game::HalloweenAssetsEnabled() || Quality::Level() < 1) return;
    if (const Ref<Node> fog = Instantiate(m_groundFog, GetNode()))
        m_groundFogParticles = fog->FindInChildren<ParticleSystem>();
    // Stopped and cleared from the start, so that the fog waits until EnableCarGroundFogParticles
    // plays it.
    if (m_groundFogParticles) m_groundFogParticles->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
}

// ---------------------------------------------------------------- the garage's events

void Hub::SubscribeToGarage() {
    SubscribeTo(GameEventCode::UserCar_CarAdded, [this](const Value& payload) {
        // Any other new car comes by way of the delivery, and the hub is set up anew after that.
        const Shared<UserCar> car = UserCarOf(payload, "OnCarAdded");
        if (car && car->source == CarReceivedSource::IAP && !m_fusionInProgress) PopulateHeroCarSlots();
    });
    SubscribeTo(GameEventCode::UserCar_CarRemoved, [this](const Value& payload) {
        if (const Shared<UserCar> car = UserCarOf(payload, "OnCarRemoved")) OnCarRemoved(*car);
    });
    SubscribeTo(GameEventCode::UserCar_GarageSlotChanged, [this](const Value& payload) {
        const char* const error = "Hub.OnGarageSlotChanged expected to receive a List<UserCar> parameter!";
        // The list serves only as a check of the payload. The cars shown are read from the garage
        // again.
        if (ListPayload<UserCar>(payload, error).Exists()) PopulateHeroCarSlots();
    });
    SubscribeTo(GameEventCode::UserCar_SelectedCarChanged, [this](const Value& payload) {
        if (const Shared<UserCar> car = UserCarOf(payload, "OnSelectedCarChanged"))
            OnSelectedCarChanged(*car);
    });
    SubscribeTo(GameEventCode::Car_CustomisationVisualsChanged, &Hub::OnCarCustomisationChanged);
    SubscribeTo(GameEventCode::Car_CustomisationAppliedToProfile, [this](const Value& payload) {
        const auto look = payload.If<Shared<CarCustomisation>>();
        // A slot whose car isn't built gives null here as well, so the capture below is never
        // handed an empty controller.
        const HeroCarData* const car =
            look && *look ? GetHeroCarForUserCarGUID((*look)->UserCarID()) : nullptr;
        if (!Game::Exists() || !car) return;
        if (const auto capture = Game::CarImageCapture())
            capture->StartSavedToDiscCapture((*look)->UserCarID(), car->m_carController);
    });

    SubscribeTo(GameUIEventCode::CarFusionStarted, [this] { m_fusionInProgress = true; });
    SubscribeTo(GameUIEventCode::CarFusionFailed, [this] { m_fusionInProgress = false; });
    SubscribeTo(GameUIEventCode::CarFusionSucceeded, [this] {
        // While the flag was set, the handlers for added and removed cars left the slots alone.
        // This one refill takes in whatever came and went meanwhile.
        m_fusionInProgress = false;
        PopulateHeroCarSlots();
    });
}

// During a fusion the slots stay empty, so that no car is built that goes next.
void Hub::OnCarRemoved(const UserCar& car) {
    // The car on display goes at once, even during a fusion. Its slot stays in the list without a
    // controller, so the indices of the other cars don't shift.
    if (const int index = IndexOf(car.userCarId); index != -1) DestroyDisplayCar(m_heroCars[index]);
    if (!m_fusionInProgress) PopulateHeroCarSlots();
}

void Hub::OnSelectedCarChanged(const UserCar& car) {
    // Looked up by id, because the hub may hold fewer cars than the garage. If the car has no
    // slot, the selection stays as it was.
    if (const int index = IndexOf(car.userCarId); index != -1) return SelectHeroCar(index);
    Debug::LogWarning("Hub:OnSelectedCarChanged - Could not find hero car - \nID: {0}\nUserCarGUID: {1}",
                      car.carId, car.userCarId);
}

void Hub::OnCarCustomisationChanged(const Value& payload) {
    // A payload of another type and a null pointer both end up as null. A car that isn't on show
    // gives index -1, for which CarAt returns null too.
    const auto look = payload.If<Shared<CarCustomisation>>().value_or(nullptr);
    const Ref<CarController> car = look ? CarAt(IndexOf(look->UserCarID())) : nullptr;
    if (!car) return;
    car->Visuals->ApplyVariant(look->Variant());
    car->Visuals->ClearCachedLightingData();
}

// ---------------------------------------------------------------- filling the slots

void Hub::CheckPendingUserCarSelected() {
    constexpr const char* kKey = UserCarManager::kPendingChangeSelectedCar;
    if (!VantorPlayerPrefs::HasKey(kKey)) return;
    UserCarManager& garage = *Game::UserCarManager();
    const std::optional<Guid> id = Guid::Parse(VantorPlayerPrefs::GetString(kKey));
    if (const Shared<UserCar> car = id ? garage.GetUserCar(*id) : nullptr) garage.SetSelectedUserCar(car);
    // The key goes whatever came of it, so an id that can't be parsed or a car that is no longer
    // owned isn't tried again.
    VantorPlayerPrefs::DeleteKey(kKey);
}

void Hub::PopulateHeroCarSlots() {
    if (Game::Exists())
        ShowCars(Game::UserCarManager()->UserCars(), Game::UserCarManager()->SelectedUserCarIndex());
}

// A car that stands in any slot already is moved, not built again.
void Hub::ShowCars(const List<Shared<UserCar>>& cars, int selected) {
    std::vector<HeroCarData> before = std::exchange(m_heroCars, {});
    // The count of nodes is a limit because CreateHeroCar indexes m_carNodes by slot. With five
    // cars and three nodes, at most three slots are filled.
    const int count =
        std::min<int>({cars.Count(), UserCarManager::kMaxHeroCars, static_cast<int>(m_carNodes.size())});
    for (int slot = 0; slot < count; ++slot) {
        HeroCarData car{cars[slot], CarDatabase::GetByGUID(cars[slot]->carId)};
        // Both the id and the car data must match, so a car whose data has changed is built anew.
        // Taking the controller out of the old slot saves it from being destroyed after the loop.
        for (HeroCarData& old : before)
            if (old.m_userCar->userCarId == car.m_userCar->userCarId && old.m_carData == car.m_carData)
                car.m_carController = std::exchange(old.m_carController, nullptr);
        if (!car.m_carController && car.m_carData && m_carNodesParent->IsActive())
            car.m_carController = CreateHeroCar(car, slot);
        // The slot is added even when no car could be built, so that slot numbers agree with the
        // garage's list and with the selected index.
        m_heroCars.push_back(std::move(car));
    }
    // What still has a controller here found no place in the new slots.
    std::ranges::for_each(before, DestroyDisplayCar);

    const bool hasSpotLights = DeviceQuality::GetQuality() > DeviceQuality::Quality::Low;
    // Lights beyond the last filled slot go out, and on a device of low quality all of them do.
    for (int slot = 0; const Ref<Node>& light : m_carSpotLights)
        light->SetActive(slot++ < count && hasSpotLights);
    SelectHeroCar(selected);
}

Ref<CarController> Hub::CreateHeroCar(const HeroCarData& car, size_t slot) const {
    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.CarData = car.m_carData;
    setup.CarVariant = car.m_carData->BaseVariantName;
    // Without the game or a saved look, Variant keeps its default and the base variant named above
    // is all that the setup carries.
    if (const auto look =
            Game::Exists() ? Game::CarCustomisations().GetCustomisation(car.m_userCar) : nullptr)
        setup.Variant = look->Variant();
    setup.Lod = DeviceQuality::ShaderLod();
    setup.Transform = {m_carNodes[slot]->GetNode()};
    return CarController::Create(setup);
}

void Hub::SelectHeroCar(int index) {
    // The tween starts only on a real change. The rest runs each time, since ShowCars may have put
    // other cars into the slots under the same index.
    if (std::exchange(m_selectedHeroCarIndex, index) != index) StartLookAtTween();
    for (int slot = 0; slot < std::ssize(m_heroCars); ++slot)
        if (const Ref<CarController> car = CarAt(slot)) Highlight(*car, slot == index);
    UpdateHeroCarPositions();
    m_defaultCamera->SetVehicleHeight(SelectedCarHeight());
}

// ---------------------------------------------------------------- car nodes

void Hub::UpdateHeroCarPositions() {
    std::vector<Ref<CarController>> cars;
    for (const HeroCarData& car : m_heroCars) cars.push_back(car.m_carController);
    // With a single active node the selected car must get it. If car 2 of 0, 1 and 2 is selected,
    // it trades places with car 0 and stands on node 0, while the other two are switched off
    // below. Only this local list is reordered; m_heroCars keeps the garage's order.
    if (m_activeCarNodes.size() == 1 && CarAt(m_selectedHeroCarIndex))
        std::swap(cars[0], cars[m_selectedHeroCarIndex]);

    for (size_t i = 0; i < cars.size(); ++i) {
        if (!cars[i]) continue;
        Node& car = *cars[i]->GetNode();
        // This also brings back cars that ClearView had hidden. A car without a node is switched
        // off but keeps its old parent.
        car.SetActive(i < m_activeCarNodes.size());
        if (i >= m_activeCarNodes.size()) continue;
        car.SetParent(m_activeCarNodes[i]->GetNode(),
                      KeepTransform::Local);  // it stands on its wheels already
        cars[i]->VisualSteerAngleL = cars[i]->VisualSteerAngleR = m_activeCarNodes[i]->WheelSteeringAngle();
    }
}

// The camera circles the selected car among its neighbours. Those on its own side would stand in the way, so they are
// away, but for the one that it has just left and still flies away from.
void Hub::ClearView(const Vector3& eye) const {
    constexpr float kHalfCar = 2;                                                     // metres
    const int selected = CarAt(m_selectedHeroCarIndex) ? m_selectedHeroCarIndex : 0;  // as StandOf has it
    const float toTarget = glm::distance(eye, m_defaultCamera->Target->Position());
    for (int slot = 0; slot < std::ssize(m_heroCars); ++slot) {
        const Ref<CarController> car = CarAt(slot);
        if (!car || slot == selected) continue;
        const Vector3 place = car->GetNode()->Position();
        // For the length of the tween, a car within two metres of where the look started counts as
        // the one just left.
        const bool isLeft =
            IsCarCameraTweening() && glm::distance(place, m_carCameraTweenStartLookAt) < kHalfCar;
        // With the eye 5 metres from the target, a neighbour 4 metres from the eye is hidden and
        // one 6 metres away stays. At exactly the same distance it is hidden.
        car->GetNode()->SetActive(isLeft || glm::distance(eye, place) > toTarget);
    }
}

void Hub::SetActiveCarNodes(const CarNodeSet& nodes) {
    // The fog must stop before the nodes are replaced, because the call works on m_activeCarNodes
    // and would no longer reach the old ones. An empty set means the hub's own nodes.
    EnableCarGroundFogParticles(false);
    m_activeCarNodes = nodes.empty() ? m_carNodes : nodes;
    EnableCarGroundFogParticles(true);
    UpdateHeroCarPositions();
}

void Hub::EnableCarGroundFogParticles(bool enable) {
    for (const Ref<HubCarLocator>& node : m_activeCarNodes) {
        const Ref<ParticleSystem>& fog = node->GroundFogParticles();
        if (!fog) continue;
        if (enable && Game::HalloweenAssetsEnabled())
            fog->Play();
        else
            fog->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
    }
}

// ---------------------------------------------------------------- queries

int Hub::IndexOf(const Guid& userCarID) const {
    // Compares through m_userCar, so every slot needs a user car, though not a built one. Returns
    // -1 when there is no match.
    const auto found = std::ranges::find(m_heroCars, userCarID,
                                         [](const HeroCarData& car) { return car.m_userCar->userCarId; });
    return found == m_heroCars.end() ? -1 : static_cast<int>(found - m_heroCars.begin());
}

Ref<CarController> Hub::CarAt(int index) const {
    return index >= 0 && index < std::ssize(m_heroCars) ? m_heroCars[index].m_carController : nullptr;
}

// Falls back to the first active node when the slot has no built car. at() throws if there are no
// active nodes, so a set must be in place before this is called.
Node& Hub::StandOf(int index) const {
    const Ref<CarController> car = CarAt(index);
    return car ? *car->GetNode() : *m_activeCarNodes.at(0)->GetNode();
}

// Filled slots don't count by themselves: at least one car must have been built.
bool Hub::HasHeroCars() const {
    return std::ranges::any_of(m_heroCars,
                               [](const HeroCarData& car) { return static_cast<bool>(car.m_carController); });
}

// The pointer leads into m_heroCars, so it mustn't be kept: the next ShowCars replaces that list.
const HeroCarData* Hub::GetHeroCarForUserCarGUID(const Guid& userCarID) const {
    const int index = IndexOf(userCarID);
    return CarAt(index) ? &m_heroCars[index] : nullptr;
}

// This is how far the centre of the body lies above the car's node, not the height of its roof. It
// is 0 when no car is built.
float Hub::GetHeroCarHeight(int index) const {
    const Ref<CarController> car = CarAt(index);
    return car ? car->Visuals->GetVisualBodyCentre().y - car->GetNode()->Position().y : 0;
}

Vector3 Hub::SelectedCarCentrePosition() const {
    return StandOf(m_selectedHeroCarIndex).Position() + kUp * SelectedCarHeight();
}

}  // namespace torvex::game
