// Dresses any car in anything that fits it, and photographs it and its looks:
//     ./play --scene CarCustomisationEditor --size 2048x1280
// The pictures go into "Snapshots" on the desktop, a folder for each car and kind.
#pragma once

#include "engine/object/event_subscriber.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisation.h"

namespace torvex {
class Label;
class VantorButton;
class VantorDropdown;
class VantorSlider;
class VantorToggle;
}  // namespace torvex

namespace torvex::game {

class CarCustomisationSwatchEditor;

class CarCustomisationEditor : public EventSubscriber {
    REGISTERED(CarCustomisationEditor)
public:
    NESTED_ENUM(CaptureType, int32_t, Normal, BodyColours, Decals, CaliperColours, WheelColours)

    static constexpr const char *kCaptureDirectory = "Snapshots",
                                *kCarPanelFilenameFormat = "{0}_Customisation_{1}.png";
    // The colour in which a decal shows its design best, as its key begins.
    static constexpr const char* kWhite = "Chalk";

    bool IsInitialised() const { return m_initialised; }
    bool IsCapturing() const { return m_capture.IsRunning(); }

    // ---- cars, and the looks that they come with
    void NextCar() { OnCarDropdownChanged(m_carIndex + 1); }
    void PrevCar() { OnCarDropdownChanged(m_carIndex - 1); }
    void OnCarDropdownChanged(int32_t index);
    void OnCarSelectorPressed();
    void NextVariant() { SelectVariant(m_variantIndex + 1); }
    void PrevVariant() { SelectVariant(m_variantIndex - 1); }

    // ---- what it wears; the last record has no next one
    void NextColour();
    void PreviousColour();
    void NextDecal();
    void PreviousDecal();
    void NextCaliperColour();
    void PreviousCaliperColour();
    void NextWheelColour();
    void PreviousWheelColour();
    void RandomCustomisation();
    void ResetCustomisation();
    // For its pictures: degrees, and metres that the body is raised.
    void SetSteering(float angle);
    void SetRideHeight(float raised);

    // ---- how it is seen
    void NextCamera() { StepCamera(1); }
    void PrevCamera() { StepCamera(-1); }
    void SetLowerLod() { SetLod(1); }
    void SetHigherLod() { SetLod(-1); }  // the next car is built in it

    // ---- pictures (car_customisation_captures.cpp): from each angle; of each record
    void ToggleSwatchMode(bool isOn) { m_swatchEnabled = isOn; }
    void CaptureThumbnail();
    void CaptureColour();
    void CaptureDecal();       // each colour from a few angles, or sheets of swatches
    void CaptureWhiteDecal();  // each design from all angles
    void CaptureCaliperColour();
    void CaptureWheelColour();

    static std::string AsString(CaptureType type);
    static std::string CaptureFolder();

    void OnCreate() override;
    void OnStart() override { Start(Initialise()); }
    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    template <class Item>
    using Records = std::vector<Shared<Item>>;

    Routine Initialise();
    void SelectCar(int index);
    void SelectVariant(int index);
    void BuildCar(const Shared<CarVariant>& variant);
    void OnCarCustomisationChanged(const Value& payload);
    float RaisedBy() const;

    template <class Item>
    void StepRecord(Shared<Item> CarCustomisationRecords::*slot, const Records<Item>& records, int by,
                    const Shared<Item>& whenEmpty);
    template <class Item>
    void StepRecord(Shared<Item> CarCustomisationRecords::*slot, const Records<Item>& records, int by);
    void Wear(const Shared<CarCustomisationRecords>& records);
    void StepCamera(int by);
    void SetCamera();
    void SetCamera(const Ref<Camera>& cameraToCopy) const;
    void SetLod(int by);
    void UpdateUI();

    // ---- car_customisation_captures.cpp
    template <class Item>
    void CaptureRecords(CaptureType type, const Ref<Camera>& camera, Records<Item> records);
    void BeginCapture(CaptureType type);
    void EndCapture();
    Routine CaptureThumbnailCoroutine();
    template <class Item>
    Routine CaptureRecordColour(Records<Item> records, Ref<Camera> camera);
    template <class Item>
    Routine CaptureRecordColourSwatch(Records<Item> records, Ref<Camera> camera);
    Routine CaptureDecals(Records<CarDecalRecord> decals, bool allAnglesInWhite);
    Routine CaptureDecalSwatch(Records<CarDecalRecord> decals);
    template <class Item>
    Routine CaptureSwatches(Records<Item> records, std::string design);
    Routine CaptureDecalCameraAngles(std::string key, bool limitAngles);
    template <class Item>
    Routine SetCarCustomisationRecord(Shared<Item> record);
    Routine TakePicture(Ref<Camera> camera, std::string suffix);
    void SaveCapture(const Pixels& picture, const std::string& suffix) const;
    std::string GetCarName() const;
    void CreateColourNameCameraCanvas(const Ref<Camera>& camera);
    void ShowName(const std::string& name) const;

    Ref<CarCustomisationSwatchEditor> m_carCustomisationSwatchEditor;
    Ref<Node> m_carNode;  // the stage
    int32_t m_captureSizeWidth = 4096,
            m_captureSizeHeight = 2560;  // pixels that are drawn, and those that stay
    int32_t m_outputImageSizeWidth = 2048, m_outputImageSizeHeight = 1280;
    Ref<Camera> m_mainCamera;                   // it looks as the chosen one of the others does
    std::vector<Ref<Camera>> m_captureCameras;  // one for each angle
    Ref<Camera> m_customisationCaptureCamera, m_wheelCustomisationCaptureCamera;

    // ---- controls; any may be missing
    Ref<Node> m_UI;
    Ref<VantorButton> m_prevCarButton, m_nextCarButton, m_prevVariantButton, m_nextVariantButton,
        m_randomCustomisationButton, m_lowerLodButton, m_higherLodButton;
    Ref<VantorDropdown> m_carDropDown;
    Ref<Node> m_customisationPanel, m_rideHeightsPanel;  // for looks that can be changed
    Ref<VantorSlider> m_steeringSlider, m_rideHeightSlider;
    Ref<Label> m_noCustomisationAvailableText, m_variantText, m_lodText, m_screenSizeError;
    Ref<Label> m_colourText, m_decalText, m_caliperColourText, m_wheelColourText;
    Asset<Template> m_colourNameCanvas;  // names the record in the pictures of a camera

    std::vector<Shared<CarData>> m_validCars;
    int m_carIndex = -1;
    std::vector<Shared<CarVariant>> m_carVariants;  // the one that can be changed comes first
    int m_variantIndex = 0;
    Ref<CarController> m_car;
    float m_standingHeight = 0;  // of the car's node, on its own wheels
    CarCustomisationOptions m_carCustomisationOptions;
    Shared<CarCustomisation> m_carCustomisation;
    int m_currentCameraIdx = 0;
    std::vector<Ref<Label>> m_colourNames;

    bool m_initialised = false, m_swatchEnabled = false;
    CaptureType m_captureType = CaptureType::Normal;  // names the folder
    RoutineHandle m_capture;
};

// What a picture calls a record: its paint or colour.
std::string GetEntryName(const CarPaintRecord& record);
template <class Item>
std::string GetEntryName(const Item& record) {
    return record.Colour() && !record.Colour()->Key().empty() ? record.Colour()->Key() : "UNDEFINED";
}

}  // namespace torvex::game
