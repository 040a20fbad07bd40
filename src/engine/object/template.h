// Templates (prefabs): trees of nodes that are defined in content/templates and instantiated at will.
#pragma once

#include "core/yaml.h"
#include "engine/object/node.h"
#include "engine/resource/resources.h"

namespace torvex {

// What a template calls when something happens: "BoostButton.OnPressed", "Glow/CarLights.EnableHeadlights", or
// {call: …, with: value}. Fields hold one or a list of them.
struct Action {
    REGISTERED_VALUE(Action)
    Ref<Component> m_target;
    std::string m_operation;
    Value m_argument;

    // An exception in the operation ends it and is logged.
    void Invoke() const { Invoke(m_argument); }
    void Invoke(
        const Value& argument) const;  // for operations that take what happened, such as a slider's value
};
void InvokeAll(const std::vector<Action>& actions);
void InvokeAll(const std::vector<Action>& actions, const Value& argument);

class Template : public Resource {
public:
    static constexpr std::string_view kFolder = "templates";
    static Shared<Template> FromFile(const std::string& path);

    // Faults go to the log; the rest of the file counts. The report is for the content check.
    using Report = std::function<void(const std::string& file, int line, const std::string& what)>;
    static Shared<Template> FromYaml(const Yaml& root, const std::string& file, const Report& report);

    // The name of the top node.
    const std::string& TopName() const;
    // A sleeping tree for Lifecycle::Settle. Nodes without a layer take their parent's.
    Node* Build(int layer = 0) const;

    struct ComponentSpec;
    struct Item;
    Template();
    ~Template() override;

private:
    std::unique_ptr<Item> m_top;
};

// The whole tree is built and wired; then all of it is created and enabled. None when the template is missing.
Ref<Node> Instantiate(const std::string& name, Ref<Node> parent = nullptr);
Ref<Node> Instantiate(const Template& source, Ref<Node> parent = nullptr);
template <class T>
Ref<T> InstantiateAs(const std::string& name, Ref<Node> parent = nullptr) {
    const Ref<Node> node = Instantiate(name, parent);
    return node ? node->FindInChildren<T>(Inactive::Too) : nullptr;
}

// Reads the template off the main thread; the answer is none when it is missing.
Answer<Shared<Template>> LoadTemplate(const std::string& name);

// Faults that show only when a template is made, or that nobody else takes. They go to the log, or to the report.
void LogContentError(const std::string& file, int line, const std::string& what);
void SetContentReport(Template::Report report);

}  // namespace torvex
