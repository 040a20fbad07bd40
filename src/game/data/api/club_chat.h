// What the backend would say about a club's chat. Nothing asks for it yet.
#pragma once

#include "game/data/api/endpoint.h"
#include "game/data/wire/clubs.h"

namespace torvex::game {

struct ChatAvailabilityResponse : BaseResponse {
    REGISTERED(ChatAvailabilityResponse)
public:
    bool chatAvailable = false;
    Shared<ClubChatPlayerDataObject> clubChatPlayerData;
    DateTime termsAndConditionsLastUpdated;
    int32_t maxMessageLength = 0;
};

struct ChatTermsAndConditionsResponse : BaseResponse {
    REGISTERED(ChatTermsAndConditionsResponse)
public:
    std::optional<std::string> termsAndConditions;
};

struct ClubChatPlayerDataResponse : BaseResponse {
    REGISTERED(ClubChatPlayerDataResponse)
public:
    Shared<ClubChatPlayerDataObject> clubChatPlayerData;
};

}  // namespace torvex::game
