// The component that shows films hands everything on to the phone's player.
#include "platform/services/media_player.h"

#include "platform/fresh_device.h"

namespace torvex::game {
namespace {

// Keeps what it is told as one line of text, so a single comparison checks the order of the calls
// and their arguments.
struct Recorder : IMediaPlayer {
    std::string calls;
    bool IsPlaying() const override { return !calls.empty(); }
    double LengthInSeconds() const override { return 12; }
    void Play(const std::string& path, bool loop, bool muteAudio) override {
        // RenderTarget is read at the moment of the call, so "on screen" shows that the picture
        // was set before Play was handed on.
        calls +=
            Format("play {0} {1} {2} {3}; ", path, loop, muteAudio, RenderTarget ? "on screen" : "unseen");
    }
    void Resume() override { calls += "resume; "; }
    void Stop() override { calls += "stop; "; }
    void Pause() override { calls += "pause; "; }
    void SetVolume(float volume) override { calls += Format("volume {0}; ", volume); }
};

class MediaPlayer : public FreshDevice {};

TEST_F(MediaPlayer, HandsOnWhatItIsTold) {
    const Ref<Node> node = Node::Make("Film");
    const Ref<VantorMediaPlayer> film = node->Add<VantorMediaPlayer>();
    film->Play("start.mp4", false, true);
    film->Stop();
    // Play and Stop went before without a player, so both have to do nothing then.
    EXPECT_FALSE(film->IsPlaying()) << "there is no player";

    const auto player = std::make_shared<Recorder>();
    film->SetPlayer(player);
    film->Play("start.mp4", false, true);
    EXPECT_EQ(player->calls, "") << "nor a picture to play into";
    // The two Play calls before this are not made up for later: the record begins with the third.
    film->SetRenderTarget(node->Add<RawImage>());
    film->Play("start.mp4", false, true);
    film->Pause();
    film->SetVolume(0.5f);
    EXPECT_EQ(player->calls, "play start.mp4 False True on screen; pause; volume 0.5; ");

    int clicks = 0;
    film->OnPlaybackRegionClicked.Add([&] { ++clicks; });
    // An empty event is enough, as the click is merely passed on to the listeners.
    film->OnPointerClick({});
    EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace torvex::game
