// Pictures of cars, and their images in the hub's floor.
#include <filesystem>
#include <set>

#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/camera/camera_blender.h"
#include "engine/object/scene.h"
#include "engine/render/capture.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/store/data_folder.h"
#include "game/base/database_asset_manager.h"
#include "game/car_body/car_visuals.h"
#include "game/customisation/car_customisation.h"
#include "game/data/wire/user_car.h"
#include "game/driving/cars.h"
#include "game/hub/car_image_capture_load_queue.h"
#include "game/hub/hub.h"
#include "game/scenery/realtime_reflection.h"
#include "tools/showroom.h"

namespace torvex::game {
namespace {

namespace fs = std::filesystem;

// The player's car in the hub, on a device of high quality.
struct HubOnScreen {
    // The window must be open before the renderer starts, and camera and light are there before
    // the showroom puts the car into the hub.
    HubOnScreen(int width, int height) {
        Window::Open("Tests", width, height);
        Renderer::Start();
        DeviceQuality::SetQuality(DeviceQuality::Quality::High);
        Node::Make("Lighting")->Add<SceneLighting>()->environment = "Garage";
        Node::Make("Camera")->Add<Camera>()->GetNode()->Add<CameraBlender>();
        car = Node::Make("Showroom")->Add<Showroom>()->Open("Hub", "Halden_Coupe");
    }
    ~HubOnScreen() {
        // The scene goes first, while the renderer that its objects draw with is still running;
        // then everything else is taken down in the reverse order of the constructor.
        EndScene();
        Renderer::Stop();
        Window::Close();
        DeviceQuality::SetQuality(quality);
        Quality::SetLevel(level);
    }
    // Members are initialised before the constructor's body sets the quality to High, so this
    // holds the former value, which the destructor puts back. The same goes for the level.
    const DeviceQuality::Quality quality = DeviceQuality::GetQuality();
    const int level = Quality::Level();
    Ref<CarController> car;
};

// The hub is a member, so it stands before SetUp runs and until after TearDown. A test asks
// m_capture for a picture, lets frames pass and looks at the files, the events or the pixels.
class CarPictures : public testing::Test {
protected:
    void SetUp() override {
        // A new name each time keeps the files of one test from being counted in another, and lets
        // TearDown delete the folder whole.
        SetDataFolder((fs::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
        const std::string text =
            "template: CarImageCapture\nset: {CarImageCapture: {m_carCaptureSize: 256, m_carPanelOutputSize: "
            "128, m_carThumbnailOutputSize: 32}}";
        m_capture = Instantiate(*Template::FromYaml(ParseYaml(text, "Small"), "Small", LogContentError))
                        ->Find<CarImageCapture>();
    }
    void TearDown() override { fs::remove_all(DataFolder()); }

    // A picture is not ready in the frame that asks for it. Four frames are enough for one of a
    // car that is already loaded.
    static void Wait(int frames = 4) {
        for (int i = 0; i < frames; ++i) App::RunFrame();
    }
    // The names of all files, with "ID" for the car's.
    std::string Files() const {
        // The set sorts the names, as a directory is listed in no fixed order. The text of a Guid
        // has 36 characters, so cutting these off turns the name of a panel into "ID_Panel.png".
        // Files that are not PNGs are left out before the cut, which would throw on a shorter
        // name.
        std::set<std::string> files;
        for (const auto& file : fs::recursive_directory_iterator(DataFolder()))
            if (file.is_regular_file() && file.path().extension() == ".png")
                files.insert(file.path().parent_path().filename().string() + "/ID" +
                             file.path().filename().string().substr(36));
        std::string all;
        for (const std::string& file : files) all += file + " ";
        return all;
    }
    // The car must cover the middle with full opacity, while the outermost row has an alpha of 0
    // throughout. A failed ASSERT leaves this function only, and the test goes on.
    static void ExpectACar(const Pixels& picture, int size) {
        ASSERT_EQ(picture.width, size);
        EXPECT_EQ(picture.At(size / 2, size / 2)[3], 255);
        for (int i = 0; i < size; ++i) EXPECT_EQ(picture.At(i, 0)[3], 0) << "nothing stands behind it";
    }

    HubOnScreen m_hub{160, 90};
    Ref<CarImageCapture> m_capture;
    // Has to stay below m_hub, since members are initialised in the order of their declaration and
    // this one reads the car from the hub.
    const Guid m_id = Hub::Get()->HeroCars().at(0).m_userCar->userCarId;
};

TEST_F(CarPictures, ThePlayersCarIsStoredThenAnnouncedAndGoesWithTheCar) {
    // Each entry notes which files existed when the event came. The panel is announced while the
    // thumbnail is not there yet, so an event sent before its own file was written would show up
    // here.
    std::vector<std::string> announced;
    const auto listener = EventRouter::Global().Subscribe(
        {m_capture.Get(),
         [&](const Value& name) { announced.push_back(name.As<std::string>().substr(36) + ": " + Files()); }},
        std::vector<EventCode>{GameUIEventCode::CarCaptureSaved});
    m_capture->StartSavedToDiscCapture(m_id, m_hub.car);
    Wait();
    EXPECT_EQ(announced, (std::vector<std::string>{"_Panel: Panels/ID_Panel.png ",
                                                   "_Thumb: Panels/ID_Panel.png Thumbnails/ID_Thumb.png "}));
    ExpectACar(ReadPng(*ReadFile(DataFolder() + "/Panels/" + m_id.ToString() + "_Panel.png")), 128);
    ExpectACar(ReadPng(*ReadFile(DataFolder() + "/Thumbnails/" + m_id.ToString() + "_Thumb.png")), 32);

    const auto sold = Make<UserCar>();
    sold->userCarId = m_id;
    EventRouter::Route(GameEventCode::UserCar_CarRemoved, sold);
    EXPECT_EQ(Files(), "");

    sold->carId = CarDatabase::GetByPrefabName("Halden_Coupe")->Guid;
    Hub::Get()->SetupWithCars({sold});  // it has left the hub too
    // The hub has made a new controller for the car, so the old reference must not be used for the
    // next picture.
    m_hub.car = Hub::Get()->HeroCars().at(0).m_carController;
    // A stranger in the folder: the reset may delete the pictures but not the folder with all that
    // is in it.
    ReplaceFile(DataFolder() + "/Panels/notes.txt", "");
    m_capture->StartSavedToDiscCapture(m_id, m_hub.car);
    Wait();
    EventRouter::Route(GameEventCode::Save_Reset);
    EXPECT_EQ(Files(), "");
    EXPECT_TRUE(fs::exists(DataFolder() + "/Panels/notes.txt"));

    announced.clear();
    fs::remove_all(DataFolder() + "/Panels");
    // With a file by that name the folder cannot be made, so the panel cannot be stored. It must
    // then not be announced, and the thumbnail must still come through.
    ReplaceFile(DataFolder() + "/Panels", "a file is in the folder's way");
    m_capture->StartSavedToDiscCapture(m_id, m_hub.car);
    Wait();
    EXPECT_EQ(announced, std::vector<std::string>{"_Thumb: Thumbnails/ID_Thumb.png "});
}

TEST_F(CarPictures, ASecondRequestIsDroppedAndACarThatGoesHasNoPicture) {
    std::string answers;
    const auto ask = [&] {
        EventRouter::Route(
            GameEventCode::Car_CaptureRuntimePanel,
            Make<CarImageCapture::RuntimeImagePayload>(m_hub.car, [&](const Shared<Texture>& picture) {
                answers += picture ? "picture " : "none ";
            }));
    };
    // Both requests fall into the same frame. The second gets no answer at all, not even an empty
    // one, so the text holds "picture " once.
    ask();
    ask();
    Wait();
    EXPECT_EQ(answers, "picture ");
    ask();
    // The car goes after the request but before a frame could draw it. The caller still gets an
    // answer, an empty one, and the capture must be free for the next request.
    DestroyNow(m_hub.car->GetNode());
    Wait();
    EXPECT_EQ(answers, "picture none ");
    EXPECT_FALSE(m_capture->IsBusy());
}

TEST_F(CarPictures, ARivalFarFromThePlayerIsPhotographedInFullDetail) {
    std::vector<std::vector<uint8_t>> pictures;
    const CarVisuals& looks = *m_hub.car->Visuals;
    // Simpler looks at a distance are for rivals, so the player's car has to pass for one here.
    m_hub.car->Visuals->PlayerType = CarController::ePlayerType::AI;
    Wait();
    // Left on, the blender would move the camera back from the place the test gives it.
    Camera::Main()->Find<CameraBlender>()->SetEnabled(false);
    for (const bool isFar : {false, true}) {
        if (isFar) Camera::Main()->GetNode()->SetPosition({0, 0, 500});
        Wait();
        EventRouter::Route(
            GameEventCode::Car_CaptureRuntimePanel,
            Make<CarImageCapture::RuntimeImagePayload>(m_hub.car, [&](const Shared<Texture>& picture) {
                pictures.push_back(picture->GetPixels().rgba);
            }));
        Wait();
        // The picture needs the full detail, but this must last no longer than the picture:
        // afterwards the distant look and the hidden wheels are back for the camera that is far
        // away.
        EXPECT_EQ(looks.DistantLook->IsActive(), isFar);
        EXPECT_EQ(looks.WheelMeshRenderers[0]->m_isOccluded, isFar);
    }
    ASSERT_EQ(pictures.size(), 2u);
    EXPECT_TRUE(pictures[0] == pictures[1]);
}

TEST_F(CarPictures, BenchmarkOfThreeOpponents) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    int pictures = 0;
    double longest = 0;
    const Stopwatch watch;
    for (const char* model : {"Pip_City", "Crestline_Trail", "Pip_City"}) {
        const Shared<CarData> car = CarDatabase::GetByPrefabName(model);
        m_capture->Find<CarImageCaptureLoadQueue>()->Queue(
            car, CarVariant::Load(car->BaseVariantName), ImageSize::Panel,
            [&](const Shared<Texture>& picture) { pictures += picture != nullptr; });
    }
    // The limit of 600 frames ends the loop when a picture never comes, and the count below then
    // fails.
    for (int i = 0; i < 600 && pictures < 3; ++i) {
        const Stopwatch frame;
        App::RunFrame();
        // Pictures are taken while the player looks at the hub, so the worst single frame matters
        // as well as the total.
        longest = std::max(longest, frame.Seconds());
    }
    EXPECT_EQ(pictures, 3);
    std::printf("three opponents' pictures %.0f ms, longest frame %.1f ms\n", watch.Seconds() * 1e3,
                longest * 1e3);
}

// The queue loads each car, photographs it and removes it again, one after the other. Meanwhile
// the player's own car is out of the way and must come back afterwards, but only if the hub was
// showing it before.
TEST_F(CarPictures, OpponentsArePhotographedInTurnWithoutAFile) {
    std::vector<Shared<Texture>> pictures;
    const auto queue = [&](const char* model, ImageSize size) {
        const Shared<CarData> car = CarDatabase::GetByPrefabName(model);
        m_capture->Find<CarImageCaptureLoadQueue>()->Queue(
            car, CarVariant::Load(car->BaseVariantName), size,
            [&](const Shared<Texture>& picture) { pictures.push_back(picture); });
    };
    queue("Pip_City", ImageSize::Panel);
    queue("Crestline_Trail", ImageSize::Thumb);
    for (int i = 0; i < 200 && pictures.size() < 2; ++i) App::RunFrame();
    ASSERT_EQ(pictures.size(), 2u);
    ExpectACar(pictures[0]->GetPixels(), 128);
    ExpectACar(pictures[1]->GetPixels(), 32);
    EXPECT_EQ(pictures[1]->Name(), "Crestline_Trail__Factory_Thumb");
    EXPECT_EQ(Files(), "");
    Wait();
    // Counts inactive cars too, so an opponent that was merely hidden and not removed would be
    // found.
    EXPECT_EQ(All<CarController>(Inactive::Too).size(), 1u);
    EXPECT_TRUE(m_hub.car->GetNode()->IsActive()) << "the player sees his garage again";

    Hub::Get()->Setup(false);  // he is on the map
    queue("Pip_City", ImageSize::Thumb);
    for (int i = 0; i < 200 && pictures.size() < 3; ++i) App::RunFrame();
    Wait();
    EXPECT_TRUE(pictures.back());
    EXPECT_FALSE(m_hub.car->GetNode()->IsActive()) << "the garage stays away";

    const CaughtLog log;
    for (int i = 0; i < 2; ++i) queue("Pip_City", ImageSize::Panel);
    // One frame gets the work on the first request going, so the hub disappears in the middle of
    // it while the second still waits. Both callers must be answered all the same, which makes 5
    // pictures or empty answers.
    App::RunFrame();
    DestroyNow(Hub::Get()->GetNode());  // he goes on to a race
    for (int i = 0; i < 200 && pictures.size() < 5; ++i) App::RunFrame();
    // No frame runs before the count is checked, so without a hub the answer has to come from
    // within the call itself.
    queue("Pip_City", ImageSize::Panel);
    ASSERT_EQ(pictures.size(), 6u);
    EXPECT_EQ(pictures.back(), nullptr) << "no hub, no picture";
    EXPECT_EQ(log.errors, 0);
}

// Each model in the database needs an entry for the camera and both sizes of its image; PathOf
// gives an empty text for an image that is not there.
TEST(BuiltInPictures, EveryModelHasThemAndAPlaceForTheCamera) {
    DatabaseAssetManager::Initialise();
    const auto overrides = Resources::Load<CarImageCameraOverrides>("CarImageCameraOverrides");
    for (const Shared<CarData>& car : CarDatabase::All()) {
        EXPECT_TRUE(overrides->GetByPrefabName(car->PrefabName)) << car->PrefabName;
        for (const char* size : {"_Panel", "_Thumb"})
            EXPECT_NE(Resources::PathOf("textures", car->ImageName + size), "") << car->ImageName;
    }
}

// ---------------------------------------------------------------- the floor

TEST(HubFloor, ShowsTheYellowCarUntilItIsSwitchedOff) {
    const HubOnScreen hub(320, 180);
    // Measures how yellow the floor is at one spot by the car: yellow has much red and little
    // blue, so the difference of the two grows with it.
    const auto yellowBelowTheDoor = [&] {
        for (int i = 0; i < 3; ++i) App::RunFrame();
        const auto picture = CaptureWindow();
        while (!picture.IsReady()) App::RunFrame();
        const Vector3 spot =
            Camera::Main()->ToScreen(hub.car->GetNode()->Parent()->ToWorld({0.85f, -0.55f, 0}));
        // The screen counts its rows from the bottom and the picture from the top. With 180 rows,
        // y = 0 becomes row 179; the number has to follow the height of the window above.
        const uint8_t* pixel = picture.Get()->At(ToInt32(spot.x), 179 - ToInt32(spot.y));
        return pixel[0] - pixel[2];
    };
    const int mirrored = yellowBelowTheDoor();
    First<RealtimeReflection>()->SetEnabled(false);
    // Without some movement the earlier picture would be shown again, mirror and all, and the two
    // measurements would be equal.
    Hub::Get()->DefaultCamera()->ZoomFactor = 0.99f;  // a picture in which nothing moves is kept
    EXPECT_GT(mirrored - yellowBelowTheDoor(), 5);    // the slabs are a little warm themselves
}

TEST(HubFloor, BenchmarkOfTheMirror) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const HubOnScreen hub(1280, 720);
    Quality::SetLevel(2);
    for (const bool mirrors : {true, false}) {
        First<RealtimeReflection>(Inactive::Too)->SetEnabled(mirrors);
        for (int i = 0; i < 25; ++i) {
            // The first five frames, in which the change still settles, are thrown away by taking
            // their figures, so the result covers the 20 frames that follow.
            if (i == 5) Renderer::TakeStats();
            App::RunFrame();
        }
        const Renderer::Stats figures = Renderer::TakeStats();
        std::printf("the hub %s its mirror: %.1f ms a picture, %.2f ms of that on our thread\n",
                    mirrors ? "with" : "without", figures.milliseconds, figures.ourMilliseconds);
    }
}

}  // namespace
}  // namespace torvex::game
