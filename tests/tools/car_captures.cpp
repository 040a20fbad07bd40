// The tools that photograph cars. Their pictures are small here.
#include <filesystem>
#include <regex>
#include <set>

#include "core/files.h"
#include "core/png.h"
#include "engine/app/arguments.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/uikit/label.h"
#include "game/cameras/car_image_capture.h"
#include "game/car_body/car_visuals.h"
#include "game/driving/cars.h"
#include "game/scenery/device_quality.h"
#include "platform/scripted_server.h"
#include "tools/car_customisation_captures.h"
#include "tools/car_image_camera_override_editor.h"
#include "tools/car_screenshot_tool.h"

namespace torvex::game {
namespace {

namespace fs = std::filesystem;

// Sets a field by its name, which also reaches those the class keeps to itself. The cast gives the
// address of the whole object, not of its Component part, to match the type that GetType()
// reports. The field has to exist.
void SetField(Component& component, const char* name, const Value& value) {
    void* owner = dynamic_cast<void*>(&component);
    const Field* field = component.GetType().FindField(name, &owner);
    field->SetValue(owner, value);
}

// Gives the tools a window, a renderer and a folder of their own, and reads back the pictures they
// leave there.
class CarCaptures : public ScriptedServer {
protected:
    CarCaptures() {
        Window::Open("Tests", 320, 180);
        Renderer::Start();
        // Tools that save to the desktop end up in the test's folder.
        setenv("XDG_DESKTOP_DIR", m_folder.c_str(), 1);
        Arguments::Set(static_cast<int>(m_arguments.size()), m_arguments.data());
    }
    // Takes things down in reverse: the scene before the renderer that draws it, and the renderer
    // before its window. Both quality settings belong to the whole program, so they are put back
    // for later tests.
    ~CarCaptures() override {
        unsetenv("XDG_DESKTOP_DIR");
        EndScene();
        Renderer::Stop();
        Window::Close();
        DeviceQuality::SetQuality(m_quality);
        Quality::SetLevel(m_level);
        fs::remove_all(m_folder);
    }
    // Loads a scene and runs the game until its tool exists. The result is null if the tool does
    // not turn up in time.
    template <class Tool>
    Ref<Tool> Open(const char* scene) {
        Scenes::Load(scene);
        RunUntil([] { return First<Tool>() != nullptr; });
        return First<Tool>();
    }
    // All that were written, by their paths. Their dates become "#".
    std::map<std::string, Pixels> Pictures() const {
        std::map<std::string, Pixels> pictures;
        for (const auto& file : fs::recursive_directory_iterator(m_folder)) {
            if (file.path().extension() != ".png") continue;
            // Matches a year that begins with 20 and then five times one character and two digits,
            // so a full date and time becomes a single "#". Files that differ only in their dates
            // would fall together under one name.
            static const std::regex kDate("20[0-9]{2}(.[0-9]{2}){5}");
            const std::string name =
                std::regex_replace(fs::relative(file.path(), m_folder).string(), kDate, "#");
            pictures[name] = ReadPng(*ReadFile(file.path().string()));
        }
        return pictures;
    }
    // The map is sorted by path, so this text is the same whatever order the files were written
    // in.
    static std::string NamesOf(const std::map<std::string, Pixels>& pictures) {
        std::string names;
        for (const auto& [name, picture] : pictures) names += name + "\n";
        return names;
    }

    // Members are set before the constructor's body runs, so these two hold the values from before
    // the test.
    const DeviceQuality::Quality m_quality = DeviceQuality::GetQuality();
    const int m_level = Quality::Level();
    // A random name keeps test programs that run at the same time out of each other's folders.
    const std::string m_folder =
        (fs::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string();
    // These own the text that m_arguments points into. They have to stay declared before it and
    // after m_folder, and must not change afterwards.
    std::string m_words[5] = {"tests", "--server", Address(), "--into", m_folder};
    std::vector<char*> m_arguments{m_words[0].data(), m_words[1].data(), m_words[2].data(), m_words[3].data(),
                                   m_words[4].data()};
};

TEST_F(CarCaptures, AScenesCarsArePhotographedTogetherAndOneByOne) {
    const Ref<CarScreenshotTool> tool = Open<CarScreenshotTool>("CarScreenshots");
    Quality::SetLevel(0);
    SetField(*tool, "m_screenshotDirectory", m_folder + "/");
    SetField(*tool, "m_screenshotWidth", 160);
    SetField(*tool, "m_screenshotHeight", 84);
    const Ref<Camera> camera = Camera::Main();
    // Kept to show at the end that the tool gives the camera back as it found it.
    const uint32_t mask = camera->Mask();
    const auto isDone = [&] { return !tool->CaptureInProgress(); };

    tool->CaptureScreenshotsGroup();
    tool->CaptureScreenshotsIndividually();  // refused: the first one still runs
    ASSERT_TRUE(RunUntil(isDone));
    const std::map<std::string, Pixels> together = Pictures();
    // Two folders, Front and Low, each with the whole view, the background and the cars alone. The
    // refused call has added nothing.
    EXPECT_EQ(NamesOf(together),
              "#_Front/#_All.png\n#_Front/#_Background.png\n#_Front/#_Car.png\n"
              "#_Low/#_All.png\n#_Low/#_Background.png\n#_Low/#_Car.png\n");
    const Pixels& all = together.at("#_Front/#_All.png");
    const Pixels& alone = together.at("#_Front/#_Car.png");
    EXPECT_EQ(std::pair(all.width, all.height), std::pair(160, 84));
    // Byte 3 is the opacity. The corner is covered in the whole view and clear in the picture of
    // the cars alone, while a point near the middle lies on a car.
    EXPECT_EQ(all.At(2, 2)[3], 255);
    EXPECT_EQ(alone.At(2, 2)[3], 0) << "nothing stands behind the cars";
    EXPECT_GT(alone.At(80, 50)[3], 250);
    EXPECT_EQ(camera->Mask(), mask);
    EXPECT_EQ(camera->m_background, Camera::Background::Sky);

    // Clears the first set away, so that the count below is of the new pictures only.
    fs::remove_all(m_folder);
    tool->CaptureScreenshotsIndividually();
    ASSERT_TRUE(RunUntil(isDone));
    const std::map<std::string, Pixels> single = Pictures();
    // That makes 14: in each of the two folders one picture for all, and two for each of the three
    // cars.
    EXPECT_EQ(single.size(), 2 * (1 + 3 * 2u));
    EXPECT_TRUE(single.contains("#_Low/#_Halden_Coupe_Car.png")) << NamesOf(single);
}

TEST_F(CarCaptures, TheMenusCameraStandsWhereTheDeveloperLeftIt) {
    const auto editor = Open<CarImageCameraOverrideEditor>("CarImageCameraOverrides");
    ASSERT_TRUE(RunUntil([&] { return editor->IsInitialised(); }));
    Quality::SetLevel(0);
    // Small sizes keep the test quick, and each kind of picture can be told by its own.
    SetField(*editor, "m_captureSize", 256);
    SetField(*editor, "m_factoryPanelSize", 128);
    SetField(*editor, "m_factoryThumbnailSize", 32);
    SetField(*editor, "m_customizationThumbnailSize", 32);
    editor->TakeDisassembledCarClicked(true);
    editor->NextCarClicked();
    const std::string name = All<CarController>().back()->CarData->PrefabName;
    // Plays the developer who changes the view by hand. The value has to come back from the saved
    // table.
    Camera::Main()->m_fieldOfView = 31;
    editor->CaptureCarClicked();
    editor->NextCarClicked();  // refused: the pictures would be of both

    const std::string table = m_folder + "/data/CarImageCameraOverrides.json";
    // The table is written by the capture while the game runs, so its file is what to wait for.
    ASSERT_TRUE(RunUntil([&] { return fs::exists(table); }));
    const auto overrides = CarImageCameraOverrides::FromFile(table);
    ASSERT_TRUE(overrides->GetByPrefabName(name)) << name;
    EXPECT_EQ(overrides->GetByPrefabName(name)->CameraFieldOfView(), 31);
    EXPECT_NEAR(overrides->GetByPrefabName(name)->CameraLocalEulerAngles().y, 218, 0.1f);

    const std::map<std::string, Pixels> pictures = Pictures();
    const std::string path = "textures/cars/" + name;
    EXPECT_EQ(NamesOf(pictures), path + "_Customisation_Body.png\n" + path + "_Customisation_Wheels.png\n" +
                                     path + "_Panel.png\n" + path + "_Thumb.png\n");
    const Pixels& panel = pictures.at(path + "_Panel.png");
    ASSERT_EQ(panel.width, 128);
    // The middle of the panel lies on the car and is opaque, the top edge is clear.
    EXPECT_EQ(panel.At(64, 64)[3], 255);
    EXPECT_EQ(panel.At(64, 2)[3], 0);
    const Pixels& body = pictures.at(path + "_Customisation_Body.png");
    // The middle of a 32 pixel thumbnail. The body is shown without colour, so red, green and blue
    // are equal.
    const uint8_t* const grey = body.At(16, 16);
    EXPECT_TRUE(grey[0] == grey[1] && grey[1] == grey[2] && grey[3] == 255);
}

// Opens the customisation scene on top of the base fixture, whose constructor has started the
// renderer by then.
class CustomisationEditor : public CarCaptures {
protected:
    CustomisationEditor() {
        m_editor = Open<CarCustomisationEditor>("CarCustomisationEditor");
        m_captures = m_editor->Find<CarCustomisationCaptures>();
        RunUntil([&] { return m_editor->IsInitialised(); });
        Quality::SetLevel(0);
        // Captures are made at 320 by 200 and saved at half that, 160 by 100, which keeps the
        // proportions.
        for (const auto& [field, size] : {std::pair("m_captureSizeWidth", 320),
                                          {"m_captureSizeHeight", 200},
                                          {"m_outputImageSizeWidth", 160},
                                          {"m_outputImageSizeHeight", 100}})
            SetField(*m_captures, field, size);
    }
    // What the panel says of a look.
    std::string TextOf(const char* stepper) const {
        return m_editor->GetNode()
            ->FindNode("Screen/Look/" + std::string(stepper) + "/Text")
            ->Find<Label>()
            ->GetText();
    }
    Ref<CarCustomisationEditor> m_editor;
    Ref<CarCustomisationCaptures> m_captures;
};

TEST_F(CustomisationEditor, StepsThroughLooksUpToTheirEnds) {
    m_editor->ResetCustomisation();
    const std::string factory = TextOf("Colour");
    EXPECT_NE(factory, "Colour: None");
    std::set<std::string> paints;
    // Sixty steps are more than there are colours, and stepping stops at the ends. Going back this
    // often reaches the first colour from wherever the car began, and going on as often reaches
    // the last.
    for (int i = 0; i < 60; ++i) {
        m_editor->PreviousColour();
        paints.insert(TextOf("Colour"));
    }
    const std::string first = TextOf("Colour");
    for (int i = 0; i < 60; ++i) {
        m_editor->NextColour();
        paints.insert(TextOf("Colour"));
    }
    EXPECT_GT(paints.size(), 10u);
    const std::string last = TextOf("Colour");
    // One step past the end has to change nothing, which also proves that the sixty steps got
    // there.
    m_editor->NextColour();
    EXPECT_EQ(TextOf("Colour"), last);
    EXPECT_NE(first, last);
    EXPECT_EQ(First<CarController>()->Visuals->Variant->DefaultColorProperties.Name.empty(), false);

    const std::string car = First<CarController>()->CarData->PrefabName;
    const Node& node = *First<CarController>()->GetNode();
    // Looks the car up at each call, and gives the height of its first wheel in the world.
    const auto wheelHeight = [] {
        return First<CarController>()->Physics->WheelColliders[0]->GetNode()->Position().y;
    };
    // Both heights are read before the change. Raising the ride by 0.05 has to lift the car's node
    // by that much and leave the wheels where they were.
    const float height = node.Position().y, wheels = wheelHeight();
    m_editor->SetRideHeight(0.05f);
    EXPECT_NEAR(node.Position().y, height + 0.05f, 1e-3f);
    EXPECT_NEAR(wheelHeight(), wheels, 1e-3f) << "only the body rises";

    m_editor->PrevCar();
    EXPECT_EQ(First<CarController>()->CarData->PrefabName, car) << "it is the first one";
    m_editor->NextVariant();
    // The variant's car is looked at only after a frame has passed.
    App::RunFrame();
    EXPECT_NE(First<CarController>()->CarVariant(), "");
    EXPECT_FALSE(m_editor->GetNode()->FindNode("Screen/Look")->IsActive()) << "that look is as it is";
    // A variant has a fixed look, so there are no colours to photograph and the capture does not
    // start.
    m_captures->CaptureColour();
    EXPECT_FALSE(m_captures->IsCapturing());
}

TEST_F(CustomisationEditor, PhotographsEachLookOrSheetsOfThem) {
    const std::string car = First<CarController>()->CarData->PrefabName;
    const std::string folder = "Snapshots/" + car + "/", file = car + "_Customisation_";
    const auto isDone = [&] { return !m_captures->IsCapturing(); };
    m_captures->CaptureThumbnail();
    // The panel is hidden as soon as a capture begins, to keep it out of the pictures, and is back
    // once the captures are done.
    EXPECT_FALSE(m_editor->GetNode()->FindNode("Screen")->IsActive());
    ASSERT_TRUE(RunUntil(isDone));
    // From here on colours are put together on sheets instead of getting a picture each.
    m_captures->ToggleSwatchMode(true);
    m_captures->CaptureColour();
    ASSERT_TRUE(RunUntil(isDone));
    EXPECT_TRUE(m_editor->GetNode()->FindNode("Screen")->IsActive());

    const std::map<std::string, Pixels> pictures = Pictures();
    for (int angle = 0; angle < 6; ++angle)
        EXPECT_TRUE(pictures.contains(folder + "Normal/" + file + std::to_string(angle) + ".png")) << angle;
    int sheets = 0;
    for (const auto& [name, picture] : pictures) {
        // Every picture has the output size, not the larger one it was captured at.
        EXPECT_EQ(std::pair(picture.width, picture.height), std::pair(160, 100)) << name;
        // Adds 1 for each name that is a sheet and 0 for the others.
        sheets += name.starts_with(folder + "Body Colours/" + file + " - Swatch ");
    }
    EXPECT_GE(sheets, 2) << NamesOf(pictures);
    // Six angles from the thumbnail capture, the sheets, and one picture more. Anything else in
    // the folder would break the sum.
    EXPECT_EQ(std::ssize(pictures), 6 + 1 + sheets) << "and the car in its own paint";
}

}  // namespace
}  // namespace torvex::game
