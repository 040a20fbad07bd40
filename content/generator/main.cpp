// torvex-generate CONTENT OUTPUT [WORD]  makes the game's content from its descriptions, or what WORD names.
// torvex-generate --show OUTPUT [WORD]   tells what lies there: nodes of templates, meshes, sizes, slots.
// torvex-generate --alike CONTENT OUTPUT prints the pairs of cars whose silhouettes are most alike.
#include <cstdio>
#include <filesystem>

#include "core/error.h"
#include "core/files.h"
#include "generator/cars/car_files.h"
#include "generator/cars/silhouettes.h"
#include "generator/hubs/room.h"
#include "generator/maps/island.h"
#include "generator/node_text.h"
#include "generator/pictures/effects.h"
#include "generator/pictures/surfaces.h"
#include "generator/sheets/data_assets.h"
#include "generator/sheets/palettes.h"
#include "generator/sheets/race_list.h"
#include "generator/sheets/texts.h"
#include "generator/show.h"
#include "generator/smoke/curls.h"
#include "generator/sounds/sound_files.h"
#include "generator/tracks/place_files.h"
#include "generator/tracks/props.h"
#include "generator/tracks/track_files.h"
#include "generator/ui/atlases.h"
#include "generator/ui/portraits.h"
#include "generator/warmup_lists.h"

using namespace torvex;
using namespace torvex::generator;

namespace {

// Descriptions of one kind, in the order of their names.
std::vector<std::filesystem::path> Descriptions(const std::string& folder) {
    // Looks only at the folder itself, not below it. A folder that doesn't exist throws, which
    // ends the run in main.
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.path().extension() == ".yaml") files.push_back(entry.path());
    // A directory is listed in no promised order; sorting makes the order of jobs the same on
    // every machine.
    std::sort(files.begin(), files.end());
    return files;
}

// The sources that a job's code is made of: those that all forms rest on, and folders or files of its own.
std::vector<std::string> Code(const std::string& content, std::vector<std::string> sources) {
    namespace fs = std::filesystem;
    // Paths count from the generator folder within content, so "../../src" is the folder beside
    // content.
    sources.insert(sources.end(),
                   {"forms", "pictures", "description.cpp", "node_text.cpp", "../../src/core/math.h",
                    "../../src/core/math.cpp", "../../src/core/mesh_data.cpp", "../../src/core/png.cpp"});
    std::vector<std::string> files;
    for (const std::string& source : sources) {
        const fs::path path = fs::path(content) / "generator" / source;
        // What is not a folder is taken as a file without a check that it exists.
        if (!fs::is_directory(path)) {
            files.push_back(path);
            continue;
        }
        // Takes only sources directly in the folder, so a folder within it needs an entry of its
        // own.
        for (const auto& entry : fs::directory_iterator(path))
            if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h")
                files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

// Only lists the work: each job has a name, its input files, a function that writes its output, a
// text for inputs that lie in no listed file, and the sources behind it. The functions run after
// this one has returned, so they capture by value; a captured reference to a local such as file or
// drawing would dangle.
std::vector<Job> Jobs(const std::string& content) {
    std::vector<std::string> drawings = FilesBelow(content + "/ui");
    std::ranges::sort(drawings);
    std::vector<Job> jobs{{"UiPictures", drawings,
                           [=](Output& output) { WriteUiPictures(output, content + "/ui"); }, "",
                           Code(content, {"ui/atlases.cpp"})}};
    for (Job& job : DataJobs(content + "/tables")) jobs.push_back(std::move(job));
    for (Job& job : TextJobs(content)) jobs.push_back(std::move(job));
    for (Job& job : SoundJobs(content + "/audio")) jobs.push_back(std::move(job));
    for (Job& job : PaletteJobs(content + "/ui")) jobs.push_back(std::move(job));
    // Gathered once, because the jobs for tracks, places and props all share this list.
    const std::vector<std::string> trackCode =
        Code(content, {"tracks", "../../src/core/mesh_group.h", "../../src/core/mesh_group.cpp"});
    const std::vector<std::string> carCode =
        Code(content, {"cars", "../../src/game/data/cars", "../../src/game/data/looks/car_paint_library.h",
                       "../../src/game/data/looks/car_paint_library.cpp", "../../src/core/json.cpp"});
    std::vector<std::string> tracks;
    for (const auto& file : Descriptions(content + "/tracks")) {
        const std::string name = tracks.emplace_back(file.stem());
        // A track is read while jobs are still being listed, because the name of its place stands
        // inside it and that place's files belong to the job's inputs.
        const Description drawing = Description::FromFile(file);
        const std::string place = content + "/places/" + drawing.Text("place", "") + ".yaml";
        // Refused here, before any job has started, rather than halfway through the work.
        if (!std::filesystem::exists(place)) drawing.Refuse("there is no " + place);
        std::vector<std::string> files = FilesOfPlace(place);
        files.push_back(file);
        jobs.push_back({name, files,
                        [=](Output& output) {
                            const Layout layout = Layout::Read(drawing, name);
                            // Stands between reading and writing: Layout::Read has taken what it
                            // wants by then, and a drawing that is refused writes no track.
                            drawing.RefuseUnread();
                            WriteTrack(output, ReadPlace(place), layout);
                        },
                        "", trackCode});
    }
    // Has to follow the loop above, which fills in the names of the tracks.
    jobs.push_back(TrackListsJob(content + "/tables", tracks));
    for (const auto& file : Descriptions(content + "/places"))
        jobs.push_back({file.stem(), FilesOfPlace(file),
                        [=](Output& output) { WritePlace(output, file.stem(), ReadPlace(file)); }, "",
                        trackCode});
    const std::string props = content + "/kits/Props.yaml";
    jobs.push_back({"Props",
                    {props},
                    [=](Output& output) { WritePropMeshes(output, Description::FromFile(props)); },
                    "",
                    trackCode});
    for (const CatalogueCar& car : ReadCatalogue(content + "/tables")) {
        const std::string file = content + "/cars/" + car.name + ".yaml";
        // The file is opened only when the job runs, unlike a track, since FilesOf already gives
        // the inputs.
        jobs.push_back({car.name, Description::FilesOf(file),
                        [=](Output& output) { WriteCar(output, car, Description::FromFile(file)); },
                        car.maker + car.year + car.carClass + ToText(car.colour), carCode});
    }
    const auto scenes = Descriptions(content + "/scenes");
    jobs.push_back(WarmupListsJob({scenes.begin(), scenes.end()}));
    // No input files: what this job makes depends on its code alone, as with the surfaces, smoke
    // curls, effect pictures and portraits below.
    jobs.push_back({"SharedCarParts", {}, WriteSharedCarParts, "", carCode});
    jobs.push_back({"Surfaces",
                    {},
                    [](Output& output) {
                        output.Write("textures/surfaces.png", PaintSurfaces().ToPng());
                        output.Write("textures/leaves.png", PaintLeaves().ToPng());
                    },
                    "",
                    Code(content, {})});
    for (const auto& file : Descriptions(content + "/hubs"))
        jobs.push_back({file.stem(),
                        {file},
                        [=](Output& output) {
                            const Description hub = Description::FromFile(file);
                            WriteRoom(output, file.stem(), hub);
                            // Comes after WriteRoom, which asks for its keys only while it runs;
                            // any earlier, they would all count as unread.
                            hub.RefuseUnread();
                        },
                        "",
                        Code(content, {"hubs"})});
    for (const auto& file : Descriptions(content + "/maps")) {
        std::vector<std::string> inputs = Description::FilesOf(file);
        // WriteIsland is handed the whole content folder, so the descriptions of places and kits
        // count as inputs of each map, next to the map's own files.
        for (const char* folder : {"/places", "/kits"})
            for (const auto& input : Descriptions(content + folder)) inputs.push_back(input);
        jobs.push_back({file.stem(), inputs,
                        [=](Output& output) {
                            const Description map = Description::FromFile(file);
                            WriteIsland(output, file.stem(), map, content);
                            map.RefuseUnread();
                        },
                        "", Code(content, {"maps", "tracks"})});
    }
    jobs.push_back({"SmokeCurls", {}, WriteSmokeCurls, "", Code(content, {"smoke"})});
    jobs.push_back({"EffectPictures", {}, WriteEffectPictures, "", Code(content, {})});
    jobs.push_back({"Portraits", {}, WritePortraits, "", Code(content, {"ui"})});
    return jobs;
}

// They are taken in the game, which needs the rest of the content first, so a car without them stops nothing.
void AskForPictures(const std::string& content) {
    // A missing file counts as empty, so every car then gets the warning.
    const std::string cameras = ReadFile(content + "/data/CarImageCameraOverrides.json").value_or("");
    for (const CatalogueCar& car : ReadCatalogue(content + "/tables")) {
        const std::string picture = content + "/textures/cars/" + car.name;
        // A car passes only with both pictures and a camera entry. The quotes around the name keep
        // a car from passing on the entry of another whose name merely contains its own.
        if (std::filesystem::exists(picture + "_Panel.png") &&
            std::filesystem::exists(picture + "_Thumb.png") &&
            cameras.find('"' + car.name + '"') != std::string::npos)
            continue;
        std::printf(
            "warning: %s has no pictures; ./play --scene CarImageCameraOverrides --size 512x512 --only %s\n",
            car.name.c_str(), car.name.c_str());
    }
}

void PrintAlike(const std::string& content, const std::string& built) {
    std::vector<std::string> cars;
    for (const CatalogueCar& car : ReadCatalogue(content + "/tables")) cars.push_back(car.name);
    constexpr size_t kPairs = 40;
    std::vector<Likeness> pairs = CompareSilhouettes(built, cars);
    // Keeps the first forty in the order CompareSilhouettes gives. Taking the smaller number
    // matters, as resize would otherwise fill a short list with blank pairs.
    pairs.resize(std::min(pairs.size(), kPairs));
    for (const auto& [one, other, overlap] : pairs)
        std::printf("%4.1f %%  %s, %s\n", overlap * 100, one.c_str(), other.c_str());
}

}  // namespace

int main(int count, char** words) {
    try {
        // The count includes the program's own name, so 3 means two words. The modes are tested
        // before the plain form, which would otherwise take "--show" for a content folder. Making
        // a std::string compares the letters and not the pointers, and the count is tested first
        // so that words[1] exists.
        if (count >= 3 && words[1] == std::string("--show"))
            return Show(words[2], count > 3 ? words[3] : ""), 0;
        if (count == 4 && words[1] == std::string("--alike")) return PrintAlike(words[2], words[3]), 0;
        if (count == 3 && words[1] == std::string("--races")) return ListRaces(words[2]) ? 0 : 1;
        if (count != 3 && count != 4) {
            std::fputs(
                "usage: torvex-generate CONTENT OUTPUT [WORD], or --show OUTPUT [WORD], or --races OUTPUT\n",
                stderr);
            // The exit code is 2 for a wrong call, 1 for work that failed and 0 for success, so a
            // script can tell them apart.
            return 2;
        }
        // Only a full run warns about pictures; one that names a WORD skips it.
        if (count == 3) AskForPictures(words[1]);
        return DoJobs(Jobs(words[1]), words[2], count == 4 ? words[3] : "") ? 0 : 1;
    } catch (const std::exception& error) {
        // Whatever is thrown while listing jobs, such as by a missing folder, ends here as one
        // line of text instead of an abort.
        std::fprintf(stderr, "error: %s\n", error.what());
        return 1;
    }
}
