/*
 * Runs the linking of the player to a Facebook, Apple or Google Play Games account and reports the
 * result to the screen that set it up. Setup subscribes to the signals of the backend and the
 * social service, Start begins one attempt, and those signals end it in OnServerLogInSuccess or
 * Fail. m_waitingFor holds the provider of the running attempt, and the handlers use it to pass
 * over logins and failures that belong to something else. Finish drops the subscriptions and must
 * run before the object goes, which the destructor ensures.
 */
#include "ui/settings/account_link.h"

#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/dialogs/network_request_overlay.h"

namespace torvex::game {
namespace {

struct ProviderTexts {
    const char *screen, *name;
    LocalisationKeys refusal;
};

ProviderTexts TextsOf(ESocialProvider provider) {
    using Key = LocalisationKeys;
    if (provider == ESocialProvider::k_eFacebook)
        return {"FacebookLogin", "Facebook", Key::FACEBOOK_ASSOCIATE_FAILED_MESSAGE};
    if (provider == ESocialProvider::k_eApple)
        return {"AppleLogin", "Apple", Key::APPLE_ASSOCIATE_FAILED_MESSAGE};
    // Any provider other than the two above gets the Google texts.
    return {"GooglePlayGamesLogin", "Google Play Games", Key::GOOGLE_ASSOCIATE_FAILED_MESSAGE};
}

}  // namespace

// The platform's own conditions come first: Apple needs its sign-in to be available, Google Play
// Games must be active in the social config. After that the device must have an account that isn't
// linked yet.
bool AccountLink::IsOffered(ESocialProvider provider) {
    if (provider == ESocialProvider::k_eApple && !Game::IsAppleSignInAvailable) return false;
    if (provider == ESocialProvider::k_eGooglePlayGameServices && VantorSocial_New::Exists() &&
        !VantorSocial_New::Get()->SocialConfig().m_bGooglePlayGameServicesActive)
        return false;
    return LoginManager::Exists() && VantorSocial_New::Exists() &&
           VantorSocial_New::Get()->HasDeviceAccount(provider) && !LoginManager::IsAssociated(provider);
}

// Stores the matching removal along with each subscription, so Finish needs to know neither
// service nor signal. A service that doesn't exist is skipped, and its signals are then not heard.
template <class Service, class Signal, class Handler>
void AccountLink::Listen(Signal Service::*signal, Handler handler) {
    if (!Service::Exists()) return;
    const Ref<Service> service = Service::Get();
    const auto token = ((*service).*signal).Add(std::move(handler));
    m_unsubscribers.push_back([service, signal, token] {
        if (service) ((*service).*signal).Remove(token);
    });
}

void AccountLink::Setup(std::string owner, std::function<void()> onLinked) {
    // Drops the subscriptions of an earlier Setup; without this each signal would be handled
    // twice.
    Finish();
    m_owner = std::move(owner);
    m_onLinked = std::move(onLinked);
    m_setup = std::make_shared<int>();
    Listen(&VantorBackend::ServerLogInSuccess,
           [this](bool isNewPlayer) { OnServerLogInSuccess(isNewPlayer); });
    Listen(&VantorBackend::UserChanged, [this](const std::string& id) {
        if (!m_waitingFor) return;
        Debug::Log("{0}:OnUserChanged - {1}", m_owner, id);
        // Only noted here. OnServerLogInSuccess reads it to choose between a reset of the game and
        // onLinked.
        m_socialUserChanged = true;
    });
    Listen(&VantorBackend::ServerLogInFail, [this](VantorBackend::AuthenticationError error) {
        if (m_waitingFor) Fail(Format("OnServerLogInFailed (error = {0})", error));
    });
    Listen(&VantorBackend::AssociateFail,
           [this](ESocialProvider provider, VantorBackend::AssociationError error) {
               if (m_waitingFor != provider) return;
               Fail(Format("OnAssociateFail (error = {0})", error));
               // Fail has ended the attempt by now, so the question to the player starts from a
               // clean state and a yes begins a new one.
               if (error == VantorBackend::AssociationError::SameAccount) return AskToSwitchPlayer(provider);
               ShowMessage(TextsOf(provider).refusal);
           });
    Listen(&VantorSocial_New::NetworkLogInFail, [this](ESocialProvider provider) {
        if (m_waitingFor == provider) Fail(Format("OnNetworkLogInFail - {0}", provider));
    });
}

void AccountLink::Finish() {
    for (const auto& unsubscribe : std::exchange(m_unsubscribers, {})) unsubscribe();
    // The overlay is closed only if an attempt was running, as it may otherwise belong to another
    // request.
    if (std::exchange(m_waitingFor, std::nullopt))
        Navigation::CloseOverlay(OverlayNames::NetworkRequestOverlay);
    m_socialUserChanged = false;
    // Expires the weak pointer in a question that is still open, so a late yes does nothing.
    m_setup = nullptr;
}

// Needs VantorSocial_New to exist, which IsOffered tests and this doesn't.
void AccountLink::Start(ESocialProvider provider) {
    if (m_waitingFor) return;
    // Set before Associate, since the handlers ignore a failure that arrives while nothing is
    // awaited.
    m_waitingFor = provider;
    Analytics::UI::ScreenOpen(TextsOf(provider).screen);
    Debug::Log("Chose to log-in with {0}", TextsOf(provider).name);
    VantorSocial_New& social = *VantorSocial_New::Get();
    if (provider == ESocialProvider::k_eFacebook && social.IsLoggedIn(provider) &&
        !LoginManager::IsAssociated(provider))
        social.LogOut(provider);  // so that the player can choose the account
    Navigation::OpenOverlay(OverlayNames::NetworkRequestOverlay,
                            Make<EndPointPayload>(NetworkRequestOverlay::kSocialLoginEndPoint));
    LoginManager::Get()->Associate(provider);
}

// As on a new device: the account's player has the progress. He can be played on from here.
void AccountLink::AskToSwitchPlayer(ESocialProvider provider) {
    // The dialog can outlive this object or its Setup. The weak pointer is tested before any
    // member is touched, because this may be gone by then.
    const auto switchPlayer = [this, provider, setup = std::weak_ptr(m_setup)] {
        if (setup.expired()) return;
        m_waitingFor = provider;
        Navigation::OpenOverlay(OverlayNames::NetworkRequestOverlay,
                                Make<EndPointPayload>(NetworkRequestOverlay::kSocialLoginEndPoint));
        LoginManager::Get()->LogInAsOwnerOf(provider);
    };
    AskToConfirm(Parse<LocalisationKeys>("ACCOUNT_HAS_PLAYER_TITLE"),
                 Parse<LocalisationKeys>("ACCOUNT_HAS_PLAYER_MESSAGE"), switchPlayer,
                 LocalisationKeys::BUTTON_YES);
}

// Emptying m_waitingFor before the callback lets onLinked call Start again at once. A changed user
// means that another player is now logged in, so the game is reset and onLinked isn't called.
void AccountLink::OnServerLogInSuccess(bool isNewPlayer) {
    Navigation::CloseOverlay(OverlayNames::NetworkRequestOverlay);
    if (!std::exchange(m_waitingFor, std::nullopt)) return;
    if (std::exchange(m_socialUserChanged, false)) {
        Debug::Log("{0}:OnServerLogInSuccess - UserChanged", m_owner);
        return Game::ResetAndSync();
    }
    Debug::Log("{0}:OnServerLogInSuccess (isNewUser = {1})", m_owner, isNewPlayer);
    if (const std::function<void()> onLinked = m_onLinked) onLinked();  // it may set this up anew
}

// Ends the attempt, so that Start accepts a new one. Telling the player is left to the caller.
void AccountLink::Fail(const std::string& what) {
    Debug::LogError("{0}:{1}", m_owner, what);
    Navigation::CloseOverlay(OverlayNames::NetworkRequestOverlay);
    m_waitingFor.reset();
}

}  // namespace torvex::game
