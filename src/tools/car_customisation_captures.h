// Photographs the car of the customisation editor: from each angle, in each look, or as sheets of swatches. The pictures
// go into "Snapshots" on the desktop, a folder for each car and kind.
#pragma once

#include "tools/car_customisation_editor.h"

namespace torvex::game {

class CarCustomisationSwatchEditor;

class CarCustomisationCaptures : public Component {
    REGISTERED(CarCustomisationCaptures)
public:
    NESTED_ENUM(CaptureType, int32_t, Normal, BodyColours, Decals, CaliperColours, WheelColours)
    static std::string AsString(CaptureType type);
    static constexpr const char *kCaptureDirectory = "Snapshots",
                                *kCarPanelFilenameFormat = "{0}_Customisation_{1}.png";

    bool IsCapturing() const { return m_capture.IsRunning(); }

    void ToggleSwatchMode(bool isOn) { m_swatchEnabled = isOn; }
    void CaptureThumbnail();  // from each angle
    void CaptureColour();
    void CaptureDecal();       // each colour from a few angles, or sheets of swatches
    void CaptureWhiteDecal();  // each design from all angles
    void CaptureCaliperColour();
    void CaptureWheelColour();

    void OnCreate() override;
    void OnUpdate() override;

private:
    template <class Item>
    using Records = CarCustomisationEditor::Records<Item>;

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
    void CreateColourNameCameraCanvas(const Ref<Camera>& camera);
    void ShowName(const std::string& name) const;

    Ref<CarCustomisationEditor> m_editor;
    Ref<CarCustomisationSwatchEditor> m_carCustomisationSwatchEditor;
    int32_t m_captureSizeWidth = 4096,
            m_captureSizeHeight = 2560;  // pixels that are drawn, and those that stay
    int32_t m_outputImageSizeWidth = 2048, m_outputImageSizeHeight = 1280;
    Ref<Camera> m_customisationCaptureCamera, m_wheelCustomisationCaptureCamera;
    Ref<Node> m_UI;  // hidden meanwhile
    Ref<Label> m_screenSizeError;
    Asset<Template> m_colourNameCanvas;  // names the record in the pictures of a camera

    std::vector<Ref<Label>> m_colourNames;
    bool m_swatchEnabled = false;
    CaptureType m_captureType = CaptureType::Normal;  // names the folder
    RoutineHandle m_capture;
};

}  // namespace torvex::game
