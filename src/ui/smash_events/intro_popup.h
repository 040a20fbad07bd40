// Before the start of a smash run: what the things on the road are worth. The race waits until it closes.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/popups/smash_event_intro_popup_data.h"

namespace torvex::game {

class SmashEventIntroPopup : public BlurredPopupBase<SmashEventIntroPopupData> {
    REGISTERED(SmashEventIntroPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionOut() override;

private:
    std::vector<Ref<Label>> m_pointLabelArray;  // by value, the lowest first
    std::vector<Ref<Image>> m_torvexCrateImageArray;
    std::vector<std::string> m_torvexCrateImageNames;
    Ref<Image> m_mainBackgroundImage;
    std::string m_mainBackgroundName;
    bool m_holdsRace = false;
};

}  // namespace torvex::game
