// The entry of a milestone event and of its next race, and what a milestone pays.
#pragma once

#include "ui/live_events/event_race_popup.h"

namespace torvex {
// The spinner class lives in torvex itself. Declared inside torvex::game it would be a different
// class, and the Ref below would point to the wrong one.
class SpinnerElement;
}

namespace torvex::game {

// Names are enough here because the members below hold these through Ref. Code that calls into
// them has to include their headers itself.
class CarSelectElement;
class ClubMark;
class LiveEventLogoElement;
class MilestoneEventRacesScrollRect;
class MilestoneEventRewardsScrollRect;
class ProfilePicture;
class RewardItem;

// The ghost of the next race.
class MilestoneEventOpponentElement : public Component {
    REGISTERED(MilestoneEventOpponentElement)
public:
    void Refresh(const Shared<RaceEventPayload>& raceEventPayload, const Shared<Sprite>& opponentCarImage);
    void UseCarImage(const Shared<Sprite>& carImage);
    void StartSpinner();
    void StopSpinner();

private:
    Ref<Label> m_name, m_opponentRaceTime, m_opponentPpText;
    Ref<SpinnerElement> m_spinnerElement;
    Ref<ProfilePicture> m_profilePicture;
    Ref<ClubMark> m_clubMark;
    Ref<CarSelectElement> m_car;
};

// The base popup leads the flow and comes here through the overrides. The event and the player's
// entry stay in the base's data and are only cast to their milestone types here.
class MilestoneEventRacePopup : public LiveEventRacePopup {
    REGISTERED(MilestoneEventRacePopup)
public:
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;

protected:
    void ReportOpened(const Shared<UserCar>& car) const override;
    void ReportUnableToRegister(const Shared<UserCar>& car, UnableToRegisterType type) const override;
    // Gives a key and not a text, so putting it into the player's language is left to the caller.
    LocalisationKeys NoCarsMessage() const override {
        return LocalisationKeys::MILESTONE_NO_CARS_MEET_CRITERIA;
    }
    void OnSelectedCarChanged() override;
    void OnRegistered(const Value& payload) override;
    Shared<RaceEventPayload> RaceAfterSync() override;
    void StartRace() override;
    void UpdateUI() override;

private:
    Shared<MilestoneEvent> Milestones() const { return Event().As<MilestoneEvent>(); }
    // Reads through m_popupData without a check, so it may be called only once the popup has its
    // data.
    Shared<MilestoneEventPlayerData> Entry() const {
        return m_popupData->m_playerData.As<MilestoneEventPlayerData>();
    }
    void ShowOpponentOrCriteria();
    void CaptureOpponentImage();
    void LoadOpponentCarCallback(int opening, const std::string& car, const Shared<Texture>& picture);
    Routine DelayedStartRace();

    Ref<MilestoneEventRacesScrollRect> m_scrollRect;
    Ref<MilestoneEventOpponentElement> m_opponentElement;
    Ref<Label> m_raceNumberLabel;
    Shared<Sprite> m_opponentSprite;
    RoutineHandle m_raceStart;
    int m_openings = 0;  // a picture of an earlier one comes too late
};

struct MilestoneEventRewardsInfoPopupData : VantorPopupData {
    REGISTERED(MilestoneEventRewardsInfoPopupData)
public:
    MilestoneEventRewardsInfoPopupData() = default;
    // stageNumber counts from 1: the milestone row passes its index plus 1, so the first stage,
    // index 0, comes in as 1. The rewards are the ones that row already holds; they aren't worked
    // out again.
    MilestoneEventRewardsInfoPopupData(const Shared<game::MilestoneEvent>& event, int stageNumber,
                                       RewardItemData::Items rewards);

    Shared<game::MilestoneEvent> MilestoneEvent;
    RewardItemData::Items Rewards;
};

// The milestone row of the races list opens this by its popup name, with the data type given here
// as the template argument.
class MilestoneEventRewardsInfoPopup : public BlurredPopupBase<MilestoneEventRewardsInfoPopupData> {
    REGISTERED(MilestoneEventRewardsInfoPopup)
public:
    void RefreshContent(const Value& payload) override;

private:
    // The panel is as high as its single row and this much more, or at its highest when it scrolls.
    float m_baseHeight = 100, m_maxHeight = 480;
    Ref<Rectangle> m_mainPanelTransform;
    Ref<LiveEventLogoElement> m_liveEventLogoElement;
    Ref<MilestoneEventRewardsScrollRect> m_rewardsScrollRect;
};

}  // namespace torvex::game
