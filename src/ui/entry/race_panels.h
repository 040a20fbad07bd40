// What a race popup shows for each kind of race. The base fills what all kinds share; each kind adds its own part.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/image.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/player/race_event_payload.h"
#include "ui/kit/elements.h"

namespace torvex::game {

class CarSelectElement;
class FrameColour;
class RaceEventNameElement;
class RaceEventPrizesScrollRect;

struct RacePopupBackgroundImageNames {
    static constexpr const char* kRoadTiers[] = {"V2_MapPopUp_Backing_01", "V2_MapPopUp_Backing_02",
                                                 "V2_MapPopUp_Backing_03", "V2_MapPopUp_Backing_04",
                                                 "V2_MapPopUp_Backing_05"};
    static constexpr const char *kFirstTierAtNight = "V2_MapPopUp_Backing_01_night",
                                *kSmash = "V3_MapPopUp_Backing_Smash",
                                *kOffRoad = "V3_MapPopUp_Backing_OffRoad",
                                *kItaly = "V3_MapPopUp_Backing_Italy",
                                *kTracksAndLaps = "V3_MapPopUp_Backing_TracksAndLaps",
                                *kHalloween = "V4_HalloweenBacking";  // of live events

    // A road tier without a picture takes the nearest.
    static std::string Of(CarClass carClass, int32_t tier, const std::string& trackScene);
};

std::string RaceTitle(const RaceEventPayload& payload);  // of its boss, its kind, or its event
std::string WinConditionOf(const RaceEventPayload& payload);  // "Drift for 170 m"

// The widgets that all panels of a popup fill. Any may be left out.
class RacePopupWidgets : public Component {
    REGISTERED(RacePopupWidgets)
public:
    Ref<FrameColour> m_frameColour;
    Ref<Label> m_titleLabel;
    Ref<Image> m_titleTierImage, m_raceTypeIcon, m_carClassIcon;
    Ref<Image> m_backgroundImage, m_trackImage;
    Ref<Label> m_raceDescriptionLabel, m_raceWinConditionLabel;
    Ref<RaceEventNameElement> m_raceNameElement;
    Ref<Node> m_raceDifficultyRoot;
    Ref<Image> m_raceDifficultyImage;
    Ref<Label> m_raceDifficultyText;
    Ref<VantorButton> m_raceButton;
    Ref<Node> m_raceButtonFuelContainer, m_raceButtonLockedLayout;
    Ref<Label> m_raceButtonFuelLabel, m_raceButtonPPLockValueText;
    Ref<RaceEventPrizesScrollRect> m_raceEventPrizesScrollRect;
};

class RacePopupBasePanel : public EventSubscriber {
    REGISTERED(RacePopupBasePanel)
public:
    using Payload = Shared<RaceEventPayload>;

    void OnCreate() override;
    void Setup(const Payload& payload);  // nothing changes without a race
    virtual void OnRaceClicked();

protected:
    // Of the stored race. Panels add their own parts.
    virtual void SetupContent() { SetupRaceElements(m_raceEventPayload); }
    // All below the title.
    void SetupRaceElements(const Payload& payload);
    virtual bool ShowsCriteria() const { return false; }  // by itself; else they are told as a sentence
    virtual void SetupRaceDifficulty(const RaceEventPayload& payload);
    virtual void SetupRaceButton(const RaceEventPayload& payload);
    virtual void SetupRacePrizes(const RaceEventPayload& payload);

    Ref<RacePopupWidgets> m_widgets;  // of its popup
    Payload m_raceEventPayload;
    bool m_raceLocked = false;  // a boss wants a stronger car

private:
    void SetupTitle(const RaceEventPayload& payload) const;
    void SetupPictures(const Payload& payload) const;
};

// The bosses of a tier in a row: those who are beaten, the current one in front, and those to come.
class RacePopupBossPanel : public RacePopupBasePanel {
    REGISTERED(RacePopupBossPanel)
public:
    struct Look {
        REGISTERED_VALUE(Look)
        Colour tint = Colour::kWhite;
        float scale = 1;
    };

    void OnRaceClicked() override;

protected:
    void SetupContent() override;

private:
    std::vector<Ref<Image>> m_bossImages;  // from the left; each has a parent of its own
    std::vector<Ref<Label>> m_bossNames;
    Look m_defeatedBoss, m_currentBoss, m_futureBoss;
};

// The car that will race: the one that a daily race lends, or the player's.
class RacePopupDefaultPanel : public RacePopupBasePanel {
    REGISTERED(RacePopupDefaultPanel)
protected:
    void SetupContent() override;

private:
    Ref<Node> m_ladderSubTitle, m_dailyRacePanel;
    Ref<Label> m_ladderSubCount;
    Ref<CarSelectElement> m_carCard;
};

// One difficulty of an easy-money race.
class RacePopupEasyMoneyButtonElement : public Component {
    REGISTERED(RacePopupEasyMoneyButtonElement)
public:
    // Without a race it is locked. It is known by the very record.
    void Setup(const Shared<RaceEventPayload>& payload);
    void ShowSelection(const Shared<RaceEventPayload>& selected);
    void OnClicked();

private:
    Ref<VantorButton> m_button;
    Ref<Node> m_highlight, m_lockedRoot;
    Ref<Label> m_minPPLabel;
    Ref<Amount> m_pay;
    Shared<RaceEventPayload> m_raceEventPayload;
};

class RacePopupEasyMoneyPanel : public RacePopupBasePanel {
    REGISTERED(RacePopupEasyMoneyPanel)
public:
    void OnRaceClicked() override;

protected:
    void Subscribe() override;
    void SetupContent() override;

private:
    void OnEasyMoneyRaceSelected(const Value& value);
    void Select(const Payload& payload);

    std::vector<Ref<RacePopupEasyMoneyButtonElement>> m_raceButtons;  // easy, medium, hard
    Payload m_selectedRaceEventPayload;
};

}  // namespace torvex::game
