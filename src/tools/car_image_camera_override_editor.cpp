/*
 * Stands one car at a time on a stage, lets the user move a camera round it, and saves the
 * camera's place and the pictures taken from there. Initialise boots the game, lists the cars and
 * shows the first; SelectCar swaps cars and places the camera from the override table or, without
 * an entry, by Fit. CaptureCar draws the car whole and, if asked, in parts, then writes the table.
 * m_initialised is the lock: while it is false, at the start and during a capture, no other car
 * can be chosen and no capture begun by a click.
 */
#include "tools/car_image_camera_override_editor.h"

#include <regex>

#include "core/files.h"
#include "core/json.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/render/capture.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "engine/uikit/widgets/wrappers.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"
#include "game/race/track.h"
#include "tools/car_selector.h"
#include "tools/car_stage.h"
#include "tools/quit_on_error.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// In the car's own space, which is also the camera's, as the camera hangs under the car's node.
constexpr Vector3 kMiddleOfCar{0, 0.6f, 0};
constexpr int kSettlingFrames = 3;

std::string ContentFolder() { return Arguments::Text("into", "content"); }

// As bright as the eye sees it.
void TurnGrey(Pixels& picture) {
    // The weights add up to 1, so white stays 255, while pure red becomes 0.2126 * 255 + 0.5, cut
    // to 54. Alpha keeps its value, because just three bytes are filled.
    for (size_t i = 0; i < picture.rgba.size(); i += 4) {
        uint8_t* const pixel = &picture.rgba[i];
        const float grey = 0.2126f * pixel[0] + 0.7152f * pixel[1] + 0.0722f * pixel[2];
        std::fill_n(pixel, 3, static_cast<uint8_t>(grey + 0.5f));
    }
}

std::vector<Vector3> VerticesOf(const CarController& car) {
    std::vector<Vector3> vertices;
    for (const Ref<MeshRenderer>& part : car.GetNode()->FindAllInChildren<MeshRenderer>()) {
        // The ground quad is left out, or Fit would frame it as part of the car.
        if (!part->GetMesh() || part->FindInParents<CarGroundQuad>()) continue;
        for (const MeshData::Vertex& vertex : part->GetMesh()->Data().vertices)
            vertices.push_back(car.GetNode()->ToLocal(part->GetNode()->ToWorld(vertex.position)));
    }
    return vertices;
}

// Moves the camera sideways until the car is in the middle, and closes the lens in on it. Gives the field of view.
float Fit(Pose& eye, const std::vector<Vector3>& vertices) {
    constexpr float kAway = 12, kMargin = 1.1f;  // metres; the picture's edge by the car's
    // Of the pose given, just the rotation counts; the position is worked out afresh.
    eye.position = kMiddleOfCar - eye.rotation * kForward * kAway;
    Vector2 low(0), high(0);  // as slopes from the middle of the view
    for (int round = 0; round < 3; ++round) {
        // The first round moves nothing and just measures. A slope times kAway is metres at the
        // car's distance, but near and far vertices shift by different amounts, so moving and
        // measuring are repeated. The last round measures after its move, so the bounds belong to
        // the final position.
        eye.position += eye.Direction(Vector3((low + high) / 2.0f, 0) * kAway);
        low = Vector2(1), high = Vector2(-1);
        for (const Vector3& vertex : vertices) {
            const Vector3 seen = eye.ToLocal(vertex);
            low = glm::min(low, Vector2(seen) / seen.z);
            high = glm::max(high, Vector2(seen) / seen.z);
        }
    }
    // The wider of the two spans decides, as the picture is square. Slopes from -0.2 to 0.2 give 2
    // * atan(0.2 * 1.1), about 24.8 degrees.
    return Degrees(2 * std::atan(std::max(high.x - low.x, high.y - low.y) / 2 * kMargin));
}

void ToggleObjects(const CarVisuals::Nodes& objects, bool enabled) {
    for (const Ref<Node>& object : objects) SetActive(object, enabled);
}

}  // namespace

DESCRIBE(CarImageCameraOverrideEditor, Component) {
    FIELDS(m_carNode, m_mainCamera, m_captureCamera, m_cameraOverrides, m_captureSize, m_factoryPanelSize,
           m_factoryThumbnailSize, m_customizationThumbnailSize, m_takeDisassembledCar);
    FIELDS(m_prevCarButton, m_nextCarButton, m_captureFactoryImagesButton, m_carDropDown, m_carImagePreview,
           m_screenSizeError);
    OPERATIONS(ResetClicked, NextCarClicked, PrevCarClicked, OnCarDropdownChanged, OnCarSelectorPressed,
               FitClicked, CaptureCarClicked, TakeDisassembledCarClicked);
}

void CarImageCameraOverrideEditor::OnCreate() { UseBestQuality(); }

Routine CarImageCameraOverrideEditor::Initialise() {
    co_await Track::BootGame();
    UseBestQuality();  // the boot has chosen another
    if (ScreenCameras::Exists()) ScreenCameras::Get()->SetMainCamera(m_mainCamera);
    ReflectionCubemaps::Find();
    // Kept before the first car is shown, since PlaceCamera changes the lens.
    m_defaultCameraFieldOfView = m_mainCamera->m_fieldOfView;

    std::vector<std::string> names;
    for (const Shared<CarData>& car : CarsToPhotograph()) {
        if (!IsCarValid(*car)) continue;
        // Both lists must keep the same order: the drop-down's index is used as an index into
        // m_validCars.
        m_validCars.push_back(car);
        names.push_back(car->DisplayName);
    }
    if (m_carDropDown) m_carDropDown->SetOptions(std::move(names));
    SelectCar(0);
    m_initialised = true;
    if (Arguments::Has("only")) co_await QuitOnError(CaptureAll(Arguments::Text("only")));
}

// Cars that only computers drive are shown by the pictures of the others.
bool CarImageCameraOverrideEditor::IsCarValid(const CarData& car) {
    return !car.DisplayName.ends_with(" AI");
}

// The text is taken by value because the routine lives on across frames and needs its own copy.
Routine CarImageCameraOverrideEditor::CaptureAll(std::string only) {
    bool isAnyTaken = false;
    for (int i = 0; i < std::ssize(m_validCars); ++i) {
        if (m_validCars[static_cast<size_t>(i)]->PrefabName.find(only) == std::string::npos) continue;
        SelectCar(i);
        co_await CaptureCar();
        isAnyTaken = true;
    }
    if (!isAnyTaken) throw ContentError("no car is called like " + only);
    App::Quit();
}

// ---------------------------------------------------------------- the car

void CarImageCameraOverrideEditor::SelectCar(int index) {
    // The camera hangs under the old car's node, so it has to move to the new car before that node
    // is destroyed.
    const Ref<CarController> before = m_car;
    m_carIndex = index;
    const Shared<CarData>& car = m_validCars.at(static_cast<size_t>(index));
    m_car = PutOnStage(car, nullptr, m_carNode);
    if (m_car) {
        m_mainCamera->GetNode()->SetParent(m_car->GetNode());
        PlaceCamera();
    }
    if (before) Destroy(before->GetNode());
    UpdateUI();
}

void CarImageCameraOverrideEditor::PlaceCamera() const {
    const CarImageCameraOverride* placed =
        m_cameraOverrides ? m_cameraOverrides->GetByPrefabName(m_car->CarData->PrefabName) : nullptr;
    Node& eye = *m_mainCamera->GetNode();
    if (placed) {
        eye.SetLocalPose({placed->CameraLocalPosition(), FromEuler(placed->CameraLocalEulerAngles())});
        // An entry whose field of view is 0 gets the one the camera had at the start.
        m_mainCamera->m_fieldOfView =
            placed->CameraFieldOfView() > 0 ? placed->CameraFieldOfView() : m_defaultCameraFieldOfView;
    } else {
        // Fit takes the direction from here, so a car without an entry is seen from the angle the
        // camera has at that moment.
        Pose pose{eye.LocalPosition(), eye.LocalRotation()};
        m_mainCamera->m_fieldOfView = Fit(pose, VerticesOf(*m_car));
        eye.SetLocalPose(pose);
    }
}

void CarImageCameraOverrideEditor::ResetClicked() {
    // Goes past OnCarDropdownChanged, which would refuse the first car when it is already shown;
    // this way its camera is placed anew as well.
    if (m_initialised) SelectCar(0);
}

void CarImageCameraOverrideEditor::Step(int by) { OnCarDropdownChanged(m_carIndex + by); }

void CarImageCameraOverrideEditor::OnCarSelectorPressed() {
    if (m_initialised)
        Find<CarSelector>()->Open(m_validCars, m_carIndex,
                                  [this](int index) { OnCarDropdownChanged(index); });
}

void CarImageCameraOverrideEditor::OnCarDropdownChanged(int32_t index) {
    // Choosing the car on show does nothing, so the choice UpdateUI makes in the drop-down can't
    // start another load should it be reported back.
    if (m_initialised && index != m_carIndex && index >= 0 && index < std::ssize(m_validCars))
        SelectCar(index);
}

void CarImageCameraOverrideEditor::UpdateUI() {
    SetActive(m_prevCarButton, m_carIndex > 0);
    SetActive(m_nextCarButton, m_carIndex + 1 < std::ssize(m_validCars));
    if (m_carDropDown) m_carDropDown->Choose(m_carIndex);
    LoadPicture(m_carImagePreview, PreviewName(), ScreenImageFlags::Car);
}

std::string CarImageCameraOverrideEditor::PreviewName() const {
    return m_validCars[static_cast<size_t>(m_carIndex)]->ImageName + "_Panel";
}

void CarImageCameraOverrideEditor::OnUpdate() {
    ShowWindowSizeError(m_screenSizeError, m_factoryPanelSize, m_factoryPanelSize);
}

// ---------------------------------------------------------------- the camera

void CarImageCameraOverrideEditor::OnDrag(const PointerEvent& event) {
    constexpr float kTurn = 180, kHighest = 85;  // degrees for the height of the window; from the ground
    if (!m_car) return;
    Node& eye = *m_mainCamera->GetNode();
    // A drag over half of a 1024 pixel window turns the camera by 512 * 180 / 1024 = 90 degrees.
    const Vector2 turn = event.delta * (kTurn / static_cast<float>(m_factoryPanelSize));
    const Vector3 angles = ToEuler(eye.LocalRotation());
    // Brings the angle into -180 to 180 first: 350 becomes -10 and is then held at 0, where the
    // clamp alone would have thrown the camera up to 85.
    const float pitch = std::remainder(angles.x, 360.0f);
    const Quaternion rotation = FromEuler({std::clamp(pitch - turn.y, 0.0f, kHighest), angles.y + turn.x, 0});
    // The way to the car's middle, in the camera's own axes. Kept through the turn, it leaves the
    // middle at the same distance and the same spot in the view.
    const Vector3 toCar = glm::inverse(eye.LocalRotation()) * (kMiddleOfCar - eye.LocalPosition());
    eye.SetLocalPose({kMiddleOfCar - rotation * toCar, rotation});
}

void CarImageCameraOverrideEditor::OnWheel(const PointerEvent& event) {
    constexpr float kNarrowest = 5, kWidest = 90, kStep = 1.05f;
    // Multiplying makes a step change the view by the same share at any lens: 40 degrees with a
    // delta of 2 become 40 / 1.1025, about 36.3.
    m_mainCamera->m_fieldOfView =
        std::clamp(m_mainCamera->m_fieldOfView * std::pow(kStep, -event.delta.y), kNarrowest, kWidest);
}

void CarImageCameraOverrideEditor::FitClicked() {
    if (!m_car) return;
    Node& eye = *m_mainCamera->GetNode();
    Pose pose{eye.LocalPosition(), eye.LocalRotation()};
    m_mainCamera->m_fieldOfView = Fit(pose, VerticesOf(*m_car));
    eye.SetLocalPose(pose);
}

void CarImageCameraOverrideEditor::SaveCameraSettings() const {
    const Shared<CarImageCameraOverrides> table = m_cameraOverrides.Get();
    if (!table) return Debug::LogError("SaveCameraSettings - camera overrides serialized field is not set!");
    const Node& eye = *m_mainCamera->GetNode();
    // The angles are stored from 0 up to 360: -10 divided by 360 has a floor of -1, so 360 is
    // added and it becomes 350.
    const Vector3 angles = ToEuler(eye.LocalRotation());
    const std::string& name = m_car->CarData->PrefabName;
    CarImageCameraOverride* placed = table->GetByPrefabName(name);
    if (!placed) placed = &table->Grow();
    // Short numbers, which stay the same when a car is photographed again.
    const auto rounded = [](const auto& value) { return glm::round(value * 1000.0f) / 1000.0f; };
    *placed = {name, rounded(m_mainCamera->m_fieldOfView), rounded(eye.LocalPosition()),
               rounded(angles - glm::floor(angles / 360.0f) * 360.0f)};

    const std::string path = ContentFolder() + kCarImageCameraOverridesJSONPath;
    Debug::Log("Writing car image camera JSON: {0}", path);
    // Adds nothing but line breaks, so the data stays the same. It relies on m_carPrefabName being
    // the first field of an entry.
    static const std::regex kEntry("\\{\"m_carPrefabName\"");
    ReplaceFile(path, std::regex_replace(ToJson(*table), kEntry, "\n$&"));  // a line for each car
}

// ---------------------------------------------------------------- the pictures

void CarImageCameraOverrideEditor::CaptureCarClicked() {
    if (m_initialised && m_car) Start("Capture", CaptureCar());
}

Routine CarImageCameraOverrideEditor::CaptureCar() {
    // Keeps the car on stage until the end, as the work runs over many frames and uses m_car
    // throughout.
    m_initialised = false;
    SetInteractable(m_captureFactoryImagesButton, false);
    co_await TakePicture(CarState::WholeCar);
    if (m_takeDisassembledCar) {
        co_await TakePicture(CarState::Body);
        co_await TakePicture(CarState::Wheels);
        SetCarState(CarState::WholeCar);
    }
    SaveCameraSettings();
    // The old picture stays loaded as long as it is drawn.
    if (ScreenImages::Exists()) ScreenImages::Get()->ClearCachedImage(PreviewName());
    for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
    Resources::UnloadUnused();
    // Asks for the preview again now that the cache is cleared, so that it can show the new file.
    UpdateUI();
    SetInteractable(m_captureFactoryImagesButton, true);
    m_initialised = true;
}

Routine CarImageCameraOverrideEditor::TakePicture(CarState state) {
    SetCarState(state);
    for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
    m_captureCamera->m_fieldOfView = m_mainCamera->m_fieldOfView;
    const int edge = SizeToDraw(m_captureSize, m_captureSize).first;
    std::optional<Pixels> picture = co_await Capture(m_captureCamera, edge, edge);
    // Nothing drawn means nothing saved; CaptureCar goes on with its next step.
    if (!picture) co_return;
    CarImageCapture::FadeAtTheRim(*picture);
    if (state != CarState::WholeCar) TurnGrey(*picture);
    SavePictures(*picture, state);
}

void CarImageCameraOverrideEditor::SavePictures(const Pixels& picture, CarState state) const {
    // The whole car is drawn large once and scaled down for both sizes. Callipers has no file, so
    // nothing is written for it.
    if (state == CarState::WholeCar) {
        SaveCapture(picture, m_factoryPanelSize, "Factory panel", kFactoryPanelFilenameFormat);
        SaveCapture(picture, m_factoryThumbnailSize, "Factory thumbnail", kFactoryThumbnailFilenameFormat);
    } else if (state == CarState::Body) {
        SaveCapture(picture, m_customizationThumbnailSize, "Customisation thumbnail",
                    kCustomisationBodyThumbnailFilenameFormat);
    } else if (state == CarState::Wheels) {
        SaveCapture(picture, m_customizationThumbnailSize, "Customisation thumbnail",
                    kCustomisationWheelsThumbnailFilenameFormat);
    }
}

void CarImageCameraOverrideEditor::SaveCapture(const Pixels& picture, int size, const char* kind,
                                               const char* fileFormat) const {
    // Pictures are never enlarged: one of 200 pixels is refused for a size of 256, one of exactly
    // 256 passes.
    if (picture.width < size)
        return Debug::LogError("{0} size {1} should be less than the capture size {2}", kind, size,
                               picture.width);
    const std::string path = ContentFolder() + kPicturePath + Format(fileFormat, m_car->CarData->ImageName);
    Debug::Log("Writing car image capture: {0}", path);
    WritePng(path, CarImageCapture::DownsampleCaptureTexture(picture, size));
}

void CarImageCameraOverrideEditor::SetCarState(CarState state) const {
    // Each call sets every part listed here on or off, so the states can follow one another in any
    // order.
    const bool isWhole = state == CarState::WholeCar, hasBody = isWhole || state == CarState::Body;
    CarVisuals& car = *m_car->Visuals;
    car.CarShadowSupported = isWhole;  // it is shown anew in each frame
    const CarVisuals::LodMeshVariants& panels = car.Lod0MeshVariants;
    for (const CarVisuals::Nodes* panel :
         {&panels.Bases, &panels.Doors, &panels.WingMirrors, &panels.Skirts, &panels.Boots, &panels.Bonnets,
          &panels.Roofs, &panels.Spoilers, &panels.FrontBumpers, &panels.RearBumpers, &panels.FrontWings,
          &panels.RearWings})
        ToggleObjects(*panel, hasBody);
    ToggleObjects(panels.Badges, isWhole);
    SetActive(car.SuspensionMesh, isWhole);

    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel) {
        // Pictures of the parts show right-hand wheels alone: for Wheels the front right is on and
        // the front left off, for Body both are off.
        const bool isRight = wheel == CarWheel::FrontRight || wheel == CarWheel::RearRight;
        SetActive(car.WheelMeshes[wheel], isWhole || (state != CarState::Body && isRight));
        // For Callipers the right-hand wheel nodes stay on while the wheels' renderers and spokes
        // are hidden.
        SetVisible(car.WheelMeshRenderers[wheel], state != CarState::Callipers);
        SetActive(car.WheelSpokeMeshRenderers[wheel], state != CarState::Callipers);
    }
}

}  // namespace torvex::game
