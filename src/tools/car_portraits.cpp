/*
 * Takes the built-in pictures of the car models in one run, writes the camera table that goes with
 * them, and quits. For each image name TakeAll creates a car, lets Frame work out a camera, and
 * puts it in the table that the capture is given. It waits for the picture, saves it in two sizes
 * and destroys the car before the next one.
 */
#include "tools/car_portraits.h"

#include <set>

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/render/quality.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_shadow.h"
#include "game/cars/car_visuals.h"
#include "game/main/database_asset_manager.h"
#include "game/main/device_quality.h"

namespace torvex::game {
namespace {

// From ahead and to the right; the lens closes in until the car's outermost corner nearly touches the picture's edge.
CarImageCameraOverride Frame(const CarController& car) {
    constexpr float kAway = 12, kMargin = 1.1f;
    const Vector3 angles(9, 218, 0);
    const Quaternion look = FromEuler(angles);
    std::vector<Vector3> corners;
    for (const Ref<MeshRenderer>& part : car.GetNode()->FindAllInChildren<MeshRenderer>()) {
        if (!part->GetMesh() || part->FindInParents<CarGroundQuad>()) continue;
        for (const MeshData::Vertex& corner : part->GetMesh()->Data().vertices)
            corners.push_back(car.GetNode()->ToLocal(part->GetNode()->ToWorld(corner.position)));
    }

    Pose eye{kUp * 0.6f - look * kForward * kAway, look};
    Vector2 low(0), high(0);  // as slopes from the middle of the view
    for (int round = 0; round < 3; ++round) {
        // Nothing moves in the first round, which just measures. With slopes from -0.3 to 0.1 the
        // middle is -0.1, and the camera goes 12 * 0.1 = 1.2 metres to that side.
        eye.position += eye.Direction(Vector3((low + high) / 2.0f, 0) * kAway);
        low = Vector2(1), high = Vector2(-1);
        for (const Vector3& corner : corners) {
            const Vector3 seen = eye.ToLocal(corner);
            low = glm::min(low, Vector2(seen) / seen.z);
            high = glm::max(high, Vector2(seen) / seen.z);
        }
    }
    const float half = std::max(high.x - low.x, high.y - low.y) / 2 * kMargin;
    return {car.CarData->PrefabName, Degrees(2 * std::atan(half)), eye.position, angles};
}

}  // namespace

DESCRIBE(CarPortraits, Component) {}

void CarPortraits::OnStart() {
    DatabaseAssetManager::Initialise();
    DeviceQuality::SetQuality(DeviceQuality::Quality::VeryHigh);
    Quality::SetLevel(Quality::kLevels - 1);
    Start(TakeAll(Arguments::Text("into", "content")));
}

Routine CarPortraits::TakeAll(std::string content) {
    const Ref<CarImageCapture> capture = First<CarImageCapture>();
    const auto overrides = Make<CarImageCameraOverrides>();
    // The capture shares the table this loop fills, so a car's entry must be in it before its
    // capture starts.
    capture->m_cameraOverrides = overrides;
    std::string table =
        "# Written with the built-in pictures: ./play --scene CarPortraits\nCarImageCameraOverrides:\n  "
        "m_data:\n";
    std::set<std::string> taken;
    bool isWritten = true;
    for (const Shared<CarData>& model : CarDatabase::All()) {
        // Models that share an image name would write the same files, so the first stands for them
        // all.
        if (!taken.insert(model->ImageName).second) continue;
        CarController::Setup setup;
        setup.PlayerType = CarController::ePlayerType::Frontend;
        setup.CarData = model;
        setup.CarVariant = model->BaseVariantName;
        const Ref<CarController> car = CarController::Create(setup);
        if (!car) continue;
        car->Visuals->UpdateLights(false, false, true);
        const auto& [name, lens, at, angles] = overrides->Grow() = Frame(*car);
        table += Format(
            "    - {{m_carPrefabName: {0}, m_cameraFieldOfView: {1:F2}, m_cameraLocalPosition: [{2:F2}, "
            "{3:F2}, {4:F2}], "
            "m_cameraLocalEulerAngles: [{5}, {6}, 0]}}\n",
            name, lens, at.x, at.y, at.z, angles.x, angles.y);

        // Empty again for each car, so a failed capture can't save the picture of the one before.
        // The callback writes to it by reference, so it must outlive the wait below.
        Shared<Texture> panel;
        const auto keep = [&panel](const Shared<Texture>& picture) { panel = picture; };
        capture->StartRuntimeImageCapture(CarImageCapture::CaptureType::RuntimePanel,
                                          Make<CarImageCapture::RuntimeImagePayload>(car, keep));
        while (capture->IsBusy()) co_await NextFrame();
        const std::string file = content + "/textures/cars/" + model->ImageName;
        // A failure is remembered but doesn't stop the next cars; the thumbnail is tried only once
        // the panel is written.
        isWritten &= panel && ReplaceFile(file + "_Panel.png", ToPng(panel->GetPixels())) &&
                     ReplaceFile(file + "_Thumb.png",
                                 ToPng(CarImageCapture::DownsampleCaptureTexture(panel->GetPixels(), 128)));
        // At once, so that this car is gone before the next one is created.
        DestroyNow(car->GetNode());
    }
    // After a failed picture the table isn't written either, and the exit code is 1.
    App::Quit(isWritten && ReplaceFile(content + "/data/CarImageCameraOverrides.yaml", table) ? 0 : 1);
}

}  // namespace torvex::game
