// Countdowns of live events, and the bar on top of their popups. They run in real time, also while the game is paused.
#pragma once

#include "ui/live_events/event_logo.h"

namespace torvex {
class Canvas;
}

namespace torvex::game {

class IRaceEventManager;

// What a live event's countdown runs to: its start, the last moment to enter or, once registered, its end.
struct EventCountdown {
    LocalisationKeys label;
    Duration left;  // nothing once it is too late

    static EventCountdown Of(const EventBase& event, bool isRegistered, DateTime endForPlayer, DateTime now);
};

// The event hub's countdown: until the event starts, until it ends for the player, or that it has ended.
class LiveEventTimer : public Component {
    REGISTERED(LiveEventTimer)
public:
    void Refresh(const Shared<EventBase>& event);
    void StopUpdating();

private:
    void UpdateTimers();
    Routine Update();

    Ref<Label> m_eventTimerLabel, m_eventTimerText;
    Shared<EventBase> m_eventBase;
    RoutineHandle m_updateCoroutine;
};

// The countdown before the entry of a ghost event.
class PvGEventTimer : public Component {
    REGISTERED(PvGEventTimer)
public:
    void Refresh(const Shared<PvGEvent>& event);
    void StopUpdating();
    void OnEnable() override;

private:
    void StartUpdating();
    void UpdateTimers();
    Routine Update();

    Ref<Label> m_eventTimerLabel, m_eventTimerText;
    Shared<PvGEvent> m_pvgEvent;
    RoutineHandle m_updateCoroutine;
    bool m_updateQueued = false;  // it was asked to run before it was on
};

// The event's name, logo, countdown and the player's tickets. Each kind has its own rules for the times.
class LiveEventTopBarElement : public Component {
    REGISTERED(LiveEventTopBarElement)
public:
    virtual void Refresh(const Shared<EventBase>& event, const Shared<EventPlayerDataBase>& playerData);
    void OnCreate() override;
    void OnUpdate() override;

protected:
    struct Times {
        std::string time, label, ticket;  // empty for none
    };
    virtual Times CalculateTimes() const;
    virtual DateTime EndForPlayer() const { return m_event->endDate; }
    virtual bool CanEarnTickets() const { return true; }  // false once there is nothing left to race for
    virtual void UpdateEventTimer(const std::string& time, const std::string& label);

    void UpdateTimers();
    void UpdateTicketImages();
    void UpdateTicketTimer(const std::string& text);
    std::string TicketNote() const;      // that tickets aren't sold, or don't come back
    std::string NextTicketText() const;  // the time until the next one, else the note
    bool IsRegistered() const;

    Ref<Node> m_eventTimerRoot;
    Ref<Label> m_eventTimerLabel, m_eventTimerText;
    Shared<EventBase> m_event;
    Shared<EventPlayerDataBase> m_eventPlayerData;

private:
    Ref<Image> m_titleBg, m_logoBackground, m_tierImage, m_ticketImage;
    Ref<Label> m_titleText, m_ticketTimerText, m_ticketCountText;
    Ref<LiveEventLogoElement> m_logo;
    Ref<Node> m_ticketTimerTextRoot, m_ticketImageRoot;
    Colour m_defaultLogoBackgroundColor = Colour::kWhite;
    Colour m_ticketFillColour = Colour::kWhite, m_ticketEmptyFillColour = Colour::kWhite;
    Ref<Canvas> m_parentCanvas;
    double m_lastUpdateTime = 0;  // real seconds; 0 for at once
};

class MilestoneEventTopBarElement : public LiveEventTopBarElement {
    REGISTERED(MilestoneEventTopBarElement)
protected:
    bool CanEarnTickets() const override;
};

class PvELadderTopBarElement : public LiveEventTopBarElement {
    REGISTERED(PvELadderTopBarElement)
protected:
    DateTime EndForPlayer() const override;
    bool CanEarnTickets() const override;
};

// It also shows the player's trophies.
class PvGEventTopBarElement : public LiveEventTopBarElement {
    REGISTERED(PvGEventTopBarElement)
public:
    void Refresh(const Shared<EventBase>& event, const Shared<EventPlayerDataBase>& playerData) override;

protected:
    Times CalculateTimes() const override;
    void UpdateEventTimer(const std::string& time, const std::string& label) override;

private:
    Ref<Label> m_trophiesTotalLabel;
    Ref<Image> m_trophiesTotalIcon;
};

}  // namespace torvex::game
