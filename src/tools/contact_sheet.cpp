/*
 * Picks the car prefabs whose names contain one of the words asked for and draws them in a grid of
 * as many rows as columns, one window full at a time. Show builds a stage of floor, car and camera
 * for each tile, and Draw captures the window, copies it into the sheet and clears the stages for
 * the next page. The game then ends, with exit code 1 when no car matches or the file can't be
 * written.
 */
#include "tools/contact_sheet.h"

#include <set>
#include <sstream>

#include "core/files.h"
#include "core/png.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/window.h"
#include "engine/render/capture.h"
#include "engine/render/mesh.h"
#include "game/base/database_asset_manager.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {
namespace {

constexpr float kApart = 60;  // metres between two cars

struct View {
    float turn, pitch, away;  // degrees round the car and downwards; metres
};
// Without --round only the first is drawn, so the front has to stay first.
constexpr View kViews[] = {{38, 9, 8.6f}, {90, 3, 8.8f}, {205, 12, 8.2f}};

Shared<Mesh> Floor() {
    MeshData floor;
    for (const Vector2 corner : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)})
        floor.vertices.push_back({{corner.x * 25, 0, corner.y * 25}, kUp, corner, {0.16f, 0.17f, 0.18f, 1}});
    floor.parts.push_back({"plain", {0, 1, 2, 0, 2, 3}});
    return Make<Mesh>(std::move(floor));
}

}  // namespace

DESCRIBE(CarSheet, Component) {}

void CarSheet::OnStart() {
    DatabaseAssetManager::Initialise();
    // Without --only the word is "_", which takes all prefabs with an underscore in their name.
    const std::string only = Arguments::Text("only");
    std::set<std::string> models;  // three stars of a model look the same
    std::istringstream words(only.empty() ? "_" : only);
    for (std::string word; std::getline(words, word, ',');)
        for (const std::string& car : CarDatabase::PrefabNames())
            if (car.find(word) != car.npos) models.insert(car);
    if (models.empty()) {
        LogError("No car is called like " + only);
        return App::Quit(1);
    }
    Start(Draw(std::vector<std::string>(models.begin(), models.end()), Arguments::Text("sheet", "cars.png")));
}

Ref<Node> CarSheet::Show(const std::string& car, int view, int tile, int columns) {
    const Ref<Node> stage = Node::Make("Stage", GetNode());
    stage->SetLocalPosition({float(tile) * kApart, 0, 0});
    Node::Make("Floor", stage)->Add<MeshRenderer>()->SetMesh(Floor());
    Instantiate(car, stage);

    const auto [turn, pitch, away] = kViews[view];
    const Ref<Node> eye = Node::Make("Camera", stage);
    const Quaternion look = FromEuler({pitch, turn + 180, 0});
    eye->SetLocalRotation(look);
    // The camera stands back from a point 0.74 m above the floor, against its own line of sight,
    // so that point is in the middle of the picture from each view.
    eye->SetLocalPosition(Vector3(0, 0.74f, 0) - look * Vector3(0, 0, away));
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->m_fieldOfView = 20;
    camera->m_far = kApart * 0.8f;  // not as far as the next car
    const float part = 1.0f / float(columns);
    // Viewports count from the bottom, tiles from the top: with 4 columns, tile 5 gets x = 0.25
    // and y = 1 - 0.25 - 0.25 = 0.5.
    camera->m_viewport = {float(tile % columns) * part, 1 - part - float(tile / columns) * part, part, part};
    return stage;
}

Routine CarSheet::Draw(std::vector<std::string> cars, std::string file) {
    const int columns = std::max(ToInt32(Arguments::Number("columns", 4)), 1);
    const int views = Arguments::Has("round") ? 3 : 1;
    const int tiles = static_cast<int>(cars.size()) * views;
    // Rows are rounded up: 10 tiles in 4 columns need (10 + 3) / 4 = 3 rows.
    const int height = (tiles + columns - 1) / columns * (Window::Height() / columns);
    Pixels sheet(Window::Width(), height);
    for (int first = 0; first < tiles; first += columns * columns) {
        std::vector<Ref<Node>> stages;
        for (int i = first; i < std::min(tiles, first + columns * columns); ++i) {
            const std::string car = cars[static_cast<size_t>(i / views)] + Arguments::Text("look", "_LOD0");
            stages.push_back(Show(car, i % views, i - first, columns));
        }
        for (int i = 0; i < 3; ++i) co_await NextFrame();
        const std::optional<Pixels> page = co_await CaptureWindow();
        if (!page) break;
        const int top = first / columns * (Window::Height() / columns);
        // The last page may have fewer rows than the window shows, so copying stops where the
        // sheet ends.
        for (int y = 0; y < page->height && top + y < height; ++y)
            std::copy_n(page->At(0, y), size_t(page->width) * 4, sheet.At(0, top + y));
        // The next page counts its tiles from 0 again and puts its stages in the same places.
        for (const Ref<Node>& stage : stages) Destroy(stage);
    }
    App::Quit(WritePng(file, sheet) ? 0 : 1);
}

}  // namespace torvex::game
