// Plays a film into a picture on a screen. What decodes it is the phone's; without one there is nothing to see.
#pragma once

#include "core/signal.h"
#include "engine/uikit/image.h"
#include "engine/uikit/pointer.h"

namespace torvex::game {

class IMediaPlayer {
public:
    using TimeChanged = Signal<int64_t>;

    virtual ~IMediaPlayer() = default;
    virtual bool IsPlaying() const = 0;
    virtual double LengthInSeconds() const = 0;
    virtual void Play(const std::string& path, bool loop, bool muteAudio) = 0;
    virtual void Resume() = 0;
    virtual void Stop() = 0;
    virtual void Pause() = 0;
    virtual void SetVolume(float volume) = 0;  // 0 to 1

    Ref<RawImage> RenderTarget;
    std::function<void()> OnPlaybackComplete, OnPlaybackStopped, OnPlaybackPaused;
    TimeChanged OnTimeChanged;
    Signal<> OnError;
};

class VantorMediaPlayer : public Component, public PressTarget {
    REGISTERED(VantorMediaPlayer)
public:
    // Without a player, nothing below does anything.
    void SetPlayer(std::shared_ptr<IMediaPlayer> player) { m_mediaPlayer = std::move(player); }
    void SetRenderTarget(const Ref<RawImage>& image) { m_renderTarget = image; }

    bool IsPlaying() const { return m_mediaPlayer && m_mediaPlayer->IsPlaying(); }
    double LengthInSeconds() const { return m_mediaPlayer ? m_mediaPlayer->LengthInSeconds() : 0; }
    void Play(const std::string& path, bool loop, bool muteAudio);
    void Resume();
    void Stop();
    void Pause();
    void SetVolume(float volume);

    Signal<> OnPlaybackRegionClicked;
    void OnPointerClick(const PointerEvent&) override { OnPlaybackRegionClicked(); }

private:
    std::shared_ptr<IMediaPlayer> m_mediaPlayer;
    Ref<RawImage> m_renderTarget;
};

}  // namespace torvex::game
