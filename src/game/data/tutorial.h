// Which steps each story of the tutorial has, and what the backend answers about them.
#pragma once

#include "game/data/wire/economy.h"
#include "game/data/wire/profile.h"

namespace torvex::game {

struct FTUEProgressResponse : BaseResponse {
    REGISTERED(FTUEProgressResponse)
public:
    Shared<FTUEProgress> ftueProgress;  // of the story that the request was about
};

// The first and the last one; None for no story.
std::pair<FTUEStep, FTUEStep> GetFirstAndLastStoryStep(FTUEStory story);

}  // namespace torvex::game
