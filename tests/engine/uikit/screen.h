// A canvas for one test, made from a text; what was on the screen before is gone.
#pragma once

#include "core/files.h"
#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/engine.h"
#include "engine/input/script.h"
#include "engine/object/lifecycle.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/picture.h"

namespace torvex {

class UiTest : public testing::Test {
public:
    // children: nodes as a template has them.
    static Ref<Node> Show(const std::string& children) {
        const std::string text = "node: Screen\ncomponents: [Canvas]\nchildren:\n" + children;
        const Shared<Template> made =
            Template::FromYaml(ParseYaml(text, "Test.yaml"), "Test.yaml",
                               [](const std::string&, int line, const std::string& what) {
                                   ADD_FAILURE() << line << ": " << what;
                               });
        return Instantiate(*made);
    }

protected:
    void SetUp() override { Display::Simulate({1136, 640}); }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        App::RunFrame();
        Display::Simulate({1280, 720});
    }

    static void RunFor(double seconds) {
        for (const double end = Clock::RealTime() + seconds; Clock::RealTime() < end;) App::RunFrame();
    }
    // Until all images are there.
    static void Settle() {
        do App::RunFrame();
        while (Clock::IsHeld());
        App::RunFrame();
    }
    // Plays a script of touches and keys, and lets the time pass.
    static void Play(const std::string& script, double seconds = 0.6) {
        InputScript::Play(script, "Test script");
        RunFor(seconds);
    }
    static void SavePicture(const std::string& name) {
        const Pixels picture = PictureOfUi(1136, 640, *Colour::FromHex("#59544C"));
        EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/" + name + ".png", picture));
        Display::Simulate({1136, 640});
    }

    // Left, bottom, right and top in pixels from the lower left corner of the screen.
    static Vector4 PlaceOf(const std::string& path) {
        const auto corners = Node::FindFromRoot("/Screen/" + path)->Find<Rectangle>()->WorldCorners();
        return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
    }
};

inline void ExpectNear(const Vector4& found, const Vector4& expected, float slack = 0.01f) {
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(found[i], expected[i], slack) << "number " << i;
}

}  // namespace torvex
