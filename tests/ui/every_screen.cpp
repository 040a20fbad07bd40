// Opens every screen that has a template, on each kind of display, in both languages. A new screen needs no new test.
#include <cstdio>
#include <ctime>
#include <regex>
#include <set>

#include "engine/app/display.h"
#include "engine/app/window.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/uikit/control.h"
#include "engine/uikit/drawing.h"
#include "engine/uikit/group.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/pointer.h"
#include "engine/uikit/screens/screen_base.h"
#include "tools/screen_problems.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

class EveryScreen : public SampleGame {
protected:
    // Opens each sample anew for each device and goes on after a failure, so one run lists the
    // problems of all screens. The language is set before the game boots.
    void CheckAll(const std::string& player, const char* language) {
        struct Device {
            const char* name;
            Vector2 size;
            bool hasNotch;
        };
        // 1560 by 720 is 19.5 to 9, and it is the only one with a notch.
        const Device devices[] = {
            {"16:9", {1280, 720}, false}, {"19.5:9", {1560, 720}, true}, {"4:3", {1024, 768}, false}};
        Languages::SwitchTo(language);
        Boot(player);
        for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples())
            for (const Device& device : devices) {
                SCOPED_TRACE(ScreenPreview::NameOf(sample) + " at " + device.name);
                // Size and notch must be set before Show, so that the screen is laid out for this
                // display.
                Display::Simulate(device.size);
                Display::SimulateNotch(device.hasNotch);
                // The log goes on through all samples, so only what is added from here on belongs
                // to this screen.
                const int errorsBefore = CaughtLog::errors;
                const size_t linesBefore = CaughtLog::lines.size();
                const Ref<VantorScreenBase> screen = Show(sample);
                EXPECT_TRUE(screen) << "it doesn't open";
                for (const std::string& problem :
                     screen ? FindScreenProblems(*screen) : std::vector<std::string>())
                    ADD_FAILURE() << problem;
                DrawUi();  // sprites and fonts load now
                // Checked after drawing, because a missing sprite or font is only noticed when it
                // loads.
                EXPECT_EQ(CaughtLog::errors, errorsBefore) << LogSince(linesBefore);
            }
    }

    // Joins the lines logged since the given count, and is empty when nothing was added.
    static std::string LogSince(size_t first) {
        std::string text;
        for (size_t i = first; i < CaughtLog::lines.size(); ++i) text += CaughtLog::lines[i] + "\n";
        return text;
    }
};

// One test for each pair of player and language, so that each can be run and reported by itself.
TEST_F(EveryScreen, IsSoundForTheMidPlayerInEnglish) { CheckAll("mid", "EN"); }
TEST_F(EveryScreen, IsSoundForTheMidPlayerInGerman) { CheckAll("mid", "DE"); }
TEST_F(EveryScreen, IsSoundForTheVeteranInEnglish) { CheckAll("veteran", "EN"); }
TEST_F(EveryScreen, IsSoundForTheVeteranInGerman) { CheckAll("veteran", "DE"); }

// What there is to see on the screens, without numbers, which may count by themselves.
std::set<std::string> Look() {
    static const std::regex kNumbers("[0-9]+");
    std::set<std::string> look;
    // A std::function, because it calls itself for the children.
    const std::function<void(const Ref<Node>&, const std::string&)> add = [&](const Ref<Node>& node,
                                                                              const std::string& above) {
        // An inactive node hides all that is below it, so its children are left out too.
        if (!node->IsActive()) return;
        const std::string path = above + "/" + node->Name();
        const auto label = node->Find<Label>();
        const auto group = node->Find<CanvasGroup>();
        // An entry is path, text and opacity. "Lap 2" and "Lap 3" look the same here, and opacity
        // is rounded to one decimal, so a change from 1.00 to 0.98 doesn't count.
        look.insert(Format("{0} {1} {2:F1}", path,
                           label ? std::regex_replace(label->GetText(), kNumbers, "") : "",
                           group ? group->Alpha() : 1));
        for (const Ref<Node>& child : node->Children()) add(child, path);
    };
    if (ScreenManager::Exists()) add(ScreenManager::Get()->GetNode(), "");
    return look;
}

TEST_F(EveryScreen, CanBeLeftByEachButtonThatSaysSo) {
    // Anchored at both ends: "Close" fits, while "CloseAll" would not.
    const std::regex leaves("^(Close|Back|Cancel|Confirm|Continue)$");
    Boot("mid");
    for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples()) {
        std::set<std::string> tried;
        // Each pass opens the screen afresh and presses one button not yet tried, since a press
        // may close the screen. With Close and Back the first two passes press one each, and the
        // third finds nothing new and ends the loop.
        for (bool isThroughAll = false; !isThroughAll;) {
            const Ref<VantorScreenBase> screen = Show(sample);
            Run(0.5);
            isThroughAll = true;
            // isThroughAll is already true, and there is nothing to press on a screen that didn't
            // open.
            if (!screen) break;
            for (const auto& [node, middle] : Pointers::Reachable()) {
                const Ref<Control> control = node->Find<Control>();
                // The order matters: insert comes last, so a name counts as tried only when the
                // button belongs to this screen, has a fitting name and can be pressed. Buttons of
                // the same name are tried once for each sample.
                if (!node->IsChildOf(*screen->GetNode()) || !std::regex_search(node->Name(), leaves) ||
                    (control && !control->CanBePressed()) || !tried.insert(node->Name()).second)
                    continue;
                const auto before = Look();
                // Down and up 0.08 s apart at the same point make a tap. The second after it
                // leaves time for the screen to react.
                Touches::Feed({WindowEvent::Kind::PointerDown, 1, middle});
                Run(0.08);
                Touches::Feed({WindowEvent::Kind::PointerUp, 1, middle});
                Run(1);
                EXPECT_NE(Look(), before) << ScreenPreview::NameOf(sample) << ": " << node->Name();
                isThroughAll = false;
                // The press may have changed what can be reached, so the rest of the list is no
                // longer used.
                break;
            }
        }
    }
}

// Its reason may be over before it stands: a reset closes all popups, and a scene ends with all that is open.
TEST_F(EveryScreen, CanBeCalledOffWhileItLoads) {
    using Code = VantorUIEventCode;
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    for (const ScreenResource* resource : ScreenManager::Get()->AllResources()) {
        const Value name = VantorScreenManager::ResourceIndexToEnum(resource->ResourceIndex());
        // Only popups and overlays that still have to load are of interest: what has an instance
        // already would skip the loading, and what has no prefab can't load.
        if (resource->PrefabPath().empty() || resource->Instance() || name.Is<ScreenNames>()) continue;
        SCOPED_TRACE(resource->ID());
        const int errorsBefore = CaughtLog::errors;
        const size_t linesBefore = CaughtLog::lines.size();
        // Opening and closing follow each other without a frame between them, so the close comes
        // before the opening could be finished.
        EventRouter::Route(name.Is<PopupNames>() ? Code::OpenPopup : Code::OpenOverlay, name);
        EventRouter::Route(name.Is<PopupNames>() ? Code::ClosePopup : Code::CloseOverlay, name);
        Run(0.5);
        EXPECT_TRUE(ScreenManager::Get()->AllAssetsLoaded());
        // An instance may well remain after loading, but it must not be open.
        EXPECT_FALSE(resource->Instance() && resource->Instance()->IsOpen());
        EXPECT_EQ(CaughtLog::errors, errorsBefore) << LogSince(linesBefore);
    }
}

TEST_F(EveryScreen, TheCheckFindsEachKindOfProblem) {
    // Each row gives the components of one node and the end of the message it must cause. The last
    // two differ in InvisibleHitZone: without it the button has nothing that could be touched.
    const std::pair<const char*, const char*> cases[] = {
        {"{VantorText: {m_text: BUTTON_OK}}", "key or placeholder"},
        {"{VantorText: {m_text: 'Lap {0}'}}", "key or placeholder"},
        {"{Rectangle: {anchor: centre, size: [60, 200]}}, {VantorText: {m_text: Höchstgeschwindigkeit}}",
         "leaves its box"},
        {"{Rectangle: {anchor: centre, size: [60, 30]}}, {VantorText: {m_text: one two six}}",
         "leaves its box"},
        {"{Rectangle: {anchor: left, position: [-8, 0], size: [72, 72]}}, InvisibleHitZone, Button",
         "outside the safe area"},
        {"{Rectangle: {anchor: centre, size: [72, 72]}}, Button", "takes no touches"},
    };
    Display::SimulateNotch(true);
    for (const auto& [components, expected] : cases) {
        const std::string yaml =
            std::string(
                "template: BareFrame\ncomponents: [VantorScreenBase]\nchildren: [{node: It, components: [") +
            components + "]}]";
        const Ref<Node> screen = Instantiate(*Template::FromYaml(ParseYaml(yaml, ""), "", &LogContentError));
        const auto problems = FindScreenProblems(*screen->Find<VantorScreenBase>());
        // Stops the test when the count is wrong, because the next line reads problems[0].
        ASSERT_EQ(problems.size(), 1u) << components;
        EXPECT_TRUE(problems[0].ends_with(expected)) << problems[0];
        Destroy(screen);
        // Gives the destroyed screen some frames to go before the next one is built.
        Run(0.1);
    }
}

TEST_F(EveryScreen, TheCheckMeasuresForThumbsAndEyes) {
    // Doubled braces come out of Format as single ones. Without automatic padding the zone is
    // measured at just the size given, which the expected millimetres rely on.
    const auto button = [](int x, const char* size) {
        return Format(
            "{{node: At{0}, components: [{{Rectangle: {{anchor: centre, position: [{0}, 0], size: {1}}}}}, "
            "{{InvisibleHitZone: {{m_autoPadding: false}}}}, Button]}}",
            x, size);
    };
    // The plate comes first and so lies behind the text, which gives the contrast a known
    // background.
    const auto text = [](const char* looks) {
        return Format(
            "{{node: Plate, components: [{{Image: {{colour: bone}}}}]}}, {{node: It, components: "
            "[{{VantorText: {{m_text: Gears, m_overflow: Overflow, {0}}}}}]}}",
            looks);
    };
    // On this display a unit is about 0.0945 mm. Buttons 70 wide at 0 and 78 leave 8 units, or
    // 0.76 mm, and both are reported, hence 2; at 82 the gap is 12 units and passes. 200 by 60
    // units are 18.9 by 5.7 mm, too low for a thumb. The faint colour passes as a title but not as
    // body text, so larger text may have less contrast.
    const std::tuple<std::string, size_t, const char*> cases[] = {
        {button(0, "[70, 70]") + "," + button(82, "[70, 70]"), 0, ""},
        {button(0, "[70, 70]") + "," + button(78, "[70, 70]"), 2, "is 0.76 mm from"},
        {button(0, "[200, 60]"), 1, "is touched on 18.9 x 5.7 mm"},
        {text("style: body, colour: ink"), 0, ""},
        {text("style: title, colour: textFaint"), 0, ""},
        {text("style: body, colour: textFaint"), 1, "has a contrast of 4.04 to 1: #7A7468FF on #F3EFE6FF"},
        {text("m_size: 12, colour: ink"), 1, "has capitals of 0.82 mm"},
    };
    // The millimetres in the table hold only for this size of display.
    Display::Simulate({1560, 720});
    Display::SimulateNotch(true);
    for (const auto& [children, count, expected] : cases) {
        const std::string yaml =
            "template: BareFrame\ncomponents: [VantorScreenBase]\nchildren: [" + children + "]";
        const Ref<Node> screen = Instantiate(*Template::FromYaml(ParseYaml(yaml, ""), "", &LogContentError));
        const auto problems = FindScreenProblems(*screen->Find<VantorScreenBase>());
        // Rows that expect 0 end here, as the loop below then has nothing to compare.
        EXPECT_EQ(problems.size(), count) << children;
        for (const std::string& problem : problems)
            EXPECT_NE(problem.find(expected), std::string::npos) << problem;
        Destroy(screen);
        Run(0.1);
    }
}

// The work of the game's own thread, so that a busy machine doesn't count.
double MillisecondsWorked() {
    timespec time{};
    // This clock counts the processor time of the calling thread, so waiting isn't in it, and it
    // must be read on the thread that is measured.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    // Seconds and nanoseconds both become milliseconds: 1 s and 500,000,000 ns give 1500.
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// Milliseconds that a screen takes of the game's own thread.
struct ScreenTimes {
    std::string name;
    double cold = 0;   // the longest frame while it opens, with nothing of it in memory
    double warm = 0;   // the same when it was seen before
    double still = 0;  // a frame once it rests, without the scene behind it
};

// Takes the list by value because it sorts it. The member pointer picks the time, both for sorting
// from the largest down and for printing.
void PrintSlowest(std::vector<ScreenTimes> screens, const char* what, double ScreenTimes::*time) {
    constexpr size_t kCount = 10;
    std::ranges::sort(screens, std::greater(), time);
    std::printf("\nThe slowest: %s\n", what);
    for (size_t i = 0; i < std::min(kCount, screens.size()); ++i)
        std::printf("%-44s %8.2f ms\n", screens[i].name.c_str(), screens[i].*time);
}

TEST_F(EveryScreen, Benchmark) {
    // Runs only on request, and it prints its times without failing on any of them.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Window::Open("Benchmark", 640, 360);  // few pixels, since a program draws them here
    Renderer::Start();
    Quality::SetLevel(0);
    const auto frame = [] {
        const double before = MillisecondsWorked();
        App::RunFrame();
        return MillisecondsWorked() - before;
    };
    // The median of 15 frames, so that a single slow one doesn't count.
    const auto stillFrame = [&] {
        std::vector<double> times(15);
        std::ranges::generate(times, frame);
        std::ranges::sort(times);
        return times[times.size() / 2];
    };
    // Sets up what lies behind the sample, with drawing off meanwhile, and returns what a still
    // frame of that scene costs before the sample opens.
    const auto prepare = [&](const ScreenPreview::Sample& sample) {
        Renderer::SetDrawing(false);
        Await(m_preview->Prepare(sample));
        Renderer::SetDrawing(true);
        return stillFrame();
    };
    // Runs frames until the opening routine is done and keeps the longest, since one long frame is
    // felt as a stutter even when the mean is low.
    const auto open = [&](const ScreenPreview::Sample& sample) {
        double longest = 0;
        for (const RoutineHandle opening = m_preview->Start(m_preview->Open(sample)); opening.IsRunning();)
            longest = std::max(longest, frame());
        return longest;
    };
    Boot("mid");
    std::vector<ScreenTimes> screens;
    std::printf("%-44s %11s %11s %11s\n", "", "first", "again", "still");
    for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples()) {
        ScreenTimes times{ScreenPreview::NameOf(sample)};
        prepare(sample);
        // An instance left by an earlier sample would make the first opening look warm. A screen
        // that is open now is part of the scene and stays.
        if (const auto screen = sample.name.If<ScreenNames>();
            screen && !ScreenManager::Get()->IsScreenOpen(*screen))
            EventRouter::Route(VantorUIEventCode::DestroyScreen, *screen);
        // Must follow the destruction, since only then are the screen's resources unused and can
        // be unloaded.
        Resources::UnloadUnused();
        times.cold = open(sample);
        // Prepared again, so that the second opening starts from the same scene, now with the
        // screen's resources already loaded once.
        const double scene = prepare(sample);
        times.warm = open(sample);
        // The scene's own cost is taken off. The two are measured apart and vary, so a light
        // screen could come out below zero: 1.20 - 1.25 counts as 0.
        times.still = std::max(stillFrame() - scene, 0.0);
        std::printf("%-44s %8.2f ms %8.2f ms %8.3f ms\n", times.name.c_str(), times.cold, times.warm,
                    times.still);
        screens.push_back(times);
    }
    PrintSlowest(screens, "longest frame of a first opening (aim: 33 ms)", &ScreenTimes::cold);
    PrintSlowest(screens, "longest frame of the next opening (aim: 33 ms)", &ScreenTimes::warm);
    PrintSlowest(screens, "still frame (aim: 0.3 ms)", &ScreenTimes::still);
    // Taken down in the reverse order of the start: the nodes and the game go while the renderer
    // still runs, and the window closes last.
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    EndGame();
    Renderer::Stop();
    Window::Close();
}

}  // namespace
}  // namespace torvex::game
