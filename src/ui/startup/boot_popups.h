// What a player must answer after a boot: the end of the service in his region, the terms, and targeted adverts.
// Their callback is the only way on, so their templates ignore the back key.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

struct BootPopupData : VantorPopupData {
    REGISTERED(BootPopupData)
public:
    explicit BootPopupData(std::function<void()> confirmCallback = nullptr, std::string body = "")
        : VantorPopupData(LocalisationKeys::None, std::move(body)),
          m_confirmCallback(std::move(confirmCallback)) {}

    std::function<void()> m_confirmCallback;  // runs for either answer
};

class BootPopupBase : public VantorPopupBase<BootPopupData> {
    REGISTERED(BootPopupBase)
public:
    using Data = BootPopupData;

    void OnHasTransitionedIn() override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;
    void OnPrivacyPolicyClicked();

protected:
    virtual void OnAnswered(bool /*isAccepted*/) {}

private:
    void Answer(bool isAccepted);

    std::string m_privacyPolicyURL;
};

// Its record's body is the warning with the date.
class RegionWillSunsetAtPopup : public BootPopupBase {
    REGISTERED(RegionWillSunsetAtPopup)
public:
    void OnFindOutMoreClicked();

private:
    std::string m_regionWillSunsetHelpshiftLink;
};

class TermsOfServicePopup : public BootPopupBase {
    REGISTERED(TermsOfServicePopup)
public:
    void OnTermsOfServiceClicked();

private:
    void OnAnswered(bool isAccepted) override;

    std::string m_termsOfServiceURL;
};

class TargetedAdsPopup : public BootPopupBase {
    REGISTERED(TargetedAdsPopup)
public:
    static constexpr const char* kHasSeenPrefsKey = "HasSeenTargetedAdsPopup";

protected:
    void OnAnswered(bool isAccepted) override;
};

// Where the law gives a right to forbid the sale of one's data.
class TargetedAdsPopupCCPA : public TargetedAdsPopup {
    REGISTERED(TargetedAdsPopupCCPA)
public:
private:
    void OnAnswered(bool isAccepted) override;

    Ref<Toggle> m_ccpaToggle;
};

// Shows those that are due, one by one, over the loading screen of a game that has just booted into this scene.
Routine ShowBootPopups(std::string scene);

}  // namespace torvex::game
