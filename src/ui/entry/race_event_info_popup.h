// Explains a kind of race: before its first popup, and on the help button.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/entry/race_entry_data.h"

namespace torvex::game {

class Portrait;

// One or two pictures and a text. What is empty is hidden.
class RaceEventInfoElement : public Component {
    REGISTERED(RaceEventInfoElement)
public:
    void RefreshData(const std::string& imageId1, const std::string& imageId2, const std::string& text);

private:
    Ref<Image> m_image1, m_image2;
    Ref<Label> m_text;
};

class RaceEventInfoPopup : public BlurredPopupBase<RaceEventInfoPopupData> {
    REGISTERED(RaceEventInfoPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;  // the first help opens the race's popup

private:
    void Setup(const RaceEventPayload& race);
    Routine ActivateContinueButton();
    void OnLiveEventsSynced();

    Ref<Label> m_eventTitle;
    Ref<Portrait> m_characterImage;
    Ref<VantorButton> m_continueButton;
    Ref<RaceEventInfoElement> m_layout;
    float m_continueDelaySeconds = 1.5f;

    Shared<RaceEventInfoPopupData> m_request;  // outlives news for all screens
    RoutineHandle m_activation;
};

}  // namespace torvex::game
