// The six switches that choose a part, on the upgrade screen and in the inventories.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/enums.h"

namespace torvex::game {

std::string NameOfPart(CarUpgradeType type);     // in the player's language
std::string PictureOfPart(CarUpgradeType type);  // with "_mask" behind it, its silhouette

class PartToggle : public Component {
    REGISTERED(PartToggle)
public:
    CarUpgradeType UpgradeType() const { return m_upgradeType; }
    void Choose();  // also tells when it is on already
    void SetInteractable(bool isInteractable);

    std::function<void(CarUpgradeType)> ClickedAction;

    void OnToggle(bool isOn);

protected:
    void ShowPart() const;

    CarUpgradeType m_upgradeType = CarUpgradeType::Intake;
    Ref<Label> m_name;
    Ref<Image> m_icon;
};

// With the selected car's stage, and a clock while the part is being installed.
class UpgradeToggle : public PartToggle {
    REGISTERED(UpgradeToggle)
public:
    void RefreshData(bool setNotification);

private:
    Ref<Label> m_upgradeLevel;
    Ref<Node> m_clock, m_notification;
};

// With how much the player owns for the part. A template has one of the two labels, or both.
class UpgradeTypeInventoryToggle : public PartToggle {
    REGISTERED(UpgradeTypeInventoryToggle)
public:
    void RefreshAmount();

private:
    Ref<Label> m_augmentsAmountText, m_resourcesAmountText;
};

}  // namespace torvex::game
