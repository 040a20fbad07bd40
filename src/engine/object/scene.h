// The current scene: a tree of nodes from content/scenes. Persistent nodes survive a change of scene.
#pragma once

#include "engine/object/template.h"

namespace torvex {

class Scenes {
public:
    // Replaces the scene at the end of this frame.
    static void Load(const std::string& name);
    // Reads the scene and its templates first, then replaces. The answer comes once it stands: false when unknown.
    static Answer<bool> LoadInBackground(const std::string& name);
    static const std::string& Current();  // empty before the first
    static bool Exists(const std::string& name);

    // Calls a registered operation on every component that has it.
    static void Broadcast(std::string_view operation, const Value& argument = {});

    // By the frame loop, at its end.
    static void ApplyPendingChange();
};

// A scene's file seen as a template, for the content check.
Yaml SceneAsTemplate(const Yaml& file);

// Light and air of a scene; "lighting:" in its file. The renderer reads it.
class SceneLighting : public Component {
    REGISTERED(SceneLighting)
public:
    std::string environment;  // a sky or room from content/environments
    float exposure = 0;       // stops
    float fogDistance = 0;    // metres until the haze hides everything; 0 for clear air
    Colour fogColour{0.7f, 0.78f, 0.85f};
};

}  // namespace torvex
