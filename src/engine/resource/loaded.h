// Lists the loaded resources, for memory reports.
#pragma once

#include "engine/resource/resources.h"

namespace torvex {

std::vector<Shared<Resource>> LoadedResources();  // all that came from files and is still held

}  // namespace torvex
