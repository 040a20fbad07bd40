// How the scripted player touches and drives.
#include "core/files.h"
#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/input/script.h"
#include "engine/render/capture.h"
#include "engine/render/renderer.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"
#include "tools/scripted_player.h"

namespace torvex::game {
namespace {

// Both listeners get each event, so callers needn't know which of them a kind concerns.
void Feed(const WindowEvent& event) {
    Keys::Feed(event);
    Touches::Feed(event);
}

}  // namespace

// Null tells OnFixedUpdate to let go of the keys and Drive to end. That covers a car that isn't
// racing, a clock that stands still, as when a lesson holds the race, and a car without a spline
// tracker to steer by.
Ref<CarController> ScriptedPlayer::CarBeingDriven() {
    using State = CarController::eRaceState;
    const Ref<CarController> car = RaceController::Exists() ? RaceController::Get()->PlayerCar : nullptr;
    const bool isOnItsWay =
        car && (car->RaceState == State::Racing || car->RaceState == State::RestartingPosition);
    return isOnItsWay && Clock::Scale() > 0 && car->SplineTracker ? car : nullptr;
}

// The finger stays down for 0.08 s of real time, so a tap also ends while the game's clock stands
// still.
Routine ScriptedPlayer::Tap(Vector2 place) {
    Feed({WindowEvent::Kind::PointerDown, 1, place});
    co_await RealSeconds(0.08);
    Feed({WindowEvent::Kind::PointerUp, 1, place});
}

Routine ScriptedPlayer::DragAtRandom() {
    const Vector2 size = Display::Size();
    Random& random = Random::Effects();
    const auto anywhere = [&] { return Vector2(random.Range(0, size.x), random.Range(0, size.y)); };
    const Vector2 from = anywhere();
    co_await Drag(from, anywhere());
}

// One move per frame: step 3 of 12 is a quarter of the way, and step 12 lies exactly on the
// target. Then the finger rests there for 8 frames, so that it has no speed left when it lifts.
// With flings it lifts straight after the last move.
Routine ScriptedPlayer::Drag(Vector2 from, Vector2 to, bool flings) {
    constexpr int kSteps = 12, kStepsToStop = 8;
    Feed({WindowEvent::Kind::PointerDown, 1, from});
    for (int step = 1; step <= kSteps; ++step) {
        co_await NextFrame();
        Feed({WindowEvent::Kind::PointerMoved, 1, glm::mix(from, to, static_cast<float>(step) / kSteps)});
    }
    for (int step = 0; step < kStepsToStop && !flings; ++step) {
        co_await NextFrame();
        Feed({WindowEvent::Kind::PointerMoved, 1, to});
    }
    Feed({WindowEvent::Kind::PointerUp, 1, to});
}

// Even with 0 seconds a frame passes between down and up, and another after the release, so that
// presses in a row stay apart. The key is taken by value because the routine outlives the call.
Routine ScriptedPlayer::PressKey(std::string key, double seconds) {
    Feed({.kind = WindowEvent::Kind::KeyDown, .text = key});
    co_await RealSeconds(seconds);
    co_await NextFrame();
    Feed({.kind = WindowEvent::Kind::KeyUp, .text = key});
    co_await NextFrame();
}

Routine ScriptedPlayer::PressBack() {
    Debug::Log("The player goes back");
    co_await PressKey("Escape", 0);
}

// Often, but not always, or he would get nowhere.
void ScriptedPlayer::PressBackSoon() {
    constexpr int kOneOf = 4;
    // Index gives 0 to 3 and only 0 goes on, so one call in four presses back. While a press is
    // still pending no second one is started.
    if (!m_isAtRandom || m_back.IsRunning() || Random::Effects().Index(kOneOf) > 0) return;
    m_back = Start(PressBackAfter(Random::Effects().Range(0.0f, 1.0f)));
}

Routine ScriptedPlayer::PressBackAfter(double seconds) {
    co_await RealSeconds(seconds);
    co_await PressBack();
}

// At most one key is down at a time: the old one is released before the new one is pressed, and an
// empty key only releases. The same key again sends nothing, so this can be called at every step.
void ScriptedPlayer::Hold(const std::string& key) {
    if (key == m_heldKey) return;
    if (!m_heldKey.empty()) Feed({.kind = WindowEvent::Kind::KeyUp, .text = m_heldKey});
    if (!key.empty()) Feed({.kind = WindowEvent::Kind::KeyDown, .text = key});
    m_heldKey = key;
}

void ScriptedPlayer::OnFixedUpdate() {
    const Ref<CarController> car = CarBeingDriven();
    const float side = car ? m_thumb.Steer(*car) : 0;
    Hold(side < 0 ? "Left" : side > 0 ? "Right" : "");
}

// Until the finish, or until a lesson holds the race.
Routine ScriptedPlayer::Drive() {
    constexpr double kLongestRace = 400;  // seconds
    const double start = Clock::RealTime();
    // A middling driver, and no two drives are alike. The key takes a frame as well.
    Random& random = Random::Effects();
    m_thumb = Thumb(random.Range(0.23f, 0.29f), random.Range(10.5f, 13.5f));
    co_await TakePicture("race");
    // The car is asked for anew every half second or so, which is how the loop notices the finish
    // or a halt.
    while (const Ref<CarController> car = CarBeingDriven()) {
        if (Clock::RealTime() > start + kLongestRace) break;
        if (car->CanBoost() && car->HasHitFirstBoostVolume)
            for (const Control& control : ReachableControls())
                if (control.path.ends_with("/Boost")) co_await Tap(control.middle);
        co_await RealSeconds(0.5);
    }
    // The loop can also end by the time limit, with a key still down.
    Hold("");
    // A race cut off after 400 s doesn't count as progress.
    if (Clock::RealTime() < start + kLongestRace) NoteProgress();
    co_await RealSeconds(kSecondsBetweenTouches);
}

// Drawing is on only around a picture, and a few frames pass first so that the window has
// something current to show. The number rises only when a capture succeeds, so the files have no
// gaps: a first picture called race becomes 001_race.png.
Routine ScriptedPlayer::TakePicture(std::string name) {
    constexpr int kSettlingFrames = 3;
    if (pictureFolder.empty()) co_return;
    Renderer::SetDrawing(true);
    for (int i = 0; i < kSettlingFrames; ++i) co_await NextFrame();
    if (const std::optional<Pixels> picture = co_await CaptureWindow())
        WritePng(Format("{0}/{1:D3}_{2}.png", pictureFolder, ++m_pictures, name), *picture);
    Renderer::SetDrawing(false);
}

}  // namespace torvex::game
