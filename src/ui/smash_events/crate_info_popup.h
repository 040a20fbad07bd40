// What a smash event's crate can hold, and how likely each thing is.
#pragma once

#include "ui/crates/crate_popups.h"

namespace torvex::game {

class SmashCrateInfoPopup : public BlurredPopupBase<LootCratePopupData> {
    REGISTERED(SmashCrateInfoPopup)
public:
    void RefreshContent(const Value& payload) override;

private:
    Ref<Image> m_backgroundImage, m_crateImage;
    Ref<Label> m_crateTitle;
    Ref<LootCrateInfoDropRateContainer> m_dropRateContainer;
    Ref<LootCrateInfoScrollRect> m_lootCrateContentScroll;
    Ref<LootBoxInfoButtonElement> m_lootBoxInfoButtonElement;
};

}  // namespace torvex::game
