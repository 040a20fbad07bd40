/*
 * Collects pointer events as changes and turns them into the touches of a frame. The first call of
 * All or Feed hooks TakeInput into the frame loop; it lets the script and the window feed their
 * events, then has Keys and Touches begin their frames. BeginFrame drops the touches that are
 * over, resets the others and applies the queued changes through Take. What can't be shown in this
 * frame stays queued in g_changes for the next.
 */
#include "engine/input/touches.h"

#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/input/script.h"

namespace torvex {
namespace {

constexpr int kMirroredFinger = 100;
constexpr double kDoubleTapSeconds = 0.3;
constexpr float kTapDistance = 0.05f;  // share of the screen's height; a finger that goes further is no tap

struct Change {
    enum class Kind : uint8_t { Down, Move, Up, Cancel } kind;
    int finger;
    Vector2 position;
};
struct Seen {
    // Both serve Go: the time for deltaTime, the start for telling a tap from a drag.
    double changedAt = 0;
    Vector2 start{0};
};
struct LastTap {
    int count = 0;
    // Early enough that a press at time 0 is a first one: 0 - (-1) is 1 second, more than 0.3.
    double at = -1;
    Vector2 position{0};
};

std::vector<Change> g_changes;  // not yet seen by the game
std::vector<Touch> g_touches;
std::unordered_map<int, Seen> g_seen;
LastTap g_lastTap;
Vector2 g_pointer{0}, g_wheel{0}, g_newWheel{0};
bool g_isMirrored = false, g_wasFocused = true;

bool IsNear(const Vector2& one, const Vector2& other) {
    // On a screen 640 pixels high this is 32 pixels.
    return glm::distance(one, other) < kTapDistance * Display::Size().y;
}

bool IsOver(const Touch& touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
}

int CountTap(const Vector2& position) {
    const bool isSecond =
        Clock::RealTime() - g_lastTap.at < kDoubleTapSeconds && IsNear(position, g_lastTap.position);
    // Each press is measured against the one before, so a third quick one at the same place gives
    // 3.
    g_lastTap = {isSecond ? g_lastTap.count + 1 : 1, Clock::RealTime(), position};
    return g_lastTap.count;
}

void Begin(const Change& change) {
    // A press beyond the limit is dropped, and so are the finger's later changes, as Take finds no
    // touch for them.
    if (g_touches.size() == Touches::kMost) return;
    g_touches.push_back(
        {change.finger, TouchPhase::Began, CountTap(change.position), 0, Vector2(0), change.position});
    g_seen[change.finger] = {Clock::RealTime(), change.position};
}

void Go(Touch& touch, const Change& change) {
    // Adds up, since one frame can bring several moves; BeginFrame sets it back to zero.
    touch.deltaPosition += change.position - touch.position;
    touch.position = change.position;
    // Stays 0 even when the finger comes back to its start, as only Begin counts taps.
    if (!IsNear(touch.position, g_seen[touch.fingerId].start)) touch.tapCount = 0;
    touch.deltaTime = static_cast<float>(Clock::RealTime() - g_seen[touch.fingerId].changedAt);
    if (change.kind == Change::Kind::Up) touch.phase = TouchPhase::Ended;
    if (change.kind == Change::Kind::Cancel) touch.phase = TouchPhase::Cancelled;
    // A touch that moves in its first frame stays Began, or the game would miss the press.
    if (change.kind == Change::Kind::Move && touch.phase != TouchPhase::Began)
        touch.phase = TouchPhase::Moved;
}

// False when the change has to wait for the next frame, so that nobody misses a short touch.
bool Take(const Change& change) {
    const auto touch = std::find_if(g_touches.begin(), g_touches.end(),
                                    [&](const Touch& t) { return t.fingerId == change.finger; });
    if (touch == g_touches.end()) {
        if (change.kind == Change::Kind::Down) Begin(change);
        return true;
    }
    // A press and a release in one batch need two frames: Began in this one, Ended in the next.
    const bool isOverAtOnce = change.kind != Change::Kind::Move && touch->phase == TouchPhase::Began;
    if (IsOver(*touch) || isOverAtOnce) return false;
    // A second press of a finger that is already down changes nothing.
    if (change.kind != Change::Kind::Down) Go(*touch, change);
    return true;
}

void Add(Change::Kind kind, int finger, const Vector2& position) {
    g_changes.push_back({kind, finger, position});
}

void FeedPointer(Change::Kind kind, int finger, const Vector2& position) {
    g_pointer = position;
    Add(kind, finger, position);
    if (finger != 0) return;
    // Read at the press only, so letting go of Control during a drag doesn't lose the second
    // finger.
    if (kind == Change::Kind::Down) g_isMirrored = Keys::IsDown("Left Ctrl") || Keys::IsDown("Right Ctrl");
    // On a screen of 1136 x 640 a mouse at 100, 100 puts it at 1036, 540.
    if (g_isMirrored) Add(kind, kMirroredFinger, Display::Size() - position);
}

// Before the game looks at anything: the script's events, the window's, then what they mean.
void TakeInput() {
    InputScript::BeginFrame();
    for (const WindowEvent& event : Window::Events()) {
        Keys::Feed(event);
        Touches::Feed(event);
    }
    // The window no longer hears of what another one takes over, such as the end of a touch.
    const bool hasLostFocus = std::exchange(g_wasFocused, App::IsFocused()) && !App::IsFocused();
    if (App::IsPaused() || (hasLostFocus && !InputScript::standsForPlayer)) Touches::CancelAll();
    // Both come after all feeding, so that the events gathered above count in this very frame.
    Keys::BeginFrame();
    Touches::BeginFrame();
}

// The frame takes input from the first time on that somebody asks for it.
void Listen() {
    // The initializer of a local static runs once, so TakeInput is registered a single time
    // however often this is called.
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Outside, -900, TakeInput), true);
}

}  // namespace

const std::vector<Touch>& Touches::All() {
    Listen();
    return g_touches;
}

const Touch* Touches::Find(int fingerId) {
    for (const Touch& touch : All())
        if (touch.fingerId == fingerId) return &touch;
    return nullptr;
}

Vector2 Touches::Pointer() { return g_pointer; }
Vector2 Touches::Wheel() { return g_wheel; }

void Touches::Feed(const WindowEvent& event) {
    Listen();
    switch (event.kind) {
        case WindowEvent::Kind::PointerDown:
            FeedPointer(Change::Kind::Down, event.pointer, event.position);
            break;
        case WindowEvent::Kind::PointerMoved:
            FeedPointer(Change::Kind::Move, event.pointer, event.position);
            break;
        case WindowEvent::Kind::PointerUp:
            FeedPointer(Change::Kind::Up, event.pointer, event.position);
            break;
        case WindowEvent::Kind::Scrolled: g_newWheel += event.position; break;
        case WindowEvent::Kind::KeyDown:
        case WindowEvent::Kind::KeyUp:
        case WindowEvent::Kind::Text: break;
    }
}

void Touches::CancelAll() {
    // Only queues the ends; the touches turn Cancelled in BeginFrame.
    for (const Touch& touch : g_touches) Add(Change::Kind::Cancel, touch.fingerId, touch.position);
}

void Touches::BeginFrame() {
    // They have been seen as over for one frame. While one remains, Take holds back a new press of
    // the same finger.
    std::erase_if(g_touches, IsOver);
    for (Touch& touch : g_touches) {
        if (touch.phase != TouchPhase::Stationary)
            g_seen[touch.fingerId].changedAt = Clock::RealTime() - Clock::UnscaledStep();
        touch.phase = TouchPhase::Stationary;
        touch.deltaPosition = Vector2(0);
    }
    g_wheel = std::exchange(g_newWheel, Vector2(0));

    std::vector<int> waiting;  // fingers whose further changes keep their order
    std::vector<Change> later;
    for (const Change& change : std::exchange(g_changes, {})) {
        // Press, release and press again in one batch take three frames: Began, Ended, Began. Once
        // the release has to wait, the second press must wait behind it, or it would be taken
        // first and lost.
        const bool mustWait = std::find(waiting.begin(), waiting.end(), change.finger) != waiting.end();
        if (!mustWait && Take(change)) continue;
        waiting.push_back(change.finger);
        later.push_back(change);
    }
    g_changes = std::move(later);
}

}  // namespace torvex
