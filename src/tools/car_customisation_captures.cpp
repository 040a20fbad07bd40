/*
 * Photographs the car in its customisations and writes the pictures as PNG files. A button checks
 * that no capture is running, BeginCapture hides the controls and sets the type that names the
 * folder, and a routine then wears record after record, waits for the car to settle and takes a
 * picture. In swatch mode it takes few whole pictures and gathers the records on sheets instead.
 * The routines share the editor's car and camera, so only one may run at a time, and each has to
 * end with EndCapture to bring the controls back.
 */
#include "tools/car_customisation_captures.h"

#include <filesystem>

#include "core/files.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/label.h"
#include "game/cameras/car_image_capture.h"
#include "game/car_body/car_visuals.h"
#include "tools/car_customisation_swatch_editor.h"
#include "tools/car_stage.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// The data folder on a machine without a desktop.
std::string DesktopFolder() {
    // A variable that is set but empty counts as missing.
    if (const char* desktop = std::getenv("XDG_DESKTOP_DIR"); desktop && *desktop) return desktop;
    const char* home = std::getenv("HOME");
    // Without HOME this is "/Desktop"; where that is no folder, the data folder is taken.
    const std::string usual = std::string(home ? home : "") + "/Desktop";
    return std::filesystem::is_directory(usual) ? usual : DataFolder();
}

// In white a decal shows its design best.
bool IsWhite(const CarDecalRecord& decal) { return decal.Colour()->Key().find("Chalk") != std::string::npos; }

// In the order in which the designs first appear; the white ones of each come first.
std::vector<std::vector<Shared<CarDecalRecord>>> ByDesign(const std::vector<Shared<CarDecalRecord>>& decals) {
    std::vector<std::vector<Shared<CarDecalRecord>>> designs;
    for (const Shared<CarDecalRecord>& decal : decals) {
        // Left out here because the code after it reads both without asking: IsWhite the colour,
        // and CaptureDecalSwatch the design's key.
        if (!decal->Decal() || !decal->Colour()) continue;
        // A group is made together with its first decal, so it is never empty and front() is
        // valid.
        const auto known = std::ranges::find_if(
            designs, [&](const auto& design) { return design.front()->Decal() == decal->Decal(); });
        (known == designs.end() ? designs.emplace_back() : *known).push_back(decal);
    }
    // Stable, so the order within the white ones and within the rest is kept: red, chalk 1, blue,
    // chalk 2 becomes chalk 1, chalk 2, red, blue. The front one is what CaptureDecalSwatch puts
    // on the car for the whole pictures.
    for (auto& design : designs)
        std::ranges::stable_partition(design, [](const auto& decal) { return IsWhite(*decal); });
    return designs;
}

// What a picture calls a record: its paint or colour.
template <class Item>
std::string GetEntryName(const Item& record) {
    std::string name;
    if constexpr (std::is_same_v<Item, CarPaintRecord>)
        name = record.PaintKey();
    else if (record.Colour())
        name = record.Colour()->Key();
    // Never empty, since ShowName takes an empty name as the order to hide the label.
    return name.empty() ? "UNDEFINED" : name;
}

}  // namespace

DESCRIBE(CarCustomisationCaptures, Component) {
    FIELDS(m_carCustomisationSwatchEditor, m_captureSizeWidth, m_captureSizeHeight, m_outputImageSizeWidth,
           m_outputImageSizeHeight, m_customisationCaptureCamera, m_wheelCustomisationCaptureCamera, m_UI,
           m_screenSizeError, m_colourNameCanvas);
    OPERATIONS(ToggleSwatchMode, CaptureThumbnail, CaptureColour, CaptureDecal, CaptureWhiteDecal,
               CaptureCaliperColour, CaptureWheelColour);
}

// SaveCapture uses this text as a folder name, so another wording sends the pictures to another
// folder.
std::string CarCustomisationCaptures::AsString(CaptureType type) {
    switch (type) {
        case CaptureType::BodyColours: return "Body Colours";
        case CaptureType::CaliperColours: return "Caliper Colours";
        case CaptureType::WheelColours: return "Wheel Colours";
        default: return NameOf(type);
    }
}

void CarCustomisationCaptures::OnCreate() {
    m_editor = Find<CarCustomisationEditor>();
    for (const Ref<Camera>& camera : m_editor->CaptureCameras()) CreateColourNameCameraCanvas(camera);
    CreateColourNameCameraCanvas(m_wheelCustomisationCaptureCamera);
}

void CarCustomisationCaptures::OnUpdate() {
    // Checked on each update, because the window can change its size while the tool is open.
    ShowWindowSizeError(m_screenSizeError, m_outputImageSizeWidth, m_outputImageSizeHeight);
}

// ---------------------------------------------------------------- the controls

void CarCustomisationCaptures::CaptureThumbnail() {
    if (!m_editor->IsInitialised() || IsCapturing()) return;
    // Has to come before the routine starts, which saves its files under the type set here.
    BeginCapture(CaptureType::Normal);
    m_capture = Start(CaptureThumbnailCoroutine());
}

void CarCustomisationCaptures::CaptureColour() {
    CaptureRecords(CaptureType::BodyColours, m_customisationCaptureCamera,
                   m_editor->Options().m_body_paints.AllRecords());
}
void CarCustomisationCaptures::CaptureCaliperColour() {
    CaptureRecords(CaptureType::CaliperColours, m_wheelCustomisationCaptureCamera,
                   m_editor->Options().m_caliper_colours.AllRecords());
}
void CarCustomisationCaptures::CaptureWheelColour() {
    CaptureRecords(CaptureType::WheelColours, m_wheelCustomisationCaptureCamera,
                   m_editor->Options().m_wheel_colours.AllRecords());
}

void CarCustomisationCaptures::CaptureDecal() {
    if (!m_editor->CanChangeLook() || IsCapturing()) return;
    BeginCapture(CaptureType::Decals);
    m_capture = Start(m_swatchEnabled ? CaptureDecalSwatch(m_editor->Options().m_decals)
                                      : CaptureDecals(m_editor->Options().m_decals, false));
}
void CarCustomisationCaptures::CaptureWhiteDecal() {
    if (!m_editor->CanChangeLook() || IsCapturing()) return;
    BeginCapture(CaptureType::Decals);
    m_capture = Start(CaptureDecals(m_editor->Options().m_decals, true));
}

// Only the look that can be changed takes other records.
template <class Item>
void CarCustomisationCaptures::CaptureRecords(CaptureType type, const Ref<Camera>& camera,
                                              Records<Item> records) {
    // The camera can be left unset in the scene; then nothing starts and the controls stay
    // visible.
    if (!m_editor->CanChangeLook() || IsCapturing() || !camera) return;
    BeginCapture(type);
    m_editor->SetCamera(camera);
    m_capture = Start(m_swatchEnabled ? CaptureRecordColourSwatch(std::move(records), camera)
                                      : CaptureRecordColour(std::move(records), camera));
}

void CarCustomisationCaptures::BeginCapture(CaptureType type) {
    SetActive(m_UI, false);
    ShowName("");
    // Other captures begin from a reset look, so that earlier choices don't show up beside the
    // record. A thumbnail shows the car as it is worn now.
    if (type != CaptureType::Normal) m_editor->ResetCustomisation();
    m_captureType = type;
}

// Goes back to the first camera but leaves the look alone: the record worn last stays on the car.
void CarCustomisationCaptures::EndCapture() {
    m_editor->SetCamera(0);
    SetActive(m_UI, true);
}

// ---------------------------------------------------------------- one picture for each angle or record

Routine CarCustomisationCaptures::CaptureThumbnailCoroutine() {
    const std::vector<Ref<Camera>>& cameras = m_editor->CaptureCameras();
    for (int i = 0; i < std::ssize(cameras); ++i) {
        m_editor->SetCamera(i);
        // Gives the new camera a frame to take over before the picture is taken.
        co_await NextFrame();
        co_await TakePicture(cameras[static_cast<size_t>(i)], std::to_string(i));
    }
    EndCapture();
}

// Takes the records and the camera by value: the routine goes on after the button's handler has
// returned, when a reference to its arguments would dangle.
template <class Item>
Routine CarCustomisationCaptures::CaptureRecordColour(Records<Item> records, Ref<Camera> camera) {
    for (size_t i = 0; i < records.size(); ++i) {
        co_await SetCarCustomisationRecord(records[i]);
        co_await TakePicture(camera, records[i]->Key());
    }
    EndCapture();
}

template <class Item>
Routine CarCustomisationCaptures::SetCarCustomisationRecord(Shared<Item> record) {
    constexpr float kSettlingTime = 0.1f;
    // A copy is changed and then worn, so the set in use isn't altered in place, and all parts but
    // one stay as they are.
    const Shared<CarCustomisationRecords> records = m_editor->Worn().Clone();
    // The type of the record picks the field at compile time. The last branch takes whatever is
    // left as a wheel colour, so a new type of record needs a branch of its own.
    if constexpr (std::is_same_v<Item, CarPaintRecord>)
        records->m_body_paint = record;
    else if constexpr (std::is_same_v<Item, CarDecalRecord>)
        records->m_decal = record;
    else if constexpr (std::is_same_v<Item, CarCaliperColourRecord>)
        records->m_caliper_colour = record;
    else
        records->m_wheel_colour = record;
    m_editor->Wear(records);
    ShowName(GetEntryName(*record));
    // The wait comes after both the look and the name have changed, so the picture shows the two
    // together.
    co_await Seconds(kSettlingTime);
}

// ---------------------------------------------------------------- decals

// Each in its colours from the angles that show the flanks, or only the white ones from all.
Routine CarCustomisationCaptures::CaptureDecals(Records<CarDecalRecord> decals, bool allAnglesInWhite) {
    for (size_t i = 0; i < decals.size(); ++i) {
        const Shared<CarDecalRecord> decal = decals[i];
        // The colour is tested first, because IsWhite reads it.
        if (!decal->Colour() || (allAnglesInWhite && !IsWhite(*decal))) continue;
        co_await SetCarCustomisationRecord(decal);
        co_await CaptureDecalCameraAngles(decal->Key(), !allAnglesInWhite);
    }
    EndCapture();
}

Routine CarCustomisationCaptures::CaptureDecalCameraAngles(std::string key, bool limitAngles) {
    constexpr int kFirst = 3, kEnd = 6;
    const std::vector<Ref<Camera>>& cameras = m_editor->CaptureCameras();
    const int count = static_cast<int>(cameras.size());
    // With 8 cameras the limit gives 3 to 5. With only 2 it gives first = 1 and end = 2, so the
    // last camera still takes one picture. With none, both are 0 and the loop doesn't run.
    const int first = limitAngles ? std::clamp(count - 1, 0, kFirst) : 0;
    const int end = limitAngles ? std::min(count, kEnd) : count;
    for (int i = first; i < end; ++i) {
        m_editor->SetCamera(i);
        co_await NextFrame();
        // Numbered from 0 whatever the first camera is: cameras 3, 4 and 5 give the endings _0, _1
        // and _2.
        co_await TakePicture(cameras[static_cast<size_t>(i)], Format("{0}_{1}", key, i - first));
    }
}

// ---------------------------------------------------------------- swatches

// The car in its factory's record, then sheets of them all.
template <class Item>
Routine CarCustomisationCaptures::CaptureRecordColourSwatch(Records<Item> records, Ref<Camera> camera) {
    // Without a factory record there are neither pictures nor sheets, but EndCapture still runs
    // and brings the controls back.
    if (const Shared<Item> factory = CarCustomisationRecordUtils::FactoryRecord(records)) {
        co_await SetCarCustomisationRecord(factory);
        co_await TakePicture(camera, factory->Key());
        co_await CaptureSwatches(std::move(records), "");
    }
    EndCapture();
}

Routine CarCustomisationCaptures::CaptureDecalSwatch(Records<CarDecalRecord> decals) {
    const std::vector<Records<CarDecalRecord>> designs = ByDesign(decals);
    for (size_t i = 0; i < designs.size(); ++i) {
        const std::string design = designs[i].front()->Decal()->Key();
        co_await SetCarCustomisationRecord(designs[i].front());
        // All angles here, and the files carry the design's key, not that of the decal worn.
        co_await CaptureDecalCameraAngles(design, false);
        // The group is handed over by value, as CaptureSwatches may remove records from its own.
        co_await CaptureSwatches(designs[i], design);
    }
    EndCapture();
}

template <class Item>
Routine CarCustomisationCaptures::CaptureSwatches(Records<Item> records, std::string design) {
    // Without the swatch editor only the sheets are missing; the whole pictures have been taken by
    // then.
    if (!m_carCustomisationSwatchEditor) co_return;
    CarCustomisationSwatchEditor& sheets = *m_carCustomisationSwatchEditor;
    // Removed before StartCapture, which is told how many swatches to expect.
    if (!sheets.IncludeFactoryColour())
        std::erase_if(records, [](const Shared<Item>& record) { return record->Factory(); });
    sheets.StartCapture(m_editor->GetCarName(), m_captureType, design, static_cast<int>(records.size()));
    for (size_t i = 0; i < records.size(); ++i) {
        co_await SetCarCustomisationRecord(records[i]);
        co_await sheets.AddSwatch(m_editor->Car()->Visuals, GetEntryName(*records[i]), records[i]->Factory());
        // A sheet is taken when it is full or when the records run out. With 10 records and room
        // for 4, that is after the 4th, the 8th and the 10th, the last one partly filled.
        if (!sheets.IsSheetFull() && i + 1 < records.size()) continue;
        // Read before the wait below, so that the name belongs to the sheet about to be taken.
        const std::string suffix = sheets.FileSuffix();
        const auto [width, height] = SizeToDraw(m_captureSizeWidth, m_captureSizeHeight);
        if (const std::optional<Pixels> sheet = co_await sheets.TakeSheet(width, height))
            SaveCapture(*sheet, suffix);
    }
}

// ---------------------------------------------------------------- the files

Routine CarCustomisationCaptures::TakePicture(Ref<Camera> camera, std::string suffix) {
    const auto [width, height] = SizeToDraw(m_captureSizeWidth, m_captureSizeHeight);
    // If no picture comes back, no file is written and the capture goes on with the next one.
    if (const std::optional<Pixels> picture = co_await Photograph(camera, width, height))
        SaveCapture(*picture, suffix);
}

void CarCustomisationCaptures::SaveCapture(const Pixels& picture, const std::string& suffix) const {
    const std::string car = m_editor->GetCarName();
    // A wheel colour lands below the capture directory in the car's folder, under "Wheel Colours".
    // Only the suffix tells the files of one folder apart, so it has to differ from picture to
    // picture.
    const std::string path =
        Format("{0}/{1}/{2}/{3}/", DesktopFolder(), kCaptureDirectory, car, AsString(m_captureType)) +
        Format(kCarPanelFilenameFormat, car, suffix);
    Debug::Log("Writing default car image capture: {0}", path);
    // The picture is taken at the capture size and brought to the output width only here.
    WritePng(path, CarImageCapture::DownsampleCaptureTexture(picture, m_outputImageSizeWidth));
}

// Only captures show it, over the camera's whole view.
void CarCustomisationCaptures::CreateColourNameCameraCanvas(const Ref<Camera>& camera) {
    // With no canvas set, the captures work the same but carry no names.
    if (!camera || !m_colourNameCanvas.Get()) return;
    const Ref<Node> canvas = Instantiate(*m_colourNameCanvas.Get());
    CoverCapturesOf(camera, canvas);
    m_colourNames.push_back(canvas->FindInChildren<Label>());
    ShowName("");
}

void CarCustomisationCaptures::ShowName(const std::string& name) const {
    for (const Ref<Label>& label : m_colourNames) {
        SetText(label, name);
        // The label's parent is switched, so whatever surrounds the name goes with it. All
        // cameras' labels change together, whichever camera takes the picture.
        if (label) SetActive(label->GetNode()->Parent(), !name.empty());
    }
}

}  // namespace torvex::game
