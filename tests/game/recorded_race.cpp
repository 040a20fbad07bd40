// The sound of the real game, from its first start through races, results and menus, recorded without a sound card.
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "engine/engine.h"
#include "listen.h"
#include "loudness.h"

namespace torvex {
namespace {

TEST(RecordedRace, IsHeardWithoutGapsOnAPhoneTooAndNeverTooLoud) {
    // A random name keeps runs at the same time out of each other's files.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    std::filesystem::create_directories(folder);
    const std::string recording = folder / "sound.wav", data = folder / "data";
    const pid_t game = fork();
    if (game == 0) {
        // The child leaves with _exit, so it neither runs the test program's exit handlers nor
        // flushes its buffers a second time. Its codes 126 and 127 fail the check of the status
        // below.
        if (!std::freopen("/dev/null", "w", stdout) || !std::freopen("/dev/null", "w", stderr)) _exit(126);
        // A fixed seed keeps the recorded races comparable between runs. On success this call does
        // not return.
        execl(TORVEX_BUILD "/torvex-racing", "torvex-racing", "--headless", "--autoplay", "2", "--seed", "3",
              "--data", data.c_str(), "--sound", recording.c_str(), nullptr);
        _exit(127);
    }
    int status = 0;
    waitpid(game, &status, 0);
    ASSERT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0);

    const Shared<Sound> sound = Sound::FromFile(recording);
    std::filesystem::remove_all(folder);
    std::vector<float> heard, left, right;
    for (size_t i = 0; i < sound->frames; ++i) {
        // The samples alternate between left and right, and dividing by 32767 brings them to about
        // -1 to 1.
        left.push_back(static_cast<float>(sound->samples[2 * i]) / 32767);
        right.push_back(static_cast<float>(sound->samples[2 * i + 1]) / 32767);
        heard.push_back((left.back() + right.back()) / 2);
    }
    const double loudness = Loudness(heard), onPhone = Loudness(heard, true);
    // Peaks are taken for each channel, since the mean can hide them: 0.9 and -0.9 average to 0.
    const double peak = std::max(TruePeak(left), TruePeak(right));
    std::printf("%.0f s: %.1f LUFS, on a phone %.1f, peak %.2f dBTP, longest silence %.1f s\n",
                sound->Seconds(), loudness, onPhone, peak, LongestSilence(heard));
    // The accepted range runs from -20 to -16 LUFS.
    EXPECT_NEAR(loudness, -18, 2);
    // A phone may lose less than 4 LU, or too much of the sound lies where its speaker cannot play
    // it.
    EXPECT_LT(loudness - onPhone, 4);
    EXPECT_LE(peak, -1);
    EXPECT_LE(LongestSilence(heard), 2);
}

}  // namespace
}  // namespace torvex
