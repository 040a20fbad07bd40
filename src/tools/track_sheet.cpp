/*
 * Photographs tracks and puts the pictures on one PNG sheet, then quits with 0 if it was written
 * and 1 if not. OnStart picks the tracks and their light, makes the one camera and car that all
 * pictures share, and starts Draw. Draw loads a track at a time; LookDown sets up its first
 * picture from above and Follow the others behind the car. Each picture is captured from the
 * window and shrunk into its tile by Paste.
 */
#include "tools/track_sheet.h"

#include <sstream>

#include "core/files.h"
#include "core/png.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/window.h"
#include "engine/object/scene.h"
#include "engine/render/capture.h"
#include "game/base/database_asset_manager.h"
#include "game/tracks/track_data.h"
#include "game/tracks/track_scene_names.h"
#include "tools/quit_on_error.h"

namespace torvex::game {
namespace {

constexpr int kSmaller = 2;  // a picture on the sheet is half as wide as the window
constexpr int kColumns = 4;

// The words are separated by commas, and one that occurs anywhere in the track's name is enough.
// An empty list wants every track.
bool IsWanted(const std::string& track, const std::string& words) {
    std::istringstream list(words);
    for (std::string word; std::getline(list, word, ',');)
        if (track.find(word) != track.npos) return true;
    return words.empty();
}

// Each pixel of the sheet is the mean of those that it stands for.
void Paste(Pixels& sheet, const Pixels& picture, int tile) {
    const int wide = picture.width / kSmaller, high = picture.height / kSmaller;
    for (int y = 0; y < high; ++y)
        for (int x = 0; x < wide; ++x)
            for (int c = 0; c < 4; ++c) {
                // Four bytes can add up to 1020, so the sum needs more room than a pixel's channel
                // has.
                int sum = 0;
                // Here i runs through the square row by row: (0,0), (1,0), (0,1), (1,1).
                for (int i = 0; i < kSmaller * kSmaller; ++i)
                    sum += picture.At(x * kSmaller + i % kSmaller, y * kSmaller + i / kSmaller)[c];
                // Tiles fill the sheet row by row: with four columns, tile 5 goes to column 1 of
                // row 1, both counted from 0.
                sheet.At(tile % kColumns * wide + x, tile / kColumns * high + y)[c] =
                    static_cast<uint8_t>(sum / (kSmaller * kSmaller));
            }
}

}  // namespace

DESCRIBE(TrackSheet, Component) {}

void TrackSheet::OnStart() {
    DatabaseAssetManager::Initialise();
    const std::string only = Arguments::Text("only");
    // A track that several scenes list comes up once. A light that ends in "_Night" gives way to
    // that of the next scene with the track; any other stays.
    std::map<std::string, std::string> lights;  // by track; that of the day where there are two
    for (const std::string& scene : Resources::Names("scenes"))
        for (const std::string& track : TrackSceneNames::TrackPrefabNames(scene))
            if (std::string& light = lights[track]; light.empty() || light.ends_with("_Night"))
                light = Arguments::Text("light", scene);
    std::erase_if(lights, [&](const auto& track) { return !IsWanted(track.first, only); });
    if (lights.empty()) {
        LogError("No track is called like " + only);
        return App::Quit(1);
    }
    std::vector<Place> places;
    for (const auto& [track, light] : lights) places.push_back({track, light});
    m_camera = Node::Make("Camera")->Add<Camera>();
    m_camera->m_far = 25000;
    m_car = Instantiate("Halden_Coupe_LOD0");
    Start(QuitOnError(Draw(std::move(places), Arguments::Text("sheet", "tracks.png"))));
}

// Takes its arguments by value, because the routine goes on after OnStart has returned and its
// locals are gone.
Routine TrackSheet::Draw(std::vector<Place> places, std::string file) {
    // One tile more than the views, for the picture from above.
    const int views = ToInt32(Arguments::Number("views", 3)), each = views + 1;
    const int tiles = static_cast<int>(places.size()) * each;
    // Rounds the rows up: three tracks with 5 views make 18 tiles, and (18 + 3) / 4 = 5 rows, the
    // last one partly empty.
    Pixels sheet(Window::Width() / kSmaller * kColumns,
                 (tiles + kColumns - 1) / kColumns * (Window::Height() / kSmaller));
    int tile = 0;
    for (const Place& place : places) {
        First<SceneLighting>()->environment = place.light;
        const Ref<TrackData> track = InstantiateAs<TrackData>(place.track);
        const torvex::Spline& course = track->Spline()->InWorld();
        // The Halloween dressing takes the place of the furniture. A track that has none gets its
        // day furniture under that light.
        if (place.light.ends_with("_Halloween") && track->HalloweenTrackDressing())
            track->HalloweenTrackDressing()->SetActive(true);
        else
            for (const Ref<Node>& set :
                 place.light.ends_with("_Night") ? track->NightFurnitureArray() : track->DayFurnitureArray())
                set->SetActive(true);
        const Ref<Node> moment = track->GetNode()->FindNode("Moment");
        // The views sit in the middle of equal stretches: three of them at 1/6, 1/2 and 5/6 of the
        // course. If the track has a "Moment" node, the middle one moves to the point of the
        // course nearest to it.
        for (int i = 0; i < each; ++i, ++tile) {
            if (i == 0)
                LookDown(course);
            else if (moment && i == (views + 1) / 2)
                Follow(course, course.Length() * course.Nearest(moment->Position()));
            else
                Follow(course, course.Length() * (float(i) - 0.5f) / float(views));
            // Lets a frame go by with the new set-up before the window is captured.
            co_await NextFrame();
            // A failed capture leaves its tile unpainted; the count goes on, so later pictures
            // keep their places.
            if (const std::optional<Pixels> picture = co_await CaptureWindow()) Paste(sheet, *picture, tile);
        }
        // Removed at once, so that it can't show up in the pictures of the next track.
        DestroyNow(track->GetNode());
    }
    App::Quit(WritePng(file, sheet) ? 0 : 1);
}

void TrackSheet::LookDown(const Spline& course) {
    // Starts inside out, so that the first point replaces both corners.
    Vector3 low(1e9f), high(-1e9f);
    for (const SplinePoint& point : course.Points())
        low = glm::min(low, point.position), high = glm::max(high, point.position);
    const Vector3 size = high - low;
    // A long track lies on its side.
    const bool isLong = size.z > size.x;
    // The height must hold the side that runs up the picture, and the other divided by the aspect,
    // with 12% to spare. For x = 400 and z = 1000 at an aspect of 1.6, 1000 / 1.6 = 625 exceeds
    // 400, and the height becomes 700.
    m_camera->m_height =
        1.12f * std::max(isLong ? size.x : size.z, (isLong ? size.z : size.x) / m_camera->Aspect());
    m_camera->GetNode()->SetLocalPosition((low + high) * 0.5f + kUp * 700.0f);
    m_camera->GetNode()->SetLocalRotation(FromEuler({90, isLong ? 90.0f : 0.0f, 0}));
    m_car->SetActive(false);
}

void TrackSheet::Follow(const Spline& course, float distance) {
    // The camera's place is taken 6.5 back along the course and not straight behind the car, so in
    // a bend it stays over the road.
    const Spline::Frame at = course.At(course.TF(distance)), behind = course.At(course.TF(distance - 6.5f));
    m_car->SetActive(true);
    m_car->SetLocalPosition(at.position);
    m_car->SetLocalRotation(at.Rotation());
    // Undoes the height that LookDown left on the shared camera.
    m_camera->m_height = 0;
    m_camera->GetNode()->SetLocalPosition(behind.position + kUp * 2.4f);
    // Looks from 2.4 above the course to a point 1.3 above it and beyond the car. On a level
    // straight with a tangent of length 1, that is 6.5 + 5 = 11.5 forward and 1.1 down.
    m_camera->GetNode()->SetLocalRotation(
        LookRotation(at.position + kUp * 1.3f - behind.position - kUp * 2.4f + at.tangent * 5.0f, kUp));
}

}  // namespace torvex::game
