// Asks for the player's age band, once, before the game boots.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex::game {

// 0 to 12, 13 to 15, 16 to 17, and 18 or older.
ENUM(AgeGroup, int32_t, None = -1, AgeGroup0, AgeGroup1, AgeGroup2, AgeGroup3)

// How the gate's buttons look: a face over a pressed face, whose lower edge shows below it, over their shadow.
class AgeGateTheme : public DataAsset {
    REGISTERED(AgeGateTheme)
public:
    // Between the edges of a picture and those of its button. Below 0, the picture is larger.
    struct Offset {
        REGISTERED_VALUE(Offset)
        float left = 0, top = 0, right = 0, bottom = 0;
    };

    Asset<Sprite> buttonNormal, buttonPressed, buttonShadow;
    Colour buttonNormalColor = Colour::kWhite, buttonPressedColor = Colour::kWhite,
           buttonShadowColor{0, 0, 0, 0.6f}, buttonTextColor = Colour::kBlack;
    Offset buttonNormalOffset{0, 0, 0, 8}, buttonPressedOffset{0, 2, 0, 0}, buttonShadowOffset{-2, 0, -6, -8};
};

class BasicAgeGateStrategy : public Component {
    REGISTERED(BasicAgeGateStrategy)
public:
    void Show() { GetNode()->SetActive(true); }
    bool HasSelectedAge() const { return m_ageGroup != AgeGroup::None; }
    AgeGroup GetAgeGroup() const { return m_ageGroup; }

    void AgeGroup0Selected() { Select(AgeGroup::AgeGroup0); }
    void AgeGroup1Selected() { Select(AgeGroup::AgeGroup1); }
    void AgeGroup2Selected() { Select(AgeGroup::AgeGroup2); }
    void AgeGroup3Selected() { Select(AgeGroup::AgeGroup3); }

    void OnStart() override { AgeGateThemeInit(); }
    void OnUpdate() override;

private:
    void AgeGateThemeInit();
    void Select(AgeGroup ageGroup) {
        m_ageGroup = ageGroup;
        GetNode()->SetActive(false);
    }

    Asset<AgeGateTheme> m_theme;
    std::vector<Ref<VantorButton>> m_buttons;
    std::vector<Ref<Image>> m_faces;  // of the buttons
    AgeGroup m_ageGroup = AgeGroup::None;
};

}  // namespace torvex::game
