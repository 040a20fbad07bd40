// Places the menus' camera for each model, and takes the built-in pictures from there:
//     ./play --scene CarImageCameraOverrides --size 640x640
// A drag moves the camera round the car, the wheel changes its lens. What the window shows is what the picture will
// show. After cars were redrawn, --only takes the pictures of all whose name holds a text, and ends ("_" for all).
#pragma once

#include "engine/uikit/pointer.h"
#include "game/cameras/car_image_capture.h"

namespace torvex {
class Image;
class Label;
class VantorButton;
class VantorDropdown;
}  // namespace torvex

namespace torvex::game {

class CarImageCameraOverrideEditor : public Component, public DragTarget, public WheelTarget {
    REGISTERED(CarImageCameraOverrideEditor)
public:
    // What of the car a picture shows.
    NESTED_ENUM(CarState, int32_t, WholeCar, Wheels, Body, Callipers)

    // In the content folder.
    static constexpr const char *kPicturePath = "/textures/cars/",
                                *kFactoryPanelFilenameFormat = "{0}_Panel.png",
                                *kFactoryThumbnailFilenameFormat = "{0}_Thumb.png",
                                *kCustomisationBodyThumbnailFilenameFormat = "{0}_Customisation_Body.png",
                                *kCustomisationWheelsThumbnailFilenameFormat = "{0}_Customisation_Wheels.png",
                                *kCarImageCameraOverridesJSONPath = "/data/CarImageCameraOverrides.json";

    bool IsInitialised() const { return m_initialised; }
    void ResetClicked();  // back to the first car
    void NextCarClicked() { Step(1); }
    void PrevCarClicked() { Step(-1); }
    void OnCarDropdownChanged(int32_t index);
    void OnCarSelectorPressed();
    void FitClicked();         // the car fills the picture, seen from where the camera is now
    void CaptureCarClicked();  // the pictures, then the camera's place
    void TakeDisassembledCarClicked(bool isOn) { m_takeDisassembledCar = isOn; }

    void OnCreate() override;
    void OnStart() override { Start(Initialise()); }
    void OnUpdate() override;

    bool OnDragBegin(const PointerEvent&) override { return true; }
    void OnDrag(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;

private:
    Routine Initialise();
    Routine CaptureAll(std::string only);
    Routine CaptureCar();
    Routine TakePicture(CarState state);
    void SavePictures(const Pixels& picture, CarState state) const;
    void SaveCapture(const Pixels& picture, int size, const char* kind, const char* fileFormat) const;
    void SaveCameraSettings() const;

    static bool IsCarValid(const CarData& car);
    void SelectCar(int index);
    void Step(int by);
    void PlaceCamera() const;
    void SetCarState(CarState state) const;
    void UpdateUI();
    std::string PreviewName() const;

    Ref<Node> m_carNode;  // the stage
    Ref<Camera> m_mainCamera, m_captureCamera;
    Asset<CarImageCameraOverrides> m_cameraOverrides;
    // Pixels on an edge. The panel's is also the window's.
    int32_t m_captureSize = 4096, m_factoryPanelSize = 1024, m_factoryThumbnailSize = 256,
            m_customizationThumbnailSize = 256;
    bool m_takeDisassembledCar = false;  // also grey pictures of its body and its wheels
    Ref<VantorButton> m_prevCarButton, m_nextCarButton, m_captureFactoryImagesButton;  // any may be missing
    Ref<VantorDropdown> m_carDropDown;
    Ref<Image> m_carImagePreview;  // as the game has the picture now
    Ref<Label> m_screenSizeError;

    std::vector<Shared<CarData>> m_validCars;
    int m_carIndex = 0;
    Ref<CarController> m_car;
    float m_defaultCameraFieldOfView = 40;  // degrees
    bool m_initialised = false;             // not while pictures are taken: the car stays until then
};

}  // namespace torvex::game
