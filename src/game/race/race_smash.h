// A race through things that break: they take the place of the track's own props.
#pragma once

namespace torvex::game {

class RaceController;

void SetupSmashEvent(RaceController& race);
void KeepSmashResult(const RaceController& race);
void ResetProps(const RaceController& race);  // of any race, for its next start

}  // namespace torvex::game
