/*
 * Reads a YAML list into timed steps and plays them as window events. Play parses every line
 * through Reader, sorts the steps by time and notes the start; each frame BeginFrame does the
 * steps that are due and then moves the fingers that slide. Send gives every event to both Keys
 * and Touches. The last place of each finger is kept in g_fingers, from where slides start and
 * where releases happen.
 */
#include "engine/input/script.h"

#include "core/files.h"
#include "core/log.h"
#include "core/yaml.h"
#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/input/touches.h"

namespace torvex {
namespace {

constexpr Vector2 kScreen{1136, 640};
// Between press and release of a tap, and of a key without "for".
constexpr double kTapSeconds = 0.06;

// One line of the script, or the part of it that is due at one moment.
struct Step {
    double at = 0;
    WindowEvent event{};
    std::string path;             // instead of a position
    std::optional<double> slide;  // seconds until the finger arrives
    bool quits = false;
};

std::vector<Step> g_steps;  // by time
size_t g_next = 0;
// Real time at which Play was called; the times of the steps count from here.
double g_start = 0;
std::unordered_map<int, Vector2> g_fingers;  // where they are
struct Slide {
    int finger;
    Vector2 from, to;
    double start, end;
};
std::vector<Slide> g_slides;

struct Reader {
    const std::string& file;

    [[noreturn]] void Refuse(const Yaml& at, const std::string& what) const {
        throw ContentError(file + ":" + std::to_string(at.line) + ": " + what);
    }
    template <class T>
    T Read(const Yaml& from) const {
        T value{};
        // Refuse throws, so a half-read value is never returned. The error names the line of the
        // value that was asked for.
        YamlReader reader([&](int, const std::string& what) { Refuse(from, what); });
        reader.Read(from, ShapeOf<T>(), &value);
        return value;
    }
    template <class T>
    T ReadOr(const Yaml& line, std::string_view key, T otherwise) const {
        const Yaml* found = line.Find(key);
        return found ? Read<T>(*found) : otherwise;
    }

    // Takes the step by value, so that the caller can go on with its own copy. A text is kept as a
    // path and looked up when the step is due, not now. A release reads no place from a text,
    // which is why "release: true" works.
    void ReadPointer(const Yaml& line, const Yaml& where, Step step, WindowEvent::Kind kind) const {
        step.event.kind = kind;
        step.event.pointer = ReadOr<int>(line, "finger", 1);
        if (where.IsText() && kind != WindowEvent::Kind::PointerUp)
            step.path = where.text;
        else if (!where.IsText())
            step.event.position = Read<Vector2>(where) / kScreen;
        // Only marks the step as a slide; Do works out its start and end when it runs.
        if (const Yaml* seconds = line.Find("in")) step.slide = Read<double>(*seconds);
        g_steps.push_back(step);
    }

    void ReadKey(const Yaml& line, const Yaml& key, Step step) const {
        step.event = {WindowEvent::Kind::KeyDown, 0, Vector2(0), key.text};
        g_steps.push_back(step);
        step.event.kind = WindowEvent::Kind::KeyUp;
        // One line gives two steps: a key at 4 with "for: 0.8" goes down at 4 and up at 4.8.
        step.at += ReadOr<double>(line, "for", kTapSeconds);
        g_steps.push_back(step);
    }

    void ReadLine(const Yaml& line) const {
        Step step;
        step.at = ReadOr<double>(line, "at", 0);
        for (const auto& [key, value] : line.entries) {
            if (key == "press") {
                ReadPointer(line, value, step, WindowEvent::Kind::PointerDown);
            } else if (key == "move") {
                ReadPointer(line, value, step, WindowEvent::Kind::PointerMoved);
            } else if (key == "release") {
                ReadPointer(line, value, step, WindowEvent::Kind::PointerUp);
            } else if (key == "tap") {
                ReadPointer(line, value, step, WindowEvent::Kind::PointerDown);
                // A tap at 1.5 is released at 1.56.
                step.at += kTapSeconds;
                ReadPointer(line, Yaml{.kind = Yaml::Kind::Text}, step, WindowEvent::Kind::PointerUp);
            } else if (key == "key") {
                ReadKey(line, value, step);
            } else if (key == "type") {
                step.event = {WindowEvent::Kind::Text, 0, Vector2(0), value.text};
                g_steps.push_back(step);
            } else if (key == "quit") {
                step.quits = true;
                g_steps.push_back(step);
            } else if (key != "at" && key != "in" && key != "for" && key != "finger") {
                const auto nearest = NearestName(key, {"press", "move", "release", "tap", "key", "type",
                                                       "quit", "at", "in", "for", "finger"});
                Refuse(value, "a script can't " + key + (nearest ? "; " + *nearest + "?" : ""));
            }
        }
    }
};

void Send(const WindowEvent& event) {
    Keys::Feed(event);
    Touches::Feed(event);
}

void Do(const Step& step) {
    if (step.quits) return App::Quit();
    WindowEvent event = step.event;
    // Leans on the order of WindowEvent::Kind: everything up to PointerUp is taken for a pointer
    // event.
    const bool isPointer = event.kind <= WindowEvent::Kind::PointerUp;
    if (!isPointer) return Send(event);

    // A finger not seen before gets an entry at zero here, so its first slide would start in the
    // lower left corner.
    Vector2& finger = g_fingers[event.pointer];
    if (event.kind == WindowEvent::Kind::PointerUp) {
        // A slide that went on after the release would keep sending moves for a finger that is up.
        std::erase_if(g_slides, [&](const Slide& slide) { return slide.finger == event.pointer; });
        event.position = finger;
        return Send(event);
    }
    // Positions were stored as shares of the script's screen: [568, 320] became 0.5, 0.5 and lands
    // in the middle of a display of any size.
    event.position *= Display::Size();
    if (!step.path.empty()) {
        const auto place = InputScript::findPlace ? InputScript::findPlace(step.path) : std::nullopt;
        // The step is skipped and the script goes on; the finger keeps its place.
        if (!place) return LogError("input script: there is no " + step.path + " on the screen");
        event.position = *place;
    }
    if (step.slide) {
        // Nothing is sent yet. BeginFrame calls GoOn after the steps, so the slide sends its first
        // move in this same frame.
        g_slides.push_back(
            {event.pointer, finger, event.position, Clock::RealTime(), Clock::RealTime() + *step.slide});
        return;
    }
    finger = event.position;
    Send(event);
}

void GoOn(const Slide& slide) {
    const double now = Clock::RealTime();
    // A slide of 0.5 seconds from x 200 to 600 has a share of 0.5 after 0.25 seconds and stands at
    // 400. Without length it arrives at once instead of dividing by zero.
    const double share =
        slide.end > slide.start ? std::min((now - slide.start) / (slide.end - slide.start), 1.0) : 1;
    const Vector2 place = slide.from + (slide.to - slide.from) * static_cast<float>(share);
    g_fingers[slide.finger] = place;
    Send({WindowEvent::Kind::PointerMoved, slide.finger, place, ""});
}

}  // namespace

std::function<std::optional<Vector2>(const std::string& path)> InputScript::findPlace;

void InputScript::Play(const std::string& text, const std::string& file) {
    g_steps.clear();
    g_slides.clear();
    g_fingers.clear();
    for (const Yaml& line : ParseYaml(text, file).items) Reader{file}.ReadLine(line);
    // Stable, so that steps of the same time keep the order of the file, such as a press before a
    // move.
    std::stable_sort(g_steps.begin(), g_steps.end(),
                     [](const Step& a, const Step& b) { return a.at < b.at; });
    g_next = 0;
    g_start = Clock::RealTime();
    Touches::All();  // from now on the frame takes input
}

void InputScript::PlayFile(const std::string& path) {
    const std::optional<std::string> text = ReadFile(path);
    if (!text) throw ContentError("the input script " + path + " can't be read");
    Play(*text, path);
}

bool InputScript::IsPlaying() { return g_next < g_steps.size() || !g_slides.empty(); }

void InputScript::BeginFrame() {
    const double now = Clock::RealTime() - g_start;
    while (g_next < g_steps.size() && g_steps[g_next].at <= now) Do(g_steps[g_next++]);
    for (const Slide& slide : std::vector(g_slides)) GoOn(slide);
    // Has to follow GoOn: erased earlier, a slide that ended since the last frame would stop short
    // of its target.
    std::erase_if(g_slides, [](const Slide& slide) { return slide.end <= Clock::RealTime(); });
}

}  // namespace torvex
