// The player's switches, fades, and the gears that an engine pretends to have.
#include <filesystem>

#include "engine/app/app.h"
#include "engine/object/life.h"
#include "engine/store/data_folder.h"
#include "game/audio/audio_manager.h"
#include "game/audio/car_engine.h"

namespace torvex::game {
namespace {

class GameAudio : public testing::Test {
protected:
    void SetUp() override {
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
        AudioManager::Create();
    }
    void TearDown() override {
        AudioManager::StopMusic();
        End();
        std::filesystem::remove_all(DataFolder());
    }
    static void End() {
        Life::DestroyChildren(Life::KeptRoot());
        Life::EndFrame();
    }
};

TEST_F(GameAudio, SwitchesMuteAndAreKept) {
    EXPECT_TRUE(AudioManager::IsMusicEnabled() && AudioManager::IsSfxEnabled());
    AudioManager::SetMusicEnabled(false);
    AudioManager::StartMusic();
    EXPECT_FALSE(Audio::IsPlaying("Music_BGM"));
    AudioManager::SetMusicEnabled(true);
    EXPECT_TRUE(Audio::IsPlaying("Music_BGM"));  // it was only waiting

    AudioManager::EnableSFX(false);
    AudioManager::Destroy();
    App::RunFrame();
    AudioManager::Create();
    EXPECT_FALSE(AudioManager::SfxEnabled() || AudioManager::RaceEnabled() || AudioManager::EnginesEnabled());
    EXPECT_TRUE(AudioManager::MusicEnabled());
}

TEST_F(GameAudio, ScreensRouteTheirSounds) {
    EventRouter::Route(VantorAudioEventCode::PlayOneShotSound, SoundClipNames::ClockTickingLoop);
    EXPECT_TRUE(Audio::IsPlaying("UI_ClockTickingLoop"));
    AudioManager::SetSfxEnabled(false);
    EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
    EXPECT_FALSE(Audio::IsPlaying("UI_ClockTickingLoop"));  // stopping always works
    EventRouter::Route(VantorAudioEventCode::PlayOneShotSound, SoundClipNames::RaceGo);
    EXPECT_FALSE(Audio::IsPlaying("UI_RaceGo"));
}

TEST_F(GameAudio, AFadeTurnsRoundHalfWay) {
    const Ref<AudioGroup> group = Node::Make("Group")->Add<AudioGroup>();
    const Ref<AudioFader> fader = group->GetNode()->Add<AudioFader>();
    const auto runFor = [](float seconds) {
        for (const double end = Clock::RealTime() + seconds; Clock::RealTime() < end;) App::RunFrame();
    };
    fader->Fade(AudioFadeType::Out, 1);
    runFor(0.5f);
    EXPECT_NEAR(group->m_volume, 0.5f, 0.05f);
    fader->Fade(AudioFadeType::In, 1);
    runFor(0.25f);
    EXPECT_NEAR(group->m_volume, 0.75f, 0.06f);
    runFor(0.4f);
    EXPECT_EQ(group->m_volume, 1);
    DestroyNow(group->GetNode());
}

TEST(CarEngine, ShiftsAsADriverWould) {
    const Ref<CarEngineAudioParams> params = Node::Make("Engine")->Add<CarEngineAudioParams>();
    constexpr float kStep = 0.02f;
    CarEngine engine(params, 2500);  // 180 mph
    engine.SetState(CarEngine::eState::Driving);
    std::string gears = "0";
    float speed = 0;
    const auto drive = [&](float throttle, float mphPerSecond, float until) {
        while ((until - speed) * mphPerSecond > 0) {
            speed += mphPerSecond * kStep;
            engine.Update(throttle, speed, 0, kStep);
            if (gears.back() != '0' + engine.CurrentGear()) gears += std::to_string(engine.CurrentGear());
            EXPECT_TRUE(engine.RPM() <= params->LimitRPM && engine.Load() >= 0 && engine.Load() <= 1);
        }
    };
    drive(1, 20, 178);
    EXPECT_EQ(gears, "0123");
    drive(0, -60, 100);
    EXPECT_EQ(gears, "0123");  // who brakes hard doesn't shift
    drive(0, -10, 5);
    EXPECT_EQ(gears, "012321");
    drive(0, -10, 0);
    EXPECT_EQ(engine.CurrentGear(), 0);
    EXPECT_EQ(engine.RPM(), params->IdleRPM);
    DestroyNow(params->GetNode());
}

}  // namespace
}  // namespace torvex::game
