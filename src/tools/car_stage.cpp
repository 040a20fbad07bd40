/*
 * Gives the photographing tools their common steps: choosing the models, building a car under a
 * stage node, drawing a camera's view and fitting sizes to the device. The functions keep no state
 * between calls. Photograph changes the tags and the enabled state of cameras and puts them back
 * itself.
 */
#include "tools/car_stage.h"

#include "engine/app/graphics_driver.h"
#include "engine/app/window.h"
#include "engine/object/layers.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/mesh_lod.h"
#include "engine/render/quality.h"
#include "engine/uikit/canvas.h"
#include "game/car_body/car_visuals.h"
#include "game/scenery/device_quality.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

void UseBestQuality() {
    DeviceQuality::SetQuality(DeviceQuality::Quality::VeryHigh);
    Quality::SetLevel(Quality::kLevels - 1);
}

std::vector<Shared<CarData>> CarsToPhotograph() {
    std::vector<Shared<CarData>> cars;
    for (const Shared<CarData>& car : CarDatabase::All())
        if (!car->FusePreviousCarId.IsValid()) cars.push_back(car);
    return cars;
}

Ref<CarController> PutOnStage(const Shared<CarData>& car, const Shared<CarVariant>& variant,
                              const Ref<Node>& stage) {
    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.CarData = car;
    setup.CarVariant = car->BaseVariantName;
    setup.Variant = variant;
    setup.Lod = DeviceQuality::ShaderLod();
    setup.Transform = {stage};
    const Ref<CarController> made = CarController::Create(setup);
    // A car without visuals is handed back as it is, so callers can't count on the layers and
    // lamps set below.
    if (!made || !made->Visuals) return made;

    const int body = *Layers::Find("FrontendCar"), lamps = *Layers::Find("CarBody");
    made->Visuals->SetLayer(body, body, body, lamps, lamps, body);
    made->Visuals->UpdateLights(false, false, true);
    for (const Ref<MeshLod>& part : made->GetNode()->FindAllInChildren<MeshLod>(Inactive::Too))
        part->ForceOn = true;
    return made;
}

void ShowWindowSizeError(const Ref<Label>& label, int width, int height) {
    SetText(label, Format("Please change the game window size to {0}x{1}. Thanks!", width, height));
    SetActive(label, Window::Width() != width || Window::Height() != height);
}

Answer<std::optional<Pixels>> Photograph(const Ref<Camera>& camera, int width, int height) {
    const Ref<Camera> main = Camera::Main();
    const std::string tag = main->GetNode()->Tag(), ownTag = camera->GetNode()->Tag();
    const bool wasEnabled = camera->IsEnabled();
    // The old main camera loses its tag first, so that two never carry it together. If both are
    // the same camera, this order still leaves it tagged for the capture.
    main->GetNode()->SetTag("");
    camera->GetNode()->SetTag("MainCamera");
    camera->SetEnabled(true);
    const Answer<std::optional<Pixels>> picture = Capture(camera, width, height);
    camera->SetEnabled(wasEnabled);
    camera->GetNode()->SetTag(ownTag);
    main->GetNode()->SetTag(tag);
    return picture;
}

std::pair<int, int> SizeToDraw(int width, int height) {
    const int most = LargestTexture();
    // Both sides are halved until the longer one fits: with a limit of 4096, 5000x2000 becomes
    // 2500x1000. A limit of 0 leaves the size alone.
    for (; most > 0 && std::max(width, height) > most; height /= 2) width /= 2;
    return {width, height};
}

void CoverCapturesOf(const Ref<Camera>& camera, const Ref<Node>& canvas) {
    constexpr float kAway = 1;  // metre
    // The height of the view at that distance: 60 degrees give 2 * tan(30), about 1.155 metres. A
    // canvas 1080 units high is then scaled by about 0.00107.
    const float height = 2 * kAway * std::tan(Radians(camera->m_fieldOfView / 2));
    canvas->Find<Canvas>()->m_worldCamera = camera;
    canvas->SetParent(camera->GetNode(), KeepTransform::Local);
    canvas->SetLocalPose({{0, 0, kAway}, Quaternion(1, 0, 0, 0)});
    canvas->SetLocalScale(Vector3(height / canvas->Find<Rectangle>()->size.y));
}

Shared<CarData> FindCarCalled(const std::string& name) {
    std::vector<std::string> names;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        if (car->ModelName == name || car->PrefabName == name) return car;  // the first has the fewest stars
        // Only the names without stars are collected, so the suggestion in the error is one of
        // those.
        names.push_back(car->PrefabName);
    }
    const auto nearest = NearestName(name, names);
    throw Error(Format("no car is called {0}{1}", name, nearest ? "; " + *nearest + "?" : ""));
}

}  // namespace torvex::game
