/*
 * Makes sheets of swatches, each a picture of one of the car's materials on a plate. StartCapture
 * sets the kind and the number of sheets, AddSwatch fills the grid one picture at a time, and
 * TakeSheet pictures the grid and clears it for the next. Both kinds of picture use
 * m_captureCamera, so the sheet stays hidden while swatches are added. m_gridIndex counts places
 * on a sheet from 0, m_swatchNumber the sheets from 1.
 */
#include "tools/car_customisation_swatch_editor.h"

#include "engine/render/capture.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/cameras/car_image_capture.h"
#include "game/car_body/car_visuals.h"
#include "tools/car_stage.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// A metre square and a little domed, so that a paint shows how it takes the light.
Shared<Mesh> Plate() {
    constexpr uint32_t kSteps = 24;
    constexpr float kDome = 0.9f;  // how far the normals lean at the rim
    MeshData plate;
    plate.parts.push_back({"plain", {}});
    for (uint32_t row = 0; row <= kSteps; ++row)
        for (uint32_t column = 0; column <= kSteps; ++column) {
            // The surface stays flat and only the normals lean: at the middle of the right edge
            // the spot is (0.5, 0), which gives (0.9, 0, -1) before normalising, about 42 degrees.
            const Vector2 spot = Vector2(column, row) / float(kSteps) - 0.5f;
            plate.vertices.push_back(
                {{spot, 0}, Normalised(Vector3(spot * kDome * 2.0f, -1)), spot + 0.5f, Vector4(1)});
            // Vertices run row by row, 25 to a row, so b is one row further on: for row 1 and
            // column 2, a is 27 and b is 52.
            const uint32_t a = row * (kSteps + 1) + column, b = a + kSteps + 1;
            if (row < kSteps && column < kSteps)
                plate.parts[0].indices.insert(plate.parts[0].indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    return Make<Mesh>(std::move(plate));
}

Shared<Texture> White() {
    Pixels white(4, 4);
    std::ranges::fill(white.rgba, uint8_t{255});
    return Make<Texture>(std::move(white));
}

}  // namespace

DESCRIBE(CarCustomisationSwatchFields, Component) { FIELDS(m_text, m_image); }
DESCRIBE(CarCustomisationSwatchEditor, Component) {
    FIELDS(m_numberOfColours, m_includeFactoryColour, m_captureCamera, m_mesh, m_sheet, m_carNameLabel,
           m_typeLabel, m_swatchNumberLabel, m_grid, m_template);
}

void CarCustomisationSwatchFields::Show(const std::string& name, bool isHighlighted,
                                        const Pixels& picture) const {
    GetNode()->SetActive(true);
    SetText(m_text, isHighlighted ? "<b>" + name + "</b>" : name);
    m_image->SetTexture(Make<Texture>(picture));
}

void CarCustomisationSwatchEditor::OnCreate() {
    if (m_mesh) m_mesh->SetMesh(Plate());
    CoverCapturesOf(m_captureCamera, m_sheet);
    for (int i = 0; i < m_numberOfColours; ++i)
        m_entries.push_back(Instantiate(*m_template.Get(), m_grid)->Find<CarCustomisationSwatchFields>());
    // The entries are made once and reused for later sheets, and this hides them until they are
    // filled.
    ClearSheet();
}

void CarCustomisationSwatchEditor::ClearSheet() {
    m_sheet->SetActive(false);
    m_gridIndex = 0;
    for (const Ref<CarCustomisationSwatchFields>& entry : m_entries) SetActive(entry, false);
}

void CarCustomisationSwatchEditor::StartCapture(const std::string& carName, CaptureType type,
                                                const std::string& design, int swatches) {
    ClearSheet();
    m_type = type;
    m_design = design;
    m_swatchNumber = 1;
    // Rounds up to count a partly filled last sheet: at 20 to a sheet, 41 swatches give 60 / 20 =
    // 3.
    m_totalSwatches = (swatches + m_numberOfColours - 1) / m_numberOfColours;
    SetText(m_carNameLabel, carName);
    SetText(m_typeLabel, CarCustomisationCaptures::AsString(type) + (design.empty() ? "" : ": " + design));
}

// Add at most m_numberOfColours swatches before TakeSheet, as m_gridIndex isn't checked here. If a
// picture fails, the index stays and the next swatch takes the place.
Routine CarCustomisationSwatchEditor::AddSwatch(Ref<CarVisuals> car, std::string name, bool isFactory) {
    constexpr int kSize = 512;  // pixels on an edge
    m_mesh->SetMaterial(0, SwatchMaterial(*car));
    co_await NextFrame();
    const std::optional<Pixels> picture = co_await Capture(m_captureCamera, 2 * kSize, 2 * kSize);
    if (!picture) co_return;
    // IsThumbnail reads m_gridIndex, so it has to be asked before the index moves on.
    m_entries[static_cast<size_t>(m_gridIndex)]->Show(
        (isFactory ? "*" : "") + name, IsThumbnail(isFactory),
        CarImageCapture::DownsampleCaptureTexture(*picture, kSize));
    ++m_gridIndex;
}

// A copy, so that the car keeps its own as it was.
Shared<Material> CarCustomisationSwatchEditor::SwatchMaterial(const CarVisuals& car) const {
    // Body colours and decals both start from the paint, and the branches below set them apart.
    const Shared<Material> material = (m_type == CaptureType::CaliperColours ? car.GetCaliperMaterial()
                                       : m_type == CaptureType::WheelColours ? car.GetWheelMaterial()
                                                                             : car.GetPaintMaterial())
                                          .Clone();
    if (m_type == CaptureType::Decals) {
        material->Set("_Decals", White());
    } else if (m_type == CaptureType::BodyColours) {
        material->Set("DECALS_SIMPLE", false);
        material->Set("DECALS_QUAD_TINT", false);
    } else if (m_type == CaptureType::CaliperColours) {
        material->Set("_DecalOpacities", Vector4(1, 0, 0, 0));  // without that of the letters
    } else {
        material->Set("_AOPlaneScaleAndOffsets", Vector4(0, 1, 0, 1));  // as if no arch were above it
    }
    return material;
}

// The swatch that stands for all: the factory's, or of a decal the first one.
bool CarCustomisationSwatchEditor::IsThumbnail(bool isFactory) const {
    // The grid index restarts on each sheet, so without the sheet number the first decal of later
    // sheets would be highlighted too.
    return m_type == CaptureType::Decals ? m_gridIndex == 0 && m_swatchNumber == 1 : isFactory;
}

Answer<std::optional<Pixels>> CarCustomisationSwatchEditor::TakeSheet(int width, int height) {
    SetText(m_swatchNumberLabel, Format("Swatch {0}/{1}", m_swatchNumber, m_totalSwatches));
    m_sheet->SetActive(true);
    // No frame passes between showing the sheet and the capture, so the layout is brought up to
    // date here.
    Canvas::LayoutNow();
    const Answer<std::optional<Pixels>> picture = Capture(m_captureCamera, width, height);
    ClearSheet();
    ++m_swatchNumber;
    return picture;
}

// Names the sheet being filled, so ask before TakeSheet, which moves the number on.
std::string CarCustomisationSwatchEditor::FileSuffix() const {
    return Format("{0} - Swatch {1} of {2}", m_design, m_swatchNumber, m_totalSwatches);
}

}  // namespace torvex::game
