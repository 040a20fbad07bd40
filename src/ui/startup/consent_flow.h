// Settles the player's age band and what may be done with his data, before the rest of the game wakes. The scene
// keeps that rest switched off until then.
#pragma once

#include "engine/resource/preload.h"
#include "platform/services/consent.h"
#include "ui/startup/age_gate.h"

namespace torvex::game {

// What players of an age band may be asked.
struct AgeRestrictions {
    const char* name;
    bool CanConsentToAtt, CanConsentToCmp, CanConsentToAnyTracking, CanConsentToPersonalizedAds,
        IsAgeRestricted;

    static const AgeRestrictions& Of(AgeGroup ageGroup);  // an unknown band may be asked nothing
};

class ConsentFlow : public Component {
    REGISTERED(ConsentFlow)
public:
    static constexpr const char *k_ageGroupKey = "PlayerAgeGroup", *k_CMPSeenCountKey = "CMPSeenCount";

    bool m_applyRegionRestrictions = true;  // else everything is asked, whatever the region
    bool m_alwaysDisplayAgeGate = false;    // at every start; the answer isn't kept

    void OnStart() override { Start(Run()); }

    // From the settings. The completion hears whether the player has decided anew.
    static void DisplayCMPDialog(std::function<void(bool hasChanged)> completion);

private:
    Routine Run();
    Routine ShowPicture();
    static AgeGroup StoredAgeGroup();
    Routine AskForAge(bool isRequired);
    Routine AskForConsent();

    Ref<Node> m_picture;
    Ref<Node> m_ageGateObject;
    Ref<Node> m_main;  // the rest of the game
    const HeldResources m_held = std::make_shared<HeldResources::element_type>();
    AgeGroup m_ageGroup = AgeGroup::None;
};

// For developers: what the flow has settled.
class ConsentDebugMenu : public Component {
    REGISTERED(ConsentDebugMenu)
public:
    void OnDeveloperPage() override { RenderDebugPanel(); }

private:
    static void RenderDebugPanel();
};

}  // namespace torvex::game
