// For each scene and shader level, the shaders that it will need later than in its first picture.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

Job WarmupListsJob(const std::vector<std::string>& sceneFiles);

}  // namespace torvex::generator
