// The desk on which engines are heard without a car.
#include "engine/uikit/effects/image_effects.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screen.h"
#include "listen.h"
#include "tools/car_engine_audio_tester.h"

namespace torvex::game {
namespace {

// Works the desk through the handlers of its buttons and reads the outcome from its labels, as a
// listener would see it. SetUp keeps the engine's parameters, which the tests compare with the
// numbers shown or change before they start the engine. Time passes only as frames are run, so
// each press is followed by some before anything is read. The last test listens to the sound
// itself.
class EngineAudioTester : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        m_tester = Instantiate("CarEngineAudioTester")->Find<CarEngineAudioTester>();
        App::RunFrame();
        m_params = m_tester->GetNode()->FindInChildren<CarEngineAudioParams>();
    }
    std::string Engine() const {
        return m_tester->GetNode()->FindNode("Heading/Header/Engine")->Find<Label>()->GetText();
    }
    std::string TextOf(const std::string& number) const {
        return m_tester->GetNode()
            ->FindNode("Content/Numbers/" + number + "/Value")
            ->Find<Label>()
            ->GetText();
    }
    // std::stof throws if the label doesn't begin with a number, which fails the test too.
    float Number(const char* name) const { return std::stof(TextOf(name)); }

    Ref<CarEngineAudioTester> m_tester;
    Ref<CarEngineAudioParams> m_params;
};

TEST_F(EngineAudioTester, RevsAtAStandstillOnceStarted) {
    EXPECT_EQ(Number("Revs"), m_params->IdleRPM);
    EXPECT_EQ(Engine(), "EIGHTCYLINDER");
    m_tester->OnStartEngineClicked();
    std::set<float> loads;
    // Both begin beyond what the revs should reach, so the first frame replaces them.
    float least = 1e6f, most = 0;
    for (int frame = 0; frame < 200; ++frame) {
        App::RunFrame();
        loads.insert(Number("Load"));
        least = std::min(least, Number("Revs"));
        most = std::max(most, Number("Revs"));
    }
    // A set keeps each value once: in 200 frames the load was both 0 and 1, and nothing between.
    EXPECT_EQ(loads, (std::set<float>{0, 1}));
    // The revs may overshoot the upper end of the torque peak by 500 but never drop below its
    // lower end, and they must swing by more than 500.
    EXPECT_GE(least, m_params->MinPeakTorqueRPM);
    EXPECT_GT(most, least + 500);
    EXPECT_LE(most, m_params->MaxPeakTorqueRPM + 500);
}

TEST_F(EngineAudioTester, ClimbsThroughItsGearsAndBack) {
    struct Case {
        const char* name;
        bool hasInfiniteGears;
        const char* gears;
    };
    for (const Case& c : {Case{"up to the last but one", false, "1 2 3 "},
                          {"and on in the top gear", true, "1 2 3 1 (INF) 2 (INF) 3 (INF) 4 (INF) "}}) {
        SCOPED_TRACE(c.name);
        m_params->InfiniteGears = c.hasInfiniteGears;
        // With equal ranges, a longer stay in a gear means a slower climb and not a longer way.
        m_params->MaxRPMMaxCeiling = m_params->MaxRPMMinCeiling;  // all virtual gears reach equally far
        m_params->InfiniteGearMinRPMMaxCeiling = m_params->InfiniteGearMinRPMMinCeiling;
        m_tester->OnStartEngineClicked();
        m_tester->OnEngineThrottleOn();
        std::string gears;
        std::vector<double> changes;
        // The case without infinite gears makes three changes and runs until this limit; the other
        // stops at its seventh.
        const double end = Clock::Time() + 40;
        for (std::string last = "0"; changes.size() < 7 && Clock::Time() < end;) {
            App::RunFrame();
            // exchange hands back the old text and stores the new one, so past this line last is
            // the gear just reached. It starts as "0", which keeps the standstill out of the list.
            if (TextOf("Gear") == std::exchange(last, TextOf("Gear"))) continue;
            gears += last + " ";
            changes.push_back(Clock::Time());
        }
        EXPECT_EQ(gears, c.gears);
        EXPECT_EQ(TextOf("Speed"), "200.00");
        // Entries 4, 5 and 6 are the changes to 2, 3 and 4 (INF), so the stay in 3 (INF) is
        // compared with that in 2 (INF). The count guards the indexes if a change is missing.
        if (c.hasInfiniteGears && changes.size() == 7)
            EXPECT_GT(changes[6] - changes[5], changes[5] - changes[4]) << "each climbs more slowly";
        SavePicture("engine_audio");

        m_tester->OnEngineThrottleOff();
        // The next case goes on with the same desk, so the car has to come to rest first.
        RunFor(13);
        EXPECT_EQ(TextOf("Speed"), "0.00");
        EXPECT_EQ(TextOf("Gear"), "0");
    }
}

TEST_F(EngineAudioTester, IsHeardOnceStartedAndAnotherEngineTakesOver) {
    EXPECT_EQ(Peak(Listen([] { RunFor(0.5); })), 0);
    EXPECT_GT(Peak(Listen([&] { m_tester->OnStartEngineClicked(), RunFor(0.5); })), 0.01f);
    m_tester->ChooseEngine(SFX::Engine::Supercar);
    App::RunFrame();
    EXPECT_EQ(Engine(), "SUPERCAR");
    // The parameters of the first engine must have gone, not lie beside the new ones.
    EXPECT_EQ(m_tester->GetNode()->FindAllInChildren<CarEngineAudioParams>().size(), 1u);
}

}  // namespace
}  // namespace torvex::game
