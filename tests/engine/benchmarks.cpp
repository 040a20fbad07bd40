// Figures of the objects' machinery; "./test --bench" prints them.
#include <cstdio>

#include "engine/app/app.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"

namespace torvex {

class IdlePart : public Component {
    REGISTERED(IdlePart)
public:
    Routine Wait() {
        // A billion seconds never pass within a run, so the routine is always found waiting.
        for (;;) co_await Seconds(1e9);
    }
    float m_number = 0;
    std::string m_text;
    Ref<IdlePart> m_other;
};
DESCRIBE(IdlePart, Component) { FIELDS(m_number, m_text, m_other); }

namespace {

class ObjectsBenchmark : public testing::Test {
protected:
    void SetUp() override {
        // Skipping in SetUp leaves out the test's body, while TearDown still runs.
        if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
    }
    static void Print(const char* what, double seconds, int times, const char* aim) {
        // The aim is printed beside the figure but not checked.
        std::printf("%-44s %8.2f us   (aim: %s)\n", what, seconds / times * 1e6, aim);
    }
};

TEST_F(ObjectsBenchmark, Templates) {
    std::string text = "node: Top\ncomponents: [{IdlePart: {m_number: 3, m_other: P5}}]\nchildren:\n";
    // The top node and 19 children make the 20 components; m_other of the top one points at the
    // child P5.
    for (int i = 0; i < 19; ++i)
        text += "  - {node: P" + std::to_string(i) +
                ", components: [{IdlePart: {m_number: 1.5, m_text: some text}}]}\n";
    const auto source = Template::FromYaml(ParseYaml(text, "Benchmark"), "Benchmark", &LogContentError);
    // The watch starts after the parsing, so only making and destroying are measured.
    const Stopwatch watch;
    for (int i = 0; i < 5000; ++i) {
        DestroyNow(Instantiate(*source));
        Lifecycle::EndFrame();
    }
    Print("make and destroy a template of 20 components", watch.Seconds(), 5000, "under 20 us");
}

TEST_F(ObjectsBenchmark, Frames) {
    for (int i = 0; i < 2000; ++i) Node::Make("Idle")->Add<IdlePart>();
    // What new components do in their first frame stays out of the figure.
    App::RunFrame();
    Stopwatch watch;
    for (int i = 0; i < 1000; ++i) App::RunFrame();
    Print("a frame of 2,000 idle components", watch.Seconds(), 1000, "under 50 us");

    const Ref<IdlePart> host = First<IdlePart>();
    // All routines belong to one component, and only the routines' frame phase is run below, not a
    // whole frame.
    for (int i = 0; i < 1000; ++i) host->Start(host->Wait());
    watch.Restart();
    for (int i = 0; i < 1000; ++i) Routines::Run(RoutinePhase::Frame);
    Print("1,000 waiting routines", watch.Seconds(), 1000, "under 100 us");
}

}  // namespace
}  // namespace torvex
