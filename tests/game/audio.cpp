// The player's switches, fades, and the gears that an engine pretends to have.
#include <filesystem>
#include <set>

#include "caught_log.h"
#include "developer_page.h"
#include "engine/object/lifecycle.h"
#include "engine/store/data_folder.h"
#include "game/audio/audio_manager.h"
#include "game/audio/audio_triggers.h"
#include "game/audio/car_engine.h"
#include "game/audio/pitch_matched_fade.h"
#include "game/base/database_asset_manager.h"
#include "game/cars/car_audio.h"
#include "game/driving/driver.h"
#include "game/race/race_sounds.h"
#include "generator/sheets/sheet.h"
#include "listen.h"
#include "loudness.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/sound_check.h"

namespace torvex::game {
namespace {

// Each test gets a data folder, preferences and an audio manager of its own. The switches and the
// last race's piece are kept between starts, so a test that shared a folder with another would
// begin with that one's choices.
class GameAudio : public testing::Test {
protected:
    void SetUp() override {
        // The random Guid makes the folder's name unique, so that two runs on one machine at once
        // don't meet in the temporary directory.
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
        VantorPlayerPrefs::Create();  // an earlier test has ended it
        AudioManager::Create();
    }
    // SetUp undone in reverse: the objects go first, and only then the folder that they were set
    // up with. The other way round, an object could still find its folder missing.
    void TearDown() override {
        AudioManager::StopMusic();
        End();
        std::filesystem::remove_all(DataFolder());
    }
    // EndFrame closes the frame in which the children were destroyed, so nothing waits for a later
    // App::RunFrame that a finished test would never make.
    static void End() {
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::EndFrame();
    }
};

// Checks two things about the switches: that one turned off holds a sound back without forgetting
// that it was asked for, and that the choice outlives the manager.
TEST_F(GameAudio, SwitchesMuteAndAreKept) {
    EXPECT_TRUE(AudioManager::IsMusicEnabled() && AudioManager::IsSfxEnabled());
    AudioManager::SetMusicEnabled(false);
    AudioManager::StartMusic();
    EXPECT_FALSE(Audio::IsPlaying("Music_BGM"));
    AudioManager::SetMusicEnabled(true);
    EXPECT_TRUE(Audio::IsPlaying("Music_BGM"));  // it was only waiting

    // This one switch has to turn off the effects, the race and the engines together, as the three
    // getters below show, and must leave the music alone.
    AudioManager::EnableSFX(false);
    // Destroying the manager, letting a frame pass and creating it again imitates the next start
    // of the game. What the new manager answers must come from what was kept.
    AudioManager::Destroy();
    App::RunFrame();
    AudioManager::Create();
    EXPECT_FALSE(AudioManager::SfxEnabled() || AudioManager::RaceEnabled() || AudioManager::EnginesEnabled());
    EXPECT_TRUE(AudioManager::MusicEnabled());
}

// The names that are routed have no prefix, while the events that play begin with UI_, so this
// also checks the way from a screen's name to the event.
TEST_F(GameAudio, ScreensRouteTheirSounds) {
    EventRouter::Route(VantorAudioEventCode::PlayOneShotSound, SoundClipNames::ClockTickingLoop);
    EXPECT_TRUE(Audio::IsPlaying("UI_ClockTickingLoop"));
    // The loop is already playing when the effects are switched off. If stopping obeyed the switch
    // as playing does, nothing could end it any more.
    AudioManager::SetSfxEnabled(false);
    EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
    EXPECT_FALSE(Audio::IsPlaying("UI_ClockTickingLoop"));  // stopping always works
    EventRouter::Route(VantorAudioEventCode::PlayOneShotSound, SoundClipNames::RaceGo);
    EXPECT_FALSE(Audio::IsPlaying("UI_RaceGo"));
}

// A fade that is turned round must go on from the volume it has reached, at the speed of a whole
// fade. Out for 0.5 s leaves 0.5, and in for 0.25 s at 1 per second makes 0.75. Beginning again
// from silence would give 0.25, and stretching the remaining half over a full second 0.625; both
// lie outside the tolerance.
TEST_F(GameAudio, AFadeTurnsRoundHalfWay) {
    const Ref<AudioGroup> group = Node::Make("Group")->Add<AudioGroup>();
    const Ref<AudioFader> fader = group->GetNode()->Add<AudioFader>();
    fader->Fade(AudioFadeType::Out, 1);
    RunFor(0.5f);
    EXPECT_NEAR(group->m_volume, 0.5f, 0.05f);
    fader->Fade(AudioFadeType::In, 1);
    RunFor(0.25f);
    EXPECT_NEAR(group->m_volume, 0.75f, 0.06f);
    // By now 0.65 s have passed since the turn and only 0.5 s were needed. The volume must
    // therefore have stopped at exactly 1, not run past it.
    RunFor(0.4f);
    EXPECT_EQ(group->m_volume, 1);
    DestroyNow(group->GetNode());
}

// The recording has three parts of 990 ms: racing, paused from 990, racing again from 1980. The
// measured windows begin about half a second after each change, which is the time a fade may take:
// 1450 is 460 ms after the pause, 2500 is 520 ms after its end.
TEST_F(GameAudio, APauseSilencesTheRoadWithinItsFade) {
    // Music would fill the pause and hide whether the road has fallen silent.
    AudioManager::SetMusicEnabled(false);
    const std::vector<float> heard = Listen([] {
        AudioManager::StartRace();
        AudioManager::PlaySfx(SFX::Car::Skid1);
        AudioManager::PlaySfx(SFX::Engine::Buggy);
        RunFor(0.99f);
        // With the clock's scale at 0 the game's time stands still, yet the fade has to finish, so
        // it can't depend on scaled time.
        Clock::SetScale(0);
        AudioManager::PauseRace(true);
        RunFor(0.99f);
        Clock::SetScale(1);
        AudioManager::PauseRace(false);
        RunFor(0.99f);
        AudioManager::EndRace();
    });
    // Takes milliseconds and turns them into samples, 48 to each at 48,000 a second: peak(500,
    // 1000) looks at 24,000 samples from number 24,000 on.
    const auto peak = [&](size_t from, size_t to) {
        return Peak(std::span(heard).subspan(from * 48, (to - from) * 48));
    };
    EXPECT_GT(peak(500, 1000), 0.1f);
    EXPECT_LT(peak(1450, 2000), 0.001f);
    EXPECT_GT(peak(2500, 2950), 0.1f);
}

// Coming back from another app may only restore what was there before. Where the music played it
// must return by itself, and where it was stopped the return mustn't start it.
TEST_F(GameAudio, TheMenusMusicComesBackFromAnotherAppOnlyWhereItPlayed) {
    for (const bool isInMenu : {true, false}) {
        isInMenu ? AudioManager::StartMusic() : AudioManager::StopMusic();
        App::SetPaused(true);
        EXPECT_FALSE(Audio::IsPlaying("Music_BGM"));
        App::SetPaused(false);
        EXPECT_EQ(Audio::IsPlaying("Music_BGM"), isInMenu);
    }

    // The loop has ended with the music stopped, so it is the hold itself that brings the music in
    // when its 0.5 s are over. Returning from another app during the hold mustn't cut it short, or
    // the fanfare and the music would sound together.
    AudioManager::HoldMusic(0.5f);  // for a fanfare
    App::SetPaused(true);
    App::SetPaused(false);
    EXPECT_FALSE(Audio::IsPlaying("Music_BGM"));
    RunFor(0.6f);
    EXPECT_TRUE(Audio::IsPlaying("Music_BGM"));
}

// Music and sting are asked for while the app is already paused, so there is nothing playing that
// the pause could have stopped. They have to stay silent for as long as it lasts.
TEST_F(GameAudio, NothingIsHeardOfAGameInTheBackgroundAlsoWhenItBeginsThere) {
    const auto heard = Listen([] {
        App::SetPaused(true);
        AudioManager::StartMusic();
        AudioManager::StartWinSting();
        RunFor(2);
        App::SetPaused(false);
        RunFor(2);
    });
    // The first half is the time in the background. 4800 samples, a tenth of a second, are left
    // off its end so that the return itself isn't counted: of about 4 s, the span covers the first
    // 1.9.
    const auto middle = std::span(heard).subspan(0, heard.size() / 2 - 4800);
    EXPECT_LT(Peak(middle), 0.001f);
    // The whole recording must contain something, else the silence above would prove nothing.
    EXPECT_GT(Peak(heard), 0.05f);
}

// Sounds can be written into a template without code. The delay of 0.5 s is checked from both
// sides, at 0.4 s and at 0.6 s after the box was made.
TEST_F(GameAudio, TemplatesAskForSounds) {
    const std::string text =
        "node: Box\ncomponents: [{AudioOnAwake: {Sound: UI_LevelUpSting, Delay: 0.5}}, AudioEventRouter]";
    const Ref<Node> box = Instantiate(*Template::FromYaml(ParseYaml(text, "Box"), "Box", LogContentError));
    RunFor(0.4f);
    EXPECT_FALSE(Audio::IsPlaying("UI_LevelUpSting"));
    RunFor(0.2f);
    EXPECT_TRUE(Audio::IsPlaying("UI_LevelUpSting"));
    box->Send("StopOneShotSound", std::string("LevelUpSting"));
    EXPECT_FALSE(Audio::IsPlaying("UI_LevelUpSting"));

    // Two calls follow, but only one may leave a line in the log: an empty name and an unknown one
    // aren't treated alike.
    const CaughtLog log;
    for (const char* name : {"", "Kazoo"}) box->Find<AudioEventRouter>()->PlayOneShotSound(name);
    EXPECT_EQ(log.lines.size(), 1u);
    DestroyNow(box);
}

TEST_F(GameAudio, AHitSoundsLikeWhatWasHit) {
    struct Case {
        const char *thing, *heard;  // "Part" is hit
    };
    // The car is told only which node it touched, so the material has to be found from there. It
    // may stand on the part itself, as with the pumpkin, or on a node above it, as with the fence.
    // A wall, or a prop that names no material, sounds like a vehicle.
    const Case cases[] = {
        {"{node: Wall, children: [{node: Part, layer: WallCollision}]}", "Vehicle"},
        {"{node: Bin, children: [{node: Part, layer: Prop}]}", "Vehicle"},
        {"{node: Fence, components: [{PropController: {m_propMaterial: Wood}}], children: [{node: Part, "
         "layer: "
         "Prop}]}",
         "Wood"},
        {"{node: Field, children: [{node: Part, layer: Prop, components: [{PhysicalProp: {PropMaterial: "
         "Pumpkin}}]}]}",
         "Pumpkin"},
    };
    DatabaseAssetManager::Initialise();
    const TestTrack track(Straight(200));
    NewRace(track, 1);
    const Ref<CarController> car = AddCar(CarDatabase::GetByPrefabName("Halden_Coupe"), 0,
                                          track.PoseAt(20, 0), CarController::ePlayerType::Local);
    // Returns the names of all collision sounds that play right after the hit, joined together.
    // Two at once would give "VehicleWood" and match no case.
    const auto hit = [&](const char* thing) {
        car->Audio->PlayCollisionSound(
            Instantiate(*Template::FromYaml(ParseYaml(thing, "Thing"), "Thing", LogContentError))
                ->FindNode("Part"),
            1);
        std::string heard;
        for (const std::string sound : {"Vehicle", "Wood", "Pumpkin"})
            if (Audio::IsPlaying("Car_Collision" + sound)) heard += sound;
        // These frames let the sound die away. The first two cases both expect "Vehicle", and a
        // rest of the first would pass for the second.
        for (int i = 0; i < 75; ++i) App::RunFrame();
        return heard;
    };
    // The very hit that must be heard after the start has to be silent before it.
    EXPECT_EQ(hit(cases[0].thing), "") << "before the start";
    StartRace();
    for (const Case& c : cases) EXPECT_EQ(hit(c.thing), c.heard) << c.thing;
    EndScene();
}

// The whole way from a collision in the physics to its sound, where the test above calls the sound
// directly.
TEST_F(GameAudio, AConeIsHeardWhenItIsHit) {
    DatabaseAssetManager::Initialise();
    const TestTrack track(Straight(300));
    NewRace(track, 1);
    const Ref<CarController> car = AddCar(CarDatabase::GetByPrefabName("Halden_Coupe"), 0,
                                          track.PoseAt(20, 0), CarController::ePlayerType::Local);
    car->GetNode()->Add<TestPlayer>();
    const Ref<Node> place = Node::Make("Place");
    place->SetWorldPose(track.PoseAt(80, 0));
    Instantiate("RoadCone", place);
    StartRace();
    bool isHeard = false;
    // The loop stops at the first frame in which the sound plays, so the distance read afterwards
    // is that of the hit. It must lie between 75 and 83, with the cone at 80; a sound from
    // anything met earlier would fail there.
    for (int i = 0; i < 8 * kSecond / 2 && !isHeard; ++i) {
        App::RunFrame();
        isHeard = Audio::IsPlaying("Car_CollisionVehicle");
    }
    EXPECT_TRUE(isHeard);
    EXPECT_NEAR(car->SplineTracker->CurrentSplineDistance(), 79, 4);
    EndScene();
}

TEST_F(GameAudio, NeighbouringSkidsMixAtOnePitch) {
    const Ref<Node> skid = Node::Make("Skid");
    // The layers are made before the blend is added, because its Layers() is read at once.
    for (int i = 0; i < 3; ++i) Node::Make("Layer", skid)->Add<AudioLayer>();
    const auto layers = skid->Add<AudioBlend>()->Layers();
    const Ref<PitchMatchedFade> fade = skid->Add<PitchMatchedFade>();
    fade->Frequencies = {10, 20, 40};
    App::RunFrame();
    struct Case {
        float frequency;
        std::array<float, 3> volumes, pitches;
    };
    // Volumes cross over linearly between the two nearest frequencies. A pitch is the wanted
    // frequency over the layer's own, kept between 0.5 and 2: at 15 the layers want 1.5, 0.75 and
    // 0.375, and the last is raised to 0.5; at 30 the first wants 3 and gets 2. Below the lowest
    // layer the frequency counts as the lowest, so 5 gives the same as 10.
    const Case cases[] = {{5, {1, 0, 0}, {1, 0.5f, 0.5f}},
                          {15, {0.5f, 0.5f, 0}, {1.5f, 0.75f, 0.5f}},
                          {20, {0, 1, 0}, {2, 1, 0.5f}},
                          {30, {0, 0.5f, 0.5f}, {2, 1.5f, 0.75f}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.frequency);
        fade->Frequency = c.frequency;
        App::RunFrame();
        for (size_t i = 0; i < 3; ++i) {
            EXPECT_NEAR(layers[i]->m_volume, c.volumes[i], 1e-4f);
            EXPECT_NEAR(layers[i]->m_pitch, c.pitches[i], 1e-4f);
            // A layer without volume must be muted as well, not just turned down to 0.
            EXPECT_EQ(layers[i]->m_isMuted, c.volumes[i] == 0);
        }
    }
    DestroyNow(skid);
}

// Eight cylinders fire four times in a turn.
TEST_F(GameAudio, TheDesksEngineFollowsItsSlider) {
    AudioManager::SetMusicEnabled(false);
    const Ref<Node> desk = Node::Make("Desk");
    desk->Add<SoundCheck>();
    const OpenDeveloperPage page("Sound check");
    // Listens for a second, then tries each whole frequency from 40 to 599 Hz and returns the
    // strongest. Only the last 24,000 samples, half a second, are measured, so that a change of
    // speed has settled.
    const auto loudestTone = [] {
        const std::vector<float> heard = Listen([] { RunFor(1); });
        float tone = 0, most = 0;
        for (float hertz = 40; hertz < 600; ++hertz)
            if (const float strength = Strength(std::span(heard).last(24000), hertz); strength > most)
                tone = hertz, most = strength;
        return tone;
    };
    const float idle = loudestTone();
    const auto slider =
        std::find_if(GuiPass::Controls().begin(), GuiPass::Controls().end(),
                     [](const auto& control) { return control.kind == GuiEntry::Kind::Slider; });
    // Stops the test here if the page has no slider, since the end iterator can't be dereferenced
    // below.
    ASSERT_NE(slider, GuiPass::Controls().end());
    const Vector2 middle = page.PixelsOf(*slider).Centre();
    // A drag from a point to the same point is a press there, which puts the slider at its middle.
    page.Drag(middle, middle);
    // At 4550 turns a minute and four firings a turn, the tone is 4550 * 4 / 60, or about 303 Hz.
    // The limit for idling, 140 Hz, answers to 2100 turns a minute.
    EXPECT_NEAR(loudestTone(), 4550 * 4 / 60.0f, 8);
    EXPECT_LT(idle, 140);

    page.Press(" Engines");
    // The music has been off since the beginning, so with the engines off too the samples must be
    // exactly 0.
    EXPECT_EQ(Peak(Listen([] { RunFor(0.5f); })), 0);
    DestroyNow(desk);
}

// The name depends on which kinds of engine take part and on whether there are two cars or more,
// not on the order or on how many cars share a kind. Three kinds at once get one common mix.
TEST(RaceSounds, EachMixOfEnginesHasItsGrid) {
    using Engine = SFX::Engine;
    EXPECT_EQ(ChooseRaceAmbience({Engine::Buggy, Engine::Buggy}), "SFXRaceBuggyTwo");
    EXPECT_EQ(ChooseRaceAmbience({Engine::Supercar, Engine::Electric, Engine::Supercar}),
              "SFXRaceElectricAndSupercarMultiple");
    EXPECT_EQ(ChooseRaceAmbience({Engine::Supercar, Engine::Electric, Engine::Buggy}),
              "SFXRaceEightCylinderAndFourCylinderMultiple");
    // Every pair of the six kinds is tried with 2 and with 8 cars, the first car of one kind and
    // the rest of the other. Each name that is put together must have a template, so a new kind
    // needs its templates and a higher limit here.
    for (int one = 0; one < 6; ++one)
        for (int other = 0; other < 6; ++other)
            for (const size_t cars : {2, 8}) {
                std::vector engines(cars, static_cast<Engine>(other));
                engines[0] = static_cast<Engine>(one);
                EXPECT_NE(Resources::PathOf("templates", ChooseRaceAmbience(engines)), "");
            }
}

// Goes through every scene followed by every scene, itself included, for each piece that may have
// played before; the empty one stands for no earlier race.
TEST_F(GameAudio, NoRaceHasTheMusicOfTheOneBefore) {
    const generator::Sheet races(TORVEX_SOURCE "/content/tables", "TierImport");
    // A set, because several rows of the table may name the same scene.
    std::set<std::string> scenes{"SmashEvent1Env"};
    for (size_t row = 0; row < races.Rows(); ++row) scenes.insert(races.Cell(row, "trackscene"));
    for (const std::string& scene : scenes)
        for (const std::string& next : scenes)
            for (const char* last :
                 {"", "Music_RaceTown", "Music_RaceCoast", "Music_RaceDesert", "Music_RaceMountain"}) {
                const std::string piece = ChooseRaceMusic(scene, last);
                EXPECT_NE(ChooseRaceMusic(next, piece), piece) << next << " after " << scene;
                EXPECT_NE(Resources::PathOf(Sound::kFolder, piece), "") << piece;
            }

    // Starting the race must keep the piece. The variable is then overwritten while there is no
    // manager, so Desert can only come back if Create reads what was kept.
    AudioManager::RaceMusic = "Music_RaceDesert";
    AudioManager::StartRace();
    AudioManager::Destroy();
    App::RunFrame();
    AudioManager::RaceMusic = "Music_RaceMountain";
    AudioManager::Create();
    EXPECT_EQ(AudioManager::RaceMusic, "Music_RaceDesert") << "the next start of the game has forgotten it";
}

TEST_F(GameAudio, EverySoundThatCodeNamesIsHeard) {
    // The argument serves only for its type: from it come the enum's members, and each number is
    // cast back to name its event. A new member is therefore checked without a change here, but a
    // new enum has to be added to the tuple below.
    const auto check = [](auto any) {
        for (const auto& member : DescribeEnum(any).Members()) {
            const std::string event = SFX::EventName(static_cast<decltype(any)>(member.second));
            if (event == "UI_None") continue;
            Audio::Post(event);
            EXPECT_TRUE(Audio::IsPlaying(event)) << event;
        }
    };
    std::apply([&](auto... kinds) { (check(kinds), ...); },
               std::tuple{SFX::Music{}, SFX::Race{}, SFX::Car{}, SFX::Engine{}, SFX::UI{}});
    Audio::Finish();
}

TEST(SoundFiles, NoneClipsOrIsFaintAndLoopsHaveNoSeam) {
    for (const std::string& name : Resources::Names(Sound::kFolder)) {
        SCOPED_TRACE(name);
        const Shared<Sound> sound = Sound::FromFile(Resources::PathOf(Sound::kFolder, name));
        const std::vector<int16_t> samples =
            sound->packed ? SoundUnpacker(sound->packed).Next(sound->frames) : sound->samples;
        const auto channels = static_cast<size_t>(sound->channels);
        int peak = 0, steepest = 0;
        // Samples of the channels alternate, so the one before in the same channel lies `channels`
        // places back. The steepest step found here is the measure for a loop's seam.
        for (size_t i = channels; i < samples.size(); ++i) {
            peak = std::max(peak, std::abs(samples[i]));
            steepest = std::max(steepest, std::abs(samples[i] - samples[i - channels]));
        }
        // A sample at full scale counts as clipped, and a peak of 4000, about an eighth of full
        // scale, as too faint.
        EXPECT_LT(peak, 32767);
        EXPECT_GT(peak, 4000);
        const int last = samples[samples.size() - channels];
        // A loop jumps from its last sample to its first, and that jump may be no larger than the
        // steps it makes anyway. Any other sound must end close to 0.
        if (sound->isLoop)
            EXPECT_LE(std::abs(samples.front() - last), steepest);
        else
            EXPECT_LT(std::abs(last), 100) << "it ends with a click";
    }
}

// A phone's loudspeaker has no bass: what lives of it alone can't be heard there.
TEST(SoundFiles, PhonesPlaySignalsHitsAndMusic) {
    for (const std::string& name : Resources::Names(Sound::kFolder)) {
        const auto begins = [&](const char* group) { return name.starts_with(group); };
        if (!begins("UI_") && !begins("Car_Collision") && !begins("Music_")) continue;
        const Shared<Sound> sound = Sound::FromFile(Resources::PathOf(Sound::kFolder, name));
        const auto channels = static_cast<size_t>(sound->channels);
        const std::vector<int16_t> samples =
            sound->packed ? SoundUnpacker(sound->packed).Next(sound->frames) : sound->samples;
        // Files of any rate are brought to 48,000 by taking the nearest earlier frame: at 24,000
        // the step is 0.5 and each frame is used twice. First and last channel are added and
        // divided by 65536; a mono sound adds the same sample to itself, so both kinds end up on
        // one scale.
        std::vector<float> heard;  // of both channels, at 48,000 samples a second
        for (double at = 0; at < static_cast<double>(sound->frames); at += sound->rate / 48000.0)
            heard.push_back(static_cast<float>(samples[static_cast<size_t>(at) * channels] +
                                               samples[static_cast<size_t>(at) * channels + channels - 1]) /
                            65536);
        EXPECT_LT(Loudness(heard) - Loudness(heard, true), 4) << name;
    }
}

TEST(CarEngine, ShiftsAsADriverWould) {
    const Ref<CarEngineAudioParams> params = Node::Make("Engine")->Add<CarEngineAudioParams>();
    constexpr float kStep = 0.02f;
    CarEngine engine(params, 180);
    engine.SetState(CarEngine::eState::Driving);
    std::string gears = "0";
    float speed = 0;
    // Changes the speed evenly until it reaches `until`, upwards or downwards, since the product
    // in the condition is positive as long as the goal lies ahead. Each new gear is appended once,
    // so the string shows the order of shifts; this works while gears have one digit.
    const auto drive = [&](float throttle, float mphPerSecond, float until) {
        while ((until - speed) * mphPerSecond > 0) {
            speed += mphPerSecond * kStep;
            engine.Update(throttle, speed, 0, kStep);
            if (gears.back() != '0' + engine.CurrentGear()) gears += std::to_string(engine.CurrentGear());
            EXPECT_TRUE(engine.RPM() <= params->LimitRPM && engine.Load() >= 0 && engine.Load() <= 1);
        }
    };
    // From 0 to 178 at 20 mph a second is about 9 s, in steps of 0.4 mph.
    drive(1, 20, 178);
    EXPECT_EQ(gears, "0123");
    drive(0, -60, 100);
    EXPECT_EQ(gears, "0123");  // who brakes hard doesn't shift
    // The same engine on a gentle slowing goes down gear by gear, 3 to 2 to 1, without leaving one
    // out.
    drive(0, -10, 5);
    EXPECT_EQ(gears, "012321");
    drive(0, -10, 0);
    EXPECT_EQ(engine.CurrentGear(), 0);
    EXPECT_EQ(engine.RPM(), params->IdleRPM);
    DestroyNow(params->GetNode());
}

// On a road with a bend every nine seconds, each car gets close to its top speed in between.
TEST_F(GameAudio, NoCarsEngineDrones) {
    // An engine drones when its speed stays the same for seconds. The car isn't driven by physics
    // here: a simple curve of speed is fed straight to its audio for 72 s, eight rounds of nine.
    DatabaseAssetManager::Initialise();
    App::RunFrame();  // the clock has a step from then on
    const TestTrack track(Straight(200));
    for (const Shared<CarData>& data : CarDatabase::All()) {
        SCOPED_TRACE(data->PrefabName);
        NewRace(track, 1);
        const Ref<CarController> car =
            AddCar(data, 0, track.PoseAt(20, 0), CarController::ePlayerType::Local);
        const float reached = data->IntendedTopSpeedMPH;
        car->Audio->SetState(CarAudio::eState::Driving);
        const float step = Clock::Step();
        float speed = 0, standing = 0, still = 0, longest = 0;
        for (int second = 0; second < 72; ++second) {
            float least = 1e6f, most = 0;
            for (int frame = 0; frame < static_cast<int>(1 / step); ++frame) {
                const bool isInBend = second % 9 == 8;
                // On the straight, the gap to 98% of the top speed closes with a time constant of
                // 4 s, so after eight seconds about 14% of it is left. In the bend the car loses
                // about a quarter of its speed.
                speed += (isInBend ? -0.3f * speed : (reached * 0.98f - speed) / 4) * step;
                car->Audio->Process(isInBend ? 0 : 1, speed, 0, eFloorMaterial::Road);
                least = std::min(least, car->Audio->RPM()), most = std::max(most, car->Audio->RPM());
            }
            // A second counts as still if the engine's speed varied by less than 0.4%, such as
            // from 6000 to 6020. `still` is the length of the present run, `standing` the sum of
            // all: at most 7 of the 72 seconds and never more than 3 in a row.
            still = most < least * 1.004f ? still + 1 : 0;
            standing += still > 0;
            longest = std::max(longest, still);
        }
        EXPECT_LT(standing / 72, 0.1f);
        EXPECT_LE(longest, 3);
        EndScene();
    }
}

}  // namespace
}  // namespace torvex::game
