/*
 * Fetches remote values, activates them and applies them to live components. Initialize waits for
 * the Firebase start-up and then calls Fetch; OnFetched activates what came, and after that the
 * values are copied for ABTestData and the owner's callback runs. Lookups by key and the two Apply
 * methods read the service's activated values, not that copy. The object must be owned by a
 * shared_ptr, because its callbacks hold a weak reference and do nothing if it can't be locked.
 */
#include "platform/analytics/remote_configuration.h"

#include "core/letter_case.h"
#include "core/text.h"
#include "core/yaml.h"
#include "engine/engine.h"

namespace torvex::game {
namespace {

IRemoteValuesService& Service() { return *AnalyticsServices::Current().remoteValues; }

// Visits each value under the prefix whose component exists.
void ForEachAttribute(
    const std::string& prefix,
    const std::function<void(Component&, const std::string& field, const std::string&)>& visit) {
    for (const auto& [key, value] : Service().Activated()) {
        // The prefix is compared with the whole key and stays part of it when the key is split. An
        // empty prefix matches every key.
        if (!key.starts_with(prefix)) continue;
        const auto name = RemoteConfiguration::SplitAttributeName(key);
        const std::vector<Component*> ofClass = ComponentsThat(
            [&](Component& component) { return component.GetType().name == name.component; }, Inactive::Skip);
        // Only the first active component with the right class and node name gets the value. If
        // there is none, the key is skipped without a message.
        const auto found = std::ranges::find_if(
            ofClass, [&](Component* component) { return component->GetNode()->Name() == name.object; });
        if (found != ofClass.end()) visit(**found, name.field, value);
    }
}

}  // namespace

void RemoteConfiguration::Initialize(std::function<void()> onProcessDataComplete) {
    OnProcessDataComplete = std::move(onProcessDataComplete);
    FirebaseCommon::Initialize([self = weak_from_this()](bool) {
        if (const auto configuration = self.lock()) configuration->Fetch();
    });
}

void RemoteConfiguration::Fetch() {
    // The flag goes up before the service is called, so a second call can't start another fetch.
    // If the service throws, no answer will lower the flag, so the catch block does it.
    if (std::exchange(m_calledRemoteConfig, true)) return;
    try {
        Service().Fetch([self = weak_from_this()](bool succeeded) {
            if (const auto configuration = self.lock()) configuration->OnFetched(succeeded);
        });
    } catch (const std::exception& error) {
        Debug::LogException(error, "while fetching the remote values");
        m_calledRemoteConfig = false;
    }
}

void RemoteConfiguration::OnFetched(bool succeeded) {
    const auto onActivated = [self = weak_from_this()] {
        const auto configuration = self.lock();
        if (!configuration) return;
        // Keeps a clone, so the values held here don't depend on what the service does with its
        // own.
        configuration->m_firebaseLatestABTestDataStringDict = Service().Activated().Clone();
        if (configuration->OnProcessDataComplete) configuration->OnProcessDataComplete();
    };
    if (succeeded) Guard(nullptr, "activating the remote values", [&] { Service().Activate(onActivated); });
    // Listeners are told after a failed fetch too, and get the stored values, which may not exist
    // yet. The flag is lowered after that, so a listener that calls Fetch from here starts
    // nothing.
    OnFirebaseRemoteConfigReceived(m_firebaseLatestABTestDataStringDict);
    m_calledRemoteConfig = false;
}

std::optional<std::string> RemoteConfiguration::GetGameConfigValue(const std::string& key) {
    const Values values = Service().Activated();
    if (!values.Exists()) return std::nullopt;
    const std::string* value = values.Find(key);
    return value ? *value : "";
}

std::string RemoteConfiguration::GetABTestAttributeString(const std::string& key,
                                                          const std::string& otherwise) {
    // The fallback applies in three cases: no values at all, an unknown key, and a key whose value
    // is empty.
    const std::string value = GetGameConfigValue(key).value_or("");
    return value.empty() ? otherwise : value;
}

std::string RemoteConfiguration::GetABTestItemAttributeString(const std::string& item,
                                                              const std::string& attribute,
                                                              const std::string& otherwise) {
    return GetABTestAttributeString(item + "." + attribute, otherwise);
}

RemoteConfiguration::AttributeName RemoteConfiguration::SplitAttributeName(const std::string& key) {
    const std::vector<std::string> parts = Split(key, '.');
    // Parts after the third are dropped. With two parts the first names both node and component:
    // "HUD.Alpha" is Alpha of the component HUD on the node HUD. A key without a dot stands for
    // all three.
    if (parts.size() >= 3) return {parts[0], parts[1], parts[2]};
    if (parts.size() == 2) return {parts[0], parts[0], parts[1]};
    return {key, key, key};
}

void RemoteConfiguration::ApplyABTestAttributes(const std::string& prefix) {
    ForEachAttribute(prefix, [](Component& component, const std::string& field, const std::string& value) {
        // The cast gives the start of the whole object, not of its Component part. The lookup gets
        // the pointer's address and may change it, so the call has to use owner.
        void* owner = dynamic_cast<void*>(&component);
        if (const Operation* handler = component.GetType().FindOperation("SetAttribute", &owner))
            handler->call(owner, field + "." + value);
    });
}

void RemoteConfiguration::AutoApplyABTestAttributes(const std::string& prefix) {
    ForEachAttribute(prefix, [](Component& component, const std::string& name, const std::string& value) {
        void* owner = dynamic_cast<void*>(&component);
        const Field* field = component.GetType().FindField(name, &owner);
        if (!field) return;
        // Only a bool is put in lower case, so "True" is read as "true"; other values keep their
        // case.
        const std::string text = field->shape->kind == Shape::Kind::Bool ? ToLower(value) : value;  // "True"
        YamlReader([](int, const std::string&) {
        }).Read({Yaml::Kind::Text, text}, *field->shape, field->In(owner));
    });
}

}  // namespace torvex::game
