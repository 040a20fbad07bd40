/*
 * Posts the chosen engine's event on each update with the two slider values as its parameters, and
 * draws the page that sets them. The page only writes m_engine, m_rpm and m_load; the next update
 * sends them on.
 */
#include "tools/sound_check.h"

#include "engine/devgui/pages.h"
#include "game/audio/audio_manager.h"

namespace torvex::game {
namespace {

// isOn is a copy of the state, so a change reaches the audio manager only through the setter.
void ShowSwitch(std::string_view name, bool isOn, void (*set)(bool)) {
    if (GuiThings::Toggle(isOn, name)) set(isOn);
}

}  // namespace

DESCRIBE(SoundCheck, Component) { DEVELOPER_PAGE("Sound check"); }

void SoundCheck::OnStart() {
    AudioManager::Create();
    AudioManager::StartMusic();
    DeveloperPanel::Open("Sound check");
}

void SoundCheck::OnUpdate() {
    const std::string engine = SFX::EventName(m_engine);
    Audio::Post(engine);
    Audio::SetParameter(engine, "rpm", m_rpm);
    Audio::SetParameter(engine, "load", m_load);
}

void SoundCheck::OnDeveloperPage() {
    {
        const GuiHorizontal groups;
        ShowSwitch("SFX", AudioManager::SfxEnabled(), AudioManager::SetSfxEnabled);
        ShowSwitch("Race", AudioManager::RaceEnabled(), AudioManager::SetRaceEnabled);
        ShowSwitch("Music", AudioManager::MusicEnabled(), AudioManager::SetMusicEnabled);
        ShowSwitch("Engines", AudioManager::EnginesEnabled(), AudioManager::SetEnginesEnabled);
    }
    {
        const GuiHorizontal sounds;
        if (Gui::Button("Countdown")) AudioManager::PlaySfx(SFX::UI::ThreeTwoOne);
        if (Gui::Button("Boost")) AudioManager::PlaySfx(SFX::Car::Boosting);
        if (Gui::Button("Hit")) AudioManager::PlaySfx(SFX::Car::CollisionVehicle);
    }
    std::vector<std::string> names;
    for (const auto& member : DescribeEnum(m_engine).Members()) names.emplace_back(member.first);
    const auto chosen = static_cast<SFX::Engine>(Gui::SelectionGrid(static_cast<int>(m_engine), names, 3));
    // std::exchange hands back the old engine while m_engine takes the new one, so the stop goes
    // to the engine that was playing. The new one needs no start here, as the next update posts
    // it.
    if (chosen != m_engine) Audio::Post(SFX::EventName(std::exchange(m_engine, chosen)), AudioAction::Stop);
    GuiThings::Slider(m_rpm, "Revs", 600, 8500);
    GuiThings::Slider(m_load, "Load", 0, 1);
}

void SoundCheck::OnDestroy() {
    Audio::Post(SFX::EventName(m_engine), AudioAction::Stop);
    AudioManager::StopMusic();
}

}  // namespace torvex::game
