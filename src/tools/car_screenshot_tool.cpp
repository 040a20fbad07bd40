/*
 * Takes a series of PNG pictures from each capture camera: first the empty scene, then the cars
 * with their surroundings, then the cars alone. Either public operation goes through Capture,
 * which refuses a run that overlaps another or exceeds the device's texture size, and then starts
 * CaptureFromEachCamera. That routine passes each camera to CaptureTogether or CaptureOneByOne,
 * and both end in CaptureAlone. Every picture goes through TakePicture, which waits, draws larger
 * than asked, shrinks and writes. As these steps spread over many frames, cameras and cars are
 * checked again after waits.
 */
#include "tools/car_screenshot_tool.h"

#include "core/files.h"
#include "engine/app/graphics_driver.h"
#include "engine/app/time_utils.h"
#include "engine/object/layers.h"
#include "game/cameras/car_image_capture.h"
#include "game/cars/scene_car_setup.h"
#include "tools/car_stage.h"

namespace torvex::game {
namespace {

// On a layer of their own, a camera can see cars without their surroundings.
void SetCarLayers(CarVisuals& car, bool capture) {
    // Going back gives the fixed layers CarBody and CarWheel, not whatever layers the car had
    // before the capture.
    const int body = *Layers::Find(capture ? CarScreenshotTool::kCarLayer : "CarBody"),
              wheels = *Layers::Find(capture ? CarScreenshotTool::kCarLayer : "CarWheel");
    car.SetLayer(body, body, wheels, body, body, body);
}

// For as long as it lives, the camera sees nothing but what is on the cars' layer.
class CarsOnly {
public:
    explicit CarsOnly(const Ref<Camera>& camera)
        : m_camera(camera),
          m_colour(camera->m_colour),
          m_mask(camera->Mask()),
          m_background(camera->m_background) {
        // The clear colour leaves the picture empty wherever no car is drawn. The old values were
        // stored by the initialisers above, so nothing may be changed before them.
        camera->m_colour = Colour::kClear;
        camera->SetMask(Layers::Mask({CarScreenshotTool::kCarLayer}));
        camera->m_background = Camera::Background::Plain;
    }
    CarsOnly(const CarsOnly&) = delete;
    ~CarsOnly() {
        // The object lives across the frames of a capture, and the camera may be gone by its end.
        if (!m_camera) return;
        m_camera->m_colour = m_colour;
        m_camera->SetMask(m_mask);
        m_camera->m_background = m_background;
    }

private:
    const Ref<Camera> m_camera;
    const Colour m_colour;
    const uint32_t m_mask;
    const Camera::Background m_background;
};

}  // namespace

DESCRIBE(CarScreenshotTool, Component) {
    FIELDS(m_screenshotDirectory, m_screenshotWidth, m_screenshotHeight, m_captureResolutionMultiplier,
           m_sceneCarSetup, m_captureCameras, m_captureCars);
    OPERATIONS(CaptureScreenshotsGroup, CaptureScreenshotsIndividually);
}

void CarScreenshotTool::OnCreate() { UseBestQuality(); }

void CarScreenshotTool::OnStart() {
    if (!m_sceneCarSetup) m_sceneCarSetup = Find<SceneCarSetup>();
    if (m_captureCameras.empty()) {
        m_captureCameras = All<Camera>();
        // Only cameras that are on at the start are taken. A list that was filled in beforehand is
        // left as it is, with cameras that are off, too.
        std::erase_if(m_captureCameras, [](const Ref<Camera>& camera) { return !camera->IsEnabled(); });
        for (const Ref<Camera>& camera : m_captureCameras)
            Debug::Log("[CarScreenshotTool] Found camera: {0}", camera->GetNode()->Name());
        if (m_captureCameras.empty())
            Debug::LogWarning("[CarScreenshotTool] Could not find camera for screenshot");
    }
    // Hidden cars count as well, since the capture itself switches cars on and off.
    if (m_captureCars.empty()) m_captureCars = All<CarVisuals>(Inactive::Too);
    if (m_captureCars.empty()) Debug::LogWarning("[CarScreenshotTool] Could not find car to screenshot");
}

void CarScreenshotTool::Capture(bool together) {
    const int sampling = static_cast<int>(m_captureResolutionMultiplier);
    // With the defaults, 2048x1080 at x2 is drawn as 4096x2160, so the edge to compare with the
    // device's limit is 4096. A limit of 0 doesn't stop a capture.
    const int edge = std::max(m_screenshotWidth, m_screenshotHeight) * sampling;
    if (m_captureInProgress)
        return Debug::LogWarning(
            "[CarScreenshotTool] A capture is still in progress; the next one has to wait for it.");
    if (LargestTexture() > 0 && edge > LargestTexture())
        return Debug::LogError(
            "[CarScreenshotTool] A picture would be drawn {0} pixels wide, and this device draws {1}. Choose "
            "a "
            "smaller size or multiplier.",
            edge, LargestTexture());
    Start(CaptureFromEachCamera(together));
}

Routine CarScreenshotTool::CaptureFromEachCamera(bool together) {
    m_captureInProgress = true;
    for (size_t i = 0; i < m_captureCameras.size(); ++i) {
        // The index and the copied reference stay usable if the list changes while the routine
        // waits, which an iterator might not.
        const Ref<Camera> camera = m_captureCameras[i];
        if (!camera) continue;
        const std::string time = Format("{0:" + std::string(kTimeFormat) + "}", TimeUtils::Now());
        // The directory is joined without a separator, so it has to end in a slash. A camera named
        // Front gets the folder CarCaptures/<time>_Front/, and its files start with the same time.
        const std::string path = m_screenshotDirectory + time + "_" + camera->GetNode()->Name() + "/" + time;
        // The cars stay hidden after the background picture. CaptureOneByOne relies on that to
        // show one car at a time.
        SetCarsActive(false);
        co_await TakePicture(camera, path + "_Background");
        if (together)
            co_await CaptureTogether(camera, path);
        else
            co_await CaptureOneByOne(camera, path);
    }
    m_captureInProgress = false;
}

Routine CarScreenshotTool::CaptureTogether(Ref<Camera> camera, std::string path) {
    SetCarsActive(true);
    co_await TakePicture(camera, path + "_All");
    co_await CaptureAlone(camera, m_captureCars, path);
}

Routine CarScreenshotTool::CaptureOneByOne(Ref<Camera> camera, std::string path) {
    for (size_t i = 0; i < m_captureCars.size(); ++i) {
        const Ref<CarVisuals> car = m_captureCars[i];
        if (!car) continue;
        car->GetNode()->SetActive(true);
        if (m_sceneCarSetup) m_sceneCarSetup->SetupCarVisuals(car);
        const std::string ownPath = path + "_" + car->GetNode()->Name();
        co_await TakePicture(camera, ownPath + "_All");
        co_await CaptureAlone(camera, {car}, ownPath);
        // The next car must not have this one in its picture.
        if (car) car->GetNode()->SetActive(false);
    }
}

Routine CarScreenshotTool::CaptureAlone(Ref<Camera> camera, Cars cars, std::string path) {
    const auto setLayers = [&](bool capture) {
        for (const Ref<CarVisuals>& car : cars)
            if (car) SetCarLayers(*car, capture);
    };
    if (!camera) co_return;
    // The layers change before the camera's mask does, and TakePicture's waiting frames then pass
    // with both in place. The inner block gives the camera its settings back before the cars
    // return to their usual layers.
    setLayers(true);
    {
        const CarsOnly sight(camera);
        co_await TakePicture(camera, path + "_Car");
    }
    setLayers(false);
}

// What has just been shown needs a frame to take the light of its place.
Routine CarScreenshotTool::TakePicture(Ref<Camera> camera, std::string path) {
    constexpr int kSettlingFrames = 2;
    for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
    const int sampling = static_cast<int>(m_captureResolutionMultiplier);
    std::optional<Pixels> picture =
        co_await Photograph(camera, m_screenshotWidth * sampling, m_screenshotHeight * sampling);
    // Without a picture this file is left out, and the run goes on with the next.
    if (!picture) co_return;
    const std::string file = path + kFilenameExtension;
    if (WritePng(file, CarImageCapture::DownsampleCaptureTexture(std::move(*picture), m_screenshotWidth)))
        Debug::Log("Screenshot taken: {0}", file);
}

void CarScreenshotTool::SetCarsActive(bool isActive) const {
    for (const Ref<CarVisuals>& car : m_captureCars)
        if (car) car->GetNode()->SetActive(isActive);
}

}  // namespace torvex::game
