/*
 * Changes the scene in two steps: a request notes the wanted name, and ApplyPendingChange carries
 * it out at the frame's end. There the file is read, reshaped by SceneAsTemplate into an ordinary
 * template and built, and its nodes take the place of the old ones below the scene's root. The
 * request, the current name and the answers still owed live in the globals here. Of several
 * requests before that point, the last one wins.
 */
#include "engine/object/scene.h"

#include "core/files.h"
#include "core/log.h"
#include "engine/object/lifecycle.h"

namespace torvex {
namespace {

std::string g_current;
std::optional<std::string> g_wanted;
std::vector<Answer<bool>> g_waiting;

// A scene's file is a template without a top node of its own: its nodes become children of the scene's root.
Shared<Template> Read(const std::string& name) {
    const std::string path = Resources::PathOf("scenes", name);
    if (path.empty()) {
        const auto nearest = NearestName(name, Resources::Names("scenes"));
        LogError("there is no scene " + name + (nearest ? "; " + *nearest + "?" : ""));
        return nullptr;
    }
    try {
        // A file that can't be read counts as empty text. Faults thrown while parsing end in null,
        // which makes ApplyPendingChange keep the old scene.
        const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
        return Template::FromYaml(SceneAsTemplate(file), path, &LogContentError);
    } catch (const std::exception& error) {
        LogError(error.what());
        return nullptr;
    }
}

Yaml TextOf(const std::string& text, int line) {
    Yaml yaml;
    yaml.kind = Yaml::Kind::Text;
    yaml.text = text;
    yaml.line = line;
    return yaml;
}

}  // namespace

DESCRIBE(SceneLighting, Component) { FIELDS(environment, exposure, fogDistance, fogColour); }

Yaml SceneAsTemplate(const Yaml& file) {
    Yaml root;
    root.kind = Yaml::Kind::Map;
    root.line = file.line;
    Yaml children;
    children.kind = Yaml::Kind::Sequence;
    for (const auto& [key, value] : file.entries) {
        if (key == "scene") {
            root.entries.emplace_back("node", value);
        } else if (key == "nodes") {
            children.items.insert(children.items.end(), value.items.begin(), value.items.end());
        } else if (key == "lighting") {
            // The short form is spelled out: lighting: {exposure: 1} becomes {node: Lighting,
            // components: [{SceneLighting: {exposure: 1}}]}. What is made up here takes over the
            // line of the written text, so a fault points there.
            Yaml component, components, node;
            component.kind = node.kind = Yaml::Kind::Map;
            components.kind = Yaml::Kind::Sequence;
            component.line = components.line = node.line = value.line;
            component.entries.emplace_back("SceneLighting", value);
            components.items.push_back(component);
            node.entries.emplace_back("node", TextOf("Lighting", value.line));
            node.entries.emplace_back("components", components);
            children.items.push_back(node);
        } else {
            root.entries.emplace_back(key, value);  // the template reader names it as a fault
        }
    }
    root.entries.emplace_back("children", children);
    return root;
}

void Scenes::Load(const std::string& name) { g_wanted = name; }

Answer<bool> Scenes::LoadInBackground(const std::string& name) {
    const Answer<bool> answer;
    if (!Exists(name)) {
        LogError("there is no scene " + name);
        answer.Give(false);
        return answer;
    }
    g_waiting.push_back(answer);
    Load(name);
    return answer;
}

const std::string& Scenes::Current() { return g_current; }
bool Scenes::Exists(const std::string& name) { return !Resources::PathOf("scenes", name).empty(); }

void Scenes::Broadcast(std::string_view operation, const Value& argument) {
    // A call may destroy components further on in the list, so each Ref is tested when its turn
    // comes.
    for (const Ref<Component>& component : All<Component>())
        if (component) {
            void* owner = dynamic_cast<void*>(component.Get());
            if (const Operation* known = component->GetType().FindOperation(operation, &owner))
                Guard(component.Get(), "a message", [&] { known->call(owner, argument); });
        }
}

void Scenes::ApplyPendingChange() {
    if (!g_wanted) return;
    // Both requests are taken out first, so a Load made while nodes are destroyed or activated
    // stays for the next call.
    const std::string name = *std::exchange(g_wanted, std::nullopt);
    const auto waiting = std::exchange(g_waiting, {});
    const Shared<Template> scene = Read(name);
    // A scene that couldn't be read leaves the tree and g_current as they are, and the answers are
    // false.
    if (scene) {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
        Resources::UnloadUnused();
        g_current = name;

        Node* holder = scene->Build();
        Lifecycle::ActivateChildren(*holder, Lifecycle::SceneRoot());
    }
    for (const Answer<bool>& answer : waiting) answer.Give(scene != nullptr);
}

}  // namespace torvex
