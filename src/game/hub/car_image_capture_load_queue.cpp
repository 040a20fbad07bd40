/*
 * Answers requests for pictures of cars in the order in which they came, building each car on a
 * hub node for its capture and destroying it afterwards. Queue starts one routine, ServeAll, when
 * none is running; it readies the hub, takes requests off the front and lets Serve leave a picture
 * in m_picture for the callback. That field and m_isWaiting are shared between requests, so no two
 * may be served at once. The hub is given back after the queue has run empty.
 */
#include "game/hub/car_image_capture_load_queue.h"

#include "core/events/game_event_codes.h"
#include "game/cars/car_controller_async_loader.h"
#include "game/hub/hub.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

DESCRIBE(CarImageCaptureLoadQueue, Component) {}

void CarImageCaptureLoadQueue::Queue(const Shared<CarData>& carData, const Shared<CarVariant>& variant,
                                     ImageSize imageSize, CarImageCapture::ImageReadyCallback callback) {
    if (!Hub::Exists()) return callback(nullptr);
    m_loadQueue.push_back({carData, variant, std::move(callback), imageSize});
    if (!m_queueRoutine.IsRunning()) m_queueRoutine = Start(ServeAll());
}

Routine CarImageCaptureLoadQueue::ServeAll() {
    Hub::Get()->SetupForScreenShotCapture();
    while (!m_loadQueue.empty()) {
        co_await NextFrame();  // who is answered may queue the next, and finds this routine running
        // Copied, because pop_front destroys the element while the request has to last through the
        // waits in Serve.
        const Data request = m_loadQueue.front();
        m_loadQueue.pop_front();
        if (request.CarData && request.CarVariant) co_await Serve(request);
        // Emptying m_picture here keeps a later request that fails from being answered with this
        // car's picture.
        Guard(this, "the answer with a car's picture",
              [&] { request.CaptureCallback(std::exchange(m_picture, nullptr)); });
    }
    Resources::UnloadUnused();
    if (Hub::Exists()) Hub::Get()->ReenableAfterScreenCapture();
}

Routine CarImageCaptureLoadQueue::Serve(Data request) {
    constexpr double kPatience = 5;  // seconds, with a capture that is busy
    Ref<CarController> car;
    if (Hub::Exists()) {
        CarController::Setup setup;
        setup.PlayerType = CarController::ePlayerType::Frontend;
        setup.CarData = request.CarData;
        setup.Variant = request.CarVariant;
        setup.Lod = DeviceQuality::ShaderLod();
        setup.Transform = {Hub::Get()->PvGCarNode()};
        Hub::Get()->PvGCarNode()->SetActive(true);
        const auto loader = Make<CarControllerAsyncLoader>(this, setup);
        co_await loader->LoadCarController();
        car = loader->GetCarController();
    }
    if (!car) {
        if (Hub::Exists()) Debug::LogError("Failed to load Car");  // or the player has gone on to a race
        co_return;
    }

    const Ref<CarImageCapture> capture = First<CarImageCapture>();
    const double end = Clock::RealTime() + kPatience;
    do co_await NextFrame();
    while (capture && capture->IsBusy() && Clock::RealTime() < end);

    if (car && capture && !capture->IsBusy()) {
        // Set before the event is routed: a picture handed over within that call then ends the
        // wait, which a flag set afterwards would undo.
        m_isWaiting = true;
        const auto take = [queue = Ref(this)](const Shared<Texture>& picture) {
            if (!queue) return;
            queue->m_picture = picture;
            queue->m_isWaiting = false;
        };
        EventRouter::Route(request.ImageSize == ImageSize::Panel ? GameEventCode::Car_CaptureRuntimePanel
                                                                 : GameEventCode::Car_CaptureRuntimeThumbnail,
                           Make<CarImageCapture::RuntimeImagePayload>(car, take));
        while (m_isWaiting && capture && capture->IsBusy()) co_await NextFrame();
    }
    if (!m_picture) Debug::LogWarning("Failed to capture Car");  // simple graphics take none
    // Destroyed with or without a picture, or it would still stand on the node where the next car
    // is built.
    if (car) Destroy(car->GetNode());
}

}  // namespace torvex::game
