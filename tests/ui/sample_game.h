// The whole game with its backend, booted as one of the sample players of "./play --screen".
#pragma once

#include "engine/app/display.h"
#include "engine/input/script.h"
#include "engine/object/node_path.h"
#include "game/race/race_controller.h"
#include "platform/fresh_device.h"
#include "tools/screen_preview.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

// Lets UI tests steer a booted game by node paths and scripted input. Boot has to come first,
// since it creates the m_preview that Show and Await work with. Await runs the game until a
// routine has ended, so tests can treat it as a plain step.
class SampleGame : public FreshDevice {
protected:
    // Payload, clock, language and display are static state that would reach the next test in the
    // same process.
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        EndGame();
        RaceController::SetRaceEventPayload(nullptr);
        Clock::SetScale(1);
        Languages::SwitchTo("EN");
        Display::Simulate({1280, 720});
        Display::SimulateNotch(false);
    }

    void Boot(const std::string& player) {
        m_preview = ScreenPreview::Create();
        Await(m_preview->Boot(player));
    }
    // None when it doesn't open.
    Ref<VantorScreenBase> Show(const ScreenPreview::Sample& sample) {
        Await(m_preview->Prepare(sample));
        Await(m_preview->Open(sample));
        return m_preview->Shown();
    }
    // By the name that "--screen" takes.
    Ref<VantorScreenBase> Show(const std::string& name) {
        for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples())
            if (ScreenPreview::NameOf(sample) == name) return Show(sample);
        ADD_FAILURE() << "there is no screen " << name;
        return nullptr;
    }
    void Await(Routine routine) {
        const RoutineHandle handle = m_preview->Start(std::move(routine));
        // A failed ASSERT leaves only Await, so the caller still goes on.
        ASSERT_TRUE(RunUntil([&] { return !handle.IsRunning(); }, 100'000));
    }

    // Paths begin with the screen's name and may be short: "MessagePopup/Confirm".
    static Ref<Node> NodeAt(const std::string& path) {
        return ResolvePath(*ScreenManager::Get()->GetNode(), path);
    }
    static bool IsShown(const std::string& path) { return NodeAt(path) && NodeAt(path)->IsActive(); }
    static std::string TextAt(const std::string& path) {
        // A missing or inactive node reads as empty, so expecting a real text also checks that it
        // is shown.
        return IsShown(path) ? NodeAt(path)->FindInChildren<Label>()->GetText() : "";
    }
    void Tap(const std::string& path) {
        InputScript::Play("- {tap: /Game/ScreenManager/" + path + "}", "");
        // Gives the tap time to take effect, so callers can check the result directly.
        Run(0.8);
    }
    void PressBack() {
        InputScript::Play("- {key: Escape}", "");
        Run(0.8);
    }

    Ref<ScreenPreview> m_preview;
};

}  // namespace torvex::game
