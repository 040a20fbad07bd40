// Small settings of this device, by name below a category. What the player chose is kept by the platform's
// preferences instead.
//
//     LocalSettings settings("DebugPanel");
//     settings.SetFloat("Width", 0.5f);       // kept as "DebugPanel.Width"
#pragma once

#include "core/list.h"

namespace torvex {

// Where they are kept. The engine gives its store at the start; without one nothing is remembered.
class SettingsStore {
public:
    virtual ~SettingsStore() = default;
    virtual Value Find(
        const std::string& key) const = 0;  // an int32, a number or a text; nothing when missing
    virtual void Set(const std::string& key, Value value) = 0;
    virtual void Delete(const std::string& key) = 0;
    virtual void Save() = 0;  // now, instead of at the end of the frame
};

class LocalSettings {
public:
    static void SetStore(SettingsStore* store) { s_store = store; }

    LocalSettings() = default;  // without a category: names are whole keys
    template <class... C>
    explicit LocalSettings(const C&... category)
        : Prefix(Join(std::vector<std::string>{category...}, ".") + ".") {}

    // None when there is no such setting, or one of another kind.
    std::optional<bool> TryGetBool(const std::string& name) const;
    std::optional<int32_t> TryGetInt(const std::string& name) const;
    std::optional<float> TryGetFloat(const std::string& name) const;
    std::optional<std::string> TryGetString(const std::string& name) const;
    // An empty text is a list of one empty text.
    std::optional<std::vector<std::string>> TryGetStringList(const std::string& name,
                                                             char separator = ',') const;
    template <DescribedEnum E>
    std::optional<E> TryGetEnum(const std::string& name) const {
        const auto number = TryGetInt(name);
        return number ? std::optional(static_cast<E>(*number)) : std::nullopt;
    }

    bool GetBool(const std::string& name, bool otherwise = false) const {
        return TryGetBool(name).value_or(otherwise);
    }
    int32_t GetInt(const std::string& name, int32_t otherwise = 0) const {
        return TryGetInt(name).value_or(otherwise);
    }
    float GetFloat(const std::string& name, float otherwise = 0) const {
        return TryGetFloat(name).value_or(otherwise);
    }
    std::string GetString(const std::string& name, const std::string& otherwise = "") const {
        return TryGetString(name).value_or(otherwise);
    }
    std::vector<std::string> GetStringList(const std::string& name, char separator = ',') const {
        return TryGetStringList(name, separator).value_or(std::vector<std::string>());
    }
    template <DescribedEnum E>
    E GetEnum(const std::string& name, E otherwise = E{}) const {
        return TryGetEnum<E>(name).value_or(otherwise);
    }

    void SetBool(const std::string& name, bool value) { SetInt(name, value); }
    void SetInt(const std::string& name, int32_t value) { Set(name, value); }
    void SetFloat(const std::string& name, float value) { Set(name, value); }
    void SetString(const std::string& name, const std::string& value) { Set(name, value); }
    void SetStringList(const std::string& name, const std::vector<std::string>& texts, char separator = ',') {
        Set(name, Join(texts, std::string(1, separator)));
    }
    template <DescribedEnum E>
    void SetEnum(const std::string& name, E value) {
        SetInt(name, static_cast<int32_t>(value));
    }

    void Delete(const std::string& name);
    void Save();

private:
    Value Find(const std::string& name) const { return s_store ? s_store->Find(Prefix + name) : Value(); }
    void Set(const std::string& name, Value value);

    static inline SettingsStore* s_store = nullptr;
    std::string Prefix;
};

}  // namespace torvex
