/*
 * A capture starts from a direct call or an event, which fills the fields of the capture in
 * progress and starts Photograph. That waits for the end of the next frame, lets Expose draw the
 * car, and ends in DoPostRender, which writes files or answers the callback. The capture type
 * doubles as the busy flag, so one request at a time owns those fields. Stored pictures are found
 * again by the car's id alone, through static functions that share PathOf and need no capture
 * running.
 */
#include "game/cameras/car_image_capture.h"

#include <fnmatch.h>

#include <filesystem>

#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "core/json.h"
#include "engine/app/graphics_driver.h"
#include "engine/devgui/gui.h"
#include "engine/object/layers.h"
#include "engine/render/capture.h"
#include "engine/render/mesh_lod.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/widgets/screen_images.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisation.h"
#include "game/data/wire/user_car.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

// A failure is logged and not thrown, so a loop over many files goes on. A file that is already
// gone counts as no error.
void Remove(const std::filesystem::path& file) {
    Debug::Log("Removing car image capture: {0}", file.string());
    std::error_code error;
    std::filesystem::remove(file, error);
    if (error) Debug::LogError("{0} can't be removed: {1}", file.string(), error.message());
}

// Clear pixels have no say in a colour.
Pixels Halved(const Pixels& picture) {
    // An odd last row or column is dropped: 5 pixels become 2. OutputSizeToCaptureMipLevel asks
    // for no halving of a picture one pixel wide, which would leave nothing.
    Pixels half(picture.width / 2, picture.height / 2);
    for (int y = 0; y < half.height; ++y)
        for (int x = 0; x < half.width; ++x) {
            // Each colour is weighted by its alpha, and w gathers the alphas themselves. One pixel
            // of red 200 and alpha 255 among three clear ones sums to 51000 and 255, which gives
            // red 200 again and alpha 64 after rounding. A plain average would darken the car's
            // outline.
            Vector4 sum(0);
            for (int i = 0; i < 4; ++i) {
                const uint8_t* from = picture.At(2 * x + i % 2, 2 * y + i / 2);
                sum += Vector4(from[0], from[1], from[2], 1) * static_cast<float>(from[3]);
            }
            // Four clear pixels have a weight of 0; the lower bound of 1 keeps the division
            // defined and gives black with alpha 0.
            const Vector4 mean(Vector3(sum) / std::max(sum.w, 1.0f), sum.w / 4);
            for (int channel = 0; channel < 4; ++channel)
                half.At(x, y)[channel] = static_cast<uint8_t>(mean[channel] + 0.5f);
        }
    return half;
}

// For as long as it lives, all that the camera would see of one car lies on a layer that nothing else uses, so that no
// neighbour stands in the picture; and no part of the car is left out for being small or far.
class Alone {
public:
    // The mask is saved before anything changes, because it also decides below which parts the
    // camera would have seen. The car must have its Visuals, which Photograph checks beforehand.
    Alone(const CarController& car, Camera& camera) : m_camera(camera), m_mask(camera.Mask()) {
        const int layer = *Layers::Find("CarCollider");
        SetForceOnMeshLods(*car.GetNode());
        for (const Ref<MeshRenderer>& part : car.GetNode()->FindAllInChildren<MeshRenderer>()) {
            const Ref<Node>& node = part->GetNode();
            // Parts on layers outside the camera's mask keep their layer and so stay out of the
            // picture, and so does the look meant for a distance.
            if (!(m_mask >> node->Layer() & 1) || node == car.Visuals->DistantLook) continue;
            m_layers.emplace_back(node, node->Layer());
            node->SetLayer(layer);
            // Only parts that were occluded are noted, so the destructor doesn't hide one that was
            // visible before.
            if (std::exchange(part->m_isOccluded, false)) m_occluded.push_back(part);
        }
        camera.SetMask(1u << layer);
    }
    Alone(const Alone&) = delete;
    // Runs when Expose returns, on each way out. The camera and the nodes in the lists must still
    // exist then, which holds because the object doesn't outlive that one call.
    ~Alone() {
        m_camera.SetMask(m_mask);
        for (const auto& [node, layer] : m_layers) node->SetLayer(layer);
        for (const Ref<MeshRenderer>& part : m_occluded) part->m_isOccluded = true;
        for (const Ref<MeshLod>& lod : m_forced) lod->ForceOn = false;
    }

private:
    // Every level-of-detail object is updated at once for this camera, inactive ones too, but only
    // those not already forced are noted. One that somebody else had forced stays forced
    // afterwards.
    void SetForceOnMeshLods(const Node& car) {
        for (const Ref<MeshLod>& lod : car.FindAllInChildren<MeshLod>(Inactive::Too)) {
            if (!std::exchange(lod->ForceOn, true)) m_forced.push_back(lod);
            lod->ForceUpdate(m_camera, 1);
        }
    }

    Camera& m_camera;
    const uint32_t m_mask;
    std::vector<std::pair<Ref<Node>, int>> m_layers;
    std::vector<Ref<MeshRenderer>> m_occluded;  // by the look that the car has far from the player
    std::vector<Ref<MeshLod>> m_forced;
};

}  // namespace

DESCRIBE_VALUE(CarImageCameraOverride::Vector) { KEYS("x", x, "y", y, "z", z); }
// These strings are the keys in the overrides file. Changing one would cut existing files off from
// the field behind it.
DESCRIBE_VALUE(CarImageCameraOverride) {
    KEYS("m_carPrefabName", m_carPrefabName, "m_cameraFieldOfView", m_cameraFieldOfView,
         "m_cameraLocalPosition", m_cameraLocalPosition, "m_cameraLocalEulerAngles",
         m_cameraLocalEulerAngles);
}
DESCRIBE(CarImageCameraOverrides, DataAsset) { KEYS("m_data", m_data); }
DESCRIBE(CarImageCapture::RuntimeImagePayload, Record) {}
DESCRIBE(CarImageCapture, EventSubscriber) {
    DEVELOPER_PAGE("Car Image Capture");
    FIELDS(m_carCamera, m_carCaptureSize, m_carPanelOutputSize, m_carThumbnailOutputSize, m_carLightingRoot,
           m_carLightingNodes, m_carLightingCubemaps, m_cameraOverrides);
}

Shared<CarImageCameraOverrides> CarImageCameraOverrides::FromFile(const std::string& path) {
    return ParseJson<CarImageCameraOverrides>(ReadFile(path).value_or(""));
}

// The first entry wins if a name occurs twice. The pointer leads into the vector, so a later Grow
// may leave it dangling; use it at once, as PlaceCamera does.
CarImageCameraOverride* CarImageCameraOverrides::GetByPrefabName(const std::string& name) {
    for (CarImageCameraOverride& entry : m_data)
        if (entry.CarPrefabName() == name) return &entry;
    return nullptr;
}

// 1024 to 128 takes 3 halvings; 1000 to 512 takes 1 and ends at 500, below the wanted size. A
// wanted size of zero or less counts as 1, without which the loop would never end.
int OutputSizeToCaptureMipLevel(int captureSize, int outputSize) {
    int level = 0;
    for (; captureSize > std::max(outputSize, 1); captureSize /= 2) ++level;
    return level;
}

void CarImageCapture::OnCreate() {
    EventSubscriber::OnCreate();
    if (m_carLightingRoot) m_carLightingRoot->SetActive(false);
    if (!m_carCamera) return;
    m_carCamera->SetEnabled(false);
    const Node& eye = *m_carCamera->GetNode();
    // Remembered before any capture, since PlaceCamera overwrites the camera's angle and pose each
    // time.
    m_carCameraDefaultSettings = {m_carCamera->m_fieldOfView, eye.LocalPosition(),
                                  ToEuler(eye.LocalRotation())};
}

// Settles the edge of what is drawn and allocates nothing. With the default sizes a device that
// may downsample draws 1024 pixels and halves them for the panel, while another draws 512 at once.
// If the device's texture limit is already at or below the panel size, that limit stands.
void CarImageCapture::CreateRenderTexture() {
    m_edge = m_carCaptureSize;
    if (LargestTexture() > 0) m_edge = std::min(m_edge, LargestTexture());
    if (DeviceQuality::CarImageCaptureDownsamplingActive() || m_carPanelOutputSize >= m_edge) return;
    Debug::Log("Downsampled car image capture is disabled on low and medium quality devices. Sorry!");
    m_edge = m_carPanelOutputSize;
}

void CarImageCapture::OnDeveloperPage() {
    if (Gui::Button("Delete All")) DeleteAllCaptures();
}

// ---------------------------------------------------------------- who asks

void CarImageCapture::Subscribe() {
    const auto serve = [this](GameEventCode code, CaptureType type, const char* handler) {
        // The type and the handler's name are captured by value, because the subscription outlives
        // this function. The name is a literal, so its pointer stays valid.
        SubscribeTo(code, [this, type, handler](const Value& payload) {
            if (const auto request = payload.If<Shared<RuntimeImagePayload>>())
                return StartRuntimeImageCapture(type, *request);
            Debug::LogError("CarImageCapture:{0} - expected to receive a RuntimeImagePayload.", handler);
        });
    };
    serve(GameEventCode::Car_CaptureRuntimePanel, CaptureType::RuntimePanel, "OnCarCaptureRuntimePanel");
    serve(GameEventCode::Car_CaptureRuntimeThumbnail, CaptureType::RuntimeThumbnail,
          "OnCarCaptureRuntimeThumbnail");
    SubscribeTo(GameEventCode::Car_CustomisationDeleteSavedCaptures,
                [](const Value& id) { DeleteCaptures(id.As<Guid>()); });
    SubscribeTo(GameEventCode::Save_Reset, [] { DeleteAllCaptures(); });
    SubscribeTo(GameEventCode::UserCar_CarRemoved, [](const Value& payload) {
        // An empty pointer to a car is treated like a payload of the wrong type: it is logged and
        // no file is touched.
        if (const auto car = payload.If<Shared<UserCar>>(); car && *car)
            return DeleteCaptures((*car)->userCarId);
        Debug::LogError("CarImageCapture:OnCarRemoved expected to receive a UserCar parameter!");
    });
}

bool CarImageCapture::RefusesWhileBusy(const char* operation) const {
    if (IsBusy())
        Debug::LogWarning("CarImageCapture:{0} - {1} capture already in progress!", operation, m_captureType);
    return IsBusy();
}

void CarImageCapture::StartSavedToDiscCapture(const Guid& userCarID, const Ref<CarController>& car) {
    if (RefusesWhileBusy("StartSavedToDiscCapture")) return;
    if (!userCarID.IsValid() || !car)
        return Debug::LogError("CarImageCapture:StartSavedToDiscCapture - supplied car details are invalid.");
    // Set before the routine starts, so that a second request in the same frame is already
    // refused. It stays set until DoPostRender.
    m_captureType = CaptureType::SavedToDisc;
    m_carController = car;
    m_userCarID = userCarID;
    Start(Photograph());
}

// A request refused here, for being busy or invalid, gets no callback. Whoever must have an answer
// should look at IsBusy first.
void CarImageCapture::StartRuntimeImageCapture(CaptureType type, const Shared<RuntimeImagePayload>& payload) {
    if (RefusesWhileBusy("StartRuntimeImageCapture")) return;
    if (!payload || !payload->IsValid())
        return Debug::LogError(
            "CarImageCapture:StartRuntimeImageCapture - supplied runtimeImagePayload is invalid.");
    m_captureType = type;
    m_carController = payload->m_carController;
    m_runtimeImagePayload = payload;
    // Alone takes only parts whose layer is in the camera's mask, so these layers decide what can
    // appear. It later puts back the layers given here, not those from before the request.
    if (const Ref<CarVisuals>& visuals = payload->m_carController->Visuals) {
        const int body = *Layers::Find("FrontendCar"), lamps = *Layers::Find("CarBody");
        visuals->SetLayer(body, body, body, lamps, lamps, body);
    }
    Start(Photograph());
}

// ---------------------------------------------------------------- the picture

// A frame passes first, in which the car takes on its look. It may go away meanwhile.
Routine CarImageCapture::Photograph() {
    const bool isPanel = m_captureType == CaptureType::RuntimePanel;
    // A picture for the disc gets the thumbnail's name too, but DoPostRender uses the name only
    // for textures.
    std::string name = isPanel ? "RuntimePanel" : "RuntimeThumb";
    std::optional<Pixels> picture;
    co_await NextFrame();
    co_await EndOfFrame();
    // If something is missing the picture stays empty, yet DoPostRender still runs. Otherwise the
    // capture would stay busy for good and a waiting caller would hear nothing.
    if (m_carController && m_carController->Visuals && m_carCamera) {
        if (const Shared<CarVariant> variant = m_carController->Visuals->Variant)
            name = variant->Name + (isPanel ? kCarPanelFilenameSuffix : kCarThumbnailFilenameSuffix);
        const Answer<std::optional<Pixels>> exposed = Expose(*m_carController);
        picture = co_await exposed;
    }
    DoPostRender(std::move(picture), name);
}

// The player's car keeps the light of its place. Any other gets the studio's, for this one picture.
Answer<std::optional<Pixels>> CarImageCapture::Expose(CarController& car) {
    if (m_edge == 0) CreateRenderTexture();
    // The camera must stand in its place before Alone is made, because the meshes are updated for
    // that camera.
    PlaceCamera(car);
    const bool isInStudio = m_captureType != CaptureType::SavedToDisc && m_carLightingRoot;
    if (isInStudio) EnterStudio(car);
    const Alone alone(car, *m_carCamera);
    // The studio, the layers and the mask are all undone before the pixels are awaited. This
    // relies on Capture having drawn by the time it returns; only the pixels may come later.
    const Answer<std::optional<Pixels>> picture = Capture(m_carCamera, m_edge, m_edge);
    if (isInStudio) LeaveStudio(car);
    return picture;
}

void CarImageCapture::EnterStudio(CarController& car) {
    // Both lists are saved before anything is replaced, and even if the studio has no nodes or
    // cubemaps of its own, because LeaveStudio writes both back without asking.
    m_savedReflectionCubemaps = ReflectionCubemaps::GetAllCubemaps();
    m_savedSplineLightingNodes = car.LightingNodes;
    m_carLightingRoot->SetActive(true);
    // The root moves onto the car before the influence is updated, so that cubemaps beneath it
    // reckon from where they stand for this picture.
    m_carLightingRoot->SetWorldPose(car.GetNode()->WorldPose());
    for (const Ref<ReflectionCubemap>& cubemap : m_carLightingCubemaps)
        if (cubemap) cubemap->UpdateInfluence();
    if (!m_carLightingCubemaps.empty()) ReflectionCubemaps::Assign(m_carLightingCubemaps);
    if (m_carLightingNodes.empty()) return;
    car.LightingNodes = m_carLightingNodes;
    car.Visuals->UpdateLighting(GetNearestLightingNode(car.LightingNodes, car.GetNode()->Position()));
}

// Taking the saved lists out by exchange leaves them empty, so no references to the place's lights
// are held between captures.
void CarImageCapture::LeaveStudio(CarController& car) {
    ReflectionCubemaps::Assign(std::exchange(m_savedReflectionCubemaps, {}));
    car.LightingNodes = std::exchange(m_savedSplineLightingNodes, {});
    m_carLightingRoot->SetActive(false);
}

// It is free again before anybody hears of the picture: he may ask for the next.
void CarImageCapture::DoPostRender(std::optional<Pixels> picture, const std::string& name) {
    // The request moves into locals, because a new one started from the callback fills the same
    // fields while this function is still running.
    const CaptureType type = std::exchange(m_captureType, CaptureType::None);
    const Guid userCarID = std::exchange(m_userCarID, {});
    const Shared<RuntimeImagePayload> request = std::exchange(m_runtimeImagePayload, nullptr);
    m_carController = nullptr;
    // Done at full size and before any halving, so the panel and the thumbnail both inherit the
    // same soft rim.
    if (picture) FadeAtTheRim(*picture);
    if (type == CaptureType::SavedToDisc) {
        // Without a picture nothing is written, and files from an earlier capture remain.
        if (picture) Store(*picture, userCarID);
        return;
    }
    Shared<Texture> texture;
    if (picture) {
        const int size = type == CaptureType::RuntimePanel ? m_carPanelOutputSize : m_carThumbnailOutputSize;
        texture = Make<Texture>(DownsampleCaptureTexture(std::move(*picture), size));
        texture->SetName(name);
        texture->m_repeats = false;
    }
    // Reached only by runtime requests, for which StartRuntimeImageCapture has checked the payload
    // and its callback. The texture is null when nothing could be drawn.
    request->m_imageReadyCallback(texture);
}

// A model without an entry is logged and seen from the default view; with no table or no car data
// that view is used silently. The local pose is multiplied onto the car's world pose, so the
// camera turns and moves with the car.
void CarImageCapture::PlaceCamera(const CarController& car) const {
    DefaultCameraSettings view = m_carCameraDefaultSettings;
    if (m_cameraOverrides && car.CarData) {
        if (const CarImageCameraOverride* own = m_cameraOverrides->GetByPrefabName(car.CarData->PrefabName))
            view = {own->CameraFieldOfView(), own->CameraLocalPosition(), own->CameraLocalEulerAngles()};
        else
            Debug::LogError("CarImageCapture:StartCapture - no camera override found for {0}",
                            car.CarData->DisplayName);
    }
    m_carCamera->m_fieldOfView = view.FieldOfView;
    m_carCamera->GetNode()->SetWorldPose(car.GetNode()->WorldPose() *
                                         Pose{view.LocalPosition, FromEuler(view.LocalEulerAngles)});
}

// Never enlarges: a picture smaller than the wanted size comes back as it is. The number of
// halvings follows from the width alone, which suffices as captures are square.
Pixels CarImageCapture::DownsampleCaptureTexture(Pixels picture, int outputSize) {
    if (picture.width == outputSize) Debug::Log("Same size output, skipping down sampling");
    for (int level = OutputSizeToCaptureMipLevel(picture.width, outputSize); level > 0; --level)
        picture = Halved(picture);
    return picture;
}

void CarImageCapture::FadeAtTheRim(Pixels& picture) {
    constexpr float kRim = 0.04f;  // share of the picture
    const float rim = kRim * static_cast<float>(picture.width);
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            // Distance in pixels to the nearest edge, 0 in the outermost row or column.
            const int away = std::min({x, y, picture.width - 1 - x, picture.height - 1 - y});
            if (static_cast<float>(away) >= rim) continue;
            uint8_t& alpha = picture.At(x, y)[3];
            // Alpha rises in a straight line from 0 at the edge. At a width of 1024 the rim is
            // 40.96 pixels, so an opaque pixel 10 away from the edge gets 62, and one 41 away is
            // untouched.
            alpha = static_cast<uint8_t>(static_cast<float>(alpha) * static_cast<float>(away) / rim);
        }
}

// ---------------------------------------------------------------- the files

void CarImageCapture::Store(const Pixels& picture, const Guid& userCarID) const {
    const auto store = [&](const char* kind, int size, const char* directory, const char* format) {
        // Happens when the device's texture limit holds the capture below the wanted size. Only
        // that kind is skipped; the other may still be stored. An equal size passes and is saved
        // without halving.
        if (size > picture.width)
            return Debug::LogError("Car {0} size {1} should be less than the capture size {2}", kind, size,
                                   picture.width);
        SaveCapture(DownsampleCaptureTexture(picture, size), directory, format, userCarID);
    };
    store("panel", m_carPanelOutputSize, kCarPanelDirectory, kCarPanelFilenameFormat);
    store("thumbnail", m_carThumbnailOutputSize, kCarThumbnailDirectory, kCarThumbnailFilenameFormat);
}

// For a panel this gives the data folder, then "Panels", then the id with "_Panel.png". Saving,
// looking up and deleting all build the path here, so they can't drift apart.
std::string CarImageCapture::PathOf(const char* directory, const char* format, const Guid& userCarID) {
    return DataFolder() + "/" + directory + "/" + Format(format, userCarID.ToString()) + kFilenameExtension;
}

// An error while looking, such as a folder that can't be entered, counts as no capture and isn't
// thrown.
bool CarImageCapture::HasCapture(const char* directory, const char* format, const Guid& userCarID) {
    std::error_code ignored;
    return std::filesystem::is_regular_file(PathOf(directory, format, userCarID), ignored);
}

// Whoever hears of it may read the file at once. Cards that show the car's last look take the new one.
void CarImageCapture::SaveCapture(const Pixels& picture, const char* directory, const char* format,
                                  const Guid& userCarID) {
    // The name without folder and extension is the key in the image cache and the payload of the
    // event. DeleteCapture must build the same one to clear the entry.
    const std::string path = PathOf(directory, format, userCarID),
                      name = Format(format, userCarID.ToString());
    Debug::Log("Writing car image capture: {0}", path);
    // On failure the cached picture stays and no event goes out, so listeners aren't sent to a
    // file that wasn't written. On success the cache is renewed before the event, so that they
    // find the new picture there.
    if (!WritePng(path, picture)) return;
    if (ScreenImages::Exists()) ScreenImages::Get()->ReplaceCachedImage(name, picture);
    EventRouter::Route(GameUIEventCode::CarCaptureSaved, name);
}

void CarImageCapture::DeleteCapture(const char* directory, const char* format, const Guid& userCarID) {
    // The cache is cleared whether or not a file exists, since the two can differ.
    if (ScreenImages::Exists()) ScreenImages::Get()->ClearCachedImage(Format(format, userCarID.ToString()));
    if (HasCapture(directory, format, userCarID)) Remove(PathOf(directory, format, userCarID));
}

void CarImageCapture::DeleteCaptures(const Guid& userCarID) {
    DeleteCapture(kCarPanelDirectory, kCarPanelFilenameFormat, userCarID);
    DeleteCapture(kCarThumbnailDirectory, kCarThumbnailFilenameFormat, userCarID);
}

void CarImageCapture::DeleteAllCaptures() {
    for (const char* directory : {kCarPanelDirectory, kCarThumbnailDirectory}) {
        const std::string folder = DataFolder() + "/" + directory;
        std::error_code error;
        // An error in opening or advancing makes the iterator equal to the end, so the loop stops
        // and the error is looked at afterwards. Subfolders aren't entered, and files not ending
        // in ".png" are left alone.
        for (std::filesystem::directory_iterator file(folder, error), end; file != end; file.increment(error))
            if (fnmatch(kFilenameExtensionSearchPattern, file->path().filename().c_str(), 0) == 0)
                Remove(file->path());
        // A folder that doesn't exist just means that nothing was stored there yet.
        if (error && error != std::errc::no_such_file_or_directory)
            Debug::LogError("{0} can't be read: {1}", folder, error.message());
    }
}

}  // namespace torvex::game
