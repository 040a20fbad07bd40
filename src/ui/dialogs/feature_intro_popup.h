// The help popups that introduce a feature, page by page. One class serves all of their templates.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex::game {

// One picture and one text for each page, with arrows and dots.
class SimpleImagePanel : public Component {
    REGISTERED(SimpleImagePanel)
public:
    struct Data {
        std::vector<LocalisationKeys> HelpLocalisationKeys;
        std::vector<std::string> HelpImageNames;  // as many
    };

    void RefreshData(Data data);  // shows the first page
    void PrevStep();
    void NextStep();

private:
    void TurnTo(int step);
    void Redraw();

    Ref<Image> m_image;
    Ref<Label> m_text;
    Ref<VantorButton> m_prevStepButton, m_nextStepButton;
    std::vector<Ref<Image>> m_dots;
    Colour m_dotsOnColor = Colour::kWhite, m_dotsOffColor = Colour::kWhite;
    std::vector<Action> m_stepChangedEvent;  // takes the page's index

    Data m_data;
    int m_currentStep = 0;
};

// It can't be closed before its last page, not even with all popups, unless the player asked for help.
class FeatureIntroPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(FeatureIntroPopup)
public:
    static constexpr const char* kLastSeenUpdatePopupPrefsKey = "LastSeenUpdatePopup";

    // It was the last one shown in this run.
    static bool HasAlreadySeenFeatureIntro(PopupNames name) { return name == m_lastSeenFeatureIntro; }
    static bool HasSeenUpdatePopup(PopupNames name);
    static void ResetHasSeenUpdatePref();

    bool HasSoundPages() const;  // at least two, and a text for each picture

    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;
    void Close() override;
    void OnStepChanged(int step);

private:
    void AllowClosing(bool isAllowed);

    static inline PopupNames m_lastSeenFeatureIntro = PopupNames::None;

    Ref<SimpleImagePanel> m_simpleImagePanel;
    Ref<VantorButton> m_closeButton;
    std::vector<LocalisationKeysClass> m_helpLocalisationKeys;
    std::vector<std::string> m_helpImageNames;
    bool m_isUpdatePopup = false;   // it announces an update of the game, which is remembered across runs
    bool m_isHelp = false;          // the player opened it, and may close it on any page
    bool m_showCloseButton = true;  // one that was called off while it loaded must close, too
};

}  // namespace torvex::game
