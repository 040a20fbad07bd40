// The game's program: reads its words, opens the first scene and runs frames.
#include <cstdio>

#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/main_thread.h"
#include "engine/engine.h"
#include "engine/input/script.h"
#include "engine/object/layers.h"

using namespace torvex;

namespace {

std::vector<std::string> ContentFolders() {
    const std::string wanted = Arguments::Text("content", TORVEX_CONTENT);
    const size_t colon = wanted.find(':');
    return colon == wanted.npos ? std::vector{wanted}
                                : std::vector{wanted.substr(0, colon), wanted.substr(colon + 1)};
}

Routine QuitAfter(double seconds) {
    co_await Seconds(seconds);
    App::Quit();
}

int Play() {
    MainThread::Claim();
    const std::vector<std::string> folders = ContentFolders();
    Resources::Index(folders);
    Layers::Load(folders.front() + "/layers.yaml");
    if (Arguments::Has("input")) InputScript::PlayFile(Arguments::Text("input"));

    const std::string scene = Arguments::Text("scene", "Start");
    if (!Scenes::Exists(scene)) {
        const auto nearest = NearestName(scene, Resources::Names("scenes"));
        std::fprintf(stderr, "There is no scene %s%s\n", scene.c_str(),
                     nearest ? ("; " + *nearest + "?").c_str() : "");
        return 2;
    }

    Clock::Start(Arguments::Has("headless"));
    const double anySeed = static_cast<double>(Clock::UtcNow().Ticks() % 1'000'000'007);
    const auto seed = static_cast<uint64_t>(ToInt32(Arguments::Number("seed", anySeed)));
    Random::Game().Seed(seed);
    Random::Effects().Seed(seed + 1);
    Scenes::Load(scene);
    if (const double seconds = Arguments::Number("for", 0); seconds > 0) {
        const Ref<Node> timer = Node::Make("Timer");
        timer->KeepAcrossScenes();
        timer->Add<RoutineHost>()->Start(QuitAfter(seconds));
    }
    return App::Run();
}

}  // namespace

int main(int count, char** words) {
    try {
        Arguments::Set(count, words);
        return Play();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The game can't go on: %s\n", error.what());
        return 1;
    }
}
