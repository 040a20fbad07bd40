// Ten cars at many places of a track: how long a picture takes at each quality, and what is in it.
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "engine/object/scene.h"
#include "engine/object/spline_path.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/car_body/car_visuals.h"
#include "game/scenery/place_lighting.h"
#include "game/scenery/shader_lods.h"
#include "thread_times.h"

namespace torvex {
namespace {

constexpr int kCars = 10;
constexpr float kBehind = 5.4f, kAbove = 2.1f;  // metres from the player's car to the camera

// Content tells which cars there are: those with a coarsest level.
std::vector<std::string> CarNames() {
    std::vector<std::string> names;
    for (const std::string& name : Resources::Names("templates"))
        if (name.ends_with("_LOD2")) names.push_back(name.substr(0, name.size() - 5));
    return names;
}

class Pack {
public:
    explicit Pack(const Spline& course) : m_course(course) {
        const std::vector<std::string> names = CarNames();
        for (int i = 0; i < kCars; ++i)
            m_cars.push_back(Instantiate(names[static_cast<size_t>(i) % names.size()] + "__Rival1"));
        // With the detail that they have in a race: player and rival first, the others mostly a level coarser.
        for (size_t i = 0; i < m_cars.size(); ++i)
            m_cars[i]->Find<game::CarVisuals>()->SetLod(
                std::min(game::ShaderLods::Lod() + (i > 1 && Quality::Level() < 3), 2));
    }

    // The player's car at a distance along the course, the others ahead of it and beside each other.
    void Place(float distance, Camera& camera) {
        for (int i = 0; i < kCars; ++i) {
            const auto at = m_course.At(m_course.TF(distance + static_cast<float>(i) * 6.5f));
            m_cars[static_cast<size_t>(i)]->SetWorldPose(
                {at.position + at.right * (i % 2 ? 2.2f : -2.2f), at.Rotation()});
        }
        const Pose player = m_cars[0]->WorldPose();
        camera.GetNode()->SetWorldPose({player.position + player.rotation * Vector3(0, kAbove, -kBehind),
                                        player.rotation * FromEuler({7, 0, 0})});
    }

private:
    const Spline& m_course;
    std::vector<Ref<Node>> m_cars;
};

// Averages over the places; a picture of each lies in build/places afterwards.
void Measure(int quality) {
    constexpr int kPlaces = 5;
    const int pictures = quality == 0 ? 20 : 4;
    const Stopwatch sinceStart;
    Window::Open("Benchmark", 1334, 750);
    Renderer::Start();
    Quality::SetLevel(quality);
    game::ShaderLods::SetLod(std::max(game::ShaderLods::LowLod - quality, 0));
    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";
    Instantiate("Tier1_1_CliffBeach");
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    const Spline& course = First<SplinePath>()->InWorld();
    game::PlaceLighting::Along(course);
    Pack pack(course);

    double firstPicture = 0;
    ThreadTimes work;
    Renderer::Stats sum;
    for (int place = 0; place < kPlaces; ++place) {
        const float from = course.Length() * (0.03f + 0.9f * static_cast<float>(place) / kPlaces);
        pack.Place(from, *camera);
        const auto picture = CaptureWindow();
        while (!picture.IsReady()) App::RunFrame();
        if (place == 0) firstPicture = sinceStart.Seconds();
        WritePng(Format(TORVEX_BUILD "/places/{0}_{1}.png", quality, place), *picture.Get());

        Renderer::TakeStats();
        const ThreadTimes before = ThreadTimes::SoFar();
        for (int i = 0; i < pictures; ++i) {
            pack.Place(from + static_cast<float>(i) * 0.5f, *camera);
            App::RunFrame();
        }
        const Renderer::Stats figures = Renderer::TakeStats();
        work += ThreadTimes::SoFar() - before;
        sum.milliseconds += figures.milliseconds;
        sum.draws += figures.draws;
        sum.triangles += figures.triangles;
    }
    const int all = kPlaces * pictures;
    std::printf("%7d  %7d  %6.1f ms  %4.1f ms  %5.1f ms  %6.1f ms  %5zu  %9zu  %11.1f s\n", quality,
                game::ShaderLods::Lod(), sum.milliseconds / kPlaces, work.own / all, work.renderer / all,
                work.pixels / all, sum.draws / kPlaces, sum.triangles / kPlaces, firstPicture);

    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

}  // namespace

// ./test --bench; TORVEX_QUALITY names one level instead of all.
TEST(Race, BenchmarkOfPictures) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const char* wanted = std::getenv("TORVEX_QUALITY");
    std::printf(
        "quality  shaders    picture      own  renderer     pixels  draws  triangles  first picture\n");
    for (int quality = 0; quality < Quality::kLevels; ++quality)
        if (!wanted || std::atoi(wanted) == quality) Measure(quality);
}

// The picture behind a popup: the last scene, blurred.
TEST(Popups, BenchmarkOfABlurCapture) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Window::Open("Benchmark", 1334, 750);
    Renderer::Start();
    Quality::SetLevel(0);
    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";
    Instantiate("Tier1_1_CliffBeach");
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    Pack pack(First<SplinePath>()->InWorld());
    pack.Place(100, *camera);
    const Ref<UIScreenShotBlur> blur = Node::Make("Blur")->Add<UIScreenShotBlur>();

    // The time of all threads says more than the clock while other programs run.
    const auto workOf = [&](bool captures) {
        constexpr int kFrames = 20;
        App::RunFrame();
        const ThreadTimes before = ThreadTimes::SoFar();
        for (int frame = 0; frame < kFrames; ++frame) {
            if (captures) blur->CaptureNow(*camera);
            if (captures) Camera::KeepNextOfWindow();
            App::RunFrame();  // waits until the last one is drawn
        }
        const ThreadTimes work = ThreadTimes::SoFar() - before;
        return ThreadTimes{work.own / kFrames, work.renderer / kFrames, work.pixels / kFrames};
    };
    for (const bool drawsAllPixels : {true, false}) {
        Quality::drawsAllPixels = drawsAllPixels;
        workOf(true);
        const ThreadTimes more = workOf(true) - workOf(false);
        std::printf(
            "%-44s %5.1f ms, renderer %5.1f ms, pixels %5.1f ms\n",
            drawsAllPixels ? "one blur, of the scene drawn again" : "one blur, of the last frame, as in play",
            more.own, more.renderer, more.pixels);
    }

    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

}  // namespace torvex
