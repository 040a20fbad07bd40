// Photographs the cars of a scene from each of its cameras: with the background, without it, and the background alone.
// ./play --scene CarScreenshots
#pragma once

#include "engine/render/camera.h"

namespace torvex::game {

class CarVisuals;
class SceneCarSetup;

class CarScreenshotTool : public Component {
    REGISTERED(CarScreenshotTool)
public:
    // Pixels that are drawn for each one of a picture, along each side.
    NESTED_ENUM(SamplingMultiplier, int32_t, x1 = 1, x2 = 2, x4 = 4, x8 = 8, x16 = 16)
    static constexpr const char *kFilenameExtension = ".png", *kTimeFormat = "yyyy_MM_dd_HH_mm_ss",
                                *kCarLayer = "FrontendCar";

    // Each run makes a folder for each camera. A second one has to wait for the first.
    void CaptureScreenshotsGroup() { Capture(true); }
    void CaptureScreenshotsIndividually() { Capture(false); }
    bool CaptureInProgress() const { return m_captureInProgress; }

    void OnCreate() override;
    void OnStart() override;

private:
    using Cars = std::vector<Ref<CarVisuals>>;
    void Capture(bool together);
    Routine CaptureFromEachCamera(bool together);
    Routine CaptureTogether(Ref<Camera> camera, std::string path);
    Routine CaptureOneByOne(Ref<Camera> camera, std::string path);
    Routine CaptureAlone(Ref<Camera> camera, Cars cars, std::string path);
    Routine TakePicture(Ref<Camera> camera, std::string path);
    void SetCarsActive(bool isActive) const;

    std::string m_screenshotDirectory = "CarCaptures/";
    int32_t m_screenshotWidth = 2048, m_screenshotHeight = 1080;
    SamplingMultiplier m_captureResolutionMultiplier = SamplingMultiplier::x2;
    Ref<SceneCarSetup> m_sceneCarSetup;         // none for the one on this node
    std::vector<Ref<Camera>> m_captureCameras;  // none for all that are on
    Cars m_captureCars;                         // none for all of the scene
    bool m_captureInProgress = false;
};

}  // namespace torvex::game
