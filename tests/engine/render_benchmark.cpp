// Eight cars at many places of a track: how long a picture takes, and what is in it.
#include <filesystem>
#include <fstream>

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/object/life.h"
#include "engine/object/scene.h"
#include "engine/object/spline_path.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

constexpr int kCars = 8;
constexpr float kBehind = 5.4f, kAbove = 2.1f;  // metres from the player's car to the camera

// Content tells which cars there are: those with a coarsest level.
std::vector<std::string> CarNames() {
    std::vector<std::string> names;
    for (const std::string& name : Resources::Names("templates"))
        if (name.ends_with("_LOD2")) names.push_back(name.substr(0, name.size() - 5));
    return names;
}

// A car that only shows.
Ref<Node> MakeCar(const std::string& name) {
    const std::string text = Format(R"(
node: Car
parts:
  - DetailLevels: {{m_levels: [{{m_until: 12, m_nodes: [Fine]}}, {{m_until: 28, m_nodes: [Plain]}}, {{m_until: 900, m_nodes: [Far]}}]}}
children:
  - {{node: Fine, template: {0}_LOD0}}
  - {{node: Plain, template: {0}_LOD1}}
  - {{node: Far, template: {0}_LOD2}}
)",
                                    name);
    const Ref<Node> car = Instantiate(*Template::FromYaml(ParseYaml(text, "a car"), "a car", {}));
    for (const Ref<MeshRenderer>& part : car->FindAllInChildren<MeshRenderer>(Inactive::Too))
        part->GetNode()->SetActive(true);
    return car;
}

class Pack {
public:
    explicit Pack(const Spline& course) : m_course(course) {
        const std::vector<std::string> names = CarNames();
        for (int i = 0; i < kCars; ++i)
            m_cars.push_back(MakeCar(names[static_cast<size_t>(i) % names.size()]));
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

// Milliseconds that the program's threads have worked: the game's own, the renderer's, and all that fill pixels.
struct Work {
    double own = 0, renderer = 0, pixels = 0;

    static Work SoFar() {
        Work work;
        for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
            std::string name;
            double time = 0;  // nanoseconds
            std::ifstream(thread.path() / "comm") >> name;
            std::ifstream(thread.path() / "schedstat") >> time;
            time *= 1e-6;
            (name.starts_with("torvex")     ? work.own
             : name.starts_with("FEngine")  ? work.renderer
             : name.starts_with("llvmpipe") ? work.pixels
                                            : work.own) += time;
        }
        return work;
    }
};

}  // namespace

// ./test --bench; a picture of each place lies in build/places afterwards.
TEST(Race, BenchmarkOfPictures) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const char* wanted = std::getenv("TORVEX_QUALITY");
    Window::Open("Benchmark", 1280, 720);
    Renderer::Start();
    Quality::SetLevel(wanted ? std::atoi(wanted) : 0);
    Clock::SetScale(0);
    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";
    Instantiate("Tier1_1_CliffBeach");
    const Ref<Camera> camera = Node::Make("Camera")->Add<Camera>();
    const Spline& course = First<SplinePath>()->InWorld();
    Pack pack(course);
    std::printf("place   picture   own     renderer  pixels  draws  triangles\n");
    constexpr int kPlaces = 10, kPictures = 20;
    Renderer::Figures sum;
    for (int place = 0; place < kPlaces; ++place) {
        const float from = course.Length() * (0.03f + 0.9f * static_cast<float>(place) / kPlaces);
        pack.Place(from, *camera);
        for (int i = 0; i < 4; ++i) App::RunFrame();
        const auto picture = CaptureWindow();
        while (!picture.IsThere()) App::RunFrame();
        ReplaceFile(Format(TORVEX_BUILD "/places/{0:D2}.png", place), ToPng(*picture.Get()));

        Renderer::TakeFigures();
        const Work before = Work::SoFar();
        for (int i = 0; i < kPictures; ++i) {
            pack.Place(from + static_cast<float>(i) * 0.5f, *camera);
            App::RunFrame();
        }
        const Renderer::Figures figures = Renderer::TakeFigures();
        const Work after = Work::SoFar();
        std::printf("%4.0f m  %5.1f ms  %4.1f ms  %4.1f ms  %5.1f ms  %5zu  %9zu\n",
                    static_cast<double>(from), figures.milliseconds, (after.own - before.own) / kPictures,
                    (after.renderer - before.renderer) / kPictures,
                    (after.pixels - before.pixels) / kPictures, figures.draws, figures.triangles);
        sum.milliseconds += figures.milliseconds / kPlaces;
    }
    std::printf("all     %5.1f ms\n", sum.milliseconds);

    Clock::SetScale(1);
    Life::DestroyChildren(Life::SceneRoot());
    Life::EndFrame();
    Renderer::Stop();
    Window::Close();
}

}  // namespace torvex
