// All sounds of the game: engines, effects, the screens' notes and the music.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

// Each sound is a file in "sounds" with the name of its event, such as Car_Dirt. An engine has a pair of loops for
// each of its revs: Engine_SixCylinder_2600_Pull and Engine_SixCylinder_2600_Coast.
std::vector<Job> SoundJobs(const std::string& folder);

}  // namespace torvex::generator
