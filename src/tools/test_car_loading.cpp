/*
 * Boots the game, then on each capture loads one car, asks for its picture through the event
 * router, reports the outcome to the log and a label, and lets the car go. Initialise has to
 * finish first; until it sets m_initialised, DoCapture does nothing. DoCaptureRoutine waits for
 * TakePicture before it destroys the car, so the car outlives the request.
 */
#include "tools/test_car_loading.h"

#include "core/events/game_event_codes.h"
#include "engine/engine.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/cameras/car_image_capture.h"
#include "game/cars/car_controller_async_loader.h"
#include "game/race/track.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

DESCRIBE(TestCarLoading, Component) {
    FIELDS(m_testCarPosition, m_testCarVariant, m_resultLabel);
    OPERATIONS(DoCapture);
}

void TestCarLoading::OnCreate() {
    m_instance = this;
    Start(Initialise());
}

Routine TestCarLoading::Initialise() {
    co_await Track::BootGame();
    if (ScreenCameras::Exists()) ScreenCameras::Get()->SetMainCamera(Camera::Main());
    co_await NextFrame();
    m_initialised = true;
    Tell("Ready");
}

void TestCarLoading::DoCapture() {
    if (m_initialised) Start(DoCaptureRoutine());
}

Routine TestCarLoading::DoCaptureRoutine() {
    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.Variant = CarVariant::Load(m_testCarVariant);
    setup.CarData = CarDatabase::GetByVariant(setup.Variant);
    setup.Lod = DeviceQuality::ShaderLod();
    setup.Transform = {m_testCarPosition};

    Tell("Loading " + m_testCarVariant);
    const auto loader = Make<CarControllerAsyncLoader>(this, setup);
    co_await loader->LoadCarController();
    if (loader->IsLoaded()) {
        co_await NextFrame();
        if (loader->GetCarController()) co_await TakePicture(loader);
    } else {
        Tell(m_testCarVariant + " can't be loaded");
    }
    // Reached after a failed load as well, so both ways end with the same cleanup.
    loader->StopLoadingAndDestroy();
    co_await NextFrame();  // then it is gone
    Resources::UnloadUnused();
}

Routine TestCarLoading::TakePicture(Shared<CarControllerAsyncLoader> loader) {
    struct Picture : Record {
        bool isWaiting = true;
        Shared<Texture> texture;
    };
    // The callback holds its own share of this record. An answer that comes after the time is up
    // then still writes to living memory, not to the frame of a finished routine.
    const auto picture = Make<Picture>();
    const auto take = [picture](const Shared<Texture>& texture) {
        picture->isWaiting = false;
        picture->texture = texture;
    };
    EventRouter::Route(GameEventCode::Car_CaptureRuntimePanel,
                       Make<CarImageCapture::RuntimeImagePayload>(loader->GetCarController(), take));
    const double end = Clock::RealTime() + kPatience;  // a request can be dropped without an answer
    while (picture->isWaiting && Clock::RealTime() < end) co_await NextFrame();

    // No texture means either that no answer came in time or that the answer was empty.
    Tell(m_testCarVariant +
         (picture->texture ? " was loaded and photographed" : " was loaded, but no picture came"));
}

void TestCarLoading::Tell(const std::string& result) const {
    Debug::Log(Topic::Cars, "{0}", result);
    SetText(m_resultLabel, result);
}

}  // namespace torvex::game
