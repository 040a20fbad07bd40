// Which cars a live event admits. The design keeps one sheet of rules for races and events, but events number their
// conditions and operators in a way of their own.
#pragma once

#include "backend/tables.h"
#include "game/data/events/live_event.h"

namespace torvex::backend {

// None for no name. Throws ContentError for a rule that is unknown, or that live events can't tell.
Shared<game::LiveEventEntryCriteria> CriteriaNamed(const Tables& tables, const std::string& name);
// Cars of other tiers and classes are out, unless the rule says itself which. A full rule of three conditions goes
// without the class.
void AdmitOnlyTierAndClass(game::LiveEventEntryCriteria& rule, int32_t tier, game::CarClass carClass);
// Cars of fewer stars are out, too.
void AdmitOnlyStars(game::LiveEventEntryCriteria& rule, int32_t minStars);

}  // namespace torvex::backend
