/*
 * Runs the toggles that choose a car part and supplies each part's name and picture. A toggle
 * reports its part through ClickedAction when it goes on and stays silent when it goes off. One
 * kind adds the stage, a clock and a notification for the selected car, the other the owned
 * amounts. Each refresh also sets the name and icon again through ShowPart.
 */
#include "ui/upgrade/part_toggles.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/garage/part_upgrade.h"
#include "game/garage/user_augments_manager.h"
#include "game/player/ftue_manager.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// Zero hides the label, 1 to 99 show as they are, and 100 or more reads "99+".
void ShowCount(const Ref<Label>& label, int count) {
    constexpr int kMost = 99;
    SetActive(label, count > 0);
    SetText(label, count > kMost ? Format("{0}+", kMost) : std::to_string(count));
}

}  // namespace

DESCRIBE(PartToggle, Component) {
    FIELDS(m_upgradeType, m_name, m_icon);
    OPERATIONS(OnToggle);
}
DESCRIBE(UpgradeToggle, PartToggle) { FIELDS(m_upgradeLevel, m_clock, m_notification); }
DESCRIBE(UpgradeTypeInventoryToggle, PartToggle) { FIELDS(m_augmentsAmountText, m_resourcesAmountText); }

std::string NameOfPart(CarUpgradeType type) {
    using enum LocalisationKeys;
    // Indexed by the enum's value, so the order must match CarUpgradeType, here and in
    // PictureOfPart. A value past the end makes at() throw.
    static constexpr std::array kKeys{CAR_UPGRADE_INTAKE, CAR_UPGRADE_EXHAUST, CAR_UPGRADE_ENGINE,
                                      CAR_UPGRADE_BOOST,  CAR_UPGRADE_GEARBOX, CAR_UPGRADE_TYRES};
    return Localise(kKeys.at(static_cast<size_t>(type)));
}

std::string PictureOfPart(CarUpgradeType type) {
    static constexpr std::array kNames{"intake", "exhaust", "engine", "boost", "gearbox", "tyres"};
    return Format("Upgrade_components_{0}", kNames.at(static_cast<size_t>(type)));
}

void PartToggle::Choose() {
    Toggle& toggle = *Find<Toggle>();
    // Switching on a toggle that is already on changes nothing and would not be reported, so
    // OnToggle is called directly.
    if (toggle.IsOn())
        OnToggle(true);
    else
        toggle.SetOn(true);
}

void PartToggle::SetInteractable(bool isInteractable) {
    // The qualifier is needed: inside the class, the member of the same name hides the free
    // function.
    game::SetInteractable(Find<Toggle>(), isInteractable);
}

void PartToggle::OnToggle(bool isOn) {
    // Calling an empty std::function throws, hence the test for a toggle that nobody listens to.
    if (isOn && ClickedAction) ClickedAction(m_upgradeType);
}

void PartToggle::ShowPart() const {
    SetText(m_name, NameOfPart(m_upgradeType));
    SetSprite(m_icon, SpritesPalette::GetUpgradeTypeSprite(m_upgradeType));
}

void UpgradeToggle::RefreshData(bool setNotification) {
    ShowPart();
    // Even when asked for, the notification stays off until this tutorial step is completed.
    SetActive(m_notification, setNotification && Game::FTUEManager()->IsFTUEStepCompleted(
                                                     FTUEStory::MainFTUE, FTUEStep::EasyMoneyIntroduction));
    const std::optional<PartUpgrade> part = PartUpgrade::OfSelectedCar(m_upgradeType);
    SetActive(m_clock, part && part->IsInstalling());
    // Levels count from 0, so level 2 shows "3", and the last one shows a word instead. Without a
    // part the label keeps its text.
    if (part)
        SetText(m_upgradeLevel, part->IsAtMaximum() ? Localise(LocalisationKeys::CAR_UPGRADE_STAGE_MAX)
                                                    : std::to_string(part->level + 1));
}

void UpgradeTypeInventoryToggle::RefreshAmount() {
    ShowPart();
    ShowCount(m_augmentsAmountText, Game::UserAugmentsManager()->GetOwnedAugments(m_upgradeType));
    ShowCount(m_resourcesAmountText, Game::UserResourcesManager()->GetOwnedResources(m_upgradeType));
}

}  // namespace torvex::game
