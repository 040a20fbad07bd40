// The events to choose from, with what the player has reached in each.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "game/live_events/race_event_manager.h"
#include "ui/live_events/event_kind.h"

namespace torvex {
class VantorAnimatedUI;
}

namespace torvex::game {

class LiveEventTimer;

// What an event is about: a car to be won, a boss, a maker, a tier or a class.
class EventHubIcon : public Component {
    REGISTERED(EventHubIcon)
public:
    void Refresh(EventForegroundImageType imageType, const std::string& imageName);

private:
    Ref<Image> m_iconImage, m_bossImage, m_tierImage, m_carClassImage, m_carImage;
    bool m_usePanelImages = false;  // the large pictures
};

// "Over" or "Done", across an event that can't be raced any more.
void ShowEnding(const Ref<Node>& cover, const Ref<Label>& text, const IRaceEventManager::Ending& ending);

// Tickets, rounds, milestones, crates, or the place on the leaderboard.
class EventHubEventProgressPanel : public EventSubscriber {
    REGISTERED(EventHubEventProgressPanel)
public:
    void RefreshData(const Shared<EventBase>& event);
    void StopUpdating() { m_eventBase = nullptr; }

    struct DualTextLayout {
        REGISTERED_VALUE(DualTextLayout)
        Ref<Node> Panel;
        Ref<Label> TopText, BottomText;
    };
    struct SingleTextLayout {
        REGISTERED_VALUE(SingleTextLayout)
        Ref<Node> Panel;
        Ref<Label> Text;
    };

protected:
    void Subscribe() override;

private:
    void ShowTickets(const EventPlayerDataBase& entry);
    void ShowGhostEvent();

    DualTextLayout m_dualTextLayout;
    SingleTextLayout m_singleTextLayout;
    Ref<Node> m_smashPanel, m_ticketsPanel;
    Ref<Label> m_smashPrizesClaimedPanel, m_smashHighValueCratesPanel, m_ticketsLabel;
    Shared<EventBase> m_eventBase;
};

class EventHubNewScrollRect : public VantorScrollRect {
    REGISTERED(EventHubNewScrollRect)
public:
    using Events = std::vector<Shared<EventBase>>;
    void Init(Events liveEvents, int eventSelectedIndex);
    void StopUpdating();
    Shared<EventBase> EventAt(int index) const;  // none outside the list

protected:
    void OnItemSelected(int index) override;

private:
    Events m_liveEvents;
};

class EventHubNewScrollRectItem : public VantorScrollerItem {
    REGISTERED(EventHubNewScrollRectItem)
public:
    void Select(bool isSelected, bool fromScrollRect) override;
    void OnPressed() { Select(true, false); }
    void StopUpdating();

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<Label> m_eventName;
    Ref<Graphic> m_eventColour;  // that of its kind
    Ref<Image> m_bannerBackground, m_selectedHighlight;
    Ref<EventHubIcon> m_bannerIcon;
    Ref<LiveEventTimer> m_bottomTimer, m_topTimer;  // before the player takes part, and after
    Ref<EventTypePanel> m_eventTypePanel;
    Ref<Node> m_eventStatusOverlay, m_specialEventFrame;
    Ref<Label> m_eventStatusOverlayText;
    Ref<VantorAnimatedUI> m_specialEventAnimation;
    Ref<EventHubEventProgressPanel> m_eventProgressPanel;
};

// Leads to the hub from the home screen. Its badge tells of an event that the player hasn't seen yet.
class EventHubButton : public EventSubscriber {
    REGISTERED(EventHubButton)
public:
    void RefreshContent();
    void OnButtonPressed();
    static bool HasNews();

protected:
    void Subscribe() override;

private:
    Ref<Node> m_notification;
};

}  // namespace torvex::game
