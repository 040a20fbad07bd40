// What is heard, how long, and how loud.
#include "engine/audio/audio.h"

#include "caught_log.h"
#include "core/text.h"
#include "engine/app/app.h"
#include "engine/audio/audio_group.h"
#include "engine/audio/sound.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "listen.h"

namespace torvex {
namespace {

float Record(const std::function<void()>& play) { return Peak(Listen(play)); }

TEST(Audio, WithoutADeviceSoundsKeepTheirLength) {
    const float seconds = Resources::Load<Sound>("UI_RaceGo")->Seconds();
    Audio::Post("UI_RaceGo");
    Audio::Post("Car_Dirt");
    // The two waits end 0.1 s before and 0.1 s after the sound's own length, so its end is pinned
    // down to that span.
    RunFor(seconds - 0.1f);
    EXPECT_TRUE(Audio::IsPlaying("UI_RaceGo"));
    RunFor(0.2f);
    EXPECT_FALSE(Audio::IsPlaying("UI_RaceGo"));
    EXPECT_TRUE(Audio::IsPlaying("Car_Dirt"));  // a loop
    Audio::Post("Car_Dirt", AudioAction::Stop);
    EXPECT_FALSE(Audio::IsPlaying("Car_Dirt"));
}

TEST(Audio, AMissingSoundIsReportedOnce) {
    const CaughtLog log;
    for (int i = 0; i < 3; ++i) Audio::Post("UI_NoSuchSound");
    // Three posts of the same missing name leave one line in the log, so a sound asked for again
    // and again can't flood it.
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST(Audio, GroupsAndDistanceMakeItQuieter) {
    const Ref<AudioGroup> group = Node::Make("Group")->Add<AudioGroup>();
    // The group takes in events by the beginning of their name, so it acts on UI_RaceGo but leaves
    // the engine below alone; otherwise the mute, which stays set, would silence that too.
    group->m_events = {"UI_"};
    const auto play = [] {
        Audio::Post("UI_RaceGo");
        RunFor(0.4f);
    };
    const float full = Record(play);
    EXPECT_GT(full, 0.1f);
    group->m_volume = 0.5f;
    EXPECT_NEAR(Record(play), full / 2, 0.03f);
    group->m_isMuted = true;
    EXPECT_EQ(Record(play), 0);

    const Ref<Node> car = Node::Make("Car");
    const auto drive = [&] {
        Audio::Post("Engine_SixCylinder", AudioAction::Play, car);
        Audio::SetParameter("Engine_SixCylinder", "rpm", 3000, car);
        Audio::SetParameter("Engine_SixCylinder", "load", 1, car);
        RunFor(0.4f);
    };
    const float near = Record(drive);
    EXPECT_GT(near, 0.1f);
    car->SetLocalPosition({0, 0, 25});
    EXPECT_LT(Record(drive), near / 4);
    Audio::Post("Engine_SixCylinder", AudioAction::Play, car);
    DestroyNow(car);
    DestroyNow(group->GetNode());
    RunFor(0.1f);
}

TEST(Audio, MusicStreamsWithoutAGapAndGoesRound) {
    const Shared<Sound> music = Resources::Load<Sound>("Music_RaceMountain");
    ASSERT_TRUE(music->samples.empty()) << "it stays packed";
    const std::vector<float> heard = Listen([] {
        Audio::Post("Music_RaceMountain");
        RunFor(9);
    });
    constexpr size_t kTenth = 4800;
    // Each tenth of a second from 0.3 s on must hold some sound, so a gap that fills one of these
    // stretches fails the test.
    for (size_t at = 3 * kTenth; at + kTenth < heard.size(); at += kTenth)
        ASSERT_GT(Peak(std::span(heard).subspan(at, kTenth)), 0.01f) << "silent at sample " << at;

    SoundUnpacker unpacker(music->packed);
    const std::vector<int16_t> start = unpacker.Next(1000);
    // With the 1000 frames read before, this comes exactly to the end, so the next 1000 have to be
    // the beginning again.
    unpacker.Next(music->frames - 1000);
    EXPECT_EQ(unpacker.Next(1000), start);
}

// 1 when a tenth of a second of one recording is found in the other, at most a tenth away from a moment.
float Likeness(std::span<const float> one, float second, std::span<const float> other, float otherSecond) {
    // The caller keeps otherSecond at 0.1 or more, as the search starts 4800 samples before it in
    // unsigned arithmetic. The other recording must reach 0.2 s past it: 0.1 for the last place
    // tried and 0.1 for the stretch compared.
    constexpr size_t kTenth = 4800;
    const auto sampleAt = [](float time) { return static_cast<size_t>(time * 48000); };
    const auto wanted = one.subspan(sampleAt(second), kTenth);
    float best = 0;
    for (size_t at = sampleAt(otherSecond) - kTenth; at <= sampleAt(otherSecond) + kTenth; ++at) {
        float both = 0, first = 0, last = 0;
        for (size_t i = 0; i < kTenth; i += 4) {
            both += wanted[i] * other[at + i];
            first += wanted[i] * wanted[i], last += other[at + i] * other[at + i];
        }
        // Dividing by the strength of both stretches takes the loudness out: a copy at half the
        // volume still gives 1. A silent stretch gives 0 / 0, and std::max then keeps the best so
        // far.
        best = std::max(best, both / std::sqrt(first * last));
    }
    return best;
}

TEST(Audio, EachKindOfPlaceHasAPieceWithThreeBeginningsAndAnEnd) {
    int pieces = 0;
    for (const std::string& name : Resources::Names(Sound::kFolder)) {
        if (!name.starts_with("Music_Race")) continue;
        ++pieces;
        const Shared<Sound> music = Resources::Load<Sound>(name);
        std::vector<float> starts;
        for (const char* part : {"Start1", "Start2", "Start3", "Finale"})
            starts.push_back(music->StartOf(part));
        // With less_equal, equal neighbours count as unsorted, so the starts have to rise
        // strictly.
        EXPECT_TRUE(std::ranges::is_sorted(starts, std::less_equal())) << name;
    }
    // Without a lower bound the test would pass if no piece were found.
    EXPECT_GE(pieces, 4);
}

TEST(Audio, MusicGoesOnWhereItStoppedAndChangesPartsInTime) {
    const std::string piece = "Music_RaceCoast";
    const Shared<Sound> music = Resources::Load<Sound>(piece);
    const float bar = music->barSeconds, second = music->StartOf("Start2");
    ASSERT_GT(bar, 1);
    ASSERT_GT(second, 4 * bar);
    EXPECT_GT(music->StartOf("Finale"), music->StartOf("Start3"));
    const std::vector<float> whole = Listen([&] { Audio::Post(piece), RunFor(second + 4); });

    const std::vector<float> inTwo = Listen([&] {
        Audio::Post(piece), RunFor(6);
        Audio::Post(piece, AudioAction::Stop), RunFor(2);
        Audio::Post(piece), RunFor(3);
    });
    // The piece played for 6 s, rested for 2 and went on, so second 10 of this recording is second
    // 8 of the piece.
    EXPECT_GT(Likeness(inTwo, 10, whole, 8), 0.9f);

    const std::vector<float> led = Listen([&] {
        Audio::PlayPart(piece, "Start1"), RunFor(1.25f * bar);
        Audio::PlayPart(piece, "Start2"), RunFor(3);
    });
    // The change comes a quarter into a bar and must keep that place: 2 s after it, Start2 is 0.25
    // bars and 2 s old.
    EXPECT_GT(Likeness(led, 1.25f * bar + 2, whole, second + 0.25f * bar + 2), 0.9f);
}

// Silence after a loud moment is reached over some samples.
TEST(Audio, NothingIsCutOff) {
    const Ref<Node> car = Node::Make("Car");
    const std::vector<float> heard = Listen([&] {
        Audio::Post("Engine_SixCylinder", AudioAction::Play, car);
        for (int i = 0; i < 40; ++i) {  // as wheels that spin: on the gas, off the gas
            Audio::SetParameter("Engine_SixCylinder", "rpm", 3700, car);
            Audio::SetParameter("Engine_SixCylinder", "load", static_cast<float>(i / 4 % 2), car);
            App::RunFrame();
        }
        DestroyNow(car);
        RunFor(0.2f);
    });
    size_t last = heard.size() - 1;
    while (last > 0 && heard[last] == 0) --last;
    // The final zeros must last for 0.1 s, so the sound has ended, and the last sample before them
    // must be faint, so it faded instead of breaking off.
    EXPECT_LT(last, heard.size() - 4800);
    EXPECT_LT(std::abs(heard[last]), 0.01f);
    float steepest = 0;  // but for the first moment, where the loops begin
    for (size_t i = 9600; i < heard.size(); ++i)
        steepest = std::max(steepest, std::abs(heard[i] - heard[i - 1]));
    EXPECT_LT(steepest, 0.2f);
}

TEST(Audio, NeighboursBlend) {
    struct Case {
        float frequency;
        std::array<float, 3> volumes;
    };
    const Case cases[] = {{5, {1, 0, 0}},  {10, {1, 0, 0}},       {15, {0.5f, 0.5f, 0}},
                          {20, {0, 1, 0}}, {30, {0, 0.5f, 0.5f}}, {50, {0, 0, 1}}};
    // Between two recordings the volumes go over linearly, as 15 lies halfway between 10 and 20,
    // and 30 halfway between 20 and 40. Outside the range the nearest recording plays alone.
    const float frequencies[] = {10, 20, 40};
    for (const Case& c : cases)
        for (size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(Audio::BlendVolume(frequencies, i, c.frequency), c.volumes[i], 1e-4f)
                << c.frequency << " of recording " << i;
}

TEST(Audio, BrokenFilesAreRefused) {
    const std::string head = "RIFF....WAVE";
    // The files break off at different places: before any chunk, after a chunk's name, in a data
    // chunk that claims more bytes than follow, and in a format chunk of 2 bytes. The length 10
    // keeps the zero bytes, at which a plain literal would stop.
    for (const std::string& bytes :
         {std::string(), std::string("RIFF"), head, head + "fmt ", head + "data\xff\xff\xff\xff..",
          head + std::string("fmt \2\0\0\0\1\0", 10)})
        EXPECT_THROW(Sound::FromWav(bytes), ContentError) << Quote(bytes);
    for (const std::string& bytes :
         {std::string(), head, Resources::Load<Sound>("Music_BGM")->packed->substr(0, 100)})
        EXPECT_THROW(Sound::FromOgg(bytes), ContentError);
}

}  // namespace
}  // namespace torvex
