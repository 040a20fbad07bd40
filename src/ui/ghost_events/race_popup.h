// The entry of a ghost event: its prizes, and once the player has entered, also the leaderboard and his races.
#pragma once

#include "engine/uikit/widgets/vantor_text.h"
#include "ui/live_events/event_race_popup.h"

namespace torvex {
class SpinnerElement;
}

namespace torvex::game {

class InternetElement;
class PvGEventLeaderboardScrollRect;
class PvGEventPrizes;
class PvGEventRaceHistoryScrollRect;
class PvGEventTimer;

// A list that comes from the backend, and what is shown instead while it is away.
class FetchedListElement : public Component {
    REGISTERED(FetchedListElement)
public:
    NESTED_ENUM(State, int32_t, Waiting, Received, NotAvailable)

    void Show(State state);
    void ShowNone(LocalisationKeys why);
    void Stop();  // the signs of waiting
    State CurrentState() const { return m_state; }

private:
    Ref<Node> m_list;
    Ref<VantorText> m_errorMessage;
    Ref<SpinnerElement> m_spinnerElement;
    Ref<InternetElement> m_internetElement;
    // Until something sets another state, CurrentState() answers NotAvailable, so a list that
    // nobody has asked for counts neither as waiting nor as received.
    State m_state = State::NotAvailable;
};

class PvGEventRacePopup : public LiveEventRacePopup {
    REGISTERED(PvGEventRacePopup)
public:
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnUpdate() override;

    // The three presses differ in nothing but the tab they name, and SelectTab does the work for
    // all of them.
    void OnLeaderBoardPressed() { SelectTab(Tab::Leaderboard); }
    void OnRaceHistoryPressed() { SelectTab(Tab::RaceHistory); }
    void OnPrizesPressed() { SelectTab(Tab::Prizes); }
    void OnFocusOnPlayerClicked();

protected:
    void ReportOpened(const Shared<UserCar>& car) const override;
    void ReportUnableToRegister(const Shared<UserCar>& car, UnableToRegisterType type) const override;
    bool OffersShopWithoutCar() const override { return true; }
    // The car is chosen for the same event that the popup shows, handed over in its base type.
    Shared<EventBase> EventForCarChoice() const override { return Event(); }
    void StartRace() override;
    Analytics::Offer::Location GetAnalyticsOfferLocation() const override {
        using enum Analytics::Offer::Location;
        // The same popup reports an offer under two places: PvGRegistration until the player has
        // entered, PvGRace from then on. The answer is worked out at each call, so an entry made
        // while the popup is open counts at once.
        return IsRegistered() ? PvGRace : PvGRegistration;
    }
    void UpdateUI() override;

private:
    // The values run from 0 for Leaderboard to 2 for Prizes, and m_tabImages follows them. A new
    // tab, or another order, needs the same change in that list.
    enum class Tab : uint8_t { Leaderboard, RaceHistory, Prizes };
    Shared<PvGEvent> GhostEvent() const { return Event().As<PvGEvent>(); }
    void SelectTab(Tab selected);
    void UpdateLeaderboard();
    void UpdateRaceHistory();
    void ShowLeaderboard();
    void ShowNoLeaderboard(FetchedListElement::State state);
    void ShowRaceHistory();
    void ShowNoRaceHistory(bool isKnown);
    void OnMatchmakeSuccess(const Value& payload);
    void OnReceivedLeaderboard(const Value& payload);
    void OnReceivedRaceHistory(const Value& payload);
    bool IsAboutThisEvent(const Value& payload) const;
    // It takes a method without parameters, such as ShowLeaderboard or ShowRaceHistory.
    // ShowNoLeaderboard and ShowNoRaceHistory need an argument and don't fit.
    Routine AtEndOfFrame(void (PvGEventRacePopup::*show)());

    // There are two prize widgets, and the entry decides which one counts. The reference is to the
    // member itself, so ask again after an entry rather than keep the old answer.
    const Ref<PvGEventPrizes>& Prizes() const { return IsRegistered() ? m_prizesPanel : m_prizes; }

    Tab m_selectedTab = Tab::Leaderboard;
    Ref<PvGEventPrizes> m_prizes;  // before the entry
    Ref<PvGEventTimer> m_pvgEventTimer;
    Ref<Node> m_pvgEventTimerPanel;
    Ref<Node> m_pvgEventTimerBackground;  // at Halloween
    Ref<Node> m_leaderboard_parent;       // holds all tabs
    Ref<Node> m_leaderboardPanel, m_raceHistoryPanel;
    Ref<PvGEventPrizes> m_prizesPanel;
    Ref<FetchedListElement> m_leaderboard, m_raceHistory;
    Ref<PvGEventLeaderboardScrollRect> m_leaderboard_scroll_rect;
    Ref<PvGEventRaceHistoryScrollRect> m_raceHistoryScrollRect;
    Ref<VantorButton> m_focus_on_player_button;
    std::vector<Ref<Image>> m_tabImages;  // in the order of Tab
    std::vector<Ref<Label>> m_tabLabels;
    Asset<Sprite> m_tabOn, m_tabOff;
    Colour m_darkTextColour = Colour::kBlack, m_lightTextColour = Colour::kWhite;
};

}  // namespace torvex::game
