/*
 * Forwards playback calls to the player that was set and quietly ignores them while there is none.
 * Play also needs a picture to draw into, and hands it over before the film starts.
 */
#include "platform/services/media_player.h"

namespace torvex::game {

DESCRIBE(VantorMediaPlayer, Component) { FIELDS(m_renderTarget); }

void VantorMediaPlayer::Play(const std::string& path, bool loop, bool muteAudio) {
    if (!m_mediaPlayer || !m_renderTarget) return;
    m_mediaPlayer->RenderTarget = m_renderTarget;
    m_mediaPlayer->Play(path, loop, muteAudio);
}

void VantorMediaPlayer::Resume() {
    if (m_mediaPlayer) m_mediaPlayer->Resume();
}
void VantorMediaPlayer::Stop() {
    if (m_mediaPlayer) m_mediaPlayer->Stop();
}
void VantorMediaPlayer::Pause() {
    if (m_mediaPlayer) m_mediaPlayer->Pause();
}
void VantorMediaPlayer::SetVolume(float volume) {
    if (m_mediaPlayer) m_mediaPlayer->SetVolume(volume);
}

}  // namespace torvex::game
