// What the tutorial's overlays and its information popup are told.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/enums.h"

namespace torvex::game {

// One paragraph.
struct FTUEStepMessageData {
    FTUEStepMessageData(LocalisationKeys key, std::vector<std::string> arguments = {})
        : Key(key), Arguments(std::move(arguments)) {}
    bool operator==(const FTUEStepMessageData&) const = default;

    LocalisationKeys Key;
    std::vector<std::string> Arguments;
};

// One step of a lesson. A step-list overlay takes a List of them.
struct FTUEStepData : Record {
    REGISTERED(FTUEStepData)
public:
    FTUEStepData() = default;
    FTUEStepData(int32_t locator, float delay, std::vector<FTUEStepMessageData> messages = {})
        : m_stepLocatorIndex(locator), m_delay(delay), m_messages(std::move(messages)) {}

    int32_t m_stepLocatorIndex = 0;  // which of the overlay's places it speaks at
    float m_delay = 0;               // seconds of game time before it shows
    FTUEStory m_story = FTUEStory::None;
    FTUEStep m_step = FTUEStep::None;  // started when it shows; none for a mere message
    LocalisationKeys m_title = LocalisationKeys::None;
    std::vector<FTUEStepMessageData> m_messages;
    bool m_freezeTime = false, m_pauseRaceAudio = false;  // until the overlay closes
    std::string m_characterImageName;                     // empty for the place's own character
    std::string m_locatorCustomTag;  // the control to open up, instead of the place's own
};

// A call on the phone.
struct FTUEPhoneStepData : Record {
    REGISTERED(FTUEPhoneStepData)
public:
    FTUEPhoneStepData() = default;
    FTUEPhoneStepData(FTUEStory story, FTUEStep step, std::vector<LocalisationKeys> messages)
        : m_story(story), m_step(step), m_messages(std::move(messages)) {}

    FTUEStory m_story = FTUEStory::None;
    FTUEStep m_step = FTUEStep::None;  // completed when the call is over
    std::vector<LocalisationKeys> m_messages;
};

// Which talk FTUEDialogueTracksAndLapsOverlay shows.
ENUM(ConversationPartType, int32_t, None, Part1, Part2, Part3)

ENUM(FTUEInfo, int32_t, Resources, Augments, CarImports, Customisation)

struct FTUEInfoPopupData : VantorPopupData {
    REGISTERED(FTUEInfoPopupData)
public:
    explicit FTUEInfoPopupData(FTUEInfo info = FTUEInfo::Resources) : m_ftueInfo(info) {}

    FTUEInfo m_ftueInfo;
};

}  // namespace torvex::game
