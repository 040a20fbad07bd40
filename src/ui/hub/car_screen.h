// The home screen: the selected car, and the way to every feature.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "ui/hub/pending_popups.h"

namespace torvex::game {

// Only named here, because the members below hold these classes through Ref. A source file that
// calls into one of them has to include its header itself.
class CarSelectElement;
class EventHubButton;
class OfferItem;
class OfferTorvexPassButton;
class TorvexPassButton;

// Brings the hub's widgets, its popup queue and its tutorial together. The Update methods each
// look after one part of the picture, so a change of state can refresh that part alone. The queue
// is held by value and therefore lives exactly as long as the screen.
class CarScreen : public VantorScreenBase {
    REGISTERED(CarScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override;  // asks whether to quit
    void OnUpdate() override;

    // ---- presses
    void OnCarToTheLeft() { StepToCar(-ArrowDirection()); }
    // Both arrows multiply by ArrowDirection(). From the usual side the right arrow steps by 1 and
    // the left by -1; from the other side, where the direction is -1, the right arrow steps by -1
    // and the left by 1. A new way of stepping must apply the same sign.
    void OnCarToTheRight() { StepToCar(ArrowDirection()); }
    void OnClubsClicked();
    void OnShopClicked();
    void OnUpgradesClicked();
    void OnRaceButtonClicked();
    void OnItalyCampaignClicked();
    void OnDailyRewardsButtonClicked();
    void OnDiscordClicked();  // the players' community
    // The device's answer to whether the camera may be used: "true" leads to the viewer.
    void OnPermissionsCallback(const std::string& answer);

protected:
    void OnOverlaysRefreshed() override;

private:
    // ---- widgets
    void UpdateUIForSelectedUserCar();
    void UpdateUpgradesNotification(int32_t cash);
    void UpdateCustomisationNotification();
    void UpdateUpgradeIcon();
    void UpdateChangeCarButtons();
    void UpdateShopFeatureLabel();
    void UpdateShopNotification();
    void UpdateFacebookTag();
    void UpdateMiscButtons();
    void UpdateTorvexPassButton();
    void UpdateOffers();
    void EnableOfferParticles(bool isOn);
    void SetInteraction(bool isOn);
    static int ArrowDirection();  // 1, or -1 while the camera sees the cars from the other side
    static void StepToCar(int step);

    // ---- popups and the tutorial
    void OnOfferClaimed(const Value& payload);
    void OnPopupClosed(const Value& payload);
    void OnOverlayClosed(const Value& payload);
    void ShowFTUE();

    Ref<CarSelectElement> m_carInfoBar;
    Ref<VantorButton> m_upgradesButton, m_customiseButton, m_shopButton, m_carsButton, m_clubsButton;
    Ref<VantorButton> m_italyCampaignButton, m_prevCarButton, m_nextCarButton;
    Ref<EventHubButton> m_eventHubButton;
    Ref<Node> m_upgradesIcon, m_upgradesTimerIcon, m_shopButtonGlint, m_shopHighlight;
    std::vector<Ref<Node>> m_raceButtonEffects;
    Ref<Node> m_upgradesNotification, m_upgradesHighlight, m_customisationsNotification,
        m_optionsNotification;
    Ref<Node> m_shopNotificationTextContainer, m_shopCrateNotification, m_rewardedAdsButton, m_facebookTag;
    Ref<VantorText> m_shopNotificationText;
    Ref<Node> m_dailyRewardsButton, m_dailyRewardsNotification;
    Ref<TorvexPassButton> m_torvexPassButton;
    Ref<OfferTorvexPassButton> m_torvexPassProOfferButton, m_torvexPassVeteranOfferButton;
    std::vector<Ref<OfferItem>> m_offerItems;
    std::string m_discordLink;

    // Holds names of popups, not their contents. What a popup shows is looked up when its turn
    // comes, so an entry may turn out to have nothing left to show.
    PendingPopups m_pendingPopups;
    bool m_showingFTUE = false;
    // Empty is a state of its own, apart from every key, LocalisationKeys::None included.
    std::optional<LocalisationKeys> m_shopLabel;  // as it is shown
};

}  // namespace torvex::game
