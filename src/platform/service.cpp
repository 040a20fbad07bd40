/*
 * Finds the most fitting template that exists for a service and instantiates it.
 */
#include "platform/service.h"

#include "platform/device/vantor_core.h"

namespace torvex::game {

Ref<Node> InstantiateServiceTemplate(const std::string& typeName) {
    struct Candidate {
        const char* suffix;
        bool applies;
    };
    // The order decides, most specific first: a release build on a TV tries "AndroidTV",
    // "Android", then the bare name; a development build puts the Debug form before each.
    const Candidate candidates[] = {
        {"DebugAndroidTV", VantorCore::IsDeviceTV() && VantorCore::IsDevelopmentBuild},
        {"AndroidTV", VantorCore::IsDeviceTV()},
        {"DebugAndroid", VantorCore::IsDevelopmentBuild},
        {"Android", true},
        {"Debug", VantorCore::IsDevelopmentBuild},
        {"", true},
    };
    for (const Candidate& candidate : candidates)
        if (candidate.applies && !Resources::PathOf("templates", typeName + candidate.suffix).empty())
            return Instantiate(typeName + candidate.suffix);
    return nullptr;
}

}  // namespace torvex::game
