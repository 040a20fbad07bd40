#include "ui/race/car_marker.h"

#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/uikit/canvas.h"
#include "game/main/login_manager.h"
#include "game/race/race_controller.h"
#include "ui/widgets.h"

namespace torvex::game {
namespace {

constexpr float kMetresPerUnit = 0.045f;  // of a tag of size 1
std::vector<HUDCarMarker*> g_markers;     // that are shown

// As seen from above.
float FlatDistance(const Component& a, const Component& b) {
    const Vector3 away = a.GetNode()->Position() - b.GetNode()->Position();
    return Length({away.x, 0, away.z});
}

}  // namespace

DESCRIBE(HUDCarMarker, Component) {
    FIELDS(m_nameLabel, m_distanceLabel, m_defaultImageSlot, m_defaultOpponentSprite,
           m_defaultPlayerOpponentSprite, m_markerDistanceBlendMin, m_markerDistanceBlendMax, m_targetOffsetY,
           m_scaleMinScaler, m_scaleMaxScaler, m_scaleMinDistance, m_scaleMaxDistance);
}
DESCRIBE(HUDOpponentPositionMarker, HUDCarMarker) { FIELDS(m_positionText); }
DESCRIBE(OpponentBehindIndicator, HUDCarMarker) {
    FIELDS(m_root, m_arrow, m_opponentNearThreshold, m_opponentFarThreshold,
           m_opponentRaceDistanceLeadThreshold, m_topClampRatio);
}

// ---------------------------------------------------------------- the tag over the car

void HUDCarMarker::Setup(HUDCarMarkerType type, const std::string& picture, const std::string& name) {
    SetText(m_nameLabel, name);
    m_picture = picture;
    if (m_defaultImageSlot) ShowPicture(type);
    m_opponentCar = nullptr;
    m_previousDistance = -1;
    m_roof = 0;
}

// A plain one stands in until his own has come. By then the tag may be gone, or another one's.
void HUDCarMarker::ShowPicture(HUDCarMarkerType type) {
    const bool isPlayer = type == HUDCarMarkerType::Player;
    m_defaultImageSlot->SetSprite(isPlayer ? m_defaultPlayerOpponentSprite : m_defaultOpponentSprite);
    if (m_picture.empty()) return;
    if (type == HUDCarMarkerType::Boss && !Resources::PathOf(Sprite::kFolder, m_picture).empty())
        m_defaultImageSlot->SetSprite(m_picture);
    if (!isPlayer || !LoginManager::Exists()) return;
    LoginManager::Get()->FetchFacebookProfilePicture(
        m_picture, [marker = Ref(this), id = m_picture](const Shared<Texture>& photo) {
            if (marker && photo && marker->m_picture == id)
                marker->m_defaultImageSlot->SetSprite(Sprite::Of(photo));
        });
}

void HUDCarMarker::OnEnable() {
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Layout, -1, FollowCars), true);
    g_markers.push_back(this);
}
void HUDCarMarker::OnDisable() { std::erase(g_markers, this); }

void HUDCarMarker::FollowCars() {
    const Ref<RaceController>& race = RaceController::Get();
    if (g_markers.empty() || !race) return;
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    for (HUDCarMarker* marker : g_markers) {
        if (!marker->m_opponentCar) marker->m_opponentCar = race->RivalAICar;
        if (!marker->m_opponentCar) continue;
        marker->UpdateMarkerPosition(*camera);
        marker->UpdateMarkerOpponentDistance();
        marker->UpdateMarkerOpacity();
    }
}

float HUDCarMarker::SizeFactor(float squaredDistance) const {
    const auto square = [](float value) { return value * value; };
    return Lerp(m_scaleMinScaler, m_scaleMaxScaler,
                Fraction(squaredDistance, square(m_scaleMinDistance), square(m_scaleMaxDistance)));
}

// It stands on the screen as large as a sign over the car would look.
void HUDCarMarker::UpdateMarkerPosition(const Camera& camera) {
    const Node& car = *m_opponentCar->GetNode();
    if (m_roof == 0) {
        const Ref<MeshCollider>& body = m_opponentCar->Physics->BodyCollider;
        m_roof = body && body->Mesh() ? body->Mesh()->data.Bounds().second.y : 1.3f;
    }
    const float distance = FlatDistance(*m_opponentCar, camera), size = SizeFactor(distance * distance);
    const Vector3 place = car.Position() + kUp * (m_roof + size * m_targetOffsetY);
    const Vector3 spot = camera.ToScreen(place);
    m_isBeforeCamera = spot.z > 1;
    const Ref<Rectangle> rectangle = Find<Rectangle>();
    const Ref<Canvas> canvas = FindInParents<Canvas>();
    if (!m_isBeforeCamera || !rectangle || !canvas) return;

    const float pixelsPerUnit = canvas->Top()->PixelsPerUnit();
    const float pixelsPerMetre =
        Display::Size().y / (2 * std::tan(Radians(camera.m_fieldOfView) / 2) * spot.z);
    const float scale = size * kMetresPerUnit * pixelsPerMetre / pixelsPerUnit;
    rectangle->position = (Vector2(spot) - Display::Size() / 2.0f) / pixelsPerUnit;
    GetNode()->SetLocalScale({scale, scale, 1});
}

void HUDCarMarker::UpdateMarkerOpponentDistance() {
    const RaceController& race = *RaceController::Get();
    SetActive(m_distanceLabel, !race.RaceWaitingForRaceStart);
    if (race.RaceWaitingForRaceStart || !race.PlayerCar) return;
    const float distance = FlatDistance(*m_opponentCar, *race.PlayerCar);
    if (std::floor(distance) != std::floor(m_previousDistance))
        SetText(m_distanceLabel, Format("({0}m)", ToInt32(distance)));
    m_previousDistance = distance;
}

float HUDCarMarker::Opacity(float distance, float carOpacity) const {
    return std::min(Clamp01(carOpacity),
                    Fraction(distance, m_markerDistanceBlendMin, m_markerDistanceBlendMax));
}

void HUDCarMarker::UpdateMarkerOpacity() {
    const bool isHidden = RaceController::Get()->RaceWaitingForRaceStart || !m_visible || !m_isBeforeCamera;
    const float opacity = isHidden ? 0 : Opacity(m_previousDistance, CarOpacity());
    if (std::exchange(m_previousOpacity, opacity) == opacity) return;
    if (const Ref<CanvasGroup> group = Find<CanvasGroup>()) group->SetAlpha(opacity);
}

bool HUDCarMarker::IsInView() const {
    const Ref<Rectangle> rectangle = Find<Rectangle>();
    if (!m_isBeforeCamera || !rectangle) return false;
    const auto corners = rectangle->WorldCorners();
    const Vector2 middle = Vector2(corners[0] + corners[2]) / 2.0f,
                  quarter = Vector2(corners[2] - corners[0]) / 4.0f;
    return Box{middle - quarter, middle + quarter}.Meets({Vector2(0), Display::Size()});
}

void HUDOpponentPositionMarker::Setup(const Ref<CarController>& car, int position) {
    SetText(m_positionText, std::to_string(position));
    m_opponentCar = car;
    m_previousDistance = m_markerDistanceBlendMax;
}

// ---------------------------------------------------------------- the one at the edge

void OpponentBehindIndicator::OnCreate() {
    if (const Ref<Rectangle> rectangle = Find<Rectangle>()) m_baseY = rectangle->position.y;
}

void OpponentBehindIndicator::Setup(HUDCarMarkerType type, const std::string& picture,
                                    const std::string& name) {
    HUDCarMarker::Setup(type, picture, name);
    m_opposingCarMarker = nullptr;
    m_samples = 0;
    m_onHorizontalEdge = false;
    SetActive(m_root, false);
}

bool OpponentBehindIndicator::IsCloseBehind() const {
    const RaceController& race = *RaceController::Get();
    if (!race.PlayerCar || race.RaceWaitingForRaceStart) return false;
    const float distance = FlatDistance(*m_opponentCar, *race.PlayerCar);
    if (distance < m_opponentNearThreshold || distance > m_opponentFarThreshold) return false;

    const auto raceDistance = [&](const Ref<CarController>& car) -> std::optional<float> {
        for (const RaceController::RacePositionData& data : race.RacePositions())
            if (data.CarController == car) return data.RaceDistance;
        return std::nullopt;
    };
    const auto player = raceDistance(race.PlayerCar), rival = raceDistance(m_opponentCar);
    if (!player || !rival || *player - *rival < m_opponentRaceDistanceLeadThreshold) return false;
    return !m_opposingCarMarker || !m_opposingCarMarker->IsInView();
}

void OpponentBehindIndicator::UpdateMarkerPosition(const Camera& camera) {
    const bool isShown = IsCloseBehind();
    if (!isShown) m_samples = 0;
    if (m_root && m_root->IsActiveSelf() != isShown) m_root->SetActive(isShown);
    if (!isShown) return;

    const Node& player = *RaceController::Get()->PlayerCar->GetNode();
    const float distance = std::floor(FlatDistance(*m_opponentCar, *RaceController::Get()->PlayerCar));
    if (std::exchange(m_previousDistance, distance) != distance)
        SetText(m_distanceLabel, Format("{0}m", ToInt32(distance)));

    Vector3 away = player.Position() - m_opponentCar->GetNode()->Position();
    away.y = 0;
    away = glm::conjugate(camera.GetNode()->Rotation()) * away;
    const float size = SizeFactor(Dot(away, away));
    const Ref<Canvas> canvas = FindInParents<Canvas>();
    if (!canvas || canvas->Top()->Area().Size().x <= 1.02f * size * Find<Rectangle>()->size.x) return;
    GetNode()->SetLocalScale({size, size, 1});
    MoveTo(PlaceFor(away, canvas->Top()->Area().Size(), size));
}

OpponentBehindIndicator::Place OpponentBehindIndicator::PlaceFor(const Vector3& away, const Vector2& canvas,
                                                                 float size) const {
    const Vector2 screen = Display::Size();
    const float slope = away.z == 0 ? 0 : std::abs(away.x / away.z);
    const float half = Find<Rectangle>()->size.x * 0.51f * size, low = m_baseY * size;
    if (std::atan(slope) > std::atan2(screen.x, screen.y)) {  // a side edge
        const float down = std::clamp(screen.x / 2 / slope, 0.0f, screen.y);
        const float y = canvas.y / screen.y * (screen.y / 2 + (away.z > 0 ? -down : down));
        const float x = away.x > 0 ? half - canvas.x / 2 : canvas.x / 2 - half;
        return {{x, std::clamp(y, low, std::max(low, std::min(canvas.y - low, m_topClampRatio * canvas.y)))},
                false};
    }
    const float aside = std::clamp(screen.y / 2 * slope, 0.0f, screen.x / 2) * (away.x > 0 ? -1.0f : 1.0f);
    const float most = canvas.x / 2 - half;
    return {{std::clamp(canvas.x / screen.x * aside, -most, most), low}, true};
}

// Smoothly along an edge, at once to another one.
void OpponentBehindIndicator::MoveTo(const Place& place) {
    if (std::exchange(m_onHorizontalEdge, place.isOnBottomEdge) != place.isOnBottomEdge) m_samples = 0;
    if (m_samples++ == 0) m_averageAnchoredPosition.Reset();
    m_averageAnchoredPosition.AddSample(place.position);
    Find<Rectangle>()->position = m_samples < 2 ? place.position : m_averageAnchoredPosition.Value();
    const float angle = place.isOnBottomEdge ? 0.0f : place.position.x < 0 ? -90.0f : 90.0f;
    if (m_arrow) m_arrow->SetLocalRotation(FromEuler({0, 0, angle}));
}

}  // namespace torvex::game
