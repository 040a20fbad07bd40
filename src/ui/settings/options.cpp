/*
 * Gives the options screens one way to ask whether an option is offered, whether it is on, and to
 * change it, whichever system holds the setting. Show puts the state of all options on the
 * toggles, and OnToggled brings a change by the player back into Set. Nothing is stored here: race
 * options go to RaceOptions, the others to audio, tilt controls, ads or the user profile.
 */
#include "ui/settings/options.h"

#include "game/audio/audio_manager.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/cars/tilt_controls.h"
#include "game/player/user_profile_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/consent.h"
#include "ui/kit/widgets.h"
#include "ui/startup/boot_popups.h"

namespace torvex::game::Options {
namespace {

using enum OptionType;

}  // namespace

bool IsOffered(OptionType option) {
    switch (option) {
        // Before the two colons TiltControls means the class, as the language looks only for types
        // and namespaces there. By itself, as in the case label, it is the enumerator.
        case TiltControls: return TiltControls::IsAvailable();
        case RearViewMirror: return false;
        case TargetedAds:  // where there is a consent form, that asks
            return ConsentManager::Get()->CanConsentToCmp && !ConsentManager::Get()->CanResurfaceCMP() &&
                   VantorPlayerPrefs::GetBool(TargetedAdsPopup::kHasSeenPrefsKey);
        case ShowSocialName:
            // Needs a loaded profile and a link to Facebook or Google Play Games; an Apple account
            // alone doesn't bring up this option.
            return Game::UserProfileManager()->UserProfile() &&
                   (LoginManager::IsAssociated(ESocialProvider::k_eFacebook) ||
                    LoginManager::IsAssociated(ESocialProvider::k_eGooglePlayGameServices));
        default: return true;
    }
}

bool IsOn(OptionType option) {
    if (RaceOptions::Has(option)) return RaceOptions::IsOn(option);
    switch (option) {
        case SFX: return AudioManager::IsSfxEnabled();
        case Music: return AudioManager::IsMusicEnabled();
        case TiltControls: return TiltControls::TiltControlsEnabled;
        case TargetedAds: return Game::TargetedAdsAccepted();
        case ShowSocialName:
            // The profile stores the opposite, a flag for hiding the name, hence the negation.
            return !Game::UserProfileManager()->HasFlag(TorvexRacingUserAppProfileFlags::HideSocialName);
        default: return false;
    }
}

void Set(OptionType option, bool isOn) {
    // More than a shortcut: the social name is flipped, not set, so asking for the state it
    // already has would turn it round. It also keeps unchanged tilt controls out of the analytics.
    if (isOn == IsOn(option)) return;
    if (RaceOptions::Has(option)) return RaceOptions::Set(option, isOn);
    switch (option) {
        case SFX: return AudioManager::EnableSFX(isOn);
        case Music: return AudioManager::EnableMusic(isOn);
        case TiltControls:
            TiltControls::SetTiltControlsEnabled(isOn);
            return Analytics::TiltControlsToggle(isOn);
        case TargetedAds: return isOn ? Game::AcceptTargetedAds() : Game::DeclineTargetedAds();
        case ShowSocialName:
            // While the profile waits for the network the request is dropped, as a second flip
            // could undo the first.
            if (UserProfileManager& profile = *Game::UserProfileManager();
                profile.UserProfile() && !profile.WaitingForNetworkResponse())
                profile.ToggleSocialName();
            return;
        default: return;
    }
}

// Null toggles are skipped, and options not offered are hidden. The slider goes with the tilt
// controls and refreshes only where they are offered.
void Show(const std::vector<Ref<OptionToggle>>& toggles, const Ref<TiltSensitivitySlider>& slider) {
    for (const Ref<OptionToggle>& toggle : toggles) {
        if (!toggle) continue;
        SetActive(toggle, IsOffered(toggle->OptionType()));
        toggle->Show(IsOn(toggle->OptionType()));
    }
    SetActive(slider, IsOffered(TiltControls));
    if (slider && IsOffered(TiltControls)) slider->RefreshData();
}

void OnToggled(const Value& payload, const char* listener) {
    const auto pair = payload.If<List<Value>>();
    // The order matters: the list and its length are checked before the elements are read. A
    // payload of any other shape is logged under the listener's name and changes nothing.
    if (!pair || pair->Count() != 2 || !(*pair)[0].Is<OptionType>() || !(*pair)[1].Is<bool>())
        return Debug::LogError(
            "{0}:OnOptionToggled expected to receive a two object array containing an OptionType and bool.",
            listener);
    Set((*pair)[0].As<OptionType>(), (*pair)[1].As<bool>());
}

}  // namespace torvex::game::Options
