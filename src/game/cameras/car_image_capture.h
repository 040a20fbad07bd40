// Photographs one car at a time. The player's cars are kept as files, a panel and a thumbnail each; any other picture
// goes to whoever asked for it.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/render/camera.h"

namespace torvex::game {

class CarController;
class ReflectionCubemap;
class SplineLightingNode;

// Where the camera stands for one model, seen from the car; degrees.
struct CarImageCameraOverride {
    REGISTERED_VALUE(CarImageCameraOverride)
    // In the file it is an object, {"x": 1, "y": 2, "z": 3}.
    struct Vector {
        REGISTERED_VALUE(Vector)
        Vector() = default;
        Vector(const Vector3& from) : x(from.x), y(from.y), z(from.z) {}
        operator Vector3() const { return {x, y, z}; }
        float x = 0, y = 0, z = 0;
    };
    std::string m_carPrefabName;
    float m_cameraFieldOfView = 0;
    Vector m_cameraLocalPosition, m_cameraLocalEulerAngles;

    const std::string& CarPrefabName() const { return m_carPrefabName; }
    float CameraFieldOfView() const { return m_cameraFieldOfView; }
    Vector3 CameraLocalPosition() const { return m_cameraLocalPosition; }
    Vector3 CameraLocalEulerAngles() const { return m_cameraLocalEulerAngles; }
};

// The table of them all is a JSON file, written by the editor: ./play --scene CarImageCameraOverrides
class CarImageCameraOverrides : public DataAsset {
    REGISTERED(CarImageCameraOverrides)
public:
    static Shared<CarImageCameraOverrides> FromFile(const std::string& path);

    CarImageCameraOverride* GetByPrefabName(const std::string& name);  // none when it has no entry
    const std::vector<CarImageCameraOverride>& Data() const { return m_data; }
    CarImageCameraOverride& Grow() { return m_data.emplace_back(); }

private:
    std::vector<CarImageCameraOverride> m_data;
};

// How often a picture is halved until it is no larger than what is wanted.
int OutputSizeToCaptureMipLevel(int captureSize, int outputSize);

class CarImageCapture : public EventSubscriber {
    REGISTERED(CarImageCapture)
public:
    NESTED_ENUM(CaptureType, int32_t, None = -1, SavedToDisc, RuntimePanel, RuntimeThumbnail)
    static constexpr const char *kCarPanelDirectory = "Panels", *kCarPanelFilenameSuffix = "_Panel",
                                *kCarPanelFilenameFormat = "{0}_Panel";
    static constexpr const char *kCarThumbnailDirectory = "Thumbnails",
                                *kCarThumbnailFilenameSuffix = "_Thumb",
                                *kCarThumbnailFilenameFormat = "{0}_Thumb";
    static constexpr const char *kFilenameExtension = ".png", *kFilenameExtensionSearchPattern = "*.png";

    using ImageReadyCallback =
        std::function<void(const Shared<Texture>&)>;  // with none when there is no picture
    struct RuntimeImagePayload : Record {
        REGISTERED(RuntimeImagePayload)
    public:
        RuntimeImagePayload() = default;
        RuntimeImagePayload(Ref<CarController> car, ImageReadyCallback callback)
            : m_carController(std::move(car)), m_imageReadyCallback(std::move(callback)) {}
        bool IsValid() const { return m_carController && m_imageReadyCallback; }

        Ref<CarController> m_carController;
        ImageReadyCallback m_imageReadyCallback;
    };

    Asset<CarImageCameraOverrides> m_cameraOverrides;

    void CreateRenderTexture();  // once the device's quality is known
    // While it is busy, both are dropped with a warning.
    void StartSavedToDiscCapture(const Guid& userCarID, const Ref<CarController>& car);
    void StartRuntimeImageCapture(CaptureType type, const Shared<RuntimeImagePayload>& payload);
    bool IsBusy() const { return m_captureType != CaptureType::None; }

    // ---- the stored pictures. What fails is logged, and the old ones stay.
    static std::string PathOf(const char* directory, const char* format, const Guid& userCarID);
    static bool HasCapture(const char* directory, const char* format, const Guid& userCarID);
    static void SaveCapture(const Pixels& picture, const char* directory, const char* format,
                            const Guid& userCarID);
    static void DeleteCapture(const char* directory, const char* format, const Guid& userCarID);
    static void DeleteAllCaptures();

    // Halves a picture until it is no wider than the size.
    static Pixels DownsampleCaptureTexture(Pixels picture, int outputSize);
    // The ground's shadow may reach past the picture, and would end there in a line. The car keeps clear of the rim.
    static void FadeAtTheRim(Pixels& picture);

    void OnCreate() override;
    void OnDeveloperPage() override;

protected:
    void Subscribe() override;

private:
    static void DeleteCaptures(const Guid& userCarID);
    bool RefusesWhileBusy(const char* operation) const;
    Routine Photograph();
    Answer<std::optional<Pixels>> Expose(CarController& car);
    void EnterStudio(CarController& car);
    void LeaveStudio(CarController& car);
    void DoPostRender(std::optional<Pixels> picture, const std::string& name);
    void PlaceCamera(const CarController& car) const;
    void Store(const Pixels& picture, const Guid& userCarID) const;

    Ref<Camera> m_carCamera;  // it only draws when told
    int32_t m_carCaptureSize = 1024, m_carPanelOutputSize = 512,
            m_carThumbnailOutputSize = 128;  // pixels on an edge
    // The studio that goes to a car that isn't the player's.
    Ref<Node> m_carLightingRoot;
    std::vector<Ref<SplineLightingNode>> m_carLightingNodes;
    std::vector<Ref<ReflectionCubemap>> m_carLightingCubemaps;

    struct DefaultCameraSettings {
        float FieldOfView = 0;
        Vector3 LocalPosition{0}, LocalEulerAngles{0};
    } m_carCameraDefaultSettings;
    int m_edge = 0;  // of what is drawn

    // ---- the capture in progress
    CaptureType m_captureType = CaptureType::None;
    Ref<CarController> m_carController;
    Guid m_userCarID;                                   // of a picture that is stored
    Shared<RuntimeImagePayload> m_runtimeImagePayload;  // of any other
    // The light of the car's place, while it has the studio's.
    std::vector<Ref<ReflectionCubemap>> m_savedReflectionCubemaps;
    std::vector<Ref<SplineLightingNode>> m_savedSplineLightingNodes;
};

}  // namespace torvex::game
