// Fills sheets with swatches: plates that wear the materials of a car, up to ten on each sheet.
#pragma once

#include "core/png.h"
#include "tools/car_customisation_captures.h"

namespace torvex {
class RawImage;
}

namespace torvex::game {

// A place on the sheet.
class CarCustomisationSwatchFields : public Component {
    REGISTERED(CarCustomisationSwatchFields)
public:
    void Show(const std::string& name, bool isHighlighted, const Pixels& picture) const;

private:
    Ref<Label> m_text;
    Ref<RawImage> m_image;
};

class CarCustomisationSwatchEditor : public Component {
    REGISTERED(CarCustomisationSwatchEditor)
public:
    using CaptureType = CarCustomisationCaptures::CaptureType;

    bool IncludeFactoryColour() const { return m_includeFactoryColour; }
    // The design is that of decals; empty for anything else.
    void StartCapture(const std::string& carName, CaptureType type, const std::string& design, int swatches);
    // As the car looks now.
    Routine AddSwatch(Ref<CarVisuals> car, std::string name, bool isFactory);
    bool IsSheetFull() const { return m_gridIndex == std::ssize(m_entries); }
    // Then the next one begins. None when nothing is drawn.
    Answer<std::optional<Pixels>> TakeSheet(int width, int height);
    std::string FileSuffix() const;  // of the sheet that is being filled

    void OnCreate() override;

private:
    Shared<Material> SwatchMaterial(const CarVisuals& car) const;
    bool IsThumbnail(bool isFactory) const;
    void ClearSheet();

    int32_t m_numberOfColours = 10;
    bool m_includeFactoryColour = true;
    Ref<Camera> m_captureCamera;
    Ref<MeshRenderer> m_mesh;  // the plate
    Ref<Node> m_sheet;         // a canvas
    Ref<Label> m_carNameLabel, m_typeLabel, m_swatchNumberLabel;
    Ref<Node> m_grid;
    Asset<Template> m_template;  // of a place in it

    std::vector<Ref<CarCustomisationSwatchFields>> m_entries;
    CaptureType m_type = CaptureType::Normal;
    std::string m_design;
    int m_gridIndex = 0;                          // of the next swatch
    int m_swatchNumber = 1, m_totalSwatches = 1;  // sheets
};

}  // namespace torvex::game
