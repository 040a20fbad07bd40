// Has cars photographed that aren't in the scene: it builds them in the hub, one after the other.
#pragma once

#include <deque>

#include "game/cameras/car_image_capture.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_variant.h"

namespace torvex::game {

ENUM(ImageSize, int32_t, Thumb, Panel)

class CarImageCaptureLoadQueue : public Component {
    REGISTERED(CarImageCaptureLoadQueue)
public:
    // Each request is answered; with none when there is no hub, no such car, or the capture stays busy.
    void Queue(const Shared<CarData>& carData, const Shared<CarVariant>& variant, ImageSize imageSize,
               CarImageCapture::ImageReadyCallback callback);

private:
    struct Data {
        Shared<game::CarData> CarData;
        Shared<game::CarVariant> CarVariant;
        CarImageCapture::ImageReadyCallback CaptureCallback;
        game::ImageSize ImageSize;
    };
    Routine ServeAll();
    Routine Serve(Data request);

    std::deque<Data> m_loadQueue;
    RoutineHandle m_queueRoutine;
    Shared<Texture> m_picture;  // of the request that is being served
    bool m_isWaiting = false;   // for it
};

}  // namespace torvex::game
