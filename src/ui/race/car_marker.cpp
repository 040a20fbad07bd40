/*
 * Places, scales and fades the signs of rival cars. Enabled markers join one list, which a single
 * callback in the Layout step goes through after the cameras have moved, handing each the
 * world-space camera. From there UpdateMarker leads on through virtual steps, so a derived sign
 * replaces just the steps in which it differs. A car has to be known before the position step,
 * which reads m_opponentCar unchecked: the place marker gets its car in Setup, while the rival's
 * tag looks for it in its update. The sign at the edge asks the tag over the same car whether it
 * can be seen, and yields to it.
 */
#include "ui/race/car_marker.h"

#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/render/renderer.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/base/login_manager.h"
#include "ui/kit/widgets.h"
#include "ui/race/lessons.h"

namespace torvex::game {
namespace {

constexpr int kSceneLayer = 0, kUiLayer = 5;
// Plain pointers, so a marker has to leave the list in OnDisable before it goes away. An update
// must not enable or disable a marker: changing the list would break the loop in UpdateAll.
std::vector<FloatingMarker*> g_markers;  // that are active

// As seen from above.
Vector3 FlatWay(const Component& from, const Component& to) {
    // Dropping the height keeps a slope from counting as distance: from (0, 2, 0) to (3, 10, 4)
    // the way is (3, 0, 4), 5 metres long.
    const Vector3 way = to.GetNode()->Position() - from.GetNode()->Position();
    return {way.x, 0, way.z};
}

// Null while there are no screen cameras; UpdateAll then leaves the markers as they are.
Ref<Camera> WorldSpaceCamera() {
    return ScreenCameras::Exists() ? ScreenCameras::Get()->WorldSpaceCamera() : nullptr;
}

void SetLayerOfAll(Node& node, int layer) {
    node.SetLayer(layer);
    for (int i = 0; i < node.ChildCount(); ++i) SetLayerOfAll(*node.Child(i), layer);
}

// Adding a row of the view-projection matrix to its last row, or taking it away, gives a plane of
// the view with its normal pointing inwards. For each of these the box's reach along the normal is
// added to its middle's value: -0.8 with a reach of 1 gives 0.2, so the box still touches the
// inner side. One plane with the whole box outside settles it. Extents are half sizes.
bool SeesBox(const Camera& camera, const Vector3& middle, const Vector3& extents) {
    const Matrix4 rows = glm::transpose(camera.Projection() * camera.WorldToCamera());
    for (int axis = 0; axis < 3; ++axis)
        for (const Vector4& plane : {rows[3] + rows[axis], rows[3] - rows[axis]})
            if (Dot(Vector3(plane), middle) + plane.w + Dot(glm::abs(Vector3(plane)), extents) < 0)
                return false;
    return true;
}

}  // namespace

DESCRIBE(FloatingMarker, Component) {
    FIELDS(m_canvasGroup, m_targetOffsetY, m_scaleMinScaler, m_scaleMaxScaler, m_scaleMinDistance,
           m_scaleMaxDistance);
}
DESCRIBE(HUDCarMarker, FloatingMarker) {
    FIELDS(m_plate, m_nameRoot, m_nameLabel, m_distanceLabel, m_defaultImageSlot, m_facebookImageSlot,
           m_defaultOpponentSprite, m_defaultPlayerOpponentSprite, m_markerDistanceBlendMin,
           m_markerDistanceBlendMax);
}
DESCRIBE(HUDOpponentPositionMarker, FloatingMarker) { FIELDS(m_positionText); }
DESCRIBE(OpponentBehindIndicator, HUDCarMarker) {
    FIELDS(m_root, m_arrow, m_opponentNearThreshold, m_opponentFarThreshold,
           m_opponentRaceDistanceLeadThreshold, m_topClampRatio);
}

// ---------------------------------------------------------------- floating over a car

void FloatingMarker::OnEnable() {
    // The static makes this run at the first enabling only; the one callback then serves the
    // markers that come later too. With an order before the cameras' own, signs would trail a
    // frame behind the picture.
    [[maybe_unused]] static const bool isListening =
        (App::On(FrameStep::Layout, ScreenCameras::kFollowOrder + 1, UpdateAll), true);
    g_markers.push_back(this);
}
void FloatingMarker::OnDisable() { std::erase(g_markers, this); }

// May be given null, which makes the marker wait. A roof of 0 means that it hasn't been measured
// for this car.
void FloatingMarker::Follow(const Ref<CarController>& car) {
    m_opponentCar = car;
    m_roof = 0;
    // Looked up once, so that the scale is read before a size has been applied to it. Read again
    // later, an enlarged scale would pass for the template's.
    if (!m_canvas) {
        m_canvas = FindInChildren<Canvas>(Inactive::Too);
        if (!m_canvas) return;
        m_canvasScale = m_canvas->GetNode()->LocalScale();
    }
    m_canvas->m_worldCamera = WorldSpaceCamera();
    m_canvas->GetNode()->SetLocalScale(m_canvasScale);
}

void FloatingMarker::UpdateAll() {
    const Ref<RaceController>& race = RaceController::Get();
    // The race has to be there from here on: MayBeSeen and the distance steps use
    // RaceController::Get() without asking.
    const bool isNeeded = race && !g_markers.empty() && Renderer::isExpected;
    const Ref<Camera> camera = isNeeded ? WorldSpaceCamera() : nullptr;
    if (!camera) return;
    for (FloatingMarker* marker : g_markers) {
        marker->UpdateMarker(*camera);
        marker->UpdateLayer(race->RaceWaitingForRaceStart);
    }
}

// The camera for signs sees only the UI's layer, so the film of the start has none.
void FloatingMarker::UpdateLayer(bool isBeforeStart) {
    const int layer = isBeforeStart ? kSceneLayer : kUiLayer;
    // Comparing the root alone is enough to walk through the whole tree just when the wait for the
    // start begins or ends.
    if (GetNode()->Layer() != layer) SetLayerOfAll(*GetNode(), layer);
}

// Blends over squared distances, which saves a root and lets the size grow slowly near by and
// faster far off. With the default fields, 50 metres give (2500 - 25) / (9025 - 25) = 0.275, so
// the size is 0.65 + 0.275 * 3.6 = 1.64.
float FloatingMarker::SizeFactor(float squaredDistance) const {
    const auto square = [](float value) { return value * value; };
    return Lerp(m_scaleMinScaler, m_scaleMaxScaler,
                Fraction(squaredDistance, square(m_scaleMinDistance), square(m_scaleMaxDistance)));
}

// A lens stretches what it sees at the side of the picture. So the sign stands parallel to the picture, and shrinks by
// as much as it is nearer to its plane than to the lens.
void FloatingMarker::UpdateMarkerPosition(const Camera& camera) {
    constexpr float kLeastShare = 0.1f;  // beside and behind the lens, where nothing is seen
    // Measured once for each car, from the upper bound of its body's mesh. A car without such a
    // mesh counts as 1.3 metres high.
    if (m_roof == 0) {
        const Ref<MeshCollider>& body = m_opponentCar->Physics->BodyCollider;
        m_roof = body && body->Mesh() ? body->Mesh()->data.Bounds().second.y : 1.3f;
    }
    const Vector3 way = FlatWay(camera, *m_opponentCar);
    // Without its height the view direction keeps the sign upright when the camera looks up or
    // down.
    const Vector3 ahead = Normalised(camera.GetNode()->Forward() * Vector3(1, 0, 1));
    const float size = SizeFactor(Dot(way, way));
    // The gap over the roof grows with the sign, so that a large one doesn't sink into the car: a
    // roof of 1.3 and a size of 2 put it 1.3 + 2 * 1.5 = 4.3 metres up.
    GetNode()->SetWorldPose({m_opponentCar->GetNode()->Position() + kUp * (m_roof + size * m_targetOffsetY),
                             LookRotation(ahead)});
    // The dot product is the cosine of the angle between car and view: 60 degrees aside halve the
    // sign. It is negative behind the camera, where the least share keeps the scale positive.
    if (m_canvas)
        m_canvas->GetNode()->SetLocalScale(m_canvasScale * size *
                                           std::max(Dot(Normalised(way), ahead), kLeastShare));
}

bool FloatingMarker::MayBeSeen() const {
    return m_visible && !RaceController::Get()->RaceWaitingForRaceStart;
}

void FloatingMarker::ShowOpacity(float opacity) {
    // Hands on changes only. The field starts at -1, which is no opacity, so the first call gets
    // through.
    if (std::exchange(m_previousOpacity, opacity) != opacity && m_canvasGroup)
        m_canvasGroup->SetAlpha(opacity);
}

// Corners 0 and 2 lie opposite each other. A quarter of their difference is half of the usual
// extent, so of a sign 2 metres wide the middle metre is tested. The sign turns with the camera,
// hence the absolute values. Before Follow has found a canvas the answer is no.
bool FloatingMarker::IsInView(const Camera& camera) const {
    const Ref<Rectangle> rectangle = m_canvas ? m_canvas->Find<Rectangle>() : nullptr;
    if (!rectangle) return false;
    const auto corners = rectangle->WorldCorners();
    return SeesBox(camera, (corners[0] + corners[2]) / 2.0f, glm::abs(corners[2] - corners[0]) / 4.0f);
}

void HUDOpponentPositionMarker::Setup(const Ref<CarController>& car, int position) {
    SetText(m_positionText, std::to_string(position));
    Follow(car);
}

void HUDOpponentPositionMarker::UpdateMarker(const Camera& camera) {
    if (!m_opponentCar) return;
    UpdateMarkerPosition(camera);
    ShowOpacity(MayBeSeen() ? 1.0f : 0.0f);
}

// ---------------------------------------------------------------- the rival's tag

void HUDCarMarker::Setup(HUDCarMarkerType type, const std::string& picture, const std::string& name) {
    SetText(m_nameLabel, name);
    SetActive(m_nameRoot, true);
    SetActive(m_facebookImageSlot, false);
    const bool isPlayer = type == HUDCarMarkerType::Player;
    // A boss without a picture gets the plain sprite of an opponent.
    if (type == HUDCarMarkerType::Boss && !picture.empty())
        ShowBoss(picture);
    else
        ShowDefaultPicture(isPlayer ? m_defaultPlayerOpponentSprite : m_defaultOpponentSprite);
    // Emptied for all but players, so that a photo still on its way for an earlier rival no longer
    // matches and is dropped.
    m_socialId = isPlayer ? picture : "";
    if (!m_socialId.empty()) FetchProfilePicture();
    // UpdateMarker finds the car later and returns early until then, so the tag has to be made
    // invisible here. The distance of -1 differs from any real one and forces the first text to be
    // written.
    Follow(nullptr);
    ShowOpacity(0);
    m_previousDistance = -1;
}

void HUDCarMarker::ShowDefaultPicture(const Asset<Sprite>& picture) {
    // The loader works on the same slot, so it has to let go of a boss's picture before another
    // sprite goes in.
    if (m_defaultImageSlotLoader) m_defaultImageSlotLoader->DeregisterAndClear();
    if (!m_defaultImageSlot) return;
    m_defaultImageSlot->SetSprite(picture);
    m_defaultImageSlot->SetTint(Colour::kWhite);
    SetActive(m_defaultImageSlot, true);
}

// A plain one stands in until his own has come.
void HUDCarMarker::ShowBoss(const std::string& picture) {
    if (!m_defaultImageSlot) return;
    Ref<ScreenImageLoader>& loader = m_defaultImageSlotLoader;
    if (!loader) loader = m_defaultImageSlot->GetNode()->Add<ScreenImageLoader>();
    if (loader->IsImageLoaded() && loader->ImageKey() == picture) return;
    loader->LoadFromResources(picture, ScreenImageFlags::Boss);
    SetActive(m_defaultImageSlot, true);
    // A picture that is there at once must not be covered by the plain one.
    if (loader->IsImageLoaded()) return;
    m_defaultImageSlot->SetSprite(m_defaultOpponentSprite);
    m_defaultImageSlot->SetTint(Colour::kWhite);
}

// When it comes, the tag may be gone, or another one's.
void HUDCarMarker::FetchProfilePicture() {
    if (!LoginManager::Exists()) return;
    LoginManager::Get()->FetchFacebookProfilePicture(
        m_socialId, [marker = Ref(this), id = m_socialId](const Shared<Texture>& photo) {
            if (marker && photo && marker->m_socialId == id) marker->ShowProfilePicture(photo);
        });
}

// Without a slot for photos the drawing stays, as it is hidden only after the photo has been put
// in place.
void HUDCarMarker::ShowProfilePicture(const Shared<Texture>& photo) {
    if (!m_facebookImageSlot) return;
    m_facebookImageSlot->SetSprite(Sprite::Of(photo));
    SetActive(m_facebookImageSlot, true);
    SetActive(m_defaultImageSlot, false);
}

void HUDCarMarker::UpdateMarker(const Camera& camera) {
    // Asked anew in each update until the race has a rival and is won by position. In other races
    // the tag stays at the opacity of 0 from Setup.
    if (!m_opponentCar) {
        const RaceController& race = *RaceController::Get();
        const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
        if (!race.RivalAICar || !goal || goal->Type != RaceEventWinConditionType::Position) return;
        Follow(race.RivalAICar);
    }
    // The order matters: the opacity is made of the share in the picture from the first step and
    // the distance from the second.
    UpdateMarkerPosition(camera);
    UpdateMarkerOpponentDistance();
    UpdateMarkerOpacity();
}

void HUDCarMarker::UpdateMarkerPosition(const Camera& camera) {
    FloatingMarker::UpdateMarkerPosition(camera);
    KeepBetweenButtons(camera);
}

// In a bend the car ahead drives at the picture's side. Its tag fades out there, and never slides under a button.
void HUDCarMarker::KeepBetweenButtons(const Camera& camera) {
    if (!m_plate || !ButtonsOnLeft || !ButtonsOnRight) return;
    const float wide = Display::Size().x;
    const auto pixel = [&](const Vector3& point) {
        // The camera may draw into a target of another size than the display: at 480 of 960 pixels
        // a point lies at 960 on a display 1920 wide.
        return camera.ToScreen(point).x / camera.TargetSize().x * wide;
    };
    const Vector3 tip = GetNode()->Position();
    // Half the plate's width as a way in the world. It reads the canvas scale that the base class
    // has just set, so the base has to place the sign first.
    const Vector3 half = GetNode()->Right() * (m_plate->Extent().x / 2 * m_canvas->GetNode()->LocalScale().x);
    const float at = pixel(tip), halfWide = pixel(tip + half) - at;
    const bool isAhead = camera.ToScreen(tip).z > 0 && halfWide > 0;
    // Stays 1 while the tag's middle is in the picture and falls to 0 over half its width: 30
    // pixels outside with a half width of 60 leave 0.5. Behind the camera it is 0, and the return
    // below also keeps a width of 0 out of the division.
    m_shareInPicture = isAhead ? 1 - Fraction(std::max(-at, at - wide), 0, halfWide) : 0;
    if (m_shareInPicture <= 0) return;

    // The buttons' corners are taken as pixels of the display, left and right alike.
    const float low = ButtonsOnLeft->WorldCorners()[3].x + halfWide,
                high = ButtonsOnRight->WorldCorners()[0].x - halfWide;
    // The way in pixels is turned into half widths: from 240 to a lower limit of 300, with a half
    // width of 60, the tag moves by one half. When the gap is narrower than the tag, the left
    // limit wins; std::clamp must not get its limits reversed.
    GetNode()->SetPosition(tip + half * ((std::clamp(at, low, std::max(low, high)) - at) / halfWide));
}

void HUDCarMarker::UpdateMarkerOpponentDistance() {
    const RaceController& race = *RaceController::Get();
    if (!m_visible || !race.PlayerCar) return;
    SetActive(m_distanceLabel, !race.RaceWaitingForRaceStart);
    if (race.RaceWaitingForRaceStart) return;
    const float distance = Length(FlatWay(*m_opponentCar, *race.PlayerCar));
    ShowFarAway(distance > kFarAway);
    // The text is made anew only for another whole metre: 41.2 to 41.9 changes nothing, 42 does.
    // The exact distance is kept for the fading.
    if (std::floor(distance) != std::floor(m_previousDistance))
        SetText(m_distanceLabel, FormatNumber("({0:#,##0}m)", ToInt32(std::floor(distance))));
    m_previousDistance = distance;
}

// Its letters would be too small to read: the number takes the room of the name.
void HUDCarMarker::ShowFarAway(bool isFar) {
    // Whether the name is active serves as the memory of the present state. So doubling and
    // halving take turns, and the size of the letters can't build up over the frames.
    if (!m_distanceLabel || !m_nameLabel || m_nameLabel->GetNode()->IsActiveSelf() != isFar) return;
    m_nameLabel->GetNode()->SetActive(!isFar);
    m_distanceLabel->SetTextSize(m_distanceLabel->TextSize() * (isFar ? 2.0f : 0.5f));
}

float HUDCarMarker::Opacity(float distance, float carOpacity) const {
    // Fades the tag out close to the car: at 6 metres, between the default 5 and 7, it is at 0.5.
    // The car's own opacity is the upper limit.
    return std::min(Clamp01(carOpacity),
                    Fraction(distance, m_markerDistanceBlendMin, m_markerDistanceBlendMax));
}

void HUDCarMarker::UpdateMarkerOpacity() {
    const float opacity = Opacity(m_previousDistance, m_opponentCar->MarkerOpacity);
    // The smaller one counts, not the product: 0.5 from the distance and 0.5 at the picture's side
    // stay 0.5.
    ShowOpacity(MayBeSeen() ? std::min(opacity, m_shareInPicture) : 0);
}

// ---------------------------------------------------------------- the one at the edge

void OpponentBehindIndicator::OnCreate() {
    // The template's height has to be read before MoveTo writes over the position.
    m_rectTransform = Find<Rectangle>();
    if (m_rectTransform) m_baseY = m_rectTransform->position.y;
}

void OpponentBehindIndicator::Setup(HUDCarMarkerType type, const std::string& picture,
                                    const std::string& name) {
    // The base comes first, since its Follow finds the canvas used below. OpposingCarMarker is
    // emptied here, so it has to be set after Setup; without it the tag over the car counts as out
    // of view.
    HUDCarMarker::Setup(type, picture, name);
    OpposingCarMarker = nullptr;
    m_canvasRectTransform = m_canvas ? m_canvas->Top()->Find<Rectangle>() : nullptr;
    ResetAverage();
    m_onHorizontalEdge = false;
    SetActive(m_root, false);
}

bool OpponentBehindIndicator::IsCloseBehind(const Camera& camera) const {
    const RaceController& race = *RaceController::Get();
    if (!race.PlayerCar || race.RaceWaitingForRaceStart || m_opponentCar->HideGhostVisualsActive())
        return false;
    if (!race.IsTestRace && !HasCompleted(FTUEStep::FixerIntroduction)) return false;
    const float distance = Length(FlatWay(*m_opponentCar, *race.PlayerCar));
    if (distance < m_opponentNearThreshold || distance > m_opponentFarThreshold) return false;

    const auto player = race.RacePositionDataForCar(race.PlayerCar),
               rival = race.RacePositionDataForCar(m_opponentCar);
    if (!player.CarController || !rival.CarController || rival.FinishTime != 0) return false;
    // Distance along the race decides, not the direction: a rival 20 metres away who is 5 metres
    // ahead gives -5 and gets no sign.
    if (player.RaceDistance - rival.RaceDistance < m_opponentRaceDistanceLeadThreshold) return false;
    return !OpposingCarMarker || !OpposingCarMarker->IsInView(camera);
}

void OpponentBehindIndicator::UpdateMarkerPosition(const Camera& camera) {
    const bool isShown = IsCloseBehind(camera);
    SetActive(m_root, isShown);
    // With the average emptied, the sign reappears at its new place and doesn't glide there from
    // the old one.
    if (!isShown) return ResetAverage();

    const Vector3 way = FlatWay(*m_opponentCar, *RaceController::Get()->PlayerCar);
    const float distance = std::floor(Length(way));
    if (std::exchange(m_previousDistance, distance) != distance)
        SetText(m_distanceLabel, FormatNumber("{0:#,##0}m", ToInt32(distance)));

    if (!m_rectTransform || !m_canvasRectTransform) return;
    const float size = SizeFactor(Dot(way, way));
    const Vector2 canvas = m_canvasRectTransform->Extent();
    // PlaceFor keeps 0.51 of the sign's width free on both sides, 1.02 together. On a canvas no
    // wider than that its limits would change places.
    if (canvas.x <= 1.02f * std::max(size, 1.0f) * m_rectTransform->size.x) return;
    m_canvas->GetNode()->SetLocalScale(m_canvasScale * size);
    // The conjugate of the camera's rotation undoes it, which turns the way from the rival to the
    // player into the camera's own axes.
    MoveTo(PlaceFor(glm::conjugate(camera.GetNode()->Rotation()) * way, canvas, size));
}

OpponentBehindIndicator::Place OpponentBehindIndicator::PlaceFor(const Vector3& away, const Vector2& canvas,
                                                                 float size) const {
    const Vector2 screen = Display::Size();
    // Sideways over forward. On a screen of 1920 by 1080 the border to the side edges is a slope
    // of 1.78: a way of (4, 0, 2) has slope 2 and meets the left side, 960 / 2 = 480 pixels below
    // the middle, so 60 above the lower edge. The sign stands opposite to the way, as this leads
    // away from the rival.
    const float slope = away.z == 0 ? 0 : std::abs(away.x / away.z);
    const float half = Find<Rectangle>()->size.x * 0.51f * size, low = m_baseY * size;
    if (std::atan(slope) > std::atan2(screen.x, screen.y)) {  // a side edge
        const float down = std::clamp(screen.x / 2 / slope, 0.0f, screen.y);
        const float y = canvas.y / screen.y * (screen.y / 2 + (away.z > 0 ? -down : down));
        const float x = away.x > 0 ? half - canvas.x / 2 : canvas.x / 2 - half;
        return {{x, std::clamp(y, low, std::max(low, std::min(canvas.y - low, m_topClampRatio * canvas.y)))},
                false};
    }
    // With slope 0.5 on a screen 1080 high the sign stands 270 pixels beside the middle, on the
    // left for a positive x. The limit keeps it whole at the corners.
    const float aside = std::clamp(screen.y / 2 * slope, 0.0f, screen.x / 2) * (away.x > 0 ? -1.0f : 1.0f);
    const float most = canvas.x / 2 - half;
    return {{std::clamp(canvas.x / screen.x * aside, -most, most), low}, true};
}

// Smoothly along an edge, at once to another one.
void OpponentBehindIndicator::MoveTo(const Place& place) {
    // An average over places on two edges would lie somewhere inside the picture.
    if (std::exchange(m_onHorizontalEdge, place.isOnBottomEdge) != place.isOnBottomEdge) ResetAverage();
    m_averageAnchoredPosition.AddSample(place.position);
    // Once usable, the average stays so until the next reset; before that the place itself is
    // taken.
    m_hasUsableAverageAnchoredPosition |= m_averageAnchoredPosition.FirstValue();
    m_rectTransform->position =
        m_hasUsableAverageAnchoredPosition ? m_averageAnchoredPosition.Value() : place.position;
    const float angle = place.isOnBottomEdge ? 0.0f : place.position.x < 0 ? -90.0f : 90.0f;
    if (m_arrow) m_arrow->SetLocalRotation(FromEuler({0, 0, angle}));
}

void OpponentBehindIndicator::ResetAverage() {
    m_averageAnchoredPosition.Reset();
    m_hasUsableAverageAnchoredPosition = false;
}

}  // namespace torvex::game
