// The sign of one race, on the map or in a list: its kind, name, round, difficulty and prize, and whether it is open.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/entry/race_state.h"
#include "ui/map/map_signs.h"

namespace torvex {
class ParticleSystem;
}

namespace torvex::game {

class LiveEventLogoElement;
class RaceEventPrizesElement;

// The live event's own if it has one, else that of its tier or class. A ladder without a picture has none.
Colour SignColour(const RaceEventPayload& payload);

class RaceEventElement : public WorldMapTransitionableElement {
    REGISTERED(RaceEventElement)
public:
    NESTED_ENUM(ClickedEvent, int32_t, RaceSelected, RaceStarted)

    void Refresh(const Shared<game::RaceEventPayload>& payload);
    void ShowState(const RaceState& state);  // of the payload, until the next refresh
    void OnClicked();

    const Shared<game::RaceEventPayload>& RaceEventPayload() const { return m_raceEventPayload; }
    const RaceState& State() const { return m_state; }

    void OnUpdate() override;  // its countdown

protected:
    virtual void RefreshElements();

    Shared<game::RaceEventPayload> m_raceEventPayload;
    RaceState m_state;
    Ref<Graphic> m_raceTypeImageBG;
    Ref<Image> m_raceTypeImage;                  // a symbol
    Ref<Image> m_raceTypeCarImage, m_bossImage;  // or, in its place, the lent car or the boss

private:
    void RefreshTexts();
    void RefreshPicture();
    void RefreshDifficulty();

    ClickedEvent m_clickedEvent = ClickedEvent::RaceSelected;
    // Any may be left out. A label with nothing to say is hidden.
    Ref<Label> m_name, m_nameTitle, m_round, m_eventDescription, m_infoLabel;
    Ref<Node> m_infoIcon;
    Ref<Image> m_tierImage, m_difficultyImage;
    Ref<Node> m_tickImage, m_padlockImage, m_superBoostRaceImage;
    Ref<Node> m_happyHourRoundBG;  // on ghost events, while they pay more
    Ref<RaceEventPrizesElement> m_raceEventPrizesElement;
    std::vector<Ref<ParticleSystem>> m_particles;  // in its colour

    // The tier's last boss still has his car: the sign tells of that race, and a tap leads to the offer.
    bool m_isSuperBoostForSale = false;
    double m_lastUpdateTime = 0;  // real time
};

// On the map it fades while it is closed.
class MapRaceEventElement : public RaceEventElement {
    REGISTERED(MapRaceEventElement)
protected:
    void RefreshElements() override;

private:
    void ShowLiveEventLogo();
    void FadePictures();

    Ref<Node> m_lockedRoot, m_lockedLargeRoot;  // the latter while the circuits' campaign hasn't begun
    Ref<Node> m_unlockedRoot;
    Ref<VantorButton> m_panelButton;
    Ref<LiveEventLogoElement> m_liveEventLogo;
    Ref<Node> m_oldLogo;  // of all other races
    Shared<EventBase> m_shownEvent;
};

}  // namespace torvex::game
