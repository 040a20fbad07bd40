// Recorded drives: their file, and that a replay is the drive again.
#include "game/cars/ghost_recording.h"

#include "caught_log.h"
#include "engine/app/app.h"
#include "game/driving/driver.h"

namespace torvex::game {
namespace {

// Builds small drives by hand to check their bytes, then records and plays drives on the game's
// clock. At makes a moment, ThreeSamples a short drive and Complete a ghost with its metadata; the
// file tests write that ghost, cut or patch the bytes and read them back. A recorder goes through
// Setup, StartRecording, a TakeSample for each frame and CreateGhost, a player through SetGhost,
// StartPlaying and Play. The playing tests note the clock right after the start, because sample
// times count from there.
constexpr float kUnknown = 0;

GhostSample At(const Vector3& position, const Vector3& forward = kForward, float steer = 0) {
    return {{position, LookRotation(forward)}, steer};
}

TransformSamples ThreeSamples() {
    TransformSamples samples(1);
    samples.AddSample(0, At({1, 2, 3}), 0);
    samples.AddSample(1, At({2, 2, 3}), 120);
    // Follows after 0.1 instead of 1, so a replay that assumed even spacing would land in the
    // wrong place.
    samples.AddSample(1.1f, At({4, 2, 3}, kRight, 30), -5);
    return samples;
}

Shared<Ghost> Complete() {
    // Two boosts, 2 to 4 and 10 to 12, with a third pair of zeros that stands for no boost. The
    // lap times 30.5 and 29.0 add up to the 59.5 in the metadata.
    const auto ghost =
        Make<Ghost>(Ghost::k_version, ThreeSamples(), std::vector{2.0f, 10.0f, 0.0f},
                    std::vector{4.0f, 12.0f, 0.0f}, uint8_t{2}, std::vector{30.5f, 29.0f}, uint8_t{2});
    // The values go in by position, so they must keep the order of the fields. None of the numbers
    // is zero, so a field that gets lost can't pass for its default.
    ghost->SetMetaData({Guid::Random(),
                        2,
                        {1, 2, 3, 4, 5, 6},
                        Guid::Random(),
                        Guid::Random(),
                        59.5f,
                        0.25f,
                        7,
                        1500,
                        {Guid::Random(), Guid::Random()},
                        0.5f,
                        0.1f,
                        9000,
                        3.5f,
                        Guid::Random()});
    return ghost;
}

TEST(GhostFile, QuantisesLikeAllCopiesOfTheGame) {
    struct Case {
        const char* name;
        GhostSample moment;
        int32_t TransformSample::*stored;
        int32_t expected;
    };
    using Sample = TransformSample;
    // Positions are held in hundredths without rounding: 1.239 becomes 123.9 and then 123, and
    // -1.239 becomes -123. A value that fits no int32 comes out as INT32_MIN. Directions use the
    // range of a signed byte, with 127 ahead and -128 back. A steering angle of 190 wraps to 190 -
    // 360 = -170 and is stored as -566, about 3.33 steps to the degree.
    for (const Case& c :
         {Case{"positions are cut", At({1.239f, 0, 0}), &Sample::QuantisedPositionX, 123},
          Case{"towards zero", At({-1.239f, 0, 0}), &Sample::QuantisedPositionX, -123},
          Case{"too far away", At({1e12f, 0, 0}), &Sample::QuantisedPositionX, INT32_MIN},
          Case{"ahead", At({}, kForward), &Sample::QuantisedForwardZ, 127},
          Case{"back", At({}, -kForward), &Sample::QuantisedForwardZ, -128},
          Case{"half", At({}, {std::sqrt(0.75f), 0, 0.5001f}), &Sample::QuantisedForwardZ, 63},
          Case{"a steering angle beyond half a turn", At({}, kForward, 190), &Sample::QuantisedSteerAngle,
               -566},
          Case{"to the other side", At({}, kForward, -190), &Sample::QuantisedSteerAngle, 566}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Sample(0, c.moment, 0).*c.stored, c.expected);
    }
    // The two ends of the byte range differ in size but must both read as exactly one. Forward()
    // doesn't normalise either, as the expected vector is longer than 1.
    Sample ends;
    ends.QuantisedForwardX = -128;
    ends.QuantisedForwardZ = 127;
    EXPECT_EQ(ends.Forward(), Vector3(-1, 0, 1));
}

TEST(GhostFile, KeepsEverything) {
    const Shared<Ghost> ghost = Complete();
    const std::string bytes = ghost->SerialiseToBinary();
    // 21 bytes for each of the 3 samples, 6 upgrade levels, 16 for each of the 2 augment ids and 4
    // for each boost start, boost end and lap time. With the fixed 149 that makes 282.
    EXPECT_EQ(bytes.size(), 149 + 21 * 3 + 6 + 16 * 2 + 4 * (3 + 3 + 2));
    const Shared<Ghost> back = Ghost::DeserialiseFromBinary(bytes);
    ASSERT_TRUE(back);
    // Writing the copy again compares all stored fields at once. The checks below also catch a
    // field that writing and reading both leave out, which equal bytes can't show.
    EXPECT_EQ(back->SerialiseToBinary(), bytes);
    EXPECT_EQ(back->CarID, ghost->CarID);
    EXPECT_EQ(back->OpponentGhostId, ghost->OpponentGhostId);
    EXPECT_EQ(back->AugmentIds, ghost->AugmentIds);
    EXPECT_EQ(back->LapTimes, ghost->LapTimes);
    EXPECT_EQ(back->BoostStartTime, 2);
    EXPECT_EQ(back->TransformSamples.Samples()[2].Position(), Vector3(4, 2, 3));
    EXPECT_EQ(back->TransformSamples.Samples()[2].MotorTorque, -5);
}

TEST(GhostFile, AJumpTooFarForItsFieldLeavesAGap) {
    TransformSamples samples(1);
    // The file holds the step from one sample to the next in hundredths, at most 32767. The step
    // of 1000 is cut to 327.67 and the next step is 0, so the last sample stays at 327.67 instead
    // of catching up.
    for (const float x : {0.0f, 1000.0f, 1000.0f}) samples.AddSample(x, At({x, 0, 0}), 0);
    const auto ghost = Make<Ghost>();
    ghost->TransformSamples = samples;
    const Shared<Ghost> back = Ghost::DeserialiseFromBinary(ghost->SerialiseToBinary());
    EXPECT_NEAR(back->TransformSamples.Samples()[2].Position().x, 327.67f, 1e-3f);
}

// Each version only added fields at the end.
TEST(GhostFile, ReadsEveryOlderVersion) {
    const Shared<Ghost> ghost = Complete();
    const std::string newest = ghost->SerialiseToBinary();
    const size_t first = 40 + 21 * 3 + 26 + 6;  // behind the upgrade levels
    // Entry version - 1 is the length of a file of that version. The first ends at 40 + 63 + 26 +
    // 6 = 135 bytes, the third at 135 + 36 = 171. The 32 in the last two entries is the size of
    // the two augment ids, 16 bytes each.
    const size_t ends[] = {first, first + 32, first + 36, first + 40, first + 78 + 32, first + 79 + 32};
    for (uint8_t version = 1; version <= 6; ++version) {
        SCOPED_TRACE(version);
        // The newest file, cut where the older one ended and with its version in byte 0, is a file
        // of that version.
        std::string bytes = newest.substr(0, ends[version - 1]);
        bytes[0] = static_cast<char>(version);
        const Shared<Ghost> old = Ghost::DeserialiseFromBinary(bytes);
        ASSERT_TRUE(old);
        EXPECT_EQ(old->CarID, ghost->CarID);
        // Fields younger than the file must keep their defaults, an invalid id or zero, instead of
        // failing the read.
        EXPECT_EQ(old->VantorID.IsValid(), version >= 2);
        EXPECT_EQ(old->RaceDuration, version >= 3 ? ghost->RaceDuration : kUnknown);
        EXPECT_EQ(old->FinishPenetration, version >= 4 ? ghost->FinishPenetration : kUnknown);
        EXPECT_EQ(old->DataVersion, version >= 5 ? ghost->DataVersion : 0);
        EXPECT_EQ(old->OpponentGhostId.IsValid(), version >= 5);
        EXPECT_EQ(old->BoostCount, version >= 6 ? ghost->BoostCount : 0);
        EXPECT_EQ(old->BoostStartTime, 2) << "the one boost that these versions know";
        EXPECT_TRUE(old->BoostStartTimes.empty() && old->LapTimes.empty());

        const CaughtLog log;
        // One byte less cuts into the last field of that version, so the read must fail and log
        // once.
        EXPECT_FALSE(Ghost::DeserialiseFromBinary(std::string_view(bytes).substr(0, bytes.size() - 1)));
        EXPECT_EQ(log.errors, 1);
    }
}

TEST(GhostFile, RefusesWhatCantBeOne) {
    const std::string whole = Complete()->SerialiseToBinary();
    const CaughtLog log;
    // No bytes at all means no ghost and is no error, unlike a file that breaks off.
    EXPECT_FALSE(Ghost::DeserialiseFromBinary(""));
    EXPECT_EQ(log.errors, 0);
    for (size_t size = 1; size < whole.size(); ++size)
        EXPECT_FALSE(Ghost::DeserialiseFromBinary(std::string_view(whole).substr(0, size)));
    EXPECT_EQ(log.errors, static_cast<int>(whole.size()) - 1) << "one line for each";

    // Overwrites bytes in place, so the length stays the same. The caught lines are cleared before
    // the read, so that errors and lines.at(0) belong to the latest call.
    const auto with = [&](size_t at, std::string_view bytes) {
        std::string changed = whole;
        changed.replace(at, bytes.size(), bytes);
        CaughtLog::errors = 0;
        CaughtLog::lines.clear();
        return static_cast<bool>(Ghost::DeserialiseFromBinary(changed));
    };
    using namespace std::string_view_literals;
    EXPECT_TRUE(with(0, "\x09")) << "a newer version holds all that this one knows";
    // The sv suffix matters: as a plain C string this would be empty and would replace nothing.
    EXPECT_FALSE(with(0, "\0"sv));
    EXPECT_FALSE(with(1, "\0"sv));
    EXPECT_FALSE(with(2, "\0"sv));
    // Bytes 0, 1 and 2 each refuse zero; this line was logged for byte 2, the latest call.
    EXPECT_TRUE(log.lines.at(0).ends_with("must be 1 or greater. Read version 0 from the bytestream."));
    // Bytes 3 to 6 hold the sample count, lowest byte first: 0x0E11 is 3601, one more than 1200 x
    // 3 = 3600.
    EXPECT_FALSE(with(3, "\x11\x0E\0\0"sv));  // 3601
    EXPECT_TRUE(log.lines.at(0).ends_with("count read as 3601 which is larger than (1200 x 3)."));
    // A drive without samples is refused too, but silently.
    EXPECT_FALSE(with(3, "\0\0\0\0"sv));
    EXPECT_EQ(log.errors, 0);
    // Read with the lowest byte first this is 0x7FC00000, a NaN. It has to be refused, because no
    // comparison of times would work with it.
    EXPECT_FALSE(with(7, "\0\0\xC0\x7F"sv)) << "a time that is no number";
}

TEST(GhostFile, Benchmark) {
    // The variable just has to exist; its value isn't read.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kTimes = 200;
    // Room for 3 x 1200 = 3600 samples, which the loop fills completely, so the largest drive of
    // this kind is timed.
    TransformSamples samples(3);
    for (int i = 0; i < 3600; ++i) samples.AddSample(static_cast<float>(i) / 10, At({i, 0, i}), 100);
    const auto ghost = Make<Ghost>();
    ghost->TransformSamples = samples;
    const std::string bytes = ghost->SerialiseToBinary();
    const Stopwatch watch;
    for (int i = 0; i < kTimes; ++i) ASSERT_TRUE(Ghost::DeserialiseFromBinary(bytes));
    std::printf("%-44s %8.2f us   (%zu bytes)\n", "reading a ghost of 3,600 samples",
                watch.Seconds() / kTimes * 1e6, bytes.size());
}

// ---------------------------------------------------------------- recording and playing

class GhostReplay : public testing::Test {
protected:
    // The scene is ended on both sides, so that nodes left by another test don't run along in
    // these frames.
    void SetUp() override { EndScene(); }
    void TearDown() override { EndScene(); }
    // Runs whole frames until the clock has reached the time. The small margin stops a rounding
    // error in the sum of frame times from costing one frame more.
    static void RunTo(double time) {
        while (Clock::Time() < time - 1e-6) App::RunFrame();
    }
};

TEST_F(GhostReplay, PlaysBetweenItsSamplesAndThenNoMore) {
    const Ref<GhostPlayer> player = Node::Make("Ghost")->Add<GhostPlayer>();
    player->SetGhost(Complete());
    EXPECT_EQ(player->PeekFirstSample()->pose.position, Vector3(1, 2, 3));
    player->StartPlaying();
    const double start = Clock::Time();
    EXPECT_EQ(player->Play()->pose.position, Vector3(1, 2, 3));
    RunTo(start + 0.52);
    // 0.52 of the way from x = 1 to x = 2; the tolerance is about one stored hundredth.
    EXPECT_NEAR(player->Play()->pose.position.x, 1.52f, 0.011f);
    RunTo(start + 1.04);
    // Time 1.04 lies 0.4 of the way from the sample at 1 to the one at 1.1: x is 2 + 0.4 * 2 = 2.8
    // and the steering angle 0.4 * 30 = 12.
    EXPECT_NEAR(player->Play()->pose.position.x, 2.8f, 0.011f);
    EXPECT_NEAR(player->Play()->visualSteerAngle, 12, 0.2f);
    RunTo(start + 1.2);
    // The last sample is at 1.1. Asking twice shows that the end is lasting, while the last sample
    // can still be looked at.
    EXPECT_FALSE(player->Play() || player->Play());
    EXPECT_EQ(player->PeekLastSample()->pose.position, Vector3(4, 2, 3));

    // After a reset the ghost stays loaded, but nothing plays until StartPlaying is called again.
    player->Reset();
    EXPECT_FALSE(player->HasBegun() || player->Play());
    player->StartPlaying();
    EXPECT_TRUE(player->Play());
}

TEST_F(GhostReplay, FlamesComeWithTheBoosts) {
    TransformSamples samples(1);
    // Reaches beyond the last moment asked for, 13, as Play() gives no sample after the end and
    // the loop below uses its result directly.
    for (const float time : {0.0f, 20.0f}) samples.AddSample(time, At({}), 0);
    const Ref<GhostPlayer> player = Node::Make("Ghost")->Add<GhostPlayer>();
    const auto boosts = [&](std::vector<float> starts, std::vector<float> ends) {
        player->SetGhost(Make<Ghost>(Ghost::k_version, samples, starts, ends, uint8_t{2},
                                     std::vector<float>(), uint8_t{0}));
        player->StartPlaying();
        const double start = Clock::Time();
        std::string when;
        for (const float time : {0.0f, 1.0f, 3.0f, 5.0f, 11.0f, 13.0f}) {
            RunTo(start + time);
            when += player->Play()->boosting ? '1' : '0';
        }
        return when;
    };
    // One digit for each of the times 0, 1, 3, 5, 11 and 13: the flames burn at 3, between 2 and
    // 4, and at 11, between 10 and 12.
    EXPECT_EQ(boosts({2, 10}, {4, 12}), "001010");
    EXPECT_EQ(boosts({2, 0}, {4, 0}), "001000");
    const CaughtLog log;
    // Two starts and three ends can't be paired, so no flame is shown at all, not even for the
    // pairs that would fit.
    EXPECT_EQ(boosts({2, 10}, {4, 12, 14}), "000000");
    EXPECT_EQ(log.errors, 1);
}

TEST_F(GhostReplay, ARecorderStartsAnewEachTime) {
    const Ref<GhostRecorder> recorder = Node::Make("Recorder")->Add<GhostRecorder>();
    recorder->Setup(1);
    EXPECT_FALSE(recorder->CreateGhost());
    GhostSample moment = At({1, 0, 0});
    // The same drive twice with one recorder. Samples or boosts left from the first would show up
    // as doubled counts below.
    for (int drive = 0; drive < 2; ++drive) {
        recorder->StartRecording(moment);
        const double start = Clock::Time();
        for (int i = 0; i < 25; ++i) {  // one second
            App::RunFrame();
            const double time = Clock::Time() - start;
            // With frames of 0.04 the first boost is seen from 0.16 and found ended at 0.36. The
            // second starts at 0.56 and is still on when the lap ends.
            moment.boosting = (time > 0.15 && time < 0.35) || time > 0.55;
            recorder->TakeSample(moment, {120.9f, -500, 80, 0});
        }
        recorder->ProcessLap(true);
        if (drive == 0) recorder->StopRecording();
    }
    const Shared<Ghost> ghost = recorder->CreateGhost();
    ASSERT_TRUE(ghost);
    // The recorder gives a drive away once; a second call finds nothing.
    EXPECT_FALSE(recorder->CreateGhost());
    // Far fewer than the 25 frames: the recorder picks samples at intervals instead of keeping
    // each moment it is handed.
    EXPECT_NEAR(ghost->TransformSamples.Count(), 9, 1);
    // 120.9 is cut, not rounded, and the other torques don't enter into it.
    EXPECT_EQ(ghost->TransformSamples.Samples()[1].MotorTorque, 120);
    EXPECT_EQ(ghost->BoostCount, 2) << "the second one ended with the last lap";
    // The count includes both boosts, but the lists have room for one, as Setup was called with 1.
    ASSERT_EQ(ghost->BoostStartTimes.size(), 1u) << "one is kept for each lap";
    EXPECT_NEAR(ghost->BoostStartTimes[0], 0.16f, 0.01f);
    EXPECT_NEAR(ghost->BoostEndTimes[0], 0.36f, 0.01f);
    EXPECT_NEAR(ghost->LapTimes[0], 1, 1e-3f);
}

TEST_F(GhostReplay, ADriveThatFindsNoRoomGivesNoBytes) {
    TransformSamples samples(1);
    for (int i = 0; i < 1200; ++i) samples.AddSample(static_cast<float>(i), At({}), 0);
    const auto ghost = Make<Ghost>();
    ghost->TransformSamples = samples;
    EXPECT_FALSE(ghost->SerialiseToBinary().empty());
    ASSERT_TRUE(GhostFiles::SerialiseToFile(*ghost, "Test"));

    const CaughtLog log;
    // Sample 1201 is one more than a drive of this size may have. Nothing is cut off to make it
    // fit: the whole drive yields no bytes, and the file written above is left alone.
    samples.AddSample(1200, At({}), 0);
    ghost->TransformSamples = samples;
    EXPECT_EQ(ghost->SerialiseToBinary(), "");
    EXPECT_FALSE(GhostFiles::SerialiseToFile(*ghost, "Test"));
    EXPECT_EQ(GhostFiles::DeserialiseFromFile("Test")->TransformSamples.Count(), 1200)
        << "the old file stays";
    EXPECT_FALSE(GhostFiles::DeserialiseFromFile("Nobody"));
}

// A whole lap by a computer driver: recorded, written, read and driven again.
TEST_F(GhostReplay, FollowsTheDriveWithinFiveCentimetres) {
    const TestTrack track(TestCircuit());
    NewRace(track, 1);
    const Ref<CarController> car = AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0.5f,
                                          track.PoseAt(60, 0), CarController::ePlayerType::AI);
    AddDriver(car);
    const Ref<GhostRecorder> recorder = car->GetNode()->Add<GhostRecorder>();
    std::vector<std::pair<double, Vector3>> drive;
    const auto now = [&] { return GhostSample{car->GetNode()->WorldPose()}; };
    // Halves the game time of a frame from 0.04 to 0.02 seconds.
    Clock::SetScale(0.5f);  // frames as short as on a screen
    StartRace();
    recorder->Setup(1);
    recorder->StartRecording(now());
    const double start = Clock::Time();
    // The limit of 120 seconds on the game's clock ends the loop for a car that never arrives; the
    // assertion after it then reports that.
    while (!car->Finished && Clock::Time() - start < 120) {
        App::RunFrame();
        recorder->TakeSample(now(), {});
        // The true position in each frame, against which the replay is measured. The recorder
        // keeps just its samples.
        drive.emplace_back(Clock::Time() - start, car->GetNode()->Position());
    }
    ASSERT_TRUE(car->Finished);
    // Ten frames are 0.2 seconds more. The recording then reaches past the last entry of the
    // drive, where Play() would otherwise have no sample left.
    for (int i = 0; i < 10; ++i) {  // a little more than the drive itself
        App::RunFrame();
        recorder->TakeSample(now(), {});
    }
    // Goes through the bytes, so that the error of the stored hundredths is part of the measured
    // gap.
    const Shared<Ghost> ghost = Ghost::DeserialiseFromBinary(recorder->CreateGhost()->SerialiseToBinary());
    ASSERT_TRUE(ghost);

    const Ref<GhostPlayer> player = Node::Make("Ghost")->Add<GhostPlayer>();
    player->SetGhost(ghost);
    player->StartPlaying();
    const double again = Clock::Time();
    float farthest = 0;
    size_t farFrames = 0;
    for (const auto& [time, position] : drive) {
        // Plays at the very times that were noted, so the gap contains no movement between two
        // frames.
        RunTo(again + time);
        const auto sample = player->Play();
        ASSERT_TRUE(sample) << time;
        const float gap = glm::distance(sample->pose.position, position);
        farthest = std::max(farthest, gap);
        farFrames += gap > 0.05f;
    }
    Clock::SetScale(1);
    // A drive of 60 seconds has 3000 frames, so 3000 / 500 = 6 and at most 5 of them may be off by
    // more than 5 cm. None may reach 8 cm.
    EXPECT_LT(farFrames, drive.size() / 500) << "only where a jump ends, between two samples";
    EXPECT_LT(farthest, 0.08f);
}

}  // namespace
}  // namespace torvex::game
