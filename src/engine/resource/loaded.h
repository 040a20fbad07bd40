// What is loaded already.
#pragma once

#include <set>

#include "engine/resource/resources.h"

namespace torvex {

std::vector<Shared<Resource>> LoadedResources();  // all that came from files and is still held
bool IsLoaded(std::string_view kind, const std::string& name);
std::set<std::string> LoadedNames(std::string_view kind);

}  // namespace torvex
