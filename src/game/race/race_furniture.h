// What a track shows for this race: by day or night, at the start or the finish, with or without a line to follow.
#pragma once

namespace torvex::game {

class RaceController;

void ShowFurniture(RaceController& race);
// On a circuit start and finish are in the same place, so they change while the player is on the far side.
void ShowFinishFurniture(const RaceController& race, bool isFinish);
void ShowRacingLine(RaceController& race, bool isVisible);

}  // namespace torvex::game
